/*
 * Implements the collections of polygons, with and without holes, on one shared template. The
 * members sit in a reference-counted store that copies may share, so changes call MakeUnique
 * before they touch it. Searches let the store's ForEachNear pick candidates by box and then test
 * these exactly; the callback returns false to end the walk. The code specific to one collection
 * follows the explicit instantiations and covers self-intersections, appending and the assignment
 * of holes to outlines.
 */
#include <algorithm>
#include <type_traits>

#include "math/geometry/Box.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/PolygonWithHolesCollection.h"

namespace geom {

template <class Self>
static constexpr AssertSource Assert{std::is_same_v<Self, PolygonCollection>
                                         ? "lib/math/geometry/source/PolygonCollection"
                                         : "lib/math/geometry/source/PolygonWithHolesCollection"};

template <class Self, class Member>
Collection_T<Self, Member>::Collection_T(std::vector<Member> members) {
    // Without members the counter stays null, so code that uses the store has to rule out an empty
    // collection first.
    if (!members.empty()) m_ImplRefCounter = RefCounter_T(Store(std::move(members)));
}

template <class Self, class Member>
void Collection_T<Self, Member>::Add(const Member& member) {
    Assert<Self>(!member.empty(), "!new_polygon.empty()");
    if (m_ImplRefCounter.IsNull()) {
        *this = Collection_T(std::vector{member});
    } else {
        // Other collections may share the store and must not see the new member.
        MakeUnique();
        m_ImplRefCounter->PushBack(member);
    }
}

template <class Self, class Member>
void Collection_T<Self, Member>::Modify(const Iterator& place, const Member& member) {
    Assert<Self>(!member.empty(), "!new_poly.empty()");
    Assert<Self>(place.GetContainerCPtr() == &Me(), "it.GetContainerCPtr() == this");
    const size_t index = place.GetPosition();
    // Returning for an equal member also avoids detaching a shared store for nothing.
    if (!Assert<Self>(index < GetMembers().size(), "IsDereferenceable()") || GetMembers()[index] == member) return;
    MakeUnique();
    m_ImplRefCounter->Replace(index, member);
}

// Searches

template <class Self, class Member>
typename Collection_T<Self, Member>::Iterator Collection_T<Self, Member>::Find(const Member& member) const {
    // The position past the last member means "not found". It also differs from each index i, so
    // the walk goes on until a match sets it.
    size_t found = GetMembers().size();
    if (!empty())
        GetStore()->ForEachNear(member.GetBBox(), [&](size_t i) {
            // Equal members have equal boxes, so looking near the member's own box can't miss one.
            if (GetMembers()[i] == member) found = i;
            return found != i;
        });
    return Iterator(&Me(), found);
}

template <class Self, class Member>
typename Collection_T<Self, Member>::Iterator Collection_T<Self, Member>::FindContaining(const Point& p,
                                                                                         Unit accuracy) const {
    if (!Assert<Self>(!empty(), "!empty()")) return end();
    size_t found = GetMembers().size();
    // A polygon with holes must have the point in its box, up to rounding, however large the accuracy.
    const Unit reach = std::max(std::is_same_v<Member, Polygon> ? accuracy : k_NullUnit, GetEpsilon());
    const Box near = p.GetBBox().GetExpanded(reach);
    // Ends at the first member that passes the exact test; the box only chose the candidates.
    GetStore()->ForEachNear(near, [&](size_t i) {
        if (GetMembers()[i].IntersectsWith(p, accuracy)) found = i;
        return found != i;
    });
    Iterator walk(&Me(), found);
    // The filter knows the box but not the point, so a caller who steps on from the result gets
    // members that are merely near and has to test them.
    walk.SetFilter({base::k_SkipOutside, near});
    return walk;
}

template <class Self, class Member>
typename Collection_T<Self, Member>::Iterator Collection_T<Self, Member>::FindNearest(const Point& p) const {
    if (!Assert<Self>(!empty(), "!empty()")) return end();
    return Iterator(&Me(), GetStore()->FindNearest(p));
}

template <class Self, class Member>
Point Collection_T<Self, Member>::GetNearestPoint(const Point& p) const {
    Assert<Self>(!empty(), "!empty()");
    // The start of the distance segment is its end on the collection.
    return Me().GetDistanceSegment(p, DistanceSegment()).m_Segment.GetStart();
}

template <class Self, class Member>
IntersectionType Collection_T<Self, Member>::GetIntersectionType(const Point& p, const Iterator& skipped,
                                                                 Unit accuracy) const {
    // Being inside one member outweighs touching another: a point on the border of member 2 and
    // inside member 5 is inside. Without such a member, the last one touched decides.
    IntersectionType answer = k_NoIntersection;
    // Beyond the box a point is outside, however large the accuracy; only rounding is allowed for.
    if (!GetBBox().GetExpanded(GetEpsilon()).IntersectsWith(p)) return answer;
    GetStore()->ForEachNear(p.GetBBox().GetExpanded(std::max(accuracy, GetEpsilon())), [&](size_t i) {
        // The skipped member is treated as absent, which lets a caller test a point of one member
        // against the others.
        const IntersectionType type =
            Iterator(&Me(), i) == skipped ? k_NoIntersection : GetMembers()[i].GetIntersectionType(p, accuracy);
        if (type != k_NoIntersection) answer = type;
        // Nothing can outweigh "inside", so the walk may end there.
        return type != k_OtherInsideThis;
    });
    return answer;
}

// Over all members

template <class T, class Member>
static T Sum_F(std::span<const Member> members, T (Member::*get)() const) {
    // Members are simply added up, so the area of an overlap counts once for each member that
    // covers it.
    T sum = 0;
    for (const Member& member : members) sum += (member.*get)();
    return sum;
}

template <class T, class Member>
static std::vector<T> Join_F(std::span<const Member> members, auto get) {
    std::vector<T> joined;
    // Serves edges as well, since a closed boundary has as many edges as vertices. It only sets
    // the capacity; the copying below would grow the vector if needed.
    joined.reserve(static_cast<size_t>(Sum_F(members, &Member::GetNumVertices)));
    for (const Member& member : members) std::ranges::copy((member.*get)(), std::back_inserter(joined));
    return joined;
}

template <class Self, class Member>
Area Collection_T<Self, Member>::GetArea() const {
    return Sum_F(GetMembers(), &Member::GetArea);
}

template <class Self, class Member>
int Collection_T<Self, Member>::GetNumVertices() const {
    return Sum_F(GetMembers(), &Member::GetNumVertices);
}

template <class Self, class Member>
int Collection_T<Self, Member>::GetNumArcEdges() const {
    return Sum_F(GetMembers(), &Member::GetNumArcEdges);
}

template <class Self, class Member>
std::vector<Point> Collection_T<Self, Member>::GetVertices() const {
    return Join_F<Point>(GetMembers(), &Member::GetVertices);
}

template <class Self, class Member>
std::vector<Arc> Collection_T<Self, Member>::GetEdges() const {
    return Join_F<Arc>(GetMembers(), &Member::GetEdges);
}

template <class Self, class Member>
Point Collection_T<Self, Member>::GetFirstVertex() const {
    return Assert<Self>(!empty(), "!empty()") ? GetMembers().front().GetFirstVertex() : Point();
}

// Comparisons

template <class Self, class Member>
bool Collection_T<Self, Member>::operator==(const Collection_T& other) const {
    // Collections that share a store are equal without a look at their members. Otherwise the
    // boxes can rule out equality cheaply before the members are compared in order, so {A, B}
    // differs from {B, A}.
    return GetStore() == other.GetStore() ||
           (GetBBox() == other.GetBBox() && std::ranges::equal(GetMembers(), other.GetMembers()));
}

template <class Self, class Member>
bool Collection_T<Self, Member>::operator<(const Self& other) const {
    // The size decides first, then the box, and only then the members, so two large polygons still
    // sort before three small ones.
    if (size() != other.size()) return size() < other.size();
    if (GetBBox() < other.GetBBox()) return true;
    // Needed besides the line above: only when neither box is less than the other do the members
    // decide.
    if (other.GetBBox() < GetBBox()) return false;
    return std::ranges::lexicographical_compare(GetMembers(), other.GetMembers(),
                                                [](const Member& a, const Member& b) { return a < b; });
}

template <class Self, class Member>
bool Collection_T<Self, Member>::IsEqualTo(const Self& other, Unit accuracy) const {
    const auto isNear = [accuracy](const Member& a, const Member& b) { return a.IsEqualTo(b, accuracy); };
    // Members are paired by position, so the same polygons in another order are not equal,
    // whatever the accuracy.
    return *this == other || (GetBBox().IsEqualTo(other.GetBBox(), accuracy) &&
                              std::ranges::equal(GetMembers(), other.GetMembers(), isNear));
}

// Other collections

template <class Self, class Member>
Self Collection_T<Self, Member>::GetImage(const Motion& motion) const {
    // The flag tells MapMembers whether the members really change; for an identity they don't.
    const bool changes = !motion.IsIdentity();
    return MapMembers([&](const Member& m) { return SuccessValue_T<Member>{changes, m.GetImage(motion)}; }).m_Value;
}

// The template's methods are defined in this source, so other sources link to these two
// instantiations. Methods defined further down would not be included, and another collection type
// needs its own line.
template class Collection_T<PolygonCollection, Polygon>;
template class Collection_T<PolygonWithHolesCollection, PolygonWithHoles>;

// Polygons among each other

template <class Self, class Member>
static bool IsSelfIntersecting_F(const Collection_T<Self, Member>& collection, Unit accuracy) {
    const std::span<const Member> members = collection.GetMembers();
    const auto meetsEarlier = [&](const Member& member, size_t index) {
        bool isMet = false;
        collection.GetStore()->ForEachNear(member.GetBBox().GetExpanded(accuracy), [&](size_t i) {
            // Looking only at earlier members tests each pair once and never a member against
            // itself. Ending the walk at the first index that isn't earlier counts on ForEachNear
            // going through the indices in ascending order.
            isMet = i < index && members[i].IntersectsWith(member, accuracy);
            return i < index && !isMet;
        });
        return isMet;
    };
    for (size_t i = 0; i < members.size(); ++i)
        if (members[i].IsSelfIntersecting(accuracy) || meetsEarlier(members[i], i)) return true;
    return false;
}

bool PolygonCollection::IsSelfIntersecting(Unit accuracy) const {
    Assert<PolygonCollection>(accuracy >= GetEpsilon(), "accuracy >= GetEpsilon()");
    return IsSelfIntersecting_F(*this, accuracy);
}

bool PolygonWithHolesCollection::IsSelfIntersecting(Unit accuracy) const {
    return IsSelfIntersecting_F(*this, accuracy);
}

static void AppendEnds_F(std::vector<Point>& points, const std::vector<PolyArcIntersection>& pieces) {
    // A piece contributes just its end points, so boundaries that share a stretch yield the ends
    // of that stretch.
    const std::vector<Point> ends = GetPieceEndPoints_G(pieces);
    points.insert(points.end(), ends.begin(), ends.end());
}

std::vector<Point> PolygonCollection::GetSelfIntersectionPoints(Unit accuracy) const {
    std::vector<Point> points;
    for (size_t i = 0; i < GetPolygons().size(); ++i) {
        const PolyArc& boundary = GetPolygons()[i].GetPolyArc();
        AppendEnds_F(points, boundary.GetSelfIntersections(accuracy));
        GetStore()->ForEachNear(boundary.GetBBox().GetExpanded(accuracy), [&](size_t earlier) {
            // Pairs are visited once, as in IsSelfIntersecting_F, and with the same need for
            // ascending indices.
            if (earlier >= i) return false;
            AppendEnds_F(points, GetPolygons()[earlier].GetPolyArc().GetIntersectionsWith(boundary, accuracy));
            return true;
        });
    }
    SortUnique_T(points);
    points = MergeClosePoints_G(std::move(points), accuracy);
    // Merging may leave points equal or out of order, so this second pass restores a sorted result
    // without duplicates.
    SortUnique_T(points);
    return points;
}

std::vector<Point> PolygonCollection::GetIntersectionPointsWith(const PolygonCollection& other, Unit accuracy) const {
    std::vector<Point> points;
    // The loop below uses the other collection's store, which needs at least one member.
    if (other.empty()) return points;
    for (const Polygon& polygon : GetPolygons())
        other.GetStore()->ForEachNear(polygon.GetBBox().GetExpanded(accuracy), [&](size_t i) {
            const PolyArc& boundary = other.GetPolygons()[i].GetPolyArc();
            AppendEnds_F(points, polygon.GetPolyArc().GetIntersectionsWith(boundary, accuracy));
            return true;
        });
    // Drops exact duplicates only; points closer than the accuracy are not merged here, unlike in
    // GetSelfIntersectionPoints.
    SortUnique_T(points);
    return points;
}

// Polygons with holes, collected

PolygonWithHolesCollection::PolygonWithHolesCollection(const PolygonWithHoles& polygon)
    : Collection_T(polygon.empty() ? std::vector<PolygonWithHoles>() : std::vector{polygon}) {}

// Each polygon becomes a member without holes at the same position. Nested polygons are not turned
// into holes.
PolygonWithHolesCollection::PolygonWithHolesCollection(const PolygonCollection& polygons)
    : Collection_T(std::vector<PolygonWithHoles>(polygons.GetPolygons().begin(), polygons.GetPolygons().end())) {}

PolygonWithHolesCollection::PolygonWithHolesCollection(const std::vector<Polygon>& outlines,
                                                       const std::vector<Polygon>& holes)
    : PolygonWithHolesCollection(PolygonCollection(outlines)) {
    // Holes go into this copy while the search below still runs on the bare outlines. Both have
    // the same order, so a position found in one is valid in the other.
    std::vector<PolygonWithHoles> members(GetMembers().begin(), GetMembers().end());
    // With outlines 0..100 and 20..40, a hole 25..30 goes to the smaller one and a hole 10..60 to
    // the larger. A hole that no outline contains is reported and left out.
    for (const Polygon& hole : holes)
        if (const Iterator i = FindInnermostContaining(hole, false);
            Assert<PolygonWithHolesCollection>(i != end(), "i != ret.end()"))
            members[i.GetPosition()].AddHole(hole);
    *this = PolygonWithHolesCollection(std::move(members));
}

int PolygonWithHolesCollection::GetNumHoles() const { return Sum_F(GetMembers(), &PolygonWithHoles::GetNumHoles); }

void PolygonWithHolesCollection::Append(const PolygonWithHolesCollection& other) {
    // The copy keeps the members readable while this collection changes, even when a collection is
    // appended to itself.
    PolygonWithHolesCollection more = other;
    // Keeps the larger side and pushes the smaller one, which saves work but affects the order:
    // appending five members to two puts the five first. An empty collection just takes over the
    // other's store.
    if (size() < other.size()) std::swap(*this, more);
    // Also keeps MakeUnique from running when both collections are empty.
    if (more.empty()) return;
    MakeUnique();
    for (const PolygonWithHoles& member : more.GetMembers()) m_ImplRefCounter->PushBack(member);
}

SuccessValue_T<PolygonCollection> PolygonWithHolesCollection::ToPolygonCollection() const {
    std::vector<Polygon> outlines;
    outlines.reserve(GetMembers().size());
    for (const PolygonWithHoles& member : GetMembers()) {
        // One member with holes makes the whole conversion fail, as a plain polygon can't hold
        // them. An empty collection converts successfully.
        if (member.HasHoles()) return {};
        outlines.push_back(member.GetPolygon());
    }
    return {true, PolygonCollection(std::move(outlines))};
}

// Whether the polygon lies inside the outline, given that they don't cross. They may touch, even along whole edges.
static bool ContainsPolygon_F(const Polygon& outline, const Polygon& polygon, Unit accuracy) {
    // A circle may touch the outline at any simple fraction of its length, but hardly at the golden ratio.
    constexpr double k_Places[] = {0, 0.5, 0.381966};
    // Touching points decide nothing, so at least one point has to be strictly inside. Once there
    // is one, the third place on later edges is skipped.
    bool isInside = false;
    for (const Arc& edge : polygon.GetEdges())
        for (const double place : std::span(k_Places, isInside ? 2 : 3)) {
            const IntersectionType type = outline.GetIntersectionType(edge.GetPointAtRelativeAngle(place), accuracy);
            if (type == k_NoIntersection) return false;
            isInside |= type == k_OtherInsideThis;
        }
    // Still false if the polygon only touches, so one with the same boundary as the outline is not
    // contained in it.
    return isInside;
}

// Whether `outline` is the inner one of two outlines round one polygon. Their boxes nearly always tell, while an area
// costs a look at all edges.
static bool IsInner_F(const Polygon& outline, const Polygon& other) {
    const Box box = outline.GetBBox();
    // Intersecting the boxes gives back `box` just when it lies within the other: 2..8 is inner to
    // 0..10. Where boxes only overlap partly the answer is no, and of two equal areas the outline
    // asked about wins.
    return box == other.GetBBox() ? outline.GetArea() <= other.GetArea() : (box & other.GetBBox()) == box;
}

// Looks at outlines only, so a polygon that lies in a hole of a member still finds that member.
// With `box_only` the result rests on boxes alone, and its outline need not contain the polygon.
PolygonWithHolesCollection::Iterator PolygonWithHolesCollection::FindInnermostContaining(const Polygon& polygon,
                                                                                         bool box_only) const {
    if (empty() || polygon.empty()) return end();
    const Box box = polygon.GetBBox();
    // Taken from the joint box, so that the allowance for rounding fits the larger of the extents
    // involved.
    const Unit epsilon = (GetBBox() | box).GetEpsilon();
    Iterator innermost = end();
    GetStore()->ForEachNear(box, [&](size_t i) {
        const Polygon& outline = GetMembers()[i].GetPolygon();
        const Box bounds = outline.GetBBox().GetExpanded(box_only ? 100 * epsilon : epsilon);
        // Both cheap tests come before the walk along the edges. If 20..80 is already found, an
        // outline 0..100 is dropped here; in the opposite order 20..80 replaces it.
        if ((bounds & box) != box || (innermost != end() && !IsInner_F(outline, innermost->GetPolygon()))) return true;
        if (box_only || ContainsPolygon_F(outline, polygon, epsilon)) innermost = Iterator(this, i);
        // The walk never ends early, since a later member may be further in.
        return true;
    });
    return innermost;
}

std::vector<Point> PolygonWithHolesCollection::GetSelfIntersectionPoints(Unit accuracy) const {
    std::vector<Polygon> boundaries;
    // Outlines and holes go into one flat collection, so points where a hole meets its own outline
    // or another hole are found too.
    for (const PolygonWithHoles& member : GetMembers())
        std::ranges::copy(member.GetBoundaries().GetPolygons(), std::back_inserter(boundaries));
    return PolygonCollection(std::move(boundaries)).GetSelfIntersectionPoints(accuracy);
}

void PolygonWithHolesCollection::Dump(const AString& title) const {
    const GeomDebugScope printing;
    HvxDebug(0, L"\nPWHCollection Dump from %s\n", title);
    int count = 0;
    for (const PolygonWithHoles& member : GetMembers()) {
        HvxDebug(0, L"  PWH%d\n", ++count);
        member.DebugPrint({});
    }
}

}  // namespace geom
