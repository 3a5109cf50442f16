#include "FileSystem.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <thread>

#ifdef _WIN32
#include <io.h>
#include <share.h>
#include <windows.h>
#else
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#endif

namespace OpenAccess_4 {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const char* what, const std::string& path, int error) {
    throw oaException(oaError::file, std::string(what) + " '" + path + "': " + std::system_category().message(error),
                      static_cast<std::uint64_t>(error));
}
[[noreturn]] void Fail(const char* what, const std::string& path, const std::error_code& error) {
    Fail(what, path, error.value());
}

#ifdef _WIN32

FilePointer OpenToRead(const std::string& path) { return FilePointer(_wfopen(PathOf(path).c_str(), L"rbN")); }
FilePointer OpenReplacement(const std::string& path) {
    return FilePointer(_wfsopen(PathOf(path).c_str(), L"wbN", _SH_DENYRW));
}
FilePointer OpenNew(const std::string& path) { return FilePointer(_wfopen(PathOf(path).c_str(), L"wbxN")); }
int SeekFile(std::FILE* file, std::uint64_t position, int origin) {
    return _fseeki64(file, static_cast<long long>(position), origin);
}
std::int64_t TellFile(std::FILE* file) { return _ftelli64(file); }
int FlushToDisk(std::FILE* file) { return std::fflush(file) || _commit(_fileno(file)); }

void FlushDirectoryOf(const std::string&) {}  // the system does it

void Replace(FilePointer& file, const std::string& from, const std::string& to) {
    file.reset();  // an open one can't be renamed
    // A reader that has the old file open holds it for a moment only.
    for (const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);;) {
        if (MoveFileExW(PathOf(from).c_str(), PathOf(to).c_str(), MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH)) {
            return;
        }
        const DWORD error = GetLastError();
        const bool held = error == ERROR_SHARING_VIOLATION || error == ERROR_ACCESS_DENIED;
        if (!held || std::chrono::steady_clock::now() > end) Fail("Can't replace", to, static_cast<int>(error));
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

void Remove(FilePointer& file, const std::string& path) {
    file.reset();
    _wremove(PathOf(path).c_str());
}

#else

// All descriptors close on exec, so that no program started by the host keeps a file or a lock.
FilePointer OpenToRead(const std::string& path) { return FilePointer(std::fopen(PathOf(path).c_str(), "rbe")); }
FilePointer OpenNew(const std::string& path) { return FilePointer(std::fopen(PathOf(path).c_str(), "wbxe")); }

// Processes that replace the same file do it one after the other: each keeps its replacement locked until that has the
// file's name or is removed. Whoever waited for the lock may by then have got the file itself, and begins anew.
FilePointer OpenReplacement(const std::string& path) {
    for (;;) {
        const int descriptor = open(PathOf(path).c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
        if (descriptor < 0) return nullptr;
        while (flock(descriptor, LOCK_EX) && errno == EINTR) {
        }
        struct stat locked, named;
        const bool isOurs = !fstat(descriptor, &locked) && !stat(PathOf(path).c_str(), &named) &&
                            locked.st_ino == named.st_ino && locked.st_dev == named.st_dev;
        if (isOurs && !ftruncate(descriptor, 0)) return FilePointer(fdopen(descriptor, "wb"));
        const int error = errno;
        close(descriptor);
        errno = error;
        if (isOurs) return nullptr;
    }
}

int SeekFile(std::FILE* file, std::uint64_t position, int origin) {
    return fseeko(file, static_cast<off_t>(position), origin);
}
std::int64_t TellFile(std::FILE* file) { return ftello(file); }
int FlushToDisk(std::FILE* file) { return std::fflush(file) || fsync(fileno(file)); }

// A new name must reach the disk too. Some file systems can't flush a directory, and need not.
void FlushDirectoryOf(const std::string& path) {
    const int directory = open(PathOf(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (directory < 0) Fail("Can't flush the directory of", path, errno);
    const int error = fsync(directory) ? errno : 0;
    close(directory);
    if (error && error != EINVAL) Fail("Can't flush the directory of", path, error);
}

void Replace(FilePointer& file, const std::string& from, const std::string& to) {
    if (std::rename(PathOf(from).c_str(), PathOf(to).c_str())) Fail("Can't replace", to, errno);
    file.reset();
    FlushDirectoryOf(to);
}

void Remove(FilePointer& file, const std::string& path) {
    unlink(PathOf(path).c_str());
    file.reset();
}

#endif

}  // namespace

fs::path PathOf(const std::string& text) {
    std::u8string utf8(text.begin(), text.end());
    std::replace(utf8.begin(), utf8.end(), u8'\\', u8'/');
    try {
        return fs::path(utf8);
    } catch (const std::system_error&) {
        throw oaException(oaError::badArgument, "Path '" + text + "' is not UTF-8.");
    }
}

std::string TextOf(const fs::path& path) {
    const std::u8string utf8 = path.generic_u8string();
    return {utf8.begin(), utf8.end()};
}

std::string MakeAbsolute(const std::string& path) {
    std::error_code error;
    const fs::path absolute = fs::absolute(PathOf(path), error);
    if (error) Fail("Can't find", path, error);
    return TextOf(absolute.has_filename() ? absolute : absolute.parent_path());
}

bool FileExists(const std::string& path) {
    std::error_code error;
    return fs::is_regular_file(PathOf(path), error);
}

void MakeDirectories(const std::string& path) {
    std::error_code error;
    fs::create_directories(PathOf(path), error);
    if (error) Fail("Can't make directory", path, error);
}

bool MakeFile(const std::string& path) {
    if (OpenNew(path)) {
        FlushDirectoryOf(path);
        return true;
    }
    if (errno != EEXIST) Fail("Can't write", path, errno);
    return false;
}

std::vector<std::string> GetDirectories(const std::string& path) {
    std::error_code error;
    std::vector<std::string> names;
    for (fs::directory_iterator entry(PathOf(path), error), end; !error && entry != end; entry.increment(error)) {
        std::error_code vanished;
        if (entry->is_directory(vanished)) names.push_back(TextOf(entry->path().filename()));
    }
    if (error) Fail("Can't list", path, error);
    std::sort(names.begin(), names.end());
    return names;
}

std::optional<InputFile> InputFile::Open(const std::string& path) {
    if (!FileExists(path)) return std::nullopt;
    FilePointer handle = OpenToRead(path);
    if (!handle) {
        if (errno == ENOENT) return std::nullopt;
        Fail("Can't open", path, errno);
    }
    std::setvbuf(handle.get(), nullptr, _IONBF, 0);  // the callers read in large pieces
    InputFile file(path, std::move(handle));
    const std::int64_t size = SeekFile(file.m_File.get(), 0, SEEK_END) ? -1 : TellFile(file.m_File.get());
    if (size < 0) Fail("Can't read", path, errno);
    file.m_Size = static_cast<std::uint64_t>(size);
    file.Seek(0);
    return file;
}

void InputFile::Seek(std::uint64_t position) {
    if (SeekFile(m_File.get(), position, SEEK_SET)) Fail("Can't read", m_Path, errno);
}

void InputFile::Read(char* to, std::size_t size) {
    errno = 0;
    if (std::fread(to, 1, size, m_File.get()) != size) Fail("Can't read", m_Path, errno ? errno : EIO);
}

FileReplacement::FileReplacement(const std::string& path)
    : m_Path(path), m_Temporary(path + "~"), m_File(OpenReplacement(m_Temporary)) {
    if (!m_File) Fail("Can't write", m_Temporary, errno);
    std::setvbuf(m_File.get(), nullptr, _IONBF, 0);
}

FileReplacement::~FileReplacement() {
    if (!m_Committed) Remove(m_File, m_Temporary);  // the failure that led here is the one to report
}

void FileReplacement::Seek(std::uint64_t position) {
    if (SeekFile(m_File.get(), position, SEEK_SET)) Fail("Can't write", m_Temporary, errno);
}

void FileReplacement::Write(const char* from, std::size_t size) {
    if (std::fwrite(from, 1, size, m_File.get()) != size) Fail("Can't write", m_Temporary, errno);
}

void FileReplacement::Commit() {
    if (FlushToDisk(m_File.get())) Fail("Can't write", m_Temporary, errno);
    Replace(m_File, m_Temporary, m_Path);
    m_Committed = true;
}

#ifdef _WIN32

FileLock::FileLock(const std::string& path) {
    const HANDLE handle = CreateFileW(PathOf(path).c_str(), GENERIC_WRITE, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                      FILE_ATTRIBUTE_NORMAL, nullptr);
    if (handle == INVALID_HANDLE_VALUE) {
        const DWORD error = GetLastError();
        if (error == ERROR_SHARING_VIOLATION) throw oaException(oaError::locked, "'" + path + "' is locked.", error);
        Fail("Can't lock", path, static_cast<int>(error));
    }
    m_Handle = reinterpret_cast<std::intptr_t>(handle);
}

FileLock::~FileLock() { CloseHandle(reinterpret_cast<HANDLE>(m_Handle)); }

#else

FileLock::FileLock(const std::string& path) {
    const int descriptor = open(PathOf(path).c_str(), O_RDWR | O_CLOEXEC);
    if (descriptor < 0) Fail("Can't lock", path, errno);
    if (flock(descriptor, LOCK_EX | LOCK_NB)) {
        const int error = errno;
        close(descriptor);
        if (error == EWOULDBLOCK) {
            throw oaException(oaError::locked, "'" + path + "' is locked.", static_cast<std::uint64_t>(error));
        }
        Fail("Can't lock", path, error);
    }
    m_Handle = descriptor;
}

FileLock::~FileLock() { close(static_cast<int>(m_Handle)); }

#endif

}  // namespace OpenAccess_4
