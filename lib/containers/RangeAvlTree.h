#pragma once

#include "containers/AvlTree.h"

// What a range tree keeps for a value: the value, and the box that bounds all values of its subtree.
template <class T, class Box>
struct RangeItem_T {
    T m_Value{};
    Box m_Box{};

    RangeItem_T() = default;
    RangeItem_T(T value) : m_Value(std::move(value)) {}
    bool operator==(const RangeItem_T& other) const { return m_Value == other.m_Value; }
};

// A sequence that can be searched by boxes while it changes. Each value tells its box with `GetBBox`. `Filter` has
// the members `filter_mode` and `box`, and a function Test(bounds), which tells whether values within `bounds` may
// pass.
//
// Walks skip whole subtrees, so they are short when neighbours in the sequence are also neighbours in space.
// `InsertNear` keeps the sequence like that. A walk may still visit values that the filter would skip. If that matters,
// test the value itself.
template <class T, class Filter>
class RangeAvlTree : public AvlTree<RangeItem_T<T, decltype(Filter::box)>> {
public:
    using Box = decltype(Filter::box);
    using Item = RangeItem_T<T, Box>;
    using ParentClass = AvlTree<Item>;
    class Iterator;

    RangeAvlTree() : ParentClass(&UpdateBox) {}
    template <class Values>
    explicit RangeAvlTree(const Values& values) : RangeAvlTree() {
        ParentClass::Build(values.begin(), static_cast<int>(values.size()));
    }

    Box GetBBox() const { return GetBox(ParentClass::GetRootNode()); }
    Iterator begin(const Filter& filter = {}) const;
    Iterator end() const { return {ParentClass::end(), {}}; }

    // Inserts a value beside others that lie near it.
    Iterator InsertNear(T value);

    // The first and the last node of a subtree that pass a filter, or null.
    static AvlNode* FindFirstInSubtree(AvlNode* subtree, const Filter& filter) {
        return FindOutermost(subtree, filter, AvlNode::k_Left);
    }
    static AvlNode* FindLastInSubtree(AvlNode* subtree, const Filter& filter) {
        return FindOutermost(subtree, filter, AvlNode::k_Right);
    }

private:
    static constexpr AssertSource Assert{"lib/containers/RangeAvlTree"};

    static Box GetBox(const AvlNode* subtree) { return subtree ? ParentClass::GetItem(subtree).m_Box : Box(); }
    static bool Passes(const AvlNode* subtree, const Filter& filter) { return subtree && filter.Test(GetBox(subtree)); }
    static AvlNode* FindOutermost(AvlNode* subtree, const Filter& filter, AvlNode::Side side);
    static AvlNode* FindNeighbor(AvlNode* start, const Filter& filter, AvlNode::Side side);
    std::pair<AvlNode*, AvlNode::Side> FindInsertPosition(const Box& box) const;  // a node, and on which side of it
    static void UpdateBox(Item& item, const Item* left, const Item* right);
    static bool PrefersRight(const Box& box, const Box& left, const Box& right);
};

// Walks forth and back over the values that pass a filter. A step back from the end leads to the last one.
template <class T, class Filter>
class RangeAvlTree<T, Filter>::Iterator : public ParentClass::Iterator {
public:
    using value_type = T;
    using pointer = const T*;
    using reference = const T&;

    Iterator() = default;
    Iterator(const typename ParentClass::Iterator& place, const Filter& filter)
        : ParentClass::Iterator(place), m_Filter(filter) {}

    const T& operator*() const { return ParentClass::Iterator::operator*().m_Value; }
    const T* operator->() const { return &**this; }
    Iterator& operator++();
    Iterator& operator--();
    Iterator operator++(int) { return std::exchange(*this, ++Iterator(*this)); }
    Iterator operator--(int) { return std::exchange(*this, --Iterator(*this)); }

    // The next and the previous node of the whole tree that pass a filter, or null past the ends.
    static AvlNode* FindNext(AvlNode* start, const Filter& filter) {
        return FindNeighbor(start, filter, AvlNode::k_Right);
    }
    static AvlNode* FindPrevious(AvlNode* start, const Filter& filter) {
        return FindNeighbor(start, filter, AvlNode::k_Left);
    }

    // Changes the box for the rest of the walk. A search for the nearest value narrows it each time it finds a better
    // one.
    void SetFilterBox(const Box& box) { m_Filter.box = box; }

private:
    Filter m_Filter;
};

template <class T, class Filter>
AvlNode* RangeAvlTree<T, Filter>::FindOutermost(AvlNode* subtree, const Filter& filter, AvlNode::Side side) {
    AvlNode* found = nullptr;
    for (; Passes(subtree, filter); subtree = subtree->GetChild(side)) found = subtree;
    return found;
}

template <class T, class Filter>
AvlNode* RangeAvlTree<T, Filter>::FindNeighbor(AvlNode* start, const Filter& filter, AvlNode::Side side) {
    if (!Assert(start, "start")) return nullptr;
    const AvlNode::Side back = side == AvlNode::k_Left ? AvlNode::k_Right : AvlNode::k_Left;
    if (AvlNode* below = FindOutermost(start->GetChild(side), filter, back)) return below;
    AvlNode* above = start->GetAncestor(side);
    while (above && !Passes(above, filter)) above = above->GetAncestor(side);
    return above;
}

template <class T, class Filter>
auto RangeAvlTree<T, Filter>::Iterator::operator++() -> Iterator& {
    AvlNode*& node = this->m_CurrentNode;
    if (Assert(node, "ParentClass::m_CurrentNode")) node = FindNext(node, m_Filter);
    return *this;
}

template <class T, class Filter>
auto RangeAvlTree<T, Filter>::Iterator::operator--() -> Iterator& {
    AvlNode*& node = this->m_CurrentNode;
    if (node)
        node = FindPrevious(node, m_Filter);
    else if (Assert(this->m_TreePtr, "ParentClass::m_CurrentNode"))
        node = FindLastInSubtree(this->m_TreePtr->GetRootIterator().GetNode(), m_Filter);
    return *this;
}

template <class T, class Filter>
auto RangeAvlTree<T, Filter>::begin(const Filter& filter) const -> Iterator {
    return {{this, FindFirstInSubtree(ParentClass::GetRootNode(), filter)}, filter};
}

template <class T, class Filter>
void RangeAvlTree<T, Filter>::UpdateBox(Item& item, const Item* left, const Item* right) {
    item.m_Box = item.m_Value.GetBBox();
    if (left) item.m_Box = item.m_Box | left->m_Box;
    if (right) item.m_Box = item.m_Box | right->m_Box;
}

// Whether a box should join the right one of two groups and not the left one. It should join the group with which the
// boxes of both groups stay smaller and don't overlap.
template <class T, class Filter>
bool RangeAvlTree<T, Filter>::PrefersRight(const Box& box, const Box& left, const Box& right) {
    const auto getCost = [&box](const Box& joined, const Box& other) {
        const Box grown = box | joined;
        const auto size = grown.GetMaxDimension() + grown.GetMinSize() + other.GetMaxDimension() + other.GetMinSize();
        return grown.IntersectsWith(other) ? size * 2 : size;
    };
    return getCost(right, left) <= getCost(left, right);
}

template <class T, class Filter>
std::pair<AvlNode*, AvlNode::Side> RangeAvlTree<T, Filter>::FindInsertPosition(const Box& box) const {
    AvlNode* place = ParentClass::GetRootNode();
    AvlNode::Side side = AvlNode::k_Left;
    while (place && place->GetCount() > 1) {
        const Box own = ParentClass::GetItem(place).m_Value.GetBBox();
        const bool isRight = PrefersRight(box, own | GetBox(place->GetLeft()), own | GetBox(place->GetRight()));
        side = isRight ? AvlNode::k_Right : AvlNode::k_Left;
        AvlNode* child = place->GetChild(side);
        if (!child || !PrefersRight(own, box, GetBox(child))) break;
        place = child;
    }
    return {place, side};
}

template <class T, class Filter>
auto RangeAvlTree<T, Filter>::InsertNear(T value) -> Iterator {
    const auto [place, side] = FindInsertPosition(value.GetBBox());
    return {ParentClass::Insert(place, side, std::move(value)), {}};
}
