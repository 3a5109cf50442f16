#pragma once

#include "math/geometry/SuccessValue_T.h"
#include "math/geometry/Vector.h"

namespace geom {

struct Point : BlockForm<Point> {  // a position in metres
    double m_X = 0, m_Y = 0;

    constexpr Point() = default;
    constexpr Point(double x, double y) : m_X(x), m_Y(y) {}
    constexpr Vector ToVector() const { return {m_X, m_Y}; }

    constexpr Vector operator-(const Point& p) const { return {m_X - p.m_X, m_Y - p.m_Y}; }
    constexpr Point operator+(Vector v) const { return {m_X + v.m_X, m_Y + v.m_Y}; }
    constexpr Point operator-(Vector v) const { return {m_X - v.m_X, m_Y - v.m_Y}; }
    constexpr Point& operator+=(Vector v) { return *this = *this + v; }
    constexpr Point& operator-=(Vector v) { return *this = *this - v; }
    auto operator<=>(const Point&) const = default;           // by x, then y
    constexpr bool IsEqualTo(Point p, Unit accuracy) const {  // at most the accuracy apart on each axis
        return (*this - p).IsEqualTo({}, accuracy);
    }
    // The point halfway between the two, if they are equal within the accuracy.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    // The nearest of the points, if it is no farther than `d`. Among equally near points it is the first by x, then y.
    SuccessValue_T<Point> GetNearestPoint(std::span<const Point> points, Unit d) const;
    SuccessValue_T<Point> GetNearestPoint(const PointTree& points, Unit d) const;
    // Looks at the arcs that have an end no farther than `d`, and gives the nearer end of the nearest arc. Equally near
    // arcs are ordered by the distance of this end, then by its x and y. Without success the value is this point.
    SuccessValue_T<Point> GetNearestArcEndPoint(const EdgeTree& arcs, Unit d) const;

    constexpr bool IsCollinear(Point p, Point q) const;

    constexpr Point GetMidPoint(Point p) const { return {(m_X + p.m_X) * 0.5, (m_Y + p.m_Y) * 0.5}; }
    Point GetImage(const Motion& motion) const;
    Point GetTransformed(const Transformation& t) const;
    Point GetRotated(const Rotation& turn) const;
    Point GetInverseRotated(const Rotation& turn) const;
    Point GetScaled(const Scaling& about) const;
    Point GetScaled(Point center, double x_scale, double y_scale) const;
    Point GetMirrored(const Line& axis) const;
    Point SnapToGrid(Unit step) const;
    Point MapBetweenBoxes(const Box& from, const Box& to) const;

    bool IsInside(const Box& box) const;  // or on its border
    Box GetBBox() const;                  // without extent
    Unit GetEpsilon() const { return ToVector().GetEpsilon(); }
    constexpr Area GetDistanceSquareTo(Point p) const { return (*this - p).GetLengthSquare(); }
    Unit GetDistance(Point p, Unit bound = k_InfiniteUnit) const {  // never more than the bound
        return LimitDistance_G((*this - p).GetLength(), bound);
    }
    // From here to `p`, or `best`, whichever is shorter.
    DistanceSegment GetDistanceSegment(Point p, const DistanceSegment& best) const;
    static DistanceSegment GetDistanceSegment(std::span<const Point> points, Point p, const DistanceSegment& best);

    // The quadrant or octant of the position vector.
    int GetQuadrant(Unit tolerance) const { return ToVector().GetQuadrant(tolerance); }
    int GetExactQuadrant() const { return ToVector().GetExactQuadrant(); }
    int GetOctant() const { return ToVector().GetOctant(); }

    void DebugPrint(const AString& title) const;  // prints only while the debug flag is set

    std::array<double, 2> GetNumbers() const { return {m_X, m_Y}; }
    static std::optional<Point> FromNumbers(const std::array<double, 2>& n) { return Point(n[0], n[1]); }

private:
    static constexpr AssertSource Assert{"lib/math/geometry/source/Point"};
};
inline constexpr Vector::Vector(const Point& from, const Point& to) : Vector(to - from) {}
inline constexpr Point Vector::ToPoint() const { return {m_X, m_Y}; }

inline Azimuth GetAzimuthBetween_G(Point from, Point to) {  // 0 between equal points
    return from == to ? Azimuth() : (to - from).GetAzimuth();
}

Point GetMeanPoint_G(Point a, Point b, Point c);
Point GetMeanPoint_G(Point a, Point b, Point c, Point d);

// The tolerance within which two points are taken for the same point. It follows from the largest of their coordinates
// and of the differences between them.
Unit GetCombinedEpsilon_T(Point p, Point q);

// Which way the path from a by way of b to c turns, without any tolerance: k_NoTurn when the points are collinear.
constexpr CwCcw GetOrientation_G(Point a, Point b, Point c) {
    Area turn = (b - a).GetVectorProductWith(c - a);
    return turn.ToDouble() < 0 ? k_CW : turn.ToDouble() > 0 ? k_CCW : k_NoTurn;
}

constexpr bool Point::IsCollinear(Point p, Point q) const { return GetOrientation_G(*this, p, q) == k_NoTurn; }
constexpr bool IsCounterClockwise_G(Point a, Point b, Point c) { return GetOrientation_G(a, b, c) == k_CCW; }

// Orders points counter-clockwise round a centre, from +x; the centre itself comes first, and points in the same
// direction are ordered by x, then y.
bool LessByAzimuthAround_F(Point center, Point a, Point b);

// The dumps of the library print only while this flag is set.
bool GetGeomDebug_G();
void SetGeomDebug_G(bool print);
class GeomDebugScope {  // sets the flag while it lives
public:
    GeomDebugScope() { SetGeomDebug_G(true); }
    ~GeomDebugScope() { SetGeomDebug_G(m_Before); }
    GeomDebugScope(const GeomDebugScope&) = delete;

private:
    bool m_Before = GetGeomDebug_G();
};

}  // namespace geom
