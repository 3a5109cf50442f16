/*
 * Checks that the zones of a multizone LCCollection stay in step with their master, whichever side
 * is changed. MakeFamily builds a master with two zones, the table test applies one change to a
 * fresh master per case and compares the text of ShowZones, and the later tests move, remove or
 * edit zones step by step. Zones are read through GetZoneCollection or lcu::GetZoneCollections, so
 * what is compared is the zone after it has followed its master. Several tests hold a reference to
 * a zone or layer across a change and so also rely on the object staying where it is.
 */
#include <gtest/gtest.h>

#include "StackupForTest.h"

namespace {

// A in both zones, B below it in zone 1 alone. Both zones are built.
LCCollection MakeFamily(bool keepOrphans = false) {
    // The numbers are thickness and lower elevation: A spans 0-10 and B spans -100-0, so B ends
    // where A starts.
    LCSLayer a = Metal(L"A", 10), b = Dielectric(L"B", 100, -100);
    a.SetZones({0, 1});
    b.SetZones({1});
    LCCollection master(k_Multizone, keepOrphans);
    master.AddStackupLayers({a, b});
    // The result is dropped on purpose: the call builds the zones now, so that a later change
    // meets existing zones instead of ones made from the changed master.
    lcu::GetZoneCollections(&master);
    return master;
}

// Puts the layers of each zone in brackets, in zone order. The number of brackets thus tells how
// many zones there are: "[][]" is two empty zones, while an empty text would be no zone.
std::string ShowZones(const LCCollection& master) {
    std::string text;
    for (const LCCollection* zone : lcu::GetZoneCollections(&master)) text += "[" + Show(*zone) + "]";
    return text;
}

TEST(LCCollection, ZonesFollowWhatHappensToTheirMaster) {
    // Adds a plain layer through zone 0 and returns a copy that keeps the id, so the copy can be
    // edited and handed to UpdateLayer. It is static because the lambdas of the table have to
    // convert to function pointers and so may capture nothing.
    static const auto addPlain = [](LCCollection& master, const wchar_t* name, layer::LayerType type) {
        return master.GetZoneCollection(0, false).AppendLayer(LCLayer(name, type))->Clone(true);
    };
    const char* const untouched = "[A 0-10][A 0-10, B -100-0]";
    const struct {
        const char* what;
        void (*change)(LCCollection& master);
        const char* zones;
    } cases[] = {
        {"zone 0 starts at 0", [](LCCollection&) {}, untouched},
        {"a copy lies where its source does",
         [](LCCollection& master) {
             // The shift and the copy are checked together: with 5 added, A goes from 0-10 to 5-15
             // and B from -100-0 to -95-5, and a copy that placed its zones afresh from 0 would
             // lose those 5.
             master.ShiftElevations(5 * k_Micrometre);
             master = LCCollection(std::as_const(master));
         },
         "[A 5-15][A 5-15, B -95-5]"},
        {"bottom to zero",
         [](LCCollection& master) {
             // B is the lowest at -100, so everything rises by 100. Zone 0 lacks B but has to rise
             // by the same amount, or A would lie differently in the two zones.
             master.MoveBottomToZero();
             EXPECT_EQ(Show(master), "A 100-110, B 0-100");
         },
         "[A 100-110][A 100-110, B 0-100]"},
        {"the layer of a zone becomes the whole stackup",
         [](LCCollection& master) {
             // The source layer belongs to a zone of the very collection that is being refilled,
             // so it has to be read before that zone goes. One zone name is given, hence the
             // single bracket.
             master.SetLayersFrom(k_Multizone, {master.FindByName(L"Zone1;A", false)}, {L"P"});
             master.FindByName(L"A")->SetZones({0});
         },
         "[A 0-10]"},
        {"zones that were set aside keep their layers alive",
         [](LCCollection& master) {
             // The reference is taken before the mode changes and used after it. The zone must
             // still have both A and B then, although the laminate shows as one bracket with all
             // its layers.
             const LCCollection& zone = master.GetZoneCollection(1, false);
             master.SetMode(k_Laminate);
             EXPECT_EQ(zone.CountLayers(), 2u);
         },
         "[A 0-10, B -100-0]"},
        {"a laminate is assigned",
         [](LCCollection& master) {
             LCSLayer layer = Metal(L"New", 7);
             layer.SetZones({0});
             LCCollection laminate;
             laminate.AddStackupLayers({layer});
             // The target had two zones and the source has none of its own, so nothing of A and B
             // may remain after the assignment.
             master = laminate;
             master.DeduceMode();
         },
         "[New 0-7]"},
        {"a layer becomes the outline",
         [](LCCollection& master) {
             // The layer starts out in zone 0 alone. As the outline it belongs to no single zone,
             // so it has to vanish from the text of zone 0.
             addPlain(master, L"Outline", layer::k_AssemblyLayer);
             master.AddSystemLayers(true);
         },
         untouched},
        {"a layer gets a type that all zones share",
         [](LCCollection& master) {
             // The copy changes its type outside the collection, and UpdateLayer has to notice
             // that the layer leaves the list of zone 0.
             const std::unique_ptr<LCLayer> layer = addPlain(master, L"U", layer::k_UserLayer);
             layer->SetType(layer::k_ErrorLayer);
             EXPECT_TRUE(master.UpdateLayer(*layer));
         },
         untouched},
        {"an id that looks like a qualified one",
         [](LCCollection& master) {
             LCSLayer layer = Metal(L"High", 1, 10);
             // A qualified id holds the zone from bit 20 on. 2000000 is 1048576 + 951424, so it
             // would read as layer 951424 of zone 1, although it is a plain id of a layer in zone
             // 0. Adding, updating and renaming must all take it as it stands.
             layer.SetId(2000000);
             layer.SetZones({0});
             EXPECT_TRUE(master.AppendLayer(layer));
             layer.SetThickness(Length(2));
             EXPECT_TRUE(master.UpdateLayer(layer));
             EXPECT_TRUE(master.RenameLayer(layer, L"C"));
         },
         "[C 10-12, A 0-10][A 0-10, B -100-0]"},
        {"the master refuses a layer, since there is one for this side",
         [](LCCollection& master) {
             // Mask enters through zone 0 and takes the top side for the whole master. Zone 1 does
             // not show Mask, yet it is refused a second soldermask there, by either way of
             // adding, and stays unchanged.
             LCLayer mask(L"Mask", layer::k_SoldermaskLayer), cover(L"Cover", layer::k_SoldermaskLayer);
             mask.mTopBottom = cover.mTopBottom = k_Top;
             EXPECT_TRUE(master.GetZoneCollection(0, false).AddLayerAbove(mask));
             EXPECT_FALSE(master.GetZoneCollection(1, false).AddLayerAbove(cover));
             EXPECT_FALSE(master.GetZoneCollection(1, false).AppendLayer(cover));
         },
         "[A 0-10, Mask][A 0-10, B -100-0]"},
        {"the lowest layer leaves zone 0",
         [](LCCollection& master) {
             // C is 5 thick and becomes the lowest layer of zone 0. With C at 0, A moves from 0-10
             // to 5-15, and B moves along in zone 1 although C is not in that zone.
             master.GetZoneCollection(0, false).AddLayerBelow(Metal(L"C", 5), L"A");
             EXPECT_EQ(Show(master.GetZoneCollection(1, false)), "A 5-15, B -95-5");
             master.FindByName(L"C")->SetInZone(0, false);
             EXPECT_EQ(Show(master.GetZoneCollection(1, false)), "A 0-10, B -100-0");  // also if it is asked first
         },
         untouched},
        {"the master gets the data of a zone's layer",
         [](LCCollection& master) { EXPECT_TRUE(master.UpdateLayer(*master.FindByName(L"Zone1;A", false))); },
         untouched},
        {"a zone cannot place layers",
         [](LCCollection& master) {
             LCCollection& zone = master.GetZoneCollection(0, false);
             EXPECT_FALSE(zone.PlaceLayerAt(std::make_unique<LCLayer>(L"U", layer::k_UserLayer), 0));
         },
         untouched},
        {"all layers are released", [](LCCollection& master) { master.ReleaseStackLayers(); }, "[][]"},
        {"the stackup layers go",
         [](LCCollection& master) {
             // U is no stackup layer, so it stays in zone 0 when A and B go. Zone 1 is left empty
             // but still exists.
             addPlain(master, L"U", layer::k_UserLayer);
             master.OrphanStackupLayers();
             EXPECT_EQ(Show(master), "U");
         },
         "[U][]"},
    };
    for (const auto& [what, change, zones] : cases) {
        SCOPED_TRACE(what);
        LCCollection master = MakeFamily();
        change(master);
        EXPECT_EQ(ShowZones(master), zones);
    }
}

TEST(LCCollection, TakesItsZonesAndOrphansAlongWhenItMoves) {
    auto source = std::make_unique<LCCollection>(MakeFamily(/*keepOrphans=*/true));
    LCLayer* const orphan = source->FindByName(L"B");
    // The copy keeps the id of the layer, so it can later be recognised as the one that was
    // removed.
    const std::unique_ptr<LCLayer> copy = orphan->Clone(true);
    ASSERT_TRUE(source->RemoveLayer(L"B", true));
    EXPECT_EQ(orphan->GetCollection(), nullptr);
    ASSERT_TRUE(source->RenameZone(1, L"Flex"));
    LCCollection& zone = source->GetZoneCollection(1, false);
    zone.FindByName(L"A")->mVisFlag = 0;

    LCCollection target = MakeFamily();
    // A third zone in the target shows whether the assignment replaces the zones or merely
    // overwrites the first two.
    target.AddZone();
    target = std::move(*source);
    // The source is destroyed before the checks, so a zone that still pointed to its old master
    // would not pass.
    source.reset();
    EXPECT_EQ(target.GetMultizoneData().GetZoneNames(), (std::vector<AString>{L"Primary", L"Flex"}));
    EXPECT_EQ(&target.GetZoneCollection(1, false), &zone);
    EXPECT_EQ(zone.GetMaster(), &target);
    EXPECT_EQ(zone.FindByName(L"A")->mVisFlag, 0);
    EXPECT_EQ(orphan->GetCollection(), &target);
    // Adding data that match a kept orphan brings the same object back, so pointers to it from
    // before the removal are valid again as members.
    EXPECT_EQ(target.AddLayerBelow(*copy), orphan);
}

TEST(LCCollection, StaysUsableWhenZonesAreMovedOutOfIt) {
    LCCollection source = MakeFamily(), target = MakeFamily();
    // Only the zone data move, while the layers stay in the source. It is left with zone 0, so B,
    // which is in zone 1 alone, no longer shows, and the next zone added is Zone1 again.
    target.GetMultizoneData() = std::move(source.GetMultizoneData());
    source.ShiftElevations(5 * k_Micrometre);
    EXPECT_EQ(ShowZones(source), "[A 5-15]");
    EXPECT_EQ(source.GetMultizoneData().GetZoneName(source.AddZone()), L"Zone1");

    // The source of this move is a zone of the target itself, so its content has to be taken
    // before the target gives up its zones. The result has no master, and A lies at 0-10 because
    // only the other collection was shifted.
    target = std::move(target.GetZoneCollection(0, false));
    EXPECT_EQ(Show(target), "A 0-10");
    EXPECT_EQ(target.GetMaster(), nullptr);
}

TEST(LCCollection, ANewZoneOwesNothingToTheOneBefore) {
    // Kept orphans can come back with their old flags, so both settings are tried.
    for (const bool keepOrphans : {false, true}) {
        LCCollection master = MakeFamily(keepOrphans);
        master.FindByName(L"Zone1;A", false)->mVisFlag = LCLayer::k_Hidden;
        ASSERT_TRUE(master.RemoveZone(1));
        // The new zone is made after zone 0 and gets index 1, the place of the removed one.
        // Anything remembered by index or layer id could therefore leak into it, such as the
        // hidden flag of A.
        ASSERT_EQ(master.AddZone(0), 1u);
        EXPECT_TRUE(IsLayerVisible_G(master.FindByName(L"Zone1;A", false)));
        LCCollection& zone = master.GetZoneCollection(1, false);
        zone.FindByName(L"A")->mVisFlag = LCLayer::k_Hidden;
        ASSERT_TRUE(zone.RemoveLayer(L"A", true));
        EXPECT_TRUE(IsLayerVisible_G(zone.AddLayerAbove(Metal(L"New", 1))));
        EXPECT_TRUE(master.InvalidateZone(master.AddZone()));  // nobody has asked for this zone yet
        // Zones 0, 1 and 2 exist by now, so 3 is the first index that is refused.
        EXPECT_FALSE(master.InvalidateZone(3));
    }
}

TEST(LCCollection, ShowsEachZoneAsItLikes) {
    LCCollection collection(k_Multizone);
    collection.AddStackupLayers({Metal(L"Top", 5)});
    collection.AddZone();
    LCLayer& top = *collection.FindByName(L"Top");
    top.SetZones({0, 1});
    LCCollection& zone = collection.GetZoneCollection(1, false);
    // The flag is set on the zone's layer alone. It has to survive the rebuilding that
    // InvalidateZone causes, since the master's layer does not have it.
    zone.FindByName(L"Top")->mVisFlag = 3;
    collection.InvalidateZone(1);
    LCCollection& first = collection.GetZoneCollection(0, false);
    // A change of colour through zone 0 must leave the visibility of the layer in zone 1 at 3.
    const std::unique_ptr<LCLayer> coloured = first.FindByName(L"Top")->Clone(true);
    coloured->mColor = 5;
    EXPECT_TRUE(first.UpdateLayer(*coloured));
    const LCCollection copy(collection);
    EXPECT_EQ(copy.GetZoneCollection(1, false).FindByName(L"Top")->mVisFlag, 3);
    EXPECT_EQ(copy.GetZoneCollection(0, false).FindByName(L"Top")->mVisFlag, int(LCLayer::k_Visible));
    LCCollection merged = MakeStack({{L"Top", 9}});  // keeps its id
    merged.MergeLayersFrom(collection);
    // Top is matched by name and has id 9 here, so the flag has to be carried over to that id and
    // not to the one it had in the source.
    EXPECT_EQ(merged.GetZoneCollection(1, false).FindById(9)->mVisFlag, 3);

    // A zone that has yet to catch up hides a layer, too, and shows a new layer that has the id of an old one.
    const int id = collection.AddLayerAbove(Metal(L"Old", 5))->GetId();
    collection.FindByName(L"Old")->SetInZone(1, true);
    collection.GetZoneCollection(1, false).FindByName(L"Old")->mVisFlag = LCLayer::k_Hidden;
    collection.InvalidateZone(1);
    const std::unique_ptr<LCLayer> hidden = top.Clone(true);
    hidden->mVisFlag = LCLayer::k_Hidden;
    EXPECT_TRUE(collection.UpdateLayer(*hidden));
    EXPECT_FALSE(IsLayerVisible_G(collection.GetZoneCollection(1, false).FindByName(L"Top")));
    collection.InvalidateZone(1);
    EXPECT_TRUE(collection.RemoveLayer(L"Old", true));
    LCSLayer fresh = Metal(L"New", 5);
    fresh.SetId(id);
    fresh.SetZones({1});
    EXPECT_TRUE(collection.AddLayerAbove(fresh));
    EXPECT_TRUE(IsLayerVisible_G(collection.GetZoneCollection(1, false).FindByName(L"New")));
    // Leaves Top as the only layer, which the last check of this test relies on.
    EXPECT_TRUE(collection.RemoveLayer(L"New", true));

    // If the master has a layer of the same name, adding it to a zone only makes that layer join the zone. Removing a
    // layer that other zones have too only takes it out of this zone.
    top.SetZones({0});
    ASSERT_EQ(&collection.GetZoneCollection(1, false), &zone);
    EXPECT_EQ(Show(zone), "");
    // Names match whatever their case. The thickness of 1 is not taken over: the master still
    // shows Top 0-5 at the end.
    const LCLayer* joined = zone.AddLayerAbove(Metal(L"top", 1));
    EXPECT_EQ(joined, zone.FindByName(L"Top"));
    EXPECT_EQ(zone.AddLayerAbove(Metal(L"top", 1)), joined);  // it has joined already
    EXPECT_EQ(top.GetZones(), ZoneSet({0, 1}));
    EXPECT_TRUE(zone.RemoveLayer(L"Top", true));
    EXPECT_EQ(top.GetZones(), ZoneSet({0}));
    // Top is still in the master but no longer in this zone, so there is nothing to take out.
    EXPECT_FALSE(zone.RemoveLayer(L"Top", true));
    EXPECT_EQ(Show(collection), "Top 0-5");
}

}  // namespace
