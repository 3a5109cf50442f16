/*
 * Checks how arcs are replaced by chords, first by a greatest angle or error with a limit on the
 * count, then by `CurveApproximation` settings. Most expected counts follow from one relation: on
 * a circle of radius 1, a chord over the angle a strays from the arc by 1 - cos(a / 2). The calls
 * append to a vector that the caller passes in, and a flag says whether the end point is included,
 * so results with and without it differ by one point.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "math/geometry/2dgraphics/CurveApproximation.h"
#include "math/geometry/Circle.h"
#include "math/geometry/PolyArc.h"
#include "math/geometry/Segment.h"
#include "math/geometry/test/Print.h"

namespace geom {
namespace {

const Arc k_Quarter = MakeArc_G({{1, 0}, {0, 1}}, k_CCW, {0, 0});
// A full circle of radius 1 round the origin. Its ends coincide, so the height gives the diameter
// and the azimuth the direction from the joint to the centre.
const Arc k_Round({1, 0}, {1, 0}, -2, Azimuth(k_Degrees, 180));

TEST(Approximation, TakesStepsUpToAnAngle) {
    // A quarter in steps of 30 degrees takes 3 chords and so 4 points. A step that misses 90
    // degrees only by rounding still covers the quarter at once, while 89.9 degrees takes a second
    // chord.
    const struct {
        Arc arc;
        double degrees;
        size_t points;  // the last one included
    } cases[] = {{k_Quarter, 30, 4}, {k_Quarter, 90 * (1 - 1e-13), 2}, {k_Quarter, 89.9, 3},
                 {k_Round, 90, 5},   {{{0, 0}, {9, 0}}, 1, 2},         {{{0, 0}, {1, 0}, 1e-15}, 1, 2}};
    for (const auto& c : cases) {
        std::vector<Point> all, withoutLast;
        // The limit is exactly the number of points expected, so a budget that is just large
        // enough must be accepted.
        c.arc.GetApproximationPoints(Angle(k_Degrees, c.degrees), true, int(c.points), all);
        c.arc.GetApproximationPoints(Angle(k_Degrees, c.degrees), false, int(c.points) - 1, withoutLast);
        EXPECT_EQ(all.size(), c.points);
        EXPECT_EQ(all.back(), c.arc.GetEnd());
        all.pop_back();
        EXPECT_EQ(withoutLast, all);
    }
}

TEST(Approximation, KeepsWithinTheErrorAndTheBudget) {
    for (double error : {0.3, 0.01, 1e-6}) {
        std::vector<Point> points;
        k_Round.GetApproximationPointsByError(error, true, 10000, points);
        // The centre is the origin and the radius 1, so the middle of a chord strays by 1 minus
        // its distance from the origin.
        const double deviation = 1 - points[0].GetMidPoint(points[1]).ToVector().GetLength().ToDouble();
        EXPECT_LE(deviation, error);
        // The error with one chord less.
        const double coarser = 1 - std::cos(std::numbers::pi / double(points.size() - 2));
        // With the end included there is one point more than there are chords, so `size() - 2` is
        // one chord less. This shows that no chord is wasted.
        EXPECT_GT(coarser, error);
    }
    std::vector<Point> points;
    k_Quarter.GetApproximationPointsByError(1, true, 2, points);  // the error is as large as the radius
    EXPECT_EQ(points, (std::vector<Point>{{1, 0}, {0, 1}}));
    // An error of 0.01 takes pi / acos(0.99) = 22.2, so 23 chords for the circle, more than the 10
    // allowed.
    for (double error : {0.01, 1e-18, 0.0})  // too small a budget, finer than numbers can tell, and impossible
        EXPECT_THROW(k_Round.GetApproximationPointsByError(error, true, 10, points), Exception);
    EXPECT_THROW(k_Round.GetApproximationPoints(Angle(1e-300), true, 10, points), Exception);
    // The calls that threw have left the two points of the quarter as they were.
    EXPECT_EQ(points.size(), 2u);

    const std::vector<Arc> arcs{k_Quarter, k_Quarter, Arc({0, 1}, {0, 0})};
    // The budget holds for the whole list: the chords of both quarters and one for the straight
    // arc.
    const int needed = int(2 * k_Quarter.GetApproximationSegmentsByError(0.01, 100).size()) + 1;
    EXPECT_EQ(GetApproximationSegments_G(arcs, 0.01, needed).size(), size_t(needed));
    EXPECT_THROW(GetApproximationSegments_G(arcs, 0.01, needed - 1), Exception);
}

TEST(Approximation, KnowsTheSagittaAngles) {
    // The argument is the sagitta as a share of the radius. For 0.5 the angle is 2 * acos(1 -
    // 0.5), which is 120 degrees.
    EXPECT_EQ(GetSagittaAngle_G(0), k_Degree_0);
    EXPECT_EQ(GetSagittaAngle_G(1), k_Degree_180);
    EXPECT_NEAR(GetSagittaAngle_G(0.5).ToDouble(k_Degrees), 120, 1e-13);
}

CurveApproximation MakeSettings_F(int max, double error, double degrees, int mode = 1) {
    CurveApproximation settings;
    settings.Max = max;
    settings.Error = error;
    settings.ArcAngle = Angle(k_Degrees, degrees);
    settings.Mode = mode;
    return settings;
}

TEST(CurveApproximation, CountsSegments) {
    // `byError` is the step that strays by 0.001 at radius 1, about 0.0894. A turn has 70.2 of
    // these, hence the 71 below, against 360 / 15 = 24 when the error is 0. With mode 0x10001 the
    // count is that of the angle, 360 / 3 = 120.
    const double turn = 2 * std::numbers::pi, step = Angle(k_Degrees, 15).ToDouble(), byError = 2 * std::acos(0.999);
    const struct {
        CurveApproximation settings;
        double sweep;
        uint32_t count;
    } cases[] = {{{}, turn, 8},
                 {MakeSettings_F(-1, 0, 15), turn, 24},
                 {MakeSettings_F(-1, 0, 0), turn, 16},
                 {MakeSettings_F(-1, 0.001, 15), turn, 71},
                 {MakeSettings_F(-1, 0.001, 3, 0x10001), turn, 120},
                 {MakeSettings_F(0, 0, 15), turn, 0},
                 // What is left after the whole steps gets a step of its own if it is more than a fifth of a step. When
                 // the error decides on the steps, a millionth is enough.
                 {MakeSettings_F(-1, 0, 15), 10.19 * step, 10},
                 {MakeSettings_F(-1, 0, 15), 10.21 * step, 11},
                 {MakeSettings_F(-1, 0.001, 15), 10.0000001 * byError, 10},
                 {MakeSettings_F(-1, 0.001, 15), 10.00001 * byError, 11}};
    for (const auto& c : cases) EXPECT_EQ(GetCurveSegmentCount(1, c.sweep, c.settings), c.count) << c.sweep;
}

TEST(CurveApproximation, ReplacesArcsAndCircles) {
    // With an error of 0.001 the 71 steps of the circle go up to 72 sides, which is 73 points, and
    // a limit of 9 goes up to 12 sides. A limit of 0 still leaves two chords for the circle, since
    // a single one would have no length. The quarter strays from its chord by 1 - cos(45 degrees)
    // = 0.293, so an error of 0.3 lets one chord do.
    const struct {
        Arc arc;
        CurveApproximation settings;
        int points;  // the last one included
    } cases[] = {
        {k_Round, {}, 9},
        {k_Round, MakeSettings_F(-1, 0.001, 15), 73},  // a multiple of four sides
        {k_Round, MakeSettings_F(9, 0.001, 15), 13},
        {k_Round, MakeSettings_F(0, 0, 15), 3},
        {k_Round, MakeSettings_F(49, 0, 1), 50},
        {k_Quarter, {}, 7},
        {k_Quarter, MakeSettings_F(0, 0, 15), 2},
        {k_Quarter, MakeSettings_F(8, 0.3, 15), 2},  // flatter than the error
        {k_Quarter, MakeSettings_F(8, 0.3, 15, 0x10001), 7},
        {k_Quarter, MakeSettings_F(8, 0, 30, 0), 4},
        {k_Quarter, MakeSettings_F(8, 1e-9, 30, 0), 9},  // as fine as allowed
        {k_Quarter, MakeSettings_F(-1, 0, 1, 0), 91},
        {k_Quarter, MakeSettings_F(5, 0, 0, 0), 6},
        {{{0, 0}, {1, 0}}, {}, 2},
        {{{0, 0}, {1, 0}, 0.9e-8}, MakeSettings_F(8, 2e-9, 15), 2},  // too flat to find its centre
    };
    for (const auto& c : cases) {
        // Starts with a foreign point to show that the call appends: the vector holds one more
        // than the returned count.
        std::vector<Point> points{{7, 7}};
        EXPECT_EQ(c.arc.GetApproximationPoints(true, c.settings, points), c.points);
        EXPECT_EQ(points.size(), size_t(c.points) + 1);
        EXPECT_EQ(points.back(), c.arc.GetEnd());
        EXPECT_EQ(c.arc.GetApproximationPoints(false, c.settings, points), c.points - 1);
    }
}

TEST(CurveApproximation, FollowsChains) {
    // The chain ends where it starts but is open, so (1, 0) comes out twice. Joints between arcs
    // come out once.
    const PolyArc chain(k_Open, {k_Quarter, Arc({0, 1}, {0, 0}), Arc({0, 0}, {1, 0})});
    std::vector<Point> points;
    EXPECT_EQ(chain.GetApproximationPoints(true, MakeSettings_F(8, 0, 90), points), 4);
    EXPECT_EQ(points, (std::vector<Point>{{1, 0}, {0, 1}, {0, 0}, {1, 0}}));
    // Steps of 45 degrees cut the quarter in two, which makes 5 points, or 4 without the last.
    EXPECT_EQ(chain.GetApproximationPoints(false, MakeSettings_F(8, 0, 45), points), 4);
}

TEST(CurveApproximation, FollowsRunsWithControlPoints) {
    // Stands in the run after a vertex and bends the way to the next one: x holds the height, and
    // the largest double in y marks it as no vertex.
    const rpoint half(-1, std::numeric_limits<double>::max());
    const std::vector<rpoint> run{{0, 0}, {2, 0}, half, {4, 0}, half};
    std::vector<Point> points;
    // The straight piece gives (0, 0) and (2, 0). The half circle of height -1 gives (3, -1) and
    // (4, 0) in two steps of 90 degrees. The `half` at the end has no vertex after it and adds
    // nothing.
    EXPECT_EQ(GetRpointsApproximationPoints_G(run, true, MakeSettings_F(8, 0, 90), points), 4);
    ASSERT_EQ(points.size(), 4u);
    EXPECT_NEAR(points[2].m_X, 3, 1e-15);
    EXPECT_NEAR(points[2].m_Y, -1, 1e-15);
    EXPECT_EQ(GetRpointsApproximationPoints_G(run, false, MakeSettings_F(8, 0, 90), points), 3);
}

TEST(CurveApproximation, FindsTheCenterOverAChord) {
    double chord, x, y, radius;
    // The first two arguments are the vector from start to end, the third is the height. Here the
    // radius is (0.5 * 0.5 + 0.1 * 0.1) / (2 * 0.1) = 1.3.
    ASSERT_TRUE(ArcCenterFromChord(1, 0, 0.1, chord, x, y, radius));
    const Arc arc({0, 0}, {1, 0}, 0.1);
    EXPECT_EQ(chord, 1);
    EXPECT_NEAR(x, arc.GetCenter().m_X, 1e-15);
    EXPECT_NEAR(y, arc.GetCenter().m_Y, 1e-15);
    EXPECT_NEAR(radius, arc.GetRadius().ToDouble(), 1e-15);
    // There is no centre for a chord without length, nor for a bow so flat that it counts as
    // straight.
    EXPECT_FALSE(ArcCenterFromChord(0, 0, 1, chord, x, y, radius));
    EXPECT_FALSE(ArcCenterFromChord(1, 0, 0.9e-8, chord, x, y, radius));
}

}  // namespace
}  // namespace geom
