/*
 * Moves the vertices and edges of a chain onto nearby points and arcs, and merges edges of a chain
 * that coincide. Targets given as a plain list go through SnapVertices_F, which visits only the
 * edges near them; targets in a tree go through SnapTo_F, which lets each edge snap itself. The
 * chain itself stays as it is and the result is returned. A `found` flag tells that a vertex lay
 * near a target, even if it did not have to move, while a SuccessValue_T tells whether the chain
 * changed.
 */
#include "math/geometry/Box.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/PolyArc.h"

namespace geom {

namespace {

// Points onto which vertices move. They are tried one after the other: a vertex that has moved onto one of them may
// move on to a later one, but stays within the accuracy of its old place.
class SnapTargets {
public:
    SnapTargets(std::vector<Point> points, Unit accuracy) : m_Points(std::move(points)), m_Accuracy(accuracy) {
        if (m_Points.size() <= 16) return;  // so few points are searched as fast without a tree
        std::vector<Box> boxes;
        boxes.reserve(m_Points.size());
        // The boxes are in the order of the points, so an item number from the tree is also an
        // index into m_Points.
        for (const Point& p : m_Points) boxes.push_back(p.GetBBox());
        m_Tree = BoxTree(boxes);
    }

    Point Snap(Point vertex) {
        const Point old = vertex;
        // Each search starts behind the last target, so the loop ends. With accuracy 10 and
        // targets at 8 and 16 on a line, a vertex at 0 moves to 8; 16 is near 8 but too far from
        // 0, so it is skipped.
        for (size_t i = FindNext(vertex, 0); i < m_Points.size(); i = FindNext(vertex, i + 1)) {
            if (old.GetDistanceSquareTo(m_Points[i]) > m_Accuracy.GetSquare()) continue;
            vertex = m_Points[i];
            m_IsHit = true;
        }
        return vertex;
    }
    bool IsHit() const { return m_IsHit; }

private:
    // The first target from `first` on that is near the vertex, or the number of targets.
    size_t FindNext(const Point& vertex, size_t first) const {
        size_t found = m_Points.size();
        // Keeps the lowest index in whatever order the tree reports its items, so both searches
        // below give the same target. The distance is tested as well because the box has corners:
        // with accuracy 10, an offset of (8, 8) is inside the box but more than 11 away.
        const auto look = [&](size_t i) {
            if (i >= first && i < found && vertex.GetDistanceSquareTo(m_Points[i]) <= m_Accuracy.GetSquare()) found = i;
        };
        const Box near = vertex.GetBBox().GetExpanded(m_Accuracy);
        // No tree was built for a short list. The loop is bounded by `found`, so it stops at the
        // first hit.
        if (m_Tree.GetOrder().empty())
            for (size_t i = first; i < found; ++i) look(i);
        else
            m_Tree.Search(near, look);
        return found;
    }

    std::vector<Point> m_Points;
    Unit m_Accuracy;
    BoxTree m_Tree;
    // Set also when a vertex already lies exactly on a target.
    bool m_IsHit = false;
};

PolyArc SnapVertices_F(const PolyArc& chain, std::vector<Point> points, Unit accuracy, bool* found) {
    const Box near = GetPointsBBox_G(points).GetExpanded(accuracy);
    // Set before the early return, so that the caller gets an answer on that path too.
    if (found) *found = false;
    if (!near.IntersectsWith(chain.GetBBox())) return chain;
    SnapTargets targets(std::move(points), accuracy);
    std::vector<Arc> edges;  // copied when the first edge changes
    // An edge that misses the box has no vertex near a target. A vertex shared by two edges is
    // snapped once for each; the result depends only on the place and the targets, so the edges
    // stay joined.
    chain.GetStore()->ForEachMeeting(near, [&](size_t i) {
        const Arc& edge = chain.GetEdges()[i];
        const Point start = targets.Snap(edge.GetStart());
        // An edge that ends where it starts gets the same point for both ends and stays closed.
        const Arc snapped =
            edge.GetWithEnds(start, edge.GetEnd() == edge.GetStart() ? start : targets.Snap(edge.GetEnd()));
        if (snapped == edge) return;
        if (edges.empty()) edges.assign(chain.GetEdges().begin(), chain.GetEdges().end());
        edges[i] = snapped;
    });
    if (found) *found = targets.IsHit();
    // Empty edges mean that nothing changed.
    return edges.empty() ? chain : PolyArc(chain.GetOpenClosed(), std::move(edges));
}

}  // namespace

PolyArc PolyArc::SnapVertexToPoint(const Point& p, Unit accuracy, bool* found) const {
    return SnapVertices_F(*this, {p}, accuracy, found);
}

PolyArc PolyArc::SnapToArcEnds(const Arc& arc, Unit accuracy, bool* found) const {
    bool isFound = false;
    PolyArc snapped = SnapVertexToPoint(arc.GetStart(), accuracy, &isFound);
    // The end is tried only if no vertex is near the start, so the chain snaps to one end at most.
    if (!isFound && arc.GetEnd() != arc.GetStart()) snapped = SnapVertexToPoint(arc.GetEnd(), accuracy, &isFound);
    if (found) *found = isFound;
    return snapped;
}

PolyArc PolyArc::SnapToArcs(std::span<const Arc> arcs, Unit accuracy, bool* found) const {
    return SnapVertices_F(*this, GetArcVertices_G({arcs.begin(), arcs.end()}), accuracy, found);
}

SuccessValue_T<PolyArc> PolyArc::MergeCoincidentEdges(Unit accuracy) const {
    std::vector<Arc> edges(GetEdges().begin(), GetEdges().end());
    std::vector<size_t> replaced;
    for (size_t i = 0; i < edges.size(); ++i) {
        // Earlier edges may have moved by the accuracy themselves.
        const Box near = edges[i].GetQuickBBox().GetExpanded(2 * accuracy);
        // The store still has the edges at their old places, while the comparison uses the places
        // they have taken over so far.
        GetStore()->ForEachNear(near, [&](size_t earlier) {
            if (earlier >= i) return false;
            // An edge that runs back over an earlier one matches the reversed copy and so keeps
            // its own direction.
            for (const Arc& candidate : {edges[earlier], edges[earlier].GetReversed()}) {
                if (!candidate.IsEqualTo(edges[i], accuracy)) continue;
                // An edge that matches exactly keeps its ends, so its neighbours need no change.
                if (candidate != edges[i]) replaced.push_back(i);
                edges[i] = candidate;
                return false;
            }
            return true;
        });
    }
    if (replaced.empty()) return {false, *this};

    // The neighbours of the edges that were replaced take over their new ends.
    const size_t count = edges.size();
    const bool isClosed = m_OpenClosed == k_Closed;
    for (const size_t i : replaced) {
        // Adding the count first keeps the unsigned index from going below zero: for edge 0 of 4
        // the previous one is (0 + 4 - 1) % 4 = 3. In an open chain the first and last edges are
        // not neighbours, which the conditions below check.
        Arc& previous = edges[(i + count - 1) % count];
        Arc& next = edges[(i + 1) % count];
        if (i > 0 || isClosed) previous = previous.GetWithEnds(previous.GetStart(), edges[i].GetStart());
        if (i + 1 < count || isClosed) next = next.GetWithEnds(edges[i].GetEnd(), next.GetEnd());
    }
    return {true, PolyArc(m_OpenClosed, std::move(edges))};
}

// Adds the resulting edges to `others`, so chains passed later with the same tree snap to this
// one; the order of the calls matters.
SuccessValue_T<PolyArc> PolyArc::MergeCoincidentEdges(Unit accuracy, EdgeTree& others) const {
    PolyArc merged = MergeCoincidentEdges(accuracy).m_Value.SnapVerticesToArcs(others, accuracy).m_Value;
    const auto snapHeight = [&](const Arc& edge) {
        return edge.SnapHeightToArcs(GetNearItems_T(others, edge.GetQuickBBox(), accuracy), accuracy);
    };
    merged = merged.MapEdges(snapHeight).m_Value;
    for (const Arc& edge : merged.GetEdges()) others.InsertNear(edge);
    return {merged.GetStore() != GetStore(), merged};
}

// Points and edges from elsewhere

// The chain with every edge replaced by what snap(edge) gives, unless all of them are far from the tree.
static SuccessValue_T<PolyArc> SnapTo_F(const auto& tree, const PolyArc& chain, Unit accuracy, const auto& snap) {
    if (!tree.GetBBox().GetExpanded(accuracy).IntersectsWith(chain.GetBBox())) return {false, chain};
    return chain.MapEdges([&](const Arc& edge) { return snap(edge).m_Value; });
}

SuccessValue_T<PolyArc> PolyArc::SnapVerticesToPoints(const PointTree& points, Unit accuracy) const {
    return SnapTo_F(points, *this, accuracy, [&](const Arc& e) { return e.SnapVerticesToPoints(points, accuracy); });
}

SuccessValue_T<PolyArc> PolyArc::SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const {
    return SnapTo_F(arcs, *this, accuracy, [&](const Arc& e) { return e.SnapVerticesToArcs(arcs, accuracy); });
}

SuccessValue_T<PolyArc> PolyArc::SnapEdgesToArcs(const EdgeTree& arcs, Unit accuracy) const {
    return SnapTo_F(arcs, *this, accuracy, [&](const Arc& e) { return e.SnapEdgeToArcs(arcs, accuracy); });
}

SuccessValue_T<PolyArc> PolyArc::SnapToArcs(const EdgeTree& arcs, Unit accuracy) const {
    const SuccessValue_T<PolyArc> vertices = SnapVerticesToArcs(arcs, accuracy);
    // The edges are snapped after the vertices and start from their result, so a change in either
    // step counts.
    const SuccessValue_T<PolyArc> edges = vertices.m_Value.SnapEdgesToArcs(arcs, accuracy);
    return {vertices.m_Success || edges.m_Success, edges.m_Value};
}

SuccessValue_T<PolyArc> PolyArc::SplitEdgesAtPoints(const PointTree& points, Unit accuracy) const {
    std::vector<Arc> edges;
    edges.reserve(GetEdges().size());
    for (const Arc& edge : GetEdges()) {
        const auto [isSplit, pieces] = edge.SplitAtPointSet(points, accuracy);
        isSplit ? void(edges.insert(edges.end(), pieces.begin(), pieces.end())) : edges.push_back(edge);
    }
    // Compares the edges instead of trusting isSplit: a split that gives back the same edges is no
    // change.
    if (std::ranges::equal(edges, GetEdges())) return {false, *this};
    return {true, PolyArc(m_OpenClosed, std::move(edges))};
}

}  // namespace geom
