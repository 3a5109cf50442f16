/*
 * Keeps directions as radians within one turn and measures the angles between them. The
 * constructor reduces its value to that turn, and GetAngleTo is the base of the other comparisons.
 */
#include <algorithm>

#include "math/geometry/Angle.h"

namespace geom {
namespace {
constexpr AssertSource Assert{"lib/math/geometry/source/Azimuth"};
}

Azimuth::Azimuth(AngleUnit unit, double value) : m_Value(Angle(unit, value).GetModulo(k_Degree_360).ToDouble()) {}

Azimuth Azimuth::GetOpposite() const {
    Azimuth opposite;
    opposite.m_Value = m_Value + k_Degree_180.ToDouble();
    // One subtraction is enough, as m_Value is less than a turn: 270 + 180 = 450 becomes 90
    // degrees.
    if (opposite.m_Value >= k_Degree_360.ToDouble()) opposite.m_Value -= k_Degree_360.ToDouble();
    return opposite;
}

Azimuth Azimuth::SwapXY() const {
    static const Azimuth diagonal(k_Degrees, 45);
    return GetMirrored(diagonal);
}

Azimuth Azimuth::GetMirrored(Azimuth axis) const {
    // With the axis at 45 degrees, 10 is 35 before it and lands 35 behind it, at 80.
    return {k_Radians, axis.m_Value + GetAngleTo(axis, k_CCW).ToDouble()};
}

Azimuth Azimuth::SnapToGrid(Angle step) const { return {k_Radians, Angle(m_Value).SnapToGrid(step).ToDouble()}; }

Azimuth Azimuth::Interpolate(Azimuth other, double rate) const {
    Angle sweep = GetAngleTo(other, k_CCW);
    // Takes the shorter way: from 10 to 350 degrees the sweep 340 becomes -20, so halfway is 0.
    if (sweep >= k_Degree_180) sweep -= k_Degree_360;
    return {k_Radians, m_Value + rate * sweep.ToDouble()};
}

Angle Azimuth::GetAngleTo(Azimuth other, CwCcw direction) const {
    Assert(direction == k_CW || direction == k_CCW, "direction == k_CW || direction == k_CCW");
    Angle sweep = Angle(other.m_Value - m_Value).GetNormalized(k_Degree_0);
    return direction == k_CW && sweep > k_Angle_0 ? sweep - k_Degree_360 : sweep;
}

Angle Azimuth::GetMinAngleTo(Azimuth other) const { return GetSignedMinAngleTo(other).GetAbs(); }

Angle Azimuth::GetSignedMinAngleTo(Azimuth other) const {
    Angle ccw = GetAngleTo(other, k_CCW), cw = -GetAngleTo(other, k_CW);
    Assert(ccw >= k_Angle_0 && cw >= k_Angle_0, "ccw >= k_Angle_0 && cw >= k_Angle_0");
    // Opposite directions tie and give -180 degrees.
    return cw > ccw ? ccw : -cw;
}

bool Azimuth::IsBetween(Azimuth start, Azimuth end, bool clockwise) const {
    if (*this == start || *this == end) return true;
    // Clockwise from start to end covers the same directions as counterclockwise from end to
    // start.
    if (clockwise) std::swap(start, end);
    return start.GetAngleTo(*this, k_CCW) <= start.GetAngleTo(end, k_CCW);
}

Angle Azimuth::GetEpsilon() const {
    double epsilon = m_Value * 0x1p-52;
    return Angle(epsilon == 0 ? 0x1p-1022 : epsilon);
}

}  // namespace geom
