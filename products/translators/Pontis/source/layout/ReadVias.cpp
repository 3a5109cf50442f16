/*
 * Creates a host padstack instance for each via of a block that has an id, and copies to it what
 * is stored with the via. The walk over the block resolves each padstack name once and passes the
 * definition to the step that creates and fills one instance. That step also ties the stored via
 * to its instance, which is how other readers get from one to the other. Missing padstacks,
 * damaged pin outlines and absent ids lead to warnings, and the walk goes on.
 */
#include <algorithm>
#include <unordered_map>

#include "Database.h"
#include "Dravel/SFPPinInfo.h"
#include "EKUtil.h"
#include "layout/Readers.h"
#include "math/geometry/2dgraphics/FastPolygon.h"
#include "oaViaExt.h"

namespace ponx {

namespace {

// What the host made of the via definition with this name, or null. Warns when its vias get no pads because the
// padstack is missing.
tovkern::IPadstack* FindDefinition(const LayoutView& view, const oaString& name) {
    oaTech* tech = oaTech::find(view.GetDesign()->getLib());
    const oaViaDef* stored = tech ? oaViaDef::find(tech, name) : nullptr;
    const tovkern::IPadstackDefMgr* padstacks = view.GetDatabase()->GetHostDatabase()->GetPadstackDefMgr();
    // A stored definition counts as missing when the host's manager doesn't know its id; without a
    // manager nothing is reported. A name without a stored definition is missing, too, but an
    // empty name passes silently.
    const bool isMissing =
        stored ? padstacks && !padstacks->GetDefinitionByUId(viaDef::mTOVDefUId.get(stored)) : !name.empty();
    if (isMissing)
        WarnWhileReading_F(AString::Format(L"The padstack of the vias %s in cell %s is missing; they get no pads.",
                                           view.Decode(name), view.GetName()));
    return viaDef::mTOVMgr.get(stored);
}

// Reading a pin doesn't tell whether an outline was damaged, so this looks once more.
bool HasDamagedOutline(io::CBlock& pin) {
    io::CBlock* outlines = pin.FindBlock(L"ed");
    if (!outlines) return false;
    // Items that aren't blocks, or have no "gm", don't count as damaged. Only an outline that is
    // there and can't be read does.
    return std::ranges::any_of(outlines->Items(), [](io::CBlock_item& item) {
        io::CBlock* outline = item.AsBlock() ? item.AsBlock()->FindFunc(L"gm") : nullptr;
        return outline && CFastPolygon().ReadFromFunc(*outline) != io::kReadOk;
    });
}

void ReadScriptPins(const LayoutView& view, tovkern::IPadstackInstance& made, const oaString& packed) {
    if (packed.empty()) return;
    io::CBlock stored = UnpackText_G(view.Decode(packed));
    std::map<AString, SFPPinInfo> pins;
    for (io::CBlock_item& item : stored.Items()) {
        io::CBlock* pin = item.AsBlock();
        if (!pin) continue;
        pins[item.GetItemName()].DoDataExchange(*pin, /*read=*/true);
        if (HasDamagedOutline(*pin))
            WarnWhileReading_F(AString::Format(L"An outline of scripted pin %s in cell %s is damaged and left out.",
                                               item.GetItemName(), view.GetName()));
    }
    for (const auto& [name, pin] : pins) made.SetScriptFPPinInfo(name, pin);
}

void ReadVia(const LayoutView& view, tovkern::IPadstack* definition, oaVia* stored, int id) {
    using namespace via;
    // The nets must have been read by now, since the instance gets its net through the tie of the
    // stored net.
    tovkern::IPadstackInstance* made = view.GetHostLayout()->CreatePadstackInstance(
        definition, net::mTOVMgr.get(stored->getNet()), view.Decode(mTOVName.get(stored)), id);
    if (!made) return;
    mTOVMgr.set(stored, made);

    const ParamBlock params(oaViaExt::GetParam(stored));
    const double storedHole = mTOVHoleOvrDia.get(stored);
    const Value hole = params.PickLength(L"hd", storedHole);
    made->Rename(view.Decode(mTOVUIName.get(stored)));
    // The override takes the hole as a number without a unit, while SetHoleDiameter below takes
    // the quantity itself.
    made->SetHoleOverride(mTOVUseHoleOvr.get(stored), Value(GetAmount_G(hole, storedHole), Units::kNone));
    made->SetIsLayoutPin(mTOVIsLyrPin.get(stored));
    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    ReadScriptPins(view, *made, oaViaExt::GetScriptFPPinInfo(stored));

    // Each item is chosen separately: if only "x" is in the block, y and the rotation still come
    // from the stored numbers.
    made->SetPlacement(params.PickLength(L"x", mTOVTransX.get(stored)), params.PickLength(L"y", mTOVTransY.get(stored)),
                       params.PickAngle(L"r", mTOVRotation.get(stored)));
    made->SetHoleDiameter(hole);
    view.LoadViaProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);
}

}  // namespace

void ReadOAVias_F(LayoutView& view, oaBlock* block) {
    std::unordered_map<std::string, tovkern::IPadstack*> definitions;  // by name: many vias, few definitions
    bool isAnyLeftOut = false;
    for (oaVia* stored : block->getVias()) {
        const int id = via::mTOVUId.get(stored);
        if (!AssertInView(id >= 0, "!\"OA via not handled yet.\"")) {
            isAnyLeftOut = true;
            continue;
        }
        const oaString name = via::mTOVPadstackName.get(stored);
        // A null result is remembered as well, so a thousand vias of one missing padstack give one
        // warning.
        const auto [definition, isNew] = definitions.try_emplace(name);
        if (isNew) definition->second = FindDefinition(view, name);
        ReadVia(view, definition->second, stored, id);
    }
    if (isAnyLeftOut) WarnWhileReading_F(L"Vias without an id in cell " + view.GetName() + L" are left out.");
}

}  // namespace ponx
