#pragma once

#include "math/geometry/Shape.h"

namespace geom {

enum AxisDirection : int { k_Rightwards = 0, k_Upwards = 1, k_Leftwards = 2, k_Downwards = 3 };

// What `Circle`, the disc, and `Circumference`, its outline, have in common: a centre and a radius. The radius is never
// negative; a shape with a radius of 0 is a point.
template <class Self>
class Round : public Relations<Self> {
public:
    Round(Point center, Unit radius) : m_Center(center), m_Radius(radius) {
        Assert(radius >= k_NullUnit, k_IsDisc ? "m_Radius >= k_Unit_0" : "radius >= k_NullUnit");
    }
    explicit Round(const Segment& diameter);
    Self GetImage(const Motion& m) const;
    Self Interpolate(const Self& other, double rate) const;  // 0: this, 1: the other
    Self SnapToGrid(Unit grid) const;                        // centre and radius

    bool IsPoint(Unit accuracy, Point* center = nullptr) const;  // whether the radius is within the accuracy
    bool IsEqualTo(const Self& other, Unit accuracy) const;      // by their boxes
    Box GetBBox() const;

    Point GetRightmostPoint() const { return m_Center + Vector(m_Radius.ToDouble(), 0); }
    Point GetTopmostPoint() const { return m_Center + Vector(0, m_Radius.ToDouble()); }
    Point GetLeftmostPoint() const { return m_Center - Vector(m_Radius.ToDouble(), 0); }
    Point GetBottommostPoint() const { return m_Center - Vector(0, m_Radius.ToDouble()); }
    Point GetPointAtAzimuth(Azimuth a) const { return m_Center + Vector(a, m_Radius); }
    Segment GetDiameter(Azimuth a) const;
    Segment GetAxisDiameter(AxisDirection direction) const;

    // Stored as centre and radius. Reading refuses a negative radius.
    static constexpr io::ReadError k_MissingCode = k_ItemBad;
    std::array<double, 3> GetNumbers() const { return {m_Center.m_X, m_Center.m_Y, m_Radius.ToDouble()}; }
    static std::optional<Self> FromNumbers(const std::array<double, 3>& n) {
        return n[2] < 0 ? std::nullopt : std::optional(Self({n[0], n[1]}, n[2]));
    }

    Point m_Center;
    Unit m_Radius;

protected:
    static constexpr bool k_IsDisc = std::same_as<Self, Circle>;
    static constexpr AssertSource Assert{k_IsDisc ? "lib/math/geometry/Circle" : "lib/math/geometry/Circumference"};
};

template <class Self>
bool Round<Self>::IsPoint(Unit accuracy, Point* center) const {
    if (m_Radius > accuracy) return false;
    if (center) *center = m_Center;
    return true;
}

}  // namespace geom
