/*
 * Checks points whose coordinates may be expressions of design variables, and the lists of points
 * and heights that stand for chains of arcs. The list tests convert tables of short runs to arcs,
 * and arcs back to a list. The `VPoint` tests share a table with the variables w and h: they build
 * points from text, change w, and then look at the messages sent, the new coordinates or the text
 * of the expressions. Amounts passed as numbers are metres, while bare numbers inside the texts
 * count in millimetres.
 */
#include "math/geometry/2dgraphics/VPoint.h"

#include <gmock/gmock.h>

#include "math/geometry/2dgraphics/RpointConversions.h"
#include "math/geometry/2dgraphics/test/VariablesTest.h"
#include "math/geometry/Circle.h"
#include "math/geometry/test/Print.h"
#include "plinth/Block.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using testing::ElementsAre;

// An entry with this y is no point: its x is the height of the arc between its neighbours.
constexpr double k_Max = rpoint::k_ControlPt;

TEST(rpoint, TurnsAndMeasures) {
    rpoint p(1, 0);
    p.Rotate(k_Degree_90, {0, 0});
    EXPECT_EQ(Point(p), Point(0, 1));
    p.Rotate(k_Degree_0, {5, 5});
    EXPECT_EQ(Point(p), Point(0, 1));
    // The point is about 6.4 from (5, 5), so a real turn would shift it by about 6.4e-9. It has to
    // stay put instead.
    p.Rotate(Angle(1e-9), {5, 5});  // the cosine of this angle is 1
    EXPECT_EQ(Point(p), Point(0, 1));
    EXPECT_EQ(rpoint(3, 4).GetDistanceToLine({0, 0}, {0, 2}), 3);
    // Ends this close together give no direction, so the distance to the point itself counts: 5,
    // not the 3 of the line above.
    EXPECT_EQ(rpoint(3, 4).GetDistanceToLine({0, 0}, {0, 1e-10}), 5);
    EXPECT_TRUE(rpoint(0, 0) == rpoint(9e-10, 0));
    // The accuracy is an exclusive bound: points exactly 0.5 apart are not equal within 0.5.
    EXPECT_FALSE(rpoint(0, 0).IsEqualTo(Point(0.5, 0), 0.5));
}

TEST(RpointConversions, MakeEdges) {
    const Point a(0, 0), b(1, 0), c(1, 1);
    const auto height = [](double h) { return rpoint(h, k_Max); };
    const struct {
        std::vector<rpoint> run;
        // `closed` adds the edge from the last point to the first, and a height at the end of the
        // run belongs to it: a, b, -0.5 gives a to b straight and b to a with -0.5. `keepPoints`
        // keeps the edge between two equal points, which is dropped otherwise.
        bool closed, keepPoints;
        std::vector<Arc> arcs;
        // A misplaced height is reported but doesn't stop the conversion. Of two in a row the
        // later one counts, and one at the beginning or the end of an open run is ignored.
        std::vector<std::string> reports;
    } cases[] = {
        {{a, height(0.5), b}, false, false, {{a, b, 0.5}}, {}},
        {{a, height(0.5), b}, true, false, {{a, b, 0.5}, {b, a}}, {}},
        {{a, b, height(-0.5)}, true, false, {{a, b}, {b, a, -0.5}}, {}},
        {{a}, true, false, {{a, a}}, {}},
        {{a, a, b}, false, true, {{a, a}, {a, b}}, {}},
        {{a, height(2), a, b}, false, true, {{a, a}, {a, b}}, {}},  // a point, and no circle
        {{a, a, b}, false, false, {{a, b}}, {}},
        {{a, height(0.2), height(0.3), b}, false, false, {{a, b, 0.3}}, {"!\"Two successive control points\""}},
        {{height(0.2), a, b}, false, false, {{a, b}}, {"!\"Line should not begin with a control point\""}},
        {{a, b, height(0.2)}, false, false, {{a, b}}, {"state == kInitial || state == kPoint"}},
        {{}, true, true, {}, {}},
    };
    for (const auto& test : cases) {
        AssertLog log;
        // The arc already in the list shows that the conversion appends. It is taken out again
        // before the comparison, and it must not influence the returned value, which is false for
        // an empty run.
        std::vector<Arc> arcs{{c, c}};
        EXPECT_EQ(ConvertRpointsToArcs_G(test.run, /*negate=*/false, test.closed, test.keepPoints, arcs),
                  !test.arcs.empty());
        arcs.erase(arcs.begin());
        EXPECT_EQ(arcs, test.arcs);
        EXPECT_EQ(log.Take(), test.reports);
    }
    std::vector<Arc> back;
    // Travelled backwards, the same curve bulges to the other side of its chord, so a to b with
    // 0.5 becomes b to a with -0.5.
    ConvertRpointsToArcsReversed_G(cases[0].run, /*negate=*/true, /*closed=*/false, /*keepPoints=*/false, back);
    EXPECT_EQ(back, std::vector{Arc(b, a, -0.5)});
}

TEST(RpointConversions, MakeEntries) {
    const Arc circle = MakeFullCircleArc_G(Circumference({0, 0}, 1), Azimuth(), k_CCW);
    const Arc line({1, 0}, {4, 0}), point({4, 0}, {4, 0});
    std::vector<rpoint> entries;
    EXPECT_TRUE(ConvertArcsToRpoints_G(std::vector{circle, line, point}, entries));
    // Equal neighbours with a height between them would be read back as a point, so the circle is
    // written as two half circles of height -1, its negative radius. The line adds only its end,
    // and the point at (4, 0) adds nothing.
    const std::vector<rpoint> expected{{1, 0}, {-1, k_Max}, {-1, 0}, {-1, k_Max}, {1, 0}, {4, 0}};
    EXPECT_EQ(entries, expected);
    EXPECT_FALSE(ConvertArcsToRpoints_G({}, entries));
}

class VPointTest : public VariablesTest {  // w = 2 mm and h = 0.5 mm
protected:
    VPointTest() {
        table.Set(L"w", Value(0.002, Units::kMillimetre));
        table.Set(L"h", Value(0.0005, Units::kMillimetre));
    }
    VPoint Make(const wchar_t* x, const wchar_t* y) const {
        return {Value(x, Units::kMillimetre), Value(y, Units::kMillimetre)};
    }
};

TEST_F(VPointTest, TellsItsOwnerWhereverItMoves) {
    std::vector<VPoint> points;
    for (int i = 0; i < 5; ++i) {  // the growing list moves all of them several times
        points.push_back(Make(L"w", L"w + 1"));
        points.back().SetOwner(&receiver);
    }
    // Both coordinates depend on w, but a point sends one message for each change, not two.
    EXPECT_EQ(CountMessages(L"w", 0.003), 5);
    // The new point was given no owner, yet it is heard. The vector assigns it over an element
    // that has one, and assignment keeps the owner of its target.
    points.insert(points.begin() + 1, Make(L"2 * w", L"1"));
    EXPECT_EQ(CountMessages(L"w", 0.004), 6);
    std::rotate(points.begin(), points.begin() + 2, points.end());
    EXPECT_EQ(CountMessages(L"w", 0.005), 6);
    points.erase(points.begin());
    EXPECT_EQ(CountMessages(L"w", 0.006), 5);
    // Plain numbers depend on no variable, so this point falls silent. It still has its owner, and
    // is heard again as soon as it is assigned an expression.
    points[0] = Point(1, 2);
    EXPECT_EQ(CountMessages(L"w", 0.007), 4);
    points[0] = points[1];
    EXPECT_EQ(CountMessages(L"w", 0.008), 5);
    // After the rotation and the erasure, the point with 2 * w is the last one, so `points[1]` had
    // x = w.
    EXPECT_EQ(points[0].GetPoint().m_X, 0.008);

    const std::vector<VPoint> copies = points;  // copies have no owner
    EXPECT_EQ(CountMessages(L"w", 0.009), 5);
    points.clear();
    EXPECT_EQ(CountMessages(L"w", 0.010), 0);
}

TEST_F(VPointTest, TurnsExpressions) {
    const Point center(0.001, -0.003);
    for (const VPoint& start : {Make(L"w", L"h"), Make(L"w + h", L"1"), Make(L"-2", L"2 * h"), Make(L"0", L"-h")}) {
        for (const double degrees : {0., 90., 180., 270., 30., 100., -45.}) {
            VPoint turned = start;
            // `Transform` keeps the expressions, so the turned point must follow w when it changes
            // afterwards. `Rotate` below leaves plain numbers, and therefore has to be repeated
            // for each value of w.
            turned.Transform(center, Angle(k_Degrees, degrees));
            for (const double w : {0.002, 0.007}) {
                table.Set(L"w", Value(w, Units::kMillimetre));
                VPoint expected = start;
                expected.Rotate(center, Angle(k_Degrees, degrees));
                EXPECT_TRUE(expected.IsPlain());
                EXPECT_TRUE(turned.GetPoint().IsEqualTo(expected.GetPoint(), 1e-15))
                    << turned.mX.GetValueText() << " and " << turned.mY.GetValueText();
            }
        }
    }
    VPoint point = Make(L"w", L"h");
    // A quarter turn takes (x, y) to (-y, x). The texts are just exchanged and negated, without
    // factors for sine and cosine.
    point.Transform({0, 0}, k_Degree_90);
    EXPECT_EQ(point.mX.GetValueText(), L"-(h)");
    EXPECT_EQ(point.mY.GetValueText(), L"w");
    point.Transform({0, 0}, k_Degree_0);
    EXPECT_EQ(point.mY.GetValueText(), L"w");
}

TEST_F(VPointTest, CalculatesWithExpressions) {
    const Value w(L"w", Units::kMillimetre), h(L"h", Units::kMillimetre), two(0.002, Units::kMillimetre),
        metre(1.5, Units::kDefaultLength), none(0, Units::kMillimetre);
    // `SubtractScaled(a, f, b)` is a - f * b. Plain numbers are worked out at once: w less half of
    // 2 mm is "w - 1". If the units differ, the first operand names its own: "(w + 1)mm - 1.5" is
    // 0.003 - 1.5 = -1.497 metres.
    const struct {
        Value value;
        const wchar_t* text;
        double amount;
    } cases[] = {
        {VPoint::SubtractScaled(w, 0.5, two), L"w - 1", 0.001},
        {VPoint::SubtractScaled(w, -0.5, two), L"w + 1", 0.003},
        {VPoint::SubtractScaled(w, 0, h), L"w", 0.002},
        {VPoint::SubtractScaled(none, 1, h), L"- (h)", -0.0005},
        {VPoint::SubtractScaled(none, -1, h), L"1 * (h)", 0.0005},
        {VPoint::SubtractScaled(none, 2, h), L" - 2 * (h)", -0.001},
        {VPoint::SubtractScaled(two, 3, h), L"2 - 3 * (h)", 0.0005},
        {VPoint::SubtractScaled(w, -2, h), L"w + 2 * (h)", 0.003},
        {VPoint::SubtractScaled(metre, 1, w), L"1.5m - (w)", 1.498},
        {VPoint::SubtractScaled(Value(L"w + 1", Units::kMillimetre), 1, metre), L"(w + 1)mm - 1.5", -1.497},
        {VPoint::SubtractScaled(two, 0.5, two), L"1mm", 0.001},
        {VPoint::ClampToNonNegative(Value(L"h - w", Units::kMillimetre)), L"max(0, h - w)", 0},
        {VPoint::ClampToNonNegative(Value(-3.0, Units::kMillimetre)), L"0mm", 0},
        {VPoint::GetMinusHalf(w), L"-0.5 * (w)", -0.001},
        {VPoint::GetMinusHalf(two), L"-1mm", -0.001},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(test.value.GetValueText(), test.text);
        EXPECT_NEAR(test.value.GetValue(), test.amount, 1e-15);
    }
}

TEST_F(VPointTest, IsStored) {
    // An ordinary point, a plain height and a height given by an expression. The last two must
    // still be heights after reading.
    for (const VPoint& point : {Make(L"w", L"1.5"), VPoint(Point(0.25, k_Max)),
                                VPoint(Value(L"-h", Units::kMillimetre), Value(k_Max, Units::kNone))}) {
        io::CBlock_func func;
        point.WriteToBlock(func);
        point.WriteToBlock(func, L"cx", L"cy");
        // Values without names are found by their position, so they get a block of their own.
        io::CBlock_func unnamed;
        point.Write(unnamed);
        io::CBlock stored;
        ASSERT_TRUE(stored.Unpack(func.Pack()));
        VPoint read, named, positioned;
        EXPECT_EQ(read.ReadFromBlock(stored), io::kReadOk);
        EXPECT_EQ(named.ReadFromBlock(stored, L"cx", L"cy"), io::kReadOk);
        EXPECT_EQ(positioned.Read(unnamed), io::kReadOk);
        EXPECT_TRUE(read == point && named == point && positioned == point);
        EXPECT_EQ(read.IsControlPt(), point.IsControlPt());
        // There is an x but no z. The read must fail as a whole and not leave a new x beside the
        // old y.
        EXPECT_EQ(named.ReadFromBlock(stored, L"x", L"z"), io::kReadBad);
        EXPECT_EQ(positioned.Read(unnamed, 1), io::kReadBad);
        EXPECT_TRUE(named == point && positioned == point);
    }

    io::CBlock block;
    VAngle(k_Degree_90).WriteToBlock(block, L"a");
    block.Add(L"length", Value(1.0, Units::kMillimetre));
    VAngle angle;
    EXPECT_EQ(angle.ReadFromBlock(block, L"a"), io::kReadOk);
    // A length is no angle, and "b" doesn't exist. Both reads fail and leave the angle at 90
    // degrees.
    EXPECT_EQ(angle.ReadFromBlock(block, L"length"), io::kReadBad);
    EXPECT_EQ(angle.ReadFromBlock(block, L"b"), io::kReadBad);
    EXPECT_EQ(angle.GetAngle(), k_Degree_90);
}

}  // namespace
}  // namespace geom
