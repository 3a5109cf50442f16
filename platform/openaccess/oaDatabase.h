#pragma once

#include <memory>

#include "openaccess/oaObject.h"
#include "plinth/FileSystem.h"

// Designs and technology databases. Opening one reads its whole file; it then lives in memory and takes every change.
// The mode of opening decides only whether it can be saved.

namespace OpenAccess_4 {

class oaLib;
class ObjectStore;  // the objects of a database and their property values

enum class oaSaveRecoverType { autoSave };  // the copy whose file name ends in "+"

class oaDatabase : public oaObject {
public:
    oaLib* getLib() const { return m_Lib; }

    // Replaces the stored file as a whole: a crash or a full disk leaves the old file or the new one. If a technology
    // database has an auto-save copy, that is renewed first, so that restoring doesn't bring back an older one.
    void save();
    // Writes the auto-save copy beside the stored file.
    void save(oaSaveRecoverType);
    // Drops unsaved changes. Pointers to the database and to its objects are invalid from then on.
    void close();

protected:
    oaDatabase();
    ~oaDatabase();

private:
    friend struct Internals;
    oaLib* m_Lib = nullptr;
    bool m_Writable = false;
    files::Path m_Path;  // of the stored file
    std::unique_ptr<ObjectStore> m_Store;
};

// A stored cell view. `lib` is always the name under which this process has opened the library.
class oaDesign : public oaDatabase {
public:
    static constexpr oaKind kKind = oaKind::design;
    using Name = const oaScalarName&;

    static bool exists(Name lib, Name cell, Name view);
    static oaDesign* open(Name lib, Name cell, Name view, char mode);  // 'r' read, 'a' write
    static oaDesign* find(Name lib, Name cell, Name view);             // null: not open
    static oaDesign* recover(Name lib, Name cell, Name view);          // opens the auto-save copy; null: there is none

    // There is no file until the first `save`. So that the library can be copied to every system, names such as "aux"
    // and "b." are refused, and so are names that differ only in case from an existing one.
    static oaDesign* create(Name lib, Name cell, Name view);
    static bool isValidName(Name cellOrView);  // whether `create` takes the name when no other resembles it

    const oaScalarName& getLibName() const;
    const oaScalarName& getCellName() const { return m_Cell; }
    const oaScalarName& getViewName() const { return m_View; }

    oaBlock* getTopBlock() const { return m_Block.get(); }  // null: none
    oaBaseCollection<oaGroup> getGroups() const;
    std::vector<oaGroup*> getGroupsByName(const oaName&) const;
    std::vector<oaAppObject*> getAppObjects(const oaAppObjectDef*) const;

private:
    friend struct Internals;
    friend class oaBlock;
    oaDesign() = default;
    oaScalarName m_Cell, m_View;
    std::unique_ptr<oaBlock> m_Block;
};

// The geometry and connections of a design.
class oaBlock {
public:
    static oaBlock* create(oaDesign*, std::uint32_t dbuPerUU, int userUnits);  // the design's top block

    std::uint32_t getDBUPerUU() const { return m_DBUPerUU; }  // database units in a user unit
    // 0 means micron, 1 millimetre, 2 centimetre, 3 metre, 4 mil, 5 inch, 6 nanometre. Other numbers aren't refused.
    int getUserUnits() const { return m_UserUnits; }
    oaBaseCollection<oaNet> getNets() const;
    oaBaseCollection<oaShape> getShapes() const;  // pin figures included
    oaBaseCollection<oaVia> getVias() const;
    oaBaseCollection<oaInst> getInsts() const;  // arrays included
    oaBaseCollection<oaTerm> getTerms() const;

private:
    friend struct Internals;
    oaBlock() = default;
    oaDesign* m_Design = nullptr;
    std::uint32_t m_DBUPerUU = 0;
    int m_UserUnits = 0;
};

// The layers and via definitions of a library.
class oaTech : public oaDatabase {
public:
    static constexpr oaKind kKind = oaKind::tech;

    static bool exists(oaLib*);
    static oaTech* open(oaLib*, char mode);           // 'r' read, 'a' write
    static oaTech* create(oaLib*);                    // also writes the empty file
    static oaTech* find(oaLib*);                      // null: not open
    static oaTech* recover(const oaScalarName& lib);  // opens the auto-save copy; null: there is none

    oaBaseCollection<oaLayer> getLayers() const;
    oaBaseCollection<oaViaDef> getViaDefs() const;

private:
    friend struct Internals;
    oaTech() = default;
};

}  // namespace OpenAccess_4
