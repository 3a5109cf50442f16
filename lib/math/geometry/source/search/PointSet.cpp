/*
 * Finds points that lie close together, merges them, and looks up the nearest point or arc end.
 * Closeness within a fixed distance is answered by a hash grid, which the merging and the
 * clustering functions fill and query as they go. Searches for the nearest item instead keep a
 * bound that shrinks with each better find. Ties are settled by index or by the order of the
 * points, so that results don't depend on the order in which a tree or hash table delivers its
 * entries.
 */
#include "math/geometry/PointSet.h"

#include <cmath>
#include <cstdint>
#include <limits>
#include <tuple>
#include <unordered_map>

#include "math/geometry/Results.h"
#include "math/geometry/detail/BoxTree.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Point"};

// Close points

namespace {

// Points in cells as wide as the distance that counts as close. So all points close to a given one lie in its cell or
// in a neighbour of that cell.
class PointGrid {
public:
    explicit PointGrid(Unit distance, std::span<const Point> expected) : m_Square(distance.GetSquare()) {
        Unit width = distance;  // no narrower than rounding, or the numbers of the cells would overflow
        for (const Point& p : expected) width = std::max(width, p.GetEpsilon());
        m_CellWidth = width.ToDouble();
    }

    const std::vector<Point>& GetPoints() const { return m_Points; }

    void Add(Point p) {
        // The size before push_back is the index of the new point, so the entry has to be made
        // first.
        m_Cells.emplace(GetCell(p, 0, 0), m_Points.size());
        m_Points.push_back(p);
    }

    void Move(size_t index, Point to) {
        // The old cell is computed from the stored position, so that position may change only at
        // the end. Other points can share the cell, hence the search for the entry with this
        // index.
        const auto [first, last] = m_Cells.equal_range(GetCell(m_Points[index], 0, 0));
        m_Cells.erase(std::find_if(first, last, [index](const auto& entry) { return entry.second == index; }));
        m_Cells.emplace(GetCell(to, 0, 0), index);
        m_Points[index] = to;
    }

    // The indexes of the points close to `p`, in their order.
    std::span<const size_t> FindClose(Point p) {
        // The buffer is used again for each query, so a returned span holds only until the next
        // call.
        m_Found.clear();
        for (int dx = -1; dx <= 1; ++dx)
            for (int dy = -1; dy <= 1; ++dy) {
                const auto [first, last] = m_Cells.equal_range(GetCell(p, dx, dy));
                for (auto i = first; i != last; ++i)
                    if (m_Points[i->second].GetDistanceSquareTo(p) <= m_Square) m_Found.push_back(i->second);
            }
        // The hash table yields entries in no useful order. Sorting makes the first entry the
        // point added earliest, which MergeClosePoints_G relies on.
        std::sort(m_Found.begin(), m_Found.end());
        return m_Found;
    }

private:
    // A number for the cell of `p`, or for one beside it. Cells may share a number, since distances are checked, too.
    std::uint64_t GetCell(Point p, int dx, int dy) const {
        // Rounding down keeps all cells equally wide: -0.5 belongs to cell -1, where cutting off
        // the fraction would put it into cell 0. The sum below is unsigned, so it may wrap around.
        const auto count = [this](double x, int d) {
            return static_cast<std::uint64_t>(static_cast<std::int64_t>(std::floor(x / m_CellWidth)) + d);
        };
        return count(p.m_X, dx) * 0x9E3779B97F4A7C15u + count(p.m_Y, dy);
    }

    std::vector<Point> m_Points;
    std::unordered_multimap<std::uint64_t, size_t> m_Cells;
    std::vector<size_t> m_Found;
    Area m_Square;
    double m_CellWidth;
};

// Collects the middles of close pairs, and joins middles that are close to each other.
class Clusters {
public:
    Clusters(Unit distance, std::span<const Point> points) : m_Centers(distance, points) {}

    void AddPair(Point p, Point q) {
        const Point middle = p.GetMidPoint(q);
        const std::span<const size_t> close = m_Centers.FindClose(middle);
        // Every close center moves halfway to the new middle: for a middle at 1, a center at 2
        // goes to 1.5. Move leaves the list of found indexes alone, so the span stays valid in
        // this loop.
        for (const size_t i : close) m_Centers.Move(i, m_Centers.GetPoints()[i].GetMidPoint(middle));
        if (close.empty()) m_Centers.Add(middle);
    }
    const std::vector<Point>& GetCenters() const { return m_Centers.GetPoints(); }

private:
    PointGrid m_Centers;
};

}  // namespace

std::vector<Point> MergeClosePoints_G(std::vector<Point> points, Unit distance) {
    // Merging moves points and may bring them close to others, so passes repeat until one no
    // longer lowers the count. With distance 1, the points 0, 1.2 and 1 on a line first become 0.5
    // and 1.2, then 0.85. Starting one above the size ensures a first pass.
    for (size_t before = points.size() + 1; points.size() < before;) {
        before = points.size();
        PointGrid merged(distance, points);
        for (const Point& p : points) {
            // Only the earliest close point takes part in the merge. The midpoint gives both the
            // same weight, however many points have gone into the stored one, so the result
            // depends on the order of the input.
            const std::span<const size_t> close = merged.FindClose(p);
            if (close.empty())
                merged.Add(p);
            else
                merged.Move(close.front(), merged.GetPoints()[close.front()].GetMidPoint(p));
        }
        points = merged.GetPoints();
    }
    return points;
}

std::vector<Point> GetClosePointClusters_G(const std::vector<Point>& points, Unit distance) {
    PointGrid grid(distance, points);
    for (const Point& p : points) grid.Add(p);
    Clusters clusters(distance, points);
    // Each point also finds itself, and each pair turns up from both ends. The test i < j drops
    // the former and keeps one of the latter.
    for (size_t i = 0; i < points.size(); ++i)
        for (const size_t j : grid.FindClose(points[i]))
            if (i < j) clusters.AddPair(points[i], points[j]);
    Assert(points.empty() || clusters.GetCenters().size() < points.size(), "ret.size() < pts.size()");
    return clusters.GetCenters();
}

std::vector<Point> GetClosePointClustersBetween_G(const std::vector<Point>& points, const std::vector<Point>& others,
                                                  Unit distance) {
    std::vector<Point> all = points;
    all.insert(all.end(), others.begin(), others.end());
    // The cells must be wide enough for the rounding of both sets, although only `others` goes
    // into the grid. Hence j is an index into `others`.
    PointGrid grid(distance, all);
    for (const Point& p : others) grid.Add(p);
    Clusters clusters(distance, all);
    for (const Point& p : points)
        for (const size_t j : grid.FindClose(p)) clusters.AddPair(p, others[j]);
    return clusters.GetCenters();
}

std::pair<Point, Point> GetClosestPair_G(const std::vector<Point>& points, const std::vector<Point>& others) {
    std::vector<Box> boxes;
    for (const Point& p : others) boxes.push_back(p.GetBBox());
    const BoxTree tree(boxes);
    // Comparing whole tuples settles equal distances by the smaller i, then the smaller j.
    std::tuple<Area, size_t, size_t> nearest{k_InfiniteArea, 0, 0};
    Unit bound = k_InfiniteUnit;
    for (size_t i = 0; i < points.size(); ++i)
        tree.SearchNearest(points[i].GetBBox(), bound, [&](size_t j) {
            nearest = std::min(nearest, {points[i].GetDistanceSquareTo(others[j]), i, j});
            // The small surplus makes up for rounding in the root. Otherwise the bound could fall
            // below the true distance and shut out an equally near pair with smaller indexes.
            bound = std::get<Area>(nearest).GetSqrt() * (1 + 0x1p-50);
        });
    // Without this the indexes, still 0, would reach into an empty vector.
    if (points.empty() || others.empty()) return {};
    return {points[std::get<1>(nearest)], others[std::get<2>(nearest)]};
}

// The nearest point

namespace {

class NearestPoint {
public:
    NearestPoint(Point from, Unit bound) : m_From(from), m_Bound(bound) {}

    void Add(Point p) {
        const Unit distance = (p - m_From).GetLength();
        // A first point exactly at the bound is accepted. After that, an equal distance wins only
        // with a lesser point.
        if (distance > m_Bound || (m_Found.m_Success && distance == m_Bound && !(p < m_Found.m_Value))) return;
        m_Found = {true, p};
        m_Bound = distance;
    }
    // Returned by reference, so that whoever holds it sees the bound shrink with each Add.
    const Unit& GetBound() const { return m_Bound; }
    SuccessValue_T<Point> GetFound() const { return m_Found; }

private:
    Point m_From;
    Unit m_Bound;
    SuccessValue_T<Point> m_Found;
};

}  // namespace

SuccessValue_T<Point> Point::GetNearestPoint(std::span<const Point> points, Unit d) const {
    NearestPoint nearest(*this, d);
    for (const Point& p : points) nearest.Add(p);
    return nearest.GetFound();
}

SuccessValue_T<Point> Point::GetNearestPoint(const PointTree& points, Unit d) const {
    NearestPoint nearest(*this, d);
    ForEachWithin_T(points, GetBBox(), nearest.GetBound(), [&](const Point& p) { nearest.Add(p); });
    return nearest.GetFound();
}

SuccessValue_T<Point> Point::GetNearestArcEndPoint(const EdgeTree& arcs, Unit d) const {
    // The best so far: the distance of the arc, that of its end, and the end.
    std::tuple<Unit, Unit, Point> nearest{k_InfiniteUnit, k_InfiniteUnit, *this};
    Unit bound = d;
    ForEachWithin_T(arcs, GetBBox(), bound, [&](const Arc& arc) {
        const Point end = std::min(arc.GetStart(), arc.GetEnd(), [this](Point p, Point q) {
            return std::tuple(GetDistance(p), p) < std::tuple(GetDistance(q), q);
        });
        // The limit applies to the nearer end, not to the arc: with d = 5, an arc passing at 1
        // whose ends are both 6 away is skipped.
        if (GetDistance(end) > d) return;
        // The distance of the arc ranks before that of its end. An arc at 1 with its end at 4
        // beats an arc at 2 with its end at 2.
        nearest = std::min(nearest, {arc.GetDistance(*this), GetDistance(end), end});
        bound = std::min(bound, std::get<0>(nearest));
    });
    // If nothing was found, the value is this point itself and the success flag is false.
    return {std::get<0>(nearest) < k_InfiniteUnit, std::get<Point>(nearest)};
}

// Trees

template <class T>
static RangeAvlTree<T, IteratorFilter> MakeTree_F(const std::vector<T>& items) {
    std::vector<Box> boxes;
    boxes.reserve(items.size());
    for (const T& item : items) boxes.push_back(item.GetBBox());
    // The index serves only to put the items in order before they go into the tree, and is then
    // dropped.
    const BoxTree index(boxes);
    std::vector<T> ordered;
    ordered.reserve(items.size());
    for (const size_t i : index.GetOrder()) ordered.push_back(items[i]);
    return RangeAvlTree<T, IteratorFilter>(ordered);
}

PointTree MakePointTree_G(const std::vector<Point>& points) { return MakeTree_F(points); }
EdgeTree MakeEdgeTree_G(const std::vector<Arc>& arcs) { return MakeTree_F(arcs); }

EdgeTree::Iterator FindArcWithEndPoint_G(const EdgeTree& arcs, const Point& p, Unit distance) {
    // The filter only preselects by boxes. An arc may pass through this box with its ends far
    // away, so each candidate is tested, too. If none fits, the iterator returned is at its end.
    EdgeTree::Iterator i = arcs.begin({base::k_SkipOutside, p.GetBBox().GetExpanded(distance)});
    while (!i.IsAtEnd() && !i->IsEndPoint(p, distance)) ++i;
    return i;
}

}  // namespace geom
