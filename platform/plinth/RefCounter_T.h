#pragma once

#include <utility>

#include "plinth/Report.h"

// A handle on an object. Copies of the handle share the object, and the last one destroys it. The count isn't atomic,
// so all handles on one object must stay in one thread. T may be incomplete where a handle is only declared.
template <class T>
class RefCounter_T {
public:
    RefCounter_T() = default;  // null
    explicit RefCounter_T(T object) : m_Shared(new Shared{std::move(object), 1}) {}
    RefCounter_T(const RefCounter_T& other) : m_Shared(other.m_Shared) {
        if (m_Shared) ++m_Shared->count;
    }
    RefCounter_T(RefCounter_T&& other) noexcept : m_Shared(std::exchange(other.m_Shared, nullptr)) {}
    RefCounter_T& operator=(RefCounter_T other) noexcept {
        std::swap(m_Shared, other.m_Shared);
        return *this;
    }
    ~RefCounter_T() {
        if (m_Shared && --m_Shared->count == 0) delete m_Shared;
    }

    bool IsNull() const { return !m_Shared; }
    bool IsUniqueOwner() const { return !m_Shared || m_Shared->count == 1; }  // true for null

    // Gives this handle an object of its own, by a copy if others share it. Call this before you change the object.
    void MakeUnique() {
        if (!IsUniqueOwner()) *this = RefCounter_T(m_Shared->object);
    }

    // The object. Asserts that there is one; a null handle gives a null pointer.
    T* operator->() const {
        Assert(m_Shared, "m_DataPtr");
        return m_Shared ? &m_Shared->object : nullptr;
    }
    T& operator*() const { return *operator->(); }

private:
    static constexpr AssertSource Assert{"lib/plinth/plinthutil/RefCounter_T"};

    struct Shared {
        T object;
        int count;
    };
    Shared* m_Shared = nullptr;
};
