#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <memory_resource>
#include <unordered_map>
#include <utility>
#include <vector>

namespace OpenAccess_4 {

inline constexpr std::uint32_t k_BlockSize = 64;  // objects

// std::popcount is a call into a library unless the program is built for newer processors only.
constexpr std::size_t CountBits(std::uint64_t bits) {
    bits -= bits >> 1 & 0x5555555555555555;
    bits = (bits & 0x3333333333333333) + (bits >> 2 & 0x3333333333333333);
    return ((bits + (bits >> 4)) & 0x0F0F0F0F0F0F0F0F) * 0x0101010101010101 >> 56;
}

// The values of one property, by the index of the object that has them. Most properties are set on few objects, or on
// whole runs of them. So the values are kept in blocks for 64 objects each, and only objects with a value take room.
template <class T>
class Column {
public:
    struct Block {
        explicit Block(std::pmr::memory_resource* memory) : values(memory) {}

        std::uint64_t has = 0;       // bit i: object i of the block has a value
        std::pmr::vector<T> values;  // one for each bit that is set in `has`, in the same order

        static std::uint64_t BitOf(std::uint32_t object) { return std::uint64_t(1) << object % k_BlockSize; }
        std::size_t PlaceOf(std::uint32_t object) const { return CountBits(has & (BitOf(object) - 1)); }
        bool Has(std::uint32_t object) const { return has & BitOf(object); }
    };

    Column() = default;
    explicit Column(std::pmr::memory_resource* memory) : m_Blocks(memory) {}
    Column(Column&&) = default;

    T fallback{};  // the result of reading an object without a value

    void Reserve(std::size_t blocks) { m_Blocks.reserve(blocks); }
    bool HasBlock(std::uint32_t number) const { return FindBlock(number); }
    Block& MakeBlock(std::uint32_t number) {
        if (!FindBlock(number))
            m_Last = &m_Blocks.try_emplace(number, m_Blocks.get_allocator().resource()).first->second;
        return *m_Last;
    }

    // Null: no value.
    const T* Find(std::uint32_t object) const {
        const Block* block = FindBlock(object / k_BlockSize);
        return block && block->Has(object) ? &block->values[block->PlaceOf(object)] : nullptr;
    }

    // Returns the value of the object. An object without a value gets a new one.
    T& Make(std::uint32_t object) {
        Block& block = MakeBlock(object / k_BlockSize);
        const std::size_t place = block.PlaceOf(object);
        if (!block.Has(object)) {
            block.values.emplace(block.values.begin() + static_cast<std::ptrdiff_t>(place));
            block.has |= Block::BitOf(object);
        }
        return block.values[place];
    }

    void Erase(std::uint32_t object) {
        Block* block = FindBlock(object / k_BlockSize);
        if (!block || !block->Has(object)) return;
        block->values.erase(block->values.begin() + static_cast<std::ptrdiff_t>(block->PlaceOf(object)));
        block->has &= ~Block::BitOf(object);
        if (!block->has) {
            m_Last = nullptr;
            m_Blocks.erase(object / k_BlockSize);
        }
    }

    // The blocks that have values, in the order of their objects.
    std::vector<std::pair<std::uint32_t, const Block*>> GetSorted() const {
        std::vector<std::pair<std::uint32_t, const Block*>> sorted;
        sorted.reserve(m_Blocks.size());
        for (const auto& [number, block] : m_Blocks) {
            // A block has no values if memory ran out when it got its first one.
            if (block.has) sorted.emplace_back(number, &block);
        }
        std::sort(sorted.begin(), sorted.end());
        return sorted;
    }

    // Calls f(object, value) in the order of the objects.
    template <class F>
    void ForEach(F f) const {
        for (const auto& [number, block] : GetSorted()) {
            auto value = block->values.begin();
            for (std::uint64_t has = block->has; has; has &= has - 1) {
                f(number * k_BlockSize + static_cast<std::uint32_t>(std::countr_zero(has)), *value++);
            }
        }
    }

private:
    Block* FindBlock(std::uint32_t number) const {
        if (number != m_LastNumber) {
            const auto found = m_Blocks.find(number);
            m_Last = found == m_Blocks.end() ? nullptr : const_cast<Block*>(&found->second);
            m_LastNumber = number;
        }
        return m_Last;
    }

    std::pmr::unordered_map<std::uint32_t, Block> m_Blocks;  // by object / 64

    // The block that was looked up last, or null. Most callers go from object to object and so need the same block
    // again.
    mutable Block* m_Last = nullptr;
    mutable std::uint32_t m_LastNumber = 0;
};

}  // namespace OpenAccess_4
