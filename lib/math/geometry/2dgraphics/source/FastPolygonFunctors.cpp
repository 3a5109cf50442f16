/*
 * Applies a transformation to the entries of an outline in place. Vertices are moved, while a
 * control point holds the height of an arc in its x coordinate and is just scaled by the height
 * factor.
 */
#include "math/geometry/2dgraphics/FastPolygonFunctors.h"

namespace geom {

void CFastPolygonPointFunctor::Apply(Point& entry) const {
    if (!rpoint(entry).IsControlPt())
        entry = GetImage(entry);
    else if (m_HeightFactor != 1)
        entry.m_X *= m_HeightFactor;
}

void CFastPolygonPointFunctor::Apply(VPoint& entry) const {
    if (!entry.IsControlPt())
        Move(entry);
    else
        ScaleHeight(entry.mX);
}

// Mirroring makes an arc bulge to the other side, so the factor turns negative: scaling 2 with a
// mirror takes height 3 to -6.
static double GetHeightFactor_F(const LinearTransformation& t) { return t.m_Mirror ? -t.m_Scaling : t.m_Scaling; }

CFastPolygonTransform::CFastPolygonTransform(const Transformation& transformation)
    : CFastPolygonPointFunctor(!transformation.IsIdentity(), GetHeightFactor_F(transformation.m_Linear)),
      m_Transformation(transformation) {}

CFastPolygonTransform3D::PlaneAxes::PlaneAxes(const Transform3D& transform) {
    // The lengths of the axis images and their scalar product suffice, so a mere rotation in space
    // gives (1, 0) and (0, 1). The tests for length 0 avoid a division by zero.
    const Pos3D imageOfX = transform.GetAxes()[0], imageOfY = transform.GetAxes()[1];
    const double lengthOfX = std::sqrt(imageOfX.GetScalarProductWith(imageOfX));
    const double lengthOfY = std::sqrt(imageOfY.GetScalarProductWith(imageOfY));
    const double product = imageOfX.GetScalarProductWith(imageOfY);
    x = {lengthOfX, lengthOfY == 0 ? 0 : product / lengthOfY};
    y = {lengthOfX == 0 ? 0 : product / lengthOfX, lengthOfY};
}

bool CFastPolygonTransform3D::PlaneAxes::IsUnchanged() const {
    return x.IsEqualTo({1, 0}, 1e-12) && y.IsEqualTo({0, 1}, 1e-12);
}

CFastPolygonTransform3D::CFastPolygonTransform3D(const PlaneAxes& axes)
    : CFastPolygonPointFunctor(!axes.IsUnchanged(), axes.x.m_X), m_Axes(axes) {}

CFastPolygonTransform3D::CFastPolygonTransform3D(const Transform3D& transform)
    : CFastPolygonTransform3D(PlaneAxes(transform)) {}

}  // namespace geom
