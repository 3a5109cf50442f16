#pragma once

#include <array>

#include "plinth/Value.h"

enum RoughnessKind : int {
    k_NoRoughness = -1,
    k_Groisse,    // one RMS roughness length
    k_Huray,      // nodule radius and surface ratio
    k_GroisseAlt  // the Groisse model under its older stored name
};

enum RoughnessSide : int { k_TopSide, k_BottomSide, k_WallSide };

// How rough one surface of a conductor is.
struct RoughnessModel {
    RoughnessModel();                                   // no roughness
    explicit RoughnessModel(const Value& size);         // Groisse
    RoughnessModel(const Value& radius, double ratio);  // Huray; the ratio is limited to 0 ... 100

    RoughnessKind GetKind() const { return m_Kind == k_GroisseAlt ? k_Groisse : m_Kind; }
    bool NormalizeKind();  // returns whether it replaced k_GroisseAlt by k_Groisse
    // Numbers may differ by rounding. Models without roughness are equal, whatever their sizes.
    bool operator==(const RoughnessModel& other) const;
    bool operator<(const RoughnessModel& other) const;  // by kind, then size, then ratio if the kind has them

    RoughnessKind m_Kind = k_NoRoughness;
    Value m_Size;   // a length: RMS roughness or nodule radius
    Value m_Ratio;  // a plain number; 1 except for Huray
};

const RoughnessModel& NoRoughnessModel();
const RoughnessModel& DefaultGroisseModel();
const RoughnessModel& DefaultHurayModel();  // what new stackup layers have on all sides

inline constexpr std::array<RoughnessSide, 3> AllRoughnessSides{k_TopSide, k_BottomSide, k_WallSide};
inline constexpr bool IsValidRoughnessSide(int side) { return side >= 0 && side < 3; }
AString RoughnessSideName(int side);  // "Top", "Bottom", "Side", or empty

// Sets a value from the text that a user typed into a field of the given unit. A number without a unit is taken
// in that unit, or in SI with `keepNumber`. Returns false when the text gives no number.
bool SetValueFromText_G(const AString& text, int unit, Value& value, bool keepNumber);
