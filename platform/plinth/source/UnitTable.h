#pragma once

#include "plinth/Units.h"

// What quantities and expressions need of units beyond the public calls.
namespace Units {
// One unit is factor * 10^shift SI units.
struct Unit {
    int code;
    UnitType type;
    const wchar_t* name;
    int shift = 0;
    double factor = 1, inverse = 1;
};

const Unit& GetUnit(int code);  // the row "SI" for codes that nobody knows

// Conversion by plain arithmetic, which may miss the nearest double by a bit; quick enough for expressions.
double ScaleToSI(double number, const Unit& unit);
double ScaleFromSI(double si, const Unit& unit);

// The number of units that `si` is, with the fewest digits that read back to the same bits. Mils, inches and degrees
// may miss them by one.
AString WriteNumber(double si, const Unit& unit);

struct Literal {
    double number;     // as written; infinite when only the amount fits into a double
    double si;         // the amount
    const Unit* unit;  // as written, or null
};

// Reads a number without sign, and its unit when one follows, from `at`, which moves behind them. A number without a
// unit counts in `bareUnit`. Nothing when no finite amount stands there or an unknown unit follows.
std::optional<Literal> ReadLiteral(std::wstring_view text, size_t& at, int bareUnit);

// The unit named by the word at `at`, which moves behind it; else null and `at` stays. Of units with the same name the
// preferred one is taken.
const Unit* ReadUnit(std::wstring_view text, size_t& at, int preferred);
}  // namespace Units
