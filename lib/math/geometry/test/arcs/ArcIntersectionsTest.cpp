/*
 * Checks where arcs and chains meet other shapes, and what is derived from that: whether a point
 * is inside a ring, how often a segment crosses it, and whether neighbours meet only at their
 * joint. Meetings are given as arcs, and a single point is an arc that starts and ends there.
 * Tables hold the special cases, such as common pieces, tangents and shared ends. A random test
 * then checks that the pieces lie on both arcs and that ends lying on the other arc are found.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "math/geometry/PolyArc.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/detail/Edge.h"

namespace geom {
namespace {

constexpr double k_Accuracy = 1e-9;

// Points on the circle of radius 5 round the origin. Heights below 0 turn counter-clockwise.
const Point k_Right(5, 0), k_Top(0, 5), k_Left(-5, 0), k_Bottom(0, -5), k_UpperRight(4, 3), k_UpperLeft(-4, 3);

// Both points must be on the circle round the origin. Their order chooses the part: from `k_Right`
// to `k_Left` is the upper half, the other way round is the lower one.
Arc OnCircle_F(Point from, Point to) { return MakeArc_G(Segment(from, to), k_CCW, Point(0, 0)); }

void ExpectPieces_F(const ArcIntersections& found, const std::vector<Arc>& expected) {
    const std::vector<Arc> pieces = found.GetArcs();
    // An `ASSERT` leaves only this function, not the test that calls it. Here it keeps the loop
    // from reading past the end of `expected`.
    ASSERT_EQ(pieces.size(), expected.size());
    for (size_t i = 0; i < pieces.size(); ++i)
        EXPECT_TRUE(pieces[i].IsEqualTo(expected[i], k_Accuracy))
            << i << ": " << pieces[i].GetStart().m_X << ' ' << pieces[i].GetStart().m_Y << " to "
            << pieces[i].GetEnd().m_X << ' ' << pieces[i].GetEnd().m_Y << ", " << pieces[i].GetHeight().ToDouble();
}

TEST(ArcIntersections, PointsAndCommonPieces) {
    const Arc half = OnCircle_F(k_Right, k_Left), part = OnCircle_F(k_UpperRight, k_UpperLeft);
    // Starts and ends at the top, in the middle of `part`, so a common piece has to run on over
    // the joint of the circle.
    const Arc circle = MakeFullCircleArc_G(Circumference({0, 0}, 5), Azimuth(k_Degrees, 90), k_CCW);
    const Arc grazed({-std::sqrt(1e-9), -5}, {std::sqrt(1e-9), -5});
    const auto at = [](Point p) { return Arc(p, p); };
    // Common pieces run the way of the first arc, so swapping the arcs can reverse the result. The
    // circle that starts at 90.0005 degrees begins about 2e-10 below the tangent. That is within
    // the accuracy, yet its start and end must not show up as further meetings.
    const struct {
        const char* what;
        Arc first, second;
        std::vector<Arc> pieces;
    } cases[] = {
        {"the same arc backwards", half, half.GetReversed(), {half}},
        {"within a longer one", half, part.GetReversed(), {part}},
        {"round a shorter one", part.GetReversed(), half, {part.GetReversed()}},
        {"overlapping at both ends",
         OnCircle_F(k_Right, k_Bottom),
         OnCircle_F(k_Left, k_Top),
         {OnCircle_F(k_Left, k_Bottom), OnCircle_F(k_Right, k_Top)}},
        {"on a full circle", part, circle, {part}},
        {"a full circle round it", circle, part, {part}},
        {"grazing a full circle", Arc({-9, 1e-10 - 5}, {9, 1e-10 - 5}), circle, {grazed}},
        {"grazing it the other way", Arc({9, 1e-10 - 5}, {-9, 1e-10 - 5}), circle, {grazed.GetReversed()}},
        {"turning away from a shared end", OnCircle_F(k_Right, k_Top), Arc(k_Top, {0, 11}, 3), {at(k_Top)}},
        {"a lens", half, OnCircle_F(k_Left, k_Right), {at(k_Left), at(k_Right)}},
        {"two circles",
         circle,
         MakeFullCircleArc_G(Circumference({6, 0}, 5), Azimuth(), k_CW),
         {at({3, 4}), at({3, -4})}},
        {"a chord", half, Arc(k_UpperLeft, k_UpperRight), {at(k_UpperLeft), at(k_UpperRight)}},
        {"a tangent", half, Arc({-9, 5}, {9, 5}), {at(k_Top)}},
        {"nearly touching", half, Arc({-9, 5 + 1e-10}, {9, 5 + 1e-10}), {at(k_Top)}},
        {"a full circle that starts beside its tangent",
         MakeFullCircleArc_G(Circumference({0, 0}, 5), Azimuth(k_Degrees, 90.0005), k_CCW),
         Arc({-9, 5}, {9, 5}),
         {at(k_Top)}},
        {"apart", half, Arc({-9, 5.1}, {9, 5.1}), {}},
        {"straight on straight", Arc({0, 0}, {6, 3}), Arc({8, 4}, {2, 1}), {Arc({2, 1}, {6, 3})}},
        {"straight across straight", Arc({0, 0}, {6, 3}), Arc({2, 0}, {2, 4}), {at({2, 1})}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        ExpectPieces_F(c.first.GetIntersectionsWith(c.second, k_Accuracy), c.pieces);
    }
}

TEST(ArcIntersections, KeepKnownEnds) {
    // The end of one arc lies on the other only up to rounding. It must come back unchanged to the last digit.
    const Point end(0.1, 0.1 / 3);
    const ArcIntersections found = Arc({0, 0}, {3, 1}).GetIntersectionsWith(Arc(end, {1, 5}), k_Accuracy);
    // Compares without a tolerance.
    EXPECT_EQ(found.GetArcs(), std::vector<Arc>{Arc(end, end)});
    for (int i = 1; i < 20; ++i) {
        const Arc arc({0.1 * i, 0.3}, {0.7, 0.01 * i}, 0.013 * i);
        // The nearest point to a point on the arc must be that point itself, with no rounding from
        // a new calculation.
        EXPECT_EQ(arc.GetNearestPoint(arc.GetMidPoint()), arc.GetMidPoint()) << i;
    }
}

TEST(ArcIntersections, LieOnBothArcsAndMissNothing) {
    std::mt19937 random(4);
    // With so few values to draw from, equal points, shared ends and overlapping lines are
    // frequent.
    const auto pick = [&](std::initializer_list<double> values) { return values.begin()[random() % values.size()]; };
    const auto drawPoint = [&] {
        const double x = pick({-2, -1, 0, 1, 2, 0.7});
        return Point(x, pick({-2, -1, 0, 1, 2, 1.3}));
    };
    const auto drawArc = [&] {
        const Point a = drawPoint(), b = drawPoint();
        // Equal ends make a full circle, which needs an azimuth to place its centre. The braces
        // make the two draws happen from left to right.
        if (a == b) return Arc{a, a, pick({1, -2}), Azimuth(k_Degrees, pick({0, 90, 200}))};
        // The height is a share of the chord: 0 is straight, 0.5 half a circle, and -1.5 more than
        // half a circle, counter-clockwise.
        return Arc(a, b, (b - a).GetLength() * pick({0, 0, 0.5, -0.5, 0.2, -1.5}));
    };
    int meetings = 0;
    for (int round = 0; round < 20000; ++round) {
        const Arc a = drawArc(), b = drawArc();
        SCOPED_TRACE(round);
        const std::vector<Arc> pieces = a.GetIntersectionsWith(b, k_Accuracy).GetArcs();
        meetings += !pieces.empty();
        for (const Arc& piece : pieces)
            for (const Point p : {piece.GetStart(), piece.GetMidPoint(), piece.GetEnd()}) {
                ASSERT_LE(a.GetDistance(p).ToDouble(), 2 * k_Accuracy);
                ASSERT_LE(b.GetDistance(p).ToDouble(), 2 * k_Accuracy);
            }
        // The yes-or-no test and the list of pieces must agree, also for arcs that barely miss.
        ASSERT_EQ(!pieces.empty(), a.IntersectsWith(b, k_Accuracy));
        // Every end of one arc that lies on the other must be found.
        for (const Point end : {b.GetStart(), b.GetEnd()}) {
            // Demands only ends that are clearly on the other arc. Near the limit of the accuracy,
            // rounding may decide either way.
            if (!a.IntersectsWith(end, 0.1 * k_Accuracy)) continue;
            const auto holds = [&](const Arc& piece) { return piece.IntersectsWith(end, 2 * k_Accuracy); };
            ASSERT_TRUE(std::any_of(pieces.begin(), pieces.end(), holds));
        }
    }
    // Makes sure that the checks above had something to check: more than a quarter of the rounds
    // must have a meeting.
    EXPECT_GT(meetings, 5000);
}

TEST(ArcIntersections, GoOnWhereTheyTouchADiscFromInside) {
    for (int degrees = 0; degrees < 360; degrees += 5)
        for (const Unit grid : {0.0, 1e-9}) {
            const Circle disc({0.02, 0.02}, 0.02);
            // A half circle round (0.03, 0.02) that reaches the rim of the disc at (0.04, 0.02).
            // It stays inside, so the touch must neither split it nor end it. Turning it round the
            // centre of the disc keeps the touch, and snapping then moves it a little off, which
            // the accuracy of two grid steps allows for.
            const Arc half = Arc({0.03, 0.03}, {0.03, 0.01}, 0.01)
                                 .GetRotated({disc.m_Center, {k_Degrees, double(degrees)}})
                                 .SnapToGrid(grid);
            EXPECT_EQ(half.GetIntersectionsWith(disc, 2 * grid).GetArcs(), std::vector{half}) << degrees;
        }
}

TEST(ArcIntersections, ChainsGiveTheirPiecesInOrder) {
    // Edges 0 to 3 are the bottom, right, top and left sides.
    const PolyArc square(k_Closed, std::vector<Point>{{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    const auto getEdges = [](const std::vector<PolyArcIntersection>& pieces) {
        std::vector<size_t> edges;
        for (const PolyArcIntersection& piece : pieces) {
            // Only `first` refers to a place in a chain here. The other shape isn't one, so
            // `second` has no container.
            EXPECT_TRUE(piece.m_SameDirection && !piece.second.GetContainerCPtr());
            edges.push_back(piece.first.GetPosition());
        }
        return edges;
    };
    using Edges = std::vector<size_t>;
    // The segment passes the left side first, but the pieces come in the order of the square's
    // edges.
    EXPECT_EQ(getEdges(square.GetIntersectionsWith(Segment({-1, 0.5}, {2, 0.5}), k_Accuracy)), (Edges{1, 3}));
    // A line has no ends: both points that define it lie above the square.
    EXPECT_EQ(getEdges(square.GetIntersectionsWith(Line(Point(0.2, 5), Point(0.2, 4)), k_Accuracy)), (Edges{0, 2}));
    EXPECT_EQ(getEdges(square.GetIntersectionsWith(Point(0.5, 1), k_Accuracy)), (Edges{2}));
    EXPECT_EQ(getEdges(square.GetIntersectionsWith(Circumference({0.5, 0}, 0.25), k_Accuracy)), (Edges{0, 0}));
    // The triangle counts as an area. Its tip is inside the square, so the part of the top side
    // between its flanks is one piece.
    EXPECT_EQ(getEdges(square.GetIntersectionsWith(Triangle({0.5, 0.5}, {0.6, 3}, {0.4, 3}), k_Accuracy)), (Edges{2}));

    EXPECT_EQ(getEdges(square.GetIntersectionsWith(Box(0.5, 0.5, 2, 1), k_Accuracy)), (Edges{1, 2}));
    EXPECT_EQ(getEdges(square.GetIntersectionsWith(Box(), k_Accuracy)), Edges());

    // The disc covers the first half of edge 0 and the last half of edge 3, which meet at its
    // centre.
    const std::vector<PolyArcIntersection> inDisc = square.GetIntersectionsWith(Circle({0, 0}, 0.5), k_Accuracy);
    EXPECT_EQ(getEdges(inDisc), (Edges{0, 3}));
    EXPECT_TRUE(inDisc[0].m_Arc.IsEqualTo(Arc({0, 0}, {0.5, 0}), k_Accuracy));
}

TEST(ArcIntersections, TellInsideByWinding) {
    // The first arc bows down to y = -1, so (2, -0.5) is inside although it lies below both ends
    // of that arc.
    const std::vector<Arc> ring = {Arc({0, 0}, {4, 0}, -1), Arc({0, 4}, {4, 0}),
                                   Arc({0, 4}, {0, 0})};  // one is reversed
    const struct {
        Point point, other;
        bool isInside;
        int crossings;  // how often the segment between the two points crosses the ring; -1 when that isn't clear
    } cases[] = {
        {{1, 1}, {9, 9.5}, true, 1},       {{2, -0.5}, {2, 0.5}, true, 0},
        {{3, 3}, {-1, -1}, false, -1},                                      // through a corner
        {{-1, -0.5}, {5, -0.5}, false, 2}, {{-1, -1}, {9, -1}, false, -1},  // touches the bow
        {{1, 1}, {2, 2}, true, -1},        {{-1, 5}, {6, -2}, false, -1},
        {{2, -0.5}, {9, -0.6}, true, 1},  // leaves by the bow, whose ends both lie above
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(IsPointInsideArcs_G(ring, c.point, k_Accuracy), c.isInside);
        // The count fails when the segment passes a corner, touches an arc, runs along one or ends
        // on one. The table has -1 for that.
        const SuccessValue_T<int> found = CountSegmentCrossings_G({c.point, c.other}, ring, k_Accuracy);
        EXPECT_EQ(found.m_Success ? found.m_Value : -1, c.crossings);
    }
}

// A full turn round a point makes four quarter turns, however the ring is cut.
TEST(Arc, CountsQuarterTurns) {
    // Half of the circle of radius sqrt(2) round the origin, counter-clockwise through the lower
    // right. Seen from the origin it makes two quarter turns, and reversed it makes -2.
    const Arc half({-1, -1}, {1, 1}, -std::sqrt(2));
    EXPECT_EQ(half.GetQuadrants({0, 0}, k_Accuracy).m_Value, 2);
    EXPECT_EQ(half.GetReversed().GetQuadrants({0, 0}, k_Accuracy).m_Value, -2);
    EXPECT_FALSE(half.GetQuadrants({0, -1}, k_Accuracy).m_Success);  // level with an end
    // This point lies on the arc itself, so there is no turn to count.
    EXPECT_FALSE(half.GetQuadrants({std::sqrt(2), 0}, k_Accuracy).m_Success);

    const Arc big({0.1, 0.1}, {0.2, -0.1}, -5), back({0.2, -0.1}, {0.1, 0.1}, 0.05);
    const Arc circle = MakeFullCircleArc_G(Circumference({1, 1}, 2), Azimuth(k_Degrees, 77), k_CW);
    for (const Point p : {Point(-1, 0.05), Point(3, 3), Point(0.12, 0.02), Point(0.16, 0.01), Point(-30, 1)}) {
        // The arcs form a closed ring, counter-clockwise. Their quarter turns add up to 4 round a
        // point inside and to 0 outside, whatever each arc contributes. The circle runs clockwise
        // and gives -4.
        const std::vector<Arc> ring = {big, back};
        EXPECT_EQ(big.GetQuadrants(p, 0).m_Value + back.GetQuadrants(p, 0).m_Value,
                  IsPointInsideArcs_G(ring, p, 0) ? 4 : 0)
            << p.m_X;
        EXPECT_EQ(circle.GetQuadrants(p, 0).m_Value, Circle({1, 1}, 2).IntersectsWith(p, 0) ? -4 : 0) << p.m_X;
    }
}

TEST(Arc, MeetsItsNeighboursAtTheirJoint) {
    // The half circle runs over the top and reaches the joint downwards.
    const Arc half({-5, 0}, {5, 0}, 5), circle({5, 0}, {5, 0}, 2);
    // False doesn't prove a second meeting. The line straight up from the joint touches the half
    // circle nowhere else, and still the answer is false.
    const struct {
        Arc next;
        bool isSure;
    } cases[] = {
        {Arc({5, 0}, {5, -5}), true},    {Arc({5, 0}, {9, 4}), true},
        {Arc({5, 0}, {-5, 5}), false},   {Arc({5, 0}, {5, 9}), false},
        {Arc({5, 0}, {-5, -1}), true},   {Arc({5, 0}, {9, 0}, 2), false},
        {Arc({5, 0}, {4, 0}, 9), false}, {circle, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(half.MeetsOnlyAtJoint(c.next), c.isSure);
        // With both arcs reversed and swapped the joint is the same, so the answer must be too.
        EXPECT_EQ(c.next.GetReversed().MeetsOnlyAtJoint(half.GetReversed()), c.isSure);
        if (c.next.GetHeight() == k_NullUnit) {
            EXPECT_EQ(half.MeetsOnlyAtJoint(c.next.GetStartEndSegment()), c.isSure);
        }
    }
    // The other arc starts 1e-10 beside the joint and ends on the start of `half`, which must come
    // back exactly.
    EXPECT_EQ(half.GetEndPointCrossings(Arc({5, 1e-10}, {-5, 0}, 3), k_Accuracy).second.m_Value, Point(-5, 0));
    EXPECT_EQ(half.GetEndPointCrossings(circle, 0).GetCount(), 1);
    // 1e-8 is ten times the accuracy, too far to count as the end.
    EXPECT_FALSE(half.GetEndPointIntersection({5, 1e-8}, k_Accuracy).m_Success);
}

TEST(Arc, IsProjectedOnCircles) {
    // The height of a quarter of radius 5 is 5 * (1 - cos(45 degrees)), negative because it runs
    // counter-clockwise. Projected on a circle of twice the radius round the same centre, it is
    // the same as scaled by 2.
    const Arc quarter({5, 0}, {0, 5}, -5 * (1 - std::sqrt(0.5)));
    EXPECT_TRUE(quarter.ProjectOnCircumference(Circumference({0, 0}, 10))
                    .IsEqualTo(quarter.GetScaled({{0, 0}, 2}), k_Accuracy));
    const Arc circle = MakeFullCircleArc_G(Circumference({0, 0}, 1), Azimuth(k_Degrees, 90), k_CW);
    EXPECT_TRUE(
        circle.ProjectOnCircumference(Circumference({0, 0}, 2)).IsEqualTo(circle.GetScaled({{0, 0}, 2}), k_Accuracy));
}

}  // namespace
}  // namespace geom
