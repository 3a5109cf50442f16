#pragma once

#include <memory>
#include <span>
#include <vector>

#include "math/geometry/Polygon.h"

namespace geom {

// Polygons, or polygons with holes, in the order in which they were added. Copies share their members until one of them
// is changed. An iterator stays valid as long as nothing but `Modify` changes its collection.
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
    // Null without members. Collections that share their members return the same store.
    const ItemStore<Member>* GetStore() const {
        return m_ImplRefCounter.IsNull() ? nullptr : m_ImplRefCounter.operator->();
    }
    // These iterators visit all members, those that pass the filter, or those that meet the box.
    Iterator begin() const { return Iterator(&Me(), 0); }
    Iterator begin(const IteratorFilter& filter) const { return Iterator(&Me(), 0, filter); }
    Iterator begin(const Box& box) const { return begin({base::k_SkipOutside, box}); }
    Iterator end() const { return Iterator(&Me(), GetMembers().size()); }

    Iterator Find(const Member& member) const;  // the first that equals it exactly, or the end
    // The first member that holds `p`. Steps from there go on to other members near `p`.
    Iterator FindContaining(const Point& p, Unit accuracy) const;
    Iterator FindNearest(const Point& p) const;
    Point GetNearestPoint(const Point& p) const;
    // Where a point lies among all members except the skipped one: inside a member, on the boundary of a member, or
    // outside all. A point outside the box of the collection lies outside all, however large the accuracy is.
    using Relations<Self>::GetIntersectionType;
    IntersectionType GetIntersectionType(const Point& p, const Iterator& skipped, Unit accuracy) const;

    // `Add` appends a member. Both functions assert that the member isn't empty.
    void Add(const Member& member);
    void Modify(const Iterator& place, const Member& member);
    void MakeUnique() {  // stops sharing the members; `Add` and `Modify` call this
        m_ImplRefCounter.MakeUnique();
        if (!empty()) m_ImplRefCounter->m_Union = nullptr;
    }

    // These take all members together, in their order.
    Box GetBBox() const { return GetStore() ? GetStore()->GetBBox() : Box(); }
    Unit GetEpsilon() const { return GetBBox().GetEpsilon(); }
    Area GetArea() const;
    int GetNumVertices() const;
    int GetNumArcEdges() const;
    std::vector<Point> GetVertices() const;
    std::vector<Arc> GetEdges() const;
    Point GetFirstVertex() const;

    // These compare member by member. The order is by number of members, box, then the first members that differ.
    bool operator==(const Collection_T& other) const;
    bool operator<(const Self& other) const;
    bool IsEqualTo(const Self& other, Unit accuracy) const;

    Self GetImage(const Motion& motion) const;

    // The collection with every member replaced by what edit(member) gives, a `SuccessValue_T`. When no edit reports
    // success, the result shares the members of this collection.
    template <class F>
    SuccessValue_T<Self> MapMembers(F edit) const;
    template <class F>
    SuccessValue_T<Self> MapChains(F edit) const {
        return MapMembers([&](const Member& member) { return member.MapChains(edit); });
    }

protected:
    struct Union;  // what `Clip` uses in place of members that meet each other
    struct Store : ItemStore<Member> {
        using ItemStore<Member>::ItemStore;
        mutable std::shared_ptr<const Union> m_Union;  // from the last clipping until the next change
    };
    friend struct Clipping;

    using Outlined<Self>::Me;
    RefCounter_T<Store> m_ImplRefCounter;
};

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
