#pragma once

#include "math/geometry/Shape.h"

namespace geom {

template <class Self>
class Round : public Relations<Self> {  // all that disc and outline share
public:
    Round(Point center, Unit radius) : m_Center(center), m_Radius(radius) {}
    Self GetImage(const Motion& m) const;
    bool IsPoint(Unit accuracy, Point* center = nullptr) const;  // with a radius up to the accuracy
    Box GetBBox() const;
    Unit GetEpsilon() const;
    // extreme points, diameters, tangent line, Interpolate, SnapToGrid, IsEqualTo
    Point m_Center;
    Unit m_Radius;  // never negative; 0 makes a point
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
};
class Circle : public Round<Circle> {  // the disc
public:
    using Round::Round;
    Circumference GetCircumference() const;
};
class Triangle : public Relations<Triangle> {  // filled; any three points
public:
    Triangle(Point a, Point b, Point c) : m_P1(a), m_P2(b), m_P3(c) {}
    Point m_P1, m_P2, m_P3;
};

}  // namespace geom
