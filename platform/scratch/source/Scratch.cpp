/*
 * Lets tests work in a throwaway folder, narrow the rights of a file for a while, make links, and
 * copy or run programs from the folder of the running one. Both platform branches define the same
 * helpers, so the code between them is shared; it uses paths with '/', which Native puts into the
 * system's form for a command. Run goes through the shell and afterwards reads the two files that
 * took the output.
 */
#include "scratch/Scratch.h"

#include <cstdlib>
#include <random>
#include <stdexcept>

#include "plinth/FileSystem.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <linux/capability.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>
#endif

namespace test {

namespace fs = std::filesystem;

namespace {

std::string Quote(const std::string& text) { return '"' + text + '"'; }

#ifdef _WIN32

constexpr char k_ProgramEnding[] = ".exe", k_ChangeFolder[] = "cd /d ";

std::wstring Widen(const std::string& text) { return std::wstring(std::wstring_view(AString(text, i18n::kUTF8))); }

// The path passes through wide characters, since Windows would read a narrow string in its own
// code page and not as UTF-8.
std::string Native(const std::string& path) {
    const std::u8string text = fs::path(Widen(path)).make_preferred().u8string();
    return {text.begin(), text.end()};
}

std::string GetLibraryFile(const std::string& name) { return name + ".dll"; }
// A program on Windows looks for its libraries in its own folder, so they all go along, except
// Pontis, which has to be named.
bool IsAlwaysNeeded(const std::string& file) { return file.ends_with(".dll") && file != GetLibraryFile("Pontis"); }
int RunCommand(const std::string& command) { return _wsystem(Widen(command).c_str()); }
void OverrideRights(bool) { throw std::logic_error("Windows has other rights."); }

#else

constexpr char k_ProgramEnding[] = "", k_ChangeFolder[] = "cd ";

std::string Native(const std::string& path) { return path; }
std::string GetLibraryFile(const std::string& name) { return "lib" + name + ".so"; }
// Copied programs still find the other libraries in the folder of the build.
bool IsAlwaysNeeded(const std::string&) { return false; }

int RunCommand(const std::string& command) {
    const int status = std::system(command.c_str());
    // The status packs more than the exit code, so 3 arrives as 768. A shell that a signal ended
    // has no exit code and gives -1.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

// Without these two of its powers, root is an owner like any other.
void OverrideRights(bool isOn) {
    constexpr unsigned k_Powers = 1u << CAP_DAC_OVERRIDE | 1u << CAP_DAC_READ_SEARCH;
    __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct powers[_LINUX_CAPABILITY_U32S_3]{};
    syscall(SYS_capget, &header, powers);
    // Only the effective powers change. The permitted ones remain, so the two can be raised again,
    // and for a user who lacks them nothing changes.
    powers[0].effective = (powers[0].effective & ~k_Powers) | (isOn ? powers[0].permitted & k_Powers : 0);
    syscall(SYS_capset, &header, powers);
}

#endif

}  // namespace

Scratch::Scratch() {
    fs::path path;
    // create_directory returns false for a folder that exists, so other numbers are tried until
    // the folder is new.
    do path = fs::temp_directory_path() / ("pontis-" + std::to_string(std::random_device()()));
    while (!fs::create_directory(path));
    m_Text = path.generic_string();
}

Scratch::~Scratch() { files::Delete(m_Text); }

Restriction::Restriction(fs::path path, unsigned rights)
    : m_Path(std::move(path)), m_Rights(fs::status(m_Path).permissions()) {
    OverrideRights(false);
    fs::permissions(m_Path, fs::perms(rights));
}

Restriction::~Restriction() {
    fs::permissions(m_Path, m_Rights);
    OverrideRights(true);
}

std::string GetProgram(const std::string& name) {
    return (files::GetProgramPath().GetFolder() / name + k_ProgramEnding).GetText();
}

void CopyPrograms(std::initializer_list<const char*> names, const std::string& folder) {
    files::MakeFolders(folder);
    for (const files::Entry& entry : files::List(files::GetProgramPath().GetFolder())) {
        bool isWanted = IsAlwaysNeeded(entry.name);
        for (const std::string name : names)
            isWanted |= entry.name == name + k_ProgramEnding || entry.name == GetLibraryFile(name);
        if (isWanted) fs::copy_file(entry.path.GetText(), folder + "/" + entry.name);
    }
}

Outcome Run(const std::string& program, const std::string& arguments, const std::string& folder) {
    // The redirections come after cd and so write into the folder. If cd fails, && keeps the
    // program from starting elsewhere.
    const int exitCode = RunCommand(k_ChangeFolder + Quote(Native(folder)) + " && " + Quote(Native(program)) +
                                    " >out 2>err " + arguments);
    const auto read = [&](const char* name) { return files::ReadAll(files::Path(folder) / name).value(); };
    return {exitCode, read("out"), read("err")};
}

#ifdef _WIN32

void SetEnvironment(const char* name, const char* text) { _putenv_s(name, text); }

// Wine can't make links, but it shows the links of the system on which it runs as junctions. So `ln` of that system
// makes the link. Wine doesn't wait for `ln` to end, so the loop below does.
void MakeLink(const std::string& link, const std::string& folder) {
    using GetUnixName = char* (*)(const wchar_t*);
    // Windows itself has no such function, so the pointer is null there and mklink makes the link.
    const auto getUnixName = reinterpret_cast<GetUnixName>(
        reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(L"kernel32"), "wine_get_unix_file_name")));
    if (getUnixName) {
        const auto name = [&](const std::string& path) { return Quote(getUnixName(Widen(Native(path)).c_str())); };
        std::wstring command = Widen("ln -s " + name(folder) + " " + name(link));
        STARTUPINFOW start{};
        start.cb = sizeof start;
        PROCESS_INFORMATION process;
        CreateProcessW(L"Z:\\bin\\ln", command.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &start, &process);
    } else {
        // mklink is built into cmd, so it needs the shell. A junction, unlike a symbolic link,
        // takes no special rights.
        RunCommand("mklink /J " + Quote(Native(link)) + " " + Quote(Native(folder)));
    }
    for (int waits = 0; files::GetOwnKind(link) != files::Kind::kLink; ++waits) {
        if (waits == 1000) throw std::runtime_error("There is no link " + link);
        Sleep(10);
    }
}

#else

// setenv would keep a variable with an empty text, so that case removes it explicitly, as
// _putenv_s does by itself.
void SetEnvironment(const char* name, const char* text) { *text ? setenv(name, text, 1) : unsetenv(name); }
void MakeLink(const std::string& link, const std::string& folder) { fs::create_directory_symlink(folder, link); }

#endif

}  // namespace test
