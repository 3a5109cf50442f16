/*
 * Checks that a transformation moves points, vectors and directions consistently, and that the
 * lighter Motion agrees with it. Small sample motions are composed, inverted, sent through a 3x3
 * matrix and compared with results worked out by hand or reached by another route. Composition
 * runs from left to right: a.Compose(b) applies a first and then b. Whole quarter turns and simple
 * mirrors are compared exactly, general angles with a small tolerance.
 */
#include "math/geometry/Transformation.h"

#include <gmock/gmock.h>

#include "math/geometry/Segment.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using testing::ElementsAre;

// Takes the coefficients of a * x + b * y + c = 0 as they are, without normalizing. The calls here
// pass a normal (a, b) of length 1, such as 0.6 and 0.8.
Line MakeLine(double a, double b, double c) {
    Line line;
    line.m_A = a, line.m_B = b, line.m_C = c;
    return line;
}

Transformation MakeSample() {  // scale 2, mirrored, turned and moved
    return Transformation(MakeLine(0.6, 0.8, -1)).Compose(Scaling({1, 1}, 2)).Compose(Rotation({3, 0}, Angle(0.7)));
}

TEST(Transformation, MovesPointsExactlyWhereItCan) {
    const Transformation quarter(Rotation({1, 0}, k_Degree_90));
    EXPECT_EQ(quarter.TransformPoint({2, 0}), Point(1, 1));

    const Transformation mirror(MakeLine(0, 1, -1));
    EXPECT_EQ(mirror.TransformPoint({3, 4}), Point(3, -2));
    EXPECT_EQ(mirror.m_Linear.TransformAzimuth({k_Degrees, 90}), Azimuth(k_Degrees, 270));

    // 90 and 270 degrees add up to a full turn, which Compose must bring back to exactly 0. An
    // angle of 360 degrees that is passed in directly keeps its value, so that transformation
    // doesn't count as the identity.
    const Transformation turned = quarter.Compose(Rotation({1, 0}, k_Degree_270));
    EXPECT_EQ(turned.m_Linear.m_Angle, k_Degree_0);
    EXPECT_TRUE(turned.TransformPoint({5, 7}).IsEqualTo({5, 7}, 1e-15));
    EXPECT_FALSE(Transformation(k_Degree_360, Point()).IsIdentity());

    AssertLog log;
    LinearTransformation(0.0);
    EXPECT_THAT(log.Take(), ElementsAre("m_Scaling > 0.0"));
}

TEST(Transformation, ComposesAndInverts) {
    const Transformation steps[] = {Rotation({1, 2}, Angle(0.4)), Scaling({-1, 3}, 2.5), Vector(4, -1),
                                    MakeLine(0.6, -0.8, 2)};
    const Point p(0.3, 7);
    const Azimuth direction(k_Degrees, 20);
    for (const Transformation& a : steps) {
        EXPECT_TRUE(a.GetInverse().TransformPoint(a.TransformPoint(p)).IsEqualTo(p, 1e-14));
        // A direction goes where the vector along it goes.
        const Azimuth image = a.TransformVector(Vector(direction, 1)).GetAzimuth();
        EXPECT_NEAR(a.m_Linear.TransformAzimuth(direction).GetMinAngleTo(image).ToDouble(), 0, 1e-14);
        for (const Transformation& b : steps) {
            const Transformation both = a.Compose(b);
            // The order matters, since turning and then moving differs from moving and then
            // turning.
            EXPECT_TRUE(both.TransformPoint(p).IsEqualTo(b.TransformPoint(a.TransformPoint(p)), 1e-13));
            EXPECT_TRUE(both.GetInverse().TransformPoint(both.TransformPoint(p)).IsEqualTo(p, 1e-13));
        }
    }
}

TEST(Transformation, SurvivesTheMatrix) {
    const Transformation t = MakeSample(), read = Transformation::FromMatrix3x3(t.ToMatrix3x3());
    EXPECT_TRUE(read.m_Linear.m_Mirror);
    EXPECT_DOUBLE_EQ(read.m_Linear.m_Scaling, 2);
    // Sine and cosine are compared because angles that differ by a full turn describe the same
    // rotation.
    EXPECT_NEAR(read.m_Linear.m_Angle.GetSin(), t.m_Linear.m_Angle.GetSin(), 1e-15);
    EXPECT_NEAR(read.m_Linear.m_Angle.GetCos(), t.m_Linear.m_Angle.GetCos(), 1e-15);
    EXPECT_EQ(read.m_Offset, t.m_Offset);
}

// Each motion does the same as the transformation that is made from the same object.
TEST(Motion, AgreesWithTransformations) {
    const Rotation turn({1, 2}, Angle(0.4));
    const Scaling about({-1, 3}, 2.5);
    const Line axis = MakeLine(0.6, -0.8, 2);
    const std::pair<Motion, Transformation> pairs[] = {
        {Vector(4, -1), Vector(4, -1)}, {turn, turn}, {about, about}, {axis, axis}, {MakeSample(), MakeSample()}};
    const Azimuth direction(k_Degrees, 20);
    for (const auto& [motion, t] : pairs) {
        EXPECT_TRUE(motion({0.3, 7}).IsEqualTo(t.TransformPoint({0.3, 7}), 1e-14));
        // A length takes the scaling as its factor and changes its sign under a mirror. For the
        // sample, 3 becomes 3 * 2 * -1 = -6.
        EXPECT_EQ(motion(Unit(3)), Unit(3) * t.m_Linear.m_Scaling * (t.m_Linear.m_Mirror ? -1 : 1));
        EXPECT_NEAR(motion(direction).GetMinAngleTo(t.m_Linear.TransformAzimuth(direction)).ToDouble(), 0, 1e-14);
        EXPECT_EQ(motion.IsMirroring(), t.m_Linear.m_Mirror);
        EXPECT_FALSE(motion.IsIdentity());
    }
    EXPECT_TRUE(Motion(Vector()).IsIdentity() && Motion(Scaling()).IsIdentity() &&
                Motion(Transformation()).IsIdentity());

    // The point (2, 1) lies 1 to the right of the center (1, 1) and lands 2 to its left, at (-1,
    // 1). Lengths take the factor's absolute value, so -3 becomes -6 and keeps its sign.
    const Motion through = Scaling({1, 1}, -2);  // turns by 180 degrees and mirrors nothing
    EXPECT_EQ(through(Point(2, 1)), Point(-1, 1));
    EXPECT_EQ(through(Unit(-3)), Unit(-6));
    EXPECT_EQ(through(Azimuth(k_Degrees, 90)), Azimuth(k_Degrees, 270));
}

}  // namespace
}  // namespace geom
