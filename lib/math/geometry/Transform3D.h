#pragma once

#include <array>
#include <optional>
#include <span>

#include "math/geometry/Transformation.h"
#include "plinth/Pos3D.h"

namespace geom {

using Pos3D = CPos3D_T<double>;

struct PlanarPart {  // what a transform of space does to planes of constant z
    Transformation m_Transformation;
    double m_OffsetZ = 0, m_ScaleZ = 1;
};

// An affine map of space as a 4 x 4 matrix for row vectors, [x y z 1] M = [x' y' z' 1]: the first three rows hold the
// images of the axes, the last one the translation. Element (row i, column j) has the index 4 i + j.
class Transform3D {
public:
    Transform3D() = default;  // the identity
    explicit Transform3D(const std::array<double, 16>& elements) : m(elements) {}

    static Transform3D FromAxes(const Pos3D& x, const Pos3D& y, const Pos3D& z);
    static Transform3D FromTranslation(const Pos3D& by);
    static Transform3D FromScaling(const Pos3D& center, double factor);
    static Transform3D FromAxisRotation(const Pos3D& axis, Angle angle);        // right-handed; a null axis counts as z
    static Transform3D FromVectorToVector(const Pos3D& from, const Pos3D& to);  // turns one direction into the other
    // Turns by gamma about x, then by beta about y, then by alpha about z.
    static Transform3D FromEulerAngles(double alpha, double beta, double gamma);
    static Transform3D FromPlanarTransformation(const Transformation& t, double z_offset);
    static Transform3D MirrorX();
    static Transform3D FromFloats(std::span<const float, 16> elements);

    double operator[](int index) const { return m[static_cast<size_t>(index)]; }

    Transform3D Multiply(const Transform3D& next) const;  // applies this one first
    Transform3D& operator*=(const Transform3D& next) { return *this = Multiply(next); }
    bool Invert();  // false: there is no inverse, and nothing changed
    void Transpose() { *this = GetTransposed(); }
    Transform3D GetTransposed() const;
    double GetDeterminant() const;  // of the part without translation
    void RemoveScale();
    void ClearTranslation();
    void SetIdentity() { *this = {}; }

    // These compare element by element; `linear_only` leaves out the translation.
    bool IsIdentity(bool linear_only, double tolerance) const { return IsEqualTo({}, linear_only, tolerance); }
    bool IsIdentity(double, bool) const = delete;
    bool IsEqualTo(const Transform3D& other, bool linear_only, double tolerance) const;
    bool IsPlanar(double tolerance) const;  // whether the image of the z axis is parallel to it, in either direction

    std::array<Pos3D, 3> GetAxes() const;  // the images of the three axes
    Pos3D GetScale() const;                // the lengths of the columns
    Pos3D GetTranslation() const;
    Pos3D GetEulerAngles() const;  // alpha, beta, gamma

    Pos3D TransformPoint(const Pos3D& p) const { return TransformVector(p) + GetTranslation(); }
    Pos3D TransformVector(const Pos3D& v) const;
    // The bounds of the transformed box.
    void TransformBox(double& xmin, double& ymin, double& zmin, double& xmax, double& ymax, double& zmax) const;

    std::optional<PlanarPart> ToPlanarTransformation(double tolerance) const;  // none unless IsPlanar
    CTransf3D ToTransf3D(bool without_scale) const;
    std::array<float, 16> ToFloats() const;
    AString ToString() const;  // "Identity", or all elements
    void Print() const;        // as debug lines
    void PrintTransposed() const { GetTransposed().Print(); }

private:
    double& At(int row, int column) { return m[static_cast<size_t>(4 * row + column)]; }
    double At(int row, int column) const { return m[static_cast<size_t>(4 * row + column)]; }

    std::array<double, 16> m = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
};

}  // namespace geom
