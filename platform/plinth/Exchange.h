#pragma once

#include "plinth/Block.h"

namespace io {
// T: bool, 32- and 64-bit integers, double, AString, Value. Reading gives 0, 1 (bad) or 2 (missing); writing appends.
template <class T>
ReadError DoDataExchange(CBlock& block, bool read, std::wstring_view key, T& target, TExcRq = kOptional);
template <class E>
ReadError DoDataExchangeEnum(CBlock& block, bool read, std::wstring_view key, E& target,
                             std::span<const wchar_t* const> names, TExcRq = kOptional);
CBlock* ExchangeBlock(CBlock& parent, bool read, std::wstring_view key);  // reading: found or null; writing: appended
CBlock* ExchangeFunc(CBlock& parent, bool read, std::wstring_view key);

class CStreamio_block_object {  // base of streamed classes, never a virtual base
public:
    virtual ~CStreamio_block_object() = default;
    virtual AString GetItemName() const = 0;
    virtual ReadError DoDataExchange(CBlock& block, bool read) = 0;  // changes nothing when writing
    virtual ReadError Read(CBlock& block);
    virtual bool Write(CBlock& block) const;
    AString Pack() const;  // a block named GetItemName()
    bool Unpack(const AString& text);

protected:
    CReadError m_ReadError;
};
class CToken_istring {  // the scanner behind Unpack
public:
    explicit CToken_istring(std::wstring_view text);
    bool ReadNamedValue(std::wstring_view name, CBlock_value& value);  // name = value; else false, position kept
};
template <class T>
class CNamed_value_manip {
public:
    CNamed_value_manip(AString name, T* target, T expected = {});  // without target the value must be the expected one
    bool Read(CToken_istring& text) const;
};
template <class T>
CBlock& operator>>(CBlock& block, const CNamed_value_manip<T>& manip);  // a missing key leaves the target

// callable without io::
template <class T>
ReadError QueryNamedValue_G(const CBlock& block, std::wstring_view key, T& target);  // 0, -1, 2
template <class T>
ReadError ExchangeObjectVector(CBlock&, bool read, std::wstring_view key, std::vector<T>&, TExcRq = kOptional);
template <class Map>
ReadError ExchangeStringMap(CBlock&, bool read, std::wstring_view key, Map&, TExcRq = kOptional);
ReadError ExchangeStringVector(CBlock&, bool read, std::wstring_view key, auto& texts, TExcRq = kOptional);
ReadError ExchangeValueVector(CBlock&, bool read, std::wstring_view key, auto& values, TExcRq = kOptional);
ReadError ExchangeIntSet(CBlock&, bool read, std::wstring_view key, auto& uint64s, TExcRq = kOptional);
ReadError ReadNumbers(const CBlock& func, std::span<double> numbers);  // its first unnamed values, all or none: 0, -1
ReadError ReadNumbers(const CBlock& block, std::wstring_view func, std::span<double> numbers);  // 0, -1, 2
void WriteNumbers(CBlock& block, std::wstring_view func, std::initializer_list<double> numbers);
}  // namespace io
