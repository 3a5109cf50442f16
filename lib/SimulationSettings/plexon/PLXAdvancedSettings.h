/*
 * Gathers the advanced options of the signal-integrity solver as values with defaults, and lists
 * them by key for a visitor. Switches are bools and the line limit is an int, while thresholds,
 * areas, lengths and the frequency are texts.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// Which couplings the signal-integrity solver includes, what is too small to mesh, and what it checks.
struct PLXAdvancedSettings : SettingsGroup<PLXAdvancedSettings> {
    static constexpr auto k_ItemName = L"PLXAdvancedSettings";

    bool IncludeCoPlaneCoupling = true;
    bool IncludeInterPlaneCoupling = false;
    bool IncludeSplitPlaneCoupling = true;
    bool IncludeFringeCoupling = true;
    bool IncludeTraceCoupling = true;
    // Unlike the sizes below, this text has no unit.
    AString XtalkThreshold = L"-34";
    int MaxCoupledLines = 12;
    AString MinVoidArea = L"2mm2";
    AString MinPadAreaToMesh = L"1mm2";
    // Equals the square of the default SnapLengthThreshold: 2.5um is 0.0025 mm, and 0.0025 times
    // 0.0025 is 6.25e-6 mm2.
    AString MinPlaneAreaToMesh = L"6.25e-6mm2";
    AString SnapLengthThreshold = L"2.5um";
    bool MeshAutoMatic = true;
    AString MeshFrequency = L"4GHz";
    bool ReturnCurrentDistribution = false;
    bool IncludeVISources = false;
    bool IncludeInfGnd = false;
    AString InfGndLocation = L"0mm";
    bool PerformERC = false;
    bool IgnoreNonFunctionalPads = true;

    static void Fields(auto& f) {
        // Each key repeats the name of its member, odd capitals as in MeshAutoMatic included. A
        // renamed member should keep its old key, or a visitor that looks values up by key will no
        // longer find them.
        f(L"IncludeCoPlaneCoupling", &S::IncludeCoPlaneCoupling);
        f(L"IncludeInterPlaneCoupling", &S::IncludeInterPlaneCoupling);
        f(L"IncludeSplitPlaneCoupling", &S::IncludeSplitPlaneCoupling);
        f(L"IncludeFringeCoupling", &S::IncludeFringeCoupling);
        f(L"IncludeTraceCoupling", &S::IncludeTraceCoupling);
        f(L"XtalkThreshold", &S::XtalkThreshold);
        f(L"MaxCoupledLines", &S::MaxCoupledLines);
        f(L"MinVoidArea", &S::MinVoidArea);
        f(L"MinPadAreaToMesh", &S::MinPadAreaToMesh);
        f(L"MinPlaneAreaToMesh", &S::MinPlaneAreaToMesh);
        f(L"SnapLengthThreshold", &S::SnapLengthThreshold);
        f(L"MeshAutoMatic", &S::MeshAutoMatic);
        f(L"MeshFrequency", &S::MeshFrequency);
        f(L"ReturnCurrentDistribution", &S::ReturnCurrentDistribution);
        f(L"IncludeVISources", &S::IncludeVISources);
        f(L"IncludeInfGnd", &S::IncludeInfGnd);
        f(L"InfGndLocation", &S::InfGndLocation);
        f(L"PerformERC", &S::PerformERC);
        f(L"IgnoreNonFunctionalPads", &S::IgnoreNonFunctionalPads);
    }
};
