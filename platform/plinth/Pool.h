#pragma once

#include <array>
#include <cstddef>
#include <memory_resource>

// Memory for millions of small things that have one owner. They lie side by side in large pieces, without a byte
// between them. Room that is given back is used for the next thing of its size, and the pieces are freed with the pool.
// Larger things come from the heap, so these must be given back.
//
// In a new process the first touch of a page costs more than the work done in it. So the system is asked to map large
// pieces, and large things, in large pages. Giving room back allocates nothing, and neither does the end of the pool. A
// pool must stay in one thread.
class Pool final : public std::pmr::memory_resource {
public:
    static constexpr std::size_t k_Alignment = 8;  // of small things; one that needs more counts as large
    static constexpr std::size_t k_LargestSmall = 2048;

    Pool() = default;
    Pool(const Pool&) = delete;
    Pool& operator=(const Pool&) = delete;
    ~Pool() override;

    // Room for a T, which need not be given back.
    template <class T>
    void* GetRoomFor() {
        static_assert(IsSmall(sizeof(T), alignof(T)));
        return TakeSmall(sizeof(T));
    }

private:
    struct Link {  // stands at the start of each free place and of each piece
        Link* next;
    };

    static constexpr bool IsSmall(std::size_t size, std::size_t alignment) {
        return size <= k_LargestSmall && alignment <= k_Alignment;
    }
    void* TakeSmall(std::size_t size);
    void AddPiece();

    void* do_allocate(std::size_t size, std::size_t alignment) override;
    void do_deallocate(void* thing, std::size_t size, std::size_t alignment) override;
    bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }

    std::array<Link*, k_LargestSmall / k_Alignment> m_Free{};  // by size
    Link* m_Pieces = nullptr;                                  // the newest one
    std::size_t m_PieceSize = k_LargestSmall;  // of the newest one; it doubles, since most pools stay small
    std::byte* m_Next = nullptr;
    std::size_t m_Left = 0;
};
