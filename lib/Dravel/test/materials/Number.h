/*
 * Builds unitless values for tests and reads property components as plain numbers, starting from
 * NAN to expose unwritten results.
 */
#pragma once

#include <cmath>

#include "Dravel/MaterialMgr.h"

using enum CMatProperty::EnumPropertyID;

inline Value Number(double number) { return Value(number, Units::kNone); }

inline double Get(const tov::Material& material, int id, int i = 0, int j = 0) {
    double value = NAN;
    material.GetPropertyValue(id, i, j, value);
    return value;
}
