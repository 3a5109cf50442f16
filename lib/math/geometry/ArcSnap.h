#pragma once

#include <utility>
#include <vector>

#include "math/geometry/Arc.h"

namespace geom {

// Arcs from different computations meet only nearly. These functions turn ends within the accuracy of each other into
// one point, and arcs that run along each other into one arc, so that exact comparisons succeed afterwards. `changed`
// tells whether that made a difference.

// Within a list: close ends move to the middle between them. Arcs that run along each other over the same chord take
// the height of the first one.
std::vector<Arc> SnapArcs_G(const std::vector<Arc>& arcs, Unit accuracy, bool* changed = nullptr);
// Between two lists: the ends of both move, and `arcs` take their heights from `others`.
void SnapArcSets_G(std::vector<Arc>& arcs, std::vector<Arc>& others, Unit accuracy, bool* changed = nullptr);
// Snaps arcs onto a list that stays as it is. `SnapArcEndsToPoints_G` snaps only the ends, onto points, and
// `SnapHeightsToArcs_G` only the heights.
std::vector<Arc> SnapArcsToArcs_G(const std::vector<Arc>& arcs, const std::vector<Arc>& reference, Unit accuracy,
                                  bool* changed = nullptr);
std::vector<Arc> SnapArcEndsToPoints_G(const std::vector<Arc>& arcs, const std::vector<Point>& points, Unit accuracy,
                                       bool* changed = nullptr);
std::vector<Arc> SnapHeightsToArcs_G(const std::vector<Arc>& arcs, const std::vector<Arc>& reference, Unit accuracy,
                                     bool* changed = nullptr);

// Ends of the second arc that lie within the accuracy of an end of the first arc move onto that end.
std::pair<Arc, Arc> SnapArcPairEnds_G(const std::pair<Arc, Arc>& arcs, Unit accuracy);

}  // namespace geom
