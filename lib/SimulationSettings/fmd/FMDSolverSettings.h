/*
 * Holds the solver choices as plain values with defaults and lists them by key for a visitor. It
 * overrides the exchange with a block rather than relying on the inherited one.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

enum class DesignType { kGeneric, kSpiralInductor };

// Which method the planar solver takes, and how exactly it works.
struct FMDSolverSettings : SettingsGroup<FMDSolverSettings> {
    static constexpr auto k_ItemName = L"FMDSolverSettings";
    static constexpr auto k_OlderOwner = L"FMDSimulationSettings";
    // Keep this in the order of the enumerators: kSpiralInductor is 1 and its name is entry 1.
    static constexpr const wchar_t* k_DesignTypes[] = {L"kGeneric", L"kSpiralInductor"};

    bool UseLoopTree = true;
    int AccuracyLevel = 2;
    ::DesignType DesignType = DesignType::kGeneric;
    int StartFastSolverAt = 3000;

    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    static void Fields(auto& f) {
        f(L"UseLoopTree", &S::UseLoopTree);
        f(L"AccuracyLevel", &S::AccuracyLevel);
        f(L"DesignType", &S::DesignType, {.names = k_DesignTypes});
        f(L"StartFastSolverAt", &S::StartFastSolverAt);
    }
};
