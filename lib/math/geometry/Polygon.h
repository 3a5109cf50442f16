#pragma once

#include <vector>

#include "math/geometry/PolyArc.h"
#include "math/geometry/Results.h"

namespace geom {

class Polygon : public Relations<Polygon> {  // the region inside one closed chain, which runs counter-clockwise
public:
    Polygon();
    explicit Polygon(PolyArc boundary,
                     bool make_ccw = false);  // also from arcs, points, segments and each simple shape
    const PolyArc& GetPolyArc() const;
    bool Contains(Point p, Unit accuracy) const;

private:
    PolyArc m_PolyArc;
};
// Without success when the arcs bound no polygon.
inline SuccessValue_T<Polygon> TryMakePolygon_G(std::vector<Arc> arcs, bool makeCcw) {
    try {
        return {true, Polygon(PolyArc(k_Closed, std::move(arcs)), makeCcw)};
    } catch (Exception) {
        return {};
    }
}

template <class Self, class Member>
class Collection_T : public Relations<Self> {  // members in order, shared until changed
public:
    using Iterator = StoreIterator<Self>;
    explicit Collection_T(std::vector<Member> members = {});
    int size() const;
    const ItemStore<Member>* GetStore() const { return m_ImplRefCounter.IsNull() ? nullptr : &*m_ImplRefCounter; }
    Iterator begin(const IteratorFilter&filter = {}) const, begin(const Box&box) const, end() const;
    Iterator Find(const Member&m) const, FindContaining(Point p, Unit accuracy) const, FindNearest(Point p) const;
    void MakeUnique();
    Self GetImage(const Motion& m) const;
    template <class F>
    SuccessValue_T<Self> MapMembers(F edit) const;  // under all member-wise edits
    // sums and lists of the members, comparisons, SnapToGrid, Clip
protected:
    RefCounter_T<ItemStore<Member>> m_ImplRefCounter;
};
class PolygonCollection : public Collection_T<PolygonCollection, Polygon> {
public:
    using Collection_T::Collection_T;
    void Add(const Polygon&p), ModifyPolygon(const Iterator&i, const Polygon&p);
};
class PolygonWithHoles
    : public Relations<PolygonWithHoles> {  // an outline less its holes; holes run counter-clockwise too
public:
    PolygonWithHoles();
    PolygonWithHoles(Polygon outline, PolygonCollection holes);
    const Polygon& GetPolygon() const;
    const PolygonCollection& GetHoles() const;
    void AddHole(const Polygon& hole);

private:
    Polygon m_Polygon;
    PolygonCollection m_Holes;
};
class PolygonWithHolesCollection : public Collection_T<PolygonWithHolesCollection, PolygonWithHoles> {
public:
    using Collection_T::Collection_T;
    bool AddPolygonWithHoles(const PolygonWithHoles& p);
};

}  // namespace geom
