#pragma once

#include "plinth/Exchange.h"

enum class OptionType { kBool, kInt, kReal, kKey, kFile, kValue };

// What an option belongs to.
enum OptionGroup : int {
    kDCOptionGroup = 0,
    kHarmonicBalanceOptionGroup = 1,
    kTransientOptionGroup = 2,
    kGeneralOptionGroup = 3,
    kOscillatorOptionGroup = 4,
    kSingleToneOptionGroup = 5,
    kMultiToneOptionGroup = 6,
    kTruncationOptionGroup = 7,
    kEyeOptionGroup = 8,
    kAMIOptionGroup = 9,
    kBareKeywordOptionGroup = 10,
    kUserOptionGroup = 11,  // options that the catalogue does not know
    kTMIOptionGroup = 12
};

// One named setting of a circuit analysis. The classes below add its value.
class OptionValue : public io::CStreamio_block_object {
public:
    OptionValue() = default;
    OptionValue(AString name, AString description, AString keyword, OptionType type, int group, bool flag);

    AString m_Name;         // the option is stored and found by its name; case doesn't count
    AString m_Description;  // for people
    AString m_Keyword;      // for the simulator; may be empty
    OptionType m_Type = OptionType::kKey;
    int m_Group = kUserOptionGroup;
    bool m_Flag = true;  // only hosts give it a meaning

    bool operator==(const OptionValue& other) const;  // all of the above, exactly

    AString GetItemName() const override { return L"OptionValue"; }
    // An option with a value writes the value under its name. Options don't read their values. BaseOptions does that,
    // since it knows the catalogue.
    io::ReadError DoDataExchange(io::CBlock&, bool) override { return m_ReadError; }

    // This class has no value. So here Clone returns null, GetXMLString returns only the name, GetKeywordValueString
    // leaves `text` unchanged, and GetValueString returns an empty text.
    virtual std::unique_ptr<OptionValue> Clone() const { return nullptr; }
    virtual AString GetXMLString() const;
    virtual void GetKeywordValueString(AString& /*text*/) const {}  // "keyword=value"
    virtual AString GetValueString() const { return {}; }
};

template <OptionType type, class T>
class OptionValueOf final : public OptionValue {
public:
    OptionValueOf(AString name, T value, AString description, AString keyword, int group, bool flag)
        : OptionValue(std::move(name), std::move(description), std::move(keyword), type, group, flag),
          m_Value(std::move(value)) {}

    T m_Value;

    bool HasValue(const T& value) const;  // numbers may differ by rounding, texts by case
    bool operator==(const OptionValueOf& other) const;

    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    std::unique_ptr<OptionValue> Clone() const override;
    AString GetXMLString() const override;
    void GetKeywordValueString(AString& text) const override;
    AString GetValueString() const override;
};

using BoolOptionValue = OptionValueOf<OptionType::kBool, bool>;
using IntOptionValue = OptionValueOf<OptionType::kInt, int>;
using RealOptionValue = OptionValueOf<OptionType::kReal, double>;
using KeyOptionValue = OptionValueOf<OptionType::kKey, AString>;    // a word of the simulator's vocabulary
using FileOptionValue = OptionValueOf<OptionType::kFile, AString>;  // the path of a file or folder
using ValueOptionValue = OptionValueOf<OptionType::kValue, Value>;

using OptionList = std::vector<std::unique_ptr<OptionValue>>;
