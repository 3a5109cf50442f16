/*
 * Opens, locks and closes the libraries of a database directory as a unit, and keeps a list of the
 * databases in the process. Open checks for the layout list, reads the settings and calls
 * OpenDesignLibs. This makes a DesignLib for each list, assigns the folders to them, settles the
 * mode by taking the locks, and then opens padstacks, footprints and layouts in that order.
 * Postponed cells and the masters of instances follow at the end, as they need all libraries open.
 */
#include "Database.h"

#include <algorithm>

#include "Cell.h"
#include "HandlerSet.h"
#include "plinth/Block.h"
#include "plinth/Files.h"
#include "plinth/Report.h"

namespace ponx {

namespace {

constexpr char k_File[] = "products/translators/Pontis/source/Database";
constexpr AssertSource Assert{k_File};
constinit HandlerSite k_IsTOV{"ponx::Database::IsTOV", k_File, 94};
constinit HandlerSite k_CleanLockFiles{"ponx::Database::CleanLockFiles", k_File, 175};
constinit HandlerSite k_Open{"ponx::Database::Open", k_File, 310};
constinit HandlerSite k_Delete{"ponx::Database::Delete", k_File, 377};
constinit HandlerSite k_OpenDesignLibs{"ponx::Database::OpenDesignLibs", k_File, 638};

// The order matters: libraries are opened in it, and CollectLibDirs gives a folder to the first
// kind that fits. Layouts take any name, so they must stay last.
constexpr DesignLib::Kind k_Kinds[] = {DesignLib::kPadstack, DesignLib::kFootprint, DesignLib::kLayout};
constexpr char k_Lock[] = "lock";  // an entry of the directory that is no library

// Only ever grows, so an id isn't used again after its database is gone, and the library names
// made from it stay distinct.
int sNextId = 0;
std::vector<Database*> sDatabases;  // all that exist, in order of creation

}  // namespace

Database::Database(tovkern::IDatabase* host, const AString& path)
    : mPath(path), mDirectory(path), mId(sNextId++), mHostDatabase(host) {
    sDatabases.push_back(this);
}

// From here on the database can't be found by id or path. The libraries are destroyed after this,
// but before the other members, since mDesignLibs is declared last; so they can still use the path
// and the settings.
Database::~Database() { std::erase(sDatabases, this); }

bool Database::Open(OpenMode mode) {
    const bool isOpen = Guarded(k_Open, false, [&] {
        if (!IsTOV())
            throw tov::Exception{AString::Format(L"There is no valid tov located at %s.", mPath),
                                 tov::Exception::kError};
        ReadConfig();
        // Set before the libraries are opened, because OpenDesignLibs lowers it to kRead when the
        // locks can't be had.
        mOpenMode = mode;
        if (OpenDesignLibs(mode, false)) return true;
        Close();
        return false;
    });
    if (!isOpen) mOpenMode = kClosed;
    return isOpen;
}

// The DesignLib objects stay in mDesignLibs. They go when OpenDesignLibs runs again or the
// database is destroyed.
bool Database::Close() {
    HvxDebug(0, L"TOV: Begin closing database %s.\n", mPath);
    for (const std::unique_ptr<DesignLib>& lib : mDesignLibs) {
        if (lib) lib->Close(/*removeAutoSave=*/false);
    }
    HvxDebug(0, L"TOV: Closing database %s succeeded.\n", mPath);
    return true;
}

bool Database::IsTOV() const {
    return Guarded(k_IsTOV, false,
                   [&] { return files::Exists(mDirectory / DesignLib::GetListName(DesignLib::kLayout)); });
}

void Database::ReadConfig() {
    // Far above all real ids. Tables have a place for every id up to the highest, so a wrong id in the file must not
    // make them huge.
    constexpr int k_MaxId = 65535;

    const LongFileName file(L".config", mPath);
    if (!LFN_Exists(file)) return;
    const io::CBlock config = io::CBlock::ReadFile(file);
    const io::CBlock* highestIds = config.FindBlock(L"ProdPropMaxAttrId");
    if (!highestIds) return;
    for (const io::CBlock_item& item : highestIds->Items()) {
        int product;
        if (!item.AsValue() || !item.GetItemName().IsNumber(product) || product < 0 || product > k_MaxId) continue;
        int highest = -1;
        item.AsValue()->Query(highest);
        // Products that the file skips get -1. With the initial three entries, an item "4" with
        // the value 20 makes the table five long: entry 3 is -1 and entry 4 is 20. Entries that
        // the file doesn't name keep their values.
        if (mMaxAttributeIds.size() <= size_t(product)) mMaxAttributeIds.resize(size_t(product) + 1, -1);
        mMaxAttributeIds[size_t(product)] = std::min(highest, k_MaxId);
    }
    mProdPropTables = {};  // they were made for the former ids
}

bool Database::OpenDesignLibs(OpenMode mode, bool autoSave) {
    // Cleared first, so that CanRemoveAutoSave says no while the loop below drops former
    // libraries, and also if this attempt fails.
    mHasOpened = false;
    mHasOpened = Guarded(k_OpenDesignLibs, false, [&] {
        // Restoring needs all three lists. Otherwise just the layout list is required, and a kind
        // without a list keeps a null pointer.
        for (const DesignLib::Kind kind : k_Kinds) {
            // The division binds tighter than the plus, so the sign is added to the whole path, as
            // in "layout.def+".
            const files::Path list = mDirectory / DesignLib::GetListName(kind) + (autoSave ? "+" : "");
            mDesignLibs[kind].reset();  // closes what an earlier attempt left open
            if (files::Exists(list))
                mDesignLibs[kind] = std::make_unique<DesignLib>(*this, list, kind);
            else if (autoSave || kind == DesignLib::kLayout)
                return false;
        }
        CollectLibDirs();
        // The mode is settled before anything is loaded, so that the host gets everything only once.
        if ((mode == kWrite || autoSave) && !LockForWriting()) {
            if (autoSave) return false;  // rather than restore only some of the libraries
            // LockForWriting has closed everything, so the libraries can now be opened for
            // reading. The local mode goes to them, and mOpenMode tells the caller that writing
            // isn't possible.
            mode = mOpenMode = kRead;
        }

        // A kind without a library counts as opened.
        const auto open = [&](DesignLib::Kind kind) {
            DesignLib* lib = GetDesignLib(kind);
            return !lib || lib->Open(mode, autoSave);
        };
        // Footprints and layouts refer to the padstacks, but can do without.
        const LayoutView* padstacks = open(DesignLib::kPadstack) ? GetPadstackLayoutView() : nullptr;
        if (padstacks) ReadPadstackDefs(padstacks->GetDesign());
        if (!open(DesignLib::kFootprint) || !open(DesignLib::kLayout)) return false;
        // Runs after all kinds are open, so a postponed cell can use cells of any library.
        for (const std::unique_ptr<DesignLib>& lib : mDesignLibs)
            if (lib && !lib->LoadPostponedCells()) return false;
        // No check for null is needed here, since restoring has returned early if a list was
        // missing.
        if (autoSave) std::ranges::for_each(mDesignLibs, [](const auto& lib) { lib->StoreRestoredList(); });
        BindInstanceMasters();
        return true;
    });
    return mHasOpened;
}

bool Database::CanRemoveAutoSave() const {
    return mHasOpened &&
           std::ranges::none_of(mDesignLibs, [](const auto& lib) { return lib && lib->IsWrittenElsewhere(); });
}

void Database::BindInstanceMasters() {
    for (const std::unique_ptr<DesignLib>& lib : mDesignLibs) {
        if (!lib) continue;
        // Relies on loaded cells having a layout view, which Cell::Load gives them.
        for (const Cell* cell : lib->GetLoadedCells()) cell->GetLayoutView()->BindInstanceMasters();
    }
}

void Database::CollectLibDirs() {
    for (const files::Entry& entry : files::List(mDirectory)) {
        // Links are taken for folders. Whether a link really leads to one matters only when a list names it.
        if (entry.kind != files::Kind::kFolder && entry.kind != files::Kind::kLink) continue;
        if (oaString(entry.name).isEqual(k_Lock, /*ignoreCase=*/true)) continue;
        const AString name(entry.name, i18n::kUTF8);
        for (const DesignLib::Kind kind : k_Kinds) {
            const bool fits = kind == DesignLib::kLayout || name.Match(DesignLib::GetNamePrefix(kind) + AString(L"*"));
            // A folder with the footprint prefix goes to the layouts when there is no footprint
            // list, because the loop then simply goes on.
            if (!fits || !mDesignLibs[kind]) continue;
            mDesignLibs[kind]->AddOALib(name, entry.path);
            break;
        }
    }
}

bool Database::LockForWriting() {
    // Stops at the first library that can't be locked. Close then gives back the locks that were
    // already taken.
    if (std::ranges::all_of(mDesignLibs, [](const auto& lib) { return !lib || lib->LockForWriting(); })) return true;
    Close();
    return false;
}

LayoutView* Database::GetPadstackLayoutView() const {
    const DesignLib* padstacks = GetDesignLib(DesignLib::kPadstack);
    const Cell* cell = padstacks ? padstacks->GetFirstCell() : nullptr;
    return cell ? cell->GetLayoutView() : nullptr;
}

AString Database::DecodeOAString(std::string_view text) const {
    // Version 2.3 is the first that reads UTF-8. With 2.2, or without a host, the system encoding
    // is used.
    const bool isUTF8 = mHostDatabase && mHostDatabase->IsVersionAtLeast(2, 3);
    return {text, isUTF8 ? i18n::kUTF8 : i18n::kSystem};
}

AString DecodeOAString_G(std::string_view text, const Database* database) {
    if (!Assert(database, "version based decoding failed due to null object")) return {text, i18n::kSystem};
    return database->DecodeOAString(text);
}

oaScalarName Database::GetOALibName(const oaScalarName& stored) const { return std::to_string(mId) + "_" + stored; }

oaScalarName Database::GetLibNameFromOA(const oaScalarName& opened) const {
    // The prefix includes the underscore, so database 1 strips "1_layout1" to "layout1" but leaves
    // "10_layout1" alone.
    const std::string prefix = GetOALibName({});
    return opened.starts_with(prefix) ? oaScalarName(opened.substr(prefix.size())) : opened;
}

bool Database::Delete() {
    return Guarded(k_Delete, false, [&] {
        if (!files::Exists(mDirectory)) return false;
        for (const files::Entry& entry : files::List(mDirectory)) {
            if (entry.name != k_Lock) files::Delete(entry.path);
        }
        // Looks at the directory again, so the result tells what is really left and not which
        // deletions were tried.
        return HoldsOnlyLock(mDirectory);
    });
}

bool Database::HoldsOnlyLock(const files::Path& directory) {
    try {
        return std::ranges::all_of(files::List(directory),
                                   [](const files::Entry& entry) { return entry.name == k_Lock; });
    } catch (const files::Error&) {
        // A directory that can't be read must not pass for an empty one.
        return false;
    }
}

bool Database::CleanLockFiles(const files::Path& directory) {
    if (directory == files::Path()) return false;
    return Guarded(k_CleanLockFiles, false, [&] {
        if (files::GetKind(directory) != files::Kind::kFolder) return true;
        bool isSearched = true;
        for (const files::Entry& entry : files::List(directory)) {
            // With &= the call is made even after an earlier failure, and each level has its own
            // guard, so one bad folder doesn't keep its neighbours from being searched.
            if (entry.kind == files::Kind::kFolder)
                isSearched &= CleanLockFiles(entry.path);
            else if (AString(entry.name, i18n::kUTF8).MatchNoCase(L"*cdslck"))
                files::Delete(entry.path);
        }
        return isSearched;
    });
}

Database* Database::FindById(int id) {
    const auto found = std::ranges::find(sDatabases, id, &Database::GetId);
    return found == sDatabases.end() ? nullptr : *found;
}

Database* Database::FindByPath(const AString& path) {
    // Compares the paths as text, ignoring case: "C:/a" doesn't find a database made with "C:/a/".
    // If several match, the oldest is returned.
    const auto found =
        std::ranges::find_if(sDatabases, [&](const Database* each) { return each->mPath.CompareNoCase(path) == 0; });
    return found == sDatabases.end() ? nullptr : *found;
}

}  // namespace ponx
