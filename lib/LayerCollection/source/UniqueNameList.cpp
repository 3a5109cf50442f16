/*
 * Keeps distinct names under stable indexes and makes new ones by putting a number into a text.
 * m_Names holds the name of an index, m_Indexes finds the index of a name, and m_Free holds the
 * indexes whose entry in m_Names is empty. Add, RemoveIndex and Rename change these together, so
 * that no other name moves. The generator builds on this with a numbered text made of prefix and
 * separator, which is set again whenever either changes.
 */
#include "LayerCollection/UniqueNameList.h"

UniqueNameList::UniqueNameList(const std::vector<AString>& names) : m_BeforeNumber(L"String") { Reset(names); }

void UniqueNameList::Reset(const std::vector<AString>& names) {
    m_Names = names;
    m_Indexes.clear();
    m_Free.clear();
    for (size_t i = 0; i < names.size(); ++i) {
        // An empty or repeated name becomes a free index instead of being dropped, so later names
        // keep their positions: {a, a, b} leaves index 1 free and b at 2.
        if (!names[i].empty() && m_Indexes.emplace(names[i], i).second) continue;
        m_Names[i] = {};
        m_Free.insert(i);
    }
}

size_t UniqueNameList::Find(const AString& name) const {
    const auto found = m_Indexes.find(name);
    return found == m_Indexes.end() ? npos : found->second;
}

bool UniqueNameList::IsUsed(size_t index) const { return index < m_Names.size() && !m_Names[index].empty(); }

UniqueNameList::Added UniqueNameList::Add(const AString& name) {
    if (name.empty()) return {npos, false};
    // A known name gets its present index back and inserted is false. Otherwise a free index is
    // used before the list grows.
    const auto [entry, inserted] = m_Indexes.emplace(name, m_Free.empty() ? m_Names.size() : *m_Free.begin());
    const size_t index = entry->second;
    if (inserted) {
        m_Free.erase(index);
        if (index == m_Names.size()) m_Names.emplace_back();
        m_Names[index] = entry->first;
    }
    return {index, inserted};
}

bool UniqueNameList::Remove(const AString& name) { return RemoveIndex(Find(name)); }

bool UniqueNameList::RemoveIndex(size_t index) {
    if (!IsUsed(index)) return false;
    m_Indexes.erase(m_Names[index]);
    m_Names[index] = {};
    m_Free.insert(index);
    return true;
}

bool UniqueNameList::Rename(size_t index, const AString& name) {
    if (!IsUsed(index) || name.empty()) return false;
    if (m_Names[index] == name) return true;
    // The new name is entered before the old one is erased, so a name in use is refused with
    // nothing changed.
    if (!m_Indexes.emplace(name, index).second) return false;
    m_Indexes.erase(m_Names[index]);
    m_Names[index] = name;
    return true;
}

bool UniqueNameList::SetFormat(const AString& format) {
    const std::wstring_view text = format;
    const size_t number = text.find(L'%');
    if (number == text.npos || text.substr(number, 2) != L"%d" || text.find(L'%', number + 1) != text.npos)
        return false;
    SetNumberedText(AString(text.substr(0, number)), AString(text.substr(number + 2)));
    return true;
}

void UniqueNameList::SetNumberedText(AString before, AString after) {
    m_BeforeNumber = std::move(before);
    m_AfterNumber = std::move(after);
}

// With reuseFreed the numbers tried are the free indexes and then those from the size of the list
// up; otherwise they start at 1. Taken names are skipped, so the number can differ from the index.
size_t UniqueNameList::NewIndex(bool reuseFreed) {
    auto add = [&](size_t number) { return Add(m_BeforeNumber + std::to_wstring(number) + m_AfterNumber); };
    if (reuseFreed)
        for (size_t number : m_Free)
            if (const Added added = add(number); added.inserted) return added.index;  // Add has changed m_Free
    for (size_t number = reuseFreed ? m_Names.size() : 1;; ++number)
        if (const Added added = add(number); added.inserted) return added.index;
}

UniqueNameGenerator::UniqueNameGenerator(AString prefix, AString separator, const std::vector<AString>& names)
    : UniqueNameList(names), m_Prefix(std::move(prefix)), m_Separator(std::move(separator)) {
    SetNumberedText(m_Prefix + m_Separator, {});
}

UniqueNameGenerator::UniqueNameGenerator(const std::vector<AString>& names)
    : UniqueNameGenerator(names.empty() ? L"name" : names.front(), L"_", names) {}

void UniqueNameGenerator::SetPrefix(const AString& prefix) {
    m_Prefix = prefix;
    SetNumberedText(m_Prefix + m_Separator, {});
}

void UniqueNameGenerator::SetSeparator(const AString& separator) {
    m_Separator = separator;
    SetNumberedText(m_Prefix + m_Separator, {});
}

// The bare prefix comes first, then numbers from 1: name, name_1, name_2. An empty prefix can't be
// added, so numbering starts at once then.
AString UniqueNameGenerator::GetNewName() {
    const Added bare = Add(m_Prefix);
    return GetNames()[bare.inserted ? bare.index : NewIndex(false)];
}
