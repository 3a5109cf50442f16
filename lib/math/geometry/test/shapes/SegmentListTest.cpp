/*
 * Checks functions on lists of segments that form chains: building and testing them, joining
 * nearly straight runs, cutting corners, splitting two segments at each other and drawing a chain
 * with a width.
 */
#include "math/geometry/SegmentList.h"

#include <gtest/gtest.h>

#include "math/geometry/Polygon.h"
#include "math/geometry/test/Print.h"

namespace geom {
namespace {

TEST(SegmentList, TellsChains) {
    const std::vector<Segment> chain = PointsToSegments_G({{0, 0}, {1, 0}, {1, 1}});
    EXPECT_EQ(chain.size(), 2u);
    EXPECT_TRUE(IsPolySegmentSequence_G(chain, k_Open) &&
                IsPolySegmentSequence_G(GetReversedSegments_G(chain), k_Open));
    EXPECT_FALSE(IsPolySegmentSequence_G(chain, k_Closed));
    // A list without segments passes as a closed chain.
    EXPECT_TRUE(IsPolySegmentSequence_G({}, k_Closed));
    EXPECT_EQ(PointsToSegments_G({{1, 2}}), (std::vector<Segment>{{{1, 2}, {1, 2}}}));
}

TEST(SegmentList, JoinsWithinTheAccuracy) {
    const Segment s1({0, 0}, {1, 0.001}), s2({1, 0.001}, {2, 0});
    // The shared end lies 0.001 off the joined segment, within 0.01 but not within 0.0001.
    EXPECT_EQ(JoinSegments_G(s1, s2, 0.01).m_Value, Segment({0, 0}, {2, 0}));
    EXPECT_FALSE(JoinSegments_G(s1, s2, 0.0001).m_Success);

    // Each point lies on a circle, within the accuracy of the chord between its neighbours. But these small errors must
    // not add up.
    std::vector<Point> points;
    for (int i = 0; i <= 100; ++i) points.push_back(Point() + Vector(Azimuth(k_Degrees, i), 1));
    const auto simpler = SimplifyPolySegmentSequence_G(PointsToSegments_G(points), k_Open, 0.001);
    EXPECT_TRUE(simpler.m_Success && IsPolySegmentSequence_G(simpler.m_Value, k_Open));
    // A chord of the unit circle over 5 degrees strays 1 - cos(2.5 degrees), about 0.00095, from
    // its arc, so the 100 segments could shrink to 20; the limit of 60 leaves room.
    EXPECT_LT(simpler.m_Value.size(), 60u);
    EXPECT_EQ(simpler.m_Value.front().GetStart(), points.front());
    EXPECT_EQ(simpler.m_Value.back().GetEnd(), points.back());
    for (const Point& p : points) {
        Unit distance = k_InfiniteUnit;
        // The distance so far goes in as the bound, so the loop ends with the smallest.
        for (const Segment& s : simpler.m_Value) distance = s.GetDistance(p, distance);
        EXPECT_LE(distance, Unit(0.001));
    }

    // A closed chain is joined over its start, too.
    const auto square = PointsToSegments_G({{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}, {1, 0}});
    // Five segments go in, since (1, 0) splits the lower side, and joining the last with the first
    // leaves four.
    const auto joined = SimplifyPolySegmentSequence_G(square, k_Closed, 1e-9);
    EXPECT_EQ(joined.m_Value.size(), 4u);
    EXPECT_TRUE(IsPolySegmentSequence_G(joined.m_Value, k_Closed));
    EXPECT_FALSE(SimplifyPolySegmentSequence_G({s1}, k_Open, 1).m_Success);
}

TEST(SegmentList, CutsCornersAlikeOnBothSides) {
    const Segment left = GetCornerCutSegment_G({1, 0}, {0, 0}, {0, 1}, 0.1);
    const Segment right = GetCornerCutSegment_G({1, 0}, {0, 0}, {0, -1}, 0.1);
    EXPECT_EQ(left.GetStart(), right.GetStart());
    // 0.0637 is 0.1 divided by the right angle in radians, pi / 2.
    EXPECT_NEAR(left.GetStart().m_X, 0.0637, 1e-4);
    EXPECT_EQ(GetCornerCutSegment_G({1, 0}, {0, 0}, {1.05, 0}, 0.1), Segment({1, 0}, {1.05, 0}));
    // The second side runs back over the first.
    EXPECT_EQ(GetCornerCutSegment_G({1, 0}, {0, 0}, {5, 0}, 0.1), Segment({1, 0}, {1, 0}));
}

TEST(SegmentList, FindsSplitPoints) {
    const auto [first, second] = GetSplitPointsOfSegments_G({{2, 2}, {0, 0}}, {{0, 2}, {1, 1}}, 1e-9);
    // The points come sorted by x, not in the direction of the segment.
    EXPECT_EQ(first, (std::vector<Point>{{0, 0}, {1, 1}, {2, 2}}));
    EXPECT_EQ(second, (std::vector<Point>{{0, 2}, {1, 1}}));
    // The points of two upright segments side by side are mixed when they are sorted by x.
    const auto [lower, upper] = GetSplitPointsOfSegments_G({{1, 0}, {1, 5}}, {{1 - 1e-10, 3}, {1 - 1e-10, 9}}, 1e-9);
    // The stretches share y from 3 to 5, so the lower one gets 0, 3, 5 and the upper one 3, 5, 9.
    EXPECT_EQ(lower.size(), 3u);
    EXPECT_EQ(upper.size(), 3u);
}

TEST(SegmentList, DrawsChainsWithAWidth) {
    const auto getVertices = [](const std::vector<Segment>& outline) {
        EXPECT_TRUE(IsPolySegmentSequence_G(outline, k_Closed));
        std::vector<Point> vertices;
        for (const Segment& s : outline) vertices.push_back(s.GetStart());
        return vertices;
    };
    const std::vector<Segment> straight = {{{0, 0}, {10, 0}}}, corner = PointsToSegments_G({{0, 0}, {4, 0}, {4, 4}});
    EXPECT_EQ(getVertices(ComputeThickPolySegmentOutline_G(straight, 2, 0, true)),
              (std::vector<Point>{{0, 1}, {0, -1}, {10, -1}, {10, 1}}));
    // The extension of 3 adds four vertices beyond the ends, and those at the ends stay.
    EXPECT_EQ(getVertices(ComputeThickPolySegmentOutline_G(straight, 2, 3, true)),
              (std::vector<Point>{{0, 1}, {-3, 1}, {-3, -1}, {0, -1}, {10, -1}, {13, -1}, {13, 1}, {10, 1}}));
    // At the corner (4, 0) the last argument decides: false gives the sharp outer vertex (5, -1),
    // true cuts it off between (4, -1) and (5, 0).
    EXPECT_EQ(getVertices(ComputeThickPolySegmentOutline_G(corner, 2, 0, false)),
              (std::vector<Point>{{0, 1}, {0, -1}, {5, -1}, {5, 4}, {3, 4}, {3, 1}}));
    EXPECT_EQ(getVertices(ComputeThickPolySegmentOutline_G(corner, 2, 0, true)),
              (std::vector<Point>{{0, 1}, {0, -1}, {4, -1}, {5, 0}, {5, 4}, {3, 4}, {3, 1}}));
    EXPECT_TRUE(ComputeThickPolySegmentOutline_G(straight, 0, 0, true).empty());
    EXPECT_EQ(ComputeThickPolySegmentOutline_G({{{1, 1}, {1, 1}}}, 2, 0, true).size(), 1u);
}

}  // namespace
}  // namespace geom
