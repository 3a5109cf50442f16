/*
 * Checks that the area between an arc and its chord is positive for counterclockwise arcs and
 * negative for reversed ones, that such areas add up to regions bounded by arcs, and that full
 * circles are recognised.
 */
#include "math/geometry/CircleSlice.h"

#include <gtest/gtest.h>

#include <numbers>

#include "math/geometry/Circle.h"

namespace geom {
namespace {

TEST(CircleSlice, HasASignedArea) {
    const Arc quarter = MakeArc_G({{1, 0}, {0, 1}}, k_CCW, {0, 0});
    // A quarter of the unit disc less the triangle (0, 0), (1, 0), (0, 1).
    const double area = std::numbers::pi / 4 - 0.5;
    EXPECT_NEAR(CircleSlice(quarter).GetArea().ToDouble(), area, 1e-15);
    EXPECT_NEAR(CircleSlice(quarter).GetReversed().GetArea().ToDouble(), -area, 1e-15);
    const Arc over({1, 0}, {-1, 0}, -1), under({-1, 0}, {1, 0}, -1);
    EXPECT_NEAR(GetTwoArcRegionArea_G(over, under).ToDouble(), std::numbers::pi, 1e-15);
    // The upper half disc adds pi / 2 and the triangle down to (0, -3) adds 2 * 3 / 2 = 3.
    EXPECT_NEAR(GetThreeArcRegionArea_G(over, {{-1, 0}, {0, -3}}, {{0, -3}, {1, 0}}).ToDouble(),
                3 + std::numbers::pi / 2, 1e-15);
    Circle disc({0, 0}, 0);
    EXPECT_FALSE(CircleSlice(over).IsCircle(&disc));
    EXPECT_TRUE(CircleSlice(Arc({1, 0}, {1, 0}, -2, Azimuth(k_Degrees, 180))).IsCircle(&disc));
    EXPECT_EQ(disc.m_Radius, Unit(1));
}

}  // namespace
}  // namespace geom
