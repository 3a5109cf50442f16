#pragma once

#include <span>
#include <vector>

#include "math/geometry/PolygonWithHoles.h"

namespace geom {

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
using AvlPolygonWithHolesCollectionImplementation = ItemStore<PolygonWithHoles>;
using AvlPolygonWithHolesCollectionIteratorImplementation = PolygonWithHolesCollection::Iterator;

}  // namespace geom
