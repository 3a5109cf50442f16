/*
 * Converts between angles and their sines, cosines, tangents and cotangents. At quarter turns the
 * methods give exact values; most others pass through TrigTrunc_G, which can round them to a
 * number of decimals set in the environment.
 */
#include "math/geometry/Angle.h"

#include <cfloat>
#include <cstdlib>

namespace geom {
namespace {

// 10 to the power of the decimals to keep, or 0 when results stay as they are.
double GetTrigFactor_F() {
    const char* text = std::getenv("HVX_MODELLER_GEOMETRY_TRIG_TRUNC");
    if (!text) return 0;
    long decimals = std::strtol(text, nullptr, 10);
    return decimals >= 0 && decimals <= 15 ? std::pow(10.0, static_cast<double>(decimals)) : 0;
}

}  // namespace

double TrigTrunc_G(double x) {
    // Read once, at the first call; later changes of the environment have no effect.
    static const double factor = GetTrigFactor_F();
    if (factor == 0) return x;
    // Rounds the magnitude, so x and -x give opposite results. With 3 decimals the factor is 1000,
    // and 0.70710678 becomes floor(707.60678) / 1000 = 0.707.
    double rounded = std::floor(std::abs(x) * factor + 0.5) / factor;
    return x < 0 ? -rounded : rounded;
}
double TrigAcos_G(double x) { return TrigTrunc_G(std::acos(x)); }
double TrigAsin_G(double x) { return TrigTrunc_G(std::asin(x)); }
double TrigCos_G(double x) { return TrigTrunc_G(std::cos(x)); }
double TrigSin_G(double x) { return TrigTrunc_G(std::sin(x)); }
double TrigTan_G(double x) { return TrigTrunc_G(std::tan(x)); }
double TrigAtan2_G(double y, double x) { return TrigTrunc_G(std::atan2(y, x)); }

template <>
void Scalar<Angle>::CheckMagnitude() const {
    static constexpr AssertSource Assert{"lib/math/geometry/source/Angle"};
    Assert(std::abs(m_Value) <= DBL_MAX / 1000000 * 1001, "base::GetAbsOf_T (m_Value) <= DBL_MAX / 1000000 * 1001");
}

Angle Angle::ArcCos(double cosine) {
    // A cosine that rounding has pushed just above 1 fails here, so callers have to limit it
    // first.
    Assert(std::abs(cosine) <= 1, "base::GetAbsOf_T (d) <= 1.0");
    if (cosine == 1) return k_Degree_0;
    if (cosine == 0) return k_Degree_90;
    if (cosine == -1) return k_Degree_180;
    return Angle(TrigAcos_G(cosine));
}

Angle Angle::ArcSin(double sine) {
    Assert(std::abs(sine) <= 1, "base::GetAbsOf_T (d) <= 1.0");
    if (sine == 0) return k_Degree_0;
    if (sine == 1) return k_Degree_90;
    if (sine == -1) return -k_Degree_90;
    return Angle(TrigAsin_G(sine));
}

// Takes every tangent and does not round its result.
Angle Angle::ArcTan(double tangent) { return Angle(std::atan(tangent)); }

double Angle::GetSin() const {
    const Angle a = *this;
    // The double nearest to pi has a sine of about 1.2e-16, so without these cases a test for 0
    // would fail.
    if (a == k_Degree_0 || a.GetAbs() == k_Degree_180 || a == k_Degree_360) return 0;
    if (a == k_Degree_90 || a == -k_Degree_270) return 1;
    if (a == -k_Degree_90 || a == k_Degree_270) return -1;
    return TrigSin_G(m_Value);
}

double Angle::GetCos() const {
    const Angle a = *this;
    if (a == k_Degree_0 || a == k_Degree_360) return 1;
    if (a.GetAbs() == k_Degree_90 || a.GetAbs() == k_Degree_270) return 0;
    if (a.GetAbs() == k_Degree_180) return -1;
    return TrigCos_G(m_Value);
}

double Angle::GetTan() const {
    if (*this == k_Degree_0 || *this == k_Degree_180) return 0;
    // GetCos gives exactly 0 at 90 degrees, so this catches the angles without a tangent.
    Assert(GetCos() != 0, "GetCos() != 0");
    return TrigTan_G(m_Value);
}

double Angle::GetCot() const {
    if (*this == k_Degree_90 || *this == k_Degree_270) return 0;
    Assert(GetSin() != 0, "GetSin() != 0.0");
    return 1 / TrigTan_G(m_Value);
}

Azimuth Angle::ToAzimuth() const { return {k_Radians, GetModulo(k_Degree_360).ToDouble()}; }
// Gives the same direction within the turn that begins at base: 350 degrees with base -180 becomes
// 530, then 170, then -10.
Angle Angle::GetNormalized(Angle base) const { return (*this - base).GetModulo(k_Degree_360) + base; }

}  // namespace geom
