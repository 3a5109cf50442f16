#pragma once

#include <cstddef>
#include <vector>

// In a new process the first touch of a page costs more than the work done in it. With large pages there are fewer of
// these touches.
namespace memory {

// Tells the system that all of this memory will soon be used. A system may ignore this.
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
