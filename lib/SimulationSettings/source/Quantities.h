#pragma once

#include "plinth/Value.h"

// Settings keep quantities as they were typed. A text without a unit is an SI amount.
inline Value ToQuantity(const AString& text) { return Value(text, Units::kNone); }

// The same amount of the same thing: 1mm is 1000um, but not 0.001.
inline bool IsSameQuantity(const Value& a, const Value& b) { return a == b && a.GetUnitType() == b.GetUnitType(); }
