/*
 * Cuts sets of arcs into pieces and checks the pieces against slow, direct computations. Random
 * loops, moved as a table of trials says, go through a net whose pieces are compared pair by pair
 * for contacts, then vertex by vertex and point by point against the input. Splitting the
 * resulting pieces once more must change nothing. The later tests feed in hand-picked arcs for
 * cases that hang on rounding: near tangents, near misses, common ends and overlaps.
 */
#include "math/geometry/detail/EdgeNet.h"

#include <gtest/gtest.h>

#include <array>
#include <map>

#include "math/geometry/ArcSplit.h"
#include "math/geometry/test/Print.h"
#include "math/geometry/test/RandomShapes.h"

namespace geom {
namespace {

std::vector<Arc> GetPieceArcs(const EdgeNet& net) {
    std::vector<Arc> arcs;
    for (const EdgeNet::Piece& piece : net.GetPieces()) arcs.push_back(net.GetArc(piece));
    return arcs;
}

// The edges need neither order nor connection, since each one adds its own share to the sum. That
// lets the same function serve the loose pieces of a net and the loops they came from.
int GetWinding(const std::vector<Arc>& edges, Point p) {
    int winding = 0;
    for (const Arc& edge : edges) winding += edge.GetWinding(p);
    return winding;
}

// Whether two edges that cross at `x` share a vertex, and stay within the accuracy of each other from there to `x`.
bool RunOnCloselyTo(Point x, const Edge& p, const Edge& q, Unit accuracy) {
    // Takes the halfway point between the crossing and the shared vertex as a sample for the whole
    // stretch. If the crossing is the shared vertex itself, the halfway point is that vertex too,
    // the distance is zero and the crossing passes.
    for (const Point shared : {p.GetStart(), p.GetEnd()}) {
        if (shared != q.GetStart() && shared != q.GetEnd()) continue;
        const Point between = p.GetNearestPoint(x.GetMidPoint(shared));
        if (between.GetDistance(q.GetNearestPoint(between)) <= accuracy) return true;
    }
    return false;
}

// Looks at every pair of pieces, without any of the shortcuts that the net takes.
void ExpectContactsAtSharedEnds(const EdgeNet& net) {
    const std::vector<Arc> arcs = GetPieceArcs(net);
    const std::vector<Edge> edges(arcs.begin(), arcs.end());
    for (const Edge& p : edges)
        for (const Edge& q : edges) {
            // Edges are told apart by address, so two equal pieces are still compared with each
            // other. The box of `p` grows by the accuracy because an end that nearly touches `q`
            // counts as a contact. Each pair comes up in both orders, which gets the ends of both
            // edges tested.
            if (&p == &q || !p.GetBBox().GetExpanded(net.GetAccuracy()).IntersectsWith(q.GetBBox())) continue;
            // An end has to equal an end of the other edge exactly or keep its distance. With an
            // accuracy of 1e-9, a gap of 0.97e-9 still passes and one of 0.9e-9 fails.
            for (const Point end : {p.GetStart(), p.GetEnd()})
                ASSERT_TRUE(end == q.GetStart() || end == q.GetEnd() ||
                            end.GetDistance(q.GetNearestPoint(end)) > net.GetAccuracy() * 0.95)
                    << testing::PrintToString(p.GetArc()) << " ends on " << testing::PrintToString(q.GetArc());
            const Crossings crossings = GetCarrierCrossings_G(p, q);
            for (const auto& [isThere, x] : {crossings.first, crossings.second})
                ASSERT_TRUE(!isThere || !p.Reaches(x) || !q.Reaches(x) || RunOnCloselyTo(x, p, q, net.GetAccuracy()))
                    << testing::PrintToString(p.GetArc()) << " crosses " << testing::PrintToString(q.GetArc());
        }
}

// Draws its sample points from the generator of the caller, so a change in the number of points
// changes the shapes of all later rounds.
void ExpectSameRegions(const EdgeNet& net, const std::vector<Arc>& input, RandomShapes& random) {
    std::map<uint32_t, int> excess;  // how many more pieces leave a vertex than reach it
    for (const EdgeNet::Piece& piece : net.GetPieces()) {
        ++excess[piece.m_Start];
        --excess[piece.m_End];
    }
    // The input consists of closed loops, which leave each vertex as often as they reach it, and
    // cutting keeps that balance. A lost piece would show as -1 at its start and +1 at its end.
    for (const auto& [vertex, count] : excess) EXPECT_EQ(count, 0);

    const std::vector<Arc> pieces = GetPieceArcs(net);
    const Box box = GetArcsBBox_G(input);
    for (int i = 0; i < 20; ++i) {
        const Point p{random.GetDouble(box.GetMinX(), box.GetMaxX()), random.GetDouble(box.GetMinY(), box.GetMaxY())};
        const auto isNear = [&](const Arc& edge) { return edge.GetDistance(p) <= 8 * net.GetAccuracy(); };
        // Pieces may lie slightly beside the arcs they come from, so the winding number close to
        // an edge may differ rightly. With an accuracy of 1e-3, points within 0.008 of an input
        // edge are passed over.
        if (std::any_of(input.begin(), input.end(), isNear)) continue;
        EXPECT_EQ(GetWinding(pieces, p), GetWinding(input, p));
    }
}

// Two groups of shapes. `moveSecond` moves the second one, then `moveAll` moves both.
struct Trial {
    const char* name;
    bool onGrid;
    Unit accuracy;
    // Called once per round, so a motion that draws random numbers differs from round to round.
    Motion (*moveAll)(RandomShapes& random);
    Motion (*moveSecond)(RandomShapes& random);
};

Motion Stay(RandomShapes&) { return Vector(); }
Motion Turn(RandomShapes& random) { return Rotation{{}, Angle(random.GetDouble(0, 6))}; }
// Goes up to twice the 1e-9 of its trial on each axis, so edges that coincided end up on either
// side of the accuracy.
Motion Nudge(RandomShapes& random) { return Vector{random.GetDouble(-2e-9, 2e-9), random.GetDouble(-2e-9, 2e-9)}; }
Motion TurnSlightly(RandomShapes& random) { return Rotation{{3, 3}, Angle(random.GetDouble(-1e-9, 1e-9))}; }
// The shift grows with the distance from (3, 3): a point 2 away moves by at most 2e-9.
Motion ScaleSlightly(RandomShapes& random) { return Scaling{{3, 3}, 1 + random.GetDouble(-1e-9, 1e-9)}; }
// Shapes shrink to a thousandth while their coordinates stay near 1, as (3, 1) goes to (1.002, 1).
// Rounding then weighs a thousand times more against their size.
Motion MakeSmallAndFar(RandomShapes&) { return Scaling{{1, 1}, 1e-3}; }

const Trial k_Trials[] = {
    {"on a grid", true, 1e-9, Stay, Stay},
    {"turned", true, 1e-9, Turn, Stay},
    {"turned, with the least accuracy", true, 0, Turn, Stay},
    {"anywhere", false, 1e-9, Stay, Stay},
    {"coarse", false, 1e-3, Stay, Stay},
    {"shifted by the accuracy", true, 1e-9, Stay, Nudge},
    {"turned by the accuracy", true, 1e-9, Stay, TurnSlightly},
    {"scaled by the accuracy", true, 1e-9, Stay, ScaleSlightly},
    {"small and far from the origin", true, 0, MakeSmallAndFar, Stay},
};

TEST(EdgeNet, MeetsOnlyAtVerticesAndSplitsNothingTwice) {
    for (const Trial& trial : k_Trials) {
        SCOPED_TRACE(trial.name);
        RandomShapes random(1);
        // A failure ends this loop and also keeps the later trials from running any round, because
        // HasFailure() stays true for the rest of the test.
        for (int i = 0; i < 250 && !testing::Test::HasFailure(); ++i) {
            // Both motions are drawn before the loops. Another order would give other shapes for
            // the same seed.
            const Motion moveAll = trial.moveAll(random), moveSecond = trial.moveSecond(random);
            std::vector<Arc> arcs;
            for (const bool isSecond : {false, true})
                for (const PolyArc& loop : random.MakeLoops(random.GetInt(1, 4), trial.onGrid))
                    for (const Arc& edge : loop.GetEdges())
                        arcs.push_back((isSecond ? edge.GetImage(moveSecond) : edge).GetImage(moveAll));
            const EdgeNet net(arcs, trial.accuracy);
            ExpectContactsAtSharedEnds(net);
            ExpectSameRegions(net, arcs, random);
            // What has been split must come back from a second split with the same arcs in the
            // same order.
            const std::vector<Arc> pieces = SplitArcsAtSelfIntersections_G(arcs, trial.accuracy);
            EXPECT_EQ(SplitArcsAtSelfIntersections_G(pieces, trial.accuracy), pieces) << i;
        }
    }
}

// These arcs leave their common end so close together that rounding decides whether they cross again.
TEST(EdgeNet, CutsAlikeInAnyOrder) {
    const Point end(2.999999999992232, 1.0000000000233802);
    const Arc one({4, 2}, end, -0.29289321880793273);
    const Arc other({3.9999999999922315, 2.0000000000233804}, end, -0.29289321881345243);
    // The starts lie about 2.5e-11 apart, more than twice the accuracy. Whether the arcs are cut
    // is left open; the two orders just have to agree.
    EXPECT_EQ(EdgeNet(std::vector{one, other}, 1e-11).GetPieces().size(),
              EdgeNet(std::vector{other, one}, 1e-11).GetPieces().size());
}

// A side of one track is tangent to the cap of the next, where rounding makes crossings beside the true point.
TEST(EdgeNet, MakesNoSliversAtTangents) {
    RandomShapes random(2);
    for (int i = 0; i < 300 && !HasFailure(); ++i) {
        std::vector<Arc> arcs;
        Point from(0.3, 0.3);
        for (int heading = 0, count = 0; count < 3; ++count, heading += random.GetInt(5, 100)) {
            const Point to = from + Vector(Azimuth(k_Degrees, i + heading), 1e-3 * random.GetInt(1, 5));
            // std::exchange hands out the old `from` and stores `to` in it, so the next track
            // begins where this one ends.
            const Polygon track(Segment(std::exchange(from, to), to), 1e-4);
            arcs.insert(arcs.end(), track.GetEdges().begin(), track.GetEdges().end());
        }
        const Unit accuracy = std::array{0.0, 1e-12, 1e-9}[size_t(i % 3)];
        const std::vector<Arc> pieces = SplitArcsAtSelfIntersections_G(arcs, accuracy);
        // Tracks are at least 1e-3 long and have caps of size 1e-4, so a piece of 1e-8 can come
        // only from two cuts where one belongs.
        for (const Arc& piece : pieces) EXPECT_GT(piece.GetLength(), 1e-8) << i;
        EXPECT_EQ(SplitArcsAtSelfIntersections_G(pieces, accuracy), pieces) << i;
    }
}

TEST(EdgeNet, LeavesArcsAloneThatPartFromOneCircle) {
    const Point end(4.1206519625693421, 4.2347570737754658);
    const std::vector<Arc> arcs = {Arc({4.7677669529663689, 0.23223304703363068}, end, -1.0370369447113745),
                                   Arc({4.7677669529598434, 0.23223304703230074}, end, -1.0370369447115519)};
    // The arcs share their end, and their starts are about 6.7e-12 apart, over three times the
    // accuracy. They must come back uncut.
    EXPECT_EQ(SplitArcsAtSelfIntersections_G(arcs, 2e-12), arcs);
}

TEST(EdgeNet, TakesANearMissForATouchOnlyWithinTheAccuracy) {
    const Arc bow({-1, -1}, {1, -1}, 1);
    // The bow is a half circle whose top touches (0, 0), and the straight arc passes above it at
    // `gap` millionths. At 0.9 the gap is below the accuracy of 1e-6, so both arcs are cut at the
    // touch into four pieces. At 1.5 both stay whole.
    for (const auto& [gap, pieces] : {std::pair(0.9, 4u), std::pair(1.5, 2u)}) {
        // The arcs are turned so that their boxes meet.
        const Motion turn = Rotation{{}, Angle(0.3)};
        const std::vector<Arc> arcs = {bow.GetImage(turn), Arc({-1, gap * 1e-6}, {1, gap * 1e-6}).GetImage(turn)};
        EXPECT_EQ(EdgeNet(arcs, 1e-6).GetPieces().size(), pieces) << gap;
    }
}

TEST(EdgeNet, KeepsWhatNothingMeetsAndUnitesWhatRunsTogether) {
    const Arc alone({5, 5}, {6, 5}, 0.1);
    const std::vector<Arc> arcs = {alone, Arc({0, 0}, {2, 0}), Arc({3, 1e-7}, {1, 0}),
                                   Arc({7, 7}, {7, 7 + 1e-7}, 1e-8)};
    const EdgeNet net(arcs, 1e-6);
    std::vector<std::vector<EdgeNet::Piece>> pieces(arcs.size());
    // Sorts the pieces by the input arc they come from. The checks below rely on the pieces of one
    // arc keeping their order along it.
    for (const EdgeNet::Piece& piece : net.GetPieces()) pieces[piece.m_Source].push_back(piece);
    ASSERT_EQ(pieces[0].size(), 1u);
    EXPECT_EQ(net.GetArc(pieces[0][0]), alone);
    ASSERT_EQ(pieces[1].size(), 2u);
    ASSERT_EQ(pieces[2].size(), 2u);
    // The second and third arc run together between x = 1 and x = 2, less than 1e-7 apart, in
    // opposite directions. Cut there, one yields 0 to 1 and 1 to 2, the other 3 to 2 and 2 to 1,
    // so the second piece of each is the shared stretch.
    EXPECT_EQ(net.GetArc(pieces[1][1]), net.GetArc(pieces[2][1]).GetReversed());
    EXPECT_TRUE(pieces[1][1].m_IsDouble && pieces[2][1].m_IsDouble);
    EXPECT_FALSE(pieces[1][0].m_IsDouble || pieces[2][0].m_IsDouble || pieces[0][0].m_IsDouble);
    EXPECT_TRUE(pieces[3].empty());  // shorter than the accuracy
}

}  // namespace
}  // namespace geom
