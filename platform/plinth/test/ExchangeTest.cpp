#include "plinth/Exchange.h"

#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <set>

#include "plinth/Fields.h"
#include "plinth/Material.h"
#include "plinth/TwoWayIndexMap.h"

namespace {
using io::CBlock;

enum Color { kRed, kGreen, kBlue };
constexpr const wchar_t* k_Colors[] = {L"red", L"green"};

CBlock Unpack(const wchar_t* text) {
    CBlock block;
    EXPECT_TRUE(block.Unpack(text)) << AString(text);
    return block;
}

TEST(Exchange, EachItemReportsForItself) {
    CBlock block = Unpack(L"a{bad=\"x\" good=5 color=\"GREEN\" odd=\"pink\"}");
    const struct {
        const wchar_t* key;
        io::TExcRq required;
        std::optional<io::ReadError> result;  // none: thrown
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
            EXPECT_EQ(error, io::kReadMissing);
        }
        EXPECT_EQ(given, result) << AString(key);
        EXPECT_EQ(target, expected) << AString(key);
        EXPECT_EQ(io::DoDataExchange(block, true, L"good", next), io::kReadOk);
        EXPECT_EQ(next, 5);
    }
    int target = 1;
    EXPECT_EQ(QueryNamedValue_G(block, L"bad", target), -1);
    EXPECT_EQ(QueryNamedValue_G(block, L"none", target), 2);

    Color color = kRed;
    EXPECT_EQ(io::DoDataExchangeEnum(block, true, L"color", color, k_Colors), io::kReadOk);
    EXPECT_EQ(color, kGreen);
    EXPECT_EQ(io::DoDataExchangeEnum(block, true, L"odd", color, k_Colors), io::kReadPartly);
    EXPECT_EQ(color, kGreen);
    CBlock written(L"a");
    const Color unnamed = kBlue;
    EXPECT_EQ(io::DoDataExchangeEnum(written, false, L"color", unnamed, k_Colors), io::kReadOk);
    EXPECT_TRUE(written.Items().empty());
}

TEST(Exchange, ManipulatorsSetTheStatusAfresh) {
    CBlock block = Unpack(L"a{t=\"text\" n=5}");
    AString text = L"before", last;
    EXPECT_FALSE((block >> io::CNamed_value_manip(L"none", &text)).IsGood());
    EXPECT_FALSE((block >> io::CNamed_value_manip(L"n", &text)).IsGood());
    EXPECT_EQ(text, L"before");
    EXPECT_TRUE((block >> io::CNamed_value_manip(L"T", &last)).IsGood());
    EXPECT_EQ(last, L"text");

    io::CToken_istring stream(L"count = 5 isOn=true rest");
    int count = 0;
    EXPECT_FALSE(io::CNamed_value_manip(L"other", &count).Read(stream));
    EXPECT_FALSE(io::CNamed_value_manip<AString>(L"count", &text).Read(stream));
    EXPECT_TRUE(io::CNamed_value_manip(L"count", &count).Read(stream));
    EXPECT_EQ(count, 5);
    EXPECT_FALSE(io::CNamed_value_manip<bool>(L"isOn", nullptr, false).Read(stream));
    EXPECT_TRUE(io::CNamed_value_manip<bool>(L"isOn", nullptr, true).Read(stream));
}

TEST(Exchange, ListsReplaceAndSkipWhatDoesNotFit) {
    CBlock block = Unpack(L"a{m(Top=\"1\" top=\"2\" x=3 \"unnamed\") z(7 -1 18446744073709551615) empty()}");
    std::map<AString, AString, NoCaseLess> texts = {{L"old", L"0"}};
    EXPECT_EQ(ExchangeStringMap(block, true, L"none", texts), io::kReadMissing);
    EXPECT_EQ(texts.size(), 1u);
    EXPECT_EQ(ExchangeStringMap(block, true, L"m", texts), io::kReadPartly);
    EXPECT_EQ(texts, (decltype(texts){{L"Top", L"1"}}));
    std::set<std::uint64_t> zones;
    EXPECT_EQ(ExchangeIntSet(block, true, L"z", zones), io::kReadPartly);
    EXPECT_EQ(zones, (std::set<std::uint64_t>{7, UINT64_MAX}));
    EXPECT_EQ(ExchangeIntSet(block, true, L"empty", zones), io::kReadOk);
    EXPECT_TRUE(zones.empty());
    EXPECT_THROW(ExchangeIntSet(block, true, L"none", zones, io::kRequired), io::ReadError);

    double numbers[2] = {1, 1};
    EXPECT_EQ(ReadNumbers(block, L"m", numbers), io::kReadBad);
    EXPECT_EQ(ReadNumbers(block, L"none", numbers), io::kReadMissing);
    EXPECT_EQ(numbers[0], 1);
    WriteNumbers(block, L"p", {0.5, 2});
    EXPECT_EQ(ReadNumbers(block, L"p", numbers), io::kReadOk);
    EXPECT_EQ(numbers[1], 2);
}

// A record with a field of every kind.
struct Pad : io::CStreamio_block_object {
    AString Name = L"pad";
    AString GetItemName() const override { return L"Pad"; }
    io::ReadError DoDataExchange(CBlock& block, bool read) override {
        return m_ReadError = {}, m_ReadError += io::DoDataExchange(block, read, L"Name", Name);
    }
    AString GetXMLString() const { return L"<Pad>" + Name + L"</Pad>"; }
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

    static void Fields(auto& f) {
        f(L"Flag", &Record::Flag);
        f(L"Count", &Record::Count, {.tag = L"N"});
        f(L"Ratio", &Record::Ratio);
        f(L"Text", &Record::Text);
        f(L"Exact", &Record::Exact, {.matchCase = true});
        f(L"Shade", &Record::Shade, {.names = k_Colors, .reported = false});
        f(L"Height", &Record::Height, {.tag = L""});
        f(L"Sizes", &Record::Sizes, {.tag = L""});
        f(L"Numbers", &Record::Numbers, {.tag = L""});
        f(L"Pads", &Record::Pads);
        f(L"Hint", &Record::Hint, {.compared = false, .onceOutside = true});
    }
};

TEST(Fields, AChangeInAnyFieldIsStoredAndNoticed) {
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
        EXPECT_FALSE(HasSameFields(changed, read));
        CBlock block(L"r");
        io::CReadError error;
        ExchangeFields(std::as_const(changed), block, false, error);
        CBlock copy = Unpack(std::wstring(std::wstring_view(block.Pack())).c_str());
        ExchangeFields(read, copy, true, error);
        EXPECT_EQ(error, io::kReadOk);
        EXPECT_TRUE(HasSameFields(changed, read)) << block.Pack();
    }
    Record a, b;
    a.Text = L"SOME";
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
    EXPECT_FALSE(record.Flag);
}

TEST(Fields, GiveTaggedText) {
    Record record;
    record.Pads.resize(2);
    record.Shade = kBlue;
    AString text;
    AppendFields(text, record);
    EXPECT_EQ(text,
              L"<Flag>False</Flag><N>3</N><Ratio>0.25</Ratio><Text>Some</Text><Exact>Some</Exact>"
              L"<Shade>kUnknown</Shade><Pads><Pad>pad</Pad><Pad>pad</Pad></Pads><Hint>0</Hint>");
}

TEST(Fields, TellOneOwnerOfTheirChanges) {
    struct Owner : IReceiver {
        void ReceiveMsg(const Msg&) override { ++messages; }
        int messages = 0;
    } owner;
    VariableTable variables;
    variables.Set(L"w", Value(0.001, 36));
    VariableNameSpace names;
    names.Add(variables);
    Record record;
    record.Sizes.emplace_back(L"2 * w", 36);
    SetOwnerOfFields(record, &owner);
    variables.Set(L"w", Value(0.002, 36));
    EXPECT_EQ(owner.messages, 1);
    SetOwnerOfFields(record, nullptr);
    variables.Set(L"w", Value(0.003, 36));
    EXPECT_EQ(owner.messages, 1);
}

TEST(Material, ComesBackWhole) {
    CMaterial material(L"FR4 \"fast\"");
    material.SetProperty(3, CMatProperty::kSimple).components[0] = Value(4.4, Units::kNone);
    material.SetProperty(5, CMatProperty::kTensor).components[8] = Value(L"Freq * 2", 15);
    material.m_AttachedData[2] = {{1e9, 2e9}, {4.4, 4.3}, {0.02, 0.021}, Value(1, 90), Value(2, 90)};
    material.m_ThermalModifiers[{5, 1}].text = L"1 + 0.1 * T";
    const AString packed = material.Pack();

    CMaterial read(L"copy");
    read.SetProperty(4, CMatProperty::kSimple);
    EXPECT_TRUE(read.Unpack(packed));
    EXPECT_EQ(read.GetProperty(4), nullptr);
    EXPECT_EQ(read.GetProperty(5)->components[8], Value(L"Freq * 2", 15));
    EXPECT_EQ(read.m_AttachedData[2].lossTangents[1], 0.021);
    CMaterial sameName(L"FR4 \"fast\"");
    sameName.CopyFrom(read);
    EXPECT_EQ(sameName.Pack(), packed);

    CBlock damaged = Unpack(L"m{prop(id=3 shape=2 0=1) freq(id=2 frequencies(1 2) permittivities() lossTangents())}");
    EXPECT_EQ(read.Read(damaged), io::kReadPartly);
    EXPECT_TRUE(read.m_Properties.empty() && read.m_AttachedData.empty());
}

TEST(TwoWayIndexMap, MapsBothWaysAndTravels) {
    base::TwoWayIndexMap map;
    for (auto [from, to] : {std::pair{9, 1}, {2, 5}, {4, 1}, {2, 1}, {-1, 3}, {3, -1}}) map.AddMappingFromTo(from, to);
    CBlock block(L"m");
    map.WriteToBlock(block);
    EXPECT_EQ(block.Pack(), L"m{2=1 4=1 9=1}");
    block.Add(L"x", 1);
    block.Add(L"2000000000", 7);
    for (int to : {6, 1}) block.Add(L"9", to);  // the last counts
    base::TwoWayIndexMap read;
    EXPECT_EQ(read.ReadFromBlock(block), io::kReadPartly);
    EXPECT_EQ(read.MapForward(4), 1);
    EXPECT_EQ(read.MapForward(3), -1);
    EXPECT_EQ(read.MapBackward(1), 2);
    EXPECT_EQ(read.MapBackward(5), -1);
    EXPECT_EQ(read.GetAllMappedTo(1), (std::vector{2, 4, 9}));
    EXPECT_EQ(read.GetFromSize(), 2000000001);
    EXPECT_EQ(read.GetToSize(), 8);
}
}  // namespace
