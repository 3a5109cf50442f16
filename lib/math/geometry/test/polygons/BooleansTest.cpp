/*
 * Checks the union, intersection, symmetric difference and difference of polygons with holes.
 * Random operands go through one PolyArcIntersectionGraph that answers all four operations, and
 * the results are judged by independent means: a grid of cells, identities between areas, and
 * sample points whose membership is computed from the operands. Hand-made cases then pin down
 * exact areas and counts for touching, nested, empty or nearly equal shapes. Further cases cover
 * reuse of untouched loops, failing input, clipping to boxes and operations among the members of
 * one collection. Several tables are indexed by the operation's value, so their order has to match
 * the enumeration.
 */
#include "math/geometry/Booleans.h"

#include <gtest/gtest.h>

#include <array>
#include <numbers>

#include "math/geometry/PolyArcIntersectionGraph.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using Polygons = PolygonWithHolesCollection;
using std::numbers::pi;

constexpr Unit k_Accuracy = 1e-9;
// The position of each operation equals its value. ExpectRightRegions relies on this when it fills
// its results in this order and then reads them by operation.
constexpr BooleanOperation k_Operations[] = {k_Unite, k_Intersect, k_Xor, k_Subtract};

Polygon Rectangle(double x1, double y1, double x2, double y2) { return Polygon(Box(x1, y1, x2, y2), 0); }
// The boundary is a single arc that begins and ends at the azimuth start, given in degrees. A disc
// therefore counts as one edge and one vertex, and two equal discs can differ in where that vertex
// lies.
Polygon Disc(double x, double y, double radius, double start = 0) {
    return Polygon(PolyArc(Circumference({x, y}, radius), k_CCW, Azimuth(k_Degrees, start)));
}
PolygonWithHoles Plate(const Polygon& outline, const Polygon& hole) {
    return PolygonWithHoles(outline, PolygonCollection(hole));
}

// Tells whether a point belongs to the result, given its membership in both operands. The array
// lists the answers for unite, intersect, xor and subtract, and the operation picks one. For a
// point in both operands these are true, true, false, false.
bool Holds(BooleanOperation operation, bool first, bool second) {
    return std::array{first || second, first && second, first != second, first && !second}[operation];
}

// Calls the public member function that belongs to the operation, through a table of member
// pointers in the same order as in Holds. Thus the hand-made cases exercise the whole path that
// callers use and not just the graph.
Polygons Combine(BooleanOperation operation, const Polygons& first, const Polygons& second, Unit accuracy) {
    constexpr Polygons (Polygons::*k_Members[])(Region, Unit)
        const = {&Polygons::Unite, &Polygons::Intersect, &Polygons::Xor, &Polygons::Subtract};
    return (first.*k_Members[operation])(second, accuracy);
}

// How many members cover a point. If a member has a hole that lies outside it, its own number is -1 in that hole, and
// the test fails.
int CountCover(const Polygons& polygons, Point p) {
    int count = 0;
    for (const PolygonWithHoles& member : polygons) {
        // Outline and hole windings are counted in the same sense, so a point in the outline and
        // in one hole gives 1 - 1 = 0. The sum over the members can exceed 1 when members overlap,
        // which lets callers that expect exactly 1 notice a result with overlapping members.
        int own = member.GetPolygon().GetPolyArc().GetWinding(p);
        for (const Polygon& hole : member.GetHoles()) own -= hole.GetPolyArc().GetWinding(p);
        EXPECT_TRUE(own == 0 || own == 1);
        count += own;
    }
    return count;
}

// Unions of grid cells share sides and corners, and so do their holes.
TEST(Booleans, CoverTheRightCellsOfAGrid) {
    constexpr int k_Size = 6;
    RandomShapes random(1);
    const Transformation askew = Transformation(Rotation{{}, Angle(0.7)}).Compose(Scaling{{1, 1}, 1e-4});
    for (int trial = 0; trial < 600 && !HasFailure(); ++trial) {
        // Odd trials turn the grid by 0.7 radians and shrink it by 1e-4, so that sides which
        // coincide in theory differ by rounding. Their accuracy is made finer to suit the smaller
        // shapes.
        const Transformation place = trial % 2 ? askew : Transformation();
        const Unit accuracy = trial % 2 ? 1e-12 : 1e-9;
        Polygons operands[2];
        bool cells[2][k_Size][k_Size] = {};
        for (int i = 0; i < 2; ++i) {
            for (int count = random.GetInt(4, 16); count > 0; --count) {
                // Width and height are cut at the border of the grid, so the cells marked below
                // stay within the array. With x = 5 and a drawn width of 3, right becomes 6 and
                // just column 5 is marked.
                const int x = random.GetInt(0, k_Size - 1), right = std::min(x + random.GetInt(1, 3), k_Size);
                const int y = random.GetInt(0, k_Size - 1), top = std::min(y + random.GetInt(1, 2), k_Size);
                operands[i].Add(PolygonWithHoles(Rectangle(x, y, right, top).GetTransformed(place)));
                // The last index of cells is y, so the cells of one column lie next to each other
                // in memory and a single fill covers them from y up to top.
                for (int column = x; column < right; ++column) std::fill_n(&cells[i][column][y], top - y, true);
            }
            // Two trials of four get operands with disjoint members. In the other two, overlapping
            // rectangles go into the graph as they are, and the result has to be the same region.
            if (trial % 4 < 2) operands[i] = Polygons::UniteMembers(operands[i], accuracy);
        }
        PolyArcIntersectionGraph graph(operands[0], operands[1], accuracy);
        for (const BooleanOperation operation : k_Operations) {
            const Polygons result = graph.GetResult(operation);
            int count = 0;
            for (int x = 0; x < k_Size; ++x)
                for (int y = 0; y < k_Size; ++y) {
                    const bool isIn = Holds(operation, cells[0][x][y], cells[1][x][y]);
                    // Centers of cells are half a cell away from any edge, so rounding can't
                    // decide the answer. Comparing the count with a bool also requires that
                    // exactly one member covers the cell.
                    EXPECT_EQ(CountCover(result, place.TransformPoint({x + 0.5, y + 0.5})), isIn) << trial;
                    count += isIn;
                }
            // Scaling by 1e-4 multiplies areas by 1e-8. Dividing by that gives the number of
            // covered cells again.
            EXPECT_NEAR(result.GetArea().ToDouble() / (trial % 2 ? 1e-8 : 1), count, 1e-6) << trial;
            for (const PolygonWithHoles& member : result)
                for (const Polygon& loop : member.GetBoundaries()) {
                    EXPECT_FALSE(loop.IsSelfIntersecting(accuracy)) << trial;
                    EXPECT_FALSE(loop.GetPolyArc().CanMergeEdges(accuracy)) << trial;
                }
        }
    }
}

// Compares all four results for a pair of operands with area identities and with sampled points.
// The operands may have overlapping members, but together they must have at least one edge, as the
// sampling picks from the edges. The random source is shared with the caller, so each call goes on
// with its sequence.
void ExpectRightRegions(const Polygons& first, const Polygons& second, Unit accuracy, RandomShapes& random) {
    std::vector<Arc> edges = first.GetEdges();
    std::ranges::copy(second.GetEdges(), std::back_inserter(edges));
    const Box box = first.GetBBox() | second.GetBBox();
    // The accuracy may be 0, and then the epsilon of the bounding box takes its place. Everything
    // within this distance of an edge is left undecided.
    const Unit margin = 10 * std::max(accuracy, box.GetEpsilon());
    PolyArcIntersectionGraph graph(first, second, accuracy);
    std::vector<Polygons> results;
    for (const BooleanOperation operation : k_Operations) results.push_back(graph.GetResult(operation));

    const auto area = [&](BooleanOperation operation) { return results[operation].GetArea().ToDouble(); };
    // Members are united first, because the area of overlapping members would otherwise be counted
    // twice and the identities below would fail.
    const auto areaOf = [&](const Polygons& p) { return Polygons::UniteMembers(p, accuracy).GetArea().ToDouble(); };
    // If every edge moves sideways by at most the margin, the area changes by about the total
    // length times the margin. The open PolyArc serves just to add up the lengths; its edges
    // needn't form a connected chain.
    const double error = (PolyArc(k_Open, edges).GetLength() * margin).ToDouble();
    EXPECT_NEAR(area(k_Unite) + area(k_Intersect), areaOf(first) + areaOf(second), error);
    EXPECT_NEAR(area(k_Subtract) + area(k_Intersect), areaOf(first), error);
    EXPECT_NEAR(area(k_Xor), area(k_Unite) - area(k_Intersect), error);

    for (int i = 0; i < 30; ++i) {
        // Half of the points lie close to the edges, where a wrong sliver would be.
        const Arc& edge = edges[size_t(random.GetInt(0, int(edges.size()) - 1))];
        // Directions up to 7 radians cover a bit more than the full turn of about 6.28. Odd points
        // are 3 margins off the chosen edge, even ones a twentieth of the box's smaller size.
        const Vector aside(Azimuth(k_Radians, random.GetDouble(0, 7)), i % 2 ? 3 * margin : box.GetMinSize() / 20);
        const Point p = edge.GetPointAtRelativeAngle(random.GetDouble(0, 1)) + aside;
        // The shifted point may have come close to another edge, or back to the same one when the
        // direction runs along it. There the accuracy allows either answer, so the point is
        // skipped.
        if (std::ranges::any_of(edges, [&](const Arc& each) { return each.GetDistance(p) <= margin; })) continue;
        // The cover counts of the operands turn into bools, so it doesn't matter how many of their
        // members overlap at the point. The result may cover it once at most.
        for (const BooleanOperation operation : k_Operations)
            EXPECT_EQ(CountCover(results[operation], p), Holds(operation, CountCover(first, p), CountCover(second, p)));
    }
}

TEST(Booleans, GiveTheRightRegionsOfRandomArcs) {
    // Shrinks the shapes by a thousand and moves them to about (0.3, 0.3), where coordinates are
    // large compared with the shapes and rounding weighs more.
    const Transformation onBoard = Transformation(Scaling{{}, 1e-3}).GetMoved({0.3, 0.3});
    const struct {
        const char* name;
        bool onGrid, isTurned, isOnBoard;
        double grid, nudge, accuracy;
    } k_Trials[] = {
        {"on a grid", true, false, false, 0, 0, 1e-9},
        {"turned, at the epsilon", true, true, false, 0, 0, 0},
        {"anywhere, coarse", false, false, false, 0, 0, 1e-3},
        {"shifted by the accuracy", true, false, false, 0, 2e-9, 1e-9},
        {"on a board", true, false, true, 1e-9, 0, 1e-9},
        {"on a board, fine", true, false, true, 1e-9, 0, 1e-12},
        {"turned and rounded", true, true, true, 1e-9, 0, 1e-9},
        {"turned and rounded, fine", true, true, true, 1e-9, 0, 1e-12},
    };
    AssertLog log;
    for (const auto& trial : k_Trials) {
        RandomShapes random(2);
        for (int i = 0; i < 150 && !HasFailure(); ++i) {
            SCOPED_TRACE(trial.name + (" " + std::to_string(i)));
            // One turn is drawn for both operands, so edges that lay on common lines before are
            // still meant to coincide afterwards, apart from rounding.
            const Rotation turn{{}, Angle(trial.isTurned ? random.GetDouble(0, 6) : 0)};
            const auto make = [&] {
                // Each operand gets a nudge of its own. With 2e-9 and an accuracy of 1e-9, edges
                // that would coincide end up anywhere from equal to clearly apart, on both sides
                // of the limit.
                const Vector nudge{random.GetDouble(-1, 1) * trial.nudge, random.GetDouble(-1, 1) * trial.nudge};
                const Polygons shapes = random.MakePolygons(random.GetInt(1, 4), trial.onGrid).GetRotated(turn) + nudge;
                return (trial.isOnBoard ? shapes.GetTransformed(onBoard) : shapes).SnapToGrid(trial.grid);
            };
            const Polygons first = make(), second = make();
            ExpectRightRegions(first, second, trial.accuracy, random);
        }
    }
    // No assertion may have fired in any trial, even if the regions came out right.
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

// The circles are about the accuracy apart. They share one vertex and cross somewhere behind it, too flatly to be
// noticed.
TEST(Booleans, TellRingsFromTheirSlightlyLargerCopies) {
    RandomShapes random(5);
    const Polygons ring(Plate(Disc(0, 3, 1), Disc(0, 3, 0.5)));
    // Scaling about (3, 3) moves the center (0, 3) as well. At a growth of 5e-10 the center goes
    // 1.5e-9 to the left and the outer radius grows by 5e-10, so the rightmost point shifts by
    // 1e-9 and the leftmost by 2e-9. The gap thus passes through the accuracy along the circle.
    for (double growth = -1e-9; growth < 1e-9 && !HasFailure(); growth += 1e-11)
        ExpectRightRegions(ring, ring.GetScaled(Scaling{{3, 3}, 1 + growth}), k_Accuracy, random);
}

TEST(Booleans, UniteTracksThatShareTheirEnds) {
    RandomShapes random(3);
    for (int i = 0; i < 400 && !HasFailure(); ++i) {
        SCOPED_TRACE(i);
        Polygons tracks, vias;
        std::vector<Point> ends = {{0.3, 0.29}};
        for (int count = random.GetInt(2, 10); count > 0; --count) {
            // Starting at an end that is already in use keeps all tracks connected. That is why
            // the union below must have exactly one member.
            const Point from = ends[size_t(random.GetInt(0, int(ends.size()) - 1))];
            ends.push_back(from + Vector{Azimuth(k_Degrees, 45 * random.GetInt(0, 7)), 1e-4 * random.GetInt(1, 9)});
            tracks.Add(PolygonWithHoles(Polygon(Segment(from, ends.back()), 1e-4).SnapToGrid(i % 2 ? 1e-9 : 0)));
            vias.Add(PolygonWithHoles(Disc(from.m_X, from.m_Y, 5e-5 * random.GetInt(1, 2))));
        }
        // Together with the snapping of odd rounds, this runs through all four pairs of rounding
        // and accuracy in every four rounds.
        const Unit accuracy = i % 4 < 2 ? 1e-9 : 1e-12;
        ExpectRightRegions(tracks, vias, accuracy, random);
        const Polygons copper = tracks.Unite(vias, accuracy);
        EXPECT_EQ(copper.size(), 1);
        // Uniting a finished result again must change nothing, not even the order of its members
        // or edges as far as equality sees it.
        EXPECT_EQ(Polygons::UniteMembers(copper, accuracy), copper);
    }
}

// Nothing comes near long rows of the planes' edges. Some holes are touched or crossed, and some hold an island.
TEST(Booleans, CutTracksOutOfPlanesOfShortEdges) {
    RandomShapes random(4);
    const auto makeRing = [](Point center, double radius, int edges) {
        const Circumference circle(center, radius);
        return Polygon(circle.GetApproximationPointsByCount(k_CCW, {}, false, edges)).SnapToGrid(1e-9);
    };
    for (int i = 0; i < 20 && !HasFailure(); ++i) {
        SCOPED_TRACE(i);
        const auto at = [](int x, int y) { return Point(0.3 + x * 5e-4, 0.3 + y * 5e-4); };
        PolygonWithHoles plane(makeRing(at(0, 0), 4e-3, 400));
        // The 25 holes sit at the even positions from -4 to 4, which are 1e-3 apart. With a radius
        // of 4e-4 they leave 2e-4 between neighbors, and the outermost ones reach about 3.23e-3
        // from the center, within the plane's 4e-3.
        for (int k = 0; k < 25; ++k) plane.AddHole(makeRing(at(k / 5 * 2 - 4, k % 5 * 2 - 4), 4e-4, 24));
        Polygons others;
        for (int k = 0; k < 6; ++k) {
            const int x = random.GetInt(-8, 8), y = random.GetInt(-8, 8);
            // Both steps can be 0. The segment then has no length and its polygon is a small round
            // spot, which can lie as an island within a hole.
            const int right = random.GetInt(-1, 1), up = random.GetInt(-1, 1);
            const Point from = at(x, y), to = from + Vector(right, up) * 2e-3;
            others.Add(PolygonWithHoles(Polygon(Segment(from, to), 2e-4)));
        }
        ExpectRightRegions(Polygons(plane), others, i % 2 ? 1e-9 : 1e-12, random);
    }
}

TEST(Booleans, AnswerAwkwardPairs) {
    // What a result should look like: its area and the numbers of its members, holes and edges,
    // where the edges of all outlines and holes are added up. A square frame has 4 + 4 = 8 edges.
    struct Answer {
        double area;
        int members, holes, edges;
    };
    const auto one = [](const auto& polygon) { return Polygons(polygon); };
    const Polygon square = Rectangle(0, 0, 1, 1), large = Rectangle(-1, -1, 2, 2);
    const Answer none{}, unit{1, 1, 0, 4}, disc{pi, 1, 0, 1}, frame{8, 1, 1, 8};
    // The area shared by two unit circles whose centers are 1 apart, about 1.228. The union is 2 *
    // pi minus this lens, and each crescent is pi minus it.
    const double lens = 2 * pi / 3 - std::sqrt(0.75);
    const struct {
        const char* name;
        Polygons first, second;
        Answer answers[4];  // unite, intersect, xor, subtract
    } k_Cases[] = {
        {"equal circles that start elsewhere", one(Disc(0, 0, 1)), one(Disc(0, 0, 1, 77)), {disc, disc, none, none}},
        {"circles that cross",
         one(Disc(0, 0, 1)),
         one(Disc(1, 0, 1)),
         {{2 * pi - lens, 1, 0, 2}, {lens, 1, 0, 2}, {2 * (pi - lens), 2, 0, 4}, {pi - lens, 1, 0, 2}}},
        {"circles that touch outside",
         one(Disc(0, 0, 1)),
         one(Disc(1.2, 1.6, 1)),
         {{2 * pi, 2, 0, 2}, none, {2 * pi, 2, 0, 2}, disc}},
        {"circles that touch inside",
         one(Disc(0, 0, 2)),
         one(Disc(-1, 0, 1)),
         {{4 * pi, 1, 0, 1}, disc, {3 * pi, 1, 1, 2}, {3 * pi, 1, 1, 2}}},
        {"a plate and the plug of its hole",
         one(Plate(large, square)),
         one(square),
         {{9, 1, 0, 4}, none, {9, 1, 0, 4}, frame}},
        {"nested", one(large), one(square), {{9, 1, 0, 4}, unit, frame, frame}},
        {"in a hole",
         one(square),
         one(Plate(Rectangle(-2, -2, 3, 3), large)),
         {{17, 2, 1, 12}, none, {17, 2, 1, 12}, unit}},
        {"side by side", one(square), one(Rectangle(1, 0, 2, 1)), {{2, 1, 0, 4}, none, {2, 1, 0, 4}, unit}},
        {"corner to corner", one(square), one(Rectangle(1, 1, 2, 2)), {{2, 2, 0, 8}, none, {2, 2, 0, 8}, unit}},
        {"apart", one(square), one(Rectangle(5, 0, 6, 1)), {{2, 2, 0, 8}, none, {2, 2, 0, 8}, unit}},
        {"a member that the other doesn't reach",
         Polygons(PolygonCollection({square, Rectangle(5, 0, 6, 1)})),
         one(Rectangle(0.5, 0, 1.5, 1)),
         {{2.5, 2, 0, 8}, {0.5, 1, 0, 4}, {2, 3, 0, 12}, {1.5, 2, 0, 8}}},
        {"nothing and something", {}, one(square), {unit, none, unit, none}},
        {"without area",
         one(large),
         one(Polygon(Arc({0, 0}, {5, 1}))),
         {{9, 1, 0, 4}, none, {9, 1, 0, 4}, {9, 1, 0, 4}}},
        {"moved by half the accuracy", one(square), one(square + Vector(5e-10, 0)), {unit, unit, none, none}},
        {"moved by three times the accuracy",
         one(square),
         one(square + Vector(3e-9, 0)),
         {unit, unit, {0, 2, 0, 8}, {0, 1, 0, 4}}},
    };
    for (const auto& c : k_Cases)
        for (const BooleanOperation operation : k_Operations) {
            SCOPED_TRACE(c.name + (" " + std::to_string(operation)));
            const Polygons result = Combine(operation, c.first, c.second, k_Accuracy);
            const Answer& expected = c.answers[operation];
            // The tolerance is larger than the slivers of the last case. A square moved by 3e-9
            // leaves strips of area 3e-9, which pass as 0 here, so it is the counts of members and
            // edges that prove the strips exist.
            EXPECT_NEAR(result.GetArea().ToDouble(), expected.area, 1e-8);
            EXPECT_EQ((std::array{result.size(), result.GetNumHoles(), result.GetNumVertices()}),
                      (std::array{expected.members, expected.holes, expected.edges}));
        }
}

TEST(Booleans, LeaveAloneWhatNothingCut) {
    const Polygon pad(Box(0.3, 0.3, 0.31, 0.305), 1e-3), hole = Disc(0.302, 0.302, 5e-4, 10);
    const Polygon track(Segment({0.309, 0.301}, {0.32, 0.303}), 2e-4), island = Disc(0.315, 0.305, 1e-4);
    const Polygons result = Plate(pad, hole).Unite(PolygonCollection({island, track}), 1e-12);
    ASSERT_EQ(result.size(), 2);
    const PolygonWithHoles& joined = result.GetMembers()[0];
    // Equal stores mean that an untouched loop is passed on as it is and not rebuilt. The hole
    // starts at 10 degrees, so a rebuilt circle with another start would also be noticed.
    EXPECT_EQ(joined.GetHoles().GetMembers()[0].GetPolyArc().GetStore(), hole.GetPolyArc().GetStore());
    EXPECT_EQ(result.GetMembers()[1].GetPolygon().GetPolyArc().GetStore(), island.GetPolyArc().GetStore());
    // The track cuts the pad's outline, yet the first seven edges must keep their values and
    // places. Of the track, the edge at index 2 has to appear unchanged and just once.
    EXPECT_TRUE(std::ranges::equal(joined.GetPolygon().GetEdges().first(7), pad.GetEdges().first(7)));
    EXPECT_EQ(std::ranges::count(joined.GetPolygon().GetEdges(), track.GetEdges()[2]), 1);
    EXPECT_EQ(Polygons::UniteMembers(result, 1e-12), result);
    EXPECT_EQ(result.Unite(Polygon(), 1e-12).GetStore(), result.GetStore());
}

TEST(Booleans, MakeOneArcOfItsManyPieces) {
    // The tips of many triangles touch a circle from within. Later a disc is added on the rim. It is so small that the
    // ends of the remaining arc are very close together.
    std::vector<Polygon> shapes = {Disc(0.3, 0.3, 0.01)};
    const auto at = [](double degrees, double r) { return Point(0.3, 0.3) + Vector(Azimuth(k_Degrees, degrees), r); };
    // Steps of 0.25 degrees give 1440 triangles, each with its first corner on the circle and the
    // other two at radius 0.009. The touching points may cut the circle into many pieces, but the
    // union must equal the plain disc again.
    for (double a = 0; a < 360; a += 0.25)
        shapes.emplace_back(std::vector{at(a, 0.01), at(a + 0.1, 0.009), at(a, 0.009)});
    EXPECT_EQ(Polygons::UniteMembers(shapes, k_Accuracy), Polygons(shapes[0]));
    shapes.push_back(Disc(0.3, 0.31, 1e-4));
    // Two crossing circles leave two vertices in AnswerAwkwardPairs. Here a third one is expected.
    EXPECT_EQ(Polygons::UniteMembers(shapes, k_Accuracy).GetNumVertices(), 3);
}

TEST(Booleans, NumberIslandsThatNearlyTouch) {
    // The accuracy is so coarse that the inner squares are nearer to the disc than cutting may move an edge, though
    // they don't meet it.
    const Polygons inner(PolygonCollection({Rectangle(0.9, 0, 0.97, 0.1), Rectangle(0.9, 0.1, 0.96, 0.2)}));
    const Polygons result = Disc(0, 0, 1).Subtract(inner, 5e-3);
    EXPECT_EQ(result.GetNumHoles(), 1);
    EXPECT_NEAR(result.GetArea().ToDouble(), pi - 0.013, 1e-3);
}

TEST(Booleans, LoseNothingToFeaturesOfAFewAccuracies) {
    // A hole touches its outline where a tiny cap swings across the edge before it.
    const Point tip(0.30020000133, 0.30079999978), past(0.30019999867, 0.30080000022);
    const Point left(0.30019154, 0.30074928), right(0.30058513, 0.30072433);
    const PolygonWithHoles pinched(
        Polygon(std::vector<Arc>{{right, tip, -2.3856e-4}, {tip, past, -1.35e-9}, {past, left}, {left, right}}),
        PolygonCollection(Polygon(std::vector<Point>{tip, {0.300198, 0.30076}, {0.300203, 0.30076}})));
    // The disc loses the plate but keeps what lies in the plate's hole. That part is the second
    // member, beside the large remainder.
    EXPECT_EQ(Disc(0.3, 0.3, 0.01).Subtract(pinched, 1e-9).size(), 2);

    // A track as thin as a hair ends on the rim of a disc.
    const Polygon disc(Circumference({3.2928932188134521, 3.2928932188134525}, 1));
    const Polygon hair(Segment({4, 4}, {6, 4}), 2.689442e-11);
    EXPECT_NEAR(disc.Subtract(hair, 1e-11).GetArea().ToDouble(), pi, 1e-9);
}

TEST(Booleans, ThrowForABoundaryThatIsNotClosed) {
    // The side from (0, 2) back to (0, 0) is missing. The polygon can be built like this, and the
    // error comes when it is combined.
    const Polygon open(std::vector<Arc>{Arc({0, 0}, {2, 0}), Arc({2, 0}, {2, 2}), Arc({2, 2}, {0, 2})});
    EXPECT_THROW(open.Unite(Disc(2, 2, 1), k_Accuracy), Exception);
    const Polygon lost(std::vector<Point>{{0, 0}, {NAN, 0}, {2, 2}});
    EXPECT_THROW(lost.Unite(Disc(2, 2, 1), k_Accuracy), Exception);

    // When a graph can't be filled again, nothing is left of its former operands.
    PolyArcIntersectionGraph graph(Rectangle(0, 0, 2, 2), Disc(2, 2, 1), k_Accuracy);
    // The graph was valid before this call. The two calls after it have to throw instead of
    // answering from the earlier square and disc.
    EXPECT_THROW(graph.FillFrom(lost, Polygon()), Exception);
    EXPECT_THROW(graph.GetResult(k_Unite), Exception);
    EXPECT_THROW(graph.FindVertex({0, 0}), Exception);
}

TEST(Booleans, ClipToBoxes) {
    const Polygons ring(Plate(Disc(0, 0, 2), Disc(0, 0, 1)));
    // The box contains the whole ring, so the operand itself comes back with its store.
    EXPECT_EQ(ring.Intersect(Box(-3, -3, 3, 3), k_Accuracy).GetStore(), ring.GetStore());
    // The last box lies in the hole: its corners are about 0.71 from the center, less than the
    // inner radius 1. It meets the ring's bounding box but none of its area.
    for (const Box& missing : {Box(), Box(5, 5, 6, 6), Box(-0.5, -0.5, 0.5, 0.5)})
        EXPECT_TRUE(ring.Intersect(missing, k_Accuracy).empty());
    // The ring has the area 4 * pi - pi = 3 * pi, and the expected value is a quarter of it.
    EXPECT_NEAR(ring.begin()->Intersect(Box(1, Point(0, 0)), k_Accuracy).GetArea().ToDouble(), 0.75 * pi, 1e-12);
    EXPECT_NEAR(Disc(0, 0, 2).Intersect(Box(0, -2, 2, 2), k_Accuracy).GetArea().ToDouble(), 2 * pi, 1e-12);
}

TEST(Booleans, CombineTheMembersOfOneCollection) {
    // Each square has the area 9. The pairs overlap in 4, 3 and 4, and all three in 2, so the
    // union has 27 - 11 + 2 = 18.
    const std::vector three = {Rectangle(0, 0, 3, 3), Rectangle(1, 1, 4, 4), Rectangle(2, 0, 5, 3)};
    Polygons all;
    EXPECT_EQ(PolygonCollection(three).UniteAll(k_Accuracy, all).GetArea(), 18);
    // The collection filled by the call before is passed in both places, so reading and writing
    // the same object must work.
    EXPECT_EQ(Polygons::UniteAll(all, all, k_Accuracy).size(), 1);
    EXPECT_EQ(Polygons::IntersectMembers(three, k_Accuracy).GetArea(), 2);
    // An empty member is passed over. Were it treated as an empty region, the intersection would
    // be empty too.
    EXPECT_EQ(Polygons::IntersectMembers(std::vector{three[0], Polygon()}, k_Accuracy), Polygons(three[0]));
    EXPECT_TRUE(Polygons::IntersectMembers(std::vector{three[0], Disc(9, 9, 1), three[1]}, k_Accuracy).empty());

    const Polygons loose(PolygonCollection({three[0], Disc(9, 9, 1), three[1]})), probe(Disc(0, 0, 0.5));
    EXPECT_TRUE(loose.IsSelfIntersecting(k_Accuracy));
    const Polygons clean = loose.RemoveSelfIntersections(k_Accuracy);
    EXPECT_FALSE(clean.IsSelfIntersecting(k_Accuracy));
    // The two squares overlap in 4 and give 9 + 9 - 4 = 14. The disc at (9, 9) is apart from them
    // and adds pi.
    EXPECT_NEAR(clean.GetArea().ToDouble(), 14 + pi, 1e-9);
    const auto [apart, meeting] = loose.SplitByIntersection(probe, true, true, k_Accuracy);
    EXPECT_EQ(apart, Polygons(PolygonCollection({Disc(9, 9, 1), three[1]})));
    EXPECT_EQ(meeting, Polygons(three[0]));
    // With the last flag false, the members that don't meet the probe aren't collected, although
    // there are two of them.
    EXPECT_TRUE(loose.SplitByIntersection(probe, true, false, k_Accuracy).m_NonIntersecting.empty());
}

TEST(Booleans, TheGraphTellsItsLoopsAndVertices) {
    const PolyArcIntersectionGraph graph(Rectangle(0, 0, 4, 4),
                                         PolygonCollection({Disc(1, 1, 0.5), Rectangle(3, 3, 5, 5)}), k_Accuracy);
    const std::vector<PolyArc> loops = graph.GetLoops(k_Subtract);
    ASSERT_EQ(loops.size(), 2u);
    // The square loses the 1 by 1 corner that the second rectangle covers, 16 - 1 = 15. The disc
    // isn't subtracted here, since its circle is a loop of its own that runs clockwise as a hole.
    EXPECT_EQ(loops[0].GetSignedArea(), 15);
    EXPECT_EQ(loops[1].GetSense(), k_CW);
    const PolyArcIntersectionGraph::Vertex* const crossing = graph.FindVertex({4, 3});
    ASSERT_TRUE(crossing);
    // One corner of the difference lies at this crossing. For xor, the rests of both rectangles
    // meet there corner to corner, which gives two. The square's corner (4, 4) is inside the other
    // rectangle, so the union has no edge there.
    EXPECT_EQ(graph.CountEligibleEdges(*crossing, k_Subtract), 1);
    EXPECT_EQ(graph.CountEligibleEdges(*crossing, k_Xor), 2);
    EXPECT_EQ(graph.CountEligibleEdges(*graph.FindVertex({4, 4}), k_Unite), 0);
    // The point lies on the square's side, but no edge ends there, so the result is null.
    EXPECT_FALSE(graph.FindVertex({4, 2}));
}

TEST(Booleans, HolesThatTouchFindTheirOutline) {
    for (const Polygon& outline : {Rectangle(-1, -2, 1, 2), Rectangle(-2, -1, 2, 1), Rectangle(-1, -1, 1, 1)}) {
        // The disc lies within both outlines and touches the smaller one on two or four sides. It
        // has to become a hole of the smaller outline and not of the large one around it.
        const Polygons placed({Rectangle(-3, -3, 3, 3), outline}, {Disc(0, 0, 1)});
        EXPECT_EQ(placed.GetMembers()[1].GetNumHoles(), 1);
    }
}

}  // namespace
}  // namespace geom
