/*
 * Holds the switches and limits for simplifying geometry and lists them by key for a visitor.
 * Sizes come both as texts and as plain numbers.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How geometry is cleaned up before it is meshed.
struct DefeatureSettings : SettingsGroup<DefeatureSettings> {
    static constexpr auto k_ItemName = L"DefeatureSettings";

    bool UnionPolygons = true;
    bool UseDefeature = true;
    bool UseDefeatureAbsLength = false;
    bool RemoveFloatingGeometry = false;
    // A length as a text, whereas DefeatureRatio and SmallVoidArea are doubles and cannot carry a
    // unit.
    AString DefeatureAbsLength = L"0";
    double DefeatureRatio = 1e-6;
    double SmallVoidArea = 0;
    int HealingOption = 1;
    int ModelType = 0;
    int ICMode = 1;
    AString ICModeLength = L"50nm";

    static void Fields(auto& f) {
        f(L"UnionPolygons", &S::UnionPolygons);
        f(L"UseDefeature", &S::UseDefeature);
        f(L"UseDefeatureAbsLength", &S::UseDefeatureAbsLength);
        f(L"RemoveFloatingGeometry", &S::RemoveFloatingGeometry);
        f(L"DefeatureAbsLength", &S::DefeatureAbsLength);
        f(L"DefeatureRatio", &S::DefeatureRatio);
        f(L"SmallVoidArea", &S::SmallVoidArea);
        f(L"HealingOption", &S::HealingOption);
        f(L"ModelType", &S::ModelType);
        f(L"ICMode", &S::ICMode);
        // The tag differs from the key here, so a change to one must not be copied to the other.
        f(L"ICModeLength", &S::ICModeLength, {.tag = L"ICLength", .matchCase = true});
    }
};
