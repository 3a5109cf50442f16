/*
 * Allocates and frees memory from a pool in random order, and checks that blocks are aligned,
 * don't overlap and are reused.
 */
#include "plinth/Pool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <random>
#include <span>
#include <vector>

TEST(Pool, ThingsOfAllSizesStayApartAndAligned) {
    struct Thing {
        std::span<char> bytes;
        std::size_t alignment;
        char mark;
    };
    Pool pool;
    std::vector<Thing> things(500);
    // The fixed seed makes each run repeat the same sequence.
    std::mt19937 random(1);
    const auto giveBack = [&](const Thing& thing) {
        if (!thing.bytes.data()) return;
        // Each block was filled with its mark, so a changed byte means that another block
        // overlapped it.
        EXPECT_TRUE(std::ranges::all_of(thing.bytes, [&](char c) { return c == thing.mark; }));
        pool.deallocate(thing.bytes.data(), thing.bytes.size(), thing.alignment);
    };
    for (int round = 0; round < 10'000; ++round) {
        Thing& thing = things[random() % things.size()];
        giveBack(thing);
        // Odd rounds ask for 0 to 19 bytes, even ones for sizes from 10 below to 9 above
        // k_LargestSmall, so both sides of that limit are used.
        const std::size_t size = (round % 2 ? 0 : Pool::k_LargestSmall - 10) + random() % 20;
        const std::size_t alignment = std::size_t(1) << random() % 7;
        thing = {{static_cast<char*>(pool.allocate(size, alignment)), size}, alignment, char(round)};
        ASSERT_EQ(reinterpret_cast<std::uintptr_t>(thing.bytes.data()) % alignment, 0u);
        std::ranges::fill(thing.bytes, thing.mark);
    }
    // Blocks still held are checked and returned before the pool is destroyed.
    std::ranges::for_each(things, giveBack);
}

TEST(Pool, WhatIsGivenBackServesAgain) {
    Pool pool;
    void* first = pool.GetRoomFor<double>();
    pool.deallocate(first, sizeof(double), alignof(double));
    EXPECT_EQ(pool.GetRoomFor<double>(), first);
}
