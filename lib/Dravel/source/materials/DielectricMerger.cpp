/*
 * Replaces a run of dielectric layers in a stackup by one layer with a new material, whose
 * permittivity and loss tangent are mixed from those of the run. A caller that supplies its own
 * names asks CanMerge for the full test and then calls MergeRange, while MergeRanges makes up
 * names and calls MergeRange for one pair of layer names after another. The steps share members:
 * CollectRange fills the range, MixRange stores the mixed values and the total thickness, and
 * MakeMergedLayer and MakeMaterial read them, so mixing has to come first. Layers are passed on by
 * name between merges because a merge replaces the layer objects.
 */
#include "Dravel/DielectricMerger.h"

#include <algorithm>

#include "LayerCollection/LCUtility.h"
#include "LayerCollection/LayerFaces.h"
#include "math/geometry/Palette.h"
#include "tovkern/ICell.h"
#include "tovkern/ILayout.h"

namespace {
using enum CMatProperty::EnumPropertyID;

// The base itself if that is free, otherwise the base with the next free number of the counter.
AString MakeUniqueName_F(const AString& base, int& counter, auto isTaken) {
    // The counter belongs to the caller and keeps counting between calls, so names given out but
    // not yet in use aren't given out again. With "D" taken and the counter at 0, the result is
    // "D_0" and the counter stands at 1. An empty base is never returned as it is.
    AString name = base;
    while (name.empty() || isTaken(name)) name = AString::Format(L"%s_%d", base, counter++);
    return name;
}

// The variables of the stackup's cell and of its database. Layers may name their materials through a text array among
// them.
struct CellNames : VariableNameSpace {
    CellNames(const tov::MaterialMgr* materials, const LayerCollectionOwner* owner) {
        if (materials && materials->GetDatabase()) materials->GetDatabase()->GetVariableServer().AddToNameSpace(*this);
        if (const auto* cell = dynamic_cast<const tovkern::ICell*>(owner)) cell->AddToNameSpace(*this);
    }
};

// A missing property counts as isotropic, since MaterialMgr::GetLayerProperty puts a default in
// its place.
bool IsIsotropic_F(const CMaterial& material, int id) {
    const CMatProperty* property = material.GetProperty(id);
    return !property || property->shape == CMatProperty::kSimple;
}

// One property of the layers whose materials are known.
class Samples {
public:
    Samples(const std::vector<LCSLayer*>& layers, const tov::MaterialMgr& materials, int id) {
        for (const LCSLayer* layer : layers) {
            Value value;
            // A layer without a known material adds neither a value nor thickness, so it doesn't
            // dilute the mean.
            if (!materials.GetLayerProperty(*layer, id, value)) continue;
            // A thickness within the tolerance of zero is stored as exactly 0, because the mixing
            // compares with 0 exactly. A value that isn't numeric becomes NaN, which spreads
            // through the mean and makes Mix return nothing.
            m_Samples.push_back(
                {IsZeroThickness_F(*layer) ? 0 : GetThickness_F(*layer), value.IsNumeric() ? value.GetValue() : NAN});
            m_Thickness += m_Samples.back().thickness;
            m_Unit = value.GetUnits();
        }
    }

    std::optional<Value> Mix(DielectricMerger::MixMode mode) const {  // nothing if the result isn't a number
        const double mixed = GetMixed(mode);
        if (!std::isfinite(mixed)) return {};
        return Value(mixed, m_Unit);
    }

private:
    // Each mode is a weighted mean of a transformed value, transformed back afterwards. For two
    // equally thick layers with the values 4 and 16, the square root mix gives ((2 + 4) / 2)² = 9,
    // the series mix 1 / ((0.25 + 0.0625) / 2) = 6.4 and the arithmetic mix 10. Without any
    // thickness, every mode falls back to the arithmetic mean.
    double GetMixed(DielectricMerger::MixMode mode) const {
        if (m_Thickness != 0 && mode == DielectricMerger::k_SquareRootMix) {
            const double root = GetMean([](double value) { return std::sqrt(value); });
            return root * root;
        }
        if (m_Thickness != 0 && mode == DielectricMerger::k_SeriesMix) {
            const double inverse = GetMean([](double value) { return 1 / value; });
            // A value of 0 makes the inverse infinite. Inverting that again would give a finite 0
            // and pass the test in Mix, so it is turned into NaN here.
            return std::isfinite(inverse) ? 1 / inverse : NAN;
        }
        return GetMean([](double value) { return value; });
    }

    double GetMean(double (*term)(double)) const {  // NaN without samples
        double sum = 0, weights = 0;
        for (const auto& [thickness, value] : m_Samples) {
            // If no sample has thickness, they all weigh the same, which avoids dividing 0 by 0.
            const double weight = m_Thickness == 0 ? 1 : thickness;
            // A term without weight is left out instead of multiplied by 0, since 0 times infinity
            // or NaN is NaN and would spoil the sum.
            if (weight != 0) sum += weight * term(value);
            weights += weight;
        }
        return sum / weights;
    }

    struct Sample {
        double thickness, value;
    };
    std::vector<Sample> m_Samples;
    double m_Thickness = 0;
    int m_Unit = Units::kNone;  // of the last sample
};
}  // namespace

// Leaves the names empty and presets the mix mode. Merge sets the mode and MergeRanges the names
// before they are used.
DielectricMerger::DielectricMerger(LCCollection* collection, tov::MaterialMgr* materialMgr, LayerCollectionOwner* owner)
    : DielectricMerger(collection, {}, {}, materialMgr, k_SquareRootMix, {}, {}, owner) {}

DielectricMerger::DielectricMerger(LCCollection* collection, AString fromLayerName, AString toLayerName,
                                   tov::MaterialMgr* materialMgr, MixMode mixMode, AString mergedLayerName,
                                   AString materialName, LayerCollectionOwner* owner)
    : m_Collection(collection),
      m_FromLayerName(std::move(fromLayerName)),
      m_ToLayerName(std::move(toLayerName)),
      m_MaterialMgr(materialMgr),
      m_MixMode(mixMode),
      m_MergedLayerName(std::move(mergedLayerName)),
      m_MaterialName(std::move(materialName)),
      m_Owner(owner) {}

const tov::Material* DielectricMerger::FindMaterial(const AString& name) const {
    // Without a manager every name looks free. CanMerge still fails then, because MayMix finds no
    // material for the layers.
    return m_MaterialMgr ? m_MaterialMgr->FindMaterial(name) : nullptr;
}

AString DielectricMerger::MakeUniqueLayerName(const AString& base, int& counter) const {
    // Needs a collection. A name counts as taken if any layer that the collection finds by name
    // has it, not just a dielectric.
    return MakeUniqueName_F(base, counter, [&](const AString& name) { return m_Collection->FindByName(name); });
}

// --- Whether to merge

bool DielectricMerger::CollectRange() {
    m_RangeLayers.clear();
    if (!m_Collection) return false;
    const LCSLayer* from = lcu::FindStackupLayerByName(*m_Collection, m_FromLayerName, true);
    const LCSLayer* to = lcu::FindStackupLayerByName(*m_Collection, m_ToLayerName, true);
    // Both ends must be in the stack before they are dereferenced below.
    if (!m_Collection->GetStackLayers().Contains(from) || !m_Collection->GetStackLayers().Contains(to)) return false;
    m_RangeLayers = lcu::GetLayersBetween(*m_Collection, *from, *to);
    // Other layers between the two ends are dropped, not refused, so the range may have gaps.
    // CanMerge checks that separately.
    std::erase_if(m_RangeLayers, [](const LCLayer* layer) { return layer->GetType() != layer::k_DielectricLayer; });
    return !m_RangeLayers.empty();
}

bool DielectricMerger::CanMerge() {
    // The trimmed names are kept in the members, so MergeRange later uses exactly the names tested
    // here.
    m_MergedLayerName = m_MergedLayerName.Trimmed();
    m_MaterialName = m_MaterialName.Trimmed();
    if (!m_Collection || m_MergedLayerName.empty() || m_Collection->FindByName(m_MergedLayerName)) return false;
    if (m_MaterialName.empty() || FindMaterial(m_MaterialName)) return false;
    return CollectRange() && MayMix(m_RangeLayers) && IsContiguous_F(lcu::AsStackupLayers(m_RangeLayers));
}

bool DielectricMerger::MayMix(const std::vector<LCLayer*>& layers) const {
    const auto* cell = dynamic_cast<const tovkern::ICell*>(m_Owner);
    const tovkern::ILayout* layout = cell ? cell->GetLayout() : nullptr;
    // Set up before the materials of the layers are resolved and kept until all of them have been
    // looked at.
    const CellNames names(m_MaterialMgr, m_Owner);
    // An empty list passes as long as the mode fits. If the owner isn't a cell or has no layout,
    // the test for layers in use is skipped.
    return m_Collection->GetMode() == k_Overlap && std::ranges::all_of(layers, [&](const LCLayer* layer) {
               if (!layer->AsStackupLayer() || (layout && layout->IsLayerInUse(layer->GetId()))) return false;
               const tov::Material* material = FindMaterial(layer->AsStackupLayer()->GetResolvedMaterial());
               return material && IsIsotropic_F(*material, kPermittivity) && IsIsotropic_F(*material, kLossTangent);
           });
}

// --- Merging

LCLayer* DielectricMerger::MergeRange() {
    // The range is always collected again: since the last time, names may have changed and layers may have gone.
    if (!CollectRange() || !m_MaterialMgr || m_MaterialName.empty() || FindMaterial(m_MaterialName)) return nullptr;
    // The member is emptied so that it doesn't keep pointers to layers that are about to be
    // replaced.
    const std::vector<LCLayer*> layers = std::exchange(m_RangeLayers, {});
    const std::vector<LCSLayer*> range = lcu::AsStackupLayers(layers);
    // The sizes differ if some layer isn't a stackup layer. Mixing reads the old layers, so it
    // must come before they are replaced.
    if (range.size() != layers.size() || !MixRange(range)) return nullptr;

    const std::vector<LCLayer*> merged = m_Collection->ReplaceLayers(layers, {MakeMergedLayer(range)});
    if (merged.empty()) return nullptr;
    // The material is added only once the layers have been replaced, so a failed replacement
    // leaves no unused material behind. It is made from the stored values, not from the old
    // layers.
    MakeMaterial();
    return merged.front();
}

bool DielectricMerger::MixRange(const std::vector<LCSLayer*>& range) {
    const CellNames names(m_MaterialMgr, m_Owner);
    const std::optional<Value> permittivity = Samples(range, *m_MaterialMgr, kPermittivity).Mix(m_MixMode);
    // The loss tangent is mixed arithmetically whatever the mode, which applies to the
    // permittivity alone.
    const std::optional<Value> lossTangent = Samples(range, *m_MaterialMgr, kLossTangent).Mix(k_ArithmeticMix);
    if (!permittivity || !lossTangent) return false;
    m_Permittivity = *permittivity;
    m_LossTangent = *lossTangent;

    // The first layer needn't reach highest, so the top is searched for, while the last layer is
    // taken as the lowest. Layers from 30 to 20 and from 20 to 5 give a thickness of 25.
    double top = GetUpper_F(*range.front());
    for (const LCSLayer* layer : range) top = std::max(top, GetUpper_F(*layer));
    m_TotalThickness = top - GetLower_F(*range.back());
    return true;
}

LCSLayer DielectricMerger::MakeMergedLayer(const std::vector<LCSLayer*>& range) const {
    // The lowest layer lends the merged one its elevation, units and transparency. The color
    // depends on how many layers were merged.
    const LCSLayer& lowest = *range.back();
    const Value thickness(m_TotalThickness.GetValue(), lowest.GetStoredThickness().GetUnits());
    LCSLayer merged(m_MergedLayerName, layer::k_DielectricLayer, thickness, m_MaterialName);
    merged.SetLowerElevation(Value(GetLower_F(lowest), lowest.GetStoredLowerElevation().GetUnits()));
    merged.mTransparency = lowest.mTransparency;
    merged.mColor = int(geom::GetPaletteColor_G(SizeToInt_G(range.size()), /*dielectric=*/true));
    return merged;
}

void DielectricMerger::MakeMaterial() const {
    // AddMaterial returns null for an empty or taken name. MergeRange has ruled out both before it
    // gets here.
    tov::Material& material = *m_MaterialMgr->AddMaterial(m_MaterialName);
    material.SetSimpleProperty(kPermittivity, m_Permittivity);
    material.SetSimpleProperty(kPermeability, Value(1.0, Units::kNone));
    material.SetSimpleProperty(kConductivity, Value());
    material.SetSimpleProperty(kLossTangent, m_LossTangent);
}

std::vector<LCLayer*> DielectricMerger::MergeRanges(const NamePairs& ranges) {
    if (!m_Collection) return {};
    std::vector<AString> names;
    for (const auto& [from, to] : ranges) {
        // The counters start anew for each range. "D1" and "D3" give the layer "D1-D3" and the
        // material "D1-D3_mat", or "D1-D3_0" and "D1-D3_0_mat" if the layer name is taken.
        int layerCounter = 0, materialCounter = 0;
        m_FromLayerName = from;
        m_ToLayerName = to;
        m_MergedLayerName = MakeUniqueLayerName(from + L"-" + to, layerCounter);
        m_MaterialName = MakeUniqueName_F(m_MergedLayerName + L"_mat", materialCounter,
                                          [&](const AString& name) { return FindMaterial(name); });
        // A range that can't be merged is passed over and the later ones are still tried.
        if (MergeRange()) names.push_back(m_MergedLayerName);
    }
    return FindLayers(names);  // without those that a later range has merged again
}

std::vector<LCLayer*> DielectricMerger::FindLayers(const std::vector<AString>& names) const {
    std::vector<LCLayer*> layers;
    for (const AString& name : names)
        if (LCLayer* layer = m_Collection->GetStackLayers().FindByName(name)) layers.push_back(layer);
    return layers;
}
