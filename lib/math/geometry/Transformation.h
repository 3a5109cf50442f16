#pragma once

#include <array>

#include "math/geometry/Point.h"

namespace geom {

struct Rotation {
    Point m_Center;
    Angle m_Angle;
};
struct Scaling {
    Point m_Center;
    double m_Factor = 1;
};

// Scales, then mirrors in the x axis, then turns. The matrix always follows the three; quarter turns are exact.
class LinearTransformation {
public:
    explicit LinearTransformation(double scale = 1, Angle angle = Angle(), bool mirror = false);  // reports scales <= 0
    explicit LinearTransformation(Angle angle) : LinearTransformation(1, angle) {}
    explicit LinearTransformation(Azimuth mirror_axis);  // the reflection in the axis through the origin

    // Decided by scale, angle and mirror: a full turn is no identity.
    bool IsIdentity() const { return m_Scaling == 1 && !m_Mirror && m_Angle == k_Angle_0; }
    Vector TransformVector(Vector v) const {
        return IsIdentity() ? v : Vector(m11 * v.m_X + m12 * v.m_Y, m21 * v.m_X + m22 * v.m_Y);
    }
    Azimuth TransformAzimuth(Azimuth a) const;
    LinearTransformation GetInverse() const;
    LinearTransformation Compose(const LinearTransformation& next) const;  // this one first
    void UpdateMatrix();                                                   // after a change of scale, angle or mirror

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
    Transformation Compose(const Transformation& next) const;  // this one first
    void ComposeWith(const Transformation& next) { *this = Compose(next); }
    Transformation GetMoved(Vector v) const;
    void Move(Vector v) { m_Offset += v; }

    // For row vectors, [x y 1] M = [x' y' 1], row by row.
    std::array<double, 9> ToMatrix3x3() const;
    static Transformation FromMatrix3x3(const std::array<double, 9>& m);

    LinearTransformation m_Linear;
    Vector m_Offset;

private:
    Transformation(const LinearTransformation& linear, Point center);
};

struct GeomTolerance {
    Unit m_Unit;
    Angle m_Angle;
    double m_Third = 0;  // carried along, not interpreted
    bool operator==(const GeomTolerance&) const = default;
};

}  // namespace geom
