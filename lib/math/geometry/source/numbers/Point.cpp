/*
 * Compares, snaps, maps, averages and sorts 2D points and finds the shortest segment to a point.
 * That search takes the best segment so far and returns the better one, so that several searches
 * can be chained. Debug printing hangs on one shared switch, `DumpGeometry_G`.
 */
#include "math/geometry/Point.h"

#include <algorithm>

#include "math/geometry/Box.h"
#include "math/geometry/Results.h"

namespace geom {
SuccessValue_T<Point> Point::GetIntersectionWithPoint(Point p, Unit accuracy) const {
    // Points that are equal within the accuracy meet halfway, so neither is preferred.
    if (!IsEqualTo(p, accuracy)) return {};
    return {true, GetMidPoint(p)};
}

Point Point::SnapToGrid(Unit step) const {
    Assert(step >= 0, "c >= 0");
    return {Unit(m_X).SnapToGrid(step).ToDouble(), Unit(m_Y).SnapToGrid(step).ToDouble()};
}

Point Point::MapBetweenBoxes(const Box& from, const Box& to) const {
    auto map = [](double value, Range_T<double> source, Range_T<double> target) {
        return source.MapValue(value, target);
    };
    // The two axes are mapped independently, so proportions change if the boxes differ in shape.
    return {map(m_X, {from.GetMinX(), from.GetMaxX()}, {to.GetMinX(), to.GetMaxX()}),
            map(m_Y, {from.GetMinY(), from.GetMaxY()}, {to.GetMinY(), to.GetMaxY()})};
}

bool Point::IsInside(const Box& box) const {
    return box.GetMinX() <= m_X && m_X <= box.GetMaxX() && box.GetMinY() <= m_Y && m_Y <= box.GetMaxY();
}

Box Point::GetBBox() const { return {m_X, m_Y, m_X, m_Y}; }

DistanceSegment Point::GetDistanceSegment(Point p, const DistanceSegment& best) const {
    Assert(best.GetLength() >= k_NullUnit, "cur_distance.GetLength() >= k_NullUnit");
    DistanceSegment candidate(*this, p);
    // Only a strictly smaller candidate replaces `best`, so the earlier one stays on a tie.
    return candidate < best ? candidate : best;
}

DistanceSegment Point::GetDistanceSegment(std::span<const Point> points, Point p, const DistanceSegment& best) {
    DistanceSegment found = best;
    // Nothing is shorter than zero, so the search can stop there. Without points, `best` comes
    // back unchanged.
    for (auto from = points.begin(); from != points.end() && found.GetLength() != k_NullUnit; ++from)
        found = from->GetDistanceSegment(p, found);
    return found;
}

void Point::DebugPrint(const AString& title) const {
    if (!DumpGeometry_G) return;
    if (!title.empty()) HvxDebug(0, L"%s", title);
    HvxDebug(0, L" ( %.16g, %.16g)\n", m_X, m_Y);
}

Point GetMeanPoint_G(Point a, Point b, Point c) {
    return ((a.ToVector() + b.ToVector() + c.ToVector()) * 0.3333333333333333).ToPoint();
}
Point GetMeanPoint_G(Point a, Point b, Point c, Point d) {
    return ((a.ToVector() + b.ToVector() + c.ToVector() + d.ToVector()) * 0.25).ToPoint();
}

Unit GetCombinedEpsilon_T(Point p, Point q) {
    const Vector d = q - p;
    return std::max({p.GetEpsilon(), q.GetEpsilon(), d.GetEpsilon()});
}

bool LessByAzimuthAround_F(Point center, Point a, Point b) {
    // A point on the centre has no azimuth. It sorts before the others, and two such points count
    // as equal, which keeps the order strict for sorting.
    if (a == center || b == center) return b != center;
    Azimuth toA = (a - center).GetAzimuth(), toB = (b - center).GetAzimuth();
    return toA != toB ? toA < toB : a < b;
}

bool GetGeomDebug_G() { return DumpGeometry_G; }
void SetGeomDebug_G(bool print) { DumpGeometry_G = print; }

}  // namespace geom
