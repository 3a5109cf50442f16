#include "OALibMgr.h"

#include <algorithm>
#include <utility>

#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"
#include "HandlerSet.h"
#include "plinth/Report.h"

namespace ponx {

namespace {

constexpr char k_File[] = "products/translators/Pontis/source/OALibMgr";
constexpr AssertSource Assert{k_File};
constinit HandlerSite k_CreateOALib{"ponx::OALibMgr::CreateOALib", k_File, 56};
constinit HandlerSite k_Open{"ponx::OALibMgr::Open", k_File, 201};
constinit HandlerSite k_Destroy{"ponx::OALibMgr::Destroy", k_File, 251};
constinit HandlerSite k_RecoverAutoSave{"ponx::OALibMgr::RecoverAutoSave", k_File, 320};

char GetOAMode(OpenMode mode) { return mode == kWrite ? 'a' : 'r'; }

}  // namespace

OALibMgr::OALibMgr(DesignLib& designLib, const AString& name, const AString& directory)
    : mDesignLib(designLib), mName(name), mDirectory(directory) {}

OALibMgr::~OALibMgr() { Close(false); }

bool OALibMgr::IsExternal() const { return mDirectory != mDesignLib.GetDatabase().GetDirectory() + mName; }

oaScalarName OALibMgr::GetOALibName() const {
    return mDesignLib.GetDatabase().GetOALibName(AStringToOAString_G(mName));
}

oaTech* OALibMgr::GetTech() const { return mLib ? oaTech::find(mLib) : nullptr; }

bool OALibMgr::Open(OpenMode mode, bool recover) {
    if (mLib) return false;
    const oaScalarName openedName = GetOALibName();
    if (!Assert(!oaLib::find(openedName), "Lib already opened")) return false;
    if (!OpenWithTech(openedName, mode, recover)) {
        Close(false);
        return false;
    }
    if (!mLib->getAccess(GetOAMode(mode))) return false;
    return Guarded(k_Open, false, [&] {
        for (const oaCell& cell : mLib->getCells()) LoadCellViews(cell, mode, recover);
        return true;
    });
}

bool OALibMgr::OpenWithTech(const oaScalarName& openedName, OpenMode mode, bool recover) {
    try {
        mLib = oaLib::open(openedName, AStringToOAString_G(mDirectory));
        if (!mLib) throw tov::Exception{L"There is no library at " + mDirectory + L".", 2};
        if (recover) {
            oaTech* tech = oaTech::recover(openedName);
            if (!tech) throw tov::Exception{L"Lib has no tech file."};
            tech->save();
        } else if (Assert(oaTech::exists(mLib), "Tech db doesn't exist.")) {
            oaTech::open(mLib, GetOAMode(mode));
        }
        return true;
    } catch (const std::bad_alloc&) {
        throw;
    } catch (...) {
        // Who can't write goes on to read, and only when that fails, too, the host has to hear of it.
        if (mode != kWrite)
            ReportException(k_Open);
        else
            HvxDebug(0, L"TOV: Library %s did not open:%s\n", mName, AString(CaughtException().text, i18n::kUTF8));
        return false;
    }
}

void OALibMgr::LoadCellViews(const oaCell& cell, OpenMode mode, bool recover) {
    const AString name(cell.getName(), i18n::kUTF8);
    int number;
    if (name.Mid(4).IsNumber(number)) RaiseNextNumber_G(mNextCellNumber, number);
    for (const oaScalarName& view : cell.getCellViews()) {
        if (mDesignLib.GetDatabase().DecodeOAString(view).Match(L"*tov_flat")) continue;
        CreateCell(name, OpenDesign(cell.getName(), view, mode, recover));
    }
}

oaDesign* OALibMgr::OpenDesign(const oaScalarName& cell, const oaScalarName& view, OpenMode mode, bool recover) {
    const oaScalarName& lib = mLib->getName();
    if (oaDesign* design = recover ? oaDesign::recover(lib, cell, view) : nullptr) {
        design->save();
        return design;
    }
    return oaDesign::exists(lib, cell, view) ? oaDesign::open(lib, cell, view, GetOAMode(mode)) : nullptr;
}

Cell& OALibMgr::CreateCell(const AString& name, oaDesign* design) {
    Cell& cell = *mCells.emplace_back(std::make_unique<Cell>(*this, name));
    if (cell.Load(design)) mDesignLib.AddCell(cell);
    return cell;
}

bool OALibMgr::Close(bool removeTechAutoSave) {
    if (!mLib) return true;
    if (removeTechAutoSave) {
        const LongFileName autoSave(L"tech.db+", mDirectory);
        if (mDesignLib.GetDatabase().Contains(autoSave)) LFN_Delete(autoSave);
    }
    bool isClosed = true;
    for (const std::unique_ptr<Cell>& cell : mCells) {
        if (LayoutView* view = cell->GetLayoutView()) isClosed &= view->Destroy();
    }
    std::exchange(mLib, nullptr)->close();
    return isClosed;
}

bool OALibMgr::CreateOALib() {
    if (mLib) return false;
    const bool isCreated = Guarded(k_CreateOALib, false, [&] {
        mLib = oaLib::create(GetOALibName(), AStringToOAString_G(mDirectory));
        oaTech::create(mLib);
        return true;
    });
    if (!isCreated) Close(false);
    return isCreated;
}

bool OALibMgr::Destroy() {
    return Guarded(k_Destroy, false, [&] {
        for (const std::unique_ptr<Cell>& cell : mCells) mDesignLib.RemoveCell(*cell);
        Close(false);
        mCells.clear();
        if (!mDesignLib.GetDatabase().Contains(mDirectory)) return false;
        LFN_Delete(mDirectory);
        return !LFN_Exists(mDirectory);
    });
}

bool OALibMgr::RecoverAutoSave() {
    if (!mLib) return true;
    return Guarded(k_RecoverAutoSave, false, [&] {
        if (oaTech* tech = oaTech::find(mLib)) tech->save();
        for (const std::unique_ptr<Cell>& cell : mCells) {
            const LayoutView* view = cell->GetLayoutView();
            if (view && view->GetDesign()) view->GetDesign()->save();
        }
        return true;
    });
}

bool OALibMgr::HasLiveCells(bool skipReleased) const {
    return mDesignLib.GetKind() == DesignLib::kPadstack || std::ranges::any_of(mCells, [&](const auto& cell) {
               return cell->GetLayoutView() && !(skipReleased && cell->IsNameReleased());
           });
}

}  // namespace ponx
