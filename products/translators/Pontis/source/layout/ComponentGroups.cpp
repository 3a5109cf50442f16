/*
 * Builds host component groups from stored OpenAccess groups and settles the layers that they and
 * their pin pairs lie on. ReadOAComponentGroup_F sets the plain values, the definition and the
 * property, whose data comes as several texts or as one, depending on the host's features. It then
 * runs PlacePinPairs_F, which is called again when groups are linked, because the layer may have
 * to come from the members. PlaceIOComponent_F belongs to that later step alone.
 */
#include <algorithm>

#include "Database.h"
#include "Dravel/ComponentProp.h"
#include "Dravel/RLCPinPairModel.h"
#include "EKUtil.h"
#include "LayerCollection/LCUtility.h"
#include "layout/ReadGroups.h"

namespace ponx {

using namespace group;

namespace {

// Several component types share a property kind: a capacitor is read like a resistor, and an
// "other" component like an IO component. A type without a case gets k_NoComponentProp.
int GetPropType(int componentType) {
    switch (componentType) {
        case tovkern::kResistorComponent:
        case tovkern::kInductorComponent:
        case tovkern::kCapacitorComponent: return tov::k_RLCComponentProp;
        case tovkern::kICComponent: return tov::k_ICComponentProp;
        case tovkern::kOtherComponent:
        case tovkern::kIOComponent: return tov::k_IOComponentProp;
        default: return tov::k_NoComponentProp;
    }
}

void ReadRecord(const oaString& packed, auto& record) {
    io::CBlock func = UnpackOAString_G(packed);
    record.DoDataExchange(func, /*read=*/true);
}

// Reads each part from a text of its own.
void ReadParts(const oaGroup* stored, tov::ComponentProp& prop) {
    if (tov::ICComponentProp* ic = prop.AsICComponentProp()) {
        // The die is read first because its type decides whether there is a solder ball text to
        // read. For other die types the solder ball property stays as it was created.
        ReadRecord(mTOVComponentDieProp.get(stored), ic->m_DieProperty);
        if (ic->m_DieProperty.m_DieType == DieProperty::k_FlipChip)
            ReadRecord(mTOVComponentSolderBallProp.get(stored), ic->m_SolderBallProperty);
        ReadRecord(mTOVComponentPortProp.get(stored), ic->m_PortProperty);
    } else if (tov::IOComponentProp* io = prop.AsIOComponentProp()) {
        ReadRecord(mTOVComponentSolderBallProp.get(stored), io->m_SolderBallProperty);
        ReadRecord(mTOVComponentPortProp.get(stored), io->m_PortProperty);
    } else if (const oaString model = mTOVModel.get(stored); !model.empty()) {
        // Properties that are neither IC nor IO end up here. An empty text leaves the model as
        // CreateComponentProp_F made it.
        io::CBlock func = UnpackOAString_G(model);
        tov::CreateAndReadModel_F(prop.m_Model, func);
    }
}

// Reads all parts from one text, which may refer to a layer of the host's database.
void ReadWhole(const tovkern::IDatabase& host, const oaGroup* stored, tov::ComponentProp& prop) {
    ReadRecord(mTOVComponentProp.get(stored), prop);
    // A negative id means that no layer is referred to. If the host doesn't find the layer, the id
    // stays as it was read.
    if (const LCLayer* referenced = prop.m_LayerId >= 0 ? host.FindReferencedLayer(prop.m_LayerId) : nullptr) {
        prop.m_Layer = referenced;
        prop.m_LayerId = referenced->GetId();
    }
}

std::unique_ptr<tov::ComponentProp> ReadComponentProp(const LayoutView& view, const oaGroup* stored, int type) {
    // When no property is made for the type, nothing is read and the caller gets null.
    std::unique_ptr<tov::ComponentProp> prop = tov::CreateComponentProp_F(GetPropType(type));
    if (prop && view.GetHostFeatures().componentPropParts)
        ReadParts(stored, *prop);
    else if (prop)
        ReadWhole(*view.GetDatabase()->GetHostDatabase(), stored, *prop);
    return prop;
}

// Null when the property, or its model, is of another kind.
tov::PinPairRLCMap* GetPinPairs(tov::ComponentProp* prop) {
    tov::ModelImpl* model = prop && prop->AsRLCComponentProp() ? prop->m_Model->GetImpl() : nullptr;
    tov::IPinPairRLCModelImpl* pairs = model ? model->GetPinPairRLCModelImpl() : nullptr;
    return pairs ? &pairs->GetPinPairRLCMap() : nullptr;
}

}  // namespace

tovkern::IComponentGroup* ReadOAComponentGroup_F(LayoutView& view, oaGroup* stored, int id, const AString& name) {
    tovkern::IComponentDef* definition = nullptr;
    tovkern::IComponentGroup* made =
        CompleteGroup_T(view, view.GetHostLayout()->CreateComponentGroup(name, id), stored, [&](auto& component) {
            component.SetSolveIndependent(mSolveIndependentPreference.get(stored));
            // The type must be set before the property is read below, since GetComponentType then
            // selects the kind of property to create.
            component.SetComponentType(mTOVCompType.get(stored));
            component.SetRLC(AString(mTOVRLC.get(stored), i18n::kUTF8OrSystem));
            component.SetVendorFile(view.Decode(mTOVVendorCompFile.get(stored)));
            definition = ReadComponentDef_F(view, component, mTOVCompUId.get(stored), mTOVCosimDefId.get(stored));
            // The property is destroyed at the end of this statement, so this relies on
            // SetComponentProp not keeping the pointer.
            component.SetComponentProp(ReadComponentProp(view, stored, component.GetComponentType()).get());
        });
    // The definition is found inside the callback but marked only here, so a group that could not
    // be completed doesn't mark its definition as used.
    if (!made) return nullptr;
    if (definition) definition->MarkUsed();
    PlacementLayers layers;
    PlacePinPairs_F(*made, stored, layers);
    return made;
}

void PlacePinPairs_F(tovkern::IComponentGroup& target, const oaGroup* stored, PlacementLayers& layers) {
    const LCLayer* placement = FindLayer_F(target.GetLayout(), target.GetLayerId());
    if (!placement) {
        // The members are searched only if the layout doesn't know the component's own layer.
        placement = layers.Get(&target);
        if (placement) target.SetLayerId(mTOVLayerId.get(stored));
    }
    const auto isUnplaced = [](const tov::RLC& pair) { return pair.m_LayerId < 0; };
    const tov::PinPairRLCMap* pairs = GetPinPairs(target.GetComponentProp());
    // Without pairs, or when each pair has a layer, the property is left alone and no copy is
    // made.
    if (!pairs || std::ranges::none_of(*pairs, isUnplaced, &tov::PinPairRLCMap::value_type::second)) return;
    // The pairs are changed in a clone, which is then handed back through SetComponentProp. Pairs
    // with a layer keep it: of two pairs with the ids 3 and -1, only the second is changed.
    const std::unique_ptr<tov::ComponentProp> placed = target.GetComponentProp()->Clone();
    for (auto& [pins, pair] : *GetPinPairs(placed.get()))
        if (isUnplaced(pair)) pair.m_LayerId = GetLayerId_G(placement, /*qualified=*/false);
    target.SetComponentProp(placed.get());
}

void PlaceIOComponent_F(tovkern::IComponentGroup& target) {
    const tov::ComponentProp* prop = target.GetComponentProp();
    if (!prop || !prop->AsIOComponentProp()) return;
    const tovkern::LayerRange range = target.GetLayerRange();
    const LCLayer* first = FindLayer_F(target.GetLayout(), range.first);
    const LCLayer* last = FindLayer_F(target.GetLayout(), range.last);
    if (!IsStackupLayer_G(first) || !IsStackupLayer_G(last) || first == last) return;
    // The component moves only if exactly one end of its range is an outer layer. A range from the
    // top to an inner layer gives the top, one from an inner layer to the bottom gives the bottom.
    // If it spans the whole stackup or lies inside it, neither end is preferred and the layer
    // stays.
    const bool atTop = first->mTopBottom == k_Top, atBottom = last->mTopBottom == k_Bottom;
    if (atTop != atBottom) target.SetLayerId((atTop ? first : last)->GetQualifiedId());
}

}  // namespace ponx
