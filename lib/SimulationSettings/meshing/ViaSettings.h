/*
 * Holds the style, shape and material of vias and lists them by key for a visitor.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

enum class ViaStyle { kViaWirebond, kViaRibbon, kViaMesh, kViaField };

// How vias are modelled.
struct ViaSettings : SettingsGroup<ViaSettings> {
    static constexpr auto k_ItemName = L"ViaSettings";
    // Must keep the order of the enumerators: kViaMesh, the default, is 2 and its name is entry 2.
    static constexpr const wchar_t* k_Styles[] = {L"kViaWirebond", L"kViaRibbon", L"kViaMesh", L"kViaField"};

    ::ViaStyle ViaStyle = ViaStyle::kViaMesh;
    int ViaNumSides = 6;
    double ViaDensity = 0;
    AString ViaMaterial = L"Copper";

    static void Fields(auto& f) {
        f(L"ViaStyle", &S::ViaStyle, {.names = k_Styles});
        f(L"ViaNumSides", &S::ViaNumSides);
        f(L"ViaDensity", &S::ViaDensity);
        f(L"ViaMaterial", &S::ViaMaterial);
    }
};
