#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "StackupForTest.h"
#include "plinth/test/FailingAllocations.h"
#include "scratch/AssertLog.h"

namespace {

// What a stackup ought to be: its layers from the top down, first those with a thickness. Elevations follow from the
// thicknesses alone.
struct Model {
    struct Row {
        int id;
        AString name;
        layer::LayerType type;
        double thickness;
        ZoneSet zones;
    };
    std::vector<Row> rows;
    bool hasZones = false;

    static bool IsStackup(const Row& row) { return IsStackupLayerType(row.type); }
    size_t CountStackup() const { return size_t(std::ranges::count_if(rows, IsStackup)); }
    size_t Find(const AString& name) const { return size_t(std::ranges::find(rows, name, &Row::name) - rows.begin()); }
    void Add(Row row, const AString& reference, bool above) {
        const size_t begin = IsStackup(row) ? 0 : CountStackup(), end = IsStackup(row) ? CountStackup() : rows.size();
        size_t at = Find(reference);
        if (at >= begin && at < end)
            at += !above;
        else
            at = reference.empty() && !above ? begin : end;
        rows.insert(rows.begin() + std::ptrdiff_t(at), std::move(row));
    }
    Model GetZone(ZoneIndex zone) const {
        Model result;
        for (const Row& row : rows)
            if (k_ZoneLayerTypes.Contains(row.type) && row.zones.contains(zone)) result.rows.push_back(row);
        return result;
    }
};

void ExpectSame(const LCCollection& collection, const Model& model, double bottom) {
    ASSERT_TRUE(collection.Validate());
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
        ASSERT_EQ(collection.FindByName(row.name.ToLower()), layer);
        if (const LCSLayer* stackupLayer = layer->AsStackupLayer()) {
            ASSERT_NEAR(stackupLayer->GetLowerElevation().GetValue(), elevation, 1e-9) << row.name;
            elevation += row.thickness * k_Micrometre;
        }
    }
}

// The lowest metal that a zone has in common with zone 0 lies at one elevation in both, or else the lowest dielectric.
double GetBottomOfZone(const Model& first, const Model& zone) {
    auto getHeight = [](const Model& model, const Model::Row& wanted) {
        double height = 0;
        for (size_t i = model.rows.size(); i-- > 0 && model.rows[i].id != wanted.id;)
            height += model.rows[i].thickness * k_Micrometre;
        return height;
    };
    for (const bool wantMetal : {true, false})
        for (size_t i = zone.rows.size(); i-- > 0;) {
            const Model::Row& row = zone.rows[i];
            if (!Model::IsStackup(row) || (row.type == layer::k_SignalLayer) != wantMetal) continue;
            if (first.Find(row.name) < first.rows.size()) return getHeight(first, row) - getHeight(zone, row);
        }
    return NAN;
}

void ExpectSameFamily(const LCCollection& collection, const Model& model) {
    ASSERT_NO_FATAL_FAILURE(ExpectSame(collection, model, 0));
    if (!model.hasZones) return;
    const Model first = model.GetZone(0);
    for (ZoneIndex zone : collection.GetMultizoneData().GetZones()) {
        const LCCollection& found = collection.GetZoneCollection(zone, false);
        const Model expected = model.GetZone(zone);
        double bottom = zone ? GetBottomOfZone(first, expected) : 0;
        if (std::isnan(bottom)) {  // nothing in common: anywhere
            const LCLayer* lowest = found.FindFirstLayer(k_StackupLayerTypes, false);
            bottom = lowest ? lowest->AsStackupLayer()->GetLowerElevation().GetValue() : 0;
        }
        ASSERT_NO_FATAL_FAILURE(ExpectSame(found, expected, bottom)) << "zone " << zone;
    }
}

// Random edits of a stackup, which is now one laminate and now a family of zones, asked of any member.
TEST(LCCollection, FollowsAPlainListThroughRandomEdits) {
    for (unsigned seed = 0; seed < 60; ++seed) {
        std::mt19937 random(seed);
        auto roll = [&](size_t sides) { return size_t(random() % sides); };
        LCCollection collection(k_Laminate, seed % 2);
        Model model;
        int made = 0;

        for (int step = 0; step < 150; ++step) {
            const std::vector<ZoneIndex> zones =
                model.hasZones ? collection.GetMultizoneData().GetZones() : std::vector<ZoneIndex>{0};
            const ZoneIndex zone = model.hasZones && roll(2) ? zones[roll(zones.size())] : k_NoZone;
            LCCollection& asked = zone == k_NoZone ? collection : collection.GetZoneCollection(zone, false);
            const Model seen = zone == k_NoZone ? model : model.GetZone(zone);
            const Model::Row* row = seen.rows.empty() ? nullptr : &seen.rows[roll(seen.rows.size())];
            Model::Row* own = row ? &model.rows[model.Find(row->name)] : nullptr;
            const size_t edit = roll(16);
            SCOPED_TRACE(testing::Message() << "seed " << seed << " step " << step << " edit " << edit << " zone "
                                            << std::int64_t(zone) << " layer " << (row ? row->name : AString()));

            if (edit < 5 || !row) {
                const layer::LayerType types[] = {layer::k_SignalLayer, layer::k_DielectricLayer, layer::k_UserLayer,
                                                  layer::k_ErrorLayer};
                Model::Row added{0, L"Layer " + std::to_wstring(made++), types[roll(4)], 0, {}};
                added.thickness = 10. * double(added.type == layer::k_SignalLayer       ? roll(4)
                                               : added.type == layer::k_DielectricLayer ? 1 + roll(9)
                                                                                        : 0);
                const bool isPlain = !Model::IsStackup(added);
                const std::unique_ptr<LCLayer> layer =
                    isPlain ? std::make_unique<LCLayer>(added.name, added.type)
                            : std::make_unique<LCSLayer>(MakeStackupLayer(added.name, added.type, added.thickness));
                layer->SetZones({zones[roll(zones.size())], 0});
                if (k_ZoneLayerTypes.Contains(added.type))
                    added.zones = zone == k_NoZone ? layer->GetZones() : ZoneSet{zone};
                const AString reference = row && roll(4) ? row->name : AString();
                const bool above = roll(2);
                const LCLayer* result =
                    above ? asked.AddLayerAbove(*layer, reference) : asked.AddLayerBelow(*layer, reference);
                ASSERT_TRUE(result);
                ASSERT_EQ(result, asked.FindByName(added.name));
                added.id = result->GetId();
                model.Add(added, reference, above);
            } else if (edit < 7) {
                ASSERT_TRUE(asked.RemoveLayer(row->name, true));
                own->zones.erase(zone);
                if (zone == k_NoZone || own->zones.empty())
                    model.rows.erase(model.rows.begin() + (own - &model.rows[0]));
            } else if (edit < 9) {
                const AString name = L"Renamed " + std::to_wstring(made++);
                const LCLayer* before = asked.FindById(row->id);
                ASSERT_FALSE(asked.RenameLayer(*before, L""));
                ASSERT_TRUE(asked.RenameLayer(*before, name));
                ASSERT_EQ(asked.FindByName(name), before);
                own->name = name;
            } else if (edit < 12) {
                const LCLayer* before = asked.FindById(row->id);
                const std::unique_ptr<LCLayer> changed = before->Clone(true);
                if (Model::IsStackup(*row)) {
                    own->thickness = 10. * double(row->type == layer::k_SignalLayer ? roll(4) : 1 + roll(9));
                    changed->AsStackupLayer()->SetThickness(Length(own->thickness));
                }
                changed->mColor = made;
                ASSERT_TRUE(asked.UpdateLayer(*changed));
                ASSERT_EQ(asked.FindById(row->id), before);
                ASSERT_EQ(before->mColor, made);
            } else if (edit == 12) {  // a copy is the same, and taking it back keeps the layers
                const LCLayer* before = collection.FindById(own->id);
                const LCCollection copy(collection);
                ASSERT_NO_FATAL_FAILURE(ExpectSameFamily(copy, model));
                collection = copy;
                ASSERT_EQ(collection.FindById(own->id), before);
            } else if (edit == 13) {
                if (roll(2)) {
                    io::CBlock block;
                    collection.Write(block);
                    ASSERT_EQ(collection.Read(block), io::kReadOk);
                } else {
                    LCCollection moved(std::move(collection));
                    ASSERT_EQ(collection.CountLayers(), 0u);
                    collection = std::move(moved);
                }
            } else if (edit == 14) {
                ASSERT_TRUE(collection.SetMode(model.hasZones ? k_Laminate : k_Multizone));
                model.hasZones = !model.hasZones;
                for (Model::Row& each : model.rows)
                    if (k_ZoneLayerTypes.Contains(each.type)) each.zones = {0};
                if (const LCLayer* outline = collection.FindByName(L"Outline");
                    outline && model.Find(L"Outline") == model.rows.size())
                    model.rows.push_back({outline->GetId(), L"Outline", layer::k_OutlineLayer, 0, {}});
            } else if (model.hasZones && zones.size() < 5 && roll(3)) {
                const ZoneIndex from = zones[roll(zones.size())], added = collection.AddZone(from);
                for (Model::Row& each : model.rows)
                    if (each.zones.contains(from)) each.zones.insert(added);
            } else if (model.hasZones && zones.back() != 0) {
                ASSERT_TRUE(collection.RemoveZone(zones.back()));
                for (Model::Row& each : model.rows) each.zones.erase(zones.back());
            }
            ASSERT_NO_FATAL_FAILURE(ExpectSameFamily(collection, model));
        }
    }
}

TEST(LCCollection, AdmitsLayersByTheirTypeIdNameAndSide) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 10)});
    LCLayer mask(L"Mask", layer::k_SoldermaskLayer);
    mask.mTopBottom = k_Top;
    collection.AddLayers({mask, LCLayer(L"Outline", layer::k_OutlineLayer), LCLayer(L"Errors", layer::k_ErrorLayer)});

    auto check = [&](const LCLayer& layer, int id = LCLayer::k_NoId, TopBottomAssociation side = k_Neither) {
        const std::unique_ptr<LCLayer> copy = layer.Clone(true);
        copy->SetId(id);
        copy->mTopBottom = side;
        return collection.CanAddLayer(*copy);
    };
    EXPECT_EQ(check(Metal(L"New", 1)), LCCollection::k_MayJoin);
    EXPECT_EQ(check(LCLayer(L"New", layer::LayerType(25))), LCCollection::k_UnsuitableType);
    EXPECT_EQ(check(LCLayer(L"New", layer::k_DielectricLayer)), LCCollection::k_UnsuitableType);
    EXPECT_EQ(check(LCSLayer(L"New", layer::k_SoldermaskLayer)), LCCollection::k_UnsuitableType);
    EXPECT_EQ(check(Metal(L"New", 1), collection.FindByName(L"Mask")->GetId()), LCCollection::k_IdTaken);
    EXPECT_EQ(check(Metal(L"", 1)), LCCollection::k_Nameless);
    EXPECT_EQ(check(Metal(L"MASK", 1)), LCCollection::k_NameTaken);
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
    collection.AddStackupLayers({top});  // which makes the zones
    collection.AddLayers({LCLayer(L"Errors", layer::k_ErrorLayer)});
    LCCollection &first = collection.GetZoneCollection(1, false), &second = collection.GetZoneCollection(2, false);
    const LCLayer *own = collection.GetStackLayers().FindById(12), *inFirst = first.GetStackLayers().FindById(12),
                  *inSecond = second.GetStackLayers().FindById(12), *errors = collection.FindByName(L"Errors");
    ASSERT_TRUE(own && inFirst && inSecond && errors && inFirst != inSecond);
    const int idInFirst = 1 << 20 | 12, idInSecond = 2 << 20 | 12;
    EXPECT_EQ(inSecond->GetQualifiedId(), idInSecond);

    EXPECT_EQ(collection.FindById(12), own);
    EXPECT_EQ(collection.FindById(idInSecond), own);
    EXPECT_EQ(collection.FindById(12, false), inFirst);
    EXPECT_EQ(collection.FindById(idInSecond, false), inSecond);
    EXPECT_EQ(collection.FindById(0 << 20 | 12, false), inFirst);
    EXPECT_EQ(collection.FindById(3 << 20 | 12, false), nullptr);
    EXPECT_EQ(collection.FindByName(L"Zone2;TOP", false), inSecond);
    EXPECT_EQ(collection.FindByName(L"Nowhere;Top"), nullptr);
    EXPECT_EQ(second.FindById(idInSecond), inSecond);
    EXPECT_EQ(second.FindById(idInFirst), nullptr);
    EXPECT_EQ(second.FindByName(L"errors"), errors);
    EXPECT_EQ(collection.GetZoneCollection(0, false).FindById(12), nullptr);
    EXPECT_EQ(collection.FindTopLayerInFamily(k_StackupLayerTypes, true), own);
    EXPECT_EQ(collection.FindTopLayerInFamily(k_StackupLayerTypes, false), inFirst);
    EXPECT_EQ(second.FindBottomLayerInFamily({}, false), errors);

    LCCollection plain;
    plain.AddStackupLayers({top});
    EXPECT_EQ(plain.FindById(idInSecond), plain.FindById(12));
    EXPECT_EQ(plain.FindByName(L"A;Top"), plain.FindById(12));
    EXPECT_EQ(plain.FindById(-5), nullptr);
    EXPECT_EQ(plain.FindByName(L""), nullptr);
}

TEST(LCCollection, WalksFromALayerOnAndCountsWhatAFilterAccepts) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 5, 30), Dielectric(L"Core", 30)});
    collection.AddLayers({LCLayer(L"A", layer::k_UserLayer), LCLayer(L"B", layer::k_UserLayer)});
    const int top = collection.FindByName(L"Top")->GetId(), b = collection.FindByName(L"B")->GetId();
    auto getName = [](const auto& iterator) { return GetLayerDisplayName_G(iterator.GetLayer(), false); };
    EXPECT_EQ(getName(collection.LayersAt(top, k_NonStackupLayerTypes)), L"A");
    EXPECT_EQ(getName(++collection.LayersAt(top)), L"Core");
    EXPECT_EQ(getName(collection.ReverseLayersAt(b, k_StackupLayerTypes)), L"Core");
    EXPECT_EQ(getName(collection.ReverseLayersAt(top, k_NonStackupLayerTypes)), L"");
    EXPECT_EQ(collection.LayersAt(99), collection.LayersEnd());
    EXPECT_EQ(collection.ReverseLayersAt(99), collection.ReverseLayersEnd());

    EXPECT_EQ(collection.CountLayers(), 4u);
    EXPECT_EQ(collection.CountLayersOfType(layer::k_UserLayer), 2u);
    EXPECT_EQ(collection.CountLayers(LayerFilter({MakeZonesFilter({1}, true)})), 0u);
    EXPECT_EQ(collection.MakeUniqueLayerName(L"C"), L"C");
    collection.RenameLayer(*collection.FindByName(L"A"), L"B0");
    EXPECT_EQ(collection.MakeUniqueLayerName(L"b"), L"b1");
}

TEST(LCCollection, BringsLayersBackAsTheSameObjectsWhenItKeepsOrphans) {
    LCCollection collection(k_Laminate, true);
    LCLayer* layer = collection.AddLayerAbove(Metal(L"Top", 10));
    const std::unique_ptr<LCLayer> copy = layer->Clone(true);
    copy->SetName(L"Back");
    ASSERT_TRUE(collection.RemoveLayer(L"Top", true));
    EXPECT_EQ(collection.AddLayerAbove(*copy), layer);
    EXPECT_EQ(layer->GetName(), L"Back");
    ASSERT_TRUE(collection.RemoveLayer(L"Back", true));
    LCLayer plain(L"Plain", layer::k_UserLayer);
    plain.SetId(copy->GetId());
    EXPECT_NE(collection.AddLayerAbove(plain), layer);  // another class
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
    ofZone->mVisFlag = 0;
    master.SynchronizeLayers(master, {});
    EXPECT_EQ(master.GetZoneCollection(0, false).FindByName(L"Top"), ofZone);
    EXPECT_EQ(ofZone->mVisFlag, 0);
}

TEST(LCCollection, KeepsComponentLayersApartAndInOrder) {
    LCCollection collection(k_Multizone);
    collection.AddStackupLayers({Metal(L"Top", 10)});
    LCCollection& zone = collection.GetZoneCollection(0, false);
    const std::vector<LCSLayer> components{Metal(L"A", 1), Metal(L"B", 1), Metal(L"C", 1)};
    EXPECT_TRUE(zone.SetComponentLayers(components));
    EXPECT_TRUE(zone.SetComponentLayers(components));  // the host hands them back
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
}

TEST(LCCollection, TakesStoredLayersAsTheyAre) {
    LCCollection collection;
    std::vector<LCSLayer> layers{Metal(L"Top", 5, 30), Dielectric(L"Core", 30), Metal(L"Bottom", 5, -5)};
    layers[0].SetId(0);
    layers[2].SetId(1);
    EXPECT_TRUE(collection.AddStackupLayers(layers));
    EXPECT_EQ(collection.FindByName(L"Core")->GetId(), 2);  // after those that have an id
    EXPECT_TRUE(collection.AddLayers({LCLayer(L"B", layer::k_UserLayer), LCLayer(L"A", layer::k_UserLayer)}));
    EXPECT_EQ(Show(collection), "Top 30-35, Core 0-30, Bottom -5-0, B, A");
    EXPECT_FALSE(collection.AddStackupLayers({Metal(L"Far", 5, 100)}));  // there, but not in touch
    EXPECT_EQ(collection.CountLayers(), 6u);

    AssertLog failures;
    EXPECT_EQ(Show(LCCollection(collection)), Show(collection));
    EXPECT_TRUE(failures.Take().empty()) << "who copies a stackup is not to blame for it";
}

TEST(LCCollection, PlacesPlainLayers) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 5)});
    collection.AddLayers({LCLayer(L"A", layer::k_UserLayer), LCLayer(L"B", layer::k_UserLayer)});
    const LCLayer* first = collection.FindByName(L"A");
    EXPECT_TRUE(collection.PlaceLayerAt(std::make_unique<LCLayer>(L"C", layer::k_UserLayer), 1));
    EXPECT_EQ(Show(collection), "Top 0-5, A, C, B");
    EXPECT_TRUE(collection.PlaceLayerAt(first->Clone(true), 7));
    EXPECT_EQ(Show(collection), "Top 0-5, C, B, A");
    EXPECT_EQ(collection.FindByName(L"A"), first);
    EXPECT_FALSE(collection.PlaceLayerAt(std::make_unique<LCLayer>(L"a", layer::k_UserLayer), 0));
    EXPECT_FALSE(collection.PlaceLayerAt(Metal(L"New", 1).Clone(true), 0));
}

// --- Whole stackups

LCCollection MakeStack(const std::vector<std::pair<const wchar_t*, int>>& layers) {
    LCCollection collection;
    for (const auto& [name, id] : layers) {
        LCSLayer layer = Dielectric(name, 10);
        layer.SetId(id);
        collection.AddLayerAbove(layer);
    }
    return collection;
}

std::string ShowIds(const LCCollection& collection) {
    std::string text;
    for (const LCLayer* layer : collection.Layers())
        text += layer->GetName().UTF8() + std::to_string(layer->GetId()) + " ";
    return text;
}

TEST(LCCollection, MergesByNameThenById) {
    LCCollection collection = MakeStack({{L"Top", 3}, {L"Old", 4}, {L"Gone", 5}});
    const LCLayer *top = collection.FindByName(L"Top"), *old = collection.FindByName(L"Old");
    collection.MergeLayersFrom(MakeStack({{L"Top", 7}, {L"New", 4}, {L"Other", 3}, {L"More", 8}}));
    EXPECT_EQ(ShowIds(collection), "Top3 New4 Other5 More8 ");
    EXPECT_EQ(collection.FindByName(L"Top"), top);
    EXPECT_EQ(collection.FindByName(L"New"), old);
}

TEST(LCCollection, FollowsAnEditedCopyThroughAMapOfIds) {
    const LCCollection original = MakeStack({{L"A", 0}, {L"B", 1}, {L"C", 2}});
    LCCollection collection(original);
    const LCLayer *a = collection.FindById(0), *b = collection.FindById(1);
    EXPECT_FALSE(collection.DiffersFrom(original, {{0, 0}, {1, 1}, {2, 2}}));
    EXPECT_TRUE(collection.DiffersFrom(original, {{0, 0}, {1, 1}}));

    // Both ids change places, and one layer is claimed twice.
    const LCCollection edited = MakeStack({{L"B2", 0}, {L"A2", 1}, {L"Again", 2}});
    EXPECT_TRUE(collection.SynchronizeLayers(edited, {{0, 1}, {1, 0}, {2, 0}}));
    EXPECT_EQ(ShowIds(collection), "B20 A21 Again2 ");
    EXPECT_EQ(collection.FindById(0), b);
    EXPECT_EQ(collection.FindById(1), a);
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

    LCCollection exchanged = MakeStack({{L"A", 1}, {L"B", 0}});
    differences = 0;
    EXPECT_FALSE(b.IsEqual(exchanged, differences, k_IgnoreAppearance));
    EXPECT_TRUE(b.IsEqual(exchanged, differences, k_IgnoreAppearance | k_IgnoreIds));
    differences = 0;
    b.RemoveLayer(L"B", true);
    EXPECT_FALSE(b.IsEqual(exchanged, differences, k_IgnoreAppearance | k_IgnoreIds | k_IgnoreName));
    EXPECT_TRUE(differences & k_StackupIdentityDiffers);
}

TEST(LCCollection, ShowsEachZoneAsItLikes) {
    LCCollection collection(k_Multizone);
    collection.AddStackupLayers({Metal(L"Top", 5)});
    collection.AddZone();
    LCLayer& top = *collection.FindByName(L"Top");
    top.SetZones({0, 1});
    LCCollection& zone = collection.GetZoneCollection(1, false);
    zone.FindByName(L"Top")->mVisFlag = 3;
    collection.InvalidateZone(1);
    const LCCollection copy(collection);
    EXPECT_EQ(copy.GetZoneCollection(1, false).FindByName(L"Top")->mVisFlag, 3);
    EXPECT_EQ(copy.GetZoneCollection(0, false).FindByName(L"Top")->mVisFlag, int(LCLayer::k_Visible));
    LCCollection merged = MakeStack({{L"Top", 9}});  // keeps its id
    merged.MergeLayersFrom(collection);
    EXPECT_EQ(merged.GetZoneCollection(1, false).FindById(9)->mVisFlag, 3);

    // A layer of the same name joins the zone; a layer that other zones have only leaves it.
    top.SetZones({0});
    ASSERT_EQ(&collection.GetZoneCollection(1, false), &zone);
    EXPECT_EQ(Show(zone), "");
    const LCLayer* joined = zone.AddLayerAbove(Metal(L"top", 1));
    EXPECT_EQ(joined, zone.FindByName(L"Top"));
    EXPECT_EQ(zone.AddLayerAbove(Metal(L"top", 1)), joined);  // now it is there
    EXPECT_EQ(top.GetZones(), ZoneSet({0, 1}));
    EXPECT_TRUE(zone.RemoveLayer(L"Top", true));
    EXPECT_EQ(top.GetZones(), ZoneSet({0}));
    EXPECT_FALSE(zone.RemoveLayer(L"Top", true));
    EXPECT_EQ(Show(collection), "Top 0-5");
}

// --- Families

// A in both zones, B below it in zone 1 alone. Both zones are built.
LCCollection MakeFamily(bool keepOrphans = false) {
    LCSLayer a = Metal(L"A", 10), b = Dielectric(L"B", 100, -100);
    a.SetZones({0, 1});
    b.SetZones({1});
    LCCollection master(k_Multizone, keepOrphans);
    master.AddStackupLayers({a, b});
    lcu::GetZoneCollections(&master);
    return master;
}

std::string ShowZones(const LCCollection& master) {
    std::string text;
    for (const LCCollection* zone : lcu::GetZoneCollections(&master)) text += "[" + Show(*zone) + "]";
    return text;
}

TEST(LCCollection, ZonesFollowWhatHappensToTheirMaster) {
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
             master.ShiftElevations(5 * k_Micrometre);
             master = LCCollection(std::as_const(master));
         },
         "[A 5-15][A 5-15, B -95-5]"},
        {"bottom to zero",
         [](LCCollection& master) {
             master.MoveBottomToZero();
             EXPECT_EQ(Show(master), "A 100-110, B 0-100");
         },
         "[A 100-110][A 100-110, B 0-100]"},
        {"the layer of a zone becomes the whole stackup",
         [](LCCollection& master) {
             master.SetLayersFrom(k_Multizone, {master.FindByName(L"Zone1;A", false)}, {L"P"});
             master.FindByName(L"A")->SetZones({0});
         },
         "[A 0-10]"},
        {"zones that were set aside keep their layers alive",
         [](LCCollection& master) {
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
             master = laminate;
             master.DeduceMode();
         },
         "[New 0-7]"},
        {"a layer becomes the outline",
         [](LCCollection& master) {
             addPlain(master, L"Outline", layer::k_AssemblyLayer);
             master.AddSystemLayers(true);
         },
         untouched},
        {"a layer gets a type that all zones share",
         [](LCCollection& master) {
             const std::unique_ptr<LCLayer> layer = addPlain(master, L"U", layer::k_UserLayer);
             layer->SetType(layer::k_ErrorLayer);
             EXPECT_TRUE(master.UpdateLayer(*layer));
         },
         untouched},
        {"an id that looks like a qualified one",
         [](LCCollection& master) {
             LCSLayer layer = Metal(L"High", 1, 10);
             layer.SetId(2000000);
             layer.SetZones({0});
             EXPECT_TRUE(master.AppendLayer(layer));
             layer.SetThickness(Length(2));
             EXPECT_TRUE(master.UpdateLayer(layer));
             EXPECT_TRUE(master.RenameLayer(layer, L"C"));
         },
         "[C 10-12, A 0-10][A 0-10, B -100-0]"},
        {"all layers are released", [](LCCollection& master) { master.ReleaseStackLayers(); }, "[][]"},
        {"the stackup layers go",
         [](LCCollection& master) {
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
    const std::unique_ptr<LCLayer> copy = orphan->Clone(true);
    ASSERT_TRUE(source->RemoveLayer(L"B", true));
    EXPECT_EQ(orphan->GetCollection(), nullptr);
    ASSERT_TRUE(source->RenameZone(1, L"Flex"));
    LCCollection& zone = source->GetZoneCollection(1, false);
    zone.FindByName(L"A")->mVisFlag = 0;

    LCCollection target = MakeFamily();
    target.AddZone();
    target = std::move(*source);
    source.reset();
    EXPECT_EQ(target.GetMultizoneData().GetZoneNames(), (std::vector<AString>{L"Primary", L"Flex"}));
    EXPECT_EQ(&target.GetZoneCollection(1, false), &zone);
    EXPECT_EQ(zone.GetMaster(), &target);
    EXPECT_EQ(zone.FindByName(L"A")->mVisFlag, 0);
    EXPECT_EQ(orphan->GetCollection(), &target);
    EXPECT_EQ(target.AddLayerBelow(*copy), orphan);
}

TEST(LCCollection, StaysUsableWhenZonesAreMovedOutOfIt) {
    LCCollection source = MakeFamily(), target = MakeFamily();
    target.GetMultizoneData() = std::move(source.GetMultizoneData());
    source.ShiftElevations(5 * k_Micrometre);
    EXPECT_EQ(ShowZones(source), "[A 5-15]");
    EXPECT_EQ(source.GetMultizoneData().GetZoneName(source.AddZone()), L"Zone1");

    target = std::move(target.GetZoneCollection(0, false));
    EXPECT_EQ(Show(target), "A 0-10");
    EXPECT_EQ(target.GetMaster(), nullptr);
}

TEST(LCCollection, ANewZoneOwesNothingToTheOneBefore) {
    for (const bool keepOrphans : {false, true}) {
        LCCollection master = MakeFamily(keepOrphans);
        master.FindByName(L"Zone1;A", false)->mVisFlag = LCLayer::k_Hidden;
        ASSERT_TRUE(master.RemoveZone(1));
        ASSERT_EQ(master.AddZone(0), 1u);
        EXPECT_TRUE(IsLayerVisible_G(master.FindByName(L"Zone1;A", false)));
        EXPECT_TRUE(master.InvalidateZone(master.AddZone()));  // which nobody has asked for yet
        EXPECT_FALSE(master.InvalidateZone(3));
    }
}

TEST(LCCollection, SurvivesAPlainLayerOfAStackupType) {
    for (const StackupMode mode : {k_Laminate, k_Overlap, k_Multizone})
        for (const layer::LayerType type : {layer::k_SignalLayer, layer::k_DielectricLayer}) {
            LCSLayer core = Dielectric(L"D", 10);
            LCLayer plain(L"U", type);
            core.SetId(0);
            plain.SetId(1);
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
                EXPECT_TRUE(LCCollection(collection).SetMode(k_Laminate));
                EXPECT_TRUE(collection.RemoveLayer(L"U", true));
                EXPECT_EQ(Show(collection), "D 0-10");
            }
        }
}

// Whichever allocation fails: the exception arrives, and no variable is left to tell a collection that is gone.
TEST(LCCollection, LetsALackOfMemoryPass) {
    VariableTable table;
    VariableNameSpace space;
    space.Add(table);
    table.Set(L"t", Length(10));
    table.Set(L"u", Length(20));
    LCSLayer core = Dielectric(L"Core", 0);
    core.SetThickness(Value(L"t + u", Units::kNone));
    core.SetZones({0});
    int failures = 0;
    for (bool isDone = false; !isDone; failures += !isDone) {
        auto source = std::make_unique<LCCollection>(k_Multizone);
        source->AddStackupLayers({core});
        LCCollection target;
        try {
            const FailingAllocations failing(failures);
            target = std::move(*source);
            target.GetZoneCollection(0, false).AddLayerAbove(Metal(L"Bottom", 50));
            target.RenameLayer(*target.FindByName(L"Core"), L"Inner");
            isDone = true;
        } catch (const std::bad_alloc&) {
        }
        source.reset();
        for (const LCLayer* layer : target.Layers())
            EXPECT_TRUE(!layer->GetCollection() || layer->GetCollection() == &target);
        table.Set(L"t", Length(10));
    }
    EXPECT_GT(failures, 10);
}

}  // namespace
