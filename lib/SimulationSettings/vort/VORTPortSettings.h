/*
 * Holds the limits for meshing wave ports and passes them to a callable f. All four go to f
 * whatever SetTrianglesWavePort says, so the bounds, 100 and 500 by default, are kept while it is
 * false.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How wave ports are meshed.
struct VORTPortSettings : SettingsGroup<VORTPortSettings> {
    static constexpr auto k_ItemName = L"VORTPortSettings";
    static constexpr auto k_OlderOwner = L"VORTSimulationSettings";

    double MaxDeltaZ0 = 2;
    bool SetTrianglesWavePort = false;
    int MinTrianglesWavePort = 100;
    int MaxTrianglesWavePort = 500;

    static void Fields(auto& f) {
        f(L"MaxDeltaZ0", &S::MaxDeltaZ0);
        f(L"SetTrianglesWavePort", &S::SetTrianglesWavePort);
        f(L"MinTrianglesWavePort", &S::MinTrianglesWavePort);
        f(L"MaxTrianglesWavePort", &S::MaxTrianglesWavePort);
    }
};
