/*
 * Writes small databases to a scratch folder, opens them and compares what reaches the host, the
 * messages, the asserts and the files left on disk. A table of Opening cases runs through one test
 * body, while the DatabaseTest cases drive a Database of their own over the same kind of folder.
 * Both get their helpers and shared state from StoredDatabase: the host and the asserts add up
 * during a test, TakeMessages empties what it returns, and `writer` stands for another user of a
 * library until it is reset. Libraries and lists have to be written before the database is opened.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <optional>

#include "Cell.h"
#include "HandlerSet.h"
#include "OALibMgr.h"
#include "StoredDatabase.h"

namespace ponx {

namespace fs = std::filesystem;
using testing::AnyOf;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// --- Opening

struct Opening {
    const char* name;
    // A plain function pointer, so the lambdas in the table can't capture anything; all that they
    // change is reached through the parameter.
    void (*change)(StoredDatabase&);  // what is special about the database
    // What is asked for and what GetOpenMode tells afterwards. kWrite that ends as kRead is a
    // fallback that still counts as success; kClosed means that Open must return false.
    OpenMode mode, result;
    // hostCells lacks the line "host 4.5", which the test puts in front. Both texts are compared
    // whole, so empty messages mean that nothing at all may be reported.
    std::string hostCells, messages;
    std::vector<std::string> asserts = {};
    // A leading TMP is replaced by the test's folder. The expected messages keep TMP as it is.
    std::string path = "TMP/db/";
};
// GoogleTest finds this by its name and prints the case with it; otherwise a failure would show
// the bytes of the struct.
void PrintTo(const Opening& opening, std::ostream* out) { *out << opening.name; }

class OpeningTest : public StoredDatabase, public testing::WithParamInterface<Opening> {};

TEST_P(OpeningTest, GivesHostCellsAndMessages) {
    // The stock of all cases: u1 has the id 8, board the id 3 and a name of its own, panel
    // neither. Panel therefore gets the id after the highest stored one: 9 as a rule, but 4 when
    // the footprints are missing.
    AddLibrary("footprint1", {{"u1", 8}});
    AddLibrary("layout1", {{"board", 3, "Main board"}, {"panel"}});
    WriteList("footprint.def", {{"footprint1", "footprint1"}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    // Comes after the stock, so that a case can damage, replace or remove parts of it, and before
    // GetFiles, so that its own changes are not taken for effects of opening.
    GetParam().change(*this);
    std::string path = GetParam().path;
    // Replaces just the three letters, so the separators of a case stay as written, and the empty
    // path stays empty instead of becoming the folder.
    if (path.starts_with("TMP")) path.replace(0, 3, folder.string());
    const std::vector<std::string> files = GetFiles();

    Database database(&host, AString(path, i18n::kUTF8));
    EXPECT_EQ(database.Open(GetParam().mode), GetParam().result != kClosed);
    EXPECT_EQ(database.GetOpenMode(), GetParam().result);
    // Runs after a failed Open, too, and before the messages and files are compared, so that
    // whatever closing reports or leaves behind is noticed as well.
    database.Close();
    EXPECT_EQ(GetHostText(), "host 4.5\n" + GetParam().hostCells);
    EXPECT_EQ(TakeMessages(), GetParam().messages);
    EXPECT_EQ(asserts, GetParam().asserts);
    // Opening and closing, even for writing, must neither add nor remove a file. The names are
    // compared, not the contents.
    EXPECT_EQ(GetFiles(), files);
}

// Footprint cells reach the host as read-only, and before the layout cells that have an id.
constexpr char k_Footprint[] = "cell 8 \"u1\" readonly=true\n";
// Panel comes last because it has no stored id: such cells wait until the libraries are open. That
// is why the cases that fail midway, such as DamagedDesign, end with "Main board" and without
// panel.
const std::string k_All = std::string(k_Footprint) + "cell 3 \"Main board\"\ncell 9 \"panel\"\n";
// The strings from here on build on each other, and initialization within a file runs from top to
// bottom, so a prefix must stand before the texts that use it.
const std::string k_Error = "error products/translators/Pontis/source/";
const std::string k_Warning = "warning products/translators/Pontis/source/";
// A listed library that is left out gives this warning; the database opens all the same.
const std::string k_ListWarning = k_Warning + "DesignLib:65: ponx::DesignLib::Open warning: tovkern::Exception ";
const std::string k_LibraryWarning = k_Warning + "OALibMgr:201: ponx::OALibMgr::Open warning: tovkern::Exception ";
const std::string k_NoDatabase = k_Error +
                                 "Database:310: ponx::Database::Open error: tovkern::Exception There is no valid tov "
                                 "located at ";

// The empty first argument leaves the suite without a prefix. The function at the end makes each
// case's name part of the test's name, so names must be unique and consist of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(
    , OpeningTest,
    testing::Values(
        Opening{"Whole", [](StoredDatabase&) {}, kRead, kRead, k_All, ""},
        Opening{"ForWriting", [](StoredDatabase&) {}, kWrite, kWrite, k_All, ""},
        Opening{"PathWithoutSeparator", [](StoredDatabase&) {}, kRead, kRead, k_All, "", {}, "TMP/db"},
        Opening{"PathWithBackslashes", [](StoredDatabase&) {}, kRead, kRead, k_All, "", {}, "TMP\\db\\"},
        Opening{"EmptyPath", [](StoredDatabase&) {}, kRead, kClosed, "", k_NoDatabase + ".\n", {}, ""},
        Opening{"NoLayouts", [](StoredDatabase& stored) { fs::remove(stored.directory / "layout.def"); }, kRead,
                kClosed, "", k_NoDatabase + "TMP/db/.\n"},
        Opening{"NoFootprints", [](StoredDatabase& stored) { fs::remove(stored.directory / "footprint.def"); }, kRead,
                kRead, "cell 3 \"Main board\"\ncell 4 \"panel\"\n", ""},
        Opening{"OtherLibrariesAreLayouts",
                [](StoredDatabase& stored) {
                    // The new list replaces the stock's, so board and panel are gone. A padstack
                    // directory is accepted among the layouts, and its cell reaches the host like
                    // a layout cell, with its stored id 5.
                    stored.AddLibrary("padstack1", {{"pads", 5}});
                    stored.WriteList("layout.def", {{"padstack1", "padstack1"}});
                },
                kRead, kRead, std::string(k_Footprint) + "cell 5 \"pads\"\n", ""},
        Opening{"DamagedList", [](StoredDatabase& stored) { stored.WriteFile(stored.directory / "layout.def", "?"); },
                kRead, kClosed, k_Footprint,
                k_Error +
                    "DesignLib:65: ponx::DesignLib::Open error: tovkern::Exception The list of libraries can't be "
                    "read: TMP/db/layout.def\n"},
        Opening{"NoLibraryWhereOneIsListed",
                [](StoredDatabase& stored) { fs::remove(stored.directory / "layout1/library.oa"); }, kRead, kClosed,
                k_Footprint,
                k_Error + "OALibMgr:201: ponx::OALibMgr::Open error: tovkern::Exception There is no library at "
                          "TMP/db/layout1.\n"},
        Opening{
            "DamagedDesign",
            [](StoredDatabase& stored) { stored.WriteFile(stored.directory / "layout1/panel/layout/layout.oa", "?"); },
            kRead, kClosed, std::string(k_Footprint) + "cell 3 \"Main board\"\n",
            k_Error +
                "OALibMgr:201: ponx::OALibMgr::Open error: oaException 7: 'TMP/db/layout1/panel/layout/layout.oa' "
                "is too short. (last OS error: 0)\n"},
        Opening{
            "DamagedSettings", [](StoredDatabase& stored) { stored.WriteFile(stored.directory / ".config", "{"); },
            kRead, kClosed, "",
            k_Error + "Database:310: ponx::Database::Open error: The text of the file is damaged: TMP/db/.config\n"},
        Opening{"DamagedTechnology",
                [](StoredDatabase& stored) { stored.WriteFile(stored.directory / "layout1/tech.db", "?"); }, kWrite,
                kClosed, k_Footprint,
                k_Error + "OALibMgr:201: ponx::OALibMgr::Open error: oaException 7: 'TMP/db/layout1/tech.db' is too "
                          "short. (last OS error: 0)\n"},
        Opening{"DamagedPadstacks",
                [](StoredDatabase& stored) {
                    // Padstacks are treated more leniently: their damaged technology is reported
                    // as an error, yet the database opens with all its cells. The same damage in
                    // layout1, in the case DamagedTechnology, keeps it closed.
                    stored.AddLibrary("padstack1", {{"pads"}});
                    stored.WriteList("padstack.def", {{"padstack1", "padstack1"}});
                    stored.WriteFile(stored.directory / "padstack1/tech.db", "?");
                },
                kRead, kRead, k_All,
                k_Error + "OALibMgr:201: ponx::OALibMgr::Open error: oaException 7: 'TMP/db/padstack1/tech.db' is too "
                          "short. (last OS error: 0)\n"},
        Opening{"PadstacksThatAnotherWrites",
                [](StoredDatabase& stored) {
                    // The library opens for reading, but the host is told of no cell "pads": cells
                    // from the padstack list are not passed on to it.
                    stored.AddLibrary("padstack1", {{"pads", 0}});
                    stored.WriteList("padstack.def", {{"padstack1", "padstack1"}});
                    // One library in use, even one with padstacks, takes the whole database from
                    // writing to reading, and without a message.
                    stored.StartWriter("padstack1");
                },
                kWrite, kRead, k_All, ""},
        Opening{"LayoutsThatAnotherWrites", [](StoredDatabase& stored) { stored.StartWriter("layout1"); }, kWrite,
                kRead, k_All, ""},
        Opening{"LibraryListedTwice",
                [](StoredDatabase& stored) {
                    // The first entry opens and tells the host of board; the second then finds its
                    // name in use. This is an error and not a warning, so Open fails while panel
                    // still waits for its id.
                    stored.WriteList("layout.def", {{"layout1", "layout1"}, {"layout1", "layout1"}});
                },
                kRead, kClosed, std::string(k_Footprint) + "cell 3 \"Main board\"\n",
                k_Error + "OALibMgr:201: ponx::OALibMgr::Open error: tovkern::Exception The name of the library at "
                          "TMP/db/layout1 is in use already.\n"},
        Opening{"LibraryInTwoLists",
                [](StoredDatabase& stored) {
                    // As a whole path the entry passes the check that refuses a plain "footprint1"
                    // in LibrariesNamedLikeAnotherKind. It gets as far as opening and there meets
                    // the library of the same name from the footprint list, which gives an assert
                    // besides the message.
                    stored.WriteList("layout.def", {{"footprint1", stored.scratch / "db/footprint1"}});
                },
                kRead,
                kClosed,
                k_Footprint,
                k_Error + "OALibMgr:201: ponx::OALibMgr::Open error: tovkern::Exception The name of the library at "
                          "TMP/db/footprint1 is in use already.\n",
                {"Lib already opened"}},
        Opening{"SettingsThatAreNoFile",
                [](StoredDatabase& stored) { fs::create_directory(stored.directory / ".config"); }, kRead, kClosed, "",
                k_Error + "Database:310: ponx::Database::Open error: Cannot read the file TMP/db/.config\n"},
        Opening{"NoTechnology",
                [](StoredDatabase& stored) { fs::remove(stored.directory / "layout1/tech.db"); },
                kRead,
                kRead,
                k_All,
                k_LibraryWarning + "The library at TMP/db/layout1 has no technology; its cells get no layers.\n",
                {"Tech db doesn't exist."}},
        Opening{"DesignThatIsNoFile",
                [](StoredDatabase& stored) { fs::create_directories(stored.directory / "layout1/z/layout/layout.oa"); },
                kRead, kClosed, std::string(k_Footprint) + "cell 3 \"Main board\"\n",
                k_Error +
                    "OALibMgr:201: ponx::OALibMgr::Open error: oaException 8: 'TMP/db/layout1/z/layout/layout.oa' "
                    "is no file. (last OS error: 0)\n"},
        Opening{"ForbiddenNames",
                [](StoredDatabase& stored) {
                    // One name in the place of a cell and one in that of a view, both with a
                    // control character. They are skipped with a warning each, and the other cells
                    // open as usual.
                    for (const char* name : {"a\x7F", "panel/b\x7F"})
                        fs::create_directory(stored.directory / "layout1" / name);
                },
                kRead, kRead, k_All,
                k_LibraryWarning + "No cell or view may have the name of TMP/db/layout1/a\x7F; it is left out.\n" +
                    k_LibraryWarning +
                    "No cell or view may have the name of TMP/db/layout1/panel/b\x7F; it is left out.\n"},
        Opening{"ViewsThatAreNotRead",
                [](StoredDatabase& stored) {
                    // Of these, empty/layout alone draws a warning, since a directory of the
                    // view's name has no design in it. The directories of version control systems
                    // are passed over silently.
                    for (const char* name : {"empty/layout", ".git/objects", "board/.svn", "board/CVS"})
                        fs::create_directories(stored.directory / "layout1" / name);
                    // Without a directory named layout, panel has no view to read. It is missing
                    // from the host's text, and no message tells of it.
                    fs::rename(stored.directory / "layout1/panel/layout",
                               stored.directory / "layout1/panel/a_tov_flat");
                },
                kRead, kRead, std::string(k_Footprint) + "cell 3 \"Main board\"\n",
                k_LibraryWarning +
                    "There is no design in TMP/db/layout1/empty/layout; this view of the cell is left out.\n"},
        Opening{
            "UnlistedLibrariesAndMissingOnes",
            [](StoredDatabase& stored) {
                // Lies in the directory but is not in the list, so it is neither opened nor
                // mentioned: the list decides, not what is on disk.
                stored.AddLibrary("layout2", {{"other"}});
                // Two ways to be left out: ".." does exist as a directory but is not accepted as a
                // library's name, while the whole path leads to nothing. Neither keeps layout1
                // from opening.
                stored.WriteList("layout.def", {{"layout1", "layout1"}, {"..", ".."}, {"layout3", "/nowhere/layout3"}});
            },
            kRead, kRead, k_All,
            k_ListWarning + "The listed library .. is left out: there is no directory of its name.\n" + k_ListWarning +
                "The listed library layout3 is not at /nowhere/layout3 and is left out.\n"},
        Opening{"LibrariesNamedLikeAnotherKind",
                [](StoredDatabase& stored) {
                    // A relative entry is checked by the beginning of its directory's name: the
                    // padstack list wants "padstack", the layout list refuses "footprint". Each
                    // breach costs just that entry.
                    stored.AddLibrary("pads", {{"pads"}});
                    stored.WriteList("padstack.def", {{"pads", "pads"}});
                    stored.WriteList("layout.def", {{"layout1", "layout1"}, {"footprint1", "footprint1"}});
                },
                kRead, kRead, k_All,
                k_ListWarning + "The listed library pads is left out: its directory must begin with padstack.\n" +
                    k_ListWarning +
                    "The listed library footprint1 is left out: its directory must not begin with footprint.\n"},
        Opening{
            "NamesThatCollide",
            [](StoredDatabase& stored) {
                // Valid stored names stay, even if they differ in case alone, as a_b and A_B do.
                // Names that are made are compared regardless of case and numbered from 0: "a:b"
                // would become a_b, which is taken, so it is a_b_0. The cell panel of layout1
                // finds its name taken by c and becomes panel_0; Panel then finds both taken and
                // becomes Panel_1. BOARD is free because board is called "Main board".
                stored.AddLibrary(
                    "layout2",
                    {{"BOARD"}, {"Panel"}, {"c", 20, "panel"}, {"d", 21, "a/b"}, {"e", 22, "A_B"}, {"f", 23, "a:b"}});
                stored.WriteList("layout.def", {{"layout1", "layout1"}, {"layout2", "layout2"}});
            },
            kRead, kRead,
            std::string(k_Footprint) +
                "cell 3 \"Main board\"\ncell 20 \"panel\"\ncell 21 \"a_b\"\ncell 22 \"A_B\"\ncell 23 \"a_b_0\"\n"
                "cell 24 \"panel_0\"\ncell 25 \"BOARD\"\ncell 26 \"Panel_1\"\n",
            ""},
        Opening{"CellsWithoutIdTakeNoneThatIsStored",
                [](StoredDatabase& stored) {
                    // Footprints open first, but their cell "new" must not take 9, which turns up
                    // later in layout2. So numbers are given when all lists have been read: the
                    // highest is 9, "new" gets 10 and panel 11.
                    stored.AddLibrary("footprint2", {{"new"}});
                    stored.AddLibrary("layout2", {{"other", 9}});
                    stored.WriteList("footprint.def", {{"footprint1", "footprint1"}, {"footprint2", "footprint2"}});
                    stored.WriteList("layout.def", {{"layout1", "layout1"}, {"layout2", "layout2"}});
                },
                kRead, kRead,
                std::string(k_Footprint) + "cell 3 \"Main board\"\ncell 9 \"other\"\n"
                                           "cell 10 \"new\" readonly=true\ncell 11 \"panel\"\n",
                ""},
        Opening{"HostThatRefusesCells",
                [](StoredDatabase& stored) { stored.host.refuse = [](std::string_view, int id) { return id == 3; }; },
                kRead, kRead, std::string(k_Footprint) + "cell 9 \"panel\"\n", ""}),
    [](const auto& param) { return std::string(param.param.name); });

// The database is made but not opened, because the tests first have to write the files that it is
// to find.
class DatabaseTest : public StoredDatabase {
public:
    DatabaseTest() { database.emplace(&host, GetPath()); }
    DesignLib& Layouts() { return *database->GetDesignLib(DesignLib::kLayout); }

    // Optional so that a test can destroy it early. As a member of the derived class it goes
    // before the host in StoredDatabase, to which it points.
    std::optional<Database> database;
};

// The same Database first meets a library that another uses and falls back to reading. Once that
// one is gone it gets the library for writing and in turn keeps others out until it closes.
TEST_F(DatabaseTest, FallsBackToReadingWhatAnotherWrites) {
    AddLibrary("layout1", {{"board", 3}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    StartWriter("layout1");
    EXPECT_TRUE(database->Open(kWrite));
    EXPECT_EQ(database->GetOpenMode(), kRead);
    EXPECT_FALSE(Layouts().RecoverAutoSave());  // nothing can be saved
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 3 \"board\"\n");
    EXPECT_THAT(TakeMessages(),
                StartsWith(k_Error + "OALibMgr:320: ponx::OALibMgr::RecoverAutoSave error: oaException 5"));
    database->Close();

    // Gives the library up, so that the next Open can have it for writing.
    writer = {};
    EXPECT_TRUE(database->Open(kWrite));
    EXPECT_EQ(database->GetOpenMode(), kWrite);
    EXPECT_TRUE(Layouts().RecoverAutoSave());
    // Can't get the library now, which leaves `writer` empty; after Close the same call succeeds.
    StartWriter("layout1");
    EXPECT_FALSE(writer);
    database->Close();
    StartWriter("layout1");
    EXPECT_TRUE(writer);
}

// Takes rights from one file or directory at a time and opens the database. A lack of rights has
// to be reported and must not pass for a library that isn't there, which would merely be left out.
TEST_F(DatabaseTest, TellsTheHostOfAllThatItMayNotRead) {
    for (const std::string kind : {"padstack", "footprint", "layout"}) {
        AddLibrary(kind + "1", {{"c"}});
        WriteList(kind + ".def", {{kind + "1", kind + "1"}});
    }
    // An empty file of settings counts as valid. It is written so that it takes its turn in the
    // loop below.
    WriteFile(directory / ".config");
    for (const std::string& path : GetFiles()) {
        if (path.ends_with("library.oa")) continue;  // it only has to be there
        constexpr unsigned k_NoRights = 0000, k_OnlyList = 0400, k_OnlyEnter = 0100;
        for (const unsigned rights : {k_NoRights, k_OnlyList, k_OnlyEnter}) {
            // A file needs to be readable. A directory named layout just has to be entered, since
            // 0100 suffices to open the design in it by its known name. Other directories must be
            // listed and entered, and none of the three values grants both, so for them no value
            // is enough.
            const bool isEnough = fs::is_directory(folder / path) ? rights == k_OnlyEnter && path.ends_with("/layout")
                                                                  : rights == k_OnlyList;
            // Ends with the turn of the loop and so gives the rights back before the next value or
            // path is tried.
            const test::Restriction restricted(folder / path, rights);
            const bool isOpen = Database(&host, GetPath()).Open(kRead);
            // Padstack libraries may fail without closing the database, but the lack of rights
            // must still be in the messages. The list padstack.def does not begin with
            // "db/padstack1", so it is as strict as the others.
            EXPECT_EQ(isOpen, isEnough || path.starts_with("db/padstack1")) << path << ' ' << rights;
            EXPECT_EQ(TakeMessages().find("Permission denied") == std::string::npos, isEnough) << path << ' ' << rights;
        }
    }
    // A library outside the database's directory that exists but is forbidden makes Open fail,
    // too, unlike one that can't be found.
    AddLibrary(scratch / "outside", {{"part"}});
    WriteList("layout.def", {{"outside", scratch / "outside"}});
    const test::Restriction restricted(folder / "outside", 0);
    EXPECT_FALSE(Database(&host, GetPath()).Open(kRead));
    EXPECT_THAT(TakeMessages(), HasSubstr("Permission denied"));
}

TEST_F(DatabaseTest, OpensWithoutLibrariesThatAreOutOfReach) {
    // The system can't look for such a long name, just as it can't look on a server that is off.
    const std::string server = scratch / std::string(300, 's');
    // The list has one library that opens and one on the unreachable path. The first must open for
    // writing as if the second were not there.
    AddLibrary("layout1", {{"board", 3}});
    WriteList("layout.def", {{"layout1", "layout1"}, {"layout7", server + "/layout7"}});
    ASSERT_TRUE(database->Open(kWrite));
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 3 \"board\"\n");
    EXPECT_THAT(TakeMessages(), StartsWith(k_ListWarning + "The listed library layout7 is "));
    oaLibDefList list(scratch / "db/layout.def");
    // The library that was left out has to stay in the list, or saving while a server is off would
    // drop it for good.
    Layouts().WriteLibDefList(list, true);
    EXPECT_EQ(list.members.size(), 2u);
}

// Archives that were made on Windows can leave names with backslashes on other systems.
TEST_F(DatabaseTest, TakesBackslashesInListedNamesForLetters) {
    // The renamed library lies in the database's directory under a name that contains a backslash.
    // A second one lies where the name would lead if the backslash were a separator. The host's
    // text tells them apart: board with the id 3 is the right one, part with the id 4 the wrong
    // one.
    AddLibrary("inside", {{"board", 3}});
    fs::rename(directory / "inside", directory / "..\\outside");
    AddLibrary(scratch / "outside", {{"part", 4}});
    WriteList("layout.def", {{"..\\outside", "..\\outside"}});
    EXPECT_TRUE(database->Open(kWrite));
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 3 \"board\"\n");
    database->Close();

    // Names that are easily misread: a file and two directories whose names end with a backslash,
    // and a directory whose name is not valid UTF-8. If "..\" were taken for "..", cleaning or
    // deleting would reach outside/live.cdslck.
    for (const char* file : {"outside/live.cdslck", "db/..\\", "db/\\/a.cdslck", "db/.\\/b", "db/\xFF/c.cdslck"})
        WriteFile(folder / file);
    EXPECT_TRUE(Database::CleanLockFiles(GetPath()));
    // The lock files in the oddly named directories are gone; the one that is left is
    // outside/live.cdslck, as the last check confirms.
    EXPECT_EQ(std::ranges::count_if(GetFiles(), [](const std::string& file) { return file.ends_with(".cdslck"); }), 1);
    EXPECT_TRUE(database->Delete());
    EXPECT_THAT(GetFiles(), Contains("outside/live.cdslck"));
}

TEST_F(DatabaseTest, ListsOnlyThePadstackLibrariesThatItHas) {
    AddLibrary("padstack1", {{"pads"}});
    // Neither this library nor the directory below is in the list. Both begin with "padstack",
    // which must not be enough to get them into it.
    AddLibrary("padstack0_backup", {{"pads"}});
    fs::create_directory(directory / "padstack_notes");
    WriteList("padstack.def", {{"padstack1", "padstack1"}});
    WriteList("layout.def", {});
    WriteFile(directory / "padstack1/tech.db", "?");  // the library doesn't open, but must stay in the list
    ASSERT_TRUE(database->Open(kWrite));
    DesignLib& padstacks = *database->GetDesignLib(DesignLib::kPadstack);
    // Adding a library makes it known to the list's owner; CreateOALib then creates the library
    // itself. It is added with its whole path, but the list names it relative to the database's
    // directory.
    EXPECT_TRUE(padstacks.AddOALib(std::make_unique<OALibMgr>(padstacks, L"padstack2", scratch / "db/padstack2")));
    EXPECT_TRUE(padstacks.FindOALib(L"padstack2")->CreateOALib());
    oaLibDefList list(scratch / "db/padstack.def");
    padstacks.WriteLibDefList(list, false);
    EXPECT_THAT(list.members, ElementsAre(testing::Field(&oaLibDef::path, "padstack1"),
                                          testing::Field(&oaLibDef::path, "padstack2")));
}

// An outside library is opened for reading even if the database is open for writing. Its files and
// auto-saves must survive all that is done to the database's own libraries.
TEST_F(DatabaseTest, OnlyReadsLibrariesElsewhere) {
    const fs::path outside = scratch / "db/../outside";  // begins with the database's directory, but leads out of it
    AddLibrary(outside.string(), {{"part", 4}});
    AddLibrary("layout1", {{"board", 3}});
    WriteList("layout.def", {{"../outside", outside.string()}, {"layout1", "layout1"}});
    WriteFile(outside / "tech.db+");
    WriteFile(directory / "layout1/tech.db+");
    WriteFile(directory / "layout.def+");
    ASSERT_TRUE(database->Open(kWrite));
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 4 \"part\"\ncell 3 \"board\"\n");
    OALibMgr* external = Layouts().FindOALib(L"../outside");
    // The design can't be saved, though GetCells and GetLayoutView give it out like any other.
    EXPECT_THROW(external->GetCells().front()->GetLayoutView()->GetDesign()->save(), oaException);
    // The outside library can't be written, but this does not count as a failure.
    EXPECT_TRUE(Layouts().RecoverAutoSave());

    oaLibDefList list((directory / "layout.def").string());
    Layouts().WriteLibDefList(list, false);
    ASSERT_EQ(list.members.size(), 2u);
    // Compares the places and not the texts, as the path may be spelled differently. A library of
    // the database's own is listed by its bare name.
    EXPECT_TRUE(fs::equivalent(std::string(list.members[0].path), outside));
    EXPECT_EQ(list.members[1].path, "layout1");

    // With true, closing removes the auto-saves: those of layout1 and of the list go, the one
    // outside stays.
    EXPECT_TRUE(Layouts().Close(true));
    EXPECT_TRUE(fs::exists(outside / "tech.db+"));
    EXPECT_FALSE(fs::exists(directory / "layout1/tech.db+"));
    EXPECT_FALSE(fs::exists(directory / "layout.def+"));

    // The managers outlive Close, so the pointer is still valid. Destroy refuses to delete files
    // outside and returns false, yet the cells of the library are forgotten.
    EXPECT_FALSE(external->Destroy());
    EXPECT_TRUE(fs::exists(outside / "part/layout/layout.oa"));
    EXPECT_FALSE(Layouts().FindCell(L"part"));
    // For the database's own library the whole directory goes. The file with the list remains;
    // taking the entry out is the task of WriteLibDefList.
    EXPECT_TRUE(Layouts().FindOALib(L"layout1")->Destroy());
    EXPECT_FALSE(fs::exists(directory / "layout1"));
    EXPECT_TRUE(fs::exists(directory / "layout.def"));
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(DatabaseTest, KeepsListedLibrariesThatItDidNotOpen) {
    const std::string shared = scratch / "server/layout7";
    AddLibrary("layout1", {{"board", 3}});
    AddLibrary("layout2", {{"panel", 5}});
    AddLibrary(shared, {{"part", 4}});
    WriteList("layout.def", {{"layout1", "layout1"}, {"layout2", "layout2"}, {"layout7", shared}});
    // Puts the shared library out of reach while the database opens. It comes back under its old
    // name before the database is opened for the second time.
    fs::rename(folder / "server", folder / "away");
    ASSERT_TRUE(database->Open(kWrite));
    // The unopened layout7 counts, so that a new library can't get the name of one that is just
    // out of reach.
    EXPECT_EQ(Layouts().GetNextLibName(), L"layout8");
    EXPECT_TRUE(Layouts().FindOALib(L"layout2")->Destroy());
    AddLibrary("layout3", {{"new", 6}});  // by another process
    AddLibrary("layout5", {});
    // The list as another process might have left it meanwhile. It still names layout2, which was
    // destroyed here, and layout4, which has no directory; layout3 and layout5 are new.
    WriteList("layout.def", {{"layout1", "layout1"},
                             {"layout2", "layout2"},
                             {"layout3", "layout3"},
                             {"layout4", "layout4"},  // deleted for good
                             {"layout5", (directory / "layout5").string()},
                             {"layout7", shared}});

    oaLibDefList autoSaved(scratch / "db/layout.def+");
    // The list for the auto-save holds what is open, here layout1, and what could not be reached,
    // here layout7. After Close(false) nothing is open, so layout7 alone is left.
    Layouts().WriteLibDefList(autoSaved, true);
    EXPECT_THAT(autoSaved.members,
                ElementsAre(testing::Field(&oaLibDef::name, "layout1"),  // the new ones have no copies
                            testing::Field(&oaLibDef::name, "layout7")));
    Layouts().Close(false);
    Layouts().WriteLibDefList(autoSaved, true);
    EXPECT_THAT(autoSaved.members, ElementsAre(testing::Field(&oaLibDef::name, "layout7")));
    oaLibDefList list(scratch / "db/layout.def");
    // Joins both views: layout3, which the other process added, is taken over, while layout2 and
    // layout4 are dropped. The second opening shows this by its cells and by the absence of
    // warnings.
    Layouts().WriteLibDefList(list, true);
    list.save();
    database->Close();
    fs::rename(folder / "away", folder / "server");
    // A fresh host, because the old one still has the cells from the first opening. The messages
    // about the unreachable library are thrown away for the same reason.
    host = refhost::Database();
    TakeMessages();
    ASSERT_TRUE(database->Open(kRead));
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 3 \"board\"\ncell 6 \"new\"\ncell 4 \"part\"\n");
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(DatabaseTest, OnlyTheWriterRemovesAutoSaves) {
    const std::string outside = scratch / "outside";
    AddLibrary("layout1", {{"board", 3}});
    AddLibrary(outside, {{"part", 4}});
    WriteList("layout.def", {{"layout1", "layout1"}, {"outside", outside}});
    // Three copies lie in the database's directory and two outside, so five are left as long as
    // nothing may be removed.
    const std::vector<std::string> inside = {"db/layout.def+", "db/layout1/board/layout/layout.oa+",
                                             "db/layout1/tech.db+"};
    const std::vector<std::string> elsewhere = {"outside/part/layout/layout.oa+", "outside/tech.db+"};
    for (const std::string& copy : inside) WriteFile(folder / copy);
    for (const std::string& copy : elsewhere) WriteFile(folder / copy);
    // Opens, asks each view and then the library to clean up, and returns the auto-saves that are
    // still there. Closing twice makes sure that the second time, with nothing open, removes no
    // more than the first.
    const auto clean = [&](OpenMode mode) {
        EXPECT_TRUE(database->Open(mode));
        for (const Cell* cell : Layouts().GetLoadedCells()) cell->GetLayoutView()->CleanAutoSaveFile();
        for (int time = 0; time < 2; ++time) Layouts().Close(true);
        std::vector<std::string> left = GetFiles();
        std::erase_if(left, [](const std::string& file) { return !file.ends_with('+'); });
        return left;
    };
    EXPECT_THAT(clean(kRead), testing::SizeIs(5));
    // The request is for writing, but the other writer turns it into reading, so all five copies
    // stay. The mode that was reached decides, not the one that was asked for.
    StartWriter("layout1");
    EXPECT_THAT(clean(kWrite), testing::SizeIs(5));
    writer = {};
    // As the real writer it removes the three copies inside. Those outside stay, as their library
    // is merely read.
    EXPECT_EQ(clean(kWrite), elsewhere);
}

// The auto-saved list may go if the layouts were last opened completely and for writing, and
// nobody else writes to the database when they are closed.
TEST_F(DatabaseTest, RemovesTheAutoSavedListAfterWritingHoweverItCloses) {
    AddLibrary("layout1", {{"board", 3}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    AddLibrary("footprint1", {});
    WriteList("footprint.def", {{"footprint1", "footprint1"}});
    const fs::path design = directory / "layout1/board/layout/layout.oa", copy = design.string() + "+";
    const auto write = [&] { return database->Open(kWrite) && database->Close(); };
    // Opens the layouts without the other lists, so the Database itself takes no part.
    const auto openAlone = [&](OpenMode mode) { return Layouts().Open(mode, false); };
    // The order matters: the last two cases leave a damaged copy and a damaged design, which the
    // loop does not renew. A case after them that has to open for writing or restore would fail.
    const struct {
        const char* name;
        std::function<bool()> open;
        // Whether the Close(true) that follows `open` must have removed layout.def+. Another
        // writer is enough to prevent this even if it uses footprint1, and a chance that was
        // missed at one Close does not return at the next.
        bool isRemoved;
    } cases[] = {
        {"written", write, true},
        {"restored", [&] { return database->OpenDesignLibs(kWrite, true) && database->Close(); }, true},
        {"read, then written alone", [&] { return database->Open(kRead) && database->Close() && openAlone(kWrite); },
         true},
        {"written, then read alone", [&] { return write() && openAlone(kRead); }, false},
        {"written, then refused alone", [&] { return write() && (StartWriter("layout1"), !openAlone(kWrite)); }, false},
        {"written, while another writes by now", [&] { return write() && (StartWriter("footprint1"), true); }, false},
        {"written, and closed while another wrote",
         [&] { return write() && (StartWriter("footprint1"), Layouts().Close(true), writer = {}, true); }, false},
        {"restored in part", [&] { return WriteFile(copy, "?"), !database->OpenDesignLibs(kWrite, true); }, false},
        {"damaged", [&] { return WriteFile(design, "?"), !database->Open(kWrite); }, false},
    };
    for (const auto& [name, open, isRemoved] : cases) {
        // Restoring needs an auto-saved list of every kind, and a case may have used up or removed
        // these files, so they are written anew for each one.
        for (const char* list : {"padstack.def+", "footprint.def+"}) WriteList(list, {});
        WriteList("layout.def+", {{"layout1", "layout1"}});
        // Needs the real contents, since restoring reads this copy of the technology.
        WriteFile(directory / "layout1/tech.db+", files::ReadAll(scratch / "db/layout1/tech.db").value());
        EXPECT_TRUE(open()) << name;
        Layouts().Close(true);
        EXPECT_EQ(fs::exists(directory / "layout.def+"), !isRemoved) << name;
        // Lets go of the library that a case may have taken, or the next one could not open for
        // writing.
        writer = {};
    }
}

// Cells without an id are kept waiting until the libraries are open. If closing did not drop them,
// each round would add board once more, and the waiting ones would belong to a closed library.
TEST_F(DatabaseTest, ForgetsCellsThatWaitWhenItCloses) {
    AddLibrary("layout1", {{"board"}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    ASSERT_TRUE(database->Open(kRead));
    // An empty host shows just what the rounds below bring: one cell. As no id is stored anywhere,
    // numbering starts at 0.
    host = refhost::Database();
    for (int time = 0; time < 2; ++time) {
        Layouts().Close(false);
        EXPECT_TRUE(Layouts().Open(kRead, false));
    }
    EXPECT_TRUE(Layouts().LoadPostponedCells());
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 0 \"board_0\"\n");
}

TEST_F(DatabaseTest, ContainsOnlyWhatReallyLiesInItsDirectory) {
    const fs::path outside = folder / "outside";
    fs::create_directories(outside / "inner");
    fs::create_directories(directory / "layout1");
    // A link inside the directory that leads out of it. It makes the difference between a path
    // that looks inside and one that is.
    test::MakeLink(scratch / "db/link", scratch / "outside");
    // The directory does not contain itself, however it is spelled. A path need not exist ("new"),
    // and a common beginning of the text is not enough ("db2"). The link itself lies inside, but
    // what is reached through it does not.
    const std::pair<fs::path, bool> cases[] = {
        {directory / "layout1", true},
        {directory / "layout1/", true},
        {directory / "layout1/tech.db+", true},
        {directory / "new", true},
        {directory / "link", true},  // deleting it deletes the link
        {directory / "link/inner", false},
        {directory, false},
        {directory / "", false},
        {directory / ".", false},
        {directory / "..", false},
        {directory / "layout1/..", false},
        {directory / "layout1/../../outside", false},
        {folder / "db2", false},
        {outside, false},
        {"", false},
    };
    for (const auto& [path, isInside] : cases) EXPECT_EQ(database->Contains(ToText(path)), isInside) << path;
    // A database without a path contains nothing, even if the given path exists.
    EXPECT_FALSE(Database(&host, L"").Contains(ToText(directory / "layout1")));
}

// --- Housekeeping

TEST_F(DatabaseTest, DeletesItsContentsAndNothingElse) {
    // Two files next to the database must survive. The name "lock" is special just at the top:
    // db/layout1/lock goes with its directory.
    for (const char* file : {"outside/file", "sibling", "db/layout.def", "db/layout1/tech.db", "db/layout1/lock"})
        WriteFile(folder / file);
    fs::create_directory(directory / "lock");
    EXPECT_FALSE(Database::HoldsOnlyLock(GetPath()));
    // The database's directory stays, with its entry "lock" in it, which is then all that
    // HoldsOnlyLock finds.
    EXPECT_TRUE(Database(&host, ToText(directory)).Delete());
    EXPECT_THAT(GetFiles(), ElementsAre("db", "db/lock", "outside", "outside/file", "sibling"));
    EXPECT_TRUE(Database::HoldsOnlyLock(ToText(directory)));
    fs::rename(directory / "lock", folder / "lock");
    // With a capital letter the name is not special, so this file is deleted and the directory
    // ends up empty.
    WriteFile(directory / "Lock");
    EXPECT_TRUE(database->Delete());
    EXPECT_TRUE(fs::is_empty(directory));
    test::MakeLink(scratch / "db/link", scratch / "outside");
    // Deleting must take away the link and not follow it, or the file outside would be lost.
    database->Delete();
    EXPECT_TRUE(fs::exists(folder / "outside/file"));
    // A missing directory does not count as one that holds just the lock.
    EXPECT_FALSE(Database::HoldsOnlyLock(ToText(folder / "missing")));
    EXPECT_FALSE(Database(&host, L"").Delete());
}

TEST_F(DatabaseTest, CleansLockFilesBelowADirectory) {
    // The ending is compared regardless of case, so B.CDSLCK goes. A file that merely contains the
    // word stays, and so does a directory with the ending, together with its contents.
    for (const char* file :
         {"db/a.cdslck", "db/b/c/B.CDSLCK", "db/b/cdslck.txt", "db/d.cdslck/layout.oa", "x.cdslck", "outside/y.cdslck"})
        WriteFile(folder / file);
    // Two links that must not be followed: one leads to a lock file outside, the other back to the
    // top, where the search would go round in circles.
    test::MakeLink(scratch / "db/link", scratch / "outside");
    test::MakeLink(scratch / "db/b/loop", scratch / "db");
    EXPECT_TRUE(Database::CleanLockFiles(ToText(directory)));
    EXPECT_THAT(GetFiles(), ElementsAre("db", "db/b", "db/b/c", "db/b/cdslck.txt", "db/b/loop", "db/d.cdslck",
                                        "db/d.cdslck/layout.oa", "db/link", "outside", "outside/y.cdslck", "x.cdslck"));
    // Where there is no directory there is nothing to clean, which counts as success. The empty
    // path does not.
    EXPECT_TRUE(Database::CleanLockFiles(ToText(folder / "missing")));
    EXPECT_FALSE(Database::CleanLockFiles(""));
}

TEST_F(DatabaseTest, CanDeleteLibrariesThatNobodyUses) {
    const fs::path list = directory / "layout.def";
    // Stands on its own over the list's path. It is not one of the database's libraries, so it
    // sees their use from outside.
    const DesignLib lib(*database, ToText(list), DesignLib::kLayout);
    EXPECT_TRUE(lib.CanBeDeleted());  // no list, no library
    WriteFile(list, "?");
    // A list that can't be read may name libraries in use, so the answer is no. This gives no
    // message, as the check further down shows.
    EXPECT_FALSE(lib.CanBeDeleted());

    AddLibrary("layout1", {});
    AddLibrary("layout2", {});
    // An entry without a directory is no obstacle, and a whole path is followed like a relative
    // one.
    WriteList("layout.def",
              {{"missing", "missing"}, {"layout1", "layout1"}, {"layout2", (directory / "layout2").string()}});
    // Asked twice, because the check must not itself keep a library in use; the second answer
    // would be no then.
    for (int time = 0; time < 2; ++time) EXPECT_TRUE(lib.CanBeDeleted());
    EXPECT_EQ(TakeMessages(), "");
    StartWriter("layout2");
    EXPECT_FALSE(lib.CanBeDeleted());
    EXPECT_THAT(TakeMessages(),
                StartsWith(k_Error + "DesignLib:234: ponx::DesignLib::CanBeDeleted error: oaException 6"));
    writer = {};
    // Reading is use as well, even by the same process: the libraries can't be deleted until the
    // database is closed.
    ASSERT_TRUE(database->Open(kRead));
    EXPECT_FALSE(lib.CanBeDeleted());
    database->Close();
    EXPECT_TRUE(lib.CanBeDeleted());
}

TEST_F(DatabaseTest, ForgetsTheCellsOfDeletedLibraries) {
    // The libraries bear the bare prefix of their kind as a name, so that GetNamePrefix can be
    // used to look them up below. Both cells have the id 5, which is no clash in separate lists.
    for (const char* name : {"padstack", "layout"}) {
        AddLibrary(name, {{"cell", 5}});
        WriteList(std::string(name) + ".def", {{name, name}});
    }
    ASSERT_TRUE(database->Open(kRead));
    database->Close();
    for (const DesignLib::Kind kind : {DesignLib::kPadstack, DesignLib::kLayout}) {
        DesignLib& lib = *database->GetDesignLib(kind);
        // Cells are still found after Close; it takes Destroy to forget them, by id as well as
        // from the sequence.
        EXPECT_TRUE(lib.FindCell(5));
        EXPECT_TRUE(lib.FindOALib(DesignLib::GetNamePrefix(kind))->Destroy());
        EXPECT_FALSE(lib.FindCell(5));
        EXPECT_FALSE(lib.GetFirstCell());
    }
    EXPECT_THAT(asserts, ElementsAre());
}

TEST_F(DatabaseTest, RestoresWhatWasAutoSaved) {
    {
        // The auto-saves go into copies beside the files, so the stored design keeps the name
        // "old" and the stored technology has no layer. Panel gets no copy and must come back from
        // its stored design. The block ends the library's use before the database opens it.
        const Library stored(directory / "layout1", {{"board", 3, "old"}, {"panel", 4, "unchanged"}});
        oaDesign* board = stored.GetDesign("board");
        design::mTOVName.set(board, "new");
        board->save(oaSaveRecoverType::autoSave);
        oaLayer::create(stored.tech, -1, "none");
        stored.tech->save(oaSaveRecoverType::autoSave);
    }
    AddLibrary("layout2", {{"later", 5}});  // saved after the auto-save
    const std::string server = scratch / "server", away = scratch / "away";
    AddLibrary(server, {{"part", 6}});
    AddLibrary(away, {{"new part", 7}});
    AddLibrary(scratch / "layout8", {{"later part", 8}});
    // The stored list and the auto-saved one differ on purpose: layout2 and layout8 are in the
    // first alone, layout1 and away in the second alone, and moved is in both with different
    // paths.
    WriteList("layout.def",
              {{"deleted", "deleted"}, {"layout2", "layout2"}, {"layout8", scratch / "layout8"}, {"moved", server}});
    WriteList("layout.def+", {{"layout1", "layout1"}, {"moved", "moved"}, {"away", away}});
    // Out of reach while restoring, so it can't be opened but must not be lost from the list
    // either.
    fs::rename(away, away + "~");
    EXPECT_FALSE(database->OpenDesignLibs(kWrite, true));  // not all lists were saved
    for (const char* list : {"padstack.def+", "footprint.def+"}) WriteList(list, {});
    ASSERT_TRUE(database->OpenDesignLibs(kWrite, true));
    // The auto-saved list decides what opens: the cells of layout2 and layout8 are not there, and
    // board bears its auto-saved name.
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 3 \"new\"\ncell 4 \"unchanged\"\n");
    // The stored list counts for the next name, too: layout8 is not open, but its number is taken.
    EXPECT_EQ(Layouts().GetNextLibName(), L"layout9");

    // Makes what was restored the stored state. The auto-saves can then be removed, and the later
    // Open for reading still finds the cell "new".
    EXPECT_TRUE(Layouts().RecoverAutoSave());
    EXPECT_TRUE(Layouts().FindCell(L"new")->GetLayoutView()->CleanAutoSaveFile());
    EXPECT_TRUE(Layouts().Close(true));
    EXPECT_FALSE(Layouts().FindCell(L"new")->GetLayoutView()->CleanAutoSaveFile());  // its design is closed
    EXPECT_THAT(GetFiles(),
                Not(Contains(AnyOf(EndsWith("tech.db+"), EndsWith("layout.oa+"), EndsWith("layout.def+")))));

    fs::rename(away + "~", away);
    TakeMessages();
    ASSERT_TRUE(database->Open(kRead));  // the stored list now names what was restored, too
    // One cell from each library of both lists. "part" is found at the path from the stored list,
    // as the auto-saved one led nowhere.
    for (const wchar_t* cell : {L"new", L"later", L"part", L"new part", L"later part"})
        EXPECT_TRUE(Layouts().FindCell(cell));
    // The layer was in the auto-saved technology alone, so it shows that the technology was
    // restored along with the designs.
    EXPECT_EQ(oaTech::find(Layouts().FindOALib(L"layout1")->GetLib())->getLayers().getCount(), 1u);

    database->Close();
    WriteList("layout.def+", {{"layout1", "layout1"}});
    EXPECT_FALSE(database->OpenDesignLibs(kWrite, true));  // the technology database was not saved
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(DatabaseTest, RestoresAllLibrariesOrNone) {
    for (const char* name : {"layout1", "layout2"}) {
        const Library stored(directory / name, {{name, 3, "old"}});
        design::mTOVName.set(stored.GetDesign(name), "new");
        stored.GetDesign(name)->save(oaSaveRecoverType::autoSave);
        // Without a copy of the technology the restoring would fail for that reason already and
        // would not get as far as the library in use.
        stored.tech->save(oaSaveRecoverType::autoSave);
    }
    for (const char* list : {"padstack.def+", "footprint.def+"}) WriteList(list, {});
    for (const char* list : {"layout.def", "layout.def+"})
        WriteList(list, {{"layout1", "layout1"}, {"layout2", "layout2"}});
    // The first library could be restored, the second can't. Layout1 must then keep its stored
    // name "old", which the plain Open below shows by not finding "new".
    StartWriter("layout2");
    EXPECT_FALSE(database->OpenDesignLibs(kWrite, true));
    ASSERT_TRUE(database->Open(kRead));
    EXPECT_FALSE(Layouts().FindCell(L"new"));
}

TEST_F(DatabaseTest, CreatesLibrariesThatOpenLater) {
    WriteList("layout.def", {});
    ASSERT_TRUE(database->Open(kWrite));
    const AString name = Layouts().GetNextLibName();
    // With no library in the list and none on disk the numbers start at 0.
    EXPECT_EQ(name, L"layout0");
    OALibMgr* lib = Layouts().AddOALib(name, database->GetDirectory() / name.UTF8());
    ASSERT_TRUE(lib->CreateOALib());
    // The second call must fail and leave the library as it is.
    EXPECT_FALSE(lib->CreateOALib());
    for (const std::string cell : {"cell0", "cell1"}) {
        // The number goes up with each cell created, so the loop expects 0 and then 1.
        EXPECT_EQ(cell, "cell" + std::to_string(lib->GetNextCellNumber()));
        // OpenAccess knows the library by another name than the list does, so the name is taken
        // from the open library and not from `name`.
        oaDesign* design = oaDesign::create(lib->GetLib()->getName(), cell, "layout");
        oaBlock::create(design, 1000, 0);
        lib->CreateCell(AString(cell, i18n::kUTF8), design);
    }
    // Nothing else in this test saves the designs, yet cell1 is found after reopening. The list
    // needs its own save() for that.
    EXPECT_TRUE(Layouts().RecoverAutoSave());
    oaLibDefList list((directory / "layout.def").string());
    Layouts().WriteLibDefList(list, true);
    list.save();
    EXPECT_EQ(TakeMessages(), "");
    // A name in use gives null and an assert, whatever the directory.
    EXPECT_FALSE(Layouts().AddOALib(name, "elsewhere"));
    EXPECT_THAT(asserts, ElementsAre("lib with this name already exist."));
    // The reverse: a new name with a directory that is in use. Adding it succeeds; CreateOALib is
    // the one to fail and report it.
    OALibMgr* same = Layouts().AddOALib(L"layout1", database->GetDirectory() / name.UTF8());
    EXPECT_FALSE(same->CreateOALib());
    EXPECT_THAT(TakeMessages(), StartsWith(k_Error + "OALibMgr:56: ponx::OALibMgr::CreateOALib error: oaException 2"));
    database->Close();

    ASSERT_TRUE(database->Open(kRead));
    EXPECT_TRUE(Layouts().FindCell(L"cell1"));

    Database withoutHost(nullptr, GetPath());
    ASSERT_TRUE(withoutHost.Open(kRead));
    // Works without a host. The list is replaced and not added to, and layout1 is missing because
    // it was never created.
    withoutHost.GetDesignLib(DesignLib::kLayout)->WriteLibDefList(list, true);
    EXPECT_EQ(list.members.size(), 1u);
}

// --- Names and numbers

TEST_F(DatabaseTest, KeepsTheLibrariesOfSeveralDatabasesApart) {
    AddLibrary("layout1", {{"board", 3}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database second(&host, GetPath());
    EXPECT_TRUE(database->Open(kRead));
    EXPECT_TRUE(second.Open(kRead));
    // Ids are given one after the other as databases are made.
    EXPECT_EQ(second.GetId(), database->GetId() + 1);
    const oaScalarName opened = second.GetOALibName("layout1");
    // The id goes before the library's name: with the id 7, layout1 would be 7_layout1. Two
    // databases can so have the same library open in one process, where OpenAccess tells libraries
    // apart by name.
    EXPECT_EQ(opened, std::to_string(second.GetId()) + "_layout1");
    EXPECT_EQ(second.GetLibNameFromOA(opened), "layout1");
    // A name that belongs to another database comes back unchanged.
    EXPECT_EQ(database->GetLibNameFromOA(opened), opened);
    EXPECT_EQ(Database::FindById(second.GetId()), &second);
    // Finds a path regardless of case, and of two databases with the same path the one that was
    // made first.
    EXPECT_EQ(Database::FindByPath(GetPath().ToUpper()), &*database);
    database.reset();
    EXPECT_EQ(Database::FindByPath(GetPath()), &second);
    // The first database closed its own library when it was destroyed; the second one's must still
    // be open.
    EXPECT_TRUE(oaLib::find(opened));
}

TEST_F(DatabaseTest, ReadsTheHighestAttributeIds) {
    // These three values hold when there are no settings; their places in the list are the ids 0,
    // 1 and 2.
    EXPECT_THAT(database->GetMaxAttributeIds(), ElementsAre(16, 1, 5));
    // Of the entries, 1=7 and 4=3 are taken as they stand, and the value of 5 is cut to 65535.
    // Names, negative and huge ids, the odd f(1) and the text for 3 are skipped, as is the other
    // section. The gap at 3 is filled with -1.
    WriteFile(directory / ".config",
              "ProdPropMaxAttrId{1=7 abc=9 -1=2 70000=1 2000000000=1 4=3 f(1) 5=2000000000 3=\"x\"} Other{0=1}");
    database->ReadConfig();
    EXPECT_THAT(database->GetMaxAttributeIds(), ElementsAre(16, 7, 5, -1, 3, 65535));
}

TEST_F(DatabaseTest, DecodesTextAsTheHostStoredIt) {
    refhost::Database older(2, 2);
    // The same two bytes give one letter as UTF-8 for the current host, but two letters for the
    // older one, which takes each byte for a character.
    EXPECT_EQ(database->DecodeOAString("\xC3\xA4"), L"\u00E4");
    EXPECT_EQ(Database(&older, GetPath()).DecodeOAString("\xC3\xA4"), L"\u00C3\u00A4");
    // Without a database there is no version to go by: the text is read byte by byte, and an
    // assert tells of it.
    EXPECT_EQ(DecodeOAString_G("\xE4", nullptr), L"\u00E4");
    EXPECT_THAT(asserts, ElementsAre("version based decoding failed due to null object"));
}

TEST_F(DatabaseTest, CountsLibrariesCellsAndIds) {
    // Two cells share the id 6, and one has the highest int, to which nothing can be added. The
    // number in cell2147483647 is the same trap for names.
    AddLibrary("layout12", {{"cell3", 2147483647}, {"cell12", 6}, {"cellar", 6}, {"cell2147483647", 5}});
    for (const char* name : {"layout7", "abcdef13", "layout2147483647", "layout-1"})
        fs::create_directory(directory / name);
    WriteList("layout.def", {{"layout12", "layout12"}});
    ASSERT_TRUE(database->Open(kRead));
    // The 13 of abcdef13 counts, so the next number is 14. The negative number and the highest int
    // are ignored; adding 1 to the latter would overflow.
    EXPECT_EQ(Layouts().GetNextLibName(), L"layout14");
    // The highest id that can be counted on from is 6.
    EXPECT_EQ(Layouts().GetNextCellUId(), 7);
    EXPECT_EQ(Layouts().FindOALib(L"layout12")->GetNextCellNumber(), 13);

    // Two cells have the id 6: the later one is found, and still is when the other is removed.
    EXPECT_THAT(asserts, ElementsAre("mCellByUIdMap.find(dsgnuid) == mCellByUIdMap.end()"));
    // The id must not be taken out along with this cell, since by now it leads to the other one.
    EXPECT_TRUE(Layouts().RemoveCell(*Layouts().FindCell(L"cell12")));
    EXPECT_EQ(Layouts().FindCell(6), Layouts().FindCell(L"cellar"));
    EXPECT_TRUE(Layouts().RemoveCell(*Layouts().FindCell(6)));
    EXPECT_EQ(Layouts().FindCell(6), nullptr);
    EXPECT_EQ(asserts.size(), 1u);
}

TEST_F(DatabaseTest, NamesCells) {
    AddLibrary("layout1", {{"x"}, {"X_2"}, {"x_1"}, {"Top", 19, "Top"}, {"same", 20, "top"}});
    AddLibrary("footprint1", {{"u"}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    WriteList("footprint.def", {{"footprint1", "footprint1"}});
    ASSERT_TRUE(database->Open(kRead));
    DesignLib& lib = Layouts();
    const auto getNames = [&] {
        std::string names;
        for (const Cell* cell : lib.GetLoadedCells()) names += cell->GetName().UTF8() + " ";
        return names;
    };
    EXPECT_EQ(getNames(), "top x x_1 X_2 Top ");  // "Top" lost its name to "top"

    // Case does not matter: x_1 and X_2 are both taken, so 3 is the first free number. A number is
    // added even when the bare name is free, as with y, and the empty name is replaced first.
    EXPECT_EQ(lib.GetICellUniqueName(L"x"), L"x_3");
    EXPECT_EQ(lib.GetICellUniqueName(L"y"), L"y_1");
    EXPECT_EQ(lib.GetICellUniqueName(L""), L"tovcell_1");

    Cell& x = *lib.FindCell(L"x_1");
    EXPECT_TRUE(x.SetName(L"X_1"));
    EXPECT_EQ(x.GetName(), L"x_1");  // a new case alone changes nothing
    EXPECT_TRUE(x.SetName(L"free"));
    EXPECT_EQ(lib.FindCell(L"FREE"), &x);
    // The rename gave x_1 back, so it is the first free number again.
    EXPECT_EQ(lib.GetICellUniqueName(L"x"), L"x_1");

    int unit = 0;
    // Setting one type must not touch another: the length keeps its 36. Type 6 is accepted, but
    // reading it gives false and leaves `unit` as it was.
    EXPECT_TRUE(x.SetDesignUnit(Units::kAngle, 52));
    EXPECT_TRUE(x.SetDesignUnit(6, 37));  // a type of quantities without a unit of its own
    EXPECT_TRUE(x.GetDesignUnit(Units::kLength, unit));
    EXPECT_EQ(unit, 36);
    EXPECT_FALSE(x.GetDesignUnit(6, unit));
    EXPECT_EQ(unit, 36);

    EXPECT_FALSE(x.SetName(L"a/b"));
    EXPECT_EQ(TakeMessages(),
              "warning products/translators/Pontis/source/Cell:529: ponx::Cell::SetName warning: "
              "tovkern::Exception Design with this name exists.\n");
    // The rule against such characters applies to layouts; a footprint may have the name.
    EXPECT_TRUE(database->GetDesignLib(DesignLib::kFootprint)->FindCell(L"u")->SetName(L"a/b"));

    // Succeeds although the name is taken, but the cell can't be found by it until the holder
    // releases it. Hence the order below: x fails to claim the name, "top" releases it, then x
    // gets it.
    EXPECT_TRUE(x.SetName(L"TOP"));  // another cell has this name, so x can't be found
    EXPECT_FALSE(x.IsNameReleased());
    EXPECT_NE(lib.FindCell(L"top"), &x);
    EXPECT_FALSE(x.SetNameReleased(false));
    EXPECT_TRUE(lib.FindCell(L"top")->SetNameReleased(true));
    EXPECT_TRUE(x.SetNameReleased(false));
    EXPECT_EQ(lib.FindCell(L"top"), &x);

    EXPECT_EQ(lib.GetCell(L"top", false, false), &x);
    EXPECT_EQ(lib.GetCell(L"", false, true), nullptr);
    // With the last flag set, a name in use throws, whereas the empty name above merely gives
    // null.
    EXPECT_THROW(lib.GetCell(L"top", false, true), tov::Exception);
    EXPECT_THROW(lib.GetCell(L"a:b", true, false), tov::Exception);
    EXPECT_EQ(lib.GetCell(L"new", true, false), nullptr);
    EXPECT_THAT(asserts, ElementsAre("0"));
}

TEST_F(DatabaseTest, KnowsWhichNamesLayoutCellsCanHave) {
    AddLibrary("layout1", {{"c", 3, "Rev B."}, {"d", 4, "a/b"}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    ASSERT_TRUE(database->Open(kRead));
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 3 \"Rev B.\"\ncell 4 \"a_b\"\n");
    // Nine characters are forbidden, and each becomes one underscore, so the last text keeps its
    // length. A final dot, a tab and names that Windows reserves are allowed.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"Rev B", L"Rev B"}, {L"Rev B.", L"Rev B."}, {L"aux", L"aux"},
        {L"a\tb", L"a\tb"},   {L"a/b:c", L"a_b_c"},   {L"\\/:*?\"<>|", L"_________"},
    };
    for (const auto& [name, valid] : cases) {
        // A name is valid exactly when making it valid would not change it.
        EXPECT_EQ(Layouts().IsValidCellName(name), AString(name) == valid) << AString(name).UTF8();
        EXPECT_EQ(Layouts().MakeValidCellName(name), valid);
    }
    // The empty name is the exception: it has no forbidden character but is still not valid.
    EXPECT_FALSE(Layouts().IsValidCellName(L""));
    EXPECT_TRUE(Layouts().FindCell(3)->SetName(L"Rev C."));
}

}  // namespace ponx
