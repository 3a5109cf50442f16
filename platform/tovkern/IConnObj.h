#pragma once

#include <map>
#include <vector>

#include "tovkern/IDatabase.h"

namespace tovkern {

struct INet : IProdPropHolder {
    virtual void AddConnObj(IConnObj&) = 0;  // the object leaves its former net
    virtual void SetIsDeleted(bool) = 0;
    virtual void SetColor(int) = 0;
    virtual void SetFlag(int) = 0;
};

struct IConnObj : IProdPropHolder {
    virtual Kind GetKind() const = 0;
    virtual int GetId() const = 0;
    virtual AString GetName() const = 0;                          // primitives have none
    virtual bool Rename(const AString& name, int extra = 0) = 0;  // and refuse one
    virtual ILayout& GetLayout() const = 0;
    virtual INet* GetNet() const = 0;
    virtual bool IsDeleted() const = 0;  // the flag
    virtual void SetIsDeleted(bool on, int extra = 0) = 0;
    virtual void Delete() = 0;  // for good
    virtual void SetOAProps(const std::map<AString, AString>&) = 0;
    virtual IObjExtension* GetExtension() const { return nullptr; }
    // Op…: known by number only. Callers pass values on; a host may keep these bodies.
    virtual int Op33() const { return 0; }
    virtual bool Op90(int) { return false; }
    virtual void Op100(int) {}
    virtual void Op108(int) {}
};

struct IPadstackInstance : IConnObj {
    virtual IPadstack* GetDefinition() const = 0;
    virtual LayerRange GetLayerRange() const = 0;
    virtual bool HasPad(int layerId) const = 0;  // a regular pad that has a shape
    virtual void SetPlacement(const Value& x, const Value& y, const Value& rotation) = 0;
    virtual void SetHoleDiameter(const Value&) = 0;
    virtual void SetHoleOverride(bool on, const Value& diameter) = 0;
    virtual void SetIsLayoutPin(bool) = 0;
    virtual void SetScriptFPPinInfo(const AString& name, const SFPPinInfo& info) = 0;
    virtual int Op47() const { return 0; }
};

struct IPortInstance : IConnObj {};

struct IPinGroup : IConnObj {
    virtual void AddPadstackInstance(IPadstackInstance&) = 0;
    virtual void SetColor(int) = 0;
};

struct INetClass : IConnObj {
    virtual void AddNet(INet*) = 0;  // a null net is kept as a gap
    virtual void SetDescription(const AString&) = 0;
};
struct IDifferentialPair : INetClass {
    virtual void SetNets(INet* first, INet* second) = 0;
};

enum ComponentType : int {  // what a component is electrically
    kOtherComponent = 0,
    kResistorComponent = 1,
    kInductorComponent = 2,
    kCapacitorComponent = 3,
    kICComponent = 4,
    kIOComponent = 5
};

struct IPlacedObject : IConnObj {        // what components and groups share
    virtual int GetLayerId() const = 0;  // as it was set, so it may name no layer
    virtual void SetLayerId(int layerId) = 0;
    virtual int GetComponentType() const = 0;  // ComponentType
    virtual void SetComponentType(int) = 0;
    virtual void SetTransform(const VTransformation&) = 0;
    virtual void SetTransform3D(const VTransform3D&) = 0;
    virtual void SetRelativeTo(IConnObj*) = 0;
    virtual void SetDefinition(const AString& name, const AString& cosimDefName) = 0;
    virtual void SetVendorFile(const AString&) = 0;
    virtual void SetRLC(const AString&) = 0;
    virtual void SetSolveIndependent(bool) = 0;
    virtual void SetShadowWeight(int) = 0;
    virtual void SetFlag(int) = 0;
};

struct IComponent : IPlacedObject {
    virtual bool MustSolveIndependent() const = 0;  // apart from the rest of the design
    virtual void SetCellMaster(ILayout*) = 0;
    virtual void SetLayerMapping(const base::TwoWayIndexMap&) = 0;
    virtual void SetParameters(const io::CBlock& propList) = 0;
    virtual void SetIs3D(bool) = 0;
    virtual void SetCircuitElement(int type, int status) = 0;
    virtual void SetZOffset(const Value&) = 0;
    virtual void SetDrawData(const AString&) = 0;
};

struct IGroup : IPlacedObject {
    virtual void AddMember(IConnObj&) = 0;
    virtual std::vector<IConnObj*> GetMembers() const = 0;
    virtual void SetColor(int) = 0;
};
struct IComponentGroup : IGroup {
    virtual tov::ComponentProp* GetComponentProp() const = 0;  // the host's copy; callers may edit it
    virtual void SetComponentProp(const tov::ComponentProp*) = 0;
    virtual LayerRange GetLayerRange() const = 0;  // that of its first padstack instance
};
struct IMaterialGroup : IGroup {
    virtual void SetMaterial(const AString& name, const Value& thickness, int closureType) = 0;
};
struct IClipPlaneGroup : IGroup {
    virtual void SetClipPlane(bool enabled, bool dynamic, double size) = 0;
};
struct IGroupPlugin : IGroup {
    virtual void SetData(const AString&) = 0;
};

}  // namespace tovkern
