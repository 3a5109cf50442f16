#pragma once

#include <vector>

#include "math/geometry/ArcList.h"

namespace geom {

// The pieces of a curve that lie in a filled shape of any kind, in their order. `cuts` are the points where the curve
// meets the border of the shape. Where the curve only touches the border, the piece has no length.
inline std::vector<Arc> ClipArc_T(Shape region, const Arc& arc, const std::vector<Point>& cuts, Unit accuracy) {
    return ClipArc_G(region, arc, cuts, accuracy);
}
std::vector<Segment> ClipSegment_T(Shape region, const Segment& segment, const std::vector<Point>& cuts, Unit accuracy);

}  // namespace geom
