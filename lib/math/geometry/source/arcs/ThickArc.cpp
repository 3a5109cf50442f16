#include <algorithm>

#include "math/geometry/ArcList.h"
#include "math/geometry/ArcOffset.h"
#include "math/geometry/Circle.h"
#include "math/geometry/PolygonWithHoles.h"
#include "math/geometry/SegmentList.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

namespace {

struct ArcEnd {
    Unit m_Width;
    ArcEndStyle m_Style;
};

// The border of an arc that runs counter-clockwise and is drawn with a width: round its start from the inner to the
// outer side, along the outer side, round its end, and back along the inner side.
struct ThickArcEdges {
    Arc m_StartCap, m_OutsideEdge, m_EndCap, m_InsideEdge;

    ThickArcEdges(const Arc& arc, ArcEnd start, ArcEnd end, Unit accuracy);
    Polygon GetPolygon() const { return MakePolygon({m_StartCap, m_OutsideEdge, m_EndCap, m_InsideEdge}); }
    // The caps cross: twice when the arc is nearly a full circle, which leaves a hole; once when the width reaches the
    // centre, which leaves no inner side.
    SuccessValue_T<PolygonWithHoles> GetRingPolygon(const Point& p, const Point& q) const;
    Polygon GetPinchedPolygon(const Point& p) const;

private:
    static Polygon MakePolygon(std::vector<Arc> arcs);
};

Polygon ThickArcEdges::MakePolygon(std::vector<Arc> arcs) {
    std::erase_if(arcs, [](const Arc& arc) { return arc.IsPoint(0); });
    Assert(IsPolyArcSequence_G(arcs, k_Closed), "IsPolyArcSequence_G (arcs, k_Closed)");
    SuccessValue_T<Polygon> polygon = TryMakePolygon_G(arcs, false);
    if (!Assert(polygon.m_Success, "pr.m_Success")) DebugPrintArcs_G(L"\nBad contour: ", L"\narc", arcs);
    return polygon.m_Value;
}

// An arc between the sides of two ends of different width. Its centre lies on the line from the centre of the drawn arc
// through the narrower end.
Arc MakeTaperedArc_F(const Segment& chord, CwCcw direction, const Point& narrowEnd, const Point& center) {
    const Line radial(narrowEnd, center);
    return MakeArc_G(chord, direction, chord.GetPerpendicularBisector().GetIntersectionWithLine(radial));
}

ThickArcEdges::ThickArcEdges(const Arc& arc, ArcEnd start, ArcEnd end, Unit accuracy) {
    const auto [center, radius] = arc.GetCircumference();
    const Unit startHalf = start.m_Width * 0.5, endHalf = end.m_Width * 0.5;
    const Vector atStart = (arc.GetStart() - center).GetWithLength(startHalf);
    const Vector atEnd = (arc.GetEnd() - center).GetWithLength(endHalf);
    const Segment outside(arc.GetStart() + atStart, arc.GetEnd() + atEnd);
    const Segment inside(arc.GetEnd() - atEnd, arc.GetStart() - atStart);
    const auto getCap = [accuracy](const Point& from, const Point& to, ArcEnd cap) {
        const Unit half = cap.m_Width * 0.5;
        return Arc(from, to, cap.m_Style == k_FlatEnd || half <= accuracy ? k_NullUnit : -half);
    };
    m_StartCap = getCap(inside.GetEnd(), outside.GetStart(), start);
    m_EndCap = getCap(outside.GetEnd(), inside.GetStart(), end);

    const bool isEven = startHalf == endHalf, isStartNarrow = startHalf < endHalf;
    const Point narrowEnd = isStartNarrow ? arc.GetStart() : arc.GetEnd();
    m_OutsideEdge = isEven ? MakeArcFromRadius_G(outside, radius + startHalf, k_CCW, arc.IsBig())
                           : MakeTaperedArc_F(outside, k_CCW, narrowEnd, center);
    if (radius <= std::max(startHalf, endHalf) + accuracy)
        m_InsideEdge = Arc(inside.GetStart(), inside.GetEnd());
    else
        m_InsideEdge = isEven ? MakeArcFromRadius_G(inside, radius - startHalf, k_CW, arc.IsBig())
                              : MakeTaperedArc_F(inside, k_CW, narrowEnd, center);
}

SuccessValue_T<PolygonWithHoles> ThickArcEdges::GetRingPolygon(const Point& p, const Point& q) const {
    const std::vector<Arc> start = m_StartCap.Split({p, q}), end = m_EndCap.Split({p, q});
    if (start.size() != 3 || end.size() != 3) return {};
    PolygonWithHoles ring(MakePolygon({start[2], m_OutsideEdge, end[0]}));
    ring.AddHole(MakePolygon({start[0].GetReversed(), m_InsideEdge.GetReversed(), end[2].GetReversed()}));
    return {true, ring};
}

Polygon ThickArcEdges::GetPinchedPolygon(const Point& p) const {
    const std::vector<Arc> start = m_StartCap.Split({p}), end = m_EndCap.Split({p});
    if (start.size() > 1 && end.size() > 1) return MakePolygon({start.back(), m_OutsideEdge, end.front()});
    // They only touch where the inner side has shrunk to a point.
    const Point tip = m_StartCap.GetStart().GetMidPoint(m_EndCap.GetEnd());
    return MakePolygon({m_StartCap.GetWithEnds(tip, m_StartCap.GetEnd()), m_OutsideEdge,
                        m_EndCap.GetWithEnds(m_EndCap.GetStart(), tip)});
}

PolygonWithHoles ComputeThickCcwArcPolygon_F(const Arc& arc, ArcEnd start, ArcEnd end, Unit accuracy) {
    const ThickArcEdges edges(arc, start, end, accuracy);
    const auto [first, second] = edges.m_StartCap.GetIntersectionsWith(edges.m_EndCap, accuracy);
    const Point p = first.m_Value.GetStart(), q = second.m_Value.GetStart();
    if (arc.GetRadius() > std::max(start.m_Width, end.m_Width) * 0.5 + accuracy) {
        if (second.m_Success)
            if (const auto ring = edges.GetRingPolygon(p, q); ring.m_Success) return ring.m_Value;
    } else if (first.m_Success) {
        return PolygonWithHoles(edges.GetPinchedPolygon(p));
    }
    return PolygonWithHoles(edges.GetPolygon());
}

}  // namespace

PolygonWithHoles ComputeThickArcPolygon_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                          ArcEndStyle endStyle, Unit accuracy) {
    Assert(startWidth >= k_NullUnit && endWidth >= k_NullUnit, "start_width >= 0 && end_width >= 0");
    if (arc.IsSegment(accuracy))
        return PolygonWithHoles(ComputeThickSegmentPolygon_G(arc.GetStartEndSegment(), startWidth,
                                                             startStyle == k_FlatEnd, endWidth, endStyle == k_FlatEnd));
    if (startWidth == k_NullUnit && endWidth == k_NullUnit) return PolygonWithHoles(Polygon(arc));
    if (Circumference circle; arc.IsCircumference(&circle)) {
        // Its ends are the same, so they can't well be of different width.
        Assert((startWidth - endWidth).GetAbs() <= accuracy, "!center_arc.IsCircumference()");
        return ComputeThickCircumferencePolygon_G(circle, std::max(startWidth, endWidth));
    }
    const ArcEnd start{startWidth, startStyle}, end{endWidth, endStyle};
    return arc.IsCCW() ? ComputeThickCcwArcPolygon_F(arc, start, end, accuracy)
                       : ComputeThickCcwArcPolygon_F(arc.GetReversed(), end, start, accuracy);
}

}  // namespace geom
