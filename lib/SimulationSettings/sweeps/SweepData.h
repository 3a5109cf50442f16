#pragma once

#include "SimulationSettings/sweeps/CVORTRegionsParallelSimCfg.h"
#include "SimulationSettings/vort/MatrixConvEntry.h"

enum class FreqSweepType { kInterpolating, kDiscrete, kBroadbandFast };

// The frequencies of a sweep one by one, as texts.
struct FrequencyList : std::vector<AString> {
    using vector::vector;
    AString GetXMLString() const;
};

// The frequencies at which a setup gives results, and how it gets from one to the next.
struct SweepData : SettingsGroup<SweepData> {
    static constexpr auto k_ItemName = L"SweepData";
    static constexpr Form k_Form = k_Element;
    static constexpr const wchar_t* k_Types[] = {L"kInterpolating", L"kDiscrete", L"kBroadbandFast"};

    AString Name;
    bool Enabled = true;
    ::FreqSweepType FreqSweepType = FreqSweepType::kInterpolating;
    bool UseM4XForDC = false;
    bool SaveFields = false;
    bool SaveRadFieldsOnly = false;
    double RelativeSError = 0.005;
    bool EnforceCausality = false;
    bool EnforcePassivity = true;
    double PassivityTolerance = 0.0001;
    AString FrequencyString;  // see SweepText.h
    bool ComputeDCPoint = false;
    bool PlexonWith3DDDM = false;
    bool UseVORTSolverRegions = false;
    bool UseVORTSolverRegionSchGen = false;
    bool UseVORTSolverRegionParallelSolve = false;
    int NumParallelVORTRegions = 1;
    AString VORTSolverRegionsSetupName;
    AString VORTSolverRegionsSweepName;
    bool AutoSMatOnlySolve = true;
    AString MinFreqSMatOnlySolve = L"1MHz";
    int MaxSolutions = 250;
    bool InterpUseSMatrix = true;
    bool InterpUsePortImpedance = true;
    bool InterpUsePropConst = true;
    bool InterpUseFullBasis = true;
    bool FastSweep = false;
    bool AdaptiveSampling = false;
    bool EnforceDCAndCausality = false;
    bool AdvDCExtrapolation = false;
    AString MinSolvedFreq = L"0.01GHz";
    MatrixConvEntryList ConvergenceEntries;
    CVORTRegionsParallelSimCfg ParallelConfig;
    FrequencyList Frequencies;  // those of FrequencyString; the host keeps both in step

    SweepData() = default;
    explicit SweepData(AString name) : Name(std::move(name)) {}

    // Whether both sweep in the same way, whatever their names and frequencies. The tolerance of passivity counts only
    // if passivity is enforced.
    bool operator==(const SweepData& other) const;

    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;  // always kReadOk

    static void Fields(auto& f) {
        // DoDataExchange stores the first three itself, since an older key has to follow them.
        f(L"", &S::Name, {.tag = L"Name", .compared = false});
        f(L"", &S::Enabled, {.tag = L"Enabled"});
        f(L"", &S::FreqSweepType, {.names = k_Types, .tag = L"FreqSweepType"});
        f(L"UseM4XForDC", &S::UseM4XForDC);
        f(L"SaveFields", &S::SaveFields);
        f(L"SaveRadFieldsOnly", &S::SaveRadFieldsOnly);
        f(L"RelativeSError", &S::RelativeSError);
        f(L"EnforceCausality", &S::EnforceCausality);
        f(L"EnforcePassivity", &S::EnforcePassivity);
        f(L"PassivityTolerance", &S::PassivityTolerance, {.compared = false});
        f(L"FrequencyString", &S::FrequencyString, {.tag = L"", .compared = false});
        f(L"ComputeDCPoint", &S::ComputeDCPoint);
        f(L"PlexonWith3DDDM", &S::PlexonWith3DDDM);
        f(L"UseVORTSolverRegions", &S::UseVORTSolverRegions);
        f(L"UseVORTSolverRegionSchGen", &S::UseVORTSolverRegionSchGen);
        f(L"UseVORTSolverRegionParallelSolve", &S::UseVORTSolverRegionParallelSolve);
        f(L"NumParallelVORTRegions", &S::NumParallelVORTRegions);
        f(L"", &S::ParallelConfig, {.tag = L"ParallelConfig", .compared = false});  // only for the tagged text
        f(L"VORTSolverRegionsSetupName", &S::VORTSolverRegionsSetupName, {.matchCase = true});
        f(L"VORTSolverRegionsSweepName", &S::VORTSolverRegionsSweepName, {.matchCase = true});
        f(L"AutoSMatOnlySolve", &S::AutoSMatOnlySolve);
        f(L"MinFreqSMatOnlySolve", &S::MinFreqSMatOnlySolve, {.matchCase = true});
        f(L"MaxSolutions", &S::MaxSolutions);
        f(L"InterpUseSMatrix", &S::InterpUseSMatrix, {.tag = L""});
        f(L"InterpUsePortImpedance", &S::InterpUsePortImpedance);
        f(L"InterpUsePropConst", &S::InterpUsePropConst);
        f(L"InterpUseFullBasis", &S::InterpUseFullBasis);
        f(L"FastSweep", &S::FastSweep);
        f(L"AdaptiveSampling", &S::AdaptiveSampling);
        f(L"EnforceDCAndCausality", &S::EnforceDCAndCausality);
        f(L"AdvDCExtrapolation", &S::AdvDCExtrapolation);
        f(L"MinSolvedFreq", &S::MinSolvedFreq, {.tag = L"", .matchCase = true});
        f(L"ConvergenceEntries", &S::ConvergenceEntries);
        f(L"ParallelConfig", &S::ParallelConfig, {.tag = L""});
        f(L"", &S::FrequencyString, {.tag = L"FrequencyString", .compared = false});  // only for the tagged text
        f(L"Frequencies", &S::Frequencies, {.compared = false});
    }
};

// The sweeps of a setup. They are found by name, without regard to case. If no sweep has the name, nothing happens.
struct SweepDataList : SettingsGroup<SweepDataList> {
    static constexpr auto k_ItemName = L"SweepDataList";
    static constexpr Form k_Form = k_List;

    std::vector<SweepData> Sweeps;

    SweepDataList() = default;
    explicit SweepDataList(std::vector<SweepData> sweeps) : Sweeps(std::move(sweeps)) {}

    std::vector<SweepData>::iterator FindSweep(const AString& name);  // the first, or the end of the sweeps
    std::vector<SweepData>::const_iterator FindSweep(const AString& name) const;
    void AddSweep(const SweepData& sweep);  // unless its name is taken
    void RemoveSweep(const AString& name);
    void SetEnabled(const AString& name, bool enabled);
    void RenameSweep(const AString& name, const AString& newName);   // even if the new name is taken
    void ReplaceSweep(const AString& name, const SweepData& sweep);  // also takes the name of `sweep`

    static void Fields(auto& f) { f(k_ItemName, &S::Sweeps); }
};
