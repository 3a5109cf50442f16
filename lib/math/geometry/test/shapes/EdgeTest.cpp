/*
 * Checks the winding that an edge adds for points just beside it, by summing over a closed ring,
 * and the zone in which points count as beside or near it.
 */
#include "math/geometry/detail/Edge.h"

#include <gtest/gtest.h>

namespace geom {
namespace {

TEST(Edge, WindsBesideItself) {
    // A flag with level, upright and slanting edges, one bent outwards and one inwards.
    const std::vector<Arc> ring = {Arc({0, 0}, {4, 0}, -1), Arc({4, 0}, {4, 4}), Arc({4, 4}, {2, 6}),
                                   Arc({2, 6}, {1, 6}),     Arc({1, 6}, {0, 6}), Arc({0, 6}, {0, 0}, 1)};
    for (size_t i = 0; i < ring.size(); ++i) {
        int others = 0;
        for (size_t j = 0; j < ring.size(); ++j)
            if (j != i) others += ring[j].GetWinding(ring[i].GetMidPoint());
        // The ring runs counter-clockwise, so with false the sum is 1, for the inner side on its
        // left, and with true 0, for the outer.
        EXPECT_EQ(others + Edge(ring[i]).GetWindingBeside(ring[i].GetMidPoint(), false), 1) << i;
        EXPECT_EQ(others + Edge(ring[i]).GetWindingBeside(ring[i].GetMidPoint(), true), 0) << i;

        // Reversing an edge swaps its sides and the sign of its winding.
        const Edge back(ring[i].GetReversed());
        EXPECT_EQ(back.GetWindingBeside(ring[i].GetMidPoint(), true),
                  -Edge(ring[i]).GetWindingBeside(ring[i].GetMidPoint(), false))
            << i;
    }
}

TEST(Edge, TellsWhatLiesBesideIt) {
    // `half` is a half circle of radius 5 through (0, 5). The point (5.5, 0) is near its end but
    // past it, thus not beside.
    const Edge straight(Arc({0, 0}, {4, 0})), half(Arc({-5, 0}, {5, 0}, 5));
    const struct {
        Edge edge;
        Point point;
        bool isBeside, isNear;
    } cases[] = {
        {straight, {2, 0.5}, true, true},     {straight, {2, 0.6}, false, false},    {straight, {0, 0.5}, false, true},
        {straight, {-0.3, 0.4}, false, true}, {straight, {-0.4, 0.4}, false, false}, {half, {0, 4.5}, true, true},
        {half, {3, 4.5}, true, true},         {half, {0, -5}, false, false},         {half, {5.5, 0}, false, true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.edge.IsBeside(c.point, 0.5), c.isBeside) << c.point.m_X << ' ' << c.point.m_Y;
        EXPECT_EQ(c.edge.IsNear(c.point, 0.5), c.isNear) << c.point.m_X << ' ' << c.point.m_Y;
    }
}

}  // namespace
}  // namespace geom
