/*
 * Converts, compares, searches, splits and formats texts of wide characters. Bytes become code
 * points in ReadUTF8 or FromSystem and then wide characters in AppendWide; GetBytes goes the other
 * way through ReadWide. Invalid input turns into U+FFFD, and what the system encoding lacks into a
 * question mark, so a conversion does not fail. Comparison and change of case share one table for
 * letters beyond ASCII; a letter that is not in it stays as it is.
 */
#include "plinth/Text.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cmath>
#include <ostream>

namespace {
constexpr char32_t k_Replacement = 0xFFFD;
constexpr bool k_WideIsUTF16 = sizeof(wchar_t) == 2;

constexpr bool IsSurrogate(char32_t c) { return c >= 0xD800 && c <= 0xDFFF; }

void AppendWide(std::wstring& text, char32_t c) {
    // Beyond U+FFFF, UTF-16 needs two units: U+1F600 leaves 0xF600, whose upper ten bits give D83D
    // and whose lower ten give DE00.
    if (k_WideIsUTF16 && c > 0xFFFF) {
        text += wchar_t(0xD800 + ((c - 0x10000) >> 10));
        text += wchar_t(0xDC00 + ((c - 0x10000) & 0x3FF));
    } else {
        text += wchar_t(c);
    }
}

// Reads the character at `at`, which then moves behind it. Gives U+FFFD for an invalid one.
char32_t ReadWide(std::wstring_view text, size_t& at) {
    const char32_t c = char32_t(std::make_unsigned_t<wchar_t>(text[at++]));
    if (k_WideIsUTF16 && c >= 0xD800 && c < 0xDC00 && at < text.size()) {
        const char32_t low = char32_t(std::make_unsigned_t<wchar_t>(text[at]));
        if (low >= 0xDC00 && low <= 0xDFFF) {
            ++at;
            return 0x10000 + ((c - 0xD800) << 10) + (low - 0xDC00);
        }
    }
    // Half of a surrogate pair that stands alone ends here too. The unit after it has not been
    // consumed and is read on its own.
    return IsSurrogate(c) || c > 0x10FFFF ? k_Replacement : c;
}

// The first byte tells the length, and each further one holds six bits: U+00E9 becomes C3 A9,
// U+20AC becomes E2 82 AC.
void AppendUTF8(std::string& bytes, char32_t c) {
    if (c < 0x80) {
        bytes += char(c);
    } else if (c < 0x800) {
        bytes += char(0xC0 | c >> 6);
        bytes += char(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        bytes += char(0xE0 | c >> 12);
        bytes += char(0x80 | (c >> 6 & 0x3F));
        bytes += char(0x80 | (c & 0x3F));
    } else {
        bytes += char(0xF0 | c >> 18);
        bytes += char(0x80 | (c >> 12 & 0x3F));
        bytes += char(0x80 | (c >> 6 & 0x3F));
        bytes += char(0x80 | (c & 0x3F));
    }
}

// Reads the character at `at`, which then moves behind it. If the bytes are invalid, it gives U+FFFD and moves one
// byte.
char32_t ReadUTF8(std::string_view bytes, size_t& at) {
    const unsigned char lead = static_cast<unsigned char>(bytes[at++]);
    if (lead < 0x80) return lead;
    const size_t following = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    // 80 to BF only continue a character, C0 and C1 could only start one that is longer than
    // needed, and leads above F4 lie beyond U+10FFFF. The last test catches a character cut off by
    // the end of the bytes.
    if (lead < 0xC2 || lead > 0xF4 || bytes.size() - at < following) return k_Replacement;
    char32_t c = lead & (0x3F >> following);
    for (size_t i = 0; i < following; ++i) {
        const unsigned char next = static_cast<unsigned char>(bytes[at + i]);
        if ((next & 0xC0) != 0x80) return k_Replacement;
        c = c << 6 | (next & 0x3F);
    }
    constexpr char32_t k_Smallest[] = {0, 0x80, 0x800, 0x10000};
    if (c < k_Smallest[following] || c > 0x10FFFF || IsSurrogate(c)) return k_Replacement;
    // Moves on only now: after C3 41, the bad lead gives U+FFFD and the 41 is still read as A.
    at += following;
    return c;
}

bool IsUTF8(std::string_view bytes) {
    constexpr std::string_view k_ReplacementBytes = "\xEF\xBF\xBD";
    for (size_t at = 0; at < bytes.size();) {
        const size_t start = at;
        // U+FFFD may also stand in the bytes itself, as EF BF BD; only other bytes that give it
        // are invalid.
        if (ReadUTF8(bytes, at) == k_Replacement && bytes.substr(start, 3) != k_ReplacementBytes) return false;
    }
    return true;
}

// Windows-1252 from 0x80 to 0x9F; everywhere else it is Latin-1. The five codes that it leaves open stand for the
// control characters of the same number, so that every byte survives.
constexpr char16_t k_System80[] = {0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                   0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x8D,   0x017D, 0x8F,
                                   0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                   0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178};

char32_t FromSystem(unsigned char byte) { return byte >= 0x80 && byte < 0xA0 ? k_System80[byte - 0x80] : byte; }

// ASCII and A0 to FF keep their numbers; the rest is looked up in the table, so U+20AC, at its
// start, gives 80. What the table lacks becomes a question mark.
char ToSystem(char32_t c) {
    if (c < 0x80 || (c >= 0xA0 && c < 0x100)) return char(c);
    const auto found = std::find(std::begin(k_System80), std::end(k_System80), c);
    return found == std::end(k_System80) ? '?' : char(0x80 + (found - std::begin(k_System80)));
}

// Ranges of small letters, and what to add to a letter to get its capital.
struct LetterRange {
    unsigned first, last;
    int toUpper;
};
// F7 is left out, as it is the division sign. The order matters to GetLower, which takes the first
// match: the capital sigma 3A3 must meet the range from 3C3 before the entry for 3C2.
constexpr LetterRange
    k_SmallLetters[] =
        {
            {'a', 'z', -32},     {0xE0, 0xF6, -32},   {0xF8, 0xFE, -32},   {0xFF, 0xFF, 0x178 - 0xFF},
            {0x3AC, 0x3AC, -38}, {0x3AD, 0x3AF, -37}, {0x3B1, 0x3C1, -32}, {0x3C3, 0x3CB, -32},
            {0x3C2, 0x3C2, -31},  // the small sigma at the end of a word has the same capital as the other
            {0x3CC, 0x3CC, -64}, {0x3CD, 0x3CE, -63}, {0x430, 0x44F, -32}, {0x450, 0x45F, -80},
};

wchar_t GetUpperBeyondASCII(wchar_t c) {
    const unsigned code = unsigned(c);
    for (const LetterRange& range : k_SmallLetters)
        if (code >= range.first && code <= range.last) return wchar_t(int(code) + range.toUpper);
    return c;
}

inline wchar_t GetUpper(wchar_t c) {
    const unsigned code = unsigned(c);
    // The unsigned difference wraps for codes below 'a', so a single comparison covers both ends.
    // For q, 0x71, it takes off 32 and gives 0x51, Q.
    if (code < 0x80) return wchar_t(code - (unsigned(code - 'a' < 26) << 5));  // no branch: names mix both cases
    return GetUpperBeyondASCII(c);
}

wchar_t GetLower(wchar_t c) {
    const int code = int(c);
    for (const LetterRange& range : k_SmallLetters)
        if (code >= int(range.first) + range.toUpper && code <= int(range.last) + range.toUpper)
            return wchar_t(code - range.toUpper);
    return c;
}

// Orders by the capitals of the letters, and puts a text before its own continuations. Texts that
// differ only in case come out equal.
std::strong_ordering CompareFolded(std::wstring_view a, std::wstring_view b) {
    const size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        if (a[i] == b[i]) continue;
        const wchar_t x = GetUpper(a[i]), y = GetUpper(b[i]);
        if (x != y) return x <=> y;
    }
    return a.size() <=> b.size();
}

bool IsBlank(wchar_t c) { return c == L' ' || (c >= L'\t' && c <= L'\r'); }
}  // namespace

AString::AString(std::string_view bytes, i18n::TEncoding encoding) {
    // A byte never gives more than one wide character: four bytes of UTF-8 make two units at most.
    m_Text.reserve(bytes.size());
    // Most text is ASCII, at least at its start, and that is the same in all encodings.
    const auto rest = std::ranges::find_if(bytes, [](char byte) { return static_cast<unsigned char>(byte) >= 0x80; });
    m_Text.assign(bytes.begin(), rest);
    bytes.remove_prefix(m_Text.size());
    // The check covers the whole rest, so one invalid byte has all of it read in the system
    // encoding: a lone E9 becomes U+00E9 there, but U+FFFD under kUTF8.
    if (encoding == i18n::kSystem || (encoding == i18n::kUTF8OrSystem && !IsUTF8(bytes))) {
        for (char byte : bytes) AppendWide(m_Text, FromSystem(static_cast<unsigned char>(byte)));
    } else {
        for (size_t at = 0; at < bytes.size();) AppendWide(m_Text, ReadUTF8(bytes, at));
    }
}

std::string AString::GetBytes(i18n::TEncoding encoding) const {
    std::string bytes;
    bytes.reserve(m_Text.size());
    for (size_t at = 0; at < m_Text.size();) {
        const char32_t c = ReadWide(m_Text, at);
        if (encoding == i18n::kSystem)
            bytes += ToSystem(c);
        else
            AppendUTF8(bytes, c);
    }
    return bytes;
}

// The check is needed because substr throws when `from` lies beyond the end.
AString AString::Mid(size_t from, size_t count) const {
    return from < m_Text.size() ? AString(m_Text.substr(from, count)) : AString();
}

AString AString::Right(size_t count) const { return AString(m_Text.substr(m_Text.size() - std::min(count, size()))); }

AString AString::ToUpper() const {
    AString result = *this;
    std::ranges::transform(result.m_Text, result.m_Text.begin(), GetUpper);
    return result;
}

AString AString::ToLower() const {
    AString result = *this;
    std::ranges::transform(result.m_Text, result.m_Text.begin(), GetLower);
    return result;
}

AString AString::Trimmed() const {
    const auto first = std::ranges::find_if_not(m_Text, IsBlank);
    // The search from the end stops at `first`, so a text of blanks alone gives an empty one.
    const auto last = std::find_if_not(m_Text.rbegin(), std::make_reverse_iterator(first), IsBlank).base();
    return std::wstring(first, last);
}

// Case counts only between texts that are otherwise equal: a comes before B, but A before a. So
// only identical texts compare as equal, unlike in CompareNoCase.
std::strong_ordering AString::operator<=>(const AString& other) const {
    const std::strong_ordering folded = CompareFolded(m_Text, other.m_Text);
    return folded != 0 ? folded : m_Text <=> other.m_Text;
}

int AString::CompareNoCase(std::wstring_view other) const {
    const std::strong_ordering order = CompareFolded(m_Text, other);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

bool AString::Match(std::wstring_view pattern, AString* first, AString* second) const {
    const std::wstring_view text = m_Text;
    const size_t firstStar = pattern.find(L'*');
    if (firstStar == std::wstring_view::npos) return text == pattern;
    if (!text.starts_with(pattern.substr(0, firstStar))) return false;

    // Between two stars of the pattern stands a piece that must occur in the text. The first place where it occurs
    // gives the star before it as little as possible and leaves the most for the rest. The last piece must end the
    // text.
    std::wstring_view stars[2];
    size_t at = firstStar, star = firstStar;
    for (int n = 0;; ++n) {
        const size_t next = pattern.find(L'*', star + 1);
        const bool isLast = next == std::wstring_view::npos;
        const std::wstring_view piece = pattern.substr(star + 1, isLast ? next : next - star - 1);
        size_t found = text.find(piece, at);
        // The length test keeps the last piece off what is already used: the text ab does not
        // match ab*b.
        if (isLast)
            found = text.size() - at >= piece.size() && text.ends_with(piece) ? text.size() - piece.size() : text.npos;
        if (found == text.npos) return false;
        // For the text a=b and the pattern *=*, the piece = is found at 1: the first star gets a,
        // the second b. Further stars match but are not captured.
        if (n < 2) stars[n] = text.substr(at, found - at);
        if (isLast) break;
        at = found + piece.size();
        star = next;
    }
    const AString captures[] = {AString(stars[0]), AString(stars[1])};  // the targets may be this text
    // Reached only after a match of a pattern with a star; otherwise the targets stay untouched.
    // With one star, the second target becomes empty.
    if (first) *first = captures[0];
    if (second) *second = captures[1];
    return true;
}

bool AString::MatchNoCase(std::wstring_view pattern) const { return ToUpper().Match(AString(pattern).ToUpper()); }

// Reads an optional sign and digits. Without `rest` the number must fill the whole text; with it,
// 12mm gives 12 and mm. On failure neither target changes.
bool AString::IsNumber(int& number, AString* rest) const {
    size_t at = 0;
    const bool negative = !m_Text.empty() && m_Text[0] == L'-';
    if (negative || (!m_Text.empty() && m_Text[0] == L'+')) ++at;
    const size_t firstDigit = at;
    long long amount = 0;
    for (; at < m_Text.size() && m_Text[at] >= L'0' && m_Text[at] <= L'9'; ++at) {
        amount = amount * 10 + (m_Text[at] - L'0');
        // Leaves before `amount` can overflow. 2147483648 still passes here, because it is valid
        // with a minus; without one, the test against INT_MAX refuses it.
        if (amount > -static_cast<long long>(INT_MIN)) return false;
    }
    if (at == firstDigit || (!rest && at != m_Text.size())) return false;
    if (negative) amount = -amount;
    if (amount > INT_MAX) return false;
    number = int(amount);
    if (rest) *rest = Mid(at);
    return true;
}

std::vector<AString> AString::TokenizeString(std::wstring_view separators, bool keepEmpty) const {
    std::vector<AString> tokens;
    const std::wstring_view text = m_Text;
    // The <= lets a separator at the end be followed by one more token: split at commas, a,,b,
    // gives a, an empty token, b and another empty one with keepEmpty, but only a and b without
    // it.
    for (size_t at = 0; at <= text.size();) {
        const size_t end = std::min(text.find_first_of(separators, at), text.size());
        if (end > at || keepEmpty) tokens.emplace_back(text.substr(at, end - at));
        at = end + 1;
    }
    return tokens;
}

std::ostream& operator<<(std::ostream& out, const AString& text) { return out << text.UTF8(); }

namespace format_detail {
namespace {
// Digits without sign, in ASCII.
std::string WriteDigits(const Directive& directive, const Argument& arg) {
    if (directive.kind == L'f' || directive.kind == L'g' || directive.kind == L'G') {
        const int precision = directive.precision < 0 ? 6 : directive.precision;
        std::string digits(size_t(precision) + 320, '\0');  // the largest double has 309 digits before its point
        const auto notation = directive.kind == L'f' ? std::chars_format::fixed : std::chars_format::general;
        // signbit also catches -0, whose minus WriteNumber adds like any other.
        const double amount = std::signbit(arg.number) ? -arg.number : arg.number;
        digits.resize(
            size_t(std::to_chars(digits.data(), digits.data() + digits.size(), amount, notation, precision).ptr -
                   digits.data()));
        return digits;
    }
    char digits[24];
    const bool isSigned = directive.kind == L'd' || directive.kind == L'i';
    const int base = directive.kind == L'x' || directive.kind == L'p' ? 16 : 10;
    const auto end = std::to_chars(digits, std::end(digits), isSigned ? arg.magnitude : arg.bits, base).ptr;
    std::string result = directive.kind == L'p' ? "0x" : "";
    const size_t count = size_t(end - digits);
    // For whole numbers the precision is the least count of digits, as in printf: %.3d writes 7 as
    // 007.
    if (directive.precision > int(count)) result.append(size_t(directive.precision) - count, '0');
    return result.append(digits, end);
}

void WriteNumber(std::wstring& out, const Directive& directive, const Argument& arg) {
    std::string digits = WriteDigits(directive, arg);
    if (directive.kind == L'G')
        std::ranges::transform(digits, digits.begin(), [](char c) { return char(GetUpper(c)); });
    const bool isDouble = directive.kind == L'f' || directive.kind == L'g' || directive.kind == L'G';
    const bool isSigned = isDouble || directive.kind == L'd' || directive.kind == L'i';
    std::wstring sign;
    if (isDouble ? std::signbit(arg.number) : isSigned && arg.negative)
        sign = L"-";
    else if (isSigned && (directive.plus || directive.blank))
        sign = directive.plus ? L"+" : L" ";

    const size_t length = sign.size() + digits.size();
    const size_t padding = size_t(directive.width) > length ? size_t(directive.width) - length : 0;
    const bool isFinite = !isDouble || std::isfinite(arg.number);
    // Zeros go between sign and digits: %06.1f writes -2.5 as -002.5. As in printf, they give way
    // to left alignment, to infinity and NaN, and to a precision given for whole numbers.
    const bool zeros = directive.zero && !directive.left && isFinite && (isDouble || directive.precision < 0);
    if (!zeros && !directive.left) out.append(padding, L' ');
    out += sign;
    if (zeros) out.append(padding, L'0');
    out.append(digits.begin(), digits.end());
    if (directive.left) out.append(padding, L' ');
}

void WriteText(std::wstring& out, const Directive& directive, std::wstring_view text) {
    // Cuts before padding: %4.2s writes abc as two blanks and ab.
    if (directive.precision >= 0) text = text.substr(0, size_t(directive.precision));
    const size_t padding = size_t(directive.width) > text.size() ? size_t(directive.width) - text.size() : 0;
    if (!directive.left) out.append(padding, L' ');
    out += text;
    if (directive.left) out.append(padding, L' ');
}
}  // namespace

// Copies the text between directives and gives each directive the next argument, except %%, which
// takes none. `args` must hold at least as many arguments as there are other directives, in their
// order.
AString Write(std::wstring_view format, std::span<const Argument> args) {
    std::wstring out;
    for (size_t at = 0, used = 0; at < format.size();) {
        const size_t percent = std::min(format.find(L'%', at), format.size());
        out += format.substr(at, percent - at);
        if (percent == format.size()) break;
        at = percent + 1;
        const Directive directive = ReadDirective(format, at);
        if (directive.kind == L'%')
            out += L'%';
        else if (directive.kind == L's')
            WriteText(out, directive, args[used++].text);
        else
            WriteNumber(out, directive, args[used++]);
    }
    return out;
}
}  // namespace format_detail
