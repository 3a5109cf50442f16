#pragma once

#include <concepts>
#include <memory>
#include <span>
#include <variant>
#include <vector>

#include "plinth/Files.h"
#include "plinth/Value.h"

namespace io {
enum ReadError : int { kReadOk = 0, kReadPartly = 1, kReadMissing = 2, kReadBad = -1 };
enum TExcRq { kOptional = 0, kRequired = 1 };  // 1: a missing item throws ReadError 2
class CReadError {
public:
    CReadError& operator+=(int result);
    operator ReadError() const;
};  // last non-zero
inline constexpr ReadError DeleteObjectReturner_G() { return kReadBad; }

class CBlock_value {  // bool, integer, double or text; of a Value also the unit
public:
    template <std::integral I>
    CBlock_value(I value);  // bool included
    CBlock_value(double value);
    CBlock_value(AString text);
    CBlock_value(const wchar_t* text);
    CBlock_value(const Value& value);
    template <class T>
    bool Query(T& target) const;  // false: does not fit, target unchanged; a Value takes any text
    bool IsNumber() const;        // a number without a unit
    AString GetText() const;      // of any kind
};
class CBlock_item {  // is one of three; the other answers are null
public:
    const AString& GetItemName() const;  // empty for an unnamed value
    CBlock_value* AsValue();
    CBlock* AsBlock();
    CBlock* AsFunc();
};
class CBlock {  // a block or function block: name and ordered items
public:
    explicit CBlock(AString name = {});
    CBlock(const CBlock& other);  // deep
    CBlock(CBlock&& other) noexcept;
    CBlock& operator=(CBlock other) noexcept;
    const AString& Name() const;
    bool IsFunc() const;
    bool IsGood() const;  // whether the last >> found and converted its value
    std::span<CBlock_item> Items();
    void Add(AString name, CBlock_value value);  // an empty name makes an unnamed value
    void Add(CBlock block);
    CBlock& AddBlock(AString name);  // to be filled; the reference stays good
    CBlock& AddFunc(AString name);
    CBlock_value* FindValue(std::wstring_view name);  // the first of that name in any case, or null
    CBlock* FindBlock(std::wstring_view name);
    CBlock* FindFunc(std::wstring_view name);
    AString Pack() const;
    bool Unpack(std::wstring_view text);               // replaces name, kind and items by the stored ones
    static CBlock ReadFile(const LongFileName& file);  // ".config": items without outer name; throws if unreadable
};
struct CBlock_func : CBlock {
    explicit CBlock_func(AString name = {});
};  // makes a function block, adds nothing
}  // namespace io
