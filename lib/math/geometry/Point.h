#pragma once

#include <compare>

#include "math/geometry/Angle.h"

namespace geom {

struct Vector {  // a displacement in metres
    double m_X = 0, m_Y = 0;
    auto operator<=>(const Vector&) const = default;
    Unit GetLength() const;  // exact along the axes, like every measure and direction here
    Vector GetWithLength(Unit length) const,
        GetNormal(Unit length) const;  // the normal is turned 90 degrees to the left
    Area GetScalarProductWith(Vector v) const,
        GetVectorProductWith(Vector v) const;  // the second is positive when v is to the left
};
struct Point {  // a position in metres
    double m_X = 0, m_Y = 0;
    auto operator<=>(const Point&) const = default;  // by x, then y
    Point GetImage(const Motion& motion) const;
    bool IsEqualTo(Point p, Unit accuracy) const;  // on each axis, inclusive: a square
    Unit GetDistance(Point p, Unit bound = k_InfiniteUnit) const;
};
CwCcw GetOrientation_G(Point a, Point b, Point c);  // how a, b, c turn

}  // namespace geom
