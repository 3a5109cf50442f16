#pragma once

#include "math/geometry/Forward.h"

namespace geom {

// A value that may be missing. Without success `m_Value` is usually the default value; for an edit it is the unchanged
// input.
template <class T>
struct SuccessValue_T {
    bool m_Success = false;
    T m_Value{};
};

}  // namespace geom
