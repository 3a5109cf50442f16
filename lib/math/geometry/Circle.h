#pragma once

#include <cmath>

#include "math/geometry/bases/Round.h"

namespace geom {

class Circle : public Round<Circle> {  // the disc
public:
    using Round::Round;
    Circle(Point a, Point b);                  // from the ends of a diameter
    Circle(const Circle& a, const Circle& b);  // the smallest that holds both
    Circumference GetCircumference() const;
    Circle GetExpanded(Unit amount) const { return {m_Center, m_Radius + amount}; }

    Area GetArea() const { return m_Radius.GetSquare() * k_Degree_180.ToDouble(); }
    Point GetPointToward(Point p) const { return m_Center + (p - m_Center).GetWithLength(m_Radius); }
    Line GetTangentLine(Azimuth a) const;  // touches at that azimuth, with the disc on its left
    // Whether all of the disc lies in one quadrant seen from a point.
    bool GetQuadrant(Point origin, int* quadrant = nullptr) const;
    // The point on the line through both centres that has the same power for both discs. If the discs have a common
    // chord, the point lies on it. When one disc lies inside the other, it is a point of the inner disc; for concentric
    // discs it is the centre.
    Point GetRadicalPoint(const Circle& c) const;

    // The part of the other shape that lies in the disc within the accuracy. A point outside moves halfway to the
    // outline. A line or segment that only touches the disc gives a point.
    SuccessValue_T<Point> GetIntersectionWithPoint(Point p, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithLine(const Line& l, Unit accuracy) const;
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;

    // The disc stretched about a point by a factor for each axis; an ellipse within the accuracy.
    Polygon GetScaledPolygon(Point center, double x_scale, double y_scale, Unit accuracy) const;

    using Relations::GetDistance;
    using Relations::IntersectsWith;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const {
        return LimitDistance_G(GetGap(p, m_Radius), bound);
    }
    Unit GetDistance(const Circle& c, Unit bound = k_InfiniteUnit) const {
        return LimitDistance_G(GetGap(c.m_Center, m_Radius + c.m_Radius), bound);
    }
    bool IntersectsWith(const Point& p, Unit accuracy) const { return GetDistance(p) <= accuracy; }
    bool IntersectsWith(const Circle& c, Unit accuracy) const { return GetDistance(c) <= accuracy; }
    // When the two meet, both ends of the result are one point: for two discs the radical point, for a line the foot of
    // the centre.
    using Relations::GetDistanceSegment;
    DistanceSegment GetDistanceSegment(const Circle& c, const DistanceSegment& best) const;
    DistanceSegment GetDistanceSegment(const Line& l, const DistanceSegment& best) const;

private:
    // How much farther than `reach` a point is from the centre. The result is 0 where the difference may come from
    // rounding alone.
    Unit GetGap(Point p, Unit reach) const {
        const Unit gap = (p - m_Center).GetLength() - reach;
        const Unit size = std::abs(p.m_X) + std::abs(p.m_Y) + std::abs(m_Center.m_X) + std::abs(m_Center.m_Y) + reach;
        return gap > size * 0x1p-50 ? gap : k_NullUnit;
    }
};

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations return
