#pragma once

#include <map>
#include <set>
#include <vector>

#include "plinth/Text.h"

// A list in which each name occurs once; names that differ only in case are different names. A name keeps its index
// while others come and go. The index of a removed name is free until a new name takes it.
class UniqueNameList {
public:
    static constexpr size_t npos = size_t(-1);

    explicit UniqueNameList(const std::vector<AString>& names = {});
    // Name i gets index i. The indexes of empty and repeated names stay free.
    void Reset(const std::vector<AString>& names);

    const std::vector<AString>& GetNames() const { return m_Names; }  // by index, empty where an index is free
    size_t Find(const AString& name) const;                           // npos for an unknown name
    bool IsUsed(size_t index) const;
    bool IsEmpty() const { return m_Indexes.empty(); }  // no name is left, though there may be free indexes

    struct Added {
        size_t index;   // npos for an empty name
        bool inserted;  // false: the name was there already
    };
    Added Add(const AString& name);  // at the smallest free index
    bool AddName(const AString& name) { return Add(name).inserted; }
    bool Remove(const AString& name);
    bool RemoveIndex(size_t index);
    // False for an unused index, an empty name and a name that another index holds.
    bool Rename(size_t index, const AString& name);

    // New names are made from a format, in which a number takes the place of "%d". The default format is "String%d".
    bool SetFormat(const AString& format);  // refuses a format unless it has one "%d" and no other "%"
    // Adds a name with the first number that makes it new, and returns its index. The numbers count from 1. With
    // `reuseFreed` it first tries the free indexes as numbers, and then counts from the size of the list.
    size_t NewIndex(bool reuseFreed);

protected:
    void SetNumberedText(AString before, AString after);  // for texts of users, which may contain "%"

private:
    std::vector<AString> m_Names;
    std::map<AString, size_t> m_Indexes;
    std::set<size_t> m_Free;
    AString m_BeforeNumber, m_AfterNumber;
};

// Makes names such as "Dielectric", "Dielectric_1", "Dielectric_2" that are not in the list yet.
class UniqueNameGenerator : public UniqueNameList {
public:
    explicit UniqueNameGenerator(AString prefix = L"Dielectric", AString separator = L"_",
                                 const std::vector<AString>& names = {});
    explicit UniqueNameGenerator(const std::vector<AString>& names);  // the first name is the prefix

    void SetPrefix(const AString& prefix);
    void SetSeparator(const AString& separator);
    AString GetNewName();  // adds the bare prefix if it is free, else the prefix with the first free number

private:
    AString m_Prefix, m_Separator;
};
