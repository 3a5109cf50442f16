#pragma once

#include <ostream>

#include "math/geometry/Arc.h"

// How failed tests show what they compare.
namespace geom {

inline void PrintTo(const Point& p, std::ostream* out) { *out << '(' << p.m_X << ", " << p.m_Y << ')'; }
inline void PrintTo(const Arc& arc, std::ostream* out) {
    PrintTo(arc.GetStart(), out);
    *out << " to ";
    PrintTo(arc.GetEnd(), out);
    *out << ", height " << arc.GetHeight().ToDouble() << ", centre at " << arc.GetCenterAzimuth().ToDegrees();
}

}  // namespace geom
