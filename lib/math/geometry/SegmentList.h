#pragma once

#include <utility>
#include <vector>

#include "math/geometry/Segment.h"

namespace geom {

// Lists of segments. In a chain every segment ends exactly where the next one starts; in a closed chain the last one
// ends where the first starts.

bool IsPolySegmentSequence_G(const std::vector<Segment>& segments, OpenClosed openClosed);
std::vector<Segment> GetReversedSegments_G(const std::vector<Segment>& segments);

// From each point to the next; a single point gives a segment without length.
std::vector<Segment> PointsToSegments_G(const std::vector<Point>& points);
std::vector<Segment> PointsToPointSegments_G(const std::vector<Point>& points);  // a segment without length for each

// Orders points along the way from a start.
struct SegmentPointOrder {
    Point m_Start;
    Vector m_Direction;

    explicit SegmentPointOrder(const Segment& s) : m_Start(s.GetStart()), m_Direction(s) {}
    SegmentPointOrder(Point start, const Vector& direction) : m_Start(start), m_Direction(direction) {}
    Area GetPlace(Point p) const { return (p - m_Start).GetScalarProductWith(m_Direction); }
    bool operator()(Point a, Point b) const { return GetPlace(a) < GetPlace(b); }
};
void SortPointsAlongDirection_G(std::vector<Point>& points, Point start, const Vector& direction);

// For each segment its own ends and the ends of the part that the two have in common, sorted by x, then y. Points
// within the accuracy of each other are given once.
std::pair<std::vector<Point>, std::vector<Point>> GetSplitPointsOfSegments_G(const Segment& s1, const Segment& s2,
                                                                             Unit accuracy);

// One segment in place of two that follow each other. Without success unless one of them is no larger than the
// accuracy, or the new segment passes their joint within it.
SuccessValue_T<Segment> JoinSegments_G(const Segment& s1, const Segment& s2, Unit accuracy);
// Joins segments along a whole chain. The distances of successive joints from the new segment may add up to the
// accuracy. Success tells that there was something to join. The ends of an open chain stay. For a single segment, the
// result is empty.
SuccessValue_T<std::vector<Segment>> SimplifyPolySegmentSequence_G(const std::vector<Segment>& segments,
                                                                   OpenClosed openClosed, Unit accuracy);
// Cuts the corner at `b` on the way from `a` to `c`. The cut is about as long as the accuracy. It takes equally much
// from both sides, at most the whole of the shorter one.
Segment GetCornerCutSegment_G(Point a, Point b, Point c, Unit accuracy);

// The outline of an open chain that is drawn `width` wide and reaches beyond its ends by `extension`; closed and
// counter-clockwise. Its outer corners are cut straight with `bevel`, else pointed, unless the point would be far off.
std::vector<Segment> ComputeThickPolySegmentOutline_G(const std::vector<Segment>& segments, Unit width, Unit extension,
                                                      bool bevel);
// A segment whose width changes evenly from start to end; each end is cut flat or closed by half a circle.
Polygon ComputeThickSegmentPolygon_G(const Segment& center, Unit startWidth, bool startFlat, Unit endWidth,
                                     bool endFlat);

}  // namespace geom
