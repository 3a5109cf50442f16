/*
 * Pins down the text in which settings are stored and the results that reading returns. Rewrite
 * reads one or more texts into a single object and gives what it writes, which shows how older
 * layouts, missing keys and damaged values end up in the present form. GetResult does the same for
 * the return value. The tables pair each outcome with the expected one, and the remaining tests
 * cover irregular keys and the units of expressions.
 */
#include <numbers>

#include "Settings.h"

namespace {
// Builds the expected text of one list. The name in front selects it, so "Single" gives
// SingleFrequencyDataList, and the entries differ in nothing but their frequency.
AString Frequencies(const wchar_t* list, std::initializer_list<const wchar_t*> frequencies, int passes = 10) {
    AString items;
    for (const wchar_t* frequency : frequencies)
        items += AString::Format(
            LR"( AdaptiveFrequencyData{AdaptiveFrequency="%s" MaxDelta="0.02" MaxPasses=%d Expressions()})", frequency,
            passes);
    // Each entry starts with a space, and trimming removes the one before the first.
    return AString(list) + L"FrequencyDataList{" + items.Trimmed() + L"}";
}
// The default contents, expected wherever the text read gives no usable list of that kind.
const AString k_Broadband = Frequencies(L"Broadband", {L"5GHz", L"10GHz"}),
              k_Multi = Frequencies(L"Multi", {L"2.5GHz", L"5GHz", L"10GHz"});

// What the class writes after reading each text in turn.
template <class T, class... Texts>
AString Rewrite(const Texts&... items) {
    // One object takes all the texts in order, so a second text shows whether keys it lacks fall
    // back to defaults or keep their earlier values.
    T object;
    (ReadInto(object, items), ...);
    return Write(object);
}

template <class T>
int GetResult(const AString& items) {
    // Starts from a default object, so the result depends on the items alone.
    T object;
    return ReadInto(object, items);
}
}  // namespace

// A sweep without a usable type takes it from IsDiscrete, but a known type wins and corrects the
// flag. Reading an empty text afterwards brings back kInterpolating, so old values do not linger.
// Extents without a version get version 1, and the dielectric polygon is copied from the base
// polygon if it has none of its own. An empty AirHorExt() gives the length 0, while a value of the
// wrong kind leaves the default 0.15 and still takes Dim.
TEST(StoredForm, OlderLayoutsAreReadAndWrittenAnew) {
    using VORT = VORTSimulationSettings;
    using FMD = FMDSimulationSettings;
    // Auto beside the settings block counts if the block exists and has no Auto itself. Blocks
    // nested in an older parent are found, but a block in the present place wins even when empty,
    // so MaxRatio returns to 2. Of the solver limits 500 and 800 the lower is kept. A broadband
    // list with one entry is replaced by the default, and entries of a multi-frequency list share
    // the passes of the first. An old frequency list with one plain entry means kSingle. Two
    // entries, or one with expressions, mean kMultiFrequencies.
    const std::pair<AString, AString> cases[] = {
        {Rewrite<SweepData>(L"IsDiscrete=true"), LR"(Enabled=true FreqSweepType="kDiscrete" IsDiscrete=true UseM4X)"},
        {Rewrite<SweepData>(LR"(FreqSweepType="kUnknown" IsDiscrete=true)"), LR"("kDiscrete")"},
        {Rewrite<SweepData>(LR"(FreqSweepType="kBroadbandFast" IsDiscrete=true)"),
         LR"("kBroadbandFast" IsDiscrete=false)"},
        {Rewrite<SweepData>(L"IsDiscrete=true", L""), LR"("kInterpolating")"},

        {Rewrite<ExtentSettings>(LR"(ExtentType="PolygonExtent" BasePolygon="p" BasePolygonTOVUId=4)"),
         LR"(Version=1 ExtentType="PolygonExtent" BasePolygon="p" BasePolygonTOVUId=4 DielExtentType="PolygonExtent" )"
         LR"(DielBasePolygon="p" DielBasePolygonTOVUId=4 DielExt(Ext="0.005" Dim=false) HonorUserDiel=true )"
         LR"(TruncAtGnd=false AirHorExt(Ext="0.15" Dim=false) AirPosZExt(Ext="2" Dim=false) )"
         LR"(AirNegZExt(Ext="2" Dim=false) SyncZExt=true OpenRegionType="Radiation" UseRadBound=true PMLVisible=false )"
         L"OperFreq=5e+09@3 RadLvl=0 UseStackupForZExtFact=false Smooth=true"},
        {Rewrite<ExtentSettings>(LR"(AirHorExt(Ext="1mm" Dim=true))", L"AirHorExt()"),
         LR"(AirHorExt(Ext="0" Dim=false))"},
        {Rewrite<ExtentSettings>(L"AirHorExt(Ext=true Dim=true)"), LR"(AirHorExt(Ext="0.15" Dim=true))"},

        {Rewrite<VORT>(LR"(Auto=true SolveSliderType="Higher Accuracy" SimulationSettings{})"),
         LR"(SetupOutputVariables{} Auto=true SolveSliderType="Higher Accuracy" VORTAdaptiveSettings{)"},
        {Rewrite<VORT>(L"Auto=true SimulationSettings{Auto=false}"), L" Auto=false"},
        {Rewrite<VORT>(L"Auto=true"), L" Auto=false"},
        {Rewrite<VORT>(L"SimulationSettings{VORTSimulationSettings{VORTAdaptiveSettings{MaxRefinement=4294967295 "
                       L"AdaptiveSettings{MinPasses=3}}}}"),
         L"MaxRefinement=4294967295 UseConvergenceMatrix=false AllEntries=false AllDiagEntries=false "
         L"AllOffDiagEntries=false MagMinThreshold=0.01 AdaptiveSettings{DoAdaptive=true SaveFields=false "
         L"SaveRadFieldsOnly=false MaxRefinePerPass=30 MinPasses=3"},
        {Rewrite<VORTPortSettings>(L"VORTSimulationSettings{VORTPortSettings{MaxDeltaZ0=3}}"), L"MaxDeltaZ0=3"},
        {Rewrite<DCRSettings>(L"VORTSimulationSettings{DCRSettings{ConductionMaxPasses=3}}"), L"MaxPasses=3"},
        {Rewrite<VORTSolverSettings>(L"VORTSimulationSettings{VORTSolverSettings{UseVORTIterativeSolver=true}}"),
         L"kIterativeSolver"},
        {Rewrite<VORTSolverSettings>(LR"(VORTSolverSettings{SolverType="odd" UseVORTIterativeSolver=true})"),
         L"kDirectSolver"},
        {Rewrite<VORTSolverSettings>(L"EnhancedLowFreqAccuracy=true VORTSolverSettings{}"), L"Accuracy=true}"},

        {Rewrite<FMD>(L"SimulationSettings{FMDSimulationSettings{FixedMeshSettings{UseEdgeMesh=true}}}"),
         L"} FixedMeshSettings{UseEdgeMesh=true"},
        {Rewrite<QualityRefineSettings>(L"FMDSimulationSettings{QualityRefineSettings{MaxRatio=3}}"), L"MaxRatio=3"},
        {Rewrite<QualityRefineSettings>(
             L"FMDSimulationSettings{QualityRefineSettings{MaxRatio=3}} QualityRefineSettings{}"),
         L"MaxRatio=2"},
        {Rewrite<FMDSolverSettings>(
             L"FMDSimulationSettings{FMDSolverSettings{StartIterativeSolverAt=500 StartFastSolverAt=800}}"),
         L"StartFastSolverAt=500}"},

        {Rewrite<AdaptiveSettings>(L"FMDSimulationSettings{AdaptiveSettings{BroadbandFrequencyDataList{a{}}}}"),
         Frequencies(L"Single", {L"5GHz"}) + L" " + k_Broadband + L" " + k_Multi},
        {Rewrite<AdaptiveSettings>(L"AdaptiveSettings{MultiFrequencyDataList{a{MaxPasses=5} a{MaxPasses=8}}}"),
         Frequencies(L"Multi", {L"5e9", L"5e9"}, 5)},
        {Rewrite<AdaptiveSettings>(LR"(AdaptiveSettings{AdaptType="kBroadband"})",
                                   LR"(AdaptiveSettings{AdaptiveFrequencyDataList{a{AdaptiveFrequency="1GHz"}}})"),
         LR"("kSingle" Basic=true )" + Frequencies(L"Single", {L"1GHz"}) + L" " + k_Broadband + L" " + k_Multi},
        {Rewrite<AdaptiveSettings>(L"AdaptiveSettings{AdaptiveFrequencyDataList{a{MaxPasses=5} a{}}}"),
         LR"("kMultiFrequencies" Basic=true )" + Frequencies(L"Single", {L"5e9"}, 5) + L" " + k_Broadband + L" " +
             Frequencies(L"Multi", {L"5e9", L"5e9"}, 5)},
        {Rewrite<AdaptiveSettings>(LR"(AdaptiveSettings{AdaptiveFrequencyDataList{a{Expressions(e="1")}}})"),
         L"kMultiFrequencies"},
        {Rewrite<AdaptiveSettings>(L"AdaptiveSettings{AdaptiveFrequencyDataList{} SingleFrequencyDataList{a{}}}"),
         L"SingleFrequencyDataList{} "},

        {Rewrite<PLXDCIRSettings>(LR"(PLXDCIRSettings{SourceTermsToGround(c="-2" a="1" b="x")})"),
         L"SourceTermsToGround(a=1 c=-2)"}};
    // Each row looks for a part of the text. Where the order matters, the part spans neighbouring
    // keys, so a key that moves fails as well as a wrong value.
    for (const auto& [text, part] : cases) EXPECT_TRUE(Holds(text, part)) << text << "\nlacks " << part;
}

// The old general and DC blocks have no fields of their own any more. Reading turns them into
// option text that is kept beside the settings.
TEST(StoredForm, OlderCircuitBlocksBecomeOptions) {
    // A flag can become a word, as AutoSelectSolver=true gives "yes" while false gives no option.
    // MaxContIterations=500 adds nothing but 7 does, and kPseudoTransient turns into the number 3.
    const std::pair<AString, AString> cases[] = {
        {L"LNAGeneralSettings{DeviceCleanup=true}", L"gen_devclean=true"},
        {L"LNAGeneralSettings{AutoSelectSolver=true TimeDomainSModel=true OrderWithValues=true MinResistance=0.5}",
         LR"(gen_autoselsolver="yes" gen_timedomsmodel=true gen_orderwithvalues=true gen_resmin=0.5)"},
        {L"LNAGeneralSettings{AutoSelectSolver=false}", L""},
        {L"LNADCSettings{MaxNewtonIterations=300 MaxContIterations=500}", L"dc_maxiter=300"},
        {LR"(LNADCSettings{UseLoopTree=1 AccuracyLevel=2 StartFastSolverAt=3 LimitingStep=4 Alpha=5 Beta=6 )"
         LR"(MaxContIterations=7 Convergence="kPseudoTransient" SElementNoiseModel="kInternal"})",
         L"dc_abstol=1 dc_vntol=2 dc_reltol=3 dc_limitstep=4 dc_gmin=5 dc_gshunt=6 dc_maxconiter=7 dc_convergence=3 "
         LR"(dc_noisemodel="Internal")"}};
    for (const auto& [blocks, options] : cases) {
        const auto settings = Read<LNASimulationSettings>(L"SimulationSettings{" + blocks + L"}");
        // With no option to pass on, the text is empty and not an empty block.
        EXPECT_EQ(settings.ConvertedOptionsText,
                  options.empty() ? options : L"\"\"{ModifiedOptions{" + options + L"}}");
        // The converted options do not show up in what the settings write, which is the same as
        // for new settings.
        EXPECT_EQ(Write(settings), Write(LNASimulationSettings()));
    }
}

TEST(StoredForm, KeepsItsIrregularKeysAndPlaces) {
    TransientSimulationSettings transient;
    // The space forces quotes around the key when it is written.
    transient.TimeSteps[L"a b"] = L"1ns";
    transient.NoiseScale = 2.5;
    // The keys are shifted against the members: NoiseScale is stored as Perturbation and NoiseSeed
    // as NoiseScale, hence 2.5 and 9 in the text below. Renaming the keys to match would misread
    // stored files.
    transient.NoiseSeed = 9;
    EXPECT_EQ(
        Write(transient),
        LR"(SimulationSettings{Enabled=true Accuracy="" EnableTransientNoise=false NoiseFmax="" NoiseFmin="" )"
        LR"(NoiseTmin=0 Perturbation=2.5 NoiseScale=9 EnableMultipleRuns=false MultipleRuns=1 AdditionalOptions="" )"
        LR"(BaseOptionName="" FilterText=""} TimeSteps("a b"="1ns"))");
    // The time steps stand after the settings block, and a list inside the block is not read.
    EXPECT_TRUE(Read<TransientSimulationSettings>(LR"(SimulationSettings{TimeSteps(a="1")})").TimeSteps.empty());

    // Operations in a list are stored under an empty name, each in a block of its own.
    EXPECT_EQ(Write(Read<MeshOperationList>(LR"(MeshOperations{MeshOperation{Type="kMeshSetupLength"}})")),
              LR"(MeshOperations{""{MeshOperation{Name="" Enabled=true RefineInside=false Region="" SolveInside=false )"
              LR"(Type="kMeshSetupLength" NetsLayers{} RestrictElem=false NumMaxElem="1000" RestrictLength=true )"
              LR"(MaxLength="1mm"}}})");
    EXPECT_TRUE(
        Holds(Write(SweepData()),
              LR"(MinSolvedFreq="0.01GHz" MatrixConvEntryList{} VORTRegionsParallelSimConfig{} Frequencies())"));
    // An unknown type has no settings to write, so the position and the sweeps are all that is
    // left.
    EXPECT_EQ(Write(SimSetupInfo(SimSetupType::kUnknown)), L"Position=0 SweepDataList{}");
    // The empty block in the second text resets the nets read from the first.
    EXPECT_TRUE(Rewrite<VORTPISimulationSettings>(LR"(SimulationSettings{IncludeNets="GND"})",
                                                  L"SimulationSettings{}") == Write(VORTPISimulationSettings()));
}

TEST(StoredForm, KeepsTheUnitOfAnExpression) {
    ExtentSettings extents;
    // The unit belongs to the whole sum: (1 + 2) mm is 0.003. Attached to the last term alone it
    // would give about 1.002.
    extents.AirHorExt.Ext = Value(L"1 + 2", Units::kMillimetre);
    EXPECT_DOUBLE_EQ(Read<ExtentSettings>(Write(extents)).AirHorExt.Ext.GetValue(), 0.003);

    const MatrixConvEntry limits(L"a", L"b", Value(), Value(L"60 + 120", Units::kDegree));
    // 60 + 120 degrees are 180, and the limit comes back in radians.
    EXPECT_DOUBLE_EQ(limits.GetPhaseLimitValue(), std::numbers::pi);

    BaseOptions options;
    options.SetValueOption(L"osc_freq_swp_start", Value(L"1 + 2", Units::kGigahertz), /*force=*/true);
    Value start;
    EXPECT_TRUE(Read<BaseOptions>(Write(options)).GetValueOption(L"osc_freq_swp_start", start));
    // The same rule holds for options: 1 + 2 in gigahertz is 3e9.
    EXPECT_DOUBLE_EQ(start.GetValue(), 3e9);
}

// The result tells a complete reading from one with wrong or missing items, but each class has its
// own idea of what may be missing. Port settings accept an empty text, for instance, and via
// settings do not.
TEST(StoredForm, GivesTheResultsThatCallersRelyOn) {
    constexpr int k_Ok = io::kReadOk, k_Bad = io::kReadPartly, k_Missing = io::kReadMissing;
    const AString operation =
        LR"(Name="" Enabled=true RefineInside=true Type="kMeshSetupBase" NetsLayers{NLString=""})";
    // Ends in a space so that a further item can be appended. The solver counts as incomplete
    // until EnhancedLowFreqAccuracy follows its block.
    const AString solver = L"VORTSolverSettings{OrderBasis=1 RelativeResidual=1 UseShellElements=true} ";
    // An item of the wrong kind gives k_Bad in some classes, but a sweep accepts Enabled=3 as
    // fine. Extents may lack their version, which the Mid call cuts from the front of the text,
    // and still succeed, whereas an empty text does not. Operations need their own keys: the
    // common ones satisfy MeshOperation and leave LengthMeshOperation incomplete.
    const std::pair<int, int> cases[] = {
        {GetResult<ViaSettings>(L""), k_Missing},
        {GetResult<PLXDCSettings>(L""), k_Missing},
        {GetResult<VORTPortSettings>(L""), k_Ok},
        {GetResult<FixedMeshSettings>(L""), k_Ok},
        {GetResult<AdaptiveSettings>(L""), k_Ok},
        {GetResult<VORTAdaptiveSettings>(L"VORTAdaptiveSettings{}"), k_Ok},
        {GetResult<VORTAdaptiveSettings>(L"VORTAdaptiveSettings{AdaptiveSettings{}}"), k_Missing},
        {GetResult<ViaSettings>(L"ViaSettings{ViaMaterial=1}"), k_Bad},  // the last result counts
        {GetResult<VORTSolverSettings>(solver), k_Missing},
        {GetResult<VORTSolverSettings>(solver + L"EnhancedLowFreqAccuracy=true"), k_Ok},
        {GetResult<FMDSimulationSettings>(L""), k_Missing},
        {GetResult<FMDSimulationSettings>(L"SimulationSettings{Enabled=true}"), k_Ok},
        {GetResult<VORTSimulationSettings>(LR"(SimulationSettings{Enabled=true Auto=true SolveSliderType="Balanced"})"),
         k_Ok},
        {GetResult<PLXDCIRSimulationSettings>(Write(PLXSimulationSettings())), k_Ok},
        {GetResult<GlimmerSimulationSettings>(Write(SentrySimulationSettings())), k_Missing},
        {GetResult<LNASimulationSettings>(Write(LNASimulationSettings())), k_Missing},
        {GetResult<BaseOptions>(L""), k_Ok},
        {GetResult<MeshOperation>(operation), k_Ok},
        {GetResult<MeshOperation>(operation + L" Region=1"), k_Bad},
        {GetResult<LengthMeshOperation>(operation), k_Missing},
        {GetResult<MatrixConvEntry>(L""), k_Ok},
        {GetResult<CVORTRegionComputeResource>(L""), k_Ok},
        {GetResult<SweepData>(L"Enabled=3"), k_Ok},
        {GetResult<SweepDataList>(L""), k_Missing},
        {GetResult<SweepDataList>(L"SweepDataList{a{} b=1}"), k_Bad},
        {GetResult<SimSetupInfo>(LR"(Position=1 SimSetupType="kFMD")"), k_Ok},
        {GetResult<SimSetupInfo>(LR"(Position=1 SimSetupType="kUnknown")"), k_Bad},
        {GetResult<CMeshingParams>(Write(CMeshingParams())), k_Ok},
        {GetResult<ExtentSettings>(Write(ExtentSettings()).Mid(AString(L"Version=2").size())), k_Ok},
        {GetResult<ExtentSettings>(L""), k_Missing}};
    // The rows hold bare numbers, so the index, counted from 0, is what identifies a failure.
    for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(cases[i].first, cases[i].second) << "case " << i;
}
