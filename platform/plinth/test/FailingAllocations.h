#pragma once

#include <cstdlib>
#include <new>

// While it lives, all allocations fail but the first ones. It replaces operator new: one file of a test program may
// include this.
class FailingAllocations {
public:
    explicit FailingAllocations(int granted) { s_Granted = granted; }
    ~FailingAllocations() { s_Granted = k_All; }
    FailingAllocations(const FailingAllocations&) = delete;

    static bool Grant() { return s_Granted == k_All || (s_Granted > 0 && s_Granted-- > 0); }

private:
    static constexpr int k_All = -1;
    static inline int s_Granted = k_All;
};

void* operator new(std::size_t size) {
    if (void* memory = FailingAllocations::Grant() ? std::malloc(size ? size : 1) : nullptr) return memory;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(size ? size : 1); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
