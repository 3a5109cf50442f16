/*
 * Holds the options for the first mesh and lists them by key for a visitor.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How dense the first mesh is.
struct InitialMeshSettings : SettingsGroup<InitialMeshSettings> {
    static constexpr auto k_ItemName = L"InitialMeshSettings";

    bool LambdaRefine = true;
    // The key below has the same small f, unlike MeshSizeFactor in CMeshingParams.
    double MeshSizefactor = 1.5;
    bool UseDefaultLambda = true;

    static void Fields(auto& f) {
        f(L"LambdaRefine", &S::LambdaRefine);
        f(L"MeshSizefactor", &S::MeshSizefactor);
        f(L"UseDefaultLambda", &S::UseDefaultLambda);
    }
};
