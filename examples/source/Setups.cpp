/*
 * Describes three simulations of the board, one for each of three solvers, and how far the model
 * extends around it. WriteSetups lets a manager create each setup, and a helper then fills it in
 * place and gives it one sweep. Only then is the manager written, as a single record, so a change
 * made after that would not be stored. The extents are a second record on the same design,
 * independent of the setups.
 */
#include "Dravel/SimulationSetupMgr.h"
#include "Parts.h"
#include "SimulationSettings/ExtentSettings.h"
#include "SimulationSettings/circuit/LNASimulationSettings.h"
#include "SimulationSettings/plexon/PLXSimulationSettings.h"
#include "SimulationSettings/sweeps/SweepText.h"
#include "SimulationSettings/vort/VORTSimulationSettings.h"

namespace ponx::example {

namespace {

// A sweep holds its frequencies twice: as the text that was typed, and one by one.
SweepData MakeSweep(const AString& name, FreqSweepType type, const AString& text) {
    // The list is derived from the text, so that the two agree. "LIN 0GHz 10GHz 2.5GHz" gives five
    // frequencies: 0, 2.5, 5, 7.5 and 10 GHz.
    SweepData sweep(name);
    sweep.FreqSweepType = type;
    sweep.FrequencyString = text;
    std::vector<double> frequencies;
    ParseFrequencySweep(text, frequencies);
    // The parser delivers hertz, but the list holds texts in gigahertz.
    for (const double hertz : frequencies) sweep.Frequencies.push_back(Value(hertz, Units::kGigahertz).GetValueText());
    return sweep;
}

// The signal pair in three dimensions, with a finer mesh along its traces.
void SetUpFieldSolver(SimSetupInfo& setup) {
    VORTSimulationSettings& settings = setup.GetVORTSimulationSettings();
    settings.Via.ViaNumSides = 8;
    settings.Adaptive.GetFrequencyList().Add(AdaptiveFrequencyData(L"8GHz", L"0.01", 12));
    settings.Adaptive.SetUseConvergenceMatrix(true);
    // Two tolerances for the entries between P1 and P2: a plain number for the magnitude and an
    // angle for the phase.
    settings.Adaptive.ConvergenceMatrix.SetAllEntries(Value(0.02, Units::kNone), Value(L"5", Units::kDegree),
                                                      {L"P1", L"P2"});

    const auto traces = std::make_shared<LengthMeshOperation>();
    traces->Name = L"Traces";
    traces->MaxLength = L"0.5mm";
    // The layer is given by its name in the stackup, not by its LayerId, so renaming that layer
    // means a change here too.
    traces->AddNetLayer(L"DATA_P", L"Top", true);
    settings.AddMeshOperation(traces);

    setup.Sweeps.AddSweep(MakeSweep(L"Wide", FreqSweepType::kInterpolating, L"LIN 0GHz 10GHz 2.5GHz"));
}

void SetUpSignalIntegrity(SimSetupInfo& setup) {
    setup.Position = 1;
    setup.GetPLXSimulationSettings().Advanced.XtalkThreshold = L"-40";
    // A single point at zero comes first, since a decade sweep can't start there. One point per
    // decade then gives 1, 10 and 100 MHz and 1 GHz.
    setup.Sweeps.AddSweep(MakeSweep(L"Decades", FreqSweepType::kDiscrete, L"0Hz DEC 1MHz 1GHz 1"));
}

void SetUpCircuit(SimSetupInfo& setup) {
    setup.Position = 2;
    setup.GetLNASimulationSettings().GroupDelay = true;
    // Here the last number is a count, not a step: 1, 1.5 and 2 GHz, after the point at zero.
    setup.Sweeps.AddSweep(MakeSweep(L"Band", FreqSweepType::kDiscrete, L"0Hz LINC 1GHz 2GHz 3"));
}

}  // namespace

void WriteSetups(oaDesign* board) {
    SimulationSetupMgr setups;
    // The type must suit the helper, which fills in the settings of that one solver.
    SetUpFieldSolver(setups.AddSimSetup(L"Full wave", SimSetupType::kVORT)->GetSimSetupInfo());
    SetUpSignalIntegrity(setups.AddSimSetup(L"Crosstalk", SimSetupType::kPlexon)->GetSimSetupInfo());
    SetUpCircuit(setups.AddSimSetup(L"Network", SimSetupType::kLNA)->GetSimSetupInfo());
    io::CBlock storedSetups(SimulationSetupMgr::k_ItemName);
    setups.Write(storedSetups);
    design::mTOVSimSetup.set(board, Pack(storedSetups));

    ExtentSettings extents;  // the dielectrics end with the board; the air reaches 5 mm beyond it
    extents.DielExtentType = ExtentType::ConformalExtent;
    extents.DielExt.Ext = 0;
    // The flag marks the number as a length, not as a factor of the board's size.
    extents.AirHorExt = {InMillimetres(5.0_mm), /*Dim=*/true};
    io::CBlock storedExtents(ExtentSettings::k_ItemName);
    extents.DoDataExchange(storedExtents, /*read=*/false);
    design::mTOVVortExtentInfo.set(board, Pack(storedExtents));
}

}  // namespace ponx::example
