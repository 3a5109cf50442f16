#pragma once

#include <concepts>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "math/geometry/2dgraphics/VPoint.h"
#include "math/geometry/Box.h"

namespace geom {

class CFastPolygonBaseImpl;
class CFastOutline;
class CFastPolygonPointFunctor;

enum class Sense : int32_t { kUnknown = 0, kClockwise = 1, kCounterClockwise = 2 };  // not the codes of CwCcw

enum class EdgeOrder { kAsStored = 0, kCounterClockwise = 1, kIntended = 2 };  // open outlines are always as stored

struct CurvePointInfo {  // where a point of an approximation comes from
    enum Kind : int32_t { k_OnArc = 0, k_First = 1, k_Vertex = 2 };
    Kind m_Kind = k_Vertex;
    // The circle of the arc on which the point lies or which starts there. The radius is negative when the arc turns
    // counter-clockwise, and 0 on a straight edge.
    double m_Radius = 0;
    Point m_Center;
};

// An outline with or without holes: the compact form in which shapes travel through the system. An object of this class
// is a handle, which shares its polygon with all its copies until one of them is changed.
//
// The outline is a list of entries: vertices, and between two of them a control point where an arc joins them (see
// `rpoint`). It begins with a vertex, never holds two control points in a row, and a closed one does not repeat its
// first vertex at the end; a control point there belongs to the edge that closes it. Lists that break these rules are
// reported and mended. Coordinates may be expressions: all results then follow the variables.
//
// The intended sense tells how the outline is meant to run, whatever the order of its entries; a hole runs against the
// outline that it belongs to. A null handle has no polygon: its functions return 0, false or something empty, and it
// can't be changed.
class CFastPolygon {
public:
    CFastPolygon() = default;  // null
    CFastPolygon(const Point& center, Unit width, Unit height, Sense sense);
    CFastPolygon(const Point& center, Unit radius, Sense sense);
    // The first vertex may be repeated at the end of a closed list. When `sense` is unknown, a closed outline is meant
    // to run as its entries do.
    CFastPolygon(std::vector<rpoint> entries, bool closed, Sense sense);
    CFastPolygon(const std::vector<Point>& entries, bool closed, Sense sense);
    CFastPolygon(const std::vector<VPoint>& entries, bool closed, Sense sense);  // takes their present values
    // Keeps expressions. A first vertex repeated at the end and an unknown sense also stay as they are. The receiver is
    // told when a variable in an expression changes. It may be null; otherwise it must outlive the polygon and all
    // handles that share it.
    CFastPolygon(std::vector<VPoint> entries, bool closed, Sense sense, IReceiver* variables);

    // The copy of a handle that is marked as thread-safe has a polygon of its own.
    CFastPolygon(const CFastPolygon& other);
    CFastPolygon(CFastPolygon&& other) noexcept = default;
    CFastPolygon& operator=(const CFastPolygon& other) { return *this = CFastPolygon(other); }
    CFastPolygon& operator=(CFastPolygon&& other) noexcept = default;

    static constexpr int32_t k_MarkedHole = 0x4, k_ThreadSafe = 0x10;  // flags that this class knows; others are kept
    int32_t GetFlags() const { return m_Flags; }
    void SetFlags(int32_t flags) { m_Flags = flags; }
    int32_t GetUserData() const { return m_UserData; }  // carried along and stored, not interpreted
    void SetUserData(int32_t data) { m_UserData = data; }
    bool IsThreadSafe() const { return m_Flags & k_ThreadSafe; }

    bool IsNull() const { return !m_Impl; }
    bool IsSameImpl(const CFastPolygon& other) const { return m_Impl == other.m_Impl; }
    void MakeUnique();  // gives this handle a polygon of its own, as every change does first

    // Entries of the outline. Indexes count all entries, vertex numbers leave out control points. Both begin with 0.

    bool IsEmpty() const { return GetPointCount() == 0; }
    bool IsClosed() const;
    int GetPointCount() const;
    int GetVertexCount() const;
    // The present values. For a control point, x is its height and y is the largest double.
    Point GetPoint(int index) const;
    VPoint GetVPoint(int index) const;
    bool IsControlPt(int index) const;
    // Both return -1 when there is no such entry. For a control point, `IndexToVertex` returns the vertex before it.
    int VertexToIndex(int vertex) const;
    int IndexToVertex(int index) const;

    // These return false and change nothing when the index is wrong or the change would break the rules above. A point
    // with an expression turns the whole outline into one that keeps expressions, with the given receiver. A new point
    // is inserted in front of the entry with the index, or at the end when the index is the number of entries.
    bool SetPoint(int index, const VPoint& point, IReceiver* variables = nullptr);
    bool InsertPoint(int index, const VPoint& point, IReceiver* variables = nullptr);
    bool RemoveVertex(int index);  // removes control points, too

    // Edits of outline and holes.

    void ApplyFunctor(const CFastPolygonPointFunctor& functor);
    // These two return whether they removed entries. Outlines that keep expressions stay as they are.
    bool RemoveDuplicatePoints();  // consecutive vertices within 1e-9
    // Makes arcs straight that are lower than the tolerance, and drops vertices within axis-parallel stretches.
    bool ReduceVertices(Unit tolerance);

    // Measures, with the present values of expressions. An outline that keeps expressions evaluates all of them on each
    // call, and most of these functions report such a call. So call `ToFlat` first and measure its result.

    Sense GetIntendedSense() const;
    Sense GetSense() const;  // the way the stored entries run; unknown for an open outline
    Box GetBox() const;      // of outline and holes
    Area GetArea() const;    // of the outline less its holes; 0 for an open outline
    bool IsConvex() const;   // false when open or with holes
    // Whether the outline is two halves of one circle. The tolerance is at least the accuracy of its coordinates.
    bool IsCircle(Unit tolerance = 0, Circumference* circle = nullptr) const;
    Circumference GetBoundingCircle() const;
    // The outline counts as inside. Holes and their outlines don't.
    bool IsPointInside(const Point& p) const;
    bool IsPointOnOutline(const Point& p, Unit tolerance) const;  // or on the outline of a hole

    // Holes

    bool HasHoles() const { return !GetHoles().empty(); }
    std::span<const CFastPolygon> GetHoles() const;  // good until the next change
    // A hole must be closed and run against the outline. Other holes are added, too, but reported.
    void AddHole(CFastPolygon hole);
    void EraseHole(int index);
    void MarkHole(int index);                // for `RemoveMarkedHoles`
    CFastPolygon RemoveMarkedHoles() const;  // a polygon without the marked holes
    CFastPolygon GetContour() const;         // without holes
    // One outline of numbers that runs to each hole, round it and back. Its ways may lead across other holes. Those of
    // `PolygonWithHoles::GetKeyholePolygon` don't.
    CFastPolygon GetSingleContour() const;

    // Expressions

    // With `check`, whether any coordinate is an expression. Without it, whether the polygon can keep expressions.
    bool IsParameterized(bool check) const;
    CFastPolygon ToFlat() const;  // with present values for expressions; shares outlines that are flat already
    CFastPolygon ToParameterized(IReceiver* variables) const;
    IReceiver* GetVariableContext() const;
    void SetVariableContext(IReceiver* variables);  // the receiver for all expressions

    // Edges and points. Outlines run in their intended sense after the transformation, even if it mirrors.
    // Approximations and `GetVertexTriplets` report an outline that can hold expressions, so call `ToFlat` first.

    // The edges of the outline; an empty outline has none. With `detectCircle` a circle is a single edge. Edges between
    // equal vertices are left out unless `keepPoints` is set.
    std::vector<Arc> GetArcs(EdgeOrder order, bool detectCircle, bool keepPoints = false) const;
    // The chains of the outline and of each hole. The bool tells whether a chain is meant to run clockwise.
    std::vector<std::pair<PolyArc, bool>> ToPolyArcs(EdgeOrder order, bool detectCircle) const;

    // These append points along the outline, with chords in place of arcs, and return how many. The first point is not
    // repeated at the end.
    template <std::derived_from<Point> P>
    int GetApproximationPoints(const Transformation& transformation, const CurveApproximation& settings,
                               std::vector<P>& points) const {
        std::vector<Point> found;
        Approximate(transformation, settings, EdgeOrder::kIntended, /*detectCircle=*/true, found, nullptr);
        points.insert(points.end(), found.begin(), found.end());
        return static_cast<int>(found.size());
    }
    // Appends a list for the outline and one for each hole.
    int GetApproximationPointLists(const Transformation& transformation, const CurveApproximation& settings,
                                   std::vector<std::vector<Point>>& lists) const;
    // Appends the points of outline and holes to one list, with a record for each point. Points nearer to their
    // predecessor than the tolerance on both axes are left out.
    int GetApproximationPointsWithInfo(const Transformation& transformation, const CurveApproximation& settings,
                                       std::vector<Point>& points, std::vector<CurvePointInfo>& infos, Unit tolerance,
                                       bool detectCircle) const;
    // This polygon with chords in place of arcs. Without holes, an outline of numbers keeps the order of its entries,
    // whatever its sense. All holes of the new polygon are meant to run against its outline, even if they weren't
    // before.
    CFastPolygon GetApproximated(const Transformation& transformation, const CurveApproximation& settings) const;

    // For lists from elsewhere. Removes and reports points nearer to their predecessor than the tolerance, and returns
    // how many are left. Lists of different lengths are emptied.
    static int ValidatePointsWithInfo(std::vector<Point>& points, std::vector<CurvePointInfo>& infos, Unit tolerance);

    // Writes x, y and z of every vertex into a buffer that has three numbers for each entry of the outline, and returns
    // the number of entries. The places of control points are left as they are.
    int GetVertexTriplets(const Transformation& transformation, double z, std::span<double> buffer) const;
    int GetVertexTripletsFloat(const Transformation& transformation, float z, std::span<float> buffer) const;

    // Comparisons. `IsEqualTo` needs the holes in the same order. `IsEquivalentTo` takes them in any order, and also
    // counts an open outline as equal to a closed one with the same entries. `Compare` gives an order of polygons: -1,
    // 0 or 1.

    bool IsEqualTo(const CFastPolygon& other, Unit tolerance) const;
    bool IsEquivalentTo(const CFastPolygon& other, Unit tolerance) const;
    int Compare(const CFastPolygon& other, Unit tolerance) const;

    // Stored forms, described in FORMAT.md. When reading fails, this polygon stays as it was.

    // The outline alone. Reading returns k_ItemMissing when the function block holds none, and k_ItemBad when it is
    // damaged.
    io::ReadError DoDataExchange(io::CBlock& func, bool read, IReceiver* variables = nullptr);
    // The outline with its holes. Reading leaves out damaged holes, and then returns io::kReadPartly.
    void WriteToFunc(io::CBlock& func) const;
    io::ReadError ReadFromFunc(io::CBlock& func);

    // Polygons that keep expressions are refused. So are polygons that could not be read back, for instance because a
    // hole has holes of its own, or because there are more vertices or holes than FORMAT.md allows.
    bool WriteBinary(std::FILE* file) const;
    bool ReadBinary(std::FILE* file);

    void Dump() const;  // prints debug lines

private:
    // A new handle for `impl`, with the flags and data of this handle.
    CFastPolygon GetWithImpl(std::shared_ptr<CFastPolygonBaseImpl> impl) const;
    bool HasEntry(int index) const;  // reports a wrong index, unless the handle is null
    // These two return null for a null handle. The second reports an outline that keeps expressions.
    const CFastOutline* GetOutline() const;
    const CFastOutline* GetOutlineToMeasure() const;
    CFastOutline* GetOutlineForChange();
    CFastOutline* GetOutlineFor(const VPoint& point, IReceiver* variables);  // for a change that puts `point` into it
    std::shared_ptr<CFastOutline> ShareOutline() const;                      // a copy for a thread-safe handle
    void SetOutline(std::shared_ptr<CFastOutline> outline);
    // All holes, for a change of the hole with the index. Null if there is no such hole.
    std::vector<CFastPolygon>* GetHolesWith(int index);
    // These apply a function to the outline of the polygon and to the outlines of its holes.
    template <class F>
    bool EditOutlines(F edit);
    template <class F>
    CFastPolygon MapOutlines(F convert) const;
    // Appends the points of the outline and, unless `infos` is null, their records.
    void Approximate(const Transformation& transformation, const CurveApproximation& settings, EdgeOrder order,
                     bool detectCircle, std::vector<Point>& points, std::vector<CurvePointInfo>* infos) const;
    bool ReadBinary(std::FILE* file, bool mayHaveHoles);
    template <class Number>
    int CopyVertexTriplets_T(const Transformation& transformation, Number z, std::span<Number> buffer) const;

    std::shared_ptr<CFastPolygonBaseImpl> m_Impl;
    int32_t m_Flags = 0, m_UserData = 0;
};

inline const CFastPolygon kNullFastPolygon;

// Reads or writes a polygon with its holes, as the function block `key` of `parent`. Returns k_ItemMissing when there
// is no such block to read.
io::ReadError ExchangeFastPolygon_G(io::CBlock& parent, bool read, std::wstring_view key, CFastPolygon& polygon);

// From other shapes. `sense` is the intended sense of the outline; holes get the opposite sense.
CFastPolygon ToFastPolygon_G(const Point& from, const Point& to, Unit height = 0);
CFastPolygon ToFastPolygon_G(const Segment& segment);
CFastPolygon ToFastPolygon_G(const Arc& arc);  // open; a full circle becomes two halves
CFastPolygon ToFastPolygon_G(const Box& box, Sense sense);
CFastPolygon ToFastPolygon_G(const PolyArc& chain, Sense sense);
CFastPolygon ToFastPolygon_G(const Polygon& polygon, Sense sense);
CFastPolygon ToFastPolygon_G(const PolygonWithHoles& polygon, Sense sense);
std::vector<CFastPolygon> ToFastPolygons_G(const PolygonWithHolesCollection& polygons, Sense sense);

// To other shapes. For a polygon that is null, open or empty, these return false and change nothing.
bool ToPolygonWithHoles_G(const CFastPolygon& polygon, PolygonWithHoles& result);
bool ToPolygonWithHolesCollection_G(const CFastPolygon& polygon, PolygonWithHolesCollection& result);
// Adds all polygons that are closed and not empty, and returns whether there were any.
bool AddFastPolygonsToCollection_G(std::span<const CFastPolygon> polygons, PolygonWithHolesCollection& result);

// Compares the outlines alone, without holes. An open outline counts as a line.
IntersectionType GetFastPolygonIntersectionType(const CFastPolygon& a, const CFastPolygon& b, Unit accuracy);

}  // namespace geom
