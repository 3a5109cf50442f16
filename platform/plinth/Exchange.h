#pragma once

#include <type_traits>

#include "plinth/Block.h"

// Exchanges move one item between a block and a variable. The same call reads and writes, so that a class lists its
// items once: `read` tells whether the block is read. A missing or bad item leaves its variable alone and has no effect
// on the next exchange. A variable that is only written to blocks may be constant.
namespace io {

// T: bool, 32- and 64-bit integers, double, AString, Value. Reading gives kReadPartly for a stored value that doesn't
// convert, and kReadMissing when there is no value. Writing appends the value.
template <class T>
ReadError DoDataExchange(CBlock& block, bool read, std::wstring_view key, T& target, TExcRq required = kOptional);

// Stores an enumeration as a name: `names` has one for each number, from 0 on. A number without a name is not written.
// Reading an unknown name gives kReadPartly.
template <class E>
ReadError DoDataExchangeEnum(CBlock& block, bool read, std::wstring_view key, E& target,
                             std::span<const wchar_t* const> names, TExcRq required = kOptional);

// Reading returns the block of that name, or null. Writing appends a new one and returns it.
CBlock* ExchangeBlock(CBlock& parent, bool read, std::wstring_view key);
CBlock* ExchangeFunc(CBlock& parent, bool read, std::wstring_view key);

// Gives kReadBad for a stored value that doesn't convert, and kReadMissing when there is no value.
template <class T>
ReadError QueryNamedValue_G(const CBlock& block, std::wstring_view key, T& target);

// Lists. Reading a list replaces all earlier elements. kReadPartly means that something in the list was left out.

// The elements are objects with GetItemName and DoDataExchange. Each is stored as a block within the block `key`.
// Reading takes blocks of any name, and leaves out an object only when its own result is kReadBad.
template <class Objects>
ReadError ExchangeObjectVector(CBlock& block, bool read, std::wstring_view key, Objects& objects,
                               TExcRq required = kOptional);
// Stores a map of texts or integers as named values in a function block. If several stored names are equal in the
// map, reading keeps the first.
template <class Map>
ReadError ExchangeStringMap(CBlock& block, bool read, std::wstring_view key, Map& map, TExcRq required = kOptional);
// These store a vector or a set as unnamed values in a function block.
ReadError ExchangeStringVector(CBlock& block, bool read, std::wstring_view key, auto& texts,
                               TExcRq required = kOptional);
ReadError ExchangeValueVector(CBlock& block, bool read, std::wstring_view key, auto& values,
                              TExcRq required = kOptional);
ReadError ExchangeIntSet(CBlock& block, bool read, std::wstring_view key, auto& uint64s, TExcRq required = kOptional);

// Reads the first values of a function block, as many as `numbers` has room for. They must be unnamed numbers;
// otherwise the result is kReadBad and nothing is read.
ReadError ReadNumbers(const CBlock& func, std::span<double> numbers);
ReadError ReadNumbers(const CBlock& block, std::wstring_view func, std::span<double> numbers);

// The base of classes that are stored as blocks. Don't inherit it virtually.
class CStreamio_block_object {
public:
    virtual ~CStreamio_block_object() = default;
    virtual AString GetItemName() const = 0;
    virtual ReadError DoDataExchange(CBlock& block, bool read) = 0;  // changes nothing but m_ReadError when writing
    virtual ReadError Read(CBlock& block);
    virtual bool Write(CBlock& block) const;
    AString Pack() const;              // a block named GetItemName()
    bool Unpack(const AString& text);  // false when the text is damaged or the object unreadable

protected:
    mutable CReadError m_ReadError;  // of the last exchange; writing, too, sets it
};

// A packed text, read from its start token by token.
class CToken_istring {
public:
    explicit CToken_istring(std::wstring_view text) : m_Next(text.data()), m_End(text.data() + text.size()) {}

    // Reads `name = value` if that comes next; otherwise returns false and keeps the position.
    bool ReadNamedValue(std::wstring_view name, CBlock_value& value);

    // These read the parts of an item. When one of them fails, the position stays at the damage.
    struct Token {
        std::wstring_view text;  // within the packed text
        bool isQuoted;
    };
    bool IsAtEnd();               // nothing but blanks is left
    bool ReadMark(wchar_t mark);  // false when another character comes next; then only blanks are skipped
    bool ReadToken(Token& token);
    bool ReadValue(const Token& token, CBlock_value& value);  // also reads the unit, if one follows

private:
    void SkipBlanks();
    static bool Convert(const Token& token, CBlock_value& value);

    const wchar_t* m_Next;
    const wchar_t* m_End;
};

// A value of a known name, to be read into a target. Without a target the value is only checked: a block must have a
// value of this name, and a text must have the expected value.
template <class T>
class CNamed_value_manip {
public:
    CNamed_value_manip(AString name, T* target, T expected = {})
        : m_Name(std::move(name)), m_Target(target), m_Expected(std::move(expected)) {}
    bool Read(CToken_istring& text) const;  // when it returns false, the position is kept

private:
    template <class U>
    friend CBlock& operator>>(CBlock& block, const CNamed_value_manip<U>& manip);

    AString m_Name;
    T* m_Target;  // not owned; may be null
    T m_Expected;
};
// A missing or unsuitable value leaves the target alone. IsGood() of the block then tells whether this value was read.
template <class T>
CBlock& operator>>(CBlock& block, const CNamed_value_manip<T>& manip);

// --- Bodies of the templates

namespace detail {
inline ReadError GetMissing(TExcRq required) {
    if (required == kRequired) throw kReadMissing;
    return kReadMissing;
}

// What all lists share. `readItem` adds an item to the list and `writeElement` adds an element to the block. Both
// return false when they leave it out.
template <class List>
ReadError ExchangeList(CBlock* items, bool read, List& list, TExcRq required, auto readItem, auto writeElement) {
    if (!items) return GetMissing(required);
    bool isWhole = true;
    if (!read) {
        for (const auto& element : list) isWhole &= writeElement(*items, element);
    } else if constexpr (!std::is_const_v<List>) {
        list.clear();
        for (CBlock_item& item : items->Items()) isWhole &= readItem(item);
    }
    return isWhole ? kReadOk : kReadPartly;
}

template <class List>
ReadError ExchangeUnnamedValues(CBlock& block, bool read, std::wstring_view key, List& list, TExcRq required) {
    auto readItem = [&](const CBlock_item& item) {
        typename List::value_type element{};
        if (!item.AsValue() || !item.AsValue()->Query(element)) return false;
        if constexpr (!std::is_const_v<List>) list.insert(list.end(), std::move(element));
        return true;
    };
    auto writeElement = [](CBlock& items, const auto& element) {
        items.Add({}, element);
        return true;
    };
    return ExchangeList(ExchangeFunc(block, read, key), read, list, required, readItem, writeElement);
}
}  // namespace detail

template <class T>
ReadError DoDataExchange(CBlock& block, bool read, std::wstring_view key, T& target, TExcRq required) {
    if (!read) {
        block.Add(AString(key), target);
    } else if constexpr (!std::is_const_v<T>) {
        const CBlock_value* value = block.FindValue(key);
        if (!value) return detail::GetMissing(required);
        if (!value->Query(target)) return kReadPartly;
    }
    return kReadOk;
}

template <class E>
ReadError DoDataExchangeEnum(CBlock& block, bool read, std::wstring_view key, E& target,
                             std::span<const wchar_t* const> names, TExcRq required) {
    if (!read) {
        const auto number = static_cast<long long>(target);
        if (number >= 0 && std::cmp_less(number, names.size())) block.Add(AString(key), names[size_t(number)]);
    } else if constexpr (!std::is_const_v<E>) {
        AString stored;
        if (const ReadError result = DoDataExchange(block, true, key, stored, required)) return result;
        for (size_t i = 0; i < names.size(); ++i)
            if (stored.CompareNoCase(names[i]) == 0) {
                target = static_cast<E>(i);
                return kReadOk;
            }
        return kReadPartly;
    }
    return kReadOk;
}

template <class T>
ReadError QueryNamedValue_G(const CBlock& block, std::wstring_view key, T& target) {
    const CBlock_value* value = block.FindValue(key);
    if (!value) return kReadMissing;
    return value->Query(target) ? kReadOk : kReadBad;
}

template <class Objects>
ReadError ExchangeObjectVector(CBlock& block, bool read, std::wstring_view key, Objects& objects, TExcRq required) {
    using Object = typename Objects::value_type;
    auto readItem = [&](CBlock_item& item) {
        CBlock* stored = item.AsBlock();
        Object object;
        if (!stored || object.DoDataExchange(*stored, true) < 0) return false;
        if constexpr (!std::is_const_v<Objects>) objects.push_back(std::move(object));
        return true;
    };
    auto writeElement = [](CBlock& items, const Object& object) {
        CBlock stored(object.GetItemName());
        // Writing changes nothing in the object.
        if (const_cast<Object&>(object).DoDataExchange(stored, false) != kReadOk) return false;
        items.Add(std::move(stored));
        return true;
    };
    return detail::ExchangeList(ExchangeBlock(block, read, key), read, objects, required, readItem, writeElement);
}

template <class Map>
ReadError ExchangeStringMap(CBlock& block, bool read, std::wstring_view key, Map& map, TExcRq required) {
    auto readItem = [&](const CBlock_item& item) {
        typename Map::mapped_type element{};
        if (item.GetItemName().empty() || !item.AsValue() || !item.AsValue()->Query(element)) return false;
        if constexpr (!std::is_const_v<Map>) map.emplace(item.GetItemName(), std::move(element));
        return true;
    };
    auto writeElement = [](CBlock& items, const auto& entry) {
        items.Add(entry.first, entry.second);
        return true;
    };
    return detail::ExchangeList(ExchangeFunc(block, read, key), read, map, required, readItem, writeElement);
}

ReadError ExchangeStringVector(CBlock& block, bool read, std::wstring_view key, auto& texts, TExcRq required) {
    return detail::ExchangeUnnamedValues(block, read, key, texts, required);
}
ReadError ExchangeValueVector(CBlock& block, bool read, std::wstring_view key, auto& values, TExcRq required) {
    return detail::ExchangeUnnamedValues(block, read, key, values, required);
}
ReadError ExchangeIntSet(CBlock& block, bool read, std::wstring_view key, auto& uint64s, TExcRq required) {
    return detail::ExchangeUnnamedValues(block, read, key, uint64s, required);
}

template <class T>
bool CNamed_value_manip<T>::Read(CToken_istring& text) const {
    const CToken_istring start = text;
    CBlock_value value;
    T found{};
    if (text.ReadNamedValue(m_Name, value) && value.Query(found) && (m_Target || found == m_Expected)) {
        if (m_Target) *m_Target = std::move(found);
        return true;
    }
    text = start;
    return false;
}

template <class T>
CBlock& operator>>(CBlock& block, const CNamed_value_manip<T>& manip) {
    const CBlock_value* value = block.FindValue(manip.m_Name);
    block.m_IsGood = value && (!manip.m_Target || value->Query(*manip.m_Target));
    return block;
}
}  // namespace io
