#pragma once

#include "Schema.h"

// The master of an instance is the design that it shows.
namespace ponx::oaInstExt {

// The view of the master, if the instance's database has it open; else null.
LayoutView* GetMasterLayout(const oaInst* inst);
void SetMaster(oaInst* inst, const LayoutView* master);  // throws when the view has no design

}  // namespace ponx::oaInstExt
