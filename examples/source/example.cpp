#include <fstream>
#include <iostream>
#include <system_error>

#include "Parts.h"
#include "openaccess/oaStartUp.h"

// Writes a small board as a stored layout database. Begin with Parts.h to see how one is built.

namespace ponx::example {

namespace {

namespace fs = std::filesystem;

// Tells an example database from others, which are never touched.
constexpr char k_MarkName[] = "example.txt";
constexpr char k_Mark[] = "This is the example database. The program that wrote it replaces the whole directory.\n";

bool IsExample(const fs::path& directory) {
    std::ifstream file(directory / k_MarkName, std::ios::binary);
    return std::string(std::istreambuf_iterator(file), {}) == k_Mark;
}

void WriteFile(const fs::path& path, const std::string& content) {
    std::ofstream file(path, std::ios::binary);
    file << content;
    file.close();
    if (!file) throw std::runtime_error("cannot write " + path.string());
}

// An empty directory, new or in place of an example.
void MakeDirectory(const fs::path& directory) {
    if (fs::exists(directory) && !IsExample(directory) && !(fs::is_directory(directory) && fs::is_empty(directory)))
        throw std::runtime_error(directory.string() + " is there already and is no example database");
    fs::remove_all(directory);
    fs::create_directories(directory);
    WriteFile(directory / k_MarkName, k_Mark);  // first, so that an unfinished example can be replaced too
}

// The highest number of an attribute that a product has on any object, where it isn't one of the usual products.
std::string GetConfig() {
    io::CBlock highestIds(L"ProdPropMaxAttrId");
    highestIds.Add(AString::Format(L"%d", k_Product), k_ProductAttribute);
    return highestIds.Pack().UTF8();
}

void WriteExample(const LongFileName& directory) {
    MakeDirectory(directory.GetNative());
    oaDesignInit();
    AString database = directory.FilePath();
    CFileUtilities::AddSlash(database);
    WritePadstacks(database);
    WriteFootprints(database);
    WriteBoard(database);
    WriteFile(directory.GetNative() / ".config", GetConfig());
}

}  // namespace

}  // namespace ponx::example

int main(int count, char** arguments) {
    if (count != 2 || !*arguments[1] || *arguments[1] == '-') {
        std::cerr << "usage: example DIRECTORY\nWrites the example database to a new directory, or anew.\n";
        return 2;
    }
    try {
        ponx::example::WriteExample(AString(arguments[1], i18n::kUTF8OrSystem));
        return 0;
    } catch (const oaCommon::IException& error) {
        std::cerr << "example: " << error.getText() << '\n';
    } catch (const std::exception& error) {
        std::cerr << "example: " << error.what() << '\n';
    }
    return 1;
}
