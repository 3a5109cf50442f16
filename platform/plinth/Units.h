#pragma once

#include <optional>

#include "plinth/Text.h"

namespace Units {
enum UnitType {
    kNoType = 0,
    kLength = 5,
    kAngle = 7,
    kFrequency = 101,
    kResistance,
    kInductance,
    kCapacitance,
    kConductivity,
    kVoltage,
    kCurrent
};
inline constexpr int kNone = 90;
int GetDefaultUnits(UnitType type);  // the SI code: 915 for lengths, 905 for angles, kNone for none
UnitType ConvertToUnitType(int code);
double ConvertToSI(double number, int code);  // an unknown code counts as SI
double ConvertFromSI(double si, int code);
AString GetUnitString(int code);
int GetUnitDef(const AString& text, UnitType type);  // the code, or kNone
struct Quantity {
    double si;
    int unit;
};                                                                          // unit: the one written, or kNone
std::optional<Quantity> TextToFloat(const AString& text, int defaultUnit);  // finite numbers only
}  // namespace Units
