/*
 * Connects host objects that were already made, following the references kept in the stored
 * OpenAccess objects. The mTOVMgr properties lead from a stored object to its host object, and
 * stored objects without one of the expected kind are passed over. ResolveCrossReferences_F
 * handles bundles, terminals and instances before groups, whose layers depend on their members.
 */
#include "layout/LinkMembers.h"
#include "layout/ReadGroups.h"
#include "layout/ReadTerms.h"

namespace ponx {

namespace {

void LinkBundles(const oaBlock* block) {
    const auto getBundle = [](const oaTerm* stored) {
        return dynamic_cast<tovkern::IBundleTerminal*>(term::mTOVMgr.get(stored));
    };
    // Null for terms that are no bundles. The callback below uses getBundle without a check, so it
    // relies on being called only for terms that have a list here.
    const auto getList = [&](const oaTerm* stored) {
        return getBundle(stored) ? as<oaGroup>(term::mTOVGroupOrOwner.get(stored)) : nullptr;
    };
    LinkMembers_T(block->getTerms(), L"Bundle", getList, [&](const oaTerm* stored, const auto& members) {
        std::vector<tovkern::ILayoutPortBase*> terminals;
        for (const oaObject* member : members)
            if (tovkern::ILayoutPortBase* each = term::mTOVMgr.get(as<oaTerm>(member))) terminals.push_back(each);
        getBundle(stored)->SetMembers(terminals);
    });
}

void ResolveTerminal(const tovkern::ILayout& layout, const oaTerm* stored) {
    tovkern::ILayoutPortBase* terminal = term::mTOVMgr.get(stored);
    if (!terminal) return;
    if (auto* reference = layout.FindTerminal(term::mTOVRefTermId.get(stored))) terminal->SetReference(reference);
    // Runs even if no reference was found. For other kinds of terminal the cast gives null, which
    // SyncNetWithReference_F has to accept.
    SyncNetWithReference_F(dynamic_cast<tovkern::IPadstackInstanceTerminal*>(terminal));
}

void SetRelativeTo(tovkern::IPlacedObject* placed, const oaObject* anchor) {
    // Nothing happens if either side has no host object.
    if (tovkern::IConnObj* object = GetTOVConnObj_F(anchor); placed && object) placed->SetRelativeTo(object);
}

// Inner groups are linked first, so a group has all its members when its layer is chosen.
void LinkGroups(const LayoutView& view) {
    const auto getGroup = [](const oaGroup* stored) {  // null also for pin groups and groups of nets
        return dynamic_cast<tovkern::IGroup*>(group::mTOVMgr.get(stored));
    };
    const auto getList = [&](const oaGroup* stored) { return getGroup(stored) ? stored : nullptr; };
    // Shared by all groups, so that nested groups aren't searched again. A layer once chosen is
    // kept, so asking for a group before its members are added would fix the wrong answer.
    PlacementLayers layers;
    LinkMembers_T(view.GetDesign()->getGroups(), L"Group", getList, [&](const oaGroup* stored, const auto& members) {
        tovkern::IGroup* made = getGroup(stored);
        SetRelativeTo(made, group::mTOVRelPosObj.get(stored));
        for (const oaObject* member : members)
            if (tovkern::IConnObj* co = GetTOVConnObj_F(member); AssertInView(co, "co != 0")) made->AddMember(*co);
        if (auto* component = dynamic_cast<tovkern::IComponentGroup*>(made)) {
            PlacePinPairs_F(*component, stored, layers);
            // Must follow PlacePinPairs_F, which may set the component's layer too; the choice
            // made here is the one that should last.
            if (view.GetHostFeatures().choosesIOLayer) PlaceIOComponent_F(*component);
        }
    });
}

}  // namespace

void ResolveCrossReferences_F(LayoutView& view, oaBlock* block) {
    tovkern::ILayout& layout = *view.GetHostLayout();
    layout.FindNetClass(L"<Power/Ground>", /*create=*/true);  // every layout has it
    LinkBundles(block);
    for (const oaTerm* stored : block->getTerms()) ResolveTerminal(layout, stored);
    for (const oaInst* stored : block->getInsts())
        SetRelativeTo(inst::mTOVMgr.get(stored), inst::mTOVRelPosObj.get(stored));
    LinkGroups(view);
}

}  // namespace ponx
