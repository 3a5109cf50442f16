#include <array>
#include <map>

#include "layout/Readers.h"
#include "layout/WalkBottomUp.h"
#include "oaInstExt.h"

namespace ponx {

namespace {

constinit HandlerSite k_BindInstanceMasters{"ponx::LayoutView::BindInstanceMasters", k_LayoutViewFile, __LINE__};

const oaBlock* GetTopBlock(const LayoutView& view) {
    return view.GetDesign() ? view.GetDesign()->getTopBlock() : nullptr;
}

// Calls use(component, view of its master, whether it is the first of that master) where the master is open.
template <class Use>
void ForEachWithMaster(const LayoutView& view, Use use) {
    const oaBlock* block = GetTopBlock(view);
    if (!block) return;
    std::map<std::array<std::string_view, 3>, LayoutView*> masters;  // many instances, few masters
    for (const oaInst* stored : block->getInsts()) {
        tovkern::IComponent* component = inst::mTOVMgr.get(stored);
        if (!component) continue;
        const auto [master, isNew] =
            masters.try_emplace({stored->getLibName(), stored->getCellName(), stored->getViewName()});
        if (isNew) master->second = oaInstExt::GetMasterLayout(stored);
        if (master->second) use(*component, *master->second, isNew);
    }
}

std::vector<LayoutView*> GetMasters(const LayoutView* view) {
    std::vector<LayoutView*> masters;
    ForEachWithMaster(*view, [&](tovkern::IComponent&, LayoutView& master, bool isFirst) {
        if (isFirst) masters.push_back(&master);
    });
    return masters;
}

}  // namespace

// Masters are bound before those who show them: one that is still waiting then lies above the instance, too.
bool LayoutView::BindInstanceMasters() {
    if (!GetTopBlock(*this)) return false;
    const auto enter = [](LayoutView* view) { return !std::exchange(view->mIsBindingBegun, true); };
    WalkBottomUp_T(this, enter, GetMasters, [](LayoutView* view) {
        ForEachWithMaster(*view, [&](tovkern::IComponent& component, const LayoutView& master, bool isFirst) {
            if (master.mIsBound)
                component.SetCellMaster(master.GetHostLayout());
            else if (isFirst)
                Warn_F(k_BindInstanceMasters,
                       AString::Format(L"Cell %s would contain itself; its instances of %s get no master.",
                                       view->GetName(), master.GetName()));
        });
        view->mIsBound = true;
    });
    return true;
}

}  // namespace ponx
