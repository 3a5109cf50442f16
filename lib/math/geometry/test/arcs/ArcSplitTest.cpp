/*
 * Checks the cutting of arcs at given points, at their crossings with other arcs, and the joining
 * of loose arcs into chains. A handful of shared arcs, from straight to full circle, feed the
 * first tests; later ones build squares and small lists of their own. Results are mostly compared
 * exactly, because neighbouring pieces must share the very same end point for a chain to hold
 * together. Where a function reports through a changed flag, the tests also run it on input that
 * needs no cut and expect false.
 */
#include "math/geometry/ArcSplit.h"

#include <gtest/gtest.h>

#include "math/geometry/ArcList.h"
#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/Results.h"
#include "math/geometry/test/Print.h"

namespace geom {
namespace {

constexpr double k_Near = 1e-12;

const Arc k_Straight({0, 0}, {4, 0});
const Arc k_Quarter = MakeArc_G({{1, 0}, {0, 1}}, k_CCW, {0, 0});
// Counterclockwise from (0, 1) through (-1, 0) and (0, -1) to (1, 0), so it sweeps 270 degrees and
// leaves out the quarter that k_Quarter covers.
const Arc k_ThreeQuarters = MakeArc_G({{0, 1}, {1, 0}}, k_CCW, {0, 0});
// A height of 1e-9 over a chord of 1 means a radius of about 1.25e8, so anything computed by way
// of the centre loses many digits here.
const Arc k_Flat({0, 0}, {1, 0}, 1e-9);
// With equal ends the chord gives no direction, so the azimuth tells where the centre lies: 180
// degrees from (1, 0), at half the height of 2, which is (0, 0).
const Arc k_Circle({1, 0}, {1, 0}, -2, Azimuth(k_Degrees, 180));

TEST(ArcSplit, PlacesPointsEvenlyAlongTheArc) {
    for (const Arc& arc : {k_Straight, k_Quarter, k_Quarter.GetReversed(), k_ThreeQuarters, k_Flat, k_Circle}) {
        const Unit length = arc.GetLength();
        for (const double place : {0.1, 0.5, 0.75}) {
            const Point p = arc.GetPointAtRelativeAngle(place);
            EXPECT_LE(arc.GetDistance(p), k_Near);
            EXPECT_NEAR(arc.GetRelativeAngle(p, 0), place, 1e-9);
            EXPECT_NEAR((arc.GetSubArc(0, place).GetLength() / length), place, 1e-9);
            // From 1 to place the piece runs backwards from the end, so at 0.1 it covers 0.9 of
            // the length.
            EXPECT_NEAR((arc.GetSubArc(1, place).GetLength() / length), 1 - place, 1e-9);
        }
        EXPECT_EQ(arc.GetSubArc(0, 1), arc);
        EXPECT_EQ(arc.GetSubArc(1, 0), arc.GetReversed());
    }
    // Neither point lies on the arc. Each is taken along its radius to the unit circle, (0, -3) to
    // (0, -1) and (-2, 0) to (-1, 0). The second comes earlier on the arc, so the piece runs
    // against it, clockwise.
    const Arc back = k_ThreeQuarters.GetSubArc(Point(0, -3), Point(-2, 0));
    EXPECT_TRUE(back.IsEqualTo(MakeArc_G({{0, -1}, {-1, 0}}, k_CW, {0, 0}), k_Near)) << testing::PrintToString(back);
}

TEST(ArcSplit, CutsOneArcExactlyAtThePoints) {
    // In the first case (5, 0) and (-1, 0) lie beyond the ends and the doubled (1, 0) and the
    // start (0, 0) would give empty pieces, so none of them adds a cut. (3, 1) is 1 away from the
    // line: Split bends the pieces through it, SplitNearPoints passes it over. On a full circle
    // Split keeps the old start, while SplitNearPoints starts the circle anew at a cut.
    const struct {
        Arc arc;
        std::vector<Point> points;
        // The ends of the pieces after a split at all points, and after one at the points within 0.01 of the arc.
        std::vector<Point> ends, endsNear;
    } cases[] = {
        {k_Straight,
         {{3, 1}, {1, 0}, {1, 0}, {5, 0}, {-1, 0}, {0, 0}},
         {{0, 0}, {1, 0}, {3, 1}, {4, 0}},
         {{0, 0}, {1, 0}, {4, 0}}},
        {k_Quarter,
         {{0.6, 0.8}, {0.8, 0.6}, {3, 3}, {-1, 0}},
         {{1, 0}, {0.8, 0.6}, {3, 3}, {0.6, 0.8}, {0, 1}},
         {{1, 0}, {0.8, 0.6}, {0.6, 0.8}, {0, 1}}},
        {k_ThreeQuarters,
         {{0, 1}, {1, 1e-17}, {1e-17, 1}, {-1, 0}},
         {{0, 1}, {-1, 0}, {1, 0}},
         {{0, 1}, {-1, 0}, {1, 0}}},
        {k_Quarter, {}, {{1, 0}, {0, 1}}, {{1, 0}, {0, 1}}},
        {k_Circle, {{0, 1.001}}, {{1, 0}, {0, 1.001}, {1, 0}}, {{0, 1.001}, {0, 1.001}}},
        {k_ThreeQuarters,
         {{0, -1}, {0, -0.995}},
         {{0, 1}, {0, -1}, {0, -0.995}, {1, 0}},
         {{0, 1}, {0, -1}, {0, -0.995}, {1, 0}}},
        {k_Circle,
         {{0, 1}, {-0.001, 1.005}},
         {{1, 0}, {0, 1}, {-0.001, 1.005}, {1, 0}},
         {{0, 1}, {-0.001, 1.005}, {0, -1}, {0, 1}}},
        {k_Circle, {{0, -1}, {0, 1}, {0, 1}, {7, 0}}, {{1, 0}, {0, 1}, {0, -1}, {1, 0}}, {{0, -1}, {0, 1}, {0, -1}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.arc));
        for (const bool isNear : {false, true}) {
            const std::vector<Arc> pieces = isNear ? c.arc.SplitNearPoints(c.points, 0.01) : c.arc.Split(c.points);
            // The list starts with the start of the first piece, so there must be at least one
            // piece, even when no points are given.
            std::vector<Point> ends = {pieces.front().GetStart()};
            Unit length = 0;
            for (const Arc& piece : pieces) {
                EXPECT_EQ(piece.GetStart(), ends.back());
                ends.push_back(piece.GetEnd());
                length += piece.GetLength();
            }
            EXPECT_EQ(ends, isNear ? c.endsNear : c.ends);
            // Only the split near points must keep the length. Split may go through far points
            // such as (3, 3), which makes the pieces longer.
            EXPECT_TRUE(!isNear || (length - c.arc.GetLength()).GetAbs() < 0.01);
        }
    }
    // A piece no higher than the accuracy becomes straight.
    EXPECT_EQ(k_Quarter.SplitNearPoints({{0.995, 0.1}}, 0.01).front(), Arc({1, 0}, {0.995, 0.1}));

    // Starts as true, so the check for false below proves that the function writes the flag even
    // when it cuts nothing.
    bool changed = true;
    const std::vector<Arc> arcs = {k_Straight, k_Quarter, k_Circle};
    // (7, 7) is far from all three arcs and (4, 0) is already an end of the straight one.
    EXPECT_EQ(SplitArcsNearPoints_G(arcs, {{7, 7}, {4, 0}}, 0.01, &changed), arcs);
    EXPECT_FALSE(changed);
    // (3, 0) makes two pieces of the straight arc. (0, -1) only moves the start of the circle,
    // which stays one piece, so with the quarter there are 2 + 1 + 1 = 4.
    EXPECT_EQ(SplitArcsNearPoints_G(arcs, {{3, 0}, {0, -1}}, 0.01, &changed).size(), 4u);
    EXPECT_TRUE(changed);
}

std::vector<Arc> GetSquare(double x, double y, double size) {
    return SegmentsToArcs_G(Box(x, y, x + size, y + size).GetSides());
}

TEST(ArcSplit, LeavesAFlatArcAloneThatNoPointCuts) {
    // The height of 0.004 is below the accuracy of 0.01 used here, so a needless split would show
    // as a loss of the curve.
    const Arc flat({0, 0}, {4, 0}, 0.004);
    EXPECT_FALSE(flat.SplitAtPointSet(MakePointTree_G({{0, 0}, {4, 0}}), 0.01).m_Success);
    EXPECT_EQ(flat.SplitAtPointSet(MakePointTree_G({{0, 0}, {1, 0}}), 0.01).m_Value,
              (std::vector{Arc({0, 0}, {1, 0}), Arc({1, 0}, {4, 0})}));
}

TEST(ArcSplit, CutsTwoListsOnlyWhereOneMeetsTheOther) {
    // The two arcs of cross meet each other at (1, 0), but only meetings between the lists count.
    // The stem starts 0.004 above the first arc, which is within 0.01.
    std::vector<Arc> cross = {Arc({0, 0}, {4, 0}), Arc({1, -1}, {1, 1})}, stem = {Arc({2, 0.004}, {2, 2})};
    bool changed = false;
    SplitArcSetsAtMutualIntersections_G(cross, stem, 0.01, &changed);
    EXPECT_TRUE(changed);
    ASSERT_EQ(cross.size(), 3u);
    ASSERT_EQ(stem.size(), 1u);
    // The gap of 0.004 must be gone: the cut and the end of the stem are exactly one point, which
    // is why the second call finds nothing to do.
    EXPECT_EQ(cross[0].GetEnd(), stem[0].GetStart());
    SplitArcSetsAtMutualIntersections_G(cross, stem, 0.01, &changed);
    EXPECT_FALSE(changed);
}

TEST(ArcSplit, CutsListsWhereTheyMeet) {
    std::vector<Arc> square = GetSquare(0, 0, 2), other = GetSquare(1, 1, 2);
    bool changed = false;
    SplitArcsAtIntersections_G(square, other, 1e-9, &changed);
    EXPECT_TRUE(changed);
    // The squares cross at (1, 2) and (2, 1). That cuts two sides of each, so 4 + 2 = 6.
    EXPECT_EQ(square.size(), 6u);
    EXPECT_EQ(other.size(), 6u);
    EXPECT_TRUE(IsPolyArcSequence_G(square, k_Closed) && IsPolyArcSequence_G(other, k_Closed));
    EXPECT_FALSE(ArcsCrossBesidesSharedEnds_G(square, 1e-9));

    // Splitting again changes nothing, nor does splitting arcs that don't meet, even large, flat and round ones.
    SplitArcsAtIntersections_G(square, other, 1e-9, &changed);
    EXPECT_FALSE(changed);
    // The last arc has a height of 1e-10, less than the accuracy, and must still come back curved.
    const std::vector<Arc> apart = {k_Circle, Arc({5, 5}, {5.1, 5}, 3), Arc({9, 0}, {9, 1}, 1e-10)};
    EXPECT_EQ(SplitArcsAtSelfIntersections_G(apart, 1e-9, &changed), apart);
    EXPECT_FALSE(changed);

    // A circle that a corner touches is cut exactly at that corner and at its start, and nowhere else.
    std::vector<Arc> circle = {k_Circle}, corner = GetSquare(-3, 0, 2);
    SplitArcsAtIntersections_G(circle, corner, 1e-9);
    ASSERT_EQ(circle.size(), 2u);
    EXPECT_EQ(circle[0].GetEnd(), Point(-1, 0));
    // The contact (-1, 0) is already a corner of the square, so none of its sides is cut.
    EXPECT_EQ(corner.size(), 4u);

    // A circle whose gap is less than the accuracy is closed, not lost.
    const std::vector<Arc> closed = SplitArcsAtSelfIntersections_G({Arc({0, 0}, {5e-10, 0}, 2)}, 1e-9);
    ASSERT_EQ(closed.size(), 2u);
    // The gap of 5e-10 closes to a circle of radius 1, whose first piece ends opposite the start,
    // near (0, 2).
    EXPECT_NEAR(closed[0].GetEnd().m_Y, 2, 1e-9);
    EXPECT_TRUE(IsPolyArcSequence_G(closed, k_Closed));

    // Arcs that are points are left out. The others are cut where they cross.
    EXPECT_EQ(
        SplitArcsAtSelfIntersections_G({Arc({1, 1}, {1, 1}), Arc({0, 0}, {2, 2}), Arc({0, 2}, {2, 0})}, 1e-9).size(),
        4u);
}

TEST(ArcSplit, FindsWhatListsHaveInCommon) {
    const std::vector<Arc> square = GetSquare(0, 0, 2), other = GetSquare(1, 1, 2);
    const std::vector<Arc> common = GetIntersectionsBetweenArcSets_G(square, other, 1e-9);
    EXPECT_EQ(GetArcEndPoints_G(common), (std::vector<Point>{{1, 2}, {2, 1}}));
    EXPECT_EQ(GetMutualIntersections_G(square, 1e-9), square);  // only shared corners
    std::vector<Arc> both = square;
    // Crosses the left side at (0, 1), in the middle of both, so this is no shared end.
    both.push_back(Arc({-1, 1}, {1, 1}));
    EXPECT_TRUE(ArcsCrossBesidesSharedEnds_G(both, 1e-9));
    EXPECT_EQ(GetMutualIntersections_G(both, 1e-9).size(), 5u);

    // Each list holds the arc's own ends too. (2, 0) is inside the first arc but an end of the
    // second, so only the first gains a point.
    const auto [first, second] = GetMutualSplitPoints_G(Arc({0, 0}, {4, 0}), Arc({2, 1}, {2, 0}), 1e-9);
    EXPECT_EQ(first, (std::vector<Point>{{0, 0}, {2, 0}, {4, 0}}));
    EXPECT_EQ(second, (std::vector<Point>{{2, 1}, {2, 0}}));
    // The arcs overlap in opposite directions. Each list follows its own arc, so the same two
    // points appear as 1, 3 in one and 3, 1 in the other.
    const auto [along, within] = GetMutualSplitPoints_G(Arc({0, 0}, {4, 0}), Arc({3, 0}, {1, 0}), 1e-9);
    EXPECT_EQ(along, (std::vector<Point>{{0, 0}, {1, 0}, {3, 0}, {4, 0}}));
    EXPECT_EQ(within, (std::vector<Point>{{3, 0}, {1, 0}}));
}

TEST(ArcSplit, PutsArcsHeadToTail) {
    // Shuffled, partly reversed, and with gaps of 1e-7 at x = 1 and x = 2. Put in order they lead
    // from (0, 0) to (4, 1).
    std::vector<Arc> arcs = {Arc({2, 0}, {3, 0}), Arc({1, 1e-7}, {0, 0}), Arc({3, 0}, {4, 1}, 0.2),
                             Arc({2, 1e-7}, {1, 0})};
    const SuccessValue_T<std::vector<Arc>> chain = ChainArcs_G(arcs, k_Open, 1e-6);
    ASSERT_TRUE(chain.m_Success);
    EXPECT_EQ(chain.m_Value.size(), 4u);
    EXPECT_TRUE(IsPolyArcSequence_G(chain.m_Value, k_Open));
    EXPECT_EQ(GetArcsBBox_G(chain.m_Value), GetArcsBBox_G(arcs));
    // The chain's ends (0, 0) and (4, 1) are far apart, so it can't close until the arc added
    // below joins them. With an accuracy of 1e-8 the gaps of 1e-7 are too wide even for an open
    // chain.
    EXPECT_FALSE(ChainArcs_G(arcs, k_Closed, 1e-6).m_Success);
    EXPECT_FALSE(ChainArcs_G(arcs, k_Open, 1e-8).m_Success);
    arcs.push_back(Arc({4, 1}, {0, 0}));
    const SuccessValue_T<std::vector<Arc>> loop = ChainArcs_G(arcs, k_Closed, 1e-6);
    EXPECT_TRUE(loop.m_Success && IsPolyArcSequence_G(loop.m_Value, k_Closed));
    // An empty list counts as a closed chain.
    EXPECT_TRUE(ChainArcs_G({}, k_Closed, 1e-6).m_Success);
}

}  // namespace
}  // namespace geom
