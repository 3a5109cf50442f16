#include "math/geometry/Box.h"

#include <algorithm>

#include "math/geometry/Results.h"
#include "math/geometry/SegmentList.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Box"};
static constexpr const char* k_Never = "!\"This should never happen!\"";

Box::Box(const Segment& diagonal) : Box(diagonal.GetStart(), diagonal.GetEnd()) {}

Box::Box(Point center, Unit width, Unit height)
    : m_X(Range_T(center.m_X, center.m_X).GetExpanded(width.ToDouble() * 0.5)),
      m_Y(Range_T(center.m_Y, center.m_Y).GetExpanded(height.ToDouble() * 0.5)) {}

Box::Box(int quadrant, Point origin) {
    if (Assert(quadrant >= 1 && quadrant <= 4, k_Never)) *this = Box(origin, k_BigBox.GetCorner(quadrant));
}

bool Box::IsSegment(Unit accuracy, Segment* diagonal) const {
    if (IsEmpty() || GetMinSize() > accuracy) return false;
    if (diagonal) *diagonal = GetDiagonal(1);
    return true;
}

// Corners and sides

Point Box::GetCorner(int n) const {
    if (!Assert(n >= 1 && n <= 4, k_Never)) return {};
    return {n == 1 || n == 4 ? GetMaxX() : GetMinX(), n <= 2 ? GetMaxY() : GetMinY()};
}

Segment Box::GetSide(int n) const {
    if (!Assert(n >= 0 && n <= 3, k_Never)) return {};
    return {GetCorner(n == 0 ? 4 : n), GetCorner(n + 1)};
}

Segment Box::GetDiagonal(int n) const { return {GetCorner((n + 1) % 4 + 1), GetCorner(n)}; }

std::vector<Point> Box::GetCorners(CwCcw direction) const {
    Assert(direction == k_CW || direction == k_CCW, "direction == k_CW || direction == k_CCW");
    std::vector<Point> corners = {GetCorner(1), GetCorner(2), GetCorner(3), GetCorner(4)};
    if (direction == k_CW) std::reverse(corners.begin(), corners.end());
    return corners;
}

std::vector<Segment> Box::GetSides(CwCcw direction) const {
    Assert(direction == k_CW || direction == k_CCW, "direction == k_CW || direction == k_CCW");
    if (!Assert(!IsEmpty(), "!IsEmpty()")) return {};
    const std::vector<Segment> sides = {GetSide(1), GetSide(2), GetSide(3), GetSide(0)};
    return direction == k_CW ? GetReversedSegments_G(sides) : sides;
}

// Points

Point Box::GetNearestPoint(Point p) const {
    if (!Assert(!IsEmpty(), "!IsEmpty()")) return p;
    return {std::clamp(p.m_X, GetMinX(), GetMaxX()), std::clamp(p.m_Y, GetMinY(), GetMaxY())};
}

Point Box::GetCornerFacing(Point p) const { return GetCorner((p - GetCenter()).GetExactQuadrant()); }

Segment Box::GetSideFacing(Point p) const {
    Assert(!IntersectsWith(p), "!IntersectsWith (p, 0)");
    if (p == GetCenter()) return GetSide(0);
    // By the sides of the diagonals from corner 1 and from corner 2 on which the point lies: left, right or neither.
    static constexpr int k_Facing[3][3] = {{0, 3, 0}, {1, 2, 2}, {1, 3, 2}};
    return GetSide(
        k_Facing[GetOrientation_G(GetCorner(1), GetCorner(3), p)][GetOrientation_G(GetCorner(2), GetCorner(4), p)]);
}

Point Box::GetRandomPoint() const {
    Assert(!IsEmpty(), "!IsEmpty()");
    const auto pick = [](double min, double max, double share) { return (1 - share) * min + share * max; };
    const double x = pick(GetMinX(), GetMaxX(), base::GetRandomDouble_G());
    return {x, pick(GetMinY(), GetMaxY(), base::GetRandomDouble_G())};
}

bool Box::GetQuadrant(Point origin, int* quadrant) const {
    if (IsEmpty() || IntersectsWith(origin)) return false;
    const int first = (GetCorner(1) - origin).GetExactQuadrant();
    for (int n = 2; n <= 4; ++n)
        if ((GetCorner(n) - origin).GetExactQuadrant() != first) return false;
    if (quadrant) *quadrant = first;
    return true;
}

bool Box::IntersectsWithHalfPlane(const Line& border) const {
    if (IsEmpty()) return false;
    for (int n = 1; n <= 4; ++n)
        if (border.GetSignedDistance(GetCorner(n)) >= k_NullUnit) return true;
    return false;
}

// Common parts

Box Box::GetIntersection(const Box& b, Unit accuracy) const {
    Assert(!IsEmpty() && !b.IsEmpty(), "!IsEmpty() && !b.IsEmpty()");
    if (IntersectsWith(b)) return *this & b;
    if (!GetExpanded(accuracy).IntersectsWith(b)) return {};
    return GetExpanded(accuracy * 0.5) & b.GetExpanded(accuracy * 0.5);
}

SuccessValue_T<Point> Box::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    if (!IntersectsWith(p, accuracy)) return {};
    return {true, GetNearestPoint(p).GetMidPoint(p)};
}

SuccessValue_T<Segment> Box::GetIntersectionWithLine(const Line& l, Unit accuracy) const {
    if (!IntersectsWith(l, accuracy)) return {};
    if (Segment diagonal; IsSegment(accuracy, &diagonal)) return l.GetIntersectionWithSegment(diagonal, accuracy);
    return GetIntersectionWithSegment(l.GetSegmentInBox(*this), accuracy);
}

// Moves the ends of a piece along their line until they lie within a range of one coordinate, which they then have
// exactly. None when all of the piece lies outside by more than the tolerance.
static bool ClipToRange_F(Segment& piece, double Point::*along, double Point::*across, const Range_T<double>& range,
                          double tolerance) {
    Point ends[] = {piece.GetStart(), piece.GetEnd()};
    const double from = ends[0].*along, to = ends[1].*along;
    if (std::max(from, to) < range.GetMin() - tolerance || std::min(from, to) > range.GetMax() + tolerance)
        return false;
    const double slope = from == to ? 0 : (ends[1].*across - ends[0].*across) / (to - from);
    for (Point& end : ends) {
        const double border = std::clamp(end.*along, range.GetMin(), range.GetMax());
        if (border != end.*along) end.*across += (border - end.*along) * slope;
        end.*along = border;
    }
    piece = Segment(ends[0], ends[1]);
    return true;
}

SuccessValue_T<Segment> Box::GetIntersectionWithSegment(const Segment& s, Unit accuracy) const {
    if (!Assert(!IsEmpty(), "!IsEmpty()")) return {};
    const Box room = GetExpanded(accuracy);
    if (s.IsPoint(accuracy)) {
        if (!room.IntersectsWith(s.GetBBox())) return {};
        return {true, {s.GetStart(), s.GetStart()}};
    }
    if (Point center; IsPoint(accuracy, &center)) {
        if (!s.IntersectsWith(center, accuracy)) return {};
        return {true, {center, center}};
    }
    const Unit epsilon = std::max(GetEpsilon(), s.GetEpsilon());
    Segment piece = s;
    if (!ClipToRange_F(piece, &Point::m_X, &Point::m_Y, room.m_X, epsilon.ToDouble())) return {};
    if (!ClipToRange_F(piece, &Point::m_Y, &Point::m_X, room.m_Y, epsilon.ToDouble())) return {};
    // Rounding may have moved an end a little out of the box, or both past each other.
    piece = {room.GetNearestPoint(piece.GetStart()), room.GetNearestPoint(piece.GetEnd())};
    if (piece.IsPoint(std::max(accuracy, epsilon))) piece = {piece.GetMidPoint(), piece.GetMidPoint()};
    return {true, piece};
}

// Other boxes from this one

Box Box::GetImage(const Motion& m, bool* exact) const {
    if (exact) *exact = true;
    if (IsEmpty() || m.IsIdentity() || *this == k_BigBox) return *this;
    const Point corners[] = {m(GetCorner(1)), m(GetCorner(2)), m(GetCorner(3)), m(GetCorner(4))};
    const auto isLevel = [](Point a, Point b) { return a.m_X == b.m_X || a.m_Y == b.m_Y; };
    if (exact) *exact = isLevel(corners[3], corners[0]) && isLevel(corners[0], corners[1]);
    return Box(corners[0], corners[1]) | corners[2] | corners[3];
}

Box Box::GetSnappedToGrid(Unit grid) const {
    return IsEmpty() ? *this : Box(GetMinPoint().SnapToGrid(grid), GetCorner(1).SnapToGrid(grid));
}

bool Box::WriteToBlock(io::CBlock& block, std::wstring_view name) const {
    if (!IsEmpty()) return BlockForm::WriteToBlock(block, name);
    WriteNumbers_G(block, name, {});
    return true;
}

// Selections

static bool Filter_F(const IteratorFilter& filter, const Box& item, bool isInside) {
    switch (filter.filter_mode) {
        case base::k_SkipNone: return true;
        case base::k_SkipOutside: return filter.box.IntersectsWith(item);
        case base::k_SkipInside: return !isInside;
    }
    return Assert(false, k_Never);
}

bool IteratorFilter::Test(const Box& item) const { return Filter_F(*this, item, (box & item) == item); }

bool IteratorFilter::Passes(const Box& item) const {
    return Filter_F(*this, item, box.GetIntersectionType(item, k_NullUnit) == k_OtherInsideThis);
}

bool IteratorFilter::PassesAll() const {
    switch (filter_mode) {
        case base::k_SkipNone: return true;
        case base::k_SkipOutside: return box == k_BigBox;
        case base::k_SkipInside: return box.IsEmpty();
    }
    return Assert(false, k_Never);
}

bool BoundedRegion::Add(const Box& box, int mode) {
    if (m_State == k_WholePlane || box.IsEmpty()) return false;
    if (mode == 2) {
        m_State = k_WholePlane;
        return false;
    }
    if (mode == 0) m_Box |= box;
    if (m_Box.GetIntersectionType(box, m_Box.GetEpsilon()) != k_OtherInsideThis) m_State = k_WholePlane;
    return m_State == k_WholePlane;
}

}  // namespace geom
