/*
 * Puts a null check in front of the host's calls for connectable objects, partly as methods of the
 * wrapper and partly as functions on the bare pointer. Names take the longest path:
 * SetConnObjNameIfLive tests for deletion, SetConnObjName picks the place by kind, and a terminal
 * goes on to RenameTermPort. Delete also empties the wrapper, while SetConnObjDeleted sets a flag
 * that can be cleared again.
 */
#include "TOV/ConnObj.h"

#include "TOV/Term.h"

using tovkern::IConnObj;

namespace tov {

// The pointer is cleared after the host's call, so a second Delete returns false and the other
// methods treat the wrapper as empty.
bool ConnObj::Delete() {
    if (!m_Obj) return false;
    m_Obj->Delete();
    m_Obj = nullptr;
    return true;
}

bool ConnObj::SetProdProp(int product, int attribute, const AString& value) {
    return m_Obj && m_Obj->SetProdPropString(product, attribute, value);
}
bool ConnObj::SetProdProp(int product, int attribute, double value) {
    return m_Obj && m_Obj->SetProdPropDouble(product, attribute, value);
}
bool ConnObj::SetProdProp(int product, int attribute, int value) {
    return m_Obj && m_Obj->SetProdPropInt(product, attribute, value);
}

bool ConnObj::GetProdProp(int product, int attribute, AString& value) const {
    return m_Obj && m_Obj->GetProdPropString(product, attribute, value);
}
bool ConnObj::GetProdProp(int product, int attribute, double& value) const {
    return m_Obj && m_Obj->GetProdPropDouble(product, attribute, value);
}
bool ConnObj::GetProdProp(int product, int attribute, int& value) const {
    return m_Obj && m_Obj->GetProdPropInt(product, attribute, value);
}

void ConnObj::ForwardOp108(int argument) {
    if (m_Obj) m_Obj->Op108(argument);
}
void ConnObj::ForwardOp100(int argument) {
    if (m_Obj) m_Obj->Op100(argument);
}

static AString GetOwnName_F(const IConnObj* object) { return object ? object->GetName() : AString(); }

AString GetConnObjName(const ConnObj& object, bool fromProperty) {
    if (!fromProperty) return GetOwnName_F(object.GetObj());
    AString name;
    object.GetProdProp(tovkern::kSystemProduct, tovkern::kPrimitiveName, name);
    return name;
}

// A null object gives an empty name, so the names keep the indexes of the objects.
std::vector<AString> GetConnObjNames(const std::vector<IConnObj*>& objects) {
    std::vector<AString> names;
    names.reserve(objects.size());
    for (const IConnObj* object : objects) names.push_back(GetOwnName_F(object));
    return names;
}

// A primitive gets the name as a property, the one that GetConnObjName reads with `fromProperty`;
// `extra` isn't used for it. A terminal without a port can't be renamed.
bool SetConnObjName(IConnObj* object, const AString& name, int extra) {
    constexpr int k_HostsOwnKind = 13;  // stored designs don't have this kind
    if (!object) return false;
    switch (int(object->GetKind())) {
        case tovkern::kPrimitive:
            return object->SetProdPropString(tovkern::kSystemProduct, tovkern::kPrimitiveName, name);
        case tovkern::kTerminal: return RenameTermPort(ConnObj(object), extra, name);
        case tovkern::kPadstackInstance:
        case tovkern::kComponent:
        case tovkern::kGroup:
        case tovkern::kPinGroup:
        case k_HostsOwnKind: return object->Rename(name, extra);
        default: return false;
    }
}

// Null passes the first test, since it doesn't count as deleted, and is refused by SetConnObjName.
bool SetConnObjNameIfLive(IConnObj* object, const AString& name, int extra) {
    return !IsConnObjDeleted(object) && SetConnObjName(object, name, extra);
}

bool IsConnObjDeleted(const IConnObj* object) { return object && object->IsDeleted(); }

bool SetConnObjDeleted(IConnObj* object, bool deleted, int extra) {
    if (!object || object->IsDeleted() == deleted) return false;
    object->SetIsDeleted(deleted, extra);
    return true;
}

bool ApplyOp90IfLive(IConnObj* object, int argument) {
    if (!object || object->IsDeleted()) return false;
    object->Op90(argument);
    return true;
}

// Orders by kind, then by id: kind 1 with id 9 comes before kind 2 with id 3. A null is neither
// less nor greater than anything, so a range to be sorted must not contain nulls.
bool ConnObjLess(const IConnObj* a, const IConnObj* b) {
    return a && b && std::pair(a->GetKind(), a->GetId()) < std::pair(b->GetKind(), b->GetId());
}

int GetOp47Or33(const ConnObj& object) {
    if (const auto* instance = object.GetObjAs<tovkern::IPadstackInstance>()) return instance->Op47();
    return object.GetObj() ? object.GetObj()->Op33() : 0;
}

}  // namespace tov
