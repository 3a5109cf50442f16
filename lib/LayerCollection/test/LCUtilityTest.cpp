/*
 * Checks the lcu helpers: sums of lengths that are kept as short expressions, and lists, names and
 * ids of layers in a master and its zones. The queries mostly run on FamilyTest, which builds the
 * same board anew for each test, so a test may change it freely. A layer in a zone has the id of
 * its master layer, and a qualified id adds the zone above the lowest 20 bits. Results are often
 * compared as joined names, which checks order, number and zone at once.
 */
#include "LayerCollection/LCUtility.h"

#include <gtest/gtest.h>

#include "MakeLayer.h"

namespace {
using layer::k_DielectricLayer;
using layer::k_SignalLayer;

TEST(Lengths, SumsStayShort) {
    VariableTable variables;
    // Held by pointer so that it can end before the sums are made, while the variables live on.
    std::unique_ptr<VariableNameSpace> names = std::make_unique<VariableNameSpace>();
    names->Add(variables);
    // A number is given in metres, so h is 2 mm and a is 3 mm. A text is read in the unit given
    // with it, so "1" below is 1 mm.
    variables.Set(L"h", Value(0.002, Units::kMillimetre));
    variables.Set(L"a", Value(0.003, Units::kMillimetre));
    const auto value = [](const wchar_t* text) { return Value(text, Units::kMillimetre); };
    const Value one = value(L"1"), h = value(L"h"), a = value(L"a"), minusH = value(L"-h");
    // The text "-a+h" looks like a minus before "a+h", but the minus belongs to a alone. The sum
    // is (3+2) + (-3+2) = 4 mm, not 0.
    const Value sum = value(L"a+h"), notItsOpposite = value(L"-a+h"), inMicrometres(L"h + 1", Units::kMicrometre);
    names.reset();  // after a cell is loaded there is no name space either

    // The rows fix both the text and the value. Zeros and opposites vanish, plain numbers go
    // behind the expression in the unit of the first operand, and operands get brackets where a
    // sign, factor or other unit would change their meaning. For example, a + (h + 1)um is 3 + 2 +
    // 0.001 = 5.001 mm.
    const struct {
        Value result;
        const wchar_t* text;
        double millimetres;
    } cases[] = {
        {lcu::AddValues(one, Value(1, Units::kMetre)), L"1001mm", 1001},
        {lcu::AddValues(h, h), L"2*(h)", 4},
        {lcu::AddValues(h, minusH), L"0mm", 0},
        {lcu::AddValues(minusH, h), L"0mm", 0},
        {lcu::AddValues(sum, notItsOpposite), L"a+h + -a+h", 4},
        {lcu::AddValues(Value(Units::kMillimetre), h), L"h", 2},
        {lcu::AddValues(one, h), L"h + 1mm", 3},
        {lcu::AddValues(h, Value(-0.001, Units::kMetre)), L"h - 1mm", 1},
        {lcu::AddValues(a, inMicrometres), L"a + (h + 1)um", 5.001},
        {lcu::SubtractValues(h, h), L"0mm", 0},
        {lcu::SubtractValues(Value(Units::kMillimetre), sum), L"- (a+h)", -5},
        {lcu::SubtractValues(one, h), L"- (h) + 1mm", -1},
        {lcu::SubtractValues(h, sum), L"h - (a+h)", -3},
        {lcu::SubtractValues(h, Value(0.0005, Units::kMetre)), L"h - 0.5mm", 1.5},
        {lcu::ScaleValue(0, h), L"0mm", 0},
        {lcu::ScaleValue(1, sum), L"a+h", 5},
        {lcu::ScaleValue(2, one), L"2mm", 2},
        {lcu::ScaleValue(2, sum), L"(2) * (a+h)", 10},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.result.GetValueText(), c.text);
        // GetValue gives metres, hence the factor of 1000.
        EXPECT_NEAR(c.result.GetValue() * 1000, c.millimetres, 1e-12) << AString(c.text);
    }
}

// A board whose zone 1 lacks the upper part, and whose zone 2 has only the core.
struct FamilyTest : testing::Test {
    FamilyTest() {
        // The numbers after the type are the lower and upper elevation in millimetres, followed by
        // the zones. The layers touch each other from 0 to 4.
        master.AddStackupLayers({MakeLayer(1, L"top", k_SignalLayer, 3, 4, {0}),
                                 MakeLayer(2, L"prepreg", k_DielectricLayer, 2, 3, {0}),
                                 MakeLayer(3, L"inner", k_SignalLayer, 1, 2, {0, 1}),
                                 MakeLayer(4, L"core", k_DielectricLayer, 0, 1, {0, 1, 2})});
        master.AddLayers({MakePlainLayer(7, L"Outline", layer::k_OutlineLayer)});
        // Comes after the layers, since the zones they name are what makes this a multizone
        // stackup.
        master.DeduceMode();
    }
    const LCLayer& Get(int id) const { return *master.FindById(id); }
    static AString Names(LayerSpan layers) {
        AString names;
        for (const AString& name : lcu::GetLayerNames(layers, true)) names += name + L" ";
        return names;
    }
    LCCollection master;
};

TEST_F(FamilyTest, Lists) {
    const LCCollection& zone = master.GetZoneCollection(1, false);
    ASSERT_EQ(zone.GetMaster(), &master);
    const LayerFilter signal = LayerTypeSet{k_SignalLayer};
    // Layers come from the top down, whichever end is named first. The list of all zones starts
    // with the master's own layers, so top and inner appear again for zone 0. Zone 2 adds nothing
    // there, as it has no signal layer. An end that is not in the stack leaves just the layer at
    // the other end.
    const struct {
        const char* what;
        std::vector<LCLayer*> layers;
        const wchar_t* names;
    } cases[] = {
        {"a zone", lcu::GetAllLayers(zone, false), L"Zone1;inner Zone1;core "},
        {"with the master's", lcu::GetAllLayers(zone, true), L"Zone1;inner Zone1;core Outline "},
        {"which no signal layer is", lcu::GetLayers(zone, signal, true), L"Zone1;inner "},
        {"in a zone", lcu::GetLayersInZones(zone, {1}, k_StackupLayerTypes), L"inner core "},
        {"all zones", lcu::GetLayersOfAllZones(zone, signal, true, true), L"top inner top inner Zone1;inner "},
        {"up", lcu::GetLayersBetween(master, Get(4), Get(2)), L"prepreg inner core "},
        {"down", lcu::GetLayersBetween(master, Get(2), Get(4), signal), L"inner "},
        {"without ends", lcu::GetLayersBetween(master, Get(3), Get(1), lcu::DielectricLayerFilter()), L"prepreg "},
        {"to nowhere", lcu::GetLayersBetween(master, Get(2), LCLayer()), L"prepreg "},
    };
    for (const auto& c : cases) EXPECT_EQ(Names(c.layers), c.names) << c.what;

    EXPECT_EQ(lcu::GetNeighbourLayers(Get(1)), std::make_pair((LCLayer*)nullptr, master.FindById(2)));
    // The filter skips layers on the way: the nearest signal layers around prepreg are top and
    // inner.
    EXPECT_EQ(lcu::GetNeighbourLayers(Get(2), signal), std::make_pair(master.FindById(1), master.FindById(3)));
    EXPECT_EQ(lcu::GetMaxLayerId(master), 7);
    EXPECT_EQ(lcu::GetUnusedLayerId(master, 0), 0);
    // The second argument counts unused ids from 1 on: with 1, 2, 3, 4 and 7 taken, they are 5, 6
    // and 8, so 2 gives 6 and 3 gives 8.
    EXPECT_EQ(lcu::GetUnusedLayerId(master, 2), 6);
    EXPECT_EQ(lcu::GetUnusedLayerId(master, 3), 8);
    EXPECT_EQ(lcu::GetUnusedLayerId(master.GetZoneCollection(2, false), 2), 6) << "other zones have the same ids";
}

TEST_F(FamilyTest, NewDielectricsGetNamesThatNoLayerHas) {
    // Takes the name Dielectric, as case does not matter, and the component layer takes
    // Dielectric_1. Zone 1 has neither of them, yet names have to be new in the whole family.
    master.AddStackupLayers({MakeLayer(8, L"DIELECTRIC", k_DielectricLayer, -1, 0, {0})});
    master.SetComponentLayers({MakeLayer(9, L"Dielectric_1", k_DielectricLayer, 5, 6)});
    EXPECT_EQ(lcu::GetDielectricNameGenerator(master.GetZoneCollection(1, false)).GetNewName(), L"Dielectric_2");
}

TEST_F(FamilyTest, LayersKnowTheirZone) {
    const LCCollection& zone = master.GetZoneCollection(1, false);
    const LCLayer* inner = zone.FindById(3);
    ASSERT_NE(inner, nullptr);
    // Zone 1 adds 1048576 to the id of 3. Layers of the master have no such part.
    EXPECT_EQ(inner->GetQualifiedId(), 1 << 20 | 3);
    EXPECT_EQ(Get(3).GetQualifiedId(), 3);
    EXPECT_TRUE(inner->IsInZone(1) && !inner->IsInZone(0));
    EXPECT_EQ(lcu::GetMasterLayer(master.GetZoneCollection(1, false).FindById(3)), &Get(3));
    EXPECT_EQ(lcu::GetLayerZoneName(*inner), L"Zone1");

    // Asked for its zone layers, the master's layer gives one for each of its two zones, while a
    // zone's layer gives itself alone.
    EXPECT_EQ(Names(Get(3).GetZoneLayers()), L"inner Zone1;inner ");
    EXPECT_EQ(Names(inner->GetZoneLayers()), L"Zone1;inner ");
    EXPECT_EQ(Names(Get(7).GetZoneLayers()), L"Outline ");

    // The master decides which zones a layer is in, and its zones follow.
    EXPECT_FALSE(master.FindById(1)->SetInZone(9, true));
    EXPECT_TRUE(master.FindById(1)->SetInZone(1, true));
    EXPECT_NE(master.GetZoneCollection(1, false).FindById(1), nullptr);
}

TEST_F(FamilyTest, FindsTheNearestLayerOfAZone) {
    const struct {
        int layer;
        ZoneIndex zone;
        bool forward;
        int found;
    } cases[] = {{1, 0, true, 1}, {1, 1, true, 3}, {1, 1, false, 0}, {3, 2, true, 4}, {7, 2, true, 7}};
    for (const auto& c : cases) {
        const LCLayer* found = lcu::FindStackupLayerForZone(master, Get(c.layer), c.zone, c.forward);
        EXPECT_EQ(found ? found->GetId() : 0, c.found) << c.layer << c.zone;
    }
    EXPECT_EQ(lcu::FindSimilarLayerForZone(master, Get(1), 1, false)->GetId(), 3);
}

TEST_F(FamilyTest, QualifiedNames) {
    const MultizoneData& zones = master.GetMultizoneData();
    const struct {
        const wchar_t* text;
        bool matched;
        const wchar_t* name;
        // The first semicolon ends the zone, so a name may have more of them. A match means that
        // there was a prefix, even if no zone has that name, as with other;a.
        ZoneIndex zone;
    } cases[] = {{L"Zone1;a;b", true, L"a;b", 1}, {L"a", false, L"a", k_NoZone}, {L"other;a", true, L"a", k_NoZone}};
    for (const auto& c : cases) {
        const lcu::ParsedLayerName parsed = lcu::ParseQualifiedLayerName(zones, c.text);
        EXPECT_EQ(parsed.matched, c.matched);
        EXPECT_EQ(parsed.name, c.name);
        EXPECT_EQ(parsed.zone, c.zone);
    }
    // A name without a zone matches the name in any zone, but two different zones never match.
    EXPECT_TRUE(lcu::AreLayerNamesEqual(L"Zone1;Top", L"top"));
    EXPECT_FALSE(lcu::AreLayerNamesEqual(L"Zone1;Top", L"Zone2;Top"));
    EXPECT_EQ(lcu::GetZoneIndexForName(zones, L"Zone1_left"), 1u);
    EXPECT_EQ(lcu::GetZoneIndexForName(zones, L"_"), k_NoZone);
}

TEST_F(FamilyTest, ViaLayersFitBetweenTheirReferences) {
    LCSLayer via(L"via", L"inner", L"top", L"copper");  // the upper and the lower layer are exchanged
    EXPECT_FALSE(via.CheckViaLayerReferences());
    // With the collection at hand the references are put in order. The via then fills the gap from
    // the top of inner at 2 mm to the bottom of top at 3 mm, so it starts at 0.002 and is 0.001
    // thick.
    EXPECT_TRUE(via.CheckViaLayerReferences(&master));
    EXPECT_EQ(via.GetViaLayerRefName(true), L"top");
    EXPECT_NEAR(via.GetStoredLowerElevation().GetValue(), 0.002, 1e-12);
    EXPECT_NEAR(via.GetStoredThickness().GetValue(), 0.001, 1e-12);
    EXPECT_TRUE(via.CanReferenceLayer(&Get(1)));
    EXPECT_FALSE(via.CanReferenceLayer(&via));
    EXPECT_TRUE(via.SetViaLayerRefFrom(&Get(1), false));
    EXPECT_FALSE(via.CheckViaLayerReferences(&master)) << "both are the same layer";
}

TEST(Dielectrics, Runs) {
    const LCSLayer a = MakeLayer(1, L"a", k_DielectricLayer, 5, 6), b = MakeLayer(2, L"b", k_DielectricLayer, 3, 5);
    const LCSLayer metal = MakeLayer(3, L"m", k_SignalLayer, 2, 3);
    const LCSLayer c = MakeLayer(4, L"c", k_DielectricLayer, 1, 2), d = MakeLayer(5, L"d", k_DielectricLayer, 0, 1);
    std::vector<std::pair<AString, AString>> runs;
    const LCLayer* all[] = {&a, &b, &metal, &c, &d};
    EXPECT_TRUE(lcu::GetDielectricRuns(all, runs));
    // The lowest run comes first, and each run is given as its lowest and highest layer. The metal
    // separates the two.
    EXPECT_EQ(runs, (std::vector<std::pair<AString, AString>>{{L"d", L"c"}, {L"b", L"a"}}));
    EXPECT_FALSE(lcu::GetDielectricRuns(std::span(all).subspan(1), runs)) << "b stands alone";
    EXPECT_FALSE(lcu::GetDielectricRuns({}, runs));
}

TEST(LayerMaps, KeepTheZoneOfAnId) {
    base::TwoWayIndexMap map, none;
    map.AddMappingFromTo(7, 9);
    // The map knows ids without a zone, so the zone has to be split off before the lookup and put
    // back afterwards, in both directions. An id without a mapping gives -1, while a negative one
    // passes unchanged.
    const int zone = 3 << 20;
    EXPECT_EQ(lcu::MapLayerId(map, zone | 7, false), zone | 9);
    EXPECT_EQ(lcu::MapLayerId(map, zone | 9, true), zone | 7);
    EXPECT_EQ(lcu::MapLayerId(map, zone | 8, false), -1);
    EXPECT_EQ(lcu::MapLayerId(map, -5, false), -5);
    EXPECT_EQ(lcu::CompareIndexMaps(none, none), 0);
    EXPECT_EQ(lcu::CompareIndexMaps(none, map), -1);
}

TEST(NewLayers, HaveTheClassOfTheirType) {
    const struct {
        layer::LayerType type;
        // In metres, so a new dielectric is 1.6 mm thick and new metal has no thickness yet.
        double thickness;  // or -1 for a plain layer
    } cases[] = {
        {k_DielectricLayer, 0.0016}, {k_SignalLayer, 0}, {layer::k_ConductingLayer, 0}, {layer::k_GlueLayer, -1}};
    for (const auto& c : cases) {
        const auto made = lcu::CreateLayer(L"a", c.type, k_Top, 1, 5, true, false, {0, 2}, L"m");
        EXPECT_EQ(made->GetType(), c.type);
        EXPECT_EQ(made->AsStackupLayer() ? made->AsStackupLayer()->GetThickness().GetValue() : -1, c.thickness);
        EXPECT_TRUE(made->mLocked && made->mVisFlag == 0 && made->GetZones() == (ZoneSet{0, 2}));
    }
    // A type without defaults has to throw instead of giving a half-made layer.
    EXPECT_THROW(lcu::CreateLayerWithDefaults(L"a", layer::LayerType(19), k_Top, 1), std::out_of_range);
}

TEST(PrefixEntries, AreTheNearestName) {
    // The star is an ordinary character here, so abc does not match it. An entry has to be a
    // prefix of the whole text: top is one of top_la, but top_layer is longer than the text.
    const std::vector<AString> names{L"ab*", L"top", L"top_layer"};
    EXPECT_EQ(lcu::FindPrefixEntry(names, L"top_la"), L"top");
    EXPECT_EQ(lcu::FindPrefixEntry(names, L"abc"), L"");
    EXPECT_EQ(lcu::FindPrefixEntry(names, L"a"), L"");
}

}  // namespace
