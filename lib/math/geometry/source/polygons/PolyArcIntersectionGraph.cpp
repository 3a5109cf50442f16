// How the graph is made: edges and vertices, their order round each vertex, and the winding numbers beside them.

#include "math/geometry/PolyArcIntersectionGraph.h"

#include <algorithm>
#include <cmath>

#include "math/geometry/detail/Clearance.h"
#include "math/geometry/detail/EdgeNet.h"

namespace geom {

using Graph = PolyArcIntersectionGraph;

// In accuracies. This is more than all `EdgeNet::k_MaxPasses` passes together can move a point.
static constexpr double k_CalmGap = 32;

static std::vector<Boundary> GetBoundaries_F(std::initializer_list<Region> operands) {
    std::vector<Boundary> boundaries;
    for (const Region& operand : operands)
        AppendBoundaries_G(operand, &operand == operands.begin() ? Boundary::k_First : Boundary::k_Second, boundaries);
    return boundaries;
}

Graph::PolyArcIntersectionGraph(Region first, Region second, Unit accuracy) : m_CalcAccuracy(accuracy) {
    FillFrom(first, second);
}

Graph::PolyArcIntersectionGraph(std::vector<Boundary> boundaries, Unit accuracy) : m_CalcAccuracy(accuracy) {
    FillFrom(std::move(boundaries));
}

void Graph::FillFrom(Region first, Region second) { FillFrom(GetBoundaries_F({first, second})); }

void Graph::FillFrom(std::vector<Boundary> boundaries) {
    m_Boundaries = std::move(boundaries);
    m_Tries = 0;
    Build();
}

PolyArcIntersectionGraph2::PolyArcIntersectionGraph2(Region members, Unit accuracy)
    : m_Graph(GetBoundaries_F({members}), accuracy) {}

void PolyArcIntersectionGraph2::FillFrom(Region members) { m_Graph.FillFrom(GetBoundaries_F({members})); }

const Graph::Vertex* Graph::FindVertex(const Point& p) const {
    if (!m_IsSound) throw k_BadGeometry;
    const auto isThere = [&](const Vertex& vertex) { return vertex.m_Location == p && vertex.m_FirstWay != k_None; };
    const auto found = std::ranges::find_if(m_Vertices, isThere);
    return found == m_Vertices.end() ? nullptr : &*found;
}

bool Graph::IsPlain() const {
    const auto isPlain = [](const Edge& edge) { return edge.m_Count.m_Of[0] == 1 && edge.m_Left.m_Of[0] == 1; };
    // Where three edges cross in one point, their winding numbers may be the same as where three corners touch.
    const auto mayCross = [&](const Vertex& vertex) {
        return vertex.m_FirstWay != k_None && CountEligibleEdges(vertex, k_Unite) > 2;
    };
    return m_IsSound && !m_Edges.empty() && std::ranges::all_of(m_Edges, isPlain) &&
           std::ranges::none_of(m_Vertices, mayCross);
}

Graph::Windings Graph::GetCount(uint32_t boundary) const {
    const Boundary& own = m_Boundaries[boundary];
    return own.m_Operand == Boundary::k_First ? Windings{{own.m_Kind, 0}} : Windings{{0, own.m_Kind}};
}

void Graph::AppendArcs(Way way, std::vector<Arc>& arcs) const {
    if (GetEdge(way).m_CalmEdges == 0) return arcs.push_back(GetOrientedArc(way));
    const std::span<const Arc> own = GetCalmArcs(GetEdge(way));
    if (IsBackward(way))
        for (auto arc = own.rbegin(); arc != own.rend(); ++arc) arcs.push_back(arc->GetReversed());
    else
        arcs.insert(arcs.end(), own.begin(), own.end());
}

const Graph::Edge& Graph::FindRoomiest(std::span<const Way> ways) const {
    const Edge* roomiest = nullptr;
    Area longest = 0;
    for (const Way way : ways) {
        const Edge& edge = GetEdge(way);
        if (edge.m_CalmEdges > 0) return edge;
        const Area square = GetEnd(edge, 0).GetDistanceSquareTo(GetEnd(edge, 1));
        if (!roomiest || square > longest) roomiest = &edge;
        longest = std::max(longest, square);
    }
    return *roomiest;
}

// Edges and vertices

// Makes the edges and vertices of the graph. `edgeOfBoundary` gets one edge of each boundary that has any. Returns
// false when the net didn't settle.
bool Graph::Split(const Box& extent, ScratchTable<uint32_t>& edgeOfBoundary) {
    const ScratchTable<uint8_t> isRestless = FindRestlessEdges_G(m_Boundaries, m_Accuracy * k_CalmGap);
    const size_t restless = size_t(std::ranges::count(isRestless, true));
    ScratchTable<Arc> arcs;
    ScratchTable<Source> sources;
    ScratchTable<std::pair<Source, uint32_t>> calm;  // the first edge of each row, and how many edges it has
    arcs.reserve(restless);
    sources.reserve(restless);
    calm.reserve(std::min(isRestless.size() - restless, restless + m_Boundaries.size()));
    auto flag = isRestless.begin();
    for (uint32_t boundary = 0; boundary < m_Boundaries.size(); ++boundary) {
        const std::span<const Arc> edges = m_Boundaries[boundary].m_Chain.GetEdges();
        for (uint32_t i = 0; i < edges.size(); ++i, ++flag) {
            if (*flag) {
                arcs.push_back(edges[i]);
                sources.emplace_back(boundary, i);
            } else if (i > 0 && !flag[-1]) {
                ++calm.back().second;
            } else {
                calm.emplace_back(Source{boundary, i}, 1u);
            }
        }
    }

    EdgeNet net(arcs, m_Accuracy, extent);
    if (!net.IsSettled()) return false;
    arcs.Release();
    m_Edges.clear();
    m_Edges.reserve(net.GetPieces().size() + calm.size());
    edgeOfBoundary.assign(m_Boundaries.size(), k_None);
    ScratchTable<uint32_t> edgeOfPiece;
    edgeOfPiece.reserve(net.GetPieces().size());
    for (const EdgeNet::Piece& piece : net.GetPieces()) {
        const Source source = sources[piece.m_Source];
        const Windings count = GetCount(source.m_Boundary);
        if (piece.m_First == edgeOfPiece.size()) {
            edgeOfPiece.push_back(uint32_t(m_Edges.size()));
            m_Edges.emplace_back(piece.m_Start, piece.m_End, piece.m_Height, source, 0u, count);
        } else {
            edgeOfPiece.push_back(edgeOfPiece[piece.m_First]);
            Edge& edge = m_Edges[edgeOfPiece.back()];
            const int sign = piece.m_Start == edge.m_Ends[0] ? 1 : -1;
            if (source < edge.m_Source)
                edge = {piece.m_Start, piece.m_End, piece.m_Height, source, 0, count + edge.m_Count * sign};
            else
                edge.m_Count = edge.m_Count + count * sign;
        }
        edgeOfBoundary[source.m_Boundary] = edgeOfPiece.back();
    }
    for (const auto& [source, count] : calm) {
        // Nothing is near enough to have moved these ends.
        const Arc* const first = &GetArc(source);
        const uint32_t start = net.Enter(first->GetStart()), end = net.Enter(first[count - 1].GetEnd());
        edgeOfBoundary[source.m_Boundary] = uint32_t(m_Edges.size());
        m_Edges.emplace_back(start, end, k_NullUnit, source, count, GetCount(source.m_Boundary));
    }
    m_Vertices.clear();
    m_Vertices.reserve(net.GetVertices().size());
    for (const Point& p : net.GetVertices()) m_Vertices.emplace_back(p);
    return true;
}

// The order round a vertex

namespace {

// An edge that leaves a vertex.
struct Spoke {
    Graph::Way m_Way;
    Ray m_Ray;
    Vector m_Tangent;
    double m_Turn;  // grows with the azimuth of its direction, by 1 for each right angle

    Spoke(Graph::Way way, const Ray& ray) : m_Way(way), m_Ray(ray), m_Tangent(ray.GetTangent()) { Aim(m_Tangent); }

    void Aim(Vector direction) {
        const double rise = direction.m_Y / (std::abs(direction.m_X) + std::abs(direction.m_Y));
        m_Turn = direction.m_X >= 0 ? rise : 2 - rise;
    }

    // The direction from the vertex to the point of the edge at this distance.
    Vector GetDirectionAt(double distance) const {
        if (m_Ray.m_Height == 0) return m_Tangent;
        const double sine = m_Ray.GetCurvature() * distance / 2;
        return m_Tangent * std::sqrt(1 - sine * sine) + m_Tangent.GetTurnedLeft() * sine;
    }
};

constexpr double k_WholeTurn = 4, k_NearlySame = 0.125;  // in right angles
// In accuracies. Longer edges that stay within a few accuracies of each other have nearly the same tangent.
constexpr double k_Tiny = 256;
// Two edges are compared at this share of the shorter one: there they have parted, but not yet met at a common end.
constexpr double k_NearItsEnd = 0.9;

// Whether `p` leaves to the right of `q`. Tangents that are nearly the same say little: the vertex may be off by the
// accuracy, and the edges may bend either way.
bool LeavesRightOf_F(const Spoke& p, const Spoke& q) {
    if (std::abs(p.m_Turn - q.m_Turn) > k_NearlySame) return p.m_Turn < q.m_Turn;
    const double distance = k_NearItsEnd * std::sqrt(std::min(p.m_Ray.GetSquare(), q.m_Ray.GetSquare()));
    return p.GetDirectionAt(distance).GetVectorProductWith(q.GetDirectionAt(distance)) > k_NullArea;
}

// A tiny arc may swing across a neighbour within the accuracy, however much their tangents differ. So if there is one,
// all edges are compared near its end.
void AimPastTinyArcs_F(std::span<Spoke> spokes, Unit accuracy) {
    double shortest = spokes.front().m_Ray.GetSquare();
    for (const Spoke& spoke : spokes) shortest = std::min(shortest, spoke.m_Ray.GetSquare());
    if (Area(shortest) > (accuracy * k_Tiny).GetSquare()) return;
    for (Spoke& spoke : spokes) spoke.Aim(spoke.GetDirectionAt(k_NearItsEnd * std::sqrt(shortest)));
}

void SortCounterClockwise_F(std::span<Spoke> spokes) {
    std::sort(spokes.begin(), spokes.end(), [](const Spoke& p, const Spoke& q) {
        return p.m_Turn != q.m_Turn ? p.m_Turn < q.m_Turn : p.m_Way < q.m_Way;
    });
    // The order begins behind the widest gap, so that it doesn't tear a bundle of tangent edges apart.
    size_t first = 0;
    double widest = spokes.front().m_Turn + k_WholeTurn - spokes.back().m_Turn, narrowest = widest;
    for (size_t i = 1; i < spokes.size(); ++i) {
        const double gap = spokes[i].m_Turn - spokes[i - 1].m_Turn;
        if (gap > widest) first = i;
        widest = std::max(widest, gap);
        narrowest = std::min(narrowest, gap);
    }
    if (narrowest > k_NearlySame) return;
    for (size_t i = 0; i < first; ++i) spokes[i].m_Turn += k_WholeTurn;
    std::rotate(spokes.begin(), spokes.begin() + ptrdiff_t(first), spokes.end());
    // The edges are then sorted by insertion, since the comparison need not be transitive: each pair is compared at a
    // distance of its own.
    for (size_t i = 1; i < spokes.size(); ++i)
        for (size_t j = i; j > 0 && LeavesRightOf_F(spokes[j], spokes[j - 1]); --j) std::swap(spokes[j], spokes[j - 1]);
}

}  // namespace

void Graph::SortRoundVertices() {
    const auto clockwise = [&](Way way) -> Way& { return m_Edges[way / 2].m_Clockwise[IsBackward(way)]; };
    // First link the ways of each vertex to a ring in any order. A ring of two ways is then already right.
    for (Way way = 0; way < 2 * m_Edges.size(); ++way) {
        Way& first = m_Vertices[GetOrigin(way)].m_FirstWay;
        clockwise(way) = first == k_None ? first = way : std::exchange(clockwise(first), way);
    }
    ScratchTable<Spoke> spokes;
    for (const auto& [location, first] : m_Vertices) {
        if (first == k_None || clockwise(clockwise(first)) == first) continue;
        spokes.clear();
        for (Way way = first; spokes.empty() || way != first; way = clockwise(way)) {
            const Unit height = IsBackward(way) ? -GetEdge(way).m_Height : GetEdge(way).m_Height;
            spokes.emplace_back(way, Ray{m_Vertices[GetOrigin(GetBack(way))].m_Location - location, height.ToDouble()});
        }
        AimPastTinyArcs_F(spokes, m_Accuracy);
        SortCounterClockwise_F(spokes);
        Way before = spokes.back().m_Way;
        for (const Spoke& spoke : spokes) clockwise(spoke.m_Way) = std::exchange(before, spoke.m_Way);
    }
}

// The numbers

// Connected edges form an island. The winding numbers beside its edges follow from each other, except for a constant,
// which is found at one point.
class Graph::Numbering {
public:
    Numbering(Graph& graph, std::span<const uint32_t> edgeOfBoundary)
        : m_Graph(graph), m_Edges(graph.m_Edges), m_EdgeOfBoundary(edgeOfBoundary), m_IsDone(graph.m_Vertices.size()) {}

    bool Run();  // false when two edges disagree

private:
    std::span<const Way> GetIsland(uint32_t island) const {
        return std::span(m_Order).subspan(m_Firsts[island], m_Firsts[island + 1] - m_Firsts[island]);
    }
    void Enter(Way way, Windings left);
    bool GoRound(Way first);
    void Anchor(uint32_t island, const BoxTree& boundaries);
    Windings CountOthers(const Edge& seed, Point p, const BoxTree& boundaries);
    Windings Count(uint32_t island, Point p, const Edge* skipped = nullptr, bool* isCrowded = nullptr) const;
    Windings FindOutside(uint32_t island);

    const Graph& m_Graph;
    ScratchTable<Edge>& m_Edges;
    const std::span<const uint32_t> m_EdgeOfBoundary;
    std::vector<bool> m_IsWalked;     // for each way; empty until a face is walked
    ScratchTable<uint8_t> m_IsDone;   // for each vertex
    ScratchTable<Way> m_Order;        // one way of each edge, island by island
    ScratchTable<uint32_t> m_Firsts;  // where each island starts in `m_Order`, and the end of the last
    // For the current point: the boundaries that may run round it, and the islands close to it.
    ScratchTable<uint32_t> m_Around, m_Near;
};

bool Graph::Numbering::Run() {
    m_Order.reserve(m_Edges.size());
    m_Firsts.reserve(m_EdgeOfBoundary.size() + 1);
    m_Firsts.push_back(0);
    for (uint32_t edge = 0; edge < m_Edges.size(); ++edge) {
        if (m_Edges[edge].m_Island != k_None) continue;
        Enter(2 * edge, {});
        for (size_t i = m_Firsts.back(); i < m_Order.size(); ++i)
            if (!GoRound(GetBack(m_Order[i])) || !GoRound(m_Order[i])) return false;
        m_Firsts.push_back(uint32_t(m_Order.size()));
    }
    const size_t islands = m_Firsts.size() - 1;
    const BoxTree boundaries(islands > 1 ? m_EdgeOfBoundary.size() : 0, [&](size_t i) {
        const PolyArc& chain = m_Graph.m_Boundaries[i].m_Chain;
        return Octagon(chain.GetBBox(), chain.GetEdges()).GetExpanded(m_Graph.m_Accuracy * k_CalmGap);
    });
    for (uint32_t island = 0; island < islands; ++island) Anchor(island, boundaries);
    return true;
}

// Adds the edge of a way to the last island.
void Graph::Numbering::Enter(Way way, Windings left) {
    Edge& edge = m_Edges[way / 2];
    edge.m_Left = IsBackward(way) ? left + edge.m_Count : left;
    edge.m_Island = uint32_t(m_Firsts.size() - 1);
    m_Order.push_back(way);
}

// Numbers the edges round the vertex that `first` leaves. What lies on the right of one way lies on the left of the
// next way clockwise. Returns false when two edges disagree.
bool Graph::Numbering::GoRound(Way first) {
    if (std::exchange(m_IsDone[m_Graph.GetOrigin(first)], true)) return true;
    Way way = first;
    do {
        const Windings between = m_Graph.GetLeft(GetBack(way));
        way = m_Graph.GetClockwise(way);
        if (m_Graph.GetEdge(way).m_Island == k_None) Enter(way, between);
        if (m_Graph.GetLeft(way) != between) return false;
    } while (way != first);
    return true;
}

// Finds the true numbers on the left of one edge of an island, and shifts all numbers of the island to agree with them.
void Graph::Numbering::Anchor(uint32_t island, const BoxTree& boundaries) {
    const Edge& seed = m_Graph.FindRoomiest(GetIsland(island));
    Arc arc = m_Graph.GetArc(seed);
    // The middle of an arc as flat as this may lie on the wrong side of the chord.
    if (arc.IsSegment(m_Graph.m_Accuracy * EdgeNet::k_Flat)) arc = Arc(arc.GetStart(), arc.GetEnd());
    const Point p = arc.GetMidPoint();
    bool isCrowded = false;
    const Windings left =
        seed.m_Count * geom::Edge(arc).GetWindingBeside(p, /*isOnRight=*/false) + Count(island, p, &seed, &isCrowded);
    // Edges that run side by side may lie in another order here than at their vertices.
    const Windings outside = isCrowded ? FindOutside(island) : seed.m_Left - left;
    const Windings shift = CountOthers(seed, p, boundaries) - outside;
    if (shift == Windings()) return;
    for (const Way way : GetIsland(island)) m_Edges[way / 2].m_Left = m_Edges[way / 2].m_Left + shift;
}

// How often the other islands run round a point of an edge. The original boundaries of an island tell this faster than
// its edges. But a boundary may be so close that cutting has moved it past the point. Then the edges are counted.
Graph::Windings Graph::Numbering::CountOthers(const Edge& seed, Point p, const BoxTree& boundaries) {
    const auto getIsland = [&](size_t boundary) { return m_Edges[m_EdgeOfBoundary[boundary]].m_Island; };
    const auto isNear = [&](size_t boundary) { return std::ranges::count(m_Near, getIsland(boundary)) > 0; };
    m_Around.clear();
    m_Near.clear();
    boundaries.SearchOctagons(p, [&](size_t boundary) {
        if (m_EdgeOfBoundary[boundary] == k_None || getIsland(boundary) == seed.m_Island || isNear(boundary)) return;
        const PolyArc& chain = m_Graph.m_Boundaries[boundary].m_Chain;
        if (seed.m_CalmEdges == 0 && chain.IntersectsWith(p, m_Graph.m_Accuracy * (k_CalmGap / 2)))
            m_Near.push_back(getIsland(boundary));
        else
            m_Around.push_back(uint32_t(boundary));
    });
    Windings sum;
    for (const uint32_t island : m_Near) sum = sum + Count(island, p);
    for (const uint32_t boundary : m_Around)
        if (!isNear(boundary))
            sum = sum + m_Graph.GetCount(boundary) * m_Graph.m_Boundaries[boundary].m_Chain.GetWinding(p);
    return sum;
}

// What the edges of an island add to the numbers of a point. The first arc of the edge `skipped` is left out.
// `isCrowded` becomes true when another arc passes close by the point.
Graph::Windings Graph::Numbering::Count(uint32_t island, Point p, const Edge* skipped, bool* isCrowded) const {
    const Unit close = 2 * m_Graph.m_Accuracy;
    const auto getWinding = [&](const Arc& arc) {
        const double reach = (arc.GetHeight().GetAbs() + close).ToDouble();
        const auto isAside = [reach](double start, double end) {
            return std::min(start, end) > reach || std::max(start, end) < -reach;
        };
        const Vector start = arc.GetStart() - p, end = arc.GetEnd() - p;
        if (isAside(start.m_Y, end.m_Y)) return 0;
        if (isCrowded && !isAside(start.m_X, end.m_X) && geom::Edge(arc).IsNear(p, close)) *isCrowded = true;
        return arc.GetWinding(p);
    };
    Windings sum;
    for (const Way way : GetIsland(island)) {
        const Edge& edge = m_Graph.GetEdge(way);
        int winding = &edge == skipped ? 0 : getWinding(m_Graph.GetArc(edge));
        if (edge.m_CalmEdges > 1)
            for (const Arc& arc : m_Graph.GetCalmArcs(edge).subspan(1)) winding += getWinding(arc);
        sum = sum + edge.m_Count * winding;
    }
    return sum;
}

// The winding numbers that an island has so far for the face outside it. The edges of that face run clockwise round all
// other edges of the island.
Graph::Windings Graph::Numbering::FindOutside(uint32_t island) {
    m_IsWalked.resize(2 * m_Edges.size());
    Windings outside;
    Area least = k_InfiniteArea;
    std::vector<Arc> face;
    for (const Way one : GetIsland(island))
        for (const Way first : {one, GetBack(one)}) {
            face.clear();
            for (Way way = first; !m_IsWalked[way]; way = m_Graph.GetClockwise(GetBack(way))) {
                m_IsWalked[way] = true;
                m_Graph.AppendArcs(way, face);
            }
            if (const Area area = GetSignedArea_G(face); !face.empty() && area < least) {
                least = area;
                outside = m_Graph.GetLeft(first);
            }
        }
    return outside;
}

static bool HasNoNumber_F(const Arc& edge) {
    return std::isnan(edge.GetStart().m_X + edge.GetStart().m_Y + edge.GetHeight().ToDouble());
}

void Graph::Build() {
    m_IsSound = false;
    Box box;
    for (const Boundary& boundary : m_Boundaries) {
        if (std::ranges::any_of(boundary.m_Chain.GetEdges(), HasNoNumber_F)) throw k_BadGeometry;
        box |= boundary.m_Chain.GetBBox();
    }
    const Unit accuracy = std::max(m_CalcAccuracy, box.GetEpsilon());
    // Trouble comes from points that lie just about the accuracy apart; with another accuracy they are clearly one
    // point or two. Where many points lie close together, at all distances up to some tens of accuracies, only a far
    // smaller accuracy parts them.
    static constexpr double k_Factors[] = {1, 1.0 / 256, 2, 1.5, 0.75, 3};
    const Unit least = box.GetEpsilon() * 0.5;
    while (!m_IsSound) {
        if (m_Tries == std::size(k_Factors) || !std::isfinite(accuracy.ToDouble())) throw k_BadGeometry;
        m_Accuracy = std::max(accuracy * k_Factors[m_Tries++], least);
        ScratchTable<uint32_t> edgeOfBoundary;
        if (!Split(box, edgeOfBoundary)) continue;
        SortRoundVertices();
        m_IsSound = Numbering(*this, edgeOfBoundary).Run();
    }
}

}  // namespace geom
