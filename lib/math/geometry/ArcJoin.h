#pragma once

#include <vector>

#include "math/geometry/Arc.h"

namespace geom {

// Fewer arcs in place of several, and rounded corners. An arc that follows another must start exactly at its end.

// One arc for two that follow each other, or none. It passes within the accuracy of their middles; of two straight ones
// within the accuracy of their joint. An arc no larger than the accuracy is taken up by its neighbour. Two arcs of one
// circle that end where they start give the full circle; without that, none of more than 300 degrees is made.
SuccessValue_T<Arc> JoinArcs_G(const Arc& a1, const Arc& a2, Unit accuracy);
// Joins along a whole sequence; in a row of joints their distances may add up to the accuracy. Success tells that there
// was something to join. The ends of an open sequence stay.
SuccessValue_T<std::vector<Arc>> MergeArcChain_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy);
// Joins only arcs no larger than the accuracy with their neighbours.
SuccessValue_T<std::vector<Arc>> MergeTinyArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy);
// The same for an open sequence, before and after its ends and coincident arcs are made equal within the accuracy.
void SnapAndMergeArcs_G(std::vector<Arc>& arcs, Unit accuracy, bool* changed = nullptr);
// Joins arcs with a neighbour by `Arc::JoinWith` when one of the two is no longer than `minLength`.
SuccessValue_T<std::vector<Arc>> MergeShortArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit minLength,
                                                  Unit accuracy, Unit jointAccuracy);

// The arc of a given radius that leads smoothly from one arc to the next; it starts on the first and ends on the
// second, or there is none. Where they run on straight it is the point of their joint. With `tryAll` it may touch their
// circles from any side.
SuccessValue_T<Arc> GetFilletArc_G(const Arc& a1, const Arc& a2, Unit radius, bool tryAll);
SuccessValue_T<Arc> GetFilletArc_G(const Arc& arc, const Segment& segment, Unit radius);
SuccessValue_T<Arc> GetFilletArc_G(const Point& a, const Point& b, const Point& c, Unit radius);
// The two arcs with a fillet between them: of the preferred radius, or else the first that fits of its half, quarter
// and so on down to the minimum. Without success they come back unchanged.
SuccessValue_T<std::vector<Arc>> FilletArcs_G(const Arc& a1, const Arc& a2, Unit preferredRadius, Unit minimumRadius);
// The same for every corner of a sequence, where possible. No fillet takes more than half of an arc.
std::vector<Arc> FilletArcChain_G(const std::vector<Arc>& arcs, Unit preferredRadius, Unit minimumRadius,
                                  OpenClosed openClosed);

// Between the way back along the first arc and the way on along the second: 180 degrees where they run on straight.
Angle GetJointInnerAngle_G(const Arc& a1, const Arc& a2);
// Of the circle on which a chord spans that angle.
Unit GetRadiusForChord_G(Angle angle, Unit chord);
// Cuts the corner between two arcs by a segment of about the given length. From each of two straight arcs it takes that
// length divided by the angle between them in radians, but no more than the shorter one has; so a blunt corner's cut is
// up to a third shorter. Without success it is the corner itself.
SuccessValue_T<Segment> GetArcCornerCutSegment_G(const Arc& a1, const Arc& a2, Unit length);

}  // namespace geom
