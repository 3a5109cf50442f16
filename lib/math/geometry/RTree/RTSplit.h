#pragma once

#include <span>
#include <utility>
#include <vector>

#include "math/geometry/Box.h"

namespace geom {

// Parts the members of a node that has become too full into two groups, whose boxes should overlap little.
class RTSplit {
public:
    using Groups = std::pair<std::vector<size_t>, std::vector<size_t>>;  // the numbers of the members

    // With few members this gives the best of all divisions. With many, or when no division leaves `minimum` in each
    // group, the members are sorted along an axis: one end of the row becomes the first group, the other end the
    // second. An axis along which all members together are shorter than the tolerance is avoided.
    static Groups Split(std::span<const Box> boxes, size_t minimum, Unit tolerance);
    // Takes at most 8 members. False when no division leaves `minimum` in each group.
    static bool SplitExhaustive(std::span<const Box> boxes, size_t minimum, Groups& groups);
    // The two members whose common box wastes most area.
    static std::pair<size_t, size_t> PickSeeds(std::span<const Box> boxes);

private:
    using Range = Range_T<double> (Box::*)() const;  // gets the extent of a box along one axis
    static Range ChooseAxis(std::span<const Box> boxes, Unit tolerance);
};

}  // namespace geom
