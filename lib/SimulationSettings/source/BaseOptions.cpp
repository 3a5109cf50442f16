/*
 * Keeps the options that were changed and answers lookups from these first, then from the
 * catalogue of standard options. m_ModifiedOptions owns the changed options in the order they were
 * added and m_ByName points to them by name, so both must change together, as in Append,
 * RemoveModifiedOption and ClearModifiedOptions. The typed setters end in Set, which drops a value
 * that equals the standard one unless it is forced. Reading a block forces its values, so they
 * stay listed even if they equal the standard.
 */
#include "SimulationSettings/circuit/BaseOptions.h"

#include "Walks.h"
#include "plinth/Quantities.h"

namespace {
// The value of the option if it is of this class, otherwise null. The option may be null.
template <class Option>
auto* GetValueOf(const OptionValue* option) {
    // A cast of null gives null, so a failed lookup needs no check of its own. The pointer
    // returned goes into the option and must not outlive it.
    const auto* typed = dynamic_cast<const Option*>(option);
    return typed ? &typed->m_Value : nullptr;
}

const AString* GetTextOf(const OptionValue* option) {
    const AString* key = GetValueOf<KeyOptionValue>(option);
    return key ? key : GetValueOf<FileOptionValue>(option);
}

template <class From, class To>
bool GiveOut(const From* found, To& value) {
    // If nothing was found, `value` stays as it was, so a caller can put a default there first.
    if (found) value = *found;
    return found;
}

template <class... Option>
bool AreEqualAsOneOf(const OptionValue& a, const OptionValue* b) {
    // Both sides must cast to the same class before their values are compared. A null `b`, from a
    // name the other list lacks, makes them unequal.
    const auto areEqual = [](const auto* x, const auto* y) { return x && y && x->HasValue(y->m_Value); };
    return (areEqual(dynamic_cast<const Option*>(&a), dynamic_cast<const Option*>(b)) || ...);
}
}  // namespace

const OptionValue* BaseOptions::FindModifiedOption(const AString& name) const {
    const auto found = m_ByName.find(name);
    return found == m_ByName.end() ? nullptr : found->second;
}

const OptionValue* BaseOptions::FindCatalogueOption(const AString& name) {
    return FindOptionInList(BuildOptionCatalogue(), name);
}

const OptionValue* BaseOptions::FindOptionInList(const OptionList& options, const AString& name) {
    // Case is ignored and the first match wins.
    for (const auto& option : options)
        if (option->m_Name.CompareNoCase(name) == 0) return option.get();
    return nullptr;
}

const OptionValue* BaseOptions::FindOption(const AString& name) const {
    const OptionValue* modified = FindModifiedOption(name);
    return modified ? modified : FindCatalogueOption(name);
}

bool BaseOptions::ReadBoolOption(const OptionValue* option, bool& value) {
    return GiveOut(GetValueOf<BoolOptionValue>(option), value);
}

bool BaseOptions::ReadIntOption(const OptionValue* option, int& value, bool asBool) {
    // With `asBool` only a bool option is accepted, and gives 0 or 1; without it only an int
    // option is.
    return asBool ? GiveOut(GetValueOf<BoolOptionValue>(option), value)
                  : GiveOut(GetValueOf<IntOptionValue>(option), value);
}

bool BaseOptions::ReadRealOption(const OptionValue* option, double& value) {
    return GiveOut(GetValueOf<RealOptionValue>(option), value);
}

bool BaseOptions::ReadTextOption(const OptionValue* option, AString& value) {
    return GiveOut(GetTextOf(option), value);
}

bool BaseOptions::ReadValueOption(const OptionValue* option, Value& value) {
    return GiveOut(GetValueOf<ValueOptionValue>(option), value);
}

// For a changed option, the pointer is valid only until that option is removed or cleared.
const AString* BaseOptions::GetTextOptionPtr(const AString& name) const { return GetTextOf(FindOption(name)); }

// `known` is the option of the catalogue, of any type, or null.
template <class Option, class T>
bool BaseOptions::Set(const AString& name, const T& value, bool force, const OptionValue* known) {
    // Null if the name is unknown or has another type in the catalogue. Then there is no standard
    // value to compare with, and the value is kept.
    const auto* standard = dynamic_cast<const Option*>(known);
    const bool isKept = force || !standard || !standard->HasValue(value);
    if (const auto found = m_ByName.find(name); found != m_ByName.end()) {
        auto* modified = dynamic_cast<Option*>(found->second);
        // An option already changed under another type is left alone, and the caller learns of it.
        if (!modified) return false;
        // With a standard value of 5 and a changed one of 7, setting 5 without force removes the
        // entry, and lookups reach the catalogue again.
        if (!isKept) return RemoveModifiedOption(name);
        modified->m_Value = value;
    } else if (!known) {
        // Only text and value options get here, since SetKnown turns unknown names away. The name
        // also serves as description and keyword.
        Append(std::make_unique<Option>(name, value, name, name, kUserOptionGroup, /*flag=*/true));
    } else if (isKept) {
        // Takes the catalogue's spelling of the name, which may differ in case from the caller's.
        Append(std::make_unique<Option>(known->m_Name, value, known->m_Description, known->m_Keyword, known->m_Group,
                                        known->m_Flag));
    }
    // Also reached when the value is the standard one and no entry existed: nothing is stored, and
    // that is a success.
    return true;
}

template <class Option, class T>
bool BaseOptions::SetKnown(const AString& name, T value, bool force) {
    const auto* known = dynamic_cast<const Option*>(FindCatalogueOption(name));
    return known && Set<Option>(name, value, force, known);
}

bool BaseOptions::SetBoolOption(const AString& name, bool value, bool force) {
    return SetKnown<BoolOptionValue>(name, value, force);
}

bool BaseOptions::SetIntOption(const AString& name, int value, bool force) {
    return SetKnown<IntOptionValue>(name, value, force);
}

bool BaseOptions::SetRealOption(const AString& name, double value, bool force) {
    return SetKnown<RealOptionValue>(name, value, force);
}

bool BaseOptions::SetTextOption(const AString& name, const AString& value, bool force) {
    const OptionValue* known = FindCatalogueOption(name);
    // A name that is unknown, or known with a type other than kFile, is stored as a key option.
    return known && known->m_Type == OptionType::kFile ? Set<FileOptionValue>(name, value, force, known)
                                                       : Set<KeyOptionValue>(name, value, force, known);
}

bool BaseOptions::SetValueOption(const AString& name, const Value& value, bool force) {
    return Set<ValueOptionValue>(name, value, force, FindCatalogueOption(name));
}

void BaseOptions::Append(std::unique_ptr<OptionValue> option) {
    // The map gets the address of the option itself, not of its slot in the list, so it stays
    // valid when the list moves its pointers.
    OptionValue& added = *m_ModifiedOptions.emplace_back(std::move(option));
    m_ByName.emplace(added.m_Name, &added);
}

bool BaseOptions::RemoveModifiedOption(const AString& name) {
    const auto removed = m_ByName.extract(name);
    // The extracted node still holds the pointer, which finds the owned option by its address.
    if (removed) std::erase_if(m_ModifiedOptions, [&](const auto& option) { return option.get() == removed.mapped(); });
    return !removed.empty();
}

void BaseOptions::ClearModifiedOptions() {
    // The map goes first, so that it does not point to destroyed options.
    m_ByName.clear();
    m_ModifiedOptions.clear();
}

io::ReadError BaseOptions::DoDataExchange(io::CBlock& block, bool read) {
    // On reading, this may be null; then nothing changes and the result is still kReadOk. Options
    // set earlier that the block lacks stay, as the list is not cleared.
    io::CBlock* own = io::ExchangeBlock(block, read, k_ItemName);
    if (!read) {
        for (const auto& option : m_ModifiedOptions) option->Write(*own);
    } else if (own) {
        for (const io::CBlock_item& item : own->Items())
            if (item.AsValue() && !item.GetItemName().empty()) ReadOption(item.GetItemName(), *item.AsValue());
    }
    return io::kReadOk;
}

void BaseOptions::ReadOption(const AString& name, const io::CBlock_value& stored) {
    constexpr bool k_Force = true;
    const OptionValue* known = FindCatalogueOption(name);
    const OptionType type = known ? known->m_Type : OptionType::kKey;
    // A branch needs both the type and a successful Query. An int option whose Query fails drops
    // to the last branch, which keeps its text as a key option.
    if (bool flag = false; type == OptionType::kBool && stored.Query(flag))
        SetBoolOption(name, flag, k_Force);
    else if (int integer = 0; type == OptionType::kInt && stored.Query(integer))
        SetIntOption(name, integer, k_Force);
    else if (double real = 0; type == OptionType::kReal && stored.Query(real))
        SetRealOption(name, real, k_Force);
    else if (type == OptionType::kValue)
        SetValueOption(name, ToQuantity(stored.GetText()), k_Force);
    else
        SetTextOption(name, stored.GetText(), k_Force);
}

BaseSimulationSettings* BaseOptions::AssignFrom(const BaseSimulationSettings& other) {
    const auto* options = dynamic_cast<const BaseOptions*>(&other);
    // Settings of another class change nothing and give null.
    return options ? &(*this = *options) : nullptr;
}

AString BaseOptions::GetXMLString() const {
    AString text;
    for (const auto& option : m_ModifiedOptions) text += option->GetXMLString();
    return Tagged(k_ItemName, text);
}

BaseOptions& BaseOptions::operator=(const BaseOptions& other) {
    // Without this, the clearing below would empty `other` before it is copied.
    if (this == &other) return *this;
    ClearModifiedOptions();
    // Each object owns its options, so they are cloned, and Append points the map at the clones.
    for (const auto& option : other.m_ModifiedOptions) Append(option->Clone());
    return *this;
}

bool BaseOptions::operator==(const BaseOptions& other) const {
    const auto isInOther = [&](const auto& option) {
        return AreEqualAsOneOf<BoolOptionValue, IntOptionValue, RealOptionValue, KeyOptionValue, FileOptionValue,
                               ValueOptionValue>(*option, other.FindModifiedOption(option->m_Name));
    };
    // Equal sizes and a match for each option here make the lists equal in whatever order they
    // were filled.
    return m_ModifiedOptions.size() == other.m_ModifiedOptions.size() &&
           std::ranges::all_of(m_ModifiedOptions, isInOther);
}
