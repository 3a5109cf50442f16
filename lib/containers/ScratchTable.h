#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <new>
#include <tuple>
#include <type_traits>
#include <utility>

#include "plinth/LargePages.h"

// A vector of plain values for the working tables of an algorithm that is run on ten items as well as on ten million.
// The first `k_Few` lie in the table itself, so a small run allocates nothing, and a huge one gets large pages. Unlike
// with a vector, pointers to the items are invalid once the table has been moved.
template <class T, std::size_t k_Few = 32>
class ScratchTable {
public:
    ScratchTable() noexcept {}
    explicit ScratchTable(std::size_t count, const T& value = T()) { assign(count, value); }
    ScratchTable(const ScratchTable& other) { *this = other; }
    ScratchTable(ScratchTable&& other) noexcept { *this = std::move(other); }
    ~ScratchTable() { Free(); }

    ScratchTable& operator=(const ScratchTable& other) {
        if (this == &other) return *this;
        clear();
        reserve(other.size());
        m_End = std::uninitialized_copy(other.begin(), other.end(), m_Begin);
        return *this;
    }
    ScratchTable& operator=(ScratchTable&& other) noexcept {  // leaves the other empty
        if (this == &other) return *this;
        Release();
        if (other.IsOnHeap())
            std::tie(m_Begin, m_End, m_Limit) = std::tie(other.m_Begin, other.m_End, other.m_Limit);
        else
            m_End = std::uninitialized_copy(other.begin(), other.end(), m_Begin);
        other.UseOwnRoom();
        return *this;
    }

    T* begin() { return m_Begin; }
    T* end() { return m_End; }
    const T* begin() const { return m_Begin; }
    const T* end() const { return m_End; }
    std::size_t size() const { return std::size_t(m_End - m_Begin); }
    bool empty() const { return m_End == m_Begin; }
    T& operator[](std::size_t i) { return m_Begin[i]; }
    const T& operator[](std::size_t i) const { return m_Begin[i]; }
    T& back() { return m_End[-1]; }
    const T& back() const { return m_End[-1]; }

    void reserve(std::size_t count) {
        if (count > std::size_t(m_Limit - m_Begin)) MoveToHeap(count);
    }
    void push_back(T value) { emplace_back(value); }
    // Makes T{parts...} where it is to stand. Making it first and copying it would be slow: the processor waits when it
    // reads in one piece what was just written in parts.
    T& emplace_back(auto... parts) {
        if (m_End == m_Limit) [[unlikely]]
            MoveToHeap(2 * size());
        return *::new (static_cast<void*>(m_End++)) T{parts...};
    }
    void assign(std::size_t count, T value) {
        clear();
        reserve(count);
        m_End = std::uninitialized_fill_n(m_Begin, count, value);
    }
    void Truncate(std::size_t count) { m_End = m_Begin + count; }  // `count` is at most the size
    template <class F>
    void EraseIf(F isUnwanted) {
        m_End = std::remove_if(m_Begin, m_End, isUnwanted);
    }
    void clear() { Truncate(0); }
    void Release() {  // clears the table and frees its memory
        Free();
        UseOwnRoom();
    }

private:
    T* GetOwnRoom() { return reinterpret_cast<T*>(m_Room); }
    bool IsOnHeap() const { return static_cast<const void*>(m_Begin) != m_Room; }
    void UseOwnRoom() {
        m_Begin = m_End = GetOwnRoom();
        m_Limit = m_Begin + k_Few;
    }
    void Free() {
        static_assert(std::is_trivially_copy_constructible_v<T> && std::is_trivially_destructible_v<T>);
        if (IsOnHeap()) std::allocator<T>().deallocate(m_Begin, std::size_t(m_Limit - m_Begin));
    }
    [[gnu::noinline]] void MoveToHeap(std::size_t capacity) {
        T* const room = std::allocator<T>().allocate(capacity);
        memory::PreferLargePagesIfHuge(room, capacity * sizeof(T));
        m_End = std::uninitialized_copy(m_Begin, m_End, room);
        Free();
        m_Begin = room;
        m_Limit = room + capacity;
    }

    T* m_Begin = GetOwnRoom();
    T* m_End = m_Begin;
    T* m_Limit = m_Begin + k_Few;
    alignas(T) std::byte m_Room[k_Few * sizeof(T)];
};
