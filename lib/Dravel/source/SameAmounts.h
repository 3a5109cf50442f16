#pragma once

#include "plinth/Fields.h"
#include "plinth/Quantities.h"

// Compares two records like HasSameFields, but quantities may differ by rounding, as they do after a change of unit.
template <class S>
bool HasSameAmounts_F(const S& a, const S& b) {
    bool isSame = true;
    auto compare = [&]<class T>(const wchar_t*, T S::*member, const FieldOptions& options = {}) {
        if constexpr (std::same_as<T, Value>)
            isSame = isSame && IsSameAmount(a.*member, b.*member);
        else
            isSame = isSame && detail::IsSameField(a.*member, b.*member, options);
    };
    S::Fields(compare);
    return isSame;
}
