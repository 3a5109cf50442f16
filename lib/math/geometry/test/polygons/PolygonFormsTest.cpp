/*
 * Converts polygon regions between forms and checks that nothing is lost: text blocks, point
 * lists, single contours that take in their holes, convex hulls and traced contours. The tests
 * build shapes from literal vertices or a seeded random source, then compare the result with
 * vertices worked out by hand, or with the area and point membership of the source. Expected
 * outlines run counter-clockwise and holes clockwise; a negative arc height bows to the right of
 * the direction of travel, which is outward on such an outline. Where an AssertLog is in scope,
 * the test also compares the messages it took.
 */
#include <gtest/gtest.h>

#include "math/geometry/2dgraphics/CurveApproximation.h"
#include "math/geometry/PolygonContour.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"
#include "plinth/Block.h"
#include "scratch/AssertLog.h"

namespace geom {

namespace {

using Points = std::vector<Point>;

Polygon MakeBox_F(double left, double bottom, double right, double top) {
    return Polygon(Points{{left, bottom}, {right, bottom}, {right, top}, {left, top}});
}

// EXPECT_TRUE records a failed unpack without stopping, so the caller still gets the block and its
// own checks run too.
io::CBlock Unpack_F(const AString& text) {
    io::CBlock block;
    EXPECT_TRUE(block.Unpack(text));
    return block;
}

// Shapes that don't meet, in some of the cells of a grid from (0, 0) to (12, 12).
std::vector<Polygon> Scatter_F(RandomShapes& random) {
    std::vector<Polygon> shapes;
    for (int cell = 0; cell < 25; ++cell) {
        // Cell 7 is column 2 of row 1, so its centre is (6, 4) before x moves by up to 0.25.
        // Centres stay within 1.75 to 10.25, which leaves room inside a 12 by 12 plate.
        const Point center(2 + cell % 5 * 2 + random.GetInt(-1, 1) * 0.25, 2 + cell / 5 * 2);
        const double size = random.GetInt(1, 5) * 0.125;
        // Drawn values without a case leave the cell empty, so the number of shapes varies from
        // call to call.
        switch (random.GetInt(0, 4)) {
            case 0: shapes.emplace_back(Circumference(center, size)); break;
            case 1: shapes.emplace_back(Box(center, 2 * size), 0); break;
            case 2: shapes.emplace_back(Segment(center, center + Vector(0.25, random.GetDouble(-0.5, 0.5))), size);
        }
    }
    return shapes;
}

}  // namespace

TEST(PolygonForms, VerticesReadBackWithTheirBows) {
    // Coordinates are in metres and the text in millimetres, so a height of -0.0002 becomes
    // h=-0.2. A full circle is one vertex whose edge ends where it starts; its height is the
    // diameter, and the text adds an angle because the end points give no direction.
    const std::pair<Polygon, const wchar_t*> cases[] = {
        {MakeBox_F(0, 0, 0.001, 0.001), L"p(0 0 1 0 1 1 0 1)"},
        {Polygon(std::vector<Arc>{{{0, 0}, {0.001, 0}}, {{0.001, 0}, {0, 0.001}, -0.0002}, {{0, 0.001}, {0, 0}}}),
         L"p(0 0 1 0 h=-0.2 0 1)"},
        {Polygon(Circumference({0, 0}, 0.001)), L"p(1 0 h=-2 a=180)"},
        {Polygon(Point(0.001, 0.002)), L"p(1 2)"},
    };
    for (const auto& [polygon, text] : cases) {
        io::CBlock_func func(L"p");
        EXPECT_TRUE(polygon.WriteToFuncPtr(func, Units::kMillimetre, 1e-9));
        EXPECT_EQ(func.Pack(), text);
        Polygon read;
        EXPECT_EQ(read.ReadFromFuncPtr(Unpack_F(text), Units::kMillimetre), io::kReadOk);
        EXPECT_EQ(read, polygon) << AString(text);
    }

    AssertLog log;
    Polygon kept = MakeBox_F(0, 0, 1, 1);
    // An empty list, an odd number of coordinates and a string among them are all refused, and the
    // polygon must keep the value it had before the read.
    for (const wchar_t* text : {L"p()", L"p(0 0 1)", L"p(0 0 1 \"x\")"})
        EXPECT_EQ(kept.ReadFromFuncPtr(Unpack_F(text)), -2);
    EXPECT_EQ(kept, MakeBox_F(0, 0, 1, 1));
    // This read succeeds despite the extra w=1 and f(). The capital H still counts as the height
    // of the edge that leaves (0, 0), and without a unit argument the numbers are taken as they
    // stand.
    EXPECT_EQ(kept.ReadFromFuncPtr(Unpack_F(L"p(0 0 H=-1 w=1 f() 2 0)")), io::kReadOk);
    EXPECT_EQ(kept.GetEdges()[0], Arc({0, 0}, {2, 0}, -1));
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"Invalid value encountered in polygon block",
                                                    "Invalid name encountered in polygon block",
                                                    "Invalid content of the polygon block"}));
}

TEST(PolygonForms, CollectionsReadBackWholeOrNotAtAll) {
    const PolygonWithHoles plate(MakeBox_F(0, 0, 4, 4), PolygonCollection(Polygon(Circumference({2, 2}, 1))));
    const PolygonWithHolesCollection both({plate, PolygonWithHoles(MakeBox_F(5, 0, 6, 1))});
    const std::wstring text(std::wstring_view(both.GetPackedText()));
    PolygonWithHolesCollection read;
    EXPECT_EQ(read.ReadFromBlock(Unpack_F(AString(text))), io::kReadOk);
    EXPECT_EQ(read, both);
    EXPECT_EQ(read.ReadFromNamedBlock(Unpack_F(AString(text)), L"other"), io::kReadMissing);
    for (const wchar_t* name :
         {L"polygon_with_holes{", L"pwh{", L"outline{", L"holes{", L"polygons{", L"polygon{", L"edge{"}) {
        std::wstring damaged = text;
        // Spoils the last place where the name occurs. If the text lacks the name, rfind gives
        // npos and at() throws, so a renamed block can't slip through unnoticed.
        damaged.at(damaged.rfind(name)) = L'X';
        EXPECT_EQ(read.ReadFromBlock(Unpack_F(AString(damaged))), io::kReadBad) << AString(name);
        // The failed read must leave the value from the successful read above in place, not a
        // half-filled collection.
        EXPECT_EQ(read, both);
    }
}

TEST(PolygonForms, PointListsShareTheirBudget) {
    const PolygonWithHoles ring(Polygon(Circumference({}, 2)), PolygonCollection(Polygon(Circumference({}, 1))));
    const auto lists = ring.GetApproximationPoints(k_Degree_45, false, 100);
    ASSERT_EQ(lists.size(), 2u);
    EXPECT_EQ(PolyArc(k_Closed, lists[0]).GetSense(), k_CCW);
    EXPECT_EQ(PolyArc(k_Closed, lists[1]).GetSense(), k_CW);
    // This limit is enough for the outline and leaves three points for the hole. The throw shows
    // that the limit applies to both lists together, not to each one.
    EXPECT_THROW(ring.GetApproximationPoints(k_Degree_45, false, int(lists[0].size()) + 3), Exception);
    EXPECT_EQ(ring.GetApproximationPointsByError(0.01, true, 100).size(), 2u);
}

TEST(PolygonForms, AKeyholeTakesTheShortestWay) {
    const PolygonWithHoles plate(MakeBox_F(0, 0, 9, 9), PolygonCollection(Polygon(Points{{4, 1}, {5, 3}, {3, 3}})));
    // The bridge joins (4, 1) to its nearest border point (4, 0), which is no vertex of the box.
    // Both points appear twice because the bridge is walked in and out, and the hole between them
    // runs clockwise.
    EXPECT_EQ(plate.GetKeyholePolygon().GetVertices(),
              (Points{{0, 0}, {4, 0}, {4, 1}, {3, 3}, {5, 3}, {4, 1}, {4, 0}, {9, 0}, {9, 9}, {0, 9}}));
    // Separate polygons are joined the same way, here between the corners (1, 1) and (2, 2). The
    // second square keeps its counter-clockwise sense because its area is to be added.
    const PolygonWithHolesCollection pair(PolygonCollection({MakeBox_F(0, 0, 1, 1), MakeBox_F(2, 2, 3, 3)}));
    EXPECT_EQ(pair.GetKeyholePolygon().GetVertices(),
              (Points{{0, 0}, {1, 0}, {1, 1}, {2, 2}, {3, 2}, {3, 3}, {2, 3}, {2, 2}, {1, 1}, {0, 1}}));
    EXPECT_TRUE(PolygonWithHolesCollection().GetKeyholePolygon().empty());
}

TEST(PolygonForms, WithoutHolesTheRegionIsTheSame) {
    AssertLog log;
    RandomShapes random(3);
    for (int round = 0; round < 60; ++round) {
        const PolygonCollection shapes(Scatter_F(random));
        // Both outlines contain the whole square from (1, 1) to (11, 11) that the points below
        // come from: its corners are about 7.07 from (6, 6), less than the radius of 8. Being
        // outside the shapes therefore means being in the plate.
        const PolygonWithHoles plate(round % 2 ? MakeBox_F(0, 0, 12, 12) : Polygon(Circumference({6, 6}, 8)), shapes);
        const Polygon holed = plate.GetKeyholePolygon(),
                      joined = PolygonWithHolesCollection(shapes).GetKeyholePolygon();
        const PolygonCollection parts(plate.SplitIntoPolygons());
        EXPECT_NEAR(holed.GetArea().ToDouble(), plate.GetArea().ToDouble(), 1e-9);
        EXPECT_NEAR(parts.GetArea().ToDouble(), plate.GetArea().ToDouble(), 1e-9);
        EXPECT_NEAR(joined.GetArea().ToDouble(), shapes.GetArea().ToDouble(), 1e-9);
        for (const Polygon& p : {holed, joined})
            EXPECT_TRUE(IsPolyArcSequence_G({p.GetEdges().begin(), p.GetEdges().end()}, k_Closed));
        for (int i = 0; i < 100; ++i) {
            const Point p{random.GetDouble(1, 11), random.GetDouble(1, 11)};
            const int inShape = shapes.IntersectsWith(p, 0);
            // Bridges are walked once each way and cancel, so the winding number is 1 inside the
            // region and 0 outside, with no trace of the bridges.
            ASSERT_EQ(joined.GetPolyArc().GetWinding(p), inShape);
            ASSERT_EQ(holed.GetPolyArc().GetWinding(p), 1 - inShape);
            ASSERT_EQ(parts.IntersectsWith(p, 0), !inShape);
        }
    }
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(PolygonForms, TheHullKeepsOnlyItsCorners) {
    const auto getHull = [](std::vector<Polygon> polygons) {
        return PolygonWithHolesCollection(PolygonCollection(std::move(polygons))).GetConvexHull({});
    };
    // The points (1, 0) and (2, 0) on the bottom side are dropped, and so is (1, 1), since the
    // side from (2, 2) to (0, 1) passes over it at y = 1.5.
    EXPECT_EQ(getHull({MakeBox_F(0, 0, 1, 1), MakeBox_F(2, 0, 3, 2), MakeBox_F(1, 0.5, 2, 1)}).GetVertices(),
              (Points{{0, 0}, {3, 0}, {3, 2}, {2, 2}, {0, 1}}));
    // All points lie on one line here, so the hull has no area but must still span them.
    EXPECT_EQ(getHull({Polygon(Segment({0, 0}, {1, 1}), 0), Polygon(Point(3, 3))}).GetBBox(), Box(0, 0, 3, 3));
    // The leftmost point (0, 0) sticks out by only 1.5e-17 from the line between its neighbours,
    // so it doesn't count as a corner although a search for the leftmost point would begin there.
    EXPECT_EQ(getHull({Polygon(Points{{0, 0}, {1e-17, -1}, {1, 0}, {2e-17, 1}})}).GetVertices(),
              (Points{{1e-17, -1}, {1, 0}, {2e-17, 1}}));
    EXPECT_TRUE(getHull({Polygon(Point(3, 3))}).IsPoint(0));
    EXPECT_TRUE(getHull({}).empty());
}

TEST(PolygonForms, TracesAndChecksContours) {
    const auto close = [](const Points& vertices) { return PolyArc(k_Closed, vertices); };
    const auto trace = [&](const Points& vertices) {
        const PolyArc chain = close(vertices);
        return Polygon(MakeGoodPolygonContour_F({chain.GetEdges().begin(), chain.GetEdges().end()}, 1e-9))
            .GetVertices();
    };
    AssertLog log;
    const Points clockwise{{1, 1}, {1, 0}, {0, 0}, {0, 1}}, bow{{0, 0}, {2, 2}, {2, 0}, {0, 2}};
    EXPECT_EQ(trace(clockwise), (Points{{0, 0}, {1, 0}, {1, 1}, {0, 1}}));
    // The crossing at (1, 1) becomes a vertex that is visited twice, and both triangles end up
    // counter-clockwise.
    EXPECT_EQ(trace(bow), (Points{{0, 0}, {1, 1}, {2, 0}, {2, 2}, {1, 1}, {0, 2}}));
    // The second loop lies inside the first and shares (0, 0) with it, so it adds nothing to the
    // outer contour.
    EXPECT_EQ(trace({{0, 0}, {4, 0}, {0, 4}, {0, 0}, {2, 1}, {1, 2}}), (Points{{0, 0}, {4, 0}, {0, 4}}));
    // The point (5, 7) lies on the edge from (6, 8) to (2, 4), so the chain doubles back there.
    // The contour keeps this spike and walks it out and back.
    EXPECT_EQ(trace({{6, 0}, {6, 8}, {2, 4}, {5, 7}}), (Points{{2, 4}, {5, 7}, {6, 0}, {6, 8}, {5, 7}}));
    EXPECT_EQ(trace({{1, 2}, {1, 2}}), (Points{{1, 2}}));
    // Two circles touch at their rightmost points, and both start there.
    const Arc outer = MakeFullCircleArc_G({{0, 0}, 2}, {}, k_CW), inner = MakeFullCircleArc_G({{1, 0}, 1}, {}, k_CW);
    // A ratio of -1 means the area of the larger circle with the opposite sense, with nothing
    // added for the smaller one.
    EXPECT_NEAR(GetSignedArea_G(MakeGoodPolygonContour_F({inner, outer}, 1e-9)) / outer.GetSliceArea(), -1, 1e-12);
    // The arc leaves the leftmost vertex just above the side, but passes below the side before the two are the accuracy
    // apart.
    const Arc side({0, 0}, {1, -1e-5}), bend({1, -1}, {0, 0}, -(1 - std::sqrt(0.5)));
    const std::vector<Arc> sail = {side, Arc(side.GetEnd(), bend.GetStart()), bend};
    EXPECT_EQ(MakeGoodPolygonContour_F(sail, 1e-9), GetReversedArcs_G(sail));
    EXPECT_EQ(log.Take(), std::vector<std::string>());

    // The sixth contour visits the points of the traced bow, but goes straight on at (1, 1) and so
    // runs clockwise round the right triangle. The last has valid vertices but is open.
    const std::pair<PolyArc, bool> cases[] = {
        {PolyArc(), true},
        {close(trace(clockwise)), true},
        {close(trace(bow)), true},
        {close(clockwise), false},
        {close(bow), false},
        {close({{0, 0}, {1, 1}, {2, 2}, {2, 0}, {1, 1}, {0, 2}}), false},
        {PolyArc(k_Open, trace(clockwise)), false},
    };
    for (const auto& c : cases) EXPECT_EQ(IsValidPolygonContour_F(c.first, 1e-9), c.second) << &c - cases;
}

TEST(PolygonForms, SearchesTellIteratorsApart) {
    PolygonCollection squares(
        {MakeBox_F(0, 0, 2, 2), MakeBox_F(10, 10, 11, 11), MakeBox_F(1, 1, 3, 3), MakeBox_F(20, 20, 21, 21)});
    // Only the squares at positions 0 and 2 contain this point, so a step must skip position 1,
    // and the next must pass position 3 and stop at the end.
    auto walk = squares.FindContaining({1.5, 1.5}, 0);
    EXPECT_EQ((++walk).GetPosition(), 2u);
    EXPECT_EQ(++walk, squares.end());
    // A default iterator belongs to no collection, and the search must cope with it; the point
    // lies in the first square alone.
    EXPECT_EQ(squares.GetIntersectionType({0.5, 0.5}, PolygonCollection::Iterator(), 0), k_OtherInsideThis);
}

}  // namespace geom
