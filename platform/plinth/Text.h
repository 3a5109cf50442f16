#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace i18n {
// How text is encoded in bytes. The system encoding is Windows-1252 everywhere, so that a file reads alike on every
// system.
enum TEncoding {
    kUTF8OrSystem = 0,  // reads valid UTF-8 as such and all else as the system encoding; writes UTF-8
    kSystem = 1,
    kUTF8 = 3
};
}  // namespace i18n

template <class... A>
struct FormatString;
template <class... A>
using FormatText = FormatString<std::type_identity_t<A>...>;

// Wide text. It is ordered without regard to case; case only decides between texts that are equal otherwise. So names
// that differ only in case stand side by side. No operation depends on the process locale.
class AString {
public:
    AString() = default;
    AString(const wchar_t* text) : m_Text(text) {}
    AString(std::wstring text) : m_Text(std::move(text)) {}
    explicit AString(std::wstring_view text) : m_Text(text) {}
    AString(std::string_view bytes, i18n::TEncoding encoding);  // invalid bytes become U+FFFD

    operator std::wstring_view() const { return m_Text; }
    std::string UTF8() const { return GetBytes(i18n::kUTF8); }
    std::string GetBytes(i18n::TEncoding encoding) const;  // with '?' for characters that the encoding lacks

    size_t size() const { return m_Text.size(); }
    bool empty() const { return m_Text.empty(); }
    AString& operator+=(std::wstring_view tail) {
        m_Text += tail;
        return *this;
    }
    friend AString operator+(AString head, std::wstring_view tail) { return std::move(head += tail); }

    // The characters from index `from` on, no more than `count`; empty when the text is shorter.
    AString Mid(size_t from, size_t count = std::wstring::npos) const;
    AString Right(size_t count) const;  // the last ones, or the whole text when it is shorter
    AString ToUpper() const;
    AString ToLower() const;
    AString Trimmed() const;  // without blanks, tabs and line ends around it

    bool operator==(const AString& other) const = default;  // exact
    bool operator==(const wchar_t* other) const { return m_Text == other; }
    std::strong_ordering operator<=>(const AString& other) const;

    // -1, 0 or 1. Knows the letters of ASCII, Latin-1, Greek and Cyrillic, as ToUpper and ToLower do.
    int CompareNoCase(std::wstring_view other) const;

    // Whether the whole text fits the pattern, in which "*" stands for any characters and takes as few as it can: "*;*"
    // splits at the first ";". On success `first` and `second` receive what the first two stars stand for.
    bool Match(std::wstring_view pattern, AString* first = nullptr, AString* second = nullptr) const;
    bool MatchNoCase(std::wstring_view pattern) const;

    // Whether the text is a decimal integer, signed or not, that fits into an int. With `rest` the text need only begin
    // with one, and `rest` receives what follows it. On failure neither target changes.
    bool IsNumber(int& number, AString* rest = nullptr) const;

    // The pieces between separators. Each character of `separators` is a separator.
    std::vector<AString> TokenizeString(std::wstring_view separators, bool keepEmpty = false) const;

    // Text as from printf, always with a decimal point. Knows %d %i %u %x %f %g %G %s %p %% with the flags "-+ 0",
    // width and precision; %s takes wide text. A wrong, missing or superfluous argument does not compile. Text from
    // outside is an argument or is joined with +, never part of a format.
    template <class... A>
    static AString Format(FormatText<A...> format, const A&... args);

    friend std::ostream& operator<<(std::ostream& out, const AString& text);  // as UTF-8

private:
    std::wstring m_Text;
};

template <>
struct std::hash<AString> {
    size_t operator()(const AString& text) const noexcept { return std::hash<std::wstring_view>()(text); }
};

// For maps and sets whose keys are names without regard to case.
struct NoCaseLess {
    bool operator()(const AString& a, const AString& b) const { return a.CompareNoCase(b) < 0; }
};

// How Format works: it reads the directives of the format, and passes all arguments to one function that writes them.
namespace format_detail {
struct Directive {
    bool left = false, plus = false, blank = false, zero = false;
    int width = 0;
    int precision = -1;  // -1 when none is given
    wchar_t kind = 0;    // the letter; 0 for an unknown directive
};

constexpr int ReadCount(std::wstring_view text, size_t& at) {
    int count = 0;
    while (at < text.size() && text[at] >= L'0' && text[at] <= L'9' && count < 1000)
        count = count * 10 + int(text[at++] - L'0');
    return count;
}

// Reads the directive after a '%' and leaves `at` behind it.
constexpr Directive ReadDirective(std::wstring_view text, size_t& at) {
    Directive result;
    for (; at < text.size(); ++at) {
        if (text[at] == L'-')
            result.left = true;
        else if (text[at] == L'+')
            result.plus = true;
        else if (text[at] == L' ')
            result.blank = true;
        else if (text[at] == L'0')
            result.zero = true;
        else
            break;
    }
    result.width = ReadCount(text, at);
    if (at < text.size() && text[at] == L'.') result.precision = ReadCount(text, ++at);
    while (at < text.size() && text[at] == L'l') ++at;
    if (at < text.size() && std::wstring_view(L"diuxfgGsp%").find(text[at]) != std::wstring_view::npos)
        result.kind = text[at++];
    return result;
}

enum class Kind { kInteger, kDouble, kText, kPointer, kOther };

template <class T>
constexpr Kind GetKind() {
    if constexpr (std::floating_point<T>)
        return Kind::kDouble;
    else if constexpr (std::integral<T> || (std::is_enum_v<T> && std::convertible_to<T, long long>))
        return Kind::kInteger;
    else if constexpr (std::convertible_to<const T&, std::wstring_view>)
        return Kind::kText;
    else if constexpr (std::is_pointer_v<T>)
        return Kind::kPointer;
    else
        return Kind::kOther;
}

constexpr bool Takes(wchar_t directive, Kind kind) {
    switch (directive) {
        case L's': return kind == Kind::kText;
        case L'p': return kind == Kind::kPointer;
        case L'f':
        case L'g':
        case L'G': return kind == Kind::kDouble;
        default: return kind == Kind::kInteger;
    }
}

struct Argument {
    template <class T>
    Argument(const T& value) {
        if constexpr (GetKind<T>() == Kind::kDouble) {
            number = static_cast<double>(value);
        } else if constexpr (GetKind<T>() == Kind::kText) {
            text = value;
        } else if constexpr (GetKind<T>() == Kind::kPointer) {
            bits = reinterpret_cast<std::uintptr_t>(value);
        } else if constexpr (std::same_as<T, bool>) {
            bits = value;
        } else if constexpr (std::is_enum_v<T>) {
            *this = Argument(static_cast<std::underlying_type_t<T>>(value));
        } else {
            negative = value < T{};
            bits = static_cast<std::make_unsigned_t<T>>(value);
            magnitude = negative ? -static_cast<std::uint64_t>(value) : bits;
            return;
        }
        magnitude = bits;
    }

    double number = 0;
    std::wstring_view text;
    std::uint64_t bits = 0, magnitude = 0;  // %u and %x show `bits`; %d shows `magnitude` after the sign
    bool negative = false;
};

AString Write(std::wstring_view format, std::span<const Argument> args);
}  // namespace format_detail

// A wide literal that fits arguments of the types A; the compiler refuses others.
template <class... A>
struct FormatString {
    template <size_t N>
    consteval FormatString(const wchar_t (&literal)[N]) : text(literal, N - 1) {
        using namespace format_detail;
        constexpr Kind kinds[] = {GetKind<A>()..., Kind::kOther};
        size_t used = 0;
        for (size_t at = 0; at < text.size();) {
            if (text[at++] != L'%') continue;
            const wchar_t kind = ReadDirective(text, at).kind;
            if (!kind) throw "unknown directive in a format";
            if (kind == L'%') continue;
            if (used == sizeof...(A)) throw "a format has more directives than arguments";
            if (!Takes(kind, kinds[used++])) throw "an argument does not fit its directive in a format";
        }
        if (used != sizeof...(A)) throw "a format has fewer directives than arguments";
    }

    std::wstring_view text;
};

template <class... A>
AString AString::Format(FormatText<A...> format, const A&... args) {
    if constexpr (sizeof...(A) == 0)
        return format_detail::Write(format.text, {});
    else
        return format_detail::Write(format.text, std::initializer_list<format_detail::Argument>{args...});
}
