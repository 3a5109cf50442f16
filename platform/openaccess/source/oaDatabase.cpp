/*
 * Creates, opens, finds, recovers, saves and closes the design and technology databases of open
 * libraries. A call turns its names or library into a path, checks that no database is open there,
 * and gets an object from Internals::Make or Internals::Load. The library then owns that object,
 * under its path for a design or as its single technology database, until close destroys it.
 * Writable databases need the library's write lock, which Make takes before it builds anything.
 * Beside each database file there may be an auto-save copy, whose name ends in "+" and which the
 * recover methods load.
 */
#include "openaccess/oaDatabase.h"

#include "DatabaseFile.h"
#include "Disk.h"
#include "Internals.h"

namespace OpenAccess_4 {

namespace {

// Any mode but 'r' and 'a' throws, so a caller can take false to mean reading only.
bool IsWriteMode(char mode) {
    if (mode != 'r' && mode != 'a') throw oaException(oaError::badArgument, "The mode is neither 'r' nor 'a'.");
    return mode == 'a';
}

// Turns the null that Load gives for a missing file into a notFound exception. The recover methods
// leave this out and return the null.
template <class T>
T* Found(T* database, const files::Path& path) {
    if (!database) throw oaException(oaError::notFound, "There is no " + Quote(path) + ".");
    return database;
}

oaLib* GetLibrary(const oaScalarName& name) {
    oaLib* lib = oaLib::find(name);
    if (!lib) throw oaException(oaError::badArgument, "Library '" + name + "' is not open.");
    return lib;
}

void RequireLibrary(const oaLib* lib) {
    if (!lib) throw oaException(oaError::wrongObject, "No library.");
}

// Keeps one object per file. A second one would have its own copy of the data, and the last to be
// saved would overwrite the other's changes.
void RequireClosed(const oaDatabase* open, const files::Path& path) {
    if (open) throw oaException(oaError::badArgument, Quote(path) + " is open already.");
}

void RequireAbsent(const files::Path& path) {
    if (FileExists(path)) throw oaException(oaError::badArgument, Quote(path) + " exists already.");
}

files::Path GetPath(const oaLib& lib) { return lib.getFullPath() / "tech.db"; }

[[noreturn]] void RefuseName(const oaScalarName& name) {
    throw oaException(oaError::badArgument, "The name '" + name + "' is not allowed.");
}

AString Decode(std::string_view name) { return {name, i18n::kUTF8}; }

// Windows drops blanks and points at the end of a name. Names such as "aux" are devices there, and so is "aux.x".
bool SuitsEverySystem(const std::string& name) {
    if (name.ends_with('.') || name.ends_with(' ')) return false;
    // The stem ends at the first point, not the last, so "aux.x.y" is tested as "AUX". Without a
    // point, the whole name is the stem.
    std::string stem = Decode(name.substr(0, name.find('.'))).ToUpper().UTF8();
    // Blanks before the point count for nothing either: "aux .x" gives "AUX " and then "AUX".
    stem.erase(stem.find_last_not_of(' ') + 1);
    // "COM1" to "COM9" are refused here, while "COM", "COM0" and "COM10" pass.
    if (stem.starts_with("COM") || stem.starts_with("LPT")) return stem.size() != 4 || stem[3] < '1' || stem[3] > '9';
    return stem != "CON" && stem != "PRN" && stem != "AUX" && stem != "NUL" && stem != "CONIN$" && stem != "CONOUT$";
}

using Names = std::set<AString, NoCaseLess>;

Names ReadNames(const files::Path& directory) {
    Names names;
    for (const oaScalarName& name : ListNames(directory)) names.insert(Decode(name));
    return names;
}

// Whether a directory that holds `names` has this name, too, or could get it on every system. It couldn't if one of
// them differed only in case.
bool Fits(const oaScalarName& name, const Names& names) {
    const AString text = Decode(name);
    const auto found = names.find(text);
    // In a directory that holds "Inv", the name "Inv" fits and "INV" doesn't. A name that is there
    // already skips the test for other systems, so existing directories stay usable whatever they
    // are called.
    return found == names.end() ? SuitsEverySystem(name) : *found == text;
}

}  // namespace

template <class T>
std::unique_ptr<T> Internals::Make(oaLib* lib, files::Path path, bool writable) {
    // Lock throws if another holder has the library, and then no object has been made.
    if (writable) Lock(lib);
    std::unique_ptr<T> made(new T);
    // A database is an object too and counts as its own database, so getDatabase also works when
    // called on a design itself.
    made->m_Database = made.get();
    made->m_Kind = T::kKind;
    made->m_Lib = lib;
    made->m_Writable = writable;
    made->m_Path = std::move(path);
    return made;
}

// Null: no such file.
template <class T>
std::unique_ptr<T> Internals::Load(oaLib* lib, files::Path path, bool writable, const char* suffix) {
    // Only the file to read gets the suffix. The object keeps the plain path, so a database
    // recovered from "tech.db+" is later saved to "tech.db".
    const files::Path stored = path + suffix;
    if (writable && !FileExists(stored)) return nullptr;  // before the library is locked
    std::unique_ptr<T> made = Make<T>(lib, std::move(path), writable);
    return ReadDatabase(*made, stored) ? std::move(made) : nullptr;
}

// An empty suffix writes the database itself, and "+" writes its auto-save copy. The path in the
// object stays the same either way.
void Internals::Save(oaDatabase* database, const char* suffix) {
    const files::Path path = database->m_Path + suffix;
    if (!database->m_Writable) throw oaException(oaError::readOnly, Quote(path) + " is open for reading only.");
    if (auto* design = as<oaDesign>(database)) {
        WriteDatabase(*design, path);
    } else {
        WriteDatabase(static_cast<oaTech&>(*database), path);
    }
}

// Where the design of a cell view stands, in its open library and on disk.
struct Internals::DesignPlace {
    DesignPlace(oaDesign::Name libName, oaDesign::Name cellName, oaDesign::Name viewName)
        : lib(GetLibrary(libName)),
          cell(cellName),
          view(viewName),
          path(lib->getFullPath() / cell / view / "layout.oa") {
        // Separators, "." and ".." are refused here, so the path has exactly the levels library,
        // cell, view and file. This runs before any caller uses the path on disk.
        for (const oaScalarName* name : {&cell, &view}) {
            if (!IsFileName(*name)) RefuseName(*name);
        }
    }

    // The caller must hold the library's write lock, because this changes the library's directory.
    // It may throw for a name that differs only in case from an existing one, or that some system
    // can't store.
    void MakeDirectories() const {
        // The cell names are read from disk once and then kept up to date by the insertion below.
        // While the library has no cells, the set stays empty and is read again each time.
        if (lib->m_CellNames.empty()) lib->m_CellNames = ReadNames(lib->getFullPath());
        if (!Fits(cell, lib->m_CellNames)) RefuseName(cell);
        OnDisk([&] {
            const files::Path ofCell = lib->getFullPath() / cell;
            // View names aren't kept, so they are read afresh. A cell without a directory has none
            // yet.
            if (!Fits(view, files::Exists(ofCell) ? ReadNames(ofCell) : Names())) RefuseName(view);
            files::MakeFolders(ofCell / view);
        });
        // This comes last, so that a cell whose directories couldn't be made isn't remembered as
        // existing.
        lib->m_CellNames.insert(Decode(cell));
    }

    oaDesign* Find() const {
        const auto found = lib->m_Designs.find(path.GetText());
        return found == lib->m_Designs.end() ? nullptr : found->second.get();
    }
    // Gives the design to its library. Returns null for null.
    oaDesign* Keep(std::unique_ptr<oaDesign> design) const {
        if (!design) return nullptr;
        design->m_Cell = cell;
        design->m_View = view;
        // The assignment would destroy a design already kept under this path, so callers go
        // through RequireClosed first.
        return (lib->m_Designs[path.GetText()] = std::move(design)).get();
    }

    oaLib* lib;
    oaScalarName cell, view;
    // The path is built from the members above it, and members are initialized in the order of
    // their declaration, so it must stay the last one.
    files::Path path;
};

oaDatabase::oaDatabase() : m_Store(std::make_unique<ObjectStore>()) {}
oaDatabase::~oaDatabase() = default;

void oaDatabase::save() {
    // Restoring takes the copy of each technology database. So it stays after saving, and must not grow old.
    if (m_Writable && as<oaTech>(this) && FileExists(m_Path + "+")) Internals::Save(this, "+");
    Internals::Save(this, "");
}
// The parameter only selects this overload. The database file itself stays as it was last saved.
void oaDatabase::save(oaSaveRecoverType) { Internals::Save(this, "+"); }

// It allocates nothing, because destructors call it too.
void oaDatabase::close() {
    // The library owns this object, so both branches destroy it, and no member may be used
    // afterwards. The design must be registered with its library, since erase needs a valid
    // iterator.
    if (as<oaDesign>(this)) {
        m_Lib->m_Designs.erase(m_Lib->m_Designs.find(m_Path.GetText()));
    } else {
        m_Lib->m_Tech.reset();
    }
}

bool oaDesign::exists(Name lib, Name cell, Name view) {
    return FileExists(Internals::DesignPlace(lib, cell, view).path);
}

oaDesign* oaDesign::open(Name lib, Name cell, Name view, char mode) {
    const Internals::DesignPlace place(lib, cell, view);
    const bool writable = IsWriteMode(mode);
    RequireClosed(place.Find(), place.path);
    return Found(place.Keep(Internals::Load<oaDesign>(place.lib, place.path, writable)), place.path);
}

// The file isn't written here but by the first save, so until then exists returns false for the
// new design.
oaDesign* oaDesign::create(Name lib, Name cell, Name view) {
    const Internals::DesignPlace place(lib, cell, view);
    RequireClosed(place.Find(), place.path);
    RequireAbsent(place.path);
    std::unique_ptr<oaDesign> design = Internals::Make<oaDesign>(place.lib, place.path, true);
    // Make has taken the write lock by now, so directories appear only in a library that this
    // process may change.
    place.MakeDirectories();
    return place.Keep(std::move(design));
}

bool oaDesign::isValidName(Name cellOrView) { return IsFileName(cellOrView) && SuitsEverySystem(cellOrView); }

// Returns null if the library isn't open or the design isn't. It doesn't look at the disk.
oaDesign* oaDesign::find(Name lib, Name cell, Name view) {
    // The names may come from a file, so one that no design can have is no error here.
    const bool canExist = oaLib::find(lib) && IsFileName(cell) && IsFileName(view);
    return canExist ? Internals::DesignPlace(lib, cell, view).Find() : nullptr;
}

// Always opens for writing, and returns null if there is no auto-save copy. The next plain save
// replaces the database with what was recovered.
oaDesign* oaDesign::recover(Name lib, Name cell, Name view) {
    const Internals::DesignPlace place(lib, cell, view);
    RequireClosed(place.Find(), place.path);
    return place.Keep(Internals::Load<oaDesign>(place.lib, place.path, true, "+"));
}

const oaScalarName& oaDesign::getLibName() const { return getLib()->getName(); }

oaBaseCollection<oaGroup> oaDesign::getGroups() const { return Internals::GetAll<oaGroup>(this); }

// Several groups may share a name. The index yields their places in the group table, in ascending
// order.
std::vector<oaGroup*> oaDesign::getGroupsByName(const oaName& name) const {
    ObjectStore& store = Internals::StoreOf(this);
    const ObjectTable& table = store.tables[std::size_t(oaKind::group)];
    std::vector<oaGroup*> groups;
    for (const std::uint32_t index : store.groups.Find<oaGroup>(table, name)) {
        groups.push_back(static_cast<oaGroup*>(table[index]));
    }
    return groups;
}

std::vector<oaAppObject*> oaDesign::getAppObjects(const oaAppObjectDef* def) const {
    std::vector<oaAppObject*> objects;
    for (oaAppObject* object : Internals::GetAll<oaAppObject>(this)) {
        // A destroyed application object leaves a null in the table, which has to be skipped.
        // Types are compared by address, so the caller must pass the very definition that the
        // object refers to.
        if (object && Internals::DefOf(*object) == def) objects.push_back(object);
    }
    return objects;
}

// A design has at most one block, and owns it.
oaBlock* oaBlock::create(oaDesign* design, std::uint32_t dbuPerUU, int userUnits) {
    if (!design) throw oaException(oaError::wrongObject, "No design to make a block in.");
    if (design->m_Block) throw oaException(oaError::badArgument, "The design has its top block already.");
    std::unique_ptr<oaBlock> block(new oaBlock);
    block->m_Design = design;
    block->m_DBUPerUU = dbuPerUU;
    block->m_UserUnits = userUnits;
    design->m_Block = std::move(block);
    return design->getTopBlock();
}

// The block holds no objects itself. These collections come from the tables of its design.
oaBaseCollection<oaNet> oaBlock::getNets() const { return Internals::GetAll<oaNet>(m_Design); }
oaBaseCollection<oaShape> oaBlock::getShapes() const { return Internals::GetAll<oaShape>(m_Design); }
oaBaseCollection<oaVia> oaBlock::getVias() const { return Internals::GetAll<oaVia>(m_Design); }
oaBaseCollection<oaInst> oaBlock::getInsts() const { return Internals::GetAll<oaInst>(m_Design); }
oaBaseCollection<oaTerm> oaBlock::getTerms() const { return Internals::GetAll<oaTerm>(m_Design); }

bool oaTech::exists(oaLib* lib) {
    RequireLibrary(lib);
    return FileExists(GetPath(*lib));
}

oaTech* oaTech::open(oaLib* lib, char mode) {
    RequireLibrary(lib);
    const files::Path path = GetPath(*lib);
    const bool writable = IsWriteMode(mode);
    RequireClosed(lib->m_Tech.get(), path);
    // RequireClosed has shown that there is no technology database to lose here. If the file is
    // missing, this stores null and Found throws.
    lib->m_Tech = Internals::Load<oaTech>(lib, path, writable);
    return Found(lib->m_Tech.get(), path);
}

oaTech* oaTech::create(oaLib* lib) {
    RequireLibrary(lib);
    const files::Path path = GetPath(*lib);
    RequireClosed(lib->m_Tech.get(), path);
    RequireAbsent(path);
    std::unique_ptr<oaTech> tech = Internals::Make<oaTech>(lib, path, true);
    Internals::Save(tech.get(), "");  // an auto-save copy without its database may hold the only data there are
    // The library gets the database only after the save has succeeded, so a failed one leaves none
    // open.
    lib->m_Tech = std::move(tech);
    return lib->m_Tech.get();
}

oaTech* oaTech::find(oaLib* lib) {
    RequireLibrary(lib);
    return lib->m_Tech.get();
}

// Like the recovery of a design, this opens for writing and returns null if there is no auto-save
// copy.
oaTech* oaTech::recover(const oaScalarName& name) {
    oaLib* lib = GetLibrary(name);
    const files::Path path = GetPath(*lib);
    RequireClosed(lib->m_Tech.get(), path);
    lib->m_Tech = Internals::Load<oaTech>(lib, path, true, "+");
    return lib->m_Tech.get();
}

oaBaseCollection<oaLayer> oaTech::getLayers() const { return Internals::GetAll<oaLayer>(this); }
oaBaseCollection<oaViaDef> oaTech::getViaDefs() const { return Internals::GetAll<oaViaDef>(this); }

}  // namespace OpenAccess_4
