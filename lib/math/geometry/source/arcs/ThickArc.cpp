/*
 * Builds the outline of an arc drawn with a width that may differ at its two ends, each of them
 * round or flat. ComputeThickArcPolygon_G settles the special cases first: straight arcs, zero
 * width, full circles and large tapered arcs. The rest goes on as a counter-clockwise arc, from
 * which GetThickArcEdges_G makes two caps and two sides that form a closed loop. How often the
 * caps cross then decides whether the loop is used as it is, becomes a ring with a hole, or loses
 * its inner side.
 */
#include <algorithm>

#include "math/geometry/ArcList.h"
#include "math/geometry/ArcOffset.h"
#include "math/geometry/Circle.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/SegmentList.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

static Polygon MakePolygon_F(std::vector<Arc> arcs) {
    // A cap of zero width is a mere point and would be an edge without length. A contour that
    // still makes no polygon is reported and printed, and the caller gets the result's value all
    // the same.
    std::erase_if(arcs, [](const Arc& arc) { return arc.IsPoint(0); });
    Assert(IsPolyArcSequence_G(arcs, k_Closed), "IsPolyArcSequence_G (arcs, k_Closed)");
    SuccessValue_T<Polygon> polygon = TryMakePolygon_G(arcs, false);
    if (!Assert(polygon.m_Success, "pr.m_Success")) DebugPrintArcs_G(L"\nBad contour: ", L"\narc", arcs);
    return polygon.m_Value;
}

// A side between ends of different width. At the narrower end it runs along the drawn arc, in the direction
// `narrowWay`. It may bend the other way where the width changes fast. Where it would overshoot the wider end, it is
// straight.
static Arc MakeTaperedSide_F(const Segment& chord, Azimuth narrowWay, bool isStartNarrow, Angle drawnSweep) {
    const Azimuth way = GetAzimuthBetween_G(chord.GetStart(), chord.GetEnd());
    // The angle between tangent and chord is half the sweep of an arc. It is measured from the
    // earlier direction to the later one, so its sign gives the turn at either end.
    const Angle halfSweep = isStartNarrow ? narrowWay.GetSignedMinAngleTo(way) : way.GetSignedMinAngleTo(narrowWay);
    const bool overshoots = (halfSweep * 2 - drawnSweep).GetAbs() > k_Degree_90;
    // The height of an arc is half its chord times the tangent of a quarter of its sweep, and it
    // is negative for counter-clockwise arcs. A chord of 2 with a half sweep of 45 degrees gives 2
    // * 0.414 * -0.5 = -0.414.
    const Unit height = chord.GetLength() * ((halfSweep * 0.5).GetTan() * -0.5);
    return {chord.GetStart(), chord.GetEnd(), overshoots ? k_NullUnit : height};
}

ThickArcEdges GetThickArcEdges_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                 ArcEndStyle endStyle, Unit accuracy) {
    // ComputeThickArcPolygon_G has dealt with straight arcs and full circles and has turned
    // clockwise arcs round before it gets here. Other callers must do the same.
    Assert(!arc.IsSegment(accuracy), "!center_arc.IsSegment(accuracy, NULL)");
    Assert(arc.GetCwCcw() == k_CCW, "center_arc.IsCCW()");
    Assert(!arc.IsCircumference(), "!center_arc.IsCircumference()");
    Assert(startWidth >= k_NullUnit && endWidth >= k_NullUnit, "start_width >= 0 && end_width >= 0");
    Assert(startWidth > k_NullUnit || endWidth > k_NullUnit, "start_width > 0 || end_width > 0");
    const auto [center, radius] = arc.GetCircumference();
    const Unit startHalf = startWidth * 0.5, endHalf = endWidth * 0.5;
    // Both offsets point away from the centre, so flat ends stand square to the arc.
    const Vector atStart = (arc.GetStart() - center).GetWithLength(startHalf);
    const Vector atEnd = (arc.GetEnd() - center).GetWithLength(endHalf);
    const Segment outside(arc.GetStart() + atStart, arc.GetEnd() + atEnd);
    // Runs backwards, from the arc's end to its start, so that the four edges follow each other
    // round the loop.
    const Segment inside(arc.GetEnd() - atEnd, arc.GetStart() - atStart);
    const auto getCap = [accuracy](const Point& from, const Point& to, Unit half, ArcEndStyle style) {
        // The chord is twice `half` long, so this height makes a half circle, which bulges out
        // beyond the end of the arc. For a width of 4 the chord is 4 and the height -2.
        return Arc(from, to, style == k_FlatEnd || half <= accuracy ? k_NullUnit : -half);
    };
    ThickArcEdges edges;
    edges.m_StartCap = getCap(inside.GetEnd(), outside.GetStart(), startHalf, startStyle);
    edges.m_EndCap = getCap(outside.GetEnd(), inside.GetStart(), endHalf, endStyle);

    const bool isEven = startHalf == endHalf, isStartNarrow = startHalf < endHalf;
    const Azimuth way = isStartNarrow ? arc.GetStartTangentAzimuth() : arc.GetEndTangentAzimuth();
    // With even width the sides share the arc's centre: radius 10 and width 4 give radii 12 and 8.
    edges.m_OutsideEdge = isEven ? MakeArcFromRadius_G(outside, radius + startHalf, k_CCW, arc.IsBig())
                                 : MakeTaperedSide_F(outside, way, isStartNarrow, arc.GetSweepAngle());
    // Here the half width reaches the centre, so no inner radius is left.
    // ComputeThickCcwArcPolygon_G makes the same test to choose the shape.
    if (radius <= std::max(startHalf, endHalf) + accuracy)
        edges.m_InsideEdge = Arc(inside.GetStart(), inside.GetEnd());
    else
        edges.m_InsideEdge = isEven
                                 ? MakeArcFromRadius_G(inside, radius - startHalf, k_CW, arc.IsBig())
                                 : MakeTaperedSide_F(inside, way.GetOpposite(), !isStartNarrow, -arc.GetSweepAngle());
    return edges;
}

std::vector<Arc> ThickArcEdges::GetArcs() const {
    return RemovePointArcs_G({m_StartCap, m_OutsideEdge, m_EndCap, m_InsideEdge});
}

Polygon ThickArcEdges::GetPolygon() const { return MakePolygon_F(GetArcs()); }

PolygonWithHoles ThickArcEdges::GetRingPolygon(const std::vector<Arc>& crossings) const {
    if (!Assert(crossings.size() == 2, "intersections.size() == 2")) return PolygonWithHoles(GetPolygon());
    const std::vector<Point> cuts = {crossings[0].GetStart(), crossings[1].GetStart()};
    const std::vector<Arc> start = m_StartCap.Split(cuts), end = m_EndCap.Split(cuts);
    if (start.size() != 3 || end.size() != 3) return PolygonWithHoles(GetPolygon());  // the caps meet at their ends
    // The start cap runs outwards and the end cap inwards, so start[2] and end[0] are the outer
    // parts, and start[0] and end[2] border the hole. The middle parts lie inside the overlap and
    // are dropped.
    PolygonWithHoles ring(MakePolygon_F({start[2], m_OutsideEdge, end[0]}));
    ring.AddHole(MakePolygon_F({start[0].GetReversed(), m_InsideEdge.GetReversed(), end[2].GetReversed()}));
    return ring;
}

Polygon ThickArcEdges::GetPinchedPolygon(const Point& crossing) const {
    const std::vector<Arc> start = m_StartCap.Split({crossing}), end = m_EndCap.Split({crossing});
    // Only the parts of the caps beyond the crossing are kept, and the inner side is left out.
    if (start.size() > 1 && end.size() > 1) return MakePolygon_F({start.back(), m_OutsideEdge, end.front()});
    // The caps only touch where the inner side has shrunk to a point.
    const Point tip = m_StartCap.GetStart().GetMidPoint(m_EndCap.GetEnd());
    return MakePolygon_F({m_StartCap.GetWithEnds(tip, m_StartCap.GetEnd()), m_OutsideEdge,
                          m_EndCap.GetWithEnds(m_EndCap.GetStart(), tip)});
}

PolygonWithHoles ComputeThickCcwArcPolygon_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                             ArcEndStyle endStyle, Unit accuracy) {
    const Unit width = std::max(startWidth, endWidth);
    Assert(width > k_NullUnit, "max_width > 0");
    const ThickArcEdges edges = GetThickArcEdges_G(arc, startWidth, startStyle, endWidth, endStyle, accuracy);
    const std::vector<Arc> crossings = edges.m_StartCap.GetIntersectionsWith(edges.m_EndCap, accuracy).GetArcs();
    const bool hasInnerSide = arc.GetRadius() > width * 0.5 + accuracy;
    // Round caps of an arc that nearly closes overlap and shut in a hole, as with radius 10, width
    // 4 and ends 3 apart.
    if (hasInnerSide && crossings.size() > 1) return edges.GetRingPolygon(crossings);
    if (!hasInnerSide && !crossings.empty()) return PolygonWithHoles(edges.GetPinchedPolygon(crossings[0].GetStart()));
    return PolygonWithHoles(edges.GetPolygon());
}

PolygonWithHoles ComputeThickArcPolygon_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                          ArcEndStyle endStyle, Unit accuracy) {
    Assert(startWidth >= k_NullUnit && endWidth >= k_NullUnit, "start_width >= 0 && end_width >= 0");
    if (arc.IsSegment(accuracy))
        return PolygonWithHoles(ComputeThickSegmentPolygon_G(arc.GetStartEndSegment(), startWidth,
                                                             startStyle == k_FlatEnd, endWidth, endStyle == k_FlatEnd));
    if (startWidth == k_NullUnit && endWidth == k_NullUnit) return PolygonWithHoles(Polygon(arc));
    if (Circumference circle; arc.IsCircumference(&circle)) {
        // Both ends are the same, so they can't have different widths.
        Assert((startWidth - endWidth).GetAbs() <= accuracy, "!center_arc.IsCircumference()");
        return ComputeThickCircumferencePolygon_G(circle, std::max(startWidth, endWidth));
    }
    // Full circles are gone by now, so neither half exceeds half a circle and the recursion ends
    // there. Widths 2 and 6 give halves from 2 to 4 and from 4 to 6, whose flat ends fit together
    // at the joint.
    if (arc.IsBig() && startWidth != endWidth) {
        // Beyond half a circle, a side made of one arc would stray far from the drawn arc.
        const Unit middle = (startWidth + endWidth) * 0.5;
        const std::vector<PolygonWithHoles> halves = {
            ComputeThickArcPolygon_G(arc.GetSubArc(0, 0.5), startWidth, startStyle, middle, k_FlatEnd, accuracy),
            ComputeThickArcPolygon_G(arc.GetSubArc(0.5, 1), middle, k_FlatEnd, endWidth, endStyle, accuracy)};
        const PolygonWithHolesCollection whole = PolygonWithHolesCollection::UniteMembers(halves, accuracy);
        return whole.empty() ? PolygonWithHoles() : whole.GetMembers().front();
    }
    // Reversing the arc swaps its ends, so widths and styles are swapped too and stay at their
    // points.
    return arc.IsCCW()
               ? ComputeThickCcwArcPolygon_G(arc, startWidth, startStyle, endWidth, endStyle, accuracy)
               : ComputeThickCcwArcPolygon_G(arc.GetReversed(), endWidth, endStyle, startWidth, startStyle, accuracy);
}

}  // namespace geom
