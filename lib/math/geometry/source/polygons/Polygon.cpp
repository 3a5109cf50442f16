/*
 * Builds closed boundaries from circles, slices, triangles, boxes and segments, and moves or
 * scales them. The boundary is meant to run counter-clockwise, since GetArea returns its signed
 * area as it stands; clockwise slices and mirrored images are therefore reversed on the way.
 * Shapes without extent fall through to simpler ones: a flat box becomes a segment, and a stroke
 * with equal ends a circle.
 */
#include "math/geometry/Polygon.h"

#include <cmath>

#include "math/geometry/Box.h"
#include "math/geometry/CircleSlice.h"
#include "math/geometry/Triangle.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};

Polygon::Polygon(PolyArc boundary, bool make_ccw) : m_PolyArc(std::move(boundary)) {
    // A zero area passes as well, so a boundary that runs there and back keeps its direction.
    if (make_ccw && !empty() && m_PolyArc.GetSignedArea() < k_NullArea) m_PolyArc = m_PolyArc.GetReversed();
}

Polygon::Polygon(const Circumference& circle) : m_PolyArc(circle, k_CCW, Azimuth()) {}

Polygon::Polygon(const CircleSlice& slice)
    : Polygon((slice.GetCwCcw() == k_CW ? slice.GetReversed() : slice).GetEdges()) {}

Polygon::Polygon(const Triangle& triangle) : Polygon(triangle.GetSides(), true) {}

static PolyArc GetRoundedBox_F(const Box& box, double r) {
    const double left = box.GetMinX(), bottom = box.GetMinY(), right = box.GetMaxX(), top = box.GetMaxY();
    // For r = 10 this is about -2.93; the minus sign makes the edge bulge outwards.
    const Unit height = -r * (1 - std::sqrt(0.5));  // of a quarter circle that runs counter-clockwise
    // The box corners are the centers of the quarter circles, so the outline reaches r beyond the
    // box: 0..10 by 0..4 with r = 1 spans -1..11 by -1..5. The edges starting at even indices are
    // the arcs.
    const Point ends[] = {{right + r, top},   {right, top + r},   {left, top + r},     {left - r, top},
                          {left - r, bottom}, {left, bottom - r}, {right, bottom - r}, {right + r, bottom}};
    std::vector<Arc> edges;
    for (int i = 0; i < 8; ++i) edges.emplace_back(ends[i], ends[(i + 1) % 8], i % 2 == 0 ? height : k_NullUnit);
    return PolyArc(k_Closed, std::move(edges));
}

Polygon::Polygon(const Box& box, Unit corner_radius) : Polygon() {
    if (Segment diagonal; box.IsSegment(0, &diagonal))
        *this = Polygon(diagonal, 2 * corner_radius);
    else if (!box.IsEmpty())
        m_PolyArc = corner_radius == k_NullUnit ? PolyArc(k_Closed, box.GetSides())
                                                : GetRoundedBox_F(box, corner_radius.ToDouble());
}

static PolyArc GetTrace_F(const Segment& segment, Unit halfWidth) {
    const Point start = segment.GetStart(), end = segment.GetEnd();
    // Equal ends give no direction to take a normal from.
    if (start == end) return PolyArc(Circumference(start, halfWidth), k_CCW, Azimuth());
    const Vector left = (end - start).GetNormal(halfWidth);
    return PolyArc(k_Closed, std::vector{Arc(start + left, start - left, -halfWidth), Arc(start - left, end - left),
                                         Arc(end - left, end + left, -halfWidth), Arc(end + left, start + left)});
}

Polygon::Polygon(const Segment& segment, Unit width) : m_PolyArc(k_Closed, segment) {
    // Without a usable width the boundary set above, there and back along the segment, stays.
    if (width == k_NullUnit || !Assert(width > k_NullUnit, "width > k_NullUnit")) return;
    m_PolyArc = GetTrace_F(segment, width * 0.5);
}

Area Polygon::GetArea() const {
    if (empty()) return k_NullArea;
    const Area area = m_PolyArc.GetSignedArea();
    Assert(area >= k_Area_0, "ret >= k_Area_0");
    return area;
}

Polygon Polygon::GetImage(const Motion& motion) const {
    const PolyArc image = m_PolyArc.GetImage(motion);
    return Polygon(motion.IsMirroring() ? image.GetReversed() : image);
}

Polygon Polygon::GetScaled(const Point& center, double x_scale, double y_scale, Unit accuracy) const {
    const PolyArc scaled = m_PolyArc.GetScaled(center, x_scale, y_scale, accuracy);
    // A single negative factor flips the direction: (-1, 1) needs the reversal, while (-1, -1) is
    // a half turn and doesn't.
    return Polygon(x_scale * y_scale < 0 ? scaled.GetReversed() : scaled);
}

}  // namespace geom
