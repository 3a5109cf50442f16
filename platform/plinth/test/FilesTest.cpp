#include "plinth/Files.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

TEST(Files, DeletesFoldersButNotWhatLinksLeadTo) {
    const AString root(testing::TempDir() + "plinth_files", i18n::kUTF8);
    const LongFileName folder(L"gelöscht", root), kept(L"kept", root);
    LFN_Delete(root);
    std::filesystem::create_directories(LongFileName(L"deep\\er", folder.FilePath()).GetNative());
    std::filesystem::create_directories(kept.GetNative());
    std::ofstream(LongFileName(L"file.txt", kept.FilePath()).GetNative()) << "text";
    std::filesystem::create_directory_symlink(kept.GetNative(), LongFileName(L"link", folder.FilePath()).GetNative());
    std::filesystem::create_directory_symlink(kept.GetNative(), LongFileName(L"link", root).GetNative());

    const std::vector<FolderEntry> entries = LFN_List(folder);
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_TRUE(entries[0].name == L"deep" && entries[0].isFolder && !entries[0].isLink);
    EXPECT_TRUE(entries[1].name == L"link" && entries[1].isFolder && entries[1].isLink);

    EXPECT_TRUE(LFN_Delete(folder));
    EXPECT_FALSE(LFN_Exists(folder));
    EXPECT_FALSE(LFN_Delete(folder));
    EXPECT_TRUE(LFN_Delete(root + L"\\link/"));
    EXPECT_TRUE(LFN_Exists(root + L"\\kept/file.txt"));
    EXPECT_TRUE(LFN_Exists(root + L"/kept\\file.txt"));
    EXPECT_TRUE(LFN_List(folder).empty());
    EXPECT_TRUE(LFN_Delete(root));
}

TEST(Files, SplitsPathsAtBothSeparators) {
    const struct {
        const wchar_t *path, *folder, *name;
    } cases[] = {
        {L"C:\\a/b.txt", L"C:\\a/", L"b.txt"}, {L"a/b\\c", L"a/b\\", L"c"}, {L"a\\", L"a\\", L""}, {L"b", L"", L"b"}};
    for (const auto& c : cases) {
        const LongFileName file{AString(c.path)};
        EXPECT_EQ(file.DirPath(), c.folder);
        EXPECT_EQ(file.NameWithExt(), c.name);
        EXPECT_EQ(LongFileName(c.name, c.folder).FilePath(), c.path);
    }
    EXPECT_EQ(LongFileName(L"c", L"a\\b").FilePath(), L"a\\b\\c");
    EXPECT_TRUE(LFN_Exists(GetProgramFile()));
}
