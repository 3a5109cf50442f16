/*
 * Describes surface roughness by a kind, a size and a ratio, and compares such models. Each
 * constructor fixes the kind, and the ratio counts only for k_Huray, so comparisons ignore it for
 * the other kinds. Shared default models and a helper that reads a value from text complete it.
 */
#include "LayerCollection/RoughnessModel.h"

#include <algorithm>

#include "plinth/Quantities.h"

namespace {
constexpr int k_LengthUnit = Units::kMicrometre;

// Limits the ratio to 0 to 100: 250 becomes 100 and -3 becomes 0. NaN gives 0 too, because it
// fails the test.
Value GetRatio_F(double ratio) { return Value(ratio > 0 ? std::min(ratio, 100.0) : 0, Units::kNone); }
}  // namespace

RoughnessModel::RoughnessModel() : m_Size(k_LengthUnit), m_Ratio(GetRatio_F(1)) {}

RoughnessModel::RoughnessModel(const Value& size) : m_Kind(k_Groisse), m_Size(size), m_Ratio(GetRatio_F(1)) {}

RoughnessModel::RoughnessModel(const Value& radius, double ratio)
    : m_Kind(k_Huray), m_Size(radius), m_Ratio(GetRatio_F(ratio)) {}

bool RoughnessModel::NormalizeKind() {
    if (m_Kind != k_GroisseAlt) return false;
    m_Kind = k_Groisse;
    return true;
}

bool RoughnessModel::operator==(const RoughnessModel& other) const {
    if (GetKind() != other.GetKind()) return false;
    // Without roughness the size has no meaning, so it is not compared.
    if (GetKind() == k_NoRoughness) return true;
    return IsSameAmount(m_Size, other.m_Size) && (GetKind() != k_Huray || IsSameAmount(m_Ratio, other.m_Ratio));
}

bool RoughnessModel::operator<(const RoughnessModel& other) const {
    // Sorts by kind, then size, then ratio. Two models without roughness must not come before each
    // other, as sorted containers need a strict order.
    if (GetKind() != other.GetKind()) return GetKind() < other.GetKind();
    if (GetKind() == k_NoRoughness) return false;
    const double size = m_Size.GetValue(), otherSize = other.m_Size.GetValue();
    if (size != otherSize) return size < otherSize;
    return GetKind() == k_Huray && m_Ratio.GetValue() < other.m_Ratio.GetValue();
}

const RoughnessModel& NoRoughnessModel() {
    static const RoughnessModel model;
    return model;
}

const RoughnessModel& DefaultGroisseModel() {
    static const RoughnessModel model(MakeValueInUnits_G(1, k_LengthUnit));
    return model;
}

const RoughnessModel& DefaultHurayModel() {
    static const RoughnessModel model(MakeValueInUnits_G(0.5, k_LengthUnit), 2.9);
    return model;
}

AString RoughnessSideName(int side) {
    switch (side) {
        case k_TopSide: return L"Top";
        case k_BottomSide: return L"Bottom";
        case k_WallSide: return L"Side";
    }
    return {};
}

bool SetValueFromText_G(const AString& text, int unit, Value& value, bool keepNumber) {
    value.SetValueText(text, keepNumber ? Units::kNone : unit);
    // The text has been put into the value by now, so a caller that needs the old value after a
    // failure must keep a copy.
    if (!value.IsNumeric()) return false;
    // Only a different type of unit is replaced. Another unit of the same type stays as it was
    // written.
    if (value.GetUnitType() != Units::ConvertToUnitType(unit)) value.SetExplicitUnits(unit);
    return true;
}
