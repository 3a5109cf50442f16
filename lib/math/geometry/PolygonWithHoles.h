#pragma once

#include <vector>

#include "math/geometry/PolygonCollection.h"

namespace geom {

// An outline less its holes, which run counter-clockwise too. Holes are meant to lie inside the outline and apart from
// each other; `IsSelfIntersecting` tells whether they do. Without an outline it is empty.
class PolygonWithHoles : public Outlined<PolygonWithHoles> {
public:
    PolygonWithHoles() = default;
    explicit PolygonWithHoles(Polygon outline, PolygonCollection holes = {})
        : m_Polygon(std::move(outline)), m_Holes(std::move(holes)) {}

    const Polygon& GetPolygon() const { return m_Polygon; }
    Polygon GetOutline() const { return m_Polygon; }
    const PolygonCollection& GetHoles() const { return m_Holes; }
    PolygonCollection GetHolesCopy() const { return m_Holes; }
    bool HasHoles() const { return !m_Holes.empty(); }
    int GetNumHoles() const { return m_Holes.size(); }
    void SetOutline(const Polygon& outline) { m_Polygon = outline; }
    void AddHole(const Polygon& hole);  // ignores an empty polygon; asserts that there is an outline

    bool empty() const { return m_Polygon.empty(); }
    Box GetBBox() const { return m_Polygon.GetBBox(); }
    Unit GetEpsilon() const { return m_Polygon.GetEpsilon(); }
    Point GetFirstVertex() const { return m_Polygon.GetFirstVertex(); }
    Area GetArea() const { return m_Polygon.GetArea() - m_Holes.GetArea(); }
    int GetNumVertices() const { return m_Polygon.GetNumVertices() + m_Holes.GetNumVertices(); }
    int GetNumArcEdges() const { return m_Polygon.GetNumArcEdges() + m_Holes.GetNumArcEdges(); }
    std::vector<Point> GetVertices() const;  // of the outline, then of the holes
    // The edges of the outline, then of the holes. Each edge of a hole is reversed in its place, so that the region
    // lies on its left.
    std::vector<Arc> GetEdges() const;

    bool operator==(const PolygonWithHoles& other) const;
    bool operator<(const PolygonWithHoles& other) const;  // by outline, then by holes
    bool IsEqualTo(const PolygonWithHoles& other, Unit accuracy) const;

    // Whether outline or holes cross themselves or each other, or a hole lies outside.
    bool IsSelfIntersecting(Unit accuracy) const;
    // The points where the boundaries of outline and holes meet themselves or each other, and where they meet the
    // boundaries of `other`.
    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const;
    std::vector<Point> GetIntersectionPointsWith(const PolygonWithHoles& other, Unit accuracy) const;
    PolygonCollection GetBoundaries() const;  // the holes, then the outline

    PolygonWithHoles GetImage(const Motion& motion) const;
    template <class F>
    SuccessValue_T<PolygonWithHoles> MapChains(F edit) const {
        SuccessValue_T<Polygon> outline = m_Polygon.MapChains(edit);
        SuccessValue_T<PolygonCollection> holes = m_Holes.MapChains(edit);
        return {outline.m_Success || holes.m_Success,
                PolygonWithHoles(std::move(outline.m_Value), std::move(holes.m_Value))};
    }

    // As `Booleans.h` describes them.
    PolygonWithHolesCollection Unite(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Intersect(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Intersect(const Box& box, Unit accuracy) const;
    PolygonWithHolesCollection Subtract(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Xor(Region other, Unit accuracy) const;

    // Like the offsets of `Polygon`, and as accurate. When the region grows, its holes shrink and may close; when it
    // shrinks, they grow and may join.
    PolygonWithHolesCollection GetExpanded(Unit by, Unit accuracy, JointType joint, double limit) const;
    PolygonWithHolesCollection GetShrunk(Unit by, Unit accuracy, JointType joint, double limit) const;
    // The area that the outline covers and no hole does. Outline and holes may cross themselves and each other.
    PolygonWithHolesCollection RemoveSelfIntersections(Unit accuracy) const;

    // The pieces of a chain's edges that lie in the region; `second` of each piece points to the edge.
    using Outlined::Clip;
    std::vector<PolyArcIntersection> Clip(const PolyArc& chain, Unit accuracy) const;
    // The pieces of horizontal lines that lie in the region, from the left to the right side of the box and from the
    // lowest line up. The lines lie at the offset and at whole steps from it. The first is the one nearest to the
    // bottom of the box, so it may lie up to half a step below it; the last lies below the top. More than `max_count`
    // pieces throw k_BudgetExceeded.
    std::vector<Segment> GetScanLineSegments(Unit offset, Unit scan_step, const Box& box, int max_count) const;

    // The same region without holes. The first function gives one polygon: each hole, the nearest first, is joined to
    // the border by a cut without width. The second gives several: the region is cut horizontally through one hole
    // after the other.
    Polygon GetKeyholePolygon() const;
    std::vector<Polygon> SplitIntoPolygons() const;

    // The points that `PolyArc` gives for the outline, then for each hole, clockwise; `maxCount` limits all of them
    // together.
    std::vector<std::vector<Point>> GetApproximationPoints(Angle maxStep, bool closed, int maxCount) const;
    std::vector<std::vector<Point>> GetApproximationPointsByError(Unit error, bool closed, int maxCount) const;

    // The blocks "outline" and "holes". Reading returns k_ItemRead, or k_ItemBad and changes nothing. Reading by name
    // returns k_ItemMissing when there is no such block.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    io::ReadError ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block) const;
    bool WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const;

    // Prints while geometry debugging is on; `Dump` prints always.
    void DebugPrint(const AString& title) const;
    void Dump() const;

private:
    Polygon m_Polygon;
    PolygonCollection m_Holes;
};

}  // namespace geom
