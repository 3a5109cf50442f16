/*
 * Checks a changing point tree against plain vectors. Points are inserted, erased and replaced at
 * random; now and then the whole tree is copied to a vector, filtered by hand, and compared with
 * what the tree's own filtered iteration gives, forwards and backwards. Order counts in these
 * comparisons. The seeds are fixed, so a run can be repeated.
 */
#include "math/geometry/PointSet.h"

#include <gtest/gtest.h>

#include <random>

#include "math/geometry/test/Print.h"

namespace geom {
namespace {

std::vector<Point> MakePoints_F(size_t count, int size, unsigned seed) {
    std::mt19937 random(seed);
    std::uniform_int_distribution<int> place(0, size);
    std::vector<Point> points;
    for (size_t i = 0; i < count; ++i) {
        // Drawn in a statement of its own, because C++ doesn't fix the order in which function
        // arguments are evaluated.
        const double x = place(random);
        points.emplace_back(x, place(random));
    }
    return points;
}

std::vector<Point> GetValues_F(const PointTree& tree) { return {tree.begin(), tree.end()}; }

Box GetBBox_F(const std::vector<Point>& points) {
    Box box;
    for (const Point& p : points) box |= p;
    return box;
}

TEST(RangeAvlTree, SearchesWhileItChanges) {
    const std::vector<Point> points = MakePoints_F(2000, 100, 1);
    std::mt19937 random(2);
    const auto pick = [&random](int count) { return std::uniform_int_distribution<int>(0, count - 1)(random); };
    PointTree tree;
    EXPECT_TRUE(tree.GetBBox().IsEmpty() && tree.begin({base::k_SkipOutside, k_BigBox}) == tree.end());
    for (const Point& p : points) {
        EXPECT_EQ(*tree.InsertNear(p), p);
        if (pick(3) == 0) tree.Erase(tree.begin() + pick(tree.GetCount()));
        if (pick(3) == 0) tree.Replace(tree.begin() + pick(tree.GetCount()), points[static_cast<size_t>(pick(2000))]);
        if (pick(20) != 0) continue;

        const std::vector<Point> all = GetValues_F(tree);
        ASSERT_EQ(tree.GetBBox(), GetBBox_F(all));
        const Box near = p.GetBBox().GetExpanded(pick(10));
        for (const int mode : {base::k_SkipNone, base::k_SkipOutside, base::k_SkipInside}) {
            const auto isWanted = [&](const Point& q) {
                return mode == base::k_SkipNone || near.IntersectsWith(q) == (mode == base::k_SkipOutside);
            };
            std::vector<Point> expected, found, back;
            std::ranges::copy_if(all, std::back_inserter(expected), isWanted);
            // The iterator may still stop at unwanted points, so both loops filter again. What
            // they check is that no wanted point is skipped.
            PointTree::Iterator i = tree.begin({mode, near});
            for (; i != tree.end(); ++i)
                if (isWanted(*i)) found.push_back(*i);
            ASSERT_EQ(found, expected);
            // A step back from the first point gives `end()` again, which stops this loop.
            for (--i; i != tree.end(); --i)
                if (isWanted(*i)) back.insert(back.begin(), *i);
            ASSERT_EQ(back, expected);
        }
    }
    const PointTree built(points);
    EXPECT_EQ(GetValues_F(built), points);
    EXPECT_EQ(built.GetBBox(), GetBBox_F(points));
}

}  // namespace
}  // namespace geom
