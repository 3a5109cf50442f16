/*
 * Calculates with boxes whose sides are parallel to the axes: their corners and sides, their
 * position relative to points, lines and segments, common parts, and images under motions. Corners
 * count counterclockwise from 1 at the upper right, so that a corner has the number of the
 * quadrant it lies in as seen from the center, and much of the code uses one for the other. Tests
 * with an accuracy widen the box first and then work exactly or nearly so. Common parts shorter
 * than the tolerance shrink to a point. The end of the code holds the filters that choose items by
 * their boxes, and a region that gives way to the whole plane.
 */
#include "math/geometry/Box.h"

#include <algorithm>

#include "math/geometry/Results.h"
#include "math/geometry/SegmentList.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Box"};
static constexpr const char* k_Never = "!\"This should never happen!\"";

Box::Box(const Segment& diagonal) : Box(diagonal.GetStart(), diagonal.GetEnd()) {}

Box::Box(Point center, Unit width, Unit height)
    : m_X(Range_T(center.m_X, center.m_X).GetExpanded(width.ToDouble() * 0.5)),
      m_Y(Range_T(center.m_Y, center.m_Y).GetExpanded(height.ToDouble() * 0.5)) {}

Box::Box(int quadrant, Point origin) {
    // The quadrant number picks the corner of the largest box to reach for, so quadrant 3 extends
    // from the origin to the lower left. A wrong number leaves the box as its members are
    // initialized.
    if (Assert(quadrant >= 1 && quadrant <= 4, k_Never)) *this = Box(origin, k_BigBox.GetCorner(quadrant));
}

bool Box::IsSegment(Unit accuracy, Segment* diagonal) const {
    // The smaller side decides, so a box that is nearly a point counts as a segment as well.
    if (IsEmpty() || GetMinSize() > accuracy) return false;
    if (diagonal) *diagonal = GetDiagonal(k_UpperRight);
    return true;
}

// Corners and sides

Point Box::GetCorner(int corner) const {
    if (!Assert(corner >= k_UpperRight && corner <= k_LowerRight, k_Never)) return {};
    return {corner == k_UpperRight || corner == k_LowerRight ? GetMaxX() : GetMinX(),
            corner <= k_UpperLeft ? GetMaxY() : GetMinY()};
}

Segment Box::GetSide(int side) const {
    if (!Assert(side >= k_Right && side <= k_Bottom, k_Never)) return {};
    // Side n runs from corner n to corner n + 1, which makes the sides go counterclockwise. The
    // right side would begin at a corner 0, so it takes the lower right one.
    return {GetCorner(side == k_Right ? k_LowerRight : side), GetCorner(side + 1)};
}

// The formula gives the opposite corner: 1 goes with 3, 2 with 4, 3 with 1 and 4 with 2. The
// diagonal ends at the corner asked for.
Segment Box::GetDiagonal(int corner) const { return {GetCorner((corner + 1) % 4 + 1), GetCorner(corner)}; }

std::vector<Point> Box::GetCorners(CwCcw direction) const {
    Assert(direction == k_CW || direction == k_CCW, "direction == k_CW || direction == k_CCW");
    std::vector<Point> corners = {GetCorner(k_UpperRight), GetCorner(k_UpperLeft), GetCorner(k_LowerLeft),
                                  GetCorner(k_LowerRight)};
    if (direction == k_CW) std::reverse(corners.begin(), corners.end());
    return corners;
}

std::vector<Segment> Box::GetSides(CwCcw direction) const {
    Assert(direction == k_CW || direction == k_CCW, "direction == k_CW || direction == k_CCW");
    if (!Assert(!IsEmpty(), "!IsEmpty()")) return {};
    // Beginning with the top makes the chain start at the upper right corner, as GetCorners does,
    // and each side starts where the one before it ends.
    const std::vector<Segment> sides = {GetSide(k_Top), GetSide(k_Left), GetSide(k_Bottom), GetSide(k_Right)};
    return direction == k_CW ? GetReversedSegments_G(sides) : sides;
}

// Points

Point Box::GetNearestPoint(Point p) const {
    // std::clamp needs a minimum that isn't above the maximum, which an empty box can't promise.
    if (!Assert(!IsEmpty(), "!IsEmpty()")) return p;
    return {std::clamp(p.m_X, GetMinX(), GetMaxX()), std::clamp(p.m_Y, GetMinY(), GetMaxY())};
}

Point Box::GetCornerFacing(Point p) const { return GetCorner((p - GetCenter()).GetExactQuadrant()); }

Segment Box::GetSideFacing(Point p) const {
    Assert(!IntersectsWith(p), "!IntersectsWith (p, 0)");
    // The center lies on both diagonals and faces no side more than another, so the right side is
    // chosen for it.
    if (p == GetCenter()) return GetSide(k_Right);
    // The first index tells on which side of the diagonal from the upper right corner the point lies. The second index
    // tells the same for the diagonal from the upper left corner.
    static constexpr Side k_Facing[3][3] = {
        {k_Right, k_Bottom, k_Right}, {k_Top, k_Left, k_Left}, {k_Top, k_Bottom, k_Left}};
    return GetSide(k_Facing[GetOrientation_G(GetCorner(k_UpperRight), GetCorner(k_LowerLeft), p)]
                           [GetOrientation_G(GetCorner(k_UpperLeft), GetCorner(k_LowerRight), p)]);
}

Point Box::GetRandomPoint() const {
    Assert(!IsEmpty(), "!IsEmpty()");
    // Weighting both bounds avoids the difference max - min, which could overflow for a huge box.
    // With bounds 2 and 6, a share of 0.25 gives 0.75 * 2 + 0.25 * 6 = 3.
    const auto pick = [](double min, double max, double share) { return (1 - share) * min + share * max; };
    const double x = pick(GetMinX(), GetMaxX(), base::GetRandomDouble_G());
    return {x, pick(GetMinY(), GetMaxY(), base::GetRandomDouble_G())};
}

bool Box::GetQuadrant(Point origin, int* quadrant) const {
    if (IsEmpty() || IntersectsWith(origin)) return false;
    // The box lies in one quadrant only if all its corners do. Seen from (0, 0), the box from (1,
    // 1) to (3, 2) is in quadrant 1, but one from (-1, 1) to (3, 2) is in none. On failure
    // `quadrant` stays untouched.
    const int first = (GetCorner(k_UpperRight) - origin).GetExactQuadrant();
    for (int n = 2; n <= 4; ++n)
        if ((GetCorner(n) - origin).GetExactQuadrant() != first) return false;
    if (quadrant) *quadrant = first;
    return true;
}

bool Box::IntersectsWithHalfPlane(const Line& border) const {
    if (IsEmpty()) return false;
    // The signed distance is greatest at some corner, so testing the corners is enough. A corner
    // on the border counts.
    for (int n = 1; n <= 4; ++n)
        if (border.GetSignedDistance(GetCorner(n)) >= k_NullUnit) return true;
    return false;
}

// Lines and segments

// Whether getSide(corner) is the same for all corners, and not `none`.
static bool LiesToOneSide_F(const Box& box, const auto& getSide, auto none) {
    // A line misses a box exactly when all corners lie strictly on the same side of it. A first
    // corner on the line has the value `none`, which already means a touch.
    const auto first = getSide(box.GetCorner(Box::k_UpperRight));
    return first != none && getSide(box.GetCorner(Box::k_LowerLeft)) == first &&
           getSide(box.GetCorner(Box::k_UpperLeft)) == first && getSide(box.GetCorner(Box::k_LowerRight)) == first;
}

bool Box::IntersectsWith(const Line& l, Unit accuracy) const {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    if (IsEmpty()) return false;
    return !LiesToOneSide_F(
        GetExpanded(accuracy), [&](Point p) { return l.GetSideDistance(p).GetSign(); }, base::k_Zero);
}

bool Box::IntersectsWith(const Segment& s, Unit accuracy) const {
    const Box near = GetExpanded(accuracy) & s.GetBBox();  // no larger than the segment, whatever the box is
    if (near.IsEmpty()) return false;
    if (accuracy == k_NullUnit) return IntersectsWith_G(*this, s, accuracy);  // rounding would hide a touch
    // Testing the endless line is enough here. `near` lies within the bounding box of the segment,
    // and where the line passes through that box it is the segment itself.
    return !LiesToOneSide_F(
        near, [&](Point p) { return GetOrientation_G(s.GetStart(), s.GetEnd(), p); }, k_NoTurn);
}

// Common parts

Box Box::GetIntersection(const Box& b, Unit accuracy) const {
    Assert(!IsEmpty() && !b.IsEmpty(), "!IsEmpty() && !b.IsEmpty()");
    // Boxes that really meet give their exact common part, without any widening.
    if (IntersectsWith(b)) return *this & b;
    if (!GetExpanded(accuracy).IntersectsWith(b)) return {};
    // Each box covers half of the tolerance, so the result lies around the middle of the gap. With
    // accuracy 1, a box ending at 2 and one starting at 2.8 share the strip from 2.3 to 2.5.
    return GetExpanded(accuracy * 0.5) & b.GetExpanded(accuracy * 0.5);
}

SuccessValue_T<Point> Box::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    if (!IntersectsWith(p, accuracy)) return {};
    // For a point in the box, both points are the same and it comes back unchanged.
    return {true, GetNearestPoint(p).GetMidPoint(p)};
}

static Segment Collapse_F(const Segment& piece, Unit accuracy) {
    return piece.IsPoint(accuracy) ? Segment(piece.GetMidPoint(), piece.GetMidPoint()) : piece;
}

SuccessValue_T<Segment> Box::GetIntersectionWithLine(const Line& l, Unit accuracy) const {
    if (!IntersectsWith(l, accuracy)) return {};
    // A box this thin is treated as its diagonal, provided that its ends are finite. If the
    // diagonal yields nothing, the general way below still gives a result.
    if (Segment diagonal;
        IsSegment(accuracy, &diagonal) && IsFinite_G(diagonal.GetStart()) && IsFinite_G(diagonal.GetEnd()))
        if (const auto common = l.GetIntersectionWithSegment(diagonal, accuracy); common.m_Success) return common;

    // Each end is computed from the line itself, so that a near end doesn't suffer from the rounding of a far one.
    const Box room = GetExpanded(accuracy);
    const auto getEnd = [&](Vector way) {
        // The line leaves through one of the two borders that meet in the corner it heads for.
        // With a room from (0, 0) to (4, 4) and the line y = 2x going up, y would be 8 at x = 4,
        // so it leaves through the top at (2, 4).
        const Point corner = room.GetCorner(way.GetExactQuadrant());
        // A vertical line has no single y for an x. Taking that of the corner makes the next test
        // choose the top or bottom border.
        const double y = way.m_X == 0 ? corner.m_Y : l.GetY(corner.m_X);
        const bool leavesSideways = way.m_Y == 0 || (way.m_Y > 0 ? y < corner.m_Y : y > corner.m_Y);
        return room.GetNearestPoint(leavesSideways ? Point(corner.m_X, y) : Point(l.GetX(corner.m_Y), corner.m_Y));
    };
    // Going backward first gives the piece the direction of the line.
    const Segment piece(getEnd(-l.GetDirection()), getEnd(l.GetDirection()));
    return {true, Collapse_F(piece, std::max(accuracy, piece.GetEpsilon()))};
}

// Moves the ends of a piece along its line until their `along` coordinates lie within a range. An end that has to move
// gets the bound exactly. Returns false when all of the piece lies outside by more than the tolerance.
static bool ClipToRange_F(Segment& piece, double Point::*along, double Point::*across, const Range_T<double>& range,
                          double tolerance) {
    Point ends[] = {piece.GetStart(), piece.GetEnd()};
    const double from = ends[0].*along, to = ends[1].*along;
    if (std::max(from, to) < range.GetMin() - tolerance || std::min(from, to) > range.GetMax() + tolerance)
        return false;
    // Computed before either end moves, or the second end would use a wrong slope. A piece across
    // the range has no slope to compute, and 0 avoids a division by zero. Clipping (0, 0) to (10,
    // 5) to the range 2 to 6 gives a slope of 0.5 and the ends (2, 1) and (6, 3).
    const double slope = from == to ? 0 : (ends[1].*across - ends[0].*across) / (to - from);
    for (Point& end : ends) {
        const double border = std::clamp(end.*along, range.GetMin(), range.GetMax());
        // An end within the range keeps its other coordinate exactly, free of rounding.
        if (border != end.*along) end.*across += (border - end.*along) * slope;
        end.*along = border;
    }
    piece = Segment(ends[0], ends[1]);
    return true;
}

SuccessValue_T<Segment> Box::GetIntersectionWithSegment(const Segment& s, Unit accuracy) const {
    if (!Assert(!IsEmpty(), "!IsEmpty()")) return {};
    const Box room = GetExpanded(accuracy);
    // Points are handled first, since they have no direction to clip along. A segment that is a
    // point gives its start, and a box that is a point gives its center.
    if (s.IsPoint(accuracy)) {
        if (!IntersectsWith(s, accuracy)) return {};
        return {true, {s.GetStart(), s.GetStart()}};
    }
    if (Point center; IsPoint(accuracy, &center)) {
        if (!IntersectsWith(s, accuracy)) return {};
        return {true, {center, center}};
    }
    const Unit epsilon = s.GetEpsilon();  // not that of the box: only its borders near the segment matter
    Segment piece = s;
    if (!ClipToRange_F(piece, &Point::m_X, &Point::m_Y, room.m_X, epsilon.ToDouble())) return {};
    // Works on the piece already cut in x. A segment that passes a corner outside may get through
    // the first cut and fails here.
    if (!ClipToRange_F(piece, &Point::m_Y, &Point::m_X, room.m_Y, epsilon.ToDouble())) return {};
    // Rounding may have moved an end a little out of the box, or the two ends past each other.
    piece = {room.GetNearestPoint(piece.GetStart()), room.GetNearestPoint(piece.GetEnd())};
    return {true, Collapse_F(piece, std::max(accuracy, epsilon))};
}

// Other boxes from this one

Box Box::GetImage(const Motion& m, bool* exact) const {
    if (exact) *exact = true;
    // Turning the largest box would only move or enlarge borders that stand for the whole plane,
    // so it stays as it is and counts as exact.
    if (IsEmpty() || m.IsIdentity() || *this == k_BigBox) return *this;
    const Point corners[] = {m(GetCorner(k_UpperRight)), m(GetCorner(k_UpperLeft)), m(GetCorner(k_LowerLeft)),
                             m(GetCorner(k_LowerRight))};
    const auto isLevel = [](Point a, Point b) { return a.m_X == b.m_X || a.m_Y == b.m_Y; };
    // The image is a box again only if the right and top sides are still parallel to the axes, as
    // after a quarter turn. A square of side 2 turned by 45 degrees gets a bounding box of side
    // 2.83, which isn't exact.
    if (exact) *exact = isLevel(corners[3], corners[0]) && isLevel(corners[0], corners[1]);
    return Box(corners[0], corners[1]) | corners[2] | corners[3];
}

Box Box::GetSnappedToGrid(Unit grid) const {
    // Both corners snap on their own, so the size may change along with the position.
    return IsEmpty() ? *this : Box(GetMinPoint().SnapToGrid(grid), GetCorner(k_UpperRight).SnapToGrid(grid));
}

bool Box::WriteToBlock(io::CBlock& block, std::wstring_view name) const {
    if (!IsEmpty()) return BlockForm::WriteToBlock(block, name);
    // An empty box is written as its name with no numbers, since its bounds mean nothing.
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

// An item lies inside when cutting it with the box leaves it unchanged, which includes items that
// touch the border from within.
bool IteratorFilter::Test(const Box& item) const { return Filter_F(*this, item, (box & item) == item); }

bool IteratorFilter::Passes(const Box& item) const {
    return Filter_F(*this, item, box.GetIntersectionType(item, k_NullUnit) == k_OtherInsideThis);
}

bool IteratorFilter::PassesAll() const {
    switch (filter_mode) {
        case base::k_SkipNone: return true;
        // True only if no item could fail: nothing lies outside the whole plane, and nothing can
        // be skipped as inside an empty box.
        case base::k_SkipOutside: return box == k_BigBox;
        case base::k_SkipInside: return box.IsEmpty();
    }
    return Assert(false, k_Never);
}

bool BoundedRegion::Add(const Box& box, Mode mode) {
    // Once the region is the whole plane, it stays so, and further boxes change nothing.
    if (m_State == k_WholePlane || box.IsEmpty()) return false;
    if (mode == k_DropBox) {
        // The state changes here, too, but the result is false: true is kept for a box that didn't
        // fit.
        m_State = k_WholePlane;
        return false;
    }
    if (mode == k_WidenBox) m_Box |= box;
    // Runs after the widening, so that a box just joined is measured against the larger region.
    // Without widening, a box that sticks out by more than the tolerance turns the region into the
    // whole plane, and only that call returns true.
    if (m_Box.GetIntersectionType(box, m_Box.GetEpsilon()) != k_OtherInsideThis) m_State = k_WholePlane;
    return m_State == k_WholePlane;
}

}  // namespace geom
