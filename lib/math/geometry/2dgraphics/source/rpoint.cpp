/*
 * Moves a point around a centre and measures it against segments and lines, with the trigonometry
 * taken from grfuncs.
 */
#include "math/geometry/2dgraphics/rpoint.h"

#include "math/geometry/2dgraphics/grfuncs.h"
#include "math/geometry/Segment.h"

namespace geom {

void rpoint::Rotate(Angle angle, const Point& center) {
    const auto [c, s] = GetCosSin_G(angle.ToDouble());
    if (c == 1) return;
    const Vector v = *this - center;
    *this = center + Vector(v.m_X * c - v.m_Y * s, v.m_X * s + v.m_Y * c);
}

Point rpoint::GetNearestPointOnSegment(const Point& a, const Point& b) const {
    return Segment(a, b).GetNearestPoint(*this);
}

Unit rpoint::GetDistanceToLine(const rpoint& a, const rpoint& b) const {
    const Vector way = b - a;
    // The cross product is the area of a parallelogram on the base a to b, so dividing by the base
    // leaves the height.
    return a == b ? GetDistance(a) : (way.GetVectorProductWith(*this - a) / way.GetLength()).GetAbs();
}

}  // namespace geom
