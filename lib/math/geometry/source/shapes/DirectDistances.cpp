// Direct code for the questions that searches ask most. The functions for any two shapes give the same answers more
// slowly. The file also has the closest approaches that lie at a chosen place when the two shapes meet.

#include "math/geometry/detail/Edge.h"

namespace geom {

Unit Segment::GetDistance(const Point& p, Unit bound) const {
    return LimitDistance_G((p - GetNearestPoint(p)).GetLength(), bound);
}

Unit Segment::GetDistance(const Segment& s, Unit bound) const {
    Approach best(bound, k_NullUnit);
    best.Add(Edge(Arc(m_Start, m_End)), Edge(Arc(s.m_Start, s.m_End)));
    return LimitDistance_G(best.GetLength(), bound);
}

bool Segment::IntersectsWith(const Segment& s, Unit accuracy) const {
    Approach best(accuracy, accuracy);
    best.Add(Edge(Arc(m_Start, m_End)), Edge(Arc(s.m_Start, s.m_End)));
    return best.IsFound();
}

// The closest approach of any two shapes. When they meet, it lies at getPlace(). But where they only just meet,
// rounding may put that place outside one of them. Then it isn't used.
template <class F>
static DistanceSegment MeetAt_F(Shape a, Shape b, const DistanceSegment& best, F getPlace) {
    const DistanceSegment found = GetDistanceSegment_G(a, b, best);
    if (best.GetLength() == k_NullUnit || found.GetLength() > k_NullUnit) return found;
    const Point place = getPlace();
    const Unit accuracy = place.GetEpsilon();
    if (!IntersectsWith_G(a, place, accuracy) || !IntersectsWith_G(b, place, accuracy)) return found;
    return DistanceSegment(place, place);
}

DistanceSegment Segment::GetDistanceSegment(const Segment& s, const DistanceSegment& best) const {
    return MeetAt_F(*this, s, best, [&] { return GetIntersectionPoint(s); });
}

DistanceSegment Box::GetDistanceSegment(const Box& b, const DistanceSegment& best) const {
    return MeetAt_F(*this, b, best, [&] { return (*this & b).GetCenter(); });
}

DistanceSegment Box::GetDistanceSegment(const Line& l, const DistanceSegment& best) const {
    return MeetAt_F(*this, l, best, [&] {
        if (!IsFinite_G(GetMinPoint()) || !IsFinite_G(GetCorner(k_UpperRight)))  // an unbounded box has no centre
            return GetDistanceSegment_G(*this, l, best).m_Segment.GetStart();
        const Point foot = l.GetNearestPoint(GetCenter());
        return IntersectsWith(foot) ? foot : l.GetIntersectionWithLine(Line(GetCenter(), GetCornerFacing(foot)));
    });
}

DistanceSegment Box::GetDistanceSegment(const Segment& s, const DistanceSegment& best) const {
    return MeetAt_F(*this, s, best, [&] {
        const bool isStartInside = IntersectsWith(s.GetStart()), isEndInside = IntersectsWith(s.GetEnd());
        if (isStartInside) return isEndInside ? s.GetMidPoint() : s.GetStart();
        return isEndInside ? s.GetEnd() : GetIntersectionWithSegment(s, k_NullUnit).m_Value.GetStart();
    });
}

DistanceSegment Circle::GetDistanceSegment(const Circle& c, const DistanceSegment& best) const {
    return MeetAt_F(*this, c, best, [&] { return GetRadicalPoint(c); });
}

DistanceSegment Circle::GetDistanceSegment(const Line& l, const DistanceSegment& best) const {
    return MeetAt_F(*this, l, best, [&] { return l.GetNearestPoint(m_Center); });
}

}  // namespace geom
