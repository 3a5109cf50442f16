/*
 * Brings the groups of solver settings together in one object. The groups are held by value, so a
 * copy gets its own, but the mesh operations are held by shared pointers: a change to an operation
 * shows in each copy that lists it. Fields passes the inherited fields first, then the groups as
 * single fields.
 */
#pragma once

#include "SimulationSettings/meshing/SimulationSettings.h"
#include "SimulationSettings/vort/DCRSettings.h"
#include "SimulationSettings/vort/MeshOperation.h"
#include "SimulationSettings/vort/VORTAdaptiveSettings.h"
#include "SimulationSettings/vort/VORTPortSettings.h"
#include "SimulationSettings/vort/VORTSolverSettings.h"

// The order must match k_SliderTypes: kBalanced has the value 1, and k_SliderTypes[1] is
// "Balanced".
enum class SolveSliderType { kHigherSpeed, kBalanced, kHigherAccuracy };

// The settings of the 3-D field solver.
struct VORTSimulationSettings : SettingsOf<VORTSimulationSettings, SimulationSettings> {
    static constexpr auto k_ItemName = L"VORTSimulationSettings";
    static constexpr const wchar_t* k_SliderTypes[] = {L"Higher Speed", L"Balanced", L"Higher Accuracy"};

    bool Auto = false;
    ::SolveSliderType SolveSliderType = SolveSliderType::kBalanced;
    VORTAdaptiveSettings Adaptive;
    VORTPortSettings Port;
    VORTSolverSettings Solver;
    DCRSettings DCR;
    MeshOperationList MeshOperations;  // shared with copies of these settings; reading appends

    void AddMeshOperation(std::shared_ptr<MeshOperation> operation) { MeshOperations.push_back(std::move(operation)); }
    // Drops only the references of this list; operations that a copy lists live on. Since reading
    // appends, call this before reading into settings that already have operations.
    void ClearMeshOperations() { MeshOperations.clear(); }

    static void Fields(auto& f) {
        SimulationSettings::Fields(f);
        f(L"Auto", &S::Auto, {.onceOutside = true});
        f(L"SolveSliderType", &S::SolveSliderType, {.names = k_SliderTypes, .onceOutside = true});
        f(L"Adaptive", &S::Adaptive, {.reported = false});
        f(L"Port", &S::Port, {.reported = false});
        f(L"Solver", &S::Solver, {.reported = false});
        f(L"DCR", &S::DCR, {.reported = false});
        f(L"MeshOperations", &S::MeshOperations);
    }
};
