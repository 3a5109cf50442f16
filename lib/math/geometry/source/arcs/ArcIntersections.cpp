#include <algorithm>

#include "math/geometry/ArcList.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

namespace {

bool IsFullCircle_F(const Edge& e) { return !e.IsStraight() && e.GetStart() == e.GetEnd(); }

// A number that grows from 0 to 1 along an edge. On a full circle it means nothing.
double GetPlace_F(const Edge& e, Point p) {
    const double fromStart = (p - e.GetStart()).GetLength().ToDouble(), toEnd = (p - e.GetEnd()).GetLength().ToDouble();
    return fromStart == 0 ? 0 : fromStart / (fromStart + toEnd);
}

// A point on both edges stays as it is; others move halfway between the two.
Point GetHalfway_F(const Edge& p, const Edge& q, Point x) {
    const Point onP = p.GetNearestPoint(x), onQ = q.GetNearestPoint(x);
    return onP.IsEqualTo(onQ, x.GetEpsilon()) ? x : onP.GetMidPoint(onQ);
}

// The piece that runs along both edges, in the direction of p, with the mean of their heights.
Arc MakeCommonPiece_F(const Edge& p, const Edge& q, Point from, Point to) {
    const Arc alongP = p.GetArc().GetPiece(from, to);
    const Arc ahead = q.GetArc().GetPiece(from, to), back = q.GetArc().GetPiece(to, from).GetReversed();
    const auto getGap = [&](const Arc& arc) { return arc.GetMidPoint().GetDistance(alongP.GetMidPoint()); };
    const Arc& alongQ = getGap(back) < getGap(ahead) ? back : ahead;
    return Arc(from, to, (alongP.GetHeight() + alongQ.GetHeight()) * 0.5);
}

// The points where two edges meet, sorted along the first edge. When points lie within the accuracy of each other, only
// the first one found is kept.
MeetingPoints GetSortedPoints_F(const Edge& p, const Edge& q, Unit accuracy) {
    MeetingPoints sorted;
    for (const Point x : GetMeetingPoints_G(p, q, accuracy)) {
        Point* const last = sorted.m_Points + sorted.m_Count;
        if (std::any_of(sorted.m_Points, last, [&](Point y) { return x.IsEqualTo(y, accuracy); })) continue;
        Point* const place =
            std::find_if(sorted.m_Points, last, [&](Point y) { return GetPlace_F(p, x) < GetPlace_F(p, y); });
        std::copy_backward(place, last, last + 1);
        *place = x;
        ++sorted.m_Count;
    }
    return sorted;
}

// Whether two pieces must change places to stand in the order that callers are promised.
bool IsInWrongOrder_F(const Edge& p, const Edge& q, const Arc& first, const Arc& second, Unit accuracy) {
    if (!first.IsPoint(accuracy) || !second.IsPoint(accuracy)) return second.GetEnd().IsEqualTo(p.GetEnd(), accuracy);
    const Point x = first.GetStart(), y = second.GetStart();
    const bool areEnds = q.GetArc().IsEndPoint(x, accuracy) && q.GetArc().IsEndPoint(y, accuracy);
    if (q.IsStraight() || (areEnds && !IsFullCircle_F(q))) return GetPlace_F(q, x) > GetPlace_F(q, y);
    if (p.IsStraight()) return false;
    return (q.GetCenter() - p.GetCenter()).GetVectorProductWith(x - p.GetCenter()) < k_NullArea;
}

// The common points and pieces in the order and direction of p. If only one of the edges is a full circle, it must be
// q.
ArcIntersections FindPieces_F(const Edge& p, const Edge& q, Unit accuracy) {
    const MeetingPoints points = GetSortedPoints_F(p, q, accuracy);
    const auto areJoined = [&](const Point* x) {
        return x + 1 != points.end() && !IsFullCircle_F(p) &&
               q.IsNear(p.GetArc().GetPiece(x[0], x[1]).GetMidPoint(), accuracy);
    };
    ArcIntersections pieces;
    for (const Point* x = points.begin(); x != points.end() && !pieces.second.m_Success; ++x) {
        const Point from = GetHalfway_F(p, q, *x);
        while (areJoined(x)) ++x;
        const Point to = GetHalfway_F(p, q, *x);
        const Arc piece = from.IsEqualTo(to, accuracy) ? Arc(from, from) : MakeCommonPiece_F(p, q, from, to);
        (pieces.first.m_Success ? pieces.second : pieces.first) = {true, piece};
    }
    return pieces;
}

SegmentIntersections ToSegments_F(const ArcIntersections& pieces) {
    const auto getChord = [](const SuccessValue_T<Arc>& piece) {
        return SuccessValue_T<Segment>{piece.m_Success, piece.m_Value.GetStartEndSegment()};
    };
    return {getChord(pieces.first), getChord(pieces.second)};
}

}  // namespace

ArcIntersections GetCommonPieces_G(const Edge& p, const Edge& q, Unit accuracy) {
    // No computed point lies on both edges more exactly than this.
    accuracy = std::max({accuracy, p.GetBBox().GetEpsilon(), q.GetBBox().GetEpsilon()});
    const bool isSwapped = IsFullCircle_F(p) && !IsFullCircle_F(q);
    if (IsFullCircle_F(p) && !isSwapped && p.GetCenter().IsEqualTo(q.GetCenter(), accuracy) &&
        (p.GetRadius() - q.GetRadius()).GetAbs() <= accuracy)
        return ArcIntersections(p.GetArc());

    ArcIntersections pieces = isSwapped ? FindPieces_F(q, p, accuracy) : FindPieces_F(p, q, accuracy);
    auto& [first, second] = pieces;
    if (isSwapped && !q.IsStraight() && p.GetArc().GetCwCcw() != q.GetArc().GetCwCcw()) {
        first.m_Value = first.m_Value.GetReversed();
        second.m_Value = second.m_Value.GetReversed();
    }
    if (second.m_Success && IsInWrongOrder_F(p, q, first.m_Value, second.m_Value, accuracy)) std::swap(first, second);
    return pieces;
}

Point Arc::GetNearestPoint(const Point& p) const {
    // The midpoint counts as lying on the arc, whatever its last digits are.
    return p == GetMidPoint() ? p : Edge(*this).GetNearestPoint(p);
}

Unit Arc::GetDistance(const Point& p, Unit bound) const {
    const bool isFar = !GetQuickBBox().IsWithin(Box(p, p), bound);
    return LimitDistance_G(isFar ? bound : (p - Edge(*this).GetNearestPoint(p)).GetLength(), bound);
}

bool Arc::IntersectsWith(const Point& p, Unit accuracy) const {
    return GetQuickBBox().IntersectsWith(p, accuracy) && GetDistance(p) <= accuracy;
}

bool Arc::IntersectsWithPoints(const PointTree& points, Unit accuracy) const {
    return IntersectsWith_G(*this, points, accuracy);
}

bool Arc::IntersectsWithArcs(const EdgeTree& arcs, Unit accuracy) const {
    return IntersectsWith_G(*this, arcs, accuracy);
}

// Where arcs share an end

SuccessValue_T<Point> Arc::GetEndPointIntersection(const Point& p, Unit accuracy) const {
    return IsEndPoint(p, accuracy) ? SuccessValue_T<Point>{true, p} : SuccessValue_T<Point>();
}

Crossings Arc::GetEndPointCrossings(const Arc& a, Unit accuracy) const {
    return GetEndPointCrossings(a.GetStartEndSegment(), accuracy);
}

Crossings Arc::GetEndPointCrossings(const Segment& s, Unit accuracy) const {
    return GetStartEndSegment().GetEndPointCrossings(s, accuracy);
}

static bool LeaveApart_F(const Arc& one, const Arc& other) {
    if (one.IsCircumference() || other.IsCircumference()) return false;
    // From its start an arc is seen between its tangent and its chord.
    struct Sweep {  // counter-clockwise, bounds included
        Azimuth first, last;
        explicit Sweep(const Arc& arc)
            : first(arc.GetStartTangentAzimuth()), last(GetAzimuthBetween_G(arc.GetStart(), arc.GetEnd())) {
            if (arc.GetCwCcw() == k_CW) std::swap(first, last);
        }
        bool Holds(const Sweep& s) const {  // at least in part
            return s.first.IsBetween(first, last, false) || s.last.IsBetween(first, last, false);
        }
    };
    const Sweep sweep(one), otherSweep(other);
    return !sweep.Holds(otherSweep) && !otherSweep.Holds(sweep);
}

bool Arc::MeetsOnlyAtJoint(const Arc& next) const {
    Assert(m_End == next.m_Start, "arc1.GetEnd() == arc2.GetStart()");
    return LeaveApart_F(GetReversed(), next);
}

bool Arc::MeetsOnlyAtJoint(const Segment& next) const {
    Assert(m_End == next.GetStart(), "arc.GetEnd() == seg.GetStart()");
    return LeaveApart_F(GetReversed(), Arc(next.GetStart(), next.GetEnd()));
}

// What arcs have in common with other shapes

ArcIntersections Arc::GetIntersectionsWith(const Arc& a, Unit accuracy) const {
    const Box box = GetQuickBBox(), other = a.GetQuickBBox();
    const auto isWithin = [&](Unit reach) { return box.GetExpanded(reach).IntersectsWith(other); };
    // The pieces are found with an accuracy of at least the epsilon. Most questions are settled before that is
    // computed.
    if (!isWithin(accuracy) && !isWithin(std::max(box.GetEpsilon(), other.GetEpsilon()))) return {};
    return GetCommonPieces_G(Edge(*this), Edge(a), accuracy);
}

ArcIntersections Arc::GetIntersectionsWith(const Circumference& c, Unit accuracy) const {
    return GetCommonPieces_G(Edge(*this), Edge(c), accuracy);
}

// Joins the pieces of an arc again where it only touches the border of a region from inside.
static ArcIntersections JoinPieces_F(const Arc& arc, const std::vector<Arc>& pieces) {
    std::vector<Arc> joined;
    for (const Arc& piece : pieces) {
        if (!joined.empty() && joined.back().GetEnd() == piece.GetStart())
            joined.back() = arc.GetPiece(joined.back().GetStart(), piece.GetEnd());
        else
            joined.push_back(piece);
    }
    return ArcIntersections(joined);
}

ArcIntersections Arc::GetIntersectionsWith(const Circle& c, Unit accuracy) const {
    accuracy = std::max({accuracy, GetEpsilon(), c.GetEpsilon()});  // computed points are no more exact than this
    const ArcIntersections border = GetIntersectionsWith(c.GetCircumference(), accuracy);
    return JoinPieces_F(*this, GetArcPiecesInCircle_G(c, *this, GetArcVertices_G(border.GetArcs()), accuracy));
}

ArcIntersections Arc::GetIntersectionsWith(const Triangle& t, Unit accuracy) const {
    return JoinPieces_F(*this, ClipArc_G(t, SegmentsToArcs_G(t.GetSides()), *this, accuracy));
}

SegmentIntersections Arc::GetIntersectionsWith(const Segment& s, Unit accuracy) const {
    return ToSegments_F(GetIntersectionsWith(Arc(s.GetStart(), s.GetEnd()), accuracy));
}

SegmentIntersections Arc::GetIntersectionsWith(const Line& l, Unit accuracy) const {
    return ToSegments_F(GetCommonPieces_G(Edge(*this), Edge(l, GetQuickBBox().GetExpanded(accuracy)), accuracy));
}

SuccessValue_T<Point> Arc::GetIntersectionsWith(const Point& p, Unit accuracy) const {
    if (!IntersectsWith(p, accuracy)) return {};
    return {true, GetNearestPoint(p).GetMidPoint(p)};
}

std::vector<Arc> Arc::GetIntersectionsWithArcs(const std::vector<Arc>& arcs, Unit accuracy) const {
    std::vector<Arc> pieces;
    for (const Arc& arc : arcs)
        for (const Arc& piece : GetIntersectionsWith(arc, accuracy).GetArcs()) pieces.push_back(piece);
    return pieces;
}

}  // namespace geom
