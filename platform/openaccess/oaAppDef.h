#pragma once

#include <concepts>
#include <functional>
#include <string_view>
#include <type_traits>
#include <variant>

#include "openaccess/oaObject.h"

// Typed properties that a program adds to the objects of a database. Their definitions belong to the process, live
// until it ends and travel in the files: opening a file registers the definitions that it uses.

namespace OpenAccess_4 {

// A type of application object, such as "typePoint".
class oaAppObjectDef {
public:
    static const oaAppObjectDef* get(std::string_view name);  // finds the type, or makes it

    const oaString& getName() const { return m_Name; }

private:
    friend struct Internals;
    oaAppObjectDef(oaString name, std::uint32_t number) : m_Name(std::move(name)), m_Number(number) {}
    oaString m_Name;
    std::uint32_t m_Number;  // its index among all types of the process
};

// What a definition is for: a kind of object, or one type of application object.
struct oaOwner {
    oaOwner(oaKind k) : kind(k) {}
    oaOwner(const oaAppObjectDef* def) : kind(oaKind::appObject), appObject(def) {}
    friend bool operator==(const oaOwner&, const oaOwner&) = default;

    oaKind kind;
    const oaAppObjectDef* appObject = nullptr;
};

class oaAppDef {
public:
    // These return the definition with this name, type of data and owner, and make it if there is none. An existing
    // definition keeps its default.
    static const oaAppDef* getInt(std::string_view name, oaOwner, std::int32_t fallback, bool stored);
    static const oaAppDef* getDouble(std::string_view name, oaOwner, double fallback, bool stored);
    static const oaAppDef* getString(std::string_view name, oaOwner, const oaString& fallback, bool stored);
    static const oaAppDef* getBoolean(std::string_view name, oaOwner, bool fallback, bool stored);
    static const oaAppDef* getTime(std::string_view name, oaOwner, std::int64_t fallback, bool stored);
    static const oaAppDef* getInter(std::string_view name, oaOwner, bool stored);  // a reference within one database
    static const oaAppDef* getVoid(std::string_view name, oaOwner);                // a pointer that is never stored

    static const oaAppDef* getByNumber(std::size_t number);  // below getCount(); the oldest definition has 0
    // Null when there is no such definition.
    static const oaAppDef* find(std::string_view name, oaOwner, oaType);
    static std::size_t getCount();  // of all definitions; reading a file may add some

    const oaString& getName() const { return m_Name; }
    oaType getType() const { return m_Type; }  // intDef, doubleDef, stringDef, ...

    // The value of the object. If it has none, these return the default that came with its file, or else the default of
    // the process.
    std::int32_t getInt(const oaObject*) const;
    double getDouble(const oaObject*) const;
    oaString getString(const oaObject*) const;
    bool getBoolean(const oaObject*) const;
    std::int64_t getTime(const oaObject*) const;
    oaObject* getInter(const oaObject*) const;  // null also when the target was destroyed
    void* getVoid(const oaObject*) const;

    void setInt(oaObject*, std::int32_t) const;
    void setDouble(oaObject*, double) const;
    void setString(oaObject*, oaString) const;
    void setBoolean(oaObject*, bool) const;
    void setTime(oaObject*, std::int64_t) const;
    void setInter(oaObject*, oaObject*) const;
    void setVoid(oaObject*, void*) const;

    // The defaults of the process.
    std::int32_t getIntDefault() const;
    double getDoubleDefault() const;
    const oaString& getStringDefault() const;

private:
    friend struct Internals;
    // A boolean is kept as 0 or 1. References and pointers have no default.
    using Default = std::variant<std::int32_t, double, oaString, std::uint8_t, std::int64_t, std::monostate>;
    oaAppDef(oaString name, oaType type, oaOwner owner, Default fallback, bool stored, std::uint32_t number)
        : m_Name(std::move(name)),
          m_Type(type),
          m_Owner(owner),
          m_Default(std::move(fallback)),
          m_Stored(stored),
          m_Number(number) {}

    oaString m_Name;
    oaType m_Type;
    oaOwner m_Owner;
    Default m_Default;
    bool m_Stored;
    std::uint32_t m_Number;  // its index among all definitions of the process
};

// Runs `define` in the next oaDesignInit. Every AppProperty is defined this way, so that no file can bring another
// default first.
void defineAtDesignInit(std::function<void()> define);

template <class T>
concept oaReference = std::same_as<T, oaObject*> || requires {
    std::remove_pointer_t<T>::kKind;
};

// A property whose name is known at compile time, as a constant. For names that are built at run time, use oaAppDef. T
// is one of these:
// - std::int32_t, double, bool, oaString, or std::int64_t for a time;
// - oaObject* or a pointer to a class of objects: a reference, which reads null when its target is of another kind;
// - any other pointer, also to an incomplete type: it is never stored.
template <class Owner, class T>
class AppProperty {
public:
    explicit AppProperty(const char* name, T fallback = {},
                         bool stored = true) requires(!std::same_as<Owner, oaAppObject>)
        : AppProperty(nullptr, name, std::move(fallback), stored, 0) {}
    AppProperty(const char* appObjectType, const char* name, T fallback = {},
                bool stored = true) requires std::same_as<Owner, oaAppObject>
        : AppProperty(appObjectType, name, std::move(fallback), stored, 0) {}

    // The first call finds or makes the definition.
    const oaAppDef* def() const {
        if (!m_Def) m_Def = Define();
        return m_Def;
    }

    // Returns the fallback when `object` is null, so that chains of references need no tests.
    T get(const Owner* object) const {
        if (!object) return m_Fallback;
        if constexpr (std::same_as<T, std::int32_t>)
            return def()->getInt(object);
        else if constexpr (std::same_as<T, double>)
            return def()->getDouble(object);
        else if constexpr (std::same_as<T, bool>)
            return def()->getBoolean(object);
        else if constexpr (std::same_as<T, std::int64_t>)
            return def()->getTime(object);
        else if constexpr (std::same_as<T, oaString>)
            return def()->getString(object);
        else if constexpr (std::same_as<T, oaObject*>)
            return def()->getInter(object);
        else if constexpr (oaReference<T>)
            return as<std::remove_pointer_t<T>>(def()->getInter(object));
        else
            return static_cast<T>(def()->getVoid(object));
    }

    void set(Owner* object, T value) const {
        if constexpr (std::same_as<T, std::int32_t>)
            def()->setInt(object, value);
        else if constexpr (std::same_as<T, double>)
            def()->setDouble(object, value);
        else if constexpr (std::same_as<T, bool>)
            def()->setBoolean(object, value);
        else if constexpr (std::same_as<T, std::int64_t>)
            def()->setTime(object, value);
        else if constexpr (std::same_as<T, oaString>)
            def()->setString(object, std::move(value));
        else if constexpr (oaReference<T>)
            def()->setInter(object, value);
        else
            def()->setVoid(object, const_cast<void*>(static_cast<const void*>(value)));
    }

private:
    AppProperty(const char* appObjectType, const char* name, T fallback, bool stored, int)
        : m_AppObjectType(appObjectType), m_Name(name), m_Fallback(std::move(fallback)), m_Stored(stored) {
        defineAtDesignInit([copy = *this] { copy.Define(); });
    }

    const oaAppDef* Define() const {
        const oaOwner owner = m_AppObjectType ? oaOwner(oaAppObjectDef::get(m_AppObjectType)) : oaOwner(Owner::kKind);
        if constexpr (std::same_as<T, std::int32_t>)
            return oaAppDef::getInt(m_Name, owner, m_Fallback, m_Stored);
        else if constexpr (std::same_as<T, double>)
            return oaAppDef::getDouble(m_Name, owner, m_Fallback, m_Stored);
        else if constexpr (std::same_as<T, bool>)
            return oaAppDef::getBoolean(m_Name, owner, m_Fallback, m_Stored);
        else if constexpr (std::same_as<T, std::int64_t>)
            return oaAppDef::getTime(m_Name, owner, m_Fallback, m_Stored);
        else if constexpr (std::same_as<T, oaString>)
            return oaAppDef::getString(m_Name, owner, m_Fallback, m_Stored);
        else if constexpr (oaReference<T>)
            return oaAppDef::getInter(m_Name, owner, m_Stored);
        else
            return oaAppDef::getVoid(m_Name, owner);
    }

    const char* m_AppObjectType;  // null: the owner is no application object
    const char* m_Name;
    T m_Fallback;
    bool m_Stored;
    mutable const oaAppDef* m_Def = nullptr;
};

}  // namespace OpenAccess_4
