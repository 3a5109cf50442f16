/*
 * Converts amounts between SI and the units of one constant table, and turns text into amounts and
 * back. Where a unit is a pure power of ten, the decimal exponent is shifted, so that a number is
 * rounded only once; mils, inches and degrees have a factor and go through plain arithmetic.
 * Reading collects the digits, finds the unit by its name and converts both together, while
 * writing starts from the shortest digits of the SI amount. Codes that the table lacks are treated
 * as its last row.
 */
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "UnitTable.h"

namespace Units {
namespace {
constexpr double k_Inch = 0.0254, k_InchesPerMetre = 1 / k_Inch;
constexpr double k_Degree = 0.017453292519943295, k_DegreesPerRadian = 57.29577951308232;

// If several units have the same name, a text means the first of them. Units whose codes aren't fixed by stored data
// are numbered from 1000.
constexpr Unit k_Units[] = {
    {kDefaultLength, kLength, L"m"},
    {kMetre, kLength, L"m"},
    {kMillimetre, kLength, L"mm", -3},
    {kMicrometre, kLength, L"um", -6},
    {1000, kLength, L"nm", -9},
    {1001, kLength, L"cm", -2},
    {kMil, kLength, L"mil", -3, k_Inch, k_InchesPerMetre},
    {1002, kLength, L"in", 0, k_Inch, k_InchesPerMetre},
    {kDefaultAngle, kAngle, L"rad"},
    {kRadian, kAngle, L"rad"},
    {kDegree, kAngle, L"deg", 0, k_Degree, k_DegreesPerRadian},
    {1003, kFrequency, L"Hz"},
    {1004, kFrequency, L"kHz", 3},
    {1005, kFrequency, L"MHz", 6},
    {kGigahertz, kFrequency, L"GHz", 9},
    {1006, kResistance, L"mohm", -3},
    {kOhm, kResistance, L"ohm"},
    {1007, kResistance, L"kohm", 3},
    {1008, kResistance, L"Mohm", 6},
    {1009, kInductance, L"H"},
    {1010, kInductance, L"mH", -3},
    {1011, kInductance, L"uH", -6},
    {1012, kInductance, L"nH", -9},
    {1013, kInductance, L"pH", -12},
    {1014, kCapacitance, L"F"},
    {1015, kCapacitance, L"uF", -6},
    {1016, kCapacitance, L"nF", -9},
    {1017, kCapacitance, L"pF", -12},
    {1018, kCapacitance, L"fF", -15},
    {kSiemensPerMetre, kConductivity, L"S_per_m"},
    {1019, kVoltage, L"mV", -3},
    {kVolt, kVoltage, L"V"},
    {1020, kCurrent, L"uA", -6},
    {1021, kCurrent, L"mA", -3},
    {kAmpere, kCurrent, L"A"},
    {kNone, kNoType, L"SI"},
};
// This takes the last row of the table, so new units have to go above it.
constexpr const Unit& k_SI = k_Units[std::size(k_Units) - 1];

constexpr std::array<double, 16> k_PowersOfTen = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                  1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};

// Powers of ten up to 1e15 are exact doubles but 1e-3 is not, so dividing by 1e3 rounds once where
// multiplying by 1e-3 would round twice. `places` must lie between -15 and 15, as it is used as an
// index without a check.
double Shift(double number, int places) {
    return places < 0 ? number / k_PowersOfTen[size_t(-places)] : number * k_PowersOfTen[size_t(places)];
}

// digits * 10^exponent, where the digits may hold a point. Returns nullopt beyond the range of a double.
std::optional<double> ReadDecimal(std::string digits, int exponent) {
    // `from_chars` reports the same error for numbers that are too large and too small, and this
    // tells them apart. "1" with exponent -400 gives 1 - 400 = -399 and is read as 0, while
    // exponent 400 gives 401 and no number.
    const int magnitude = int(std::min(digits.find('.'), digits.size())) + exponent;
    digits += 'e' + std::to_string(exponent);
    double number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error == std::errc::result_out_of_range && magnitude < 0) return 0;
    if (error != std::errc()) return {};
    return number;
}

// A number as it is written in the fewest digits: digits "16" and exponent -1 for 1.6.
struct Decimal {
    // Drops the sign, which callers have to put back, and needs a finite number, since "inf" has
    // no exponent to read. 1250 is printed as "1.25e+03", which gives the digits "125" and the
    // exponent 3 - 2 = 1. The plus is skipped because `from_chars` doesn't accept one.
    explicit Decimal(double number) {
        char text[32];
        const char* end = std::to_chars(text, std::end(text), std::abs(number), std::chars_format::scientific).ptr;
        const char* mark = std::find(static_cast<const char*>(text), end, 'e');
        std::copy_if(static_cast<const char*>(text), mark, std::back_inserter(digits), [](char c) { return c != '.'; });
        std::from_chars(mark + (mark[1] == '+' ? 2 : 1), end, exponent);
        exponent -= int(digits.size()) - 1;
    }

    std::string digits;
    int exponent = 0;
};

// The number with its decimal point shifted, to the nearest double.
double ShiftExactly(double number, int places) {
    constexpr double k_LastWhole = 9007199254740992;  // up to here one operation gives the nearest double
    if (places == 0 || !std::isfinite(number)) return number;
    if (std::abs(number) <= k_LastWhole && number == std::trunc(number)) return Shift(number, places);
    // 1.6 shifted by -3 has the digits "16" and the exponent -1 - 3 = -4, which is read as the
    // double nearest to 0.0016.
    const Decimal decimal(number);
    const std::optional<double> result = ReadDecimal(decimal.digits, decimal.exponent + places);
    return result ? std::copysign(*result, number) : Shift(number, places);
}

AString Write(const Decimal& decimal) {
    // The digits "16" show the cases: exponent -4 gives point -2 and "0.0016", exponent -1 gives
    // point 1 and "1.6", exponent 1 gives point 3 and "160", and exponent 20 gives point 22 and
    // "1.6e21".
    const int count = int(decimal.digits.size()), point = count + decimal.exponent;  // digits before the point
    std::string text = decimal.digits;
    if (point > 17 || point < -4) {
        if (count > 1) text.insert(1, ".");
        text += 'e' + std::to_string(point - 1);
    } else if (point <= 0) {
        text.insert(0, "0." + std::string(size_t(-point), '0'));
    } else if (point < count) {
        text.insert(size_t(point), ".");
    } else {
        text.append(size_t(point - count), '0');
    }
    return AString(text, i18n::kUTF8);
}

bool IsDigit(std::wstring_view text, size_t at) { return at < text.size() && text[at] >= L'0' && text[at] <= L'9'; }

bool IsUnitLetter(wchar_t c) { return (c >= L'a' && c <= L'z') || (c >= L'A' && c <= L'Z') || c == L'_'; }

void SkipBlanks(std::wstring_view text, size_t& at) {
    while (at < text.size() && (text[at] == L' ' || text[at] == L'\t')) ++at;
}

// The exact spelling goes first, because "mohm" and "Mohm" differ only in case. With `kNoType` the
// units of all types are searched.
const Unit* Find(const AString& name, UnitType type) {
    const auto hasType = [type](const Unit& unit) { return type == kNoType || unit.type == type; };
    const auto exact =
        std::ranges::find_if(k_Units, [&](const Unit& unit) { return hasType(unit) && name == unit.name; });
    if (exact != std::end(k_Units)) return exact;
    const Unit* found = nullptr;
    for (const Unit& unit : k_Units) {
        if (!hasType(unit) || name.CompareNoCase(unit.name) != 0) continue;
        // "MOHM" is neither "mohm" nor "Mohm", but its first letter tells mega from milli.
        if (std::wstring_view(name).front() == unit.name[0]) return &unit;
        // Kept as second best in case no later row has the same first letter, so "MM" still finds
        // "mm".
        if (!found) found = &unit;
    }
    return found;
}
}  // namespace

const Unit& GetUnit(int code) {
    const auto found = std::ranges::find(k_Units, code, &Unit::code);
    return found == std::end(k_Units) ? k_SI : *found;
}

double ScaleToSI(double number, const Unit& unit) { return Shift(number * unit.factor, unit.shift); }
double ScaleFromSI(double si, const Unit& unit) { return Shift(si * unit.inverse, -unit.shift); }

AString WriteNumber(double si, const Unit& unit) {
    const double number = unit.factor == 1 ? std::abs(si) : ScaleFromSI(std::abs(si), unit);
    if (!std::isfinite(number)) return AString::Format(L"%g", std::copysign(number, si));
    const AString sign = std::signbit(si) ? L"-" : L"";
    // Built from the SI amount and not from `number`, so that no division adds digits. 0.0016 m
    // has the digits "16" and the exponent -4; in mm the exponent becomes -1 and the text "1.6".
    Decimal decimal(si);
    if (unit.factor == 1) {
        // Zero has the digit "0" and must keep its exponent, or 0 in mm would be written as
        // "0000".
        if (si != 0) decimal.exponent -= unit.shift;
        return sign + Write(decimal);
    }
    // 30 degrees come back from radians as 29.999999999999996, so look for fewer digits that mean the same amount.
    for (int precision = 15; precision < 17; ++precision) {
        char digits[32];
        const char* end = std::to_chars(digits, std::end(digits), number, std::chars_format::general, precision).ptr;
        double rounded = 0;
        std::from_chars(digits, end, rounded);
        // `ReadLiteral` converts units with a factor by the same `ScaleToSI`, so digits that pass
        // this test read back to exactly this amount.
        if (ScaleToSI(rounded, unit) == std::abs(si)) return sign + Write(Decimal(rounded));
    }
    return sign + Write(Decimal(number));
}

const Unit* ReadUnit(std::wstring_view text, size_t& at, int preferred) {
    size_t begin = at;
    SkipBlanks(text, begin);
    size_t end = begin;
    while (end < text.size() && IsUnitLetter(text[end])) ++end;
    if (end == begin) return nullptr;
    const AString name(text.substr(begin, end - begin));
    const Unit& first = GetUnit(preferred);
    // Two rows are named "m". With `kMetre` preferred, "m" stays `kMetre`, while `Find` would
    // return the row of `kDefaultLength` above it.
    const Unit* unit = name == first.name ? &first : Find(name, kNoType);
    if (unit) at = end;
    return unit;
}

std::optional<Literal> ReadLiteral(std::wstring_view text, size_t& at, int bareUnit) {
    std::string digits;
    size_t end = at;
    bool hasDigits = false;
    for (bool hasPoint = false; end < text.size(); ++end) {
        if (IsDigit(text, end))
            hasDigits = true;
        else if (text[end] == L'.' && !hasPoint)
            hasPoint = true;
        else
            break;
        digits += char(text[end]);
    }
    if (!hasDigits) return {};
    int exponent = 0;
    if (end < text.size() && (text[end] == L'e' || text[end] == L'E')) {
        size_t next = end + 1;
        const bool negative = next < text.size() && text[next] == L'-';
        if (negative || (next < text.size() && text[next] == L'+')) ++next;
        // Without a digit behind it, the "e" is no exponent. `end` then stays in front of it, and
        // the letter is taken as the start of a unit name.
        if (IsDigit(text, next)) {
            // The limit keeps a long row of digits from overflowing the int, and is still far
            // beyond the range of a double.
            for (; IsDigit(text, next); ++next) exponent = std::min(exponent * 10 + int(text[next] - L'0'), 100000);
            if (negative) exponent = -exponent;
            end = next;
        }
    }
    const Unit* written = ReadUnit(text, end, bareUnit);
    // Letters right behind the number must be a unit, so "5xyz" is refused. In "5 xyz" the literal
    // ends before the blank, and the caller has to deal with the rest.
    if (!written && end < text.size() && IsUnitLetter(text[end])) return {};
    const Unit& unit = written ? *written : GetUnit(bareUnit);
    const std::optional<double> number = ReadDecimal(digits, exponent);
    // "1.6mm" is read as 1.6e-3 in one go and so rounded once. This also saves amounts whose
    // written number is too large: "1e310nm" is 1e301 m, though 1e310 alone is no finite double.
    const std::optional<double> si = unit.factor == 1 ? ReadDecimal(digits, exponent + unit.shift)
                                     : number         ? ScaleToSI(*number, unit)
                                                      : number;
    if (!si || !std::isfinite(*si)) return {};
    at = end;
    return Literal{number.value_or(HUGE_VAL), *si, written};
}

int GetDefaultUnits(UnitType type) {
    // The first match counts, so for lengths this is `kDefaultLength` and not `kMetre`, which is
    // just as much an SI unit.
    const auto isSI = [type](const Unit& unit) { return unit.type == type && unit.shift == 0 && unit.factor == 1; };
    const auto found = std::ranges::find_if(k_Units, isSI);
    return found == std::end(k_Units) ? kNone : found->code;
}

UnitType ConvertToUnitType(int code) { return GetUnit(code).type; }

double ConvertToSI(double number, int code) {
    const Unit& unit = GetUnit(code);
    return unit.factor == 1 ? ShiftExactly(number, unit.shift) : ScaleToSI(number, unit);
}

double ConvertFromSI(double si, int code) {
    const Unit& unit = GetUnit(code);
    return unit.factor == 1 ? ShiftExactly(si, -unit.shift) : ScaleFromSI(si, unit);
}

AString GetUnitString(int code) { return GetUnit(code).name; }

int GetUnitDef(const AString& text, UnitType type) {
    const Unit* unit = Find(text, type);
    return unit ? unit->code : kNone;
}

std::optional<Quantity> TextToFloat(const AString& text, int defaultUnit) {
    const AString trimmed = text.Trimmed();
    const std::wstring_view view = trimmed;
    const bool negative = view.starts_with(L'-');
    size_t at = negative || view.starts_with(L'+') ? 1 : 0;
    const std::optional<Literal> literal = ReadLiteral(view, at, defaultUnit);
    // The whole text must be one number, so "5mm + 1" gives nothing here. A blank between sign and
    // digits is refused too, as `ReadLiteral` doesn't skip it.
    if (!literal || at != view.size()) return {};
    return Quantity{negative ? -literal->si : literal->si, literal->unit ? literal->unit->code : kNone};
}
}  // namespace Units
