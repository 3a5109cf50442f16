#pragma once

#include <cstdint>

namespace geom {

// Colours are 0x00BBGGRR. The tables of default colours repeat from their start. A negative index asks for the next
// colour in turn, so that objects made one after another look different; the turn is the whole process's.
std::uint32_t GetPaletteColor_G(int index, bool small);  // of 20 colours, or of the 3 dark ones for dielectrics
std::uint32_t GetAltPaletteColor_G(int index);           // of 9 colours
int GetPalettePattern_G(int index);                      // solid, for all

// For each of red, green and blue by itself. Results stay within the channel; fractions are cut off.
std::uint32_t GetColorMin_G(std::uint32_t a, std::uint32_t b);
std::uint32_t GetColorMax_G(std::uint32_t a, std::uint32_t b);
std::uint32_t BlendColors_G(std::uint32_t a, double weight_a, std::uint32_t b, double weight_b);
std::uint32_t LightenColor_G(std::uint32_t color);  // half way to white
std::uint32_t ScaleColor_G(std::uint32_t color, double factor);

}  // namespace geom
