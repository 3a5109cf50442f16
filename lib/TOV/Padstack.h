#pragma once

#include "TOV/ConnObj.h"
#include "tovkern/ICell.h"

namespace tov {

class Padstack : public Obj<tovkern::IPadstack> {  // a cell's definition of vias and pins
public:
    using Obj::Obj;
};

// The number of its definition, which is the zone of the stackup that this lies in.
int GetPadstackDefId_F(const tovkern::IPadstackInstance* instance);

// The layers of that zone, or of the first one when the stackup has no such zone.
LCCollection* GetPadstackLayerCollection(const ConnObj& instance);

}  // namespace tov
