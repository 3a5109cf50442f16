#pragma once

#include <optional>

#include "plinth/Text.h"

// The units in which quantities are shown and typed. Quantities are stored with the code of their unit. Unknown codes
// are carried along and count as SI.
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

// The code of numbers without a unit, which are SI amounts; in texts it can be written as "SI".
inline constexpr int kNone = 90;

// The codes that stored data uses. `GetUnitDef` finds those of other units.
inline constexpr int kMicrometre = 35, kMillimetre = 36, kMetre = 37, kMil = 41;
inline constexpr int kDegree = 51, kRadian = 52;
inline constexpr int kGigahertz = 3, kOhm = 8, kSiemensPerMetre = 15, kVolt = 68, kAmpere = 77;
// Metres and radians once more, under the codes that quantities get when nobody chose their unit.
inline constexpr int kDefaultLength = 915, kDefaultAngle = 905;

int GetDefaultUnits(UnitType type);  // the SI unit, such as kDefaultLength; kNone for kNoType
UnitType ConvertToUnitType(int code);

// The SI amount of `number` units, and the other way round. With decimal units the result is as exact as if the point
// were shifted in the written number: 0.1 mm is the double nearest to 0.0001.
double ConvertToSI(double number, int code);
double ConvertFromSI(double si, int code);

AString GetUnitString(int code);

// The unit of this type with this name. Case matters only between names that differ in nothing else: "MOHM" means
// "Mohm", and "mOhm" means "mohm". kNoType stands for any type. Returns kNone when there is no such unit.
int GetUnitDef(const AString& text, UnitType type);

struct Quantity {
    double si;
    int unit;  // the unit that was written, or kNone
};

// Reads one number with or without a unit, such as "1.6mm" or "-2e-3". Without a unit it counts in the default unit.
// Returns nullopt for any other text, and for numbers beyond the range of a double.
std::optional<Quantity> TextToFloat(const AString& text, int defaultUnit);
}  // namespace Units
