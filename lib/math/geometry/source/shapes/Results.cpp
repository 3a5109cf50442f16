/*
 * Holds the small result types that geometric queries return: a length with its segment, up to two
 * intersections, and a shape that is either an arc or a circumference. The intersection types
 * convert from points to segments to arcs, carrying the success flags along, so a simple result
 * can be passed on as a more general one.
 */
#include "math/geometry/Results.h"

#include <tuple>

namespace geom {

// Stands in with a vertical segment from the origin, so that length and segment agree.
DistanceSegment::DistanceSegment(Unit length) : m_Length(length), m_Segment({0, 0}, {0, length.ToDouble()}) {}

DistanceSegment::DistanceSegment(const Segment& s)
    : m_Length(GetHypotenuse_G(s.GetEnd().m_X - s.GetStart().m_X, s.GetEnd().m_Y - s.GetStart().m_Y)), m_Segment(s) {}

DistanceSegment DistanceSegment::GetReversed() const {
    DistanceSegment reversed = *this;
    reversed.m_Segment = m_Segment.GetReversed();
    return reversed;
}

bool DistanceSegment::operator<(const DistanceSegment& other) const {
    const auto getKey = [](const DistanceSegment& d) {
        // Start and end break ties between equal lengths, so different segments of one length
        // still have a fixed order.
        return std::tuple(d.m_Length.ToDouble(), d.m_Segment.GetStart(), d.m_Segment.GetEnd());
    };
    return getKey(*this) < getKey(other);
}

// Arcs after the second are dropped.
ArcIntersections::ArcIntersections(const std::vector<Arc>& arcs) {
    if (arcs.size() > 0) first = {true, arcs[0]};
    if (arcs.size() > 1) second = {true, arcs[1]};
}

SegmentIntersections::SegmentIntersections(const Crossings& points) {
    // A point becomes a segment with equal ends.
    const auto makeSegment = [](const SuccessValue_T<Point>& p) {
        return SuccessValue_T<Segment>{p.m_Success, Segment(p.m_Value, p.m_Value)};
    };
    first = makeSegment(points.first);
    second = makeSegment(points.second);
}

ArcIntersections::ArcIntersections(const SegmentIntersections& segments) {
    const auto makeArc = [](const SuccessValue_T<Segment>& s) {
        return SuccessValue_T<Arc>{s.m_Success, Arc(s.m_Value.GetStart(), s.m_Value.GetEnd())};
    };
    first = makeArc(segments.first);
    second = makeArc(segments.second);
}

std::vector<Arc> ArcIntersections::GetArcs() const {
    std::vector<Arc> arcs;
    if (first.m_Success) arcs.push_back(first.m_Value);
    // The second result counts only if the first one is set, so first has to be filled before
    // second.
    if (first.m_Success && second.m_Success) arcs.push_back(second.m_Value);
    return arcs;
}

// A circumference passes as an arc only when its radius is within accuracy, and then shrinks to
// its centre. The arc pointer may be null, and on failure its target is left unchanged.
bool ArcOrCircumference::GetArc(Unit accuracy, Arc* arc) const {
    if (!m_IsArc && m_Circumference.m_Radius > accuracy) return false;
    if (arc) *arc = m_IsArc ? m_Arc : Arc(m_Circumference.m_Center, m_Circumference.m_Center);
    return true;
}

bool ArcOrCircumference::IsPoint(Unit accuracy, Point* point) const {
    return m_IsArc ? m_Arc.IsPoint(accuracy, point) : m_Circumference.IsPoint(accuracy, point);
}

Point ArcOrCircumference::GetStartPoint() const {
    // A circumference has no start of its own, so its rightmost point serves: centre (1, 2) with
    // radius 3 gives (4, 2).
    return m_IsArc ? m_Arc.GetStart() : m_Circumference.m_Center + Vector(m_Circumference.m_Radius.ToDouble(), 0);
}

}  // namespace geom
