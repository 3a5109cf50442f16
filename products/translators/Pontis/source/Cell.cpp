#include "Cell.h"

#include "Database.h"
#include "HandlerSet.h"
#include "OALibMgr.h"
#include "plinth/Units.h"

namespace ponx {

namespace {

constinit HandlerSite k_SetName{"ponx::Cell::SetName", "products/translators/Pontis/source/Cell", 529};

}  // namespace

Cell::Cell(OALibMgr& library, const AString& oaName) : mLibrary(library), mOAName(oaName) {}

DesignLib& Cell::GetDesignLib() const { return mLibrary.GetDesignLib(); }
Database& Cell::GetDatabase() const { return GetDesignLib().GetDatabase(); }

int Cell::GetUId() const {
    if (mHostCell) return mHostCell->GetUId();
    return design::mTOVUId.get(mLayoutView ? mLayoutView->GetDesign() : nullptr);
}

bool Cell::IsReadOnly() const { return GetDesignLib().GetKind() == DesignLib::kFootprint; }

bool Cell::SetName(const AString& name) {
    return Guarded(k_SetName, false, [&] {
        if (!GetDesignLib().IsValidCellName(name)) throw tov::Exception{L"Design with this name exists."};
        return GetDesignLib().RenameCell(*this, name);
    });
}

bool Cell::SetNameReleased(bool release) {
    if (!GetDesignLib().SetCellNameReleased(*this, release)) return false;
    mIsNameReleased = release;
    return true;
}

bool Cell::SetDesignUnit(int unitType, int unitCode) {
    if (unitType == Units::kLength) mLengthUnit = unitCode;
    if (unitType == Units::kAngle) mAngleUnit = unitCode;
    return true;
}

bool Cell::GetDesignUnit(int unitType, int& unitCode) const {
    if (unitType != Units::kLength && unitType != Units::kAngle) return false;
    unitCode = unitType == Units::kLength ? mLengthUnit : mAngleUnit;
    return true;
}

int ReadDesignUnit_F(const oaDesign* design, int unitType) {
    const auto read = [&](const char* name, int fallback) {
        return oaAppDef::getInt(name, oaKind::design, fallback, true)->getInt(design);
    };
    switch (unitType) {
        case Units::kLength: return read("TOVAuto_DesignUnit_Length", Units::kNone);
        case Units::kAngle: return read("TOVAuto_DesignUnit_Angle", Units::kDegree);
        default: return Units::kNone;
    }
}

}  // namespace ponx
