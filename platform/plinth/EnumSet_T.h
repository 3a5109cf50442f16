#pragma once

#include <cstdint>
#include <initializer_list>

namespace base {
template <class E, int N>
class EnumSet_T {  // one 32-bit word; enumerators from N up are left out
public:
    constexpr EnumSet_T(std::initializer_list<E> members) {
        for (E member : members)
            if (int(member) >= 0 && int(member) < N) m_Members |= std::uint32_t(1) << int(member);
    }
    constexpr bool Contains(E member) const {
        return int(member) >= 0 && int(member) < N && (m_Members >> int(member) & 1);
    }
    constexpr bool operator==(const EnumSet_T&) const = default;

private:
    static_assert(N <= 32);
    std::uint32_t m_Members = 0;
};
}  // namespace base
