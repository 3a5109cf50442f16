#include "openaccess/oaAppDef.h"

#include <functional>

#include "Internals.h"

namespace OpenAccess_4 {

namespace {

struct Identity {
    std::string_view name;
    oaType type;
    oaOwner owner;
    friend bool operator==(const Identity&, const Identity&) = default;
};

struct IdentityHash {
    std::size_t operator()(const Identity& identity) const {
        const std::size_t name = std::hash<std::string_view>()(identity.name);
        const std::size_t owner = std::hash<const void*>()(identity.owner.appObject);
        return name ^ (owner * 31 + std::size_t(identity.owner.kind) * 1021 + std::size_t(identity.type));
    }
};

// Everything that the process has defined. The keys are views of the names that the definitions hold.
struct Registry {
    bool ready = false;
    std::vector<std::function<void()>> pending;  // run by DefineSchema
    std::unordered_map<std::string_view, std::unique_ptr<oaAppObjectDef>> appObjectDefs;
    std::vector<const oaAppObjectDef*> appObjectDefsByNumber;
    std::unordered_map<Identity, std::unique_ptr<oaAppDef>, IdentityHash> appDefs;
    std::vector<const oaAppDef*> byNumber;  // has one entry too many if memory ran out during the last definition
};

Registry& GetRegistry() {
    static Registry registry;
    return registry;
}

[[noreturn]] void Refuse(const oaString& name, const char* what) {
    throw oaException(oaError::wrongObject, "Property '" + name + "': " + what);
}

}  // namespace

void RequireInit() {
    if (!GetRegistry().ready) throw oaException(oaError::notInitialised, "OpenAccess is not initialised.");
}

void defineAtDesignInit(std::function<void()> define) { GetRegistry().pending.push_back(std::move(define)); }

void DefineSchema() {
    Registry& registry = GetRegistry();
    const bool wasReady = std::exchange(registry.ready, true);
    try {
        for (const std::function<void()>& define : registry.pending) define();
    } catch (...) {
        registry.ready = wasReady;
        throw;
    }
    registry.pending.clear();
}

const oaAppObjectDef* oaAppObjectDef::get(std::string_view name) {
    RequireInit();
    auto& defs = GetRegistry().appObjectDefs;
    if (const auto found = defs.find(name); found != defs.end()) return found->second.get();
    std::unique_ptr<oaAppObjectDef> made(new oaAppObjectDef(oaString(name), static_cast<std::uint32_t>(defs.size())));
    const std::string_view key = made->m_Name;
    GetRegistry().appObjectDefsByNumber.resize(defs.size() + 1);
    GetRegistry().appObjectDefsByNumber.back() = made.get();
    return defs.emplace(key, std::move(made)).first->second.get();
}

const oaAppObjectDef* Internals::DefOf(const oaAppObject& object) {
    return GetRegistry().appObjectDefsByNumber[object.m_DefNumber];
}

const oaAppDef* oaAppDef::find(std::string_view name, oaOwner owner, oaType type) {
    RequireInit();
    const auto& defs = GetRegistry().appDefs;
    const auto found = defs.find({name, type, owner});
    return found == defs.end() ? nullptr : found->second.get();
}

std::size_t oaAppDef::getCount() { return GetRegistry().appDefs.size(); }
const oaAppDef* oaAppDef::getByNumber(std::size_t number) { return GetRegistry().byNumber[number]; }

const oaAppDef* Internals::Define(std::string_view name, oaType type, oaOwner owner, oaAppDef::Default fallback,
                                  bool stored) {
    if (const oaAppDef* found = oaAppDef::find(name, owner, type)) return found;
    if ((owner.kind == oaKind::appObject) != (owner.appObject != nullptr)) {
        Refuse(oaString(name), "the type of application object is missing.");
    }
    auto& defs = GetRegistry().appDefs;
    std::unique_ptr<oaAppDef> made(new oaAppDef(oaString(name), type, owner, std::move(fallback), stored,
                                                static_cast<std::uint32_t>(defs.size())));
    const Identity identity{made->m_Name, type, owner};
    GetRegistry().byNumber.resize(defs.size() + 1);
    GetRegistry().byNumber.back() = made.get();
    return defs.emplace(identity, std::move(made)).first->second.get();
}

const oaAppDef* oaAppDef::getInt(std::string_view name, oaOwner owner, std::int32_t fallback, bool stored) {
    return Internals::Define(name, oaType::intDef, owner, fallback, stored);
}
const oaAppDef* oaAppDef::getDouble(std::string_view name, oaOwner owner, double fallback, bool stored) {
    return Internals::Define(name, oaType::doubleDef, owner, fallback, stored);
}
const oaAppDef* oaAppDef::getString(std::string_view name, oaOwner owner, const oaString& fallback, bool stored) {
    return Internals::Define(name, oaType::stringDef, owner, fallback, stored);
}
const oaAppDef* oaAppDef::getBoolean(std::string_view name, oaOwner owner, bool fallback, bool stored) {
    return Internals::Define(name, oaType::booleanDef, owner, std::uint8_t(fallback), stored);
}
const oaAppDef* oaAppDef::getTime(std::string_view name, oaOwner owner, std::int64_t fallback, bool stored) {
    return Internals::Define(name, oaType::timeDef, owner, fallback, stored);
}
const oaAppDef* oaAppDef::getInter(std::string_view name, oaOwner owner, bool stored) {
    return Internals::Define(name, oaType::interDef, owner, std::monostate(), stored);
}
const oaAppDef* oaAppDef::getVoid(std::string_view name, oaOwner owner) {
    return Internals::Define(name, oaType::voidDef, owner, std::monostate(), false);
}

template <class T>
void Internals::CheckType(const oaAppDef& def) {
    if (def.m_Type != k_DefTypes[k_ValueType<T>]) Refuse(def.m_Name, "it holds another type of data.");
}

template <class T>
void Internals::CheckAccess(const oaAppDef& def, const oaObject* object) {
    CheckType<T>(def);
    if (!object || !IsOwned(def, *object)) Refuse(def.m_Name, "it is not for this object.");
}

template <class T>
const T& Internals::GetDefault(const oaAppDef& def) {
    CheckType<T>(def);
    if constexpr (std::same_as<T, Reference> || std::same_as<T, void*>) {
        static const T none{};
        return none;
    } else {
        return std::get<T>(def.m_Default);
    }
}

template <class T>
const T& Internals::Read(const oaAppDef& def, const oaObject* object) {
    CheckAccess<T>(def, object);
    const ObjectStore::Property* property = StoreOf(object).Find(def.m_Number);
    if (!property) return GetDefault<T>(def);
    const auto& column = *std::get_if<Column<T>>(&property->values);
    const T* value = column.Find(object->m_Index);
    return value ? *value : column.fallback;
}

template <class T>
void Internals::Write(const oaAppDef& def, oaObject* object, T value) {
    CheckAccess<T>(def, object);
    ObjectStore& store = StoreOf(object);
    ObjectStore::Property* property = store.Find(def.m_Number);
    if (!property) {
        Column<T> column(&store.pool);
        column.fallback = GetDefault<T>(def);
        property = &store.Add(&def, def.m_Number, std::move(column));
    }
    auto& column = *std::get_if<Column<T>>(&property->values);
    const std::uint32_t block = object->m_Index / k_BlockSize;
    if (!column.HasBlock(block)) store.AddCandidate(object->m_Kind, block, *property);
    column.Make(object->m_Index) = std::move(value);
}

std::int32_t oaAppDef::getInt(const oaObject* o) const { return Internals::Read<std::int32_t>(*this, o); }
double oaAppDef::getDouble(const oaObject* o) const { return Internals::Read<double>(*this, o); }
oaString oaAppDef::getString(const oaObject* o) const { return Internals::Read<oaString>(*this, o); }
bool oaAppDef::getBoolean(const oaObject* o) const { return Internals::Read<std::uint8_t>(*this, o); }
std::int64_t oaAppDef::getTime(const oaObject* o) const { return Internals::Read<std::int64_t>(*this, o); }
void* oaAppDef::getVoid(const oaObject* o) const { return Internals::Read<void*>(*this, o); }
oaObject* oaAppDef::getInter(const oaObject* o) const {
    const Reference reference = Internals::Read<Reference>(*this, o);
    return Internals::Resolve(Internals::DatabaseOf(o), reference);
}

void oaAppDef::setInt(oaObject* o, std::int32_t value) const { Internals::Write(*this, o, value); }
void oaAppDef::setDouble(oaObject* o, double value) const { Internals::Write(*this, o, value); }
void oaAppDef::setString(oaObject* o, oaString value) const { Internals::Write(*this, o, std::move(value)); }
void oaAppDef::setBoolean(oaObject* o, bool value) const { Internals::Write(*this, o, std::uint8_t(value)); }
void oaAppDef::setTime(oaObject* o, std::int64_t value) const { Internals::Write(*this, o, value); }
void oaAppDef::setVoid(oaObject* o, void* value) const { Internals::Write(*this, o, value); }
void oaAppDef::setInter(oaObject* o, oaObject* target) const {
    if (o && target && Internals::DatabaseOf(o) != Internals::DatabaseOf(target)) {
        Refuse(m_Name, "a reference can't lead to another database.");
    }
    Internals::Write(*this, o, Internals::ReferTo(target));
}

std::int32_t oaAppDef::getIntDefault() const { return Internals::GetDefault<std::int32_t>(*this); }
double oaAppDef::getDoubleDefault() const { return Internals::GetDefault<double>(*this); }
const oaString& oaAppDef::getStringDefault() const { return Internals::GetDefault<oaString>(*this); }

std::vector<const oaAppDef*> oaObject::getAppDefs() const {
    std::vector<const oaAppDef*> defs;
    const ObjectStore& store = Internals::StoreOf(this);
    for (const std::uint32_t place : store.GetCandidates(m_Kind, m_Index)) {
        const ObjectStore::Property& property = store.properties[place];
        if (std::visit([&](const auto& column) { return column.Find(m_Index) != nullptr; }, property.values)) {
            defs.push_back(property.def);
        }
    }
    return defs;
}

}  // namespace OpenAccess_4
