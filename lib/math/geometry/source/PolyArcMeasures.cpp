/*
 * Measures a chain of edges by going over them once per question: length, number of arcs, signed
 * area, sense and winding about a point. The sense is the sign of the area, and the winding lets
 * the item store pick the edges near a ray.
 */
#include <algorithm>

#include "math/geometry/Box.h"
#include "math/geometry/PolyArc.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/PolyArc"};

Unit PolyArc::GetLength() const {
    Unit length = 0;
    for (const Arc& edge : GetEdges()) length += edge.GetLength();
    return length;
}

static bool IsCurved_F(const Arc& edge) { return edge.GetHeight() != k_NullUnit; }

int PolyArc::GetNumArcEdges() const { return static_cast<int>(std::ranges::count_if(GetEdges(), IsCurved_F)); }

bool PolyArc::HasArcEdges() const { return std::ranges::any_of(GetEdges(), IsCurved_F); }

Area PolyArc::GetSignedArea() const {
    Assert(m_OpenClosed == k_Closed, "GetOpenClosed() == k_Closed");
    if (!Assert(!empty(), "!empty()")) return k_NullArea;
    const Point first = GetFirstVertex();
    Area area = 0;
    // The triangle from the first vertex to the chord, plus what lies between chord and arc. For
    // the square (0,0), (1,0), (1,1), (0,1) the triangles give 0 + 0.5 + 0.5 + 0 = 1.
    for (const Arc& edge : GetEdges())
        area += edge.GetSliceArea() + (edge.GetStart() - first).GetVectorProductWith(edge.GetEnd() - first) * 0.5;
    return area;
}

CwCcw PolyArc::GetSense() const {
    const Area area = GetSignedArea();
    return area > k_NullArea ? k_CCW : area < k_NullArea ? k_CW : k_NoTurn;
}

int PolyArc::GetWinding(Point p) const {
    if (!GetStore() || !GetBBox().IntersectsWith(p)) return 0;
    // Only edges that the ray to the right of p reaches can count.
    const Box ray(p.m_X, p.m_Y, k_InfiniteUnit.ToDouble(), p.m_Y);
    int winding = 0;
    GetStore()->ForEachNear(ray, [&](size_t i) {
        winding += GetEdges()[i].GetWinding(p);
        return true;
    });
    return winding;
}

}  // namespace geom
