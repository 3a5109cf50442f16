#include "plinth/Files.h"

#include <algorithm>
#include <cstdlib>

#ifdef _WIN32
#include <windows.h>
#endif

namespace fs = std::filesystem;

namespace {
constexpr std::wstring_view k_Separators = L"\\/";

size_t GetNameBegin(std::wstring_view path) { return path.find_last_of(k_Separators) + 1; }  // 0 without a separator

AString GetText(const fs::path& path) {
    const std::u8string bytes = path.u8string();
    return AString(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()), i18n::kUTF8);
}
}  // namespace

LongFileName::LongFileName(const AString& name, const AString& folder) : m_Path(folder) {
    CFileUtilities::AddSlash(m_Path);
    m_Path += name;
}

AString LongFileName::DirPath() const { return m_Path.Mid(0, GetNameBegin(m_Path)); }
AString LongFileName::NameWithExt() const { return m_Path.Mid(GetNameBegin(m_Path)); }

fs::path LongFileName::GetNative() const {
    std::string bytes = m_Path.UTF8();
    std::ranges::replace(bytes, '\\', '/');
    return fs::path(std::u8string(bytes.begin(), bytes.end())).make_preferred();
}

bool LFN_Exists(const LongFileName& file) {
    std::error_code error;
    return fs::exists(file.GetNative(), error);
}

bool LFN_Delete(const LongFileName& file) {
    // With a separator at its end, the path of a link would mean what the link leads to.
    fs::path path = file.GetNative();
    if (!path.has_filename()) path = path.parent_path();
    std::error_code error;
    const auto count = fs::remove_all(path, error);
    return !error && count > 0;
}

std::vector<FolderEntry> LFN_List(const LongFileName& folder) {
    std::vector<FolderEntry> entries;
    std::error_code error, ignored;
    for (fs::directory_iterator entry(folder.GetNative(), error), end; !error && entry != end; entry.increment(error))
        entries.push_back(
            {GetText(entry->path().filename()), entry->is_directory(ignored), entry->is_symlink(ignored)});
    std::ranges::sort(entries, {}, &FolderEntry::name);
    return entries;
}

void CFileUtilities::AddSlash(AString& path) {
    const std::wstring_view text = path;
    if (text.empty() || k_Separators.find(text.back()) != text.npos) return;
    path += text.find(L'\\') != text.npos ? L"\\" : L"/";
}

void CFileUtilities::SetToBackSlashes(AString& path) {
    std::wstring text{std::wstring_view(path)};
    std::ranges::replace(text, L'/', L'\\');
    path = std::move(text);
}

#ifdef _WIN32
AString GetEnvText(const AString& name) {
    const wchar_t* text = _wgetenv(std::wstring(std::wstring_view(name)).c_str());
    return text ? text : L"";
}

LongFileName GetProgramFile() {
    std::wstring path(32768, L'\0');  // the longest that the system knows
    path.resize(GetModuleFileNameW(nullptr, path.data(), DWORD(path.size())));
    return AString(std::move(path));
}
#else
AString GetEnvText(const AString& name) {
    const char* text = std::getenv(name.UTF8().c_str());
    return text ? AString(text, i18n::kUTF8OrSystem) : AString();
}

LongFileName GetProgramFile() {
    std::error_code error;
    return GetText(fs::read_symlink("/proc/self/exe", error));
}
#endif
