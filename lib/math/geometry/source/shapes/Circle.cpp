/*
 * Measures and builds discs and their outlines: it moves and blends them, finds what they share
 * with points, lines, segments and other circles, and places fillets that touch two curves. Disc
 * and outline each hold a centre and a radius and share the code of `Round`, which returns results
 * in the type passed as `Self`. For crossings with a line, the outline asks the disc for its chord
 * and takes the chord's ends. The fillet functions shift both curves by the fillet's radius and
 * take a common point of the shifted curves as the centre.
 */
#include "math/geometry/Circle.h"

#include <cmath>

#include "math/geometry/ArcList.h"
#include "math/geometry/Box.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

// What disc and outline share

template <class Self>
Round<Self>::Round(const Segment& diameter) : Round(diameter.GetMidPoint(), diameter.GetLength() * 0.5) {}

template <class Self>
Self Round<Self>::GetImage(const Motion& m) const {
    // A motion may turn a length negative, so the absolute value keeps the radius at 0 or more.
    return Self(m(m_Center), m(m_Radius).GetAbs());
}

template <class Self>
Self Round<Self>::Interpolate(const Self& other, double rate) const {
    // The rate isn't clamped. Radii 2 and 6 give 2 at rate 0, 3 at 0.25 and 6 at 1; a rate beyond
    // these ends extrapolates and can make the radius negative.
    return Self((m_Center.ToVector() * (1 - rate) + other.m_Center.ToVector() * rate).ToPoint(),
                m_Radius * (1 - rate) + other.m_Radius * rate);
}

template <class Self>
Self Round<Self>::SnapToGrid(Unit grid) const {
    return Self(m_Center.SnapToGrid(grid), m_Radius.SnapToGrid(grid));
}

template <class Self>
bool Round<Self>::IsEqualTo(const Self& other, Unit accuracy) const {
    // Comparing boxes tests centre and radius together: a shift to the right by 3 and a radius
    // larger by 3 move the right side by 6 and the left side not at all.
    return GetBBox().IsEqualTo(other.GetBBox(), accuracy);
}

template <class Self>
Box Round<Self>::GetBBox() const {
    return Box(m_Center, m_Radius * 2);
}

template <class Self>
Segment Round<Self>::GetDiameter(Azimuth a) const {
    // The segment ends at azimuth `a` and starts at the opposite point.
    return {m_Center - Vector(a, m_Radius), GetPointAtAzimuth(a)};
}

template <class Self>
Segment Round<Self>::GetAxisDiameter(AxisDirection direction) const {
    // The direction serves as a number of right angles, so the order of the enumerators matters. A
    // value out of range gives an empty segment.
    if (!Assert(direction >= k_Rightwards && direction <= k_Downwards, "!\"This should never happen!\"")) return {};
    return GetDiameter(Azimuth(k_RightAngles, direction));
}

// The members are defined here and not in the header, so other source files can link only to the
// types instantiated here.
template class Round<Circle>;
template class Round<Circumference>;

Circle::Circle(Point a, Point b) : Circle(Segment(a, b)) {}

// The outline

Circle Circumference::GetCircle() const { return {m_Center, m_Radius}; }

Point Circumference::GetNearestPoint(Point p) const {
    // From the centre all points of the outline are equally near and no direction leads to p, so a
    // fixed point is chosen.
    return p == m_Center ? GetRightmostPoint() : GetCircle().GetPointToward(p);
}

Line Circumference::GetTangentLine(Azimuth a) const { return {GetPointAtAzimuth(a), a, k_AlongNormal}; }

Circumference Circumference::GetTangentCircle(Azimuth a, Unit radius, CircleSide side) const {
    // The circles touch at azimuth `a`. With radii 10 and 4 the centres are 14 apart outside and 6
    // inside. An inner radius of 15 gives -5: the new centre lies on the opposite side, and its
    // circle still reaches 10 towards `a`.
    return {m_Center + Vector(a, side == k_OutsideCircle ? m_Radius + radius : m_Radius - radius), radius};
}

SuccessValue_T<Point> Circumference::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    if (!IntersectsWith(p, accuracy)) return {};
    return {true, p.GetMidPoint(GetNearestPoint(p))};
}

Crossings Circumference::GetIntersectionsWithLine(const Line& l, Unit accuracy) const {
    const SuccessValue_T<Segment> chord = GetCircle().GetIntersectionWithLine(l, accuracy);
    if (!chord.m_Success) return {};
    // A chord no longer than the accuracy counts as one crossing. Otherwise the crossings come in
    // the order of the line's direction, which the fillet code relies on.
    if (chord.m_Value.IsPoint(accuracy)) return Crossings(chord.m_Value.GetStart());
    return {chord.m_Value.GetStart(), chord.m_Value.GetEnd()};
}

Crossings Circumference::GetIntersectionsWithSegment(const Segment& s, Unit accuracy) const {
    const Arc way(s.GetStart(), s.GetEnd());
    const std::vector<Point> points = GetArcVertices_G(GetCommonPieces_G(Edge(way), Edge(*this), accuracy).GetArcs());
    if (points.empty()) return {};
    return points.size() == 1 ? Crossings(points.front()) : Crossings(points.front(), points.back());
}

ArcIntersections Circumference::GetIntersectionsWithCircumference(const Circumference& c, Unit accuracy) const {
    // Nearly equal circles have no distinct crossings, so the whole circle halfway between them is
    // the answer.
    if (IsEqualTo(c, accuracy * 0.5))
        return ArcIntersections(MakeFullCircleArc_G(Interpolate(c, 0.5), Azimuth(), k_CCW));
    return GetCommonPieces_G(Edge(*this), Edge(c), accuracy);
}

// The disc

static Circle GetHull_F(const Circle& a, const Circle& b) {
    const Vector apart = b.m_Center - a.m_Center;
    // One circle contains the other, so the larger one is the hull. This also catches equal
    // centres, for which `apart` has no direction to use below.
    if (apart.GetLength() <= (a.m_Radius - b.m_Radius).GetAbs()) return a.m_Radius < b.m_Radius ? b : a;
    // The diameter runs between the two far sides. Radius 2 at x = 0 and radius 3 at x = 10 give
    // the ends -2 and 13, so a radius of 7.5.
    return {a.m_Center - apart.GetWithLength(a.m_Radius), b.m_Center + apart.GetWithLength(b.m_Radius)};
}

Circle::Circle(const Circle& a, const Circle& b) : Circle(GetHull_F(a, b)) {}

Circumference Circle::GetCircumference() const { return {m_Center, m_Radius}; }

// The disc's tangent runs against the outline's, so left and right of the line change places.
Line Circle::GetTangentLine(Azimuth a) const { return GetCircumference().GetTangentLine(a).GetReversed(); }

bool Circle::GetQuadrant(Point origin, int* quadrant) const {
    // An origin strictly inside the disc has no quadrant; one on the outline goes on to the test
    // of the box.
    return (origin - m_Center).GetLengthSquare() >= m_Radius.GetSquare() && GetBBox().GetQuadrant(origin, quadrant);
}

Point Circle::GetRadicalPoint(const Circle& c) const {
    const Vector apart = c.m_Center - m_Center;
    if (apart.IsNull()) return m_Center;
    const Unit distance = apart.GetLength();
    // One circle lies inside the other without touching it, so the formula below could give a
    // point outside both. This one stays in the inner circle: radii 2 and 8 with centres 4 apart
    // put it 4 * 2 / 8 = 1 from the inner centre.
    if (distance < (m_Radius - c.m_Radius).GetAbs()) {
        const bool isOuter = m_Radius > c.m_Radius;
        const Circle& inner = isOuter ? c : *this;
        const Circle& outer = isOuter ? *this : c;
        return inner.m_Center + (outer.m_Center - inner.m_Center) * (inner.m_Radius / outer.m_Radius);
    }
    // The product equals the difference of the squares but loses less to rounding when the radii
    // are close. Radii 5 and 3 at distance 4 give 16, and then (16 / 4 + 4) / 2 = 4 from this
    // centre.
    const Area difference = (m_Radius - c.m_Radius) * (m_Radius + c.m_Radius);
    return m_Center + apart.GetWithLength((difference / distance + distance) * 0.5);
}

SuccessValue_T<Point> Circle::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    if (!IntersectsWith(p, accuracy)) return {};
    // A point in the disc is its own answer. One just outside is moved halfway to the outline,
    // which shares the error between both.
    return {true, IntersectsWith(p, 0) ? p : p.GetMidPoint(GetPointToward(p))};
}

// Half the chord of a line at this distance from the centre; 0 when the line only touches the circle.
static Unit GetHalfChord_F(const Circle& c, Unit distance, Unit rounding) {
    const Unit depth = c.m_Radius - distance;
    // Radius 5 and distance 3 give the root of 2 * 8, which is 4. The test also takes in negative
    // depths, so the root never gets a negative number.
    return depth <= rounding ? k_NullUnit : (depth * (c.m_Radius + distance)).GetSqrt();
}

SuccessValue_T<Segment> Circle::GetIntersectionWithLine(const Line& l, Unit accuracy) const {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    const Unit distance = l.GetDistance(m_Center);
    // Even with an accuracy of 0, the epsilon keeps rounding from losing a line that touches the
    // circle.
    if (distance > m_Radius + std::max(accuracy, GetEpsilon())) return {};
    const Point middle = l.GetNearestPoint(m_Center);
    const Vector half =
        l.GetDirection() * GetHalfChord_F(*this, distance, GetRounding_G(m_Center, m_Radius)).ToDouble();
    return {true, {middle - half, middle + half}};
}

SuccessValue_T<Segment> Circle::GetIntersectionWithSegment(const Segment& s, Unit accuracy) const {
    const Point nearest = s.GetNearestPoint(m_Center);
    // Here the segment is a point or stays outside the disc, so they share at most one point,
    // returned as a segment of length 0. Later code can then divide by the length.
    if (s.IsPoint(0) || !IntersectsWith(nearest, 0)) {
        const Unit atLeast = std::max(GetEpsilon(), s.GetEpsilon());  // computed touching points are no more exact
        const SuccessValue_T<Point> touching = GetIntersectionWithPoint(nearest, std::max(accuracy, atLeast));
        return {touching.m_Success, {touching.m_Value, touching.m_Value}};
    }
    const double foot = s.GetProjectionParameter(m_Center);
    const Unit distance = (s.GetStart() + Vector(s) * foot - m_Center).GetLength();
    const Unit length = s.GetLength(), rounding = GetRounding_G(m_Center, m_Radius + length);
    // Positions are fractions of the segment. For radius 5 around (0, 0) and a segment from (0, 3)
    // to (10, 3), `foot` is 0 and `half` is 0.4, so the piece runs from 0 to 0.4 and ends at (4,
    // 3). The end is clamped to at least `from`, so the piece can't run backwards.
    const double half = GetHalfChord_F(*this, distance, rounding) / length, from = std::clamp(foot - half, 0.0, 1.0);
    return {true, s.GetSubSegment(from, std::clamp(foot + half, from, 1.0))};
}

// Fillets

// Moves a line by the distance to its left or right, or makes the radius of a circle smaller or larger by the distance.
static Line GetParallel_F(const Line& line, LineSide side, Unit distance) {
    Line parallel = line;
    // Changing `m_C` by the distance moves the line that far only if (`m_A`, `m_B`) has length 1.
    parallel.m_C += side == k_LeftOfLine ? -distance.ToDouble() : distance.ToDouble();
    return parallel;
}
static SuccessValue_T<Circumference> GetParallel_F(const Circumference& c, CircleSide side, Unit distance) {
    const Unit radius = side == k_InsideCircle ? c.m_Radius - distance : c.m_Radius + distance;
    // A radius of 5 can't shrink by 7. Shrinking to exactly 0 is allowed and leaves the centre.
    if (radius < k_NullUnit) return {};
    return {true, {c.m_Center, radius}};
}

static constexpr AssertSource Assert{"lib/math/geometry/source/Circumference"};

Point GetFilletCenter_G(const Line& line1, LineSide side1, const Line& line2, LineSide side2, Unit radius) {
    Assert(radius >= k_NullUnit, "radius >= 0");
    Assert(line1.IntersectsWith(line2, 0), "line1.IntersectsWith (line2, 0)");
    // The centre is one radius from both lines. With the x-axis running right, the y-axis running
    // up, the left side of the first, the right side of the second and radius 2, it is (2, 2).
    return GetParallel_F(line1, side1, radius).GetIntersectionWithLine(GetParallel_F(line2, side2, radius));
}

Arc GetFilletArc_G(const Line& line1, LineSide side1, const Line& line2, LineSide side2, Unit radius, bool longWay) {
    const Point center = GetFilletCenter_G(line1, side1, line2, side2, radius);
    // The points of the lines nearest to the centre are where the fillet touches them.
    const Segment chord(line1.GetNearestPoint(center), line2.GetNearestPoint(center));
    // The short way bulges towards the corner.
    const CwCcw corner = GetOrientation_G(chord.GetStart(), chord.GetEnd(), line1.GetIntersectionWithLine(line2));
    // The corner must lie off the chord. So the radius must be more than 0 here, though
    // `GetFilletCenter_G` accepts 0.
    Assert(corner == k_CCW || corner == k_CW, "ccw == k_CCW || ccw == k_CW");
    // An arc that bulges to the left of its chord runs clockwise. So a corner on the left needs
    // `k_CW` for the short way and `k_CCW` for the long way.
    return MakeArc_G(chord, (corner == k_CCW) == longWay ? k_CCW : k_CW, center);
}

SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c1, CircleSide side1, const Circumference& c2,
                                        CircleSide side2, Unit radius, LineSide choice) {
    const SuccessValue_T<Circumference> first = GetParallel_F(c1, side1, radius),
                                        second = GetParallel_F(c2, side2, radius);
    if (!first.m_Success || !second.m_Success) return {};
    const ArcIntersections centers = first.m_Value.GetIntersectionsWithCircumference(second.m_Value, 0);
    // Two separate centres are needed to choose from, so shifted circles that only touch count as
    // a failure.
    if (!centers.second.m_Success) return {};
    return {true, (choice == k_LeftOfLine ? centers.first : centers.second).m_Value.GetStart()};
}

SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c, CircleSide side, const Line& line, LineSide lineSide,
                                        OrderAlongLine choice, Unit radius) {
    Assert(radius >= k_NullUnit, "radius >= 0");
    const SuccessValue_T<Circumference> way = GetParallel_F(c, side, radius);
    if (!way.m_Success) return {};
    const Crossings centers = way.m_Value.GetIntersectionsWithLine(GetParallel_F(line, lineSide, radius), 0);
    // A single crossing serves both choices, unlike with two circles. If there is none, `first`
    // carries the failure to the caller.
    return choice == k_FirstAlongLine || !centers.second.m_Success ? centers.first : centers.second;
}

}  // namespace geom
