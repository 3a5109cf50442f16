/*
 * Compares the outlines computed for pad shapes with areas from closed formulas and with sample
 * points that must lie inside or outside. GetCases supplies the shapes and expectations in
 * unplaced coordinates, and ExpectImage carries them through the transformation under test, so one
 * table serves turned, moved, scaled and mirrored shapes. The later tests cover shapes without an
 * outline, extreme side counts, and the boxes, extents and ring widths derived from shapes.
 */
#include <numbers>

#include "Shapes.h"
#include "math/geometry/Line.h"
#include "scratch/AssertLog.h"

namespace {
using namespace geom;
using std::numbers::pi, std::numbers::sqrt2;

constexpr double k_Exact = 1e-12;
// As a vertex's second coordinate this marks an arc between its neighbours, and the first
// coordinate is then the arc's height: -1 over a chord of 2 gives a half circle.
constexpr double k_Control = rpoint::k_ControlPt;

std::vector<CFastPolygon> GetOutlines(const PSGeom& shape, const Transformation& placement = {}) {
    std::vector<CFastPolygon> outlines;
    const int count = shape.GetFastPolygons(placement, outlines);
    EXPECT_EQ(count, std::ssize(outlines));
    return outlines;
}

double GetArea(const std::vector<CFastPolygon>& outlines) {
    double area = 0;
    // Outlines that overlap would count twice, so the sum is the covered area only while they are
    // apart.
    for (const CFastPolygon& outline : outlines) area += outline.GetArea().ToDouble();
    return area;
}

bool Covers(const std::vector<CFastPolygon>& outlines, Point p) {
    return std::ranges::any_of(outlines, [&](const CFastPolygon& outline) { return outline.IsPointInside(p); });
}

Point At(double degrees, double radius) { return Vector(Azimuth(k_Degrees, degrees), radius).ToPoint(); }

// Four gaps, each a stroke with round ends.
double GetGapsArea(double length, double gap) { return 4 * (length * gap + pi * gap * gap / 4); }
// The stroke runs along the radius (inner + gap) / 2. At both ends it stops early by the angle
// whose sine is (channel + gap) / (inner + gap), so that the round end just touches the spoke. For
// 1, 0.2 and 0.1 the radius is 0.55, the angle about 0.276 and the length about 0.56. The channel
// must not exceed inner, or asin has no result.
double GetRoundGapsArea(double inner, double channel, double gap) {
    return GetGapsArea((inner + gap) / 2 * (pi / 2 - 2 * std::asin((channel + gap) / (inner + gap))), gap);
}
// The middle line is a square with side inner + gap, and diagonal spokes shorten a side at both
// ends by (channel + gap) / sqrt2. For 1, 0.2 and 0.1 about 0.676 of 1.1 remains.
double GetSquareGapsArea(double inner, double channel, double gap) {
    return GetGapsArea(inner + gap - sqrt2 * (channel + gap), gap);
}
double GetRegularArea(double diameter, int sides) { return sides * diameter * diameter / 8 * std::sin(2 * pi / sides); }

struct Case {
    PSGeom shape;
    double area, grownArea;  // before and after GetExpanded(0.01)
    std::vector<Point> covered, free;
};

std::vector<Case> GetCases() {
    const double corner = 1 - pi / 4;  // the area that a corner loses when it is rounded with radius 1
    // The radius 0.55 is the middle of a gap that reaches from 0.5 to 0.6.
    const std::vector<Point> onAxes{At(0, 0.55), At(90, 0.55), At(180, 0.55), At(270, 0.55)};
    const std::vector<Point> onDiagonals{At(45, 0.55), At(135, 0.55), At(225, 0.55), At(315, 0.55)};
    // Expanding by 0.01 adds 0.02 to the inner size, the channel and the gap alike.
    const double round = GetRoundGapsArea(1, 0.2, 0.1), grownRound = GetRoundGapsArea(1.02, 0.22, 0.12);
    const double square = GetSquareGapsArea(1, 0.2, 0.1), grownSquare = GetSquareGapsArea(1.02, 0.22, 0.12);
    // Corner radii are limited: an oval of 4 by 2 with radius 5 gets 1, and a negative radius
    // gives sharp corners. A bullet rounds its two right corners, by at most half its height or
    // its full width, so 1 by 4 with radius 2 gets 1. The number of sides is cut to a whole
    // number, 4.9 to 4, and 2 sides are replaced by 8. Expanding adds to the corner radius too,
    // but not to the number of sides.
    return {{MakeShape(k_PSCircleGeomShape, {2}), pi, pi * 1.01 * 1.01, {{0.7, 0.7}}, {{0.72, 0.72}}},
            {MakeShape(k_PSSquareGeomShape, {2}), 4, 2.02 * 2.02, {{0.99, -0.99}}, {{0, 1.01}}},
            {MakeShape(k_PSRectangleGeomShape, {4, 2}), 8, 4.02 * 2.02, {{1.99, 0.99}}, {{0.99, 1.99}}},
            {MakeShape(k_PSOvalGeomShape, {4, 2, 0.5}),
             8 - corner,
             4.02 * 2.02 - 4 * corner * 0.52 * 0.52,
             {{1.99, 0.5}},
             {{-1.9, -0.9}}},
            {MakeShape(k_PSOvalGeomShape, {4, 2, 5}), 4 + pi, 2 * 2.02 + pi * 1.01 * 1.01, {{1.99, 0}}, {{1.9, 0.5}}},
            {MakeShape(k_PSOvalGeomShape, {2, 2, 1}), pi, pi * 1.01 * 1.01, {{0.7, 0.7}}, {{0.72, 0.72}}},
            {MakeShape(k_PSOvalGeomShape, {4, 2, -1}), 8, 4.02 * 2.02, {{1.99, 0.99}}, {{2.01, 0}}},
            {MakeShape(k_PSBulletGeomShape, {4, 2, 5}),
             6 + pi / 2,
             3.01 * 2.02 + pi / 2 * 1.01 * 1.01,
             {{-1.99, 0.99}, {1.99, 0}},
             {{1.9, 0.5}}},
            {MakeShape(k_PSBulletGeomShape, {4, 2, 0}),
             8,
             4.02 * 2.02 - 2 * corner * 0.02 * 0.02,
             {{1.99, 0.99}},
             {{2.01, 0}}},
            {MakeShape(k_PSBulletGeomShape, {1, 4, 2}),
             4 - 2 * corner,
             1.02 * 4.02 - 2 * corner * 1.02 * 1.02,
             {{0.49, 1}},
             {{0.3, 1.9}}},
            {MakeShape(k_PSNSidedGeomShape, {2, 3}),
             GetRegularArea(2, 3),
             GetRegularArea(2.02, 3),
             {At(0, 0.99)},
             {At(180, 0.51)}},
            {MakeShape(k_PSNSidedGeomShape, {2, 4.9}), 2, GetRegularArea(2.02, 4), {At(90, 0.99)}, {At(45, 0.72)}},
            {MakeShape(k_PSNSidedGeomShape, {2, 6}),
             GetRegularArea(2, 6),
             GetRegularArea(2.02, 6),
             {At(60, 0.99)},
             {At(90, 0.9)}},
            {MakeShape(k_PSNSidedGeomShape, {2, 7}),
             GetRegularArea(2, 7),
             GetRegularArea(2.02, 7),
             {At(180, 0.99)},
             {At(0, 0.95)}},
            {MakeShape(k_PSNSidedGeomShape, {2, 2}),
             GetRegularArea(2, 8),
             GetRegularArea(2.02, 8),
             {At(22.5, 0.99)},
             {At(0, 0.95)}},
            // A square with a half circle on its right.
            {MakeFreePolygon({{0, 0}, {2, 0}, {-1, k_Control}, {2, 2}, {0, 2}}),
             4 + pi / 2,
             4 + pi / 2 + (6 + pi) * 0.01 + pi * 0.01 * 0.01,
             {{2.99, 1}, {0.01, 0.01}},
             {{2.9, 1.9}, {-1, 1}}},
            {MakeShape(k_PSRound45GeomShape, {1, 0.2, 0.1}), round, grownRound, onAxes, onDiagonals},
            {MakeShape(k_PSRound90GeomShape, {1, 0.2, 0.1}), round, grownRound, onDiagonals, onAxes},
            // These gaps are shorter than they are wide, but still curved.
            {MakeShape(k_PSRound45GeomShape, {0.6, 0.25, 0.25}),
             GetRoundGapsArea(0.6, 0.25, 0.25),
             GetRoundGapsArea(0.62, 0.27, 0.27),
             {At(0, 0.549)},
             {At(0, 0.551)}},
            // The last free point lies on the edge of the spoke, the last covered one just beyond it.
            {MakeShape(k_PSSquare45GeomShape, {1, 0.2, 0.1}),
             square,
             grownSquare,
             {{0.55, 0}, {0, 0.55}, {0.516, 0.373}},
             {{0.55, 0.55}, {-0.5, 0.5}, {0.49, 0}, {0.513, 0.374}}},
            {MakeShape(k_PSSquare90GeomShape, {1, 0.2, 0.1}),
             square,
             grownSquare,
             onDiagonals,
             {{0.77, 0}, {0, -0.71}, At(45, 0.49)}}};
}

// Checks that the outlines are those of the case after the transformation `image`.
void ExpectImage(const Case& c, const std::vector<CFastPolygon>& outlines, const Transformation& image) {
    const double scale = image.m_Linear.m_Scaling;
    // Dividing by the square of the scale brings the area back to that of the unplaced case, so
    // one tolerance fits all placements.
    EXPECT_NEAR(GetArea(outlines) / (scale * scale), c.area, k_Exact);
    for (const Point& p : c.covered) EXPECT_TRUE(Covers(outlines, image.TransformPoint(p))) << p.m_X << ' ' << p.m_Y;
    for (const Point& p : c.free) EXPECT_FALSE(Covers(outlines, image.TransformPoint(p))) << p.m_X << ' ' << p.m_Y;
}

TEST(PSGeomOutlines, HaveTheirAreaAndPointsHoweverTheyArePlaced) {
    const Transformation mirror(Line({0, 0}, Point(0, 1)));
    // Compose applies its argument after the transformation it is called on: mirror first, then
    // shrink to a thousandth, turn and move.
    const Transformation placement =
        mirror.Compose({1e-3, Point()}).Compose({k_Degree_45, Point()}).GetMoved({0.02, 0});
    AssertLog log;
    for (const Case& c : GetCases())
        for (const double degrees : {0, 30, 90}) {
            SCOPED_TRACE(c.shape.GetName(false).UTF8() + " turned by " + std::to_string(degrees));
            const PSGeom shape = Placed(c.shape, degrees, {3, -1});
            const Transformation own = Transformation(Angle(k_Degrees, degrees), Point()).GetMoved({3, -1});
            const std::vector<CFastPolygon> outlines = GetOutlines(shape);
            // This relies on the thermal shapes having the highest numbers among the cases. Their
            // outlines are the four gaps, which run clockwise, unlike those of solid shapes.
            const bool isThermal = shape.GetShape() >= k_PSRound45GeomShape;
            ASSERT_EQ(outlines.size(), isThermal ? 4u : 1u);
            EXPECT_EQ(outlines[0].GetIntendedSense(), isThermal ? Sense::kClockwise : Sense::kCounterClockwise);
            ExpectImage(c, outlines, own);
            for (const CFastPolygon& outline : outlines)
                EXPECT_TRUE((shape.GetBBox() | outline.GetBox()).IsEqualTo(shape.GetBBox(), k_Exact));
            ExpectImage(c, GetOutlines(shape, placement), own.Compose(placement));
            // The scaling comes before the shape's own placement, so the shape grows about its own
            // origin and its offset stays at (3, -1).
            ExpectImage(c, GetOutlines(shape.GetScaled(3)), Transformation(3, Point()).Compose(own));
            PSGeom mirrored = shape;
            mirrored.MirrorAboutY();
            ExpectImage(c, GetOutlines(mirrored), own.Compose(mirror));
            // The sample points don't fit the grown shape: (0, 1.01), free for the square, would
            // lie on its new edge. So just the area is compared.
            EXPECT_NEAR(GetArea(GetOutlines(shape.GetExpanded(0.01))), c.grownArea, k_Exact);
            ExpectImage(c, GetOutlines(shape), own);  // none of the copies has changed the shape
        }
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(PSGeomOutlines, RectangleBeginsAtTheImageOfItsUpperRightCorner) {
    const CFastPolygon outline = GetOutlines(Placed(MakeShape(k_PSRectangleGeomShape, {4, 2}), 90, {}))[0];
    ASSERT_EQ(outline.GetPointCount(), 4);
    for (int i = 0; const Point corner : {Point(-1, 2), Point(-1, -2), Point(1, -2), Point(1, 2)})
        EXPECT_EQ(outline.GetPoint(i++), corner);
}

TEST(PSGeomOutlines, NoneWithoutShapeOutlineOrGap) {
    // MakeShape gives the polygon a single point, so the outline has to be taken away to get a
    // null one.
    PSGeom null = MakeShape(k_PSPolygonGeomShape, {});
    null.SetPolygon({});
    AssertLog log;
    // A round thermal loses its gaps once (channel + gap) / (inner + gap) passes the sine of 45
    // degrees, 0.7071. A channel of 0.68 gives 0.78 / 1.1 = 0.709 and no gap, while 0.67 below
    // gives 0.7 and four.
    for (const PSGeom& shape :
         {PSGeom(), null, MakeFreePolygon({}), MakeShape(k_PSRound45GeomShape, {1, 0.68, 0.1}),
          MakeShape(k_PSRound90GeomShape, {1, 5, 0.1}), MakeShape(k_PSSquare45GeomShape, {1, 0.71, 0.1}),
          MakeShape(k_PSSquare90GeomShape, {1, 0.2, -0.1})}) {
        // The list starts with one entry, which must survive: outlines are appended, and the
        // returned count covers just the new ones.
        std::vector<CFastPolygon> outlines(1);
        EXPECT_EQ(shape.GetFastPolygons({}, outlines), 0);
        EXPECT_EQ(outlines.size(), 1u);
    }
    EXPECT_EQ(GetOutlines(MakeShape(k_PSRound45GeomShape, {1, 0.67, 0.1})).size(), 4u);
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(PSGeomOutlines, AnyNumberOfSidesIsSafe) {
    // Converting such numbers to int directly would be undefined. Not-a-number, infinity and
    // negative values fall back to 8 sides, while a huge finite one is held at the maximum.
    const std::pair<double, int> cases[] = {{std::nan(""), 8}, {HUGE_VAL, 8}, {-1e30, 8}, {1e30, PSGeom::k_MostSides}};
    for (const auto& [stored, sides] : cases)
        EXPECT_EQ(GetOutlines(MakeShape(k_PSNSidedGeomShape, {2, stored}))[0].GetVertexCount(), sides);
}

TEST(PSGeomMeasures, BoxAndExtent) {
    // The extent is the diameter for circles and regular polygons and otherwise the diagonal of
    // the box before turning, such as 5 for 4 by 3. The box of a regular polygon is that of its
    // circle, even for five sides.
    const struct {
        PSGeom shape;
        Box box;
        double extent;
    } cases[] = {{Placed({}, 0, {1, 2}), Box(1, 2, 1, 2), 0},
                 {MakeShape(k_PSCircleGeomShape, {0}), Box(0, 0, 0, 0), 0},
                 {MakeFreePolygon({}), Box(), 0},
                 {Placed(MakeShape(k_PSCircleGeomShape, {2}), 90, {1, 0}), Box(0, -1, 2, 1), 2},
                 {MakeShape(k_PSNSidedGeomShape, {2, 5}), Box(-1, -1, 1, 1), 2},
                 {Placed(MakeShape(k_PSBulletGeomShape, {4, 3, 1}), 90, {}), Box(-1.5, -2, 1.5, 2), 5},
                 {MakeShape(k_PSRectangleGeomShape, {1, 0}), Box(-0.5, 0, 0.5, 0), 1},
                 {MakeShape(k_PSRound45GeomShape, {1, 0.25, 0.5}), Box(-1, -1, 1, 1), 2 * sqrt2},
                 {Placed(MakeFreePolygon({{0, 0}, {4, 0}, {0, 3}}), 180, {1, 1}), Box(-3, -2, 1, 1), 5}};
    for (const auto& [shape, box, extent] : cases) {
        EXPECT_EQ(shape.GetBBox(), box) << shape.GetName(false);
        EXPECT_DOUBLE_EQ(shape.GetExtent().GetValue(), extent) << shape.GetName(false);
        EXPECT_EQ(shape.IsDegenerate(), extent == 0) << shape.GetName(false);
    }
}

TEST(PSGeomMeasures, RingWidth) {
    const PSGeom triangle = MakeFreePolygon({{0, 0}, {8, 0}, {0, 6}}), pad = MakeShape(k_PSRectangleGeomShape, {4, 3});
    EXPECT_DOUBLE_EQ(MakeShape(k_PSCircleGeomShape, {1}).GetRingWidth(MakeShape(k_PSCircleGeomShape, {1.4})), 0.2);
    // The ring is half the difference of the extents, (10 - 5) / 2 = 2.5, and turning the pad
    // doesn't matter.
    EXPECT_EQ(Placed(pad, 30, {}).GetRingWidth(triangle), 2.5);
    EXPECT_EQ(triangle.GetRingWidth(pad.GetScaled(4)), 5);
    EXPECT_EQ(MakeFreePolygon({}).GetRingWidth(triangle), 5);
    // Without a shape the ring is 0, not half of the other extent as for the empty polygon above.
    EXPECT_EQ(PSGeom().GetRingWidth(pad), 0);
}

TEST(PSGeomMeasures, DerivedShapesTouchOnlyWhatTheyMust) {
    PSGeom pad = Placed(MakeShape(k_PSRectangleGeomShape, {4, 2}), 0, {0, 2});
    pad.SetNthSizeValue(0, Value(L"2 + 2", Units::kNone));
    EXPECT_TRUE(pad.GetExpanded(0).IsSameNthSize(pad, 0));
    EXPECT_TRUE(pad.GetScaled(1).IsParameterized());
    // A real change of size replaces the expression with a number, while a factor of 1 leaves it
    // in place.
    EXPECT_FALSE(pad.GetScaled(2).IsParameterized());
    // Neither shape has a third size, which counts as the same. At index 1 just the rectangle has
    // one, so they differ.
    EXPECT_TRUE(pad.IsSameNthSize(MakeShape(k_PSCircleGeomShape, {4}), 2));
    EXPECT_FALSE(pad.IsSameNthSize(MakeShape(k_PSCircleGeomShape, {4}), 1));
    pad.MirrorAboutY();
    // Negating zero gives minus zero in floating point, and its sign must not show up in the
    // texts.
    EXPECT_EQ(pad.GetRotation().GetValueText(), L"0deg");
    EXPECT_EQ(pad.GetX().GetValueText(), L"0m");

    EXPECT_NEAR(GetArea(GetOutlines(MakeShape(k_PSPolygonGeomShape, {}).GetExpanded(2))), 4 * pi, k_Exact);
    EXPECT_EQ(MakeFreePolygon({{5, 0}}).GetExpanded(1).GetBBox(), Box(4, -1, 6, 1));
    EXPECT_TRUE(MakeFreePolygon({}).GetExpanded(1).GetPolygon().IsEmpty());
    const PSGeom clockwise = MakeFreePolygon({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    // The outline must grow outwards although it runs clockwise: 1 for the square, 4 for the
    // strips along its sides and pi for the round corners.
    EXPECT_NEAR(GetArea(GetOutlines(clockwise.GetExpanded(1))), 5 + pi, k_Exact);
}

}  // namespace
