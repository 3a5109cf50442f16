/*
 * Gathers and filters the layers of a collection, builds and copies layers, does arithmetic on
 * lengths that may be expressions, and matches layers between zones or between two stackups. In a
 * design with zones, a master holds layers that carry a set of zones, and each zone has a
 * collection in which the same layer is found by its id. Several functions therefore go from a
 * given collection to the master, choose there, and return to the zone by id. Lengths are split
 * into an expression and a plain number, changed, and joined again. New layers are returned as
 * unique_ptr and belong to the caller.
 */
#include "LayerCollection/LCUtility.h"

#include <algorithm>
#include <cmath>

#include "math/geometry/Palette.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCUtility"};

LCCollection* ForChange_F(const LCCollection& collection) {  // even a constant collection's zones can be changed
    return const_cast<LCCollection*>(&collection);
}

// Takes the first list by value, so a caller can move its list in and have it extended.
std::vector<LCLayer*> Join_F(std::vector<LCLayer*> layers, const std::vector<LCLayer*>& more) {
    layers.insert(layers.end(), more.begin(), more.end());
    return layers;
}
}  // namespace

namespace lcu {

// --- Lists of layers

std::vector<LCLayer*> GetLayers(const LCCollection& collection, const LayerFilter& filter, bool includeMaster) {
    // The collection's own layers come first, then those of the master.
    std::vector<LCLayer*> layers;
    collection.AppendLayers(layers, filter);
    const LCCollection* master = includeMaster ? collection.GetMaster() : nullptr;
    // Only types that don't depend on a zone are taken from the master, since its other layers are
    // found in the zone collections as well. A filter that admits none of these types needs no
    // second pass.
    if (master && filter.GetTypes().Intersects(k_ZoneIndependentLayerTypes)) {
        LayerFilter shared = filter;
        shared.Add(MakeLayerTypeFilter(k_ZoneIndependentLayerTypes));
        master->AppendLayers(layers, shared);
    }
    return layers;
}

std::vector<LCLayer*> GetAllLayers(const LCCollection& collection, bool includeMaster) {
    return GetLayers(collection, {}, includeMaster);
}

// Searches the master, where each layer knows its zones. Without a master there is nothing to
// choose from, so `zones` is ignored and the collection's own layers are returned.
std::vector<LCLayer*> GetLayersInZones(const LCCollection& collection, const ZoneSet& zones,
                                       const LayerFilter& filter) {
    const LCCollection* master = collection.GetMultizoneData().GetMaster();
    if (!master) return GetLayers(collection, filter, true);
    LayerFilter inZones = filter;
    inZones.Add(MakeZonesFilter(zones, false));
    return GetLayers(*master, inZones, true);
}

std::vector<LCLayer*> GetComponentLayers(const LCCollection& collection, const LayerFilter& filter) {
    std::vector<LCLayer*> layers;
    for (LCLayer* layer : collection.GetComponentLayers().Layers(filter)) layers.push_back(layer);
    return layers;
}

std::vector<LCLayer*> GetLayersWithComponentLayers(const LCCollection& collection, const LayerFilter& filter) {
    return Join_F(GetLayers(collection, filter, true), GetComponentLayers(collection, filter));
}

// With a master, its layers come first and those of the zone collections follow, zone by zone.
// Without one, this is GetLayers. Component layers, if wanted, come from the given collection and
// stand at the end.
std::vector<LCLayer*> GetLayersOfAllZones(const LCCollection& collection, const LayerFilter& filter,
                                          bool allMasterLayers, bool withComponents) {
    std::vector<LCLayer*> layers;
    const LCCollection* master = collection.GetMultizoneData().GetMaster();
    if (master) {
        layers = GetLayers(*master, filter, true);
        // A zone layer would otherwise appear once from the master and again from each zone that
        // has it. With `allMasterLayers` the caller gets both.
        if (!allMasterLayers)
            std::erase_if(layers, [](const LCLayer* layer) { return k_ZoneLayerTypes.Contains(layer->GetType()); });
        for (const LCCollection* zone : GetZoneCollections(master)) zone->AppendLayers(layers, filter);
    } else {
        layers = GetLayers(collection, filter, true);
    }
    return withComponents ? Join_F(std::move(layers), GetComponentLayers(collection, filter)) : layers;
}

// Both ends are included if the filter admits them, and they may be given in either order: with
// order indices 5 and 2, the ends are swapped and the layers from 2 to 5 are returned.
std::vector<LCLayer*> GetLayersBetween(const LCCollection& collection, const LCLayer& first, const LCLayer& second,
                                       const LayerFilter& filter) {
    const LCLayer* upper = collection.GetStackLayers().FindById(first.GetId());
    const LCLayer* lower = collection.GetStackLayers().FindById(second.GetId());
    // The two ends are treated differently. If the first isn't in the stack, the result is empty;
    // if only the second is missing, the range shrinks to the first layer.
    if (!upper) return {};
    if (!lower) lower = upper;
    if (lower->GetOrderIndex() < upper->GetOrderIndex()) std::swap(upper, lower);
    std::vector<LCLayer*> layers;
    for (LCLayerIterator layer = collection.LayersAt(upper->GetId(), filter);
         !layer.IsAtEnd() && (*layer)->GetOrderIndex() <= lower->GetOrderIndex(); ++layer)
        layers.push_back(*layer);
    return layers;
}

// The first of the pair is found by walking backwards, the second by walking forwards. Either is
// null when that direction has no layer that the filter admits, and both are null for a layer
// without a collection.
std::pair<LCLayer*, LCLayer*> GetNeighbourLayers(const LCLayer& layer, const LayerFilter& filter) {
    if (!layer.GetCollection()) return {};
    auto next = [&](auto iterator) {
        // If the filter admits the layer itself, the iterator starts on it and must move on once.
        // If not, it already stands on a neighbour, and a further step would skip that one.
        if (iterator.GetLayer() == &layer) ++iterator;
        return iterator.GetLayer();
    };
    return {next(layer.GetCollection()->ReverseLayersAt(layer.GetId(), filter)),
            next(layer.GetCollection()->LayersAt(layer.GetId(), filter))};
}

// Drops the layers that aren't stackup layers, so the result can be shorter than the input and its
// indices need not match.
std::vector<LCSLayer*> AsStackupLayers(const std::vector<LCLayer*>& layers) {
    std::vector<LCSLayer*> result;
    for (LCLayer* layer : layers)
        if (LCSLayer* stackupLayer = AsStackupLayer_G(layer)) result.push_back(stackupLayer);
    return result;
}

std::vector<int> GetLayerIds(LayerSpan layers, bool qualified) {
    std::vector<int> ids;
    for (const LCLayer* layer : layers) ids.push_back(GetLayerId_G(layer, qualified));
    return ids;
}

std::vector<AString> GetLayerNames(LayerSpan layers, bool qualified) {
    std::vector<AString> names;
    for (const LCLayer* layer : layers) names.push_back(GetLayerDisplayName_G(layer, qualified));
    return names;
}

LCSLayer* FindStackupLayerById(const LCCollection& collection, int id, bool masterLayer) {
    return AsStackupLayer_G(collection.FindById(id, masterLayer));
}

LCSLayer* FindStackupLayerByName(const LCCollection& collection, const AString& name, bool masterLayer) {
    return AsStackupLayer_G(collection.FindByName(name, masterLayer));
}

// Returns -1 if there are no layers at all, so the result plus one can be used as an id even then.
// Reads the last key of each container, which relies on the ids being in ascending order.
int GetMaxLayerId(const LCCollection& collection) {
    int highest = -1;
    for (const LCContainer* container : {&collection.GetStackLayers(), &collection.GetComponentLayers()})
        if (!container->GetIdOrder().empty()) highest = std::max(highest, container->GetIdOrder().rbegin()->first);
    return highest;
}

// Returns the unused id that has `number` smaller unused ids before it, so 0 gives the smallest.
// With ids 0, 1 and 5 in use and number 2, the result moves from 2 to 3 at id 0 and to 4 at id 1,
// and id 5 is above it. The unused ids are 2, 3, 4, 6 and so on, and 4 is the one at index 2.
int GetUnusedLayerId(const LCCollection& collection, int number) {
    const LCCollection& master = *GetMultizoneMaster(&collection);  // the master has the layers of all zones
    // The ids must be visited in ascending order. Each step raises the result, which can bring the
    // next used id within reach.
    std::set<int> used;
    for (const LCContainer* container : {&master.GetStackLayers(), &master.GetComponentLayers()})
        for (const auto& [id, layer] : container->GetIdOrder()) used.insert(id);
    int unused = number;  // the result if no id from 0 to `number` is used
    for (int id : used)
        if (id >= 0 && id <= unused) ++unused;
    return unused;
}

// `sortedNames` must be sorted with NoCaseLess, or the binary search fails. One candidate is
// tested: the last entry that doesn't sort after `text`. For "TopCu_1" in a list of "Top" and
// "TopCu", that is "TopCu", which is returned because the text begins with it.
AString FindPrefixEntry(const std::vector<AString>& sortedNames, const AString& text) {
    const auto after = std::ranges::upper_bound(sortedNames, text, NoCaseLess());
    if (after == sortedNames.begin()) return {};
    const AString& entry = *std::prev(after);
    return text.Mid(0, entry.size()) == entry ? entry : AString();
}

UniqueNameGenerator GetDielectricNameGenerator(const LCCollection& collection, const LayerFilter& filter) {
    const AString prefix = L"Dielectric";
    std::vector<AString> names =
        GetLayerNames(GetLayersWithComponentLayers(*GetMultizoneMaster(&collection), filter), false);
    // "DIELECTRIC_2" is passed on as "Dielectric_2", for example, so that the generator sees this
    // name as taken.
    for (AString& name : names)  // the generator heeds case, but the names of layers must differ in more than that
        if (name.Mid(0, prefix.size()).CompareNoCase(prefix) == 0) name = prefix + name.Mid(prefix.size());
    return UniqueNameGenerator(prefix, L"_", names);
}

// --- New layers

std::unique_ptr<LCLayer> CreateLayer(const AString& name, layer::LayerType type, TopBottomAssociation side, int pattern,
                                     int color, bool locked, bool visible, const ZoneSet& zones,
                                     const AString& material) {
    std::unique_ptr<LCLayer> layer;
    // Only stackup layers have a thickness and a material. For other types, `material` is ignored.
    if (k_StackupLayerTypes.Contains(type)) {
        // A conducting layer is not stored as such: it becomes a signal layer with the negative
        // flag set. The default thickness is still looked up by the type that was asked for.
        const bool isPlane = type == layer::k_ConductingLayer;
        auto stackupLayer = std::make_unique<LCSLayer>(name, isPlane ? layer::k_SignalLayer : type, side, pattern,
                                                       color, GetDefaultStackupLayerThickness(type), material);
        stackupLayer->mNegative = isPlane;
        layer = std::move(stackupLayer);
    } else {
        layer = std::make_unique<LCLayer>(name, type, side, pattern, color);
    }
    layer->mLocked = locked;
    layer->mVisFlag = visible ? LCLayer::k_Visible : LCLayer::k_Hidden;
    layer->SetZones(zones);
    return layer;
}

// The layer is unlocked and visible, belongs to zone 0 and has an empty material. Dielectrics get
// their color from a different palette choice than the other types.
std::unique_ptr<LCLayer> CreateLayerWithDefaults(const AString& name, layer::LayerType type, TopBottomAssociation side,
                                                 int pattern) {
    const int color = int(geom::GetPaletteColor_G(-1, type == layer::k_DielectricLayer));
    return CreateLayer(name, type, side, pattern, color, false, true, {0}, {});
}

// With `inOwnZone`, the copy of a layer that spans several zones belongs only to the zone the
// original reports as its own. If it reports none, the copy keeps the zones it was cloned with.
std::unique_ptr<LCLayer> CloneLayer(const LCLayer& layer, bool inOwnZone) {
    std::unique_ptr<LCLayer> copy = layer.Clone(true);
    const ZoneIndex zone = layer.GetZoneIndex();
    if (inOwnZone && zone != k_NoZone) copy->SetZones({zone});
    return copy;
}

std::vector<std::unique_ptr<LCLayer>> CloneLayers(LayerSpan layers, bool inOwnZone) {
    std::vector<std::unique_ptr<LCLayer>> copies;
    for (const LCLayer* layer : layers) copies.push_back(CloneLayer(*layer, inOwnZone));
    return copies;
}

// --- Lengths

namespace {
AString GetText_F(const Value& value) { return value.GetValueTextIncorporateOverrideUnits(); }

bool IsZero_F(const Value& value) { return value.IsPlainNumber() && value.GetValue() == 0; }

// Whether `b` is the text `a` with a "-" before it, and therefore its negative. False if `a` is a sum, since the "-"
// would apply only to its first part.
bool IsNegated_F(const AString& a, const AString& b) {
    // A sign inside parentheses doesn't matter: "(w+s)" and "-(w+s)" are negatives of each other.
    // "w+s" and "-w+s" are not, as the "+" stands outside.
    if ((AString(L"-") + a).CompareNoCase(b) != 0) return false;
    int open = 0;
    for (const wchar_t c : std::wstring_view(a)) {
        if (c == L'(') ++open;
        if (c == L')') --open;
        if (open == 0 && (c == L'+' || c == L'-')) return false;
    }
    return true;
}

// Keeps expressions short where the texts show how: "h" and "h" give "2*(h)", "h" and "-h" give
// zero, and anything else is joined with " + ". The result has the unit of `base`.
Value AddExpression_F(const Value& base, Value b) {
    const int unit = base.GetUnits();
    // A zero base would only add a "0 + " to the text, so `b` is returned alone, but in the unit
    // of `base`.
    if (IsZero_F(base)) {
        b.SetExplicitUnits(unit);
        return b;
    }
    const AString text = GetText_F(base), added = GetText_F(b);
    if (text == added) return Value::Combine(L"2*(" + text + L")", unit, base, b);
    if (IsNegated_F(text, added) || IsNegated_F(added, text)) return Value(unit);
    return Value::Combine(text + L" + " + added, unit, base, b);
}

Value SubtractExpression_F(const Value& base, const Value& b) {
    const int unit = base.GetUnits();
    // The parentheses make the minus apply to all of `b`: taking "w+s" from "h" gives "h - (w+s)".
    const AString text = GetText_F(base), taken = L"- (" + GetText_F(b) + L")";
    if (text == GetText_F(b)) return Value(unit);
    return Value::Combine(IsZero_F(base) ? taken : text + L" " + taken, unit, base, b);
}
}  // namespace

// Afterwards at least one of the two is zero: a plain number goes into the offset, an expression
// into the base. Both have the unit of `value`.
void SplitValue(const Value& value, Value& base, FloatValue& offset) {
    const Value whole = value, zero(value.GetUnits());  // `value` may be one of the results
    base = whole.IsPlainNumber() ? zero : whole;
    offset = whole.IsPlainNumber() ? whole : zero;
}

// Undoes SplitValue. Two numbers are added, while a number next to an expression is appended to
// its text.
Value JoinValue(const Value& base, const FloatValue& offset) {
    const int unit = base.GetUnits();
    const double number = offset.GetValue();
    if (number == 0) return base;
    if (base.IsPlainNumber()) return Value(base.GetValue() + number, unit);
    // The sign is written as the operator, so the amount must be positive. A base of "h" with
    // offset -2 becomes "h - " and the text of 2, not "h + -2".
    const Value amount(std::abs(number), offset.GetUnits());
    return Value::Combine(GetText_F(base) + (number < 0 ? L" - " : L" + ") + GetText_F(amount), unit, base, base);
}

// A number changes only the offset and an expression changes only the base, so repeated additions
// of numbers don't lengthen the text.
void AddToSplit(const Value& base, const FloatValue& offset, const Value& b, Value& newBase, FloatValue& newOffset) {
    // Computed before the results are written, since these may be the same objects as the inputs,
    // as they are in AddValues.
    const FloatValue sum(offset.GetValue() + (b.IsPlainNumber() ? b.GetValue() : 0), offset.GetUnits());
    newBase = b.IsPlainNumber() ? base : AddExpression_F(base, b);
    newOffset = sum;
}

void SubtractFromSplit(const Value& base, const FloatValue& offset, const Value& b, Value& newBase,
                       FloatValue& newOffset) {
    const FloatValue difference(offset.GetValue() - (b.IsPlainNumber() ? b.GetValue() : 0), offset.GetUnits());
    newBase = b.IsPlainNumber() ? base : SubtractExpression_F(base, b);
    newOffset = difference;
}

// For a = 5 and b = "h", the split gives base 0 and offset 5. The expression replaces the zero
// base, and joining yields "h + 5", with the number behind the expression. For 5 and 3, the offset
// becomes 8 and the result is a plain number.
Value AddValues(const Value& a, const Value& b) {
    Value base, offset;
    SplitValue(a, base, offset);
    AddToSplit(base, offset, b, base, offset);
    return JoinValue(base, offset);
}

Value SubtractValues(const Value& a, const Value& b) {
    Value base, offset;
    SplitValue(a, base, offset);
    SubtractFromSplit(base, offset, b, base, offset);
    return JoinValue(base, offset);
}

Value ScaleValue(double x, const Value& value) {
    const int unit = value.GetUnits();
    if (x == 0) return Value(unit);
    if (x == 1) return value;
    if (value.IsPlainNumber()) return Value(x * value.GetValue(), unit);
    // The parentheses around the text scale a sum as a whole: 2.5 times "w+s" is "(2.5) * (w+s)".
    // Those around the factor allow it to be negative.
    return Value::Combine(AString::Format(L"(%-.15g) * (%s)", x, GetText_F(value)), unit, value, value);
}

// Gives the elevation and thickness of the layer on the collection's uniform scale. Returns false
// and leaves both results alone if either pointer is null.
bool ComputeAlternateGeometry(const LCCollection* collection, const LCSLayer* layer, Value& elevation,
                              Value& thickness) {
    if (!collection || !layer) return false;
    const Value& lower = layer->GetStoredLowerElevation();
    elevation = Value(collection->ToUniformElevation(lower).GetValue(), lower.GetUnits());
    thickness = Value(layer->GetStoredThickness().GetUnits());
    // The thickness is the distance between the two converted ends, because the conversion may
    // stretch the stored one. A layer stored with no thickness stays at zero.
    if (layer->GetStoredThickness().GetValue() > 0) {
        const Value upper = collection->ToUniformElevation(Value(layer->GetStoredUpperElevation(), Units::kNone));
        thickness = upper.GetValue() - elevation.GetValue();
    }
    return true;
}

// Null unless both are stackup layers. Elevations that differ by no more than the tolerance count
// as equal, and then `b` is returned, so the order of the arguments matters for a tie.
LCSLayer* GetLowerStackupLayer(LCLayer* a, LCLayer* b) {
    LCSLayer *first = AsStackupLayer_G(a), *second = AsStackupLayer_G(b);
    if (!first || !second) return nullptr;
    const double rise = second->GetLowerElevation().GetValue() - first->GetLowerElevation().GetValue();
    return rise > k_ElevationTolerance ? first : second;
}

// The first stackup layer decides for the whole collection. Metres are the answer if there is
// none.
int GetStackupLengthUnits(const LCCollection& collection) {
    for (const LCLayer* layer : collection.Layers(k_StackupLayerTypes))
        return layer->AsStackupLayer() ? layer->AsStackupLayer()->GetThickness().GetUnits() : Units::kMetre;
    return Units::kMetre;
}

const Value& GetLowerElevationOrZero(const LCLayer* layer) {
    // Static, because the function returns a reference, which must stay valid after the call.
    static const Value zero(Units::kMillimetre);
    const LCSLayer* stackupLayer = AsStackupLayer_G(layer);
    return stackupLayer ? stackupLayer->GetLowerElevation() : zero;
}

// Finds stacks of touching dielectrics and adds the names of the lowest and highest layer of each.
// `layers` must run from top to bottom, as it is walked from its end upwards. Returns false as
// soon as a dielectric stands alone, and also if there is none; runs found before that stay in
// `runs`.
bool GetDielectricRuns(LayerSpan layers, std::vector<std::pair<AString, AString>>& runs) {
    const LCSLayer *first = nullptr, *last = nullptr;
    auto endRun = [&] {
        // A run of a single layer has the same first and last layer, and without dielectrics both
        // are null. Either way nothing is added and the result is false.
        if (first != last) runs.emplace_back(first->GetName(), last->GetName());
        return first != last;
    };
    for (size_t i = layers.size(); i-- > 0;) {
        if (layers[i]->GetType() != layer::k_DielectricLayer) continue;
        const LCSLayer* dielectric = layers[i]->AsStackupLayer();
        if (!dielectric) return false;
        // With dielectrics at 0 to 1, 1 to 3 and 4 to 5, the second touches the first, but 4 lies
        // above 3. The first two are added as a run, and the third, alone, makes the function
        // return false.
        const bool touches =
            last && dielectric->GetLowerElevation().GetValue() - k_ElevationTolerance <= last->GetUpperElevation();
        if (!touches) {
            if (last && !endRun()) return false;
            first = dielectric;
        }
        last = dielectric;
    }
    return endRun();
}

// --- Zones

const LCCollection& GetEmptyCollection() {
    static const LCCollection empty(k_NoMode);
    return empty;
}

// A collection that isn't multizone stands for its own single zone, so callers can loop over the
// result in both cases.
std::vector<LCCollection*> GetZoneCollections(const LCCollection* collection) {
    if (!collection) return {};
    if (collection->GetMode() != k_Multizone) return {ForChange_F(*collection)};
    const std::vector<ZoneIndex> zones = collection->GetMultizoneData().GetZones();
    return GetZoneCollectionsOfZones(*collection, ZoneSet(zones.begin(), zones.end()));
}

std::vector<LCCollection*> GetZoneCollectionsOfZones(const LCCollection& collection, const ZoneSet& zones) {
    if (collection.GetMode() != k_Multizone) {
        if (!zones.contains(collection.GetZoneIndex())) return {};
        return {ForChange_F(collection)};
    }
    std::vector<LCCollection*> collections;
    for (ZoneIndex zone : zones)
        if (LCCollection* found = collection.GetOrCreateZoneCollection(zone)) collections.push_back(found);
    return collections;
}

// For k_NoZone this means everything: the multizone collection itself, at the front, and then its
// zones.
std::vector<LCCollection*> GetCollectionsForZone(const LCCollection& collection, ZoneIndex zone) {
    if (collection.GetMode() != k_Multizone) return {ForChange_F(collection)};
    if (zone != k_NoZone) return {&collection.GetZoneCollection(zone, true)};
    std::vector<LCCollection*> collections = GetZoneCollections(&collection);
    collections.insert(collections.begin(), ForChange_F(collection));
    return collections;
}

LCCollection* GetZoneCollectionOrNull(const LCCollection* collection, ZoneIndex zone, bool fallback) {
    return collection ? &collection->GetZoneCollection(zone, fallback) : nullptr;
}

// A collection without a master is its own master. The result is null only for a null argument,
// which is why callers here dereference it when they pass the address of a reference.
LCCollection* GetMultizoneMaster(const LCCollection* collection) {
    if (!collection) return nullptr;
    LCCollection* master = collection->GetMaster();
    return master ? master : ForChange_F(*collection);
}

// Falls back to the layer itself if there is no other master or the master has no layer with this
// id.
LCLayer* GetMasterLayer(LCLayer* layer) {
    const LCCollection* master = layer ? layer->GetFamilyMaster(true) : nullptr;
    if (!master || master == layer->GetCollection()) return layer;
    LCLayer* found = master->FindById(layer->GetId());
    return found ? found : layer;
}

ZoneSet GetUsedZones(const LCCollection& collection) {
    ZoneSet zones;
    for (const LCLayer* layer : collection.Layers(k_ZoneLayerTypes))
        zones.insert(layer->GetZones().begin(), layer->GetZones().end());
    // Layers may carry this marker among their zones, but it is no zone.
    zones.erase(k_NoZone);
    return zones;
}

std::vector<AString> GetZoneNames(const LCCollection& collection, bool sorted) {
    const MultizoneData& data = collection.GetMultizoneData();
    std::vector<AString> names;
    for (ZoneIndex zone : data.GetZones()) names.push_back(data.GetZoneName(zone));
    if (sorted) std::ranges::sort(names);
    return names;
}

// Empty for zone 0 as well as for no zone, so QualifyLayerName adds no prefix for either.
AString GetLayerZoneName(const LCLayer& layer) {
    const LCCollection* collection = layer.GetCollection();
    const ZoneIndex zone = collection ? collection->GetZoneIndex() : k_NoZone;
    return zone == 0 || zone == k_NoZone ? AString() : collection->GetMultizoneData().GetZoneName(zone);
}

AString QualifyLayerName(const AString& name, const AString& zoneName) {
    return zoneName.empty() ? name : zoneName + L";" + name;
}

AString GetZoneQualifiedName(const MultizoneData& zones, const AString& name, ZoneIndex zone, bool skipZoneZero) {
    if (!zones.GetMaster() || zone == k_NoZone || (zone == 0 && skipZoneZero)) return name;
    return QualifyLayerName(name, zones.GetZoneName(zone));
}

bool SplitQualifiedName(const AString& text, AString& zoneName, AString& name) {
    const AString whole = text;  // `text` may be one of the results
    // Set beforehand for a text without ";", which then has no zone name and is itself the name.
    // ParseQualifiedLayerName and AreLayerNamesEqual count on this.
    zoneName = {};
    name = whole;
    return whole.Match(L"*;*", &zoneName, &name);
}

ParsedLayerName ParseQualifiedLayerName(const MultizoneData& zones, const AString& text) {
    AString zoneName, name;
    const bool matched = SplitQualifiedName(text, zoneName, name);
    return {matched, name, matched ? zones.FindZoneIndex(zoneName) : k_NoZone};
}

// Zones count only if both names have one: "Z1;Top" equals "top" but not "Z2;Top". Since "Top"
// equals both of these, the relation is not transitive and can't serve for sorting or as the
// equality of a key.
bool AreLayerNamesEqual(const AString& a, const AString& b) {
    AString zoneOfA, nameOfA, zoneOfB, nameOfB;
    const bool isQualified = SplitQualifiedName(a, zoneOfA, nameOfA);
    // The call must stand before `isQualified`. The other way round, an unqualified `a` would skip
    // it and leave `nameOfB` empty for the comparison below.
    return SplitQualifiedName(b, zoneOfB, nameOfB) && isQualified ? a.CompareNoCase(b) == 0
                                                                  : nameOfA.CompareNoCase(nameOfB) == 0;
}

// The whole name is tried first, so a zone that is really called "Flex_2" wins over "Flex".
// Otherwise the part from the last "_" on is dropped, once: "Flex_2_1" is looked up as "Flex_2"
// but not as "Flex".
ZoneIndex GetZoneIndexForName(const MultizoneData& zones, const AString& name) {
    if (name.empty()) return k_NoZone;
    const ZoneIndex zone = zones.FindZoneIndex(name);
    const size_t end = std::wstring_view(name).rfind(L'_');
    if (zone != k_NoZone || end == 0 || end == std::wstring_view::npos) return zone;
    return zones.FindZoneIndex(name.Mid(0, end));
}

bool IsZoneNameInTable(const AString& name, const MultizoneData& zones) {
    return zones.HasZone(GetZoneIndexForName(zones, name));
}

// Finds what stands for `layer` in the zones of `collection`, which may be another collection than
// the layer's own. The link between them is the id, first to the master's layer and from there
// into each zone that this layer belongs to. Zones without that id are left out.
std::vector<const LCLayer*> GetZoneLayers(const LCCollection& collection, const LCLayer& layer) {
    if (layer.GetCollection() == &collection && layer.IsZoneIndependent()) return {&layer};
    const int id = layer.GetId();
    const LCCollection* master = collection.GetMultizoneData().GetMaster();
    const LCLayer* original = !master                           ? collection.FindById(id, false)
                              : layer.GetCollection() == master ? &layer
                                                                : master->FindById(id);
    if (!original) return {};
    // A layer that doesn't depend on a zone has no counterparts there, so the one that was found
    // is the whole answer.
    if (!master || k_ZoneIndependentLayerTypes.Contains(original->GetType())) return {original};
    std::vector<const LCLayer*> layers;
    for (const LCCollection* zone : GetZoneCollectionsOfZones(*master, original->GetZones()))
        if (const LCLayer* found = zone->FindById(id)) layers.push_back(found);
    return layers;
}

std::vector<const LCLayer*> GetZoneLayersOfLayer(const LCLayer* layer) {
    if (!layer || !layer->GetCollection()) return {};
    return GetZoneLayers(*layer->GetCollection(), *layer);
}

const LCLayer* GetFirstMappedLayer(const LCCollection& collection, LayerSpan layers) {
    for (const LCLayer* layer : layers)
        if (const auto found = GetZoneLayers(collection, *layer); !found.empty()) return found.front();
    return nullptr;
}

// Starts at the place of `layer` in the master's stack and walks in the given direction to the
// first layer that the filter admits and that belongs to all of `zones`. If `layer` itself
// qualifies, it is the result. Null if the walk reaches the end.
LCLayer* FindLayerForZones(const LCCollection& collection, const LCLayer& layer, const ZoneSet& zones,
                           const LayerFilter& filter, bool forward) {
    const LCCollection& master = *GetMultizoneMaster(&collection);
    const int id = layer.GetId();
    if (k_ZoneIndependentLayerTypes.Contains(layer.GetType())) return master.FindById(id, false);
    // Without particular zones to look for, or outside the stack, there is nothing to walk
    // through, and the id alone decides. The filter isn't applied then.
    if (zones.contains(k_NoZone) || master.GetMode() != k_Multizone || layer.IsComponentLayer())
        return master.FindById(id);

    auto search = [&](auto iterator) {
        while (iterator.GetLayer() &&
               !std::ranges::all_of(zones, [&](ZoneIndex zone) { return (*iterator)->IsInZone(zone); }))
            ++iterator;
        return iterator.GetLayer();
    };
    LCLayer* found = forward ? search(master.LayersAt(id, filter)) : search(master.ReverseLayersAt(id, filter));
    // The walk yields a layer of the master. The caller wants the one with the same id in its own
    // collection, which can be null.
    return !found || found->GetCollection() == &collection ? found : collection.FindById(found->GetId(), false);
}

LCLayer* FindLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward,
                          const LayerFilter& filter) {
    return FindLayerForZones(collection.GetZoneCollection(zone, true), layer, {zone}, filter, forward);
}

// Zone 0 is required besides `zone`, so the result is a layer that the two have in common.
LCLayer* FindStackupLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward) {
    return FindLayerForZones(collection.GetZoneCollection(zone, true), layer, {0, zone}, k_StackupLayerTypes, forward);
}

// Conductor types can stand in for one another, while any other type must match exactly. If
// nothing is found in the wanted direction, the opposite one is tried.
LCLayer* FindSimilarLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward) {
    const layer::LayerType type = layer.GetType();
    const LayerTypeSet types = k_ConductorLayerTypes.Contains(type) ? k_ConductorLayerTypes : LayerTypeSet{type};
    LCLayer* found = FindLayerForZone(collection, layer, zone, forward, types);
    return found ? found : FindLayerForZone(collection, layer, zone, !forward, types);
}

// --- Layers of two stackups

int MapIndex(const base::TwoWayIndexMap& map, int index, bool backward) {
    return backward ? map.MapBackward(index) : map.MapForward(index);
}

// An id above k_LastLayerId has its zone in the upper bits. Only the lower part is mapped and the
// zone is put back: layer 5 of zone 2 becomes layer 7 of zone 2 if the map turns 5 into 7.
// Negative ids are returned as they are.
int MapLayerId(const base::TwoWayIndexMap& map, int id, bool backward) {
    if (id < 0) return id;
    const int zone = id > k_LastLayerId ? id >> k_PlainIdBits : 0;
    const int mapped = MapIndex(map, zone ? id & k_PlainIdMask : id, backward);
    // A result outside the range of plain ids is passed on without a zone, since the shifted bits
    // would make it look like a different id.
    return mapped >= 0 && mapped <= k_LastLayerId ? zone << k_PlainIdBits | mapped : mapped;
}

// Unless `qualified` is set, the search takes place in the target's collection for the layer's
// zone. Null if the map gives a negative id or the target has no such layer.
LCLayer* MapLayer(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map, bool qualified,
                  bool backward) {
    const LCCollection& collection = qualified ? target : target.GetZoneCollection(layer.GetZoneIndex(), true);
    const int id = MapIndex(map, layer.GetId(), backward);
    return id < 0 ? nullptr : collection.FindById(id, qualified);
}

LCLayer* MapLayerForward(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map,
                         bool qualified) {
    return MapLayer(layer, target, map, qualified, false);
}

LCLayer* MapLayerBackward(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map,
                          bool qualified) {
    return MapLayer(layer, target, map, qualified, true);
}

// Several layers can be mapped to the same one, so this returns a list where MapLayerBackward
// gives one layer. An id that the target lacks is reported by the assertion and left out.
std::vector<LCLayer*> BackwardMapLayers(const LCLayer& layer, const LCCollection& target,
                                        const base::TwoWayIndexMap& map, bool qualified) {
    const LCCollection& collection = qualified ? target : target.GetZoneCollection(layer.GetZoneIndex(), true);
    std::vector<LCLayer*> layers;
    for (int id : map.GetAllMappedTo(layer.GetId())) {
        LCLayer* parentLayer = collection.FindById(id, qualified);
        if (Assert(parentLayer, "parentLayer && \"lcu::BackwardMapLayers\"")) layers.push_back(parentLayer);
    }
    return layers;
}

// Returns -1, 0 or 1. The first index with different targets decides: if `a` maps 0 to 1 and `b`
// maps 0 to 2, the result is -1. The backward direction is compared only if the forward one shows
// no difference.
int CompareIndexMaps(const base::TwoWayIndexMap& a, const base::TwoWayIndexMap& b) {
    auto compare = [&](bool backward, int size) {
        for (int i = 0; i < std::min(size, k_LastLayerId + 1); ++i) {
            const int inA = MapIndex(a, i, backward), inB = MapIndex(b, i, backward);
            if (inA != inB) return inA < inB ? -1 : 1;
        }
        return 0;
    };
    // The larger of both sizes is used, so that entries which only one of the maps has are
    // compared too.
    const int forward = compare(false, std::max(a.GetFromSize(), b.GetFromSize()));
    return forward ? forward : compare(true, std::max(a.GetToSize(), b.GetToSize()));
}

}  // namespace lcu
