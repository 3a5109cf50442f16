/*
 * Turns stored groups into objects of the host, in two passes over the same collection: pin groups
 * first, and the other types in a later step of the reading. The readers for nets and pins create
 * the object, stop if the host refuses it, link it to the stored group and then fill it. They find
 * members through the links that the earlier steps left on nets and vias. Groups with a placement
 * go through ReadPlacedGroup, which may first update what is stored. For hosts that name groups,
 * the second pass ends each group by renaming it.
 */
#include "layout/ReadGroups.h"

#include <unordered_map>

#include "EKUtil.h"
#include "LegacyPlacement.h"

namespace ponx {

using namespace group;

namespace {

// --- Groups of nets and pins

void ReadOANetClass_F(const LayoutView& view, oaGroup* stored, int id) {
    tovkern::INetClass* made = view.GetHostLayout()->CreateNetClass(view.Decode(mTOVCompName.get(stored)), id);
    if (!made) return;
    oaGroupExt::SetNetClassMgr(stored, made);
    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    made->SetDescription(view.Decode(mTOVNetClassDesc.get(stored)));
    for (const oaObject* member : stored->getMembers()) made->AddNet(net::mTOVMgr.get(as<oaNet>(member)));
    view.LoadNetClassProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);
}

void ReadOADiffPair_F(const LayoutView& view, oaGroup* stored, int id) {
    auto* made = view.GetHostLayout()->CreateDifferentialPair(view.Decode(mTOVCompName.get(stored)), id);
    if (!made) return;
    // A differential pair is linked in the same place as a net class, not in the one that pin
    // groups and plain groups use.
    oaGroupExt::SetNetClassMgr(stored, made);
    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    tovkern::INet *first = nullptr, *second = nullptr;
    // Takes the first two nets that the host has. A member without a host net leaves its variable
    // null, so the next member fills it: if A was refused, the members A, B, C give the pair B and
    // C.
    for (const oaObject* member : stored->getMembers())
        if (!second) (first ? second : first) = net::mTOVMgr.get(as<oaNet>(member));
    // With fewer than two nets found, the host gets null for the missing ones.
    made->SetNets(first, second);
    view.LoadDiffPairProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);
}

void ReadPinGroup(const LayoutView& view, oaGroup* stored, int id) {
    tovkern::IPinGroup* made = view.GetHostLayout()->CreatePinGroup(view.Decode(mTOVCompName.get(stored)), id);
    if (!made) return;
    oaGroupExt::SetGroupMgr(stored, made);
    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    made->SetColor(mTOVColor.get(stored));
    // A member that is no via, or whose via the host has refused, is skipped, since the host takes
    // the pin by reference.
    for (const oaObject* member : stored->getMembers())
        if (tovkern::IPadstackInstance* pin = via::mTOVMgr.get(as<oaVia>(member))) made->AddPadstackInstance(*pin);
    view.LoadPinGroupProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);
}

// --- Groups with a placement

tovkern::IGroup* ReadOAPlainGroup_F(const LayoutView& view, oaGroup* stored, int id, const AString& name) {
    tovkern::IGroup* made = view.GetHostLayout()->CreateGroup(name, id);
    if (!made) return nullptr;
    oaGroupExt::SetGroupMgr(stored, made);
    view.ReadGroupPlacementProps(*made, stored);
    return made;
}

tovkern::IGroup* ReadOAClipPlaneGroup_F(const LayoutView& view, oaGroup* stored, int id, const AString& name) {
    return CompleteGroup_T(view, view.GetHostLayout()->CreateClipPlaneGroup(name, id), stored, [&](auto& made) {
        made.SetClipPlane(mEnableClipPlane.get(stored), mDynamicRender.get(stored), mClipPlaneSize.get(stored));
    });
}

tovkern::IGroup* ReadOAGroupPlugin_F(const LayoutView& view, oaGroup* stored, int id, const AString& name) {
    // Product and type are needed when the object is created; the data follows once it exists. The
    // data isn't a name that a user typed, so it is decoded as single-byte and not by version.
    const int product = mGroupPluginProdId.get(stored), type = mGroupPluginType.get(stored);
    return CompleteGroup_T(view, view.GetHostLayout()->CreateGroupPlugin(name, product, type, id), stored,
                           [&](auto& made) { made.SetData(DecodeSingleByte_G(mGroupPluginData.get(stored))); });
}

// ReadOAMaterialGroup unpacks this array by position, so number and order of the keywords must
// match the variables there.
constexpr int kNumberOfParamInString = 2;
constexpr const wchar_t* kParamStringKeywords[kNumberOfParamInString] = {L"Material", L"Thickness"};

// Before material groups had a type of their own, a product property told them from others.
bool IsMarkedAsMaterial(const oaGroup* stored) {
    constexpr int k_MaterialElement = 22;
    // It has no initial value, so it may be compared only after GetProductProperty has returned
    // true. The order of the two conditions matters.
    int kind;
    return GetProductProperty(stored, tovkern::kSystemProduct, tovkern::kElementKind, kind) &&
           kind == k_MaterialElement;
}

void ReadPlacedGroup(LayoutView& view, oaGroup* stored, int id, int type) {
    const HostFeatures& host = view.GetHostFeatures();
    // This has to come before the group is made, because the readers below take the transforms
    // from the stored group.
    if (host.convertsPlacements) {
        ConvertLegacyTransform_T(stored);
        ConvertLegacy3DTransform_T(stored);
    }
    AString name = view.Decode(mTOVCompName.get(stored));
    if (name.empty() && host.namesGroups) {  // kept, since the stored name is about to change
        name = AString(stored->getName(), i18n::kUTF8OrSystem);
        mTOVCompName.set(stored, AStringToOAString_G(name));
    }

    tovkern::IGroup* made = nullptr;
    // The mark wins over the stored type: a group that is stored as plain but marked as material
    // becomes a material group. Net classes, differential pairs and pin groups don't get here.
    switch (IsMarkedAsMaterial(stored) ? k_MaterialGroup : type) {
        case k_PlainGroup: made = ReadOAPlainGroup_F(view, stored, id, name); break;
        case k_ComponentGroup: made = ReadOAComponentGroup_F(view, stored, id, name); break;
        case k_MaterialGroup: made = view.ReadOAMaterialGroup(stored, id, name); break;
        case k_ClipPlaneGroup: made = ReadOAClipPlaneGroup_F(view, stored, id, name); break;
        case k_PluginGroup: made = ReadOAGroupPlugin_F(view, stored, id, name); break;
    }
    // Looks at the host object itself, because it may still lack a name after its creation. The
    // stored name is used while it is there; GroupNames replaces it right afterwards.
    if (made && host.namesGroups && made->GetName().empty())
        made->Rename(AString(stored->getName(), i18n::kUTF8OrSystem));
}

// Stored groups are named after type and id: "hg_7", or when that is taken "hg_7_1", "hg_7_2" and so on.
class GroupNames {
public:
    void Rename(oaGroup* stored, int id, int type) {
        // The type is the index, so the entries must follow the numbering of the group types.
        static constexpr const char* k_Prefixes[] = {"hg_", "hg_", "nc_", "dp_", "hg_", "pg_", "cp_", "plg_"};
        const oaDesign& design = *stored->getDatabase();
        const oaName base = k_Prefixes[type] + std::to_string(id);
        oaName name = base;
        // A base with a counter is known to be taken, so the design is asked only about bases
        // without one.
        if (m_LastNumbers.contains(base) || !design.getGroupsByName(base).empty()) {
            do {
                // The counter goes on from the last number tried. If a thousand groups share the
                // id 7, this takes about a thousand tries; starting from 1 each time would take
                // about half a million. Numbers whose names the design already has are passed
                // over.
                name = base + '_' + std::to_string(++m_LastNumbers[base]);
            } while (!design.getGroupsByName(name).empty());
        }
        stored->setName(std::move(name));
    }

private:
    std::unordered_map<std::string, int> m_LastNumbers;  // by base name; groups of a damaged design may all share one
};

}  // namespace

void LayoutView::ReadGroupPlacementProps(tovkern::IGroup& target, const oaGroup* stored) const {
    // The transforms are taken as they are stored now. For hosts that convert placements,
    // ReadPlacedGroup has updated them by then.
    ReadPlacement_F(target, mTOVTrans.get(stored), oaGroupExt::Get3DTransform(stored));
    target.SetLayerId(mTOVLayerId.get(stored));
    target.SetColor(mTOVColor.get(stored));
    target.SetFlag(mTOVFlag.get(stored));
    target.SetIsDeleted(mTOVIsDeleted.get(stored));
    LoadGroupProdProps(target, stored);
    ReadOAProp_F(*this, target, stored);
}

tovkern::IMaterialGroup* LayoutView::ReadOAMaterialGroup(oaGroup* stored, int id, const AString& name) const {
    return CompleteGroup_T(*this, mHostLayout->CreateMaterialGroup(name, id), stored, [&](auto& made) {
        const ParamBlock params(oaGroupExt::GetParam(stored));
        const auto& [material, thickness] = kParamStringKeywords;
        // The thickness goes in as text, not as a number, so that it can be an expression.
        made.SetMaterial(params.GetText(material), Value(params.GetText(thickness), Units::kNone),
                         mClosureType.get(stored));
    });
}

// Pin groups have a pass of their own because ReadFromOA wants them before the terminals, while
// the other groups come after these.
void ReadOAPinGroups_F(LayoutView& view) {
    ForEachWithId(view.GetDesign()->getGroups(), mTOVUId, [&](oaGroup* stored, int id) {
        if (mTOVGrpType.get(stored) == k_PinGroup) ReadPinGroup(view, stored, id);
    });
}

void ReadOAGroups_F(LayoutView& view) {
    // One object serves the whole pass, since its counters must be shared by all groups with the
    // same base name.
    GroupNames names;
    ForEachWithId(view.GetDesign()->getGroups(), mTOVUId, [&](oaGroup* stored, int id) {
        const int type = mTOVGrpType.get(stored);
        // Unknown types end here. This also keeps the index into the table of prefixes within its
        // range when the group is renamed.
        if (type < k_PlainGroup || type > k_PluginGroup || type == k_PinGroup) return;
        if (type == k_NetClassGroup)
            ReadOANetClass_F(view, stored, id);
        else if (type == k_DiffPairGroup)
            ReadOADiffPair_F(view, stored, id);
        else
            ReadPlacedGroup(view, stored, id, type);
        // Renaming comes last, since ReadPlacedGroup may still need the old stored name for a
        // group that has no other. Groups that the host has refused are renamed too.
        if (view.GetHostFeatures().namesGroups) names.Rename(stored, id, type);
    });
}

}  // namespace ponx
