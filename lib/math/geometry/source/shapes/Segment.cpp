/*
 * Answers questions about a directed segment between two points: places along it, direction,
 * crossings, snapping and splitting. Direction tests are passed to the vector from start to end,
 * and intersections to a straight arc between the ends, of which only the first result is used.
 * Snapping and splitting return new segments and leave this one unchanged. A segment whose ends
 * coincide is allowed, but it has no direction, so several methods treat it separately.
 */
#include "math/geometry/Segment.h"

#include "math/geometry/Box.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/Results.h"
#include "math/geometry/SegmentList.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Segment"};

Segment::Segment(Range_T<double> x, Range_T<double> y, int quadrant) {
    // With a quadrant outside 1 to 4 the assertion fails and the segment keeps its default value.
    if (Assert(quadrant >= 1 && quadrant <= 4, "!\"This should never happen!\""))
        *this = Box(x, y).GetDiagonal(quadrant);
}

Point Segment::GetMidPoint() const { return m_Start.GetMidPoint(m_End); }
Segment Segment::GetImage(const Motion& m) const { return {m(m_Start), m(m_End)}; }
Segment Segment::GetScaled(Point center, double x_scale, double y_scale) const {
    return {m_Start.GetScaled(center, x_scale, y_scale), m_End.GetScaled(center, x_scale, y_scale)};
}
Segment Segment::SnapToGrid(Unit grid) const { return {m_Start.SnapToGrid(grid), m_End.SnapToGrid(grid)}; }

bool Segment::IsEqualTo(const Segment& s, Unit accuracy) const {
    return m_Start.IsEqualTo(s.m_Start, accuracy) && m_End.IsEqualTo(s.m_End, accuracy);
}

Box Segment::GetBBox() const { return Box(m_Start, m_End); }

// Places

double Segment::GetProjectionParameter(Point p) const {
    if (m_Start == m_End) return 0;
    return (p - m_Start).GetScalarProductWith(m_End - m_Start) / GetLengthSquare();
}

Point Segment::GetPointAtParameter(double t) const {
    // The ends are returned as stored, because start + (end - start) * 1 may differ from the end
    // by rounding.
    if (t == 0) return m_Start;
    if (t == 1) return m_End;
    return t == 0.5 ? GetMidPoint() : m_Start + (m_End - m_Start) * t;
}

Segment Segment::GetSubSegment(double from, double to) const {
    return {GetPointAtParameter(from), GetPointAtParameter(to)};
}

// Directions

Line Segment::GetPerpendicularBisector() const { return {GetMidPoint(), Vector(*this), k_AlongNormal}; }
// Both lines need a segment with distinct ends, since the Line constructor asserts a direction.
// The bisector takes the vector as its normal, so its positive side is the one with the end point.
Line Segment::GetCenterLine() const { return {GetMidPoint(), Vector(*this), k_AlongLine}; }

bool Segment::IsParallelTo(const Segment& s, Angle accuracy) const {
    return Vector(*this).IsParallelTo(Vector(s), accuracy);
}
// Here the accuracy is a length, not an angle.
bool Segment::IsParallelTo(const Segment& s, Unit accuracy) const {
    return Vector(*this).IsParallelToByDistance(Vector(s), accuracy);
}
bool Segment::IsPerpendicularTo(const Segment& s, Angle accuracy) const {
    return Vector(*this).IsPerpendicularTo(Vector(s), accuracy);
}
bool Segment::IsPerpendicularTo(const Segment& s, Unit accuracy) const {
    return Vector(*this).IsPerpendicularToByDistance(Vector(s), accuracy);
}
bool Segment::IsSameDirectionAs(const Segment& s) const { return Vector(*this).IsSameDirectionAs(Vector(s)); }

// Seen from a point

bool Segment::IsProjectionInside(Point p, Unit accuracy) const {
    // Compares the scalar product with the squared length, so nothing is divided. For a point
    // segment both are 0 and any p counts as inside. A positive accuracy also admits points
    // slightly past an end.
    const Area along = (p - m_Start).GetScalarProductWith(m_End - m_Start);
    return (along >= k_NullArea && along <= GetLengthSquare()) ||
           (accuracy > k_NullUnit && IntersectsWith(p, accuracy));
}

// Counts the quadrants around p that the segment advances from start to end, positive for
// counterclockwise. It fails if p touches the segment or an end lies on an axis through p.
SuccessValue_T<int> Segment::GetQuadrants(Point p, Unit accuracy) const {
    if (IntersectsWith(p, accuracy)) return {};
    const int from = (m_Start - p).GetQuadrant(accuracy), to = (m_End - p).GetQuadrant(accuracy);
    if (from == Vector::k_OnAxis || to == Vector::k_OnAxis) return {};
    // From quadrant 1 to 2 this gives 1; from 1 to 4 it gives 7 % 4 = 3, which is one step back,
    // as a straight segment can't sweep three.
    const int turns = (to - from + 4) % 4;
    if (turns != 2) return {true, turns == 3 ? -1 : turns};
    // Opposite quadrants can be reached either way round, so the side on which p lies decides the
    // sign.
    const CwCcw side = GetOrientation_G(m_Start, m_End, p);
    if (!Assert(side != k_NoTurn, "!\"This should never happen!\"")) return {};
    return {true, side == k_CCW ? 2 : -2};
}

// Where segments meet

bool Segment::IsCrossing(const Segment& s, Unit accuracy) const {
    const auto parts = [](const Segment& a, const Segment& b) {
        const CwCcw start = GetOrientation_G(a.m_Start, a.m_End, b.m_Start);
        const CwCcw end = GetOrientation_G(a.m_Start, a.m_End, b.m_End);
        return start != k_NoTurn && end != k_NoTurn && start != end;
    };
    const auto touches = [accuracy](const Segment& a, const Segment& b) {
        return a.IntersectsWith(b.m_Start, accuracy) || a.IntersectsWith(b.m_End, accuracy);
    };
    // A true crossing only: the ends of each segment lie strictly on opposite sides of the other,
    // and no end comes within accuracy of it. Touching and overlapping segments don't count.
    return parts(*this, s) && parts(s, *this) && !touches(*this, s) && !touches(s, *this);
}

Crossings Segment::GetEndPointCrossings(const Segment& s, Unit accuracy) const {
    const auto findEnd = [accuracy](const Segment& of, Point p) {
        return of.IsEndPoint(p, accuracy) ? Crossings(p) : Crossings();
    };
    // Point segments go first, otherwise their two ends would be reported as two crossings.
    if (s.IsPoint(accuracy)) return findEnd(*this, s.m_Start);
    if (IsPoint(accuracy)) return findEnd(s, m_Start);
    if (!IsEndPoint(s.m_Start, accuracy)) return findEnd(*this, s.m_End);
    return IsEndPoint(s.m_End, accuracy) ? Crossings(s.m_Start, s.m_End) : Crossings(s.m_Start);
}

SuccessValue_T<Segment> Segment::GetIntersectionWithSegment(const Segment& s, Unit accuracy) const {
    return Arc(m_Start, m_End).GetIntersectionsWith(s, accuracy).first;
}

SuccessValue_T<Point> Segment::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    return Arc(m_Start, m_End).GetIntersectionsWith(p, accuracy);
}

// The caller must already know that the segments meet, as a miss fails the assertion instead of
// being reported.
Segment Segment::GetIntersectionsWithSegment(const Segment& s, Unit accuracy) const {
    const SuccessValue_T<Segment> common = GetIntersectionWithSegment(s, accuracy);
    Assert(common.m_Success, "IntersectsWith (s, accuracy)");
    return common.m_Value;
}

Segment Segment::GetParallelOverlap(const Segment& s, Unit accuracy) const {
    const SuccessValue_T<Segment> common = GetIntersectionWithSegment(s, accuracy);
    Assert(IsParallelTo(s, accuracy) && common.m_Success, "IsParallelTo(ss, accuracy) && IntersectsWith(ss, accuracy)");
    return common.m_Value;
}

Point Segment::GetIntersectionPoint(const Segment& s) const {
    // A shared end is returned exactly, without the rounding of a computed intersection. If the
    // segments overlap in a stretch, the result is its middle.
    if (s.IsEndPoint(m_Start, 0)) return m_Start;
    if (s.IsEndPoint(m_End, 0)) return m_End;
    const SuccessValue_T<Segment> common = GetIntersectionWithSegment(s, 0);
    Assert(common.m_Success, "IntersectsWith (seg, 0)");
    return common.m_Value.GetMidPoint();
}

// Snapping and splitting

Segment Segment::SnapVerticesToPoint(Point p, Unit accuracy, bool* moved) const {
    const bool isNear = IsEndPoint(p, accuracy);
    // Also true when the end already equals p, whereas the overload for a vector of points reports
    // only a real change.
    if (moved) *moved = isNear;
    if (!isNear) return *this;
    // If both ends are near p, the segment collapses to a point.
    return {m_Start.IsEqualTo(p, accuracy) ? p : m_Start, m_End.IsEqualTo(p, accuracy) ? p : m_End};
}

Segment Segment::SnapVerticesToPoints(const std::vector<Point>& points, Unit accuracy, bool* moved) const {
    const auto snap = [&](Point end) {
        const SuccessValue_T<Point> nearest = end.GetNearestPoint(points, accuracy);
        return nearest.m_Success ? nearest.m_Value : end;
    };
    const Segment snapped(snap(m_Start), snap(m_End));
    if (moved) *moved = snapped != *this;
    return snapped;
}

SuccessValue_T<Segment> Segment::SnapVerticesToPoints(const PointTree& points, Unit accuracy) const {
    const SuccessValue_T<Point> start = m_Start.GetNearestPoint(points, accuracy),
                                end = m_End.GetNearestPoint(points, accuracy);
    // One snapped end is enough for success; the other keeps its place.
    return {start.m_Success || end.m_Success,
            {start.m_Success ? start.m_Value : m_Start, end.m_Success ? end.m_Value : m_End}};
}

SuccessValue_T<Segment> Segment::SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const {
    const Segment snapped(m_Start.GetNearestArcEndPoint(arcs, accuracy).m_Value,
                          m_End.GetNearestArcEndPoint(arcs, accuracy).m_Value);
    return {snapped != *this, snapped};
}

// The points must not lie before the start or past the end, because the two ends are put around
// them after sorting. They aren't projected, so the pieces pass through the points themselves,
// even beside the segment. The result has at least one piece: a point segment without cuts comes
// back as one point segment.
static std::vector<Segment> SplitAt_F(const Segment& s, std::vector<Point> points) {
    std::erase_if(points, [&s](Point p) { return p == s.GetStart() || p == s.GetEnd(); });
    SortPointsAlongDirection_G(points, s.GetStart(), Vector(s));
    points.insert(points.begin(), s.GetStart());
    points.push_back(s.GetEnd());
    points.erase(std::unique(points.begin(), points.end()), points.end());
    return PointsToSegments_G(points);
}

std::vector<Segment> Segment::Split(const std::vector<Point>& points) const {
    std::vector<Point> cuts = points;
    std::erase_if(cuts, [this](Point p) { return !IsProjectionInside(p, 0); });
    return SplitAt_F(*this, std::move(cuts));
}

std::vector<Segment> Segment::SplitNearPoints(const std::vector<Point>& points, Unit accuracy) const {
    std::vector<Point> cuts = points;
    // The projection is tested with 0 on purpose: with accuracy, a point just past an end would
    // pass and the chain would run back on itself.
    std::erase_if(cuts, [&](Point p) { return !IsProjectionInside(p, 0) || !IntersectsWith(p, accuracy); });
    return SplitAt_F(*this, std::move(cuts));
}

SuccessValue_T<std::vector<Segment>> Segment::SplitAtPointSet(const PointTree& points, Unit accuracy) const {
    // The box lookup only narrows down the candidates; SplitNearPoints then tests the distance to
    // the segment.
    std::vector<Segment> pieces = SplitNearPoints(GetNearItems_T(points, GetBBox(), accuracy), accuracy);
    // A single piece means that nothing was cut, which is reported as failure.
    if (pieces.size() < 2) return {};
    return {true, std::move(pieces)};
}

}  // namespace geom
