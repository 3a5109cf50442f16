/*
 * Carries out the file steps of System.h on POSIX descriptors, then the large page hint, the
 * environment and the program arguments. After a refused call, a function first picks out by errno
 * the outcomes that its result reports, such as an absent file or a taken name, and hands the rest
 * to Fail. Saving runs from OpenTemporary through Write to PutInPlace or Discard, and the open
 * handle keeps its lock on the temporary file all that time.
 */
#ifndef _WIN32

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <system_error>

#include "System.h"
#include "plinth/Files.h"
#include "plinth/LargePages.h"

namespace files {

namespace {

// The default argument is evaluated in the caller, so errno is read before Fail does anything.
// After further calls the code must be passed, as MakeFolder does.
[[noreturn]] void Fail(const char* action, const Path& path, int code = errno) {
    if (code == ENOMEM) throw std::bad_alloc();
    throw Error(action, path, code);
}

bool IsAbsent() { return errno == ENOENT || errno == ENOTDIR; }

// Repeats the call until no signal interrupts it, and returns its result.
template <class Call>
auto Uninterrupted(Call call) {
    for (;;) {
        const auto result = call();
        if (result >= 0 || errno != EINTR) return result;
    }
}

const char* NameOf(const Path& path) { return path.GetNative().c_str(); }
int NumberOf(const Handle& file) { return static_cast<int>(file.Get()); }

// Without O_NONBLOCK, opening a pipe would wait for its other end.
Handle Open(const Path& path, int flags) {
    // O_CLOEXEC keeps started programs from inheriting the descriptor and, with it, the flock.
    return Handle(Uninterrupted([&] { return open(NameOf(path), flags | O_CLOEXEC | O_NONBLOCK, 0666); }));
}

// A link whose target is gone is kNothing with flags 0, but kLink with AT_SYMLINK_NOFOLLOW.
Kind AskKind(const Path& path, int flags) {
    struct stat status;
    if (fstatat(AT_FDCWD, NameOf(path), &status, flags)) {
        if (IsAbsent()) return Kind::kNothing;
        Fail("Can't reach", path);
    }
    if (S_ISREG(status.st_mode)) return Kind::kFile;
    if (S_ISDIR(status.st_mode)) return Kind::kFolder;
    return S_ISLNK(status.st_mode) ? Kind::kLink : Kind::kOther;
}

bool HasName(const Handle& file, const Path& path) {
    struct stat opened, named;
    if (fstat(NumberOf(file), &opened) || stat(NameOf(path), &named)) {
        if (IsAbsent()) return false;
        Fail("Can't reach", path);
    }
    return opened.st_ino == named.st_ino && opened.st_dev == named.st_dev;
}

}  // namespace

Handle::~Handle() {
    if (*this) close(NumberOf(*this));
}

Kind GetKind(const Path& path) { return AskKind(path, 0); }
Kind GetOwnKind(const Path& path) { return AskKind(path, AT_SYMLINK_NOFOLLOW); }

Handle Lock(const Path& path) {
    Handle file = Open(path, O_RDWR);
    if (file && !flock(NumberOf(file), LOCK_EX | LOCK_NB)) return file;
    // EWOULDBLOCK means that somebody else holds the lock, which the caller learns from an empty
    // handle.
    if (!file || errno != EWOULDBLOCK) Fail("Can't lock", path);
    return {};
}

NativeText system::EncodePath(const std::string& text) { return text; }
NativeText system::EncodeName(std::string_view name) { return NativeText(name); }
std::string system::Decode(const NativeText& pathOrName) { return pathOrName; }
std::string system::DescribeError(int code) { return std::generic_category().message(code); }

NativeText system::MakeAbsolute(const Path& path) {
    if (path.GetNative().starts_with('/')) return path.GetNative();
    char folder[PATH_MAX];
    if (!getcwd(folder, sizeof folder)) Fail("Can't find", path);
    // "/" and "a" give "/a", while "/home" and "a" give "/home/a".
    return folder + NativeText(folder[1] ? "/" : "") + path.GetNative();
}

NativeText system::GetProgramPath() {
    char path[PATH_MAX];
    const ssize_t size = readlink("/proc/self/exe", path, sizeof path);
    return size < 0 ? NativeText() : NativeText(path, static_cast<std::size_t>(size));
}

std::vector<std::pair<NativeText, Kind>> system::List(const Path& folder) {
    const auto closeStream = [](DIR* opened) { closedir(opened); };
    const std::unique_ptr<DIR, decltype(closeStream)> stream(opendir(NameOf(folder)));
    if (!stream) Fail("Can't list", folder);
    std::vector<std::pair<NativeText, Kind>> entries;
    // readdir returns null at the end and on failure alike. Only errno tells them apart, so it is
    // cleared before each call.
    for (errno = 0; const dirent* entry = readdir(stream.get()); errno = 0) {
        // Links and entries without a known type need a call of their own.
        const Kind kind = entry->d_type == DT_REG   ? Kind::kFile
                          : entry->d_type == DT_DIR ? Kind::kFolder
                                                    : GetOwnKind(folder / entry->d_name);
        entries.emplace_back(entry->d_name, kind);
    }
    if (errno) Fail("Can't list", folder);
    return entries;
}

void system::MakeFolder(const Path& path) {
    if (!mkdir(NameOf(path), 0777)) return;
    // GetKind may change errno.
    const int code = errno;
    if (code != EEXIST || GetKind(path) != Kind::kFolder) Fail("Can't make directory", path, code);
}

bool system::MakeFile(const Path& path) {
    // O_EXCL makes check and creation one step, so two programs can't both get true for one name.
    if (Open(path, O_WRONLY | O_CREAT | O_EXCL)) return true;
    if (errno != EEXIST) Fail("Can't write", path);
    return false;
}

bool system::Remove(const Path& path, Kind kind) noexcept {
    return !(kind == Kind::kFolder ? rmdir(NameOf(path)) : unlink(NameOf(path)));
}

// Some file systems can't flush a folder (EINVAL), and don't need to.
void system::FlushFolder(const Path& folder) {
    const Handle opened = Open(folder, O_RDONLY | O_DIRECTORY);
    if (!opened || (fsync(NumberOf(opened)) && errno != EINVAL)) Fail("Can't flush", folder);
}

Handle system::OpenToRead(const Path& path) {
    Handle file = Open(path, O_RDONLY);
    if (!file && !IsAbsent()) Fail("Can't open", path);
    return file;
}

std::uint64_t system::GetSize(const Handle& file, const Path& path) {
    struct stat status;
    if (fstat(NumberOf(file), &status)) Fail("Can't read", path);
    return static_cast<std::uint64_t>(status.st_size);
}

std::size_t system::Read(const Handle& file, const Path& path, std::uint64_t position, char* to, std::size_t size) {
    const ssize_t count = Uninterrupted([&] { return pread(NumberOf(file), to, size, static_cast<off_t>(position)); });
    // Zero bytes, as at the end of the file, set no errno, so EIO stands in.
    if (count <= 0) Fail("Can't read", path, count ? errno : EIO);
    return static_cast<std::size_t>(count);
}

std::size_t system::Write(const Handle& file, const Path& path, std::uint64_t position, const char* from,
                          std::size_t size) {
    const ssize_t count =
        Uninterrupted([&] { return pwrite(NumberOf(file), from, size, static_cast<off_t>(position)); });
    if (count <= 0) Fail("Can't write", path, count ? errno : EIO);
    return static_cast<std::size_t>(count);
}

// All writers of `path` use the same temporary name, so that a file that a crash left behind is used again. They take
// turns: each keeps the temporary file locked until it has been renamed. So by the time a writer gets the lock, the
// file may be the finished one of another. HasName notices that, and the loop opens a new file.
Handle system::OpenTemporary(const Path& path, Path& temporary) {
    temporary = path + "~";
    for (;;) {
        Handle file = Open(temporary, O_WRONLY | O_CREAT | O_NOFOLLOW);
        if (!file) Fail("Can't write", temporary);
        Uninterrupted([&] { return flock(NumberOf(file), LOCK_EX); });  // where there are no locks, saving still works
        // While B waits, A renames "x~" to "x". B then holds the finished "x", finds that "x~" is
        // absent or another file, and starts over.
        if (!HasName(file, temporary)) continue;
        // Emptied only now, under the lock. O_TRUNC above would have wiped a file that another
        // writer was still filling.
        if (ftruncate(NumberOf(file), 0)) Fail("Can't write", temporary);
        return file;
    }
}

void system::PutInPlace(Handle& file, const Path& temporary, const Path& path) {
    // The contents must reach the disk before the name does, or a crash could leave `path`
    // incomplete.
    if (fsync(NumberOf(file))) Fail("Can't write", temporary);
    if (std::rename(NameOf(temporary), NameOf(path))) Fail("Can't replace", path);
    // Closing ends the lock, so it must follow the rename.
    file = {};
}

void system::Discard(Handle& file, const Path& temporary) noexcept {
    // Removed while still locked, since after closing the name may belong to the next writer's
    // file.
    Remove(temporary, Kind::kFile);
    file = {};
}

}  // namespace files

void memory::PreferLargePages([[maybe_unused]] void* begin, [[maybe_unused]] std::size_t size) noexcept {
#ifdef MADV_HUGEPAGE
    constexpr std::size_t k_LargePage = 2 << 20;
    // std::align moves begin up to a 2 MiB boundary and takes the skipped bytes off size, or gives
    // null when no large page fits. Of 6 MiB that start 1 MiB past a boundary, 5 MiB remain and 4
    // MiB are advised.
    if (std::align(k_LargePage, k_LargePage, begin, size)) madvise(begin, size - size % k_LargePage, MADV_HUGEPAGE);
#endif
}

AString GetEnvText(const AString& name) {
    const char* text = std::getenv(name.UTF8().c_str());
    return text ? AString(text, i18n::kUTF8OrSystem) : AString();
}

std::vector<AString> GetProgramArguments(int count, char** arguments) {
    std::vector<AString> texts;
    for (int i = 1; i < count; ++i) texts.emplace_back(arguments[i], i18n::kUTF8OrSystem);
    return texts;
}

#endif
