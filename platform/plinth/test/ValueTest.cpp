/*
 * Checks that a Value keeps its text, evaluates it in its own unit and follows the variables it
 * names. The fixture adds one table to a name space, through which the texts find their variables,
 * and many tests then change that table to see what follows. The unit numbers are those that the
 * last test pairs with texts: 36 goes with mm, 35 with um, 51 with deg, 905 with rad, and 90 with
 * no suffix. Amounts are in SI units, so 2mm is 0.002.
 */
#include "plinth/Value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "plinth/Block.h"
#include "plinth/Numbers.h"
#include "plinth/Quantities.h"

namespace {
// h = 2mm, rot = 30deg, n = 3 without a unit, $mat = two names; the micro sign and the Greek letter are two variables.
class ValueTest : public testing::Test {
protected:
    ValueTest() {
        table.Set(L"h", Value(0.002, 36));
        table.Set(L"rot", Value(L"30deg", 51));
        table.Set(L"n", Value(3.0, 90));
        table.Set(L"$mat", Value(L"[\"FR4\", \"PTFE\"]", 90));
        table.Set(L"\u00b5r", Value(4.0, 90));
        table.Set(L"\u03bcr", Value(5.0, 90));
        names.Add(table);
    }

    VariableTable table;
    VariableNameSpace names;
};

static_assert(!std::is_copy_constructible_v<VariableTable> && !std::is_copy_assignable_v<VariableTable>,
              "a copy would share its variables with the table");

struct Counter : IReceiver {
    void ReceiveMsg(const Msg& msg) override {
        EXPECT_EQ(msg.code, Msg::kValueChanged);
        ++count;
        // Runs while the message is being delivered, so a test can change values in the middle of
        // a notification.
        if (action) action();
    }
    int count = 0;
    std::function<void()> action;
};
}  // namespace

TEST_F(ValueTest, EvaluatesExpressionsInTheirUnit) {
    constexpr double pi = std::numbers::pi;
    // A bare number counts in the unit of the value: h + 5 is 2mm + 5mm = 0.007 in unit 36, but
    // 5.002 in unit 90. sin(rot) * 2 is 1, which unit 51 takes for one degree, whereas asin gives
    // an angle by itself, pi / 6 in both units. Freq counts as 0 here, so its row is 4 - 1 / 1 =
    // 3.
    const struct {
        const wchar_t* text;
        int unit;
        double amount;
    } cases[] = {
        {L"h + 5", 36, 0.007},
        {L"h + 5", 90, 5.002},
        {L"90 - rot", 51, pi / 3},
        {L"1 + (h + 5)mm", 35, 0.007001},
        {L"h", 35, 0.002},
        {L"n", 36, 0.003},
        {L"(h + 5)SI", 36, 5.002},
        {L"1mm + 2SI", 36, 2.001},
        {L"2 * -h + +1mm", 36, -0.003},
        {L"4+-1/(1+1e-12*Freq*Freq)", 90, 3},
        {L"8 / 4 / 2 - 1 - 1", 90, -1},
        {L"max(0, h, -n)", 90, 0.002},
        {L"MIN(h, 1)", 36, 0.001},
        {L"sin(rot) * 2", 51, pi / 180},
        {L"asin(0.5)", 51, pi / 6},
        {L"asin(0.5)", 90, pi / 6},
        {L"atan(1) + cos(0) + exp(0) + ln(1) + log10(100) + sqrt(4) + tan(0) + abs(-1) + acos(1)", 90, pi / 4 + 7},
        {L"- (n)", 90, -3},
        {L"\u00b5r * 2", 90, 8},
        {L"\u03bcr * 2", 90, 10},
        {L"-0.5 * ((h + 5)mm)", 90, -0.0035},
        {L" - 0.25 * (h) + 1", 90, 0.9995},
    };
    for (const auto& c : cases) {
        const Value value(c.text, c.unit);
        EXPECT_TRUE(value.IsNumeric()) << AString(c.text);
        EXPECT_FALSE(value.IsPlainNumber());
        EXPECT_NEAR(value.GetValue(), c.amount, 1e-15 * std::abs(c.amount)) << AString(c.text);
        EXPECT_EQ(value.GetValueText(), c.text);
        const bool isAngle = c.unit == 51;
        for (int unit : {90, isAngle ? 905 : 35, isAngle ? 51 : 36}) {
            // The unit is now part of the text, so the unit of the new value no longer matters: (h
            // + 5)mm stays 0.007 in unit 35, where a bare h + 5 would be 0.002005.
            const Value embedded(value.GetValueTextIncorporateOverrideUnits(), unit);
            EXPECT_NEAR(embedded.GetValue(), c.amount, 4e-15 * std::abs(c.amount)) << embedded.GetValueText() << unit;
        }
        Value shown = value;
        shown.SetExplicitUnits(isAngle ? 905 : 35);
        EXPECT_NEAR(shown.GetValue(), c.amount, 4e-15 * std::abs(c.amount)) << shown.GetValueText();
    }
    EXPECT_EQ(Value(L"h", 90).GetValueTextIncorporateOverrideUnits(), L"h");
    EXPECT_EQ(Value(L"h + 5", 36).GetValueTextIncorporateOverrideUnits(), L"(h + 5)mm");
}

TEST_F(ValueTest, DerivesTheTypeOfAVariableWithoutAUnit) {
    // The variable has unit 90, so its type follows from its text. A length stays one: h is 0.002
    // and half of it 0.001. Other results are numbers that the value of millimetres scales: h*h is
    // 4e-6, half is 2e-6, in mm 2e-9. A bare number makes a sum a number too: h + 4 is 4.002, half
    // is 2.001, in mm 2.001e-3.
    const struct {
        const wchar_t* text;
        double half;  // of it, in a value of millimetres
    } cases[] = {
        {L"h", 0.001},      {L"2*h", 0.002},   {L"max(0, h - 1mm)", 0.0005}, {L"min(abs(-h), 1mm) * sin(rot)", 0.00025},
        {L"(n)mm", 0.0015}, {L"h/1mm", 0.001}, {L"h + 4", 2.001e-3},         {L"1/h", 0.25},
        {L"n", 0.0015},     {L"h+0*h", 0.001}, {L"h*3mm/(h + 3mm)", 0.0006}, {L"sqrt(h*h + 3*a)", 0.002},
        {L"h*h", 2e-9},     {L"a/h", 0.001},
    };
    table.Set(L"a", Value(L"h*h", 90));
    for (const auto& c : cases) {
        table.Set(L"derived", Value(c.text, 90));
        table.Set(L"alias", Value(L"derived", 90));
        EXPECT_NEAR(Value(L"alias / 2", 36).GetValue(), c.half, 1e-15) << AString(c.text);
    }
    table.Set(L"derived", Value(L"n * h", 90));
    const Value half(L"alias / 2", 36);
    EXPECT_DOUBLE_EQ(half.GetValue(), 0.003);
    // h turns from a length into a number, so the existing value has to derive the type anew. The
    // result is the same only by chance of the numbers: before, it was half the length 3 * 0.002.
    table.Set(L"h", Value(2.0, 90));
    EXPECT_DOUBLE_EQ(half.GetValue(), 0.003) << "3 times 2, and half of that in millimetres";
}

TEST_F(ValueTest, ComesBackFromItsStoredText) {
    const int nanohenry = Units::GetUnitDef(L"nH", Units::kInductance);
    const struct {
        const wchar_t* text;
        int unit;
        const wchar_t* stored;
        // Differs from the unit above for h alone: the variable brings its own unit, so no mm is
        // stored and the text comes back with unit 90.
        int readUnit;
    } cases[] = {
        {L"5", nanohenry, L"5nH", nanohenry},
        {L"2*3", nanohenry, L"(2*3)nH", nanohenry},
        {L"h + 5", 36, L"(h + 5)mm", 36},
        {L"(n) * (n)", 36, L"((n) * (n))mm", 36},
        {L"later * 2", 36, L"(later * 2)mm", 36},
        {L"h + 5", 90, L"h + 5", 90},
        {L"h", 36, L"h", 90},
        {L"(n) * (n)mm", 90, L"(n) * (n)mm", 90},
        {L"(h)mm", 90, L"(h)mm", 90},
        {L"(5 +)mm", 90, L"(5 +)mm", 90},
    };
    for (const auto& c : cases) {
        const Value value(c.text, c.unit), read = ToQuantity(value.GetSIText());
        EXPECT_EQ(value.GetSIText(), c.stored);
        EXPECT_EQ(read.GetSIText(), c.stored);
        EXPECT_EQ(read.GetUnits(), c.readUnit) << AString(c.stored);
        EXPECT_EQ(read.GetValue(), value.GetValue()) << AString(c.stored);
        EXPECT_TRUE(IsSameAmount(value, read)) << AString(c.stored);
        // Equal numbers aren't enough: h and h * 1 both come to 2mm, yet they count as different.
        EXPECT_FALSE(IsSameAmount(value, Value(L"h * 1", 36))) << AString(c.stored);
    }
}

TEST_F(ValueTest, KeepsTextsThatMeanNothing) {
    const std::wstring deep(100000, L'(');
    // The text with \0 is given its length, since a literal alone would end there and leave the
    // sound h + 1. The square root stands in either place of max, because comparisons with NaN are
    // false and one order could hide it.
    for (const AString& text : {AString(L"TOP"),
                                AString(L"h +"),
                                AString(L"1..2"),
                                AString(std::wstring(L"h + 1\0 2", 8)),
                                AString(L"5 parsec"),
                                AString(L"h h"),
                                AString(L"1/0"),
                                AString(L"sqrt(-1)"),
                                AString(L"max(0, sqrt(-1))"),
                                AString(L"max(sqrt(-1), 0)"),
                                AString(L"(h"),
                                AString(L"h)"),
                                AString(L"max()"),
                                AString(L"\"open"),
                                AString(L"$mat[2]"),
                                AString(L"h[0]"),
                                AString(L"1e999"),
                                AString(L"foo(1)"),
                                AString(L"sin(1, 2)"),
                                AString(deep),
                                AString(std::wstring(1000, L'-'))}) {
        Value value(1.0, 36);
        EXPECT_FALSE(value.SetValueText(text)) << text.Mid(0, 20);
        EXPECT_FALSE(value.IsNumeric());
        EXPECT_EQ(value.GetValue(), 0);
        EXPECT_EQ(value.GetValueText(), text);
    }
    Value value(1.0, 36);
    EXPECT_TRUE(value.SetValueText(L" "));
    EXPECT_TRUE(value == Value(36));
}

TEST_F(ValueTest, HoldsTexts) {
    // An index counts from 0 and may be an expression: n - 2 is 1, the second name. The unknown
    // name TOP stands for itself.
    const struct {
        const wchar_t *text, *denoted;
    } cases[] = {
        {L"\"\"", L""}, {L"\"a b\"", L"a b"}, {L"$mat[0]", L"FR4"}, {L"$mat[n - 2]", L"PTFE"}, {L"TOP", L"TOP"}};
    for (const auto& c : cases) {
        const Value value(c.text, 90);
        EXPECT_EQ(value.GetStringValue(), c.denoted);
        EXPECT_FALSE(value.IsNumeric());
    }
    EXPECT_TRUE(Value(90).SetValueText(L"$mat[1]"));
}

TEST_F(ValueTest, TellsTheOwnerOnceAlongAChain) {
    table.Set(L"a", Value(1.0, 90));
    table.Set(L"b", Value(L"2 * a", 90));
    // c depends on a both directly and through b, so a message for each path would tell its owner
    // twice of one change.
    table.Set(L"c", Value(L"a + b", 90));
    Counter owner, late;
    std::vector<Value> values;
    for (const wchar_t* text : {L"a", L"c", L"c * c", L"5"}) {
        Value value(text, 90);
        value.SetOwner(&owner);
        values.push_back(std::move(value));  // may also move the earlier values
    }
    const std::vector<Value> copies = values;  // copies have no owner
    Value reassigned(L"b", 90);
    reassigned.SetOwner(&late);
    owner.action = [&] {
        values[0] = Value(7.0, 90);  // a receiver may stop using the variable that changed
        reassigned = Value(8.0, 90);
    };
    // Names are found without regard to case. With a = 2, b is 4 and c is 6; three values of this
    // owner are affected, but it gets one message.
    EXPECT_TRUE(table.Find(L"A")->SetValue(Value(2.0, 90)));
    EXPECT_EQ(owner.count, 1);
    EXPECT_EQ(late.count, 0) << "depends on no variable any more";
    EXPECT_EQ(values[1].GetValue(), 6);
    EXPECT_EQ(copies[0].GetValue(), 2);
    owner.action = nullptr;

    values[0] = copies[1];  // an assignment is silent and keeps the owner
    // From here only values[0] follows a variable, so the message after the change of b comes
    // through it: c is 2 + 1 = 3.
    values[1] = values[2] = Value(0.0, 90);
    EXPECT_EQ(owner.count, 1);
    table.Set(L"b", Value(1.0, 90));
    EXPECT_EQ(owner.count, 2);
    EXPECT_EQ(values[0].GetValue(), 3);
    values.clear();
    table.Set(L"b", Value(2.0, 90));
    EXPECT_EQ(owner.count, 2);

    EXPECT_FALSE(table.Set(L"a", Value(L"c", 90))) << "c depends on b only, but also on a";
    EXPECT_FALSE(table.Set(L"a", Value(L"a + 1", 90)));
    EXPECT_EQ(table.Find(L"a")->GetValue().GetValue(), 2);
    EXPECT_EQ(Value(L"c + c", 90).GetReferencedVariables().size(), 3u);
}

TEST_F(ValueTest, BoundsChainsOfVariables) {
    table.Set(L"v0", Value(1.0, 90));
    // Each variable follows the one before, and at most 100 steps may lead down to a number. v101
    // would need 101 and is refused, which leaves it without an amount. The count starts again
    // from there, so v202 is the next to fail.
    for (int i = 1; i < 1000; ++i) {
        const bool isSet = table.Set(AString::Format(L"v%d", i), Value(AString::Format(L"v%d", i - 1), 90));
        EXPECT_EQ(isSet, i % 101 != 0) << i;
    }
    EXPECT_EQ(table.Find(L"v100")->GetValue().GetValue(), 1);
    EXPECT_FALSE(table.Find(L"v101")->GetValue().IsNumeric());
    EXPECT_EQ(table.Find(L"v101")->GetValue().GetValueText(), L"v100");
    EXPECT_FALSE(table.Set(L"v0", Value(L"h", 90))) << "v100 would come to stand too high";
    EXPECT_TRUE(table.Set(L"v1", Value(L"h", 90)));
    EXPECT_EQ(table.Find(L"v100")->GetValue().GetValue(), 0.002);

    // Three variables that take turns in following each other never form a longer chain.
    const wchar_t* const turning[] = {L"x", L"y", L"z"};
    for (const wchar_t* name : turning) table.Set(name, Value(1.0, 90));
    // Steps must be taken back when a variable becomes a number again. Round 1 leaves x on z on y,
    // two steps; round 2 cuts z loose before y follows x. Counts that only grew would pass 100
    // within the 300 rounds.
    for (int i = 0; i < 300; ++i) {
        table.Set(turning[i % 3], Value(1.0, 90));
        EXPECT_TRUE(table.Set(turning[(i + 2) % 3], Value(turning[(i + 1) % 3], 90))) << i;
    }
}

TEST_F(ValueTest, NotesWhatMeansNothing) {
    // Set before the collector exists, so lost isn't noted here but when the use of indirect below
    // leads to it.
    table.Set(L"indirect", Value(L"2 * lost", 90));
    const MeaninglessTexts texts;
    for (const wchar_t* sound : {L"", L"2mm", L"h / 2", L"\"lost\"", L"$mat", L"$mat[0]", L"1 / Freq"})
        Value(sound, 36);
    io::CBlock block;
    block.Add(L"a", L"b / 2");
    block.Add(L"b", 7);
    VariableTable().Read(block);
    EXPECT_EQ(texts.Get().size(), 0u);
    for (const wchar_t* text : {L"indirect + H", L"gone * h", L"GONE", L"h / 0"}) Value(text, 36);
    // An unknown name is noted alone, once for gone and GONE, and as lost where indirect is used.
    // The division by 0 has no such name to blame, so its whole text is noted.
    EXPECT_EQ(std::vector<AString>(texts.Get().begin(), texts.Get().end()),
              (std::vector<AString>{L"gone", L"h / 0", L"lost"}));
}

TEST_F(ValueTest, ReadsVariablesInAnyOrder) {
    io::CBlock block;
    for (const auto& [name, text] : std::map<AString, const wchar_t*>{{L"a", L"b + 1"},
                                                                      {L"b", L"c * 2"},
                                                                      {L"c", L"0.5"},
                                                                      {L"m", L"$list[1]"},
                                                                      {L"$list", L"[\"x\", \"y\"]"},
                                                                      {L"p", L"q"},
                                                                      {L"q", L"p"}})
        block.Add(name, Value(text, 90));
    block.Add(L"C", 7);  // if a name comes twice, the first counts
    VariableTable read;
    read.Read(block);
    EXPECT_EQ(read.Find(L"a")->GetValue().GetValue(), 2);
    EXPECT_EQ(read.Find(L"m")->GetValue().GetStringValue(), L"y");
    EXPECT_FALSE(read.Find(L"p")->GetValue().IsNumeric()) << "circular";

    io::CBlock written;
    read.Write(written);
    // Eight entries went in, and C is dropped as a second c. The circular p and q stay, with their
    // texts.
    ASSERT_EQ(written.Items().size(), 7u);
    for (const io::CBlock_item& item : written.Items())
        EXPECT_EQ(item.AsValue()->GetText(), block.FindValue(item.GetItemName())->GetText());

    io::CBlock turned;  // the same variables, now depending on each other the other way round
    turned.Add(L"a", 1);
    turned.Add(L"b", Value(L"a", 90));
    turned.Add(L"c", Value(L"b", 90));
    read.Read(turned);
    EXPECT_EQ(read.Find(L"c")->GetValue().GetValue(), 1);
}

TEST_F(ValueTest, FindsTheNearestVariableOfAName) {
    io::CBlock block;
    block.Add(L"a", Value(L"2 * h", 36));
    block.Add(L"h", Value(0.005, 36));
    VariableTable cell;
    cell.Read(block);
    EXPECT_EQ(cell.Find(L"a")->GetValue().GetValue(), 0.01) << "its own h, though another was known before";
    // The table added last is searched first: cell has an h of 5mm, the table of the fixture one
    // of 2mm.
    VariableNameSpace both;
    both.Add(table);
    both.Add(cell);
    EXPECT_EQ(Value(L"h", 36).GetValue(), 0.005);
}

TEST_F(ValueTest, RenamesVariables) {
    Value value(L"h + max(h, hh)mm", 36);
    EXPECT_FALSE(value.IsNumeric());
    value.SubstituteVariables([](const AString& name) { return name == L"hh" ? AString(L"n") : name + L"2"; });
    EXPECT_EQ(value.GetValueText(), L"h + max(h, hh)mm") << "a function takes no unit";
    value.SetValueText(L"h + max(h, hh)");
    table.Set(L"h2", Value(0.001, 36));
    // Names are taken whole: h becomes h2, but the letters of hh aren't touched one by one. The
    // result is 1mm + max(1mm, 3mm) = 4mm.
    value.SubstituteVariables([](const AString& name) { return name == L"hh" ? AString(L"n") : name + L"2"; });
    EXPECT_EQ(value.GetValueText(), L"h2 + max(h2, n)");
    EXPECT_DOUBLE_EQ(value.GetValue(), 0.004);
}

TEST_F(ValueTest, AddsAndComparesAmounts) {
    Value value(L"h", 36);
    // The amount added is in SI units but is written in the unit of the value, so 0.001 becomes +
    // 1. Later additions go into that same number, and the term vanishes when it reaches 0.
    value += 0.001;
    EXPECT_EQ(value.GetValueText(), L"h + 1");
    EXPECT_DOUBLE_EQ(value.GetValue(), 0.003);
    value += 0.0015;
    EXPECT_EQ(value.GetValueText(), L"h + 2.5");
    value += -0.0025;
    EXPECT_EQ(value.GetValueText(), L"h");
    // The last number of these texts can't simply be raised: it is a factor or divisor, is
    // subtracted, has a unit or stands in brackets. So the first addition appends a term of its
    // own, and the second raises that to 3.
    for (const wchar_t* text : {L"h * + 5", L"h + 5mm", L"(h + 5)", L"h - + 5", L"h + 2 / + 4"}) {
        value.SetValueText(text);
        const double before = value.GetValue();
        value += 0.001;
        value += 0.002;
        EXPECT_NEAR(value.GetValue(), before + 0.003, 1e-15) << value.GetValueText();
        EXPECT_EQ(value.GetValueText(), AString(text) + L" + 3");
    }
    value = 0.25;
    value += 0.25;
    // Numbers are equal by amount, even in different units. Expressions also need the same unit,
    // and h doesn't equal the number 0.002, though it comes to it.
    EXPECT_TRUE(value == MakeValueInUnits_G(50, 1001));
    EXPECT_EQ(value.GetValueText(), L"500mm");
    EXPECT_FALSE(Value(L"h", 36) == Value(L"h", 35));
    EXPECT_FALSE(Value(L"h", 36) == Value(0.002, 36));
}

TEST(Units, ReadWhatTheyWrite) {
    // Lengths, angles and so on: the unit, a text in it, and the amount.
    const struct {
        int unit;
        const wchar_t* text;
        double si;
    } cases[] = {
        {915, L"1.5m", 1.5},
        {37, L"-2m", -2},
        {36, L"9mm", 0.009},
        {35, L"0.1um", 1e-7},
        {41, L"100mil", 0.00254},
        {905, L"0.5rad", 0.5},
        {52, L"1e-9rad", 1e-9},
        {51, L"90deg", std::numbers::pi / 2},
        {3, L"2.4GHz", 2.4e9},
        {8, L"50ohm", 50},
        {15, L"58000000S_per_m", 5.8e7},
        {68, L"3.3V", 3.3},
        {77, L"0.7A", 0.7},
        {90, L"0.0016", 0.0016},
        {4711, L"5", 5},
        {90, L"1e300", 1e300},
        {36, L"1e311mm", 1e308},
    };
    for (const auto& c : cases) {
        Value value(c.text, c.unit);
        // Compared exactly, so 0.1um has to give the double nearest to 1e-7. 1e311 is beyond the
        // range of a double, but 1e311mm is 1e308 and has to be read.
        EXPECT_EQ(value.GetValue(), c.si) << AString(c.text);
        EXPECT_EQ(value.GetUnits(), c.unit);
        EXPECT_EQ(value.GetValueText(), c.text);
    }
    for (const wchar_t* name :
         {L"m",   L"mm",  L"um",   L"nm",  L"cm",   L"mil",     L"in", L"rad", L"deg", L"Hz", L"kHz",
          L"MHz", L"GHz", L"mohm", L"ohm", L"kohm", L"Mohm",    L"H",  L"mH",  L"uH",  L"nH", L"pH",
          L"F",   L"uF",  L"nF",   L"pF",  L"fF",   L"S_per_m", L"mV", L"V",   L"uA",  L"mA", L"A"}) {
        const int unit = Units::GetUnitDef(name, Units::kNoType);
        EXPECT_EQ(Units::GetUnitString(unit), name);
        // The factors of mil, deg and in are no powers of ten, so a trip through the text may
        // round. The other units must give back the same double.
        const bool isDecimal = unit != 41 && unit != 51 && AString(name) != L"in";
        for (int i = 0; i < 100; ++i) {
            const Value value(std::ldexp(base::GetRandomDouble_G() - 0.5, i - 50), unit);
            const Value again(value.GetValueText(), 90);
            EXPECT_EQ(again.GetUnits(), unit);
            EXPECT_NEAR(again.GetValue(), value.GetValue(), isDecimal ? 0 : 1e-15 * std::abs(value.GetValue()));
        }
    }
    // Divided by the 2.54e-5 of a mil, the amount leaves the range of a double.
    EXPECT_EQ(Value(-1e308, 41).GetValueText(), L"-infmil");
    // Case matters in the prefix m, 0.01 for 10mOhm against 1e7 for 10MOhm, but not in the name of
    // the unit, and K counts as k.
    for (const auto& [text, ohm] : std::map<const wchar_t*, double>{
             {L"10MOHM", 1e7}, {L"10MOhm", 1e7}, {L"10Mohm", 1e7}, {L"10mOhm", 0.01}, {L"10KOHM", 1e4}, {L"10OHM", 10}})
        EXPECT_EQ(Value(text, Units::kOhm).GetValue(), ohm) << AString(text);
    EXPECT_EQ(Units::GetUnitDef(L"deg", Units::kLength), Units::kNone);
    EXPECT_EQ(Units::GetDefaultUnits(Units::kAngle), 905);
    EXPECT_EQ(Units::GetDefaultUnits(Units::kResistance), 8);
    for (const wchar_t* text : {L"", L"GHz", L"1e999", L"nan", L"1 2", L"5 parsec", L"--1", L"0x10"})
        EXPECT_FALSE(Units::TextToFloat(text, 90)) << AString(text);
}
