#pragma once

#include <algorithm>
#include <vector>

#include "math/geometry/Segment.h"
#include "math/geometry/Shape.h"

namespace geom {

// All that disc and outline share: a centre and a radius, which is never negative; with 0 it is a point.
template <class Self>
class Round : public Relations<Self> {
public:
    Round(Point center, Unit radius) : m_Center(center), m_Radius(radius) {
        Assert(radius >= k_NullUnit, "radius >= k_NullUnit");
    }
    explicit Round(const Segment& diameter) : Round(diameter.GetMidPoint(), diameter.GetLength() * 0.5) {}
    Self GetImage(const Motion& m) const;
    Self Interpolate(const Self& other, double rate) const;  // 0: this, 1: the other
    Self SnapToGrid(Unit grid) const;                        // centre and radius

    bool IsPoint(Unit accuracy, Point* center = nullptr) const;  // with a radius up to the accuracy
    bool IsEqualTo(const Self& other, Unit accuracy) const;      // by their boxes
    Box GetBBox() const;

    Point GetRightmostPoint() const { return m_Center + Vector(m_Radius.ToDouble(), 0); }
    Point GetTopmostPoint() const { return m_Center + Vector(0, m_Radius.ToDouble()); }
    Point GetLeftmostPoint() const { return m_Center - Vector(m_Radius.ToDouble(), 0); }
    Point GetBottommostPoint() const { return m_Center - Vector(0, m_Radius.ToDouble()); }
    Point GetPointAtAzimuth(Azimuth a) const { return m_Center + Vector(a, m_Radius); }
    Segment GetDiameter(Azimuth a) const { return {m_Center - Vector(a, m_Radius), GetPointAtAzimuth(a)}; }
    Segment GetAxisDiameter(int direction) const;  // 0 to the right, 1 up, 2 to the left, 3 down

    // The centre and the radius. A negative radius doesn't read.
    static constexpr int k_MissingCode = -1;
    std::array<double, 3> GetNumbers() const { return {m_Center.m_X, m_Center.m_Y, m_Radius.ToDouble()}; }
    static std::optional<Self> FromNumbers(const std::array<double, 3>& n) {
        return n[2] < 0 ? std::nullopt : std::optional(Self({n[0], n[1]}, n[2]));
    }

    Point m_Center;
    Unit m_Radius;

protected:
    static constexpr AssertSource Assert{"lib/math/geometry/Circle"};
};

template <class Self>
bool Round<Self>::IsPoint(Unit accuracy, Point* center) const {
    if (m_Radius > accuracy) return false;
    if (center) *center = m_Center;
    return true;
}

class Circumference : public Round<Circumference> {  // the outline alone: what lies inside does not meet it
public:
    Circumference() : Round({}, 0) {}
    using Round::Round;
    Circle GetCircle() const;
    Circumference GetCircumference() const { return *this; }  // as a disc does

    Unit GetLength() const { return m_Radius * k_Degree_360.ToDouble(); }
    Unit GetSignedDistanceToPoint(Point p) const { return (p - m_Center).GetLength() - m_Radius; }  // inside negative
    Point GetNearestPoint(Point p) const;  // the rightmost one for the centre
    Line GetTangentLine(Azimuth a) const;  // touches at that azimuth, with the circle on its right
    // The outline that touches this one at an azimuth: from outside with side 1, else from inside.
    Circumference GetTangentCircle(Azimuth a, Unit radius, int side) const;

    // Where another shape meets the outline within the accuracy: along a line or segment in its direction. Of two
    // outlines the point on the left of the way from this centre to the other comes first; equal ones have a full
    // circle in common.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    Crossings GetIntersectionsWithLine(const Line& l, Unit accuracy) const;
    Crossings GetIntersectionsWithSegment(const Segment& s, Unit accuracy) const;
    ArcIntersections GetIntersectionsWithCircumference(const Circumference& c, Unit accuracy) const;

    // Points at even steps from `start` on: a given number of them, steps up to `maxStep`, or chords within `maxError`.
    // A closed run repeats its first point at the end; a radius of 0 gives the centre alone.
    std::vector<Point> GetApproximationPointsByCount(CwCcw direction, Azimuth start, bool closed, int count) const;
    std::vector<Point> GetApproximationPoints(CwCcw direction, Azimuth start, bool closed, Angle maxStep) const;
    std::vector<Point> GetApproximationPointsByError(CwCcw direction, Azimuth start, bool closed, Unit maxError) const;
    // Appends them as the settings say, and answers how many.
    int GetApproximationPoints(CwCcw direction, bool lastPointToo, const CurveApproximation& settings,
                               std::vector<Point>& points) const;
};

class Circle : public Round<Circle> {  // the disc
public:
    using Round::Round;
    Circle(Point a, Point b) : Circle(Segment(a, b)) {}  // with the ends of a diameter
    Circle(const Circle& a, const Circle& b);            // the smallest round both
    Circumference GetCircumference() const;
    Circle GetExpanded(Unit amount) const { return {m_Center, m_Radius + amount}; }

    Area GetArea() const { return m_Radius.GetSquare() * k_Degree_180.ToDouble(); }
    Point GetPointToward(Point p) const { return m_Center + (p - m_Center).GetWithLength(m_Radius); }
    Line GetTangentLine(Azimuth a) const;  // touches at that azimuth, with the disc on its left
    // Whether all of the disc lies in one quadrant seen from a point.
    bool GetQuadrant(Point origin, int* quadrant = nullptr) const;
    // On the line through both centres the point with the same power for both discs, on the common chord if there is
    // one. Of two discs inside each other a point of the inner one; of concentric ones the centre.
    Point GetRadicalPoint(const Circle& c) const;

    // What lies in the disc within the accuracy. A point outside moves halfway to the outline, a line or segment that
    // only touches it gives a point.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithLine(const Line& l, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;

    // The disc stretched about a point by a factor for each axis; an ellipse within the accuracy.
    Polygon GetScaledPolygon(Point center, double x_scale, double y_scale, Unit accuracy) const;

    using Relations::GetDistance;
    using Relations::IntersectsWith;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const {
        return LimitDistance_G(std::max((p - m_Center).GetLength() - m_Radius, k_NullUnit), bound);
    }
    Unit GetDistance(const Circle& c, Unit bound = k_InfiniteUnit) const {
        return LimitDistance_G(std::max((c.m_Center - m_Center).GetLength() - m_Radius - c.m_Radius, k_NullUnit),
                               bound);
    }
    bool IntersectsWith(const Point& p, Unit accuracy) const { return GetDistance(p) <= accuracy; }
    bool IntersectsWith(const Circle& c, Unit accuracy) const { return GetDistance(c) <= accuracy; }
    // Of two discs that meet at the radical point, of a line that does at the foot of the centre.
    using Relations::GetDistanceSegment;
    DistanceSegment GetDistanceSegment(const Circle& c, const DistanceSegment& best) const;
    DistanceSegment GetDistanceSegment(const Line& l, const DistanceSegment& best) const;
};

// The outline drawn with a width, half of it to each side.
PolygonWithHoles ComputeThickCircumferencePolygon_G(const Circumference& circle, Unit width);

// Fillets: a circle of a given radius that touches two lines or outlines. It lies on the left of a line with side 0,
// else on its right; within an outline with side 0, else outside.

Point GetFilletCenter_G(const Line& line1, int side1, const Line& line2, int side2, Unit radius);
// From its touching point on the first line to that on the second, by the short way unless `longWay` is set.
Arc GetFilletArc_G(const Line& line1, int side1, const Line& line2, int side2, Unit radius, bool longWay = false);
// There may be two such circles. Choice 0 takes the centre on the left of the way from the first centre to the second,
// 1 the other one. None when there are not two.
SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c1, int side1, const Circumference& c2, int side2,
                                        Unit radius, int choice);
// Choice 1 takes the first one along the line, others the second. The order of the last two arguments differs.
SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c, int side, const Line& line, int lineSide, int choice,
                                        Unit radius);

// All that lies between any three points. Sides are numbered 1 to 3, from the first vertex on.
class Triangle : public Relations<Triangle> {
public:
    Triangle(Point a, Point b, Point c) : m_P1(a), m_P2(b), m_P3(c) {}
    Triangle GetImage(const Motion& m) const { return {m(m_P1), m(m_P2), m(m_P3)}; }
    Triangle SnapToGrid(Unit grid) const {
        return {m_P1.SnapToGrid(grid), m_P2.SnapToGrid(grid), m_P3.SnapToGrid(grid)};
    }

    Point GetFirstVertex() const { return m_P1; }
    Segment GetSide(int n) const;
    std::vector<Segment> GetSides() const { return {{m_P1, m_P2}, {m_P2, m_P3}, {m_P3, m_P1}}; }
    // Along a side; with `oriented` the triangle lies on its left.
    Line GetSideLine(int n, bool oriented) const;

    Area GetSignedArea() const { return (m_P2 - m_P1).GetVectorProductWith(m_P3 - m_P1) * 0.5; }  // k_CCW: positive
    Area GetArea() const { return GetSignedArea().GetAbs(); }
    CwCcw GetOrientation() const { return GetOrientation_G(m_P1, m_P2, m_P3); }
    Point GetCentroid() const;
    Circle GetCircumcircle() const;  // of collinear vertices the disc over the longest side
    Box GetBBox() const;

    // What it is within the accuracy: a segment when it is no higher than that over its longest side. The optional
    // targets, a vertex and that side, are written only when the answer is yes.
    bool IsPoint(Unit accuracy, Point* point = nullptr) const;
    bool IsSegment(Unit accuracy, Segment* side = nullptr) const;

    IntersectionType GetOutlineIntersectionTypeWithPoint(Point p, Unit accuracy) const {
        return GetIntersectionType(p, accuracy);
    }
    // What lies in the triangle within the accuracy, in its direction.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithLine(const Line& l, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;

    std::array<double, 6> GetNumbers() const { return {m_P1.m_X, m_P1.m_Y, m_P2.m_X, m_P2.m_Y, m_P3.m_X, m_P3.m_Y}; }
    static std::optional<Triangle> FromNumbers(const std::array<double, 6>& n) {
        return Triangle({n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]});
    }

    Point m_P1, m_P2, m_P3;
};

// Opposite the side `a` of a triangle with these sides.
Angle GetAngleFromSides_G(double a, double b, double c);
// The third corner over a base, at given distances from its start and its end, to the left of the base for k_CCW.
Point GetPointFromBase_G(const Segment& base, Unit fromStart, Unit fromEnd, CwCcw side);

}  // namespace geom
