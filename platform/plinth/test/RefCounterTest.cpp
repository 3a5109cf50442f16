/*
 * Checks that owners share one object until MakeUnique separates them.
 */
#include "plinth/RefCounter_T.h"

#include <gtest/gtest.h>

#include <string>

TEST(RefCounter, CopiesOnWrite) {
    RefCounter_T<std::string> a(std::string("a")), b = a;
    EXPECT_FALSE(a.IsUniqueOwner());
    b.MakeUnique();
    b->push_back('b');
    EXPECT_EQ(a->size(), 1u);
    EXPECT_TRUE(a.IsUniqueOwner() && b.IsUniqueOwner());
    b = a;
    // Both share one object here, so b must end up as its only owner.
    b = std::move(a);
    EXPECT_TRUE(a.IsNull() && b.IsUniqueOwner() && b->size() == 1);
}
