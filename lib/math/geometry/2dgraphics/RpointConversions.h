#pragma once

#include <span>
#include <vector>

#include "math/geometry/2dgraphics/rpoint.h"
#include "math/geometry/Arc.h"

namespace geom {

// Appends the edges of a run of vertices with control points between them, and answers whether there were any. A closed
// run gets the edge from its last vertex to the first; a control point at its end belongs to that edge. Edges between
// equal vertices are left out unless asked for; a run that has no others becomes one point.
//
// A run should begin with a vertex, and neither hold two control points in a row nor end on one when it is open. Where
// it does, this is reported; of two control points the later one counts.
bool ConvertRpointsToArcs_G(std::span<const rpoint> run, bool closed, bool keepPoints, std::vector<Arc>& arcs);

// Appends the start of each arc, a control point behind it when it is curved, and the end of the last one. A full
// circle becomes two halves; points are left out. False when there are no arcs.
bool ConvertArcsToRpoints_G(std::span<const Arc> arcs, std::vector<rpoint>& entries);

}  // namespace geom
