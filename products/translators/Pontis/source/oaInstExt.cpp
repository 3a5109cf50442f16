/*
 * Links instances to their master designs and layouts. Library names are translated by a database
 * in both directions: GetMaster turns the stored name into the one designs are found by, and
 * SetMaster does the reverse.
 */
#include "oaInstExt.h"

#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"
#include "HandlerSet.h"
#include "oaDesignExt.h"

namespace ponx {

oaDesign* oaInstExt::GetMaster(const oaInst* inst) {
    const LayoutView* owner = inst ? oaDesignExt::GetLayout(inst->getDatabase()) : nullptr;
    // An owner without a database is passed on as null, so this check also guards the dereference
    // of the owner below.
    EnsureTOVObject_G(owner && owner->GetDatabase() ? inst : nullptr);
    const oaScalarName lib = owner->GetDatabase()->GetOALibName(inst->getLibName());
    return oaDesign::find(lib, inst->getCellName(), inst->getViewName());
}

LayoutView* oaInstExt::GetMasterLayout(const oaInst* inst) { return oaDesignExt::GetLayout(GetMaster(inst)); }

void oaInstExt::SetMaster(oaInst* inst, const LayoutView* master) {
    EnsureTOVObject_G(inst);
    if (!master || !master->GetDesign() || !master->GetDatabase())
        throw tov::Exception{L"CellInst creation error: invalid reference cell object."};
    const oaDesign* design = master->GetDesign();
    inst->setMaster(master->GetDatabase()->GetLibNameFromOA(design->getLibName()), design->getCellName(),
                    design->getViewName());
}

}  // namespace ponx
