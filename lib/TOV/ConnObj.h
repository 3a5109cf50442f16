#pragma once

#include "TOV/Obj.h"
#include "tovkern/IConnObj.h"

namespace tov {

// Any object of a layout that can belong to a net.
class ConnObj : public Obj<tovkern::IConnObj> {
public:
    using Obj::Obj;

    virtual bool ForwardOp90(int argument) { return m_Obj && m_Obj->Op90(argument); }
    virtual bool Delete();  // for good; then the wrapper holds no object
    virtual bool SetProdProp(int product, int attribute, const AString& value);
    virtual bool SetProdProp(int product, int attribute, double value);
    virtual bool SetProdProp(int product, int attribute, int value);
    // These return false, with `value` unchanged, when the property isn't set or has another type.
    virtual bool GetProdProp(int product, int attribute, AString& value) const;
    virtual bool GetProdProp(int product, int attribute, double& value) const;
    virtual bool GetProdProp(int product, int attribute, int& value) const;
    virtual void ForwardOp108(int argument);
    virtual void ForwardOp100(int argument);
};

// Primitives have no name of their own. The name that they are given is kept as a product property, which
// `fromProperty` reads.
AString GetConnObjName(const ConnObj& object, bool fromProperty);
std::vector<AString> GetConnObjNames(const std::vector<tovkern::IConnObj*>& objects);  // their own names, in order

// A terminal is renamed through its port. Port instances and net classes can't be renamed.
bool SetConnObjName(tovkern::IConnObj* object, const AString& name, int extra = 0);
// The same, but only if the object isn't flagged as deleted.
bool SetConnObjNameIfLive(tovkern::IConnObj* object, const AString& name, int extra = 0);

bool IsConnObjDeleted(const tovkern::IConnObj* object);
// Returns whether that changed the flag.
bool SetConnObjDeleted(tovkern::IConnObj* object, bool deleted, int extra = 0);
bool ApplyOp90IfLive(tovkern::IConnObj* object, int argument);  // returns whether it was applied

bool ConnObjLess(const tovkern::IConnObj* a, const tovkern::IConnObj* b);  // orders by kind, then by id
int GetOp47Or33(const ConnObj& object);  // Op47 for padstack instances, Op33 for others

}  // namespace tov
