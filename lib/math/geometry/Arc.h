#pragma once

#include <compare>

#include "math/geometry/Shape.h"

namespace geom {

// The edge of every outline: straight (height 0), curved, or a full circle (start equals end, height not 0).
// A height below 0 turns counter-clockwise and bulges to the right of the chord; above 0 clockwise and to the left.
// |height| of a full circle is its diameter, and only then does the centre azimuth, from the start, mean anything.
class Arc : public Relations<Arc> {
public:
    Arc() = default;
    Arc(Point start, Point end, Unit height = 0, Azimuth centerAzimuth = {});
    Point GetStart() const, GetEnd() const;
    Unit GetHeight() const, GetRadius() const, GetLength() const, GetEpsilon() const;
    Circumference GetCircumference() const;
    CwCcw GetCwCcw() const;
    Box GetBBox() const, GetQuickBBox() const;  // the second is cheap and larger
    Arc GetReversed() const, GetImage(const Motion&m) const;
    Arc GetWithEnds(Point start, Point end) const;  // the one way to replace an end
    int GetWinding(Point p) const;
    using Relations::GetDistance;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const;  // hot, so written out
    ArcIntersections GetIntersectionsWith(const Arc& a, Unit accuracy) const;
    auto operator<=>(const Arc&) const = default;

private:
    Point m_Start, m_End;
    Unit m_Height;
    Azimuth m_CenterAzimuth;
};
class CircleSlice : public Relations<CircleSlice> {  // the region between an arc and its chord
public:
    explicit CircleSlice(const Arc& arc);
    Arc m_Arc;
};

}  // namespace geom
