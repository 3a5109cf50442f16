#pragma once

#include <algorithm>
#include <memory_resource>
#include <string_view>

namespace refhost {

// A text that takes no more room than it needs, because the objects of a layout can hold millions of texts. It lies in
// the memory resource that it was made with; a copy lies on the heap.
class TightText {
public:
    explicit TightText(std::pmr::memory_resource* memory = std::pmr::new_delete_resource()) : m_Memory(memory) {}
    TightText(const TightText& other) : TightText() { Assign(other.Get()); }
    TightText& operator=(const TightText&) = delete;
    ~TightText() { Release(); }

    std::string_view Get() const { return {m_Begin, m_Size}; }
    void Assign(std::string_view text) { Replace(0, m_Size, {text}); }

    // Replaces the characters from `begin` up to, but not including, `end` by the parts.
    void Replace(size_t begin, size_t end, std::initializer_list<std::string_view> parts) {
        size_t size = m_Size - (end - begin);
        for (const std::string_view part : parts) size += part.size();
        char* const room = size ? static_cast<char*>(m_Memory->allocate(size, 1)) : nullptr;
        char* next = std::copy_n(m_Begin, begin, room);
        for (const std::string_view part : parts) next = std::ranges::copy(part, next).out;
        std::copy(m_Begin + end, m_Begin + m_Size, next);
        Release();
        m_Begin = room;
        m_Size = size;
    }

private:
    void Release() {
        if (m_Begin) m_Memory->deallocate(m_Begin, m_Size, 1);
    }

    std::pmr::memory_resource* m_Memory;
    char* m_Begin = nullptr;
    size_t m_Size = 0;
};

}  // namespace refhost
