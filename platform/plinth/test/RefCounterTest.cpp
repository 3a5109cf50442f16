#include "plinth/RefCounter_T.h"

#include <gtest/gtest.h>

#include <vector>

TEST(RefCounter, CopiesOnWrite) {
    RefCounter_T<std::vector<int>> a(std::vector{1}), b = a;
    EXPECT_FALSE(a.IsUniqueOwner());
    b.MakeUnique();
    b->push_back(2);
    EXPECT_EQ(a->size(), 1u);
    EXPECT_TRUE(a.IsUniqueOwner() && b.IsUniqueOwner());
    b = a;
    b = std::move(a);
    EXPECT_TRUE(a.IsNull() && b.IsUniqueOwner() && b->size() == 1);
}
