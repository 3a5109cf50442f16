/*
 * Gives GoogleTest a `PrintTo` for geometry types, which it finds by argument-dependent lookup
 * because the functions share the types' namespace. Segments and arcs print their ends through the
 * overload for points, and boxes print a diagonal through the one for segments.
 */
#pragma once

#include <ostream>

#include "math/geometry/Arc.h"
#include "math/geometry/Box.h"
#include "math/geometry/Segment.h"

// How failed tests show what they compare.
namespace geom {

inline void PrintTo(const Point& p, std::ostream* out) { *out << '(' << p.m_X << ", " << p.m_Y << ')'; }
inline void PrintTo(const Segment& s, std::ostream* out) {
    PrintTo(s.GetStart(), out);
    *out << " to ";
    PrintTo(s.GetEnd(), out);
}
inline void PrintTo(const Line& l, std::ostream* out) { *out << l.m_A << " x + " << l.m_B << " y + " << l.m_C; }
inline void PrintTo(const Box& box, std::ostream* out) {
    // Tested first, so that no diagonal is taken of an empty box.
    if (box.IsEmpty())
        *out << "empty";
    else
        PrintTo(box.GetDiagonal(1), out);
}
inline void PrintTo(const Arc& arc, std::ostream* out) {
    PrintTo(arc.GetStart(), out);
    *out << " to ";
    PrintTo(arc.GetEnd(), out);
    *out << ", height " << arc.GetHeight().ToDouble() << ", centre at " << arc.GetCenterAzimuth().ToDegrees();
}

}  // namespace geom
