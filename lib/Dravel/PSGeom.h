#pragma once

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Transformation.h"
#include "plinth/Block.h"

enum PSGeomShape : int {  // each with its sizes, in their order
    k_PSNoGeomShape,
    k_PSCircleGeomShape,     // diameter
    k_PSSquareGeomShape,     // size
    k_PSRectangleGeomShape,  // x, y
    k_PSOvalGeomShape,       // x, y, corner radius: a rectangle with round corners
    k_PSBulletGeomShape,     // x, y, corner radius: only the corners on the right are round
    k_PSNSidedGeomShape,     // diameter, number of sides: regular, with its corners on a circle
    k_PSPolygonGeomShape,    // none, but an outline
    // Thermal reliefs: copper within a cleared ring, which four spokes cross. Inner size, channel (the width of the
    // spokes), gap (that of the ring).
    k_PSRound45GeomShape,
    k_PSRound90GeomShape,
    k_PSSquare45GeomShape,
    k_PSSquare90GeomShape,
    k_PSUnknownGeomShape
};

// The shape of one pad of a padstack, or of its hole. Up to three sizes describe it, or an outline when it is a free
// polygon. It is turned about its own origin and then moved to its place within the padstack. All these quantities may
// be expressions.
class PSGeom {
public:
    PSGeom();  // no shape

    int GetShape() const { return mShape; }
    void SetShape(int shape);  // keeps the sizes that the new shape has as well; further ones are 0
    bool HasAShape() const;

    static AString GetShapeDisplayName(int shape);
    static int ShapeFromKeyword(const AString& name);  // from a display name in any case; else k_PSUnknownGeomShape
    // A name made of shape and sizes, as "Circle0.001": equal shapes share it, but all thermal reliefs have one name.
    AString GetName(bool squareAsRectangle) const;

    // Sizes are counted from 0. An index beyond them is reported, and changes nothing.
    int GetSizeCount() const;
    AString GetNthSizeName(int index) const;  // for people, as "Diameter:"
    bool GetNthSizeValue(int index, Value& size) const;
    bool SetNthSizeValue(int index, const Value& size);

    // The outline of a free polygon, in the shape's own coordinates. Other shapes refuse one.
    geom::CFastPolygon GetPolygon() const { return mPolygon; }
    bool SetPolygon(const geom::CFastPolygon& polygon);

    const Value& GetRotation() const { return mRotation; }
    void SetRotation(const Value& rotation) { mRotation = rotation; }
    void SetRotation(geom::Angle rotation);  // shown in degrees
    geom::Angle GetAngle() const { return geom::Angle(mRotation.GetValue()); }
    const Value& GetX() const { return mX; }
    const Value& GetY() const { return mY; }
    void SetX(const Value& x) { mX = x; }
    void SetY(const Value& y) { mY = y; }
    geom::Point GetOffset() const { return {mX.GetValue(), mY.GetValue()}; }
    void SetOffset(const geom::Point& offset, int unit);  // in metres, shown in this unit
    geom::Transformation GetTransformation() const;       // from the shape's coordinates to those of the padstack

    // Who hears of changes in the quantities, but not in the outline; not owned, and may be null.
    void SetOwner(IReceiver* owner);
    bool IsParameterized() const;  // whether anything is an expression

    // Geometry, in present numbers and the coordinates of the padstack.

    // Appends the outline, moved on by `placement`, and answers how many polygons that are. A thermal relief gives its
    // four gaps, clockwise, or none when the spokes leave no gap. A corner radius is cut down to what fits, and a
    // number of sides that makes no polygon counts as 8.
    int GetFastPolygons(const geom::Transformation& placement, std::vector<geom::CFastPolygon>& polygons) const;
    static constexpr int k_MostSides = 10000;  // more count as so many

    // Holds the outline, and the box that the sizes give, turned and moved: so it is not tight for a turned circle. No
    // shape is a point.
    geom::Box GetBBox() const;
    bool IsDegenerate() const;  // that box is empty or a point
    // The size of a circle, square or regular polygon; of others the diagonal of the box round their turned sizes.
    Value GetExtent() const;
    // Half the difference of the first sizes; with a free polygon, of the diagonals of the boxes before they are
    // turned.
    double GetRingWidth(const PSGeom& outer) const;
    bool IsSameNthSize(const PSGeom& other, int index) const;  // also when neither has that size

    // What these change is a plain number afterwards; a number of sides stays. Growing adds twice the distance to every
    // length, also to corner radius, channel and gap; a free polygon gets round corners, and must not shrink.
    PSGeom GetExpanded(double by) const;
    PSGeom GetScaled(double factor) const;  // about its own origin, which stays in place
    void MirrorAboutY();                    // about the y axis of the padstack

    // Stored and script forms, described in FORMAT.md.

    // The items of a function block. The result is the last that wasn't kReadOk; what is missing stays as it was.
    io::ReadError DoDataExchange(io::CBlock& func, bool read, io::TExcRq required = io::kOptional);
    io::ReadError ExchangeInBlock(io::CBlock& parent, bool read, std::wstring_view key,
                                  io::TExcRq required = io::kOptional);  // kReadMissing: no such function block
    // Whether it is a free polygon whose stored outline could not all be read.
    bool HasLostOutline() const { return mHasLostOutline; }

    // Append the shape as one call, bare or within a function block of that name. False for an unknown shape.
    bool WriteScript(bool squareAsRectangle, io::CBlock& func) const;
    bool WriteScriptFunc(const AString& name, bool squareAsRectangle, io::CBlock& target) const;

private:
    double GetSize(size_t index) const { return index < mSizeInfo.size() ? mSizeInfo[index].GetValue() : 0; }
    int GetSideCount() const;
    std::span<Value> GetLengths();   // the sizes but for a number of sides
    geom::Box GetOwnBox() const;     // that the sizes give
    geom::Box GetPlacedBox() const;  // round that one, turned and moved
    io::ReadError ExchangeOutline(io::CBlock& func, bool read, io::TExcRq required);

    int mShape = k_PSNoGeomShape;
    bool mHasLostOutline = false;
    std::vector<Value> mSizeInfo;  // as many as the shape has, unless it was read from a damaged record
    geom::CFastPolygon mPolygon;
    Value mRotation, mX, mY;
};
