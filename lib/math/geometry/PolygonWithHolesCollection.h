#pragma once

#include <span>
#include <vector>

#include "math/geometry/PolygonWithHoles.h"

namespace geom {

struct PolyArcRun {  // a stretch of a clipped chain: each end is a cut or the end of the chain
    bool m_StartsAtCut = false, m_EndsAtCut = false;
    std::vector<Arc> m_Arcs;
};
enum RunKinds : int { k_InsideRuns = 0x01, k_OutsideRuns = 0x10 };  // flags; 0 means k_OutsideRuns

class PolygonWithHolesCollection : public Collection_T<PolygonWithHolesCollection, PolygonWithHoles> {
public:
    using Collection_T::Collection_T;
    PolygonWithHolesCollection() = default;
    // One member, or none when the polygon is empty.
    explicit PolygonWithHolesCollection(const PolygonWithHoles& polygon);
    explicit PolygonWithHolesCollection(const Polygon& polygon)
        : PolygonWithHolesCollection(PolygonWithHoles(polygon)) {}
    // One member without holes for each polygon.
    explicit PolygonWithHolesCollection(const PolygonCollection& polygons);
    // Each hole goes to the innermost outline that contains it; asserts that there is one.
    PolygonWithHolesCollection(const std::vector<Polygon>& outlines, const std::vector<Polygon>& holes);

    std::span<const PolygonWithHoles> GetPolygonsWithHoles() const { return GetMembers(); }
    int GetNumHoles() const;

    bool AddPolygonWithHoles(const PolygonWithHoles& polygon) { return Add(polygon), true; }
    bool ModifyPolygonWithHoles(const Iterator& place, const PolygonWithHoles& polygon) {
        return Modify(place, polygon), true;
    }
    void Append(const PolygonWithHolesCollection& other);  // the members of the larger collection come first

    // The innermost member whose outline contains the polygon, or the end. With `box_only` their boxes decide.
    Iterator FindInnermostContaining(const Polygon& polygon, bool box_only) const;

    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const;  // of all boundaries
    bool IsSelfIntersecting(Unit accuracy) const;  // whether a member is self-intersecting, or two members meet
    // The area that the members cover together, after the self-intersections of each have been removed.
    PolygonWithHolesCollection RemoveSelfIntersections(Unit accuracy) const;

    // As `Booleans.h` describes them.
    PolygonWithHolesCollection Unite(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Intersect(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Intersect(const Box& box, Unit accuracy) const;
    PolygonWithHolesCollection Subtract(Region other, Unit accuracy) const;
    PolygonWithHolesCollection Xor(Region other, Unit accuracy) const;

    // Uniting gives the area that any member covers. Intersecting gives the area that all members cover; empty members
    // don't count. `UniteAll` returns its output.
    static PolygonWithHolesCollection& UniteAll(const PolygonWithHolesCollection& members,
                                                PolygonWithHolesCollection& output, Unit accuracy);
    static PolygonWithHolesCollection UniteMembers(Region members, Unit accuracy);
    static PolygonWithHolesCollection IntersectMembers(const PolygonWithHolesCollection& members, Unit accuracy);
    static PolygonWithHolesCollection IntersectMembers(const PolygonCollection& members, Unit accuracy) {
        return IntersectMembers(PolygonWithHolesCollection(members), accuracy);
    }
    // The same for a list of polygons, or of polygons with holes.
    template <class Member>
    static PolygonWithHolesCollection UniteMembers(const std::vector<Member>& members, Unit accuracy) {
        return UniteMembers(Collect(members), accuracy);
    }
    template <class Member>
    static PolygonWithHolesCollection IntersectMembers(const std::vector<Member>& members, Unit accuracy) {
        return IntersectMembers(Collect(members), accuracy);
    }

    // The members that meet the other collection and those that don't, each in their order and only when asked for.
    struct SplitResult;
    SplitResult SplitByIntersection(const PolygonWithHolesCollection& other, bool add_intersecting,
                                    bool add_non_intersecting, Unit accuracy) const;

    // The scan line pieces of each member that meets the box; `max_count` limits all of them together.
    std::vector<Segment> GetScanLineSegments(Unit offset, Unit scan_step, const Box& box, int max_count) const;
    // Appends the stretches of an open chain that lie inside or outside each member that it reaches; `flags` are the
    // `RunKinds` asked for. What is outside one member may be inside another. A chain that meets no border is appended
    // as one run, whatever the flags.
    void ClipIntoRuns(const std::vector<Arc>& chain, int flags, Unit accuracy, std::vector<PolyArcRun>& inside,
                      std::vector<PolyArcRun>& outside) const;

    // The keyhole polygons of all members, the nearest first, joined by bridges without width.
    Polygon GetKeyholePolygon() const;
    std::vector<Polygon> SplitIntoPolygons() const;                   // the polygons of each member
    Polygon GetConvexHull(const CurveApproximation& settings) const;  // of points along the outlines

    // The block "polygon_with_holes", with a block "pwh" for each member. Reading returns k_ItemRead, or k_ItemBad and
    // changes nothing. Reading by name returns k_ItemMissing when there is no such block.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    io::ReadError ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block) const;
    bool WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const;
    AString GetPackedText() const;  // the text of a block "PWHC" in this form

    // Prints the members, whether geometry debugging is on or off.
    void Dump(const AString& title = L"anonymous") const;

    // The outlines; without success when a member has holes.
    SuccessValue_T<PolygonCollection> ToPolygonCollection() const;

private:
    static PolygonCollection Collect(const std::vector<Polygon>& members) { return PolygonCollection(members); }
    static PolygonWithHolesCollection Collect(const std::vector<PolygonWithHoles>& members) {
        return PolygonWithHolesCollection(members);
    }
};

struct PolygonWithHolesCollection::SplitResult {
    PolygonWithHolesCollection m_NonIntersecting, m_Intersecting;
};

// The storage of the members, and the iterator over them.
using AvlPolygonWithHolesCollectionImplementation = ItemStore<PolygonWithHoles>;
using AvlPolygonWithHolesCollectionIteratorImplementation = PolygonWithHolesCollection::Iterator;

}  // namespace geom
