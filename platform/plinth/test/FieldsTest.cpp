/*
 * Takes a record through the functions that work on a list of its fields: comparing, exchanging
 * with a block, giving tagged text and setting an owner. Record::Fields is that list, and hands
 * each member with its name and options to whatever visitor it is given. The tests change one
 * field at a time, or set up a case for one option, and check that the functions treat it
 * accordingly.
 */
#include "plinth/Fields.h"

#include <gtest/gtest.h>

#include <map>

#include "scratch/Records.h"

namespace {
using io::CBlock;
using test::Unpack;

enum Color { kRed, kGreen, kBlue };
constexpr const wchar_t* k_Colors[] = {L"red", L"green"};

// A record with a field of every kind.
struct Pad : io::CStreamio_block_object {
    AString Name = L"pad";
    AString GetItemName() const override { return L"Pad"; }
    io::ReadError DoDataExchange(CBlock& block, bool read) override {
        // The status is cleared first, so that using the same object again doesn't add to an
        // earlier error.
        return m_ReadError = {}, m_ReadError += io::DoDataExchange(block, read, L"Name", Name);
    }
    AString GetXMLString() const { return L"<Pad>" + Name + L"</Pad>"; }
    // Only the name counts. The read status in the base may differ between a written object and
    // its copy.
    bool operator==(const Pad& other) const { return Name == other.Name; }
};
struct Record {
    bool Flag = false;
    int Count = 3;
    double Ratio = 0.25;
    AString Text = L"Some";
    AString Exact = L"Some";
    Color Shade = kRed;
    Value Height{0.001, 36};
    std::vector<Value> Sizes;
    std::map<AString, int> Numbers;
    std::vector<Pad> Pads;
    double Hint = 0;

    // A field that isn't listed here is neither stored nor compared.
    static void Fields(auto& f) {
        f(L"Flag", &Record::Flag);
        // The tag replaces the name in tagged text only: the block still calls this item Count,
        // the text has <N>3</N>.
        f(L"Count", &Record::Count, {.tag = L"N"});
        f(L"Ratio", &Record::Ratio);
        f(L"Text", &Record::Text);
        f(L"Exact", &Record::Exact, {.matchCase = true});
        // An unknown name in the block, such as "pink", doesn't show in the error.
        f(L"Shade", &Record::Shade, {.names = k_Colors, .reported = false});
        // An empty tag keeps the field out of the tagged text.
        f(L"Height", &Record::Height, {.tag = L""});
        f(L"Sizes", &Record::Sizes, {.tag = L""});
        f(L"Numbers", &Record::Numbers, {.tag = L""});
        f(L"Pads", &Record::Pads);
        // Hint may differ between records that count as the same, and is looked for in the outside
        // block if its own block lacks it.
        f(L"Hint", &Record::Hint, {.compared = false, .onceOutside = true});
    }
};

TEST(Fields, AChangeInAnyFieldIsStoredAndNoticed) {
    // One change for each field that is compared, so Hint has none. A new compared field needs an
    // entry here.
    const std::function<void(Record&)> k_Changes[] = {
        [](Record& r) { r.Flag = true; },       [](Record& r) { r.Count = -1; },
        [](Record& r) { r.Ratio = 0.26; },      [](Record& r) { r.Text = L"Other"; },
        [](Record& r) { r.Exact = L"SOME"; },   [](Record& r) { r.Shade = kGreen; },
        [](Record& r) { r.Height = 0.002; },    [](Record& r) { r.Sizes.push_back(Value(1, 36)); },
        [](Record& r) { r.Numbers[L"x"] = 1; }, [](Record& r) { r.Pads.emplace_back().Name = L"round"; },
    };
    for (const auto& change : k_Changes) {
        Record changed, read;
        change(changed);
        // The change must be noticed first, or the comparison after the round trip would prove
        // nothing.
        EXPECT_FALSE(HasSameFields(changed, read));
        CBlock block(L"r");
        io::CReadError error;
        ExchangeFields(std::as_const(changed), block, false, error);
        CBlock copy = Unpack(block.Pack());
        ExchangeFields(read, copy, true, error);
        EXPECT_EQ(error, io::kReadOk);
        EXPECT_TRUE(HasSameFields(changed, read)) << block.Pack();
    }
    Record a, b;
    a.Text = L"SOME";
    // Doubles near 0.25 are about 5.6e-17 apart, so this sum really differs from 0.25, but within
    // the tolerance.
    a.Ratio += 1e-16;
    a.Hint = 5;
    EXPECT_TRUE(HasSameFields(a, b));
}

TEST(Fields, MissingOnesAreLookedForWhereTheyOnceStood) {
    CBlock outside = Unpack(L"a{Flag=true Hint=7}");
    CBlock block = Unpack(L"r{Count=4 Shade=\"pink\"}");
    Record record;
    io::CReadError error;
    ExchangeFields(record, block, true, error, &outside);
    EXPECT_EQ(error, io::kReadMissing);
    EXPECT_EQ(record.Hint, 7);
    EXPECT_EQ(record.Count, 4);
    // Flag stands in the outside block too, but isn't marked onceOutside, so it keeps its default.
    EXPECT_FALSE(record.Flag);
}

TEST(Fields, GiveTaggedText) {
    Record record;
    record.Pads.resize(2);
    // kBlue has no entry in k_Colors and appears as kUnknown.
    record.Shade = kBlue;
    AString text;
    AppendFields(text, record);
    EXPECT_EQ(text,
              L"<Flag>False</Flag><N>3</N><Ratio>0.25</Ratio><Text>Some</Text><Exact>Some</Exact>"
              L"<Shade>kUnknown</Shade><Pads><Pad>pad</Pad><Pad>pad</Pad></Pads><Hint>0</Hint>");
}

TEST(Fields, TellOneOwnerOfTheirChanges) {
    test::Listener owner;
    VariableTable variables;
    variables.Set(L"w", Value(0.001, 36));
    VariableNameSpace names;
    names.Add(variables);
    Record record;
    // This is the one value in the record that depends on w, so each change of w can give just one
    // notice.
    record.Sizes.emplace_back(L"2 * w", 36);
    SetOwnerOfFields(record, &owner);
    variables.Set(L"w", Value(0.002, 36));
    EXPECT_EQ(owner.heard, 1);
    SetOwnerOfFields(record, nullptr);
    variables.Set(L"w", Value(0.003, 36));
    EXPECT_EQ(owner.heard, 1);
}
}  // namespace
