/*
 * Reads and writes named items of a block unpacked from text, and checks for each call both the
 * status returned and what became of the target. Single values, enums, manipulators, maps, sets
 * and number arrays are covered in turn. One block serves many calls in a row, so a failure that
 * stuck to the block would spoil the calls after it. An optional item reports trouble through its
 * status, while a missing required one throws.
 */
#include "plinth/Exchange.h"

#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <set>

#include "scratch/Records.h"

namespace {
using io::CBlock;
using test::Unpack;

enum Color { kRed, kGreen, kBlue };
// Names stand at the index of their enumerator. kBlue is 2, past the end of the two names, and
// serves as the value without a name.
constexpr const wchar_t* k_Colors[] = {L"red", L"green"};

TEST(Exchange, EachItemReportsForItself) {
    CBlock block = Unpack(L"a{bad=\"x\" good=5 color=\"GREEN\" odd=\"pink\"}");
    const struct {
        const wchar_t* key;
        io::TExcRq required;
        std::optional<io::ReadError> result;  // nullopt when kReadMissing is thrown
        int target;
    } k_Cases[] = {
        {L"good", io::kOptional, io::kReadOk, 5},      {L"Good", io::kRequired, io::kReadOk, 5},
        {L"bad", io::kOptional, io::kReadPartly, 1},   {L"bad", io::kRequired, io::kReadPartly, 1},
        {L"none", io::kOptional, io::kReadMissing, 1}, {L"none", io::kRequired, std::nullopt, 1},
    };
    for (const auto& [key, required, result, expected] : k_Cases) {
        int target = 1, next = 0;
        std::optional<io::ReadError> given;
        try {
            given = io::DoDataExchange(block, true, key, target, required);
        } catch (io::ReadError error) {
            // After a throw, given stays nullopt, which the case for a missing required item
            // expects.
            EXPECT_EQ(error, io::kReadMissing);
        }
        EXPECT_EQ(given, result) << AString(key);
        EXPECT_EQ(target, expected) << AString(key);
        // Reading "good" after each case shows that an earlier failure doesn't carry over to the
        // next item.
        EXPECT_EQ(io::DoDataExchange(block, true, L"good", next), io::kReadOk);
        EXPECT_EQ(next, 5);
    }
    int target = 1;
    EXPECT_EQ(QueryNamedValue_G(block, L"bad", target), -1);
    EXPECT_EQ(QueryNamedValue_G(block, L"none", target), 2);

    Color color = kRed;
    EXPECT_EQ(io::DoDataExchangeEnum(block, true, L"color", color, k_Colors), io::kReadOk);
    // "GREEN" matches "green" regardless of case, at index 1.
    EXPECT_EQ(color, kGreen);
    EXPECT_EQ(io::DoDataExchangeEnum(block, true, L"odd", color, k_Colors), io::kReadPartly);
    EXPECT_EQ(color, kGreen);
    CBlock written(L"a");
    const Color unnamed = kBlue;
    // Writing a value without a name reports kReadOk but adds no item.
    EXPECT_EQ(io::DoDataExchangeEnum(written, false, L"color", unnamed, k_Colors), io::kReadOk);
    EXPECT_TRUE(written.Items().empty());
}

TEST(Exchange, ManipulatorsSetTheStatusAfresh) {
    CBlock block = Unpack(L"a{t=\"text\" n=5}");
    AString text = L"before", last;
    EXPECT_FALSE((block >> io::CNamed_value_manip(L"none", &text)).IsGood());
    // Item n holds the number 5, not quoted text, so it can't fill a string.
    EXPECT_FALSE((block >> io::CNamed_value_manip(L"n", &text)).IsGood());
    EXPECT_EQ(text, L"before");
    EXPECT_TRUE((block >> io::CNamed_value_manip(L"T", &last)).IsGood());
    EXPECT_EQ(last, L"text");

    io::CToken_istring stream(L"count = 5 isOn=true rest");
    int count = 0;
    // A failed read must leave the stream where it was: the third read still finds "count" at the
    // start.
    EXPECT_FALSE(io::CNamed_value_manip(L"other", &count).Read(stream));
    EXPECT_FALSE(io::CNamed_value_manip<AString>(L"count", &text).Read(stream));
    EXPECT_TRUE(io::CNamed_value_manip(L"count", &count).Read(stream));
    EXPECT_EQ(count, 5);
    // Without a target, the last argument is the value that the stream must hold.
    EXPECT_FALSE(io::CNamed_value_manip<bool>(L"isOn", nullptr, false).Read(stream));
    EXPECT_TRUE(io::CNamed_value_manip<bool>(L"isOn", nullptr, true).Read(stream));
}

TEST(Exchange, ListsReplaceAndSkipWhatDoesNotFit) {
    CBlock block = Unpack(L"a{m(Top=\"1\" top=\"2\" x=3 \"unnamed\") z(7 -1 18446744073709551615) empty() p(0.5 2)}");
    std::map<AString, AString, NoCaseLess> texts = {{L"old", L"0"}};
    EXPECT_EQ(ExchangeStringMap(block, true, L"none", texts), io::kReadMissing);
    EXPECT_EQ(texts.size(), 1u);
    // Top and top are one key in this map, and the first wins. The number and the text without a
    // name are skipped, and the old entry goes.
    EXPECT_EQ(ExchangeStringMap(block, true, L"m", texts), io::kReadPartly);
    EXPECT_EQ(texts, (decltype(texts){{L"Top", L"1"}}));
    std::set<std::uint64_t> zones;
    EXPECT_EQ(ExchangeIntSet(block, true, L"z", zones), io::kReadPartly);
    // -1 doesn't fit an unsigned number and is skipped; the largest 64-bit value does fit.
    EXPECT_EQ(zones, (std::set<std::uint64_t>{7, UINT64_MAX}));
    EXPECT_EQ(ExchangeIntSet(block, true, L"empty", zones), io::kReadOk);
    EXPECT_TRUE(zones.empty());
    EXPECT_THROW(ExchangeIntSet(block, true, L"none", zones, io::kRequired), io::ReadError);

    double numbers[2] = {1, 1};
    // List m has no plain numbers to give, so the result is kReadBad and the array keeps its
    // values.
    EXPECT_EQ(ReadNumbers(block, L"m", numbers), io::kReadBad);
    EXPECT_EQ(ReadNumbers(block, L"none", numbers), io::kReadMissing);
    EXPECT_EQ(numbers[0], 1);
    EXPECT_EQ(ReadNumbers(block, L"p", numbers), io::kReadOk);
    EXPECT_EQ(numbers[1], 2);
}
}  // namespace
