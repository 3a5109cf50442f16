#pragma once

#include <span>
#include <vector>

#include "math/geometry/2dgraphics/rpoint.h"
#include "math/geometry/Arc.h"

namespace geom {

// A run is a list of vertices with control points between them. It begins with a vertex and never holds two control
// points in a row. An open run also ends with a vertex. A closed run has an edge from its last vertex to the first; a
// control point at its end belongs to that edge.

// Calls visit(Arc) for each edge. Edges between equal vertices are left out unless `keepPoints` is set. If no edge is
// left, the run gives one edge that is a point. If two control points follow each other, the later one counts.
template <class F>
void ForEachEdge_T(std::span<const rpoint> run, bool closed, bool keepPoints, F visit) {
    if (run.empty()) return;
    const Point* from = &run[0];
    Unit height = 0;
    bool hasEdges = false;
    const auto addEdge = [&](const Point& to) {
        const bool isPoint = *from == to;  // the height must not turn it into a circle
        if (keepPoints || !isPoint) {
            visit(Arc(*from, to, isPoint ? k_NullUnit : height));
            hasEdges = true;
        }
        from = &to;
        height = 0;
    };
    for (const rpoint& entry : run.subspan(1)) entry.IsControlPt() ? void(height = entry.m_X) : addEdge(entry);
    if (closed && hasEdges) addEdge(run[0]);
    if (!hasEdges) visit(Arc(*from, *from));
}

// These append the edges that ForEachEdge_T visits, and return whether there were any. `negate` negates the heights.
// Control points that break the rules are reported. The second function begins at the end of the run; with `negate` its
// edges run back along the same curves.
bool ConvertRpointsToArcs_G(std::span<const rpoint> run, bool negate, bool closed, bool keepPoints,
                            std::vector<Arc>& arcs);
bool ConvertRpointsToArcsReversed_G(std::span<const rpoint> run, bool negate, bool closed, bool keepPoints,
                                    std::vector<Arc>& arcs);

// Whether the arc of a control point is too flat to have a centre; it then counts as straight.
inline bool IsTooFlat_G(double chord, double height) { return chord < 1e-16 || chord * 1e-8 > std::abs(height); }

// Appends the start of each arc, then a control point if the arc is curved, and finally the end of the last arc. A full
// circle becomes two halves; points are left out. Returns false when there are no arcs.
bool ConvertArcsToRpoints_G(std::span<const Arc> arcs, std::vector<rpoint>& entries);

}  // namespace geom
