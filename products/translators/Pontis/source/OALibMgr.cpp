/*
 * Opens, fills, closes and deletes one OpenAccess library on disk. Open first gets the library and
 * its technology through OpenLib, then goes through the cell views, opens their designs and makes
 * cells of them at once or hands them to the design library to be loaded later. mLib tells whether
 * the library is open, and mIsOnlyLocked marks one that LockForWriting opened in advance, which
 * the next Open takes over. Cells outlive Close, so closing the library and deleting its cells are
 * separate steps.
 */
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

AString ToText_F(const files::Path& path) { return {path.GetText(), i18n::kUTF8}; }

// The number that follows the prefix, or -1. The prefix is only skipped, not compared.
int GetCellNumber_F(const AString& name, std::wstring_view prefix) {
    int number;
    return name.Mid(prefix.size()).IsNumber(number) ? number : -1;
}

// Version control keeps folders of its own beside cells and views. Nobody misses a design there.
bool IsOfVersionControl(const oaScalarName& cell, const oaScalarName& view) {
    return cell.starts_with('.') || view.starts_with('.') || view == "CVS";
}

}  // namespace

// For a database in /db, the library "a" in /db/a is its own; the same name at /libs/a or at /db/b
// makes the library external.
OALibMgr::OALibMgr(DesignLib& designLib, const AString& name, const files::Path& directory)
    : mDesignLib(designLib),
      mName(name),
      mDirectory(directory),
      mIsExternal(directory.GetFolder() != designLib.GetDatabase().GetDirectory() ||
                  AString(directory.GetName(), i18n::kUTF8) != name) {}

OALibMgr::~OALibMgr() { Close(false); }

oaScalarName OALibMgr::GetOALibName() const {
    return mDesignLib.GetDatabase().GetOALibName(AStringToOAString_G(mName));
}

oaTech* OALibMgr::GetTech() const { return mLib ? oaTech::find(mLib) : nullptr; }

bool OALibMgr::LockForWriting() {
    if (mLib) return true;  // the list names this library twice
    try {
        mLib = oaLib::open(GetOALibName(), mDirectory);
    } catch (const oaException&) {
        return false;  // opening it for reading will report why
    }
    mIsOnlyLocked = mLib != nullptr;
    // Without a library in the directory there is nothing to lock, so null counts as success and
    // Open reports it later. If write access is refused, the library stays open and marked, ready
    // for Open or Close.
    return !mLib || mLib->getAccess(GetOAMode(kWrite));
}

bool OALibMgr::Open(OpenMode mode, bool recover) {
    if (!OpenLib(mode, recover)) return false;
    // From here on a failure is reported but the library stays open, with the cells loaded so far.
    return Guarded(k_Open, false, [&] {
        std::vector<files::Path> misnamed;
        for (const oaCell& cell : mLib->getCells(&misnamed)) LoadCellViews(cell, mode, recover);
        for (const files::Path& folder : misnamed)
            Warn_F(k_Open, L"No cell or view may have the name of " + ToText_F(folder) + L"; it is left out.");
        return true;
    });
}

bool OALibMgr::OpenLib(OpenMode mode, bool recover) {
    const auto fail = [&](const wchar_t* before, const wchar_t* after) {
        throw tov::Exception{before + ToText_F(mDirectory) + after, tov::Exception::kError};
    };
    try {
        // A library that LockForWriting opened is used as it is. Clearing the mark makes a second
        // Open fail on mLib instead of loading the cells twice.
        if (!std::exchange(mIsOnlyLocked, false)) {
            const oaScalarName openedName = GetOALibName();
            if (mLib || !Assert(!oaLib::find(openedName), "Lib already opened"))
                fail(L"The name of the library at ", L" is in use already.");
            mLib = oaLib::open(openedName, mDirectory);
        }
        if (!mLib) fail(L"There is no library at ", L".");
        mIsMember = true;
        OpenTech(mode, recover);
        if (!mLib->getAccess(GetOAMode(mode))) fail(L"The library at ", L" can't be written.");
        return true;
    } catch (const std::bad_alloc&) {
        throw;
    } catch (...) {
        // With a fallback left, the failure goes only to the debug output, so the host isn't told
        // of an error that another attempt may still make good.
        if (!mDesignLib.HasFallback(recover))
            ReportException(k_Open);
        else
            HvxDebug(0, L"TOV: Library %s did not open:%s\n", mName, AString(CaughtException().text, i18n::kUTF8));
        return false;
    }
}

// A failure closes the library.
void OALibMgr::OpenTech(OpenMode mode, bool recover) {
    try {
        if (recover) {
            oaTech* tech = oaTech::recover(mLib->getName());
            if (!tech) throw tov::Exception{L"Lib has no tech file."};
            tech->save();
        } else if (Assert(oaTech::exists(mLib), "Tech db doesn't exist.")) {
            oaTech::open(mLib, GetOAMode(mode));
        } else if (mDesignLib.GetKind() != DesignLib::kPadstack) {
            Warn_F(k_Open, L"The library at " + ToText_F(mDirectory) + L" has no technology; its cells get no layers.");
        }
    } catch (...) {
        // Closing here keeps the library from staying open without its technology. The bare throw
        // then passes the same exception on to OpenLib, which reports it.
        Close(false);
        throw;
    }
}

void OALibMgr::LoadCellViews(const oaCell& cell, OpenMode mode, bool recover) {
    const AString name(cell.getName(), i18n::kUTF8);
    // Counted before views are skipped or postponed, so the number of such a cell isn't given out
    // again: after "cell12" the next is 13.
    RaiseNextNumber_G(mNextCellNumber, GetCellNumber_F(name, L"cell"));
    for (const oaScalarName& view : cell.getCellViews()) {
        if (mDesignLib.GetDatabase().DecodeOAString(view).Match(L"*tov_flat")) continue;
        oaDesign* design = OpenDesign(cell.getName(), view, mode, recover);
        if (!design && !IsOfVersionControl(cell.getName(), view))
            Warn_F(k_Open, L"There is no design in " + ToText_F(mDirectory / cell.getName() / view) +
                               L"; this view of the cell is left out.");
        // Only designs without an id wait, and those of a padstack library never do. A missing
        // design falls through to CreateCell, which still makes a cell of that name.
        if (design && mDesignLib.GetKind() != DesignLib::kPadstack && design::mTOVUId.get(design) < 0)
            mDesignLib.PostponeCell(*this, name, design);
        else
            CreateCell(name, design);
    }
}

bool OALibMgr::LoadPostponedCell(const AString& name, oaDesign* design) {
    return Guarded(k_Open, false, [&] {
        CreateCell(name, design);
        return true;
    });
}

oaDesign* OALibMgr::OpenDesign(const oaScalarName& cell, const oaScalarName& view, OpenMode mode, bool recover) {
    const oaScalarName& lib = mLib->getName();
    // When nothing can be recovered, the stored design is opened as usual. Saving a recovered
    // design right away makes it the stored one.
    if (oaDesign* design = recover ? oaDesign::recover(lib, cell, view) : nullptr) {
        design->save();
        return design;
    }
    return oaDesign::exists(lib, cell, view) ? oaDesign::open(lib, cell, view, GetOAMode(mode)) : nullptr;
}

Cell& OALibMgr::CreateCell(const AString& name, oaDesign* design) {
    RaiseNextNumber_G(mNextCellNumber, GetCellNumber_F(name, L"cell"));
    // Stored before it is loaded, so the cell stays in the list when Load fails or throws. The
    // reference stays valid as the list grows, since the vector holds pointers.
    Cell& cell = *mCells.emplace_back(std::make_unique<Cell>(*this, name));
    if (cell.Load(design)) mDesignLib.AddCell(cell);
    return cell;
}

bool OALibMgr::Close(bool removeTechAutoSave) {
    if (!mLib) return true;
    // The write lock must be looked up while the library is still open. A library that is external
    // or only read keeps its auto-save file.
    if (removeTechAutoSave && !mIsExternal && mLib->hasWriteLock()) {
        const files::Path autoSave = mDirectory / "tech.db+";
        if (mDesignLib.GetDatabase().Contains(autoSave)) files::Delete(autoSave);
    }
    bool isClosed = true;
    for (const std::unique_ptr<Cell>& cell : mCells) {
        if (LayoutView* view = cell->GetLayoutView()) isClosed &= view->Destroy();
    }
    // mLib is null before close runs, so the object counts as closed even if close throws.
    std::exchange(mLib, nullptr)->close();
    mIsOnlyLocked = false;
    return isClosed;
}

bool OALibMgr::CreateOALib() {
    if (mLib) return false;
    const bool isCreated = Guarded(k_CreateOALib, false, [&] {
        mLib = oaLib::create(GetOALibName(), mDirectory);
        oaTech::create(mLib);
        return mIsMember = true;
    });
    // If only the technology failed, mLib is set by now and must not stay open.
    if (!isCreated) Close(false);
    return isCreated;
}

bool OALibMgr::Destroy() {
    return Guarded(k_Destroy, false, [&] {
        DeleteCells();
        Close(false);
        if (mIsExternal || !mDesignLib.GetDatabase().Contains(mDirectory)) return false;
        // A database whose list names the directory only opens while "library.oa" is there, so that goes last.
        bool isEmptied = true;
        if (files::GetOwnKind(mDirectory) == files::Kind::kFolder)  // of a link, only the link is deleted
            for (const files::Entry& entry : files::List(mDirectory))
                isEmptied &= entry.name == "library.oa" || files::Delete(entry.path);
        if (isEmptied) files::Delete(mDirectory);
        mIsMember = files::Exists(mDirectory);
        return !mIsMember;
    });
}

void OALibMgr::DeleteCells() {
    for (const std::unique_ptr<Cell>& cell : mCells) {
        // The design library must let go of the cell before clear frees it.
        mDesignLib.RemoveCell(*cell);
        if (LayoutView* view = cell->GetLayoutView()) view->Destroy();
    }
    mCells.clear();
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
    const bool hasViews = mDesignLib.GetDatabase().GetHostDatabase();  // without a host, no cell has one
    return mDesignLib.GetKind() == DesignLib::kPadstack || std::ranges::any_of(mCells, [&](const auto& cell) {
               return (cell->GetLayoutView() || !hasViews) && !(skipReleased && cell->IsNameReleased());
           });
}

}  // namespace ponx
