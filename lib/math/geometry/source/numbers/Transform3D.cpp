/*
 * Builds, combines, inverts and takes apart 4 x 4 matrices for 3D space. Points count as row
 * vectors: the first three rows hold the images of the axes and the last row the translation, so
 * `Multiply` applies this matrix first and `next` second. The rotation factories end in
 * `FromAxes`, and many of the readers start from `GetAxes`.
 */
#include "math/geometry/Transform3D.h"

#include <algorithm>
#include <limits>
#include <numbers>

namespace geom {
namespace {

double GetLength_F(const Pos3D& v) { return std::sqrt(v.GetScalarProductWith(v)); }

// The axis of a half turn that reverses the unit vector `u`.
Pos3D GetHalfTurnAxis_F(const Pos3D& u) {
    // A vector along one coordinate axis gets another coordinate axis, which is exactly
    // perpendicular. Above all, `u` along z must not reach the cross product with z, which would
    // be null.
    auto isNull = [](double x) { return std::abs(x) <= 1e-10; };
    if (isNull(u.y) && isNull(u.z)) return {0, 0, 1};
    if (isNull(u.x) && isNull(u.z)) return {1, 0, 0};
    if (isNull(u.x) && isNull(u.y)) return {0, 1, 0};
    return u ^ Pos3D { 0, 0, 1 };
}

}  // namespace

Transform3D Transform3D::FromAxes(const Pos3D& x, const Pos3D& y, const Pos3D& z) {
    return Transform3D({x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, 0, 0, 0, 1});
}

Transform3D Transform3D::FromTranslation(const Pos3D& by) {
    return Transform3D({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, by.x, by.y, by.z, 1});
}

Transform3D Transform3D::FromScaling(const Pos3D& center, double factor) {
    // This shift keeps `center` in place: for x = 10 and a factor of 3 it is -20, and 10 * 3 - 20
    // = 10.
    const Pos3D by = center * (1 - factor);
    return Transform3D({factor, 0, 0, 0, 0, factor, 0, 0, 0, 0, factor, 0, by.x, by.y, by.z, 1});
}

Transform3D Transform3D::FromAxisRotation(const Pos3D& axis, Angle angle) {
    const double c = angle.GetCos(), s = angle.GetSin(), k = 1 - c;
    // Along a coordinate axis only the sign of the component matters, and the fixed elements stay
    // exact zeros and ones. A null axis also ends here, as a turn about z, and so never reaches
    // the division by its length.
    if (axis.x == 0 && axis.y == 0) {
        const double e = axis.z < 0 ? -s : s;
        return FromAxes({c, e, 0}, {-e, c, 0}, {0, 0, 1});
    }
    if (axis.x == 0 && axis.z == 0) {
        const double e = axis.y < 0 ? -s : s;
        return FromAxes({c, 0, -e}, {0, 1, 0}, {e, 0, c});
    }
    if (axis.y == 0 && axis.z == 0) {
        const double e = axis.x < 0 ? -s : s;
        return FromAxes({1, 0, 0}, {0, c, e}, {0, -e, c});
    }
    const auto [l, m, h] = axis / GetLength_F(axis);
    return FromAxes({(1 - l * l) * c + l * l, l * m * k + h * s, h * l * k - m * s},
                    {m * l * k - h * s, (1 - m * m) * c + m * m, h * m * k + l * s},
                    {h * l * k + m * s, h * m * k - l * s, (1 - h * h) * c + h * h});
}

Transform3D Transform3D::FromVectorToVector(const Pos3D& from, const Pos3D& to) {
    if (GetLength_F(from) <= 1e-9 || GetLength_F(to) <= 1e-9) return {};
    const Pos3D u = from / GetLength_F(from), v = to / GetLength_F(to);
    // Rounding can push the product of two unit vectors just past 1 or -1, where the arc cosine is
    // undefined.
    const double cosine = std::clamp(u.GetScalarProductWith(v), -1.0, 1.0);
    if (std::abs(cosine - 1) <= 1e-9) return {};
    // For opposite vectors `u ^ v` is nearly null and gives no usable axis, so a perpendicular one
    // is picked separately.
    return FromAxisRotation(std::abs(cosine + 1) <= 1e-9 ? GetHalfTurnAxis_F(u) : u ^ v, Angle(TrigAcos_G(cosine)));
}

// Turns by `gamma` about x first, then by `beta` about y and last by `alpha` about z.
// `GetEulerAngles` relies on this order.
Transform3D Transform3D::FromEulerAngles(double alpha, double beta, double gamma) {
    const double ca = TrigCos_G(alpha), sa = TrigSin_G(alpha), cb = TrigCos_G(beta), sb = TrigSin_G(beta);
    const double cg = TrigCos_G(gamma), sg = TrigSin_G(gamma);
    return FromAxes({cb * ca, cb * sa, -sb}, {sb * ca * sg - cg * sa, sb * sa * sg + cg * ca, sg * cb},
                    {sb * ca * cg + sg * sa, sb * sa * cg - sg * ca, cg * cb});
}

Transform3D Transform3D::FromPlanarTransformation(const Transformation& t, double z_offset) {
    const std::array<double, 9> h = t.ToMatrix3x3();
    // The third column of the 3 x 3 matrix becomes the fourth column here, which makes room for z;
    // `h[6]` and `h[7]` become the x and y translation.
    return Transform3D({h[0], h[1], 0, h[2], h[3], h[4], 0, h[5], 0, 0, 1, 0, h[6], h[7], z_offset, 1});
}

Transform3D Transform3D::MirrorX() { return FromAxes({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}); }

Transform3D Transform3D::FromFloats(std::span<const float, 16> elements) {
    Transform3D t;
    std::copy(elements.begin(), elements.end(), t.m.begin());
    return t;
}

Transform3D Transform3D::Multiply(const Transform3D& next) const {
    Transform3D product;
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j)
            product.At(i, j) = At(i, 0) * next.At(0, j) + At(i, 1) * next.At(1, j) + At(i, 2) * next.At(2, j) +
                               At(i, 3) * next.At(3, j);
    return product;
}

bool Transform3D::Invert() {
    // The 2 x 2 determinants of the upper two rows, and of the lower two, for columns i and j.
    auto upper = [this](int i, int j) { return At(0, i) * At(1, j) - At(0, j) * At(1, i); };
    auto lower = [this](int i, int j) { return At(2, i) * At(3, j) - At(2, j) * At(3, i); };
    const double u01 = upper(0, 1), u02 = upper(0, 2), u03 = upper(0, 3), u12 = upper(1, 2), u13 = upper(1, 3),
                 u23 = upper(2, 3);
    const double l01 = lower(0, 1), l02 = lower(0, 2), l03 = lower(0, 3), l12 = lower(1, 2), l13 = lower(1, 3),
                 l23 = lower(2, 3);
    // Each upper determinant meets the lower one of the two remaining columns, such as 01 with 23.
    const double det = u01 * l23 - u02 * l13 + u03 * l12 + u12 * l03 - u13 * l02 + u23 * l01;
    // Only an exact zero is refused, and the matrix is then left unchanged. A nearly singular
    // matrix is still inverted, with large elements.
    if (det == 0) return false;

    auto row = [this](int i) { return std::span<const double, 4>(&m[static_cast<size_t>(4 * i)], 4); };
    const auto a = row(0), b = row(1), c = row(2), d = row(3);
    // `a` to `d` only view the rows of `m`, so `m` must keep its old values until all sixteen
    // elements are computed. For a scaling by 2 the first element is 2 * 2 = 4 and the determinant
    // is 8, which gives 0.5.
    std::array<double, 16> inverse = {b[1] * l23 - b[2] * l13 + b[3] * l12, a[2] * l13 - a[1] * l23 - a[3] * l12,
                                      d[1] * u23 - d[2] * u13 + d[3] * u12, c[2] * u13 - c[1] * u23 - c[3] * u12,
                                      b[2] * l03 - b[0] * l23 - b[3] * l02, a[0] * l23 - a[2] * l03 + a[3] * l02,
                                      d[2] * u03 - d[0] * u23 - d[3] * u02, c[0] * u23 - c[2] * u03 + c[3] * u02,
                                      b[0] * l13 - b[1] * l03 + b[3] * l01, a[1] * l03 - a[0] * l13 - a[3] * l01,
                                      d[0] * u13 - d[1] * u03 + d[3] * u01, c[1] * u03 - c[0] * u13 - c[3] * u01,
                                      b[1] * l02 - b[0] * l12 - b[2] * l01, a[0] * l12 - a[1] * l02 + a[2] * l01,
                                      d[1] * u02 - d[0] * u12 - d[2] * u01, c[0] * u12 - c[1] * u02 + c[2] * u01};
    for (double& element : inverse) element /= det;
    m = inverse;
    return true;
}

Transform3D Transform3D::GetTransposed() const {
    Transform3D transposed;
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) transposed.At(i, j) = At(j, i);
    return transposed;
}

// Covers the upper left 3 x 3 part only. The sign tells the handedness: `MirrorX` gives -1.
double Transform3D::GetDeterminant() const {
    const auto [x, y, z] = GetAxes();
    return x.GetScalarProductWith(y ^ z);
}

void Transform3D::RemoveScale() {
    // The lengths must be read before the loop changes the columns. They are never negative, so a
    // mirroring survives the division; null columns stay as they are.
    const Pos3D scale = GetScale();
    for (int j = 0; j < 3; ++j)
        if (scale[j] != 0)
            for (int i = 0; i < 3; ++i) At(i, j) /= scale[j];
    At(3, 3) = 1;
}

void Transform3D::ClearTranslation() { At(3, 0) = At(3, 1) = At(3, 2) = 0; }

bool Transform3D::IsEqualTo(const Transform3D& other, bool linear_only, double tolerance) const {
    const int size = linear_only ? 3 : 4;
    // The test below is a negated `<=`, so that a NaN counts as a difference.
    for (int i = 0; i < size; ++i)
        for (int j = 0; j < size; ++j)
            if (!(std::abs(At(i, j) - other.At(i, j)) <= tolerance)) return false;
    return true;
}

bool Transform3D::IsPlanar(double tolerance) const {
    const Pos3D z = GetAxes()[2];
    const double length = GetLength_F(z);
    // Only the line along which the z axis ends up counts, not its length or sign: an image of (0,
    // 0, -2) is planar too. The first test keeps a null image from the division.
    return length > tolerance && std::abs(std::abs(z.z / length) - 1) < tolerance;
}

std::array<Pos3D, 3> Transform3D::GetAxes() const {
    return {Pos3D{m[0], m[1], m[2]}, {m[4], m[5], m[6]}, {m[8], m[9], m[10]}};
}

Pos3D Transform3D::GetScale() const {
    // The axes of the transposed matrix are the columns, so this measures a scaling that acts
    // after the rotation. `RemoveScale` divides by column to match.
    const auto [x, y, z] = GetTransposed().GetAxes();
    return {GetLength_F(x), GetLength_F(y), GetLength_F(z)};
}

Pos3D Transform3D::GetTranslation() const { return {m[12], m[13], m[14]}; }

Pos3D Transform3D::GetEulerAngles() const {
    // When the x axis turns to z or -z, the matrix tells only the sum or the difference of alpha and gamma.
    if (std::abs(m[0]) <= 1e-9 && std::abs(m[1]) <= 1e-9) {
        constexpr double quarter = std::numbers::pi / 2;
        // Alpha is set to 0 and gamma takes the whole turn: a matrix made from 30, -90 and 20
        // degrees gives back 0, -90 and 50, in radians.
        if (m[2] > 0) return {0, -quarter, TrigAtan2_G(-m[4], m[5])};
        return {0, quarter, TrigAtan2_G(m[4], m[5])};
    }
    return {TrigAtan2_G(m[1], m[0]), TrigAtan2_G(-m[2], std::sqrt(m[0] * m[0] + m[1] * m[1])),
            TrigAtan2_G(m[6], m[10])};
}

// Leaves out the translation, so it suits directions and differences rather than positions.
Pos3D Transform3D::TransformVector(const Pos3D& v) const {
    const auto [x, y, z] = GetAxes();
    return x * v.x + y * v.y + z * v.z;
}

void Transform3D::TransformBox(double& xmin, double& ymin, double& zmin, double& xmax, double& ymax,
                               double& zmax) const {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    Pos3D low{infinity, infinity, infinity}, high{-infinity, -infinity, -infinity};
    // A turned box no longer lies along the axes, so all eight corners count and the result can
    // grow: -1 to 1 in x and y, turned by 45 degrees about z, becomes about -1.414 to 1.414. The
    // bounds are both input and output and are overwritten only after the loops.
    for (double x : {xmin, xmax})
        for (double y : {ymin, ymax})
            for (double z : {zmin, zmax}) {
                const Pos3D p = TransformPoint({x, y, z});
                low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
                high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
            }
    xmin = low.x, ymin = low.y, zmin = low.z;
    xmax = high.x, ymax = high.y, zmax = high.z;
}

std::optional<PlanarPart> Transform3D::ToPlanarTransformation(double tolerance) const {
    if (!IsPlanar(tolerance)) return {};
    // Picks the elements that `FromPlanarTransformation` fills. The z offset and z factor have no
    // place in the planar form and go along separately.
    return PlanarPart{Transformation::FromMatrix3x3({m[0], m[1], m[3], m[4], m[5], m[7], m[12], m[13], 1}), m[14],
                      m[10]};
}

CTransf3D Transform3D::ToTransf3D(bool without_scale) const {
    Transform3D linear = *this;
    if (without_scale) linear.RemoveScale();
    CTransf3D t;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) t.rotation[i][j] = linear.At(i, j);
    for (int j = 0; j < 3; ++j) t.translation[j] = At(3, j);
    return t;
}

std::array<float, 16> Transform3D::ToFloats() const {
    std::array<float, 16> elements;
    std::transform(m.begin(), m.end(), elements.begin(), [](double x) { return static_cast<float>(x); });
    return elements;
}

AString Transform3D::ToString() const {
    if (IsIdentity(false, 1e-12)) return L"Identity";
    AString text;
    for (size_t i = 0; i < m.size(); ++i) {
        if (i > 0) text += i % 4 == 0 ? L"  " : L" ";
        text += AString::Format(L"%lf", m[i]);
    }
    return text;
}

void Transform3D::Print() const {
    for (int i = 0; i < 4; ++i) {
        for (int j = 0; j < 4; ++j) HvxDebug(0, L"%8.8f ", At(i, j));
        HvxDebug(0, L"\n");
    }
}

}  // namespace geom
