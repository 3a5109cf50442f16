/*
 * Carries out the file steps of System.h through the wide character calls of Windows, then the
 * environment and the program arguments. EncodePath makes paths absolute and verbatim, and Decode
 * turns them back into text with '/'. Patiently repeats calls that another program may block
 * briefly, tests of GetLastError pick out the expected outcomes, and Fail throws for the rest.
 * Saving runs from OpenTemporary through Write to PutInPlace or Discard, which both close the file
 * before they touch its name.
 */
#ifdef _WIN32

#include <windows.h>
// after windows.h
#include <shellapi.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "System.h"
#include "plinth/Files.h"
#include "plinth/LargePages.h"

namespace files {

namespace {

// After these prefixes the system takes paths of any length, and takes every name literally, even "NUL" and "b.".
constexpr std::wstring_view k_Verbatim = L"\\\\?\\", k_VerbatimShare = L"\\\\?\\UNC\\";
// k_Device begins with k_Share, so MakeVerbatim has to test for it first.
constexpr std::wstring_view k_Share = L"\\\\", k_Device = L"\\\\.\\";

constexpr DWORD k_LongestPath = 32768;
constexpr DWORD k_ShareAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
constexpr std::size_t k_LargestTransfer = 1 << 30;

[[noreturn]] void Fail(const char* action, const Path& path, DWORD code = GetLastError()) {
    if (code == ERROR_NOT_ENOUGH_MEMORY || code == ERROR_OUTOFMEMORY) throw std::bad_alloc();
    throw Error(action, path, static_cast<int>(code));
}

bool IsAbsent() {
    const DWORD code = GetLastError();
    return code == ERROR_FILE_NOT_FOUND || code == ERROR_PATH_NOT_FOUND || code == ERROR_INVALID_NAME;
}

// Repeats a call that the system may refuse only for a moment: a file can't be opened while it is being replaced, and
// can't be replaced while somebody reads it.
template <class Call>
bool Patiently(Call succeeds) {
    constexpr int k_Attempts = 200, k_Milliseconds = 5;
    for (int attempt = 1; !succeeds(); ++attempt) {
        const DWORD code = GetLastError();
        // The last attempt returns without sleeping, so a lasting refusal takes 199 pauses, about
        // a second. The last error is then still that of the call, and callers go on to test it.
        if (attempt == k_Attempts || (code != ERROR_SHARING_VIOLATION && code != ERROR_ACCESS_DENIED)) return false;
        Sleep(k_Milliseconds);
    }
    return true;
}

const wchar_t* NameOf(const Path& path) { return path.GetNative().c_str(); }
HANDLE NumberOf(const Handle& file) { return reinterpret_cast<HANDLE>(file.Get()); }

Handle Open(const Path& path, DWORD access, DWORD share, DWORD disposition, DWORD flags = FILE_ATTRIBUTE_NORMAL) {
    return Handle(reinterpret_cast<std::intptr_t>(
        CreateFileW(NameOf(path), access, share, nullptr, disposition, flags, nullptr)));
}

// Returns an empty handle when the name is taken.
Handle OpenNew(const Path& path) {
    // Without FILE_SHARE_DELETE nobody can rename or delete the file while it is open, its own
    // writer included.
    Handle file = Open(path, GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE, CREATE_NEW);
    if (!file && GetLastError() != ERROR_FILE_EXISTS) Fail("Can't write", path);
    return file;
}

// Junctions and mounted volumes count as links too.
Kind KindOf(DWORD attributes) {
    // A link to a folder has the directory attribute too, so links are tested first.
    if (attributes & FILE_ATTRIBUTE_REPARSE_POINT) return Kind::kLink;
    return attributes & FILE_ATTRIBUTE_DIRECTORY ? Kind::kFolder : Kind::kFile;
}

OVERLAPPED At(std::uint64_t position) {
    OVERLAPPED at{};
    // Position 4294967301 becomes Offset 5 and OffsetHigh 1.
    at.Offset = static_cast<DWORD>(position);
    at.OffsetHigh = static_cast<DWORD>(position >> 32);
    return at;
}
// A bare cast would turn 4 GiB into 0. Requests above 1 GiB are cut to that, and Read and Write
// return the smaller count.
DWORD Limit(std::size_t size) { return static_cast<DWORD>(std::min(size, k_LargestTransfer)); }

// The path as the system would take it without a prefix: absolute, and without "." and "..".
NativeText GetFullPath(const NativeText& path) {
    NativeText full(MAX_PATH, L'\0');
    for (;;) {
        // When the buffer is too small, the result counts the terminating zero as well. A full
        // path of 300 characters gives 301, the text grows to that, and the second call returns
        // 300, which fits. A failure returns 0 and so ends as an empty text.
        const DWORD size = GetFullPathNameW(path.c_str(), static_cast<DWORD>(full.size()), full.data(), nullptr);
        const bool fits = size < full.size();
        full.resize(size);
        if (fits) return full;
    }
}

// Turns C:\a\..\b into \\?\C:\b and \\server\share into \\?\UNC\server\share. The full path must
// come first, since after the prefix the system no longer resolves "..". Device paths such as
// \\.\NUL stay as they are.
NativeText MakeVerbatim(const NativeText& path) {
    if (path.starts_with(k_Verbatim)) return path;
    const NativeText full = GetFullPath(path);
    if (full.empty() || full.starts_with(k_Device)) return full;
    return full.starts_with(k_Share) ? NativeText(k_VerbatimShare) + full.substr(k_Share.size())
                                     : NativeText(k_Verbatim) + full;
}

}  // namespace

Handle::~Handle() {
    if (*this) CloseHandle(NumberOf(*this));
}

Kind GetOwnKind(const Path& path) {
    if (path.GetNative().empty()) return Kind::kNothing;
    DWORD attributes;
    if (Patiently([&] { return (attributes = GetFileAttributesW(NameOf(path))) != INVALID_FILE_ATTRIBUTES; }))
        return KindOf(attributes);
    if (!IsAbsent()) Fail("Can't reach", path);
    return Kind::kNothing;
}

Kind GetKind(const Path& path) {
    if (const Kind own = GetOwnKind(path); own != Kind::kLink) return own;
    // Opened without FILE_FLAG_OPEN_REPARSE_POINT, the link leads to its target. Folders can be
    // opened only with FILE_FLAG_BACKUP_SEMANTICS.
    const Handle target = Open(path, FILE_READ_ATTRIBUTES, k_ShareAll, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS);
    if (!target && IsAbsent()) return Kind::kNothing;
    BY_HANDLE_FILE_INFORMATION status;
    if (!target || !GetFileInformationByHandle(NumberOf(target), &status)) Fail("Can't reach", path);
    // Only the directory bit is kept, so that KindOf can't answer kLink for a target that has a
    // reparse point of its own.
    return KindOf(status.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY);
}

Handle Lock(const Path& path) {
    // The share mode is the lock: a second Lock also wants to write, which the first doesn't
    // share, so it meets a sharing violation and returns an empty handle. OpenToRead still gets
    // in.
    Handle file = Open(path, GENERIC_WRITE, FILE_SHARE_READ, OPEN_EXISTING);
    if (!file && GetLastError() != ERROR_SHARING_VIOLATION) Fail("Can't lock", path);
    return file;
}

NativeText system::EncodePath(const std::string& text) {
    NativeText path = EncodeName(text);
    // Comes before MakeVerbatim, which recognizes a prefix only with backslashes and hands such a
    // path on unchanged.
    std::ranges::replace(path, L'/', k_Separator);
    return path.empty() ? path : MakeVerbatim(path);
}

NativeText system::EncodeName(std::string_view name) {
    return NativeText(std::wstring_view(AString(name, i18n::kUTF8)));
}

std::string system::Decode(const NativeText& pathOrName) {
    NativeText plain = pathOrName;
    // \\?\UNC\server\x becomes //server/x, and \\?\C:\b becomes C:/b. A first colon at index 5
    // shows a drive; other verbatim paths keep their prefix.
    if (plain.starts_with(k_VerbatimShare))
        plain.replace(0, k_VerbatimShare.size(), k_Share);
    else if (plain.starts_with(k_Verbatim) && plain.find(L':') == k_Verbatim.size() + 1)
        plain.erase(0, k_Verbatim.size());
    std::ranges::replace(plain, k_Separator, L'/');
    return AString(std::move(plain)).UTF8();
}

std::string system::DescribeError(int code) {
    wchar_t text[512];
    constexpr DWORD k_Flags =
        FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS | FORMAT_MESSAGE_MAX_WIDTH_MASK;
    const DWORD size = FormatMessageW(k_Flags, nullptr, static_cast<DWORD>(code), 0, text, std::size(text), nullptr);
    const std::wstring_view sentence(text, size);
    if (sentence.empty()) return "Error " + std::to_string(code);
    return AString(sentence.substr(0, sentence.find_last_not_of(L". \r\n") + 1)).UTF8();
}

NativeText system::MakeAbsolute(const Path& path) { return path.GetNative(); }

NativeText system::GetProgramPath() {
    NativeText path(k_LongestPath, L'\0');
    path.resize(GetModuleFileNameW(nullptr, path.data(), k_LongestPath));
    return path.empty() ? path : MakeVerbatim(path);
}

std::vector<std::pair<NativeText, Kind>> system::List(const Path& folder) {
    std::vector<std::pair<NativeText, Kind>> entries;
    WIN32_FIND_DATAW entry;
    const Path all = folder / "*";
    const HANDLE first = FindFirstFileW(NameOf(all), &entry);
    if (first == INVALID_HANDLE_VALUE) {
        const DWORD code = GetLastError();  // an empty drive has not even "."
        // GetKind tells an empty drive from a folder that is not there.
        if (code == ERROR_FILE_NOT_FOUND && GetKind(folder) == Kind::kFolder) return entries;
        Fail("Can't list", folder, code);
    }
    const std::unique_ptr<void, decltype(&FindClose)> search(first, &FindClose);
    // FindFirstFileW has already filled in one entry, so it is stored before the next is asked
    // for.
    do entries.emplace_back(entry.cFileName, KindOf(entry.dwFileAttributes));
    while (FindNextFileW(first, &entry));
    if (GetLastError() != ERROR_NO_MORE_FILES) Fail("Can't list", folder);
    return entries;
}

void system::MakeFolder(const Path& path) {
    if (CreateDirectoryW(NameOf(path), nullptr)) return;
    const DWORD code = GetLastError();
    if (code != ERROR_ALREADY_EXISTS || GetKind(path) != Kind::kFolder) Fail("Can't make directory", path, code);
}

bool system::MakeFile(const Path& path) { return bool(OpenNew(path)); }

// A link to a folder must be deleted like a folder, and a link to a file like a file. So a link is tried as both.
bool system::Remove(const Path& path, Kind kind) noexcept {
    return (kind != Kind::kFolder && DeleteFileW(NameOf(path))) ||
           (kind != Kind::kFile && RemoveDirectoryW(NameOf(path)));
}

void system::FlushFolder(const Path&) {}  // Windows does this by itself

Handle system::OpenToRead(const Path& path) {
    Handle file;
    // Each attempt replaces `file`, so after a failure it is empty.
    const auto open = [&] { return bool(file = Open(path, GENERIC_READ, k_ShareAll, OPEN_EXISTING)); };
    if (!Patiently(open) && !IsAbsent()) Fail("Can't open", path);
    return file;
}

std::uint64_t system::GetSize(const Handle& file, const Path& path) {
    LARGE_INTEGER size;
    if (!GetFileSizeEx(NumberOf(file), &size)) Fail("Can't read", path);
    return static_cast<std::uint64_t>(size.QuadPart);
}

std::size_t system::Read(const Handle& file, const Path& path, std::uint64_t position, char* to, std::size_t size) {
    OVERLAPPED at = At(position);
    DWORD count = 0;
    if (!ReadFile(NumberOf(file), to, Limit(size), &count, &at)) Fail("Can't read", path);
    // ReadFile may succeed with no bytes, and then the last error says nothing, so the code is
    // given.
    if (!count) Fail("Can't read", path, ERROR_HANDLE_EOF);
    return count;
}

std::size_t system::Write(const Handle& file, const Path& path, std::uint64_t position, const char* from,
                          std::size_t size) {
    OVERLAPPED at = At(position);
    DWORD count = 0;
    if (!WriteFile(NumberOf(file), from, Limit(size), &count, &at)) Fail("Can't write", path);
    if (!count) Fail("Can't write", path, ERROR_WRITE_FAULT);
    return count;
}

// Each writer has a temporary file of its own. Writers can't take turns with a common one, since a file must be closed
// before it is renamed, and closing it ends the lock.
Handle system::OpenTemporary(const Path& path, Path& temporary) {
    static LONG count = 0;
    for (;;) {
        // Threads draw different numbers, and the process id keeps programs apart, as in
        // "a.txt.4120-1~". If a crash left that name behind, OpenNew returns an empty handle and
        // the next number is tried.
        const LONG number = InterlockedIncrement(&count);
        temporary = path + ("." + std::to_string(GetCurrentProcessId()) + "-" + std::to_string(number) + "~");
        if (Handle file = OpenNew(temporary)) return file;
    }
}

void system::PutInPlace(Handle& file, const Path& temporary, const Path& path) {
    if (!FlushFileBuffers(NumberOf(file))) Fail("Can't write", temporary);
    // Must be closed before the move, since OpenNew doesn't share deletion, which renaming needs.
    // If the move fails, Discard can still remove the temporary file by its name.
    file = {};
    constexpr DWORD k_Flags = MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH;
    if (!Patiently([&] { return MoveFileExW(NameOf(temporary), NameOf(path), k_Flags); })) Fail("Can't replace", path);
}

void system::Discard(Handle& file, const Path& temporary) noexcept {
    // An open file could not be deleted here, so closing comes first, the reverse of Posix.cpp.
    file = {};
    Remove(temporary, Kind::kFile);
}

}  // namespace files

// On Windows large pages need a privilege that users don't have.
void memory::PreferLargePages(void*, std::size_t) noexcept {}

AString GetEnvText(const AString& name) {
    const wchar_t* text = _wgetenv(std::wstring(std::wstring_view(name)).c_str());
    return text ? text : L"";
}

// The arguments of main have passed through a code page, which lacks most characters, so they are fetched anew.
std::vector<AString> GetProgramArguments(int, char**) {
    int count = 0;
    // The array and its texts are one block, freed by a single LocalFree.
    const std::unique_ptr<wchar_t*, decltype(&LocalFree)> texts(CommandLineToArgvW(GetCommandLineW(), &count),
                                                                &LocalFree);
    if (!texts) throw std::bad_alloc();
    return std::vector<AString>(texts.get() + 1, texts.get() + count);
}

#endif
