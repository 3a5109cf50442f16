/*
 * Builds, compares, transforms and stores chains of arcs. Whatever a chain is made from, be it
 * points, segments, a circle or a single arc, is first turned into a list of arcs, which one
 * constructor puts into a reference-counted store. Operations that change the shape pass a new
 * list through that constructor again instead of editing the stored edges. Neighbouring edges are
 * expected to share their end points, so joining and closing move an end where there would be a
 * gap.
 */
#include "math/geometry/PolyArc.h"

#include "math/geometry/Box.h"
#include "plinth/Block.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/PolyArc"};

// Construction

PolyArc::PolyArc(OpenClosed openClosed, std::vector<Arc> edges) : m_OpenClosed(openClosed) {
    // An empty chain has no store at all, which is why GetBBox tests GetStore() before using it.
    if (!edges.empty()) m_ImplRefCounter = RefCounter_T(ItemStore<Arc>(std::move(edges)));
}

static std::vector<Arc> ConnectVertices_F(OpenClosed openClosed, const std::vector<Point>& vertices) {
    Assert(vertices.size() > 0, "vertices.size() > 0");
    std::vector<Arc> edges;
    edges.reserve(vertices.size());
    for (size_t i = 1; i < vertices.size(); ++i) edges.emplace_back(vertices[i - 1], vertices[i]);
    // The closing edge is added only if the list doesn't already return to its start: closed A, B,
    // C and closed A, B, C, A both give AB, BC, CA.
    const bool isOpenEnded = openClosed == k_Closed && !vertices.empty() && vertices.back() != vertices.front();
    // A single vertex becomes an edge from the point to itself, so that the chain isn't empty.
    if (isOpenEnded || vertices.size() == 1) edges.emplace_back(vertices.back(), vertices.front());
    return edges;
}

PolyArc::PolyArc(OpenClosed openClosed, const std::vector<Point>& vertices)
    : PolyArc(openClosed, ConnectVertices_F(openClosed, vertices)) {}

PolyArc::PolyArc(OpenClosed openClosed, const std::vector<Segment>& segments)
    : PolyArc(openClosed, SegmentsToArcs_G(segments)) {}

// A closed chain made of one arc with different ends goes back along the same arc, so it returns
// to its start and encloses no area.
PolyArc::PolyArc(OpenClosed openClosed, const Arc& arc)
    : PolyArc(openClosed, openClosed == k_Closed && arc.GetStart() != arc.GetEnd() ? std::vector{arc, arc.GetReversed()}
                                                                                   : std::vector{arc}) {}

PolyArc::PolyArc(OpenClosed openClosed, const Segment& segment)
    : PolyArc(openClosed, Arc(segment.GetStart(), segment.GetEnd())) {}

PolyArc::PolyArc(OpenClosed openClosed, const Point& point) : PolyArc(openClosed, Arc(point, point)) {}

// A circle shrunk to a point has no use for a direction or a start, so it becomes one edge from
// its center to itself.
PolyArc::PolyArc(const Circumference& circle, CwCcw direction, Azimuth start)
    : PolyArc(k_Closed, circle.IsPoint(0) ? Arc(circle.m_Center, circle.m_Center)
                                          : MakeFullCircleArc_G(circle, start, direction)) {}

// Edges and vertices

PolyArc::Iterator PolyArc::begin(const IteratorFilter& filter) const { return Iterator(this, 0, filter); }

PolyArc::Iterator PolyArc::begin(const Box& box) const { return begin(IteratorFilter{base::k_SkipOutside, box}); }

// On an empty chain the unsigned size minus one would wrap round to a huge position, hence the end
// iterator.
PolyArc::Iterator PolyArc::GetLastIterator() const {
    return Assert(!empty(), "!empty()") ? Iterator(this, GetEdges().size() - 1) : end();
}

std::vector<Point> PolyArc::GetVertices() const {
    std::vector<Point> vertices;
    vertices.reserve(GetEdges().size() + 1);
    for (const Arc& edge : GetEdges()) vertices.push_back(edge.GetStart());
    // In a closed chain the last end is the first start again, so only an open one adds it: three
    // edges give four vertices when open and three when closed.
    if (m_OpenClosed == k_Open && !empty()) vertices.push_back(GetLastVertex());
    return vertices;
}

int PolyArc::GetNumVertices() const { return GetNumEdges() + (m_OpenClosed == k_Open && !empty()); }

Point PolyArc::GetFirstVertex() const { return Assert(!empty(), "!empty()") ? GetEdges().front().GetStart() : Point(); }

Point PolyArc::GetLastVertex() const { return Assert(!empty(), "!empty()") ? GetEdges().back().GetEnd() : Point(); }

Box PolyArc::GetBBox() const { return GetStore() ? GetStore()->GetBBox() : Box(); }

// Comparisons

bool PolyArc::operator==(const PolyArc& other) const {
    return GetStore() == other.GetStore() || std::ranges::equal(GetEdges(), other.GetEdges());
}

// The cheap criteria come first, and the edges are compared only if number, box and openness all
// agree. Boxes are tested both ways round, because neither being less is what lets the comparison
// go on.
bool PolyArc::operator<(const PolyArc& other) const {
    if (GetNumEdges() != other.GetNumEdges()) return GetNumEdges() < other.GetNumEdges();
    if (GetBBox() < other.GetBBox()) return true;
    if (other.GetBBox() < GetBBox()) return false;
    if (m_OpenClosed != other.m_OpenClosed) return m_OpenClosed < other.m_OpenClosed;
    return std::ranges::lexicographical_compare(GetEdges(), other.GetEdges());
}

bool PolyArc::IsEqualTo(const PolyArc& other, Unit accuracy) const {
    const auto isNear = [accuracy](const Arc& one, const Arc& two) { return one.IsEqualTo(two, accuracy); };
    // Edges are matched by position, so the same closed outline begun at another vertex isn't
    // equal. The boxes rule out distant chains before any edge is looked at.
    return *this == other ||
           (GetBBox().IsEqualTo(other.GetBBox(), accuracy) && std::ranges::equal(GetEdges(), other.GetEdges(), isNear));
}

// Other chains

PolyArc PolyArc::GetImage(const Motion& motion) const {
    if (motion.IsIdentity()) return *this;
    return MapEdges([&](const Arc& edge) { return edge.GetImage(motion); }).m_Value;
}

PolyArc PolyArc::SnapToGrid(Unit grid) const {
    Assert(grid >= k_NullUnit, "c >= k_NullUnit");
    if (grid == k_NullUnit) return *this;
    return MapEdges([grid](const Arc& edge) { return edge.SnapToGrid(grid); }).m_Value;
}

static std::vector<Arc> CopyEdges_F(const PolyArc& chain) { return {chain.GetEdges().begin(), chain.GetEdges().end()}; }

PolyArc PolyArc::GetReversed() const { return PolyArc(m_OpenClosed, GetReversedArcs_G(CopyEdges_F(*this))); }

PolyArc PolyArc::Append(const PolyArc& other) const {
    const bool areOpen = m_OpenClosed == k_Open && other.m_OpenClosed == k_Open;
    if (!Assert(areOpen, "!\"Cannot append to closed polyarc!\"") || other.empty()) return *this;
    if (empty()) return other;
    std::vector<Arc> edges;
    edges.reserve(GetEdges().size() + other.GetEdges().size());
    edges.assign(GetEdges().begin(), GetEdges().end());
    // This has to happen before the other edges are inserted, while the end of the list is still
    // the end of this chain. No connecting edge is added.
    MoveSequenceEnd_G(edges, other.GetFirstVertex());
    edges.insert(edges.end(), other.GetEdges().begin(), other.GetEdges().end());
    return PolyArc(k_Open, std::move(edges));
}

PolyArc PolyArc::GetClosed() const {
    PolyArc closed = *this;
    closed.m_OpenClosed = k_Closed;
    // Here the changed flag is enough. Otherwise the end of the edges is moved to the first
    // vertex, and no closing edge is added.
    if (m_OpenClosed == k_Closed || empty() || GetLastVertex() == GetFirstVertex()) return closed;
    std::vector<Arc> edges = CopyEdges_F(*this);
    MoveSequenceEnd_G(edges, GetFirstVertex());
    return PolyArc(k_Closed, std::move(edges));
}

// The edge at `to` is left out, and the result is open even when it is taken from a closed chain.
// Equal iterators give an empty chain, unless they are the whole of an open one.
PolyArc PolyArc::GetSubChain(Iterator from, const Iterator& to) const {
    Assert(!empty(), "!empty()");
    if (m_OpenClosed == k_Open && from == begin() && to == end()) return *this;
    std::vector<Arc> edges;
    // The second condition ends the walk if `to` is never met.
    for (; from != to && from.IsDereferenceable(); ++from) edges.push_back(*from);
    return PolyArc(k_Open, std::move(edges));
}

// Blocks and printing

bool PolyArc::WriteToBlock(io::CBlock& block) const {
    block.Add(L"closed", m_OpenClosed == k_Closed);
    io::CBlock& edges = block.AddBlock(L"edges");
    for (const Arc& edge : GetEdges()) edge.WriteToBlock(edges.AddBlock(L"edge"));
    return true;
}

bool PolyArc::WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const {
    return WriteToBlock(block.AddBlock(AString(name)));
}

// The edges are gathered in a local list and the chain is assigned last, so a failed read leaves
// it as it was. One item that isn't a readable "edge" block makes the whole read fail.
io::ReadError PolyArc::ReadFromBlock(const io::CBlock& block) {
    const io::CBlock_value* closed = block.FindValue(L"closed");
    const io::CBlock* items = block.FindBlock(L"edges");
    bool isClosed = false;
    if (!closed || !closed->Query(isClosed) || !items) return io::kReadBad;
    std::vector<Arc> edges;
    edges.reserve(items->Items().size());
    for (const io::CBlock_item& item : items->Items()) {
        const io::CBlock* edge = item.AsBlock();
        if (!edge || edge->Name().CompareNoCase(L"edge") != 0) return io::kReadBad;
        if (edges.emplace_back().ReadFromBlock(*edge) != io::kReadOk) return io::kReadBad;
    }
    *this = PolyArc(isClosed ? k_Closed : k_Open, std::move(edges));
    return io::kReadOk;
}

io::ReadError PolyArc::ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name) {
    const io::CBlock* named = block.FindBlock(name);
    // A block that isn't there is reported differently from one with bad contents, so callers can
    // treat it as optional.
    return named ? ReadFromBlock(*named) : io::kReadMissing;
}

void PolyArc::DebugPrint(const AString& title) const {
    if (!GetGeomDebug_G()) return;
    if (!title.empty()) HvxDebug(0, L"%s", title);
    int count = 0;
    for (const Arc& edge : GetEdges()) edge.DebugPrint(AString::Format(L"      Arc Edge%d:\n", ++count));
}

void DumpPolyArc_G(const PolyArc& chain) {
    // Must live until the printing is done, since DebugPrint returns at once unless
    // GetGeomDebug_G() is true.
    const GeomDebugScope printing;
    chain.DebugPrint({});
}

}  // namespace geom
