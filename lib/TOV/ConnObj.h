#pragma once

#include "TOV/Obj.h"
#include "tovkern/IConnObj.h"

namespace tov {

// Any object of a layout that can belong to a net.
class ConnObj : public Obj<tovkern::IConnObj> {
public:
    using Obj::Obj;

    virtual bool ForwardOp90(int argument) { return m_Obj && m_Obj->Op90(argument); }
    virtual bool Delete();  // for good; the wrapper is without object afterwards
    virtual bool SetProdProp(int product, int attribute, const AString& value);
    virtual bool SetProdProp(int product, int attribute, double value);
    virtual bool SetProdProp(int product, int attribute, int value);
    // False, and `value` stays, when the property is not set or of another type.
    virtual bool GetProdProp(int product, int attribute, AString& value) const;
    virtual bool GetProdProp(int product, int attribute, double& value) const;
    virtual bool GetProdProp(int product, int attribute, int& value) const;
    virtual void ForwardOp108(int argument);
    virtual void ForwardOp100(int argument);
};

// Primitives have no name of their own: the one that they are given is kept as a product property.
AString GetConnObjName(const ConnObj& object, bool fromProperty);
std::vector<AString> GetConnObjNames(const std::vector<tovkern::IConnObj*>& objects);  // their own ones, in order

// A terminal is renamed through its port. Port instances and classes of nets refuse.
bool SetConnObjName(tovkern::IConnObj* object, const AString& name, int extra = 0);
bool SetConnObjNameIfLive(tovkern::IConnObj* object, const AString& name, int extra = 0);  // not flagged as deleted

bool IsConnObjDeleted(const tovkern::IConnObj* object);
bool SetConnObjDeleted(tovkern::IConnObj* object, bool deleted, int extra = 0);  // whether that changed the flag
bool ApplyOp90IfLive(tovkern::IConnObj* object, int argument);                   // whether it was applied

bool ConnObjLess(const tovkern::IConnObj* a, const tovkern::IConnObj* b);  // by kind, then by id
int GetOp47Or33(const ConnObj& object);                                    // the first for padstack instances

}  // namespace tov
