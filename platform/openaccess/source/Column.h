#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

namespace OpenAccess_4 {

// The values of one property, by the index of the object that has them. Most properties are set on few objects, or on
// whole runs of them: so values stand in blocks of 64 objects, and only objects with a value take room.
template <class T>
class Column {
public:
    struct Block {
        std::uint64_t has = 0;  // bit i: object 64 * b + i has a value
        std::vector<T> values;  // of those, in order

        std::size_t PlaceOf(std::uint32_t object) const {
            if (has == ~std::uint64_t(0)) return object % 64;
            return static_cast<std::size_t>(std::popcount(has & ((std::uint64_t(1) << object % 64) - 1)));
        }
        bool Has(std::uint32_t object) const { return has >> object % 64 & 1; }
    };

    Column() = default;
    Column(Column&&) = default;
    Column& operator=(Column&&) = default;

    T fallback{};  // what objects without a value read

    const std::unordered_map<std::uint32_t, Block>& GetBlocks() const { return m_Blocks; }
    void Reserve(std::size_t blocks) { m_Blocks.reserve(blocks); }
    Block& MakeBlock(std::uint32_t number) {
        if (!m_Last || m_LastNumber != number) {
            m_Last = &m_Blocks[number];
            m_LastNumber = number;
        }
        return *m_Last;
    }

    // Null: no value.
    const T* Find(std::uint32_t object) const {
        if (!m_Last || m_LastNumber != object / 64) {
            const auto found = m_Blocks.find(object / 64);
            if (found == m_Blocks.end()) return nullptr;
            m_Last = const_cast<Block*>(&found->second);
            m_LastNumber = object / 64;
        }
        return m_Last->Has(object) ? &m_Last->values[m_Last->PlaceOf(object)] : nullptr;
    }

    // The value, a new one when there was none.
    T& Make(std::uint32_t object) {
        Block& block = MakeBlock(object / 64);
        const std::size_t place = block.PlaceOf(object);
        if (!block.Has(object)) {
            block.values.insert(block.values.begin() + static_cast<std::ptrdiff_t>(place), T{});
            block.has |= std::uint64_t(1) << object % 64;
        }
        return block.values[place];
    }

    void Erase(std::uint32_t object) {
        if (!Find(object)) return;
        Block& block = *m_Last;
        block.values.erase(block.values.begin() + static_cast<std::ptrdiff_t>(block.PlaceOf(object)));
        block.has &= ~(std::uint64_t(1) << object % 64);
        if (!block.has) {
            m_Last = nullptr;
            m_Blocks.erase(object / 64);
        }
    }

    // The blocks in the order of their objects.
    std::vector<std::pair<std::uint32_t, const Block*>> GetSorted() const {
        std::vector<std::pair<std::uint32_t, const Block*>> sorted;
        sorted.reserve(m_Blocks.size());
        for (const auto& [number, block] : m_Blocks) sorted.emplace_back(number, &block);
        std::sort(sorted.begin(), sorted.end());
        return sorted;
    }

    // Calls f(object, value) in the order of the objects.
    template <class F>
    void ForEach(F f) const {
        for (const auto& [number, block] : GetSorted()) {
            auto value = block->values.begin();
            for (std::uint64_t has = block->has; has; has &= has - 1) {
                f(number * 64 + static_cast<std::uint32_t>(std::countr_zero(has)), *value++);
            }
        }
    }

private:
    std::unordered_map<std::uint32_t, Block> m_Blocks;  // by object / 64

    // The block of the last question: most walks go from object to object.
    mutable Block* m_Last = nullptr;
    mutable std::uint32_t m_LastNumber = 0;
};

}  // namespace OpenAccess_4
