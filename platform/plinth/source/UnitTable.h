#pragma once

#include "plinth/Units.h"

// What quantities and expressions need from units beyond the public calls.
namespace Units {
// One unit is factor * 10^shift SI units.
struct Unit {
    int code;
    UnitType type;
    const wchar_t* name;
    int shift = 0;
    double factor = 1, inverse = 1;
};

const Unit& GetUnit(int code);  // the row "SI" for unknown codes

// Conversion by plain arithmetic, which may miss the nearest double by a bit; quick enough for expressions.
double ScaleToSI(double number, const Unit& unit);
double ScaleFromSI(double si, const Unit& unit);

// The SI amount as a number of units, with the fewest digits that read back to the same amount. In mils, inches and
// degrees the last bit may differ.
AString WriteNumber(double si, const Unit& unit);

struct Literal {
    double number;     // as written, or infinite if that is too large for a double; `si` is always finite
    double si;         // the amount
    const Unit* unit;  // as written, or null
};

// Reads the number at `at`, which has no sign, and its unit if one follows; `at` then moves behind them. A number
// without a unit counts in `bareUnit`. Returns nullopt when there is no finite amount or an unknown unit follows.
std::optional<Literal> ReadLiteral(std::wstring_view text, size_t& at, int bareUnit);

// Reads the name of a unit at `at`, which then moves behind it. Returns null and leaves `at` alone when there is none.
// If several units have the name, the preferred one is taken.
const Unit* ReadUnit(std::wstring_view text, size_t& at, int preferred);
}  // namespace Units
