#pragma once

#include <cstdint>

namespace tov {
class RefCount {  // counted by the host that receives the object
public:
    virtual ~RefCount() = default;

protected:
    std::int32_t m_RefCount = 0;
};
}  // namespace tov

namespace tovkern {
template <class T>
class IIterator : public tov::RefCount {
public:
    virtual T* Next() = 0;                    // null at the end
    virtual T* Current() { return nullptr; }  // without moving
    virtual IIterator* Clone() const = 0;     // a new one at the same position; the caller owns it
};
}  // namespace tovkern
