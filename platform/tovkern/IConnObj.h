#pragma once

#include <map>
#include <vector>

#include "tovkern/IDatabase.h"

namespace tovkern {

struct INet : IProdPropHolder {
    virtual void AddConnObj(IConnObj&) = 0;  // moves an object here from the net that it was created with, if any
    virtual void SetIsDeleted(bool) = 0;
    virtual void SetColor(int) = 0;  // a net without a stored colour gets -1, or 0 if the host is 4.0 or newer
    virtual void SetFlag(int) = 0;
};

// Any object of a layout, but for nets and edges.
struct IConnObj : IProdPropHolder {
    virtual Kind GetKind() const = 0;
    virtual int GetId() const = 0;
    virtual AString GetName() const = 0;  // primitives have none, and refuse one
    virtual bool Rename(const AString& name, int extra = 0) = 0;
    virtual ILayout& GetLayout() const = 0;
    virtual INet* GetNet() const = 0;
    virtual bool IsDeleted() const = 0;  // a flag; the object is still there
    virtual void SetIsDeleted(bool on, int extra = 0) = 0;
    virtual void Delete() = 0;                                       // removes the object
    virtual void SetOAProps(const std::map<AString, AString>&) = 0;  // by name: what other programs attached to it
    virtual IObjExtension* GetExtension() const { return nullptr; }
    // A host need not override these.
    virtual int Op33() const { return 0; }
    virtual bool Op90(int) { return false; }
    virtual void Op100(int) {}
    virtual void Op108(int) {}
};

// A via, or a pin of a cell. It has two names: the one that it is created with, and the one that `Rename` sets. The
// second name is shown. While it is empty, the first one is shown instead. Each via is renamed right after its
// creation, mostly to "".
struct IPadstackInstance : IConnObj {
    virtual IPadstack* GetDefinition() const = 0;  // null: none, and no pads
    virtual LayerRange GetLayerRange() const = 0;
    virtual bool HasPad(int layerId) const = 0;  // a regular pad that has a shape
    virtual void SetPlacement(const Value& x, const Value& y, const Value& rotation) = 0;
    // Both functions get the same diameter. While the override is on, it replaces the diameter of the padstack's hole.
    virtual void SetHoleDiameter(const Value&) = 0;
    virtual void SetHoleOverride(bool on, const Value& diameter) = 0;
    virtual void SetIsLayoutPin(bool) = 0;  // true: a pin; false: a via
    virtual void SetScriptFPPinInfo(const AString& name, const SFPPinInfo& info) = 0;
    virtual int Op47() const { return 0; }
};

// Connects a component with a net. It stands for a pin or terminal of the component's master, and has the same name.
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

struct IPlacedObject : IConnObj {              // what components and groups share
    virtual int GetLayerId() const = 0;        // as it was set; there may be no such layer
    virtual void SetLayerId(int layerId) = 0;  // on which it is mounted
    virtual int GetComponentType() const = 0;  // ComponentType
    virtual void SetComponentType(int) = 0;
    // Dravel/Placement.h tells in which order it turns and mirrors: not as a geom::Transformation does.
    virtual void SetTransform(const VTransformation&) = 0;
    // A placement in space. It is a default VTransform3D when only the one in the plane is stored. Which of the two
    // counts is up to the host, and so is how `SetRelativeTo` and `IComponent::SetZOffset` change it.
    virtual void SetTransform3D(const VTransform3D&) = 0;
    virtual void SetRelativeTo(IConnObj*) = 0;  // another object, to which its place refers
    virtual void SetDefinition(const AString& name, const AString& cosimDefName) = 0;  // of the IComponentDef, or empty
    virtual void SetVendorFile(const AString&) = 0;
    virtual void SetRLC(const AString&) = 0;
    virtual void SetSolveIndependent(bool) = 0;
    virtual void SetShadowWeight(int) = 0;
    virtual void SetFlag(int) = 0;
};

// An instance of another cell, its master. It shows the master's copper, placed by `SetTransform`, on the layers that
// `SetLayerMapping` gives.
struct IComponent : IPlacedObject {
    virtual bool MustSolveIndependent() const = 0;  // apart from the rest of the design
    virtual void SetCellMaster(ILayout*) = 0;       // gets null first, and later the master unless it is missing
    // From the layer ids of the master to those of this cell. A layer that is not mapped keeps its id.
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
// A part without a master: its pins are members, padstack instances of this layout.
struct IComponentGroup : IGroup {
    virtual tov::ComponentProp* GetComponentProp() const = 0;  // the host's copy; callers may edit it
    virtual void SetComponentProp(const tov::ComponentProp*) = 0;
    virtual LayerRange GetLayerRange() const = 0;  // that of its first padstack instance
};
struct IMaterialGroup : IGroup {
    virtual void SetMaterial(const AString& name, const Value& thickness, int closureType) = 0;
};
struct IClipPlaneGroup : IGroup {
    virtual void SetClipPlane(bool enabled, bool dynamic, double size) = 0;  // in metres
};
struct IGroupPlugin : IGroup {
    virtual void SetData(const AString&) = 0;
};

}  // namespace tovkern
