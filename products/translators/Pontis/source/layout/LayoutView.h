#pragma once

#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "ProdProps.h"
#include "View.h"
#include "layout/OAPointMgr.h"
#include "tovkern/ILayout.h"

// Reading a layout: from the top block of a stored design into the layout of a host's cell.
//
//     LayoutView view(&cell, design);  // the cell has its host cell, with variables, stackup and via definitions
//     view.ReadFromOA(design);
//     ...                              // all other cells are read
//     view.BindInstanceMasters();
//     view.Close();                    // what the host was given stays
//
// What goes in. Objects with an id (mTOVUId from 0 on) are described by the properties of Schema.h. Objects without an
// id come from other programs. If they are nets, instances or shapes, they are read from the data that OpenAccess
// itself keeps. They come after the objects of the same kind that have an id. Vias, terms and groups without an id are
// left out.
//
// What is promised. One host object for each stored one, in the stored order, kind by kind: nets, vias, instances,
// shapes, pin groups, terminals, groups. References that may lead to later objects, or in a circle, are set when all
// those objects are there; all others lead to earlier kinds. Objects that are marked as deleted arrive too, with the
// mark. Each stored object leads to its host object through its mTOVMgr, as long as the design is open. The time is
// linear in the size of the design, and no file changes.
//
// When something is wrong. An object that the host refuses is left out, with all that only exists as a part of it. A
// reference to such an object, to nothing or to an object of the wrong kind becomes "none". No group, bundle, shape or
// cell ever contains itself, so the host can walk down what it gets: a member, void or master that would cause that is
// left out with a warning. There are also warnings for vias without an id or whose padstack is missing, for terms of an
// unknown type, and for arrays with data that their elements don't take over. Any exception ends the reading; the
// caller reports it, and what was made until then stays. Only one kind of damage causes an exception: a bond wire whose
// properties are an application object of the wrong type.
//
// The steps and what they share are in Readers.h.

namespace ponx {

class Database;

// What reading a layout needs to know about the version of the host. FORMAT.md lists all differences between versions,
// with the properties.
struct HostFeatures {
    HostFeatures() = default;  // those of the oldest host
    explicit HostFeatures(const tovkern::IDatabase& host);

    bool convertsPlacements = false;   // 4.0: older placements of instances and groups are brought up to date
    bool netLookInProdProps = false;   // 4.0: colour and flag of a net are product properties
    bool namesGroups = false;          // 4.0: stored groups are named after their type and id
    bool componentPropParts = false;   // 4.1: model, die, solder ball and port are stored apart
    bool placesTerminalAtDot = false;  // 4.3: a point terminal lies where its pin does
    bool forcesIndependence = false;   // 4.4: a component may have to be solved on its own
    bool choosesIOLayer = false;       // 4.5: an IO component lies on the outer layer of its pins
};

class LayoutView : public View {
public:
    // Both may be null. The design leads back to the view through its mTOVMgr.
    LayoutView(Cell* owner, oaDesign* design);
    ~LayoutView() override;  // the design may stay open, and get another view

    // Call it once, with the view's own design. Throws without a top block, or without a layout of the host.
    bool ReadFromOA(oaDesign* design);
    // Gives each component the layout of its master, and does the same in those masters. Each view is done only once. A
    // master that isn't open gives a warning. False without a top block.
    bool BindInstanceMasters();

    // Saves the design, or with `autoSave` its auto-save copy. What the host has changed in its own objects is not
    // saved. Reports a failure and returns false. Database::OpenDesignLibs says what else a host does that edits.
    bool Save(bool autoSave);
    void Close();  // there is no design afterwards, even when that fails

    bool IsLayout() const { return true; }
    AString GetName() const;                                  // the cell's; empty without one
    const AString& GetViewName() const { return mViewName; }  // empty before reading
    bool SetDesignUnit(int unitType, int unitCode);           // the cell's; false without one
    bool GetDesignUnit(int unitType, int& unitCode) const;

    // --- For the readers. The first three were looked up when the view was made

    Database* GetDatabase() const { return mDatabase; }              // null without a cell
    tovkern::ILayout* GetHostLayout() const { return mHostLayout; }  // never null while reading
    const HostFeatures& GetHostFeatures() const { return mHostFeatures; }
    AString Decode(std::string_view text) const;  // for names and all else that a user typed

    // Give a host object the product properties of the stored one.
    void LoadNetProdProps(tovkern::INet& to, const oaNet* from) const { Load(tovkern::kNet, to, from); }
    using Target = tovkern::IConnObj&;
    void LoadViaProdProps(Target to, const oaVia* from) const { Load(tovkern::kPadstackInstance, to, from); }
    void LoadComponentProdProps(Target to, const oaInst* from) const { Load(tovkern::kComponent, to, from); }
    void LoadInstTermProdProps(Target to, const oaInstTerm* from) const { Load(tovkern::kPortInstance, to, from); }
    void LoadPrimitiveProdProps(Target to, const oaShape* from) const { Load(tovkern::kPrimitive, to, from); }
    void LoadTermProdProps(Target to, const oaTerm* from) const { Load(tovkern::kTerminal, to, from); }
    void LoadGroupProdProps(Target to, const oaGroup* from) const { Load(tovkern::kGroup, to, from); }
    void LoadNetClassProdProps(Target to, const oaGroup* from) const { Load(tovkern::kNetClass, to, from); }
    void LoadDiffPairProdProps(Target to, const oaGroup* from) const { Load(tovkern::kDifferentialPair, to, from); }
    void LoadPinGroupProdProps(Target to, const oaGroup* from) const { Load(tovkern::kPinGroup, to, from); }

    // Makes an instance for each element of each array; these instances are never saved. An array whose size can only
    // be damage gets a warning and no elements. Any failure is reported and ends the work. Returns the arrays that got
    // elements.
    std::unordered_set<const oaInst*> PopulateOAArrayInst(oaBlock* block);
    // What all groups with a place have: placement, layer, colour, flags, properties.
    void ReadGroupPlacementProps(tovkern::IGroup& target, const oaGroup* group) const;
    tovkern::IMaterialGroup* ReadOAMaterialGroup(oaGroup* group, int id, const AString& name) const;  // null: refused

    // The managers of vertices with expressions, each under its stored vertex. They are destroyed before the design is
    // closed, since they write to it whenever a variable changes.
    using PointMgrs = std::unordered_map<oaAppObject*, OAPointMgr>;
    PointMgrs& GetPointMgrs() { return mPointMgrs; }

private:
    void CloseDesign() override;
    void Load(tovkern::Kind kind, tovkern::IProdPropHolder& to, const oaObject* from) const {
        LoadProdProps(*mDatabase, kind, from, to);
    }

    Database* mDatabase = nullptr;
    tovkern::ILayout* mHostLayout = nullptr;
    HostFeatures mHostFeatures;
    AString mViewName;
    PointMgrs mPointMgrs;
    bool mIsBindingBegun = false, mIsBound = false;  // of the masters
};

}  // namespace ponx
