#pragma once

#include "Schema.h"
#include "math/geometry/Point.h"

namespace ponx {

// The scale of a block: OpenAccess counts in whole database units, the host in metres.
//
// The order of the operations is part of the promise, since other programs compute the same numbers to the last bit.
class DbUnits {
public:
    // Takes the scale of the top block of the design that holds the object. Throws when there is no such block, or it
    // has no usable units.
    explicit DbUnits(const oaObject& object);

    double ToMetres(double units) const { return units / mPerUserUnit / mUserUnitsPerMetre; }
    geom::Point ToMetres(oaPoint point) const { return {ToMetres(point.x), ToMetres(point.y)}; }
    // Rounds down, as other programs do: a point from ToMetres may come back one unit lower. Throws where 32 bits don't
    // hold the result.
    oaPoint ToUnits(geom::Point point) const;

private:
    double mPerUserUnit, mUserUnitsPerMetre;
};

// A number of database units without its fraction. Throws where 32 bits don't hold it.
std::int32_t ToCoordinate_G(double units);

}  // namespace ponx
