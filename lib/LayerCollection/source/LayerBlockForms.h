#pragma once

// The two forms in which a stackup stores its layers. LCLayer and LCSLayer have one reader and one writer each that
// take the form as an argument. The records in a database have a layout of their own, which DoDataExchange reads and
// writes.

struct LayerBlockForm {
    const wchar_t *name, *id, *type, *side, *color, *transparency, *pattern, *visFlag, *locked, *drawOverride;
    const wchar_t* visible;  // a key of older records, which have no visibility flags
    // The long form needs the side but not the id, and corrects a side that the type forbids. It writes every key and
    // the stored type. The short form leaves out what has its default, and writes the type that GetType returns.
    bool isLong;
};
inline constexpr LayerBlockForm k_ShortLayerForm{L"N",   L"ID", L"T", L"TB",  L"Col", L"Tr",
                                                 L"Pat", L"Vf", L"L", L"Ovr", L"Vis", false};
inline constexpr LayerBlockForm k_LongLayerForm{L"Name",   L"ID",           L"Type",    L"Top Bottom",
                                                L"Color",  L"Transparency", L"Pattern", L"VisFlag",
                                                L"Locked", L"DrawOverride", L"Visible", true};

// Geometry and materials of a stackup layer stand in an item of their own. Older records have up to three such items,
// of which the last counts.
struct SublayerForm {
    const wchar_t *item, *thickness, *lowerElevation, *material, *fillMaterial;
    // The long form has roughness and via data only where they count. The short form drops the fill material of
    // dielectrics.
    bool isLong;
};
inline constexpr SublayerForm k_ShortSublayerForm{L"SubL", L"Th", L"LElev", L"Mat", L"FilMat", false};
inline constexpr SublayerForm k_LongSublayerForm{L"Sublayer", L"Thickness",    L"LowerElevation",
                                                 L"Material", L"FillMaterial", true};

// Roughness, by RoughnessSide
struct RoughnessKeys {
    const wchar_t *model, *groisse, *radius, *ratio;
    const wchar_t* longGroisse;  // in the long sublayer
};
inline constexpr RoughnessKeys k_RoughnessKeys[]{{L"RMdl", L"R", L"NR", L"HRatio", L"Roughness"},
                                                 {L"BRMdl", L"BR", L"BNR", L"BHRatio", L"BotRoughness"},
                                                 {L"SRMdl", L"SR", L"SNR", L"SHRatio", L"SideRoughness"}};
inline constexpr const wchar_t* k_RoughnessModelNames[]{L"Groiss", L"Huray", L"Groisse"};  // by RoughnessKind
