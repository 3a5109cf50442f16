#pragma once

#include <set>
#include <vector>

#include "LayerCollection/LCSLayer.h"
#include "LayerCollection/UniqueNameList.h"

// The layer ids that nobody uses: some gaps, and everything from a first number on.
class UnusedIds {
public:
    explicit UnusedIds(const std::vector<int>& usedIds);  // in any order
    int Take();                                           // the smallest
    bool Take(int id);                                    // false when it is in use
    void Free(int id);

private:
    std::set<int> m_Gaps;
    int m_FirstAbove = 0;
};

// A laminate that grows from the bottom up, see LCSLayer::AppendToLaminate.
struct LaminateBuildContext {
    std::vector<LCSLayer> m_Layers;  // the last is the top
    UniqueNameList m_Names;          // all names in use
    UnusedIds m_FreeIds;
    std::vector<AString> m_AppendedNames;  // where each layer came from: parts of one layer get names of their own
};
