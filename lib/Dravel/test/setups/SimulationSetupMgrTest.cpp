/*
 * Fills managers with simulation setups, stores and reads them, and checks which names and ids are
 * left after clashes, renames and removals. The last two tests take a single SimSetup and check
 * when it is valid and what it hands to the mesher. The fixture expects an empty assertion log at
 * the end, so a test has to take the failures that it provokes. List shows a manager in short
 * form: "a7:1" is name a, id 7, type 1.
 */
#include "Dravel/SimulationSetupMgr.h"

#include <gmock/gmock.h>

#include "SimulationSettings/circuit/TransientSimulationSettings.h"
#include "SimulationSettings/fmd/FMDSimulationSettings.h"
#include "SimulationSettings/plexon/PLXEMISimulationSettings.h"
#include "SimulationSettings/vort/VORTSimulationSettings.h"
#include "scratch/AssertLog.h"
#include "scratch/Records.h"

using testing::ElementsAre;
using enum SimSetupType;

namespace {
void Read(SimulationSetupMgr& setups, const AString& text) { EXPECT_EQ(setups.Read(test::Unpack(text)), 0); }

AString Write(const SimulationSetupMgr& setups) {
    io::CBlock block(L"SimSetups");
    EXPECT_TRUE(setups.Write(block));
    return block.Pack();
}

// Name, id and type of each setup that is written.
AString List(const SimulationSetupMgr& setups) {
    io::CBlock block;
    setups.Write(block);
    AString list;
    // The lists expected below are in the order of the names, not of the ids, as in "b1:3 c0:1".
    for (const io::CBlock_item& item : block.Items()) {
        // Nothing here checks for null, so each item has to be a function that has all three keys.
        const auto get = [&](const wchar_t* key) { return item.AsFunc()->FindValue(key)->GetText(); };
        list += get(L"n") + get(L"id") + L":" + get(L"t") + L" ";
    }
    return list.Trimmed();
}

class SimulationSetupMgrTest : public testing::Test {
protected:
    void TearDown() override { EXPECT_THAT(failures.Take(), ElementsAre()); }

    AssertLog failures;
    SimulationSetupMgr setups;
};
// The log holds the asserted expressions as text, hence the ! and the inner quotes.
const std::string k_NotFound = "!\"Simulation setup not found.\"",
                  k_SameName = "!\"Simulation setup with same name exists.\"";
}  // namespace

TEST_F(SimulationSetupMgrTest, CarriesHostileNamesAndTextsThereAndBack) {
    const AString hostile = L"a \"b\"# =}){(\n\"##%s\u00e4";
    SimSetupInfo& transient = setups.AddSimSetup(hostile, kTransient)->GetSimSetupInfo();
    transient.GetTransientSimulationSettings().TimeSteps[hostile] = hostile;
    // The sum is 0.30000000000000004 and not 0.3, so it takes 17 significant digits to get the
    // same number back.
    transient.GetTransientSimulationSettings().NoiseTmin = 0.1 + 0.2;
    transient.Sweeps.AddSweep(SweepData(hostile));
    // The right side of an assignment is evaluated first, so the text put into RulesXml holds the
    // first setup alone. It is a whole stored block inside another one.
    setups.AddSimSetup(L"", kPlexonEMI)->GetSimSetupInfo().GetPLXEMISimulationSettings().RulesXml = Write(setups);
    setups.AddSimSetup(L"odd", SimSetupType(99));
    const AString stored = Write(setups);

    SimulationSetupMgr read;
    Read(read, stored);
    EXPECT_EQ(Write(read), stored);
    const SimSetupInfo& info = read.FindSimSetup(hostile)->GetSimSetupInfo();
    EXPECT_EQ(info.GetTransientSimulationSettings().TimeSteps.at(hostile), hostile);
    EXPECT_EQ(info.GetTransientSimulationSettings().NoiseTmin, 0.1 + 0.2);
    EXPECT_EQ(info.Sweeps.Sweeps.at(0).Name, hostile);
}

TEST_F(SimulationSetupMgrTest, ReadsEverySetupAndGivesEachAnIdOfItsOwn) {
    // A setup without an id gets the highest id plus one: after 7 and 2, c gets 8 and the new one
    // 9. Nothing follows 2147483647 in an int, so there c gets the free 1. If two setups claim id
    // 1, the later one keeps it and the earlier one moves to 2. But if their names match as well,
    // as a and A do, only the later one stays. A type named in the text v goes before t, even if
    // that text is cut off: 7, not 1.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"x=1 b{}", L"new0:0"},
        {LR"(f(id=7 n="a" t=1) f(id=2 n="b" t="x") f(n="c" t=3 v="}{"))", L"a7:1 b2:0 c8:3 new9:0"},
        {LR"(f(n="a" t=1 v=#"s{SimSetupType="kAMI" Simul"#))", L"a0:7 new1:0"},
        {LR"(f(id=1 n="a") f(id=1 n="A" t=2))", L"A1:2 new2:0"},
        {LR"(f(id=1 n="a") f(id=1 n="b"))", L"a2:0 b1:0 new3:0"},
        {LR"(f(id=0 n="a") f(id=2147483647 n="b") f(n="c"))", L"a0:0 b2147483647:0 c1:0 new2:0"}};
    for (const auto& [items, list] : cases) {
        SimulationSetupMgr read;
        Read(read, AString(L"SimSetups{") + items + L"}");
        // The id of this setup shows which one is given out next after reading.
        read.AddSimSetup(L"new", kVORT);
        EXPECT_EQ(List(read), list);
    }
}

TEST_F(SimulationSetupMgrTest, RenamesRemovesAndRestores) {
    SimSetup* a = setups.AddSimSetup(L"a", kFMD);
    EXPECT_EQ(setups.AddSimSetup(L"A", kLNA), nullptr);
    SimSetup* b = setups.AddSimSetup(L"b", kLNA);
    EXPECT_FALSE(setups.RenameSimSetup(a, L""));
    EXPECT_FALSE(setups.RenameSimSetup(a, L"A"));
    // Three calls were refused, yet there is just one assertion.
    EXPECT_THAT(failures.Take(), ElementsAre("!\"Simulation setup name exists.\""));
    EXPECT_TRUE(setups.RenameSimSetup(a, L"c"));
    // The removed setup isn't deleted: the same pointer puts it back at the end of the test.
    EXPECT_TRUE(setups.MoveSimSetup(b, /*remove=*/true));
    EXPECT_EQ(setups.FindSimSetup(1), nullptr);

    // The copy has setups of its own. It finds neither a, which is still in the source, nor b,
    // which was removed there.
    SimulationSetupMgr copy = setups;
    EXPECT_FALSE(copy.MoveSimSetup(a, /*remove=*/true));
    EXPECT_FALSE(copy.MoveSimSetup(b, /*remove=*/false));
    EXPECT_FALSE(copy.RenameSimSetup(a, L"d"));
    EXPECT_THAT(failures.Take(), ElementsAre(k_NotFound, k_NotFound, k_NotFound));
    EXPECT_TRUE(copy.RenameSimSetup(copy.FindSimSetup(0), L"d"));
    copy.AddSimSetup(L"e", kVORT);
    // e gets 2 although the copy has no setup with id 1: the id of the removed b isn't given out
    // again.
    EXPECT_EQ(List(copy), L"d0:1 e2:0");

    EXPECT_TRUE(setups.MoveSimSetup(b, /*remove=*/false));
    EXPECT_EQ(List(setups), L"b1:3 c0:1");
}

TEST_F(SimulationSetupMgrTest, LosesNoSetupToANamesakeOrATakenId) {
    // Both setups stay although they share a name, so the one with id 0 can still be found and
    // removed.
    Read(setups, LR"(s{f(id=0 n="a") f(id=1 n="a")})");
    SimSetup* earlier = setups.FindSimSetup(0);
    EXPECT_TRUE(setups.MoveSimSetup(earlier, /*remove=*/true));
    // Reading adds to the setups that are there. While the earlier a is away, b can have its id 0.
    Read(setups, LR"(s{f(id=0 n="b")})");
    EXPECT_EQ(List(setups), L"a1:0 b0:0");
    EXPECT_TRUE(setups.MoveSimSetup(earlier, /*remove=*/false));
    EXPECT_THAT(failures.Take(), ElementsAre(k_SameName, k_SameName));
    // The restored a has id 0 again, so b had to move from 0 to 2, the next after 1.
    EXPECT_EQ(List(setups), L"a0:0 b2:0");

    // When a setup is removed, an earlier removed one with the same id gets a new id.
    SimSetup* b = setups.FindSimSetup(L"b");
    setups.MoveSimSetup(b, /*remove=*/true);
    Read(setups, LR"(s{f(id=2 n="c")})");
    setups.MoveSimSetup(setups.FindSimSetup(2), /*remove=*/true);
    EXPECT_TRUE(setups.MoveSimSetup(b, /*remove=*/false));
    EXPECT_EQ(List(setups), L"a0:0 b3:0");
}

TEST(SimSetup, IsValidWithSomethingToSolveFromDCOn) {
    const struct {
        SimSetupType type;
        const wchar_t* items;
        // The number of the one message that is expected, or 0 for a valid setup.
        int message;
    } cases[] = {{kVORT, L"", 0},
                 {kFMD, L"SimulationSettings{AdaptiveSettings{DoAdaptive=false}}", 38219},
                 {kLNA, L"", 38219},
                 {kLNA, LR"(SweepDataList{s{Frequencies("0GHz" "1GHz")} s{Enabled=false}})", 0},
                 {kVORT, LR"(SweepDataList{s{Frequencies("1GHz")} s{}})", 38499},
                 {kVORT, LR"(SweepDataList{s{Frequencies("odd")}})", 38499},
                 {kVORT, L"SweepDataList{s{}}", 38499}};
    // Without adaptive solving or a sweep, kFMD and kLNA have nothing to solve, while kVORT may do
    // without sweeps. The kVORT setups that have sweeps fail, since none of these gives 0 as a
    // frequency.
    for (const auto& c : cases) {
        SimSetup setup(L"name", c.type);
        // The items name no type, so the one from the constructor has to stay.
        setup.GetSimSetupInfo().Unpack(AString(L"s{") + c.items + L"}");
        int numbers = 0;
        const bool isValid = setup.ValidateSimSetup([&](const MorvaneMessage& message) {
            // Adds the numbers up, so that a second message would spoil the sum.
            numbers += message.number;
            EXPECT_EQ(std::get<AString>(message.args.at(0)), L"name");
        });
        EXPECT_EQ(isValid, c.message == 0) << AString(c.items);
        EXPECT_EQ(numbers, c.message) << AString(c.items);
    }
}

TEST(SimSetup, GivesTheMesherWhatItsSettingsSay) {
    SimSetupInfo info(kFMD);
    FMDSimulationSettings& settings = info.GetFMDSimulationSettings();
    settings.Via.ViaMaterial = L"";
    settings.Defeature.DefeatureAbsLength = settings.Defeature.ICModeLength = L"2um";
    settings.FixedMesh.UseEdgeMesh = true;
    settings.FixedMesh.EdgeMeshAbsLength = settings.QualityRefine.LayerProjectThickness = L"3mm";
    settings.QualityRefine.MinAngle = L"0.3rad";
    settings.Adaptive.AdaptType = AdaptType::kMultiFrequencies;
    settings.Adaptive.GetFrequencyList().AddDefaultMultiFrequencies();
    SimSetup setup(L"planar", kVORT);
    // The info brings its type along and makes a kFMD setup of this kVORT one.
    setup.SetSimSetupInfo(info);
    CMeshingParams params = setup.GetMeshingParams();
    EXPECT_EQ(params.Frequency.GetValue(), 2.5e9);
    // The edge mesh is switched on in the settings, but doesn't count until adaptive solving is
    // switched off below.
    EXPECT_FALSE(params.UseEdgeMesh);
    EXPECT_EQ(params.ViaMaterial, L"copper");
    EXPECT_EQ(params.Style25DVia, Style25DVia::kMesh);
    setup.GetSimSetupInfo().GetFMDSimulationSettings().Adaptive.DoAdaptive = false;
    EXPECT_TRUE(setup.GetMeshingParams().UseEdgeMesh);

    // None of the settings that the mesher gets has its default here. A number without a unit doesn't take the unit of
    // an earlier value.
    EXPECT_TRUE(info.Unpack(
        LR"(SimSetupInfo{SimSetupType="kFMD" SimulationSettings{)"
        L"InitialMeshSettings{LambdaRefine=true MeshSizefactor=2.5} "
        L"DefeatureSettings{UseDefeature=true UseDefeatureAbsLength=true RemoveFloatingGeometry=true "
        LR"(DefeatureAbsLength="3e-6" DefeatureRatio=4 SmallVoidArea=5 HealingOption=6 ModelType=7 ICMode=8 )"
        LR"(ICModeLength="9e-9"} ViaSettings{ViaStyle="kViaField" ViaNumSides=10 ViaDensity=11 ViaMaterial="gold"} )"
        LR"(AdvancedMeshSettings{LayerSnapTol="12um"} )"
        LR"(ModellingSettings{ZeroMetalLayerThickness="13um" ThinDielectric="14um"} )"
        L"AdaptiveSettings{DoAdaptive=false} "
        LR"(FixedMeshSettings{UseEdgeMesh=true UseEdgeMeshAbsLength=true EdgeMeshRatio=15 EdgeMeshAbsLength="20"} )"
        LR"(QualityRefineSettings{QualityRefine=true UniformityRefine=true MinAngle="18" MaxRatio=19 )"
        LR"(LayerProjectThickness="0.02"}}})"));
    setup.SetSimSetupInfo(info);
    params = setup.GetMeshingParams();
    // The plain "18" is taken as degrees, 18 * pi / 180 = 0.314..., though the angle before was in
    // radians. The plain "20" is taken as mils, 20 * 0.0000254 = 0.000508 metres, though the
    // length before was in millimetres. The other plain lengths are in metres.
    EXPECT_EQ(
        params.Pack(),
        LR"(MeshingParameters{ProdMajVerID=-1 ProjDesignSetup="" ProdMinVerID=-1 Refine=false Frequency=1e+09@3 )"
        L"LambdaRefine=true MeshSizeFactor=2.5 QualityRefine=true MinAngle=0.3141592653589793@51 UniformityRefine=true "
        L"MaxRatio=19 Smooth=false SmoothingPasses=5 UseEdgeMesh=true UseEdgeMeshAbsLength=true EdgeMeshRatio=15 "
        L"EdgeMeshAbsLength=0.000508@41 LayerProjectThickness=0.02@37 UseDefeature=true UseDefeatureAbsLength=true "
        L"DefeatureRatio=4 DefeatureAbsLength=3e-06@37 InfArrayDimX=0 InfArrayDimY=0 InfArrayOrigX=0 InfArrayOrigY=0 "
        LR"(InfArraySkew=0 ViaNumSides=10 ViaMaterial="gold" Style25DVia="Field" Replace3DTriangles=true )"
        L"LayerSnapTol=1.2e-05@35 ViaDensity=11 VortMesh=false M4xPostProc=false UnitFactor=1000 Verbose=false "
        L"NumberOfProcessors=0 SmallVoidArea=5 RemoveFloatingGeometry=true HealingOption=6 InclBBoxOption=1 "
        L"ModelType=7 ICModeAuto=8 ICModeLength=9e-09@90 AuxBlock{}}");
    // The packed text leaves these two out, so they are checked on their own.
    EXPECT_EQ(params.ZeroMetalLayerThickness, 13e-6);
    EXPECT_EQ(params.ThinDielectric, 14e-6);

    SimSetupInfo spatial(kVORT);
    spatial.GetVORTSimulationSettings().Solver.UseShellElements = true;
    spatial.GetVORTSimulationSettings().Via.ViaStyle = ViaStyle::kViaRibbon;
    // Goes on with the same setup, since the check of MinAngle needs the 18 degrees that the kFMD
    // settings left behind.
    setup.SetSimSetupInfo(spatial);
    params = setup.GetMeshingParams();
    EXPECT_TRUE(params.VortMesh && params.UseShellElements);
    EXPECT_EQ(params.Style25DVia, Style25DVia::kRibbon);
    EXPECT_EQ(params.Frequency.GetValue(), 0);
    EXPECT_EQ(params.MinAngle.GetValueText(), L"18deg");  // as before, since a kVORT setup doesn't set it
    // Unlike kVORT, this type doesn't leave the angle as it was: 18 degrees become 15.
    setup.SetSimSetupInfo(SimSetupInfo(kPlexon));
    EXPECT_EQ(setup.GetMeshingParams().MinAngle.GetValueText(), L"15deg");
}
