#pragma once

// The engineering classes are only declared here, so that host and engineering libraries can be built apart. What is a
// `class` here must not be defined as a `struct`, nor the other way round: on Windows that would not link.

// plinth/Text.h, Value.h, TwoWayIndexMap.h, Block.h
class AString;
class Value;
class Variable;
class VariableNameSpace;
namespace base {
class TwoWayIndexMap;
}
namespace io {
class CBlock;
}

// LayerCollection/
class LCCollection;
class LCLayer;

// SimulationSettings/
class ExtentSettings;

// Dravel/, the transformations in Placement.h
class PSPadstackDefinition;
class SimulationSetupMgr;
struct SFPPinInfo;
struct SolderBallProperty;
struct VTransformation;
struct VTransform3D;
namespace tov {
class ComponentProp;
}

// math/geometry/Arc.h, math/geometry/2dgraphics/FastPolygon.h
namespace geom {
class Arc;
class CFastPolygon;
}  // namespace geom
using geom::CFastPolygon;

namespace tovkern {

enum Kind : int {  // IConnObj::GetKind, IDatabase::GetProdPropTable
    kPrimitive = 0,
    kPadstackInstance = 1,
    kTerminal = 2,
    kPortInstance = 3,
    kComponent = 4,
    kNet = 6,
    kGroup = 8,
    kNetClass = 9,
    kCell = 10,
    kDifferentialPair = 11,
    kPinGroup = 12,
    kKindCount = 15
};

inline constexpr int kNoLayer = -100;
struct LayerRange {
    int first = kNoLayer, last = kNoLayer;
};

struct ICell;
struct IComponent;
struct IComponentDef;
struct IConnObj;
struct IDatabase;
struct IEdge;
struct IGroup;
struct ILayout;
struct ILayoutPort;
struct ILayoutPortBase;
struct INet;
struct INetClass;
struct IObjExtension;
struct IPadstack;
struct IPadstackDef;
struct IPadstackInstance;
struct IPinGroup;
struct IPort;
struct IPortInstance;
struct IPrimitive;

}  // namespace tovkern
