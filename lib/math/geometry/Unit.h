#pragma once

#include "math/geometry/Forward.h"
#include "plinth/Numbers.h"

namespace geom {

template <class Self>
class Scalar {  // one double, and what lengths, areas and angles have in common
public:
    constexpr double ToDouble() const { return m_Value; }
    constexpr Self GetAbs() const { return Self(m_Value < 0 ? -m_Value : m_Value); }
    base::Sign GetSign() const;
    Self GetEpsilon() const;  // 1000 * |value| * 2^-52, for 0: 1000 * 2^-1022
    Self GetModulo(Self modulus) const;
    Self SnapToGrid(Self step) const;  // the nearest multiple, halves away from 0; step 0 changes nothing
    // + - * / with each other and with numbers, comparisons; <= is "not greater", so NaN counts as within
protected:
    constexpr explicit Scalar(double value) : m_Value(value) {}
    double m_Value;
};
class Unit : public Scalar<Unit> {  // a length in metres; may be negative
public:
    constexpr Unit(double metres = 0) : Scalar(metres) {}
    Area GetSquare() const;
};
class Area : public Scalar<Area> {  // square metres; Unit * Unit gives one, Area / Unit a Unit
public:
    constexpr Area(double value = 0) : Scalar(value) {}
    Unit GetSqrt() const;  // exact for 0, 1 and 4; 0 for negative areas
};
Unit GetHypotenuse_G(Unit dx, Unit dy);  // exact along the axes
inline constexpr Unit k_NullUnit = 0, k_Unit_0 = 0, k_InfiniteUnit = 1.797693134862316e302;
inline constexpr Area k_NullArea = 0, k_Area_0 = 0, k_InfiniteArea = 1.797693134862316e302;

}  // namespace geom
