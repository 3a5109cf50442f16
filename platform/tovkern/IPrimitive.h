#pragma once

#include "tovkern/IConnObj.h"

namespace tovkern {

// A shape on a layer. If another program has stored the shape, its geometry is set twice: first to zeros, no points or
// no text, and then to the real one.
struct IPrimitive : IConnObj {
    virtual void SetLayerNumber(int) = 0;  // also of bond wires and plug-ins, which are created without one
    virtual void SetIsNegative(bool) = 0;
    // The void is no copper: it is cut out of this shape. It was created like any other shape, and comes here when the
    // cell has all its shapes. A void can have voids of its own, where the copper stays.
    virtual void AddVoid(IPrimitive&) = 0;
    virtual const CFastPolygon* GetOutline() const { return nullptr; }  // paths, polygons: what SetPoints got
};
struct ICircle : IPrimitive {
    virtual void SetGeometry(const Value& x, const Value& y, const Value& radius) = 0;
};
struct IPolygon : IPrimitive {
    // A closed outline. It has no holes: these come as voids. Its entries may be in either order, but it is meant to
    // run counter-clockwise, and CFastPolygon::GetApproximationPoints returns its points that way.
    virtual void SetPoints(const CFastPolygon&) = 0;
};
struct IRectangle : IPrimitive {
    // Representation 0: the centre, x and y, then width and height.
    virtual void SetGeometry(int representation, const Value& p1, const Value& p2, const Value& p3, const Value& p4,
                             const Value& cornerRadius, const Value& rotation) = 0;
    // Comes second, for the rectangles of other programs only: it replaces the zeros that `SetGeometry` got.
    virtual void SetCenterAndSize(const Value& x, const Value& y, const Value& width, const Value& height) = 0;
};
struct IText : IPrimitive {
    virtual void SetText(const AString& text, const AString& font, int justification, int weight, const Value& height,
                         const VTransformation& placement, int flag) = 0;
};

enum EndCap : int {  // how a path ends; not geom::CapStyle, which has other numbers
    kRoundCap = 0,
    kFlatCap = 1,
    kExtendedCap = 2  // by half the width
};

// A line that is drawn with a width. math/geometry/ArcOffset.h makes its outline, here with flat ends:
//
//     std::vector<geom::Arc> outline, line = points.GetArcs(geom::EdgeOrder::kAsStored, /*detectCircle=*/false);
//     geom::ComputeThickArcChain_G(line, width.GetValue(), 1e-9, geom::k_RoundJoint, geom::k_FlatCap, outline);
struct IPath : IPrimitive {
    virtual void SetPoints(const CFastPolygon&) = 0;  // open; it may have arcs
    virtual void SetWidth(const Value&) = 0;
    virtual void SetMiterRatio(const Value&) = 0;  // a pure number, although its unit is that of lengths
    // `endCap` holds for both ends while `otherEndCap` is -1. Which of them is the other end is the host's own
    // convention.
    virtual void SetEndCaps(int endCap, int otherEndCap) = 0;
    virtual void SetCornerStyle(int) = 0;
};
struct IBondwire : IPath {
    virtual void SetDefinition(const AString& name, const AString& material) = 0;
    virtual void SetCrossSection(int type, const Value& height) = 0;
    virtual void SetEnds(IComponent* start, int startLayerId, IComponent* end, int endLayerId) = 0;
};
struct IPrimitivePlugin : IPrimitive {
    virtual void SetData(const AString&) = 0;
};

}  // namespace tovkern
