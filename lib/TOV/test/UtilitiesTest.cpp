#include "TOV/Utilities.h"

#include <gtest/gtest.h>

#include "scratch/Scratch.h"

namespace {
using namespace tov;

TEST(Utilities, EnvironmentSwitch) {
    EXPECT_FALSE(IsEnvFlagSet(L"TOV_TEST_NEVER_SET"));
    const std::pair<const char*, bool> cases[] = {{"", false}, {"0", false}, {"-00", false}, {"FaLsE", false},
                                                  {"2", true}, {"no", true}, {"off", true},  {"0.0", true}};
    for (const auto& [value, isOn] : cases) {
        test::SetEnvironment("TOV_TEST_SWITCH", value);
        EXPECT_EQ(IsEnvFlagSet(L"TOV_TEST_SWITCH"), isOn) << value;
    }
}

TEST(Utilities, HashIsThatOfTheUpperCaseInUTF16) {
    EXPECT_EQ(AStringNoCaseHash(L""), 0xCBF29CE484222325u);
    EXPECT_EQ(AStringNoCaseHash(L"gnd\u03c9\U0001F600"), 0x884DB8AB602797CBu);
}

TEST(Utilities, RetainsAllowedTextsInOrder) {
    std::vector<AString> texts{L"a", L"b", L"a", L"C", L"c"};
    RetainStringsIn(texts, {L"c", L"a"});
    EXPECT_EQ(texts, (std::vector<AString>{L"a", L"a", L"c"}));
    RetainStringsIn(texts, {});
    EXPECT_TRUE(texts.empty());
}

TEST(Utilities, OnlyCoordinatesWithoutUnitGetTheDefault) {
    geom::VPoint point(Value(0.5, Units::kNone), Value(0.002, Units::kMillimetre));
    ApplyDefaultUnits(point, Units::kLength);
    EXPECT_EQ(point.GetX().GetValueText(), L"0.5m");
    EXPECT_EQ(point.GetY().GetValueText(), L"2mm");
}

}  // namespace
