/*
 * Looks up packed 24-bit colours in three fixed tables and mixes two colours channel by channel.
 * An index of zero or more wraps around the table. A negative index steps a position kept in that
 * table instead, so its result depends on earlier calls. The mixing functions keep no state and
 * run through `MapChannels_F`.
 */
#include "math/geometry/Palette.h"

#include <algorithm>
#include <array>

namespace geom {
namespace {

template <size_t N>
struct Palette {
    std::array<std::uint32_t, N> colors;
    size_t last;  // index of the last colour that `Get` gave for a negative index

    std::uint32_t Get(int index) {
        // The step comes before the read. `s_Colors` starts at 3, so its first negative index
        // gives entry 4; `s_AltColors` starts at 8 and wraps to entry 0.
        if (index < 0) last = (last + 1) % N;
        return colors[index < 0 ? last : static_cast<size_t>(index) % N];
    }
};
Palette<20> s_Colors = {
    {0x813935, 0x073BD6, 0x6AC388, 0xF163F2, 0x00435C, 0xCAB78D, 0x7A77FD, 0xC17FF6, 0x5DA1EF, 0xEB8F86,
     0x899828, 0x553755, 0xB198D1, 0x7B5109, 0x106F5E, 0x5134FB, 0xEF91D0, 0x8A7310, 0xA0432E, 0xF074DB},
    3};
Palette<3> s_SmallColors = {{0x1F291A, 0x334A26, 0x4C6144}, 1};
Palette<9> s_AltColors = {{0xAF7370, 0x48B16D, 0x3D50D5, 0x999952, 0x8454BB, 0x398EC2, 0xCF5CBA, 0x336950, 0x3A468A},
                          8};

template <class F>
std::uint32_t MapChannels_F(std::uint32_t a, std::uint32_t b, F map) {
    std::uint32_t color = 0;
    for (int shift : {0, 8, 16}) {
        double channel = map(a >> shift & 0xFF, b >> shift & 0xFF);
        // The clamp must precede the cast, as converting a negative double to an unsigned type is
        // undefined. The cast drops the fraction: black lightened gives 127.5, stored as 127.
        color |= static_cast<std::uint32_t>(std::clamp(channel, 0.0, 255.0)) << shift;
    }
    return color;
}

}  // namespace

std::uint32_t GetPaletteColor_G(int index, bool small) {
    return small ? s_SmallColors.Get(index) : s_Colors.Get(index);
}
std::uint32_t GetAltPaletteColor_G(int index) { return s_AltColors.Get(index); }
int GetPalettePattern_G(int) { return 1; }

std::uint32_t GetColorMin_G(std::uint32_t a, std::uint32_t b) {
    return MapChannels_F(a, b, [](std::uint32_t x, std::uint32_t y) { return std::min(x, y); });
}
std::uint32_t GetColorMax_G(std::uint32_t a, std::uint32_t b) {
    return MapChannels_F(a, b, [](std::uint32_t x, std::uint32_t y) { return std::max(x, y); });
}
// The weights need not add up to 1; a channel that passes 255 saturates.
std::uint32_t BlendColors_G(std::uint32_t a, double weight_a, std::uint32_t b, double weight_b) {
    return MapChannels_F(a, b, [=](std::uint32_t x, std::uint32_t y) { return x * weight_a + y * weight_b; });
}
std::uint32_t LightenColor_G(std::uint32_t color) { return BlendColors_G(color, 0.5, 0xFFFFFF, 0.5); }
std::uint32_t ScaleColor_G(std::uint32_t color, double factor) { return BlendColors_G(color, factor, 0, 0); }

}  // namespace geom
