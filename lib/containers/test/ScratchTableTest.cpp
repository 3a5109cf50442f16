/*
 * Checks a table that keeps up to four items in its own room and more on the heap. Sizes on both
 * sides of four make growing, copying and moving pass through both kinds of storage.
 */
#include "containers/ScratchTable.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using Table = ScratchTable<int, 4>;

std::vector<int> GetItems(const Table& table) { return {table.begin(), table.end()}; }

TEST(ScratchTable, KeepsItsItemsWhileItOutgrowsItsOwnRoom) {
    Table table(1, 7);
    std::vector<int> expected = {7};
    while (table.size() < 20) {
        // The argument refers into the table, so its value must survive the move to larger
        // storage.
        table.push_back(table.back());  // an item of its own, which growing moves
        expected.push_back(expected.back() + 1);
        ++table.back();
        ASSERT_EQ(GetItems(table), expected);
    }
    // The table holds 7 to 26 here, so 10 and 20 remain.
    table.EraseIf([](int item) { return item % 10 != 0; });
    EXPECT_EQ(GetItems(table), (std::vector{10, 20}));
    table.Release();
    table.assign(5, 1);
    EXPECT_EQ(GetItems(table), std::vector(5, 1));
}

TEST(ScratchTable, IsCopiedAndMovedBetweenOwnRoomAndHeap) {
    // Four items just fit into the table's own room, and five don't.
    for (const size_t from : {0u, 4u, 5u})
        for (const size_t to : {0u, 3u, 9u}) {
            Table source(from, 1), copy(to, 2), moved(to, 3);
            copy = source;
            moved = std::move(source);
            EXPECT_TRUE(source.empty());
            source.assign(4, 4);  // changes neither `copy` nor `moved`
            EXPECT_EQ(GetItems(copy), std::vector(from, 1));
            EXPECT_EQ(GetItems(moved), std::vector(from, 1));
        }
}

}  // namespace
