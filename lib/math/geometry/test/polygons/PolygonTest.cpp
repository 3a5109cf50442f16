/*
 * Builds polygons, regions with holes and collections of both from small shapes, and compares
 * their edges, areas, meeting points and search results with values worked out by hand. A plate of
 * area 16 and a box of area 1 inside it recur as outline and hole. Where a copy or an edit should
 * leave data shared, the tests compare the stores, since equal contents would not show it. Misuse
 * is recorded by an AssertLog, which has to exist before the failing calls and keeps their order.
 * Two tests set global handlers and clear them before they check the results.
 */
#include "math/geometry/PolygonWithHolesCollection.h"

#include <gtest/gtest.h>

#include <cmath>

#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/CircleSlice.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/test/Print.h"
#include "scratch/AssertLog.h"

namespace geom {

namespace {

using Points = std::vector<Point>;
using Arcs = std::vector<Arc>;
using Texts = std::vector<std::string>;

// An angle's number is in radians, so 180 degrees yields pi.
const double k_Pi = k_Degree_180.ToDouble();

Polygon MakeBox_F(double left, double bottom, double right, double top) {
    return Polygon(Box(left, bottom, right, top), 0);
}
// The hole keeps a distance of at least 1 from the plate's sides, so the two outlines neither
// cross nor touch.
const Polygon k_Plate = MakeBox_F(0, 0, 4, 4), k_Hole = MakeBox_F(1, 1, 2, 2);

Arcs GetEdges_F(const Polygon& p) { return {p.GetEdges().begin(), p.GetEdges().end()}; }

}  // namespace

// The expected first edge fixes where a chain starts and which way it runs: counter-clockwise,
// even if the source shape was given clockwise. An arc's third number is its height over the
// chord, negative where it bulges to the right of its direction, as round corners do on such an
// outline.
TEST(Polygon, IsMadeFromEveryShape) {
    // A quarter circle of radius 0.5 rises 0.5 * (1 - cos 45°) = 0.146 over its chord.
    const double corner = -0.5 * (1 - std::sqrt(0.5));
    const Point center(1, 1);
    // A box is grown by its second argument on each side, while a segment takes it as its full
    // width. So the flat box of length 4 with 1 has area 4 * 2 + pi, and the segment of length 3
    // with 2 has 3 * 2 + pi: both end in half circles of radius 1. A box that is one point becomes
    // a single full circle, whose height is its diameter.
    const struct {
        Polygon polygon;
        int edges;
        double area;
        Arc first;
    } cases[] = {
        {Polygon(Box(0, 0, 2, 1), 0), 4, 2, Arc({2, 1}, {0, 1})},
        {Polygon(Box(0, 0, 2, 1), 0.5), 8, 2 + 3 + k_Pi / 4, Arc({2.5, 1}, {2, 1.5}, corner)},
        {Polygon(Box(0, 1, 4, 1), 1), 4, 8 + k_Pi, Arc({0, 2}, {0, 0}, -1)},
        {Polygon(Box(1, 1, 1, 1), 2), 1, 4 * k_Pi, Arc({3, 1}, {3, 1}, -4, {k_Degrees, 180})},
        {Polygon(Box(1, 1, 1, 1), 0), 1, 0, Arc(center, center)},
        {Polygon(Box(), 1), 0, 0, {}},
        {Polygon(Segment({0, 0}, {3, 0}), 2), 4, 6 + k_Pi, Arc({0, 1}, {0, -1}, -1)},
        {Polygon(Segment({0, 0}, {3, 0}), 0), 2, 0, Arc({0, 0}, {3, 0})},
        {Polygon(Circumference(center, 1)), 1, k_Pi, Arc({2, 1}, {2, 1}, -2, {k_Degrees, 180})},
        {Polygon(CircleSlice(Arc({0, 0}, {2, 0}, 1))), 2, k_Pi / 2, Arc({2, 0}, {0, 0}, -1)},
        {Polygon(Triangle({0, 0}, {0, 1}, {1, 0})), 3, 0.5, Arc({0, 0}, {1, 0})},
        {Polygon(Points{{0, 0}, {0, 1}, {1, 1}, {1, 0}}, true), 4, 1, Arc({0, 0}, {1, 0})},
        {Polygon(center), 1, 0, Arc(center, center)},
    };
    for (const auto& [polygon, edges, area, first] : cases) {
        EXPECT_EQ(polygon.GetNumVertices(), edges);
        EXPECT_NEAR(polygon.GetArea().ToDouble(), area, 1e-12);
        // An empty polygon has no front edge to compare.
        if (edges == 0) continue;
        EXPECT_EQ(polygon.GetEdges().front(), first);
        EXPECT_TRUE(IsPolyArcSequence_G(GetEdges_F(polygon), k_Closed));
    }
    // Without the argument true, clockwise points stay clockwise, so the area is -1 and an assert
    // fails. A negative segment width gives the two edges of a bare segment, as 0 does.
    AssertLog log;
    EXPECT_EQ(Polygon(Points{{0, 0}, {0, 1}, {1, 1}, {1, 0}}).GetArea(), Area(-1));
    EXPECT_EQ(Polygon(Segment({0, 0}, {3, 0}), -1).GetNumVertices(), 2);
    EXPECT_EQ(log.Take(), (Texts{"ret >= k_Area_0", "width > k_NullUnit"}));
}

TEST(Polygon, EditsEveryChain) {
    PolygonWithHoles ring(k_Plate);
    ring.AddHole(MakeBox_F(1.1, 1.1, 2, 2));
    const PolygonWithHolesCollection rings(std::vector<PolygonWithHoles>{PolygonWithHoles(k_Hole), ring});
    // On a grid of 0.5 the 1.1 rounds to 1, which turns the hole into k_Hole. The plate's corners
    // are on the grid already, so its chain keeps its store.
    const PolygonWithHoles snapped = rings.SnapToGrid(0.5).GetPolygonsWithHoles()[1];
    EXPECT_EQ(snapped.GetHoles(), PolygonCollection(k_Hole));
    EXPECT_EQ(snapped.GetPolygon().GetPolyArc().GetStore(), k_Plate.GetPolyArc().GetStore());
    EXPECT_EQ(rings.SnapToGrid(0.1).GetStore(), rings.GetStore());

    const Polygon slot(Points{{0, 0}, {3, 0}, {3, 1e-7}, {0, 1e-7}});
    // The long sides are 1e-7 apart, less than the accuracy, so they fall onto one line. Success
    // tells that something was merged: the plate, with sides 4 apart, reports false.
    EXPECT_TRUE(slot.MergeCoincidentEdges(1e-6).m_Success);
    EXPECT_EQ(slot.MergeCoincidentEdges(1e-6).m_Value.GetBBox(), Box(0, 0, 3, 0));
    EXPECT_FALSE(k_Plate.MergeCoincidentEdges(1e-6).m_Success);

    // A point pulls the lower side over the upper one.
    const Polygon sliver(Points{{0, 0}, {2, 0}, {1, 1e-7}});
    // The point is 3e-7 above the lower side, near enough to split it. The new corner then lies
    // above the tip at 1e-7, and the area between them is 3e-7 - 1e-7 = 2e-7, with the direction
    // reversed. A positive result shows that the chain was turned round.
    const SuccessValue_T<Polygon> split = sliver.SplitEdgesAtPoints(MakePointTree_G({{1, 3e-7}}), 1e-6);
    EXPECT_TRUE(split.m_Success);
    EXPECT_NEAR(split.m_Value.GetArea().ToDouble(), 2e-7, 1e-20);
}

// Mirroring, or two factors with a negative product, reverses the direction of a chain, which must
// be turned back to keep the area positive. Hence the expected factor is the absolute product,
// such as 6 for 3 and -2.
TEST(Polygon, StaysCounterClockwise) {
    const Polygon round(Box(0, 0, 2, 1), 0.5);
    const double area = round.GetArea().ToDouble();
    const struct {
        Polygon image;
        double factor;
    } cases[] = {
        {round.GetScaled(Scaling({1, 1}, -2)), 4},
        {round.GetMirrored(Line({0, 0}, {0, 1})), 1},
        {round.GetTransformed(Transformation(Line({1, 0}, {2, 5}))), 1},
        {round.GetRotated({{5, 5}, k_Degree_90}), 1},
        {round.GetScaled({1, 1}, -2, 2, 1e-6), 4},
        {round.GetScaled({1, 1}, 3, -2, 1e-6), 6},
        {round.GetScaled({1, 1}, -3, -2, 1e-6), 6},
    };
    // Unequal factors make the corners elliptic, and arcs can follow those just approximately,
    // here to 1e-6. Hence the wide tolerance.
    for (const auto& [image, factor] : cases) EXPECT_NEAR(image.GetArea().ToDouble(), factor * area, 1e-4);
    EXPECT_EQ(round.GetMoved({}).GetPolyArc().GetStore(), round.GetPolyArc().GetStore());
}

TEST(Polygon, TellsWhatItIs) {
    const Polygon slanted(Segment({0, 0}, {1, 2}), 0), flat(Segment({0, 1}, {3, 1}), 0);
    const Polygon turned(Points{{1, 0}, {2, 1}, {1, 2}, {0, 1}}), bowTie(Points{{0, 0}, {1, 1}, {1, 0}, {0, 1}});
    const Polygon bulging(
        Arcs{Arc({0, 0}, {1, 0}, -0.1), Arc({1, 0}, {1, 1}), Arc({1, 1}, {0, 1}), Arc({0, 1}, {0, 0})});
    Box box;
    // This list starts at the upper left corner, since the answer must not depend on where the
    // chain begins.
    EXPECT_TRUE(Polygon(Points{{0, 1}, {0, 0}, {2, 0}, {2, 1}}).IsBox(&box));
    EXPECT_EQ(box, Box(0, 0, 2, 1));
    // A box of height 0 is still a box, and an empty polygon passes too.
    EXPECT_TRUE(flat.IsBox() && Polygon().IsBox());
    // Each of these fails for another reason: two vertices, a square on its tip, corners in
    // crossing order, a side that is an arc, and three vertices.
    for (const Polygon& p : {slanted, turned, bowTie, bulging, Polygon(Points{{0, 0}, {1, 0}, {1, 1}})})
        EXPECT_FALSE(p.IsBox());

    Segment segment;
    EXPECT_TRUE(slanted.IsSegment(0, &segment));
    EXPECT_EQ(segment, Segment({0, 0}, {1, 2}));
    EXPECT_FALSE(turned.IsSegment(0) || Polygon(Arc({0, 0}, {1, 0}, 1)).IsSegment(0));
    Arc arc;
    EXPECT_TRUE(Polygon(Arc({0, 0}, {1, 0}, 1)).IsArc(&arc));
    EXPECT_EQ(arc, Arc({0, 0}, {1, 0}, 1));
    // A full circle is a single edge as well, but it does not count as an arc.
    EXPECT_FALSE(turned.IsArc() || Polygon(Circumference({}, 1)).IsArc());
    Circle circle({}, 0);
    EXPECT_TRUE(Polygon(Circumference({1, 2}, 3)).IsCircle(0, &circle));
    EXPECT_EQ(circle.m_Radius, Unit(3));
    EXPECT_FALSE(Polygon().IsCircle(1));
}

TEST(Polygon, ContainsItsInsideAndBoundary) {
    const Polygon round(Box(0, 0, 2, 1), 0.5);
    // The corner circle around (2, 1) has radius 0.5. The point (2.4, 1.4) is 0.566 from its
    // centre and so outside, (2.3, 1.3) is 0.424 away and inside, though both lie in the bounding
    // box. Above the top side, 1e-10 is within the accuracy of 1e-9, and 1e-8 is not.
    const struct {
        Point p;
        bool contained;
    } cases[] = {{{1, 0.5}, true},         {{1, 1.5}, true}, {{1, 1.5 + 1e-10}, true},
                 {{1, 1.5 + 1e-8}, false}, {{2.5, 1}, true}, {{2.4, 1.4}, false},
                 {{2.3, 1.3}, true},       {{-1, 0}, false}, {{-0.5, 0}, true},
                 {{2.5, 1.001}, false},    {{0, 0}, true}};
    for (const auto& [p, contained] : cases) EXPECT_EQ(round.Contains(p, 1e-9), contained);
    EXPECT_FALSE(Polygon().Contains({}, 1));
}

// A copy shares the store of its source. Add and ModifyPolygon must give the changed collection a
// store of its own, or "some" would change along with its copies.
TEST(PolygonCollection, SharesMembersUntilOneChanges) {
    const PolygonCollection none, some(std::vector<Polygon>{k_Plate, k_Hole});
    EXPECT_TRUE(none.empty() && none.begin() == none.end() && none.GetBBox().IsEmpty());
    PolygonCollection grown = some, first = none;
    EXPECT_EQ(grown.GetStore(), some.GetStore());
    grown.Add(MakeBox_F(8, 8, 9, 9));
    first.Add(k_Plate);
    EXPECT_EQ(some.size(), 2);
    EXPECT_EQ(grown.size(), 3);
    EXPECT_EQ(grown.GetBBox(), Box(0, 0, 9, 9));
    EXPECT_EQ(first, PolygonCollection(k_Plate));

    PolygonCollection changed = some;
    // The new box, 9 wide and 1 high, replaces k_Hole. Together with the plate, which still
    // reaches up to 4, it spans 9 by 4.
    changed.ModifyPolygon(changed.begin().GetNext(), MakeBox_F(0, 0, 9, 1));
    EXPECT_EQ(changed.GetBBox(), Box(0, 0, 9, 4));
    EXPECT_EQ(some.GetPolygons()[1], k_Hole);

    // A zero move, an empty rotation and a grid of 0 change nothing, so they hand back the same
    // store.
    for (const PolygonCollection& same : {some.GetMoved({}), some.GetRotated({}), some.SnapToGrid(0)})
        EXPECT_EQ(same.GetStore(), some.GetStore());
    EXPECT_EQ(some.GetMoved({1, 0}).GetPolygons()[1], k_Hole.GetMoved({1, 0}));

    AssertLog log;
    // Both calls break a precondition: a new member must not be empty, and the end is no member to
    // replace.
    grown.Add(Polygon());
    changed.ModifyPolygon(changed.end(), k_Hole);
    EXPECT_EQ(log.Take(), (Texts{"!new_polygon.empty()", "IsDereferenceable()"}));
}

TEST(PolygonCollection, ComparesAndOrders) {
    const PolygonCollection one(k_Plate), two(std::vector<Polygon>{k_Plate, k_Hole}),
        moved = two.GetMoved({1e-7, 0}), swapped(std::vector<Polygon>{k_Hole, k_Plate}),
        three(std::vector<Polygon>{k_Hole, k_Hole, k_Hole});
    // The array is in ascending order, so the address of an element predicts both comparisons. The
    // loops must go by reference, since a copy would have an address outside the array.
    const PolygonCollection inOrder[] = {{}, one, two, moved, three};
    for (const PolygonCollection& a : inOrder)
        for (const PolygonCollection& b : inOrder) {
            EXPECT_EQ(a < b, &a < &b);
            EXPECT_EQ(a == b, &a == &b);
        }
    EXPECT_NE(two < swapped, swapped < two);  // equal boxes: the first members decide
    // The shift of 1e-7 is within 1e-6 and beyond 1e-8. Members are compared in order, and
    // matching corners of plate and hole are at least 1.41 apart, so an accuracy of 1 does not
    // make the swapped collection equal.
    EXPECT_TRUE(two.IsEqualTo(moved, 1e-6));
    EXPECT_FALSE(two.IsEqualTo(moved, 1e-8) || two.IsEqualTo(swapped, 1));
}

TEST(PolygonCollection, FindsMembers) {
    // On a grid of 100 small boxes, enough for an index.
    std::vector<Polygon> boxes;
    for (int i = 0; i < 100; ++i) boxes.push_back(MakeBox_F(i % 10, i / 10, i % 10 + 0.5, i / 10 + 0.5));
    const PolygonCollection grid(boxes);
    for (int round = 0; round < 70; ++round) {
        // 37 and 100 have no common divisor, so the 70 rounds pick 70 different members in
        // scattered order.
        const int i = round * 37 % 100;
        const double x = i % 10, y = i / 10;
        const auto position = static_cast<size_t>(i);
        EXPECT_EQ(grid.Find(boxes[position]).GetPosition(), position);
        EXPECT_EQ(grid.Find(boxes[position].GetMoved({0.1, 0})), grid.end());
        // The right side is at x + 0.5. A point 0.01 beyond it is within the accuracy of 0.02, one
        // 0.1 beyond is not. That one is still nearest to this box, since the next column starts
        // at x + 1.
        EXPECT_EQ(grid.FindContaining({x + 0.51, y + 0.2}, 0.02).GetPosition(), position);
        EXPECT_EQ(grid.FindContaining({x + 0.6, y + 0.2}, 0.02), grid.end());
        EXPECT_EQ(grid.FindNearest({x + 0.6, y + 0.2}).GetPosition(), position);
        EXPECT_EQ(grid.GetNearestPoint({x + 0.6, y + 0.2}), Point(x + 0.5, y + 0.2));
    }
    int count = 0;
    // The sought box meets columns 0 to 2 and rows 0 to 1, which makes 3 * 2 members.
    for (auto i = grid.begin(Box(0.2, 0.2, 2.2, 1.2)); i != grid.end(); ++i) ++count;
    EXPECT_EQ(count, 6);

    // The second argument names a member to leave out, with end() for none. So the same point is
    // inside the first box here, and meets nothing below, where that box is left out.
    EXPECT_EQ(grid.GetIntersectionType({0.2, 0.2}, grid.end(), 1e-9), k_OtherInsideThis);
    EXPECT_EQ(grid.GetIntersectionType({0.5, 0.2}, grid.end(), 1e-9), k_Intersecting);
    EXPECT_EQ(grid.GetIntersectionType({0.2, 0.2}, grid.begin(), 1e-9), k_NoIntersection);
    EXPECT_EQ(grid.GetIntersectionType({0.51, 0.2}, grid.end(), 0.02), k_Intersecting);
    EXPECT_EQ(grid.GetIntersectionType({9.51, 0.2}, grid.end(), 0.02), k_NoIntersection);  // outside the box of all
}

TEST(PolygonCollection, FindsMembersThatRoundingPartsFromWhatTheyTouch) {
    std::vector<Polygon> pads;
    for (int i = 0; i < 100; ++i) pads.emplace_back(Box(Point(i, 0.7), 0.2, 0.2), 0);  // the top is just below 0.8
    // The sought box starts at 0.8, a hair above the pad's top, so a plain comparison would part
    // the two, and the accuracy of 0 does not bridge the gap. The next pad starts at i + 0.9,
    // beyond the box's end at i + 0.5, so the walk has to end after one member.
    const auto check = [](const auto& row) {
        for (size_t i = 0; i < 100; ++i) {
            const Point p(static_cast<double>(i), 0.8);
            auto walk = row.begin(Box(p, p + Vector(0.5, 0.5)));
            EXPECT_EQ(walk.GetPosition(), i);
            EXPECT_EQ(++walk, row.end());
            EXPECT_EQ(row.FindContaining(p, 0).GetPosition(), i);
            EXPECT_EQ(row.GetIntersectionType(p, row.end(), 0), k_Intersecting);
        }
    };
    check(PolygonCollection(pads));
    check(PolygonWithHolesCollection(PolygonCollection(pads)));
}

TEST(PolygonCollection, TellsWhetherMembersMeet) {
    const Polygon eight(Points{{0, 0}, {1, 1}, {1, 0}, {0, 1}});
    const PolygonCollection apart(std::vector<Polygon>{k_Hole, MakeBox_F(3, 3, 4, 4)}),
        nested(std::vector<Polygon>{k_Plate, k_Hole}), touching(std::vector<Polygon>{k_Hole, MakeBox_F(2, 2, 3, 3)});
    AssertLog log;
    for (const double accuracy : {0.0, 1e-9}) {
        EXPECT_FALSE(apart.IsSelfIntersecting(accuracy));
        // A member inside another counts although their sides don't meet, and so do a shared
        // corner, here (2, 2), and a single member that crosses itself.
        for (const PolygonCollection& c : {nested, touching, PolygonCollection(eight)})
            EXPECT_TRUE(c.IsSelfIntersecting(accuracy));
    }
    // One call for "apart" and three in the inner loop make the 4 texts. The answers still match
    // those for 1e-9.
    EXPECT_EQ(log.Take(), Texts(4, "accuracy >= GetEpsilon()"));  // for accuracy 0
}

TEST(PolygonCollection, GathersMeetingPoints) {
    const PolygonCollection some(std::vector<Polygon>{k_Plate, MakeBox_F(3, 3, 5, 5), MakeBox_F(3, 3 + 1e-7, 5, 5)});
    // Both corner boxes cross the plate's sides, and share all but one side with each other.
    const Points all = some.GetSelfIntersectionPoints(1e-6);
    // The plate crosses both corner boxes near (3, 4) and (4, 3), and these boxes have their four
    // corners in common within 1e-6. Points that close are reported once, so 2 + 4 remain.
    EXPECT_EQ(all.size(), 6u);
    for (const Point& p : {Point(3, 4), Point(4, 3), Point(3, 3), Point(5, 3), Point(3, 5), Point(5, 5)})
        EXPECT_TRUE(std::ranges::any_of(all, [p](const Point& q) { return p.IsEqualTo(q, 1e-6); }));
    EXPECT_TRUE(std::ranges::is_sorted(all));
    EXPECT_EQ(k_Plate.GetIntersectionPointsWith(MakeBox_F(3, 3, 5, 5), 1e-9), (Points{{3, 4}, {4, 3}}));
    // The diagonals cross at (1, 1). Corners where neighbouring edges join are not reported.
    EXPECT_EQ(Polygon(Points{{0, 0}, {2, 2}, {2, 0}, {0, 2}}).GetSelfIntersectionPoints(1e-9), Points{Point(1, 1)});
    PolygonWithHoles ring(k_Plate);
    ring.AddHole(MakeBox_F(3, 3, 5, 5));
    EXPECT_EQ(ring.GetSelfIntersectionPoints(1e-9), (Points{{3, 4}, {4, 3}}));
    EXPECT_EQ(PolygonWithHolesCollection(ring).GetSelfIntersectionPoints(1e-9), (Points{{3, 4}, {4, 3}}));
}

TEST(PolygonWithHoles, IsItsOutlineLessItsHoles) {
    PolygonWithHoles ring(k_Plate);
    const PolygonWithHoles whole = ring;
    ring.AddHole(k_Hole);
    // An empty hole adds nothing, so the count stays at 1.
    ring.AddHole(Polygon());
    EXPECT_EQ(ring.GetNumHoles(), 1);
    EXPECT_FALSE(whole.HasHoles());
    EXPECT_EQ(ring.GetArea(), Area(15));
    EXPECT_EQ(ring.GetNumVertices(), 8);
    EXPECT_EQ(ring.GetVertices().size(), 8u);
    // Every edge has the region on its left.
    const Arcs edges = ring.GetEdges();
    // Half the sum of the vector products is the signed area within chains of straight edges. The
    // outline gives 16, and the hole has to run clockwise here to give -1.
    Area area = 0;
    for (const Arc& edge : edges)
        area += edge.GetStart().ToVector().GetVectorProductWith(edge.GetEnd().ToVector()) * 0.5;
    EXPECT_EQ(area, Area(15));

    // A point on the border of the hole or the outline intersects, while one within the hole
    // misses the region.
    const struct {
        Point p;
        IntersectionType type;
    } cases[] = {{{1.5, 1.5}, k_NoIntersection},
                 {{1, 1.5}, k_Intersecting},
                 {{4, 1}, k_Intersecting},
                 {{3, 3}, k_OtherInsideThis},
                 {{5, 5}, k_NoIntersection}};
    for (const auto& [p, type] : cases) {
        EXPECT_EQ(ring.GetIntersectionType(p, 1e-9), type);
        EXPECT_EQ(ring.IntersectsWith(p, 1e-9), type != k_NoIntersection);
    }

    EXPECT_FALSE(ring.IsSelfIntersecting(1e-9));
    const Polygon eight(Points{{0, 0}, {4, 4}, {4, 0}, {0, 4}}), overlapping = MakeBox_F(1.5, 1.5, 3, 3);
    // A hole outside the outline, an outline that crosses itself, and two holes that overlap
    // between (1.5, 1.5) and (2, 2) each make the region self-intersecting.
    for (const PolygonWithHoles& odd :
         {PolygonWithHoles(k_Plate, PolygonCollection(MakeBox_F(7, 7, 8, 8))), PolygonWithHoles(eight),
          PolygonWithHoles(k_Plate, PolygonCollection(std::vector{k_Hole, overlapping}))})
        EXPECT_TRUE(odd.IsSelfIntersecting(1e-9));
    EXPECT_FALSE(ring == whole || ring == PolygonWithHoles(k_Plate, PolygonCollection(overlapping)));
    EXPECT_EQ(ring.GetMirrored(Line()).GetArea(), Area(15));
    EXPECT_TRUE(whole < ring && !(ring < whole) && !(ring < ring));
    EXPECT_TRUE(ring.IsEqualTo(ring.GetMoved({1e-9, 0}), 1e-8) && !ring.IsEqualTo(whole, 1));

    AssertLog log;
    PolygonWithHoles().AddHole(k_Hole);
    EXPECT_EQ(log.Take(), Texts{"!m_Polygon.empty()"});
}

// Hosts may sort reports by these names.
TEST(PolygonWithHolesCollection, ReportsUnderNamesOfItsOwn) {
    // The handler captures nothing, so the list it writes to must be static.
    static Texts s_Sources;
    AssertHandler_G = [](const char* path, int, const char*, bool*) { s_Sources.push_back(path); };
    const PolygonCollection polygons;
    const PolygonWithHolesCollection regions;
    const PolyArc chain;
    // Each call fails one assert, since an empty collection has no nearest member and its end has
    // no successor. The expected names follow the order of these calls.
    polygons.FindNearest({});
    regions.FindNearest({});
    polygons.begin().GetNext();
    regions.begin().GetNext();
    chain.begin().GetNext();
    AssertHandler_G = nullptr;
    const std::string folder = "lib/math/geometry/source/";
    EXPECT_EQ(s_Sources,
              (Texts{folder + "PolygonCollection", folder + "PolygonWithHolesCollection",
                     folder + "AvlPolygonCollectionImplementation",
                     folder + "AvlPolygonWithHolesCollectionImplementation", folder + "AvlPolyArcImplementation"}));
}

TEST(PolygonWithHolesCollection, AppendsTheSmallerOne) {
    const std::vector<PolygonWithHoles> plates(5, PolygonWithHoles(k_Plate)), holes(2, PolygonWithHoles(k_Hole));
    for (const bool isFirstLarger : {true, false}) {
        PolygonWithHolesCollection a(isFirstLarger ? plates : holes);
        const PolygonWithHolesCollection b(isFirstLarger ? holes : plates), before = a;
        // The members of the larger collection come first, whichever one Append is called on, so
        // position 4 is a plate and 5 a hole in both rounds. Positions noted before the call may
        // therefore name other members afterwards.
        a.Append(b);
        EXPECT_EQ(a.size(), 7);
        EXPECT_EQ(a.GetPolygonsWithHoles()[4].GetPolygon(), k_Plate);
        EXPECT_EQ(a.GetPolygonsWithHoles()[5].GetPolygon(), k_Hole);
        EXPECT_EQ(before.size(), isFirstLarger ? 5 : 2);
    }
    for (const PolygonWithHolesCollection& c :
         {PolygonWithHolesCollection(Polygon()), PolygonWithHolesCollection(PolygonWithHoles()),
          PolygonWithHolesCollection(PolygonCollection())})
        EXPECT_TRUE(c.empty());
}

TEST(PolygonWithHolesCollection, PlacesHolesInTheInnermostOutline) {
    const Polygon island = MakeBox_F(0.5, 0.5, 3, 3), touching = MakeBox_F(0.5, 1, 1, 2);
    // The last hole touches the island's side from within. The one before it touches the plate's corner.
    const PolygonWithHolesCollection placed({k_Plate, island, MakeBox_F(10, 0, 11, 1)},
                                            {k_Hole, MakeBox_F(3, 3, 4, 4), touching});
    // k_Hole lies within the plate too, but the island is the inner of the two. The box from (3,
    // 3) to (4, 4) meets the island just in a corner, so it goes to the plate.
    const auto members = placed.GetPolygonsWithHoles();
    EXPECT_EQ(members[0].GetHoles(), PolygonCollection(MakeBox_F(3, 3, 4, 4)));
    EXPECT_EQ(members[1].GetHoles(), PolygonCollection(std::vector{k_Hole, touching}));
    EXPECT_FALSE(members[2].HasHoles());
    EXPECT_EQ(placed.GetNumHoles(), 3);
    EXPECT_FALSE(placed.ToPolygonCollection().m_Success);
    EXPECT_TRUE(PolygonWithHolesCollection(PolygonCollection(k_Plate)).ToPolygonCollection().m_Success);

    // Of two equal outlines the later one counts as the inner. With true, even a polygon equal to
    // the outline finds it. A box that reaches out to 5 fits into neither.
    const PolygonWithHolesCollection twins(std::vector(2, PolygonWithHoles(k_Plate)));
    EXPECT_EQ(twins.FindInnermostContaining(k_Hole, false).GetPosition(), 1u);
    EXPECT_EQ(twins.FindInnermostContaining(k_Plate, true).GetPosition(), 1u);
    EXPECT_EQ(twins.FindInnermostContaining(MakeBox_F(3, 3, 5, 5), false), twins.end());

    AssertLog log;
    // The hole is larger than the outline, so it finds no place and is left out with an assert.
    EXPECT_EQ(PolygonWithHolesCollection({k_Hole}, {k_Plate}).GetNumHoles(), 0);
    EXPECT_EQ(log.Take(), Texts{"i != ret.end()"});
}

TEST(PolygonWithHolesCollection, DumpsItsMembers) {
    static std::vector<AString> s_Lines;
    DebugSink_G = [](int, const AString& text) { s_Lines.push_back(text); };
    PolygonWithHoles ring(k_Plate);
    ring.AddHole(k_Hole);
    PolygonWithHolesCollection(ring).Dump(L"here");
    DebugSink_G = nullptr;
    EXPECT_FALSE(GetGeomDebug_G());
    // This ends the test if lines are missing, because the checks below index into the list.
    ASSERT_GT(s_Lines.size(), 4u);
    EXPECT_EQ(s_Lines[0], L"\nPWHCollection Dump from here\n");
    EXPECT_EQ(s_Lines[1], L"  PWH1\n");
    EXPECT_EQ(s_Lines[2], L"    Polygon\n");
    EXPECT_EQ(s_Lines.back(), L" --- end print pwh ---\n");
    // The outline has area 16 and the region 15, so this line can come just from the hole, printed
    // once.
    EXPECT_EQ(std::ranges::count(s_Lines, AString(L"   Area: 1.\n")), 1);
}

}  // namespace geom
