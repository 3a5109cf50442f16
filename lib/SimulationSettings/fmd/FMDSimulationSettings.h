/*
 * Extends the settings shared by both field solvers with four groups that apply to the planar
 * solver alone. One static function shows a visitor the inherited fields and the groups together.
 */
#pragma once

#include "SimulationSettings/fmd/FMDSolverSettings.h"
#include "SimulationSettings/fmd/FixedMeshSettings.h"
#include "SimulationSettings/fmd/QualityRefineSettings.h"
#include "SimulationSettings/meshing/AdaptiveSettings.h"
#include "SimulationSettings/meshing/SimulationSettings.h"

// The settings of the planar solver.
struct FMDSimulationSettings : SettingsOf<FMDSimulationSettings, SimulationSettings> {
    static constexpr auto k_ItemName = L"FMDSimulationSettings";

    AdaptiveSettings Adaptive;
    FixedMeshSettings FixedMesh;
    QualityRefineSettings QualityRefine;
    FMDSolverSettings Solver;

    static void Fields(auto& f) {
        // A derived Fields must call this itself, or a visitor would miss the inherited groups.
        SimulationSettings::Fields(f);
        f(L"Adaptive", &S::Adaptive, {.reported = false});
        f(L"FixedMesh", &S::FixedMesh, {.reported = false});
        f(L"QualityRefine", &S::QualityRefine, {.reported = false});
        f(L"Solver", &S::Solver, {.reported = false});
    }
};
