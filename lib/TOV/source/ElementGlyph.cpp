/*
 * Draws a line whose middle third is a rectangle, as one open stroke of ten points. The 3D form
 * draws it in the plane along x, then MapToAxis lays x on the axis and y across it.
 */
#include "TOV/ElementGlyph.h"

using namespace geom;
using Position = CPos3D_T<double>;

namespace tov {

static double GetLength_F(const Position& v) { return std::sqrt(v.GetScalarProductWith(v)); }

CFastPolygon MakeElementGlyph(const Point& start, const Point& end) {
    constexpr Angle k_Spread{k_Degrees, 60};
    const Vector third = (end - start) / 3, step = third / 5;
    const Point from = start + third, to = start + third * 2;
    // With a length of 30, `step` is 2 long and the rectangle reaches 2 * sin(60 degrees) = 1.73
    // to either side. Just the y is used, so the rectangle fits a line along x.
    const double left = (from + step.GetRotated(k_Spread)).m_Y, right = (from + step.GetRotated(-k_Spread)).m_Y;
    const std::vector<Point> stroke{start, from, {from.m_X, left}, {to.m_X, left},    to,
                                    end,   to,   {to.m_X, right},  {from.m_X, right}, from};
    return {stroke, /*closed=*/false, Sense::kUnknown};
}

std::vector<Position> MakeElementGlyph3D(const Position& start, const Position& end) {
    const double length = GetLength_F(end - start);
    const Position direction = (end - start) / length;
    const CFastPolygon glyph = MakeElementGlyph({0, 0}, {length, 0});
    std::vector<Position> stroke;
    for (int i = 0; i < glyph.GetPointCount(); ++i) stroke.push_back(MapToAxis(start, glyph.GetPoint(i), direction));
    return stroke;
}

// `direction` must have length 1, or the distances along it would be scaled.
Position MapToAxis(const Position& origin, const Point& p, const Position& direction) {
    constexpr double k_Vertical = 1e-8;  // a direction with a smaller horizontal part is vertical
    // This is the direction turned by 90 degrees in the xy plane, so the glyph's width stays
    // horizontal: (0, 0.6, 0.8) gives (-0.6, 0, 0), which is then scaled to (-1, 0, 0).
    const Position left{-direction.y, direction.x, 0};
    const double length = GetLength_F(left);
    return origin + p.m_X * direction + p.m_Y * (length > k_Vertical ? left / length : Position{0, 1, 0});
}

}  // namespace tov
