#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "LayerCollection/LCUtility.h"

namespace {

LCSLayer MakeLayer(const AString& name, int type, double thickness) {
    return LCSLayer(name, type, Value(thickness, Units::kNone), L"m");
}

// What a stackup ought to be: its layers from the top down, first those with a thickness. Elevations follow from the
// thicknesses alone.
struct Model {
    struct Row {
        int id;
        AString name;
        int type;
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
            elevation += row.thickness;
        }
    }
}

// The lowest metal that a zone has in common with zone 0 lies at one elevation in both, or else the lowest dielectric.
double GetBottomOfZone(const Model& first, const Model& zone) {
    auto getHeight = [](const Model& model, const Model::Row& wanted) {
        double height = 0;
        for (size_t i = model.rows.size(); i-- > 0 && model.rows[i].id != wanted.id;) height += model.rows[i].thickness;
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
        LCCollection collection;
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
                const int types[] = {layer::k_SignalLayer, layer::k_DielectricLayer, layer::k_UserLayer,
                                     layer::k_ErrorLayer};
                Model::Row added{0, L"Layer " + std::to_wstring(made++), types[roll(4)], 0, {}};
                added.thickness = 1e-5 * double(added.type == layer::k_SignalLayer       ? roll(4)
                                                : added.type == layer::k_DielectricLayer ? 1 + roll(9)
                                                                                         : 0);
                const bool isPlain = !Model::IsStackup(added);
                const std::unique_ptr<LCLayer> layer =
                    isPlain ? std::make_unique<LCLayer>(added.name, added.type)
                            : std::make_unique<LCSLayer>(MakeLayer(added.name, added.type, added.thickness));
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
                    own->thickness = 1e-5 * double(row->type == layer::k_SignalLayer ? roll(4) : 1 + roll(9));
                    changed->AsStackupLayer()->SetThickness(Value(own->thickness, Units::kNone));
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

}  // namespace
