/*
 * Recognizes polygons that are really a circle, an arc, a segment or a box, and prints them for
 * debugging. The tests fill their optional output only when they return true.
 */
#include <algorithm>

#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Polygon.h"

namespace geom {

bool Polygon::IsCircle(Unit accuracy, Circle* circle) const {
    Circumference outline;
    if (!m_PolyArc.IsCircumference(accuracy, &outline)) return false;
    if (circle) *circle = Circle(outline.m_Center, outline.m_Radius);
    return true;
}

bool Polygon::IsArc(Arc* arc) const {
    // Two edges that retrace each other enclose nothing, so the polygon is just that arc.
    if (GetEdges().size() != 2 || GetEdges()[0] != GetEdges()[1].GetReversed()) return false;
    if (arc) *arc = GetEdges()[0];
    return true;
}

bool Polygon::IsSegment(Unit accuracy, Segment* segment) const {
    // Two straight edges of a closed boundary must join the same two points, so looking at the
    // first is enough.
    if (GetEdges().size() != 2 || m_PolyArc.HasArcEdges()) return false;
    return GetEdges()[0].IsSegment(accuracy, segment);
}

static bool IsAxisParallel_F(const Arc& edge) {
    return edge.GetHeight() == k_NullUnit &&
           (edge.GetStart().m_X == edge.GetEnd().m_X || edge.GetStart().m_Y == edge.GetEnd().m_Y);
}

bool Polygon::IsBox(Box* box) const {
    const Box bounds = GetBBox();
    const auto isVertex = [&](const Point& p) {
        return std::ranges::any_of(GetEdges(), [&](const Arc& edge) { return edge.GetStart() == p; });
    };
    const auto hasItsCorners = [&] {
        // Four axis-parallel edges may still run back and forth on one line, so each corner has to
        // be a vertex.
        return GetNumVertices() == 4 && std::ranges::all_of(bounds.GetCorners(k_CCW), isVertex);
    };
    if (!std::ranges::all_of(GetEdges(), IsAxisParallel_F)) return false;
    // An empty polygon and an axis-parallel segment count as boxes too.
    if (!empty() && !IsSegment(0) && !hasItsCorners()) return false;
    if (box) *box = bounds;
    return true;
}

void Polygon::DebugPrint(const AString& title) const {
    if (!GetGeomDebug_G()) return;
    m_PolyArc.DebugPrint(title);
    HvxDebug(0, L"   Area: %.16g.\n", GetArea().ToDouble());
}

void Polygon::Dump() const {
    const GeomDebugScope printing;
    DebugPrint({});
}

}  // namespace geom
