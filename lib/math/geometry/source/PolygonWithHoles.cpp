/*
 * Treats an outline and its holes as one shape. Comparisons, images and snapping are passed on to
 * both parts, and the lists of vertices and edges start with the outline and go on with the holes.
 */
#include <algorithm>

#include "math/geometry/Box.h"
#include "math/geometry/Polygon.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/PolygonWithHoles"};

void PolygonWithHoles::AddHole(const Polygon& hole) {
    // Must come before the assertion: an empty hole is ignored even when there is no outline yet.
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
    // Holes are stored as polygons of their own. Their edges are turned round here, whereas
    // `GetVertices` leaves their points in the stored order.
    for (const Arc& edge : m_Holes.GetEdges()) edges.push_back(edge.GetReversed());
    return edges;
}

bool PolygonWithHoles::operator==(const PolygonWithHoles& other) const {
    return m_Polygon == other.m_Polygon && m_Holes == other.m_Holes;
}

bool PolygonWithHoles::operator<(const PolygonWithHoles& other) const {
    if (m_Polygon < other.m_Polygon) return true;
    return !(other.m_Polygon < m_Polygon) && m_Holes < other.m_Holes;
}

bool PolygonWithHoles::IsEqualTo(const PolygonWithHoles& other, Unit accuracy) const {
    return m_Polygon.IsEqualTo(other.m_Polygon, accuracy) && m_Holes.IsEqualTo(other.m_Holes, accuracy);
}

PolygonWithHoles PolygonWithHoles::GetImage(const Motion& motion) const {
    return PolygonWithHoles(m_Polygon.GetImage(motion), m_Holes.GetImage(motion));
}

PolygonWithHoles PolygonWithHoles::SnapToGrid(Unit grid) const {
    return PolygonWithHoles(m_Polygon.SnapToGrid(grid), m_Holes.SnapToGrid(grid));
}

}  // namespace geom
