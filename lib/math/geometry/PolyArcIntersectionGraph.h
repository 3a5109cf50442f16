#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/detail/Boundary.h"

namespace geom {

// The engine under all booleans and offsets; `Booleans.h` says what it promises. It is the plane graph of two operands:
// their boundaries cut wherever they meet, and on both sides of every edge how often each operand runs round the face
// there. An operation keeps the edges that have its result on one side only, and walks along them.
//
// The numbers follow from each other round the vertices, so no edge is classified by a point that might lie on the
// wrong side of another. They check each other, too: where they disagree the graph is made again with another accuracy.
class PolyArcIntersectionGraph {
public:
    PolyArcIntersectionGraph(Region first, Region second, Unit accuracy);
    PolyArcIntersectionGraph(std::vector<Boundary> boundaries, Unit accuracy);
    // Replaces the operands. If this throws, asking for results or vertices throws as well.
    void FillFrom(Region first, Region second);
    void FillFrom(std::vector<Boundary> boundaries);

    // May be asked for one operation after the other.
    PolygonWithHolesCollection GetResult(BooleanOperation operation);
    // Its outlines and holes, each with the result on its left.
    std::vector<PolyArc> GetLoops(BooleanOperation operation) const;
    // Whether there are edges, and each has the first operand once on its left and not on its right: its boundaries may
    // touch, but they neither cross nor run along each other.
    bool IsPlain() const;

    // An edge taken in one direction: twice the number of the edge, plus 1 when it runs against the edge's own
    // direction.
    using Way = uint32_t;
    static constexpr uint32_t k_None = ~0u;

    struct Vertex {
        Point m_Location;
        Way m_FirstWay = k_None;  // one of those that leave it
    };
    // The vertex at exactly this point, or null; looks at all of them. Calm edges in a row have no vertex between them.
    const Vertex* FindVertex(const Point& p) const;
    // On how many edges the border of a result leaves a vertex: on more than one where it touches itself.
    int CountEligibleEdges(const Vertex& vertex, BooleanOperation operation) const;

private:
    struct Windings {  // a number for each operand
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
    // A piece of an input edge that stands for all that run along it, or calm input edges in a row.
    struct Edge {
        Edge(uint32_t start, uint32_t end, Unit height, Source source, uint32_t calmEdges, Windings count)
            : m_Ends{start, end}, m_Height(height), m_Source(source), m_CalmEdges(calmEdges), m_Count(count) {}

        uint32_t m_Ends[2];
        Unit m_Height;         // only of a piece
        Source m_Source;       // the first input edge that it stands for
        uint32_t m_CalmEdges;  // how many, from m_Source on; 0 for a piece
        Windings m_Count;      // how often the operands run along it, less how often against it
        Windings m_Left = {};  // numbers of the face on its left; on the right they are less by m_Count
        uint32_t m_Island = k_None;
        Way m_Clockwise[2] = {};  // the next way round the vertex that each of its two ways leaves
    };
    struct Loop {
        PolyArc m_Chain;  // counter-clockwise
        Area m_Area;      // below 0 for a hole
        Source m_First;
        Way m_Face;      // where the walk began from which it was cut
        Point m_Sample;  // a point on it, far from the other loops, if there are any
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
    Windings GetCount(uint32_t boundary) const;  // what it adds to m_Count of an edge in its direction
    const Arc& GetArc(Source source) const {
        return m_Boundaries[source.m_Boundary].m_Chain.GetEdges()[source.m_Index];
    }
    const Point& GetEnd(const Edge& edge, int end) const { return m_Vertices[edge.m_Ends[end]].m_Location; }
    Arc GetArc(const Edge& edge) const {  // for calm edges the first
        return edge.m_CalmEdges > 0 ? GetArc(edge.m_Source) : Arc(GetEnd(edge, 0), GetEnd(edge, 1), edge.m_Height);
    }
    Arc GetOrientedArc(Way way) const {  // of a piece
        return IsBackward(way) ? GetArc(GetEdge(way)).GetReversed() : GetArc(GetEdge(way));
    }
    std::span<const Arc> GetCalmArcs(const Edge& edge) const { return {&GetArc(edge.m_Source), edge.m_CalmEdges}; }
    void AppendArcs(Way way, std::vector<Arc>& arcs) const;
    // The edge of these ways whose middle is most surely far from all others: a calm one, or else the longest.
    const Edge& FindRoomiest(std::span<const Way> ways) const;

    void Build();  // with the next accuracy that works
    bool Split(const Box& extent, ScratchTable<uint32_t>& edgeOfBoundary);
    void SortRoundVertices();
    std::vector<Loop> FindLoops(BooleanOperation operation) const;
    std::optional<PolygonWithHolesCollection> Assemble(std::vector<Loop> loops) const;

    const Unit m_CalcAccuracy;  // as it was given
    Unit m_Accuracy;            // of this try
    size_t m_Tries = 0;
    bool m_IsSound = false;  // the numbers agree
    std::vector<Boundary> m_Boundaries;
    ScratchTable<Vertex> m_Vertices;
    ScratchTable<Edge> m_Edges;
};

// The same with one operand: what its members, or one closed chain that may cross itself, cover.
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
