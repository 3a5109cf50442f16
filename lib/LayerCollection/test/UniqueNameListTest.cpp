/*
 * Checks a list whose names keep their index while others come and go, and the making of new names
 * by adding numbers. Empty strings mark free indexes, which are filled again before the list
 * grows.
 */
#include "LayerCollection/UniqueNameList.h"

#include <gtest/gtest.h>

namespace {
using Names = std::vector<AString>;

TEST(UniqueNameList, IndexesOutliveOtherNames) {
    // The repeated "Primary" leaves index 3 free instead of shifting or failing.
    UniqueNameList list({L"Primary", L"", L"Zone2", L"Primary"});
    EXPECT_EQ(list.GetNames(), (Names{L"Primary", L"", L"Zone2", L""}));
    EXPECT_EQ(list.Find(L"Zone2"), 2u);
    EXPECT_EQ(list.Find(L"zone2"), list.npos);
    EXPECT_FALSE(list.Rename(1, L"new")) << "an unused index";
    EXPECT_FALSE(list.Rename(2, L"Primary"));

    // The lowest free index is taken first: 1, then 3, and only then a new one, 4.
    EXPECT_EQ(list.Add(L"zone2").index, 1u);
    EXPECT_EQ(list.Add(L"a").index, 3u);
    EXPECT_EQ(list.Add(L"b").index, 4u);
    EXPECT_FALSE(list.Add(L"b").inserted);
    EXPECT_EQ(list.Add(L"").index, list.npos);
    EXPECT_TRUE(list.Remove(L"Primary"));
    // Index 0 is already free after the removal above.
    EXPECT_FALSE(list.RemoveIndex(0));
    EXPECT_TRUE(list.Rename(4, L"c"));
    EXPECT_EQ(list.Add(L"b").index, 0u);
    EXPECT_EQ(list.Find(L"c"), 4u);
}

TEST(UniqueNameList, MakesNumberedNames) {
    UniqueNameList list({L"x", L"", L"3", L"", L"", L""});
    // A format needs exactly one `%d` and no other conversion.
    for (const wchar_t* wrong : {L"", L"Zone", L"%s%d", L"%d%d", L"%x", L"%"}) EXPECT_FALSE(list.SetFormat(wrong));
    EXPECT_TRUE(list.SetFormat(L"%d"));
    // With true the number starts at the index, with false at 1; either way it counts up past
    // names in use.
    EXPECT_EQ(list.NewIndex(true), 1u);   // named 1
    EXPECT_EQ(list.NewIndex(true), 3u);   // 3 is taken: named 4
    EXPECT_EQ(list.NewIndex(false), 4u);  // 1 is taken: named 2
    EXPECT_EQ(list.GetNames(), (Names{L"x", L"1", L"3", L"4", L"2", L""}));

    // The bare prefix is tried first, then numbers from 1, skipping taken names. Its `%s` stays
    // plain text.
    UniqueNameGenerator generator(L"Core 50%s", L"_", {L"Core 50%s_1"});
    EXPECT_EQ(generator.GetNewName(), L"Core 50%s");
    EXPECT_EQ(generator.GetNewName(), L"Core 50%s_2");
    generator.SetPrefix(L"Core");
    generator.SetSeparator(L"-");
    EXPECT_EQ(generator.GetNewName(), L"Core");
    EXPECT_EQ(generator.GetNewName(), L"Core-1");
    EXPECT_EQ(UniqueNameGenerator(Names{}).GetNewName(), L"name");
    // The first name serves as prefix, and "a" itself is taken.
    EXPECT_EQ(UniqueNameGenerator(Names{L"a", L"b"}).GetNewName(), L"a_1");
}

}  // namespace
