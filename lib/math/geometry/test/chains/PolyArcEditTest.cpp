/*
 * Cuts chains where they meet, joins loose pieces back into chains, and replaces edges by fewer
 * ones. The splitting tests use squares and a figure eight whose crossings can be worked out by
 * hand. The graph tests build a PolyArcGraph over a vector of pieces, which it changes in place,
 * and then assign vertices, close loops and join, in that order. Where shapes are random, the
 * tests check what has to survive the edit: enclosed area, parity of winding, or distance from the
 * old vertices.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "math/geometry/PolyArcGraph.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"

namespace geom {
namespace {

// Tiny beside the coordinates used here, so apart from rounding just the offsets made from it on
// purpose, such as 0.8 * k_Near, fall within it.
constexpr double k_Near = 1e-9;

PolyArc MakeChain(std::vector<Point> vertices, OpenClosed openClosed = k_Closed) {
    return PolyArc(openClosed, vertices);
}

// Runs counterclockwise from the lower left corner for a positive `size`, so the edges are bottom,
// right, top and left in that order.
PolyArc MakeSquare(double x, double y, double size) {
    return MakeChain({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}});
}

TEST(PolyArcSplit, GivesChainsTheVerticesWhereTheyMeet) {
    PolyArc eight = MakeChain({{0, 0}, {2, 2}, {2, 0}, {0, 2}});
    const PolyArc before = eight;
    EXPECT_TRUE(eight.SplitAtSelfIntersections(k_Near));
    // The first and third edge cross at (1, 1). Each gets the point as a vertex of its own, which
    // makes six vertices out of four.
    EXPECT_EQ(eight.GetVertices(), (std::vector<Point>{{0, 0}, {1, 1}, {2, 2}, {2, 0}, {1, 1}, {0, 2}}));
    EXPECT_EQ(before.GetNumEdges(), 4);  // copies keep their edges

    PolyArc square = MakeSquare(0, 0, 2), other = MakeSquare(1, 1, 2), far = MakeSquare(9, 9, 1);
    // The result tells whether anything was cut. A false result goes with an unchanged chain, as
    // the comparison below checks.
    EXPECT_FALSE(square.SplitAtSelfIntersections(k_Near));
    EXPECT_FALSE(square.SplitAtIntersectionsWith(far, k_Near));
    EXPECT_EQ(square, MakeSquare(0, 0, 2));
    // Both chains are changed, the argument as well. The squares cross at (2, 1) and (1, 2), so
    // each goes from four edges to six, and the area stays 4 because the new vertices lie on the
    // old sides.
    EXPECT_TRUE(square.SplitAtIntersectionsWith(other, k_Near));
    EXPECT_EQ(square.GetNumEdges(), 6);
    EXPECT_EQ(other.GetNumEdges(), 6);
    EXPECT_EQ(square.GetSignedArea(), Area(4));
    PolyArc again = before;
    // A chain that meets only itself is split, too.
    EXPECT_TRUE(far.SplitAtIntersectionsWith(again, k_Near));

    // Chains without area stay as they are.
    PolyArc point(k_Closed, Point(1, 1)), line(k_Closed, Segment({0, 0}, {1, 0}));
    EXPECT_FALSE(point.SplitAtSelfIntersections(k_Near) || line.SplitAtSelfIntersections(k_Near));
}

TEST(PolyArcSplit, GivesShapesTheVerticesWhereTheyMeet) {
    const auto makeSquare = [](double x, double y, double size) { return Polygon(MakeSquare(x, y, size)); };
    Polygon square = makeSquare(0, 0, 2), corner = makeSquare(1, 1, 2);
    EXPECT_TRUE(square.SplitAtIntersectionsWith(corner, k_Near));
    // Four vertices each, and two crossings that are added to both squares: 4 + 4 + 2 + 2.
    EXPECT_EQ(square.GetNumVertices() + corner.GetNumVertices(), 12);

    // Two members that the polygon crosses, one that it only surrounds, and two apart from it that cross each other.
    PolygonCollection members(std::vector<Polygon>{makeSquare(0, 0, 2), makeSquare(4, 0, 2), makeSquare(2.5, 0.8, 0.2),
                                                   makeSquare(9, 9, 2), makeSquare(10, 10, 2)});
    const PolygonCollection before = members;
    Polygon band = Polygon(MakeChain({{1, 0.5}, {5, 0.5}, {5, 1.5}, {1, 1.5}}));
    EXPECT_TRUE(members.SplitAtIntersectionsWith(band, k_Near));
    // The band spans x from 1 to 5 and y from 0.5 to 1.5. It crosses the side x = 2 of the first
    // member and the side x = 4 of the second, twice each. These four points go to the band and to
    // the members alike.
    EXPECT_EQ(band.GetNumVertices(), 8);
    EXPECT_EQ(members.GetNumVertices(), before.GetNumVertices() + 4);
    // From the third member on nothing may change. The last two cross each other, but a collection
    // is cut just where it meets the other shape.
    EXPECT_TRUE(
        std::equal(members.GetPolygons().begin() + 2, members.GetPolygons().end(), before.GetPolygons().begin() + 2));
    Polygon far = makeSquare(20, 20, 1);
    EXPECT_FALSE(members.SplitAtIntersectionsWith(far, k_Near));

    PolygonWithHoles plate(makeSquare(0, 0, 10), PolygonCollection(makeSquare(4, 4, 2))), plug(makeSquare(4.5, 4.5, 1)),
        bar(makeSquare(5, 5, 2));
    // The plug spans 4.5 to 5.5 within the hole from 4 to 6, so it touches no contour.
    EXPECT_FALSE(plate.SplitAtIntersectionsWith(plug, k_Near));
    EXPECT_TRUE(plate.SplitAtIntersectionsWith(bar, k_Near));
    // The bar starts inside the hole and crosses its contour at (6, 5) and (5, 6). The hole gains
    // those two vertices, while the outer contour keeps its four.
    EXPECT_EQ(plate.GetHoles().GetNumVertices(), 6);
    EXPECT_EQ(plate.GetPolygon().GetNumVertices(), 4);
    // `plates` starts from the plate as already cut by the bar, hence the comparison with its
    // current count. The new square crosses the side x = 10 at y = 5 and y = 7.
    PolygonWithHolesCollection plates(plate), bars(makeSquare(9, 5, 2));
    EXPECT_TRUE(plates.SplitAtIntersectionsWith(bars, k_Near));
    EXPECT_EQ(plates.GetNumVertices(), plate.GetNumVertices() + 2);
    EXPECT_EQ(bars.GetNumVertices(), 6);
}

TEST(PolyArcSplit, CutsChainsIntoOpenPieces) {
    const PolyArc eight = MakeChain({{0, 0}, {2, 2}, {2, 0}, {0, 2}}), square = MakeSquare(0, 0, 2);
    std::vector<PolyArc> pieces, others;
    EXPECT_TRUE(eight.SplitIntoPieces(k_Near, pieces));
    ASSERT_EQ(pieces.size(), 3u);  // the loop with the first vertex is cut there, too
    EXPECT_EQ(pieces[1].GetVertices(), (std::vector<Point>{{1, 1}, {2, 2}, {2, 0}, {1, 1}}));
    // Pieces are appended to what the vector holds, and a chain that needs no cut is appended
    // whole. A caller that collects from several chains thus loses none, whatever the result.
    EXPECT_FALSE(square.SplitIntoPieces(k_Near, pieces));
    EXPECT_EQ(pieces.back(), square);
    pieces.clear();
    EXPECT_TRUE(square.SplitIntoPiecesWith(MakeSquare(1, 1, 2), k_Near, pieces, others));
    // The cuts at (2, 1) and (1, 2) would leave two pieces of a closed chain. The cut at its first
    // vertex makes the third.
    EXPECT_EQ(pieces.size(), 3u);
    EXPECT_EQ(others.size(), 3u);
    const PolyArc stroke = MakeChain({{0, 0}, {1, 1}}, k_Open);
    EXPECT_TRUE(stroke.SplitIntoPiecesWith(stroke + Vector(1, 1), k_Near, pieces, others));  // end to end
    // The figure eight crosses itself, yet it comes back whole, since this call looks for contacts
    // with the other chain. SplitAtIntersectionsWith() differs: above, it also cuts a chain that
    // meets only itself.
    EXPECT_FALSE(eight.SplitIntoPiecesWith(stroke + Vector(5, 0), k_Near, pieces, others));
    EXPECT_EQ(pieces.back(), eight);

    PolyArc::SplitPoints cuts;
    // The points of one edge may come in any order, and one of them may be the start of the edge.
    // Splitting the edges at (0, 0) adds no vertex there, so the square gets five vertices and not
    // six.
    cuts[square.begin()] = {{1, 0}, {0, 0}};
    EXPECT_EQ(square.SplitEdgesAt(cuts).GetVertices(), (std::vector<Point>{{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 2}}));
    pieces.clear();
    square.SplitIntoPiecesAt(cuts, pieces);
    ASSERT_EQ(pieces.size(), 2u);
    // The second piece runs from the cut at (1, 0) round to the first vertex and ends there.
    EXPECT_EQ(pieces[1].GetVertices(), (std::vector<Point>{{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}));

    // The crossing is reported once, although two edges pass through it.
    EXPECT_EQ(eight.GetSelfIntersectionPoints(k_Near), (std::vector<Point>{{1, 1}}));
    // The square runs through (2, 1) first, yet (1, 2) is expected first, so the order of the
    // points is not the order along the chain.
    EXPECT_EQ(square.GetIntersectionPointsWith(MakeSquare(1, 1, 2), k_Near), (std::vector<Point>{{1, 2}, {2, 1}}));
}

TEST(PolyArcGraph, JoinsPiecesIntoChains) {
    // Within the tolerance on one axis. An end that is off by this much on both axes is 1.13 times
    // the tolerance away in a straight line, and the cases below still expect it to join.
    constexpr double k_Short = 0.8 * k_Near;
    // Where more than two ends meet, just two of them can be joined. The star therefore leaves a
    // chain of two edges and a single edge, and the two squares side by side leave one closed
    // square and an open rest.
    const struct {
        const char* name;
        std::vector<std::vector<Point>> pieces;
        std::vector<std::pair<OpenClosed, int>> joined;  // kind and number of edges of each chain that is left
    } cases[] = {
        {"two that follow each other", {{{0, 0}, {1, 0}}, {{2, 1}, {1, 0}}}, {{k_Open, 2}}},
        {"a triangle", {{{0, 0}, {2, 0}}, {{1, 1}, {0, 0}}, {{2, 0}, {1, 1}}}, {{k_Closed, 3}}},
        {"there and back", {{{0, 0}, {1, 1}, {2, 0}}, {{2, 0}, {0, 0}}}, {{k_Closed, 3}}},
        {"ends that meet", {{{0, 0}, {1, 1}, {2, 0}, {0, 0}}}, {{k_Closed, 3}}},
        {"ends that hardly meet", {{{0, 0}, {1, 1}, {2, 0}, {k_Short, k_Short}}}, {{k_Closed, 3}}},
        {"a star", {{{0, 0}, {1, 0}}, {{0, 0}, {-1, 0}}, {{0, 0}, {0, 1}}}, {{k_Open, 2}, {k_Open, 1}}},
        {"two squares side by side",
         {{{1, 0}, {1, 1}}, {{1, 1}, {0, 1}, {0, 0}, {1, 0}}, {{1, 0}, {2, 0}, {2, 1}, {1, 1}}},
         {{k_Closed, 4}, {k_Open, 3}}},
        {"a loop with a tail",
         {{{5, 0}, {1, 0}}, {{1, 0}, {0, 1}}, {{0, 1}, {0, -1}}, {{0, -1}, {1, 0}}},
         {{k_Open, 1}, {k_Closed, 3}}},
        {"a point and a piece", {{{0, 0}, {0, 0}}, {{0, 0}, {1, 0}}}, {{k_Open, 1}, {k_Open, 1}}},
        {"a square whose slanting corner is a point within the tolerance",
         {{{0, 0}, {1, 0}, {1, 1 - k_Short}}, {{1, 1 - k_Short}, {1 - k_Short, 1}}, {{1 - k_Short, 1}, {0, 1}, {0, 0}}},
         {{k_Closed, 4}, {k_Open, 1}}},
        {"a square whose corners are off on both axes",
         {{{0, 0}, {1, 0}},
          {{1 + k_Short, k_Short}, {1, 1}},
          {{1 + k_Short, 1 - k_Short}, {0, 1}},
          {{-k_Short, 1 + k_Short}, {k_Short, k_Short}}},
         {{k_Closed, 4}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        for (const bool useHint : {true, false}) {
            // Made anew for each run because the graph empties and extends the pieces it is given.
            std::vector<PolyArc> pieces;
            for (const std::vector<Point>& vertices : c.pieces) pieces.push_back(MakeChain(vertices, k_Open));
            // Starts as true, so the check below fails if the constructor leaves the flag alone.
            // The cases with a single piece are those whose ends meet, and with `closeFirst` these
            // are closed on construction.
            bool closedAny = true;
            PolyArcGraph graph(pieces, k_Near, /*closeFirst=*/true, closedAny);
            EXPECT_EQ(closedAny, c.pieces.size() == 1);
            // Without the hint the call has to return false; with the hint either answer passes.
            // The joined chains must be the same both times.
            EXPECT_TRUE(!graph.AssignVertices(useHint) || useHint);
            // Loops are closed before anything is joined. In the case of the loop with a tail,
            // joining first could run the tail into the loop and leave no closed chain.
            graph.CloseLoops();
            graph.JoinAtVertices();
            std::vector<std::pair<OpenClosed, int>> joined;
            for (const PolyArc& piece : pieces)
                if (!piece.empty()) joined.emplace_back(piece.GetOpenClosed(), piece.GetNumEdges());
            EXPECT_EQ(joined, c.joined);
        }
    }
}

TEST(PolyArcGraph, JoinsCurvesOfChordsAsShortAsTheTolerance) {
    RandomShapes random(2);
    constexpr double k_Tolerance = 0.01;
    for (int round = 0; round < 20; ++round) {
        std::vector<Point> vertices;
        // Steps lie between 0.005 and 0.015 on a circle of radius 1, so some chords are shorter
        // than the tolerance of 0.01 and others longer. Stopping at 6.26, short of a full turn,
        // keeps the last vertex from passing the first.
        for (double angle = 0; angle < 6.26; angle += random.GetDouble(0.5, 1.5) * k_Tolerance)
            vertices.push_back(Point() + Vector(Azimuth(k_Radians, angle), 1));
        std::vector<PolyArc> chords, joined;
        for (size_t i = 0; i < vertices.size(); ++i)
            chords.push_back(MakeChain({vertices[i], vertices[(i + 1) % vertices.size()]}, k_Open));
        // Neighbours in the vector are no longer neighbours on the circle, so joining has to go by
        // position.
        std::shuffle(chords.begin(), chords.end(), std::mt19937(1));
        SplitAndJoinPolyArcs_G(chords, k_Tolerance, joined);
        double area = 0;
        // Chains may come out in either direction, so the areas are added without their signs. The
        // polygon of all chords misses the area of the circle by roughly 1e-4 at most, and the
        // larger tolerance of the check allows for short chords that get lost.
        for (const PolyArc& chain : joined)
            if (chain.GetOpenClosed() == k_Closed) area += chain.GetSignedArea().GetAbs().ToDouble();
        EXPECT_NEAR(area, 3.14159, 0.01);
    }
}

TEST(PolyArcGraph, LeavesRingsOpenWhenAsked) {
    const PolyArc ring = MakeChain({{0, 0}, {1, 1}, {2, 0}, {0, 0}}, k_Open), apart = ring + Vector(9, 0);
    std::vector<PolyArc> pieces = {MakeChain({{-1, 0}, {0, 0}}, k_Open), ring, apart};
    bool closedAny = true;
    PolyArcGraph graph(pieces, k_Near, /*closeFirst=*/false, closedAny);
    EXPECT_TRUE(graph.AssignVertices(/*useHint=*/true));
    // The calls run from left to right, and joining would be skipped if CloseLoops() returned
    // true. JoinAtVertices() returns false although the tail and the ring do get joined, so its
    // result does not tell whether pieces were joined.
    EXPECT_FALSE(closedAny || graph.CloseLoops() || graph.JoinAtVertices());
    // One edge of the tail and three of the ring. The ring took part as an open piece because
    // `closeFirst` was false.
    EXPECT_EQ(pieces[0].GetNumEdges(), 4);
    EXPECT_TRUE(pieces[2] == apart && pieces[2].GetOpenClosed() == k_Open);
}

TEST(PolyArcGraph, GivesBackClosedChains) {
    RandomShapes random(1);
    for (int i = 0; i < 300 && !testing::Test::HasFailure(); ++i) {
        const std::vector<PolyArc> loops = random.MakeLoops(random.GetInt(1, 6), i % 2);
        std::vector<PolyArc> joined;
        SplitAndJoinPolyArcs_G(loops, k_Near, joined);
        Box box;
        for (const PolyArc& loop : loops) box = box | loop.GetBBox();
        for (const PolyArc& loop : joined) {
            const std::vector<Arc> edges(loop.GetEdges().begin(), loop.GetEdges().end());
            // An empty chain may remain among the results. Any other must be closed, with each
            // edge starting where the one before it ends.
            EXPECT_TRUE(edges.empty() || (loop.GetOpenClosed() == k_Closed && IsPolyArcSequence_G(edges, k_Closed)));
        }
        // Loops may run the other way now, so only the parity of the winding number stays.
        const auto isOdd = [](const std::vector<PolyArc>& chains, Point p) {
            int winding = 0;
            for (const PolyArc& chain : chains) winding += chain.GetWinding(p);
            // Compared with 0 and not with 1, because the remainder of a negative number is
            // negative: -3 % 2 is -1.
            return winding % 2 != 0;
        };
        for (int k = 0; k < 20; ++k) {
            const Point p{random.GetDouble(box.GetMinX(), box.GetMaxX()),
                          random.GetDouble(box.GetMinY(), box.GetMaxY())};
            EXPECT_EQ(isOdd(joined, p), isOdd(loops, p)) << testing::PrintToString(p);
        }
    }
    std::vector<PolyArc> joined;
    // Nothing to split or join gives false, but a chain that needs no work still reaches the
    // output, as the next lines show.
    EXPECT_FALSE(SplitAndJoinPolyArcs_G({}, k_Near, joined));
    EXPECT_FALSE(SplitAndJoinPolyArcs_G({MakeSquare(0, 0, 1)}, k_Near, joined));
    EXPECT_EQ(joined, std::vector{MakeSquare(0, 0, 1)});
}

TEST(PolyArcMerge, JoinsEdgesThatOneArcCanReplace) {
    const PolyArc line = MakeChain({{0, 0}, {1, 0}, {1.001, 0}}, k_Open);
    // The last edge is 0.001 long, below the limit of 0.01, and goes into its neighbour. With the
    // limit of 0.0001 in the next check no edge is short enough.
    EXPECT_EQ(line.MergeShortEdges(0.01, 1e-6, 1e-6).m_Value, MakeChain({{0, 0}, {1.001, 0}}, k_Open));
    EXPECT_FALSE(line.MergeShortEdges(0.0001, 1e-6, 1e-6).m_Success);
    EXPECT_TRUE(MakeChain({{0, 0}, {1, 0}}, k_Open).MergeShortEdges(1, 1e-6, 1e-6).m_Success);
    // MergeEdges() takes no limit on length, so the long edge and the short one become one as
    // well.
    EXPECT_EQ(line.MergeEdges(1e-6).m_Value.GetNumEdges(), 1);
    EXPECT_FALSE(MakeSquare(0, 0, 1).MergeEdges(1e-6).m_Success);
    // Only the edges beside the closing vertex can be joined.
    EXPECT_EQ(MakeChain({{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}).MergeEdges(1e-6).m_Value.GetNumEdges(), 4);

    const Circumference circle({0, 0}, 1);
    const auto makeArc = [&](double from, double to, CwCcw direction = k_CCW) {
        return MakeArcOnCircumference_G(circle, Azimuth(k_Degrees, from), Azimuth(k_Degrees, to), direction);
    };
    // The straight line between the ends of the matching arc. Over 2 degrees it strays from the
    // unit circle by 1.5e-4, over 20 degrees by 0.015. The 1e-3 given to JoinWith() below lies
    // between the two, which is why the short chords join and the long one does not.
    const auto makeChord = [&](double from, double to) {
        return Arc(makeArc(from, to).GetStart(), makeArc(from, to).GetEnd());
    };
    // Pairs that would turn back, or whose union would reach a full circle or more, must stay
    // apart. In the case with another centre the second arc also has radius 1 and starts where the
    // first ends, but its centre is (-1, 1), so equal radii are not enough.
    const struct {
        const char* name;
        Arc arc, next;
        bool isJoined;
        Arc joined;
    } cases[] = {
        {"straight on", Arc({0, 0}, {1, 0}), Arc({1, 0}, {3, 0}), true, Arc({0, 0}, {3, 0})},
        {"back again", Arc({0, 0}, {3, 0}), Arc({3, 0}, {1, 0}), false, {}},
        {"a corner", Arc({0, 0}, {1, 0}), Arc({1, 0}, {1, 1}), false, {}},
        {"one circle", makeArc(0, 100), makeArc(100, 220), true, makeArc(0, 220)},
        {"one circle, back", makeArc(0, 100), makeArc(100, 20, k_CW), false, {}},
        {"a short chord before", makeChord(-2, 0), makeArc(0, 100), true, makeArc(-2, 100)},
        {"a short chord after", makeArc(0, 100), makeChord(100, 102), true, makeArc(0, 102)},
        {"a short chord back", makeArc(0, 100), makeChord(100, 98), false, {}},
        {"a long chord", makeArc(0, 100), makeChord(100, 120), false, {}},
        {"a full circle", Arc({1, 2}, {2, 2}, 0.5), Arc({2, 2}, {2, 2}, 1), false, {}},
        {"a full circle after a chord", makeChord(-2, 0), MakeFullCircleArc_G({{0, 0}, 1}, {}, k_CCW), false, {}},
        {"the long way round another centre", makeArc(0, 90), Arc({0, 1}, {-1, 0}, -1 - std::sqrt(0.5)), false, {}},
        {"apart", Arc({0, 0}, {1, 0}), Arc({1.1, 0}, {3, 0}), false, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const SuccessValue_T<Arc> joined = c.arc.JoinWith(c.next, 1e-3, 1e-6);
        EXPECT_EQ(joined.m_Success, c.isJoined);
        // The value is looked at just where joining is expected; after a refusal its content is
        // left open.
        EXPECT_TRUE(!c.isJoined || joined.m_Value.IsEqualTo(c.joined, k_Near))
            << testing::PrintToString(joined.m_Value);
    }
}

TEST(PolyArcSimplify, ReplacesRunsByChords) {
    const PolyArc zigzag = MakeChain({{0, 0}, {1, 0.01}, {2, -0.01}, {3, 0.01}, {4, 0}}, k_Open);
    const PolyArc spike = MakeChain({{0, 0}, {2, 0}, {2, 2}, {1, 2}, {1, 3}, {1, 2}, {0, 2}});
    // The third number is the height of the bow. Those of 0.005 are within the accuracy of 0.02
    // and count as flat, the one of 0.5 has to stay. The last two edges become one, which leaves
    // three.
    const PolyArc bows(k_Open, std::vector{Arc({0, 0}, {1, 0}, 0.005), Arc({1, 0}, {2, 0}, 0.5),
                                           Arc({2, 0}, {3, 0}, -0.005), Arc({3, 0}, {4, 0})});
    // A chord from the first vertex to the last would miss the far end at x = 10 by 5. The chain
    // therefore keeps both edges unless merging is asked for.
    const PolyArc wayBack = MakeChain({{0, 0}, {10, 0}, {5, 0}}, k_Open);
    const PolyArc fromMiddle = MakeChain({{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}});
    // Protecting the third edge leaves it in place with one chord before it and one after it,
    // three edges in all. A protected arc need not be an edge: the one from 0.5 to 0.9 in the
    // table just lies on the closing edge of its chain and still keeps the start vertex.
    const Arc shield = zigzag.GetEdges()[2], elsewhere({0, 9}, {9, 9});
    const struct {
        const char* name;
        PolyArc chain;
        std::vector<Arc> protectedArcs;
        bool merge;
        bool isChanged;
        int edges;
    } cases[] = {
        {"a zigzag", zigzag, {}, false, true, 1},
        {"a zigzag with a protected edge", zigzag, {shield}, false, true, 3},
        {"a zigzag far from it", zigzag, {elsewhere}, false, true, 1},
        {"nothing to do", MakeSquare(0, 0, 1), {}, true, false, 4},
        {"a start on a side", fromMiddle, {}, false, true, 4},
        {"a protected start on a side", fromMiddle, {Arc({0.5, 0}, {0.9, 0})}, false, false, 5},
        {"a spike", spike, {}, false, false, 7},
        {"a spike to merge", spike, {}, true, true, 5},
        {"a spike at the start",
         MakeChain({{2, 0}, {3, 0}, {1, 0}, {1, 2}, {0, 2}, {0, 0}, {0.5, 0}}),
         {},
         true,
         true,
         4},
        {"an open way that turns back", wayBack, {}, false, false, 2},
        {"an open way that turns back, to merge", wayBack, {}, true, true, 1},
        // The line from the last vertex to the third passes the first within the accuracy, but not the second.
        {"a start beside a run",
         MakeChain({{0, -0.019}, {1, 0.009}, {2, 0}, {2, 2}, {-2, 2}, {-2, -0.07}}),
         {},
         false,
         true,
         5},
        {"flat bows round a high one", bows, {}, false, true, 3},
        {"smaller than the accuracy", MakeSquare(3, 3, 0.01), {}, false, true, 1},
        {"nothing", PolyArc(k_Closed), {}, true, true, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const SuccessValue_T<PolyArc> simple = c.chain.Simplify(0.02, c.protectedArcs, 1e-3, c.merge);
        EXPECT_EQ(simple.m_Success, c.isChanged);
        EXPECT_EQ(simple.m_Value.GetNumEdges(), c.edges) << testing::PrintToString(simple.m_Value.GetVertices());
        // A chain that needs no change comes back with the very same store, not with an equal
        // copy.
        EXPECT_TRUE(c.isChanged || simple.m_Value.GetStore() == c.chain.GetStore());
    }
    EXPECT_EQ(zigzag.Simplify(0.02, {}, 0, false).m_Value, MakeChain({{0, 0}, {4, 0}}, k_Open));

    // Every dropped vertex lies within the accuracy of the new chain.
    RandomShapes random(1);
    std::vector<Point> vertices;
    // The noise is a third of the accuracy used below, which leaves room for chords that follow
    // the sine itself.
    for (int i = 0; i < 2000; ++i) vertices.emplace_back(i * 0.01, std::sin(i * 0.01) + random.GetDouble(-0.01, 0.01));
    const PolyArc wave = MakeChain(vertices, k_Open), simple = wave.Simplify(0.03, {}, 0, false).m_Value;
    EXPECT_LT(simple.GetNumEdges(), 100);
    for (const Point& vertex : vertices) EXPECT_LE(simple.GetDistance(vertex), 0.03);
}

}  // namespace
}  // namespace geom
