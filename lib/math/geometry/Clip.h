#pragma once

#include <vector>

#include "math/geometry/ArcList.h"

namespace geom {

// What of a curve lies in a filled shape of any kind, for a caller who knows the points where it meets the border: the
// pieces between them in their order, and a piece without length where it only touches.
inline std::vector<Arc> ClipArc_T(Shape region, const Arc& arc, const std::vector<Point>& cuts, Unit accuracy) {
    return ClipArc_G(region, arc, cuts, accuracy);
}
std::vector<Segment> ClipSegment_T(Shape region, const Segment& segment, const std::vector<Point>& cuts, Unit accuracy);

}  // namespace geom
