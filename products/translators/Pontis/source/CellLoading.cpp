#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"

namespace ponx {

bool Cell::Load(oaDesign* design) {
    if (!design) return false;
    const DesignLib& lib = GetDesignLib();
    if (lib.GetKind() == DesignLib::kPadstack) {  // its design holds definitions, and no cell of the host
        mName = L"Padstack";
        mLayoutView = std::make_unique<LayoutView>(*this, design);
        return true;
    }
    mName = ChooseName(design);
    tovkern::IDatabase* host = GetDatabase().GetHostDatabase();
    mHostCell =
        host ? host->CreateCell(lib.GetKind() != DesignLib::kLayout, mName, design::mTOVUId.get(design)) : nullptr;
    if (!mHostCell) return false;
    mLayoutView = std::make_unique<LayoutView>(*this, design);
    return true;
}

AString Cell::ChooseName(const oaDesign* design) const {
    const DesignLib& lib = GetDesignLib();
    const AString stored = GetDatabase().DecodeOAString(design::mTOVName.get(design));
    const AString& name = stored.empty() ? mOAName : stored;
    const bool isValid = lib.IsValidCellName(name);
    if (isValid && !stored.empty()) return name;  // also when another cell has it
    const AString valid = isValid ? name : lib.MakeValidCellName(name);
    return lib.FindCell(valid) ? lib.MakeFreeCellName(valid, 0) : valid;
}

}  // namespace ponx
