#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "plinth/Text.h"
#include "tovkern/Fwd.h"

namespace tovkern {

struct ProdPropValue {
    enum Type : int { kInt, kDouble, kString };

    int type = kInt;
    int integer = 0;
    double real = 0;
    AString text;
};
using ProdPropTable = std::vector<std::map<int, ProdPropValue>>;  // [product][attribute]

// Properties of product 0 are the system's own. These have a meaning for the translator and the wrappers of host
// objects.
inline constexpr int kSystemProduct = 0;
enum SystemAttribute : int {
    kPrimitiveName = 1,  // primitives have no name of their own
    kNetFlag = 3,
    kNetColor = 5,
    kElementKind = 7,
    kCellScript = 13
};

struct IProdPropHolder {  // cells, nets and connectable objects
    virtual ~IProdPropHolder() = default;
    virtual bool SetProdPropInt(int product, int attribute, int value) = 0;
    virtual bool SetProdPropDouble(int product, int attribute, double value) = 0;
    virtual bool SetProdPropString(int product, int attribute, const AString& value) = 0;
    // absent, or of another type: false, value untouched
    virtual bool GetProdPropInt(int product, int attribute, int& value) const = 0;
    virtual bool GetProdPropDouble(int product, int attribute, double& value) const = 0;
    virtual bool GetProdPropString(int product, int attribute, AString& value) const = 0;
};

struct IVariableServer {
    virtual ~IVariableServer() = default;
    virtual void AddToNameSpace(VariableNameSpace& names) const = 0;
    virtual void ReadVariables(const io::CBlock& propList) = 0;        // adds and replaces
    virtual AString GetVariableString(const AString& name) const = 0;  // empty when unknown
    virtual const Variable* GetVariable(const AString& name) const = 0;
};

struct IPadstackDef {  // a padstack definition of the database
    virtual ~IPadstackDef() = default;
    virtual void SetDefinition(const PSPadstackDefinition&) = 0;
    virtual void SetLibrary(const AString& name, const AString& location) = 0;
    virtual void SetModTime(std::int64_t) = 0;
    virtual void SetModified(bool) = 0;
};

struct IPadstackDefMgr {
    virtual ~IPadstackDefMgr() = default;
    virtual IPadstackDef* CreateDefinition(const AString& name, const AString& library, int uid) = 0;
    virtual IPadstackDef* GetDefinitionByUId(int uid) const = 0;  // null for -1
};

struct IComponentDef {
    virtual ~IComponentDef() = default;
    virtual int GetTOVUId() const = 0;
    virtual AString GetName() const = 0;
    virtual AString GetCosimDefName(int id) const = 0;  // empty when unknown
    virtual void MarkUsed() = 0;
};

struct IDatabase {
    virtual ~IDatabase() = default;
    virtual bool IsVersionAtLeast(int major, int minor) const = 0;
    virtual ICell* CreateCell(bool readOnly, const AString& name, int uid) = 0;  // a new cell, whatever names exist
    virtual ProdPropTable& GetProdPropTable(int kind) = 0;  // 0 to 14; callers add entries, never change one
    virtual IVariableServer& GetVariableServer() = 0;
    virtual IPadstackDefMgr* GetPadstackDefMgr() = 0;
    virtual IComponentDef* FindComponentDef(int uid) const = 0;
    virtual LCLayer* FindReferencedLayer(int id) const = 0;  // "Pid" of older component properties
};

}  // namespace tovkern
