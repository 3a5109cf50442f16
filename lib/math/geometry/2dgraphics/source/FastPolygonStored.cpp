/*
 * Stores and loads fast polygons in two forms: nested blocks of named items, and binary records
 * written field by field to a file. In the block form DoDataExchange handles a single outline in
 * both directions, WriteToFunc and ReadFromFunc wrap the holes around it, and
 * ExchangeFastPolygon_G picks the direction. In the binary form WriteBinary tests the whole
 * polygon before WriteRecord_F puts out the first byte, and ReadBinary applies the same limits on
 * the way in. Readers build a separate polygon and assign it to the target last, so a read that
 * returns early with an error leaves the target as it was.
 */
#include <cmath>

#include "FastPolygonImpl.h"
#include "plinth/Exchange.h"

// The stored forms of fast polygons. FORMAT.md describes them.
namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/FastPolygon"};

// Blocks

namespace {

// The entries of a "pt" block, taken item by item.
class EntryReader {
public:
    // Returns false only for an x or y entry that can't be used. Items that aren't values, have no
    // name or have another name are skipped. Past the unit, only the first letter counts, so a
    // name such as "x1" is an x as well.
    bool Add(const io::CBlock_item& item) {
        const std::wstring_view name = item.GetItemName();
        if (!item.AsValue() || name.empty()) return true;
        if (item.GetItemName().CompareNoCase(L"U") == 0) {
            SetUnit(*item.AsValue());
            return true;
        }
        const wchar_t axis = name.front();
        return axis == L'x' || axis == L'X'   ? AddX(*item.AsValue())
               : axis == L'y' || axis == L'Y' ? AddY(*item.AsValue())
                                              : true;
    }

    // Returns nothing when an entry is incomplete or the list doesn't begin with a vertex.
    std::optional<CFastPolygon> GetPolygon(bool closed, Sense sense, IReceiver* variables) {
        const auto startsWithArc = [](const auto& list) { return !list.empty() && list.front().IsControlPt(); };
        // A set m_HasX means that the last x never got its y.
        if (m_HasX || startsWithArc(m_Numbers) || startsWithArc(m_Quantities)) return {};
        // Quantities go first: once there are any, they hold the whole list, while m_Numbers still
        // has just the entries from before the first expression. With neither, the result is a
        // default polygon and not an error.
        if (!m_Quantities.empty()) return CFastPolygon(std::move(m_Quantities), closed, sense, variables);
        return m_Numbers.empty() ? CFastPolygon() : CFastPolygon(std::move(m_Numbers), closed, sense);
    }

private:
    // The first unit that is recognised wins. An unknown one leaves metres in force and lets a
    // later "U" item try again.
    void SetUnit(const io::CBlock_value& value) {
        if (m_HasUnit) return;
        const int unit = Units::GetUnitDef(value.GetText(), Units::kLength);
        m_HasUnit = unit != Units::kNone;
        if (m_HasUnit) m_Unit = unit;
    }

    // Numbers without a unit have the unit of the block.
    std::optional<Value> Read(const io::CBlock_value& stored) const {
        Value value(m_Unit);
        // The marker is taken as the raw number, since a change of unit could bring it below the
        // limit: 1e200 read as millimetres would become 1e197 and pass for a length.
        if (double number = 0; stored.IsNumber() && stored.Query(number) && number >= 1e199)
            value = number;  // marks a control point and is no length
        else if (!stored.Query(value))
            return {};
        return value;
    }

    bool AddX(const io::CBlock_value& stored) {
        const std::optional<Value> x = Read(stored);
        // Fails on a second x without a y in between. The comparison is negated so that NaN fails
        // too; an x can't be a control point marker.
        if (!x || m_HasX || !(std::abs(x->GetValue()) < 1e199)) return false;
        m_X = *x;
        m_HasX = true;
        return true;
    }

    bool AddY(const io::CBlock_value& stored) {
        std::optional<Value> y = Read(stored);
        // Unlike x, y has no upper limit here, because large values mark control points. NaN and
        // anything down at -1e199 or below are refused.
        if (!y || !m_HasX || !(y->GetValue() > -1e199)) return false;
        if (y->GetValue() >= 1e199) *y = FromStoredY_G(y->GetValue());
        m_HasX = false;
        // Plain pairs collect in m_Numbers until the first expression turns up. Then the earlier
        // pairs are copied over and everything after goes to m_Quantities, plain or not. Two plain
        // pairs followed by an expression leave two entries in m_Numbers and three in
        // m_Quantities.
        if (m_Quantities.empty() && m_X.IsPlainNumber() && y->IsPlainNumber()) {
            m_Numbers.emplace_back(m_X.GetValue(), y->GetValue());
            return true;
        }
        if (m_Quantities.empty()) m_Quantities.assign(m_Numbers.begin(), m_Numbers.end());
        m_Quantities.emplace_back(m_X, *y);
        return true;
    }

    int m_Unit = Units::kMetre;  // unless the block names another
    bool m_HasUnit = false, m_HasX = false;
    Value m_X;
    std::vector<rpoint> m_Numbers;
    std::vector<VPoint> m_Quantities;  // all entries, once one of them is an expression
};

}  // namespace

// Plain lengths in the default unit go out as bare numbers and rely on the "U" item for their
// unit. Other entries are stored as whole values, which keeps expressions.
static void WriteEntry_F(io::CBlock& pt, const VPoint& entry) {
    const auto isLength = [](const Value& v) { return v.IsPlainNumber() && v.GetUnits() == Units::kDefaultLength; };
    if (!isLength(entry.mX) || !isLength(entry.mY)) return entry.WriteToBlock(pt);
    pt.Add(L"x", entry.mX.GetValue());
    pt.Add(L"y", ToStoredY_G(entry.mY.GetValue()));
}

static void WriteEntries_F(io::CBlock& pt, const CFastPolygon& polygon) {
    // The unit has to precede the entries, because EntryReader applies it only to the items it
    // meets afterwards.
    pt.Add(L"U", Units::GetUnitString(Units::kDefaultLength));
    for (int i = 0; i < polygon.GetPointCount(); ++i) WriteEntry_F(pt, polygon.GetVPoint(i));
    // A closed contour of plain numbers repeats its first vertex at the end, so a triangle with
    // straight edges takes four entries. A parameterized contour is stored without the repetition.
    if (polygon.IsClosed() && !polygon.IsEmpty() && !polygon.GetContour().IsParameterized(false))
        WriteEntry_F(pt, polygon.GetVPoint(0));
}

// Writes or reads one outline without its holes. Writing a null polygon still adds the flags and
// an empty "pt" block. Reading reports kReadMissing without a "pt" block and kReadBad for a flag
// or an entry that can't be used.
io::ReadError CFastPolygon::DoDataExchange(io::CBlock& func, bool read, IReceiver* variables) {
    bool isClockwise = GetIntendedSense() == Sense::kClockwise, isClosed = IsClosed();
    if (!read) {
        func.Add(L"cw", isClockwise);
        func.Add(L"cl", isClosed);
        io::CBlock& pt = func.AddFunc(L"pt");
        if (m_Impl) WriteEntries_F(pt, *this);
        return io::kReadOk;
    }
    // Cleared first so that the flags the target has now don't carry over into the polygon being
    // read.
    isClockwise = isClosed = false;
    const io::CBlock* pt = func.FindFunc(L"pt");
    if (!pt) return io::kReadMissing;
    for (const auto& [key, flag] : {std::pair(L"cw", &isClockwise), {L"cl", &isClosed}})
        if (io::DoDataExchange(func, true, key, *flag) == io::kReadPartly) return io::kReadBad;
    EntryReader reader;
    for (const io::CBlock_item& item : pt->Items())
        if (!reader.Add(item)) return io::kReadBad;
    const std::optional<CFastPolygon> polygon =
        reader.GetPolygon(isClosed, isClockwise ? Sense::kClockwise : Sense::kCounterClockwise, variables);
    if (!polygon) return io::kReadBad;
    // A null result still counts as a successful read, but the target keeps its contents.
    if (!polygon->IsNull()) *this = GetWithImpl(polygon->m_Impl);
    return io::kReadOk;
}

void CFastPolygon::WriteToFunc(io::CBlock& func) const {
    GetContour().DoDataExchange(func, false);
    if (!HasHoles()) return;
    io::CBlock& holes = func.AddFunc(L"hls");
    // Each hole is copied because DoDataExchange isn't const, even when it writes.
    for (CFastPolygon hole : GetHoles()) {
        Assert(!hole.HasHoles(), "!\"Not currently supported\"");  // the holes of a hole are lost
        hole.DoDataExchange(holes.AddFunc(L"hl"), false);
    }
}

// A bad outline ends the read with its error, whereas a bad hole is left out and only adds
// kReadPartly. With three holes of which the second is malformed, the target gets the outline and
// two holes.
io::ReadError CFastPolygon::ReadFromFunc(io::CBlock& func) {
    // Starts without an outline, so that IsNull below tells whether the block supplied one.
    CFastPolygon polygon = GetWithImpl(nullptr);
    if (const io::ReadError error = polygon.DoDataExchange(func, true)) return error;
    io::CBlock* holes = polygon.IsNull() ? nullptr : func.FindFunc(L"hls");
    io::CReadError result;
    for (io::CBlock_item& item : holes ? holes->Items() : std::span<io::CBlock_item>()) {
        CFastPolygon hole;
        const bool isRead = item.AsFunc() && hole.DoDataExchange(*item.AsFunc(), true) == io::kReadOk;
        if (!isRead) result += io::kReadPartly;
        if (!hole.IsNull()) polygon.AddHole(std::move(hole));
    }
    if (!polygon.IsNull()) *this = std::move(polygon);
    return result;
}

io::ReadError ExchangeFastPolygon_G(io::CBlock& parent, bool read, std::wstring_view key, CFastPolygon& polygon) {
    io::CBlock* func = io::ExchangeFunc(parent, read, key);
    if (!func) return io::kReadMissing;
    if (read) return polygon.ReadFromFunc(*func);
    polygon.WriteToFunc(*func);
    return io::kReadOk;
}

// Binary records

static constexpr int32_t k_NullRecord = -1;
// Writer and reader share these limits, so a polygon that is too large is refused before it is
// written and not first when it is loaded.
static constexpr uint32_t kVertexSanityCheck = 1000000, kHoleSanityCheck = 100000;

// Copies the bytes of the value as they lie in memory, so the size of T and the byte order of the
// platform are part of the format.
template <class T>
static bool Write_F(std::FILE* file, const T& value) {
    return std::fwrite(&value, sizeof value, 1, file) == 1;
}

// Reads from left to right and stops at the first failure; the values after it keep what they had.
template <class... T>
static bool Read_F(std::FILE* file, T&... values) {
    return (... && (std::fread(&values, sizeof values, 1, file) == 1));
}

// The order and the widths of these fields have to match what ReadBinary and ReadOutline_F take.
static bool WriteOutline_F(std::FILE* file, const CFastPolygon& polygon) {
    std::vector<rpoint> entries;
    for (int i = 0; i < polygon.GetPointCount(); ++i) entries.emplace_back(polygon.GetPoint(i));
    // The repeated vertex is included in the stored count: a closed square with straight edges has
    // a count of 5. The number of control points is taken from the polygon itself and isn't
    // affected.
    if (polygon.IsClosed() && !entries.empty()) entries.push_back(entries.front());
    const int32_t controlPoints = polygon.GetPointCount() - polygon.GetVertexCount();
    const CFastPolygon contour = polygon.GetContour();
    constexpr uint8_t k_Stale = 0;
    return Write_F(file, static_cast<int32_t>(entries.size())) && Write_F(file, uint8_t(polygon.IsClosed())) &&
           Write_F(file, polygon.GetIntendedSense()) && Write_F(file, k_Stale) &&
           Write_F(file, uint8_t(contour.IsConvex())) && Write_F(file, contour.GetSense()) &&
           Write_F(file, controlPoints) &&
           (entries.empty() || std::fwrite(entries.data(), sizeof(rpoint), entries.size(), file) == entries.size());
}

static bool WriteRecord_F(std::FILE* file, const CFastPolygon& polygon) {
    const std::span<const CFastPolygon> holes = polygon.GetHoles();
    if (!Write_F(file, polygon.GetFlags()) || !Write_F(file, polygon.GetUserData()) ||
        !Write_F(file, uint8_t(polygon.HasHoles())))
        return false;
    // The marker stands where the number of entries would be, and nothing follows it, not even a
    // number of holes. ReadBinary depends on this.
    if (polygon.IsNull()) return Write_F(file, k_NullRecord);
    if (!WriteOutline_F(file, polygon)) return false;
    // Holes are complete records of their own. WriteBinary has ruled out holes within holes, so
    // the recursion goes one level deep.
    return holes.empty() ||
           (Write_F(file, static_cast<uint32_t>(holes.size())) &&
            std::ranges::all_of(holes, [&](const CFastPolygon& hole) { return WriteRecord_F(file, hole); }));
}

static bool IsStorable_F(const rpoint& entry) {
    const auto isLength = [](double x) { return std::abs(x) < 1e199; };  // false for NaN, too
    return isLength(entry.m_X) && (isLength(entry.m_Y) || entry.IsControlPt());
}

// Whether readers accept the outline. A closed one is stored with its first vertex repeated.
static bool IsReadable_F(const CFastPolygon& outline) {
    const int count = outline.GetPointCount();
    for (int i = 0; i < count; ++i)
        if (!IsStorable_F(outline.GetPoint(i))) return false;
    // Adding the flag accounts for the repeated vertex. A closed outline of 1000000 points would
    // be stored as 1000001 entries and is refused, while an open one of that size passes.
    return static_cast<uint32_t>(count) + outline.IsClosed() <= kVertexSanityCheck;
}

// All the checks come before the first write, so a polygon that is refused leaves the file
// untouched. A failure during writing can leave part of a record behind.
bool CFastPolygon::WriteBinary(std::FILE* file) const {
    if (!Assert(!IsParameterized(false), "!\"Shouldn't be called\"") ||
        !Assert(std::ranges::none_of(GetHoles(), &CFastPolygon::HasHoles), "!\"Not currently supported\""))
        return false;
    // ReadBinary accepts holes in closed polygons only.
    if (HasHoles() && (!IsClosed() || GetHoles().size() > kHoleSanityCheck)) return false;
    return IsReadable_F(*this) && std::ranges::all_of(GetHoles(), IsReadable_F) && WriteRecord_F(file, *this);
}

// Reads what follows the number of entries. Returns nothing when the record ends early or holds no outline.
static std::optional<CFastPolygon> ReadOutline_F(std::FILE* file, int32_t count) {
    uint8_t isClosed = 0, isStale = 0, isConvex = 0;
    int32_t intended = 0, computed = 0, controlPoints = 0;  // only `intended` is needed; the others are measured again
    // The cast makes one comparison cover both ends: -5 becomes 4294967291 and fails like any
    // count that is too large. This must stay ahead of the allocation below.
    if (!Assert(static_cast<uint32_t>(count) <= kVertexSanityCheck, "npnts <= kVertexSanityCheck")) return {};
    if (!Read_F(file, isClosed, intended, isStale, isConvex, computed, controlPoints)) return {};
    std::vector<rpoint> entries(static_cast<size_t>(count));
    if (count > 0 && std::fread(entries.data(), sizeof(rpoint), entries.size(), file) != entries.size()) return {};
    if (!IsWellFormed_T(entries) || !std::ranges::all_of(entries, IsStorable_F)) return {};
    // Checked while still an integer, so that no number outside the enumeration is turned into a
    // Sense.
    if (intended < 0 || intended > static_cast<int32_t>(Sense::kCounterClockwise)) return {};
    return CFastPolygon(std::move(entries), isClosed != 0, static_cast<Sense>(intended));
}

bool CFastPolygon::ReadBinary(std::FILE* file) { return ReadBinary(file, true); }

// Holes are read with mayHaveHoles false, so a hole that claims to have holes fails and the
// recursion can't go deeper. On failure the file stays wherever reading stopped.
bool CFastPolygon::ReadBinary(std::FILE* file, bool mayHaveHoles) {
    CFastPolygon polygon;
    uint8_t hasHoles = 0;
    int32_t count = 0;
    if (!Read_F(file, polygon.m_Flags, polygon.m_UserData, hasHoles, count) || (hasHoles && !mayHaveHoles))
        return false;
    if (count != k_NullRecord) {
        const std::optional<CFastPolygon> outline = ReadOutline_F(file, count);
        if (!outline) return false;
        // Takes over the outline alone, which keeps the flags and user data read above.
        polygon.m_Impl = outline->m_Impl;
        uint32_t holes = 0;
        if (hasHoles && (!Assert(polygon.IsClosed(), "m_Closed") || !Read_F(file, holes) ||
                         !Assert(holes <= kHoleSanityCheck, "nholes <= kHoleSanityCheck")))
            return false;
        for (; holes > 0; --holes) {
            CFastPolygon hole;
            if (!hole.ReadBinary(file, false)) return false;
            if (!hole.IsNull()) polygon.AddHole(std::move(hole));
        }
    }
    *this = std::move(polygon);
    return true;
}

}  // namespace geom
