/*
 * Checks circles as outlines and as discs: clipping, extremes, approximation, hulls, crossings,
 * tangency, fillets and conversion to polygons. Clipping and crossings run on random shapes, where
 * a result is judged by its properties, such as lying on both shapes, and not by a known answer.
 * The remaining cases have values that can be worked out by hand. Many of them touch in a single
 * point, where a rounding error decides between no, one and two crossings, so the tolerances are
 * chosen with care.
 */
#include "math/geometry/Circle.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

#include "math/geometry/ArcList.h"
#include "math/geometry/Box.h"
#include "math/geometry/CircleSlice.h"
#include "math/geometry/PolygonWithHoles.h"
#include "math/geometry/Results.h"
#include "math/geometry/SegmentList.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/test/Print.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

// Draws numbers, every second time from a small grid, where shapes touch and coincide apart from rounding.
class Source {
public:
    // On the grid there are seven values, from -2.1 to 2.1, so equal points, shared lines and
    // shapes without size turn up often. Free draws hardly ever produce them.
    double Draw() { return m_IsOnGrid ? std::uniform_int_distribution(-3, 3)(m_Random) * 0.7 : m_Free(m_Random); }
    Point DrawPoint() {
        const double x = Draw();
        return {x, Draw()};
    }
    // The caller sets the rhythm. The first call turns the grid on, and without a call the draws
    // stay free.
    void Switch() { m_IsOnGrid = !m_IsOnGrid; }

private:
    std::mt19937 m_Random{7};
    std::uniform_real_distribution<double> m_Free{-3, 3};
    bool m_IsOnGrid = false;
};

// The points of a way that lie clearly inside the region must be on the pieces, and those clearly outside must not.
template <class Region>
void ExpectClipped_F(const Region& region, const std::vector<Arc>& border, const Arc& way,
                     const std::vector<Arc>& pieces) {
    // Points closer than this to the border are left out, as rounding may put them on either side.
    constexpr double k_Clear = 1e-6;
    std::vector<Point> points;
    way.GetApproximationPointsByCount(33, true, points);
    for (const Point& p : points) {
        // Without pieces the distance to them stays infinite, and then no clear point of the way
        // may be inside the region.
        Unit toBorder = k_InfiniteUnit, toPieces = k_InfiniteUnit;
        for (const Arc& edge : border) toBorder = edge.GetDistance(p, toBorder);
        for (const Arc& piece : pieces) toPieces = piece.GetDistance(p, toPieces);
        if (toBorder <= k_Clear) continue;
        // The check works both ways: a missing piece and one that sticks out both fail. Half the
        // clearance is enough, because a correct piece ends at the border and can't come that
        // close to a clear point outside.
        EXPECT_EQ(toPieces < k_Clear / 2, region.IntersectsWith(p, 0)) << testing::PrintToString(p);
    }
    // The samples above could miss a short piece, so the start, middle and end of each piece are
    // tested too, with a much finer tolerance.
    for (const Arc& piece : pieces)
        for (const Point& p : {piece.GetStart(), piece.GetMidPoint(), piece.GetEnd()})
            EXPECT_TRUE(region.IntersectsWith(p, 1e-11) && way.IntersectsWith(p, 1e-11)) << testing::PrintToString(p);
}

TEST(Clipping, KeepsWhatLiesInside) {
    Source source;
    // Stops after the first round with a failure, as thousands of similar messages would hide the
    // shapes that caused it.
    for (int i = 0; i < 4000 && !testing::Test::HasFailure(); ++i) {
        source.Switch();
        const Point a = source.DrawPoint(), b = source.DrawPoint(), c = source.DrawPoint();
        const Segment s{source.DrawPoint(), source.DrawPoint()};
        const double size = source.Draw();
        const Arc way(s.GetStart(), s.GetEnd());
        const auto check = [&](const auto& region, const std::vector<Arc>& border, const char* what) {
            SCOPED_TRACE(what + testing::PrintToString(s) + ", " + testing::PrintToString(std::vector{a, b, c}) +
                         testing::PrintToString(size));
            const SuccessValue_T<Segment> piece = region.GetIntersectionWithSegment(s, 0);
            // Reporting no piece is right only if the region denies meeting the segment as well.
            EXPECT_TRUE(piece.m_Success || !region.IntersectsWith(s, 0));
            // The piece must run the same way as the segment. A piece of a single point gives 0,
            // which is why 0 is allowed.
            EXPECT_GE(Vector(piece.m_Value).GetScalarProductWith(Vector(s)), k_NullArea);
            std::vector<Arc> pieces;
            if (piece.m_Success) pieces.emplace_back(piece.m_Value.GetStart(), piece.m_Value.GetEnd());
            ExpectClipped_F(region, border, way, pieces);
        };
        const Circle disc(a, std::abs(size));
        const Triangle triangle(a, b, c);
        const Box box(a, b);
        // On the grid a and b coincide in about one round of 49. The size is then set to 0, since
        // an arc with equal ends and a size would be a whole circle.
        const CircleSlice slice(Arc(a, b, a == b ? 0 : size));
        check(disc, {MakeFullCircleArc_G(disc.GetCircumference(), Azimuth(), k_CCW)}, "disc ");
        check(triangle, SegmentsToArcs_G(triangle.GetSides()), "triangle ");
        check(box, SegmentsToArcs_G(box.GetSides()), "box ");
        check(slice, slice.GetEdges(), "slice ");
        const Arc arc(s.GetStart(), s.GetEnd(), s.IsPoint(0) ? 0 : 1.5);
        SCOPED_TRACE("slice " + testing::PrintToString(slice.m_Arc) + " and arc " + testing::PrintToString(arc));
        // An arc can leave a slice and enter it again, so the result is a list and not a single
        // piece as for segments.
        ExpectClipped_F(slice, slice.GetEdges(), arc, slice.GetIntersectionsWithArc(arc, 0));
    }
}

TEST(Circle, KnowsItsExtremesAndDiameters) {
    const Circumference c({1, 2}, 2);
    EXPECT_EQ(c.GetAxisDiameter(k_Rightwards), Segment(c.GetLeftmostPoint(), c.GetRightmostPoint()));
    EXPECT_EQ(c.GetAxisDiameter(k_Downwards), Segment(c.GetTopmostPoint(), c.GetBottommostPoint()));
    EXPECT_EQ(c.GetBBox(), Box(-1, 0, 3, 4));
    // From the centre all points of the outline are equally near, and the rightmost one is
    // returned.
    EXPECT_EQ(c.GetNearestPoint({1, 2}), Point(3, 2));
    EXPECT_EQ(c.GetNearestPoint({1, 9}), Point(1, 4));
    EXPECT_EQ(Circumference({1, 2}, 0).GetNearestPoint({5, 5}), Point(1, 2));
    // At the rightmost point the tangent heads down, so tangents follow the circle clockwise.
    EXPECT_EQ(c.GetTangentLine(Azimuth()).GetAzimuth(), Azimuth(k_Degrees, 270));
    // The centres are 2 + 0.5 and 2 - 0.5 away from x = 1.
    EXPECT_EQ(c.GetTangentCircle(Azimuth(), 0.5, k_OutsideCircle).m_Center, Point(3.5, 2));
    EXPECT_EQ(c.GetTangentCircle(Azimuth(), 0.5, k_InsideCircle).m_Center, Point(2.5, 2));
    EXPECT_EQ(c.GetScaled(Scaling({0, 0}, -2)).m_Radius, Unit(4));

    AssertLog log;
    EXPECT_EQ(c.GetAxisDiameter(AxisDirection(4)), Segment());
    // These two objects are made just for the assertions in their constructors. The log is
    // compared with the text of the asserted conditions, in the order of the calls, so rewording
    // such a condition breaks the test.
    Circumference({0, 0}, -1);
    Circle({0, 0}, -1);
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"!\"This should never happen!\"", "radius >= k_NullUnit",
                                                    "m_Radius >= k_Unit_0"}));
    // A straight arc has no circle. The log was emptied by Take, so the new message is the first
    // one.
    CircleSlice(Arc({0, 0}, {1, 0})).GetCircle();
    EXPECT_EQ(log.Take().at(0), "!IsSegment(0, NULL)");
}

// Steps of 0 or less, and errors finer than any coordinate, must not take all memory.
TEST(Circle, ApproximatesWithinReason) {
    const Circumference c({0, 0}, 1);
    EXPECT_EQ(c.GetApproximationPoints(k_CCW, Azimuth(), false, k_Degree_90),
              (std::vector<Point>{{1, 0}, {0, 1}, {-1, 0}, {0, -1}}));
    // Even an error of 1e-14 would need steps of about 2.8e-7 radians, some 22 million points. The
    // count is capped at a million instead.
    for (const Unit error : {0.0, 1e-20, 1e-14})
        EXPECT_EQ(c.GetApproximationPointsByError(k_CCW, Azimuth(), false, error).size(), 1000000u);
    AssertLog log;
    // A step that does not advance yields the start alone and logs one assertion, two for the
    // loop.
    for (const double step : {0.0, -1.0})
        EXPECT_EQ(c.GetApproximationPoints(k_CCW, Azimuth(), true, Angle(step)), (std::vector<Point>{{1, 0}}));
    EXPECT_EQ(log.Take().size(), 2u);
}

TEST(Circle, HullsAndRadicalPoints) {
    // Together the circles span x from -1 to 6, so the hull has a radius of 7 / 2 around 2.5.
    const Circle hull(Circle({0, 0}, 1), Circle({4, 0}, 2));
    EXPECT_EQ(hull.m_Center, Point(2.5, 0));
    EXPECT_EQ(hull.m_Radius, Unit(3.5));
    EXPECT_EQ(Circle(Circle({0, 0}, 5), Circle({1, 0}, 1)).m_Radius, Unit(5));  // one holds the other
    // The point is (16 + 9 - 25) / 8 = 0 along the line of centres, from the squares of the
    // distance 4 and the radii 3 and 5.
    EXPECT_EQ(Circle({0, 0}, 3).GetRadicalPoint(Circle({4, 0}, 5)), Point(0, 0));
    EXPECT_TRUE(Circle({0, 0}, 5).GetRadicalPoint(Circle({1, 0}, 1)).IsEqualTo({0.8, 0}, 1e-15));
}

TEST(Circle, IsCutByLinesInTheirDirection) {
    const Circle disc({0, 0}, 1);
    const Line level({0, 0.5}, {1, 0.5});
    const double half = std::sqrt(0.75);
    EXPECT_EQ(disc.GetIntersectionWithLine(level, 0).m_Value, Segment({-half, 0.5}, {half, 0.5}));
    EXPECT_EQ(disc.GetIntersectionWithLine(level.GetReversed(), 0).m_Value, Segment({half, 0.5}, {-half, 0.5}));
    // The line passes 0.1 above the disc. Within the accuracy it yields one point, which lies on
    // the line and not on the circle.
    EXPECT_EQ(disc.GetIntersectionWithLine(Line({0, 1.1}, {1, 1.1}), 0.2).m_Value, Segment({0, 1.1}, {0, 1.1}));
    EXPECT_FALSE(disc.GetIntersectionWithLine(Line({0, 1.1}, {1, 1.1}), 0.05).m_Success);
    // A circle without size meets only the lines through it.
    EXPECT_EQ(Circumference({3, 4}, 0).GetIntersectionsWithLine(level, 0).GetCount(), 0);

    const Circumference outline({0, 0}, 1);
    // A single crossing is stored in `first`. With two, they follow the direction of the segment,
    // so the one at (-1, 0) comes second below.
    EXPECT_EQ(outline.GetIntersectionsWithSegment({{0, 0}, {5, 0}}, 0).first.m_Value, Point(1, 0));
    EXPECT_EQ(outline.GetIntersectionsWithSegment({{5, 0}, {-5, 0}}, 0).second.m_Value, Point(-1, 0));
    // The segment lies wholly inside the disc and meets its outline nowhere.
    EXPECT_EQ(outline.GetIntersectionsWithSegment({{-0.1, 0}, {0.5, 0}}, 0).GetCount(), 0);
    EXPECT_EQ(outline.GetIntersectionWithPoint({1.5, 0}, 1).m_Value, Point(1.25, 0));
}

// Where circles cross or touch, from outside or inside, the points that are found lie on both.
TEST(Circle, OutlinesMeetOnBoth) {
    Source source;
    int touching = 0;
    for (int i = 0; i < 3000; ++i) {
        const Circumference c{source.DrawPoint(), std::abs(source.Draw())};
        const Point towards = c.m_Center + Vector(Azimuth(k_Radians, source.Draw()), 1);
        // Rounds with an odd number add the radii, so the circles touch from outside; even ones
        // subtract them, so one touches the other from inside. A negative result just puts the
        // second centre on the opposite side.
        const Unit radius = c.m_Radius * std::abs(source.Draw()), tangent = c.m_Radius + (i % 2 ? radius : -radius);
        // The first two rounds of every four use the touching distance, the other two a free one
        // that may or may not give a crossing.
        const double distance = i % 4 < 2 ? tangent.ToDouble() : source.Draw();
        const Circumference d(c.m_Center + (towards - c.m_Center) * distance, radius);
        const ArcIntersections common = c.GetIntersectionsWithCircumference(d, 0);
        touching += common.first.m_Success;
        EXPECT_TRUE(common.first.m_Success || i % 4 >= 2) << i;
        // Near a touch, an error of 1e-15 in the distance moves the crossing by about its square
        // root, 3e-8, so a finer tolerance would fail.
        for (const Arc& arc : common.GetArcs())
            EXPECT_TRUE(c.IntersectsWith(arc.GetStart(), 1e-7) && d.IntersectsWith(arc.GetStart(), 1e-7)) << i;
    }
    // Half of the 3000 rounds touch by design. A higher count shows that free distances gave
    // crossings too.
    EXPECT_GT(touching, 1500);
    const ArcIntersections points = Circumference({0, 0}, 3).GetIntersectionsWithCircumference({{4, 0}, 5}, 0);
    EXPECT_TRUE(points.first.m_Value.GetStart().IsEqualTo({0, 3}, 1e-15));
    EXPECT_TRUE(points.second.m_Value.GetStart().IsEqualTo({0, -3}, 1e-15));
    // The outlines are nowhere further apart than 0.002, within the accuracy, so the whole circle
    // is common. It starts halfway between 1 and 1.002.
    const ArcIntersections whole = Circumference({0, 0}, 1).GetIntersectionsWithCircumference({{0.002, 0}, 1}, 0.01);
    EXPECT_TRUE(whole.first.m_Value.IsFullCircle());
    EXPECT_EQ(whole.first.m_Value.GetStart(), Point(1.001, 0));
}

TEST(Circle, TouchesInOnePoint) {
    EXPECT_EQ(Circumference({0, 0}, 1).GetIntersectionsWithCircumference({{0, -1}, 2}, 0).first.m_Value.GetStart(),
              Point(0, 1));
    // Each of these vectors has a length of 5, so a centre at `inwards * r` is exactly `5 * scale
    // * r` away from the touching point, without a root to round.
    for (const Vector way : {Vector(5, 0), Vector(0, -5), Vector(4, 3), Vector(-3, 4), Vector(-4, -3)})
        for (const double scale : {1.0, 1e-4})
            for (int i = 0; i < 60; ++i) {
                // `r` is the first radius in fives, `other` the second one in tens. Below 0 the second circle touches
                // from outside.
                const double r = 1 + i % 3, other = i % 5 - 2.5;
                const Point touch(scale * (i - 7), scale * 3);
                const Vector inwards = way * scale, along = inwards.GetTurnedLeft();
                const Circumference c(touch + inwards * r, 5 * scale * r),
                    d(touch + inwards * (2 * other), 10 * scale * std::abs(other));
                // With r = 1 and other = 0.5, or r = 3 and other = 1.5, both are the same circle
                // and share more than one point.
                if (c.m_Radius == d.m_Radius && other > 0) continue;
                // The touching point is a third of the way along, so a result that merely took the
                // middle would be noticed.
                const Segment tangent(touch - along, touch + along * 2);
                SCOPED_TRACE(testing::Message() << way.m_X << ' ' << scale << ' ' << i);
                const auto isTouch = [&](Point p) { return p.IsEqualTo(touch, 1e-13 * scale); };
                const std::vector<Arc> common = c.GetIntersectionsWithCircumference(d, 0).GetArcs();
                EXPECT_TRUE(common.size() == 1 && isTouch(common[0].GetStart()) && isTouch(common[0].GetEnd()));
                for (const Crossings& x :
                     {c.GetIntersectionsWithSegment(tangent, 0), c.GetIntersectionsWithLine(Line(tangent), 0)})
                    EXPECT_TRUE(x.GetCount() == 1 && isTouch(x.first.m_Value));
                EXPECT_TRUE(c.GetCircle().GetIntersectionWithSegment(tangent, 0).m_Value.IsPoint(0));
                if (scale != 1) continue;  // rounded shapes may truly miss each other by their last digit
                // At scale 1 the centres, radii and ends are whole numbers, so the shapes touch
                // exactly and an accuracy of 0 must be enough. Moving the tangent outwards by
                // 5e-12 must already separate them.
                EXPECT_TRUE(c.IntersectsWith(d, 0) && c.IntersectsWith(tangent, 0) &&
                            c.IntersectsWith(Line(tangent), 0));
                EXPECT_EQ(c.GetCircle().GetIntersectionType(d.GetCircle(), 0), k_Intersecting);
                EXPECT_FALSE(c.IntersectsWith(tangent - inwards * 1e-12, 0));
            }
}

TEST(Circle, FindsFillets) {
    const Line right, up({0, 0}, {0, 1});
    // Left of the line to the right means above it, and right of the upward line means x > 0, so
    // the centre is 2 away from both in the first quadrant.
    EXPECT_EQ(GetFilletCenter_G(right, k_LeftOfLine, up, k_RightOfLine, 2), Point(2, 2));
    EXPECT_EQ(GetFilletCenter_G(right, k_RightOfLine, up, k_LeftOfLine, 2), Point(-2, -2));
    const Arc fillet = GetFilletArc_G(right, k_LeftOfLine, up, k_RightOfLine, 2);
    EXPECT_EQ(fillet.GetStartEndSegment(), Segment({2, 0}, {0, 2}));
    EXPECT_FALSE(fillet.IsBig());
    // The last argument selects the long way round the same circle.
    EXPECT_TRUE(GetFilletArc_G(right, k_LeftOfLine, up, k_RightOfLine, 2, true).IsBig());

    const Circumference a({0, 0}, 1), b({3, 0}, 1);
    // The centre is 1 + 1 = 2 from both centres, so it is at x = 1.5 and y = sqrt(4 - 2.25). The
    // side is taken along the way from the first circle to the second.
    EXPECT_TRUE(GetFilletCenter_G(a, k_OutsideCircle, b, k_OutsideCircle, 1, k_LeftOfLine)
                    .m_Value.IsEqualTo({1.5, std::sqrt(1.75)}, 1e-15));
    EXPECT_TRUE(GetFilletCenter_G(a, k_OutsideCircle, b, k_OutsideCircle, 1, k_RightOfLine)
                    .m_Value.IsEqualTo({1.5, -std::sqrt(1.75)}, 1e-15));
    EXPECT_FALSE(GetFilletCenter_G(a, k_OutsideCircle, b, k_OutsideCircle, 0.5, k_LeftOfLine)
                     .m_Success);  // there is only one centre, between the two circles
    EXPECT_FALSE(GetFilletCenter_G(a, k_InsideCircle, b, k_OutsideCircle, 2, k_LeftOfLine)
                     .m_Success);  // too large to lie inside the first circle
    const double root = std::sqrt(3.0);
    // The centre lies 1 below the line and 2 from the origin, so x is plus or minus sqrt(3). The
    // order along the line selects one of them.
    EXPECT_TRUE(GetFilletCenter_G(a, k_OutsideCircle, right, k_RightOfLine, k_FirstAlongLine, 1)
                    .m_Value.IsEqualTo({-root, -1}, 1e-15));
    EXPECT_TRUE(GetFilletCenter_G(a, k_OutsideCircle, right, k_RightOfLine, k_LastAlongLine, 1)
                    .m_Value.IsEqualTo({root, -1}, 1e-15));
}

TEST(ShapePolygons, StretchAndDraw) {
    const auto getArea = [](const Polygon& p) { return p.GetArea().ToDouble(); };
    const Circle disc({1, 0}, 1);
    // Factors of equal size keep the disc round, even when mirrored, so arcs can give the exact
    // area with no error allowed. With 3 and 2 it becomes an ellipse that has to be approximated.
    EXPECT_NEAR(getArea(disc.GetScaledPolygon({0, 0}, -2, 2, 0)), 4 * std::numbers::pi, 1e-14);
    EXPECT_NEAR(getArea(disc.GetScaledPolygon({0, 0}, 3, 2, 1e-4)), 6 * std::numbers::pi, 1e-2);
    EXPECT_EQ(disc.GetScaledPolygon({0, 0}, 3, 2, 1e-4).GetBBox().GetCenter().m_X, 3);

    const PolygonWithHoles ring = ComputeThickCircumferencePolygon_G({{0, 0}, 2}, 1);
    // The ring lies between the radii 1.5 and 2.5, and pi * (6.25 - 2.25) is 4 * pi. A thickness
    // of 4 brings the inner radius to 0 and the hole vanishes.
    EXPECT_NEAR(ring.GetArea().ToDouble(), 4 * std::numbers::pi, 1e-14);
    EXPECT_EQ(ComputeThickCircumferencePolygon_G({{0, 0}, 2}, 4).GetHoles().size(), 0);

    const Segment center({0, 0}, {10, 0});
    EXPECT_EQ(ComputeThickSegmentPolygon_G(center, 2, true, 2, true).GetVertices(),
              (std::vector<Point>{{0, -1}, {10, -1}, {10, 1}, {0, 1}}));
    // The body is a trapezoid of 10 * (2 + 4) / 2 = 30, and the round ends are half discs with
    // radii 1 and 2, which add 2.5 * pi.
    EXPECT_NEAR(getArea(ComputeThickSegmentPolygon_G(center, 2, false, 4, false)), 30 + 2.5 * std::numbers::pi, 1e-13);
    EXPECT_EQ(ComputeThickSegmentPolygon_G(center, 2, false, 2, false).GetBBox(), Box(-1, -1, 11, 1));
    // A thickness of 0 at one end joins its two corners, and a triangle is left.
    EXPECT_EQ(ComputeThickSegmentPolygon_G(center, 2, true, 0, true).GetNumVertices(), 3);
}

}  // namespace
}  // namespace geom
