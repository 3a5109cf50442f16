#pragma once

#include <iterator>
#include <list>
#include <map>
#include <unordered_map>

#include "LayerCollection/LCSLayer.h"
#include "LayerCollection/LayerFilter.h"

struct StackOrderLess {  // from the top of the stack down
    bool operator()(const LCLayer* a, const LCLayer* b) const { return a->CompareStackOrder(*b) == k_LiesAbove; }
};
using LayerStackOrder = std::set<LCLayer*, StackOrderLess>;

// Walks the layers of a stack that its filter accepts. Meanwhile no layer may join, leave or be modified: to change
// layers, make a list of them first.
template <class Position>
class FilteredLayerIterator {
public:
    using value_type = LCLayer*;
    using reference = LCLayer*;
    using pointer = void;
    using difference_type = std::ptrdiff_t;
    using iterator_category = std::input_iterator_tag;
    using iterator_concept = std::forward_iterator_tag;

    FilteredLayerIterator() = default;
    FilteredLayerIterator(Position start, Position end, LayerFilter filter)  // moves on to the first accepted layer
        : m_Current(start), m_End(end), m_Filter(std::move(filter)) {
        SkipRefused();
    }
    LCLayer* operator*() const { return *m_Current; }
    LCLayer* GetLayer() const { return IsAtEnd() ? nullptr : *m_Current; }
    bool IsAtEnd() const { return m_Current == m_End; }
    FilteredLayerIterator& operator++() {
        if (!IsAtEnd()) ++m_Current;
        SkipRefused();
        return *this;
    }
    FilteredLayerIterator operator++(int) {
        FilteredLayerIterator before = *this;
        ++*this;
        return before;
    }
    bool operator==(const FilteredLayerIterator& other) const { return m_Current == other.m_Current; }
    bool operator==(std::default_sentinel_t) const { return IsAtEnd(); }

private:
    void SkipRefused() {
        while (!IsAtEnd() && !m_Filter.Accepts(**m_Current)) ++m_Current;
    }
    Position m_Current{}, m_End{};
    LayerFilter m_Filter;
};
using LCLayerIterator = FilteredLayerIterator<LayerStackOrder::const_iterator>;                 // downwards
using LCLayerReverseIterator = FilteredLayerIterator<LayerStackOrder::const_reverse_iterator>;  // upwards

template <class Iterator>
class FilteredLayerRange {  // for (LCLayer* layer : collection.Layers(k_StackupLayerTypes))
public:
    explicit FilteredLayerRange(Iterator begin) : m_Begin(std::move(begin)) {}
    Iterator begin() const { return m_Begin; }
    std::default_sentinel_t end() const { return {}; }

private:
    Iterator m_Begin;
};
using LCLayerRange = FilteredLayerRange<LCLayerIterator>;
using LCLayerReverseRange = FilteredLayerRange<LCLayerReverseIterator>;

// Owns layers and keeps them in the order in which they came.
class LayerStore {
public:
    LCLayer* Add(std::unique_ptr<LCLayer> layer);
    std::unique_ptr<LCLayer> Release(const LCLayer* layer);  // null when it is not here
    bool Contains(const LCLayer* layer) const { return m_Places.contains(layer); }
    size_t GetSize() const { return m_Places.size(); }
    const std::list<std::unique_ptr<LCLayer>>& GetAll() const { return m_Layers; }
    std::vector<std::unique_ptr<LCLayer>> ReleaseAll();

private:
    std::list<std::unique_ptr<LCLayer>> m_Layers;
    std::unordered_map<const LCLayer*, std::list<std::unique_ptr<LCLayer>>::iterator> m_Places;
};

enum ReleaseOrder : int { k_Unordered, k_ByStackOrder, k_ById, k_ByName };

// Owns the layers of a collection and finds them by id, by name (whatever its case) and by their place in the stack.
//
// Each index holds one layer for each key. If a second layer has the same key, the container owns it, but that index
// does not know it. When the second layer leaves, the first one loses its entry for that id or name. Collections admit
// no such layers, and each change ends with NumberLayers, which rebuilds incomplete indexes.
//
// Layers are always walked in the same order, so every run gives the same results.
class LCContainer {
public:
    LCLayer* AddLayer(std::unique_ptr<LCLayer> layer);            // returns null if it gets null
    std::unique_ptr<LCLayer> ReleaseLayer(const LCLayer* layer);  // null when it is not here
    std::unique_ptr<LCLayer> ReleaseLayer(const AString& name) { return ReleaseLayer(FindByName(name)); }
    std::unique_ptr<LCLayer> ReleaseLayer(int id) { return ReleaseLayer(FindById(id)); }
    // All layers that the filter accepts, in the order asked for. Layers that the index for this order lacks come last.
    std::vector<std::unique_ptr<LCLayer>> ReleaseLayers(ReleaseOrder order, const LayerFilter& filter = {});
    void Clear() { *this = {}; }  // destroys the layers

    LCLayer* FindByName(const AString& name) const;
    LCLayer* FindById(int id) const;
    bool Contains(const LCLayer* layer) const { return m_Layers.Contains(layer); }
    size_t CountLayers(const LayerFilter& filter = {}) const;

    // Applies change(LCLayer&) to a layer while it is outside the indexes and the collection. Use this to change the
    // keys of a single layer. The layer stays the same object. Null, without change, when the layer is not here.
    template <class Change>
    LCLayer* ModifyLayer(const LCLayer* layer, Change change);
    // The same with change(LCSLayer&); plain layers come back unchanged.
    template <class Change>
    LCLayer* ModifyStackupLayer(const LCLayer* layer, Change change) {
        return ModifyLayer(layer, [&](LCLayer& taken) {
            if (LCSLayer* stackupLayer = taken.AsStackupLayer()) change(*stackupLayer);
        });
    }
    // Runs change(), which may give many layers other elevations, thicknesses and order indexes, and then sorts the
    // stack anew. Until then the layers can be walked in their old order.
    template <class Change>
    void Restack(Change change);
    // Gives the layers the order indexes 0, 1, 2 ... in stack order.
    void NumberLayers();
    void NumberLayersFrom(const LCLayer& added);  // the same when only `added` is new: numbers it and those below
    void RebuildIndexes();                        // also numbers the layers in stack order

    LCLayerRange Layers(LayerFilter filter = {}) const;  // from the top down
    LCLayerReverseRange ReverseLayers(LayerFilter filter = {}) const;
    const LayerStackOrder& GetStackOrder() const { return m_ByStackOrder; }
    const std::map<int, LCLayer*>& GetIdOrder() const { return m_ById; }

private:
    void Index(LCLayer* layer);
    void Unindex(const LCLayer* layer);
    void SortStack();

    // Runs `last` also when `first` throws. A destructor could not do that, because `last` may run out of memory and
    // throw.
    static void RunBoth(auto first, auto last) {
        try {
            first();
        } catch (...) {
            last();
            throw;
        }
        last();
    }

    LayerStore m_Layers;
    LayerStackOrder m_ByStackOrder;
    std::map<int, LCLayer*> m_ById;
    std::map<AString, LCLayer*, NoCaseLess> m_ByName;
};

// The target takes over the data of the source. With `keepDisplay` it keeps its own visibility and draw override, which
// each zone of a stackup sets for itself.
void TakeOverLayer(LCLayer& target, const LCLayer& source, bool keepDisplay);

// Layers that left a container. A layer that comes back with the same id and class is the same object again, so that
// pointers to it stay good. A layer that is taken in or given back belongs to no collection.
class COrphanage {
public:
    explicit COrphanage(LCCollection* owner) : m_Owner(owner) {}
    // Replaces the orphans by those of the source and attaches these to the owner of this orphanage.
    COrphanage& operator=(COrphanage&& source);

    void add(std::unique_ptr<LCLayer> layer);                // detaches it; ignores null
    std::unique_ptr<LCLayer> release(const LCLayer* layer);  // this very layer, or null
    // This very layer, or else one with the same id and class, or null.
    std::unique_ptr<LCLayer> takeMatching(const LCLayer& layer);
    // Returns what to put into a collection in place of a new layer: the matching orphan with the data of the new
    // layer, or the new layer itself if there is none.
    std::unique_ptr<LCLayer> adopt(std::unique_ptr<LCLayer> layer, bool keepDisplay);
    void rebuildIdIndex();  // finds orphans by their new ids after somebody changed them
    void clear();           // destroys the orphans
    size_t size() const { return m_Layers.GetSize(); }

private:
    LayerStore m_Layers;
    std::multimap<int, LCLayer*> m_ById;  // by the id as it was last seen, which somebody may have changed since
    LCCollection* m_Owner;
};

template <class Change>
void LCContainer::Restack(Change change) {
    RunBoth(change, [&] { SortStack(); });
}

template <class Change>
LCLayer* LCContainer::ModifyLayer(const LCLayer* layer, Change change) {
    if (!Contains(layer)) return nullptr;
    LCLayer* own = const_cast<LCLayer*>(layer);
    LCCollection* collection = own->GetCollection();
    Unindex(own);
    own->SetCollection(nullptr);
    RunBoth([&] { change(*own); },
            [&] {
                Index(own);
                own->SetCollection(collection);
            });
    return own;
}
