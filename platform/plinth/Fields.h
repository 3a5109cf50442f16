#pragma once

#include <algorithm>
#include <ranges>

#include "plinth/Exchange.h"
#include "plinth/Numbers.h"

// A record lists its fields once. The functions below walk over that list to store, compare, describe and watch it.
//
//     struct Bump {
//         Value Height{Units::kMetre};
//         int Shape = 0;
//         static constexpr const wchar_t* kShapes[] = {L"None", L"Cylinder", L"Spheroid"};
//
//         static void Fields(auto& f) {  // a derived record begins with Parent::Fields(f)
//             f(L"Height", &Bump::Height);
//             f(L"Shape", &Bump::Shape, {.names = kShapes});
//         }
//     };
//
// The key is the name in the block; a field with an empty key is not stored. The type of a field decides how it is
// stored. A bool, integer, double, AString or Value is one item. An enumeration, or an integer with names, is stored as
// one of the names. Vectors, sets and maps are lists. A field may also be a record that stores itself: with
// ExchangeInBlock(parent, read, key) under the key, or with DoDataExchange(block, read) under a name of its own.

struct FieldOptions {
    std::span<const wchar_t* const> names = {};  // of an enumeration, as stored
    const wchar_t* unknown = L"kUnknown";        // the tagged text shows this for a value without a name
    // The name in the tagged text, if it differs from the key. L"" keeps the field out of that text.
    const wchar_t* tag = nullptr;
    bool matchCase = false;  // texts are compared exactly
    bool compared = true;
    bool reported = true;       // the result of its exchange counts for the whole record
    bool onceOutside = false;   // in older files the field stands beside the record's block
    bool outside = false;       // in all files the field stands beside the record's block
    bool mayBeMissing = false;  // its absence is not reported
};

// Reads or writes the fields in the order of the list. `outside` is the block around `block`. It may be null unless a
// field has the option `outside`. Fields with the option `onceOutside` are looked for there when `block` lacks them. A
// record that is only written may be constant.
template <class S>
void ExchangeFields(S& object, io::CBlock& block, bool read, io::CReadError& error, io::CBlock* outside = nullptr);

// Whether all compared fields agree: texts without regard to case, doubles apart from rounding, all others exactly.
template <class S>
bool HasSameFields(const S& a, const S& b);

// Appends each field as <Key>value</Key>. Nothing in texts is escaped. A record with GetXMLString supplies its own tag.
// The elements of a list follow each other. An entry of a map is <Data><Name>key</Name><Value>value</Value></Data>.
template <class S>
void AppendFields(AString& text, const S& object);

// Makes `owner`, which may be null, the owner of each Value among the fields, in lists, and in records with SetOwner.
template <class S>
void SetOwnerOfFields(S& object, IReceiver* owner);

// Whether any Value is an expression. This covers the fields, lists, and records with IsParameterized.
template <class S>
bool HasExpressions(const S& object);

// --- Bodies of the templates

namespace detail {
template <class T>
concept IsObject = requires(std::remove_const_t<T>& object, io::CBlock& block) {
    object.DoDataExchange(block, true);
};
template <class T>
concept IsMap = requires {
    typename T::mapped_type;
};
template <class T>
concept IsPair = requires(const T& pair) {
    pair.first, pair.second;
};

template <class T>
io::ReadError ExchangeField(io::CBlock& block, bool read, const wchar_t* key, T& field, const FieldOptions& options) {
    // The exchange of a record isn't const because it also reads. Writing changes nothing.
    auto& own = const_cast<std::remove_const_t<T>&>(field);
    if constexpr (requires { own.ExchangeInBlock(block, read, key); })
        return own.ExchangeInBlock(block, read, key);
    else if constexpr (IsObject<T>)
        return own.DoDataExchange(block, read);
    else if constexpr (IsMap<T>)
        return io::ExchangeStringMap(block, read, key, field);
    else if constexpr (std::ranges::range<T>) {
        if constexpr (IsObject<std::ranges::range_value_t<T>>)
            return io::ExchangeObjectVector(block, read, key, field);
        else
            return io::ExchangeValueVector(block, read, key, field);
    } else if constexpr (std::is_enum_v<T>) {
        return io::DoDataExchangeEnum(block, read, key, field, options.names);
    } else {
        if constexpr (std::integral<T>)
            if (!options.names.empty()) return io::DoDataExchangeEnum(block, read, key, field, options.names);
        return io::DoDataExchange(block, read, key, field);
    }
}

template <class T>
bool IsSameField(const T& a, const T& b, const FieldOptions& options) {
    if constexpr (std::same_as<T, double>)
        return IsNearlyEqual_G(a, b, 1e-14, 0);
    else if constexpr (std::same_as<T, AString>)
        return options.matchCase ? a == b : a.CompareNoCase(b) == 0;
    else if constexpr (IsPair<T>)
        return IsSameField(a.first, b.first, options) && IsSameField(a.second, b.second, options);
    else if constexpr (std::ranges::range<T>)
        return std::ranges::equal(a, b, [&](const auto& x, const auto& y) { return IsSameField(x, y, options); });
    else
        return a == b;
}

template <class T>
concept IsTagged = requires(const T& object) {
    object.GetXMLString();
};  // the text of the object has its own tag

template <class T>
void AppendField(AString& text, const T& field, const FieldOptions& options) {
    if constexpr (IsTagged<T>)
        text += field.GetXMLString();
    else if constexpr (std::same_as<T, AString>)
        text += field;
    else if constexpr (std::same_as<T, Value>)
        text += field.GetValueText();
    else if constexpr (std::same_as<T, bool>)
        text += field ? L"True" : L"False";
    else if constexpr (std::same_as<T, double>)
        text += AString::Format(L"%g", field);
    else if constexpr (std::is_enum_v<T>)
        text += size_t(field) < options.names.size() ? options.names[size_t(field)] : options.unknown;
    else if constexpr (std::integral<T>) {
        enum class Named : T {};
        if (options.names.empty())
            text += std::to_wstring(+field);
        else
            AppendField(text, Named(field), options);
    } else if constexpr (IsPair<T>) {
        text += L"<Data><Name>";
        AppendField(text, field.first, options);
        text += L"</Name><Value>";
        AppendField(text, field.second, options);
        text += L"</Value></Data>";
    } else if constexpr (std::ranges::range<T>) {
        for (const auto& element : field) AppendField(text, element, options);
    }
}

template <class T>
void SetOwnerOfField(T& field, IReceiver* owner) {
    if constexpr (requires { field.SetOwner(owner); })
        field.SetOwner(owner);
    else if constexpr (std::ranges::range<T> && !IsMap<T> && !std::same_as<T, AString>)
        for (auto& element : field) SetOwnerOfField(element, owner);
}

template <class T>
bool HasExpression(const T& field) {
    if constexpr (std::same_as<T, Value>)
        return !field.IsPlainNumber();
    else if constexpr (requires { field.IsParameterized(); })
        return field.IsParameterized();
    else if constexpr (std::ranges::range<T> && !IsMap<T> && !std::same_as<T, AString>)
        return std::ranges::any_of(field, [](const auto& element) { return HasExpression(element); });
    else
        return false;
}
}  // namespace detail

template <class S>
void ExchangeFields(S& object, io::CBlock& block, bool read, io::CReadError& error, io::CBlock* outside) {
    auto exchange = [&](const wchar_t* key, auto member, const FieldOptions& options = {}) {
        if (!*key) return;
        io::ReadError result =
            detail::ExchangeField(options.outside ? *outside : block, read, key, object.*member, options);
        if (result == io::kReadMissing && options.onceOutside && outside)
            result = detail::ExchangeField(*outside, read, key, object.*member, options);
        if (options.reported && !(options.mayBeMissing && result == io::kReadMissing)) error += result;
    };
    S::Fields(exchange);
}

template <class S>
bool HasSameFields(const S& a, const S& b) {
    bool isSame = true;
    auto compare = [&](const wchar_t*, auto member, const FieldOptions& options = {}) {
        isSame = isSame && (!options.compared || detail::IsSameField(a.*member, b.*member, options));
    };
    S::Fields(compare);
    return isSame;
}

template <class S>
void AppendFields(AString& text, const S& object) {
    auto append = [&](const wchar_t* key, auto member, const FieldOptions& options = {}) {
        const AString tag = options.tag ? options.tag : key;
        const bool isTagged = detail::IsTagged<std::remove_cvref_t<decltype(object.*member)>>;
        if (tag.empty()) return;
        if (!isTagged) text += L"<" + tag + L">";
        detail::AppendField(text, object.*member, options);
        if (!isTagged) text += L"</" + tag + L">";
    };
    S::Fields(append);
}

template <class S>
void SetOwnerOfFields(S& object, IReceiver* owner) {
    auto setOwner = [&](const wchar_t*, auto member, const FieldOptions& = {}) {
        detail::SetOwnerOfField(object.*member, owner);
    };
    S::Fields(setOwner);
}

template <class S>
bool HasExpressions(const S& object) {
    bool found = false;
    auto look = [&](const wchar_t*, auto member, const FieldOptions& = {}) {
        found = found || detail::HasExpression(object.*member);
    };
    S::Fields(look);
    return found;
}
