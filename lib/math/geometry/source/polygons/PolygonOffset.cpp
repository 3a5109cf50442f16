// Offsets. Every edge moves aside, and the gaps at the corners are bridged. The curve that this gives may cross itself
// many times. The result is the region that it runs round counter-clockwise, which the graph finds.

#include <algorithm>

#include "math/geometry/ArcJoin.h"
#include "math/geometry/ArcOffset.h"
#include "math/geometry/PolyArcIntersectionGraph.h"

namespace geom {

namespace {

using Result = PolygonWithHolesCollection;

constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};
constexpr AssertSource AssertWithHoles{"lib/math/geometry/source/PolygonWithHoles"};

// Moves each vertex of a closed chain that lies within the distance of the vertex before onto that one. No vertex moves
// farther, however many follow each other.
std::vector<Arc> MergeVertices_F(std::span<const Arc> edges, Unit distance) {
    std::vector<Arc> merged;
    const Point first = edges.front().GetStart();
    Point from = first;
    for (const Arc& edge : edges) {
        const Point end = edge.GetEnd();
        const Point to = end.IsEqualTo(first, distance) ? first : end.IsEqualTo(from, distance) ? from : end;
        if (const Arc moved = edge.GetWithEnds(from, to); !moved.IsPoint(distance)) merged.push_back(moved);
        from = to;
    }
    return merged;
}

// Moves closed chains to the right, or by a negative distance to the left.
class Offsetter {
public:
    Offsetter(Unit distance, Unit accuracy, JointType joint, double limit)
        : m_Distance(distance), m_Accuracy(accuracy), m_Joint(joint), m_Limit(limit) {}

    PolyArc GetCurve(const Polygon& polygon);

private:
    struct Side {
        const Arc* m_Source = nullptr;
        Arc m_Arc;               // the moved edge; its ends may change where it is joined to others
        Point m_Corner;          // where it meets the next side before both move
        bool m_IsSpent = false;  // no radius is left: the side leads from its start to its end over the centre
        // A notch is a blunt corner between straight sides that closes as they move.
        bool m_FollowsNotch = false, m_EndsInNotch = false;
        Point m_Crossing;      // where its line crosses that of the next side, if it ends in a notch
        size_t m_Bridges = 0;  // how many bridges there are up to the next side

        bool IsStraight() const { return m_Source->GetHeight() == k_NullUnit; }
        bool IsInner() const { return m_FollowsNotch && m_EndsInNotch; }
        Vector GetDirection() const { return {m_Source->GetStart(), m_Source->GetEnd()}; }
    };

    void AddSide(const Arc& edge);
    void DropHiddenSides();
    bool DropIfHidden(Side& before, const Side& side, Side& after) const;
    bool FindCrossing(Side& before, const Side& after) const;
    bool AreBetween(const Side& before, const Side& after, std::initializer_list<Point> points) const;
    void Connect(Side& before, Side& after);
    bool CoversDisc() const;
    bool MayBeTip(const Side& before, const Side& after) const;
    bool IsNotch(const Arc& before, const Arc& after) const;
    bool CloseGap(Side& before, Side& after) const;
    void AddJoint(Side& before, Side& after);
    bool Trim(Side& before, Side& after) const;
    void AddWayBack(Point from, Point corner, Point to);
    std::vector<Arc> Collect() const;

    // In radians. Where two edges meet at an angle below the first, rounding decides whether they make a tip or a
    // notch. Below the second, heights that were rounded to a grid may decide it.
    static constexpr double k_FoldAngle = 1e-3, k_CuspAngle = 0.2;

    const Unit m_Distance, m_Accuracy;
    const JointType m_Joint;
    const double m_Limit;
    std::vector<Side> m_Sides;
    std::vector<Arc> m_Bridges;
    bool m_HasWayOverCorner = false;
};

PolyArc Offsetter::GetCurve(const Polygon& polygon) {
    m_Sides.clear();
    m_Bridges.clear();
    m_HasWayOverCorner = false;
    constexpr double k_Tiny = 4;  // accuracies
    const Unit tiny = m_Accuracy * k_Tiny;
    const auto isTiny = [tiny](const Arc& edge) { return edge.IsPoint(tiny); };
    std::span<const Arc> edges = polygon.GetEdges();
    std::vector<Arc> merged;
    // Rounding may turn a tiny edge any way, and then its side and joints cross all others nearby, for nothing. So tiny
    // edges go, but only with round joints, which don't depend on their direction, and only when no arc has a short
    // chord: such an arc would move far with its ends.
    if (m_Joint == k_RoundJoint && std::ranges::any_of(edges, isTiny) &&
        std::ranges::none_of(edges, &Arc::HasShortChord))
        edges = merged = MergeVertices_F(edges, tiny);
    if (!polygon.IsPoint(tiny))
        for (const Arc& edge : edges)
            if (!edge.IsPoint(m_Accuracy)) AddSide(edge);
    if (m_Sides.empty()) {
        if (polygon.empty() || m_Distance < k_NullUnit) return PolyArc(k_Closed);
        return Polygon(Circumference(polygon.GetFirstVertex(), m_Distance)).GetPolyArc();
    }
    DropHiddenSides();
    for (size_t i = 0; i < m_Sides.size(); ++i) {
        Connect(m_Sides[i], m_Sides[i + 1 < m_Sides.size() ? i + 1 : 0]);
        m_Sides[i].m_Bridges = m_Bridges.size();
    }
    // The edges of a miter continue its sides, so they become one edge.
    if (m_Joint == k_MiterJoint) return PolyArc(k_Closed, MergeArcChain_G(Collect(), k_Closed, m_Accuracy).m_Value);
    return PolyArc(k_Closed, Collect());
}

void Offsetter::AddSide(const Arc& edge) {
    // An arc flatter than the accuracy still moves as an arc. If it moved like a straight edge, it would need a joint
    // at both ends, and the next offset would need two for each of these. But the radius of such an arc means little,
    // so when no radius is left, the arc does move like a straight edge.
    const bool isFlat = edge.IsSegment(m_Accuracy);
    SuccessValue_T<Arc> moved = edge.GetOffset(m_Distance, isFlat ? k_NullUnit : m_Accuracy);
    if (!moved.m_Success && isFlat) moved = edge.GetOffset(m_Distance, m_Accuracy);
    Side& side = m_Sides.emplace_back();
    side.m_Source = &edge;
    side.m_Arc = moved.m_Value;
    side.m_Corner = edge.GetEnd();
    if (moved.m_Success) return;
    side.m_IsSpent = true;
    const auto [center, radius] = edge.GetCircumference();
    const auto move = [&, c = center, share = m_Distance.GetAbs() / radius](Point p) { return p + (c - p) * share; };
    side.m_Arc = Arc(move(edge.GetStart()), move(edge.GetEnd()));
}

// A straight side is hidden when its moved line passes behind the crossing of its neighbours' moved lines. Whatever
// lies too near to the side then lies too near to a neighbour as well. If hidden sides stayed, those of a finely
// divided round end that just vanishes would all cross each other round its centre, in thousands of places within a few
// accuracies.
void Offsetter::DropHiddenSides() {
    for (size_t i = 0; i < m_Sides.size(); ++i) {
        Side &side = m_Sides[i], &next = m_Sides[i + 1 < m_Sides.size() ? i + 1 : 0];
        side.m_EndsInNotch = next.m_FollowsNotch = FindCrossing(side, next);
    }
    size_t last = 0;
    for (size_t i = 1; i < m_Sides.size(); ++i) {
        while (last > 0 && DropIfHidden(m_Sides[last - 1], m_Sides[last], m_Sides[i])) --last;
        if (++last != i) m_Sides[last] = m_Sides[i];
    }
    m_Sides.resize(last + 1);
}

bool Offsetter::DropIfHidden(Side& before, const Side& side, Side& after) const {
    if (!side.IsInner()) return false;
    const Point from = before.m_Crossing, to = side.m_Crossing;
    if (Vector(from, to).GetScalarProductWith(side.GetDirection()) > k_NullArea) return false;
    // Joints that aren't round depend on what is left of the sides that they connect, so no neighbour may have one.
    if (m_Joint != k_RoundJoint && !(before.IsInner() && after.IsInner())) return false;
    const Vector way = before.GetDirection(), nextWay = after.GetDirection();
    if (way.GetScalarProductWith(nextWay) < k_NullArea) return false;
    if (!AreBetween(before, after, {side.m_Arc.GetStart(), side.m_Arc.GetEnd(), from, to})) return false;
    const auto cross = [&](Point p, Point q) {
        return p + way * (Vector(p, q).GetVectorProductWith(nextWay) / way.GetVectorProductWith(nextWay));
    };
    // The neighbours run on until they meet, as if the side had never been there. If they kept their ends, the way
    // between these might leave specks where the side was.
    const Point corner = cross(before.m_Corner, side.m_Corner);
    before.m_Arc = Arc(before.m_Arc.GetStart(), before.m_Arc.GetEnd() + (corner - before.m_Corner));
    after.m_Arc = Arc(after.m_Arc.GetStart() + (corner - side.m_Corner), after.m_Arc.GetEnd());
    before.m_Corner = corner;
    before.m_Crossing = cross(from, to);
    return true;
}

// Whether two sides meet in a notch. If they do, this also stores where their moved lines cross.
bool Offsetter::FindCrossing(Side& before, const Side& after) const {
    if (!before.IsStraight() || !after.IsStraight()) return false;
    const Point corner = before.m_Corner;
    const Vector u = before.m_Arc.GetEnd() - corner, v = after.m_Arc.GetStart() - corner;
    const double cosine = u.GetScalarProductWith(v) / m_Distance.GetSquare();
    if (cosine < 0 || u.GetVectorProductWith(v) * (m_Distance > k_NullUnit ? 1 : -1) >= k_NullArea) return false;
    before.m_Crossing = corner + (u + v) * (1 / (1 + cosine));
    return true;
}

// Whether all points lie between the far ends of two sides, or so near to one of these ends that its joint covers them.
// Farther out, the lines of the sides don't tell what is covered.
bool Offsetter::AreBetween(const Side& before, const Side& after, std::initializer_list<Point> points) const {
    const auto isSafe = [&](Point end, Vector inwards, Point p) {
        return Vector(end, p).GetScalarProductWith(inwards) >= k_NullArea ||
               (CoversDisc() && end.GetDistanceSquareTo(p) <= m_Distance.GetSquare());
    };
    return std::ranges::all_of(points, [&](Point p) {
        return isSafe(before.m_Source->GetStart(), before.GetDirection(), p) &&
               isSafe(after.m_Source->GetEnd(), -after.GetDirection(), p);
    });
}

void Offsetter::Connect(Side& before, Side& after) {
    if (CloseGap(before, after)) return;
    const Point corner = before.m_Corner, from = before.m_Arc.GetEnd(), to = after.m_Arc.GetStart();
    const Area turn = (from - corner).GetVectorProductWith(to - corner) * (m_Distance > k_NullUnit ? 1 : -1);
    // Where an outline leads straight back, rounding decides which way it turns. A joint is right either way, except
    // for a miter: at a notch it would run on through the polygon.
    const double cuspAngle = m_Joint == k_MiterJoint ? k_CuspAngle : k_FoldAngle;
    const bool isCusp =
        !(from - corner).IsSameDirectionAs(to - corner) && turn.GetAbs() < m_Distance.GetSquare() * cuspAngle;
    if (isCusp ? m_Joint != k_MiterJoint || !IsNotch(*before.m_Source, *after.m_Source) : turn > k_NullArea)
        return AddJoint(before, after);
    if (Trim(before, after)) return;
    // The whole disc round a corner is always right, and needed if this is a tip after all.
    if (CoversDisc() && MayBeTip(before, after))
        m_Bridges.emplace_back(from, from, -2 * m_Distance, (corner - from).GetAzimuth());
    AddWayBack(from, corner, to);
}

// Whether joints keep the distance from their corner. Miters do unless they are cut off nearer to it.
bool Offsetter::CoversDisc() const {
    return m_Joint == k_RoundJoint ||
           (m_Joint == k_MiterJoint && (m_Limit < 0 || m_Distance.GetAbs() <= Unit(m_Limit)));
}

// Whether a corner that closes may be a tip after all, because the outline crosses itself close by. That happens at a
// cusp, and where the outline makes a small loop with a short edge. In such a loop it turns back by more than a right
// angle at one end of the short edge.
bool Offsetter::MayBeTip(const Side& before, const Side& after) const {
    const Point corner = before.m_Corner;
    const Vector halfway = (before.m_Arc.GetEnd() - corner) + (after.m_Arc.GetStart() - corner);  // null at a cusp
    const auto getSquare = [](const Arc& edge) {
        return edge.GetStart().GetDistanceSquareTo(edge.GetEnd()) + edge.GetHeight().GetSquare();
    };
    const bool isShort = std::min(getSquare(*before.m_Source), getSquare(*after.m_Source)) < m_Distance.GetSquare();
    constexpr double k_RightAngle = 1.99;  // not quite 2, so that outlines made of steps get no disc at each corner
    return halfway.GetLengthSquare() < m_Distance.GetSquare() * (isShort ? k_RightAngle : k_CuspAngle * k_CuspAngle);
}

// Whether two edges that meet in a cusp move towards each other. The cusp itself doesn't tell, so this looks where they
// have parted.
bool Offsetter::IsNotch(const Arc& before, const Arc& after) const {
    const Unit length = std::min(before.GetLength(), after.GetLength()) * 0.25;
    const Vector back = before.GetPointAtRelativeAngle(1 - length / before.GetLength()) - before.GetEnd();
    const Vector on = after.GetPointAtRelativeAngle(length / after.GetLength()) - after.GetStart();
    const Unit apart = std::min(m_Accuracy, length * k_FoldAngle);
    return back.GetVectorProductWith(on) * (m_Distance > k_NullUnit ? 1 : -1) > length * apart;
}

// Makes two sides meet whose ends differ by no more than rounding, as they do where the outline runs on smoothly.
// Returns whether the sides meet.
bool Offsetter::CloseGap(Side& before, Side& after) const {
    const Point from = before.m_Arc.GetEnd(), to = after.m_Arc.GetStart();
    if (from == to) return true;
    if (from.GetDistanceSquareTo(to) > m_Accuracy.GetSquare()) return false;
    // When an arc is higher than its chord is long, its middle moves farther than the end that moves it.
    const auto isSteady = [](const Arc& arc) {
        return arc.GetHeight().GetAbs() <= arc.GetStart().GetDistance(arc.GetEnd());
    };
    if (isSteady(after.m_Arc))
        after.m_Arc = Arc(from, after.m_Arc.GetEnd(), after.m_Arc.GetHeight());
    else if (isSteady(before.m_Arc))
        before.m_Arc = Arc(before.m_Arc.GetStart(), to, before.m_Arc.GetHeight());
    return before.m_Arc.GetEnd() == after.m_Arc.GetStart();
}

void Offsetter::AddJoint(Side& before, Side& after) {
    const Point corner = before.m_Corner, from = before.m_Arc.GetEnd(), to = after.m_Arc.GetStart();
    if (m_Joint == k_RoundJoint) {
        const CwCcw direction = m_Distance > k_NullUnit ? k_CCW : k_CW;
        m_Bridges.emplace_back(from, to, GetPieceHeight_G(from, to, direction, corner, m_Distance.GetAbs()));
        return;
    }
    if (m_Joint == k_ChamferJoint && !(before.IsStraight() && after.IsStraight()))
        return m_Bridges.push_back({from, to});
    // The other joints need only the directions of the sides. A curved side takes them from its source: when hardly any
    // radius is left, rounding of the ends may have turned the moved arc.
    const Arc first = before.IsStraight() ? before.m_Arc : Arc(from - before.m_Source->GetEndTangent(), from);
    const Arc second = after.IsStraight() ? after.m_Arc : Arc(to, to + after.m_Source->GetStartTangent());
    std::vector<Arc> joint = BuildOffsetJoint_G(first, second, m_Joint, m_Distance, m_Limit, m_Accuracy);
    // At a tip so sharp that the tangents meet nowhere, a straight cut would touch the corner. A square end doesn't.
    if (joint.size() == 1 && CoversDisc()) {
        const Unit toEnd = m_Distance.GetAbs() + ((from - corner) + (to - corner)).GetLength();
        joint = BuildOffsetJoint_G(first, second, m_Joint, m_Distance, toEnd.ToDouble(), m_Accuracy);
    }
    if (joint.empty()) joint = {Arc(from, to)};
    before.m_Arc = before.m_Arc.GetWithEnds(before.m_Arc.GetStart(), joint.front().GetStart());
    after.m_Arc = after.m_Arc.GetWithEnds(joint.back().GetEnd(), after.m_Arc.GetEnd());
    m_Bridges.insert(m_Bridges.end(), joint.begin(), joint.end());
}

// Cuts two sides at a notch where they cross, which spares the graph a loop for each corner of a finely divided curve.
// With round joints nothing need be left of a side. Other joints depend on the sides that they connect, so with them at
// most half of each side is cut off.
bool Offsetter::Trim(Side& before, Side& after) const {
    if (!before.m_EndsInNotch) return false;
    const Point crossing = before.m_Crossing;
    const Vector way = before.GetDirection(), nextWay = after.GetDirection();
    if (m_Joint == k_RoundJoint) {
        const Vector left(before.m_Arc.GetStart(), crossing), nextLeft(crossing, after.m_Arc.GetEnd());
        if (left.GetScalarProductWith(way) < k_NullArea || nextLeft.GetScalarProductWith(nextWay) < k_NullArea)
            return false;
    } else {
        const Area cut = std::max(crossing.GetDistanceSquareTo(before.m_Arc.GetEnd()),
                                  crossing.GetDistanceSquareTo(after.m_Arc.GetStart()));
        if (4 * cut > std::min(way.GetLengthSquare(), nextWay.GetLengthSquare())) return false;
    }
    before.m_Arc = Arc(before.m_Arc.GetStart(), crossing);
    after.m_Arc = Arc(crossing, after.m_Arc.GetEnd());
    return true;
}

// Bridges a corner that closes. The way over the corner itself is always right. With round joints only the first bridge
// takes it, and the others go straight, which crosses far less. A straight bridge leaves out a triangle, but something
// else covers that unless all bridges of a loop are straight. Even the first bridge goes straight across a narrow gap:
// the ways to the corner and back would run so close to each other that they might leave a hairline.
void Offsetter::AddWayBack(Point from, Point corner, Point to) {
    constexpr double k_Gap = 64;  // accuracies
    if (m_Joint == k_RoundJoint && (from.IsEqualTo(to, m_Accuracy * k_Gap) || std::exchange(m_HasWayOverCorner, true)))
        m_Bridges.emplace_back(from, to);
    else
        m_Bridges.insert(m_Bridges.end(), {Arc(from, corner), Arc(corner, to)});
}

std::vector<Arc> Offsetter::Collect() const {
    std::vector<Arc> curve;
    curve.reserve(m_Sides.size() + m_Bridges.size());
    size_t bridge = 0;
    for (const Side& side : m_Sides) {
        const Arc& arc = side.m_Arc;
        if (side.m_IsSpent) {
            const Point center = side.m_Source->GetCenter();
            curve.insert(curve.end(), {Arc(arc.GetStart(), center), Arc(center, arc.GetEnd())});
        } else {
            curve.push_back(arc);
        }
        for (; bridge < side.m_Bridges; ++bridge) curve.push_back(m_Bridges[bridge]);
    }
    return curve;
}

// An offset may move an edge by many times its length, which multiplies the rounding of its ends. With an accuracy
// below a thousand epsilons that may leave a speck where the sides of an earlier offset meet, and the next offset would
// blow the speck up. The accuracy is at most half the distance, though. Otherwise, where two corners touch, the sides
// that move apart there would still count as one point.
Unit GetWorkingAccuracy_F(const Box& box, Unit by, Unit accuracy) {
    const Unit epsilon = box.GetExpanded(by.GetAbs()).GetEpsilon();
    return std::max(std::min(std::max(accuracy, epsilon * 1000), by.GetAbs() * 0.5), epsilon);
}

// Whether a distance is lost in the rounding of the coordinates, so that the shape stays as it is.
bool IsLost_F(const Box& box, Unit by) { return by.GetAbs() <= 4 * box.GetEpsilon(); }

// Whether a polygon's box is too narrow for a disc of this radius.
bool IsTooNarrow_F(const Polygon& polygon, Unit radius) {
    return polygon.empty() || 2 * radius >= polygon.GetBBox().GetMinSize();
}

// The outline moves outwards by `distance` and the holes inwards, all in one graph.
Result GetOffset_F(const PolygonWithHoles& polygon, Unit distance, Unit accuracy, JointType joint, double limit) {
    accuracy = GetWorkingAccuracy_F(polygon.GetBBox(), distance, accuracy);
    std::vector<Boundary> curves;
    curves.reserve(size_t(polygon.GetNumHoles()) + 1);
    curves.push_back({Offsetter(distance, accuracy, joint, limit).GetCurve(polygon.GetPolygon())});
    Offsetter inwards(-distance, accuracy, joint, limit);
    for (const Polygon& hole : polygon.GetHoles().GetMembers())
        if (!IsTooNarrow_F(hole, distance))
            curves.push_back({inwards.GetCurve(hole), Boundary::k_First, Boundary::k_Hole});
    return PolyArcIntersectionGraph(std::move(curves), accuracy).GetResult(k_Unite);
}

}  // namespace

// Polygons

// The region that a closed chain runs round counter-clockwise.
static Result GetCovered_F(PolyArcIntersectionGraph2& graph, Unit accuracy, bool largestOnly, bool withoutHoles) {
    Result result;
    graph.GetResult(result);
    if (largestOnly && result.size() > 1) {
        const auto getArea = [](const PolygonWithHoles& member) { return member.GetPolygon().GetArea(); };
        result = Result(*std::ranges::max_element(result.GetMembers(), {}, getArea));
    }
    if (!withoutHoles || result.GetNumHoles() == 0) return result;
    std::vector<Polygon> outlines;
    for (const PolygonWithHoles& member : result.GetMembers()) outlines.push_back(member.GetPolygon());
    return Result::UniteMembers(outlines, accuracy);  // what lay in a hole lies in its outline now
}

Result Polygon::RemoveSelfIntersections(Unit accuracy, bool largest_only, bool without_holes, bool* changed) const {
    PolyArcIntersectionGraph2 graph(m_PolyArc, accuracy);
    const bool stays = empty() || graph.IsPlain();
    if (changed) *changed = !stays;
    return stays ? Result(*this) : GetCovered_F(graph, accuracy, largest_only, without_holes);
}

PolygonWithHoles Polygon::GetExpanded(Unit by, Unit accuracy, bool remove_self_intersections, bool without_holes,
                                      JointType joint, double limit) const {
    Assert(by >= k_NullUnit && accuracy >= k_NullUnit, "by >= 0 && accuracy >= 0");
    if (empty() || IsLost_F(GetBBox(), by)) return PolygonWithHoles(*this);
    accuracy = GetWorkingAccuracy_F(GetBBox(), by, accuracy);
    if (std::vector<Arc> edges;
        !remove_self_intersections && ExpandPolyArcEdges_G(m_PolyArc, by, accuracy, joint, limit, edges))
        return PolygonWithHoles(Polygon(std::move(edges)));
    PolyArcIntersectionGraph2 graph(Offsetter(by, accuracy, joint, limit).GetCurve(*this), accuracy);
    const Result grown = GetCovered_F(graph, accuracy, /*largestOnly=*/true, without_holes);
    return grown.empty() ? PolygonWithHoles(*this) : grown.GetMembers().front();
}

Result Polygon::GetShrunk(Unit by, Unit accuracy, bool remove_self_intersections, JointType joint, double limit) const {
    Assert(by >= k_NullUnit && accuracy >= k_NullUnit, "by >= 0 && accuracy >= 0");
    if (empty() || IsLost_F(GetBBox(), by)) return Result(*this);
    accuracy = GetWorkingAccuracy_F(GetBBox(), by, accuracy);
    if (remove_self_intersections) {
        if (IsTooNarrow_F(*this, by)) return {};
        PolyArcIntersectionGraph2 graph(Offsetter(-by, accuracy, joint, limit).GetCurve(*this), accuracy);
        return GetCovered_F(graph, accuracy, /*largestOnly=*/false, /*withoutHoles=*/true);
    }
    std::vector<Arc> edges;
    if (by > GetBBox().GetExpanded(accuracy).GetMaxDimension() ||
        !ExpandPolyArcEdges_G(m_PolyArc, -by, accuracy, joint, limit, edges))
        return {};
    return Result(Polygon(std::move(edges), /*make_ccw=*/true));
}

// Polygons with holes

Result PolygonWithHoles::GetExpanded(Unit by, Unit accuracy, JointType joint, double limit) const {
    AssertWithHoles(by >= k_NullUnit && accuracy >= k_NullUnit, "by >= 0 && accuracy >= 0");
    return empty() || IsLost_F(GetBBox(), by) ? Result(*this) : GetOffset_F(*this, by, accuracy, joint, limit);
}

Result PolygonWithHoles::GetShrunk(Unit by, Unit accuracy, JointType joint, double limit) const {
    AssertWithHoles(by >= k_NullUnit && accuracy >= k_NullUnit, "by >= 0 && accuracy >= 0");
    if (IsLost_F(GetBBox(), by)) return Result(*this);
    return IsTooNarrow_F(m_Polygon, by) ? Result() : GetOffset_F(*this, -by, accuracy, joint, limit);
}

Result PolygonWithHoles::RemoveSelfIntersections(Unit accuracy) const {
    AssertWithHoles(accuracy >= k_NullUnit, "accuracy >= 0");
    const auto clean = [&](const Polygon& polygon) {
        return polygon.RemoveSelfIntersections(accuracy, /*largest_only=*/false, /*without_holes=*/false);
    };
    const Result outlines = clean(m_Polygon);
    if (!HasHoles()) return outlines;
    std::vector<PolygonWithHoles> holes;
    for (const Polygon& hole : m_Holes.GetMembers())
        std::ranges::copy(clean(hole).GetMembers(), std::back_inserter(holes));
    return PolyArcIntersectionGraph(outlines, Result(std::move(holes)), accuracy).GetResult(k_Subtract);
}

}  // namespace geom
