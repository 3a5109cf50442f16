/*
 * Implements printf-style formatting, optional case folding in comparisons, and the removal of
 * repeated points for the basic string and point list types.
 */
#include "openaccess/oaBase.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

namespace OpenAccess_4 {

void oaString::format(const char* pattern, ...) {
    std::va_list arguments, again;
    va_start(arguments, pattern);
    // The measuring call uses up its argument list, so the call that writes needs a copy.
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, pattern, arguments);
    va_end(arguments);
    std::string text(static_cast<std::size_t>(std::max(length, 0)), '\0');
    if (length > 0) std::vsnprintf(text.data(), text.size() + 1, pattern, again);
    va_end(again);
    if (length < 0) throw oaException(oaError::badArgument, std::string("Can't format '") + pattern + "'.");
    swap(text);  // only now: the arguments may point into this text
}

bool oaString::isEqual(const oaString& other, bool ignoreCase) const {
    if (!ignoreCase) return *this == other;
    // Folds ASCII letters only, so "Ä" and "ä" stay different.
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; };
    return std::equal(begin(), end(), other.begin(), other.end(), [&](char a, char b) { return lower(a) == lower(b); });
}

// With closed set, A A B A becomes A B A and then A B.
void oaPointArray::compress(bool closed) {
    erase(std::unique(begin(), end()), end());
    if (closed && size() > 1 && back() == front()) pop_back();
}

}  // namespace OpenAccess_4
