#pragma once

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "plinth/Pos3D.h"

// How an element with two terminals is drawn: a line with a rectangle over its middle third.
//
//     start -----[=====]----- end
namespace tov {

// One open stroke of ten points. It is meant for a horizontal line: the ends of the rectangle are always vertical.
geom::CFastPolygon MakeElementGlyph(const geom::Point& start, const geom::Point& end);

// The points of that stroke between two positions in space, in the plane of `MapToAxis`.
std::vector<CPos3D_T<double>> MakeElementGlyph3D(const CPos3D_T<double>& start, const CPos3D_T<double>& end);

// Takes `p` from the plane of a glyph into space. The x axis of that plane runs from `origin` along `direction`, which
// must have the length 1. The y axis points horizontally to the left of it, or along +y when `direction` is vertical.
CPos3D_T<double> MapToAxis(const CPos3D_T<double>& origin, const geom::Point& p, const CPos3D_T<double>& direction);

}  // namespace tov
