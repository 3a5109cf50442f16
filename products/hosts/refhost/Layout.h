#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "plinth/Pool.h"
#include "refhost/Objects.h"

namespace refhost {
class Cell;

// Callers choose the ids; -1 asks for one more than the largest so far.
class IdCounter {
public:
    int Take(int id);

private:
    int m_Next = 0;
};

// The names of components, which may repeat.
class NameCounter {
public:
    void Add(const AString& name) { ++m_Names[name].uses; }
    void Remove(const AString& name) { --m_Names[name].uses; }
    AString MakeUnique(const AString& suggestion);  // the suggestion if it is free, else with "_1", "_2", ...

private:
    struct Entry {
        int uses = 0;
        int suffix = 1;  // the first that may be free: lower ones are not tried again
    };
    std::unordered_map<AString, Entry> m_Names;
};

// Destroys an object, but leaves its memory to the pool that it came from.
struct EndInPool {
    void operator()(Item* item) const { std::destroy_at(item); }
};

// An attribute that names another object.
struct Reference {
    std::string_view key;
    const tovkern::IConnObj* object;
};

class Layout final : public tovkern::ILayout {
    Pool m_Pool;  // memory of the objects and of what they hold; it is destroyed last

public:
    explicit Layout(Cell& owner) : cell(owner) {}

    void SetDesignUnit(int unitType, int unitCode) override;
    void SetLayerCollection(const LCCollection& layers) override;
    LCCollection* GetLayerCollection() const override;
    bool IsLayerInUse(int layerId) const override;
    AString MakeUniqueName(const AString& suggestion) override;
    std::vector<tovkern::ILayoutPortBase*> GetTerminals(bool withDeleted) const override;
    std::vector<tovkern::IComponent*> GetComponents(bool withDeleted) const override;
    std::vector<tovkern::IGroup*> GetGroups(bool withDeleted) const override;
    tovkern::ILayoutPortBase* FindTerminal(int id) const override;
    tovkern::INetClass* FindNetClass(const AString& name, bool create) override;

    tovkern::INet* CreateNet(const AString& name, int id) override;
    tovkern::INetClass* CreateNetClass(const AString& name, int id) override;
    tovkern::IDifferentialPair* CreateDifferentialPair(const AString& name, int id) override;

    tovkern::ICircle* CreateCircle(int layer, tovkern::INet* net, int id) override;
    tovkern::IPolygon* CreatePolygon(int layer, tovkern::INet* net, int id) override;
    tovkern::IRectangle* CreateRectangle(int layer, tovkern::INet* net, int id) override;
    tovkern::IText* CreateText(int layer, tovkern::INet* net, int id) override;
    tovkern::IPath* CreatePath(int layer, tovkern::INet* net, int id) override;
    tovkern::IBondwire* CreateBondwire(int definitionKind, tovkern::INet* net, int id) override;
    tovkern::IPrimitivePlugin* CreatePrimitivePlugin(tovkern::INet* net, int product, int type, int id) override;

    tovkern::IPadstackInstance* CreatePadstackInstance(tovkern::IPadstack* definition, tovkern::INet* net,
                                                       const AString& name, int id) override;
    tovkern::IComponent* CreateComponent(const AString& name, int id) override;
    tovkern::IPortInstance* CreatePortInstance(tovkern::INet* net, tovkern::IComponent& component, const AString& name,
                                               int id) override;
    tovkern::IPinGroup* CreatePinGroup(const AString& name, int id) override;

    tovkern::IEdgeTerminal* CreateEdgeTerminal(tovkern::INet* net, const AString& name, int id) override;
    tovkern::IPointTerminal* CreatePointTerminal(tovkern::INet* net, const AString& name, int id) override;
    tovkern::IType2Terminal* CreateType2Terminal(tovkern::INet* net, const AString& name, int id) override;
    tovkern::IPadstackInstanceTerminal* CreatePadstackInstanceTerminal(tovkern::INet* net, const AString& name,
                                                                       int id) override;
    tovkern::IBundleTerminal* CreateBundleTerminal(int id) override;
    tovkern::IType5Terminal* CreateType5Terminal(tovkern::INet* net, const AString& name, int id) override;
    tovkern::IPadstackEdge* CreatePadstackEdge(int id) override;
    tovkern::IPrimitiveEdge* CreatePrimitiveEdge(int id) override;

    tovkern::IGroup* CreateGroup(const AString& name, int id) override;
    tovkern::IComponentGroup* CreateComponentGroup(const AString& name, int id) override;
    tovkern::IMaterialGroup* CreateMaterialGroup(const AString& name, int id) override;
    tovkern::IClipPlaneGroup* CreateClipPlaneGroup(const AString& name, int id) override;
    tovkern::IGroupPlugin* CreateGroupPlugin(const AString& name, int product, int type, int id) override;

    Cell& cell;
    std::pmr::vector<std::unique_ptr<Item, EndInPool>> objects{&m_Pool};   // in order of creation
    std::optional<NameCounter> componentNames;                             // made when a unique name is first asked for
    std::pmr::multimap<const LayoutItem*, Reference> references{&m_Pool};  // by the object that has them

private:
    // Null when the database refuses the object. The further arguments go to the object's constructor.
    template <class T>
    T* Create(int id, tovkern::INet* net, const auto&... arguments);
    template <class T>
    T* CreateEdge(int id);

    std::array<IdCounter, tovkern::kKindCount> m_Ids;
    IdCounter m_EdgeIds;
    std::vector<std::unique_ptr<Item>> m_Edges;
    std::vector<std::shared_ptr<LCCollection>> m_LayerCollections;  // the last is in use; callers may still hold others
    std::vector<tovkern::ILayoutPortBase*> m_Terminals;
    std::pmr::multimap<int, tovkern::ILayoutPortBase*> m_TerminalsById{&m_Pool};  // equal ids in order of creation
    std::vector<tovkern::IComponent*> m_Components;
    std::vector<tovkern::IGroup*> m_Groups;
    std::vector<tovkern::INetClass*> m_NetClasses;
};

template <class I, tovkern::Kind kind>
tovkern::ILayout& Object<I, kind>::GetLayout() const {
    return this->layout;
}

}  // namespace refhost
