/*
 * Checks palette lookup by index and in turn, and colour arithmetic that works on each channel
 * alone and stays within 0 to FF.
 */
#include "math/geometry/Palette.h"

#include <gtest/gtest.h>

namespace geom {
namespace {

TEST(Palette, RepeatsByIndexAndGoesRoundInTurn) {
    EXPECT_EQ(GetPaletteColor_G(21, false), 0x073BD6u);
    EXPECT_EQ(GetPaletteColor_G(4, true), 0x334A26u);
    EXPECT_EQ(GetAltPaletteColor_G(9), 0xAF7370u);

    // Calls with a negative index give all colours in turn, whichever comes first.
    const auto first = GetPaletteColor_G(-1, true), second = GetPaletteColor_G(-1, true);
    EXPECT_NE(first, second);
    GetPaletteColor_G(-1, true);
    EXPECT_EQ(GetPaletteColor_G(-1, true), first);
}

TEST(Palette, MixesChannelByChannel) {
    EXPECT_EQ(LightenColor_G(0), 0x7F7F7Fu);
    EXPECT_EQ(GetColorMin_G(0x10FF30, 0x208020), 0x108020u);
    EXPECT_EQ(GetColorMax_G(0x10FF30, 0x208020), 0x20FF30u);
    // 0x80 doubled would overflow its channel, so it stops at FF.
    EXPECT_EQ(ScaleColor_G(0x108001, 2), 0x20FF02u);
    // Red is 0x20 - 0x10; green and blue would go negative and stop at 0.
    EXPECT_EQ(BlendColors_G(0x102030, -1, 0x201008, 1), 0x100000u);
}

}  // namespace
}  // namespace geom
