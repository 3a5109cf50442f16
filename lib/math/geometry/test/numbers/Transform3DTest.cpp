/*
 * Checks 4x4 transformations in space and a few distance and intersection helpers, often on points
 * whose images can be worked out by hand. Inverses, Euler angles and planar parts are tested by
 * going there and back and comparing the matrices or images. Calls that can fail say so by a false
 * or empty result, which is asserted before the value is used.
 */
#include "math/geometry/Transform3D.h"

#include <gmock/gmock.h>

#include <numbers>

#include "math/geometry/VPos3D.h"
#include "plinth/Block.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using testing::ElementsAre;

constexpr double k_Pi = std::numbers::pi;

void ExpectNear(const Pos3D& a, const Pos3D& b, double accuracy = 1e-12) {
    for (int axis = 0; axis < 3; ++axis) EXPECT_NEAR(a[axis], b[axis], accuracy) << "axis " << axis;
}

Transform3D MakeSample() {
    Transform3D t = Transform3D::FromAxisRotation({1, 2, -3}, Angle(0.8));
    t *= Transform3D::FromScaling({1, 0, 2}, 1.5);
    return t *= Transform3D::FromTranslation({4, 5, 6});
}

TEST(Transform3D, TurnsRightHanded) {
    // The axes aren't of length 1, and reversing one reverses the turn. For (1, 1, 0) the image of
    // z is the cross product of the unit axis and z, (0.7071, -0.7071, 0).
    const struct {
        Pos3D axis, from, to;  // a quarter turn
    } cases[] = {{{0, 0, 2}, {1, 0, 0}, {0, 1, 0}},
                 {{0, 0, -2}, {1, 0, 0}, {0, -1, 0}},
                 {{0, 3, 0}, {0, 0, 1}, {1, 0, 0}},
                 {{0, -3, 0}, {0, 0, 1}, {-1, 0, 0}},
                 {{4, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                 {{-4, 0, 0}, {0, 1, 0}, {0, 0, -1}},
                 {{1, 1, 0}, {0, 0, 1}, {std::sqrt(0.5), -std::sqrt(0.5), 0}}};
    for (const auto& c : cases)
        ExpectNear(Transform3D::FromAxisRotation(c.axis, k_Degree_90).TransformVector(c.from), c.to);
    const Pos3D axis{1, 2, -3};
    ExpectNear(Transform3D::FromAxisRotation(axis, Angle(0.8)).TransformVector(axis), axis);
}

TEST(Transform3D, TurnsOneDirectionIntoAnother) {
    // Pairing each vector with all eight covers equal and opposite directions, where the cross
    // product is null and gives no axis.
    const Pos3D vectors[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0},         {0, -1, 0},
                             {0, 0, 1}, {0, 0, -1}, {0.6, 0.48, 0.64}, {-0.6, -0.48, -0.64}};
    for (const Pos3D& from : vectors)
        for (const Pos3D& to : vectors) {
            // The factors 2 and 3 must not show up in the result, as only directions count.
            const Transform3D turn = Transform3D::FromVectorToVector(from * 2, to * 3);
            ExpectNear(turn.TransformVector(from), to, 1e-7);
            EXPECT_NEAR(turn.GetDeterminant(), 1, 1e-12);
        }
    ExpectNear(Transform3D::FromVectorToVector({1, 0, 0}, {-1, 0, 0}).TransformVector({0, 0, 1}), {0, 0, 1});
    EXPECT_TRUE(Transform3D::FromVectorToVector({0, 0, 0}, {1, 0, 0}).IsIdentity(false, 0));
}

TEST(Transform3D, InvertsUnlessSingular) {
    Transform3D inverse = MakeSample();
    ASSERT_TRUE(inverse.Invert());
    // Invert works in place, so the original is built again for the product.
    EXPECT_TRUE(MakeSample().Multiply(inverse).IsIdentity(false, 1e-14));

    // The fourth column is filled too, so this matrix needs a full inversion rather than one that
    // assumes turn, scale and shift.
    const std::array<double, 16> full = {2, 1, 0, 3, 0, 1, 4, 1, 5, 0, 1, 2, 1, 3, 0, 1};
    Transform3D general(full);
    ASSERT_TRUE(general.Invert());
    EXPECT_TRUE(Transform3D(full).Multiply(general).IsIdentity(false, 1e-14));

    // A null axis makes the matrix singular. A refused Invert must leave the elements as they
    // were, hence the tolerance of 0.
    Transform3D flat = Transform3D::FromAxes({1, 2, 3}, {}, {0, 0, 1});
    const Transform3D before = flat;
    EXPECT_FALSE(flat.Invert());
    EXPECT_TRUE(flat.IsEqualTo(before, false, 0));
    flat.RemoveScale();
    EXPECT_EQ(flat[1], 1);
    EXPECT_EQ(flat[9], 0);
}

// At a quarter turn about y, alpha and gamma can't be told apart; the matrix must still come back.
TEST(Transform3D, SurvivesEulerAngles) {
    for (double beta : {-k_Pi / 2, -1.0, 0.0, 0.5, k_Pi / 2}) {
        const Transform3D t = Transform3D::FromEulerAngles(0.3, beta, -0.7);
        const Pos3D angles = t.GetEulerAngles();
        // Only beta is compared directly; the other two may come back split differently.
        EXPECT_NEAR(angles.y, beta, 1e-12);
        EXPECT_TRUE(Transform3D::FromEulerAngles(angles.x, angles.y, angles.z).IsEqualTo(t, true, 1e-12)) << beta;
    }
}

TEST(Transform3D, KnowsItsPlanarPart) {
    const Transformation planar = Rotation({3, 1}, Angle(0.7));
    const Transform3D t = Transform3D::FromPlanarTransformation(planar, 9);
    const std::optional<PlanarPart> part = t.ToPlanarTransformation(1e-9);
    ASSERT_TRUE(part);
    EXPECT_EQ(part->m_OffsetZ, 9);
    EXPECT_EQ(part->m_ScaleZ, 1);
    const Point p = planar.TransformPoint({2, 5});
    EXPECT_TRUE(part->m_Transformation.TransformPoint({2, 5}).IsEqualTo(p, 1e-14));
    ExpectNear(t.TransformPoint({2, 5, 1}), {p.m_X, p.m_Y, 10});
    EXPECT_FALSE(MakeSample().ToPlanarTransformation(1e-9));
}

TEST(Transform3D, TransformsBoxesAndTellsItsParts) {
    // The corners are overwritten in place. A quarter turn maps y from 0..2 to x from -2..0, and
    // the results are sorted into lower and upper again.
    double box[] = {0, 0, 0, 1, 2, 3};
    Transform3D::FromAxisRotation({0, 0, 1}, k_Degree_90).TransformBox(box[0], box[1], box[2], box[3], box[4], box[5]);
    EXPECT_THAT(box, ElementsAre(-2, 0, 0, 0, 1, 3));

    const Transform3D t = MakeSample();
    ExpectNear(t.GetScale(), {1.5, 1.5, 1.5});
    const CTransf3D rigid = t.ToTransf3D(true);
    // Passing true divides the scale out of the turn but leaves the shift in element 14 alone.
    EXPECT_DOUBLE_EQ(rigid.rotation[0][1], t[1] / 1.5);
    EXPECT_EQ(rigid.translation[2], t[14]);

    EXPECT_EQ(Transform3D().ToString(), L"Identity");
    EXPECT_EQ(Transform3D::FromTranslation({1, 2, 3}).ToString(),
              L"1.000000 0.000000 0.000000 0.000000  0.000000 1.000000 0.000000 0.000000  "
              L"0.000000 0.000000 1.000000 0.000000  1.000000 2.000000 3.000000 1.000000");
}

TEST(Space, FindsNearestPoints) {
    const auto nearest = GetDistanceSegment3D_G({0, 0, 0}, {5, 0, 0}, {2, 1, 3}, {2, 7, 3});
    ASSERT_TRUE(nearest);
    ExpectNear(nearest->first, {2, 0, 0});
    // (2, 0, 3) lies outside the second segment, whose y runs from 1 to 7: the points are taken on
    // the endless lines.
    ExpectNear(nearest->second, {2, 0, 3});
    EXPECT_FALSE(GetDistanceSegment3D_G({0, 0, 0}, {1, 1, 0}, {0, 0, 1}, {-2, -2, 1}));

    EXPECT_DOUBLE_EQ(GetPointLineDistance3D_G({7, 3, 4}, {0, 0, 0}, {1, 0, 0}, 1e-9), 5);
    // With a tolerance of 2 the line's points, 1 apart, count as one, and the distance runs to (1,
    // 0, 0): 7 - 1 = 6.
    EXPECT_DOUBLE_EQ(GetPointLineDistance3D_G({7, 0, 0}, {0, 0, 0}, {1, 0, 0}, 2), 6);
    ExpectNear(ProjectPointOnPlane3D_G({1, 2, 3}, {5, 5, 1}, {0, 0, -4}), {1, 2, 1});
}

TEST(Space, MeetsPlanesAboveOneDegree) {
    const auto meet = [](double degrees) {
        // The line sinks from height 1, so it meets z = 0 at x = cot(angle): about 28.6 at 2
        // degrees, far past the second point. At half a degree it counts as parallel and logs.
        const Angle rise(k_Degrees, degrees);
        return IntersectLinePlane_G({0, 0, 1}, {rise.GetCos(), 0, 1 - rise.GetSin()}, {8, 8, 0}, {0, 0, 2});
    };
    const auto point = meet(2);
    ASSERT_TRUE(point);
    ExpectNear(*point, {Angle(k_Degrees, 2).GetCot(), 0, 0});
    AssertLog log;
    EXPECT_FALSE(meet(0.5));
    EXPECT_THAT(log.Take(), ElementsAre("Line/plane is parallel."));
}

}  // namespace
}  // namespace geom
