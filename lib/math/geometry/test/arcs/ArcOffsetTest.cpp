/*
 * Tests how arcs, chains of arcs and closed outlines are thickened and offset, using two kinds of
 * evidence. ExpectCovered draws random points and compares whether the result covers them with a
 * signed margin worked out from their distance to the source. Other tests compare areas, corners
 * or arcs with values worked out by hand, and GetCoveredArea unites an outline with itself first,
 * because an outline may run over its own area. MakeWay builds the random chains, and GetDepth
 * supplies the margin where the caps matter. Each random test seeds its own RandomShapes, so a
 * failing shape comes back on the next run.
 */
#include "math/geometry/ArcOffset.h"
#include "math/geometry/PolygonWithHolesCollection.h"

#include <gtest/gtest.h>

#include "math/geometry/ArcList.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

constexpr double k_Near = 1e-9;

// Compares what an outline covers with the distance of random points to its source.
template <class Covers, class ShouldCover>
void ExpectCovered(const Box& around, RandomShapes& random, Covers covers, ShouldCover shouldCover) {
    // The box must reach beyond the outline, or no point would test the outside. The points come
    // from the caller's generator, so each call continues its sequence instead of repeating the
    // same places.
    for (int i = 0; i < 60; ++i) {
        const Point p{random.GetDouble(around.GetMinX(), around.GetMaxX()),
                      random.GetDouble(around.GetMinY(), around.GetMaxY())};
        const double margin = shouldCover(p);  // positive inside
        // On the edge itself the answer depends on rounding, so points closer to it than this are
        // not judged.
        if (std::abs(margin) < 1e-6) continue;
        // A failed ASSERT only leaves this function, not the test that called it. Callers that
        // loop over many random shapes therefore check HasFatalFailure themselves.
        ASSERT_EQ(covers(p), margin > 0) << testing::PrintToString(p) << " by " << margin;
    }
}

TEST(ArcOffset, ThickArcsCoverWhatIsNear) {
    RandomShapes random(1);
    for (int i = 0; i < 400 && !testing::Test::HasFatalFailure(); ++i) {
        const Point center{random.GetDouble(-2, 2), random.GetDouble(-2, 2)};
        // Every fourth pass takes a difference of 300 to 359 degrees between the two ends. These
        // passes have an even i, so they all run k_CW.
        const double from = random.GetDouble(0, 360),
                     sweep = i % 4 == 0 ? random.GetDouble(300, 359) : random.GetDouble(5, 350);
        const Arc arc = MakeArcOnCircumference_G({center, 1}, Azimuth(k_Degrees, from),
                                                 Azimuth(k_Degrees, from + sweep), i % 2 ? k_CCW : k_CW);
        // The radius is 1. Widths up to 1.9 leave an inner side with a radius of at least 0.05,
        // while from 2 on half the width reaches the centre or goes past it, so there is no proper
        // inner arc any more.
        const Unit width = i % 3 ? random.GetDouble(0.05, 1.9) : random.GetDouble(2, 5);
        SCOPED_TRACE(testing::PrintToString(arc) + ", width " + std::to_string(width.ToDouble()));
        const PolygonWithHoles thick =
            ComputeThickArcPolygon_G(arc, width, k_RoundEnd, width, k_RoundEnd, width * 1e-6);
        // The outline reaches half a width beyond the arc. Growing the box by the whole width
        // leaves room for points outside. With round ends the covered area is just the set of
        // points within half a width of the arc, which is what the margin measures.
        ExpectCovered(
            arc.GetBBox().GetExpanded(width), random, [&](Point p) { return thick.IntersectsWith(p, 0); },
            [&](Point p) { return (width * 0.5 - arc.GetDistance(p)).ToDouble(); });
    }
}

TEST(ArcOffset, ThickArcsWithOtherEnds) {
    // A quarter circle of radius 10 has a length of 5 pi, about 15.7. Most of the areas below
    // follow from it.
    const Arc quarter = MakeArc_G({{10, 0}, {0, 10}}, k_CCW, {0, 0});
    const double pi = k_Degree_180.ToDouble();
    const auto getArc = [](double degrees) {
        return MakeArcOnCircumference_G({{0, 0}, 10}, {}, Azimuth(k_Degrees, degrees), k_CCW);
    };
    // When the ends differ in width, the sides start parallel to the arc at the narrower end and then move apart. So
    // these areas are smaller than the mean width would give.
    const struct {
        const char* name;
        Arc arc;
        Unit startWidth, endWidth;
        ArcEndStyle style;
        // For equal widths the area is length times width: 5 pi * 2 = 10 pi. Round ends add two
        // half circles, pi in all for width 2, or pi / 2 + 2 pi = 2.5 pi for widths 2 and 4. The
        // ring has radius 5, so 10 pi * 2 = 20 pi. The pie has radius 1, so its inner side shrinks
        // to the centre and a quarter of a disc of radius 2 remains.
        double area;
        int holes = 0;
        // The cases with equal widths have exact areas and use this default. Those whose ends
        // differ in width give a wider tolerance of their own.
        double tolerance = k_Near;
    } cases[] = {
        {"flat", quarter, 2, 2, k_FlatEnd, 10 * pi},
        {"round", quarter, 2, 2, k_RoundEnd, 11 * pi},
        {"growing", quarter, 2, 4, k_FlatEnd, 42.82, 0, 0.01},
        {"growing, round", quarter, 2, 4, k_RoundEnd, 42.82 + 2.5 * pi, 0, 0.01},
        {"shrinking, the other way", quarter.GetReversed(), 4, 2, k_FlatEnd, 42.82, 0, 0.01},
        {"straight", Arc({0, 0}, {3, 0}), 2, 2, k_FlatEnd, 6},
        {"without width", quarter, 0, 0, k_RoundEnd, 0},
        {"bent outwards", getArc(5), 0.1, 0.3, k_FlatEnd, 0.17, 0, 0.03},
        {"wider than long", getArc(2), 0.2, 2, k_FlatEnd, 0.38, 0, 0.03},
        {"nearly round", getArc(330), 0.5, 1.5, k_RoundEnd, 58.6, 0, 3},
        {"to a point", quarter, 2, 0, k_RoundEnd, 12.98, 0, 0.01},
        {"a ring", Arc({5, 0}, {5, 0}, -10, Azimuth(k_Degrees, 180)), 2, 2, k_RoundEnd, 20 * pi, 1},
        {"a pie", MakeArc_G({{1, 0}, {0, 1}}, k_CCW, {0, 0}), 2, 2, k_FlatEnd, pi},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const PolygonWithHoles thick =
            ComputeThickArcPolygon_G(c.arc, c.startWidth, c.style, c.endWidth, c.style, 1e-6);
        EXPECT_NEAR(thick.GetArea().ToDouble(), c.area, c.tolerance);
        // Only the full circle keeps a hole. The area alone would not show whether the inner edge
        // became a hole.
        EXPECT_EQ(thick.GetNumHoles(), c.holes);
    }
}

// The edges are so long that only neighbours come near each other.
std::vector<Arc> MakeWay(RandomShapes& random, int count) {
    std::vector<Arc> way;
    Point at;
    // Directions are in degrees. Each edge starts where the one before ended, and its chord is 10
    // long.
    double direction = random.GetDouble(0, 360);
    for (int i = 0; i < count; ++i) {
        const Point next = at + Vector(Azimuth(k_Degrees, direction), 10);
        const int isBent = random.GetInt(0, 1);
        // The height is drawn even for a straight edge, where it is multiplied by 0, so every edge
        // takes the same number of values from the generator.
        way.emplace_back(at, next, isBent * random.GetDouble(-1.2, 1.2));
        at = next;
        // A turn of at most 80 degrees keeps the way from folding back onto the edge it has just
        // left.
        direction += random.GetDouble(-80, 80);
    }
    return way;
}

TEST(ArcOffset, ThickChainsCoverWhatIsNear) {
    RandomShapes random(2);
    for (int i = 0; i < 300 && !testing::Test::HasFatalFailure(); ++i) {
        const std::vector<Arc> way = MakeWay(random, random.GetInt(1, 3));
        const PolyArc chain(k_Open, way);
        const Unit width = random.GetDouble(0.1, 2);
        std::vector<Arc> outline;
        // Round joints and caps make the outline enclose exactly the points within half a width of
        // the chain, so the distance alone can serve as the margin below.
        ASSERT_TRUE(ComputeThickArcChain_G(way, width, k_Near, k_RoundJoint, k_RoundCap, outline));
        SCOPED_TRACE(testing::PrintToString(way) + ", width " + std::to_string(width.ToDouble()));
        const Polygon thick(outline);
        EXPECT_TRUE(IsPolyArcSequence_G(outline, k_Closed));
        // The winding must be exactly 1. A place that the outline runs around twice would give 2
        // and fail, even though it is covered.
        ExpectCovered(
            chain.GetBBox().GetExpanded(width), random, [&](Point p) { return thick.GetPolyArc().GetWinding(p) == 1; },
            [&](Point p) { return (width * 0.5 - chain.GetDistance(p)).ToDouble(); });
    }
}

// How deep a point lies in the area that a drawn way covers; below 0 outside. Each end adds the cap behind it.
double GetDepth(const std::vector<Arc>& way, double half, CapStyle cap, Point p) {
    const double distance = PolyArc(k_Open, way).GetDistance(p).ToDouble();
    // Without regard to the ends, a point is as deep as half the width exceeds its distance. The
    // value for the caps starts at -half, so that it changes nothing until a cap claims the point.
    double depth = half - distance, inCaps = -half;
    // The last arc is reversed so that both ends can be treated as a start, with the way leading
    // ahead from it.
    for (const Arc& first : {way.front(), way.back().GetReversed()}) {
        const Vector toPoint = p - first.GetStart(), ahead = first.GetStartTangent().GetWithLength(1);
        // Positive when the point lies behind the end, which is the side where a cap goes.
        const double behind = -toPoint.GetScalarProductWith(ahead).ToDouble();
        const double aside = toPoint.GetVectorProductWith(ahead).GetAbs().ToDouble();
        // If the end is the nearest place on the way, the distance describes a round cap that may
        // not be there. The point then counts as outside by how far it lies behind the end: with
        // half = 1, a point 0.5 behind goes from 0.5 to -0.5.
        if (behind > 0 && toPoint.GetLength() <= distance + k_Near) depth = -behind;
        // The square cap is a box that reaches half behind the end and half to each side, and the
        // nearest of its edges decides. With half = 1, a point 0.3 behind and 0.2 aside is
        // min(0.3, 0.7, 0.8) = 0.3 deep.
        if (cap == k_SquareCap) inCaps = std::max(inCaps, std::min({behind, half - behind, half - aside}));
        if (cap == k_RoundCap) inCaps = std::max(inCaps, std::min(behind, half - toPoint.GetLength().ToDouble()));
    }
    // The larger value wins, because a point is covered if either the way or a cap covers it.
    return std::max(depth, inCaps);
}

TEST(ArcOffset, ThickChainsWithTightArcsCoverWhatIsNear) {
    // The ways are drawn with width 2. At radius 0.6 the inner side would have to pass the centre
    // of the arc, and at radius 1 it shrinks to just that centre.
    const Arc tight = MakeArc_G({{0.6, 0}, {0, 0.6}}, k_CCW, {0, 0}), even = MakeArc_G({{1, 0}, {0, 1}}, k_CCW, {0, 0});
    const std::vector<Arc> ways[] = {
        {tight},
        {tight, Arc({0, 0.6}, {-10, 0.6})},
        {Arc({0.6, -3}, {0.6, 0}), tight, Arc({0, 0.6}, {-3, 0.6})},
        {Arc({0, -3}, {1, 0}), even, Arc({0, 1}, {3, 2})},
        {Arc({0, 0}, {16, 0}), Arc({16, 0}, {16.8128, 1.6256}, -0.6096), Arc({16.8128, 1.6256}, {7.0592, 11.176})},
        {Arc({0, 0}, {0.3, 0}), Arc({0.3, 0}, {0.3, 0.8}, -0.4), Arc({0.3, 0.8}, {-4, 0.8}), Arc({-4, 0.8}, {-4, 4})},
        {MakeArc_G({{0, 0}, {1.6, 1.2}}, k_CCW, {0.8, 0.6}), Arc({1.6, 1.2}, {2.8, -0.4})},  // leads straight back
    };
    RandomShapes random(4);
    for (const std::vector<Arc>& way : ways)
        for (const CapStyle cap : {k_FlatCap, k_SquareCap, k_RoundCap}) {
            SCOPED_TRACE(testing::PrintToString(way) + ", cap " + std::to_string(cap));
            std::vector<Arc> outline;
            ASSERT_TRUE(ComputeThickArcChain_G(way, 2, k_Near, k_RoundJoint, cap, outline));
            const PolyArc thick(k_Closed, outline);
            // The corner of a square cap lies sqrt(2), about 1.41, from the end of the way, so 1.5
            // is enough to reach past it.
            ExpectCovered(
                PolyArc(k_Open, way).GetBBox().GetExpanded(1.5), random,
                [&](Point p) { return thick.GetWinding(p) == 1; }, [&](Point p) { return GetDepth(way, 1, cap, p); });
        }
}

// What an outline covers, each place once.
double GetCoveredArea(const std::vector<Arc>& outline) {
    // Uniting a single polygon resolves the places where it overlaps itself. Its plain area could
    // count them more than once.
    return PolygonWithHolesCollection::UniteMembers(std::vector{Polygon(outline)}, k_Near).GetArea().ToDouble();
}

TEST(ArcOffset, ThickChainsCoverTheirRingsAndLoops) {
    const struct {
        const char* name;
        Unit width;
        std::vector<Arc> way;
    } cases[] = {
        {"nearly smoothly into a ring", 0.2, {{{-5, -0.005}, {0, 0}}, {{0, 0}, {0, 4}, -2}, {{0, 4}, {0, 0}, -2}}},
        {"the same as one arc", 0.2, {{{-5, -0.005}, {0, 0}}, {{0, 0}, {0, 0}, -4, Azimuth(k_Degrees, 90)}}},
        {"back across the first line", 2, {{{-10, 2}, {0, 0}}, {{0, 0}, {0, 6}, 3}, {{0, 6}, {2, -4}}}},
    };
    const Unit accuracy = 1e-6;
    for (const auto& c : cases) {
        // The reference is built without any joints: each arc is thickened on its own with round
        // ends, and the union covers all that lies within half a width of the way.
        std::vector<PolygonWithHoles> parts;
        for (const Arc& arc : c.way)
            parts.push_back(ComputeThickArcPolygon_G(arc, c.width, k_RoundEnd, c.width, k_RoundEnd, k_Near));
        const double area = PolygonWithHolesCollection::UniteMembers(parts, k_Near).GetArea().ToDouble();
        for (const JointType joint : {k_RoundJoint, k_MiterJoint, k_ChamferJoint}) {
            SCOPED_TRACE(testing::Message() << c.name << ", joint " << joint);
            std::vector<Arc> outline;
            ASSERT_TRUE(ComputeThickArcChain_G(c.way, c.width, accuracy, joint, k_RoundCap, outline));
            // The tolerance grows with the square of the width, as the area of a joint does: 0.02
            // for width 0.2 and 2 for width 2. A lost loop or a filled ring would have to stay
            // below that to go unnoticed.
            EXPECT_NEAR(GetCoveredArea(outline), area, (c.width * c.width).ToDouble() / 2);  // joints differ by less
        }
    }
}

TEST(ArcOffset, ThickChainsKeepTheirCopperBesideShortArcs) {
    // The chord of the middle arc is about 0.73 long, less than half the width, which is 1. The
    // sides of its neighbours therefore pass each other around it.
    const std::vector<Arc> way = {
        {{2.26, 2.26}, {0, 0}, 0.5}, {{0, 0}, {0.65, -0.34}, 0.06}, {{0.65, -0.34}, {3.7, -10.35}, -0.28}};
    std::vector<Arc> outline;
    ASSERT_TRUE(ComputeThickArcChain_G(way, 2, k_Near, k_StraightJoint, k_RoundCap, outline));
    EXPECT_EQ(PolyArc(k_Closed, outline).GetWinding({-0.3, -0.57}), 1);  // 0.64 from the way
}

TEST(ArcOffset, ThickChainsKeepTheirShapeAtShortEdges) {
    const double pi = k_Degree_180.ToDouble();
    // Two long edges of 1.1 and 3.2 with a step of 0.1 at right angles between them. With width
    // 0.2 the long edges cover 4.3 * 0.2 = 0.86. Each corner adds a quarter disc of radius 0.1, or
    // a square of 0.1 by 0.1 with miters.
    const std::vector<Arc> step = {{{46.1, 49.9}, {46.877817, 49.122183}},
                                   {{46.877817, 49.122183}, {46.807106, 49.051472}},
                                   {{46.807106, 49.051472}, {49.069848, 46.78873}}};
    // A short edge, then a quarter circle of radius 0.1 around (0.1, 0.1) in 300 chords, then a
    // straight edge of length 10. Each chord is about 0.0005 long, far shorter than the widths
    // used.
    std::vector<Arc> bend = {{{0, 0}, {0.1, 0}}};
    for (int i = 1; i <= 300; ++i) {
        const Angle angle(pi / 600 * i);
        bend.emplace_back(bend.back().GetEnd(), Point{0.1 + 0.1 * angle.GetSin(), 0.1 - 0.1 * angle.GetCos()});
    }
    bend.emplace_back(bend.back().GetEnd(), Point{0.2, 10.1});
    // Without the first edge the way begins in the bend itself. With width 0.4 the bend alone
    // reaches from radius 0.3 on the outside to 0.1 beyond its centre, which gives the pi * (0.09
    // + 0.01) / 4 below.
    const std::vector<Arc> bendAtEnd(bend.begin() + 1, bend.end()), onlyBend(bend.begin() + 1, bend.end() - 1);
    // The six chords are about 0.0475 long together, so at width 1 the result is a thin strip
    // across the way, with an area close to its length.
    const std::vector<Arc> slight = {{{0, 0}, {-0.00474, 0.00766}},
                                     {{-0.00474, 0.00766}, {-0.00916, 0.015}},
                                     {{-0.00916, 0.015}, {-0.01326, 0.02202}},
                                     {{-0.01326, 0.02202}, {-0.01705, 0.02873}},
                                     {{-0.01705, 0.02873}, {-0.02053, 0.03512}},
                                     {{-0.02053, 0.03512}, {-0.0237, 0.04119}}};
    // The second edge leads back by 0.03 before the way goes on, so it nearly reverses twice
    // within much less than half the width.
    const std::vector<Arc> steps = {{{0, 0}, {5, 0}},
                                    {{5, 0}, {4.97, 0.01}},
                                    {{4.97, 0.01}, {5.57, 0.31}},
                                    {{5.57, 0.31}, {5.62, 0.31}},
                                    {{5.62, 0.31}, {5.92, 0.41}}};
    // The third and the fifth edge run side by side in opposite directions, about 0.28 apart. At
    // width 1 their areas overlap, and the overlap must count once.
    const std::vector<Arc> loop = {{{0, 0}, {0.5, 0}},        {{0.5, 0}, {0.5, 3.1}},    {{0.5, 3.1}, {2.8, 5.4}},
                                   {{2.8, 5.4}, {2.6, 5.6}},  {{2.6, 5.6}, {-1.1, 1.9}}, {{-1.1, 1.9}, {-0.6, 1.4}},
                                   {{-0.6, 1.4}, {-0.6, 0.4}}};
    const struct {
        const char* name;
        std::vector<Arc> way;
        Unit width;
        JointType joint;
        CapStyle cap;
        Unit accuracy;
        // The first case adds up as follows: the long edge covers 10 * 2 = 20, the miter fills a
        // square of 1, and the short edge adds 0.6 * 1 on the side that the long edge doesn't
        // reach, 21.6 in all.
        double area, tolerance;
    } cases[] = {
        // the long edge, the corner and the end
        {"short end", {{{0, 0}, {0.6, 0}}, {{0.6, 0}, {0.6, 10}}}, 2, k_MiterJoint, k_FlatCap, k_Near, 21.6, 0.05},
        {"two short edges",
         {{{0, 0}, {0.3, 0}}, {{0.3, 0}, {0.6, 0.01}}, {{0.6, 0.01}, {0.6, 10}}},
         2,
         k_MiterJoint,
         k_FlatCap,
         k_Near,
         21.6,
         0.05},
        {"slight jog, and nothing beyond the end",
         {{{0, 0}, {0.2, 0}}, {{0.2, 0}, {0.205, 0.001}}, {{0.205, 0.001}, {10, 0.001}}},
         1,
         k_RoundJoint,
         k_FlatCap,
         k_Near,
         10,
         0.01},
        {"bend of 300 chords", bend, 0.5, k_RoundJoint, k_FlatCap, 1e-6, 5.1312, 0.0005},
        {"the same bend right at the end of a wide track", bendAtEnd, 2, k_RoundJoint, k_FlatCap, 1e-6, 20.949, 0.003},
        // a quarter of a circle on each side of the bend's centre
        {"nothing but this bend", onlyBend, 0.4, k_RoundJoint, k_FlatCap, 1e-6, pi * (0.09 + 0.01) / 4, 0.0002},
        {"a short piece of a slight bend", slight, 1, k_RoundJoint, k_FlatCap, 5e-5, 0.0476, 0.001},
        {"steps near the end, with chamfers", steps, 1, k_ChamferJoint, k_FlatCap, 1e-6, 6.004, 0.001},
        {"past its own start, with chamfers", loop, 1, k_ChamferJoint, k_FlatCap, 1e-6, 10.555, 0.001},
        {"last edge below the accuracy",
         {{{0, 0}, {1, 0}, -0.0008}, {{1, 0}, {1, 0.0005}}},
         0.1,
         k_RoundJoint,
         k_RoundCap,
         0.001,
         0.1 + pi * 0.0025,
         0.001},
        // The step adds nothing to the two long edges but a joint at each corner.
        {"step of half the width", step, 0.2, k_RoundJoint, k_FlatCap, 1e-6, 0.86 + pi * 0.005, 1e-5},
        {"the same with miters", step, 0.2, k_MiterJoint, k_FlatCap, 1e-6, 0.86 + 0.02, 1e-5},
    };
    for (const auto& c : cases)
        for (const std::vector<Arc>& directed : {c.way, GetReversedArcs_G(c.way)}) {
            SCOPED_TRACE(testing::Message() << c.name << ", from " << testing::PrintToString(directed.front()));
            std::vector<Arc> outline;
            ASSERT_TRUE(ComputeThickArcChain_G(directed, c.width, c.accuracy, c.joint, c.cap, outline));
            EXPECT_NEAR(GetCoveredArea(outline), c.area, c.tolerance);
        }
}

TEST(ArcOffset, JoinsWhatASmallArcLeavesOpen) {
    // An arc that is too small to move leaves a gap between two sides that share no corner.
    const std::pair<LineJointCode, std::vector<Arc>> lines[] = {
        {k_RoundLineJoint,
         {{{0, 0}, {0.5, 0}, -0.125}, {{0.5, 0}, {0.5, -0.375}, 0.046875}, {{0.5, -0.375}, {0.625, -0.375}}}},
        {k_RoundLineJoint,
         {{{0, 0}, {0.25, 0}, 0.03125}, {{0.25, 0}, {-0.25, 0.375}, -0.125}, {{-0.25, 0.375}, {0.25, 0}}}},
        {k_ChamferLineJoint, {{{0, 0}, {2, -0.5}}, {{2, -0.5}, {1.5, -1}, -0.5}, {{1.5, -1}, {-4, 0}}}},
    };
    for (const auto& [joint, way] : lines) {
        Polygon polygon;
        EXPECT_TRUE(ComputeThickLinePolygonFast_G(way, 1, k_Near, joint, k_RoundCap, polygon));
        const Box around = PolyArc(k_Open, way).GetBBox().GetExpanded(0.5 + k_Near);
        // Uniting the two boxes changes nothing only if the polygon stays inside. A joint that
        // shoots out beyond half the width would enlarge the box.
        EXPECT_EQ(polygon.GetBBox() | around, around);
    }
}

TEST(ArcOffset, GrowsAndShrinksOutlines) {
    // A bay, a bow and a rounded corner.
    const std::vector<Arc> outline = {Arc({0, 0}, {20, 0}),    Arc({20, 0}, {20, 15}, -3),
                                      Arc({20, 15}, {12, 15}), Arc({12, 15}, {12, 7}),
                                      Arc({12, 7}, {6, 7}),    Arc({6, 7}, {6, 15}),
                                      Arc({6, 15}, {2, 15}),   MakeArc_G({{2, 15}, {0, 13}}, k_CCW, {2, 13}),
                                      Arc({0, 13}, {0, 0})};
    RandomShapes random(3);
    // The small scale shows whether a fixed length hidden in the computation becomes too coarse
    // for small outlines.
    const double scales[] = {1, 1e-4};
    for (const double scale : scales)
        for (const double distance : {1.0, 2.5, -1.0, -1.9}) {
            SCOPED_TRACE(distance);
            const PolyArc chain =
                PolyArc(k_Closed, outline).GetScaled(Scaling{{}, scale}).GetRotated(Rotation{{}, Angle(0.3)});
            std::vector<Arc> moved;
            ASSERT_TRUE(ExpandPolyArcEdges_G(chain, distance * scale, 0, k_RoundJoint, 0, moved));
            const PolyArc result(k_Closed, moved);
            ExpectCovered(
                chain.GetBBox().GetExpanded(3 * scale), random, [&](Point p) { return result.GetWinding(p) == 1; },
                [&](Point p) {
                    // The distance to the outline counts as positive inside, so adding the offset
                    // gives the depth in the moved outline. With an offset of 1, a point 0.4
                    // outside is 0.6 deep. Dividing by the scale keeps the limit in ExpectCovered
                    // meaningful for the small outline.
                    return (distance + (chain.GetWinding(p) ? 1 : -1) * chain.GetDistance(p).ToDouble() / scale);
                });
        }

    std::vector<Arc> moved;
    // A step as long as the distance leaves no room for a chamfer at its tip.
    const std::vector<Arc> step = {{{0, 0}, {2, 0}},      {{2, 0}, {2, -0.5005}}, {{2, -0.5005}, {4, 1.4995}},
                                   {{4, 1.4995}, {4, 4}}, {{4, 4}, {0, 4}},       {{0, 4}, {0, 0}}};
    ASSERT_TRUE(ExpandPolyArcEdges_G(PolyArc(k_Closed, step), 0.5, 0.001, k_ChamferJoint, 0.6, moved));
    EXPECT_NEAR(GetCoveredArea(moved), 20.43, 0.01);
    // The bow behind this step is too tight to be moved. No joint may reach across it.
    const std::vector<Arc> bow = {{{1.593, 0.294}, {-4.598, -1.523}},
                                  {{-4.598, -1.523}, {-3.477, -1.63}},
                                  {{-3.477, -1.63}, {-3.572, -2.626}},
                                  {{-3.572, -2.626}, {-2.355, -1.738}, 0.435},
                                  {{-2.355, -1.738}, {1.593, 0.294}}};
    ASSERT_TRUE(ExpandPolyArcEdges_G(PolyArc(k_Closed, bow), 1, 0.001, k_RoundJoint, 0, moved));
    EXPECT_EQ(PolyArc(k_Closed, moved).GetWinding({-2.2, -3.5}), 0);  // 1.6 from the outline

    const PolyArc circle(Circumference({0, 0}, 1), k_CCW, {});
    EXPECT_FALSE(ExpandPolyArcEdges_G(circle, -1.5, 0, k_RoundJoint, 0, moved));  // nothing is left
    // A distance of 0 also returns false for a circle, so callers can't take the result to mean
    // only that the outline vanished.
    EXPECT_FALSE(ExpandPolyArcEdges_G(circle, 0, 0, k_RoundJoint, 0, moved));
    ASSERT_TRUE(ExpandPolyArcEdges_G(circle, 0.5, 0, k_RoundJoint, 0, moved));
    // The circle has no corner to join and must come back as one arc.
    EXPECT_EQ(moved.size(), 1u);
    EXPECT_NEAR(moved[0].GetRadius().ToDouble(), 1.5, k_Near);
}

TEST(ArcOffset, JoinsCornersInEveryStyle) {
    const Arc before({0, -1}, {4, -1}), after({5, 0}, {5, 4});  // a right angle at (4, 0), moved by 1
    const struct {
        JointType joint;
        // For a miter this bounds how far the joint reaches from the corner, and -1 sets no bound.
        // The tip is sqrt(2) = 1.41 away, so 1.5 keeps it. At 1.06 the tip is cut by a line at
        // just that distance. The plain connection is already 0.71 away, so 0.7 falls back to it.
        // In the chamfer rows the cut begins 4 times the limit from the tip: 1 for 0.25 and 2.4
        // for 0.6.
        double limit;
        std::vector<Arc> expected;
    } cases[] = {
        {k_RoundJoint, 0, {MakeArc_G({{4, -1}, {5, 0}}, k_CCW, {4, 0})}},
        {k_StraightJoint, 0, {Arc({4, -1}, {5, 0})}},
        {k_MiterJoint, -1, {Arc({4, -1}, {5, -1}), Arc({5, -1}, {5, 0})}},
        {k_MiterJoint, 1.5, {Arc({4, -1}, {5, -1}), Arc({5, -1}, {5, 0})}},
        {k_MiterJoint,
         std::sqrt(0.5) * 1.5,
         {Arc({4, -1}, {4.5, -1}), Arc({4.5, -1}, {5, -0.5}), Arc({5, -0.5}, {5, 0})}},
        {k_MiterJoint, 0.7, {Arc({4, -1}, {5, 0})}},
        {k_ChamferJoint, 0.25, {Arc({4, -1}, {5, 0})}},
        {k_ChamferJoint, 0.6, {Arc({2.6, -1}, {5, 1.4})}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.joint << ", limit " << c.limit);
        const std::vector<Arc> joint = BuildOffsetJoint_G(before, after, c.joint, 1, c.limit, k_Near);
        ASSERT_EQ(joint.size(), c.expected.size());
        for (size_t i = 0; i < joint.size(); ++i)
            EXPECT_TRUE(joint[i].IsEqualTo(c.expected[i], 1e-6)) << testing::PrintToString(joint[i]);
        std::vector<Arc> joined;
        // The wide chamfer starts at (2.6, -1), before the end of the first arc. The joined list
        // is only continuous if both neighbours are shortened to meet the joint.
        EXPECT_TRUE(JoinOffsetArcs_G({before, after}, 1, k_Near, k_Open, c.joint, c.limit, joined));
        EXPECT_TRUE(IsPolyArcSequence_G(joined, k_Open));
    }
}

TEST(ArcOffset, FindsWhereRaysMeet) {
    const struct {
        Point b;
        Vector v;
        bool isMet;
        // The factors count in lengths of the given vectors: {0, 0} + 2 * {2, 0} and {4, 3} + 3 *
        // {0, -1} are both (4, 0). Rays on the same line meet where the later one starts.
        double t, s;
    } cases[] = {{{4, 3}, {0, -1}, true, 2, 3}, {{4, 3}, {0, 1}, false, 0, 0}, {{4, 3}, {-1, 0}, false, 0, 0},
                 {{4, 0}, {1, 0}, true, 2, 0},  {{-4, 0}, {1, 0}, true, 0, 4}, {{-4, 0}, {-1, 0}, false, 0, 0}};
    for (const auto& c : cases) {
        double t, s;
        EXPECT_EQ(IntersectRays_G({0, 0}, {2, 0}, c.b, c.v, k_Near, t, s), c.isMet);
        // Both factors are left unset above, so they are compared only where a meeting is
        // expected.
        EXPECT_TRUE(!c.isMet || (t == c.t && s == c.s)) << t << ' ' << s;
    }
}

TEST(ArcOffset, LeavesOpenEndsAlone) {
    // The first two arcs close a corner but don't cross, so a connector joins them. The last arc crosses the connector.
    const std::vector<Arc> offsets = {Arc({0, 0}, {1, 0}), Arc({2, -1}, {2, -9}), Arc({2, -9}, {-5, -9}),
                                      Arc({-5, -9}, {3, 1})};
    std::vector<Arc> joined;
    EXPECT_TRUE(JoinOffsetArcs_G(offsets, 1, k_Near, k_Open, k_StraightJoint, 0, joined));
    EXPECT_EQ(joined, (std::vector<Arc>{offsets[0], Arc({1, 0}, {2, -1}), offsets[1], offsets[2], offsets[3]}));
}

TEST(ArcOffset, KeepsLongArcsThatCrossAConnector) {
    const std::vector<Arc> way = {Arc({0, 0}, {4, 0}, 1.5), Arc({4, 0}, {0, 1}, -2.5), Arc({0, 1}, {0, -5}, 3.5)};
    std::vector<Arc> outline;
    EXPECT_TRUE(ComputeThickArcChain_G(way, 2, k_Near, k_MiterJoint, k_RoundCap, outline));
    // The way crosses itself, so a midpoint may be covered more than once. Any positive winding
    // will do.
    for (const Arc& arc : way) EXPECT_GT(PolyArc(k_Closed, outline).GetWinding(arc.GetMidPoint()), 0);
}

TEST(ArcOffset, DrawsLinesWithCapsAndCodes) {
    const std::vector<Arc> line = {Arc({0, 0}, {4, 0}), Arc({4, 0}, {4, 4})};
    const double pi = k_Degree_180.ToDouble();
    const struct {
        LineJointCode joint;
        CapStyle cap;
        // Each edge covers 8, they share 1 at the corner, and the miter adds 1, which makes 16. A
        // round joint adds pi / 4 instead of that 1. Two square caps add 2 each, and two round
        // ones pi together.
        double area;
        // An unknown code is reported, and the line is still drawn, with a miter or a flat cap in
        // its place. That is why both of these cases expect 16.
        std::vector<std::string> reports;
    } cases[] = {
        {k_MiterLineJoint, k_FlatCap, 16, {}},
        {k_RoundLineJoint, k_FlatCap, 15 + pi / 4, {}},
        {k_MiterLineJoint, k_SquareCap, 20, {}},
        {k_MiterLineJoint, k_RoundCap, 16 + pi, {}},
        {LineJointCode(2), k_FlatCap, 16, {"ComputeThickLinePolygonFast_G invalid joint type"}},
        {k_MiterLineJoint, CapStyle(7), 16, {"ComputeThickLinePolygonFast_G invalid cap style"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "joint " << c.joint << ", cap " << c.cap);
        // The log has to exist before the call, so that the reports end up in it and can be
        // compared.
        AssertLog log;
        Polygon polygon;
        EXPECT_TRUE(ComputeThickLinePolygonFast_G(line, 2, k_Near, c.joint, c.cap, polygon));
        EXPECT_NEAR(polygon.GetArea().ToDouble(), c.area, k_Near);
        EXPECT_EQ(log.Take(), c.reports);
    }
    std::vector<Arc> way;
    // At distance 0 the side is the line itself, so only the direction of travel for this side
    // remains visible.
    EXPECT_TRUE(OffsetArcChainSide_G(line, 0, k_RoundJoint, 0, k_Near, k_LeftSideBack, way));
    EXPECT_EQ(way, GetReversedArcs_G(line));

    const Arc half = MakeArc_G({{3, 0}, {-3, 0}}, k_CCW, {0, 0});
    // The band lies between radius 3 and 4 over half a turn. The other styles add to each end a
    // square of side 1 or a quarter disc of radius 1.
    const double band = (16 - 9) * pi / 2;
    for (const auto& [style, area] :
         {std::pair(k_PlainBand, band), {k_SquareBand, band + 2}, {k_RoundBand, band + pi / 2}}) {
        std::vector<Arc> outline;
        EXPECT_TRUE(ComputeArcBand_G(half, 1, k_Near, style, outline));
        EXPECT_TRUE(IsPolyArcSequence_G(outline, k_Closed));
        EXPECT_NEAR(Polygon(outline).GetArea().ToDouble(), area, k_Near);
    }
}

}  // namespace
}  // namespace geom
