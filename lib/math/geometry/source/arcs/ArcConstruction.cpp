#include <algorithm>
#include <cmath>

#include "math/geometry/Arc.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/Segment.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

static void CheckDirection_F(CwCcw direction) {
    Assert(direction == k_CW || direction == k_CCW, "cw_ccw == k_CW || cw_ccw == k_CCW");
}

// Derived arcs

Arc Arc::GetReversed() const { return {m_End, m_Start, -m_Height, m_CenterAzimuth}; }

Arc Arc::GetImage(const Motion& motion) const {
    const Point start = motion(m_Start), end = motion(m_End);
    if (start == end && m_Start != m_End)  // far from the origin, rounding can make them equal
        return GetWithEnds(m_Start, m_Start).GetImage(motion);
    return {start, end, motion(m_Height), IsFullCircle() ? motion(m_CenterAzimuth) : Azimuth()};
}

Arc Arc::GetWithEnds(Point start, Point end) const {
    if (start == m_Start && end == m_End) return *this;
    if (m_Height == k_NullUnit) return {start, end};
    const bool wasCircle = m_Start == m_End;
    if (!wasCircle && start != end) return {start, end, m_Height};

    const Point through = start != m_Start ? start : end;
    // The ends have moved together, by about the length of the chord, and the shape may change by no more than that. An
    // arc lower than the chord is long becomes a point, since it lies near its ends. Its full circle could be far
    // larger than the arc. A higher arc becomes a full circle, which only adds the gap over the chord. Half circles,
    // the caps of thin lines, always become points: whatever their last digits are, they are only half as high as the
    // chord is long.
    if (!wasCircle && m_Height.GetAbs() < m_Start.GetDistance(m_End)) return {through, through};
    const Unit diameter = wasCircle ? m_Height : m_Height + GetOppositeHeight();
    const Vector toCenter = GetCenter() - through;
    return {through, through, diameter, toCenter.IsNull() ? m_CenterAzimuth : toCenter.GetAzimuth()};
}

Arc Arc::GetPiece(const Point& from, const Point& to) const {
    if (from == to) return IsFullCircle() ? GetWithEnds(from, to) : Arc(from, to);
    if (m_Height == k_NullUnit) return {from, to};
    if (from == m_Start && to == m_End) return *this;
    const auto [center, radius] = GetCircumference();
    const Arc piece(from, to, GetPieceHeight_G(from, to, GetCwCcw(), center, radius));
    if (piece.HasShortChord()) {
        // The piece is nearly the whole circle, or it has no length: two points near the arc may lie in the same
        // direction from the centre.
        const double part = GetPosition(to) - GetPosition(from);
        if (part >= 0 && part < 0.5) return {from, to};
    }
    return piece;
}

Arc Arc::SwapXY() const {
    return {Point(m_Start.m_Y, m_Start.m_X), Point(m_End.m_Y, m_End.m_X), -m_Height,
            IsFullCircle() ? m_CenterAzimuth.SwapXY() : Azimuth()};
}

Arc Arc::GetComplement() const {
    Assert(!IsSegment(0), "!IsSegment(0, NULL)");
    return m_Start == m_End ? Arc(m_Start, m_Start) : Arc(m_End, m_Start, GetOppositeHeight());
}

Arc Arc::ProjectOnCircumference(const Circumference& to) const {
    Assert(!IsSegment(0), "!IsSegment(0, NULL)");
    Assert(!to.IsPoint(0), "!to.IsPoint (0, NULL)");
    if (IsFullCircle()) return MakeFullCircleArc_G(to, GetAzimuthBetween_G(to.m_Center, m_Start), GetCwCcw());
    return MakeArc_G({to.GetNearestPoint(m_Start), to.GetNearestPoint(m_End)}, GetCwCcw(), to.m_Center);
}

Arc Arc::Interpolate(const Arc& other, double rate) const {
    Assert(0.0 <= rate && rate <= 1.0, "0.0 <= rate && rate <= 1.0");
    const auto mix = [&](Point a, Point b) { return (a.ToVector() * (1 - rate) + b.ToVector() * rate).ToPoint(); };
    return {mix(m_Start, other.m_Start), mix(m_End, other.m_End), m_Height * (1 - rate) + other.m_Height * rate,
            m_CenterAzimuth.Interpolate(other.m_CenterAzimuth, rate)};
}

Arc Arc::SnapToGrid(Unit grid) const {
    Assert(grid >= k_NullUnit, "c >= k_NullUnit");
    const Arc moved = GetWithEnds(m_Start.SnapToGrid(grid), m_End.SnapToGrid(grid));
    const Unit height = moved.m_Height.SnapToGrid(grid);
    if (height == k_NullUnit || !moved.IsFullCircle()) return {moved.m_Start, moved.m_End, height};
    return {moved.m_Start, moved.m_End, height, moved.m_CenterAzimuth.SnapToGrid(Angle(2 * (grid / height.GetAbs())))};
}

Arc Arc::GetConcentric(Unit growth) const {
    if (!Assert(!IsSegment(0), "!IsSegment(0, NULL)")) return *this;
    const Unit radius = GetRadius();
    const Vector toCenter = GetCenterFromStart();
    if (radius + growth == k_NullUnit) return {m_Start + toCenter, m_Start + toCenter};
    const double share = growth / radius;  // concentric arcs between the same directions are similar
    return {m_Start - toCenter * share, m_End + (m_End - m_Start - toCenter) * share, m_Height * (1 + share),
            m_CenterAzimuth};
}

Arc Arc::Expand(Unit distance) const {
    Assert(distance >= k_NullUnit, "expand >= k_NullUnit");
    return GetConcentric(distance);
}

Arc Arc::Shrink(Unit distance) const {
    Assert(distance >= k_NullUnit && distance <= GetRadius(), "shrink >= k_NullUnit && shrink <= GetRadius()");
    return GetConcentric(-distance);
}

SuccessValue_T<Arc> Arc::GetOffset(Unit distance, Unit accuracy) const {
    if (IsPoint(accuracy)) return {};
    if (IsSegment(accuracy)) {
        const Vector right = -(m_End - m_Start).GetNormal(distance);
        return {true, {m_Start + right, m_End + right}};
    }
    const Unit growth = IsCCW() ? distance : -distance;
    if (GetRadius() + growth <= accuracy) return {};
    return {true, GetConcentric(growth)};
}

// Factories

Unit GetPieceHeight_G(const Point& start, const Point& end, CwCcw direction, const Point& center, Unit radius) {
    const Vector chord = end - start;
    const double r = radius.ToDouble(), square = r * r, halfChordSquare = chord.GetLengthSquare().ToDouble() * 0.25;
    // How far the centre lies from the chord, below 0 on the side to which the piece bulges.
    const double left = (chord.GetVectorProductWith(center - start) / chord.GetLength()).ToDouble();
    const double toCenter = direction == k_CCW ? left : -left;
    // The height of a short piece comes from its chord. Near half a circle the root would blow up rounding, so there
    // the centre decides.
    const bool isShort = toCenter > 0 && 2 * halfChordSquare < square;
    const double height = isShort ? halfChordSquare / (r + std::sqrt(square - halfChordSquare)) : r - toCenter;
    return direction == k_CCW ? -height : height;
}

Arc MakeArc_G(const Segment& chord, CwCcw direction, const Point& center) {
    CheckDirection_F(direction);
    const Point start = chord.GetStart(), end = chord.GetEnd();
    const Unit d1 = start.GetDistance(center), d2 = end.GetDistance(center);
    if (start == end) {
        Assert(false, "!\"We haven't expected full circles here in the past - code untested\"");
        if (d1 == k_NullUnit) return {start, start};
        return {start, start, direction == k_CW ? 2 * d1 : -2 * d1, (center - start).GetAzimuth()};
    }
    const Unit length = start.GetDistance(end), radius = std::max((d1 + d2) * 0.5, length * 0.5);
    if (!IsNearlyEqual_G(d1.ToDouble(), d2.ToDouble(), 1e-10, 0)) {
        // How far the centre lies off the chord's bisector, as a share of the chord.
        const double ratio = std::abs((d1 - d2) * 0.5 / length * ((d1 + d2) / length));
        Assert(ratio < 0.333, "ratio < 0.333");
    }
    return {start, end, GetPieceHeight_G(start, end, direction, center, radius)};
}

Arc MakeArcFromRadius_G(const Segment& chord, Unit radius, CwCcw direction, bool big) {
    CheckDirection_F(direction);
    const Point start = chord.GetStart(), end = chord.GetEnd();
    if (start == end) {
        Assert(!big, "!big");
        return {start, end};
    }
    const double r = radius.ToDouble(), halfChordSquare = start.GetDistanceSquareTo(end).ToDouble() * 0.25;
    const double toChord = std::sqrt(std::max(r * r - halfChordSquare, 0.0));
    // For a small arc this is r - toChord, computed without cancellation.
    const double height = big || toChord == 0 ? r + toChord : halfChordSquare / (r + toChord);
    return {start, end, direction == k_CCW ? -height : height};
}

// Makes the arc whose half sweep is the turn from one direction to another. These directions are either the arc's
// tangent at the start and its chord, or the ways from the start to a point of the arc and on to the end. This needs no
// centre, which may be far away.
static Arc MakeArcByTurn_F(const Point& start, const Point& end, Vector from, Vector to) {
    const double left = from.GetVectorProductWith(to).ToDouble(), ahead = from.GetScalarProductWith(to).ToDouble();
    if (left == 0) return {start, end};
    const double lengths = (from.GetLength() * to.GetLength()).ToDouble();
    const double tangentOfHalf = ahead > 0 ? left / (lengths + ahead) : (lengths - ahead) / left;
    return {start, end, start.GetDistance(end) * (-0.5 * tangentOfHalf)};
}

Arc MakeArcThroughPoints_G(const Point& start, const Point& middle, const Point& end) {
    return MakeArcByTurn_F(start, end, middle - start, end - middle);
}

Arc MakeArcFromTangent_G(const Segment& chord, Azimuth startDirection) {
    const Vector way = chord.GetEnd() - chord.GetStart(), tangent(startDirection, 1);
    Assert(!way.IsNull(), "!start_end_seg.IsPoint (0, NULL)");
    Assert(way.GetLength() >= std::max(chord.GetStart().GetEpsilon(), chord.GetEnd().GetEpsilon()),
           "start_end_seg.GetLength() >= start_end_seg.GetEpsilon()");
    Assert(tangent.GetVectorProductWith(way) != k_NullArea, "ccw == k_CW || ccw == k_CCW");
    return MakeArcByTurn_F(chord.GetStart(), chord.GetEnd(), tangent, way);
}

Arc MakeArcOnCircumference_G(const Circumference& circle, Azimuth start, Azimuth end, CwCcw direction) {
    CheckDirection_F(direction);
    Assert(start != end, "start != end");
    const auto [center, radius] = circle;
    if (radius == k_NullUnit) return {center, center};
    const Point from = center + Vector(start, radius), to = center + Vector(end, radius);
    if (!Assert(from != to, "start_point != end_point")) {
        const bool almostRound = start.GetAngleTo(end, direction).GetAbs() > k_Degree_180;
        return almostRound ? MakeFullCircleArc_G(circle, start, direction) : Arc(from, from);
    }
    return {from, to, GetPieceHeight_G(from, to, direction, center, radius)};
}

Arc MakeFullCircleArc_G(const Circumference& circle, Azimuth start, CwCcw direction) {
    Assert(direction == k_CCW || direction == k_CW, "cw_ccw == k_CCW || cw_ccw == k_CW");
    const auto [center, radius] = circle;
    if (radius == k_NullUnit) return {center, center};
    const Point from = center + Vector(start, radius);
    return {from, from, direction == k_CCW ? -2 * radius : 2 * radius, start.GetOpposite()};
}

}  // namespace geom
