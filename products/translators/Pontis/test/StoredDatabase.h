#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "Database.h"
#include "openaccess/oaLib.h"
#include "refhost/Database.h"
#include "scratch/Scratch.h"

namespace ponx {

// A temporary folder with a stored database in it, a host, and all that is reported.
class StoredDatabase : public testing::Test {
public:
    StoredDatabase();
    ~StoredDatabase() override;

    struct StoredCell {
        std::string name;
        int uid = -1;
        std::string tovName = {};
    };
    struct Library {  // open for changes until it is destroyed
        Library(const std::filesystem::path& directory, const std::vector<StoredCell>& cells);
        ~Library() { lib->close(); }
        oaDesign* GetDesign(const std::string& cell) const { return oaDesign::find(lib->getName(), cell, "layout"); }
        oaLib* lib;
        oaTech* tech;
    };

    // Makes the library `name` in the database's directory, or elsewhere. Its designs have the view "layout".
    void AddLibrary(const std::string& name, const std::vector<StoredCell>& cells) { Library(directory / name, cells); }
    void StartWriter(const std::string& library) { writer = files::Lock(scratch / ("db/" + library + "/library.oa")); }
    void WriteList(const std::string& name, const std::vector<oaLibDef>& members);
    void WriteFile(const std::filesystem::path& file, const std::string& content = {});

    AString GetPath() const { return ToText(directory) + L"/"; }  // as hosts pass it
    static AString ToText(const std::filesystem::path& path) { return {path.generic_string(), i18n::kUTF8}; }
    std::string GetHostText() const;  // what the host writes, after Shorten
    // Leaves out what every cell has, and the product properties that earlier tests have defined.
    static std::string Shorten(std::string hostText);
    std::string TakeMessages();                 // writes the temporary folder as "TMP"
    std::vector<std::string> GetFiles() const;  // all below the temporary folder, relative to it

    const test::Scratch scratch;
    const std::filesystem::path folder = scratch.GetText();  // the temporary folder
    const std::filesystem::path directory = scratch / "db";  // the database's directory
    files::Handle writer;                                    // the lock of another writer
    refhost::Database host;
    refhost::MessageSink sink;
    inline static std::vector<std::string> asserts;  // the texts of failed assertions
};

}  // namespace ponx
