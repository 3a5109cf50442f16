#pragma once

#include <map>
#include <span>
#include <vector>

#include "math/geometry/ArcList.h"
#include "math/geometry/Results.h"
#include "math/geometry/detail/ItemStore.h"
#include "plinth/RefCounter_T.h"

namespace geom {

// A chain of arcs, open or closed: every edge ends where the next one starts, and the last edge of a closed chain ends
// where the first one starts. The chain keeps its edges as they are given, even if they don't join;
// `IsPolyArcSequence_G` checks whether they do.
// Copies share their edges. `SplitAtSelfIntersections` and `SplitAtIntersectionsWith` change a chain in place; all
// other edits return a new chain. An edit that finds nothing to change usually returns a copy that shares its edges.
class PolyArc : public Relations<PolyArc> {
public:
    using Iterator = StoreIterator<PolyArc>;

    explicit PolyArc(OpenClosed openClosed = k_Open) : m_OpenClosed(openClosed) {}
    PolyArc(OpenClosed openClosed, std::vector<Arc> edges);
    // Straight edges from vertex to vertex. A closed chain gets its closing edge unless the last vertex repeats the
    // first; a single vertex gives an edge without length.
    PolyArc(OpenClosed openClosed, const std::vector<Point>& vertices);
    PolyArc(OpenClosed openClosed, const std::vector<Segment>& segments);
    // A closed chain of one arc runs out along it and back, unless the arc ends where it starts.
    PolyArc(OpenClosed openClosed, const Arc& arc);
    PolyArc(OpenClosed openClosed, const Segment& segment);
    PolyArc(OpenClosed openClosed, const Point& point);
    // A closed chain of one full circle, which begins in the given direction from the centre. A circle of radius 0
    // gives its centre as a point.
    PolyArc(const Circumference& circle, CwCcw direction, Azimuth start);
    // Straight edges along an ellipse, no farther than `tolerance` from it; a tolerance of 0 means 1.5 percent of the
    // smaller semi-axis. `major` is one semi-axis; the other is `ratio` times as long and points to its left. `start`
    // and `end` are angles on the circle from which the ellipse is stretched. The edges run counter-clockwise from
    // start to end; a whole turn gives a closed chain.
    static PolyArc CreateEllipse(Point center, Vector major, double ratio, Angle start, Angle end, Unit tolerance);

    // Edges and vertices

    OpenClosed GetOpenClosed() const { return m_OpenClosed; }
    bool empty() const { return GetEdges().empty(); }
    int GetNumEdges() const { return static_cast<int>(GetEdges().size()); }
    std::span<const Arc> GetEdges() const;  // valid as long as a chain with these edges exists
    // Null for an empty chain. Chains that share their edges have the same store.
    const ItemStore<Arc>* GetStore() const;
    Iterator begin(const IteratorFilter& filter) const;   // on the first edge that passes the filter
    Iterator begin(const Box& box) const;                 // only edges that meet the box
    Iterator begin() const { return Iterator(this, 0); }  // all edges
    Iterator end() const { return Iterator(this, GetEdges().size()); }
    Iterator GetLastIterator() const;  // on the last edge

    // The start of every edge. For an open chain, the end of the last edge follows.
    std::vector<Point> GetVertices() const;
    int GetNumVertices() const;
    // These two report an empty chain.
    Point GetFirstVertex() const;
    Point GetLastVertex() const;

    // Comparisons

    bool operator==(const PolyArc& other) const;  // the same edges, exactly; whether open or closed does not matter
    bool operator<(const PolyArc& other) const;   // by number of edges, box, open before closed, then edge by edge
    bool IsEqualTo(const PolyArc& other, Unit accuracy) const;  // edge by edge

    // Measures

    Box GetBBox() const;
    Unit GetEpsilon() const { return GetBBox().GetEpsilon(); }
    Unit GetLength() const;
    int GetNumArcEdges() const;  // counts the edges that aren't straight
    bool HasArcEdges() const;
    // These two are for closed chains. The area is positive when the chain runs counter-clockwise. `GetSense` returns
    // k_NoTurn for an area of 0.
    Area GetSignedArea() const;
    CwCcw GetSense() const;
    // How often a closed chain runs round a point; a counter-clockwise round counts as positive. A point on the chain
    // counts as lying on one of its sides.
    int GetWinding(Point p) const;
    // Whether the winding number isn't 0 or the point lies within the accuracy of the chain. One search finds out both.
    bool Encloses(Point p, Unit accuracy) const;
    // How many quarter turns counter-clockwise a chain, open or closed, makes round a point. Without success when the
    // point lies within the accuracy of the chain, or level with a vertex, or straight above or below one.
    SuccessValue_T<int> GetQuadrants(const Point& p, Unit accuracy) const;

    bool IsPoint(Unit accuracy, Point* center = nullptr) const;
    // Whether all edges run the same way round one circle, and the last ends at the start of the first.
    bool IsCircumference(Unit accuracy, Circumference* circle = nullptr) const;

    // Whether edges meet anywhere but at the vertex that two neighbours share.
    bool IsSelfIntersecting(Unit accuracy) const;
    // The places where edges meet in this way: common points and pieces of two edges. Each pair of edges is compared
    // once; `first` is the earlier edge.
    std::vector<PolyArcIntersection> GetSelfIntersections(Unit accuracy) const;

    Iterator GetNearestEdge(const Point& p) const;  // the first of equally near edges; `end()` without edges
    Point GetNearestPoint(const Point& p) const;

    // Where the chain meets another shape, edge by edge.
    std::vector<PolyArcIntersection> GetIntersectionsWith(const PolyArc& other, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Arc& a, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Segment& s, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Line& l, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Point& p, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Circumference& c, Unit accuracy) const;
    // The pieces of the chain that lie in a region.
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Circle& c, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const CircleSlice& s, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Triangle& t, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Box& b, Unit accuracy) const;

    // Points along the chain. On curved edges they are at most `maxStep` apart, or so close that no chord is farther
    // than `error` from its edge. With `closed` the list also has the end of the last edge, which is the first point
    // again in a closed chain. A curved edge that would bring the list beyond `maxCount` points throws
    // k_BudgetExceeded.
    std::vector<Point> GetApproximationPoints(Angle maxStep, bool closed, int maxCount) const;
    std::vector<Point> GetApproximationPointsByError(Unit error, bool closed, int maxCount) const;
    // Appends points as the settings say, and returns how many.
    int GetApproximationPoints(bool lastPointToo, const CurveApproximation& settings,
                               std::vector<Point>& points) const {
        return GetApproximationPoints_G(GetEdges(), lastPointToo, settings, points);
    }

    // The ends of all pieces where the chain meets another or itself, sorted and each once. In the second list, points
    // within the accuracy of each other are merged.
    std::vector<Point> GetIntersectionPointsWith(const PolyArc& other, Unit accuracy) const;
    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const;

    // These add a vertex wherever a chain comes within the accuracy of itself or of the other chain. Vertices that are
    // so near each other become one point, and edges that run together become equal. They return whether something
    // changed.
    bool SplitAtSelfIntersections(Unit accuracy);
    bool SplitAtIntersectionsWith(PolyArc& other, Unit accuracy);
    // These cut chains wherever they meet themselves or each other, and append the open pieces. A closed chain is then
    // also cut where it starts. `SplitIntoPieces` returns whether the chain meets itself. `SplitIntoPiecesWith` returns
    // whether the two chains meet each other, even if only at their ends; if not, it cuts neither of them.
    bool SplitIntoPieces(Unit accuracy, std::vector<PolyArc>& pieces) const;
    bool SplitIntoPiecesWith(const PolyArc& other, Unit accuracy, std::vector<PolyArc>& pieces,
                             std::vector<PolyArc>& otherPieces) const;
    // `SplitEdgesAt` returns the chain with some of its edges cut at the given points, as `Arc::Split` cuts them.
    // `SplitIntoPiecesAt` appends the open pieces between these points.
    using SplitPoints = std::map<Iterator, std::vector<Point>>;
    PolyArc SplitEdgesAt(const SplitPoints& cuts) const;
    void SplitIntoPiecesAt(const SplitPoints& cuts, std::vector<PolyArc>& pieces) const;

    // Other chains from this one

    PolyArc GetImage(const Motion& motion) const;
    using Relations::GetScaled;
    // Curved edges become straight edges within the accuracy of their ellipse, unless both factors have the same size.
    PolyArc GetScaled(const Point& center, double x_scale, double y_scale, Unit accuracy) const;
    PolyArc GetReversed() const;
    // This open chain followed by another one. The last edge of this chain is stretched to where the other one starts.
    PolyArc Append(const PolyArc& other) const;
    // The closed chain, with the last edge stretched to the start of the first.
    PolyArc GetClosed() const;
    // An open chain of the edges from `from` up to the edge before `to`.
    PolyArc GetSubChain(Iterator from, const Iterator& to) const;
    PolyArc SnapToGrid(Unit grid) const;  // a step of 0 changes nothing

    // The chain with every edge replaced by edit(edge). Success means that an edge changed.
    template <class F>
    SuccessValue_T<PolyArc> MapEdges(F edit) const;

    // Replaces runs of edges that are straight within the accuracy by their chords. With `merge` it also joins straight
    // neighbours where one runs back along the other, which drops spikes: an open chain that leads from 0 to 10 and
    // back to 5 then ends at 5 without reaching 10. An edge stays as it is when it shares more than 100
    // `protectionAccuracy` with a protected arc, or anything with a shorter one. So edges below that length may go even
    // beside a longer protected arc.
    SuccessValue_T<PolyArc> Simplify(Unit accuracy, const std::vector<Arc>& protectedArcs, Unit protectionAccuracy,
                                     bool merge) const;
    // These join neighbours that one arc can replace. However many edges it replaces, it passes the ends and middles of
    // all of them within the accuracy, or within `jointTolerance` if that is larger. `MergeShortEdges` joins two edges
    // only where one of them is no longer than `minLength`. It also succeeds for chains of fewer than two edges.
    SuccessValue_T<PolyArc> MergeEdges(Unit accuracy) const;
    SuccessValue_T<PolyArc> UniteEdges(Unit accuracy) const { return MergeEdges(accuracy); }
    bool CanMergeEdges(Unit accuracy) const { return MergeEdges(accuracy).m_Success; }
    SuccessValue_T<PolyArc> MergeShortEdges(Unit minLength, Unit accuracy, Unit jointTolerance) const;

    // Moves every vertex within the accuracy of the point onto the point. `found` tells whether there was such a
    // vertex.
    PolyArc SnapVertexToPoint(const Point& p, Unit accuracy, bool* found = nullptr) const;
    // Moves vertices in the same way onto the start of an arc or, when no vertex is near the start, onto its end.
    PolyArc SnapToArcEnds(const Arc& arc, Unit accuracy, bool* found = nullptr) const;
    // Moves vertices in the same way onto both ends of each arc, one arc after the other. No vertex moves by more than
    // the accuracy in all.
    PolyArc SnapToArcs(std::span<const Arc> arcs, Unit accuracy, bool* found = nullptr) const;
    // These snap vertices and edges as `Arc` does. `SnapToArcs` snaps first the vertices, then the edges.
    SuccessValue_T<PolyArc> SnapVerticesToPoints(const PointTree& points, Unit accuracy) const;
    SuccessValue_T<PolyArc> SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const;
    SuccessValue_T<PolyArc> SnapEdgesToArcs(const EdgeTree& arcs, Unit accuracy) const;
    SuccessValue_T<PolyArc> SnapToArcs(const EdgeTree& arcs, Unit accuracy) const;
    // Cuts every edge at the points that lie on it within the accuracy. The pieces run exactly through these points.
    SuccessValue_T<PolyArc> SplitEdgesAtPoints(const PointTree& points, Unit accuracy) const;
    // Finds edges that run along an earlier one within the accuracy, in either direction, and makes them equal to it.
    // The second function also compares them with `others`, and then adds the edges of the result to `others`.
    SuccessValue_T<PolyArc> MergeCoincidentEdges(Unit accuracy) const;
    SuccessValue_T<PolyArc> MergeCoincidentEdges(Unit accuracy, EdgeTree& others) const;

    // Stored as the named bool "closed" and a block "edges", which has a block "edge" for each edge.
    // When something is missing or damaged, reading returns k_ItemBad and leaves the chain as it was. Reading by name
    // returns k_ItemMissing when there is no block of that name.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    io::ReadError ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block) const;
    bool WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const;

    // Prints only while geometry debugging is on.
    void DebugPrint(const AString& title) const;

private:
    RefCounter_T<ItemStore<Arc>> m_ImplRefCounter;  // null without edges
    OpenClosed m_OpenClosed;
};

// The storage of the edges, and the iterator over them.
using AvlPolyArcImplementation = ItemStore<Arc>;
using AvlPolyArcIteratorImplementation = PolyArc::Iterator;

// A common piece of two shapes. `first` and `second` are the edges that have it in common; an iterator is null when its
// shape isn't a chain.
struct PolyArcIntersection {
    Arc m_Arc;
    bool m_SameDirection = true;
    PolyArc::Iterator first, second;
};

// Both ends of every piece, sorted and without exact duplicates.
std::vector<Point> GetPieceEndPoints_G(const std::vector<PolyArcIntersection>& pieces);

void DumpPolyArc_G(const PolyArc& chain);  // prints even while geometry debugging is off

// Whether a closed chain may bound a polygon: it must not run clockwise, and its region may touch itself but not
// overlap itself. Chains of more than 20 edges aren't examined and count as good.
bool IsGoodPolygonContour_G(const PolyArc& chain, Unit accuracy);
bool IsGoodPolygonContour_G(const std::vector<Arc>& arcs, Unit accuracy);  // also false if they form no closed sequence

inline std::span<const Arc> PolyArc::GetEdges() const {
    return m_ImplRefCounter.IsNull() ? std::span<const Arc>() : m_ImplRefCounter->GetItems();
}

inline const ItemStore<Arc>* PolyArc::GetStore() const {
    return m_ImplRefCounter.IsNull() ? nullptr : m_ImplRefCounter.operator->();
}

template <class F>
SuccessValue_T<PolyArc> PolyArc::MapEdges(F edit) const {
    std::vector<Arc> edges;
    edges.reserve(GetEdges().size());
    bool changed = false;
    for (const Arc& edge : GetEdges()) {
        edges.push_back(edit(edge));
        changed |= edges.back() != edge;
    }
    return {changed, changed ? PolyArc(m_OpenClosed, std::move(edges)) : *this};
}

}  // namespace geom
