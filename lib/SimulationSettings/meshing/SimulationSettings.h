#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"
#include "SimulationSettings/meshing/AdvancedMeshSettings.h"
#include "SimulationSettings/meshing/CurveApproxSettings.h"
#include "SimulationSettings/meshing/DefeatureSettings.h"
#include "SimulationSettings/meshing/InitialMeshSettings.h"
#include "SimulationSettings/meshing/ModellingSettings.h"
#include "SimulationSettings/meshing/SetupOutputVariable.h"
#include "SimulationSettings/meshing/ViaSettings.h"

// What the settings of the two field solvers share.
struct SimulationSettings : SettingsOf<SimulationSettings> {
    InitialMeshSettings InitialMesh;
    DefeatureSettings Defeature;
    ViaSettings Via;
    CurveApproxSettings CurveApprox;
    AdvancedMeshSettings AdvancedMesh;
    ModellingSettings Modelling;
    std::vector<SetupOutputVariable> SetupOutputVariables;

    // As the base of a derived class, this has no block and no tag of its own, and its result is added to that of the
    // derived class.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    AString GetXMLString() const override;

    static void Fields(auto& f) {
        BaseSimulationSettings::Fields(f);
        f(L"InitialMesh", &S::InitialMesh, {.reported = false});
        f(L"Defeature", &S::Defeature, {.reported = false});
        f(L"Via", &S::Via, {.reported = false});
        f(L"CurveApprox", &S::CurveApprox, {.reported = false});
        f(L"AdvancedMesh", &S::AdvancedMesh, {.reported = false});
        f(L"Modelling", &S::Modelling, {.reported = false});
        f(L"SetupOutputVariables", &S::SetupOutputVariables, {.compared = false, .reported = false});
    }
};
