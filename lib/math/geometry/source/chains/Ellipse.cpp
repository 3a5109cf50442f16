#include <cmath>

#include "math/geometry/Box.h"
#include "math/geometry/PolyArc.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/PolyArc"};

namespace {

// Walks along an axis-parallel ellipse in steps whose chords stay within the tolerance, and collects the matching
// points of the unit circle.
class EllipseWalk {
public:
    EllipseWalk(Unit a, Unit b, Unit tolerance)
        : m_A(a.ToDouble()), m_B(b.ToDouble()), m_Tolerance(tolerance.ToDouble()) {}

    // The points from one angle on the unit circle to another, in either direction, both included.
    std::vector<Vector> GetPoints(double from, double to) {
        // No step exceeds a quarter turn. In a longer one the ellipse may reach beyond the ends of the chord, which
        // `GetError` doesn't see.
        const int steps = std::max(1, static_cast<int>(std::ceil(std::abs(to - from) / k_Degree_90.ToDouble() - 1e-9)));
        m_Points = {GetUnitPoint(from)};
        for (int i = 0; i < steps; ++i)
            AddStep(from + (to - from) * i / steps, from + (to - from) * (i + 1) / steps, 0);
        return std::move(m_Points);
    }

private:
    static Vector GetUnitPoint(double angle) { return {Angle(angle).GetCos(), Angle(angle).GetSin()}; }

    void AddStep(double from, double to, int depth) {
        constexpr int k_MaxDepth = 12;  // limits the number of steps when the tolerance is near 0
        const double middle = (from + to) * 0.5;
        if (depth < k_MaxDepth && GetError(middle, std::abs(to - from) * 0.5) > m_Tolerance) {
            AddStep(from, middle, depth + 1);
            AddStep(middle, to, depth + 1);
        } else {
            m_Points.push_back(GetUnitPoint(to));
        }
    }

    // How far the ellipse is from the chord of a step, given the middle of the step and half its width. The distance is
    // largest in the middle, where the tangent is parallel to the chord.
    double GetError(double middle, double half) const {
        return m_A * m_B * (1 - std::cos(half)) / std::hypot(m_A * std::sin(middle), m_B * std::cos(middle));
    }

    double m_A, m_B, m_Tolerance;
    std::vector<Vector> m_Points;
};

// The tolerance for an ellipse with these semi-axes: what the caller asks for, or else 1.5 percent of the smaller one.
Unit GetTolerance_F(Unit asked, Unit a, Unit b) { return asked > k_NullUnit ? asked : 0.015 * std::min(a, b); }

}  // namespace

PolyArc PolyArc::CreateEllipse(Point center, Vector major, double ratio, Angle start, Angle end, Unit tolerance) {
    const Unit a = major.GetLength(), b = a * std::abs(ratio);
    if (!Assert(a * b != k_NullArea, "!\"Ellipse has bad form\"")) return PolyArc(k_Closed);
    const double wholeTurn = k_Degree_360.ToDouble(), nearly = 0.001;
    double from = start.ToDouble(), to = end.ToDouble();
    if (from > to) to += wholeTurn;
    const bool isWhole = to - from > wholeTurn - nearly;
    if (!Assert(isWhole || to - from >= nearly, "!\"Ellipse has same start and end params\"")) return PolyArc(k_Closed);
    if (isWhole) {  // starts at the tip of the major axis, so that all quarters are alike
        from = 0;
        to = wholeTurn;
    }
    const Vector minor = major.GetTurnedLeft() * ratio;
    std::vector<Point> points;
    for (const Vector& unit : EllipseWalk(a, b, GetTolerance_F(tolerance, a, b)).GetPoints(from, to))
        points.push_back(center + major * unit.m_X + minor * unit.m_Y);
    return PolyArc(isWhole ? k_Closed : k_Open, points);
}

// An arc stretched by two factors of different size. The straight edges begin and end exactly at its scaled ends.
static PolyArc GetStretched_F(const Arc& arc, const Point& center, double x_scale, double y_scale, Unit accuracy) {
    const auto [arcCenter, radius] = arc.GetCircumference();
    const Unit a = radius * std::abs(x_scale), b = radius * std::abs(y_scale);
    const double from = arc.GetStartAzimuth().ToDouble(), to = from + arc.GetSweepAngle().ToDouble();
    const Point newCenter = arcCenter.GetScaled(center, x_scale, y_scale);
    std::vector<Point> points;
    for (const Vector& unit : EllipseWalk(a, b, GetTolerance_F(accuracy, a, b)).GetPoints(from, to))
        points.push_back(newCenter + Vector(unit.m_X * x_scale, unit.m_Y * y_scale) * radius.ToDouble());
    points.front() = arc.GetStart().GetScaled(center, x_scale, y_scale);
    points.back() = arc.GetEnd().GetScaled(center, x_scale, y_scale);
    return PolyArc(arc.IsFullCircle() ? k_Closed : k_Open, points);
}

PolyArc Arc::Scale(const Point& center, double x_scale, double y_scale, Unit accuracy) const {
    const Point start = m_Start.GetScaled(center, x_scale, y_scale), end = m_End.GetScaled(center, x_scale, y_scale);
    const auto makeChain = [](const Arc& arc) {
        return PolyArc(arc.GetStart() == arc.GetEnd() ? k_Closed : k_Open, arc);
    };
    if (IsPoint(0)) return PolyArc(k_Open, start);
    if (m_Height == k_NullUnit) return PolyArc(k_Open, Segment(start, end));
    if (!Assert(x_scale != 0.0 && y_scale != 0.0, "x_scale != 0.0 && y_scale != 0.0"))
        return makeChain(Arc(start, end));
    if (std::abs(std::abs(x_scale) - std::abs(y_scale)) >= 1e-12)
        return GetStretched_F(*this, center, x_scale, y_scale, accuracy);
    const Unit height = m_Height * (x_scale * y_scale < 0 ? -std::abs(x_scale) : std::abs(x_scale));
    const Vector toCenter(m_CenterAzimuth.GetCos() * x_scale, m_CenterAzimuth.GetSin() * y_scale);
    return makeChain(Arc(start, end, height, IsFullCircle() ? toCenter.GetAzimuth() : Azimuth()));
}

PolyArc PolyArc::GetScaled(const Point& center, double x_scale, double y_scale, Unit accuracy) const {
    if (x_scale == y_scale) return GetScaled(Scaling(center, x_scale));
    std::vector<Arc> edges;
    for (const Arc& edge : GetEdges()) {
        const PolyArc scaled = edge.Scale(center, x_scale, y_scale, accuracy);
        edges.insert(edges.end(), scaled.GetEdges().begin(), scaled.GetEdges().end());
    }
    return PolyArc(m_OpenClosed, std::move(edges));
}

}  // namespace geom
