/*
 * Turns the edges of a fast polygon, moved by a transformation, into points, and copies its
 * vertices into flat buffers. Approximate handles one outline: it fetches the edges as arcs, maps
 * them and hands them to an Approximation, which appends to the caller's lists. The approximating
 * methods treat the contour first and then recurse into the holes. Points and infos are matched by
 * index alone, so both lists must have the same size on entry.
 */
#include <algorithm>
#include <limits>

#include "FastPolygonImpl.h"
#include "math/geometry/2dgraphics/CurveApproximation.h"
#include "math/geometry/ArcList.h"
#include "math/geometry/Circle.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/FastPolygon"};

namespace {

// Collects the points of one outline. Each edge adds its start and the points after it, but not its end. `infos` may be
// null.
class Approximation {
public:
    Approximation(CurveApproximation settings, std::vector<Point>& points, std::vector<CurvePointInfo>* infos)
        : m_Settings(settings), m_Points(points), m_Infos(infos), m_Start(points.size()) {
        m_Settings.Mode |= CurveApproximation::k_ByCount;
    }

    void AddCircle(const Circumference& circle, CwCcw direction) {
        const uint32_t count = GetCurveSegmentCount(circle.m_Radius.ToDouble(), k_Degree_360.ToDouble(), m_Settings);
        // Rounds the number of segments up to a multiple of four: 10 gives (10 + 3) / 4 = 3
        // quarters, so 12 points. A count of 0 still gives 4 points, and the upper bound keeps 4 *
        // quarters within an int.
        const uint32_t quarters = std::clamp<uint32_t>((count + 3) / 4, 1, std::numeric_limits<int>::max() / 4);
        const std::vector<Point> points =
            circle.GetApproximationPointsByCount(direction, Azimuth(), false, static_cast<int>(4 * quarters));
        m_Points.insert(m_Points.end(), points.begin(), points.end());
        Describe(circle, direction);
    }

    void AddEdge(const Arc& edge) {
        edge.GetApproximationPoints(false, m_Settings, m_Points);
        Describe(edge.GetHeight() == k_NullUnit ? Circumference() : edge.GetCircumference(), edge.GetCwCcw());
    }

    void AddEnd(const Point& end) {
        m_Points.push_back(end);
        Describe(Circumference(), k_NoTurn);
    }

private:
    // Adds a record for every point that has none yet. These points belong to one edge.
    void Describe(const Circumference& circle, CwCcw direction) {
        // Equal sizes mean that the edge added no point; the write to index `first` below would
        // then go past the end.
        if (!m_Infos || m_Infos->size() == m_Points.size()) return;
        const size_t first = m_Infos->size();
        const Unit radius = direction == k_CCW ? -circle.m_Radius : circle.m_Radius;
        // New points start as k_OnArc, then the foremost is marked as the start of its edge. If an
        // edge adds 5 points after 8 others of the same outline, records 8 to 12 appear and record
        // 8 becomes k_Vertex.
        m_Infos->resize(m_Points.size(), {CurvePointInfo::k_OnArc, radius.ToDouble(), circle.m_Center});
        (*m_Infos)[first].m_Kind = first == m_Start ? CurvePointInfo::k_First : CurvePointInfo::k_Vertex;
    }

    CurveApproximation m_Settings;
    std::vector<Point>& m_Points;
    std::vector<CurvePointInfo>* m_Infos;
    size_t m_Start;
};

// Removes points that are nearer to their predecessor than the tolerance, and calls report(predecessor, point) for
// each. The point at `from` counts as the first, without a predecessor.
template <class F>
void DropNearPoints_F(std::vector<Point>& points, std::vector<CurvePointInfo>& infos, size_t from, Unit tolerance,
                      F report) {
    size_t kept = from;
    for (size_t i = from; i < points.size(); ++i) {
        // Compares with the last point kept, not with the direct neighbour, so small steps can't
        // add up to a long gap. With a tolerance of 1, points at 0, 0.6 and 1.2 on a line leave 0
        // and 1.2.
        if (kept > from && rpoint(points[i]).IsEqualTo(points[kept - 1], tolerance)) {
            report(points[kept - 1], points[i]);
            // A corner merged into a point on an arc must stay marked, so its kind moves over. A
            // kept point that is already k_Vertex or k_First stays as it is.
            if (infos[kept - 1].m_Kind == CurvePointInfo::k_OnArc) infos[kept - 1].m_Kind = infos[i].m_Kind;
            continue;
        }
        points[kept] = points[i];
        infos[kept++] = infos[i];
    }
    points.resize(kept);
    infos.resize(kept);
}

}  // namespace

void CFastPolygon::Approximate(const Transformation& transformation, const CurveApproximation& settings,
                               EdgeOrder order, bool detectCircle, std::vector<Point>& points,
                               std::vector<CurvePointInfo>* infos) const {
    if (!GetOutlineToMeasure()) return;
    const Motion motion(transformation);
    Approximation approximation(settings, points, infos);
    std::vector<Arc> edges = GetArcs(order, detectCircle);
    // A mirroring motion swaps clockwise and counter-clockwise. Reversing the edges beforehand
    // makes the image run in the intended sense again; with kAsStored the stored order is kept,
    // whatever the sense of the image.
    if (order == EdgeOrder::kIntended && IsClosed() && motion.IsMirroring()) edges = GetReversedArcs_G(edges);
    for (const Arc& edge : edges) {
        // The edge is mapped before it is split, so the settings apply to the size of the image.
        const Arc image = edge.GetImage(motion);
        if (Circumference circle; image.IsFullCircle(&circle))
            approximation.AddCircle(circle, image.GetCwCcw());
        else
            approximation.AddEdge(GetMeasuredEdge_G(image));
    }
    // `edges` still holds the edges before the motion, so the end is moved here. An edge that is a
    // mere point has already given its position as its start and would appear twice.
    if (!IsClosed() && !edges.empty() && !edges.back().IsPoint(0)) approximation.AddEnd(motion(edges.back().GetEnd()));
}

int CFastPolygon::GetApproximationPointLists(const Transformation& transformation, const CurveApproximation& settings,
                                             std::vector<std::vector<Point>>& lists) const {
    if (!m_Impl) return 0;
    int count = GetApproximationPoints(transformation, settings, lists.emplace_back());
    for (const CFastPolygon& hole : GetHoles())
        count += hole.GetApproximationPointLists(transformation, settings, lists);
    return count;
}

int CFastPolygon::GetApproximationPointsWithInfo(const Transformation& transformation,
                                                 const CurveApproximation& settings, std::vector<Point>& points,
                                                 std::vector<CurvePointInfo>& infos, Unit tolerance,
                                                 bool detectCircle) const {
    if (!Assert(points.size() == infos.size(), "info == nullptr || info->size() == points.size()")) return 0;
    // Limits the thinning to what this call adds. The first point of a hole is thus not compared
    // with the last one of the contour, even if they coincide.
    const size_t before = points.size();
    Approximate(transformation, settings, EdgeOrder::kIntended, detectCircle, points, &infos);
    DropNearPoints_F(points, infos, before, tolerance, [](const Point&, const Point&) {});
    int count = static_cast<int>(points.size() - before);
    for (const CFastPolygon& hole : GetHoles())
        count += hole.GetApproximationPointsWithInfo(transformation, settings, points, infos, tolerance, detectCircle);
    return count;
}

int CFastPolygon::ValidatePointsWithInfo(std::vector<Point>& points, std::vector<CurvePointInfo>& infos,
                                         Unit tolerance) {
    if (points.size() != infos.size()) {
        HvxDebug(0, L"CFastPolygon::ValidatePointsWithInfo, ERROR points.size() != info.size()\n");
        points.clear();
        infos.clear();
    }
    // Takes the lists as one run from index 0, so neighbours from different outlines are compared
    // as well.
    DropNearPoints_F(points, infos, 0, tolerance, [](const Point& kept, const Point& p) {
        HvxDebug(0, L"CFastPolygon::ValidatePointsWithInfo, coincident points (%.8fmm, %.8fmm) (%.8fmm, %.8fmm)\n",
                 kept.m_X * 1000, kept.m_Y * 1000, p.m_X * 1000, p.m_Y * 1000);
        Assert(false, "!\"CFastPolygon::ValidatePointsWithInfo, coincident points\"");
    });
    return static_cast<int>(points.size());
}

CFastPolygon CFastPolygon::GetApproximated(const Transformation& transformation,
                                           const CurveApproximation& settings) const {
    if (!Assert(m_Impl != nullptr, "m_Impl != 0")) return kNullFastPolygon;
    std::vector<Point> points;
    const EdgeOrder order = HasHoles() || IsParameterized(false) ? EdgeOrder::kIntended : EdgeOrder::kAsStored;
    Approximate(transformation, settings, order, /*detectCircle=*/true, points, nullptr);
    CFastPolygon result = GetWithImpl(CFastPolygon(points, IsClosed(), GetIntendedSense()).ShareOutline());
    // An unknown sense is treated like counter-clockwise here, which makes the holes clockwise.
    const Sense ofHoles = GetIntendedSense() == Sense::kClockwise ? Sense::kCounterClockwise : Sense::kClockwise;
    for (const CFastPolygon& hole : GetHoles()) {
        CFastPolygon approximated = hole.GetApproximated(transformation, settings);
        // Changes the label alone; the points of the hole keep their order.
        approximated.GetOutlineForChange()->SetIntendedSense(ofHoles);
        result.AddHole(std::move(approximated));
    }
    return result;
}

template <class Number>
int CFastPolygon::CopyVertexTriplets_T(const Transformation& transformation, Number z, std::span<Number> buffer) const {
    const int count = GetPointCount();
    if (count == 0 || !Assert(buffer.size() >= 3 * static_cast<size_t>(count), "buffer.size () >= 3 * count")) return 0;
    const CFastOutline& outline = *GetOutlineToMeasure();
    const bool isMirrored = outline.IsClosed() && transformation.m_Linear.m_Mirror;
    // Mirroring reverses the run too, so both effects cancel out: an outline stored against its
    // intended sense and then mirrored is read in stored order.
    const bool isReversed = outline.RunsAgainst(outline.GetIntendedSense()) != isMirrored;
    std::vector<rpoint> numbers;
    const std::span<const rpoint> entries = outline.GetNumbers(numbers);
    for (size_t i = 0; i < entries.size(); ++i) {
        // Reversed reading keeps the first vertex in front: four entries come as 0, 3, 2, 1.
        const rpoint& entry = entries[isReversed && i > 0 ? entries.size() - i : i];
        // The three numbers at the place of a control point stay as the caller left them, yet the
        // place counts in the result.
        if (entry.IsControlPt()) continue;
        const Point image = transformation.TransformPoint(entry);
        buffer[3 * i] = static_cast<Number>(image.m_X);
        buffer[3 * i + 1] = static_cast<Number>(image.m_Y);
        buffer[3 * i + 2] = z;
    }
    return count;
}

int CFastPolygon::GetVertexTriplets(const Transformation& t, double z, std::span<double> buffer) const {
    return CopyVertexTriplets_T(t, z, buffer);
}

int CFastPolygon::GetVertexTripletsFloat(const Transformation& t, float z, std::span<float> buffer) const {
    return CopyVertexTriplets_T(t, z, buffer);
}

}  // namespace geom
