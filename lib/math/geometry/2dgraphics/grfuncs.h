#pragma once

#include "math/geometry/Point.h"

// Functions on plain numbers for the fast polygons. Angles are in radians; vertices count as equal within 1e-9.
namespace geom {

constexpr double Sqr_G(double x) { return x * x; }
constexpr double GetDistanceSquare_G(Point p, Point q) { return p.GetDistanceSquareTo(q).ToDouble(); }

struct CosSin {
    double cos, sin;
};
CosSin GetCosSin_G(double angle);          // exact at all quarter turns: a result below 1e-15 becomes 0
Vector GetUnitVector_G(Point p, Point q);  // from p to q; null when they are equal

// The angle at v between the directions of a and b, in [0, pi].
double GetAngleBetween_G(Point a, Point v, Point b);
// The turn at v from the direction of b to that of a: positive when a lies counter-clockwise of b.
double GetSignedAngle_G(Point a, Point v, Point b);

Point GetClosestPointOnSegment_G(Point a, Point b, Point p);

struct FootDistance {
    Point foot;
    double distance;
};
FootDistance GetPerpendicularFoot_G(Point a, Point b, Point p);  // on the infinite line through a and b

struct SegmentDistance {
    double distance;
    // Whether the foot of the perpendicular lies on the segment. If not, the distance is that of the nearer end.
    bool isBeside;
};
SegmentDistance GetDistanceToSegment_G(Point a, Point b, Point p);

}  // namespace geom
