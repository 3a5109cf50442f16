#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <vector>

#include "DesignLib.h"
#include "ProdProps.h"
#include "Schema.h"
#include "StackupReader.h"
#include "plinth/FileSystem.h"
#include "tovkern/IDatabase.h"

namespace ponx {

// A stored layout database: a directory with up to three lists of OpenAccess libraries ("padstack.def",
// "footprint.def", "layout.def"), the libraries, and settings in ".config". Opening rebuilds its contents in the host.
//
// Several databases can be open in one process. So that their libraries don't clash, OpenAccess knows each by a name
// with the id of its database: "layout1" of the first database is "0_layout1". Lists and instances hold the stored
// names.
class Database {
public:
    Database(tovkern::IDatabase* host, const AString& path);
    ~Database();  // closes what is still open; the host keeps what it was given
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // True when the database is open afterwards. A database that can't be opened for writing is opened for reading, if
    // possible: see GetOpenMode.
    bool Open(OpenMode mode);
    bool Close();  // closes its libraries, but keeps what was auto-saved; always true

    // The steps of Open
    bool IsTOV() const;  // whether "layout.def" exists
    void ReadConfig();

    // `autoSave` restores what was auto-saved: the copies replace the saved files, even newer ones. A host that edits
    // loses nothing if it does the following:
    // - Before all else, call oaDesignInit. Messages go to the sink of the latest IPontis::Translate.
    // - If "layout.def+" is there at the start, offer to restore: call OpenDesignLibs(kWrite, true) of a Database
    //   without a host, then Close. After a failure offer it again, until it succeeds or the user declines. Then open
    //   the database as always, so that boards that were saved after the auto-save are there, too.
    // - After Open, and again before Close, delete "layout.def+", and then all other files below the directory whose
    //   names end in "+". Do so only if GetOpenMode is kWrite: otherwise they may belong to another process. Don't
    //   auto-save until they are gone.
    // - To auto-save, make the lists "padstack.def+", "footprint.def+" and "layout.def+": see
    //   DesignLib::WriteLibDefList. A kind without a DesignLib gets an empty list. Save the copy of each changed
    //   design, and of the technology database of each listed library that belongs to the database; oaTech::create
    //   makes a missing one. Then save the lists, "layout.def+" last.
    // - To save a design, save its copy, then the design itself, and then call View::CleanAutoSaveFile.
    // - After saving a design or a technology database, save the list, too, if the stored one, such as "layout.def",
    //   doesn't name the library.
    // - To each list, also an auto-saved one, add the libraries without boards that WriteLibDefList has left out, but
    //   none twice: such a database doesn't open.
    // - Before dropping the changes of a design, call CleanAutoSaveFile, too. After dropping those of a technology
    //   database, save its copy again.
    // - To open a design again without its changes, call DesignLib::RemoveCell and LayoutView::Close. Then call
    //   oaDesign::open, OALibMgr::CreateCell and LayoutView::BindInstanceMasters.
    // - To drop a board that was never saved, call RemoveCell and Close, and delete its folder in the library. A crash
    //   leaves such folders, too, and each opening warns of them. Restoring needs them, so delete them only after Open,
    //   together with the files that end in "+".
    // - To delete a library, call OALibMgr::DeleteCells, save the list without it, auto-save without it, and then call
    //   OALibMgr::Destroy.
    bool OpenDesignLibs(OpenMode mode, bool autoSave);

    // Whether DesignLib::Close may remove what was auto-saved. Not while another process writes, since that is its own,
    // and not after OpenDesignLibs has failed: then it can still be restored.
    bool CanRemoveAutoSave() const;

    OpenMode GetOpenMode() const { return mOpenMode; }  // as Open left it; Close and restoring don't change it
    int GetId() const { return mId; }                   // counts the databases of the process from 0
    const AString& GetPath() const { return mPath; }    // as the constructor got it
    const files::Path& GetDirectory() const { return mDirectory; }
    tovkern::IDatabase* GetHostDatabase() const { return mHostDatabase; }                    // may be null
    DesignLib* GetDesignLib(DesignLib::Kind kind) const { return mDesignLibs[kind].get(); }  // null: no such list
    LayoutView* GetPadstackLayoutView() const;  // shows the design with all padstack definitions; may be null

    // Decodes a text that a design stores. Its encoding depends on the version of the host.
    AString DecodeOAString(std::string_view text) const;

    // The name under which this database opens the library "layout1", such as "0_layout1".
    oaScalarName GetOALibName(const oaScalarName& stored) const;
    // The stored name of an opened library. The names of other databases' libraries are returned unchanged.
    oaScalarName GetLibNameFromOA(const oaScalarName& opened) const;

    // Gives the host the padstack definitions that the padstack library's design holds.
    bool ReadPadstackDefs(oaDesign* design);

    StackupReader& GetStackupReader() { return mStackupReader; }

    // The product attributes that objects of a kind (tovkern::Kind) can have.
    ProdPropKindTable& GetProdPropTable(int kind) { return mProdPropTables.at(size_t(kind)); }
    // The highest attribute id of each product; -1: it has none.
    const std::vector<int>& GetMaxAttributeIds() const { return mMaxAttributeIds; }

    // --- Housekeeping

    // Whether the file or directory lies below the database's directory, so that deleting it touches nothing else.
    bool Contains(const files::Path& path) const { return files::IsBelow(path, mDirectory); }
    bool Delete();  // deletes all in the directory except "lock"; false when anything else is left over
    static bool HoldsOnlyLock(const files::Path& directory);   // true also when empty; false when it can't be read
    static bool CleanLockFiles(const files::Path& directory);  // deletes "*cdslck" at any depth, but not behind links

    static Database* FindById(int id);  // null: none
    static Database* FindByPath(const AString& path);

private:
    void CollectLibDirs();
    bool LockForWriting();       // takes the write locks of all libraries, or of none
    void BindInstanceMasters();  // needs all libraries open, since a master may lie in any of them

    StackupReader mStackupReader;
    std::array<ProdPropKindTable, tovkern::kKindCount> mProdPropTables;
    std::vector<int> mMaxAttributeIds{16, 1, 5};
    AString mPath;
    files::Path mDirectory;
    int mId;
    OpenMode mOpenMode = kClosed;
    bool mHasOpened = false;  // whether the latest OpenDesignLibs has succeeded
    tovkern::IDatabase* mHostDatabase;
    std::array<std::unique_ptr<DesignLib>, 3> mDesignLibs;
};

// Database::DecodeOAString for callers that may have no database. Without a database the text is read in the system
// encoding.
AString DecodeOAString_G(std::string_view text, const Database* database);

}  // namespace ponx
