/*
 * Gives an option its comparison, copy and text forms, with one class template for all value
 * types. The base class holds what describes the option, and OptionValueOf adds the value.
 * GetValueString is the common source of text; the XML, keyword and block writers build on it, or
 * on the value itself where a type needs another form. The last lines instantiate the template for
 * each pair of type and value class, and a new pair needs a line there.
 */
#include "SimulationSettings/circuit/OptionValue.h"

#include "Walks.h"
#include "plinth/Quantities.h"

OptionValue::OptionValue(AString name, AString description, AString keyword, OptionType type, int group, bool flag)
    : m_Name(std::move(name)),
      m_Description(std::move(description)),
      m_Keyword(std::move(keyword)),
      m_Type(type),
      m_Group(group),
      m_Flag(flag) {}

bool OptionValue::operator==(const OptionValue& other) const {
    return m_Name == other.m_Name && m_Description == other.m_Description && m_Keyword == other.m_Keyword &&
           m_Type == other.m_Type && m_Group == other.m_Group && m_Flag == other.m_Flag;
}

AString OptionValue::GetXMLString() const { return Tagged(L"Name", m_Name); }

template <OptionType type, class T>
bool OptionValueOf<type, T>::HasValue(const T& value) const {
    // A Value is compared by amount alone, with a little room for rounding; its unit type isn't
    // tested separately.
    if constexpr (type == OptionType::kValue)
        return IsSameAmount(m_Value, value);
    else
        return detail::IsSameField(m_Value, value, {});
}

template <OptionType type, class T>
bool OptionValueOf<type, T>::operator==(const OptionValueOf& other) const {
    return this == &other || (OptionValue::operator==(other) && HasValue(other.m_Value));
}

template <OptionType type, class T>
io::ReadError OptionValueOf<type, T>::DoDataExchange(io::CBlock& block, bool read) {
    // A read changes nothing here: the value stays as it was.
    if (!read) block.Add(m_Name, type == OptionType::kValue ? io::CBlock_value(GetValueString()) : m_Value);
    return m_ReadError;
}

template <OptionType type, class T>
std::unique_ptr<OptionValue> OptionValueOf<type, T>::Clone() const {
    return std::make_unique<OptionValueOf>(*this);
}

template <OptionType type, class T>
AString OptionValueOf<type, T>::GetXMLString() const {
    AString value = GetValueString();
    // XML has words, while the keyword text of genk is genk=1.
    if constexpr (type == OptionType::kBool) value = m_Value ? L"True" : L"False";
    return OptionValue::GetXMLString() + Tagged(L"Value", value);
}

// The old content of text is replaced, not extended.
template <OptionType type, class T>
void OptionValueOf<type, T>::GetKeywordValueString(AString& text) const {
    if constexpr (type == OptionType::kValue)
        text = AString::Format(L"%s=%.15g", m_Keyword, m_Value.GetValue());
    else
        text = m_Keyword + L"=" + GetValueString();
}

template <OptionType type, class T>
AString OptionValueOf<type, T>::GetValueString() const {
    // Catches bool as well as int, so a flag gives 1 or 0.
    if constexpr (std::integral<T>)
        return AString::Format(L"%d", m_Value);
    else if constexpr (type == OptionType::kReal)
        return AString::Format(L"%.16g", m_Value);
    else if constexpr (type == OptionType::kValue)
        return m_Value.GetSIText();
    else
        return m_Value;
}

template class OptionValueOf<OptionType::kBool, bool>;
template class OptionValueOf<OptionType::kInt, int>;
template class OptionValueOf<OptionType::kReal, double>;
template class OptionValueOf<OptionType::kKey, AString>;
template class OptionValueOf<OptionType::kFile, AString>;
template class OptionValueOf<OptionType::kValue, Value>;
