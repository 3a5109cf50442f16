// What searches ask most, written out: the functions for any two shapes give the same answers with more detours.

#include "math/geometry/Edge.h"

namespace geom {

// Clamps the foot of the perpendicular from p to the two ends. A segment without length has along
// = 0 and returns its start, so the division by whole further down is never by zero.
Point Segment::GetNearestPoint(const Point& p) const {
    const Vector chord = m_End - m_Start, fromStart = p - m_Start;
    const Area along = fromStart.GetScalarProductWith(chord), whole = chord.GetLengthSquare();
    if (!(along > k_NullArea)) return m_Start;
    if (along >= whole) return m_End;
    if (chord.m_X == 0) return {m_Start.m_X, p.m_Y};
    if (chord.m_Y == 0) return {p.m_X, m_Start.m_Y};
    // Takes the sideways part off p. From (0,0) to (4,4) with p = (0,4), the product 16 over 32
    // gives 0.5, and (0,4) - (-4,4) * 0.5 is (2,2).
    return p - chord.GetTurnedLeft() * (chord.GetVectorProductWith(fromStart) / whole);
}

Unit Segment::GetDistance(const Point& p, Unit bound) const {
    return std::min(bound, (p - GetNearestPoint(p)).GetLength());
}

Unit Segment::GetDistance(const Segment& s, Unit bound) const {
    Approach best(bound, k_NullUnit);
    best.Add(Edge(Arc(m_Start, m_End)), Edge(Arc(s.m_Start, s.m_End)));
    return best.GetLength();
}

bool Segment::IntersectsWith(const Segment& s, Unit accuracy) const {
    Approach best(accuracy, accuracy);
    best.Add(Edge(Arc(m_Start, m_End)), Edge(Arc(s.m_Start, s.m_End)));
    return best.IsFound();
}

}  // namespace geom
