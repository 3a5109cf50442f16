/*
 * Wraps content in a tag pair, unescaped, so calls can nest.
 */
#pragma once

#include "plinth/Text.h"

// <tag>content</tag>
inline AString Tagged(std::wstring_view tag, const AString& content) {
    return AString(L"<") + tag + L">" + content + L"</" + tag + L">";
}
