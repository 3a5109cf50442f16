#pragma once

#include <variant>

#include "math/geometry/Forward.h"

namespace geom {

// Booleans of regions bounded by straight edges and true arcs. `Polygon`, `PolygonWithHoles` and
// `PolygonWithHolesCollection` each have `Unite`, `Intersect`, `Subtract` and `Xor`; this is what they all promise.
//
//     const Unit accuracy = 1e-9;
//     const Polygon plane(Box(0, 0, 0.1, 0.08), /*corner_radius=*/2e-3);
//     const Polygon track(Segment({0.01, 0.01}, {0.05, 0.05}), /*width=*/2e-4);
//     const Polygon via(Circumference({0.05, 0.05}, 3e-4));
//
//     const auto net = PolygonWithHolesCollection::UniteMembers(std::vector{track, via}, accuracy);
//     const auto clearance = net.begin()->GetExpanded(1.5e-4, accuracy, k_RoundJoint, 0);
//     for (const PolygonWithHoles& copper : plane.Subtract(clearance, accuracy))
//         Draw(copper.GetPolygon(), copper.GetHoles());
//
// What goes in. Outlines and holes that run counter-clockwise, the holes inside their outline and apart from each
// other. The members of an operand may overlap, abut, repeat and nest: the operand covers what any of them covers.
// Whatever lies within the accuracy counts as touching, and an accuracy below the operands' epsilon is raised to it.
// `PolygonWithHolesCollection`, and `Polygon` except in `Unite`, also report that as a broken precondition.
//
// What comes out. Members that don't overlap, in the order of the first input edge that each contains. No outline or
// hole crosses or touches itself; they may touch each other in points. (An operand that is handed on stays as it was,
// see below.) Arcs stay arcs. An edge that wasn't cut comes back as it went in, and an outline without any cut shares
// its edges with the operand. Where edges were cut, pieces that run on along one line or circle are one edge again. No
// point moves by more than a few accuracies.
//
// Degenerate input. What has no area covers nothing: points, lines run forth and back, and loops smaller than the
// square of the accuracy are gone. Some results need no computation: when an operand is empty, when the boxes of both
// miss each other, and when a `Box` to intersect with holds the whole region. Then members are handed on as they are,
// even if they overlap or run clockwise; only a `PolygonCollection` is united first.
// `PolygonWithHolesCollection::UniteMembers` hands nothing on: it always computes what the region covers.
//
// Failure. The answer is the right region, or `k_BadGeometry` is thrown, as for a boundary that isn't closed. It is
// never only a part of the region.
//
// Cost. (n + k) log n for n edges with k crossings; edges that nothing comes near cost little more than a look.

// An operand: looks at a polygon, a polygon with holes or a collection of either, without owning it.
class Region {
public:
    Region(const Polygon& polygon) : m_Object(&polygon) {}
    Region(const PolygonWithHoles& polygon) : m_Object(&polygon) {}
    Region(const PolygonCollection& polygons) : m_Object(&polygons) {}
    Region(const PolygonWithHolesCollection& polygons) : m_Object(&polygons) {}

    template <class F>
    auto Visit(F visit) const {  // visit(the operand, by its own type)
        return std::visit([&](const auto* object) { return visit(*object); }, m_Object);
    }

private:
    std::variant<const Polygon*, const PolygonWithHoles*, const PolygonCollection*, const PolygonWithHolesCollection*>
        m_Object;
};

}  // namespace geom
