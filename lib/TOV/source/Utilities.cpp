/*
 * Holds small helpers that don't depend on each other, for switches from the environment, hashes,
 * lists of texts and units.
 */
#include "TOV/Utilities.h"

#include <unordered_set>

namespace tov {

bool IsEnvFlagSet(const AString& name) {
    const AString text = GetEnvText(name);
    // Numbers go first and are judged by their value, so "2" is on. Other texts, such as "no", are
    // on as well unless they are "false".
    if (int number = 0; text.IsNumber(number)) return number != 0;
    return !text.empty() && text.CompareNoCase(L"false") != 0;
}

std::uint64_t AStringNoCaseHash(const AString& text) {
    constexpr std::uint64_t k_OffsetBasis = 0xCBF29CE484222325, k_Prime = 0x100000001B3;
    std::uint64_t hash = k_OffsetBasis;
    const auto addUnit = [&](std::uint32_t unit) {
        for (const std::uint32_t byte : {unit & 0xFF, unit >> 8}) hash = (hash ^ byte) * k_Prime;
    };
    const AString upper = text.ToUpper();
    for (const wchar_t wide : std::wstring_view(upper)) {
        const auto c = std::uint32_t(wide);
        if (c <= 0xFFFF) {
            addUnit(c);
        } else {  // a surrogate pair
            // Where wchar_t has 32 bits, a character above 0xFFFF is split so that it hashes like
            // the two units of a 16-bit wchar_t: 0x1F600 becomes 0xD83D and 0xDE00.
            addUnit(0xD800 + ((c - 0x10000) >> 10));
            addUnit(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
    }
    return hash;
}

void RetainStringsIn(std::vector<AString>& texts, const std::vector<AString>& allowed) {
    // The set saves a search through `allowed` for each text. Duplicates among the texts stay.
    const std::unordered_set<AString> kept(allowed.begin(), allowed.end());
    std::erase_if(texts, [&](const AString& text) { return !kept.contains(text); });
}

void ApplyDefaultUnits(geom::VPoint& point, Units::UnitType type) {
    const auto withUnit = [type](const Value& value) {
        return value.GetUnits() == Units::kNone ? Value(value.GetValue(), Units::GetDefaultUnits(type)) : value;
    };
    point.Set(withUnit(point.GetX()), withUnit(point.GetY()));
}

}  // namespace tov
