/*
 * Implements the life of a layer collection and the searches in it, whether it stands alone, is
 * the master of a multizone family or holds the layers of one zone. Stack layers and component
 * layers live in two containers, and released layers move to a matching orphan store instead of
 * being destroyed at once. Searches by id or name ask the master first and then go down to the
 * copy in a zone. The index of via references is built on demand, so whatever changes the layers
 * has to discard it, as ForgetDerived does. New ids and names are checked against the root, which
 * makes them unique in the whole family.
 */
#include "LayerCollection/LCCollection.h"

#include <algorithm>

#include "LayerCollection/LCUtility.h"
#include "LayerCollection/LayerFaces.h"

namespace {
// `find` looks a key up in one container.
template <class Find>
LCLayer* FindInContainers_F(const LCCollection& collection, Find find) {
    // The stack layers take precedence: a component layer is found only when no stack layer
    // matches the key.
    LCLayer* layer = find(collection.GetStackLayers());
    return layer ? layer : find(collection.GetComponentLayers());
}

// Finds the layer that a name or id means to one collection of a family. `zone` is the zone in a qualified name or id,
// otherwise 0.
template <class Find>
LCLayer* FindInFamily_F(const LCCollection& collection, ZoneIndex zone, bool isQualified, bool masterLayer, Find find) {
    // The mode decides who is the master, so a collection in multizone mode searches its own
    // containers first and any other one goes through GetMaster.
    const bool isMaster = collection.GetMode() == k_Multizone;
    const LCCollection* master = isMaster ? &collection : collection.GetMaster();
    if (!master) return FindInContainers_F(collection, find);  // there is only one zone
    // A qualified key must name an existing zone. The master accepts each of them, but a zone
    // collection accepts only its own: zone 2 asked for a layer of zone 1 answers null.
    if (isQualified && (!master->GetMultizoneData().HasZone(zone) || (!isMaster && zone != collection.GetZoneIndex())))
        return nullptr;

    LCLayer* layer = FindInContainers_F(*master, find);
    // These layers are shared by the family and have no copy to descend to, so even a zone
    // collection returns the master's own object here.
    if (!layer || layer->IsComponentLayer() || k_ZoneIndependentLayerTypes.Contains(layer->GetType())) return layer;
    const ZoneSet& zones = layer->GetZones();
    // The master's record of zones decides whether the layer is visible here. The result is this
    // zone's copy, not the master's layer.
    if (!isMaster) return zones.contains(collection.GetZoneIndex()) ? FindInContainers_F(collection, find) : nullptr;
    if (masterLayer || zones.empty()) return layer;
    // If the layer is not in the wanted zone, its first zone stands in. With a layer in zones 1
    // and 3, an unqualified key (zone 0) gives the copy of zone 1, and a key for zone 3 gives the
    // copy of zone 3.
    return FindInContainers_F(master->GetZoneCollection(zones.contains(zone) ? zone : *zones.begin(), false), find);
}
}  // namespace

// --- Life

LCCollection::LCCollection(StackupMode mode, bool keepOrphans) : m_Mode(mode), m_KeepOrphans(keepOrphans) {}

// A zone is laminate whatever the master's mode is. It keeps the address of its master, which must
// therefore outlive it.
LCCollection::LCCollection(LCCollection& master, ZoneIndex zone)
    : m_Mode(k_Laminate), m_KeepOrphans(master.m_KeepOrphans), m_ZoneIndex(zone), m_Master(&master) {}

// The delegated constructor leaves m_Master null, so the assignment does not take the new object
// for a zone and refuse the copy.
LCCollection::LCCollection(const LCCollection& source) : LCCollection() { *this = source; }

LCCollection::LCCollection(LCCollection&& source) : LCCollection() { *this = std::move(source); }

LCCollection::~LCCollection() = default;

// Does nothing on a collection that has a master, because its content comes from there. The source
// may be one of our own zones, so its layers are cloned before the zones are reset.
LCCollection& LCCollection::operator=(const LCCollection& source) {
    if (this == &source || GetMaster()) return *this;
    LayerList layers;
    for (const LCContainer* container : {&source.m_StackLayers, &source.m_ComponentLayers})
        for (const LCLayer* layer : container->Layers()) layers.push_back({layer->Clone(true)});
    ReleaseComponentLayers();
    // The flag can only be switched on here. A target that already uses uniform elevations goes on
    // doing so even if the source does not.
    m_UseUniformElevations |= source.m_UseUniformElevations;
    if (m_Multizone) m_Multizone->SetZoneNames({});
    SetLayersLike(source, std::move(layers));
    ProdPropOwner::operator=(source);
    return *this;
}

LCCollection& LCCollection::operator=(LCCollection&& source) {
    if (this == &source) return *this;
    if (source.m_Master == this) return *this = source;  // the move would destroy our own zone
    // Our old zones must be destroyed before our old layers.
    if (source.m_Multizone)
        GetOrCreateMultizone() = std::move(*source.m_Multizone);
    else
        m_Multizone.reset();
    source.m_Multizone.reset();
    // The exchange leaves the source with an empty property map instead of an unspecified
    // moved-from state. The containers below are handled in the same way.
    ProdPropOwner::operator=(std::exchange(static_cast<ProdPropOwner&>(source), {}));

    m_NotifyTarget = source.m_NotifyTarget;
    m_Mode = source.m_Mode;
    m_KeepOrphans = source.m_KeepOrphans;
    m_ZoneIndex = source.m_ZoneIndex;
    m_Master = source.m_Master;
    m_StackLayers = std::exchange(source.m_StackLayers, {});
    m_ComponentLayers = std::exchange(source.m_ComponentLayers, {});
    m_LayerTypeMask = source.m_LayerTypeMask;
    m_HasParametricGeometry = source.m_HasParametricGeometry;
    // The extent and the via references are not taken over but start empty, unlike the type mask
    // and the parametric flag, which still fit the moved layers.
    m_Extent = {};
    ForgetViaReferences();
    m_BoundaryElevations = std::exchange(source.m_BoundaryElevations, {});
    m_UniformPitch = source.m_UniformPitch;
    m_UseUniformElevations = source.m_UseUniformElevations;
    // The source has lost its layers by now, so nothing derived from them may remain there.
    source.ForgetDerived();

    try {
        // Until this loop is through, moved layers still name the source as their collection.
        for (const LCContainer* container : {&m_StackLayers, &m_ComponentLayers})
            for (LCLayer* layer : container->Layers()) layer->SetCollection(this);
        m_StackOrphans = std::move(source.m_StackOrphans);
        m_ComponentOrphans = std::move(source.m_ComponentOrphans);
    } catch (...) {  // no layer may go on naming the source as its collection
        // After a failure both collections are without layers. The zones go first here, too, for
        // the same reason as above.
        m_Multizone.reset();
        m_StackLayers.Clear();
        m_ComponentLayers.Clear();
        m_StackOrphans.clear();
        m_ComponentOrphans.clear();
        ForgetDerived();
        throw;
    }
    return *this;
}

// The stack layers must be released before the zone names are reset. ReleaseStackLayers reaches
// only zones that are up to date, and after the reset none of them would be.
void LCCollection::Clear() {
    ReleaseStackLayers();
    ReleaseComponentLayers();
    if (m_Multizone) m_Multizone->SetZoneNames({});
    DropOrphans();
}

// Pointers to the released layers stay usable while the orphan store holds them. The zones put
// their copies into their own stores.
void LCCollection::ReleaseStackLayers() {
    ForgetDerived();
    ReleaseLayers(m_StackLayers, m_StackOrphans);
    if (m_Multizone) m_Multizone->ForEachZoneCollection([](LCCollection& zone) { zone.ReleaseStackLayers(); });
}

void LCCollection::ReleaseComponentLayers() {
    // Only the master has component layers, so there are none to release in the zones.
    ReleaseLayers(m_ComponentLayers, m_ComponentOrphans);
}

void LCCollection::SwitchMode(StackupMode mode) {
    // The exchange yields the old mode, so setting the same mode again does not cost a rebuild of
    // the zones.
    if (std::exchange(m_Mode, mode) != mode && m_Multizone) m_Multizone->ResetZoneCollections();
}

void LCCollection::ReleaseLayers(LCContainer& layers, COrphanage& orphans) {
    for (auto& layer : layers.ReleaseLayers(k_ById)) orphans.add(std::move(layer));
}

void LCCollection::DropOrphans() {
    // With m_KeepOrphans the released layers stay until the collection is destroyed or another one
    // is moved into it.
    if (m_KeepOrphans) return;
    m_StackOrphans.clear();
    m_ComponentOrphans.clear();
}

// Has to run whenever stack layers come or go. Otherwise GetReferencingViaLayerIds, for one, would
// go on answering from its old index.
void LCCollection::ForgetDerived() {
    m_LayerTypeMask = {};
    m_HasParametricGeometry = false;
    m_Extent = {};
    ForgetViaReferences();
}

LCCollection& LCCollection::GetRoot() const {
    const LCCollection* root = this;
    while (root->m_Master) root = root->m_Master;
    return root->Self();
}

// --- Messages

void LCCollection::ReceiveMsg(const Msg& message) {
    // The collection reacts to a changed value before it passes the message on, so the target
    // hears of it only after OnValueChanged has finished.
    if (message.code == Msg::kValueChanged) OnValueChanged();
    if (m_NotifyTarget) m_NotifyTarget->ReceiveMsg(message);
}

void LCCollection::SetNotifyTarget(IReceiver* target) {
    m_NotifyTarget = target;
    // Zones that are not up to date with the master are left out by this loop.
    if (m_Multizone) m_Multizone->ForEachZoneCollection([&](LCCollection& zone) { zone.SetNotifyTarget(target); });
}

// --- Finding layers

LCLayer* LCCollection::FindById(int id, bool masterLayer) const {
    if (id < 0) return nullptr;
    // The bits above the plain id hold the zone. Zone 0 leaves them zero, so an id of zone 0 looks
    // like a plain id and counts as unqualified.
    return FindInFamily_F(*this, ZoneIndex(id >> k_PlainIdBits), id > k_PlainIdMask, masterLayer,
                          [&](const LCContainer& container) { return container.FindById(id & k_PlainIdMask); });
}

LCLayer* LCCollection::FindByName(const AString& name, bool masterLayer) const {
    if (name.empty()) return nullptr;
    auto find = [&](const AString& ownName, ZoneIndex zone, bool isQualified) {
        return FindInFamily_F(*this, zone, isQualified, masterLayer,
                              [&](const LCContainer& container) { return container.FindByName(ownName); });
    };
    // The whole text is tried as a plain name first. A layer whose own name looks like a qualified
    // one is thus found before the text is split into zone and name.
    if (LCLayer* layer = find(name, 0, /*isQualified=*/false)) return layer;
    const lcu::ParsedLayerName parsed = lcu::ParseQualifiedLayerName(GetMultizoneData(), name);
    return parsed.matched ? find(parsed.name, parsed.zone, /*isQualified=*/true) : nullptr;
}

// In a family any hit of FindByName counts, even if the layer's own name reads differently.
// Elsewhere the hit must have this name, apart from case.
LCLayer* LCCollection::FindNamesake(const AString& name) const {
    LCLayer* found = FindByName(name);
    const bool hasZones = GetMultizoneData().GetMaster();
    return found && (hasZones || found->GetName().CompareNoCase(name) == 0) ? found : nullptr;
}

LCLayerIterator LCCollection::LayersAt(int id, const LayerFilter& filter) const {
    const LayerStackOrder& order = m_StackLayers.GetStackOrder();
    LCLayer* layer = m_StackLayers.FindById(id);
    // An unknown id gives an empty range, and so does the id of a component layer, since only the
    // stack is searched.
    return {layer ? order.find(layer) : order.end(), order.end(), filter};
}

LCLayerReverseIterator LCCollection::ReverseLayersAt(int id, const LayerFilter& filter) const {
    const LayerStackOrder& order = m_StackLayers.GetStackOrder();
    LCLayer* layer = m_StackLayers.FindById(id);
    const auto place = layer ? order.find(layer) : order.end();
    if (place == order.end()) return ReverseLayersEnd();
    // A reverse iterator refers to the element before its base. The base is therefore one past the
    // layer, so that the range starts with the layer itself; the check above keeps std::next away
    // from the end.
    return {std::make_reverse_iterator(std::next(place)), order.rend(), filter};
}

LCLayerIterator LCCollection::LayersEnd() const {
    const auto end = m_StackLayers.GetStackOrder().end();
    return {end, end, {}};
}

LCLayerReverseIterator LCCollection::ReverseLayersEnd() const {
    const auto end = m_StackLayers.GetStackOrder().rend();
    return {end, end, {}};
}

void LCCollection::AppendLayers(std::vector<LCLayer*>& list, const LayerFilter& filter) const {
    for (LCLayer* layer : Layers(filter)) list.push_back(layer);
}

void LCCollection::AppendStackupLayers(std::vector<LCSLayer*>& list, const LayerFilter& filter) const {
    for (LCLayer* layer : Layers(filter))
        if (LCSLayer* stackupLayer = layer->AsStackupLayer()) list.push_back(stackupLayer);
}

std::vector<int> LCCollection::GetStackLayerIds() const {
    std::vector<int> ids;
    for (const auto& [id, layer] : m_StackLayers.GetIdOrder()) ids.push_back(id);
    return ids;
}

size_t LCCollection::CountLayersOfType(layer::LayerType type) const { return CountLayers(LayerTypeSet{type}); }

LCLayer* LCCollection::FindFirstLayer(const LayerFilter& filter, bool fromTop) const {
    // The stack order runs from top to bottom, so the search from below uses the reverse range.
    return fromTop ? Layers(filter).begin().GetLayer() : ReverseLayers(filter).begin().GetLayer();
}

// The master decides whether the family has a match, and the caller's collection or a zone then
// supplies the layer to return. On the master with `masterLayer` false this can build zone
// collections, since they are asked for with `create`.
LCLayer* LCCollection::FindFirstLayerInFamily(const LayerFilter& filter, bool masterLayer, bool fromTop) const {
    const MultizoneData& data = GetMultizoneData();
    const LCCollection* master = data.GetMaster();
    if (!master) return FindFirstLayer(filter, fromTop);
    // The filter is copied because a zone narrows it to the layers that the master assigns to that
    // zone.
    LayerFilter inZone = filter;
    if (this != master) inZone.Add(MakeZoneFilter(GetZoneIndex()));
    LCLayer* layer = master->FindFirstLayer(inZone, fromTop);
    if (!layer || k_ZoneIndependentLayerTypes.Contains(layer->GetType())) return layer;
    if (this != master) return FindFirstLayer(filter, fromTop);
    if (masterLayer) return layer;

    const std::vector<ZoneIndex> all = data.GetZones();
    // A layer without zones counts as being in all of them. With zones 0 and 1 in use, zone 0 is
    // searched first, then zone 1, and the master's layer is returned if neither has a match.
    const ZoneSet zones = layer->GetZones().empty() ? ZoneSet(all.begin(), all.end()) : layer->GetZones();
    for (ZoneIndex zone : zones)
        if (LCLayer* found = GetZoneCollection(zone, true).FindFirstLayer(filter, fromTop)) return found;
    return layer;
}

LCSLayer* LCCollection::FindAdjacentStackupLayer(const LCLayer& layer, LayerTypeSet types, bool below) const {
    const LayerStackOrder& order = m_StackLayers.GetStackOrder();
    const auto place = order.find(const_cast<LCLayer*>(&layer));
    if (place == order.end()) return nullptr;
    auto isWanted = [&](LCLayer* other) { return other->AsStackupLayer() && types.Contains(other->GetType()); };
    auto find = [&](auto from, auto end) {
        const auto found = std::find_if(from, end, isWanted);
        return found == end ? nullptr : (*found)->AsStackupLayer();
    };
    // Both searches leave out the layer itself: one starts just after it, and the reversed
    // iterator starts just before it. Layers of other types in between are skipped.
    return below ? find(std::next(place), order.end()) : find(std::make_reverse_iterator(place), order.rend());
}

namespace {
// The stackup layers with the highest number. Numbers are compared exactly, without tolerance.
template <class GetNumber>
std::vector<LCSLayer*> GetHighest_F(LCLayerRange layers, GetNumber getNumber) {
    std::vector<LCSLayer*> highest;
    for (LCLayer* layer : layers) {
        LCSLayer* stackupLayer = layer->AsStackupLayer();
        if (!stackupLayer) continue;
        // The first layer gets a rise of 0 and is kept. For the numbers 3, 5, 5, 4 the list
        // becomes 3, then 5, then 5 and 5, and the 4 is dropped because its rise is -1.
        const double rise = highest.empty() ? 0 : getNumber(*stackupLayer) - getNumber(*highest.front());
        if (rise > 0) highest.clear();
        if (rise >= 0) highest.push_back(stackupLayer);
    }
    return highest;
}
}  // namespace

std::vector<LCSLayer*> LCCollection::GetLowestStackupLayers(const LayerFilter& filter) const {
    // Negating the elevation turns the lowest into the highest: 0, 0 and 2 become 0, 0 and -2, and
    // both layers at 0 remain.
    return GetHighest_F(Layers(filter),
                        [](const LCSLayer& layer) { return -layer.GetStoredLowerElevation().GetValue(); });
}

std::vector<LCSLayer*> LCCollection::GetHighestStackupLayers(const LayerFilter& filter) const {
    return GetHighest_F(Layers(filter), [](const LCSLayer& layer) { return layer.GetStoredUpperElevation(); });
}

// Returns null when the outermost face belongs to another kind of layer. If a dielectric reaches
// up to 10 and the highest signal layer only to 8, there is no outer signal layer at the top.
LCSLayer* LCCollection::GetOuterSignalLayer(bool top) const {
    const std::vector<LCSLayer*> outermost = top ? GetHighestStackupLayers() : GetLowestStackupLayers();
    const auto getFace = top ? GetUpper_F : GetLower_F;
    for (LCLayer* layer : Layers(lcu::SignalLayerFilter())) {
        LCSLayer* signal = layer->AsStackupLayer();
        if (signal && IsSameElevation_F(getFace(*signal), getFace(*outermost.front()))) return signal;
    }
    return nullptr;
}

// Applies only to overlap mode and to layers other than dielectrics. A metal from 2 to 3 lies
// within a dielectric from 0 to 5, as 0 <= 2 and 5 >= 3. If several dielectrics enclose it, the
// topmost in stack order wins.
LCSLayer* LCCollection::FindEnclosingDielectric(const LCLayer& layer) const {
    const LCSLayer* metal = layer.AsStackupLayer();
    if (m_Mode != k_Overlap || !metal || metal->GetType() == layer::k_DielectricLayer) return nullptr;
    const double lower = metal->GetStoredLowerElevation().GetValue(), upper = metal->GetStoredUpperElevation();
    for (LCLayer* other : Layers(lcu::DielectricLayerFilter())) {
        LCSLayer* dielectric = other->AsStackupLayer();
        if (dielectric && dielectric->GetStoredLowerElevation().GetValue() <= lower + k_ElevationTolerance &&
            dielectric->GetStoredUpperElevation() >= upper - k_ElevationTolerance)
            return dielectric;
    }
    return nullptr;
}

std::vector<int> LCCollection::GetReferencingViaLayerIds(const AString& name) const {
    // The first call indexes all via layers by both of their references, and later calls reuse the
    // index. A via whose upper and lower references have the same name appears twice in that list.
    if (!m_ViaReferences) {
        auto& references = m_ViaReferences.emplace();
        for (const LCLayer* layer : Layers(lcu::ViaLayerFilter()))
            for (bool upper : {true, false})
                references[layer->AsStackupLayer()->GetViaLayerRefName(upper)].push_back(layer->GetId());
    }
    const auto found = m_ViaReferences->find(name);
    return found == m_ViaReferences->end() ? std::vector<int>() : found->second;
}

int LCCollection::GetUnusedLayerId(int from) const {
    // The root is searched because the ids must not clash anywhere in the family, neither with
    // stack layers nor with components.
    const auto &stack = GetRoot().m_StackLayers.GetIdOrder(), &components = GetRoot().m_ComponentLayers.GetIdOrder();
    auto inStack = stack.lower_bound(from), inComponents = components.lower_bound(from);
    // Both iterators stay at their first id that is not below the candidate, so one pass is
    // enough. From 3, with stack ids 3 and 5 and component id 4, the result is 6.
    for (int id = from;; ++id) {
        const bool isInStack = inStack != stack.end() && inStack->first == id;
        const bool isInComponents = inComponents != components.end() && inComponents->first == id;
        if (!isInStack && !isInComponents) return id;
        if (isInStack) ++inStack;
        if (isInComponents) ++inComponents;
    }
}

AString LCCollection::MakeUniqueLayerName(const AString& base) const {
    const LCCollection& root = GetRoot();
    AString name = base;
    // The first number is 0: if "Metal" and "Metal0" are taken, the result is "Metal1". The name
    // is not reserved, so a second call before the layer is added returns the same one.
    for (int number = 0; root.FindNamesake(name); ++number) name = base + std::to_wstring(number);
    return name;
}
