/*
 * Measures outlines, edits their entries and keeps the holes of a polygon searchable. Box, area
 * and convexity are kept in mutable members until Invalidate, so a direct change of m_Vertices
 * must be followed by Update or Invalidate. Outlines that hold expressions are first turned into
 * numbers by GetNumbers and are measured anew on each call. Holes are grouped into box trees on
 * demand, while movable ones stay outside the index.
 */
#include "FastPolygonImpl.h"

#include <cmath>

#include "math/geometry/Circle.h"

namespace geom {

// Measures

CFastOutline::Measures CFastOutline::GetMeasures() const {
    if (!m_Box.IsEmpty()) return {m_Box, m_Area};
    std::vector<rpoint> buffer;
    const std::span<const rpoint> entries = GetNumbers(buffer);
    Measures found;
    ForEachMeasuredEdge_T(entries, m_Closed, [&](const Arc& edge) {
        const Point start = edge.GetStart(), end = edge.GetEnd();
        found.box =
            found.box | (edge.GetHeight() == k_NullUnit ? Box(start.m_X, start.m_Y, end.m_X, end.m_Y) : edge.GetBBox());
        if (!m_Closed) return;
        const Vector fromFirst = start - entries[0];
        // Sums signed triangles between the first entry and the edge, positive for a
        // counter-clockwise run. The square (0,0), (1,0), (1,1), (0,1) gives 0 + 0.5 + 0.5 + 0 =
        // 1.
        found.area += fromFirst.GetVectorProductWith(end - entries[0]) * 0.5;
        if (edge.GetHeight() != k_NullUnit) found.area += edge.GetSliceArea();
    });
    // An expression can change its value without a call of Invalidate, so the results of such
    // outlines aren't kept.
    if (!IsParameterized(true)) {
        m_Box = found.box;
        m_Area = found.area;
    }
    return found;
}

Sense CFastOutline::GetSense() const {
    if (!m_Closed || GetPointCount() == 0) return Sense::kUnknown;
    return GetSignedArea() < k_NullArea ? Sense::kClockwise : Sense::kCounterClockwise;
}

namespace {

// Follows the direction in which an outline runs, by turns of less than 180 degrees.
class Turns {
public:
    explicit Turns(Unit accuracy) : m_Accuracy(accuracy.ToDouble()) {}

    void Add(Vector direction) {
        if (m_First.IsNull())
            m_First = direction;
        else
            Turn(m_Last, direction);
        m_Last = direction;
    }

    // Whether the outline turned to one side only, and once round in all.
    bool IsConvex() {
        // Closes the loop by the turn from the last direction to the first. This changes the
        // counters, so call it once, after the last Add.
        Turn(m_Last, m_First);
        return !(m_HasLeft && m_HasRight) && !m_HasReversal && std::abs(m_Rounds) == 1;
    }

private:
    static bool IsUpper(Vector v) { return v.m_Y > 0 || (v.m_Y == 0 && v.m_X > 0); }
    static double GetSize(Vector v) { return std::abs(v.m_X) + std::abs(v.m_Y); }

    // Notes the side of the turn and counts full rounds. A square with directions (1,0), (0,1),
    // (-1,0), (0,-1) enters the upper half on the way back to (1,0), so m_Rounds becomes 1. A
    // five-pointed star drawn in one stroke turns to one side too, but reaches 2 and isn't convex.
    void Turn(Vector from, Vector to) {
        const double product = from.GetVectorProductWith(to).ToDouble();
        if (std::abs(product) > m_Accuracy * (GetSize(from) + GetSize(to)))
            (product > 0 ? m_HasLeft : m_HasRight) = true;
        else if (!from.IsSameDirectionAs(to))
            m_HasReversal = true;
        // Counts how often the direction passes that of the x axis.
        if (product >= 0 && !IsUpper(from) && IsUpper(to)) ++m_Rounds;
        if (product < 0 && IsUpper(from) && !IsUpper(to)) --m_Rounds;
    }

    double m_Accuracy;
    Vector m_First, m_Last;
    bool m_HasLeft = false, m_HasRight = false, m_HasReversal = false;
    int m_Rounds = 0;
};

}  // namespace

bool CFastOutline::IsConvex() const {
    if (m_Convex != k_NotMeasured) return m_Convex;
    if (!m_Closed || GetPointCount() == 0) return false;
    std::vector<rpoint> buffer;
    Turns turns(GetBox().GetEpsilon());
    ForEachMeasuredEdge_T(GetNumbers(buffer), m_Closed, [&](const Arc& edge) {
        // Both tangents and the chord split the bend of an arc, since Turns needs steps below 180
        // degrees: a half circle gives two turns of 90.
        if (edge.GetHeight() != k_NullUnit) turns.Add(edge.GetStartTangent());
        turns.Add(edge.GetEnd() - edge.GetStart());
        if (edge.GetHeight() != k_NullUnit) turns.Add(edge.GetEndTangent());
    });
    const bool isConvex = turns.IsConvex();
    if (!IsParameterized(true)) m_Convex = isConvex;
    return isConvex;
}

// Numbers

CFastPolygonImpl::CFastPolygonImpl(std::vector<rpoint> entries, bool closed, Sense sense)
    : FastOutline_T(std::move(entries), closed, sense) {
    DropRepeat();
    if (closed && sense == Sense::kUnknown) m_Sense = GetSense();
}

void CFastPolygonImpl::DropRepeat() {
    // The dropped entry equals the first one, which is a vertex, so m_ControlPoints stays right
    // without an Update.
    if (m_Closed && m_Vertices.size() > 1 && m_Vertices.back() == m_Vertices.front()) m_Vertices.pop_back();
}

bool CFastPolygonImpl::RemoveDuplicatePoints() {
    const size_t before = m_Vertices.size();
    m_Vertices.erase(std::unique(m_Vertices.begin(), m_Vertices.end()), m_Vertices.end());
    DropRepeat();
    Update();
    return m_Vertices.size() < before;
}

// Whether `p` lies between `a` and `b`, on a line parallel to an axis.
static bool IsWithinAxisParallel_F(const Point& p, const Point& a, const Point& b) {
    const auto isBetween = [](double x, double one, double other) {
        return std::min(one, other) <= x && x <= std::max(one, other);
    };
    return (a.m_X == b.m_X || a.m_Y == b.m_Y) && isBetween(p.m_X, a.m_X, b.m_X) && isBetween(p.m_Y, a.m_Y, b.m_Y);
}

bool CFastPolygonImpl::ReduceVertices(Unit tolerance) {
    const size_t before = m_Vertices.size();
    if (before == 0) return false;
    // Repeats the first vertex so that the stretch running into it is tested too; the copy is
    // taken off again below.
    if (m_Closed) m_Vertices.push_back(m_Vertices.front());
    std::vector<rpoint> kept;
    for (const rpoint& entry : m_Vertices) {
        if (entry.IsControlPt()) {
            if (entry.GetHeight().GetAbs() >= tolerance) kept.push_back(entry);
            continue;
        }
        const auto endsStretch = [&] {  // the last kept vertex lies straight between the one before it and `entry`
            const size_t n = kept.size();
            // A vertex beside a kept control point stays, so two control points can't come
            // together. The run (0,0), (1,0), (2,0) loses (1,0), while the spike (0,0), (5,0),
            // (2,0) keeps its tip.
            return n > 1 && !kept[n - 1].IsControlPt() && !kept[n - 2].IsControlPt() &&
                   IsWithinAxisParallel_F(kept[n - 1], kept[n - 2], entry);
        };
        while (endsStretch()) kept.pop_back();
        kept.push_back(entry);
    }
    if (m_Closed && kept.size() > 1) kept.pop_back();
    m_Vertices = std::move(kept);
    Update();
    return m_Vertices.size() < before;
}

void CFastPolygonImpl::Append(const CFastOutline& hole, bool isReversed) {
    std::vector<rpoint> buffer;
    const std::span<const rpoint> entries = hole.GetNumbers(buffer);
    if (entries.empty()) return;
    // Contour A B C D and hole P Q R become A B C D A P Q R P, or A B C D A P R Q P when reversed;
    // the closing edge leads from P back to A. A reversed arc is run from its other end, so its
    // height changes sign.
    if (!m_Vertices.empty()) m_Vertices.push_back(m_Vertices.front());
    m_Vertices.push_back(entries[0]);
    const auto addRest = [&](auto first, auto last) {
        for (; first != last; ++first) {
            m_Vertices.push_back(*first);
            if (isReversed && first->IsControlPt()) m_Vertices.back().m_X = -first->m_X;
        }
    };
    isReversed ? addRest(entries.rbegin(), entries.rend() - 1) : addRest(entries.begin() + 1, entries.end());
    m_Vertices.push_back(entries[0]);
    m_ControlPoints += hole.GetPointCount() - hole.GetVertexCount();
    Invalidate();
}

// Quantities

CFastVPolygonImpl::CFastVPolygonImpl(std::vector<VPoint> entries, bool closed, Sense sense, IReceiver* variables)
    : FastOutline_T(std::move(entries), closed, sense) {
    SetVariableContext(variables);
}

bool CFastVPolygonImpl::InsertPoint(int index, const VPoint& point) {
    if (!FastOutline_T::InsertPoint(index, point)) return false;
    GetPlace(index)->SetOwner(m_Variables);
    return true;
}

bool CFastVPolygonImpl::IsParameterized(bool check) const {
    return !check || !std::ranges::all_of(m_Vertices, &VPoint::IsPlain);
}

void CFastVPolygonImpl::SetVariableContext(IReceiver* variables) {
    m_Variables = variables;
    for (VPoint& entry : m_Vertices) entry.SetOwner(variables);
}

std::span<const rpoint> CFastVPolygonImpl::GetNumbers(std::vector<rpoint>& buffer) const {
    buffer.reserve(m_Vertices.size());
    for (const VPoint& entry : m_Vertices) buffer.emplace_back(entry.GetPoint());
    return buffer;
}

// Holes

static bool IsMovable_F(const CFastPolygon& hole) { return hole.IsParameterized(true); }

Box CFastPolygonWithHolesImpl::GetHolesBox() const {
    // The kept box covers the holes before the first movable one; the others are read at each
    // call. If hole 3 of 0 to 4 is movable, the boxes of 3 and 4 are joined anew each time.
    while (m_HolesInBox < m_Holes.size() && !IsMovable_F(m_Holes[m_HolesInBox]))
        m_HolesBox |= m_Holes[m_HolesInBox++].GetBox();
    Box box = m_HolesBox;
    for (const CFastPolygon& hole : GetHoles().subspan(m_HolesInBox)) box |= hole.GetBox();
    return box;
}

size_t CFastPolygonWithHolesImpl::IndexHoles() const {
    constexpr size_t k_FewHoles = 16;
    size_t first = m_Groups.empty() ? 0 : m_Groups.back().m_End;
    const size_t end = m_Holes.size();
    if (end - first <= k_FewHoles || std::ranges::any_of(GetHoles().subspan(first), IsMovable_F)) return first;
    // Takes in groups that are at most twice as large as what follows them. With groups of 100 and
    // 40 holes and 20 new ones, 40 <= 40 gives 60, then 100 <= 120 gives one group of 160.
    for (; !m_Groups.empty() && first - m_Groups.back().m_First <= 2 * (end - first); m_Groups.pop_back())
        first = m_Groups.back().m_First;
    m_Groups.push_back({first, end, BoxTree(end - first, [&](size_t i) { return m_Holes[first + i].GetBox(); })});
    return end;
}

std::shared_ptr<CFastPolygonBaseImpl> CFastPolygonWithHolesImpl::CloneForWrite() const {
    const auto clone = std::make_shared<CFastPolygonWithHolesImpl>(m_Contour->Clone());
    // A copied handle alone would still share the hole, hence MakeUnique. The index and the box of
    // the clone start empty and are built when needed.
    for (CFastPolygon hole : m_Holes) {
        hole.MakeUnique();
        clone->m_Holes.push_back(std::move(hole));
    }
    return clone;
}

}  // namespace geom
