/*
 * Ties a stored design to the layout of the host's cell and runs the reading of the one into the
 * other. The constructor looks up database, layout and version features once, and the readers take
 * them from the view. Design and view are linked through design::mTOVMgr, and the vertex managers
 * kept here are linked to vertices of the design, so closing and destruction must undo these links
 * in the right order.
 */
#include "layout/LayoutView.h"

#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"
#include "layout/Readers.h"

namespace ponx {

// Two flags copy convertsPlacements, which works because it is declared before them: members are
// initialised in the order of declaration. A host of version 4.2 gets the first four flags and
// none of the last three.
HostFeatures::HostFeatures(const tovkern::IDatabase& host)
    : convertsPlacements(host.IsVersionAtLeast(4, 0)),
      netLookInProdProps(convertsPlacements),
      namesGroups(convertsPlacements),
      componentPropParts(host.IsVersionAtLeast(4, 1)),
      placesTerminalAtDot(host.IsVersionAtLeast(4, 3)),
      forcesIndependence(host.IsVersionAtLeast(4, 4)),
      choosesIOLayer(host.IsVersionAtLeast(4, 5)) {}

LayoutView::LayoutView(Cell* owner, oaDesign* design) : View(owner, design) {
    if (design) design::mTOVMgr.set(design, this);
    if (!owner) return;
    mDatabase = &owner->GetDatabase();
    if (const tovkern::ICell* cell = owner->GetHostCell()) {
        mHostLayout = cell->GetLayout();
        mHostFeatures = HostFeatures(cell->GetDatabase());
    }
}

bool LayoutView::ReadFromOA(oaDesign* design) {
    // A null goes in also when the view has no design, so one check covers both pointers.
    EnsureTOVObject_G(GetDesign() ? design : nullptr);
    mViewName = Decode(design->getViewName());
    oaBlock* block = GetDesign()->getTopBlock();
    if (!block) throw tov::Exception{L"Design doesn't have top block."};
    if (!mHostLayout) throw tov::Exception{L"Cell doesn't have a layout."};

    // Later steps find the host objects of earlier ones through mTOVMgr: pin groups look up vias,
    // and net classes look up nets. A step that is moved ahead of what it looks up would find
    // nothing.
    ReadOANets_F(*this, block);
    ReadOAVias_F(*this, block);
    ReadOAInsts_F(*this, block);
    ReadOAShapes_F(*this, block);
    ReadOAPinGroups_F(*this);
    ReadOATerms_F(*this, block);
    ReadOAGroups_F(*this);
    ResolveCrossReferences_F(*this, block);
    return true;
}

bool LayoutView::Save(bool autoSave) {
    return HandleInView("ponx::LayoutView::Save", false, [&] {
        EnsureTOVObject_G(GetDesign());
        if (autoSave)
            GetDesign()->save(oaSaveRecoverType::autoSave);
        else
            GetDesign()->save();
        return true;
    });
}

void LayoutView::Close() {
    HandleInView("ponx::LayoutView::Close", false, [&] {
        EnsureTOVObject_G(GetDesign());
        CloseDesign();
        return true;
    });
}

void LayoutView::CloseDesign() {
    mPointMgrs.clear();
    View::CloseDesign();
}

// A view without managers doesn't touch the design, which may be closed already.
LayoutView::~LayoutView() {
    if (mPointMgrs.empty()) return;
    // The design may outlive the view, so no vertex may go on pointing to a manager that is
    // destroyed with the map.
    for (const auto& [stored, manager] : mPointMgrs) point::mTOVMgr.set(stored, nullptr);
    // Another view may have taken over the design since, and its link must stay.
    if (design::mTOVMgr.get(GetDesign()) == this) design::mTOVMgr.set(GetDesign(), nullptr);
}

AString LayoutView::GetName() const { return GetCell() ? GetCell()->GetName() : AString(); }

bool LayoutView::SetDesignUnit(int unitType, int unitCode) {
    return GetCell() && GetCell()->SetDesignUnit(unitType, unitCode);
}

bool LayoutView::GetDesignUnit(int unitType, int& unitCode) const {
    return GetCell() && GetCell()->GetDesignUnit(unitType, unitCode);
}

AString LayoutView::Decode(std::string_view text) const {
    // Without a database there is no version to choose the decoding by, so the text is taken as
    // single-byte.
    if (!AssertInView(mDatabase, "!\"version based decoding failed due to null object\""))
        return DecodeSingleByte_G(text);
    return mDatabase->DecodeOAString(text);
}

}  // namespace ponx
