/*
 * Checks how ranges intersect, unite, compare and map values, with empty and touching ranges among
 * them.
 */
#include "plinth/Range_T.h"

#include <gtest/gtest.h>

TEST(Range, CombinesRanges) {
    using Range = Range_T<double>;
    const Range empty, low(0, 2), high(2, 5), far(7, 8);
    // Touching ranges share one point, which isn't an empty range.
    EXPECT_EQ(low & high, Range(2, 2));
    EXPECT_TRUE((low & far).IsEmpty() && (low & empty).IsEmpty());
    EXPECT_EQ(low | far, Range(0, 8));
    EXPECT_EQ(empty | far, far);
    EXPECT_EQ(far.GetGap(high), Range(5, 7));
    EXPECT_EQ(low.GetGap(high), Range(2, 2));
    EXPECT_TRUE(low.GetGap(Range(1, 3)).IsEmpty());
    // The ends move to 3 and -1 and are swapped back into order.
    EXPECT_EQ(low.GetExpanded(-3), Range(-1, 3));
    EXPECT_TRUE(low < high && Range(0, 1) < low && far < empty && !(empty < far) && !(empty < empty));
    EXPECT_EQ(empty, Range(9, 3));
    // 0.5 is a quarter of the way along low, so it lands at 7 + 0.25.
    EXPECT_EQ(low.MapValue(0.5, far), 7.25);
    EXPECT_EQ(low.MapValue(0.5, Range(4, 4)), 4);
    EXPECT_EQ(low.MapLength(1, high), 1.5);
}
