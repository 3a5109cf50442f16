#include "EKUtil.h"
#include "LegacyPlacement.h"
#include "layout/ConvertFromOA.h"
#include "layout/Readers.h"
#include "oaInstExt.h"

namespace ponx {

namespace {

constexpr int k_ElementNames = 1'000'000;

// Array elements are named by the lowest numbers that no instance has as its name. No name becomes free meanwhile, so
// one counter serves all arrays.
class ElementNames {
public:
    explicit ElementNames(oaBlock* block) : m_Block(block) {}

    oaName TakeNext() {
        while (m_Next < k_ElementNames)
            if (oaName name = std::to_string(m_Next++); !oaInst::find(m_Block, name)) return name;
        throw tov::Exception{AString::Format(L"Array elements are left out: all %d names are taken.", k_ElementNames)};
    }

private:
    oaBlock* m_Block;
    int m_Next = 0;
};

// Returns 0, after a warning, for an array so large that not even a tenth of its elements could get names. Its size
// must be damaged. A million stray elements would cost much time, and leave no names for the arrays after it.
std::uint64_t CountElements(const LayoutView& view, const oaArrayInst& array) {
    static HandlerSite site{"ponx::LayoutView::PopulateOAArrayInst", k_LayoutViewFile, __LINE__};
    const std::uint64_t count = std::uint64_t(array.getRows()) * array.getColumns();
    if (count <= 10 * k_ElementNames) return count;
    Warn_F(site, AString::Format(L"Array %s has too many elements (%u by %u); it is read as one instance.",
                                 view.Decode(array.getName()), array.getRows(), array.getColumns()));
    return 0;
}

AString MakeUniqueName(const LayoutView& view, int number) {
    return view.GetHostLayout()->MakeUniqueName(AString::Format(L"U%d", number));
}

void ReadCircuit(const LayoutView& view, tovkern::IComponent& made, const oaInst* stored) {
    using namespace inst;
    made.SetComponentType(mTOVCompType.get(stored));
    made.SetDrawData(DecodeSingleByte_G(mTOVCompDrawData.get(stored)));
    made.SetCircuitElement(mTOVCirElemType.get(stored), mTOVCirElemStatus.get(stored));
    made.SetVendorFile(view.Decode(mTOVVendorCompFile.get(stored)));
    made.SetRLC(AString(mTOVRLC.get(stored), i18n::kUTF8OrSystem));
}

// Sets how the master is fitted into the cell: its layers, height and parameters.
void ReadMapping(const LayoutView& view, tovkern::IComponent& made, const oaInst* stored) {
    using namespace inst;
    base::TwoWayIndexMap layers;
    OAStringToIndexMap_G(mTOVLayerMapping.get(stored), layers);
    made.SetLayerMapping(layers);
    Value zOffset;
    OAStringToValue_G(mTOVCompDataZOffset.get(stored), zOffset, view.GetDatabase());
    made.SetZOffset(zOffset);
    static const io::CBlock none(L"PropList");
    if (const oaString parameters = mTOVParameters.get(stored); parameters.empty())
        made.SetParameters(none);
    else
        made.SetParameters(UnpackOAString_G(parameters));
}

void ReadPortInstance(const LayoutView& view, tovkern::IComponent& component, oaInstTerm* stored) {
    using namespace instTerm;
    tovkern::IPortInstance* made = view.GetHostLayout()->CreatePortInstance(
        net::mTOVMgr.get(stored->getNet()), component, view.Decode(mTOVRefTermName.get(stored)), mTOVUId.get(stored));
    if (!made) return;
    mTOVMgr.set(stored, made);
    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    view.LoadInstTermProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);
}

// Older databases also store the definition's name. This replaces the name with the definition's id.
void DropDefinitionName(oaInst* stored, const tovkern::IComponentDef& definition) {
    if (inst::mTOVCompName.get(stored).empty()) return;
    AssertInView(definition.GetTOVUId() >= 0, "cmp->GetTOVUId() >= 0");
    inst::mTOVCompUId.set(stored, definition.GetTOVUId());
    inst::mTOVCompName.set(stored, {});
}

// Connections to pins of components that have an id, while they have none themselves.
using NewPins = std::vector<std::pair<tovkern::IComponent*, oaInstTerm*>>;

void ReadInstance(LayoutView& view, oaInst* stored, int id, NewPins& newPins) {
    using namespace inst;
    const AString name = view.Decode(mTOVName.get(stored));
    tovkern::IComponent* made =
        view.GetHostLayout()->CreateComponent(name.empty() ? MakeUniqueName(view, 0) : name, id);
    if (!made) return;
    if (view.GetHostFeatures().convertsPlacements) {
        ConvertLegacyTransform_T(stored);
        ConvertLegacy3DTransform_T(stored);
    }
    mTOVMgr.set(stored, made);

    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    made->SetIs3D(mTOVIs3D.get(stored));
    made->SetSolveIndependent(mSolveIndependentPreference.get(stored));
    made->SetFlag(mTOVFlag.get(stored));
    made->SetShadowWeight(mTOVShadowWeight.get(stored));
    made->SetLayerId(mTOVLayerId.get(stored));
    ReadPlacement_F(*made, mTOVTrans.get(stored), oaInstExt::Get3DTransform(stored));
    const tovkern::IComponentDef* definition =
        ReadComponentDef_F(view, *made, mTOVCompUId.get(stored), mTOVCosimDefId.get(stored));
    ReadCircuit(view, *made, stored);
    ReadMapping(view, *made, stored);
    for (oaInstTerm* pin : stored->getInstTerms()) {
        if (id != k_NoId && instTerm::mTOVUId.get(pin) < 0)
            newPins.emplace_back(made, pin);
        else
            ReadPortInstance(view, *made, pin);
    }
    view.LoadComponentProdProps(*made, stored);
    ReadOAProp_F(view, *made, stored);

    made->SetCellMaster(nullptr);  // BindInstanceMasters sets it when all cells are there
    if (view.GetHostFeatures().forcesIndependence && made->MustSolveIndependent()) made->SetSolveIndependent(true);
    if (definition) DropDefinitionName(stored, *definition);
    if (id != k_NoId) return;
    ConvertFromOAToTOVCellInst_F(&view, stored, *made);
    if (mTOVLayerMapping.get(stored).empty()) return;
    made->SetLayerId(mTOVLayerId.get(stored));  // a copy lies on the layers of the original
    ReadMapping(view, *made, stored);
}

// An instance that was stored without a name or without an id is named after its id in the host.
void NameAfterId(const LayoutView& view, const oaInst* stored) {
    tovkern::IComponent* made = inst::mTOVMgr.get(stored);
    if (!made || (inst::mTOVUId.get(stored) >= 0 && !inst::mTOVName.get(stored).empty())) return;
    if (const int uid = made->GetId(); AssertInView(uid >= 0, "uid >= 0")) made->Rename(MakeUniqueName(view, uid));
}

}  // namespace

std::unordered_set<const oaInst*> LayoutView::PopulateOAArrayInst(oaBlock* block) {
    std::unordered_set<const oaInst*> expanded;
    HandleInView("ponx::LayoutView::PopulateOAArrayInst", false, [&] {
        ElementNames names(block);
        for (const oaInst* each : block->getInsts()) {
            const oaArrayInst* array = as<oaArrayInst>(each);
            if (!array) continue;
            const std::uint64_t columns = array->getColumns(), count = CountElements(*this, *array);
            for (std::uint64_t i = 0; i < count; ++i) {
                const oaTransform at = array->getTransform(std::uint32_t(i / columns), std::uint32_t(i % columns));
                oaInst* element = oaScalarInst::create(block, array->getLibName(), array->getCellName(),
                                                       array->getViewName(), names.TakeNext(), at, /*stored=*/false);
                if (inst::mTOVIsDeleted.get(array)) inst::mTOVIsDeleted.set(element, true);
                expanded.insert(array);
            }
        }
        return true;
    });
    return expanded;
}

namespace {

// Whether the property is one of ours, and its value for the array isn't the default. Writers may store defaults too.
bool SaysSomething(const oaAppDef& def, const oaInst* array) {
    if (!IsOwnProperty_F(def)) return false;
    switch (def.getType()) {
        case oaType::intDef: return def.getInt(array) != def.getIntDefault();
        case oaType::doubleDef: return def.getDouble(array) != def.getDoubleDefault();
        case oaType::stringDef: return def.getString(array) != def.getStringDefault();
        case oaType::booleanDef: return def.getBoolean(array);
        case oaType::interDef: return def.getInter(array);
        default: return false;
    }
}

// Whether the array has any data besides the mark "deleted", which the elements get too.
bool HasDataOfItsOwn(const oaInst* array) {
    for (const oaAppDef* def : array->getAppDefs())
        if (def != inst::mTOVIsDeleted.def() && SaysSomething(*def, array)) return true;
    return !array->getInstTerms().empty() || !array->getProps().empty();
}

// The host gets no object for an array that is read as its elements, so the array's own data is lost.
void WarnOfLostData(const LayoutView& view, const oaBlock* block, const std::unordered_set<const oaInst*>& expanded) {
    if (expanded.empty()) return;
    std::unordered_set<const oaInst*> referred;
    const auto refer = [&](const oaObject* to) {
        if (const oaInst* array = as<oaArrayInst>(to)) referred.insert(array);
    };
    for (const oaInst* each : block->getInsts()) refer(inst::mTOVRelPosObj.get(each));
    for (const oaAppObject* wire : view.GetDesign()->getAppObjects(oaAppObjectDef::get(bondwireProp::k_Type))) {
        refer(bondwireProp::mTOVStartCtx.get(wire));
        refer(bondwireProp::mTOVEndCtx.get(wire));
    }
    for (const oaGroup* each : view.GetDesign()->getGroups()) {
        if (group::mTOVUId.get(each) < 0) continue;
        refer(group::mTOVRelPosObj.get(each));
        for (const oaObject* member : each->getMembers()) refer(member);
    }
    for (const oaInst* each : block->getInsts())
        if (expanded.contains(each) && (HasDataOfItsOwn(each) || referred.contains(each)))
            WarnWhileReading_F(
                AString::Format(L"Array %s in cell %s is read as its elements; its own id, terminals, "
                                L"properties and place among other objects are left out.",
                                view.Decode(each->getName()), view.GetName()));
}

}  // namespace

void ReadOAInsts_F(LayoutView& view, oaBlock* block) {
    const std::unordered_set<const oaInst*> expanded = view.PopulateOAArrayInst(block);
    WarnOfLostData(view, block, expanded);
    const auto getId = [](const oaInst* each) { return inst::mTOVUId.get(each); };
    for (const auto& [copy, original] : FindCopies(block->getInsts(), getId)) {
        inst::mTOVUId.set(copy, k_NoId);
        // ReadInstance knows a copy by its mapping, also after the copy was saved without its id.
        if (inst::mTOVLayerMapping.get(copy).empty()) inst::mTOVLayerMapping.set(copy, IndexMapToOAString_G({}));
        for (oaInstTerm* pin : copy->getInstTerms()) instTerm::mTOVUId.set(pin, k_NoId);
    }
    NewPins newPins;
    const auto read = [&](oaInst* stored, int id = k_NoId) {
        if (!expanded.contains(stored)) ReadInstance(view, stored, id, newPins);  // else its elements are read instead
    };
    ForEachWithId(block->getInsts(), inst::mTOVUId, read);
    for (const auto& [component, pin] : newPins) ReadPortInstance(view, *component, pin);  // the host gives free ids
    ForEachWithoutId(block->getInsts(), inst::mTOVUId, read);
    for (const oaInst* stored : block->getInsts()) NameAfterId(view, stored);
}

}  // namespace ponx
