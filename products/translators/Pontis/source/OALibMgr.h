#pragma once

#include <memory>
#include <vector>

#include "DesignLib.h"

namespace ponx {

// One OpenAccess library: a directory with a technology database and a design for each cell view. It owns the `Cell`
// that it makes of each cell view.
class OALibMgr {
public:
    OALibMgr(DesignLib& designLib, const AString& name, const files::Path& directory);
    ~OALibMgr();  // closes the library
    OALibMgr(const OALibMgr&) = delete;
    OALibMgr& operator=(const OALibMgr&) = delete;

    DesignLib& GetDesignLib() const { return mDesignLib; }
    const AString& GetName() const { return mName; }  // as stored
    const files::Path& GetDirectory() const { return mDirectory; }
    // A library that was not found in the database's directory under its own name is only ever read.
    bool IsExternal() const { return mIsExternal; }
    void MarkAsExternal() { mIsExternal = true; }
    // True once a list has named the library, or it was opened or created here. Other directories of the database may
    // be no libraries at all.
    bool IsMember() const { return mIsMember; }
    void MarkAsMember() { mIsMember = true; }
    oaLib* GetLib() const { return mLib; }  // null while closed
    oaTech* GetTech() const;                // null while closed, and without a technology database

    // Takes the write lock and loads nothing. Call Open or Close next. False when the lock can't be had.
    bool LockForWriting();
    // Loads a cell for each cell view, but leaves those without an id to DesignLib::LoadPostponedCells. False when the
    // library is open already, doesn't open, or fails while its cells are loaded. After a failure it may still be open.
    // `recover` restores the auto-saved technology database and designs.
    bool Open(OpenMode mode, bool recover);
    bool LoadPostponedCell(const AString& name, oaDesign* design);  // false when it fails
    // Closes the designs too; the cells stay. True when nothing is open afterwards.
    bool Close(bool removeTechAutoSave);

    bool CreateOALib();  // makes the library on disk, with an empty technology database, and opens it
    // Deletes the cells, and the library's directory if that lies in the database's. False when the directory is still
    // there.
    bool Destroy();
    bool RecoverAutoSave();  // saves the technology database and all open designs

    // Makes a cell and loads `design` into it, unless that is null. The cell stays here even if it doesn't load, but
    // the design library only finds loaded ones.
    Cell& CreateCell(const AString& name, oaDesign* design);
    const std::vector<std::unique_ptr<Cell>>& GetCells() const { return mCells; }
    void DeleteCells();  // closes their designs, and takes them out of the design library
    // Whether a list has to name this library: it is a padstack library, or has a loaded cell. With `skipReleased`,
    // cells whose names are released don't count.
    bool HasLiveCells(bool skipReleased) const;
    int GetNextCellNumber() const { return mNextCellNumber; }  // one above the highest n of all cells "cell<n>"

private:
    oaScalarName GetOALibName() const;
    bool OpenLib(OpenMode mode, bool recover);
    void OpenTech(OpenMode mode, bool recover);
    void LoadCellViews(const oaCell& cell, OpenMode mode, bool recover);
    oaDesign* OpenDesign(const oaScalarName& cell, const oaScalarName& view, OpenMode mode, bool recover);

    DesignLib& mDesignLib;
    AString mName;
    files::Path mDirectory;
    bool mIsExternal;
    bool mIsMember = false;
    oaLib* mLib = nullptr;
    bool mIsOnlyLocked = false;                 // LockForWriting opened it, and nothing is loaded yet
    std::vector<std::unique_ptr<Cell>> mCells;  // in order of creation
    int mNextCellNumber = 0;
};

}  // namespace ponx
