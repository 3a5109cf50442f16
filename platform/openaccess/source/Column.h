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

    T fallback{};  // what objects without a value read
    std::unordered_map<std::uint32_t, Block> blocks;

    // Null: no value.
    const T* Find(std::uint32_t object) const {
        const auto found = blocks.find(object / 64);
        if (found == blocks.end() || !found->second.Has(object)) return nullptr;
        return &found->second.values[found->second.PlaceOf(object)];
    }

    // The value, a new one when there was none.
    T& Make(std::uint32_t object) {
        Block& block = blocks[object / 64];
        const std::size_t place = block.PlaceOf(object);
        if (!block.Has(object)) {
            block.values.insert(block.values.begin() + static_cast<std::ptrdiff_t>(place), T{});
            block.has |= std::uint64_t(1) << object % 64;
        }
        return block.values[place];
    }

    void Erase(std::uint32_t object) {
        const auto found = blocks.find(object / 64);
        if (found == blocks.end() || !found->second.Has(object)) return;
        Block& block = found->second;
        block.values.erase(block.values.begin() + static_cast<std::ptrdiff_t>(block.PlaceOf(object)));
        block.has &= ~(std::uint64_t(1) << object % 64);
        if (!block.has) blocks.erase(found);
    }

    // The blocks in the order of their objects.
    std::vector<std::pair<std::uint32_t, const Block*>> GetSorted() const {
        std::vector<std::pair<std::uint32_t, const Block*>> sorted;
        sorted.reserve(blocks.size());
        for (const auto& [number, block] : blocks) sorted.emplace_back(number, &block);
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
};

}  // namespace OpenAccess_4
