#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"
#include "SimulationSettings/sweeps/SweepData.h"

// A simulation setup says how a design is to be solved: by which solver or analysis, with which settings, and at which
// frequencies. A cell keeps its setups in a SimulationSetupMgr (Dravel); this is one of them.
//
//     SimSetupInfo setup(SimSetupType::kVORT);
//     VORTSimulationSettings& settings = setup.GetVORTSimulationSettings();
//     settings.Adaptive.GetFrequencyList().Entries = {AdaptiveFrequencyData(L"10GHz")};
//     settings.Via.ViaNumSides = 8;
//     SweepData sweep(L"Up to 10 GHz");
//     sweep.FrequencyString = L"LIN 0GHz 10GHz 0.1GHz";
//     std::vector<double> frequencies;
//     ParseFrequencySweep(sweep.FrequencyString, frequencies);  // see SweepText.h
//     for (double hertz : frequencies) sweep.Frequencies.push_back(Value(hertz, Units::kGigahertz).GetValueText());
//     setup.Sweeps.AddSweep(sweep);
//     const AString stored = setup.Pack();
//
// A sweep holds its frequencies twice: as the text that was typed, and one by one. The host keeps both in step. Only
// the second form counts when SimSetup::ValidateSimSetup (Dravel) looks for 0 Hz.
//
// Settings are plain values with public fields. vort/ has those of the 3-D field solver, fmd/ those of the planar
// solver, and meshing/ what the two share. plexon/ has those of the signal-integrity solver, and circuit/ those of
// circuit analyses. A quantity keeps the text that was typed. All settings are stored as blocks (FORMAT.md), and shown
// as a tagged text that nothing reads back.
//
// Reading never throws and takes time in proportion to the text. A missing or damaged item leaves its field as it was,
// and all other items are still read. Older forms of the blocks are read but never written.
//
// Copies of a setup share its mesh operations. If you change an operation, it changes in all copies, even in a copy
// that was kept for undo. To change the operations of one setup only, give it operations of its own first:
//
//     for (std::shared_ptr<MeshOperation>& operation : setup.GetVORTSimulationSettings().MeshOperations) {
//         std::shared_ptr<MeshOperation> own = CreateMeshOperation(operation->GetType());
//         own->AssignFrom(*operation);
//         operation = own;
//     }
//
// From then on IsSameSetup calls the two setups different, even before anything is changed.

struct AMISimulationSettings;
class BaseOptions;
struct FMDSimulationSettings;
struct GlimmerSimulationSettings;
struct LNASimulationSettings;
struct PLXDCIRSimulationSettings;
struct PLXEMISimulationSettings;
struct PLXSimulationSettings;
struct SentrySimulationSettings;
struct SimulationSettings;
struct TransientSimulationSettings;
struct VORTPISimulationSettings;
struct VORTSimulationSettings;

enum class SimSetupType {
    kVORT = 0,    // the 3-D field solver
    kFMD = 1,     // the planar solver
    kPlexon = 2,  // the signal-integrity solver
    kLNA = 3,     // linear network analysis
    kTransient = 4,
    kGlimmer = 5,  // quick eye diagrams
    kSentry = 6,   // verified eye diagrams
    kAMI = 7,
    kAnalysisOption = 8,  // options for circuit analyses
    kPlexonDCIR = 9,
    kPlexonEMI = 10,
    VORTPI = 11,   // power integrity
    kUnknown = 12  // has no settings, like all other numbers
};

class SimSetupInfo : public io::CStreamio_block_object {
public:
    SimSetupInfo() : SimSetupInfo(SimSetupType::kVORT) {}
    explicit SimSetupInfo(SimSetupType type) { EnsureSettingsForType(type); }
    SimSetupInfo(const SimSetupInfo& other) : CStreamio_block_object() { *this = other; }
    SimSetupInfo& operator=(const SimSetupInfo& other);

    AString Name;  // only in the tagged text: neither stored nor copied
    int Position = 0;
    SweepDataList Sweeps;

    SimSetupType GetSimSetupType() const { return m_Type; }
    // Sets the type. Settings of its class, or of one derived from it, stay; others are replaced by its defaults.
    void EnsureSettingsForType(SimSetupType type);

    const BaseSimulationSettings* GetSettings() const { return m_Settings.get(); }  // null for a type without any
    void SetEnabled(bool enabled);

    // Whether both are solved in the same way: type, settings and sweeps are the same. Always false if one of the
    // setups has no settings. This ignores the names and frequencies of the sweeps, the output variables, the threshold
    // of the convergence matrix, and the position. So compare these, too, to see whether a setup has changed. Mesh
    // operations are the same only if the setups share them, so a setup that has some differs from itself once it was
    // stored and read. The same goes for adaptive frequencies that reading changes (see AdaptiveSettings).
    bool IsSameSetup(const SimSetupInfo& other) const;

    // Each accessor returns the settings if they are of its class or of one derived from it. Otherwise it returns
    // default settings that all setups share, so ask for the type before you change anything.
    const AMISimulationSettings& GetAMISimulationSettings() const;
    AMISimulationSettings& GetAMISimulationSettings();
    const BaseOptions& GetBaseOptions() const;
    BaseOptions& GetBaseOptions();
    const FMDSimulationSettings& GetFMDSimulationSettings() const;
    FMDSimulationSettings& GetFMDSimulationSettings();
    const GlimmerSimulationSettings& GetGlimmerSimulationSettings() const;
    GlimmerSimulationSettings& GetGlimmerSimulationSettings();
    const LNASimulationSettings& GetLNASimulationSettings() const;
    LNASimulationSettings& GetLNASimulationSettings();
    const PLXDCIRSimulationSettings& GetPLXDCIRSimulationSettings() const;
    PLXDCIRSimulationSettings& GetPLXDCIRSimulationSettings();
    const PLXEMISimulationSettings& GetPLXEMISimulationSettings() const;
    PLXEMISimulationSettings& GetPLXEMISimulationSettings();
    const PLXSimulationSettings& GetPLXSimulationSettings() const;
    PLXSimulationSettings& GetPLXSimulationSettings();
    const SentrySimulationSettings& GetSentrySimulationSettings() const;
    SentrySimulationSettings& GetSentrySimulationSettings();
    const SimulationSettings& GetSimulationSettings() const;
    SimulationSettings& GetSimulationSettings();
    const TransientSimulationSettings& GetTransientSimulationSettings() const;
    TransientSimulationSettings& GetTransientSimulationSettings();
    const VORTPISimulationSettings& GetVORTPISimulationSettings() const;
    VORTPISimulationSettings& GetVORTPISimulationSettings();
    const VORTSimulationSettings& GetVORTSimulationSettings() const;
    VORTSimulationSettings& GetVORTSimulationSettings();

    AString GetItemName() const override { return L"SimSetupInfo"; }
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;  // reports only errors in position and type
    virtual AString GetXMLString() const;

private:
    SimSetupType m_Type = SimSetupType::kVORT;
    std::unique_ptr<BaseSimulationSettings> m_Settings;
};
