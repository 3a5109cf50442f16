#pragma once

#include <vector>

#include "math/geometry/PolyArc.h"

namespace geom {

// The outer border of a closed sequence that may cross itself. It runs counter-clockwise: from its lowest left vertex
// on, it always takes the sharpest turn to the right.
std::vector<Arc> MakeGoodPolygonContour_F(const std::vector<Arc>& sequence, Unit accuracy);

// The steps of that walk. Each takes an arc out of the set and returns it in the direction of the walk. The first step
// takes the leftmost arc. Each other step takes the arc that leaves `p` at the least angle counter-clockwise from the
// way back. Among tangent arcs it takes the one that bends most to the right.
Arc TakeFirstContourArc_F(std::vector<Arc>& arcs);
SuccessValue_T<Arc> TakeNextContourArc_F(const Point& p, Azimuth back, std::vector<Arc>& arcs);

// Whether a chain is closed, doesn't run clockwise, and meets itself only along common pieces or at common vertices
// where it doesn't cross. A chain without edges is valid.
bool IsValidPolygonContour_F(const PolyArc& contour, Unit accuracy);

}  // namespace geom
