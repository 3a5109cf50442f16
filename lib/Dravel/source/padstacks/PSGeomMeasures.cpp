// How large a shape is, and the shapes that are derived from it.

#include <numbers>

#include "Dravel/PSGeom.h"
#include "math/geometry/2dgraphics/FastPolygonFunctors.h"
#include "math/geometry/Line.h"
#include "math/geometry/PolygonWithHoles.h"

using namespace geom;
using std::numbers::pi;

namespace {

constexpr AssertSource Assert{"lib/Dravel/source/PSGeom"};
constexpr Point k_Origin;

bool IsKnownShape_F(int shape) { return shape >= 0 && shape < k_PSUnknownGeomShape; }

double GetDiagonal_F(const Box& box) { return box.IsEmpty() ? 0 : box.GetDiagonal(1).GetLength().ToDouble(); }

CFastPolygon GetGrown_F(const CFastPolygon& poly, double by) {
    Assert(!poly.HasHoles(), "!poly.HasHoles()");
    if (Point point; poly.GetBox().IsPoint(0, &point)) return {point, std::max(by, 0.0), Sense::kCounterClockwise};
    PolygonWithHoles region;
    if (poly.IsEmpty() || !Assert(ToPolygonWithHoles_G(poly, region), "poly.IsClosed()")) return poly;
    const PolygonWithHoles grown = region.GetPolygon().GetExpanded(by, k_NullUnit, /*remove_self_intersections=*/true,
                                                                   /*without_holes=*/false, k_RoundJoint, 0);
    return ToFastPolygon_G(grown, Sense::kCounterClockwise);
}

}  // namespace

Box PSGeom::GetOwnBox() const {
    switch (mShape) {
        case k_PSCircleGeomShape:
        case k_PSSquareGeomShape:
        case k_PSNSidedGeomShape: return Box(k_Origin, GetSize(0));
        case k_PSRectangleGeomShape:
        case k_PSOvalGeomShape:
        case k_PSBulletGeomShape: return Box(k_Origin, GetSize(0), GetSize(1));
        case k_PSPolygonGeomShape: return mPolygon.ToFlat().GetBox();
        case k_PSRound45GeomShape:
        case k_PSRound90GeomShape:
        case k_PSSquare45GeomShape:
        case k_PSSquare90GeomShape: return Box(k_Origin, GetSize(0) + 2 * GetSize(2));
    }
    Assert(mShape == k_PSNoGeomShape, "false");
    return Box(k_Origin, k_Origin);
}

Box PSGeom::GetPlacedBox() const {
    const Box box = GetOwnBox();
    return box.IsEmpty() ? box : box.GetTransformed(GetTransformation());
}

Box PSGeom::GetBBox() const {
    Box box = GetPlacedBox();
    // This thermal relief is a square that stands on a corner, so its gaps may reach beyond the box made from its
    // sizes.
    if (mShape == k_PSSquare90GeomShape) {
        std::vector<CFastPolygon> gaps;
        GetFastPolygons({}, gaps);
        for (const CFastPolygon& gap : gaps) box |= gap.GetBox();
    }
    return box;
}

bool PSGeom::IsDegenerate() const {
    const Box box = GetBBox();
    return box.IsEmpty() || box.IsPoint(0);
}

Value PSGeom::GetExtent() const {
    Value extent(Units::kDefaultLength);
    if (!Assert(IsKnownShape_F(mShape), "!\"new type?\"") || mShape == k_PSNoGeomShape) return extent;
    if (mShape == k_PSCircleGeomShape || mShape == k_PSSquareGeomShape || mShape == k_PSNSidedGeomShape)
        GetNthSizeValue(0, extent);
    else
        extent = GetDiagonal_F(GetPlacedBox());
    return extent;
}

double PSGeom::GetRingWidth(const PSGeom& outer) const {
    if (!HasAShape() || !outer.HasAShape()) return 0;
    if (GetSizeCount() == 0 || outer.GetSizeCount() == 0)
        return (GetDiagonal_F(outer.GetOwnBox()) - GetDiagonal_F(GetOwnBox())) / 2;
    return (outer.GetSize(0) - GetSize(0)) / 2;
}

bool PSGeom::IsSameNthSize(const PSGeom& other, int index) const {
    const auto has = [index](const PSGeom& shape) { return index >= 0 && index < std::ssize(shape.mSizeInfo); };
    if (!has(*this) || !has(other)) return has(*this) == has(other);
    return mSizeInfo[size_t(index)] == other.mSizeInfo[size_t(index)];
}

std::span<Value> PSGeom::GetLengths() {
    const std::span<Value> sizes = mSizeInfo;
    return mShape == k_PSNSidedGeomShape && !sizes.empty() ? sizes.first(1) : sizes;
}

PSGeom PSGeom::GetExpanded(double by) const {
    PSGeom grown = *this;
    if (by == 0) return grown;
    if (mShape == k_PSPolygonGeomShape) grown.mPolygon = GetGrown_F(mPolygon.ToFlat(), by);
    for (Value& length : grown.GetLengths()) length = length.GetValue() + 2 * by;
    return grown;
}

PSGeom PSGeom::GetScaled(double factor) const {
    PSGeom scaled = *this;
    if (factor == 1) return scaled;
    if (mShape == k_PSPolygonGeomShape && !mPolygon.IsNull())
        scaled.mPolygon.ApplyFunctor(CFastPolygonTransform(Transformation(factor, k_Origin)));
    for (Value& length : scaled.GetLengths()) length = length.GetValue() * factor;
    return scaled;
}

void PSGeom::MirrorAboutY() {
    if (!Assert(IsKnownShape_F(mShape), "false") || mShape == k_PSNoGeomShape) return;
    mX = 0 - mX.GetValue();  // never -0
    if (mShape == k_PSCircleGeomShape) return;

    const bool isTurned = !mRotation.IsPlainNumber() || mRotation.GetValue() != 0;
    if (mShape == k_PSPolygonGeomShape) {
        if (isTurned) mRotation = 2 * pi - mRotation.GetValue();
        if (!mPolygon.IsNull()) mPolygon.ApplyFunctor(CFastPolygonTransform(Line(k_Origin, Point(0, 1))));
        return;
    }
    // All other shapes are symmetric about their own x axis, so a turn can mirror them. Most are symmetric about their
    // own y axis, too. Those look the same when mirrored, unless they are turned already.
    const bool isLopsided = mShape == k_PSBulletGeomShape || (mShape == k_PSNSidedGeomShape && GetSideCount() % 2);
    if (isTurned || isLopsided) mRotation = pi - mRotation.GetValue();
}
