/*
 * Tests how a layer collection keeps the order, ids, names, elevations and zones of its layers.
 * The random test applies each edit both to a collection and to a plain list, Model;
 * ExpectSameFamily then compares the two, the master first and after it each zone, with
 * GetBottomOfZone telling where a zone should begin. The remaining tests stand alone: each builds
 * small stackups and checks fixed outcomes. Many compare layer addresses as well as values,
 * because an edit must change a layer in place and not replace the object.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "StackupForTest.h"
#include "scratch/AssertLog.h"
#include "scratch/FailingAllocations.h"

namespace {

// What a stackup ought to be: its layers from the top down, first those with a thickness. Elevations follow from the
// thicknesses alone.
struct Model {
    struct Row {
        // The collection hands out the ids, so the model copies them from the layers it gets back
        // and never predicts them.
        int id;
        AString name;
        layer::LayerType type;
        // In micrometres. It stays 0 for layers outside the stackup, so that sums over rows need
        // no test of the type.
        double thickness;
        // The zones that hold the layer. The set is empty for types outside k_ZoneLayerTypes, and
        // also for a layer whose last zone was removed as a whole.
        ZoneSet zones;
    };
    std::vector<Row> rows;
    // Mirrors the mode of the collection. The lists that GetZone returns leave it false, since a
    // zone has no zones of its own.
    bool hasZones = false;

    static bool IsStackup(const Row& row) { return IsStackupLayerType(row.type); }
    size_t CountStackup() const { return size_t(std::ranges::count_if(rows, IsStackup)); }
    // Returns rows.size() if no row has the name, which callers use as the test for absence.
    // Unlike the collection's own lookup, it distinguishes upper and lower case.
    size_t Find(const AString& name) const { return size_t(std::ranges::find(rows, name, &Row::name) - rows.begin()); }
    // Stackup rows and plain rows form two blocks, and a row may only land in its own block
    // [begin, end). A reference in that block places the row directly before or after it. A
    // reference in the other block, or none with above, means the end of the block; none with
    // below means its start. With two stackup rows and one plain row, a plain row added below
    // nothing gets index 2, and above nothing index 3.
    void Add(Row row, const AString& reference, bool above) {
        const size_t begin = IsStackup(row) ? 0 : CountStackup(), end = IsStackup(row) ? CountStackup() : rows.size();
        size_t at = Find(reference);
        if (at >= begin && at < end)
            at += !above;
        else
            at = reference.empty() && !above ? begin : end;
        rows.insert(rows.begin() + std::ptrdiff_t(at), std::move(row));
    }
    // Keeps the order of the rows, so the result lists the zone from the top down as well. Layers
    // of types that do not belong to zones are left out, whatever their set says.
    Model GetZone(ZoneIndex zone) const {
        Model result;
        for (const Row& row : rows)
            if (k_ZoneLayerTypes.Contains(row.type) && row.zones.contains(zone)) result.rows.push_back(row);
        return result;
    }
};

// Walks from the lowest layer up, because only the bottom elevation is given and each layer must
// begin where the one below it ends. The fatal assertions leave just this function, so callers
// wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
void ExpectSame(const LCCollection& collection, const Model& model, double bottom) {
    ASSERT_TRUE(collection.Validate());
    // Must come before the loop, which indexes the rows by counting down from their number.
    ASSERT_EQ(collection.CountLayers(), model.rows.size());
    double elevation = bottom;
    int orderIndex = int(model.rows.size());
    for (const LCLayer* layer : collection.ReverseLayers()) {
        const Model::Row& row = model.rows[size_t(--orderIndex)];
        ASSERT_EQ(layer->GetName(), row.name);
        ASSERT_EQ(layer->GetId(), row.id);
        ASSERT_EQ(layer->GetOrderIndex(), orderIndex);
        ASSERT_EQ(layer->GetCollection(), &collection);
        ASSERT_EQ(collection.FindById(row.id), layer);
        // The name is given in lower case to prove that lookup by name ignores case.
        ASSERT_EQ(collection.FindByName(row.name.ToLower()), layer);
        if (const LCSLayer* stackupLayer = layer->AsStackupLayer()) {
            // Compares the lower face before this layer's thickness is added. The tolerance
            // absorbs the rounding of the running sum.
            ASSERT_NEAR(stackupLayer->GetLowerElevation().GetValue(), elevation, 1e-9) << row.name;
            elevation += row.thickness * k_Micrometre;
        }
    }
}

// The elevation at which a zone begins. The lowest metal layer that it shares with zone 0 lies at the same elevation in
// both. If they share no metal, that holds for the lowest dielectric. The result is NaN if they share no layer.
double GetBottomOfZone(const Model& first, const Model& zone) {
    // Adds up the thicknesses of the rows below the wanted one. The index falls from the last row,
    // which is the lowest, and stops at the matching id.
    auto getHeight = [](const Model& model, const Model::Row& wanted) {
        double height = 0;
        for (size_t i = model.rows.size(); i-- > 0 && model.rows[i].id != wanted.id;)
            height += model.rows[i].thickness * k_Micrometre;
        return height;
    };
    // The first pass looks at metal alone and the second at the other stackup layers, so a shared
    // dielectric counts only if no metal is shared.
    for (const bool wantMetal : {true, false})
        for (size_t i = zone.rows.size(); i-- > 0;) {
            const Model::Row& row = zone.rows[i];
            if (!Model::IsStackup(row) || (row.type == layer::k_SignalLayer) != wantMetal) continue;
            if (first.Find(row.name) < first.rows.size()) return getHeight(first, row) - getHeight(zone, row);
        }
    return NAN;
}

// Checks the master from elevation 0 and then each zone against the rows that the model assigns to
// it. Without zones the first check is enough.
void ExpectSameFamily(const LCCollection& collection, const Model& model) {
    ASSERT_NO_FATAL_FAILURE(ExpectSame(collection, model, 0));
    if (!model.hasZones) return;
    const Model first = model.GetZone(0);
    for (ZoneIndex zone : collection.GetMultizoneData().GetZones()) {
        const LCCollection& found = collection.GetZoneCollection(zone, false);
        const Model expected = model.GetZone(zone);
        double bottom = zone ? GetBottomOfZone(first, expected) : 0;
        if (std::isnan(bottom)) {  // nothing in common, so the zone may lie anywhere
            // Takes the bottom from the collection itself, so that the check still covers the
            // thicknesses and the absence of gaps. An empty zone has no such layer, and then the
            // value does not matter.
            const LCLayer* lowest = found.FindFirstLayer(k_StackupLayerTypes, false);
            bottom = lowest ? lowest->AsStackupLayer()->GetLowerElevation().GetValue() : 0;
        }
        ASSERT_NO_FATAL_FAILURE(ExpectSame(found, expected, bottom)) << "zone " << zone;
    }
}

// Random edits of a stackup, which is sometimes one laminate and sometimes a family of zones. In a family, the master
// or any zone may get the edit.
TEST(LCCollection, FollowsAPlainListThroughRandomEdits) {
    AssertLog failures;
    for (unsigned seed = 0; seed < 60; ++seed) {
        // The standard fixes the sequence of mt19937, and roll uses a plain remainder instead of a
        // library distribution. The seed and step in the trace therefore suffice to repeat a
        // failure.
        std::mt19937 random(seed);
        auto roll = [&](size_t sides) { return size_t(random() % sides); };
        // Odd seeds run with a collection that keeps removed layers as orphans, even seeds with
        // one that does not. Both must behave alike here.
        LCCollection collection(k_Laminate, seed % 2);
        Model model;
        // Counts the names handed out. Added and renamed layers draw from the same counter, so no
        // name occurs twice and Find is unambiguous.
        int made = 0;

        for (int step = 0; step < 150; ++step) {
            const std::vector<ZoneIndex> zones =
                model.hasZones ? collection.GetMultizoneData().GetZones() : std::vector<ZoneIndex>{0};
            const ZoneIndex zone = model.hasZones && roll(2) ? zones[roll(zones.size())] : k_NoZone;
            LCCollection& asked = zone == k_NoZone ? collection : collection.GetZoneCollection(zone, false);
            // A copy, so row stays valid while the model changes. In contrast, own points into
            // model.rows and must not be used after a row is inserted or erased.
            const Model seen = zone == k_NoZone ? model : model.GetZone(zone);
            const Model::Row* row = seen.rows.empty() ? nullptr : &seen.rows[roll(seen.rows.size())];
            Model::Row* own = row ? &model.rows[model.Find(row->name)] : nullptr;
            const size_t edit = roll(16);
            SCOPED_TRACE(testing::Message() << "seed " << seed << " step " << step << " edit " << edit << " zone "
                                            << std::int64_t(zone) << " layer " << (row ? row->name : AString()));

            // Without a row there is nothing to edit, so an empty collection or zone gets a new
            // layer whatever the roll was.
            if (edit < 5 || !row) {
                const layer::LayerType types[] = {layer::k_SignalLayer, layer::k_DielectricLayer, layer::k_UserLayer,
                                                  layer::k_ErrorLayer};
                Model::Row added{0, L"Layer " + std::to_wstring(made++), types[roll(4)], 0, {}};
                const bool isPlain = !Model::IsStackup(added);
                if (!isPlain) added.thickness = 10. * double(roll(4));
                const std::unique_ptr<LCLayer> layer =
                    isPlain ? std::make_unique<LCLayer>(added.name, added.type)
                            : std::make_unique<LCSLayer>(MakeStackupLayer(added.name, added.type, added.thickness));
                // The set always holds zone 0 and perhaps one more. It counts only if the master
                // gets the layer: a layer added to a zone belongs to that zone alone, as the
                // model's row records.
                layer->SetZones({zones[roll(zones.size())], 0});
                if (k_ZoneLayerTypes.Contains(added.type))
                    added.zones = zone == k_NoZone ? layer->GetZones() : ZoneSet{zone};
                const AString reference = row && roll(4) ? row->name : AString();
                const bool above = roll(2);
                const LCLayer* result =
                    above ? asked.AddLayerAbove(*layer, reference) : asked.AddLayerBelow(*layer, reference);
                ASSERT_TRUE(result);
                // The returned layer must be the one in the collection that was asked, be it the
                // master or a zone, and not its counterpart elsewhere in the family.
                ASSERT_EQ(result, asked.FindByName(added.name));
                added.id = result->GetId();
                model.Add(added, reference, above);
            } else if (edit < 7) {
                ASSERT_TRUE(asked.RemoveLayer(row->name, true));
                // Removal from a zone only takes the layer out of that zone. The row goes once no
                // zone is left, or at once if the master was asked.
                own->zones.erase(zone);
                if (zone == k_NoZone || own->zones.empty())
                    model.rows.erase(model.rows.begin() + (own - &model.rows[0]));
            } else if (edit < 9) {
                const AString name = L"Renamed " + std::to_wstring(made++);
                // The layer is renamed in the asked collection, but own is the row for the whole
                // family, so the later check expects the new name in the master and in each zone
                // with that layer.
                const LCLayer* before = asked.FindById(row->id);
                ASSERT_FALSE(asked.RenameLayer(*before, L""));
                ASSERT_TRUE(asked.RenameLayer(*before, name));
                ASSERT_EQ(asked.FindByName(name), before);
                own->name = name;
            } else if (edit < 12) {
                const LCLayer* before = asked.FindById(row->id);
                // The clone keeps the id, by which the update finds its target. The existing
                // object must take over the values, which the address and the color prove.
                const std::unique_ptr<LCLayer> changed = before->Clone(true);
                if (Model::IsStackup(*row)) {
                    own->thickness = 10. * double(roll(4));
                    changed->AsStackupLayer()->SetThickness(Length(own->thickness));
                }
                changed->mColor = made;
                ASSERT_TRUE(asked.UpdateLayer(*changed));
                ASSERT_EQ(asked.FindById(row->id), before);
                ASSERT_EQ(before->mColor, made);
            } else if (edit == 12) {  // a copy is the same, and taking it back keeps the layers
                // Uses the master even if a zone was rolled, since the copy and the assignment
                // concern the whole family.
                const LCLayer* before = collection.FindById(own->id);
                const LCCollection copy(collection);
                ASSERT_NO_FATAL_FAILURE(ExpectSameFamily(copy, model));
                collection = copy;
                ASSERT_EQ(collection.FindById(own->id), before);
            } else if (edit == 13) {
                if (roll(2)) {
                    io::CBlock block;
                    // The block is read back into the collection that wrote it, without clearing
                    // it first. Reading must therefore replace the layers and not add to them.
                    collection.Write(block);
                    ASSERT_EQ(collection.Read(block), io::kReadOk);
                } else {
                    // The move must leave the source empty but still fit to be assigned to, as the
                    // way back shows.
                    LCCollection moved(std::move(collection));
                    ASSERT_EQ(collection.CountLayers(), 0u);
                    collection = std::move(moved);
                }
            } else if (edit == 14) {
                ASSERT_TRUE(collection.SetMode(model.hasZones ? k_Laminate : k_Multizone));
                model.hasZones = !model.hasZones;
                // A change of mode in either direction forgets the former zones: each layer that
                // can belong to a zone is then in zone 0 alone.
                for (Model::Row& each : model.rows)
                    if (k_ZoneLayerTypes.Contains(each.type)) each.zones = {0};
                // The change of mode may give the collection an outline layer of its own. The
                // model takes it over with its id, unless it already has a row of that name.
                if (const LCLayer* outline = collection.FindByName(L"Outline");
                    outline && model.Find(L"Outline") == model.rows.size())
                    model.rows.push_back({outline->GetId(), L"Outline", layer::k_OutlineLayer, 0, {}});
            } else if (model.hasZones && zones.size() < 5 && roll(3)) {
                // The new zone begins as a copy of an existing one, so each layer of the old zone
                // joins it too. Five zones are the limit, which keeps the comparison after each
                // step short.
                const ZoneIndex from = zones[roll(zones.size())], added = collection.AddZone(from);
                for (Model::Row& each : model.rows)
                    if (each.zones.contains(from)) each.zones.insert(added);
            } else if (model.hasZones && zones.back() != 0) {
                // Zone 0 is never removed. Unlike the removal of a layer from its last zone, this
                // keeps the layer: one that was only in this zone stays in the master with an
                // empty set.
                ASSERT_TRUE(collection.RemoveZone(zones.back()));
                for (Model::Row& each : model.rows) each.zones.erase(zones.back());
            }
            // Compares everything after each single step, so that the trace names the very edit
            // that went wrong.
            ASSERT_NO_FATAL_FAILURE(ExpectSameFamily(collection, model));
            ASSERT_EQ(failures.Take(), std::vector<std::string>());
        }
    }
}

TEST(LCCollection, AdmitsLayersByTheirTypeIdNameAndSide) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 10)});
    LCLayer mask(L"Mask", layer::k_SoldermaskLayer);
    mask.mTopBottom = k_Top;
    collection.AddLayers({mask, LCLayer(L"Outline", layer::k_OutlineLayer), LCLayer(L"Errors", layer::k_ErrorLayer)});

    // Overwrites the id and side of the given layer with the arguments, so a call that names
    // neither tests a layer without an id that is on no side.
    auto check = [&](const LCLayer& layer, int id = LCLayer::k_NoId, TopBottomAssociation side = k_Neither) {
        const std::unique_ptr<LCLayer> copy = layer.Clone(true);
        copy->SetId(id);
        copy->mTopBottom = side;
        return collection.CanAddLayer(*copy);
    };
    EXPECT_EQ(check(Metal(L"New", 1)), LCCollection::k_MayJoin);
    EXPECT_EQ(check(LCLayer(L"New", layer::LayerType(25))), LCCollection::k_UnsuitableType);
    // Class and type must agree: a stackup type needs an LCSLayer, and a soldermask must not be
    // one.
    EXPECT_EQ(check(LCLayer(L"New", layer::k_DielectricLayer)), LCCollection::k_UnsuitableType);
    EXPECT_EQ(check(LCSLayer(L"New", layer::k_SoldermaskLayer)), LCCollection::k_UnsuitableType);
    EXPECT_EQ(check(Metal(L"New", 1), collection.FindByName(L"Mask")->GetId()), LCCollection::k_IdTaken);
    EXPECT_EQ(check(Metal(L"", 1)), LCCollection::k_Nameless);
    EXPECT_EQ(check(Metal(L"MASK", 1)), LCCollection::k_NameTaken);
    // A prefix before the semicolon makes this a different name when a layer is added, although a
    // lookup may read the same text as layer Mask in L2.
    EXPECT_EQ(check(Metal(L"L2;Mask", 1)), LCCollection::k_MayJoin);
    // A second outline is refused, whereas error layers may repeat. A soldermask is limited per
    // side: Top is taken, while Bottom and no side are free.
    EXPECT_EQ(check(LCLayer(L"New", layer::k_OutlineLayer)), LCCollection::k_TypeTaken);
    EXPECT_EQ(check(LCLayer(L"New", layer::k_ErrorLayer)), LCCollection::k_MayJoin);
    EXPECT_EQ(check(LCLayer(L"New", layer::k_SoldermaskLayer), LCLayer::k_NoId, k_Top), LCCollection::k_SideTaken);
    EXPECT_EQ(check(LCLayer(L"New", layer::k_SoldermaskLayer), LCLayer::k_NoId, k_Bottom), LCCollection::k_MayJoin);
    EXPECT_EQ(check(LCLayer(L"New", layer::k_SoldermaskLayer)), LCCollection::k_MayJoin);
}

TEST(LCCollection, FindsLayersByQualifiedIdsAndNames) {
    LCCollection collection(k_Multizone);
    LCSLayer top = Metal(L"Top", 10);
    top.SetId(12);
    top.SetZones({1, 2});
    collection.AddStackupLayers({top});  // makes the zones
    collection.AddLayers({LCLayer(L"Errors", layer::k_ErrorLayer)});
    LCCollection &first = collection.GetZoneCollection(1, false), &second = collection.GetZoneCollection(2, false);
    const LCLayer *own = collection.GetStackLayers().FindById(12), *inFirst = first.GetStackLayers().FindById(12),
                  *inSecond = second.GetStackLayers().FindById(12), *errors = collection.FindByName(L"Errors");
    ASSERT_TRUE(own && inFirst && inSecond && errors && inFirst != inSecond);
    // A qualified id holds the zone above the lowest 20 bits and the plain id below. For zone 2
    // and id 12 that is 2 * 1048576 + 12 = 2097164.
    const int idInFirst = 1 << 20 | 12, idInSecond = 2 << 20 | 12;
    EXPECT_EQ(inSecond->GetQualifiedId(), idInSecond);

    // By default the master answers with its own layer and ignores the zone in the id. With false
    // it looks in the zones: a plain id finds the first zone that has it, a qualified one only the
    // zone it names.
    EXPECT_EQ(collection.FindById(12), own);
    EXPECT_EQ(collection.FindById(idInSecond), own);
    EXPECT_EQ(collection.FindById(12, false), inFirst);
    EXPECT_EQ(collection.FindById(idInSecond, false), inSecond);
    // Zone 0 adds no bits, so this id equals the plain 12 and cannot single out zone 0. It finds
    // the layer of zone 1.
    EXPECT_EQ(collection.FindById(0 << 20 | 12, false), inFirst);
    EXPECT_EQ(collection.FindById(3 << 20 | 12, false), nullptr);
    EXPECT_EQ(collection.FindByName(L"Zone2;TOP", false), inSecond);
    EXPECT_EQ(collection.FindByName(L"Nowhere;Top"), nullptr);
    // A zone accepts plain ids and those qualified with its own number, but no id of another zone.
    // For layers that it lacks, such as the error layer, it turns to the master.
    EXPECT_EQ(second.FindById(idInSecond), inSecond);
    EXPECT_EQ(second.FindById(idInFirst), nullptr);
    EXPECT_EQ(second.FindByName(L"errors"), errors);
    EXPECT_EQ(collection.GetZoneCollection(0, false).FindById(12), nullptr);
    EXPECT_EQ(collection.FindTopLayerInFamily(k_StackupLayerTypes, true), own);
    EXPECT_EQ(collection.FindTopLayerInFamily(k_StackupLayerTypes, false), inFirst);
    EXPECT_EQ(second.FindBottomLayerInFamily({}, false), errors);

    LCCollection plain;
    plain.AddStackupLayers({top});
    // Without zones a qualifier has nothing to select, so ids and names are found by what follows
    // it.
    EXPECT_EQ(plain.FindById(idInSecond), plain.FindById(12));
    EXPECT_EQ(plain.FindByName(L"A;Top"), plain.FindById(12));
    for (LCCollection* each : {&plain, &collection}) {  // a layer whose own name is "A;Top" comes first
        const LCLayer* added = each->AddLayerAbove(Metal(L"A;Top", 1));
        ASSERT_TRUE(added);
        EXPECT_EQ(each->FindByName(L"a;top"), added);
        EXPECT_FALSE(each->AddLayerAbove(Metal(L"a;top", 1)));
    }
    EXPECT_EQ(plain.FindById(-5), nullptr);
    EXPECT_EQ(plain.FindByName(L""), nullptr);
}

TEST(LCCollection, WalksFromALayerOnAndCountsWhatAFilterAccepts) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 5, 30), Dielectric(L"Core", 30)});
    collection.AddLayers({LCLayer(L"A", layer::k_UserLayer), LCLayer(L"B", layer::k_UserLayer)});
    const int top = collection.FindByName(L"Top")->GetId(), b = collection.FindByName(L"B")->GetId();
    // Gives an empty name for an iterator that has run out, which lets the tests below compare
    // ends as text.
    auto getName = [](const auto& iterator) { return GetLayerDisplayName_G(iterator.GetLayer(), false); };
    // The walk starts at the given layer and moves on to the first one that the filter accepts,
    // down or up the order Top, Core, A, B. An unknown id gives the end.
    EXPECT_EQ(getName(collection.LayersAt(top, k_NonStackupLayerTypes)), L"A");
    EXPECT_EQ(getName(++collection.LayersAt(top)), L"Core");
    EXPECT_EQ(getName(collection.ReverseLayersAt(b, k_StackupLayerTypes)), L"Core");
    EXPECT_EQ(getName(collection.ReverseLayersAt(top, k_NonStackupLayerTypes)), L"");
    EXPECT_EQ(collection.LayersAt(99), collection.LayersEnd());
    EXPECT_EQ(collection.ReverseLayersAt(99), collection.ReverseLayersEnd());

    EXPECT_EQ(collection.CountLayers(), 4u);
    EXPECT_EQ(collection.CountLayersOfType(layer::k_UserLayer), 2u);
    EXPECT_EQ(collection.CountLayers(LayerFilter({MakeZonesFilter({1}, true)})), 0u);
    // A layer without a zone set passes the filter for zone 0, but not the one built with true,
    // which wants the zone in the set itself.
    EXPECT_EQ(collection.CountLayers(LayerFilter({MakeZoneFilter(0)})), 4u);
    EXPECT_EQ(collection.CountLayers(LayerFilter({MakeZonesFilter({0}, true)})), 0u);  // no layer has a zone set
    EXPECT_EQ(collection.MakeUniqueLayerName(L"C"), L"C");
    collection.RenameLayer(*collection.FindByName(L"A"), L"B0");
    // By now B and B0 exist, and case does not count, so both b and b0 are taken. The result keeps
    // the spelling that was asked for.
    EXPECT_EQ(collection.MakeUniqueLayerName(L"b"), L"b1");
}

TEST(LCCollection, BringsLayersBackAsTheSameObjectsWhenItKeepsOrphans) {
    LCCollection collection(k_Laminate, true);
    LCLayer* layer = collection.AddLayerAbove(Metal(L"Top", 10));
    const std::unique_ptr<LCLayer> copy = layer->Clone(true);
    copy->SetName(L"Back");
    // The collection keeps the removed object alive, which is why layer may still be used below.
    // Adding a copy with the same id revives that object and gives it the values of the copy, here
    // the new name.
    ASSERT_TRUE(collection.RemoveLayer(L"Top", true));
    EXPECT_EQ(collection.AddLayerAbove(*copy), layer);
    EXPECT_EQ(layer->GetName(), L"Back");
    ASSERT_TRUE(collection.RemoveLayer(L"Back", true));
    LCLayer plain(L"Plain", layer::k_UserLayer);
    plain.SetId(copy->GetId());
    EXPECT_NE(collection.AddLayerAbove(plain), layer);  // it is of another class
    layer->SetId(77);
    copy->SetId(77);
    collection.UpdateElevations(false);  // notices the orphan's new id
    EXPECT_EQ(collection.AddLayerAbove(*copy), layer);
}

TEST(LCCollection, KeepsItsZonesWhenItIsSynchronizedWithItself) {
    LCCollection master(k_Multizone);
    LCSLayer top = Metal(L"Top", 10);
    top.SetZones({0});
    master.AddStackupLayers({top});
    LCLayer* ofZone = master.GetZoneCollection(0, false).FindByName(L"Top");
    ASSERT_TRUE(ofZone);
    // A new layer might by chance get the address of a deleted one, so the flag serves as a second
    // mark of the object.
    ofZone->mVisFlag = 0;
    master.SynchronizeLayers(master, {});
    EXPECT_EQ(master.GetZoneCollection(0, false).FindByName(L"Top"), ofZone);
    EXPECT_EQ(ofZone->mVisFlag, 0);
}

TEST(LCCollection, KeepsComponentLayersApartAndInOrder) {
    LCCollection collection(k_Multizone);
    collection.AddStackupLayers({Metal(L"Top", 10)});
    // Component layers set through a zone go to the master, which is why the master counts them
    // and is their collection. They have order indices of their own, starting at 0, and Show does
    // not list them among the layers of the stackup.
    LCCollection& zone = collection.GetZoneCollection(0, false);
    const std::vector<LCSLayer> components{Metal(L"A", 1), Metal(L"B", 1), Metal(L"C", 1)};
    EXPECT_TRUE(zone.SetComponentLayers(components));
    EXPECT_TRUE(zone.SetComponentLayers(components));  // the host may set the same layers again
    ASSERT_EQ(collection.CountComponentLayers(), 3u);
    int orderIndex = 0;
    for (const AString name : {L"A", L"B", L"C"}) {
        const LCLayer* layer = zone.FindByName(name);
        ASSERT_TRUE(layer && layer->IsComponentLayer() && layer->GetCollection() == &collection);
        EXPECT_EQ(layer->GetOrderIndex(), orderIndex++);
    }
    EXPECT_EQ(Show(collection), "Top 0-10");
    EXPECT_EQ(LCCollection(collection).CountComponentLayers(), 3u);
    EXPECT_TRUE(zone.RemoveComponentLayer(L"b"));
    EXPECT_EQ(collection.CountComponentLayers(), 2u);
    for (const wchar_t* name : {L"Lead 1", L"Lead 2"}) {
        LCSLayer lead = Metal(name, 5);
        // The clone keeps its id, so each lead needs an unused one. It must be asked for in each
        // turn, after the previous lead has joined.
        lead.SetId(collection.GetUnusedLayerId());
        collection.AddComponentLayer(lead.Clone(/*keepId=*/true));
    }
    EXPECT_EQ(lcu::GetComponentLayers(collection).size(), 4u);  // though the two leads lie at the same place
}

// The third argument of Metal is the lower elevation in micrometres: a thickness of 5 at 30 gives
// 30-35. Layers with gaps are added nonetheless, and a false result only reports that they do not
// touch.
TEST(LCCollection, TakesStoredLayersAsTheyAre) {
    LCCollection collection;
    std::vector<LCSLayer> layers{Metal(L"Top", 5, 30), Dielectric(L"Core", 30), Metal(L"Bottom", 5, -5)};
    layers[0].SetId(0);
    layers[2].SetId(1);
    EXPECT_TRUE(collection.AddStackupLayers(layers));
    EXPECT_EQ(collection.FindByName(L"Core")->GetId(), 2);  // new ids come after stored ones
    EXPECT_TRUE(collection.AddLayers({LCLayer(L"B", layer::k_UserLayer), LCLayer(L"A", layer::k_UserLayer)}));
    EXPECT_EQ(Show(collection), "Top 30-35, Core 0-30, Bottom -5-0, B, A");
    EXPECT_FALSE(collection.AddStackupLayers({Metal(L"Far", 5, 100)}));  // it is added, but touches no other layer
    EXPECT_EQ(collection.CountLayers(), 6u);

    // Created after the stray layer was added, so it collects only what the copying reports.
    AssertLog failures;
    EXPECT_EQ(Show(LCCollection(collection)), Show(collection));
    EXPECT_TRUE(failures.Take().empty()) << "who copies a stackup is not to blame for it";
}

TEST(LCCollection, PlacesPlainLayers) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 5)});
    collection.AddLayers({LCLayer(L"A", layer::k_UserLayer), LCLayer(L"B", layer::k_UserLayer)});
    const LCLayer* first = collection.FindByName(L"A");
    // The index counts plain layers only, so 1 is the place after A and not after Top.
    EXPECT_TRUE(collection.PlaceLayerAt(std::make_unique<LCLayer>(L"C", layer::k_UserLayer), 1));
    EXPECT_EQ(Show(collection), "Top 0-5, A, C, B");
    // The clone has the id of a present layer, so this moves the layer and keeps its object. An
    // index past the end means the last place. The next attempts fail, one for a taken name and
    // one for a stackup layer.
    EXPECT_TRUE(collection.PlaceLayerAt(first->Clone(true), 7));
    EXPECT_EQ(Show(collection), "Top 0-5, C, B, A");
    EXPECT_EQ(collection.FindByName(L"A"), first);
    EXPECT_FALSE(collection.PlaceLayerAt(std::make_unique<LCLayer>(L"a", layer::k_UserLayer), 0));
    EXPECT_FALSE(collection.PlaceLayerAt(Metal(L"New", 1).Clone(true), 0));
}

// --- Whole stackups

std::string ShowIds(const LCCollection& collection) {
    std::string text;
    for (const LCLayer* layer : collection.Layers())
        text += layer->GetName().UTF8() + std::to_string(layer->GetId()) + " ";
    return text;
}

// Top matches by name and keeps its id 3 although the source says 7. New finds no such name but
// matches Old by id 4 and renames it. Other cannot have 3, which Top holds, and gets 5, which Gone
// has given up. More keeps its free id 8.
TEST(LCCollection, MergesByNameThenById) {
    LCCollection collection = MakeStack({{L"Top", 3}, {L"Old", 4}, {L"Gone", 5}});
    const LCLayer *top = collection.FindByName(L"Top"), *old = collection.FindByName(L"Old");
    collection.MergeLayersFrom(MakeStack({{L"Top", 7}, {L"New", 4}, {L"Other", 3}, {L"More", 8}}));
    EXPECT_EQ(ShowIds(collection), "Top3 New4 Other5 More8 ");
    EXPECT_EQ(collection.FindByName(L"Top"), top);
    EXPECT_EQ(collection.FindByName(L"New"), old);
}

// Each way to take over a stackup must leave the component layers in place and avoid their ids and
// names. The source's Die thus becomes Die_1, and its via still spans 1-10, from the top of that
// layer to the bottom of Top.
TEST(LCCollection, TakesOverStackupsBesideItsComponentLayers) {
    LCSLayer lead = Metal(L"Lead", 1), die = Metal(L"Die", 1);
    lead.SetId(1);
    die.SetId(2);
    LCCollection source = MakeOverlapping({Metal(L"Top", 1, 10), Metal(L"Die", 1), Dielectric(L"D", 20)});
    source.AppendLayer(LCSLayer(L"Via", L"Top", L"Die", L"copper"));
    void (*const takeOver[])(LCCollection&, const LCCollection&) = {
        [](LCCollection& to, const LCCollection& from) { to.CopyLayersFrom(from); },
        [](LCCollection& to, const LCCollection& from) { to.MergeLayersFrom(from); },
        [](LCCollection& to, const LCCollection& from) { to.SynchronizeLayers(from, {}); },
        [](LCCollection& to, const LCCollection& from) {
            const std::vector<LCLayer*> all = lcu::GetAllLayers(from, false);
            to.SetLayersFrom(k_Overlap, {all.begin(), all.end()}, {});
        }};
    for (const auto& take : takeOver) {
        SCOPED_TRACE(&take - takeOver);
        LCCollection collection;
        collection.SetComponentLayers({lead, die});
        take(collection, source);
        std::set<int> ids;
        for (const LCLayer* layer : lcu::GetLayersWithComponentLayers(collection)) ids.insert(layer->GetId());
        // A set drops duplicates, so its size equals the sum of both counts only if no two layers
        // share an id.
        EXPECT_EQ(ids.size(), source.CountLayers() + 2);
        EXPECT_EQ(Show(collection), "Top 10-11, Via 1-10, D 0-20, Die_1 0-1");

        io::CBlock block;
        collection.WriteWithComponents(block);
        EXPECT_EQ(collection.ReadWithComponents(block), io::kReadOk);
        EXPECT_EQ(collection.CountComponentLayers(), 2u);
    }
}

TEST(LCCollection, FollowsAnEditedCopyThroughAMapOfIds) {
    const LCCollection original = MakeStack({{L"A", 0}, {L"B", 1}, {L"C", 2}});
    LCCollection collection(original);
    const LCLayer *a = collection.FindById(0), *b = collection.FindById(1);
    EXPECT_FALSE(collection.DiffersFrom(original, {{0, 0}, {1, 1}, {2, 2}}));
    EXPECT_TRUE(collection.DiffersFrom(original, {{0, 0}, {1, 1}}));
    LCCollection plain, exchanged;
    plain.AddLayers({LCLayer(L"A", layer::k_UserLayer), LCLayer(L"B", layer::k_GenericLayer)});
    exchanged.AddLayers({LCLayer(L"A", layer::k_GenericLayer), LCLayer(L"B", layer::k_UserLayer)});
    // Names and ids agree in pairs here, so only the exchanged types can make the difference.
    EXPECT_TRUE(plain.DiffersFrom(exchanged, {{0, 0}, {1, 1}}));

    // Both ids change places, and one layer is claimed twice.
    const LCCollection edited = MakeStack({{L"B2", 0}, {L"A2", 1}, {L"Again", 2}});
    // The map leads from an id in the edited stackup to the id of the layer here that it came
    // from. B2 has id 0 and comes from b, A2 has id 1 and comes from a. Again claims a as well,
    // but too late, so it becomes a new layer.
    EXPECT_TRUE(collection.SynchronizeLayers(edited, {{0, 1}, {1, 0}, {2, 0}}));
    // The id follows the name directly: B20 is layer B2 with id 0, and A21 is layer A2 with id 1.
    EXPECT_EQ(ShowIds(collection), "B20 A21 Again2 ");
    EXPECT_EQ(collection.FindById(0), b);
    EXPECT_EQ(collection.FindById(1), a);
    // With an empty map the call returns false, yet the new stackup is taken over. The result
    // therefore does not tell whether anything changed.
    EXPECT_FALSE(collection.SynchronizeLayers(MakeStack({{L"X", 10}}), {}));
    EXPECT_EQ(ShowIds(collection), "X10 ");
}

TEST(LCCollection, ComparesStackupsByTheirOptions) {
    LCCollection a = MakeStack({{L"A", 0}, {L"B", 1}}), b(a);
    a.AddLayers({LCLayer(L"Rats", layer::k_RatLayer)});
    int differences = 0;
    EXPECT_FALSE(a.IsEqual(b, differences, 0));
    EXPECT_EQ(differences, k_PlainLayerDiffers);
    EXPECT_TRUE(a.IsEqual(b, differences, k_IgnoreSystemLayers));

    LCCollection shifted(b);  // up and back, which leaves a rounding error
    for (const double distance : {1.234e-3, -1.234e-3}) shifted.ShiftElevations(distance);
    EXPECT_TRUE(shifted.IsEqual(b, differences, 0));

    LCCollection exchanged = MakeStack({{L"A", 1}, {L"B", 0}});
    // Cleared before each comparison whose flags matter, so that no flag of an earlier one can be
    // mistaken for a new result.
    differences = 0;
    EXPECT_FALSE(b.IsEqual(exchanged, differences, k_IgnoreAppearance));
    EXPECT_TRUE(b.IsEqual(exchanged, differences, k_IgnoreAppearance | k_IgnoreIds));
    differences = 0;
    b.RemoveLayer(L"B", true);
    // One layer now faces two, which no option excuses, not even those that ignore ids and names
    // together.
    EXPECT_FALSE(b.IsEqual(exchanged, differences, k_IgnoreAppearance | k_IgnoreIds | k_IgnoreName));
    EXPECT_TRUE(differences & k_StackupIdentityDiffers);
}

// Adding such a layer is refused as an unsuitable type, so SetLayersFrom puts it in place. The
// calls that follow must cope with a layer that has a stackup type but no elevation or thickness,
// at the top and at the bottom, in each of three modes.
TEST(LCCollection, SurvivesAPlainLayerOfAStackupType) {
    AssertLog failures;
    for (const StackupMode mode : {k_Laminate, k_Overlap, k_Multizone})
        for (const layer::LayerType type : {layer::k_SignalLayer, layer::k_DielectricLayer}) {
            LCSLayer core = Dielectric(L"D", 10);
            LCLayer plain(L"U", type);
            core.SetId(0);
            plain.SetId(1);
            // The cast gives both pointers one type, without which the braced list would not
            // compile.
            for (LCLayer* layer : {&plain, static_cast<LCLayer*>(&core)}) layer->SetZones({0});
            for (const bool isLowest : {true, false}) {
                LCCollection collection;
                collection.SetLayersFrom(mode, {isLowest ? &core : &plain, isLowest ? &plain : &core}, {});
                EXPECT_FALSE(collection.Validate());
                int flags = 0;
                EXPECT_EQ(collection.GetOverlapState(flags), LCCollection::k_Convertible);
                EXPECT_FALSE(collection.HasCrowdedGridInterval());
                collection.UpdateElevationAbove(L"D", k_Micrometre);
                EXPECT_EQ(collection.GetZoneCollection(0, false).CountLayers(), 2u);
                // Works on a copy, so that the collection itself keeps the mode under test for the
                // lines that follow.
                EXPECT_TRUE(LCCollection(collection).SetMode(k_Laminate));
                EXPECT_TRUE(collection.RemoveLayer(L"U", true));
                EXPECT_EQ(Show(collection), "D 0-10");
            }
        }
    EXPECT_FALSE(failures.Take().empty()) << "no such stackup is valid";
}

// Whichever allocation fails, the exception arrives, and no variable still sends messages to a collection that is gone.
TEST(LCCollection, LetsALackOfMemoryPass) {
    AssertLog failed;
    VariableTable table;
    VariableNameSpace space;
    space.Add(table);
    table.Set(L"t", Length(10));
    table.Set(L"u", Length(20));
    LCSLayer core = Dielectric(L"Core", 0);
    // The thickness is a formula, so it depends on the variables t and u, and setting one of them
    // later must reach the layer.
    core.SetThickness(Value(L"t + u", Units::kNone));
    core.SetZones({0});
    int failures = 0;
    // Run n grants n allocations and fails each one after that. The count rises until a run gets
    // through, so each allocation in the block is once the first to fail.
    for (bool isDone = false; !isDone; failures += !isDone) {
        auto source = std::make_unique<LCCollection>(k_Multizone);
        source->AddStackupLayers({core});
        LCCollection target;
        try {
            // Lives only inside the try block. Unwinding removes it before the handler runs, so
            // the checks below can allocate again.
            const FailingAllocations failing([granted = failures](size_t) mutable { return granted-- <= 0; });
            target = std::move(*source);
            target.GetZoneCollection(0, false).AddLayerAbove(Metal(L"Bottom", 50));
            target.RenameLayer(*target.FindByName(L"Core"), L"Inner");
            isDone = true;
        } catch (const std::bad_alloc&) {
        }
        // The source must be gone before the variable is set, so that a connection left behind by
        // a half-finished move would show. Until then, layers of the target may belong to the
        // target or to nobody, but not to the source.
        source.reset();
        for (const LCLayer* layer : target.Layers())
            EXPECT_TRUE(!layer->GetCollection() || layer->GetCollection() == &target);
        table.Set(L"t", Length(10));
    }
    // Proves that allocations really failed; otherwise the loop would end after its first run and
    // test nothing.
    EXPECT_GT(failures, 10);
    failed.Take();  // a stackup may be left half changed
}

}  // namespace
