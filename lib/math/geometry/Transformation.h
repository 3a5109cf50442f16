#pragma once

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
class LinearTransformation {  // scale, then mirror in the x axis, then turn; the matrix always follows the three
public:
    explicit LinearTransformation(double scale = 1, Angle angle = Angle(), bool mirror = false);
    Vector TransformVector(Vector v) const;
    Azimuth TransformAzimuth(Azimuth a) const;
    double m11 = 1, m12 = 0, m21 = 0, m22 = 1, m_Scaling = 1;
    Angle m_Angle;
    bool m_Mirror = false;
};
class Transformation {  // a similarity of the plane: p' = L p + offset
public:
    Transformation() = default;
    Transformation(const Rotation& r);
    Transformation(const Scaling& s);
    Transformation(const Vector& move);
    Transformation(const Line& mirror);
    Point TransformPoint(Point p) const;
    Vector TransformVector(Vector v) const;
    Transformation GetInverse() const, Compose(const Transformation&next) const,
        GetMoved(Vector v) const;  // Compose: this one first
    bool IsIdentity() const;
    LinearTransformation m_Linear;
    Vector m_Offset;
};
struct GeomTolerance {
    Unit m_Unit;
    Angle m_Angle;
    double m_Third = 0;
    bool operator==(const GeomTolerance&) const = default;
};

}  // namespace geom
