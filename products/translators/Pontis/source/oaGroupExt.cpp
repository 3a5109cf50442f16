/*
 * Stores the host's object in a group's manager field after checking both; a net class is
 * converted to its base and takes the same path.
 */
#include "oaGroupExt.h"

#include "EKUtil.h"
#include "plinth/Report.h"
#include "tovkern/IConnObj.h"

namespace ponx {

void oaGroupExt::SetGroupMgr(oaGroup* group, tovkern::IConnObj* mgr) {
    static constexpr AssertSource Assert{"products/translators/Pontis/source/oaGroupExt"};
    EnsureTOVObject_G(group);
    Assert(mgr != nullptr, "mgr != 0");
    group::mTOVMgr.set(group, mgr);
}

void oaGroupExt::SetNetClassMgr(oaGroup* group, tovkern::INetClass* netClass) { SetGroupMgr(group, netClass); }

}  // namespace ponx
