// How the graph gives a result: the walk along the border of the result, the arcs of the loops, and the holes in their
// outlines.

#include <algorithm>

#include "math/geometry/ArcJoin.h"
#include "math/geometry/PolyArcIntersectionGraph.h"
#include "math/geometry/detail/Clearance.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

using Graph = PolyArcIntersectionGraph;

static constexpr AssertSource Assert{"lib/math/geometry/source/PolyArcIntersectionGraph"};

// In accuracies. This is more than a loop can stray from its edges in the graph when its arcs are joined.
static constexpr double k_Slack = 32;

static bool Holds_F(BooleanOperation operation, bool first, bool second) {
    switch (operation) {
        case k_Unite: return first || second;
        case k_Intersect: return first && second;
        case k_Xor: return first != second;
        case k_Subtract: return first && !second;
    }
    return Assert(false, "!\"This should never happen!\"");
}

Graph::Way Graph::FindEligible(uint32_t edge, BooleanOperation operation) const {
    const auto isCovered = [&](Windings side) { return Holds_F(operation, side.m_Of[0] > 0, side.m_Of[1] > 0); };
    const Way way = 2 * edge;
    const bool left = isCovered(GetLeft(way)), right = isCovered(GetLeft(GetBack(way)));
    return left == right ? k_None : left ? way : GetBack(way);
}

int Graph::CountEligibleEdges(const Vertex& vertex, BooleanOperation operation) const {
    int count = 0;
    Way way = vertex.m_FirstWay;
    do count += FindEligible(way / 2, operation) == way;
    while ((way = GetClockwise(way)) != vertex.m_FirstWay);
    return count;
}

// A quick test that spares most joints the attempt to join their arcs.
static bool MayRunOn_F(const Arc& before, const Arc& after, Unit accuracy) {
    const bool isFirstLonger = Ray::FromStart(before).GetSquare() > Ray::FromStart(after).GetSquare();
    return isFirstLonger ? !Edge(before).IsClearOf(after.GetEnd(), accuracy * k_Slack)
                         : !Edge(after).IsClearOf(before.GetStart(), accuracy * k_Slack);
}

class Graph::Walk {
public:
    explicit Walk(const Graph& graph);
    std::vector<Loop> Run(BooleanOperation operation);

private:
    enum State : uint8_t { k_Dropped, k_Kept, k_Walked };

    const Point& GetLocation(Way way) const { return m_Graph.m_Vertices[m_Graph.GetOrigin(way)].m_Location; }
    const PolyArc& GetChain(Way way) const {
        return m_Graph.m_Boundaries[m_Graph.GetEdge(way).m_Source.m_Boundary].m_Chain;
    }

    void ClearUsedFlags(BooleanOperation operation);
    Way SelectEdge(Way back) const;
    void WalkLoop(Way first);
    void AddLoop(std::span<Way> ways, Way face);
    bool StaysOnSource(Way before, Way after) const;
    bool IsOldJoint(Way before, Way after) const;
    void AddArcs(std::span<const Way> ways);
    void AddPieces(std::span<const Way> ways);
    void JoinArcs();

    const Graph& m_Graph;
    ScratchTable<State> m_States;  // for each way
    size_t m_KeptCount = 0;
    ScratchTable<Way> m_Path;         // the walked ways that aren't part of a loop yet
    ScratchTable<uint32_t> m_Places;  // where the path leaves each vertex
    std::vector<Arc> m_Arcs;          // the arcs of the current loop
    ScratchTable<size_t> m_Joinable;  // which of these arcs may run on from the arc before them
    std::vector<Loop> m_Loops;
};

Graph::Walk::Walk(const Graph& graph) : m_Graph(graph), m_Places(graph.m_Vertices.size(), k_None) {
    constexpr size_t k_UsualLoop = 16;
    m_Arcs.reserve(k_UsualLoop);
}

std::vector<Graph::Loop> Graph::Walk::Run(BooleanOperation operation) {
    ClearUsedFlags(operation);
    for (Way way = 0; way < m_States.size(); ++way)
        if (m_States[way] == k_Kept) WalkLoop(way);
    std::ranges::sort(m_Loops, {}, [](const Loop& loop) { return std::tie(loop.m_First, loop.m_Sample); });
    return std::move(m_Loops);
}

// Marks all ways that the operation keeps, and none as walked.
void Graph::Walk::ClearUsedFlags(BooleanOperation operation) {
    m_KeptCount = 0;
    m_States.assign(2 * m_Graph.m_Edges.size(), k_Dropped);
    for (uint32_t edge = 0; edge < m_Graph.m_Edges.size(); ++edge)
        if (const Way way = m_Graph.FindEligible(edge, operation); way != k_None) {
            m_States[way] = k_Kept;
            ++m_KeptCount;
        }
}

// Where to go on from a vertex. Clockwise from the way back, this is the first way that the operation keeps.
Graph::Way Graph::Walk::SelectEdge(Way back) const {
    Way way = back;
    while (m_States[way] == k_Dropped) way = m_Graph.GetClockwise(way);
    return way;
}

// Goes round one face of the result, and cuts off a loop whenever it returns to a vertex. Since the numbers agree, the
// kept ways round a vertex leave and reach it by turns. So the walk always goes on, and ends where it began.
void Graph::Walk::WalkLoop(Way first) {
    for (Way way = first; m_States[way] == k_Kept; way = SelectEdge(GetBack(way))) {
        m_States[way] = k_Walked;
        m_Places[m_Graph.GetOrigin(way)] = uint32_t(m_Path.size());
        m_Path.push_back(way);
        if (const uint32_t place = m_Places[m_Graph.GetOrigin(GetBack(way))]; place != k_None) {
            const std::span<Way> loop = std::span(m_Path).subspan(place);
            for (const Way passed : loop) m_Places[m_Graph.GetOrigin(passed)] = k_None;
            AddLoop(loop, first);
            m_Path.Truncate(place);
        }
    }
}

// Whether two ways in a row are pieces of one input edge.
bool Graph::Walk::StaysOnSource(Way before, Way after) const {
    const Edge &one = m_Graph.GetEdge(before), &other = m_Graph.GetEdge(after);
    return one.m_Source == other.m_Source && IsBackward(before) == IsBackward(after);
}

// Whether two ways follow each other just as their input edges did.
bool Graph::Walk::IsOldJoint(Way before, Way after) const {
    if (IsBackward(before) != IsBackward(after)) return false;
    if (IsBackward(before)) return IsOldJoint(GetBack(after), GetBack(before));
    const Edge &one = m_Graph.GetEdge(before), &other = m_Graph.GetEdge(after);
    if (one.m_Source.m_Boundary != other.m_Source.m_Boundary) return false;
    const size_t next = one.m_Source.m_Index + std::max(one.m_CalmEdges, 1u);
    return other.m_Source.m_Index == (next < GetChain(before).GetEdges().size() ? next : 0) &&
           GetLocation(after) == m_Graph.GetArc(other.m_Source).GetStart();
}

void Graph::Walk::AddLoop(std::span<Way> ways, Way face) {
    // The loop starts with its first input edge.
    const auto getSource = [&](Way way) { return m_Graph.GetEdge(way).m_Source; };
    size_t start = ways.size(), newJoints = 0, oldJoints = 0;
    for (size_t i = 0, before = ways.size() - 1; i < ways.size(); before = i++) {
        const bool isOld = IsOldJoint(ways[before], ways[i]);
        oldJoints += isOld;
        if (StaysOnSource(ways[before], ways[i])) continue;
        newJoints += !isOld;
        if (start == ways.size() || getSource(ways[i]) < getSource(ways[start])) start = i;
    }
    std::rotate(ways.begin(), ways.begin() + ptrdiff_t(start), ways.end());

    Loop loop{PolyArc(), 0, getSource(ways.front()), face, Point()};
    if (ways.size() < m_KeptCount) loop.m_Sample = m_Graph.GetArc(m_Graph.FindRoomiest(ways)).GetMidPoint();
    if (oldJoints > 0 && newJoints == 0) {  // a whole boundary
        const PolyArc& chain = GetChain(ways.front());
        const Area area = chain.GetSignedArea();
        loop.m_Chain = area < k_NullArea ? chain.GetReversed() : chain;
        loop.m_Area = IsBackward(ways.front()) ? -area : area;
    } else {
        AddArcs(ways);
        JoinArcs();
        loop.m_Area = GetSignedArea_G(m_Arcs);
        loop.m_Chain = PolyArc(k_Closed, loop.m_Area < k_NullArea ? GetReversedArcs_G(m_Arcs) : m_Arcs);
    }
    if (loop.m_Area.GetAbs() >= m_Graph.m_Accuracy.GetSquare()) m_Loops.push_back(std::move(loop));
}

// Collects the arcs of a loop. Pieces in a row that were cut from one edge become one arc again.
void Graph::Walk::AddArcs(std::span<const Way> ways) {
    m_Arcs.clear();
    m_Joinable.clear();
    for (size_t first = 0, end = 1; first < ways.size(); first = end++) {
        const Way way = ways[first];
        if (!IsOldJoint(first > 0 ? ways[first - 1] : ways.back(), way)) m_Joinable.push_back(m_Arcs.size());
        if (m_Graph.GetEdge(way).m_CalmEdges > 0) {
            m_Graph.AppendArcs(way, m_Arcs);
        } else {
            while (end < ways.size() && StaysOnSource(way, ways[end])) ++end;
            AddPieces(ways.subspan(first, end - first));
        }
    }
}

void Graph::Walk::AddPieces(std::span<const Way> ways) {
    const Arc& stored = m_Graph.GetArc(m_Graph.GetEdge(ways.front()).m_Source);
    const Arc source = IsBackward(ways.front()) ? stored.GetReversed() : stored;
    const Point from = GetLocation(ways.front()), to = GetLocation(GetBack(ways.back()));
    if (from == source.GetStart() && to == source.GetEnd()) return m_Arcs.push_back(source);
    if (ways.size() == 1) return m_Arcs.push_back(m_Graph.GetOrientedArc(ways.front()));
    const Arc joined = source.GetPiece(from, to);
    const auto getDistance = [&](Way way) { return GetLocation(way).GetDistanceSquareTo(from); };
    const auto farthest = std::ranges::max_element(ways.begin() + 1, ways.end(), {}, getDistance);
    // Ends that are a little off may have passed each other, so only the vertices tell whether the joined arc goes all
    // the way round.
    const bool hasShortChord = joined.HasShortChord() || getDistance(*farthest) > 4 * from.GetDistanceSquareTo(to);
    if (from == to ? joined.IsFullCircle() : !hasShortChord) return m_Arcs.push_back(joined);
    // On so short a chord the circle would be inaccurate. So two arcs replace the joined one. They meet at the vertex
    // farthest from the gap.
    const size_t half = size_t(farthest - ways.begin());
    AddPieces(ways.first(half));
    AddPieces(ways.subspan(half));
}

// Joins the arcs that cutting has brought together wherever one arc can replace them.
void Graph::Walk::JoinArcs() {
    const Unit accuracy = m_Graph.m_Accuracy;
    const size_t count = m_Arcs.size();
    const auto wrap = [count](size_t i) { return i < count ? i : i - count; };
    const auto isCorner = [&](size_t i) { return !MayRunOn_F(m_Arcs[wrap(i + count - 1)], m_Arcs[i], accuracy); };
    m_Joinable.EraseIf(isCorner);
    if (m_Joinable.empty()) return;
    if (m_Joinable.size() == count) {
        m_Arcs = MergeArcChain_G(m_Arcs, k_Closed, accuracy).m_Value;
        return;
    }
    ScratchTable<bool> runsOn(count);
    for (const size_t i : m_Joinable) runsOn[i] = true;
    size_t start = 0;
    while (runsOn[start]) start = wrap(start + count - 1);
    std::rotate(m_Arcs.begin(), m_Arcs.begin() + ptrdiff_t(start), m_Arcs.end());
    auto kept = m_Arcs.begin();
    for (size_t first = 0, end = 1; first < count; first = end++) {
        while (runsOn[wrap(start + end)]) ++end;
        if (end == first + 1) {
            *kept++ = m_Arcs[first];
        } else {
            const std::vector<Arc> row(&m_Arcs[first], m_Arcs.data() + end);
            kept = std::ranges::copy(MergeArcChain_G(row, k_Open, accuracy).m_Value, kept).out;
        }
    }
    m_Arcs.erase(kept, m_Arcs.end());
}

std::vector<Graph::Loop> Graph::FindLoops(BooleanOperation operation) const {
    if (!m_IsSound) throw k_BadGeometry;
    return Walk(*this).Run(operation);
}

std::vector<PolyArc> Graph::GetLoops(BooleanOperation operation) const {
    std::vector<PolyArc> chains;
    for (const Loop& loop : FindLoops(operation))
        chains.push_back(loop.m_Area < k_NullArea ? loop.m_Chain.GetReversed() : loop.m_Chain);
    return chains;
}

// Gives every hole to the smallest outline round it. Returns nothing when a hole has no outline round it: then the
// numbers were wrong.
std::optional<PolygonWithHolesCollection> Graph::Assemble(std::vector<Loop> loops) const {
    const auto isHole = [](const Loop& loop) { return loop.m_Area < k_NullArea; };
    std::vector<PolygonWithHoles> members;
    members.reserve(loops.size() - size_t(std::ranges::count_if(loops, isHole)));
    if (std::ranges::none_of(loops, isHole)) {
        for (Loop& loop : loops) members.emplace_back(Polygon(std::move(loop.m_Chain)));
        return PolygonWithHolesCollection(std::move(members));
    }

    std::vector<const Loop*> outlines;
    for (const Loop& loop : loops)
        if (!isHole(loop)) outlines.push_back(&loop);
    const Unit slack = m_Accuracy * k_Slack;
    const BoxTree tree(outlines.size(), [&](size_t i) {
        return Octagon(outlines[i]->m_Chain.GetBBox(), outlines[i]->m_Chain.GetEdges()).GetExpanded(slack);
    });
    std::vector<const Loop*> around;
    const auto findOutline = [&](const Loop& hole) -> const Loop* {
        around.clear();
        const Box box = hole.m_Chain.GetBBox();
        const Loop* touched = nullptr;
        tree.SearchOctagons(hole.m_Sample, [&](size_t i) {
            const Loop* const outline = outlines[i];
            if ((outline->m_Chain.GetBBox().GetExpanded(slack) & box) != box) return;
            if (outline->m_Face == hole.m_Face) touched = outline;
            if (outline->m_Area > -hole.m_Area) around.push_back(outline);
        });
        if (touched) return touched;  // the hole may be too close to this outline for a point to tell
        std::ranges::sort(around, {}, [](const Loop* outline) { return std::pair(outline->m_Area, outline); });
        // The hole lies in one of these outlines. So the largest one, which may be huge, need not be checked.
        for (const Loop* outline : around)
            if (outline == around.back() || outline->m_Chain.GetWinding(hole.m_Sample) != 0) return outline;
        return nullptr;
    };

    ScratchTable<uint32_t> memberOf(loops.size(), k_None);  // for each outline
    for (const Loop& loop : loops) {
        const Loop* const outline = isHole(loop) ? findOutline(loop) : &loop;
        if (!outline) {
            // Joining arcs may have turned a sliver inside out. Such a sliver is dropped.
            if (-loop.m_Area < loop.m_Chain.GetLength() * m_Accuracy) continue;
            return {};
        }
        uint32_t& member = memberOf[size_t(outline - loops.data())];
        if (member == k_None) {
            member = uint32_t(members.size());
            members.emplace_back(Polygon(outline->m_Chain));
        }
        if (isHole(loop)) members[member].AddHole(Polygon(loop.m_Chain));
    }
    return PolygonWithHolesCollection(std::move(members));
}

PolygonWithHolesCollection Graph::GetResult(BooleanOperation operation) {
    for (;; Build())
        if (std::optional<PolygonWithHolesCollection> result = Assemble(FindLoops(operation)))
            return std::move(*result);
}

}  // namespace geom
