/*
 * Keeps the settings of the power-integrity analysis as plain members with defaults, and hands
 * each one to a callable f under the key it is stored by. The fields of the base class go first,
 * then those of this struct. The list of nets is a type of its own, since it brings its own
 * exchange and XML text in place of those for a simple value.
 */
#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"

// Nets, stored as one text with ";" between their names. A missing text reads as no nets.
struct IncludedNets : std::vector<AString> {
    // Used as the key in Fields below, so that the name is written in one place only. Nets A and B
    // are stored under it as the text "A;B".
    static constexpr auto k_Key = L"IncludeNets";
    using vector::vector;
    io::ReadError DoDataExchange(io::CBlock& block, bool read);
    AString GetXMLString() const;
};

// The settings of the power-integrity analysis of the 3-D field solver.
struct VORTPISimulationSettings : SettingsOf<VORTPISimulationSettings> {
    static constexpr bool k_ThrowsAtOtherClasses = true;

    AString Settings;
    int PISliderPos = 0;
    int ModelType = 1;
    // Sizes are kept as text along with their unit, as in "0.25mm2", so code that computes with
    // them has to parse them first.
    AString MinPlaneAreaToMesh = L"0.25mm2";
    AString MinVoidAreaToMesh = L"0.01mm2";
    AString SnapLengthThreshold = L"2.5um";
    bool IncludeEnhancedBondWireModeling = false;
    AString SurfaceRoughnessModel = L"None";
    AString RMSSurfaceRoughness = L"0";
    bool PerformERC = false;
    bool AutoSelectNetsForSimulation = true;
    bool IgnoreDummyNetsForSelectedNets = true;
    IncludedNets IncludeNets;
    AString ImprovedLossModel = L"Level 1";
    int IgnoreSmallHoles = 0;
    // Starts empty, unlike the other sizes, while IgnoreSmallHoles starts at 0.
    AString IgnoreSmallHolesMinDiameter;
    AString ErrorTolerance = L"Default";
    AString ConductorModeling = L"Mesh Inside";
    bool IncludeImprovedLossHandling = false;
    bool IncludeImprovedDielectricFillRefinement = false;

    static void Fields(auto& f) {
        // Fields of this struct hides the one of the base class. Without this call, the inherited
        // fields would never reach f from here.
        BaseSimulationSettings::Fields(f);
        f(L"Settings", &S::Settings);
        f(L"PISliderPos", &S::PISliderPos);
        f(L"ModelType", &S::ModelType);
        f(L"MinPlaneAreaToMesh", &S::MinPlaneAreaToMesh);
        f(L"MinVoidAreaToMesh", &S::MinVoidAreaToMesh);
        f(L"SnapLengthThreshold", &S::SnapLengthThreshold);
        f(L"IncludeEnhancedBondWireModeling", &S::IncludeEnhancedBondWireModeling);
        f(L"SurfaceRoughnessModel", &S::SurfaceRoughnessModel, {.matchCase = true});
        f(L"RMSSurfaceRoughness", &S::RMSSurfaceRoughness);
        f(L"PerformERC", &S::PerformERC);
        f(L"AutoSelectNetsForSimulation", &S::AutoSelectNetsForSimulation);
        f(L"IgnoreDummyNetsForSelectedNets", &S::IgnoreDummyNetsForSelectedNets);
        f(IncludedNets::k_Key, &S::IncludeNets, {.matchCase = true});
        f(L"ImprovedLossModel", &S::ImprovedLossModel);
        f(L"IgnoreSmallHoles", &S::IgnoreSmallHoles);
        f(L"IgnoreSmallHolesMinDiameter", &S::IgnoreSmallHolesMinDiameter);
        f(L"ErrorTolerance", &S::ErrorTolerance);
        f(L"ConductorModeling", &S::ConductorModeling);
        f(L"IncludeImprovedLossHandling", &S::IncludeImprovedLossHandling);
        f(L"IncludeImprovedDielectricFillRefinement", &S::IncludeImprovedDielectricFillRefinement);
    }
};
