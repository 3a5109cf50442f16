#pragma once

#include "Schema.h"

// The master of an instance is the design that it shows.
namespace ponx::oaInstExt {

// The master and its view, if the instance's database has it open; else null.
oaDesign* GetMaster(const oaInst* inst);
LayoutView* GetMasterLayout(const oaInst* inst);
void SetMaster(oaInst* inst, const LayoutView* master);  // throws when the view has no design

// Packed texts; empty when there is none.
inline oaString Get3DTransform(const oaInst* object) { return inst::mTOV3DTransform.get(object); }
inline oaString GetParam(const oaInst* object) { return inst::mTOVParam.get(object); }

}  // namespace ponx::oaInstExt
