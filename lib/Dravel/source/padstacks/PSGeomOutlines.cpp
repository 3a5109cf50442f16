// The exact outline of each kind of shape. Each is built about the origin and then placed.

#include <numbers>

#include "Dravel/PSGeom.h"
#include "math/geometry/2dgraphics/FastPolygonFunctors.h"
#include "math/geometry/2dgraphics/RpointConversions.h"
#include "math/geometry/ArcOffset.h"
#include "math/geometry/Circumference.h"
#include "math/geometry/PolygonWithHoles.h"

using namespace geom;
using std::numbers::sqrt2;

namespace {

constexpr AssertSource Assert{"lib/Dravel/source/PSGeom"};
constexpr Point k_Origin;
constexpr Sense k_CopperSense = Sense::kCounterClockwise, k_GapSense = Sense::kClockwise;

CFastPolygon GetPlaced_F(CFastPolygon outline, const Transformation& placement) {
    outline.MakeUnique();
    outline.ApplyFunctor(CFastPolygonTransform(placement));
    return outline;
}

CFastPolygon MakeRectangle_F(double width, double height, const Transformation& placement) {
    std::vector<Point> corners = Box(k_Origin, width, height).GetCorners(k_CCW);
    for (Point& corner : corners) corner = corner.GetTransformed(placement);
    corners.push_back(corners.front());
    return {corners, /*closed=*/true, k_CopperSense};
}

CFastPolygon MakeOval_F(double width, double height, double cornerRadius, const Transformation& placement) {
    const double radius = std::max(0.0, std::min({cornerRadius, width / 2, height / 2}));
    const Polygon oval(Box(k_Origin, width - 2 * radius, height - 2 * radius), radius);
    return ToFastPolygon_G(oval.GetTransformed(placement), k_CopperSense);
}

CFastPolygon MakeBullet_F(double width, double height, double cornerRadius, const Transformation& placement) {
    const double right = width / 2, top = height / 2, radius = std::min({cornerRadius, width, top});
    if (!(radius > 0)) return MakeOval_F(width, height, 0, placement);
    const double x = right - radius, y = top - radius;  // the centre of the upper corner
    Arc edges[] = {{{-right, -top}, {x, -top}}, MakeArc_G({{x, -top}, {right, -y}}, k_CCW, {x, -y}),
                   {{right, -y}, {right, y}},   MakeArc_G({{right, y}, {x, top}}, k_CCW, {x, y}),
                   {{x, top}, {-right, top}},   {{-right, top}, {-right, -top}}};
    for (Arc& edge : edges) edge = edge.GetTransformed(placement);
    std::vector<rpoint> entries;
    ConvertArcsToRpoints_G(edges, entries);
    return {std::move(entries), /*closed=*/true, k_CopperSense};
}

CFastPolygon MakeRegularPolygon_F(double diameter, int sides) {
    // From the hexagon on, polygons with an even number of sides lie flat at top and bottom.
    const bool isTurned = sides >= 6 && (sides - 6) % 4 != 0;
    const Azimuth start(k_Degrees, isTurned ? 180.0 / sides : 0);
    const Circumference circle(k_Origin, diameter / 2);
    return {circle.GetApproximationPointsByCount(k_CCW, start, /*closed=*/true, sides), /*closed=*/true, k_CopperSense};
}

// These give the centre line of one gap of a thermal relief: the gap that crosses the +x axis when the spokes run along
// the diagonals. They give nothing when the spokes leave no room for a gap.

std::optional<Arc> GetRoundGapLine_F(double inner, double channel, double gap) {
    const double radius = (inner + gap) / 2;
    // Each end of the line lies beside a spoke: `across` is its distance from the middle line of the spoke, and `along`
    // how far out it lies in the direction of the spoke.
    const double across = (channel + gap) / 2;
    const double along = std::sqrt(radius * radius - across * across);
    if (!(across < along)) return {};
    const double x = (along + across) / sqrt2, y = (along - across) / sqrt2;
    return MakeArcFromRadius_G({{x, y}, {x, -y}}, radius, k_CW, /*big=*/false);
}

std::optional<Arc> GetSquareGapLine_F(double inner, double channel, double gap) {
    // The ends are round, too: across a spoke, their centres lie as far apart as its width and the gap together.
    const double x = (inner + gap) / 2, y = x - (channel + gap) / sqrt2;
    if (!(y > 0)) return {};
    return Arc({x, y}, {x, -y});
}

void AppendGaps_F(int shape, double inner, double channel, double gap, const Transformation& placement,
                  std::vector<CFastPolygon>& polygons) {
    if (gap < 0) return;
    const bool isRound = shape == k_PSRound45GeomShape || shape == k_PSRound90GeomShape;
    std::optional<Arc> line = (isRound ? GetRoundGapLine_F : GetSquareGapLine_F)(inner, channel, gap);
    if (!line) return;
    if (shape == k_PSRound90GeomShape || shape == k_PSSquare90GeomShape)
        line = line->GetRotated({k_Origin, k_Degree_45});
    const double width = gap * placement.m_Linear.m_Scaling;
    const double accuracy = width * 1e-6;  // a short gap stays curved
    for (const Angle turn : {k_Degree_0, k_Degree_90, k_Degree_180, k_Degree_270}) {
        const Arc placed = line->GetRotated({k_Origin, turn}).GetTransformed(placement);
        const PolygonWithHoles drawn = ComputeThickArcPolygon_G(placed, width, k_RoundEnd, width, k_RoundEnd, accuracy);
        polygons.push_back(ToFastPolygon_G(drawn.GetPolygon(), k_GapSense));
    }
}

}  // namespace

int PSGeom::GetSideCount() const {
    constexpr int k_Octagon = 8;
    const double sides = GetSize(1);
    return std::isfinite(sides) && sides >= 3 ? int(std::min<double>(sides, k_MostSides)) : k_Octagon;
}

int PSGeom::GetFastPolygons(const Transformation& placement, std::vector<CFastPolygon>& polygons) const {
    if (mShape == k_PSNoGeomShape) return 0;
    const Transformation t = GetTransformation().Compose(placement);
    const double a = GetSize(0), b = GetSize(1), c = GetSize(2);
    const size_t before = polygons.size();
    switch (mShape) {
        case k_PSCircleGeomShape: polygons.push_back(GetPlaced_F({k_Origin, a / 2, k_CopperSense}, t)); break;
        case k_PSSquareGeomShape: polygons.push_back(MakeRectangle_F(a, a, t)); break;
        case k_PSRectangleGeomShape: polygons.push_back(MakeRectangle_F(a, b, t)); break;
        case k_PSOvalGeomShape: polygons.push_back(MakeOval_F(a, b, c, t)); break;
        case k_PSBulletGeomShape: polygons.push_back(MakeBullet_F(a, b, c, t)); break;
        case k_PSNSidedGeomShape: polygons.push_back(GetPlaced_F(MakeRegularPolygon_F(a, GetSideCount()), t)); break;
        case k_PSPolygonGeomShape:
            if (!mPolygon.IsEmpty()) polygons.push_back(GetPlaced_F(mPolygon, t));
            break;
        case k_PSRound45GeomShape:
        case k_PSRound90GeomShape:
        case k_PSSquare45GeomShape:
        case k_PSSquare90GeomShape: AppendGaps_F(mShape, a, b, c, t, polygons); break;
        default: Assert(false, "false");
    }
    return int(polygons.size() - before);
}
