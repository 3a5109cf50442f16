/*
 * Goes from a padstack instance to its definition and from there to the zone and its layers, and
 * ends with 0 or null at the first missing link.
 */
#include "TOV/Padstack.h"

#include "LayerCollection/LCCollection.h"
#include "tovkern/ILayout.h"

namespace tov {

static const tovkern::IPadstack* GetDefinition_F(const tovkern::IPadstackInstance* instance) {
    return instance ? instance->GetDefinition() : nullptr;
}

int GetPadstackDefId_F(const tovkern::IPadstackInstance* instance) {
    const tovkern::IPadstack* definition = GetDefinition_F(instance);
    return definition ? definition->GetZone() : 0;
}

// An object of another kind counts as no instance. The caller doesn't own the collection it gets.
LCCollection* GetPadstackLayerCollection(const ConnObj& instance) {
    const tovkern::IPadstack* definition = GetDefinition_F(instance.GetObjAs<tovkern::IPadstackInstance>());
    const tovkern::ILayout* layout = definition ? definition->GetLayout() : nullptr;
    const LCCollection* layers = layout ? layout->GetLayerCollection() : nullptr;
    return layers ? &layers->GetZoneCollection(ZoneIndex(definition->GetZone()), /*fallback=*/true) : nullptr;
}

}  // namespace tov
