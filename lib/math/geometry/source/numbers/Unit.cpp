/*
 * Asserts that two kinds of scalar stay within their own magnitude limits.
 */
#include "math/geometry/Unit.h"

#include <cfloat>

namespace geom {

template <>
void Scalar<Unit>::CheckMagnitude() const {
    static constexpr AssertSource Assert{"lib/math/geometry/source/Unit"};
    // The division comes first to keep the limit finite, as `DBL_MAX * 1001` would overflow.
    Assert(std::abs(m_Value) <= DBL_MAX / 1000000 * 1001, "base::GetAbsOf_T (*this) <= DBL_MAX / 1000000 * 1001");
}

template <>
void Scalar<Area>::CheckMagnitude() const {
    static constexpr AssertSource Assert{"lib/math/geometry/source/Area"};
    Assert(GetAbs() <= k_InfiniteArea, "GetAbs() <= k_InfiniteArea");
}

}  // namespace geom
