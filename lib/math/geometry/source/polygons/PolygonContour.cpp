#include "math/geometry/PolygonContour.h"

#include <algorithm>
#include <cmath>

#include "math/geometry/ArcSnap.h"
#include "math/geometry/ArcSplit.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};

// Radians; far more than rounding turns a tangent by.
static constexpr double k_Nudge = 1e-8;

// The direction in which an arc leaves its start, nudged towards its bend: that orders arcs with a common tangent.
static Azimuth GetWayOn_F(const Arc& arc) {
    const double bend = arc.GetCwCcw() == k_NoTurn ? 0 : (arc.IsCCW() ? 1 : -1) / arc.GetRadius().ToDouble();
    return Azimuth(k_Radians, arc.GetStartTangentAzimuth().ToDouble() + 100 * k_Nudge * std::asinh(bend));
}
static Azimuth GetWayBack_F(const Arc& arc) { return GetWayOn_F(arc.GetReversed()); }
static Angle GetTurn_F(Azimuth back, const Arc& arc) { return back.GetAngleTo(GetWayOn_F(arc), k_CCW); }

SuccessValue_T<Arc> TakeNextContourArc_F(const Point& p, Azimuth back, std::vector<Arc>& arcs) {
    SuccessValue_T<Arc> best;
    Angle least = k_Degree_360 * 2;
    auto taken = arcs.end();
    for (auto arc = arcs.begin(); arc != arcs.end(); ++arc) {
        if (arc->GetStart() != p && arc->GetEnd() != p) continue;
        Assert(!arc->IsPoint(0), "!arc.IsPoint(0, NULL)");
        for (const Arc& way : {*arc, arc->GetReversed()}) {
            const Angle turn = GetTurn_F(back, way);
            if (way.GetStart() != p || turn >= least) continue;
            best = {true, way};
            least = turn;
            taken = arc;
        }
    }
    if (best.m_Success) arcs.erase(taken);
    return best;
}

Arc TakeFirstContourArc_F(std::vector<Arc>& arcs) {
    if (!Assert(!arcs.empty(), "!arcs.empty()")) return {};
    const Point lowestLeft = GetArcEndPoints_G(arcs).front();
    // An arc that bulges farther to the left lies on the outer border, which that vertex need not; and there the border
    // runs downwards.
    const auto leftmost = std::ranges::min_element(arcs, {}, [](const Arc& arc) { return arc.GetBBox().GetMinX(); });
    if (leftmost->GetBBox().GetMinX() < lowestLeft.m_X - leftmost->GetEpsilon()) {
        const Arc first = leftmost->IsCCW() ? *leftmost : leftmost->GetReversed();
        arcs.erase(leftmost);
        return first;
    }
    return TakeNextContourArc_F(lowestLeft, Azimuth(k_Degrees, 225), arcs).m_Value;
}

std::vector<Arc> MakeGoodPolygonContour_F(const std::vector<Arc>& sequence, Unit accuracy) {
    if (!Assert(!sequence.empty(), "!sequence.empty()")) return {};
    Assert(IsPolyArcSequence_G(sequence, k_Closed), "IsPolyArcSequence_G (sequence, k_Closed)");
    const std::vector<Arc> snapped = SnapArcs_G(sequence, accuracy);
    std::vector<Arc> rest = RemovePointArcs_G(SplitArcsAtSelfIntersections_G(snapped, accuracy));
    if (rest.empty()) return {snapped.front()};

    // The walk ends when it would go on with its first arc: what else leaves its start by then lies inside.
    std::vector<Arc> contour{TakeFirstContourArc_F(rest)};
    const Arc first = contour.front();
    for (;;) {
        // Just past the way back, so that an arc along it is the last choice.
        const Azimuth back(k_Radians, GetWayBack_F(contour.back()).ToDouble() + k_Nudge);
        const auto [isFound, next] = TakeNextContourArc_F(contour.back().GetEnd(), back, rest);
        if (!isFound || (next.GetStart() == first.GetStart() && GetTurn_F(back, first) <= GetTurn_F(back, next))) break;
        contour.push_back(next);
    }
    std::rotate(contour.begin(), std::ranges::min_element(contour, {}, &Arc::GetStart), contour.end());
    Assert(IsPolyArcSequence_G(contour, k_Closed), "IsPolyArcSequence_G (ret, k_Closed)");
    Assert(IsGoodPolygonContour_G(contour, accuracy), "IsGoodPolygonContour_G (ret, accuracy)");
    return contour;
}

// Whether a chain crosses itself at the common start of two edges, neither of which is a point.
static bool IsCrossingAtStart_F(const PolyArc::Iterator& one, const PolyArc::Iterator& other, Unit accuracy) {
    const auto getWayBack = [&](PolyArc::Iterator edge) {
        do edge = edge.GetPrevious();
        while (edge->IsPoint(accuracy));
        return GetWayBack_F(*edge);
    };
    const auto getTurn = [back = getWayBack(one)](Azimuth to) { return back.GetAngleTo(to, k_CCW).ToDouble(); };
    const double onward = getTurn(GetWayOn_F(*one));
    const double in = getTurn(getWayBack(other)), out = getTurn(GetWayOn_F(*other));
    return in != 0 && out != 0 && (in - onward) * (out - onward) < 0;
}

bool IsValidPolygonContour_F(const PolyArc& contour, Unit accuracy) {
    if (contour.empty()) return true;
    if (contour.GetOpenClosed() == k_Open || contour.GetSignedArea() < k_NullArea) return false;
    Assert(accuracy >= contour.GetEpsilon(), "accuracy >= contour.GetEpsilon()");
    return std::ranges::none_of(contour.GetSelfIntersections(accuracy), [&](const PolyArcIntersection& meeting) {
        const auto &one = meeting.first, &other = meeting.second;
        Point p;
        if (!meeting.m_Arc.IsPoint(accuracy, &p) || one->IsPoint(accuracy) || other->IsPoint(accuracy)) return false;
        if (!one->IsEndPoint(p, accuracy) || !other->IsEndPoint(p, accuracy)) return true;
        // Where an edge ends another starts, and that pair is looked at too.
        return p.IsEqualTo(one->GetStart(), accuracy) && p.IsEqualTo(other->GetStart(), accuracy) &&
               IsCrossingAtStart_F(one, other, accuracy);
    });
}

}  // namespace geom
