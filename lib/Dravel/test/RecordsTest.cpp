/*
 * Records are checked here by writing them to packed text and reading them back, mostly through
 * Read and Write from Stored.h. The tests cover which items appear, what a record keeps when the
 * text lacks an item, and how older forms are taken. Solder balls are also tested for their order
 * and for freezing expressions into numbers.
 */
#include <limits>
#include <numbers>

#include "Dravel/Placement.h"
#include "Dravel/SFPPinInfo.h"
#include "Dravel/SolderBallProperty.h"
#include "Stored.h"
#include "math/geometry/2dgraphics/rpoint.h"
#include "scratch/Records.h"

namespace {

constexpr double pi = std::numbers::pi;

// A full text has to come back unchanged, units and expression included. A default ball writes no
// placement, and an unknown placement such as "left" is ignored on reading, so that the ball
// equals one with just its shape set.
TEST(SolderBallProperty, IsStoredWithoutUnknownItems) {
    const wchar_t* full = LR"(sbo(sbsh="Sph" sbpl="blw" sbh="1mm + 1"@36 sbr=0.3@915 sb2=0.4@90 sbn="SAC305"))";
    EXPECT_EQ(Write(Read<SolderBallProperty>(full), io::CBlock_func(L"sbo")), AString(full));
    EXPECT_EQ(Write(SolderBallProperty(), io::CBlock_func(L"sbo")),
              AString(LR"(sbo(sbsh="None" sbh=0@90 sbr=0@90 sb2=0@90 sbn=""))"));

    SolderBallProperty expected;
    expected.m_Shape = k_SpheroidSolderBall;
    EXPECT_EQ(Read<SolderBallProperty>(LR"(sbo(sbsh="Sph" sbpl="left"))"), expected);
    EXPECT_TRUE(expected.HasSolderBall());
    expected.m_Shape = k_UnknownSolderBall;
    EXPECT_FALSE(expected.HasSolderBall() || SolderBallProperty().HasSolderBall());
}

// The rows tell which field decides first. The ball with "abv" and size 12 comes before the one of
// size 9 because placement precedes size; 9 precedes 10 as a number, though not as a text; and a
// height of 0 with a material precedes a height of 1 without one, since height precedes material.
TEST(SolderBallProperty, HasAnOrder) {
    // The rows are in order. Compare calls the two balls of a row equal.
    const wchar_t* rows[][2] = {
        {LR"(sbo())", LR"(sbo(sb2=3))"},
        {LR"(sbo(sbsh="Cyl" sbpl="abv" sbr=12))", LR"(sbo(sbsh="Cyl" sbpl="abv" sbr=12 sb2=3))"},
        {LR"(sbo(sbsh="Cyl" sbr=9))", LR"(sbo(sbsh="Cyl" sbr=9 sb2=1))"},
        {LR"(sbo(sbsh="Cyl" sbr=10 sbn="Solder"))", LR"(sbo(sbsh="Cyl" sbr=10 sbn="SOLDER"))"},
        {LR"(sbo(sbsh="Cyl" sbr=10 sbh=1))", LR"(sbo(sbsh="Cyl" sbr=10 sbh=1 sb2=-1))"},
        {LR"(sbo(sbsh="Cyl" sbr="5*x"))", LR"(sbo(sbsh="Cyl" sbr="5*X"))"},
        {LR"(sbo(sbsh="Cyl" sbr="6*x"))", LR"(sbo(sbsh="Cyl" sbr="6*x" sb2=2))"},
        {LR"(sbo(sbsh="Sph" sb2=2))", LR"(sbo(sbsh="Sph" sb2=2 sbn=""))"},
        {LR"(sbo(sbsh="Sph" sb2=3))", LR"(sbo(sbsh="Sph" sb2=3))"}};
    // Gives -1, 0 or 1, which is what Compare has to return for rows i and j.
    const auto getSign = [](size_t i, size_t j) { return i < j ? -1 : i > j; };
    for (size_t i = 0; i < std::size(rows); ++i)
        for (size_t j = 0; j < std::size(rows); ++j)
            EXPECT_EQ(Read<SolderBallProperty>(rows[i][0]).Compare(Read<SolderBallProperty>(rows[j][1])), getSign(i, j))
                << i << ' ' << j;

    // Equality also compares the mid size of a cylinder, but ignores the case of the material.
    EXPECT_EQ(Read<SolderBallProperty>(rows[3][0]), Read<SolderBallProperty>(rows[3][1]));
    EXPECT_FALSE(Read<SolderBallProperty>(rows[1][0]) == Read<SolderBallProperty>(rows[1][1]));
}

// With h at 0.002, the three expressions give 0.002, 0.001 and 0.004. After freezing, raising h to
// 0.005 must not reach them; a height still bound to h would become 0.01.
TEST(SolderBallProperty, FreezesPresentNumbers) {
    VariableTable variables;
    variables.Set(L"h", Value(0.002, Units::kMillimetre));
    VariableNameSpace names;
    names.Add(variables);
    SolderBallProperty ball = Read<SolderBallProperty>(LR"(sbo(sbr="h"@36 sb2="h/2"@36 sbh="2*h"@915))");
    ball.FreezeValues();
    variables.Set(L"h", Value(0.005, Units::kMillimetre));
    const std::pair<const Value*, double> values[] = {
        {&ball.m_Size, 0.002}, {&ball.m_MidSize, 0.001}, {&ball.m_Height, 0.004}};
    for (const auto& [value, number] : values) {
        EXPECT_TRUE(value->IsPlainNumber());
        EXPECT_DOUBLE_EQ(value->GetValue(), number);
    }
}

TEST(Placement, InThePlaneIsStored) {
    const wchar_t* full = LR"(f(x=0.001@915 y="w + 0.5"@36 r=1.5@51 s=2@90 m=true))";
    EXPECT_EQ(Write(Read<VTransformation>(full), io::CBlock_func(L"f")), AString(full));
    EXPECT_EQ(Write(VTransformation(), io::CBlock_func(L"f")), AString(LR"(f(x=0@90 y=0@90 r=0@51 s=1@90 m=false))"));

    // The text has just a rotation and a mirror, so x must keep the 0.001 of the record that was
    // passed in.
    const VTransformation partly = Read<VTransformation>(LR"(f(r=90 m="yes"))", Read<VTransformation>(full));
    EXPECT_DOUBLE_EQ(partly.m_Rotation.GetValue(), pi / 2);  // 90 is read in the rotation's own unit, degrees
    EXPECT_EQ(partly.m_X.GetValue(), 0.001);
    EXPECT_TRUE(partly.m_Mirror);
}

// The default directions differ from 0 in Z alone. Reading that default text over a record with
// other values must bring back each item, so the second writing equals the first.
TEST(Placement, InSpaceIsStored) {
    const AString fresh = Write(VTransform3D(), io::CBlock_func(L"t3d"));
    EXPECT_EQ(fresh, AString(LR"(t3d(ori(X=0@90 Y=0@90 Z=0@90) af(X=0@90 Y=0@90 Z=1@90) at(X=0@90 Y=0@90 Z=1@90) )"
                             LR"(ang=0@90 loc(X=0@90 Y=0@90 Z=0@90) mir=false))"));
    // This record serves as the starting point of the cases below: its location has X at 7, and Y
    // stays at 0 because the text doesn't give it.
    const VTransform3D other =
        Read<VTransform3D>(LR"(t3d(ori(X=1 Y=2 Z="h") af(X=1 Z=0) at(Y=1) ang="30deg" loc(X=7) mir=true))");
    EXPECT_DOUBLE_EQ(other.m_Angle.GetValue(), pi / 6);
    EXPECT_EQ(Write(Read<VTransform3D>(fresh, other), io::CBlock_func(L"t3d")), fresh);

    // Older records have an offset in place of a location. If a record has both, the location counts. If it has
    // neither, the location stays.
    const struct {
        const wchar_t* text;
        // An offset adds to the origin: 1 + 10 gives 11 for x, and y stays at the origin's 2. The
        // location 5, 6 stands by itself, and without either the 7, 0 of `other` remains.
        double x, y;
    } cases[] = {{L"t3d(ori(X=1 Y=2 Z=3) off(X=10))", 11, 2},
                 {L"t3d(ori(X=1 Y=2 Z=3) off(X=10) loc(X=5 Y=6))", 5, 6},
                 {L"t3d(ori(X=1 Y=2 Z=3))", 7, 0}};
    for (const auto& [text, x, y] : cases) {
        const VTransform3D read = Read<VTransform3D>(text, other);
        EXPECT_EQ(read.m_Location.X.GetValue(), x) << AString(text);
        EXPECT_EQ(read.m_Location.Y.GetValue(), y) << AString(text);
    }
}

// The items differ in their number of points: four, none and one. All must come back in the same
// order, even the equal ids 3.
TEST(SFPPinInfo, IsStoredInOrder) {
    SFPPinInfo info;
    info.m_Position = {0.001, -2};
    info.m_A = 45;
    // One point has this mark in place of its y, and it must come back unchanged.
    const double mark = geom::rpoint::k_ControlPt;
    info.m_Items = {{{{0, 0}, {0.5, mark}, {1, 0}, {1, 1}}, 3}, {{}, -1}, {{{5, 5}}, 3}};
    io::CBlock block(L"1");
    info.DoDataExchange(block, false);
    EXPECT_TRUE(block.Pack().Match(L"1{x=0.001 y=-2 a=45 ed{sfpPinInfo{id=3 gm(*)} sfpPinInfo{id=-1 *}}}"))
        << block.Pack();

    io::CBlock unpacked = test::Unpack(block.Pack());
    // An entry that isn't an item is put into the list to show that reading passes over it.
    unpacked.FindBlock(L"ed")->Add(L"note", 1);
    SFPPinInfo read;
    read.DoDataExchange(unpacked, true);
    EXPECT_EQ(read.m_Position, info.m_Position);
    EXPECT_EQ(read.m_A, info.m_A);
    ASSERT_EQ(read.m_Items.size(), info.m_Items.size());
    for (size_t i = 0; i < info.m_Items.size(); ++i) {
        EXPECT_EQ(read.m_Items[i].m_Id, info.m_Items[i].m_Id);
        EXPECT_EQ(read.m_Items[i].m_Points, info.m_Items[i].m_Points);
    }

    SFPPinInfoItem& item = read.m_Items[0];
    io::CBlock outline;
    // The item is written and then read into itself, so it already holds its four points when
    // reading starts.
    item.DoDataExchange(outline, /*read=*/false);
    item.DoDataExchange(outline, /*read=*/true);
    EXPECT_EQ(item.m_Points, info.m_Items[0].m_Points);  // replaced, not doubled

    read = Read<SFPPinInfo>(L"1{y=3}", read);  // missing numbers become 0, a missing list stays
    EXPECT_EQ(read.m_Position, geom::Point(0, 3));
    EXPECT_EQ(read.m_A, 0);
    EXPECT_EQ(read.m_Items.size(), 3u);
}

}  // namespace
