#pragma once

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Transformation.h"
#include "plinth/Block.h"

enum PSGeomShape : int {  // the comments list the sizes of each shape, in their order
    k_PSNoGeomShape,
    k_PSCircleGeomShape,     // diameter
    k_PSSquareGeomShape,     // size
    k_PSRectangleGeomShape,  // x, y
    k_PSOvalGeomShape,       // x, y, corner radius: a rectangle with round corners
    k_PSBulletGeomShape,     // x, y, corner radius: only the corners on the right are round
    k_PSNSidedGeomShape,     // diameter, number of sides: regular, with its corners on a circle
    k_PSPolygonGeomShape,    // no sizes, but an outline
    // Thermal reliefs: copper within a cleared ring, which four spokes cross. Their sizes are the inner size, the
    // channel (the width of the spokes) and the gap (the width of the ring).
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
    // Keeps as many of the first sizes as the new shape has. Further sizes are 0.
    void SetShape(int shape);
    bool HasAShape() const;

    static AString GetShapeDisplayName(int shape);
    // Takes a display name in any case. Gives k_PSUnknownGeomShape for any other text.
    static int ShapeFromKeyword(const AString& name);
    // A name made of the shape and its sizes, such as "Circle0.001". Equal shapes have the same name. All thermal
    // reliefs have one name, whatever their sizes.
    AString GetName(bool squareAsRectangle) const;

    // Sizes are counted from 0. An index that the shape doesn't have is reported and changes nothing.
    int GetSizeCount() const;
    AString GetNthSizeName(int index) const;  // the label that users see, such as "Diameter:"
    bool GetNthSizeValue(int index, Value& size) const;
    bool SetNthSizeValue(int index, const Value& size);

    // The outline of a free polygon, in the shape's own coordinates. Other shapes refuse an outline.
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
    void SetOffset(const geom::Point& offset, int unit);  // `offset` is in metres; users see it in `unit`
    geom::Transformation GetTransformation() const;       // from the shape's coordinates to those of the padstack

    // `owner` is told when a quantity changes, but not when the outline does. It isn't owned and may be null.
    void SetOwner(IReceiver* owner);
    bool IsParameterized() const;  // whether anything is an expression

    // Geometry, in the coordinates of the padstack. Expressions count with their present values.

    // Appends the outline in its place within the padstack, transformed by `placement`. Returns how many polygons that
    // adds. The outlines of a thermal relief are its four gaps, clockwise. Since their ends are round, there are none
    // unless inner size + gap > sqrt(2) * (channel + gap). A corner radius that is too large is cut down to what fits.
    // A number of sides that makes no polygon counts as 8.
    int GetFastPolygons(const geom::Transformation& placement, std::vector<geom::CFastPolygon>& polygons) const;
    static constexpr int k_MostSides = 10000;  // a larger number of sides counts as this

    // A box that holds the outline: the box of the sizes, turned and moved. So it isn't tight for a turned circle.
    // Without a shape it is a single point.
    geom::Box GetBBox() const;
    bool IsDegenerate() const;  // GetBBox is empty or a point
    // For a circle, square or regular polygon this is its size. For other shapes it is the diagonal of the box round
    // their turned sizes.
    Value GetExtent() const;
    // The width of the ring between this shape and the outer one: half the difference of their first sizes. If one of
    // the shapes is a free polygon, it is half the difference of the diagonals of their boxes before they are turned.
    double GetRingWidth(const PSGeom& outer) const;
    bool IsSameNthSize(const PSGeom& other, int index) const;  // also true when neither has that size

    // These turn each quantity that they change into a plain number. They never change a number of sides. GetExpanded
    // adds twice the distance to every length, also to corner radius, channel and gap. A free polygon gets round
    // corners, and the distance must not be negative for it.
    PSGeom GetExpanded(double by) const;
    PSGeom GetScaled(double factor) const;  // about its own origin, which stays in place
    void MirrorAboutY();                    // about the y axis of the padstack

    // Stored and script forms, described in FORMAT.md.

    // Reads or writes the items of a function block. What is missing keeps its value. Returns the last result that
    // wasn't kReadOk.
    io::ReadError DoDataExchange(io::CBlock& func, bool read, io::TExcRq required = io::kOptional);
    // Does the same with the function block `key` of `parent`. Returns kReadMissing if there is no such block to read.
    io::ReadError ExchangeInBlock(io::CBlock& parent, bool read, std::wstring_view key,
                                  io::TExcRq required = io::kOptional);
    // Whether this is a free polygon whose stored outline was missing or damaged.
    bool HasLostOutline() const { return mHasLostOutline; }

    // These append the shape as one call. WriteScriptFunc puts the call into a function block with the given name. Both
    // return false for an unknown shape.
    bool WriteScript(bool squareAsRectangle, io::CBlock& func) const;
    bool WriteScriptFunc(const AString& name, bool squareAsRectangle, io::CBlock& target) const;

private:
    double GetSize(size_t index) const { return index < mSizeInfo.size() ? mSizeInfo[index].GetValue() : 0; }
    int GetSideCount() const;
    std::span<Value> GetLengths();   // the sizes except a number of sides
    geom::Box GetOwnBox() const;     // the box of the sizes, neither turned nor moved
    geom::Box GetPlacedBox() const;  // GetOwnBox, turned and moved
    io::ReadError ExchangeOutline(io::CBlock& func, bool read, io::TExcRq required);

    int mShape = k_PSNoGeomShape;
    bool mHasLostOutline = false;
    std::vector<Value> mSizeInfo;  // as many as the shape has, unless it was read from a damaged record
    geom::CFastPolygon mPolygon;
    Value mRotation, mX, mY;
};
