/*
 * Chooses the layer that a group lies on: the highest among the layers of its inner groups and the
 * pad layers of its padstack instances. PlacementLayers walks nested groups from the innermost
 * outwards and remembers each result, so a group used in several places is worked out once. The
 * layer lists by zone are built on first need and then reused.
 */
#include "layout/GroupPlacement.h"

#include "LayerCollection/LCUtility.h"
#include "TOV/Padstack.h"
#include "layout/WalkBottomUp.h"

namespace ponx {

namespace {

// The kind is compared first, so the cast is tried only for members that call themselves groups.
const tovkern::IGroup* AsGroup(const tovkern::IConnObj* object) {
    return object->GetKind() == tovkern::kGroup ? dynamic_cast<const tovkern::IGroup*>(object) : nullptr;
}

std::vector<const tovkern::IGroup*> GetInnerGroups(const tovkern::IGroup* group) {
    std::vector<const tovkern::IGroup*> inner;
    for (const tovkern::IConnObj* member : group->GetMembers())
        if (const tovkern::IGroup* each = AsGroup(member)) inner.push_back(each);
    return inner;
}

// The first conductor with a pad, from the instance's first layer down to its last.
const LCSLayer* FindPadLayer(const ZoneLayerLists& lists, const tovkern::IPadstackInstance& instance) {
    const tovkern::LayerRange range = instance.GetLayerRange();
    bool isInRange = false;
    for (const LCLayer* each : FindPadstackZoneLayers_F(lists, &instance)) {
        const auto hasId = [&](int id) { return each->GetId() == id || each->GetQualifiedId() == id; };
        // Once the first layer is met, the flag stays set until the last layer, which is itself
        // still tested before the loop ends. With layers 1 to 5 and a range from 2 to 4, a pad on
        // 5 alone gives null. Range ends may be plain or qualified ids, so both are compared.
        isInRange = isInRange || hasId(range.first);
        if (isInRange && k_ConductorLayerTypes.Contains(each->GetType()) && instance.HasPad(each->GetId()))
            return each->AsStackupLayer();
        if (hasId(range.last)) break;
    }
    return nullptr;
}

}  // namespace

ZoneLayerLists GetZoneLayerLists_F(const tovkern::IGroup* group) {
    ZoneLayerLists lists;
    for (const LCCollection* zone : lcu::GetZoneCollections(group ? group->GetLayout().GetLayerCollection() : nullptr))
        lists[zone->GetZoneIndex()] = lcu::GetLayers(*zone, lcu::StackupLayerFilter(), /*includeMaster=*/true);
    return lists;
}

const std::vector<LCLayer*>& FindPadstackZoneLayers_F(const ZoneLayerLists& lists,
                                                      const tovkern::IPadstackInstance* instance) {
    // Gives the function something to refer to when neither the definition's zone nor zone 0 has a
    // list. Otherwise the result points into lists and lives no longer than they do.
    static const std::vector<LCLayer*> none;
    auto found = lists.find(ZoneIndex(tov::GetPadstackDefId_F(instance)));
    if (found == lists.end()) found = lists.find(0);
    return found == lists.end() ? none : found->second;
}

const LCSLayer* GetGroupPlacementLayer_F(const tovkern::IGroup* group) { return PlacementLayers().Get(group); }

const LCSLayer* PlacementLayers::Get(const tovkern::IGroup* group) {
    if (!group) return nullptr;
    // The first callback enters the group with a null layer and reports whether it was new, which
    // keeps it from being visited twice. The last one replaces the null once the inner groups are
    // done.
    WalkBottomUp_T(
        group, [&](const tovkern::IGroup* each) { return m_Chosen.try_emplace(each).second; }, GetInnerGroups,
        [&](const tovkern::IGroup* each) { m_Chosen[each] = Choose(*each); });
    return m_Chosen[group];
}

const LCSLayer* PlacementLayers::Choose(const tovkern::IGroup& group) {
    // All instances of a definition get the layer that was found for the first of them.
    std::unordered_map<const tovkern::IPadstack*, const LCSLayer*> byDefinition;
    const LCSLayer* highest = nullptr;
    for (const tovkern::IConnObj* member : group.GetMembers()) {
        const LCSLayer* candidate = nullptr;
        if (const tovkern::IGroup* inner = AsGroup(member)) {
            // Relies on the walk having entered each inner group before; at() throws otherwise.
            candidate = m_Chosen.at(inner);
        } else if (const auto* instance = dynamic_cast<const tovkern::IPadstackInstance*>(member)) {
            // Built from the first group that needs them and kept for later ones, so one
            // PlacementLayers object must serve groups of a single layout.
            if (!m_Lists) m_Lists = GetZoneLayerLists_F(&group);
            const auto [known, isNew] = byDefinition.try_emplace(instance->GetDefinition());
            if (isNew) known->second = FindPadLayer(*m_Lists, *instance);
            candidate = known->second;
        }
        if (!candidate || candidate == highest) continue;
        // Only a strictly higher layer replaces the choice: with elevations 2, 5 and 5 the second
        // member decides. Null remains if no member has a layer.
        if (!highest || candidate->GetUpperElevation() > highest->GetUpperElevation()) highest = candidate;
    }
    return highest;
}

}  // namespace ponx
