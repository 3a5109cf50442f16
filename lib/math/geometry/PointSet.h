#pragma once

#include <algorithm>
#include <vector>

#include "containers/RangeAvlTree.h"
#include "math/geometry/Arc.h"
#include "math/geometry/Box.h"

namespace geom {

template <class T>
void SortUnique_T(std::vector<T>& items) {
    std::sort(items.begin(), items.end());
    items.erase(std::unique(items.begin(), items.end()), items.end());
}

// Makes every point that lies within `distance` of an earlier one a single point with it, halfway between them, until
// no two are that close.
std::vector<Point> MergeClosePoints_G(std::vector<Point> points, Unit distance);

}  // namespace geom
