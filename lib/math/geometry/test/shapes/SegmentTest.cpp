/*
 * Checks single segments and pairs of them. MakeSegments_F supplies a fixed series of segments,
 * and for pairs out of it the common piece is tested by its properties; elsewhere tables and
 * single calls give results worked out by hand. AssertLog catches the one assertion that is
 * provoked here, by a quadrant that does not exist.
 */
#include "math/geometry/Segment.h"

#include <gtest/gtest.h>

#include <random>

#include "math/geometry/Box.h"
#include "math/geometry/Results.h"
#include "math/geometry/test/Print.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

// Segments on a small grid, where many share ends, overlap or are points, and others anywhere.
std::vector<Segment> MakeSegments_F(int count) {
    std::mt19937 random(3);
    std::uniform_int_distribution<int> grid(-3, 3);
    std::uniform_real_distribution<double> free(-3, 3);
    std::vector<Segment> segments;
    for (int i = 0; i < count; ++i) {
        // Odd segments are anywhere from -3 to 3, even ones on multiples of 1/3 from -1 to 1.
        const auto place = [&] { return i % 2 ? free(random) : grid(random) / 3.0; };
        const double x = place(), y = place(), z = place();
        segments.emplace_back(Point(x, y), Point(z, place()));
    }
    return segments;
}

TEST(Segment, MeasuresAndPlaces) {
    const Segment s({0.1, 0.7}, {3.3, -1.9});
    EXPECT_EQ(Segment({0, 0}, {0, 3}).GetLength(), Unit(3));
    // Compared exactly: the middle must not depend on the direction.
    EXPECT_EQ(s.GetMidPoint(), s.GetReversed().GetMidPoint());
    EXPECT_EQ(s.GetSubSegment(0.5, 1), Segment(s.GetMidPoint(), s.GetEnd()));
    EXPECT_DOUBLE_EQ(s.GetProjectionParameter(s.GetPointAtParameter(0.3)), 0.3);
    // The bisector runs so that the segment crosses it from right to left.
    EXPECT_EQ(s.GetPerpendicularBisector().GetDirection().GetVectorProductWith(Vector(s)).GetSign(), base::k_Plus);
}

TEST(Segment, IsTheDiagonalIntoAQuadrant) {
    // Quadrant 3 runs from the upper right corner to the lower left one, quadrant 4 from the upper
    // left to the lower right.
    EXPECT_EQ(Segment(Range_T<double>(0, 2), Range_T<double>(1, 4), 3), Segment({2, 4}, {0, 1}));
    EXPECT_EQ(Segment(Range_T<double>(0, 2), Range_T<double>(1, 4), 4), Segment({0, 4}, {2, 1}));
    AssertLog log;
    EXPECT_EQ(Segment(Range_T<double>(0, 2), Range_T<double>(1, 4), 5), Segment());
    EXPECT_EQ(log.Take().size(), 1u);
}

TEST(Segment, ComparesDirections) {
    const Segment s({0, 0}, {10, 0});
    EXPECT_TRUE(s.IsParallelTo(Segment({5, 5}, {1, 5}), 0));
    EXPECT_TRUE(s.IsPerpendicularTo(Segment({5, 5}, {5, 1}), k_Degree_0));
    // The end strays 0.1 sideways, ten times the accuracy.
    EXPECT_FALSE(s.IsParallelTo(Segment({0, 0}, {10, 0.1}), 0.01));
    EXPECT_FALSE(s.IsSameDirectionAs(Segment({0, 0}, {0, 1})));
}

// The quarter turns of a closed chain are four times its winding number.
TEST(Segment, CountsQuarterTurns) {
    EXPECT_EQ(Segment({1, -1}, {1, 1}).GetQuadrants({0, 0}, 0).m_Value, 1);
    // The point decides which way half a turn goes: from (0.1, -0.1), left of the segment, it
    // counts 2, from the other side -2.
    EXPECT_EQ(Segment({1, 1}, {-1, -1}).GetQuadrants({0.1, -0.1}, 0).m_Value, 2);
    EXPECT_EQ(Segment({1, 1}, {-1, -1}).GetQuadrants({-0.1, 0.1}, 0).m_Value, -2);
    EXPECT_FALSE(Segment({1, 1}, {-1, -1}).GetQuadrants({0, 0}, 0).m_Success);
    EXPECT_FALSE(Segment({1, 1}, {2, 0}).GetQuadrants({0, 0}, 0).m_Success);  // one end is level with the point

    const Point a(-3, -2), b(4, -1), c(1, 5);
    // Seen from (0.5, 0.5) the corners a, b and c lie in the quadrants 3, 4 and 1, which gives 1 +
    // 1 + 2 = 4. From (3.5, 3.5) it is 1 - 2 + 1 = 0.
    for (const auto& [p, turns] : {std::pair(Point(0.5, 0.5), 4), {Point(3.5, 3.5), 0}}) {
        int sum = 0;
        for (const Segment& s : {Segment(a, b), Segment(b, c), Segment(c, a)}) sum += s.GetQuadrants(p, 0).m_Value;
        EXPECT_EQ(sum, turns);
    }
}

// Whatever two segments have in common is near both, runs along the first, and holds all points that are on both.
TEST(Segment, FindsWhatTwoHaveInCommon) {
    const std::vector<Segment> segments = MakeSegments_F(600);
    for (const Unit accuracy : {Unit(0), Unit(1e-6), Unit(0.05)}) {
        const Unit slack = accuracy + 1e-12;
        for (size_t i = 2; i < segments.size(); ++i) {
            // Two places apart, so both come from the grid or both from anywhere.
            const Segment &s = segments[i], &t = segments[i - 2];
            SCOPED_TRACE(testing::PrintToString(s) + " and " + testing::PrintToString(t));
            const SuccessValue_T<Segment> common = s.GetIntersectionWithSegment(t, accuracy);
            // A result without success is allowed only where the two do not touch.
            EXPECT_TRUE(common.m_Success || !s.IntersectsWith(t, accuracy));
            if (!common.m_Success) continue;
            const Segment& piece = common.m_Value;
            // Zero is allowed, since the piece may be a single point.
            EXPECT_GE(Vector(piece).GetScalarProductWith(Vector(s)), k_NullArea);
            for (const double share : {0.0, 0.5, 1.0}) {
                EXPECT_TRUE(s.IntersectsWith(piece.GetPointAtParameter(share), slack));
                EXPECT_TRUE(t.IntersectsWith(piece.GetPointAtParameter(share), slack));
            }
            if (accuracy > 1e-6) continue;
            // The step of 1/16 is exact in binary, so the loop does reach 1.
            for (double share = 0; share <= 1; share += 0.0625) {
                const Point p = s.GetPointAtParameter(share);
                EXPECT_TRUE(!t.IntersectsWith(p, 1e-14) || piece.IntersectsWith(p, 1e-5));
            }
            EXPECT_TRUE(t.IntersectsWith(s.GetIntersectionPoint(t), slack));
        }
    }
}

TEST(Segment, CommonPiecesOfKnownPairs) {
    const struct {
        Segment s, t, common;
    } cases[] = {{{{0, 0}, {2, 2}}, {{0, 2}, {2, 0}}, {{1, 1}, {1, 1}}},
                 {{{0, 0}, {3, 1}}, {{6, 2}, {1.5, 0.5}}, {{1.5, 0.5}, {3, 1}}},  // the other way round
                 {{{0, 0}, {3, 1}}, {{3, 1}, {6, 2}}, {{3, 1}, {3, 1}}},
                 {{{0, 0}, {4, 0}}, {{1, 0.02}, {1, 3}}, {{1, 0.01}, {1, 0.01}}}};  // halfway between the two
    for (const auto& c : cases)
        EXPECT_TRUE(c.s.GetIntersectionWithSegment(c.t, 0.03).m_Value.IsEqualTo(c.common, 1e-15));
    EXPECT_TRUE(cases[0].s.IsCrossing(cases[0].t, 0.5));
    EXPECT_FALSE(cases[0].s.IsCrossing({{1, 1}, {2, 0}}, 0));  // an end lies on the other

    const Segment s({0, 0}, {1, 0});
    EXPECT_EQ(s.GetEndPointCrossings({{1, 0}, {0, 0}}, 0).second.m_Value, Point(0, 0));
    EXPECT_EQ(s.GetEndPointCrossings({{5, 5}, {1, 0}}, 0).first.m_Value, Point(1, 0));
    EXPECT_EQ(s.GetEndPointCrossings({{0.5, 0}, {0.5, 0}}, 0).GetCount(), 0);
}

TEST(Segment, SnapsItsEnds) {
    const Segment s({0, 0}, {1.9, 0});
    bool moved = false;
    // Both ends are near enough on each axis, but neither is by distance.
    EXPECT_EQ(s.SnapVerticesToPoint({0.9, 0.9}, 1, &moved), s);
    EXPECT_FALSE(moved);
    EXPECT_EQ(s.SnapVerticesToPoint({0.9, 0.4}, 1, &moved), Segment({0.9, 0.4}, {0.9, 0.4}));
    EXPECT_TRUE(moved);
    // Of the two points near the start, the one at 0.2 wins over the one at 0.3 that stands first
    // in the list.
    EXPECT_EQ(s.SnapVerticesToPoints({{0.3, 0}, {0, -0.2}, {9, 9}}, 0.5, &moved), Segment({0, -0.2}, {1.9, 0}));
    EXPECT_TRUE(moved);
    EXPECT_EQ(s.SnapVerticesToPoints({{0, 0}}, 0.5, &moved), s);
    // The flag was true before, so the call must also clear it.
    EXPECT_FALSE(moved);
}

TEST(Segment, IsSplitByWayOfPoints) {
    const Segment s({0, 0}, {4, 0});
    const std::vector<Point> points = {{3, 0.1}, {1, 9}, {5, 0}, {3, 0.1}, {0, 0}};
    // Split goes through the points in their order along the segment, even through (1, 9) far
    // beside it. The point past the end, the repeated one and the one at the start add no piece.
    EXPECT_EQ(s.Split(points), (std::vector<Segment>{{{0, 0}, {1, 9}}, {{1, 9}, {3, 0.1}}, {{3, 0.1}, {4, 0}}}));
    EXPECT_EQ(s.SplitNearPoints(points, 0.2), (std::vector<Segment>{{{0, 0}, {3, 0.1}}, {{3, 0.1}, {4, 0}}}));
    EXPECT_EQ(s.SplitNearPoints({}, 0.2), std::vector<Segment>{s});
}

}  // namespace
}  // namespace geom
