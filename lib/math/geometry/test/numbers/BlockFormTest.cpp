/*
 * Checks that geometric values survive being written to a block and read back, and what a read
 * leaves behind when it fails. One object writes itself into a block or function entry, another
 * reads it, and both the returned code and the value are compared. A failed read of a simple value
 * or shape keeps the old contents, whereas a transformation keeps the parts it got before the gap.
 */
#include "math/geometry/bases/BlockForm.h"

#include <gtest/gtest.h>

#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/CircleSlice.h"
#include "math/geometry/Line.h"
#include "math/geometry/Segment.h"
#include "math/geometry/Transformation.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/VPos3D.h"
#include "plinth/Block.h"

namespace geom {
namespace {

Transformation MakeSample() {
    Transformation t;
    t.m_Linear = LinearTransformation(2, Angle(0.7), true);
    t.m_Offset = {3, -1};
    return t;
}

TEST(BlockForm, ReadsWhatItWrote) {
    io::CBlock block(L"all");
    Unit(1.5).WriteToBlock(block, L"length");
    Angle(k_Degrees, 30).WriteToBlock(block, L"angle");
    Azimuth(k_Degrees, 270).WriteToBlock(block, L"azimuth");
    Point(1, -2).WriteToBlock(block, L"point");
    Rotation({1, 2}, k_Degree_90).WriteToBlock(block, L"turn");
    GeomTolerance(1e-10, Angle(0.25), 3).WriteToBlock(block, L"gt");
    MakeSample().WriteToFuncPtr(block.AddFunc(L"t"));
    MakeSample().m_Linear.WriteToBlock(block.AddBlock(L"linear"));
    EXPECT_EQ(block.FindValue(L"azimuth")->GetText(), L"270");  // degrees
    // Reading from an unpacked copy makes the test cover the packed form too, and the ASSERT stops
    // before the lookups below dereference a missing entry.
    io::CBlock stored;
    ASSERT_TRUE(stored.Unpack(block.Pack()));

    Unit length;
    Angle angle;
    Azimuth azimuth;
    Point point;
    Rotation turn;
    GeomTolerance tolerance;
    EXPECT_EQ(length.ReadFromBlock(stored, L"length"), io::kReadOk);
    EXPECT_EQ(angle.ReadFromBlock(stored, L"angle"), io::kReadOk);
    EXPECT_EQ(azimuth.ReadFromBlock(stored, L"azimuth"), io::kReadOk);
    EXPECT_EQ(point.ReadFromBlock(stored, L"point"), io::kReadOk);
    EXPECT_EQ(turn.ReadFromBlock(stored, L"turn"), io::kReadOk);
    EXPECT_EQ(tolerance.ReadFromBlock(stored, L"gt"), io::kReadOk);
    EXPECT_EQ(length, Unit(1.5));
    // Going from degrees and back may round, so a few units in the last place are allowed.
    EXPECT_DOUBLE_EQ(angle.ToDouble(k_Degrees), 30);
    EXPECT_EQ(azimuth, Azimuth(k_Degrees, 270));
    EXPECT_EQ(point, Point(1, -2));
    EXPECT_EQ(turn.m_Center, Point(1, 2));
    EXPECT_EQ(turn.m_Angle, k_Degree_90);
    EXPECT_EQ(tolerance, GeomTolerance(1e-10, Angle(0.25), 3));

    Transformation t;
    LinearTransformation linear;
    EXPECT_EQ(t.ReadFromFuncPtr(*stored.FindFunc(L"t")), io::kReadOk);
    EXPECT_EQ(linear.ReadFromBlock(*stored.FindBlock(L"linear")), io::kReadOk);
    EXPECT_TRUE(t.TransformPoint({3, 4}).IsEqualTo(MakeSample().TransformPoint({3, 4}), 1e-14));
    EXPECT_TRUE(linear.TransformVector({3, 4}).IsEqualTo(MakeSample().TransformVector({3, 4}), 1e-14));
}

TEST(BlockForm, TellsMissingFromBad) {
    io::CBlock block;
    block.Add(L"length", L"long");
    // One number is enough for a length but too few for a point, so this entry reads well as one
    // and badly as the other.
    block.AddFunc(L"short").Add({}, 1.0);
    // Here the count suits a point, but the second item is text.
    io::CBlock& words = block.AddFunc(L"words");
    words.Add({}, 1.0);
    words.Add({}, L"two");

    Unit length = 7;
    EXPECT_EQ(length.ReadFromBlock(block, L"width"), io::kReadMissing);
    EXPECT_EQ(length.ReadFromBlock(block, L"length"), io::kReadBad);
    EXPECT_EQ(length, Unit(7));
    EXPECT_EQ(length.ReadFromFuncPtr(*block.FindFunc(L"short")), io::kReadOk);
    EXPECT_EQ(length, Unit(1));

    Point point(5, 6);
    EXPECT_EQ(point.ReadFromBlock(block, L"point"), io::kReadMissing);
    EXPECT_EQ(point.ReadFromBlock(block, L"short"), io::kReadBad);
    EXPECT_EQ(point.ReadFromBlock(block, L"words"), io::kReadBad);
    EXPECT_EQ(point, Point(5, 6));
}

// Values that were read before a missing one stay, and the matrix follows them.
TEST(BlockForm, KeepsHalfATransformationWhole) {
    io::CBlock_func func;
    func.Add(L"s", 2.0);
    func.Add(L"a", 90.0);
    Transformation t;
    EXPECT_EQ(t.ReadFromFuncPtr(func), io::kReadMissing);
    // Scale 2 and 90 degrees are already in force: (1, 0) turns to (0, 1) and doubles to (0, 2).
    EXPECT_EQ(t.TransformPoint({1, 0}), Point(0, 2));

    func.Add(L"m", false);
    func.Add(L"tx", 5.0);
    EXPECT_EQ(t.ReadFromFuncPtr(func), io::kReadMissing);
    // The x offset now adds 5, while the y offset, which has no item yet, counts as 0.
    EXPECT_EQ(t.TransformPoint({1, 0}), Point(5, 2));

    LinearTransformation linear;
    io::CBlock block;
    block.Add(L"scale", 3.0);
    // Unlike the function form, a block with only the scale reports bad, not missing, yet the
    // scale of 3 is applied.
    EXPECT_EQ(linear.ReadFromBlock(block), io::kReadBad);
    EXPECT_EQ(linear.TransformVector({1, 0}), Vector(3, 0));
}

TEST(VPos3D, SnapsAndTravels) {
    // Snapping turns a negative zero into a plain one, 1e-13 into 0 and 0.30000000000000004 into
    // the double nearest 0.3. The sign bit is tested because -0.0 == 0 holds.
    const VPos3D snapped({-0.0, 1e-13, 0.1 + 0.2}, true);
    EXPECT_FALSE(std::signbit(snapped.X.GetValue()));
    EXPECT_EQ(snapped.Y.GetValue(), 0);
    EXPECT_EQ(snapped.Z.GetValue(), 0.3);

    io::CBlock_func func;
    VPos3D({1, 2, 3}, false).Write(func);
    VPos3D read;
    read.Read(func);
    EXPECT_EQ(read.Y.GetValue(), 2);
    EXPECT_EQ(read.Y.GetUnitType(), Units::kLength);

    io::CBlock_func partly;
    partly.Add(L"X", Value(7, Units::GetDefaultUnits(Units::kLength)));
    // Absent coordinates are no error here: X changes to 7, Z keeps its 3 and the code is still
    // ok.
    EXPECT_EQ(read.Read(partly), io::kReadOk);
    EXPECT_EQ(read.X.GetValue(), 7);
    EXPECT_EQ(read.Z.GetValue(), 3);
}

// Every simple shape reads back what it wrote. Numbers that make no such shape, or a missing item, change nothing.
template <class Shape>
void ExpectStored_F(const Shape& shape, Shape target, int missingCode, std::vector<double> bad) {
    io::CBlock block;
    shape.WriteToBlock(block, L"good");
    io::CBlock& func = block.AddFunc(L"bad");
    for (double number : bad) func.Add({}, number);
    const auto before = target.GetNumbers();
    EXPECT_EQ(target.ReadFromBlock(block, L"none"), missingCode);
    EXPECT_EQ(target.ReadFromBlock(block, L"bad"), io::kReadBad);
    EXPECT_EQ(target.GetNumbers(), before);
    EXPECT_EQ(target.ReadFromBlock(block, L"good"), io::kReadOk);
    EXPECT_EQ(target.GetNumbers(), shape.GetNumbers());
}

TEST(SimpleShapes, TravelInBlocks) {
    // Three numbers are too few for a box. A missing item gives -1 or 2 depending on the shape.
    ExpectStored_F(Box(0.1, 2, -3, 4), Box(), -1, {1, 2, 3});
    ExpectStored_F(Segment({0.1, 2}, {3, 4}), Segment(), 2, {1, 2, 3});
    ExpectStored_F(Line({1, 2}, {3, -4}), Line(), -1, {1, 1, 0});  // the normal isn't of length 1
    // The count is right here, but a radius of -3 makes no circle.
    ExpectStored_F(Circle({0.1, 2}, 3), Circle({0, 0}, 1), -1, {1, 2, -3});
    ExpectStored_F(Circumference({0.1, 2}, 3), Circumference(), -1, {1, 2, -3});
    ExpectStored_F(Triangle({0.1, 2}, {3, 4}, {5, 6}), Triangle({}, {}, {}), 2, {1, 2, 3, 4, 5});

    io::CBlock block;
    Box box(1, 2, 3, 4);
    Box().WriteToBlock(block, L"empty");
    // An empty box can be written but is refused on reading, so it doesn't come back the way the
    // shapes above do.
    EXPECT_EQ(box.ReadFromBlock(block, L"empty"), io::kReadBad);
    const Arc arc({1, 2}, {3, 4}, 0.5);
    CircleSlice slice{Arc()};
    CircleSlice(arc).WriteToBlock(block, L"slice");
    EXPECT_EQ(slice.ReadFromBlock(block, L"slice"), io::kReadOk);
    EXPECT_EQ(slice.m_Arc, arc);
}

}  // namespace
}  // namespace geom
