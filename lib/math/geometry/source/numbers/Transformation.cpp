/*
 * Describes planar maps by a scaling, an angle, an optional mirroring and an offset. The linear
 * part stores these values next to the matrix made from them: its constructors derive the matrix
 * through `UpdateMatrix`, while `FromMatrix3x3` sets both sides itself. `Compose` applies this
 * object first and `next` second.
 */
#include "math/geometry/Transformation.h"

#include "math/geometry/Segment.h"

namespace geom {
namespace {

constexpr AssertSource Assert{"lib/math/geometry/source/Transformation"};

}  // namespace

LinearTransformation::LinearTransformation(double scale, Angle angle, bool mirror)
    : m_Scaling(scale), m_Angle(angle), m_Mirror(mirror) {
    Assert(m_Scaling > 0, "m_Scaling > 0.0");
    UpdateMatrix();
}

// Mirroring about an axis needs the matrix of twice its angle: for the y axis, 180 degrees give
// m11 = -1 and m22 = 1, so x changes its sign.
LinearTransformation::LinearTransformation(Azimuth mirror_axis)
    : LinearTransformation(1, Angle(2 * mirror_axis.ToDouble()), true) {}

void LinearTransformation::UpdateMatrix() {
    double c = m_Scaling * m_Angle.GetCos(), s = m_Scaling * m_Angle.GetSin();
    m11 = c, m21 = s;
    m12 = m_Mirror ? s : 0 - s;  // no negative zeros
    m22 = m_Mirror ? 0 - c : c;
}

Azimuth LinearTransformation::TransformAzimuth(Azimuth a) const {
    if (IsIdentity()) return a;
    if (m_Mirror) return a.GetMirrored((m_Angle / 2).ToAzimuth());
    return {k_Radians, a.ToDouble() + m_Angle.ToDouble()};
}

LinearTransformation LinearTransformation::GetInverse() const {
    if (IsIdentity()) return *this;
    // A mirroring undoes itself and keeps its angle; a plain turn needs the opposite one.
    return LinearTransformation(m_Scaling == 1 ? 1 : 1 / m_Scaling, m_Mirror ? m_Angle : -m_Angle, m_Mirror);
}

LinearTransformation LinearTransformation::Compose(const LinearTransformation& next) const {
    if (IsIdentity()) return next;
    if (next.IsIdentity()) return *this;
    // A mirroring reverses the turn made before it: a turn by 30 degrees followed by a mirroring
    // of angle 90 equals a mirroring of angle 60.
    Angle angle = next.m_Mirror ? next.m_Angle - m_Angle : next.m_Angle + m_Angle;
    return LinearTransformation(next.m_Scaling * m_Scaling, angle.GetNormalized(k_Angle_0), m_Mirror != next.m_Mirror);
}

// The offset makes up for what the linear part does to `center`, so that `center` maps to itself.
Transformation::Transformation(const LinearTransformation& linear, Point center)
    : m_Linear(linear), m_Offset(center.ToVector() + linear.TransformVector(-center.ToVector())) {}
Transformation::Transformation(Angle angle, Point center) : Transformation(LinearTransformation(angle), center) {}
Transformation::Transformation(double scale, Point center) : Transformation(LinearTransformation(scale), center) {}

// Fits a line A x + B y + C = 0 with a unit normal (A, B). For A = 1, B = 0 and C = -5 the offset
// is 10 in x, so x becomes 10 - x.
Transformation::Transformation(const Line& mirror)
    : m_Linear(Vector(mirror.m_B, -mirror.m_A).GetAzimuth()),
      m_Offset(Vector(-mirror.m_A, -mirror.m_B) * (2 * mirror.m_C)) {}

Transformation Transformation::GetInverse() const {
    Transformation inverse;
    inverse.m_Linear = m_Linear.GetInverse();
    // The offset was added after the linear step, so its negative must pass through the inverted
    // linear part, which has to be set first.
    inverse.m_Offset = inverse.m_Linear.TransformVector(-m_Offset);
    return inverse;
}

Transformation Transformation::Compose(const Transformation& next) const {
    Transformation both;
    both.m_Linear = m_Linear.Compose(next.m_Linear);
    both.m_Offset = next.TransformVector(m_Offset) + next.m_Offset;
    return both;
}

Transformation Transformation::GetMoved(Vector v) const {
    Transformation moved = *this;
    moved.Move(v);
    return moved;
}

std::array<double, 9> Transformation::ToMatrix3x3() const {
    const LinearTransformation& l = m_Linear;
    return {l.m11, l.m21, 0, l.m12, l.m22, 0, m_Offset.m_X, m_Offset.m_Y, 1};
}

Transformation Transformation::FromMatrix3x3(const std::array<double, 9>& m) {
    Transformation t;
    LinearTransformation& l = t.m_Linear;
    l.m11 = m[0], l.m12 = m[3], l.m21 = m[1], l.m22 = m[4];
    // The matrix elements are taken over as they are, but the scale and the angle come from m11
    // and m12 alone. The other two serve only to find the sign of the determinant, which tells a
    // mirroring.
    l.m_Scaling = std::sqrt(m[0] * m[0] + m[3] * m[3]);
    l.m_Mirror = m[4] * m[0] - m[3] * m[1] < 0;
    l.m_Angle = Angle(std::atan2(l.m_Mirror ? m[3] : -m[3], m[0]));
    t.m_Offset = {m[6], m[7]};
    return t;
}

}  // namespace geom
