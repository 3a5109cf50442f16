/*
 * Checks plane geometry helpers at their delicate places: quarter turns, angles across the
 * direction where the arc tangent jumps, and segments that shrink to a point.
 */
#include "math/geometry/2dgraphics/grfuncs.h"

#include <gmock/gmock.h>

#include <numbers>

#include "scratch/AssertLog.h"

namespace geom {
namespace {

constexpr double k_Pi = std::numbers::pi;

TEST(grfuncs, TurnsQuartersExactly) {
    const double expected[][2] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {1, 0}};
    for (int i = 0; i < 5; ++i) {
        // Multiples of pi / 2 are rounded as doubles, so the plain library cosine of a quarter
        // turn is about 6e-17 and not 0.
        const CosSin r = GetCosSin_G(i * k_Pi / 2);
        EXPECT_EQ(r.cos, expected[i][0]);
        EXPECT_EQ(r.sin, expected[i][1]);
    }
}

TEST(grfuncs, MeasuresAnglesAcrossTheCut) {
    const Point v(1, 1), above(-1, 1.5), below(-1, 0.5);  // on both sides of the direction -x
    const double angle = 2 * std::atan(0.25);
    EXPECT_NEAR(GetAngleBetween_G(above, v, below), angle, 1e-15);
    EXPECT_NEAR(GetSignedAngle_G(below, v, above), angle, 1e-15);
    // Positive means clockwise from the first point to the last: here from straight up to the
    // right.
    EXPECT_NEAR(GetSignedAngle_G({1, 2}, v, {2, 1}), k_Pi / 2, 1e-15);
    EXPECT_NEAR(GetSignedAngle_G({2, 1}, v, {1, 2}), -k_Pi / 2, 1e-15);
}

TEST(grfuncs, FindsTheNearestPointOfASegment) {
    const Point a(0, 0), b(4, 0);
    const struct {
        Point p, nearest;
        double distance;
        // Whether the foot of the perpendicular lies on the segment, ends included: for (4, 1) it
        // is exactly b.
        bool isBeside;
    } cases[] = {{{1, 2}, {1, 0}, 2, true}, {{-3, 4}, a, 5, false}, {{7, -4}, b, 5, false}, {{4, 1}, b, 1, true}};
    for (const auto& c : cases) {
        EXPECT_EQ(GetClosestPointOnSegment_G(a, b, c.p), c.nearest);
        const SegmentDistance d = GetDistanceToSegment_G(a, b, c.p);
        EXPECT_EQ(d.distance, c.distance);
        EXPECT_EQ(d.isBeside, c.isBeside);
    }

    AssertLog log;
    EXPECT_EQ(GetDistanceToSegment_G(a, {0, 1e-10}, {3, 4}).distance, 5);
    EXPECT_TRUE(log.Take().empty());
    // Identical ends give the distance to that point, too, but with a report.
    EXPECT_EQ(GetPerpendicularFoot_G(a, a, {3, 4}).distance, 5);
    EXPECT_EQ(log.Take().size(), 1u);
}

}  // namespace
}  // namespace geom
