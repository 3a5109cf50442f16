#pragma once

#include "math/geometry/Angle.h"
#include "math/geometry/bases/BlockForm.h"

namespace geom {

struct Vector : BlockForm<Vector> {  // a displacement in metres; measures and directions are exact along the axes
    double m_X = 0, m_Y = 0;

    constexpr Vector() = default;
    constexpr Vector(double x, double y) : m_X(x), m_Y(y) {}
    constexpr Vector(const Point& from, const Point& to);
    explicit Vector(const Segment& s);  // from its start to its end
    Vector(Azimuth direction, Unit length);
    constexpr Point ToPoint() const;

    constexpr Vector operator+(Vector v) const { return {m_X + v.m_X, m_Y + v.m_Y}; }
    constexpr Vector operator-(Vector v) const { return {m_X - v.m_X, m_Y - v.m_Y}; }
    constexpr Vector operator-() const { return {-m_X, -m_Y}; }
    constexpr Vector operator*(double factor) const { return {m_X * factor, m_Y * factor}; }
    Vector operator/(double divisor) const {  // reports 0
        Assert(divisor != 0, "div");
        return *this * (1 / divisor);
    }
    constexpr Vector& operator+=(Vector v) { return *this = *this + v; }
    constexpr Vector& operator-=(Vector v) { return *this = *this - v; }
    auto operator<=>(const Vector&) const = default;
    constexpr bool IsEqualTo(Vector v, Unit accuracy) const {  // at most the accuracy apart on each axis
        return Unit(m_X - v.m_X).GetAbs() <= accuracy && Unit(m_Y - v.m_Y).GetAbs() <= accuracy;
    }
    constexpr bool IsNull() const { return m_X == 0 && m_Y == 0; }

    Vector GetRotated(Angle angle) const;
    Vector GetInverseRotated(Angle angle) const { return GetRotated(-angle); }
    constexpr Vector GetTurnedLeft() const { return {-m_Y, m_X}; }  // by 90 degrees
    Vector GetWithLength(Unit length) const;                        // reports the null vector and returns it
    Vector GetNormal(Unit length) const { return GetTurnedLeft().GetWithLength(length); }
    Line GetLineThrough(const Point& p) const;
    Vector SnapToGrid(Unit step) const;

    constexpr Area GetLengthSquare() const { return m_X * m_X + m_Y * m_Y; }
    Unit GetLength() const { return GetHypotenuse_G(m_X, m_Y); }
    constexpr Area GetScalarProductWith(Vector v) const { return m_X * v.m_X + m_Y * v.m_Y; }
    constexpr Area GetVectorProductWith(Vector v) const { return m_X * v.m_Y - m_Y * v.m_X; }  // > 0: v is to the left
    Unit GetEpsilon() const;  // of the larger component

    // Measures of the direction. All but the slopes report the null vector.
    Azimuth GetAzimuth() const;
    Angle GetAngleTo(Vector v, CwCcw direction) const;
    double GetCos() const;
    double GetSin() const;
    double GetSlope() const { return m_X == 0 ? 0 : m_Y / m_X; }         // 0 along the y axis
    double GetInverseSlope() const { return m_Y == 0 ? 0 : m_X / m_Y; }  // 0 along the x axis

    // Quadrants are numbered 1 to 4, octants 1 to 8, counter-clockwise from +x.
    static constexpr int k_OnAxis = -1;
    int GetQuadrant(Unit tolerance) const;  // k_OnAxis within the tolerance of an axis
    int GetExactQuadrant() const;           // each holds the axis that it starts with; the null vector is in the first
    int GetOctant() const;                  // each holds the direction that it starts with

    // Opposite vectors count as parallel. `IsParallelToByDistance` asks whether moving both tips by `d` could make the
    // vectors parallel.
    bool IsParallelTo(Vector v, Angle accuracy) const;
    bool IsParallelToByDistance(Vector v, Unit d) const;
    bool IsPerpendicularTo(Vector v, Angle accuracy) const { return IsParallelTo(v.GetTurnedLeft(), accuracy); }
    bool IsPerpendicularToByDistance(Vector v, Unit d) const { return IsParallelToByDistance(v.GetTurnedLeft(), d); }
    // Whether less than a right angle lies between them.
    constexpr bool IsSameDirectionAs(Vector v) const { return GetScalarProductWith(v) > k_NullArea; }

    std::array<double, 2> GetNumbers() const { return {m_X, m_Y}; }
    static std::optional<Vector> FromNumbers(const std::array<double, 2>& n) { return Vector(n[0], n[1]); }

private:
    static constexpr AssertSource Assert{"lib/math/geometry/source/Vector"};
};
inline constexpr Vector k_NullVector;

}  // namespace geom

#include "math/geometry/Point.h"  // vectors lead from point to point
