#pragma once

#include <limits>

#include "math/geometry/Point.h"

namespace geom {

struct rpoint
    : Point {  // a vertex; or a control point: x is the signed height of the arc between its neighbours, y is DBL_MAX
    rpoint(double x = 0, double y = 0) : Point{x, y} {}
    bool IsControlPt() const { return m_Y == std::numeric_limits<double>::max(); }
    bool operator==(const rpoint& p) const;  // within 1e-9
};

}  // namespace geom
