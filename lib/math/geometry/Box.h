#pragma once

#include "math/geometry/Shape.h"
#include "plinth/Range_T.h"

namespace base {
enum FilterMode : int { k_SkipNone = 0, k_SkipOutside = 1, k_SkipInside = 2 };
}

namespace geom {

class Box : public Relations<Box> {  // axis-parallel and closed; empty when either range is
public:
    constexpr Box() = default;  // empty
    // Two opposite corners in any order.
    constexpr Box(double x1, double y1, double x2, double y2)
        : m_X(std::min(x1, x2), std::max(x1, x2)), m_Y(std::min(y1, y2), std::max(y1, y2)) {}
    constexpr Box(Range_T<double> x, Range_T<double> y) : m_X(x), m_Y(y) {}

    constexpr bool IsEmpty() const { return m_X.IsEmpty() || m_Y.IsEmpty(); }
    constexpr bool operator==(const Box&) const = default;
    constexpr bool operator<(const Box& b) const { return m_X < b.m_X || (!(b.m_X < m_X) && m_Y < b.m_Y); }
    constexpr bool IsEqualTo(const Box& b, Unit accuracy) const;           // bound by bound, inclusive
    constexpr bool IsPoint(Unit accuracy, Point* center = nullptr) const;  // no larger than the accuracy

    // The bounds of a box that is not empty.
    constexpr double GetMinX() const { return m_X.GetMin(); }
    constexpr double GetMaxX() const { return m_X.GetMax(); }
    constexpr double GetMinY() const { return m_Y.GetMin(); }
    constexpr double GetMaxY() const { return m_Y.GetMax(); }

    constexpr Box operator&(const Box& b) const { return {m_X & b.m_X, m_Y & b.m_Y}; }  // the common part
    constexpr Box operator|(const Box& b) const { return {m_X | b.m_X, m_Y | b.m_Y}; }  // the hull
    constexpr Box operator|(Point p) const { return *this | Box(p.m_X, p.m_Y, p.m_X, p.m_Y); }
    constexpr Box GetExpanded(Unit amount) const;  // negative amounts shrink, at last to the empty box
    constexpr Unit GetMagnitude() const;           // the largest of its coordinates and sizes, without sign
    Unit GetEpsilon() const { return IsEmpty() ? k_NullUnit : GetMagnitude().GetEpsilon(); }  // of every shape in it

    using Relations::GetDistance;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const { return GetDistance(Box() | p, bound); }
    Unit GetDistance(const Box& b, Unit bound = k_InfiniteUnit) const;

    using Relations::IntersectsWith;
    constexpr bool IntersectsWith(const Box& b, Unit accuracy) const { return GetExpanded(accuracy).IntersectsWith(b); }
    // The tests under every search: by axis, borders included. An empty box meets nothing.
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

    // Boxes that share a part of their border are neither inside the other.
    using Relations::GetIntersectionType;
    constexpr IntersectionType GetIntersectionType(const Box& b, Unit accuracy) const;

    Point GetCorner(int n) const;  // 1 to 4, counter-clockwise from the upper right
    Segment GetSide(int n) const;  // 0 to 3, counter-clockwise from the right

private:
    constexpr Vector GetGap(const Box& b) const;  // on each axis; of boxes that are not empty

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
    if (IsEmpty() || m_X.GetLength() > accuracy || m_Y.GetLength() > accuracy) return false;
    if (center) *center = {m_X.GetCenter(), m_Y.GetCenter()};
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
    return IsEmpty() || b.IsEmpty() ? bound : std::min(bound, GetGap(b).GetLength());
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

struct IteratorFilter {
    int filter_mode = base::k_SkipNone;
    Box box;
    bool Test(const Box& item) const;
};
extern const Box k_BigBox;  // the whole plane

}  // namespace geom
