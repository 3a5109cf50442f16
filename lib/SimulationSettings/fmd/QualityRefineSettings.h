#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How the planar solver improves the shapes of its elements, and which layers it projects on each other.
struct QualityRefineSettings : SettingsGroup<QualityRefineSettings> {
    static constexpr auto k_ItemName = L"QualityRefineSettings";
    static constexpr auto k_OlderOwner = L"FMDSimulationSettings";

    bool QualityRefine = true;
    bool UniformityRefine = false;
    AString MinAngle = L"15";
    double MaxRatio = 2;
    AString LayerProjectThickness = L"0";

    static void Fields(auto& f) {
        f(L"QualityRefine", &S::QualityRefine);
        f(L"UniformityRefine", &S::UniformityRefine);
        f(L"MinAngle", &S::MinAngle);
        f(L"MaxRatio", &S::MaxRatio);
        f(L"LayerProjectThickness", &S::LayerProjectThickness);
    }
};
