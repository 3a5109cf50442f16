#pragma once

#include <map>
#include <utility>
#include <vector>

#include "tovkern/IDatabase.h"

// The owner of a layer collection. It is a cell when a cast to ICell succeeds.
struct LayerCollectionOwner {
    virtual ~LayerCollectionOwner() = default;
};

namespace tovkern {

struct IPadstack {  // a cell's via definition
    virtual ~IPadstack() = default;
    virtual int GetZone() const = 0;  // of the stackup: `layer1 >> 20` of its CustomViaDef, or 0 if that has no layer
    virtual ILayout* GetLayout() const = 0;
};

// How a cell fits a padstack definition to its layers. It refers to the caller's values, and lives for the call only.
//
// This code collects the pads that a via or pin has on `layer`. `padstack` is what `definition` got by SetDefinition;
// x, y and rotation are those of IPadstackInstance::SetPlacement.
//
//     const geom::Transformation turned{geom::Angle(rotation.GetValue()), geom::Point()};
//     const geom::Transformation placement = turned.GetMoved({x.GetValue(), y.GetValue()});
//     std::vector<CFastPolygon> pads;
//     for (const PSPadstackDefinition::CLayerGeom& each : padstack.GetLayers()) {
//         const int mapped = layerMapping.MapForward(each.mId);
//         if ((mapped < 0 ? each.mId : mapped) == layer) each.mPad.GetFastPolygons(placement, pads);
//     }
//
// `mAntiPad` and `mThermalPad` are placed in the same way, and cut out of filled shapes; all shapes but paths are
// filled. `mAntiPad` keeps other nets away. `mThermalPad` is for shapes of the same net: its polygons are the gaps
// between the spokes. If it has no shape, the pad is joined to the filled shape all round. The hole is
// `padstack.GetHoleGeom()`, and `padstack.LayerHasHole(each.mId)` tells whether it goes through a layer. It also goes
// through the dielectrics between such layers, even if the padstack doesn't list them. A back-drill widens the hole.
// The translator does none of this.
//
// A component also shows the pins of its master. Each of these is on the net of the component's IPortInstance that has
// the name of the pin.
struct CustomViaDef {
    IPadstackDef* definition;  // null: there are no pads
    int layer1, layer2;        // the first and last layer of the cell that it reaches
    bool flipped;
    int solderBallLayer;
    // Back-drills from the top and from the bottom: the layer to which each one reaches, and its diameter.
    // `Value::GetStringValue` gives the name of the layer. If the name is empty, there is no back-drill from that side.
    // Whether the named layer itself is drilled is the host's convention.
    const Value &backDrillLayerTop, &backDrillDiameterTop, &backDrillLayerBottom, &backDrillDiameterBottom;
    // From the layer ids of the padstack to those of the cell. A layer that is not mapped keeps its id; often no layer
    // is mapped.
    const base::TwoWayIndexMap& layerMapping;
    const std::map<int, int>& padUsage;    // by layer id
    const SolderBallProperty& solderBall;  // replaces that of the padstack if it has a shape
    int uid;
};

// A board or a footprint.
struct ICell : LayerCollectionOwner, IVariableServer, IProdPropHolder {
    virtual int GetUId() const = 0;
    virtual IDatabase& GetDatabase() const = 0;
    virtual ILayout* GetLayout() const = 0;  // one per cell; without it nothing more is read
    IVariableServer& GetVariableServer() { return *this; }
    // One per cell. The host owns it, and the translator fills it by calling its Read.
    virtual SimulationSetupMgr* GetSimulationSetupMgr() = 0;
    virtual IPadstack* AddCustomViaDef(const CustomViaDef&) = 0;
    // Settings for the host's own use. Whatever they say, the translator hands over everything.
    virtual void SetIsBlackBox(bool) = 0;
    virtual void SetSuppressPads(bool) = 0;
    virtual void SetAntiPadsAlwaysOn(bool) = 0;
    virtual void SetIsSymbolFootprint(bool) = 0;
    virtual void SetScript(const AString&) = 0;
    virtual void SetTolerance(double length, double angle, double third) = 0;  // the members of GeomTolerance
    virtual void SetVortExtentInfo(const ExtentSettings&) = 0;
    // A named list of outlines, each with its number in the script; -1: it has none.
    virtual void AddScriptGeometry(const AString& name,
                                   const std::vector<std::pair<int, const CFastPolygon*>>& polygons) = 0;
    virtual void AddScriptVia(const AString& name, const AString& text) = 0;
};

}  // namespace tovkern
