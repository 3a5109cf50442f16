#include "math/geometry/detail/Edge.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace geom {

namespace {

double Dot_F(Vector a, Vector b) { return a.GetScalarProductWith(b).ToDouble(); }
double Cross_F(Vector a, Vector b) { return a.GetVectorProductWith(b).ToDouble(); }

}  // namespace

void Edge::FindCircle() {
    if (GetStart() == GetEnd()) {
        const Circumference circle = m_Arc.GetCircumference();
        m_Center = circle.m_Center;
        m_Radius = circle.m_Radius.ToDouble();
        return;
    }
    // The heights of the arc and of the rest of its circle, in chords.
    const double chord = GetChord().GetLength().ToDouble(), height = m_Arc.GetHeight().ToDouble();
    const double own = height / chord, other = chord / (4 * height);
    m_Skew = other - own;
    m_Radius = std::abs(other + own) * chord / 2;
    m_Center = GetStart().GetMidPoint(GetEnd()) - GetChord().GetTurnedLeft() * (m_Skew / 2);
}

Edge::Edge(const Circumference& circle) : m_Center(circle.m_Center), m_Radius(circle.m_Radius.ToDouble()) {
    const Point leftmost = m_Center - Vector(m_Radius, 0);
    m_Arc = Arc(leftmost, leftmost, -2 * m_Radius);
}

Edge::Edge(const Line& line, const Box& box) {
    const Point center = Point(box.GetMinX(), box.GetMinY()).GetMidPoint({box.GetMaxX(), box.GetMaxY()});
    const Vector normal(line.m_A, line.m_B);
    const Point foot = center - normal * (Dot_F(normal, center.ToVector()) + line.m_C);
    const Vector reach = normal.GetTurnedLeft() * (box.GetMaxX() - box.GetMinX() + box.GetMaxY() - box.GetMinY());
    m_Arc = Arc(foot + reach, foot - reach);
}

Box Edge::GetBBox() const {
    if (IsStraight() || GetStart() != GetEnd()) return m_Arc.GetQuickBBox();
    return Box(m_Center.m_X - m_Radius, m_Center.m_Y - m_Radius, m_Center.m_X + m_Radius, m_Center.m_Y + m_Radius);
}

Carrier Edge::GetCarrier(Point origin) const {
    const Vector fromStart = origin - GetStart(), fromEnd = origin - GetEnd(), chord = GetChord();
    if (IsStraight()) return {0, chord.GetTurnedLeft(), Cross_F(chord, fromStart)};
    if (GetStart() != GetEnd())
        return {1, fromStart + fromEnd + chord.GetTurnedLeft() * m_Skew,
                Dot_F(fromStart, fromEnd) + m_Skew * Cross_F(chord, fromStart)};
    const Vector fromCenter = origin - m_Center;
    const double distance = fromCenter.GetLength().ToDouble();
    return {1, fromCenter * 2, (distance - m_Radius) * (distance + m_Radius)};
}

Point Edge::GetFoot(Point p) const {
    const Vector fromStart = p - GetStart(), chord = GetChord();
    if (IsStraight()) {
        const double left = Cross_F(chord, fromStart);
        return left == 0 ? p : p - chord.GetTurnedLeft() * (left / Dot_F(chord, chord));
    }
    const Vector fromCenter = p - m_Center;
    const double distance = fromCenter.GetLength().ToDouble();
    if (distance == 0) return GetStart();  // all points of the circle are equally near
    // How far p lies outside the circle. This comes from the power of p, which is exact near the ends.
    const double outside =
        GetStart() == GetEnd()
            ? distance - m_Radius
            : (Dot_F(fromStart, p - GetEnd()) + m_Skew * Cross_F(chord, fromStart)) / (distance + m_Radius);
    return outside == 0 ? p : p - fromCenter * (outside / distance);
}

bool Edge::Reaches(Point p) const {
    const Vector chord = GetChord(), fromStart = p - GetStart();
    const double along = Dot_F(fromStart, chord), whole = Dot_F(chord, chord);
    const bool isBetween = along >= 0 && along <= whole;
    if (IsStraight()) return isBetween;
    if (whole == 0) return true;
    // The arc lies on one side of its chord, the rest of the circle on the other. Where one of the two is flat,
    // rounding blurs the sides. Then the flat one consists of the points that lie between the ends, and not at the far
    // side of the circle.
    const double height = m_Arc.GetHeight().ToDouble();
    // How far p lies on the arc's side of the chord, times the length of the chord. So `up` can be compared with
    // `whole`.
    const double up = height > 0 ? Cross_F(chord, fromStart) : -Cross_F(chord, fromStart);
    if (16 * height * height < whole) return isBetween && up > -whole / 4;
    if (height * height > whole) return !(along > 0 && along < whole && up < whole / 4);
    return up >= 0;
}

Point Edge::GetNearestPoint(Point p) const {
    if (IsStraight()) return Segment(GetStart(), GetEnd()).GetNearestPoint(p);
    if (p == GetStart() || p == GetEnd()) return p;
    if (const Point foot = GetFoot(p); Reaches(foot)) return foot;
    return p.GetDistanceSquareTo(GetStart()) <= p.GetDistanceSquareTo(GetEnd()) ? GetStart() : GetEnd();
}

bool Edge::IsClearOf(Point p, Unit distance) const {
    const Vector fromStart = p - GetStart(), chord = GetChord();
    // A distance as small as the rounding of the coordinates doesn't count.
    const double d = distance.ToDouble() + (std::abs(p.m_X) + std::abs(p.m_Y)) * 0x1p-48;
    const double left = Cross_F(chord, fromStart);
    if (IsStraight()) return left * left > d * d * Dot_F(chord, chord);
    if (GetStart() == GetEnd()) return false;
    // Squared distance from the centre, less r * r.
    const double power = Dot_F(fromStart, p - GetEnd()) + m_Skew * left;
    return std::abs(power) > d * (2 * m_Radius + d) * (1 + 1e-9);
}

static bool IsFootWithin_F(const Edge& edge, Point p, Unit accuracy) {
    const Point foot = edge.GetFoot(p);
    return foot != edge.GetStart() && foot != edge.GetEnd() && edge.Reaches(foot) && (p - foot).GetLength() <= accuracy;
}

bool Edge::IsBeside(Point p, Unit accuracy) const {
    return !IsPoint() && !IsClearOf(p, accuracy) && IsFootWithin_F(*this, p, accuracy);
}

bool Edge::IsNear(Point p, Unit accuracy) const {
    if (IsClearOf(p, accuracy)) return false;
    const auto isAt = [&](Point end) { return p.IsEqualTo(end, accuracy) && (p - end).GetLength() <= accuracy; };
    return isAt(GetStart()) || isAt(GetEnd()) || (!IsPoint() && IsFootWithin_F(*this, p, accuracy));
}

int Edge::GetWindingBeside(Point p, bool isOnRight) const {
    const Unit height = m_Arc.GetHeight();
    const bool isLeftOfChord = IsStraight() ? !isOnRight : height > k_NullUnit;
    int winding = 0;
    if ((GetStart().m_Y <= p.m_Y) != (GetEnd().m_Y <= p.m_Y))
        winding = GetEnd().m_Y > GetStart().m_Y ? isLeftOfChord : -!isLeftOfChord;
    else if (IsStraight() && isOnRight == (GetEnd().m_X > GetStart().m_X))
        winding = isOnRight ? -1 : 1;  // a level edge; the winding numbers of other edges take p to lie just above it
    const bool isInBow = !IsStraight() && isOnRight == (height > k_NullUnit);  // between arc and chord
    return isInBow ? winding + (height < k_NullUnit ? 1 : -1) : winding;
}

namespace {

// A point near the place where two lines or circles that don't cross come closest. At least one of the two is a circle.
Point GetClosePoint_F(const Edge& p, const Edge& q) {
    if (p.IsStraight()) return p.GetFoot(q.GetCenter());
    if (q.IsStraight()) return q.GetFoot(p.GetCenter());
    // The point lies on the smaller circle. From its centre it lies towards the centre of the larger circle if the
    // smaller centre is outside that circle, and else away from it.
    const bool isFirstSmaller = p.GetRadius() < q.GetRadius();
    const Edge& small = isFirstSmaller ? p : q;
    const Edge& large = isFirstSmaller ? q : p;
    const Vector apart = large.GetCenter() - small.GetCenter();
    const Unit distance = apart.GetLength();
    if (distance == k_NullUnit) return small.GetStart();
    const double reach = small.GetRadius() / distance;
    return small.GetCenter() + apart * (distance > large.GetRadius() ? reach : -reach);
}

// The common point of two edges whose lines or circles touch, apart from rounding. At least one of the two is a circle.
SuccessValue_T<Point> FindTouch_F(const Edge& p, const Edge& q) {
    const Point onP = p.GetFoot(GetClosePoint_F(p, q)), onQ = q.GetFoot(onP);
    const auto getSize = [](const Edge& e) {
        return (e.GetEnd() - e.GetStart()).GetLength() + e.GetArc().GetHeight().GetAbs();
    };
    const bool isTouch = onP.IsEqualTo(onQ, GetRounding_G(onP, getSize(p) + getSize(q)));
    return {isTouch && p.Reaches(onP) && q.Reaches(onQ), onP};
}

}  // namespace

Crossings GetCarrierCrossings_G(const Edge& p, const Edge& q) {
    // The common points lie on a line. For two circles, this is the line on which the difference of their equations is
    // 0. The points are looked for on the smaller circle, since a large circle is nearly the line itself. Coordinates
    // are counted from a point of that smaller circle.
    const bool isFirstLine = p.IsStraight() || (!q.IsStraight() && p.GetRadius() > q.GetRadius());
    const Point origin = isFirstLine ? q.GetStart() : p.GetStart();
    const Carrier line = (isFirstLine ? p : q).GetCarrier(origin), other = (isFirstLine ? q : p).GetCarrier(origin);
    const Vector slope = line.m_Round ? line.m_Slope - other.m_Slope : line.m_Slope;
    const double offset = line.m_Round ? line.m_Offset - other.m_Offset : line.m_Offset;
    const double square = Dot_F(slope, slope);
    if (square == 0) return {};
    const Vector foot = slope * (-offset / square), along = slope.GetTurnedLeft();

    // The point foot + t along is on the other carrier when square t^2 + linear t + constant = 0. If the other carrier
    // is a line, there is no term with t^2.
    const double linear = Dot_F(other.m_Slope, along);
    const double constant = other.m_Round * Dot_F(foot, foot) + Dot_F(other.m_Slope, foot) + other.m_Offset;
    const auto getPoint = [&](double t) { return origin + (foot + along * t); };
    if (!other.m_Round) return linear == 0 ? Crossings() : Crossings(getPoint(-constant / linear));
    const double discriminant = linear * linear - 4 * square * constant;
    // The discriminant is `square` times the square of the chord between the crossings: only a short chord can come
    // from rounding.
    const double radius = (isFirstLine ? q : p).GetRadius().ToDouble();
    if (std::abs(discriminant) < 1e-6 * square * radius * radius)
        if (const SuccessValue_T<Point> touch = FindTouch_F(p, q); touch.m_Success) return Crossings(touch);
    if (!(discriminant >= 0)) return {};
    const double sum = -(linear + std::copysign(std::sqrt(discriminant), linear)) / 2;
    if (sum == 0) return Crossings(getPoint(0));
    return {getPoint(sum / square), getPoint(constant / sum)};
}

namespace {

// The point where two straight edges cross, each with its ends on different sides of the other.
bool FindCrossing_F(const Edge& p, const Edge& q, Point& crossing) {
    const auto areApart = [](double a, double b) { return a < 0 ? b > 0 : a > 0 && b < 0; };
    const Vector d = p.GetEnd() - p.GetStart(), e = q.GetEnd() - q.GetStart();
    if (!areApart(Cross_F(d, q.GetStart() - p.GetStart()), Cross_F(d, q.GetEnd() - p.GetStart()))) return false;
    const double start = Cross_F(e, p.GetStart() - q.GetStart()), end = Cross_F(e, p.GetEnd() - q.GetStart());
    if (!areApart(start, end)) return false;
    // For edges along one slanting line, rounding decides the sides. Then the common part of their boxes tells whether
    // they meet.
    const Box common = Box(p.GetStart(), p.GetEnd()) & Box(q.GetStart(), q.GetEnd());
    if (common.IsEmpty()) return false;
    crossing = common.GetNearestPoint(p.GetStart() + d * (start / (start - end)));
    return true;
}

}  // namespace

void Approach::Add(Point from, Point to) {
    if (m_Bound < k_NullUnit || (to - from).GetLengthSquare() > m_Bound.GetSquare()) return;
    const Unit length = (to - from).GetLength();
    if (length > m_Length) return;
    // Among equally short approaches, the one with the least ends is kept. Which end comes first doesn't matter, so the
    // reversed question has the reversed answer.
    const auto getKey = [](Point a, Point b) { return std::tuple(std::min(a, b), std::max(a, b)); };
    if (m_IsFound && length == m_Length && !(getKey(from, to) < getKey(m_From, m_To))) return;
    m_IsFound = true;
    m_Length = length;
    m_From = from;
    m_To = to;
    m_Bound = length <= m_Enough ? Unit(-1) : GetReach_G(from, length);
}

bool Approach::AreApart(const Arc& from, const Arc& to) const {
    const Vector way = m_To - m_From;
    // How far an arc may reach along `direction`, counted from `m_From` and multiplied by the length of the way.
    const auto getReach = [&](const Arc& arc, Vector direction) {
        const Vector start = arc.GetStart() - m_From, end = arc.GetEnd() - m_From, chord = end - start;
        const double height = arc.GetHeight().ToDouble();
        // An arc of up to half a circle bulges to one side only. `size` allows for rounding, so that equally near arcs
        // aren't passed over.
        const bool isBeyond =
            Dot_F(chord.GetTurnedLeft(), direction) * height > 0 || 4 * height * height > Dot_F(chord, chord);
        const double size = std::abs(start.m_X) + std::abs(start.m_Y) + std::abs(end.m_X) + std::abs(end.m_Y);
        return std::max(Dot_F(start, direction), Dot_F(end, direction)) +
               ((isBeyond ? std::abs(height) : 0) + size * 0x1p-50) * m_Length.ToDouble();
    };
    return -getReach(to, -way) - getReach(from, way) > (m_Bound * m_Length).ToDouble();
}

void Approach::Add(const Edge& from, const Edge& to) {
    if (from.IsPoint()) return Add(from.GetStart(), to.GetNearestPoint(from.GetStart()));
    if (to.IsPoint()) return Add(from.GetNearestPoint(to.GetStart()), to.GetStart());

    // The edges are put in order, so that the computation is the same whichever of them comes first.
    const bool isSwapped = to.GetArc() < from.GetArc();
    const Edge& p = isSwapped ? to : from;
    const Edge& q = isSwapped ? from : to;
    const auto add = [&](Point onP, Point onQ) { isSwapped ? Add(onQ, onP) : Add(onP, onQ); };

    if (p.IsStraight() && q.IsStraight()) {
        if (Point crossing; FindCrossing_F(p, q, crossing)) return add(crossing, crossing);
    } else {
        const Crossings crossings = GetCarrierCrossings_G(p, q);
        for (const auto& [isThere, x] : {crossings.first, crossings.second})
            if (isThere && p.Reaches(x) && q.Reaches(x)) add(x, x);
        if (crossings.GetCount() == 0) {
            const Point onP = p.GetFoot(GetClosePoint_F(p, q)), onQ = q.GetFoot(onP);
            if (p.Reaches(onP) && q.Reaches(onQ)) add(onP, onQ);
        }
    }
    add(p.GetStart(), q.GetNearestPoint(p.GetStart()));
    add(p.GetEnd(), q.GetNearestPoint(p.GetEnd()));
    add(p.GetNearestPoint(q.GetStart()), q.GetStart());
    add(p.GetNearestPoint(q.GetEnd()), q.GetEnd());
}

// A full circle may start beside the point where it touches another edge, but it has no end there.
static void DropStartsBeside_F(Point touch, const Edge& p, const Edge& q, Unit accuracy, MeetingPoints& ends) {
    const auto isEndOf = [](const Edge& e, Point x) {
        return e.GetStart() != e.GetEnd() && (x == e.GetStart() || x == e.GetEnd());
    };
    const auto isBeside = [&](Point x) {
        return !isEndOf(p, x) && !isEndOf(q, x) && !x.IsEqualTo(touch, accuracy) && p.IsNear(touch, accuracy) &&
               q.IsNear(touch, accuracy);
    };
    ends.m_Count = int(std::remove_if(ends.m_Points, ends.m_Points + ends.m_Count, isBeside) - ends.m_Points);
}

// Whether a straight edge is tangent to an arc at `end`, which is an end of one of them. The side of a track is tangent
// to a cap in this way. Then all that the two edges have in common starts at that end.
static bool IsTangentAt_F(Point end, const Edge& straight, const Edge& round, Unit accuracy) {
    const Unit negligible = accuracy / 64;
    const Vector way = straight.GetEnd() - straight.GetStart();
    const double along = Dot_F(round.GetCenter() - end, way);
    return along * along <= Dot_F(way, way) * (2 * round.GetRadius() * negligible).ToDouble() &&
           !straight.IsClearOf(end, negligible) && !round.IsClearOf(end, negligible) &&
           round.GetStart() != round.GetEnd();
}

MeetingPoints GetMeetingPoints_G(const Edge& p, const Edge& q, Unit accuracy) {
    MeetingPoints found;
    const auto add = [&](Point x) {
        if (std::find(found.begin(), found.end(), x) == found.end()) found.m_Points[found.m_Count++] = x;
    };
    for (const Point x : {p.GetStart(), p.GetEnd()})
        if (q.IsNear(x, accuracy)) add(x);
    for (const Point x : {q.GetStart(), q.GetEnd()})
        if (p.IsNear(x, accuracy)) add(x);
    if (p.IsPoint() || q.IsPoint()) return found;

    const bool areStraight = p.IsStraight() && q.IsStraight();
    if (areStraight && found.m_Count > 0) return found;
    if (p.IsStraight() != q.IsStraight() && found.m_Count == 1 &&
        IsTangentAt_F(found.m_Points[0], p.IsStraight() ? p : q, p.IsStraight() ? q : p, accuracy))
        return found;
    if (!p.IsStraight() && !q.IsStraight() && (p.GetRadius() - q.GetRadius()).GetAbs() <= accuracy &&
        (p.GetCenter() - q.GetCenter()).GetLength() <= accuracy)
        return found;

    // Where two edges are tangent, rounding makes crossings that lie farther from the point of contact than the
    // accuracy.
    const auto isOnBoth = [&](Point x, Unit distance) {
        return !p.IsClearOf(x, distance) && !q.IsClearOf(x, distance) && x.GetDistance(p.GetFoot(x)) <= distance &&
               x.GetDistance(q.GetFoot(x)) <= distance;
    };
    Crossings crossings = GetCarrierCrossings_G(p, q);
    const bool areTangent = crossings.GetCount() == 2 &&
                            isOnBoth(crossings.first.m_Value.GetMidPoint(crossings.second.m_Value), accuracy / 64);
    if (areTangent || (crossings.GetCount() == 0 && !areStraight)) {
        const Point onP = p.GetFoot(GetClosePoint_F(p, q)), onQ = q.GetFoot(onP);
        // The limit is a little larger than the accuracy. So rounding doesn't lose edges that are just the accuracy
        // apart.
        if (onP.GetDistanceSquareTo(onQ) > (accuracy + accuracy / 64).GetSquare()) return found;
        crossings = Crossings(onP.GetMidPoint(onQ));
    }
    if (!areStraight && crossings.GetCount() == 1) DropStartsBeside_F(crossings.first.m_Value, p, q, accuracy, found);
    const std::span<const Point> ends(found.begin(), found.end());
    const auto addCrossing = [&](Point x) {
        const auto runsOnTo = [&](Point end) {
            return end.IsEqualTo(x, accuracy / 8) || isOnBoth(end.GetMidPoint(x), accuracy / 8);
        };
        if (std::ranges::none_of(ends, runsOnTo) && p.IsNear(x, accuracy) && q.IsNear(x, accuracy)) add(x);
    };
    if (crossings.first.m_Success) addCrossing(crossings.first.m_Value);
    if (crossings.second.m_Success) addCrossing(crossings.second.m_Value);
    return found;
}

}  // namespace geom
