#pragma once

#include "plinth/Numbers.h"
#include "plinth/Value.h"

// Settings keep quantities as they were typed. A text without a unit is an SI amount; Value::GetSIText gives such a
// one.
inline Value ToQuantity(const AString& text) { return Value(text, Units::kNone); }

// Numbers but for rounding, which mils and inches bring in; expressions exactly.
inline bool IsSameAmount(const Value& a, const Value& b) {
    return a.IsPlainNumber() && b.IsPlainNumber() ? IsNearlyEqual_G(a.GetValue(), b.GetValue(), 1e-14, 0) : a == b;
}

// The same amount of the same thing: 1mm is 1000um, but not 0.001.
inline bool IsSameQuantity(const Value& a, const Value& b) {
    return IsSameAmount(a, b) && a.GetUnitType() == b.GetUnitType();
}
