#pragma once

#include <map>
#include <set>
#include <vector>

#include "LayerCollection/LCSLayer.h"

class LCCollection;

// Offers each number once, the smallest first. A number that was freed is offered again.
class NumberSupply {
public:
    explicit NumberSupply(int first) : m_First(first), m_Next(first) {}
    int Offer() { return m_Freed.empty() ? m_Next++ : m_Freed.extract(m_Freed.begin()).value(); }
    void Free(int number) {
        if (number >= m_First && number < m_Next) m_Freed.insert(number);
    }

private:
    int m_First, m_Next;
    std::set<int> m_Freed;
};

// Hands out the ids that no layer uses.
class UnusedIds {
public:
    explicit UnusedIds(const LCCollection& collection);
    int Take();                                             // takes the smallest one
    bool Take(int id) { return m_Used.insert(id).second; }  // false when it is in use
    void Free(int id);

private:
    std::set<int> m_Used;
    NumberSupply m_Supply{0};
};

// The layer names in use. Case is ignored.
class UsedNames {
public:
    explicit UsedNames(const LCCollection& collection);
    AString Take(const AString& name);  // the name itself, or "name_1", "name_2" ...
    void Free(const AString& name);

private:
    std::set<AString, NoCaseLess> m_Names;
    std::map<AString, NumberSupply, NoCaseLess> m_Numbers;  // the numbers to put behind a name, by name
};

// A laminate that grows from the bottom up, see LCSLayer::AppendToLaminate.
struct LaminateBuildContext {
    LCSLayer& Append(const LCSLayer& layer);  // the added copy gets a new name or id if its own is taken
    LCSLayer TakeBack();                      // removes the top layer; returns it with the name it had before Append

    std::vector<LCSLayer> m_Layers;  // the last is the top
    UsedNames m_Names;
    UnusedIds m_FreeIds;
    // The names that m_Layers had before Append. If a layer is divided, its parts are named after this name.
    std::vector<AString> m_AppendedNames;
};
