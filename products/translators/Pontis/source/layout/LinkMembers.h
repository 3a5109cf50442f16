#pragma once

#include <unordered_map>
#include <vector>

#include "layout/Readers.h"
#include "layout/WalkBottomUp.h"

namespace ponx {

// Both have their host objects. `noun` is what the owner is: "Group".
void WarnOfCircle_F(const wchar_t* noun, const oaObject* owner, const oaObject* member);

// Groups have members, bundles terminals and shapes voids, which may have their own. Hosts walk down all of these, so
// none may lead back: a member that would is left out, with a warning.
//
// getList(object) answers the stored group that lists its members; null when it has none, or the host has nothing to
// give them to. For each of the others, link(object, members) is called once, after those among its members.
template <class Object, class GetList, class Link>
void LinkMembers_T(const oaBaseCollection<Object>& objects, const wchar_t* noun, GetList getList, Link link) {
    std::unordered_map<const Object*, bool> isLinked;  // false while its members are being linked
    const auto enter = [&](const Object* owner) { return isLinked.try_emplace(owner, false).second; };
    const auto getInner = [&](const Object* owner) {
        std::vector<const Object*> inner;
        for (const oaObject* member : getList(owner)->getMembers())
            if (const Object* each = as<Object>(member); each && getList(each)) inner.push_back(each);
        return inner;
    };
    std::vector<const oaObject*> members;
    const auto finish = [&](const Object* owner) {
        members.clear();
        for (const oaObject* member : getList(owner)->getMembers()) {
            if (const auto found = isLinked.find(as<Object>(member)); found != isLinked.end() && !found->second)
                WarnOfCircle_F(noun, owner, member);
            else
                members.push_back(member);
        }
        isLinked[owner] = true;
        link(owner, members);
    };
    for (const Object* object : objects)
        if (getList(object)) WalkBottomUp_T(object, enter, getInner, finish);
}

}  // namespace ponx
