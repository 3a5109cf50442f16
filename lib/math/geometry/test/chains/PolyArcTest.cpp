/*
 * Checks chains of straight and curved edges from construction through measuring, searching and
 * editing to storage. Expected values come from tables worked out by hand, or from going through
 * all edges of random star-shaped chains one by one. Two constant chains, a unit square and a
 * disc, serve many of the tests; operations return new chains, so the constants stay as they are.
 * Where input is invalid, an AssertLog created beforehand gathers the texts of the failed
 * assertions, and the test checks those along with the fallback result.
 */
#include "math/geometry/PolyArc.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "math/geometry/Box.h"
#include "math/geometry/test/Print.h"
#include "plinth/Block.h"
#include "scratch/AssertLog.h"

namespace geom {

namespace {

using Points = std::vector<Point>;
using Arcs = std::vector<Arc>;
using Texts = std::vector<std::string>;

PolyArc Close_F(const Points& vertices) { return PolyArc(k_Closed, vertices); }
const PolyArc k_Square = Close_F({{0, 0}, {1, 0}, {1, 1}, {0, 1}});
// An arc with equal ends is a full circle, and its third number is then the diameter with a sign.
// Negative means counterclockwise, so this is the circle of radius 1 round the origin, with a
// positive area.
const PolyArc k_Disc(k_Closed, Arc({-1, 0}, {-1, 0}, -2));

Arcs GetEdges_F(const PolyArc& chain) { return {chain.GetEdges().begin(), chain.GetEdges().end()}; }

// A closed chain round the origin with every kind of edge; it crosses itself here and there.
PolyArc MakeStar_F(int count, unsigned seed) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<double> radius(0.5, 3), height(-0.4, 0.4);
    Points vertices;
    // Vertices sit at equal angles, each at a random distance from 0.5 to 3. All distances are
    // drawn before the first bow height, so reordering the loops would change the chains that a
    // seed gives.
    for (int i = 0; i < count; ++i)
        vertices.push_back(Point() +
                           Vector(Azimuth(k_Radians, 2 * k_Degree_360.ToDouble() * i / count), radius(random)));
    Arcs edges;
    for (int i = 0; i < count; ++i) {
        const Point start = vertices[size_t(i)], end = vertices[size_t((i + 1) % count)];
        // Each third edge is straight and draws no number. The others get a height of up to 0.8
        // times their chord, and beyond 0.5 an arc is more than a half circle.
        edges.emplace_back(start, end, i % 3 == 0 ? 0 : 2 * height(random) * start.GetDistance(end).ToDouble());
    }
    return PolyArc(k_Closed, edges);
}

}  // namespace

TEST(PolyArc, IsMadeFromVerticesAndSingleShapes) {
    const Point a(0, 0), b(1, 0), c(1, 1);
    const Arc bow(a, b, 0.2);
    // A repeated first vertex at the end of a closed chain is dropped, so {a, b, c, a} gives three
    // edges. A single point becomes an edge of no length, which counts two vertices when open and
    // one when closed. Closing a lone bow adds the same bow backwards.
    const struct {
        PolyArc chain;
        Arcs edges;
        int vertices;
    } cases[] = {
        {PolyArc(k_Open, Points{a, b, c}), {Arc(a, b), Arc(b, c)}, 3},
        {PolyArc(k_Closed, Points{a, b, c}), {Arc(a, b), Arc(b, c), Arc(c, a)}, 3},
        {PolyArc(k_Closed, Points{a, b, c, a}), {Arc(a, b), Arc(b, c), Arc(c, a)}, 3},
        {PolyArc(k_Open, Points{a}), {Arc(a, a)}, 2},
        {PolyArc(k_Closed, Points{a}), {Arc(a, a)}, 1},
        {PolyArc(k_Open, bow), {bow}, 2},
        {PolyArc(k_Closed, bow), {bow, bow.GetReversed()}, 2},
        {PolyArc(k_Closed, Arc(a, a, 2)), {Arc(a, a, 2)}, 1},
        {PolyArc(Circumference(a, 1), k_CW, {k_Degrees, 180}), {Arc({-1, 0}, {-1, 0}, 2)}, 1},
        {PolyArc(Circumference(b, 0), k_CW, {}), {Arc(b, b)}, 1},
        {PolyArc(k_Closed), {}, 0},
    };
    for (const auto& [chain, edges, vertices] : cases) {
        EXPECT_EQ(GetEdges_F(chain), edges);
        EXPECT_EQ(chain.GetNumVertices(), vertices);
        EXPECT_EQ(std::ssize(chain.GetVertices()), vertices);
    }
    AssertLog log;
    EXPECT_TRUE(PolyArc(k_Open, Points()).empty());
    EXPECT_EQ(log.Take(), Texts{"vertices.size() > 0"});
}

TEST(PolyArc, SharesItsEdgesWhileNothingChanges) {
    // None of these calls moves a vertex: the motions are empty, the scale is 1 and the corners
    // lie on the grid of 0.5 already. Each must hand back the store of the square itself, so the
    // pointers are compared and not the edges.
    const PolyArc same[] = {
        k_Square.GetMoved({}),       k_Square.GetRotated({}), k_Square.GetScaled(Scaling({3, 4}, 1)),
        k_Square.GetTransformed({}), k_Square.SnapToGrid(0),  k_Square.SnapToGrid(0.5),
        k_Square.GetClosed()};
    for (const PolyArc& chain : same) EXPECT_EQ(chain.GetStore(), k_Square.GetStore());
    EXPECT_EQ(k_Square.GetMoved({2, 0}).GetBBox(), Box(2, 0, 3, 1));
    EXPECT_EQ(k_Square.GetMirrored(Line()).GetSense(), k_CW);
    // Reversing keeps the first vertex first; the others follow in the opposite order.
    EXPECT_EQ(k_Square.GetReversed().GetVertices(), (Points{{0, 0}, {0, 1}, {1, 1}, {1, 0}}));
}

TEST(PolyArc, JoinsByStretchingTheLastEdge) {
    const PolyArc first(k_Open, Points{{0, 0}, {1, 0}}), second(k_Open, Arcs{Arc({1, 0.5}, {2, 2}, 0.1)}), none;
    // The chains are half a unit apart. No edge is put in between; the end of the last edge moves
    // from (1, 0) to (1, 0.5), and the appended chain stays where it is.
    EXPECT_EQ(GetEdges_F(first.Append(second)), (Arcs{Arc({0, 0}, {1, 0.5}), Arc({1, 0.5}, {2, 2}, 0.1)}));
    EXPECT_EQ(first.Append(none), first);
    EXPECT_EQ(none.Append(first), first);
    const PolyArc closed = first.Append(second).GetClosed();
    EXPECT_EQ(closed.GetOpenClosed(), k_Closed);
    // Closing works the same way: the last edge now ends at the first vertex and keeps its height
    // of 0.1.
    EXPECT_EQ(closed.GetEdges().back(), Arc({1, 0.5}, {0, 0}, 0.1));
    const PolyArc circle(k_Open, Arc({1, 0}, {1, 0}, 2, {k_Degrees, 90}));
    EXPECT_EQ(circle.GetClosed(), circle);  // it ends where it starts, so nothing moves
    // When a circle at the end moves, the edge before it stretches to the circle's new place.
    const PolyArc looped(k_Open, Arcs{Arc({-3, 0}, {1, 0}), circle.GetEdges()[0]});
    for (const PolyArc& chain :
         {looped.Append(second), first.Append(circle).Append(PolyArc(k_Open, Point(0, 1))), looped.GetClosed()})
        EXPECT_TRUE(IsPolyArcSequence_G(GetEdges_F(chain), chain.GetOpenClosed()));

    AssertLog log;
    // With a closed chain on either side, appending fails an assertion and returns the left chain
    // unchanged, which gives the same text twice.
    EXPECT_EQ(first.Append(k_Square), first);
    EXPECT_EQ(k_Square.Append(first), k_Square);
    EXPECT_EQ(log.Take(), Texts(2, "!\"Cannot append to closed polyarc!\""));
}

TEST(PolyArc, ComparesEdgesAndOrdersChains) {
    const PolyArc open(k_Open, GetEdges_F(k_Square)), moved = k_Square.GetMoved({1e-7, 0});
    // Equality looks at the edges alone, so an open chain equals a closed one with the same edges.
    // The order below does tell them apart and puts the open one first, which means that neither
    // chain being less is not the same as being equal.
    EXPECT_EQ(open, k_Square);
    // Fewer edges come first, whatever the coordinates: the chain at (9, 9) has two and precedes
    // the square. Among chains with the same number of edges, open precedes closed, then the
    // coordinates decide.
    const PolyArc inOrder[] = {PolyArc(k_Closed), PolyArc(k_Closed, Points{{9, 9}, {8, 8}}), open, k_Square, moved,
                               MakeStar_F(5, 1)};
    // The elements of an array have rising addresses, so comparing addresses gives the expected
    // order. Each chain also meets itself and must not be less.
    for (const PolyArc& one : inOrder)
        for (const PolyArc& other : inOrder) EXPECT_EQ(one < other, &one < &other);
    EXPECT_TRUE(k_Square.IsEqualTo(moved, 1e-6));
    EXPECT_FALSE(k_Square.IsEqualTo(moved, 1e-8));
}

TEST(PolyArc, MeasuresAreaAndSense) {
    const double pi = k_Degree_180.ToDouble();
    const struct {
        PolyArc chain;
        double area, length;
    } cases[] = {
        {k_Square, 1, 4},
        {k_Square.GetReversed(), -1, 4},
        {k_Disc, pi, 2 * pi},
        {k_Disc.GetReversed(), -pi, 2 * pi},
        {PolyArc(k_Closed, Arcs{Arc({-1, 0}, {1, 0}, -1), Arc({1, 0}, {-1, 0}, -1)}), pi, 2 * pi},
        {PolyArc(k_Closed, Arc({5, 5}, {7, 8}, 0.3)), 0, 2 * Arc({5, 5}, {7, 8}, 0.3).GetLength().ToDouble()},
        // Computed as a sector less a triangle, this area would have an error of 1e-6.
        {PolyArc(k_Closed, Arcs{Arc({0, 0}, {1, 0}, -1e-11), Arc({1, 0}, {0, 0})}), 2e-11 / 3, 2},
    };
    for (const auto& [chain, area, length] : cases) {
        // The tolerance is relative, with 1e-24 on top for chains whose area is 0. The thin bow
        // has a height of 1e-11 over a chord of 1 and an area of two thirds of that, about
        // 6.7e-12.
        EXPECT_NEAR(chain.GetSignedArea().ToDouble(), area, 1e-14 * std::abs(area) + 1e-24);
        EXPECT_EQ(chain.GetSense(), area > 0 ? k_CCW : area < 0 ? k_CW : k_NoTurn);
        EXPECT_NEAR(chain.GetLength().ToDouble(), length, 1e-14 * length);
    }
}

TEST(PolyArc, WindsRoundPointsLikeItsApproximation) {
    std::mt19937 random(2);
    std::uniform_real_distribution<double> place(-3, 3);
    for (const int count : {3, 8, 60, 700}) {
        const PolyArc chain = MakeStar_F(count, unsigned(count));
        // A polygon that strays from the chain by 1e-4 at most. Its winding number is then summed
        // edge by edge, without the search that the chain itself may use.
        const PolyArc fine = Close_F(chain.GetApproximationPointsByError(1e-4, false, 1000000));
        for (int i = 0; i < 300; ++i) {  // so often that the long chain builds its search index
            const Point p{place(random), place(random)};
            // Nearer than twice the error of the polygon, a point may lie on different sides of
            // the chain and of its approximation.
            if (chain.GetNearestEdge(p)->GetDistance(p) < 2e-4) continue;
            int expected = 0;
            for (const Arc& edge : fine.GetEdges()) expected += edge.GetWinding(p);
            EXPECT_EQ(chain.GetWinding(p), expected);
        }
    }
    // Counts the quadrants round the point that the chain passes through, so one counterclockwise
    // turn gives 4.
    EXPECT_EQ(k_Square.GetQuadrants({0.5, 0.5}, 0).m_Value, 4);
    // The point is 1e-9 from the lower side and the accuracy is 1e-6. That is too close to tell
    // the side, so the call reports no success.
    EXPECT_FALSE(k_Square.GetQuadrants({0.5, 1e-9}, 1e-6).m_Success);
    EXPECT_FALSE(k_Square.GetQuadrants({7, 1}, 0).m_Success);  // level with a vertex
    // The first edge goes from the fourth quadrant into the first, the second stays there. The arc
    // in the next check passes from the third through the fourth into the first, which makes 2.
    EXPECT_EQ(PolyArc(k_Open, Points{{1, -1}, {1, 1}, {2, 2}}).GetQuadrants({0, 0}, 0).m_Value, 1);
    EXPECT_EQ(PolyArc(k_Open, MakeArc_G({{-1, -1}, {1, 1}}, k_CCW, {0, 0})).GetQuadrants({0, 0}, 0).m_Value, 2);
}

TEST(PolyArc, FindsTheNearestEdge) {
    std::mt19937 random(3);
    std::uniform_real_distribution<double> place(-4, 4);
    const PolyArc chain = MakeStar_F(50, 9);
    for (int i = 0; i < 200; ++i) {
        const Point p{place(random), place(random)};
        const auto isNearer = [p](const Arc& one, const Arc& other) {
            return one.GetDistance(p) < other.GetDistance(p);
        };
        // min_element returns the first of equal minima, so the chain has to settle ties in the
        // same way for the positions to agree.
        const auto nearest = std::ranges::min_element(chain.GetEdges(), isNearer);
        EXPECT_EQ(chain.GetNearestEdge(p).GetPosition(), size_t(nearest - chain.GetEdges().begin()));
        EXPECT_EQ(chain.GetNearestPoint(p).GetDistance(p), nearest->GetDistance(p));
    }
    // All four sides are 0.5 from the centre. The edge chosen is the bottom one, while the point
    // chosen in the next check is on the left side, so in a tie the nearest point need not lie on
    // the nearest edge.
    EXPECT_EQ(k_Square.GetNearestEdge({0.5, 0.5}).GetPosition(), 0u);  // the first of equally near edges
    EXPECT_EQ(k_Square.GetNearestPoint({0.5, 0.5}), Point(0, 0.5));    // the leftmost of equally near points
    EXPECT_EQ(PolyArc().GetNearestEdge({}), PolyArc().end());
}

TEST(PolyArc, RecognisesCirclesAndPoints) {
    // The height of a quarter of the unit circle is 1 - cos 45 degrees, about 0.29, and the
    // negative sign makes it run counterclockwise.
    const Arcs quarters = {Arc({1, 0}, {0, 1}, std::sqrt(0.5) - 1), Arc({0, 1}, {-1, 0}, std::sqrt(0.5) - 1),
                           Arc({-1, 0}, {0, -1}, std::sqrt(0.5) - 1), Arc({0, -1}, {1, 0}, std::sqrt(0.5) - 1)};
    Circumference circle;
    EXPECT_TRUE(PolyArc(k_Closed, quarters).IsCircumference(1e-12, &circle));
    EXPECT_NEAR(circle.m_Radius.ToDouble(), 1, 1e-12);
    Arcs bent = quarters;
    // Same ends and same radius, but the bow points inwards, so its centre is (-1, -1) and the
    // chain is no circle.
    bent[2] = Arc({-1, 0}, {0, -1}, 1 - std::sqrt(0.5));
    const PolyArc others[] = {PolyArc(k_Closed, bent), PolyArc(k_Open, Arcs(quarters.begin(), quarters.end() - 1)),
                              k_Square, PolyArc()};
    for (const PolyArc& chain : others) EXPECT_FALSE(chain.IsCircumference(1e-12));
    EXPECT_TRUE(k_Disc.IsCircumference(0));

    Point center;
    // The square has sides of 1 and passes with 1 but not with 0.9. The corners are 0.71 from the
    // centre and the diagonal is 1.41, so neither of those is the measure.
    EXPECT_TRUE(k_Square.IsPoint(1, &center));
    EXPECT_EQ(center, Point(0.5, 0.5));
    EXPECT_FALSE(k_Square.IsPoint(0.9) || PolyArc().IsPoint(1));
}

TEST(PolyArc, TellsWhereItMeetsItself) {
    const Point a(0, 0), b(2, 0), c(2, 2), d(0, 2);
    const Arc around({5, 0}, {5, 0}, -2);
    const struct {
        PolyArc chain;
        size_t meetings;
        bool isGoodContour;
    } cases[] = {
        {Close_F({a, b, c, d}), 0, true},
        {Close_F({a, d, c, b}), 0, false},                         // clockwise
        {Close_F({a, c, b, d}), 1, false},                         // a figure eight
        {Close_F({a, b, c, {1, 1}, {3, 1}, d}), 3, false},         // overlaps itself
        {Close_F({a, b, c, {1, 0}, d}), 2, true},                  // touches itself with a vertex
        {Close_F({a, b, {2, 1}, {3, 1}, {2, 1}, c, d}), 4, true},  // with a spike
        {PolyArc(k_Closed, Segment(a, b)), 1, true},               // out and back
        {PolyArc(k_Open, Points{a, b, c, a}), 1, false},           // ends where it starts
        {PolyArc(k_Closed, Arcs{around}), 0, true},
        {PolyArc(k_Closed, Arcs{around, around}), 1, false},
        {Close_F({a, b, c, c + Vector(1e-12, 0), d}), 1, true},  // with an edge shorter than the accuracy
    };
    for (const auto& [chain, meetings, isGoodContour] : cases) {
        const std::vector<PolyArcIntersection> found = chain.GetSelfIntersections(1e-9);
        EXPECT_EQ(found.size(), meetings);
        // Each meeting is reported once, with the earlier edge first.
        for (const PolyArcIntersection& meeting : found) EXPECT_LT(meeting.first, meeting.second);
        EXPECT_EQ(IsGoodPolygonContour_G(chain, 1e-9), isGoodContour);
    }
    // A plain crossing is given as an arc of no length at the common point.
    EXPECT_EQ(cases[2].chain.GetSelfIntersections(1e-9)[0].m_Arc, Arc({1, 1}, {1, 1}));
    // These numbers are rows of the table above and must follow when a row is added or moved. Rows
    // 6, 7 and 10 do have a meeting, but one between an edge and its way back, at the joint ends,
    // or beside a tiny edge does not count as crossing itself. Rows 4 and 5 count as
    // self-intersecting and are still good contours.
    for (const int simple : {0, 1, 6, 7, 8, 10}) EXPECT_FALSE(cases[simple].chain.IsSelfIntersecting(1e-9)) << simple;
    for (const int crossing : {2, 3, 4, 5, 9}) EXPECT_TRUE(cases[crossing].chain.IsSelfIntersecting(1e-9)) << crossing;
    EXPECT_TRUE(IsGoodPolygonContour_G(MakeStar_F(21, 1), 1e-9));  // too long to be examined
}

TEST(PolyArc, GivesPointsWithinABudget) {
    // With `true` the list ends with the last point, which for a closed chain repeats the first,
    // hence five points for four corners.
    EXPECT_EQ(k_Square.GetApproximationPoints(k_Degree_90, true, 10).size(), 5u);
    EXPECT_EQ(k_Square.GetApproximationPoints(k_Degree_90, false, 10).size(), 4u);
    const PolyArc quarter(k_Open, Arc({1, 0}, {0, 1}, std::sqrt(0.5) - 1));
    // A quarter circle in steps of 30 degrees has three steps and four points. A limit of 3 is
    // enough, so the limit counts steps and not points. With 2 the call throws and does not fall
    // back to something coarser.
    EXPECT_EQ(quarter.GetApproximationPoints({k_Degrees, 30}, true, 3).size(), 4u);
    EXPECT_THROW(quarter.GetApproximationPoints({k_Degrees, 30}, true, 2), Exception);
    EXPECT_THROW(k_Square.GetApproximationPointsByError(1, true, -1), Exception);
}

TEST(PolyArc, CutsOutSubChains) {
    EXPECT_LT(PolyArc::Iterator(), k_Square.begin());  // an iterator of no chain comes first
    const PolyArc::Iterator second = k_Square.begin().GetNext();
    // The edge at the second iterator is left out: the range runs from the second edge up to but
    // not including the last, which makes two edges.
    EXPECT_EQ(GetEdges_F(k_Square.GetSubChain(second, k_Square.GetLastIterator())),
              (Arcs{Arc({1, 0}, {1, 1}), Arc({1, 1}, {0, 1})}));
    // Even the full range of a closed chain comes back open.
    EXPECT_EQ(k_Square.GetSubChain(k_Square.begin(), k_Square.end()).GetOpenClosed(), k_Open);
}

TEST(PolyArc, FollowsEllipses) {
    // The long half axis is 4 upwards and the other is half of that, which gives the box from (-1,
    // -2) to (3, 6) and the area of 8 times pi. The range from 0.0005 on to 0 is almost a full
    // turn and is closed to a whole ellipse. The same two angles the other way round, near the end
    // of this test, span next to nothing and are refused.
    const PolyArc whole = PolyArc::CreateEllipse({1, 2}, {0, 4}, 0.5, Angle(0.0005), Angle(0), 0.01);
    EXPECT_EQ(whole.GetOpenClosed(), k_Closed);
    EXPECT_EQ(whole.GetBBox(), Box(-1, -2, 3, 6));
    EXPECT_NEAR(whole.GetSignedArea().ToDouble(), 8 * k_Degree_180.ToDouble(), 0.2);
    // Half of a tall ellipse and half of a flat one. Their errors do not shrink evenly.
    for (const double ratio : {3.0, 0.1}) {
        const PolyArc half = PolyArc::CreateEllipse({}, {1, 0}, ratio, Angle(0), k_Degree_180, 0);
        EXPECT_GT(half.GetNumEdges(), 4);
        // Dividing y by the ratio turns the ellipse into the unit circle, so each vertex must have
        // distance 1 from the origin there.
        for (const Point& p : half.GetVertices()) EXPECT_NEAR(std::hypot(p.m_X, p.m_Y / ratio), 1, 1e-12);
        for (const Arc& edge : half.GetEdges()) {
            const Point m = edge.GetMidPoint();
            const double onUnitCircle = std::hypot(m.m_X, m.m_Y / ratio);
            // Shrinks or stretches the middle of the edge towards the origin until it lies on the
            // ellipse. The edge may miss this point by 0.015 times the smaller half axis, so by
            // 0.015 for the ratio 3 and by 0.0015 for 0.1.
            const Point above = (m.ToVector() * (1 / onUnitCircle)).ToPoint();
            EXPECT_LE(edge.GetDistance(above), Unit(0.015 * std::min(1.0, ratio) * 1.0001));
        }
    }
    AssertLog log;
    EXPECT_TRUE(PolyArc::CreateEllipse({}, {1, 0}, 0, Angle(0), Angle(1), 0).empty());
    EXPECT_TRUE(PolyArc::CreateEllipse({}, {1, 0}, 1, Angle(0), Angle(0.0005), 0).empty());
    EXPECT_EQ(log.Take(), (Texts{"!\"Ellipse has bad form\"", "!\"Ellipse has same start and end params\""}));
}

TEST(PolyArc, ScalesArcsByTwoFactors) {
    const Arc arcs[] = {Arc({1, 0}, {0, 1}, -0.2), Arc({1, 0}, {0, 1}, 0.2),
                        Arc({1, 0}, {0, 2}, 2),    Arc({1, 0}, {1, 0}, -2, {k_Degrees, 70}),
                        Arc({1, 0}, {1, 0}, 2),    Arc({3, 1}, {0, 1})};
    const double factors[][2] = {{2, 3}, {-2, 3}, {2, -0.5}, {-2, -3}, {2, 2}, {-2, 2}, {2, -2}};
    const Point center(0.5, 0.25);
    const Unit accuracy = 1e-3;
    for (const Arc& arc : arcs)
        for (const auto& [x, y] : factors) {
            const PolyArc scaled = arc.Scale(center, x, y, accuracy);
            // The ends have to be exact, without any tolerance, so that scaled neighbours in a
            // chain still meet.
            EXPECT_EQ(scaled.GetFirstVertex(), arc.GetStart().GetScaled(center, x, y));
            EXPECT_EQ(scaled.GetLastVertex(), arc.GetEnd().GetScaled(center, x, y));
            Points along;
            arc.GetApproximationPointsByCount(20, true, along);
            // `last` and `place` are positions on the chain, counted in edges. They must only grow, since the chain
            // runs in the direction of the arc.
            double last = 0;
            for (size_t i = 1; i < 19; ++i) {
                const Point image = along[i].GetScaled(center, x, y);
                const PolyArc::Iterator edge = scaled.GetNearestEdge(image);
                EXPECT_LE(edge->GetDistance(image), accuracy * 1.0001);
                // The whole part is the index of the edge and the fraction is the way along it, so
                // halfway along the third edge is 2.5.
                const double place = double(edge.GetPosition()) + edge->GetRelativeAngle(image, 0);
                EXPECT_GE(place, last - 1e-9);
                last = place;
            }
        }
    EXPECT_EQ(k_Square.GetScaled({0, 0}, 2, 1, 0), Close_F({{0, 0}, {2, 0}, {2, 1}, {0, 1}}));
    AssertLog log;
    // A factor of 0 fails an assertion, but the call still gives a straight segment between the
    // images of the two ends.
    EXPECT_EQ(arcs[0].Scale({0, 0}, 0, 1, 0), PolyArc(k_Open, Segment({0, 0}, {0, 1})));
    EXPECT_EQ(log.Take(), Texts{"x_scale != 0.0 && y_scale != 0.0"});
}

TEST(PolyArc, SnapsVerticesWithTheirNeighbours) {
    bool found = false;
    // The corner at (1, 1) is 0.01 away and moves. The edges on both sides of it move with it, so
    // the chain stays connected.
    const PolyArc snapped = k_Square.SnapVertexToPoint({1.01, 1}, 0.1, &found);
    EXPECT_TRUE(found);
    EXPECT_EQ(snapped, Close_F({{0, 0}, {1, 0}, {1.01, 1}, {0, 1}}));
    // A vertex that already lies on the point counts as found, and the chain keeps its store
    // because nothing moved.
    EXPECT_EQ(k_Square.SnapVertexToPoint({1, 1}, 0.1, &found).GetStore(), k_Square.GetStore());  // found, not moved
    EXPECT_TRUE(found);
    EXPECT_EQ(k_Square.SnapVertexToPoint({5, 1}, 0.1, &found), k_Square);
    EXPECT_FALSE(found);

    const Arc beside({9, 9}, {0, 1.05});  // only its end is near
    EXPECT_EQ(k_Square.SnapToArcEnds(beside, 0.1, &found).GetVertices()[3], Point(0, 1.05));
    EXPECT_TRUE(found);
    EXPECT_EQ(k_Square.SnapToArcs(Arcs(20, beside), 0.1).GetVertices()[3], Point(0, 1.05));
    const Arc steps[] = {Arc({1.06, 1}, {1.12, 1}), Arc({1.12, 1}, {1.18, 1})};  // each within reach of the one before
    // The corner goes to the nearest end, 0.06 away, and stops there. Snapping again from the new
    // place would carry it on to 1.12 and then 1.18, well beyond the reach of 0.1.
    EXPECT_EQ(k_Square.SnapToArcs(steps, 0.1).GetVertices()[2], Point(1.06, 1));
    EXPECT_EQ(k_Square.SnapToArcs({}, 0.1, &found).GetStore(), k_Square.GetStore());
    EXPECT_FALSE(found);

    // A circle moves as a whole.
    const Arc moved = k_Disc.SnapVertexToPoint({-1.5, 0}, 1).GetEdges()[0];
    EXPECT_TRUE(moved.IsFullCircle());
    // The start moves by 0.5 and the radius stays 1, so the circle was shifted and not stretched.
    EXPECT_EQ(moved.GetRadius(), Unit(1));
}

TEST(PolyArc, MergesEdgesThatRunAlongEachOther) {
    // The third edge runs back along the first, the second and fourth follow it.
    const Point a(0, 0), b(3, 0);
    // The way out and the way back are 0.02 apart, which is within 0.1 but not within 0.001.
    const PolyArc chain = Close_F({a, b, b + Vector(0.01, 0.02), a + Vector(0, 0.02), {1, 2}, {-1, 2}});
    const SuccessValue_T<PolyArc> merged = chain.MergeCoincidentEdges(0.1);
    EXPECT_TRUE(merged.m_Success);
    // The vertices near `b` and `a` are pulled onto them. The number of edges stays six: the short
    // edge between the two runs shrinks to a point at `b` and is not removed.
    EXPECT_EQ(GetEdges_F(merged.m_Value),
              (Arcs{Arc(a, b), Arc(b, b), Arc(b, a), Arc(a, {1, 2}), Arc({1, 2}, {-1, 2}), Arc({-1, 2}, a)}));
    EXPECT_FALSE(chain.MergeCoincidentEdges(0.001).m_Success);
    EXPECT_FALSE(PolyArc().MergeCoincidentEdges(1).m_Success);
}

TEST(PolyArc, TravelsInBlocks) {
    // Holds a bow, a full circle and a straight edge, so each kind has to survive writing and
    // reading.
    const PolyArc chain(k_Closed, Arcs{Arc({0, 0}, {1, 0}, 0.25), Arc({1, 0}, {1, 0}, -3), Arc({1, 0}, {0, 0})});
    io::CBlock block(L"chain");
    chain.WriteToBlock(block);
    // Goes into the same block as the chain written before it, so both forms must be able to stand
    // side by side. The name is found again in capitals.
    chain.WriteToNamedBlock(block, L"inner");
    PolyArc read, named;
    EXPECT_EQ(read.ReadFromBlock(block), io::kReadOk);
    EXPECT_EQ(named.ReadFromNamedBlock(block, L"INNER"), io::kReadOk);
    EXPECT_EQ(read, chain);
    EXPECT_EQ(named, chain);
    // Needs its own check, because comparing chains ignores whether they are open or closed.
    EXPECT_EQ(read.GetOpenClosed(), k_Closed);
    EXPECT_EQ(read.ReadFromNamedBlock(block, L"other"), io::kReadMissing);

    // Four ways to be unreadable: no edges, no closed flag, a valid arc in a block of an
    // unexpected name, and an edge block without content. Each gives a bad read, whereas a name
    // that is not there gives a missing one.
    io::CBlock withoutEdges(L"x"), withoutClosed(L"x"), strange(L"x"), damaged(L"x");
    withoutEdges.Add(L"closed", true);
    withoutClosed.AddBlock(L"edges");
    strange.Add(L"closed", true);
    chain.GetEdges()[0].WriteToBlock(strange.AddBlock(L"edges").AddBlock(L"arc"));
    damaged.Add(L"closed", true);
    damaged.AddBlock(L"edges").AddBlock(L"EDGE");
    for (const io::CBlock& bad : {withoutEdges, withoutClosed, strange, damaged}) {
        EXPECT_EQ(read.ReadFromBlock(bad), io::kReadBad);
        // A failed read must leave the chain as it was, so new contents may not be stored before
        // all of them have been read.
        EXPECT_EQ(read, chain);
    }
}

}  // namespace geom
