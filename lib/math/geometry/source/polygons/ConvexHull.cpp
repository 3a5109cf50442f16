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

// How three points turn, beyond rounding. They come in the order by x, then y, so the same three give the same answer.
CwCcw GetOrientation_F(Point first, Point second, Point third) {
    if (IsNearlyEqualPoint_F(first, second) || IsNearlyEqualPoint_F(second, third)) return k_NoTurn;
    const Vector a = second - first, b = third - first;
    const double turn = a.GetVectorProductWith(b).ToDouble();
    const double scale = std::max({1.0, std::abs(a.m_X), std::abs(a.m_Y), std::abs(b.m_X), std::abs(b.m_Y)});
    return std::abs(turn) <= k_LastDigit * scale ? k_NoTurn : turn > 0 ? k_CCW : k_CW;
}

// From the first of the sorted points to the last, by way of those at which it turns in that direction.
std::vector<Point> BuildHullChain_F(const std::vector<Point>& sorted, CwCcw direction) {
    std::vector<Point> chain;
    for (const Point& p : sorted) {
        while (chain.size() > 1 && GetOrientation_F(chain[chain.size() - 2], chain.back(), p) != direction)
            chain.pop_back();
        chain.push_back(p);
    }
    return chain;
}

// A clockwise ring of at least four points that ends where it starts.
std::vector<Point> ComputeConvexHull_F(std::vector<Point> points) {
    std::sort(points.begin(), points.end());
    std::vector<Point> ring = BuildHullChain_F(points, k_CW);
    const std::vector<Point> lower = BuildHullChain_F(points, k_CCW);
    ring.insert(ring.end(), lower.rbegin() + 1, lower.rend());
    ring.resize(std::max<size_t>(ring.size(), 4), points.front());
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
    std::vector<Point> ring = ComputeConvexHull_F(std::move(points));
    std::ranges::reverse(ring);
    return Polygon(ring);
}

}  // namespace geom
