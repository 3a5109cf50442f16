#include "math/geometry/PolyArcGraph.h"

#include <algorithm>
#include <queue>
#include <unordered_map>

#include "math/geometry/Box.h"

namespace geom {

static Box GetBBox_F(const std::vector<PolyArc>& chains) {
    Box box;
    for (const PolyArc& chain : chains) box = box | chain.GetBBox();
    return box;
}

PolyArcGraph::PolyArcGraph(std::vector<PolyArc>& pieces, Unit tolerance, bool closeFirst, bool& closedAny)
    : m_Pieces(pieces),
      m_Vertices(std::max(tolerance, GetBBox_F(pieces).GetEpsilon()), GetBBox_F(pieces), 2 * pieces.size()),
      m_GraphEdges(pieces.size()) {
    closedAny = false;
    for (End i = 0; i < GetEndCount(); i += 2) {
        PolyArc& piece = pieces[i / 2];
        if (piece.empty() || piece.GetOpenClosed() == k_Closed) continue;
        // A slanting piece may be longer than the tolerance and still a point by its box. It takes part only if it
        // leads from one vertex to another: without such pieces, curves of short chords would have gaps.
        const Point first = piece.GetFirstVertex(), last = piece.GetLastVertex();
        const bool isPoint = piece.IsPoint(tolerance);
        if (isPoint && first.GetDistance(last) <= tolerance) continue;
        const uint32_t start = AddVertex(first), end = AddVertex(last);
        if (isPoint && start == end) continue;
        const bool isRing = start == end || (!isPoint && first.IsEqualTo(last, tolerance));
        if (isRing && closeFirst) {
            piece = piece.GetClosed();
            closedAny = true;
        } else {
            const Unit length = piece.GetLength();
            PolyArcGraphEdge& edge = m_GraphEdges[i / 2];
            edge.m_PolyArc = piece;
            edge.SetVertexAtEnd(i, start, length);
            edge.SetVertexAtEnd(i + 1, isRing ? k_None : end, length);
        }
    }
    for (End end = GetEndCount(); end-- > 0;)
        if (IsFree(end)) m_GraphVertices[GetVertex(end)].AttachEdge(m_GraphEdges[end / 2], end);
}

uint32_t PolyArcGraph::AddVertex(Point point) {
    const uint32_t vertex = m_Vertices.EnterByAxis(point);
    if (vertex == m_GraphVertices.size()) m_GraphVertices.emplace_back();
    return vertex;
}

std::vector<PolyArcGraph::End> PolyArcGraph::FindNearestEntries(uint32_t vertex) const {
    std::vector<End> ends;
    for (End end = m_GraphVertices[vertex].m_FirstEnd; end != k_None; end = At(end).m_Next)
        if (IsFree(end)) ends.push_back(end);
    return ends;
}

Vector PolyArcGraph::GetLeavingDirection(End end) const {
    const std::span<const Arc> edges = m_GraphEdges[end / 2].m_PolyArc.GetEdges();
    return end % 2 == 0 ? edges.front().GetStartTangent() : -edges.back().GetEndTangent();
}

// A path has reached a vertex at the end `arrival` of a strand. Returns the ends at which it can go on from there.
std::vector<PolyArcGraph::End> PolyArcGraph::FindContinuations(End arrival) const {
    std::vector<End> ends = FindNearestEntries(GetVertex(arrival));
    const bool isCrossing = ends.size() > 3;
    std::erase_if(ends, [&](End end) { return end == arrival || !LeadsOn(end); });
    if (!isCrossing || ends.size() <= 2) return ends;
    const Vector back = GetLeavingDirection(arrival);
    const auto getAngle = [&](End end) { return back.GetAngleTo(GetLeavingDirection(end), k_CCW); };
    const auto [next, last] =
        std::ranges::minmax_element(ends, [&](End a, End b) { return getAngle(a) < getAngle(b); });
    return {*next, *last};
}

// Passes

bool PolyArcGraph::AssignVertices(bool useHint) {
    if (!useHint) return false;
    bool isAnyJoined = false;
    for (uint32_t vertex = 0; vertex < m_GraphVertices.size(); ++vertex) isAnyJoined |= MergeAtPoint(vertex);
    if (isAnyJoined) WriteStrands();
    return isAnyJoined;
}

bool PolyArcGraph::CloseLoops() {
    bool isAnyJoined = false;
    // A search from a dead end would look at everything, in vain.
    std::vector<bool> isDeadEnd(GetEndCount());
    std::vector<uint32_t> counts(m_GraphVertices.size());
    for (End end = 0; end < GetEndCount(); ++end)
        if (IsFree(end) && LeadsOn(end)) ++counts[GetVertex(end)];
    for (uint32_t vertex = 0; vertex < counts.size(); ++vertex) MarkDeadEnds(vertex, counts, isDeadEnd);

    for (End start = 0; start < GetEndCount(); ++start) {
        if (!IsFree(start) || !LeadsOn(start) || isDeadEnd[start]) continue;
        const std::vector<End> loop = FindShortestLoop(start);
        if (loop.empty()) continue;
        for (const End next : loop) MergeEdges(At(start).m_FarEnd, next);
        isAnyJoined = true;
        // The closed loop takes two ends from each of its vertices, which may leave new dead ends.
        for (const End next : loop) counts[GetVertex(next)] -= 2;
        counts[GetVertex(start)] -= 2;
        for (const End next : loop) MarkDeadEnds(GetVertex(next), counts, isDeadEnd);
        MarkDeadEnds(GetVertex(start), counts, isDeadEnd);
    }
    if (isAnyJoined) WriteStrands();
    return isAnyJoined;
}

bool PolyArcGraph::JoinAtVertices() {
    bool isAnyJoined = false;
    for (End end = 0; end < GetEndCount(); ++end)
        while (IsFree(end ^ 1) && LeadsOn(end ^ 1)) {  // each piece grows at its start first
            const End last = At(end ^ 1).m_FarEnd;
            const std::vector<End> next = FindContinuations(last);
            if (next.empty()) break;
            MergeEdges(last, next.front());
            isAnyJoined = true;
        }
    if (isAnyJoined) WriteStrands();
    return isAnyJoined;
}

// Marks both ends of the strand that alone may lie in a loop at this vertex: the vertex is a dead end. Goes on at the
// far end of the strand, where this may leave another dead end. `counts` tells for each vertex how many ends of strands
// there may lie in a loop.
void PolyArcGraph::MarkDeadEnds(uint32_t vertex, std::vector<uint32_t>& counts, std::vector<bool>& isDeadEnd) const {
    while (counts[vertex] == 1) {
        End last = m_GraphVertices[vertex].m_FirstEnd;
        while (!IsFree(last) || !LeadsOn(last) || isDeadEnd[last]) last = At(last).m_Next;
        const End far = At(last).m_FarEnd;
        isDeadEnd[last] = isDeadEnd[far] = true;
        --counts[vertex];
        vertex = GetVertex(far);
        --counts[vertex];
    }
}

// Looks for the shortest way from the far end of a strand back to its start. Returns the ends by which this way leaves
// each vertex, or none when there is no way or when it passes a vertex twice.
std::vector<PolyArcGraph::End> PolyArcGraph::FindShortestLoop(End start) const {
    if (FindNearestEntries(GetVertex(start)).size() < 2) return {};
    struct Step {
        Unit m_Length;
        End m_From;  // the arrival before this one
    };
    std::unordered_map<End, Step> steps;  // by the end at which a way arrives
    using Arrival = std::pair<double, End>;
    std::priority_queue<Arrival, std::vector<Arrival>, std::greater<>> waiting;
    const End first = At(start).m_FarEnd;
    steps[first] = {0, k_None};
    waiting.emplace(0, first);
    End arrival = k_None;
    while (!waiting.empty() && arrival == k_None) {
        const auto [length, end] = waiting.top();
        waiting.pop();
        if (length > steps[end].m_Length.ToDouble()) continue;
        if (GetVertex(end) == GetVertex(start)) {
            arrival = end;
            break;
        }
        for (const End next : FindContinuations(end)) {
            const End reached = At(next).m_FarEnd;
            const Unit way = length + At(next).m_Length;
            if (next == first || reached == first) continue;
            const auto [found, isNew] = steps.try_emplace(reached, Step{way, end});
            if (!isNew && found->second.m_Length <= way) continue;
            found->second = {way, end};
            waiting.emplace(way.ToDouble(), reached);
        }
    }

    std::vector<End> loop;
    std::vector<uint32_t> vertices;
    for (End end = arrival; end != k_None && end != first; end = steps[end].m_From) {
        loop.push_back(At(end).m_FarEnd);
        vertices.push_back(GetVertex(end));
    }
    std::ranges::sort(vertices);
    if (std::ranges::adjacent_find(vertices) != vertices.end()) return {};
    std::ranges::reverse(loop);
    return loop;
}

// Strands

bool PolyArcGraph::MergeAtPoint(uint32_t vertex) {
    const std::vector<End> ends = FindNearestEntries(vertex);
    if (ends.size() != 2) return false;
    MergeEdges(ends[0], ends[1]);
    return true;
}

void PolyArcGraph::MergeEdges(End one, End other) {
    const End far = At(one).m_FarEnd, otherFar = At(other).m_FarEnd;
    At(one).m_Linked = other;
    At(other).m_Linked = one;
    if (far == other) return;  // the strand is closed
    At(far).m_FarEnd = otherFar;
    At(otherFar).m_FarEnd = far;
    At(far).m_Length = At(otherFar).m_Length = At(far).m_Length + At(otherFar).m_Length;
    if (GetVertex(far) == GetVertex(otherFar)) MergeEdges(far, otherFar);
}

void PolyArcGraph::WriteStrands() {
    std::vector<bool> isWritten(m_Pieces.size());
    for (uint32_t i = 0; i < m_Pieces.size(); ++i) {
        if (At(2 * i).m_Linked == k_None && At(2 * i + 1).m_Linked == k_None) continue;
        m_Pieces[i] = isWritten[i] ? PolyArc(k_Open) : MakeStrand(i, isWritten);
    }
}

// The strand that holds a piece, in the direction of this piece. A closed strand starts with it.
PolyArc PolyArcGraph::MakeStrand(uint32_t piece, std::vector<bool>& isWritten) const {
    const auto getBefore = [this](End end) { return At(end).m_Linked == k_None ? k_None : At(end).m_Linked ^ 1; };
    End first = 2 * piece;
    while (getBefore(first) != k_None && getBefore(first) != 2 * piece) first = getBefore(first);
    const bool isClosed = getBefore(first) != k_None;
    if (isClosed) first = 2 * piece;

    std::vector<Arc> edges;
    End end = first;
    do {
        isWritten[end / 2] = true;
        const std::span<const Arc> next = m_GraphEdges[end / 2].m_PolyArc.GetEdges();
        MoveSequenceEnd_G(edges, end % 2 == 0 ? next.front().GetStart() : next.back().GetEnd());
        if (end % 2 == 0)
            edges.insert(edges.end(), next.begin(), next.end());
        else
            std::transform(next.rbegin(), next.rend(), std::back_inserter(edges),
                           [](const Arc& arc) { return arc.GetReversed(); });
        end = At(end ^ 1).m_Linked;
    } while (end != k_None && end != first);
    const PolyArc strand(k_Open, std::move(edges));
    return isClosed ? strand.GetClosed() : strand;
}

}  // namespace geom
