#pragma once

#include <vector>

#include "math/geometry/PolyArc.h"

namespace geom {

// Arcs moved to one side and joined again, and chains drawn with a width. A positive distance leads to the right of the
// way. Where such an outline overlaps itself it is left so.
//
// A joint closes the gap that two offset arcs leave at a corner: an arc about the corner, a straight cut, the
// tangents continued to their crossing, or a chamfer between straight arcs. The limit is for a miter the farthest that
// it may reach from the corner, beyond which it is cut off: 0 is a straight cut, below 0 there is no limit. For a
// chamfer it is the share of the miter that is cut away. Others don't use it.

// The arcs from the end of an offset arc to the start of the next. For a chamfer they begin and end on these arcs.
std::vector<Arc> BuildOffsetJoint_G(const Arc& before, const Arc& after, JointType joint, Unit distance, double limit,
                                    Unit accuracy);
// Whether a corner opens when both arcs move to the right by a positive distance, or to the left by a negative one.
bool IsOuterJoint_G(const Arc& before, const Arc& after, Unit distance);

// Connects arcs that were each moved by the same distance: trims them where they cross and joins them where they part.
// The result is a sequence; false only when there are no arcs.
bool JoinOffsetArcs_G(const std::vector<Arc>& offsets, Unit distance, Unit accuracy, OpenClosed openClosed,
                      JointType joint, double limit, std::vector<Arc>& joined);
// The edges of a closed chain moved and joined. False when none is left, and for a distance of 0.
bool ExpandPolyArcEdges_G(const PolyArc& chain, Unit distance, Unit accuracy, JointType joint, double limit,
                          std::vector<Arc>& joined);

// One side of an open sequence that is drawn with a width: its right side along it, or its left side back.
enum ChainSide : int { k_RightSide = 0, k_LeftSideBack = 1 };
bool OffsetArcChainSide_G(const std::vector<Arc>& arcs, Unit width, JointType joint, double limit, Unit accuracy,
                          ChainSide side, std::vector<Arc>& joined);
// Leads round the start of an arc, from its left side to its right.
std::vector<Arc> GetCapArcs_G(const Arc& arc, Unit width, CapStyle cap);
// The closed, counter-clockwise outline of an open sequence that is drawn with a width; empty for an empty one.
void ComputeThickArcChainOutline_G(const std::vector<Arc>& arcs, Unit width, CapStyle cap, JointType joint,
                                   double limit, Unit accuracy, std::vector<Arc>& outline);
// The same with the usual limits; with `k_StraightJoint` the corners are rounded first. False for an empty sequence.
bool ComputeThickArcChain_G(const std::vector<Arc>& arcs, Unit width, Unit accuracy, JointType joint, CapStyle cap,
                            std::vector<Arc>& outline);
// The same as a polygon, with the codes of drawn lines: 0 miter, 1 chamfer, 3 straight, 5 round; and the cap styles.
bool ComputeThickLinePolygonFast_G(const std::vector<Arc>& arcs, Unit width, Unit accuracy, int jointCode, int capCode,
                                   Polygon& polygon);
// The closed band between an arc and its parallel at a distance of `width` to the right. Its ends reach beyond the arc
// by nothing, by a square or by a quarter circle. False when there is no such parallel.
enum BandStyle : int { k_PlainBand = 0, k_SquareBand = 1, k_RoundBand = 2 };
bool ComputeArcBand_G(const Arc& arc, Unit width, Unit accuracy, BandStyle style, std::vector<Arc>& outline);

// The area covered by an arc that is drawn with a width, which may change from start to end. Each end is cut flat or
// closed by half a circle.
enum ArcEndStyle : int { k_RoundEnd = 0, k_FlatEnd = 1 };
PolygonWithHoles ComputeThickArcPolygon_G(const Arc& arc, Unit startWidth, ArcEndStyle startStyle, Unit endWidth,
                                          ArcEndStyle endStyle, Unit accuracy);

}  // namespace geom
