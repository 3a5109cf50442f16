#pragma once

#include "plinth/Numbers.h"
#include "plinth/Value.h"

// Settings and circuit models store quantities as texts, which Value::GetSIText writes: "5nH", "(2 * 3)nH".

// The quantity that such a text stands for. A unit behind a number or an expression becomes the unit of the quantity.
// An expression that means the same in every unit, such as the name of a variable with a unit, is stored without one.
// The quantity then has no unit either, so a plain number that is later set as its text counts in SI.
Value ToQuantity(const AString& text);

// Whether both are stored as the same amount. Numbers may differ by rounding, as they do after a conversion from mils
// or inches. Expressions are compared by their stored texts.
inline bool IsSameAmount(const Value& a, const Value& b) {
    if (a.IsPlainNumber() && b.IsPlainNumber()) return IsNearlyEqual_G(a.GetValue(), b.GetValue(), 1e-14, 0);
    return a.IsPlainNumber() == b.IsPlainNumber() && a.GetSIText() == b.GetSIText();
}

// The same amount of the same thing: 1mm is 1000um, but not 0.001.
inline bool IsSameQuantity(const Value& a, const Value& b) {
    return IsSameAmount(a, b) && a.GetUnitType() == b.GetUnitType();
}
