/*
 * Represents a directed straight line by three numbers with m_A * x + m_B * y + m_C = 0, where
 * (m_A, m_B) is a normal of unit length pointing to the left of the direction. The left side of
 * that equation is thus a signed distance, and projecting, clipping and crossing rest on it. The
 * derived lines either go through the constructors or set the numbers directly, and then have to
 * keep the unit length. Where a result may not exist, the success flag has to be read before the
 * value.
 */
#include <cmath>

#include "math/geometry/Box.h"
#include "math/geometry/Results.h"
#include "math/geometry/Segment.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Line"};

Line::Line(Point from, Point to) : Line(from, to - from, k_AlongLine) {}

// With a kind other than k_AlongLine, v is the normal. Turned right it gives the direction, so
// (m_A, m_B) points along v again: v = (0, 2) gives way (2, 0), hence m_A = 0 and m_B = 1.
Line::Line(Point through, const Vector& v, DirectionKind kind) {
    const Vector way = kind == k_AlongLine ? v : -v.GetTurnedLeft();
    Assert(!way.IsEqualTo(k_NullVector, std::max(through.GetEpsilon(), way.GetEpsilon())),
           "!pa.IsEqualTo (pb, GetCombinedEpsilon_T (pa, pb))");
    // Axis-parallel lines get exact 0 and 1 or -1 instead of a rounded unit vector, so later tests
    // with == work. Through (3, 5) with way (4, 0) the numbers are 0, 1, -5.
    if (way.m_Y == 0) {
        m_A = 0, m_B = way.m_X > 0 ? 1 : -1;
        m_C = 0 - m_B * through.m_Y;  // the difference avoids a negative zero
    } else if (way.m_X == 0) {
        m_A = way.m_Y > 0 ? -1 : 1, m_B = 0;
        m_C = 0 - m_A * through.m_X;
    } else {
        const Vector unit = way.GetWithLength(1);
        m_A = -unit.m_Y, m_B = unit.m_X;
        m_C = (through.ToVector().GetVectorProductWith(way) / way.GetLength()).ToDouble();
    }
}

Line Vector::GetLineThrough(const Point& p) const { return {p, *this, k_AlongLine}; }

// Other lines from this one

Line Line::GetReversed() const {
    Line reversed;
    reversed.m_A = 0 - m_A, reversed.m_B = 0 - m_B, reversed.m_C = 0 - m_C;
    return reversed;
}

// The signed distance of the new origin is the constant term seen from there: y = 5 is (0, 1, -5),
// and from (0, 2) it becomes (0, 1, -3), which is y = 3.
Line Line::GetRelativeTo(Point origin) const {
    Line relative = *this;
    relative.m_C = GetSignedDistance(origin).ToDouble();
    return relative;
}

Line Line::GetImage(const Motion& m) const {
    const Vector way = m.TransformVector(GetDirection());
    // Built through the origin only to get the normal; the constant then follows from the moved
    // base point.
    Line image(Point(), way, k_AlongLine);
    if (way == GetDirection()) image.m_A = m_A, image.m_B = m_B;  // a line that only moves keeps its normal exactly
    image.m_C = 0 - image.GetSignedDistance(m(GetBasePoint())).ToDouble();
    return image;
}

Line Line::GetSnappedToGrid(Unit grid) const {
    if (grid == k_NullUnit) return *this;
    const Vector way = (GetDirection() * (m_C > grid.ToDouble() ? m_C : 1)).SnapToGrid(grid);
    // A direction that rounds to the null vector would fail the constructor's assertion, so the
    // unsnapped one is used.
    return {GetBasePoint().SnapToGrid(grid), way.IsNull() ? GetDirection() : way, k_AlongLine};
}

// Comparisons

bool Line::IsEqualTo(const Line& l, Unit accuracy) const {
    // Opposite directions count as equal: (0, 1, -5) matches (0, -1, 5). The normals must agree
    // exactly; accuracy applies only to the offset.
    const Line other = m_A == l.m_A && m_B == l.m_B ? l : l.GetReversed();
    return m_A == other.m_A && m_B == other.m_B && Unit(m_C - other.m_C).GetAbs() <= accuracy;
}

bool Line::IsEqualToInExtent(const Line& l, Unit accuracy, Unit extent) const {
    if (Unit(m_C - l.m_C).GetAbs() > accuracy) return false;
    const Box room(Point(), (extent + accuracy) * 2);
    const SuccessValue_T<Segment> piece = room.GetIntersectionWithLine(*this, 0),
                                  other = room.GetIntersectionWithLine(l, 0);
    return piece.m_Success && other.m_Success && piece.m_Value.IsEqualTo(other.m_Value, accuracy);
}

bool Line::IsAxisOrDiagonal() const { return m_A == 0 || m_B == 0 || std::abs(m_A) == std::abs(m_B); }

// Points

Point Line::GetNearestPoint(Point p) const { return p - Vector(m_A, m_B) * GetSignedDistance(p).ToDouble(); }
// The point of the line nearest to the origin, since the origin's signed distance is m_C.
Point Line::GetBasePoint() const { return Point() - Vector(m_A, m_B) * m_C; }

double Line::GetX(double y) const {
    Assert(m_A != 0, "m_A");
    return (m_B * y + m_C) / -m_A;
}

double Line::GetY(double x) const {
    Assert(m_B != 0, "m_B");
    return (m_A * x + m_C) / -m_B;
}

Box Line::GetBBox() const {
    const Point base = GetBasePoint();
    // Only an axis-parallel line has a box narrower than k_BigBox.
    if (m_B == 0) return {{base.m_X, base.m_X}, k_BigBox.GetYRange()};
    if (m_A == 0) return {k_BigBox.GetXRange(), {base.m_Y, base.m_Y}};
    return k_BigBox;
}

Segment Line::GetSegmentInBox(const Box& box) const {
    Assert(!box.IsEmpty(), "!box.IsEmpty()");
    const double beyond = 2 * box.GetMaxDimension().ToDouble();
    Segment piece;
    // Steps along the axis in which the line runs more steeply, so GetX or GetY divides by the
    // larger coefficient and never by zero. The piece isn't clipped: it runs past the box on both
    // sides, in the line's direction.
    if (std::abs(m_A) > std::abs(m_B)) {
        const double from = box.GetMinY() - beyond, to = box.GetMaxY() + beyond;
        piece = {{GetX(from), from}, {GetX(to), to}};
    } else {
        const double from = box.GetMinX() - beyond, to = box.GetMaxX() + beyond;
        piece = {{from, GetY(from)}, {to, GetY(to)}};
    }
    Assert(piece.GetStart() != piece.GetEnd(), "p1 != p2");
    return Vector(piece).GetScalarProductWith(GetDirection()) < k_NullArea ? piece.GetReversed() : piece;
}

// Where lines and segments meet

Point Line::GetIntersectionWithLine(const Line& l) const {
    // For unit normals this is the sine of the angle between the lines. Parallel lines give an
    // infinite point instead of a failure, so callers have to expect it.
    const double det = m_A * l.m_B - l.m_A * m_B;
    if (std::abs(det) < 9.999999999999999e-51) return {k_InfiniteUnit.ToDouble(), k_InfiniteUnit.ToDouble()};
    const Point p((l.m_C * m_B - m_C * l.m_B) / det, (m_C * l.m_A - l.m_C * m_A) / det);
    // Goes half of the way back to each line, to even out rounding.
    return p - Vector(m_A, m_B) * (0.5 * GetSignedDistance(p).ToDouble()) -
           Vector(l.m_A, l.m_B) * (0.5 * l.GetSignedDistance(p).ToDouble());
}

Point Line::GetCrossingPoint(const Segment& s) const {
    const Unit start = GetSideDistance(s.GetStart()), end = GetSideDistance(s.GetEnd());
    Assert(start == k_NullUnit || start.GetSign() != end.GetSign(), "IntersectsWith (s, 0)");
    // Comparing start with end also keeps the division below from a zero divisor if the assertion
    // has failed.
    if (start == k_NullUnit || start == end) return s.GetStart();  // also when the segment lies on the line
    if (end == k_NullUnit) return s.GetEnd();
    // On an axis-parallel segment, the line alone gives the point. So the point is exact, however far away the ends
    // are.
    if (const double x = s.GetStart().m_X; x == s.GetEnd().m_X) return {x, GetY(x)};
    if (const double y = s.GetStart().m_Y; y == s.GetEnd().m_Y) return {GetX(y), y};
    // With distances 3 and -1 the point lies 3 / 4 of the way along.
    return s.GetStart() + Vector(s) * (start / (start - end));
}

SuccessValue_T<Segment> Line::GetCommonPartWithLine(const Line& l, Unit extent, Unit accuracy) const {
    // Both lines must run the same way, because the pieces are compared and averaged start with
    // start and end with end.
    const Line other = GetDirection().IsSameDirectionAs(l.GetDirection()) ? l : l.GetReversed();
    accuracy = std::max(accuracy, extent.GetEpsilon());
    const Box room(Point(), extent * 2);
    const SuccessValue_T<Segment> piece = room.GetIntersectionWithLine(*this, accuracy),
                                  along = room.GetIntersectionWithLine(other, accuracy);
    if (piece.m_Success && along.m_Success &&
        (IsEqualTo(other, accuracy) || piece.m_Value.IsEqualTo(along.m_Value, accuracy)))
        return {true,
                {piece.m_Value.GetStart().GetMidPoint(along.m_Value.GetStart()),
                 piece.m_Value.GetEnd().GetMidPoint(along.m_Value.GetEnd())}};

    const Point crossing = GetIntersectionWithLine(other);
    const double angle = GetAzimuth().GetSignedMinAngleTo(other.GetAzimuth()).ToDouble();
    // Parallel but too far apart; the infinite crossing is dropped here.
    if (angle == 0) return {};
    if (std::abs(angle) >= 0.1) return {true, {crossing, crossing}};
    const Azimuth between(k_Radians, GetAzimuth().ToDouble() + angle / 2);
    // Lines at a small angle stay within accuracy of each other for about accuracy / angle on
    // either side of the crossing. With 0.01 and 0.002 that is 5, capped by extent.
    const Vector reach(between, std::min(extent, accuracy / std::abs(angle)));
    return {true, {crossing - reach, crossing + reach}};
}

SuccessValue_T<Point> Line::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    if (!IntersectsWith(p, accuracy)) return {};
    return {true, p.GetMidPoint(GetNearestPoint(p))};
}

SuccessValue_T<Segment> Line::GetIntersectionWithSegment(const Segment& s, Unit accuracy) const {
    return Arc(s.GetStart(), s.GetEnd()).GetIntersectionsWith(*this, accuracy).first;
}

SuccessValue_T<Segment> Line::ClipSegmentToPositiveSide(const Segment& s, Unit threshold) const {
    const Unit start = GetSignedDistance(s.GetStart()), end = GetSignedDistance(s.GetEnd());
    if (start >= threshold && end >= threshold) return {true, s};
    if (start < threshold && end < threshold) return {};
    // Ends on opposite sides are cut on the line itself, otherwise at the threshold. Distances 3
    // and -1 with threshold -0.1 cut at 0, 3 / 4 along; -0.05 and -2 cut at -0.1. The divisor
    // can't be zero, as just one end reaches the threshold.
    const Unit border = (start < k_NullUnit) != (end < k_NullUnit) ? k_NullUnit : threshold;
    const Point cut = s.GetStart() + Vector(s) * ((border - start) / (end - start));
    return {true, start < threshold ? Segment(cut, s.GetEnd()) : Segment(s.GetStart(), cut)};
}

std::optional<Line> Line::FromNumbers(const std::array<double, 3>& n) {
    const double square = n[0] * n[0] + n[1] * n[1];
    // Written as a negation so that NaN is rejected too. The numbers are stored without rescaling,
    // so the normal may be off unit length by about 0.05%.
    if (!(square >= 0.999 && square <= 1.001)) return {};
    Line line;
    line.m_A = n[0], line.m_B = n[1], line.m_C = n[2];
    return line;
}

}  // namespace geom
