#pragma once

#include <vector>

#include "math/geometry/bases/Round.h"

namespace geom {

// Where a circle lies that touches an outline or a line.
enum CircleSide : int { k_InsideCircle = 0, k_OutsideCircle = 1 };
enum LineSide : int { k_LeftOfLine = 0, k_RightOfLine = 1 };

class Circumference : public Round<Circumference> {  // the outline alone: what lies inside does not meet it
public:
    Circumference() : Round({}, 0) {}
    using Round::Round;
    Circle GetCircle() const;
    Circumference GetCircumference() const { return *this; }  // `Circle` has it too

    Unit GetLength() const { return m_Radius * k_Degree_360.ToDouble(); }
    Unit GetSignedDistanceToPoint(Point p) const { return (p - m_Center).GetLength() - m_Radius; }  // negative inside
    Point GetNearestPoint(Point p) const;  // for the centre, the rightmost point
    Line GetTangentLine(Azimuth a) const;  // touches at that azimuth, with the circle on its right
    // The outline that touches this one at an azimuth.
    Circumference GetTangentCircle(Azimuth a, Unit radius, CircleSide side) const;

    // Where another shape meets the outline within the accuracy. Points on a line or segment come in its direction. For
    // two outlines, the point on the left of the way from this centre to the other comes first; equal outlines have a
    // full circle in common.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    Crossings GetIntersectionsWithLine(const Line& l, Unit accuracy) const;
    Crossings GetIntersectionsWithSegment(const Segment& s, Unit accuracy) const;
    ArcIntersections GetIntersectionsWithCircumference(const Circumference& c, Unit accuracy) const;

    // These return points at even steps, beginning at `start`. The caller sets their number, the largest step, or the
    // largest distance of a chord from the outline. A closed run repeats its first point at the end; a radius of 0
    // gives the centre alone.
    std::vector<Point> GetApproximationPointsByCount(CwCcw direction, Azimuth start, bool closed, int count) const;
    std::vector<Point> GetApproximationPoints(CwCcw direction, Azimuth start, bool closed, Angle maxStep) const;
    std::vector<Point> GetApproximationPointsByError(CwCcw direction, Azimuth start, bool closed, Unit maxError) const;
    // Appends such points as the settings say, and returns how many.
    int GetApproximationPoints(CwCcw direction, bool lastPointToo, const CurveApproximation& settings,
                               std::vector<Point>& points) const;
};

// The outline drawn with a width, half of it to each side.
PolygonWithHoles ComputeThickCircumferencePolygon_G(const Circumference& circle, Unit width);

// Fillets: a circle of a given radius that touches two lines or outlines.

Point GetFilletCenter_G(const Line& line1, LineSide side1, const Line& line2, LineSide side2, Unit radius);
// The arc of that circle from the point where it touches the first line to the point where it touches the second. It
// takes the short way unless `longWay` is set.
Arc GetFilletArc_G(const Line& line1, LineSide side1, const Line& line2, LineSide side2, Unit radius,
                   bool longWay = false);
// There are two such circles, one on each side of the way from the first centre to the second, and `choice` picks one.
// Without success unless there are exactly two.
SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c1, CircleSide side1, const Circumference& c2,
                                        CircleSide side2, Unit radius, LineSide choice);
// There may be two such circles, one after the other along the line. The last two arguments come in another order than
// above.
enum OrderAlongLine : int { k_LastAlongLine = 0, k_FirstAlongLine = 1 };
SuccessValue_T<Point> GetFilletCenter_G(const Circumference& c, CircleSide side, const Line& line, LineSide lineSide,
                                        OrderAlongLine choice, Unit radius);

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations return
