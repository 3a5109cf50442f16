/*
 * Stores polygons in two ways and reads them back: as text blocks, which can hold expressions, and
 * as binary records, which hold plain numbers. The text tests pass a block through Pack and Unpack
 * before reading. The binary tests get their bytes from Write and BinaryFile, then cut or patch
 * them. Both sides check that a refused read leaves the target polygon as it was.
 */
#include <gmock/gmock.h>

#include <cstring>

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "scratch/AssertLog.h"
#include "scratch/Records.h"

namespace geom {
namespace {

using test::Unpack;
using Entries = std::vector<rpoint>;
constexpr Sense k_Cw = Sense::kClockwise, k_Ccw = Sense::kCounterClockwise, k_NoSense = Sense::kUnknown;

// A plate with a rounded corner, a round hole and a square one.
CFastPolygon MakePlate() {
    // The entry marked k_ControlPt is no corner: its first number, -0.03, is the height of the arc
    // between its neighbours. The byte offsets in the damage test depend on these five entries.
    CFastPolygon plate(Entries{{0, 0}, {0.1, 0}, {0.1, 0.2}, {-0.03, rpoint::k_ControlPt}, {0, 0.17}}, true, k_Ccw);
    plate.AddHole(CFastPolygon({0.03, 0.03}, 1.0 / 300, k_Cw));
    plate.AddHole(CFastPolygon({0.06, 0.06}, 0.01, 0.02, k_Cw));
    return plate;
}

std::vector<CFastPolygon> MakePolygons() {
    return {MakePlate(), MakePlate().GetContour(), CFastPolygon({1, 2}, 0, k_Cw), CFastPolygon(),
            CFastPolygon(Entries{{0, 0}, {0.5, rpoint::k_ControlPt}, {1, 1e-9}}, false, k_NoSense)};
}

TEST(StoredFastPolygon, ComesBackFromItsBlock) {
    for (const CFastPolygon& polygon : MakePolygons()) {
        io::CBlock block;
        CFastPolygon copy = polygon, read;
        EXPECT_EQ(ExchangeFastPolygon_G(block, false, L"ply", copy), io::kReadOk);
        io::CBlock stored = Unpack(block.Pack());
        EXPECT_EQ(ExchangeFastPolygon_G(stored, true, L"ply", read), io::kReadOk);
        EXPECT_TRUE(read.IsEqualTo(polygon, 0)) << block.Pack();
        // Just the question "clockwise or not" is compared here, as one polygon goes in with an
        // unknown sense. The binary test compares the senses exactly.
        EXPECT_EQ(read.GetIntendedSense() == k_Cw, polygon.GetIntendedSense() == k_Cw);
        EXPECT_EQ(ExchangeFastPolygon_G(stored, true, L"gm", read), io::kReadMissing);
    }
}

TEST(StoredFastPolygon, KeepsItsExpressions) {
    VariableTable table;
    table.Set(L"w", Value(0.002, Units::kMillimetre));
    VariableNameSpace names;
    names.Add(table);
    const Value w(L"w + 1", Units::kMillimetre), zero(Units::kMillimetre), metre(1.0, Units::kDefaultLength),
        mark(rpoint::k_ControlPt, Units::kNone);
    CFastPolygon polygon({{zero, metre}, {metre, metre}, {w, mark}, {w, w}, {metre, mark}}, true, k_Cw, nullptr);
    polygon.AddHole(CFastPolygon({0.1, 0.1}, 0.02, k_Ccw).ToParameterized(nullptr));
    io::CBlock_func func;
    polygon.WriteToFunc(func);
    io::CBlock stored = Unpack(func.Pack());
    CFastPolygon read;
    EXPECT_EQ(read.ReadFromFunc(stored), io::kReadOk);
    table.Set(L"w", Value(0.005, Units::kMillimetre));
    // w is now 5 mm and the expression counts in millimetres, so w + 1 gives 6 mm, or 0.006. A
    // reader that kept the value from writing time would still give 3 mm.
    EXPECT_EQ(read.GetPoint(3), Point(0.006, 0.006));
    EXPECT_TRUE(read.IsEqualTo(polygon, 0) && read.IsParameterized(true));
    // The hole was made of quantities without an expression, so it comes back as plain numbers.
    EXPECT_FALSE(read.GetHoles()[0].IsParameterized(false));
    EXPECT_EQ(read.GetVPoint(0).GetX().GetUnits(), Units::kDefaultLength);  // a number before the first expression

    AssertLog log;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::tmpfile(), std::fclose);
    // Expressions do not fit the binary record, so the write is refused before the first byte.
    EXPECT_FALSE(polygon.WriteBinary(file.get()));
    EXPECT_EQ(std::ftell(file.get()), 0);
}

TEST(StoredFastPolygon, IsReadAsPeopleWriteIt) {
    const Entries arc{{0, 0}, {2, rpoint::k_ControlPt}, {1, 0}};
    // An empty entry list means that the polygon keeps its old body. That holds for the bad texts,
    // for a missing pt and also for pt(), which reads without an error. In the first row U scales
    // bare numbers, so 1 becomes 0.001, while 4um brings its own unit. A huge y such as 1e200
    // marks an arc height, but a huge x is refused.
    const struct {
        const wchar_t* text;
        io::ReadError result;
        Entries entries;
    } cases[] = {
        {L"p(pt(U=\"mm\" X1=1 Y1=2 note=\"x\" x2=3 y2=\"4um\"))", io::kReadOk, {{0.001, 0.002}, {0.003, 4e-6}}},
        {L"p(pt(x=1 y=2 x=0.5@36 y=1e250 x=1 y=3))", io::kReadOk, {{1, 2}, {0.5, rpoint::k_ControlPt}, {1, 3}}},
        {L"p(cl=true pt(x=1 y=2 x=1 y=3 x=2 y=2 x=1 y=2))", io::kReadOk, {{1, 2}, {1, 3}, {2, 2}}},
        {L"p(cl=true)", io::kReadMissing, {}},
        {L"p(pt())", io::kReadOk, {}},
        {L"p(cw=3 pt(x=1 y=2))", io::kReadBad, {}},
        {L"p(pt(y=2))", io::kReadBad, {}},
        {L"p(pt(x=1 x=1 y=2))", io::kReadBad, {}},
        {L"p(pt(x=1 y=2 x=3))", io::kReadBad, {}},
        {L"p(pt(x=1 y=true))", io::kReadBad, {}},
        {L"p(pt(x=nan y=1))", io::kReadBad, {}},
        {L"p(pt(x=1 y=nan))", io::kReadBad, {}},
        {L"p(pt(x=1e200 y=1))", io::kReadBad, {}},
        {L"p(pt(x=1 y=-inf))", io::kReadBad, {}},
        {L"p(pt(x=1 y=1e200 x=0 y=0))", io::kReadBad, {}},
        {L"p(pt(x=0 y=0 x=1 y=1e200 x=2 y=1e200 x=1 y=0))", io::kReadOk, arc},
        {L"p(pt(x=0 y=0 x=\"a\" y=1e200 x=2 y=1e200 x=1 y=0))", io::kReadOk, arc},
    };
    AssertLog log;
    for (const auto& test : cases) {
        io::CBlock stored = Unpack(test.text);
        const CFastPolygon before({7, 7}, 1, 1, k_Ccw);
        CFastPolygon read = before;
        EXPECT_EQ(read.ReadFromFunc(stored), test.result) << AString(test.text);
        if (test.entries.empty())
            EXPECT_TRUE(read.IsSameImpl(before)) << AString(test.text);
        else
            EXPECT_TRUE(read.IsEqualTo(CFastPolygon(test.entries, read.IsClosed(), k_NoSense), 0))
                << AString(test.text);
    }
    EXPECT_THAT(log.Take(), testing::ElementsAre("!curve", "!curve"));  // two heights in a row: the later one holds

    // A missing sense is replaced by its default, and only damaged holes are left out.
    io::CBlock stored = Unpack(
        L"p(cl=true pt(x=0 y=0 x=9 y=0 x=9 y=9)"
        L"  hls(any(cl=true cw=true pt(x=6 y=1 x=7 y=1 x=7 y=2)) hl(cl=true pt(x=1)) hl(cw=true cl=true pt(x=1 y=1)) "
        L"5))");
    CFastPolygon read;
    EXPECT_EQ(read.ReadFromFunc(stored), io::kReadPartly);
    // The hole without a y and the bare 5 are dropped. The one named any and the one with a single
    // point stay.
    EXPECT_EQ(read.GetHoles().size(), 2u);
}

class BinaryFile {
public:
    explicit BinaryFile(const std::string& bytes = {}) : m_File(std::tmpfile(), std::fclose) {
        std::fwrite(bytes.data(), 1, bytes.size(), m_File.get());
        std::rewind(m_File.get());
    }
    std::FILE* Get() const { return m_File.get(); }
    std::string GetBytes() const {
        // The length is the current position, so call this right after writing. Reading the bytes
        // back returns the position to the same place.
        std::string bytes(static_cast<size_t>(std::ftell(m_File.get())), ' ');
        std::rewind(m_File.get());
        bytes.resize(std::fread(bytes.data(), 1, bytes.size(), m_File.get()));
        return bytes;
    }

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_File;
};

std::string Write(CFastPolygon polygon) {
    const BinaryFile file;
    // Set on the by-value copy, so the caller's polygon keeps its own. The reading tests look for
    // exactly these values.
    polygon.SetFlags(0x20);
    polygon.SetUserData(-5);
    EXPECT_TRUE(polygon.WriteBinary(file.Get()));
    return file.GetBytes();
}

TEST(StoredFastPolygon, ComesBackFromItsBinaryRecord) {
    for (const CFastPolygon& polygon : MakePolygons()) {
        CFastPolygon read;
        EXPECT_TRUE(read.ReadBinary(BinaryFile(Write(polygon)).Get()));
        EXPECT_TRUE(read.IsEqualTo(polygon, 0));
        EXPECT_EQ(read.IsNull(), polygon.IsNull());
        EXPECT_EQ(read.GetIntendedSense(), polygon.GetIntendedSense());
        EXPECT_EQ(read.GetFlags(), 0x20);
        EXPECT_EQ(read.GetUserData(), -5);
    }
    // A null polygon ends after its count, 4 bytes from offset 9. An empty closed outline is
    // something else and has to come back closed.
    EXPECT_EQ(Write(CFastPolygon()).size(), 13u);
    CFastPolygon empty;
    EXPECT_TRUE(empty.ReadBinary(BinaryFile(Write(CFastPolygon(std::vector<rpoint>(), true, k_Ccw))).Get()));
    EXPECT_TRUE(empty.IsEmpty() && empty.IsClosed());
    // 28 bytes come before the entries, and the circle's four entries take five places of 16
    // bytes, one more for the closed outline: 108 in all.
    EXPECT_EQ(Write(CFastPolygon({0, 0}, 1, k_Ccw)).size(), 13 + 15 + 5 * 16u);

    // Polygons that could not be read back are not written.
    AssertLog log;
    CFastPolygon nested({0, 0}, 9, k_Cw), sieve({0, 0}, 9, k_Ccw), line(Entries{{0, 0}, {1, 0}}, false, k_NoSense);
    nested.AddHole(MakePlate());
    for (int i = 0; i <= 100000; ++i) sieve.AddHole(CFastPolygon(Entries{{1, 1}}, true, k_Cw));
    line.AddHole(CFastPolygon({0, 0}, 1, k_Ccw));
    // In turn: a hole with holes, 100001 holes, an open line with a hole, 1000001 entries and a
    // coordinate that is no number.
    const CFastPolygon polygons[] = {nested, sieve, line, CFastPolygon(Entries(1000001, {1, 0}), true, k_Ccw),
                                     CFastPolygon(Entries{{std::nan(""), 0}}, true, k_Ccw)};
    for (const CFastPolygon& polygon : polygons) {
        const BinaryFile file;
        EXPECT_FALSE(polygon.WriteBinary(file.Get())) << &polygon - polygons;
        EXPECT_TRUE(file.GetBytes().empty());
    }
}

TEST(StoredFastPolygon, RefusesDamagedBinaryRecords) {
    AssertLog log;
    const std::string whole = Write(MakePlate());
    const auto expectRefusal = [](const std::string& bytes, const std::string& what) {
        const CFastPolygon before({7, 7}, 1, 1, k_Ccw);
        CFastPolygon read = before;
        EXPECT_FALSE(read.ReadBinary(BinaryFile(bytes).Get())) << what;
        // The record carries flags of 0x20, so flags of 0 show that nothing was taken over before
        // the refusal.
        EXPECT_TRUE(read.IsSameImpl(before) && read.GetFlags() == 0) << what;
    };
    for (size_t length = 0; length < whole.size(); ++length)
        expectRefusal(whole.substr(0, length), "cut to " + std::to_string(length));

    const auto replace = [&](size_t place, auto value) {
        std::string bytes = whole;
        // The type of the value decides how many bytes are overwritten, so callers cast to the
        // width of the field.
        std::memcpy(&bytes[place], &value, sizeof value);
        return bytes;
    };
    // The plate's five entries take six places, then comes the hole count. Adding 4 skips that
    // count, and offset 8 in a hole's own record tells whether it has holes.
    constexpr size_t k_Count = 9, k_Closed = 13, k_Sense = 14, k_Entries = 28, k_HoleCount = k_Entries + 6 * 16;
    expectRefusal(replace(k_Count, int32_t(1000001)), "too many entries");
    expectRefusal(replace(k_Count, int32_t(-2)), "negative count");
    expectRefusal(replace(k_Closed, uint8_t(0)), "holes in a line");
    expectRefusal(replace(k_Sense, int32_t(3)), "unknown sense");
    expectRefusal(replace(k_Entries + 8, rpoint::k_ControlPt), "control point at the start");
    // This is the y of the third entry. The fourth is already an arc height, so two would follow
    // each other.
    expectRefusal(replace(k_Entries + 2 * 16 + 8, rpoint::k_ControlPt), "two control points");
    expectRefusal(replace(k_Entries, std::numeric_limits<double>::quiet_NaN()), "no number");
    expectRefusal(replace(k_HoleCount, uint32_t(100001)), "too many holes");
    expectRefusal(replace(k_HoleCount + 4 + 8, uint8_t(1)), "a hole with holes");

    // Any single byte may be wrong: whatever is read must be usable.
    for (size_t i = 0; i < whole.size(); ++i) {
        // The masks flip the lowest bit, the highest bit and all eight. Some changes still make a
        // valid record, so a successful read is allowed and then put to use.
        for (const int mask : {0x01, 0x80, 0xff}) {
            std::string bytes = whole;
            bytes[i] = static_cast<char>(bytes[i] ^ mask);
            CFastPolygon read;
            if (!read.ReadBinary(BinaryFile(bytes).Get())) continue;
            read.IsPointInside({0.03, 0.03});
            read.GetSingleContour().GetArea();
            EXPECT_TRUE(read.IsEqualTo(read.ToFlat(), 0));
        }
    }
}

}  // namespace
}  // namespace geom
