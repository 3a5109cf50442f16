#pragma once

#include <span>
#include <vector>

#include "math/geometry/PointSet.h"
#include "math/geometry/PolyArc.h"

namespace geom {

// What closed chains bound: polygons, polygons with holes, and collections of them. Edits that treat every chain alike
// stand here once, and do to each what `PolyArc` promises. Every kind passes its chains through them with
// `MapChains(edit)`, where edit(chain) gives a `SuccessValue_T<PolyArc>`; success tells that one of them changed.
template <class Self>
class Outlined : public Relations<Self> {
public:
    SuccessValue_T<Self> Simplify(Unit accuracy, const std::vector<Arc>& protectedArcs, Unit protectionAccuracy,
                                  bool merge) const {
        return Me().MapChains(
            [&](const PolyArc& c) { return c.Simplify(accuracy, protectedArcs, protectionAccuracy, merge); });
    }
    SuccessValue_T<Self> MergeEdges(Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.MergeEdges(accuracy); });
    }
    SuccessValue_T<Self> MergeShortEdges(Unit minLength, Unit accuracy, Unit jointTolerance) const {
        return Me().MapChains([&](const PolyArc& c) { return c.MergeShortEdges(minLength, accuracy, jointTolerance); });
    }
    SuccessValue_T<Self> SnapVerticesToPoints(const PointTree& points, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapVerticesToPoints(points, accuracy); });
    }
    SuccessValue_T<Self> SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapVerticesToArcs(arcs, accuracy); });
    }
    SuccessValue_T<Self> SnapEdgesToArcs(const EdgeTree& arcs, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapEdgesToArcs(arcs, accuracy); });
    }
    SuccessValue_T<Self> SnapToArcs(const EdgeTree& arcs, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapToArcs(arcs, accuracy); });
    }
    SuccessValue_T<Self> SplitEdgesAtPoints(const PointTree& points, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) {
            SuccessValue_T<PolyArc> split = c.SplitEdgesAtPoints(points, accuracy);
            // The points may have pulled one side of a thin region over the other.
            if (split.m_Success && split.m_Value.GetSense() == k_CW) split.m_Value = split.m_Value.GetReversed();
            return split;
        });
    }
    // Makes edges that run along an earlier one within the accuracy, either way, equal to it: those of one chain and of
    // different ones.
    SuccessValue_T<Self> MergeCoincidentEdges(Unit accuracy) const {
        EdgeTree earlier;
        return Me().MapChains([&](const PolyArc& c) { return c.MergeCoincidentEdges(accuracy, earlier); });
    }
    // Gives the chains of two shapes that reach each other common vertices, as `PolyArc::SplitAtIntersectionsWith`
    // does. True when that changed something.
    template <class Other>
    bool SplitAtIntersectionsWith(Other& other, Unit accuracy);
    Self SnapToGrid(Unit grid) const {  // a step of 0 changes nothing
        return Me().MapChains([grid](const PolyArc& c) { return AsEdit(c, c.SnapToGrid(grid)); }).m_Value;
    }

protected:
    const Self& Me() const { return static_cast<const Self&>(*this); }

private:
    template <class>
    friend class Outlined;
    std::vector<PolyArc> GetChains() const {
        std::vector<PolyArc> chains;
        Me().MapChains([&](const PolyArc& c) { return chains.push_back(c), SuccessValue_T<PolyArc>{false, c}; });
        return chains;
    }
    void SetChains(const std::vector<PolyArc>& chains) {
        auto next = chains.begin();
        Self changed = Me().MapChains([&](const PolyArc&) { return SuccessValue_T<PolyArc>{true, *next++}; }).m_Value;
        static_cast<Self&>(*this) = std::move(changed);
    }
    static SuccessValue_T<PolyArc> AsEdit(const PolyArc& before, PolyArc after) {
        return {after.GetStore() != before.GetStore(), std::move(after)};
    }
};

// Splits those of two lists of chains that reach the other list.
bool SplitChainsAtIntersections_G(std::vector<PolyArc>& chains, std::vector<PolyArc>& others, Unit accuracy);

template <class Self>
template <class Other>
bool Outlined<Self>::SplitAtIntersectionsWith(Other& other, Unit accuracy) {
    std::vector<PolyArc> chains = GetChains(), others = other.GetChains();
    if (!SplitChainsAtIntersections_G(chains, others, accuracy)) return false;
    SetChains(chains);
    other.SetChains(others);
    return true;
}

// The region inside one closed chain, which runs counter-clockwise. Without edges it is empty; a point, or a line run
// forth and back, is a polygon without area. Copies share their edges.
class Polygon : public Outlined<Polygon> {
public:
    Polygon() : m_PolyArc(k_Closed) {}
    // A clockwise boundary is reversed with `make_ccw`; without it the caller answers for the direction.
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
    // All points within the radius of a box, and within half the width of a segment. Boxes start at their upper right.
    Polygon(const Box& box, Unit corner_radius);
    Polygon(const Segment& segment, Unit width);

    const PolyArc& GetPolyArc() const { return m_PolyArc; }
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

    // Also on the boundary, within the accuracy.
    bool Contains(const Point& p, Unit accuracy) const { return IntersectsWith(p, accuracy); }

    // What it is. The optional targets are written only when the answer is yes.
    bool IsPoint(Unit accuracy, Point* point = nullptr) const { return m_PolyArc.IsPoint(accuracy, point); }
    bool IsCircle(Unit accuracy, Circle* circle = nullptr) const;
    bool IsArc(Arc* arc = nullptr) const;              // run forth and back
    bool IsSegment(Segment* segment = nullptr) const;  // run forth and back
    bool IsBox(Box* box = nullptr) const;              // axis-parallel, exactly; also without area

    bool IsSelfIntersecting(Unit accuracy) const { return m_PolyArc.IsSelfIntersecting(accuracy); }
    // Sorted and without duplicates; of points within the accuracy of each other one.
    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const {
        return m_PolyArc.GetSelfIntersectionPoints(accuracy);
    }
    // Both ends of every piece where the boundaries meet, sorted and without exact duplicates.
    std::vector<Point> GetIntersectionPointsWith(const Polygon& other, Unit accuracy) const {
        return m_PolyArc.GetIntersectionPointsWith(other.m_PolyArc, accuracy);
    }

    // Reflections run counter-clockwise again.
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

// Polygons, or polygons with holes, in the order in which they were added. Copies share their members until one of them
// is changed. An iterator holds as long as its collection stays unchanged, but for `Modify`.
template <class Self, class Member>
class Collection_T : public Outlined<Self> {
public:
    using Iterator = StoreIterator<Self>;

    Collection_T() = default;
    explicit Collection_T(std::vector<Member> members);

    bool empty() const { return GetMembers().empty(); }
    int size() const { return static_cast<int>(GetMembers().size()); }
    std::span<const Member> GetMembers() const {
        return m_ImplRefCounter.IsNull() ? std::span<const Member>() : m_ImplRefCounter->GetItems();
    }
    const ItemStore<Member>* GetStore() const {  // null without members; the same for collections that share
        return m_ImplRefCounter.IsNull() ? nullptr : m_ImplRefCounter.operator->();
    }
    // On the first member of all, the first that passes the filter, or the first that meets the box; walks go on alike.
    Iterator begin() const { return Iterator(&Me(), 0); }
    Iterator begin(const IteratorFilter& filter) const { return Iterator(&Me(), 0, filter); }
    Iterator begin(const Box& box) const { return begin({base::k_SkipOutside, box}); }
    Iterator end() const { return Iterator(&Me(), GetMembers().size()); }

    Iterator Find(const Member& member) const;  // the first that equals it exactly, or the end
    Iterator FindContaining(const Point& p, Unit accuracy) const;
    Iterator FindNearest(const Point& p) const;
    Point GetNearestPoint(const Point& p) const;
    // Where a point lies among all members but one: in one of them, on the boundary of one, or outside all.
    using Relations<Self>::GetIntersectionType;
    IntersectionType GetIntersectionType(const Point& p, const Iterator& skipped, Unit accuracy) const;

    void Add(const Member& member);  // at the end; asserts that it is not empty, like the next
    void Modify(const Iterator& place, const Member& member);
    void MakeUnique() { m_ImplRefCounter.MakeUnique(); }  // members of its own; both do that themselves

    // Over all members, in their order.
    Box GetBBox() const { return GetStore() ? GetStore()->GetBBox() : Box(); }
    Unit GetEpsilon() const { return GetBBox().GetEpsilon(); }
    Area GetArea() const;
    int GetNumVertices() const;
    int GetNumArcEdges() const;
    std::vector<Point> GetVertices() const;
    std::vector<Arc> GetEdges() const;
    Point GetFirstVertex() const;

    // Member by member. The order is by number of members, box, then the first members that differ.
    bool operator==(const Collection_T& other) const;
    bool operator<(const Self& other) const;
    bool IsEqualTo(const Self& other, Unit accuracy) const;

    Self GetImage(const Motion& motion) const;

    // The collection with every member replaced by what edit(member) gives, a `SuccessValue_T`: under all member-wise
    // edits. It shares its members when none reports success.
    template <class F>
    SuccessValue_T<Self> MapMembers(F edit) const;
    template <class F>
    SuccessValue_T<Self> MapChains(F edit) const {
        return MapMembers([&](const Member& member) { return member.MapChains(edit); });
    }

protected:
    using Outlined<Self>::Me;
    RefCounter_T<ItemStore<Member>> m_ImplRefCounter;
};

class PolygonCollection : public Collection_T<PolygonCollection, Polygon> {
public:
    using Collection_T::Collection_T;
    PolygonCollection() = default;
    explicit PolygonCollection(const Polygon& polygon) : Collection_T(std::vector{polygon}) {}

    std::span<const Polygon> GetPolygons() const { return GetMembers(); }
    void ModifyPolygon(const Iterator& place, const Polygon& polygon) { Modify(place, polygon); }

    // Whether a polygon crosses itself or meets another one; lying in it counts, too.
    bool IsSelfIntersecting(Unit accuracy) const;
    // Where polygons meet themselves or each other, and where they meet those of another collection: as `Polygon` does.
    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const;
    std::vector<Point> GetIntersectionPointsWith(const PolygonCollection& other, Unit accuracy) const;
};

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
    bool HasHoles() const { return !m_Holes.empty(); }
    int GetNumHoles() const { return m_Holes.size(); }
    void SetOutline(const Polygon& outline) { m_Polygon = outline; }
    void AddHole(const Polygon& hole);  // an empty one is no hole; asserts that there is an outline

    bool empty() const { return m_Polygon.empty(); }
    Box GetBBox() const { return m_Polygon.GetBBox(); }
    Unit GetEpsilon() const { return m_Polygon.GetEpsilon(); }
    Point GetFirstVertex() const { return m_Polygon.GetFirstVertex(); }
    Area GetArea() const { return m_Polygon.GetArea() - m_Holes.GetArea(); }
    int GetNumVertices() const { return m_Polygon.GetNumVertices() + m_Holes.GetNumVertices(); }
    int GetNumArcEdges() const { return m_Polygon.GetNumArcEdges() + m_Holes.GetNumArcEdges(); }
    std::vector<Point> GetVertices() const;  // of the outline, then of the holes
    std::vector<Arc> GetEdges() const;  // likewise; those of holes are reversed where they stand: the region is left

    bool operator==(const PolygonWithHoles& other) const;
    bool operator<(const PolygonWithHoles& other) const;  // by outline, then by holes
    bool IsEqualTo(const PolygonWithHoles& other, Unit accuracy) const;

    // Whether outline or holes cross themselves or each other, or a hole lies outside.
    bool IsSelfIntersecting(Unit accuracy) const;
    // Where boundaries, those of holes included, meet themselves or each other, and those of the other.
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

    // Prints while geometry debugging is on; `Dump` prints always.
    void DebugPrint(const AString& title) const;
    void Dump() const;

private:
    Polygon m_Polygon;
    PolygonCollection m_Holes;
};

class PolygonWithHolesCollection : public Collection_T<PolygonWithHolesCollection, PolygonWithHoles> {
public:
    using Collection_T::Collection_T;
    PolygonWithHolesCollection() = default;
    // One member, or none when it is empty.
    explicit PolygonWithHolesCollection(const PolygonWithHoles& polygon);
    explicit PolygonWithHolesCollection(const Polygon& polygon)
        : PolygonWithHolesCollection(PolygonWithHoles(polygon)) {}
    // A member without holes for each.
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

    // Prints the members, whether geometry debugging is on or off.
    void Dump(const AString& title = L"anonymous") const;

    // The outlines; without success when a member has holes.
    SuccessValue_T<PolygonCollection> ToPolygonCollection() const;
};

// The storage of the members, and a place in it.
using AvlPolygonCollectionImplementation = ItemStore<Polygon>;
using AvlPolygonCollectionIteratorImplementation = PolygonCollection::Iterator;
using AvlPolygonWithHolesCollectionImplementation = ItemStore<PolygonWithHoles>;
using AvlPolygonWithHolesCollectionIteratorImplementation = PolygonWithHolesCollection::Iterator;

template <class Self, class Member>
template <class F>
SuccessValue_T<Self> Collection_T<Self, Member>::MapMembers(F edit) const {
    std::vector<Member> members;
    members.reserve(GetMembers().size());
    bool changed = false;
    for (const Member& member : GetMembers()) {
        SuccessValue_T<Member> edited = edit(member);
        changed |= edited.m_Success;
        members.push_back(std::move(edited.m_Value));
    }
    return {changed, changed ? Self(std::move(members)) : Me()};
}

}  // namespace geom
