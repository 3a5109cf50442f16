#pragma once

#include <map>
#include <set>
#include <vector>

#include "plinth/Text.h"

// Names that occur once each, case regarded, at indexes that stay the same while other names come and go.
// The index of a removed name is free until a new name takes it.
class UniqueNameList {
public:
    static constexpr size_t npos = size_t(-1);

    explicit UniqueNameList(const std::vector<AString>& names = {});
    void Reset(const std::vector<AString>& names);  // name i gets index i; empty and repeated names leave it free

    const std::vector<AString>& GetNames() const { return m_Names; }  // by index, empty where an index is free
    size_t Find(const AString& name) const;                           // npos for an unknown name
    bool IsUsed(size_t index) const;
    bool IsEmpty() const { return m_Indexes.empty(); }  // without any name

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

    // New names are made by putting a number in place of the one "%d" of the format; "String%d" at first.
    bool SetFormat(const AString& format);  // false, without change, when it has no "%d" or another conversion
    // Adds a generated name. It counts from 1, or, when freed indexes are to be used again, tries the number of each
    // free index and then counts from the size of the list.
    size_t NewIndex(bool reuseFreed);

protected:
    void SetNumberedText(AString before, AString after);  // texts of users, which may contain "%"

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
    explicit UniqueNameGenerator(const std::vector<AString>& names);  // prefix: the first name, or "name"

    void SetPrefix(const AString& prefix);
    void SetSeparator(const AString& separator);
    AString GetNewName();  // the bare prefix if it is free, else with the smallest free number from 1; it is added

private:
    AString m_Prefix, m_Separator;
};
