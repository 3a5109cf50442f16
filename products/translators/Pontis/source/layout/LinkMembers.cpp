/*
 * Words the warning for a member that would close a circle, and names both objects by their host
 * name or, where that is empty, by their id.
 */
#include "layout/LinkMembers.h"

namespace ponx {

void WarnOfCircle_F(const wchar_t* noun, const oaObject* owner, const oaObject* member) {
    const auto getName = [](const oaObject* stored) {
        const tovkern::IConnObj& made = *GetTOVConnObj_F(stored);
        return made.GetName().empty() ? AString::Format(L"%d", made.GetId()) : made.GetName();
    };
    WarnWhileReading_F(AString::Format(L"%s %s would contain itself; its member %s is left out.", noun, getName(owner),
                                       getName(member)));
}

}  // namespace ponx
