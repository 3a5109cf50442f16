/*
 * Keeps the table of open libraries, and reads and writes the lists that map library names to
 * paths. A directory is a library if it holds the mark file. Opening or creating one puts an oaLib
 * into the table under the caller's name for it, and close takes it out and destroys it. The mark
 * also carries the write lock, which is taken on the first need and then stays with the oaLib.
 * Cells and views are the two levels of folders below the library.
 */
#include "openaccess/oaLib.h"

#include <algorithm>

#include "Disk.h"
#include "Internals.h"

namespace OpenAccess_4 {

namespace {

constexpr std::string_view k_ListMark = "oalibdefs 1";

// The open libraries, by the names under which this process has opened them.
std::unordered_map<std::string, std::unique_ptr<oaLib>>& GetLibraries() {
    // The table is made on the first call, so it doesn't depend on the order in which static
    // objects of other files are initialized.
    static std::unordered_map<std::string, std::unique_ptr<oaLib>> libraries;
    return libraries;
}

// An empty file that makes a directory a library and carries its write lock.
files::Path GetMark(const files::Path& library) { return library / "library.oa"; }

files::Path GetAbsolute(const files::Path& path) {
    return OnDisk([&] { return path.GetAbsolute(); });
}

// The lookup also checks the initialization, so open and create need no such check of their own.
void RequireUnused(const oaScalarName& name) {
    if (oaLib::find(name)) throw oaException(oaError::badArgument, "A library is open as '" + name + "' already.");
}

// Removes the first line from the text, and returns it without its line end.
std::string_view TakeLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    // The last line may lack its line end. For "a\nb" the calls return "a" and "b", and min keeps
    // the second from removing two characters where one is left.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

}  // namespace

bool IsFileName(const std::string& name) {
    return !name.empty() && name != "." && name != ".." && std::none_of(name.begin(), name.end(), [](char c) {
        // The cast keeps bytes from 0x80 up, as in UTF-8 names, from counting as negative and so
        // as control characters where char is signed.
        return static_cast<unsigned char>(c) < 0x20 || c == 0x7F ||
               std::string_view("\\/:*?\"<>|").find(c) != std::string_view::npos;
    });
}

std::vector<oaScalarName> ListNames(const files::Path& directory, std::vector<files::Path>* misnamed) {
    return OnDisk([&] {
        std::vector<oaScalarName> names;
        for (const files::Entry& entry : files::List(directory)) {
            // A link counts as what it points to, so linked folders are listed as well.
            const files::Kind kind = entry.kind == files::Kind::kLink ? files::GetKind(entry.path) : entry.kind;
            if (kind != files::Kind::kFolder) continue;
            if (IsFileName(entry.name))
                names.push_back(entry.name);
            else if (misnamed)
                misnamed->push_back(entry.path);
        }
        return names;
    });
}

// Does nothing if this library holds the lock already, so each writable database can ask for it.
// The lock isn't given back when a database closes.
void Internals::Lock(oaLib* lib) {
    if (lib->m_WriteLock) return;
    const files::Path mark = GetMark(lib->m_FullPath);
    lib->m_WriteLock = OnDisk([&] { return files::Lock(mark); });
    if (!lib->m_WriteLock) throw oaException(oaError::locked, Quote(mark) + " is locked.");
}

// The path is made absolute at once, so a later change of the working directory doesn't move the
// library.
oaLib::oaLib(oaScalarName name, const files::Path& path) : m_Name(std::move(name)), m_FullPath(GetAbsolute(path)) {}
oaLib::~oaLib() = default;

oaLib* oaLib::find(const oaScalarName& openedName) {
    RequireInit();
    const auto found = GetLibraries().find(openedName);
    return found == GetLibraries().end() ? nullptr : found->second.get();
}

bool oaLib::exists(const files::Path& path) {
    RequireInit();
    return FileExists(GetMark(path));
}

// Returns null if the directory has no mark. This takes no write lock, so a library can be opened
// for reading while another process writes to it.
oaLib* oaLib::open(const oaScalarName& openedName, const files::Path& path) {
    RequireUnused(openedName);
    if (!exists(path)) return nullptr;
    std::unique_ptr<oaLib> lib(new oaLib(openedName, path));
    return (GetLibraries()[openedName] = std::move(lib)).get();
}

oaLib* oaLib::create(const oaScalarName& openedName, const files::Path& path) {
    RequireUnused(openedName);
    OnDisk([&] {
        files::MakeFolders(path);
        // Making the mark fails if there is one, which keeps two callers from both creating the
        // same library.
        if (!files::MakeFile(GetMark(path)))
            throw oaException(oaError::badArgument, "There is a library at " + Quote(path) + " already.");
    });
    std::unique_ptr<oaLib> lib(new oaLib(openedName, path));
    Internals::Lock(lib.get());
    return (GetLibraries()[openedName] = std::move(lib)).get();
}

// Destroys this object together with the databases it owns, without saving them. Pointers to them
// are invalid afterwards.
void oaLib::close() { GetLibraries().erase(GetLibraries().find(m_Name)); }

// Mode 'a' takes the write lock and keeps it. A lock that can't be had gives false, but an unknown
// mode throws.
bool oaLib::getAccess(char mode) {
    if (mode == 'r') return true;
    if (mode != 'a') throw oaException(oaError::badArgument, "The mode is neither 'r' nor 'a'.");
    try {
        Internals::Lock(this);
        return true;
    } catch (const oaException&) {
        return false;
    }
}

// Each folder in the library is a cell, and each folder in that is a view. Folders with unsuitable
// names at either level go to misnamed, if it is given.
std::vector<oaCell> oaLib::getCells(std::vector<files::Path>* misnamed) const {
    std::vector<oaCell> cells;
    for (const oaScalarName& name : ListNames(m_FullPath, misnamed))
        cells.emplace_back(name, ListNames(m_FullPath / name, misnamed));
    return cells;
}

oaLibDefList::oaLibDefList(const files::Path& path) : m_FullPath(GetAbsolute(path)) { RequireInit(); }

// Returns null if the file is missing, as its text is then empty and lacks the mark, or if any
// line is malformed.
std::unique_ptr<oaLibDefList> oaLibDefList::get(const files::Path& path) {
    auto list = std::make_unique<oaLibDefList>(path);
    const std::string text = OnDisk([&] { return files::ReadAll(path); }).value_or("");
    std::string_view rest = text;
    if (TakeLine(rest) != k_ListMark) return nullptr;
    while (!rest.empty()) {
        const std::string_view line = TakeLine(rest);
        const std::size_t tab = line.find('\t');
        // A line must be a name, one tab and a path. An empty line has no tab, so it is refused as
        // well.
        if (tab == line.npos || line.find('\t', tab + 1) != line.npos) return nullptr;
        list->members.push_back({std::string(line.substr(0, tab)), std::string(line.substr(tab + 1))});
    }
    return list;
}

void oaLibDefList::save() const {
    std::string text = std::string(k_ListMark) + "\n";
    for (const oaLibDef& member : members) {
        // Such characters would split a field or a line when the list is read again. The whole
        // text is built before the file is written, so a bad member leaves the old file alone.
        if ((member.name + member.path).find_first_of("\t\r\n") != std::string::npos) {
            throw oaException(oaError::badArgument, "A library's name or path holds a tab or a line end.");
        }
        text += member.name + "\t" + member.path + "\n";
    }
    OnDisk([&] { files::WriteAll(m_FullPath, text); });
}

}  // namespace OpenAccess_4
