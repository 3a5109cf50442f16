#pragma once

#include "math/geometry/Shape.h"
#include "plinth/Range_T.h"

namespace geom {

class Box : public Relations<Box> {  // axis-parallel and closed; empty when either range is
public:
    Box() = default;                                  // empty
    Box(double x1, double y1, double x2, double y2);  // two opposite corners in any order
    Box(Range_T<double> x, Range_T<double> y);
    bool IsEmpty() const, operator==(const Box&) const = default;
    Box operator&(const Box& b) const, operator|(const Box& b) const, operator|(Point p) const;  // common part, hull
    Box GetExpanded(Unit amount) const;  // negative amounts shrink, at last to the empty box
    Unit GetEpsilon() const;             // of its largest coordinate: the tolerance of every shape in it
    bool IntersectsWith(const Box&b) const,
        IntersectsWith(Point p, Unit accuracy = 0) const;  // by axis: the tests under every search
    Point GetCorner(int n) const;                          // 1 to 4, counter-clockwise from the upper right
    Segment GetSide(int n) const;                          // 0 to 3, counter-clockwise from the right
private:
    Range_T<double> m_X, m_Y;
};
struct IteratorFilter {
    int filter_mode = 0;  // 0 base::k_SkipNone, 1 k_SkipOutside, 2 k_SkipInside
    Box box;
    bool Test(const Box& item) const;
};
extern const Box k_BigBox;  // the whole plane

}  // namespace geom
