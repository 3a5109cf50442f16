#pragma once

#include <span>
#include <vector>

#include "math/geometry/bases/Collection_T.h"

namespace geom {

class PolygonCollection : public Collection_T<PolygonCollection, Polygon> {
public:
    using Collection_T::Collection_T;
    PolygonCollection() = default;
    explicit PolygonCollection(const Polygon& polygon) : Collection_T(std::vector{polygon}) {}

    std::span<const Polygon> GetPolygons() const { return GetMembers(); }
    void ModifyPolygon(const Iterator& place, const Polygon& polygon) { Modify(place, polygon); }

    // Whether a polygon crosses itself or meets another one. A polygon inside another one counts, too. Reports an
    // accuracy below the epsilon, and goes on.
    bool IsSelfIntersecting(Unit accuracy) const;
    // The points where polygons meet themselves or each other, and where they meet those of another collection. Both
    // lists are sorted. In the first, points within the accuracy of each other are merged; in the second, only equal
    // points are.
    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const;
    std::vector<Point> GetIntersectionPointsWith(const PolygonCollection& other, Unit accuracy) const;

    // Sets `output` to the area that the polygons cover together, as `Booleans.h` describes it, and returns `output`.
    PolygonWithHolesCollection& UniteAll(Unit accuracy, PolygonWithHolesCollection& output) const;

    // A block of that name in the parent holds the block "polygons", with a block "polygon" for each. Reading returns
    // k_ItemRead, or k_ItemBad and changes nothing.
    io::ReadError ReadFromBlock(const io::CBlock& parent, std::wstring_view name);
    bool WriteToNamedBlock(io::CBlock& parent, std::wstring_view name) const;
};

// The storage of the members, and the iterator over them.
using AvlPolygonCollectionImplementation = ItemStore<Polygon>;
using AvlPolygonCollectionIteratorImplementation = PolygonCollection::Iterator;

}  // namespace geom
