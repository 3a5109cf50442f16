/*
 * Checks how segments, lines, circles, arcs and chains of arcs are cut by polygons with holes.
 * Pieces must come in the direction of the clipped curve, and borders count as inside, so a mere
 * touch can yield a piece without length. Expected pieces are worked out by hand for simple
 * plates, while random regions are checked point by point against IntersectsWith. Chains are split
 * into runs inside and outside, with a note whether an end is a cut, and scan lines are limited by
 * a budget that throws when exceeded.
 */
#include "math/geometry/Clip.h"

#include <gtest/gtest.h>

#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"
#include "scratch/AssertLog.h"

namespace geom {

namespace {

using Segments = std::vector<Segment>;
constexpr double k_Accuracy = 1e-9;

Polygon MakeBox_F(double left, double bottom, double right, double top) {
    return Polygon(Box(left, bottom, right, top), 0);
}
// A 4 by 4 square whose 2 by 2 hole leaves a rim of width 1.
PolygonWithHoles MakePlate_F() {
    return PolygonWithHoles(MakeBox_F(0, 0, 4, 4), PolygonCollection(MakeBox_F(1, 1, 3, 3)));
}

}  // namespace

TEST(Clip, GivesThePiecesOfStraightShapesInTheirOrder) {
    const PolygonWithHoles plate = MakePlate_F();
    // In turn: a segment from right to left gives its pieces in that order; one that stays in the
    // rim is unchanged; one that touches the corner (0, 0) gives a piece without length; one that
    // runs onto the hole's lower side is kept but split at the hole's corner; one within the hole
    // gives nothing.
    const std::pair<Segment, Segments> cases[] = {
        {{{5, 2}, {-1, 2}}, {{{4, 2}, {3, 2}}, {{1, 2}, {0, 2}}}},
        {{{0.5, 0.5}, {3.5, 0.5}}, {{{0.5, 0.5}, {3.5, 0.5}}}},
        {{{-1, 1}, {1, -1}}, {{{0, 0}, {0, 0}}}},
        {{{0.5, 1}, {2, 1}}, {{{0.5, 1}, {1, 1}}, {{1, 1}, {2, 1}}}},
        {{{1.5, 2}, {2.5, 2}}, {}},
    };
    for (const auto& [segment, pieces] : cases) EXPECT_EQ(plate.Clip(segment, k_Accuracy), pieces);
    EXPECT_EQ(plate.Clip(Line({0, 2}, Point(1, 2)), 0), (Segments{{{0, 2}, {1, 2}}, {{3, 2}, {4, 2}}}));
    // The point (2, 2) is in the hole and gives nothing, while (1, 2) is on the hole's border and
    // counts as inside, which makes 1 in total.
    EXPECT_EQ(plate.Clip(Point(2, 2), 0).size() + plate.Clip(Point(1, 2), 0).size(), 1u);
    EXPECT_TRUE(Polygon().Clip(Line(), 0).empty());
    // The crossings are passed out of order, with x = 0, 1, 4, 3. The pieces must still follow the
    // segment from x = 5 down to -1.
    EXPECT_EQ(ClipSegment_T(plate, cases[0].first, {{0, 2}, {1, 2}, {4, 2}, {3, 2}}, 0), cases[0].second);

    // Members that overlap count as one. This also holds for a member that is added after a first clipping.
    PolygonCollection row({MakeBox_F(3, 0, 5, 1), MakeBox_F(0, 0, 2, 1)});
    const Segment across({-1, 0.5}, {6, 0.5});
    EXPECT_EQ(row.Clip(across, k_Accuracy), (Segments{{{0, 0.5}, {2, 0.5}}, {{3, 0.5}, {5, 0.5}}}));
    row.Add(MakeBox_F(1, 0, 4, 1));
    EXPECT_EQ(row.Clip(across, k_Accuracy), (Segments{{{0, 0.5}, {5, 0.5}}}));
    EXPECT_EQ(PolygonWithHolesCollection(row).Clip(across, k_Accuracy), (Segments{{{0, 0.5}, {5, 0.5}}}));
}

TEST(Clip, LeavesACircleWholeThatMeetsNoBorder) {
    AssertLog log;
    const PolygonWithHoles plate = MakePlate_F();
    // The radius 1.5 lies between the hole's corners, about 1.41 from the center, and the
    // outline's sides at 2. The circle is therefore whole and comes back as a circumference and
    // not as an arc.
    const auto round = plate.Clip(Circumference({2, 2}, 1.5), k_Accuracy);
    ASSERT_EQ(round.size(), 1u);
    EXPECT_FALSE(round[0].m_IsArc);
    // The smaller circle is within the hole. The larger one passes outside the outline's corners,
    // which are about 2.83 from the center.
    for (const double radius : {0.5, 3.0}) EXPECT_TRUE(plate.Clip(Circumference({2, 2}, radius), k_Accuracy).empty());
    EXPECT_EQ(plate.Clip(Circumference({2, 2}, 1), k_Accuracy).size(), 4u) << "it touches the hole's sides";
    // This circle grazes a corner of the hole, so two cuts lie very close together.
    const PolygonWithHoles notched(MakeBox_F(0, 0, 4, 4), PolygonCollection(MakeBox_F(2.5, 2, 3, 3)));
    // The corner (2.5, 2) is exactly 1 from the center, since 0.6 and 0.8 are the distances along
    // the axes. The circle reaches 3e-9 beyond it and cuts the two sides about 6e-9 apart. An arc
    // rebuilt from such close ends could easily leave the circle.
    const Circumference grazing({1.9, 1.2}, 1 + 3e-9);
    for (const ArcOrCircumference& piece : notched.Clip(grazing, k_Accuracy))
        EXPECT_LT(grazing.GetDistance(piece.m_Arc.GetPointAtRelativeAngle(0.3)), 1e-8);
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(Clip, TakesAFullCircleRoundThatStartsAtTheBorder) {
    const Polygon track(Segment({0.3, 0.3}, {0.301, 0.3}), 1e-4);
    for (const Arc& edge : track.GetEdges())
        for (const double off : {-1e-16, 0.0, 1e-16})
            for (const CwCcw direction : {k_CCW, k_CW}) {
                // Just the round ends of the track are of interest. Their full circles lie within
                // the track and start where an end meets a straight side.
                if (edge.IsSegment(0)) continue;
                // Near 0.3 neighboring doubles are about 5.6e-17 apart, so a shift of 1e-16 moves
                // the start by about two of them to either side of the border. In all cases the
                // pieces must add up to the full circle.
                const Arc circle = MakeFullCircleArc_G(edge.GetCircumference(), edge.GetStartAzimuth(), direction);
                Unit length = 0;
                for (const Arc& piece : track.Clip(circle.GetMoved({0, off}), 0)) length += piece.GetLength();
                EXPECT_NEAR(length / circle.GetLength(), 1, 1e-9);
            }

    const std::vector<Arc> chain{{{1, 2}, {4, 2}}, {{4, 2}, {4, 2}, 1}};
    std::vector<PolyArcRun> inside, outside;
    PolygonWithHolesCollection(MakeBox_F(0, 0, 4, 4)).ClipIntoRuns(chain, 0, k_Accuracy, inside, outside);
    ASSERT_EQ(outside.size(), 1u);
    // The circle starts and ends at the border point (4, 2) and is otherwise outside. It must stay
    // one unchanged arc, even though its only contact is at its ends.
    EXPECT_EQ(outside[0].m_Arcs, std::vector{chain[1]});
}

TEST(Clip, KeepsWhatIsOutsideOnItsCircle) {
    // The first box cuts a sliver off the circle, the second touches the circle beside its start.
    const double mm = 1e-3, nm = 1e-9;
    const std::pair<Point, Box> cases[] = {
        {{1 * mm, 0}, Box(1 * mm - 0.5 * nm, -2 * nm, 2 * mm, 0)},
        {{0.6 * mm, 0.8 * mm}, Box(0.6 * mm - 0.4 * nm, 0.8 * mm + 1 * nm, 2 * mm, 2 * mm)},
    };
    for (const auto& [start, box] : cases) {
        const Arc circle = MakeFullCircleArc_G({{0, 0}, 1 * mm}, start.ToVector().GetAzimuth(), k_CCW);
        std::vector<PolyArcRun> inside, outside;
        // The whole circle is passed as a chain of one arc, with only the outside runs asked for.
        PolygonWithHolesCollection(Polygon(box, 0)).ClipIntoRuns({circle}, k_OutsideRuns, k_Accuracy, inside, outside);
        ASSERT_EQ(outside.size(), 1u);
        Unit length = 0;
        for (const Arc& piece : outside[0].m_Arcs) {
            length += piece.GetLength();
            EXPECT_LT(circle.GetDistance(piece.GetMidPoint()), k_Accuracy);
        }
        // In the first case the sliver is about 2e-9 long on a circumference of about 6.28e-3, a
        // share of 3e-7. The tolerance of 1e-6 allows for it but not for a lost part of the
        // circle.
        EXPECT_NEAR(length / circle.GetLength(), 1, 1e-6);
    }
}

TEST(Clip, CoversJustThePointsOfCurvesThatLieInTheRegion) {
    AssertLog log;
    RandomShapes random(7);
    for (int round = 0; round < 300; ++round) {
        const bool onGrid = round % 2;
        std::vector<Polygon> members;
        for (const PolyArc& loop : random.MakeLoops(3, onGrid)) members.emplace_back(loop, true);
        const PolygonCollection region(members);
        const PolyArc curve = random.MakeLoops(1, onGrid).front();
        for (const Arc& arc : curve.GetEdges()) {
            std::vector<Arc> pieces = region.Clip(arc, k_Accuracy);
            // In two rounds of four a full circle is clipped as a circumference instead of an arc.
            // A result that isn't an arc stands for the uncut circle, and the original arc takes
            // its place in the list.
            if (Circumference circle; round % 4 < 2 && arc.IsFullCircle(&circle)) {
                pieces.clear();
                for (const ArcOrCircumference& piece : region.Clip(circle, k_Accuracy))
                    pieces.push_back(piece.m_IsArc ? piece.m_Arc : arc);
            }
            for (double place = 0.0123; place < 1; place += 0.047) {
                const Point p = arc.GetPointAtRelativeAngle(place);
                const auto count =
                    std::ranges::count_if(pieces, [&](const Arc& a) { return a.IntersectsWith(p, 1e-7); });
                // A count above 1 would mean that pieces overlap. The pieces are tested with a
                // wider tolerance than the region, so small shifts of their ends don't matter.
                ASSERT_EQ(count, region.IntersectsWith(p, k_Accuracy) ? 1 : 0) << "round " << round << " at " << place;
            }
        }
    }
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(Clip, CutsChainsIntoRuns) {
    const PolygonWithHolesCollection square(MakeBox_F(0, 0, 4, 4));
    // Writes the x coordinates of each run's vertices. A bar marks an end made by a cut, a
    // parenthesis an end of the chain itself. Every run must hold at least one arc.
    const auto show = [](const std::vector<PolyArcRun>& runs) {
        std::ostringstream text;
        for (const PolyArcRun& run : runs) {
            text << (run.m_StartsAtCut ? '|' : '(') << run.m_Arcs.front().GetStart().m_X;
            for (const Arc& arc : run.m_Arcs) text << ' ' << arc.GetEnd().m_X;
            text << (run.m_EndsAtCut ? '|' : ')');
        }
        return text.str();
    };
    // With k_InsideRuns alone, the outside part of a cut chain is dropped, yet a chain that lies
    // wholly outside is still reported. With 0, the outside runs are given and the inside ones are
    // not. In the last row the chain leaves at x = 4 and returns there. The inside run isn't cut
    // but continues through two pieces without length, hence the three fours.
    const struct {
        std::vector<double> xs;
        int flags;
        const char *inside, *outside;
    } cases[] = {
        {{1, 2, 3}, k_InsideRuns, "(1 2 3)", ""},
        {{5, 6}, k_InsideRuns, "", "(5 6)"},
        {{1, 2, 5, 6}, k_InsideRuns | k_OutsideRuns, "(1 2 4|", "|4 5 6)"},
        {{1, 5}, k_InsideRuns, "(1 4|", ""},
        {{-2, -1, 5, 6, 3}, 0, "", "(-2 -1 0||4 5 6 4|"},
        {{1, 4, 5, 4, 2}, k_InsideRuns | k_OutsideRuns, "(1 4 4 4 2)", "|4 5 4|"},
    };
    for (const auto& c : cases) {
        std::vector<Arc> chain;
        for (size_t i = 1; i < c.xs.size(); ++i) chain.emplace_back(Point(c.xs[i - 1], 2), Point(c.xs[i], 2));
        std::vector<PolyArcRun> inside, outside;
        square.ClipIntoRuns(chain, c.flags, k_Accuracy, inside, outside);
        EXPECT_EQ(show(inside), c.inside);
        EXPECT_EQ(show(outside), c.outside);
    }

    // A track that only touches a disc is kept whole, though rounding parts their boxes.
    const PolygonWithHolesCollection disc(Polygon(Circumference({0, 3e-4}, 1e-4)));
    const std::vector<Arc> track{{{-1e-3, 4e-4}, {1e-3, 4e-4}}, {{1e-3, 4e-4}, {1e-3, 2e-4}}};
    std::vector<PolyArcRun> inside, outside;
    disc.ClipIntoRuns(track, k_OutsideRuns, 0, inside, outside);
    Unit length = 0;
    for (const PolyArcRun& run : outside)
        for (const Arc& arc : run.m_Arcs) length += arc.GetLength();
    // Both segments count in full, 2e-3 + 2e-4, although the first touches the disc's top at (0,
    // 4e-4).
    EXPECT_NEAR(length.ToDouble(), 2.2e-3, 1e-12);
}

TEST(Clip, ScansWithinItsBudget) {
    const Polygon square = MakeBox_F(0, 0, 1, 1);
    // Lines at 0, 0.25, 0.5, 0.75 and 1 hit the square, both borders included. The last argument
    // limits the number of segments: 5 is just enough, and 4 throws instead of returning a part.
    EXPECT_EQ(square.GetScanLineSegments(0, 0.25, k_BigBox, 5).size(), 5u);
    EXPECT_THROW(square.GetScanLineSegments(0, 0.25, k_BigBox, 4), Exception);
    // The lines lie at 0.5 and 2.5, since 4.5 is above the box. The box also cuts the pieces at x
    // = 0.5, and the second line is interrupted by the hole.
    EXPECT_EQ(MakePlate_F().GetScanLineSegments(0.5, 2, Box(0.5, 0, 9, 3), 9),
              (Segments{{{0.5, 0.5}, {4, 0.5}}, {{0.5, 2.5}, {1, 2.5}}, {{3, 2.5}, {4, 2.5}}}));
    // The first line is the one nearest to the bottom of the box, here below it.
    EXPECT_EQ(MakeBox_F(0, 0, 9, 9).GetScanLineSegments(0, 1, Box(0, 2.4, 9, 4.2), 9),
              (Segments{{{0, 2}, {9, 2}}, {{0, 3}, {9, 3}}, {{0, 4}, {9, 4}}}));
    const PolygonWithHolesCollection two(PolygonCollection({square, MakeBox_F(2, 0, 3, 1)}));
    // The limit holds for the collection as a whole and not for each member, so two squares need
    // 10.
    EXPECT_EQ(two.GetScanLineSegments(0, 0.25, k_BigBox, 10).size(), 10u);
    EXPECT_THROW(two.GetScanLineSegments(0, 0.25, k_BigBox, 9), Exception);

    AssertLog log;
    // Besides zero and negative steps, a step counts as unusable when it vanishes in rounding:
    // adding 1e-30 to 1 or 0.25 to 1e300 changes nothing, and a scan would not advance. All of
    // these log the same condition and give no segments.
    const std::pair<double, double> impossible[] = {{0, 0}, {0, -1}, {0, 1e-30}, {1e300, 0.25}};
    for (const auto& [offset, step] : impossible) {
        EXPECT_TRUE(square.GetScanLineSegments(offset, step, k_BigBox, 5).empty());
        EXPECT_EQ(log.Take(), std::vector<std::string>{"scan_step > k_NullUnit"});
    }
}

}  // namespace geom
