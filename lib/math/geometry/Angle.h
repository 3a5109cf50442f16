#pragma once

#include "math/geometry/Unit.h"

namespace geom {

class Angle : public Scalar<Angle> {  // a turn in radians, counter-clockwise positive, never normalised by itself
public:
    constexpr explicit Angle(double radians = 0) : Scalar(radians) {}
    constexpr Angle(AngleUnit unit, double value) : Scalar(IsUnit(unit) ? value * k_RadiansPer[unit] : 0) {}
    constexpr double ToDouble(AngleUnit unit = k_Radians) const {
        return IsUnit(unit) ? m_Value * k_PerRadian[unit] : 0;
    }

    // The inverse functions report arguments beyond 1 and answer NaN. Right angles come out exactly.
    static Angle ArcCos(double cosine);
    static Angle ArcSin(double sine);
    static Angle ArcTan(double tangent);

    // Exact at multiples of 90 degrees up to a full turn. Tangent and cotangent report their poles.
    double GetSin() const;
    double GetCos() const;
    double GetTan() const;
    double GetCot() const;

    Azimuth ToAzimuth() const;
    Angle GetNormalized(Angle base) const;  // the same direction within [base, base + 2 pi)

private:
    static constexpr double k_RadiansPer[] = {0.017453292519943295, 1, 1.5707963267948966, 0.7853981633974483};
    static constexpr double k_PerRadian[] = {57.29577951308232, 1, 0.6366197723675814, 1.2732395447351628};
    static constexpr bool IsUnit(AngleUnit unit) {
        return (unit >= k_Degrees && unit <= k_HalfRightAngles) || Assert(false, "!\"This should never happen!\"");
    }
    static constexpr AssertSource Assert{"lib/math/geometry/source/Angle"};
};
template <>
void Scalar<Angle>::CheckMagnitude() const;

inline constexpr Angle k_Angle_0, k_Degree_0, k_Degree_45{k_Degrees, 45}, k_Degree_90{k_Degrees, 90},
    k_Degree_180{k_Degrees, 180}, k_Degree_270{k_Degrees, 270}, k_Degree_360{k_Degrees, 360};
inline constexpr Angle k_SmallAngle{9.999999999999999e-51};  // the smallest sweep of an arc

class Azimuth {  // a direction in [0, 2 pi), 0 along +x, counter-clockwise
public:
    constexpr Azimuth() = default;
    Azimuth(AngleUnit unit, double value);  // normalises
    constexpr double ToDouble() const { return m_Value; }
    constexpr double ToDegrees() const { return ToUnit(k_Degrees); }
    constexpr double ToUnit(AngleUnit unit) const { return Angle(m_Value).ToDouble(unit); }
    constexpr double ToRightAngles() const { return ToUnit(k_RightAngles); }
    constexpr double ToHalfRightAngles() const { return ToUnit(k_HalfRightAngles); }

    double GetSin() const { return Angle(m_Value).GetSin(); }
    double GetCos() const { return Angle(m_Value).GetCos(); }
    double GetTan() const { return Angle(m_Value).GetTan(); }
    double GetCot() const { return Angle(m_Value).GetCot(); }

    Azimuth GetOpposite() const;
    Azimuth SwapXY() const;                                            // mirrored in the diagonal
    Azimuth GetMirrored(Azimuth axis) const;                           // in a line of that direction
    Azimuth SnapToGrid(Angle step) const;                              // step 0 changes nothing
    Azimuth Interpolate(Azimuth other, double rate) const;             // 0: this, 1: other, the short way round
    Angle GetAngleTo(Azimuth other, CwCcw direction) const;            // [0, 2 pi) or (-2 pi, 0]
    Angle GetMinAngleTo(Azimuth other) const;                          // [0, pi]
    Angle GetSignedMinAngleTo(Azimuth other) const;                    // [-pi, pi): a half turn goes clockwise
    bool IsBetween(Azimuth start, Azimuth end, bool clockwise) const;  // ends included
    Angle GetEpsilon() const;                                          // a thousandth of the tolerance of an angle
    auto operator<=>(const Azimuth&) const = default;

    // As a named value in degrees. 0: read; 2: missing; -1: no number.
    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block, std::wstring_view name) const;

private:
    double m_Value = 0;
};

// HVX_MODELLER_GEOMETRY_TRIG_TRUNC, read once, asks for the trigonometric results of the whole library to be rounded to
// 0 to 15 decimals, so that geometry compares equal between machines whose functions differ in the last bits.
double TrigTrunc_G(double x);
double TrigAcos_G(double x);
double TrigAsin_G(double x);
double TrigCos_G(double x);
double TrigSin_G(double x);
double TrigTan_G(double x);
double TrigAtan2_G(double y, double x);

}  // namespace geom
