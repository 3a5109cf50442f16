#include "math/geometry/PolygonContour.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "math/geometry/ArcSnap.h"
#include "math/geometry/ArcSplit.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};

// Radians; far more than rounding turns a tangent by.
static constexpr double k_Nudge = 1e-8;

// The direction from an arc's start to the point that lies `along` farther on the arc. For 0 this is the tangent at the
// start. The direction is nudged towards the side to which the arc bends, so that arcs with a common tangent have an
// order.
static Azimuth GetWayOn_F(const Arc& arc, Unit along = 0) {
    const double bend = arc.GetCwCcw() == k_NoTurn ? 0 : (arc.IsCCW() ? 1 : -1) / arc.GetRadius().ToDouble();
    const double turn = bend * along.ToDouble() / 2 + 100 * k_Nudge * std::asinh(bend);
    return Azimuth(k_Radians, arc.GetStartTangentAzimuth().ToDouble() + turn);
}
static Azimuth GetWayBack_F(const Arc& arc, Unit along = 0) { return GetWayOn_F(arc.GetReversed(), along); }
static Angle GetTurn_F(Azimuth back, const Arc& arc, Unit along) {
    return back.GetAngleTo(GetWayOn_F(arc, along), k_CCW);
}

// How far from a point the directions of its arcs are measured. Right at the point, nearly tangent arcs may still cross
// within the accuracy. A little farther on they have parted, and no arc has turned much.
static Unit GetLookAhead_F(const Point& p, const std::vector<Arc>& arcs) {
    constexpr double k_LargestSweep = 0.02;
    Unit along = k_InfiniteUnit;
    for (const Arc& arc : arcs) {
        if (!arc.IsEndPoint(p, 0)) continue;
        along = std::min(along, arc.GetLength() / 2);
        if (arc.GetCwCcw() != k_NoTurn) along = std::min(along, arc.GetRadius() * k_LargestSweep);
    }
    return along;
}

static SuccessValue_T<Arc> TakeSharpestRight_F(const Point& p, Azimuth back, Unit along, std::vector<Arc>& arcs) {
    SuccessValue_T<Arc> best;
    Angle least = k_Degree_360 * 2;
    auto taken = arcs.end();
    for (auto arc = arcs.begin(); arc != arcs.end(); ++arc) {
        if (arc->GetStart() != p && arc->GetEnd() != p) continue;
        Assert(!arc->IsPoint(0), "!arc.IsPoint(0, NULL)");
        for (const Arc& way : {*arc, arc->GetReversed()}) {
            const Angle turn = GetTurn_F(back, way, along);
            if (way.GetStart() != p || turn >= least) continue;
            best = {true, way};
            least = turn;
            taken = arc;
        }
    }
    if (best.m_Success) arcs.erase(taken);
    return best;
}

SuccessValue_T<Arc> TakeNextContourArc_F(const Point& p, Azimuth back, std::vector<Arc>& arcs) {
    return TakeSharpestRight_F(p, back, /*along=*/0, arcs);
}

Arc TakeFirstContourArc_F(std::vector<Arc>& arcs) {
    if (!Assert(!arcs.empty(), "!arcs.empty()")) return {};
    const Point lowestLeft = GetArcEndPoints_G(arcs).front();
    // If an arc bulges farther to the left than that vertex, the vertex may lie inside. The arc is sure to lie on the
    // outer border, which runs downwards there.
    const auto leftmost = std::ranges::min_element(arcs, {}, [](const Arc& arc) { return arc.GetBBox().GetMinX(); });
    if (leftmost->GetBBox().GetMinX() < lowestLeft.m_X - leftmost->GetEpsilon()) {
        const Arc first = leftmost->IsCCW() ? *leftmost : leftmost->GetReversed();
        arcs.erase(leftmost);
        return first;
    }
    return TakeSharpestRight_F(lowestLeft, Azimuth(k_Degrees, 225), GetLookAhead_F(lowestLeft, arcs), arcs).m_Value;
}

std::vector<Arc> MakeGoodPolygonContour_F(const std::vector<Arc>& sequence, Unit accuracy) {
    if (!Assert(!sequence.empty(), "!sequence.empty()")) return {};
    Assert(IsPolyArcSequence_G(sequence, k_Closed), "IsPolyArcSequence_G (sequence, k_Closed)");
    const std::vector<Arc> snapped = SnapArcs_G(sequence, accuracy);
    std::vector<Arc> pieces = RemovePointArcs_G(SplitArcsAtSelfIntersections_G(snapped, accuracy));
    if (pieces.empty()) return {snapped.front()};

    const Arc first = TakeFirstContourArc_F(pieces);
    // The arcs that lead away from each point. Each arc is listed at both of its ends, once in either direction.
    std::map<Point, std::vector<Arc>> rest;
    for (const Arc& piece : pieces) {
        rest[piece.GetStart()].push_back(piece);
        if (!piece.IsFullCircle()) rest[piece.GetEnd()].push_back(piece.GetReversed());
    }
    std::vector<Arc> contour{first};
    for (;;) {
        const Point p = contour.back().GetEnd();
        const Unit along = std::min(GetLookAhead_F(p, rest[p]), GetLookAhead_F(p, {contour.back(), first}));
        // A little past the way back, so that an arc that leads straight back is the last choice.
        const Azimuth back(k_Radians, GetWayBack_F(contour.back(), along).ToDouble() + k_Nudge);
        const auto [isFound, next] = TakeSharpestRight_F(p, back, along, rest[p]);
        // The walk ends when it is back at its start and the first arc comes next. Other arcs that still leave the
        // start lie inside.
        if (!isFound || (p == first.GetStart() && GetTurn_F(back, first, along) <= GetTurn_F(back, next, along))) break;
        contour.push_back(next);
        std::vector<Arc>& ahead = rest[next.GetEnd()];
        if (!next.IsFullCircle()) ahead.erase(std::ranges::find(ahead, next.GetReversed()));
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
