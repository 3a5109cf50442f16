/*
 * Finds where a chain meets a simple shape, as a list of pieces that each name the chain edge they
 * come from. The overloads differ in the box or strip with which they ask the chain's store for
 * candidate edges, and in the exact test then run on each candidate. Segments and lines are first
 * turned into an arc, while triangles and boxes clip the edges against their sides.
 */
#include "math/geometry/CircleSlice.h"
#include "math/geometry/PolyArc.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

namespace {

// The arcs that getPieces(edge) gives for the edges near a box, in the order of the chain.
template <class F>
std::vector<PolyArcIntersection> CollectPieces_F(const PolyArc& chain, const Strip& near, F getPieces) {
    // The pieces hold iterators into `chain`, so the chain must outlive the result. An empty chain
    // gives an empty list without asking its store.
    std::vector<PolyArcIntersection> pieces;
    if (!chain.empty())
        chain.GetStore()->ForEachNear(near, [&](size_t i) {
            for (const Arc& piece : getPieces(chain.GetEdges()[i]))
                pieces.push_back({piece, true, PolyArc::Iterator(&chain, i), {}});
            // Goes on to the next near edge; false would end the search early.
            return true;
        });
    return pieces;
}

}  // namespace

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Arc& a, Unit accuracy) const {
    // The search area grows by the accuracy, as otherwise an edge that misses the arc by less than
    // that would not be tested.
    return CollectPieces_F(*this, Edge(a).GetStrip().GetExpanded(accuracy),
                           [&](const Arc& edge) { return edge.GetIntersectionsWith(a, accuracy).GetArcs(); });
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Segment& s, Unit accuracy) const {
    return GetIntersectionsWith(Arc(s.GetStart(), s.GetEnd()), accuracy);
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Line& l, Unit accuracy) const {
    if (empty()) return {};
    // The line is cut to the surroundings of the chain, since only a bounded arc can be passed on.
    return GetIntersectionsWith(Edge(l, GetBBox().GetExpanded(accuracy)).GetArc(), accuracy);
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Point& p, Unit accuracy) const {
    return CollectPieces_F(*this, p.GetBBox().GetExpanded(accuracy), [&](const Arc& edge) {
        const auto [isMet, place] = edge.GetIntersectionsWith(p, accuracy);
        // A point becomes an arc without length. Edges are tested one by one, so a point at a
        // joint may be reported for both neighbours.
        return isMet ? std::vector{Arc(place, place)} : std::vector<Arc>();
    });
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Circumference& c, Unit accuracy) const {
    return CollectPieces_F(*this, c.GetBBox().GetExpanded(accuracy),
                           [&](const Arc& edge) { return edge.GetIntersectionsWith(c, accuracy).GetArcs(); });
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Circle& c, Unit accuracy) const {
    return CollectPieces_F(*this, c.GetBBox().GetExpanded(accuracy),
                           [&](const Arc& edge) { return edge.GetIntersectionsWith(c, accuracy).GetArcs(); });
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const CircleSlice& s, Unit accuracy) const {
    return CollectPieces_F(*this, s.GetBBox().GetExpanded(accuracy),
                           [&](const Arc& edge) { return s.GetIntersectionsWithArc(edge, accuracy); });
}

static std::vector<PolyArcIntersection> CollectPiecesInside_F(const PolyArc& chain, Shape region, const Box& box,
                                                              const std::vector<Segment>& sides, Unit accuracy) {
    const std::vector<Arc> border = SegmentsToArcs_G(sides);
    return CollectPieces_F(chain, box.GetExpanded(accuracy),
                           [&](const Arc& edge) { return ClipArc_G(region, border, edge, accuracy); });
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Triangle& t, Unit accuracy) const {
    return CollectPiecesInside_F(*this, t, t.GetBBox(), t.GetSides(), accuracy);
}

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const Box& b, Unit accuracy) const {
    if (!b.IntersectsWith(GetBBox(), accuracy)) return {};
    // The margin keeps cut sides clear of the chain: for a chain box from 0 to 10 and accuracy 1
    // it is 12, so a `b` from 5 to infinity ends at 22. It also exceeds the gap that the check
    // above lets through.
    const Box near = b & GetBBox().GetExpanded(GetBBox().GetMaxDimension() + 2 * accuracy);  // `b` may be endless
    return CollectPiecesInside_F(*this, near, near, near.GetSides(), accuracy);
}

}  // namespace geom
