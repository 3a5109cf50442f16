/*
 * Turns the field list of a class into storage, comparison and tagged text. Each body casts itself
 * to the class that derives from it and hands that to ExchangeFields, HasSameFields or
 * AppendFields; constants such as k_Form and k_ItemName choose the block and the tag. Every
 * exchange clears m_ReadError first, so it tells only of the latest one.
 */
#pragma once

#include <typeinfo>

#include "SimulationSettings/BaseSimulationSettings.h"
#include "SimulationSettings/SettingsGroup.h"
#include "Tagged.h"
#include "plinth/Fields.h"

// The function bodies of SettingsGroup and SettingsOf. One source instantiates them for each class:
//     template class SettingsGroup<FanSettings>;

// The block of a group. Writing appends it to `owner`. Reading looks for it in `owner`, and then in the block named
// `olderOwner` within `owner`. That name may be null.
io::CBlock* ExchangeGroupBlock(io::CBlock& owner, bool read, const wchar_t* name, const wchar_t* olderOwner);

template <class S>
AString GetFieldsText(const S& object) {
    AString text;
    AppendFields(text, object);
    return text;
}

template <class Self>
io::CBlock* SettingsGroup<Self>::ExchangeGroup(io::CBlock& block, bool read) {
    m_ReadError = {};
    // Only the form k_OwnBlock has a block of its own. The fields of other forms lie directly in
    // the caller's block, so `own` can't be null for them.
    io::CBlock* own =
        Self::k_Form == k_OwnBlock ? ExchangeGroupBlock(block, read, Self::k_ItemName, Self::k_OlderOwner) : &block;
    // A missing block is an error only for a class without an older owner. Callers that go on with
    // the result must test it for null.
    if (own)
        ExchangeFields(static_cast<Self&>(*this), *own, read, m_ReadError, &block);
    else if constexpr (!Self::k_OlderOwner)
        m_ReadError += io::kReadMissing;
    return own;
}

template <class Self>
io::ReadError SettingsGroup<Self>::DoDataExchange(io::CBlock& block, bool read) {
    ExchangeGroup(block, read);
    return m_ReadError;
}

template <class Self>
bool SettingsGroup<Self>::operator==(const SettingsGroup& other) const {
    // The shortcut makes an object equal to itself even if a field holds NaN.
    return this == &other || HasSameFields(static_cast<const Self&>(*this), static_cast<const Self&>(other));
}

template <class Self>
AString SettingsGroup<Self>::GetXMLString() const {
    AString fields = GetFieldsText(static_cast<const Self&>(*this));
    // A list such as SweepDataList gives k_ItemName as the key of its field, so this level adds no
    // tag.
    if constexpr (Self::k_Form == k_List) return fields;
    return Tagged(Self::k_ItemName, fields);
}

template <class Self, class Base>
io::ReadError SettingsOf<Self, Base>::DoDataExchange(io::CBlock& block, bool read) {
    this->m_ReadError = {};
    if (io::CBlock* own = io::ExchangeBlock(block, read, k_BlockName))
        ExchangeFields(static_cast<Self&>(*this), *own, read, this->m_ReadError, &block);
    else
        this->m_ReadError += io::kReadMissing;
    return this->m_ReadError;
}

template <class Self, class Base>
BaseSimulationSettings* SettingsOf<Self, Base>::AssignFrom(const BaseSimulationSettings& other) {
    const auto* same = dynamic_cast<const Self*>(&other);
    // For another class this returns null and leaves the object unchanged.
    return same ? &(static_cast<Self&>(*this) = *same) : nullptr;
}

template <class Self, class Base>
bool SettingsOf<Self, Base>::IsSameSettings(const BaseSimulationSettings& other) const {
    const auto* same = dynamic_cast<const Self*>(&other);
    // The cast of a pointer gives null instead of throwing, so classes that want the exception get
    // it here; for the others, a different class is just unequal.
    if (!same && Self::k_ThrowsAtOtherClasses) throw std::bad_cast();
    return same && (same == this || HasSameFields(static_cast<const Self&>(*this), *same));
}

template <class Self, class Base>
AString SettingsOf<Self, Base>::GetXMLString() const {
    return Tagged(k_BlockName, GetFieldsText(static_cast<const Self&>(*this)));
}
