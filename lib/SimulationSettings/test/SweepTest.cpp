#include "Settings.h"
#include "SimulationSettings/sweeps/SweepText.h"

using testing::ElementsAre;

TEST(SweepText, GivesSortedFrequenciesOnce) {
    const std::pair<const wchar_t*, std::vector<double>> cases[] = {
        {L"", {}},
        {L"LIN 1GHz 2GHz 0.25GHz", {1e9, 1.25e9, 1.5e9, 1.75e9, 2e9}},
        {L"lin\t1GHz 2000MHz\n0.3", {1e9, 1.3e9, 1.6e9, 1.9e9, 2e9}},
        {L"LIN 0.1GHz 0.4GHz 100MHz", {1e8, 2e8, 3e8, 4e8}},
        {L"LIN 3kHz 1kHz -1.5kHz", {1e3, 1.5e3, 3e3}},
        {L"LIN 0.9GHz 0GHz -0.3GHz", {0, 3e8, 6e8, 9e8}},
        {L"LIN 1GHz 2GHz 0", {}},
        {L"5GHz LIN 1 2 0", {2e9, 5e9}},
        {L"LIN 1 2kHz 1", {1, 1001, 2000}},
        {L"LINC 1GHz 2GHz 1", {1e9}},
        {L"LINC 1GHz 2GHz 2.9", {1e9, 2e9}},
        {L"1GHz 1000.000000000001MHz LINC 1GHz 3GHz 3", {1e9, 2e9, 3e9}},
        {L"7 2GHz 3 4MHz 5 LINC 6kHz 7 2 8", {7, 6e3, 7e3, 8e3, 4e6, 2e9, 3e9, 5e9}},
        {L"DEC 1MHz 100MHz 1", {1e6, 1e7, 1e8}},
        {L"OCT 1GHz 5GHz 1", {1e9, 2e9, 4e9, 5e9}},
        {L"ESTP 1Hz 3Hz 1", {1, 2.718281828, 3}},
        {L"ODD 1GHz 2GHz 5 3", {3e9}}};
    for (const auto& [text, expected] : cases) {
        std::vector<double> frequencies;
        EXPECT_EQ(ParseFrequencySweep(text, frequencies), std::ssize(expected)) << AString(text);
        EXPECT_THAT(frequencies, testing::Pointwise(testing::DoubleEq(), expected)) << AString(text);
    }
    std::vector<double> frequencies{5e9, 1e9};
    EXPECT_EQ(ParseFrequencySweep(L"LINC 1GHz 2GHz 32000", frequencies), 32001);
    EXPECT_EQ(ParseFrequencySweep(L"LINC 1GHz 0GHz 50", frequencies), 32050);
    EXPECT_EQ(frequencies.front(), 0) << "where a field solver wants sweeps to start";
}

TEST(SweepText, GivesFrequenciesWithFewDigits) {
    for (const wchar_t* text : {L"LIN 0GHz 10GHz 0.1GHz", L"LIN 10GHz 0GHz -0.1GHz", L"LINC 0GHz 10GHz 101"}) {
        std::vector<double> frequencies;
        ASSERT_EQ(ParseFrequencySweep(text, frequencies), 101) << AString(text);
        for (int i = 0; i <= 100; ++i) {
            const AString expected =
                i % 10 ? AString::Format(L"%d.%dGHz", i / 10, i % 10) : AString::Format(L"%dGHz", i / 10);
            EXPECT_EQ(Value(frequencies[size_t(i)], Units::kGigahertz).GetValueText(), expected) << AString(text);
        }
    }
}

TEST(SweepText, RefusesWhatIsBrokenOrEndless) {
    AString many;
    for (int i = 0; i < 40; ++i) many += L"LINC 1 2 32000 ";
    for (const AString& text :
         std::initializer_list<AString>{L"LIN 1GHz", L"LIN 1 x 1", L"LIN 1 2 x", L"LINC 1 2 0", L"LINC 1 2 32001",
                                        L"ODD 1 2 1e300", L"inf", L"LIN 0 nan 1", L"LIN 0 1e300 1e-300",
                                        L"LINC -1e308 1e308 3", L"DEC 0 1GHz 10", L"OCT 1e-100 1e100 32000", many}) {
        std::vector<double> frequencies;
        EXPECT_THROW(ParseFrequencySweep(L"9 8 " + text, frequencies), int) << text.Mid(0, 30);
        frequencies.resize(2);
        EXPECT_THAT(frequencies, ElementsAre(9, 8));
    }
}

TEST(SweepText, StepsIncludeTheStopOnlyWhenTheyHitIt) {
    const auto gigahertz = [](const wchar_t* text) { return Value(text, Units::kGigahertz); };
    std::vector<double> points;
    GetLinearStepValues(gigahertz(L"1"), gigahertz(L"2"), gigahertz(L"500MHz"), Units::kGigahertz, points);
    GetLinearStepValues(gigahertz(L"5"), gigahertz(L"2"), gigahertz(L"-2"), Units::kGigahertz, points);
    GetLinearStepValues(gigahertz(L"1"), gigahertz(L"1"), gigahertz(L"0"), Units::kGigahertz, points);
    GetLinearStepValues(gigahertz(L"0.1"), gigahertz(L"0.3"), gigahertz(L"0.1"), Units::kGigahertz, points);
    EXPECT_THAT(points, ElementsAre(1e9, 1.5e9, 2e9, 5e9, 3e9, 1e8, 2e8, 3e8));
    GetLinearStepValues(gigahertz(L"0.9"), gigahertz(L"0"), gigahertz(L"-0.3"), Units::kGigahertz, points);
    EXPECT_EQ(points.size(), 12u);
    EXPECT_EQ(points.back(), 0);
}

TEST(SweepText, SplitsIntoSinglesAndRanges) {
    std::vector<AString> parts;
    EXPECT_EQ(ParseFrequencySweepStrings(L"1GHz odd  dec 1 x 3 2 LIN 4 5", parts), 3);
    EXPECT_THAT(parts, ElementsAre(L"1GHz", L"dec 1 x 3", L"2"));
}

TEST(SweepText, ConvertsTheOlderWords) {
    EXPECT_EQ(ConvertLegacySweepText(
                  L"odd; Single Point: Frequency=1GHz; Linear Step: Start=1GHz, Stop=2GHz, Step size=0.1GHz;"
                  L"linear count: Start=3, Stop=4, Point count=5; Log Scale: Start=6, Stop=7, Point count=8; odd"),
              L"1GHz LIN 1GHz 2GHz 0.1GHz LINC 3 4 5 DEC 6 7 8 ");
}

TEST(SweepDataList, FindsSweepsByNameInAnyCase) {
    SweepDataList list;
    for (const wchar_t* name : {L"a", L"b", L"A", L"c", L"d"}) list.AddSweep(SweepData(name));
    list.RemoveSweep(L"B");
    list.RemoveSweep(L"none");
    list.SetEnabled(L"C", false);
    list.RenameSweep(L"c", L"A");
    list.ReplaceSweep(L"D", SweepData(L"e"));
    AString names;
    for (const SweepData& sweep : list.Sweeps) names += sweep.Name + (sweep.Enabled ? L" " : L"- ");
    EXPECT_EQ(names, L"a A- e ");
    EXPECT_EQ(list.FindSweep(L"A"), list.Sweeps.begin());
}
