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

// Counters of ids and names are one more than the highest number used. The highest possible one leaves them alone.
inline void RaiseNextNumber_G(int& next, int used) {
    if (used >= next && used < std::numeric_limits<int>::max()) next = used + 1;
}

// The OpenAccess libraries of one kind, as a list in the database's directory names them, and an index of their cells.
//
// What always holds: cells in the index belong to the libraries here; a cell whose name is released is not found by
// name; only ids from 0 on are found.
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

    // Whether a failure here ends an attempt to restore auto-saved data. Then the host isn't told: what was saved can
    // still be opened.
    bool HasFallback(bool recover) const { return recover && mKind != kPadstack; }

    // --- Libraries

    // Adds a library without opening it. Null or false when the name is taken.
    OALibMgr* AddOALib(const AString& name, const files::Path& directory);
    bool AddOALib(std::unique_ptr<OALibMgr> lib);    // one that was made for this design library
    OALibMgr* FindOALib(const AString& name) const;  // exact; null: none
    AString GetNextLibName() const;                  // a free one, such as "layout3"

    // Takes the write locks of the database's libraries in the list, and loads nothing. False when one isn't to be had;
    // then close it.
    bool LockForWriting();
    // Opens the libraries of the list, which loads their cells. Libraries outside the database are only ever read.
    // False at the first that does not open; then close it. `recover` restores auto-saved data.
    bool Open(OpenMode mode, bool recover);
    bool Close(bool removeAutoSave);  // with the auto-saved list and technology databases; false when one failed
    bool CanBeDeleted() const;  // false while anybody has one of its libraries open for writing, or we have any open
    bool RecoverAutoSave();     // saves what was restored under its own names

    std::unique_ptr<oaLibDefList> GetLibDefList() const;  // as stored; null when it can't be read
    // Makes the members of the list anew from the libraries that hold cells; `skipReleased` leaves out cells without a
    // name. The caller saves the list.
    void WriteLibDefList(oaLibDefList& list, bool skipReleased) const;

    // --- Cells. Names are compared without regard to case

    void AddCell(Cell& cell);     // under its name and id; the latest cell of a name is the one found
    bool RemoveCell(Cell& cell);  // false when it has no view
    Cell* FindCell(const AString& name) const;
    Cell* FindCell(int uid) const;
    Cell* GetFirstCell() const;  // by name
    const auto& GetCellsByName() const { return mCellByNameMap; }
    const auto& GetCellsByUId() const { return mCellByUIdMap; }
    // All with an open design: those found by name, in that order, then those whose names others took.
    std::vector<Cell*> GetLoadedCells() const;

    // A cell by name; of a padstack library, always its one cell. Throws when it exists although `failIfExists`, and
    // when it is to be created under a name that is not allowed. Creating cells is not provided: null.
    Cell* GetCell(AString name, bool create, bool failIfExists) const;

    // Gives a cell a new name; when another cell has it, the cell is no longer found by name.
    bool RenameCell(Cell& cell, const AString& name);
    // Takes the cell's name out of the index or puts it back; false when another cell has it.
    bool SetCellNameReleased(Cell& cell, bool release);

    bool IsValidCellName(const AString& name) const;       // layout cells must be able to name files
    AString MakeValidCellName(const AString& name) const;  // with '_' for what isn't allowed

    // "base_1", "base_2" and so on: the first that is free. The base itself is never given.
    AString GetICellUniqueName(const AString& base) const;
    // The same from any number on; quick also for many cells of one name.
    AString MakeFreeCellName(const AString& base, int firstNumber) const;
    int GetNextCellUId() const { return mNextCellUId; }  // one more than the highest so far

private:
    OALibMgr* FindListed(const oaLibDef& def);
    AString DescribeMissing(const oaLibDef& def) const;

    Database& mDatabase;
    std::map<AString, std::unique_ptr<OALibMgr>> mLibByNameMap;
    std::map<AString, Cell*, NoCaseLess> mCellByNameMap;
    std::map<int, Cell*> mCellByUIdMap;
    files::Path mPath;  // of the list
    Kind mKind;
    int mNextLibNumber = 0;
    int mNextCellUId = 0;
    // By base name: below this number, and from 1 on, all names are taken.
    mutable std::map<AString, int, NoCaseLess> mNextNumbers;
};

}  // namespace ponx
