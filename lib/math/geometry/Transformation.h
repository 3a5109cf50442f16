#pragma once

#include <array>

#include "math/geometry/Point.h"

namespace geom {

struct Rotation : BlockForm<Rotation> {  // stored with its angle in degrees
    Point m_Center;
    Angle m_Angle;

    Rotation() = default;
    Rotation(Point center, Angle angle) : m_Center(center), m_Angle(angle) {}
    Rotation GetInverse() const { return {m_Center, -m_Angle}; }
    std::array<double, 3> GetNumbers() const { return {m_Center.m_X, m_Center.m_Y, m_Angle.ToDouble(k_Degrees)}; }
    static std::optional<Rotation> FromNumbers(const std::array<double, 3>& n) {
        return Rotation({n[0], n[1]}, {k_Degrees, n[2]});
    }
};
struct Scaling : BlockForm<Scaling> {
    Point m_Center;
    double m_Factor = 1;

    Scaling() = default;
    Scaling(Point center, double factor) : m_Center(center), m_Factor(factor) {}
    std::array<double, 3> GetNumbers() const { return {m_Center.m_X, m_Center.m_Y, m_Factor}; }
    static std::optional<Scaling> FromNumbers(const std::array<double, 3>& n) { return Scaling({n[0], n[1]}, n[2]); }
};

// Scales, then mirrors in the x axis, then turns. Quarter turns are exact.
class LinearTransformation {
public:
    explicit LinearTransformation(double scale = 1, Angle angle = Angle(), bool mirror = false);  // reports scales <= 0
    explicit LinearTransformation(Angle angle) : LinearTransformation(1, angle) {}
    explicit LinearTransformation(Azimuth mirror_axis);  // the reflection in the axis through the origin

    // Looks at scale, angle and mirror, not at the matrix; so a full turn is no identity.
    bool IsIdentity() const { return m_Scaling == 1 && !m_Mirror && m_Angle == k_Angle_0; }
    Vector TransformVector(Vector v) const {
        return IsIdentity() ? v : Vector(m11 * v.m_X + m12 * v.m_Y, m21 * v.m_X + m22 * v.m_Y);
    }
    Azimuth TransformAzimuth(Azimuth a) const;
    LinearTransformation GetInverse() const;
    LinearTransformation Compose(const LinearTransformation& next) const;  // applies this one first
    void UpdateMatrix();  // to be called after a change of scale, angle or mirror

    // Stored as the named values "scale", "mirror" and "angle"; the angle is in degrees. Reading stops at the first
    // value that is missing or bad and returns k_ItemBad; the values before it are kept.
    bool WriteToBlock(io::CBlock& block) const;
    io::ReadError ReadFromBlock(const io::CBlock& block);

    double m11 = 1, m12 = 0, m21 = 0, m22 = 1;  // x' = m11 x + m12 y, y' = m21 x + m22 y
    double m_Scaling = 1;                       // above 0
    Angle m_Angle;
    bool m_Mirror = false;
};

class Transformation {  // a similarity of the plane: p' = L p + offset
public:
    Transformation() = default;
    Transformation(Angle angle, Point center);
    Transformation(double scale, Point center);
    Transformation(const Rotation& r) : Transformation(r.m_Angle, r.m_Center) {}
    Transformation(const Scaling& s) : Transformation(s.m_Factor, s.m_Center) {}
    Transformation(const Vector& move) : m_Offset(move) {}
    Transformation(const Line& mirror);

    Point TransformPoint(Point p) const { return m_Linear.TransformVector(p.ToVector()).ToPoint() + m_Offset; }
    Vector TransformVector(Vector v) const { return m_Linear.TransformVector(v); }
    bool IsIdentity() const { return m_Linear.IsIdentity() && m_Offset.IsNull(); }

    Transformation GetInverse() const;
    Transformation Compose(const Transformation& next) const;  // applies this one first
    void ComposeWith(const Transformation& next) { *this = Compose(next); }
    Transformation GetMoved(Vector v) const;
    void Move(Vector v) { m_Offset += v; }

    // The rows of the matrix M in [x y 1] M = [x' y' 1], one after the other.
    std::array<double, 9> ToMatrix3x3() const;
    static Transformation FromMatrix3x3(const std::array<double, 9>& m);

    // Stored as the named values "s" (scale), "m" (mirror), "a" (angle in degrees), "tx" and "ty" (offset). Reading
    // keeps every value that it can read. It returns k_ItemRead only when no value is missing or bad. The offset is
    // read only after the first three could be read.
    bool WriteToFuncPtr(io::CBlock& func) const;
    io::ReadError ReadFromFuncPtr(const io::CBlock& func);

    LinearTransformation m_Linear;
    Vector m_Offset;

private:
    Transformation(const LinearTransformation& linear, Point center);
};

struct GeomTolerance : BlockForm<GeomTolerance> {  // stored with its angle in radians
    Unit m_Unit;
    Angle m_Angle;
    double m_Third = 0;  // carried along, not interpreted

    GeomTolerance() = default;
    GeomTolerance(Unit unit, Angle angle, double third) : m_Unit(unit), m_Angle(angle), m_Third(third) {}
    bool operator==(const GeomTolerance&) const = default;
    std::array<double, 3> GetNumbers() const { return {m_Unit.ToDouble(), m_Angle.ToDouble(), m_Third}; }
    static std::optional<GeomTolerance> FromNumbers(const std::array<double, 3>& n) {
        return GeomTolerance(n[0], Angle(n[1]), n[2]);
    }
};

}  // namespace geom
