/*
 * Checks that wide-character file names work with '/' and '\\' alike, both on disk and when a path
 * is split and joined.
 */
#include "plinth/Files.h"

#include <gtest/gtest.h>

#include "scratch/Scratch.h"

TEST(Files, AreReachedOverBothSeparators) {
    const test::Scratch scratch;
    files::MakeFolders(scratch / "gel\u00F6scht/a");
    // The folder was made under a UTF-8 name with '/'; here it is named with '\\' and a trailing
    // slash.
    const LongFileName folder(L"gel\u00F6scht\\a/", AString(scratch.GetText(), i18n::kUTF8));
    EXPECT_TRUE(LFN_Exists(folder));
    EXPECT_TRUE(LFN_Delete(folder));
    EXPECT_FALSE(LFN_Exists(folder));
}

TEST(Files, SplitsPathsAtBothSeparators) {
    const struct {
        const wchar_t *path, *folder, *name;
    } cases[] = {
        {L"C:\\a/b.txt", L"C:\\a/", L"b.txt"}, {L"a/b\\c", L"a/b\\", L"c"}, {L"a\\", L"a\\", L""}, {L"b", L"", L"b"}};
    for (const auto& c : cases) {
        const LongFileName file{AString(c.path)};
        // The folder keeps its last separator, so joining it with the name restores the path
        // exactly.
        EXPECT_EQ(file.DirPath(), c.folder);
        EXPECT_EQ(file.NameWithExt(), c.name);
        EXPECT_EQ(LongFileName(c.name, c.folder).FilePath(), c.path);
    }
    // A folder without a final separator gets a backslash.
    EXPECT_EQ(LongFileName(L"c", L"a\\b").FilePath(), L"a\\b\\c");
}
