/*
 * Gives polygons and lines handles that share their data until one is changed. A handle points to
 * an outline of plain numbers, to an outline of expressions, or to an outline with holes, where
 * each hole is again a handle. Changes first pass through MakeUnique, which clones data that other
 * handles use too. Most measures expect plain numbers, so a polygon with expressions has to go
 * through ToFlat before them. Copying a thread-safe handle clones its data at once.
 */
#include "math/geometry/2dgraphics/FastPolygon.h"

#include "FastPolygonImpl.h"
#include "math/geometry/2dgraphics/RpointConversions.h"
#include "math/geometry/ArcList.h"
#include "math/geometry/Circle.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/FastPolygon"};

// Handles

static std::vector<rpoint> GetRectangle_F(const Point& c, double width, double height) {
    const double x = width / 2, y = height / 2;
    // The list repeats its first vertex. Otherwise the last corner of a flat rectangle would be taken for the repeat.
    const rpoint first(c.m_X - x, c.m_Y - y);
    return {first, {c.m_X + x, c.m_Y - y}, {c.m_X + x, c.m_Y + y}, {c.m_X - x, c.m_Y + y}, first};
}

static std::vector<rpoint> GetCircle_F(const Point& c, double radius) {
    // A half circle is as high as its radius. The negative height bulges to the right of the
    // direction, so the run goes from the left through the bottom to the right and back over the
    // top. The last control point belongs to the closing edge.
    const rpoint half(-radius, rpoint::k_ControlPt);
    return {{c.m_X - radius, c.m_Y}, half, {c.m_X + radius, c.m_Y}, half};
}

CFastPolygon::CFastPolygon(const Point& center, Unit width, Unit height, Sense sense)
    : CFastPolygon(GetRectangle_F(center, width.ToDouble(), height.ToDouble()), true, sense) {}

CFastPolygon::CFastPolygon(const Point& center, Unit radius, Sense sense)
    : CFastPolygon(GetCircle_F(center, radius.ToDouble()), true, sense) {}

CFastPolygon::CFastPolygon(std::vector<rpoint> entries, bool closed, Sense sense)
    : m_Impl(std::make_shared<CFastPolygonImpl>(std::move(entries), closed, sense)) {}

CFastPolygon::CFastPolygon(const std::vector<Point>& entries, bool closed, Sense sense)
    : CFastPolygon(std::vector<rpoint>(entries.begin(), entries.end()), closed, sense) {}

CFastPolygon::CFastPolygon(const std::vector<VPoint>& entries, bool closed, Sense sense) {
    // Only present values are taken, so the polygon doesn't follow later changes of variables. The
    // constructor with `variables` keeps the expressions.
    std::vector<rpoint> numbers;
    numbers.reserve(entries.size());
    for (const VPoint& entry : entries) numbers.emplace_back(entry.GetPoint());
    *this = CFastPolygon(std::move(numbers), closed, sense);
}

CFastPolygon::CFastPolygon(std::vector<VPoint> entries, bool closed, Sense sense, IReceiver* variables)
    : m_Impl(std::make_shared<CFastVPolygonImpl>(std::move(entries), closed, sense, variables)) {}

// Copies share the implementation and part at the first change. A thread-safe handle gives its
// copy a clone instead, so that the two don't depend on one use count.
CFastPolygon::CFastPolygon(const CFastPolygon& other) {
    if (!other.IsThreadSafe())
        *this = other.GetWithImpl(other.m_Impl);
    else if (other.m_Impl)
        *this = other.GetWithImpl(other.m_Impl->CloneForWrite());
}

// Flags and user data are kept, but the implementation is used as given. So the caller decides
// whether the result shares it or gets a clone.
CFastPolygon CFastPolygon::GetWithImpl(std::shared_ptr<CFastPolygonBaseImpl> impl) const {
    CFastPolygon result;
    result.m_Impl = std::move(impl);
    result.m_Flags = m_Flags;
    result.m_UserData = m_UserData;
    return result;
}

// Must run before a change, or other handles with the same implementation would change as well. A
// thread-safe handle is expected to be the sole user already, since its copies are clones.
void CFastPolygon::MakeUnique() {
    if (!m_Impl || m_Impl.use_count() == 1) return;
    Assert(!IsThreadSafe(), "!IsThreadSafe()");
    m_Impl = m_Impl->CloneForWrite();
}

static CFastPolygonWithHolesImpl* AsHoled_F(const std::shared_ptr<CFastPolygonBaseImpl>& impl) {
    return dynamic_cast<CFastPolygonWithHolesImpl*>(impl.get());
}

const CFastOutline* CFastPolygon::GetOutline() const { return m_Impl ? &m_Impl->GetOutline() : nullptr; }

std::shared_ptr<CFastOutline> CFastPolygon::ShareOutline() const {
    const CFastPolygonWithHolesImpl* holed = AsHoled_F(m_Impl);
    const auto outline = holed ? holed->GetContour() : std::static_pointer_cast<CFastOutline>(m_Impl);
    return IsThreadSafe() && outline ? outline->Clone() : outline;
}

void CFastPolygon::SetOutline(std::shared_ptr<CFastOutline> outline) {
    // Detaching comes first, or other handles with the same holed implementation would get the new
    // outline too. The holes stay as they are.
    MakeUnique();
    if (CFastPolygonWithHolesImpl* holed = AsHoled_F(m_Impl))
        holed->SetContour(std::move(outline));
    else
        m_Impl = std::move(outline);
}

// Needs an implementation, so callers rule out a null handle first, some of them by the index:
// without points, no index is in range.
CFastOutline* CFastPolygon::GetOutlineForChange() {
    MakeUnique();
    return &m_Impl->GetOutlineForChange();
}

// Entries

bool CFastPolygon::IsClosed() const { return m_Impl && GetOutline()->IsClosed(); }
int CFastPolygon::GetPointCount() const { return m_Impl ? GetOutline()->GetPointCount() : 0; }
int CFastPolygon::GetVertexCount() const { return m_Impl ? GetOutline()->GetVertexCount() : 0; }

bool CFastPolygon::IsControlPt(int index) const {
    return index >= 0 && index < GetPointCount() && GetOutline()->IsControlPt(index);
}

bool CFastPolygon::HasEntry(int index) const {
    return m_Impl && Assert(index >= 0 && index < GetPointCount(), "index >= 0 && index < (int)m_Vertices.size()");
}

// After a bad index the first entry is returned instead, and an empty polygon gives a default
// point. A control point comes back with its height as x and k_ControlPt as y.
Point CFastPolygon::GetPoint(int index) const {
    if (!HasEntry(index)) index = 0;
    return IsEmpty() ? Point() : GetOutline()->GetPoint(index);
}

VPoint CFastPolygon::GetVPoint(int index) const {
    if (!HasEntry(index)) index = 0;
    return IsEmpty() ? VPoint() : GetOutline()->GetVPoint(index);
}

// In the run vertex, control point, vertex, control point, vertex 1 has index 2. Numbers 2 and 3
// pass the check against the entry count, but the loop runs out and gives -1.
int CFastPolygon::VertexToIndex(int vertex) const {
    constexpr const char* k_IsVertex = "vertex >= 0 && vertex < (int)m_Vertices.size()";
    if (!m_Impl || !Assert(vertex >= 0 && vertex < GetPointCount(), k_IsVertex)) return -1;
    if (!GetOutline()->HasControlPoints()) return vertex;
    for (int i = 0; i < GetPointCount(); ++i)
        if (!GetOutline()->IsControlPt(i) && vertex-- == 0) return i;
    return -1;
}

int CFastPolygon::IndexToVertex(int index) const {
    if (!HasEntry(index)) return -1;
    if (!GetOutline()->HasControlPoints()) return index;
    // A control point gets the number of the vertex before it: in the run vertex, control point,
    // vertex, the indexes 0, 1 and 2 give 0, 0 and 1.
    int vertex = -1;
    for (int i = 0; i <= index; ++i) vertex += !GetOutline()->IsControlPt(i);
    return vertex;
}

static std::shared_ptr<CFastOutline> GetParameterized_F(std::shared_ptr<CFastOutline> outline, IReceiver* variables) {
    if (outline->IsParameterized(false)) return outline;
    std::vector<rpoint> buffer;
    const std::span<const rpoint> entries = outline->GetNumbers(buffer);
    return std::make_shared<CFastVPolygonImpl>(std::vector<VPoint>(entries.begin(), entries.end()), outline->IsClosed(),
                                               outline->GetIntendedSense(), variables);
}

// An outline of numbers can't hold an expression, so it is converted when the first one arrives.
// Holes stay unconverted, and a plain point doesn't convert anything.
CFastOutline* CFastPolygon::GetOutlineFor(const VPoint& point, IReceiver* variables) {
    if (!point.IsPlain() && !GetOutline()->IsParameterized(false))
        SetOutline(GetParameterized_F(ShareOutline(), variables));
    return GetOutlineForChange();
}

bool CFastPolygon::SetPoint(int index, const VPoint& point, IReceiver* variables) {
    return HasEntry(index) && GetOutlineFor(point, variables)->SetPoint(index, point);
}

bool CFastPolygon::InsertPoint(int index, const VPoint& point, IReceiver* variables) {
    if (!m_Impl || index < 0 || index > GetPointCount()) return false;
    return GetOutlineFor(point, variables)->InsertPoint(index, point);
}

bool CFastPolygon::RemoveVertex(int index) {
    return index >= 0 && index < GetPointCount() && GetOutlineForChange()->RemoveVertex(index);
}

// Edits

template <class F>
bool CFastPolygon::EditOutlines(F edit) {
    if (!m_Impl) return false;
    // The outline is detached even if `edit` then changes nothing. Holes are handles of their own,
    // so each detaches itself in the recursive call. The `|=` calls every hole whatever the result
    // so far, while `||` would stop at the first change.
    bool isChanged = edit(*GetOutlineForChange());
    if (CFastPolygonWithHolesImpl* holed = AsHoled_F(m_Impl))
        for (CFastPolygon& hole : holed->GetHolesForChange()) isChanged |= hole.EditOutlines(edit);
    return isChanged;
}

void CFastPolygon::ApplyFunctor(const CFastPolygonPointFunctor& functor) {
    if (!functor.IsActive()) return;
    EditOutlines([&](CFastOutline& outline) {
        outline.ApplyFunctor(functor);
        return true;
    });
}

// The test must come before the cast, since only an outline without expressions is a
// CFastPolygonImpl. Outlines with expressions are left alone and count as unchanged.
bool CFastPolygon::RemoveDuplicatePoints() {
    return EditOutlines([](CFastOutline& outline) {
        return !outline.IsParameterized(false) && static_cast<CFastPolygonImpl&>(outline).RemoveDuplicatePoints();
    });
}

bool CFastPolygon::ReduceVertices(Unit tolerance) {
    return EditOutlines([tolerance](CFastOutline& outline) {
        return !outline.IsParameterized(false) && static_cast<CFastPolygonImpl&>(outline).ReduceVertices(tolerance);
    });
}

// Measures

const CFastOutline* CFastPolygon::GetOutlineToMeasure() const {
    // An outline of expressions is reported but still returned, so the measure goes on with it.
    // Callers should use ToFlat first.
    const CFastOutline* outline = GetOutline();
    Assert(!outline || !outline->IsParameterized(false), "!\"Shouldn't be called\"");
    return outline;
}

Sense CFastPolygon::GetIntendedSense() const { return m_Impl ? GetOutline()->GetIntendedSense() : Sense::kUnknown; }
Sense CFastPolygon::GetSense() const { return m_Impl ? GetOutlineToMeasure()->GetSense() : Sense::kUnknown; }
Box CFastPolygon::GetBox() const { return m_Impl ? GetOutline()->GetBox() | m_Impl->GetHolesBox() : Box(); }
bool CFastPolygon::IsConvex() const { return m_Impl && !HasHoles() && GetOutlineToMeasure()->IsConvex(); }

// Holes subtract their own net area, so a hole inside a hole adds its area back. A rectangle of 4
// by 2 with a hole of 1 by 1 gives 8 - 1 = 7.
Area CFastPolygon::GetArea() const {
    Area area = m_Impl ? GetOutlineToMeasure()->GetSignedArea().GetAbs() : k_NullArea;
    for (const CFastPolygon& hole : GetHoles()) area -= hole.GetArea();
    return area;
}

// The outline with the present values of its expressions. Like every outline of numbers it doesn't repeat its first
// vertex, and has an intended sense when it is closed.
static std::shared_ptr<CFastOutline> GetFlat_F(const CFastOutline& parameterized) {
    std::vector<rpoint> numbers;
    parameterized.GetNumbers(numbers);
    return std::make_shared<CFastPolygonImpl>(std::move(numbers), parameterized.IsClosed(),
                                              parameterized.GetIntendedSense());
}

static bool IsCircle_F(const CFastOutline& outline, Unit tolerance, Circumference* circle) {
    if (outline.IsParameterized(false)) return IsCircle_F(*GetFlat_F(outline), tolerance, circle);
    // A run begins with a vertex and has no two control points in a row, so four entries with two
    // vertices must alternate, beginning with a vertex.
    if (!outline.IsClosed() || outline.GetPointCount() != 4 || outline.GetVertexCount() != 2) return false;
    const Segment diameter(outline.GetPoint(0), outline.GetPoint(2));
    const Unit height = outline.GetPoint(1).m_X, other = outline.GetPoint(3).m_X, radius = height.GetAbs();
    const Area k_Rounding = 1e-16;  // what small circles lose when their coordinates are stored with few digits
    const Unit atLeast = diameter.GetBBox().GetExpanded(radius).GetEpsilon();
    // Equal heights make both halves turn the same way. The diameter is rejected only if both
    // tests fail: with a radius of 1e-6, the second still accepts a diameter that is off by about
    // 2.5e-11.
    if (height != other || ((diameter.GetLength() * 0.5 - radius).GetAbs() > std::max(tolerance, atLeast) &&
                            (diameter.GetLengthSquare() - (radius * 2).GetSquare()).GetAbs() > k_Rounding))
        return false;
    if (circle) *circle = {diameter.GetMidPoint(), radius};
    return true;
}

bool CFastPolygon::IsCircle(Unit tolerance, Circumference* circle) const {
    return m_Impl && !HasHoles() && IsCircle_F(*GetOutlineToMeasure(), tolerance, circle);
}

Circumference CFastPolygon::GetBoundingCircle() const {
    if (IsEmpty()) return {};
    Circumference circle;
    if (IsCircle_F(*GetOutlineToMeasure(), 0, &circle)) return circle;
    // The circle through the corners of the box holds the whole outline but need not be the
    // smallest. A box of 4 by 2 gives the radius sqrt(20) / 2 = 2.236.
    const Box box = GetOutline()->GetBox();
    const Point corner(box.GetMinX(), box.GetMinY()), opposite(box.GetMaxX(), box.GetMaxY());
    return {corner.GetMidPoint(opposite), corner.GetDistance(opposite) * 0.5};
}

static bool IsOnOutline_F(const CFastOutline& outline, const Point& p, Unit tolerance) {
    if (!outline.GetBox().IntersectsWith(p, tolerance)) return false;
    std::vector<rpoint> buffer;
    bool isNear = false;
    ForEachMeasuredEdge_T(outline.GetNumbers(buffer), outline.IsClosed(),
                          [&](const Arc& edge) { isNear = isNear || edge.IntersectsWith(p, tolerance); });
    return isNear;
}

static bool IsInside_F(const CFastOutline& outline, const Point& p) {
    if (!outline.IsClosed() || !outline.GetBox().IntersectsWith(p)) return false;
    std::vector<rpoint> buffer;
    // The windings of the edges are added up, and any sum but 0 means inside. Points on the
    // outline count as inside whatever the sum is.
    int winding = 0;
    ForEachMeasuredEdge_T(outline.GetNumbers(buffer), /*closed=*/true,
                          [&](const Arc& edge) { winding += edge.GetWinding(p); });
    return winding != 0 || IsOnOutline_F(outline, p, 0);
}

bool CFastPolygon::IsPointInside(const Point& p) const {
    if (!m_Impl || !IsInside_F(*GetOutlineToMeasure(), p)) return false;
    const CFastPolygonWithHolesImpl* holed = AsHoled_F(m_Impl);
    // A point on the outline of a hole counts as inside the hole, hence outside this polygon. A
    // point in a hole's own hole is inside again.
    return !holed || holed->FindHole(Box() | p, [&](const CFastPolygon& hole) { return hole.IsPointInside(p); }) < 0;
}

bool CFastPolygon::IsPointOnOutline(const Point& p, Unit tolerance) const {
    if (!m_Impl) return false;
    if (IsOnOutline_F(*GetOutlineToMeasure(), p, tolerance)) return true;
    const CFastPolygonWithHolesImpl* holed = AsHoled_F(m_Impl);
    const auto isNear = [&](const CFastPolygon& hole) { return hole.IsPointOnOutline(p, tolerance); };
    return holed && holed->FindHole((Box() | p).GetExpanded(tolerance), isNear) >= 0;
}

// Holes

std::span<const CFastPolygon> CFastPolygon::GetHoles() const {
    return m_Impl ? m_Impl->GetHoles() : std::span<const CFastPolygon>();
}

// The first hole wraps the outline in a new implementation, so other handles that share the
// outline stay without holes. The check of the sense only reports, and the hole is added all the
// same. Null holes are dropped, so loops over the holes may use their outlines unchecked.
void CFastPolygon::AddHole(CFastPolygon hole) {
    if (!Assert(m_Impl != nullptr, "m_Impl != 0")) return;
    Assert(hole.IsClosed() && hole.GetIntendedSense() != GetIntendedSense(),
           "hole.IsClosed() && hole.GetSense() != m_Contour.GetSense()");
    if (hole.IsNull()) return;
    if (AsHoled_F(m_Impl))
        MakeUnique();
    else
        m_Impl = std::make_shared<CFastPolygonWithHolesImpl>(ShareOutline());
    AsHoled_F(m_Impl)->AddHole(std::move(hole));
}

std::vector<CFastPolygon>* CFastPolygon::GetHolesWith(int index) {
    if (!Assert(index >= 0 && static_cast<size_t>(index) < GetHoles().size(), "!m_Null")) return nullptr;
    // Detaching may replace m_Impl, so the cast has to come after it. A valid index proves that
    // there are holes, so the cast can't give null.
    MakeUnique();
    return &AsHoled_F(m_Impl)->GetHolesForChange();
}

void CFastPolygon::EraseHole(int index) {
    if (std::vector<CFastPolygon>* holes = GetHolesWith(index)) holes->erase(holes->begin() + index);
}

// The hole stays in the list, so the indexes of the others remain valid while several are marked.
// RemoveMarkedHoles then leaves them out together.
void CFastPolygon::MarkHole(int index) {
    if (std::vector<CFastPolygon>* holes = GetHolesWith(index))
        (*holes)[static_cast<size_t>(index)].m_Flags |= k_MarkedHole;
}

// Leaves this polygon as it is. The result is built from the contour, so it keeps the flags and
// user data, and has a plain outline if every hole is marked.
CFastPolygon CFastPolygon::RemoveMarkedHoles() const {
    const auto isMarked = [](const CFastPolygon& hole) { return (hole.m_Flags & k_MarkedHole) != 0; };
    if (std::ranges::none_of(GetHoles(), isMarked)) return *this;
    CFastPolygon rest = GetContour();
    for (const CFastPolygon& hole : GetHoles())
        if (!isMarked(hole)) rest.AddHole(hole);
    return rest;
}

CFastPolygon CFastPolygon::GetContour() const { return GetWithImpl(ShareOutline()); }

CFastPolygon CFastPolygon::GetSingleContour() const {
    if (!HasHoles() || !Assert(IsClosed(), "IsClosed()")) return *this;
    CFastPolygon contour = GetContour().ToFlat();
    auto* const outline = static_cast<CFastPolygonImpl*>(contour.GetOutlineForChange());
    // Measured only once, before the holes join the outline: measuring it again for each hole would take quadratic
    // time.
    const Sense sense = outline->GetSense();
    // Holes must run against the contour, so that their windings cancel its own instead of adding
    // to them. One with the same sense is appended in reverse.
    for (const CFastPolygon& hole : GetHoles())
        outline->Append(*hole.GetOutline(), /*isReversed=*/hole.GetOutline()->GetSense() == sense);
    return contour;
}

// Expressions

bool CFastPolygon::IsParameterized(bool check) const {
    return m_Impl && (GetOutline()->IsParameterized(check) ||
                      std::ranges::any_of(GetHoles(), [=](const auto& hole) { return hole.IsParameterized(check); }));
}

template <class F>
CFastPolygon CFastPolygon::MapOutlines(F convert) const {
    // The recursion converts holes of holes too, and each level keeps its own flags and user data.
    // `convert` gets the outline unchecked, so callers must rule out a null handle.
    CFastPolygon result = GetWithImpl(convert(ShareOutline()));
    for (const CFastPolygon& hole : GetHoles()) result.AddHole(hole.MapOutlines(convert));
    return result;
}

CFastPolygon CFastPolygon::ToFlat() const {
    if (!IsParameterized(false)) return *this;
    return MapOutlines([](std::shared_ptr<CFastOutline> outline) -> std::shared_ptr<CFastOutline> {
        return outline->IsParameterized(false) ? GetFlat_F(*outline) : outline;
    });
}

CFastPolygon CFastPolygon::ToParameterized(IReceiver* variables) const {
    if (!m_Impl) return *this;
    return MapOutlines([&](std::shared_ptr<CFastOutline> outline) { return GetParameterized_F(outline, variables); });
}

IReceiver* CFastPolygon::GetVariableContext() const { return m_Impl ? GetOutline()->GetVariableContext() : nullptr; }

void CFastPolygon::SetVariableContext(IReceiver* variables) {
    // Polygons of plain numbers are left alone, since EditOutlines would clone their shared data
    // for nothing.
    if (!IsParameterized(false)) return;
    EditOutlines([=](CFastOutline& outline) {
        outline.SetVariableContext(variables);
        return true;
    });
}

// Edges

std::vector<Arc> CFastPolygon::GetArcs(EdgeOrder order, bool detectCircle, bool keepPoints) const {
    std::vector<Arc> arcs;
    if (IsEmpty()) return arcs;
    const CFastOutline& outline = *GetOutline();
    // The stored order needs no measuring, so present values serve directly. Another order or the
    // circle test needs an outline of numbers. Holes are dropped first, since only the contour
    // gives edges.
    if (outline.IsParameterized(false) && (order != EdgeOrder::kAsStored || detectCircle))
        return GetContour().ToFlat().GetArcs(order, detectCircle, keepPoints);
    const Sense wanted = order == EdgeOrder::kCounterClockwise ? Sense::kCounterClockwise
                         : order == EdgeOrder::kIntended       ? outline.GetIntendedSense()
                                                               : Sense::kUnknown;
    if (Circumference circle; detectCircle && IsCircle_F(outline, 0, &circle)) {
        // In stored order no sense is wanted, so the full circle takes the measured sense of the
        // outline.
        const Sense sense = wanted == Sense::kUnknown ? outline.GetSense() : wanted;
        return {MakeFullCircleArc_G(circle, Azimuth(), sense == Sense::kClockwise ? k_CW : k_CCW)};
    }
    std::vector<rpoint> buffer;
    ConvertRpointsToArcs_G(outline.GetNumbers(buffer), /*negate=*/false, outline.IsClosed(), keepPoints, arcs);
    return outline.RunsAgainst(wanted) ? GetReversedArcs_G(arcs) : arcs;
}

// Comparisons

static bool IsSameEntry_F(const rpoint& p, const rpoint& q, Unit tolerance) {
    // IsEqualTo wants a difference below the tolerance, so with 0 even identical entries would
    // differ. Such tolerances use the comparison of Point, and the casts keep out the one of
    // rpoint.
    return tolerance < Unit(1).GetEpsilon() ? Point(p) == Point(q) : p.IsEqualTo(q, tolerance);
}

static bool HaveSameEntries_F(const CFastPolygon& a, const CFastPolygon& b, Unit tolerance) {
    if (a.GetPointCount() != b.GetPointCount() || a.GetVertexCount() != b.GetVertexCount()) return false;
    for (int i = 0; i < a.GetPointCount(); ++i)
        if (!IsSameEntry_F(a.GetPoint(i), b.GetPoint(i), tolerance)) return false;
    return true;
}

bool CFastPolygon::IsEqualTo(const CFastPolygon& other, Unit tolerance) const {
    if (IsClosed() != other.IsClosed() || !HaveSameEntries_F(*this, other, tolerance)) return false;
    return std::ranges::equal(GetHoles(), other.GetHoles(),
                              [=](const CFastPolygon& a, const CFastPolygon& b) { return a.IsEqualTo(b, tolerance); });
}

bool CFastPolygon::IsEquivalentTo(const CFastPolygon& other, Unit tolerance) const {
    if (GetHoles().size() != other.GetHoles().size()) return false;
    if (!HaveSameEntries_F(*this, other, tolerance)) return false;
    const std::span<const CFastPolygon> others = other.GetHoles();
    // Unlike in IsEqualTo, holes may come in another order, but each can be matched only once.
    // Otherwise the holes A, A would match A, B, since both would find the first A.
    std::vector<bool> isTaken(others.size());
    return std::ranges::all_of(GetHoles(), [&](const CFastPolygon& hole) {
        const auto take = [&](const CFastPolygon& candidate) {
            // The address gives the index, so FindHole must pass elements of the list itself and
            // not copies. The element of the vector is a proxy, so the assignment below writes
            // into `isTaken`.
            auto isThisTaken = isTaken[static_cast<size_t>(&candidate - others.data())];
            return !isThisTaken && (isThisTaken = hole.IsEquivalentTo(candidate, tolerance));
        };
        if (hole.IsEmpty()) return std::ranges::any_of(others, take);  // an empty hole has no box to search with
        return AsHoled_F(other.m_Impl)->FindHole(hole.GetBox().GetExpanded(tolerance), take) >= 0;
    });
}

// -1, 0 or 1, where values that differ by no more than the tolerance are equal.
static int Compare_F(double a, double b, Unit tolerance = 0) {
    return Unit(a - b).GetAbs() <= tolerance ? 0 : a < b ? -1 : 1;
}

static int CompareEntries_F(const rpoint& a, const rpoint& b, Unit tolerance) {
    // Vertices sort before control points. All control points have the same y, so only their
    // heights are compared.
    if (a.IsControlPt() != b.IsControlPt()) return a.IsControlPt() ? 1 : -1;
    const int byX = Compare_F(a.m_X, b.m_X, tolerance);
    return byX || a.IsControlPt() ? byX : Compare_F(a.m_Y, b.m_Y, tolerance);
}

int CFastPolygon::Compare(const CFastPolygon& other, Unit tolerance) const {
    // Swapped arguments reverse the order: with 5 vertices against 3, Compare_F(3, 5) gives -1, so
    // more vertices come first, and likewise closed outlines. After that, polygons without holes
    // and then those with fewer entries come first.
    if (const int order = Compare_F(other.GetVertexCount(), GetVertexCount())) return order;
    if (const int order = Compare_F(other.IsClosed(), IsClosed())) return order;
    if (const int order = Compare_F(HasHoles(), other.HasHoles())) return order;
    if (const int order = Compare_F(GetPointCount(), other.GetPointCount())) return order;
    for (int i = 0; i < GetPointCount(); ++i)
        if (const int order = CompareEntries_F(GetPoint(i), other.GetPoint(i), tolerance)) return order;
    const std::span<const CFastPolygon> holes = GetHoles(), others = other.GetHoles();
    for (size_t i = 0; i < std::min(holes.size(), others.size()); ++i)
        if (const int order = holes[i].Compare(others[i], tolerance)) return order;
    return Compare_F(static_cast<double>(holes.size()), static_cast<double>(others.size()));
}

// Debugging

void CFastPolygon::Dump() const {
    if (!m_Impl) return;
    if (HasHoles()) HvxDebug(0, L"CONTOUR\n");
    for (int i = 0, vertex = 0; i < GetPointCount(); ++i) {
        const rpoint entry = GetPoint(i);
        // What is printed as a radius is the height of the arc. Lengths are held in metres, hence
        // the factor of 1000.
        if (entry.IsControlPt())
            HvxDebug(0, L"Radius = %.16gmm\n", entry.m_X * 1000);
        else
            HvxDebug(0, L"%d (%d): %.16gmm, %.16gmm\n", i, vertex++, entry.m_X * 1000, entry.m_Y * 1000);
    }
    const auto getName = [](Sense sense) {
        return sense == Sense::kUnknown ? L"Unknown" : sense == Sense::kClockwise ? L"CW" : L"CCW";
    };
    const CFastOutline& outline = *GetOutline();
    HvxDebug(0, L"%s, Control pts: %d, Intended sense: %s\n", IsClosed() ? L"Polygon" : L"Line",
             GetPointCount() - GetVertexCount(), getName(GetIntendedSense()));
    HvxDebug(0, L"Sense: %s, %s\n", getName(outline.GetSense()), outline.IsConvex() ? L"Convex" : L"Concave");
    if (HasHoles()) HvxDebug(0, L"HOLES\n");
    for (const CFastPolygon& hole : GetHoles()) hole.Dump();
}

}  // namespace geom
