#pragma once

#include <cstdint>
#include <span>

#include "containers/ScratchTable.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

// A growing set of points, the vertices, of which no two lie within a given distance of each other. A point so close to
// an earlier vertex becomes that vertex.
class VertexGrid {
public:
    // `extent` and `count` say roughly where the points will lie and how many there will be.
    VertexGrid(Unit distance, const Box& extent, size_t count);

    std::span<const Point> GetPoints() const { return m_Points; }
    const Point& operator[](uint32_t vertex) const { return m_Points[vertex]; }

    // Returns the number of the vertex that the point becomes. That is the lowest of those close enough, or else a new
    // one.
    uint32_t Enter(Point p);
    // The same, but points are already close enough when neither coordinate differs by more than the distance.
    uint32_t EnterByAxis(Point p);

private:
    static constexpr uint32_t k_None = ~0u;

    template <class F>
    uint32_t Enter(Point p, F isClose);
    int64_t GetColumn(double x) const;
    uint32_t& GetFirst(int64_t column, int64_t row);
    void Grow();

    // The plane is divided into cells. The vertices of a cell form a list, which starts in `m_First` and goes on in
    // `m_Next`. Cells with the same hash share a list.
    Area m_Square;
    double m_Distance, m_CellsPerMetre;
    ScratchTable<Point> m_Points;
    ScratchTable<uint32_t> m_Next, m_First;
    int m_Shift;
};

// Arcs, cut into pieces wherever they meet within an accuracy, so that pieces that touch share a vertex. Between its
// ends no piece comes near another one, except where two run on closely from a vertex that they share. Ends within the
// accuracy of each other become one vertex; another arc that passes within the accuracy of an end is cut there. This
// moves points by a few accuracies at most, and arcs that formed a chain still do. A piece that shrinks to a point is
// dropped.
class EdgeNet {
public:
    // Nearly always one or two passes are enough. Each moves a point by about two accuracies at most.
    static constexpr int k_MaxPasses = 12;
    // Arcs lower than this share of the accuracy become straight, since rounding decides to which side they bulge.
    static constexpr double k_Flat = 0.125;

    struct Piece {
        uint32_t m_Start, m_End;  // vertices
        uint32_t m_Source;        // the number of the arc that it was cut from
        // Pieces that run along each other have the same height. Each names the first of them in `m_First` and is
        // marked as double.
        uint32_t m_First : 31, m_IsDouble : 1;
        Unit m_Height;  // like `Arc::GetHeight`; a piece sweeps no more than half a circle
    };

    // The net works with an accuracy of at least half the tolerance that the coordinates ask for.
    EdgeNet(std::span<const Arc> arcs, Unit accuracy);
    EdgeNet(std::span<const Arc> arcs, Unit accuracy, const Box& extent);  // a box that holds all arcs

    Unit GetAccuracy() const { return m_Accuracy; }
    // False in the rare case that even the last pass made further cuts. Then pieces may still touch.
    bool IsSettled() const { return m_IsSettled; }
    std::span<const Point> GetVertices() const { return m_Vertices.GetPoints(); }  // some have no pieces
    // The pieces of an arc follow each other in its direction. When there are many arcs, they are sorted so that
    // neighbours in space are mostly neighbours here, too. A few arcs keep their order.
    std::span<const Piece> GetPieces() const { return m_Pieces; }
    Arc GetArc(const Piece& piece) const {
        return {m_Vertices[piece.m_Start], m_Vertices[piece.m_End], piece.m_Height};
    }

    // Returns the vertex that a point becomes; a new one has no pieces.
    uint32_t Enter(Point p);

private:
    class Pass;

    void EnterArc(const Arc& arc, uint32_t source);
    void EnterPiece(const Arc& arc, uint32_t source);
    Unit GetCleanHeight(Unit height, Point from, Point to) const;  // 0 when flat, at most that of half a circle
    template <class F>
    ScratchTable<uint32_t> FindFirsts(size_t count, F getPiece, Unit tolerance) const;
    void ShareHeights();

    // `m_Same` tells for each vertex with which earlier one it was united, or names the vertex itself.
    uint32_t Resolve(uint32_t vertex);
    void Unite(uint32_t v, uint32_t w);

    Unit m_Accuracy;
    VertexGrid m_Vertices;
    ScratchTable<uint32_t> m_Same;
    ScratchTable<Piece> m_Pieces;
    bool m_IsSettled = false;
};

}  // namespace geom
