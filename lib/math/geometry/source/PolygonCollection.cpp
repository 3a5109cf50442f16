/*
 * Keeps polygons, with or without holes, in a counted item store that copies of a collection may
 * share. Changes go through the store, so its box and index stay in step with the members; adding
 * makes the store unique first, while replacing expects that it already is. Sums, comparisons and
 * images go over the members in their order. An empty collection has no store.
 */
#include <algorithm>
#include <type_traits>

#include "math/geometry/Box.h"
#include "math/geometry/Polygon.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/PolygonCollection"};

template <class Self, class Member>
Collection_T<Self, Member>::Collection_T(std::vector<Member> members) {
    if (!members.empty()) m_ImplRefCounter = RefCounter_T(ItemStore<Member>(std::move(members)));
}

template <class Self, class Member>
void Collection_T<Self, Member>::Add(const Member& member) {
    Assert(!member.empty(), "!new_polygon.empty()");
    if (m_ImplRefCounter.IsNull()) {
        *this = Collection_T(std::vector{member});
    } else {
        // Without this the new member would also turn up in other collections that share the
        // store.
        MakeUnique();
        m_ImplRefCounter->PushBack(member);
    }
}

template <class Self, class Member>
void Collection_T<Self, Member>::Modify(const Iterator& place, const Member& member) {
    Assert(!member.empty(), "!new_poly.empty()");
    Assert(place.GetContainerCPtr() == &Me(), "it.GetContainerCPtr() == this");
    Assert(m_ImplRefCounter.IsUniqueOwner(), "m_ImplRefCounter.IsUniqueOwner()");
    // Replacing drops the store's index and may loosen its box, so an equal member is not written
    // at all.
    if (!(*place == member)) m_ImplRefCounter->Replace(place.GetPosition(), member);
}

// Searches

template <class Self, class Member>
typename Collection_T<Self, Member>::Iterator Collection_T<Self, Member>::Find(const Member& member) const {
    const auto found = std::ranges::find(GetMembers(), member);
    // When nothing matches, the position is the number of members, and the iterator stands at the
    // end.
    return Iterator(&Me(), static_cast<size_t>(found - GetMembers().begin()));
}

// Sums

template <class Self, class Member>
Area Collection_T<Self, Member>::GetArea() const {
    Area area = 0;
    for (const Member& member : GetMembers()) area += member.GetArea();
    return area;
}

template <class Self, class Member>
int Collection_T<Self, Member>::GetNumVertices() const {
    int count = 0;
    for (const Member& member : GetMembers()) count += member.GetNumVertices();
    return count;
}

template <class Self, class Member>
int Collection_T<Self, Member>::GetNumArcEdges() const {
    int count = 0;
    for (const Member& member : GetMembers()) count += member.GetNumArcEdges();
    return count;
}

template <class Self, class Member>
std::vector<Point> Collection_T<Self, Member>::GetVertices() const {
    std::vector<Point> vertices;
    vertices.reserve(static_cast<size_t>(GetNumVertices()));
    for (const Member& member : GetMembers()) std::ranges::copy(member.GetVertices(), std::back_inserter(vertices));
    return vertices;
}

template <class Self, class Member>
std::vector<Arc> Collection_T<Self, Member>::GetEdges() const {
    std::vector<Arc> edges;
    // A closed polygon has as many edges as vertices, so that count serves for the reservation.
    edges.reserve(static_cast<size_t>(GetNumVertices()));
    for (const Member& member : GetMembers()) std::ranges::copy(member.GetEdges(), std::back_inserter(edges));
    return edges;
}

template <class Self, class Member>
Point Collection_T<Self, Member>::GetFirstVertex() const {
    return Assert(!empty(), "!empty()") ? GetMembers().front().GetFirstVertex() : Point();
}

// Comparisons

template <class Self, class Member>
bool Collection_T<Self, Member>::operator==(const Self& other) const {
    // A shared store settles it without a look at the members, and so do two null ones. Unequal
    // boxes then spare the walk. Order counts: the same members in another order are not equal.
    return GetStore() == other.GetStore() ||
           (GetBBox() == other.GetBBox() && std::ranges::equal(GetMembers(), other.GetMembers()));
}

template <class Self, class Member>
bool Collection_T<Self, Member>::operator<(const Self& other) const {
    // Size decides first, then the box, then the first members that differ: two large polygons
    // come before three small ones.
    if (size() != other.size()) return size() < other.size();
    if (GetBBox() < other.GetBBox()) return true;
    if (other.GetBBox() < GetBBox()) return false;
    return std::ranges::lexicographical_compare(GetMembers(), other.GetMembers(),
                                                [](const Member& a, const Member& b) { return a < b; });
}

template <class Self, class Member>
bool Collection_T<Self, Member>::IsEqualTo(const Self& other, Unit accuracy) const {
    const auto isNear = [accuracy](const Member& a, const Member& b) { return a.IsEqualTo(b, accuracy); };
    return *this == other || (GetBBox().IsEqualTo(other.GetBBox(), accuracy) &&
                              std::ranges::equal(GetMembers(), other.GetMembers(), isNear));
}

// Other collections

template <class Self, class Member>
Self Collection_T<Self, Member>::GetImage(const Motion& motion) const {
    // The flag is the same for each member, since the identity changes none of them.
    const bool changes = !motion.IsIdentity();
    return MapMembers([&](const Member& m) { return SuccessValue_T<Member>{changes, m.GetImage(motion)}; }).m_Value;
}

template <class Self, class Member>
Self Collection_T<Self, Member>::SnapToGrid(Unit grid) const {
    Assert(grid >= k_NullUnit, "c >= k_NullUnit");
    const bool changes = grid != k_NullUnit;
    return MapMembers([&](const Member& m) { return SuccessValue_T<Member>{changes, m.SnapToGrid(grid)}; }).m_Value;
}

// The functions above are templates defined outside a header, so both kinds of collection are
// instantiated here for the rest of the program.
template class Collection_T<PolygonCollection, Polygon>;
template class Collection_T<PolygonWithHolesCollection, PolygonWithHoles>;

// Polygons with holes, collected

PolygonWithHolesCollection::PolygonWithHolesCollection(const PolygonWithHoles& polygon)
    : Collection_T(polygon.empty() ? std::vector<PolygonWithHoles>() : std::vector{polygon}) {}

PolygonWithHolesCollection::PolygonWithHolesCollection(const PolygonCollection& polygons)
    : Collection_T(std::vector<PolygonWithHoles>(polygons.GetPolygons().begin(), polygons.GetPolygons().end())) {}

int PolygonWithHolesCollection::GetNumHoles() const {
    int count = 0;
    for (const PolygonWithHoles& member : GetMembers()) count += member.GetNumHoles();
    return count;
}

void PolygonWithHolesCollection::Append(const PolygonWithHolesCollection& other) {
    // The copy keeps the members to be added at hand after the swap, and when a collection is
    // appended to itself.
    PolygonWithHolesCollection more = other;
    // Pushes the shorter list onto the longer. With 2 members here and 5 in the other, the result
    // holds those 5 first and then these 2.
    if (size() < other.size()) std::swap(*this, more);
    if (more.empty()) return;
    // Has to follow the swap, since this may now share its store with `other`, which must not
    // change. It also keeps the loop from growing the list that it reads when both are one.
    MakeUnique();
    for (const PolygonWithHoles& member : more.GetMembers()) m_ImplRefCounter->PushBack(member);
}

SuccessValue_T<PolygonCollection> PolygonWithHolesCollection::ToPolygonCollection() const {
    std::vector<Polygon> outlines;
    outlines.reserve(GetMembers().size());
    for (const PolygonWithHoles& member : GetMembers()) {
        // One member with holes ends the conversion for all, and the outlines collected so far are
        // dropped.
        if (member.HasHoles()) return {};
        outlines.push_back(member.GetPolygon());
    }
    return {true, PolygonCollection(std::move(outlines))};
}

}  // namespace geom
