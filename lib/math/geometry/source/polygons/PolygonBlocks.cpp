/*
 * Stores polygons and their collections in nested blocks and reads them back. A collection is a
 * list block with one named block per member, and a polygon with holes is an "outline" block
 * beside a "holes" block, so the readers and writers call each other down to the boundary itself.
 * Readers of composite data fill a local object first and assign it only on success. A second,
 * flat format writes a single polygon as a run of coordinates in a chosen unit.
 */
#include "math/geometry/PolygonWithHolesCollection.h"
#include "plinth/Block.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};

static io::ReadError ReadNamed_F(auto& target, const io::CBlock& block, std::wstring_view name) {
    const io::CBlock* named = block.FindBlock(name);
    // A missing block leaves the target as it was and has its own result, so callers can tell
    // absent data from bad data.
    return named ? target.ReadFromBlock(*named) : io::kReadMissing;
}

static bool WriteMembers_F(const auto& collection, io::CBlock& list, std::wstring_view memberName) {
    for (const auto& member : collection.GetMembers()) member.WriteToNamedBlock(list, memberName);
    return true;
}

template <class Self, class Member>
static io::ReadError ReadMembers_F(Collection_T<Self, Member>& collection, const io::CBlock* list,
                                   const wchar_t* memberName) {
    // An empty collection is written as an empty list, so a list that isn't there at all counts as
    // bad.
    if (!list) return io::kReadBad;
    std::vector<Member> members;
    members.reserve(list->Items().size());
    for (const io::CBlock_item& item : list->Items()) {
        const io::CBlock* member = item.AsBlock();
        if (!member || member->Name().CompareNoCase(memberName) != 0) return io::kReadBad;
        // Even kReadMissing from a member becomes kReadBad here, because the member's block does
        // exist.
        if (members.emplace_back().ReadFromBlock(*member) != io::kReadOk) return io::kReadBad;
    }
    // Assigned last, so that a bad member halfway through leaves the collection unchanged.
    collection = Self(std::move(members));
    return io::kReadOk;
}

// Polygons

io::ReadError Polygon::ReadFromBlock(const io::CBlock& block) { return m_PolyArc.ReadFromBlock(block); }

io::ReadError Polygon::ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name) {
    return ReadNamed_F(*this, block, name);
}

bool Polygon::WriteToBlock(io::CBlock& block) const { return m_PolyArc.WriteToBlock(block); }

bool Polygon::WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const {
    return m_PolyArc.WriteToNamedBlock(block, name);
}

bool Polygon::WriteToFuncPtr(io::CBlock& func, int unit, Unit tolerance) const {
    if (empty()) return false;
    Assert(m_PolyArc.GetOpenClosed() == k_Closed, "Invalid open polygon encountered in Polygon::WriteToFuncPtr");
    const auto add = [&](const wchar_t* name, Unit length) {
        func.Add(name, Units::ConvertFromSI(length.ToDouble(), unit));
    };
    Point reached = GetFirstVertex();
    // A tolerance of zero or less turns the gap checks off. The checks only report; the edges are
    // written all the same.
    const auto follows = [&](Point p) { return tolerance <= k_NullUnit || p.IsEqualTo(reached, tolerance); };
    for (const Arc& edge : GetEdges()) {
        Assert(follows(edge.GetStart()), "Gap between adjacent edges");
        // Only the start is written, as the end is the next edge's start: a square takes eight
        // unnamed numbers.
        add(L"", edge.GetStart().m_X);
        add(L"", edge.GetStart().m_Y);
        if (edge.GetHeight() != k_NullUnit) add(L"h", edge.GetHeight());
        // Start and end of a full circle coincide, so the height alone can't tell on which side
        // the center lies. The angle is in degrees whatever the length unit.
        if (edge.IsFullCircle()) func.Add(L"a", edge.GetCenterAzimuth().ToDegrees());
        reached = edge.GetEnd();
    }
    Assert(follows(GetFirstVertex()), "Non-closed polygon marked as closed");
    return true;
}

io::ReadError Polygon::ReadFromFuncPtr(const io::CBlock& func, int unit) {
    struct Bow {
        Unit height;
        Azimuth center;
    };
    std::vector<double> coordinates;
    // An "h" or "a" belongs to the vertex read last. The count (n + 1) / 2 goes 1, 1, 2, 2 for n =
    // 1 to 4 coordinates, so it grows with an x and stays with its y. Starting with one entry
    // keeps back() valid before any coordinate.
    std::vector<Bow> bows(1);  // one for the edge from each vertex, made when the vertex's x is read
    for (const io::CBlock_item& item : func.Items()) {
        if (!Assert(item.AsValue(), "Invalid content of the polygon block")) continue;
        const AString& name = item.GetItemName();
        double number = 0;
        if (!Assert(item.AsValue()->Query(number), "Invalid value encountered in polygon block")) {
            // Skipping an unnamed number would shift the later ones and swap x with y, so reading
            // stops; a named one can be passed over.
            if (name.empty()) return k_BadVertices;
        } else if (name.empty()) {
            coordinates.push_back(Units::ConvertToSI(number, unit));
            bows.resize((coordinates.size() + 1) / 2);
        } else if (name.CompareNoCase(L"h") == 0) {
            bows.back().height = Units::ConvertToSI(number, unit);
        } else if (Assert(name.CompareNoCase(L"a") == 0, "Invalid name encountered in polygon block")) {
            bows.back().center = Azimuth(k_Degrees, number);
        }
    }
    if (coordinates.empty() || coordinates.size() % 2 != 0) return k_BadVertices;

    const auto getVertex = [&](size_t i) { return Point(coordinates[2 * i], coordinates[2 * i + 1]); };
    std::vector<Arc> edges;
    // The last edge wraps round to vertex 0. With a single vertex the edge starts and ends there,
    // which is how a full circle comes back.
    for (size_t i = 0; i < bows.size(); ++i)
        edges.emplace_back(getVertex(i), getVertex((i + 1) % bows.size()), bows[i].height, bows[i].center);
    *this = Polygon(std::move(edges));
    return io::kReadOk;
}

io::ReadError PolygonCollection::ReadFromBlock(const io::CBlock& parent, std::wstring_view name) {
    const io::CBlock* block = parent.FindBlock(name);
    // A missing outer block and a missing list both arrive as null and give kReadBad, not
    // kReadMissing.
    return ReadMembers_F(*this, block ? block->FindBlock(L"polygons") : nullptr, L"polygon");
}

bool PolygonCollection::WriteToNamedBlock(io::CBlock& parent, std::wstring_view name) const {
    return WriteMembers_F(*this, parent.AddBlock(AString(name)).AddBlock(L"polygons"), L"polygon");
}

// Polygons with holes

io::ReadError PolygonWithHoles::ReadFromBlock(const io::CBlock& block) {
    PolygonWithHoles read;
    if (read.m_Polygon.ReadFromNamedBlock(block, L"outline") != io::kReadOk) return io::kReadBad;
    // The "holes" block is required even for a polygon without holes; WriteToBlock adds it in that
    // case too.
    if (read.m_Holes.ReadFromBlock(block, L"holes") != io::kReadOk) return io::kReadBad;
    *this = std::move(read);
    return io::kReadOk;
}

io::ReadError PolygonWithHoles::ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name) {
    return ReadNamed_F(*this, block, name);
}

bool PolygonWithHoles::WriteToBlock(io::CBlock& block) const {
    return m_Polygon.WriteToNamedBlock(block, L"outline") && m_Holes.WriteToNamedBlock(block, L"holes");
}

bool PolygonWithHoles::WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const {
    return WriteToBlock(block.AddBlock(AString(name)));
}

io::ReadError PolygonWithHolesCollection::ReadFromBlock(const io::CBlock& block) {
    return ReadMembers_F(*this, block.FindBlock(L"polygon_with_holes"), L"pwh");
}

io::ReadError PolygonWithHolesCollection::ReadFromNamedBlock(const io::CBlock& block, std::wstring_view name) {
    return ReadNamed_F(*this, block, name);
}

bool PolygonWithHolesCollection::WriteToBlock(io::CBlock& block) const {
    return WriteMembers_F(*this, block.AddBlock(L"polygon_with_holes"), L"pwh");
}

bool PolygonWithHolesCollection::WriteToNamedBlock(io::CBlock& block, std::wstring_view name) const {
    return WriteToBlock(block.AddBlock(AString(name)));
}

AString PolygonWithHolesCollection::GetPackedText() const {
    // The root block only supplies a name; its content has the layout that ReadFromBlock expects.
    io::CBlock block(L"PWHC");
    WriteToBlock(block);
    return block.Pack();
}

}  // namespace geom
