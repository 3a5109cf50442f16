/*
 * Checks infinite lines given by a unit normal and an offset: how they are built, moved, compared,
 * cut and measured. Results are compared with points or numbers worked out by hand, with motions
 * and whole-number grids tried in loops. The last test provokes assertions on purpose and reads
 * their texts from a log, in the order of the calls.
 */
#include "math/geometry/Line.h"

#include <gtest/gtest.h>

#include <cmath>

#include "math/geometry/Box.h"
#include "math/geometry/PolyArc.h"
#include "math/geometry/Results.h"
#include "math/geometry/test/Print.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

TEST(Line, HasExactNormalsAlongTheAxes) {
    // The normal is the unit direction turned left, and c is minus its product with a point of the
    // line: from (2, 5) down to (2, 1) the normal is (1, 0) and c is -2.
    const struct {
        Point from, to;
        double a, b, c;
    } cases[] = {
        {{0, 0}, {1, 0}, 0, 1, 0}, {{1, 0}, {0, 0}, 0, -1, 0}, {{0, 0}, {0, 1}, -1, 0, 0}, {{2, 5}, {2, 1}, 1, 0, -2}};
    for (const auto& c : cases) {
        const Line line(c.from, c.to);
        EXPECT_EQ(line.GetNumbers(), (std::array{c.a, c.b, c.c}));
        // -0.0 equals 0.0 in the comparison above, so the sign bit needs a check of its own.
        EXPECT_TRUE(line.m_C != 0 || !std::signbit(line.m_C));
        EXPECT_EQ(line.GetAzimuth(), (c.to - c.from).GetAzimuth());
    }
    EXPECT_DOUBLE_EQ(Line({0, 0}, {1, 1}).GetSignedDistance({0, 1}).ToDouble(), std::sqrt(0.5));
    EXPECT_EQ(Line({3, 0}, {0, 1}, k_AlongNormal).GetAzimuth(), Azimuth());
}

// A motion takes points of a line to points of its image, in the same order.
TEST(Line, MovesWithItsPoints) {
    const Line mirror({0, 1}, {2, 2});
    for (const Line& line : {Line({1, 2}, {4, -1}), Line({0, 7}, {1, 7}), Line({1000, 2}, {1000.5, 3})}) {
        const Motion motions[] = {Vector(3, -5), Rotation({1, 1}, Angle(0.3)), Scaling({4, 4}, -2.5), mirror};
        for (const Motion& m : motions) {
            const Line image = line.GetImage(m);
            const Point from = line.GetBasePoint(), to = from + line.GetDirection();
            EXPECT_NEAR(image.GetSignedDistance(m(from)).ToDouble(), 0, 1e-11);
            EXPECT_NEAR(image.GetSignedDistance(m(to)).ToDouble(), 0, 1e-11);
            // The two distances would also be 0 for an image that runs backwards, so the direction
            // is checked apart.
            EXPECT_TRUE(image.GetDirection().IsSameDirectionAs(m(to) - m(from)));
        }
        EXPECT_TRUE((line + Vector(3, -5) - Vector(3, -5)).IsEqualTo(line, 1e-12));  // it must keep its normal exactly
    }
    EXPECT_TRUE(Line().GetMirroredLine(Line({0, 1}, {1, 1})).IsEqualTo(Line({0, 2}, {1, 2}), 0));
}

TEST(Line, ComparesAndCrosses) {
    const Line up({0, 1}, {1, 1}), down({0, -2}, {-1, -2}), oblique({0, 0}, {1, 1});
    EXPECT_TRUE(up.IsEqualTo(up.GetReversed(), 0));
    EXPECT_FALSE(up == up.GetReversed());
    EXPECT_FALSE(up.IsEqualToInExtent(up.GetReversed(), 1, 10));
    // The other line rises by 0.01 per unit: 0.1 at an extent of 10, within 0.2, but 0.3 at 30.
    EXPECT_TRUE(Line().IsEqualToInExtent(Line({0, 0}, {100, 1}), 0.2, 10));
    EXPECT_FALSE(Line().IsEqualToInExtent(Line({0, 0}, {100, 1}), 0.2, 30));
    EXPECT_EQ(up.GetDistance(down), Unit(3));
    EXPECT_EQ(up.GetIntersectionWithLine(down), Point(k_InfiniteUnit.ToDouble(), k_InfiniteUnit.ToDouble()));
    EXPECT_TRUE(up.GetIntersectionWithLine(oblique).IsEqualTo({1, 1}, 1e-15));
    EXPECT_EQ(up.GetBBox().GetYRange(), Range_T<double>(1, 1));
    EXPECT_EQ(oblique.GetBBox(), k_BigBox);
    EXPECT_TRUE(oblique.GetSegmentInBox(Box(0, 0, 1, 3)).IsEqualTo({{-6, -6}, {7, 7}}, 1e-14));
    // For a segment that lies on the line, its start is returned.
    EXPECT_EQ(up.GetCrossingPoint({{5, 1}, {7, 1}}), Point(5, 1));
}

TEST(Line, SharesAStretchWithNearlyParallelOnes) {
    const auto getPart = [](double angle, Unit accuracy) {
        return Line().GetCommonPartWithLine(Line({0, 0}, Azimuth(k_Radians, angle), k_AlongLine), 1, accuracy).m_Value;
    };
    EXPECT_TRUE(getPart(0.2, 1e-6).IsEqualTo({{0, 0}, {0, 0}}, 1e-15));
    // The lines are 1e-6 apart at 1e-6 / 0.01 = 1e-4 on either side of their crossing, which makes
    // 2e-4 in all.
    EXPECT_NEAR(getPart(0.01, 1e-6).GetLength().ToDouble(), 2e-4, 1e-12);
    EXPECT_TRUE(getPart(0, 0).IsEqualTo({{-1, 0}, {1, 0}}, 1e-12));
    // The lines run side by side at 45 degrees, where their ends in a box are farther apart than the lines are.
    const Line a({0, 0}, {1, 1}), b({0, 0.0012}, {1, 1.0012});
    // The lines are 0.0012 / sqrt(2), about 0.00085, apart, which is within 0.001 though the
    // upright gap of 0.0012 is not.
    EXPECT_NEAR(a.GetCommonPartWithLine(b, 1, 0.001).m_Value.GetLength().ToDouble(), 2 * std::sqrt(2.0), 0.01);
    EXPECT_FALSE(a.GetCommonPartWithLine(b, 1, 0.0001).m_Success);
}

TEST(Line, CutsSegments) {
    const Line axis;
    EXPECT_EQ(axis.GetIntersectionWithSegment({{1, -1}, {1, 1}}, 0).m_Value, Segment({1, 0}, {1, 0}));
    EXPECT_EQ(axis.GetIntersectionWithSegment({{0, 0}, {5, 0}}, 0).m_Value, Segment({0, 0}, {5, 0}));
    EXPECT_FALSE(axis.GetIntersectionWithSegment({{0, 1}, {5, 1}}, 0.5).m_Success);

    EXPECT_EQ(axis.ClipSegmentToPositiveSide({{0, -1}, {0, 3}}).m_Value, Segment({0, 0}, {0, 3}));
    EXPECT_FALSE(axis.ClipSegmentToPositiveSide({{0, -1}, {0, -3}}).m_Success);
    // The second argument moves the limit to distance 2 from the line.
    EXPECT_EQ(axis.ClipSegmentToPositiveSide({{0, 1}, {0, 3}}, 2).m_Value, Segment({0, 2}, {0, 3}));
}

TEST(Line, MeetsTheWholeNumbersOnIt) {
    for (int i = 0; i < 7 * 7 * 20; ++i) {
        const Point start(i / 49 - 9, 8 - i / 70);
        const Vector way(1 + i % 7, i / 7 % 7 - 3), left = way.GetTurnedLeft();
        const Line line(start, start + way);
        // Ends exactly on the line, at start + way * 2, and comes from its left side. For i = 0,
        // with start (-9, 8) and way (1, -3), it runs from (-3, 0) to (-7, 2).
        const Segment standing(start + way * 3 + left, start + way * 2);
        EXPECT_TRUE(line.IntersectsWithSegment({start, start + way}, 0)) << i;
        EXPECT_EQ(line.GetDistanceToSegment(standing), 0) << i;
        EXPECT_TRUE(PolyArc(k_Open, standing).IntersectsWith(line, 0)) << i;
        // Moved off the line by 1e-13 times the length of way, it must no longer touch at accuracy
        // 0.
        EXPECT_FALSE(line.IntersectsWithSegment(standing + left * 1e-13, 0)) << i;
    }
}

TEST(Line, ReportsWhatHasNoAnswer) {
    AssertLog log;
    const Segment s({0, 1}, {4, 2});
    Segment({1, 1}, {1, 1}).GetPerpendicularBisector();
    Line().GetCrossingPoint(s);
    // This call has an answer and so adds nothing to the log, which holds four texts for the four
    // other calls.
    EXPECT_EQ(s.GetParallelOverlap({{6, 2.5}, {2, 1.5}}, 0), Segment({2, 1.5}, {4, 2}));
    s.GetParallelOverlap({{2, 0}, {2, 3}}, 0);
    s.GetIntersectionsWithSegment({{2, 0}, {2, 1}}, 0);
    EXPECT_EQ(log.Take(),
              (std::vector<std::string>{"!pa.IsEqualTo (pb, GetCombinedEpsilon_T (pa, pb))", "IntersectsWith (s, 0)",
                                        "IsParallelTo(ss, accuracy) && IntersectsWith(ss, accuracy)",
                                        "IntersectsWith (s, accuracy)"}));
}

}  // namespace
}  // namespace geom
