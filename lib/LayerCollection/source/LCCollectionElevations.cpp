/*
 * Keeps the elevations of a layer stack consistent and answers questions about them. Moves of
 * stack layers run inside Restack; ChangeGeometry then refreshes the via layers and the order
 * indices, and UpdateElevations lets each stacked layer rest on the one below.
 * SyncOrderIdxToStackOrder rebuilds what is derived from the layers, including the uniform view, a
 * grid that spaces the layer boundaries evenly and from which layers get their alternate geometry.
 * Extents are cached in m_Extent, which has to be emptied when layers change or the view is
 * switched.
 */
#include <algorithm>
#include <cmath>

#include "LayerCollection/LCUtility.h"
#include "LayerCollection/LayerFaces.h"
#include "plinth/Message.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCCollectionElevations"};

// Whether two elevations differ by more than rounding errors. If they don't, the present elevation isn't replaced, so
// it keeps its expression and its last bits.
bool Differ_F(double a, double b) { return std::abs(a - b) > 1e-14 * std::max(std::abs(a), std::abs(b)); }

// Touching layers share a face, so the result can hold an elevation twice, and it isn't sorted.
// BuildBoundaryElevations sorts it and merges such faces.
std::vector<double> GetBoundaries_F(const LCCollection& collection, LayerTypeSet types) {
    std::vector<double> boundaries;
    for (const LCContainer* container : {&collection.GetStackLayers(), &collection.GetComponentLayers()}) {
        for (const LCLayer* layer : container->Layers(types)) {
            const LCSLayer* stackupLayer = layer->AsStackupLayer();
            if (!stackupLayer) continue;
            boundaries.push_back(GetLower_F(*stackupLayer));
            boundaries.push_back(stackupLayer->GetStoredUpperElevation());
        }
    }
    return boundaries;
}
}  // namespace

// --- The stack

void LCCollection::SyncOrderIdxToStackOrder() {
    // NoteLayer only adds to the type mask and the parametric flag, so old results have to go
    // before the loop. Otherwise a type or an expression that has left the stack would still be
    // reported. The uniform view comes last, because it is built from the numbered layers.
    ForgetDerived();
    m_StackLayers.NumberLayers();
    m_ComponentLayers.NumberLayers();
    for (const LCLayer* layer : Layers()) NoteLayer(*layer);
    if (m_UseUniformElevations) UpdateUniformElevations();
    if (m_Multizone)  // component layers, which only the master has, count in the uniform view of each zone
        m_Multizone->ForEachZoneCollection([](LCCollection& zone) {
            if (zone.m_UseUniformElevations) zone.UpdateUniformElevations();
        });
}

// Neither the type mask nor the parametric flag can be cleared here. The cached extent is emptied
// because the layer may reach beyond it.
void LCCollection::NoteLayer(const LCLayer& layer) {
    const LCSLayer* stackupLayer = layer.AsStackupLayer();
    m_LayerTypeMask = m_LayerTypeMask | LayerTypeSet{layer.GetType()};
    m_HasParametricGeometry |= stackupLayer && !stackupLayer->HasPlainGeometry();
    m_Extent = {};
}

bool LCCollection::AreElevationPeers(const LCLayer& a, const LCLayer& b) const {
    return a.AsStackupLayer() && b.AsStackupLayer() && GetStackedTypes().Contains(a.GetType()) &&
           GetStackedTypes().Contains(b.GetType());
}

// ReverseLayers runs from the bottom up, so the first stackup layer met is the lowest in stack
// order, whatever its elevation. The result is null if there is none.
LCSLayer* LCCollection::FindBottomLayer(LayerTypeSet types) const {
    for (LCLayer* layer : ReverseLayers(types))
        if (LCSLayer* stackupLayer = layer->AsStackupLayer()) return stackupLayer;
    return nullptr;
}

// Without any stackup layer the result is 0, the same as for a stack that starts at 0.
// MoveBottomToZero then asks for a shift of 0, which ShiftElevations ignores.
double LCCollection::GetBottomElevation() const {
    const LCSLayer* bottom = FindBottomLayer();
    return bottom ? GetLower_F(*bottom) : 0;
}

// Order indices count from the top down, so a descending sort puts the bottom layer first. The
// list is separate from the container, so callers can change layers while they walk it.
std::vector<LCSLayer*> LCCollection::GetStackFromBottom() const {
    std::vector<LCSLayer*> layers;
    AppendStackupLayers(layers, k_StackupLayerTypes);
    std::ranges::stable_sort(layers, std::greater(), &LCSLayer::GetOrderIndex);
    return layers;
}

// With thicknesses 2 and 1 from the bottom and the lowest layer at 0, the second layer is set to 2
// and `next` ends at 3. Layers whose type isn't stacked stay where they are and don't affect
// `next`.
void LCCollection::UpdateElevations(bool propagate) {
    const LayerTypeSet stacked = GetStackedTypes();
    // k_NoElevation means that no base is prescribed. The lowest stacked layer then keeps its own
    // elevation, and the others follow from it.
    double next = GetBaseElevation(false);
    ChangeGeometry([&] {
        for (LCSLayer* layer : GetStackFromBottom()) {
            if (!stacked.Contains(layer->GetType())) continue;
            const Value& lower = layer->GetStoredLowerElevation();
            if (next != k_NoElevation && Differ_F(lower.GetValue(), next))
                layer->SetLowerElevation(Value(next, lower.GetUnits()));
            // A variable may make a thickness negative: such a layer takes no room.
            next = std::max(GetLower_F(*layer), layer->GetStoredUpperElevation());
        }
    });
    m_StackOrphans.rebuildIdIndex();
    // The zones are called with propagate off, so that zone 0 doesn't hand the update on again,
    // and the collection being updated is left out.
    if (m_Mode == k_Multizone || (propagate && GetZoneIndex() == 0))
        GetMultizoneData().ForEachZoneCollection([&](LCCollection& zone) {
            if (&zone != this) zone.UpdateElevations(false);
        });
}

// Takes the layers from the top down, gives them that order and recomputes the elevations. Listed
// layers that aren't of a stacked type are ignored. If all the others have plain geometry, the
// order isn't touched.
void LCCollection::RestackAsListed(const std::vector<LCLayer*>& fromTop) {
    const LayerTypeSet stacked = GetStackedTypes();
    std::vector<LCSLayer*> layers;
    std::vector<int> places;
    for (LCLayer* layer : fromTop) {
        if (!layer->AsStackupLayer() || !stacked.Contains(layer->GetType())) continue;
        layers.push_back(layer->AsStackupLayer());
        places.push_back(layer->GetOrderIndex());
    }
    if (std::ranges::all_of(layers, &LCSLayer::HasPlainGeometry)) {
        // Other layers may still hold expressions, and via layers have to follow them.
        if (m_HasParametricGeometry) ChangeGeometry([] {});
        return;
    }

    // Finds a layer that lies clearly below the one listed after it. Only plain numbers are
    // compared, so an expression can't count against the listed order.
    const auto rises = [](const LCSLayer* upper, const LCSLayer* lower) {
        const Value &a = upper->GetStoredLowerElevation(), &b = lower->GetStoredLowerElevation();
        return a.IsPlainNumber() && b.IsPlainNumber() && a.GetValue() < b.GetValue() - k_ElevationTolerance;
    };
    if (std::ranges::adjacent_find(layers, rises) == layers.end()) {  // otherwise the list is not in stack order
        // The listed layers trade places only among themselves. If they hold the indices 7, 3 and
        // 5, sorting gives 3, 5 and 7, and the first in the list gets 3. Layers that aren't listed
        // keep their indices.
        std::ranges::sort(places);
        m_StackLayers.Restack([&] {
            for (size_t i = 0; i < layers.size(); ++i) layers[i]->SetOrderIndex(places[i]);
        });
    }
    UpdateElevations(true);
    RefreshZoneCollections();
}

void LCCollection::UpdateElevationAbove(const AString& name, double delta) {
    const LCSLayer* base = AsStackupLayer_G(FindByName(name));
    const LayerTypeSet stacked = GetStackedTypes();
    // The order of the tests matters: the type of `base` is read only after Contains has accepted
    // it.
    if (delta == 0 || !m_StackLayers.Contains(base) || !stacked.Contains(base->GetType())) return;
    // The iterator starts at the named layer and is stepped once, so that layer itself doesn't
    // move.
    LCLayerReverseIterator above = ++ReverseLayersAt(base->GetId(), stacked);
    ChangeGeometry([&] {
        // A layer sinks at most to the lower elevation of the base. With the base at 2 and a layer
        // at 5, a delta of -4 is cut to 2 - 5 = -3, and the layer ends at 2.
        for (; !above.IsAtEnd(); ++above)
            if (LCSLayer* layer = above.GetLayer()->AsStackupLayer())
                layer->ShiftLowerElevation(std::max(delta, GetLower_F(*base) - GetLower_F(*layer)));
    });
}

// The order of the steps counts: via layers are checked once the layers have settled, and indices
// and derived data are rebuilt last, so that they reflect both changes.
void LCCollection::ChangeGeometry(const std::function<void()>& change) {
    m_StackLayers.Restack(change);
    RefreshViaReferences();
    SyncOrderIdxToStackOrder();
}

void LCCollection::ShiftElevations(double delta) {
    // Only zero and amounts too small for a normal double are dropped here.
    if (std::abs(delta) < std::numeric_limits<double>::min()) return;
    // True means that the shift has been made by way of the master. Making it here as well would
    // move the layers twice.
    if (GetMultizoneData().ShiftThroughMaster(delta)) return;
    m_StackLayers.Restack([&] {
        for (LCSLayer* layer : GetStackFromBottom()) layer->ShiftLowerElevation(delta);
    });
    RefreshViaReferences();
    // A common shift leaves the distances between layers as they were, so without a master only
    // indices and derived data need renewal. With a master the elevations are computed again,
    // which includes that renewal through ChangeGeometry.
    if (GetMaster())
        UpdateElevations(true);
    else
        SyncOrderIdxToStackOrder();
}

void LCCollection::MoveBottomToZero() {
    // Shifting a master also lines it up with its zone 0. So the distance is measured from where its bottom lies when
    // the two are lined up, not from where it lies now.
    const double base = m_Mode == k_Multizone ? GetBaseElevation(true) : k_NoElevation;
    // With a base of 3 the master is asked to shift by -3. If there is no base or that route
    // declines, the distance is measured from the lowest stackup layer of this collection.
    if (base == k_NoElevation || !GetMultizoneData().ShiftThroughMaster(-base)) ShiftElevations(-GetBottomElevation());
}

// The component layer is looked up by id in the root collection and moved by the difference, for
// example by 3 from 1 to 4. Its place among the components may change with that, so they are
// numbered again. False means that no layer was modified.
bool LCCollection::AlignComponentLayer(const LCSLayer& layer) {
    LCContainer& components = GetRoot().m_ComponentLayers;
    const bool isFound = components.ModifyStackupLayer(components.FindById(layer.GetId()), [&](LCSLayer& component) {
        component.ShiftLowerElevation(GetLower_F(layer) - GetLower_F(component));
    });
    if (isFound) components.NumberLayers();
    return isFound;
}

void LCCollection::SetStackupUnits(int unit) {
    const bool propagate = true;
    auto setUnits = [&](LCCollection& collection) {
        collection.SetStackupUnits(unit);
        return true;
    };
    if (GetMultizoneData().RunOnMaster(setUnits, &propagate)) return;
    // Only plain numbers get the new unit. An expression is returned as it is.
    auto inUnit = [&](Value value) {
        if (value.IsPlainNumber()) value.SetExplicitUnits(unit);
        return value;
    };
    for (LCSLayer* layer : GetStackFromBottom()) {  // the amounts stay, and so does the order
        layer->SetThickness(inUnit(layer->GetStoredThickness()));
        layer->SetLowerElevation(inUnit(layer->GetStoredLowerElevation()));
    }
    if (m_UseUniformElevations) UpdateUniformElevations();
}

void LCCollection::RefreshViaReferences() {
    std::vector<LCSLayer*> viaLayers;
    AppendStackupLayers(viaLayers, lcu::ViaLayerFilter());
    // Without via layers there is nothing to check, and the stack is spared a Restack.
    if (viaLayers.empty()) return;
    m_StackLayers.Restack([&] {
        for (LCSLayer* layer : viaLayers) layer->CheckViaLayerReferences(this);
    });
}

bool LCCollection::OnValueChanged() {
    const auto isPlain = [](const LCLayer* layer) {
        return !layer->AsStackupLayer() || layer->AsStackupLayer()->HasPlainGeometry();
    };
    // Expressions in the stack, or a master, call for new elevations throughout. Expressions found
    // only in component layers need no more than a synchronization. The result tells whether
    // anything was recomputed.
    if (m_HasParametricGeometry || GetMaster())
        UpdateElevations(true);
    else if (!std::ranges::all_of(m_ComponentLayers.Layers(), isPlain))
        SyncOrderIdxToStackOrder();  // the stack itself stays as it is
    else
        return false;
    return true;
}

// --- Questions

bool LCCollection::GetElevationExtent(double& low, double& high, LayerTypeSet types) const {
    LCSLayer *lowLayer, *highLayer;
    if (m_Mode != k_Multizone) return GetCollectionExtent(types, lowLayer, low, highLayer, high);
    // The limits start inverted, so the first zone that has an extent replaces both. If none has,
    // low stays above high, the result is false and neither value is usable.
    low = std::numeric_limits<double>::max();
    high = -low;
    for (const LCCollection* zone : lcu::GetZoneCollections(this)) {
        double lowOfZone, highOfZone;
        if (!zone->GetCollectionExtent(types, lowLayer, lowOfZone, highLayer, highOfZone)) continue;
        low = std::min(low, lowOfZone);
        high = std::max(high, highOfZone);
    }
    return low <= high;
}

bool LCCollection::GetCollectionExtent(LayerTypeSet types, LCSLayer*& lowLayer, double& low, LCSLayer*& highLayer,
                                       double& high) const {
    // A null lowLayer marks an empty cache. A search that finds no stackup layer leaves it null,
    // so the next call searches again.
    if (!m_Extent.lowLayer || m_Extent.types != types) {
        m_Extent = {types};
        for (LCLayer* layer : Layers(types)) {
            LCSLayer* stackupLayer = layer->AsStackupLayer();
            if (!stackupLayer) continue;
            double lower = stackupLayer->GetLowerElevation().GetValue(), upper = stackupLayer->GetUpperElevation();
            // Assert hands its condition back, so a layer with a negative thickness is reported
            // and then measured with its faces swapped: 3 to 2 counts as 2 to 3.
            if (!Assert(lower <= upper, "!\"What's up with the layer elevations?\"")) std::swap(lower, upper);
            const bool isFirst = !m_Extent.lowLayer;
            if (isFirst || upper > m_Extent.high) {
                m_Extent.high = upper;
                m_Extent.highLayer = stackupLayer;
            }
            // On a tie the earlier layer keeps the high end, but the later one takes the low end.
            // Since the walk runs from the top down, the outermost layer wins on both sides, even
            // if it is flat.
            if (isFirst || lower <= m_Extent.low) {
                m_Extent.low = lower;
                m_Extent.lowLayer = stackupLayer;
            }
        }
    }
    if (!m_Extent.lowLayer) return false;
    lowLayer = m_Extent.lowLayer;
    low = m_Extent.low;
    highLayer = m_Extent.highLayer;
    high = m_Extent.high;
    return true;
}

std::vector<double> LCCollection::GetLayerBoundaries() const { return GetBoundaries_F(*this, k_StackupLayerTypes); }

bool LCCollection::HasParametricStackupLayers() const {
    return std::ranges::any_of(GetStackFromBottom(), &LCSLayer::HasUnresolvedParameters);
}

bool LCCollection::HasEtchedConductors() const {
    return std::ranges::any_of(GetStackFromBottom(), [](const LCSLayer* layer) {
        return layer->mUseEtch && k_ConductorLayerTypes.Contains(layer->GetType());
    });
}

// Walks from the top down and stops at the first problem. `message` may be null; otherwise it
// receives the number of the problem and the names of the layers concerned.
bool LCCollection::Validate(LayerTypeSet types, MorvaneMessage* message) const {
    // The enumerators go into the message as numbers, here 14112 to 14115, so their order matters.
    enum Problem { k_OutOfOrder = 14112, k_ParametricElevation, k_Gap, k_WrongClass };
    auto fail = [&](Problem problem, std::initializer_list<const LCLayer*> layers) {
        if (!message) return false;
        *message = {1, 11, problem, problem};
        for (const LCLayer* layer : layers) message->args.emplace_back(layer->GetName());
        return false;
    };
    const LayerTypeSet stacked = GetStackedTypes();
    const LCLayer* previous = nullptr;
    const LCSLayer* upper = nullptr;  // the previous layer of the stack, which the next one must touch
    for (const LCLayer* layer : types == k_AllLayerTypes ? Layers() : Layers(types)) {
        const bool isInOrder = !previous || previous->CompareStackOrder(*layer) != k_LiesBelow;
        if (!Assert(isInOrder, "prevlyr == nullptr || prevlyr->CompareStackOrder(*layer) > -1"))
            return fail(k_OutOfOrder, {previous, layer});
        previous = layer;

        const LCSLayer* stackupLayer = layer->AsStackupLayer();
        // Type and class must agree both ways: a stackup type needs a stackup layer, and a stackup
        // layer needs a stackup type.
        if (IsStackupLayerType(layer->GetType()) != (stackupLayer != nullptr)) return fail(k_WrongClass, {layer});
        if (!stackupLayer) continue;
        // The result of this Assert isn't used, so a via layer in another mode is reported without
        // failing the validation.
        Assert(m_Mode == k_Overlap || !stackupLayer->IsViaLayer(),
               "!\"Via layers are only supported in overlapping stackups\"");
        // Layers of other types don't become `upper`, so the stacked layers on either side of them
        // are compared directly.
        if (!stacked.Contains(layer->GetType())) continue;
        if (!stackupLayer->GetStoredLowerElevation().IsPlainNumber()) return fail(k_ParametricElevation, {layer});
        if (upper) {
            const double lowerOfUpper = upper->GetLowerElevation().GetValue();
            const double gap = lowerOfUpper - stackupLayer->GetUpperElevation();
            // The sign is ignored, so an overlap fails just as a gap does. The factor 1000 in the
            // output turns metres into millimetres.
            if (std::abs(gap) > k_ElevationTolerance) {
                HvxDebug(0,
                         L"LCCollection::Validate, layers %s (%.3fmm, %.3fmm) and %s (%.3fmm, %.3fmm) are not "
                         L"continuous\n",
                         upper->GetName(), 1000 * lowerOfUpper, 1000 * upper->GetUpperElevation(),
                         stackupLayer->GetName(), 1000 * stackupLayer->GetLowerElevation().GetValue(),
                         1000 * stackupLayer->GetUpperElevation());
                return fail(k_Gap, {upper, layer});
            }
        }
        upper = stackupLayer;
    }
    return true;
}

// --- The uniform view

bool LCCollection::BuildBoundaryElevations() {
    std::vector<double> boundaries = GetBoundaries_F(*this, GetStackedTypes());
    if (m_Mode == k_Overlap && FindBottomLayer()) {  // of the metal, only the outermost faces are boundaries
        boundaries.push_back(GetLower_F(*GetLowestStackupLayers().front()));
        boundaries.push_back(GetHighestStackupLayers().front()->GetStoredUpperElevation());
        boundaries.push_back(std::ranges::max(GetLayerBoundaries()));  // no component layer may end above the grid
    }
    // Damaged records may hold infinite elevations.
    std::erase_if(boundaries, [](double boundary) { return !std::isfinite(boundary); });
    if (boundaries.empty()) return false;

    // Each boundary is compared only with the last one kept, so they have to be sorted first.
    std::ranges::sort(boundaries);
    m_BoundaryElevations.clear();
    for (double boundary : boundaries)
        if (m_BoundaryElevations.empty() || boundary - m_BoundaryElevations.back() > k_ElevationTolerance)
            m_BoundaryElevations.push_back(boundary);
    // Boundaries 0, 1 and 4 have a height of 4 and two intervals, which gives a pitch of 2. A
    // single boundary has no height; the pitch is then 0 without a division by 0, and the result
    // is false.
    const double height = m_BoundaryElevations.back() - m_BoundaryElevations.front();
    m_UniformPitch = height > 0 ? height / double(m_BoundaryElevations.size() - 1) : 0;
    return m_UniformPitch > 0;
}

// The grid has to be ready before the layers are snapped, because their alternate geometry is
// measured against it. Without a usable grid no layer is changed.
bool LCCollection::UpdateUniformElevations() {
    m_Extent = {};
    if (!BuildBoundaryElevations()) return false;
    for (const LCContainer* container : {&m_StackLayers, &m_ComponentLayers})
        for (LCLayer* layer : container->Layers()) SnapLayerToUniformGrid(layer->AsStackupLayer());
    return true;
}

void LCCollection::SnapLayerToUniformGrid(LCSLayer* layer) const {
    if (layer && !m_BoundaryElevations.empty() && m_UniformPitch > 0) layer->UpdateAlternateGeometry(*this);
}

// With allowOff false, a request to switch the view off is ignored.
void LCCollection::SetUseUniformElevations(bool on, bool allowOff) {
    if (!on && !allowOff) return;
    m_UseUniformElevations = on;
    m_Extent = {};
    if (on) UpdateUniformElevations();
}

// Finds the interval of an elevation and how far into it the elevation lies. On boundaries 0, 1
// and 4, an elevation of 2.5 gives index 1 and fraction (2.5 - 1) / (4 - 1) = 0.5, and an
// elevation of 1 gives index 1 and fraction 0.
bool LCCollection::LocateOnGrid(const Value& elevation, int& index, double& fraction) const {
    if (m_BoundaryElevations.empty() || !(m_UniformPitch > 0)) return false;
    const double height = elevation.GetValue();
    // The tolerance lets a height just above the top boundary still find it; farther up the result
    // is false. A height below the grid finds the first boundary and gets index 0 and fraction 0.
    const auto found = std::ranges::lower_bound(m_BoundaryElevations, height - k_ElevationTolerance);
    if (found == m_BoundaryElevations.end()) return false;
    index = int(found - m_BoundaryElevations.begin());
    fraction = 0;
    if (index == 0 || *found == height) return true;
    --index;
    const double below = *std::prev(found);
    fraction = (height - below) / (*found - below);
    return true;
}

// Maps an elevation to the same relative place on the even grid. With boundaries 0, 1 and 4 and a
// pitch of 2, 2.5 becomes (1 + 0.5) * 2 = 3. With a base of 10, 12.5 is first reduced to 2.5 and
// ends at 13. On failure `uniform` isn't changed.
bool LCCollection::SnapToGrid(const Value& elevation, Value& uniform, double base, bool clamp) const {
    double height = elevation.GetValue();
    if (base > 0) {
        height -= base;
        if (clamp && !m_BoundaryElevations.empty())
            height = std::clamp(height, m_BoundaryElevations.front(), m_BoundaryElevations.back());
    }
    int index;
    double fraction;
    if (!LocateOnGrid(Value(height, elevation.GetUnits()), index, fraction)) return false;
    uniform = (index + fraction) * m_UniformPitch + m_BoundaryElevations.front() + base;
    return true;
}

Value LCCollection::ToUniformElevation(const Value& elevation) const {
    Value uniform;
    SnapToGrid(elevation, uniform, 0, false);
    return uniform;
}

bool LCCollection::HasCrowdedGridInterval() const {
    const size_t signals = CountLayers(lcu::SignalLayerFilter());
    if (m_Mode != k_Overlap || signals == 0) return false;
    // A copy is switched to the uniform view and asked instead, so this collection keeps its own
    // view. The copy has the flag set, so the recursion ends after one step.
    if (!m_UseUniformElevations) {
        LCCollection uniform(*this);
        uniform.SetUseUniformElevations(true, false);
        return uniform.HasCrowdedGridInterval();
    }
    std::vector<size_t> counts(m_BoundaryElevations.size());
    for (const LCSLayer* signal : lcu::AsStackupLayers(lcu::GetLayers(*this, lcu::SignalLayerFilter(), false))) {
        int lower, upper;
        double fractionOfLower, fractionOfUpper;
        if (!LocateOnGrid(signal->GetStoredLowerElevation(), lower, fractionOfLower) ||
            !LocateOnGrid(Value(signal->GetStoredUpperElevation(), Units::kNone), upper, fractionOfUpper))
            continue;
        // A layer that ends exactly on the next boundary is still inside. On 0, 1 and 4, a layer
        // from 1 to 4 counts for interval 1, but one from 0 to 2.5 reaches into two intervals and
        // isn't counted.
        const bool isInside = upper == lower || (upper == lower + 1 && fractionOfUpper == 0);
        // The half is rounded down: of 5 signal layers, the third in one interval exceeds 2. A
        // single signal layer is enough by itself, because 1 / 2 is 0.
        if (isInside && ++counts[size_t(lower)] > signals / 2) return true;
    }
    return false;
}
