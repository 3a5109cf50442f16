/*
 * Joins folder and name into one path, splits a path after its last separator, and edits
 * separators, all on the text alone; the disk is never asked.
 */
#include "plinth/Files.h"

#include <algorithm>

namespace {
constexpr std::wstring_view k_Separators = L"\\/";

size_t GetNameBegin(std::wstring_view path) { return path.find_last_of(k_Separators) + 1; }  // 0 without a separator
}  // namespace

LongFileName::LongFileName(const AString& name, const AString& folder) : m_Path(folder) {
    CFileUtilities::AddSlash(m_Path);
    m_Path += name;
}

AString LongFileName::DirPath() const { return m_Path.Mid(0, GetNameBegin(m_Path)); }
AString LongFileName::NameWithExt() const { return m_Path.Mid(GetNameBegin(m_Path)); }

void CFileUtilities::AddSlash(AString& path) {
    const std::wstring_view text = path;
    // An empty folder stays empty; a slash there would turn the name into a path from the root.
    if (text.empty() || k_Separators.find(text.back()) != text.npos) return;
    path += text.find(L'\\') != text.npos ? L"\\" : L"/";
}

void CFileUtilities::SetToBackSlashes(AString& path) {
    std::wstring text{std::wstring_view(path)};
    std::ranges::replace(text, L'/', L'\\');
    path = std::move(text);
}
