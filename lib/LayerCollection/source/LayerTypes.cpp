/*
 * Translates layer types and board sides to and from keywords, and holds the rules on type
 * categories and allowed sides. One table per enum serves both directions: writing takes the first
 * entry with the value, reading takes the first entry whose text matches regardless of case.
 * Keywords that match no entry come back as the caller's "unknown" value.
 */
#include "LayerCollection/LayerTypes.h"

#include <span>

#include "plinth/Report.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LayerTypes"};

// The value is a plain int so that one table type serves both enums. FindValue_F casts it back.
struct Keyword {
    const wchar_t* text;
    int value;
};
// A value is written under its first keyword. The other keywords are only read.
constexpr Keyword k_TypeKeywords[]{{L"signal", layer::k_SignalLayer},
                                   {L"dielectric", layer::k_DielectricLayer},
                                   {L"ground", layer::k_ConductingLayer},
                                   {L"rat", layer::k_RatLayer},
                                   {L"error", layer::k_ErrorLayer},
                                   {L"symbol", layer::k_SymbolLayer},
                                   {L"measures", layer::k_MeasuresLayer},
                                   {L"voids", layer::k_VoidsLayer},
                                   {L"assembly", layer::k_AssemblyLayer},
                                   {L"silkscreen", layer::k_SilkscreenLayer},
                                   {L"soldermask", layer::k_SoldermaskLayer},
                                   {L"solderpaste", layer::k_SolderpasteLayer},
                                   {L"glue", layer::k_GlueLayer},
                                   {L"wirebond", layer::k_WirebondLayer},
                                   {L"user", layer::k_UserLayer},
                                   {L"generic", layer::k_GenericLayer},
                                   {L"plexonvortsolverregions", layer::k_SolverRegionsLayer},
                                   {L"postprocessing", layer::k_PostprocessingLayer},
                                   {L"outline", layer::k_OutlineLayer},
                                   {L"metalizedsignal", layer::k_ConductingLayer},
                                   {L"Plexon VORT regions", layer::k_SolverRegionsLayer}};
constexpr Keyword k_SideKeywords[]{
    {L"top", k_Top}, {L"neither", k_Neither}, {L"bottom", k_Bottom}, {L"template", k_Template}};

const wchar_t* FindKeyword_F(std::span<const Keyword> keywords, int value) {
    // The order of the table decides what is written: k_ConductingLayer gives "ground", although
    // "metalizedsignal" stands for it too. Moving that entry up would change the written text.
    for (const Keyword& keyword : keywords)
        if (keyword.value == value) return keyword.text;
    return nullptr;
}

// The enum type is deduced from the fallback argument, which is also the result for text that no
// entry matches.
template <class Enum>
Enum FindValue_F(std::span<const Keyword> keywords, const AString& text, Enum unknown) {
    Assert(!text.empty(), "!keyword.empty()");
    for (const Keyword& keyword : keywords)
        if (text.CompareNoCase(keyword.text) == 0) return Enum(keyword.value);
    return unknown;
}
}  // namespace

LayerTypeCategory GetLayerTypeCategory(int type) {
    // The sets are tested in this order, so a type that is in two of them gets the category of the
    // first.
    if (k_StackupLayerTypes.Contains(type)) return k_StackupCategory;
    if (k_SystemLayerTypes.Contains(type)) return k_SystemCategory;
    if (k_DocumentationLayerTypes.Contains(type)) return k_DocumentationCategory;
    if (k_UserLayerTypes.Contains(type)) return k_UserCategory;
    return k_NoCategory;
}

bool IsTopBottomAssociationAllowed(int type, int side) {
    if (k_ZoneLayerTypes.Contains(type)) return true;
    // Types that are not zone layers have no side, so only k_Neither fits them. A voids layer
    // among them does not accept even that.
    return type != layer::k_VoidsLayer && side == k_Neither;
}

TopBottomAssociation FlipTopBottomAssociation(int side) {
    // Flipping twice leads back to the start: top, bottom, top. The two sides without a
    // counterpart map to themselves.
    switch (side) {
        case k_Top: return k_Bottom;
        case k_Bottom: return k_Top;
        case k_Neither:
        case k_Template: return TopBottomAssociation(side);
    }
    Assert(false, "!\"There is something to do here!\"");
    return k_UnknownSide;
}

AString LayerTypeName(int type) {
    Assert(type < layer::k_LayerTypesCount, "layer_type < layer::k_LayerTypesCount");
    const wchar_t* name = FindKeyword_F(k_TypeKeywords, type);
    // A type without a keyword gives an empty name. That name cannot be read back, because
    // FindValue_F asserts that its text is not empty.
    return Assert(name, "!\"unknown layer_type\"") ? name : L"";
}

layer::LayerType LayerTypeFromKeyword(const AString& keyword) {
    return FindValue_F(k_TypeKeywords, keyword, layer::k_NoLayerType);
}

AString TopBottomAssociationName(int side) {
    const wchar_t* name = FindKeyword_F(k_SideKeywords, side);
    // The fallback "error" is not a side keyword, so reading it back gives k_UnknownSide.
    return Assert(name, "!\"This should never happen!\"") ? name : L"error";
}

TopBottomAssociation TopBottomAssociationFromKeyword(const AString& keyword) {
    return FindValue_F(k_SideKeywords, keyword, k_UnknownSide);
}
