#pragma once

#include <vector>

#include "tovkern/ILayoutPort.h"
#include "tovkern/IPrimitive.h"

namespace tovkern {

struct ILayout {
    virtual ~ILayout() = default;
    // In which unit people see lengths and angles: codes of plinth/Units.h, as Units::kLength and Units::kMillimetre.
    virtual void SetDesignUnit(int unitType, int unitCode) = 0;
    // The stackup, which knows the ids of all layers. Its `FindFirstLayer(k_ConductorLayerTypes, /*fromTop=*/true)` is
    // the top copper, or null if there is none.
    virtual void SetLayerCollection(const LCCollection&) = 0;
    virtual LCCollection* GetLayerCollection() const = 0;  // the layout's own copy; null before the first set
    virtual bool IsLayerInUse(int layerId) const = 0;
    // A name that no component has: the suggestion if it is free, else one made from it. The suggestion counts as taken
    // even if its only owner is the component that is to be renamed, since the host can't know which one that is. Every
    // component without a name asks for "U0" first, so a host should remember how far it has counted.
    virtual AString MakeUniqueName(const AString& suggestion) = 0;
    virtual std::vector<ILayoutPortBase*> GetTerminals(bool withDeleted) const = 0;  // these three in order of creation
    virtual std::vector<IComponent*> GetComponents(bool withDeleted) const = 0;
    virtual std::vector<IGroup*> GetGroups(bool withDeleted) const = 0;
    virtual ILayoutPortBase* FindTerminal(int id) const = 0;  // null for -1
    // With `create`, a missing class is made. The translator asks each layout for "<Power/Ground>" in this way.
    virtual INetClass* FindNetClass(const AString& name, bool create) = 0;

    // IDatabase.h tells who owns these, and what null and an id of -1 mean.
    virtual INet* CreateNet(const AString& name, int id) = 0;
    virtual INetClass* CreateNetClass(const AString& name, int id) = 0;
    virtual IDifferentialPair* CreateDifferentialPair(const AString& name, int id) = 0;

    virtual ICircle* CreateCircle(int layer, INet* net, int id) = 0;
    virtual IPolygon* CreatePolygon(int layer, INet* net, int id) = 0;
    virtual IRectangle* CreateRectangle(int layer, INet* net, int id) = 0;
    virtual IText* CreateText(int layer, INet* net, int id) = 0;
    virtual IPath* CreatePath(int layer, INet* net, int id) = 0;
    virtual IBondwire* CreateBondwire(int definitionKind, INet* net, int id) = 0;
    virtual IPrimitivePlugin* CreatePrimitivePlugin(INet* net, int product, int type, int id) = 0;

    virtual IPadstackInstance* CreatePadstackInstance(IPadstack* definition, INet* net, const AString& name,
                                                      int id) = 0;
    virtual IComponent* CreateComponent(const AString& name, int id) = 0;
    virtual IPortInstance* CreatePortInstance(INet* net, IComponent& component, const AString& name, int id) = 0;
    virtual IPinGroup* CreatePinGroup(const AString& name, int id) = 0;

    virtual IEdgeTerminal* CreateEdgeTerminal(INet* net, const AString& name, int id) = 0;
    virtual IPointTerminal* CreatePointTerminal(INet* net, const AString& name, int id) = 0;
    virtual IType2Terminal* CreateType2Terminal(INet* net, const AString& name, int id) = 0;
    virtual IPadstackInstanceTerminal* CreatePadstackInstanceTerminal(INet* net, const AString& name, int id) = 0;
    virtual IBundleTerminal* CreateBundleTerminal(int id) = 0;
    virtual IType5Terminal* CreateType5Terminal(INet* net, const AString& name, int id) = 0;
    virtual IPadstackEdge* CreatePadstackEdge(int id) = 0;
    virtual IPrimitiveEdge* CreatePrimitiveEdge(int id) = 0;

    virtual IGroup* CreateGroup(const AString& name, int id) = 0;
    virtual IComponentGroup* CreateComponentGroup(const AString& name, int id) = 0;
    virtual IMaterialGroup* CreateMaterialGroup(const AString& name, int id) = 0;
    virtual IClipPlaneGroup* CreateClipPlaneGroup(const AString& name, int id) = 0;
    virtual IGroupPlugin* CreateGroupPlugin(const AString& name, int product, int type, int id) = 0;
};

}  // namespace tovkern
