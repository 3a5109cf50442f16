#pragma once

#include "SimulationSettings/SettingsGroup.h"

// The passes of the DC conduction solve.
struct DCRSettings : SettingsGroup<DCRSettings> {
    static constexpr auto k_ItemName = L"DCRSettings";
    static constexpr auto k_OlderOwner = L"VORTSimulationSettings";

    unsigned ConductionMaxPasses = 10;
    unsigned ConductionMinPasses = 1;
    unsigned ConductionMinConvergedPasses = 1;
    double ConductionPerError = 1;    // the error to reach, in percent
    double ConductionPerRefine = 30;  // the refinement of a pass, in percent

    static void Fields(auto& f) {
        f(L"ConductionMaxPasses", &S::ConductionMaxPasses);
        f(L"ConductionMinPasses", &S::ConductionMinPasses);
        f(L"ConductionMinConvergedPasses", &S::ConductionMinConvergedPasses);
        f(L"ConductionPerError", &S::ConductionPerError);
        f(L"ConductionPerRefine", &S::ConductionPerRefine);
    }
};
