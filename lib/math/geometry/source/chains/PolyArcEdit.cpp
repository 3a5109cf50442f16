#include <algorithm>

#include "math/geometry/ArcJoin.h"
#include "math/geometry/PolyArc.h"

namespace geom {

// Merging

SuccessValue_T<PolyArc> PolyArc::MergeEdges(Unit accuracy) const {
    auto [isMerged, edges] = MergeArcChain_G({GetEdges().begin(), GetEdges().end()}, m_OpenClosed, accuracy);
    return {isMerged, isMerged ? PolyArc(m_OpenClosed, std::move(edges)) : *this};
}

SuccessValue_T<PolyArc> PolyArc::MergeShortEdges(Unit minLength, Unit accuracy, Unit jointTolerance) const {
    if (GetNumEdges() < 2) return {true, *this};
    auto [isMerged, edges] =
        MergeShortArcs_G({GetEdges().begin(), GetEdges().end()}, m_OpenClosed, minLength, accuracy, jointTolerance);
    return {isMerged, isMerged ? PolyArc(m_OpenClosed, std::move(edges)) : *this};
}

// Simplifying

namespace {

struct ArcWithInfo {
    // In this order: the arc may be replaced, must stay, or was made in place of others.
    enum Kind { k_Free, k_Fixed, k_Made };

    Arc m_Arc;
    Kind m_Kind = k_Free;
    bool m_KeepsEnd = false;  // its end stays a vertex

    bool IsFlatCurve(Unit accuracy) const { return m_Arc.GetHeight() != k_NullUnit && m_Arc.IsSegment(accuracy); }
};

ArcWithInfo MakeStraight_F(const Point& start, const Point& end) {
    return {Arc(start, end), ArcWithInfo::k_Made, true};
}

// Whether an edge has a long part in common with a protected edge. If the protected edge is short, any common part
// counts.
bool IsProtected_F(const Arc& edge, const ItemStore<Arc>& protectedArcs, Unit accuracy) {
    const Unit limit = 100 * accuracy;
    bool isProtected = false;
    protectedArcs.ForEachNear(edge.GetQuickBBox().GetExpanded(accuracy), [&](size_t i) {
        const Arc& other = protectedArcs.GetItems()[i];
        for (const Arc& piece : edge.GetIntersectionsWith(other, accuracy).GetArcs())
            isProtected |= other.GetLength() < limit || piece.GetLength() > limit;
        return !isProtected;
    });
    return isProtected;
}

class Simplifier {
public:
    Simplifier(const PolyArc& chain, std::vector<ArcWithInfo> edges, Unit accuracy)
        : m_Chain(chain),
          m_Edges(std::move(edges)),
          m_IsClosed(chain.GetOpenClosed() == k_Closed),
          m_Accuracy(accuracy) {}

    // Replaces runs of free edges by chords. No point of a run is farther than the accuracy from its chord.
    bool ReduceRuns();
    // Replaces straight neighbours by one edge where the second runs back over the first, or one of them is negligible.
    bool MergeFolds();
    PolyArc MakeChain() const;

private:
    bool ReduceRun(size_t first, size_t end);
    size_t FindFarthest(size_t first, size_t last, Unit& distance) const;
    void ReplaceRuns();
    bool JoinOverStart();
    bool IsFold(const ArcWithInfo& before, const ArcWithInfo& after) const;

    const PolyArc& m_Chain;
    std::vector<ArcWithInfo> m_Edges;
    size_t m_FirstRun = 1;  // how many edges of the chain the first of these stands for
    const bool m_IsClosed;
    const Unit m_Accuracy;
};

bool Simplifier::ReduceRuns() {
    bool isReduced = false;
    size_t first = 0;  // the first edge of the run
    for (size_t i = 0; i < m_Edges.size(); ++i) {
        if (m_Edges[i].m_Kind != ArcWithInfo::k_Fixed) continue;
        m_Edges[i].m_KeepsEnd = true;
        if (i > 0) m_Edges[i - 1].m_KeepsEnd = true;
        isReduced |= ReduceRun(first, i);
        first = i + 1;
    }
    isReduced |= ReduceRun(first, m_Edges.size());
    if (isReduced) ReplaceRuns();
    return JoinOverStart() || isReduced;
}

// Marks the vertices that must stay. Returns whether something between them can go.
bool Simplifier::ReduceRun(size_t first, size_t end) {
    bool isReduced = false;
    std::vector<std::pair<size_t, size_t>> waiting = {{first, end}};
    while (!waiting.empty()) {
        const auto [from, to] = waiting.back();
        waiting.pop_back();
        if (from == to) continue;
        if (from + 1 == to) {
            isReduced |= m_Edges[from].IsFlatCurve(m_Accuracy);
            continue;
        }
        Unit distance;
        const size_t farthest = FindFarthest(from, to - 1, distance);
        if (distance <= m_Accuracy) {
            isReduced = true;
            continue;
        }
        m_Edges[farthest].m_KeepsEnd = true;
        waiting.emplace_back(from, farthest + 1);
        waiting.emplace_back(farthest + 1, to);
    }
    return isReduced;
}

// The edge whose end lies farthest from the chord over a run. The higher of the two bows beside that end is added to
// its distance. If several ends are equally far, a short run takes the first, and a long one the last up to its middle.
// Otherwise a long comb would be divided tooth by tooth, in quadratic time.
size_t Simplifier::FindFarthest(size_t first, size_t last, Unit& distance) const {
    const Segment chord(m_Edges[first].m_Arc.GetStart(), m_Edges[last].m_Arc.GetEnd());
    const auto getBow = [this](size_t i) { return m_Edges[i].m_Arc.GetHeight().GetAbs(); };
    constexpr size_t k_Long = 256;
    const size_t middle = last - first > k_Long ? first + (last - first) / 2 : first;
    size_t farthest = first;
    distance = -1;
    for (size_t i = first; i <= last; ++i) {
        const Unit bow = i < last ? std::max(getBow(i), getBow(i + 1)) : getBow(i);
        const Unit d = i < last ? chord.GetDistance(m_Edges[i].m_Arc.GetEnd()) + bow : bow;
        if (d < distance || (d == distance && i > middle)) continue;
        distance = d;
        farthest = i;
    }
    return farthest;
}

void Simplifier::ReplaceRuns() {
    std::vector<ArcWithInfo> kept;
    Point start = m_Edges.front().m_Arc.GetStart();
    bool isSkipping = false;
    for (const ArcWithInfo& edge : m_Edges) {
        if (!edge.m_KeepsEnd && &edge != &m_Edges.back()) {
            isSkipping = true;
            continue;
        }
        const bool isStraightened = edge.m_Kind != ArcWithInfo::k_Fixed && edge.IsFlatCurve(m_Accuracy);
        kept.push_back(isSkipping || isStraightened ? MakeStraight_F(start, edge.m_Arc.GetEnd()) : edge);
        start = edge.m_Arc.GetEnd();
        isSkipping = false;
        if (kept.size() == 1) m_FirstRun = size_t(&edge - m_Edges.data()) + 1;
    }
    m_Edges = std::move(kept);
}

bool Simplifier::JoinOverStart() {
    if (!m_IsClosed || m_Edges.size() < 2 || m_Edges.back().m_KeepsEnd) return false;
    ArcWithInfo &first = m_Edges.front(), &last = m_Edges.back();
    if (first.m_Kind == ArcWithInfo::k_Fixed || last.m_Kind == ArcWithInfo::k_Fixed) return false;
    const Segment chord(last.m_Arc.GetStart(), first.m_Arc.GetEnd());
    Unit bow = last.m_Arc.GetHeight().GetAbs();
    for (const Arc& edge : m_Chain.GetEdges().first(m_FirstRun)) {
        const Unit nextBow = edge.GetHeight().GetAbs();
        if (chord.GetDistance(edge.GetStart()) + std::max(bow, nextBow) > m_Accuracy) return false;
        bow = nextBow;
    }
    first = MakeStraight_F(chord.GetStart(), chord.GetEnd());
    m_Edges.pop_back();
    return true;
}

bool Simplifier::IsFold(const ArcWithInfo& before, const ArcWithInfo& after) const {
    if (before.m_Kind == ArcWithInfo::k_Fixed || after.m_Kind == ArcWithInfo::k_Fixed) return false;
    Segment first, second;
    if (!before.m_Arc.IsSegment(0, &first) || !after.m_Arc.IsSegment(0, &second)) return false;
    return second.GetDistance(first.GetStart()) < m_Accuracy || first.GetDistance(second.GetEnd()) < m_Accuracy;
}

bool Simplifier::MergeFolds() {
    const size_t count = m_Edges.size();
    const auto merge = [](const ArcWithInfo& before, ArcWithInfo& after) {
        after = MakeStraight_F(before.m_Arc.GetStart(), after.m_Arc.GetEnd());
    };
    const auto mergeOverStart = [&] {
        for (; m_IsClosed && m_Edges.size() > 1 && IsFold(m_Edges.back(), m_Edges.front()); m_Edges.pop_back())
            merge(m_Edges.back(), m_Edges.front());
    };
    mergeOverStart();
    std::vector<ArcWithInfo> kept;
    for (ArcWithInfo& edge : m_Edges) {
        for (; !kept.empty() && IsFold(kept.back(), edge); kept.pop_back()) merge(kept.back(), edge);
        kept.push_back(edge);
    }
    m_Edges = std::move(kept);
    mergeOverStart();  // the first edge may have changed
    return m_Edges.size() < count;
}

PolyArc Simplifier::MakeChain() const {
    std::vector<Arc> arcs;
    arcs.reserve(m_Edges.size());
    for (const ArcWithInfo& edge : m_Edges) arcs.push_back(edge.m_Arc);
    return PolyArc(m_IsClosed ? k_Closed : k_Open, std::move(arcs));
}

}  // namespace

SuccessValue_T<PolyArc> PolyArc::Simplify(Unit accuracy, const std::vector<Arc>& protectedArcs, Unit protectionAccuracy,
                                          bool merge) const {
    if (empty()) return {true, *this};
    if (Point center; protectedArcs.empty() && IsPoint(accuracy, &center)) return {true, PolyArc(k_Closed, center)};
    const ItemStore<Arc> shield(protectedArcs);
    std::vector<ArcWithInfo> edges;
    edges.reserve(GetEdges().size());
    for (const Arc& edge : GetEdges()) {
        const bool isFixed = !edge.IsSegment(accuracy) || IsProtected_F(edge, shield, protectionAccuracy);
        edges.push_back({edge, isFixed ? ArcWithInfo::k_Fixed : ArcWithInfo::k_Free, false});
    }
    Simplifier simplifier(*this, std::move(edges), accuracy);
    const bool isReduced = simplifier.ReduceRuns();
    const bool isMerged = merge && simplifier.MergeFolds();
    return {isReduced || isMerged, isReduced || isMerged ? simplifier.MakeChain() : *this};
}

}  // namespace geom
