#pragma once

#include <limits>

#include "math/geometry/Point.h"

namespace geom {

// An entry of an outline: a vertex, or a control point between two vertices. The x of a control point is the height of
// the arc that joins these vertices, with the same sign as `Arc::GetHeight`.
struct rpoint : Point {
    static constexpr double k_ControlPt = std::numeric_limits<double>::max();  // the y of every control point

    constexpr rpoint() = default;
    constexpr rpoint(double x, double y) : Point(x, y) {}
    constexpr rpoint(const Point& p) : Point(p) {}

    constexpr bool IsControlPt() const { return m_Y == k_ControlPt; }
    Unit GetHeight() const {
        Assert(IsControlPt(), "IsControlPt()");
        return m_X;
    }

    // Compares each axis. Unlike in `Point`, a difference of exactly the tolerance is too much.
    constexpr bool IsEqualTo(const Point& p, Unit tolerance) const {
        return Unit(m_X - p.m_X).GetAbs() < tolerance && Unit(m_Y - p.m_Y).GetAbs() < tolerance;
    }
    constexpr bool operator==(const rpoint& p) const { return IsEqualTo(p, 1e-9); }

    rpoint& operator/=(double divisor) {
        Assert(divisor != 0, "f");
        return *this = {m_X * (1 / divisor), m_Y * (1 / divisor)};
    }

    // For vertices only. Turns by about a multiple of 90 degrees are exact, and turns too small to change the cosine do
    // nothing.
    void Rotate(Angle angle, const Point& center);
    Point GetNearestPointOnSegment(const Point& a, const Point& b) const;
    // The distance to the line through both points or, if they are equal, to `a`.
    Unit GetDistanceToLine(const rpoint& a, const rpoint& b) const;

private:
    static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/rpoint"};
};

// Some texts can't hold the largest double, so the y of a control point is stored as 1e200. Every y from 1e199 on is
// read as that of a control point.
constexpr double ToStoredY_G(double y) { return y == rpoint::k_ControlPt ? 1e200 : y; }
constexpr double FromStoredY_G(double y) { return y >= 1e199 ? rpoint::k_ControlPt : y; }

}  // namespace geom
