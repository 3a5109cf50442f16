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
// reported and mended. Coordinates may be expressions: all answers then follow the variables.
//
// The intended sense tells how the outline is meant to run, whatever the order of its entries; a hole runs against the
// outline that it belongs to. A null handle has no polygon: it answers 0, false or something empty, and can't be
// changed.
class CFastPolygon {
public:
    CFastPolygon() = default;  // null
    CFastPolygon(const Point& center, Unit width, Unit height, Sense sense);
    CFastPolygon(const Point& center, Unit radius, Sense sense);
    // The first vertex may be repeated at the end of a closed list. When the sense of a closed outline is unknown, it
    // is meant to run as its entries do.
    CFastPolygon(std::vector<rpoint> entries, bool closed, Sense sense);
    CFastPolygon(const std::vector<Point>& entries, bool closed, Sense sense);
    CFastPolygon(const std::vector<VPoint>& entries, bool closed, Sense sense);  // in present numbers
    // Keeps expressions. A first vertex repeated at the end and an unknown sense also stay as they are. The receiver is
    // told when a variable changes on which the expressions depend. It may be null; otherwise it must outlive the
    // polygon and all handles that share it.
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
    Point GetPoint(int index) const;  // in present numbers; a control point has its height and the largest double
    VPoint GetVPoint(int index) const;
    bool IsControlPt(int index) const;
    int VertexToIndex(int vertex) const;  // -1: there is none
    int IndexToVertex(int index) const;   // of a control point the vertex before it; -1: there is none

    // These refuse an index beyond the end and any change that would break the rules above, and then return false. An
    // expression turns the whole outline into one that keeps expressions, with the given receiver. A new point is
    // inserted in front of the entry with the index, or at the end when the index is the number of entries.
    bool SetPoint(int index, const VPoint& point, IReceiver* variables = nullptr);
    bool InsertPoint(int index, const VPoint& point, IReceiver* variables = nullptr);
    bool RemoveVertex(int index);  // or control point

    // Edits of outline and holes.

    void ApplyFunctor(const CFastPolygonPointFunctor& functor);
    // These two return whether they removed entries. Outlines that keep expressions stay as they are.
    bool RemoveDuplicatePoints();         // consecutive vertices within 1e-9
    bool ReduceVertices(Unit tolerance);  // makes lower arcs straight; drops vertices within axis-parallel stretches

    // Measures, in present numbers. An outline that keeps expressions evaluates all of them for each question. Most of
    // these functions report that: call `ToFlat` first and ask its result.

    Sense GetIntendedSense() const;
    Sense GetSense() const;  // of the entries as they are stored; that of an open outline is unknown
    Box GetBox() const;      // of outline and holes
    Area GetArea() const;    // of the outline less its holes; 0 for an open outline
    bool IsConvex() const;   // false when open or with holes
    // Whether the outline is two halves of one circle. The tolerance is never less than that of its coordinates.
    bool IsCircle(Unit tolerance = 0, Circumference* circle = nullptr) const;
    Circumference GetBoundingCircle() const;
    bool IsPointInside(const Point& p) const;                     // or on the outline itself; not in or on a hole
    bool IsPointOnOutline(const Point& p, Unit tolerance) const;  // or on that of a hole

    // Holes

    bool HasHoles() const { return !GetHoles().empty(); }
    std::span<const CFastPolygon> GetHoles() const;  // good until the next change
    void AddHole(CFastPolygon hole);                 // must be closed and run against the outline; others are reported
    void EraseHole(int index);
    void MarkHole(int index);                // for `RemoveMarkedHoles`
    CFastPolygon RemoveMarkedHoles() const;  // a polygon without them
    CFastPolygon GetContour() const;         // without holes
    CFastPolygon GetSingleContour() const;   // one outline of numbers that runs to each hole, round it and back

    // Expressions

    // With `check`, whether any coordinate is an expression. Without it, whether the polygon can keep expressions.
    bool IsParameterized(bool check) const;
    CFastPolygon ToFlat() const;  // the polygon in present numbers; shares outlines that are flat already
    CFastPolygon ToParameterized(IReceiver* variables) const;
    IReceiver* GetVariableContext() const;
    void SetVariableContext(IReceiver* variables);  // the receiver for all expressions

    // Edges and points. Outlines run in their intended sense after the transformation, even if it mirrors.

    // The edges of the outline, none when it is empty. With `detectCircle` a circle is a single edge. Edges between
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
    // The polygon made of such points. Without holes, an outline of numbers keeps the order of its entries, whatever
    // its sense. All holes of the new polygon are meant to run against its outline, even if they weren't before.
    CFastPolygon GetApproximated(const Transformation& transformation, const CurveApproximation& settings) const;

    // For lists from elsewhere. Removes and reports points nearer to their predecessor than the tolerance, and returns
    // how many are left. Lists of different lengths are emptied.
    static int ValidatePointsWithInfo(std::vector<Point>& points, std::vector<CurvePointInfo>& infos, Unit tolerance);

    // Writes x, y and z of every vertex into a buffer that has three numbers for each entry of the outline, and returns
    // the number of entries. The places of control points are left as they are.
    int GetVertexTriplets(const Transformation& transformation, double z, std::span<double> buffer) const;
    int GetVertexTripletsFloat(const Transformation& transformation, float z, std::span<float> buffer) const;

    // Comparisons. `IsEqualTo` needs the holes in the same order. `IsEquivalentTo` takes them in any order, and also
    // takes an open outline for an equal closed one. `Compare` gives an order of polygons: -1, 0 or 1.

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

    // Numbers only: polygons that keep expressions are refused. So is what could not be read back, such as holes with
    // holes of their own, or more vertices or holes than FORMAT.md allows.
    bool WriteBinary(std::FILE* file) const;
    bool ReadBinary(std::FILE* file);

    void Dump() const;  // prints debug lines

private:
    // This handle's flags and data with another polygon.
    CFastPolygon GetWithImpl(std::shared_ptr<CFastPolygonBaseImpl> impl) const;
    bool HasEntry(int index) const;                   // reports a wrong index, unless the handle is null
    const CFastOutline* GetOutline() const;           // null for a null handle, like the next
    const CFastOutline* GetOutlineToMeasure() const;  // reports expressions
    CFastOutline* GetOutlineForChange();
    CFastOutline* GetOutlineFor(const VPoint& point, IReceiver* variables);  // for a change to this point
    std::shared_ptr<CFastOutline> ShareOutline() const;                      // a copy for a thread-safe handle
    void SetOutline(std::shared_ptr<CFastOutline> outline);
    std::vector<CFastPolygon>* GetHolesWith(int index);  // for a change; null when there is no such hole
    // These treat the outline of the polygon and, in the same way, its holes.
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

// Reads or writes a polygon with its holes, as the function block of that name in `parent`. The result is k_ItemMissing
// when there is none to read.
io::ReadError ExchangeFastPolygon_G(io::CBlock& parent, bool read, std::wstring_view key, CFastPolygon& polygon);

// From other shapes. `sense` is the intended one of the outline; holes get the opposite one.
CFastPolygon ToFastPolygon_G(const Point& from, const Point& to, Unit height = 0);
CFastPolygon ToFastPolygon_G(const Segment& segment);
CFastPolygon ToFastPolygon_G(const Arc& arc);  // open; a full circle becomes two halves
CFastPolygon ToFastPolygon_G(const Box& box, Sense sense);
CFastPolygon ToFastPolygon_G(const PolyArc& chain, Sense sense);
CFastPolygon ToFastPolygon_G(const Polygon& polygon, Sense sense);
CFastPolygon ToFastPolygon_G(const PolygonWithHoles& polygon, Sense sense);
std::vector<CFastPolygon> ToFastPolygons_G(const PolygonWithHolesCollection& polygons, Sense sense);

// To other shapes. False, and nothing changed, for a polygon that is null, open or empty.
bool ToPolygonWithHoles_G(const CFastPolygon& polygon, PolygonWithHoles& result);
bool ToPolygonWithHolesCollection_G(const CFastPolygon& polygon, PolygonWithHolesCollection& result);
// Adds all polygons that are closed and not empty, and returns whether there were any.
bool AddFastPolygonsToCollection_G(std::span<const CFastPolygon> polygons, PolygonWithHolesCollection& result);

// Compares the outlines alone, without holes. An open outline counts as a line.
IntersectionType GetFastPolygonIntersectionType(const CFastPolygon& a, const CFastPolygon& b, Unit accuracy);

}  // namespace geom
