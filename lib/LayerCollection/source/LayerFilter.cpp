/*
 * Builds and applies predicates over layers. Each property filter tests one trait, and several
 * factory functions return null when their arguments ask for no restriction. LayerFilter::Add
 * skips such nulls, so optional conditions can be listed without checks at the call site. A layer
 * passes when all the stored filters accept it. Beside the list, LayerFilter keeps m_Types, the
 * intersection of the accepted sets of the type filters added to it. The functions in lcu combine
 * these parts into ready-made filters.
 */
#include "LayerCollection/LayerFilter.h"

#include <algorithm>

#include "LayerCollection/LCUtility.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LayerFilter"};

// The type is deduced from the argument, so each Clone has to pass its own *this. Through a
// reference to a base class only the base part would be copied.
template <class Filter>
LayerPropFilterPtr Copy_F(const Filter& filter) {
    return std::make_shared<const Filter>(filter);
}
}  // namespace

// The set filter template is shared by several properties. This specialization alone decides which
// property of the layer is compared.
template <>
int LayerTypeEnumSetFilter::GetValue(const LCLayer& layer) {
    return layer.GetType();
}
template <>
int TopBottomAssociationEnumSetFilter::GetValue(const LCLayer& layer) {
    return layer.mTopBottom;
}

template <int N>
LayerPropFilterPtr EnumSetFilter<N>::Clone() const {
    return Copy_F(*this);
}

template <int N>
SmallSet<N> EnumSetFilter<N>::GetAcceptedValues() const {
    // Turns mode and values into one plain set. With four possible values and m_Values {2},
    // including accepts {2} and excluding accepts {0, 1, 3}.
    switch (m_Mode) {
        case k_EnumSetIgnore: return SmallSet<N>::All();
        case k_EnumSetInclude: return m_Values;
        case k_EnumSetExclude: return ~m_Values;
    }
    Assert(false, "!\"This should never happen!\"");
    return {};
}

template <int N>
bool EnumSetFilter<N>::AcceptsAll() const {
    // Compares the resulting set and not the mode, so including every value counts as accepting
    // all, too.
    return GetAcceptedValues() == SmallSet<N>::All();
}

template <int N>
bool EnumSetFilter<N>::AcceptsValue(int value) const {
    return m_Mode == k_EnumSetIgnore || GetAcceptedValues().Contains(value);
}

template <int N>
bool EnumSetFilter<N>::AcceptsAnyOf(SmallSet<N> values) const {
    // Under k_EnumSetIgnore this is true even if values is empty. In the other modes an empty set
    // meets nothing and gives false.
    return m_Mode == k_EnumSetIgnore || GetAcceptedValues().Intersects(values);
}

// The member templates are defined in this source file, so other sources can link only to the
// sizes instantiated here. A new size needs a line of its own.
template class EnumSetFilter<layer::k_LayerTypesCount>;
template class EnumSetFilter<k_TopBottomCount>;

LayerPropFilterPtr IsLayerInZoneFilter::Clone() const { return Copy_F(*this); }
LayerPropFilterPtr IsLayerInZonesFilter::Clone() const { return Copy_F(*this); }
LayerPropFilterPtr HasLayerFilter::Clone() const { return Copy_F(*this); }
LayerPropFilterPtr UnaryBoolLayerFilter::Clone() const { return Copy_F(*this); }

bool IsLayerInZoneFilter::Accept(const LCLayer& layer) const { return layer.IsInZone(m_Zone); }

bool IsLayerInZonesFilter::Accept(const LCLayer& layer) const {
    if (k_ZoneIndependentLayerTypes.Contains(layer.GetType())) return true;
    const auto common = std::ranges::count_if(layer.GetZones(), [&](ZoneIndex zone) { return m_Zones.contains(zone); });
    // m_Required is 1 for "any of the zones" and the number of zones for "all of them". With
    // m_Zones {1, 2} and a layer in {2, 3}, one zone is common: enough for "any", too few for
    // "all".
    return size_t(common) >= m_Required;
}

bool UnaryBoolLayerFilter::Accept(const LCLayer& layer) const {
    switch (m_Mode) {
        case k_BoolIgnore: return true;
        case k_BoolTrue: return m_Predicate(&layer);
        case k_BoolFalse: return !m_Predicate(&layer);
    }
    return false;
}

LayerPropFilterPtr MakeLayerTypeFilter(LayerTypeSet types) {
    // An empty set means no restriction here, not that no layer is accepted.
    if (types.IsEmpty()) return nullptr;
    return std::make_shared<LayerTypeEnumSetFilter>(k_EnumSetInclude, types);
}

LayerPropFilterPtr MakeTopBottomFilter(int side) {
    return std::make_shared<TopBottomAssociationEnumSetFilter>(k_EnumSetInclude, TopBottomSet{side});
}

LayerPropFilterPtr MakeZoneFilter(ZoneIndex zone) {
    if (zone == k_NoZone) return nullptr;
    return std::make_shared<IsLayerInZoneFilter>(zone);
}

LayerPropFilterPtr MakeZonesFilter(const ZoneSet& zones, bool all) {
    if (zones.empty() || *zones.begin() == k_NoZone) return nullptr;  // k_NoZone sorts last, so it is alone here
    return std::make_shared<IsLayerInZonesFilter>(zones, all ? zones.size() : 1);
}

LayerPropFilterPtr MakeHasLayerFilter(const std::set<const LCLayer*>& layers) {
    if (layers.empty()) return nullptr;
    return std::make_shared<HasLayerFilter>(std::unordered_set<const LCLayer*>(layers.begin(), layers.end()));
}

LayerPropFilterPtr MakeUnaryBoolFilter(LayerPredicate predicate, UnaryBoolMode mode) {
    if (mode == k_BoolIgnore) return nullptr;
    return std::make_shared<UnaryBoolLayerFilter>(predicate, mode);
}

std::vector<LayerPropFilterPtr> MakeStandardFilters(const LayerTypeEnumSetFilter& types, UnaryBoolMode visibleMode,
                                                    UnaryBoolMode alwaysFalseMode, UnaryBoolMode lockedMode) {
    // The result has four entries in a fixed order, with null for each condition that restricts
    // nothing.
    return {types.AcceptsAll() ? nullptr : types.Clone(),
            MakeUnaryBoolFilter([](const LCLayer* layer) { return layer->mVisFlag != LCLayer::k_Hidden; }, visibleMode),
            MakeUnaryBoolFilter([](const LCLayer*) { return false; }, alwaysFalseMode),
            MakeUnaryBoolFilter([](const LCLayer* layer) { return layer->mLocked; }, lockedMode)};
}

void LayerFilter::Add(LayerPropFilterPtr filter) {
    if (!filter) return;
    // Type filters narrow m_Types as well: {signal, dielectric} followed by {dielectric, user}
    // leaves {dielectric}. The filter is still stored, so Accepts does not depend on m_Types.
    if (const auto* types = dynamic_cast<const LayerTypeEnumSetFilter*>(filter.get()))
        m_Types = m_Types & types->GetAcceptedValues();
    m_Filters.push_back(std::move(filter));
}

bool LayerFilter::Accepts(const LCLayer& layer) const {
    return std::ranges::all_of(m_Filters, [&](const LayerPropFilterPtr& filter) { return filter->Accept(layer); });
}

namespace lcu {

const LayerFilter& DielectricLayerFilter() {
    // Built on the first call and kept until the program ends, so callers may hold on to the
    // reference.
    static const LayerFilter filter(LayerTypeSet{layer::k_DielectricLayer});
    return filter;
}

const LayerFilter& SignalLayerFilter() {
    static const LayerFilter filter(LayerTypeSet{layer::k_SignalLayer});
    return filter;
}

const LayerFilter& SignalNonViaLayerFilter() {
    static const LayerFilter filter(
        {MakeUnaryBoolFilter(IsViaLayer_G, k_BoolFalse), MakeLayerTypeFilter({layer::k_SignalLayer})});
    return filter;
}

const LayerFilter& ViaLayerFilter() {
    static const LayerFilter filter({MakeUnaryBoolFilter(IsViaLayer_G, k_BoolTrue)});
    return filter;
}

const LayerFilter& StackupLayerFilter() {
    static const LayerFilter filter({MakeUnaryBoolFilter(IsStackupLayer_G, k_BoolTrue)});
    return filter;
}

LayerFilter VisibleLayerFilter(LayerTypeSet types) {
    return LayerFilter({MakeUnaryBoolFilter(IsLayerVisible_G, k_BoolTrue), MakeLayerTypeFilter(types)});
}

}  // namespace lcu
