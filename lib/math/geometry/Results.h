#pragma once

// The results of operations on simple shapes. Some results hold shapes, so this header needs the headers of the shapes,
// and these include it at their end. To use a shape, it is enough to include the header of the shape.

#include <vector>

#include "math/geometry/Arc.h"
#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Circumference.h"
#include "math/geometry/Line.h"
#include "math/geometry/Segment.h"
#include "math/geometry/SuccessValue_T.h"

namespace geom {

// The closest approach of two shapes, from the first to the second. A search passes the best approach so far and gets
// it back unless there is a better one. Comparisons go by length, then start, then end, without any tolerance. So they
// also decide between approaches of equal length.
struct DistanceSegment {
    Unit m_Length;
    Segment m_Segment;

    // Only a bound for a search. Its segment leads from (0, 0) to (0, length).
    explicit DistanceSegment(Unit length = k_InfiniteUnit);
    explicit DistanceSegment(const Segment& s);
    DistanceSegment(Point from, Point to) : DistanceSegment(Segment(from, to)) {}
    Unit GetLength() const { return m_Length; }
    DistanceSegment GetReversed() const;
    bool operator==(const DistanceSegment&) const = default;
    bool operator<(const DistanceSegment& other) const;
    bool operator>(const DistanceSegment& other) const { return other < *this; }
    bool operator<=(const DistanceSegment& other) const { return !(other < *this); }
    bool operator>=(const DistanceSegment& other) const { return !(*this < other); }
};

struct Crossings {  // up to two points; without a first one, the second is ignored
    SuccessValue_T<Point> first, second;

    Crossings() = default;
    explicit Crossings(SuccessValue_T<Point> point) : first(point) {}
    explicit Crossings(Point point) : first{true, point} {}
    Crossings(Point one, Point two) : first{true, one}, second{true, two} {}
    int GetCount() const { return first.m_Success ? 1 + second.m_Success : 0; }
};

struct SegmentIntersections {  // up to two pieces; a point is a segment without length
    SuccessValue_T<Segment> first, second;

    SegmentIntersections() = default;
    explicit SegmentIntersections(const SuccessValue_T<Segment>& segment) : first(segment) {}
    SegmentIntersections(const SuccessValue_T<Segment>& one, const SuccessValue_T<Segment>& two)
        : first(one), second(two) {}
    explicit SegmentIntersections(const Crossings& points);
};

struct ArcIntersections {  // up to two pieces; a point is an arc without length
    SuccessValue_T<Arc> first, second;

    ArcIntersections() = default;
    explicit ArcIntersections(const Arc& arc) : first{true, arc} {}
    explicit ArcIntersections(const SuccessValue_T<Arc>& arc) : first(arc) {}
    ArcIntersections(const Arc& one, const Arc& two) : first{true, one}, second{true, two} {}
    explicit ArcIntersections(const std::vector<Arc>& arcs);  // the first two of them
    explicit ArcIntersections(const Crossings& points) : ArcIntersections(SegmentIntersections(points)) {}
    explicit ArcIntersections(const SegmentIntersections& segments);
    std::vector<Arc> GetArcs() const;
};

struct ArcOrCircumference {  // a piece of a circle, or all of it; a point is a circle of radius 0
    bool m_IsArc = false;
    Arc m_Arc;
    Circumference m_Circumference;

    explicit ArcOrCircumference(const Arc& arc) : m_IsArc(true), m_Arc(arc) {}
    explicit ArcOrCircumference(const Circumference& circle) : m_Circumference(circle) {}
    explicit ArcOrCircumference(Point point) : m_Circumference(point, 0) {}
    bool GetArc(Unit accuracy, Arc* arc) const;  // a circle with a radius up to the accuracy gives a point
    bool IsPoint(Unit accuracy, Point* point) const;
    Point GetStartPoint() const;  // for a circle, its rightmost point
};
inline std::vector<ArcOrCircumference> ToArcOrCircumferences_G(const std::vector<Arc>& arcs) {
    return std::vector<ArcOrCircumference>(arcs.begin(), arcs.end());
}

}  // namespace geom
