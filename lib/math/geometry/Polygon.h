#pragma once

#include <span>
#include <vector>

#include "math/geometry/Booleans.h"
#include "math/geometry/bases/Outlined.h"
#include "plinth/Units.h"

namespace geom {

// The region inside one closed chain, which runs counter-clockwise. Without edges it is empty; a point, or a line run
// forth and back, is a polygon without area. Copies share their edges.
class Polygon : public Outlined<Polygon> {
public:
    Polygon() : m_PolyArc(k_Closed) {}
    // A clockwise boundary is reversed with `make_ccw`; without it the caller must know the direction.
    explicit Polygon(PolyArc boundary, bool make_ccw = false);
    explicit Polygon(std::vector<Arc> edges, bool make_ccw = false)
        : Polygon(PolyArc(k_Closed, std::move(edges)), make_ccw) {}
    explicit Polygon(const std::vector<Point>& vertices, bool make_ccw = false)
        : Polygon(PolyArc(k_Closed, vertices), make_ccw) {}
    explicit Polygon(const std::vector<Segment>& sides, bool make_ccw = false)
        : Polygon(PolyArc(k_Closed, sides), make_ccw) {}
    explicit Polygon(const Arc& arc) : m_PolyArc(k_Closed, arc) {}
    explicit Polygon(const Point& point) : m_PolyArc(k_Closed, point) {}
    explicit Polygon(const Circumference& circle);
    explicit Polygon(const CircleSlice& slice);
    explicit Polygon(const Triangle& triangle);
    // All points within the radius of a box, or within half the width of a segment. The outline of a box starts at its
    // upper right.
    Polygon(const Box& box, Unit corner_radius);
    Polygon(const Segment& segment, Unit width);

    const PolyArc& GetPolyArc() const { return m_PolyArc; }
    PolyArc ToPolyArc() const { return m_PolyArc; }
    bool empty() const { return m_PolyArc.empty(); }
    std::span<const Arc> GetEdges() const { return m_PolyArc.GetEdges(); }
    std::vector<Point> GetVertices() const { return m_PolyArc.GetVertices(); }
    int GetNumVertices() const { return m_PolyArc.GetNumVertices(); }
    int GetNumArcEdges() const { return m_PolyArc.GetNumArcEdges(); }
    Point GetFirstVertex() const { return m_PolyArc.GetFirstVertex(); }
    Box GetBBox() const { return m_PolyArc.GetBBox(); }
    Unit GetEpsilon() const { return m_PolyArc.GetEpsilon(); }
    Area GetArea() const;

    bool operator==(const Polygon& other) const { return m_PolyArc == other.m_PolyArc; }
    bool operator<(const Polygon& other) const { return m_PolyArc < other.m_PolyArc; }
    bool IsEqualTo(const Polygon& other, Unit accuracy) const { return m_PolyArc.IsEqualTo(other.m_PolyArc, accuracy); }

    // True also for points on the boundary, within the accuracy.
    bool Contains(const Point& p, Unit accuracy) const { return IntersectsWith(p, accuracy); }

    // What kind of region it is. The optional targets are written only when the answer is yes.
    bool IsPoint(Unit accuracy, Point* point = nullptr) const { return m_PolyArc.IsPoint(accuracy, point); }
    bool IsCircle(Unit accuracy, Circle* circle = nullptr) const;
    bool IsArc(Arc* arc = nullptr) const;                             // an edge run forth and back
    bool IsSegment(Unit accuracy, Segment* segment = nullptr) const;  // an edge run forth and back
    bool IsBox(Box* box = nullptr) const;                             // axis-parallel, exactly; also without area

    bool IsSelfIntersecting(Unit accuracy) const { return m_PolyArc.IsSelfIntersecting(accuracy); }
    // Sorted; points within the accuracy of each other are given once.
    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const {
        return m_PolyArc.GetSelfIntersectionPoints(accuracy);
    }
    // Both ends of every piece where the boundaries meet, sorted and without exact duplicates.
    std::vector<Point> GetIntersectionPointsWith(const Polygon& other, Unit accuracy) const {
        return m_PolyArc.GetIntersectionPointsWith(other.m_PolyArc, accuracy);
    }

    // A reflected polygon runs counter-clockwise again.
    Polygon GetImage(const Motion& motion) const;
    using Relations::GetScaled;
    // Curved edges become straight edges within the accuracy of their ellipse, unless both factors are equal.
    Polygon GetScaled(const Point& center, double x_scale, double y_scale, Unit accuracy) const;
    template <class F>
    SuccessValue_T<Polygon> MapChains(F edit) const {
        SuccessValue_T<PolyArc> edited = edit(m_PolyArc);
        return {edited.m_Success, edited.m_Success ? Polygon(std::move(edited.m_Value)) : *this};
    }

    // Gives both boundaries common vertices wherever they meet, as `PolyArc` does. True when that changed something.
    using Outlined::SplitAtIntersectionsWith;
    bool SplitAtIntersectionsWith(Polygon& other, Unit accuracy);

    // As `Booleans.h` describes them.
    PolygonWithHolesCollection Unite(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Intersect(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Intersect(const Box& box, Unit accuracy) const;
    PolygonWithHolesCollection Subtract(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Xor(Region other, Unit accuracy) const;

    // Offsets by a distance of 0 or more. With round joints they are exact: all points within that distance of the
    // polygon, or all that lie deeper in it, bounded by true arcs. `ArcOffset.h` has the other joints and their limit.
    // Growing may close a bay to a hole, and turns a point into a disc; shrinking may leave several parts, or none.
    // Without `remove_self_intersections` only neighbouring edges are trimmed, and the outline may overlap itself.
    // Where nothing should be left, `GetShrunk` then often gives an outline turned inside out, which may even have
    // grown. Accuracy and failure are those of the booleans, but an accuracy below 2e-10 of the coordinates is raised
    // to that. Each offset may leave the border off by a few accuracies, and the errors of repeated offsets add up.
    // With joints that aren't round, edges shorter than the accuracy are left out, even many in a row.
    //
    //     const PolygonWithHoles mask = pad.GetExpanded(5e-5, 1e-9, /*remove_self_intersections=*/true,
    //                                                   /*without_holes=*/false, k_RoundJoint, 0);
    PolygonWithHoles GetExpanded(Unit by, Unit accuracy, bool remove_self_intersections, bool without_holes,
                                 JointType joint, double limit) const;
    PolygonWithHolesCollection GetShrunk(Unit by, Unit accuracy, bool remove_self_intersections, JointType joint,
                                         double limit) const;
    // Returns the region round which the boundary runs counter-clockwise; the boundary may cross itself. With
    // `largest_only` the result is only the part with the largest outline, and with `without_holes` its holes are
    // filled. A boundary that at most touches itself stays as it is, and `changed` is then false.
    PolygonWithHolesCollection RemoveSelfIntersections(Unit accuracy, bool largest_only, bool without_holes,
                                                       bool* changed = nullptr) const;

    // The pieces of a chain's edges that lie in the region. `second` of a piece is the edge from which it was cut.
    using Outlined::Clip;
    std::vector<PolyArcIntersection> Clip(const PolyArc& chain, Unit accuracy) const;
    // The pieces of horizontal lines that lie in the region, from the left to the right side of the box and from the
    // lowest line up. The lines lie at the offset and at whole steps from it. The first is the one nearest to the
    // bottom of the box, so it may lie up to half a step below it; the last lies below the top. More than `max_count`
    // pieces throw k_BudgetExceeded.
    std::vector<Segment> GetScanLineSegments(Unit offset, Unit scan_step, const Box& box, int max_count) const;

    // Stored like its `PolyArc`.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    io::ReadError ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block) const;
    bool WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const;
    // The start of each edge as two numbers in the unit, followed by the height "h" of a curved edge and the centre
    // azimuth "a" of a full circle, in degrees (see `Arc::ReadFromBlock` for its last digit). Writing returns false
    // when there are no edges. With a tolerance above 0 it reports wider gaps between edges. Reading returns
    // k_ItemRead. If it returns k_BadVertices instead, the polygon is unchanged.
    static constexpr io::ReadError k_BadVertices{-2};  // there are none, or they are not pairs of numbers
    io::ReadError ReadFromFuncPtr(const io::CBlock& func, int unit = Units::kNone);
    bool WriteToFuncPtr(io::CBlock& func, int unit = Units::kNone, Unit tolerance = 0) const;

    // Prints while geometry debugging is on; `Dump` prints always.
    void DebugPrint(const AString& title) const;
    void Dump() const;

private:
    PolyArc m_PolyArc;
};

// Without success when the arcs bound no polygon.
inline SuccessValue_T<Polygon> TryMakePolygon_G(std::vector<Arc> arcs, bool makeCcw) {
    try {
        return {true, Polygon(std::move(arcs), makeCcw)};
    } catch (Exception) {
        return {};
    }
}

}  // namespace geom
