// Joins many polygons into one by bridges without width. The next polygon to be joined is always the one nearest to
// those that are joined already.

#include <algorithm>
#include <numeric>
#include <optional>
#include <queue>
#include <tuple>

#include "math/geometry/ArcList.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

namespace {

// The polygons that are not joined yet, found by their distance from an edge.
class Waiting {
public:
    explicit Waiting(std::span<const Polygon> polygons) : m_Polygons(polygons), m_IsGone(polygons.size()) {
        for (size_t i = 0; i < polygons.size(); ++i) m_IsGone[i] = polygons[i].empty();
        m_Count = static_cast<size_t>(std::count(m_IsGone.begin(), m_IsGone.end(), false));
        Index();
    }
    bool empty() const { return m_Count == 0; }
    bool Has(size_t polygon) const { return !m_IsGone[polygon]; }
    void Remove(size_t polygon) {
        m_IsGone[polygon] = true;
        --m_Count;
    }

    // The way to the nearest polygon, and the polygon's number. Among equal ways, the polygon with the lowest number
    // counts.
    std::pair<DistanceSegment, size_t> FindNearest(const Arc& edge) {
        constexpr size_t k_MissesWorthATree = 16;  // for each polygon in the tree
        if (m_Misses > k_MissesWorthATree * m_Count) Index();
        std::pair nearest(DistanceSegment(), m_Polygons.size());
        m_Tree.SearchNearest(Edge(edge).GetStrip(), nearest.first.m_Length, [&](size_t entry) {
            const size_t i = m_Entries[entry];
            if (m_IsGone[i])
                ++m_Misses;
            else
                nearest =
                    std::min(nearest, {edge.GetDistanceSegment(m_Polygons[i].GetPolyArc(), DistanceSegment()), i});
        });
        return nearest;
    }

private:
    void Index() {
        if (m_Entries.empty()) {
            m_Entries.resize(m_Polygons.size());
            std::iota(m_Entries.begin(), m_Entries.end(), size_t(0));
        }
        std::erase_if(m_Entries, [&](size_t i) { return m_IsGone[i]; });
        // The boxes are a little larger, so that rounding hides none of several equally near polygons.
        m_Tree = BoxTree(m_Entries.size(), [&](size_t entry) {
            const Polygon& polygon = m_Polygons[m_Entries[entry]];
            return polygon.GetBBox().GetExpanded(polygon.GetEpsilon());
        });
        m_Misses = 0;
    }

    std::span<const Polygon> m_Polygons;
    std::vector<bool> m_IsGone;
    size_t m_Count;
    std::vector<size_t> m_Entries;  // the polygons in the tree, some of which may have been joined since
    BoxTree m_Tree;
    size_t m_Misses = 0;
};

// The edges of a closed chain from one of its points all the way round to that point. A vertex within the epsilon is
// used in place of the point.
std::vector<Arc> GetEdgesFrom_F(const PolyArc& chain, Point p, Unit epsilon) {
    std::vector<Arc> edges(chain.GetEdges().begin(), chain.GetEdges().end());
    const auto vertex = std::ranges::find_if(edges, [&](const Arc& e) { return e.GetStart().IsEqualTo(p, epsilon); });
    if (vertex != edges.end()) {
        std::rotate(edges.begin(), vertex, edges.end());
        return edges;
    }
    const auto holder = edges.begin() + static_cast<ptrdiff_t>(chain.GetNearestEdge(p).GetPosition());
    std::rotate(edges.begin(), holder, edges.end());
    std::vector<Arc> from;
    AppendPiece_G(from, edges.front(), p, edges.front().GetEnd());
    from.insert(from.end(), edges.begin() + 1, edges.end());
    AppendPiece_G(from, edges.front(), edges.front().GetStart(), p);
    return from;
}

// A border with detours. Each detour leaves an edge, crosses a bridge, runs round a polygon and comes back over the
// bridge. The edges of a detour may have detours in turn. All detours are put in their places at once, at the end.
class BridgedBorder {
public:
    // Holes lie to the left of the border and are run round clockwise; other polygons lie to its right.
    BridgedBorder(const Polygon& first, std::span<const Polygon> others, CwCcw direction)
        : m_Others(others), m_Direction(direction), m_Waiting(others), m_FirstCount(first.GetEdges().size()) {
        Box box = first.GetBBox();
        for (const Polygon& other : others) box |= other.GetBBox();
        m_Epsilon = box.GetEpsilon();
        for (const Arc& edge : first.GetEdges()) m_Stretches.push_back({edge});
        for (size_t i = 0; i < m_FirstCount; ++i) Offer(i);
        while (!m_Waiting.empty()) {
            const auto [way, polygon, from] = m_Offers.top();
            m_Offers.pop();
            if (polygon == others.size()) throw k_BadGeometry;  // some coordinates are no numbers
            if (m_Waiting.Has(polygon)) Join(from, way.m_Segment, polygon);
            Offer(from);
        }
    }

    std::vector<Arc> GetEdges() {
        struct Place {
            size_t stretch, end, detour = 0;  // the current stretch, the one to stop at, and the next detour
        };
        std::vector<Arc> edges;
        for (std::vector<Place> path{{0, m_FirstCount}}; !path.empty();) {
            Place& place = path.back();
            Stretch& stretch = m_Stretches[place.stretch];
            if (place.detour == 0) SortDetours(stretch);
            const Point from = place.detour == 0 ? stretch.edge.GetStart() : edges.back().GetEnd();
            if (place.detour < stretch.detours.size()) {
                const Detour detour = stretch.detours[place.detour++];
                if (const Point to = GetBridge(detour).GetStart(); to != from)
                    AppendPiece_G(edges, stretch.edge, from, to);
                path.push_back({detour.first, detour.end});
            } else {
                if (from == stretch.edge.GetStart() || from != stretch.edge.GetEnd())
                    AppendPiece_G(edges, stretch.edge, from, stretch.edge.GetEnd());
                place.detour = 0;
                if (++place.stretch == place.end) path.pop_back();
            }
        }
        return edges;
    }

private:
    struct Detour {
        size_t first, end;  // its stretches; the first and the last are the bridge
    };
    struct Stretch {
        Arc edge;
        std::optional<size_t> wayBack = {};  // only for a bridge: the stretch back over it
        bool isLast = false;                 // whether it is the last stretch of a detour
        std::vector<Detour> detours = {};
    };
    // The way, the number of the polygon to which it leads, and the number of the stretch where it starts.
    using Way = std::tuple<DistanceSegment, size_t, size_t>;

    const Arc& GetBridge(Detour detour) const { return m_Stretches[detour.first].edge; }
    // Whether `b` points to that side of `a` on which the polygons lie.
    bool IsBeside(Vector a, Vector b) const {
        return m_Direction == k_CW ? a.GetVectorProductWith(b) > k_NullArea : a.GetVectorProductWith(b) < k_NullArea;
    }

    void Offer(size_t stretch) {
        if (m_Waiting.empty()) return;
        const auto [way, polygon] = m_Waiting.FindNearest(m_Stretches[stretch].edge);
        m_Offers.emplace(way, polygon, stretch);
    }

    // The stretch and the point at which a way leaves the border. A bridge has two stretches, there and back: a way
    // from a bridge takes the one on its own side. A way from a vertex takes the edge that starts there.
    std::pair<size_t, Point> FindDeparture(size_t from, const Segment& way) const {
        if (const Stretch& s = m_Stretches[from];
            s.wayBack && !IsBeside(s.edge.GetEnd() - s.edge.GetStart(), Vector(way)))
            from = *s.wayBack;
        const Arc& edge = m_Stretches[from].edge;
        if (way.GetStart().IsEqualTo(edge.GetStart(), m_Epsilon)) return {from, edge.GetStart()};
        if (!way.GetStart().IsEqualTo(edge.GetEnd(), m_Epsilon)) return {from, way.GetStart()};
        return {m_Stretches[from].isLast ? from : from + 1 == m_FirstCount ? 0 : from + 1, edge.GetEnd()};
    }

    void Join(size_t from, const Segment& way, size_t polygon) {
        m_Waiting.Remove(polygon);
        std::vector<Arc> round = GetEdgesFrom_F(m_Others[polygon].GetPolyArc(), way.GetEnd(), m_Epsilon);
        if (m_Direction == k_CW) round = GetReversedArcs_G(round);
        const auto [left, start] = FindDeparture(from, way);
        const Arc bridge(start, round.front().GetStart());
        const size_t first = m_Stretches.size(), last = first + round.size() + 1;
        m_Stretches[left].detours.push_back({first, last + 1});
        m_Stretches.push_back({.edge = bridge, .wayBack = last});
        for (const Arc& edge : round) m_Stretches.push_back({edge});
        m_Stretches.push_back({.edge = bridge.GetReversed(), .isLast = true});
        for (size_t i = first; i < last; ++i) Offer(i);
    }

    // Sorts detours along the edge. Detours that start at the same point are sorted so that they don't cross.
    void SortDetours(Stretch& stretch) const {
        std::ranges::stable_sort(stretch.detours, [&](Detour a, Detour b) {
            const Point p = GetBridge(a).GetStart(), q = GetBridge(b).GetStart();
            if (p != q) return stretch.edge.IsBefore(p, q);
            return IsBeside(GetBridge(b).GetEnd() - q, GetBridge(a).GetEnd() - p);
        });
    }

    std::span<const Polygon> m_Others;
    CwCcw m_Direction;
    Waiting m_Waiting;
    size_t m_FirstCount;  // the first stretches are the edges of the first polygon
    Unit m_Epsilon;
    std::vector<Stretch> m_Stretches;
    // For each stretch, the way to the polygon that was nearest when this way was found. The shortest way is on top.
    std::priority_queue<Way, std::vector<Way>, std::greater<>> m_Offers;
};

Polygon JoinPolygonsByBridges_F(const Polygon& first, std::span<const Polygon> others, CwCcw direction) {
    if (first.empty() || others.empty()) return first;
    return Polygon(BridgedBorder(first, others, direction).GetEdges(), /*make_ccw=*/true);
}

// The parts of a region below and above the middle of one of its holes. About as many holes lie below this one as
// above, so that few cuts part many holes.
std::vector<PolygonWithHoles> CutThroughHole_F(const PolygonWithHoles& region) {
    const Box box = region.GetBBox();
    const Box around(box.GetCenter(), 1.1 * box.GetXRange().GetLength(), 1.1 * box.GetYRange().GetLength());
    std::vector<double> levels;
    for (const Polygon& hole : region.GetHoles().GetPolygons()) levels.push_back(hole.GetBBox().GetCenter().m_Y);
    const auto middle = levels.begin() + std::ssize(levels) / 2;
    std::ranges::nth_element(levels, middle);
    const double level = *middle;
    std::vector<PolygonWithHoles> parts;
    for (const double y : {around.GetMinY(), around.GetMaxY()}) {
        const Polygon half(Box(around.GetMinX(), y, around.GetMaxX(), level), 0);
        const PolygonWithHolesCollection within = region.Intersect(half, region.GetEpsilon());
        parts.insert(parts.end(), within.GetMembers().begin(), within.GetMembers().end());
    }
    return parts;
}

}  // namespace

Polygon PolygonWithHoles::GetKeyholePolygon() const {
    return JoinPolygonsByBridges_F(m_Polygon, m_Holes.GetPolygons(), k_CW);
}

Polygon PolygonWithHolesCollection::GetKeyholePolygon() const {
    std::vector<Polygon> polygons;
    for (const PolygonWithHoles& member : GetMembers())
        if (!member.empty()) polygons.push_back(member.GetKeyholePolygon());
    return polygons.empty() ? Polygon() : JoinPolygonsByBridges_F(polygons[0], std::span(polygons).subspan(1), k_CCW);
}

std::vector<Polygon> PolygonWithHoles::SplitIntoPolygons() const {
    return PolygonWithHolesCollection(*this).SplitIntoPolygons();
}

std::vector<Polygon> PolygonWithHolesCollection::SplitIntoPolygons() const {
    std::vector<Polygon> polygons;
    for (std::vector<PolygonWithHoles> open(GetMembers().rbegin(), GetMembers().rend()); !open.empty();) {
        const PolygonWithHoles region = std::move(open.back());
        open.pop_back();
        if (region.empty()) continue;
        if (region.HasHoles()) {
            const std::vector<PolygonWithHoles> parts = CutThroughHole_F(region);
            const auto hasFewer = [&](const PolygonWithHoles& part) {
                return part.GetNumHoles() < region.GetNumHoles();
            };
            if (std::ranges::all_of(parts, hasFewer)) {
                open.insert(open.end(), parts.rbegin(), parts.rend());
                continue;
            }
        }
        // A region without holes gives its outline. If cutting didn't help, bridges join the holes to the outline.
        polygons.push_back(region.GetKeyholePolygon());
    }
    return polygons;
}

}  // namespace geom
