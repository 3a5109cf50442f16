#pragma once

#include <cmath>
#include <compare>
#include <string_view>

#include "math/geometry/Forward.h"
#include "plinth/Numbers.h"
#include "plinth/Report.h"

namespace geom {

// What lengths, areas and angles have in common. Each is one double. Two of a kind can be added and compared, and each
// can be multiplied and divided by plain numbers. `a <= b` means that a is not greater than b, so it also holds when
// one of them is NaN; `a >= b` likewise.
template <class Self>
class Scalar {
public:
    constexpr double ToDouble() const { return m_Value; }
    constexpr Self GetAbs() const { return Self(m_Value < 0 ? -m_Value : m_Value); }
    constexpr base::Sign GetSign() const {
        return m_Value < 0 ? base::k_Minus : m_Value > 0 ? base::k_Plus : base::k_Zero;
    }
    // The tolerance within which values of this size count as equal.
    // It is 1000 * |value| * 2^-52, or 1000 * 2^-1022 for the value 0.
    Self GetEpsilon() const {
        if (!(GetAbs().ToDouble() <= 1.797693134862316e302)) CheckMagnitude();
        double epsilon = GetAbs().ToDouble() * 0x1p-52;
        return Self(1000 * (epsilon == 0 ? 0x1p-1022 : epsilon));
    }
    Self GetModulo(Self modulus) const { return Self(base::GetModulo_T(m_Value, modulus.ToDouble())); }  // [0, modulus)
    Self SnapToGrid(Self step) const {  // the nearest multiple, halves away from 0; step 0 changes nothing
        double s = step.ToDouble();
        return Self(s == 0 ? m_Value : base::RoundDivide_T(m_Value, s) * s);
    }

    // Stored as a named value of a block or function block, angles in degrees. Reading anything but a number gives
    // k_ItemBad. Writers return true.
    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block, std::wstring_view name) const;

    constexpr Self operator-() const { return Self(-m_Value); }
    constexpr Self& operator+=(Self b) { return Set(m_Value + b.ToDouble()); }
    constexpr Self& operator-=(Self b) { return Set(m_Value - b.ToDouble()); }
    constexpr Self& operator*=(double factor) { return Set(m_Value * factor); }
    constexpr Self& operator/=(double divisor) { return Set(m_Value / divisor); }
    friend constexpr Self operator+(Self a, Self b) { return Self(a.ToDouble() + b.ToDouble()); }
    friend constexpr Self operator-(Self a, Self b) { return Self(a.ToDouble() - b.ToDouble()); }
    friend constexpr Self operator*(Self a, double factor) { return Self(a.ToDouble() * factor); }
    friend constexpr Self operator*(double factor, Self a) { return Self(factor * a.ToDouble()); }
    friend constexpr Self operator/(Self a, double divisor) { return Self(a.ToDouble() / divisor); }
    friend constexpr double operator/(Self a, Self b) { return a.ToDouble() / b.ToDouble(); }

    friend constexpr bool operator==(Self a, Self b) { return a.ToDouble() == b.ToDouble(); }
    friend constexpr bool operator<(Self a, Self b) { return a.ToDouble() < b.ToDouble(); }
    friend constexpr bool operator>(Self a, Self b) { return a.ToDouble() > b.ToDouble(); }
    friend constexpr bool operator<=(Self a, Self b) { return !(a.ToDouble() > b.ToDouble()); }
    friend constexpr bool operator>=(Self a, Self b) { return !(a.ToDouble() < b.ToDouble()); }
    friend constexpr std::partial_ordering operator<=>(Self a, Self b) { return a.ToDouble() <=> b.ToDouble(); }

protected:
    constexpr explicit Scalar(double value) : m_Value(value) {}
    double m_Value;

private:
    constexpr Self& Set(double value) {
        m_Value = value;
        return static_cast<Self&>(*this);
    }
    void CheckMagnitude() const;  // reports values that are too large to have a tolerance
};

class Unit : public Scalar<Unit> {  // a length in metres; may be negative
public:
    constexpr Unit(double metres = 0) : Scalar(metres) {}
    constexpr Area GetSquare() const;
    Unit SnapToGrid(Unit step) const {  // reports a negative step
        Assert(step.m_Value >= 0, "c >= k_NullUnit");
        return Scalar::SnapToGrid(step);
    }

    // Reads the first value of a function block, which must be unnamed; writes another unnamed value at the end.
    io::ReadError ReadFromFuncPtr(const io::CBlock& func);
    bool WriteToFuncPtr(io::CBlock& func) const;

private:
    static constexpr AssertSource Assert{"lib/math/geometry/source/Unit"};
};
template <>
void Scalar<Unit>::CheckMagnitude() const;

inline constexpr Unit k_NullUnit = 0, k_Unit_0 = 0, k_InfiniteUnit = 1.797693134862316e302;

// The distance that a search returns: never more than its bound, which must not be negative.
inline Unit LimitDistance_G(Unit distance, Unit bound) {
    static constexpr AssertSource Assert{"lib/math/geometry/GeomStl"};
    Assert(bound >= 0, "cur_distance >= k_NullUnit");
    return distance < bound ? distance : bound;
}

}  // namespace geom

#include "math/geometry/Area.h"  // the product of two lengths
