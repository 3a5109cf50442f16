#pragma once

#include "math/geometry/Unit.h"

namespace geom {

class Angle : public Scalar<Angle> {  // a turn in radians, positive counter-clockwise; may exceed a full turn
public:
    constexpr explicit Angle(double radians = 0) : Scalar(radians) {}
    constexpr Angle(AngleUnit unit, double value) : Scalar(IsUnit(unit) ? value * k_RadiansPer[unit] : 0) {}
    constexpr double ToDouble(AngleUnit unit = k_Radians) const {
        return IsUnit(unit) ? m_Value * k_PerRadian[unit] : 0;
    }

    // Arc cosine and arc sine report arguments beyond 1 and return NaN. Right angles come out exactly.
    static Angle ArcCos(double cosine);
    static Angle ArcSin(double sine);
    static Angle ArcTan(double tangent);

    // Sine and cosine are exact at multiples of 90 degrees from -270 to 360. Tangent and cotangent report their poles.
    double GetSin() const;
    double GetCos() const;
    double GetTan() const;
    double GetCot() const;

    Azimuth ToAzimuth() const;
    Angle GetNormalized(Angle base) const;  // the same direction within [base, base + 2 pi)

    // Stored as a named value of a function block, in degrees.
    io::ReadError ReadFromFuncPtr(const io::CBlock& func, std::wstring_view name) { return ReadFromBlock(func, name); }
    bool WriteToFuncPtr(io::CBlock& func, std::wstring_view name) const { return WriteToBlock(func, name); }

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

// The environment variable HVX_MODELLER_GEOMETRY_TRIG_TRUNC, from 0 to 15, is the number of decimals to which the whole
// library rounds its trigonometric results. Geometry then compares equal between machines whose functions differ in the
// last bits. The variable is read once.
double TrigTrunc_G(double x);
double TrigAcos_G(double x);
double TrigAsin_G(double x);
double TrigCos_G(double x);
double TrigSin_G(double x);
double TrigTan_G(double x);
double TrigAtan2_G(double y, double x);

}  // namespace geom

#include "math/geometry/Azimuth.h"  // angles lie between two azimuths
