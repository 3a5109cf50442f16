/*
 * Replaces segments, arcs and circles by points or chords, either a given number of them or as
 * many as a largest step or a largest error calls for. GetSagittaAngle_G turns an error into a
 * step, the step gives a count, and the ByCount methods place the points. For an arc of more than
 * one step the count is held against the caller's budget before its points are made, and
 * k_BudgetExceeded is thrown if it doesn't fit; circles have a fixed cap instead. Segments and
 * arcs append points to the caller's vector, while circles return a new one.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "math/geometry/Arc.h"
#include "math/geometry/ArcList.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Segment.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

// How many equal steps of at most `step` a sweep takes. This is a whole number, but perhaps too large for an int.
static double CountSteps_F(Angle sweep, Angle step) {
    const double exact = std::abs(sweep / step), whole = std::floor(exact);
    // A quotient that rounding has put a hair above a whole number doesn't cost another step: 4 +
    // 1e-15 stays 4, while 3.6 becomes 4 and 0.3 becomes 1.
    return std::max(exact - whole > 1e-12 ? whole + 1 : whole, 1.0);
}

static int CheckBudget_F(double count, int maxCount) {
    // Written this way round, the test also refuses NaN. It has to come before the cast, which is
    // undefined for numbers that don't fit an int.
    if (!(count <= maxCount)) throw k_BudgetExceeded;
    return static_cast<int>(count);
}

Angle GetSagittaAngle_G(double height) {
    if (height == 0) return k_Degree_0;
    if (height == 1) return k_Degree_180;
    Assert(0.0 < height && height < 1.0, "0.0 < height && height < 1.0");
    // The height is the share of the radius by which a chord misses its arc: 0.5 gives 2 *
    // arccos(0.5) = 120 degrees. A height of 1e-17 is lost in 1 - height, and the angle becomes 0.
    return 2 * Angle::ArcCos(1 - height);
}

void Segment::GetApproximationPointsByCount(int count, bool lastPointToo, std::vector<Point>& points) const {
    Assert(count > (lastPointToo ? 1 : 0), "count > (last_point_too ? 1 : 0)");
    const int steps = lastPointToo ? count - 1 : count;
    points.push_back(m_Start);
    for (int i = 1; i < steps; ++i) points.push_back(m_Start + (m_End - m_Start) * (1.0 / steps) * i);
    if (lastPointToo) points.push_back(m_End);
}

void Arc::GetApproximationPointsByCount(int count, bool lastPointToo, std::vector<Point>& points) const {
    if (m_Height == k_NullUnit) return GetStartEndSegment().GetApproximationPointsByCount(count, lastPointToo, points);
    Assert(count > (lastPointToo ? 1 : 0), "count > (last_point_too ? 1 : 0)");
    points.push_back(m_Start);
    const int steps = lastPointToo ? count - 1 : count;
    if (steps > 1) {
        const Point center = GetCenter();
        const Angle step = GetSweepAngle() / steps;
        const double cosine = step.GetCos(), sine = step.GetSin();
        // Each point is the one before turned by one step, so sine and cosine are needed only
        // once. The sign of the sweep sets the direction. Both ends are stored as they are and not
        // computed, so arcs that share an end still meet exactly.
        Vector v = m_Start - center;
        for (int i = 1; i < steps; ++i) {
            v = {v.m_X * cosine - v.m_Y * sine, v.m_X * sine + v.m_Y * cosine};
            points.push_back(center + v);
        }
    }
    if (lastPointToo) points.push_back(m_End);
}

void Arc::GetApproximationPoints(Angle maxStep, bool lastPointToo, int maxCount, std::vector<Point>& points) const {
    Assert(maxStep > k_Angle_0, "max_arc_angle > k_Angle_0");
    int count = 1 + lastPointToo;
    if (m_Height != k_NullUnit) count = CheckBudget_F(CountSteps_F(GetSweepAngle(), maxStep) + lastPointToo, maxCount);
    GetApproximationPointsByCount(count, lastPointToo, points);
}

void Arc::GetApproximationPointsByError(Unit error, bool lastPointToo, int maxCount, std::vector<Point>& points) const {
    Assert(maxCount > (lastPointToo ? 1 : 0), "max_count > (last_point_too ? 1 : 0)");
    if (!Assert(error > k_NullUnit, "error > k_NullUnit")) throw k_BudgetExceeded;
    int count = 1 + lastPointToo;
    if (const Unit radius = IsSegment(error) ? k_NullUnit : GetRadius(); error < radius) {
        // An error far below the radius gives a step of 0, for which no budget is enough.
        const double steps = std::ceil(GetSweepAngle().GetAbs() / GetSagittaAngle_G(error / radius));
        // With a radius of 10, an error of 0.5 allows steps of about 36.4 degrees, so half a
        // circle takes 5 steps and, with the last point, 6 points.
        if (steps > 1) count = CheckBudget_F(steps + lastPointToo, maxCount);
    }
    GetApproximationPointsByCount(count, lastPointToo, points);
}

std::vector<Segment> Arc::GetApproximationSegmentsByError(Unit error, int maxCount) const {
    std::vector<Point> points;
    // A chain of n segments has n + 1 points. The limit is lowered first so that adding 1 can't
    // overflow.
    GetApproximationPointsByError(error, true, std::min(maxCount, std::numeric_limits<int>::max() - 1) + 1, points);
    std::vector<Segment> segments;
    for (size_t i = 1; i < points.size(); ++i) segments.emplace_back(points[i - 1], points[i]);
    return segments;
}

std::vector<Segment> GetApproximationSegments_G(const std::vector<Arc>& arcs, Unit error, int budget) {
    std::vector<Segment> segments;
    if (budget < 0) throw k_BudgetExceeded;
    for (const Arc& arc : arcs) {
        const std::vector<Segment> chords = arc.GetApproximationSegmentsByError(error, budget);
        budget -= static_cast<int>(chords.size());
        // An arc of a single step isn't held against the budget on its own, so the sum has to be
        // checked here.
        if (budget < 0) throw k_BudgetExceeded;
        segments.insert(segments.end(), chords.begin(), chords.end());
    }
    return segments;
}

// A circle never gets more steps than this, however small an error is asked for. Its chords are then off by 5e-12 of
// the radius.
static constexpr double k_MaxCircleSteps = 1e6;

std::vector<Point> Circumference::GetApproximationPointsByCount(CwCcw direction, Azimuth start, bool closed,
                                                                int count) const {
    if (m_Radius == k_NullUnit) return {m_Center};
    std::vector<Point> points;
    points.reserve(static_cast<size_t>(count) + closed);
    const Angle step = (direction == k_CW ? -k_Degree_360 : k_Degree_360) / count;
    for (int i = 0; i < count; ++i)
        points.push_back(m_Center + Vector(Azimuth(k_Radians, start.ToDouble() + (step * i).ToDouble()), m_Radius));
    if (closed && points.back() != points.front()) points.push_back(points.front());
    return points;
}

std::vector<Point> Circumference::GetApproximationPoints(CwCcw direction, Azimuth start, bool closed,
                                                         Angle maxStep) const {
    if (!Assert(maxStep > k_Degree_0, "max_step > k_Degree_0")) return {GetPointAtAzimuth(start)};
    // The cap also keeps the number within an int for the cast below.
    const double count = std::min(CountSteps_F(k_Degree_360, maxStep), k_MaxCircleSteps);
    return GetApproximationPointsByCount(direction, start, closed, static_cast<int>(count));
}

std::vector<Point> Circumference::GetApproximationPointsByError(CwCcw direction, Azimuth start, bool closed,
                                                                Unit maxError) const {
    if (m_Radius == k_NullUnit) return {m_Center};
    const Angle step = GetSagittaAngle_G(std::min(maxError / m_Radius, 1.0));
    // The lower limit matters for tiny errors, whose angle rounds to 0 and would fail the check
    // for a step above 0.
    return GetApproximationPoints(direction, start, closed, std::max(step, k_Degree_360 / k_MaxCircleSteps));
}

}  // namespace geom
