#pragma once

#include <vector>

#include "layout/DbUnits.h"
#include "layout/VertexList.h"
#include "math/geometry/2dgraphics/FastPolygon.h"

namespace ponx {

// Gives access to the vertex lists of a design: the exact outlines of its paths and polygons, with arcs, widths and
// expressions. The handle of a list is its header; the handle of a vertex is its point object. All lengths are metres.
//
//     const VertexListProxy& proxy = GetVertexListProxy_G();
//     oaAppObject* list = proxy.Create(view);
//     proxy.PushBackPoint(list, 0, 0);
//     proxy.PushBackPoint(list, 0.002, 0);
//     proxy.PushBackArcParam(list, -0.001);  // from there half a circle, counter-clockwise, back to the first point
//     oaPolygonExt::SetVertices(polygon, list);
//
// The proxy has no data of its own. For a handle of the wrong kind an operation reports an error to the host and
// returns null, 0 or false. A null handle is treated the same way, unless a comment says what it stands for.
class VertexListProxy {
public:
    LayoutView* GetOwningLayout(const oaAppObject* object) const;  // of any object of a list

    // --- Writing

    oaAppObject* Create(const LayoutView* view) const;  // an empty list that no shape refers to
    bool PushBackPoint(oaAppObject* list, double x, double y, double width = k_NoWidth) const;
    // These make the segment that starts at the last point an arc, or replace its arc. False without a list or a point,
    // and for numbers from NEAR_DBL_MAX on. If that point has expressions for x, y or its width, its arc can only be
    // given by a height.
    bool PushBackArcParam(oaAppObject* list, double height) const;
    bool PushBackArcParam(oaAppObject* list, double midX, double midY) const;
    bool PushBackArcParam(oaAppObject* list, double centerX, double centerY, bool clockwise) const;
    bool Destroy(oaAppObject* list) const;  // with its points and their managers; true for null

    // --- What the header says; a null list is an empty one

    int Size(const oaAppObject* list) const;
    bool HasArc(const oaAppObject* list) const;
    bool HasWidthOverides(const oaAppObject* list) const;
    bool IsParameterized(const oaAppObject* list) const;
    // Whether all that the header says is true, and the points are chained both ways from the first to the last.
    bool Sane(const oaAppObject* list) const;

    // --- Walking; null beyond the ends, and from null

    oaAppObject* GetFirst(const oaAppObject* list) const;
    oaAppObject* GetNext(const oaAppObject* point) const;
    oaAppObject* GetPrev(const oaAppObject* point) const;
    oaAppObject* StepForward(oaAppObject* point, int count) const;
    oaAppObject* StepBack(oaAppObject* point, int count) const;

    // --- A point and the segment that starts there. Only the last point needs the list, to find its segment's end.

    double X(const oaAppObject* point) const;  // k_NoValue after a failure
    double Y(const oaAppObject* point) const;
    double Width(const oaAppObject* point) const;                      // negative: it has none
    bool SamePoint(const oaAppObject* p, const oaAppObject* q) const;  // false when one is null

    ArcType GetArcType(const oaAppObject* point) const;  // the form that is stored
    bool IsCurSegArc(const oaAppObject* point) const;    // also true for parameters that fit none of the forms
    bool IsCurSegCircumference(const oaAppObject* list, const oaAppObject* point) const;
    // These return the arc in the form that is asked for, whatever form is stored. False, with nothing written, when
    // there is no arc.
    bool GetArcParam(const oaAppObject* list, const oaAppObject* point, double& height) const;
    bool GetArcParam(const oaAppObject* list, const oaAppObject* point, double& midX, double& midY) const;
    bool GetArcParam(const oaAppObject* list, const oaAppObject* point, double& centerX, double& centerY,
                     bool& clockwise) const;

    // The quantities of a point, with its expressions if it has any. `arc` is the height of its arc, or 0. For a point
    // without expressions only the amounts are set, and the four values keep their units. False when the design has no
    // view.
    bool GetPoint(const oaAppObject* list, oaAppObject* point, Value& x, Value& y, Value& arc, Value& width) const;
    // The manager of a point's expressions; `create` makes a missing one. Null for a null point, when there is no
    // manager, and when no view could own a new one. May throw.
    OAPointMgr* GetPointMgr(const oaAppObject* list, oaAppObject* point, bool create) const;

    // --- From and to other lists of points

    // Null without a view, a top block or points. Throws when the block has no usable units.
    oaAppObject* CreateFromOAPointArray(const LayoutView* view, const oaPointArray& points) const;
    // Appends the vertices without their arcs, rounded down to whole units, and compresses the array. False without a
    // list or a top block.
    bool GetOAPointArray(const oaAppObject* list, oaPointArray& points, bool closed) const;

    // The outline as hosts get it, without widths; null for a null list. With `useVariables` the outline keeps its
    // expressions, and `variables`, which may be null, is told of their changes.
    //
    // Damage is reported. If the chain of points leads back into itself, each point is read once. A list with objects
    // of the wrong kind, or with numbers that can't be lengths, gives an outline without points.
    void GetFastPolygon(CFastPolygon& polygon, const oaAppObject* list, bool closed, bool clockwise, bool useVariables,
                        IReceiver* variables) const;
    // The entries of that outline. A full circle becomes two halves. An open outline has no arc from its end back to
    // its start. CollectPoints also leaves out repeated vertices, and ends a closed outline with its first vertex.
    void CollectPoints(const oaAppObject* list, std::vector<geom::rpoint>& entries, bool closed) const;
    void CollectVPoints(const oaAppObject* list, std::vector<geom::VPoint>& entries, bool closed = true) const;

private:
    const OAPointMgr* FindExpressions(const oaAppObject* list, oaAppObject* point) const;  // null: it has none
};

const VertexListProxy& GetVertexListProxy_G();

// The counter-clockwise outline that a vertex list of these points would have. No list is made in the design.
CFastPolygon ToFastPolygon_G(std::span<const oaPoint> points, const DbUnits& units, bool closed);

}  // namespace ponx
