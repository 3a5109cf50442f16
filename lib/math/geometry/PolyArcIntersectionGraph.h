#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/detail/Boundary.h"

namespace geom {

// The engine under all booleans and offsets; `Booleans.h` says what it promises. It makes a plane graph of two
// operands. Their boundaries are cut wherever they meet. For both sides of every edge the graph knows the winding
// numbers of the operands: how often each operand runs round the face there. An operation keeps the edges that have its
// result on one side only, and walks along them.
//
// The winding numbers of the edges that meet at a vertex follow from each other. So edges aren't classified one by
// one, each by a point that may lie on the wrong side of another edge. When winding numbers contradict each other, the
// graph is made again with another accuracy.
class PolyArcIntersectionGraph {
public:
    PolyArcIntersectionGraph(Region first, Region second, Unit accuracy);
    PolyArcIntersectionGraph(std::vector<Boundary> boundaries, Unit accuracy);
    // Replaces the operands. If this throws, asking for results or vertices throws as well.
    void FillFrom(Region first, Region second);
    void FillFrom(std::vector<Boundary> boundaries);

    // Can be called for several operations, one after the other.
    PolygonWithHolesCollection GetResult(BooleanOperation operation);
    // The outlines and holes of the result, each with the result on its left.
    std::vector<PolyArc> GetLoops(BooleanOperation operation) const;
    // Whether there are edges, and the first operand lies once on the left of each and not on its right. Then its
    // boundaries may touch, but they neither cross nor run along each other. Also false where three or more corners
    // meet in one point.
    bool IsPlain() const;

    // An edge taken in one direction: twice the number of the edge, plus 1 when it runs against the edge's own
    // direction.
    using Way = uint32_t;
    static constexpr uint32_t k_None = ~0u;

    struct Vertex {
        Point m_Location;
        Way m_FirstWay = k_None;  // one of the ways that leave the vertex
    };
    // The vertex at exactly this point, or null. This looks at all vertices. Input edges that nothing comes near are
    // called calm, and there is no vertex between calm edges in a row.
    const Vertex* FindVertex(const Point& p) const;
    // How many edges of a result's border leave a vertex. There are several where the border touches itself.
    int CountEligibleEdges(const Vertex& vertex, BooleanOperation operation) const;

private:
    struct Windings {  // a winding number for each operand
        int m_Of[2] = {};

        bool operator==(const Windings&) const = default;
        Windings operator+(Windings w) const { return {{m_Of[0] + w.m_Of[0], m_Of[1] + w.m_Of[1]}}; }
        Windings operator-(Windings w) const { return *this + w * -1; }
        Windings operator*(int factor) const { return {{m_Of[0] * factor, m_Of[1] * factor}}; }
    };
    struct Source {  // an edge of the input
        uint32_t m_Boundary, m_Index;
        auto operator<=>(const Source&) const = default;
    };
    // Either a piece of an input edge, which stands for all pieces that run along it, or several calm input edges in a
    // row.
    struct Edge {
        Edge(uint32_t start, uint32_t end, Unit height, Source source, uint32_t calmEdges, Windings count)
            : m_Ends{start, end}, m_Height(height), m_Source(source), m_CalmEdges(calmEdges), m_Count(count) {}

        uint32_t m_Ends[2];
        Unit m_Height;         // only for a piece
        Source m_Source;       // the first input edge that it stands for
        uint32_t m_CalmEdges;  // the number of calm edges, from m_Source on; 0 for a piece
        Windings m_Count;      // how often the operands run along it, minus how often against it
        Windings m_Left = {};  // the winding numbers on its left; those on its right are less by m_Count
        uint32_t m_Island = k_None;
        Way m_Clockwise[2] = {};  // the next way round the vertex that each of its two ways leaves
    };
    struct Loop {
        PolyArc m_Chain;  // counter-clockwise
        Area m_Area;      // below 0 for a hole
        Source m_First;
        Way m_Face;      // the first way of the walk from which the loop was cut
        Point m_Sample;  // a point on it, far from other loops; only set if there are any
    };
    class Numbering;
    class Walk;

    static Way GetBack(Way way) { return way ^ 1; }
    static bool IsBackward(Way way) { return way & 1; }
    const Edge& GetEdge(Way way) const { return m_Edges[way / 2]; }
    uint32_t GetOrigin(Way way) const { return GetEdge(way).m_Ends[IsBackward(way)]; }
    Way GetClockwise(Way way) const { return GetEdge(way).m_Clockwise[IsBackward(way)]; }
    Windings GetLeft(Way way) const {
        return IsBackward(way) ? GetEdge(way).m_Left - GetEdge(way).m_Count : GetEdge(way).m_Left;
    }
    // The way of an edge that has the result on its left and not on its right, or none.
    Way FindEligible(uint32_t edge, BooleanOperation operation) const;
    // What a boundary adds to the m_Count of an edge that runs in the boundary's direction.
    Windings GetCount(uint32_t boundary) const;
    const Arc& GetArc(Source source) const {
        return m_Boundaries[source.m_Boundary].m_Chain.GetEdges()[source.m_Index];
    }
    const Point& GetEnd(const Edge& edge, int end) const { return m_Vertices[edge.m_Ends[end]].m_Location; }
    Arc GetArc(const Edge& edge) const {  // for calm edges, the first of them
        return edge.m_CalmEdges > 0 ? GetArc(edge.m_Source) : Arc(GetEnd(edge, 0), GetEnd(edge, 1), edge.m_Height);
    }
    Arc GetOrientedArc(Way way) const {  // only for a piece
        return IsBackward(way) ? GetArc(GetEdge(way)).GetReversed() : GetArc(GetEdge(way));
    }
    std::span<const Arc> GetCalmArcs(const Edge& edge) const { return {&GetArc(edge.m_Source), edge.m_CalmEdges}; }
    void AppendArcs(Way way, std::vector<Arc>& arcs) const;
    // The edge among these ways whose middle is most likely far from all other edges: a calm one, or else the longest.
    const Edge& FindRoomiest(std::span<const Way> ways) const;

    void Build();  // with the next accuracy that works
    bool Split(const Box& extent, ScratchTable<uint32_t>& edgeOfBoundary);
    void SortRoundVertices();
    std::vector<Loop> FindLoops(BooleanOperation operation) const;
    std::optional<PolygonWithHolesCollection> Assemble(std::vector<Loop> loops) const;

    const Unit m_CalcAccuracy;  // the accuracy that the caller gave
    Unit m_Accuracy;            // the accuracy of the present try
    size_t m_Tries = 0;
    bool m_IsSound = false;  // the winding numbers agree
    std::vector<Boundary> m_Boundaries;
    ScratchTable<Vertex> m_Vertices;
    ScratchTable<Edge> m_Edges;
};

// The same with one operand. The result is the area covered by its members, or by one closed chain that may cross
// itself.
class PolyArcIntersectionGraph2 {
public:
    PolyArcIntersectionGraph2(Region members, Unit accuracy);
    PolyArcIntersectionGraph2(const PolyArc& chain, Unit accuracy) : m_Graph({{chain}}, accuracy) {}
    void FillFrom(Region members);
    void FillFrom(const PolyArc& chain) { m_Graph.FillFrom({{chain}}); }

    PolygonWithHolesCollection& GetResult(PolygonWithHolesCollection& result) {
        return result = m_Graph.GetResult(k_Unite);
    }
    std::vector<PolyArc> GetLoops() const { return m_Graph.GetLoops(k_Unite); }
    bool IsPlain() const { return m_Graph.IsPlain(); }

private:
    PolyArcIntersectionGraph m_Graph;
};

}  // namespace geom
