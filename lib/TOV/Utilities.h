#pragma once

#include <cstdint>

#include "math/geometry/2dgraphics/VPoint.h"
#include "plinth/Files.h"

namespace tov {

// An environment variable as a switch: off when it is unset, empty, the number 0 or "false" in any case.
bool IsEnvFlagSet(const AString& name);

// The same on every system: 64-bit FNV-1a over the upper-case text in UTF-16, low bytes first.
std::uint64_t AStringNoCaseHash(const AString& text);

// Takes out of `texts` what is not, exactly so written, among the allowed ones. The rest keeps its order.
void RetainStringsIn(std::vector<AString>& texts, const std::vector<AString>& allowed);

// A coordinate without a unit becomes its present number in the default unit of that type.
void ApplyDefaultUnits(geom::VPoint& point, Units::UnitType type);

}  // namespace tov
