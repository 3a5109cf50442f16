#pragma once

#include "layout/GroupPlacement.h"
#include "layout/Readers.h"
#include "oaGroupExt.h"

// Stored groups hold all that gathers objects. Their members are linked last, since one may be a later group.

namespace ponx {

enum GroupType : int {  // mTOVGrpType
    k_PlainGroup = 0,
    k_ComponentGroup = 1,
    k_NetClassGroup = 2,
    k_DiffPairGroup = 3,
    k_MaterialGroup = 4,
    k_PinGroup = 5,
    k_ClipPlaneGroup = 6,
    k_PluginGroup = 7
};

// The steps for a new group with a place, which may be null; setOwn(*made) sets what its type adds.
template <class Group, class SetOwn>
Group* CompleteGroup_T(const LayoutView& view, Group* made, oaGroup* stored, SetOwn setOwn) {
    if (!made) return nullptr;
    oaGroupExt::SetGroupMgr(stored, made);
    view.ReadGroupPlacementProps(*made, stored);
    setOwn(*made);
    view.LoadGroupProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);
    return made;
}

// A part on the board: its pins are the members, and its component property says what it is electrically. Null when the
// host refuses it.
tovkern::IComponentGroup* ReadOAComponentGroup_F(LayoutView& view, oaGroup* group, int id, const AString& name);

// Gives the pin pairs of its model that have no layer that of the group, or else the one on which its pins lie.
void PlacePinPairs_F(tovkern::IComponentGroup& target, const oaGroup* group, PlacementLayers& layers);
// An IO component whose pins span several layers lies on the first of them when that belongs to the top side, or on the
// last when that belongs to the bottom side; when both do, its layer stays.
void PlaceIOComponent_F(tovkern::IComponentGroup& target);

}  // namespace ponx
