#pragma once

#include <cstdint>
#include <span>

#include "containers/ScratchTable.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

// Points of which no two lie within a distance of each other: one that close to an earlier vertex is that vertex.
class VertexGrid {
public:
    // `extent` and `count` say roughly where the points will lie and how many there will be.
    VertexGrid(Unit distance, const Box& extent, size_t count);

    std::span<const Point> GetPoints() const { return m_Points; }
    const Point& operator[](uint32_t vertex) const { return m_Points[vertex]; }

    // The number of the vertex that the point is: of several the lowest, or else a new one.
    uint32_t Enter(Point p);

private:
    static constexpr uint32_t k_None = ~0u;

    int64_t GetColumn(double x) const;
    uint32_t& GetFirst(int64_t column, int64_t row);
    void Grow();

    // The plane is parted into cells. Those whose numbers fall together share a list, linked by `m_Next`.
    Area m_Square;
    double m_Distance, m_CellsPerMetre;
    ScratchTable<Point> m_Points;
    ScratchTable<uint32_t> m_Next, m_First;
    int m_Shift;
};

// Arcs cut wherever they meet within an accuracy, so that whatever touches shares a vertex: between its ends no piece
// comes near another, except where both run on closely from a vertex that they share. Ends that lie within the accuracy
// of each other, or of another arc, become one vertex; so points move by a few accuracies at most, and what was a chain
// stays one. What shrinks to a point is gone.
class EdgeNet {
public:
    // Nearly always one or two passes are enough. Each moves a point by about two accuracies at most.
    static constexpr int k_MaxPasses = 12;
    // Arcs lower than this share of the accuracy are straight: to which side they bulge is up to rounding.
    static constexpr double k_Flat = 0.125;

    struct Piece {
        uint32_t m_Start, m_End;  // vertices
        uint32_t m_Source;        // the number of the arc that it was cut from
        // Pieces that run along each other have the same height. All name the first of them, and are double.
        uint32_t m_First : 31, m_IsDouble : 1;
        Unit m_Height;  // as that of an arc; a piece sweeps no more than half a circle
    };

    // Works with at least half the tolerance that the coordinates ask for.
    EdgeNet(std::span<const Arc> arcs, Unit accuracy);
    EdgeNet(std::span<const Arc> arcs, Unit accuracy, const Box& extent);  // which holds them

    Unit GetAccuracy() const { return m_Accuracy; }
    // False in the rare case that every cut led to another one; pieces may still touch then.
    bool IsSettled() const { return m_IsSettled; }
    std::span<const Point> GetVertices() const { return m_Vertices.GetPoints(); }  // some without pieces
    // The pieces of an arc stand together, in its direction; the arcs so that neighbours in space are neighbours here.
    std::span<const Piece> GetPieces() const { return m_Pieces; }
    Arc GetArc(const Piece& piece) const {
        return {m_Vertices[piece.m_Start], m_Vertices[piece.m_End], piece.m_Height};
    }

    // The vertex that a point is, or a new one without pieces.
    uint32_t Enter(Point p);

private:
    class Pass;

    void EnterArc(const Arc& arc, uint32_t source);
    void EnterPiece(const Arc& arc, uint32_t source);
    Unit GetCleanHeight(Unit height, Point from, Point to) const;  // 0 when flat, at most that of half a circle
    template <class F>
    ScratchTable<uint32_t> FindFirsts(size_t count, F getPiece, Unit tolerance) const;
    void ShareHeights();

    // Vertices that became one with an earlier one name it here.
    uint32_t Resolve(uint32_t vertex);
    void Unite(uint32_t v, uint32_t w);

    Unit m_Accuracy;
    VertexGrid m_Vertices;
    ScratchTable<uint32_t> m_Same;
    ScratchTable<Piece> m_Pieces;
    bool m_IsSettled = false;
};

}  // namespace geom
