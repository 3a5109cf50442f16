#pragma once

#include "plinth/Report.h"

template <class T>
class RefCounter_T {  // shared on copy; a plain count beside the object
public:
    RefCounter_T() = default;  // null
    explicit RefCounter_T(T object);
    bool IsNull() const;
    bool IsUniqueOwner() const;
    void MakeUnique();  // copy on write
    T* operator->() const;
    T& operator*() const;  // assert "m_DataPtr"
};
