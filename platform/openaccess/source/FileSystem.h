#pragma once

#include <cstdio>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "openaccess/oaBase.h"

// Files as the database needs them: read at once, replaced as a whole, locked. A refusal of the operating system
// throws an oaException with the system's error number.

namespace OpenAccess_4 {

// Of UTF-8 text with either separator, and back; the text has forward slashes.
std::filesystem::path PathOf(const std::string& text);
std::string TextOf(const std::filesystem::path&);

// Absolute and without a separator at the end.
std::string MakeAbsolute(const std::string& path);

bool FileExists(const std::string& path);  // false also for a directory
void MakeDirectories(const std::string& path);
bool MakeFile(const std::string& path);                            // an empty one; false: there is one already
std::vector<std::string> GetDirectories(const std::string& path);  // the names of those in it, sorted bytewise

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FilePointer = std::unique_ptr<std::FILE, CloseFile>;

class InputFile {
public:
    // Nullopt: no such file.
    static std::optional<InputFile> Open(const std::string& path);

    const std::string& GetPath() const { return m_Path; }
    std::uint64_t GetSize() const { return m_Size; }
    void Seek(std::uint64_t position);
    void Read(char* to, std::size_t size);  // throws when fewer are left

private:
    InputFile(std::string path, FilePointer file) : m_Path(std::move(path)), m_File(std::move(file)) {}
    std::string m_Path;
    FilePointer m_File;
    std::uint64_t m_Size = 0;
};

// Writes beside a file and then takes its place, so that readers, and whoever comes after a crash, find the old content
// or the new one. Dropped without Commit, it leaves nothing behind. Processes that replace the same file take turns.
class FileReplacement {
public:
    explicit FileReplacement(const std::string& path);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    void Seek(std::uint64_t position);
    void Write(const char* from, std::size_t size);
    void Commit();

private:
    std::string m_Path, m_Temporary;
    FilePointer m_File;
    bool m_Committed = false;
};

// Holds a file against every other FileLock, of this process too. The operating system ends it with the process.
class FileLock {
public:
    // Throws `locked` when it is held elsewhere, and `file` when the file cannot be written.
    explicit FileLock(const std::string& path);
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

private:
    std::intptr_t m_Handle;
};

}  // namespace OpenAccess_4
