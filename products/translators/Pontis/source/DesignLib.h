#pragma once

#include <map>
#include <memory>
#include <vector>

#include "Schema.h"
#include "openaccess/oaLib.h"
#include "plinth/Text.h"

namespace ponx {

class Cell;
class Database;
class OALibMgr;

enum OpenMode { kClosed = 0, kRead = 1, kWrite = 2 };

// Keeps a counter of ids or names one above the highest number in use. The highest possible int is ignored, since no
// number lies above it.
inline void RaiseNextNumber_G(int& next, int used) {
    if (used >= next && used < std::numeric_limits<int>::max()) next = used + 1;
}

// The OpenAccess libraries of one kind, as a list in the database's directory names them, and an index of their cells.
//
// What always holds: cells in the index belong to the libraries here; a cell whose name is released is not found by
// name; a cell is found by its id only if that is 0 or more.
class DesignLib {
public:
    enum Kind { kPadstack = 0, kFootprint = 1, kLayout = 2 };
    static const char* GetListName(Kind kind);       // "layout.def"
    static const wchar_t* GetNamePrefix(Kind kind);  // "layout", with which names of libraries begin

    DesignLib(Database& database, const files::Path& listPath, Kind kind);
    ~DesignLib();
    DesignLib(const DesignLib&) = delete;
    DesignLib& operator=(const DesignLib&) = delete;

    Database& GetDatabase() const { return mDatabase; }
    Kind GetKind() const { return mKind; }

    // Whether there is something else to open when these libraries fail to open. That is so while auto-saved data is
    // being restored: the data that was saved normally is still there. The host isn't told of such a failure.
    bool HasFallback(bool recover) const { return recover && mKind != kPadstack; }

    // --- Libraries

    // Adds a library without opening it. Null or false when the name is taken.
    OALibMgr* AddOALib(const AString& name, const files::Path& directory);
    bool AddOALib(std::unique_ptr<OALibMgr> lib);    // a library that was made for this object
    OALibMgr* FindOALib(const AString& name) const;  // by its exact name; or null
    AString GetNextLibName() const;                  // a free one, such as "layout3"

    // Takes the write lock of each listed library that belongs to the database, and loads nothing. False when one can't
    // be had; then call Close.
    bool LockForWriting();
    // Opens the libraries of the list, which loads their cells, but leaves those without an id to LoadPostponedCells.
    // Libraries outside the database are only ever read, and left out with a warning when they are missing or out of
    // reach. Stops at the first that doesn't open and returns false; then call Close. `recover` restores auto-saved
    // data.
    bool Open(OpenMode mode, bool recover);
    // Another program stores its cells without an id, and the host chooses one. So they are loaded when all cells of
    // the database that have an id are there. False when one fails; then call Close.
    bool LoadPostponedCells();
    void PostponeCell(OALibMgr& library, const AString& name, oaDesign* design) {
        mPostponed.push_back({&library, name, design});
    }
    // Closes the libraries. If they were opened for writing, `removeAutoSave` also deletes their auto-saved technology
    // databases and the auto-saved list, unless Database::CanRemoveAutoSave forbids it. The list goes even when the
    // libraries are closed already. False when a library failed to close.
    bool Close(bool removeAutoSave);
    bool IsWrittenElsewhere() const;  // whether another process writes a listed library that belongs to the database
    bool CanBeDeleted() const;        // false while a library is open here, or open for writing elsewhere
    bool RecoverAutoSave();           // saves the open libraries that belong to the database

    std::unique_ptr<oaLibDefList> GetLibDefList() const;  // as stored; null when it can't be read
    // Replaces the members of `list` by the libraries that it has to name: see OALibMgr::HasLiveCells. What the stored
    // list names and isn't open here stays, such as libraries on a server that is away, but not libraries that were
    // deleted from the database's directory. So this throws when the system refuses to read that list. An auto-saved
    // list, whose name ends in "+", gets none of the database's own libraries that aren't open here. The caller saves
    // the new one. A library without cells isn't named, even if it was before: to keep its stackup, add it.
    void WriteLibDefList(oaLibDefList& list, bool skipReleased) const;
    // After restoring: the stored list gets what was restored. The other libraries that it names stay in it, also those
    // that have moved since the auto-save, and deleted ones leave it.
    void StoreRestoredList();

    // --- Cells. Names are compared without regard to case

    void AddCell(Cell& cell);     // under its name and id; FindCell returns the latest cell with a name
    bool RemoveCell(Cell& cell);  // false when it has no view
    Cell* FindCell(const AString& name) const;
    Cell* FindCell(int uid) const;
    Cell* GetFirstCell() const;  // in the order of names; or null
    const auto& GetCellsByName() const { return mCellByNameMap; }
    const auto& GetCellsByUId() const { return mCellByUIdMap; }
    // All cells with an open design: first those that are found by name, in the order of their names, then those whose
    // names were taken by others.
    std::vector<Cell*> GetLoadedCells() const;

    // Finds a cell by name; a padstack library always returns its one cell. Throws when `failIfExists` is set and the
    // cell exists. Cells can't be created here: with `create`, a missing cell gives null, or an exception when its name
    // isn't allowed.
    Cell* GetCell(AString name, bool create, bool failIfExists) const;

    // Gives a cell a new name; when another cell has it, this one isn't found by name.
    bool RenameCell(Cell& cell, const AString& name);
    // Takes the cell's name out of the index or puts it back; false when another cell has it.
    bool SetCellNameReleased(Cell& cell, bool release);

    // Names of layout cells can't have the characters \ / : * ? " < > |. A design can't have some other names either,
    // such as "Rev B.", so whoever creates one asks oaDesign::isValidName, too.
    bool IsValidCellName(const AString& name) const;
    AString MakeValidCellName(const AString& name) const;  // with '_' for each character that isn't allowed

    // "base_1", "base_2" and so on: the first that is free. The base itself is never returned.
    AString GetICellUniqueName(const AString& base) const;
    // The same, but with a `firstNumber` of 0 it tries "base_0" first. It stays quick when many cells share a base.
    AString MakeFreeCellName(const AString& base, int firstNumber) const;
    // One more than the highest id here. Ids are unique in the database, so a new cell needs the highest of these
    // numbers of all three kinds.
    int GetNextCellUId() const { return mNextCellUId; }

private:
    OALibMgr* FindListed(const oaLibDef& def, AString& refusal);
    AString DescribeMissing(const oaLibDef& def, const AString& refusal) const;
    bool IsDeleted(const oaLibDef& def) const;
    void CountLibName(const AString& name);  // GetNextLibName never returns it from then on

    struct PostponedCell {
        OALibMgr* library;
        AString name;
        oaDesign* design;
    };

    Database& mDatabase;
    std::vector<PostponedCell> mPostponed;
    std::map<AString, std::unique_ptr<OALibMgr>> mLibByNameMap;
    std::map<AString, Cell*, NoCaseLess> mCellByNameMap;
    std::map<int, Cell*> mCellByUIdMap;
    files::Path mPath;  // of the list
    Kind mKind;
    bool mHasWritten = false;  // opened for writing or restored, and not closed with `removeAutoSave` since then
    int mNextLibNumber = 0;
    int mNextCellUId = 0;
    // A number for each base. The names with lower numbers, from 1 on, are all taken.
    mutable std::map<AString, int, NoCaseLess> mNextNumbers;
};

}  // namespace ponx
