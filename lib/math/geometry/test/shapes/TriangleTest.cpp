/*
 * Checks triangle measures, line crossings, degenerate corners and construction from side lengths
 * against hand-computed values, mostly on a right triangle with sides 3, 4 and 5.
 */
#include "math/geometry/Triangle.h"

#include <gtest/gtest.h>

#include <cmath>

#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/test/Print.h"

namespace geom {
namespace {

TEST(Triangle, MeasuresAndParts) {
    const Triangle t({0, 0}, {4, 0}, {0, 3});
    EXPECT_EQ(t.GetSignedArea(), Area(6));
    EXPECT_EQ(t.GetBBox(), Box(0, 0, 4, 3));
    EXPECT_EQ(t.GetSide(2), Segment({4, 0}, {0, 3}));
    // These corners run clockwise, yet the inner point must still get a positive distance.
    EXPECT_GT(Triangle({0, 0}, {0, 3}, {4, 0}).GetSideLine(1, true).GetSignedDistance({1, 1}), k_NullUnit);
    // In a right triangle the centre is the middle of the longest side, so the radius is 5 / 2.
    EXPECT_EQ(t.GetCircumcircle().m_Center, Point(2, 1.5));
    EXPECT_EQ(t.GetCircumcircle().m_Radius, Unit(2.5));
    EXPECT_TRUE(t.GetCentroid().IsEqualTo({4.0 / 3, 1}, 1e-15));
    EXPECT_EQ(t.GetOutlineIntersectionTypeWithPoint({1, 1}, 0), k_OtherInsideThis);
    EXPECT_EQ(t.GetOutlineIntersectionTypeWithPoint({2, 0}, 0), k_Intersecting);
    // At height 1 the sloping side is at x = 4 * (1 - 1/3) = 8/3.
    EXPECT_TRUE(t.GetIntersectionWithLine(Line({0, 1}, {1, 1}), 0).m_Value.IsEqualTo({{0, 1}, {8.0 / 3, 1}}, 1e-15));

    const Triangle flat({0, 0}, {2, 0}, {1, 0});
    Segment side;
    EXPECT_TRUE(flat.IsSegment(0, &side));
    EXPECT_EQ(side, Segment({0, 0}, {2, 0}));
    // With all corners on one line, the circle spans the longest side, 2 / 2 = 1.
    EXPECT_EQ(flat.GetCircumcircle().m_Radius, Unit(1));
    EXPECT_EQ(flat.GetIntersectionWithLine(Line({1, 1}, {1, 0}), 0).m_Value, Segment({1, 0}, {1, 0}));
    EXPECT_FALSE(t.IsSegment(2.3));
    EXPECT_TRUE(t.IsSegment(2.5));  // its height over the longest side is 2.4
}

TEST(Triangle, FollowsFromItsSides) {
    // The angle lies opposite the first length: (16 + 25 - 9) / (2 * 4 * 5) = 0.8.
    EXPECT_DOUBLE_EQ(GetAngleFromSides_G(3, 4, 5).ToDouble(), std::acos(0.8));
    EXPECT_EQ(GetAngleFromSides_G(3, 0, 3), k_Degree_0);
    // The lengths run from the base's start and end: x = 16 / 5 = 3.2, y = sqrt(16 - 3.2 * 3.2) =
    // 2.4.
    EXPECT_TRUE(GetPointFromBase_G({{0, 0}, {5, 0}}, 4, 3, k_CCW).IsEqualTo({3.2, 2.4}, 1e-15));
    EXPECT_TRUE(GetPointFromBase_G({{0, 0}, {5, 0}}, 4, 3, k_CW).IsEqualTo({3.2, -2.4}, 1e-15));
}

}  // namespace
}  // namespace geom
