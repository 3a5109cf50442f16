/*
 * Checks polygons whose outline is a list of vertices and arc heights, with holes, and whose
 * coordinates are plain numbers or expressions that follow a variable. Most tests build small
 * outlines with known areas, boxes or entries, change them and compare the answers. Copies share
 * one body until one of them changes, so many tests also look at the copy that was left alone.
 * AssertLog collects assertion reports; its Take returns those gathered so far and empties the
 * log, so each check covers what happened since the last one.
 */
#include "math/geometry/2dgraphics/FastPolygon.h"

#include <gmock/gmock.h>

#include <numbers>

#include "math/geometry/2dgraphics/CurveApproximation.h"
#include "math/geometry/2dgraphics/FastPolygonFunctors.h"
#include "math/geometry/2dgraphics/test/VariablesTest.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/test/Print.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Entries = std::vector<rpoint>;

constexpr double k_Pi = std::numbers::pi;
constexpr Sense k_Cw = Sense::kClockwise, k_Ccw = Sense::kCounterClockwise, k_NoSense = Sense::kUnknown;

// An entry between two vertices that bends their edge into an arc. The sign gives the side:
// negative bulges to the right of travel, so outwards on a counter-clockwise outline, and positive
// to the left.
rpoint Height(double h) { return {h, rpoint::k_ControlPt}; }

CFastPolygon Square(double x, double y, double size, Sense sense = k_Ccw) {
    // The constructor takes the centre, while callers here give the lower left corner.
    return CFastPolygon({x + size / 2, y + size / 2}, size, size, sense);
}

// Arc heights are listed along with the vertices, so the result has GetPointCount items and not
// GetVertexCount.
Entries GetEntries(const CFastPolygon& polygon) {
    Entries entries;
    for (int i = 0; i < polygon.GetPointCount(); ++i) entries.push_back(polygon.GetPoint(i));
    return entries;
}

TEST(FastPolygon, IsSharedUntilItChanges) {
    CFastPolygon one = Square(0, 0, 1);
    one.SetUserData(7);
    CFastPolygon other = one;
    EXPECT_TRUE(other.IsSameImpl(one));
    EXPECT_EQ(other.GetUserData(), 7);
    EXPECT_TRUE(other.SetPoint(2, Point(2, 2)));
    EXPECT_EQ(one.GetArea(), 1);
    // Moving the corner (1,1) to (2,2) gives cross products 0 + 2 + 2 + 0, half of which is 2. The
    // first polygon keeps its area of 1, so the edit went to a separate body.
    EXPECT_EQ(other.GetArea(), 2);

    one.SetFlags(CFastPolygon::k_ThreadSafe);
    other = one;
    // With k_ThreadSafe set, neither a copy nor the contour shares the body, though both hold
    // equal entries.
    EXPECT_FALSE(other.IsSameImpl(one) || one.GetContour().IsSameImpl(one));
    EXPECT_TRUE(other.IsEqualTo(one, 0));
    CFastPolygon null;
    null.SetFlags(CFastPolygon::k_ThreadSafe);
    // Copying a null polygon does not carry the flag over.
    EXPECT_EQ(CFastPolygon(null).GetFlags(), 0);
}

TEST(FastPolygon, AnswersWithoutAPolygon) {
    AssertLog log;
    CFastPolygon null;
    EXPECT_TRUE(null.IsNull() && null.IsEmpty() && null.GetBox().IsEmpty() && null.GetHoles().empty());
    EXPECT_TRUE(null.GetArcs(EdgeOrder::kIntended, true).empty());
    EXPECT_EQ(null.GetArea(), 0);
    EXPECT_FALSE(null.IsClosed() || null.IsConvex() || null.IsPointInside({}) || null.IsCircle());
    EXPECT_FALSE(null.InsertPoint(0, Point()) || null.SetPoint(0, Point()) || null.RemoveVertex(0));
    EXPECT_EQ(null.GetPoint(0), Point());
    EXPECT_EQ(null.VertexToIndex(0), -1);
    EXPECT_TRUE(null.ToFlat().IsNull() && null.GetContour().IsNull() && null.GetSingleContour().IsNull());
    null.ApplyFunctor(CFastPolygonTranslate({1, 1}));
    EXPECT_THAT(log.Take(), IsEmpty());
    // The calls above answer with a neutral value or refuse in silence. Adding a hole is reported,
    // because the hole would be lost.
    null.AddHole(Square(0, 0, 1, k_Cw));
    EXPECT_TRUE(null.IsNull());
    EXPECT_THAT(log.Take(), ElementsAre("m_Impl != 0"));

    // A closed outline may be empty: the binary reader makes such outlines, and edits can leave them.
    CFastPolygon empty(Entries(), true, k_Ccw);
    EXPECT_EQ(empty.GetPointCount(), 0);
    EXPECT_TRUE(empty.InsertPoint(0, Point(1, 1)) && empty.GetBox().IsPoint(0));
}

TEST(FastPolygon, MeasuresOutlines) {
    const double r = 0.5;
    // Some areas need care. The two halves of the bow run in opposite senses and cancel to 0. The
    // star turns left at each corner but winds around twice, so it is not convex, and its inner
    // pentagon counts double in the 16. The arc of "most of a disc" has radius (0.64 + 2.56) / 3.2
    // = 1 and centre (1.2,0), so its box reaches beyond its ends, to 2.2 in x and 1 in y.
    const struct {
        const char* name;
        Entries entries;
        Sense sense;
        bool isConvex;
        double area;
        Box box;
    } cases[] = {
        {"square", {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, k_Ccw, true, 1, {0, 0, 1, 1}},
        {"square back", {{0, 0}, {0, 1}, {1, 1}, {1, 0}}, k_Cw, true, 1, {0, 0, 1, 1}},
        {"corner on a side", {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {0, 1}}, k_Ccw, true, 2, {0, 0, 2, 1}},
        {"L", {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}, k_Ccw, false, 3, {0, 0, 2, 2}},
        {"bow", {{0, 0}, {2, 2}, {2, 0}, {0, 2}}, k_Ccw, false, 0, {0, 0, 2, 2}},
        {"spike", {{0, 0}, {2, 0}, {1, 0}, {1, 1}}, k_Ccw, false, 0.5, {0, 0, 2, 1}},
        {"star", {{0, 3}, {-2, -3}, {3, 1}, {-3, 1}, {2, -3}}, k_Ccw, false, 16, {-3, -3, 3, 3}},
        {"circle", {{-1, 0}, Height(-1), {1, 0}, Height(-1)}, k_Ccw, true, k_Pi, {-1, -1, 1, 1}},
        {"stadium",
         {{0, 0}, {2, 0}, Height(-r), {2, 1}, {0, 1}, Height(-r)},
         k_Ccw,
         true,
         2 + k_Pi / 4,
         {-r, 0, 2.5, 1}},
        {"bitten", {{0, 0}, {2, 0}, Height(r), {2, 1}, {0, 1}}, k_Ccw, false, 2 - k_Pi / 8, {0, 0, 2, 1}},
        {"most of a disc",
         {{0.6, -0.8}, Height(-1.6), {0.6, 0.8}},
         k_Ccw,
         true,
         k_Pi - std::acos(0.6) + 0.48,
         {0.6, -1, 2.2, 1}},
        {"nanometres", {{0, 0}, {0, 5e-9}, {5e-9, 5e-9}, {5e-9, 0}}, k_Cw, true, 25e-18, {0, 0, 5e-9, 5e-9}},
        {"too flat to be an arc", {{0, 0}, Height(5e-9), {1, 0}, {1, 1}, {0, 1}}, k_Ccw, true, 1, {0, 0, 1, 1}},
        {"line", {{0, 0}, {1, 0}}, k_Ccw, false, 0, {0, 0, 1, 0}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        // Turning by 33 degrees about an odd centre takes the edges off the axes and the vertices
        // off round numbers. Area, sense and convexity must not change.
        for (const Angle turn : {k_Degree_0, Angle(k_Degrees, 33)}) {
            CFastPolygon polygon(test.entries, true, k_NoSense);
            polygon.ApplyFunctor(CFastPolygonRotate(turn, {7e-4, -3e-4}));
            // The limit is relative because the areas go down to 25e-18, where a fixed limit of
            // 1e-15 would accept 0 as well. An expected area of 0 leaves no scale, so it gets the
            // fixed limit.
            EXPECT_NEAR(polygon.GetArea().ToDouble(), test.area, test.area > 0 ? 1e-9 * test.area : 1e-15);
            EXPECT_EQ(polygon.IsConvex(), test.isConvex);
            // An outline whose signed area cancels to 0 has no sense that could be expected.
            if (test.area > 0) {
                EXPECT_EQ(polygon.GetSense(), test.sense);
            }
        }
        const CFastPolygon polygon(test.entries, true, k_NoSense);
        EXPECT_TRUE(polygon.GetBox().IsEqualTo(test.box, 1e-15));
        // No sense was given, so the measured one is taken as intended. The same entries as an
        // open line enclose nothing and have area 0.
        EXPECT_EQ(polygon.GetIntendedSense(), polygon.GetSense());
        EXPECT_EQ(CFastPolygon(test.entries, false, k_NoSense).GetArea(), 0);
    }
}

TEST(FastPolygon, KnowsCirclesAndPlaces) {
    Circumference circle;
    EXPECT_TRUE(CFastPolygon({1, 2}, 3, k_Cw).IsCircle(0, &circle));
    EXPECT_EQ(circle.m_Center, Point(1, 2));
    EXPECT_EQ(circle.m_Radius, 3);
    // Half of the chord is 1.001 but the heights are 1, so both arcs fall 0.001 short of half
    // circles. That passes with a tolerance of 0.01 and fails with the default.
    const CFastPolygon nearly(Entries{{0, 0}, Height(1), {0, -2.002}, Height(1)}, true, k_NoSense);
    EXPECT_TRUE(nearly.IsCircle(0.01));
    EXPECT_FALSE(nearly.IsCircle() || Square(0, 0, 1).IsCircle(9));
    EXPECT_TRUE(nearly.IsCircle(5, &circle));  // a tolerance larger than the circle
    EXPECT_EQ(circle.m_Radius, 1);
    // The second vertex is off by 1e-12, which the default tolerance has to absorb.
    const double r = 1e-5, off = 1e-12;  // as if stored in whole picometres
    EXPECT_TRUE(CFastPolygon(Entries{{0.1, 0}, Height(r), {0.1 + 2 * r + off, 0}, Height(r)}, true, k_Ccw).IsCircle());
    EXPECT_EQ(Square(0, 0, 2).GetBoundingCircle().m_Radius, std::sqrt(2));
    EXPECT_EQ(CFastPolygon({0, 0}, 1e-3, 5e-10, k_Ccw).GetPointCount(), 4);
    {
        AssertLog log;  // takes the reports about measuring expressions
        // The last entry repeats the first. The answer still has to be one full circle, not two
        // half arcs with an empty edge behind them.
        const Entries repeating{{-2, 0}, Height(-2), {2, 0}, Height(-2), {-2, 0}};
        const CFastPolygon kept(std::vector<VPoint>(repeating.begin(), repeating.end()), true, k_Ccw, nullptr);
        EXPECT_EQ(kept.GetBoundingCircle().m_Radius, 2);
        EXPECT_EQ(kept.GetArcs(EdgeOrder::kAsStored, true).size(), 1u);
    }
    // A circle of radius 0 still gives one arc, whichever way full circles are requested.
    const CFastPolygon degenerate({0, 0}, 0, k_Ccw);
    EXPECT_THAT(degenerate.GetArcs(EdgeOrder::kAsStored, true), ElementsAre(Arc()));
    EXPECT_THAT(degenerate.GetArcs(EdgeOrder::kAsStored, false), ElementsAre(Arc()));

    // A bulge to the right and a bite on the left, both half circles.
    const CFastPolygon polygon(Entries{{0, 0}, {4, 0}, Height(-1), {4, 2}, {0, 2}, Height(1)}, true, k_NoSense);
    // (4.9,1) lies in the bulge, (1.1,1) just beyond the bite and (0.9,0.1) in the corner below
    // it. (2,0) and (4,2) are on the outline, which counts as inside.
    for (const Point p : {Point(2, 1), Point(4.9, 1), Point(1.1, 1), Point(0.9, 0.1), Point(2, 0), Point(4, 2)})
        EXPECT_TRUE(polygon.IsPointInside(p)) << testing::PrintToString(p);
    // (0.5,1) is in the bite. (-1,0) and (-1,2) are level with vertices and straight edges, where
    // a count of crossings along a horizontal line easily goes wrong.
    for (const Point p : {Point(0.5, 1), Point(5.1, 1), Point(4.9, 0.1), Point(2, -0.1), Point(-1, 0), Point(-1, 2)})
        EXPECT_FALSE(polygon.IsPointInside(p)) << testing::PrintToString(p);
    EXPECT_TRUE(polygon.IsPointOnOutline({5.04, 1}, 0.05) && polygon.IsPointOnOutline({0.96, 1}, 0.05));
    // The bulge ends at x = 5, so 5.04 is within 0.05 but not within 0.03. (0,1) lies on the chord
    // of the bite, a full unit from the arc itself, so distances must be taken from the arc.
    EXPECT_FALSE(polygon.IsPointOnOutline({5.04, 1}, 0.03) || polygon.IsPointOnOutline({0, 1}, 0.05));
}

TEST(FastPolygon, MendsAndReportsBadLists) {
    AssertLog log;
    const CFastPolygon polygon(Entries{Height(1), {0, 0}, Height(1), Height(-0.5), {1, 0}, {0, 0}}, true, k_NoSense);
    // The height at the start has no vertex before it and goes. Of the two heights in a row the
    // later one, -0.5, stays. The final (0,0) repeats the start of a closed outline and goes too.
    EXPECT_THAT(GetEntries(polygon), ElementsAre(rpoint(0, 0), Height(-0.5), rpoint(1, 0)));
    EXPECT_EQ(log.Take().size(), 1u);
}

// The same edits on numbers and on quantities.
TEST(FastPolygon, EditsEntries) {
    const rpoint a(0, 0), b(1, 0), c(1, 1), d(0, 1), h = Height(0.1);
    enum Edit { kSet, kInsert, kRemove };
    // A height may not come first or stand next to another height. Removing a vertex also settles
    // the edges beside it: in the closed a h b c, removing a moves h to the end, where it bends
    // the new edge from c to b. In the open line h has no edge left and goes along. Between two
    // arcs the removal is refused, as one height cannot stand for both.
    const struct {
        Entries before;
        bool closed;
        Edit edit;
        int index;
        rpoint point;
        Entries after;  // empty when the edit is refused
    } cases[] = {
        {{a, b, c}, true, kSet, 0, d, {d, b, c}},       {{a, b, c}, true, kSet, 0, h, {}},
        {{a, b, c}, true, kSet, 2, h, {a, b, h}},       {{a, h, b, c}, true, kSet, 2, h, {}},
        {{a, b, h, c}, true, kSet, 1, h, {}},           {{a, b, h, c}, true, kSet, 2, d, {a, b, d, c}},
        {{a, b, c}, true, kInsert, 0, d, {d, a, b, c}}, {{a, b, c}, true, kInsert, 3, h, {a, b, c, h}},
        {{a, b, c}, true, kInsert, 0, h, {}},           {{a, h, b}, true, kInsert, 1, h, {}},
        {{a, h, b}, true, kInsert, 2, h, {}},           {{a, h, b}, true, kInsert, 3, d, {a, h, b, d}},
        {{a, b}, false, kInsert, 2, h, {a, b, h}},      {{}, true, kInsert, 0, a, {a}},
        {{a, b, c}, true, kRemove, 1, {}, {a, c}},      {{a, h, b, c}, true, kRemove, 0, {}, {b, c, h}},
        {{a, h, b, c}, false, kRemove, 0, {}, {b, c}},  {{a, h, b, h}, true, kRemove, 2, {}, {}},
        {{a, h, b, h}, true, kRemove, 0, {}, {}},       {{a, b, h, c}, false, kRemove, 3, {}, {a, b}},
    };
    for (const auto& test : cases) {
        const CFastPolygon numbers(test.before, test.closed, k_Ccw);
        const CFastPolygon quantities(std::vector<VPoint>(test.before.begin(), test.before.end()), test.closed, k_Ccw,
                                      nullptr);
        // The loop variable is a copy, so the edit does not reach the two originals.
        for (CFastPolygon polygon : {numbers, quantities}) {
            const bool isDone = test.edit == kSet      ? polygon.SetPoint(test.index, test.point)
                                : test.edit == kInsert ? polygon.InsertPoint(test.index, test.point)
                                                       : polygon.RemoveVertex(test.index);
            EXPECT_EQ(isDone, !test.after.empty());
            EXPECT_EQ(GetEntries(polygon), isDone ? test.after : test.before);
            EXPECT_EQ(polygon.GetVertexCount(),
                      std::ranges::count_if(GetEntries(polygon), [](const rpoint& p) { return !p.IsControlPt(); }));
            EXPECT_FALSE(polygon.IsParameterized(true));
        }
    }

    AssertLog log;
    CFastPolygon polygon(Entries{a, h, b, c}, true, k_Ccw);
    // Vertices are counted without heights: a is 0, b is 1 and c is 2, while h takes up index 1.
    // Asked for its vertex, h answers with the one before it, 0.
    EXPECT_EQ(polygon.VertexToIndex(1), 2);
    EXPECT_EQ(polygon.VertexToIndex(3), -1);
    EXPECT_EQ(polygon.IndexToVertex(1), 0);
    EXPECT_EQ(polygon.IndexToVertex(3), 2);
    EXPECT_THAT(log.Take(), IsEmpty());
    // Each call has to return false, so the || skips none of them.
    EXPECT_FALSE(polygon.SetPoint(4, a) || polygon.InsertPoint(5, a) || polygon.RemoveVertex(-1));
    EXPECT_EQ(polygon.GetPoint(4), Point(a));
    EXPECT_EQ(polygon.IndexToVertex(4), -1);
    EXPECT_EQ(log.Take().size(), 3u);
}

TEST(FastPolygon, DropsWhatAddsNothing) {
    CFastPolygon polygon(Entries{{0, 0}, {1, 0}, Height(1e-7), {2, 0}, {2, 0}, {2, 1}, {0, 1}, {0, 0.5}}, true, k_Ccw);
    EXPECT_TRUE(polygon.RemoveDuplicatePoints());
    // Just the second (2,0) is an exact repeat, which leaves seven of the eight entries.
    EXPECT_EQ(polygon.GetPointCount(), 7);
    EXPECT_TRUE(polygon.ReduceVertices(1e-6));
    // The arc of height 1e-7 is flatter than the tolerance, so (1,0) can go together with it.
    // (0,0.5) lies on the closing edge from (0,1) to (0,0), so that edge has to be looked at too.
    EXPECT_THAT(GetEntries(polygon), ElementsAre(rpoint(0, 0), rpoint(2, 0), rpoint(2, 1), rpoint(0, 1)));
    EXPECT_FALSE(polygon.ReduceVertices(1e-6) || polygon.RemoveDuplicatePoints());

    CFastPolygon line(Entries{{0, 0}, {5, 0}, {3, 0}}, false, k_NoSense);  // covers all of 0 to 5
    EXPECT_FALSE(line.ReduceVertices(1e-6));
}

TEST(FastPolygon, MovesWithItsHoles) {
    CFastPolygon polygon = Square(0, 0, 10);
    const CFastPolygon outline = polygon;
    AssertLog log;
    for (int i = 0; i < 25; ++i)
        polygon.AddHole(Square(1 + i % 5 * 1.5, 1 + i / 5 * 1.5, 1, k_Cw));  // enough holes for an index
    EXPECT_THAT(log.Take(), IsEmpty());
    polygon.AddHole(Square(9, 9, 0.5, k_Ccw));
    EXPECT_THAT(log.Take(), ElementsAre("hole.IsClosed() && hole.GetSense() != m_Contour.GetSense()"));
    // The last hole runs in the same sense as the outline. It is reported but still added, and its
    // 0.25 is taken off.
    EXPECT_EQ(polygon.GetArea(), 100 - 25 - 0.25);
    EXPECT_FALSE(polygon.IsConvex() || outline.HasHoles());
    EXPECT_TRUE(polygon.GetContour().IsSameImpl(outline));

    // (1.5,1.5) is the middle of the first hole, (2.25,2.25) is in the gap between four holes and
    // (2.01,1.5) is 0.01 from a hole's side. Checking after each move shows whether the box and
    // the places of the holes moved along.
    const auto check = [&](Vector moved) {
        EXPECT_FALSE(polygon.IsPointInside(Point(1.5, 1.5) + moved));
        EXPECT_TRUE(polygon.IsPointInside(Point(2.25, 2.25) + moved));
        EXPECT_TRUE(polygon.IsPointOnOutline(Point(2.01, 1.5) + moved, 0.1));
        EXPECT_EQ(polygon.GetBox(), Box(moved.m_X, moved.m_Y, 10 + moved.m_X, 10 + moved.m_Y));
    };
    check({0, 0});
    polygon.ApplyFunctor(CFastPolygonTranslate({0.75, 0.75}));
    check({0.75, 0.75});
    const CFastPolygon before = polygon;
    polygon.ApplyFunctor(CFastPolygonTranslate({-0.75, -0.75}));
    check({0, 0});
    // In the copy made before moving back, the first hole covers 1.75 to 2.75, so this point is
    // still in it.
    EXPECT_FALSE(before.IsPointInside({2.25, 2.25}));
    EXPECT_TRUE(polygon.SetPoint(2, Point(20, 20)));
    EXPECT_EQ(polygon.GetBox().GetMaxX(), 20);
    EXPECT_EQ(before.GetBox().GetMaxX(), 10.75);

    polygon = before;
    polygon.EraseHole(0);
    EXPECT_TRUE(polygon.IsPointInside({2.25, 2.25}));
    polygon.MarkHole(3);
    polygon.MarkHole(24);
    // 26 holes cover 25.25. Erasing the first leaves 24.25. Marked hole 3 takes another 1 away and
    // hole 24, now the last, is the small one of 0.25, so 23 remains covered.
    EXPECT_EQ(polygon.RemoveMarkedHoles().GetArea(), 100 - 23);
    // With nothing marked, the same body is returned and no copy is made.
    EXPECT_TRUE(before.RemoveMarkedHoles().IsSameImpl(before));
}

TEST(FastPolygon, FindsHolesWhileTheyAreAdded) {
    CFastPolygon plate = Square(0, 0, 300);
    for (int i = 1; i <= 300; ++i) {
        // Asking between the additions matters: whatever the polygon keeps for finding holes has
        // to include the hole that is added next.
        ASSERT_TRUE(plate.IsPointInside({double(i), 1})) << i;
        plate.AddHole(CFastPolygon({double(i), 1}, 0.25, k_Cw));
        // The newest, a middle and the first hole are asked for, so an addition may neither be
        // missed nor hide older holes.
        for (const int hole : {i, (i + 1) / 2, 1}) ASSERT_FALSE(plate.IsPointInside({double(hole), 1})) << i;
        // The last hole is centred on the right side and reaches 300.25. The box covers holes that
        // stick out, so it grows with that one.
        ASSERT_EQ(plate.GetBox().GetMaxX(), std::max(300.0, i + 0.25));
    }
    // The last hole is erased first. In the other order the indices would shift and it would be at
    // 298.
    plate.EraseHole(299);
    plate.EraseHole(0);
    EXPECT_TRUE(plate.IsPointInside({1, 1}) && !plate.IsPointInside({2, 1}));
    EXPECT_EQ(plate.GetBox().GetMaxX(), 300);
}

TEST(FastPolygon, JoinsHolesToItsOutline) {
    CFastPolygon polygon(Entries{{0, 0}, {10, 0}, {10, 10}, {0, 10}, Height(-1)}, true, k_Ccw);
    polygon.AddHole(CFastPolygon({3, 3}, 1, k_Cw));  // the entries of a circle run counter-clockwise
    polygon.AddHole(CFastPolygon(Entries{{7, 5}, {7, 6}, {8, 6}, {8, 5}}, true, k_Cw));
    const CFastPolygon joined = polygon.GetSingleContour();
    EXPECT_FALSE(joined.HasHoles());
    // The outline has 4 vertices. Each hole adds its own and two more for the way in and back: 2 +
    // 2 for the circle and 4 + 2 for the square, 14 together. With one arc height in the outline
    // and two in the circle, there are 17 entries.
    EXPECT_EQ(joined.GetVertexCount(), 14);
    EXPECT_EQ(joined.GetPointCount(), 17);
    EXPECT_NEAR(joined.GetArea().ToDouble(), polygon.GetArea().ToDouble(), 1e-12);
    // The points are in the round hole, in it near its edge, in the square hole, in the plate
    // between them, and in the bulge on the left.
    for (const Point p : {Point(3, 3), Point(3.9, 3), Point(7.5, 5.5), Point(5, 4), Point(-0.1, 5)})
        EXPECT_EQ(joined.IsPointInside(p), polygon.IsPointInside(p)) << testing::PrintToString(p);
}

class FastPolygonVariables : public VariablesTest {
protected:
    // The outline runs from (0,0) to (w,0) and back along an arc of height -w / 2, a half circle
    // above the base. With w = 2 its box is 2 wide and 1 high. The receiver given here gets the
    // messages that CountMessages counts.
    FastPolygonVariables() {
        table.Set(L"w", Value(2.0, Units::kDefaultLength));
        const Value zero(Units::kDefaultLength), w(L"w", Units::kDefaultLength);
        polygon = CFastPolygon({{zero, zero},
                                {w, zero},
                                {Value(L"-w / 2", Units::kDefaultLength), Value(rpoint::k_ControlPt, Units::kNone)}},
                               true, k_Ccw, &receiver);
    }

    CFastPolygon polygon;  // w wide, closed by a half circle
};

TEST_F(FastPolygonVariables, AreFollowed) {
    EXPECT_EQ(polygon.GetBox(), Box(0, 0, 2, 1));
    // Two coordinates of the polygon use w, so setting it brings two messages.
    EXPECT_EQ(CountMessages(L"w", 4), 2);
    EXPECT_EQ(polygon.GetBox(), Box(0, 0, 4, 2));
    EXPECT_TRUE(polygon.IsParameterized(true));

    std::vector<CFastPolygon> polygons;
    for (int i = 0; i < 9; ++i) {
        polygons.push_back(polygon);
        // Copies share one body; after this each has its own, with its own links to the variable.
        polygons.back().MakeUnique();
    }
    // Nine separate copies and the original with two expressions each make 20.
    EXPECT_EQ(CountMessages(L"w", 6), 20);
    CFastPolygon& last = polygons.back();
    EXPECT_EQ(last.GetBox().GetMaxX(), 6);
    EXPECT_TRUE(last.InsertPoint(1, {Value(L"w / 3", Units::kDefaultLength), Value(-1.0, Units::kDefaultLength)}));
    EXPECT_TRUE(last.InsertPoint(0, {Value(L"-w", Units::kDefaultLength), Value(Units::kDefaultLength)}));
    // The inserted w / 3 and -w add two messages, for 22. With w = 3 they give the points (1,-1)
    // and (-3,0), and the half circle is 1.5 high, hence the box in the next check.
    EXPECT_EQ(CountMessages(L"w", 3), 22);
    EXPECT_EQ(last.GetBox(), Box(-3, -1, 3, 1.5));
    EXPECT_TRUE(last.RemoveVertex(1));
    // The removed vertex is (0,0), which has no expression, so the count stays at 22. Index 1 is
    // then the vertex with w / 3, now (2,-1).
    EXPECT_EQ(CountMessages(L"w", 6), 22);
    EXPECT_EQ(last.GetPoint(1), Point(2, -1));
    last.SetVariableContext(nullptr);
    // The last copy has four expressions and drops out: 22 - 4 = 18.
    EXPECT_EQ(CountMessages(L"w", 2), 18);
    polygons.clear();
    // The destroyed polygons must not be called any more; just the original's two remain.
    EXPECT_EQ(CountMessages(L"w", 4), 2);
}

TEST_F(FastPolygonVariables, StayInMirroredAndMovedPolygons) {
    CFastPolygon moved = polygon, turned = polygon;
    polygon.ApplyFunctor(CFastPolygonMirrorX(1));
    polygon.ApplyFunctor(CFastPolygonMirrorY(3));
    moved.ApplyFunctor(CFastPolygonTranslate({1, 1}));
    turned.ApplyFunctor(CFastPolygonRotate(k_Degree_90, {0, 0}));  // keeps no expression
    // Mirroring at 1 turns x into 2 - x, and at 3 turns y into 6 - y. Each mirroring flips the
    // sign of the height, so after both it is -1 again.
    EXPECT_THAT(GetEntries(polygon), ElementsAre(rpoint(2, 6), rpoint(0, 6), Height(-1)));
    table.Set(L"w", Value(4.0, Units::kDefaultLength));
    EXPECT_THAT(GetEntries(polygon), ElementsAre(rpoint(2, 6), rpoint(-2, 6), Height(-2)));
    EXPECT_THAT(GetEntries(moved), ElementsAre(rpoint(1, 1), rpoint(5, 1), Height(-2)));
    // A turn mixes x and y, so the entries stay at the values they had with w = 2. The mirrored
    // and the moved polygon follow w to 4.
    EXPECT_THAT(GetEntries(turned), ElementsAre(rpoint(0, 0), rpoint(0, 2), Height(-1)));
}

TEST_F(FastPolygonVariables, TakePartInEveryAnswer) {
    AssertLog log;
    EXPECT_NEAR(polygon.GetArea().ToDouble(), k_Pi / 2, 1e-15);
    // Measuring the area of a polygon with expressions gives the right answer, but it is reported.
    // The flat copy below answers without a report.
    EXPECT_THAT(log.Take(), ElementsAre("!\"Shouldn't be called\""));
    table.Set(L"w", Value(4.0, Units::kDefaultLength));
    const CFastPolygon flat = polygon.ToFlat();
    // Empties the log, so that the later check covers the flat polygon alone.
    log.Take();
    EXPECT_NEAR(flat.GetArea().ToDouble(), 2 * k_Pi, 1e-15);
    EXPECT_TRUE(flat.IsConvex());
    // A polygon that already holds plain numbers returns its own body.
    EXPECT_TRUE(flat.ToFlat().IsSameImpl(flat));
    EXPECT_THAT(log.Take(), IsEmpty());
    EXPECT_TRUE(polygon.IsPointInside({2, 1.9}) && !polygon.IsPointInside({2, 2.1}));
    CurveApproximation settings;
    // The polygon with expressions and its flat copy have to give the same points, so the
    // approximation uses the current w.
    EXPECT_TRUE(polygon.GetApproximated({}, settings).IsEqualTo(flat.GetApproximated({}, settings), 0));
    EXPECT_GT(polygon.GetApproximated({}, settings).GetPointCount(), 4);

    // One hole moves away. There are enough other holes for an index.
    CFastPolygon plate = Square(-100, -100, 200);
    for (int i = 0; i < 20; ++i) plate.AddHole(Square(-90 + 5 * i, 50, 1, k_Cw));
    const Value w(L"w", Units::kDefaultLength), more(L"w + 1", Units::kDefaultLength), zero(Units::kDefaultLength),
        one(1.0, Units::kDefaultLength);
    // No receiver is given, so no message announces that this hole moves. It covers x from 4 to 5
    // now and from 7 to 8 once w is 7, and the answers have to follow without one.
    plate.AddHole(CFastPolygon({{w, zero}, {w, one}, {more, one}, {more, zero}}, true, k_Cw, nullptr));
    EXPECT_FALSE(plate.IsPointInside({4.5, 0.5}));
    table.Set(L"w", Value(7.0, Units::kDefaultLength));
    EXPECT_TRUE(plate.IsPointInside({4.5, 0.5}));
    EXPECT_FALSE(plate.IsPointInside({7.5, 0.5}));

    CFastPolygon square = Square(0, 0, 1);
    // One expression is enough to make this square of numbers follow w. The fixture's polygon
    // sends two messages and this vertex the third.
    EXPECT_TRUE(square.SetPoint(1, {w, zero}, &receiver));
    EXPECT_EQ(CountMessages(L"w", 3), 3);
    EXPECT_EQ(square.GetBox().GetMaxX(), 3);
}

TEST(FastPolygon, IsTransformedEntryByEntry) {
    const CFastPolygon polygon(Entries{{0, 0}, {2, 0}, Height(-0.5), {2, 1}}, true, k_Ccw);
    const double area = polygon.GetArea().ToDouble();
    // Lengths grow with the scale and areas with its square. A functor that changes no entry must
    // leave the body shared. Each one is also run on quantities, which have to end up with the
    // same entries.
    const auto check = [&](const CFastPolygonPointFunctor& functor, const Entries& expected, double scale) {
        CFastPolygon changed = polygon;
        changed.ApplyFunctor(functor);
        EXPECT_EQ(GetEntries(changed), expected);
        EXPECT_NEAR(changed.GetArea().ToDouble(), area * scale * scale, 1e-14);
        EXPECT_EQ(changed.IsSameImpl(polygon), expected == GetEntries(polygon));
        CFastPolygon quantities = polygon.ToParameterized(nullptr);
        quantities.ApplyFunctor(functor);
        EXPECT_EQ(GetEntries(quantities), expected);
    };
    const Transform3D tilt = Transform3D::FromAxisRotation({1, 0, 0}, Angle(k_Degrees, 60));
    check(CFastPolygonTransform({}), GetEntries(polygon), 1);
    // Scaling by 3 about (1,0) sends x = 0 to 1 - 3 = -2 and x = 2 to 4. The height is a length,
    // so it becomes -1.5.
    check(CFastPolygonTransform(Scaling({1, 0}, 3)), {{-2, 0}, {4, 0}, Height(-1.5), {4, 3}}, 3);
    // Mirroring at the diagonal swaps x and y. It also reverses the turning sense, so the height
    // changes its sign to keep the bulge outside.
    check(CFastPolygonTransform(Line({0, 0}, {1, 1})), {{0, 0}, {0, 2}, Height(0.5), {1, 2}}, 1);
    check(CFastPolygonTransform3D(tilt), GetEntries(polygon), 1);
    check(CFastPolygonTransform3D(Transform3D::MirrorX()), GetEntries(polygon), 1);
    // The tilt and the mirroring in space left the entries alone in the two checks above, so of
    // this combination just the factor 2 shows.
    check(CFastPolygonTransform3D(tilt.Multiply(Transform3D::FromScaling({}, 2))), {{0, 0}, {4, 0}, Height(-1), {4, 2}},
          2);
    check(CFastPolygonMirrorX(1), {{2, 0}, {0, 0}, Height(0.5), {0, 1}}, 1);
    check(CFastPolygonMirrorY(1), {{0, 2}, {2, 2}, Height(0.5), {2, 1}}, 1);
    check(CFastPolygonTranslate({1, 1}), {{1, 1}, {3, 1}, Height(-0.5), {3, 2}}, 1);
    check(CFastPolygonRotate(k_Degree_90, {0, 0}), {{0, 0}, {0, 2}, Height(-0.5), {-1, 2}}, 1);
}

TEST(FastPolygon, GivesEdgesAndPoints) {
    // Stored clockwise, but meant to run counter-clockwise.
    const CFastPolygon polygon(Entries{{0, 0}, {0, 2}, {2, 2}, Height(1), {2, 0}}, true, k_Ccw);
    const Arc left({0, 0}, {0, 2}), top({0, 2}, {2, 2}), right({2, 2}, {2, 0}, 1), bottom({2, 0}, {0, 0});
    EXPECT_THAT(polygon.GetArcs(EdgeOrder::kAsStored, true), ElementsAre(left, top, right, bottom));
    // Running backwards needs both the edges in reverse order and each edge turned around, or the
    // ends would not meet.
    const std::vector<Arc> reversed{bottom.GetReversed(), right.GetReversed(), top.GetReversed(), left.GetReversed()};
    EXPECT_EQ(polygon.GetArcs(EdgeOrder::kIntended, true), reversed);
    EXPECT_EQ(polygon.GetArcs(EdgeOrder::kCounterClockwise, true), reversed);
    const Circumference unit({0, 0}, 1);
    EXPECT_THAT(CFastPolygon({0, 0}, 1, k_Cw).GetArcs(EdgeOrder::kIntended, true),
                ElementsAre(MakeFullCircleArc_G(unit, Azimuth(), k_CW)));

    CurveApproximation settings;
    settings.ArcAngle = k_Degree_45;
    const double s = std::sqrt(0.5);
    const auto isNear = [](const Point& p, const Point& q) { return p.IsEqualTo(q, 1e-15); };
    const auto getPoints = [&](const CFastPolygon& p, const Transformation& t) {
        std::vector<Point> points;
        p.GetApproximationPoints(t, settings, points);
        return points;
    };
    // Steps of 45 degrees cut the half circle around (2,1) into four chords, with three points
    // between the two corners.
    const std::vector<Point> expected{{0, 0}, {2, 0}, {2 + s, 1 - s}, {3, 1}, {2 + s, 1 + s}, {2, 2}, {0, 2}};
    EXPECT_TRUE(std::ranges::equal(getPoints(polygon, {}), expected, isNear));
    // The mirrored outline is still listed counter-clockwise, as intended. That is the stored
    // order here, since the mirroring has turned it around.
    const std::vector<Point> mirrored{{0, 0}, {0, 2}, {-2, 2}, {-2 - s, 1 + s}, {-3, 1}, {-2 - s, 1 - s}, {-2, 0}};
    EXPECT_TRUE(std::ranges::equal(getPoints(polygon, Transformation(Line({0, 0}, {0, 1}))), mirrored, isNear));

    settings = {};
    const std::vector<Point> circle = getPoints(CFastPolygon({0, 0}, 1, k_Cw), {});
    ASSERT_EQ(circle.size(), 8u);
    EXPECT_EQ(circle[0], Point(1, 0));
    EXPECT_TRUE(circle[2].IsEqualTo({0, -1}, 1e-15));
    settings.Max = 5;
    EXPECT_EQ(getPoints(CFastPolygon({0, 0}, 1, k_Cw), {}).size(), 8u);

    settings.Max = 2;
    std::vector<Point> points;
    std::vector<CurvePointInfo> infos;
    CFastPolygon holed = polygon;
    holed.AddHole(Square(0.5, 0.5, 1, k_Cw));
    // With a Max of 2 the half circle keeps one middle point, (3,1). That makes five points for
    // the outline and four for the hole.
    EXPECT_EQ(holed.GetApproximationPointsWithInfo({}, settings, points, infos, 1e-9, true), 5 + 4);
    const auto isInfo = [&](size_t i, CurvePointInfo::Kind kind, double radius) {
        return infos[i].m_Kind == kind && infos[i].m_Radius == radius;
    };
    // The radius belongs to the edge that leaves a point: the vertex (2,0) starts the arc and has
    // -1, while (2,2) ends it and has 0. Index 5 is the first point of the hole.
    EXPECT_TRUE(isInfo(0, CurvePointInfo::k_First, 0) && isInfo(1, CurvePointInfo::k_Vertex, -1) &&
                isInfo(2, CurvePointInfo::k_OnArc, -1) && isInfo(3, CurvePointInfo::k_Vertex, 0) &&
                isInfo(5, CurvePointInfo::k_First, 0));
    EXPECT_EQ(infos[2].m_Center, Point(2, 1));
    // Points closer than 1.5 to the one before are dropped. (3,1) is 1.41 from (2,0) and goes, and
    // the hole with its sides of 1 shrinks to a single point. The results are added behind the
    // nine already there.
    EXPECT_EQ(holed.GetApproximationPointsWithInfo({}, settings, points, infos, 1.5, true), 4 + 1);
    {
        AssertLog log;
        EXPECT_EQ(CFastPolygon::ValidatePointsWithInfo(points, infos, 1e-9), 9 + 5);
        EXPECT_THAT(log.Take(), IsEmpty());
        // A repeat of the first point, wrongly marked as lying on an arc, is put in front. The
        // validation has to drop the extra point and leave a proper first one, with one report.
        points.insert(points.begin(), points[0]);
        infos.insert(infos.begin(), CurvePointInfo{CurvePointInfo::k_OnArc, 0, Point()});
        EXPECT_EQ(CFastPolygon::ValidatePointsWithInfo(points, infos, 1e-9), 9 + 5);
        EXPECT_TRUE(isInfo(0, CurvePointInfo::k_First, 0));
        EXPECT_EQ(log.Take().size(), 1u);
        // One info fewer than points means that they no longer match, so both lists are emptied.
        infos.pop_back();
        EXPECT_EQ(CFastPolygon::ValidatePointsWithInfo(points, infos, 1e-9), 0);
        EXPECT_TRUE(points.empty() && infos.empty());
    }
    std::vector<std::vector<Point>> lists;
    EXPECT_EQ(holed.GetApproximationPointLists({}, settings, lists), 5 + 4);
    EXPECT_EQ(lists.size(), 2u);
    // The half circle became a triangle with base 2 and height 1, so it adds 1 to the square's 4,
    // and the hole takes 1 away.
    EXPECT_EQ(holed.GetApproximated({}, settings).GetArea(), 4 + 1 - 1);
    for (const auto& [sense, ofHoles] : {std::pair(k_Ccw, k_Cw), std::pair(k_Cw, k_Ccw)}) {
        AssertLog log;
        CFastPolygon plate = Square(0, 0, 9, sense);
        // One of the two holes runs in the same sense as the plate, which is reported once. The
        // approximated polygon must have both running against its outline, without another report.
        for (const Sense given : {k_Cw, k_Ccw}) plate.AddHole(Square(given == k_Cw ? 1 : 3, 1, 1, given));
        EXPECT_EQ(log.Take().size(), 1u);
        const CFastPolygon approximated = plate.GetApproximated({}, settings);
        for (const CFastPolygon& hole : approximated.GetHoles()) EXPECT_EQ(hole.GetIntendedSense(), ofHoles);
        EXPECT_THAT(log.Take(), IsEmpty());
    }
    // The entries keep their order, so the mirrored square runs clockwise.
    EXPECT_EQ(GetEntries(Square(0, 0, 1).GetApproximated(Transformation(Line({0, 0}, {0, 1})), settings)),
              (Entries{{0, 0}, {-1, 0}, {-1, 1}, {0, 1}}));
    CFastPolygon(Entries{{0, 0}, Height(5e-9), {1, 0}}, false, k_NoSense)
        .GetApproximationPointsWithInfo({}, settings, points, infos, 1e-9, true);
    // The lists were emptied above, so index 0 is the start of this line. An arc of height 5e-9
    // counts as straight and has radius 0.
    EXPECT_TRUE(isInfo(0, CurvePointInfo::k_First, 0));

    const CFastPolygon line(Entries{{0, 0}, {1, 0}, {1, 1}}, false, k_NoSense);
    EXPECT_EQ(getPoints(line, {}), (std::vector<Point>{{0, 0}, {1, 0}, {1, 1}}));

    std::vector<double> triplets(15, -1);
    EXPECT_EQ(polygon.GetVertexTriplets(Vector(1, 0), 9, triplets), 5);
    // Each entry has three numbers, shifted by (1,0) and with 9 as the third, in counter-clockwise
    // order. The place of the arc height is counted but not written, so it keeps its -1.
    EXPECT_THAT(triplets, ElementsAre(1, 0, 9, 3, 0, 9, -1, -1, -1, 3, 2, 9, 1, 2, 9));
    AssertLog log;
    std::vector<float> tooFew(14);
    // Five entries need 15 numbers. With room for 14 the result is 0.
    EXPECT_EQ(polygon.GetVertexTripletsFloat({}, 9, tooFew), 0);
}

TEST(FastPolygon, IsCompared) {
    const auto makeWithHoles = [](std::vector<double> places) {
        CFastPolygon polygon = Square(0, 0, 100);
        for (const double x : places) polygon.AddHole(Square(x, 1, 1, k_Cw));
        return polygon;
    };
    const CFastPolygon one = makeWithHoles({2, 5, 8}), other = makeWithHoles({8, 2, 5});
    EXPECT_TRUE(one.IsEqualTo(makeWithHoles({2, 5, 8.01}), 0.1));
    // IsEqualTo pairs the holes by position, so the same holes in another order are not equal.
    // IsEquivalentTo finds them in any order.
    EXPECT_FALSE(one.IsEqualTo(makeWithHoles({2, 5, 8.01}), 0) || one.IsEqualTo(other, 0.1));
    EXPECT_TRUE(one.IsEquivalentTo(other, 0.1));
    // Both holes at 2 match the one at 2, but it may be used just once, so the hole at 5 stays
    // without a partner.
    EXPECT_FALSE(one.IsEquivalentTo(makeWithHoles({8, 2, 5, 11}), 0.1) ||
                 makeWithHoles({2, 2}).IsEquivalentTo(makeWithHoles({2, 5}), 0.1));
    const CFastPolygon open(GetEntries(Square(0, 0, 1)), false, k_NoSense);
    // Equivalence also looks past the difference between an open and a closed outline.
    EXPECT_TRUE(open.IsEquivalentTo(Square(0, 0, 1), 0.1) && !open.IsEqualTo(Square(0, 0, 1), 0.1));
    CFastPolygon withEmptyHole = one;
    withEmptyHole.AddHole(CFastPolygon(Entries{}, true, k_Cw));
    EXPECT_TRUE(withEmptyHole.IsEquivalentTo(withEmptyHole, 0.1));

    // These polygons are listed in the order that `Compare` defines.
    const CFastPolygon polygons[] = {
        CFastPolygon(Entries{{0, 0}, {1, 0}, {1, 1}, {1, 2}, {0, 2}}, true, k_Ccw),
        Square(0, 0, 100),
        CFastPolygon(Entries{{0, 0}, {100, 0}, {100, 100}, Height(1), {0, 100}}, true, k_Ccw),
        makeWithHoles({2, 5}),
        one,
        other,
        CFastPolygon(Entries{{0, 0}, {1, 0}, {1, 1}, {1, 2}}, false, k_NoSense),
        CFastPolygon(Entries{{0, 0}, {1, 0}, {1, 1}}, true, k_Ccw),
        CFastPolygon(),
    };
    // More vertices come first. With equal numbers, closed comes before open and fewer holes
    // before more; the null polygon is last. Trying all pairs in both directions also shows that
    // swapping turns the sign and that each polygon equals itself. The comparison i > j supplies
    // the 1 or the 0.
    for (size_t i = 0; i < std::size(polygons); ++i)
        for (size_t j = 0; j < std::size(polygons); ++j)
            EXPECT_EQ(polygons[i].Compare(polygons[j], 1e-9), i < j ? -1 : i > j) << i << " with " << j;
}

TEST(FastPolygon, IsMadeFromShapesAndBack) {
    const Point a(0, 0), b(1, 0);
    EXPECT_THAT(GetEntries(ToFastPolygon_G(a, b)), ElementsAre(a, b));
    EXPECT_THAT(GetEntries(ToFastPolygon_G(Arc(a, b, 0.25))), ElementsAre(a, Height(0.25), b));
    const CFastPolygon ring = ToFastPolygon_G(MakeFullCircleArc_G(Circumference(a, 1), Azimuth(), k_CW));
    // A full circle becomes an open line whose ends meet, so it takes two half arcs and repeats
    // its first vertex.
    EXPECT_THAT(GetEntries(ring), ElementsAre(rpoint(-1, 0), Height(-1), b, Height(-1), rpoint(-1, 0)));
    EXPECT_FALSE(ring.IsClosed());
    EXPECT_EQ(ToFastPolygon_G(Box(0, 1, 2, 4), k_Cw).GetBox(), Box(0, 1, 2, 4));

    const PolygonWithHoles plate(Polygon(Box(0, 0, 9, 9), 1),
                                 PolygonCollection({Polygon(Circumference({3, 3}, 1)), Polygon(Box(5, 5, 7, 7), 0)}));
    for (const Sense sense : {k_Cw, k_Ccw}) {
        const CFastPolygon polygon = ToFastPolygon_G(plate, sense);
        ASSERT_EQ(polygon.GetHoles().size(), 2u);
        // Holes have to run against the outline, whichever sense was requested for it.
        EXPECT_NE(polygon.GetHoles()[0].GetIntendedSense(), sense);
        EXPECT_NEAR(polygon.GetArea().ToDouble(), plate.GetArea().ToDouble(), 1e-12);
        PolygonWithHoles back;
        ASSERT_TRUE(ToPolygonWithHoles_G(polygon, back));
        EXPECT_NEAR(back.GetArea().ToDouble(), plate.GetArea().ToDouble(), 1e-12);
        // The round hole must still be a circle after the way there and back, not a polygon with
        // many sides.
        EXPECT_TRUE(back.GetHoles().GetPolygons()[0].IsCircle(0));
        const auto chains = polygon.ToPolyArcs(EdgeOrder::kIntended, true);
        ASSERT_EQ(chains.size(), 3u);
        for (const auto& [chain, isClockwise] : chains) EXPECT_EQ(chain.GetSense(), isClockwise ? k_CW : k_CCW);
        PolygonWithHolesCollection collection;
        // The ring is open and the third item is null, so just the two plates are added. The call
        // succeeds if it adds something; with the ring alone it fails.
        EXPECT_TRUE(AddFastPolygonsToCollection_G(std::vector{ring, polygon, CFastPolygon(), polygon}, collection));
        EXPECT_EQ(collection.size(), 2);
        EXPECT_EQ(ToFastPolygons_G(collection, sense).size(), 2u);
        EXPECT_FALSE(AddFastPolygonsToCollection_G(std::vector{ring}, collection));
        EXPECT_FALSE(ToPolygonWithHolesCollection_G(ring, collection));
    }
}

TEST(FastPolygon, RelatesToOthers) {
    const CFastPolygon square = Square(0, 0, 4), inner = Square(1, 1, 1, k_Cw), far = Square(5, 0, 1);
    const CFastPolygon line = ToFastPolygon_G({1, 1}, {2, 2}), across = ToFastPolygon_G({2, 1}, {1, 2});
    // The rows refer to the polygons above and do not copy them. The gap between square and far is
    // 1, so an accuracy of 0.5 keeps them apart and 1 makes them touch. The line from (1,1) to
    // (2,2) is the diagonal of inner: its ends are on the outline, which counts as intersecting
    // and not as inside.
    const struct {
        const CFastPolygon &a, &b;
        Unit accuracy;
        IntersectionType relation;
    } cases[] = {
        {square, far, 0.5, k_NoIntersection},
        {square, far, 1, k_Intersecting},
        {square, inner, 0, k_OtherInsideThis},
        {inner, square, 0, k_ThisInsideOther},
        {square, line, 0, k_OtherInsideThis},
        {line, square, 0, k_ThisInsideOther},
        {line, across, 0, k_Intersecting},
        {line, inner, 0, k_Intersecting},
        {square, kNullFastPolygon, 9, k_NoIntersection},
    };
    for (const auto& test : cases)
        EXPECT_EQ(GetFastPolygonIntersectionType(test.a, test.b, test.accuracy), test.relation) << &test - cases;
}

}  // namespace
}  // namespace geom
