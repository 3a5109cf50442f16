#pragma once

#include <algorithm>
#include <span>
#include <utility>

#include "plinth/Report.h"

// The names of an enumeration that counts from 0.
using EnumNames = std::span<const wchar_t* const>;

// The name of a value. A value without a name is reported, and `fallback` is its name.
inline AString GetName_F(EnumNames names, int value, const AssertSource& assert, const char* text,
                         const wchar_t* fallback) {
    return assert(value >= 0 && std::cmp_less(value, names.size()), text) ? names[size_t(value)] : fallback;
}

// The value of a name, whose case doesn't matter. An unknown name gives the number of names.
inline int FindName_F(EnumNames names, const AString& name) {
    const auto isName = [&](const wchar_t* other) { return name.CompareNoCase(other) == 0; };
    return int(std::ranges::find_if(names, isName) - names.begin());
}
