/*
 * Turns, resizes, measures and classifies 2D vectors. Vectors along a coordinate axis take
 * branches of their own in several methods, which gives exact results without roots or
 * trigonometry. A null vector has no direction, so methods that need one assert against it.
 * Quadrants and octants come from comparing coordinates alone.
 */
#include <algorithm>

#include "math/geometry/Point.h"
#include "math/geometry/Segment.h"

namespace geom {
namespace {

int GetSign_F(double x) { return x < 0 ? -1 : x > 0; }

}  // namespace

Vector::Vector(const Segment& s) : Vector(s.GetStart(), s.GetEnd()) {}
Vector::Vector(Azimuth direction, Unit length)
    : Vector(direction.GetCos() * length.ToDouble(), direction.GetSin() * length.ToDouble()) {}

Vector Vector::GetRotated(Angle angle) const {
    double cosine = angle.GetCos(), sine = angle.GetSin();
    return {m_X * cosine - m_Y * sine, m_X * sine + m_Y * cosine};
}

Vector Vector::GetWithLength(Unit length) const {
    Assert(!IsNull(), "*this != k_NullVector");
    if (m_X != 0 && m_Y != 0) return *this * (length / GetLength());
    // On an axis the signs alone give the direction: (0, -3) at length 5 becomes exactly (0, -5).
    return Vector(GetSign_F(m_X), GetSign_F(m_Y)) * length.ToDouble();
}

Vector Vector::SnapToGrid(Unit step) const {
    Assert(step >= 0, "c >= 0");
    return {Unit(m_X).SnapToGrid(step).ToDouble(), Unit(m_Y).SnapToGrid(step).ToDouble()};
}

Unit Vector::GetEpsilon() const { return std::max(Unit(m_X).GetEpsilon(), Unit(m_Y).GetEpsilon()); }

Azimuth Vector::GetAzimuth() const {
    if (m_X != 0 && m_Y != 0) return {k_Radians, TrigAtan2_G(m_Y, m_X)};
    if (!Assert(!IsNull(), "!IsNull()")) return {};
    if (m_Y == 0) return {k_Degrees, m_X < 0 ? 180.0 : 0.0};
    return {k_Degrees, m_Y < 0 ? 270.0 : 90.0};
}

Angle Vector::GetAngleTo(Vector v, CwCcw direction) const {
    Assert(!IsNull() && !v.IsNull(), "!IsNull() && !v.IsNull()");
    return GetAzimuth().GetAngleTo(v.GetAzimuth(), direction);
}

double Vector::GetCos() const {
    Assert(!IsNull(), "!IsNull()");
    return m_X == 0 || m_Y == 0 ? GetSign_F(m_X) : m_X / GetLength().ToDouble();
}

double Vector::GetSin() const {
    Assert(!IsNull(), "!IsNull()");
    return m_X == 0 || m_Y == 0 ? GetSign_F(m_Y) : m_Y / GetLength().ToDouble();
}

int Vector::GetQuadrant(Unit tolerance) const {
    // The comparison includes equality, so even at tolerance 0 a coordinate of exactly 0 counts as
    // on the axis.
    if (tolerance >= Unit(m_X).GetAbs() || tolerance >= Unit(m_Y).GetAbs()) return k_OnAxis;
    if (!Assert(!IsNull(), "sx != base::k_Zero || sy != base::k_Zero")) return k_OnAxis;
    if (m_X > 0) return m_Y < 0 ? 4 : 1;
    if (m_Y > 0) return 2;
    return m_X < 0 ? 3 : 4;
}

int Vector::GetExactQuadrant() const {
    // Each half axis belongs to one quadrant: positive x to 1, positive y to 2, negative x to 3
    // and negative y to 4. The null vector falls into 1.
    if (m_X > 0 && m_Y >= 0) return 1;
    if (m_X <= 0 && m_Y > 0) return 2;
    if (m_X < 0 && m_Y <= 0) return 3;
    return m_Y < 0 ? 4 : 1;
}

int Vector::GetOctant() const {
    // A diagonal belongs to the higher of its two octants: (1, 1) lies in 2 and (-1, 1) in 4.
    switch (GetExactQuadrant()) {
        case 1: return m_Y < m_X ? 1 : 2;
        case 2: return m_Y > -m_X ? 3 : 4;
        case 3: return m_X < m_Y ? 5 : 6;
        default: return m_X < -m_Y ? 7 : 8;
    }
}

bool Vector::IsParallelTo(Vector v, Angle accuracy) const {
    Assert(accuracy >= k_Degree_0, "accuracy >= k_Degree_0");
    if (accuracy >= k_Degree_90) return true;
    // The absolute value makes opposite directions parallel too.
    double product = GetVectorProductWith(v).GetAbs().ToDouble();
    // A null vector leaves here as parallel, before its length could become a divisor.
    if (product == 0) return true;
    if (accuracy == k_Angle_0) return false;
    double sine = product / (GetLength() * v.GetLength()).ToDouble();
    // Rounding can lift the sine slightly above 1, outside the range of the arc sine.
    return Angle(TrigAsin_G(std::min(sine, 1.0))) <= accuracy;
}

bool Vector::IsParallelToByDistance(Vector v, Unit d) const {
    if (IsEqualTo(k_NullVector, d) || v.IsEqualTo(k_NullVector, d)) return true;
    if (d == 0) return IsParallelTo(v, k_Degree_0);
    // Moving an end by `d` tilts a vector by about `d` over its length. Lengths 10 and 20 with `d`
    // = 0.1 allow 0.01 + 0.005 = 0.015 radians.
    return IsParallelTo(v, Angle(d / GetLength() + d / v.GetLength()));
}

}  // namespace geom
