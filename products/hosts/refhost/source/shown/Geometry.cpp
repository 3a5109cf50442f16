/*
 * Copies polygons and writes polygons and arcs as text. Lines puts the entries of a polygon on
 * lines of their own and calls itself for the holes, while an arc becomes a list of five numbers:
 * start, end and height.
 */
#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Arc.h"
#include "refhost/Engineering.h"
#include "refhost/Record.h"

namespace refhost {

std::shared_ptr<CFastPolygon> Copy(const CFastPolygon& polygon) { return std::make_shared<CFastPolygon>(polygon); }

static std::string Coordinate(const Value& value) {
    return value.IsPlainNumber() ? Text(value.GetValue()) : Text(value);
}

std::string Lines(const CFastPolygon& polygon) {
    std::string text;
    for (int i = 0; i < polygon.GetPointCount(); ++i) {
        const geom::VPoint entry = polygon.GetVPoint(i);
        text += entry.IsControlPt() ? "\n~" + Coordinate(entry.GetX())
                                    : "\n" + Coordinate(entry.GetX()) + " " + Coordinate(entry.GetY());
    }
    for (const CFastPolygon& hole : polygon.GetHoles()) {
        text += "\nhole";
        // The lines of the hole begin with a line end, so they start below the heading and one
        // level deeper.
        AppendLines(text, Lines(hole), 1);
    }
    return text;
}

std::string Text(const geom::Arc& arc) {
    const geom::Point start = arc.GetStart(), end = arc.GetEnd();
    return Text(std::vector{start.m_X, start.m_Y, end.m_X, end.m_Y, arc.GetHeight().ToDouble()});
}

}  // namespace refhost
