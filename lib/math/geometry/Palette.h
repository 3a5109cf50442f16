#pragma once

#include <cstdint>

namespace geom {

// Colours are 0x00BBGGRR. An index beyond the end of a table of default colours begins again at its start. A negative
// index asks for the next colour in turn, so that objects made one after another look different; the whole process
// shares this turn.

// Returns one of 20 colours or, if `small`, one of 3 dark colours for dielectrics.
std::uint32_t GetPaletteColor_G(int index, bool small);
std::uint32_t GetAltPaletteColor_G(int index);  // one of 9 other colours
int GetPalettePattern_G(int index);             // always the solid pattern

// These treat red, green and blue separately. Each result is cut to a whole number from 0 to 255.
std::uint32_t GetColorMin_G(std::uint32_t a, std::uint32_t b);
std::uint32_t GetColorMax_G(std::uint32_t a, std::uint32_t b);
std::uint32_t BlendColors_G(std::uint32_t a, double weight_a, std::uint32_t b, double weight_b);
std::uint32_t LightenColor_G(std::uint32_t color);  // half way to white
std::uint32_t ScaleColor_G(std::uint32_t color, double factor);

}  // namespace geom
