/*
 * Compares point and arc searches with slow scans of plain lists, and checks merging, clustering,
 * snapping and splitting on small cases worked by hand. Random points come from fixed seeds, so a
 * failure repeats from run to run. They have whole coordinates, which makes duplicates and equal
 * distances frequent. The random tests therefore settle which of several equally good answers is
 * returned, and not just how far away it is.
 */
#include "math/geometry/PointSet.h"

#include <gtest/gtest.h>

#include <random>

#include "math/geometry/Polygon.h"
#include "math/geometry/test/Print.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using Points = std::vector<Point>;

Points MakePoints_F(size_t count, int size, unsigned seed) {
    std::mt19937 random(seed);
    std::uniform_int_distribution<int> place(0, size);
    Points points;
    for (size_t i = 0; i < count; ++i) {
        // Drawn in a statement of its own, because the order in which function arguments are
        // evaluated is unspecified. With both draws inside emplace_back, x and y could swap
        // between compilers and the seed would no longer fix the points.
        const double x = place(random);
        points.emplace_back(x, place(random));
    }
    return points;
}

Points GetValues_F(const PointTree& tree) { return {tree.begin(), tree.end()}; }

Box GetBBox_F(const Points& points) {
    Box box;
    for (const Point& p : points) box |= p;
    return box;
}

// Changes a tree at random places and, in about one round of twenty, compares its box and its
// filtered walks with a flat copy of its values.
TEST(RangeAvlTree, SearchesWhileItChanges) {
    const Points points = MakePoints_F(2000, 100, 1);
    std::mt19937 random(2);
    const auto pick = [&random](int count) { return std::uniform_int_distribution<int>(0, count - 1)(random); };
    PointTree tree;
    EXPECT_TRUE(tree.GetBBox().IsEmpty() && tree.begin({base::k_SkipOutside, k_BigBox}) == tree.end());
    for (const Point& p : points) {
        EXPECT_EQ(*tree.InsertNear(p), p);
        if (pick(3) == 0) tree.Erase(tree.begin() + pick(tree.GetCount()));
        if (pick(3) == 0) {
            const auto replaced = tree.begin() + pick(tree.GetCount());
            tree.Replace(replaced, points[static_cast<size_t>(pick(2000))]);
        }
        if (pick(20) != 0) continue;

        const Points all = GetValues_F(tree);
        // Erase and Replace can take away a point on the border, so the tree's box has to shrink
        // as well as grow. The expected box is built afresh from the values.
        ASSERT_EQ(tree.GetBBox(), GetBBox_F(all));
        const Box near = p.GetBBox().GetExpanded(pick(10));
        for (const base::FilterMode mode : {base::k_SkipNone, base::k_SkipOutside, base::k_SkipInside}) {
            // For k_SkipOutside the right-hand side is true and points that meet the box are
            // wanted; for k_SkipInside it is false and the others are.
            const auto isWanted = [&](const Point& q) {
                return mode == base::k_SkipNone || near.IntersectsWith(q) == (mode == base::k_SkipOutside);
            };
            Points expected, found, back;
            std::ranges::copy_if(all, std::back_inserter(expected), isWanted);
            PointTree::Iterator i = tree.begin({mode, near});
            // The filter may let through points that are not wanted, so they are sorted out again
            // here. What must hold is that no wanted point is missed and that the order stays the
            // same.
            for (; i != tree.end(); ++i)
                if (isWanted(*i)) found.push_back(*i);
            ASSERT_EQ(found, expected);
            // The walk back starts at end(), where the loop above stopped, and relies on a step
            // before the first passing item leading to end() again. Inserting at the front
            // restores the forward order.
            for (--i; i != tree.end(); --i)
                if (isWanted(*i)) back.insert(back.begin(), *i);
            ASSERT_EQ(back, expected);
        }
    }
    // The points are in random order, so equal lists show that the tree keeps the order it is
    // given and does not sort.
    const PointTree built(points);
    EXPECT_EQ(GetValues_F(built), points);
    EXPECT_EQ(built.GetBBox(), GetBBox_F(points));
}

TEST(PointSet, FindsTheNearestInListsAndTreesAlike) {
    const Points points = MakePoints_F(400, 30, 3);  // many are equally near
    const PointTree tree = MakePointTree_G(points);
    // Queries reach 40 while the points stop at 30, so some lie outside the points' box.
    for (const Point& p : MakePoints_F(300, 40, 4))
        for (const Unit d : {0.0, 1.0, 2.5, 100.0}) {
            SuccessValue_T<Point> expected;
            // The limit is inclusive, so with d = 0 an equal point still counts. Pairs compare the
            // distance first and then the point, which gives ties one fixed winner in both the
            // list and the tree.
            for (const Point& q : points)
                if (const auto key = std::pair(p.GetDistance(q), q);
                    key.first <= d &&
                    (!expected.m_Success || key < std::pair(p.GetDistance(expected.m_Value), expected.m_Value)))
                    expected = {true, q};
            for (const SuccessValue_T<Point>& found : {p.GetNearestPoint(points, d), p.GetNearestPoint(tree, d)}) {
                EXPECT_EQ(found.m_Success, expected.m_Success);
                EXPECT_EQ(found.m_Value, expected.m_Value);
            }
            EXPECT_EQ(IntersectsWith_G(p, tree, d), expected.m_Success);
        }
    EXPECT_FALSE(Point(1, 1).GetNearestPoint(PointTree(), 5).m_Success);
}

TEST(PointSet, FindsEndsOfTheNearestArc) {
    const Arc longArc({0, 0}, {10, 0}), shortArc({4, 1}, {5, 1}), circle({20, 0}, {20, 0}, 4);
    const EdgeTree arcs = MakeEdgeTree_G({longArc, shortArc, circle});
    const struct {
        Point from;
        Unit distance;
        SuccessValue_T<Point> end;
    } cases[] = {
        {{0, 3}, 3, {true, {0, 0}}},     {{9, 0}, 6, {true, {10, 0}}},  // the nearer end of the nearest arc
        {{4.6, 0.4}, 2, {true, {5, 1}}},                                // the ends of the nearer arc are too far away
        {{4.6, 0.4}, 5, {true, {0, 0}}},                                // now they are near enough
        {{5, 1}, 0, {true, {5, 1}}},     {{30, 30}, 5, {false, {30, 30}}},
    };
    for (const auto& [from, distance, end] : cases) {
        const SuccessValue_T<Point> found = from.GetNearestArcEndPoint(arcs, distance);
        EXPECT_EQ(found.m_Success, end.m_Success);
        EXPECT_EQ(found.m_Value, end.m_Value);
    }
    EXPECT_EQ(*FindArcWithEndPoint_G(arcs, {10, 0.5}, 0.5), longArc);
    EXPECT_EQ(FindArcWithEndPoint_G(arcs, {10, 0.5}, 0), arcs.end());
}

TEST(PointSet, MergesClosePoints) {
    // The first two points become (0.5, 0), which is 1.5 from the third, so that one stays. With a
    // distance of 0 only equal points merge, and the first occurrence keeps its place.
    EXPECT_EQ(MergeClosePoints_G({{0, 0}, {1, 0}, {2, 0}}, 1), (Points{{0.5, 0}, {2, 0}}));
    EXPECT_EQ(MergeClosePoints_G({{3, 0}, {1, 0}, {3, 0}}, 0), (Points{{3, 0}, {1, 0}}));
    Points chain;
    // Neighbours are about 0.001 apart, far below the limit, so merging has to go on until the
    // merged points themselves are more than 0.01 apart.
    for (int i = 0; i < 1000; ++i) chain.emplace_back(-i * 0.001, i * 1e-5);
    const Points merged = MergeClosePoints_G(chain, 0.01);
    for (const Point& p : merged)
        for (const Point& q : merged) EXPECT_TRUE(&p == &q || p.GetDistance(q) > Unit(0.01));
}

TEST(PointSet, ClustersClosePoints) {
    const Points pair = {{0, 0}, {1, 0}};
    // A distance equal to the limit still joins. Points without a partner are dropped, unlike in
    // merging: below, (5, 5) leaves no trace.
    EXPECT_EQ(GetClosePointClusters_G(pair, 1), (Points{{0.5, 0}}));
    EXPECT_EQ(GetClosePointClusters_G(pair, 0.999), Points());
    EXPECT_EQ(GetClosePointClusters_G({}, 1), Points());
    EXPECT_EQ(GetClosePointClusters_G({{0, 0}, {9, 0}, {0, 1}, {9, 1}, {5, 5}}, 1), (Points{{0, 0.5}, {9, 0.5}}));
    EXPECT_EQ(GetClosePointClustersBetween_G(pair, {{1, 0.5}, {4, 4}}, 0.5), (Points{{1, 0.25}}));

    const Points points = MakePoints_F(200, 100, 5), others = MakePoints_F(200, 100, 6);
    std::pair<Point, Point> closest(points[0], others[0]);
    // The strict comparison keeps the first of equally close pairs in list order, and that same
    // pair is expected. Whole coordinates make the squares exact.
    for (const Point& p : points)
        for (const Point& q : others)
            if (p.GetDistanceSquareTo(q) < closest.first.GetDistanceSquareTo(closest.second)) closest = {p, q};
    EXPECT_EQ(GetClosestPair_G(points, others), closest);
    EXPECT_EQ(GetClosestPair_G(points, {}), (std::pair<Point, Point>()));
}

TEST(PointSet, SnapsAndSplitsSegments) {
    const Segment s({0, 0}, {10, 0});
    const PointTree points = MakePointTree_G({{0, 0}, {3, 0.1}, {7, -0.1}, {5, 3}, {10, 0.1}});
    EXPECT_EQ(s.SnapVerticesToPoints(points, 0.1).m_Value, Segment({0, 0}, {10, 0.1}));
    EXPECT_FALSE(Segment({5, 5}, {6, 6}).SnapVerticesToPoints(points, 0.1).m_Success);
    const auto split = s.SplitAtPointSet(points, 0.15);
    EXPECT_TRUE(split.m_Success);
    // The point (5, 3) is too far away to split at, and (0, 0) is already the start. The last
    // piece leads from the snapped point back to the original end.
    EXPECT_EQ(split.m_Value, (std::vector{Segment({0, 0}, {3, 0.1}), Segment({3, 0.1}, {7, -0.1}),
                                          Segment({7, -0.1}, {10, 0.1}), Segment({10, 0.1}, {10, 0})}));
    EXPECT_FALSE(s.SplitAtPointSet(MakePointTree_G({{0, 0}, {10, 0}}), 0.1).m_Success);
    EXPECT_TRUE(s.IntersectsWithPointTree(MakePointTree_G({{5, 0.5}}), 0.5));
    EXPECT_FALSE(s.IntersectsWithPointTree(PointTree(), 100));

    // The arc end (5, 0.1) is close to the middle of the segment but to neither vertex, so it must
    // have no effect.
    const EdgeTree arcs = MakeEdgeTree_G({Arc({10, 0.1}, {10, 5}), Arc({5, 0.1}, {5, 5})});
    EXPECT_EQ(s.SnapVerticesToArcs(arcs, 0.1).m_Value, Segment({0, 0}, {10, 0.1}));
    EXPECT_FALSE(Segment({10, 0.1}, {20, 0}).SnapVerticesToArcs(arcs, 0.1).m_Success);  // found, but not moved
}

}  // namespace
}  // namespace geom
