/*
 * Answers geometric questions about a triangle: its sides, centroid, circumcircle, bounding box
 * and its common part with points, lines and segments. Flat triangles get their own path: the
 * circumcircle and the line intersection first ask whether the triangle is a segment, and then
 * work with its longest side instead. A line is otherwise cut to the bounding box and handled as a
 * segment. Two free functions at the end build an angle from three side lengths and a point from
 * its distances to the ends of a base.
 */
#include <algorithm>
#include <cmath>

#include "math/geometry/ArcList.h"
#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/Triangle.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Triangle"};

Segment Triangle::GetSide(int n) const {
    switch (n) {
        case 1: return {m_P1, m_P2};
        case 2: return {m_P2, m_P3};
        case 3: return {m_P3, m_P1};
    }
    Assert(false, "!\"This should never happen!\"");
    return {};
}

Line Triangle::GetSideLine(int n, bool oriented) const {
    const Segment side = GetSide(n);
    Assert(!side.IsPoint(0), "!edge.IsPoint(0, NULL)");
    const Line line(side);
    // A triangle without a turn gets the reversed line too, since only k_CCW keeps the direction.
    return oriented && GetOrientation() != k_CCW ? line.GetReversed() : line;
}

Point Triangle::GetCentroid() const { return IsPoint(0) ? m_P1 : GetMeanPoint_G(m_P1, m_P2, m_P3); }

Circle Triangle::GetCircumcircle() const {
    if (Segment side; IsSegment(0, &side)) return Circle(side);
    // Coordinates are counted from the first vertex, so that nothing cancels far from the origin.
    const Vector b = m_P2 - m_P1, c = m_P3 - m_P1;
    // The sign follows the vertex order and cancels against the turned vectors, so both orders
    // give the same center: b = (2, 0) and c = (0, 2) give 8 and the center offset (1, 1).
    const double twice = 2 * b.GetVectorProductWith(c).ToDouble();
    const Vector toCenter = b.GetTurnedLeft() * (c.GetLengthSquare().ToDouble() / twice) -
                            c.GetTurnedLeft() * (b.GetLengthSquare().ToDouble() / twice);
    return {m_P1 + toCenter, toCenter.GetLength()};
}

Box Triangle::GetBBox() const { return Box(m_P1, m_P2) | m_P3; }

bool Triangle::IsPoint(Unit accuracy, Point* point) const {
    // All three pairs are compared because closeness doesn't carry over: at accuracy 1, positions
    // 0, 0.8 and 1.6 agree only pairwise in sequence.
    if (!m_P1.IsEqualTo(m_P2, accuracy) || !m_P2.IsEqualTo(m_P3, accuracy) || !m_P3.IsEqualTo(m_P1, accuracy))
        return false;
    if (point) *point = m_P1;
    return true;
}

bool Triangle::IsSegment(Unit accuracy, Segment* side) const {
    const Segment sides[] = {GetSide(1), GetSide(2), GetSide(3)};
    const Segment& longest =
        *std::max_element(std::begin(sides), std::end(sides),
                          [](const Segment& a, const Segment& b) { return a.GetLengthSquare() < b.GetLengthSquare(); });
    // Twice the area over the longest side is the smallest height, 12 / 5 = 2.4 for sides 3, 4, 5.
    // Multiplying instead of dividing also covers three coinciding vertices.
    if (GetArea() * 2 > longest.GetLength() * accuracy) return false;
    if (side) *side = longest;
    return true;
}

SuccessValue_T<Point> Triangle::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    if (!IntersectsWith(p, accuracy)) return {};
    return {true, p};
}

SuccessValue_T<Segment> Triangle::GetIntersectionWithLine(const Line& l, Unit accuracy) const {
    if (!IntersectsWith(l, accuracy)) return {};
    if (Segment side; IsSegment(accuracy, &side)) return l.GetIntersectionWithSegment(side, accuracy);
    return GetIntersectionWithSegment(l.GetSegmentInBox(GetBBox()), accuracy);
}

SuccessValue_T<Segment> Triangle::GetIntersectionWithSegment(const Segment& s, Unit accuracy) const {
    return ClipSegment_G(*this, SegmentsToArcs_G(GetSides()), s, accuracy);
}

Angle GetAngleFromSides_G(double a, double b, double c) {
    Assert(a >= 0 && b >= 0 && c >= 0, "a >= 0.0 && b >= 0.0 && c >= 0");
    Assert(a + b >= c && a + c >= b && b + c >= a, "a + b >= c && a + c >= b && b + c >= a");
    if (a == 0 || b == 0 || c == 0) return k_Degree_0;
    // The law of cosines gives the angle opposite a: 5, 3, 4 yields cosine 0. Rounding may push
    // the quotient slightly past 1, hence the clamp.
    return Angle::ArcCos(std::clamp((c * c + b * b - a * a) / (2 * b * c), -1.0, 1.0));
}

Point GetPointFromBase_G(const Segment& base, Unit fromStart, Unit fromEnd, CwCcw side) {
    Assert(side == k_CCW || side == k_CW, "ccw == k_CCW || ccw == k_CW");
    if (fromStart == k_NullUnit) return base.GetStart();
    if (fromEnd == k_NullUnit) return base.GetEnd();
    // A base of no length has no direction to rotate.
    if (base.IsPoint(0)) return base.GetStart();
    const Angle turn = GetAngleFromSides_G(fromEnd.ToDouble(), fromStart.ToDouble(), base.GetLength().ToDouble());
    return base.GetStart() + Vector(base).GetRotated(side == k_CCW ? turn : -turn).GetWithLength(fromStart);
}

}  // namespace geom
