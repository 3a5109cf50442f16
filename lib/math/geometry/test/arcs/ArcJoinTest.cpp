/*
 * Checks how neighbouring arcs are joined into one, how chains are merged, and how corners are
 * rounded. Joining starts with pairs and goes on to whole chains, where small errors could add up,
 * so the results are measured against the arcs they replace. Rounding is checked for smooth joints
 * at the fillets, for radii that don't fit, and for joints that have to stay as they are. Results
 * come with a flag that is false when nothing could be joined or rounded. Random shapes have fixed
 * seeds.
 */
#include "math/geometry/ArcJoin.h"

#include <gtest/gtest.h>

#include "math/geometry/ArcList.h"
#include "math/geometry/Results.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

constexpr double k_Near = 1e-9;

// `to` may be the smaller angle: from 120 to 0 the arc runs on over 240 degrees.
Arc MakeUnitArc(double from, double to) {  // counter-clockwise round the origin
    const Point start = Vector(Azimuth(k_Degrees, from), 1).ToPoint(),
                end = Vector(Azimuth(k_Degrees, to), 1).ToPoint();
    return MakeArc_G({start, end}, k_CCW, {0, 0});
}

TEST(ArcJoin, JoinsTwoArcsWhereOneCanReplaceThem) {
    const Arc third = MakeUnitArc(0, 120), circle({1, 0}, {1, 0}, -2, Azimuth(k_Degrees, 180));
    // The joint at (1, 0.5) lies 0.5 from the line that would replace both arcs. An accuracy of
    // 0.5 just allows that and 0.4 doesn't. The arcs from 0 to 120 and from 120 to 0 make a full
    // turn, so their join is a circle that starts and ends at (1, 0).
    const struct {
        const char* name;
        Arc a1, a2;
        Unit accuracy;
        bool isJoined;
        Arc joined;
    } cases[] = {
        {"straight on", Arc({0, 0}, {1, 0}), Arc({1, 0}, {3, 0}), 0, true, Arc({0, 0}, {3, 0})},
        {"a joint at the accuracy", Arc({0, 0}, {1, 0.5}), Arc({1, 0.5}, {2, 0}), 0.5, true, Arc({0, 0}, {2, 0})},
        {"a corner", Arc({0, 0}, {1, 0.5}), Arc({1, 0.5}, {2, 0}), 0.4, false, {}},
        {"one circle", third, MakeUnitArc(120, 200), k_Near, true, MakeUnitArc(0, 200)},
        {"to a short chord", MakeUnitArc(0, 180), MakeUnitArc(180, 350), k_Near, false, {}},
        {"round", third, MakeUnitArc(120, 0), k_Near, true, circle},
        {"forth and back", third, third.GetReversed(), k_Near, false, {}},
        {"a flat bow and its chord", Arc({0, 0}, {1, 0}, 0.015), Arc({1, 0}, {0, 0}), 0.01, false, {}},
        {"partly back", MakeUnitArc(0, 150), MakeUnitArc(70, 150).GetReversed(), k_Near, false, {}},
        {"a tiny one first", Arc({1, -1e-3}, {1, 0}), third, 2e-3, true,
         Arc({1, -1e-3}, third.GetEnd(), third.GetHeight())},
        {"a tiny one before a circle", Arc({1, -1e-3}, {1, 0}), circle, 2e-3, false, {}},
        {"a circle on the way", circle, Arc({1, 0}, {-3, 0}), k_Near, false, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const SuccessValue_T<Arc> joined = JoinArcs_G(c.a1, c.a2, c.accuracy);
        EXPECT_EQ(joined.m_Success, c.isJoined);
        // Checked after a failure too: the value must then be a default arc.
        EXPECT_TRUE(joined.m_Value.IsEqualTo(c.joined, k_Near)) << testing::PrintToString(joined.m_Value);
    }
}

TEST(ArcJoin, MergesSequences) {
    // Joins the chords of a circle. Each joint uses up some of the accuracy, so the errors along a run of chords don't
    // add up to more.
    std::vector<Point> points;
    // 64 steps of 5.625 degrees make a full turn. The remainder makes the last point the same as
    // the first to the last digit, so the chain really closes.
    for (int i = 0; i <= 64; ++i) points.push_back(Vector(Azimuth(k_Degrees, i % 64 * 5.625), 1).ToPoint());
    std::vector<Arc> chords;
    for (size_t i = 0; i < 64; ++i) chords.emplace_back(points[i], points[i + 1]);
    const SuccessValue_T<std::vector<Arc>> merged = MergeArcChain_G(chords, k_Closed, 0.02);
    EXPECT_TRUE(merged.m_Success);
    EXPECT_TRUE(IsPolyArcSequence_G(merged.m_Value, k_Closed));
    EXPECT_LT(merged.m_Value.size(), 32u);
    for (const Point& p : points) {
        Unit distance = 1;
        // Passes on the least distance so far, so the loop ends with the distance to the nearest
        // arc.
        for (const Arc& arc : merged.m_Value) distance = arc.GetDistance(p, distance);
        EXPECT_LE(distance, 0.02);
    }
    // No two of the merged arcs fit together this closely, so the flag says that nothing was
    // joined.
    EXPECT_FALSE(MergeArcChain_G(merged.m_Value, k_Closed, 1e-6).m_Success);

    // A sequence is joined over its closing vertex only when it is closed.
    const std::vector<Arc> triangle = {Arc({1, 0}, {2, 0}), Arc({2, 0}, {0, 2}), Arc({0, 2}, {0, 0}),
                                       Arc({0, 0}, {1, 0})};
    EXPECT_EQ(MergeArcChain_G(triangle, k_Closed, k_Near).m_Value,
              (std::vector<Arc>{Arc({0, 0}, {2, 0}), triangle[1], triangle[2]}));
    // Without the closing vertex, the only joint that runs straight on is no joint, and nothing
    // changes.
    EXPECT_FALSE(MergeArcChain_G(triangle, k_Open, k_Near).m_Success);
    EXPECT_FALSE(MergeTinyArcs_G(triangle, k_Closed, k_Near).m_Success);
    // The middle arc is 0.01 long, which is tiny for an accuracy of 0.02, so a neighbour takes it
    // over.
    const std::vector<Arc> cut = {Arc({0, 0}, {1, 0}), Arc({1, 0}, {1, 0.01}), Arc({1, 0.01}, {1, 1})};
    EXPECT_EQ(MergeTinyArcs_G(cut, k_Open, 0.02).m_Value.size(), 2u);

    // The two open ends of the loop are near enough to move together.
    std::vector<Arc> loop = {Arc({0, 0}, {5, 0}), Arc({5, 0}, {5, 0.03}), Arc({5, 0.03}, {0, 0.015})};
    bool changed = false;
    SnapAndMergeArcs_G(loop, 0.02, &changed);
    EXPECT_TRUE(changed && IsPolyArcSequence_G(loop, k_Open));
    EXPECT_EQ(loop.back().GetEnd(), loop.front().GetStart());
    // `changed` is still true from the first call, so the call must also clear it when there is
    // nothing to do.
    SnapAndMergeArcs_G(loop, 0.02, &changed);
    EXPECT_FALSE(changed);
}

TEST(ArcJoin, StaysNearAllThatItJoins) {
    // Every joint is good for itself here, but together they would lead far away.
    std::vector<Arc> chords, coil;
    for (int i = 0; i < 1000; ++i) {
        // With no growth the points lie on a circle of radius 1, and the 1000 chords cover one
        // radian of it. With a growth of 0.1 the coil covers 30 radians, nearly five turns, and
        // its radius rises from 1 to 4.
        const auto getPoint = [](double angle, double growth) {
            return Vector(Azimuth(k_Radians, angle), 1 + growth * angle).ToPoint();
        };
        chords.emplace_back(getPoint(i * 1e-3, 0), getPoint((i + 1) * 1e-3, 0));
        coil.push_back(MakeArcThroughPoints_G(getPoint(i * 0.03, 0.1), getPoint((i + 0.5) * 0.03, 0.1),
                                              getPoint((i + 1) * 0.03, 0.1)));
    }
    const struct {
        const char* name;
        const std::vector<Arc>& arcs;
        std::vector<Arc> joined;
        Unit accuracy;
    } cases[] = {
        {"short", chords, MergeShortArcs_G(chords, k_Open, 0.1, 1e-4, 1e-4).m_Value, 1e-4},
        {"tiny", chords, MergeTinyArcs_G(chords, k_Open, 2e-3).m_Value, 2e-3},
        {"a coil", coil, MergeArcChain_G(coil, k_Open, 1e-4).m_Value, 1e-4},
    };
    for (const auto& c : cases) {
        const PolyArc chain(k_Open, c.joined);
        Unit farthest = 0;
        // Measures from the old arcs to the new chain, so a joined arc that drifts away shows up
        // even if each single joint was within the accuracy.
        for (const Arc& arc : c.arcs) farthest = std::max(farthest, chain.GetDistance(arc.GetMidPoint()));
        EXPECT_LE(farthest, c.accuracy) << c.name;
        // A chain left as it was would pass the check of the distance, so there must also be far
        // fewer arcs than the 1000 at the start.
        EXPECT_LT(c.joined.size(), 200u) << c.name;
    }
}

TEST(ArcJoin, RoundsCornersSmoothly) {
    RandomShapes random(1);
    int found = 0;
    for (int i = 0; i < 400; ++i) {
        const auto getPoint = [&] { return Point{random.GetDouble(0, 4), random.GetDouble(0, 4)}; };
        const Point start = getPoint(), corner = getPoint(), end = getPoint();
        const auto getHeight = [&](Point a, Point b) {
            const int isBent = random.GetInt(0, 1);
            // The height is drawn for straight arcs too and then multiplied by 0, so the number of
            // draws is the same either way.
            return isBent * random.GetDouble(-0.4, 0.4) * a.GetDistance(b);
        };
        const Arc a1(start, corner, getHeight(start, corner)), a2(corner, end, getHeight(corner, end));
        // Asks for a radius of 0.5 and accepts smaller ones down to 0.01.
        const SuccessValue_T<std::vector<Arc>> rounded = FilletArcs_G(a1, a2, 0.5, 0.01);
        if (!rounded.m_Success) continue;
        ++found;
        SCOPED_TRACE(testing::PrintToString(rounded.m_Value));
        ASSERT_EQ(rounded.m_Value.size(), 3u);
        EXPECT_TRUE(IsPolyArcSequence_G(rounded.m_Value, k_Open));
        // The middle arc is the fillet. Its ends must lie on the two arcs that it connects.
        EXPECT_LE(a1.GetDistance(rounded.m_Value[1].GetStart()), k_Near);
        EXPECT_LE(a2.GetDistance(rounded.m_Value[1].GetEnd()), k_Near);
        // An inner angle of 180 degrees means that the arcs run on without a corner.
        for (int joint : {0, 1})
            EXPECT_NEAR(GetJointInnerAngle_G(rounded.m_Value[joint], rounded.m_Value[joint + 1]).ToDouble(k_Degrees),
                        180, 1e-4);
    }
    // Failures are skipped above, so this keeps the test from passing without rounding much: at
    // least 381 of the 400 corners must work.
    EXPECT_GT(found, 380);
}

TEST(ArcJoin, LeavesSmoothJointsAlone) {
    AssertLog log;
    RandomShapes random(2);
    for (int i = 0; i < 2000; ++i) {
        const Point joint{random.GetInt(0, 99) * 1e-3, random.GetInt(0, 99) * 1e-3};
        // Gives an arc that leaves `joint` in the direction of `way`. For a quarter circle the
        // centre is beside the joint, as far off as `way` is long, and the end is one such step
        // ahead and one to the side.
        const auto leave = [&](int eighths) {  // straight on, or by a quarter circle to either side
            const Vector way(Azimuth(k_HalfRightAngles, eighths), random.GetInt(1, 9) * 1e-3);
            const int side = random.GetInt(-1, 1);
            const Vector toCenter = way.GetTurnedLeft() * side;
            const Point end = joint + way + toCenter;
            return side ? MakeArc_G({joint, end}, side > 0 ? k_CCW : k_CW, joint + toCenter) : Arc(joint, end);
        };
        // The two leave in opposite directions. Reversing the first makes it arrive at the joint,
        // so the way through is smooth, whichever sides they bend to.
        const std::vector<Arc> trace = {leave(i % 8).GetReversed(), leave((i + 4) % 8)};
        ASSERT_EQ(FilletArcChain_G(trace, 2.5e-4, 5e-5, k_Open), trace) << i;
    }
    // The rounding must not have logged a message on the way either.
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(ArcJoin, JoinsRoundedArcsNearHalfACircle) {
    for (const int sweep : {178, 180, 181})
        for (int start = 0; start < 360; start += 7) {
            const auto make = [&](int from, int to) {
                // A radius of 1e-3 with ends on a grid of 1e-9. Snapping moves the two arcs
                // slightly off their common circle, and the accuracy of 1e-8 has to cover that.
                // Near 180 degrees the joined arc changes from less to more than half a circle.
                return MakeUnitArc(start + from, start + to).GetScaled({{0.2, 0.2}, 1e-3}).SnapToGrid(1e-9);
            };
            const auto [isJoined, joined] = make(0, 90).JoinWith(make(90, sweep), 1e-8, 1e-8);
            EXPECT_TRUE(isJoined && joined.IsEqualTo(make(0, sweep), 1e-8)) << sweep << " from " << start;
        }
}

TEST(ArcJoin, RoundsTheCornersOfChains) {
    const std::vector<Arc> square = {Arc({0, 0}, {4, 0}), Arc({4, 0}, {4, 4}), Arc({4, 4}, {0, 4}),
                                     Arc({0, 4}, {0, 0})};
    const std::vector<Arc> rounded = FilletArcChain_G(square, 1, 0.5, k_Closed);
    // Four fillets and four sides, with one side counted twice because the closed chain now starts
    // in its middle.
    ASSERT_EQ(rounded.size(), 9u);  // the first side is in two parts
    EXPECT_TRUE(rounded[0].IsEqualTo(Arc({2, 0}, {3, 0}), k_Near));
    EXPECT_TRUE(rounded[8].IsEqualTo(Arc({1, 0}, {2, 0}), k_Near));
    EXPECT_TRUE(rounded[1].IsEqualTo(MakeArc_G({{3, 0}, {4, 1}}, k_CCW, {3, 1}), k_Near));
    // An open chain keeps its ends, so only three corners are rounded: four sides and three
    // fillets.
    EXPECT_EQ(FilletArcChain_G(square, 1, 0.5, k_Open).size(), 7u);
    // Radii of 3 and 2.5 would take more than half of each side. A radius of 6 is halved until it fits.
    EXPECT_EQ(FilletArcChain_G(square, 3, 2.5, k_Closed),
              (std::vector<Arc>{Arc({2, 0}, {4, 0}), square[1], square[2], square[3], Arc({0, 0}, {2, 0})}));
    // Half a side is 2 long, so 6 and 3 don't fit and 1.5 is the first radius that does.
    EXPECT_NEAR(FilletArcChain_G(square, 6, 0.5, k_Closed)[1].GetRadius().ToDouble(), 1.5, k_Near);
    // The fillets on both sides of the arch take half of it each, apart from rounding.
    const std::vector<Arc> arch = {Arc({4, 8}, {3, 8}, 0.3), Arc({3, 8}, {3, 1}), Arc({3, 1}, {4, 1}),
                                   Arc({4, 1}, {4, 8})};
    EXPECT_EQ(FilletArcChain_G(arch, 2, 0.1, k_Closed).size(), 6u);
    // Nothing to round where arcs run straight on.
    const std::vector<Arc> line = {Arc({0, 0}, {4, 0}), Arc({4, 0}, {5, 0})};
    EXPECT_EQ(FilletArcChain_G(line, 1, 0.5, k_Open), line);
    EXPECT_FALSE(FilletArcs_G(line[0], line[1], 1, 0.5).m_Success);
    // Beside arcs of more than half a circle, too, the fillet runs on into the second arc.
    const std::vector<Arc> big = FilletArcs_G(Arc({4, 1}, {3, 1}, 1.5), Arc({3, 1}, {0, 1}, 3), 0.5, 0.01).m_Value;
    for (size_t i = 1; i < big.size(); ++i)
        EXPECT_NEAR(GetJointInnerAngle_G(big[i - 1], big[i]).ToDouble(k_Degrees), 180, 1e-4);
    // There is also nothing to round where arcs lead straight back, even if the last digits of their coordinates are
    // off.
    const double mil = 2.54e-5;
    // In the second chain the way out goes by (90, -90) * mil and the way back by (-43, 43) * mil,
    // exactly opposite. In the third the second arc is a quarter circle: it leaves its chord at 45
    // degrees and so heads back along the first arc.
    const std::vector<Arc> folded[] = {
        {Arc({0, 1e-4}, {2e-4, -1e-4}), Arc({2e-4, -1e-4}, {-3e-4, 4e-4})},
        {Arc({0, 4 * mil}, {90 * mil, -86 * mil}), Arc({90 * mil, -86 * mil}, {47 * mil, -43 * mil})},
        {Arc({0, 4 * mil}, {-8 * mil, 12 * mil}),
         Arc({-8 * mil, 12 * mil}, {-8 * mil, -98 * mil}, 5.786563466352139e-4)},
    };
    // The chain must come back unchanged to the last digit.
    for (const std::vector<Arc>& way : folded) EXPECT_EQ(FilletArcChain_G(way, 3e-4, 1e-4, k_Open), way);

    // The radius is half the chord divided by the sine of half the angle: 0.5 / sin(45 degrees).
    EXPECT_NEAR(GetRadiusForChord_G(k_Degree_90, 1).ToDouble(), std::sqrt(0.5), k_Near);
    // The arc reaches (1, 0) going up and the line leaves to the right, which makes a right-angled
    // corner. The segment that cuts it off has about the length asked for, as one side is curved.
    const SuccessValue_T<Segment> cut = GetArcCornerCutSegment_G(MakeUnitArc(270, 0), Arc({1, 0}, {3, 0}), 0.1);
    EXPECT_TRUE(cut.m_Success);
    EXPECT_NEAR(cut.m_Value.GetLength().ToDouble(), 0.1, 0.02);
}

}  // namespace
}  // namespace geom
