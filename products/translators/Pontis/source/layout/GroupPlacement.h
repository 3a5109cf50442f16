#pragma once

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "LayerCollection/LCSLayer.h"
#include "tovkern/ILayout.h"

// Finds a layer for a group that names none: the highest layer on which its pins have a pad.

namespace ponx {

// The conductors and dielectrics of each zone, in stack order. A stackup without zones counts as zone 0.
using ZoneLayerLists = std::map<ZoneIndex, std::vector<LCLayer*>>;

ZoneLayerLists GetZoneLayerLists_F(const tovkern::IGroup* group);  // of its layout; empty without a stackup
// The layers of the zone of the instance's definition, else those of zone 0, else none.
const std::vector<LCLayer*>& FindPadstackZoneLayers_F(const ZoneLayerLists& lists,
                                                      const tovkern::IPadstackInstance* instance);

// The highest layer on which a pin of the group, or of a group in it, has a pad. If the layers of several members
// are equally high, the first of these members counts. Null when there is no such layer, and for a null group.
const LCSLayer* GetGroupPlacementLayer_F(const tovkern::IGroup* group);

// The same for many groups of one layout. Each group is looked at only once, so it must not change afterwards.
class PlacementLayers {
public:
    const LCSLayer* Get(const tovkern::IGroup* group);

private:
    // Call it after the layers of the groups in `group` were chosen.
    const LCSLayer* Choose(const tovkern::IGroup& group);

    std::optional<ZoneLayerLists> m_Lists;
    std::unordered_map<const tovkern::IGroup*, const LCSLayer*> m_Chosen;
};

}  // namespace ponx
