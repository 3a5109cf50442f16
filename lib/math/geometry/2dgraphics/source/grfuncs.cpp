/*
 * Free functions for plane geometry: angles between directions, and the foot and distance of a
 * point relative to a line or segment. Each works on its arguments alone. The segment functions
 * first deal with ends closer than 1e-9 on both axes, as such a pair gives no usable direction.
 */
#include "math/geometry/2dgraphics/grfuncs.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace geom {
namespace {

constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/grfuncs"};
constexpr double k_Pi = std::numbers::pi;

bool IsSameVertex_F(Point p, Point q) { return std::abs(p.m_X - q.m_X) < 1e-9 && std::abs(p.m_Y - q.m_Y) < 1e-9; }
double GetDirection_F(Vector v) { return TrigAtan2_G(v.m_Y, v.m_X); }

bool IsWithin_F(double x, double a, double b) { return std::min(a, b) <= x && x <= std::max(a, b); }

}  // namespace

CosSin GetCosSin_G(double angle) {
    CosSin r{TrigCos_G(angle), TrigSin_G(angle)};
    // The computed cosine of a quarter turn is near 6e-17. Snapping makes it exactly 0 and the
    // sine exactly 1 or -1, so such turns add no rounding.
    if (std::abs(r.cos) < 1e-15) r = {0, r.sin > 0 ? 1.0 : -1.0};
    if (std::abs(r.sin) < 1e-15) r = {r.cos > 0 ? 1.0 : -1.0, 0};
    return r;
}

Vector GetUnitVector_G(Point p, Point q) { return p == q ? Vector() : (q - p).GetWithLength(1); }

double GetAngleBetween_G(Point a, Point v, Point b) {
    double angle = std::abs(GetDirection_F(v - a) - GetDirection_F(v - b));
    return angle > k_Pi ? std::abs(angle - 2 * k_Pi) : angle;
}

double GetSignedAngle_G(Point a, Point v, Point b) {
    double toA = GetDirection_F(a - v), toB = GetDirection_F(b - v);
    // With a at 170 and b at -170 degrees, the difference of 340 folds to -20.
    if (toA > toB) return toA - toB >= k_Pi ? toA - toB - 2 * k_Pi : toA - toB;
    return toB - toA >= k_Pi ? 2 * k_Pi - (toB - toA) : toA - toB;
}

Point GetClosestPointOnSegment_G(Point a, Point b, Point p) {
    if (!Assert(!IsSameVertex_F(a, b), "false")) return a.GetMidPoint(b);
    // For a (0,0), b (4,0) and p (1,3), t is 4 / 16 = 0.25, giving (1,0).
    double t = (p - a).GetScalarProductWith(b - a) / (b - a).GetLengthSquare();
    return t <= 0 ? a : t >= 1 ? b : a + (b - a) * t;
}

FootDistance GetPerpendicularFoot_G(Point a, Point b, Point p) {
    if (!Assert(!IsSameVertex_F(a, b), "false")) return {a, a.GetDistance(p).ToDouble()};
    Vector u = GetUnitVector_G(a, b);
    Point foot = a + u * (p - a).GetScalarProductWith(u).ToDouble();
    return {foot, foot.GetDistance(p).ToDouble()};
}

SegmentDistance GetDistanceToSegment_G(Point a, Point b, Point p) {
    if (IsSameVertex_F(a, b)) return {a.GetDistance(p).ToDouble(), false};
    auto [foot, distance] = GetPerpendicularFoot_G(a, b, p);
    if (IsWithin_F(foot.m_X, a.m_X, b.m_X) && IsWithin_F(foot.m_Y, a.m_Y, b.m_Y)) return {distance, true};
    return {a.GetDistance(p, b.GetDistance(p)).ToDouble(), false};
}

}  // namespace geom
