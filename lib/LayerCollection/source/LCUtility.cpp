#include "LayerCollection/LCUtility.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCUtility"};
constexpr int k_Millimetre = 36, k_Metre = 37;

template <class Layer>
Layer* FirstOrNull_F(const FilteredLayerIterator<Layer>&) = delete;
}  // namespace
