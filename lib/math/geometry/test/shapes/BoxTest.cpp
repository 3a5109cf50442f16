/*
 * Checks how boxes are built, numbered, compared, cut and transformed, mostly on one small room
 * whose results can be worked out by hand. Boxes can also be empty or reach without bounds, and
 * both kinds must behave like ordinary ones. For endless boxes a random test compares the answers
 * with those of the same box cut off far away. Where a wrong argument or a failed assertion
 * matters, an AssertLog is created before the calls and read after them.
 */
#include "math/geometry/Box.h"

#include <gtest/gtest.h>

#include "math/geometry/Results.h"
#include "math/geometry/Segment.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"
#include "plinth/Block.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

const Box k_Room(0, 0, 4, 2);

TEST(Box, IsMadeInManyWays) {
    const double all = k_InfiniteUnit.ToDouble();
    EXPECT_EQ(Box(4, 0, 0, 2), k_Room);
    EXPECT_EQ(Box(Segment({4, 2}, {0, 0})), k_Room);
    EXPECT_EQ(Box({2, 1}, 4, 2), k_Room);
    EXPECT_EQ(Box({2, 1}, -4, 2), k_Room);
    // A quadrant number and an origin give a box that is endless on two sides. Quadrant 2 of (3,
    // 5) holds x up to 3 and y from 5; quadrant 4 holds x from 3 and y up to 5.
    EXPECT_EQ(Box(2, {3, 5}), Box(-all, 5, 3, all));
    EXPECT_EQ(Box(4, {3, 5}), Box(3, -all, all, 5));

    AssertLog log;
    // There is no quadrant 5: the box comes out empty and one assertion is logged.
    EXPECT_TRUE(Box(5, {3, 5}).IsEmpty());
    EXPECT_EQ(log.Take().size(), 1u);
}

TEST(Box, NumbersCornersAndSides) {
    EXPECT_EQ(k_Room.GetCorners(k_CCW), (std::vector<Point>{{4, 2}, {0, 2}, {0, 0}, {4, 0}}));
    EXPECT_EQ(k_Room.GetCorners(k_CW), (std::vector<Point>{{4, 0}, {0, 0}, {0, 2}, {4, 2}}));
    // GetSide counts from the right side, but GetSides begins at the corner (4, 2), so its first
    // entry is the top, which is side 1. Don't use an index of one for the other.
    EXPECT_EQ(k_Room.GetSide(0), Segment({4, 0}, {4, 2}));
    EXPECT_EQ(k_Room.GetSides().front(), Segment({4, 2}, {0, 2}));
    EXPECT_EQ(k_Room.GetSides(k_CW).front(), Segment({4, 2}, {4, 0}));
    EXPECT_EQ(k_Room.GetDiagonal(1), Segment({0, 0}, {4, 2}));
    EXPECT_EQ(k_Room.GetDiagonal(2), Segment({4, 0}, {0, 2}));
    EXPECT_EQ(k_Room.GetCornerFacing({-9, 9}), Point(0, 2));
}

// The lines of the two diagonals part the plane into four wedges, one for each side: 0 right, 1
// top, 2 left, 3 bottom. The point (8, 4) is on the first diagonal's line, as 4 = 8 / 2, and (8,
// -2) on the second's, as -2 = 2 - 8 / 2.
TEST(Box, TellsTheSideThatFacesAPoint) {
    const struct {
        Point p;
        int side;
    } cases[] = {{{9, 1}, 0},  {{2, 9}, 1}, {{-9, 1}, 2},
                 {{2, -9}, 3}, {{8, 4}, 1}, {{-4, -2}, 3},  // on the line of the first diagonal: the top or the bottom
                 {{8, -2}, 0}, {{-4, 4}, 2}};               // on the line of the second diagonal: the right or the left
    for (const auto& c : cases)
        EXPECT_EQ(k_Room.GetSideFacing(c.p), k_Room.GetSide(c.side)) << testing::PrintToString(c.p);
}

TEST(Box, KnowsTheQuadrantOfAllItsPoints) {
    int quadrant = 0;
    // The quadrant is counted from the given point and must hold the whole box. Seen from (-1, 0)
    // the room is to the right and not below, which is quadrant 1. From (2, 5) it spreads to both
    // sides, so there is no answer.
    EXPECT_TRUE(k_Room.GetQuadrant({-1, 0}, &quadrant));
    EXPECT_EQ(quadrant, 1);
    EXPECT_TRUE(k_Room.GetQuadrant({5, 2}, &quadrant));  // level with the top: the third quadrant begins there
    EXPECT_EQ(quadrant, 3);
    EXPECT_FALSE(k_Room.GetQuadrant({2, 5}, &quadrant));
    EXPECT_FALSE(k_Room.GetQuadrant({1, 1}, &quadrant));
}

TEST(Box, GrowsAndShrinks) {
    EXPECT_EQ(k_Room.GetExpanded(1), Box(-1, -1, 5, 3));
    // Shrinking by 1 uses up the height of 2 and leaves a flat box, which is not empty yet. A
    // little more makes it empty, and an empty box can't be grown back.
    EXPECT_EQ(k_Room.GetExpanded(-1), Box(1, 1, 3, 1));
    EXPECT_TRUE(k_Room.GetExpanded(-1.0000001).IsEmpty());
    EXPECT_TRUE(Box().GetExpanded(5).IsEmpty());
}

TEST(Box, OrdersAndComparesEmptyOnesToo) {
    // Empty on different axes, yet equal, since neither holds a point. A box with points sorts
    // before an empty one and differs from it at whatever accuracy.
    const Box flat(Range_T<double>(), {0, 1}), thin({0, 1}, Range_T<double>());
    EXPECT_TRUE(flat.IsEqualTo(thin, 0));
    EXPECT_FALSE(k_Room.IsEqualTo(Box(), 100));
    EXPECT_TRUE(k_Room < flat);
    EXPECT_FALSE(flat < k_Room);
    EXPECT_TRUE(k_Room < Box(0, 1, 4, 2));
}

TEST(Box, MeetsWithinAnAccuracy) {
    EXPECT_EQ(k_Room.GetIntersection(Box(3, 1, 9, 9), 0), Box(3, 1, 4, 2));
    // Each box is grown by half the accuracy. With 1, the room reaches 4.5 and the other box
    // starts at 4, so they share 4 to 4.5. With 0.25 they end at 4.125 and start at 4.375, and
    // nothing is shared.
    EXPECT_EQ(k_Room.GetIntersection(Box(4.5, 0, 9, 9), 1), Box(4, -0.5, 4.5, 2.5));
    EXPECT_TRUE(k_Room.GetIntersection(Box(4.5, 0, 9, 9), 0.25).IsEmpty());
    // The point found is halfway between (5, 1) and the nearest point of the room, (4, 1).
    EXPECT_EQ(k_Room.GetIntersectionWithPoint({5, 1}, 1).m_Value, Point(4.5, 1));
    EXPECT_FALSE(k_Room.GetIntersectionWithPoint({5, 1}, 0.5).m_Success);
    // The half plane is on the left of the line. Along y = 2 it lies below for one direction and
    // above for the other, and the second one still touches the top side.
    EXPECT_TRUE(k_Room.IntersectsWithHalfPlane(Line({9, 2}, {0, 2})) &&
                k_Room.IntersectsWithHalfPlane(Line({0, 2}, {9, 2})));
    EXPECT_FALSE(k_Room.IntersectsWithHalfPlane(Line({0, 3}, {9, 3})));
}

TEST(Box, CutsSegmentsExactlyAtItsBorder) {
    const struct {
        Segment s, piece;
    } cases[] = {{{{9, 1}, {-9, 1}}, {{4, 1}, {0, 1}}},   // keeps its direction
                 {{{1, -7}, {1, 1}}, {{1, 0}, {1, 1}}},   // one end inside
                 {{{-1, -1}, {9, 9}}, {{0, 0}, {2, 2}}},  // through a corner and the top
                 {{{3, 3}, {5, 1}}, {{4, 2}, {4, 2}}},    // a corner alone
                 {{{1, 1}, {2, 1}}, {{1, 1}, {2, 1}}}};
    for (const auto& c : cases) {
        const SuccessValue_T<Segment> found = k_Room.GetIntersectionWithSegment(c.s, 0);
        EXPECT_TRUE(found.m_Success);
        EXPECT_EQ(found.m_Value, c.piece);
    }
    // On this segment x + y is 7, while the room's corner (4, 2) reaches only 6. Comparing
    // bounding boxes alone would report a hit.
    EXPECT_FALSE(k_Room.GetIntersectionWithSegment({{3, 4}, {7, 0}}, 0).m_Success);  // their boxes meet
    // Here the box is grown by the full accuracy, to 4.5 and 2.5. The segment falls by 0.25 per
    // unit, so it is at 2.5 for x = 2 and at 1.875 for x = 4.5.
    EXPECT_EQ(k_Room.GetIntersectionWithSegment({{1, 2.75}, {9, 0.75}}, 0.5).m_Value, Segment({2, 2.5}, {4.5, 1.875}));
    EXPECT_EQ(k_Room.GetIntersectionWithLine(Line({0, 1}, {-1, 1}), 0).m_Value, Segment({4, 1}, {0, 1}));
}

TEST(Box, IsGrownOnEachAxisForLinesAndSegments) {
    // The point is 0.08 beyond the corner on both axes. Grown by 0.1 the box reaches (4.1, 2.1)
    // and holds it, though the straight distance is larger. Grown by 0.07 its corner has x + y =
    // 6.14, and the slanted line with 6.16 passes by.
    const Point p(4.08, 2.08);  // 0.113 from the corner
    for (const Unit accuracy : {0.1, 0.07}) {
        const bool isNear = k_Room.IntersectsWithPoint(p, accuracy);
        const Line line(p, p + Vector(1, -1));
        EXPECT_EQ(k_Room.IntersectsWithSegment({p, p}, accuracy), isNear);
        EXPECT_EQ(k_Room.IntersectsWithSegment({p + Vector(1, -1), p + Vector(-1, 1)}, accuracy), isNear);
        EXPECT_EQ(k_Room.IntersectsWithLine(line, accuracy), isNear);
        EXPECT_EQ(k_Room.GetIntersectionWithLine(line, accuracy).m_Success, isNear);
    }
}

TEST(Box, AnswersWithoutBoundsAsWithFarOnes) {
    AssertLog log;
    // Doubles as large as these bounds are more than 1e-4 apart, so arithmetic that mixes them
    // with the segment's coordinates would destroy it. It must come back unchanged.
    const Segment tiny({0, 0}, {1e-4, 1e-4});
    for (const Box& box : {k_BigBox, Box(Point(), 2e12)})
        EXPECT_EQ(box.GetIntersectionWithSegment(tiny, 0).m_Value, tiny);
    EXPECT_EQ(Box(2, {0, 0}).GetDistanceSegmentToBox(Box(3, {1, -2}), DistanceSegment()).m_Segment,
              Segment({0, 0}, {0, -2}));

    RandomShapes random(1);
    // Braces evaluate their items from left to right, so the seed fixes which draw becomes x.
    const auto draw = [&] { return Point{double(random.GetInt(-5, 5)), double(random.GetInt(-5, 5))}; };
    for (int i = 0; i < 1500; ++i) {
        const Point origin = draw(), a = draw(), b = draw(), c = draw();
        if (a == b) continue;
        const Box quadrant(random.GetInt(1, 4), origin), level = Line(origin, Azimuth(), k_AlongLine).GetBBox();
        const Box endless[] = {quadrant, quadrant, quadrant | level, level, k_BigBox};
        // A slanted line through two of these whole points changes at most tenfold more on one
        // axis than on the other. It therefore meets the upright or level line through the origin
        // point within 5 + 10 * 10 = 105, and cutting the box far beyond that must not change an
        // answer.
        const Box box = endless[i % 5], far = box & Box(Point(), 2000);
        const Segment segment(a, b);
        const Line line(a, b);
        const Arc arc(a, b, random.GetDouble(-3, 3));
        const Circle disc(a, random.GetInt(0, 4));
        const Triangle triangle(a, b, c);
        const Polygon polygon(Box(a, b), 0);
        SCOPED_TRACE(i);
        for (const Shape s : std::initializer_list<Shape>{a, segment, line, arc, disc, triangle, polygon}) {
            const DistanceSegment found = box.GetDistanceSegment(s, DistanceSegment());
            ASSERT_NEAR(found.GetLength().ToDouble(), far.GetDistance(s).ToDouble(), 1e-12);
            ASSERT_EQ(box.GetIntersectionType(s, 1e-9), far.GetIntersectionType(s, 1e-9));
        }
        ASSERT_EQ(box.IntersectsWithSegment(segment, 0), far.GetDistanceToSegment(segment) == 0);
        ASSERT_EQ(box.IntersectsWithLine(line, 0), far.GetDistanceToLine(line) == 0);
        ASSERT_EQ(box.GetIntersectionWithSegment(segment, 0).m_Value,
                  far.GetIntersectionWithSegment(segment, 0).m_Value);
        const auto [isMet, piece] = box.GetIntersectionWithLine(line, 0);
        const Segment farPiece = far.GetIntersectionWithLine(line, 0).m_Value;
        ASSERT_EQ(isMet, far.IntersectsWithLine(line, 0));
        // In an endless box the piece may start further out than the cut box reaches, where the
        // two starts rightly differ. They are compared only if the start lies in both.
        ASSERT_TRUE(!far.IntersectsWith(piece.GetStart()) || piece.GetStart().IsEqualTo(farPiece.GetStart(), 1e-9));
        const PolyArc chain(k_Open, arc);
        ASSERT_EQ(chain.GetIntersectionsWith(box, 1e-9).size(), chain.GetIntersectionsWith(far, 1e-9).size());
    }
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(Box, HoldsWhatItsImageHolds) {
    bool exact = false;
    EXPECT_EQ(k_Room.GetTransformed(Rotation({0, 0}, k_Degree_90), &exact), Box(-2, 0, 0, 4));
    EXPECT_TRUE(exact);
    // The turned room is no longer upright, so its image is the box around it and not exact. The
    // corner (4, 2) becomes the highest point, at (4 + 2) * sqrt(0.5).
    const Box turned = k_Room.GetTransformed(Rotation({0, 0}, k_Degree_45), &exact);
    EXPECT_FALSE(exact);
    EXPECT_NEAR(turned.GetMaxY(), 6 * std::sqrt(0.5), 1e-15);
    EXPECT_EQ(k_Room + Vector(1, 2), Box(1, 2, 5, 4));
    EXPECT_EQ(k_BigBox + Vector(1, 2), k_BigBox);
    EXPECT_TRUE((Box() + Vector(1, 2)).IsEmpty());
    EXPECT_EQ(Box(0.2, 0.3, 1.2, 1.4).GetSnappedToGrid(0.5), Box(0, 0.5, 1, 1.5));
}

TEST(IteratorFilter, TellsInsideFromStrictlyInside) {
    // The first box shares the left border of the room, the second keeps clear of the border. With
    // k_SkipInside, Test refuses the touching box, while Passes lets it through and refuses just
    // the strictly inner one.
    const Box touching(0, 1, 1, 1.5), inside(1, 1, 2, 1.5), outside(5, 0, 6, 1);
    const IteratorFilter skipOutside{base::k_SkipOutside, k_Room}, skipInside{base::k_SkipInside, k_Room};
    EXPECT_TRUE(skipOutside.Test(touching) && skipOutside.Passes(inside) && !skipOutside.Test(outside));
    EXPECT_TRUE(!skipInside.Test(touching) && skipInside.Passes(touching) && !skipInside.Passes(inside));
    EXPECT_TRUE(IteratorFilter().PassesAll() && !skipOutside.PassesAll());
    // Nothing can lie inside an empty box, so there is nothing to skip.
    EXPECT_TRUE((IteratorFilter{base::k_SkipInside, Box()}.PassesAll()));
}

TEST(BoundedRegion, BecomesTheWholePlaneForGood) {
    BoundedRegion region(k_Room);
    EXPECT_FALSE(region.Add(Box(1, 0.5, 2, 1.5), BoundedRegion::k_WidenBox));
    EXPECT_EQ(region.GetBox(), k_Room);
    // The new box sticks out of the room. The region does not become the joint box up to (9, 9)
    // but the whole plane, and further additions report no change until Set gives it a box again.
    EXPECT_TRUE(region.Add(Box(3, 1, 9, 9), BoundedRegion::k_WidenBox));
    EXPECT_EQ(region.GetBox(), k_BigBox);
    EXPECT_FALSE(region.Add(k_Room, BoundedRegion::k_WidenBox));
    region.Set(k_Room);
    EXPECT_EQ(region.GetBox(), k_Room);
}

}  // namespace
}  // namespace geom
