#pragma once

#include <vector>

#include "tovkern/IConnObj.h"

namespace tovkern {

struct IObjExtension {  // from IConnObj::GetExtension; that of a terminal may be its ILayoutPort
    virtual ~IObjExtension() = default;
};
struct ILayoutPort {
    virtual ~ILayoutPort() = default;
    virtual IPort* GetPort() = 0;
};
struct IPort {
    virtual ~IPort() = default;
    virtual bool Rename(const AString& name, int extra = 0) = 0;
    virtual bool Op31(const AString&) { return false; }
};

enum TerminalType : int {  // what a terminal is attached to
    kEdgeTerminal,
    kPointTerminal,
    kPortInstanceTerminal,
    kPadstackInstanceTerminal,
    kBundleTerminal,
    kPinGroupTerminal
};

// A terminal: where a solver feeds signals in or measures them.
struct ILayoutPortBase : IConnObj {
    virtual int GetType() const = 0;  // TerminalType
    virtual ILayoutPort* GetLayoutPort() = 0;
    virtual int GetLayerId() const = 0;
    // Only terminals at points, vias, pins and pin groups have a layer to set. All others return false.
    virtual bool SetLayerId(int layerId, int extra = 0) = 0;
    virtual ILayoutPortBase* GetReference() const = 0;
    virtual void SetReference(ILayoutPortBase*) = 0;
    // If no layer is stored, `layerId` is 0 and not kNoLayer. `context` holds the names that are stored with the layer,
    // if any. Only the host knows what they mean.
    virtual void SetReferenceLayer(int layerId, const std::vector<AString>& context) = 0;
    virtual int GetBoundaryType() const = 0;  // tov::BoundaryType in TOV/Term.h
    virtual void SetBoundaryType(int type, int extra = 0) = 0;
    virtual bool GetImpedance(Value& out, bool flag) const = 0;  // false when never set
    virtual bool GetAmplitude(Value& out, bool flag) const = 0;
    virtual bool GetPhase(Value& out, bool flag) const = 0;
    virtual bool SetImpedance(const Value&, int extra = 0) = 0;
    virtual bool SetAmplitude(const Value&, int extra = 0) = 0;
    virtual bool SetPhase(const Value&, int extra = 0) = 0;
    virtual void SetRLC(const AString&) = 0;
    virtual void SetUseHierReference(bool) = 0;
    virtual void SetIsReference(bool) = 0;
    virtual void SetIsAuto(bool) = 0;
    virtual void SetIsCircuit(bool) = 0;
    virtual void SetSolverOption(int product, const AString& name, const AString& value) = 0;
    virtual void SetTermFlag(int, int, bool) {}
    virtual int Op47() const { return 0; }
};

// The edges of terminals are plain points: they don't follow variables that change later.
struct IEdge {
    virtual ~IEdge() = default;
};
struct IPadstackEdge : IEdge {
    // The arc comes as it was stored, or as `geom::Arc()` when there is none. Whether its points are positions in the
    // layout or relative to the via is the host's own convention.
    virtual void Set(IPadstackInstance* instance, int layerId, const geom::Arc& arc) = 0;
};
struct IPrimitiveEdge : IEdge {
    virtual void Set(IPrimitive* primitive, double x, double y) = 0;
};

struct IEdgeTerminal : ILayoutPortBase {
    virtual void SetEdges(const std::vector<IEdge*>&) = 0;
};
struct IPointTerminal : ILayoutPortBase {
    virtual void SetTransform(const VTransformation&) = 0;
};
struct IType2Terminal : ILayoutPortBase {
    virtual void SetPortInstance(IPortInstance*) = 0;
};
struct IPadstackInstanceTerminal : ILayoutPortBase {
    virtual IPadstackInstance* GetPadstackInstance() const = 0;
    virtual void SetPadstackInstance(IPadstackInstance*) = 0;
};
struct IBundleTerminal : ILayoutPortBase {
    virtual std::vector<ILayoutPortBase*> GetMembers() const = 0;
    virtual void SetMembers(const std::vector<ILayoutPortBase*>&) = 0;
};
struct IType5Terminal : ILayoutPortBase {
    virtual void SetPinGroup(IPinGroup*) = 0;
};

}  // namespace tovkern
