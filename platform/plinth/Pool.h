#pragma once

#include <array>
#include <cstddef>
#include <memory_resource>

// Memory for millions of small things that have one owner. They lie side by side in large pieces, without a byte
// between them; what is given back serves the next thing of its size, and the pieces go when the pool ends. Larger
// things pass through to the heap, so everything but the small ones must be given back.
//
// In a new process the first touch of a page costs more than the work done in it. So the system is asked to map large
// pieces, and large things, in large pages. Giving back and ending allocate nothing. One thread uses a pool.
class Pool final : public std::pmr::memory_resource {
public:
    static constexpr std::size_t k_Alignment = 8;  // of small things; who needs more counts as large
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
    struct Link {  // what a free place and a piece begin with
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
    Link* m_Pieces = nullptr;                                  // the last one
    std::size_t m_PieceSize = k_LargestSmall;                  // of that one; it doubles, since most pools stay small
    std::byte* m_Next = nullptr;
    std::size_t m_Left = 0;
};
