/*
 * Works on real files in a scratch folder, and checks paths, listing, reading, writing, deleting,
 * replacing and locking. Each test builds its own tree below root, acts on it, and then looks at
 * what is left by listing names or reading contents. Absence is mostly told by a return value such
 * as false, nullopt or kNothing, while a refusal by the system throws Error. Links get special
 * care, since deleting must remove the link and spare its destination.
 */
#include "plinth/FileSystem.h"

#include <gmock/gmock.h>

#include <future>

#include "scratch/Scratch.h"

namespace files {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

class FileSystem : public testing::Test {
protected:
    static std::vector<std::string> GetNames(const Path& folder) {
        std::vector<std::string> names;
        // The names keep the order of List, and the tests compare them in that order.
        for (const Entry& entry : List(folder)) names.push_back(entry.name);
        return names;
    }

    // Must be declared before root, which is initialized from it.
    const test::Scratch scratch;
    const Path root = scratch.GetText();
};

TEST_F(FileSystem, PathsAreSplitOnceAndJoinedByNames) {
    const struct {
        // Both separators become '/', repeated and trailing ones vanish, but two leading ones stay
        // because they begin a server path. A lone name lies in ".", while an empty path has an
        // empty folder.
        const char *given, *text, *folder, *name;
    } cases[] = {{"a\\b/c.d\\/", "a/b/c.d", "a/b", "c.d"},
                 {"/a", "/a", "/", "a"},
                 {"/", "/", "/", ""},
                 {"a", "a", ".", "a"},
                 {"\\\\server\\share\\db", "//server/share/db", "//server/share", "db"},
                 {"", "", "", ""}};
    for (const auto& c : cases) {
        const Path path(c.given);
        EXPECT_EQ(path.GetText(), c.text);
        EXPECT_EQ(path.GetFolder().GetText(), c.folder);
        EXPECT_EQ(path.GetName(), c.name);
    }
    // '+' lengthens the last name without adding a separator. It binds less tightly than '/', so
    // it applies to the whole joined path.
    EXPECT_EQ((Path("/") / "a" / "b" + "+").GetText(), "/a/b+");
    // An empty path stays empty whatever is added to it, and so can't turn into a path at the
    // root.
    EXPECT_EQ(Path() / "a" + "+", Path());
    EXPECT_EQ(Path("//server/share/db").GetAbsolute().GetText(), "//server/share/db");
    EXPECT_EQ(Path("a").GetAbsolute().GetText(), std::filesystem::current_path().generic_string() + "/a");
    EXPECT_EQ(GetKind(GetProgramPath()), Kind::kFile);
}

TEST_F(FileSystem, KeepsLongPathsAndAllCharacters) {
    const std::string name = "\u65E5\u672C \U0001F600";
    // Two names of 200 characters make the path longer than the 260 characters of the classic
    // Windows limit.
    const Path deep = root / std::string(200, 'a') / std::string(200, 'b');
    MakeFolders(deep / name);
    EXPECT_TRUE(MakeFile(deep / "b"));
    // The mixed line ends must come back byte for byte, without any translation.
    WriteAll(deep / "b", "one\r\ntwo\n");
    // False means that the file was there already; its content stays, as the next line shows.
    EXPECT_FALSE(MakeFile(deep / "b"));
    EXPECT_EQ(ReadAll(deep.GetText() + "\\b"), "one\r\ntwo\n");
    EXPECT_THAT(GetNames(deep), ElementsAre("b", name));
    // This is a folder, which has no content to give.
    EXPECT_EQ(ReadAll(deep / name), std::nullopt);
    EXPECT_EQ(GetKind(deep / "b" / "below a file"), Kind::kNothing);
    EXPECT_THAT([&] { List(deep / "none"); }, ThrowsMessage<Error>(HasSubstr("Can't list '" + deep.GetText())));
    EXPECT_THROW(MakeFolders(deep / "b"), Error);
    EXPECT_TRUE(Delete(deep.GetFolder()));
    EXPECT_THAT(GetNames(root), ElementsAre());
}

TEST_F(FileSystem, DeletesFoldersButNotWhatLinksLeadTo) {
    MakeFolders(root / "gone" / "deep" / "er");
    MakeFolders(root / "kept");
    WriteAll(root / "kept" / "file", "text");
    test::MakeLink(scratch / "gone/link", scratch / "kept");
    test::MakeLink(scratch / "link", scratch / "kept");
    // The link comes last, after "deep". A listing shows the link itself, while GetKind follows it
    // to the folder.
    EXPECT_EQ(List(root / "gone").back().kind, Kind::kLink);
    EXPECT_EQ(GetKind(root / "link"), Kind::kFolder);

    // Paths that end in "." or ".." are refused: the first one would mean root itself.
    for (const char* path : {"gone/..", "gone/.", "none"}) EXPECT_FALSE(Delete(scratch / path)) << path;
    Delete(root / "gone");
    // The trailing slash must not make the deletion go through the link into "kept".
    Delete(scratch / "link/");
    EXPECT_FALSE(Exists(root / "gone" / "deep"));
    EXPECT_THAT(GetNames(root / "kept"), ElementsAre("file"));
}

TEST_F(FileSystem, DeletesLinksThemselves) {
    MakeFolders(root / "kept");
    test::MakeLink(scratch / "link", scratch / "kept");
    // This link leads to itself and can't be resolved, so it can be deleted only as a link.
    test::MakeLink(scratch / "loop", scratch / "loop");
    for (const char* name : {"link/", "loop"}) EXPECT_TRUE(Delete(scratch / name)) << name;
    EXPECT_THAT(GetNames(root), ElementsAre("kept"));
}

TEST_F(FileSystem, TellsRefusalFromAbsence) {
    MakeFolders(root / "closed");
    WriteAll(root / "closed" / "file", "text");
    // Without rights on the folder, nobody can tell whether a file is in it, so the calls below
    // must throw instead of reporting absence.
    const test::Restriction closed(scratch / "closed", 0000);
    EXPECT_THAT([&] { Exists(root / "closed" / "file"); }, ThrowsMessage<Error>(HasSubstr("file': Permission denied")));
    EXPECT_THROW(ReadAll(root / "closed" / "none"), Error);
    EXPECT_THROW(List(root / "closed"), Error);
    EXPECT_FALSE(Delete(root / "closed"));
}

TEST_F(FileSystem, AReplacementThatIsDroppedLeavesNothing) {
    WriteAll(root / "file", "old");
    // The temporary object dies at the end of this statement without being put in place, and must
    // take its unfinished file with it.
    Replacement(root / "file").Write("new", 3);
    EXPECT_THAT(GetNames(root), ElementsAre("file"));
    std::optional<InputFile> file = InputFile::Open(root / "file");
    char bytes[3];
    file->Read(bytes, 3);
    EXPECT_EQ(std::string_view(bytes, 3), "old");
    // All three bytes have been read, so asking for one more is an error.
    EXPECT_THROW(file->Read(bytes, 1), Error);
}

TEST_F(FileSystem, WritersAndReadersOfOneFileNeverMeet) {
    // The length depends on the letter, 9700 bytes for 'a' (97) and 9800 for 'b', so a mixture of
    // two contents shows by its letters or its size.
    const auto getContent = [](char letter) { return std::string(size_t(letter) * 100, letter); };
    const Path path = root / "file";
    WriteAll(path, getContent('a'));
    std::vector<std::future<void>> writers;
    for (const char letter : {'b', 'c', 'd'}) {
        // The letter is copied because the loop variable ends with each pass. The rest outlives
        // the threads: the futures are destroyed first and wait for them.
        writers.push_back(std::async(std::launch::async, [&, letter] {
            for (int time = 0; time < 20; ++time) WriteAll(path, getContent(letter));
        }));
    }
    for (std::future<void>& writer : writers) {
        do {
            // value() throws if the file is absent even for a moment while it is being replaced.
            const std::string content = ReadAll(path).value();
            EXPECT_TRUE(content == getContent(content.at(0)));
        } while (writer.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready);
        // Passes on an exception thrown in the writer.
        writer.get();
    }
    EXPECT_THAT(GetNames(root), ElementsAre("file"));
}

TEST_F(FileSystem, ALockHoldsUntilItsHandleGoes) {
    MakeFile(root / "file");
    Handle lock = Lock(root / "file");
    EXPECT_TRUE(lock);
    // A held lock gives an empty handle, not an error, even within the same process.
    EXPECT_FALSE(Lock(root / "file"));
    lock = {};
    // The handle returned here is a temporary, so this lock is gone again after the line.
    EXPECT_TRUE(Lock(root / "file"));
    EXPECT_THROW(Lock(root / "none"), Error);
}

}  // namespace files
