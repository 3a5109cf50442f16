#pragma once

#include <algorithm>
#include <iterator>
#include <set>
#include <span>
#include <vector>

#include "math/geometry/Arc.h"

namespace geom {

// Lists of arcs. In a sequence every arc ends exactly where the next one starts; in a closed sequence the last one ends
// where the first starts.

bool IsPolyArcSequence_G(const std::vector<Arc>& arcs, OpenClosed openClosed);
bool AreArcVectorsEqual_G(const std::vector<Arc>& a, const std::vector<Arc>& b, Unit accuracy);  // arc by arc
// Appends arcs to an open sequence. Points are left out. When an arc starts elsewhere, its start is moved to the last
// end; a full circle moves as a whole.
void PushBackToArcSequence_G(std::vector<Arc>& to, const Arc& arc);
void AppendToArcSequence_G(std::vector<Arc>& to, const std::vector<Arc>& arcs);
// Appends the piece of an arc between two of its points, in halves when it is nearly a whole circle.
void AppendPiece_G(std::vector<Arc>& to, const Arc& arc, Point start, Point end);
// Moves the end of a sequence. Full circles at the end move as a whole, and the arc before them is stretched.
void MoveSequenceEnd_G(std::vector<Arc>& arcs, Point end);
std::vector<Arc> GetReversedArcs_G(const std::vector<Arc>& arcs);
Area GetSignedArea_G(std::span<const Arc> arcs);  // of a closed sequence; positive when it runs counter-clockwise

// `PointsToArcs_G` gives a point arc for each point; it doesn't connect them.
std::vector<Arc> PointsToArcs_G(const std::vector<Point>& points);
std::vector<Arc> SegmentsToArcs_G(const std::vector<Segment>& segments);
std::vector<Arc> RemovePointArcs_G(const std::vector<Arc>& arcs, bool* removed = nullptr);

// Appends points along a sequence as the settings say, each vertex once, and returns how many.
int GetApproximationPoints_G(std::span<const Arc> arcs, bool lastPointToo, const CurveApproximation& settings,
                             std::vector<Point>& points);
// The chords of all arcs within `error`; more than `budget` in all throw k_BudgetExceeded.
std::vector<Segment> GetApproximationSegments_G(const std::vector<Arc>& arcs, Unit error, int budget);

// The start and end of each arc; for a full circle only one point.
std::vector<Point> GetArcVertices_G(const std::vector<Arc>& arcs);
std::vector<Point> GetArcEndPoints_G(const std::vector<Arc>& arcs);  // each position once, sorted by x, then y
// With `unique` the same as `GetArcEndPoints_G`, otherwise both ends of each arc.
std::vector<Point> CollectArcEndPoints_G(const std::vector<Arc>& arcs, bool unique);
Box GetArcsBBox_G(std::span<const Arc> arcs);
Box GetPointsBBox_G(const std::vector<Point>& points);

// Sorts points by their place along the arc. Points at equal places are sorted by x, then y.
void SortPointsAlongArc_G(std::vector<Point>& points, const Arc& arc);
// Drops every point that lies within the accuracy of the last one that was kept.
template <class P>
void RemoveConsecutiveNearDuplicates_T(std::vector<P>& points, Unit accuracy) {
    const auto isNear = [accuracy](const P& kept, const P& p) { return p.IsEqualTo(kept, accuracy); };
    points.erase(std::unique(points.begin(), points.end(), isNear), points.end());
}
// Sorts the points by x, then y, and drops every point that lies within the accuracy of one that was kept.
template <class P>
void SortRemoveNearDuplicates_T(std::vector<P>& points, Unit accuracy) {
    std::sort(points.begin(), points.end());
    // On an upright line, near points don't follow each other, since rounding gives each its own x. So a point is
    // compared with all kept ones of nearly the same x, which are farther than the accuracy from each other in y.
    auto end = points.begin(), recent = end;  // the end of the points that are kept, and the first of nearly the same x
    std::set<double> levels;                  // the y of the points between the two
    for (const P& p : points) {
        for (; recent != end && p.m_X - recent->m_X > accuracy; ++recent) levels.erase(recent->m_Y);
        const auto above = levels.lower_bound(p.m_Y);
        if (above != levels.end() && *above - p.m_Y <= accuracy) continue;
        if (above != levels.begin() && p.m_Y - *std::prev(above) <= accuracy) continue;
        levels.insert(above, p.m_Y);
        *end++ = p;
    }
    points.erase(end, points.end());
}

bool ArcsIntersectWithPoint_G(const std::vector<Arc>& arcs, const Point& p, Unit accuracy);  // whether any arc does
// How often a segment crosses arcs. Without success when it is not clear: where one ends on the other, where they touch
// without crossing, or run side by side.
SuccessValue_T<int> CountSegmentCrossings_G(const Segment& s, const std::vector<Arc>& arcs, Unit accuracy);
// Whether a point that isn't on the arcs lies inside the closed loops that they form, in whatever order and directions.
bool IsPointInsideArcs_G(const std::vector<Arc>& arcs, const Point& p, Unit accuracy);
// Whether two arcs run along the same points, `b` within `a`.
bool IsArcOnArc_G(const Arc& a, const Arc& b, Unit accuracy);
// The pieces of an arc that lie in a region, when the arc meets its border at `points`. Where it only touches the
// border, the piece is a point.
std::vector<Arc> ClipArc_G(Shape region, const Arc& arc, const std::vector<Point>& points, Unit accuracy);
inline std::vector<Arc> GetArcPiecesInCircle_G(const Circle& circle, const Arc& arc, const std::vector<Point>& points,
                                               Unit accuracy) {
    return ClipArc_G(circle, arc, points, accuracy);
}
// The same for a region whose whole border is given. The region for a segment must be convex, so there is only one
// piece, which may be a point.
std::vector<Arc> ClipArc_G(Shape region, const std::vector<Arc>& border, const Arc& arc, Unit accuracy);
SuccessValue_T<Segment> ClipSegment_G(Shape region, const std::vector<Arc>& border, const Segment& s, Unit accuracy);

// Prints while geometry debugging is on.
void DebugPrintArcs_G(const AString& title, const AString& itemTitle, const std::vector<Arc>& arcs);

}  // namespace geom
