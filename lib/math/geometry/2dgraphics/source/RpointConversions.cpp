#include "math/geometry/2dgraphics/RpointConversions.h"

#include "math/geometry/Circle.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/RpointConversions"};

bool ConvertRpointsToArcs_G(std::span<const rpoint> run, bool closed, bool keepPoints, std::vector<Arc>& arcs) {
    const size_t before = arcs.size();
    arcs.reserve(before + run.size());
    const Point* first = nullptr;
    const Point* from = nullptr;
    Unit height = 0;
    bool isPending = false;
    const auto addEdge = [&](const Point& to) {
        const bool isPoint = *from == to;  // which no height may turn into a circle
        if (keepPoints || !isPoint) arcs.emplace_back(*from, to, isPoint ? k_NullUnit : height);
        height = 0;
        isPending = false;
    };
    for (const rpoint& entry : run) {
        if (entry.IsControlPt()) {
            if (!Assert(from, "!\"Line should not begin with a control point\"")) continue;
            Assert(!isPending, "!\"Two successive control points\"");
            height = entry.m_X;
            isPending = true;
        } else {
            from ? addEdge(entry) : void(first = &entry);
            from = &entry;
        }
    }
    if (closed && arcs.size() > before) addEdge(*first);
    if (from && arcs.size() == before) arcs.emplace_back(*from, *from);
    Assert(closed || !isPending, "state == kInitial || state == kPoint");
    return arcs.size() > before;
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
            const Unit height = arc.IsCCW() ? -circle.m_Radius : circle.m_Radius;
            addStart(arc.GetStart(), height);
            addStart(circle.m_Center + (circle.m_Center - arc.GetStart()), height);
        } else {
            addStart(arc.GetStart(), arc.GetHeight());
        }
    }
    entries.emplace_back(arcs.back().GetEnd());
    return true;
}

}  // namespace geom
