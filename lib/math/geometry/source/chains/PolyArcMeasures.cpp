#include <algorithm>

#include "math/geometry/Box.h"
#include "math/geometry/PolyArc.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/PolyArc"};

Unit PolyArc::GetLength() const {
    Unit length = 0;
    for (const Arc& edge : GetEdges()) length += edge.GetLength();
    return length;
}

static bool IsCurved_F(const Arc& edge) { return edge.GetHeight() != k_NullUnit; }

int PolyArc::GetNumArcEdges() const { return static_cast<int>(std::ranges::count_if(GetEdges(), IsCurved_F)); }

bool PolyArc::HasArcEdges() const { return std::ranges::any_of(GetEdges(), IsCurved_F); }

Area PolyArc::GetSignedArea() const {
    Assert(m_OpenClosed == k_Closed, "GetOpenClosed() == k_Closed");
    Assert(!empty(), "!empty()");
    return GetSignedArea_G(GetEdges());
}

CwCcw PolyArc::GetSense() const {
    const Area area = GetSignedArea();
    return area > k_NullArea ? k_CCW : area < k_NullArea ? k_CW : k_NoTurn;
}

// Calls visit(edge) for the edges near a point, and returns the winding number of the chain round it. Other edges
// change this number only when they lie to the right of the point and pass its level, upwards or downwards. For a whole
// run of such edges it is enough to look at the two ends of the run.
template <class F>
static int WalkRay_F(const PolyArc& chain, Point p, Unit accuracy, F visit) {
    const std::span<const Arc> edges = chain.GetEdges();
    int winding = 0;
    const auto addNear = [&](size_t i) {
        winding += edges[i].GetWinding(p);
        visit(edges[i]);
    };
    const auto addRun = [&](size_t first, size_t last) {
        winding += (edges[first].GetStart().m_Y <= p.m_Y) - (edges[last].GetEnd().m_Y <= p.m_Y);
    };
    chain.GetStore()->ForEachToRight(Box(p, p).GetExpanded(accuracy), addNear, addRun);
    return winding;
}

int PolyArc::GetWinding(Point p) const {
    return GetBBox().IntersectsWith(p) ? WalkRay_F(*this, p, 0, [](const Arc&) {}) : 0;
}

bool PolyArc::Encloses(Point p, Unit accuracy) const {
    if (!GetBBox().IntersectsWith(p, accuracy)) return false;
    bool isNear = false;
    const auto look = [&](const Arc& edge) { isNear = isNear || edge.IntersectsWith(p, accuracy); };
    return WalkRay_F(*this, p, accuracy, look) != 0 || isNear;
}

SuccessValue_T<int> PolyArc::GetQuadrants(const Point& p, Unit accuracy) const {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    if (!Assert(!empty(), "!empty()")) return {true, 0};
    // Only edges that reach the horizontal or the vertical line through the point can add quarter turns.
    const Box level = Line(p, Vector(1, 0), k_AlongLine).GetBBox().GetExpanded(accuracy);
    const Box upright = Line(p, Vector(0, 1), k_AlongLine).GetBBox().GetExpanded(accuracy);
    SuccessValue_T<int> sum{true, 0};
    const auto add = [&](size_t i) {
        const auto [isClear, turns] = GetEdges()[i].GetQuadrants(p, accuracy);
        sum = {sum.m_Success && isClear, sum.m_Value + turns};
    };
    GetStore()->ForEachMeeting(level, add);
    GetStore()->ForEachMeeting(upright, [&](size_t i) {
        if (!GetEdges()[i].GetQuickBBox().IntersectsWith(level)) add(i);
    });
    return sum.m_Success ? sum : SuccessValue_T<int>();
}

bool PolyArc::IsPoint(Unit accuracy, Point* center) const { return GetBBox().IsPoint(accuracy, center); }

bool PolyArc::IsCircumference(Unit accuracy, Circumference* circle) const {
    if (empty()) return false;
    const Arc& first = GetEdges().front();
    if (GetNumEdges() == 1) return first.IsCircumference(circle);
    if (first.GetHeight() == k_NullUnit || !GetLastVertex().IsEqualTo(GetFirstVertex(), accuracy)) return false;
    const Circumference whole = first.GetCircumference();
    const auto isOnIt = [&](const Arc& edge) {
        if (edge.GetCwCcw() != first.GetCwCcw()) return false;
        const auto [center, radius] = edge.GetCircumference();
        return center.IsEqualTo(whole.m_Center, accuracy) && (radius - whole.m_Radius).GetAbs() <= accuracy;
    };
    if (!std::ranges::all_of(GetEdges(), isOnIt)) return false;
    if (circle) *circle = whole;
    return true;
}

// Nearest

PolyArc::Iterator PolyArc::GetNearestEdge(const Point& p) const {
    return empty() ? end() : Iterator(this, GetStore()->FindNearest(p));
}

Point PolyArc::GetNearestPoint(const Point& p) const {
    Assert(!empty(), "!empty()");
    return GetDistanceSegment(p, DistanceSegment()).m_Segment.GetStart();
}

// Meetings

std::vector<PolyArcIntersection> PolyArc::GetIntersectionsWith(const PolyArc& other, Unit accuracy) const {
    std::vector<PolyArcIntersection> pieces;
    if (empty() || other.empty()) return pieces;
    GetStore()->ForEachNear(other.GetBBox().GetExpanded(accuracy), [&](size_t i) {
        const Arc& edge = GetEdges()[i];
        other.GetStore()->ForEachNear(edge.GetQuickBBox().GetExpanded(accuracy), [&](size_t j) {
            const Arc& near = other.GetEdges()[j];
            for (const Arc& piece : near.GetIntersectionsWith(edge, accuracy).GetArcs())
                pieces.push_back({piece, edge.IsSameDirectionAs(near), Iterator(this, i), Iterator(&other, j)});
            return true;
        });
        return true;
    });
    return pieces;
}

// Calls visit(piece) for each place where an edge and a later one meet. The joint of two neighbours, where one ends and
// the next starts, doesn't count.
template <class F>
static void ForEachMeeting_F(std::span<const Arc> edges, OpenClosed openClosed, size_t i, size_t later, Unit accuracy,
                             F visit) {
    const Arc &one = edges[i], &other = edges[later];
    const bool follows = later == i + 1, precedes = openClosed == k_Closed && i == 0 && later == edges.size() - 1;
    // Most pairs are straight neighbours that turn by less than a right angle, and so leave each other at once.
    if (follows && !IsCurved_F(one) && !IsCurved_F(other) && one.GetEnd() == other.GetStart() &&
        (one.GetEnd() - one.GetStart()).IsSameDirectionAs(other.GetEnd() - other.GetStart()))
        return;
    const auto isJoint = [&](const Arc& piece, const Arc& before, const Arc& after) {
        return piece.IsPoint(0) && !(one.IsFullCircle() && other.IsFullCircle()) &&
               piece.GetStart().IsEqualTo(before.GetEnd(), accuracy) &&
               piece.GetStart().IsEqualTo(after.GetStart(), accuracy);
    };
    const auto [first, second] = other.GetIntersectionsWith(one, accuracy);
    for (const auto& [isThere, piece] : {first, second})
        if (isThere && !(follows && isJoint(piece, one, other)) && !(precedes && isJoint(piece, other, one)))
            visit(piece);
}

// Calls visit(index, later index) for pairs of edges that may come within the accuracy of each other, in no particular
// order and as long as it returns true.
template <class F>
static void ForEachNearPair_F(std::span<const Arc> edges, Unit accuracy, F visit) {
    const BoxTree tree(edges.size(), [edges](size_t i) {
        return IsCurved_F(edges[i]) ? edges[i].GetQuickBBox() : Box(edges[i].GetStart(), edges[i].GetEnd());
    });
    tree.ForEachPair(accuracy, [&](size_t i, size_t j) { return visit(std::min(i, j), std::max(i, j)); });
}

std::vector<PolyArcIntersection> PolyArc::GetSelfIntersections(Unit accuracy) const {
    const std::span<const Arc> edges = GetEdges();
    std::vector<PolyArcIntersection> meetings;
    ForEachNearPair_F(edges, accuracy, [&](size_t i, size_t later) {
        ForEachMeeting_F(edges, m_OpenClosed, i, later, accuracy, [&](const Arc& piece) {
            meetings.push_back(
                {piece, edges[i].IsSameDirectionAs(edges[later]), Iterator(this, i), Iterator(this, later)});
        });
        return true;
    });
    std::ranges::stable_sort(meetings, {}, [](const PolyArcIntersection& m) {
        return std::pair(m.first.GetPosition(), m.second.GetPosition());
    });
    return meetings;
}

bool PolyArc::IsSelfIntersecting(Unit accuracy) const {
    // An edge without length would separate its neighbours, and their joint would count as a meeting.
    const auto isPoint = [accuracy](const Arc& edge) {
        return edge.GetStart().IsEqualTo(edge.GetEnd(), accuracy) && edge.IsPoint(accuracy);
    };
    std::span<const Arc> edges = GetEdges();
    std::vector<Arc> others;
    if (std::ranges::any_of(edges, isPoint)) {
        std::ranges::remove_copy_if(edges, std::back_inserter(others), isPoint);
        edges = others;
    }
    if (edges.size() < 2 || (edges.size() == 2 && edges[0] == edges[1].GetReversed())) return false;
    bool isMet = false;
    ForEachNearPair_F(edges, accuracy, [&](size_t i, size_t later) {
        // An open chain is treated as closed, since it may end where it starts.
        ForEachMeeting_F(edges, k_Closed, i, later, accuracy, [&](const Arc&) { isMet = true; });
        return !isMet;
    });
    return isMet;
}

// Points along the chain

template <class F>
static std::vector<Point> CollectPoints_F(const PolyArc& chain, bool closed, int maxCount, F appendPoints) {
    Assert(!chain.empty(), "!empty()");
    if (maxCount < 0) throw k_BudgetExceeded;
    std::vector<Point> points;
    points.reserve(chain.GetEdges().size() + 1);
    for (const Arc& edge : chain.GetEdges()) {
        const int left = maxCount - static_cast<int>(points.size());
        if (edge.GetHeight() == k_NullUnit)
            points.push_back(edge.GetStart());
        else if (left > 0)
            appendPoints(edge, left, points);
        else
            throw k_BudgetExceeded;
    }
    if (closed && !points.empty() && points.back() != chain.GetLastVertex()) points.push_back(chain.GetLastVertex());
    return points;
}

std::vector<Point> PolyArc::GetApproximationPoints(Angle maxStep, bool closed, int maxCount) const {
    Assert(maxStep > k_Degree_0 && maxStep <= k_Degree_360, "angle_step > k_Degree_0 && angle_step <= k_Degree_360");
    return CollectPoints_F(*this, closed, maxCount, [maxStep](const Arc& edge, int left, std::vector<Point>& points) {
        edge.GetApproximationPoints(maxStep, false, left, points);
    });
}

std::vector<Point> PolyArc::GetApproximationPointsByError(Unit error, bool closed, int maxCount) const {
    return CollectPoints_F(*this, closed, maxCount, [error](const Arc& edge, int left, std::vector<Point>& points) {
        edge.GetApproximationPointsByError(error, false, left, points);
    });
}

}  // namespace geom
