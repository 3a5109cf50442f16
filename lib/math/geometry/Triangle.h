#pragma once

#include <vector>

#include "math/geometry/Results.h"

namespace geom {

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
    Circle GetCircumcircle() const;  // for collinear vertices the disc over the longest side
    Box GetBBox() const;

    // Whether the triangle is a point or a segment within the accuracy. It is a segment when its height over the
    // longest side is no more than the accuracy. The optional targets, a vertex and the longest side, are written only
    // when the result is true.
    bool IsPoint(Unit accuracy, Point* point = nullptr) const;
    bool IsSegment(Unit accuracy, Segment* side = nullptr) const;

    IntersectionType GetOutlineIntersectionTypeWithPoint(Point p, Unit accuracy) const {
        return GetIntersectionType(p, accuracy);
    }
    // The part of a point, line or segment that lies in the triangle within the accuracy, in the same direction.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithLine(const Line& l, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;

    std::array<double, 6> GetNumbers() const { return {m_P1.m_X, m_P1.m_Y, m_P2.m_X, m_P2.m_Y, m_P3.m_X, m_P3.m_Y}; }
    static std::optional<Triangle> FromNumbers(const std::array<double, 6>& n) {
        return Triangle({n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]});
    }

    Point m_P1, m_P2, m_P3;
};

// The angle opposite the side `a` of a triangle with these sides.
Angle GetAngleFromSides_G(double a, double b, double c);
// The third corner over a base, at given distances from its start and its end, to the left of the base for k_CCW.
Point GetPointFromBase_G(const Segment& base, Unit fromStart, Unit fromEnd, CwCcw side);

}  // namespace geom
