#pragma once

#include "layout/GroupPlacement.h"
#include "layout/Readers.h"
#include "oaGroupExt.h"

// Everything that gathers objects is stored as a group. Groups with a placement get their members last, since a
// member may be a later group.

namespace ponx {

enum GroupType : int {  // the values of mTOVGrpType
    k_PlainGroup = 0,
    k_ComponentGroup = 1,
    k_NetClassGroup = 2,
    k_DiffPairGroup = 3,
    k_MaterialGroup = 4,
    k_PinGroup = 5,
    k_ClipPlaneGroup = 6,
    k_PluginGroup = 7
};

// The steps after the host has created a group with a placement. setOwn(*made) sets what the group's type adds. `made`
// is null when the host has refused the group.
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

// Pin pairs of the component's model that have no layer get the group's layer, or else the layer on which the
// group's pins lie.
void PlacePinPairs_F(tovkern::IComponentGroup& target, const oaGroup* group, PlacementLayers& layers);
// Places an IO component whose pins span several layers: on the top layer if the pins begin there, or on the bottom
// layer if they end there. If both or neither is true, the component keeps its layer.
void PlaceIOComponent_F(tovkern::IComponentGroup& target);

}  // namespace ponx
