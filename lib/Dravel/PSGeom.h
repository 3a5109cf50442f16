#pragma once

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Transformation.h"

enum PSGeomShape : int {
    k_PSNoGeomShape,
    k_PSCircleGeomShape,
    k_PSSquareGeomShape,
    k_PSRectangleGeomShape,
    k_PSOvalGeomShape,    // a rectangle with round corners
    k_PSBulletGeomShape,  // only the corners on the right are round
    k_PSNSidedGeomShape,  // regular, with its corners on a circle
    k_PSPolygonGeomShape,
    // Thermal reliefs: copper within a cleared ring, which four spokes cross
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

    // The items of a function block, described in FORMAT.md. The result is the last that wasn't 0; what is missing
    // stays as it was.
    io::ReadError DoDataExchange(io::CBlock& func, bool read);
    io::ReadError ExchangeInBlock(io::CBlock& parent, bool read, std::wstring_view key);  // 2: no such function block

    static void Fields(auto& f);  // see plinth/Fields.h

private:
    int mShape = k_PSNoGeomShape;
    std::vector<Value> mSizeInfo;  // as many as the shape has, unless it was read from a damaged record
    geom::CFastPolygon mPolygon;
    Value mRotation, mX, mY;
};
