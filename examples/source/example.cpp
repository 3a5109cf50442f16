#include <iostream>

#include "Parts.h"
#include "openaccess/oaStartUp.h"
#include "plinth/Files.h"

// Writes a small board as a stored layout database. Begin with Parts.h to see how one is built.

namespace ponx::example {

namespace {

// This file marks a directory as an example database. A directory with anything else in it is never touched.
constexpr char k_MarkName[] = "example.txt";
constexpr char k_Mark[] = "This is the example database. The program that wrote it replaces the whole directory.\n";

// Makes a directory that holds only the mark. If an example is there already, it is deleted.
void MakeDirectory(const files::Path& directory) {
    files::MakeFolders(directory);
    const std::vector<files::Entry> entries = files::List(directory);
    if (!entries.empty() && files::ReadAll(directory / k_MarkName) != k_Mark)
        throw std::runtime_error(directory.GetText() + " is there already and is no example database");
    files::WriteAll(directory / k_MarkName, k_Mark);  // first, so that an unfinished example can be replaced too
    for (const files::Entry& entry : entries) {
        if (entry.name != k_MarkName && !files::Delete(entry.path))
            throw std::runtime_error("cannot delete " + entry.path.GetText());
    }
}

// For each product beyond the usual ones, the highest number that its attributes have on any object.
std::string GetConfig() {
    io::CBlock highestIds(L"ProdPropMaxAttrId");
    highestIds.Add(AString::Format(L"%d", k_Product), k_ProductAttribute);
    return highestIds.Pack().UTF8();
}

void WriteExample(AString database) {
    MakeDirectory(database);
    oaDesignInit();
    CFileUtilities::AddSlash(database);
    WritePadstacks(database);
    WriteFootprints(database);
    WriteBoard(database);
    files::WriteAll(files::Path(database) / ".config", GetConfig());
}

}  // namespace

}  // namespace ponx::example

int main(int count, char** arguments) {
    const std::vector<AString> words = GetProgramArguments(count, arguments);
    if (words.size() != 1 || words[0].empty() || words[0].Match(L"-*")) {
        std::cerr << "usage: example DIRECTORY\nWrites the example database to a new directory, or anew.\n";
        return 2;
    }
    try {
        ponx::example::WriteExample(words[0]);
        return 0;
    } catch (const oaCommon::IException& error) {
        std::cerr << "example: " << error.getText() << '\n';
    } catch (const std::exception& error) {
        std::cerr << "example: " << error.what() << '\n';
    }
    return 1;
}
