#include "layout/LayoutView.h"

#include <array>
#include <map>

#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"
#include "layout/Readers.h"
#include "oaInstExt.h"

namespace ponx {

namespace {

constinit HandlerSite k_Save{"ponx::LayoutView::Save", k_LayoutViewFile, __LINE__};
constinit HandlerSite k_Close{"ponx::LayoutView::Close", k_LayoutViewFile, __LINE__};

}  // namespace

HostFeatures::HostFeatures(const tovkern::IDatabase& host)
    : convertsPlacements(host.IsVersionAtLeast(4, 0)),
      netLookInProdProps(convertsPlacements),
      namesGroups(convertsPlacements),
      componentPropParts(host.IsVersionAtLeast(4, 1)),
      placesTerminalAtDot(host.IsVersionAtLeast(4, 3)),
      forcesIndependence(host.IsVersionAtLeast(4, 4)),
      choosesIOLayer(host.IsVersionAtLeast(4, 5)) {}

LayoutView::LayoutView(Cell* owner, oaDesign* design) : View(owner, design) {
    if (design) design::mTOVMgr.set(design, this);
    if (!owner) return;
    mDatabase = &owner->GetDatabase();
    if (const tovkern::ICell* cell = owner->GetHostCell()) {
        mHostLayout = cell->GetLayout();
        mHostFeatures = HostFeatures(cell->GetDatabase());
    }
}

bool LayoutView::ReadFromOA(oaDesign* design) {
    EnsureTOVObject_G(GetDesign() ? design : nullptr);
    mViewName = Decode(design->getViewName());
    oaBlock* block = GetDesign()->getTopBlock();
    if (!block) throw tov::Exception{L"Design doesn't have top block."};
    if (!mHostLayout) throw tov::Exception{L"Cell doesn't have a layout."};

    ReadOANets_F(*this, block);
    ReadOAShapes_F(*this, block);
    return true;
}

bool LayoutView::BindInstanceMasters() {
    const oaBlock* block = GetDesign() ? GetDesign()->getTopBlock() : nullptr;
    if (!block) return false;
    using MasterName = std::array<std::string_view, 3>;
    std::map<MasterName, const LayoutView*> masters;  // many instances, few masters
    for (const oaInst* instance : block->getInsts()) {
        tovkern::IComponent* component = inst::mTOVMgr.get(instance);
        if (!component) continue;
        const auto [master, isNew] =
            masters.try_emplace({instance->getLibName(), instance->getCellName(), instance->getViewName()});
        if (isNew) master->second = oaInstExt::GetMasterLayout(instance);
        if (master->second) component->SetCellMaster(master->second->GetHostLayout());
    }
    return true;
}

bool LayoutView::Save(bool autoSave) {
    return Guarded(k_Save, false, [&] {
        EnsureTOVObject_G(GetDesign());
        if (autoSave)
            GetDesign()->save(oaSaveRecoverType::autoSave);
        else
            GetDesign()->save();
        return true;
    });
}

void LayoutView::Close() {
    Guarded(k_Close, false, [&] {
        EnsureTOVObject_G(GetDesign());
        CloseDesign();
        return true;
    });
}

void LayoutView::CloseDesign() {
    mPointMgrs.clear();
    View::CloseDesign();
}

AString LayoutView::GetName() const { return GetCell() ? GetCell()->GetName() : AString(); }

bool LayoutView::SetDesignUnit(int unitType, int unitCode) {
    return GetCell() && GetCell()->SetDesignUnit(unitType, unitCode);
}

bool LayoutView::GetDesignUnit(int unitType, int& unitCode) const {
    return GetCell() && GetCell()->GetDesignUnit(unitType, unitCode);
}

AString LayoutView::Decode(std::string_view text) const { return DecodeOAString_G(text, mDatabase); }

}  // namespace ponx
