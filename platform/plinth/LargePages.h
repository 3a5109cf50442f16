#pragma once

#include <cstddef>
#include <vector>

// In a new process the first touch of a page costs more than the work done in it, and large pages are touched seldom.
namespace memory {

// A hint that all of it will be used, and soon. A system may ignore it.
void PreferLargePages(void* begin, std::size_t size) noexcept;
inline void PreferLargePagesIfHuge(void* begin, std::size_t size) noexcept {
    constexpr std::size_t k_WorthAsking = 4 << 20;
    if (size >= k_WorthAsking) PreferLargePages(begin, size);
}

// Makes room in a table that may be huge and will be filled.
template <class T>
void Reserve(std::vector<T>& table, std::size_t count) {
    table.reserve(count);
    PreferLargePagesIfHuge(table.data(), count * sizeof(T));
}

}  // namespace memory
