/*
 * Holds a 3D position as three values with units, exchanges it with data blocks, and solves
 * distance, intersection and projection tasks on plain positions. Reading and writing share
 * `DoDataExchange`, whose `read` flag sets the direction. Lines given by two points are taken as
 * unbounded.
 */
#include "math/geometry/VPos3D.h"

#include <algorithm>

#include "math/geometry/Angle.h"
#include "plinth/Exchange.h"
#include "plinth/Units.h"

namespace geom {
namespace {

constexpr AssertSource Assert{"lib/math/geometry/source/VPos3D"};

double GetLength_F(const Pos3D& v) { return std::sqrt(v.GetScalarProductWith(v)); }
// The vector must not be null, since its length is the divisor.
Pos3D GetUnit_F(const Pos3D& v) { return v / GetLength_F(v); }

Value MakeCoordinate_F(double si, bool snap) {
    if (snap) si = Unit(si).SnapToGrid(1e-12).ToDouble() + 0.0;  // no negative zero
    return Value(si, Units::GetDefaultUnits(Units::kLength));
}

}  // namespace

VPos3D::VPos3D(const Pos3D& position, bool snap)
    : X(MakeCoordinate_F(position.x, snap)),
      Y(MakeCoordinate_F(position.y, snap)),
      Z(MakeCoordinate_F(position.z, snap)) {}

io::ReadError VPos3D::DoDataExchange(io::CBlock& func, bool read) {
    io::DoDataExchange(func, read, L"X", X);
    io::DoDataExchange(func, read, L"Y", Y);
    io::DoDataExchange(func, read, L"Z", Z);
    return io::kReadOk;
}

bool VPos3D::Write(io::CBlock& func) const {
    // `DoDataExchange` can also read into the members and so is not const; the copy lets this
    // const method use it.
    VPos3D(*this).DoDataExchange(func, false);
    return true;
}

io::ReadError VPos3D::ExchangeInBlock(io::CBlock& parent, bool read, std::wstring_view key) {
    io::CBlock* func = io::ExchangeFunc(parent, read, key);
    return func ? DoDataExchange(*func, read) : io::kReadMissing;
}

std::optional<ClosestPoints3D> GetDistanceSegment3D_G(Pos3D p1, Pos3D p2, Pos3D p3, Pos3D p4) {
    const Pos3D u = GetUnit_F(p2 - p1), v = GetUnit_F(p4 - p3), w = p1 - p3;
    const double a = u.GetScalarProductWith(u), b = u.GetScalarProductWith(v), c = v.GetScalarProductWith(v);
    const double d = u.GetScalarProductWith(w), e = v.GetScalarProductWith(w);
    const double det = c * a - b * b;
    // With unit vectors `det` is the squared sine of the angle between the lines. Nearly parallel
    // lines have no single closest pair and give no result.
    if (std::abs(det) < 1e-9) return {};
    return ClosestPoints3D{p1 + u * ((e * b - d * c) / det), p3 + v * ((e * a - d * b) / det)};
}

std::optional<Pos3D> IntersectLinePlane_G(Pos3D p1, Pos3D p2, Pos3D on_plane, Pos3D normal) {
    const Pos3D n = GetUnit_F(normal), u = GetUnit_F(p2 - p1);
    const double height = n.GetScalarProductWith(on_plane - p1), rise = n.GetScalarProductWith(u);
    // `rise` is the sine of the angle between the line and the plane, so lines within one degree
    // of the plane are refused.
    const double least = TrigSin_G(Angle(k_Degrees, 1).ToDouble());
    if (!Assert(std::abs(rise) > least, "Line/plane is parallel.")) return {};
    // With a height of 6 and a rise of 0.5 the point lies 12 along the line from `p1`.
    return p1 + u * (height / rise);
}

double GetPointLineDistance3D_G(Pos3D p, Pos3D a, Pos3D b, double tolerance) {
    const double length = GetLength_F(b - a), toA = GetLength_F(p - a), toB = GetLength_F(p - b);
    // Points this close give no reliable direction, so the distance to the nearer one stands in.
    if (length < tolerance) return std::min(toA, toB);
    if (toA < tolerance) return toA;
    if (toB < tolerance) return toB;
    // The cross product is twice the area of the triangle, and dividing by the base gives its
    // height. For `a` (0, 0, 0), `b` (4, 0, 0) and `p` (1, 3, 0) that is 12 / 4 = 3.
    return GetLength_F((p - a) ^ (p - b)) / length;
}

Pos3D ProjectPointOnPlane3D_G(Pos3D p, Pos3D on_plane, Pos3D normal) {
    const Pos3D n = GetUnit_F(normal);
    return p - n * (p - on_plane).GetScalarProductWith(n);
}

}  // namespace geom
