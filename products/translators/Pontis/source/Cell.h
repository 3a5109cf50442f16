#pragma once

#include <memory>

#include "ProdProps.h"
#include "Schema.h"
#include "View.h"
#include "layout/LayoutView.h"
#include "plinth/Units.h"
#include "tovkern/ICell.h"

namespace ponx {

class Database;
class DesignLib;
class OALibMgr;

// Stands for one cell view of a library, and loads its design into a cell of the host.
class Cell {
public:
    Cell(OALibMgr& library, const AString& oaName);  // `oaName` is the name in the library
    Cell(const Cell&) = delete;
    Cell& operator=(const Cell&) = delete;

    // Makes the host's cell and gives it all that the design holds. Call it only once. False when there is no design,
    // or the host refuses the cell.
    bool Load(oaDesign* design);

    DesignLib& GetDesignLib() const;
    Database& GetDatabase() const;
    tovkern::ICell* GetHostCell() const { return mHostCell; }        // null before loading and for padstack libraries
    LayoutView* GetLayoutView() const { return mLayoutView.get(); }  // null before loading
    int GetUId() const;                                              // the host cell's id, else the design's; -1: none
    bool IsReadOnly() const;                                         // true for footprints
    const AString& GetName() const { return mName; }                 // empty before loading

    // Renames this object, but neither the design nor the host's cell. False, after a message, when the name isn't
    // allowed.
    bool SetName(const AString& name);
    // A released name is free for other cells, and this cell isn't found by it. False when the name can't be taken
    // back, since another cell has it.
    bool SetNameReleased(bool release);
    bool IsNameReleased() const { return mIsNameReleased; }

    // The unit in which quantities of a type are shown. Only lengths and angles have one.
    bool SetDesignUnit(int unitType, int unitCode);
    bool GetDesignUnit(int unitType, int& unitCode) const;

    // The stored record of a layer. A layer that has none is first given the record of a plain signal layer.
    oaString EnsureLayerProperties(oaLayer* stored) const;

private:
    friend class DesignLib;  // sets mName

    AString ChooseName(const oaDesign* design) const;  // the name for the host's cell
    // The steps of loading after the host's cell was made, in their order.
    void LoadProdProps(const std::vector<ProdProp>& props);
    void LoadPropList(const oaDesign* design);
    void LoadStackup();
    void LoadCustomViaDefs();
    void LoadFlags(const oaDesign* design);
    void LoadScript(const oaDesign* design, const std::vector<ProdProp>& props);
    void LoadDesignUnits(const oaDesign* design);
    bool LoadSetupsScriptsAndLayout(oaDesign* design);
    void LoadSetups(const oaDesign* design);
    void LoadTolerance(const oaDesign* design);
    void LoadExtents(const oaDesign* design);
    void LoadScriptGeometries(const oaDesign* design);
    void LoadScriptVias(const oaDesign* design);

    OALibMgr& mLibrary;
    tovkern::ICell* mHostCell = nullptr;
    AString mOAName;
    AString mName;
    std::unique_ptr<LayoutView> mLayoutView;
    bool mIsNameReleased = false;
    int mLengthUnit = Units::kMillimetre;
    int mAngleUnit = Units::kDegree;
};

// The unit that a design stores for a type of quantities, or the default of that type.
int ReadDesignUnit_F(const oaDesign* design, int unitType);

}  // namespace ponx
