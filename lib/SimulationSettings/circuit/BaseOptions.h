#pragma once

#include <map>

#include "SimulationSettings/BaseSimulationSettings.h"
#include "SimulationSettings/circuit/OptionValue.h"

// All options that circuit analyses know, each with its default as its value. The list is made once and never changes.
const OptionList& BuildOptionCatalogue();

// The options of circuit analyses that a user has changed; all others have the defaults of the catalogue. Names are
// compared without regard to case. `Enabled` is neither stored, shown nor copied with the options.
//
// A function that reads an option returns false and leaves `value` alone when there is no such option, or when it is of
// another type. With `asBool` only a bool option is read, as 0 or 1.
class BaseOptions : public BaseSimulationSettings {
public:
    BaseOptions() = default;
    BaseOptions(const BaseOptions& other) : BaseSimulationSettings() { *this = other; }

    bool IsEmpty() const { return m_ModifiedOptions.empty(); }
    const OptionList& GetModifiedOptions() const { return m_ModifiedOptions; }  // in the order in which they came

    // Null when there is none.
    const OptionValue* FindModifiedOption(const AString& name) const;
    static const OptionValue* FindCatalogueOption(const AString& name);
    static const OptionValue* FindOptionInList(const OptionList& options, const AString& name);

    // Read the value of an option, which may be null. Key and file options have texts.
    static bool ReadBoolOption(const OptionValue* option, bool& value);
    static bool ReadIntOption(const OptionValue* option, int& value, bool asBool);
    static bool ReadRealOption(const OptionValue* option, double& value);
    static bool ReadTextOption(const OptionValue* option, AString& value);
    static bool ReadValueOption(const OptionValue* option, Value& value);

    static bool GetDefaultBoolOption(const AString& name, bool& value) {
        return ReadBoolOption(FindCatalogueOption(name), value);
    }
    static bool GetDefaultIntOption(const AString& name, int& value, bool asBool) {
        return ReadIntOption(FindCatalogueOption(name), value, asBool);
    }
    static bool GetDefaultRealOption(const AString& name, double& value) {
        return ReadRealOption(FindCatalogueOption(name), value);
    }
    static bool GetDefaultTextOption(const AString& name, AString& value) {
        return ReadTextOption(FindCatalogueOption(name), value);
    }
    static bool GetDefaultValueOption(const AString& name, Value& value) {
        return ReadValueOption(FindCatalogueOption(name), value);
    }

    // Read the changed value, or else the default.
    bool GetBoolOption(const AString& name, bool& value) const { return ReadBoolOption(FindOption(name), value); }
    bool GetIntOption(const AString& name, int& value, bool asBool) const {
        return ReadIntOption(FindOption(name), value, asBool);
    }
    bool GetRealOption(const AString& name, double& value) const { return ReadRealOption(FindOption(name), value); }
    bool GetTextOption(const AString& name, AString& value) const { return ReadTextOption(FindOption(name), value); }
    bool GetValueOption(const AString& name, Value& value) const { return ReadValueOption(FindOption(name), value); }
    const AString* GetTextOptionPtr(const AString& name) const;

    // Setting an option to its default removes an earlier change of it; with `force` the default is kept as a change.
    // Returns false and changes nothing when an earlier change has another type. The first three accept only options
    // that the catalogue has with their type; texts and quantities may have any name.
    bool SetBoolOption(const AString& name, bool value, bool force);
    bool SetIntOption(const AString& name, int value, bool force);
    bool SetRealOption(const AString& name, double value, bool force);
    bool SetTextOption(const AString& name, const AString& value, bool force);
    bool SetValueOption(const AString& name, const Value& value, bool force);

    bool RemoveModifiedOption(const AString& name);  // whether there was one
    void ClearModifiedOptions();

    AString GetItemName() const override { return k_ItemName; }
    // Reading merges the stored options into the present ones, even defaults and unknown names. A value of the wrong
    // type is read as a text, and so is every value whose name the catalogue lacks: a quantity set under such a name
    // comes back as a text option. Always returns kReadOk.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    BaseSimulationSettings* AssignFrom(const BaseSimulationSettings& other) override;
    AString GetXMLString() const override;

    virtual BaseOptions& operator=(const BaseOptions& other);
    // Whether both have the same changes, in any order. IsSameSettings looks only at `Enabled`.
    virtual bool operator==(const BaseOptions& other) const;

private:
    static constexpr auto k_ItemName = L"ModifiedOptions";

    const OptionValue* FindOption(const AString& name) const;
    template <class Option, class T>
    bool Set(const AString& name, const T& value, bool force, const OptionValue* known);
    template <class Option, class T>
    bool SetKnown(const AString& name, T value, bool force);
    void Append(std::unique_ptr<OptionValue> option);
    void ReadOption(const AString& name, const io::CBlock_value& stored);

    OptionList m_ModifiedOptions;
    std::map<AString, OptionValue*, NoCaseLess> m_ByName;  // for quick search; a file may hold many unknown options
};
