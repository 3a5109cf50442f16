#include "math/geometry/detail/EdgeNet.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

#include "math/geometry/detail/BoxTree.h"
#include "math/geometry/detail/Clearance.h"

namespace geom {

// Vertices

VertexGrid::VertexGrid(Unit distance, const Box& extent, size_t count)
    : m_Square(distance.GetSquare()), m_Distance(distance.ToDouble()) {
    // Cells are so wide that few points have to look into a second one, and so narrow that few vertices share one.
    const double spacing = extent.IsEmpty() ? 0 : extent.GetMaxDimension().ToDouble() / std::sqrt(double(count) + 1);
    m_CellsPerMetre = 1 / std::clamp(spacing, 4 * m_Distance, 1024 * m_Distance);
    m_First.assign(std::bit_ceil(count + 2), k_None);
    m_Shift = 64 - std::countr_zero(m_First.size());
    m_Points.reserve(count);
    m_Next.reserve(count);
}

int64_t VertexGrid::GetColumn(double x) const {
    // Shifted, so that round numbers don't lie on the border of two cells.
    return static_cast<int64_t>(x * m_CellsPerMetre + 0.381966);
}

uint32_t& VertexGrid::GetFirst(int64_t column, int64_t row) {
    const uint64_t mixed = uint64_t(column) * 0x9E3779B97F4A7C15u + uint64_t(row) * 0xC2B2AE3D27D4EB4Fu;
    return m_First[mixed >> m_Shift];
}

uint32_t VertexGrid::Enter(Point p) {
    return Enter(p, [&](const Point& vertex) { return vertex.GetDistanceSquareTo(p) <= m_Square; });
}

uint32_t VertexGrid::EnterByAxis(Point p) {
    return Enter(p, [&](const Point& vertex) { return vertex.IsEqualTo(p, m_Distance); });
}

template <class F>
uint32_t VertexGrid::Enter(Point p, F isClose) {
    uint32_t found = k_None;
    const int64_t right = GetColumn(p.m_X + m_Distance), top = GetColumn(p.m_Y + m_Distance);
    for (int64_t column = GetColumn(p.m_X - m_Distance); column <= right; ++column)
        for (int64_t row = GetColumn(p.m_Y - m_Distance); row <= top; ++row)
            for (uint32_t v = GetFirst(column, row); v != k_None; v = m_Next[v])
                if (v < found && isClose(m_Points[v])) found = v;
    if (found != k_None) return found;

    if (m_Points.size() == m_First.size()) Grow();
    uint32_t& first = GetFirst(GetColumn(p.m_X), GetColumn(p.m_Y));
    m_Next.push_back(std::exchange(first, uint32_t(m_Points.size())));
    m_Points.push_back(p);
    return first;
}

void VertexGrid::Grow() {
    m_First.assign(m_First.size() * 2, k_None);
    --m_Shift;
    for (uint32_t v = 0; v < m_Points.size(); ++v)
        m_Next[v] = std::exchange(GetFirst(GetColumn(m_Points[v].m_X), GetColumn(m_Points[v].m_Y)), v);
}

// Finds for each piece the first one with the same two vertices and, within the tolerance, the same height.
template <class F>
ScratchTable<uint32_t> EdgeNet::FindFirsts(size_t count, F getPiece, Unit tolerance) const {
    // A piece that equals no earlier one is entered in the list of its vertex with the higher number.
    constexpr uint32_t k_None = ~0u;
    ScratchTable<uint32_t> firsts(count), links(count + m_Same.size(), k_None);
    const std::span<uint32_t> next = std::span(links).first(count), lists = std::span(links).subspan(count);
    for (uint32_t i = 0; i < count; ++i) {
        const Piece& piece = getPiece(i);
        const auto isEqual = [&](const Piece& other) {
            const Unit height = other.m_Start == piece.m_Start ? other.m_Height : -other.m_Height;
            return std::min(other.m_Start, other.m_End) == std::min(piece.m_Start, piece.m_End) &&
                   (height - piece.m_Height).GetAbs() <= tolerance;
        };
        uint32_t& list = lists[std::max(piece.m_Start, piece.m_End)];
        firsts[i] = i;
        for (uint32_t j = list; j != k_None; j = next[j])
            if (isEqual(getPiece(j))) firsts[i] = j;
        if (firsts[i] == i) next[i] = std::exchange(list, i);
    }
    return firsts;
}

// One pass of cutting: finds where pieces that have moved meet others, and cuts both there.
class EdgeNet::Pass {
public:
    struct Active {
        uint32_t m_Piece;
        // Whether the piece is new or was moved by the last pass. The other active pieces lie near such a piece.
        bool m_IsMoved;
    };

    // `active` are the pieces to look at, in order.
    Pass(EdgeNet& net, ScratchTable<Active> active);

    // Returns the pieces that a further pass has to look at.
    ScratchTable<Active> Run();

private:
    struct Model {  // stands for all active pieces equal to it, which are cut where it is cut
        Edge m_Edge;
        uint32_t m_Start, m_End;
        bool m_IsMoved;
    };
    struct CutPlace {
        uint32_t m_Model, m_Vertex;
    };
    struct Place {
        double m_Position;  // grows from 0 at the start of the edge, without bound towards its end
        uint32_t m_Vertex;
    };

    const Point& At(uint32_t vertex) const { return m_Net.m_Vertices[vertex]; }

    void FindCuts();
    bool AreHarmless(const Model& p, const Model& q) const;
    void Meet(uint32_t p, uint32_t q);
    bool RunTogetherTo(Point x, const Model& p, const Model& q) const;
    // The vertex for a point where two edges meet.
    uint32_t FindVertex(Point x, const Model& p, const Model& q);
    void CutOthersAtNewVertices();
    void Cut(uint32_t model, uint32_t vertex);

    void SortCuts();
    void DivideAll();
    void FindPlaces(uint32_t model);
    void Divide(const Piece& piece, const Edge& edge, bool isReversed);
    ScratchTable<Active> FindActive() const;

    EdgeNet& m_Net;
    const Unit m_Accuracy;
    const uint32_t m_OldVertices;  // how many vertices there were before this pass
    ScratchTable<Active> m_Active;
    ScratchTable<uint32_t> m_ModelOf;  // the model of each active piece
    ScratchTable<Model> m_Models;
    ScratchTable<std::pair<uint32_t, uint32_t>> m_Makers;  // the two models that meet at each new vertex
    ScratchTable<CutPlace> m_Cuts;                         // the cuts as they are found
    ScratchTable<uint32_t> m_CutVertices, m_FirstCut;      // the cuts sorted by model, and where those of each begin
    ScratchTable<Place> m_Places;                          // the places of one piece at a time
    ScratchTable<Piece> m_Pieces;                          // the new pieces
    ScratchTable<uint32_t> m_Moved;                        // which of the new pieces have moved
};

// A point nearer to an edge than this share of the accuracy counts as lying on it.
static constexpr double k_Negligible = 1.0 / 64;

EdgeNet::Pass::Pass(EdgeNet& net, ScratchTable<Active> active)
    : m_Net(net), m_Accuracy(net.m_Accuracy), m_OldVertices(uint32_t(net.m_Same.size())), m_Active(std::move(active)) {
    const auto getPiece = [&](uint32_t i) -> const Piece& { return net.m_Pieces[m_Active[i].m_Piece]; };
    m_ModelOf = net.FindFirsts(m_Active.size(), getPiece, m_Accuracy * k_Negligible);
    m_Models.reserve(m_Active.size());
    for (uint32_t i = 0; i < m_Active.size(); ++i) {
        const Piece& piece = getPiece(i);
        const bool isFirst = m_ModelOf[i] == i;
        m_ModelOf[i] = isFirst ? uint32_t(m_Models.size()) : m_ModelOf[m_ModelOf[i]];
        if (isFirst) m_Models.emplace_back(Edge(net.GetArc(piece)), piece.m_Start, piece.m_End, false);
        m_Models[m_ModelOf[i]].m_IsMoved |= m_Active[i].m_IsMoved;
    }
    m_Makers.reserve(m_Models.size());
    m_Cuts.reserve(2 * m_Models.size());
}

ScratchTable<EdgeNet::Pass::Active> EdgeNet::Pass::Run() {
    FindCuts();
    CutOthersAtNewVertices();
    SortCuts();
    DivideAll();
    return FindActive();
}

static Octagon GetOctagon_F(const Arc& piece) { return {piece.GetStart(), piece.GetEnd(), piece.GetHeight()}; }

void EdgeNet::Pass::FindCuts() {
    const auto getOctagon = [&](size_t i) { return GetOctagon_F(m_Models[i].m_Edge.GetArc()); };
    BoxTree::ForEachPairOf(m_Models.size(), getOctagon, m_Accuracy, [&](size_t i, size_t j) {
        const auto [p, q] = std::minmax(i, j);
        if (!AreHarmless(m_Models[p], m_Models[q])) Meet(uint32_t(p), uint32_t(q));
    });
}

bool EdgeNet::Pass::AreHarmless(const Model& p, const Model& q) const {
    if (!p.m_IsMoved && !q.m_IsMoved) return true;
    const Arc &one = p.m_Edge.GetArc(), &other = q.m_Edge.GetArc();
    const bool isAtStart = p.m_Start == q.m_Start || p.m_Start == q.m_End;
    if (!isAtStart && p.m_End != q.m_Start && p.m_End != q.m_End) return LieApart_G(one, other, 2 * m_Accuracy);
    const bool isAtOtherStart = q.m_Start == (isAtStart ? p.m_Start : p.m_End);
    return LeaveApart_G(isAtStart ? Ray::FromStart(one) : Ray::FromEnd(one),
                        isAtOtherStart ? Ray::FromStart(other) : Ray::FromEnd(other), 2 * m_Accuracy);
}

void EdgeNet::Pass::Meet(uint32_t p, uint32_t q) {
    // The two are always compared in the same order, and so with the same rounding. Otherwise pieces that need no more
    // cuts in one order would be cut again in the other.
    if (m_Models[q].m_Edge.GetArc() < m_Models[p].m_Edge.GetArc()) std::swap(p, q);
    for (const Point x : GetMeetingPoints_G(m_Models[p].m_Edge, m_Models[q].m_Edge, m_Accuracy)) {
        if (RunTogetherTo(x, m_Models[p], m_Models[q])) continue;
        const uint32_t vertex = FindVertex(x, m_Models[p], m_Models[q]);
        if (vertex == m_OldVertices + m_Makers.size()) m_Makers.emplace_back(p, q);
        for (const uint32_t model : {p, q}) {
            if (vertex == m_Models[model].m_Start || vertex == m_Models[model].m_End) continue;
            // `x` is near both edges, but an older vertex that takes its place may lie as far as the accuracy from it.
            if (At(vertex) == x || m_Models[model].m_Edge.IsBeside(At(vertex), 2 * m_Accuracy)) Cut(model, vertex);
        }
    }
}

// Two arcs that leave a vertex on nearly the same circle seem to cross somewhere else, and only rounding decides where.
// If they were cut there, the rest of them would seem to cross again, and so on. Returns whether `x` is such a
// crossing. An end of either arc never is.
bool EdgeNet::Pass::RunTogetherTo(Point x, const Model& p, const Model& q) const {
    const Edge &one = p.m_Edge, &other = q.m_Edge;
    if (one.IsStraight() || other.IsStraight() || one.GetArc().IsEndPoint(x, 0) || other.GetArc().IsEndPoint(x, 0))
        return false;
    const auto runFrom = [&](uint32_t vertex) {
        return (vertex == q.m_Start || vertex == q.m_End) &&
               !other.IsClearOf(one.GetFoot(At(vertex).GetMidPoint(x)), m_Accuracy * k_Negligible);
    };
    return runFrom(p.m_Start) || runFrom(p.m_End);
}

uint32_t EdgeNet::Pass::FindVertex(Point x, const Model& p, const Model& q) {
    for (const Model* model : {&p, &q}) {
        if (x == model->m_Edge.GetStart()) return model->m_Start;
        if (x == model->m_Edge.GetEnd()) return model->m_End;
    }
    return m_Net.Enter(x);
}

// A new vertex lies where two edges meet. A third edge may pass close by it without meeting either of the two there, so
// it is compared with the vertex itself.
void EdgeNet::Pass::CutOthersAtNewVertices() {
    if (m_Makers.empty()) return;
    const std::span<const Point> points = m_Net.GetVertices().subspan(m_OldVertices);
    const bool areFew = points.size() <= 4;
    const BoxTree tree(areFew ? 0 : points.size(), [&](size_t i) { return Box(points[i], points[i]); });
    for (uint32_t model = 0; model < m_Models.size(); ++model) {
        const Edge& edge = m_Models[model].m_Edge;
        const auto hit = [&](size_t i) {
            const bool isMaker = m_Makers[i].first == model || m_Makers[i].second == model;
            if (!isMaker && edge.IsBeside(points[i], m_Accuracy)) Cut(model, m_OldVertices + uint32_t(i));
        };
        const auto isClear = [&](Point center, Unit radius) { return edge.IsClearOf(center, radius + m_Accuracy); };
        if (areFew)
            for (size_t i = 0; i < points.size(); ++i) hit(i);
        else if (edge.IsStraight())
            tree.Search(edge.GetStrip().GetExpanded(m_Accuracy), hit);
        else
            tree.SearchBut(GetOctagon_F(edge.GetArc()).m_Box.GetExpanded(m_Accuracy), isClear, hit);
    }
}

void EdgeNet::Pass::Cut(uint32_t model, uint32_t vertex) {
    // When the vertex is very near to an end of the edge, the piece between them would be cut again and again. So the
    // two are united.
    const Model& m = m_Models[model];
    const Point at = At(vertex);
    const Area toStart = at.GetDistanceSquareTo(m.m_Edge.GetStart()), toEnd = at.GetDistanceSquareTo(m.m_Edge.GetEnd());
    if (std::min(toStart, toEnd) <= 4 * m_Accuracy.GetSquare())
        m_Net.Unite(vertex, toStart <= toEnd ? m.m_Start : m.m_End);
    else
        m_Cuts.emplace_back(model, vertex);
}

void EdgeNet::Pass::SortCuts() {
    m_FirstCut.assign(m_Models.size() + 1, 0);
    for (const CutPlace& cut : m_Cuts) ++m_FirstCut[cut.m_Model];
    std::inclusive_scan(m_FirstCut.begin(), m_FirstCut.end(), m_FirstCut.begin());
    m_CutVertices.assign(m_Cuts.size(), 0);
    for (const CutPlace& cut : m_Cuts) m_CutVertices[--m_FirstCut[cut.m_Model]] = cut.m_Vertex;
    m_Cuts.Release();
}

void EdgeNet::Pass::DivideAll() {
    m_Pieces.reserve(m_Net.m_Pieces.size() + m_CutVertices.size());
    for (uint32_t i = 0, active = 0; i < m_Net.m_Pieces.size(); ++i) {
        const Piece& piece = m_Net.m_Pieces[i];
        const Model* model = nullptr;
        m_Places.clear();
        if (active < m_Active.size() && m_Active[active].m_Piece == i) {
            model = &m_Models[m_ModelOf[active]];
            FindPlaces(m_ModelOf[active++]);
        }
        if (!m_Places.empty())
            Divide(piece, model->m_Edge, model->m_Start != piece.m_Start);
        else if (m_Net.m_Same[piece.m_Start] != piece.m_Start || m_Net.m_Same[piece.m_End] != piece.m_End)
            Divide(piece, Edge(m_Net.GetArc(piece)), /*isReversed=*/false);
        else
            m_Pieces.push_back(piece);
    }
    m_Net.m_Pieces = std::move(m_Pieces);
}

void EdgeNet::Pass::FindPlaces(uint32_t model) {
    if (m_FirstCut[model] == m_FirstCut[model + 1]) return;
    const Model& m = m_Models[model];
    const uint32_t first = m_Net.Resolve(m.m_Start), last = m_Net.Resolve(m.m_End);
    for (uint32_t i = m_FirstCut[model]; i < m_FirstCut[model + 1]; ++i) {
        const uint32_t vertex = m_Net.Resolve(m_CutVertices[i]);
        if (vertex == first || vertex == last) continue;
        // The ratio of these two keeps all its digits up to both ends, on arcs as well.
        const double fromStart = At(vertex).GetDistanceSquareTo(m.m_Edge.GetStart()).ToDouble();
        const double toEnd = At(vertex).GetDistanceSquareTo(m.m_Edge.GetEnd()).ToDouble();
        m_Places.emplace_back(fromStart / toEnd, vertex);
    }
    if (m_Places.size() < 2) return;
    const auto isBefore = [](const Place& a, const Place& b) {
        return a.m_Position != b.m_Position ? a.m_Position < b.m_Position : a.m_Vertex < b.m_Vertex;
    };
    std::sort(m_Places.begin(), m_Places.end(), isBefore);
    const auto isSame = [](const Place& a, const Place& b) { return a.m_Vertex == b.m_Vertex; };
    m_Places.Truncate(size_t(std::unique(m_Places.begin(), m_Places.end(), isSame) - m_Places.begin()));
}

// Cuts a piece at `m_Places` and adds the parts. The places are in the order of `edge`; the piece runs along that edge
// or, with `isReversed`, against it.
void EdgeNet::Pass::Divide(const Piece& piece, const Edge& edge, bool isReversed) {
    if (isReversed) std::ranges::reverse(m_Places);
    const CwCcw direction = piece.m_Height < k_NullUnit ? k_CCW : k_CW;
    const auto getHeight = [&](Point from, Point to) {
        if (edge.IsStraight()) return k_NullUnit;
        return m_Net.GetCleanHeight(GetPieceHeight_G(from, to, direction, edge.GetCenter(), edge.GetRadius()), from,
                                    to);
    };
    uint32_t from = m_Net.Resolve(piece.m_Start);
    bool isFromOff = from != piece.m_Start;
    const auto addPieceTo = [&](uint32_t to, bool isOff) {
        if (to == from) return;
        if (isFromOff || isOff) m_Moved.push_back(uint32_t(m_Pieces.size()));
        m_Pieces.emplace_back(from, to, piece.m_Source, 0u, false, getHeight(At(from), At(to)));
        from = to;
        isFromOff = isOff;
    };
    for (const Place& place : m_Places)
        addPieceTo(place.m_Vertex, edge.IsClearOf(At(place.m_Vertex), m_Accuracy * k_Negligible));
    const uint32_t end = m_Net.Resolve(piece.m_End);
    addPieceTo(end, end != piece.m_End);
}

ScratchTable<EdgeNet::Pass::Active> EdgeNet::Pass::FindActive() const {
    if (m_Moved.empty()) return {};
    const auto getBox = [&](size_t i) { return GetOctagon_F(m_Net.GetArc(m_Net.m_Pieces[i])).m_Box; };
    const BoxTree tree(m_Moved.size(), [&](size_t i) { return getBox(m_Moved[i]).GetExpanded(2 * m_Accuracy); });

    // Consecutive pieces lie close together, so most rows of them are far from everything that moved.
    constexpr uint32_t k_Row = 16;
    ScratchTable<Active> active;
    auto moved = m_Moved.begin();
    for (uint32_t first = 0; first < m_Net.m_Pieces.size(); first += k_Row) {
        const uint32_t count = std::min(k_Row, uint32_t(m_Net.m_Pieces.size()) - first);
        Box boxes[k_Row], row;
        for (uint32_t i = 0; i < count; ++i) row |= boxes[i] = getBox(first + i);
        if (!tree.IsMet(row)) continue;
        for (uint32_t i = 0; i < count; ++i) {
            const bool isMoved = moved != m_Moved.end() && *moved == first + i;
            moved += isMoved;
            if (isMoved || tree.IsMet(boxes[i])) active.emplace_back(first + i, isMoved);
        }
    }
    return active;
}

// The net

static Box GetQuickBox_F(std::span<const Arc> arcs) {
    Box box;
    for (const Arc& arc : arcs) box |= arc.GetQuickBBox();
    return box;
}

EdgeNet::EdgeNet(std::span<const Arc> arcs, Unit accuracy) : EdgeNet(arcs, accuracy, GetQuickBox_F(arcs)) {}

EdgeNet::EdgeNet(std::span<const Arc> arcs, Unit accuracy, const Box& extent)
    : m_Accuracy(std::max(accuracy, extent.GetEpsilon() * 0.5)), m_Vertices(m_Accuracy, extent, arcs.size() * 3) {
    m_Same.reserve(arcs.size() * 3);
    m_Pieces.reserve(arcs.size() * 2);
    if (constexpr size_t k_Few = 64; arcs.size() <= k_Few) {
        for (uint32_t i = 0; i < arcs.size(); ++i) EnterArc(arcs[i], i);
    } else {
        const BoxTree tree(arcs.size(), [&](size_t i) { return Box(arcs[i].GetStart(), arcs[i].GetEnd()); });
        for (const uint32_t i : tree.GetOrder()) EnterArc(arcs[i], i);
    }

    ScratchTable<Pass::Active> active(m_Pieces.size());
    for (uint32_t i = 0; i < m_Pieces.size(); ++i) active[i] = {i, true};
    for (int pass = 0; pass < k_MaxPasses && !active.empty(); ++pass) active = Pass(*this, std::move(active)).Run();
    m_IsSettled = active.empty();
    ShareHeights();
}

void EdgeNet::EnterArc(const Arc& arc, uint32_t source) {
    if (!Ray::FromStart(arc).IsBig()) return EnterPiece(arc, source);
    // A large arc on a short chord would swing about when the chord moves.
    const Point middle = arc.GetMidPoint();
    EnterPiece(arc.GetPiece(arc.GetStart(), middle), source);
    EnterPiece(arc.GetPiece(middle, arc.GetEnd()), source);
}

void EdgeNet::EnterPiece(const Arc& arc, uint32_t source) {
    const bool goesOn = !m_Pieces.empty() && m_Vertices[m_Pieces.back().m_End] == arc.GetStart();
    const uint32_t start = goesOn ? m_Pieces.back().m_End : Enter(arc.GetStart()), end = Enter(arc.GetEnd());
    if (start == end) return;
    const Unit height = GetCleanHeight(arc.GetHeight(), m_Vertices[start], m_Vertices[end]);
    m_Pieces.emplace_back(start, end, source, 0u, false, height);
}

uint32_t EdgeNet::Enter(Point p) {
    const uint32_t vertex = m_Vertices.Enter(p);
    if (vertex == m_Same.size()) m_Same.push_back(vertex);
    return vertex;
}

Unit EdgeNet::GetCleanHeight(Unit height, Point from, Point to) const {
    if (height.GetAbs() < m_Accuracy * k_Flat) return 0;
    if (4 * height.GetSquare() < from.GetDistanceSquareTo(to)) return height;
    const Unit half = from.GetDistance(to) * 0.5;
    return std::clamp(height, -half, half);
}

void EdgeNet::ShareHeights() {
    const auto getPiece = [&](uint32_t i) -> const Piece& { return m_Pieces[i]; };
    const ScratchTable<uint32_t> firsts = FindFirsts(m_Pieces.size(), getPiece, m_Accuracy);
    for (uint32_t i = 0; i < m_Pieces.size(); ++i) {
        Piece &piece = m_Pieces[i], &first = m_Pieces[firsts[i]];
        piece.m_First = firsts[i];
        if (firsts[i] == i) continue;
        piece.m_Height = piece.m_Start == first.m_Start ? first.m_Height : -first.m_Height;
        piece.m_IsDouble = first.m_IsDouble = true;
    }
}

uint32_t EdgeNet::Resolve(uint32_t vertex) {
    while (m_Same[vertex] != vertex) vertex = m_Same[vertex] = m_Same[m_Same[vertex]];
    return vertex;
}

void EdgeNet::Unite(uint32_t v, uint32_t w) {
    v = Resolve(v);
    w = Resolve(w);
    m_Same[std::max(v, w)] = std::min(v, w);
}

}  // namespace geom
