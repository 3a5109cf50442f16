#include "plinth/Pool.h"

#include <algorithm>
#include <new>
#include <utility>

#include "system/System.h"

namespace {

constexpr std::size_t k_LargestPiece = 32 << 20;

void* TakeFromHeap(std::size_t size) {
    void* taken = ::operator new(size);
    memory::system::PreferLargePages(taken, size);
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
}

void* Pool::do_allocate(std::size_t size, std::size_t alignment) {
    if (IsSmall(size, alignment)) return TakeSmall(size);
    if (alignment > __STDCPP_DEFAULT_NEW_ALIGNMENT__) return ::operator new(size, std::align_val_t(alignment));
    return TakeFromHeap(size);
}

void Pool::do_deallocate(void* thing, std::size_t size, std::size_t alignment) {
    if (IsSmall(size, alignment)) {
        Link*& free = m_Free[CountWords(size) - 1];
        free = new (thing) Link{free};
    } else if (alignment > __STDCPP_DEFAULT_NEW_ALIGNMENT__) {
        ::operator delete(thing, std::align_val_t(alignment));
    } else {
        ::operator delete(thing);
    }
}
