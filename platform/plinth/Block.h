#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "plinth/Files.h"
#include "plinth/Value.h"

// Records are stored in blocks, which are trees of named values. FORMAT.md describes the text of a block.
namespace io {
class CBlock;
template <class T>
class CNamed_value_manip;

// The result of reading an item. A bad item gives kReadPartly, so that lists keep the record that it belongs to. Only
// kReadBad, the negative result, says that an object can't be used at all.
enum ReadError : int { kReadOk = 0, kReadPartly = 1, kReadMissing = 2, kReadBad = -1 };
enum TExcRq { kOptional = 0, kRequired = 1 };  // a missing required item throws kReadMissing

// Gathers the results of many reads into one: the last that was not kReadOk.
class CReadError {
public:
    CReadError& operator+=(int result) {
        if (result != kReadOk) m_Last = ReadError(result);
        return *this;
    }
    operator ReadError() const { return m_Last; }

private:
    ReadError m_Last = kReadOk;
};
inline constexpr ReadError DeleteObjectReturner_G() { return kReadBad; }

// One stored value: true or false, a number, or a text. A `Value` is stored as its SI amount or its expression,
// together with its unit.
class CBlock_value {
public:
    CBlock_value() = default;  // false
    template <std::integral I>
    CBlock_value(I value);
    CBlock_value(double value) : m_Content(value) {}
    CBlock_value(AString text) : m_Content(std::move(text)) {}
    CBlock_value(const wchar_t* text) : m_Content(AString(text)) {}
    CBlock_value(const Value& value);

    // Converts into `target`, or returns false and leaves it alone. Numbers convert as long as the amount fits, texts
    // only into texts. A `Value` takes any number and any text. If no unit is stored with them, they count in the unit
    // that the `Value` has.
    template <class T>
    bool Query(T& target) const;
    bool IsNumber() const;    // a number without a unit
    AString GetText() const;  // the value as a person would write it, whatever its kind

    void AppendPacked(std::wstring& text) const;  // appends the value as packed text

private:
    friend class CToken_istring;
    bool QueryValue(Value& target) const;

    // A whole number is stored as unsigned only above the signed range, so that equal numbers are stored alike.
    std::variant<bool, std::int64_t, std::uint64_t, double, AString> m_Content;
    std::optional<int> m_Unit;
};

// One entry of a block: a value, a block, or a function block. Copies are deep.
class CBlock_item {
public:
    CBlock_item(AString name, CBlock_value value);
    explicit CBlock_item(CBlock block);
    CBlock_item(const CBlock_item& other);
    CBlock_item(CBlock_item&& other) noexcept;
    CBlock_item& operator=(CBlock_item other) noexcept;
    ~CBlock_item();

    const AString& GetItemName() const;  // empty for an unnamed value

    // The item as a value, a block or a function block. Null when it is something else.
    CBlock_value* AsValue() { return m_Block ? nullptr : &m_Value; }
    const CBlock_value* AsValue() const { return m_Block ? nullptr : &m_Value; }
    CBlock* AsBlock();
    const CBlock* AsBlock() const;
    CBlock* AsFunc();
    const CBlock* AsFunc() const;

private:
    AString m_Name;  // only for a value; a block stores its name itself
    CBlock_value m_Value;
    std::unique_ptr<CBlock> m_Block;
};

// A block or function block: a name and items in order. Names may repeat, and are found without regard to case.
class CBlock {
public:
    explicit CBlock(AString name = {}) : m_Name(std::move(name)) {}
    CBlock(const CBlock& other) = default;
    CBlock(CBlock&& other) noexcept = default;
    CBlock& operator=(CBlock other) noexcept;  // `other` may come from inside this block

    const AString& Name() const { return m_Name; }
    bool IsFunc() const { return m_IsFunc; }
    bool IsGood() const { return m_IsGood; }  // whether the last >> found and converted its value

    std::span<CBlock_item> Items() { return m_Items; }
    std::span<const CBlock_item> Items() const { return m_Items; }
    void Add(AString name, CBlock_value value);  // an empty name makes an unnamed value
    void Add(CBlock block);
    CBlock& AddBlock(AString name);  // adds an empty block; the reference stays valid while this block lives
    CBlock& AddFunc(AString name);

    // The first item of that kind and name, or null. Each call searches all items, so walk through a long block
    // instead.
    CBlock_value* FindValue(std::wstring_view name);
    const CBlock_value* FindValue(std::wstring_view name) const;
    CBlock* FindBlock(std::wstring_view name);
    const CBlock* FindBlock(std::wstring_view name) const;
    CBlock* FindFunc(std::wstring_view name);
    const CBlock* FindFunc(std::wstring_view name) const;

    AString Pack() const;

    // Replaces name, kind and items by the stored ones. False when the text is damaged; what came before the damage
    // is kept.
    bool Unpack(std::wstring_view text);

    // The items of a file, which has no block around them. Throws std::runtime_error when the file can't be read.
    static CBlock ReadFile(const LongFileName& file);

private:
    friend struct CBlock_func;
    friend class BlockReader;
    template <class T>
    friend CBlock& operator>>(CBlock& block, const CNamed_value_manip<T>& manip);

    bool UnpackItems(std::wstring_view text);

    AString m_Name;
    std::vector<CBlock_item> m_Items;
    bool m_IsFunc = false;
    bool m_IsGood = true;
};

// Makes a function block. It has no members of its own, so it can be copied or moved into a CBlock.
struct CBlock_func : CBlock {
    explicit CBlock_func(AString name = {}) : CBlock(std::move(name)) { m_IsFunc = true; }
};

template <std::integral I>
CBlock_value::CBlock_value(I value) {
    if constexpr (std::same_as<I, bool>)
        m_Content = value;
    else if (std::in_range<std::int64_t>(value))
        m_Content = std::int64_t(value);
    else
        m_Content = std::uint64_t(value);
}

namespace detail {
template <class T>
concept Number = std::is_arithmetic_v<T> && !std::same_as<T, bool>;

template <class From, class To>
bool Convert(const From& from, To& to) {
    if constexpr (std::same_as<From, To>) {
        to = from;
        return true;
    } else if constexpr (Number<From> && Number<To>) {
        if constexpr (std::integral<From> && std::integral<To>) {
            if (!std::in_range<To>(from)) return false;
        } else if constexpr (std::integral<To>) {
            const double end = std::ldexp(1.0, std::numeric_limits<To>::digits);  // the first number beyond the range
            if (!(from >= From(std::numeric_limits<To>::min()) && from < end && from == std::trunc(from))) return false;
        }
        to = To(from);
        return true;
    } else {
        return false;
    }
}
}  // namespace detail

template <class T>
bool CBlock_value::Query(T& target) const {
    if constexpr (std::same_as<T, Value>)
        return QueryValue(target);
    else
        return std::visit([&](const auto& stored) { return detail::Convert(stored, target); }, m_Content);
}
}  // namespace io
