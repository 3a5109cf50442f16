/*
 * Tests the host through the interfaces of tovkern: objects are created and changed in a database,
 * and then the text from Database::Write is compared with an expected one or values are asked
 * back. No database is shared between tests, so ids start afresh. Arguments are often made in an
 * inner block or a helper and are gone when the text is written, which shows that the host keeps
 * copies. An id of -1 asks the host to choose one.
 */
#include "refhost/Database.h"

#include <gmock/gmock.h>

#include <limits>
#include <sstream>

#include "Dravel/PSPadstackDefinition.h"
#include "Dravel/Placement.h"
#include "Dravel/SFPPinInfo.h"
#include "Dravel/SolderBallProperty.h"
#include "LayerCollection/LCCollection.h"
#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Arc.h"
#include "plinth/Block.h"
#include "plinth/TwoWayIndexMap.h"

using namespace tovkern;

namespace {

constexpr int k_Metre = 915;

Value Metres(double amount) { return Value(amount, k_Metre); }

std::string GetText(const refhost::Database& database) {
    std::ostringstream out;
    database.Write(out);
    return out.str();
}

// Adds a via definition that maps layer 3 to 2 and has two entries in padUsage, which k_Filled
// shows as layermapping=3:2 and padusage=3:1,7:2. The one drill value that isn't zero gives
// drillbottom=0,2e-04@915, while drilltop has nothing to show and is left out. The mapping and the
// values are locals, so the host must take copies before this returns.
IPadstack* AddViaDef(ICell& cell, IPadstackDef* definition, int layer1, int layer2, int uid,
                     const SolderBallProperty& ball = {}) {
    base::TwoWayIndexMap mapping;
    mapping.AddMappingFromTo(3, 2);
    const std::map<int, int> padUsage = {{3, 1}, {7, 2}};
    const Value none;
    return cell.AddCustomViaDef(
        {definition, layer1, layer2, false, kNoLayer, none, none, none, Metres(0.0002), mapping, padUsage, ball, uid});
}

// Puts something of every kind into the host. The values are gone when the host writes its text, so it must
// have kept copies.
void Fill(refhost::Database& database) {
    database.GetProdPropTable(kNet).resize(1);
    // The indexes are product and attribute: [0][3] is written as 0/3, the same key that ground
    // gets further down for its own property.
    database.GetProdPropTable(kNet)[0][3] = {0, 0, 0, L""};
    database.GetProdPropTable(kCell).resize(2);
    database.GetProdPropTable(kCell)[1][2] = {2, 0, 0, L"a"};
    io::CBlock variables(L"PropList");
    variables.Add(L"w", Value(L"2mm", k_Metre));
    database.GetVariableServer().ReadVariables(variables);
    IPadstackDef* padstack = database.GetPadstackDefMgr()->CreateDefinition(L"VIA_A", L"old", 12);
    padstack->SetLibrary(L"std", L"Project");

    ICell* cell = database.CreateCell(false, L"main", 3);
    ILayout& layout = *cell->GetLayout();
    layout.SetDesignUnit(5, 36);
    layout.SetDesignUnit(7, 51);
    cell->SetTolerance(1e-10, 0, 0);
    cell->SetScript(L"print \"a\"\n");
    cell->SetSuppressPads(true);
    cell->AddScriptVia(L"sv", L"drill 1");
    io::CBlock own(L"PropList");
    own.Add(L"half", Value(L"w/2", k_Metre));
    cell->ReadVariables(own);
    IPadstack* via = AddViaDef(*cell, padstack, 1, 4, 4);

    INet* ground = layout.CreateNet(L"GND", 1);
    ground->SetColor(3);
    ground->SetProdPropInt(0, 3, 0);
    INet* signal = layout.CreateNet(L"S 1", -1);

    IPadstackInstance* pin = layout.CreatePadstackInstance(via, signal, L"V1", 5);
    // The via was created on the net "S 1". Adding it to ground moves it, so k_Filled has
    // net="GND" for it.
    ground->AddConnObj(*pin);
    {
        // The name space makes "half" known while the placement is set and is gone afterwards. The
        // text must still hold the expression, y="half"@915, and not a number.
        VariableNameSpace names;
        cell->AddToNameSpace(names);
        pin->SetPlacement(Metres(0.001), Value(L"half", k_Metre), Value(0, Units::kDegree));
    }
    IComponent* component = layout.CreateComponent(L"U7", 7);
    // Layer 0 is a real layer and must be shown, although Record::IsNothing is true for "0".
    component->SetLayerId(0);
    component->SetCellMaster(&layout);
    io::CBlock parameters(L"PropList");
    // Covers the three forms of an item: a value on a line of its own, a block whose items go one
    // level deeper, and a function that stays on one line as f(1).
    parameters.Add(L"R", Value(50, Units::kOhm));
    parameters.AddBlock(L"more").Add(L"text", L"a b");
    parameters.AddFunc(L"f").Add(L"", 1);
    component->SetParameters(parameters);
    IPortInstance* port = layout.CreatePortInstance(ground, *component, L"1", 2);

    layout.CreateCircle(1, ground, 10)->SetGeometry(Metres(0), Metres(1), Metres(2));
    IPath* path = layout.CreatePath(2, ground, 12);
    path->SetWidth(Metres(0.0001));
    path->SetOAProps({{L"Part No", L"A 1"}});
    IPolygon* polygon = layout.CreatePolygon(2, nullptr, -1);
    IRectangle* hole = layout.CreateRectangle(2, nullptr, -1);
    hole->SetCenterAndSize(Metres(0), Metres(0), Metres(1), Metres(1));
    // The link is written on the void, not on the polygon: the rectangle gets voidof=polygon:13.
    polygon->AddVoid(*hole);
    layout.CreateText(1, nullptr, -1)->SetIsNegative(true);
    layout.CreateBondwire(1, ground, -1)->SetEnds(component, 1, nullptr, kNoLayer);
    layout.CreatePrimitivePlugin(nullptr, 4, 2, -1)->SetData(L"x");

    IPinGroup* pins = layout.CreatePinGroup(L"PG", -1);
    pins->AddPadstackInstance(*pin);
    IPadstackInstanceTerminal* viaTerminal = layout.CreatePadstackInstanceTerminal(ground, L"P1", 1);
    viaTerminal->SetPadstackInstance(pin);
    viaTerminal->SetLayerId(1);
    viaTerminal->SetImpedance(Value(50, Units::kOhm));
    viaTerminal->SetSolverOption(4, L"Opt", L"on");
    IEdgeTerminal* edgeTerminal = layout.CreateEdgeTerminal(ground, L"E", 2);
    IPrimitiveEdge* edge = layout.CreatePrimitiveEdge(-1);
    edge->Set(path, 0.0005, 0);
    edgeTerminal->SetEdges({edge});
    edgeTerminal->SetReference(viaTerminal);
    layout.CreatePointTerminal(ground, L"T", -1)->SetReferenceLayer(0, {L"a", L"b"});
    layout.CreateType2Terminal(ground, L"T2", -1)->SetPortInstance(port);
    // The null in the middle must stay visible as "-", so that the positions of the others don't
    // change.
    layout.CreateBundleTerminal(-1)->SetMembers({viaTerminal, nullptr, edgeTerminal});
    layout.CreateType5Terminal(ground, L"T5", -1)->SetPinGroup(pins);

    IComponentGroup* group = layout.CreateComponentGroup(L"CG", 3);
    group->AddMember(*pin);
    group->AddMember(*component);
    layout.CreateGroup(L"G", -1)->SetRelativeTo(group);
    layout.CreateMaterialGroup(L"M", -1)->SetMaterial(L"FR4", Metres(0.001), 1);
    layout.CreateClipPlaneGroup(L"C", -1)->SetClipPlane(true, false, 0.5);
    layout.CreateGroupPlugin(L"GP", 5, 6, -1)->SetData(L"d");
    layout.CreateDifferentialPair(L"DP", -1)->SetNets(ground, signal);
    // With true, a class that doesn't exist yet is created, so the result can be used at once.
    INetClass* power = layout.FindNetClass(L"<Power/Ground>", true);
    power->AddNet(ground);
    power->AddNet(nullptr);
}

// The text that Fill must lead to. Attributes are sorted by key, and those without content are
// absent. The ids chosen by the host show what is counted together: primitives go on from the
// path's 12 up to 17, terminals from the edge terminal's 2 up to 6 and groups from 3 up to 7,
// whereas the pin group, the differential pair and the net class start at 0.
constexpr char k_Filled[] = R"(host 4.5
propdef 6 0/3 0
propdef 10 1/2 "a"
variable w=0.002@36
padstackdef 12 "VIA_A" library="std" location="Project"
cell 3 "main" script="print \"a\"\n" suppresspads=true tolerance=1e-10,0,0 unit5=36 unit7=51
  variable half="w/2"@915
  scriptvia "sv" "drill 1"
  viadef 4 def="VIA_A" drillbottom=0,2e-04@915 layer1=1 layer2=4 layermapping=3:2 padusage=3:1,7:2
  net 1 "GND" 0/3=0 color=3
  net 2 "S 1"
  via 5 "V1" net="GND" def=4 x=0.001@915 y="half"@915
  component 7 "U7" layer=0 master=cell:3
    parameters
      R=50@8
      more
        text="a b"
      f(1)
  portinstance 2 "1" net="GND" component=7
  circle 10 net="GND" layer=1 radius=2@915 y=1@915
  path 12 net="GND" layer=2 oa:"Part No"="A 1" width=1e-04@915
  polygon 13 layer=2
  rect 14 layer=2 size=1@915,1@915 voidof=polygon:13
  text 15 layer=1 negative=true
  bondwire 16 net="GND" defkind=1 start=component:7 startlayer=1
  plugin 17 data="x" plugin=4,2
  pingroup 0 "PG" members=via:5
  viaterm 1 "P1" net="GND" impedance=50@8 layer=1 object=via:5 solver:4/"Opt"="on"
  edgeterm 2 "E" net="GND" reference=viaterm:1
    edge 0 path:12 at=5e-04,0
  pointterm 3 "T" net="GND" referencecontext="a","b" referencelayer=0
  portterm 4 "T2" net="GND" object=portinstance:2
  bundleterm 5 members=viaterm:1,-,edgeterm:2
  groupterm 6 "T5" net="GND" object=pingroup:0
  componentgroup 3 "CG" members=via:5,component:7
  group 4 "G" relativeto=componentgroup:3
  materialgroup 5 "M" closure=1 material="FR4" thickness=0.001@915
  clipplane 6 "C" enabled=true size=0.5
  groupplugin 7 "GP" data="d" plugin=5,6
  diffpair 0 "DP" nets="GND","S 1"
  netclass 0 "<Power/Ground>" nets="GND",-
)";

TEST(ReferenceHost, ShowsAnObjectOfEveryKind) {
    refhost::Database database;
    Fill(database);
    EXPECT_EQ(GetText(database), k_Filled);
}

TEST(ReferenceHost, ShowsValuesExactly) {
    // The expression must be kept although it names a variable that doesn't exist, and -0 is shown
    // although 0 isn't. The pair with a zero length has to stay last: it removes the entry, and
    // the loop over texts expects no width in the record.
    const struct {
        Value value;
        const char* text;
    } values[] = {
        {Value(L"nowhere + 1", Units::kMillimetre), " width=\"nowhere + 1\"@36"},
        {Value(0.1 + 0.2, Units::kNone), " width=0.30000000000000004"},
        {Value(std::numeric_limits<double>::max(), k_Metre), " width=1.7976931348623157e+308@915"},
        {Value(-std::numeric_limits<double>::quiet_NaN(), Units::kNone), " width=nan"},
        {Value(-0.0, Units::kNone), " width=-0"},
        {Value(0, k_Metre), ""},
    };
    // The second text shows the two kinds of escape, \n by letter and \r and \t by number, and the
    // third that other characters stay UTF-8. The empty text has to come last, because it removes
    // "data" before the entries that follow are checked.
    const struct {
        AString text;
        const char* written;
    } texts[] = {
        {L"a=b \"c\\", R"( data="a=b \"c\\")"},
        {L"1\n2\r\t", R"( data="1\n2\x0d\x09")"},
        {L"\u00e4\u4e2d", " data=\"\u00e4\u4e2d\""},
        {L"", ""},
    };
    refhost::Record record;
    const auto getText = [&record] {
        std::string text;
        record.Write(text, 0);
        return text;
    };
    for (const auto& [value, text] : values) {
        record.Put("width", value);
        EXPECT_EQ(getText(), text);
    }
    for (const auto& [value, written] : texts) {
        record.Put("data", value);
        EXPECT_EQ(getText(), written);
    }

    // Entries keep their order when others are replaced or removed. A key isn't mistaken for a longer one that begins
    // with it.
    const AString quoted[] = {L"a", L"a=b", L"a\"=b"};
    // Some names contain "=" or a quote, so these keys test that a "=" inside quotes doesn't
    // mislead CompareKey.
    for (const AString& name : quoted) record.Put("oa:" + refhost::Text(name), name);
    // layer1 goes in before layer, so the order must come from the keys. The second Put for layer1
    // replaces the 1 by 2; false and the empty text take out z and oa:"a=b".
    record.Put("layer1", 1);
    record.Put("z", true);
    record.PutLayer("layer", 0);
    record.Put("layer1", 2);
    record.Put("z", false);
    record.Put("oa:\"a=b\"", AString());
    EXPECT_EQ(getText(), R"( layer=0 layer1=2 oa:"a"="a" oa:"a\"=b"="a\"=b")");
}

TEST(ReferenceHost, AnswersProductPropertiesByType) {
    refhost::Database database;
    INet* net = database.CreateCell(true, L"c", -1)->GetLayout()->CreateNet(L"n", -1);
    int integer = -1;
    double real = -1;
    AString text = L"-1";
    const auto getAll = [&](int attribute) {
        return std::tuple(net->GetProdPropInt(5, attribute, integer), net->GetProdPropDouble(5, attribute, real),
                          net->GetProdPropString(5, attribute, text));
    };
    EXPECT_EQ(getAll(1), std::tuple(false, false, false));
    net->SetProdPropInt(5, 1, std::numeric_limits<int>::min());
    // 7 has no fraction, yet it must be answered as a double and not as an int. It is stored as
    // 7.0.
    net->SetProdPropDouble(5, 2, 7);
    net->SetProdPropString(5, 3, L"7\n\"\\\u00e4\x01");
    EXPECT_EQ(getAll(1), std::tuple(true, false, false));
    EXPECT_EQ(getAll(2), std::tuple(false, true, false));
    EXPECT_EQ(getAll(3), std::tuple(false, false, true));
    // The last two calls of getAll failed for integer and the last one for real. That both still
    // hold their values shows that a failed query leaves its output alone.
    EXPECT_EQ(std::tuple(integer, real, text),
              std::tuple(std::numeric_limits<int>::min(), 7.0, AString(L"7\n\"\\\u00e4\x01")));
    // Attribute 1 held an int so far, and the double must take its place. Values such as 1e300 and
    // infinity have a text that no int could have, and -0.0 gets its ".0".
    for (const double extreme : {-0.0, 1e300, 5e-324, std::numeric_limits<double>::infinity()}) {
        net->SetProdPropDouble(5, 1, extreme);
        EXPECT_EQ(getAll(1), std::tuple(false, true, false)) << extreme;
        EXPECT_EQ(real, extreme);
    }
    // An empty string still counts as a property. It stays in the text as 5/1="", while Put would
    // have removed the entry.
    net->SetProdPropString(5, 1, L"");
    EXPECT_EQ(getAll(1), std::tuple(false, false, true));
    EXPECT_THAT(GetText(database), testing::HasSubstr(R"(net 0 "n" 5/1="" 5/2=7.0 5/3="7)"));
}

TEST(ReferenceHost, CountsIdsAndNames) {
    refhost::Database database;
    ILayout& layout = *database.CreateCell(true, L"c", -1)->GetLayout();
    // The next id is one more than the highest so far: after 5 comes 6, and the lower 2 doesn't
    // set it back, so 7 follows. An id may be given twice. The largest int is taken as given, but
    // counting doesn't go on from it, since there is no higher int; the last -1 gives 8.
    const struct {
        int given, id;
    } ids[] = {{-1, 0}, {5, 5}, {5, 5}, {-1, 6}, {2, 2}, {-1, 7}, {std::numeric_limits<int>::max(), 2147483647},
               {-1, 8}};
    std::vector<ILayoutPortBase*> terminals;
    for (const auto& [given, id] : ids) {
        terminals.push_back(layout.CreateEdgeTerminal(nullptr, L"", given));
        EXPECT_EQ(terminals.back()->GetId(), id);
    }
    // Two terminals have the id 5, and the first one created is found until Delete takes it away.
    EXPECT_EQ(layout.FindTerminal(5), terminals[1]);
    terminals[1]->Delete();
    EXPECT_EQ(layout.FindTerminal(5), terminals[2]);
    // SetIsDeleted is weaker than Delete: a marked terminal is still found by its id.
    terminals[2]->SetIsDeleted(true);
    EXPECT_EQ(layout.FindTerminal(5), terminals[2]);
    EXPECT_EQ(layout.FindTerminal(-1), nullptr);
    // Of the 8 terminals one was deleted and one is marked. With true the marked one is included,
    // which gives 7; with false it is left out too, which gives 6.
    EXPECT_EQ(layout.GetTerminals(true).size(), terminals.size() - 1);
    EXPECT_EQ(layout.GetTerminals(false).size(), terminals.size() - 2);

    // Several components may be given the same name, but MakeUniqueName returns one that no component has.
    std::vector<IComponent*> components;
    // Each round asks for a unique name before it adds a component with the name from the list.
    // Round one finds U0 free. In round two U0 is taken, which gives U0_1, and a second U0_1
    // follows. Round three gives U0_2 and round four U0_3.
    for (const wchar_t* name : {L"U0", L"U0_1", L"U0", L"U0_3"}) {
        components.push_back(layout.CreateComponent(layout.MakeUniqueName(L"U0"), -1));
        EXPECT_EQ(layout.CreateComponent(name, -1)->GetName(), AString(name));
    }
    EXPECT_EQ(components[0]->GetName(), AString(L"U0"));
    EXPECT_EQ(components[1]->GetName(), AString(L"U0_1"));
    EXPECT_EQ(components[2]->GetName(), AString(L"U0_2"));
    EXPECT_EQ(components[3]->GetName(), AString(L"U0_3"));
    EXPECT_EQ(layout.MakeUniqueName(L"U7"), AString(L"U7"));
    components[2]->Rename(L"U7");
    EXPECT_EQ(layout.MakeUniqueName(L"U7"), AString(L"U7_1"));
    components[2]->Delete();
    EXPECT_EQ(layout.MakeUniqueName(L"U7"), AString(L"U7"));
}

TEST(ReferenceHost, ComparesVersionsByNumber) {
    // 4.9 is below 4.10 when the parts are compared as numbers, though not as decimals. The major
    // number counts first, so 3.99 is reached and 5.0 isn't.
    const struct {
        int major, minor;
        bool isAtLeast;
    } cases[] = {{4, 5, true}, {4, 9, true}, {4, 10, true}, {4, 11, false}, {3, 99, true}, {5, 0, false}};
    const refhost::Database database(4, 10);
    for (const auto& [major, minor, isAtLeast] : cases)
        EXPECT_EQ(database.IsVersionAtLeast(major, minor), isAtLeast) << major << '.' << minor;
}

TEST(ReferenceHost, RefusesWhatItIsToldTo) {
    refhost::Database database;
    ICell& cell = *database.CreateCell(true, L"c", 1);
    ILayout& layout = *cell.GetLayout();
    // The cell, its layout and this component are used by the creators below. They must exist
    // before refuse is set, which would stop them too.
    IComponent& component = *layout.CreateComponent(L"U", -1);
    const std::string before = GetText(database);
    std::string refused;
    // Returning true refuses the creation. The word and id are noted, so the test can check that a
    // creator asked for its own kind.
    database.refuse = [&refused](std::string_view word, int id) {
        refused = std::string(word) + ' ' + std::to_string(id);
        return true;
    };
    // The common return type const void* lets lambdas that return different interface pointers
    // share one table.
    const struct {
        const char* word;
        std::function<const void*()> create;
    } creators[] = {
        {"cell", [&] { return database.CreateCell(true, L"d", 9); }},
        {"padstackdef", [&] { return database.GetPadstackDefMgr()->CreateDefinition(L"p", L"", 9); }},
        {"viadef", [&] { return AddViaDef(cell, nullptr, 1, 2, 9); }},
        {"net", [&] { return layout.CreateNet(L"n", 9); }},
        {"netclass", [&] { return layout.CreateNetClass(L"n", 9); }},
        {"diffpair", [&] { return layout.CreateDifferentialPair(L"n", 9); }},
        {"circle", [&] { return layout.CreateCircle(1, nullptr, 9); }},
        {"polygon", [&] { return layout.CreatePolygon(1, nullptr, 9); }},
        {"rect", [&] { return layout.CreateRectangle(1, nullptr, 9); }},
        {"text", [&] { return layout.CreateText(1, nullptr, 9); }},
        {"path", [&] { return layout.CreatePath(1, nullptr, 9); }},
        {"bondwire", [&] { return layout.CreateBondwire(0, nullptr, 9); }},
        {"plugin", [&] { return layout.CreatePrimitivePlugin(nullptr, 1, 1, 9); }},
        {"via", [&] { return layout.CreatePadstackInstance(nullptr, nullptr, L"n", 9); }},
        {"component", [&] { return layout.CreateComponent(L"n", 9); }},
        {"portinstance", [&] { return layout.CreatePortInstance(nullptr, component, L"n", 9); }},
        {"pingroup", [&] { return layout.CreatePinGroup(L"n", 9); }},
        {"edgeterm", [&] { return layout.CreateEdgeTerminal(nullptr, L"n", 9); }},
        {"pointterm", [&] { return layout.CreatePointTerminal(nullptr, L"n", 9); }},
        {"portterm", [&] { return layout.CreateType2Terminal(nullptr, L"n", 9); }},
        {"viaterm", [&] { return layout.CreatePadstackInstanceTerminal(nullptr, L"n", 9); }},
        {"bundleterm", [&] { return layout.CreateBundleTerminal(9); }},
        {"groupterm", [&] { return layout.CreateType5Terminal(nullptr, L"n", 9); }},
        {"edge", [&] { return layout.CreatePadstackEdge(9); }},
        {"edge", [&] { return layout.CreatePrimitiveEdge(9); }},
        {"group", [&] { return layout.CreateGroup(L"n", 9); }},
        {"componentgroup", [&] { return layout.CreateComponentGroup(L"n", 9); }},
        {"materialgroup", [&] { return layout.CreateMaterialGroup(L"n", 9); }},
        {"clipplane", [&] { return layout.CreateClipPlaneGroup(L"n", 9); }},
        {"groupplugin", [&] { return layout.CreateGroupPlugin(L"n", 1, 1, 9); }},
    };
    for (const auto& [word, create] : creators) {
        EXPECT_EQ(create(), nullptr) << word;
        EXPECT_EQ(refused, word + std::string(" 9"));
    }
    // A refused creation must leave no trace, neither an object nor a changed attribute.
    EXPECT_EQ(GetText(database), before);
}

TEST(ReferenceHost, KeepsItsOwnStackup) {
    refhost::Database database;
    ILayout& layout = *database.CreateCell(true, L"c", -1)->GetLayout();
    EXPECT_EQ(layout.GetLayerCollection(), nullptr);
    {
        LCCollection layers;
        layers.AddLayerAbove(LCSLayer(L"Top", layer::k_SignalLayer, Metres(0.00002), L"copper"));
        layout.SetLayerCollection(layers);
    }
    // layers is gone here, so this finds the layer in the host's own copy.
    const LCLayer* top = layout.GetLayerCollection()->FindByName(L"Top");
    ASSERT_NE(top, nullptr);
    EXPECT_THAT(GetText(database), testing::HasSubstr("\n  stackup\n    Mode=\"Laminate\"\n"));
    EXPECT_THAT(GetText(database), testing::HasSubstr("\n    SLayer(Layer(N=\"Top\" ID=0 "));
    layout.SetLayerCollection(LCCollection());
    EXPECT_EQ(layout.GetLayerCollection()->FindByName(L"Top"), nullptr);
    EXPECT_EQ(top->GetName(), AString(L"Top"));  // callers may still hold the former stackup
}

TEST(ReferenceHost, GivesBackTheOutlineThatItGot) {
    using geom::Sense;
    using Entries = std::vector<geom::rpoint>;
    // The user data keeps IsBare from accepting this polygon, so it takes a full copy rather than
    // a list of entries.
    CFastPolygon marked({0, 0}, 1, 2, Sense::kClockwise);
    marked.SetUserData(7);
    // Covers both forms that Outline::Set can choose. The open polygon and the triangle can be
    // made again from their entries; the marked one, the one that ends on its first point and the
    // empty one can't.
    const CFastPolygon outlines[] = {
        CFastPolygon(Entries{{0, 0}, {0.5, geom::rpoint::k_ControlPt}, {1, 0}}, false, Sense::kCounterClockwise),
        marked,
        CFastPolygon({0, 0}, 1, Sense::kClockwise),
        // Its sense is opposite to the order of its entries.
        CFastPolygon(Entries{{0, 0}, {1, 0}, {1, 1}}, true, Sense::kClockwise),
        // The first point comes twice at the end, and only the last of these is dropped.
        CFastPolygon(Entries{{0, 0}, {1, 0}, {1, 1}, {0, 0}, {0, 0}}, true, Sense::kUnknown),
        CFastPolygon(),
    };
    refhost::Database database;
    IPolygon* polygon = database.CreateCell(true, L"c", -1)->GetLayout()->CreatePolygon(2, nullptr, -1);
    // Before SetPoints there is no outline, which differs from the empty polygon set later: that
    // one comes back as a polygon.
    EXPECT_EQ(polygon->GetOutline(), nullptr);
    const auto describe = [](const CFastPolygon& outline) {
        return std::tuple(refhost::Lines(outline), outline.IsClosed(), outline.GetIntendedSense(),
                          outline.GetUserData());
    };
    // One polygon object takes the outlines in turn, so each must fully replace the former, also
    // when the form changes.
    for (const CFastPolygon& outline : outlines) {
        polygon->SetPoints(outline);
        EXPECT_EQ(describe(*polygon->GetOutline()), describe(outline));
    }
}

TEST(ReferenceHost, KeepsAndShowsOutlines) {
    refhost::Database database;
    ICell& cell = *database.CreateCell(true, L"c", -1);
    VariableTable variables;
    variables.Set(L"w", Value(0.002, Units::kMillimetre));
    VariableNameSpace names;
    names.Add(variables);
    // mark as the second coordinate turns an entry into a control point, so {w, mark} is written
    // as ~"w / 2"@915.
    const Value zero(Units::kDefaultLength), w(L"w / 2", Units::kDefaultLength),
        mark(geom::rpoint::k_ControlPt, Units::kNone);
    {
        using geom::Sense;
        // 1 by 0.5 around the origin gives corners at 0.5 and 0.25 to either side. The hole makes
        // a full copy necessary, since entries alone can't hold it.
        CFastPolygon plate({0, 0}, 1, 0.5, Sense::kCounterClockwise);
        plate.AddHole(CFastPolygon({0, 0}, 0.1, Sense::kClockwise));
        IPolygon* polygon = cell.GetLayout()->CreatePolygon(2, nullptr, -1);
        polygon->SetPoints(plate);
        EXPECT_TRUE(polygon->GetOutline()->IsSameImpl(plate));
        cell.GetLayout()
            ->CreatePath(2, nullptr, -1)
            ->SetPoints(CFastPolygon({{zero, zero}, {w, mark}, {w, zero}}, false, Sense::kUnknown, nullptr));
        // The geometry gets a pointer to plate, which is gone when the text is written, so its
        // lines must come from what the cell has kept.
        cell.AddScriptGeometry(L"g", {{7, &plate}});
    }
    // plate appears twice with the same lines, once under the script geometry and once as a
    // polygon, and only the indentation differs. The path keeps the unit of its expressions but
    // not that of its zeros.
    EXPECT_EQ(GetText(database), R"(host 4.5
cell 0 "c" readonly=true
  scriptgeometry "g"
    polygon 7
      -0.5 -0.25
      0.5 -0.25
      0.5 0.25
      -0.5 0.25
      hole
        -0.1 0
        ~-0.1
        0.1 0
        ~-0.1
  polygon 0 layer=2
    -0.5 -0.25
    0.5 -0.25
    0.5 0.25
    -0.5 0.25
    hole
      -0.1 0
      ~-0.1
      0.1 0
      ~-0.1
  path 1 layer=2
    0 0
    ~"w / 2"@915
    "w / 2"@915 0
)");
}

TEST(ReferenceHost, APadstackIdBelongsToTheLastDatabaseThatWasRead) {
    refhost::Database database;
    IPadstackDefMgr& padstacks = *database.GetPadstackDefMgr();
    EXPECT_EQ(padstacks.GetDefinitionByUId(1), nullptr);
    // Both definitions get the id 1, and the lookup must give the one made last.
    for (const wchar_t* library : {L"first", L"second"}) {
        const IPadstackDef* made = padstacks.CreateDefinition(L"P", library, 1);
        EXPECT_EQ(padstacks.GetDefinitionByUId(1), made);
    }
}

TEST(ReferenceHost, ShowsPadstacksAndPlacements) {
    refhost::Database database;
    ICell& cell = *database.CreateCell(true, L"c", -1);
    IPadstackDef* stored = database.GetPadstackDefMgr()->CreateDefinition(L"P", L"lib", 1);
    {
        PSPadstackDefinition padstack;
        // Layer 7 has no pad(...), so HasPad must be false for it, while layers 3 and 5 have one.
        padstack.Unpack(
            LR"(psd{nam="P" pds{lgm{lay="Top" id=3 pad(shp="Cir" Szs(1))}
                                            lgm{lay="Bottom" id=7 ant(shp="Cir" Szs(1))}
                                            lgm{lay="Inner" id=5 pad(shp="Sq" Szs(1))}}})");
        // Must come before AddViaDef, because a Padstack copies the pad layers when it is created.
        stored->SetDefinition(padstack);
    }
    SolderBallProperty ball;
    ball.m_Shape = k_CylinderSolderBall;
    IPadstack* definition = AddViaDef(cell, stored, 0, 9, -1, ball);
    // Layers 0 to 9 have nothing above bit 19, so the zone is 0, whereas 3 << 20 puts the next
    // definition into zone 3.
    EXPECT_EQ(definition->GetZone(), 0);
    EXPECT_EQ(AddViaDef(cell, stored, 3 << 20 | 1, 3 << 20 | 9, -1)->GetZone(), 3);
    EXPECT_EQ(AddViaDef(cell, stored, kNoLayer, 9, -1)->GetZone(), 0);
    IPadstackInstance* pin = cell.GetLayout()->CreatePadstackInstance(definition, nullptr, L"V", -1);
    for (int layer = 0; layer < 10; ++layer)
        EXPECT_EQ(pin->HasPad(layer), layer == 2 || layer == 5);  // 3 is mapped to 2
    // Two names give two entries with the same content. The empty third part is shown as ed, a
    // heading with nothing below it.
    for (const wchar_t* name : {L"1", L"2"}) pin->SetScriptFPPinInfo(name, {{1, 2}, 3, {}});
    IComponent* component = cell.GetLayout()->CreateComponent(L"U", -1);
    VTransformation placement;
    component->SetTransform(placement);  // a placement with its defaults isn't shown
    VTransform3D inSpace;
    inSpace.m_Mirror = true;
    component->SetTransform3D(inSpace);
    IGroup* group = cell.GetLayout()->CreateGroup(L"G", -1);
    // One member that differs is enough to have the whole placement written, defaults included.
    placement.m_X = Metres(0.01);
    group->SetTransform(placement);

    const std::string text = GetText(database);
    EXPECT_THAT(text, testing::HasSubstr("padstackdef 1 \"P\" library=\"lib\"\n  nam=\"P\"\n"));
    EXPECT_THAT(text, testing::HasSubstr("\n    lgm\n      lay=\"Top\"\n      id=3\n      pad(shp=\"Cir\" Szs(1) "));
    EXPECT_THAT(text, testing::HasSubstr(" ball=sbo(sbsh=\"Cyl\" sbh=0 sbr=0 sb2=0 sbn=\"\") "));
    EXPECT_THAT(text, testing::HasSubstr(R"(
  via 0 "V" def=0
    pin:"1"
      x=1
      y=2
      a=3
      ed
    pin:"2"
      x=1
      y=2
      a=3
      ed
  component 0 "U" at3d=t3d(ori(X=0 Y=0 Z=0) af(X=0 Y=0 Z=1) at(X=0 Y=0 Z=1) ang=0 loc(X=0 Y=0 Z=0) mir=true)
  group 0 "G" at=f(x=0.01@915 y=0 r=0@51 s=1 m=false)
)"));
}

TEST(ReferenceHost, ShowsNoReferenceToWhatIsGone) {
    refhost::Database database;
    ILayout& layout = *database.CreateCell(true, L"c", -1)->GetLayout();
    IComponent* component = layout.CreateComponent(L"U", 1);
    IPortInstance* port = layout.CreatePortInstance(nullptr, *component, L"", 2);
    IPadstackInstance* via = layout.CreatePadstackInstance(nullptr, nullptr, L"", 3);
    IPolygon *plane = layout.CreatePolygon(1, nullptr, 4), *other = layout.CreatePolygon(1, nullptr, 5);
    ICircle* hole = layout.CreateCircle(1, nullptr, 6);
    for (IPolygon* owner : {plane, other}) owner->AddVoid(*hole);
    layout.CreateBondwire(1, nullptr, 7)->SetEnds(component, kNoLayer, component, kNoLayer);
    ILayoutPortBase* reference = layout.CreatePointTerminal(nullptr, L"", 8);
    IPadstackInstanceTerminal* onVia = layout.CreatePadstackInstanceTerminal(nullptr, L"", 9);
    onVia->SetPadstackInstance(via);
    // onVia first refers to itself and then to reference; the second call replaces the first, so
    // the text has pointterm:8 alone.
    for (ILayoutPortBase* each : {static_cast<ILayoutPortBase*>(onVia), reference}) onVia->SetReference(each);
    IType2Terminal* onPort = layout.CreateType2Terminal(nullptr, L"", 10);
    onPort->SetPortInstance(port);
    IPadstackEdge* edge = layout.CreatePadstackEdge(11);
    edge->Set(via, kNoLayer, {});
    IEdgeTerminal* edges = layout.CreateEdgeTerminal(nullptr, L"", 12);
    edges->SetEdges({edge});
    layout.CreateGroup(L"", 13)->SetRelativeTo(component);

    EXPECT_EQ(onVia->GetReference(), reference);
    EXPECT_EQ(onVia->GetPadstackInstance(), via);
    EXPECT_EQ(GetText(database), R"(host 4.5
cell 0 "c" readonly=true
  component 1 "U"
  portinstance 2 component=1
  via 3
  polygon 4 layer=1
  polygon 5 layer=1
  circle 6 layer=1 voidof=polygon:4,polygon:5
  bondwire 7 defkind=1 end=component:1 start=component:1
  pointterm 8
  viaterm 9 object=via:3 reference=pointterm:8
  portterm 10 object=portinstance:2
  edgeterm 12
    edge 11 via:3 arc=0,0,0,0,0
  group 13 relativeto=component:1
)");
    // Delete makes links vanish from the text: the bondwire loses both ends and the circle one of
    // its two polygons. Port instance 2 remains although its component is gone, so portterm 10
    // still names it. The edge is different, as its object has a fixed place in the line and turns
    // into "-".
    for (IConnObj* gone : std::initializer_list<IConnObj*>{component, via, plane, reference}) gone->Delete();
    EXPECT_EQ(onVia->GetReference(), nullptr);
    EXPECT_EQ(onVia->GetPadstackInstance(), nullptr);
    EXPECT_EQ(GetText(database), R"(host 4.5
cell 0 "c" readonly=true
  portinstance 2
  polygon 5 layer=1
  circle 6 layer=1 voidof=polygon:5
  bondwire 7 defkind=1
  viaterm 9
  portterm 10 object=portinstance:2
  edgeterm 12
    edge 11 - arc=0,0,0,0,0
  group 13
)");
    // With its last polygon gone, the circle must still be marked as a void.
    other->Delete();
    EXPECT_THAT(GetText(database), testing::HasSubstr("\n  circle 6 layer=1 voidof=-\n"));
}

TEST(ReferenceHost, KeepsWhatIsAskedBack) {
    refhost::Database database;
    ICell& cell = *database.CreateCell(true, L"c", -1);
    ILayout& layout = *cell.GetLayout();
    IPadstackInstance* via = layout.CreatePadstackInstance(AddViaDef(cell, nullptr, 1, 4, -1), nullptr, L"first", -1);
    EXPECT_TRUE(via->Rename(L"shown"));
    EXPECT_EQ(via->GetName(), AString(L"shown"));
    via->Rename(L"");
    EXPECT_EQ(via->GetName(), AString(L"first"));

    IPadstackInstanceTerminal* terminal = layout.CreatePadstackInstanceTerminal(nullptr, L"T", -1);
    // The 7 is there to show that a query without an impedance returns false and leaves amount as
    // it was.
    Value amount(7, Units::kOhm);
    EXPECT_FALSE(terminal->GetImpedance(amount, false));
    EXPECT_EQ(amount, Value(7, Units::kOhm));
    terminal->SetImpedance(Value(50, Units::kOhm));
    EXPECT_TRUE(terminal->GetImpedance(amount, false));
    EXPECT_EQ(amount, Value(50, Units::kOhm));
    EXPECT_TRUE(terminal->SetLayerId(4));
    EXPECT_EQ(terminal->GetLayerId(), 4);
    EXPECT_FALSE(layout.CreateBundleTerminal(-1)->SetLayerId(4));
    // Reaches the terminal's port through the extension of its IConnObj. Renaming there must
    // change the name of the terminal itself.
    auto* port = dynamic_cast<ILayoutPort*>(static_cast<IConnObj*>(terminal)->GetExtension());
    ASSERT_NE(port, nullptr);
    port->GetPort()->Rename(L"P");
    EXPECT_EQ(terminal->GetName(), AString(L"P"));

    IComponentGroup* group = layout.CreateComponentGroup(L"G", -1);
    // A terminal isn't a padstack instance, so the group has no range until the via is added,
    // which brings the 1 and 4 of its definition.
    group->AddMember(*terminal);
    EXPECT_EQ(group->GetLayerRange().first, kNoLayer);
    group->AddMember(*via);
    EXPECT_EQ(group->GetLayerRange().first, 1);
    EXPECT_EQ(group->GetLayerRange().last, 4);
    terminal->Delete();
    EXPECT_THAT(group->GetMembers(), testing::ElementsAre(via));

    EXPECT_TRUE(layout.IsLayerInUse(1));
    EXPECT_FALSE(layout.IsLayerInUse(9));
    IPrimitive* circle = layout.CreateCircle(8, nullptr, -1);
    // The layer changes from 8 to 9, so 8 must be free again; deleting the circle frees 9 too.
    circle->SetLayerNumber(9);
    EXPECT_FALSE(layout.IsLayerInUse(8));
    EXPECT_TRUE(layout.IsLayerInUse(9));
    circle->Delete();
    EXPECT_FALSE(layout.IsLayerInUse(9));
}

}  // namespace
