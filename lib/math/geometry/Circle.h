#pragma once

#include <vector>

#include <algorithm>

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
    Circumference GetCircumference() const;
    using Relations::GetDistance;
    using Relations::IntersectsWith;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const {
        return std::clamp((p - m_Center).GetLength() - m_Radius, k_NullUnit, bound);
    }
    Unit GetDistance(const Circle& c, Unit bound = k_InfiniteUnit) const {
        return std::clamp((c.m_Center - m_Center).GetLength() - m_Radius - c.m_Radius, k_NullUnit, bound);
    }
    bool IntersectsWith(const Point& p, Unit accuracy) const { return GetDistance(p) <= accuracy; }
    bool IntersectsWith(const Circle& c, Unit accuracy) const { return GetDistance(c) <= accuracy; }
};
class Triangle : public Relations<Triangle> {  // filled; any three points
public:
    Triangle(Point a, Point b, Point c) : m_P1(a), m_P2(b), m_P3(c) {}
    Point m_P1, m_P2, m_P3;
};

}  // namespace geom
