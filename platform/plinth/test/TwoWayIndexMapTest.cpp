/*
 * Fills a map with repeated, negative and many-to-one pairs, writes it to a block, adds odd
 * entries there and reads it into a second map.
 */
#include "plinth/TwoWayIndexMap.h"

#include <gtest/gtest.h>

TEST(TwoWayIndexMap, MapsBothWaysAndTravels) {
    base::TwoWayIndexMap map;
    for (auto [from, to] : {std::pair{9, 1}, {2, 5}, {4, 1}, {2, 1}, {-1, 3}, {3, -1}}) map.AddMappingFromTo(from, to);
    io::CBlock block(L"m");
    map.WriteToBlock(block);
    EXPECT_EQ(block.Pack(), L"m{2=1 4=1 9=1}");
    block.Add(L"x", 1);
    block.Add(L"2000000000", 7);
    for (int to : {6, 1}) block.Add(L"9", to);  // the last one counts
    base::TwoWayIndexMap read;
    EXPECT_EQ(read.ReadFromBlock(block), io::kReadPartly);
    EXPECT_EQ(read.MapForward(4), 1);
    EXPECT_EQ(read.MapForward(3), -1);
    EXPECT_EQ(read.MapBackward(1), 2);
    EXPECT_EQ(read.MapBackward(5), -1);
    EXPECT_EQ(read.GetAllMappedTo(1), (std::vector{2, 4, 9}));
    // A size is the highest index plus one, here 2000000000 + 1 and 7 + 1, however few pairs there
    // are.
    EXPECT_EQ(read.GetFromSize(), 2000000001);
    EXPECT_EQ(read.GetToSize(), 8);
}
