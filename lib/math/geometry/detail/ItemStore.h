#pragma once

#include <compare>
#include <cstddef>
#include <span>
#include <utility>
#include <vector>

#include "math/geometry/detail/BoxTree.h"
#include "plinth/RefCounter_T.h"

namespace geom {

// Items in their order, which can be found by their boxes. At first a walk looks at all items. Once walks have done so
// often enough to pay for an index, the store makes one; any change drops it again. Only one thread at a time may use a
// store, even for reading.
template <class Item>
class ItemStore {
public:
    explicit ItemStore(std::vector<Item> items = {});
    std::span<const Item> GetItems() const { return m_Items; }
    const Box& GetBBox() const {
        if (m_IsBBoxLoose) [[unlikely]]
            TightenBBox();
        return m_BBox;
    }
    void PushBack(Item item);
    void Replace(size_t index, Item item);

    // Calls visit(index) in order for each item whose quick box meets the strip, until `visit` returns false. It may
    // also visit items that meet only the strip's box.
    template <class F>
    void ForEachNear(const Strip& strip, F visit) const;
    // The same, but without an order or an early end, which is faster.
    template <class F>
    void ForEachMeeting(const Strip& strip, F visit) const;
    // The same for a box. Also calls pass(first, last) for runs of items to the right of the box, like
    // `BoxTree::SearchToRight`.
    template <class F, class G>
    void ForEachToRight(const Box& box, F visit, G pass) const;

    // Calls visit(index), in no order, for each item whose quick box is no farther than `bound` from the strip. Once
    // there is an index, the nearer items come roughly first. `visit` may lower the bound; a bound below 0 ends the
    // walk.
    template <class F>
    void ForEachWithin(const Strip& strip, const Unit& bound, F visit) const {
        ForEachWithin(FindTree(), strip, bound, visit);
    }
    // The same for pairs of an item here and one of another store: visit(index, index of the other).
    template <class Other, class F>
    void ForEachPairWithin(const ItemStore<Other>& other, const Unit& bound, F visit) const;

    size_t FindNearest(const Point& p) const;  // the first of equally near items

    // Returns the first item from `position` on whose quick box meets the box up to rounding, or the number of items
    // when there is none. This is for walks that may stop after each step.
    size_t FindNext(size_t position, const Box& box) const;

private:
    template <class>
    friend class ItemStore;
    struct Index {
        // The box that a walk with `FindNext` looks for, and all items that the tree found for it, in order.
        struct Walk {
            Box m_Sought;
            std::vector<uint32_t> m_Found;
        };
        BoxTree m_Tree;
        Walk m_Last, m_Other;  // two, since one walk often goes on within another
    };
    static constexpr size_t k_FewItems = 16;  // a look at them all costs no more than a search
    void TightenBBox() const;
    const BoxTree* FindTree(size_t walks = 1) const;  // null until there have been enough walks to pay for it
    template <class F>
    void ForEachWithin(const BoxTree* tree, const Strip& strip, const Unit& bound, F visit) const;

    std::vector<Item> m_Items;
    mutable Box m_BBox;
    mutable bool m_IsBBoxLoose = false;  // `m_BBox` may be too large, since an item was replaced
    mutable RefCounter_T<Index> m_Index;
    mutable size_t m_Looked = 0;           // at how many boxes walks without the tree have looked
    mutable std::vector<uint32_t> m_Hits;  // lends its memory to one walk after the other
};

// Walks in order over the items of an owner, which is a chain or a collection. An iterator is a plain value of owner,
// position and filter. It is valid until the owner is moved, or gains or loses items. The owner's `GetStore` returns
// its items, or null when it has none.
template <class Owner>
class StoreIterator {
public:
    StoreIterator() = default;  // has no owner, and stands at the end

    // Stands on the first item from `position` on that passes the filter, or at the end.
    StoreIterator(const Owner* owner, size_t position, const IteratorFilter& filter = {});

    const auto& operator*() const;  // asserts that it stands on an item, as every step does
    const auto* operator->() const { return &**this; }
    bool IsDereferenceable() const { return m_Position < GetItems().size(); }

    // Goes to the next item that passes the filter. With `k_SkipOutside` an item passes when it meets the filter's box;
    // it isn't enough that its own box does. With `k_SkipInside` an item passes unless its box lies strictly inside the
    // filter's box.
    StoreIterator& operator++();

    // The neighbour, whatever the filter is. Closed chains go round. On others the last item is followed by the end,
    // and the first item has no predecessor.
    StoreIterator GetNext() const;
    StoreIterator GetPrevious() const;

    // A new filter or box takes effect with the next step.
    void SetFilter(const IteratorFilter& filter) { m_Filter = filter; }
    void SetFilterBox(const Box& box) { m_Filter.box = box; }
    const Owner* GetContainerCPtr() const { return m_Owner; }
    size_t GetPosition() const { return m_Position; }
    // Iterators of one owner compare by position. An iterator without an owner comes before all others.
    bool operator==(const StoreIterator& i) const { return (*this <=> i) == 0; }
    auto operator<=>(const StoreIterator& i) const {
        return m_Owner && i.m_Owner ? m_Position <=> i.m_Position : !!m_Owner <=> !!i.m_Owner;
    }

private:
    static constexpr AssertSource Assert{std::is_same_v<Owner, PolygonCollection>
                                             ? "lib/math/geometry/source/AvlPolygonCollectionImplementation"
                                         : std::is_same_v<Owner, PolygonWithHolesCollection>
                                             ? "lib/math/geometry/source/AvlPolygonWithHolesCollectionImplementation"
                                             : "lib/math/geometry/source/AvlPolyArcImplementation"};

    auto GetItems() const {
        using Items = decltype(m_Owner->GetStore()->GetItems());
        return m_Owner && m_Owner->GetStore() ? m_Owner->GetStore()->GetItems() : Items();
    }
    bool IsClosed() const;
    bool Passes() const;
    void SkipFiltered();

    const Owner* m_Owner = nullptr;
    size_t m_Position = 0;
    IteratorFilter m_Filter;
};

template <class Item>
ItemStore<Item>::ItemStore(std::vector<Item> items) : m_Items(std::move(items)) {
    TightenBBox();
}

template <class Item>
void ItemStore<Item>::TightenBBox() const {
    Box box;
    for (const Item& item : m_Items) box |= item.GetBBox();
    m_BBox = box;
    m_IsBBoxLoose = false;
}

template <class Item>
void ItemStore<Item>::PushBack(Item item) {
    m_BBox |= item.GetBBox();
    m_Items.push_back(std::move(item));
    m_Index = {};
}

template <class Item>
void ItemStore<Item>::Replace(size_t index, Item item) {
    m_IsBBoxLoose |= m_Items[index].GetBBox().GetIntersectionType(m_BBox, k_NullUnit) != k_ThisInsideOther;
    m_BBox |= item.GetBBox();
    m_Items[index] = std::move(item);
    m_Index = {};
}

template <class Item>
const BoxTree* ItemStore<Item>::FindTree(size_t walks) const {
    constexpr size_t k_WalksWorthATree = 64;
    if (!m_Index.IsNull()) return &m_Index->m_Tree;
    if (m_Items.size() <= k_FewItems) return nullptr;
    m_Looked += walks * m_Items.size();
    if (m_Looked <= k_WalksWorthATree * m_Items.size()) return nullptr;
    m_Index = RefCounter_T(Index{BoxTree(m_Items.size(), [&](size_t i) { return GetBBox_T(m_Items[i]); }), {}, {}});
    m_Looked = 0;
    return &m_Index->m_Tree;
}

template <class Item>
template <class F>
void ItemStore<Item>::ForEachNear(const Strip& strip, F visit) const {
    if (!m_BBox.IntersectsWith(strip.m_Box)) return;
    if (const BoxTree* tree = FindTree()) {
        std::vector<uint32_t> hits = std::exchange(m_Hits, {});
        tree->Search(strip, [&](size_t i) { hits.push_back(static_cast<uint32_t>(i)); });
        std::sort(hits.begin(), hits.end());
        for (const size_t i : hits)
            if (!visit(i)) break;
        hits.clear();
        m_Hits = std::move(hits);
    } else {
        for (size_t i = 0; i < m_Items.size(); ++i)
            if (GetBBox_T(m_Items[i]).IntersectsWith(strip.m_Box) && !visit(i)) return;
    }
}

template <class Item>
template <class F>
void ItemStore<Item>::ForEachMeeting(const Strip& strip, F visit) const {
    if (const BoxTree* tree = FindTree()) return tree->Search(strip, visit);
    for (size_t i = 0; i < m_Items.size(); ++i)
        if (GetBBox_T(m_Items[i]).IntersectsWith(strip.m_Box)) visit(i);
}

template <class Item>
template <class F, class G>
void ItemStore<Item>::ForEachToRight(const Box& box, F visit, G pass) const {
    if (const BoxTree* tree = FindTree()) return tree->SearchToRight(box, visit, pass);
    for (size_t i = 0; i < m_Items.size(); ++i) {
        const Box item = GetBBox_T(m_Items[i]);
        if (item.GetMinX() > box.GetMaxX())
            pass(i, i);
        else if (item.IntersectsWith(box))
            visit(i);
    }
}

template <class Item>
template <class F>
void ItemStore<Item>::ForEachWithin(const BoxTree* tree, const Strip& strip, const Unit& bound, F visit) const {
    if (tree) return tree->SearchNearest(strip, bound, visit);
    for (size_t i = 0; i < m_Items.size(); ++i)
        if (GetBBox_T(m_Items[i]).IsWithin(strip.m_Box, bound)) visit(i);
}

template <class Item>
template <class Other, class F>
void ItemStore<Item>::ForEachPairWithin(const ItemStore<Other>& other, const Unit& bound, F visit) const {
    const BoxTree* const tree = FindTree(other.m_Items.size());
    const BoxTree* const otherTree = other.FindTree(m_Items.size());
    if (tree && otherTree) return tree->SearchNearestPairs(*otherTree, bound, visit);
    if (tree)  // the tree is searched for each near item of the other store
        other.ForEachWithin(nullptr, m_BBox, bound, [&](size_t j) {
            ForEachWithin(tree, GetBBox_T(other.m_Items[j]), bound, [&](size_t i) { visit(i, j); });
        });
    else
        ForEachWithin(nullptr, other.m_BBox, bound, [&](size_t i) {
            other.ForEachWithin(otherTree, GetBBox_T(m_Items[i]), bound, [&](size_t j) { visit(i, j); });
        });
}

template <class Item>
size_t ItemStore<Item>::FindNearest(const Point& p) const {
    size_t nearest = 0;
    Unit distance = k_InfiniteUnit, reach = k_InfiniteUnit;
    ForEachWithin(p.GetBBox(), reach, [&](size_t i) {
        const Unit d = m_Items[i].GetDistance(p);
        if (d > distance || (d == distance && i > nearest)) return;
        nearest = i;
        distance = d;
        reach = GetReach_G(p, d);
    });
    return nearest;
}

template <class Item>
size_t ItemStore<Item>::FindNext(size_t position, const Box& sought) const {
    // A walk may replace items as it goes, so `m_BBox` isn't tightened at each step. It may be too large here.
    const Box box = sought.GetExpanded(m_BBox.GetEpsilon());
    const BoxTree* const tree = FindTree(/*walks=*/0);
    const size_t count = m_Items.size(), end = tree ? std::min(position + k_FewItems, count) : count;
    size_t next = position;
    while (next < end && !GetBBox_T(m_Items[next]).IntersectsWith(box)) ++next;
    if (!tree) m_Looked += next - position;
    if (next < end || end == count) return next;

    typename Index::Walk& walk = m_Index->m_Last;
    if (walk.m_Sought != box) std::swap(walk, m_Index->m_Other);
    if (walk.m_Sought != box) {
        walk.m_Sought = box;
        walk.m_Found.clear();
        tree->Search(box, [&](size_t i) { walk.m_Found.push_back(static_cast<uint32_t>(i)); });
        std::ranges::sort(walk.m_Found);
    }
    const auto found = std::ranges::lower_bound(walk.m_Found, next);
    return found == walk.m_Found.end() ? count : *found;
}

template <class Owner>
StoreIterator<Owner>::StoreIterator(const Owner* owner, size_t position, const IteratorFilter& filter)
    : m_Owner(owner), m_Position(position), m_Filter(filter) {
    SkipFiltered();
}

template <class Owner>
const auto& StoreIterator<Owner>::operator*() const {
    const auto items = GetItems();
    static const std::remove_cvref_t<decltype(items[0])> none{};
    return Assert(m_Position < items.size(), "IsDereferenceable()") ? items[m_Position] : none;
}

template <class Owner>
bool StoreIterator<Owner>::IsClosed() const {
    if constexpr (requires { m_Owner->GetOpenClosed(); })
        return m_Owner->GetOpenClosed() == k_Closed;
    else
        return false;
}

template <class Owner>
bool StoreIterator<Owner>::Passes() const {
    if (m_Filter.filter_mode == base::k_SkipNone) return true;
    const auto& item = **this;
    // The boxes alone would part regions from a box that they touch, since they don't allow for rounding.
    return m_Filter.filter_mode == base::k_SkipOutside ? item.IntersectsWith(m_Filter.box, k_NullUnit)
                                                       : m_Filter.Passes(item.GetBBox());
}

template <class Owner>
void StoreIterator<Owner>::SkipFiltered() {
    while (IsDereferenceable() && !Passes()) {
        ++m_Position;
        if (m_Filter.filter_mode == base::k_SkipOutside)
            m_Position = m_Owner->GetStore()->FindNext(m_Position, m_Filter.box);
    }
}

template <class Owner>
StoreIterator<Owner>& StoreIterator<Owner>::operator++() {
    if (!Assert(IsDereferenceable(), "IsDereferenceable()")) return *this;
    ++m_Position;
    SkipFiltered();
    return *this;
}

template <class Owner>
StoreIterator<Owner> StoreIterator<Owner>::GetNext() const {
    StoreIterator next = *this;
    if (!Assert(IsDereferenceable(), "IsDereferenceable()")) return next;
    if (++next.m_Position == GetItems().size() && IsClosed()) next.m_Position = 0;
    return next;
}

template <class Owner>
StoreIterator<Owner> StoreIterator<Owner>::GetPrevious() const {
    Assert(m_Position > 0 || IsClosed(), "mode == k_Closed || m_Iterator != data.begin()");
    StoreIterator previous = *this;
    previous.m_Position = (m_Position > 0 ? m_Position : GetItems().size()) - 1;
    return previous;
}

}  // namespace geom
