#include "Database.h"

#include <algorithm>
#include <filesystem>

#include "Cell.h"
#include "HandlerSet.h"
#include "plinth/Block.h"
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

constexpr DesignLib::Kind k_Kinds[] = {DesignLib::kPadstack, DesignLib::kFootprint, DesignLib::kLayout};
constexpr wchar_t k_Lock[] = L"lock";  // an entry of the directory that is no library

int sNextId = 0;
std::vector<Database*> sDatabases;  // that exist, in order of creation

}  // namespace

Database::Database(tovkern::IDatabase* host, const AString& path)
    : mPath(path), mDirectory(path), mId(sNextId++), mHostDatabase(host) {
    CFileUtilities::AddSlash(mDirectory);
    sDatabases.push_back(this);
}

Database::~Database() { std::erase(sDatabases, this); }

bool Database::Open(OpenMode mode) {
    const bool isOpen = Guarded(k_Open, false, [&] {
        if (!IsTOV()) throw tov::Exception{AString::Format(L"There is no valid tov located at %s.", mPath), 2};
        ReadConfig();
        const auto open = [&](OpenMode attempted) {
            mOpenMode = attempted;
            if (OpenDesignLibs(attempted, false)) return true;
            mOpenMode = kClosed;
            Close();
            return false;
        };
        return open(mode) || (mode == kWrite && open(kRead));
    });
    if (!isOpen) mOpenMode = kClosed;
    return isOpen;
}

bool Database::Close() {
    HvxDebug(0, L"TOV: Begin closing database %s.\n", mPath);
    for (const std::unique_ptr<DesignLib>& lib : mDesignLibs) {
        if (lib) lib->Close(false);
    }
    HvxDebug(0, L"TOV: Closing database %s succeeded.\n", mPath);
    return true;
}

bool Database::IsTOV() const {
    return Guarded(k_IsTOV, false, [&] {
        return !mDirectory.empty() && LFN_Exists(mDirectory + DesignLib::GetListName(DesignLib::kLayout));
    });
}

void Database::ReadConfig() {
    // Far beyond all real ids. For each id below the highest a name is looked up, so a wild one would cost hours.
    constexpr int k_MaxId = 65535;

    const LongFileName file(L".config", mDirectory);
    if (!LFN_Exists(file)) return;
    const io::CBlock config = io::CBlock::ReadFile(file);
    const io::CBlock* highestIds = config.FindBlock(L"ProdPropMaxAttrId");
    if (!highestIds) return;
    for (const io::CBlock_item& item : highestIds->Items()) {
        int product;
        if (!item.AsValue() || !item.GetItemName().IsNumber(product) || product < 0 || product > k_MaxId) continue;
        int highest = -1;
        item.AsValue()->Query(highest);
        if (mMaxAttributeIds.size() <= size_t(product)) mMaxAttributeIds.resize(size_t(product) + 1, -1);
        mMaxAttributeIds[size_t(product)] = std::min(highest, k_MaxId);
    }
    mProdPropTables = {};  // they go up to these ids
}

bool Database::OpenDesignLibs(OpenMode mode, bool autoSave) {
    return Guarded(k_OpenDesignLibs, false, [&] {
        for (const DesignLib::Kind kind : k_Kinds) {
            const AString list = mDirectory + DesignLib::GetListName(kind) + (autoSave ? L"+" : L"");
            mDesignLibs[kind].reset();  // closes what an earlier attempt left open
            if (LFN_Exists(list))
                mDesignLibs[kind] = std::make_unique<DesignLib>(*this, list, kind);
            else if (autoSave || kind == DesignLib::kLayout)
                return false;
        }
        if (!CollectLibDirs()) return false;

        const auto open = [&](DesignLib::Kind kind) {
            DesignLib* lib = GetDesignLib(kind);
            return !lib || lib->Open(mode, autoSave);
        };
        // Footprints and layouts refer to the padstacks, but can do without.
        const LayoutView* padstacks = open(DesignLib::kPadstack) ? GetPadstackLayoutView() : nullptr;
        if (padstacks) ReadPadstackDefs(padstacks->GetDesign());
        if (!open(DesignLib::kFootprint) || !open(DesignLib::kLayout)) return false;
        BindInstanceMasters();
        return true;
    });
}

void Database::BindInstanceMasters() {
    for (const std::unique_ptr<DesignLib>& lib : mDesignLibs) {
        if (!lib) continue;
        for (const Cell* cell : lib->GetLoadedCells()) cell->GetLayoutView()->BindInstanceMasters();
    }
}

bool Database::CollectLibDirs() {
    const std::vector<FolderEntry> entries = LFN_List(mDirectory);
    for (const FolderEntry& entry : entries) {
        if (!entry.isFolder || entry.name.CompareNoCase(k_Lock) == 0) continue;
        for (const DesignLib::Kind kind : k_Kinds) {
            const bool fits =
                kind == DesignLib::kLayout || entry.name.Match(DesignLib::GetNamePrefix(kind) + AString(L"*"));
            if (!fits || !mDesignLibs[kind]) continue;
            mDesignLibs[kind]->AddOALib(entry.name, mDirectory + entry.name);
            break;
        }
    }
    return !entries.empty();  // the lists are there, so none means that the directory can't be read
}

LayoutView* Database::GetPadstackLayoutView() const {
    const DesignLib* padstacks = GetDesignLib(DesignLib::kPadstack);
    const Cell* cell = padstacks ? padstacks->GetFirstCell() : nullptr;
    return cell ? cell->GetLayoutView() : nullptr;
}

AString Database::DecodeOAString(std::string_view text) const {
    const bool isUTF8 = mHostDatabase && mHostDatabase->IsVersionAtLeast(2, 3);
    return {text, isUTF8 ? i18n::kUTF8 : i18n::kSystem};
}

AString DecodeOAString_G(std::string_view text, const Database* database) {
    if (!Assert(database, "version based decoding failed due to null object")) return {text, i18n::kSystem};
    return database->DecodeOAString(text);
}

oaScalarName Database::GetOALibName(const oaScalarName& stored) const { return std::to_string(mId) + "_" + stored; }

oaScalarName Database::GetLibNameFromOA(const oaScalarName& opened) const {
    const std::string prefix = GetOALibName({});
    return opened.starts_with(prefix) ? oaScalarName(opened.substr(prefix.size())) : opened;
}

bool Database::Contains(const LongFileName& file) const {
    // Links on the way count as what they lead to. The last name may be a link, which is deleted as such.
    namespace fs = std::filesystem;
    fs::path path = file.GetNative();
    if (!path.has_filename()) path = path.parent_path();
    const fs::path name = path.filename();
    std::error_code noDirectory, noParent;
    const fs::path directory = fs::canonical(LongFileName(mDirectory).GetNative(), noDirectory);
    const fs::path parent = fs::canonical(path.has_parent_path() ? path.parent_path() : fs::path("."), noParent);
    if (noDirectory || noParent || name.empty() || name == "." || name == "..") return false;
    return std::ranges::mismatch(directory, parent).in1 == directory.end();
}

bool Database::Delete() {
    return Guarded(k_Delete, false, [&] {
        for (const FolderEntry& entry : LFN_List(mDirectory)) {
            if (entry.name != k_Lock) LFN_Delete(mDirectory + entry.name);
        }
        return HoldsOnlyLock(mDirectory);
    });
}

bool Database::HoldsOnlyLock(const AString& directory) {
    std::error_code error;
    std::filesystem::directory_iterator entry(LongFileName(directory).GetNative(), error), end;
    while (!error && entry != end && entry->path().filename() == k_Lock) entry.increment(error);
    return !error && entry == end;
}

bool Database::CleanLockFiles(const AString& directory) {
    return Guarded(k_CleanLockFiles, false, [&] {
        if (directory.empty()) return false;
        for (const FolderEntry& entry : LFN_List(directory)) {
            const LongFileName file(entry.name, directory);
            if (entry.isFolder) {
                if (!entry.isLink) CleanLockFiles(file.FilePath());
            } else if (entry.name.MatchNoCase(L"*cdslck")) {
                LFN_Delete(file);
            }
        }
        return true;
    });
}

Database* Database::FindById(int id) {
    const auto found = std::ranges::find(sDatabases, id, &Database::GetId);
    return found == sDatabases.end() ? nullptr : *found;
}

Database* Database::FindByPath(const AString& path) {
    const auto found =
        std::ranges::find_if(sDatabases, [&](const Database* each) { return each->mPath.CompareNoCase(path) == 0; });
    return found == sDatabases.end() ? nullptr : *found;
}

}  // namespace ponx
