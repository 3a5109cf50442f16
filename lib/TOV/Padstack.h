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

// The layers of that zone, or of the first zone when the stackup doesn't have it.
LCCollection* GetPadstackLayerCollection(const ConnObj& instance);

}  // namespace tov
