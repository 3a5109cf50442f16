#pragma once

#include "SimulationSettings/plexon/PLXDCIRSettings.h"
#include "SimulationSettings/plexon/PLXSimulationSettings.h"

// The settings of the DC IR-drop analysis of the signal-integrity solver.
struct PLXDCIRSimulationSettings : SettingsOf<PLXDCIRSimulationSettings, PLXSimulationSettings> {
    static constexpr bool k_ThrowsAtOtherClasses = true;

    PLXDCIRSettings DCIR;

    static void Fields(auto& f) {
        PLXSimulationSettings::Fields(f);
        f(L"DCIR", &S::DCIR, {.reported = false});
    }
};
