#pragma once

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "LayerCollection/LCSLayer.h"
#include "tovkern/ILayout.h"

// A group that names no layer is placed on the highest one on which its pins have a pad.

namespace ponx {

// Conductors and dielectrics in stack order, by zone; 0 for a stackup without zones.
using ZoneLayerLists = std::map<ZoneIndex, std::vector<LCLayer*>>;

ZoneLayerLists GetZoneLayerLists_F(const tovkern::IGroup* group);  // of its layout; empty without a stackup
// Those of the zone of its definition, else of zone 0, else none.
const std::vector<LCLayer*>& FindPadstackZoneLayers_F(const ZoneLayerLists& lists,
                                                      const tovkern::IPadstackInstance* instance);

// Of equally high layers that of the first member; members of members count. Null when there is none, and for null.
const LCSLayer* GetGroupPlacementLayer_F(const tovkern::IGroup* group);

// The same for many groups of one layout, which do not change meanwhile: each is looked at once.
class PlacementLayers {
public:
    const LCSLayer* Get(const tovkern::IGroup* group);

private:
    const LCSLayer* Choose(const tovkern::IGroup& group);  // after the groups in it

    std::optional<ZoneLayerLists> m_Lists;
    std::unordered_map<const tovkern::IGroup*, const LCSLayer*> m_Chosen;
};

}  // namespace ponx
