#pragma once

#include "math/geometry/Angle.h"
#include "math/geometry/BlockForm.h"

namespace geom {

struct Vector : BlockForm<Vector> {  // a displacement in metres; measures and directions are exact along the axes
    double m_X = 0, m_Y = 0;

    constexpr Vector() = default;
    constexpr Vector(double x, double y) : m_X(x), m_Y(y) {}
    constexpr Vector(const Point& from, const Point& to);
    explicit Vector(const Segment& s);  // from its start to its end
    Vector(Azimuth direction, Unit length);
    constexpr Point ToPoint() const;

    constexpr Vector operator+(Vector v) const { return {m_X + v.m_X, m_Y + v.m_Y}; }
    constexpr Vector operator-(Vector v) const { return {m_X - v.m_X, m_Y - v.m_Y}; }
    constexpr Vector operator-() const { return {-m_X, -m_Y}; }
    constexpr Vector operator*(double factor) const { return {m_X * factor, m_Y * factor}; }
    Vector operator/(double divisor) const {  // reports 0
        Assert(divisor != 0, "div");
        return *this * (1 / divisor);
    }
    constexpr Vector& operator+=(Vector v) { return *this = *this + v; }
    constexpr Vector& operator-=(Vector v) { return *this = *this - v; }
    auto operator<=>(const Vector&) const = default;
    constexpr bool IsEqualTo(Vector v, Unit accuracy) const {  // on each axis, inclusive
        return Unit(m_X - v.m_X).GetAbs() <= accuracy && Unit(m_Y - v.m_Y).GetAbs() <= accuracy;
    }
    constexpr bool IsNull() const { return m_X == 0 && m_Y == 0; }

    Vector GetRotated(Angle angle) const;
    Vector GetInverseRotated(Angle angle) const { return GetRotated(-angle); }
    constexpr Vector GetTurnedLeft() const { return {-m_Y, m_X}; }  // by 90 degrees
    Vector GetWithLength(Unit length) const;                        // of the null vector: itself, reported
    Vector GetNormal(Unit length) const { return GetTurnedLeft().GetWithLength(length); }
    Line GetLineThrough(const Point& p) const;
    Vector SnapToGrid(Unit step) const;

    constexpr Area GetLengthSquare() const { return m_X * m_X + m_Y * m_Y; }
    Unit GetLength() const { return GetHypotenuse_G(m_X, m_Y); }
    constexpr Area GetScalarProductWith(Vector v) const { return m_X * v.m_X + m_Y * v.m_Y; }
    constexpr Area GetVectorProductWith(Vector v) const { return m_X * v.m_Y - m_Y * v.m_X; }  // > 0: v is to the left
    Unit GetEpsilon() const;  // of the larger component

    // Of the direction; all report the null vector.
    Azimuth GetAzimuth() const;
    Angle GetAngleTo(Vector v, CwCcw direction) const;
    double GetCos() const;
    double GetSin() const;
    double GetSlope() const { return m_X == 0 ? 0 : m_Y / m_X; }         // 0 along the y axis
    double GetInverseSlope() const { return m_Y == 0 ? 0 : m_X / m_Y; }  // 0 along the x axis

    // Quadrants are numbered 1 to 4, octants 1 to 8, counter-clockwise from +x.
    int GetQuadrant(Unit tolerance) const;  // -1 within the tolerance of an axis
    int GetExactQuadrant() const;           // each holds the axis that it starts with; the null vector is in the first
    int GetOctant() const;                  // each holds the direction that it starts with

    // Opposite vectors are parallel. By distance: when moving both tips by d could make them so.
    bool IsParallelTo(Vector v, Angle accuracy) const;
    bool IsParallelToByDistance(Vector v, Unit d) const;
    bool IsPerpendicularTo(Vector v, Angle accuracy) const { return IsParallelTo(v.GetTurnedLeft(), accuracy); }
    bool IsPerpendicularToByDistance(Vector v, Unit d) const { return IsParallelToByDistance(v.GetTurnedLeft(), d); }
    // Whether less than a right angle lies between them.
    constexpr bool IsSameDirectionAs(Vector v) const { return GetScalarProductWith(v) > k_NullArea; }

    std::array<double, 2> GetNumbers() const { return {m_X, m_Y}; }
    static std::optional<Vector> FromNumbers(const std::array<double, 2>& n) { return Vector(n[0], n[1]); }

private:
    static constexpr AssertSource Assert{"lib/math/geometry/source/Vector"};
};
inline constexpr Vector k_NullVector;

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
    constexpr bool IsEqualTo(Point p, Unit accuracy) const {  // on each axis, inclusive: a square
        return (*this - p).IsEqualTo({}, accuracy);
    }
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;  // the midpoint of equal points
    // The nearest of the points that is no farther than `d`; of equally near ones the first by x, then y.
    SuccessValue_T<Point> GetNearestPoint(std::span<const Point> points, Unit d) const;
    SuccessValue_T<Point> GetNearestPoint(const PointTree& points, Unit d) const;
    // An end no farther than `d` of the nearest arc that has one; the nearer one, and else as above. Without success
    // the point itself.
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

    bool IsInside(const Box& box) const;  // closed
    Box GetBBox() const;                  // without extent
    Unit GetEpsilon() const { return ToVector().GetEpsilon(); }
    constexpr Area GetDistanceSquareTo(Point p) const { return (*this - p).GetLengthSquare(); }
    Unit GetDistance(Point p, Unit bound = k_InfiniteUnit) const {  // never more than the bound
        return LimitDistance_G((*this - p).GetLength(), bound);
    }
    DistanceSegment GetDistanceSegment(Point p, const DistanceSegment& best) const;  // from here to p, or a better best

    // Of the position vector.
    int GetQuadrant(Unit tolerance) const { return ToVector().GetQuadrant(tolerance); }
    int GetExactQuadrant() const { return ToVector().GetExactQuadrant(); }
    int GetOctant() const { return ToVector().GetOctant(); }

    void DebugPrint(const AString& title) const;  // while the debug flag is set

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

// The difference under which two points count as one: the tolerance of the largest coordinate or distance.
Unit GetCombinedEpsilon_T(Point p, Point q);

// How a, b, c turn, exactly: k_NoTurn when they are collinear.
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
