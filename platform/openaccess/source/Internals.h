#pragma once

#include <array>
#include <concepts>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

#include "Column.h"
#include "openaccess/oaAppDef.h"
#include "openaccess/oaDatabase.h"
#include "openaccess/oaLib.h"
#include "plinth/Pool.h"

// What the sources of this layer share and the public headers don't show.

namespace OpenAccess_4 {

inline constexpr std::uint32_t k_None = 0xFFFFFFFF;  // no object, in files and in memory
// A database can have this many objects of each kind. So the code of a reference has 4 bits left for the kind.
inline constexpr std::uint32_t k_MaxObjects = 1u << 28;

// A reference as properties keep it. When an application object was destroyed, a new one can get its index. Only the
// generation tells the two apart.
struct Reference {
    std::uint32_t code = k_None;   // kind * 2^28 + index
    std::uint32_t generation = 0;  // 0 unless it is an application object
};

// Finds objects of one kind by name. The index is built by the first search and kept up to date from then on.
class NameIndex {
public:
    // The indices of the objects of that name, ascending.
    template <class T>
    const std::set<std::uint32_t>& Find(const ObjectTable& table, const std::string& name) {
        if (!m_Indices) {
            m_Indices.emplace();
            for (std::uint32_t i = 0; i < table.size(); ++i) Add(static_cast<T*>(table[i])->getName(), i);
        }
        static const std::set<std::uint32_t> none;
        const auto found = m_Indices->find(name);
        return found == m_Indices->end() ? none : found->second;
    }

    void Add(const std::string& name, std::uint32_t index);
    void Remove(const std::string& name, std::uint32_t index);

private:
    std::optional<std::unordered_map<std::string, std::set<std::uint32_t>>> m_Indices;
};

template <class... Classes>
struct ClassList {
    template <class T>
    static constexpr bool k_Has = (std::same_as<T, Classes> || ...);
};
// Objects of these classes own memory outside the pool, so their destructors must run. All others just go with the
// pool.
using OwningClasses = ClassList<oaNet, oaText, oaScalarInst, oaArrayInst, oaTerm, oaGroup, oaLayer, oaViaDef>;

// The objects of a database and the values of their properties. Everything that can exist in millions lies in one pool.
class ObjectStore {
public:
    // Files identify each type by its index in this list. Pointers are never stored.
    using Values = std::variant<Column<std::int32_t>, Column<double>, Column<oaString>, Column<std::uint8_t>,
                                Column<std::int64_t>, Column<Reference>, Column<void*>>;
    struct Property {
        const oaAppDef* def;
        Values values;
    };

    ObjectStore();
    ~ObjectStore();

    Pool pool;
    // One table for each kind. The entry of a destroyed application object is null.
    std::pmr::vector<ObjectTable> tables;
    std::vector<Property> properties;  // in the order of their first values
    // For each definition, by its number: 1 + its index in `properties`, or 0 if no object has had a value yet.
    std::vector<std::uint32_t> places;
    std::array<Column<std::vector<oaProp>>, k_KindCount> props;
    NameIndex insts, groups, viaDefs;
    // The generation that new application objects get. It grows whenever indices become free for new objects.
    std::uint32_t generation = 0;

    // Returns null when no object ever had a value.
    const Property* Find(std::uint32_t definition) const {
        if (definition >= places.size() || !places[definition]) return nullptr;
        return &properties[places[definition] - 1];
    }
    Property* Find(std::uint32_t definition) { return const_cast<Property*>(std::as_const(*this).Find(definition)); }
    Property& Add(const oaAppDef* def, std::uint32_t definition, Values values);

    // Which properties may have a value on an object, as ascending indices in `properties`. A design can have as
    // many properties as objects, so each is noted only for the blocks of objects in which it has values.
    std::span<const std::uint32_t> GetCandidates(oaKind, std::uint32_t object) const;
    void AddCandidate(oaKind, std::uint32_t block, const Property&);

    // These return copies that last as long as the store.
    const MasterName* Keep(const MasterName& master) { return &*m_Masters.insert(master).first; }
    std::span<const oaPoint> Keep(std::span<const oaPoint> points);
    std::span<oaPoint> MakePoints(std::size_t count);

private:
    template <class... Classes>
    void DestroyObjects(ClassList<Classes...>);

    std::array<std::vector<std::vector<std::uint32_t>>, k_KindCount> m_Candidates;  // by kind and block
    std::set<MasterName> m_Masters;
    std::vector<std::vector<oaPoint>> m_LongOutlines;  // too long for the pool to keep
};

// The number that stands for the type of data T in files.
template <class T, class Values = ObjectStore::Values>
inline constexpr std::size_t k_ValueType = 0;
template <class T, class... Columns>
inline constexpr std::size_t k_ValueType<T, std::variant<Columns...>> = [] {
    std::size_t place = 0;
    (void)((std::same_as<Columns, Column<T>> || (++place, false)) || ...);
    return place;
}();

// The types of definitions, in the order of ObjectStore::Values.
inline constexpr std::array k_DefTypes = {oaType::intDef,  oaType::doubleDef, oaType::stringDef, oaType::booleanDef,
                                          oaType::timeDef, oaType::interDef,  oaType::voidDef};

bool IsFileName(const std::string& name);  // whether a cell or view may have this name

void RequireInit();   // throws notInitialised before DefineSchema
void DefineSchema();  // runs what defineAtDesignInit was given

// The one friend of the public classes.
struct Internals {
    static oaDatabase* DatabaseOf(const oaObject* object) { return object->m_Database; }
    static oaDatabase* DatabaseOf(const oaBlock* block) { return block->m_Design; }
    static ObjectStore& StoreOf(const oaObject* object) { return *object->m_Database->m_Store; }
    static Reference ReferTo(const oaObject* object);

    // Returns null when there is no such object.
    static oaObject* ObjectAt(oaDatabase* database, std::uint32_t code) {
        const std::uint32_t kind = code / k_MaxObjects, index = code % k_MaxObjects;
        if (kind >= k_KindCount) return nullptr;
        if (oaKind(kind) == database->m_Kind) return index == 0 ? database : nullptr;
        const ObjectTable& table = database->m_Store->tables[kind];
        return index < table.size() ? table[index] : nullptr;
    }
    // Also returns null when the object was destroyed and a new one has got its index.
    static oaObject* Resolve(oaDatabase* database, Reference reference) {
        oaObject* object = ObjectAt(database, reference.code);
        const auto* appObject = as<oaAppObject>(object);
        return appObject && appObject->m_Generation != reference.generation ? nullptr : object;
    }

    // A new object at the end of its table.
    template <class T>
    static T* Add(oaDatabase* database) {
        static_assert(std::is_trivially_destructible_v<T> || OwningClasses::k_Has<T>);
        ObjectStore& store = *database->m_Store;
        ObjectTable& table = store.tables[std::size_t(T::kKind)];
        if (table.size() >= k_MaxObjects) throw oaException(oaError::badArgument, "Too many objects of one kind.");
        T* made = new (store.pool.GetRoomFor<T>()) T;  // owns nothing yet, so nothing leaks if push_back throws
        made->m_Database = database;
        made->m_Index = static_cast<std::uint32_t>(table.size());
        made->m_Kind = T::kKind;
        if constexpr (std::same_as<T, oaAppObject>) made->m_Generation = store.generation;
        if constexpr (requires { T::kType; }) made->m_Type = T::kType;
        table.push_back(made);
        return made;
    }

    template <class T>
    static oaBaseCollection<T> GetAll(const oaDatabase* database) {
        return oaBaseCollection<T>(database->m_Store->tables[std::size_t(T::kKind)]);
    }

    // Definitions.
    static const oaAppDef* Define(std::string_view name, oaType, oaOwner, oaAppDef::Default, bool stored);
    static bool IsOwned(const oaAppDef& def, const oaObject& object) {
        if (def.m_Owner.kind != object.m_Kind) return false;
        return !def.m_Owner.appObject || IsOfType(static_cast<const oaAppObject&>(object), *def.m_Owner.appObject);
    }
    static bool IsOfType(const oaAppObject& object, const oaAppObjectDef& def) {
        return object.m_DefNumber == def.m_Number;
    }
    static void SetType(oaAppObject& object, const oaAppObjectDef& def) { object.m_DefNumber = def.m_Number; }
    static const oaAppObjectDef* DefOf(const oaAppObject&);

    // Property values; both throw when the definition is not for this object or type of data.
    template <class T>
    static const T& Read(const oaAppDef&, const oaObject*);
    template <class T>
    static void Write(const oaAppDef&, oaObject*, T value);
    template <class T>
    static const T& GetDefault(const oaAppDef&);
    template <class T>
    static void CheckType(const oaAppDef&);
    template <class T>
    static void CheckAccess(const oaAppDef&, const oaObject*);

    // Databases and libraries.
    template <class T>
    static std::unique_ptr<T> Make(oaLib*, files::Path path, bool writable);
    template <class T>
    static std::unique_ptr<T> Load(oaLib*, files::Path path, bool writable, const char* suffix = "");
    static void Lock(oaLib*);  // takes the write lock, unless the library has it already
    static void Save(oaDatabase*, const char* suffix);
    struct DesignPlace;

    // The stored form of a database. DatabaseFile.cpp defines all of these.
    struct Format;
    struct StoredObjects;
    class Reader;
    class Writer;
    template <class Database>
    static bool ReadFile(Database&, const files::Path& path);
    template <class Database>
    static void WriteFile(Database&, const files::Path& path);
};

}  // namespace OpenAccess_4
