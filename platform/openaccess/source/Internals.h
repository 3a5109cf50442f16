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

// What the public classes keep from their users and the sources of this layer share.

namespace OpenAccess_4 {

inline constexpr std::uint32_t k_None = 0xFFFFFFFF;      // no object, in files and in memory
inline constexpr std::uint32_t k_MaxObjects = 1u << 28;  // of one kind in a database; leaves room for the kind

// A reference as properties keep it. An application object can be destroyed and its place taken by another: only the
// serial number tells them apart.
struct Reference {
    std::uint32_t code = k_None;  // kind * 2^28 + index
    std::uint64_t serial = 0;     // of an application object
};

// Finds objects of one kind by name. Built at the first question, kept up from then on.
class NameIndex {
public:
    using Table = std::vector<std::unique_ptr<oaObject>>;

    // The indices of the objects of that name, ascending.
    template <class T>
    const std::set<std::uint32_t>& Find(const Table& table, const std::string& name) {
        if (!m_Indices) {
            m_Indices.emplace();
            for (std::uint32_t i = 0; i < table.size(); ++i) Add(static_cast<T*>(table[i].get())->getName(), i);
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

// The objects of a database and the values of their properties.
class ObjectStore {
public:
    using Table = std::vector<std::unique_ptr<oaObject>>;
    // The place of a type in this list is its number in files; pointers are never stored.
    using Values = std::variant<Column<std::int32_t>, Column<double>, Column<oaString>, Column<std::uint8_t>,
                                Column<std::int64_t>, Column<Reference>, Column<void*>>;
    struct Property {
        const oaAppDef* def;
        Values values;
    };

    std::array<Table, k_KindCount> tables;  // by kind, in order of creation; null: a destroyed application object
    std::vector<Property> properties;       // in the order of their first values
    std::vector<std::uint32_t> places;      // by number of definition: 1 + place in `properties`; 0: no value yet
    std::array<Column<std::vector<oaProp>>, k_KindCount> props;
    NameIndex insts, groups, viaDefs;
    std::uint64_t nextSerial = 1;

    // Null: no object ever had a value.
    const Property* Find(std::uint32_t definition) const {
        if (definition >= places.size() || !places[definition]) return nullptr;
        return &properties[places[definition] - 1];
    }
    Property* Find(std::uint32_t definition) { return const_cast<Property*>(std::as_const(*this).Find(definition)); }
    Property& Add(const oaAppDef* def, std::uint32_t definition, Values values);
};

// The number in files of the type of data that a property keeps as T.
template <class T, class Values = ObjectStore::Values>
inline constexpr std::size_t k_ValueType = 0;
template <class T, class... Columns>
inline constexpr std::size_t k_ValueType<T, std::variant<Columns...>> = [] {
    std::size_t place = 0;
    (void)((std::same_as<Columns, Column<T>> || (++place, false)) || ...);
    return place;
}();

inline constexpr std::array k_DefTypes = {oaType::intDef,  oaType::doubleDef, oaType::stringDef, oaType::booleanDef,
                                          oaType::timeDef, oaType::interDef,  oaType::voidDef};  // as in Values

bool IsFileName(const std::string& name);  // whether a cell or view may have it

void RequireInit();   // throws notInitialised before DefineSchema
void DefineSchema();  // runs what defineAtDesignInit was given

// The one friend of the public classes.
struct Internals {
    static oaDatabase* DatabaseOf(const oaObject* object) { return object->m_Database; }
    static oaDatabase* DatabaseOf(const oaBlock* block) { return block->m_Design; }
    static ObjectStore& StoreOf(const oaObject* object) { return *object->m_Database->m_Store; }
    static Reference ReferTo(const oaObject* object);
    static oaObject* Resolve(oaDatabase*, Reference);            // null: nothing there any more
    static oaObject* ObjectAt(oaDatabase*, std::uint32_t code);  // the same by place alone

    // A new object at the end of its table.
    template <class T>
    static T* Add(oaDatabase* database) {
        ObjectStore::Table& table = database->m_Store->tables[std::size_t(T::kKind)];
        if (table.size() >= k_MaxObjects) throw oaException(oaError::badArgument, "Too many objects of one kind.");
        std::unique_ptr<T> made(new T);
        made->m_Database = database;
        made->m_Index = static_cast<std::uint32_t>(table.size());
        made->m_Kind = T::kKind;
        if constexpr (std::same_as<T, oaAppObject>) made->m_Serial = database->m_Store->nextSerial++;
        if constexpr (requires { T::kType; }) made->m_Type = T::kType;
        T* object = made.get();
        table.push_back(std::move(made));
        return object;
    }

    template <class T>
    static oaBaseCollection<T> GetAll(const oaDatabase* database) {
        return oaBaseCollection<T>(database->m_Store->tables[std::size_t(T::kKind)]);
    }

    // Definitions.
    static const oaAppDef* Define(std::string_view name, oaType, oaOwner, oaAppDef::Default, bool stored);
    static bool IsOwned(const oaAppDef&, const oaObject&);
    static const oaAppObjectDef* DefOf(const oaAppObject& object) { return object.m_Def; }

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
    static void Lock(oaLib*);  // unless it holds the write lock already
    static void Save(oaDatabase*, const char* suffix);
    struct DesignPlace;

    // The stored form of a database; DatabaseFile.cpp has them.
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
