#pragma once

#include <compare>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace i18n {
enum TEncoding { kUTF8OrSystem = 0, kSystem = 1, kUTF8 = 3 };
}  // namespace i18n

template <class... A>
struct FormatString;  // a wide literal, checked against A... by the compiler
template <class... A>
using FormatText = FormatString<std::type_identity_t<A>...>;

class AString {  // wide text in a std::wstring
public:
    AString() = default;
    AString(const wchar_t* text);
    AString(std::wstring text);
    explicit AString(std::wstring_view text);
    AString(std::string_view bytes, i18n::TEncoding encoding);  // bad bytes become U+FFFD
    operator std::wstring_view() const;
    std::string UTF8() const;
    std::string GetBytes(i18n::TEncoding encoding) const;  // '?' for what the encoding lacks
    size_t size() const;
    bool empty() const;
    AString& operator+=(std::wstring_view tail);
    friend AString operator+(AString head, std::wstring_view tail);
    AString Mid(size_t from, size_t count = std::wstring::npos) const;
    AString Right(size_t count) const;
    AString ToUpper() const;
    AString ToLower() const;
    AString Trimmed() const;

    bool operator==(const AString& other) const;  // exact
    std::strong_ordering operator<=>(const AString& other) const;
    int CompareNoCase(std::wstring_view other) const;  // -1, 0, 1; folds ASCII, Latin-1, Greek and Cyrillic, as ToUpper
    bool Match(std::wstring_view pattern, AString* first = nullptr, AString* second = nullptr) const;
    bool MatchNoCase(std::wstring_view pattern) const;
    bool IsNumber(int& number, AString* rest = nullptr) const;  // decimal; with rest it need only begin with one
    std::vector<AString> TokenizeString(std::wstring_view separators, bool keepEmpty = false) const;
    template <class... A>
    static AString Format(FormatText<A...> format, const A&... args);
};
template <>
struct std::hash<AString> {
    size_t operator()(const AString& text) const noexcept;
};
struct NoCaseLess {
    bool operator()(const AString& a, const AString& b) const;
};  // for maps that ignore case
