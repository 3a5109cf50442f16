/*
 * Holds the switches of the DC solution, a contact radius and a slider position, and lists them by
 * key for a visitor.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// What the DC solution computes.
struct PLXDCSettings : SettingsGroup<PLXDCSettings> {
    static constexpr auto k_ItemName = L"PLXDCSettings";

    bool UseDCCustomSettings = false;
    bool PlotJV = true;
    bool ComputeInductance = false;
    // The unit is part of the text, so keep one when changing the number.
    AString ContactRadius = L"0.1mm";
    unsigned DCSliderPos = 1;

    static void Fields(auto& f) {
        f(L"UseDCCustomSettings", &S::UseDCCustomSettings);
        f(L"PlotJV", &S::PlotJV);
        f(L"ComputeInductance", &S::ComputeInductance);
        f(L"ContactRadius", &S::ContactRadius);
        f(L"DCSliderPos", &S::DCSliderPos);
    }
};
