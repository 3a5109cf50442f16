/*
 * Checks the solids and the glyph against numbers that can be worked out by hand. Most solids are
 * compared as text: Describe stacks a body of height 4 with an offset of 0.5 and writes the solids
 * in the order in which they were appended, so elevations and order are tested together. In the
 * second test the cases share one stackup, and the side given to a layer stays for what follows.
 */
#include <gtest/gtest.h>

#include "LayerCollection/LCCollection.h"
#include "TOV/ElementGlyph.h"
#include "TOV/StackedSolid.h"

namespace {
using namespace geom;
using namespace tov;

Value Metres(double amount) { return Value(amount, Units::kDefaultLength); }

const CFastPolygon k_Rectangle({5, 2.5}, 10, 5, Sense::kCounterClockwise);

// Writes each solid as "box:base+height".
AString Describe(const CFastPolygon& outline, const StripPattern* pattern, const LCSLayer* layer = nullptr) {
    std::vector<StackedSolid> solids;
    AppendStackedSolids({outline, Metres(4), pattern}, layer, 0.5, solids);
    AString text;
    for (const StackedSolid& solid : solids) {
        if (const Box box = solid.m_Outline.GetBox(); !box.IsEmpty())
            text += AString::Format(L"%g,%g,%g,%g", box.GetMinX(), box.GetMinY(), box.GetMaxX(), box.GetMaxY());
        text += AString::Format(L":%g+%g ", solid.m_BaseZ, solid.m_Height);
    }
    return text;
}

TEST(StackedSolids, SlabAndStripsFollowThePattern) {
    const AString body = L"0,0,10,5:0.5+4 ", slab = L"0,0,10,5:4.5+2 ";
    // In the first case the slab ends at 6.5, where the strips begin. With a pitch of 2 they start
    // at 0 and 2 along y; one from 4 to 5 would touch the border.
    const struct {
        double width, gap, slabHeight, stripHeight;
        int direction;
        AString solids;
    } cases[] = {{1, 1, 2, 3, 0, body + slab + L"0,0,10,1:6.5+3 0,2,10,3:6.5+3 "},
                 {2, 3, 0, 3, StripPattern::k_AcrossX, body + L"0,0,2,5:4.5+3 5,0,7,5:4.5+3 "},
                 {0.6, 3.8, 0, 3, 0, body + L"0,0,10,0.6:4.5+3 "},  // a second strip would end at the border
                 {1, 1, 2, 0, 0, body + slab},
                 {1, 0, 2, 3, 0, body},
                 {0, 1, 2, 3, 0, body},
                 {1, -1, 2, 3, 0, body + slab},  // the row would never reach the other side
                 {-1, 3, 2, 3, 0, body + slab}};
    for (const auto& c : cases) {
        const StripPattern pattern{Metres(c.width), Metres(c.gap), Metres(c.slabHeight), Metres(c.stripHeight),
                                   c.direction};
        EXPECT_EQ(Describe(k_Rectangle, &pattern), c.solids);
    }
    const StripPattern pattern{Metres(1), Metres(1), Metres(2), Metres(0)};
    // An empty outline still gives the body, but neither slab nor strips.
    EXPECT_EQ(Describe({}, &pattern), L":0.5+4 ");

    // The unit square loses cut * cut / 2 at one corner. 5e-13 is within the tolerance of 1e-10,
    // so the slab gets the four corners of the box; 5e-9 isn't, and the slab keeps all five.
    for (const auto& [cut, corners] : {std::pair(1e-6, 4), {1e-4, 5}}) {
        const CFastPolygon chamfered(std::vector<Point>{{cut, 0}, {1, 0}, {1, 1}, {0, 1}, {0, cut}}, true,
                                     Sense::kCounterClockwise);
        std::vector<StackedSolid> solids;
        AppendStackedSolids({chamfered, Metres(1), &pattern}, nullptr, 0, solids);
        EXPECT_EQ(solids.at(1).m_Outline.GetVertexCount(), corners);
    }
}

TEST(StackedSolids, GrowAwayFromTheNearerSide) {
    // The layers from the top down, each 10 thick but the last. Dielectrics don't count.
    std::vector<LCSLayer> layers;
    for (const wchar_t* name : {L"A", L"B", L"C", L"d", L"e", L"f"}) {
        // Capital letters come before `a`, so A, B and C are the signal layers. If dielectrics
        // counted, C would have two layers above it and three below, and would wrongly grow
        // upwards in the first case.
        const auto type = *name < L'a' ? layer::k_SignalLayer : layer::k_DielectricLayer;
        layers.emplace_back(name, type, Metres(10), L"copper");
        // `layers` already holds the new layer here, so A lies at 50, B at 40 and C at 30.
        layers.back().SetLowerElevation(Metres(60 - 10.0 * double(layers.size())));
    }
    // The last layer now goes from -30 to 10. That makes the stackup 90 high, or 15 for each of
    // the six layers in the uniform view.
    layers.back().SetThickness(Metres(40));
    layers.back().SetLowerElevation(Metres(-30));
    LCCollection stackup;
    ASSERT_TRUE(stackup.AddStackupLayers(layers));
    const StripPattern pattern{Metres(4), Metres(1), Metres(2), Metres(3)};
    // C has two signal layers above and none below, so without a side it grows down from 30. B has
    // one each way, and the tie sends it up from 50.
    const struct {
        const wchar_t* layer;
        TopBottomAssociation side;
        const wchar_t* solids;
    } cases[] = {{L"C", k_Neither, L"0,0,10,5:25.5+4 0,0,10,5:23.5+2 0,0,10,4:20.5+3 "},
                 {L"C", k_Top, L"0,0,10,5:40.5+4 0,0,10,5:44.5+2 0,0,10,4:46.5+3 "},
                 {L"B", k_Neither, L"0,0,10,5:50.5+4 0,0,10,5:54.5+2 0,0,10,4:56.5+3 "},
                 {L"A", k_Bottom, L"0,0,10,5:45.5+4 0,0,10,5:43.5+2 0,0,10,4:40.5+3 "}};
    for (const auto& c : cases) {
        LCSLayer* layer = stackup.FindByName(c.layer)->AsStackupLayer();
        layer->mTopBottom = c.side;
        EXPECT_EQ(Describe(k_Rectangle, &pattern, layer), c.solids);
    }
    stackup.SetUseUniformElevations(true, false);  // shows the top layer from 45 to 60, and 15 for each other one
    // C still has k_Top from the second case, so the body stands on its upper face, which is now
    // shown at 30.
    EXPECT_EQ(Describe(k_Rectangle, nullptr, stackup.FindByName(L"C")->AsStackupLayer()), L"0,0,10,5:30.5+4 ");
    EXPECT_FALSE(IsNearerBottom(nullptr, k_AllLayerTypes));
}

TEST(ElementGlyph, IsALineWithARectangleInAnyDirection) {
    const double h = std::sqrt(3.0);
    const Point stroke[] = {{0, 0}, {10, 0}, {10, h}, {20, h}, {20, 0}, {30, 0}, {20, 0}, {20, -h}, {10, -h}, {10, 0}};
    const CFastPolygon flat = MakeElementGlyph({1, 2}, {31, 2});
    EXPECT_FALSE(flat.IsClosed());
    ASSERT_EQ(flat.GetPointCount(), 10);
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(flat.GetPoint(i).IsEqualTo(stroke[i] + Vector(1, 2), 1e-12)) << i;

    using Position = CPos3D_T<double>;
    const Position start{1, 2, 3};
    // Pairs of the axis and the direction expected for the glyph's y: a slanting axis, a vertical
    // one and, with zeros, a start and an end that coincide.
    const std::pair<Position, Position> axes[] = {{{0, 0.6, 0.8}, {-1, 0, 0}}, {{0, 0, -1}, {0, 1, 0}}, {{}, {}}};
    for (const auto& [along, across] : axes) {
        const std::vector<Position> glyph = MakeElementGlyph3D(start, start + along * 30);
        ASSERT_EQ(glyph.size(), 10u);
        for (size_t i = 0; i < 10; ++i) {
            const Position miss = glyph[i] - (start + along * stroke[i].m_X + across * stroke[i].m_Y);
            EXPECT_LT(miss.GetScalarProductWith(miss), 1e-24) << i;
        }
    }
}

}  // namespace
