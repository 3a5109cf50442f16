#pragma once

#include <memory>
#include <vector>

#include "DesignLib.h"

namespace ponx {

// One OpenAccess library: a directory with a technology database and a design for each cell view. It owns the cells
// that it made of them.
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
    // A list named it, or it was opened or created here. Other directories are libraries by their names at most.
    bool IsMember() const { return mIsMember; }
    void MarkAsMember() { mIsMember = true; }
    oaLib* GetLib() const { return mLib; }  // null while closed
    oaTech* GetTech() const;                // null while closed, and without a technology database

    // Takes the write lock and loads nothing; Open or Close comes next. False when it isn't to be had.
    bool LockForWriting();
    // Loads a cell for each cell view. False when it is open already or doesn't open; once cells are being loaded it
    // stays open also then. `recover` restores the auto-saved technology database and designs.
    bool Open(OpenMode mode, bool recover);
    // Closes the designs too; the cells stay. True when nothing is open afterwards.
    bool Close(bool removeTechAutoSave);

    bool CreateOALib();  // a new library on disk, with an empty technology database; it is open then
    // Deletes the cells and the library's directory, which must lie in the database's; false when it is still there.
    bool Destroy();
    bool RecoverAutoSave();  // saves the technology database and all open designs

    // The cell stays here even if it doesn't load; only loaded ones are found in the design library. Without a design
    // there is nothing to load.
    Cell& CreateCell(const AString& name, oaDesign* design);
    const std::vector<std::unique_ptr<Cell>>& GetCells() const { return mCells; }
    void DeleteCells();  // closes their designs, and takes them out of the design library
    // Whether a list has to name this library: it is a padstack library, or has a cell with a view (and a name).
    bool HasLiveCells(bool skipReleased) const;
    int GetNextCellNumber() const { return mNextCellNumber; }  // one more than the highest n of cells "celln"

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
    bool mIsOnlyLocked = false;                 // open, but nothing else
    std::vector<std::unique_ptr<Cell>> mCells;  // in order of creation
    int mNextCellNumber = 0;
};

}  // namespace ponx
