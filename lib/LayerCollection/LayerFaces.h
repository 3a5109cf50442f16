#pragma once

#include <algorithm>
#include <cmath>
#include <span>

#include "LayerCollection/LCSLayer.h"

// Helpers for code that changes stackups. They work on the layers' own geometry, whichever view the collection shows.

inline double GetLower_F(const LCSLayer& layer) { return layer.GetStoredLowerElevation().GetValue(); }
inline double GetUpper_F(const LCSLayer& layer) { return layer.GetStoredUpperElevation(); }
inline double GetThickness_F(const LCSLayer& layer) { return layer.GetStoredThickness().GetValue(); }
inline bool IsSameElevation_F(double a, double b) { return std::abs(a - b) <= k_ElevationTolerance; }
inline bool IsZeroThickness_F(const LCSLayer& layer) { return IsSameElevation_F(GetUpper_F(layer), GetLower_F(layer)); }

// Whether the layers, which are given from the top down, leave no gap.
inline bool IsContiguous_F(std::span<LCSLayer* const> layers) {
    const auto hasGap = [](const LCSLayer* upper, const LCSLayer* lower) {
        return GetUpper_F(*lower) < GetLower_F(*upper) - k_ElevationTolerance;
    };
    return std::ranges::adjacent_find(layers, hasGap) == layers.end();
}

// These set plain numbers and keep the units that the layer had.
inline void SetLower_F(LCSLayer& layer, double lower) {
    layer.SetLowerElevation(Value(lower, layer.GetStoredLowerElevation().GetUnits()));
}
inline void SetThickness_F(LCSLayer& layer, double thickness) {
    layer.SetThickness(Value(thickness, layer.GetStoredThickness().GetUnits()));
}
