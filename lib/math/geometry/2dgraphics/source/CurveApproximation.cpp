/*
 * Turns circles, arcs and runs of vertices and control points into points joined by chords. A run
 * is split into arcs, an arc that is a full circle is passed on to its circumference, and other
 * arcs are divided as the settings say, either by a count worked out here or by error or angle.
 * Points are appended to the caller's list, and the number of new ones is returned.
 */
#include "math/geometry/2dgraphics/CurveApproximation.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "math/geometry/2dgraphics/RpointConversions.h"
#include "math/geometry/Circle.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/CurveApproximation"};
static constexpr double k_SmallestStep = 1e-8;

void CurveApproximation::SetCircleDefaults() {
    *this = {};
    // The two values agree: 20 steps of 18 degrees make a full turn.
    Max = 20;
    ArcAngle = Angle(k_Degrees, 18);
}

void CurveApproximation::Dump() const {
    HvxDebug(0, L"CurveApproximation: Mode: %2.2x, Max: %d, Error: %.8fmm, ArcAngle: %.4fdeg, StartAzimuth: %.4fdeg\n",
             Mode, Max, Error * 1000, ArcAngle.ToDouble(k_Degrees), StartAzimuth.ToDegrees());
}

// Returns how many steps make up `sweep` radians. This may be 0, for a tiny sweep or a `Max` of 0,
// so callers raise it to their own minimum. A negative `Max` sets no limit.
uint32_t GetCurveSegmentCount(double radius, double sweep, const CurveApproximation& settings) {
    const double cap = std::abs(settings.ArcAngle.ToDouble());
    double step = 0;
    // A chord over the angle s is at most r * (1 - cos(s / 2)) away from its arc, which is solved
    // for s here. Radius 1 and error 0.01 give 0.283, so a full circle takes 22.2 steps, rounded
    // up to 23.
    if (settings.Error > 0 && radius > settings.Error) step = 2 * TrigAcos_G((radius - settings.Error) / radius);
    bool byError = step > k_SmallestStep;
    if (!byError) step = cap > k_SmallestStep ? cap : std::numbers::pi / 8;
    if (byError && (settings.Mode & CurveApproximation::k_CapByAngle) && cap > k_SmallestStep && step > cap) {
        step = cap;
        byError = false;
    }
    if (settings.Max >= 0 && settings.Max * step <= sweep) return static_cast<uint32_t>(settings.Max);

    // A little more than a whole number of steps is not worth another chord.
    const double exact = std::abs(sweep / step), whole = std::floor(exact);
    // Steps that come from the error are a strict limit, so only rounding is forgiven. Steps that
    // come from an angle may stretch: at 18 degrees, a sweep of 93 gives 5.17 and stays at 5,
    // while 94 gives 5.22 and becomes 6.
    const double count = exact - whole > (byError ? 1e-6 : 0.2) ? whole + 1 : whole;
    constexpr double most = std::numeric_limits<int32_t>::max();
    Assert(count <= most, "n >= 0");
    return static_cast<uint32_t>(std::min(count, most));
}

// The centre is relative to the start of the chord. For dx 2, dy 0 and height 0.5 the radius is
// 1.25 and the centre (1, -0.75), so a positive height bulges to the left of the chord's
// direction. On false, only `chord` is set.
bool ArcCenterFromChord(double dx, double dy, double height, double& chord, double& centerX, double& centerY,
                        double& radius) {
    chord = std::sqrt(dx * dx + dy * dy);
    if (IsTooFlat_G(chord, height)) return false;
    const double signedRadius = chord * chord / (8 * height) + height / 2;
    const double aside = (signedRadius - height) / chord;
    centerX = aside * dy + dx / 2;
    centerY = dy / 2 - aside * dx;
    radius = std::abs(signedRadius);
    return true;
}

int Circumference::GetApproximationPoints(CwCcw direction, bool lastPointToo, const CurveApproximation& settings,
                                          std::vector<Point>& points) const {
    uint32_t count = GetCurveSegmentCount(m_Radius.ToDouble(), k_Degree_360.ToDouble(), settings);
    // With an error, the count is rounded up to a multiple of four, so 23 becomes 24, even if that
    // exceeds `Max`.
    count = settings.Error > 0 ? std::max((count + 3) / 4 * 4, 4u) : std::max(count, 2u);
    const std::vector<Point> circle =
        GetApproximationPointsByCount(direction, settings.StartAzimuth, lastPointToo, static_cast<int>(count));
    points.insert(points.end(), circle.begin(), circle.end());
    return static_cast<int>(circle.size());
}

int Arc::GetApproximationPoints(bool lastPointToo, const CurveApproximation& settings,
                                std::vector<Point>& points) const {
    if (Circumference circle; IsFullCircle(&circle))
        return circle.GetApproximationPoints(GetCwCcw(), lastPointToo, settings, points);

    const size_t before = points.size();
    const auto divide = [&](int chords) {
        GetApproximationPointsByCount(std::max(chords, 1) + lastPointToo, lastPointToo, points);
    };
    if (m_Height == k_NullUnit) {
        divide(1);
    } else if (settings.Mode & CurveApproximation::k_ByCount) {
        const Vector way = m_End - m_Start;
        double chord, centerX, centerY, radius;
        const bool isCurved =
            ArcCenterFromChord(way.m_X, way.m_Y, m_Height.ToDouble(), chord, centerX, centerY, radius);
        const bool isWithinError = settings.Error > 0 && settings.Error >= m_Height.GetAbs().ToDouble() &&
                                   !(settings.Mode & CurveApproximation::k_CapByAngle);
        const double sweep = GetSweepAngle().GetAbs().ToDouble();
        divide(isCurved && !isWithinError ? static_cast<int>(GetCurveSegmentCount(radius, sweep, settings)) : 1);
    } else {
        const int max = settings.Max < 0 ? std::numeric_limits<int>::max() : settings.Max;
        try {
            if (settings.Error > 0)
                GetApproximationPointsByError(settings.Error, lastPointToo, max, points);
            else if (settings.ArcAngle > k_Angle_0)
                GetApproximationPoints(settings.ArcAngle, lastPointToo, max, points);
            else
                divide(settings.Max);
        } catch (Exception) {  // the arc needs more points than allowed, so it gets as many as allowed
            divide(settings.Max);
        }
    }
    return static_cast<int>(points.size() - before);
}

int GetRpointsApproximationPoints_G(std::span<const rpoint> run, bool lastPointToo, const CurveApproximation& settings,
                                    std::vector<Point>& points) {
    // A control point at the end belongs to a closing edge, which is left out here. Once it is
    // gone, `run.back()` is the last vertex, as the test for the last arc requires. Other arcs
    // omit their ends, since the next arc starts there.
    if (!run.empty() && run.back().IsControlPt()) run = run.first(run.size() - 1);
    int count = 0;
    Unit height = 0;
    const rpoint* from = nullptr;
    for (const rpoint& p : run) {
        if (p.IsControlPt()) {
            height = p.m_X;
            continue;
        }
        if (from)
            count += Arc(*from, p, height).GetApproximationPoints(lastPointToo && &p == &run.back(), settings, points);
        from = &p;
        height = 0;
    }
    return count;
}

}  // namespace geom
