#pragma once

#include "math/geometry/Unit.h"

namespace geom {

class PolyArcIntersectionGraph {  // the plane graph of two operands; lives for one operation
public:
    PolyArcIntersectionGraph(const Polygon& a, const Polygon& b,
                             Unit accuracy);  // also of two PolygonWithHoles, two collections
    PolygonWithHolesCollection GetResult(BooleanOperation operation);
};
class PolyArcIntersectionGraph2 {  // the same with one operand: what its members, or one self-crossing chain, cover
public:
    PolyArcIntersectionGraph2(const PolygonWithHolesCollection& members,
                              Unit accuracy);  // also of a PolygonCollection, a PolyArc
    PolygonWithHolesCollection& GetResult(PolygonWithHolesCollection& result);
};

}  // namespace geom
