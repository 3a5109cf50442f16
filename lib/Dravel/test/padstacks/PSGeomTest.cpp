/*
 * Tests one shape by itself: its sizes, names and placement, its notices to an owner, and its way
 * into and out of stored records. DoDataExchange serves both directions, chosen by its flag, so
 * the storage tests write a shape, read it into another and compare the text of both. Damaged
 * records are judged by the returned result together with the shape that is left.
 */
#include "Dravel/PSGeom.h"

#include <numbers>

#include "Dravel/test/Stored.h"
#include "Shapes.h"
#include "scratch/AssertLog.h"
#include "scratch/Records.h"

namespace {

constexpr double pi = std::numbers::pi;

TEST(PSGeom, KeepsTheSizesThatTwoShapesShare) {
    PSGeom geom = MakeShape(k_PSCircleGeomShape, {2});
    // The first size survives the change and the new second one starts at 0. Set to 3 there, it
    // later becomes the number of sides, as sizes are kept by index and not by meaning.
    geom.SetShape(k_PSRectangleGeomShape);
    EXPECT_EQ(geom.GetSizeCount(), 2);
    EXPECT_EQ(GetSize(geom, 0), 2);
    EXPECT_EQ(GetSize(geom, 1), 0);
    geom.SetNthSizeValue(1, Value(3.0, Units::kDefaultLength));
    geom.SetShape(k_PSNSidedGeomShape);
    EXPECT_EQ(geom.GetNthSizeName(1), AString(L"Num sides:"));
    EXPECT_EQ(GetSize(geom, 1), 3);
    geom.SetShape(k_PSCircleGeomShape);
    {
        AssertLog log;
        // A circle has one size, so index 1 is out of range again. The getter answers -1 and
        // reports it.
        EXPECT_EQ(GetSize(geom, 1), -1);
        EXPECT_FALSE(geom.SetNthSizeValue(-1, Value()));
        EXPECT_EQ(geom.GetNthSizeName(1), AString());
        EXPECT_EQ(log.Take(), (std::vector<std::string>{"!\"PSGeom::GetNthSizeValue invalid vector index\"",
                                                        "!\"PSGeom::SetNthSizeValue invalid vector index\"",
                                                        "!\"PSGeom::GetNthSizeName invalid index\""}));
    }
}

TEST(PSGeom, KnowsShapesByName) {
    // The loop counts on the shapes being numbered from 0 without a break. Lower case shows that
    // the lookup ignores case.
    for (int shape = 0; shape < k_PSUnknownGeomShape; ++shape)
        EXPECT_EQ(PSGeom::ShapeFromKeyword(PSGeom::GetShapeDisplayName(shape).ToLower()), shape);
    EXPECT_EQ(PSGeom::ShapeFromKeyword(L"Cir"), k_PSUnknownGeomShape);  // the keyword in files isn't a display name

    PSGeom point = MakeShape(k_PSPolygonGeomShape, {}), bow = point;
    const geom::VPoint computed(Value(L"1 / 2", Units::kNone), Value());
    bow.SetPolygon({{geom::Point(0, 0), computed, geom::Point(0, 0.25)},
                    /*closed=*/true,
                    geom::Sense::kCounterClockwise,
                    nullptr});
    AssertLog log;
    // Names use the sizes in effect: the oval's radius of 0.8 appears as 0.5, half its height, and
    // the computed vertex as 0.5. Unlike in scripts, cutting the radius isn't reported.
    const struct {
        PSGeom geom;
        const wchar_t* name;
    } cases[] = {{PSGeom(), L"NoGeom"},
                 {MakeShape(k_PSCircleGeomShape, {1e-5}), L"Circle1e-05"},
                 {MakeShape(k_PSSquareGeomShape, {0.001}), L"Rectangle0.001x0.001"},
                 {MakeShape(k_PSOvalGeomShape, {2, 1, 0.8}), L"Obround2x1x0.5"},
                 {MakeShape(k_PSBulletGeomShape, {2, 1, 0.25}), L"Bullet2x1x0.25"},
                 {MakeShape(k_PSNSidedGeomShape, {2, 6}), L"NSidedPolygon2x6"},
                 {point, L"PolygonPt"},
                 {bow, L"Polygon0x0x0.5x0x0x0.25x"},
                 {MakeShape(k_PSSquare90GeomShape, {2, 1, 1}), L"Thermal"}};
    for (const auto& [geom, name] : cases) EXPECT_EQ(geom.GetName(true), AString(name));
    EXPECT_EQ(cases[2].geom.GetName(false), AString(L"Square0.001"));
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST(PSGeom, TurnsAboutItselfAndThenMoves) {
    PSGeom geom;
    geom.SetRotation(geom::k_Degree_90);
    // The offset is given in metres and the unit just decides how it is shown, hence 1000mm below.
    geom.SetOffset({1, 2}, Units::kMillimetre);
    EXPECT_EQ(geom.GetRotation().GetValueText(), AString(L"90deg"));
    EXPECT_EQ(geom.GetX().GetValueText(), AString(L"1000mm"));
    // The point (3, 0) turns to (0, 3) and then moves to (1, 5). Moving first would give (-2, 4).
    EXPECT_TRUE(geom.GetTransformation().TransformPoint({3, 0}).IsEqualTo({1, 5}, 1e-12));

    // The angle is the same whatever the unit. Numbers without a unit are degrees, as people write them.
    for (const wchar_t* text : {L"p(R=90)", L"p(R='90deg')", L"p(R='pi2'@52)", L"p(R=1.5707963267948966@51)",
                                L"p(R=1.5707963267948966@52)", L"p(R=1.5707963267948966@90)"}) {
        VariableTable variables;
        variables.Set(L"pi2", Value(pi / 2, Units::kRadian));
        VariableNameSpace names;
        names.Add(variables);
        std::wstring stored = text;
        // The texts above use single quotes for readability, but a record needs double ones.
        std::ranges::replace(stored, L'\'', L'"');
        EXPECT_DOUBLE_EQ(Read<PSGeom>(stored).GetAngle().ToDouble(), pi / 2) << AString(text);
    }
}

TEST(PSGeom, IsStoredWhole) {
    PSGeom bullet = MakeShape(k_PSBulletGeomShape, {2, 1, 0});
    bullet.SetNthSizeValue(2, Value(L"2mm / 3", Units::kMillimetre));
    bullet.SetRotation(geom::Angle(0.1));
    bullet.SetOffset({1e-3, -1e-3}, Units::kDefaultLength);
    EXPECT_TRUE(bullet.IsParameterized());
    PSGeom polygon = MakeShape(k_PSPolygonGeomShape, {});
    polygon.SetPolygon(geom::CFastPolygon({0, 0}, 0.5, geom::Sense::kCounterClockwise));
    EXPECT_FALSE(polygon.IsParameterized());
    for (const PSGeom& geom : {PSGeom(), bullet, polygon}) {
        io::CBlock_func func(L"pad");
        PSGeom(geom).DoDataExchange(func, false);
        EXPECT_EQ(func.FindFunc(L"ply") != nullptr, geom.GetShape() == k_PSPolygonGeomShape);
        // The target starts as a polygon with an outline, so anything that reading fails to
        // replace would show up in the comparison.
        PSGeom read = polygon;
        EXPECT_EQ(read.DoDataExchange(func, true), io::kReadOk);
        EXPECT_EQ(read.GetShape(), geom.GetShape());
        EXPECT_EQ(Write(read, io::CBlock_func(L"pad")), func.Pack());
    }
}

TEST(PSGeom, TellsItsOwnerAlsoOfSizesThatCameLater) {
    VariableTable variables;
    variables.Set(L"w", Value(1.0, Units::kNone));
    VariableNameSpace names;
    names.Add(variables);
    test::Listener owner;
    PSGeom geom;
    geom.SetOwner(&owner);
    geom.SetShape(k_PSCircleGeomShape);
    geom.SetNthSizeValue(0, Value(L"w", Units::kNone));
    variables.Set(L"w", Value(2.0, Units::kNone));
    EXPECT_EQ(owner.heard, 1);
    io::CBlock block = test::Unpack(LR"(p(shp="Rct" Szs(1 "w")))");
    geom.DoDataExchange(block, /*read=*/true);
    variables.Set(L"w", Value(3.0, Units::kNone));
    // Just one more notice: the new second size is linked to the owner, and the replaced circle
    // size no longer listens to w. If it still did, the count would be 3.
    EXPECT_EQ(owner.heard, 2);
}

TEST(PSGeom, ReadsDamagedRecords) {
    // Without usable sizes a circle becomes no shape, yet an empty list still reads as kReadOk
    // while a missing one is kReadMissing. Unknown extra items keep the circle but give
    // kReadPartly. A polygon stays a polygon without its outline, and the result tells whether
    // that was absent or unreadable.
    const struct {
        const wchar_t* text;
        int shape;
        io::ReadError result;
    } cases[] = {
        {LR"(p(shp="Cir" Szs(2) X=0 Y=0 R=0))", k_PSCircleGeomShape, io::kReadOk},
        {LR"(p(shp="Cir" X=0 Y=0 R=0))", k_PSNoGeomShape, io::kReadMissing},
        {LR"(p(shp="Cir" Szs() X=0 Y=0 R=0))", k_PSNoGeomShape, io::kReadOk},
        {LR"(p(shp="cir" Szs(2 more=3 x()) X=0 Y=0 R=0))", k_PSCircleGeomShape, io::kReadPartly},
        {LR"(p(shp="Heart" Szs(2) X=0 Y=0 R=0))", k_PSNoGeomShape, io::kReadPartly},
        {LR"(p(shp="Ply" Szs() X=0 Y=0 R=0))", k_PSPolygonGeomShape, io::kReadMissing},
        {LR"(p(shp="Ply" Szs() ply(cl=true pt(x=0 y=0 x=1)) X=0 Y=0 R=0))", k_PSPolygonGeomShape, io::kReadPartly},
        {LR"(p())", k_PSNoGeomShape, io::kReadMissing}};
    for (const auto& [text, shape, result] : cases) {
        io::CBlock block = test::Unpack(text);
        PSGeom geom;
        EXPECT_EQ(geom.DoDataExchange(block, true), result) << AString(text);
        EXPECT_EQ(geom.GetShape(), shape) << AString(text);
        // Both polygon records lack a readable outline, so in this table the shape alone decides
        // the answer.
        EXPECT_EQ(geom.HasLostOutline(), shape == k_PSPolygonGeomShape) << AString(text);
    }
    // An outline is read for any shape, but only free polygons write one.
    PSGeom circle = Read<PSGeom>(LR"(p(shp="Cir" Szs(2) ply(cl=true pt(x=0 y=0 x=1 y=0 x=0 y=1))))");
    EXPECT_EQ(circle.GetPolygon().GetVertexCount(), 3);
    EXPECT_FALSE(circle.SetPolygon({}));
}

TEST(PSGeom, WritesItsItemsInOrderAndMissesEachWhenRequired) {
    io::CBlock_func whole(L"pad");
    MakeFreePolygon({{0, 0}, {1, 0}, {0, 1}}).DoDataExchange(whole, /*read=*/false);
    std::vector<AString> keys;
    for (const io::CBlock_item& item : whole.Items()) keys.push_back(item.GetItemName());
    EXPECT_EQ(keys, (std::vector<AString>{L"shp", L"Szs", L"ply", L"X", L"Y", L"R"}));

    // Each round rebuilds the pad with one item left out. A required read must throw for any of
    // them, even for the position or the rotation.
    for (const AString& missing : keys) {
        io::CBlock layer;
        io::CBlock& pad = layer.AddFunc(L"pad");
        for (const io::CBlock_item& item : whole.Items())
            if (item.GetItemName() != missing)
                item.AsFunc() ? pad.Add(*item.AsFunc()) : pad.Add(item.GetItemName(), *item.AsValue());
        EXPECT_THROW(PSGeom().ExchangeInBlock(layer, /*read=*/true, L"pad", io::kRequired), io::ReadError) << missing;
    }
    io::CBlock layer;
    // Here the whole pad is absent from the layer, which must throw as well.
    EXPECT_THROW(PSGeom().ExchangeInBlock(layer, /*read=*/true, L"pad", io::kRequired), io::ReadError);
    MakeShape(k_PSCircleGeomShape, {1}).ExchangeInBlock(layer, /*read=*/false, L"pad");
    EXPECT_EQ(PSGeom().ExchangeInBlock(layer, /*read=*/true, L"pad", io::kRequired), io::kReadOk);  // needs no outline
}

}  // namespace
