#pragma once

#include "math/geometry/Segment.h"

namespace geom {

// A line can be made from its own direction or from the direction of its normal.
enum DirectionKind : int { k_AlongNormal = 0, k_AlongLine = 1 };

// The points where a x + b y + c = 0. The normal (a, b) has length 1 and points to the left of the line's direction;
// the normal of an axis-parallel line is exact.
class Line : public Relations<Line> {
public:
    Line() = default;  // the x axis, to the right
    Line(Point from, Point to);
    explicit Line(const Segment& s) : Line(s.GetStart(), s.GetEnd()) {}
    Line(Point through, const Vector& v, DirectionKind kind);
    Line(Point through, Azimuth a, DirectionKind kind) : Line(through, Vector(a, 1), kind) {}
    Line GetReversed() const;
    Line GetImage(const Motion& m) const;
    Line GetMirroredLine(const Line& mirror) const { return GetMirrored(mirror); }
    Line GetSnappedToGrid(Unit grid) const;  // snaps its base point and its direction
    Line GetRelativeTo(Point origin) const;  // in coordinates counted from `origin`

    bool operator==(const Line&) const = default;
    bool IsEqualTo(const Line& l, Unit accuracy) const;  // exactly parallel, in either direction
    // Whether both run the same way and stay within the accuracy of each other, up to the distance `extent` from the
    // origin.
    bool IsEqualToInExtent(const Line& l, Unit accuracy, Unit extent) const;
    bool IsAxisOrDiagonal() const;  // parallel to an axis, or at 45 degrees to both

    Unit GetSignedDistance(Point p) const { return m_A * p.m_X + m_B * p.m_Y + m_C; }  // positive on the left
    // The same for deciding on which side a point lies: 0 where the distance may come from the rounding of a slanting
    // line alone. So a line meets the points that it was made from.
    Unit GetSideDistance(Point p) const {
        const Unit distance = GetSignedDistance(p), size = std::abs(m_A * p.m_X) + std::abs(m_B * p.m_Y);
        return m_A != 0 && m_B != 0 && distance.GetAbs() < size * 0x1p-50 ? k_NullUnit : distance;
    }
    using Relations::GetDistance;
    using Relations::IntersectsWith;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const {
        return LimitDistance_G(GetSideDistance(p).GetAbs(), bound);
    }
    bool IntersectsWith(const Point& p, Unit accuracy) const { return GetDistance(p) <= accuracy; }
    Point GetNearestPoint(Point p) const;  // the foot of `p`
    Point GetMirroredPoint(Point p) const { return p.GetMirrored(*this); }
    Azimuth GetMirroredAzimuth(Azimuth a) const { return a.GetMirrored(GetAzimuth()); }
    Point GetBasePoint() const;  // the point nearest to the origin
    Vector GetDirection() const { return {m_B, -m_A}; }
    Azimuth GetAzimuth() const { return GetDirection().GetAzimuth(); }
    Azimuth GetNormalAzimuth() const { return Vector(m_A, m_B).GetAzimuth(); }
    double GetX(double y) const;  // of a line that isn't horizontal
    double GetY(double x) const;  // of a line that isn't vertical
    Box GetBBox() const;          // unbounded, but flat for an axis-parallel line
    Unit GetEpsilon() const { return Unit(m_C).GetEpsilon(); }
    Segment GetSegmentInBox(const Box& box) const;  // crosses all of the box and reaches well beyond it

    // Where this line crosses another one; (k_InfiniteUnit, k_InfiniteUnit) for parallel lines. `GetCrossingPoint`
    // tells where this line crosses a segment, which must meet it.
    Point GetIntersectionWithLine(const Line& l) const;
    Point GetCrossingPoint(const Segment& s) const;
    // The stretch where two lines run within the accuracy of each other, or the point where they cross. The stretch
    // ends about `extent` away from the origin, or from the crossing.
    SuccessValue_T<Segment> GetCommonPartWithLine(const Line& l, Unit extent, Unit accuracy) const;
    // What the other shape has in common with the line within the accuracy, halfway between the two. For a segment,
    // this is the whole segment or one point.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;

    // The part of a segment that lies on the left of the line or on it. With a threshold, an end belongs to that part
    // if its signed distance is at least the threshold. A segment with only one such end is cut at the line, or at the
    // threshold if it doesn't cross the line.
    SuccessValue_T<Segment> ClipSegmentToPositiveSide(const Segment& s, Unit threshold = k_NullUnit) const;

    static constexpr io::ReadError k_MissingCode = k_ItemBad;
    std::array<double, 3> GetNumbers() const { return {m_A, m_B, m_C}; }
    static std::optional<Line> FromNumbers(const std::array<double, 3>& n);  // none when the normal isn't of length 1

    double m_A = 0, m_B = 1, m_C = 0;
};

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations return
