#pragma once

#include <compare>

#include "math/geometry/Unit.h"

namespace geom {

class Angle : public Scalar<Angle> {  // a turn in radians, counter-clockwise positive, never normalised by itself
public:
    constexpr explicit Angle(double radians = 0) : Scalar(radians) {}
    Angle(AngleUnit unit, double value);
    double ToDouble(AngleUnit unit = k_Radians) const;
    double GetSin() const, GetCos() const, GetTan() const, GetCot() const;  // exact at multiples of 90 degrees
};
class Azimuth {  // a direction in [0, 2 pi), 0 along +x
public:
    Azimuth() = default;
    Azimuth(AngleUnit unit, double value);                   // normalises
    Azimuth Interpolate(Azimuth other, double rate) const;   // 0: this, 1: other, the short way round
    Angle GetAngleTo(Azimuth other, CwCcw direction) const;  // [0, 2 pi) or (-2 pi, 0]
    bool IsBetween(Azimuth start, Azimuth end, bool clockwise) const;
    auto operator<=>(const Azimuth&) const = default;
    // GetSignedMinAngleTo GetEpsilon
private:
    double m_Value = 0;
};
double TrigTrunc_G(double x);  // the rounding that HVX_MODELLER_GEOMETRY_TRIG_TRUNC asks for
extern const Angle k_Degree_0, k_Degree_90, k_Degree_180, k_Degree_270, k_Degree_360, k_SmallAngle;

}  // namespace geom
