#pragma once

#include <cstdint>

#include "math/geometry/2dgraphics/VPoint.h"
#include "plinth/Files.h"

namespace tov {

// Reads an environment variable as a switch. It is off when the variable is unset, empty, the number 0, or "false" in
// any case.
bool IsEnvFlagSet(const AString& name);

// A hash that is the same on every system: 64-bit FNV-1a over the upper-case text in UTF-16, low bytes first.
std::uint64_t AStringNoCaseHash(const AString& text);

// Removes the texts that aren't among the allowed ones. Case matters. The rest keeps its order.
void RetainStringsIn(std::vector<AString>& texts, const std::vector<AString>& allowed);

// Gives each coordinate without a unit the default unit of that type. An expression without a unit is replaced by its
// present value.
void ApplyDefaultUnits(geom::VPoint& point, Units::UnitType type);

}  // namespace tov
