#pragma once

#include <vector>

#include "math/geometry/Shape.h"
#include "plinth/Range_T.h"

namespace base {
enum FilterMode : int { k_SkipNone = 0, k_SkipOutside = 1, k_SkipInside = 2 };
}

namespace geom {

// An axis-parallel rectangle with its border; empty when either range is. A box with a bound at `k_InfiniteUnit` has no
// end there: half planes, quadrants and the whole plane are boxes, too.
class Box : public Relations<Box> {
public:
    // Corners have the number of the quadrant that they lie in, seen from the centre. Sides run counter-clockwise.
    enum Corner : int { k_UpperRight = 1, k_UpperLeft = 2, k_LowerLeft = 3, k_LowerRight = 4 };
    enum Side : int { k_Right = 0, k_Top = 1, k_Left = 2, k_Bottom = 3 };

    constexpr Box() = default;  // empty
    // Two opposite corners in any order.
    constexpr Box(double x1, double y1, double x2, double y2)
        : m_X(std::min(x1, x2), std::max(x1, x2)), m_Y(std::min(y1, y2), std::max(y1, y2)) {}
    constexpr Box(Point a, Point b) : Box(a.m_X, a.m_Y, b.m_X, b.m_Y) {}
    explicit Box(const Segment& diagonal);
    constexpr Box(Range_T<double> x, Range_T<double> y) : m_X(x), m_Y(y) {}
    Box(Point center, Unit width, Unit height);
    Box(Point center, Unit size) : Box(center, size, size) {}
    Box(int quadrant, Point origin);  // all of that quadrant, seen from `origin`

    constexpr bool IsEmpty() const { return m_X.IsEmpty() || m_Y.IsEmpty(); }
    constexpr bool operator==(const Box&) const = default;
    constexpr bool operator<(const Box& b) const {  // by x range, then y range; empty ranges come last
        return m_X < b.m_X || (!(b.m_X < m_X) && m_Y < b.m_Y);
    }
    // Compares bound by bound. A difference of exactly the accuracy is allowed. All empty boxes are equal.
    constexpr bool IsEqualTo(const Box& b, Unit accuracy) const;

    // The bounds of a box that is not empty.
    constexpr double GetMinX() const { return m_X.GetMin(); }
    constexpr double GetMaxX() const { return m_X.GetMax(); }
    constexpr double GetMinY() const { return m_Y.GetMin(); }
    constexpr double GetMaxY() const { return m_Y.GetMax(); }
    constexpr Range_T<double> GetXRange() const { return m_X; }
    constexpr Range_T<double> GetYRange() const { return m_Y; }

    constexpr Point GetCenter() const { return {m_X.GetCenter(), m_Y.GetCenter()}; }
    constexpr Point GetMinPoint() const { return {GetMinX(), GetMinY()}; }
    constexpr Area GetArea() const { return m_X.GetLength() * m_Y.GetLength(); }
    constexpr Unit GetMaxDimension() const { return std::max(m_X.GetLength(), m_Y.GetLength()); }
    constexpr Unit GetMinSize() const { return std::min(m_X.GetLength(), m_Y.GetLength()); }

    // Whether the box is no larger than the accuracy, in both directions or in at least one. The optional targets, its
    // centre and its first diagonal, are written only when the result is true.
    constexpr bool IsPoint(Unit accuracy, Point* center = nullptr) const;
    bool IsSegment(Unit accuracy, Segment* diagonal = nullptr) const;

    constexpr Box operator&(const Box& b) const { return {m_X & b.m_X, m_Y & b.m_Y}; }  // the common part
    constexpr Box operator|(const Box& b) const { return {m_X | b.m_X, m_Y | b.m_Y}; }  // the hull
    constexpr Box operator|(Point p) const { return *this | Box(p.m_X, p.m_Y, p.m_X, p.m_Y); }
    constexpr Box& operator|=(const Box& b) { return *this = *this | b; }
    constexpr Box& operator|=(Point p) { return *this = *this | p; }
    constexpr Box GetExpanded(Unit amount) const;  // negative amounts shrink, at last to the empty box
    constexpr void Expand(Unit amount) { *this = GetExpanded(amount); }
    constexpr Unit GetMagnitude() const;  // the largest of its coordinates and sizes, without sign
    // The tolerance for the box and for every shape in it.
    Unit GetEpsilon() const { return IsEmpty() ? k_NullUnit : GetMagnitude().GetEpsilon(); }

    using Relations::GetDistance;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const { return GetDistance(Box() | p, bound); }
    Unit GetDistance(const Box& b, Unit bound = k_InfiniteUnit) const;

    // When the two meet, both ends of the result are one common point. For a box this is the middle of the common part.
    // For a line it is the foot of the centre or, if that lies outside, the crossing with the diagonal on that side.
    // For a segment it is the end that lies inside, the segment's middle if both do, or else the point where it enters.
    using Relations::GetDistanceSegment;
    DistanceSegment GetDistanceSegment(const Box& b, const DistanceSegment& best) const;
    DistanceSegment GetDistanceSegment(const Line& l, const DistanceSegment& best) const;
    DistanceSegment GetDistanceSegment(const Segment& s, const DistanceSegment& best) const;

    using Relations::IntersectsWith;
    // These three grow the box by the accuracy on each axis.
    constexpr bool IntersectsWith(const Box& b, Unit accuracy) const { return GetExpanded(accuracy).IntersectsWith(b); }
    bool IntersectsWith(const Segment& s, Unit accuracy) const;
    bool IntersectsWith(const Line& l, Unit accuracy) const;
    // Every search rests on these tests. They compare axis by axis, borders included. An empty box meets nothing.
    constexpr bool IntersectsWith(const Box& b) const { return !(*this & b).IsEmpty(); }
    constexpr bool IntersectsWith(Point p, Unit accuracy = 0) const {
        const double a = accuracy.ToDouble();
        return IntersectsWith(Box(p.m_X - a, p.m_Y - a, p.m_X + a, p.m_Y + a));
    }

    // Whether the boxes are no farther apart than `distance`, without rounding their borders.
    constexpr bool IsWithin(const Box& b, Unit distance) const {
        return !IsEmpty() && !b.IsEmpty() && distance >= k_NullUnit &&
               GetGap(b).GetLengthSquare() <= distance.GetSquare();
    }

    // When two boxes share a part of their border, neither is inside the other.
    using Relations::GetIntersectionType;
    constexpr IntersectionType GetIntersectionType(const Box& b, Unit accuracy) const;

    Point GetCorner(int corner) const;
    std::vector<Point> GetCorners(CwCcw direction) const;  // from the upper right; if clockwise, from the lower right
    Segment GetSide(int side) const;
    std::vector<Segment> GetSides(CwCcw direction = k_CCW) const;  // a loop from the upper right; none when empty
    Segment GetDiagonal(int corner) const;                         // to that corner, from the opposite one

    Point GetNearestPoint(Point p) const;  // `p` itself when it lies in the box
    Point GetCornerFacing(Point p) const;  // in the quadrant of `p`, seen from the centre
    Segment GetSideFacing(Point p) const;  // for points outside; the diagonals divide the plane among the sides
    Point GetRandomPoint() const;
    // Whether all of the box lies in one quadrant seen from a point.
    bool GetQuadrant(Point origin, int* quadrant = nullptr) const;
    // The half plane lies on the left of the line and includes it.
    bool IntersectsWithHalfPlane(const Line& border) const;

    // What the box has in common with another shape within the accuracy. Boxes that only come near each other share a
    // strip halfway between them. A point outside moves halfway to the box. Lines and segments keep their direction and
    // are cut at the border of the box grown by the accuracy.
    Box GetIntersection(const Box& b, Unit accuracy) const;
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithLine(const Line& l, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;

    // The box round the image of this one; `exact` tells whether the image is a box itself.
    Box GetImage(const Motion& m, bool* exact = nullptr) const;
    Box GetTransformed(const Transformation& t, bool* exact = nullptr) const { return GetImage(t, exact); }
    Box GetSnappedToGrid(Unit grid) const;  // bound by bound
    constexpr Box GetSwappedXY() const { return {m_Y, m_X}; }

    // Its lower left and upper right corners. An empty box is written without numbers and doesn't read back.
    static constexpr io::ReadError k_MissingCode = k_ItemBad;
    std::array<double, 4> GetNumbers() const { return {GetMinX(), GetMinY(), GetMaxX(), GetMaxY()}; }
    static std::optional<Box> FromNumbers(const std::array<double, 4>& n) { return Box(n[0], n[1], n[2], n[3]); }
    bool WriteToBlock(io::CBlock& block, std::wstring_view name) const;

private:
    constexpr Vector GetGap(const Box& b) const;  // the gap on each axis, for boxes that are not empty

    Range_T<double> m_X, m_Y;
};

constexpr Box Box::GetExpanded(Unit amount) const {
    const double a = amount.ToDouble();
    if (IsEmpty() || a == 0) return *this;
    if (-2 * a > m_X.GetLength() || -2 * a > m_Y.GetLength()) return {};
    return {m_X.GetExpanded(a), m_Y.GetExpanded(a)};
}

constexpr bool Box::IsEqualTo(const Box& b, Unit accuracy) const {
    if (IsEmpty() || b.IsEmpty()) return IsEmpty() && b.IsEmpty();
    const auto isNear = [accuracy](double one, double other) { return Unit(one - other).GetAbs() <= accuracy; };
    return isNear(GetMinX(), b.GetMinX()) && isNear(GetMaxX(), b.GetMaxX()) &&  //
           isNear(GetMinY(), b.GetMinY()) && isNear(GetMaxY(), b.GetMaxY());
}

constexpr bool Box::IsPoint(Unit accuracy, Point* center) const {
    if (IsEmpty() || GetMaxDimension() > accuracy) return false;
    if (center) *center = GetCenter();
    return true;
}

constexpr Unit Box::GetMagnitude() const {
    return std::max({-GetMinX(), GetMaxX(), -GetMinY(), GetMaxY(), m_X.GetLength(), m_Y.GetLength()});
}

constexpr Vector Box::GetGap(const Box& b) const {
    return {std::max({0.0, m_X.GetMin() - b.m_X.GetMax(), b.m_X.GetMin() - m_X.GetMax()}),
            std::max({0.0, m_Y.GetMin() - b.m_Y.GetMax(), b.m_Y.GetMin() - m_Y.GetMax()})};
}

inline Unit Box::GetDistance(const Box& b, Unit bound) const {
    return LimitDistance_G(IsEmpty() || b.IsEmpty() ? bound : GetGap(b).GetLength(), bound);
}

constexpr IntersectionType Box::GetIntersectionType(const Box& b, Unit accuracy) const {
    const double a = accuracy.ToDouble();
    const auto isInside = [a](const Box& in, const Box& out) {
        return out.GetMinX() + a < in.GetMinX() && out.GetMinY() + a < in.GetMinY() &&  //
               out.GetMaxX() - a > in.GetMaxX() && out.GetMaxY() - a > in.GetMaxY();
    };
    if (!GetExpanded(accuracy).IntersectsWith(b)) return k_NoIntersection;
    return isInside(*this, b) ? k_ThisInsideOther : isInside(b, *this) ? k_OtherInsideThis : k_Intersecting;
}

inline constexpr Box k_BigBox(-k_InfiniteUnit.ToDouble(), -k_InfiniteUnit.ToDouble(), k_InfiniteUnit.ToDouble(),
                              k_InfiniteUnit.ToDouble());  // the whole plane

struct IteratorFilter {  // chooses by their boxes which items a walk visits
    base::FilterMode filter_mode = base::k_SkipNone;
    Box box;

    bool Test(const Box& item) const;    // an item that touches the border from inside counts as inside
    bool Passes(const Box& item) const;  // the same, but such an item doesn't count as inside
    bool PassesAll() const;              // whether nothing is ever skipped
};

// A box that grows with what is added, until it has to stand for the whole plane.
class BoundedRegion {
public:
    enum State : int { k_Bounded = 0, k_WholePlane = 1 };
    enum Mode : int { k_WidenBox = 0, k_KeepBox = 1, k_DropBox = 2 };

    explicit BoundedRegion(State state = k_Bounded) : m_State(state) {}
    explicit BoundedRegion(const Box& box) : m_Box(box) {}
    void Set(const Box& box) { *this = BoundedRegion(box); }
    void SetWholePlane() { *this = BoundedRegion(k_WholePlane); }
    Box GetBox() const { return m_State == k_WholePlane ? k_BigBox : m_Box; }

    // `k_WidenBox` first widens the region's box by the added one. If the added box then doesn't lie well inside, the
    // region becomes the whole plane, and the result is true. `k_DropBox` makes the region the whole plane at once, but
    // the result is false. It is also false for a region that was the whole plane before.
    bool Add(const Box& box, Mode mode);

private:
    Box m_Box;
    State m_State = k_Bounded;
};

// A cheap box round any shape: the quick box, for shapes that have one. `GetExpandedBBox_T` expands this box, and
// `GetExpandedOwnBBox_T` expands the exact one.
template <class T>
Box GetBBox_T(const T& shape) {
    if constexpr (requires { shape.GetQuickBBox(); })
        return shape.GetQuickBBox();
    else
        return shape.GetBBox();
}
template <class T>
Box GetExpandedBBox_T(const T& shape, Unit amount) {
    return GetBBox_T(shape).GetExpanded(amount);
}
template <class T>
Box GetExpandedOwnBBox_T(const T& shape, Unit amount) {
    return shape.GetBBox().GetExpanded(amount);
}

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations return
