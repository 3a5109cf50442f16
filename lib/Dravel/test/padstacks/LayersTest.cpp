/*
 * Tests a padstack definition as a whole: edits of its layer list, shapes and connection points by
 * layer name or id, notices to an owner, holes, boxes and script text. MakePadstack builds a list
 * whose ids count up from 1, and GetOrder folds such a list into one string, so that one
 * comparison covers both order and ids. Where reports matter, an AssertLog is alive during the
 * calls and is compared afterwards.
 */
#include <climits>

#include "Dravel/PSPadstackDefinition.h"
#include "Dravel/test/Stored.h"
#include "Shapes.h"
#include "scratch/AssertLog.h"
#include "scratch/Records.h"

namespace {

PSGeom Circle(double diameter) { return MakeShape(k_PSCircleGeomShape, {diameter}); }

PSPadstackDefinition MakePadstack(std::initializer_list<const wchar_t*> layers) {
    PSPadstackDefinition padstack(L"V");
    for (const wchar_t* name : layers) EXPECT_TRUE(padstack.AddLayer(name));
    return padstack;
}

AString GetOrder(const PSPadstackDefinition& padstack) {  // names and ids, such as "A1B2"
    // Both lists start with an entry that doesn't belong there. A getter that appended instead of
    // replacing would give an order that begins with "stale9".
    std::vector<AString> names{L"stale"};
    std::vector<int> ids{9};
    padstack.GetLayerNames(names);
    padstack.GetLayerIds(ids);
    AString order;
    for (size_t i = 0; i < names.size(); ++i) order += AString::Format(L"%s%d", names[i], ids.at(i));
    return order;
}

TEST(PadstackLayers, EditsOfTheList) {
    using P = PSPadstackDefinition;
    // Names match without regard to case. A new layer goes before the named one, or to the end if
    // that name is unknown. An id that is taken goes to the newcomer: X takes 2, and B gets the
    // next id, 5. Ids of removed layers aren't used again, even after ClearLayers. After 9 comes
    // 10, but INT_MAX has no successor, so Y gets 5. A moved layer takes the place of its target,
    // so A moved to C lands behind it and D moved to B lands before it.
    const struct {
        bool (*edit)(P&);
        const wchar_t* order;  // null: the edit is refused
        // Some refusals are silent: a move to an unknown layer and a copy of a layer onto itself
        // just return false. An unknown id or an empty name is reported as well.
        size_t reports = 0;
    } cases[] = {{[](P& p) { return p.AddLayer(L"X", L"b"); }, L"A1X5B2C3D4"},
                 {[](P& p) { return p.AddLayer(L"X", L"nobody"); }, L"A1B2C3D4X5"},
                 {[](P& p) { return p.AddLayer(L"X", 2) && p.AddLayer(L"Y"); }, L"A1B5C3D4X2Y6"},
                 {[](P& p) { return p.AddLayer(L"X", 9) && p.AddLayer(L"Y"); }, L"A1B2C3D4X9Y10"},
                 {[](P& p) { return p.AddLayer(L"X", INT_MAX) && p.AddLayer(L"Y"); }, L"A1B2C3D4X2147483647Y5"},
                 {[](P& p) { return p.AddLayer(L"a"); }, nullptr, 1},
                 {[](P& p) { return p.AddLayer(L"", 7); }, nullptr, 1},
                 {[](P& p) { return p.RemoveLayer(L"d") && p.AddLayer(L"X"); }, L"A1B2C3X5"},
                 {[](P& p) { return p.RemoveLayer(L"X"); }, nullptr, 1},
                 {[](P& p) { return p.ClearLayers(), p.AddLayer(L"X"); }, L"X5"},
                 {[](P& p) { return p.RenameLayer(L"c", L"A"), p.GetLayerId(L"a") == 1; }, L"A1B2A3D4"},
                 {[](P& p) { return p.RenameLayer(L"A", L""), p.RenameLayer(L"X", L"Y"), false; }, nullptr, 2},
                 {[](P& p) { return p.MoveLayer(L"A", L"C"); }, L"B2C3A1D4"},
                 {[](P& p) { return p.MoveLayer(L"D", L"B"); }, L"A1D4B2C3"},
                 {[](P& p) { return p.MoveLayer(L"X", L"x"); }, L"A1B2C3D4"},
                 {[](P& p) { return p.MoveLayer(L"A", L"X"); }, nullptr},
                 {[](P& p) { return p.CopyLayerGeometry(L"A", L"D"); }, L"A1B2C3D4"},
                 {[](P& p) { return p.CopyLayerGeometry(L"A", L"a"); }, nullptr},
                 {[](P& p) { return p.SetConnectionPoint(L"X", {}, {}, k_AnyConnection); }, L"A1B2C3D4X5"},
                 {[](P& p) { return p.SetConnectionPoint(7, {}, {}, k_AnyConnection); }, nullptr, 1},
                 {[](P& p) { return p.SetLayerGeom(7, k_RegularPad, {}); }, nullptr, 1},
                 {[](P& p) { return p.SetLayerGeom(L"A", k_HolePad, {}); }, nullptr, 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        P padstack = MakePadstack({L"A", L"B", L"C", L"D"});
        AssertLog log;
        EXPECT_EQ(c.edit(padstack), c.order != nullptr);
        // A refused edit must leave the list as it was, so it is compared with the starting order.
        EXPECT_EQ(GetOrder(padstack), AString(c.order ? c.order : L"A1B2C3D4"));
        EXPECT_EQ(log.Take(), std::vector<std::string>(c.reports, "false"));
    }
}

TEST(PadstackLayers, ShapesAndConnectionPointsByNameAndId) {
    PSPadstackDefinition padstack = MakePadstack({L"A"});
    EXPECT_FALSE(padstack.HasPads());
    padstack.SetLayerGeom(1, k_AntiPad, Circle(2));
    // This adds layer B, and so moves layer A in memory. The shape to set belongs to layer A.
    padstack.SetLayerGeom(L"B", k_ThermalPad, padstack.GetLayerGeom(L"a", k_AntiPad));
    padstack.SetConnectionPoint(2, Value(3.0, Units::kNone), Value(4.0, Units::kNone), k_AnyConnection);
    padstack.AddLayer(L"C");
    // Copying replaces the whole geometry of A: it gains B's thermal pad and connection point and
    // loses its own anti pad, which B lacks.
    padstack.CopyLayerGeometry(L"B", L"A");
    EXPECT_EQ(GetSize(padstack.GetLayerGeom(1, k_ThermalPad), 0), 2);
    EXPECT_FALSE(padstack.GetLayerGeom(1, k_AntiPad).HasAShape());
    EXPECT_EQ(&padstack.GetLayerGeom(L"X", k_RegularPad), &padstack.GetLayerGeom(7, k_AntiPad));

    Value x, y;
    int direction = k_NoConnection;
    EXPECT_TRUE(padstack.GetConnectionPoint(L"A", x, y, direction));
    // The failed lookup must leave its outputs alone. The next line still finds the values of the
    // call before.
    EXPECT_FALSE(padstack.GetConnectionPoint(7, x, y, direction));
    EXPECT_EQ(std::tuple(x.GetValue(), y.GetValue(), direction), std::tuple(3, 4, k_AnyConnection));

    std::vector<int> ids;
    padstack.GetPadLayerIds(ids);
    EXPECT_EQ(ids, (std::vector{1, 2}));
    EXPECT_EQ(padstack.GetLayerName(3), L"C");
    EXPECT_FALSE(padstack.LayerHasPads(3));
}

TEST(PadstackLayers, OwnerHearsOfEveryQuantityAfterEveryEdit) {
    using P = PSPadstackDefinition;
    // The first edit does nothing and is the baseline. The copy from B to A is followed by
    // emptying B's pad, so that the variable d lives on in A alone and the owner must hear through
    // the copy.
    void (*const edits[])(P&) = {[](P&) {},
                                 [](P& p) { p.AddLayer(L"X", L"A"); },
                                 [](P& p) { p.AddLayer(L"X", 1); },
                                 [](P& p) { p.RemoveLayer(L"A"); },
                                 [](P& p) { p.MoveLayer(L"A", L"C"); },
                                 [](P& p) { p.MoveLayer(L"B", L"A"); },
                                 [](P& p) { p.CopyLayerGeometry(L"B", L"A"), p.SetLayerGeom(L"B", k_RegularPad, {}); },
                                 [](P& p) { p.Scale(1); }};
    for (const auto& edit : edits) {
        test::Listener owner;
        VariableTable variables;
        for (const wchar_t* name : {L"d", L"x"}) variables.Set(name, Value(1.0, Units::kNone));
        VariableNameSpace names;
        names.Add(variables);
        PSGeom pad = Circle(0);
        pad.SetNthSizeValue(0, Value(L"d", Units::kNone));
        P padstack = MakePadstack({L"A", L"B", L"C"});
        padstack.SetOwner(&owner);
        EXPECT_FALSE(padstack.IsParameterized());
        padstack.SetLayerGeom(L"B", k_RegularPad, pad);
        EXPECT_TRUE(padstack.IsParameterized());
        padstack.SetConnectionPoint(L"C", Value(L"x", Units::kNone), {}, k_AnyConnection);
        edit(padstack);
        for (const wchar_t* name : {L"d", L"x"}) variables.Set(name, Value(2.0, Units::kNone));
        // One notice is for d in the pad and one for x in the connection point. A lost link would
        // give 1, a doubled one 3.
        EXPECT_EQ(owner.heard, 2) << &edit - edits;
    }
}

TEST(PadstackLayers, HoleSpansItsRange) {
    PSPadstackDefinition padstack = MakePadstack({L"1", L"2", L"3", L"4", L"5"});
    padstack.SetLayerGeom(2, k_RegularPad, Circle(1));
    padstack.SetLayerGeom(4, k_AntiPad, Circle(1));
    EXPECT_FALSE(padstack.LayerHasHole(2));
    const PSPadstackDefinition withoutHole = padstack;
    padstack.SetHoleRange(k_HoleThroughAll);
    EXPECT_TRUE(padstack.IsSameHoleRange(withoutHole));
    padstack.SetHoleGeom(Circle(0.5));
    EXPECT_FALSE(padstack.IsSameHoleRange(withoutHole));

    // The strings hold the ids for which LayerHasHole and HoleTouchesLayer answer true. The pads
    // are on layers 2 and 4, so a hole from the first to the last pad spans 2, 3 and 4, although 3
    // has no pad. Touching holds for all five layers unless there is no range. Id 6 belongs to no
    // layer, yet a hole through all claims it.
    const std::tuple<int, std::string, std::string> cases[] = {{k_HoleThroughAll, "123456", "123456"},
                                                               {k_HoleFromFirstPad, "2345", "12345"},
                                                               {k_HoleToLastPad, "1234", "12345"},
                                                               {k_HoleFromFirstToLastPad, "234", "12345"},
                                                               {k_NoHoleRange, "", ""}};
    for (const auto& [range, spanned, touched] : cases) {
        padstack.SetHoleRange(range);
        for (int id = 1; id <= 6; ++id) {
            EXPECT_EQ(padstack.LayerHasHole(id), spanned.find(char('0' + id)) != spanned.npos) << range << ' ' << id;
            EXPECT_EQ(padstack.HoleTouchesLayer(id), touched.find(char('0' + id)) != touched.npos)
                << range << ' ' << id;
        }
    }
    // Without layers there is no first pad to begin at, so the query below answers false and
    // reports once.
    padstack.SetHoleRange(k_HoleFromFirstPad);
    padstack.ClearLayers();
    AssertLog log;
    EXPECT_FALSE(padstack.LayerHasHole(1));
    EXPECT_EQ(log.Take().size(), 1u);
}

TEST(PadstackLayers, WholePadstackIsMeasuredMirroredAndScaled) {
    PSPadstackDefinition padstack;
    padstack.SetSolderBallSize(Value(0.3, Units::kNone));
    padstack.SetSolderBallMidSize(Value(0.4, Units::kNone));
    for (const auto& [ball, r] :
         {std::pair(k_NoSolderBall, 0.0), {k_CylinderSolderBall, 0.15}, {k_SpheroidSolderBall, 0.2}}) {
        // A cylinder is measured by the ball size, 0.3 / 2 = 0.15, and a spheroid by the middle
        // size, 0.4 / 2 = 0.2.
        padstack.SetSolderBallShape(ball);
        EXPECT_EQ(padstack.GetBBox(), geom::Box(-r, -r, r, r));
    }
    padstack.SetHoleGeom(Placed(Circle(2), 0, {-3, 0}));
    padstack.SetLayerGeom(L"A", k_ThermalPad, Placed(Circle(2), 0, {0, 5}));
    padstack.SetConnectionPoint(L"A", Value(9.0, Units::kNone), Value(), k_AnyConnection);
    EXPECT_EQ(padstack.GetBBox(), geom::Box(-4, -1, 9, 6));
    padstack.MirrorAboutY();
    padstack.Scale(2);
    // Mirroring moves the hole to x = 3 and the connection point to x = -9. Scaling doubles the
    // diameters but not the positions, so the hole ends at 3 + 2 = 5 and the pad at 5 + 2 = 7.
    EXPECT_EQ(padstack.GetBBox(), geom::Box(-9, -2, 5, 7));

    // An angle a turns into 180 - a, so 225 becomes -45, which is 315.
    const std::pair<const wchar_t*, const wchar_t*> directions[] = {
        {L"None", L"None"}, {L"Any", L"Any"}, {L"0", L"180"},  {L"45", L"135"},
        {L"90", L"90"},     {L"225", L"315"}, {L"270", L"270"}};
    for (const auto& [direction, image] : directions) {
        PSPadstackDefinition::CLayerGeom layer;
        layer.mConnectionDirection = ConnectionDirectionFromName(direction);
        for (const wchar_t* expected : {image, direction}) {
            layer.MirrorAboutY();
            EXPECT_EQ(ConnectionDirectionToName(layer.mConnectionDirection), expected);
        }
    }
}

TEST(PadstackLayers, DamagedOutlineCostsOnlyItself) {
    // The pad's outline ends in an x without its y. The anti pad that follows in the same layer
    // must still arrive.
    const auto padstack = Read<PSPadstackDefinition>(
        LR"(psd{pds{lgm{lay="T" id=1 pad(shp="Ply" Szs() ply(cl=true pt(x=0 y=0 x=1)) X=0 Y=0 R=0))"
        LR"( ant(shp="Cir" Szs(1) X=0 Y=0 R=0) thm(shp="R45" Szs(1 2 3) X=0 Y=0 R=0) X=0 Y=0 dir="Any"}}})");
    EXPECT_TRUE(padstack.GetLayerGeom(L"T", k_AntiPad).HasAShape());
    EXPECT_TRUE(padstack.HasLostOutlines());
}

TEST(PadstackScript, EachShapeIsOneCall) {
    // The bullet's corner radius of 0.8 is cut to 0.5, half its height, which causes the one
    // report expected below. Thermals swap their last two sizes, so {3, 1, 2} is written as 3 2 1.
    // A missing shape becomes a circle of size 0, and the six-sided polygon a circle of its
    // diameter.
    const std::pair<PSGeom, const wchar_t*> cases[] = {
        {PSGeom(), L"Circle(0)"},
        {MakeShape(k_PSSquareGeomShape, {2}), L"Square(2)"},
        {MakeShape(k_PSRectangleGeomShape, {2, 1}), L"Rectangle(2 1)"},
        {MakeShape(k_PSOvalGeomShape, {2, 1, 0.5}), L"Obround(2 1 0.5)"},
        {MakeShape(k_PSBulletGeomShape, {2, 1, 0.8}), L"Bullet(2 1 0.5)"},
        {MakeShape(k_PSNSidedGeomShape, {2, 6}), L"Circle(2)"},
        {MakeFreePolygon({{0, 0}, {2, 0}, {-0.5, geom::rpoint::k_ControlPt}, {2, 3}}),
         L"Polygon(vertex(0 0) vertex(2 0) arc(-0.5) vertex(2 3))"},
        {MakeShape(k_PSRound45GeomShape, {3, 1, 2}), LR"(Thermal(3 2 1 "Rnd45"))"},
        {MakeShape(k_PSRound90GeomShape, {3, 1, 2}), LR"(Thermal(3 2 1 "Rnd90"))"},
        {MakeShape(k_PSSquare45GeomShape, {3, 1, 2}), LR"(Thermal(3 2 1 "Sq45"))"},
        {MakeShape(k_PSSquare90GeomShape, {3, 1, 2}), LR"(Thermal(3 2 1 "Sq90"))"}};
    AssertLog log;
    for (const auto& [shape, call] : cases) {
        io::CBlock block(L"b");
        EXPECT_TRUE(shape.WriteScriptFunc(L"f", /*squareAsRectangle=*/false, block));
        EXPECT_EQ(block.Pack(), AString(L"b{f(") + call + L")}");
    }
    EXPECT_EQ(log.Take(), std::vector<std::string>{"!\"Corner radius too big\""});

    io::CBlock block;
    EXPECT_FALSE(MakeShape(k_PSUnknownGeomShape, {}).WriteScriptFunc(L"f", /*squareAsRectangle=*/false, block));
    EXPECT_TRUE(block.Items().empty());
}

TEST(PadstackScript, LayersNameShapesThatAreWrittenOnce) {
    PSPadstackDefinition padstack(L"V");
    const PSGeom square = MakeShape(k_PSSquareGeomShape, {2});
    padstack.SetHoleGeom(square);
    padstack.SetLayerGeom(L"start", k_RegularPad, Placed(square, 90, {1, 2}));
    padstack.SetLayerGeom(L"start", k_AntiPad, Circle(3));
    padstack.SetLayerGeom(L"start", k_ThermalPad, square);
    padstack.SetLayerGeom(L"DEFAULT", k_AntiPad, Placed(Circle(1), 0, {4, 0}));
    padstack.AddLayer(L"L2");
    padstack.SetLayerGeom(L"Stop", k_RegularPad, square);
    padstack.SetLayerGeom(L"Stop", k_AntiPad, Circle(2 + 1e-10));

    io::CBlock shapes(L"s"), padstacks(L"p");
    std::set<AString> written;
    // Both rounds share the set of written names, so the second adds the padstack again but no
    // shapes.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(padstack.WriteScript(shapes, padstacks, written));
    EXPECT_EQ(shapes.Pack(), AString(L"s{Rectangle2x2(Rectangle(2 2)) Circle0(Circle(0)) NoGeom(Circle(0))}"));
    // In Top, 0.5 is the ring that the anti pad leaves, (3 - 2) / 2. Template has just an anti
    // pad, so a circle of size 0 takes its position and the ring is (1 - 0) / 2. In Bottom the
    // ring of 5e-11 is too small to be written.
    const AString script =
        LR"(V{Hole(Square(2)) Top("Rectangle2x2" 1 2 90 0.5 Rectangle(2 2)))"
        LR"( Template("Circle0" 4 0 0 0.5) Signal("NoGeom" 0 0 0) Bottom("Rectangle2x2" 0 0 0)})";
    EXPECT_EQ(padstacks.Pack(), L"p{" + script + L" " + script + L"}");
}

}  // namespace
