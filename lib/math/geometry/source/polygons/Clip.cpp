/*
 * Cuts segments, lines, arcs, circles and chains down to the parts inside a polygon, a polygon
 * with holes or a collection of either. The points where a curve meets the border are gathered
 * first, and then `ClipArc_T` gets the curve together with these cuts. A collection whose members
 * overlap is replaced by its union, which stays in the collection's store for later calls with the
 * same accuracy. Chains are clipped edge by edge, and their pieces can be strung into runs inside
 * and outside. Scan lines are horizontal segments clipped one after another until the area or the
 * budget ends.
 */
#include "math/geometry/Clip.h"

#include <algorithm>
#include <optional>

#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

// What `Clipping::GetUnion` found out about a collection, valid for one accuracy. An object
// without members is a result too: it records that the test was made and no union is needed.
template <class Self, class Member>
struct Collection_T<Self, Member>::Union {
    Unit m_Accuracy;
    std::optional<PolygonWithHolesCollection> m_Members;  // empty when the collection's members lie apart
};

namespace {

template <class T>
void Append_F(std::vector<T>& to, const std::vector<T>& more) {
    to.insert(to.end(), more.begin(), more.end());
}

// Calls visit(member) in order for the members that may come within the accuracy of a curve.
void ForEachMemberNear_F(const auto& collection, const auto& curve, Unit accuracy, auto visit) {
    if (collection.empty()) return;
    collection.GetStore()->ForEachNear(Edge(curve).GetStrip().GetExpanded(accuracy), [&](size_t i) {
        visit(collection.GetMembers()[i]);
        return true;
    });
}

// Where an arc or a circle meets the border.
std::vector<Point> FindCuts_F(const Polygon& region, const auto& curve, Unit accuracy) {
    std::vector<Point> cuts;
    for (const PolyArcIntersection& piece : region.GetPolyArc().GetIntersectionsWith(curve, accuracy)) {
        cuts.push_back(piece.m_Arc.GetStart());
        // A piece no longer than the accuracy is a touch and gives one cut, not two that nearly
        // coincide.
        if (!piece.m_Arc.IsPoint(accuracy)) cuts.push_back(piece.m_Arc.GetEnd());
    }
    return cuts;
}

// The cuts come ring by ring, the outline before the holes, so they are not sorted along the
// curve.
std::vector<Point> FindCuts_F(const PolygonWithHoles& region, const auto& curve, Unit accuracy) {
    std::vector<Point> cuts = FindCuts_F(region.GetPolygon(), curve, accuracy);
    ForEachMemberNear_F(region.GetHoles(), curve, accuracy,
                        [&](const Polygon& hole) { Append_F(cuts, FindCuts_F(hole, curve, accuracy)); });
    return cuts;
}

// Clips by a polygon, or by one with holes.
std::vector<Arc> ClipByOne_F(const auto& region, const Arc& arc, Unit accuracy) {
    return ClipArc_T(region, arc, FindCuts_F(region, arc, accuracy), accuracy);
}

std::vector<ArcOrCircumference> ClipByOne_F(const auto& region, const Circumference& circle, Unit accuracy) {
    const std::vector<Point> cuts = FindCuts_F(region, circle, accuracy);
    // Without cuts the circle lies wholly on one side of the border, so a single point of it
    // decides for the whole. A circle as small as a point is decided in the same way.
    if (cuts.empty() || circle.IsPoint(accuracy)) {
        if (!region.IntersectsWith(circle.GetLeftmostPoint(), accuracy)) return {};
        return {ArcOrCircumference(circle)};
    }
    // The circle is opened into an arc of one full turn that starts at a cut, so that no piece
    // runs across the seam. With centre (0, 0), radius 5 and a first cut at (5, 0), the arc goes
    // from (5, 0) to (5, 0) with height -10, and its azimuth is that of (-5, 0), the direction to
    // the centre.
    const Point start = cuts.front();
    const Arc turn(start, start, -2 * circle.m_Radius, (circle.m_Center - start).GetAzimuth());
    return ToArcOrCircumferences_G(ClipArc_T(region, turn, cuts, accuracy));
}

// Clips by a collection whose members lie apart.
template <class Curve>
auto ClipByEach_F(const auto& collection, const Curve& curve, Unit accuracy) {
    decltype(ClipByOne_F(Polygon(), curve, accuracy)) pieces;
    ForEachMemberNear_F(collection, curve, accuracy,
                        [&](const auto& member) { Append_F(pieces, ClipByOne_F(member, curve, accuracy)); });
    // The pieces were gathered member by member, so those of an arc are put back into their order
    // along it. A circle has no start to sort by, and its pieces stay grouped by member.
    if constexpr (std::same_as<Curve, Arc>)
        std::ranges::stable_sort(pieces, {}, [&](const Arc& piece) { return curve.GetPosition(piece.GetStart()); });
    return pieces;
}

PolygonWithHolesCollection Unite_F(const PolygonCollection& polygons, Unit accuracy) {
    return PolygonWithHolesCollection::UniteMembers(polygons, accuracy);
}

PolygonWithHolesCollection Unite_F(const PolygonWithHolesCollection& polygons, Unit accuracy) {
    // The members are copied, so that the union has a store of its own. The collection's store keeps the union, and a
    // store that kept itself would never be freed.
    const PolygonWithHolesCollection united = polygons.RemoveSelfIntersections(accuracy);
    return PolygonWithHolesCollection(std::vector(united.GetMembers().begin(), united.GetMembers().end()));
}

std::vector<Segment> GetChords_F(const std::vector<Arc>& arcs) {
    std::vector<Segment> chords(arcs.size());
    std::ranges::transform(arcs, chords.begin(), &Arc::GetStartEndSegment);
    return chords;
}

}  // namespace

// The segment travels as an arc without height. Its pieces are straight as well, so taking their
// chords loses nothing.
std::vector<Segment> ClipSegment_T(Shape region, const Segment& segment, const std::vector<Point>& cuts,
                                   Unit accuracy) {
    return GetChords_F(ClipArc_T(region, Arc(segment.GetStart(), segment.GetEnd()), cuts, accuracy));
}

struct Clipping {
    template <class Region>
    static auto Clip(const Region& region, const auto& curve, Unit accuracy) {
        using Pieces = decltype(ClipByOne_F(Polygon(), curve, accuracy));
        accuracy = std::max(accuracy, region.GetEpsilon());  // cuts are rounded: they may lie beside the border
        // The curve's epsilon widens the clipping but not the accuracy passed to `GetUnion`;
        // otherwise curves of different size would keep replacing the kept union. With accuracy 1,
        // a region epsilon of 2 and a curve epsilon of 5, the union is made for 2 and the curve is
        // clipped with 5.
        const Unit reach = std::max(accuracy, curve.GetEpsilon());
        if (!region.GetBBox().IntersectsWith(curve.GetBBox(), reach)) return Pieces();
        // Collections have members and may need a union; a single polygon, with or without holes,
        // is clipped directly. `ClipByEach_F` goes straight to the members of the union, so the
        // union is not tested for overlaps in turn.
        if constexpr (requires { region.GetMembers(); }) {
            const auto& united = GetUnion(region, accuracy);
            return united ? ClipByEach_F(*united, curve, reach) : ClipByEach_F(region, curve, reach);
        } else {
            return ClipByOne_F(region, curve, reach);
        }
    }

    // Returns a reference into the kept object. A call with another accuracy replaces that object,
    // so the reference must not be held across such a call.
    template <class Self, class Member>
    static const auto& GetUnion(const Collection_T<Self, Member>& collection, Unit accuracy) {
        auto& kept = collection.m_ImplRefCounter->m_Union;
        if (!kept || kept->m_Accuracy != accuracy) {
            auto made = std::make_shared<typename Collection_T<Self, Member>::Union>();
            made->m_Accuracy = accuracy;
            if (collection.Me().IsSelfIntersecting(accuracy)) made->m_Members = Unite_F(collection.Me(), accuracy);
            // Stored last, when the object is complete: if uniting throws, the earlier result
            // stays in place.
            kept = std::move(made);
        }
        return kept->m_Members;
    }
};

template <class Self>
std::vector<Arc> Outlined<Self>::Clip(const Arc& arc, Unit accuracy) const {
    // An arc that is flat within the accuracy is replaced by its chord, so that the rest of the
    // work deals with a straight edge.
    return Clipping::Clip(Me(), arc.IsSegment(accuracy) ? Arc(arc.GetStart(), arc.GetEnd()) : arc, accuracy);
}

template <class Self>
std::vector<Segment> Outlined<Self>::Clip(const Segment& segment, Unit accuracy) const {
    if constexpr (std::same_as<Self, PolygonWithHolesCollection>) {
        // A collection of one hands the segment to its member, which saves the test for overlaps
        // and the look for a kept union.
        if (Me().size() == 1) return Me().GetMembers().front().Clip(segment, accuracy);
    }
    return GetChords_F(Clip(Arc(segment.GetStart(), segment.GetEnd()), accuracy));
}

template <class Self>
std::vector<Segment> Outlined<Self>::Clip(const Line& line, Unit accuracy) const {
    // The box is grown so that the segment standing in for the line ends beyond the region, not on
    // its border. With a box from 0 to 10 and accuracy 1, a horizontal line becomes a segment from
    // -1 to 11.
    const Box box = Me().GetBBox().GetExpanded(accuracy);
    if (box.IsEmpty() || !box.IntersectsWithLine(line, 0)) return {};
    return Clip(line.GetSegmentInBox(box), accuracy);
}

template <class Self>
std::vector<ArcOrCircumference> Outlined<Self>::Clip(const Circumference& circle, Unit accuracy) const {
    return Clipping::Clip(Me(), circle, accuracy);
}

// The template bodies live here, so other sources can link only to the instances named below. A
// new kind of region needs its own line.
template class Outlined<Polygon>;
template class Outlined<PolygonWithHoles>;
template class Outlined<PolygonCollection>;
template class Outlined<PolygonWithHolesCollection>;

// Chains

// Looks only at edges that come near the region's box: within `reach`, or within the epsilon if that is larger. `Clip`
// raises its accuracy to the epsilon as well, so rounding loses no touch.
static std::vector<PolyArcIntersection> ClipChain_F(const auto& region, Unit reach, const PolyArc& chain,
                                                    Unit accuracy) {
    std::vector<PolyArcIntersection> pieces;
    if (chain.empty()) return pieces;
    const Box near = region.GetBBox().GetExpanded(std::max({reach, region.GetEpsilon(), chain.GetEpsilon()}));
    chain.GetStore()->ForEachNear(near, [&](size_t i) {
        // An edge may give several pieces. Each one carries an iterator that points to the chain,
        // so the chain must outlive the result.
        for (const Arc& piece : region.Clip(chain.GetEdges()[i], accuracy))
            pieces.push_back({piece, true, {}, PolyArc::Iterator(&chain, i)});
        return true;
    });
    return pieces;
}

std::vector<PolyArcIntersection> Polygon::Clip(const PolyArc& chain, Unit accuracy) const {
    // With a null reach, edges are looked at only within the epsilons of the polygon's box, even
    // if the accuracy is larger. An edge 0.05 beside the box, with accuracy 0.1 and epsilons of
    // 0.001, is passed over here but looked at by `PolygonWithHoles::Clip`.
    return ClipChain_F(*this, k_NullUnit, chain, accuracy);
}

std::vector<PolyArcIntersection> PolygonWithHoles::Clip(const PolyArc& chain, Unit accuracy) const {
    return ClipChain_F(*this, accuracy, chain, accuracy);
}

// Strings pieces that follow one another into runs. There must be at least one piece, and the
// pieces must be in chain order.
static void AppendInsideRuns_F(const PolyArc& chain, const std::vector<PolyArcIntersection>& pieces, Unit accuracy,
                               std::vector<PolyArcRun>& runs) {
    const size_t first = runs.size();
    for (const PolyArcIntersection& piece : pieces) {
        // Comparing with `first` keeps pieces from being added to a run that was there before the
        // call, such as one from another member. The ends must match exactly for a run to go on.
        if (runs.size() == first || runs.back().m_Arcs.back().GetEnd() != piece.m_Arc.GetStart())
            runs.push_back({true, true, {}});
        runs.back().m_Arcs.push_back(piece.m_Arc);
    }
    // Runs begin as cut at both ends; this holds for the outer two unless they reach the ends of
    // the chain. If a chain starts at (0, 0) and leaves the region at (4, 0) on its first of two
    // edges, the single run does not start at a cut but ends at one.
    runs[first].m_StartsAtCut = pieces.front().second != chain.begin() ||
                                !pieces.front().m_Arc.GetStart().IsEqualTo(chain.GetFirstVertex(), accuracy);
    runs.back().m_EndsAtCut = pieces.back().second != chain.GetLastIterator() ||
                              !pieces.back().m_Arc.GetEnd().IsEqualTo(chain.GetLastVertex(), accuracy);
}

// Follows the chain from its first vertex and turns the gaps between pieces into runs. For one
// edge from (0, 0) to (10, 0) with a piece from x = 4 to 6, the runs are 0 to 4, which ends at a
// cut, and 6 to 10, which starts at one.
static void AppendOutsideRuns_F(const PolyArc& chain, const std::vector<PolyArcIntersection>& pieces, Unit accuracy,
                                std::vector<PolyArcRun>& runs) {
    const std::span<const Arc> edges = chain.GetEdges();
    size_t edge = 0;  // how far the chain has been followed
    Point reached = chain.GetFirstVertex();
    bool isWhole = true;  // nothing of that edge has been used yet
    const auto appendUpTo = [&](size_t lastEdge, Point end, PolyArcRun run) {
        const auto add = [&](Point to) {
            // Gaps within the accuracy add nothing. This also ends the last call, where `edge` is
            // already past the last edge and must not be used as an index.
            if (reached.IsEqualTo(to, accuracy)) return;
            AppendPiece_G(run.m_Arcs, edges[edge], reached, to);
            isWhole = false;
        };
        // Untouched edges are copied as they are; of an edge already begun, only the rest from
        // `reached` is added.
        for (; edge < lastEdge; reached = edges[edge++].GetEnd(), isWhole = true)
            isWhole ? run.m_Arcs.push_back(edges[edge]) : add(edges[edge].GetEnd());
        add(end);
        if (!run.m_Arcs.empty()) runs.push_back(std::move(run));
    };
    for (const PolyArcIntersection& piece : pieces) {
        appendUpTo(piece.second.GetPosition(), piece.m_Arc.GetStart(), {&piece != &pieces.front(), true, {}});
        reached = piece.m_Arc.GetEnd();
        // After a touch at its start, which is also its end, a full circle is still whole.
        isWhole = isWhole && edges[edge].IsFullCircle() && piece.m_Arc.IsPoint(accuracy) &&
                  reached.IsEqualTo(edges[edge].GetStart(), accuracy);
    }
    appendUpTo(edges.size(), chain.GetLastVertex(), {true, false, {}});
}

void PolygonWithHolesCollection::ClipIntoRuns(const std::vector<Arc>& arcs, int flags, Unit accuracy,
                                              std::vector<PolyArcRun>& inside, std::vector<PolyArcRun>& outside) const {
    if (arcs.empty()) return;
    const PolyArc chain(k_Open, arcs);
    // A chain that does not cross the border goes over as one uncut run, whatever the flags say.
    if (const IntersectionType type = GetIntersectionType(chain, accuracy); type != k_Intersecting)
        return (type == k_OtherInsideThis ? inside : outside).push_back({false, false, arcs});
    const Unit reach = std::max({accuracy, GetEpsilon(), chain.GetEpsilon()});
    GetStore()->ForEachNear(chain.GetBBox().GetExpanded(reach), [&](size_t i) {
        const std::vector<PolyArcIntersection> pieces = GetMembers()[i].Clip(chain, accuracy);
        // Both helpers read the first piece, so a member without pieces must be left out here.
        if (pieces.empty()) return true;
        if (flags & k_InsideRuns) AppendInsideRuns_F(chain, pieces, accuracy, inside);
        // Flags with neither bit set ask for the outside runs.
        if (flags & k_OutsideRuns || !(flags & k_InsideRuns)) AppendOutsideRuns_F(chain, pieces, accuracy, outside);
        return true;
    });
}

// Scan lines

static std::vector<Segment> Scan_F(const auto& region, const AssertSource& Assert, Unit offset, Unit step,
                                   const Box& box, int maxCount) {
    const bool isStep = Assert(step > k_NullUnit, "scan_step > k_NullUnit");
    Assert(maxCount > 0, "max_count > 0");
    const Box area = region.GetBBox().GetExpanded(step) & box;
    if (!isStep || area.IsEmpty()) return {};
    const Unit farthest = std::max({offset.GetAbs(), Unit(area.GetMinY()).GetAbs(), Unit(area.GetMaxY()).GetAbs()});
    // A step that vanishes in rounding beside the largest coordinate would leave `y` where it is,
    // and the loop below would not end.
    if (!Assert(farthest + step > farthest, "scan_step > k_NullUnit")) return {};

    std::vector<Segment> segments;
    // The lines lie on a grid fixed by the offset, not by the box: offset 1 and step 5 give lines
    // at 1, 6, 11 and so on. Scans of different members therefore line up.
    const Unit lowest = offset + (area.GetMinY() - offset).SnapToGrid(step);
    for (double line = 0;; ++line) {
        // Computed afresh from the lowest line, so that rounding errors don't add up from step to
        // step.
        const double y = (lowest + step * line).ToDouble();
        // Written as a negation so that a `y` that is not a number ends the loop too. A line
        // exactly at the top of the area is left out.
        if (!(y < area.GetMaxY())) return segments;
        Append_F(segments, region.Clip(Segment({area.GetMinX(), y}, {area.GetMaxX(), y}), area.GetEpsilon()));
        // Exactly `maxCount` segments are still accepted; one more throws, and no partial result
        // is returned.
        if (std::ssize(segments) > maxCount) throw k_BudgetExceeded;
    }
}

std::vector<Segment> Polygon::GetScanLineSegments(Unit offset, Unit scan_step, const Box& box, int max_count) const {
    return Scan_F(*this, AssertSource("lib/math/geometry/source/Polygon"), offset, scan_step, box, max_count);
}

std::vector<Segment> PolygonWithHoles::GetScanLineSegments(Unit offset, Unit scan_step, const Box& box,
                                                           int max_count) const {
    return Scan_F(*this, AssertSource("lib/math/geometry/source/PolygonWithHoles"), offset, scan_step, box, max_count);
}

std::vector<Segment> PolygonWithHolesCollection::GetScanLineSegments(Unit offset, Unit scan_step, const Box& box,
                                                                     int max_count) const {
    std::vector<Segment> segments;
    if (empty()) return segments;
    GetStore()->ForEachNear(box, [&](size_t i) {
        // The members share one limit: if the limit is 100 and 40 segments are there already, the
        // next member throws beyond 60. The result is grouped by member, not by scan line.
        const int budget = max_count - static_cast<int>(segments.size());
        if (const PolygonWithHoles& member = GetMembers()[i]; member.IntersectsWith(box & GetBBox(), 0))
            Append_F(segments, member.GetScanLineSegments(offset, scan_step, box, budget));
        return true;
    });
    return segments;
}

}  // namespace geom
