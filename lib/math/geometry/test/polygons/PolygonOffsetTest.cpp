/*
 * Grows and shrinks polygons, with and without holes, and checks the results against the
 * definition of an offset: a point belongs to the grown region if it is inside or nearer to the
 * border than the offset, and to the shrunk one if it is inside and farther away. Random shapes
 * are sampled point by point through ExpectOffsetsAtTheirDistance, while fixed shapes are compared
 * by area, bounding box, edge count or the distance of the result's edges from the old border. The
 * last test covers the removal of self-intersections without an offset. Lengths are in metres
 * unless a test scales them.
 */
#include <gtest/gtest.h>

#include <array>
#include <numbers>

#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using Polygons = PolygonWithHolesCollection;
using std::numbers::pi;

constexpr Unit k_Accuracy = 1e-9;

Polygon Through(const std::vector<Point>& vertices) { return Polygon(vertices); }
// Uses accuracy 0, trims self-intersections and keeps holes; tests that need another combination
// call GetExpanded directly.
PolygonWithHoles Grow(const Polygon& polygon, Unit by, JointType joint = k_RoundJoint, double limit = 0) {
    return polygon.GetExpanded(by, 0, /*remove_self_intersections=*/true, /*without_holes=*/false, joint, limit);
}
Polygons Shrink(const Polygon& polygon, Unit by, JointType joint = k_RoundJoint, double limit = 0) {
    return polygon.GetShrunk(by, 0, /*remove_self_intersections=*/true, joint, limit);
}

// Samples points around the border and compares their membership in both results with their
// measured distance. The caller's random source moves on with each call, so the order of calls
// decides which points are tried.
void ExpectOffsetsAtTheirDistance(const PolygonWithHoles& shape, Unit by, Unit accuracy, RandomShapes& random) {
    const Polygons grown = shape.GetExpanded(by, accuracy, k_RoundJoint, 0);
    const Polygons shrunk = shape.GetShrunk(by, accuracy, k_RoundJoint, 0);
    // Growing a connected region can't split it, so one member is expected. Shrinking may leave
    // several parts or none, so there is no such check for it.
    EXPECT_EQ(grown.size(), 1);
    // Holds the edges of the outline and the holes together, so the distance below is to the
    // nearest border of either kind.
    const PolyArc edges(k_Open, shape.GetEdges());
    for (int i = 0; i < 60; ++i) {
        const Arc& edge = edges.GetEdges()[size_t(random.GetInt(0, edges.GetNumEdges() - 1))];
        // Even rounds start from the beginning of an edge, because joints are made at vertices and
        // random positions would hardly hit them.
        const Point onEdge = edge.GetPointAtRelativeAngle(i % 2 ? random.GetDouble(0, 1) : 0);
        // Angles up to 7 radians cover the full turn of about 6.28. The sample lies 0.5 to 1.5
        // offsets from its edge, but another edge may be nearer, so the distance is measured
        // afresh.
        const Point p = onEdge + Vector{Azimuth(k_Radians, random.GetDouble(0, 7)), by * random.GetDouble(0.5, 1.5)};
        const Unit distance = edges.GetDistance(p);
        // Points this close to the new border could fall on either side through rounding or the
        // accuracy, so they prove nothing.
        if ((distance - by).GetAbs() < by * 1e-4) continue;
        const bool isInside = shape.IntersectsWith(p, 0);
        EXPECT_EQ(grown.IntersectsWith(p, 0), isInside || distance < by);
        EXPECT_EQ(shrunk.IntersectsWith(p, 0), isInside && distance > by);
    }
}

// What booleans leave of shapes on a grid has cusps, slivers and holes that touch.
TEST(PolygonOffset, KeepsTheDistance) {
    AssertLog log;
    RandomShapes random(1);
    // Shrinks the shapes to millimetres and moves them 0.3 away from the origin, where coordinates
    // are large compared with the details and lose digits to rounding.
    const Transformation onBoard = Transformation(Scaling{{}, 1e-3}).GetMoved({0.3, 0.3});
    for (int i = 0; i < 400 && !HasFailure(); ++i) {
        SCOPED_TRACE(i);
        const bool onGrid = i % 4 != 0, isOnBoard = i % 3 == 0;
        const Polygons first = random.MakePolygons(3, onGrid), second = random.MakePolygons(2, onGrid);
        // Even rounds multiply the angle by 0 and stay aligned with the axes, where edges coincide
        // exactly; odd rounds are turned.
        Polygons shapes = first.Subtract(second, k_Accuracy).GetRotated({{}, Angle(i % 2 * random.GetDouble(0, 6))});
        if (isOnBoard) shapes = shapes.GetTransformed(onBoard).SnapToGrid(1e-9);
        const Unit by = (onGrid ? 0.25 * random.GetInt(1, 4) : random.GetDouble(0.01, 1)) * (isOnBoard ? 1e-3 : 1);
        // The accuracy changes every third round while the scale depends on the remainder by 3, so
        // each accuracy meets both scales. Rounds 0 to 2 use 0, rounds 3 to 5 use 1e-12 and rounds
        // 6 to 8 use 1e-9.
        for (const PolygonWithHoles& shape : shapes)
            ExpectOffsetsAtTheirDistance(shape, by, std::array{0.0, 1e-12, 1e-9}[size_t(i / 3 % 3)], random);
    }
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(PolygonOffset, KeepsTheDistanceFromShortStraightEdges) {
    RandomShapes random(2);
    for (int i = 0; i < 200 && !HasFailure(); ++i) {
        SCOPED_TRACE(i);
        std::vector<Point> vertices;
        const int count = random.GetInt(3, 40);
        // Even rounds have no roughness and give regular polygons, whose sides all reach the
        // centre at the same offset when shrunk. Odd rounds pull vertices inwards at random.
        const double roughness = i % 2 ? random.GetDouble(0, 0.8) : 0;
        for (int k = 0; k < count; ++k)
            vertices.push_back(Point() +
                               Vector(Azimuth(k_Degrees, 360.0 * k / count), 1 - random.GetDouble(0, roughness)));
        if (i % 4 == 0) vertices[0] = {random.GetDouble(1, 4), 0};  // turns the star into a drop
        const Polygon star = Through(vertices).GetRotated({{}, Angle(0.8)});
        // The same star serves as an outline and as a hole in a large plate, so its sides are
        // offset in both directions by both operations.
        const PolygonWithHoles plate(Polygon(Box(-9, -9, 9, 9), 0), PolygonCollection(star));
        for (const PolygonWithHoles& shape : {PolygonWithHoles(star), plate}) {
            const bool nearlyVanishes = i % 3 == 0;  // when all sides meet round the centre
            // The vertices of a regular polygon are 1 from the centre. With 40 sides the sides are
            // cos(4.5 degrees), about 0.997, away, so these offsets end just before or just after
            // the shape vanishes.
            const double by = nearlyVanishes ? random.GetDouble(0.98, 1.02) : random.GetDouble(0.02, 1.3);
            ExpectOffsetsAtTheirDistance(shape, by, k_Accuracy, random);
        }
    }
}

TEST(PolygonOffset, TellsTipsFromNotches) {
    // Near the tip at the origin the edges cross, by less than the accuracy.
    const Polygon horn(std::vector<Arc>{
        {{0, 0}, {1, 0.002}}, {{1, 0.002}, {1, 1}}, {{1, 1}, {0, 0}, 0.5 * std::sqrt(2) * std::tan(pi / 8)}});
    // The arc rises as x * x / 2 and the side as 0.002 * x, so they cross at x = 0.004 with a gap
    // of at most 2e-6 before it. The point is 0.4 from the tip and must be covered; taking the tip
    // for a notch would leave it out.
    EXPECT_TRUE(horn.GetExpanded(0.5, 1e-5, true, false, k_RoundJoint, 0).IntersectsWith(Point(-0.4, 0), 0));

    // Two caps with a notch between them, and a cusp between a side and a cap.
    const Polygon heart(std::vector<Arc>{
        {{0, 2}, {0, 0}, -1}, {{0, 0}, {0, -2}, -1}, {{0, -2}, {1, -2}}, {{1, -2}, {1, 2}}, {{1, 2}, {0, 2}}});
    // The cap bows into the square and is tangent to the sides at both of its ends. Offset lines
    // at such a cusp run parallel, so a miter there has no point to end in.
    const Polygon tip(std::vector<Arc>{{{0, 0}, {2, 0}}, {{2, 0}, {2, 2}}, {{2, 2}, {0, 2}}, {{0, 2}, {0, 0}, 1}});
    // Steps of 17 degrees reach no other multiple of 90 below 360, so only the first round is
    // aligned with the axes.
    for (int degrees = 0; degrees < 360; degrees += 17) {
        const Rotation turn{{0.3, 0.3}, Angle(k_Degrees, degrees)};
        const auto getBox = [&](const Polygon& p, double limit) {
            const PolygonWithHoles shape(p.GetRotated(turn));
            return shape.GetExpanded(0.25, 0, k_MiterJoint, limit).GetRotatedBack(turn).GetBBox();
        };
        // The box of the heart is (-1, -2) to (1, 2), and each side may move by just 0.25. A miter
        // at the notch would stick out to the left of that.
        for (const double limit : {-1.0, 5.0})
            EXPECT_TRUE(getBox(heart, limit).IsEqualTo(Box(-1.25, -2.25, 1.25, 2.25), 1e-9)) << degrees;
        // Even without a limit, the cusps must not reach more than 0.25 beyond the square.
        EXPECT_TRUE(getBox(tip, -1).IsEqualTo(Box(-0.25, -0.25, 2.25, 2.25), 1e-9)) << degrees;
    }
}

// Outlines as files have them, in millimetres: heights on a grid, fine facets, edges of a few nanometres, and offsets
// of offsets.
TEST(PolygonOffset, KeepsTheDistanceFromRoundedOutlines) {
    // Shapes below are written in millimetres, and k_Scale turns them into metres. A nanometre is
    // therefore 1e-6 here, while k_Accuracy is already in metres and isn't scaled.
    constexpr double k_Scale = 1e-3, k_Nanometre = 1e-6, k_NoLimit = -1;
    struct Vertex {
        double x, y, height = 0;
    };
    // Closes the outline by joining the last vertex to the first. The height of a vertex belongs
    // to the edge that leaves it, and 0 makes that edge straight.
    const auto chain = [](const std::vector<Vertex>& vertices) {
        std::vector<Arc> edges;
        for (size_t i = 0; i < vertices.size(); ++i) {
            const Vertex &from = vertices[i], &to = vertices[(i + 1) % vertices.size()];
            edges.emplace_back(Point(from.x * k_Scale, from.y * k_Scale), Point(to.x * k_Scale, to.y * k_Scale),
                               from.height * k_Scale);
        }
        return Polygon(std::move(edges));
    };
    // The points are taken unclosed, since the polygon joins the last to the first itself; a
    // repeated point would add an edge of no length.
    const auto getFacets = [](const Polygon& polygon, double degrees) {
        return Polygon(polygon.GetPolyArc().GetApproximationPoints(Angle(k_Degrees, degrees), /*closed=*/false, 1000));
    };
    const auto facets = [&](double radius, double degrees) {
        return getFacets(Polygon(Circumference({}, radius * k_Scale)), degrees);
    };
    const Polygon track = getFacets(Polygon(Segment({0.01, 0.02}, {0.013, 0.021}), 0.2 * k_Scale), 1);
    // Feeds each result into the next step, so rounding from earlier offsets piles up in the input
    // of the later ones.
    const auto grow = [](Polygon polygon, double by, int times = 1) {
        for (; times > 0; --times)
            polygon = polygon.GetExpanded(by * k_Scale, k_Accuracy, true, false, k_RoundJoint, 0).GetPolygon();
        return polygon;
    };
    // An exact quarter circle of radius 0.25 has a height of 0.0732233, so the heights passed in
    // make arcs that are slightly off and don't join the sides smoothly.
    const auto pad = [&](double height) {  // 2 by 1 with corners of 0.25
        return chain({{0, -0.25},
                      {2, -0.25, height},
                      {2.25, 0},
                      {2.25, 1, height},
                      {2, 1.25},
                      {0, 1.25, height},
                      {-0.25, 1},
                      {-0.25, 0, height}});
    };
    // An arc that just touches both legs would have a height of 0.2 * (1 - sqrt(0.5)) = 0.058579.
    // At 0.0587 it bows deeper and crosses the legs near the tips.
    const Polygon fillet = chain({{0, 0}, {0.2, 0, 0.0587}, {0, 0.2}}), box(Box(0, 0, 2e-3, 1e-3), 0);
    // At 16 by 5 nanometres this is tiny beside an offset of 0.2 millimetres, so the grown shape
    // is expected to be a single circle.
    const Polygon speck = chain({{0, 0}, {16 * k_Nanometre, 0}, {8 * k_Nanometre, 5 * k_Nanometre}});
    const Polygon smallHook = chain({{0, 0}, {1, 0}, {1, 1}, {1.003, 0.999}, {0, 1}});
    const Polygon crescent = chain({{0.325704, 0.44891, -0.067871},
                                    {0.062325, 0.599033, -0.010108},
                                    {0.067998, 0.489112, 0.058959},
                                    {0.228234, 0.397779, -0.010108}});
    const Polygon flat =
        chain({{0.06265248, -0.01301207, 0.00325762}, {0, 0, -0.04292828}, {-0.13301803, -0.08744258}});
    // Each case gives the number of edges to expect, where 0 means that nothing is left. The
    // accuracy is in metres; `by`, `limit` and `reach` are in millimetres.
    const struct {
        const char* name;
        Polygon polygon;
        double by;  // below 0 to shrink
        Unit accuracy;
        int edges;
        JointType joint = k_RoundJoint;
        // The result may be as far as `reach` from the border of the polygon, if that is more than `by`.
        double limit = 0, reach = 0;
    } k_Cases[] = {
        {"a fillet whose tips cross", fillet, 0.1, 0, 6},
        {"a tiny hook", chain({{0, 0}, {1, 0}, {1, 1}, {1 + 3 * k_Nanometre, 1 - k_Nanometre}, {0, 1}}), 0.1, 0, 9},
        {"a small hook", smallHook, 0.1, k_Accuracy, 9},
        {"a tiny flat arc",
         chain({{0.00496, 0.003139},
                {0.00496, -0.214019, 0.0035960772},
                {-0.009169384, -0.2657045733, 4.4065e-11},
                {-0.009172, -0.265709},
                {0.186939, -0.17884}}),
         0.1016, k_Accuracy, 6},
        {"a nearly smooth joint", flat, 0.15875, k_Accuracy, 4},
        {"and back", grow(flat, 0.15875), -0.15875, k_Accuracy, 3},
        {"a grown box", grow(box, 0.1), -0.1, k_Accuracy, 4},
        {"a pad with rounded heights", pad(-0.073223), -0.25, k_Accuracy, 4},
        {"a pad grown again and again", grow(pad(-0.073), 0.1, 4), 0.1, k_Accuracy, 16},
        {"a grown crescent", Grow(crescent, 0.1016 * k_Scale).GetPolygon(), 0.0127, 0, 7},
        {"short sides beside a bay",
         chain({{0.87, 0.5},
                {0.33, 0.32},
                {0.29, 0.96},
                {-0.6, 0.8},
                {-0.84, 0.09},
                {-1, -0.1},
                {-0.6, -0.54},
                {-0.11, -0.99},
                {0.56, -0.72},
                {0.51, -0.29}}),
         -0.65, k_Accuracy, 0},
        {"uneven facets round one centre",
         chain({{0, 0},
                {-0.00009, -0.00707},
                {0.00161, -0.0108},
                {0.00206, -0.01169},
                {0.00227, -0.01205},
                {-0.06436, -0.07072},
                {0.02621, -0.02471},
                {0.03521, -0.0225},
                {0.06314, -0.00015}}),
         -0.025, 1e-8, 0},
        {"a disc of facets", facets(0.2, 5), -0.2, 1e-8, 0},
        {"a track of facets", track, -0.1, 1e-8, 0},
        {"a disc of tiny facets", facets(0.001, 2), 0.1, 1e-8, 180},
        {"a speck", speck, 0.2, 1e-8, 1},
        {"a speck with miters", speck, 0.2, 1e-8, 1, k_MiterJoint, k_NoLimit, 0.2},
        {"a fillet with miters", fillet, 0.1, 0, 7, k_MiterJoint, 0.15, 0.181},
        {"tips that cross, with miters", chain({{0, 0}, {0.2, 0, 0.0588}, {0, 0.2}}), 0.1, k_Accuracy, 7, k_MiterJoint,
         k_NoLimit, 0.15},
        {"a needle with miters", chain({{0, 0}, {1, 0}, {1, 5e-5}}), 0.1, k_Accuracy, 4, k_MiterJoint, k_NoLimit, 0.15},
        {"a cusp with miters",
         chain({{0, 0, -0.0587}, {0.2, 0.2}, {0.2, 0.4}, {-0.2, 0.4}, {-0.2, -0.2}, {0.4, -0.2}, {0.4, 0}}), 0.05,
         k_Accuracy, 7, k_MiterJoint, k_NoLimit, 0.071},
        {"a small hook with miters", smallHook, 0.1, k_Accuracy, 6, k_MiterJoint, k_NoLimit, 0.15},
        {"a short edge with miters",
         chain({{0, 0}, {-0.152628, -0.326441}, {-0.05195, -0.166938}, {-0.051951, -0.16694}}), 0.320105, k_Accuracy, 4,
         k_MiterJoint, k_NoLimit, 10},
        {"miters beside a spent arc",
         chain({{1.583519, 0.79176}, {1.3196, 0.79176}, {0.475056, 0.158352, 0.0406304972}, {0, 0}, {1.583519, 0}}),
         0.791757265, k_Accuracy, 6, k_MiterJoint, 7.91757, 7.957},
    };
    for (const auto& c : k_Cases) {
        // The slack is in metres, so it allows 0.002 millimetres, which is small against the
        // offsets but leaves room for the accuracy and for rounded input.
        const Unit by = std::abs(c.by) * k_Scale, slack = 2e-6;
        // Scaling turns k_NoLimit into -0.001, which still works because it stays negative.
        const double limit = c.limit * k_Scale;
        const PolygonWithHoles shape(c.polygon);
        const PolyArc border(k_Open, shape.GetEdges());
        // Runs each case through the overloads of both classes, which must agree on the edge count
        // and keep the same distances.
        for (const Polygons& result :
             {c.by > 0 ? Polygons(c.polygon.GetExpanded(by, c.accuracy, true, false, c.joint, limit))
                       : c.polygon.GetShrunk(by, c.accuracy, true, c.joint, limit),
              c.by > 0 ? shape.GetExpanded(by, c.accuracy, c.joint, limit)
                       : shape.GetShrunk(by, c.accuracy, c.joint, limit)}) {
            // With an expected count of 0 the loop below has nothing to visit, so this line is the
            // whole check that the shape vanished.
            EXPECT_EQ(result.GetNumVertices(), c.edges) << c.name;
            for (const Arc& edge : result.GetEdges())
                for (const Point& p : {edge.GetStart(), edge.GetMidPoint()}) {
                    const Unit distance = border.GetDistance(p);
                    EXPECT_GE(distance, by - slack) << c.name;
                    EXPECT_LE(distance, std::max(by, Unit(c.reach * k_Scale)) + slack) << c.name;
                }
        }
    }
}

TEST(PolygonOffset, GrowsWithEveryJoint) {
    const Polygon square(Box(0, 0, 1, 1), 0);
    // The areas follow from the unit square: its sides add 4 * 0.5 = 2 and the corners add the
    // rest. Round corners make a full disc of pi / 4, straight ones four triangles of 0.125, and
    // full miters complete a 2 by 2 square. The limited miter loses a triangle of height sqrt(0.5)
    // - 0.5 at each corner, the chamfer one with legs of 0.2. The line is 5 long, so it gives 2 *
    // 5 + pi.
    const struct {
        const char* name;
        PolygonWithHoles grown;
        double area;
        int edges;
    } k_Cases[] = {
        {"round", Grow(square, 0.5), 3 + pi / 4, 8},
        {"straight", Grow(square, 0.5, k_StraightJoint), 3.5, 8},
        {"miter", Grow(square, 0.5, k_MiterJoint, -1), 4, 4},
        {"miter, cut off", Grow(square, 0.5, k_MiterJoint, 0.5), 4 - 4 * std::pow(std::sqrt(0.5) - 0.5, 2), 8},
        {"chamfer", Grow(square, 0.5, k_ChamferJoint, 0.1), 4 - 2 * 0.04, 8},
        {"chamfer, untrimmed", square.GetExpanded(0.5, k_Accuracy, false, false, k_ChamferJoint, 0.1), 4 - 2 * 0.04, 8},
        {"untrimmed", square.GetExpanded(0.5, k_Accuracy, false, false, k_RoundJoint, 0), 3 + pi / 4, 8},
        {"by nothing", Grow(square, 0), 1, 4},
        {"nothing", Grow(Polygon(), 1), 0, 0},
        {"a point", Grow(Polygon(Point(3, 4)), 1), pi, 1},
        {"a point, untrimmed", Polygon(Point(3, 4)).GetExpanded(1, 0, false, false, k_RoundJoint, 0), pi, 1},
        {"a line", Grow(Polygon(Arc({0.1, 0.2}, {3.1, 4.2})), 1), 10 + pi, 4},
        {"a disc", Grow(Polygon(Circumference({1, 1}, 1)), 1), 4 * pi, 1},
    };
    for (const auto& c : k_Cases) {
        EXPECT_NEAR(c.grown.GetArea().ToDouble(), c.area, 1e-12) << c.name;
        EXPECT_EQ(c.grown.GetNumVertices(), c.edges) << c.name;
    }
}

TEST(PolygonOffset, KeepsAllPartsWhenItMovesByLessThanTheAccuracy) {
    // The offset is a tenth of the accuracy, so old and new edges can't be told apart at that
    // accuracy, yet no part may be lost.
    constexpr Unit k_Coarse = 1e-8, k_By = 1e-9;
    // Two unit squares that meet in the corner (1, 1), for an area of 2.
    const Polygon squares = Through({{0, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}, {0, 1}});
    // A 3 by 3 square with a unit hole that hangs on a slit from (0, 1) to (1, 1), walked both
    // ways, for an area of 8.
    const Polygon ring =
        Through({{0, 0}, {3, 0}, {3, 3}, {0, 3}, {0, 1}, {1, 1}, {1, 2}, {2, 2}, {2, 1}, {1, 1}, {0, 1}});
    // Two diamonds of area 2 that meet in the point (1, 0).
    const Polygon diamonds = Through({{0, -1}, {1, 0}, {2, -1}, {3, 0}, {2, 1}, {1, 0}, {0, 1}, {-1, 0}});
    // Only three times as wide as the accuracy. Both long sides must really move: 3e-8 + 2 * 1e-9
    // = 3.2e-8, where losing the offset would give 3e-8.
    const PolygonWithHoles strip(Polygon(Box(0, 0, 1, 3e-8), 0));
    EXPECT_NEAR(squares.GetExpanded(k_By, k_Coarse, true, false, k_RoundJoint, 0).GetArea().ToDouble(), 2, 1e-7);
    EXPECT_NEAR(diamonds.GetExpanded(k_By, k_Coarse, true, false, k_MiterJoint, -1).GetArea().ToDouble(), 4, 1e-7);
    for (const Polygon& turned : {ring, ring.GetRotated({{}, Angle(0.3)})})
        EXPECT_NEAR(turned.GetShrunk(k_By, k_Coarse, true, k_RoundJoint, 0).GetArea().ToDouble(), 8, 1e-7);
    EXPECT_NEAR(strip.GetExpanded(k_By, k_Coarse, k_RoundJoint, 0).GetArea().ToDouble(), 3.2e-8, 1e-12);
    // About 5.6e-17 instead of 0, as an offset computed by a caller might be. It must act like no
    // offset at all.
    const Unit rounding = 0.1 + 0.2 - 0.3;
    EXPECT_EQ(squares.GetExpanded(rounding, 0, true, false, k_RoundJoint, 0).GetArea(), Area(2));
    EXPECT_EQ(ring.GetShrunk(rounding, 0, true, k_RoundJoint, 0).GetArea(), Area(8));
}

TEST(PolygonOffset, ClosesBaysAndCutsNecks) {
    // A frame with walls 1 thick and a slot 0.2 wide through the upper one, so the inside is a bay
    // and not a hole. The difference is a single polygon, which begin() yields.
    const Polygon bay =
        *Polygon(Box(0, 0, 5, 5), 0)
             .Subtract(PolygonCollection({Polygon(Box(1, 1, 4, 4), 0), Polygon(Box(2.4, 3, 2.6, 6), 0)}), k_Accuracy)
             .ToPolygonCollection()
             .m_Value.begin();
    // The slot needs only 0.1 from each side to close, and then the bay becomes a hole of 3 - 0.5
    // = 2.5 across.
    EXPECT_EQ(Grow(bay, 0.25).GetNumHoles(), 1);
    EXPECT_EQ(Grow(bay, 0.25, k_MiterJoint, -1).GetArea(), 5.5 * 5.5 - 2.5 * 2.5);
    EXPECT_EQ(bay.GetExpanded(0.25, 0, true, /*without_holes=*/true, k_MiterJoint, -1).GetArea(), 5.5 * 5.5);
    // The walls are 0.5 from edge to middle and vanish, but near the point (0.55, 0.55) the inner
    // corner is still 0.64 away, so a piece survives in each corner.
    EXPECT_EQ(Shrink(bay, 0.55).size(), 4);  // what fits into its corners

    const Polygon rectangle(Box(0, 0, 2, 1), 0), disc(Circumference({}, 1)), pad(Box(0, 0, 2, 2), 0.25);
    EXPECT_EQ(Shrink(rectangle, 0), Polygons(rectangle));
    EXPECT_EQ(Shrink(rectangle, 0.25).GetArea(), 0.75);
    // The pad is 2.5 across with corners of radius 0.25. That radius is used up before the offset
    // ends, so a plain square of 1.5 remains.
    EXPECT_NEAR(Shrink(pad, 0.5, k_MiterJoint, -1).GetArea().ToDouble(), 2.25, 1e-12);
    EXPECT_NEAR(rectangle.GetShrunk(0.25, k_Accuracy, false, k_RoundJoint, 0).GetArea().ToDouble(), 0.75, 1e-12);
    // At 0.5 the rectangle collapses to a line. At 1.5 its sides would have passed each other in
    // both directions, giving lengths of -1 and -2 and so a positive area again; the sign of the
    // area alone can't reveal that.
    for (const double by : {0.5, 1.5, 2.5}) EXPECT_TRUE(Shrink(rectangle.GetRotated({{}, Angle(0.8)}), by).empty());
    // Must vanish even untrimmed, instead of turning into a circle of radius -0.5.
    EXPECT_TRUE(disc.GetShrunk(1.5, k_Accuracy, false, k_RoundJoint, 0).empty());
}

TEST(PolygonOffset, RemovesSelfIntersections) {
    const Polygon square(Box(0, 0, 1, 1), 0);
    const Polygon touching = Through({{0, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}, {0, 1}});
    // Crosses itself at (1, 1) and (5, 1) before the move. The outer loops run counter-clockwise
    // with areas 1 and 9, and the middle one runs clockwise and is dropped.
    const Polygon lobes = Through({{0, 0}, {2, 2}, {4, 2}, {8, -2}, {8, 4}, {4, 0}, {2, 0}, {0, 2}}).GetMoved({1, 1});
    // Runs round a square, then clockwise round a smaller one in it, then counter-clockwise round a third one in that.
    const Polygon island = Through({{0, 0},
                                    {6, 0},
                                    {6, 6},
                                    {0, 6},
                                    {0, 0},
                                    {1, 1},
                                    {1, 5},
                                    {5, 5},
                                    {5, 1},
                                    {1, 1},
                                    {2, 2},
                                    {4, 2},
                                    {4, 4},
                                    {2, 4},
                                    {2, 2}});
    // Three edges cross in the origin and leave three triangles of area 2 that meet there.
    const Polygon asterisk = Through({{2, -1}, {2, 1}, {-2, -1}, {0, -2}, {0, 2}, {-2, 1}});
    // Loops that run clockwise on their own don't count, so the eight keeps only one triangle. The
    // island gives 36 - 16 + 4 = 24, or 36 once its holes are filled. Parts that merely touch are
    // no self-intersection, so they stay one member and report no change.
    const struct {
        const char* name;
        Polygon polygon;
        bool largestOnly, withoutHoles, changed;
        int members;
        double area;
    } k_Cases[] = {
        {"empty", Polygon(), false, false, false, 0, 0},
        {"clean", square, false, false, false, 1, 1},
        {"touching", touching, false, false, false, 1, 2},
        {"an eight", Through({{0, 0}, {2, 2}, {2, 0}, {0, 2}}), false, false, true, 1, 1},
        {"a spike", Through({{0, 0}, {1, 0}, {3, 0}, {1, 0}, {1, 1}, {0, 1}}), false, false, true, 1, 1},
        {"two lobes", lobes, false, false, true, 2, 10},
        {"the larger lobe", lobes, true, false, true, 1, 9},
        {"an island in a hole", island, false, false, true, 2, 24},
        {"filled", island, false, true, true, 1, 36},
        {"three edges through one point", asterisk, false, false, true, 3, 6},
    };
    for (const auto& c : k_Cases) {
        // Starts with the wrong answer, so the check fails if the call doesn't set the flag.
        bool changed = !c.changed;
        const Polygons result = c.polygon.RemoveSelfIntersections(k_Accuracy, c.largestOnly, c.withoutHoles, &changed);
        EXPECT_EQ(changed, c.changed) << c.name;
        EXPECT_EQ(result.size(), c.members) << c.name;
        EXPECT_NEAR(result.GetArea().ToDouble(), c.area, 1e-12) << c.name;
    }

    PolygonWithHoles plate(Polygon(Box(-1, -1, 3, 3), 0), PolygonCollection(square));
    EXPECT_EQ(plate.RemoveSelfIntersections(k_Accuracy), Polygons(plate));
    // Together the holes cover 3 by 1 of the plate, and what reaches past x = 3 cuts nothing, so
    // 16 - 3 = 13 remains. Subtracting the overlap twice would give less.
    plate.AddHole(Polygon(Box(0.5, 0, 4, 1), 0));  // over the other hole and the outline
    EXPECT_EQ(plate.RemoveSelfIntersections(k_Accuracy).GetArea(), 13);
}

}  // namespace
}  // namespace geom
