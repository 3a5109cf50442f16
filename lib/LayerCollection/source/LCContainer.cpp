/*
 * Owns layers and finds them again by stack order, id or name. LayerStore holds the unique_ptrs
 * and the place of each, while LCContainer keeps three indexes of raw pointers beside such a
 * store. The indexes take their keys when a layer is added, so later changes to it can leave them
 * stale; NumberLayers sorts the stack and rebuilds the indexes if one of them lacks a layer.
 * COrphanage keeps detached layers, several of which may share an id, and hands them back for
 * reuse through adopt.
 */
#include "LayerCollection/LCContainer.h"

#include <algorithm>

// --- LayerStore

LCLayer* LayerStore::Add(std::unique_ptr<LCLayer> layer) {
    if (!layer) return nullptr;
    LCLayer* added = layer.get();
    m_Layers.push_back(std::move(layer));
    m_Places.emplace(added, std::prev(m_Layers.end()));
    return added;
}

std::unique_ptr<LCLayer> LayerStore::Release(const LCLayer* layer) {
    const auto found = m_Places.find(layer);
    if (found == m_Places.end()) return nullptr;
    // The pointer is moved out first, because erasing the element would otherwise destroy the
    // layer. The map entry goes last, since found->second is still needed.
    std::unique_ptr<LCLayer> released = std::move(*found->second);
    m_Layers.erase(found->second);
    m_Places.erase(found);
    return released;
}

std::vector<std::unique_ptr<LCLayer>> LayerStore::ReleaseAll() {
    std::vector<std::unique_ptr<LCLayer>> released(std::make_move_iterator(m_Layers.begin()),
                                                   std::make_move_iterator(m_Layers.end()));
    *this = {};
    return released;
}

// --- LCContainer

LCLayer* LCContainer::AddLayer(std::unique_ptr<LCLayer> layer) {
    LCLayer* added = m_Layers.Add(std::move(layer));
    if (added) Index(added);
    return added;
}

void LCContainer::Index(LCLayer* layer) {
    m_ByStackOrder.insert(layer);
    m_ById.emplace(layer->GetId(), layer);
    m_ByName.emplace(layer->GetName(), layer);
}

void LCContainer::Unindex(const LCLayer* layer) {
    m_ById.erase(layer->GetId());
    m_ByName.erase(layer->GetName());
    // A design variable may have moved the layer just now, before the stack is sorted again.
    const auto place = m_ByStackOrder.find(const_cast<LCLayer*>(layer));
    // The lookup goes by stack order and may hit another layer that compares level, so the address
    // decides; failing that, the scan searches for the address itself.
    if (place != m_ByStackOrder.end() && *place == layer)
        m_ByStackOrder.erase(place);
    else
        std::erase_if(m_ByStackOrder, [&](const LCLayer* other) { return other == layer; });
}

std::unique_ptr<LCLayer> LCContainer::ReleaseLayer(const LCLayer* layer) {
    std::unique_ptr<LCLayer> released = m_Layers.Release(layer);
    // `released` keeps the layer alive here, as Unindex still reads its id and name.
    if (released) Unindex(layer);
    return released;
}

std::vector<std::unique_ptr<LCLayer>> LCContainer::ReleaseLayers(ReleaseOrder order, const LayerFilter& filter) {
    std::vector<LCLayer*> layers;  // each layer once, those in the index first
    layers.reserve(m_Layers.GetSize());
    if (order == k_ByStackOrder) layers.assign(m_ByStackOrder.begin(), m_ByStackOrder.end());
    if (order == k_ById)
        for (const auto& [id, layer] : m_ById) layers.push_back(layer);
    if (order == k_ByName)
        for (const auto& [name, layer] : m_ByName) layers.push_back(layer);
    // An index can hold fewer layers than the store; those it lacks follow at the end in store
    // order, so they are filtered and released too.
    if (layers.size() < m_Layers.GetSize()) {
        const std::unordered_set<const LCLayer*> indexed(layers.begin(), layers.end());
        for (const auto& layer : m_Layers.GetAll())
            if (!indexed.contains(layer.get())) layers.push_back(layer.get());
    }
    // Filters may throw: ask them before anything leaves.
    std::erase_if(layers, [&](const LCLayer* layer) { return !filter.Accepts(*layer); });

    LayerStore all = std::move(m_Layers);
    Clear();
    std::vector<std::unique_ptr<LCLayer>> released;
    released.reserve(layers.size());
    for (const LCLayer* layer : layers) released.push_back(all.Release(layer));
    for (auto& refused : all.ReleaseAll()) AddLayer(std::move(refused));
    return released;
}

LCLayer* LCContainer::FindByName(const AString& name) const {
    const auto found = m_ByName.find(name);
    return found == m_ByName.end() ? nullptr : found->second;
}

LCLayer* LCContainer::FindById(int id) const {
    const auto found = m_ById.find(id);
    return found == m_ById.end() ? nullptr : found->second;
}

size_t LCContainer::CountLayers(const LayerFilter& filter) const {
    if (filter.IsEmpty()) return m_Layers.GetSize();
    return size_t(std::ranges::count_if(m_Layers.GetAll(), [&](const auto& layer) { return filter.Accepts(*layer); }));
}

LCLayerRange LCContainer::Layers(LayerFilter filter) const {
    return LCLayerRange({m_ByStackOrder.begin(), m_ByStackOrder.end(), std::move(filter)});
}

LCLayerReverseRange LCContainer::ReverseLayers(LayerFilter filter) const {
    return LCLayerReverseRange({m_ByStackOrder.rbegin(), m_ByStackOrder.rend(), std::move(filter)});
}

void LCContainer::SortStack() {
    if (std::ranges::adjacent_find(m_ByStackOrder, std::not_fn(StackOrderLess())) == m_ByStackOrder.end()) return;
    LayerStackOrder unsorted;
    // Nodes are taken from the front, which needs no comparison and so works on a disordered set.
    // A layer level with one already inserted drops out of the index but stays in m_Layers:
    // stackup layers with order indexes 0, 2, 2 leave two entries, and NumberLayers then sees 2 <
    // 3 and rebuilds.
    unsorted.swap(m_ByStackOrder);
    while (!unsorted.empty()) m_ByStackOrder.insert(m_ByStackOrder.end(), unsorted.extract(unsorted.begin()));
}

void LCContainer::RebuildIndexes() {
    int index = 0;  // layers with different order indexes all fit into m_ByStackOrder
    for (auto& layer : ReleaseLayers(k_ByStackOrder)) {
        // The number must be set before AddLayer, which places the layer by it.
        layer->SetOrderIndex(index++);
        AddLayer(std::move(layer));
    }
}

void LCContainer::NumberLayers() {
    const size_t size = m_Layers.GetSize();
    SortStack();
    if (m_ByStackOrder.size() < size || m_ById.size() < size || m_ByName.size() < size) RebuildIndexes();
    // Numbering the layers in their order leaves the order as it is, so they can stay in the index.
    int index = 0;
    // Needed after a rebuild as well, since a layer's type can place it elsewhere than the number
    // it got there.
    for (LCLayer* layer : m_ByStackOrder) layer->SetOrderIndex(index++);
}

void LCContainer::NumberLayersFrom(const LCLayer& added) {
    auto place = m_ByStackOrder.find(const_cast<LCLayer*>(&added));
    // Continues from the layer before: if that has 4, `added` gets 5 and those after it 6, 7 and
    // so on, while earlier layers keep their numbers. If the lookup finds no place, nothing is
    // renumbered.
    int index = place == m_ByStackOrder.begin() ? 0 : (*std::prev(place))->GetOrderIndex() + 1;
    for (; place != m_ByStackOrder.end(); ++place) (*place)->SetOrderIndex(index++);
}

// --- COrphanage

void TakeOverLayer(LCLayer& target, const LCLayer& source, bool keepDisplay) {
    // Saved up front because the assignment overwrites both.
    const int visFlag = target.mVisFlag, drawOverride = target.mDrawOverride;
    target = source;
    if (!keepDisplay) return;
    target.mVisFlag = visFlag;
    target.mDrawOverride = drawOverride;
}

COrphanage& COrphanage::operator=(COrphanage&& source) {
    if (this != &source) {
        m_Layers = std::exchange(source.m_Layers, {});
        m_ById = std::exchange(source.m_ById, {});
    }
    for (const std::unique_ptr<LCLayer>& layer : m_Layers.GetAll()) layer->SetCollection(m_Owner);
    return *this;
}

void COrphanage::clear() {
    m_ById.clear();
    m_Layers = {};
}

void COrphanage::add(std::unique_ptr<LCLayer> layer) {
    if (!layer) return;
    layer->SetCollection(nullptr);
    // The id is read beforehand, as the evaluation order of emplace's arguments is unspecified and
    // the layer could already be moved away.
    const int id = layer->GetId();
    m_ById.emplace(id, m_Layers.Add(std::move(layer)));
}

std::unique_ptr<LCLayer> COrphanage::release(const LCLayer* layer) {
    std::unique_ptr<LCLayer> released = m_Layers.Release(layer);
    if (!released) return nullptr;
    const auto holdsLayer = [&](const auto& entry) { return entry.second == layer; };
    const auto [first, last] = m_ById.equal_range(layer->GetId());
    auto entry = std::find_if(first, last, holdsLayer);
    if (entry == last) entry = std::ranges::find_if(m_ById, holdsLayer);  // somebody changed the id
    m_ById.erase(entry);
    released->SetCollection(nullptr);
    return released;
}

void COrphanage::rebuildIdIndex() {
    for (auto next = m_ById.begin(); next != m_ById.end();) {
        // `next` steps on before the extraction, which invalidates `entry`. A node reinserted
        // further on is met again, but then its key matches and it is skipped.
        const auto entry = next++;
        if (entry->first == entry->second->GetId()) continue;
        auto moved = m_ById.extract(entry);
        moved.key() = moved.mapped()->GetId();
        m_ById.insert(std::move(moved));
    }
}

std::unique_ptr<LCLayer> COrphanage::takeMatching(const LCLayer& layer) {
    if (std::unique_ptr<LCLayer> itself = release(&layer)) return itself;
    const auto [first, last] = m_ById.equal_range(layer.GetId());
    // The negations compare only whether each is a stackup layer, so an orphan with the same id
    // but of the other sort is not taken.
    const auto found = std::find_if(
        first, last, [&](const auto& entry) { return !entry.second->AsStackupLayer() == !layer.AsStackupLayer(); });
    return found == last ? nullptr : release(found->second);
}

std::unique_ptr<LCLayer> COrphanage::adopt(std::unique_ptr<LCLayer> layer, bool keepDisplay) {
    // `layer` must not be null. On a match the orphan object survives with the contents of
    // `layer`, so pointers to the orphan stay valid, while the object passed in is destroyed.
    std::unique_ptr<LCLayer> orphan = takeMatching(*layer);
    if (!orphan) return layer;
    TakeOverLayer(*orphan, *layer, keepDisplay);
    return orphan;
}
