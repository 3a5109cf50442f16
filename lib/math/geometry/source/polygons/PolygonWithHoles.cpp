/*
 * Treats a region as one outer polygon and a collection of holes, and answers questions by asking
 * both parts or by joining them into one collection of boundaries. The boundaries are stored
 * without regard to direction, so the holes are turned around only on output, as edges or as point
 * lists. Holes can be added only once the outer polygon is there. The two approximation methods
 * share one helper, which hands a single budget of points from boundary to boundary.
 */
#include <algorithm>

#include "math/geometry/Box.h"
#include "math/geometry/PolygonWithHoles.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/PolygonWithHoles"};

void PolygonWithHoles::AddHole(const Polygon& hole) {
    // An empty hole is dropped before the assertion, so it may be added even to an empty region.
    if (hole.empty()) return;
    Assert(!m_Polygon.empty(), "!m_Polygon.empty()");
    m_Holes.Add(hole);
}

std::vector<Point> PolygonWithHoles::GetVertices() const {
    std::vector<Point> vertices = m_Polygon.GetVertices();
    std::ranges::copy(m_Holes.GetVertices(), std::back_inserter(vertices));
    return vertices;
}

std::vector<Arc> PolygonWithHoles::GetEdges() const {
    std::vector<Arc> edges(m_Polygon.GetEdges().begin(), m_Polygon.GetEdges().end());
    // Each edge is turned around, but the order of the list stays. Hole edges A to B and B to C
    // come out as B to A and C to B, so neighbours in the list don't join end to start.
    for (const Arc& edge : m_Holes.GetEdges()) edges.push_back(edge.GetReversed());
    return edges;
}

bool PolygonWithHoles::operator==(const PolygonWithHoles& other) const {
    return m_Polygon == other.m_Polygon && m_Holes == other.m_Holes;
}

bool PolygonWithHoles::operator<(const PolygonWithHoles& other) const {
    if (m_Polygon < other.m_Polygon) return true;
    // The holes decide only when neither outer polygon is less than the other. This keeps the
    // order lexicographic.
    return !(other.m_Polygon < m_Polygon) && m_Holes < other.m_Holes;
}

bool PolygonWithHoles::IsEqualTo(const PolygonWithHoles& other, Unit accuracy) const {
    return m_Polygon.IsEqualTo(other.m_Polygon, accuracy) && m_Holes.IsEqualTo(other.m_Holes, accuracy);
}

PolygonCollection PolygonWithHoles::GetBoundaries() const {
    PolygonCollection boundaries = m_Holes;
    // The holes come first and the outer polygon last, and an empty one is left out.
    if (!empty()) boundaries.Add(m_Polygon);
    return boundaries;
}

bool PolygonWithHoles::IsSelfIntersecting(Unit accuracy) const {
    const auto isInside = [&](const Polygon& hole) {
        return m_Polygon.GetIntersectionType(hole, accuracy) == k_OtherInsideThis;
    };
    // Without holes, all_of is true and the outer polygon alone decides.
    return m_Polygon.IsSelfIntersecting(accuracy) || m_Holes.IsSelfIntersecting(accuracy) ||
           !std::ranges::all_of(m_Holes.GetPolygons(), isInside);
}

std::vector<Point> PolygonWithHoles::GetSelfIntersectionPoints(Unit accuracy) const {
    return GetBoundaries().GetSelfIntersectionPoints(accuracy);
}

std::vector<Point> PolygonWithHoles::GetIntersectionPointsWith(const PolygonWithHoles& other, Unit accuracy) const {
    return GetBoundaries().GetIntersectionPointsWith(other.GetBoundaries(), accuracy);
}

PolygonWithHoles PolygonWithHoles::GetImage(const Motion& motion) const {
    return PolygonWithHoles(m_Polygon.GetImage(motion), m_Holes.GetImage(motion));
}

// The lists that getPoints(chain, budget) returns for the boundaries. The lists of holes are reversed.
static std::vector<std::vector<Point>> GetPointLists_F(const PolygonWithHoles& region, int budget, auto getPoints) {
    if (region.empty()) return {};
    std::vector<std::vector<Point>> lists;
    const auto add = [&](const Polygon& boundary) -> std::vector<Point>& {
        // A budget used up exactly still passes. With 100 points and an outer boundary of 60, the
        // first hole gets 40.
        if (budget < 0) throw k_BudgetExceeded;
        lists.push_back(getPoints(boundary.GetPolyArc(), budget));
        budget -= static_cast<int>(lists.back().size());
        // The reference holds only until the next push_back, so the caller has to reverse the list
        // at once.
        return lists.back();
    };
    add(region.GetPolygon());
    for (const Polygon& hole : region.GetHoles().GetPolygons()) std::ranges::reverse(add(hole));
    return lists;
}

std::vector<std::vector<Point>> PolygonWithHoles::GetApproximationPoints(Angle maxStep, bool closed,
                                                                         int maxCount) const {
    return GetPointLists_F(*this, maxCount, [&](const PolyArc& chain, int budget) {
        return chain.GetApproximationPoints(maxStep, closed, budget);
    });
}

std::vector<std::vector<Point>> PolygonWithHoles::GetApproximationPointsByError(Unit error, bool closed,
                                                                                int maxCount) const {
    return GetPointLists_F(*this, maxCount, [&](const PolyArc& chain, int budget) {
        return chain.GetApproximationPointsByError(error, closed, budget);
    });
}

void PolygonWithHoles::DebugPrint(const AString& title) const {
    if (!GetGeomDebug_G()) return;
    if (!title.empty()) HvxDebug(0, L"%s", title);
    m_Polygon.DebugPrint(L"    Polygon\n");
    HvxDebug(0, L"%s", AString(HasHoles() ? L"  Holes:\n" : L" (no holes)\n"));
    for (const Polygon& hole : m_Holes.GetPolygons()) hole.DebugPrint({});
    HvxDebug(0, L" --- end print pwh ---\n");
}

void PolygonWithHoles::Dump() const {
    // Has to live until DebugPrint returns, since DebugPrint prints nothing while GetGeomDebug_G()
    // is false.
    const GeomDebugScope printing;
    DebugPrint({});
}

}  // namespace geom
