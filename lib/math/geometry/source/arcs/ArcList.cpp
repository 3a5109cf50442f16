/*
 * Builds, checks, measures and clips lists of arcs, in which straight segments and single points
 * are arcs too. Functions that build chains add arcs through one function that ties each start to
 * the end before it, so joints can be compared exactly. Clipping runs in stages: the crossings
 * with a border become cut points, these are sorted along the arc, and the middle of each stretch
 * between them decides whether it is kept. Nothing is stored between calls; results are returned
 * or appended to the caller's vector.
 */
#include "math/geometry/ArcList.h"

#include <algorithm>

#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/Segment.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

// Joints must match exactly, without an accuracy. A single arc passes as closed only if it ends
// where it starts.
bool IsPolyArcSequence_G(const std::vector<Arc>& arcs, OpenClosed openClosed) {
    for (size_t i = 1; i < arcs.size(); ++i)
        if (arcs[i - 1].GetEnd() != arcs[i].GetStart()) return false;
    return arcs.empty() || openClosed == k_Open || arcs.back().GetEnd() == arcs.front().GetStart();
}

// The order counts: the same closed outline, started at another arc, is not equal.
bool AreArcVectorsEqual_G(const std::vector<Arc>& a, const std::vector<Arc>& b, Unit accuracy) {
    return std::ranges::equal(a, b, [=](const Arc& one, const Arc& other) { return one.IsEqualTo(other, accuracy); });
}

// The new arc gets the last end as its start, so a gap is absorbed by bending or stretching that
// arc and not left as a break.
void PushBackToArcSequence_G(std::vector<Arc>& to, const Arc& arc) {
    // Every call checks one joint, so all joints of the sequence get checked.
    const bool isSequence = to.size() < 2 || to.end()[-2].GetEnd() == to.back().GetStart();
    Assert(isSequence, "IsPolyArcSequence_G (to, k_Open)");
    // A point elsewhere must go before its start is moved, or it would turn into a real arc that
    // leads there.
    if (arc.IsPoint(0)) return;
    const Arc next = to.empty() ? arc : arc.GetWithEnds(to.back().GetEnd(), arc.GetEnd());
    // Moving the start may shrink a tiny arc to a point. The sequence then keeps its old end, from
    // which the next arc will start.
    if (!next.IsPoint(0)) to.push_back(next);
}

// The two vectors must not be the same one, since `to` may reallocate while `arcs` is read.
void AppendToArcSequence_G(std::vector<Arc>& to, const std::vector<Arc>& arcs) {
    for (const Arc& arc : arcs) PushBackToArcSequence_G(to, arc);
}

void AppendPiece_G(std::vector<Arc>& to, const Arc& arc, Point start, Point end) {
    const Arc piece = arc.GetPiece(start, end);
    if (piece == arc || !piece.HasShortChord()) return to.push_back(piece);
    // On a full circle the end is also the start, so its position could be taken for 0. For a
    // piece from 0.5 to the end, the middle must be 0.75; with 0 it would be 0.25, outside the
    // piece.
    const double last = end == arc.GetEnd() ? 1 : arc.GetPosition(end);
    const Point middle = arc.GetPointAtRelativeAngle((arc.GetPosition(start) + last) / 2);
    to.insert(to.end(), {arc.GetPiece(start, middle), arc.GetPiece(middle, end)});
}

// A ring at the back has one point for both ends, so it moves as a whole, and the arc before it
// must then reach the new end too. The first arc that is no ring keeps its start and takes up the
// change.
void MoveSequenceEnd_G(std::vector<Arc>& arcs, Point end) {
    auto arc = arcs.rbegin();
    for (; arc != arcs.rend() && arc->IsFullCircle(); ++arc) *arc = arc->GetWithEnds(end, end);
    if (arc != arcs.rend()) *arc = arc->GetWithEnds(arc->GetStart(), end);
}

// Adds up triangles from the first start to each chord, plus the slice between chord and arc. A
// square of side 2 gives 0 + 2 + 2 + 0 = 4, and the reverse direction -4. An open list counts as
// closed by a straight line.
Area GetSignedArea_G(std::span<const Arc> arcs) {
    Area area = 0;
    for (const Arc& arc : arcs) {
        const Point first = arcs.front().GetStart();
        const Area triangle = (arc.GetStart() - first).GetVectorProductWith(arc.GetEnd() - first) * 0.5;
        area += arc.GetHeight() == k_NullUnit ? triangle : arc.GetSliceArea() + triangle;
    }
    return area;
}

std::vector<Arc> GetReversedArcs_G(const std::vector<Arc>& arcs) {
    std::vector<Arc> reversed(arcs.size());
    std::transform(arcs.rbegin(), arcs.rend(), reversed.begin(), [](const Arc& arc) { return arc.GetReversed(); });
    return reversed;
}

std::vector<Arc> PointsToArcs_G(const std::vector<Point>& points) {
    std::vector<Arc> arcs;
    arcs.reserve(points.size());
    for (const Point& p : points) arcs.emplace_back(p, p);
    return arcs;
}

std::vector<Arc> SegmentsToArcs_G(const std::vector<Segment>& segments) {
    std::vector<Arc> arcs;
    arcs.reserve(segments.size());
    for (const Segment& s : segments) arcs.emplace_back(s.GetStart(), s.GetEnd());
    return arcs;
}

std::vector<Arc> RemovePointArcs_G(const std::vector<Arc>& arcs, bool* removed) {
    std::vector<Arc> kept = arcs;
    const size_t count = std::erase_if(kept, [](const Arc& arc) { return arc.IsPoint(0); });
    if (removed) *removed = count > 0;
    return kept;
}

// A joint between two arcs appears twice: A to B and B to C give A, B, B, C. Only an arc that ends
// where it starts gives a single point.
std::vector<Point> GetArcVertices_G(const std::vector<Arc>& arcs) {
    std::vector<Point> points;
    points.reserve(2 * arcs.size());
    for (const Arc& arc : arcs) {
        points.push_back(arc.GetStart());
        if (arc.GetEnd() != arc.GetStart()) points.push_back(arc.GetEnd());
    }
    return points;
}

// Sorting brings equal points together, as `std::unique` removes only neighbours. The order along
// the arcs is lost.
std::vector<Point> GetArcEndPoints_G(const std::vector<Arc>& arcs) {
    std::vector<Point> points = GetArcVertices_G(arcs);
    std::sort(points.begin(), points.end());
    points.erase(std::unique(points.begin(), points.end()), points.end());
    return points;
}

// Without `unique`, each arc gives exactly two points, even a ring, so points 2i and 2i + 1 belong
// to arc i.
std::vector<Point> CollectArcEndPoints_G(const std::vector<Arc>& arcs, bool unique) {
    if (unique) return GetArcEndPoints_G(arcs);
    std::vector<Point> points;
    points.reserve(2 * arcs.size());
    for (const Arc& arc : arcs) points.insert(points.end(), {arc.GetStart(), arc.GetEnd()});
    return points;
}

Box GetArcsBBox_G(std::span<const Arc> arcs) {
    Box box;
    for (const Arc& arc : arcs) box = box | arc.GetBBox();
    return box;
}

Box GetPointsBBox_G(const std::vector<Point>& points) {
    Box box;
    for (const Point& p : points) box = box | p;
    return box;
}

void SortPointsAlongArc_G(std::vector<Point>& points, const Arc& arc) {
    std::vector<std::pair<double, Point>> placed;
    placed.reserve(points.size());
    for (const Point& p : points) placed.emplace_back(arc.GetPosition(p), p);
    std::sort(placed.begin(), placed.end());
    std::transform(placed.begin(), placed.end(), points.begin(), [](const auto& place) { return place.second; });
}

bool ArcsIntersectWithPoint_G(const std::vector<Arc>& arcs, const Point& p, Unit accuracy) {
    return std::ranges::any_of(arcs, [&](const Arc& arc) { return arc.IntersectsWith(p, accuracy); });
}

// Fails rather than guess when an end of one lies on the other, or when they touch or overlap. A
// crossing at a joint, for instance, could count for both neighbouring arcs.
SuccessValue_T<int> CountSegmentCrossings_G(const Segment& s, const std::vector<Arc>& arcs, Unit accuracy) {
    int count = 0;
    for (const Arc& arc : arcs) {
        const SegmentIntersections common = arc.GetIntersectionsWith(s, accuracy);
        if (!common.first.m_Success) continue;
        const auto isOn = [accuracy](const auto& shape, Point start, Point end) {
            return shape.IntersectsWith(start, accuracy) || shape.IntersectsWith(end, accuracy);
        };
        if (isOn(arc, s.GetStart(), s.GetEnd()) || isOn(s, arc.GetStart(), arc.GetEnd())) return {};
        // Where they meet only once, they cross unless the segment is tangent. So the line through the segment parts
        // the ends of the arc, or the circle of the arc parts the ends of the segment.
        const auto isInCircle = [&](Point p) {
            // A straight arc has no circle, so there only the test with the line decides.
            return !arc.IsSegment(0) && arc.GetCircumference().GetCircle().IntersectsWith(p, 0);
        };
        const bool isCrossed = common.second.m_Success || (common.first.m_Value.IsPoint(accuracy) &&
                                                           (Line(s).IntersectsWith(arc.GetStartEndSegment(), 0) ||
                                                            isInCircle(s.GetStart()) != isInCircle(s.GetEnd())));
        if (!isCrossed) return {};
        count += common.second.m_Success ? 2 : 1;
    }
    return {true, count};
}

bool IsPointInsideArcs_G(const std::vector<Arc>& arcs, const Point& p, Unit accuracy) {
    Assert(!ArcsIntersectWithPoint_G(arcs, p, accuracy), "!IntersectStlAndObject_T (arcs, p, accuracy)");
    int winding = 0;
    for (const Arc& arc : arcs) winding += arc.GetWinding(p);
    // Even-odd rule: a point with winding 2 is outside. The sum may be negative, and -1 % 2 is -1,
    // so the test is against 0 and not 1.
    return winding % 2 != 0;
}

// Tells whether b lies wholly on a, not the reverse.
bool IsArcOnArc_G(const Arc& a, const Arc& b, Unit accuracy) {
    if (a.IsSegment(accuracy) && !b.IsSegment(accuracy)) return false;
    if (!a.IntersectsWith(b.GetStart(), accuracy)) return false;
    if (b.IsPoint(accuracy)) return true;
    if (!a.IntersectsWith(b.GetEnd(), accuracy)) return false;
    if (a.IsSegment(accuracy)) return true;
    if (!a.IntersectsWith(b.GetMidPoint(), accuracy)) return false;
    // The ends and the middle of b may lie on a while b runs across the gap between the ends of a.
    const Point gap = a.GetComplement().GetMidPoint();
    // If a runs from 0 to 300 degrees and b from 200 through 360 to 190, the ends and the middle
    // of b (at 15) lie on a, but b covers 330, the middle of the gap. If that lies on a itself,
    // there is no real gap.
    return a.IntersectsWith(gap, accuracy) || !b.IntersectsWith(gap, accuracy);
}

// Appends a stretch of an arc, in halves when so little of the whole circle is missing that the ends no longer tell
// where the circle lies.
static void AppendStretch_F(std::vector<Arc>& to, const Arc& arc, const Arc& stretch) {
    constexpr double k_LeastChord = 0.01;  // as a share of the height
    const Point start = stretch.GetStart(), end = stretch.GetEnd();
    // A nearly full circle of radius 10 is about 20 high, so it is halved when its ends are less
    // than 0.2 apart.
    if (stretch == arc || start == end || start.GetDistance(end) >= stretch.GetHeight().GetAbs() * k_LeastChord)
        return to.push_back(stretch);
    const Point opposite = arc.GetCenter() + (arc.GetCenter() - start);
    to.insert(to.end(), {arc.GetPiece(start, opposite), arc.GetPiece(opposite, end)});
}

// The points must include every place where the arc crosses the region's border, since only the
// middle of each stretch is tested. The pieces come in the order of the arc, and a mere touch
// gives a point.
std::vector<Arc> ClipArc_G(Shape region, const Arc& arc, const std::vector<Point>& points, Unit accuracy) {
    const auto isInside = [&](const Point& p) { return IntersectsWith_G(region, p, accuracy); };
    const bool hasStart = isInside(arc.GetStart()), hasEnd = isInside(arc.GetEnd());
    const bool isRound = hasStart && arc.IsFullCircle();
    // An end replaces the cuts near it, which rounding may put on either side of the end.
    std::vector<Point> cuts = points;
    std::erase_if(cuts, [&](const Point& p) {
        return (hasStart && p.IsEqualTo(arc.GetStart(), accuracy)) || (hasEnd && p.IsEqualTo(arc.GetEnd(), accuracy));
    });
    SortPointsAlongArc_G(cuts, arc);
    RemoveConsecutiveNearDuplicates_T(cuts, accuracy);
    // The ends are added after sorting, because on a ring both have the same position.
    if (hasStart) cuts.insert(cuts.begin(), arc.GetStart());
    if (isRound || (hasEnd && !(hasStart && arc.IsPoint(accuracy)))) cuts.push_back(arc.GetEnd());
    if (cuts.empty()) return {};

    std::vector<SuccessValue_T<Arc>> stretches;  // from cut to cut; success marks those in the region
    for (size_t i = 1; i < cuts.size(); ++i) {
        const Arc stretch = arc.GetPiece(cuts[i - 1], cuts[i]);
        stretches.push_back({isInside(stretch.GetMidPoint()), stretch});
    }
    std::vector<Arc> pieces;
    // A ring has at least its start and end as cuts here, so there is a last stretch, and it leads
    // back to the first cut.
    bool isReached = isRound && stretches.back().m_Success;  // whether a piece ends where the next stretch starts
    // A cut with no kept stretch on either side stays as a point. With cuts A, B, C and only A to
    // B inside, the pieces are that stretch and the point C.
    for (const auto& [belongs, stretch] : stretches) {
        if (belongs)
            AppendStretch_F(pieces, arc, stretch);
        else if (!isReached)
            pieces.emplace_back(stretch.GetStart(), stretch.GetStart());
        isReached = belongs;
    }
    // On a ring the last cut is the first one again, which the loop has dealt with.
    if (!isReached && !isRound) pieces.emplace_back(cuts.back(), cuts.back());
    return pieces;
}

std::vector<Arc> ClipArc_G(Shape region, const std::vector<Arc>& border, const Arc& arc, Unit accuracy) {
    // Computed points are no more exact than this.
    accuracy = std::max({accuracy, arc.GetEpsilon(), GetArcsBBox_G(border).GetEpsilon()});
    // Where the arc runs along the border, the common stretch gives both its ends as cuts.
    return ClipArc_G(region, arc, GetArcVertices_G(arc.GetIntersectionsWithArcs(border, accuracy)), accuracy);
}

// Gaps between the pieces are bridged: if the parts from 1 to 3 and from 6 to 8 are inside, the
// result runs from 1 to 8.
SuccessValue_T<Segment> ClipSegment_G(Shape region, const std::vector<Arc>& border, const Segment& s, Unit accuracy) {
    const std::vector<Arc> pieces = ClipArc_G(region, border, Arc(s.GetStart(), s.GetEnd()), accuracy);
    if (pieces.empty()) return {};
    return {true, {pieces.front().GetStart(), pieces.back().GetEnd()}};
}

int GetApproximationPoints_G(std::span<const Arc> arcs, bool lastPointToo, const CurveApproximation& settings,
                             std::vector<Point>& points) {
    int count = 0;
    // Only the last arc may add its end, as each other end is the start of the next arc.
    for (const Arc& arc : arcs)
        count += arc.GetApproximationPoints(lastPointToo && &arc == &arcs.back(), settings, points);
    return count;
}

void DebugPrintArcs_G(const AString& title, const AString& itemTitle, const std::vector<Arc>& arcs) {
    if (!GetGeomDebug_G()) return;
    HvxDebug(0, L"\n%s\n", title);
    for (const Arc& arc : arcs) arc.DebugPrint(itemTitle);
}

}  // namespace geom
