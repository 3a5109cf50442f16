/*
 * Holds the options for approximating arcs and lists them by key for a visitor, with angles and
 * the chord error as texts.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How arcs are split into segments.
struct CurveApproxSettings : SettingsGroup<CurveApproxSettings> {
    static constexpr auto k_ItemName = L"CurveApproxSettings";

    // This text names its unit, while those of StartAzimuth and ArcToChordError do not.
    AString ArcAngle = L"30deg";
    AString StartAzimuth = L"0";
    unsigned MaxArcPoints = 8;
    bool UseArcToChordError = false;
    AString ArcToChordError = L"0";

    static void Fields(auto& f) {
        f(L"ArcAngle", &S::ArcAngle);
        f(L"StartAzimuth", &S::StartAzimuth);
        f(L"MaxArcPoints", &S::MaxArcPoints);
        f(L"UseArcToChordError", &S::UseArcToChordError);
        f(L"ArcToChordError", &S::ArcToChordError);
    }
};
