/*
 * Checks the arc itself: its measures, directions, constructors, images, offsets, storage and the
 * helpers for sequences of arcs. Most tests take pseudorandom arcs from MakeCurvedArcs_F, turn
 * them into points with Sample_F and compare what the arc says with what the points show, so a
 * formula is checked against an independent path. Tables of small exact cases cover what random
 * arcs rarely hit, such as points, half circles and full circles. Allowed errors grow with the
 * radius, since flat arcs have very distant centres. The fixture adds a check after each test that
 * no broken condition was logged.
 */
#include "math/geometry/Arc.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

#include "math/geometry/ArcList.h"
#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/Segment.h"
#include "math/geometry/Transformation.h"
#include "math/geometry/test/Print.h"
#include "plinth/Block.h"
#include "scratch/AssertLog.h"

namespace geom {

namespace {

// None of these tests may cause a report of a broken condition.
class ArcTest : public testing::Test {
protected:
    // Runs after the body of each test, even after a fatal assertion there, so a logged report
    // fails the test that caused it.
    void TearDown() override { EXPECT_EQ(m_Log.Take(), std::vector<std::string>()); }

private:
    // GoogleTest makes a new fixture object for each test, so the log exists before the body
    // starts and carries nothing over from another test.
    AssertLog m_Log;
};

// Curved arcs of every kind, on a small grid and off it: flat, small, half, big, nearly full and full.
std::vector<Arc> MakeCurvedArcs_F(int count) {
    // The fixed seed repeats the same arcs on each run. The standard leaves the algorithms of the
    // distributions open, so another standard library may give other arcs.
    std::mt19937 random(1);
    std::uniform_int_distribution<int> grid(-3, 3), kind(0, 7), coin(0, 1);
    std::uniform_real_distribution<double> free(-3, 3), share(0.01, 0.99);
    std::vector<Arc> arcs;
    while (std::ssize(arcs) < count) {
        // Decided once per arc, so all four coordinates are of one kind. Whole numbers bring level
        // and upright chords and equal coordinates, which free ones practically never do.
        const bool isOnGrid = coin(random);
        const auto place = [&] { return isOnGrid ? double(grid(random)) : free(random); };
        // Braces evaluate their contents from left to right, so the order of the random draws is
        // fixed.
        const Point start{place(), place()}, end{place(), place()};
        // Equal ends would make half zero, and with it each of the heights. Full circles are made
        // separately below.
        if (start == end) continue;
        const double half = start.GetDistance(end).ToDouble() / 2, sign = coin(random) ? 1 : -1;
        // The height relative to half the chord decides the kind of arc: below it the arc is less
        // than a half circle, equal to it exactly a half circle, above it more. With half = 1, the
        // height 1 / 0.7 is about 1.43 and gives a big arc, and 1e4 one that is nearly closed.
        const double heights[] = {half * 1e-9,          half * 1e-4, half * share(random), half, half / 0.7,
                                  half / share(random), half * 1e4};
        // Kinds 0 to 6 pick a height. Kind 7 makes a full circle, whose height is the diameter,
        // with a random direction to the centre.
        const int k = kind(random);
        if (k < 7)
            arcs.emplace_back(start, end, sign * heights[k]);
        else
            arcs.emplace_back(start, start, sign * 2 * half, Azimuth(k_Radians, free(random)));
    }
    return arcs;
}

// Gives steps + 1 points with both ends included, so points[0] is the start, points[steps] the
// end, and those between divide the sweep evenly.
std::vector<Point> Sample_F(const Arc& arc, int steps) {
    std::vector<Point> points;
    arc.GetApproximationPointsByCount(steps + 1, true, points);
    return points;
}

void ExpectNear_F(Point a, Point b, double accuracy) {
    EXPECT_LE(a.GetDistance(b).ToDouble(), accuracy) << a.m_X << ' ' << a.m_Y << " / " << b.m_X << ' ' << b.m_Y;
}

// The accuracy of computed points. It grows with the circle, since they are computed by way of the centre.
double GetAccuracy_F(const Arc& arc) { return 1e-14 * (10 + arc.GetRadius().ToDouble()); }

TEST_F(ArcTest, MeasuresAgreeWithPointsOnTheArc) {
    // Even, so that points[32] is halfway and can be compared with the middle of the arc.
    constexpr int k_Steps = 64;
    for (const Arc& arc : MakeCurvedArcs_F(4000)) {
        SCOPED_TRACE(testing::PrintToString(arc));
        const double accuracy = GetAccuracy_F(arc), radius = arc.GetRadius().ToDouble();
        const std::vector<Point> points = Sample_F(arc, k_Steps);
        const Vector lastStep = points[k_Steps] - points[k_Steps - 1], firstStep = points[1] - points[0];
        // The steps are even up to the stored end, so the sweep leads from one end to the other.
        EXPECT_NEAR(lastStep.GetLength().ToDouble(), firstStep.GetLength().ToDouble(), 100 * accuracy);
        ExpectNear_F(points[k_Steps / 2], arc.GetMidPoint(), 100 * accuracy);

        Box box;
        for (const Point& p : points) {
            EXPECT_NEAR(p.GetDistance(arc.GetCenter()).ToDouble(), radius, 10 * accuracy);
            EXPECT_TRUE(arc.GetBBox().GetExpanded(10 * accuracy).IntersectsWith(p)) << p.m_X << ' ' << p.m_Y;
            box = box | p;
        }
        // The farthest point of the arc may fall between two samples, which then miss it by at
        // most the height of one step. For a full circle of radius 1 half a step is about 0.049
        // radians, which gives 0.0012. Widened by this, the box of the samples must reach the
        // arc's own box, so that one can't be too large.
        const double deviation = radius * (1 - std::cos(arc.GetSweepAngle().ToDouble() / k_Steps / 2));
        EXPECT_TRUE(box.GetExpanded(deviation + 10 * accuracy).GetMinX() <= arc.GetBBox().GetMinX());
        EXPECT_TRUE(box.GetExpanded(deviation + 10 * accuracy).GetMinY() <= arc.GetBBox().GetMinY());
        EXPECT_TRUE(box.GetExpanded(deviation + 10 * accuracy).GetMaxX() >= arc.GetBBox().GetMaxX());
        EXPECT_TRUE(box.GetExpanded(deviation + 10 * accuracy).GetMaxY() >= arc.GetBBox().GetMaxY());

        const Arc reversed = arc.GetReversed();
        // Exact equality: the middle and centre must not depend on the direction in which the arc
        // is stored.
        EXPECT_EQ(reversed.GetMidPoint(), arc.GetMidPoint());
        EXPECT_EQ(reversed.GetCenter(), arc.GetCenter());
        EXPECT_EQ(reversed.GetSweepAngle(), -arc.GetSweepAngle());
        EXPECT_EQ(reversed.GetReversed(), arc);
    }
}

TEST_F(ArcTest, TellsPlacesAndDirectionsAlongTheArc) {
    for (const Arc& arc : MakeCurvedArcs_F(2000)) {
        SCOPED_TRACE(testing::PrintToString(arc));
        // The complement covers the rest of the circle, so its inner points are on the same circle
        // but not on the arc.
        const std::vector<Point> points = Sample_F(arc, 8), rest = Sample_F(arc.GetComplement(), 8);
        // An error in a place grows with the radius divided by the length. The flattest arcs here
        // have a ratio of about 2.5e8, which allows 2.5e-6.
        const double slack = 1e-13 + 1e-14 * arc.GetRadius() / arc.GetLength();
        for (int i = 1; i < 8; ++i) {
            EXPECT_NEAR(arc.GetRelativeAngle(points[i], 0), i / 8.0, slack);
            EXPECT_TRUE(arc.IsProjectionInside(points[i], 0));
            EXPECT_TRUE(arc.IsBefore(points[i - 1], points[i]));
            // A full circle has no rest, and in a tiny gap rounding decides on which side a point
            // falls. Only the two checks on the rest are skipped.
            if (arc.IsFullCircle() || rest[0].GetDistance(rest[1]) < 1e-6) continue;
            EXPECT_GT(arc.GetRelativeAngle(rest[i], 0), 1);
            EXPECT_FALSE(arc.IsProjectionInside(rest[i], 0));
        }
        if (!arc.IsFullCircle()) {
            // A step back along the tangent gives a small negative position, where the relative
            // angle of points in the gap above is greater than 1 instead.
            const Vector tangent = arc.GetStartTangent().GetWithLength(1e-9 * arc.GetLength());
            EXPECT_NEAR(arc.GetPosition(arc.GetStart() - tangent), -1e-9, slack);
        }
        if (arc.GetRadius() > 1e3) continue;  // the centre is then too far away for exact directions
        // These azimuths point from the centre to the ends, not along the arc.
        ExpectNear_F(arc.GetCenter() + Vector(arc.GetStartAzimuth(), arc.GetRadius()), arc.GetStart(), 1e-10);
        ExpectNear_F(arc.GetCenter() + Vector(arc.GetEndAzimuth(), arc.GetRadius()), arc.GetEnd(), 1e-10);
        // The first chord deviates from the tangent by half a step.
        const Azimuth firstChord = (points[1] - points[0]).GetAzimuth(),
                      lastChord = (points[8] - points[7]).GetAzimuth();
        // Eight steps, and half of one is a sixteenth of the sweep: 11.25 degrees for a half
        // circle. The sign goes with the turn, so a tangent pointing to the wrong side fails.
        const double turn = arc.GetSweepAngle().ToDouble() / 16;
        EXPECT_NEAR(arc.GetStartTangentAzimuth().GetSignedMinAngleTo(firstChord).ToDouble(), turn, 1e-9);
        EXPECT_NEAR(lastChord.GetSignedMinAngleTo(arc.GetEndTangentAzimuth()).ToDouble(), turn, 1e-9);
        EXPECT_LE(arc.GetStartTangent().GetAzimuth().GetMinAngleTo(arc.GetStartTangentAzimuth()).ToDouble(), 1e-14);
        EXPECT_LE(arc.GetEndTangent().GetAzimuth().GetMinAngleTo(arc.GetEndTangentAzimuth()).ToDouble(), 1e-14);
    }
}

TEST_F(ArcTest, KnowsTheExactCases) {
    const Azimuth up(k_Degrees, 90);
    // The sign of the height sets the side and the turn. From (-1, 0) to (1, 0) a height of 1 puts
    // the middle at (0, 1), on the left of the chord, and runs clockwise with a negative sweep; -1
    // mirrors this. For a full circle the azimuth leads from the start to the centre and the sign
    // sets only the turn.
    const struct {
        Arc arc;
        double radius, sweep;
        Point center, middle;
        Box box;
        CwCcw turn;
    } cases[] = {
        {{{-1, 0}, {1, 0}, 1}, 1, -180, {0, 0}, {0, 1}, {-1, 0, 1, 1}, k_CW},
        {{{-1, 0}, {1, 0}, -1}, 1, 180, {0, 0}, {0, -1}, {-1, -1, 1, 0}, k_CCW},
        {{{0, 0}, {0, 0}, -2, up}, 1, 360, {0, 1}, {0, 2}, {-1, 0, 1, 2}, k_CCW},
        {{{0, 0}, {0, 0}, 2, up}, 1, -360, {0, 1}, {0, 2}, {-1, 0, 1, 2}, k_CW},
        {{{3, 4}, {3, 4}}, 0, 0, {3, 4}, {3, 4}, {3, 4, 3, 4}, k_NoTurn},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.arc));
        EXPECT_EQ(c.arc.GetRadius(), c.radius);
        EXPECT_EQ(c.arc.GetSweepAngle(), Angle(k_Degrees, c.sweep));
        EXPECT_EQ(c.arc.GetCenter(), c.center);
        EXPECT_EQ(c.arc.GetMidPoint(), c.middle);
        EXPECT_EQ(c.arc.GetBBox(), c.box);
        EXPECT_EQ(c.arc.GetCwCcw(), c.turn);
        // The area has the sign of the sweep, so the clockwise half circle of radius 1 gives minus
        // pi / 2. The length has no sign.
        EXPECT_NEAR(c.arc.GetSectorArea().ToDouble(), c.radius * c.radius * c.sweep / 360 * std::numbers::pi, 1e-15);
        EXPECT_NEAR(c.arc.GetLength().ToDouble(), c.radius * std::abs(c.sweep) / 180 * std::numbers::pi, 1e-15);
    }
    EXPECT_EQ(Arc({0, 0}, {1, 0}).GetSectorArea(), k_InfiniteArea);
    EXPECT_TRUE(Arc({-1, 0}, {1, 0}, 1).IsHalfCircle(0));
    // Both circles start at the same point but lie in different directions from it. No accuracy,
    // however large, makes them equal.
    EXPECT_FALSE(Arc({0, 0}, {0, 0}, 2, up).IsEqualTo(Arc({0, 0}, {0, 0}, 2), 100));
    // The same curve run the other way is a different arc.
    EXPECT_FALSE(Arc({0, 0}, {1, 0}, 1).IsEqualTo(Arc({1, 0}, {0, 0}, -1), 0.1));
}

// How often a fine outline of the chain winds round p.
int CountTurns_F(const std::vector<Arc>& chain, Point p) {
    double turn = 0;
    for (const Arc& arc : chain) {
        // A straight arc needs only its two ends. A curved one is taken in 256 short chords.
        const std::vector<Point> points = Sample_F(arc, arc.GetHeight() == 0 ? 1 : 256);
        for (size_t i = 1; i < points.size(); ++i) {
            const Vector a = points[i - 1] - p, b = points[i] - p;
            // The signed angle under which p sees one chord, between -pi and pi. That is the true
            // turn while the chord is much shorter than its distance from p, and round a closed
            // chain the angles add up to a whole number of full turns.
            turn += std::atan2(a.GetVectorProductWith(b).ToDouble(), a.GetScalarProductWith(b).ToDouble());
        }
    }
    return static_cast<int>(std::lround(turn / (2 * std::numbers::pi)));
}

TEST_F(ArcTest, WindingNumbersAddUpRoundClosedChains) {
    std::mt19937 random(3);
    std::uniform_int_distribution<int> grid(-3, 3), length(1, 5);
    const double heights[] = {0, 0, 0.3, -0.3, 1, -1, 2.7, -2.7};
    int inside = 0;
    for (int i = 0; i < 4000; ++i) {
        // With a single corner the chain is one arc from a point to itself: a full circle, or just
        // the point if the height is 0.
        std::vector<Point> corners(length(random));
        for (Point& corner : corners) corner = {double(grid(random)), double(grid(random))};
        std::vector<Arc> chain;
        for (size_t k = 0; k < corners.size(); ++k)
            chain.emplace_back(corners[k], corners[(k + 1) % corners.size()], heights[random() % 8]);
        // On the grid the probe is often on a level with corners, or collinear with an edge.
        const Point p{double(grid(random)), grid(random) * 0.5};
        bool isNearChain = false;
        int winding = 0;
        for (const Arc& arc : chain) {
            // On the chain itself the winding is not defined, and close to it the chords of the
            // outline may pass p on the other side than the arc does. Such probes are left out.
            for (const Point& q : Sample_F(arc, 256)) isNearChain |= p.GetDistance(q) < 0.08;
            // Only the sum over the closed chain is compared, since one arc alone does not go
            // round p a whole number of times.
            winding += arc.GetWinding(p);
        }
        if (isNearChain) continue;
        EXPECT_EQ(winding, CountTurns_F(chain, p)) << testing::PrintToString(chain) << testing::PrintToString(p);
        inside += winding != 0;
    }
    // If most windings were 0, a function that finds nothing would pass, so enough probes have to
    // lie inside.
    EXPECT_GT(inside, 500);
}

TEST_F(ArcTest, IsMadeAgainFromWhatItTells) {
    for (const Arc& arc : MakeCurvedArcs_F(2000)) {
        SCOPED_TRACE(testing::PrintToString(arc));
        const Circumference circle = arc.GetCircumference();
        // From a centre this far away the ends and the height can't be computed again with useful
        // accuracy.
        if (circle.m_Radius > 1e5) continue;
        const double accuracy = 1e-11 * (1 + circle.m_Radius.ToDouble());
        // Both ends, the middle and the turn together fix an arc, so comparing these is enough.
        const auto expectSame = [&](const Arc& made) {
            ExpectNear_F(made.GetStart(), arc.GetStart(), accuracy);
            ExpectNear_F(made.GetEnd(), arc.GetEnd(), accuracy);
            ExpectNear_F(made.GetMidPoint(), arc.GetMidPoint(), accuracy);
            EXPECT_EQ(made.GetCwCcw(), arc.GetCwCcw());
        };
        // The chord of a full circle is a point and says nothing about the circle, so the start
        // azimuth takes its place.
        if (arc.IsFullCircle()) {
            expectSame(MakeFullCircleArc_G(circle, arc.GetStartAzimuth(), arc.GetCwCcw()));
            continue;
        }
        const Segment chord = arc.GetStartEndSegment();
        expectSame(MakeArc_G(chord, arc.GetCwCcw(), circle.m_Center));
        expectSame(MakeArcOnCircumference_G(circle, arc.GetStartAzimuth(), arc.GetEndAzimuth(), arc.GetCwCcw()));
        expectSame(MakeArcThroughPoints_G(arc.GetStart(), arc.GetMidPoint(), arc.GetEnd()));
        // Close to a full circle the chord is so short that a tiny error in the tangent moves the
        // arc far.
        if (arc.GetSweepAngle().GetAbs() < Angle(k_Degrees, 359)) {
            expectSame(MakeArcFromTangent_G(chord, arc.GetStartTangentAzimuth()));
            // At a half circle the radius is just half the chord, and rounding could make it too
            // small or swap the big arc and the small one.
            if (!arc.IsHalfCircle(1e-12))
                expectSame(MakeArcFromRadius_G(chord, circle.m_Radius, arc.GetCwCcw(), arc.IsBig()));
        }
    }
    // The three points are collinear and the middle one is not even between the others. The result
    // is the straight arc between the ends.
    EXPECT_EQ(MakeArcThroughPoints_G({0, 0}, {3, 3}, {1, 1}), Arc({0, 0}, {1, 1}));
    EXPECT_EQ(MakeArc_G({{-1, 0}, {1, 0}}, k_CCW, {0.3, 0}), Arc({-1, 0}, {1, 0}, -1));  // the centre may be off
    // A chord of 2 needs a radius of at least 1. With 0.5 there is no such circle, and the height
    // is then the radius, with the sign of the turn.
    EXPECT_EQ(MakeArcFromRadius_G({{0, 0}, {2, 0}}, 0.5, k_CCW, false).GetHeight(), -0.5);
    EXPECT_EQ(MakeFullCircleArc_G({{0, 0}, 1}, Azimuth(), k_CCW), Arc({1, 0}, {1, 0}, -2, Azimuth(k_Degrees, 180)));
}

TEST_F(ArcTest, KeepsTheHeightOfFlatPieces) {
    // A metre of a circle as large as a town, cut into pieces as a board's outline is.
    const Arc arc({0, 0}, {1, 0}, 1e-5);
    const std::vector<Point> points = Sample_F(arc, 100);
    // The height of a flat piece goes with the square of its chord: a hundredth of the chord
    // leaves 1e-5 / 10000 = 1e-9. The radius is 12500, where neighbouring doubles are about
    // 1.8e-12 apart, so a height found as a difference of such numbers would miss the 1e-13
    // allowed here.
    for (int i = 0; i < 100; ++i)
        EXPECT_NEAR(arc.GetPiece(points[i], points[i + 1]).GetHeight().ToDouble(), 1e-9, 1e-13);
    EXPECT_EQ(arc.GetPiece({0, 0}, {1, 0}), arc);
}

TEST_F(ArcTest, MovesAllItsPoints) {
    const Motion motions[] = {Vector(1, 2),
                              Line(),
                              Rotation{{1, 1}, Angle(k_Degrees, 70)},
                              Scaling{{1, 0}, 2.5},
                              Scaling{{1, 0}, -0.5},
                              Transformation(Rotation{{1, 1}, Angle(k_Degrees, 20)}).Compose(Scaling{{0, 1}, 3})};
    for (const Arc& arc : MakeCurvedArcs_F(500)) {
        SCOPED_TRACE(testing::PrintToString(arc));
        const std::vector<Point> points = Sample_F(arc, 5);
        const double accuracy = 100 * GetAccuracy_F(arc);
        for (const Motion& motion : motions) {
            // Points between the ends are compared as well, since a height with the wrong sign
            // would still give the right ends.
            const std::vector<Point> images = Sample_F(arc.GetImage(motion), 5);
            for (int i = 0; i <= 5; ++i) ExpectNear_F(images[i], motion(points[i]), accuracy);
        }
        // Exchanging the coordinates is a reflection in the diagonal, so the arc has to turn the
        // other way to keep its points.
        const std::vector<Point> swapped = Sample_F(arc.SwapXY(), 5);
        for (int i = 0; i <= 5; ++i) ExpectNear_F(swapped[i], {points[i].m_Y, points[i].m_X}, accuracy);
    }
    // An almost closed circle stays in place where rounding closes its gap.
    const Arc image = Arc({0, 0}, {1e-9, 0}, -2).GetImage(Vector(1e9, 0));
    // Doubles near 1e9 are about 1.2e-7 apart, so both ends fall on one point. The direction to
    // the centre must then come from the arc before the move, or the circle could flip to another
    // side.
    EXPECT_TRUE(image.IsFullCircle());
    EXPECT_EQ(image.GetMidPoint(), Point(1e9, -2));
}

TEST_F(ArcTest, ReplacesEndsWithoutJumping) {
    const Azimuth up(k_Degrees, 90);
    const Arc small({0, 0}, {2, 0}, 0.1), big({0, 0}, {0.2, 0}, 10), circle({0, 0}, {0, 0}, -2, up);
    EXPECT_EQ(small.GetWithEnds({0, 0}, {2, 0}), small);
    EXPECT_EQ(small.GetWithEnds({0, 1}, {2, 0}), Arc({0, 1}, {2, 0}, 0.1));
    // When the ends of a small arc meet, it becomes a point and not a circle of diameter 0.1.
    EXPECT_EQ(small.GetWithEnds({2, 0}, {2, 0}), Arc({2, 0}, {2, 0}));
    EXPECT_EQ(Arc({0, 0}, {2, 0}).GetWithEnds({1, 1}, {1, 1}), Arc({1, 1}, {1, 1}));
    // A full circle can't have two different ends. It moves whole to the one that differs from its
    // old start, whichever of the two that is.
    EXPECT_EQ(circle.GetWithEnds({0, 0}, {0, -1}), Arc({0, -1}, {0, -1}, -2, up));
    EXPECT_EQ(circle.GetWithEnds({0, -1}, {0, 0}), Arc({0, -1}, {0, -1}, -2, up));
    // The caps of a thin line vanish with its width, in spite of rounding.
    for (const double height : {0.999999999, 1.0, 1.000000001})
        EXPECT_EQ(Arc({0, 0}, {0, 2}, height).GetWithEnds({0, 1}, {0, 1}), Arc({0, 1}, {0, 1}));
    // An arc that is almost a circle goes the other way from the small ones: when its ends meet it
    // closes and keeps its size.
    const Arc closed = big.GetWithEnds({0.1, 0}, {0.1, 0});
    EXPECT_TRUE(closed.IsFullCircle());
    ExpectNear_F(closed.GetMidPoint(), {0.1, 10}, 0.01);
}

TEST_F(ArcTest, MakesConcentricAndParallelArcs) {
    for (const Arc& arc : MakeCurvedArcs_F(500)) {
        SCOPED_TRACE(testing::PrintToString(arc));
        // No more than the radius, so the distances below, at most half of this, leave at least
        // half the radius when the arc shrinks.
        const double size = std::min(arc.GetRadius().ToDouble(), 1.0);
        for (double distance : {0.25 * size, -0.5 * size}) {
            const auto [made, offset] = arc.GetOffset(distance, 0);
            ASSERT_TRUE(made);
            // Each point has moved by the distance to the right, seen along the arc.
            const std::vector<Point> points = Sample_F(arc, 4), moved = Sample_F(offset, 4);
            for (int i = 1; i < 4; ++i) {
                // The neighbours lie evenly on both sides of the point, so the line between them
                // is parallel to the tangent there, however coarse the steps are.
                const Vector way = points[i + 1] - points[i - 1];
                ExpectNear_F(moved[i], points[i] - way.GetNormal(distance), 100 * GetAccuracy_F(arc));
            }
            // The right-hand side of a counterclockwise arc is the outside, so a positive distance
            // makes it larger; for a clockwise arc it is the inside.
            const double growth = arc.IsCCW() ? distance : -distance;
            EXPECT_EQ(offset, growth > 0 ? arc.Expand(growth) : arc.Shrink(-growth));
        }
    }
    // This arc runs clockwise, so 1 to the right shrinks its radius of 1 to nothing, and the
    // offset fails. Shrink by the same amount gives the centre as a point instead.
    EXPECT_FALSE(Arc({-1, 0}, {1, 0}, 1).GetOffset(1, 0).m_Success);
    EXPECT_EQ(Arc({-1, 0}, {1, 0}, 1).GetOffset(-1, 0).m_Value, Arc({-2, 0}, {2, 0}, 2));
    EXPECT_EQ(Arc({0, 0}, {5, 0}).GetOffset(1, 0).m_Value, Arc({0, -1}, {5, -1}));
    // A point has no direction, so it has no right-hand side to move to.
    EXPECT_FALSE(Arc({3, 0}, {3, 0}).GetOffset(1, 0).m_Success);
    EXPECT_EQ(Arc({-1, 0}, {1, 0}, 1).Shrink(1), Arc({0, 0}, {0, 0}));
    // The complement runs on from the end back to the start in the same turn, so the height keeps
    // its sign.
    EXPECT_EQ(Arc({-1, 0}, {1, 0}, 1).GetComplement(), Arc({1, 0}, {-1, 0}, 1));
}

TEST_F(ArcTest, SnapsAndInterpolates) {
    const Azimuth up(k_Degrees, 90);
    // The height is rounded to the grid like the ends: 0.4 becomes 0 and the arc straight, while
    // -0.6 in the next case becomes -1.
    EXPECT_EQ(Arc({0.1, 0.9}, {2.2, 1.1}, 0.4).SnapToGrid(1), Arc({0, 1}, {2, 1}));
    EXPECT_EQ(Arc({0.1, 0.9}, {2.2, 1.1}, -0.6).SnapToGrid(1), Arc({0, 1}, {2, 1}, -1));
    // A grid of 0 means no rounding, so even the uneven height stays as it is.
    EXPECT_EQ(Arc({0.1, 0.1}, {0.1, 0.1}, 5.2, up).SnapToGrid(0), Arc({0.1, 0.1}, {0.1, 0.1}, 5.2, up));
    EXPECT_EQ(Arc({-0.45, -0.45}, {0.45, 0.45}, 0.6).SnapToGrid(1), Arc({0, 0}, {0, 0}));  // smaller than the grid
    // When the grid closes the gap of a circle, the circle stays on its side.
    ExpectNear_F(Arc({0.1, 0}, {-0.1, 0}, 10).SnapToGrid(1).GetCenter(), {0, -5}, 0.5);
    const Arc circle({1, 2}, {1, 2}, 3, up);
    EXPECT_EQ(circle.Interpolate(circle, 0.5), circle);
    // Ends and heights are averaged separately: (0, 0) and (0, 2) give (0, 1), and the heights 1
    // and 2 give 1.5.
    EXPECT_EQ(Arc({0, 0}, {2, 0}, 1).Interpolate(Arc({0, 2}, {4, 0}, 2), 0.5), Arc({0, 1}, {3, 0}, 1.5));
}

TEST_F(ArcTest, TravelsInBlocks) {
    for (const Arc& arc : {Arc({1, 2}, {3, 4}, -0.1), Arc({1, 2}, {3, 4}), Arc({1, 2}, {1, 2}),
                           Arc({1, 2}, {1, 2}, 0.3, Azimuth(k_Degrees, 90))}) {
        io::CBlock block;
        WriteArcItem_G(arc, block, L"edge");
        // Only what is needed gets written: the start in each case, the end if it differs, the
        // height if it isn't 0, and the direction to the centre for a full circle. A point takes 1
        // item, a straight arc 2, a curved arc or a full circle 3.
        const size_t items = 1 + (arc.GetEnd() != arc.GetStart()) + (arc.GetHeight() != 0) + arc.IsFullCircle();
        EXPECT_EQ(block.FindBlock(L"edge")->Items().size(), items);
        Arc read;
        EXPECT_EQ(ReadArcItem_G(read, block, L"edge"), io::kReadOk);
        EXPECT_EQ(read, arc);
    }
    io::CBlock block;
    Arc untouched({1, 1}, {2, 2});
    // An absent item is told apart from a damaged one, which the next checks produce with a height
    // but no start, and then with an end that is no point.
    EXPECT_EQ(ReadArcItem_G(untouched, block, L"edge"), io::kReadMissing);
    block.Add(L"height", 1.0);
    EXPECT_EQ(untouched.ReadFromBlock(block), io::kReadBad);
    Point(5, 5).WriteToBlock(block, L"start");
    block.AddFunc(L"end").Add({}, L"nowhere");
    EXPECT_EQ(untouched.ReadFromBlock(block), io::kReadBad);
    // A failed read leaves the arc as it was, even after the start could already be read.
    EXPECT_EQ(untouched, Arc({1, 1}, {2, 2}));
}

TEST_F(ArcTest, JoinsSequences) {
    const Azimuth up(k_Degrees, 90);
    std::vector<Arc> sequence;
    // Each arc is moved to start where the sequence ends. The point at (1, 0) is dropped, the next
    // arc moves down from (1, 0.1) and the circle from (2, 0.1) to (2, 0). The short piece from
    // (2, 0.1) to (2, 0) then has no length left and goes too, so four of the six remain.
    AppendToArcSequence_G(sequence, {Arc({0, 0}, {1, 0}, 0.2), Arc({1, 0}, {1, 0}), Arc({1, 0.1}, {2, 0}, 0.1),
                                     Arc({2, 0.1}, {2, 0.1}, 1, up), Arc({2, 0.1}, {2, 0}), Arc({2, 0}, {0, 0})});
    EXPECT_EQ(sequence, (std::vector{Arc({0, 0}, {1, 0}, 0.2), Arc({1, 0}, {2, 0}, 0.1), Arc({2, 0}, {2, 0}, 1, up),
                                     Arc({2, 0}, {0, 0})}));
    EXPECT_TRUE(IsPolyArcSequence_G(sequence, k_Closed));
    EXPECT_TRUE(IsPolyArcSequence_G(GetReversedArcs_G(sequence), k_Closed));
    // The full circle starts and ends at (2, 0), and the last arc leads back to the start, so only
    // three different points are listed.
    EXPECT_EQ(GetArcEndPoints_G(sequence), (std::vector{Point(0, 0), Point(1, 0), Point(2, 0)}));
    sequence.pop_back();
    EXPECT_TRUE(IsPolyArcSequence_G(sequence, k_Open));
    EXPECT_FALSE(IsPolyArcSequence_G(sequence, k_Closed));
}

TEST_F(ArcTest, LiesOnAnother) {
    // The second arc is three quarters of the unit circle, clockwise from (0, 1): its height is
    // the radius plus the distance from the centre to the chord, 1 + 0.7071.
    const Arc half({-1, 0}, {1, 0}, 1), most({0, 1}, {-1, 0}, 1.7071067811865475),
        round({1, 0}, {1, 0}, 2, Azimuth(k_Degrees, 180));
    // True when b lies wholly on a, whichever way either of them runs. It isn't enough that both
    // ends of b are on a, since b may pass through the gap between.
    const struct {
        Arc a, b;
        bool isOn;
    } cases[] = {{half, half, true},
                 {half, half.GetReversed(), true},
                 {half, half.GetPiece({0, 1}, {1, 0}), true},
                 {half, half.GetSubArc(0.5, 0.50001), true},  // so short that it is nearly straight
                 {half.GetPiece({0, 1}, {1, 0}), half, false},
                 {round, most, true},
                 {most, half, false},
                 {most, round, false},
                 {half, Arc({0, 1}, {0, 1}), true},
                 {half, Arc({-1, 0}, {1, 0}), false},
                 {Arc({0, 0}, {3, 0}), Arc({2, 0}, {1, 0}), true},
                 {MakeArc_G({{5, 0}, {3, -4}}, k_CCW, {0, 0}), MakeArc_G({{5, 0}, {4, 3}}, k_CW, {0, 0}),
                  false},  // b runs from the start of a through the gap of a
                 {MakeArc_G({{5, 0}, {3, -4}}, k_CCW, {0, 0}), MakeArc_G({{4, 3}, {5, 0}}, k_CW, {0, 0}), true}};
    for (const auto& c : cases)
        EXPECT_EQ(IsArcOnArc_G(c.a, c.b, 1e-9), c.isOn) << testing::PrintToString(c.a) << testing::PrintToString(c.b);
}

TEST_F(ArcTest, IsCutByADisc) {
    const Circle disc({0, 0}, 1);
    // The points where the arc meets the border come from the caller; the function only sorts out
    // which pieces between them are inside.
    const auto cut = [&](const Arc& arc, std::vector<Point> meets) {
        return GetArcPiecesInCircle_G(disc, arc, meets, 1e-9);
    };
    const Arc line({-2, 0}, {0.5, 0}), circle({2, 1}, {2, 1}, 4, Azimuth(k_Degrees, 180));
    // The line enters the disc at (-1, 0) and ends inside it, so its own end closes the piece.
    EXPECT_EQ(cut(line, {{-1, 0}}), (std::vector{Arc({-1, 0}, {0.5, 0})}));
    // An arc that only touches the disc leaves the touching point, as an arc without length.
    EXPECT_EQ(cut(Arc({-2, 1}, {2, 1}), {{0, 1}}), (std::vector{Arc({0, 1}, {0, 1})}));
    EXPECT_TRUE(cut(Arc({-2, 2}, {2, 2}), {}).empty());
    const double y = 0.5, x = std::sqrt(0.75);  // where the circle of radius 1 about (0, 1) meets the disc's border
    const Arc ring({x, y}, {x, y}, -2, (Point(0, 1) - Point(x, y)).GetAzimuth());
    // The ring starts on the border, goes counterclockwise over (0, 2) outside the disc and enters
    // it at (-x, y). The inner piece runs through (0, 0) back to the start, which must not cut it
    // in two.
    const std::vector<Arc> inside = cut(ring, {{-x, y}, {x, y}});
    ASSERT_EQ(inside.size(), 1u);
    EXPECT_EQ(inside[0].GetStart(), Point(-x, y));
    ExpectNear_F(inside[0].GetMidPoint(), {0, 0}, 1e-15);
    // The circle of radius 2 about (0, 1) goes round the disc and reaches it only at (0, -1). That
    // point isn't passed in, so nothing comes back.
    EXPECT_EQ(cut(circle, {}), std::vector<Arc>());
}

}  // namespace
}  // namespace geom
