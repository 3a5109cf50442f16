/*
 * Holds the mesh limits, the refinement passes and the treatment of bondwires and vias for the DC
 * solution, and lists them by key for a visitor.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How the DC solution is meshed and refined. "Bw" is a bondwire.
struct PLXDCAdvancedSettings : SettingsGroup<PLXDCAdvancedSettings> {
    static constexpr auto k_ItemName = L"PLXDCAdvancedSettings";

    // The sizes are texts with their units. By default the limit for planes is 25 times that for
    // voids, 0.25 against 0.01 mm2.
    AString DcMinPlaneAreaToMesh = L"0.25mm2";
    AString DcMinVoidAreaToMesh = L"0.01mm2";
    AString MaxInitMeshEdgeLength = L"2.5mm";
    bool PerformAdaptiveRefinement = true;
    // Unsigned, so assigning -1 would wrap to a huge number of passes.
    unsigned MaxNumPasses = 5;
    unsigned MinNumPasses = 1;
    // Counted out of 100: a fifth is 20, not 0.2.
    double PercentLocalRefinement = 20;
    double EnergyError = 2;
    // By default, bondwires and vias alike are meshed but not refined.
    bool MeshBws = true;
    bool RefineBws = false;
    bool MeshVias = true;
    bool RefineVias = false;
    unsigned NumBwSides = 8;
    unsigned NumViaSides = 8;

    static void Fields(auto& f) {
        f(L"DcMinPlaneAreaToMesh", &S::DcMinPlaneAreaToMesh);
        f(L"DcMinVoidAreaToMesh", &S::DcMinVoidAreaToMesh);
        f(L"MaxInitMeshEdgeLength", &S::MaxInitMeshEdgeLength);
        f(L"PerformAdaptiveRefinement", &S::PerformAdaptiveRefinement);
        f(L"MaxNumPasses", &S::MaxNumPasses);
        f(L"MinNumPasses", &S::MinNumPasses);
        f(L"PercentLocalRefinement", &S::PercentLocalRefinement);
        f(L"EnergyError", &S::EnergyError);
        f(L"MeshBws", &S::MeshBws);
        f(L"RefineBws", &S::RefineBws);
        f(L"MeshVias", &S::MeshVias);
        f(L"RefineVias", &S::RefineVias);
        f(L"NumBwSides", &S::NumBwSides);
        f(L"NumViaSides", &S::NumViaSides);
    }
};
