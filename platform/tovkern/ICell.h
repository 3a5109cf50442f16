#pragma once

#include <map>
#include <utility>
#include <vector>

#include "tovkern/IDatabase.h"

// What a layer collection knows of its owner; a cell when a cast to ICell succeeds.
struct LayerCollectionOwner {
    virtual ~LayerCollectionOwner() = default;
};

namespace tovkern {

struct IPadstack {  // a cell's via definition
    virtual ~IPadstack() = default;
    virtual int GetZone() const = 0;  // of the stackup
    virtual ILayout* GetLayout() const = 0;
};

struct CustomViaDef {  // lives for the call only: it refers to the caller's values
    IPadstackDef* definition;
    int layer1, layer2;
    bool flipped;
    int solderBallLayer;
    const Value &backDrillLayerTop, &backDrillDiameterTop, &backDrillLayerBottom, &backDrillDiameterBottom;
    const base::TwoWayIndexMap& layerMapping;
    const std::map<int, int>& padUsage;
    const SolderBallProperty& solderBall;
    int uid;
};

struct ICell : LayerCollectionOwner, IVariableServer, IProdPropHolder {
    virtual int GetUId() const = 0;
    virtual IDatabase& GetDatabase() const = 0;
    virtual ILayout* GetLayout() const = 0;
    IVariableServer& GetVariableServer() { return *this; }
    virtual SimulationSetupMgr* GetSimulationSetupMgr() = 0;  // one per cell, the host's
    virtual IPadstack* AddCustomViaDef(const CustomViaDef&) = 0;
    virtual void SetIsBlackBox(bool) = 0;
    virtual void SetSuppressPads(bool) = 0;
    virtual void SetAntiPadsAlwaysOn(bool) = 0;
    virtual void SetIsSymbolFootprint(bool) = 0;
    virtual void SetScript(const AString&) = 0;
    virtual void SetTolerance(double length, double angle, double third) = 0;  // the members of GeomTolerance
    virtual void SetVortExtentInfo(const ExtentSettings&) = 0;
    virtual void AddScriptGeometry(const AString& name,
                                   const std::vector<std::pair<int, const CFastPolygon*>>& polygons) = 0;
    virtual void AddScriptVia(const AString& name, const AString& text) = 0;
};

}  // namespace tovkern
