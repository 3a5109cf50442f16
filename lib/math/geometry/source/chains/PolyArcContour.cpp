/*
 * Judges whether a chain of arcs can serve as the boundary of a polygon. Quick tests come first; a
 * chain that passes them but meets itself is cut into stretches, and its winding number is sampled
 * on both sides of the longer ones. Loose arcs must first prove to be a closed sequence.
 */
#include "math/geometry/Box.h"
#include "math/geometry/PolyArc.h"

namespace geom {

// The edges of a chain, cut wherever it meets itself.
static std::vector<Arc> GetStretches_F(const PolyArc& chain, Unit accuracy) {
    std::vector<std::vector<Point>> cuts(chain.GetEdges().size());
    for (const PolyArcIntersection& meeting : chain.GetSelfIntersections(accuracy))
        for (const PolyArc::Iterator& edge : {meeting.first, meeting.second})
            for (const Point& p : {meeting.m_Arc.GetStart(), meeting.m_Arc.GetEnd()})
                if (!edge->IsEndPoint(p, accuracy)) cuts[edge.GetPosition()].push_back(p);

    std::vector<Arc> stretches;
    for (size_t i = 0; i < cuts.size(); ++i) {
        const Arc& edge = chain.GetEdges()[i];
        // Sorting comes first, because the removal compares only neighbours and each piece below
        // runs from one cut to the next.
        SortPointsAlongArc_G(cuts[i], edge);
        RemoveConsecutiveNearDuplicates_T(cuts[i], accuracy);
        Point start = edge.GetStart();
        for (const Point& cut : cuts[i]) {
            stretches.push_back(edge.GetPiece(start, cut));
            start = cut;
        }
        stretches.push_back(edge.GetPiece(start, edge.GetEnd()));
    }
    return stretches;
}

bool IsGoodPolygonContour_G(const PolyArc& chain, Unit accuracy) {
    constexpr int k_MaxExamined = 20;
    if (chain.empty() || chain.GetNumEdges() > k_MaxExamined) return true;
    if (chain.GetOpenClosed() == k_Open || chain.GetSignedArea() < k_NullArea) return false;
    if (!chain.IsSelfIntersecting(accuracy)) return true;

    // Every part of the plane borders on some stretch. A good contour winds round each part once or not at all.
    const Unit distance = 10 * std::max(accuracy, chain.GetEpsilon());
    for (const Arc& stretch : GetStretches_F(chain, accuracy)) {
        if (stretch.GetLength() <= 4 * distance) continue;  // points beside it may lie beyond its neighbours
        const Point middle = stretch.GetMidPoint();
        const Vector way = stretch.GetEnd() - stretch.GetStart();
        // The tangent at the middle of an arc is parallel to its chord, so the turned chord points
        // straight off the curve. A full circle has a null chord, and its diameter through the
        // start gives that direction instead.
        const Vector aside = (way.IsNull() ? middle - stretch.GetStart() : way.GetTurnedLeft()).GetWithLength(distance);
        // In a figure of eight one loop has winding 1 and the other -1, so a point inside the
        // second one rejects the chain.
        for (const Point& p : {middle + aside, middle - aside})
            if (const int winding = chain.GetWinding(p); winding != 0 && winding != 1) return false;
    }
    return true;
}

bool IsGoodPolygonContour_G(const std::vector<Arc>& arcs, Unit accuracy) {
    return IsPolyArcSequence_G(arcs, k_Closed) && IsGoodPolygonContour_G(PolyArc(k_Closed, arcs), accuracy);
}

}  // namespace geom
