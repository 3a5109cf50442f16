/*
 * Checks the ready-made entry type that pairs a shape with a value: what counts as equal, what a
 * clone takes along, and which calls end in an assertion because the type does not support them.
 */
#include "math/geometry/RTree/RTDefs.h"

#include <gtest/gtest.h>

#include "scratch/AssertLog.h"

namespace geom {

TEST(RTGeometryAttrib, ComparesBoxAndValueButNotItsStamp) {
    using Entry = RTGeometryAttrib<Box, int>;
    const Entry entry(Box(0, 0, 1, 1), 7);
    const std::unique_ptr<IRTGeometry> clone = entry.Clone();
    clone->SetQueryStamp(3);
    // A clone takes the stamp along, which is why RTree::Reinsert resets it.
    EXPECT_EQ(clone->Clone()->GetQueryStamp(), 3);
    EXPECT_EQ(entry.GetQueryStamp(), -1);
    EXPECT_TRUE(entry.IsEqualTo(*clone));
    EXPECT_FALSE(entry.IsEqualTo(Entry(Box(0, 0, 1, 1), 8)));
    EXPECT_FALSE(entry.IsEqualTo(Entry(Box(0, 0, 1, 2), 7)));
    EXPECT_TRUE(Entry(Box(Range_T<double>(2, 1), {2, 1}), 0)
                    .IsEqualTo(Entry(Box(Range_T<double>(9, 3), {1, 0}), 0)));  // both empty

    AssertLog log;
    // An entry with another kind of shape is unequal, but asking also trips an assertion, the
    // first in the log below.
    EXPECT_FALSE(entry.IsEqualTo(RTGeometryAttrib<Point, int>({0, 0}, 7)));
    EXPECT_FALSE(entry.IntersectsWith(entry, 1));
    EXPECT_EQ(entry.GetDistance(Box()), k_InfiniteUnit);
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"geom != 0", "!\"Not implemented.\"",
                                                    "!\"Method needs to be overridden in the derived class\""}));

    AString text = L"entry";
    entry.Dump(text);
    EXPECT_EQ(text, L"entry" + AString::Format(L"\tGEOM:%8.8x", entry.GetId()));
}

}  // namespace geom
