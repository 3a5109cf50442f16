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
      m_Ends(2 * pieces.size()) {
    closedAny = false;
    for (End i = 0; i < m_Ends.size(); i += 2) {
        PolyArc& piece = pieces[i / 2];
        if (piece.empty() || piece.GetOpenClosed() == k_Closed || piece.IsPoint(tolerance)) continue;
        const uint32_t start = m_Vertices.Enter(piece.GetFirstVertex()), end = m_Vertices.Enter(piece.GetLastVertex());
        const bool isRing = start == end || piece.GetFirstVertex().IsEqualTo(piece.GetLastVertex(), tolerance);
        if (isRing && closeFirst) {
            piece = piece.GetClosed();
            closedAny = true;
        } else {
            const Unit length = piece.GetLength();
            m_Ends[i] = {start, k_None, i + 1, k_None, length};
            m_Ends[i + 1] = {isRing ? k_None : end, k_None, i, k_None, length};
        }
    }
    m_Original = pieces;
    m_FirstEnds.assign(m_Vertices.GetPoints().size(), k_None);
    for (End end = End(m_Ends.size()); end-- > 0;)
        if (IsFree(end)) m_Ends[end].m_Next = std::exchange(m_FirstEnds[GetVertex(end)], end);
}

std::vector<PolyArcGraph::End> PolyArcGraph::GetFreeEnds(uint32_t vertex) const {
    std::vector<End> ends;
    for (End end = m_FirstEnds[vertex]; end != k_None; end = m_Ends[end].m_Next)
        if (IsFree(end)) ends.push_back(end);
    return ends;
}

Vector PolyArcGraph::GetLeavingDirection(End end) const {
    const std::span<const Arc> edges = m_Original[end / 2].GetEdges();
    return end % 2 == 0 ? edges.front().GetStartTangent() : -edges.back().GetEndTangent();
}

// Where a way that arrives may go on.
std::vector<PolyArcGraph::End> PolyArcGraph::GetContinuations(End arrival) const {
    std::vector<End> ends = GetFreeEnds(GetVertex(arrival));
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
    for (uint32_t vertex = 0; vertex < m_FirstEnds.size(); ++vertex) {
        const std::vector<End> ends = GetFreeEnds(vertex);
        if (ends.size() != 2) continue;
        Join(ends[0], ends[1]);
        isAnyJoined = true;
    }
    if (isAnyJoined) WriteStrands();
    return isAnyJoined;
}

bool PolyArcGraph::CloseLoops() {
    bool isAnyJoined = false;
    for (End start = 0; start < m_Ends.size(); ++start) {
        if (!IsFree(start) || !LeadsOn(start)) continue;
        for (const End next : FindShortestLoop(start)) {
            Join(m_Ends[start].m_FarEnd, next);
            isAnyJoined = true;
        }
    }
    if (isAnyJoined) WriteStrands();
    return isAnyJoined;
}

bool PolyArcGraph::JoinAtVertices() {
    bool isAnyJoined = false;
    for (End end = 0; end < m_Ends.size(); ++end)
        while (IsFree(end ^ 1) && LeadsOn(end ^ 1)) {  // each piece grows at its start first
            const End last = m_Ends[end ^ 1].m_FarEnd;
            const std::vector<End> next = GetContinuations(last);
            if (next.empty()) break;
            Join(last, next.front());
            isAnyJoined = true;
        }
    if (isAnyJoined) WriteStrands();
    return isAnyJoined;
}

// The ends by which the shortest way leaves from vertex to vertex that leads from the far end of a strand back to its
// start; none when there is no way, or when it would cross itself.
std::vector<PolyArcGraph::End> PolyArcGraph::FindShortestLoop(End start) const {
    if (GetFreeEnds(GetVertex(start)).size() < 2) return {};
    struct Step {
        Unit m_Length;
        End m_From;  // the arrival before
    };
    std::unordered_map<End, Step> steps;  // by the end at which a way arrives
    using Arrival = std::pair<double, End>;
    std::priority_queue<Arrival, std::vector<Arrival>, std::greater<>> waiting;
    const End first = m_Ends[start].m_FarEnd;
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
        for (const End next : GetContinuations(end)) {
            const End reached = m_Ends[next].m_FarEnd;
            const Unit way = length + m_Ends[next].m_Length;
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
        loop.push_back(m_Ends[end].m_FarEnd);
        vertices.push_back(GetVertex(end));
    }
    std::ranges::sort(vertices);
    if (std::ranges::adjacent_find(vertices) != vertices.end()) return {};
    std::ranges::reverse(loop);
    return loop;
}

// Strands

void PolyArcGraph::Join(End one, End other) {
    const End far = m_Ends[one].m_FarEnd, otherFar = m_Ends[other].m_FarEnd;
    m_Ends[one].m_Linked = other;
    m_Ends[other].m_Linked = one;
    if (far == other) return;  // closed
    m_Ends[far].m_FarEnd = otherFar;
    m_Ends[otherFar].m_FarEnd = far;
    m_Ends[far].m_Length = m_Ends[otherFar].m_Length = m_Ends[far].m_Length + m_Ends[otherFar].m_Length;
    if (GetVertex(far) == GetVertex(otherFar)) Join(far, otherFar);
}

void PolyArcGraph::WriteStrands() {
    std::vector<bool> isWritten(m_Pieces.size());
    for (uint32_t i = 0; i < m_Pieces.size(); ++i) {
        if (m_Ends[2 * i].m_Linked == k_None && m_Ends[2 * i + 1].m_Linked == k_None) continue;
        m_Pieces[i] = isWritten[i] ? PolyArc(k_Open) : MakeStrand(i, isWritten);
    }
}

// The strand in the direction of one of its pieces. A closed one starts with that piece.
PolyArc PolyArcGraph::MakeStrand(uint32_t piece, std::vector<bool>& isWritten) const {
    const auto getBefore = [this](End end) {
        return m_Ends[end].m_Linked == k_None ? k_None : m_Ends[end].m_Linked ^ 1;
    };
    End first = 2 * piece;
    while (getBefore(first) != k_None && getBefore(first) != 2 * piece) first = getBefore(first);
    const bool isClosed = getBefore(first) != k_None;
    if (isClosed) first = 2 * piece;

    std::vector<Arc> edges;
    End end = first;
    do {
        isWritten[end / 2] = true;
        const std::span<const Arc> next = m_Original[end / 2].GetEdges();
        MoveSequenceEnd_G(edges, end % 2 == 0 ? next.front().GetStart() : next.back().GetEnd());
        if (end % 2 == 0)
            edges.insert(edges.end(), next.begin(), next.end());
        else
            std::transform(next.rbegin(), next.rend(), std::back_inserter(edges),
                           [](const Arc& arc) { return arc.GetReversed(); });
        end = m_Ends[end ^ 1].m_Linked;
    } while (end != k_None && end != first);
    const PolyArc strand(k_Open, std::move(edges));
    return isClosed ? strand.GetClosed() : strand;
}

}  // namespace geom
