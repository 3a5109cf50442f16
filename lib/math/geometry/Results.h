#pragma once

#include <vector>

#include "math/geometry/Arc.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Segment.h"

namespace geom {

template <class T>
struct SuccessValue_T {  // without success the value is all zeros, or for an edit the unchanged input
    bool m_Success = false;
    T m_Value{};
};
struct DistanceSegment {  // a closest approach, from the first shape to the second
    Unit m_Length;
    Segment m_Segment;
    explicit DistanceSegment(Unit length = k_InfiniteUnit);  // a bound: the segment (0, 0) to (0, length)
    explicit DistanceSegment(const Segment& s);
    DistanceSegment(Point from, Point to);
    Unit GetLength() const { return m_Length; }
    DistanceSegment GetReversed() const;
    bool operator==(const DistanceSegment&) const = default;
    bool operator<(const DistanceSegment& other) const;  // by length, start, end; exact. Also >, <=, >=
};
struct Crossings {  // up to two points; without the first there is none
    SuccessValue_T<Point> first, second;
    int GetCount() const;
};
struct SegmentIntersections {
    SuccessValue_T<Segment> first, second;
};                         // a point is a segment without length
struct ArcIntersections {  // a point is an arc without length; made from each of the two records above, from arcs and
                           // vectors of them
    SuccessValue_T<Arc> first, second;
    std::vector<Arc> GetArcs() const;
};
struct ArcOrCircumference {  // a piece of a circle, or all of it
    bool m_IsArc = false;
    Arc m_Arc;
    Circumference m_Circumference;
    bool GetArc(Unit accuracy, Arc*arc) const, IsPoint(Unit accuracy, Point*point) const;
};

}  // namespace geom
