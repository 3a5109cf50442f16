/*
 * Keeps pairs of non-negative indexes in one vector that is sorted by the first index and holds
 * each first index once. Looking up forward is therefore a binary search, while looking up
 * backward scans the pairs, since several of them may share a second index. Inserting relies on
 * the same order, so reading from a block, which only appends, has to sort and remove duplicates
 * before it returns.
 */
#include "plinth/TwoWayIndexMap.h"

#include <algorithm>
#include <limits>

namespace base {
namespace {
using Mapping = std::pair<int, int>;

// The largest int is refused, so that "largest index + 1" still fits into an int.
bool IsIndex(int index) { return index >= 0 && index < std::numeric_limits<int>::max(); }
}  // namespace

void TwoWayIndexMap::AddMappingFromTo(int from, int to) {
    if (!IsIndex(from) || !IsIndex(to)) return;
    const auto place = std::ranges::lower_bound(m_Targets, from, {}, &Mapping::first);
    if (place != m_Targets.end() && place->first == from)
        place->second = to;
    else
        m_Targets.insert(place, {from, to});
}

int TwoWayIndexMap::MapForward(int from) const {
    const auto found = std::ranges::lower_bound(m_Targets, from, {}, &Mapping::first);
    return found != m_Targets.end() && found->first == from ? found->second : -1;
}

// If several indexes map to `to`, the scan meets the lowest first and returns that one.
int TwoWayIndexMap::MapBackward(int to) const {
    const auto found = std::ranges::find(m_Targets, to, &Mapping::second);
    return found != m_Targets.end() ? found->first : -1;
}

std::vector<int> TwoWayIndexMap::GetAllMappedTo(int to) const {
    std::vector<int> indexes;
    for (const auto& [from, target] : m_Targets)
        if (target == to) indexes.push_back(from);
    return indexes;
}

int TwoWayIndexMap::GetFromSize() const { return m_Targets.empty() ? 0 : m_Targets.back().first + 1; }

// Second indexes are in no order, so the largest must be searched for. The pairs 0 to 7 and 3 to 2
// give a "from" size of 4 and a "to" size of 8.
int TwoWayIndexMap::GetToSize() const {
    return m_Targets.empty() ? 0 : std::ranges::max(m_Targets, {}, &Mapping::second).second + 1;
}

io::ReadError TwoWayIndexMap::ReadFromBlock(const io::CBlock& block) {
    io::ReadError result = io::kReadOk;
    for (const io::CBlock_item& item : block.Items()) {
        int from = 0, to = 0;
        if (item.AsValue() && item.GetItemName().IsNumber(from) && item.AsValue()->Query(to) && IsIndex(from) &&
            IsIndex(to))
            m_Targets.push_back({from, to});
        else
            result = io::kReadPartly;
    }
    // Stored indexes can come in any order, so they are sorted once at the end. If one is there twice, the last counts.
    std::ranges::stable_sort(m_Targets, {}, &Mapping::first);
    const auto isSame = [](const Mapping& a, const Mapping& b) { return a.first == b.first; };
    // Run backwards, `unique` keeps the last pair of each group and packs the survivors at the end
    // of the vector. `base()` points to the first survivor, and all before it is erased.
    m_Targets.erase(m_Targets.begin(), std::unique(m_Targets.rbegin(), m_Targets.rend(), isSame).base());
    return result;
}

bool TwoWayIndexMap::WriteToBlock(io::CBlock& block) const {
    for (const auto& [from, to] : m_Targets) block.Add(std::to_wstring(from), to);
    return true;
}
}  // namespace base
