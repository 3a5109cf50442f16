#pragma once

#include <map>
#include <span>
#include <vector>

#include "math/geometry/ArcList.h"
#include "math/geometry/Results.h"
#include "math/geometry/detail/ItemStore.h"
#include "plinth/RefCounter_T.h"

namespace geom {

// A chain of arcs, open or closed: every edge ends where the next one starts, and the last of a closed chain where the
// first starts. The chain keeps its edges as they are given; `IsPolyArcSequence_G` tells whether they join.
// Copies share their edges. Only the two splits change a chain in place: what changes nothing gives a copy that shares.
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
    // Closed; one full circle from the given direction on, or the centre alone.
    PolyArc(const Circumference& circle, CwCcw direction, Azimuth start);
    // Straight edges along an ellipse, no farther than `tolerance` from it; 0 takes 1.5 percent of the smaller
    // semi-axis. The second axis is `ratio` times as long as the major one, to its left. The parameters are angles on
    // the circle that the ellipse is stretched from; the way runs counter-clockwise, closed when it is a whole turn.
    static PolyArc CreateEllipse(Point center, Vector major, double ratio, Angle start, Angle end, Unit tolerance);

    // Edges and vertices

    OpenClosed GetOpenClosed() const { return m_OpenClosed; }
    bool empty() const { return GetEdges().empty(); }
    int GetNumEdges() const { return static_cast<int>(GetEdges().size()); }
    std::span<const Arc> GetEdges() const;                // good as long as a chain with these edges lives
    const ItemStore<Arc>* GetStore() const;               // null without edges; the same for chains that share
    Iterator begin(const IteratorFilter& filter) const;   // on the first edge that passes
    Iterator begin(const Box& box) const;                 // only edges that meet the box
    Iterator begin() const { return Iterator(this, 0); }  // all edges
    Iterator end() const { return Iterator(this, GetEdges().size()); }
    Iterator GetLastIterator() const;  // on the last edge

    // The start of every edge, and of an open chain also its end.
    std::vector<Point> GetVertices() const;
    int GetNumVertices() const;
    Point GetFirstVertex() const;  // of chains with edges, like the next
    Point GetLastVertex() const;

    // Comparisons

    bool operator==(const PolyArc& other) const;  // the same edges, exactly; whether open or closed does not matter
    bool operator<(const PolyArc& other) const;   // by number of edges, box, open before closed, then edge by edge
    bool IsEqualTo(const PolyArc& other, Unit accuracy) const;  // edge by edge

    // Measures

    Box GetBBox() const;
    Unit GetEpsilon() const { return GetBBox().GetEpsilon(); }
    Unit GetLength() const;
    int GetNumArcEdges() const;  // that are not straight
    bool HasArcEdges() const;
    // Of closed chains: positive when they run counter-clockwise. `GetSense` answers k_NoTurn for an area of 0.
    Area GetSignedArea() const;
    CwCcw GetSense() const;
    // How often a closed chain runs round a point, counter-clockwise ones counted positive. A point on the chain counts
    // as lying on one of its sides.
    int GetWinding(Point p) const;
    // Whether that number is not 0, or the point lies within the accuracy of the chain: both from one search.
    bool Encloses(Point p, Unit accuracy) const;
    // The quarter turns that any chain makes round a point. Without success when the point lies within the accuracy of
    // the chain, or level with or straight above or below a vertex.
    SuccessValue_T<int> GetQuadrants(const Point& p, Unit accuracy) const;

    bool IsPoint(Unit accuracy, Point* center = nullptr) const;
    // Whether all edges run the same way round one circle, and the last ends at the start of the first.
    bool IsCircumference(Unit accuracy, Circumference* circle = nullptr) const;

    // Whether edges meet elsewhere than neighbours do at the vertex that they share.
    bool IsSelfIntersecting(Unit accuracy) const;
    // The pieces where they do, each pair of edges once and the earlier edge first.
    std::vector<PolyArcIntersection> GetSelfIntersections(Unit accuracy) const;

    Iterator GetNearestEdge(const Point& p) const;  // of equally near ones the first; the end without edges
    Point GetNearestPoint(const Point& p) const;

    // Where the chain meets another shape, edge by edge.
    std::vector<PolyArcIntersection> GetIntersectionsWith(const PolyArc& other, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Arc& a, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Segment& s, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Line& l, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Point& p, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Circumference& c, Unit accuracy) const;
    // What of the chain lies in it.
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Circle& c, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const CircleSlice& s, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Triangle& t, Unit accuracy) const;
    std::vector<PolyArcIntersection> GetIntersectionsWith(const Box& b, Unit accuracy) const;

    // Points along the chain: at most an angle apart on curved edges, or with chords no farther than `error` from them.
    // A closed list ends with the first point again; that of an open chain ends with its last vertex. A curved edge
    // that would bring the list beyond `maxCount` points throws k_BudgetExceeded.
    std::vector<Point> GetApproximationPoints(Angle maxStep, bool closed, int maxCount) const;
    std::vector<Point> GetApproximationPointsByError(Unit error, bool closed, int maxCount) const;
    // Appends points as the settings say, and answers how many.
    int GetApproximationPoints(bool lastPointToo, const CurveApproximation& settings,
                               std::vector<Point>& points) const {
        return GetApproximationPoints_G(GetEdges(), lastPointToo, settings, points);
    }

    // The ends of all these pieces, sorted and without exact duplicates; of a chain's own that lie within the accuracy
    // of each other one.
    std::vector<Point> GetIntersectionPointsWith(const PolyArc& other, Unit accuracy) const;
    std::vector<Point> GetSelfIntersectionPoints(Unit accuracy) const;

    // Gives the chain, or both chains, a vertex wherever they come within the accuracy of each other or of themselves.
    // Vertices that are so near become one, and edges that run together equal. True when that changed something.
    bool SplitAtSelfIntersections(Unit accuracy);
    bool SplitAtIntersectionsWith(PolyArc& other, Unit accuracy);
    // Appends the open pieces between these vertices; closed chains are also cut where they start. A chain that meets
    // nothing is appended as it is. True when it meets itself, or the two each other, if only at their ends.
    bool SplitIntoPieces(Unit accuracy, std::vector<PolyArc>& pieces) const;
    bool SplitIntoPiecesWith(const PolyArc& other, Unit accuracy, std::vector<PolyArc>& pieces,
                             std::vector<PolyArc>& otherPieces) const;
    // The chain with some of its edges cut at points, as by `Arc::Split`; and the open pieces between these points.
    using SplitPoints = std::map<Iterator, std::vector<Point>>;
    PolyArc SplitEdgesAt(const SplitPoints& cuts) const;
    void SplitIntoPiecesAt(const SplitPoints& cuts, std::vector<PolyArc>& pieces) const;

    // Other chains from this one

    PolyArc GetImage(const Motion& motion) const;
    using Relations::GetScaled;
    // Curved edges become straight edges within the accuracy of their ellipse, unless both factors are equal.
    PolyArc GetScaled(const Point& center, double x_scale, double y_scale, Unit accuracy) const;
    PolyArc GetReversed() const;
    // An open chain followed by another. Its last edge is stretched to where the other starts.
    PolyArc Append(const PolyArc& other) const;
    // The last edge is stretched to the start of the first.
    PolyArc GetClosed() const;
    // The edges from one iterator up to another, open.
    PolyArc GetSubChain(Iterator from, const Iterator& to) const;
    PolyArc SnapToGrid(Unit grid) const;  // a step of 0 changes nothing

    // The chain with every edge replaced by edit(edge): under all edits that keep the number of edges. Success tells
    // that an edge changed.
    template <class F>
    SuccessValue_T<PolyArc> MapEdges(F edit) const;

    // Replaces runs of edges that are straight within the accuracy by their chords, and with `merge` also edges that
    // fold back. Those that run along a protected arc stay as they are.
    SuccessValue_T<PolyArc> Simplify(Unit accuracy, const std::vector<Arc>& protectedArcs, Unit protectionAccuracy,
                                     bool merge) const;
    // Joins neighbours that one arc can replace: all, or those of which one is no longer than `minLength`; this
    // succeeds for a single edge, too.
    SuccessValue_T<PolyArc> MergeEdges(Unit accuracy) const;
    SuccessValue_T<PolyArc> UniteEdges(Unit accuracy) const { return MergeEdges(accuracy); }
    bool CanMergeEdges(Unit accuracy) const { return MergeEdges(accuracy).m_Success; }
    SuccessValue_T<PolyArc> MergeShortEdges(Unit minLength, Unit accuracy, Unit jointTolerance) const;

    // Moves every vertex within the accuracy of the point onto it. `found` tells whether there was one.
    PolyArc SnapVertexToPoint(const Point& p, Unit accuracy, bool* found = nullptr) const;
    // The same for the start of an arc, or else its end.
    PolyArc SnapToArcEnds(const Arc& arc, Unit accuracy, bool* found = nullptr) const;
    // The same for both ends of each of the arcs in turn.
    PolyArc SnapToArcs(std::span<const Arc> arcs, Unit accuracy, bool* found = nullptr) const;
    // Edges and vertices as `Arc` snaps them; the last does the vertices first, then the edges.
    SuccessValue_T<PolyArc> SnapVerticesToPoints(const PointTree& points, Unit accuracy) const;
    SuccessValue_T<PolyArc> SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const;
    SuccessValue_T<PolyArc> SnapEdgesToArcs(const EdgeTree& arcs, Unit accuracy) const;
    SuccessValue_T<PolyArc> SnapToArcs(const EdgeTree& arcs, Unit accuracy) const;
    // Cuts the edges at the points that lie on them within the accuracy, and moves them there.
    SuccessValue_T<PolyArc> SplitEdgesAtPoints(const PointTree& points, Unit accuracy) const;
    // Makes edges that run along an earlier one within the accuracy, either way, equal to it; or also to one of
    // `others`, to which the edges are added then.
    SuccessValue_T<PolyArc> MergeCoincidentEdges(Unit accuracy) const;
    SuccessValue_T<PolyArc> MergeCoincidentEdges(Unit accuracy, EdgeTree& others) const;

    // The named bool "closed" and the block "edges" with a block "edge" for each. Reading answers k_ItemRead,
    // or k_ItemBad and leaves the chain as it was; by name k_ItemMissing when there is no such block.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    io::ReadError ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block) const;
    bool WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const;

    // Prints while geometry debugging is on.
    void DebugPrint(const AString& title) const;

private:
    RefCounter_T<ItemStore<Arc>> m_ImplRefCounter;  // null without edges
    OpenClosed m_OpenClosed;
};

// The storage of the edges, and a place in it.
using AvlPolyArcImplementation = ItemStore<Arc>;
using AvlPolyArcIteratorImplementation = PolyArc::Iterator;

struct PolyArcIntersection {  // a common piece of two chains; the second edge is null when the other shape is none
    Arc m_Arc;
    bool m_SameDirection = true;
    PolyArc::Iterator first, second;
};

// Both ends of every piece, sorted and without exact duplicates.
std::vector<Point> GetPieceEndPoints_G(const std::vector<PolyArcIntersection>& pieces);

void DumpPolyArc_G(const PolyArc& chain);  // prints whether geometry debugging is on or off

// Whether a closed chain may bound a polygon: it does not run clockwise, and where it touches itself its region does
// not overlap itself. Chains of more than 20 edges are taken to be good.
bool IsGoodPolygonContour_G(const PolyArc& chain, Unit accuracy);
bool IsGoodPolygonContour_G(const std::vector<Arc>& arcs, Unit accuracy);  // which must form a closed sequence, too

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
