#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "LayerCollection/LayerTypes.h"

class LCLayer;

// A question about one layer. Filters never change once made and are shared freely.
class ILayerPropFilter {
public:
    virtual std::shared_ptr<const ILayerPropFilter> Clone() const = 0;
    virtual bool AcceptsAll() const { return true; }
    virtual bool Accept(const LCLayer& layer) const = 0;
    virtual ~ILayerPropFilter() = default;
};
using LayerPropFilterPtr = std::shared_ptr<const ILayerPropFilter>;

enum EnumSetMode : int { k_EnumSetIgnore, k_EnumSetInclude, k_EnumSetExclude };

// Accepts layers whose type or side is in a set. In the mode k_EnumSetExclude it accepts all other layers instead. A
// number that the set could never hold throws std::out_of_range, except in the mode k_EnumSetIgnore.
template <int N>
class EnumSetFilter : public ILayerPropFilter {
public:
    EnumSetFilter(EnumSetMode mode, SmallSet<N> values) : m_Mode(mode), m_Values(values) {}
    LayerPropFilterPtr Clone() const override;
    bool AcceptsAll() const override;
    bool Accept(const LCLayer& layer) const override { return AcceptsValue(GetValue(layer)); }
    bool AcceptsValue(int value) const;
    bool AcceptsType(layer::LayerType type) const requires(N == layer::k_LayerTypesCount) { return AcceptsValue(type); }
    bool AcceptsAnyOf(SmallSet<N> values) const;
    SmallSet<N> GetAcceptedValues() const;

private:
    static int GetValue(const LCLayer& layer);
    EnumSetMode m_Mode;
    SmallSet<N> m_Values;
};
using LayerTypeEnumSetFilter = EnumSetFilter<layer::k_LayerTypesCount>;
using TopBottomAssociationEnumSetFilter = EnumSetFilter<k_TopBottomCount>;
template <>
int LayerTypeEnumSetFilter::GetValue(const LCLayer& layer);
template <>
int TopBottomAssociationEnumSetFilter::GetValue(const LCLayer& layer);

class IsLayerInZoneFilter : public ILayerPropFilter {  // asks LCLayer::IsInZone
public:
    explicit IsLayerInZoneFilter(ZoneIndex zone) : m_Zone(zone) {}
    LayerPropFilterPtr Clone() const override;
    bool AcceptsAll() const override { return false; }
    bool Accept(const LCLayer& layer) const override;

private:
    ZoneIndex m_Zone;
};

// Layers of zone-independent types pass. Others pass when their own zone set has at least `required` of the zones. So a
// layer without such a set, like those of a zone's collection, never passes.
class IsLayerInZonesFilter : public ILayerPropFilter {
public:
    IsLayerInZonesFilter(ZoneSet zones, size_t required) : m_Zones(std::move(zones)), m_Required(required) {}
    LayerPropFilterPtr Clone() const override;
    bool Accept(const LCLayer& layer) const override;

private:
    ZoneSet m_Zones;
    size_t m_Required;
};

class HasLayerFilter : public ILayerPropFilter {  // compares addresses only
public:
    explicit HasLayerFilter(std::unordered_set<const LCLayer*> layers) : m_Layers(std::move(layers)) {}
    LayerPropFilterPtr Clone() const override;
    bool AcceptsAll() const override { return m_Layers.empty(); }
    bool Accept(const LCLayer& layer) const override { return m_Layers.contains(&layer); }

private:
    std::unordered_set<const LCLayer*> m_Layers;
};

using LayerPredicate = bool (*)(const LCLayer*);
enum UnaryBoolMode : int { k_BoolIgnore = 0, k_BoolTrue = 2, k_BoolFalse = 3 };  // no other mode lets a layer pass

class UnaryBoolLayerFilter : public ILayerPropFilter {
public:
    UnaryBoolLayerFilter(LayerPredicate predicate, UnaryBoolMode mode) : m_Predicate(predicate), m_Mode(mode) {}
    LayerPropFilterPtr Clone() const override;
    bool AcceptsAll() const override { return m_Mode == k_BoolIgnore; }
    bool Accept(const LCLayer& layer) const override;

private:
    LayerPredicate m_Predicate;
    UnaryBoolMode m_Mode;
};

// These return null where the argument means no restriction: an empty set, k_NoZone, k_BoolIgnore.
LayerPropFilterPtr MakeLayerTypeFilter(LayerTypeSet types);
LayerPropFilterPtr MakeTopBottomFilter(int side);  // an unknown side lets no layer pass
LayerPropFilterPtr MakeZoneFilter(ZoneIndex zone);
// Accepts layers that are in all of the zones or, if `all` is false, in at least one of them.
LayerPropFilterPtr MakeZonesFilter(const ZoneSet& zones, bool all);
LayerPropFilterPtr MakeHasLayerFilter(const std::set<const LCLayer*>& layers);
LayerPropFilterPtr MakeUnaryBoolFilter(LayerPredicate predicate, UnaryBoolMode mode);
// Filters for the type, for visibility, for a predicate that is false for every layer, and for the lock, in this order.
// An entry is null where there is no restriction.
std::vector<LayerPropFilterPtr> MakeStandardFilters(const LayerTypeEnumSetFilter& types, UnaryBoolMode visibleMode,
                                                    UnaryBoolMode alwaysFalseMode, UnaryBoolMode lockedMode);

// Which layers a query wants: those that every one of its filters accepts. Without filters it accepts all.
class LayerFilter {
public:
    LayerFilter() = default;
    LayerFilter(LayerTypeSet types) { Add(MakeLayerTypeFilter(types)); }  // the empty set accepts all
    // Combine the functions above: LayerFilter({MakeLayerTypeFilter(types), MakeZoneFilter(zone)}).
    explicit LayerFilter(const std::vector<LayerPropFilterPtr>& filters) {
        for (const LayerPropFilterPtr& filter : filters) Add(filter);
    }
    void Add(LayerPropFilterPtr filter);  // null adds nothing
    bool Accepts(const LCLayer& layer) const;
    bool IsEmpty() const { return m_Filters.empty(); }  // the only sure sign that every layer passes

    // The types that the type filters let pass. A query sees from them whether it needs the zone-independent layers of
    // a master. Only Accepts decides on a layer.
    LayerTypeSet GetTypes() const { return m_Types; }

private:
    std::vector<LayerPropFilterPtr> m_Filters;
    LayerTypeSet m_Types = k_AllLayerTypes;
};

namespace lcu {
const LayerFilter& DielectricLayerFilter();
const LayerFilter& SignalLayerFilter();
const LayerFilter& SignalNonViaLayerFilter();
const LayerFilter& ViaLayerFilter();
const LayerFilter& StackupLayerFilter();                  // see IsStackupLayer_G
LayerFilter VisibleLayerFilter(LayerTypeSet types = {});  // see IsLayerVisible_G
}  // namespace lcu
