#pragma once

#include "TOV/ConnObj.h"
#include "tovkern/ICell.h"

namespace tov {

class Padstack : public Obj<tovkern::IPadstack> {  // a cell's definition of vias and pins
public:
    using Obj::Obj;
};

// The number of the instance's definition. It is the stackup zone that the definition belongs to.
int GetPadstackDefId_F(const tovkern::IPadstackInstance* instance);

// The layers of the zone to which the instance's definition belongs. If the stackup doesn't have that zone, these are
// the layers of the first one.
LCCollection* GetPadstackLayerCollection(const ConnObj& instance);

}  // namespace tov
