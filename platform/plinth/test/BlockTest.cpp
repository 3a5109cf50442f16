/*
 * Tests how CBlock trees turn into text and back, through Pack, Unpack and ReadFile, and how their
 * values convert. Two tests feed trees from RandomBlocks through Pack and Unpack and compare the
 * results with IsSame, which judges values by what Query gives to readers of several types. The
 * others use fixed input: handwritten and endless texts, numbers that don't fit, quantities with
 * units, and a block assigned from its own item.
 */
#include "plinth/Block.h"

#include <gtest/gtest.h>

#include <bit>
#include <random>

#include "plinth/Exchange.h"
#include "scratch/Scratch.h"

namespace {
using io::CBlock;
using io::CBlock_item;
using io::CBlock_value;

// Two values are the same when no reader can tell them apart.
template <class T>
bool ReadsAlike(const CBlock_value& a, const CBlock_value& b) {
    T x{}, y{};
    // A refused Query is expected to leave its target alone, so when both refuse, the equal
    // initial values are compared.
    if (a.Query(x) != b.Query(y)) return false;
    // Comparing bits tells -0.0 from 0.0, which == does not, and the second test accepts any two
    // NaNs, which == would refuse.
    if constexpr (std::same_as<T, double>)
        return std::bit_cast<std::uint64_t>(x) == std::bit_cast<std::uint64_t>(y) || (std::isnan(x) && std::isnan(y));
    else
        return x == y;
}
bool IsSame(const CBlock_value& a, const CBlock_value& b) {
    return ReadsAlike<bool>(a, b) && ReadsAlike<std::int64_t>(a, b) && ReadsAlike<std::uint64_t>(a, b) &&
           ReadsAlike<double>(a, b) && ReadsAlike<AString>(a, b);
}
bool IsSame(const CBlock& a, const CBlock& b) {
    return a.Name() == b.Name() && a.IsFunc() == b.IsFunc() &&
           std::ranges::equal(a.Items(), b.Items(), [](const CBlock_item& x, const CBlock_item& y) {
               if (x.AsValue())
                   return y.AsValue() && x.GetItemName() == y.GetItemName() && IsSame(*x.AsValue(), *y.AsValue());
               const CBlock* inX = x.AsFunc() ? x.AsFunc() : x.AsBlock();
               const CBlock* inY = y.AsFunc() ? y.AsFunc() : y.AsBlock();
               return inY && IsSame(*inX, *inY);
           });
}

class RandomBlocks {
public:
    size_t Pick(size_t count) { return m_Random() % count; }

    AString MakeText() {
        // The repeated quotes and '#' make clashes with the delimiters of packed texts, as in
        // #"say "no""#, more likely.
        static constexpr std::wstring_view k_Characters = L"\"\"\"##({[=@ \n\\ab1.-é€\u4e2d";
        std::wstring text;
        for (size_t left = Pick(8); left > 0; --left) text += k_Characters[Pick(k_Characters.size())];
        return text;
    }
    CBlock_value MakeValue() {
        static constexpr std::int64_t k_Limits[] = {INT64_MIN, INT32_MIN, -1, 0, 1, INT32_MAX, INT64_MAX};
        // Among them are a negative zero, 2^63, which is one above INT64_MAX, and the smallest
        // positive double.
        static constexpr double k_Special[] = {-0.0, 0.1, 5, 1e22, 0x1p63, 5e-324, HUGE_VAL, -HUGE_VAL, NAN};
        switch (Pick(6)) {
            case 0: return Pick(2) == 1;
            case 1: return k_Limits[Pick(std::size(k_Limits))];
            case 2: return UINT64_MAX - Pick(2);
            case 3: return k_Special[Pick(std::size(k_Special))];
            case 4: return std::bit_cast<double>(m_Random());
            default: return MakeText();
        }
    }
    // At depth 0 only values are added, which ends the recursion.
    CBlock MakeBlock(int depth) {
        CBlock block = Pick(2) ? CBlock(MakeText()) : io::CBlock_func(MakeText());
        for (size_t left = Pick(12); left > 0; --left)
            if (depth > 0 && Pick(3) == 0) {
                block.Add(MakeBlock(depth - 1));
            } else {
                // Drawn in a statement of its own, since the order in which arguments are
                // evaluated is left to the compiler, and the random sequence would depend on it.
                const AString name = MakeText();
                block.Add(name, MakeValue());
            }
        return block;
    }

private:
    // The fixed seed repeats the same trees in each run, so a failure can be reproduced.
    std::mt19937_64 m_Random{7};
};

TEST(Block, AnyTreeSurvivesPackingAlsoWithinTexts) {
    RandomBlocks random;
    for (int round = 0; round < 300; ++round) {
        const CBlock block = random.MakeBlock(4);
        AString text = block.Pack();
        // Each of the seven rounds packs the text so far as a value, so its quotes must be
        // protected once more. The loop below undoes as many.
        for (int level = 1; level < 8; ++level) {
            CBlock outer(L"outer");
            outer.Add(L"inner", text);
            text = outer.Pack();
        }
        for (int level = 1; level < 8; ++level) {
            CBlock outer;
            ASSERT_TRUE(outer.Unpack(text));
            ASSERT_TRUE(outer.FindValue(L"inner")->Query(text));
        }
        CBlock copy;
        ASSERT_TRUE(copy.Unpack(text)) << text;
        ASSERT_TRUE(IsSame(block, copy)) << text;
    }
}

TEST(Block, DamagedTextIsNoticedAndHarmless) {
    RandomBlocks random;
    for (int round = 0; round < 200; ++round) {
        const std::wstring text(std::wstring_view(random.MakeBlock(3).Pack()));
        // Every prefix lacks the last bracket, so none is whole. The steps grow with the length: 1
        // up to length 19, but 6 at 100.
        for (size_t length = 0; length < text.size(); length += 1 + length / 20)
            ASSERT_FALSE(CBlock().Unpack(text.substr(0, length))) << AString(text);
        for (int change = 0; change < 50; ++change) {
            std::wstring altered = text;
            altered[random.Pick(text.size())] = L"\"#(){}=@ a1-"[random.Pick(12)];
            CBlock block, again;
            // An altered text may still be valid. What was read must then survive another round.
            if (block.Unpack(altered)) {
                ASSERT_TRUE(again.Unpack(block.Pack()) && IsSame(block, again)) << AString(altered);
            }
        }
    }
}

TEST(Block, ReadsWhatPeopleWrite) {
    // When isWhole is false, Unpack returns false but keeps what it read before the damage: in the
    // fourth case x stays, while y and z are dropped. The number of 21 digits exceeds UINT64_MAX
    // and comes back as the nearest double.
    const struct {
        const wchar_t* text;
        const wchar_t* packed;  // as it is written again after reading
        bool isWhole = true;
    } k_Cases[] = {
        {L" a { x = 1\r\n\ty=#\"say \"no\"\"# } ", L"a{x=1 y=#\"say \"no\"\"#}"},
        {L"f (1 2.50 \"b c\"=true @36)", L"f(1 2.5 \"b c\"=true@36)"},
        {L"a{b(c=1", L"a{b(c=1)}", false},
        {L"a{x=1 y=abc z=2}", L"a{x=1}", false},
        {L"a{x=1e999}", L"a{}", false},
        {L"a{x=1@4000000000}", L"a{}", false},
        {L"a{x=123456789012345678901 y=-0}", L"a{x=123456789012345683968 y=-0}"},
        {L"a{b(}}", L"a{b()}", false},
        {L"a{} b{}", L"a{}", false},
        {L"x=1", L"\"\"{}", false},
        {L"", L"\"\"{}", false},
    };
    for (const auto& [text, packed, isWhole] : k_Cases) {
        // The old name must be gone afterwards even when reading fails at once, as with "x=1".
        CBlock block(L"before");
        EXPECT_EQ(block.Unpack(text), isWhole) << AString(text);
        EXPECT_EQ(block.Pack(), packed);
    }
}

TEST(Block, EndlessTextDoesNotExhaustTheStack) {
    for (const wchar_t* part : {L"a{", L"a(", L"1@", L"#", L"x="}) {
        std::wstring text = L"a{";
        // A parser that called itself for each opened block without a limit would run out of stack
        // here.
        for (int i = 0; i < 1'000'000; ++i) text += part;
        EXPECT_FALSE(CBlock().Unpack(text)) << AString(part);
    }
}

TEST(Block, ValuesConvertOnlyWhenTheyFit) {
    std::int32_t small = -7;
    std::uint32_t positive = 7;
    double real = 0.5;
    AString text = L"kept";
    EXPECT_FALSE(CBlock_value(std::int64_t(1) << 31).Query(small));
    EXPECT_FALSE(CBlock_value(2147483648.0).Query(small));
    EXPECT_FALSE(CBlock_value(2.5).Query(small));
    EXPECT_FALSE(CBlock_value(NAN).Query(small));
    EXPECT_FALSE(CBlock_value(true).Query(small));
    EXPECT_FALSE(CBlock_value(L"1").Query(small));
    EXPECT_FALSE(CBlock_value(-1).Query(positive));
    EXPECT_FALSE(CBlock_value(L"1").Query(real));
    EXPECT_FALSE(CBlock_value(1).Query(text));
    EXPECT_EQ(small, -7);
    EXPECT_EQ(positive, 7u);
    EXPECT_EQ(real, 0.5);
    EXPECT_EQ(text, L"kept");
    // A double is accepted when it is whole and in range, and this one is just INT32_MIN.
    EXPECT_TRUE(CBlock_value(-2147483648.0).Query(small) && small == INT32_MIN);
    EXPECT_TRUE(CBlock_value(3).Query(real) && real == 3);
}

TEST(Block, QuantitiesComeBackExactly) {
    // 0.1 + 0.2 is 0.30000000000000004, which takes 17 digits to come back exactly. The last two
    // hold texts, and "1 + 2" must return as written.
    const Value k_Values[] = {Value(0.1 + 0.2, 36), Value(1e-3, Units::kNone), Value(L"1 + 2", 36),
                              Value(L"nobody", 35)};
    for (const Value& value : k_Values) {
        CBlock block(L"a"), copy;
        block.Add(L"v", value);
        ASSERT_TRUE(copy.Unpack(block.Pack()));
        Value read;
        ASSERT_TRUE(copy.FindValue(L"v")->Query(read));
        EXPECT_TRUE(read == value && read.GetUnits() == value.GetUnits()) << block.Pack();
        EXPECT_EQ(copy.FindValue(L"v")->GetText(), value.GetValueText());
    }
    // A number without a unit counts in the unit of its reader.
    Value length(36);
    // In unit 36 a plain 2.5 is held as 0.0025.
    EXPECT_TRUE(CBlock_value(2.5).Query(length));
    EXPECT_EQ(length, Value(0.0025, 36));
    EXPECT_FALSE(CBlock_value(length).IsNumber());
}

TEST(Block, MayBecomeOneOfItsOwnItems) {
    CBlock block(L"outer");
    block.AddBlock(L"inner").Add(L"x", 5);
    const CBlock copy = block;
    // The source lies inside the block it replaces, so it must not be destroyed before it has been
    // taken over. The lookup ignores case.
    block = *block.FindBlock(L"INNER");
    EXPECT_EQ(block.Pack(), L"inner{x=5}");
    EXPECT_EQ(copy.Pack(), L"outer{inner{x=5}}");
}

TEST(Block, ReadsFilesWithoutOuterName) {
    const test::Scratch scratch;
    const std::string path = scratch / ".config";
    const LongFileName file{AString(path, i18n::kUTF8)};
    files::WriteAll(path, "\xEF\xBB\xBFLimits {\r\n 1=7\r\n 4=3 }\r\n");
    int limit = 0;
    EXPECT_EQ(QueryNamedValue_G(*CBlock::ReadFile(file).FindBlock(L"Limits"), L"4", limit), io::kReadOk);
    EXPECT_EQ(limit, 3);
    // Unlike Unpack, ReadFile gives no partial result: it throws for a cut text and for an absent
    // file.
    files::WriteAll(path, "Limits { 1=");
    EXPECT_THROW(CBlock::ReadFile(file), std::runtime_error);
    files::Delete(path);
    EXPECT_THROW(CBlock::ReadFile(file), std::runtime_error);
}
}  // namespace
