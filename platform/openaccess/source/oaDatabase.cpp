#include "openaccess/oaDatabase.h"

#include "DatabaseFile.h"
#include "FileSystem.h"
#include "Internals.h"

namespace OpenAccess_4 {

namespace {

bool IsWriteMode(char mode) {
    if (mode != 'r' && mode != 'a') throw oaException(oaError::badArgument, "The mode is neither 'r' nor 'a'.");
    return mode == 'a';
}

template <class T>
T* Found(T* database, const std::string& path) {
    if (!database) throw oaException(oaError::notFound, "There is no '" + path + "'.");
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

void RequireClosed(const oaDatabase* open, const std::string& path) {
    if (open) throw oaException(oaError::badArgument, "'" + path + "' is open already.");
}

void RequireAbsent(const std::string& path) {
    if (FileExists(path)) throw oaException(oaError::badArgument, "'" + path + "' exists already.");
}

std::string GetPath(const oaLib& lib) { return lib.getFullPath() + "/tech.db"; }

}  // namespace

template <class T>
std::unique_ptr<T> Internals::Make(oaLib* lib, std::string path, bool writable) {
    if (writable) Lock(lib);
    std::unique_ptr<T> made(new T);
    made->m_Database = made.get();
    made->m_Kind = T::kKind;
    made->m_Lib = lib;
    made->m_Writable = writable;
    made->m_Path = std::move(path);
    return made;
}

// Null: no such file.
template <class T>
std::unique_ptr<T> Internals::Load(oaLib* lib, std::string path, bool writable, const char* suffix) {
    const std::string stored = path + suffix;
    if (writable && !FileExists(stored)) return nullptr;  // and take no lock
    std::unique_ptr<T> made = Make<T>(lib, std::move(path), writable);
    return ReadDatabase(*made, stored) ? std::move(made) : nullptr;
}

void Internals::Save(oaDatabase* database, const char* suffix) {
    const std::string path = database->m_Path + suffix;
    if (!database->m_Writable) throw oaException(oaError::readOnly, "'" + path + "' is open for reading only.");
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
          key(cell + "/" + view),
          path(lib->getFullPath() + "/" + key + "/layout.oa") {
        for (const oaScalarName& name : {cell, view}) {
            if (!IsFileName(name)) throw oaException(oaError::badArgument, "The name '" + name + "' is not allowed.");
        }
    }

    oaDesign* Find() const {
        const auto found = lib->m_Designs.find(key);
        return found == lib->m_Designs.end() ? nullptr : found->second.get();
    }
    // Null passes.
    oaDesign* Keep(std::unique_ptr<oaDesign> design) const {
        if (!design) return nullptr;
        design->m_Cell = cell;
        design->m_View = view;
        return (lib->m_Designs[key] = std::move(design)).get();
    }

    oaLib* lib;
    oaScalarName cell, view;
    std::string key, path;
};

oaDatabase::oaDatabase() : m_Store(std::make_unique<ObjectStore>()) {}
oaDatabase::~oaDatabase() = default;

void oaDatabase::save() { Internals::Save(this, ""); }
void oaDatabase::save(oaSaveRecoverType) { Internals::Save(this, "+"); }

void oaDatabase::close() {
    if (const auto* design = as<oaDesign>(this)) {
        m_Lib->m_Designs.erase(design->getCellName() + "/" + design->getViewName());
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

oaDesign* oaDesign::create(Name lib, Name cell, Name view) {
    const Internals::DesignPlace place(lib, cell, view);
    RequireClosed(place.Find(), place.path);
    RequireAbsent(place.path);
    std::unique_ptr<oaDesign> design = Internals::Make<oaDesign>(place.lib, place.path, true);
    MakeDirectories(place.lib->getFullPath() + "/" + place.key);
    return place.Keep(std::move(design));
}

oaDesign* oaDesign::find(Name lib, Name cell, Name view) {
    // Callers ask for whatever a file names, so a name that no design can have is no error here.
    const bool canExist = oaLib::find(lib) && IsFileName(cell) && IsFileName(view);
    return canExist ? Internals::DesignPlace(lib, cell, view).Find() : nullptr;
}

oaDesign* oaDesign::recover(Name lib, Name cell, Name view) {
    const Internals::DesignPlace place(lib, cell, view);
    RequireClosed(place.Find(), place.path);
    return place.Keep(Internals::Load<oaDesign>(place.lib, place.path, true, "+"));
}

const oaScalarName& oaDesign::getLibName() const { return getLib()->getName(); }

oaBaseCollection<oaGroup> oaDesign::getGroups() const { return Internals::GetAll<oaGroup>(this); }

std::vector<oaGroup*> oaDesign::getGroupsByName(const oaName& name) const {
    ObjectStore& store = Internals::StoreOf(this);
    const ObjectStore::Table& table = store.tables[std::size_t(oaKind::group)];
    std::vector<oaGroup*> groups;
    for (const std::uint32_t index : store.groups.Find<oaGroup>(table, name)) {
        groups.push_back(static_cast<oaGroup*>(table[index].get()));
    }
    return groups;
}

std::vector<oaAppObject*> oaDesign::getAppObjects(const oaAppObjectDef* def) const {
    std::vector<oaAppObject*> objects;
    for (oaAppObject* object : Internals::GetAll<oaAppObject>(this)) {
        if (object && Internals::DefOf(*object) == def) objects.push_back(object);
    }
    return objects;
}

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
    const std::string path = GetPath(*lib);
    const bool writable = IsWriteMode(mode);
    RequireClosed(lib->m_Tech.get(), path);
    lib->m_Tech = Internals::Load<oaTech>(lib, path, writable);
    return Found(lib->m_Tech.get(), path);
}

oaTech* oaTech::create(oaLib* lib) {
    RequireLibrary(lib);
    const std::string path = GetPath(*lib);
    RequireClosed(lib->m_Tech.get(), path);
    RequireAbsent(path);
    std::unique_ptr<oaTech> tech = Internals::Make<oaTech>(lib, path, true);
    tech->save();
    lib->m_Tech = std::move(tech);
    return lib->m_Tech.get();
}

oaTech* oaTech::find(oaLib* lib) {
    RequireLibrary(lib);
    return lib->m_Tech.get();
}

oaTech* oaTech::recover(const oaScalarName& name) {
    oaLib* lib = GetLibrary(name);
    const std::string path = GetPath(*lib);
    RequireClosed(lib->m_Tech.get(), path);
    lib->m_Tech = Internals::Load<oaTech>(lib, path, true, "+");
    return lib->m_Tech.get();
}

oaBaseCollection<oaLayer> oaTech::getLayers() const { return Internals::GetAll<oaLayer>(this); }
oaBaseCollection<oaViaDef> oaTech::getViaDefs() const { return Internals::GetAll<oaViaDef>(this); }

}  // namespace OpenAccess_4
