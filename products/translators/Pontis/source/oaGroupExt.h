#pragma once

#include "Schema.h"

namespace ponx::oaGroupExt {

// Ties a group to what the host made of it.
void SetGroupMgr(oaGroup* group, tovkern::IConnObj* object);
void SetNetClassMgr(oaGroup* group, tovkern::INetClass* netClass);

// Packed texts; empty when there is none.
inline oaString Get3DTransform(const oaGroup* object) { return group::mTOV3DTransform.get(object); }
inline oaString GetParam(const oaGroup* object) { return group::mTOVParam.get(object); }

}  // namespace ponx::oaGroupExt
