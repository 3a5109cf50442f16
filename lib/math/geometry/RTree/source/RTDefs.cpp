/*
 * Answers the exact queries for entries that don't override them: the call is reported, and the
 * search goes on with no hit, an infinite distance or a default segment.
 */
#include "math/geometry/RTree/RTDefs.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/RTree/RTDefs"};

// The default argument is evaluated at the call, so the report carries the line of the method
// concerned.
static bool ReportMissing_F(int line = __builtin_LINE()) {
    return Assert(false, "!\"Method needs to be overridden in the derived class\"", line);
}

bool IRTGeometry::IntersectsWith(const IRTGeometry&, Unit) const { return ReportMissing_F(); }
bool IRTGeometry::IntersectsWith(const Box&, Unit) const { return ReportMissing_F(); }

Unit IRTGeometry::GetDistance(const Box&) const {
    ReportMissing_F();
    return k_InfiniteUnit;
}

DistanceSegment IRTGeometry::GetDistanceSegment(const IRTGeometry&) const {
    ReportMissing_F();
    return DistanceSegment();
}

uint32_t IRTGeometry::GetId() const { return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(this)); }

void IRTGeometry::Dump(AString& text) const { text += AString::Format(L"\tGEOM:%8.8x", GetId()); }

}  // namespace geom
