#pragma once

#include <vector>

#include "math/geometry/Arc.h"

namespace geom {

// Functions that join arcs and round corners. An arc that follows another must start exactly at its end.

// One arc in place of two that follow each other; without success when there is none. It passes the middles of both
// within the accuracy, or the joint if both are straight. An arc no larger than the accuracy merges into its neighbour.
// Two arcs that make up a whole circle give the full circle. Otherwise no arc of more than 300 degrees is made.
SuccessValue_T<Arc> JoinArcs_G(const Arc& a1, const Arc& a2, Unit accuracy);
// Joins arcs along a whole sequence. A new arc passes the ends and middles of all arcs that it replaces within the
// accuracy. Success tells that there was something to join. The ends of an open sequence stay.
SuccessValue_T<std::vector<Arc>> MergeArcChain_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy);
// Joins only arcs no larger than the accuracy with their neighbours.
SuccessValue_T<std::vector<Arc>> MergeTinyArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy);
// Joins the tiny arcs of an open sequence in the same way, then snaps all arcs by `SnapArcs_G`. If that moved anything,
// it joins tiny arcs again. Each of these steps may stray by the accuracy.
void SnapAndMergeArcs_G(std::vector<Arc>& arcs, Unit accuracy, bool* changed = nullptr);
// Joins arcs with a neighbour by `Arc::JoinWith` when one of the two is no longer than `minLength`. A new arc passes
// all that it replaces within the larger of the two accuracies.
SuccessValue_T<std::vector<Arc>> MergeShortArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit minLength,
                                                  Unit accuracy, Unit jointAccuracy);

// The arc of a given radius that leads smoothly from one arc to the next. It must start on the first and end on the
// second. Where the two arcs already meet smoothly, the fillet is just their joint. With `tryAll` it may touch their
// circles from any side.
SuccessValue_T<Arc> GetFilletArc_G(const Arc& a1, const Arc& a2, Unit radius, bool tryAll);
SuccessValue_T<Arc> GetFilletArc_G(const Arc& arc, const Segment& segment, Unit radius);
SuccessValue_T<Arc> GetFilletArc_G(const Point& a, const Point& b, const Point& c, Unit radius);
// The two arcs with a fillet between them. The radius is the preferred one, halved until the fillet fits, but no less
// than the minimum. Without success the two arcs come back unchanged.
SuccessValue_T<std::vector<Arc>> FilletArcs_G(const Arc& a1, const Arc& a2, Unit preferredRadius, Unit minimumRadius);
// The same for every corner of a sequence, where possible. No fillet takes more than half of an arc. A closed sequence
// comes back with its first arc divided: it starts with the second half of that arc and ends with the first.
std::vector<Arc> FilletArcChain_G(const std::vector<Arc>& arcs, Unit preferredRadius, Unit minimumRadius,
                                  OpenClosed openClosed);

// The angle between the way back along the first arc and the way on along the second: 180 degrees where they run on
// straight.
Angle GetJointInnerAngle_G(const Arc& a1, const Arc& a2);
// The radius of the circle on which a chord of this length spans the angle.
Unit GetRadiusForChord_G(Angle angle, Unit chord);
// Cuts the corner between two arcs by a segment of about the given length. From each of two straight arcs it takes that
// length divided by the angle between them in radians, but no more than the length of the shorter arc. So the cut of a
// blunt corner is up to a third shorter. Without success the result is the corner itself.
SuccessValue_T<Segment> GetArcCornerCutSegment_G(const Arc& a1, const Arc& a2, Unit length);

}  // namespace geom
