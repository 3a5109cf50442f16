#include "openaccess/oaLib.h"

#include <algorithm>
#include <sstream>

#include "FileSystem.h"
#include "Internals.h"

namespace OpenAccess_4 {

namespace {

constexpr std::string_view k_ListMark = "oalibdefs 1";

// The libraries open in this process, by opened name.
std::unordered_map<std::string, std::unique_ptr<oaLib>>& GetLibraries() {
    static std::unordered_map<std::string, std::unique_ptr<oaLib>> libraries;
    return libraries;
}

// An empty file that makes a directory a library and carries its write lock.
std::string GetMark(const std::string& library) { return library + "/library.oa"; }

void RequireUnused(const oaScalarName& name) {
    if (oaLib::find(name)) throw oaException(oaError::badArgument, "A library is open as '" + name + "' already.");
}

}  // namespace

bool IsFileName(const std::string& name) {
    return !name.empty() && name != "." && name != ".." && std::none_of(name.begin(), name.end(), [](char c) {
        return static_cast<unsigned char>(c) < 0x20 || c == 0x7F ||
               std::string_view("\\/:*?\"<>|").find(c) != std::string_view::npos;
    });
}

void Internals::Lock(oaLib* lib) {
    if (!lib->m_WriteLock) lib->m_WriteLock = std::make_unique<FileLock>(GetMark(lib->m_FullPath));
}

oaLib::oaLib(oaScalarName name, oaString path) : m_Name(std::move(name)), m_FullPath(std::move(path)) {}
oaLib::~oaLib() = default;

oaLib* oaLib::find(const oaScalarName& openedName) {
    RequireInit();
    const auto found = GetLibraries().find(openedName);
    return found == GetLibraries().end() ? nullptr : found->second.get();
}

bool oaLib::exists(const oaString& path) {
    RequireInit();
    return FileExists(GetMark(path));
}

oaLib* oaLib::open(const oaScalarName& openedName, const oaString& path) {
    RequireUnused(openedName);
    if (!exists(path)) return nullptr;
    std::unique_ptr<oaLib> lib(new oaLib(openedName, MakeAbsolute(path)));
    return (GetLibraries()[openedName] = std::move(lib)).get();
}

oaLib* oaLib::create(const oaScalarName& openedName, const oaString& path) {
    RequireUnused(openedName);
    MakeDirectories(path);
    if (!MakeFile(GetMark(path))) {
        throw oaException(oaError::badArgument, "There is a library at '" + path + "' already.");
    }
    std::unique_ptr<oaLib> lib(new oaLib(openedName, MakeAbsolute(path)));
    Internals::Lock(lib.get());
    return (GetLibraries()[openedName] = std::move(lib)).get();
}

void oaLib::close() { GetLibraries().erase(GetLibraries().find(m_Name)); }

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

std::vector<oaCell> oaLib::getCells() const {
    const auto getNames = [](const std::string& directory) {
        std::vector<std::string> names = GetDirectories(directory);
        std::erase_if(names, [](const std::string& name) { return !IsFileName(name); });
        return names;
    };
    std::vector<oaCell> cells;
    for (const std::string& name : getNames(m_FullPath)) {
        const std::vector<std::string> views = getNames(m_FullPath + "/" + name);
        cells.emplace_back(name, std::vector<oaScalarName>(views.begin(), views.end()));
    }
    return cells;
}

oaLibDefList::oaLibDefList(const oaString& path) : m_FullPath(MakeAbsolute(path)) { RequireInit(); }

std::unique_ptr<oaLibDefList> oaLibDefList::get(const oaString& path) {
    auto list = std::make_unique<oaLibDefList>(path);
    std::optional<InputFile> file = InputFile::Open(path);
    if (!file) return nullptr;
    std::string text(static_cast<std::size_t>(file->GetSize()), '\0');
    file->Read(text.data(), text.size());

    std::istringstream lines(std::move(text));
    std::string line;
    if (!std::getline(lines, line) || line != k_ListMark) return nullptr;
    while (std::getline(lines, line)) {
        const std::size_t tab = line.find('\t');
        if (tab == std::string::npos || line.find('\t', tab + 1) != std::string::npos) return nullptr;
        list->members.push_back({line.substr(0, tab), line.substr(tab + 1)});
    }
    return list;
}

void oaLibDefList::save() const {
    std::string text = std::string(k_ListMark) + "\n";
    for (const oaLibDef& member : members) {
        if ((member.name + member.path).find_first_of("\t\r\n") != std::string::npos) {
            throw oaException(oaError::badArgument, "A library's name or path holds a tab or a line end.");
        }
        text += member.name + "\t" + member.path + "\n";
    }
    FileReplacement file(m_FullPath);
    file.Write(text.data(), text.size());
    file.Commit();
}

}  // namespace OpenAccess_4
