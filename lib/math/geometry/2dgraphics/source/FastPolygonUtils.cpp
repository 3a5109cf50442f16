/*
 * Converts between fast polygons and the edge-based shapes (segments, arcs, boxes, chains,
 * polygons with holes) and finds how two fast polygons lie to each other. Conversions from edge
 * lists pass through ConvertArcsToRpoints_G. In the other direction GetArcs supplies the edges,
 * and GetRegion_F gives closed outlines a counterclockwise order. The intersection test builds on
 * the same helpers and leaves the geometry to Polygon and PolyArc.
 */
#include <algorithm>

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/2dgraphics/RpointConversions.h"
#include "math/geometry/PolygonWithHolesCollection.h"

namespace geom {

// To fast polygons

static CFastPolygon ToFastPolygon_F(std::span<const Arc> edges, bool closed, Sense sense) {
    std::vector<rpoint> entries;
    ConvertArcsToRpoints_G(edges, entries);
    return CFastPolygon(std::move(entries), closed, sense);
}

CFastPolygon ToFastPolygon_G(const Point& from, const Point& to, Unit height) {
    std::vector<rpoint> entries{from, to};
    // A curved edge is three entries: start, control point, end. The control point holds the
    // height in x and the marker in y, and has to lie between the two vertices.
    if (height != k_NullUnit) entries.insert(entries.begin() + 1, {height.ToDouble(), rpoint::k_ControlPt});
    return CFastPolygon(std::move(entries), false, Sense::kUnknown);
}

CFastPolygon ToFastPolygon_G(const Segment& segment) { return ToFastPolygon_G(segment.GetStart(), segment.GetEnd()); }

CFastPolygon ToFastPolygon_G(const Arc& arc) {
    Circumference circle;
    // The start and end of a full circle coincide, so start, end and height can't describe it. It
    // goes through a circular polygon instead, whose arcs are taken with circle detection off so
    // that they stay separate edges.
    if (!arc.IsFullCircle(&circle)) return ToFastPolygon_G(arc.GetStart(), arc.GetEnd(), arc.GetHeight());
    const CFastPolygon disc(circle.m_Center, circle.m_Radius, Sense::kCounterClockwise);
    return ToFastPolygon_F(disc.GetArcs(EdgeOrder::kAsStored, false), false, Sense::kUnknown);
}

CFastPolygon ToFastPolygon_G(const Box& box, Sense sense) {
    const Point low(box.GetMinX(), box.GetMinY()), high(box.GetMaxX(), box.GetMaxY());
    return CFastPolygon(low.GetMidPoint(high), high.m_X - low.m_X, high.m_Y - low.m_Y, sense);
}

CFastPolygon ToFastPolygon_G(const PolyArc& chain, Sense sense) {
    return ToFastPolygon_F(chain.GetEdges(), chain.GetOpenClosed() == k_Closed, sense);
}

CFastPolygon ToFastPolygon_G(const Polygon& polygon, Sense sense) {
    return ToFastPolygon_F(polygon.GetEdges(), true, sense);
}

CFastPolygon ToFastPolygon_G(const PolygonWithHoles& polygon, Sense sense) {
    CFastPolygon result = ToFastPolygon_G(polygon.GetPolygon(), sense);
    // Holes run against the outline. For any sense but counterclockwise, kUnknown included, they
    // are made counterclockwise.
    const Sense opposite = sense == Sense::kCounterClockwise ? Sense::kClockwise : Sense::kCounterClockwise;
    for (const Polygon& hole : polygon.GetHoles().GetPolygons()) result.AddHole(ToFastPolygon_G(hole, opposite));
    return result;
}

std::vector<CFastPolygon> ToFastPolygons_G(const PolygonWithHolesCollection& polygons, Sense sense) {
    std::vector<CFastPolygon> result;
    result.reserve(static_cast<size_t>(polygons.size()));
    for (const PolygonWithHoles& polygon : polygons.GetPolygonsWithHoles())
        result.push_back(ToFastPolygon_G(polygon, sense));
    return result;
}

// From fast polygons

std::vector<std::pair<PolyArc, bool>> CFastPolygon::ToPolyArcs(EdgeOrder order, bool detectCircle) const {
    // The outline comes first and the holes that aren't empty follow. The flag beside each chain
    // says whether its intended sense is clockwise, which the order of the edges need not show.
    std::vector<std::pair<PolyArc, bool>> chains;
    if (IsEmpty()) return chains;
    const auto addChain = [&](const CFastPolygon& polygon) {
        chains.emplace_back(PolyArc(polygon.IsClosed() ? k_Closed : k_Open, polygon.GetArcs(order, detectCircle)),
                            polygon.GetIntendedSense() == Sense::kClockwise);
    };
    addChain(*this);
    for (const CFastPolygon& hole : GetHoles())
        if (!hole.IsEmpty()) addChain(hole);
    return chains;
}

static Polygon GetRegion_F(const CFastPolygon& polygon) {
    return Polygon(polygon.GetArcs(EdgeOrder::kCounterClockwise, true));
}

// Returns false for an open or empty outline and leaves the result alone. Holes that are open or
// empty are dropped without affecting the return value.
bool ToPolygonWithHoles_G(const CFastPolygon& polygon, PolygonWithHoles& result) {
    if (!polygon.IsClosed() || polygon.IsEmpty()) return false;
    std::vector<Polygon> holes;
    for (const CFastPolygon& hole : polygon.GetHoles())
        if (hole.IsClosed() && !hole.IsEmpty()) holes.push_back(GetRegion_F(hole));
    result = PolygonWithHoles(GetRegion_F(polygon), PolygonCollection(std::move(holes)));
    return true;
}

bool ToPolygonWithHolesCollection_G(const CFastPolygon& polygon, PolygonWithHolesCollection& result) {
    PolygonWithHoles member;
    if (!ToPolygonWithHoles_G(polygon, member)) return false;
    result = PolygonWithHolesCollection(member);
    return true;
}

// Polygons that can't be converted are passed over. The result is true as soon as one member was
// added, and the later ones are still tried.
bool AddFastPolygonsToCollection_G(std::span<const CFastPolygon> polygons, PolygonWithHolesCollection& result) {
    bool isAdded = false;
    for (const CFastPolygon& polygon : polygons)
        if (PolygonWithHoles member; ToPolygonWithHoles_G(polygon, member))
            isAdded |= result.AddPolygonWithHoles(member);
    return isAdded;
}

// Relations

static IntersectionType GetReversed_F(IntersectionType relation) {
    // Only the two containment results depend on the order of the operands.
    return relation == k_ThisInsideOther   ? k_OtherInsideThis
           : relation == k_OtherInsideThis ? k_ThisInsideOther
                                           : relation;
}

IntersectionType GetFastPolygonIntersectionType(const CFastPolygon& a, const CFastPolygon& b, Unit accuracy) {
    // Cheap rejection by bounding box, before any edges are built.
    if (!a.GetBox().IntersectsWith(b.GetBox(), accuracy)) return k_NoIntersection;
    // Puts the closed polygon first, so the code below needs no case for an open a with a closed
    // b. A line a inside a region b is found as k_OtherInsideThis by the swapped call and turned
    // back into k_ThisInsideOther. The swapped call has a closed a, so it doesn't swap again.
    if (!a.IsClosed() && b.IsClosed()) return GetReversed_F(GetFastPolygonIntersectionType(b, a, accuracy));
    const auto getLine = [](const CFastPolygon& p) { return PolyArc(k_Open, p.GetArcs(EdgeOrder::kAsStored, false)); };
    // Two lines can't contain each other, so they either intersect or don't.
    if (!a.IsClosed()) return getLine(a).IntersectsWith(getLine(b), accuracy) ? k_Intersecting : k_NoIntersection;
    const Polygon region = GetRegion_F(a);
    return b.IsClosed() ? region.GetIntersectionType(GetRegion_F(b), accuracy)
                        : region.GetIntersectionType(getLine(b), accuracy);
}

}  // namespace geom
