#pragma once

#include <cstdlib>
#include <functional>
#include <new>
#include <utility>

// While an object of this class lives, it asks `fails` about the size of each allocation, in bytes. When the answer is
// true, the allocation fails. Allocations with std::nothrow never fail, since their callers could do without the
// memory. This header replaces operator new, so only one file of a test program may include it.
class FailingAllocations {
public:
    explicit FailingAllocations(std::function<bool(std::size_t)> fails) : m_Fails(std::move(fails)) {
        s_Current = this;
    }
    ~FailingAllocations() { s_Current = nullptr; }
    FailingAllocations(const FailingAllocations&) = delete;

    static bool Strikes(std::size_t size) { return s_Current && s_Current->m_Fails(size); }

private:
    std::function<bool(std::size_t)> m_Fails;
    static inline FailingAllocations* s_Current = nullptr;
};

// Not inlined: g++ would take new and delete for a mismatch.
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return std::malloc(size ? size : 1);
}
[[gnu::noinline]] void* operator new(std::size_t size) {
    void* const memory = FailingAllocations::Strikes(size) ? nullptr : operator new(size, std::nothrow);
    return memory ? memory : throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
