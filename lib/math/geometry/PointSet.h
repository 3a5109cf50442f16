#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "containers/RangeAvlTree.h"
#include "math/geometry/Arc.h"
#include "math/geometry/Box.h"

namespace geom {

// Lists of points

template <class T>
void SortUnique_T(std::vector<T>& items) {
    std::sort(items.begin(), items.end());
    items.erase(std::unique(items.begin(), items.end()), items.end());
}

// Makes every point that lies within `distance` of an earlier one a single point with it, halfway between them, until
// no two are that close.
std::vector<Point> MergeClosePoints_G(std::vector<Point> points, Unit distance);

// Points to which close ones can move: the middle of each pair that lies within `distance` of each other, joined with
// the middles already found that are as close. Those without a neighbour have none. The pairs are two points of one
// list, or one of each.
std::vector<Point> GetClosePointClusters_G(const std::vector<Point>& points, Unit distance);
std::vector<Point> GetClosePointClustersBetween_G(const std::vector<Point>& points, const std::vector<Point>& others,
                                                  Unit distance);

// A point of each list, nearest to each other; of equally near pairs the first. Null points when a list is empty.
std::pair<Point, Point> GetClosestPair_G(const std::vector<Point>& points, const std::vector<Point>& others);

// Trees, for points and edges that come and go between searches

// In an order that makes searches about ten times as fast as after so many `InsertNear`.
PointTree MakePointTree_G(const std::vector<Point>& points);
EdgeTree MakeEdgeTree_G(const std::vector<Arc>& arcs);

// Calls visit(item) in order for the items that are no farther than `bound` from `box`, and for some others. `visit`
// may lower the bound; below 0 it ends the walk.
template <class T, class F>
void ForEachWithin_T(const RangeAvlTree<T, IteratorFilter>& tree, const Box& box, const Unit& bound, F visit) {
    const auto getReach = [&] {
        const Box reach = box.GetExpanded(bound);
        return reach.GetExpanded(reach.GetEpsilon());  // rounding loses nothing
    };
    if (box.IsEmpty() || bound < k_NullUnit) return;
    auto i = tree.begin({base::k_SkipOutside, getReach()});
    while (!i.IsAtEnd()) {
        const Unit before = bound;
        visit(*i);
        if (bound < k_NullUnit) return;
        if (bound < before) i.SetFilterBox(getReach());
        ++i;
    }
}

// These items, and some others.
template <class T>
std::vector<T> GetNearItems_T(const RangeAvlTree<T, IteratorFilter>& tree, const Box& box, Unit distance) {
    std::vector<T> items;
    ForEachWithin_T(tree, box, distance, [&](const T& item) { items.push_back(item); });
    return items;
}

// The first arc that has an end within `distance` of a point, or the end.
EdgeTree::Iterator FindArcWithEndPoint_G(const EdgeTree& arcs, const Point& p, Unit distance);

}  // namespace geom
