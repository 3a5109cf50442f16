#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "plinth/Text.h"

// Files and folders, alike on every system. What always holds:
// - "It is not there" is an answer; "I could not look" is a files::Error.
// - The name of an entry may hold any characters, since only the constructor of a Path looks for separators.
// - Deleting never follows a link.
// - No destructor allocates, so running out of memory leaves no file open, locked or half written.

namespace files {

#ifdef _WIN32
using NativeText = std::wstring;
#else
using NativeText = std::string;
#endif

// The place of a file or folder. The empty path names nothing, and every path made from it is empty, too.
class Path {
public:
    Path() = default;
    // Takes UTF-8 text in which both '\' and '/' separate names. Separators at its end mean nothing.
    Path(std::string text);
    Path(const char* text) : Path(std::string(text)) {}
    Path(const AString& text) : Path(text.UTF8()) {}

    Path operator/(std::string_view name) const;    // one entry of this folder
    Path operator+(std::string_view ending) const;  // this path with a longer last name
    Path GetFolder() const;                         // without the last name; a root stays
    Path GetAbsolute() const;
    std::string GetName() const;  // the last name

    const std::string& GetText() const { return m_Text; }     // for people; '/' separates
    const NativeText& GetNative() const { return m_Native; }  // for the system's own calls
    bool operator==(const Path& other) const { return m_Native == other.m_Native; }

private:
    friend std::vector<struct Entry> List(const Path&);
    friend Path GetProgramPath();
    Path(std::string text, NativeText native) : m_Text(std::move(text)), m_Native(std::move(native)) {}
    Path GetEntry(std::string_view name, const NativeText& nativeName) const;

    std::string m_Text;
    NativeText m_Native;
};

// A refusal of the system, as in "Can't list 'db/layout1': Permission denied".
class Error : public std::runtime_error {
public:
    Error(const char* action, const Path& path, int code);
    int GetCode() const { return m_Code; }  // errno, or on Windows the last error

private:
    int m_Code;
};

// --- Looking

enum class Kind { kNothing, kFile, kFolder, kLink, kOther };  // kOther: a pipe, a device

Kind GetKind(const Path& path);     // follows links, so it never returns kLink
Kind GetOwnKind(const Path& path);  // doesn't follow a link
inline bool Exists(const Path& path) { return GetKind(path) != Kind::kNothing; }

struct Entry {
    std::string name;
    Path path;
    Kind kind;  // as from GetOwnKind
};
// What a folder holds, without "." and "..", in the order of the names' bytes. The folder must exist.
std::vector<Entry> List(const Path& folder);

// Whether `path` is `folder` followed by names, with no link or ".." on the way, so that deleting it touches nothing
// elsewhere. The last name may be that of a link, or of nothing yet.
bool IsBelow(const Path& path, const Path& folder);

Path GetProgramPath();  // the running executable; empty when the system doesn't tell

// --- Making and deleting

void MakeFolders(const Path& path);  // makes the folder and all missing ones above it
bool MakeFile(const Path& path);     // makes an empty file; false when the name is taken

// Deletes a file, a link, or a folder with all that it holds. False when nothing was there or anything is left over.
bool Delete(const Path& path);

// --- Open files. Programs that the process starts inherit none of them

// The system's number of an open file. The file is closed when the handle is destroyed.
class Handle {
public:
    Handle() = default;
    explicit Handle(std::intptr_t number) : m_Number(number) {}
    Handle(Handle&& other) noexcept : m_Number(std::exchange(other.m_Number, k_None)) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(m_Number, other.m_Number);
        return *this;
    }
    ~Handle();

    explicit operator bool() const { return m_Number != k_None; }
    std::intptr_t Get() const { return m_Number; }

private:
    static constexpr std::intptr_t k_None = -1;
    std::intptr_t m_Number = k_None;
};

// A file that is open for reading. If it is replaced meanwhile, this still reads the old one.
class InputFile {
public:
    static std::optional<InputFile> Open(const Path& path);  // nullopt when no file is there

    const Path& GetPath() const { return m_Path; }
    std::uint64_t GetSize() const { return m_Size; }
    void Seek(std::uint64_t position) { m_Position = position; }
    void Read(char* to, std::size_t size);  // throws when fewer bytes are left

private:
    InputFile(const Path& path, Handle handle);

    Path m_Path;
    Handle m_Handle;
    std::uint64_t m_Size, m_Position = 0;
};
std::optional<std::string> ReadAll(const Path& path);  // nullopt when no file is there

// Writes the new content of a file to a temporary file beside it, which Commit then puts in the place of the old file.
// So readers find either the old content or the new one, even after a crash. Without Commit nothing is left behind. If
// several replace one file at once, the last one wins.
class Replacement {
public:
    explicit Replacement(const Path& path);
    ~Replacement();
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

    void Seek(std::uint64_t position) { m_Position = position; }
    void Write(const char* from, std::size_t size);
    void Commit();

private:
    Path m_Path, m_Temporary;
    Handle m_Handle;
    std::uint64_t m_Position = 0;
    bool m_IsCommitted = false;
};
void WriteAll(const Path& path, std::string_view content);  // through a Replacement

// Locks a file, which must be writable, until the handle or the process ends. Until then nobody else can lock it, not
// even this process. Returns an empty handle when the file is locked already.
Handle Lock(const Path& path);

}  // namespace files
