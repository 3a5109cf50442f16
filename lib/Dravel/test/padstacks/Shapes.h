/*
 * Builds pad shapes for tests and reads their sizes back. Shapes are passed and returned by value,
 * so the calls can be nested, as in Placed(MakeShape(...), 90, offset).
 */
#pragma once

#include <gtest/gtest.h>

#include "Dravel/PSGeom.h"

inline PSGeom MakeShape(int shape, std::initializer_list<double> sizes) {
    PSGeom geom;
    geom.SetShape(shape);
    for (int i = 0; const double size : sizes)
        EXPECT_TRUE(geom.SetNthSizeValue(i++, Value(size, Units::kDefaultLength)));
    return geom;
}

inline PSGeom MakeFreePolygon(const std::vector<geom::rpoint>& entries) {
    PSGeom shape = MakeShape(k_PSPolygonGeomShape, {});
    shape.SetPolygon({entries, /*closed=*/true, geom::Sense::kCounterClockwise});
    return shape;
}

inline PSGeom Placed(PSGeom shape, double degrees, geom::Point offset) {
    shape.SetRotation(geom::Angle(geom::k_Degrees, degrees));
    shape.SetOffset(offset, Units::kDefaultLength);
    return shape;
}

/* A size that GetNthSizeValue doesn't set stays at -1 and can't pass for 0. */
inline double GetSize(const PSGeom& geom, int index) {
    Value size(-1.0, Units::kNone);
    geom.GetNthSizeValue(index, size);
    return size.GetValue();
}
