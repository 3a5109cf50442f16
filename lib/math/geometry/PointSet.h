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

// Replaces two points within `distance` of each other by the point halfway between them, until no two points are that
// close.
std::vector<Point> MergeClosePoints_G(std::vector<Point> points, Unit distance);

// Places to which close points can move: the middle of each pair of points within `distance` of each other. When
// earlier middles lie within `distance` of a new one, they move halfway towards it, and the new one isn't added. The
// pairs are two points of one list, or one point of each list.
std::vector<Point> GetClosePointClusters_G(const std::vector<Point>& points, Unit distance);
std::vector<Point> GetClosePointClustersBetween_G(const std::vector<Point>& points, const std::vector<Point>& others,
                                                  Unit distance);

// The two points, one of each list, that are nearest to each other. Among equally near pairs it is the first. When a
// list is empty, both points are (0, 0).
std::pair<Point, Point> GetClosestPair_G(const std::vector<Point>& points, const std::vector<Point>& others);

// Trees, for points and edges that come and go between searches

// Searches in these trees are about ten times as fast as in a tree filled by `InsertNear`.
PointTree MakePointTree_G(const std::vector<Point>& points);
EdgeTree MakeEdgeTree_G(const std::vector<Arc>& arcs);

// Calls visit(item) in order for the items that are no farther than `bound` from `box`, and for some others. `visit`
// may lower the bound; below 0 it ends the walk.
template <class T, class F>
void ForEachWithin_T(const RangeAvlTree<T, IteratorFilter>& tree, const Box& box, const Unit& bound, F visit) {
    const auto getReach = [&] {
        const Box reach = box.GetExpanded(bound);
        return reach.GetExpanded(reach.GetEpsilon());  // so that rounding loses no item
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

// The items that `ForEachWithin_T` visits, so some may be farther away.
template <class T>
std::vector<T> GetNearItems_T(const RangeAvlTree<T, IteratorFilter>& tree, const Box& box, Unit distance) {
    std::vector<T> items;
    ForEachWithin_T(tree, box, distance, [&](const T& item) { items.push_back(item); });
    return items;
}

// The first arc that starts or ends within `distance` of `p`, or the end of the tree.
EdgeTree::Iterator FindArcWithEndPoint_G(const EdgeTree& arcs, const Point& p, Unit distance);

}  // namespace geom
