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

// A design that instances show. A walk over the instances keeps one such record for each master.
struct Master {
    LayoutView* view;  // null: it isn't open, or the host has refused its cell
    bool isOpen;
    bool isDone = false;  // only the callbacks of ForEachComponent set it
};

// Calls use(stored instance, its master) for each instance that became a component.
template <class Use>
void ForEachComponent(const LayoutView& view, Use use) {
    const oaBlock* block = GetTopBlock(view);
    if (!block) return;
    std::map<std::array<std::string_view, 3>, Master> masters;  // many instances, few masters
    for (const oaInst* stored : block->getInsts()) {
        if (!inst::mTOVMgr.get(stored)) continue;
        const auto [master, isNew] =
            masters.try_emplace({stored->getLibName(), stored->getCellName(), stored->getViewName()});
        if (isNew) master->second = {oaInstExt::GetMasterLayout(stored), oaInstExt::GetMaster(stored) != nullptr};
        use(stored, master->second);
    }
}

std::vector<LayoutView*> GetMasters(const LayoutView* view) {
    std::vector<LayoutView*> masters;
    ForEachComponent(*view, [&](const oaInst*, Master& master) {
        if (master.view && !std::exchange(master.isDone, true)) masters.push_back(master.view);
    });
    return masters;
}

// Whether a master is missing that should be there. A deleted component needs none.
bool LacksMaster(const oaInst* stored, const Master& master) {
    return !master.isOpen && !inst::mTOVIsDeleted.get(stored) && !stored->getCellName().empty();
}

AString DescribeMissingMaster(const LayoutView& view, const oaInst* stored) {
    const auto decode = [](const oaScalarName& name) { return AString(name, i18n::kUTF8); };
    return AString::Format(
        L"Components in cell %s arrive without their master %s/%s/%s, which is missing or in no listed library.",
        view.GetName(), decode(stored->getLibName()), decode(stored->getCellName()), decode(stored->getViewName()));
}

}  // namespace

// Masters are bound before the cells that show them. If the master of an instance isn't bound by then, the
// master itself contains the cell, and the cell would contain itself.
bool LayoutView::BindInstanceMasters() {
    if (!GetTopBlock(*this)) return false;
    const auto enter = [](LayoutView* view) { return !std::exchange(view->mIsBindingBegun, true); };
    WalkBottomUp_T(this, enter, GetMasters, [](LayoutView* view) {
        ForEachComponent(*view, [&](const oaInst* stored, Master& master) {
            if (master.view && master.view->mIsBound) {
                inst::mTOVMgr.get(stored)->SetCellMaster(master.view->GetHostLayout());
            } else if (!master.isDone && (master.view || LacksMaster(stored, master))) {
                master.isDone = true;
                Warn_F(k_BindInstanceMasters,
                       master.view
                           ? AString::Format(L"Cell %s would contain itself; its instances of %s get no master.",
                                             view->GetName(), master.view->GetName())
                           : DescribeMissingMaster(*view, stored));
            }
        });
        view->mIsBound = true;
    });
    return true;
}

}  // namespace ponx
