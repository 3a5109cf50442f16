/*
 * Holds the meshing settings as one flat record and describes its fields in a single table,
 * ListFields: key, member, weight in comparisons and tolerance. Fields passes only keys and
 * members on to its visitor, while the two comparisons differ in the least weight they hand to
 * AgreesWith. A new member therefore needs a row in the table before a visitor of Fields can see
 * it, and the weight in that row decides whether a change of it means another mesh.
 */
#pragma once

#include "plinth/Exchange.h"

enum class Style25DVia { kWirebond, kRibbon, kMesh, kField };
// Names are "Wirebond", "Ribbon", "Mesh" and "Field", in any case. Any other name or number counts as "Wirebond".
Style25DVia Style25DViaFromName(const AString& name);
AString Style25DViaToName(Style25DVia style);

// The meshing settings of a setup in one flat record, as older meshers take them. SimSetup fills it.
struct CMeshingParams : io::CStreamio_block_object {
    int ProdMajVerID = -1, ProdMinVerID = -1;
    AString ProjDesignSetup;
    bool Refine = false;
    bool Smooth = false;
    unsigned SmoothingPasses = 5;
    FloatValue Frequency{L"1", Units::kGigahertz};
    double MeshSizeFactor = 1;
    bool LambdaRefine = false;
    bool QualityRefine = false;
    FloatValue MinAngle{L"15", Units::kDegree};
    bool UniformityRefine = false;
    // Defaults here are not those of the settings groups: MaxRatio is 0 but 2 in
    // QualityRefineSettings, and ViaNumSides is 1 but 6 in ViaSettings.
    double MaxRatio = 0;
    ::Style25DVia Style25DVia = Style25DVia::kWirebond;
    double ZeroMetalLayerThickness = 0;
    bool UseShellElements = false;
    bool UseEdgeMesh = false;
    bool UseEdgeMeshAbsLength = false;
    double EdgeMeshRatio = 0.1;
    FloatValue EdgeMeshAbsLength{L"1", Units::kMil};
    FloatValue LayerProjectThickness{Units::kMetre};
    bool UseDefeature = false;
    bool UseDefeatureAbsLength = false;
    FloatValue DefeatureAbsLength{Units::kMetre};
    double DefeatureRatio = 1e-6;
    bool Verbose = false;
    double InfArrayDimX = 0, InfArrayDimY = 0, InfArrayOrigX = 0, InfArrayOrigY = 0, InfArraySkew = 0;
    int ViaNumSides = 1;
    AString ViaMaterial;
    bool Replace3DTriangles = true;
    FloatValue LayerSnapTol{1e-5, Units::kNone};
    double ViaDensity = 0;
    double ThinDielectric = 0;
    bool VortMesh = false;
    bool M4xPostProc = false;
    double UnitFactor = 1000;
    unsigned NumberOfProcessors = 0;
    double SmallVoidArea = 0;
    bool RemoveFloatingGeometry = false;
    int HealingOption = 1;
    int InclBBoxOption = 1;
    // Has no row in ListFields, so a visitor of Fields does not get it. Copies of the record share
    // the block, and the pointer to const keeps them from changing it for each other.
    std::shared_ptr<const io::CBlock> AuxBlock;  // only carried along; may be null
    int ModelType = 0;
    int ICModeAuto = 1;
    FloatValue ICModeLength{L"50nm", Units::kNone};

    AString GetItemName() const override { return L"MeshingParameters"; }
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;  // works in the given block itself

    // IsSameMesh compares only what shapes the mesh. In both comparisons, an empty ViaMaterial in this record agrees
    // with any material in the other.
    bool IsEqual(const CMeshingParams& other) const { return AgreesWith(other, k_Other); }
    // Frequency has only the weight k_Other, so two records that differ in nothing else are the
    // same mesh without being equal.
    bool IsSameMesh(const CMeshingParams& other) const { return AgreesWith(other, k_Mesh); }

    static void Fields(auto& f) {
        // The weight is dropped here. The tolerance has a default only so that rows with three
        // arguments and rows with four fit the same lambda; it is not passed on either.
        ListFields([&](const wchar_t* key, auto member, Weight, double = 0) {
            // The type of the member pointer singles out the one enum field, which needs names for
            // its values. The test is made at compile time, separately for each row's type.
            if constexpr (std::same_as<decltype(member), decltype(&CMeshingParams::Style25DVia)>)
                f(key, member, {.names = k_Styles});
            else
                f(key, member);
        });
    }
    // Must keep the order of the enumerators: kMesh is 2 and its name is entry 2.
    static constexpr const wchar_t* k_Styles[] = {L"Wirebond", L"Ribbon", L"Mesh", L"Field"};

private:
    // Which comparisons look at a field. Fields with k_OwnRule shape the mesh, too; AgreesWith has their rules.
    enum Weight { k_Ignored, k_OwnRule, k_Other, k_Mesh };
    // The tolerance for areas is the square of the one for other numbers: 1e-9 times 1e-9 is
    // 1e-18.
    static constexpr double k_Exactly = 0, k_Near = 1e-9, k_NearArea = 1e-18;

    // `least` is the lowest weight that still counts, so the order of the enumerators matters:
    // k_Other lets in k_Mesh as well, while k_Ignored and k_OwnRule lie below both.
    bool AgreesWith(const CMeshingParams& other, Weight least) const;

    // Gives `f` the key, member and weight of each field, and by how much numbers may differ if that is not k_Near.
    static void ListFields(auto f) {
        using S = CMeshingParams;
        // Records that differ only in the version numbers, ProjDesignSetup or InclBBoxOption still
        // agree, because those rows are k_Ignored.
        f(L"ProdMajVerID", &S::ProdMajVerID, k_Ignored);
        f(L"ProjDesignSetup", &S::ProjDesignSetup, k_Ignored);
        f(L"ProdMinVerID", &S::ProdMinVerID, k_Ignored);
        f(L"Refine", &S::Refine, k_Mesh);
        f(L"Frequency", &S::Frequency, k_Other);
        f(L"LambdaRefine", &S::LambdaRefine, k_Other);
        f(L"MeshSizeFactor", &S::MeshSizeFactor, k_Other);
        f(L"QualityRefine", &S::QualityRefine, k_Other);
        f(L"MinAngle", &S::MinAngle, k_Other);
        f(L"UniformityRefine", &S::UniformityRefine, k_Other);
        // No tolerance applies here: 2 and 2.0000000001 count as different, though k_Near would
        // let them pass.
        f(L"MaxRatio", &S::MaxRatio, k_Other, k_Exactly);
        f(L"Smooth", &S::Smooth, k_Mesh);
        f(L"SmoothingPasses", &S::SmoothingPasses, k_Mesh);
        f(L"UseEdgeMesh", &S::UseEdgeMesh, k_Mesh);
        f(L"UseEdgeMeshAbsLength", &S::UseEdgeMeshAbsLength, k_Mesh);
        f(L"EdgeMeshRatio", &S::EdgeMeshRatio, k_Mesh);
        f(L"EdgeMeshAbsLength", &S::EdgeMeshAbsLength, k_Mesh);
        f(L"LayerProjectThickness", &S::LayerProjectThickness, k_Mesh);
        f(L"UseDefeature", &S::UseDefeature, k_Mesh);
        f(L"UseDefeatureAbsLength", &S::UseDefeatureAbsLength, k_Mesh);
        f(L"DefeatureRatio", &S::DefeatureRatio, k_Mesh);
        f(L"DefeatureAbsLength", &S::DefeatureAbsLength, k_Mesh);
        f(L"InfArrayDimX", &S::InfArrayDimX, k_Other);
        f(L"InfArrayDimY", &S::InfArrayDimY, k_Other);
        f(L"InfArrayOrigX", &S::InfArrayOrigX, k_Other);
        f(L"InfArrayOrigY", &S::InfArrayOrigY, k_Other);
        f(L"InfArraySkew", &S::InfArraySkew, k_Other);
        f(L"ViaNumSides", &S::ViaNumSides, k_Mesh);
        f(L"ViaMaterial", &S::ViaMaterial, k_OwnRule);
        f(L"Style25DVia", &S::Style25DVia, k_Mesh);
        f(L"Replace3DTriangles", &S::Replace3DTriangles, k_Mesh);
        f(L"LayerSnapTol", &S::LayerSnapTol, k_OwnRule);
        f(L"ViaDensity", &S::ViaDensity, k_Mesh, k_Exactly);
        f(L"VortMesh", &S::VortMesh, k_Mesh);
        f(L"M4xPostProc", &S::M4xPostProc, k_Other);
        f(L"UnitFactor", &S::UnitFactor, k_Other, k_Exactly);
        f(L"Verbose", &S::Verbose, k_Other);
        f(L"NumberOfProcessors", &S::NumberOfProcessors, k_Other);
        // The default tolerance of 1e-9 would be coarse for an area in small units, so this row
        // brings its own.
        f(L"SmallVoidArea", &S::SmallVoidArea, k_Mesh, k_NearArea);
        f(L"RemoveFloatingGeometry", &S::RemoveFloatingGeometry, k_Mesh);
        f(L"HealingOption", &S::HealingOption, k_Mesh);
        f(L"InclBBoxOption", &S::InclBBoxOption, k_Ignored);
        f(L"ModelType", &S::ModelType, k_Mesh);
        f(L"ICModeAuto", &S::ICModeAuto, k_Mesh);
        f(L"ICModeLength", &S::ICModeLength, k_OwnRule);
        f(L"", &S::ZeroMetalLayerThickness, k_Mesh, k_Exactly);
        f(L"", &S::UseShellElements, k_Mesh);
        f(L"", &S::ThinDielectric, k_Mesh, k_Exactly);
    }
};
