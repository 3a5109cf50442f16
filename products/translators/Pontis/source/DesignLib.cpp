/*
 * Matches the libraries that a stored list names with those known here, opens, locks and closes
 * them, and keeps the list and an index of cells up to date. Open resolves the entries through
 * FindListed and then opens what it found, while cells put into mPostponed wait for
 * LoadPostponedCells. WriteLibDefList merges the libraries in mLibByNameMap with the list at
 * mPath, and StoreRestoredList uses it once mPath points to the normal list. AddCell, RemoveCell
 * and SetCellNameReleased maintain the maps by name and by id together with the counters from
 * which free names and ids are taken.
 */
#include "DesignLib.h"

#include <algorithm>
#include <system_error>

#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"
#include "HandlerSet.h"
#include "OALibMgr.h"
#include "plinth/Report.h"

namespace ponx {

namespace {

constexpr char k_File[] = "products/translators/Pontis/source/DesignLib";
constexpr AssertSource Assert{k_File};
constinit HandlerSite k_Open{"ponx::DesignLib::Open", k_File, 65};
constinit HandlerSite k_GetICellUniqueName{"ponx::DesignLib::GetICellUniqueName", k_File, 105};
constinit HandlerSite k_CanBeDeleted{"ponx::DesignLib::CanBeDeleted", k_File, 234};
constinit HandlerSite k_Close{"ponx::DesignLib::Close", k_File, 554};

constexpr std::wstring_view k_NotInCellNames = L"\\/:*?\"<>|";

bool IsNotInCellNames(wchar_t c) { return k_NotInCellNames.find(c) != k_NotInCellNames.npos; }

// Whether a library lies at a path outside the database. A server may be out of reach, and the database still opens:
// then `refusal` says why the system can't tell. But what is there and may not be read stays an error.
bool IsLibraryElsewhere(const files::Path& path, AString& refusal) {
    try {
        return oaLib::exists(path);
    } catch (const oaException& error) {
        const std::error_code code(static_cast<int>(error.getLastOSError()), std::system_category());
        // An exception without a system error code says nothing about whether the path can be
        // reached, so it goes on to the caller just like a denied access.
        if (!code || code == std::errc::permission_denied) throw;
        refusal = AString(error.getText(), i18n::kUTF8);
        return false;
    }
}

// As the deleter of a unique_ptr this closes a library on every way out of a scope, also when an
// exception passes through. It doesn't delete the object itself.
struct CloseLib {
    void operator()(oaLib* lib) const { lib->close(); }
};

}  // namespace

const char* DesignLib::GetListName(Kind kind) {
    // Indexed by Kind, so the order must follow the values of that enumeration. The same goes for
    // the prefixes below.
    constexpr const char* k_Names[] = {"padstack.def", "footprint.def", "layout.def"};
    return k_Names[kind];
}

const wchar_t* DesignLib::GetNamePrefix(Kind kind) {
    constexpr const wchar_t* k_Prefixes[] = {L"padstack", L"footprint", L"layout"};
    return k_Prefixes[kind];
}

DesignLib::DesignLib(Database& database, const files::Path& listPath, Kind kind)
    : mDatabase(database), mPath(listPath), mKind(kind) {}

// Defined here because OALibMgr is only declared in the header, and destroying the map of
// unique_ptrs needs the complete type.
DesignLib::~DesignLib() = default;

OALibMgr* DesignLib::AddOALib(const AString& name, const files::Path& directory) {
    // The pointer has been moved away by then, so the library is looked up again by its name.
    return AddOALib(std::make_unique<OALibMgr>(*this, name, directory)) ? FindOALib(name) : nullptr;
}

bool DesignLib::AddOALib(std::unique_ptr<OALibMgr> lib) {
    // Copied first, since the name is still needed after ownership has passed to the map. When the
    // name is taken, the map keeps its old entry and the new library is destroyed with the
    // parameter.
    const AString name = lib->GetName();
    if (!Assert(mLibByNameMap.try_emplace(name, std::move(lib)).second, "lib with this name already exist."))
        return false;
    CountLibName(name);
    return true;
}

void DesignLib::CountLibName(const AString& name) {
    int number;
    // Cuts off as many characters as the prefix has and counts the rest if it is a number:
    // "layout3" gives 3, which raises the counter to 4 unless it is higher already.
    if (name.Mid(AString(GetNamePrefix(mKind)).size()).IsNumber(number)) RaiseNextNumber_G(mNextLibNumber, number);
}

OALibMgr* DesignLib::FindOALib(const AString& name) const {
    const auto found = mLibByNameMap.find(name);
    return found == mLibByNameMap.end() ? nullptr : found->second.get();
}

AString DesignLib::GetNextLibName() const {
    return AString::Format(L"%s%d", AString(GetNamePrefix(mKind)), mNextLibNumber);
}

bool DesignLib::LockForWriting() {
    const std::unique_ptr<oaLibDefList> list = GetLibDefList();
    // Entries that aren't known here and libraries outside the database pass without a lock. The
    // search stops at the first failure and keeps the locks taken so far, which is why the caller
    // has to call Close then.
    return !list || std::ranges::all_of(list->members, [&](const oaLibDef& def) {
        OALibMgr* lib = FindOALib(AString(def.name, i18n::kUTF8));
        return !lib || lib->IsExternal() || lib->LockForWriting();
    });
}

bool DesignLib::Open(OpenMode mode, bool recover) {
    const std::unique_ptr<oaLibDefList> list = GetLibDefList();
    if (!list) {
        // During a restore this failure is passed on silently, because the normally saved data can
        // still be opened instead.
        if (HasFallback(recover)) return false;
        return ReportError(k_Open, L"The list of libraries can't be read: " + AString(mPath.GetText(), i18n::kUTF8));
    }
    // All entries are resolved before the first library is opened. So even if opening stops
    // halfway, the later libraries are already marked as members of the list.
    std::vector<OALibMgr*> listed;
    for (const oaLibDef& def : list->members) {
        AString refusal;
        if (OALibMgr* lib = FindListed(def, refusal)) {
            listed.push_back(lib);
        } else {
            Warn_F(k_Open, DescribeMissing(def, refusal));
            CountLibName(AString(def.name, i18n::kUTF8));  // it may come back
        }
    }
    for (OALibMgr* lib : listed) {
        if (!(lib->IsExternal() ? lib->Open(kRead, /*recover=*/false) : lib->Open(mode, recover))) return false;
    }
    for (const Cell* cell : GetLoadedCells()) Assert(cell->GetUId() >= 0, "dsgnuid >= 0");
    // Reached only when every listed library has opened. After a failure the flag keeps its former
    // value, so a failed first attempt doesn't entitle Close to delete auto-saved data.
    mHasWritten = mode == kWrite || recover;
    return true;
}

bool DesignLib::LoadPostponedCells() {
    // The queue is emptied before the first cell is loaded, so no entry is ever loaded twice.
    // After a failure the remaining cells are neither loaded nor queued any more.
    return std::ranges::all_of(std::exchange(mPostponed, {}), [](const PostponedCell& each) {
        return each.library->LoadPostponedCell(each.name, each.design);
    });
}

// The library in the database's directory that has the name, or else the one at the absolute path; or null. If the
// system can't look there, `refusal` says why.
OALibMgr* DesignLib::FindListed(const oaLibDef& def, AString& refusal) {
    const AString name(def.name, i18n::kUTF8);
    OALibMgr* lib = FindOALib(name);
    // A known library of that name wins, whatever path the list gives. Only an absolute path is
    // looked up on disk; a relative one that isn't known here counts as missing.
    if (!lib && IsAbsolutePath_G(def.path) && IsLibraryElsewhere(def.path, refusal)) {
        // This can't give null, since the name was just found to be free.
        lib = AddOALib(name, def.path);
        lib->MarkAsExternal();
    }
    if (lib) lib->MarkAsMember();
    return lib;
}

// Says why a listed library wasn't found. A common reason is a list of the wrong kind: a directory's name alone decides
// which kind of library it is.
AString DesignLib::DescribeMissing(const oaLibDef& def, const AString& refusal) const {
    const AString name(def.name, i18n::kUTF8);
    if (!refusal.empty()) return AString::Format(L"The listed library %s is left out: %s", name, refusal);
    // Finds the library among the other kinds. If the layout list names "padstack1" and that is a
    // known padstack library, the text says that its directory must not begin with "padstack". If
    // the footprint list names a layout library "abc", it says that the directory must begin with
    // "footprint".
    for (const Kind kind : {kPadstack, kFootprint, kLayout}) {
        const DesignLib* other = mDatabase.GetDesignLib(kind);
        if (!other || !other->FindOALib(name) || IsAbsolutePath_G(def.path)) continue;
        return AString::Format(L"The listed library %s is left out: its directory must %s with %s.", name,
                               mKind == kLayout ? L"not begin" : L"begin",
                               GetNamePrefix(mKind == kLayout ? kind : mKind));
    }
    if (!IsAbsolutePath_G(def.path))
        return AString::Format(L"The listed library %s is left out: there is no directory of its name.", name);
    return AString::Format(L"The listed library %s is not at %s and is left out.", name,
                           AString(def.path, i18n::kUTF8));
}

// A library elsewhere may be away for a time, but one of the database's own whose directory is missing doesn't come
// back.
bool DesignLib::IsDeleted(const oaLibDef& def) const {
    return !IsAbsolutePath_G(def.path) && !files::Exists(mDatabase.GetDirectory() / def.path);
}

bool DesignLib::IsWrittenElsewhere() const {
    return std::ranges::any_of(mLibByNameMap, [&](const auto& entry) {
        const OALibMgr& lib = *entry.second;
        // A library whose write lock is held by this process can't be written by another one, so
        // it needs no probe.
        if (lib.IsExternal() || !lib.IsMember() || (lib.GetLib() && lib.GetLib()->hasWriteLock())) return false;
        // The probe gets a name of its own instead of the library's, and is closed again when the
        // lambda returns. A library that can't be opened counts as not written.
        const std::unique_ptr<oaLib, CloseLib> probe(oaLib::open(mDatabase.GetOALibName("+"), lib.GetDirectory()));
        return probe && !probe->getAccess('a');
    });
}

// The conditions are checked in order: without `removeAutoSave` the flag mHasWritten stays set for
// a later call, but with it the flag is cleared even if CanRemoveAutoSave then refuses.
bool DesignLib::Close(bool removeAutoSave) {
    // Only the first time: another process may have auto-saved since then.
    removeAutoSave = removeAutoSave && std::exchange(mHasWritten, false) &&
                     Guarded(k_Close, false, [&] { return mDatabase.CanRemoveAutoSave(); });
    if (removeAutoSave) files::Delete(mDatabase.GetDirectory() / GetListName(mKind) + "+");
    // The entries hold plain pointers to libraries and designs, so they must not outlive the
    // closing below.
    mPostponed.clear();
    bool isClosed = true;
    // Each library is guarded separately and the results are combined without a shortcut, so one
    // that fails doesn't keep the others from being closed.
    for (const auto& entry : mLibByNameMap)
        isClosed &= Guarded(k_Close, false, [&] { return entry.second->Close(removeAutoSave); });
    return isClosed;
}

bool DesignLib::CanBeDeleted() const {
    return Guarded(k_CanBeDeleted, false, [&] {
        const std::unique_ptr<oaLibDefList> list = GetLibDefList();
        // Without a readable list, deletion is allowed only if there is no list at all. One that
        // exists but can't be read might name libraries in use.
        if (!list) return !files::Exists(mPath);
        for (const oaLibDef& def : list->members) {
            const oaScalarName openedName = mDatabase.GetOALibName(def.name);
            if (oaLib::find(openedName)) return false;
            // A relative path counts from the directory of the list, an absolute one stands for
            // itself.
            const oaString folder = IsAbsolutePath_G(def.path) ? "" : mPath.GetFolder().GetText() + "/";
            const std::unique_ptr<oaLib, CloseLib> lib(oaLib::open(openedName, folder + def.path));
            if (!lib) continue;
            // Opening for reading first tells two failures apart: an unreadable technology
            // database blocks nothing, whereas a refusal to open it for appending leaves the
            // lambda as an exception and makes the answer false.
            try {
                oaTech::open(lib.get(), 'r')->close();
            } catch (const oaException&) {
                continue;  // nobody can work with a library whose technology database is unreadable
            }
            oaTech::open(lib.get(), 'a')->close();  // throws while another process writes
        }
        return true;
    });
}

bool DesignLib::RecoverAutoSave() {
    return std::ranges::all_of(
        mLibByNameMap, [](const auto& entry) { return entry.second->IsExternal() || entry.second->RecoverAutoSave(); });
}

void DesignLib::StoreRestoredList() {
    // Must be read before mPath changes below, since GetLibDefList reads whatever list mPath
    // names.
    const std::unique_ptr<oaLibDefList> restored = GetLibDefList();
    if (!restored) return;
    // From here on mPath names the normal list. WriteLibDefList therefore merges with that one,
    // which keeps the libraries that it alone names.
    mPath = mDatabase.GetDirectory() / GetListName(mKind);
    oaLibDefList list(mPath);
    WriteLibDefList(list, /*skipReleased=*/false);
    // A library that only the auto-saved list names may be on a server that is away.
    for (const oaLibDef& def : restored->members) {
        if (!IsDeleted(def) && !std::ranges::count(list.members, def.name, &oaLibDef::name))
            list.members.push_back(def);
    }
    // Entries that aren't open here count too, so that GetNextLibName doesn't hand out a name that
    // the list already uses.
    for (const oaLibDef& def : list.members) CountLibName(AString(def.name, i18n::kUTF8));
    list.save();
}

std::unique_ptr<oaLibDefList> DesignLib::GetLibDefList() const { return oaLibDefList::get(mPath); }

void DesignLib::WriteLibDefList(oaLibDefList& list, bool skipReleased) const {
    list.members.clear();
    for (const auto& [name, lib] : mLibByNameMap) {
        if (!lib->IsMember() || !lib->HasLiveCells(skipReleased)) continue;
        const oaString stored = AStringToOAString_G(name);
        // The database's own libraries are stored with their name as a relative path, such as
        // "layout1", and the others with an absolute path. IsDeleted and FindListed rely on this
        // difference.
        list.members.push_back({stored, lib->IsExternal() ? lib->GetDirectory().GetAbsolute().GetText() : stored});
    }
    // Listed libraries that aren't open here stay, unless they were deleted: a server may be away, or another process
    // may have added them.
    if (const std::unique_ptr<oaLibDefList> stored = GetLibDefList()) {
        for (const oaLibDef& def : stored->members) {
            const OALibMgr* lib = FindOALib(AString(def.name, i18n::kUTF8));
            // Members were dealt with in the loop above. One that was left out there for lack of
            // live cells must not come back through the stored list.
            if (lib && lib->IsMember()) continue;
            if ((lib && files::Exists(lib->GetDirectory())) || !IsDeleted(def)) list.members.push_back(def);
        }
    }
    // Nothing is auto-saved of the database's own libraries that aren't open here, so restoring would fail at them.
    if (list.getFullPath().GetName().ends_with('+')) {
        std::erase_if(list.members, [&](const oaLibDef& def) {
            const OALibMgr* lib = FindOALib(AString(def.name, i18n::kUTF8));
            // Of the libraries known here, an external one may stay even when it isn't open, but
            // one of the database's own needs an open library.
            if (lib) return !lib->IsExternal() && !lib->GetLib();
            // Restoring takes a directory of that name here, whatever the path.
            return !IsAbsolutePath_G(def.path) || files::Exists(mDatabase.GetDirectory() / def.name);
        });
    }
    // The members come partly from the map and partly from the stored list; sorting makes their
    // order depend on the names alone.
    std::ranges::sort(list.members, {}, &oaLibDef::name);
}

void DesignLib::AddCell(Cell& cell) {
    const AString& name = cell.GetName();
    if (!Assert(!name.empty(), "!name.empty()")) return;
    // Replaces an earlier cell of the same name, which from then on is found only by its id or
    // through its library.
    mCellByNameMap[name] = &cell;
    const int dsgnuid = cell.GetUId();
    if (dsgnuid < 0) return;
    // The access creates a null entry when the id is new, so anything else means that the id was
    // in use. That is reported, and the new cell takes the entry over.
    Cell*& entry = mCellByUIdMap[dsgnuid];
    Assert(!entry, "mCellByUIdMap.find(dsgnuid) == mCellByUIdMap.end()");
    entry = &cell;
    RaiseNextNumber_G(mNextCellUId, dsgnuid);
}

bool DesignLib::RemoveCell(Cell& cell) {
    if (!cell.GetLayoutView()) return false;
    auto found = mCellByUIdMap.find(cell.GetUId());
    if (found == mCellByUIdMap.end())  // the cell of a padstack library loses its id when its design is closed
        found = std::ranges::find(mCellByUIdMap, &cell, &decltype(mCellByUIdMap)::value_type::second);
    // The id may belong to another cell by now, whose entry must stay.
    if (Assert(found != mCellByUIdMap.end(), "Cell not in by id map.") && found->second == &cell)
        mCellByUIdMap.erase(found);
    return SetCellNameReleased(cell, true);
}

Cell* DesignLib::FindCell(const AString& name) const {
    const auto found = mCellByNameMap.find(name);
    return found == mCellByNameMap.end() ? nullptr : found->second;
}

Cell* DesignLib::FindCell(int uid) const {
    const auto found = mCellByUIdMap.find(uid);
    return found == mCellByUIdMap.end() ? nullptr : found->second;
}

Cell* DesignLib::GetFirstCell() const { return mCellByNameMap.empty() ? nullptr : mCellByNameMap.begin()->second; }

std::vector<Cell*> DesignLib::GetLoadedCells() const {
    std::vector<Cell*> cells;
    for (const auto& [name, cell] : mCellByNameMap) cells.push_back(cell);
    for (const auto& [name, lib] : mLibByNameMap) {
        for (const std::unique_ptr<Cell>& cell : lib->GetCells()) {
            // A cell that its name leads to was already taken from the index. This test keeps it
            // from appearing twice.
            if (FindCell(cell->GetName()) != cell.get()) cells.push_back(cell.get());
        }
    }
    std::erase_if(cells,
                  [](const Cell* cell) { return !cell->GetLayoutView() || !cell->GetLayoutView()->GetDesign(); });
    return cells;
}

Cell* DesignLib::GetCell(AString name, bool create, bool failIfExists) const {
    // Neither the name nor the flags matter here, and the result is null as long as the library
    // has no cell.
    if (mKind == kPadstack) return GetFirstCell();
    // An empty name is replaced by the first free automatic one, starting at TOVCELLAUTONAME0, so
    // the lookup below finds nothing for it.
    for (int number = 0; name.empty(); ++number) {
        const AString candidate = AString::Format(L"TOVCELLAUTONAME%d", number);
        if (!FindCell(candidate)) name = candidate;
    }
    Cell* cell = FindCell(name);
    if (cell ? failIfExists : create && !IsValidCellName(name)) throw tov::Exception{L"Design with this name exists."};
    Assert(cell || !create, "0");
    return cell;
}

bool DesignLib::RenameCell(Cell& cell, const AString& name) {
    if (!cell.GetLayoutView()) return false;
    // Names differing only in case are equal in the index, so such a change counts as done and the
    // old spelling stays.
    if (cell.GetName().CompareNoCase(name) == 0) return true;
    // Must come before the new name is set, because the index entry is found through the cell's
    // present name.
    SetCellNameReleased(cell, true);
    cell.mName = name;
    // A cell whose name was released stays out of the index under its new name as well. If another
    // cell has the new name, that one keeps its entry.
    if (!cell.IsNameReleased()) SetCellNameReleased(cell, false);
    return true;
}

bool DesignLib::SetCellNameReleased(Cell& cell, bool release) {
    // An existing entry is left alone, so the result is true when the name was free or already led
    // to this cell.
    if (!release) return mCellByNameMap.try_emplace(cell.GetName(), &cell).first->second == &cell;
    const AString& name = cell.GetName();
    // The name is missing from the index or leads to another cell, so there is nothing to take
    // out.
    if (FindCell(name) != &cell) return true;
    mCellByNameMap.erase(name);
    // A freed name such as "base_3" is the next one for its base.
    const size_t end = std::min(std::wstring_view(name).rfind(L'_'), name.size());
    // For "base_3" the underscore is at 4, which gives the base "base" and the number "3". If the
    // counter of that base stood at 5, it goes back to 3.
    const auto next = mNextNumbers.find(name.Mid(0, end));
    int number;
    // Counters start at 1, so freeing "base_0" changes none. A base without a counter needs no
    // entry, since its search would begin at 1 anyway.
    if (next != mNextNumbers.end() && name.Mid(end + 1).IsNumber(number) && number > 0)
        next->second = std::min(next->second, number);
    return true;
}

bool DesignLib::IsValidCellName(const AString& name) const {
    // Only layout names are restricted; for the other kinds even an empty name passes.
    return mKind != kLayout || (!name.empty() && std::ranges::none_of(std::wstring_view(name), IsNotInCellNames));
}

AString DesignLib::MakeValidCellName(const AString& name) const {
    std::wstring valid{std::wstring_view(name)};
    // "a/b:c" becomes "a_b_c". Different names can become equal this way, and an empty name stays
    // empty, so the result may still be taken or not allowed.
    if (mKind == kLayout) std::ranges::replace_if(valid, IsNotInCellNames, L'_');
    return valid;
}

AString DesignLib::GetICellUniqueName(const AString& base) const {
    // If the search fails with an exception, the base itself is returned as it was given.
    return Guarded(k_GetICellUniqueName, base, [&] { return MakeFreeCellName(base.empty() ? L"tovcell" : base, 1); });
}

AString DesignLib::MakeFreeCellName(const AString& base, int firstNumber) const {
    const auto getName = [&](int number) { return AString::Format(L"%s_%d", base, number); };
    if (firstNumber == 0 && !FindCell(getName(0))) return getName(0);
    // The counter stays at the number that is returned, not behind it. So the name isn't reserved:
    // a second call gives the same one until a cell with it has been added.
    int& number = mNextNumbers.try_emplace(base, 1).first->second;
    while (FindCell(getName(number))) ++number;
    return getName(number);
}

}  // namespace ponx
