#pragma once

#include "math/geometry/Shape.h"

namespace geom {

template <class Self>
class Round : public Relations<Self> {  // all that disc and outline share
public:
    Round(Point center, Unit radius);
    Self GetImage(const Motion& m) const;
    // extreme points, diameters, tangent line, Interpolate, SnapToGrid, GetBBox, GetEpsilon, IsPoint, IsEqualTo
    Point m_Center;
    Unit m_Radius;  // never negative; 0 makes a point
};
class Circumference : public Round<Circumference> {  // the outline alone: what lies inside does not meet it
public:
    Circumference() : Round({}, 0) {}
    using Round::Round;
    Circle GetCircle() const;
};
class Circle : public Round<Circle> {  // the disc
public:
    using Round::Round;
    Circumference GetCircumference() const;
};
class Triangle : public Relations<Triangle> {  // filled; any three points
public:
    Triangle(Point a, Point b, Point c);
    Point m_P1, m_P2, m_P3;
};

}  // namespace geom
