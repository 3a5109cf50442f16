/*
 * Cuts chains where they meet themselves or each other, or at given points. The result is either
 * the whole chain with new vertices or a list of open pieces. For meetings, ChainPieces puts the
 * edges of all chains into one list, has ArcPieces cut them together and finds the pieces of a
 * chain by its index. It only refers to the chains it is given, so functions that overwrite their
 * chains pass it copies.
 */
#include <algorithm>

#include "math/geometry/ArcSplit.h"
#include "math/geometry/Box.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/PolyArcGraph.h"
#include "math/geometry/Polygon.h"
#include "plinth/Report.h"

namespace geom {

namespace {

// Chains cut wherever they meet themselves or each other.
class ChainPieces {
public:
    ChainPieces(std::span<const PolyArc> chains, Unit accuracy)
        : m_Chains(chains), m_Pieces(CollectEdges(chains), accuracy) {
        // Chains of 4 and 3 edges give 0, 4, 7, so chain 1 owns edges 4 to 6. A chain without
        // edges gets an empty range.
        for (const PolyArc& chain : chains) m_First.push_back(m_First.back() + chain.GetEdges().size());
    }

    // The whole chain with its new vertices. A chain that would vanish stays as it is.
    SuccessValue_T<PolyArc> GetChain(size_t index) const {
        std::vector<Arc> edges;
        ForEachPiece(index, [&](const Arc& piece, bool) { edges.push_back(piece); });
        const PolyArc& chain = m_Chains[index];
        if (edges.empty() || std::ranges::equal(edges, chain.GetEdges())) return {false, chain};
        return {true, PolyArc(chain.GetOpenClosed(), std::move(edges))};
    }

    // The open pieces between the vertices where something meets the chain. Without success the only piece is the whole
    // chain.
    SuccessValue_T<std::vector<PolyArc>> GetPieces(size_t index) const {
        // Starts with one empty run, so that back() is valid at the first piece.
        std::vector<std::vector<Arc>> runs(1);
        bool isMet = false;
        ForEachPiece(index, [&](const Arc& piece, bool isMetAtStart) {
            // A meeting at the very start of the chain finds the run still empty and opens no
            // second one.
            if (isMetAtStart && !runs.back().empty()) runs.emplace_back();
            runs.back().push_back(piece);
            isMet |= isMetAtStart;
        });
        // The chain may still have gained vertices that do not count as meetings, so it comes from
        // GetChain, which also keeps a chain that would vanish.
        if (!isMet) return {false, {GetChain(index).m_Value}};
        std::vector<PolyArc> pieces;
        // The last run is not joined to the first. A closed chain met once, away from its first
        // vertex, gives two open pieces: from the first vertex to the meeting and from there back.
        for (std::vector<Arc>& run : runs) pieces.emplace_back(k_Open, std::move(run));
        return {true, std::move(pieces)};
    }

private:
    static std::vector<Arc> CollectEdges(std::span<const PolyArc> chains) {
        std::vector<Arc> edges;
        for (const PolyArc& chain : chains) edges.insert(edges.end(), chain.GetEdges().begin(), chain.GetEdges().end());
        return edges;
    }

    template <class F>
    void ForEachPiece(size_t index, F visit) const {
        for (size_t edge = m_First[index]; edge < m_First[index + 1]; ++edge)
            for (size_t i = 0; i < m_Pieces.GetPieces(edge).size(); ++i)
                visit(m_Pieces.GetPieces(edge)[i], m_Pieces.IsMetAtStart(edge, i));
    }

    // Only a view: the chains must outlive this object.
    std::span<const PolyArc> m_Chains;
    ArcPieces m_Pieces;                 // the pieces of all edges of the chains
    std::vector<size_t> m_First = {0};  // the first edge of each chain, and the end of the last chain
};

bool Replace_F(PolyArc& chain, SuccessValue_T<PolyArc> split) {
    chain = std::move(split.m_Value);
    // Only m_Value has been moved from, so m_Success can still be read.
    return split.m_Success;
}

void Append_F(std::vector<PolyArc>& to, std::vector<PolyArc> chains) {
    to.insert(to.end(), std::make_move_iterator(chains.begin()), std::make_move_iterator(chains.end()));
}

}  // namespace

// One chain, or two

bool PolyArc::SplitAtSelfIntersections(Unit accuracy) {
    const std::vector<PolyArc> chains = {*this};
    return Replace_F(*this, ChainPieces(chains, accuracy).GetChain(0));
}

bool PolyArc::SplitAtIntersectionsWith(PolyArc& other, Unit accuracy) {
    // The span needs the chains side by side in memory. The copies also keep their edges while
    // *this is replaced below.
    const std::vector<PolyArc> chains = {*this, other};
    const ChainPieces pieces(chains, accuracy);
    const bool isChanged = Replace_F(*this, pieces.GetChain(0));
    // Replace_F stands before isChanged because || would otherwise skip it, and `other` would miss
    // its new vertices.
    return Replace_F(other, pieces.GetChain(1)) || isChanged;
}

bool PolyArc::SplitIntoPieces(Unit accuracy, std::vector<PolyArc>& pieces) const {
    // The chain is not changed here, so a view of it does without a copy.
    auto [isSplit, found] = ChainPieces({this, 1}, accuracy).GetPieces(0);
    Append_F(pieces, std::move(found));
    return isSplit;
}

bool PolyArc::SplitIntoPiecesWith(const PolyArc& other, Unit accuracy, std::vector<PolyArc>& pieces,
                                  std::vector<PolyArc>& otherPieces) const {
    // The widest of the three tolerances decides, so even with accuracy 0 the chains' own epsilons
    // count.
    if (!IntersectsWith(other, std::max({accuracy, GetEpsilon(), other.GetEpsilon()}))) {
        pieces.push_back(*this);
        otherPieces.push_back(other);
        return false;
    }
    const std::vector<PolyArc> chains = {*this, other};
    const ChainPieces found(chains, accuracy);
    Append_F(pieces, found.GetPieces(0).m_Value);
    Append_F(otherPieces, found.GetPieces(1).m_Value);
    // True tells that the chains meet, even if neither of them was cut.
    return true;
}

PolyArc PolyArc::SplitEdgesAt(const SplitPoints& cuts) const {
    if (cuts.empty()) return *this;
    std::vector<Arc> edges;
    for (Iterator edge = begin(); edge != end(); ++edge) {
        const auto found = cuts.find(edge);
        // An edge without cuts is taken over as it is.
        const std::vector<Arc> pieces = found == cuts.end() ? std::vector{*edge} : edge->Split(found->second);
        edges.insert(edges.end(), pieces.begin(), pieces.end());
    }
    return PolyArc(m_OpenClosed, std::move(edges));
}

void PolyArc::SplitIntoPiecesAt(const SplitPoints& cuts, std::vector<PolyArc>& pieces) const {
    // Without cuts a closed chain stays closed; with cuts every piece is open, and the last is not
    // joined to the first.
    if (cuts.empty()) return pieces.push_back(*this);
    std::vector<Arc> run;
    const auto finish = [&] {
        // The exchange leaves the run empty for the next piece. An empty run adds nothing, so
        // finish may be called twice at one vertex.
        if (!run.empty()) pieces.emplace_back(k_Open, std::exchange(run, {}));
    };
    for (Iterator edge = begin(); edge != end(); ++edge) {
        const auto found = cuts.find(edge);
        const std::vector<Point> points = found == cuts.end() ? std::vector<Point>() : found->second;
        // Cuts are compared exactly, without an accuracy, so a cut must equal the end of a piece
        // to end the run.
        const auto isCut = [&](Point p) { return std::ranges::find(points, p) != points.end(); };
        for (const Arc& piece : edge->Split(points)) {
            if (isCut(piece.GetStart())) finish();
            run.push_back(piece);
        }
        // A cut at the end of the edge starts none of its pieces, and the next edge may have no
        // cuts of its own to look up.
        if (isCut(edge->GetEnd())) finish();
    }
    finish();
}

std::vector<Point> PolyArc::GetIntersectionPointsWith(const PolyArc& other, Unit accuracy) const {
    return GetPieceEndPoints_G(GetIntersectionsWith(other, accuracy));
}

std::vector<Point> PolyArc::GetSelfIntersectionPoints(Unit accuracy) const {
    std::vector<Point> points = MergeClosePoints_G(GetPieceEndPoints_G(GetSelfIntersections(accuracy)), accuracy);
    // Needed again because the merge comes after the sorting in GetPieceEndPoints_G.
    SortUnique_T(points);
    return points;
}

std::vector<Point> GetPieceEndPoints_G(const std::vector<PolyArcIntersection>& pieces) {
    std::vector<Point> points;
    points.reserve(2 * pieces.size());
    for (const PolyArcIntersection& piece : pieces) {
        points.push_back(piece.m_Arc.GetStart());
        points.push_back(piece.m_Arc.GetEnd());
    }
    // An intersection in a single point has its start and end there, and leaves one point here.
    SortUnique_T(points);
    return points;
}

// Many chains

bool SplitPolyArcsAtIntersections_G(const std::vector<PolyArc>& chains, Unit accuracy, std::vector<PolyArc>& split) {
    const ChainPieces found(chains, accuracy);
    std::vector<PolyArc> pieces;
    // The result is cleared before `chains` is read again, so the two must be different vectors.
    split.clear();
    for (size_t i = 0; i < chains.size(); ++i) {
        auto [isSplit, parts] = found.GetPieces(i);
        // A chain that was cut leaves an empty closed chain in its place, so the index of every
        // input chain stays valid. If the second of three chains is cut in two, the result has
        // five entries: chain, empty, chain, piece, piece.
        split.push_back(isSplit ? PolyArc(k_Closed) : parts.front());
        if (isSplit) Append_F(pieces, std::move(parts));
    }
    const bool isAnySplit = !pieces.empty();
    Append_F(split, std::move(pieces));
    return isAnySplit;
}

bool SplitAndJoinPolyArcs_G(const std::vector<PolyArc>& chains, Unit accuracy, std::vector<PolyArc>& joined) {
    const bool isSplit = SplitPolyArcsAtIntersections_G(chains, accuracy, joined);
    bool isClosed = false;
    PolyArcGraph graph(joined, accuracy, /*closeFirst=*/true, isClosed);
    const bool isPaired = graph.AssignVertices(/*useHint=*/true), isLooped = graph.CloseLoops();
    // JoinAtVertices stands first so that it runs whatever the flags say; the other steps have
    // already run.
    return graph.JoinAtVertices() || isLooped || isPaired || isClosed || isSplit;
}

bool SplitChainsAtIntersections_G(std::vector<PolyArc>& chains, std::vector<PolyArc>& others, Unit accuracy) {
    // Only chains that reach the other shape take part.
    std::vector<PolyArc*> meeting;
    std::vector<bool> isMet(others.size());
    const ItemStore<PolyArc> index(others);
    for (PolyArc& chain : chains) {
        bool meets = false;
        index.ForEachNear(chain.GetBBox().GetExpanded(accuracy), [&](size_t i) {
            // The costly test is skipped only when it can tell nothing new: this chain already
            // meets another, and others[i] is already marked.
            if ((meets && isMet[i]) || !chain.IntersectsWith(others[i], accuracy)) return true;
            meets = isMet[i] = true;
            return true;
        });
        // The pointers stay valid because neither vector changes its size below.
        if (meets) meeting.push_back(&chain);
    }
    for (size_t i = 0; i < others.size(); ++i)
        if (isMet[i]) meeting.push_back(&others[i]);

    std::vector<PolyArc> before;
    for (const PolyArc* chain : meeting) before.push_back(*chain);
    const ChainPieces pieces(before, accuracy);
    bool isChanged = false;
    // With |= every chain is replaced, also after the first change.
    for (size_t i = 0; i < meeting.size(); ++i) isChanged |= Replace_F(*meeting[i], pieces.GetChain(i));
    return isChanged;
}

bool Polygon::SplitAtIntersectionsWith(Polygon& other, Unit accuracy) {
    static constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};
    // Works on copies, so both polygons keep their contours until the new ones have been checked.
    PolyArc c1 = m_PolyArc, c2 = other.m_PolyArc;
    c1.DebugPrint(L"\n\nbefore split c1");
    c2.DebugPrint(L"\n\nbefore split c2");
    if (!c1.SplitAtIntersectionsWith(c2, accuracy)) return false;
    c1.DebugPrint(L"\n\nafter split c1");
    c2.DebugPrint(L"\n\nafter split c2");
    Assert(IsGoodPolygonContour_G(c1, accuracy) && IsGoodPolygonContour_G(c2, accuracy),
           "!\"This should never happen!\"");
    m_PolyArc = std::move(c1);
    other.m_PolyArc = std::move(c2);
    return true;
}

}  // namespace geom
