/*
 * Checks what reaches the host when a stored database is opened, and what the user is told about
 * data that can't be used. Each test writes libraries into the directory of the fixture, names
 * them in the .def list of their kind, opens a Database on a host and then examines the host's
 * cells, the messages and the asserts. The lists must be written before opening. HostVersionTest
 * compares the complete content of hosts of several versions, while the tests of LoadingTest each
 * look at one kind of damage or one rule for stackups, variables or shared state.
 */
#include <gmock/gmock.h>

#include <regex>
#include <set>
#include <sstream>

#include "Cell.h"
#include "LayerCollection/LCCollection.h"
#include "OALibMgr.h"
#include "StoredDatabase.h"
#include "layout/Objects.h"
#include "plinth/Files.h"
#include "tovhost/System.h"
#include "tovkern/ILayout.h"

namespace ponx {

using testing::Contains;
using testing::ElementsAre;

namespace {

// The place in the stackup and the record go into separate attributes. Nothing makes the number
// and name given here agree with the ID and N inside the record, and some tests let them differ on
// purpose.
oaLayer* AddLayer(oaTech* tech, int number, const char* name, int order, const char* text) {
    oaLayer* layer = oaLayer::create(tech, number, name);
    layer::mTOVOrder.set(layer, order);
    layer::mTOVPropString.set(layer, text);
    return layer;
}

void WritePadstacks(oaDesign* design) {
    using namespace padstackDef;
    const auto add = [&](int uid, const char* text) {
        oaAppObject* def = oaAppObject::create(oaAppObjectDef::get(k_Type), design);
        // With -1 the attribute stays unset, which is not the same as storing -1; the loader then
        // has to choose a number.
        if (uid != -1) mTOVUId.set(def, uid);
        mTOVPstkDefInfo.set(def, text);
        return def;
    };
    oaAppObject* via = add(12, "psd{nam=\"VIA\" hle(shp=\"Cir\" Szs(0.0003))}");
    mTOVPstkLibName.set(via, "std");
    mTOVPstkLibLoc.set(via, "personal");
    mTOVPstkModTime.set(via, 1600000000);
    mTOVPstkModified.set(via, true);
    // Has no name and is left out. Its number 13 is thus free, and the expected text shows it with
    // the padstack stored next, which has no number of its own.
    add(13, "psd{mat=\"copper\"}");
    add(-1, "psd{nam=\"\xE4\"}");  // as older programs wrote it
    design->save();
}

void WriteTechnology(oaTech* tech) {
    // The layers are created out of order, so that the expected order can't come from their
    // creation: TOP has place 1 and BOTTOM place 3, and A and b follow after the stackup.
    AddLayer(tech, 9, "b", 0, "Layer(N=\"b\" ID=9 T=\"user\" Col=1)");
    AddLayer(tech, 8, "A", 0, "Layer(N=\"A\" ID=8 T=\"user\" Col=1)");
    AddLayer(tech, 2, "BOTTOM", 3, "SLayer(N=\"BOTTOM\" ID=2 T=\"signal\" Col=1 Vf=31 Th=\"h\" LElev=0 Mat=\"m\")");
    AddLayer(tech, 1, "TOP", 1, "SLayer(N=\"TOP\" ID=1 T=\"signal\" Col=1 Vf=31 Th=\"h\" LElev=\"h\" Mat=\"m\")");
    layer::mTOVIsComponentLayer.set(
        AddLayer(tech, 6, "DIE", 5, "SLayer(N=\"DIE\" ID=6 T=\"signal\" Col=1 Th=1 LElev=9 Mat=\"m\")"), true);
    // A deleted layer and the one with number -1 below vanish without a message. The layers "odd"
    // and "other" are left out too, but each with a warning.
    layer::mTOVIsDeleted.set(AddLayer(tech, 3, "deleted", 2, "Layer(N=\"deleted\" ID=3 T=\"user\")"), true);
    layer::mTOVIsComponentLayer.set(AddLayer(tech, 4, "odd", 6, "Layer(N=\"odd\" ID=4 T=\"user\")"), true);
    AddLayer(tech, -1, "none", 3, "Layer(N=\"none\" ID=10 T=\"user\")");
    AddLayer(tech, 7, "other", 7, "Other(N=\"other\" ID=7 T=\"user\")");

    using namespace viaDef;
    // This definition must not show up in the host; the expected text has only the two created
    // after it.
    oaViaDef::create(tech, "standard", 1, 2, false);
    oaViaDef* full = oaViaDef::create(tech, "full", 1, 2);
    mTOVUId.set(full, 4);
    mTOVDefUId.set(full, 12);
    mTOVFlipped.set(full, true);
    mTOVSBLyr.set(full, 2);
    mTOVBackDrillLyrNameTop.set(full, "TOP");
    mTOVBackDrillDiaTop.set(full, "h/2");
    // The name consists of digits but has to stay a text: it comes out in quotes as "01", not as
    // the number 1.
    mTOVBackDrillLyrNameBot.set(full, "01");
    mTOVSolderBallOverride.set(full, "sbo(sbsh=\"Cyl\" sbpl=\"blw\" sbr=0.001 sbn=\"tin\")");
    mTOVLayerMapping.set(full, "\"\"{1=5}");
    mTOVPadUsageMap.set(full, "x:1:3:1:7:18:3:4:9");
    // Nothing is set here, so the expected text shows the defaults. Having no number, it gets 5,
    // the one after the 4 of "full".
    oaViaDef::create(tech, "empty", 2, 2);
    tech->save();
}

void WriteDesign(oaDesign* design) {
    using namespace design;
    mTOVPropList.set(design, "PropList{h=0.001@36}");
    mTOVIsBlackBox.set(design, true);
    mSupporessPads.set(design, false);
    mAntiPadsAlwaysOn.set(design, true);
    mIsSymFP.set(design, true);
    // Only the host of version 2.2 shows this script. Later ones take "print" from the product
    // attribute 0_13 set below.
    mTOVScript.set(design, "old");
    mTOVTolerance.set(design, "gt{gt(1e-09 0.25 3)}");
    // Names are matched without regard to case, so the outline of B lands in the "b" that came
    // empty before it. An outline whose key is no number gets -1, as the one with key x does. The
    // items 7=1 and f() are no outlines and no geometry, and are passed over.
    mTOVScriptGeoms.set(
        design,
        "ScriptGeoms{b{} B{5(cl=true pt(x=0 y=0 x=\"h\" y=0 x=0 y=1) hls(h(cl=true cw=true pt(x=0 y=0 x=0 y=0.1 "
        "x=0.1 y=0))))} a{x(pt(x=0 y=0 x=1 y=1)) 7=1} f()}");
    // V repeats v in another case and the first one wins, so v stays "1".
    mTOVScriptVias.set(design, "ScriptVias{\"\"(v=\"1\" u=\"2\" V=\"3\")}");
    // The 90 is the default that the cell "plain" shows, and 37 is the unit of this design. It
    // also marks the coordinate "h" of the script geometry, which is expected as "h"@37.
    oaAppDef::getInt("TOVAuto_DesignUnit_Length", oaKind::design, 90, true)->setInt(design, 37);

    // Attributes of products. Only the first two of these reach the cell.
    const auto text = [&](const char* name, const char* fallback, const char* value) {
        // The fallback becomes the default of the attribute, which the host lists as a propdef,
        // apart from the value that one design stores.
        oaAppDef::getString(name, oaKind::design, fallback, true)->setString(design, value);
    };
    text("TOVAuto_ProdProp_0_13", "none", "print");
    text("TOVAuto_ProdProp_2_5", "", "\xE4");
    // Differs from its default "Same" in case only and so counts as not set. The definition itself
    // is still expected as propdef 1/1.
    text("TOVAuto_ProdProp_1_1", "Same", "sAME");
    text("TOVAuto_ProdProp_2_6", "", "beyond the last attribute");
    // The default 5 arrives as propdef 0/3, but the 7 does not reach the cell. Of the boolean
    // below not even the definition arrives.
    oaAppDef::getInt("TOVAuto_ProdProp_0_3", oaKind::design, 5, true)->setInt(design, 7);
    oaAppDef::getBoolean("TOVAuto_ProdProp_0_4", oaKind::design, false, true)->setBoolean(design, true);
    design->save();
}

const std::string k_Umlaut = "\xC3\xA4";
constexpr char k_Rest[] =  // what the host writes last for a stackup layer without roughness and solver settings
    R"( R=0@35 BR=0@35 SR=0@35 Mat="m" FilMat="") UseR=false RMdl="Huray" NR=5e-07@35 HRatio=2.9 BRMdl="Huray" BNR=5e-07@35 )"
    R"(BHRatio=2.9 SRMdl="Huray" SNR=5e-07@35 SHRatio=2.9 IsTSV=false OxideThicknesses() OxideMaterials()))";

}  // namespace

// Holds a host version together with the parts of the expected text that depend on it.
struct HostVersion {
    int major, minor;
    std::string name, script;  // of the cell
    std::string visibility;    // of its stackup layers
};
// GoogleTest finds this through the namespace of the type and uses it to name the version in
// failure messages, where it would otherwise dump the bytes of the struct.
void PrintTo(const HostVersion& version, std::ostream* out) { *out << version.major << '.' << version.minor; }

class HostVersionTest : public StoredDatabase, public testing::WithParamInterface<HostVersion> {};

TEST_P(HostVersionTest, GetsWhatIsStored) {
    WritePadstacks(Library(directory / "padstack1", {{"pads", 0}}).GetDesign("pads"));
    // A cell without any attributes, to show the defaults next to the filled cell "main".
    AddLibrary("footprint1", {{"plain", 5}});
    {
        const Library stored(directory / "layout1", {{"main", 3, "\xC3\xA4"}});
        WriteTechnology(stored.tech);
        WriteDesign(stored.GetDesign("main"));
    }
    for (const std::string kind : {"padstack", "footprint", "layout"})
        WriteList(kind + ".def", {{kind + "1", kind + "1"}});

    const HostVersion& version = GetParam();
    // Takes the place of the host of the fixture, which has no part in this test. Asserts and
    // messages are still collected by the fixture.
    refhost::Database versioned(version.major, version.minor);
    Database database(&versioned, GetPath());
    EXPECT_TRUE(database.Open(kRead));
    std::ostringstream text;
    versioned.Write(text);
    const std::string hostNumber = std::to_string(version.major) + '.' + std::to_string(version.minor);
    // The value is the default of the attribute 0_13. The host of version 2.2 shows no script for
    // a cell that has none.
    const std::string plainScript = version.major < 3 ? "" : " script=\"none\"";
    // Gives the expected lines of a padstack of which only name and hole are stored; the remaining
    // lines are defaults.
    const auto getPadstack = [](const std::string& name, const std::string& hole) {
        return "  nam=\"" + name + "\"\n  lib=\"\"\n  mat=\"\"\n  plt=100\n  pds\n  " + hole +
               " X=0@915 Y=0@915 R=0@51)\n  hRg=\"UTL\"\n  sbsh=\"None\"\n  sbpl=\"abv\"\n  sbr=0@915\n  sb2=0@915\n  "
               "sbn=\"\"\n";
    };
    // The whole content is compared, so something that arrives in excess fails the test just like
    // something missing. A new default in the loader or the host has to be entered here too.
    EXPECT_EQ(text.str(), "host " + hostNumber + R"(
propdef 10 0/3 5
propdef 10 0/13 "none"
propdef 10 1/1 "Same"
propdef 10 2/5 ""
padstackdef 12 "VIA" library="std" location="personal" modified=true modtime=1600000000
)" + getPadstack("VIA", "hle(shp=\"Cir\" Szs(3e-04)") +
                              "padstackdef 13 \"" + k_Umlaut + "\"\n" + getPadstack(k_Umlaut, "hle(shp=\"No\" Szs()") +
                              R"(cell 5 "plain" readonly=true)" + plainScript +
                              R"( suppresspads=true tolerance=1e-10,0,0 unit5=90 unit7=51
  stackup
    Mode="Laminate"
    pps
  netclass 0 "<Power/Ground>"
cell 3 ")" + version.name + R"(" 0/13="print" 2/5=")" +
                              k_Umlaut + R"(" antipadsalwayson=true blackbox=true script=")" + version.script +
                              R"(" symbolfootprint=true tolerance=1e-09,0.25,3 unit5=37 unit7=51
  variable h=0.001@36
  scriptgeometry "a"
    polygon -1
      0 0
      1 1
  scriptgeometry "b"
    polygon 5
      0 0
      "h"@37 0
      0 1
      hole
        0 0
        0 0.1
        0.1 0
  scriptvia "u" "2"
  scriptvia "v" "1"
  stackup
    Mode="Laminate"
    pps
    SLayer(Layer(N="TOP" ID=1 T="signal" Col=1 Tr=60 Pat=1 Vf=)" +
                              version.visibility + R"( Zones()) SubL(Th="h" LElev="h")" + k_Rest + R"(
    SLayer(Layer(N="BOTTOM" ID=2 T="signal" Col=1 Tr=60 Pat=1 Vf=)" +
                              version.visibility + R"( Zones()) SubL(Th="h" LElev=0)" + k_Rest + R"(
    Layer(N="A" ID=8 T="user" Col=1 Tr=60 Pat=1 Vf=127 Zones())
    Layer(N="b" ID=9 T="user" Col=1 Tr=60 Pat=1 Vf=127 Zones())
    cmp
      SLayer(Layer(N="DIE" ID=6 T="signal" Col=1 Tr=60 Pat=1 Vf=127 Zones()) SubL(Th=1 LElev=9)" +
                              k_Rest + R"(
  viadef 4 ball=sbo(sbsh="Cyl" sbpl="blw" sbh=0 sbr=0.001 sb2=0 sbn="tin") balllayer=2 def="VIA" drillbottom="\"01\"",0 drilltop="TOP","h/2" flipped=true layer1=1 layer2=2 layermapping=1:5 padusage=3:4,7:2
  viadef 5 balllayer=0 drillbottom="\"\"",0 drilltop="\"\"",0 layer1=2 layer2=2
  netclass 0 "<Power/Ground>"
)");
    EXPECT_EQ(sink.warnings + sink.errors, 3);
    EXPECT_THAT(TakeMessages(), testing::AllOf(testing::HasSubstr(" has no name and is left out."),
                                               testing::HasSubstr("left out: Layer(N=\"odd\""),
                                               testing::HasSubstr("left out: Other(")));
    // The order is that of loading: a padstack without name, one without number, a component layer
    // outside the stackup and a via definition without number. Loading goes on after each of them.
    EXPECT_THAT(asserts, ElementsAre("!\"PSPadstackDefinition has empty name.\"", "uid>=0",
                                     "Shouldn't have non stackup component layers.", "vdId >= 0"));
}

// The name is stored as the UTF-8 bytes C3 A4. For version 2.2 each byte is expected as a
// character of its own, for later ones both together as one. The stored visibility 31 is kept
// below version 4 and becomes 127 from there on.
INSTANTIATE_TEST_SUITE_P(, HostVersionTest,
                         testing::Values(HostVersion{2, 2, "\u00C3\u00A4", "old", "31"},
                                         HostVersion{3, 1, "\u00E4", "print", "31"},
                                         HostVersion{4, 0, "\u00E4", "print", "127"},
                                         HostVersion{4, 5, "\u00E4", "print", "127"}));

class LoadingTest : public StoredDatabase {};

TEST_F(LoadingTest, DamagedOutlineOfAPadIsTold) {
    {
        const Library stored(directory / "padstack1", {{"pads", 0}});
        oaDesign* design = stored.GetDesign("pads");
        oaAppObject* def = oaAppObject::create(oaAppObjectDef::get(padstackDef::k_Type), design);
        padstackDef::mTOVUId.set(def, 1);
        // The second point has an x but no y. That spoils the outline only: the definition must
        // still reach the host, as the last check demands.
        padstackDef::mTOVPstkDefInfo.set(def, R"(psd{nam="V" pds{lgm{pad(shp="Ply" ply(cl=true pt(x=0 y=0 x=1)))}}})");
        design->save();
    }
    WriteList("padstack.def", {{"padstack1", "padstack1"}});
    WriteList("layout.def", {});
    Database database(&host, GetPath());
    EXPECT_TRUE(database.Open(kRead));
    EXPECT_THAT(TakeMessages(), testing::HasSubstr("An outline of padstack V is damaged"));
    EXPECT_NE(host.GetPadstackDefMgr()->GetDefinitionByUId(1), nullptr);
}

TEST_F(LoadingTest, DamagedOutlinesOfScriptsAreTold) {
    {
        const Library stored(directory / "layout1", {{"board", 1}});
        oaDesign* design = stored.GetDesign("board");
        // Two of the three outlines of "torn" are incomplete, yet it is told once. In "pierced"
        // the outline is complete and only its hole is not. With pin B below that makes the three
        // warnings; "sound" and pin A add none.
        design::mTOVScriptGeoms.set(
            design,
            "ScriptGeoms{sound{1(cl=true pt(x=0 y=0 x=9 y=0 x=9 y=9))} torn{1(pt(x=0 y=0)) 2(pt(x=0)) 3(pt(x=0))} "
            "pierced{1(cl=true pt(x=0 y=0 x=9 y=0 x=9 y=9) hls(h(pt(x=1))))}}");
        via::mTOVScriptFPPinInfo.set(AddVia(design, 1, ""),
                                     "pins{A{ed{i{gm(pt(x=0 y=0 x=9 y=9))} i{id=2}}} B{ed{i{gm(pt(x=0))}}}}");
        design->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    EXPECT_TRUE(database.Open(kRead));
    EXPECT_EQ(sink.warnings, 3);
    EXPECT_THAT(TakeMessages(), testing::AllOf(testing::HasSubstr("script geometry torn in cell board is damaged"),
                                               testing::HasSubstr("script geometry pierced in cell board is damaged"),
                                               testing::HasSubstr("scripted pin B in cell board is damaged")));
}

TEST_F(LoadingTest, DamagedTextOfASetupIsTold) {
    {
        const Library stored(directory / "layout1", {{"board", 1}});
        oaDesign* design = stored.GetDesign("board");
        // Only the first text breaks off, after "Position=". An empty block and a setup without
        // any text are complete and must not be told.
        design::mTOVSimSetup.set(design,
                                 R"(SimSetups{SimSetup(id=0 n="Torn" t=0 v="SimSetupInfo{Position=") )"
                                 R"(SimSetup(id=1 n="Sparse" t=0 v="SimSetupInfo{}") SimSetup(id=2 n="Bare")})");
        design->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    EXPECT_TRUE(database.Open(kRead));
    const std::string messages = TakeMessages();
    EXPECT_THAT(messages, testing::HasSubstr("The text of simulation setup Torn is damaged"));
    EXPECT_THAT(messages, testing::Not(testing::AnyOf(testing::HasSubstr("Sparse"), testing::HasSubstr("Bare"))));
}

TEST_F(LoadingTest, LayersThatTheStackupRefusesAreTold) {
    {
        const Library stored(directory / "layout1", {{"board", 1}});
        AddLayer(stored.tech, 1, "TOP", 1, R"(SLayer(N="TOP" ID=1 T="signal"))");
        // Takes the ID 1 that TOP already has, although its layer number is 2. The layer after it
        // has no name, and so two of the three are refused.
        AddLayer(stored.tech, 2, "twin", 2, R"(SLayer(N="twin" ID=1 T="signal"))");
        AddLayer(stored.tech, 3, "nameless", 3, R"(Layer(N="" ID=3 T="user"))");
        stored.tech->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    EXPECT_TRUE(database.Open(kRead));
    EXPECT_THAT(TakeMessages(), testing::HasSubstr("2 of 3 layers are left out"));
}

TEST_F(LoadingTest, LayersOfAnotherProgramReplaceNone) {
    {
        const Library stored(directory / "layout1", {{"a", 1}, {"b", 2}});
        AddLayer(stored.tech, 1, "Top", 1, R"(SLayer(N="Top" ID=1 T="signal"))");
        AddLayer(stored.tech, 2, "Mask", 2, R"(Layer(N="Mask" ID=2 T="user"))");
        // The layers from here on have no record. "top" differs from "Top" in case only, "cover"
        // has the number of Mask and "NEW" collides with the "new" before it, so "new" alone is
        // added.
        oaLayer::create(stored.tech, 7, "top");
        oaLayer::create(stored.tech, 2, "cover");
        oaLayer::create(stored.tech, 8, "new");
        oaLayer::create(stored.tech, 9, "NEW");
        stored.tech->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    ASSERT_TRUE(database.Open(kRead));
    // Both cells share one technology but have a stackup each, which must come out the same.
    for (const wchar_t* cell : {L"a", L"b"}) {
        std::string names;
        const LCCollection& stackup = *database.GetDesignLib(DesignLib::kLayout)
                                           ->FindCell(cell)
                                           ->GetHostCell()
                                           ->GetLayout()
                                           ->GetLayerCollection();
        for (const LCLayer* layer : stackup.Layers()) names += layer->GetName().UTF8() + ' ';
        EXPECT_EQ(names, "new Top Mask ");
    }
    const std::string messages = TakeMessages();
    for (const char* name : {"top", "cover", "NEW"})
        EXPECT_THAT(messages, testing::HasSubstr("Layer " + std::string(name) + " of another program is left out"));
}

TEST_F(LoadingTest, LayerWhoseUnknownTypeEndsTheOpeningIsNamed) {
    {
        const Library stored(directory / "layout1", {{"board", 1}});
        AddLayer(stored.tech, 1, "TOP", 1, R"(SLayer(N="TOP" ID=1 T="signal"))");
        AddLayer(stored.tech, 2, "odd", 2, R"(Layer(N="odd" ID=2 T="paint"))");
        stored.tech->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    EXPECT_FALSE(database.Open(kRead));
    // The closing error is the text of a standard exception and names no layer. The warning has to
    // come before it, as nothing else would tell which record stopped the opening.
    EXPECT_THAT(
        TakeMessages(),
        testing::AllOf(testing::StartsWith("warning "),
                       testing::HasSubstr("the library at TMP/db/layout1 is of an unknown type: Layer(N=\"odd\""),
                       testing::EndsWith("OALibMgr::Open error: invalid bitset<N> position\n")));
}

TEST_F(LoadingTest, StackupsFollowTheVariablesOfTheirCell) {
    struct Case {
        std::string cell, variables;
        double thickness;
    };
    // The thickness of CORE is "h", and TOP lies on CORE, so its lower elevation must equal the
    // thickness in each cell: 1 in b, 0.002 in c. Without the variable it is 0. The cell d comes
    // after two cells that define h and shows that their values don't leak into the next one.
    const Case cases[] = {{"a", "", 0}, {"b", "PropList{h=1}", 1}, {"c", "PropList{h=0.002@36}", 0.002}, {"d", "", 0}};
    {
        const Library stored(directory / "layout1", {{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}});
        AddLayer(stored.tech, 3, "TOP", 0, "SLayer(N=\"TOP\" ID=3 T=\"signal\" Th=0.1 LElev=0.5)");  // when h was 0.5
        AddLayer(stored.tech, 1, "CORE", 1, "SLayer(N=\"CORE\" ID=1 T=\"dielectric\" Th=\"h\")");
        // Shares place 1 with CORE. Loading must still succeed, and an assert about the order is
        // expected at the end.
        AddLayer(stored.tech, 2, "same", 1, "Layer(N=\"same\" ID=2 T=\"user\")");
        stored.tech->save();
        for (const Case& each : cases) {
            oaDesign* design = stored.GetDesign(each.cell);
            design::mTOVPropList.set(design, each.variables);
            design->save();
        }
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    ASSERT_TRUE(database.Open(kRead));
    std::set<int> colours;  // no layer has a stored colour
    for (const Case& each : cases) {
        const AString name(each.cell, i18n::kUTF8);
        const tovkern::ICell* cell = database.GetDesignLib(DesignLib::kLayout)->FindCell(name)->GetHostCell();
        const LCCollection& stackup = *cell->GetLayout()->GetLayerCollection();
        const LCSLayer *core = stackup.FindById(1)->AsStackupLayer(), *top = stackup.FindById(3)->AsStackupLayer();
        EXPECT_EQ(core->GetThickness().GetValue(), each.thickness) << each.cell;
        EXPECT_EQ(top->GetLowerElevation().GetValue(), each.thickness) << each.cell;
        colours.insert(core->mColor);
    }
    // The loader has to choose a colour, and it must choose the same one for CORE in all four
    // cells.
    EXPECT_EQ(colours.size(), 1);
    EXPECT_THAT(asserts, Contains("order1 == 0"));
}

TEST_F(LoadingTest, LayersWithoutAPlaceOfTheirOwnAreStackedByTheirElevations) {
    {
        const Library stored(directory / "layout1", {{"board", 1}});
        // Places 0 and 1 are each taken twice and so can't decide the order. The lower elevations
        // are 0, 1, 3 and 4 once their expressions are evaluated, which gives d, c, b, a from the
        // top. The stored places alone would put a and b before c and d.
        AddLayer(stored.tech, 1, "a", 0, R"(SLayer(N="a" ID=1 T="signal" Th=1 LElev=0))");
        AddLayer(stored.tech, 2, "b", 0, R"(SLayer(N="b" ID=2 T="dielectric" Th=2 LElev="1+0"))");
        AddLayer(stored.tech, 3, "c", 1, R"(SLayer(N="c" ID=3 T="signal" Th=1 LElev="1+2"))");
        AddLayer(stored.tech, 4, "d", 1, R"(SLayer(N="d" ID=4 T="dielectric" Th=1 LElev="1+3"))");
        stored.tech->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    // The Database is a temporary and gone after this statement, so the cells read below have to
    // outlive it in the host.
    EXPECT_TRUE(Database(&host, GetPath()).Open(kRead));
    std::string names;
    for (const LCLayer* layer : host.GetCells().at(0)->GetLayout()->GetLayerCollection()->Layers())
        names += layer->GetName().UTF8();
    EXPECT_EQ(names, "dcba");
}

TEST_F(LoadingTest, QuantitiesWithoutAnAmountAreToldOnceForEachCell) {
    // The text told names the cause, not the place where it is used: w stands for 2*lost, and
    // "lost" is told. Names are sorted and compared without regard to case, so H and the h of the
    // stackup count once. An expression that can't be read or divides by zero is told as a whole.
    // Variables may be used before they are defined, as w="2*h" shows, and an unused one is not
    // told even if it has no amount.
    const struct {
        std::string cell, variables, placement;
        std::string told;  // of a cell whose stackup uses the variable "h"
    } cases[] = {
        {"circular", R"(PropList{h=1 w="w+1"})", R"(f(x="w"))", "w"},
        {"indirect", R"(PropList{h=1 w="2*lost"})", R"(f(x="w"))", "lost"},
        {"lacking", "", R"(f(x="w" y="2*w + H" r="turn"))", "h, turn, w"},
        {"senseless", "PropList{h=1}", R"(f(x="1..2" y="h/0"))", "1..2, h/0"},
        {"sound", R"(PropList{w="2*h" h=1})", R"(f(x="w" y="w/h"))", ""},
        {"without stackup variable", R"(PropList{unused="lost"})", "", "h"},
    };
    // The padstacks have one warning of their own, expected before those of the cells.
    std::string expected = "padstacks: pad_size\n";
    {
        const Library pads(directory / "padstack1", {{"pads", 0}});
        oaAppObject* def = oaAppObject::create(oaAppObjectDef::get(padstackDef::k_Type), pads.GetDesign("pads"));
        padstackDef::mTOVPstkDefInfo.set(def, R"(psd{nam="V" hle(shp="Cir" Szs("pad_size"))})");
        pads.GetDesign("pads")->save();
    }
    {
        const Library stored(directory / "layout1", {});
        AddLayer(stored.tech, 1, "TOP", 1, "SLayer(N=\"TOP\" ID=1 T=\"signal\" Th=\"h\" Mat=\"copper\")");
        // TOP is the name of a layer and must not be mistaken for a variable without a value; the
        // same goes for the material "copper".
        viaDef::mTOVBackDrillLyrNameTop.set(oaViaDef::create(stored.tech, "drilled", 1, 1), "TOP");
        stored.tech->save();
        for (const auto& [cell, variables, placement, told] : cases) {
            oaDesign* design = oaDesign::create(stored.lib->getName(), cell, "layout");
            oaBlock::create(design, 1000, 0);
            design::mTOVPropList.set(design, variables);
            via::mTOVParam.set(AddVia(design, 1, ""), placement);
            design->save();
            // The cells are listed by name, the order in which the warnings are expected. A sound
            // cell adds no line at all.
            if (!told.empty()) expected += "cell " + cell + ": " + told + "\n";
        }
    }
    for (const std::string kind : {"padstack", "layout"}) WriteList(kind + ".def", {{kind + "1", kind + "1"}});
    EXPECT_TRUE(Database(&host, GetPath()).Open(kRead));
    const std::string messages = TakeMessages();
    // The dot doesn't match a line break, so each match stays within one message. The groups are
    // joined below, for example "cell circular" and ": w" with its line break, which leaves out
    // the fixed words between them.
    const std::regex warning("Quantities in (.*) count as 0, since nobody knows what these mean(: .*\n)");
    std::string told;
    for (std::sregex_iterator each(messages.begin(), messages.end(), warning), end; each != end; ++each)
        told += (*each)[1].str() + (*each)[2].str();
    EXPECT_EQ(told, expected);
}

TEST_F(LoadingTest, TheLoadedLibrarySharesHooksAndFrequencyWithItsHost) {
    {
        const Library stored(directory / "layout1", {{"a", 1}});
        AddLayer(stored.tech, 1, "TOP", 1, "SLayer(N=\"TOP\" ID=1 T=\"signal\" Th=\"1+Freq/1e9\"@90)");
        stored.tech->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    // Static because a lambda that captures can't be turned into a plain function pointer. Hence
    // the reset below, for the case that the test runs repeatedly in one process.
    static int debugLines;
    debugLines = 0;
    // Installs the counting sink here, in the test program, while the translator is loaded from
    // its own file. Lines are counted only if both use the same hook. The previous sink is kept
    // and put back after the translation.
    const auto sinkBefore = std::exchange(DebugSink_G, [](int, const AString&) { ++debugLines; });
    EXPECT_TRUE(LoadTranslator(files::GetProgramPath().GetFolder() / PONTIS_FILE).Translate(&host, GetPath(), &sink));
    DebugSink_G = sinkBefore;
    EXPECT_GT(debugLines, 0);

    const LCSLayer* top = host.GetCells().at(0)->GetLayout()->GetLayerCollection()->FindById(1)->AsStackupLayer();
    const std::shared_ptr<Variable> frequency = VariableNameSpace::Find(val::kIntrinsicFreq);
    const Value before = frequency->GetValue();
    // The thickness is 1+Freq/1e9, so 2e9 must give 3. The change comes after loading, which means
    // the layer has to follow the variable of this program and not a value or a variable of its
    // own.
    frequency->SetValue(Value(2e9, before.GetUnits()));
    EXPECT_EQ(top->GetThickness().GetValue(), 3);
    // The variable outlives this test, so tests that run later would otherwise see the changed
    // frequency.
    frequency->SetValue(before);
}

TEST_F(LoadingTest, LayersWithoutRecordGetOne) {
    {
        const Library stored(directory / "layout1", {{"a", 1}, {"b", 2}});
        // Has neither a record nor a place. Both cells must find it under its number 7 with its
        // name decoded from UTF-8.
        oaLayer::create(stored.tech, 7, "\xC3\xA4");
        stored.tech->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    ASSERT_TRUE(database.Open(kRead));
    for (const wchar_t* name : {L"a", L"b"}) {
        const tovkern::ICell* cell = database.GetDesignLib(DesignLib::kLayout)->FindCell(name)->GetHostCell();
        const LCLayer* layer = cell->GetLayout()->GetLayerCollection()->FindById(7);
        ASSERT_TRUE(layer);
        EXPECT_EQ(layer->GetName(), L"\u00E4");
    }
    const oaTech* tech = database.GetDesignLib(DesignLib::kLayout)->FindOALib(L"layout1")->GetTech();
    // The record made up for the layer is stored with the technology of the opened library, which
    // both cells share. It makes the layer a signal layer and supplies the default materials, with
    // the name as UTF-8 again.
    EXPECT_EQ(layer::mTOVPropString.get(*tech->getLayers().begin()),
              "SLayer(N=\"\xC3\xA4\" ID=7 T=\"signal\" Mat=\"copper\" FMat=\"FR4_epoxy\")");
}

}  // namespace ponx
