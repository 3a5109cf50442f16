#include "math/geometry/detail/Boundary.h"

#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/detail/Clearance.h"

namespace geom {

namespace {

void Append_F(const Polygon& polygon, Boundary::Operand operand, std::vector<Boundary>& boundaries,
              Boundary::Kind kind = Boundary::k_Outline) {
    if (!polygon.empty()) boundaries.push_back({polygon.GetPolyArc(), operand, kind});
}

void Append_F(const PolygonWithHoles& polygon, Boundary::Operand operand, std::vector<Boundary>& boundaries) {
    Append_F(polygon.GetPolygon(), operand, boundaries);
    for (const Polygon& hole : polygon.GetHoles().GetMembers()) Append_F(hole, operand, boundaries, Boundary::k_Hole);
}

template <class Self, class Member>
void Append_F(const Collection_T<Self, Member>& members, Boundary::Operand operand, std::vector<Boundary>& boundaries) {
    for (const Member& member : members.GetMembers()) Append_F(member, operand, boundaries);
}

// A bit for each quadrant that a direction points into; a direction along an axis gets the bits of both quadrants
// beside it.
unsigned GetQuadrants_F(Vector v) {
    const unsigned byX = (v.m_X >= 0) * 0b1001u | (v.m_X <= 0) * 0b0110u;
    return byX & ((v.m_Y >= 0) * 0b0011u | (v.m_Y <= 0) * 0b1100u);
}

// The quadrants that an edge points into along its whole length.
unsigned GetQuadrants_F(const Arc& edge) {
    const Ray ray = Ray::FromStart(edge);
    const unsigned quadrants = GetQuadrants_F(ray.m_Chord);
    if (ray.m_Height == 0) return quadrants;
    if (ray.IsBig()) return 0;
    return quadrants & GetQuadrants_F(ray.GetTangent()) & GetQuadrants_F(-Ray::FromEnd(edge).GetTangent());
}

class RestlessSearch {
public:
    RestlessSearch(std::span<const Boundary> boundaries, size_t edges, Unit gap);
    ScratchTable<uint8_t> Run();

private:
    // Edges in a row that all point into one quadrant, or any single edge. Such edges come near each other only at the
    // ends that they share. The box round any part of the row is the box round the part's two ends.
    struct Stretch {
        const Arc* m_Edges;
        uint32_t m_First, m_Count;  // m_First counts through the edges of all boundaries
        uint32_t m_Before;          // the edge before m_First in the same boundary

        Stretch GetHalf(bool isSecond) const;
        Box GetBox() const;
        Octagon GetOctagon() const;
    };
    static constexpr uint32_t k_LongestStretch = 64;

    void AddStretches(std::span<const Arc> edges, uint32_t first);
    void Compare(const Stretch& p, const Stretch& q);
    bool AreHarmless(const Stretch& p, const Stretch& q) const;  // for stretches of one edge each

    const Unit m_Gap;
    ScratchTable<Stretch> m_Stretches;
    ScratchTable<uint8_t> m_IsRestless;
};

RestlessSearch::Stretch RestlessSearch::Stretch::GetHalf(bool isSecond) const {
    const uint32_t half = m_Count / 2;
    return isSecond ? Stretch{m_Edges + half, m_First + half, m_Count - half, m_First + half - 1}
                    : Stretch{m_Edges, m_First, half, m_Before};
}

Box RestlessSearch::Stretch::GetBox() const {
    if (m_Count == 1 && m_Edges->GetHeight() != k_NullUnit) return GetOctagon().m_Box;
    return Box(m_Edges->GetStart(), m_Edges[m_Count - 1].GetEnd());
}

Octagon RestlessSearch::Stretch::GetOctagon() const {
    const Arc& first = *m_Edges;
    if (m_Count == 1)
        return Ray::FromStart(first).IsBig() ? Octagon(first.GetBBox())
                                             : Octagon(first.GetStart(), first.GetEnd(), first.GetHeight());
    return Octagon(GetBox(), {m_Edges, m_Count});
}

RestlessSearch::RestlessSearch(std::span<const Boundary> boundaries, size_t edges, Unit gap)
    : m_Gap(gap), m_IsRestless(edges) {
    m_Stretches.reserve(edges);
    uint32_t first = 0;
    for (const Boundary& boundary : boundaries) {
        AddStretches(boundary.m_Chain.GetEdges(), first);
        first += uint32_t(boundary.m_Chain.GetEdges().size());
    }
}

void RestlessSearch::AddStretches(std::span<const Arc> edges, uint32_t first) {
    const Area shortest = 4 * m_Gap.GetSquare();
    unsigned common = 0;  // the quadrants that all edges of the last stretch point into
    for (uint32_t i = 0, before = uint32_t(edges.size()) - 1; i < edges.size(); before = i++) {
        const Arc& edge = edges[i];
        const bool isShort = edge.GetStart().GetDistanceSquareTo(edge.GetEnd()) <= shortest;
        const bool isLoose = edge.GetStart() != edges[before].GetEnd();
        if (isLoose) m_IsRestless[first + before] = true;
        if (isLoose || (isShort && edge.GetHeight().GetSquare() <= shortest)) m_IsRestless[first + i] = true;
        const unsigned quadrants = isShort || isLoose ? 0 : GetQuadrants_F(edge);
        if ((common & quadrants) != 0 && m_Stretches.back().m_Count < k_LongestStretch) {
            common &= quadrants;
            ++m_Stretches.back().m_Count;
        } else {
            common = quadrants;
            m_Stretches.emplace_back(&edge, first + i, 1u, first + before);
        }
    }
}

ScratchTable<uint8_t> RestlessSearch::Run() {
    const auto getOctagon = [&](size_t i) { return m_Stretches[i].GetOctagon(); };
    const auto compare = [&](size_t i, size_t j) { Compare(m_Stretches[i], m_Stretches[j]); };
    BoxTree::ForEachPairOf(m_Stretches.size(), getOctagon, m_Gap, compare);
    return std::move(m_IsRestless);
}

// Halves two stretches whose boxes are near each other, until pairs of edges are left.
void RestlessSearch::Compare(const Stretch& p, const Stretch& q) {
    if (p.m_Count < q.m_Count) return Compare(q, p);
    if (p.m_Count == 1) {
        uint8_t &one = m_IsRestless[p.m_First], &other = m_IsRestless[q.m_First];
        if (!(one && other) && !AreHarmless(p, q)) one = other = true;
        return;
    }
    const Box near = q.GetBox().GetExpanded(m_Gap);
    for (const bool isSecond : {false, true}) {
        const Stretch half = p.GetHalf(isSecond);
        if (Box(half.m_Edges->GetStart(), half.m_Edges[half.m_Count - 1].GetEnd()).IntersectsWith(near))
            Compare(half, q);
    }
}

bool RestlessSearch::AreHarmless(const Stretch& p, const Stretch& q) const {
    if (q.m_Before == p.m_First) return LeaveApart_G(Ray::FromEnd(*p.m_Edges), Ray::FromStart(*q.m_Edges), m_Gap);
    if (p.m_Before == q.m_First) return AreHarmless(q, p);
    return LieApart_G(*p.m_Edges, *q.m_Edges, m_Gap);
}

}  // namespace

void AppendBoundaries_G(Region region, Boundary::Operand operand, std::vector<Boundary>& boundaries) {
    region.Visit([&](const auto& object) { Append_F(object, operand, boundaries); });
}

ScratchTable<uint8_t> FindRestlessEdges_G(std::span<const Boundary> boundaries, Unit gap) {
    size_t count = 0;
    for (const Boundary& boundary : boundaries) count += boundary.m_Chain.GetEdges().size();
    constexpr size_t k_Few = 10;  // the search would cost more than it saves
    return count <= k_Few ? ScratchTable<uint8_t>(count, true) : RestlessSearch(boundaries, count, gap).Run();
}

}  // namespace geom
