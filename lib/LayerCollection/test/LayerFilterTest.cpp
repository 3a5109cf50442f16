/*
 * Runs filters over six sample layers and compares the names of those that pass, in a fixed order.
 * The fixture gives the layers different types, zones, sides and flags, so that each condition
 * splits them in its own way. Further tests ask a filter which types can pass at all, and what
 * happens with a type that no set holds.
 */
#include "LayerCollection/LayerFilter.h"

#include <gtest/gtest.h>

#include "LayerCollection/LCSLayer.h"

namespace {

struct LayerFilterTest : testing::Test {
    LayerFilterTest() {
        // Zone 5 is what tells the first two layers apart. The rat layer is given no zones, yet it
        // passes the filters for zones 3 and 5; the plane, via and glue layers don't.
        inThree.SetZones({3, 7});
        inBoth.SetZones({3, 5, 7});
        glue.mVisFlag = 0;
        glue.mLocked = true;
        glue.mTopBottom = k_Bottom;
    }
    AString Accepted(const LayerFilter& filter) const {  // the names of the accepted layers
        AString names;
        // The list type is spelled out because the pointers are of two classes, from which no
        // common type would be deduced. Expected strings follow this order and end with a space.
        for (const LCLayer* layer : std::initializer_list<const LCLayer*>{&inThree, &inBoth, &plane, &via, &rat, &glue})
            if (filter.Accepts(*layer)) names += layer->GetName() + L" ";
        return names;
    }
    LCSLayer inThree{L"three", layer::k_SignalLayer}, inBoth{L"both", layer::k_DielectricLayer};
    LCSLayer plane = MakePlane(), via{L"via", L"three", L"both", L"copper"};
    LCLayer rat{L"rat", layer::k_RatLayer}, glue{L"glue", layer::k_GlueLayer};

private:
    // Static, because it runs while the fixture's members are still being initialised. Being
    // negative, the plane isn't accepted as a signal layer, though it was made as one.
    static LCSLayer MakePlane() {
        LCSLayer layer(L"plane", layer::k_SignalLayer);
        layer.mNegative = true;
        return layer;
    }
};

TEST_F(LayerFilterTest, Accepts) {
    // A mode left at `k_BoolIgnore` puts no condition on its property, so a case names only the
    // ones it tests.
    const auto standard = [](EnumSetMode mode, LayerTypeSet types, UnaryBoolMode visible,
                             UnaryBoolMode never = k_BoolIgnore, UnaryBoolMode locked = k_BoolIgnore) {
        return LayerFilter(MakeStandardFilters(LayerTypeEnumSetFilter(mode, types), visible, never, locked));
    };
    const AString all = L"three both plane via rat glue ";
    // An empty `LayerTypeSet` given straight to a filter lets all layers pass, but the same set in
    // include mode lets none pass. A side or mode outside the known values matches no layer, while
    // `k_NoZone` matches all six.
    const struct {
        const char* what;
        LayerFilter filter;
        AString accepted;
    } cases[] = {
        {"nothing", {}, all},
        {"no types", LayerTypeSet(), all},
        {"types", LayerTypeSet{layer::k_SignalLayer, layer::k_RatLayer}, L"three via rat "},
        {"all zones", LayerFilter({MakeZoneFilter(k_NoZone), MakeZonesFilter({k_NoZone}, true)}), all},
        {"a zone", LayerFilter({MakeZoneFilter(5)}), L"both rat "},
        {"all of the zones", LayerFilter({MakeZonesFilter({3, 5}, true)}), L"both rat "},
        {"one of the zones", LayerFilter({MakeZonesFilter({3, 5}, false)}), L"three both rat "},
        {"a side", LayerFilter({MakeTopBottomFilter(k_Bottom)}), L"glue "},
        {"no such side", LayerFilter({MakeTopBottomFilter(7)}), L""},
        {"layers", LayerFilter({MakeHasLayerFilter({&rat, &via})}), L"via rat "},
        {"standard, all types", standard(k_EnumSetInclude, k_AllLayerTypes, k_BoolIgnore), all},
        {"standard, no types", standard(k_EnumSetInclude, {}, k_BoolIgnore), L""},
        {"standard, visible", standard(k_EnumSetIgnore, {}, k_BoolTrue), L"three both plane via rat "},
        {"standard, locked", standard(k_EnumSetIgnore, {}, k_BoolIgnore, k_BoolFalse, k_BoolTrue), L"glue "},
        {"unknown mode", standard(k_EnumSetIgnore, {}, k_BoolIgnore, UnaryBoolMode(1)), L""},
        {"without types", standard(k_EnumSetExclude, k_ConductorLayerTypes, k_BoolIgnore), L"both rat glue "},
        {"stackup", lcu::StackupLayerFilter(), L"three both plane via "},
        {"via", lcu::ViaLayerFilter(), L"via "},
        {"signal but via", lcu::SignalNonViaLayerFilter(), L"three "},
        {"visible of a type", lcu::VisibleLayerFilter({layer::k_RatLayer, layer::k_GlueLayer}), L"rat "},
    };
    for (const auto& c : cases) EXPECT_EQ(Accepted(c.filter), c.accepted) << c.what;
}

TEST_F(LayerFilterTest, KnowsWhichTypesCanPass) {
    // A null entry is skipped, and the sets of the others are intersected: {signal, conducting}
    // and {conducting, dielectric} leave only conducting.
    LayerFilter filter({MakeLayerTypeFilter({layer::k_SignalLayer, layer::k_ConductingLayer}), nullptr,
                        MakeLayerTypeFilter({layer::k_ConductingLayer, layer::k_DielectricLayer})});
    EXPECT_EQ(filter.GetTypes(), LayerTypeSet{layer::k_ConductingLayer});
    LayerFilter others;
    // Excluding a set leaves its complement, here the types outside the stackup.
    others.Add(std::make_shared<LayerTypeEnumSetFilter>(k_EnumSetExclude, k_StackupLayerTypes));
    EXPECT_EQ(others.GetTypes(), k_NonStackupLayerTypes);
}

TEST_F(LayerFilterTest, ThrowsForTypesThatNoSetHolds) {
    // A default layer's type lies outside the range of the sets, so looking it up throws. In
    // ignore mode the filter accepts the layer without throwing.
    const LCLayer unknown;
    EXPECT_THROW(LayerFilter(k_StackupLayerTypes).Accepts(unknown), std::out_of_range);
    EXPECT_TRUE(LayerTypeEnumSetFilter(k_EnumSetIgnore, {}).Accept(unknown));
}

}  // namespace
