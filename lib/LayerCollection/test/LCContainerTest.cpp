/*
 * Checks that LCContainer keeps and counts layers whose id, name or order index is already taken,
 * while lookups give the layer that came first. It also checks that a layer stays in the container
 * when a filter or a change throws.
 */
#include "LayerCollection/LCContainer.h"

#include <gtest/gtest.h>

namespace {

std::unique_ptr<LCLayer> MakeLayer(const AString& name, int id, int orderIndex) {
    auto layer = std::make_unique<LCLayer>(name, layer::k_UserLayer);
    layer->SetId(id);
    layer->SetOrderIndex(orderIndex);
    return layer;
}

// Two layers that agree in every key, and a third one.
TEST(LCContainer, KeepsLayersWhoseKeysAreTaken) {
    LCContainer container;
    const LCLayer* first = container.AddLayer(MakeLayer(L"Top", 5, 0));
    // Differs in case alone, which counts as the same name.
    const LCLayer* second = container.AddLayer(MakeLayer(L"TOP", 5, 0));
    const LCLayer* third = container.AddLayer(MakeLayer(L"Low", 6, 1));
    EXPECT_EQ(container.CountLayers(), 3u);
    EXPECT_EQ(container.FindById(5), first);
    EXPECT_EQ(container.FindByName(L"top"), first);
    EXPECT_EQ(container.GetStackOrder().size(), 2u);

    container.ReleaseLayer(second);
    EXPECT_EQ(container.FindById(5), nullptr);  // until the layers are numbered again
    container.NumberLayers();
    EXPECT_EQ(container.FindById(5), first);

    second = container.AddLayer(MakeLayer(L"TOP", 5, 0));
    // Numbering gives layers with the same order index places of their own, so the stack order
    // grows from two entries to three.
    container.NumberLayers();
    EXPECT_EQ(container.GetStackOrder().size(), 3u);
    const auto released = container.ReleaseLayers(k_ByName);
    ASSERT_EQ(released.size(), 3u);
    EXPECT_EQ(released[0].get(), third);
    EXPECT_EQ(released[2].get(), second);  // it comes after the layers that the index knows
    EXPECT_EQ(container.CountLayers(), 0u);
}

TEST(LCContainer, LosesNothingWhenAFilterOrAChangeThrows) {
    LCContainer container;
    const LCLayer* layer = container.AddLayer(MakeLayer(L"Bad", 1, 0));
    // The type value is beyond what the filter can look up, so testing this layer throws. The
    // release must then give up without having taken anything out.
    container.ModifyLayer(layer, [](LCLayer& taken) { taken.SetType(layer::LayerType(25)); });
    EXPECT_THROW(container.ReleaseLayers(k_ById, LayerTypeSet{layer::k_UserLayer}), std::out_of_range);
    EXPECT_THROW(container.ModifyLayer(layer, [](LCLayer&) { throw 1; }), int);
    EXPECT_EQ(container.FindById(1), layer);
}

}  // namespace
