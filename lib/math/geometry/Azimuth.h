#pragma once

#include "math/geometry/Angle.h"

namespace geom {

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
    Angle GetAngleTo(Azimuth other, CwCcw direction) const;            // k_CCW: [0, 2 pi); k_CW: (-2 pi, 0]
    Angle GetMinAngleTo(Azimuth other) const;                          // [0, pi]
    Angle GetSignedMinAngleTo(Azimuth other) const;                    // [-pi, pi): a half turn goes clockwise
    bool IsBetween(Azimuth start, Azimuth end, bool clockwise) const;  // ends included
    Angle GetEpsilon() const;                                          // a thousandth of the tolerance of an angle
    auto operator<=>(const Azimuth&) const = default;

    // Stored as a named value in degrees. Reading anything but a number gives k_ItemBad.
    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block, std::wstring_view name) const;

private:
    double m_Value = 0;
};

}  // namespace geom
