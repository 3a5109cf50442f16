/*
 * Divides a set of boxes into two groups of indices. Split tries each division of up to five
 * members and takes the best; a larger set, or one where no division meets the minimum, is sorted
 * along one axis and dealt out from both ends. ChooseAxis picks that axis by the gap between the
 * two boxes that PickSeeds finds least suited to share a group. Nothing is kept between calls.
 */
#include "math/geometry/RTree/RTSplit.h"

#include <algorithm>
#include <numeric>

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/RTree/source/RTSplit"};

static Area GetArea_F(const Box& box) { return box.IsEmpty() ? k_NullArea : box.GetArea(); }

RTSplit::Groups RTSplit::Split(std::span<const Box> boxes, size_t minimum, Unit tolerance) {
    constexpr size_t k_FewMembers = 5;
    Groups groups;
    if (!Assert(boxes.size() >= 2, "n >= 2")) return groups;
    // Three members with a minimum of 2 allow no division. The groups are then still empty, and
    // the dealing below takes over without looking at the minimum.
    if (boxes.size() <= k_FewMembers && SplitExhaustive(boxes, minimum, groups)) return groups;

    const Range range = ChooseAxis(boxes, tolerance);
    std::vector<size_t> row(boxes.size());
    std::iota(row.begin(), row.end(), 0);
    // The index decides between equal minima, because std::sort may leave equal members in any
    // order.
    std::sort(row.begin(), row.end(), [&](size_t a, size_t b) {
        return std::pair((boxes[a].*range)().GetMin(), a) < std::pair((boxes[b].*range)().GetMin(), b);
    });
    Box first, second;
    for (size_t i = 0; i < row.size() / 2; ++i) {
        groups.first.push_back(row[i]);
        groups.second.push_back(row[row.size() - 1 - i]);
        first |= boxes[groups.first.back()];
        second |= boxes[groups.second.back()];
    }
    if (row.size() % 2 == 1) {
        const size_t middle = row[row.size() / 2];
        // Unit squares at 0, 9 and 5 leave the one at 5 over. It would add 5 to the area of the
        // first group but 4 to the second, so it joins the second, which also wins ties.
        const auto getGrowth = [&](const Box& box) { return GetArea_F(box | boxes[middle]) - GetArea_F(box); };
        (getGrowth(second) <= getGrowth(first) ? groups.second : groups.first).push_back(middle);
    }
    return groups;
}

bool RTSplit::SplitExhaustive(std::span<const Box> boxes, size_t minimum, Groups& groups) {
    const size_t count = boxes.size();
    if (count == 0 || !Assert(count <= 8, "n <= 8")) return false;
    // A set bit puts a member into the first group. The last one can stay in the second, since groups have no order.
    unsigned best = 0;
    std::pair<Area, Unit> bestCost;
    // Five members give masks 1 to 15. Starting at 1 keeps the first group filled and leaves 0
    // free to mean that nothing was found.
    for (unsigned mask = 1; mask < 1u << (count - 1); ++mask) {
        const auto inFirst = static_cast<size_t>(std::popcount(mask));
        if (inFirst < minimum || count - inFirst < minimum) continue;
        Box first, second;
        for (size_t i = 0; i < count; ++i) (mask >> i & 1 ? first : second) |= boxes[i];
        const auto getSize = [](const Box& b) {
            return b.IsEmpty() ? k_NullUnit : b.GetMaxDimension() + b.GetMinSize();
        };
        // Overlap counts first; the sizes decide only between equal overlaps.
        const std::pair cost(GetArea_F(first & second), getSize(first) + getSize(second));
        // On a tie the earlier mask stays: five equal boxes with a minimum of 2 end with mask 3,
        // members 0 and 1.
        if (best != 0 && !(cost < bestCost)) continue;
        best = mask;
        bestCost = cost;
    }
    if (best == 0) return false;
    for (size_t i = 0; i < count; ++i) (best >> i & 1 ? groups.first : groups.second).push_back(i);
    return true;
}

std::pair<size_t, size_t> RTSplit::PickSeeds(std::span<const Box> boxes) {
    // These stay if no pair wastes area, as with equal boxes.
    std::pair<size_t, size_t> seeds(0, boxes.size() - 1);
    Area most = 0;
    for (size_t i = 0; i < boxes.size(); ++i)
        for (size_t j = i + 1; j < boxes.size(); ++j) {
            const Area waste = GetArea_F(boxes[i] | boxes[j]) - GetArea_F(boxes[i]) - GetArea_F(boxes[j]);
            if (waste <= most) continue;
            most = waste;
            seeds = {i, j};
        }
    return seeds;
}

// The axis along which the seeds lie farther apart, in relation to the extent of all members.
RTSplit::Range RTSplit::ChooseAxis(std::span<const Box> boxes, Unit tolerance) {
    const Box all =
        std::accumulate(boxes.begin(), boxes.end(), Box(), [](const Box& a, const Box& b) { return a | b; });
    const double width = all.GetXRange().GetLength(), height = all.GetYRange().GetLength();
    // A flat extent is ruled out before it can become a divisor below.
    if (height < tolerance) return &Box::GetXRange;
    if (width < tolerance) return &Box::GetYRange;
    const auto [a, b] = PickSeeds(boxes);
    const auto getGap = [](const Range_T<double>& p, const Range_T<double>& q) {
        return p.GetMax() < q.GetMin() ? q.GetMin() - p.GetMax() : p.GetMin() - q.GetMax();
    };
    // For unit squares at 0 and 9 in a row this is 8 / 10, against -1 / 1 in y, so x wins.
    const double apartInX = getGap(boxes[a].GetXRange(), boxes[b].GetXRange()) / width;
    const double apartInY = getGap(boxes[a].GetYRange(), boxes[b].GetYRange()) / height;
    return apartInX > apartInY ? &Box::GetXRange : &Box::GetYRange;
}

}  // namespace geom
