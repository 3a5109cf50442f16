#include "Settings.h"

namespace {
const AString k_InitialMesh =
    L"<InitialMeshSettings><LambdaRefine>True</LambdaRefine><MeshSizefactor>1.5</MeshSizefactor>"
    L"<UseDefaultLambda>True</UseDefaultLambda></InitialMeshSettings>";
const AString k_Defeature =
    L"<DefeatureSettings><UnionPolygons>True</UnionPolygons><UseDefeature>True</UseDefeature>"
    L"<UseDefeatureAbsLength>False</UseDefeatureAbsLength>"
    L"<RemoveFloatingGeometry>False</RemoveFloatingGeometry><DefeatureAbsLength>0</DefeatureAbsLength>"
    L"<DefeatureRatio>1e-06</DefeatureRatio><SmallVoidArea>0</SmallVoidArea><HealingOption>1</HealingOption>"
    L"<ModelType>0</ModelType><ICMode>1</ICMode><ICLength>50nm</ICLength></DefeatureSettings>";
const AString k_Via =
    L"<ViaSettings><ViaStyle>kViaMesh</ViaStyle><ViaNumSides>6</ViaNumSides><ViaDensity>0</ViaDensity>"
    L"<ViaMaterial>Copper</ViaMaterial></ViaSettings>";
const AString k_CurveApprox =
    L"<CurveApproxSettings><ArcAngle>30deg</ArcAngle><StartAzimuth>0</StartAzimuth>"
    L"<MaxArcPoints>8</MaxArcPoints><UseArcToChordError>False</UseArcToChordError>"
    L"<ArcToChordError>0</ArcToChordError></CurveApproxSettings>";
const AString k_AdvancedMesh =
    L"<AdvancedMeshSettings><MeshDisplayAttributes></MeshDisplayAttributes>"
    L"<Replace3DTriangles>True</Replace3DTriangles><LayerSnapTol>1e-5</LayerSnapTol></AdvancedMeshSettings>";
const AString k_Modelling =
    L"<ModellingSettings><ZeroMetalLayerThickness>0</ZeroMetalLayerThickness>"
    L"<ThinDielectric>0</ThinDielectric></ModellingSettings>";
const AString k_OutputVariable =
    L"<SetupOutputVariable><Name></Name><Expression></Expression><Domain>Sweep</Domain></SetupOutputVariable>";
const AString k_FixedMesh =
    L"<FixedMeshSettings><UseEdgeMesh>False</UseEdgeMesh><UseEdgeMeshAbsLength>False</UseEdgeMeshAbsLength>"
    L"<EdgeMeshRatio>0.1</EdgeMeshRatio><EdgeMeshAbsLength>1</EdgeMeshAbsLength></FixedMeshSettings>";
const AString k_QualityRefine =
    L"<QualityRefineSettings><QualityRefine>True</QualityRefine><UniformityRefine>False</UniformityRefine>"
    L"<MinAngle>15</MinAngle><MaxRatio>2</MaxRatio><LayerProjectThickness>0</LayerProjectThickness>"
    L"</QualityRefineSettings>";
const AString k_FMDSolver =
    L"<FMDSolverSettings><UseLoopTree>True</UseLoopTree><AccuracyLevel>2</AccuracyLevel>"
    L"<DesignType>kGeneric</DesignType><StartFastSolverAt>3000</StartFastSolverAt></FMDSolverSettings>";
const AString k_Port =
    L"<VORTPortSettings><MaxDeltaZ0>2</MaxDeltaZ0><SetTrianglesWavePort>False</SetTrianglesWavePort>"
    L"<MinTrianglesWavePort>100</MinTrianglesWavePort><MaxTrianglesWavePort>500</MaxTrianglesWavePort>"
    L"</VORTPortSettings>";
const AString k_Solver =
    L"<VORTSolverSettings><OrderBasis>-1</OrderBasis><SolverType>kDirectSolver</SolverType>"
    L"<RelativeResidual>0.0001</RelativeResidual><UseShellElements>False</UseShellElements>"
    L"<EnhancedLowFreqAccuracy>False</EnhancedLowFreqAccuracy></VORTSolverSettings>";
const AString k_DCR =
    L"<DCRSettings><ConductionMaxPasses>10</ConductionMaxPasses><ConductionMinPasses>1</ConductionMinPasses>"
    L"<ConductionMinConvergedPasses>1</ConductionMinConvergedPasses><ConductionPerError>1</ConductionPerError>"
    L"<ConductionPerRefine>30</ConductionPerRefine></DCRSettings>";
const AString k_PLXAdvanced =
    L"<PLXAdvancedSettings><IncludeCoPlaneCoupling>True</IncludeCoPlaneCoupling>"
    L"<IncludeInterPlaneCoupling>False</IncludeInterPlaneCoupling>"
    L"<IncludeSplitPlaneCoupling>True</IncludeSplitPlaneCoupling>"
    L"<IncludeFringeCoupling>True</IncludeFringeCoupling><IncludeTraceCoupling>True</IncludeTraceCoupling>"
    L"<XtalkThreshold>-34</XtalkThreshold><MaxCoupledLines>12</MaxCoupledLines><MinVoidArea>2mm2</MinVoidArea>"
    L"<MinPadAreaToMesh>1mm2</MinPadAreaToMesh><MinPlaneAreaToMesh>6.25e-6mm2</MinPlaneAreaToMesh>"
    L"<SnapLengthThreshold>2.5um</SnapLengthThreshold><MeshAutoMatic>True</MeshAutoMatic>"
    L"<MeshFrequency>4GHz</MeshFrequency><ReturnCurrentDistribution>False</ReturnCurrentDistribution>"
    L"<IncludeVISources>False</IncludeVISources><IncludeInfGnd>False</IncludeInfGnd>"
    L"<InfGndLocation>0mm</InfGndLocation><PerformERC>False</PerformERC>"
    L"<IgnoreNonFunctionalPads>True</IgnoreNonFunctionalPads></PLXAdvancedSettings>";
const AString k_PLXDC =
    L"<PLXDCSettings><UseDCCustomSettings>False</UseDCCustomSettings><PlotJV>True</PlotJV>"
    L"<ComputeInductance>False</ComputeInductance><ContactRadius>0.1mm</ContactRadius>"
    L"<DCSliderPos>1</DCSliderPos></PLXDCSettings>";
const AString k_PLXDCAdvanced =
    L"<PLXDCAdvancedSettings><DcMinPlaneAreaToMesh>0.25mm2</DcMinPlaneAreaToMesh>"
    L"<DcMinVoidAreaToMesh>0.01mm2</DcMinVoidAreaToMesh><MaxInitMeshEdgeLength>2.5mm</MaxInitMeshEdgeLength>"
    L"<PerformAdaptiveRefinement>True</PerformAdaptiveRefinement><MaxNumPasses>5</MaxNumPasses>"
    L"<MinNumPasses>1</MinNumPasses><PercentLocalRefinement>20</PercentLocalRefinement>"
    L"<EnergyError>2</EnergyError><MeshBws>True</MeshBws><RefineBws>False</RefineBws><MeshVias>True</MeshVias>"
    L"<RefineVias>False</RefineVias><NumBwSides>8</NumBwSides><NumViaSides>8</NumViaSides>"
    L"</PLXDCAdvancedSettings>";
const AString k_PLXDCIR =
    L"<PLXDCIRSettings><CalyraTempFile></CalyraTempFile><SourceTermsToGround></SourceTermsToGround>"
    L"<ExportDCThermalData>False</ExportDCThermalData><ImportThermalData>False</ImportThermalData>"
    L"<FullDCReportPath></FullDCReportPath><ViaReportPath></ViaReportPath><PerPinResPath></PerPinResPath>"
    L"<DCReportConfigFile></DCReportConfigFile><DCReportShowActiveDevices>False</DCReportShowActiveDevices>"
    L"<PerPinUsePinFormat>False</PerPinUsePinFormat><m_UseLoopResForPerPin>False</m_UseLoopResForPerPin>"
    L"</PLXDCIRSettings>";
const AString k_AdaptiveFrequency =
    L"<AdaptiveFrequencyData><AdaptiveFrequency>5e9</AdaptiveFrequency><MaxDelta>0.02</MaxDelta>"
    L"<MaxPasses>10</MaxPasses><Expressions></Expressions></AdaptiveFrequencyData>";
const AString k_Entry =
    L"<MatrixConvEntry><Port1></Port1><Port2></Port2><MagLimit></MagLimit><PhaseLimit></PhaseLimit>"
    L"</MatrixConvEntry>";
const AString k_Resource =
    L"<VORTRegionComputeResource><RegionID>-1</RegionID>"
    L"<ComputeResourcePercentage>0</ComputeResourcePercentage></VORTRegionComputeResource>";
const AString k_Adaptive =
    L"<AdaptiveSettings><DoAdaptive>True</DoAdaptive><SaveFields>False</SaveFields>"
    L"<SaveRadFieldsOnly>False</SaveRadFieldsOnly><MaxRefinePerPass>30</MaxRefinePerPass>"
    L"<MinPasses>1</MinPasses><MinConvergedPasses>1</MinConvergedPasses><AdaptType>kSingle</AdaptType>"
    L"<Basic>True</Basic><SingleFrequencyDataList></SingleFrequencyDataList>"
    L"<BroadbandFrequencyDataList></BroadbandFrequencyDataList>"
    L"<MultiFrequencyDataList></MultiFrequencyDataList></AdaptiveSettings>";
const AString k_VORTAdaptive =
    L"<VORTAdaptiveSettings><UseMaxRefinement>False</UseMaxRefinement><MaxRefinement>1000000</MaxRefinement>"
    L"<UseConvergenceMatrix>0</UseConvergenceMatrix><MatrixConvData><AllConstant>False</AllConstant>"
    L"<AllDiagConstant>False</AllDiagConstant><AllOffDiagConstant>False</AllOffDiagConstant>"
    L"<MagMinThreshold>0.01</MagMinThreshold><MatrixConvEntryList></MatrixConvEntryList></MatrixConvData>" +
    k_Adaptive + L"</VORTAdaptiveSettings>";
const AString k_Common = L"<Enabled>True</Enabled>" + k_InitialMesh + k_Defeature + k_Via + k_CurveApprox +
                         k_AdvancedMesh + k_Modelling + L"<SetupOutputVariables></SetupOutputVariables>";
const AString k_VORT = L"<SimulationSettings>" + k_Common +
                       L"<Auto>False</Auto><SolveSliderType>Balanced</SolveSliderType>" + k_VORTAdaptive + k_Port +
                       k_Solver + k_DCR + L"</SimulationSettings>";
const AString k_FMD = L"<SimulationSettings>" + k_Common + k_Adaptive + k_FixedMesh + k_QualityRefine + k_FMDSolver +
                      L"</SimulationSettings>";
const AString k_PLXContents = L"<Enabled>True</Enabled>" + k_PLXAdvanced +
                              L"<UseSISettings>True</UseSISettings><UseCustomSettings>False</UseCustomSettings>"
                              L"<SISliderPos>1</SISliderPos><PISliderPos>1</PISliderPos>" +
                              k_PLXDC + k_PLXDCAdvanced;
const AString k_EMI =
    L"<SimulationSettings><Enabled>True</Enabled><RulesXml></RulesXml><TagsXml></TagsXml><Settings></Settings>"
    L"</SimulationSettings>";
const AString k_VORTPI =
    L"<SimulationSettings><Enabled>True</Enabled><Settings></Settings><PISliderPos>0</PISliderPos>"
    L"<ModelType>1</ModelType><MinPlaneAreaToMesh>0.25mm2</MinPlaneAreaToMesh>"
    L"<MinVoidAreaToMesh>0.01mm2</MinVoidAreaToMesh><SnapLengthThreshold>2.5um</SnapLengthThreshold>"
    L"<IncludeEnhancedBondWireModeling>False</IncludeEnhancedBondWireModeling>"
    L"<SurfaceRoughnessModel>None</SurfaceRoughnessModel><RMSSurfaceRoughness>0</RMSSurfaceRoughness>"
    L"<PerformERC>False</PerformERC><AutoSelectNetsForSimulation>True</AutoSelectNetsForSimulation>"
    L"<IgnoreDummyNetsForSelectedNets>True</IgnoreDummyNetsForSelectedNets><IncludeNets></IncludeNets>"
    L"<ImprovedLossModel>Level 1</ImprovedLossModel><IgnoreSmallHoles>0</IgnoreSmallHoles>"
    L"<IgnoreSmallHolesMinDiameter></IgnoreSmallHolesMinDiameter><ErrorTolerance>Default</ErrorTolerance>"
    L"<ConductorModeling>Mesh Inside</ConductorModeling>"
    L"<IncludeImprovedLossHandling>False</IncludeImprovedLossHandling>"
    L"<IncludeImprovedDielectricFillRefinement>False</IncludeImprovedDielectricFillRefinement>"
    L"</SimulationSettings>";
const AString k_LNA =
    L"<SimulationSettings><Enabled>True</Enabled><GroupDelay>False</GroupDelay>"
    L"<Perturbation>0.1</Perturbation><Noise>False</Noise><Skip_DC>False</Skip_DC>"
    L"<AdditionalOptions></AdditionalOptions><BaseOptionName></BaseOptionName><FilterText></FilterText>"
    L"</SimulationSettings>";
const AString k_Transient =
    L"<SimulationSettings><Enabled>True</Enabled><TimeSteps></TimeSteps><Accuracy></Accuracy>"
    L"<EnableTransientNoise>False</EnableTransientNoise><NoiseFmax></NoiseFmax><NoiseFmin></NoiseFmin>"
    L"<m_NoiseTmin>0</m_NoiseTmin><m_NoiseScale>1</m_NoiseScale><NoiseSeed>0</NoiseSeed>"
    L"<EnableMultipleRuns>False</EnableMultipleRuns><MultipleRuns>1</MultipleRuns>"
    L"<AdditionalOptions></AdditionalOptions><BaseOptionName></BaseOptionName><FilterText></FilterText>"
    L"</SimulationSettings>";
const AString k_Glimmer =
    L"<SimulationSettings><Enabled>True</Enabled><Delay>1e-9</Delay>"
    L"<RunMissingStepResponses>True</RunMissingStepResponses><RepeatBitPattern>0</RepeatBitPattern>"
    L"<EyeProbeName></EyeProbeName><UsePDResults>False</UsePDResults><AdditionalOptions></AdditionalOptions>"
    L"<BaseOptionName></BaseOptionName></SimulationSettings>";
const AString k_Sentry =
    L"<SimulationSettings><Enabled>True</Enabled><Delay>1e-9</Delay>"
    L"<RunMissingStepResponses>True</RunMissingStepResponses><AdditionalOptions></AdditionalOptions>"
    L"<BaseOptionName></BaseOptionName></SimulationSettings>";
const AString k_AMI =
    L"<SimulationSettings><UseTimeStep>False</UseTimeStep><Enabled>True</Enabled><TimeStep>5e-10</TimeStep>"
    L"<RevToLegacy>False</RevToLegacy><SamplesPerBit>32</SamplesPerBit><DataBlockSize>10000</DataBlockSize>"
    L"<AdditionalOptions></AdditionalOptions><BaseOptionName></BaseOptionName></SimulationSettings>";
const AString k_Sweep =
    L"<SweepData><Name></Name><Enabled>True</Enabled><FreqSweepType>kInterpolating</FreqSweepType>"
    L"<UseM4XForDC>False</UseM4XForDC><SaveFields>False</SaveFields>"
    L"<SaveRadFieldsOnly>False</SaveRadFieldsOnly><RelativeSError>0.005</RelativeSError>"
    L"<EnforceCausality>False</EnforceCausality><EnforcePassivity>True</EnforcePassivity>"
    L"<PassivityTolerance>0.0001</PassivityTolerance><ComputeDCPoint>False</ComputeDCPoint>"
    L"<PlexonWith3DDDM>False</PlexonWith3DDDM><UseVORTSolverRegions>False</UseVORTSolverRegions>"
    L"<UseVORTSolverRegionSchGen>False</UseVORTSolverRegionSchGen>"
    L"<UseVORTSolverRegionParallelSolve>False</UseVORTSolverRegionParallelSolve>"
    L"<NumParallelVORTRegions>1</NumParallelVORTRegions>"
    L"<VORTRegionsParallelSimConfig></VORTRegionsParallelSimConfig>"
    L"<VORTSolverRegionsSetupName></VORTSolverRegionsSetupName>"
    L"<VORTSolverRegionsSweepName></VORTSolverRegionsSweepName><AutoSMatOnlySolve>True</AutoSMatOnlySolve>"
    L"<MinFreqSMatOnlySolve>1MHz</MinFreqSMatOnlySolve><MaxSolutions>250</MaxSolutions>"
    L"<InterpUsePortImpedance>True</InterpUsePortImpedance><InterpUsePropConst>True</InterpUsePropConst>"
    L"<InterpUseFullBasis>True</InterpUseFullBasis><FastSweep>False</FastSweep>"
    L"<AdaptiveSampling>False</AdaptiveSampling><EnforceDCAndCausality>False</EnforceDCAndCausality>"
    L"<AdvDCExtrapolation>False</AdvDCExtrapolation><MatrixConvEntryList></MatrixConvEntryList>"
    L"<FrequencyString></FrequencyString><FrequencyList></FrequencyList></SweepData>";
const AString k_Length =
    L"<LengthMeshOperation><Name></Name><Enabled>True</Enabled><RefineInside>False</RefineInside>"
    L"<SolveInside>False</SolveInside><Region></Region><RestrictElem>False</RestrictElem>"
    L"<RestrictLength>True</RestrictLength><NumMaxElem>1000</NumMaxElem><MaxLength>1mm</MaxLength>";
const AString k_SkinDepth =
    L"<SkinDepthMeshOperation><Name></Name><Enabled>True</Enabled><RefineInside>False</RefineInside>"
    L"<SolveInside>False</SolveInside><Region></Region><SkinDepth>1um</SkinDepth>"
    L"<SurfTriLength>1mm</SurfTriLength><NumLayers>2</NumLayers><RestrictElem>False</RestrictElem>"
    L"<NumMaxElem>1000</NumMaxElem>";
}  // namespace

TEST(TaggedText, ShowsEveryDefault) {
    const AString open = L"<SimulationSettings>", close = L"</SimulationSettings>";
    const std::pair<SimSetupType, AString> setups[] = {
        {SimSetupType::kVORT, L"kVORT</SimSetupType>" + k_VORT},
        {SimSetupType::kFMD, L"kFMD</SimSetupType>" + k_FMD},
        {SimSetupType::kPlexon, L"kPlexon</SimSetupType>" + open + k_PLXContents + close},
        {SimSetupType::kLNA, L"kLNA</SimSetupType>" + k_LNA},
        {SimSetupType::kTransient, L"kTransient</SimSetupType>" + k_Transient},
        {SimSetupType::kGlimmer, L"kGlimmer</SimSetupType>" + k_Glimmer},
        {SimSetupType::kSentry, L"kSentry</SimSetupType>" + k_Sentry},
        {SimSetupType::kAMI, L"kAMI</SimSetupType>" + k_AMI},
        {SimSetupType::kAnalysisOption, L"kAnalysisOption</SimSetupType><ModifiedOptions></ModifiedOptions>"},
        {SimSetupType::kPlexonDCIR, L"kPlexonDCIR</SimSetupType>" + open + k_PLXContents + k_PLXDCIR + close},
        {SimSetupType::kPlexonEMI, L"kPlexonEMI</SimSetupType>" + k_EMI},
        {SimSetupType::VORTPI, L"VORTPI</SimSetupType>" + k_VORTPI},
        {SimSetupType::kUnknown, L"kUnknown</SimSetupType>"},
        {SimSetupType(-5), L"kUnknown</SimSetupType>"}};
    for (const auto& [type, text] : setups)
        EXPECT_EQ(SimSetupInfo(type).GetXMLString(),
                  L"<SimSetupInfo><Name></Name><Position>0</Position><SimSetupType>" + text +
                      L"<SweepDataList></SweepDataList></SimSetupInfo>");

    const std::pair<AString, AString> parts[] = {{SimulationSettings().GetXMLString(), k_Common},
                                                 {SetupOutputVariable().GetXMLString(), k_OutputVariable},
                                                 {AdaptiveFrequencyData().GetXMLString(), k_AdaptiveFrequency},
                                                 {MatrixConvEntry().GetXMLString(), k_Entry},
                                                 {CVORTRegionComputeResource().GetXMLString(), k_Resource},
                                                 {SweepData().GetXMLString(), k_Sweep},
                                                 {LengthMeshOperation().GetXMLString(), k_Length},
                                                 {SkinDepthMeshOperation().GetXMLString(), k_SkinDepth}};
    for (const auto& [text, expected] : parts) EXPECT_EQ(text, expected);
}

TEST(TaggedText, ShowsListsAndOddValues) {
    VORTSimulationSettings odd;
    odd.SolveSliderType = SolveSliderType(3);
    odd.Solver.SolverType = SolverType(3);
    const std::pair<AString, AString> cases[] = {
        {odd.GetXMLString(), L"<SolveSliderType>kUnknown</SolveSliderType>"},
        {odd.GetXMLString(), L"<SolverType>kNumSolverTypes</SolverType>"},
        {Read<TransientSimulationSettings>(LR"(SimulationSettings{} TimeSteps(b="<2>" A="1"))").GetXMLString(),
         L"<TimeSteps><Data><Name>A</Name><Value>1</Value></Data><Data><Name>b</Name><Value><2></Value></Data></"
         L"TimeSteps>"},
        {Read<PLXDCIRSettings>(L"PLXDCIRSettings{SourceTermsToGround(V1=2)}").GetXMLString(),
         L"<SourceTermsToGround><Data><SourceName>V1</SourceName><TermToGround>2</TermToGround></Data></Source"},
        {Read<VORTPISimulationSettings>(LR"(SimulationSettings{IncludeNets="GND;;VDD;"})").GetXMLString(),
         L"<IncludeNets>GND;VDD</IncludeNets>"},
        {Read<SweepData>(LR"(Frequencies("0" "1GHz"))").GetXMLString(), L"<FrequencyList>0,1GHz,</FrequencyList>"},
        {Read<CVORTRegionComputeResource>(L"ComputeResourcePercentage=1e-7").GetXMLString(), L">1E-07<"},
        {Read<VORTAdaptiveSettings>(L"VORTAdaptiveSettings{UseConvergenceMatrix=true MatrixConvEntry{}}")
             .GetXMLString(),
         L"<UseConvergenceMatrix>1</"},
        {Read<MatrixConvData>(L"MatrixConvEntry{}").GetXMLString(), L"<MatrixConvEntryList>" + k_Entry + L"</Matrix"},
        {Read<AdaptiveFrequencyDataList>(L"SingleFrequencyDataList{a{}}").GetXMLString(L"L"),
         L"<L>" + k_AdaptiveFrequency + L"</L>"},
        {Read<VORTSimulationSettings>(
             LR"(SimulationSettings{MeshOperations{MeshOperation{Type="kMeshSetupLength" NetsLayers{NLString="a,b,true"}}}})")
             .GetXMLString(),
         L"</Region><NetsLayers>a,b,True;</Netslayers><RestrictElem>"},
        {Read<VORTSimulationSettings>(LR"(SimulationSettings{MeshOperations{MeshOperation{Type="kMeshSetupLength"}}})")
             .GetXMLString(),
         L"</DCRSettings><MeshOperations>" + k_Length + L"</MeshOperations></SimulationSettings>"}};
    for (const auto& [text, part] : cases) EXPECT_TRUE(Holds(text, part)) << text;
}
