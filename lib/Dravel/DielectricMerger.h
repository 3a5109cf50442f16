#pragma once

#include <utility>
#include <vector>

#include "Dravel/MaterialMgr.h"
#include "LayerCollection/LCCollection.h"

struct LayerCollectionOwner;

// Simplifies an overlapping stackup for a solver. Each run of dielectrics becomes one layer. The layer gets a new
// material, which has the mean permittivity and loss tangent of the run.
//
//     DielectricMerger merger(&stackup, &materials, cell);
//     merger.Merge(DielectricMerger::k_NoLimit, DielectricMerger::k_SquareRootMix, /*check=*/true);
//
// - A merged layer reaches from the top to the bottom of its range. No other layer moves.
// - Layers are weighted by their thickness. Layers whose material the manager doesn't know are left out. If none of the
//   others has a thickness, the result is their arithmetic mean in every mode. Expressions count with their present
//   values, even if they depend on the frequency.
// - Conductivity isn't mixed: the new material has none. Dielectric models put their loss into the conductivity, so
//   that loss disappears.
// - A plane (a negative signal layer) doesn't separate dielectrics. Those above and below it can become one layer.
// - A range that can't be merged stays as it is, and no material is made for it. That happens when none of its
//   materials is known, when their mean isn't a number, when a via layer refers to one of its layers, or when the
//   stackup belongs to a family of zones.
//
// The merger doesn't own the stackup, the manager and the owner. All three may be null. Nothing is reported.
class DielectricMerger {
public:
    enum MixMode : int {  // how permittivities are mixed; loss tangents always mix arithmetically
        k_ArithmeticMix,  // also used for unknown modes
        k_SquareRootMix,  // keeps the delay of a wave that crosses the layers
        k_SeriesMix       // keeps the capacitance across them
    };
    static constexpr double k_NoLimit = -1;
    using NamePairs = std::vector<std::pair<AString, AString>>;

    DielectricMerger(LCCollection* collection, tov::MaterialMgr* materialMgr, LayerCollectionOwner* owner);
    DielectricMerger(LCCollection* collection, AString fromLayerName, AString toLayerName,
                     tov::MaterialMgr* materialMgr, MixMode mixMode, AString mergedLayerName, AString materialName,
                     LayerCollectionOwner* owner);

    // --- One range: the dielectrics from one stackup layer to another, including both, in either order ---

    void SetMixMode(MixMode mode) { m_MixMode = mode; }
    void SetFromLayerName(AString name) { m_FromLayerName = std::move(name); }
    void SetToLayerName(AString name) { m_ToLayerName = std::move(name); }
    void SetMergedLayerName(AString name) { m_MergedLayerName = std::move(name); }
    void SetMaterialName(AString name) { m_MaterialName = std::move(name); }

    // Whether the range can be merged. The new names are trimmed and must be free. The stackup must be an overlapping
    // one. The layers must touch, and the owner's layout must not use them. Their materials must be known, and the same
    // in all directions.
    bool CanMerge();
    bool CollectRange();    // returns whether the range has a dielectric
    LCLayer* MergeRange();  // returns the merged layer or null; doesn't check CanMerge

    // The range from "A" to "B" becomes the layer "A-B" of material "A-B_mat". A name that is taken gets "_0", "_1" and
    // so on at its end.
    std::vector<LCLayer*> MergeRanges(const NamePairs& ranges);

    // --- The whole stackup ---

    // Merges dielectrics without thickness into a neighbour, cuts the others at the faces of signal layers, and merges
    // the runs between two such faces. Finally, a face of a dielectric that nearly meets a face of a signal layer moves
    // onto that face.
    //
    // Merging the runs leaves out layers that are at least as thick as the limit, in metres. Only the topmost
    // dielectric may be thicker. With `check`, nothing happens unless the stackup is an overlapping one, the layout
    // uses none of its dielectrics, and all their materials are as CanMerge wants them. Returns the merged layers, then
    // the pieces of cut layers that weren't merged.
    std::vector<LCLayer*> Merge(double thicknessLimit, MixMode mixMode, bool check);

private:
    class ElevationSet;
    struct Split;

    // Source DielectricMerger.cpp
    const tov::Material* FindMaterial(const AString& name) const;
    std::vector<LCLayer*> FindLayers(const std::vector<AString>& names) const;  // leaves out those that no longer exist
    AString MakeUniqueLayerName(const AString& base, int& counter) const;
    bool MayMix(const std::vector<LCLayer*>& layers) const;
    bool MixRange(const std::vector<LCSLayer*>& range);
    LCSLayer MakeMergedLayer(const std::vector<LCSLayer*>& range) const;
    void MakeMaterial() const;

    // Source StackupMerge.cpp
    std::vector<LCSLayer*> GetLayers(layer::LayerType type) const;  // from the top down
    bool CheckAllDielectrics() const;
    std::vector<LCLayer*> Run(double thicknessLimit);
    void MergeZeroThicknessRuns();
    ElevationSet CollectSignalElevations() const;
    std::vector<Split> ComputeSplits() const;
    std::vector<AString> SplitDielectrics(const std::vector<Split>& splits);
    NamePairs ComputeMergeRanges(double thicknessLimit) const;
    void SnapDielectricsToSignals();

    LCCollection* m_Collection;
    std::vector<LCLayer*> m_RangeLayers;  // from the top down
    AString m_FromLayerName, m_ToLayerName;
    tov::MaterialMgr* m_MaterialMgr;
    MixMode m_MixMode;
    AString m_MergedLayerName, m_MaterialName;
    LayerCollectionOwner* m_Owner;

    // The results for the range that was mixed last
    Value m_Permittivity{1.0, Units::kNone};
    Value m_TotalThickness{-1.0, Units::kNone};
    Value m_LossTangent;
};

// DielectricMerger::Merge in one call. Returns `result`.
std::vector<LCLayer*>& MergeDielectricLayers_F(LCCollection& collection, std::vector<LCLayer*>& result,
                                               tov::MaterialMgr* materialMgr, LayerCollectionOwner* owner,
                                               double thicknessLimit, DielectricMerger::MixMode mixMode, bool check);
