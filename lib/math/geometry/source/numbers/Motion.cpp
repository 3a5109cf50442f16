/*
 * Applies a motion to points, heights, directions and vectors. m_Way holds one of four kinds, a
 * move, a scaling, a mirroring or a general transformation, and each method visits it with one
 * formula per kind. The methods of Point at the end pass their work on to these or to
 * Transformation.
 */
#include "math/geometry/Segment.h"

namespace geom {
namespace {

// Joins several lambdas into one visitor, and the type held in the variant selects the call. A
// kind without a matching lambda does not compile.
template <class... F>
struct Overloaded : F... {
    using F::operator()...;
};
template <class... F>
Overloaded(F...) -> Overloaded<F...>;  // older versions of clang need this guide

}  // namespace

Motion::Motion(const Line& mirror)
    : m_Way(Mirror{{mirror.m_A, mirror.m_B}, mirror.m_C, Vector(mirror.m_B, -mirror.m_A).GetAzimuth()}) {}

bool Motion::IsIdentity() const {
    return std::visit(
        Overloaded{[](const Vector& move) { return move.IsNull(); },
                   [](const Scaling& about) { return about.m_Factor == 1; }, [](const Mirror&) { return false; },
                   [](const Transformation& t) { return t.IsIdentity(); }},
        m_Way);
}

bool Motion::IsMirroring() const {
    const auto* t = std::get_if<Transformation>(&m_Way);
    // A scaling with a negative factor does not count: in the plane it is a half turn, which keeps
    // the orientation.
    return t ? t->m_Linear.m_Mirror : std::holds_alternative<Mirror>(m_Way);
}

Point Motion::operator()(Point p) const {
    return std::visit(
        Overloaded{[p](const Vector& move) { return p + move; },
                   [p](const Scaling& about) { return about.m_Center + (p - about.m_Center) * about.m_Factor; },
                   [p](const Mirror& m) {
                       // For the line x = 5 the normal is (1, 0) and the offset -5. The point (8,
                       // 2) has distance 3 and foot (5, 2), and lands on (2, 2).
                       double distance = m.normal.m_X * p.m_X + m.normal.m_Y * p.m_Y + m.offset.ToDouble();
                       Point foot = p - m.normal * distance;
                       return (foot.ToVector() * 2 - p.ToVector()).ToPoint();
                   },
                   [p](const Transformation& t) { return t.TransformPoint(p); }},
        m_Way);
}

Unit Motion::operator()(Unit height) const {
    return std::visit(Overloaded{[height](const Vector&) { return height; },
                                 [height](const Scaling& about) { return height * std::abs(about.m_Factor); },
                                 [height](const Mirror&) { return -height; },
                                 [height](const Transformation& t) {
                                     Unit scaled = height * t.m_Linear.m_Scaling;
                                     return t.m_Linear.m_Mirror ? -scaled : scaled;
                                 }},
                      m_Way);
}

Azimuth Motion::operator()(Azimuth direction) const {
    return std::visit(
        Overloaded{[=](const Vector&) { return direction; },
                   [=](const Scaling& about) { return about.m_Factor < 0 ? direction.GetOpposite() : direction; },
                   [=](const Mirror& m) { return direction.GetMirrored(m.direction); },
                   [=](const Transformation& t) { return t.m_Linear.TransformAzimuth(direction); }},
        m_Way);
}

Vector Motion::TransformVector(const Vector& way) const {
    return std::visit(
        Overloaded{
            [&](const Vector&) { return way; }, [&](const Scaling& about) { return way * about.m_Factor; },
            [&](const Mirror& m) { return way - m.normal * (2 * m.normal.GetScalarProductWith(way).ToDouble()); },
            [&](const Transformation& t) { return t.TransformVector(way); }},
        m_Way);
}

Point Point::GetImage(const Motion& motion) const { return motion(*this); }
Point Point::GetTransformed(const Transformation& t) const { return t.TransformPoint(*this); }
Point Point::GetRotated(const Rotation& turn) const { return GetTransformed(turn); }
Point Point::GetInverseRotated(const Rotation& turn) const { return GetTransformed(turn.GetInverse()); }
Point Point::GetScaled(const Scaling& about) const { return GetImage(about); }
// Scaling has a single factor for both axes, so different ones are applied here directly.
Point Point::GetScaled(Point center, double x_scale, double y_scale) const {
    Vector v = *this - center;
    return center + Vector(v.m_X * x_scale, v.m_Y * y_scale);
}
Point Point::GetMirrored(const Line& axis) const { return GetImage(axis); }

}  // namespace geom
