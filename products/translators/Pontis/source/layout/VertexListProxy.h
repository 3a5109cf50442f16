#pragma once

#include <vector>

#include "layout/DbUnits.h"
#include "layout/VertexList.h"
#include "math/geometry/2dgraphics/FastPolygon.h"

namespace ponx {

// The way to the vertex lists of a design: the exact outlines of its paths and polygons, with arcs, widths and
// expressions. A list is known by its header, a vertex by its point object; all lengths are metres.
//
//     const VertexListProxy& proxy = GetVertexListProxy_G();
//     oaAppObject* list = proxy.Create(view);
//     proxy.PushBackPoint(list, 0, 0);
//     proxy.PushBackPoint(list, 0.002, 0);
//     proxy.PushBackArcParam(list, -0.001);  // from there half a circle, counter-clockwise, back to the first point
//     oaPolygonExt::SetVertices(polygon, list);
//
// The proxy keeps nothing. A handle of the wrong kind is reported to the host and answered with null, 0 or false; so is
// a null handle, unless the operation says what that stands for.
class VertexListProxy {
public:
    LayoutView* GetOwningLayout(const oaAppObject* object) const;  // of any object of a list

    // --- Writing

    oaAppObject* Create(const LayoutView* view) const;  // an empty list that no shape refers to
    bool PushBackPoint(oaAppObject* list, double x, double y, double width = k_NoWidth) const;
    // Make an arc of the segment that starts at the last point, in place of one that it has. False without a point or
    // list, and for numbers from NEAR_DBL_MAX on. A point with expressions for x, y or its width only takes a height.
    bool PushBackArcParam(oaAppObject* list, double height) const;
    bool PushBackArcParam(oaAppObject* list, double midX, double midY) const;
    bool PushBackArcParam(oaAppObject* list, double centerX, double centerY, bool clockwise) const;
    bool Destroy(oaAppObject* list) const;  // with its points and their managers; true for null

    // --- What the header says; a null list is an empty one

    int Size(const oaAppObject* list) const;
    bool HasArc(const oaAppObject* list) const;
    bool HasWidthOverides(const oaAppObject* list) const;
    bool IsParameterized(const oaAppObject* list) const;
    // Whether all of that is true, and the points are chained both ways from the first to the last.
    bool Sane(const oaAppObject* list) const;

    // --- Walking; null beyond the ends, and from null

    oaAppObject* GetFirst(const oaAppObject* list) const;
    oaAppObject* GetNext(const oaAppObject* point) const;
    oaAppObject* GetPrev(const oaAppObject* point) const;
    oaAppObject* StepForward(oaAppObject* point, int count) const;
    oaAppObject* StepBack(oaAppObject* point, int count) const;

    // --- A point and the segment that starts there. Only the last point needs the list, to find where that ends.

    double X(const oaAppObject* point) const;  // k_NoValue after a failure
    double Y(const oaAppObject* point) const;
    double Width(const oaAppObject* point) const;                      // negative: none of its own
    bool SamePoint(const oaAppObject* p, const oaAppObject* q) const;  // never with null

    ArcType GetArcType(const oaAppObject* point) const;  // the form that is stored
    bool IsCurSegArc(const oaAppObject* point) const;    // also for parameters that make up no form
    bool IsCurSegCircumference(const oaAppObject* list, const oaAppObject* point) const;
    // The arc in any form. False, and nothing written, when there is none.
    bool GetArcParam(const oaAppObject* list, const oaAppObject* point, double& height) const;
    bool GetArcParam(const oaAppObject* list, const oaAppObject* point, double& midX, double& midY) const;
    bool GetArcParam(const oaAppObject* list, const oaAppObject* point, double& centerX, double& centerY,
                     bool& clockwise) const;

    // With expressions where the point has them; `arc` is the height, or 0. The quantities of a point without any keep
    // their units. False when the design has no view.
    bool GetPoint(const oaAppObject* list, oaAppObject* point, Value& x, Value& y, Value& arc, Value& width) const;
    // Null for a null point, and when there is none yet and none is to be made or no view could own it. May throw.
    OAPointMgr* GetPointMgr(const oaAppObject* list, oaAppObject* point, bool create) const;

    // --- From and to other lists of points

    // Null without a view, a top block or points. Throws when the block has no usable units.
    oaAppObject* CreateFromOAPointArray(const LayoutView* view, const oaPointArray& points) const;
    // Appends the vertices alone, rounded down, and compresses the array. False without a list or a top block.
    bool GetOAPointArray(const oaAppObject* list, oaPointArray& points, bool closed) const;

    // The outline as hosts get it, without widths; null for a null list. With `useVariables` expressions stay, and
    // `variables`, which may be null, hears of their changes.
    //
    // Damage is reported. Of a chain that leads back into itself each point counts once; a list with objects of the
    // wrong kind, or with lengths that are none, gives an outline without points.
    void GetFastPolygon(CFastPolygon& polygon, const oaAppObject* list, bool closed, bool clockwise, bool useVariables,
                        IReceiver* variables) const;
    // The entries of that outline. A full circle becomes two halves; an open outline has no arc from its end back to
    // its start. Of numbers, a vertex that repeats counts once and a closed outline ends with its first one.
    void CollectPoints(const oaAppObject* list, std::vector<geom::rpoint>& entries, bool closed) const;
    void CollectVPoints(const oaAppObject* list, std::vector<geom::VPoint>& entries, bool closed = true) const;

private:
    const OAPointMgr* FindExpressions(const oaAppObject* list, oaAppObject* point) const;  // null: it has none
};

const VertexListProxy& GetVertexListProxy_G();

// What a list made of these points would give as a counter-clockwise outline, without leaving one in the design.
CFastPolygon ToFastPolygon_G(std::span<const oaPoint> points, const DbUnits& units, bool closed);

}  // namespace ponx
