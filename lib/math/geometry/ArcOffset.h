#pragma once

#include <vector>

#include "math/geometry/PolyArc.h"

namespace geom {

// Arcs moved to one side and joined again, and chains drawn with a width. A positive distance leads to the right of the
// way. An outline may overlap itself.
//
// A joint closes the gap that two offset arcs leave at a corner: an arc about the corner, a straight cut, the tangents
// continued to their crossing, or a chamfer between straight arcs. Only miters and chamfers use the limit. For a
// miter it is the distance from the corner at which the miter is cut off; 0 gives a straight cut, and below 0 there is
// no limit. A chamfer cuts off the miter's tip, and the limit tells how deep: 0.25 cuts half the way from the tip to
// the corner, and 0.5 the whole way, so that a grown square keeps no clearance at its corners. Where an edge is too
// short for a chamfer, or another chamfer has left too little of it, the corner gets a straight cut. So equal corners
// may be cut differently.
//
// Two arcs share no corner when an arc between them was too small to be moved. A round joint could then be huge, so if
// it is higher than twice the distance, it becomes a straight cut.

// The arcs from the end of `before` to the start of `after`, which are offset arcs. A chamfer starts and ends at the
// points of GetChamferJointPoints_G instead, and the caller has to shorten or lengthen both arcs to these points.
std::vector<Arc> BuildOffsetJoint_G(const Arc& before, const Arc& after, JointType joint, Unit distance, double limit,
                                    Unit accuracy);
// One function for each style.
Arc GetRoundJointArc_G(const Arc& before, const Arc& after, Unit accuracy);
std::vector<Arc> GetMiterJointArcs_G(const Arc& before, const Arc& after, Unit distance, double limit, Unit accuracy);
// Where the chamfer starts and ends. These are just the ends of the gap unless both arcs are straight and long enough.
std::pair<Point, Point> GetChamferJointPoints_G(const Arc& before, const Arc& after, Unit distance, double share,
                                                Unit accuracy);
// Whether two rays meet; `t` and `s` tell where: a + t u = b + s v. Rays on one line meet where one of them starts.
bool IntersectRays_G(const Point& a, const Vector& u, const Point& b, const Vector& v, Unit accuracy, double& t,
                     double& s);

// Whether a corner opens when both arcs move to the right by a positive distance, or to the left by a negative one.
bool IsOuterJoint_G(const Arc& before, const Arc& after, Unit distance);
// Where an arc meets the next one. If they meet twice, this is the point nearer to the end of `before`.
SuccessValue_T<Point> GetNearestCrossing_G(const Arc& before, const Arc& after, Unit accuracy);
// Two offset arcs, cut where they cross, or unchanged when they meet at their ends. Otherwise `opened` tells whether
// the corner opens and needs a joint. A corner that closes without a crossing needs a connector instead, a straight arc
// across the gap.
struct TrimmedArcPair {
    bool m_Success = false;
    Arc first, second;
};
TrimmedArcPair TrimOffsetArcPair_G(const Arc& before, const Arc& after, Unit distance, Unit accuracy, bool& opened);
// A connector may cross the arc two places before it or behind it. These two and the arc between them then make a small
// loop. If the crossed arc is bent and longer than the connector, both are cut off where they cross, and the arc
// between them becomes a point. Otherwise the three arcs become a point, a straight arc past the loop, and another
// point. In an open sequence, a loop with a bent arc stays if the arc between is longer than the connector, since it
// may be a loop of the track. Always returns true.
bool RemoveConnectorLoops_G(const std::vector<size_t>& connectors, Unit accuracy, OpenClosed openClosed,
                            std::vector<Arc>& arcs);

// Connects arcs that were each moved by the same distance: trims them where they cross and joins them where they part.
// In the result each arc starts where the one before it ends. Returns false only when there are no arcs.
bool JoinOffsetArcs_G(const std::vector<Arc>& offsets, Unit distance, Unit accuracy, OpenClosed openClosed,
                      JointType joint, double limit, std::vector<Arc>& joined);
// The edges of a closed chain moved and joined. False when none is left, and for a distance of 0.
bool ExpandPolyArcEdges_G(const PolyArc& chain, Unit distance, Unit accuracy, JointType joint, double limit,
                          std::vector<Arc>& joined);

// To draw a track, call `ComputeThickArcChain_G`, or `ComputeThickLinePolygonFast_G` when its joints are given by a
// code. For a single arc whose ends differ, call `ComputeThickArcPolygon_G`. The other functions are steps of these.

// One side of an open sequence that is drawn with a width: the right side in its direction, or the left side in the
// opposite direction.
enum ChainSide : int { k_RightSide = 0, k_LeftSideBack = 1 };
bool OffsetArcChainSide_G(const std::vector<Arc>& arcs, Unit width, JointType joint, double limit, Unit accuracy,
                          ChainSide side, std::vector<Arc>& joined);
// The cap round the start of an arc, from its left side to its right.
std::vector<Arc> GetCapArcs_G(const Arc& arc, Unit width, CapStyle cap);
// The closed, counter-clockwise outline of an open sequence that is drawn with a width; empty for an empty one. End
// edges shorter than the accuracy are left out, since they would turn the caps. Within one width of a flat end, the
// inner side of a bend of many short chords may stray by a hundredth of the width. If there is nothing but such a bend
// between two flat ends, it covers about what one arc would.
void ComputeThickArcChainOutline_G(const std::vector<Arc>& arcs, Unit width, CapStyle cap, JointType joint,
                                   double limit, Unit accuracy, std::vector<Arc>& outline);
// The same with the usual limits; with `k_StraightJoint` the corners are rounded first. False for an empty sequence.
// The usual chamfers are deep: they leave only 0.4 widths at a slight bend, and 0.57 widths at a right angle.
bool ComputeThickArcChain_G(const std::vector<Arc>& arcs, Unit width, Unit accuracy, JointType joint, CapStyle cap,
                            std::vector<Arc>& outline);
// The same as a polygon, with the codes that drawn lines have for their joints. Unknown ones are reported.
enum LineJointCode : int {
    k_MiterLineJoint = 0,
    k_ChamferLineJoint = 1,
    k_StraightLineJoint = 3,
    k_RoundLineJoint = 5
};
bool ComputeThickLinePolygonFast_G(const std::vector<Arc>& arcs, Unit width, Unit accuracy, LineJointCode joint,
                                   CapStyle cap, Polygon& polygon);
// The closed band between an arc and its parallel at a distance of `width` to the right. Its ends reach beyond the arc
// by nothing, by a square or by a quarter circle. False when there is no such parallel.
enum BandStyle : int { k_PlainBand = 0, k_SquareBand = 1, k_RoundBand = 2 };
bool ComputeArcBand_G(const Arc& arc, Unit width, Unit accuracy, BandStyle style, std::vector<Arc>& outline);

// The area covered by an arc that is drawn with a width, which may change from start to end. Each end is cut flat or
// closed by half a circle.
enum ArcEndStyle : int { k_RoundEnd = 0, k_FlatEnd = 1 };
PolygonWithHoles ComputeThickArcPolygon_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                          ArcEndStyle endStyle, Unit accuracy);
// The same for a curved arc that runs counter-clockwise and is no full circle.
PolygonWithHoles ComputeThickCcwArcPolygon_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                             ArcEndStyle endStyle, Unit accuracy);

// The border of such an arc: round its start from the inner to the outer side, along the outer side, round its end, and
// back along the inner side.
struct ThickArcEdges {
    Arc m_StartCap, m_OutsideEdge, m_EndCap, m_InsideEdge;

    std::vector<Arc> GetArcs() const;  // leaves out arcs that are points
    Polygon GetPolygon() const;
    // For caps that cross. They cross twice when the arc is nearly a full circle, which leaves a hole, and once when
    // the width reaches the centre, which leaves no inner side.
    PolygonWithHoles GetRingPolygon(const std::vector<Arc>& crossings) const;
    Polygon GetPinchedPolygon(const Point& crossing) const;
};
ThickArcEdges GetThickArcEdges_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                 ArcEndStyle endStyle, Unit accuracy);

}  // namespace geom
