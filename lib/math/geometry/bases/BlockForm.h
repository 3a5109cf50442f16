#pragma once

#include <array>
#include <compare>
#include <concepts>
#include <optional>
#include <span>
#include <string_view>

#include "math/geometry/Forward.h"

namespace geom {

// These functions read and write all kinds that have a block form. `numbers` changes only when all of them could be
// read.
io::ReadError ReadNumbers_G(const io::CBlock& block, std::wstring_view name, std::span<double> numbers);
// Reads the first values of `func`, which must have no names.
io::ReadError ReadNumbers_G(const io::CBlock& func, std::span<double> numbers);
void WriteNumbers_G(io::CBlock& block, std::wstring_view name, std::span<const double> numbers);
void WriteNumbers_G(io::CBlock& func, std::span<const double> numbers);

// An empty base for all kinds that are stored in a block as name(n1, n2, ...). Each kind only says which numbers these
// are:
//
//     std::array<double, 3> GetNumbers() const;
//     static std::optional<Line> FromNumbers(const std::array<double, 3>& numbers);  // empty if they make no line
//
// Readers change the object only on success. Writers return true.
template <class Self>
class BlockForm {
public:
    static constexpr io::ReadError k_MissingCode = k_ItemMissing;  // some kinds hide this with k_ItemBad

    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view name) {
        return Read([&](std::span<double> numbers) { return ReadNumbers_G(block, name, numbers); });
    }
    io::ReadError ReadFromFuncPtr(const io::CBlock& func) {
        return Read([&](std::span<double> numbers) { return ReadNumbers_G(func, numbers); });
    }
    bool WriteToBlock(io::CBlock& block, std::wstring_view name) const {
        WriteNumbers_G(block, name, static_cast<const Self&>(*this).GetNumbers());
        return true;
    }
    bool WriteToFuncPtr(io::CBlock& func) const {
        WriteNumbers_G(func, static_cast<const Self&>(*this).GetNumbers());
        return true;
    }

    // These only allow kinds to default their comparisons. A kind that declares no comparison still has none.
    friend constexpr bool operator==(const std::same_as<BlockForm> auto&, const std::same_as<BlockForm> auto&) {
        return true;
    }
    friend constexpr auto operator<=>(const std::same_as<BlockForm> auto&, const std::same_as<BlockForm> auto&) {
        return std::strong_ordering::equal;
    }

private:
    io::ReadError Read(auto readNumbers) {
        decltype(static_cast<const Self&>(*this).GetNumbers()) numbers;
        if (const io::ReadError code = readNumbers(numbers)) return code == k_ItemMissing ? Self::k_MissingCode : code;
        const std::optional<Self> read = Self::FromNumbers(numbers);
        if (!read) return k_ItemBad;
        static_cast<Self&>(*this) = *read;
        return k_ItemRead;
    }
};

}  // namespace geom
