#include <algorithm>
#include <cmath>
#include <limits>

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/PolygonWithHolesCollection.h"

namespace geom {

namespace {

constexpr double k_LastDigit = std::numeric_limits<double>::epsilon();

bool IsNearlyEqual_F(double a, double b) {
    return std::abs(a - b) <= k_LastDigit * std::max({1.0, std::abs(a), std::abs(b)});
}

bool IsNearlyEqualPoint_F(Point p, Point q) { return IsNearlyEqual_F(p.m_X, q.m_X) && IsNearlyEqual_F(p.m_Y, q.m_Y); }

// Whether the second point lies on the way from the first to the third, apart from rounding.
bool IsOnTheWay_F(Point first, Point second, Point third) {
    if (IsNearlyEqualPoint_F(first, second) || IsNearlyEqualPoint_F(second, third)) return true;
    const Vector a = second - first, b = third - first;
    const double scale = std::max({1.0, std::abs(a.m_X), std::abs(a.m_Y), std::abs(b.m_X), std::abs(b.m_Y)});
    return a.GetVectorProductWith(b).GetAbs() <= k_LastDigit * scale && a.IsSameDirectionAs(third - second);
}

// Drops each point for which isNoCorner(last kept point before it, point, next point) is true. The others keep their
// order.
std::vector<Point> KeepCorners_F(const std::vector<Point>& points, auto isNoCorner) {
    std::vector<Point> kept;
    for (const Point& p : points) {
        while (kept.size() > 1 && isNoCorner(kept[kept.size() - 2], kept.back(), p)) kept.pop_back();
        kept.push_back(p);
    }
    return kept;
}

// A counter-clockwise ring of at least four points that ends where it starts.
std::vector<Point> ComputeConvexHull_F(std::vector<Point> points) {
    // The first pass has no tolerance, since rounding shuffles the points of an upright side, and the ends of that side
    // must stay.
    const auto isNoLeftTurn = [](Point a, Point b, Point c) {
        return (b - a).GetVectorProductWith(c - a) <= k_NullArea;
    };
    std::sort(points.begin(), points.end());
    std::vector<Point> ring = KeepCorners_F(points, isNoLeftTurn);
    std::ranges::reverse(points);
    const std::vector<Point> upper = KeepCorners_F(points, isNoLeftTurn);
    ring.insert(ring.end(), upper.begin() + 1, upper.end());

    ring = KeepCorners_F(ring, IsOnTheWay_F);
    if (ring.size() > 4 && IsOnTheWay_F(ring[ring.size() - 2], ring[0], ring[1])) {
        ring.erase(ring.begin());
        ring.back() = ring.front();
    }
    ring.resize(std::max<size_t>(ring.size(), 4), Point(ring.front()));
    return ring;
}

}  // namespace

Polygon PolygonWithHolesCollection::GetConvexHull(const CurveApproximation& settings) const {
    std::vector<Point> points, ofMember;
    for (const PolygonWithHoles& member : GetMembers()) {
        if (member.empty()) continue;
        ofMember.clear();
        ToFastPolygon_G(member.GetPolygon(), Sense::kCounterClockwise).GetApproximationPoints({}, settings, ofMember);
        points.insert(points.end(), ofMember.begin(), ofMember.end());
    }
    if (points.empty()) return {};
    return Polygon(ComputeConvexHull_F(std::move(points)));
}

}  // namespace geom
