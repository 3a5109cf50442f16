#pragma once

#include <vector>

#include "math/geometry/bases/Round.h"

namespace geom {

class Circumference : public Round<Circumference> {  // the outline alone: what lies inside does not meet it
public:
    Circumference() : Round({}, 0) {}
    using Round::Round;
    Circle GetCircle() const;
    Circumference GetCircumference() const { return *this; }  // as a disc does

    Unit GetLength() const { return m_Radius * k_Degree_360.ToDouble(); }
    Unit GetSignedDistanceToPoint(Point p) const { return (p - m_Center).GetLength() - m_Radius; }  // inside negative
    Point GetNearestPoint(Point p) const;  // the rightmost one for the centre
    Line GetTangentLine(Azimuth a) const;  // touches at that azimuth, with the circle on its right
    // The outline that touches this one at an azimuth: from outside with side 1, else from inside.
    Circumference GetTangentCircle(Azimuth a, Unit radius, int side) const;

    // Where another shape meets the outline within the accuracy: along a line or segment in its direction. Of two
    // outlines the point on the left of the way from this centre to the other comes first; equal ones have a full
    // circle in common.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    Crossings GetIntersectionsWithLine(const Line& l, Unit accuracy) const;
    Crossings GetIntersectionsWithSegment(const Segment& s, Unit accuracy) const;
    ArcIntersections GetIntersectionsWithCircumference(const Circumference& c, Unit accuracy) const;

    // Points at even steps from `start` on: a given number of them, steps up to `maxStep`, or chords within `maxError`.
    // A closed run repeats its first point at the end; a radius of 0 gives the centre alone.
    std::vector<Point> GetApproximationPointsByCount(CwCcw direction, Azimuth start, bool closed, int count) const;
    std::vector<Point> GetApproximationPoints(CwCcw direction, Azimuth start, bool closed, Angle maxStep) const;
    std::vector<Point> GetApproximationPointsByError(CwCcw direction, Azimuth start, bool closed, Unit maxError) const;
    // Appends them as the settings say, and answers how many.
    int GetApproximationPoints(CwCcw direction, bool lastPointToo, const CurveApproximation& settings,
                               std::vector<Point>& points) const;
};

// The outline drawn with a width, half of it to each side.
PolygonWithHoles ComputeThickCircumferencePolygon_G(const Circumference& circle, Unit width);

// Fillets: a circle of a given radius that touches two lines or outlines. It lies on the left of a line with side 0,
// else on its right; within an outline with side 0, else outside.

Point GetFilletCenter_G(const Line& line1, int side1, const Line& line2, int side2, Unit radius);
// From its touching point on the first line to that on the second, by the short way unless `longWay` is set.
Arc GetFilletArc_G(const Line& line1, int side1, const Line& line2, int side2, Unit radius, bool longWay = false);
// There may be two such circles. Choice 0 takes the centre on the left of the way from the first centre to the second,
// 1 the other one. None when there are not two.
SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c1, int side1, const Circumference& c2, int side2,
                                        Unit radius, int choice);
// Choice 1 takes the first one along the line, others the second. The order of the last two arguments differs.
SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c, int side, const Line& line, int lineSide, int choice,
                                        Unit radius);

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations answer with
