#include "math/geometry/detail/EdgeNet.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "math/geometry/detail/BoxTree.h"

namespace geom {

// Vertices

VertexGrid::VertexGrid(Unit distance, const Box& extent, size_t count)
    : m_Square(distance.GetSquare()), m_Distance(distance.ToDouble()) {
    // So wide that few points look into a second cell, and so narrow that few vertices share one.
    const double spacing = extent.IsEmpty() ? 0 : extent.GetMaxDimension().ToDouble() / std::sqrt(double(count) + 1);
    m_CellWidth = std::clamp(spacing, 4 * m_Distance, 1024 * m_Distance);
    m_First.assign(std::bit_ceil(count + 16), k_None);
    m_Shift = 64 - std::countr_zero(m_First.size());
    m_Points.reserve(count);
    m_Next.reserve(count);
}

int64_t VertexGrid::GetColumn(double x) const { return static_cast<int64_t>(std::floor(x / m_CellWidth)); }

uint32_t& VertexGrid::GetFirst(int64_t column, int64_t row) {
    const uint64_t mixed = uint64_t(column) * 0x9E3779B97F4A7C15u + uint64_t(row) * 0xC2B2AE3D27D4EB4Fu;
    return m_First[mixed >> m_Shift];
}

uint32_t VertexGrid::Enter(Point p) {
    uint32_t found = k_None;
    const int64_t right = GetColumn(p.m_X + m_Distance), top = GetColumn(p.m_Y + m_Distance);
    for (int64_t column = GetColumn(p.m_X - m_Distance); column <= right; ++column)
        for (int64_t row = GetColumn(p.m_Y - m_Distance); row <= top; ++row)
            for (uint32_t v = GetFirst(column, row); v != k_None; v = m_Next[v])
                if (v < found && m_Points[v].GetDistanceSquareTo(p) <= m_Square) found = v;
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

// Much closer than the quick box, which matters when every pair of boxes that meet costs a look at their arcs. A piece
// lies in the rectangle between its chord and the tangent at its middle.
static Box GetPieceBox_F(const Arc& piece) {
    const Point start = piece.GetStart(), end = piece.GetEnd();
    const Box chord(start.m_X, start.m_Y, end.m_X, end.m_Y);
    if (piece.GetHeight() == k_NullUnit) return chord;
    const Vector up = (end - start).GetNormal(piece.GetHeight());
    return chord | (start + up) | (end + up);
}

// One pass of cutting: looks for what meets the restless pieces, and cuts it.
class EdgeNet::Pass {
public:
    struct Active {
        uint32_t m_Piece;
        bool m_IsRestless;  // new, or moved by the last pass; the others lie near such a piece
    };

    // The pieces to look at, in order.
    Pass(EdgeNet& net, std::vector<Active> active);

    // Answers the pieces that a further pass has to look at.
    std::vector<Active> Run();

private:
    struct CutPlace {
        uint32_t m_Edge, m_Vertex;
    };
    struct Place {
        double m_Position;  // from 0 at the start of the edge to 1 at its end
        uint32_t m_Vertex;
    };

    const Piece& GetPiece(uint32_t edge) const { return m_Net.m_Pieces[m_Active[edge].m_Piece]; }
    const Point& At(uint32_t vertex) const { return m_Net.m_Vertices[vertex]; }

    void FindCuts();
    void Meet(uint32_t p, uint32_t q, std::span<const uint32_t> near);
    uint32_t FindVertex(Point x, uint32_t p, uint32_t q);  // of a point where two edges meet
    void CutIfBeside(uint32_t edge, uint32_t vertex, Unit accuracy);
    void Cut(uint32_t edge, uint32_t vertex);

    void SortCuts();
    std::span<const Place> GetPlaces(uint32_t edge);
    void Divide(const Piece& piece, const Edge& edge, std::span<const Place> places);
    Unit GetHeight(const Edge& edge, Point from, Point to) const;
    std::vector<Active> FindActive() const;

    EdgeNet& m_Net;
    const Unit m_Accuracy;
    std::vector<Active> m_Active;
    std::vector<Edge> m_Edges;  // of the active pieces, as are their boxes
    std::vector<Box> m_Boxes;
    std::vector<CutPlace> m_Cuts;      // sorted by edge after they were found
    std::vector<uint32_t> m_FirstCut;  // of every edge, and the end of the last
    std::vector<Place> m_Places;       // of one edge at a time
    std::vector<Piece> m_Pieces;       // the new ones
    std::vector<uint32_t> m_Moved;     // of these
};

EdgeNet::Pass::Pass(EdgeNet& net, std::vector<Active> active)
    : m_Net(net), m_Accuracy(net.m_Accuracy), m_Active(std::move(active)) {
    m_Edges.reserve(m_Active.size());
    m_Boxes.reserve(m_Active.size());
    for (const Active& a : m_Active) {
        m_Edges.emplace_back(net.GetArc(net.m_Pieces[a.m_Piece]));
        m_Boxes.push_back(GetPieceBox_F(m_Edges.back().GetArc()));
    }
}

std::vector<EdgeNet::Pass::Active> EdgeNet::Pass::Run() {
    FindCuts();
    SortCuts();
    m_Pieces.reserve(m_Net.m_Pieces.size() + m_Cuts.size());
    for (uint32_t i = 0, edge = 0; i < m_Net.m_Pieces.size(); ++i) {
        const Piece& piece = m_Net.m_Pieces[i];
        const bool isActive = edge < m_Active.size() && m_Active[edge].m_Piece == i;
        const std::span<const Place> places = isActive ? GetPlaces(edge) : std::span<const Place>();
        const bool isSame = m_Net.Resolve(piece.m_Start) == piece.m_Start && m_Net.Resolve(piece.m_End) == piece.m_End;
        if (places.empty() && isSame)
            m_Pieces.push_back(piece);
        else
            Divide(piece, isActive ? m_Edges[edge] : Edge(m_Net.GetArc(piece)), places);
        edge += isActive;
    }
    m_Net.m_Pieces.swap(m_Pieces);
    return FindActive();
}

void EdgeNet::Pass::FindCuts() {
    const BoxTree tree(m_Boxes);
    std::vector<uint32_t> near;
    for (uint32_t p = 0; p < m_Edges.size(); ++p) {
        near.clear();
        tree.Search(m_Boxes[p].GetExpanded(2 * m_Accuracy), [&](size_t i) { near.push_back(uint32_t(i)); });
        const Box box = m_Boxes[p].GetExpanded(m_Accuracy);
        for (const uint32_t q : near)
            if (q > p && (m_Active[p].m_IsRestless || m_Active[q].m_IsRestless) && m_Boxes[q].IntersectsWith(box))
                Meet(p, q, near);
    }
}

void EdgeNet::Pass::Meet(uint32_t p, uint32_t q, std::span<const uint32_t> near) {
    const size_t count = m_Net.m_Same.size();
    for (const Point x : GetMeetingPoints_G(m_Edges[p], m_Edges[q], m_Accuracy)) {
        const uint32_t vertex = FindVertex(x, p, q);
        if (vertex < count) {
            // Within the accuracy of x, which is that near to both.
            CutIfBeside(p, vertex, 2 * m_Accuracy);
            CutIfBeside(q, vertex, 2 * m_Accuracy);
        } else {
            for (const uint32_t edge : near)
                if (edge == p || edge == q)
                    Cut(edge, vertex);
                else
                    CutIfBeside(edge, vertex, m_Accuracy);
        }
    }
}

uint32_t EdgeNet::Pass::FindVertex(Point x, uint32_t p, uint32_t q) {
    for (const uint32_t edge : {p, q}) {
        if (x == m_Edges[edge].GetStart()) return GetPiece(edge).m_Start;
        if (x == m_Edges[edge].GetEnd()) return GetPiece(edge).m_End;
    }
    return m_Net.Enter(x);
}

void EdgeNet::Pass::CutIfBeside(uint32_t edge, uint32_t vertex, Unit accuracy) {
    if (vertex == GetPiece(edge).m_Start || vertex == GetPiece(edge).m_End) return;
    if (m_Boxes[edge].IntersectsWith(At(vertex), accuracy) && m_Edges[edge].IsBeside(At(vertex), accuracy))
        Cut(edge, vertex);
}

void EdgeNet::Pass::Cut(uint32_t edge, uint32_t vertex) {
    // What is left between a vertex and an end so near would be cut again and again.
    const Piece& piece = GetPiece(edge);
    const Point at = At(vertex);
    const Area toStart = at.GetDistanceSquareTo(At(piece.m_Start)), toEnd = at.GetDistanceSquareTo(At(piece.m_End));
    if (std::min(toStart, toEnd) <= 4 * m_Accuracy.GetSquare())
        m_Net.Unite(vertex, toStart <= toEnd ? piece.m_Start : piece.m_End);
    else
        m_Cuts.push_back({edge, vertex});
}

void EdgeNet::Pass::SortCuts() {
    m_FirstCut.assign(m_Edges.size() + 1, 0);
    for (const CutPlace& cut : m_Cuts) ++m_FirstCut[cut.m_Edge];
    uint32_t first = 0;
    for (uint32_t& count : m_FirstCut) first += std::exchange(count, first);
    std::vector<CutPlace> sorted(m_Cuts.size());
    std::vector<uint32_t> next = m_FirstCut;
    for (const CutPlace& cut : m_Cuts) sorted[next[cut.m_Edge]++] = cut;
    m_Cuts.swap(sorted);
}

std::span<const EdgeNet::Pass::Place> EdgeNet::Pass::GetPlaces(uint32_t edge) {
    m_Places.clear();
    const Point start = m_Edges[edge].GetStart(), end = m_Edges[edge].GetEnd();
    const uint32_t first = m_Net.Resolve(GetPiece(edge).m_Start), last = m_Net.Resolve(GetPiece(edge).m_End);
    for (uint32_t i = m_FirstCut[edge]; i < m_FirstCut[edge + 1]; ++i) {
        const uint32_t vertex = m_Net.Resolve(m_Cuts[i].m_Vertex);
        if (vertex == first || vertex == last) continue;
        const Point at = At(vertex);
        // Grows evenly up to both ends, on arcs as well.
        const double fromStart = (at - start).GetLength().ToDouble(), toEnd = (at - end).GetLength().ToDouble();
        m_Places.push_back({fromStart / (fromStart + toEnd), vertex});
    }
    const auto isBefore = [](const Place& a, const Place& b) {
        return a.m_Position != b.m_Position ? a.m_Position < b.m_Position : a.m_Vertex < b.m_Vertex;
    };
    std::sort(m_Places.begin(), m_Places.end(), isBefore);
    const auto isSame = [](const Place& a, const Place& b) { return a.m_Vertex == b.m_Vertex; };
    m_Places.erase(std::unique(m_Places.begin(), m_Places.end(), isSame), m_Places.end());
    return m_Places;
}

void EdgeNet::Pass::Divide(const Piece& piece, const Edge& edge, std::span<const Place> places) {
    uint32_t from = m_Net.Resolve(piece.m_Start);
    bool isFromOff = from != piece.m_Start;
    const auto addPieceTo = [&](uint32_t to, bool isOff) {
        if (to == from) return;
        if (isFromOff || isOff) m_Moved.push_back(uint32_t(m_Pieces.size()));
        m_Pieces.push_back({from, to, piece.m_Source, false, GetHeight(edge, At(from), At(to))});
        from = to;
        isFromOff = isOff;
    };
    for (const Place& place : places)
        addPieceTo(place.m_Vertex, edge.IsClearOf(At(place.m_Vertex), m_Accuracy * (1.0 / 64)));
    const uint32_t end = m_Net.Resolve(piece.m_End);
    addPieceTo(end, end != piece.m_End);
}

Unit EdgeNet::Pass::GetHeight(const Edge& edge, Point from, Point to) const {
    if (edge.IsStraight()) return 0;
    const Unit height = GetPieceHeight_G(from, to, edge.GetArc().GetCwCcw(), edge.GetCenter(), edge.GetRadius());
    return m_Net.GetCleanHeight(height, from, to);
}

std::vector<EdgeNet::Pass::Active> EdgeNet::Pass::FindActive() const {
    if (m_Moved.empty()) return {};
    const auto getBox = [this](const Piece& piece) { return GetPieceBox_F(m_Net.GetArc(piece)); };
    std::vector<Box> boxes;
    for (const uint32_t i : m_Moved) boxes.push_back(getBox(m_Net.m_Pieces[i]).GetExpanded(2 * m_Accuracy));
    const BoxTree tree(boxes);
    std::vector<Active> active;
    auto moved = m_Moved.begin();
    for (uint32_t i = 0; i < m_Net.m_Pieces.size(); ++i) {
        const bool isMoved = moved != m_Moved.end() && *moved == i;
        bool isNear = isMoved;
        if (isMoved)
            ++moved;
        else
            tree.Search(getBox(m_Net.m_Pieces[i]), [&](size_t) { isNear = true; });
        if (isNear) active.push_back({i, isMoved});
    }
    return active;
}

// The net

static Box GetQuickBox_F(std::span<const Arc> arcs) {
    Box box;
    for (const Arc& arc : arcs) box = box | arc.GetQuickBBox();
    return box;
}

EdgeNet::EdgeNet(std::span<const Arc> arcs, Unit accuracy)
    : m_Accuracy(std::max(accuracy, GetQuickBox_F(arcs).GetEpsilon() * 0.5)),
      m_Vertices(m_Accuracy, GetQuickBox_F(arcs), arcs.size() * 2) {
    EnterArcs(arcs);
    std::vector<Pass::Active> active;
    active.reserve(m_Pieces.size());
    for (uint32_t i = 0; i < m_Pieces.size(); ++i) active.push_back({i, true});
    constexpr int k_MaxPasses = 8;  // nearly always one or two are enough
    for (int pass = 0; pass < k_MaxPasses && !active.empty(); ++pass) active = Pass(*this, std::move(active)).Run();
    ShareHeights();
}

void EdgeNet::EnterArcs(std::span<const Arc> arcs) {
    std::vector<Box> boxes;
    boxes.reserve(arcs.size());
    for (const Arc& arc : arcs) boxes.push_back(arc.GetQuickBBox());
    const BoxTree tree(boxes);
    m_Pieces.reserve(arcs.size() * 2);
    for (const uint32_t source : tree.GetOrder()) {
        const Arc& arc = arcs[source];
        if (arc.IsBig()) {
            // A large arc on a short chord would swing about when the chord moves.
            const Point middle = arc.GetMidPoint();
            EnterPiece(arc.GetPiece(arc.GetStart(), middle), source);
            EnterPiece(arc.GetPiece(middle, arc.GetEnd()), source);
        } else {
            EnterPiece(arc, source);
        }
    }
}

void EdgeNet::EnterPiece(const Arc& arc, uint32_t source) {
    const uint32_t start = Enter(arc.GetStart()), end = Enter(arc.GetEnd());
    if (start == end) return;
    m_Pieces.push_back(
        {start, end, source, false, GetCleanHeight(arc.GetHeight(), m_Vertices[start], m_Vertices[end])});
}

uint32_t EdgeNet::Enter(Point p) {
    const uint32_t vertex = m_Vertices.Enter(p);
    if (vertex == m_Same.size()) m_Same.push_back(vertex);
    return vertex;
}

Unit EdgeNet::GetCleanHeight(Unit height, Point from, Point to) const {
    if (height.GetAbs() < m_Accuracy * 0.125) return 0;
    const Unit half = from.GetDistance(to) * 0.5;
    return std::clamp(height, -half, half);
}

void EdgeNet::ShareHeights() {
    // A table of the first piece between each two vertices for every height, found by the vertices.
    constexpr uint32_t k_None = ~0u;
    std::vector<uint32_t> table(std::bit_ceil(m_Pieces.size() * 2 + 1), k_None);
    const int shift = 64 - std::countr_zero(table.size());
    for (uint32_t i = 0; i < m_Pieces.size(); ++i) {
        Piece& piece = m_Pieces[i];
        const auto [low, high] = std::minmax(piece.m_Start, piece.m_End);
        size_t place = (uint64_t{low} << 32 | high) * 0x9E3779B97F4A7C15u >> shift;
        for (; table[place] != k_None; place = (place + 1) & (table.size() - 1)) {
            Piece& first = m_Pieces[table[place]];
            const bool isSame = first.m_Start == piece.m_Start && first.m_End == piece.m_End;
            if (!isSame && (first.m_Start != piece.m_End || first.m_End != piece.m_Start)) continue;
            const Unit height = isSame ? first.m_Height : -first.m_Height;
            if ((piece.m_Height - height).GetAbs() > m_Accuracy) continue;
            piece.m_Height = height;
            piece.m_IsDouble = first.m_IsDouble = true;
            break;
        }
        if (table[place] == k_None) table[place] = i;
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
