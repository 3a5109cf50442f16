/*
 * Holds the choice of basis functions and matrix solver, and lists it for a callable f. Unlike the
 * port and DC groups, this one overrides DoDataExchange. Inside the struct, the member SolverType
 * hides the enum of the same name, hence the leading "::" in its declaration.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// Keep the order of k_Types: kDirectSolver is 1, and k_Types[1] is its text.
enum class SolverType { kAutoSolver, kDirectSolver, kIterativeSolver };

// The basis functions and the matrix solver of the 3-D field solver.
struct VORTSolverSettings : SettingsGroup<VORTSolverSettings> {
    static constexpr auto k_ItemName = L"VORTSolverSettings";
    static constexpr auto k_OlderOwner = L"VORTSimulationSettings";
    static constexpr const wchar_t* k_Types[] = {L"kAutoSolver", L"kDirectSolver", L"kIterativeSolver"};

    int OrderBasis = -1;
    ::SolverType SolverType = SolverType::kDirectSolver;
    double RelativeResidual = 1e-4;
    bool UseShellElements = false;
    bool EnhancedLowFreqAccuracy = false;

    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    static void Fields(auto& f) {
        f(L"OrderBasis", &S::OrderBasis);
        f(L"SolverType", &S::SolverType, {.names = k_Types, .unknown = L"kNumSolverTypes", .reported = false});
        f(L"RelativeResidual", &S::RelativeResidual);
        f(L"UseShellElements", &S::UseShellElements);
        f(L"EnhancedLowFreqAccuracy", &S::EnhancedLowFreqAccuracy, {.onceOutside = true});
    }
};
