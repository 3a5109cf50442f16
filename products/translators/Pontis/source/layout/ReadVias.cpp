#include "Dravel/SFPPinInfo.h"
#include "EKUtil.h"
#include "layout/Readers.h"
#include "oaViaExt.h"

namespace ponx {

namespace {

void ReadScriptPins(const LayoutView& view, tovkern::IPadstackInstance& made, const oaString& packed) {
    if (packed.empty()) return;
    io::CBlock stored = UnpackText_G(view.Decode(packed));
    std::map<AString, SFPPinInfo> pins;
    for (io::CBlock_item& item : stored.Items())
        if (io::CBlock* pin = item.AsBlock()) pins[item.GetItemName()].DoDataExchange(*pin, /*read=*/true);
    for (const auto& [name, pin] : pins) made.SetScriptFPPinInfo(name, pin);
}

void ReadVia(const LayoutView& view, oaTech* tech, oaVia* stored, int id) {
    using namespace via;
    const oaViaDef* definition = tech ? oaViaDef::find(tech, mTOVPadstackName.get(stored)) : nullptr;
    tovkern::IPadstackInstance* made = view.GetHostLayout()->CreatePadstackInstance(
        viaDef::mTOVMgr.get(definition), net::mTOVMgr.get(stored->getNet()), view.Decode(mTOVName.get(stored)), id);
    if (!made) return;
    mTOVMgr.set(stored, made);

    const double hole = mTOVHoleOvrDia.get(stored);
    made->Rename(view.Decode(mTOVUIName.get(stored)));
    made->SetHoleOverride(mTOVUseHoleOvr.get(stored), Value(hole, Units::kNone));
    made->SetIsLayoutPin(mTOVIsLyrPin.get(stored));
    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    ReadScriptPins(view, *made, oaViaExt::GetScriptFPPinInfo(stored));

    const ParamBlock params(oaViaExt::GetParam(stored));
    made->SetPlacement(params.PickLength(L"x", mTOVTransX.get(stored)), params.PickLength(L"y", mTOVTransY.get(stored)),
                       params.PickAngle(L"r", mTOVRotation.get(stored)));
    made->SetHoleDiameter(params.PickLength(L"hd", hole));
    view.LoadViaProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);
}

}  // namespace

void ReadOAVias_F(LayoutView& view, oaBlock* block) {
    oaTech* tech = oaTech::find(view.GetDesign()->getLib());
    for (oaVia* stored : block->getVias()) {
        const int id = via::mTOVUId.get(stored);
        if (AssertInView(id >= 0, "!\"OA via not handled yet.\"")) ReadVia(view, tech, stored, id);
    }
}

}  // namespace ponx
