/*
 * Keeps one layer collection per zone in step with a master collection that holds the layers of
 * all zones. GetZoneCollection builds or refills a zone's collection on demand, guided by its
 * state: new, following or stale. The methods named ThroughMaster make a change on the master, and
 * PropagateLayer carries added and updated layers on to the zones, matching them by id. The
 * LCCollection methods at the end find the right MultizoneData and forward to it, or do without
 * when the collection has no zones.
 */
#include "LayerCollection/MultizoneData.h"

#include <algorithm>

#include "LayerCollection/LCUtility.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/MultizoneData"};

void CopyDisplay_F(const LCLayer& from, LCLayer& to) {  // what each zone sets for itself
    to.mVisFlag = from.mVisFlag;
    to.mDrawOverride = from.mDrawOverride;
}
}  // namespace

MultizoneData::MultizoneData(LCCollection* master, const std::vector<AString>& zoneNames) : m_Master(master) {
    // The format has to be set first, since SetZoneNames may need a numbered name.
    m_ZoneNames.SetFormat(L"Zone%d");
    if (m_Master) SetZoneNames(zoneNames);
}

MultizoneData::~MultizoneData() = default;

MultizoneData& MultizoneData::operator=(const MultizoneData& source) {
    if (this == &source || !m_Master || m_Busy) return *this;
    // Only the names are copied. The zone collections belong to this master and are refilled from
    // it when next asked for.
    m_ZoneNames = source.m_ZoneNames;
    ResetZoneCollections();
    return *this;
}

MultizoneData& MultizoneData::operator=(MultizoneData&& source) {
    if (this == &source || !m_Master || !source.m_Master) return *this;
    // The source keeps its master, so it gets the names of a fresh object in exchange, which
    // include a zone 0. Building that object is why the source must have a master.
    m_ZoneNames = std::exchange(source.m_ZoneNames, MultizoneData(source.m_Master).m_ZoneNames);
    m_Zones = std::move(source.m_Zones);
    // The collections taken over still point to the master of the source.
    for (const Zone& zone : m_Zones)
        if (zone.collection) zone.collection->m_Master = m_Master;
    return *this;
}

MultizoneData& MultizoneData::Empty() {
    // One shared object without a master stands in wherever a collection has no zones. The checks
    // of m_Master in the other methods keep it from getting names or collections.
    static MultizoneData empty;
    return empty;
}

// --- Zones

void MultizoneData::SetZoneNames(const std::vector<AString>& names) {
    if (!m_Master) return;
    m_ZoneNames.Reset(names);
    // There is always a zone 0. If another zone is called "Primary" already, zone 0 gets a numbered name.
    if (!HasZone(0) && !m_ZoneNames.Add(L"Primary").inserted) m_ZoneNames.NewIndex(true);
    // An index may now stand for a different zone, so no collection may keep its old contents.
    ResetZoneCollections();
}

const AString& MultizoneData::GetZoneName(ZoneIndex zone) const {
    static const AString unknown;
    // An index out of range, k_NoZone included, gives a reference to a static empty string, so the
    // result can be used without a check.
    return zone < GetZoneNames().size() ? GetZoneNames()[zone] : unknown;
}

ZoneIndex MultizoneData::FindZoneIndex(const AString& name) const {
    return name.empty() ? 0 : ZoneIndex(m_ZoneNames.Find(name));  // npos is k_NoZone
}

std::vector<ZoneIndex> MultizoneData::GetZones() const {
    std::vector<ZoneIndex> zones;
    // The indices can have gaps, as RemoveZone does not touch zone 0 or renumber here: with 0, 1
    // and 2 known and 1 removed, the result is {0, 2}.
    for (ZoneIndex zone = 0; zone < GetZoneNames().size(); ++zone)
        if (HasZone(zone)) zones.push_back(zone);
    return zones;
}

ZoneIndex MultizoneData::AddZone() { return m_Master ? m_ZoneNames.NewIndex(true) : 0; }

bool MultizoneData::RemoveZone(ZoneIndex zone) {
    // Zone 0 has to stay, because the other zones line up with it. For other zones the collection
    // object is kept as a spare, and TakeSpareZone fills it again if the index comes back.
    if (!m_Master || zone == 0) return false;
    if (zone < m_Zones.size()) m_Zones[zone].state = Zone::k_New;  // the next zone with this index starts afresh
    return m_ZoneNames.RemoveIndex(zone);
}

bool MultizoneData::RenameZone(ZoneIndex zone, const AString& name) {
    return m_Master && m_ZoneNames.Rename(zone, name);
}

void MultizoneData::EnsureZones(const ZoneSet& zones) {
    if (!m_Master) return;
    // AddZone chooses the index itself, so it is called until the wanted one exists, and other
    // zones may be created on the way. Indices above k_LastIdZone are passed over, as the loop
    // might never reach them.
    for (ZoneIndex zone : zones)
        while (zone <= k_LastIdZone && !HasZone(zone)) AddZone();
}

LCCollection* MultizoneData::GetZoneCollection(ZoneIndex zone, bool create) {
    // Without create, only a collection that is up to date is returned. A stale or unbuilt zone
    // then gives null, just like an unknown one.
    if (!m_Master || !HasZone(zone)) return nullptr;
    // The other zones line up with zone 0, so it has to catch up first.
    if (create && zone != 0 && !m_Zones.empty() && m_Zones[0].state == Zone::k_Stale) GetZoneCollection(0, true);
    if (zone < m_Zones.size() && m_Zones[zone].state == Zone::k_Follows) return m_Zones[zone].collection.get();
    if (!create) return nullptr;

    BusyGuard guard(*this);
    // An existing object is filled again and not replaced, so pointers to it that were handed out
    // earlier stay valid.
    if (LCCollection* spare = TakeSpareZone(zone)) return spare;
    // Entries below the new one may stay without a collection: asking for zone 3 first makes four
    // entries, of which 0 to 2 are null. That is why the pointer is tested elsewhere.
    if (zone >= m_Zones.size()) m_Zones.resize(zone + 1);
    // The collection has to be in m_Zones before Follow runs, since filling it may look it up
    // there.
    m_Zones[zone].collection = std::make_unique<LCCollection>(*m_Master, zone);
    return &Follow(zone);
}

LCCollection* MultizoneData::TakeSpareZone(ZoneIndex zone) {
    return zone < m_Zones.size() && m_Zones[zone].collection ? &Follow(zone) : nullptr;
}

LCCollection& MultizoneData::Follow(ZoneIndex zone) {
    // The zone is marked before it is filled. Filling it looks for zone 0, to line up with it, and that may be this
    // very zone.
    const Zone::State before = std::exchange(m_Zones[zone].state, Zone::k_Follows);
    LCCollection& collection = *m_Zones[zone].collection;
    collection.SetNotifyTarget(m_Master->m_NotifyTarget);
    try {
        // Only a new zone is filled afresh. A stale one is brought up to date with afresh off.
        collection.CopyZoneLayers(/*afresh=*/before == Zone::k_New);
    } catch (...) {  // a half-filled zone must not pass for a complete one
        // The earlier state goes back, and not simply k_Stale, so that the next attempt fills the
        // zone in the same way as this one.
        m_Zones[zone].state = before;
        throw;
    }
    return collection;
}

void MultizoneData::CatchUp() {
    // Zone 0 comes first in index order, which suits the zones that line up with it. Zones in
    // state k_New are left alone until someone asks for them.
    for (ZoneIndex zone = 0; zone < m_Zones.size(); ++zone)
        if (m_Zones[zone].state == Zone::k_Stale) GetZoneCollection(zone, true);
}

bool MultizoneData::InvalidateZone(ZoneIndex zone) {
    // A new zone must stay new, because marking it stale would make the next fill keep contents
    // that belong to an earlier use. The result below tells whether the index is in range, not
    // whether a collection was marked.
    if (zone < m_Zones.size() && m_Zones[zone].state == Zone::k_Follows) m_Zones[zone].state = Zone::k_Stale;
    return zone < GetZoneNames().size();
}

void MultizoneData::ResetZoneCollections() {
    // The objects stay as spares and only lose their standing as filled collections.
    for (Zone& zone : m_Zones) zone.state = Zone::k_New;
}

void MultizoneData::RefreshZoneCollections() {
    BusyGuard guard(*this);
    ForEachZoneCollection([](LCCollection& zone) { zone.CopyZoneLayers(/*afresh=*/false); });
}

void MultizoneData::CopyZoneDisplayFlags(MultizoneData& source) {
    for (ZoneIndex zone = 0; zone < source.m_Zones.size(); ++zone) {
        // A zone that was never built in the source has no settings to copy, and building it just
        // for this would be wasted. A stale one is brought up to date first.
        const bool isBuilt = source.m_Zones[zone].state != Zone::k_New;
        const LCCollection* from = isBuilt ? source.GetZoneCollection(zone, true) : nullptr;
        LCCollection* to = from ? GetZoneCollection(zone, true) : nullptr;
        if (!to) continue;
        // Shifts by the difference of the bottoms: from 2 to a source at 5 is a shift of 3.
        to->ShiftElevations(from->GetBottomElevation() - to->GetBottomElevation());
        LCLayerIterator shown = from->Layers().begin();
        for (LCLayer* layer : to->Layers()) {  // both have the same layers in the same order, but ids may differ
            if (shown.IsAtEnd()) break;
            CopyDisplay_F(**shown, *layer);
            ++shown;
        }
        to->SetUseUniformElevations(from->UsesUniformElevations(), false);
    }
}

// --- Changes that run on the master

LCLayer* MultizoneData::FindMasterLayer(int id) const { return m_Master->m_StackLayers.FindById(id); }

// The last argument is the zone set to use when the layer comes from a zone collection or has no
// set itself. With k_NoZone as the zone, a set that the layer carries is taken instead. Unknown
// zones are then dropped: {1, 7} becomes {1} if there is no zone 7.
std::unique_ptr<LCLayer> MultizoneData::MakeZoneCopy(const LCLayer& layer, ZoneIndex zone, const ZoneSet& zones) const {
    // The layers of a zone have no zone set of their own.
    ZoneSet known = HasZone(zone) || layer.GetZones().empty() ? zones : layer.GetZones();
    std::erase_if(known, [&](ZoneIndex candidate) { return !HasZone(candidate); });
    std::unique_ptr<LCLayer> copy = layer.Clone(true);
    copy->SetZones(known);
    return copy;
}

std::optional<LCLayer*> MultizoneData::AddThroughMaster(ZoneIndex zone, const LCLayer& layer,
                                                        const LayerPlacing* placing) {
    const auto added = RunOnMaster([&](LCCollection& master) {
        // A layer that the master already has by the same name and type is not added twice. It
        // only becomes part of one more zone.
        if (LCLayer* joined = JoinZone(zone, layer)) return joined;
        const std::unique_ptr<LCLayer> copy = MakeZoneCopy(layer, zone, {zone});
        LCLayer* result = placing
                              ? master.AddLayer(*copy, placing->reference, placing->above, placing->updateElevations)
                              : master.AppendLayer(*copy);
        if (result) PropagateLayer(*result);
        return result;
    });
    // An empty optional and a null layer are different answers, and both are handed back as they
    // are.
    if (!added || !*added) return added;
    // The caller works on a zone, so it gets that zone's own layer, found by the shared id. If the
    // zone does not have it, the layer of the master is returned.
    LCLayer* ofZone = m_Master->GetZoneCollection(zone, false).m_StackLayers.FindById((*added)->GetId());
    return ofZone ? ofZone : *added;
}

LCLayer* MultizoneData::JoinZone(ZoneIndex zone, const LCLayer& layer) {
    LCLayer* present = m_Master->FindByName(layer.GetName());
    // Null tells AddThroughMaster to add the layer as a new one. The Contains test must stay
    // before HasSameType, which is called through the pointer that was found.
    if (!HasZone(zone) || !m_Master->m_StackLayers.Contains(present) || !present->HasSameType(layer)) return nullptr;
    if (present->IsInZone(zone)) return present;
    const std::unique_ptr<LCLayer> copy = present->Clone(true);
    copy->SetInZone(zone, true);
    // k_NoZone makes MakeZoneCopy use the zone set of the copy. Passing zone here would bring back
    // the set of the present layer and lose the zone just added.
    Assert(UpdateOnMaster(k_NoZone, *copy, *present), "success && \"LCCollection.cpp::HandleAddThroughUpdate_F\"");
    return present;
}

std::optional<bool> MultizoneData::UpdateLayerThroughMaster(ZoneIndex zone, const LCLayer& data,
                                                            const LCLayer& replaced) {
    return RunOnMaster([&](LCCollection&) { return UpdateOnMaster(zone, data, replaced); });
}

// data is the layer as it should become, and replaced is the layer as it was in the collection
// where the change was made. The id of data must be known to the master, or nothing happens.
bool MultizoneData::UpdateOnMaster(ZoneIndex zone, const LCLayer& data, const LCLayer& replaced) {
    const LCLayer* present = FindMasterLayer(data.GetId());
    if (!present) return false;
    const std::unique_ptr<LCLayer> copy = MakeZoneCopy(data, zone, present->GetZones());
    // If the change left the display settings alone, the master and every zone keep their own.
    // When data and replaced are one object there is nothing to compare, so the settings count as
    // changed.
    const bool keepDisplay =
        &data != &replaced && data.mVisFlag == replaced.mVisFlag && data.mDrawOverride == replaced.mDrawOverride;
    if (keepDisplay) CopyDisplay_F(*present, *copy);
    const LCSLayer *own = present->AsStackupLayer(), *ofZone = replaced.AsStackupLayer();
    // Carries the change in elevation over to the master. If the layer lies at 10 in the master
    // and at 4 in the zone, and the zone moves it to 5, the copy is shifted by 10 - 4 and ends at
    // 11.
    if (own != ofZone && own && ofZone && copy->AsStackupLayer())  // a zone has elevations of its own
        copy->AsStackupLayer()->ShiftLowerElevation(own->GetStoredLowerElevation().GetValue() -
                                                    ofZone->GetStoredLowerElevation().GetValue());
    if (!keepDisplay) CatchUp();  // a zone that is behind would go on displaying the layer as before
    if (!m_Master->UpdateLayer(*copy)) return false;
    // Relies on UpdateLayer changing the layer in place, so that present holds the new data by
    // now.
    PropagateLayer(*present, keepDisplay);
    return true;
}

void MultizoneData::PropagateLayer(const LCLayer& changed, bool keepDisplay) {
    const bool isShared = !k_ZoneLayerTypes.Contains(changed.GetType());  // only the master has shared layers
    // One copy serves all zones in turn, so whatever differs between zones, display and elevation,
    // is set again before each use.
    const std::unique_ptr<LCLayer> copy = changed.Clone(true);
    copy->ClearZones();
    LCSLayer* stackupCopy = copy->AsStackupLayer();
    const LayerFilter neighbours = stackupCopy ? k_StackupLayerTypes : k_ZoneLayerTypes & k_NonStackupLayerTypes;
    ForEachZoneCollection([&](LCCollection& zone) {
        LCLayer* present = zone.m_StackLayers.FindById(changed.GetId());
        CopyDisplay_F(keepDisplay && present ? *present : changed, *copy);
        // For a layer in zones {0, 2}, zone 1 drops it if it has it, while zones 0 and 2 update it
        // or get it added.
        if (isShared || !changed.IsInZone(zone.GetZoneIndex())) {
            if (present) zone.RemoveLayer(present->GetName(), true);
        } else if (present) {
            // An update must not move the layer within the zone, whose elevations can differ from
            // those of the master.
            if (stackupCopy && present->AsStackupLayer())
                stackupCopy->SetLowerElevation(present->AsStackupLayer()->GetStoredLowerElevation());
            zone.UpdateLayer(*copy);
        } else {  // the layer goes below the nearest higher layer that the zone has
            // The first step leaves the changed layer itself. If A and then B lie above it and
            // only B is in this zone, the loop passes A and the copy goes below B.
            LCLayerReverseIterator above = ++m_Master->ReverseLayersAt(changed.GetId(), neighbours);
            while (above.GetLayer() && !above.GetLayer()->IsInZone(zone.GetZoneIndex())) ++above;
            zone.AddLayer(*copy, GetLayerDisplayName_G(above.GetLayer(), false), false, true);
        }
    });
}

std::optional<bool> MultizoneData::RemoveLayerThroughMaster(ZoneIndex zone, const AString& name,
                                                            bool updateElevations) {
    return RunOnMaster([&](LCCollection& master) {
        const LCLayer* layer = master.m_StackLayers.FindByName(name);
        if (!layer) return false;
        if (k_ZoneLayerTypes.Contains(layer->GetType()) && HasZone(zone)) {
            if (!layer->IsInZone(zone)) return false;
            // A layer in several zones only leaves this one: {0, 2} becomes {0} when it is removed
            // in zone 2. In its last zone it is removed altogether.
            if (layer->GetZones().size() > 1) {
                const std::unique_ptr<LCLayer> copy = layer->Clone(true);
                copy->SetInZone(zone, false);
                return UpdateOnMaster(k_NoZone, *copy, *layer);
            }
        }
        // The name is copied because the layer is gone after the first removal, while the zones
        // still have to be searched for it.
        const AString removed = layer->GetName();
        CatchUp();  // a new layer may get this id, and a zone that is behind would take the two for the same layer
        if (!master.RemoveLayer(removed, updateElevations)) return false;
        ForEachZoneCollection([&](LCCollection& collection) { collection.RemoveLayer(removed, updateElevations); });
        return true;
    });
}

std::optional<bool> MultizoneData::RenameLayerThroughMaster(const LCLayer& layer, const AString& newName) {
    bool propagate = false;
    auto rename = [&](LCCollection& collection) {
        if (!collection.RenameLayer(layer, newName)) return false;
        // The flag is passed by pointer, since its value is known only once the rename has run on
        // the master. The lookup goes by id because the name has just changed.
        if (&collection == m_Master) propagate = k_ZoneLayerTypes.Contains(FindMasterLayer(layer.GetId())->GetType());
        return true;
    };
    return RunOnMaster(rename, &propagate);
}

std::optional<bool> MultizoneData::ShiftThroughMaster(double delta) {
    return RunOnMaster([&](LCCollection& master) {
        LCCollection& first = *GetZoneCollection(0, true);
        // Zone 0 has to move before the base is measured, so that the base already includes delta.
        first.ShiftElevations(delta);
        // The master lines up with zone 0, if they have a layer in common.
        const double base = master.GetBaseElevation(true);
        if (base == k_NoElevation) {
            master.ShiftElevations(delta);
        } else {
            // The base is a position and not a distance. With a base of 7 the bottom goes to 0 and
            // then to 7, and adding delta as well would count it twice.
            master.MoveBottomToZero();
            master.ShiftElevations(base);
        }
        return true;
    });
}

// --- The collection as a member of a family

MultizoneData& LCCollection::GetOrCreateMultizone(const std::vector<AString>& zoneNames) const {
    // Created on first use. For existing data a list of names replaces the zones and resets their
    // collections, while an empty list changes nothing.
    if (!m_Multizone)
        m_Multizone = std::make_unique<MultizoneData>(&Self(), zoneNames);
    else if (!zoneNames.empty())
        m_Multizone->SetZoneNames(zoneNames);
    return *m_Multizone;
}

ZoneIndex LCCollection::GetZoneIndex() const {
    if (GetMaster()) return m_ZoneIndex;
    return m_Mode == k_Multizone ? k_NoZone : 0;
}

MultizoneData& LCCollection::GetMultizoneData() const {
    // A zone collection uses the data of its master, so the whole family shares one MultizoneData.
    const LCCollection* master = m_Mode == k_Multizone ? this : GetMaster();
    return master && master->m_Mode == k_Multizone ? master->GetOrCreateMultizone() : MultizoneData::Empty();
}

LCCollection& LCCollection::GetZoneCollection(ZoneIndex zone, bool fallback) const {
    MultizoneData& zones = GetMultizoneData();
    LCCollection* found = zones.GetZoneCollection(zone, true);
    if (!found && fallback) found = zones.GetZoneCollection(0, true);
    // A collection without zones returns itself, so callers need not distinguish the two cases.
    return found ? *found : Self();
}

LCCollection& LCCollection::GetZoneCollectionByName(const AString& zoneName, bool fallback) const {
    return GetZoneCollection(GetMultizoneData().FindZoneIndex(zoneName), fallback);
}

LCCollection* LCCollection::GetOrCreateZoneCollection(ZoneIndex zone) const {
    return GetMultizoneData().GetZoneCollection(zone, true);
}

double LCCollection::GetBaseElevation(bool includeMaster) const {
    MultizoneData& zones = GetMultizoneData();
    if (!zones.GetMaster() || (zones.GetMaster() == this && !includeMaster)) return k_NoElevation;
    const LCCollection* first = zones.GetZoneCollection(0, true);
    // Zone 0 is the reference for the others and has no base itself.
    if (!first || first == this) return k_NoElevation;

    // Lines up the lowest metal layer that both have. If they share no metal, it lines up the lowest dielectric.
    double base = k_NoElevation, height = 0;
    for (const LCSLayer* layer : GetStackFromBottom()) {
        if (const LCSLayer* same = AsStackupLayer_G(first->m_StackLayers.FindById(layer->GetId()))) {
            // height is the thickness of the layers passed so far, so this is where the bottom of
            // the stack has to lie. With a layer of thickness 4 below a metal layer that zone 0
            // has at 10, the base is 6.
            const double bottom = same->GetStoredLowerElevation().GetValue() - height;
            if (layer->GetType() != layer::k_DielectricLayer) return bottom;
            if (base == k_NoElevation) base = bottom;
        }
        // A negative thickness counts as zero, so it cannot lower the layers above it.
        height += std::max(layer->GetStoredThickness().GetValue(), 0.0);
    }
    return base;
}

ZoneIndex LCCollection::AddZone(ZoneIndex from) {
    if (m_Mode != k_Multizone) return k_NoZone;
    const ZoneIndex zone = GetMultizoneData().AddZone();
    // The new zone starts with the zone layers of the given one. If that is not a known zone, it
    // starts without any.
    if (GetMultizoneData().HasZone(from))
        for (LCLayer* layer : Layers(LayerFilter({MakeLayerTypeFilter(k_ZoneLayerTypes), MakeZoneFilter(from)})))
            layer->SetInZone(zone, true);
    return zone;
}

bool LCCollection::RemoveZone(ZoneIndex zone) {
    if (m_Mode != k_Multizone || zone == 0 || !GetMultizoneData().HasZone(zone)) return false;
    for (LCLayer* layer : Layers()) layer->SetInZone(zone, false);  // while the zone is still known
    return GetMultizoneData().RemoveZone(zone);
}

bool LCCollection::RenameZone(ZoneIndex zone, const AString& name) {
    return m_Mode == k_Multizone && GetMultizoneData().RenameZone(zone, name);
}

bool LCCollection::InvalidateZone(ZoneIndex zone) {
    return m_Mode == k_Multizone && GetMultizoneData().InvalidateZone(zone);
}

void LCCollection::RefreshZoneCollections() {
    if (m_Mode == k_Multizone) GetMultizoneData().RefreshZoneCollections();
}
