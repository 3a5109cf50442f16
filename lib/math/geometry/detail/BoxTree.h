#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <vector>

#include "math/geometry/Box.h"

namespace geom {

// Where a search looks: in a box, and of slanting edges only near the line through their ends, which spares the search
// most of their box.
struct Strip {
    Box m_Box;
    Point m_Start;
    Vector m_Way;  // along the line; null for the box alone
    Unit m_Width;  // on both sides of the line

    Strip(const Box& box) : m_Box(box) {}
    Strip(const Box& box, Point start, Vector way, Unit width)
        : m_Box(box), m_Start(start), m_Way(way), m_Width(width) {}
    Strip GetExpanded(Unit amount) const { return {m_Box.GetExpanded(amount), m_Start, m_Way, m_Width + amount}; }
};

// A fixed set of boxes, found by box in log n + hits. The boxes lie sorted along a Hilbert curve, or as they came when
// each touches the next, as those of a chain do; eight make a node. Each level stands behind the one below it in one
// flat array.
class BoxTree {
public:
    BoxTree() = default;
    explicit BoxTree(std::span<const Box> boxes) : BoxTree(boxes.size(), [&](size_t i) { return boxes[i]; }) {}
    template <class F>
    BoxTree(size_t count, F getBox) {  // getBox(index)
        m_Extents.reserve(count + count / (k_NodeSize - 1) + k_MaxLevels);
        for (size_t i = 0; i < count; ++i) m_Extents.emplace_back(getBox(i));
        Build();
    }

    // Calls hit(index) for each box that meets the strip, borders included, in no order. Empty boxes meet nothing.
    template <class F>
    void Search(const Strip& strip, F hit) const;

    // Calls hit(index) for the boxes no farther than `bound` from the strip, roughly the nearer ones first. `bound` is
    // looked at again at every step: whoever seeks the nearest lowers it in `hit`, below 0 to end the search.
    template <class F>
    void SearchNearest(const Strip& strip, const Unit& bound, F hit) const {
        SearchPairs(Sought(strip), bound, [&](size_t i, size_t) { hit(i); });
    }
    // The same for the pairs of a box here and one of another tree: hit(index, index of the other).
    template <class F>
    void SearchNearestPairs(const BoxTree& other, const Unit& bound, F hit) const {
        SearchPairs(other, bound, hit);
    }

    // The indexes as the boxes lie: neighbours in space are neighbours here.
    std::span<const uint32_t> GetOrder() const { return m_Order; }

private:
    struct Extent {  // plain numbers: an empty box reaches from +infinity to -infinity and so meets nothing
        double left, bottom, right, top;
        Extent();
        Extent(double x1, double y1, double x2, double y2) : left(x1), bottom(y1), right(x2), top(y2) {}
        explicit Extent(const Box& box);
        void Add(const Extent& e);
        bool Meets(const Extent& e) const;
        double GetSize() const { return right - left + top - bottom; }
        double GetSquaredGap(const Extent& e) const;
    };
    struct Node {
        uint32_t level, position;  // counted within the level; level 0 holds the boxes themselves
        Node operator*() const { return *this; }
        Node& operator++() { return ++position, *this; }
        bool operator!=(Node n) const { return position != n.position; }
    };
    struct Children {  // one after the other on their level
        Node m_First, m_End;
        Node begin() const { return m_First; }
        Node end() const { return m_End; }
    };
    static constexpr uint32_t k_NodeSize = 8;
    static constexpr uint32_t k_MaxLevels = 12;  // that 32 bits can number

    // What a search seeks, which also stands for a tree of one box.
    class Sought {
    public:
        explicit Sought(const Strip& strip);
        bool Meets(const Extent& e) const { return m_Extent.Meets(e) && (!m_IsNarrow || GetOffset(e) <= 0); }
        double GetSquaredGap(Node, const Extent& e) const;

        bool IsEmpty() const { return false; }
        const Extent& At(Node) const { return m_Extent; }
        Node GetRoot() const { return {0, 0}; }
        size_t GetIndex(Node) const { return 0; }
        Children GetChildren(Node) const { return {}; }

    private:
        double GetOffset(const Extent& e) const;  // how far it lies aside of the strip

        Extent m_Extent;
        Point m_Start;
        Vector m_Normal;
        double m_Width;
        bool m_IsNarrow;
    };

    const Extent& At(Node n) const { return m_Extents[m_Levels[n.level] + n.position]; }
    Node GetRoot() const { return {static_cast<uint32_t>(m_Levels.size()) - 2, 0}; }
    void Build();
    void Sort();
    bool IsEmpty() const { return m_Order.empty(); }
    size_t GetIndex(Node leaf) const { return m_Order[leaf.position]; }
    double GetSquaredGap(Node n, const Extent& e) const { return At(n).GetSquaredGap(e); }
    Children GetChildren(Node n) const;
    template <class Other, class F>
    void SearchPairs(const Other& other, const Unit& bound, F hit) const;

    std::vector<uint32_t> m_Order;
    std::vector<Extent> m_Extents;
    std::vector<uint32_t> m_Levels;  // where each level starts in the extents, and the end of the last; none when empty
};

inline bool BoxTree::Extent::Meets(const Extent& e) const {
    return left <= e.right && e.left <= right && bottom <= e.top && e.bottom <= top;
}

inline double BoxTree::Extent::GetSquaredGap(const Extent& e) const {
    const double dx = std::max(0.0, std::max(left - e.right, e.left - right));
    const double dy = std::max(0.0, std::max(bottom - e.top, e.bottom - top));
    return dx * dx + dy * dy;
}

inline double BoxTree::Sought::GetOffset(const Extent& e) const {
    const double width = e.right - e.left, height = e.top - e.bottom;
    const Vector toMiddle(e.left + width / 2 - m_Start.m_X, e.bottom + height / 2 - m_Start.m_Y);
    const double x = std::abs(m_Normal.m_X), y = std::abs(m_Normal.m_Y);
    // Rounding must not lose what is just near enough.
    const double blur = (std::abs(toMiddle.m_X) + std::abs(toMiddle.m_Y)) * 0x1p-48;
    return std::abs(m_Normal.GetScalarProductWith(toMiddle).ToDouble()) - (x * width + y * height) / 2 - m_Width - blur;
}

inline double BoxTree::Sought::GetSquaredGap(Node, const Extent& e) const {
    const double gap = m_Extent.GetSquaredGap(e);
    if (!m_IsNarrow) return gap;
    const double offset = GetOffset(e);
    return offset > 0 ? std::max(gap, offset * offset) : gap;
}

inline BoxTree::Children BoxTree::GetChildren(Node n) const {
    const uint32_t count = m_Levels[n.level] - m_Levels[n.level - 1], first = n.position * k_NodeSize;
    return {{n.level - 1, first}, {n.level - 1, std::min(first + k_NodeSize, count)}};
}

template <class F>
void BoxTree::Search(const Strip& strip, F hit) const {
    if (m_Order.empty()) return;
    const Sought sought(strip);
    Node waiting[k_NodeSize * k_MaxLevels];  // a node leaves at most seven siblings waiting on each level
    int count = 0;
    if (sought.Meets(At(GetRoot()))) waiting[count++] = GetRoot();
    while (count > 0) {
        const Node n = waiting[--count];
        if (n.level == 0)
            hit(GetIndex(n));
        else
            for (const Node child : GetChildren(n))
                if (sought.Meets(At(child))) waiting[count++] = child;
    }
}

template <class Other, class F>
void BoxTree::SearchPairs(const Other& other, const Unit& bound, F hit) const {
    if (IsEmpty() || other.IsEmpty()) return;
    struct Pair {
        double gap;  // squared
        Node one, two;
    };
    const auto isNear = [&](double gap) { return gap <= bound.ToDouble() * bound.ToDouble(); };
    Pair waiting[k_NodeSize * 2 * k_MaxLevels];
    int count = 0;
    waiting[count++] = {other.GetSquaredGap(other.GetRoot(), At(GetRoot())), GetRoot(), other.GetRoot()};
    while (count > 0 && bound >= k_NullUnit) {
        const Pair pair = waiting[--count];
        const auto [gap, one, two] = pair;
        if (!isNear(gap)) continue;
        if (one.level == 0 && two.level == 0) {
            hit(GetIndex(one), other.GetIndex(two));
            continue;
        }
        // The children of the larger one, the nearest last, since the last is taken first.
        const bool isFirstOpened = two.level == 0 || (one.level > 0 && At(one).GetSize() > other.At(two).GetSize());
        const int first = count;
        for (Node child : isFirstOpened ? GetChildren(one) : other.GetChildren(two)) {
            Pair next = pair;
            (isFirstOpened ? next.one : next.two) = child;
            next.gap = other.GetSquaredGap(next.two, At(next.one));
            if (!isNear(next.gap)) continue;
            int place = count++;
            for (; place > first && waiting[place - 1].gap < next.gap; --place) waiting[place] = waiting[place - 1];
            waiting[place] = next;
        }
    }
}

}  // namespace geom
