/*
 * Measures an arc and tests points against it, starting from two ends and a signed height over the
 * chord between them. A height above 0 bulges to the left of the way from start to end and runs
 * clockwise, one below 0 bulges to the right and runs counter-clockwise, and 0 is straight. Equal
 * ends with a height make a full circle: the height is its diameter, and m_CenterAzimuth points
 * from the start to the centre. Otherwise centre and radius come from the chord and the opposite
 * height, which divides by m_Height, so straight arcs have to be sorted out first.
 */
#include "math/geometry/Arc.h"

#include <cmath>

#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/Segment.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

static Area GetSquaredChord_F(const Arc& arc) { return arc.GetStart().GetDistanceSquareTo(arc.GetEnd()); }
static Area GetSquaredWidth_F(const Arc& arc) { return 4 * arc.GetHeight().GetSquare(); }
static bool IsExactHalf_F(const Arc& arc) { return GetSquaredWidth_F(arc) == GetSquaredChord_F(arc); }

Segment Arc::GetStartEndSegment() const { return {m_Start, m_End}; }

// The circle

Unit Arc::GetOppositeHeight() const { return GetSquaredChord_F(*this) / (4 * m_Height); }

// The chord splits the diameter across it into the height and the opposite height, whose product
// is the square of half the chord. For a chord of 8 and a height of 2 the opposite height is 64 /
// 8 = 8, the diameter 10 and the radius 5.
Unit Arc::GetRadius() const {
    if (m_Start == m_End) return m_Height.GetAbs() * 0.5;
    Assert(m_Height != k_NullUnit, "height > 0");
    return IsExactHalf_F(*this) ? m_Height.GetAbs() : (GetOppositeHeight() + m_Height).GetAbs() * 0.5;
}

Vector Arc::GetCenterFromChord() const {
    if (m_Start == m_End) return {m_CenterAzimuth, GetRadius()};
    if (IsExactHalf_F(*this)) return {};
    const Vector chord = m_End - m_Start;
    // With a chord of 8 and a height of 2 the factor is (2 - 8) / 2 = -3 before dividing by the
    // length: the centre lies 3 to the right of the chord, away from the bulge.
    return chord.GetTurnedLeft() * ((m_Height - GetOppositeHeight()) * 0.5 / chord.GetLength());
}

Vector Arc::GetCenterFromStart() const { return (m_End - m_Start) * 0.5 + GetCenterFromChord(); }

Circumference Arc::GetCircumference() const {
    Assert(m_Start == m_End || m_Height != k_NullUnit, "m_Height != k_NullUnit");
    return {m_Start.GetMidPoint(m_End) + GetCenterFromChord(), GetRadius()};
}

Point Arc::GetCenter() const { return GetCircumference().m_Center; }

bool Arc::IsInsideCircle(Point p) const {
    const Vector fromStart = p - m_Start;
    if (m_Start == m_End) return fromStart.GetLengthSquare() < 2 * fromStart.GetScalarProductWith(GetCenterFromStart());
    // Compares the two sides of the equation of the circle through the ends and the middle of the arc. At the ends both
    // are exactly 0.
    const Vector chord = m_End - m_Start;
    const Unit left = chord.GetVectorProductWith(fromStart) / chord.GetLength();
    return fromStart.GetScalarProductWith(p - m_End) < left * (m_Height - GetOppositeHeight());
}

// Measures

Angle Arc::GetSweepAngle() const {
    if (m_Height == k_NullUnit) return k_Degree_0;
    const double sign = m_Height < 0 ? 1 : -1;
    if (m_Start == m_End) return sign * k_Degree_360;
    if (IsExactHalf_F(*this)) return sign * k_Degree_180;
    // The tangent of a quarter of the sweep is the height over half the chord.
    return -4 * Angle::ArcTan(2 * m_Height / m_Start.GetDistance(m_End));
}

Unit Arc::GetLength() const {
    if (m_Height == k_NullUnit) return m_Start.GetDistance(m_End);
    return GetRadius() * GetSweepAngle().GetAbs().ToDouble();
}

Area Arc::GetSectorArea() const {
    if (m_Height == k_NullUnit) return m_Start == m_End ? k_NullArea : k_InfiniteArea;
    return GetRadius().GetSquare() * (GetSweepAngle().ToDouble() * 0.5);
}

Area Arc::GetSliceArea() const {
    if (m_Height == k_NullUnit) return k_NullArea;
    if (m_Start == m_End) return GetSectorArea();
    // The area is computed from the tangent of a quarter of the sweep. For flat arcs, the sector less the triangle
    // would be noise.
    const Area square = GetSquaredChord_F(*this);
    const double t = 2 * m_Height.GetAbs() / square.GetSqrt(), tt = t * t;
    // For small t the two terms of the closed formula nearly cancel, so its series is used. The
    // first term alone gives square * t / 3, which is two thirds of chord times height. At t = 1,
    // half a circle, the formula gives pi / 8 of the square.
    const double share = t < 0.01 ? t * (1.0 / 3 + tt * (1.0 / 15 - tt * (1.0 / 105 - tt / 315)))
                                  : ((1 + tt) * (1 + tt) * std::atan(t) - t * (1 - tt)) / (8 * tt);
    return square * (m_Height < 0 ? share : -share);
}

Point Arc::GetMidPoint() const {
    // Both directions of an arc are worked out from the same order of ends, so an arc and its
    // reverse get the same middle to the last digit. GetReversed swaps the ends, which stops the
    // recursion after one step.
    if (m_End < m_Start) return GetReversed().GetMidPoint();
    if (m_Start == m_End) return m_Start + GetCenterFromStart() * 2;
    const Point middle = m_Start.GetMidPoint(m_End);
    return m_Height == k_NullUnit ? middle : middle + (m_End - m_Start).GetNormal(m_Height);
}

Box Arc::GetBBox() const {
    const Box chord(m_Start.m_X, m_Start.m_Y, m_End.m_X, m_End.m_Y);
    if (m_Height == k_NullUnit) return chord;
    const auto [center, radius] = GetCircumference();
    const double r = radius.ToDouble();
    const Box circle(center.m_X - r, center.m_Y - r, center.m_X + r, center.m_Y + r);
    if (m_Start == m_End) return circle;
    // Up to half a circle over a horizontal or vertical chord, the arc leaves the chord's box only
    // on the side of its bulge, and goes farthest at its middle.
    if (!IsBig() && (m_Start.m_X == m_End.m_X || m_Start.m_Y == m_End.m_Y)) return chord | GetMidPoint();

    // Walks clockwise from quadrant to quadrant. On leaving a quadrant, the walk passes an extreme point of the circle.
    int quadrant = (m_Start - center).GetExactQuadrant(), last = (m_End - center).GetExactQuadrant();
    if (m_Height < 0) std::swap(quadrant, last);
    // With both ends in one quadrant the arc passes either none of the extreme points or, if it is
    // big, all four.
    if (quadrant == last) return IsBig() ? circle : chord;
    Box box = chord;
    // The quadrants follow each other as 1, 4, 3, 2. A walk from 2 to 4 adds the top on leaving 2
    // and the right on leaving 1, then stops.
    for (; quadrant != last; quadrant = quadrant == 1 ? 4 : quadrant - 1) {
        const Vector extreme[] = {{r, 0}, {0, r}, {-r, 0}, {0, -r}};
        box = box | (center + extreme[quadrant - 1]);
    }
    return box & GetQuickBBox();  // the extremes of flat arcs are inexact sums of far larger numbers
}

Box Arc::GetQuickBBox() const {
    return Box(m_Start.m_X, m_Start.m_Y, m_End.m_X, m_End.m_Y).GetExpanded(m_Height.GetAbs());
}

Unit Arc::GetEpsilon() const { return GetBBox().GetEpsilon(); }

// Directions

Azimuth Arc::GetStartAzimuth() const {
    Assert(!IsSegment(0), "!IsSegment(0, NULL)");
    return m_Start == m_End ? m_CenterAzimuth.GetOpposite() : (-GetCenterFromStart()).GetAzimuth();
}

Azimuth Arc::GetEndAzimuth() const {
    Assert(!IsSegment(0), "!IsSegment(0, NULL)");
    return m_Start == m_End ? m_CenterAzimuth.GetOpposite() : (m_End - m_Start - GetCenterFromStart()).GetAzimuth();
}

// The direction of travel at the point of the arc that lies in the direction `fromCenter` from the centre.
static Vector GetTangent_F(const Arc& arc, Vector fromCenter) {
    return arc.IsCCW() ? fromCenter.GetTurnedLeft() : -fromCenter.GetTurnedLeft();
}

Vector Arc::GetStartTangent() const {
    return m_Height == k_NullUnit ? m_End - m_Start : GetTangent_F(*this, -GetCenterFromStart());
}

Vector Arc::GetEndTangent() const {
    return m_Height == k_NullUnit ? m_End - m_Start : GetTangent_F(*this, m_End - m_Start - GetCenterFromStart());
}

Azimuth Arc::GetStartTangentAzimuth() const {
    if (m_Height == k_NullUnit) return (m_End - m_Start).GetAzimuth();
    return Azimuth(k_Radians, GetStartAzimuth().ToDouble() + (IsCCW() ? k_Degree_90 : -k_Degree_90).ToDouble());
}

Azimuth Arc::GetEndTangentAzimuth() const {
    if (m_Height == k_NullUnit) return (m_End - m_Start).GetAzimuth();
    return Azimuth(k_Radians, GetEndAzimuth().ToDouble() + (IsCCW() ? k_Degree_90 : -k_Degree_90).ToDouble());
}

// Positions along the arc

double Arc::GetRelativeAngle(Azimuth fromCenter) const {
    Assert(!IsSegment(0), "!IsSegment (0, NULL)");
    const Angle sweep = GetSweepAngle();
    Assert(sweep != k_Angle_0, "b.m_Value");
    return GetStartAzimuth().GetAngleTo(fromCenter, GetCwCcw()) / sweep;
}

// Gives 0 at the start, 1 at the end and, on a curved arc, more than 1 past the end: three
// quarters round the circle of a half circle gives 1.5. On an arc that is flat within the accuracy
// it is the share along the chord, which may also fall below 0. The centre has no direction and
// counts as the start.
double Arc::GetRelativeAngle(const Point& p, Unit accuracy) const {
    if (p.IsEqualTo(m_Start, accuracy)) return 0;
    if (p.IsEqualTo(m_End, accuracy)) return 1;
    const Vector chord = m_End - m_Start, fromStart = p - m_Start;
    if (IsSegment(accuracy)) {
        if (chord.IsNull()) return 0;
        return fromStart.GetScalarProductWith(chord).ToDouble() / chord.GetLengthSquare().ToDouble();
    }
    const Vector center = GetCenterFromStart(), fromCenter = fromStart - center;
    if (fromCenter.IsEqualTo({}, accuracy)) return 0;
    // Whether the point lies within the accuracy of the ray from the centre through an end.
    const auto isTowards = [&](Vector end) {
        // The vector product over the length of end is the distance from the ray. Without this
        // test, a point that rounding has put just before the start would come out as nearly a
        // whole turn.
        return fromCenter.IsSameDirectionAs(end) &&
               end.GetVectorProductWith(fromCenter).GetAbs() <= end.GetLength() * accuracy;
    };
    if (isTowards(-center)) return 0;
    if (isTowards(chord - center)) return 1;
    // The turn is measured from the start and not between azimuths, which are all alike on a flat arc.
    const double turn = TrigAtan2_G(-center.GetVectorProductWith(fromStart).ToDouble(),
                                    -center.GetScalarProductWith(fromCenter).ToDouble());
    // From here on, turns in the direction of travel are above 0. A negative one gets a whole turn
    // added, so -90 degrees counts as 270.
    const double onWay = m_Height < 0 ? turn : -turn;
    return (onWay < 0 ? onWay + k_Degree_360.ToDouble() : onWay) / GetSweepAngle().GetAbs().ToDouble();
}

// Unlike GetRelativeAngle, this gives positions below 0 in the half of the gap next to the start.
// On a half circle a whole turn is 2 and the middle of the gap 1.5, so 1.75 becomes -0.25 while
// 1.25 stays. GetPiece relies on this to tell a tiny step from a nearly whole turn.
double Arc::GetPosition(const Point& p) const {
    const double position = GetRelativeAngle(p, 0);
    if (m_Height == k_NullUnit) return position;
    const double wholeTurn = k_Degree_360 / GetSweepAngle().GetAbs();
    return position > (1 + wholeTurn) / 2 ? position - wholeTurn : position;
}

// What it is

template <class T>
static bool Answer_F(bool yes, T* target, const auto& value) {
    // The value is only worked out when the answer is yes and somebody wants it, so target may be
    // null.
    if (yes && target) *target = value();
    return yes;
}

bool Arc::IsCCW() const {
    Assert(m_Height != k_Unit_0, "m_Height != k_Unit_0");
    return m_Height < 0;
}

bool Arc::IsBig() const { return GetSquaredWidth_F(*this) > GetSquaredChord_F(*this); }

bool Arc::HasShortChord() const {
    return m_Start != m_End && IsBig() && GetSweepAngle().GetAbs() > Angle(k_Degrees, 300);
}

bool Arc::IsFullCircle(Circumference* circle) const { return m_Height != k_NullUnit && IsCircumference(circle); }

bool Arc::IsCircumference(Circumference* circle) const {
    return Answer_F(m_Start == m_End, circle, [&] { return GetCircumference(); });
}

// A chord of 8 with a height of 3.9 has a radius of about 4.001, so it passes at an accuracy of
// 0.11 but not at 0.1. The circle handed out is centred on the middle of the chord, not on the
// arc's own centre.
bool Arc::IsHalfCircle(Unit accuracy, Circumference* circle) const {
    if (IsPoint(accuracy)) return Answer_F(true, circle, [&] { return Circumference(m_Start, 0); });
    if (IsSegment(accuracy) || m_Start == m_End) return false;
    const Unit radius = GetRadius();
    return Answer_F(accuracy >= (m_Height.GetAbs() - radius).GetAbs(), circle,
                    [&] { return Circumference(m_Start.GetMidPoint(m_End), radius); });
}

bool Arc::IsSegment(Unit accuracy, Segment* chord) const {
    return Answer_F(m_Height.GetAbs() <= accuracy, chord, [&] { return GetStartEndSegment(); });
}

bool Arc::IsPoint(Unit accuracy, Point* point) const {
    return Answer_F(IsSegment(accuracy) && m_Start.IsEqualTo(m_End, accuracy), point, [&] { return m_Start; });
}

bool Arc::IsEndPoint(const Point& p, Unit accuracy) const { return GetStartEndSegment().IsEndPoint(p, accuracy); }

bool Arc::IsEqualTo(const Arc& other, Unit accuracy) const {
    return m_Start.IsEqualTo(other.m_Start, accuracy) && m_End.IsEqualTo(other.m_End, accuracy) &&
           (other.m_Height - m_Height).GetAbs() <= accuracy && m_CenterAzimuth == other.m_CenterAzimuth;
}

bool Arc::IsSameDirectionAs(const Arc& other) const {
    if (m_Height == k_NullUnit || other.m_Height == k_NullUnit)
        return (m_End - m_Start).IsSameDirectionAs(other.m_End - other.m_Start);
    return IsCCW() == other.IsCCW();
}

bool Arc::IsInSector(const Point& p) const {
    // The sector lies between the rays through both ends, taken counter-clockwise. Measuring from the ends keeps flat
    // arcs exact.
    Vector first = -GetCenterFromStart(), last = m_End - m_Start + first;
    Vector fromFirst = p - m_Start, fromLast = p - m_End;
    if (m_Height > 0) {
        std::swap(first, last);
        std::swap(fromFirst, fromLast);
    }
    const Area afterFirst = first.GetVectorProductWith(fromFirst), beforeLast = fromLast.GetVectorProductWith(last);
    // Up to half a circle the sector is where two half planes overlap. A bigger one is all that
    // either half plane covers, so one of the tests is enough. Points on the bordering rays count
    // as inside.
    return IsBig() ? afterFirst >= 0 || beforeLast >= 0 : afterFirst >= 0 && beforeLast >= 0;
}

bool Arc::IsProjectionInside(const Point& p, Unit accuracy) const {
    if (m_Start == m_End) return true;
    if (IsEndPoint(p, accuracy)) return true;
    const Vector chord = m_End - m_Start;
    if (IsSegment(accuracy)) {
        const Area along = chord.GetScalarProductWith(p - m_Start);
        return along >= 0 && along <= chord.GetLengthSquare();
    }
    const Vector fromCenter = p - m_Start - GetCenterFromStart();
    // This also keeps the null vector away from GetNormal below, which needs a direction.
    if (fromCenter.GetLengthSquare() <= accuracy.GetSquare()) return true;
    if (IsInSector(p)) return true;
    if (accuracy == k_NullUnit) return false;
    const Vector aside = fromCenter.GetNormal(accuracy);
    return IsInSector(p + aside) || IsInSector(p - aside);
}

bool Arc::IsAzimuthInside(Azimuth fromCenter) const {
    if (m_Start == m_End) return true;
    Assert(!IsSegment(0), "!IsSegment(0, NULL)");
    return IsProjectionInside(m_Start + GetCenterFromStart() + Vector(fromCenter, GetRadius()), 0);
}

int Arc::GetWinding(Point p) const {
    // The chord counts when it passes the level of p to the right of p, its lower end included. For a point between arc
    // and chord, one turn is then added or taken away.
    const Vector chord = m_End - m_Start;
    const Area side = chord.GetVectorProductWith(p - m_Start);  // above 0: p is left of the chord
    int winding = 0;
    // Taking in the lower end but not the upper makes chords that share a corner count once there.
    // An upward chord counts 1 with p on its left, a downward one -1 with p on its right, and a
    // horizontal one never counts.
    if ((m_Start.m_Y <= p.m_Y) != (m_End.m_Y <= p.m_Y)) winding = chord.m_Y > 0 ? side > 0 : -(side < 0);
    if (m_Height == k_NullUnit || !IsInsideCircle(p)) return winding;
    // A point exactly on the chord takes the side that the level test above has given it. If the
    // two disagreed, it would gain or lose a turn.
    const bool left = side != 0 ? side > 0 : chord.m_Y != 0 ? chord.m_Y < 0 : chord.m_X > 0;
    const bool between = m_Start == m_End || left == (m_Height > 0);
    // For the half circle from (0,-1) to (0,1) with height -1 and p = (0.5,0), the chord passes
    // left of p and counts 0, but the arc passes on the right and makes it 1.
    return between ? winding + (m_Height < 0 ? 1 : -1) : winding;
}

SuccessValue_T<int> Arc::GetQuadrants(const Point& p, Unit accuracy) const {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    if (IntersectsWith(p, accuracy)) return {};
    const Segment chord = GetStartEndSegment();
    if (chord.IntersectsWith(p, accuracy)) {
        // From a point on the chord the ends lie in opposite directions, so the arc turns through
        // two quadrants, signed by its direction. An end on an axis through p belongs to no
        // quadrant, and then there is no count.
        const bool isOnAxis = (m_Start - p).GetQuadrant(accuracy) == Vector::k_OnAxis ||
                              (m_End - p).GetQuadrant(accuracy) == Vector::k_OnAxis;
        return {!isOnAxis, isOnAxis ? 0 : IsCCW() ? 2 : -2};
    }
    SuccessValue_T<int> turns = chord.GetQuadrants(p, accuracy);
    // A point between arc and chord sees them pass on different sides.
    if (turns.m_Success) turns.m_Value += 4 * (GetWinding(p) - Arc(m_Start, m_End).GetWinding(p));
    return turns;
}

void Arc::DebugPrint(const AString& title) const {
    if (!GetGeomDebug_G()) return;
    if (!title.empty()) HvxDebug(0, L"%s", title);
    m_Start.DebugPrint(L"        start");
    m_End.DebugPrint(L"        end");
    HvxDebug(0, L" height %g, center az%g.\n", m_Height.ToDouble(), m_CenterAzimuth.ToDegrees());
}

}  // namespace geom
