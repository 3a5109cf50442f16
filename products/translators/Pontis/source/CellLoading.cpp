/*
 * Turns a stored design into a cell of the host. Load chooses a name, lets the host make the cell,
 * and then runs the other steps, which mostly unpack one property of the design and hand the
 * result to mHostCell. They use mHostCell unchecked, so they may run only once Load has made it.
 * The product properties are read once and serve both LoadProdProps and LoadScript. The layout
 * view is made and filled last, when the stackup, units, setups and extents are already in the
 * host's cell.
 */
#include "Cell.h"
#include "Database.h"
#include "Dravel/SimulationSetupMgr.h"
#include "EKUtil.h"
#include "HandlerSet.h"
#include "OALibMgr.h"
#include "SimulationSettings/ExtentSettings.h"
#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Transformation.h"
#include "plinth/Exchange.h"
#include "tovkern/ILayout.h"

namespace ponx {

namespace {

// The text that was read for an attribute, or else the default that the host knows.
AString GetStringProdProp_F(const std::vector<ProdProp>& props, const tovkern::ProdPropTable& defaults, int product,
                            int attribute) {
    // An entry with the right ids that holds no text is passed over, and the search goes on. The
    // first text found wins.
    for (const ProdProp& prop : props)
        if (prop.product == product && prop.attribute == attribute)
            if (const AString* text = std::get_if<AString>(&prop.value)) return *text;
    // A negative product becomes a huge size_t, so it ends here with an empty text, too, instead
    // of indexing the table.
    if (size_t(product) >= defaults.size()) return {};
    const auto found = defaults[size_t(product)].find(attribute);
    return found == defaults[size_t(product)].end() ? AString() : found->second.text;
}

}  // namespace

// A null design returns before anything is changed. A refusal by the host, or having no host,
// comes after mName was set, but leaves mHostCell and mLayoutView null.
bool Cell::Load(oaDesign* design) {
    if (!design) return false;
    const DesignLib& lib = GetDesignLib();
    if (lib.GetKind() == DesignLib::kPadstack) {  // its design only holds definitions, so the host gets no cell
        mName = L"Padstack";
        mLayoutView = std::make_unique<LayoutView>(this, design);
        return true;
    }
    mName = ChooseName(design);
    tovkern::IDatabase* host = GetDatabase().GetHostDatabase();
    mHostCell =
        host ? host->CreateCell(lib.GetKind() != DesignLib::kLayout, mName, design::mTOVUId.get(design)) : nullptr;
    if (!mHostCell) return false;

    // Lets expressions in the whole cell use its variables, which LoadPropList reads.
    VariableNameSpace variables;
    mHostCell->GetVariableServer().AddToNameSpace(variables);
    const std::vector<ProdProp> props = GetProductProperties_T(GetDatabase(), tovkern::kCell, design);
    LoadProdProps(props);
    LoadPropList(design);
    // Made before the stackup is read and evaluated after the last step, so that one warning can
    // cover the cell. The result is kept in isLoaded meanwhile, because the warning has to come
    // before the return.
    const MeaninglessTexts texts;
    LoadStackup();
    LoadCustomViaDefs();
    LoadFlags(design);
    LoadScript(design, props);
    LoadDesignUnits(design);
    const bool isLoaded = LoadSetupsScriptsAndLayout(design);
    WarnOfMeaninglessTexts_G(texts, L"cell " + mName);
    return isLoaded;
}

// Damaged setups or outlines lead to warnings and don't stop the loading. The view is assigned
// before ReadFromOA runs, so GetLayoutView already returns it during the reading.
bool Cell::LoadSetupsScriptsAndLayout(oaDesign* design) {
    LoadSetups(design);
    LoadTolerance(design);
    LoadExtents(design);
    LoadScriptGeometries(design);
    LoadScriptVias(design);
    mLayoutView = std::make_unique<LayoutView>(this, design);
    mLayoutView->ReadFromOA(design);
    return true;
}

// A valid stored name is kept as it is. A stored name that must be corrected, or the library's
// name when none is stored, has to give way to existing cells: if nothing is stored, mOAName is
// "board" and FindCell already knows a "board", the result comes from MakeFreeCellName.
AString Cell::ChooseName(const oaDesign* design) const {
    const DesignLib& lib = GetDesignLib();
    const AString stored = GetDatabase().DecodeOAString(design::mTOVName.get(design));
    const AString& name = stored.empty() ? mOAName : stored;
    const AString valid = lib.MakeValidCellName(name);
    if (valid == name && !stored.empty()) return name;  // even if another cell has that name
    return lib.FindCell(valid) ? lib.MakeFreeCellName(valid, 0) : valid;
}

void Cell::LoadProdProps(const std::vector<ProdProp>& props) {
    for (const ProdProp& prop : props)  // cells take only texts
        if (const AString* text = std::get_if<AString>(&prop.value))
            mHostCell->SetProdPropString(prop.product, prop.attribute, *text);
}

void Cell::LoadPropList(const oaDesign* design) {
    mHostCell->GetVariableServer().ReadVariables(UnpackOAString_G(design::mTOVPropList.get(design)));
}

// Without a technology database, or if the host's cell has no layout, the host's layers are left
// alone.
void Cell::LoadStackup() {
    const oaTech* tech = mLibrary.GetTech();
    tovkern::ILayout* layout = mHostCell->GetLayout();
    if (tech && layout) layout->SetLayerCollection(GetDatabase().GetStackupReader().Read(*this, *tech));
}

// Although const, this writes to the stored layer when it has no record. For a layer "TOP" with
// number 3, the new record gets N "TOP", ID 3, the signal type and the two default materials.
// Since it is stored, the next call returns it at once.
oaString Cell::EnsureLayerProperties(oaLayer* stored) const {
    oaString text = layer::mTOVPropString.get(stored);
    if (!text.empty()) return text;
    io::CBlock_func record(L"SLayer");
    record.Add(L"N", GetDatabase().DecodeOAString(stored->getName()));
    record.Add(L"ID", stored->getNumber());
    record.Add(L"T", LayerTypeName(::layer::k_SignalLayer));
    record.Add(L"Mat", L"copper");
    record.Add(L"FMat", L"FR4_epoxy");
    text = AStringToOAString_G(record.Pack());
    layer::mTOVPropString.set(stored, text);
    return text;
}

void Cell::LoadFlags(const oaDesign* design) {
    mHostCell->SetIsBlackBox(design::mTOVIsBlackBox.get(design));
    mHostCell->SetSuppressPads(design::mSupporessPads.get(design));
    mHostCell->SetAntiPadsAlwaysOn(design::mAntiPadsAlwaysOn.get(design));
    mHostCell->SetIsSymbolFootprint(design::mIsSymFP.get(design));
}

// From host version 3.1 on, the script is a product property, with the host's default as a
// fallback; for 3.0 it comes from a property of its own. The host database is used unchecked,
// because Load gets here only if there is one.
void Cell::LoadScript(const oaDesign* design, const std::vector<ProdProp>& props) {
    tovkern::IDatabase& host = *GetDatabase().GetHostDatabase();
    mHostCell->SetScript(host.IsVersionAtLeast(3, 1)
                             ? GetStringProdProp_F(props, host.GetProdPropTable(tovkern::kCell),
                                                   tovkern::kSystemProduct, tovkern::kCellScript)
                             : GetDatabase().DecodeOAString(design::mTOVScript.get(design)));
}

void Cell::LoadDesignUnits(const oaDesign* design) {
    tovkern::ILayout* layout = mHostCell->GetLayout();
    if (!layout) return;
    for (const int type : {Units::kLength, Units::kAngle}) layout->SetDesignUnit(type, ReadDesignUnit_F(design, type));
}

void Cell::LoadSetups(const oaDesign* design) {
    static constinit HandlerSite site{"ponx::Cell::LoadSetups", "products/translators/Pontis/source/Cell", __LINE__};
    SimulationSetupMgr* setups = mHostCell->GetSimulationSetupMgr();
    if (!setups) return;
    // Read collects the names of damaged setups here, so one bad setup costs a warning and not the
    // whole cell.
    std::vector<AString> damaged;
    setups->Read(UnpackOAString_G(design::mTOVSimSetup.get(design)), &damaged);
    for (const AString& name : damaged)
        Warn_F(site, L"The text of simulation setup " + name + L" is damaged; what follows the damage is left out.");
}

void Cell::LoadTolerance(const oaDesign* design) {
    const oaString stored = design::mTOVTolerance.get(design);
    geom::GeomTolerance tolerance;
    // Without a stored tolerance just the unit is set, and the other two values stay as
    // constructed. The host is given a tolerance in both cases.
    if (stored.empty())
        tolerance.m_Unit = 1e-10;
    else
        tolerance.ReadFromBlock(UnpackOAString_G(stored), L"gt");
    mHostCell->SetTolerance(tolerance.m_Unit.ToDouble(), tolerance.m_Angle.ToDouble(), tolerance.m_Third);
}

void Cell::LoadExtents(const oaDesign* design) {
    const oaString stored = design::mTOVVortExtentInfo.get(design);
    // Unlike the tolerance, missing extents aren't replaced by defaults: the host's cell keeps
    // what it has.
    if (stored.empty()) return;
    io::CBlock block = UnpackOAString_G(stored);
    ExtentSettings extents;
    extents.DoDataExchange(block, /*read=*/true);
    mHostCell->SetVortExtentInfo(extents);
}

void Cell::LoadScriptGeometries(const oaDesign* design) {
    static constinit HandlerSite site{"ponx::Cell::LoadScriptGeometries", "products/translators/Pontis/source/Cell",
                                      __LINE__};
    // Names that differ only in case, such as "Slot" and "SLOT", share one entry, and their
    // outlines are joined in one list.
    std::map<AString, std::vector<std::pair<int, CFastPolygon>>, NoCaseLess> lists;
    io::CBlock stored = UnpackOAString_G(design::mTOVScriptGeoms.get(design));
    for (io::CBlock_item& list : stored.Items()) {
        if (!list.AsBlock()) continue;
        auto& polygons = lists[list.GetItemName()];
        bool isDamaged = false;
        for (io::CBlock_item& item : list.AsBlock()->Items()) {
            if (!item.AsFunc()) continue;
            // The entry is added first and then filled in place. These references hold until the
            // next emplace_back, which may move the polygons.
            auto& [id, polygon] = polygons.emplace_back(-1, CFastPolygon());
            item.GetItemName().IsNumber(id);
            // With |= the outline is read even if an earlier one was damaged, and the list gets
            // one warning at its end.
            isDamaged |= polygon.ReadFromFunc(*item.AsFunc()) != io::kReadOk;
        }
        if (isDamaged)
            Warn_F(site, AString::Format(L"An outline of script geometry %s in cell %s is damaged and left out.",
                                         list.GetItemName(), mName));
    }
    // The host takes pointers to the polygons, so they are gathered in a second pass, when the
    // lists no longer grow and the addresses stay valid.
    for (const auto& [name, polygons] : lists) {
        std::vector<std::pair<int, const CFastPolygon*>> pointers;
        for (const auto& [id, polygon] : polygons) pointers.emplace_back(id, &polygon);
        mHostCell->AddScriptGeometry(name, pointers);
    }
}

void Cell::LoadScriptVias(const oaDesign* design) {
    // As with the geometries, names that differ only in case reach the host as one via.
    std::map<AString, AString, NoCaseLess> vias;
    io::CBlock stored = UnpackOAString_G(design::mTOVScriptVias.get(design));
    io::ExchangeStringMap(stored, true, {}, vias);
    for (const auto& [name, text] : vias) mHostCell->AddScriptVia(name, text);
}

}  // namespace ponx
