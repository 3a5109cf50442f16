#pragma once

#include "math/geometry/Unit.h"

namespace geom {

class Area : public Scalar<Area> {  // square metres; may be negative, as vector products are
public:
    constexpr Area(double value = 0) : Scalar(value) {}
    Unit GetSqrt() const {  // 0 for negative areas, which are reported
        Assert(m_Value >= 0, "m_Value >= 0");
        return m_Value <= 0 ? 0 : std::sqrt(m_Value);
    }

private:
    static constexpr AssertSource Assert{"lib/math/geometry/source/Area"};
};
template <>
void Scalar<Area>::CheckMagnitude() const;

inline constexpr Area k_NullArea = 0, k_Area_0 = 0, k_InfiniteArea = 1.797693134862316e302;

constexpr Area operator*(Unit a, Unit b) { return a.ToDouble() * b.ToDouble(); }
constexpr Unit operator/(Area a, Unit b) { return a.ToDouble() / b.ToDouble(); }
constexpr Area Unit::GetSquare() const { return *this * *this; }
inline Unit GetHypotenuse_G(Unit dx, Unit dy) {  // exact along the axes
    return dx == 0 ? dy.GetAbs() : dy == 0 ? dx.GetAbs() : (dx * dx + dy * dy).GetSqrt();
}

}  // namespace geom
