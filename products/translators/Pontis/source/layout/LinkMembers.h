#pragma once

#include <unordered_map>
#include <vector>

#include "layout/Readers.h"
#include "layout/WalkBottomUp.h"

namespace ponx {

// Warns that the owner would contain itself, and that `member` is therefore left out. The host must have an object for
// both. `noun` says what the owner is, such as "Group".
void WarnOfCircle_F(const wchar_t* noun, const oaObject* owner, const oaObject* member);

// Groups have members, bundles have terminals, shapes have voids, and each of these may have members of its own. Hosts
// walk down all levels, so no object may contain itself: a member that would close such a circle is left out with a
// warning.
//
// getList(object) returns the stored group that lists the object's members. It returns null when there is none, or when
// the host has no object that could take the members. For every object with a list, link(object, members) is called
// once. Members that have lists themselves are linked before their owner.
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
