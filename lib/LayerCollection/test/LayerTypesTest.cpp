/*
 * Checks the keywords of layer types and sides in both directions, and the rules that tie a type
 * to its category and allowed sides. Names of unknown numbers and numbers of unknown keywords have
 * fixed fallback values, while an unknown type's category throws.
 */
#include "LayerCollection/LayerTypes.h"

#include <gtest/gtest.h>

namespace {

TEST(LayerTypes, KeywordsReadBackInAnyCase) {
    // Upper-casing each keyword before reading it back proves that case doesn't matter.
    for (int type = 0; type < layer::k_LayerTypesCount; ++type)
        EXPECT_EQ(LayerTypeFromKeyword(LayerTypeName(type).ToUpper()), type);
    for (int side : {k_Top, k_Neither, k_Bottom, k_Template})
        EXPECT_EQ(TopBottomAssociationFromKeyword(TopBottomAssociationName(side).ToUpper()), side);

    EXPECT_EQ(LayerTypeName(layer::k_ConductingLayer), L"ground");
    // Some types have further keywords that are only read: this one gives the conducting type,
    // whose written name stays "ground".
    EXPECT_EQ(LayerTypeFromKeyword(L"MetalizedSignal"), layer::k_ConductingLayer);
    EXPECT_EQ(LayerTypeFromKeyword(L"plexon vort regions"), layer::k_SolverRegionsLayer);
    // Blanks aren't trimmed, so the trailing space makes the keyword unknown.
    EXPECT_EQ(LayerTypeFromKeyword(L"signal "), -1);
    EXPECT_EQ(LayerTypeName(layer::k_LayerTypesCount), L"");
    EXPECT_EQ(LayerTypeName(-1), L"");
    // "error" marks an unknown side and doesn't read back as one.
    EXPECT_EQ(TopBottomAssociationName(4), L"error");
    EXPECT_EQ(TopBottomAssociationFromKeyword(L"error"), -1);
}

TEST(LayerTypes, SidesThatATypeMayHave) {
    const struct {
        int type;
        LayerTypeCategory category;
        // Whether `k_Top` and `k_Neither` are allowed: an outline may only have the latter, voids
        // have neither of them.
        bool top, neither;
    } cases[] = {{layer::k_ConductingLayer, k_StackupCategory, true, true},
                 {layer::k_OutlineLayer, k_SystemCategory, false, true},
                 {layer::k_WirebondLayer, k_DocumentationCategory, true, true},
                 {layer::k_GenericLayer, k_UserCategory, true, true},
                 {layer::k_VoidsLayer, k_NoCategory, false, false},
                 {layer::k_SolverRegionsLayer, k_NoCategory, false, true}};
    for (const auto& c : cases) {
        EXPECT_EQ(GetLayerTypeCategory(c.type), c.category) << c.type;
        EXPECT_EQ(IsTopBottomAssociationAllowed(c.type, k_Top), c.top) << c.type;
        EXPECT_EQ(IsTopBottomAssociationAllowed(c.type, k_Neither), c.neither) << c.type;
    }
    EXPECT_THROW(GetLayerTypeCategory(-1), std::out_of_range);
    EXPECT_EQ(FlipTopBottomAssociation(k_Top), k_Bottom);
    EXPECT_EQ(FlipTopBottomAssociation(k_Template), k_Template);
}

}  // namespace
