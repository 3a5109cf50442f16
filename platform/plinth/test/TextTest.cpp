/*
 * Checks the string class on comparison, patterns, parsing, formatting and encodings, mostly
 * through tables of input and expected result. Formatting is compared with what snprintf printed
 * before the locales were changed, so the order of those steps matters. The encoding tests go from
 * bytes to text and back, with malformed input as well.
 */
#include "plinth/Text.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>
#include <limits>
#include <locale>

namespace {
// Gives the C++ locale a decimal comma, which would show in any number formatted through a stream.
struct Comma : std::numpunct<char> {
    char do_decimal_point() const override { return ','; }
};
}  // namespace

TEST(Text, ComparesNamesWithoutMergingThem) {
    const struct {
        const wchar_t *a, *b;
        // The exact order compares without case first and uses character codes only to break ties.
        // So "a" comes before "B" although its code is higher, and "TOP" before "top".
        int noCase, exact;
    } cases[] = {{L"TOP", L"top", 0, -1}, {L"top", L"TOP", 0, 1},      {L"a", L"B", -1, -1},
                 {L"B", L"a", 1, 1},      {L"Ärger", L"äRGER", 0, -1}, {L"ΣΊΣΥΦΟΣ", L"σίσυφος", 0, -1},
                 {L"Ёж", L"ёЖ", 0, -1},   {L"a", L"ab", -1, -1},       {L"12", L"2", -1, -1},
                 {L"", L"", 0, 0},        {L"a_", L"ab", 1, 1}};
    const auto sign = [](std::strong_ordering order) { return order < 0 ? -1 : order > 0 ? 1 : 0; };
    for (const auto& c : cases) {
        const AString a = c.a, b = c.b;
        EXPECT_EQ(a.CompareNoCase(b), c.noCase) << a;
        EXPECT_EQ(sign(a <=> b), c.exact) << a;
        EXPECT_EQ(a == b, c.exact == 0);
        // Names that are equal without case must have the same upper-case form. This includes the
        // Greek final sigma, which shares its capital with the ordinary one.
        EXPECT_EQ(a.ToUpper() == b.ToUpper(), c.noCase == 0);
        EXPECT_EQ(a.ToLower().ToUpper(), a.ToUpper());
    }
}

TEST(Text, MatchesPatterns) {
    const struct {
        const wchar_t *text, *pattern;
        bool matches;
        // The first star takes as little as it can: "z1" from "z1;cu;x". It takes more only if the
        // rest wouldn't fit otherwise, as "abca" does for "*bc". Letters can't be used twice, so
        // "aa" doesn't match "a*a*a".
        const wchar_t *first, *second;
    } cases[] = {
        {L"z1;cu;x", L"*;*", true, L"z1", L"cu;x"},
        {L"abcabc", L"*bc", true, L"abca", L""},
        {L"abcabd", L"a*b*", true, L"", L"cabd"},
        {L"aXbXc", L"a*X*c", true, L"", L"bX"},
        {L"aa", L"a*a*a", false, L"", L""},
        {L"TOVProd12", L"TOVProd*", true, L"12", L""},
        {L"TOVProd", L"tovprod*", false, L"", L""},
        {L"abc", L"abc", true, L"", L""},
        {L"abc", L"ab", false, L"", L""},
        {L"", L"*", true, L"", L""},
        {L"a", L"", false, L"", L""},
        {L"[a", L"[*", true, L"a", L""},
    };
    for (const auto& c : cases) {
        AString first, second;
        EXPECT_EQ(AString(c.text).Match(c.pattern, &first, &second), c.matches) << AString(c.text);
        // After a failed match both texts are still empty.
        EXPECT_EQ(first, c.first);
        EXPECT_EQ(second, c.second);
    }
    EXPECT_TRUE(AString(L"x.CDSlck").MatchNoCase(L"*cdsLCK"));
}

TEST(Text, ReadsIntegersAndTokens) {
    const struct {
        const wchar_t* text;
        // isNumber is for the whole text, beginsWithOne for a call that also takes the rest.
        // 2147483648 is one above the largest int and fails both ways.
        bool isNumber, beginsWithOne;
        int number;
        const wchar_t* rest;
    } cases[] = {{L"007", true, true, 7, L""},      {L"-2147483648", true, true, std::numeric_limits<int>::min(), L""},
                 {L"+5", true, true, 5, L""},       {L"2147483648", false, false, -1, L"?"},
                 {L"12ab", false, true, 12, L"ab"}, {L"99999999999999999999999", false, false, -1, L"?"},
                 {L"", false, false, -1, L"?"},     {L"-", false, false, -1, L"?"},
                 {L" 1", false, false, -1, L"?"}};
    for (const auto& c : cases) {
        int number = -1;
        EXPECT_EQ(AString(c.text).IsNumber(number), c.isNumber) << AString(c.text);
        // A failed call leaves the number alone, so it is still -1.
        EXPECT_EQ(number, c.isNumber ? c.number : -1);
        AString rest = L"?";
        number = -1;
        EXPECT_EQ(AString(c.text).IsNumber(number, &rest), c.beginsWithOne) << AString(c.text);
        EXPECT_EQ(number, c.number);
        EXPECT_EQ(rest, c.rest);
    }
    using Tokens = std::vector<AString>;
    EXPECT_EQ(AString(L";a,;b;").TokenizeString(L";,"), (Tokens{L"a", L"b"}));
    // With the flag, empty tokens are kept: four separators give five tokens.
    EXPECT_EQ(AString(L";a,;b;").TokenizeString(L";,", true), (Tokens{L"", L"a", L"", L"b", L""}));
    EXPECT_EQ(AString(L" \t a b\r\n").Trimmed(), L"a b");
    EXPECT_EQ(AString(L" ").Trimmed(), L"");
    // Counts and positions beyond the end are cut to the text: Right(9) gives all of "abc" and
    // Mid(9) nothing.
    EXPECT_EQ(AString(L"abc").Right(2) + AString(L"abc").Right(9) + AString(L"abc").Mid(1, 1) + AString(L"abc").Mid(9),
              L"bcabcb");
}

TEST(Text, FormatsAsInCUnderAnyLocale) {
    const double numbers[] = {0.1,    -2.5e-7,     1e20,     0.0,
                              -0.0,   123456789.0, 1.0 / 3,  std::numeric_limits<double>::max(),
                              5e-324, INFINITY,    -INFINITY};
    std::vector<std::string> expected;
    const auto print = [&](const char* format, auto value) {
        // The largest double has 309 digits before the point; with sign, point and decimals it
        // still fits.
        char text[400];
        std::snprintf(text, sizeof text, format, value);
        expected.push_back(text);
    };
    for (double x : numbers) {
        print("%g", x), print("%-.15g|", x), print("%8.8f ", x), print("%lf", x), print("%.16g", x),
            print("%+012.3f", x);
        print("%-12G|", x), print("% 6.0f", x);
    }
    for (int i : {0, 42, -42, std::numeric_limits<int>::min()}) {
        print("%d", i), print("%5i|", i), print("%-5d|", i), print("%05d", i), print("%.4d", i), print("%+d", i);
        // The C function needs the cast for these formats, while Format is given the int itself
        // below.
        print("%u", unsigned(i)), print("%08x", unsigned(i));
    }
    // Streams obey the C++ locale. The C library obeys setlocale, if one of these locales is installed. Format must
    // obey neither.
    const std::locale before = std::locale::global(std::locale(std::locale::classic(), new Comma));
    for (const char* name : {"de_DE.UTF-8", "fr_FR.UTF-8", "de_DE"})
        if (std::setlocale(LC_ALL, name)) break;
    std::vector<AString> texts;
    for (double x : numbers) {
        // The formats must stand in the same order as in the print calls above, since results are
        // compared by index.
        texts.insert(texts.end(),
                     {AString::Format(L"%g", x), AString::Format(L"%-.15g|", x), AString::Format(L"%8.8f ", x),
                      AString::Format(L"%lf", x), AString::Format(L"%.16g", x), AString::Format(L"%+012.3f", x),
                      AString::Format(L"%-12G|", x), AString::Format(L"% 6.0f", x)});
    }
    for (int i : {0, 42, -42, std::numeric_limits<int>::min()}) {
        texts.insert(texts.end(), {AString::Format(L"%d", i), AString::Format(L"%5i|", i), AString::Format(L"%-5d|", i),
                                   AString::Format(L"%05d", i), AString::Format(L"%.4d", i), AString::Format(L"%+d", i),
                                   AString::Format(L"%u", i), AString::Format(L"%08x", i)});
    }
    // Both locales are restored before any check, so that neither the messages nor later tests are
    // affected.
    std::locale::global(before);
    std::setlocale(LC_ALL, "C");
    // Stops the test here, because the loop below indexes both lists with one counter.
    ASSERT_EQ(texts.size(), expected.size());
    for (size_t i = 0; i < texts.size(); ++i) EXPECT_EQ(texts[i].UTF8(), expected[i]);

    // Percent signs inside an argument must be copied and not taken as formats.
    const AString hostile = L"%s%n ä";
    // The argument's own type decides how it is read, so size_t works with %d. In %-4.2s two
    // characters are kept and padded to four.
    EXPECT_EQ(AString::Format(L"%d%% %s|%6s|%-4.2s|%p", size_t(7), hostile, L"x", std::wstring(L"abc"), (void*)0x1f),
              L"7% %s%n ä|     x|ab  |0x1f");
}

TEST(Text, SurvivesEncodings) {
    std::string every;
    // Zero is left out; all other byte values must survive the system encoding.
    for (int byte = 1; byte < 256; ++byte) every += char(byte);
    EXPECT_EQ(AString(every, i18n::kSystem).GetBytes(i18n::kSystem), every);
    // These bytes aren't valid UTF-8 as a whole, so the text is read in the system encoding
    // instead.
    EXPECT_EQ(AString(every, i18n::kUTF8OrSystem), AString(every, i18n::kSystem));
    EXPECT_EQ(AString("\x80", i18n::kSystem), L"€");

    // These characters take one, two, three and four bytes in UTF-8.
    const AString text = L"aß€\U0001F600";
    EXPECT_EQ(text.UTF8(), "a\xC3\x9F\xE2\x82\xAC\xF0\x9F\x98\x80");
    EXPECT_EQ(AString(text.UTF8(), i18n::kUTF8), text);
    EXPECT_EQ(AString(text.UTF8(), i18n::kUTF8OrSystem), text);
    // The system encoding has no emoji, so the last character becomes a single question mark.
    EXPECT_EQ(text.GetBytes(i18n::kSystem), "a\xDF\x80?");

    // A character that is cut off, one in more bytes than needed, a surrogate, a code beyond the last character, and a
    // byte that UTF-8 never uses.
    for (const char* bad : {"\xE2\x82", "\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xFF"}) {
        const AString read(std::string(bad) + "b", i18n::kUTF8);
        // Each bad byte gives one replacement character, so "\xE2\x82" gives two. The "b" behind
        // it must not be swallowed.
        EXPECT_EQ(read, AString(std::wstring(std::string_view(bad).size(), L'\xFFFD') + L"b"));
        // Replacement characters are valid UTF-8, so reading them again must not fall back to the
        // system encoding.
        EXPECT_EQ(AString(read.UTF8(), i18n::kUTF8OrSystem), read);
    }
}
