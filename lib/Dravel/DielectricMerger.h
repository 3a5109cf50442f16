#pragma once

#include <utility>
#include <vector>

#include "Dravel/MaterialMgr.h"
#include "LayerCollection/LCCollection.h"

struct LayerCollectionOwner;

// Simplifies an overlapping stackup for a solver: runs of dielectrics become one layer each, of a new material that has
// their mean permittivity and loss tangent.
//
//     DielectricMerger merger(&stackup, &materials, cell);
//     merger.Merge(DielectricMerger::k_NoLimit, DielectricMerger::k_SquareRootMix, /*check=*/true);
//
// - A merged layer fills all that its range filled. Nothing else moves.
// - Materials weigh by thickness; those that the manager does not know are left out. Where none of the rest has a
//   thickness, all weigh the same. Expressions count with their present values, also those in the frequency.
// - Conductivity is not mixed, and the new material has none. Dielectric models keep their loss there, so it is lost.
// - A plane, which is a negative signal layer, parts no dielectrics: those above and below it can become one layer.
// - A range that can't be merged stays as it is, and no material is made for it: when none of its materials is known,
//   when they mix to no number, when a via layer refers to one of its layers, and in a family of zones.
//
// Stackup, manager and owner are only looked at, and may be null. Nothing is reported.
class DielectricMerger {
public:
    enum MixMode : int {  // of permittivities; loss tangents always mix arithmetically
        k_ArithmeticMix,  // as does any unknown mode
        k_SquareRootMix,  // keeps the delay of a wave that crosses the layers
        k_SeriesMix       // keeps the capacitance across them
    };
    static constexpr double k_NoLimit = -1;
    using NamePairs = std::vector<std::pair<AString, AString>>;

    DielectricMerger(LCCollection* collection, tov::MaterialMgr* materialMgr, LayerCollectionOwner* owner);
    DielectricMerger(LCCollection* collection, AString fromLayerName, AString toLayerName,
                     tov::MaterialMgr* materialMgr, MixMode mixMode, AString mergedLayerName, AString materialName,
                     LayerCollectionOwner* owner);

    // --- One range: the dielectrics from one stackup layer to another, both included, whichever is higher ---

    void SetMixMode(MixMode mode) { m_MixMode = mode; }
    void SetFromLayerName(AString name) { m_FromLayerName = std::move(name); }
    void SetToLayerName(AString name) { m_ToLayerName = std::move(name); }
    void SetMergedLayerName(AString name) { m_MergedLayerName = std::move(name); }
    void SetMaterialName(AString name) { m_MaterialName = std::move(name); }

    // Whether the new names, which it trims, are free; the stackup is an overlapping one; the layers touch and are not
    // in use in the owner's layout; and their materials are known and the same in all directions.
    bool CanMerge();
    bool CollectRange();    // whether the range has a dielectric
    LCLayer* MergeRange();  // the merged layer, or null; it does not ask CanMerge

    // The range from "A" to "B" becomes the layer "A-B" of material "A-B_mat", with "_0", "_1" ... where a name is
    // taken.
    std::vector<LCLayer*> MergeRanges(const NamePairs& ranges);

    // --- The whole stackup ---

    // Folds dielectrics without thickness into a neighbour, cuts the others at the faces of signal layers, merges the
    // runs between two such faces, and moves faces that nearly meet onto each other. A layer as thick as the limit, in
    // metres, stays alone unless it is the topmost. With `check` nothing happens unless mode, use and materials of all
    // dielectrics are as CanMerge wants them. Gives the merged layers, then the pieces that were not merged.
    std::vector<LCLayer*> Merge(double thicknessLimit, MixMode mixMode, bool check);

private:
    class ElevationSet;
    struct Split;

    // Source DielectricMerger.cpp
    const tov::Material* FindMaterial(const AString& name) const;
    std::vector<LCLayer*> FindLayers(const std::vector<AString>& names) const;  // those that are still there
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

    // Of the range that was mixed last
    Value m_Permittivity{1.0, Units::kNone};
    Value m_TotalThickness{-1.0, Units::kNone};
    Value m_LossTangent;
};

// DielectricMerger::Merge in one call; gives `result`.
std::vector<LCLayer*>& MergeDielectricLayers_F(LCCollection& collection, std::vector<LCLayer*>& result,
                                               tov::MaterialMgr* materialMgr, LayerCollectionOwner* owner,
                                               double thicknessLimit, DielectricMerger::MixMode mixMode, bool check);
