#include <unordered_map>

#include "layout/ReadGroups.h"
#include "layout/ReadTerms.h"
#include "layout/Readers.h"
#include "layout/WalkBottomUp.h"

namespace ponx {

namespace {

constinit HandlerSite k_Resolve{"ResolveCrossReferences_F", k_LayoutViewFile, __LINE__};

std::vector<tovkern::ILayoutPortBase*> GetBundleMembers(const oaTerm* stored) {
    std::vector<tovkern::ILayoutPortBase*> terminals;
    if (const oaGroup* members = as<oaGroup>(term::mTOVGroupOrOwner.get(stored))) {
        for (const oaObject* member : members->getMembers())
            if (tovkern::ILayoutPortBase* each = term::mTOVMgr.get(as<oaTerm>(member))) terminals.push_back(each);
    }
    return terminals;
}

void ResolveTerminal(const tovkern::ILayout& layout, const oaTerm* stored) {
    tovkern::ILayoutPortBase* terminal = term::mTOVMgr.get(stored);
    if (!terminal) return;
    if (auto* bundle = dynamic_cast<tovkern::IBundleTerminal*>(terminal)) bundle->SetMembers(GetBundleMembers(stored));
    if (auto* reference = layout.FindTerminal(term::mTOVRefTermId.get(stored))) terminal->SetReference(reference);
    SyncNetWithReference_F(dynamic_cast<tovkern::IPadstackInstanceTerminal*>(terminal));
}

void SetRelativeTo(tovkern::IPlacedObject* placed, const oaObject* anchor) {
    if (tovkern::IConnObj* object = GetTOVConnObj_F(anchor); placed && object) placed->SetRelativeTo(object);
}

// Null also for what became a pin group or a class of nets.
tovkern::IGroup* GetHostGroup(const oaGroup* stored) {
    return dynamic_cast<tovkern::IGroup*>(group::mTOVMgr.get(stored));
}

// Inner groups come first, so that a group is whole when it is asked for its layer.
class GroupLinker {
public:
    explicit GroupLinker(const LayoutView& view) : m_View(view) {}

    void LinkWithInnerGroups(const oaGroup* stored) {
        WalkBottomUp_T(
            stored, [&](const oaGroup* each) { return m_IsLinked.try_emplace(each, false).second; }, GetInnerGroups,
            [&](const oaGroup* each) { Link(each); });
    }

private:
    static std::vector<const oaGroup*> GetInnerGroups(const oaGroup* stored) {
        std::vector<const oaGroup*> inner;
        for (const oaObject* member : stored->getMembers())
            if (const oaGroup* each = as<oaGroup>(member); each && GetHostGroup(each)) inner.push_back(each);
        return inner;
    }

    bool ClosesCircle(const oaObject* member) const {
        const auto found = as<oaGroup>(member) ? m_IsLinked.find(as<oaGroup>(member)) : m_IsLinked.end();
        return found != m_IsLinked.end() && !found->second;
    }

    void Link(const oaGroup* stored) {
        tovkern::IGroup& made = *GetHostGroup(stored);
        SetRelativeTo(&made, group::mTOVRelPosObj.get(stored));
        for (const oaObject* member : stored->getMembers()) {
            tovkern::IConnObj* co = GetTOVConnObj_F(member);
            if (!AssertInView(co, "co != 0")) continue;
            if (ClosesCircle(member))
                Warn_F(k_Resolve, AString::Format(L"Group %s would contain itself; its member %s is left out.",
                                                  made.GetName(), co->GetName()));
            else
                made.AddMember(*co);
        }
        m_IsLinked[stored] = true;
        if (auto* component = dynamic_cast<tovkern::IComponentGroup*>(&made)) {
            PlacePinPairs_F(*component, stored, m_Layers);
            if (m_View.GetHostFeatures().choosesIOLayer) PlaceIOComponent_F(*component);
        }
    }

    const LayoutView& m_View;
    std::unordered_map<const oaGroup*, bool> m_IsLinked;  // false while the groups in it are being linked
    PlacementLayers m_Layers;
};

}  // namespace

void ResolveCrossReferences_F(LayoutView& view, oaBlock* block) {
    tovkern::ILayout& layout = *view.GetHostLayout();
    layout.FindNetClass(L"<Power/Ground>", /*create=*/true);  // every layout has it
    for (const oaTerm* stored : block->getTerms()) ResolveTerminal(layout, stored);
    for (const oaInst* stored : block->getInsts())
        SetRelativeTo(inst::mTOVMgr.get(stored), inst::mTOVRelPosObj.get(stored));
    GroupLinker linker(view);
    for (const oaGroup* stored : view.GetDesign()->getGroups())
        if (GetHostGroup(stored)) linker.LinkWithInnerGroups(stored);
}

}  // namespace ponx
