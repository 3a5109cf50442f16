// Simple shapes that become polygons when they are stretched or drawn with a width.

#include "math/geometry/PolygonWithHoles.h"
#include "math/geometry/SegmentList.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};

Polygon Circle::GetScaledPolygon(Point center, double x_scale, double y_scale, Unit accuracy) const {
    Assert(x_scale != 0 && y_scale != 0, "x_scale != 0.0 && y_scale != 0.0");
    const Point image = m_Center.GetScaled(center, x_scale, y_scale);
    // Radii have no sign, so mirroring doesn't matter: radius 2 scaled by -3 and 3 is still a
    // circle, of radius 6.
    const Unit x = m_Radius * std::abs(x_scale), y = m_Radius * std::abs(y_scale);
    if (x == y) return Polygon(Circumference(image, x));
    // One radius has vanished, which leaves a straight edge through the center, as long as the
    // other diameter.
    if (x == k_NullUnit || y == k_NullUnit) {
        const Vector half(x.ToDouble(), y.ToDouble());
        return Polygon(Arc(image - half, image + half));
    }
    // The ratio may exceed 1: radius 2 scaled by 1 and 3 gives x = 2, y = 6 and a ratio of 3.
    return Polygon(PolyArc::CreateEllipse(image, {x.ToDouble(), 0}, y / x, k_Degree_0, k_Degree_360, accuracy), true);
}

PolygonWithHoles ComputeThickCircumferencePolygon_G(const Circumference& circle, Unit width) {
    const Unit half = width * 0.5, epsilon = circle.GetEpsilon();
    Assert(half >= epsilon, "half_width >= epsilon");
    PolygonWithHoles ring(Polygon(Circumference(circle.m_Center, circle.m_Radius + half)));
    // Radius 5 and width 4 give circles of 7 and 3. With radius 1 nothing is left inside, and the
    // result is a full disk of radius 3.
    if (circle.m_Radius > epsilon + half) ring.AddHole(Polygon(Circumference(circle.m_Center, circle.m_Radius - half)));
    return ring;
}

Polygon ComputeThickSegmentPolygon_G(const Segment& center, Unit startWidth, bool startFlat, Unit endWidth,
                                     bool endFlat) {
    // A point has no direction to take a normal from, so only the start width counts here.
    if (!Assert(!center.IsPoint(0), "!center_segment.IsPoint(0, NULL)"))
        return Polygon(Circumference(center.GetStart(), startWidth * 0.5));
    const Vector toStartLeft = Vector(center).GetNormal(startWidth * 0.5),
                 toEndLeft = Vector(center).GetNormal(endWidth * 0.5);
    const Point start = center.GetStart(), end = center.GetEnd();
    // The edges go along one side, across the end, back along the other side and across the start,
    // each beginning where the last one stopped. A width of zero drops its cap, and the sides meet
    // in a point.
    std::vector<Arc> edges = {Arc(start - toStartLeft, end - toEndLeft)};
    // Half a circle is as high as half the width.
    if (!toEndLeft.IsNull()) edges.emplace_back(end - toEndLeft, end + toEndLeft, endFlat ? 0 : endWidth * -0.5);
    edges.emplace_back(end + toEndLeft, start + toStartLeft);
    if (!toStartLeft.IsNull())
        edges.emplace_back(start + toStartLeft, start - toStartLeft, startFlat ? 0 : startWidth * -0.5);
    return Polygon(std::move(edges));
}

}  // namespace geom
