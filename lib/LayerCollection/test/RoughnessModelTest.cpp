/*
 * Pins down how roughness models are ordered, how their ratio is limited and how typed lengths
 * become values. Lengths are held in metres, and the unit beside them doesn't take part in
 * comparisons.
 */
#include "LayerCollection/RoughnessModel.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

RoughnessModel Huray(double radius, double ratio) { return {Value(radius, Units::kMicrometre), ratio}; }

TEST(RoughnessModel, ComparesByKindThenSizeThenRatio) {
    RoughnessModel older(Value(2e-6, Units::kMicrometre));
    // The alternative kind compares equal to the ordinary Groisse model of the same size until
    // `NormalizeKind` replaces it. That returns true only when it changed something, hence false
    // the second time.
    older.m_Kind = k_GroisseAlt;
    RoughnessModel none;
    // Without roughness the size is meaningless and must not affect the comparison.
    none.m_Size = Value(1, Units::kMicrometre);
    const RoughnessModel ascending[] = {none,           DefaultGroisseModel(), older, Huray(1e-7, 2.9),
                                        Huray(1e-7, 3), DefaultHurayModel()};
    // The loops use references because the expected order is that of the addresses within the
    // array.
    for (const auto& a : ascending) {
        for (const auto& b : ascending) {
            EXPECT_EQ(a < b, &a < &b) << &a - ascending << " " << &b - ascending;
            EXPECT_EQ(a == b, &a == &b);
        }
    }
    EXPECT_EQ(none, NoRoughnessModel());
    EXPECT_EQ(older, RoughnessModel(Value(2e-6, Units::kMillimetre)));
    EXPECT_TRUE(older.NormalizeKind());
    EXPECT_FALSE(older.NormalizeKind());
    EXPECT_DOUBLE_EQ(DefaultHurayModel().m_Size.GetValue(), 0.5e-6);
}

TEST(RoughnessModel, KeepsTheRatioInRange) {
    // Ratios are clamped to 0 to 100, and one that is not a number becomes 0.
    EXPECT_EQ(Huray(1, 250).m_Ratio.GetValue(), 100);
    EXPECT_EQ(Huray(1, -3).m_Ratio.GetValue(), 0);
    EXPECT_EQ(Huray(1, std::nan("")).m_Ratio.GetValue(), 0);
}

TEST(RoughnessModel, LengthsTypedForAUnit) {
    const struct {
        const wchar_t* text;
        // With `keepNumber` a bare 0.5 stays 0.5; otherwise it is taken in the given unit and
        // becomes 0.5e-6 metres. A unit in the text, as in "2mm", replaces the given one.
        bool keepNumber, taken;
        double metres;
        int unit;
    } cases[] = {{L"0.5", false, true, 0.5e-6, Units::kMicrometre},
                 {L"0.5", true, true, 0.5, Units::kMicrometre},
                 {L"2mm", false, true, 0.002, Units::kMillimetre},
                 {L"1 + 1", false, true, 2e-6, Units::kMicrometre},
                 {L"no such name", false, false, 0, Units::kMicrometre}};
    for (const auto& c : cases) {
        Value value;
        EXPECT_EQ(SetValueFromText_G(c.text, Units::kMicrometre, value, c.keepNumber), c.taken) << AString(c.text);
        EXPECT_DOUBLE_EQ(value.GetValue(), c.metres) << AString(c.text);
        EXPECT_EQ(value.GetUnits(), c.unit) << AString(c.text);
    }
}

}  // namespace
