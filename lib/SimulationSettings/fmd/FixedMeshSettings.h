/*
 * Holds the edge-mesh options, with a size given both as a ratio and as a length, and lists them
 * for a visitor.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How the planar solver meshes along edges.
struct FixedMeshSettings : SettingsGroup<FixedMeshSettings> {
    static constexpr auto k_ItemName = L"FixedMeshSettings";
    static constexpr auto k_OlderOwner = L"FMDSimulationSettings";

    bool UseEdgeMesh = false;
    bool UseEdgeMeshAbsLength = false;
    double EdgeMeshRatio = 0.1;
    // A text without a unit, whereas the member of this name in CMeshingParams carries mil.
    AString EdgeMeshAbsLength = L"1";

    static void Fields(auto& f) {
        f(L"UseEdgeMesh", &S::UseEdgeMesh);
        f(L"UseEdgeMeshAbsLength", &S::UseEdgeMeshAbsLength);
        f(L"EdgeMeshRatio", &S::EdgeMeshRatio);
        f(L"EdgeMeshAbsLength", &S::EdgeMeshAbsLength);
    }
};
