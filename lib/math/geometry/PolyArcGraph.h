#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "math/geometry/PolyArc.h"
#include "math/geometry/detail/EdgeNet.h"

namespace geom {

// A piece in a `PolyArcGraph`. Piece i has two ends, numbered 2i and 2i + 1. Ends that have been joined are linked. An
// open strand of joined pieces has two free ends, and each of them knows the other.
struct PolyArcGraphEdge {
    using End = uint32_t;
    static constexpr End k_None = ~0u;
    struct EndInfo {
        uint32_t m_Vertex = k_None;
        End m_Linked = k_None;
        End m_FarEnd = k_None;
        End m_Next = k_None;  // the next end at the same vertex
        Unit m_Length = 0;    // the length of the strand
    };

    // Puts a free end at a vertex. The piece is still a strand of its own, so `length` is the length of the piece.
    void SetVertexAtEnd(End end, uint32_t vertex, Unit length) {
        m_Ends[end % 2] = {vertex, k_None, end ^ 1, k_None, length};
    }

    PolyArc m_PolyArc;  // as it was given
    EndInfo m_Ends[2];
};

// A vertex is where ends meet. It holds the head of the list of these ends.
struct PolyArcGraphVertex {
    void AttachEdge(PolyArcGraphEdge& edge, PolyArcGraphEdge::End end) {
        edge.m_Ends[end % 2].m_Next = std::exchange(m_FirstEnd, end);
    }

    PolyArcGraphEdge::End m_FirstEnd = PolyArcGraphEdge::k_None;
};

// Joins open pieces of chains whose ends differ by no more than a tolerance on each axis. Pieces that form a loop
// become a closed chain. The graph works on the caller's vector, which must outlive it: the first piece of each joined
// chain becomes that chain, in its own direction, and the others become empty. Call the three passes in the order in
// which they are declared; each returns whether it joined anything.
class PolyArcGraph {
public:
    // Empty pieces and closed pieces take no part. Neither does a piece that is a point within the tolerance. But a
    // slanting one can still be longer than the tolerance. It takes part if it leads from one vertex to another. With
    // `closeFirst` every piece whose own ends meet is closed; `closedAny` tells whether there was one. Without
    // `closeFirst` such a piece stays open, and only `AssignVertices` can join it to another one.
    PolyArcGraph(std::vector<PolyArc>& pieces, Unit tolerance, bool closeFirst, bool& closedAny);

    // With the hint, joins the ends wherever exactly two of them meet. Without it this pass does nothing, and such ends
    // are left to the other passes.
    bool AssignVertices(bool useHint);
    // Joins the shortest loop through each piece. Where more than three ends meet, a loop can only go on with the next
    // piece to its left or to its right.
    bool CloseLoops();
    // Joins the remaining pieces end to end wherever their ends still meet.
    bool JoinAtVertices();

private:
    using End = PolyArcGraphEdge::End;
    using EndInfo = PolyArcGraphEdge::EndInfo;
    static constexpr End k_None = PolyArcGraphEdge::k_None;

    End GetEndCount() const { return End(2 * m_GraphEdges.size()); }
    EndInfo& At(End end) { return m_GraphEdges[end / 2].m_Ends[end % 2]; }
    const EndInfo& At(End end) const { return m_GraphEdges[end / 2].m_Ends[end % 2]; }
    bool IsFree(End end) const { return At(end).m_Vertex != k_None && At(end).m_Linked == k_None; }
    bool LeadsOn(End end) const { return IsFree(At(end).m_FarEnd); }  // whether the far end of its strand is free
    uint32_t GetVertex(End end) const { return At(end).m_Vertex; }
    std::vector<End> FindNearestEntries(uint32_t vertex) const;  // the free ends at the vertex
    std::vector<End> FindContinuations(End arrival) const;
    void MarkDeadEnds(uint32_t vertex, std::vector<uint32_t>& counts, std::vector<bool>& isDeadEnd) const;
    std::vector<End> FindShortestLoop(End start) const;
    Vector GetLeavingDirection(End end) const;

    uint32_t AddVertex(Point point);     // or finds the vertex that is there
    bool MergeAtPoint(uint32_t vertex);  // joins the ends if just two meet there
    void MergeEdges(End one, End other);
    void WriteStrands();
    PolyArc MakeStrand(uint32_t piece, std::vector<bool>& isWritten) const;

    std::vector<PolyArc>& m_Pieces;
    VertexGrid m_Vertices;
    std::vector<PolyArcGraphEdge> m_GraphEdges;       // one for each piece
    std::vector<PolyArcGraphVertex> m_GraphVertices;  // in the order of their numbers in the grid
};

// Cuts chains wherever they meet themselves or each other. `split` first has an entry for each chain: the chain itself
// when nothing meets it, else an empty closed chain. Then follow the open pieces of the chains that were cut. Returns
// whether there are such pieces.
bool SplitPolyArcsAtIntersections_G(const std::vector<PolyArc>& chains, Unit accuracy, std::vector<PolyArc>& split);
// The same, but then joins all open pieces again. Returns whether anything was cut or joined. Lines that are drawn
// twice must be dropped first: two equal pieces may be joined into a loop without area, and then outlines have gaps.
bool SplitAndJoinPolyArcs_G(const std::vector<PolyArc>& chains, Unit accuracy, std::vector<PolyArc>& joined);

}  // namespace geom
