/*
 * Tests how arcs, polygons and lists of arcs are drawn to nearby points and arcs within a
 * tolerance, and how edges are cut at points. Results are compared exactly, because the aim of
 * snapping is that neighbours share identical coordinates and heights afterwards. The tests go
 * from single arcs through lists to whole plates, where a moved edge must take its neighbours
 * along. Most also check the flag that reports a change, and what comes back when nothing lies in
 * reach.
 */
#include "math/geometry/ArcSnap.h"

#include <gtest/gtest.h>

#include "math/geometry/Circle.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/test/Print.h"

namespace geom {
namespace {

using Arcs = std::vector<Arc>;

// The two points are 4 apart, far more than any tolerance used with them, so the ends of an arc
// between them can't be drawn together.
const Point k_A(0, 0), k_B(4, 0);

TEST(ArcSnap, KeepsTheShapeOfAnArcWhoseEndsMove) {
    // About 0.07 from k_B, so within the tolerance of 0.1. An end that moves here keeps the height
    // of its arc, and a full circle moves both ends at once.
    const Point near(4.05, 0.05);
    const struct {
        Arc arc, snapped;
    } cases[] = {
        {Arc(k_A, k_B), Arc(k_A, near)},
        {Arc(k_A, k_B, 1), Arc(k_A, near, 1)},
        {Arc(k_B, k_B, -2), Arc(k_B, k_B, -2).GetWithEnds(near, near)},
        {Arc({9, 9}, k_A, 1), Arc({9, 9}, k_A, 1)},
    };
    for (const auto& [arc, snapped] : cases) {
        bool moved = false;
        EXPECT_EQ(arc.SnapVerticesToPoint(near, 0.1, &moved), snapped);
        EXPECT_EQ(moved, snapped != arc);
        EXPECT_EQ(arc.SnapVerticesToPoints({near}, 0.1, &moved), snapped);
        EXPECT_EQ(moved, snapped != arc);
        EXPECT_EQ(arc.SnapVerticesToPoints(MakePointTree_G({near}), 0.1).m_Value, snapped);
        // The nearest place to k_B on this edge is its start, so snapping to the edge gives the
        // same result as snapping to the point.
        EXPECT_EQ(arc.SnapVerticesToArcs(MakeEdgeTree_G({Arc(near, {9, 0})}), 0.1).m_Value, snapped);
    }
    const Arc gap({0, 0}, {0, 0.05}, 2);  // nearly closed
    EXPECT_TRUE(gap.SnapVerticesToPoint({0, 0}, 0.1).IsFullCircle());
    // Here the radius is kept and not the height. The arc has a height of 2 but a radius of about
    // 1.00016, so a circle with a diameter of 2 would fail.
    EXPECT_NEAR(gap.SnapVerticesToPoint({0, 0}, 0.1).GetRadius().ToDouble(), gap.GetRadius().ToDouble(), 1e-9);
}

TEST(ArcSnap, TakesEqualArcsWhicheverWayTheyRun) {
    const Arc arc(k_A, k_B, 1), same(k_A, k_B, 1.01), back(k_B, k_A, -1.01), beside({0, 0.01}, k_B, 1.01);
    for (const Arc& other : {same, back, beside}) {
        const EdgeTree tree = MakeEdgeTree_G({Arc({0, 3}, {4, 3}), other});
        // The arc takes over the shape of the other one but keeps its own direction, so an
        // opposite arc is expected reversed.
        const Arc expected = other == back ? back.GetReversed() : other;
        EXPECT_TRUE(arc.SnapToArcs(tree, 0.1).m_Success);
        EXPECT_EQ(arc.SnapToArcs(tree, 0.1).m_Value, expected);
        EXPECT_FALSE(arc.SnapToArcs(tree, 0.001).m_Success);
        // This variant needs the same ends in the same order. It refuses the opposite arc as well
        // as the one whose start is 0.01 away, and then returns the arc as it was.
        EXPECT_EQ(arc.SnapEdgeToArcs(tree, 0.1).m_Success, other == same);
        EXPECT_EQ(arc.SnapEdgeToArcs(tree, 0.1).m_Value, other == same ? same : arc);
    }
    const Arc circle(k_A, k_A, 2);
    EXPECT_EQ(circle.SnapEdgeToArcs(MakeEdgeTree_G({circle.GetReversed()}), 0.1).m_Value, circle);
}

TEST(ArcSnap, GivesCoincidentArcsOneHeight) {
    // The first arc sets the height, and an arc that runs the other way takes it with the opposite
    // sign: -1.000001 becomes -1. A difference of 0.1 exceeds the tolerance and stays.
    const struct {
        Arcs arcs, snapped;
    } cases[] = {
        {{Arc(k_A, k_B, 1), Arc(k_B, k_A, -1.000001)}, {Arc(k_A, k_B, 1), Arc(k_B, k_A, -1)}},
        {{Arc(k_A, k_B, 1), Arc(k_B, k_A, -1)}, {Arc(k_A, k_B, 1), Arc(k_B, k_A, -1)}},
        {{Arc(k_A, k_B, 1), Arc(k_A, k_B, 1.0005), Arc(k_A, k_B, 1.0004)}, Arcs(3, Arc(k_A, k_B, 1))},
        {{Arc(k_A, k_B, 1), Arc(k_A, k_B, 1.1)}, {Arc(k_A, k_B, 1), Arc(k_A, k_B, 1.1)}},
        // Circles on different sides of their common start must not snap to each other.
        {{Arc(k_A, k_A, 1), Arc(k_A, k_A, 1, Azimuth(k_Degrees, 180))},
         {Arc(k_A, k_A, 1), Arc(k_A, k_A, 1, Azimuth(k_Degrees, 180))}},
    };
    for (const auto& [arcs, snapped] : cases) {
        bool changed = false;
        EXPECT_EQ(SnapArcs_G(arcs, 0.001, &changed), snapped);
        EXPECT_EQ(changed, snapped != arcs);
        // The last arc snapped to the first alone must give the same as in the whole list.
        EXPECT_EQ(arcs.back().SnapHeightToArcs({arcs.front()}, 0.001, &changed), snapped.back());
        EXPECT_EQ(SnapHeightsToArcs_G({arcs.back()}, {arcs.front()}, 0.001), Arcs{snapped.back()});
    }
}

TEST(ArcSnap, MovesEndsOfListsTogether) {
    const Arcs arcs = {Arc(k_A, k_B, 1), Arc({4, 0.2}, {4, 3}), Arc({8, 8}, {9, 9})};
    bool changed = false;
    // The ends at (4, 0) and (4, 0.2) are exactly the tolerance apart, and within a list both move
    // to the point halfway.
    const Point middle(4, 0.1);
    EXPECT_EQ(SnapArcs_G(arcs, 0.2, &changed), (Arcs{Arc(k_A, middle, 1), Arc(middle, {4, 3}), arcs[2]}));
    EXPECT_TRUE(changed);

    Arcs one = {arcs[0]}, other = {arcs[1], arcs[2]};
    SnapArcSets_G(one, other, 0.2, &changed);
    EXPECT_EQ(one, Arcs{Arc(k_A, middle, 1)});
    EXPECT_EQ(other, (Arcs{Arc(middle, {4, 3}), arcs[2]}));
    EXPECT_TRUE(changed);
    SnapArcSets_G(one, other, 0.2, &changed);
    // The flag was true before this call, so it must be set back when nothing moves.
    EXPECT_FALSE(changed);

    // With a separate target list only the first list moves, so its end goes all the way to (4,
    // 0.2).
    EXPECT_EQ(SnapArcsToArcs_G({arcs[0]}, {arcs[1]}, 0.2), Arcs{Arc(k_A, {4, 0.2}, 1)});
    EXPECT_EQ(SnapArcEndsToPoints_G(arcs, {}, 0.2, &changed), arcs);
    EXPECT_FALSE(changed);
    // In a pair the first arc stays, and the second one comes to it.
    EXPECT_EQ(SnapArcPairEnds_G({arcs[0], arcs[1]}, 0.2), std::pair(arcs[0], Arc(k_B, {4, 3})));
}

// Two plates side by side, the left one with a hole. Their common side bulges, and the right plate is a little off.
TEST(ArcSnap, MakesNeighboursShareTheirEdges) {
    const Polygon left({Arc({0, 0}, {4, 0}), Arc({4, 0}, {4, 4}, -1), Arc({4, 4}, {0, 4}), Arc({0, 4}, {0, 0})}),
        right({Arc({4.001, 0}, {8, 0}), Arc({8, 0}, {8, 4}), Arc({8, 4}, {4, 4.001}),
               Arc({4, 4.001}, {4.001, 0}, 1.001)});
    const PolygonWithHolesCollection plates(std::vector<PolygonWithHoles>{
        PolygonWithHoles(left, PolygonCollection(Polygon(Box(1, 1, 2, 2), 0))), PolygonWithHoles(right)});
    const auto merged = plates.MergeCoincidentEdges(0.01);
    EXPECT_TRUE(merged.m_Success);
    EXPECT_EQ(merged.m_Value.GetPolygonsWithHoles()[0], plates.GetPolygonsWithHoles()[0]);
    const Polygon& moved = merged.m_Value.GetPolygonsWithHoles()[1].GetPolygon();
    // The fourth edge of the right plate takes over the ends and the height of its neighbour,
    // 1.001 becoming 1, but runs the other way round.
    EXPECT_EQ(moved.GetEdges()[3], left.GetEdges()[1].GetReversed());
    // The edges before and after the shared one must have followed it, or the outline would be
    // torn open.
    EXPECT_TRUE(IsPolyArcSequence_G({moved.GetEdges().begin(), moved.GetEdges().end()}, k_Closed));
    // A second pass finds nothing left to do.
    EXPECT_FALSE(merged.m_Value.MergeCoincidentEdges(0.01).m_Success);

    const EdgeTree edges(left.GetEdges());
    EXPECT_EQ(right.SnapToArcs(edges, 0.01).m_Value.GetFirstVertex(), Point(4, 0));
    EXPECT_TRUE(right.IntersectsWithEdgeTree(edges, 0.01));
    EXPECT_FALSE(right.IntersectsWithEdgeTree(edges, 0.0001));
    EXPECT_EQ(right.GetMoved({9, 0}).SnapToArcs(edges, 0.01).m_Success, false);
    // The point is 0.005 from the corner (1, 1) of the hole in the left plate, so holes are
    // snapped too, while the right plate stays the same.
    const auto snapped = plates.SnapVerticesToPoints(MakePointTree_G({{1, 1.005}}), 0.01);
    EXPECT_TRUE(snapped.m_Success);
    EXPECT_EQ(snapped.m_Value.GetPolygonsWithHoles()[1], plates.GetPolygonsWithHoles()[1]);
}

TEST(ArcSnap, CutsEdgesAtPoints) {
    // The straight arc is cut only at the first point, and its halves then lead through that
    // point. The second point lies on the curved arc, and the third is an end, where no cut is
    // made.
    const PointTree points = MakePointTree_G({{2, 0.01}, {2, 1}, {0, 0}});
    const Arc straight(k_A, k_B), curved(k_A, k_B, 1), circle(k_B, k_B, 2, Azimuth(k_Degrees, 180));
    EXPECT_EQ(straight.SplitAtPointSet(points, 0.1).m_Value, (Arcs{Arc(k_A, {2, 0.01}), Arc({2, 0.01}, k_B)}));
    EXPECT_EQ(curved.SplitAtPointSet(points, 0.01).m_Value.size(), 2u);
    EXPECT_FALSE(straight.SplitAtPointSet(MakePointTree_G({k_A, k_B}), 0.1).m_Success);

    // The circle is part of a chain, so its start stays where it is.
    const PolyArc chain(k_Open, Arcs{straight, circle});
    const auto split = chain.SplitEdgesAtPoints(MakePointTree_G({{2, 0}}), 0.1);
    // The point halves the straight edge and also lies on the circle, opposite its start at k_B.
    // Both edges become two, which makes 4.
    EXPECT_EQ(split.m_Value.GetNumEdges(), 4);
    EXPECT_TRUE(IsPolyArcSequence_G({split.m_Value.GetEdges().begin(), split.m_Value.GetEdges().end()}, k_Open));
    EXPECT_FALSE(chain.SplitEdgesAtPoints(PointTree(), 0.1).m_Success);
    const Polygon disc(Circumference({3, 0}, 1));
    EXPECT_EQ(disc.SplitEdgesAtPoints(MakePointTree_G({{3, 1}}), 0.1).m_Value.GetVertices(),
              (std::vector<Point>{{4, 0}, {3, 1}}));
}

}  // namespace
}  // namespace geom
