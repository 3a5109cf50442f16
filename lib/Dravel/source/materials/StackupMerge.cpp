/*
 * Reduces the dielectrics of a whole stackup by merging neighbors between the faces of signal
 * layers. Run first merges dielectrics without thickness into thick ones, then cuts dielectrics
 * where signal faces lie inside them, merges the runs that remain and finally moves faces that
 * nearly meet. The geometric steps walk signals and dielectrics together from the top down and
 * rely on GetLayers returning them in that order. Since each replacement makes new layer objects,
 * the steps fetch the layers again and hand on names.
 */
#include <algorithm>
#include <deque>

#include "Dravel/DielectricMerger.h"
#include "LayerCollection/LCUtility.h"
#include "LayerCollection/LayerFaces.h"

namespace {
// Differences up to the tolerance don't count, so !IsAbove_F(a, b) means that a is below b or
// about the same.
bool IsAbove_F(double a, double b) { return a > b + k_ElevationTolerance; }
// Leaves out faces that are exactly equal, so that layers that already fit aren't touched.
bool NearlyEqualNotSame_F(double a, double b) { return a != b && IsSameElevation_F(a, b); }
}  // namespace

// A set of elevations. Two that are the same within the tolerance count as one. They are taken out from the top down.
class DielectricMerger::ElevationSet {
public:
    void Insert(double elevation) {
        // Finds the first elevation that isn't clearly above the new one. With 10 and 5 in the
        // set, 7 lands before the 5 and is inserted, while another 5 is found to be there already
        // and dropped. The value that came first is the one kept.
        const auto place = std::ranges::lower_bound(m_Elevations, elevation, IsAbove_F);
        if (place == m_Elevations.end() || IsAbove_F(elevation, *place)) m_Elevations.insert(place, elevation);
    }

    // Takes out the highest elevation as long as it is wanted.
    std::vector<double> TakeWhile(auto isWanted) {
        // Stops at the first elevation that isn't wanted, so the condition must hold for the
        // highest ones without a break.
        std::vector<double> taken;
        for (; !m_Elevations.empty() && isWanted(m_Elevations.front()); m_Elevations.pop_front())
            taken.push_back(m_Elevations.front());
        return taken;
    }

private:
    std::deque<double> m_Elevations;  // the highest first
};

// The layer pointer is good only until SplitDielectrics replaces that layer.
struct DielectricMerger::Split {
    LCSLayer* layer;
    std::vector<double> cuts;  // the elevations of the cuts, from the top down
};

std::vector<LCLayer*>& MergeDielectricLayers_F(LCCollection& collection, std::vector<LCLayer*>& result,
                                               tov::MaterialMgr* materialMgr, LayerCollectionOwner* owner,
                                               double thicknessLimit, DielectricMerger::MixMode mixMode, bool check) {
    // Overwrites what the caller's vector held and returns a reference to that same vector.
    return result = DielectricMerger(&collection, materialMgr, owner).Merge(thicknessLimit, mixMode, check);
}

std::vector<LCLayer*> DielectricMerger::Merge(double thicknessLimit, MixMode mixMode, bool check) {
    // Nothing is done for a collection whose multizone data has a master. The test of the
    // materials and of the layers' use is made only on request.
    if (!m_Collection || m_Collection->GetMultizoneData().GetMaster() || (check && !CheckAllDielectrics())) return {};
    m_MixMode = mixMode;
    return Run(thicknessLimit);
}

bool DielectricMerger::CheckAllDielectrics() const {
    // Tests all dielectrics, even those that would end up unmerged, so a single unsuitable one
    // stops the whole merge.
    return MayMix(lcu::GetLayers(*m_Collection, lcu::DielectricLayerFilter(), false));
}

std::vector<LCLayer*> DielectricMerger::Run(double thicknessLimit) {
    MergeZeroThicknessRuns();
    // Cutting comes before the runs are computed, so that a run can end at a signal face that used
    // to lie inside a dielectric. Names are kept because the next step may merge the pieces away.
    const std::vector<AString> pieces = SplitDielectrics(ComputeSplits());
    std::vector<LCLayer*> layers = MergeRanges(ComputeMergeRanges(thicknessLimit));
    SnapDielectricsToSignals();
    // Adds the pieces that no run has swallowed, as they are new layers as well.
    for (LCLayer* piece : FindLayers(pieces)) layers.push_back(piece);
    return layers;
}

std::vector<LCSLayer*> DielectricMerger::GetLayers(layer::LayerType type) const {
    std::vector<LCSLayer*> layers;
    m_Collection->AppendStackupLayers(layers, LayerTypeSet{type});
    return layers;
}

// Merges dielectrics without thickness into the thick dielectric above them. Those at the very top have none above
// them, so they are merged into the first thick one. The dielectrics without thickness right below it then stay.
void DielectricMerger::MergeZeroThicknessRuns() {
    const std::vector<LCSLayer*> layers = GetLayers(layer::k_DielectricLayer);
    const auto isThick = [](const LCSLayer* layer) { return !IsZeroThickness_F(*layer); };
    NamePairs ranges;
    // Both ends are included. A single layer makes no range, and neither does a run with gaps.
    const auto add = [&](auto first, auto last) {
        if (first != last && IsContiguous_F({first, std::next(last)}))
            ranges.emplace_back((*first)->GetName(), (*last)->GetName());
    };
    auto thick = std::ranges::find_if(layers, isThick);
    if (thick != layers.begin()) {
        // If no dielectric is thick, the whole list is one run. For thin Z1, thick T1, thin Z2,
        // thick T2 and thin Z3, this adds Z1 to T1, and the loop then starts at T2 and adds T2 to
        // Z3.
        add(layers.begin(), thick == layers.end() ? std::prev(thick) : thick);
        if (thick != layers.end()) thick = std::find_if(std::next(thick), layers.end(), isThick);
    }
    while (thick != layers.end()) {
        const auto next = std::find_if(std::next(thick), layers.end(), isThick);
        if (std::prev(next) != thick) add(thick, std::prev(next));
        thick = next;
    }
    // All ranges are collected before the first merge, because merging replaces layers that the
    // pointers above refer to.
    MergeRanges(ranges);
}

DielectricMerger::ElevationSet DielectricMerger::CollectSignalElevations() const {
    ElevationSet faces;
    for (const LCSLayer* signal : GetLayers(layer::k_SignalLayer)) {
        faces.Insert(GetUpper_F(*signal));
        faces.Insert(GetLower_F(*signal));
    }
    return faces;
}

// --- Cutting

std::vector<DielectricMerger::Split> DielectricMerger::ComputeSplits() const {
    ElevationSet faces = CollectSignalElevations();
    std::vector<Split> splits;
    for (LCSLayer* layer : GetLayers(layer::k_DielectricLayer)) {
        // Drops the faces at or above the top of this layer. They can be dropped for good because
        // the next dielectrics lie lower. For a layer from 10 to 0 and faces at 12, 10, 6 and 0,
        // this removes 12 and 10, the next line takes 6 as a cut, and 0 is left for the layers
        // below.
        faces.TakeWhile([&](double face) { return !IsAbove_F(GetUpper_F(*layer), face); });
        std::vector<double> cuts = faces.TakeWhile([&](double face) { return IsAbove_F(face, GetLower_F(*layer)); });
        if (!cuts.empty()) splits.push_back({layer, std::move(cuts)});
    }
    return splits;
}

std::vector<AString> DielectricMerger::SplitDielectrics(const std::vector<Split>& splits) {
    std::vector<AString> names;
    for (const Split& split : splits) {
        const LCSLayer& whole = *split.layer;
        std::vector<LCSLayer> pieces;
        int counter = 0;
        double upper = GetUpper_F(whole);
        const auto cutOff = [&](double lower) -> LCSLayer& {
            LCSLayer& piece = pieces.emplace_back(whole);
            // The whole layer is still in the collection, so its own name is taken and the pieces
            // of "D" become "D_0", "D_1" and so on. The shared counter keeps them apart, as they
            // aren't in the collection yet.
            piece.SetName(MakeUniqueLayerName(whole.GetName(), counter));
            // The piece reaches from the former upper edge to this cut, which becomes the upper
            // edge of the next piece. Cutting a layer from 10 to 0 at 6 gives thicknesses of 4 and
            // 6.
            SetThickness_F(piece, std::exchange(upper, lower) - lower);
            return piece;
        };
        for (const double cut : split.cuts) SetLower_F(cutOff(cut), cut);
        cutOff(GetLower_F(whole));  // the lowest piece keeps the elevation, which may be an expression
        for (const LCLayer* piece : m_Collection->ReplaceLayers({split.layer}, std::move(pieces)))
            names.push_back(piece->GetName());
    }
    return names;
}

// --- Runs

DielectricMerger::NamePairs DielectricMerger::ComputeMergeRanges(double thicknessLimit) const {
    const std::vector<LCSLayer*> layers = GetLayers(layer::k_DielectricLayer);
    // If some dielectric isn't among the stackup layers, no runs are formed at all.
    if (layers.empty() || layers.size() != m_Collection->CountLayersOfType(layer::k_DielectricLayer)) return {};
    const auto isTooThick = [&](const LCSLayer& layer) {
        // A limit below zero means that there is none. Otherwise a layer that just reaches the
        // limit is already too thick: with a limit of 5, one of 5 stays alone and one of 4
        // doesn't.
        return !IsAbove_F(0, thicknessLimit) && !IsAbove_F(thicknessLimit, GetThickness_F(layer));
    };

    ElevationSet faces = CollectSignalElevations();
    NamePairs ranges;
    size_t first = 0;  // the first layer of the open run
    const auto closeBefore = [&](size_t end) {
        // A run of a single layer has nothing to merge with.
        if (end > first + 1) ranges.emplace_back(layers[first]->GetName(), layers[end - 1]->GetName());
    };
    for (size_t i = 1; i < layers.size(); ++i) {
        const double top = GetUpper_F(*layers[i]);
        // Faces above this boundary are done with, since the boundaries only get lower. The next
        // line then looks for a face right at it.
        faces.TakeWhile([&](double face) { return IsAbove_F(face, top); });
        const bool meetsSignal = !faces.TakeWhile([&](double face) { return IsSameElevation_F(face, top); }).empty();
        const bool staysAlone = isTooThick(*layers[i]);
        // A run ends where a signal face touches the boundary, before a layer that is too thick,
        // and where two dielectrics don't meet.
        if (meetsSignal || staysAlone || !IsSameElevation_F(top, GetLower_F(*layers[i - 1]))) {
            closeBefore(i);
            // A layer that is too thick belongs to neither run. If only layer 2 of the layers 0 to
            // 4 is too thick, the runs are 0 to 1 and 3 to 4.
            first = staysAlone ? i + 1 : i;
        }
    }
    // The last run has no boundary after it that would close it in the loop.
    closeBefore(layers.size());
    return ranges;
}

// --- Faces that nearly meet

namespace {
// Moves the faces of the dielectric to those of the signal layer where they nearly meet. Returns whether the
// dielectric's top moved to the bottom of the signal layer.
bool SnapToSignal_F(LCSLayer& dielectric, const LCSLayer& signal) {
    // Read before anything is changed, so that all comparisons below refer to the old faces.
    const double top = GetUpper_F(dielectric), bottom = GetLower_F(dielectric);
    for (const double face : {GetUpper_F(signal), GetLower_F(signal)}) {
        // The bottom stays where it is and the thickness takes up the difference.
        if (NearlyEqualNotSame_F(face, top)) SetThickness_F(dielectric, face - bottom);
        if (NearlyEqualNotSame_F(face, bottom)) {
            // Moving the bottom alone would shift the top along with it. The thickness therefore
            // grows by as much as the bottom sinks, starting from the present thickness, which may
            // already include a moved top.
            SetThickness_F(dielectric, GetThickness_F(dielectric) + bottom - face);
            SetLower_F(dielectric, face);
        }
    }
    return NearlyEqualNotSame_F(GetLower_F(signal), top);
}
}  // namespace

void DielectricMerger::SnapDielectricsToSignals() {
    const std::vector<LCSLayer*> signals = GetLayers(layer::k_SignalLayer),
                                 dielectrics = GetLayers(layer::k_DielectricLayer);
    // All changes are made within one ChangeGeometry call. Thickness and elevation are set one
    // after the other, so the layers may not fit in between.
    m_Collection->ChangeGeometry([&] {
        auto signal = signals.begin(), dielectric = dielectrics.begin();
        while (signal != signals.end() && dielectric != dielectrics.end()) {
            // A signal that lies wholly above the dielectric can't meet a lower one either, so the
            // walk goes on to the next signal. The same holds if the dielectric's top has just
            // moved to the signal's bottom, and this dielectric is then compared with the next
            // signal, too.
            if (IsAbove_F(GetLower_F(**signal), GetUpper_F(**dielectric)) || SnapToSignal_F(**dielectric, **signal))
                ++signal;
            else
                ++dielectric;
        }
    });
}
