#pragma once

#include "Schema.h"

namespace ponx::oaGroupExt {

// Ties a group to what the host made of it.
void SetGroupMgr(oaGroup* group, tovkern::IConnObj* object);
void SetNetClassMgr(oaGroup* group, tovkern::INetClass* netClass);

}  // namespace ponx::oaGroupExt
