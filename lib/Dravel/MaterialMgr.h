#pragma once

#include <map>
#include <memory>

#include "Dravel/Material.h"
#include "tovkern/Fwd.h"
#include "tovkern/IIterator.h"

class LCSLayer;

namespace tov {

// Walks through the definitions of a manager in the order of their names. It stays valid while the manager lives.
template <class Def, class Manager>
class DravelDefIter_T final : public tovkern::IIterator<Def> {
public:
    using Position = typename Manager::Map::const_iterator;
    DravelDefIter_T(Position current, Position end) : m_Current(current), m_End(end) {}

    Def* Next() override { return m_Current == m_End ? nullptr : (m_Current++)->second.get(); }
    Def* Current() override { return m_Current == m_End ? nullptr : m_Current->second.get(); }
    DravelDefIter_T* Clone() const override { return new DravelDefIter_T(m_Current, m_End); }

private:
    Position m_Current, m_End;
};

// Makes and owns the materials of a database. The case of their names doesn't matter. Materials are never removed.
class MaterialMgr {
public:
    using Map = std::map<AString, std::unique_ptr<Material>, NoCaseLess>;

    explicit MaterialMgr(tovkern::IDatabase* database = nullptr) : m_Database(database) {}
    MaterialMgr(const MaterialMgr&) = delete;  // its materials point to it
    MaterialMgr& operator=(const MaterialMgr&) = delete;

    tovkern::IDatabase* GetDatabase() const { return m_Database; }  // for its design variables; may be null
    Material* FindMaterial(const AString& name) const;              // null for an unknown name
    Material* AddMaterial(const AString& name);                     // null for an empty or taken name
    std::unique_ptr<tovkern::IIterator<Material>> CreateIterator() const;

    // Gets a simple property of the layer's material. If the material doesn't have it, `value` is 1 for the
    // permittivity and 0 for all others. Returns false, with `value` unchanged, when the manager doesn't know the
    // material. If the layer names its material through a text array, the array is looked up in the
    // present VariableNameSpace.
    bool GetLayerProperty(const LCSLayer& layer, int id, Value& value) const;

private:
    tovkern::IDatabase* m_Database;
    Map m_Materials;
};

}  // namespace tov
