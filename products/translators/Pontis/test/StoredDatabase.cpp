/*
 * Gives each test a database folder, a host and a message sink, with helpers to fill the first and
 * read the others. The constructor has to start OpenAccess before a test creates libraries. Texts
 * and paths are shortened to what doesn't depend on the host's defaults or the folder's place.
 */
#include "StoredDatabase.h"

#include <algorithm>
#include <fstream>
#include <functional>
#include <regex>
#include <sstream>

#include "plinth/Report.h"
#include "tovkern/IPontis.h"

namespace ponx {

namespace fs = std::filesystem;

StoredDatabase::StoredDatabase() {
    fs::create_directory(directory);
    // The handler captures nothing, so the list it fills outlives a fixture and must be emptied
    // for the next test.
    asserts.clear();
    AssertHandler_G = [](const char*, int, const char* text, bool*) { asserts.push_back(text); };
    // Starts OpenAccess, and from now on messages come to our sink.
    DllGetPontisInterface()->Translate(&host, L"", &sink);
    // Assigning in place drops the start's messages but keeps the sink's address, which the
    // translator still holds.
    sink = refhost::MessageSink();
}

StoredDatabase::~StoredDatabase() { AssertHandler_G = nullptr; }

StoredDatabase::Library::Library(const fs::path& path, const std::vector<StoredCell>& cells)
    : lib(oaLib::create("fixture", path.string())), tech(oaTech::create(lib)) {
    for (const StoredCell& cell : cells) {
        oaDesign* design = oaDesign::create(lib->getName(), cell.name, "layout");
        oaBlock::create(design, 1000, 0);
        // -1 is also the property's default, so it stays unset; 0 is stored.
        if (cell.uid != -1) design::mTOVUId.set(design, cell.uid);
        if (!cell.tovName.empty()) design::mTOVName.set(design, cell.tovName);
        design->save();
    }
}

void StoredDatabase::WriteList(const std::string& name, const std::vector<oaLibDef>& members) {
    oaLibDefList list((directory / name).string());
    list.members = members;
    list.save();
}

void StoredDatabase::WriteFile(const fs::path& file, const std::string& content) {
    fs::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
}

std::string StoredDatabase::GetHostText() const {
    std::ostringstream text;
    host.Write(text);
    return Shorten(text.str());
}

std::string StoredDatabase::Shorten(std::string hostText) {
    // The dot stops at a line's end, so a propdef line goes together with the newline before it
    // and its neighbours stay intact.
    static const std::regex common(
        R"(\npropdef .*| script="none"| suppresspads=true tolerance=1e-10,0,0 unit5=90 unit7=51|\n  netclass 0 "<Power/Ground>"|\n  stackup\n    Mode="Laminate"\n    pps)");
    return std::regex_replace(hostText, common, "");
}

std::string StoredDatabase::TakeMessages() {
    std::string text = std::exchange(sink.text, {});
    // The folder's path must not be empty, since an empty text would be found forever.
    for (size_t at; (at = text.find(folder.string())) != text.npos;) text.replace(at, folder.string().size(), "TMP");
    return text;
}

std::vector<std::string> StoredDatabase::GetFiles() const {
    std::vector<std::string> paths;
    const std::function<void(const files::Path&)> add = [&](const files::Path& parent) {
        for (const files::Entry& entry : files::List(parent)) {
            // For a scratch path "/s", "/s/db" becomes "db". Folders are listed too, so one left
            // empty is noticed.
            paths.push_back(entry.path.GetText().substr(scratch.GetText().size() + 1));
            if (entry.kind == files::Kind::kFolder) add(entry.path);
        }
    };
    add(scratch.GetText());
    // Sorting makes two lists comparable whatever order the folders were read in.
    std::ranges::sort(paths);
    return paths;
}

}  // namespace ponx
