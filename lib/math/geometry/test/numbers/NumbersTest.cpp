/*
 * Pins down the arithmetic of lengths, areas, angles, azimuths, vectors and points, largely at the
 * edges: zero, NaN, axis directions, ties and values out of range. Results are compared exactly
 * where rounding must not show and within a tolerance elsewhere. Where a call breaks a
 * precondition, an AssertLog created beforehand collects the texts of the failed assertions, so
 * rewording such an assertion changes the outcome here.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <limits>

#include "math/geometry/Point.h"
#include "scratch/AssertLog.h"
#include "scratch/Scratch.h"

#ifndef GTEST_FLAG_SET  // before GoogleTest 1.12
#define GTEST_FLAG_SET(name, value) testing::GTEST_FLAG(name) = value
#endif

namespace geom {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr double k_NaN = std::numeric_limits<double>::quiet_NaN();

Azimuth Degrees(double value) { return {k_Degrees, value}; }

TEST(Unit, CountsWithinToleranceOfItsSize) {
    // The tolerance is 1000 times DBL_EPSILON at size 1, whatever the sign, and 1000 times DBL_MIN
    // at zero.
    EXPECT_EQ(Unit(0).GetEpsilon().ToDouble(), 2.2250738585072014e-305);
    EXPECT_EQ(Unit(-1).GetEpsilon().ToDouble(), 2.220446049250313e-13);
    // NaN passes both comparisons, whereas plain doubles would fail both.
    EXPECT_TRUE(Unit(k_NaN) <= Unit(1) && Unit(k_NaN) >= Unit(1));

    AssertLog log;
    Unit(1e305).GetEpsilon();
    Area(1e302).GetEpsilon();
    EXPECT_THAT(log.Take(), IsEmpty());
    Unit(2e305).GetEpsilon();
    Area(1e303).GetEpsilon();
    EXPECT_THAT(log.Take(),
                ElementsAre("base::GetAbsOf_T (*this) <= DBL_MAX / 1000000 * 1001", "GetAbs() <= k_InfiniteArea"));
}

TEST(Unit, SnapsAndMeasures) {
    EXPECT_EQ(Unit(1.3).SnapToGrid(0.5), Unit(1.5));
    // -1.25 / 0.5 is -2.5, and the tie goes away from zero to -3 steps. A grid of 0 leaves the
    // value as it is.
    EXPECT_EQ(Unit(-1.25).SnapToGrid(0.5), Unit(-1.5));
    EXPECT_EQ(Unit(1.3).SnapToGrid(0), Unit(1.3));
    EXPECT_EQ(GetHypotenuse_G(0, -3), Unit(3));
    EXPECT_EQ(GetHypotenuse_G(3, 4), Unit(5));
    EXPECT_EQ(Unit(6) * Unit(2) / Unit(4), Unit(3));

    AssertLog log;
    EXPECT_EQ(Area(-1).GetSqrt(), k_NullUnit);
    EXPECT_THAT(log.Take(), ElementsAre("m_Value >= 0"));
}

TEST(Angle, IsExactAtRightAngles) {
    const struct {
        double degrees, sin, cos;
    } cases[] = {{0, 0, 1},   {90, 1, 0},   {180, 0, -1},  {270, -1, 0},
                 {360, 0, 1}, {-90, -1, 0}, {-180, 0, -1}, {-270, 1, 0}};
    for (const auto& c : cases) {
        const Angle angle(k_Degrees, c.degrees);
        EXPECT_EQ(angle.GetSin(), c.sin) << c.degrees;
        EXPECT_EQ(angle.GetCos(), c.cos) << c.degrees;
    }
    // The exact sine of this double is about 1.2e-16, so a result of 0 needs special treatment of
    // right angles.
    EXPECT_EQ(Angle(3.141592653589793).GetSin(), 0);
    EXPECT_EQ(Angle::ArcCos(-1), k_Degree_180);
    EXPECT_EQ(Angle::ArcSin(-1), -k_Degree_90);
    EXPECT_EQ(k_Degree_180.GetTan(), 0);
    EXPECT_EQ(k_Degree_270.GetCot(), 0);
    EXPECT_DOUBLE_EQ(Angle(k_HalfRightAngles, 1).GetTan(), 1);
    EXPECT_DOUBLE_EQ((-k_Degree_90).GetNormalized(k_Degree_0).ToDouble(k_RightAngles), 3);

    AssertLog log;
    k_Degree_90.GetTan();
    k_Degree_180.GetCot();
    EXPECT_EQ(Angle(static_cast<AngleUnit>(4), 1), k_Degree_0);
    EXPECT_THAT(log.Take(), ElementsAre("GetCos() != 0", "GetSin() != 0.0", "!\"This should never happen!\""));
}

// The variable is read once in a process, so each setting needs a process of its own.
TEST(AngleDeathTest, RoundsAsTheEnvironmentAsks) {
    // The threadsafe style starts the test program anew for each check, so the child hasn't read
    // the variable yet. A plain fork would inherit a value that earlier tests had caused to be
    // read.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // cos(1) is 0.5403 and sin(-1) is -0.8415. A blank before the number and a letter after it do
    // no harm, text without a number counts as 0 decimals, and 16 or -1 leaves the values
    // unrounded.
    const struct {
        const char* decimals;
        double cosine, sine;  // of 1 and -1 radian
    } cases[] = {{"2", 0.54, -0.84},
                 {" 1x", 0.5, -0.8},
                 {"none", 1, -1},
                 {"16", std::cos(1.0), std::sin(-1.0)},
                 {"-1", std::cos(1.0), std::sin(-1.0)}};
    for (const auto& c : cases) {
        test::SetEnvironment("HVX_MODELLER_GEOMETRY_TRIG_TRUNC", c.decimals);
        EXPECT_EXIT(std::exit(Angle(1).GetCos() == c.cosine && Angle(-1).GetSin() == c.sine ? 0 : 1),
                    testing::ExitedWithCode(0), "")
            << c.decimals;
    }
    test::SetEnvironment("HVX_MODELLER_GEOMETRY_TRIG_TRUNC", "");
}

TEST(Azimuth, NormalisesAndSweeps) {
    EXPECT_EQ(Degrees(-90), Degrees(270));
    EXPECT_EQ(Degrees(360), Degrees(0));
    // Adding a full turn to -1e-20 rounds to exactly 360, which must still wrap to 0.
    EXPECT_EQ(Degrees(-1e-20), Degrees(0));
    EXPECT_EQ(Degrees(270).GetOpposite(), Degrees(90));
    EXPECT_EQ(Degrees(0).SwapXY(), Degrees(90));
    EXPECT_NEAR(Degrees(30).SwapXY().ToDegrees(), 60, 1e-12);
    EXPECT_NEAR(Degrees(180).SwapXY().ToDegrees(), 270, 1e-12);
    EXPECT_NEAR(Degrees(44).SnapToGrid(k_Degree_45).ToDegrees(), 45, 1e-12);

    // Counter-clockwise sweeps come out as zero or positive, clockwise ones as zero or negative.
    // Exactly half a turn counts as -180, so the middle between 0 and 180 is 270, not 90.
    const struct {
        double from, to, ccw, cw, shortest, middle;
    } cases[] = {{350, 10, 20, -340, 20, 0},
                 {10, 350, 340, -20, -20, 0},
                 {0, 180, 180, -180, -180, 270},
                 {0, 90, 90, -270, 90, 45},
                 {70, 70, 0, 0, 0, 70}};
    for (const auto& c : cases) {
        const Azimuth from = Degrees(c.from), to = Degrees(c.to);
        EXPECT_NEAR(from.GetAngleTo(to, k_CCW).ToDouble(k_Degrees), c.ccw, 1e-9);
        EXPECT_NEAR(from.GetAngleTo(to, k_CW).ToDouble(k_Degrees), c.cw, 1e-9);
        EXPECT_NEAR(from.GetSignedMinAngleTo(to).ToDouble(k_Degrees), c.shortest, 1e-9);
        EXPECT_NEAR(from.GetMinAngleTo(to).ToDouble(k_Degrees), std::abs(c.shortest), 1e-9);
        EXPECT_NEAR(from.Interpolate(to, 0.5).GetMinAngleTo(Degrees(c.middle)).ToDouble(), 0, 1e-12);
    }

    EXPECT_TRUE(Degrees(0).IsBetween(Degrees(350), Degrees(10), false));
    EXPECT_FALSE(Degrees(0).IsBetween(Degrees(350), Degrees(10), true));
    EXPECT_TRUE(Degrees(10).IsBetween(Degrees(350), Degrees(10), true));
}

TEST(Vector, HasExactDirectionsAlongTheAxes) {
    const Vector vectors[] = {{1, 0}, {2, 2}, {0, 3}, {-1, 1}, {-4, 0}, {-1, -1}, {0, -5}, {1, -1}};
    // An axis belongs to the quadrant it opens counter-clockwise: (0, 3) is in 2. GetQuadrant(0)
    // gives -1 on the axes instead.
    const int quadrants[] = {1, 1, 2, 2, 3, 3, 4, 4};
    for (int i = 0; i < 8; ++i) {
        const Vector v = vectors[i];
        EXPECT_EQ(v.GetOctant(), i + 1);
        EXPECT_EQ(v.GetExactQuadrant(), quadrants[i]);
        EXPECT_EQ(v.GetQuadrant(0), i % 2 ? quadrants[i] : -1);
        if (i % 2 == 0) {
            EXPECT_EQ(v.GetAzimuth(), Degrees(i * 45));
            EXPECT_EQ(v.GetWithLength(2), Vector(Degrees(i * 45), 2));
            EXPECT_EQ(v.GetNormal(2), Vector(Degrees(i * 45 + 90), 2));
        }
        EXPECT_DOUBLE_EQ(v.GetCos(), v.GetAzimuth().GetCos());
        EXPECT_DOUBLE_EQ(v.GetSin(), v.GetAzimuth().GetSin());
    }
    EXPECT_EQ(Vector().GetExactQuadrant(), 1);
    EXPECT_EQ(Vector(2, 1).GetRotated(k_Degree_90), Vector(-1, 2));
    EXPECT_EQ(Vector(2, 1).GetInverseRotated(k_Degree_90), Vector(1, -2));

    AssertLog log;
    EXPECT_EQ(Vector().GetAzimuth(), Azimuth());
    EXPECT_EQ(Vector().GetWithLength(1), Vector());
    EXPECT_THAT(log.Take(), ElementsAre("!IsNull()", "*this != k_NullVector"));
}

TEST(Vector, ComparesDirections) {
    const Vector x(1, 0), diagonal(1, 1);
    EXPECT_TRUE(x.IsParallelTo({-5, 0}, k_Degree_0));
    EXPECT_FALSE(x.IsParallelTo(diagonal, {k_Degrees, 44}));
    EXPECT_TRUE(x.IsParallelTo(diagonal, {k_Degrees, 45}));
    EXPECT_TRUE(x.IsPerpendicularTo({0, -2}, k_Degree_0));
    EXPECT_FALSE(x.IsSameDirectionAs({0, 1}));

    const Vector far(10, 0);
    // The second vector is shorter than the tolerance of 0.01, so even a right angle passes.
    EXPECT_TRUE(far.IsParallelToByDistance({0, 0.001}, 0.01));
    EXPECT_FALSE(far.IsParallelToByDistance({10, 0.1}, 0.01));
    // A sideways offset of 0.019 passes with 0.01 while 0.1 fails, so the tolerance isn't simply
    // the offset at the tip.
    EXPECT_TRUE(far.IsParallelToByDistance({10, 0.019}, 0.01));
    EXPECT_FALSE(far.IsParallelToByDistance({10, 1e-9}, 0));
}

TEST(Point, ComparesAndOrders) {
    const Point p(0, 0);
    // Each coordinate is compared alone: the distance is 1.41, yet a tolerance of 1 suffices.
    EXPECT_TRUE(p.IsEqualTo({1, -1}, 1));
    EXPECT_FALSE(p.IsEqualTo({1e-300, 0}, 0));
    EXPECT_EQ(Point(1, 2).GetDistance({4, 6}), Unit(5));
    EXPECT_EQ(Point(1, 2).GetDistance({4, 6}, 2), Unit(2));
    EXPECT_EQ(GetOrientation_G({0, 0}, {1, 0}, {1, 1}), k_CCW);
    EXPECT_EQ(GetOrientation_G({0, 0}, {1, 0}, {1, -1}), k_CW);
    EXPECT_EQ(GetOrientation_G({0, 0}, {1, 1}, {3, 3}), k_NoTurn);

    // Listed in the expected order: the centre, then counter-clockwise from the x axis, nearer
    // points first. Comparing addresses thus gives the expected answer for every pair, a point
    // with itself included.
    const Point around[] = {{0, 0}, {1, 0}, {2, 0}, {0, 1}, {-1, 0}, {0, -1}};
    for (const Point& a : around)
        for (const Point& b : around) EXPECT_EQ(LessByAzimuthAround_F(p, a, b), &a < &b);
}

TEST(Point, PrintsOnlyWhileDebugging) {
    static AString printed;
    DebugSink_G = [](int, const AString& text) { printed += text; };
    Point(0.5, -1).DebugPrint(L"corner");
    SetGeomDebug_G(true);
    Point(0.5, -1).DebugPrint(L"corner");
    // Both globals are reset so that later tests don't print into this string.
    SetGeomDebug_G(false);
    DebugSink_G = nullptr;
    EXPECT_EQ(printed, L"corner ( 0.5, -1)\n");
}

}  // namespace
}  // namespace geom
