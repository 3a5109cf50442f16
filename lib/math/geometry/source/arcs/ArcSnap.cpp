/*
 * Moves arcs onto nearby points or arcs, so that ends and curves which nearly coincide become
 * identical. Single arcs have their ends snapped through the straight segment between them, and
 * the result is put back into the arc. Lists are treated in two stages: ends first, then heights,
 * because heights are compared only between arcs whose ends match exactly. A list counts as
 * changed when the final result differs from the input, whatever happened in between.
 */
#include "math/geometry/ArcSnap.h"

#include <map>

#include "math/geometry/ArcList.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/Results.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

// Ends of one arc

static Arc WithChord_F(const Arc& arc, const Segment& chord) {
    return arc.GetWithEnds(chord.GetStart(), chord.GetEnd());
}

Arc Arc::SnapVerticesToPoint(const Point& p, Unit accuracy, bool* moved) const {
    return WithChord_F(*this, GetStartEndSegment().SnapVerticesToPoint(p, accuracy, moved));
}

Arc Arc::SnapVerticesToPoints(const std::vector<Point>& points, Unit accuracy, bool* moved) const {
    return WithChord_F(*this, GetStartEndSegment().SnapVerticesToPoints(points, accuracy, moved));
}

SuccessValue_T<Arc> Arc::SnapVerticesToPoints(const PointTree& points, Unit accuracy) const {
    // The segment's own success flag is dropped here; success means that the rebuilt arc differs
    // from this one.
    const Arc snapped = WithChord_F(*this, GetStartEndSegment().SnapVerticesToPoints(points, accuracy).m_Value);
    return {snapped != *this, snapped};
}

SuccessValue_T<Arc> Arc::SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const {
    const SuccessValue_T<Segment> chord = GetStartEndSegment().SnapVerticesToArcs(arcs, accuracy);
    return {chord.m_Success, WithChord_F(*this, chord.m_Value)};
}

// Whole arcs

// The first arc of the tree that qualifies and equals the given one, in either direction.
static SuccessValue_T<Arc> FindEqual_F(const Arc& arc, const EdgeTree& arcs, Unit accuracy, const auto& qualifies) {
    // Without a match the caller gets its own arc back, with success false.
    SuccessValue_T<Arc> found{false, arc};
    Unit reach = accuracy;
    ForEachWithin_T(arcs, arc.GetBBox(), reach, [&](const Arc& other) {
        if (!qualifies(other)) return;
        for (const Arc& candidate : {other, other.GetReversed()}) {
            if (!arc.IsEqualTo(candidate, accuracy)) continue;
            found = {true, candidate};
            // The lambda does not test whether something was already found, so a later match would
            // overwrite this one. The search has to see the negative reach for the first match to
            // stand.
            reach = -1;
            return;
        }
    });
    return found;
}

// Success means that an equal arc was found, even if it is identical to this one and nothing
// changes.
SuccessValue_T<Arc> Arc::SnapToArcs(const EdgeTree& arcs, Unit accuracy) const {
    return FindEqual_F(*this, arcs, accuracy, [](const Arc&) { return true; });
}

// The ends must agree exactly and in the same direction, and accuracy is left to cover the rest of
// the shape.
SuccessValue_T<Arc> Arc::SnapEdgeToArcs(const EdgeTree& arcs, Unit accuracy) const {
    return FindEqual_F(*this, arcs, accuracy,
                       [this](const Arc& other) { return other.m_Start == m_Start && other.m_End == m_End; });
}

namespace {

// Looks for the arc nearest to a given one among those with the same ends.
class HeightSnap {
public:
    // The added epsilon lets a distance equal to the accuracy pass the strict comparison in Add.
    // The arc is held by reference and must outlive this object.
    HeightSnap(const Arc& arc, Unit accuracy)
        : m_Arc(arc), m_Nearest(arc), m_Distance(accuracy + accuracy.GetEpsilon()) {}

    // Only a strictly smaller distance replaces the nearest arc, so the first of equals wins. For
    // height 10 and accuracy 5, candidates of height 13, 8 and 12 have distances 3, 2 and 2, and 8
    // is kept.
    void Add(const Arc& other) {
        for (const Arc& candidate : {other, other.GetReversed()}) {
            if (candidate.GetStart() != m_Arc.GetStart() || candidate.GetEnd() != m_Arc.GetEnd()) continue;
            Unit distance = (m_Arc.GetHeight() - candidate.GetHeight()).GetAbs();
            if (m_Arc.IsFullCircle())  // two circles may lie on different sides of their start
                distance += m_Arc.GetMidPoint().GetDistance(candidate.GetMidPoint());
            if (distance >= m_Distance) continue;
            m_Nearest = candidate;
            m_Distance = distance;
        }
    }
    bool IsExact() const { return m_Distance == k_NullUnit; }  // so others need not be looked at
    const Arc& GetNearest() const { return m_Nearest; }

private:
    const Arc& m_Arc;
    Arc m_Nearest;
    Unit m_Distance;
};

}  // namespace

Arc Arc::SnapHeightToArcs(const std::vector<Arc>& arcs, Unit accuracy, bool* changed) const {
    HeightSnap snap(*this, accuracy);
    // An element that is this very object is left out, as its distance of 0 would beat the others.
    for (const Arc& other : arcs)
        if (Assert(this != &other, "this != &*i")) snap.Add(other);
    if (changed) *changed = snap.GetNearest() != *this;
    return snap.GetNearest();
}

// Lists

static std::vector<Arc> Finish_F(std::vector<Arc> snapped, const std::vector<Arc>& arcs, bool* changed) {
    if (changed) *changed = snapped != arcs;
    return snapped;
}

// Replaces each arc by the nearest of the `known` arcs with the same ends. With `grow`, the result becomes a known arc
// itself.
static std::vector<Arc> SnapHeights_F(const std::vector<Arc>& arcs, const std::vector<Arc>& known, bool grow,
                                      Unit accuracy) {
    // The smaller point comes first, so an arc and its reverse share one key.
    const auto getEnds = [](const Arc& arc) -> std::pair<Point, Point> {
        return std::minmax({arc.GetStart(), arc.GetEnd()});
    };
    std::multimap<std::pair<Point, Point>, Arc> byEnds;  // equal keys stay in the order in which they came
    for (const Arc& arc : known) byEnds.emplace(getEnds(arc), arc);
    std::vector<Arc> snapped;
    snapped.reserve(arcs.size());
    for (const Arc& arc : arcs) {
        HeightSnap snap(arc, accuracy);
        const auto [first, last] = byEnds.equal_range(getEnds(arc));
        for (auto i = first; i != last && !snap.IsExact(); ++i) snap.Add(i->second);
        snapped.push_back(snap.GetNearest());
        // The key of the unsnapped arc still fits, since a snapped arc has the same ends. Storing
        // the snapped arc prevents drift: with accuracy 5, heights 0, 4, 8 become 0, 0, 8, as 8 is
        // compared with 0 and not with 4.
        if (grow) byEnds.emplace(getEnds(arc), snapped.back());
    }
    return snapped;
}

// Ends are not moved here, so callers join them to the reference beforehand.
std::vector<Arc> SnapHeightsToArcs_G(const std::vector<Arc>& arcs, const std::vector<Arc>& reference, Unit accuracy,
                                     bool* changed) {
    return Finish_F(SnapHeights_F(arcs, reference, false, accuracy), arcs, changed);
}

std::vector<Arc> SnapArcEndsToPoints_G(const std::vector<Arc>& arcs, const std::vector<Point>& points, Unit accuracy,
                                       bool* changed) {
    const PointTree tree = MakePointTree_G(points);
    std::vector<Arc> snapped;
    snapped.reserve(arcs.size());
    for (const Arc& arc : arcs) snapped.push_back(arc.SnapVerticesToPoints(tree, accuracy).m_Value);
    return Finish_F(std::move(snapped), arcs, changed);
}

std::vector<Arc> SnapArcs_G(const std::vector<Arc>& arcs, Unit accuracy, bool* changed) {
    const std::vector<Point> clusters = GetClosePointClusters_G(GetArcEndPoints_G(arcs), accuracy);
    // Joining must precede the height step, or arcs with slightly different ends would get
    // different keys and never meet.
    const std::vector<Arc> joined = SnapArcEndsToPoints_G(arcs, clusters, accuracy);
    return Finish_F(SnapHeights_F(joined, {}, true, accuracy), arcs, changed);
}

void SnapArcSets_G(std::vector<Arc>& arcs, std::vector<Arc>& others, Unit accuracy, bool* changed) {
    // Clusters come from both lists before either is modified, so both are snapped to the same
    // points.
    const std::vector<Point> clusters =
        GetClosePointClustersBetween_G(GetArcEndPoints_G(arcs), GetArcEndPoints_G(others), accuracy);
    bool othersChanged = false;
    others = SnapArcEndsToPoints_G(others, clusters, accuracy, &othersChanged);
    // The others are finished by now and change only at their ends; these arcs also take over
    // their heights.
    const std::vector<Arc> joined = SnapArcEndsToPoints_G(arcs, clusters, accuracy);
    arcs = Finish_F(SnapHeightsToArcs_G(joined, others, accuracy), arcs, changed);
    // Finish_F overwrites the flag, so the result for the others is kept apart and merged last.
    if (changed) *changed |= othersChanged;
}

std::vector<Arc> SnapArcsToArcs_G(const std::vector<Arc>& arcs, const std::vector<Arc>& reference, Unit accuracy,
                                  bool* changed) {
    const std::vector<Arc> joined = SnapArcEndsToPoints_G(arcs, GetArcEndPoints_G(reference), accuracy);
    return Finish_F(SnapHeightsToArcs_G(joined, reference, accuracy), arcs, changed);
}

std::pair<Arc, Arc> SnapArcPairEnds_G(const std::pair<Arc, Arc>& arcs, Unit accuracy) {
    std::pair<Arc, Arc> snapped = arcs;
    // Ends and tests use the original pair while the moves accumulate in the copy, so the second
    // pass is not affected by the first one's choice of points. The first arc's ends serve as
    // targets.
    for (const Point& end : {arcs.first.GetStart(), arcs.first.GetEnd()})
        if (end.IsEqualTo(arcs.second.GetStart(), accuracy) || end.IsEqualTo(arcs.second.GetEnd(), accuracy)) {
            snapped.first = snapped.first.SnapVerticesToPoint(end, accuracy);
            snapped.second = snapped.second.SnapVerticesToPoint(end, accuracy);
        }
    return snapped;
}

}  // namespace geom
