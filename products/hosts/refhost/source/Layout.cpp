/*
 * Creates the objects of a layout and answers queries about them. The list of objects owns them;
 * the lists by kind and the terminal index hold bare pointers into it, so that a query for one
 * kind need not go through everything. Create keeps these in step, and the public Create functions
 * for objects all go through it. Edges have an owner list and an id counter of their own.
 */
#include "refhost/Layout.h"

#include <algorithm>
#include <limits>

#include "LayerCollection/LCCollection.h"
#include "refhost/Database.h"

using namespace tovkern;

namespace refhost {
namespace {

// Two filters apply: GetPresent decides first, whatever the flag says, and withDeleted only
// governs objects whose IsDeleted is true.
template <class T>
std::vector<T*> GetListed(const std::vector<T*>& objects, bool withDeleted) {
    std::vector<T*> listed = GetPresent(objects);
    if (!withDeleted) std::erase_if(listed, [](const T* object) { return object->IsDeleted(); });
    return listed;
}

}  // namespace

// Passes on a given id even if it was taken before, and moves the counter past it when needed; -1
// asks for the next number. With the counter at 5, Take(9) returns 9 and moves it to 10, Take(3)
// returns 3 and leaves it there, and Take(-1) then returns 10.
int IdCounter::Take(int id) {
    if (id == -1) id = m_Next;
    // The largest int does not move the counter, because adding 1 to it would overflow.
    if (id >= m_Next && id < std::numeric_limits<int>::max()) m_Next = id + 1;
    return id;
}

AString NameCounter::MakeUnique(const AString& suggestion) {
    const auto isFree = [this](const AString& name) {
        const auto entry = m_Names.find(name);
        // An entry with no uses is a free name, though it still holds its suffix.
        return entry == m_Names.end() || entry->second.uses == 0;
    };
    if (isFree(suggestion)) return suggestion;
    // The suffix is a reference into the entry, so the next search for this name resumes where
    // this one stopped. If it stands at 1 and "R_1" is in use, "R_2" is tried and the suffix stays
    // at 2. The name found is not entered here, so asking again before it is in use gives the same
    // name.
    for (int& suffix = m_Names[suggestion].suffix;; ++suffix)
        if (AString name = AString::Format(L"%s_%d", suggestion, suffix); isFree(name)) return name;
}

template <class T>
T* Layout::Create(int id, tovkern::INet* net, const auto&... arguments) {
    // Refusal comes before anything is taken, so it costs neither an id nor room in the pool.
    if (cell.database.refuse && cell.database.refuse(T::k_Word, id)) return nullptr;
    // Ids are counted per k_Kind, so types that share a kind share one sequence, and objects of
    // different kinds can have the same id.
    const Origin origin{*this, T::k_Word, m_Ids[T::k_Kind].Take(id), net, &m_Pool};
    // The object is built in place in pool memory, which a plain delete must not free; hence the
    // deleter of its own.
    std::unique_ptr<T, EndInPool> owned(new (m_Pool.GetRoomFor<T>()) T(origin, arguments...));
    T* object = owned.get();
    objects.push_back(std::move(owned));
    // These tests must be made at compile time, since a pointer to another kind of object would
    // not fit the typed list.
    if constexpr (T::k_Kind == tovkern::kTerminal) {
        m_Terminals.push_back(object);
        // Ids that rise belong at the end, where the hint spares a search. Other ids still land in
        // their right place.
        m_TerminalsById.emplace_hint(m_TerminalsById.end(), object->GetId(), object);
    }
    if constexpr (T::k_Kind == tovkern::kComponent) m_Components.push_back(object);
    if constexpr (T::k_Kind == tovkern::kGroup) m_Groups.push_back(object);
    if constexpr (T::k_Kind == tovkern::kNetClass) m_NetClasses.push_back(object);
    return object;
}

// Edges do not join the objects, so loops over those, such as the one in Cell::Write, do not meet
// them.
template <class T>
T* Layout::CreateEdge(int id) {
    if (cell.database.refuse && cell.database.refuse(T::k_Word, id)) return nullptr;
    auto owned = std::make_unique<T>(m_EdgeIds.Take(id));
    T* edge = owned.get();
    m_Edges.push_back(std::move(owned));
    return edge;
}

// Put drops zeros, so unit code 0 removes the entry instead of writing it: type 1 with code 3
// gives "unit1=3", and with code 0 nothing.
void Layout::SetDesignUnit(int unitType, int unitCode) { cell.record.Put("unit" + Text(unitType), unitCode); }

void Layout::SetLayerCollection(const LCCollection& layers) {
    // The newest copy is the current one. Earlier copies are kept, so this call does not end
    // pointers that GetLayerCollection gave out.
    m_LayerCollections.push_back(std::make_shared<LCCollection>(layers));
}

LCCollection* Layout::GetLayerCollection() const {
    return m_LayerCollections.empty() ? nullptr : m_LayerCollections.back().get();
}

bool Layout::IsLayerInUse(int layerId) const {
    return std::ranges::any_of(objects,
                               [&](const auto& object) { return !object->isGone && object->IsOnLayer(layerId); });
}

AString Layout::MakeUniqueName(const AString& suggestion) {
    // The names are gathered on the first request and then reused. A component name that changes
    // later only counts if it is also entered in componentNames.
    if (!componentNames) {
        NameCounter names;
        for (const IComponent* component : GetPresent(m_Components)) names.Add(component->GetName());
        componentNames = std::move(names);
    }
    return componentNames->MakeUnique(suggestion);
}

std::vector<ILayoutPortBase*> Layout::GetTerminals(bool withDeleted) const {
    return GetListed(m_Terminals, withDeleted);
}
std::vector<IComponent*> Layout::GetComponents(bool withDeleted) const { return GetListed(m_Components, withDeleted); }
std::vector<IGroup*> Layout::GetGroups(bool withDeleted) const { return GetListed(m_Groups, withDeleted); }

ILayoutPortBase* Layout::FindTerminal(int id) const {
    // One id can lead to several terminals, as Take accepts repeated ids. Those that are gone stay
    // in the index and have to be passed over.
    for (auto [entry, end] = m_TerminalsById.equal_range(id); entry != end; ++entry)
        if (!dynamic_cast<const Item&>(*entry->second).isGone) return entry->second;
    return nullptr;
}

INetClass* Layout::FindNetClass(const AString& name, bool create) {
    for (INetClass* netClass : GetPresent(m_NetClasses))
        if (netClass->GetName() == name) return netClass;
    // The -1 asks for the next free number. Even with create set, the result is null if the hook
    // refuses.
    return create ? CreateNetClass(name, -1) : nullptr;
}

// Create takes the id and the net first and hands the rest to the constructor in the order given
// here. Objects that belong to no net pass null.
INet* Layout::CreateNet(const AString& name, int id) { return Create<Net>(id, nullptr, name); }
INetClass* Layout::CreateNetClass(const AString& name, int id) { return Create<NetClass>(id, nullptr, name); }
IDifferentialPair* Layout::CreateDifferentialPair(const AString& name, int id) {
    return Create<DifferentialPair>(id, nullptr, name);
}

ICircle* Layout::CreateCircle(int layer, INet* net, int id) { return Create<Circle>(id, net, layer); }
IPolygon* Layout::CreatePolygon(int layer, INet* net, int id) { return Create<Polygon>(id, net, layer); }
IRectangle* Layout::CreateRectangle(int layer, INet* net, int id) { return Create<Rectangle>(id, net, layer); }
IText* Layout::CreateText(int layer, INet* net, int id) { return Create<LayoutText>(id, net, layer); }
IPath* Layout::CreatePath(int layer, INet* net, int id) { return Create<Path>(id, net, layer); }
IBondwire* Layout::CreateBondwire(int definitionKind, INet* net, int id) {
    return Create<Bondwire>(id, net, definitionKind);
}
IPrimitivePlugin* Layout::CreatePrimitivePlugin(INet* net, int product, int type, int id) {
    return Create<PrimitivePlugin>(id, net, product, type);
}

IPadstackInstance* Layout::CreatePadstackInstance(IPadstack* definition, INet* net, const AString& name, int id) {
    return Create<PadstackInstance>(id, net, name, definition);
}
IComponent* Layout::CreateComponent(const AString& name, int id) { return Create<Component>(id, nullptr, name); }
IPortInstance* Layout::CreatePortInstance(INet* net, IComponent& component, const AString& name, int id) {
    return Create<PortInstance>(id, net, name, component);
}
IPinGroup* Layout::CreatePinGroup(const AString& name, int id) { return Create<PinGroup>(id, nullptr, name); }

IEdgeTerminal* Layout::CreateEdgeTerminal(INet* net, const AString& name, int id) {
    return Create<EdgeTerminal>(id, net, name);
}
IPointTerminal* Layout::CreatePointTerminal(INet* net, const AString& name, int id) {
    return Create<PointTerminal>(id, net, name);
}
IType2Terminal* Layout::CreateType2Terminal(INet* net, const AString& name, int id) {
    return Create<Type2Terminal>(id, net, name);
}
IPadstackInstanceTerminal* Layout::CreatePadstackInstanceTerminal(INet* net, const AString& name, int id) {
    return Create<PadstackInstanceTerminal>(id, net, name);
}
IBundleTerminal* Layout::CreateBundleTerminal(int id) { return Create<BundleTerminal>(id, nullptr, AString()); }
IType5Terminal* Layout::CreateType5Terminal(INet* net, const AString& name, int id) {
    return Create<Type5Terminal>(id, net, name);
}

IGroup* Layout::CreateGroup(const AString& name, int id) { return Create<Group>(id, nullptr, name); }
IComponentGroup* Layout::CreateComponentGroup(const AString& name, int id) {
    return Create<ComponentGroup>(id, nullptr, name);
}
IMaterialGroup* Layout::CreateMaterialGroup(const AString& name, int id) {
    return Create<MaterialGroup>(id, nullptr, name);
}
IClipPlaneGroup* Layout::CreateClipPlaneGroup(const AString& name, int id) {
    return Create<ClipPlaneGroup>(id, nullptr, name);
}
IGroupPlugin* Layout::CreateGroupPlugin(const AString& name, int product, int type, int id) {
    return Create<GroupPlugin>(id, nullptr, name, product, type);
}

// Both types of edge draw from one counter, unlike objects, which are counted per kind.
IPadstackEdge* Layout::CreatePadstackEdge(int id) { return CreateEdge<PadstackEdge>(id); }
IPrimitiveEdge* Layout::CreatePrimitiveEdge(int id) { return CreateEdge<PrimitiveEdge>(id); }

}  // namespace refhost
