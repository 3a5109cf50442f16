/*
 * Tests SimSetupInfo, which pairs a setup type with a settings object of a matching class,
 * together with the comparison rules of the settings themselves. Setups are assigned, packed and
 * read across types to show when the settings object is kept and when it is replaced. The later
 * tests fix which differences in numbers, options, lists and meshing parameters count as a change.
 */
#include "Settings.h"

using enum SimSetupType;

TEST(SimSetupInfo, AssignsAndComparesAcrossAllTypes) {
    // Runs through every pair of types, including a type with itself, and relies on kUnknown being
    // the last enumerator.
    for (int from = 0; from <= int(kUnknown); ++from)
        for (int to = 0; to <= int(kUnknown); ++to) {
            SimSetupInfo source{SimSetupType(from)}, target{SimSetupType(to)};
            // New setups match when their types do, except that an unknown setup does not even
            // match another unknown one.
            EXPECT_EQ(target.IsSameSetup(source), from == to && to != int(kUnknown)) << from << ' ' << to;
            source.Name = L"source";
            source.Position = 3;
            source.SetEnabled(false);
            source.Sweeps.AddSweep(SweepData(L"s"));
            if (from == int(kPlexon)) source.GetPLXSimulationSettings().SISliderPos = 2;
            target.Name = L"target";
            target = source;
            // Assignment leaves the name of the target alone. The packed texts still agree, so the
            // name is not part of them.
            EXPECT_EQ(target.Name, L"target");
            EXPECT_EQ(target.Pack(), source.Pack()) << from << ' ' << to;
            EXPECT_EQ(target.IsSameSetup(source), from != int(kUnknown)) << from << ' ' << to;

            // The type changes while settings of a derived class stay. What is read has those of the type.
            source.EnsureSettingsForType(SimSetupType(to));
            source.SetEnabled(true);  // which options don't store
            SimSetupInfo read;
            read.Unpack(source.Pack());
            // Asked in both directions, because the object on one side may still have a derived
            // class while the one read has exactly the class of the type.
            EXPECT_EQ(source.IsSameSetup(read), to != int(kUnknown)) << from << ' ' << to;
            EXPECT_EQ(read.IsSameSetup(source), to != int(kUnknown)) << from << ' ' << to;
        }
}

TEST(SimSetupInfo, KeepsSettingsThatSuitTheTypeRead) {
    SimSetupInfo setup(kPlexonDCIR);
    setup.GetPLXDCIRSimulationSettings().DCIR.ViaReportPath = L"vias";
    // No type is given here, so the items go into the settings that the setup already has.
    ReadInto(setup, L"SimulationSettings{SISliderPos=2}");
    ReadInto(setup, LR"(SimSetupType="kPlexon")");
    EXPECT_EQ(setup.GetSimSetupType(), kPlexon);
    EXPECT_EQ(setup.GetPLXSimulationSettings().SISliderPos, 2);
    // The path survives the change to kPlexon, so the settings object was kept and not built anew.
    EXPECT_EQ(setup.GetPLXDCIRSimulationSettings().DCIR.ViaReportPath, L"vias");

    // The settings held so far do not suit kFMD, so new ones take their place and receive the
    // items.
    ReadInto(setup, LR"(SimSetupType="kFMD" SimulationSettings{ViaSettings{ViaNumSides=9}})");
    EXPECT_EQ(setup.GetSimulationSettings().Via.ViaNumSides, 9);
    setup.GetVORTSimulationSettings().Via.ViaNumSides = 3;  // changes neither the setup nor the constant defaults
    EXPECT_EQ(setup.GetFMDSimulationSettings().Via.ViaNumSides, 9);
    // Through a constant setup of another type the getter gives default settings, whose 6 is
    // untouched by the 3 written above.
    EXPECT_EQ(std::as_const(setup).GetVORTSimulationSettings().Via.ViaNumSides, 6);
}

TEST(SimSetupInfo, NoticesOtherOptionsAndSweeps) {
    SimSetupInfo a(kAnalysisOption), b(kAnalysisOption);
    // An option that is set on one side and absent on the other is already a difference.
    a.GetBaseOptions().SetIntOption(L"dc_maxiter", 300, false);
    EXPECT_FALSE(a.IsSameSetup(b));
    b.GetBaseOptions().SetIntOption(L"dc_maxiter", 301, false);
    EXPECT_FALSE(a.IsSameSetup(b));
    b.GetBaseOptions().SetIntOption(L"dc_maxiter", 300, false);
    EXPECT_TRUE(a.IsSameSetup(b));
    b.Sweeps.AddSweep(SweepData());
    EXPECT_FALSE(a.IsSameSetup(b));
}

TEST(SimSetupInfo, NoticesOtherAdaptiveFrequencies) {
    SimSetupInfo setup(kFMD);
    setup.Unpack(setup.Pack());  // fills the lists
    // One of the two broadband entries goes, so the comparison has to work on lists that are
    // shorter than the defaults.
    setup.GetFMDSimulationSettings().Adaptive.BroadbandFrequencyDataList.Entries.pop_back();
    // The copies have lists of their own: changing an entry in one must not change the setup they
    // are compared with.
    SimSetupInfo frequency = setup, passes = setup;
    EXPECT_TRUE(frequency.IsSameSetup(setup));
    frequency.GetFMDSimulationSettings().Adaptive.BroadbandFrequencyDataList.Entries[0].AdaptiveFrequency = L"1GHz";
    passes.GetFMDSimulationSettings().Adaptive.MultiFrequencyDataList.Entries[1].MaxPasses = 5;
    EXPECT_FALSE(frequency.IsSameSetup(setup));
    EXPECT_FALSE(passes.IsSameSetup(setup));
}

TEST(SimulationSettings, OfAnotherClassGiveOnlyTheirEnabledFlag) {
    FMDSimulationSettings planar;
    planar.Enabled = false;
    planar.Via.ViaNumSides = 9;
    VORTSimulationSettings spatial;
    // The direct way refuses another class and changes nothing, so Enabled is still true below.
    EXPECT_EQ(spatial.AssignFrom(planar), nullptr);
    EXPECT_TRUE(spatial.Enabled);
    // The cast selects the assignment of the base class, which brings over the flag but leaves the
    // via settings at their default of 6.
    static_cast<BaseSimulationSettings&>(spatial) = planar;
    EXPECT_FALSE(spatial.Enabled);
    EXPECT_EQ(spatial.Via.ViaNumSides, 6);

    EXPECT_FALSE(spatial.IsSameSettings(PLXSimulationSettings()));
    // The answer depends on the side that is asked. VORT settings simply say no to another class,
    // while these four throw, so a caller must make sure that the classes match first.
    EXPECT_THROW(PLXSimulationSettings().IsSameSettings(spatial), std::bad_cast);
    EXPECT_THROW(PLXDCIRSimulationSettings().IsSameSettings(PLXSimulationSettings()), std::bad_cast);
    EXPECT_THROW(PLXEMISimulationSettings().IsSameSettings(spatial), std::bad_cast);
    EXPECT_THROW(VORTPISimulationSettings().IsSameSettings(spatial), std::bad_cast);
}

namespace {
template <class T>
bool AreEqual(const AString& a, const AString& b) {
    return Read<T>(a) == Read<T>(b);
}
}  // namespace

TEST(SimulationSettings, CompareNumbersByTheirOwnRules) {
    const auto snap = [](const wchar_t* text) {
        return AString::Format(LR"(AdvancedMeshSettings{LayerSnapTol="%s"})", text);
    };
    EXPECT_TRUE(AreEqual<AdvancedMeshSettings>(snap(L"1e-5"), snap(L"0.00001")));
    // The texts are compared as quantities: 1mm is 1000um and 1mil is 25.4um. A number without a
    // unit is not a length, so "0.001" differs from "1mm".
    EXPECT_TRUE(AreEqual<AdvancedMeshSettings>(snap(L"1mm"), snap(L"1000um")));
    EXPECT_TRUE(AreEqual<AdvancedMeshSettings>(snap(L"1mil"), snap(L"25.4um")));
    EXPECT_FALSE(AreEqual<AdvancedMeshSettings>(snap(L"1mm"), snap(L"0.001")));
    // Against the default 2, a relative difference of 1e-15 is ignored and one of 1e-13 counts.
    EXPECT_TRUE(AreEqual<VORTPortSettings>(L"", L"VORTPortSettings{MaxDeltaZ0=2.000000000000002}"));
    EXPECT_FALSE(AreEqual<VORTPortSettings>(L"", L"VORTPortSettings{MaxDeltaZ0=2.0000000000002}"));
    // Here the tolerance is much coarser: 0.005 still passes for the default, 0.02 does not.
    EXPECT_TRUE(AreEqual<CVORTRegionComputeResource>(L"", L"ComputeResourcePercentage=0.005"));
    EXPECT_FALSE(AreEqual<CVORTRegionComputeResource>(L"", L"ComputeResourcePercentage=0.02"));
    // The tolerance has no effect while passivity is not enforced, so it is not compared.
    EXPECT_TRUE(AreEqual<SweepData>(L"EnforcePassivity=false", L"EnforcePassivity=false PassivityTolerance=1"));
    EXPECT_TRUE(AreEqual<MatrixConvData>(L"", L"MagMinThreshold=1"));
}

TEST(CMeshingParams, TellsWhatShapesTheMesh) {
    // IsEqual asks about the stored parameters and IsSameMesh about the mesh alone, so a new
    // frequency or a change of Verbose fails the first and passes the second. Tolerances differ by
    // field: EdgeMeshRatio may be 0.1000000005 but not 0.100000002, SmallVoidArea may be 5e-19 but
    // not 2e-18, and for ViaDensity even 1e-30 counts.
    const struct {
        const wchar_t* items;
        bool isEqual, isSameMesh;
    } cases[] = {
        {L"Frequency=2e9@3 MeshSizeFactor=2 MinAngle=1@51 MaxRatio=1 InfArraySkew=1 Verbose=true", false, true},
        {L"EdgeMeshRatio=0.1000000005 SmallVoidArea=5e-19", true, true},
        {L"EdgeMeshRatio=0.100000002", false, false},
        {L"SmallVoidArea=2e-18", false, false},
        {L"ViaDensity=1e-30", false, false},
        {L"LayerSnapTol=1e-5@36", false, false},
        {L"ICModeLength=5.000000000000001e-8@90", true, true},
        {LR"(ViaMaterial="gold")", true, true}};
    for (const auto& c : cases) {
        const auto other = Read<CMeshingParams>(c.items);
        EXPECT_EQ(CMeshingParams().IsEqual(other), c.isEqual) << AString(c.items);
        EXPECT_EQ(CMeshingParams().IsSameMesh(other), c.isSameMesh) << AString(c.items);
    }
    CMeshingParams sheet, shells, thin;  // differ in fields that are not stored
    // The chain sets one field in each of two objects, so each of the three objects differs from
    // the defaults in a single field. Even 1e-30 is enough to count.
    sheet.ZeroMetalLayerThickness = thin.ThinDielectric = 1e-30;
    shells.UseShellElements = true;
    for (const CMeshingParams& other : {sheet, shells, thin}) EXPECT_FALSE(CMeshingParams().IsSameMesh(other));

    // Names are found without regard to case and come back in their standard spelling. Unknown
    // names and values out of range both fall back to the wire bond.
    EXPECT_EQ(Style25DViaToName(Style25DViaFromName(L"RIBBON")), L"Ribbon");
    EXPECT_EQ(Style25DViaFromName(L"other"), Style25DVia::kWirebond);
    EXPECT_EQ(Style25DViaToName(Style25DVia(-1)), L"Wirebond");
}

TEST(CMeshingParams, CarriesItsBlockAlong) {
    auto params = Read<CMeshingParams>(L"AuxBlock{n=1 extra{x=1}}");
    // A text without the block reports that something is missing, yet the nested block read before
    // stays in the object.
    EXPECT_EQ(ReadInto(params, L""), io::kReadMissing);
    EXPECT_EQ(CMeshingParams(params).AuxBlock, params.AuxBlock);
    // The nested block is written again, but the plain item n=1 is not.
    EXPECT_TRUE(Holds(Write(params), L"AuxBlock{extra{x=1}}"));
}
