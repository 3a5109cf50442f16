#include "FileSystem.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <thread>

#ifdef _WIN32
#include <io.h>
#include <windows.h>
#else
#include <fcntl.h>
#include <sys/file.h>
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

FilePointer OpenFile(const std::string& path, bool write) {
    return FilePointer(_wfopen(PathOf(path).c_str(), write ? L"wbN" : L"rbN"));
}
int SeekFile(std::FILE* file, std::uint64_t position, int origin) {
    return _fseeki64(file, static_cast<long long>(position), origin);
}
std::int64_t TellFile(std::FILE* file) { return _ftelli64(file); }
int FlushToDisk(std::FILE* file) { return std::fflush(file) || _commit(_fileno(file)); }

void Replace(const std::string& from, const std::string& to) {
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

#else

// All descriptors close on exec, so that no program started by the host keeps a file or a lock.
FilePointer OpenFile(const std::string& path, bool write) {
    return FilePointer(std::fopen(PathOf(path).c_str(), write ? "wbe" : "rbe"));
}
int SeekFile(std::FILE* file, std::uint64_t position, int origin) {
    return fseeko(file, static_cast<off_t>(position), origin);
}
std::int64_t TellFile(std::FILE* file) { return ftello(file); }
int FlushToDisk(std::FILE* file) { return std::fflush(file) || fsync(fileno(file)); }

void Replace(const std::string& from, const std::string& to) {
    if (std::rename(PathOf(from).c_str(), PathOf(to).c_str())) Fail("Can't replace", to, errno);
    // The new name must reach the disk too. Some file systems can't flush a directory, and need not.
    const int directory = open(PathOf(to).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (directory < 0) Fail("Can't flush the directory of", to, errno);
    const int error = fsync(directory) ? errno : 0;
    close(directory);
    if (error && error != EINVAL) Fail("Can't flush the directory of", to, error);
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
    const fs::path absolute = fs::absolute(PathOf(path), error).lexically_normal();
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
    FilePointer handle = OpenFile(path, false);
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
    : m_Path(path), m_Temporary(path + "~"), m_File(OpenFile(m_Temporary, true)) {
    if (!m_File) Fail("Can't write", m_Temporary, errno);
    std::setvbuf(m_File.get(), nullptr, _IONBF, 0);
}

FileReplacement::~FileReplacement() {
    if (m_Committed) return;
    m_File.reset();
    std::error_code error;  // the failure that led here is the one to report
    fs::remove(PathOf(m_Temporary), error);
}

void FileReplacement::Seek(std::uint64_t position) {
    if (SeekFile(m_File.get(), position, SEEK_SET)) Fail("Can't write", m_Temporary, errno);
}

void FileReplacement::Write(const char* from, std::size_t size) {
    if (std::fwrite(from, 1, size, m_File.get()) != size) Fail("Can't write", m_Temporary, errno);
}

void FileReplacement::Commit() {
    if (FlushToDisk(m_File.get())) Fail("Can't write", m_Temporary, errno);
    m_File.reset();  // Windows renames no open file
    Replace(m_Temporary, m_Path);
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
