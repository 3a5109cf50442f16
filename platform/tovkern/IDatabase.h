#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "plinth/Text.h"
#include "tovkern/Fwd.h"

// The interfaces of a host: what a program puts before its own layout database, so that Pontis can fill it.
//
//     struct Database : tovkern::IDatabase { ... };  // its cells are boards and footprints: ICell.h
//
//     Database database;
//     translator->Translate(&database, directory, &messages);  // IPontis.h
//
// The order of calls. First come all padstack definitions. Then cell by cell, footprints before boards:
//
//     IDatabase   CreateCell
//     ICell       ReadVariables, SetLayerCollection of its layout, AddCustomViaDef, settings
//     ILayout     CreateNet; CreatePadstackInstance, for vias and pins; CreateComponent, each with its
//                 CreatePortInstance; shapes, and then their AddVoid; pin groups, terminals, groups
//     references  members of bundles, reference terminals, SetRelativeTo, members of groups
//
// What another program has added is stored without an id, and the host chooses one. So such cells come after all
// others, and such port instances after all components with an id.
//
// An object gets its properties before the next one is created. Only three things come later: components that are
// stored without a name are renamed when all components are there, the references in the last line are set when all
// objects of the layout are there, and components get their masters when all cells are there.
//
// The copper of a layer is
// - the shapes on it, less their voids: IPrimitive.h. A layer of type `layer::k_ConductingLayer` is the reverse: it has
//   copper everywhere but in its shapes;
// - the pads that vias and pins have there, with their holes and the clearances in planes: `CustomViaDef` in ICell.h;
// - the copper that the components' masters have on this layer: `IComponent` in IConnObj.h.
// Objects that are marked as deleted arrive too, and don't count. Widths and points may be expressions: for a host
// without variables (`IVariableServer`) these are 0.
//
// The least that a host must do. Each cell needs a layout, and functions that return a C++ reference need an object to
// refer to. All others may have empty bodies, or answer 0, false, null or an empty list: the translation goes on.
// refhost/Objects.h shows how a few templates serve for all kinds of objects.
//
// What always holds.
// - Host objects are the host's, and live as long as its database. All else is lent for the call: copy it.
// - Any `Create…` may answer null, and so may `AddCustomViaDef`: the object is left out. The voids of a shape that is
//   left out still arrive, as shapes. A null argument means "none", as no net, or no definition of a via.
// - Ids are unique among the objects of one `Kind` in a layout, unless another program has stored one twice. A via and
//   a shape may both be 39. For -1 the host chooses one from 0 on.
// - A setter may be called again; the last call counts.
// - Masters, voids and members never lead in a circle.
// - Quantities are in SI units, whatever they are shown in: `Value::GetValue` gives metres, or radians
//   counter-clockwise.
// - Colours are 0x00BBGGRR, with red in the lowest byte.
// - Numbers that nothing here explains, such as styles, usages and flags, are the host's own codes, passed on as they
//   were stored. `extra`, `flag` and `Op…` serve the wrappers in TOV/; a host may ignore them.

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

// Cells, nets and connectable objects keep properties for products that work on a layout. A host must really store
// them: from version 4.0 on, the translator reads the flag and colour of a net back from here, and passes them to its
// `SetFlag` and `SetColor`.
struct IProdPropHolder {
    virtual ~IProdPropHolder() = default;
    virtual bool SetProdPropInt(int product, int attribute, int value) = 0;
    virtual bool SetProdPropDouble(int product, int attribute, double value) = 0;
    virtual bool SetProdPropString(int product, int attribute, const AString& value) = 0;
    // False when the property is absent or of another type. `value` then stays as it was.
    virtual bool GetProdPropInt(int product, int attribute, int& value) const = 0;
    virtual bool GetProdPropDouble(int product, int attribute, double& value) const = 0;
    virtual bool GetProdPropString(int product, int attribute, AString& value) const = 0;
};

// The design variables of the database or of a cell. A `VariableTable` does the work:
//
//     void AddToNameSpace(VariableNameSpace& names) const override { names.Add(table); }
//     void ReadVariables(const io::CBlock& propList) override { table.Read(propList); }
//     const Variable* GetVariable(const AString& name) const override { return table.Find(name).get(); }
//
// A cell adds the table of the database first, then its own. Quantities that depend on variables follow them.
struct IVariableServer {
    virtual ~IVariableServer() = default;
    virtual void AddToNameSpace(VariableNameSpace& names) const = 0;
    virtual void ReadVariables(const io::CBlock& propList) = 0;        // adds and replaces
    virtual AString GetVariableString(const AString& name) const = 0;  // empty when unknown
    virtual const Variable* GetVariable(const AString& name) const = 0;
};

struct IPadstackDef {  // what vias and pins are made of; cells fit it to their layers, see `CustomViaDef`
    virtual ~IPadstackDef() = default;
    virtual void SetDefinition(const PSPadstackDefinition&) = 0;
    virtual void SetLibrary(const AString& name, const AString& location) = 0;
    virtual void SetModTime(std::int64_t) = 0;  // seconds since 1970; 0 when none is stored
    virtual void SetModified(bool) = 0;
};

struct IPadstackDefMgr {
    virtual ~IPadstackDefMgr() = default;
    virtual IPadstackDef* CreateDefinition(const AString& name, const AString& library, int uid) = 0;
    // Null for -1. Each stored database counts from 1, so a host that reads several, or has definitions of its own,
    // gets the same id again: then it belongs to the definition that was created last.
    virtual IPadstackDef* GetDefinitionByUId(int uid) const = 0;
};

struct IComponentDef {  // of a component library that the host has beforehand; the translator makes none
    virtual ~IComponentDef() = default;
    virtual int GetTOVUId() const = 0;
    virtual AString GetName() const = 0;
    virtual AString GetCosimDefName(int id) const = 0;  // empty when unknown
    virtual void MarkUsed() = 0;
};

struct IDatabase {
    virtual ~IDatabase() = default;
    // A new host should be version 4.5, the newest that is asked for. This is called for every text that is read.
    virtual bool IsVersionAtLeast(int major, int minor) const = 0;
    // Makes a new cell, also when another has that name. Footprints are read-only. A cell that another program has
    // copied comes with the id of its original.
    virtual ICell* CreateCell(bool readOnly, const AString& name, int uid) = 0;
    // The defaults of the product properties of a `Kind`, which can be any from 0 to 14. Callers add entries, but never
    // change one. The translator may also add properties of other databases that it has read since it was loaded.
    virtual ProdPropTable& GetProdPropTable(int kind) = 0;
    virtual IVariableServer& GetVariableServer() = 0;
    virtual IPadstackDefMgr* GetPadstackDefMgr() = 0;
    virtual IComponentDef* FindComponentDef(int uid) const = 0;  // null when unknown
    // The layer that a component property refers to by the number "Pid", or null. Asked only of hosts before 4.1.
    virtual LCLayer* FindReferencedLayer(int id) const = 0;
};

}  // namespace tovkern
