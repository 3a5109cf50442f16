#pragma once

#include <algorithm>
#include <vector>

#include "math/geometry/Shape.h"

namespace geom {

class Segment : public Relations<Segment> {  // a straight stretch with a direction; the ends may coincide
public:
    Segment() = default;
    constexpr Segment(Point start, Point end) : m_Start(start), m_End(end) {}
    constexpr Point GetStart() const { return m_Start; }
    constexpr Point GetEnd() const { return m_End; }
    Point GetMidPoint() const;  // the same midpoint, bit for bit, in both directions
    constexpr Segment GetReversed() const { return {m_End, m_Start}; }
    Segment GetImage(const Motion& m) const;
    bool operator==(const Segment&) const = default;
    bool IsEndPoint(Point p, Unit accuracy) const {  // by distance
        return std::min(p.GetDistanceSquareTo(m_Start), p.GetDistanceSquareTo(m_End)) <= accuracy.GetSquare();
    }
    // Appends evenly spaced points from the start on; the end is one of them when asked for.
    void GetApproximationPointsByCount(int count, bool lastPointToo, std::vector<Point>& points) const;

    Point GetNearestPoint(const Point& p) const;  // `p` itself when it lies on the segment
    // Searches ask these most, so they are written out.
    using Relations::GetDistance;
    using Relations::IntersectsWith;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const;
    Unit GetDistance(const Segment& s, Unit bound = k_InfiniteUnit) const;
    bool IntersectsWith(const Point& p, Unit accuracy) const { return GetDistance(p) <= accuracy; }
    bool IntersectsWith(const Segment& s, Unit accuracy) const;

private:
    Point m_Start, m_End;
};
class Line : public Relations<Line> {  // a x + b y + c = 0; the unit normal (a, b) points to the left
public:
    Line() = default;  // the x axis
    Line(Point from, Point to);
    Unit GetSignedDistance(Point p) const { return m_A * p.m_X + m_B * p.m_Y + m_C; }  // positive on the left
    using Relations::GetDistance;
    using Relations::IntersectsWith;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const {
        return std::min(bound, GetSignedDistance(p).GetAbs());
    }
    bool IntersectsWith(const Point& p, Unit accuracy) const { return GetDistance(p) <= accuracy; }
    Segment GetSegmentInBox(const Box& box) const;
    Line GetImage(const Motion& m) const;
    double m_A = 0, m_B = 1, m_C = 0;
};

}  // namespace geom
