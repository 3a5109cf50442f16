#pragma once

#include <optional>

#include "math/geometry/Unit.h"
#include "plinth/Pos3D.h"
#include "plinth/Value.h"

namespace geom {

using Pos3D = CPos3D_T<double>;

struct VPos3D {  // a position in space whose coordinates may be expressions
    Value X, Y, Z;

    VPos3D() = default;  // zeros without a unit
    // In the default length unit. `snap` rounds to multiples of 1e-12, which removes the noise of computations.
    VPos3D(const Pos3D& position, bool snap);

    Pos3D GetPosition() const { return {X.GetValue(), Y.GetValue(), Z.GetValue()}; }

    // Stored as the values "X", "Y" and "Z" of a function block. The result is always k_ItemRead; a coordinate that is
    // missing or bad stays as it was.
    io::ReadError DoDataExchange(io::CBlock& func, bool read);
    io::ReadError Read(io::CBlock& func) { return DoDataExchange(func, true); }
    bool Write(io::CBlock& func) const;
    // The same in the function block of that name. When there is none to read, the result is k_ItemMissing and nothing
    // changes.
    io::ReadError ExchangeInBlock(io::CBlock& parent, bool read, std::wstring_view key);
};

// Where two infinite lines, each through two points, come closest. Parallel lines have no result.
struct ClosestPoints3D {
    Pos3D first, second;
};
std::optional<ClosestPoints3D> GetDistanceSegment3D_G(Pos3D p1, Pos3D p2, Pos3D p3, Pos3D p4);

// Where the line through p1 and p2 meets the plane. If the angle between them is one degree or less, this is reported,
// and there is no result.
std::optional<Pos3D> IntersectLinePlane_G(Pos3D p1, Pos3D p2, Pos3D on_plane, Pos3D normal);

// The distance from p to the line through a and b. Points closer than the tolerance count as one.
double GetPointLineDistance3D_G(Pos3D p, Pos3D a, Pos3D b, double tolerance);

Pos3D ProjectPointOnPlane3D_G(Pos3D p, Pos3D on_plane, Pos3D normal);

}  // namespace geom
