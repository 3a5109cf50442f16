#pragma once

#include "SimulationSettings/SettingsGroup.h"

// The thicknesses below which metal counts as a sheet and a dielectric as thin.
struct ModellingSettings : SettingsGroup<ModellingSettings> {
    static constexpr auto k_ItemName = L"ModellingSettings";

    AString ZeroMetalLayerThickness = L"0";
    AString ThinDielectric = L"0";

    static void Fields(auto& f) {
        f(L"ZeroMetalLayerThickness", &S::ZeroMetalLayerThickness);
        f(L"ThinDielectric", &S::ThinDielectric);
    }
};
