#pragma once

#include "plinth/FileSystem.h"

// The few steps that each system takes in its own way, in Posix.cpp and Windows.cpp. These two sources also define
// GetKind, GetOwnKind, Lock and the destructor of Handle. When the system refuses a step, that throws files::Error
// unless a comment says otherwise.

namespace files::system {

#ifdef _WIN32
inline constexpr wchar_t k_Separator = L'\\';
inline constexpr bool k_HasDrives = true;
#else
inline constexpr char k_Separator = '/';
inline constexpr bool k_HasDrives = false;
#endif

NativeText EncodePath(const std::string& text);  // `text` has '/' between its names
NativeText EncodeName(std::string_view name);
std::string Decode(const NativeText& pathOrName);
NativeText MakeAbsolute(const Path& path);
NativeText GetProgramPath();
std::string DescribeError(int code);

std::vector<std::pair<NativeText, Kind>> List(const Path& folder);  // in any order, with "." and ".."
void MakeFolder(const Path& path);                                  // there may be one already
bool MakeFile(const Path& path);                                    // false when the name is taken
bool Remove(const Path& path, Kind kind) noexcept;                  // a folder must be empty; false when refused
void FlushFolder(const Path& folder);                               // so that new names reach the disk

Handle OpenToRead(const Path& path);  // empty when the file is not there
std::uint64_t GetSize(const Handle& file, const Path& path);
// Both return how many bytes they moved, which is at least one.
std::size_t Read(const Handle& file, const Path& path, std::uint64_t position, char* to, std::size_t size);
std::size_t Write(const Handle& file, const Path& path, std::uint64_t position, const char* from, std::size_t size);

// Opens an empty file beside `path`. Nobody else writes it before PutInPlace or Discard, which both close it.
Handle OpenTemporary(const Path& path, Path& temporary);
void PutInPlace(Handle& file, const Path& temporary, const Path& path);
void Discard(Handle& file, const Path& temporary) noexcept;

}  // namespace files::system
