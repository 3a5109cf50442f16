/*
 * Translates between runs of points, where a control point between two vertices carries the height
 * of an arc, and lists of arcs. Both directions append to the caller's vector. Malformed runs are
 * reported through Assert, and conversion goes on with what is left.
 */
#include "math/geometry/2dgraphics/RpointConversions.h"

#include "math/geometry/Circle.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/RpointConversions"};

bool ConvertRpointsToArcs_G(std::span<const rpoint> run, bool negate, bool closed, bool keepPoints,
                            std::vector<Arc>& arcs) {
    // An arc needs a start vertex, so leading control points are dropped one by one, each with its
    // own report.
    while (!run.empty() && !Assert(!run.front().IsControlPt(), "!\"Line should not begin with a control point\""))
        run = run.subspan(1);
    for (size_t i = 1; i < run.size(); ++i)
        Assert(!run[i - 1].IsControlPt() || !run[i].IsControlPt(), "!\"Two successive control points\"");
    const size_t before = arcs.size();
    arcs.reserve(before + run.size());
    ForEachEdge_T(run, closed, keepPoints, [&](const Arc& edge) {
        // Negating the height moves the arc to the other side of its chord; start and end stay.
        arcs.push_back(negate ? Arc(edge.GetStart(), edge.GetEnd(), 0 - edge.GetHeight()) : edge);
    });
    Assert(closed || run.empty() || !run.back().IsControlPt(), "state == kInitial || state == kPoint");
    // Compared with the old size, since the vector may already have held arcs.
    return arcs.size() > before;
}

bool ConvertRpointsToArcsReversed_G(std::span<const rpoint> run, bool negate, bool closed, bool keepPoints,
                                    std::vector<Arc>& arcs) {
    // A control point still lies between the same two vertices after reversal. The sign of its
    // height isn't adjusted here; that is up to negate.
    return ConvertRpointsToArcs_G(std::vector<rpoint>(run.rbegin(), run.rend()), negate, closed, keepPoints, arcs);
}

bool ConvertArcsToRpoints_G(std::span<const Arc> arcs, std::vector<rpoint>& entries) {
    if (arcs.empty()) return false;
    entries.reserve(entries.size() + 2 * arcs.size() + 1);
    const auto addStart = [&](const Point& start, Unit height) {
        entries.emplace_back(start);
        if (height != k_NullUnit) entries.emplace_back(height.ToDouble(), rpoint::k_ControlPt);
    };
    for (const Arc& arc : arcs) {
        if (arc.IsPoint(0)) continue;
        if (Circumference circle; arc.IsFullCircle(&circle)) {
            // A full circle becomes two half circles, whose height is the radius, negative when
            // counterclockwise. With centre (0, 0) and start (5, 0) the second half starts at (-5,
            // 0).
            const Unit height = arc.IsCCW() ? -circle.m_Radius : circle.m_Radius;
            addStart(arc.GetStart(), height);
            addStart(circle.m_Center + (circle.m_Center - arc.GetStart()), height);
        } else {
            addStart(arc.GetStart(), arc.GetHeight());
        }
    }
    // The loop adds only starts, so the end of the chain is still due, even if the last arc was
    // skipped as a point.
    entries.emplace_back(arcs.back().GetEnd());
    return true;
}

}  // namespace geom
