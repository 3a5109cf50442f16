#pragma once

#include <span>

#include "layout/LayoutView.h"
#include "math/geometry/Arc.h"

// Objects of other programs have nothing but what OpenAccess itself knows: whole database units and eight orientations.
// These functions complete the host object that was made for such an object. After a failure, which they report, they
// return false, and the host object keeps what it had by then. The view may be null.

namespace ponx {

// How a path ends in OpenAccess; the host's codes are tovkern::EndCap.
enum PathStyle : int { k_Truncated = 0, k_Extended = 1, k_Rounded = 2, k_VariableExtension = 3 };

// With a view the component shows each layer of its master on the layer of the same id, and lies on the first of
// these layers.
bool ConvertFromOAToTOVCellInst_F(const LayoutView* view, const oaInst* instance, tovkern::IComponent& component);
// The circle is as wide as the ellipse, with centre and radius on whole units.
bool ConvertFromOAToTOVCircle_F(const LayoutView* view, const oaEllipse* ellipse, tovkern::ICircle& circle);
// An end that has an extension of its own is moved outwards by it. Without a view the path gets no points.
bool ConvertFromOAToTOVPath_F(const LayoutView* view, const oaPath* path, tovkern::IPath& hostPath);
// The outline runs counter-clockwise. Without a view the polygon gets no points.
bool ConvertFromOAToTOVPoly_F(const LayoutView* view, const oaPolygon* polygon, tovkern::IPolygon& hostPolygon);
bool ConvertFromOAToTOVRect_F(const LayoutView* view, const oaRect* rect, tovkern::IRectangle& rectangle);
// All texts get the same font and alignment.
bool ConvertFromOAToTOVText_F(const LayoutView* view, const oaText* text, tovkern::IText& hostText);

// The first segment of a vertex list with two points. Any other list gives an arc that is all zero. So does null, which
// is reported.
geom::Arc GetArcFromOA_F(const oaAppObject* list);

// The centre and size of a box in metres, by the units of the object's block. Throws when that has no usable units.
void GetBoxCenterAndSize_F(const oaObject* object, const oaBox& box, double& centerX, double& centerY, double& width,
                           double& height);

// The midpoint of the arc that is nearest to the point. If several arcs are equally near, the first is taken.
// Without arcs, this returns the point itself.
geom::Point GetNearestArcMidPoint_F(std::span<const geom::Arc> arcs, geom::Point point);

}  // namespace ponx
