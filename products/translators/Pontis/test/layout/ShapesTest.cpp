/*
 * Draws shapes into an OpenAccess design, translates them to the reference host and compares the
 * text of what arrives. Shapes carry their data twice, as OpenAccess geometry and as stored
 * attributes, and the tests pin down which of the two wins: attributes for originals, geometry for
 * copies and for plain shapes. Each test draws first, then calls TranslateTo, and afterwards looks
 * at the collected messages and asserts. Expected numbers from geometry are a thousandth of the
 * database units, so 2 becomes 0.002, while stored attributes keep their value.
 */
#include <gmock/gmock.h>

#include "Drawing.h"
#include "layout/ConvertFromOA.h"
#include "layout/ReadTerms.h"
#include "oaShapeExt.h"

namespace ponx {
namespace {

using namespace shape;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

// The ends of the range of database coordinates, where adding, halving or multiplying in int would
// overflow.
constexpr int k_Least = std::numeric_limits<int>::min(), k_Most = std::numeric_limits<int>::max();

class ShapesTest : public Drawing {
public:
    template <class Shape>
    Shape* WithVertices(Shape* shape, const std::vector<Vertex>& vertices) {
        oaShapeExt::SetVertices(shape, MakeList(vertices));
        return shape;
    }

    // One of each kind, with ids from 1 on. The polygon has the circle as its void.
    void DrawAllKinds() {
        oaNet* ground = oaNet::create(block, "GND");
        oaEllipse* circle = WithId(1, oaEllipse::create(block, 3, {}, ground));
        mTOVX.set(circle, 1), mTOVY.set(circle, 2), mTOVR.set(circle, 3);
        mTOVParam.set(circle, "f(r=0.5@36)");
        mTOVNeg.set(circle, true), mTOVIsDeleted.set(circle, true);
        circle->addProp("Part", "\u00e4");
        // The two numbers that end the attribute's name come back in the host's text as 0/2=7.
        oaAppDef::getInt("TOVAuto_ProdProp_0_2", oaKind::shape, 0, true)->setInt(circle, 7);

        oaPolygon* polygon = WithVertices(WithId(2, oaPolygon::create(block, 3, {})), {{0, 0}, {0, 4, {1}}, {4, 0}});
        // The net and the group itself are members that can't be voids. Only the circle is
        // expected to name the polygon in voidof, and the group that contains itself must not send
        // the translation round in circles.
        oaGroup* voids = AddGroup(design, -1, -1, "voids", {ground, circle});
        voids->addMember(voids);
        mTOVVoids.set(polygon, voids);

        // The two end caps have different sources: the path style gives the 2 in endcaps=2,1 and
        // the attribute for the other end gives the 1.
        oaPath* path = WithVertices(WithId(3, oaPath::create(block, 4, {}, 0, k_Extended)), {{0, 0}, {1, 1}});
        mTOVWidth.set(path, 0.25), mTOVOtherEndCapStyle.set(path, 1), mTOVCornerStyle.set(path, 2);
        mTOVParam.set(path, "f(mr=2)");

        oaPath* wire = WithVertices(WithId(4, oaPath::create(block, 5, {}, 0)), {{2, 2}, {3, 3}});
        // The width is given twice with different values. The one in the parameter text wins, so
        // 0.125 is expected and not 0.25.
        mTOVWidth.set(wire, 0.25), mTOVParam.set(wire, "f(w=0.125)");
        // It is this property object that makes a bondwire of a path. The attributes below belong
        // to it and not to the path.
        oaAppObject* props = BondwirePropExt::GetBondwireProp(wire, /*create=*/true);
        using namespace bondwireProp;
        mTOVDefMgrName.set(props, 2), mTOVDefName.set(props, "J\u00e4"), mTOVMaterial.set(props, "gold");
        mTOVCSType.set(props, 1), mTOVCSHeight.set(props, "2mm");
        mTOVStartLyr.set(props, 6), mTOVEndLyr.set(props, 7);
        mTOVEndCtx.set(props, AddInstance(design, 8, "U1", "part"));

        oaRect* rect = WithId(5, oaRect::create(block, 6, {}));
        mTOVRepType.set(rect, 2), mTOVCornerRadius.set(rect, 0.5), mTOVRotation.set(rect, 1.5);
        mTOVParam1.set(rect, 1), mTOVParam2.set(rect, 2), mTOVParam3.set(rect, 3), mTOVParam4.set(rect, 4);
        // Replaces just the third of the four values set above, so that the points are expected as
        // 1, 2, 0, 4.
        mTOVParam.set(rect, "f(p3=0)");

        // The string and the height given here differ from the attributes below, which shows that
        // the attributes are preferred.
        oaText* text = WithId(6, oaText::create(block, 7, "unread", 9, {}));
        mTOVTextString.set(text, "\u00b5"), mTOVTextFontName.set(text, "Mono"), mTOVTextHeight.set(text, 0.5);
        mTOVTextJustification.set(text, 2), mTOVTextWeight.set(text, 3), mTOVTextFlag.set(text, 4);
        mTOVTextTrans.set(text, "f(x=1 m=true)");

        oaDot* plugin = WithId(7, oaDot::create(block, 8, ground));
        // The data is a single byte that is not valid UTF-8, unlike the text's string above. It
        // should still arrive as one character.
        mTOVDotType.set(plugin, 2), mTOVPrimPluginProdId.set(plugin, 9), mTOVPrimPluginData.set(plugin, "\xB5");
    }

    // The host's text doesn't show whether an outline is closed. A closed path would join its two ends.
    void ExpectOnlyPathsToBeOpen() const {
        for (const auto& object : GetLayout(host).objects) {
            const auto* primitive = dynamic_cast<const tovkern::IPrimitive*>(object.get());
            const CFastPolygon* outline = primitive ? primitive->GetOutline() : nullptr;
            // Objects that are no primitives, and primitives without an outline, have nothing to
            // check.
            if (!outline || outline->IsNull()) continue;
            EXPECT_EQ(outline->IsClosed(), !dynamic_cast<const tovkern::IPath*>(primitive)) << object->GetReference();
            EXPECT_EQ(outline->GetIntendedSense(), geom::Sense::kCounterClockwise) << object->GetReference();
        }
    }
};

TEST_F(ShapesTest, EveryKindArrivesWithAllThatItHas) {
    DrawAllKinds();
    // The expected text starts with an empty line because the host begins each object with a line
    // end.
    EXPECT_EQ(TranslateTo(host), R"(
circle 1 net="GND" layer=3 0/2=7 deleted=true negative=true oa:"Part"="ä" radius=0.5@36 voidof=polygon:2 x=1@915 y=2@915
polygon 2 layer=3
  0 0
  0 4
  ~1
  4 0
path 3 layer=4 corner=2 endcaps=2,1 miter=2@915 width=0.25@915
  0 0
  1 1
bondwire 4 layer=5 crosssection=1,0.002@36 def="Jä" defkind=2 end=component:8 endlayer=7 material="gold" miter=0.6@915 startlayer=6 width=0.125@915
  2 2
  3 3
rect 5 layer=6 corner=0.5@915 points=1@915,2@915,0@915,4@915 representation=2 rotation=1.5@905
text 6 layer=7 at=f(x=1 y=0 r=0@51 s=1 m=true) flag=4 font="Mono" height=0.5 justification=2 text="µ" weight=3
plugin 7 net="GND" layer=8 data="µ" plugin=9,-1)");
    ExpectOnlyPathsToBeOpen();
    EXPECT_EQ(TakeTexts(), "");
    EXPECT_THAT(asserts, IsEmpty());

    // In UTF-8 the letter ä is the two bytes C3 A4, which this host shows as two characters. The
    // plugin's data was one byte from the start and so remains one character.
    refhost::Database old(2, 2);  // takes each byte of a name for a character
    EXPECT_THAT(TranslateTo(old),
                testing::AllOf(HasSubstr("def=\"JÃ¤\""), HasSubstr("text=\"Âµ\""), HasSubstr("data=\"µ\"")));
}

// Translates the same drawing once for each kind, with a host that refuses just that kind. The
// result must equal the full text with the refused object cut out, so a refusal may neither change
// the other shapes nor cause a message.
TEST_F(ShapesTest, AHostThatRefusesOneKindGetsAllOthers) {
    DrawAllKinds();
    const std::string all = TranslateTo(host);
    for (const std::string word : {"circle", "polygon", "path", "bondwire", "rect", "text", "plugin"}) {
        refhost::Database choosy;
        choosy.refuse = [&](std::string_view asked, int) { return asked == word; };
        // Cuts out an object's line with the indented vertex lines after it, and references to it
        // as the outer shape of a void. For "polygon" this removes polygon 2 with its four
        // indented lines, and voidof=polygon:2 from the circle. The dot matches no line end, so
        // the match stops before the next object.
        const std::regex its(" voidof=" + word + ":\\d+|\n" + word + " .*(\n  .*)*");
        EXPECT_EQ(TranslateTo(choosy), std::regex_replace(all, its, "")) << word;
    }
    EXPECT_EQ(TakeTexts(), "");
}

// Shapes with an id come first, in the order of drawing. The others are numbered on from the
// largest id, here 9: the first rectangle gets 10, the dot and the line use up 11 and 12 though
// they don't arrive, and the last rectangle gets 13.
TEST_F(ShapesTest, ShapesWithoutIdComeLastAndSkippedOnesUseUpTheirs) {
    oaRect::create(block, 1, {});
    WithId(9, oaRect::create(block, 2, {}));
    oaDot::create(block, 3);
    oaLine::create(block, 4, {{0, 0}, {1, 1}});
    WithId(4, oaRect::create(block, 5, {}));
    oaRect::create(block, 6, {});
    // Drops everything after the layer's digit from each line, because just the kind, id and layer
    // matter here.
    EXPECT_EQ(std::regex_replace(TranslateTo(host), std::regex("(layer=.).*"), "$1"),
              "\nrect 9 layer=2\nrect 4 layer=5\nrect 10 layer=1\nrect 13 layer=6");
}

// Several shapes share an id and its stored data but lie elsewhere, as when a program duplicates a
// shape without knowing the attributes. The first keeps its id and data. The later ones take new
// ids after 4, the largest, and are made from their OpenAccess geometry.
TEST_F(ShapesTest, ACopyByAnotherProgramLiesWhereItIsStored) {
    oaPath* path = WithVertices(WithId(3, oaPath::create(block, 1, {{1, 1}, {2, 2}}, 2)), {{1, 1}, {2, 2}});
    // One copy still points to the vertex list of the original, the other has lost the reference.
    // Both must be drawn at (5, 1) and (6, 2), not at the original's place.
    for (oaAppObject* reference : {oaShapeExt::GetVertices(path), static_cast<oaAppObject*>(nullptr)})
        mTOVVertexProps.set(WithId(3, oaPath::create(block, 1, {{5, 1}, {6, 2}}, 2)), reference);
    BondwirePropExt::GetBondwireProp(WithVertices(WithId(1, oaPath::create(block, 1, {}, 0)), {{3, 3}}), true);
    // This copy has no bondwire property, yet it is expected as bondwire 7, the kind of the first
    // path with its id.
    WithId(1, oaPath::create(block, 1, {{7, 7}, {8, 8}}, 2));
    oaGroup* voids = AddGroup(design, -1, -1, "voids", {path});
    for (const int left : {0, 5}) {
        oaRect* rect = WithId(2, oaRect::create(block, 1, {left, 0, left + 2, 2}));
        mTOVParam3.set(rect, 7), mTOVVoids.set(rect, voids);
        // The value differs between the two rectangles, but it belongs to another tool, so the
        // second must still count as a copy. Its box from 5 to 7 gives the centre 0.006, and the
        // stored 7 is not used.
        oaAppDef::getInt("IdOfOtherTool", oaKind::shape, 0, /*stored=*/true)->setInt(rect, left);
    }
    // From another design come only the ids and the properties that are no references.
    mTOVWidth.set(WithId(0, oaPath::create(block, 1, {{1, 1}, {2, 2}}, 2)), 0.25);
    WithId(4, oaPolygon::create(block, 1, {{0, 0}, {0, 2}, {1, 0}}));  // clockwise
    EXPECT_EQ(TranslateTo(host), R"(
path 3 layer=1 endcaps=1,-1 miter=0.6@915 voidof=rect:2
  1 1
  2 2
bondwire 1 layer=1 endlayer=0 miter=0.6@915 startlayer=0
  3 3
rect 2 layer=1 points=0@915,0@915,7@915,0@915
path 0 layer=1 endcaps=1,-1 miter=0.6@915 width=0.25@915
  0.001 0.001
  0.002 0.002
polygon 4 layer=1
  0.001 0
  0 0.002
  0 0
path 5 layer=1 corner=1 endcaps=1,-1 miter=0.6@915 width=0.002@915
  0.005 0.001
  0.006 0.002
path 6 layer=1 corner=1 endcaps=1,-1 miter=0.6@915 width=0.002@915
  0.005 0.001
  0.006 0.002
bondwire 7 layer=1 corner=1 endlayer=0 miter=0.6@915 startlayer=0 width=0.002@915
  0.007 0.007
  0.008 0.008
rect 8 layer=1 center=0.006@915,0.001@915 size=0.002@915,0.002@915)");
    EXPECT_THAT(TakeTexts(), HasSubstr("lack the voids of their originals"));
    EXPECT_THAT(asserts, IsEmpty());
}

// The counterpart of the test before: here the stored data differ along with the place, so the
// later shapes are no copies. Both of each pair keep the shared id and their own vertices or
// radius.
TEST_F(ShapesTest, ShapesThatOnlyShareAnIdKeepTheirOwnData) {
    for (const double x : {0, 5}) {
        WithVertices(WithId(1, oaPolygon::create(block, 1, {})), {{x, 0}, {x + 1, 0}, {x, 1}});
        mTOVR.set(WithId(2, oaEllipse::create(block, 1, {})), x + 1);
    }
    EXPECT_EQ(TranslateTo(host), R"(
polygon 1 layer=1
  0 0
  1 0
  0 1
circle 2 layer=1 radius=1@915
polygon 1 layer=1
  5 0
  6 0
  5 1
circle 2 layer=1 radius=6@915)");
}

// Without attributes, geometry alone decides, and ids count from 0. The first box has its centre
// at 11.5 and half its width is 1.5; the circle rounds these down to 0.011 and 0.001, while the
// equal rectangle keeps 0.0115. Polygons come out counterclockwise and without repeated points,
// also where the last point repeats the first.
TEST_F(ShapesTest, PlainShapesAreMadeOfTheirOwnGeometry) {
    oaEllipse::create(block, 1, {10, 0, 13, 3});
    // Not a circle: its radius is half the width, 4 / 2 = 2, and it causes the one assert expected
    // below.
    oaEllipse::create(block, 1, {0, 0, 4, 2});
    oaRect::create(block, 1, {10, 0, 13, 3});
    oaPolygon::create(block, 1, {{0, 0}, {0, 2}, {0, 2}, {1, 0}});  // clockwise
    oaPolygon::create(block, 1, {{0, 0}, {1, 0}, {0, 2}, {0, 0}});
    oaPath::create(block, 1, {{0, 0}, {5, 0}}, 2, k_Rounded, 10, 10);
    // The host has no such extensions, so the end points move instead. Ten units along the
    // diagonal are about 7 in x and in y, which puts the start at 0.007 0.007, and the end goes
    // from -20 to -23.
    oaPath::create(block, 1, {{0, 0}, {-5, -5}, {-5, -20}}, 2, k_VariableExtension, 10, 3);
    // The first segment has no length and so no direction to extend in. The repeated point is
    // dropped and both ends stay where they are.
    oaPath::create(block, 1, {{1, 1}, {1, 1}, {5, 1}}, 2, k_VariableExtension, 10, 3);
    oaPath::create(block, 1, {}, 2, k_VariableExtension, 10, 3);
    oaText::create(block, 1, "\xB5", 4, {{1, 2}, oaOrient::MXR90});
    oaText::create(block, 1, "10\u00b5F \u96fb\u6e90", 4, {});
    EXPECT_EQ(TranslateTo(host), R"(
circle 0 layer=1 radius=0.001@915 x=0.011@915 y=0.001@915
circle 1 layer=1 radius=0.002@915 x=0.002@915 y=0.001@915
rect 2 layer=1 center=0.0115@915,0.0015@915 size=0.003@915,0.003@915
polygon 3 layer=1
  0.001 0
  0 0.002
  0 0
polygon 4 layer=1
  0 0
  0.001 0
  0 0.002
path 5 layer=1 corner=1 endcaps=0,-1 miter=0.6@915 width=0.002@915
  0 0
  0.005 0
path 6 layer=1 corner=1 endcaps=1,1 miter=0.6@915 width=0.002@915
  0.007 0.007
  -0.005 -0.005
  -0.005 -0.023
path 7 layer=1 corner=1 endcaps=1,1 miter=0.6@915 width=0.002@915
  0.001 0.001
  0.005 0.001
path 8 layer=1 corner=1 endcaps=1,1 miter=0.6@915 width=0.002@915
text 9 layer=1 at=f(x=0.001@915 y=0.002@915 r=1.5707963267948966@905 s=1 m=true) flag=1 font="RomanSimplex" height=0.004 justification=4 text="µ" weight=4
text 10 layer=1 at=f(x=0@915 y=0@915 r=0@905 s=1 m=false) flag=1 font="RomanSimplex" height=0.004 justification=4 text="10µF 電源" weight=4)");
    ExpectOnlyPathsToBeOpen();
    EXPECT_THAT(asserts, ElementsAre("boxw == boxh"));
    EXPECT_EQ(TakeTexts(), "");
}

TEST_F(ShapesTest, APlainInstanceLiesAsItsOrientationSaysAndKeepsItsLayers) {
    // The larger id is stored first, so that the expected mapping 2:2,5:5 shows the layers sorted
    // by id and not by creation.
    for (const int id : {5, 2}) {
        oaLayer* stored = oaLayer::create(library->tech, id, "L" + std::to_string(id));
        layer::mTOVPropString.set(stored,
                                  std::string(id == 5 ? "Layer(N=\"a\" ID=5" : "Layer(N=\"b\" ID=2") + " T=\"user\")");
    }
    // Indexed by the value of oaOrient: four turns, then the four mirrored ones. The host's
    // mirroring alone equals MY, so MX needs a half turn as well.
    const char* const turns[] = {"0@905 s=1 m=false",
                                 "1.5707963267948966@905 s=1 m=false",
                                 "3.141592653589793@905 s=1 m=false",
                                 "4.71238898038469@905 s=1 m=false",
                                 "0@905 s=1 m=true",
                                 "4.71238898038469@905 s=1 m=true",
                                 "3.141592653589793@905 s=1 m=true",
                                 "1.5707963267948966@905 s=1 m=true"};
    for (size_t i = 0; i < std::size(turns); ++i)
        oaScalarInst::create(block, "layout1", "part", "layout", std::to_string(i), {{1, -2}, oaOrient(i)});
    TranslateTo(host);
    for (size_t i = 0; i < std::size(turns); ++i) {
        const std::string line = GetHostObjects(GetLayout(host)).at(i);
        EXPECT_THAT(line, HasSubstr(std::string(" at=f(x=0.001@915 y=-0.002@915 r=") + turns[i] + ")"));
        EXPECT_THAT(line, HasSubstr(" layer=2 layermapping=2:2,5:5"));
    }
}

// The largest int is taken as an id, so numbering can't go on after it and starts at 0. The
// rectangle's size, 4294967295 units, fits no int. The polygon is clockwise and twice its area is
// about 1.8e19, beyond a signed 64-bit integer, yet its direction must be recognised and reversed.
TEST_F(ShapesTest, WildNumbersSpoilNoOtherShape) {
    WithId(k_Most, oaDot::create(block, 1));
    oaRect::create(block, 1, {k_Least, 0, k_Most, 2});
    oaEllipse::create(block, 2, {k_Least, k_Least, k_Most, k_Most});
    // The extension would move the end one unit beyond the largest coordinate. This path arrives
    // without points and gives the one warning, and the polygon after it is still translated.
    oaPath::create(block, 3, {{0, 0}, {k_Most, 0}}, 2, k_VariableExtension, 0, 1);
    oaPolygon::create(block, 4, {{k_Least, k_Least}, {k_Least, k_Most}, {k_Most, k_Least}});
    EXPECT_EQ(TranslateTo(host), R"(
rect 0 layer=1 center=-5e-04@915,0.001@915 size=4294967.295@915,0.002@915
circle 1 layer=2 radius=2147483.647@915 x=-0.001@915 y=-0.001@915
path 2 layer=3 endcaps=1,1 miter=0.6@915
polygon 3 layer=4
  2147483.647 -2147483.648
  -2147483.648 2147483.647
  -2147483.648 -2147483.648)");
    EXPECT_EQ(
        TakeTexts(),
        "ConvertFromOAToTOVPath_F warning: tovkern::Exception Coordinate is beyond the range of database units.\n");
}

TEST_F(ShapesTest, AnOutlineInTheHostFollowsItsVariableAfterTheTranslation) {
    design::mTOVPropList.set(design, "PropList{w=2}");
    oaPolygon* polygon = WithVertices(WithId(1, oaPolygon::create(block, 1, {})), {{0, 0}, {2, 0}, {0, 1}});
    SetExpressions(oaPolygonExt::GetVertices(polygon), 1, L"w", {});
    TranslateTo(host);
    // The reference is kept across the change of the variable below, so the second area comes from
    // the same outline without another translation.
    const CFastPolygon& outline = *dynamic_cast<tovkern::IPolygon&>(*GetLayout(host).objects.at(0)).GetOutline();
    EXPECT_EQ(outline.ToFlat().GetArea(), 1);
    EXPECT_EQ(outline.GetVPoint(0).GetX().GetUnits(), Units::kMillimetre);  // the unit in which the cell shows lengths
    ASSERT_TRUE(host.GetCells()[0]->variables.Set(L"w", Value(6.0, Units::kNone)));
    // The second vertex is now at x = 6, which makes the triangle's area 6 * 1 / 2 = 3; before, it
    // was 2 * 1 / 2 = 1.
    EXPECT_EQ(outline.ToFlat().GetArea(), 3);
    EXPECT_EQ(TakeTexts(), "");
}

// With w = 2 the second vertex falls onto the third. Stored edge 2 runs from (2, 0) to (2, 2),
// with its middle at (2, 1). If the coinciding vertex were dropped before counting, index 2 would
// mean the top edge with its middle at (1, 2).
TEST_F(ShapesTest, AnEdgeTerminalStaysOnItsEdgeWhereAVariableMakesVerticesCoincide) {
    design::mTOVPropList.set(design, "PropList{w=2}");
    oaPolygon* polygon =
        WithVertices(WithId(1, oaPolygon::create(block, 1, {})), {{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 2}});
    SetExpressions(oaPolygonExt::GetVertices(polygon), 1, L"w", {});
    oaDot* dot = WithId(2, oaDot::create(block, 1));
    mTOVRefObj.set(dot, polygon), mTOVEdgeIdx.set(dot, 2);
    AddTerm(design, 3, k_EdgeTerm, "port", nullptr, {dot});
    EXPECT_THAT(TranslateTo(host), HasSubstr("edge 2 polygon:1 at=2,1"));
}

}  // namespace
}  // namespace ponx
