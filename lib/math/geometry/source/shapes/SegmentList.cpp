/*
 * Works on lists of segments, mainly chains in which one segment ends exactly where the next one
 * starts. It builds chains from points, reverses and simplifies them, and computes the closed
 * outline of a chain that has a width. The chain condition is compared without tolerance, so code
 * that edits a chain must copy the joints rather than compute them twice. The outline is put
 * together from two caps and two offset chains, the second of them made from the reversed chain.
 */
#include "math/geometry/SegmentList.h"

#include <algorithm>
#include <cmath>

#include "math/geometry/ArcList.h"
#include "math/geometry/Box.h"
#include "math/geometry/Results.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Segment"};

static bool IsExactPoint_F(const Segment& s) { return s.GetStart() == s.GetEnd(); }

bool IsPolySegmentSequence_G(const std::vector<Segment>& segments, OpenClosed openClosed) {
    for (size_t i = 1; i < segments.size(); ++i)
        if (segments[i - 1].GetEnd() != segments[i].GetStart()) return false;
    // An empty list is a valid sequence, open or closed.
    return segments.empty() || openClosed == k_Open || segments.back().GetEnd() == segments.front().GetStart();
}

std::vector<Segment> GetReversedSegments_G(const std::vector<Segment>& segments) {
    // Reverses both the order and the single segments, so a chain stays a chain.
    std::vector<Segment> reversed(segments.size());
    std::transform(segments.rbegin(), segments.rend(), reversed.begin(),
                   [](const Segment& s) { return s.GetReversed(); });
    return reversed;
}

std::vector<Segment> PointsToSegments_G(const std::vector<Point>& points) {
    // A single point would otherwise give no segment; n points give n - 1.
    if (points.size() == 1) return PointsToPointSegments_G(points);
    std::vector<Segment> segments;
    segments.reserve(points.size());
    for (size_t i = 1; i < points.size(); ++i) segments.emplace_back(points[i - 1], points[i]);
    return segments;
}

std::vector<Segment> PointsToPointSegments_G(const std::vector<Point>& points) {
    std::vector<Segment> segments;
    segments.reserve(points.size());
    for (const Point& p : points) segments.emplace_back(p, p);
    return segments;
}

void SortPointsAlongDirection_G(std::vector<Point>& points, Point start, const Vector& direction) {
    std::sort(points.begin(), points.end(), SegmentPointOrder(start, direction));
}

std::pair<std::vector<Point>, std::vector<Point>> GetSplitPointsOfSegments_G(const Segment& s1, const Segment& s2,
                                                                             Unit accuracy) {
    std::vector<Point> first = {s1.GetStart(), s1.GetEnd()}, second = {s2.GetStart(), s2.GetEnd()};
    const SuccessValue_T<Segment> common = s1.GetIntersectionWithSegment(s2, accuracy);
    for (std::vector<Point>* points : {&first, &second}) {
        // A common part that is a single point adds it twice; the removal of near duplicates drops
        // the repeat. That sort gets no direction, so the points needn't follow the way along the
        // segment.
        if (common.m_Success) points->insert(points->end(), {common.m_Value.GetStart(), common.m_Value.GetEnd()});
        SortRemoveNearDuplicates_T(*points, accuracy);
    }
    return {std::move(first), std::move(second)};
}

// Fewer segments

SuccessValue_T<Segment> JoinSegments_G(const Segment& s1, const Segment& s2, Unit accuracy) {
    const Point joint = s1.GetEnd();
    Assert(joint == s2.GetStart(), "s1.GetEnd() == s2.GetStart()");
    const Segment joined(s1.GetStart(), s2.GetEnd());
    const auto isSmall = [accuracy](const Segment& s) { return s.GetBBox().GetMaxDimension() <= accuracy; };
    // A segment no larger than accuracy is absorbed whatever the angle. Otherwise the dropped
    // joint must be near the new segment: (0, 0), (5, 0.1), (10, 0) join for accuracy 0.2 but not
    // for 0.05.
    if (!isSmall(s1) && !isSmall(s2) && joined.GetDistance(joint) > accuracy) return {};
    return {true, joined};
}

SuccessValue_T<std::vector<Segment>> SimplifyPolySegmentSequence_G(const std::vector<Segment>& segments,
                                                                   OpenClosed openClosed, Unit accuracy) {
    Assert(IsPolySegmentSequence_G(segments, openClosed), "IsPolySegmentSequence_G (segs, open_closed)");
    if (segments.size() < 2) return {};
    std::vector<Segment> kept;
    Segment current = segments.front();
    Unit budget = accuracy;
    for (auto next = segments.begin() + 1; next != segments.end(); ++next) {
        if (const auto joined = JoinSegments_G(current, *next, budget); joined.m_Success) {
            // The deviations of successive joins add up, so each uses part of the allowance. With
            // accuracy 1, a joint dropped at distance 0.4 leaves 0.6. Without this, a gentle curve
            // could be flattened step by step into one segment.
            budget -= joined.m_Value.GetDistance(current.GetEnd());
            current = joined.m_Value;
        } else {
            kept.push_back(current);
            current = *next;
            budget = accuracy;
        }
    }
    kept.push_back(current);
    // In a closed chain the last segment may also absorb the first. The result then starts at the
    // former last corner, and a lone segment isn't joined to itself.
    if (openClosed == k_Closed && kept.size() > 1) {
        if (const auto joined = JoinSegments_G(kept.back(), kept.front(), budget); joined.m_Success) {
            kept.front() = joined.m_Value;
            kept.pop_back();
        }
    }
    // Braces evaluate from left to right, so the size is read before the vector is moved away.
    return {kept.size() < segments.size(), std::move(kept)};
}

Segment GetCornerCutSegment_G(Point a, Point b, Point c, Unit accuracy) {
    if (a.IsEqualTo(b, accuracy) || b.IsEqualTo(c, accuracy) || a.IsEqualTo(c, accuracy)) return {a, c};
    const Segment toA(b, a), toC(b, c);
    // One leg folds back so closely that the end of the shorter leg lies on the longer one, and
    // the cut goes across there. This also catches an angle of zero before the division below.
    if (toA.IntersectsWith(c, accuracy)) return {toA.GetNearestPoint(c), c};
    if (toC.IntersectsWith(a, accuracy)) return {a, toC.GetNearestPoint(a)};
    const double angle = (a - b).GetAzimuth().GetMinAngleTo((c - b).GetAzimuth()).ToDouble();
    // The legs are about accuracy apart at accuracy / angle from the corner: 0.01 and 0.05 give
    // 0.2. The cut never goes past the end of a leg.
    const Unit cut = std::min({toA.GetLength(), toC.GetLength(), accuracy / angle});
    return {b + (a - b).GetWithLength(cut), b + (c - b).GetWithLength(cut)};
}

// Segments with a width

// The cap leads from the left side of the start, round behind it, to the right side.
static std::vector<Segment> GetThickSegmentCap_F(const Segment& s, Unit width, Unit extension) {
    const Vector left = Vector(s).GetNormal(width * 0.5), back = Vector(s).GetWithLength(-extension);
    // For a segment from (0, 0) to (10, 0), width 2 and extension 1, the corners are (0, 1), (-1,
    // 1), (-1, -1), (0, -1).
    const Point corners[] = {s.GetStart() + left, s.GetStart() + left + back, s.GetStart() - left + back,
                             s.GetStart() - left};
    std::vector<Segment> cap;
    for (int i = 0; i < 3; ++i)
        if ((i == 1 ? width : extension) != k_NullUnit) cap.emplace_back(corners[i], corners[i + 1]);
    return cap;
}

// The point where two neighbours of an offset chain meet, when each is extended by the given multiple of its length.
static SuccessValue_T<Point> GetJoint_F(const Segment& s, const Segment& next, double extension) {
    const Segment longer(s.GetStart(), s.GetEnd() + Vector(s) * extension);
    const Segment earlier(next.GetStart() - Vector(next) * extension, next.GetEnd());
    const SuccessValue_T<Segment> common = longer.GetIntersectionWithSegment(earlier, 0);
    // If the two overlap, the middle of the common part is the joint.
    return {common.m_Success, common.m_Value.GetMidPoint()};
}

// Offsets a chain to the right. None of its segments may be a point.
static std::vector<Segment> GetOffsetPolySegments_F(const std::vector<Segment>& segments, Unit distance, bool bevel) {
    if (distance == k_NullUnit) return segments;
    std::vector<Segment> offset;
    Point start;
    Segment last;  // the last offset segment, before the next one cuts it
    for (const Segment& s : segments) {
        const Segment next = s - Vector(s).GetNormal(distance);
        if (&s == &segments.front()) {
            start = next.GetStart();
        } else {
            // The pending segment starts at the previous joint but still has its uncut end. It is
            // added only when its successor shows where to cut it.
            const Segment open(start, last.GetEnd());
            SuccessValue_T<Point> joint = GetJoint_F(open, next, 0);
            // On the outer side of a bend the offsets don't meet, so they are extended to a sharp
            // corner, by at most ten times their length. If that fails, or with bevel, a straight
            // link closes the gap.
            if (!joint.m_Success && !bevel) joint = GetJoint_F(open, next, 10);
            offset.emplace_back(start, joint.m_Success ? joint.m_Value : last.GetEnd());
            start = joint.m_Success ? joint.m_Value : next.GetStart();
            if (!joint.m_Success) offset.emplace_back(last.GetEnd(), start);
        }
        last = next;
    }
    offset.emplace_back(start, last.GetEnd());
    return offset;
}

std::vector<Segment> ComputeThickPolySegmentOutline_G(const std::vector<Segment>& segments, Unit width, Unit extension,
                                                      bool bevel) {
    std::vector<Segment> way = segments;
    // Point segments have no direction to offset along. Dropping them leaves the chain connected,
    // as their ends are equal.
    std::erase_if(way, IsExactPoint_F);
    if (way.empty()) return segments.empty() ? way : std::vector{segments.front()};
    Assert(IsPolySegmentSequence_G(way, k_Open), "IsPolySegmentSequence_G (segs, k_Open)");

    const std::vector<Segment> back = GetReversedSegments_G(way);
    std::vector<Segment> outline = GetThickSegmentCap_F(way.front(), width, extension);
    // Without width and extension there is no outline, and the loop below needs a last segment to
    // continue from.
    if (outline.empty()) return {};
    // Offsetting to the right along the chain and then along its reverse covers both sides, so the
    // outline runs counterclockwise round a straight chain.
    for (const std::vector<Segment>& part :
         {GetOffsetPolySegments_F(way, width * 0.5, bevel), GetThickSegmentCap_F(back.front(), width, extension),
          GetOffsetPolySegments_F(back, width * 0.5, bevel)}) {
        const Point joint = outline.back().GetEnd();
        // Starts the part at the exact end of the previous one, since separately computed corners
        // may differ by rounding.
        outline.emplace_back(joint, part.front().GetEnd());
        outline.insert(outline.end(), part.begin() + 1, part.end());
    }
    // Closes the ring in the same way, once the last end is known.
    outline.front() = Segment(outline.back().GetEnd(), outline.front().GetEnd());
    return outline;
}

}  // namespace geom
