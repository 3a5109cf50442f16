/*
 * Exercises ExtentSettings that Read builds from short texts. The tests follow settings of an
 * older version through the upgrade message and the conversion of the vertical factors, then
 * compare settings that differ in a known key or have been written and read back. The last test
 * makes its check in a child process, since the environment has to be set before the program
 * starts.
 */
#include "Settings.h"

#ifndef GTEST_FLAG_SET  // before GoogleTest 1.12
#define GTEST_FLAG_SET(name, value) testing::GTEST_FLAG(name) = value
#endif

TEST(ExtentSettings, WarnOfChangedResultsOnlyWhereSmoothingMatters) {
    const std::pair<const wchar_t*, bool> cases[] = {{LR"(ExtentType="ConvexHullExtent")", true},
                                                     {LR"(DielExtentType="ConformalExtent")", true},
                                                     {LR"(ExtentType="PolygonExtent")", false},
                                                     {LR"(ExtentType="ConvexHullExtent" Version=2)", false}};
    for (const auto& [items, warns] : cases) {
        // Without a Version key the settings count as version 1, the state that can call for a
        // message.
        auto extents = Read<ExtentSettings>(items);
        AString text;
        EXPECT_EQ(extents.GetUpgradeMessage(text), warns) << AString(items);
        EXPECT_EQ(Holds(text, L"filtered and smoothed. New analysis"), warns);
        extents.ResetVersion();
        EXPECT_FALSE(extents.GetUpgradeMessage(text));
    }
}

TEST(ExtentSettings, KeepTheirReachWhenFactorsAreConverted) {
    // The corners are in no order: the spans of the design are 0.01, 0.004 and 0.002, and the flat
    // box has no height.
    const ExtentSettings::Box3D design{{0.01, 0, 0.002}, {0, 0.004, 0}}, flat{{}, {0.01, 0.004, 0}};
    const auto older = Read<ExtentSettings>(LR"(AirNegZExt(Ext="3mm" Dim=true))");
    ExtentSettings extents = older;
    EXPECT_EQ(extents.GetZExtentBase(design), 0.01);
    extents.ConvertZExtentFactors(design);
    // The second call must change nothing. The factor 2 on the base 0.01 becomes 2 * 0.01 / 0.002
    // = 10 on the base 0.002, and another round would make it 50.
    extents.ConvertZExtentFactors(design);
    EXPECT_EQ(extents.GetZExtentBase(design), 0.002);
    EXPECT_DOUBLE_EQ(extents.AirPosZExt.Ext.GetValue(), 10);
    EXPECT_EQ(extents.AirNegZExt, older.AirNegZExt);

    extents = older;
    // There is no height to divide by, so the factor and the base 0.01 stay although the flag is
    // set.
    extents.ConvertZExtentFactors(flat);
    EXPECT_TRUE(extents.UseStackupForZExtFact);
    EXPECT_EQ(extents.AirPosZExt, older.AirPosZExt);
    EXPECT_EQ(extents.GetZExtentBase(flat), 0.01);
}

TEST(ExtentSettings, TellWhenOnlyTheViewDiffers) {
    const struct {
        const wchar_t *a, *b;
        bool onlyView;
    } cases[] = {
        {L"", L"PMLVisible=true", true},
        {L"", L"PMLVisible=true RadLvl=1", false},
        {LR"(ExtentType="PolygonExtent" DielBasePolygon="")",
         LR"(ExtentType="PolygonExtent" BasePolygon="p" DielBasePolygon="")", false},
        {LR"(DielExtentType="PolygonExtent")", LR"(DielExtentType="PolygonExtent" DielBasePolygon="p")", false}};
    for (const auto& c : cases) {
        // Starts as the wrong answer, so that the test fails if IsEqual leaves it alone.
        bool onlyView = !c.onlyView;
        EXPECT_FALSE(Read<ExtentSettings>(c.a).IsEqual(Read<ExtentSettings>(c.b), onlyView)) << AString(c.b);
        EXPECT_EQ(onlyView, c.onlyView) << AString(c.b);
    }
}

TEST(ExtentSettings, AreEqualWhenReadBack) {
    VariableTable variables;
    variables.Set(L"h", Value(0.002, Units::kMillimetre));
    VariableNameSpace names;
    names.Add(variables);
    for (const Value& reach :
         {Value(0.0015, Units::kMil), Value(L"h", Units::kMillimetre), Value(L"h + 1", Units::kMil)}) {
        ExtentSettings extents;
        extents.AirHorExt = {reach, /*Dim=*/true};
        bool onlyView;
        EXPECT_TRUE(extents.IsEqual(Read<ExtentSettings>(Write(extents)), onlyView)) << reach.GetValueText();
    }
}

// The environment variable is read when the program starts, so this test needs a process of its own.
TEST(ExtentSettingsDeathTest, AreNotSmoothedWhenTheEnvironmentAsks) {
    // This style runs the program anew for the child, which thus starts with the variable set.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // putenv may keep the pointer rather than a copy, so the arrays are static and writable.
    static char set[] = "KRVX_PLANFORM_OLD_EXTENTS=1", unset[] = "KRVX_PLANFORM_OLD_EXTENTS=";
    putenv(set);
    const auto extents = Read<ExtentSettings>(L"Smooth=true");
    EXPECT_EXIT(std::exit(!extents.Smooth && extents.Version == 2 ? 0 : 1), testing::ExitedWithCode(0), "");
    // This process had read its environment before the call of putenv, so Smooth=true holds here.
    EXPECT_TRUE(extents.Smooth);
    putenv(unset);
}
