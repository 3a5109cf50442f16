#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "math/geometry/Box.h"

namespace geom {

// A fixed set of boxes, found by box in log n + hits. The boxes lie sorted along a Hilbert curve, eight to a node; each
// level stands behind the one below it in one flat array.
class BoxTree {
public:
    BoxTree() = default;
    explicit BoxTree(std::span<const Box> boxes);

    // Calls hit(index) for each box that meets `box`, borders included, in no order. Empty boxes meet nothing.
    template <class F>
    void Search(const Box& box, F hit) const;

    // Calls hit(index) for the boxes no farther than `bound` from `box`, roughly the nearer ones first. `bound` is
    // looked at again at every step: whoever seeks the nearest lowers it in `hit`, below 0 to end the search.
    template <class F>
    void SearchNearest(const Box& box, const Unit& bound, F hit) const;

    // The indexes along the Hilbert curve: neighbours in space are neighbours here.
    std::span<const uint32_t> GetOrder() const { return m_Order; }

private:
    struct Extent {  // plain numbers: an empty box reaches from +infinity to -infinity and so meets nothing
        double left, bottom, right, top;
        Extent();
        Extent(double x1, double y1, double x2, double y2) : left(x1), bottom(y1), right(x2), top(y2) {}
        explicit Extent(const Box& box);
        void Add(const Extent& e);
        bool Meets(const Extent& e) const;
        double GetSquaredGap(const Extent& e) const;
    };
    struct Node {
        uint32_t level, position;  // counted within the level; level 0 holds the boxes themselves
    };
    static constexpr uint32_t k_NodeSize = 8;

    const Extent& At(Node n) const { return m_Extents[m_Levels[n.level] + n.position]; }
    Node GetRoot() const { return {static_cast<uint32_t>(m_Levels.size()) - 2, 0}; }
    template <class F>
    void ForEachChild(Node n, F visit) const;

    std::vector<uint32_t> m_Order;
    std::vector<Extent> m_Extents;
    std::vector<uint32_t> m_Levels;  // where each level starts in the extents, and the end of the last; none when empty
};

inline bool BoxTree::Extent::Meets(const Extent& e) const {
    return left <= e.right && e.left <= right && bottom <= e.top && e.bottom <= top;
}

inline double BoxTree::Extent::GetSquaredGap(const Extent& e) const {
    const double dx = std::max({0.0, left - e.right, e.left - right});
    const double dy = std::max({0.0, bottom - e.top, e.bottom - top});
    return dx * dx + dy * dy;
}

template <class F>
void BoxTree::ForEachChild(Node n, F visit) const {
    const uint32_t count = m_Levels[n.level] - m_Levels[n.level - 1];
    const uint32_t first = n.position * k_NodeSize, last = std::min(first + k_NodeSize, count);
    for (uint32_t i = first; i < last; ++i) visit(Node{n.level - 1, i});
}

template <class F>
void BoxTree::Search(const Box& box, F hit) const {
    if (m_Order.empty()) return;
    const Extent sought(box);
    // A node leaves at most seven siblings waiting on each of the eleven levels that 32 bits can number.
    Node waiting[k_NodeSize * 12];
    int count = 0;
    if (At(GetRoot()).Meets(sought)) waiting[count++] = GetRoot();
    while (count > 0) {
        const Node n = waiting[--count];
        if (n.level == 0)
            hit(static_cast<size_t>(m_Order[n.position]));
        else
            ForEachChild(n, [&](Node child) {
                if (At(child).Meets(sought)) waiting[count++] = child;
            });
    }
}

template <class F>
void BoxTree::SearchNearest(const Box& box, const Unit& bound, F hit) const {
    if (m_Order.empty()) return;
    const Extent sought(box);
    struct Candidate {
        double gap;  // squared
        Node node;
    };
    Candidate waiting[k_NodeSize * 12];
    int count = 0;
    const auto isNear = [&](double gap) { return bound >= k_NullUnit && gap <= bound.ToDouble() * bound.ToDouble(); };
    waiting[count++] = {At(GetRoot()).GetSquaredGap(sought), GetRoot()};
    while (count > 0) {
        const Candidate c = waiting[--count];
        if (!isNear(c.gap)) continue;
        if (c.node.level == 0) {
            hit(static_cast<size_t>(m_Order[c.node.position]));
            continue;
        }
        const int first = count;
        ForEachChild(c.node, [&](Node child) {
            const double gap = At(child).GetSquaredGap(sought);
            if (!isNear(gap)) return;
            int place = count++;  // the nearest child last, since the last is taken first
            for (; place > first && waiting[place - 1].gap < gap; --place) waiting[place] = waiting[place - 1];
            waiting[place] = {gap, child};
        });
    }
}

}  // namespace geom
