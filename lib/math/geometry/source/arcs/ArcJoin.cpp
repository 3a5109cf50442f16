#include "math/geometry/ArcJoin.h"

#include <algorithm>
#include <span>

#include "math/geometry/ArcList.h"
#include "math/geometry/ArcSnap.h"
#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/SegmentList.h"
#include "math/geometry/detail/Edge.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

static void CheckJoint_F(const Arc& a1, const Arc& a2) {
    Assert(a1.GetEnd() == a2.GetStart(), "a1.GetEnd() == a2.GetStart()");
}

// Fewer arcs

static bool IsTiny_F(const Arc& arc, Unit accuracy) {
    // The ends alone settle nearly all cases, and far sooner.
    return Box(arc.GetStart(), arc.GetEnd()).GetMaxDimension() <= accuracy &&
           arc.GetBBox().GetMaxDimension() <= accuracy;
}

// Whether an arc runs along `way`, which may then replace it. An arc that turns the other way doesn't, since it leads
// back over `way`. Neither does a full circle, which comes back to its start.
static bool RunsAlong_F(const Edge& way, const Arc& arc, Unit accuracy) {
    if (arc.IsFullCircle()) return false;
    const Arc& joined = way.GetArc();
    const Point middle = arc.GetMidPoint();
    const bool turnsAlike =
        arc.IsSegment(accuracy) || joined.IsSegment(accuracy) || arc.GetCwCcw() == joined.GetCwCcw();
    return turnsAlike && (middle - way.GetNearestPoint(middle)).GetLength() < accuracy;
}

static SuccessValue_T<Arc> JoinToCircle_F(const Arc& a1, const Arc& a2, Unit accuracy) {
    // The longer arc tells more about the circle.
    const bool isFirstLonger = a1.GetHeight().GetAbs() >= a2.GetHeight().GetAbs();
    const Arc &longer = isFirstLonger ? a1 : a2, &other = isFirstLonger ? a2 : a1;
    const Point start = a1.GetStart();
    const Unit diameter = longer.GetRadius() * 2;
    const Arc circle(start, start, longer.IsCCW() ? -diameter : diameter,
                     GetAzimuthBetween_G(start, longer.GetCenter()));
    if (!RunsAlong_F(Edge(longer.GetComplement()), other, accuracy)) return {};
    return {true, circle};
}

SuccessValue_T<Arc> JoinArcs_G(const Arc& a1, const Arc& a2, Unit accuracy) {
    CheckJoint_F(a1, a2);
    const Point start = a1.GetStart(), joint = a1.GetEnd(), end = a2.GetEnd();
    if (a1.IsSegment(accuracy) && a2.IsSegment(accuracy)) {
        const auto [isJoined, chord] = JoinSegments_G({start, joint}, {joint, end}, accuracy);
        return {isJoined, Arc(chord.GetStart(), chord.GetEnd())};
    }
    Assert(a1.GetHeight().GetAbs() < k_InfiniteUnit, "a1.GetHeight().GetAbs() < k_InfiniteUnit");
    Assert(a2.GetHeight().GetAbs() < k_InfiniteUnit, "a2.GetHeight().GetAbs() < k_InfiniteUnit");
    if (start == end) return JoinToCircle_F(a1, a2, accuracy);
    if (IsTiny_F(a1, accuracy) || IsTiny_F(a2, accuracy)) {
        const Arc joined(start, end, IsTiny_F(a1, accuracy) ? a2.GetHeight() : a1.GetHeight());
        // The tiny arc may turn a short chord so far that a large circle swings about with it.
        if (joined.HasShortChord() && !joined.IsSegment(accuracy)) return {};
        return {true, joined};
    }

    const bool isStraight = Segment(start, end).IntersectsWith(joint, accuracy) ||
                            Segment(start, joint).IntersectsWith(end, accuracy) ||
                            Segment(end, joint).IntersectsWith(start, accuracy);
    const Arc joined = isStraight ? Arc(start, end) : MakeArcThroughPoints_G(start, joint, end);
    const Edge way(joined);
    if (!RunsAlong_F(way, a1, accuracy) || !RunsAlong_F(way, a2, accuracy) || joined.HasShortChord()) return {};
    return {true, joined};
}

namespace {

// One arc in place of the first few of a sequence.
struct Row {
    Arc m_Arc;
    size_t m_Count = 0;
    Unit m_Budget;  // how far the joints still to come may lie from the arc, all together
};

}  // namespace

static bool PassesAll_F(const Arc& joined, std::span<const Arc> arcs, Unit accuracy) {
    const Edge way(joined);
    const Unit reach = accuracy + GetRounding_G(joined.GetQuickBBox());
    return std::ranges::all_of(
        arcs, [&](const Arc& arc) { return way.IsNear(arc.GetMidPoint(), reach) && way.IsNear(arc.GetEnd(), reach); });
}

// Joins the first arcs of a sequence while join(current, next, budget) succeeds and the result passes all of them. Each
// joint may stray a little, and many of them far. Comparing with all arcs at every joint would take quadratic time, so
// that is done whenever their number has doubled. Where the result has strayed, shorter and shorter steps find out how
// far it was good.
template <class F>
static Row JoinFirst_F(std::span<const Arc> arcs, Unit accuracy, const F& join) {
    Row row{arcs.front(), 1, accuracy};
    bool hasStrayed = false;
    for (size_t step = 1; step > 0; step = hasStrayed ? step / 2 : row.m_Count) {
        Row longer = row;
        for (const Arc& next : arcs.subspan(row.m_Count, std::min(step, arcs.size() - row.m_Count))) {
            const SuccessValue_T<Arc> joined = join(longer.m_Arc, next, longer.m_Budget);
            if (!joined.m_Success) break;
            longer.m_Arc = joined.m_Value;
            ++longer.m_Count;
        }
        if (longer.m_Count == row.m_Count) break;
        if (PassesAll_F(longer.m_Arc, arcs.first(longer.m_Count), accuracy))
            row = longer;
        else
            hasStrayed = true;
    }
    return row;
}

// Joins neighbours along a whole sequence. In a closed sequence, the last and the first arc are tried at the end.
template <class F>
static SuccessValue_T<std::vector<Arc>> JoinNeighbours_F(const std::vector<Arc>& arcs, OpenClosed openClosed,
                                                         Unit accuracy, const F& join) {
    Assert(IsPolyArcSequence_G(arcs, openClosed), "IsPolyArcSequence_G (arcs, open_closed)");
    if (arcs.size() < 2) return {false, arcs};
    std::vector<Arc> kept;
    kept.reserve(arcs.size());
    std::span<const Arc> rest(arcs), first, last;  // the last two are what the first and the last of `kept` replace
    Row row;
    for (; !rest.empty(); rest = rest.subspan(row.m_Count)) {
        row = JoinFirst_F(rest, accuracy, join);
        last = rest.first(row.m_Count);
        if (kept.empty()) first = last;
        kept.push_back(row.m_Arc);
    }
    if (openClosed == k_Closed && kept.size() > 1) {
        const SuccessValue_T<Arc> joined = join(kept.back(), kept.front(), row.m_Budget);
        if (joined.m_Success && PassesAll_F(joined.m_Value, first, accuracy) &&
            PassesAll_F(joined.m_Value, last, accuracy)) {
            kept.front() = joined.m_Value;
            kept.pop_back();
        }
    }
    return {kept.size() < arcs.size(), std::move(kept)};
}

SuccessValue_T<std::vector<Arc>> MergeArcChain_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy) {
    return JoinNeighbours_F(arcs, openClosed, accuracy, [=](const Arc& current, const Arc& next, Unit& budget) {
        SuccessValue_T<Arc> joined;
        if (budget >= k_NullUnit) joined = JoinArcs_G(current, next, budget);
        if (joined.m_Success) budget -= joined.m_Value.GetDistance(current.GetEnd(), 2 * accuracy);
        return joined;
    });
}

SuccessValue_T<std::vector<Arc>> MergeTinyArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy) {
    return JoinNeighbours_F(arcs, openClosed, accuracy, [=](const Arc& current, const Arc& next, Unit&) {
        const bool isTiny = IsTiny_F(current, accuracy) || IsTiny_F(next, accuracy);
        return isTiny ? JoinArcs_G(current, next, accuracy) : SuccessValue_T<Arc>();
    });
}

void SnapAndMergeArcs_G(std::vector<Arc>& arcs, Unit accuracy, bool* changed) {
    const auto merge = [&] {
        SuccessValue_T<std::vector<Arc>> merged = MergeTinyArcs_G(arcs, k_Open, accuracy);
        arcs = std::move(merged.m_Value);
        return merged.m_Success;
    };
    const bool isMerged = merge();
    bool isSnapped = false;
    arcs = SnapArcs_G(arcs, accuracy, &isSnapped);
    const bool isMergedAgain = isSnapped && merge();
    if (changed) *changed = isMerged || isSnapped || isMergedAgain;
}

SuccessValue_T<std::vector<Arc>> MergeShortArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit minLength,
                                                  Unit accuracy, Unit jointAccuracy) {
    const Unit tolerance = std::max(accuracy, jointAccuracy);
    return JoinNeighbours_F(arcs, openClosed, tolerance, [=](const Arc& current, const Arc& next, Unit&) {
        const bool isShort = current.GetLength() <= minLength || next.GetLength() <= minLength;
        return isShort ? current.JoinWith(next, accuracy, jointAccuracy) : SuccessValue_T<Arc>();
    });
}

// The arc over a chord that has the given radius and passes the joint, both within the accuracy.
static SuccessValue_T<Arc> FindArcOver_F(const Segment& chord, const Point& joint, Unit radius, CwCcw direction,
                                         Unit accuracy) {
    const Unit half = chord.GetLength() * 0.5;
    if (radius < half - accuracy) return {};
    const auto passes = [&](const Arc& arc) { return arc.GetDistance(joint) <= accuracy; };
    const Arc halfCircle(chord.GetStart(), chord.GetEnd(), direction == k_CCW ? -half : half);
    if (radius <= half + accuracy && passes(halfCircle)) return {true, halfCircle};
    for (const bool big : {false, true})
        if (const Arc arc = MakeArcFromRadius_G(chord, radius, direction, big); passes(arc)) return {true, arc};
    // Near half a circle the radius says little about the height, since computing the height from it takes a root that
    // blows up the last digits.
    const Arc arc = MakeArcThroughPoints_G(chord.GetStart(), joint, chord.GetEnd());
    return {arc.GetCwCcw() == direction && (arc.GetRadius() - radius).GetAbs() <= accuracy, arc};
}

SuccessValue_T<Arc> Arc::JoinWith(const Arc& next, Unit accuracy, Unit jointAccuracy) const {
    const Point start = m_Start, end = next.m_End;
    if (!m_End.IsEqualTo(next.m_Start, jointAccuracy)) return {};
    const bool isStraight = IsSegment(accuracy), isNextStraight = next.IsSegment(accuracy);
    if (isStraight && isNextStraight) {
        const Segment chord(start, end);
        return {chord.IsProjectionInside(m_End, 0) && chord.GetDistance(m_End) <= accuracy, Arc(start, end)};
    }
    if (start == end) return {};

    Arc joined;
    if (isStraight || isNextStraight) {
        // The straight arc must be a chord of the other arc's circle, and hardly leave that circle.
        const Arc& round = isStraight ? next : *this;
        const Arc& chord = isStraight ? *this : next;
        const auto [center, radius] = round.GetCircumference();
        const Unit offCircle = (isStraight ? start : end).GetDistance(center) - radius;
        const Unit height = MakeArcFromRadius_G(chord.GetStartEndSegment(), radius, k_CW, false).m_Height;
        if (offCircle.GetAbs() > jointAccuracy || height >= accuracy) return {};
        joined = MakeArc_G({start, end}, round.GetCwCcw(), center);
    } else {
        if (GetCwCcw() != next.GetCwCcw() || (GetRadius() - next.GetRadius()).GetAbs() > accuracy) return {};
        const auto [isFound, arc] =
            FindArcOver_F({start, end}, m_End, (GetRadius() + next.GetRadius()) * 0.5, GetCwCcw(), accuracy);
        if (!isFound) return {};
        joined = arc;
    }
    // Three common points aren't enough, since an arc may lead from one to the next round another centre.
    const Unit leeway = 2 * (accuracy + jointAccuracy) + joined.GetEpsilon();
    const Edge way(joined);
    return {joined.GetDistance(m_End) <= accuracy && !joined.HasShortChord() && RunsAlong_F(way, *this, leeway) &&
                RunsAlong_F(way, next, leeway),
            joined};
}

// Fillets

// Whether the arcs turn so little at their joint that a fillet would differ from them only by rounding. The ends of
// such a fillet would be noise, and as often in the wrong order as in the right one.
static bool RunsOnSmoothly_F(const Arc& a1, const Arc& a2, Unit radius) {
    const Vector way = a1.GetEndTangent(), next = a2.GetStartTangent();
    if (!way.IsSameDirectionAs(next)) return false;
    const double turn = way.GetVectorProductWith(next) / way.GetScalarProductWith(next);
    return radius * (turn * turn) <= std::max({a1.GetEpsilon(), a2.GetEpsilon(), radius.GetEpsilon()});
}

static SuccessValue_T<Arc> MakeNoFillet_F(const Point& joint) { return {true, Arc(joint, joint)}; }

// Makes the fillet that follows `arc`. Inside the circle of `arc` it turns the same way as `arc`, and outside the other
// way.
static SuccessValue_T<Arc> MakeFillet_F(const Point& from, const Point& to, const Arc& arc, CircleSide side,
                                        const Point& center, Unit radius) {
    // Where the way leads straight back, the circle touches it from both sides in one point.
    if (from.IsEqualTo(to, std::max(from.GetEpsilon(), radius.GetEpsilon()))) return MakeNoFillet_F(from);
    const Arc fillet = MakeArc_G({from, to}, arc.IsCCW() == (side == k_InsideCircle) ? k_CCW : k_CW, center);
    Assert(fillet.GetRadius() <= radius * 1.1, "ret.GetRadius() <= radius * 1.1");
    return {true, fillet};
}

// A fillet touches a circle from outside when the way from the joint leads out of the circle.
static CircleSide GetSide_F(const Circumference& circle, const Point& joint, Azimuth way) {
    return GetAzimuthBetween_G(circle.m_Center, joint).GetMinAngleTo(way) <= k_Degree_90 ? k_OutsideCircle
                                                                                         : k_InsideCircle;
}

SuccessValue_T<Arc> GetFilletArc_G(const Arc& a1, const Arc& a2, Unit radius, bool tryAll) {
    CheckJoint_F(a1, a2);
    if (a2.IsSegment(0)) return GetFilletArc_G(a1, a2.GetStartEndSegment(), radius);
    if (a1.IsSegment(0)) {
        const auto [isFound, fillet] = GetFilletArc_G(a2.GetReversed(), a1.GetStartEndSegment().GetReversed(), radius);
        return {isFound, fillet.GetReversed()};
    }

    if (RunsOnSmoothly_F(a1, a2, radius)) return MakeNoFillet_F(a1.GetEnd());
    const Circumference c1 = a1.GetCircumference(), c2 = a2.GetCircumference();
    const Point joint = a1.GetEnd();
    CircleSide side1 = GetSide_F(c1, joint, a2.GetStartTangentAzimuth());
    CircleSide side2 = GetSide_F(c2, joint, a1.GetEndTangentAzimuth().GetOpposite());
    CwCcw turn = GetOrientation_G(c1.m_Center, c2.m_Center, joint);
    if (turn == k_NoTurn) turn = GetOrientation_G(c1.m_Center, c2.m_Center, a1.GetMidPoint());
    const LineSide choice = turn == k_CCW ? k_LeftOfLine : k_RightOfLine;

    SuccessValue_T<Point> center = GetFilletCenter_G(c1, side1, c2, side2, radius, choice);
    for (int sides = 0; tryAll && !center.m_Success && sides < 4; ++sides) {
        side1 = sides / 2 ? k_OutsideCircle : k_InsideCircle;
        side2 = sides % 2 ? k_OutsideCircle : k_InsideCircle;
        center = GetFilletCenter_G(c1, side1, c2, side2, radius, choice);
    }
    // On these sides of the two circles, a fillet that runs on from the first arc may lead back along the second.
    const bool runsOn = (side1 == side2) == (a1.IsCCW() == a2.IsCCW());
    if (!center.m_Success || !runsOn) return {};
    const Point from = c1.GetNearestPoint(center.m_Value), to = c2.GetNearestPoint(center.m_Value);
    if (!a1.IsProjectionInside(from, 0) || !a2.IsProjectionInside(to, 0)) return {};
    return MakeFillet_F(from, to, a1, side1, center.m_Value, radius);
}

SuccessValue_T<Arc> GetFilletArc_G(const Arc& arc, const Segment& segment, Unit radius) {
    Assert(arc.GetEnd() == segment.GetStart(), "arc.GetEnd() == segment.GetStart()");
    Assert(radius > k_NullUnit, "radius > 0");
    if (arc.IsSegment(0)) return GetFilletArc_G(arc.GetStart(), segment.GetStart(), segment.GetEnd(), radius);
    if (segment.GetStart() == segment.GetEnd())
        return {radius == k_NullUnit, Arc(segment.GetStart(), segment.GetEnd())};
    if (RunsOnSmoothly_F(arc, Arc(segment.GetStart(), segment.GetEnd()), radius)) return MakeNoFillet_F(arc.GetEnd());

    const Circumference circle = arc.GetCircumference();
    const Line line(segment);
    const bool leadsOut = GetAzimuthBetween_G(circle.m_Center, arc.GetEnd())
                              .GetMinAngleTo(GetAzimuthBetween_G(segment.GetStart(), segment.GetEnd())) < k_Degree_90;
    const bool isOnRight =
        !(arc.GetEndTangentAzimuth().GetOpposite().GetMinAngleTo(line.GetNormalAzimuth()) < k_Degree_90);
    const CircleSide side = leadsOut ? k_OutsideCircle : k_InsideCircle;
    const auto [isFound, center] = GetFilletCenter_G(circle, side, line, isOnRight ? k_RightOfLine : k_LeftOfLine,
                                                     leadsOut ? k_LastAlongLine : k_FirstAlongLine, radius);
    if (!isFound) return {};
    const Point from = circle.GetNearestPoint(center), to = line.GetNearestPoint(center);
    if (!arc.IsProjectionInside(from, 0) || !segment.IsProjectionInside(to, 0)) return {};
    return MakeFillet_F(from, to, arc, side, center, radius);
}

SuccessValue_T<Arc> GetFilletArc_G(const Point& a, const Point& b, const Point& c, Unit radius) {
    if (a.IsCollinear(b, c) || RunsOnSmoothly_F(Arc(a, b), Arc(b, c), radius)) return MakeNoFillet_F(b);
    // Where the way leads nearly straight back, rounding decides where the lines meet. The circle would touch them far
    // beyond their ends.
    const Vector back = a - b, on = c - b;
    const Angle inner = back.GetAzimuth().GetMinAngleTo(on.GetAzimuth());
    if (radius > 2 * std::min(back.GetLength(), on.GetLength()) * (inner * 0.5).GetTan()) return {};
    // Both lines run so that the inside of the corner is on their left.
    const auto getLine = [](const Point& from, const Point& to, const Point& inside) {
        const Line line(from, to);
        return line.GetSignedDistance(inside) < k_NullUnit ? line.GetReversed() : line;
    };
    const Arc fillet = GetFilletArc_G(getLine(a, b, c), k_LeftOfLine, getLine(b, c, a), k_LeftOfLine, radius);
    if (!Segment(a, b).IsProjectionInside(fillet.GetStart(), 0) ||
        !Segment(b, c).IsProjectionInside(fillet.GetEnd(), 0))
        return {};
    return {true, fillet};
}

// The largest fillet that fits among the preferred radius, its half and so on down to the minimum.
static SuccessValue_T<Arc> FindFillet_F(const Arc& a1, const Arc& a2, Unit preferredRadius, Unit minimumRadius) {
    if (!Assert(preferredRadius >= minimumRadius && minimumRadius > k_NullUnit,
                "prefered_radius >= min_radius && min_radius > 0"))
        return {};
    for (Unit radius = preferredRadius;; radius = std::max(radius * 0.5, minimumRadius)) {
        const SuccessValue_T<Arc> fillet = GetFilletArc_G(a1, a2, radius, true);
        if (fillet.m_Success || radius <= minimumRadius) return fillet;
    }
}

SuccessValue_T<std::vector<Arc>> FilletArcs_G(const Arc& a1, const Arc& a2, Unit preferredRadius, Unit minimumRadius) {
    CheckJoint_F(a1, a2);
    const auto [isFound, fillet] = FindFillet_F(a1, a2, preferredRadius, minimumRadius);
    if (!isFound || fillet.IsPoint(0)) return {false, {a1, a2}};
    std::vector<Arc> arcs;
    for (const Arc& part :
         {a1.GetPiece(a1.GetStart(), fillet.GetStart()), fillet, a2.GetPiece(fillet.GetEnd(), a2.GetEnd())})
        PushBackToArcSequence_G(arcs, part);
    return {true, std::move(arcs)};
}

std::vector<Arc> FilletArcChain_G(const std::vector<Arc>& arcs, Unit preferredRadius, Unit minimumRadius,
                                  OpenClosed openClosed) {
    Assert(IsPolyArcSequence_G(arcs, openClosed), "IsPolyArcSequence_G (arcs, open_closed)");
    const size_t count = arcs.size();
    if (count < 2) return arcs;
    // The fillet that follows each arc; a point where there is none.
    std::vector<Arc> fillets;
    for (size_t i = 0; i < count; ++i) {
        const Arc &before = arcs[i], &after = arcs[(i + 1) % count];
        SuccessValue_T<Arc> fillet;
        if (i + 1 < count || openClosed == k_Closed)
            fillet = FindFillet_F(before.GetSubArc(0.5, 1), after.GetSubArc(0, 0.5), preferredRadius, minimumRadius);
        fillets.push_back(fillet.m_Success && !fillet.m_Value.IsPoint(0) ? fillet.m_Value
                                                                         : Arc(before.GetEnd(), before.GetEnd()));
    }
    std::vector<Arc> rounded;
    const auto add = [&](const Arc& part) {
        if (!part.IsPoint(0)) rounded.push_back(part);
    };
    // A closed sequence starts and ends in the middle of the first arc. A fillet that takes just half of this arc also
    // ends there, up to rounding. The piece between two such points could run round the whole circle.
    Point seam = arcs[0].GetPointAtRelativeAngle(openClosed == k_Closed ? 0.5 : 0);
    for (const Point& end : {fillets[0].GetStart(), fillets.back().GetEnd()})
        if (openClosed == k_Closed && end.IsEqualTo(seam, arcs[0].GetEpsilon())) seam = end;
    for (size_t i = 0; i < count; ++i) {
        add(arcs[i].GetPiece(i > 0 ? fillets[i - 1].GetEnd() : seam, fillets[i].GetStart()));
        add(fillets[i]);
    }
    if (openClosed == k_Closed) add(arcs[0].GetPiece(fillets.back().GetEnd(), seam));
    Assert(IsPolyArcSequence_G(rounded, openClosed), "IsPolyArcSequence_G (ret, open_closed)");
    return rounded;
}

// Corners

Angle GetJointInnerAngle_G(const Arc& a1, const Arc& a2) {
    CheckJoint_F(a1, a2);
    return a1.GetEndTangentAzimuth().GetMinAngleTo(a2.GetStartTangentAzimuth().GetOpposite());
}

Unit GetRadiusForChord_G(Angle angle, Unit chord) {
    Assert(angle >= k_SmallAngle, "angle >= k_SmallAngle");
    Assert(angle <= k_Degree_180, "angle <= k_Degree_180");
    const double sine = (angle * 0.5).GetSin();
    if (!Assert(sine > 0, "d > 0")) return k_InfiniteUnit;
    const Unit radius = chord / (2 * sine);
    Assert(radius < k_InfiniteUnit, "ret < k_InfiniteUnit");
    return radius;
}

SuccessValue_T<Segment> GetArcCornerCutSegment_G(const Arc& a1, const Arc& a2, Unit length) {
    CheckJoint_F(a1, a2);
    if (a1.IsSegment(0) && a2.IsSegment(0))
        return {true, GetCornerCutSegment_G(a1.GetStart(), a1.GetEnd(), a2.GetEnd(), length)};
    const Angle turn = k_Degree_180 - GetJointInnerAngle_G(a1, a2);
    SuccessValue_T<Arc> fillet;
    if (turn > k_SmallAngle) fillet = GetFilletArc_G(a1, a2, GetRadiusForChord_G(turn, length), false);
    if (!fillet.m_Success || fillet.m_Value.IsPoint(0)) return {false, {a1.GetEnd(), a1.GetEnd()}};
    return {true, fillet.m_Value.GetStartEndSegment()};
}

}  // namespace geom
