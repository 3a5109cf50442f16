#pragma once

#include <utility>
#include <vector>

#include "plinth/Block.h"

namespace base {
class TwoWayIndexMap {  // one target per index, many indexes per target
public:
    void AddMappingFromTo(int from, int to);  // replaces the earlier target; negative ones are refused
    void BreakAllMappings();
    int MapForward(int from) const;                 // -1 when unmapped
    int MapBackward(int to) const;                  // the smallest index mapped to it, or -1
    std::vector<int> GetAllMappedTo(int to) const;  // ascending
    int GetFromSize() const;                        // largest index + 1
    int GetToSize() const;
    io::ReadError ReadFromBlock(const io::CBlock& block);  // named values, 5=7
    bool WriteToBlock(io::CBlock& block) const;

private:
    std::vector<std::pair<int, int>> m_Targets;  // by index, so that a huge stored index costs one entry
};
}  // namespace base
