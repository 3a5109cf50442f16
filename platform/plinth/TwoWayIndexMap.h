#pragma once

#include <utility>
#include <vector>

#include "plinth/Block.h"

namespace base {

// Maps indexes to indexes, such as the layers of one stackup to those of another. Each index has one target; several
// indexes may have the same target. Indexes are never negative.
class TwoWayIndexMap {
public:
    void AddMappingFromTo(int from, int to);  // replaces the earlier target; negative indexes are ignored
    void BreakAllMappings() { m_Targets.clear(); }

    int MapForward(int from) const;                 // -1 when unmapped
    int MapBackward(int to) const;                  // the smallest index mapped to it, or -1
    std::vector<int> GetAllMappedTo(int to) const;  // ascending
    int GetFromSize() const;                        // largest index + 1
    int GetToSize() const;

    // Each mapping is stored as a named value, such as "5=7". Reading adds to the mappings; kReadPartly means that an
    // item was no mapping.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    bool WriteToBlock(io::CBlock& block) const;

private:
    std::vector<std::pair<int, int>> m_Targets;  // sorted by index; even a huge index costs only one entry
};
}  // namespace base
