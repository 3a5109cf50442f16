/*
 * Hands out memory for small things from large pieces and recycles it. Small sizes are rounded up
 * to multiples of k_Alignment; each multiple has its own list of freed places, and only when that
 * is empty is room cut from the current piece. Anything else goes to the heap. Size and alignment
 * must be the same at allocation and release, as they choose the way back. Pieces are freed only
 * with the pool.
 */
#include "plinth/Pool.h"

#include <algorithm>
#include <new>
#include <utility>

#include "plinth/LargePages.h"

// The address sanitizer is told which room is in use, so that it sees faults in a pool as it does on the heap.
#if __has_include(<sanitizer/asan_interface.h>)
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(begin, size) void()
#define ASAN_UNPOISON_MEMORY_REGION(begin, size) void()
#endif

namespace {

constexpr std::size_t k_LargestPiece = 32 << 20;

// Size 0 counts as one word, so that `words - 1` stays a valid index.
constexpr std::size_t CountWords(std::size_t size) { return size ? (size - 1) / Pool::k_Alignment + 1 : 1; }

void* TakeFromHeap(std::size_t size) {
    void* taken = ::operator new(size);
    memory::PreferLargePages(taken, size);
    return taken;
}

}  // namespace

Pool::~Pool() {
    while (m_Pieces) ::operator delete(std::exchange(m_Pieces, m_Pieces->next));
}

void Pool::AddPiece() {
    const std::size_t size = std::min(2 * m_PieceSize, k_LargestPiece);
    m_Pieces = new (TakeFromHeap(size)) Link{m_Pieces};
    m_PieceSize = size;
    m_Next = reinterpret_cast<std::byte*>(m_Pieces + 1);
    m_Left = size - sizeof(Link);
    ASAN_POISON_MEMORY_REGION(m_Next, m_Left);
}

void* Pool::TakeSmall(std::size_t size) {
    const std::size_t words = CountWords(size), rounded = words * k_Alignment;
    if (Link*& free = m_Free[words - 1]) {
        // The link lies in the freed place itself, so that place must be opened before `next` is
        // read.
        ASAN_UNPOISON_MEMORY_REGION(free, rounded);
        return std::exchange(free, free->next);
    }
    if (rounded > m_Left) AddPiece();
    ASAN_UNPOISON_MEMORY_REGION(m_Next, rounded);
    m_Left -= rounded;
    return std::exchange(m_Next, m_Next + rounded);
}

void* Pool::do_allocate(std::size_t size, std::size_t alignment) {
    if (IsSmall(size, alignment)) return TakeSmall(size);
    if (alignment > __STDCPP_DEFAULT_NEW_ALIGNMENT__) return ::operator new(size, std::align_val_t(alignment));
    return TakeFromHeap(size);
}

void Pool::do_deallocate(void* thing, std::size_t size, std::size_t alignment) {
    if (IsSmall(size, alignment)) {
        Link*& free = m_Free[CountWords(size) - 1];
        // The link must be written before the place is closed below. The last place freed is the
        // first to be reused.
        free = new (thing) Link{free};
        ASAN_POISON_MEMORY_REGION(thing, size);
    } else if (alignment > __STDCPP_DEFAULT_NEW_ALIGNMENT__) {
        ::operator delete(thing, std::align_val_t(alignment));
    } else {
        ::operator delete(thing);
    }
}
