#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "math/geometry/Shape.h"
#include "plinth/Range_T.h"

namespace geom {

// A straight stretch with a direction; the ends may coincide. Without an accuracy, ends are compared exactly.
class Segment : public Relations<Segment> {
public:
    Segment() = default;
    constexpr Segment(Point start, Point end) : m_Start(start), m_End(end) {}
    // The diagonal of the box with these ranges that points into the quadrant.
    Segment(Range_T<double> x, Range_T<double> y, int quadrant);
    constexpr Point GetStart() const { return m_Start; }
    constexpr Point GetEnd() const { return m_End; }
    Point GetMidPoint() const;  // the reversed segment has the same midpoint, bit for bit
    constexpr Segment GetReversed() const { return {m_End, m_Start}; }
    Segment GetImage(const Motion& m) const;
    using Relations::GetScaled;
    Segment GetScaled(Point center, double x_scale, double y_scale) const;
    Segment SnapToGrid(Unit grid) const;
    bool operator==(const Segment&) const = default;
    bool IsEqualTo(const Segment& s, Unit accuracy) const;  // both must have the same direction
    bool IsPoint(Unit accuracy) const { return m_Start.IsEqualTo(m_End, accuracy); }
    bool IsEndPoint(Point p, Unit accuracy) const {  // whether an end is at most this far away
        return std::min(p.GetDistanceSquareTo(m_Start), p.GetDistanceSquareTo(m_End)) <= accuracy.GetSquare();
    }

    Unit GetLength() const { return Vector(*this).GetLength(); }
    Area GetLengthSquare() const { return Vector(*this).GetLengthSquare(); }
    Box GetBBox() const;

    // Places along the segment: 0 at the start, 1 at the end. The ends and the middle come out exactly.
    double GetProjectionParameter(Point p) const;  // the place of the foot of `p`; 0 if the ends are equal
    Point GetPointAtParameter(double t) const;
    Segment GetSubSegment(double from, double to) const;
    Point GetNearestPoint(const Point& p) const;  // `p` itself when it lies on the segment
    Area GetDistanceSquareToPoint(const Point& p) const { return p.GetDistanceSquareTo(GetNearestPoint(p)); }
    // Appends evenly spaced points from the start on, and the end as the last of them if `lastPointToo`.
    void GetApproximationPointsByCount(int count, bool lastPointToo, std::vector<Point>& points) const;

    // Both lines go through the middle. The bisector has the segment's direction as its normal, the centre line as its
    // own direction.
    Line GetPerpendicularBisector() const;
    Line GetCenterLine() const;

    // Opposite directions count as parallel. If the accuracy is a length, it is enough that moving the ends by that
    // much could make the segments parallel or perpendicular.
    bool IsParallelTo(const Segment& s, Angle accuracy) const;
    bool IsParallelTo(const Segment& s, Unit accuracy) const;
    bool IsPerpendicularTo(const Segment& s, Angle accuracy) const;
    bool IsPerpendicularTo(const Segment& s, Unit accuracy) const;
    bool IsSameDirectionAs(const Segment& s) const;  // less than a right angle apart

    // Whether the foot of a point lies between the ends or on one, or the point lies within the accuracy of the
    // segment.
    bool IsProjectionInside(Point p, Unit accuracy) const;
    // How many quarter turns counter-clockwise the way from start to end makes round a point. Over a closed chain they
    // add up to four times its winding number. Without success when the point lies within the accuracy of the segment,
    // or level with or straight above or below one of its ends.
    SuccessValue_T<int> GetQuadrants(Point p, Unit accuracy) const;

    // Whether each segment has its ends on both sides of the other segment, and no end lies within the accuracy of it.
    bool IsCrossing(const Segment& s, Unit accuracy) const;
    // The ends of `s` that are ends of this segment, too. If one of the two segments is a point, only that point can be
    // the result.
    Crossings GetEndPointCrossings(const Segment& s, Unit accuracy) const;
    // What two segments that meet within the accuracy have in common, halfway between them: a point or, where they run
    // side by side, a piece in this segment's direction.
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    // Like `GetIntersectionWithSegment`, but for segments that are known to meet. For `GetParallelOverlap` they must
    // also be parallel. Other segments are reported.
    Segment GetIntersectionsWithSegment(const Segment& s, Unit accuracy) const;
    Segment GetParallelOverlap(const Segment& s, Unit accuracy) const;
    // A common point of segments that meet exactly: an end of this one that is also an end of `s`, or else the middle
    // of what they have in common.
    Point GetIntersectionPoint(const Segment& s) const;

    // The segment with its ends moved onto the point, or onto the nearest of the points, where that lies within the
    // accuracy. With a single point, nothing moves unless an end lies within the accuracy of it. Then each end moves
    // whose x and y both differ from those of the point by no more than the accuracy.
    Segment SnapVerticesToPoint(Point p, Unit accuracy, bool* moved = nullptr) const;
    Segment SnapVerticesToPoints(const std::vector<Point>& points, Unit accuracy, bool* moved = nullptr) const;
    // The same with a tree of points; success tells that a point lay within the accuracy of an end.
    // `SnapVerticesToArcs` moves the ends onto ends of the nearest arcs; success tells that an end moved.
    SuccessValue_T<Segment> SnapVerticesToPoints(const PointTree& points, Unit accuracy) const;
    SuccessValue_T<Segment> SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const;

    // This segment in pieces that meet exactly at the given points. `Split` uses every point whose foot lies between
    // the ends, however far away it is, `SplitNearPoints` only those within the accuracy.
    std::vector<Segment> Split(const std::vector<Point>& points) const;
    std::vector<Segment> SplitNearPoints(const std::vector<Point>& points, Unit accuracy) const;
    // The same with a tree of points; without success when they cut nothing.
    SuccessValue_T<std::vector<Segment>> SplitAtPointSet(const PointTree& points, Unit accuracy) const;

    // Searches call these functions most, so they have faster code of their own.
    using Relations::GetDistance;
    using Relations::IntersectsWith;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const;
    Unit GetDistance(const Segment& s, Unit bound = k_InfiniteUnit) const;
    bool IntersectsWith(const Point& p, Unit accuracy) const { return GetDistance(p) <= accuracy; }
    bool IntersectsWith(const Segment& s, Unit accuracy) const;
    using Relations::GetDistanceSegment;
    // When the two meet, both ends of the result are `GetIntersectionPoint`.
    DistanceSegment GetDistanceSegment(const Segment& s, const DistanceSegment& best) const;

    // Its start and end.
    std::array<double, 4> GetNumbers() const { return {m_Start.m_X, m_Start.m_Y, m_End.m_X, m_End.m_Y}; }
    static std::optional<Segment> FromNumbers(const std::array<double, 4>& n) {
        return Segment({n[0], n[1]}, {n[2], n[3]});
    }
    io::ReadError ReadFromFunc(const io::CBlock& func) { return ReadFromFuncPtr(func); }
    bool WriteToFunc(io::CBlock& func) const { return WriteToFuncPtr(func); }

private:
    Point m_Start, m_End;
};

inline Point Segment::GetNearestPoint(const Point& p) const {
    const Vector chord = m_End - m_Start, fromStart = p - m_Start;
    const Area along = fromStart.GetScalarProductWith(chord), whole = chord.GetLengthSquare();
    if (!(along > k_NullArea)) return m_Start;
    if (along >= whole) return m_End;
    if (chord.m_X == 0) return {m_Start.m_X, p.m_Y};
    if (chord.m_Y == 0) return {p.m_X, m_Start.m_Y};
    return p - chord.GetTurnedLeft() * (chord.GetVectorProductWith(fromStart) / whole);
}

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations return
