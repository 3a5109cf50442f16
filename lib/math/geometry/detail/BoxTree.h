#pragma once

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <type_traits>
#include <vector>

#include "containers/ScratchTable.h"
#include "math/geometry/Box.h"
#include "plinth/LargePages.h"

namespace geom {

// Where a search looks: in a box and, for a slanting edge, only near the line through its ends. That spares the search
// most of the edge's box.
struct Strip {
    Box m_Box;
    Point m_Start;
    Vector m_Way;  // along the line; null when only the box counts
    Unit m_Width;  // on both sides of the line

    Strip(const Box& box) : m_Box(box) {}
    Strip(const Box& box, Point start, Vector way, Unit width)
        : m_Box(box), m_Start(start), m_Way(way), m_Width(width) {}
    Strip GetExpanded(Unit amount) const { return {m_Box.GetExpanded(amount), m_Start, m_Way, m_Width + amount}; }
};

// How near to `p` a box must be to matter when the best item so far is at `distance`. This is a little more than
// `distance`, so that rounding loses no item that is equally near.
inline Unit GetReach_G(Point p, Unit distance) {
    return distance + (std::abs(p.m_X) + std::abs(p.m_Y) + distance.ToDouble()) * 0x1p-50;
}

// A box with its corners cut off at 45 degrees. The boxes of long slanting edges side by side all meet, but their
// octagons don't.
struct Octagon {
    Box m_Box;
    Box m_Slanted;  // x + y in place of x, x - y in place of y

    // The octagon round a straight stretch, and the one round a piece of up to half a circle with its signed height.
    Octagon(Point p, Point q) : m_Box(p, q), m_Slanted(GetSlanted(p), GetSlanted(q)) {}
    Octagon(Point start, Point end, Unit height);
    explicit Octagon(const Box& box);
    Octagon(const Box& box, std::span<const Arc> edges);  // round a sequence that has this box

    Octagon GetExpanded(Unit amount) const;

    static Point GetSlanted(Point p) { return {p.m_X + p.m_Y, p.m_X - p.m_Y}; }
};

// A fixed set of boxes. A search for those that meet a given box takes log n + hits steps. The boxes are sorted along a
// Hilbert curve, unless there are few or each touches the next, as the boxes of a chain do. Eight boxes make a node.
// All levels lie in one flat array, each after the level below it.
class BoxTree {
public:
    BoxTree() = default;
    explicit BoxTree(std::span<const Box> boxes) : BoxTree(boxes.size(), [&](size_t i) { return boxes[i]; }) {}
    template <class F>
    BoxTree(size_t count, F getBox);  // getBox(index): a box, or an octagon, which some searches use

    // Calls hit(index) for each box that meets the strip, borders included, in no particular order. Empty boxes meet
    // nothing.
    template <class F>
    void Search(const Strip& strip, F hit) const {
        SearchWhile(
            strip, [](Node) { return true; }, [&](size_t i) { return hit(i), true; });
    }
    // Whether any box meets the strip.
    bool IsMet(const Strip& strip) const {
        return !SearchWhile(
            strip, [](Node) { return true; }, [](size_t) { return false; });
    }
    // Like `Search`, but for the octagons that hold a point.
    template <class F>
    void SearchOctagons(Point p, F hit) const {
        const Point q = Octagon::GetSlanted(p);
        const auto holds = [&](Node n) { return m_Slanted[GetPlace(n)].Meets({q.m_X, q.m_Y, q.m_X, q.m_Y}); };
        SearchWhile(Box(p, p), holds, [&](size_t i) { return hit(i), true; });
    }
    // Like `Search`, but passes over boxes that lie in a disc for which isClear(center, radius) is true.
    template <class Clear, class F>
    void SearchBut(const Strip& strip, Clear isClear, F hit) const {
        const auto mayMatter = [&](Node n) {
            const Extent& e = At(n);
            return !isClear(Point(e.left, e.bottom).GetMidPoint({e.right, e.top}), e.GetSize() / 2);
        };
        SearchWhile(strip, mayMatter, [&](size_t i) { return hit(i), true; });
    }

    // Calls hit(index) for the boxes no farther than `bound` from the strip, roughly the nearer ones first. `bound` is
    // read again at every step, so `hit` may lower it to find the nearest box. A bound below 0 ends the search.
    template <class F>
    void SearchNearest(const Strip& strip, const Unit& bound, F hit) const {
        SearchPairs(Sought(strip), bound, [&](size_t i, size_t) { hit(i); });
    }
    // The same for the pairs of a box here and one of another tree: hit(index, index of the other).
    template <class F>
    void SearchNearestPairs(const BoxTree& other, const Unit& bound, F hit) const {
        SearchPairs(other, bound, hit);
    }

    // Calls hit(index, other index) once for every two boxes that are no farther than `reach` apart on each axis, in no
    // particular order. Stops and returns false as soon as `hit` returns false.
    template <class F>
    bool ForEachPair(Unit reach, F hit) const {
        return m_Order.size() < 2 || WalkPairs(GetRoot(), GetRoot(), reach.ToDouble(), hit);
    }
    // The same for octagons that need no tree for other searches, but without a way to stop early. For a few octagons
    // no tree is made.
    template <class G, class F>
    static void ForEachPairOf(size_t count, G getOctagon, Unit reach, F hit);

    // Calls hit(index) for each box that meets `box`, and pass(first, last) for runs of boxes to the right of `box`.
    // Together the runs hold all boxes straight to its right. When the boxes have kept their order, a run may also hold
    // boxes that lie higher or lower.
    template <class F, class G>
    void SearchToRight(const Box& box, F hit, G pass) const;

    // The indexes in the order of the tree, where neighbours in space are mostly neighbours, too.
    std::span<const uint32_t> GetOrder() const { return m_Order; }

private:
    struct Extent {  // plain numbers: an empty box reaches from +infinity to -infinity and so meets nothing
        double left, bottom, right, top;
        Extent() : Extent(k_Infinity, k_Infinity, -k_Infinity, -k_Infinity) {}
        Extent(double x1, double y1, double x2, double y2) : left(x1), bottom(y1), right(x2), top(y2) {}
        explicit Extent(const Box& b)
            : Extent(b.IsEmpty() ? Extent() : Extent(b.GetMinX(), b.GetMinY(), b.GetMaxX(), b.GetMaxY())) {}
        void Add(const Extent& e);
        Extent GetExpanded(double by) const { return {left - by, bottom - by, right + by, top + by}; }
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
    static constexpr double k_Infinity = std::numeric_limits<double>::infinity();
    static constexpr uint32_t k_NodeSize = 8;
    static constexpr uint32_t k_MaxLevels = 12;  // enough for all boxes that 32 bits can number

    // What a search looks for. `SearchPairs` treats it as a tree of one box.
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
        double GetOffset(const Extent& e) const;  // how far the extent lies beside the strip

        Extent m_Extent;
        Point m_Start;
        Vector m_Normal;
        double m_Width;
        double m_Size;  // of the coordinates, which tells how far they may be rounded
        bool m_IsNarrow;
    };

    uint32_t GetPlace(Node n) const { return m_Levels[n.level] + n.position; }
    const Extent& At(Node n) const { return m_Extents[GetPlace(n)]; }
    Node GetRoot() const { return {m_Height, 0}; }
    void Build();
    void Sort();
    bool IsEmpty() const { return m_Order.empty(); }
    size_t GetIndex(Node leaf) const { return m_Order[leaf.position]; }
    double GetSquaredGap(Node n, const Extent& e) const { return At(n).GetSquaredGap(e); }
    Children GetChildren(Node n) const;
    template <class Filter, class F>
    bool SearchWhile(const Strip& strip, Filter passes, F hit) const;
    template <class Other, class F>
    void SearchPairs(const Other& other, const Unit& bound, F hit) const;
    unsigned FindNear(Children children, Node n, double reach) const;  // a bit for each child, the lowest for the first
    template <class F>
    bool WalkPairs(Node one, Node two, double reach, F& hit) const;

    std::vector<uint32_t> m_Order;
    std::vector<Extent> m_Extents;
    std::vector<Extent> m_Slanted;            // like the extents; empty unless the boxes are octagons
    uint32_t m_Levels[k_MaxLevels + 1] = {};  // where each level starts in the extents, and the end of the last
    uint32_t m_Height = 0;                    // the level of the root
    bool m_IsSorted = false;
};

template <class F>
BoxTree::BoxTree(size_t count, F getBox) {
    if (count == 0) return;
    memory::Reserve(m_Extents, count + count / (k_NodeSize - 1) + k_MaxLevels);
    if constexpr (std::is_same_v<decltype(getBox(0)), Octagon>) {
        memory::Reserve(m_Slanted, m_Extents.capacity());
        for (size_t i = 0; i < count; ++i) {
            const Octagon octagon = getBox(i);
            m_Extents.emplace_back(octagon.m_Box);
            m_Slanted.emplace_back(octagon.m_Slanted);
        }
    } else {
        for (size_t i = 0; i < count; ++i) m_Extents.emplace_back(getBox(i));
    }
    Build();
}

inline bool BoxTree::Extent::Meets(const Extent& e) const {
    // All four comparisons are made without a branch, since it can't be foreseen which of them fails.
    return (left <= e.right) & (e.left <= right) & (bottom <= e.top) & (e.bottom <= top);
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
    // The blur keeps rounding from losing boxes that are just near enough.
    const double blur = (std::abs(toMiddle.m_X) + std::abs(toMiddle.m_Y) + m_Size) * 0x1p-48;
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

template <class Filter, class F>
bool BoxTree::SearchWhile(const Strip& strip, Filter passes, F hit) const {
    if (m_Order.empty()) return true;
    const Sought sought(strip);
    Node waiting[k_NodeSize * k_MaxLevels];  // a node leaves at most seven siblings waiting on each level
    int count = 0;
    if (sought.Meets(At(GetRoot())) && passes(GetRoot())) waiting[count++] = GetRoot();
    while (count > 0) {
        const Node n = waiting[--count];
        if (n.level > 0) {
            for (const Node child : GetChildren(n))
                if (sought.Meets(At(child)) && passes(child)) waiting[count++] = child;
        } else if (!hit(GetIndex(n))) {
            return false;
        }
    }
    return true;
}

template <class F, class G>
void BoxTree::SearchToRight(const Box& box, F hit, G pass) const {
    if (m_Order.empty()) return;
    const Extent sought(box), ray(sought.left, sought.bottom, k_Infinity, sought.top);
    Node waiting[k_NodeSize * k_MaxLevels];
    int count = 0;
    const auto look = [&](Node n) {
        if (!ray.Meets(At(n))) return;
        const bool isPassed = At(n).left > sought.right;
        if (n.level == 0) return isPassed ? pass(GetIndex(n), GetIndex(n)) : hit(GetIndex(n));
        if (!isPassed || m_IsSorted) return void(waiting[count++] = n);
        const size_t size = size_t{1} << (std::countr_zero(k_NodeSize) * n.level), first = n.position * size;
        pass(first, std::min(first + size, m_Order.size()) - 1);
    };
    look(GetRoot());
    while (count > 0)
        for (const Node child : GetChildren(waiting[--count])) look(child);
}

inline unsigned BoxTree::FindNear(Children children, Node n, double reach) const {
    const uint32_t first = GetPlace(children.m_First), count = children.m_End.position - children.m_First.position;
    const Extent sought = At(n).GetExpanded(reach);
    unsigned near = 0;
    for (uint32_t i = 0; i < count; ++i) near |= unsigned{sought.Meets(m_Extents[first + i])} << i;
    if (near == 0 || m_Slanted.empty()) return near;
    const Extent slanted = m_Slanted[GetPlace(n)].GetExpanded(2 * reach);
    for (unsigned rest = near; rest != 0; rest &= rest - 1) {
        const int i = std::countr_zero(rest);
        near ^= unsigned{!slanted.Meets(m_Slanted[first + i])} << i;
    }
    return near;
}

template <class G, class F>
void BoxTree::ForEachPairOf(size_t count, G getOctagon, Unit reach, F hit) {
    constexpr size_t k_Few = 3 * k_NodeSize;
    if (count > k_Few) {
        BoxTree(count, getOctagon).ForEachPair(reach, [&](size_t i, size_t j) { return hit(i, j), true; });
        return;
    }
    ScratchTable<std::pair<Extent, Extent>, k_Few> earlier;
    for (size_t j = 0; j < count; ++j) {
        const Octagon octagon = getOctagon(j);
        const Extent box(octagon.m_Box), slanted(octagon.m_Slanted);
        const Extent near = box.GetExpanded(reach.ToDouble()), nearSlanted = slanted.GetExpanded(2 * reach.ToDouble());
        for (size_t i = 0; i < j; ++i)
            if (near.Meets(earlier[i].first) && nearSlanted.Meets(earlier[i].second)) hit(i, j);
        earlier.emplace_back(box, slanted);
    }
}

// Calls `hit` for the pairs below two nodes of one level, which may be the same node.
template <class F>
bool BoxTree::WalkPairs(Node one, Node two, double reach, F& hit) const {
    const bool isSame = one.position == two.position;
    const Children ones = GetChildren(one);
    Children twos = GetChildren(two);
    const uint32_t level = one.level - 1;
    unsigned mine = isSame ? (1u << (ones.m_End.position - ones.m_First.position)) - 1 : FindNear(ones, two, reach);
    for (; mine != 0; mine &= mine - 1) {
        const Node p{level, ones.m_First.position + std::countr_zero(mine)};
        if (isSame) twos.m_First.position = p.position + (level == 0);
        for (unsigned near = FindNear(twos, p, reach); near != 0; near &= near - 1) {
            const Node q{level, twos.m_First.position + std::countr_zero(near)};
            if (!(level == 0 ? hit(GetIndex(p), GetIndex(q)) : WalkPairs(p, q, reach, hit))) return false;
        }
    }
    return true;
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
        // Replaces the larger node by its children. The nearest child goes last, since the last pair is taken first.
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
