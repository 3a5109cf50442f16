/*
 * Holds the work that readers of different object kinds share: comparing stored properties,
 * finding the host object of a stored one, and passing on placements, definitions and quantities.
 * Apart from the site under which warnings are reported, nothing is kept between calls. Missing
 * data is absorbed here: an absent tie, layer or definition comes back as null, and an absent
 * quantity as the value that the caller supplied.
 */
#include "layout/Readers.h"

#include "Database.h"
#include "Dravel/Placement.h"
#include "EKUtil.h"
#include "LayerCollection/LCCollection.h"

namespace ponx {

void WarnWhileReading_F(const AString& text) {
    // One site serves the warnings of all readers, so they all carry this place and not that of
    // the caller.
    static HandlerSite site{"ponx::LayoutView::ReadFromOA", k_LayoutViewFile, __LINE__};
    Warn_F(site, text);
}

bool IsOwnProperty_F(const oaAppDef& def) {
    const oaString& name = def.getName();
    return name.starts_with("mTOV") || name.starts_with("TOVAuto_") || &def == inst::mSolveIndependentPreference.def();
}

bool HaveSameProperties_F(const oaObject* a, const oaObject* b) {
    const auto isSame = [&](const oaAppDef* def) {
        if (!IsOwnProperty_F(*def)) return true;
        switch (def->getType()) {
            case oaType::intDef: return def->getInt(a) == def->getInt(b);
            case oaType::doubleDef: return def->getDouble(a) == def->getDouble(b);
            case oaType::stringDef: return def->getString(a) == def->getString(b);
            case oaType::booleanDef: return def->getBoolean(a) == def->getBoolean(b);
            // This test makes the order of the arguments matter: `a` is the original and `b` the
            // copy. A reference that `b` has must be the same in `a`.
            case oaType::interDef: return !def->getInter(b) || def->getInter(a) == def->getInter(b);
            default: return true;  // a host object, which isn't stored
        }
    };
    const std::vector<const oaAppDef*> ofA = a->getAppDefs(), ofB = b->getAppDefs();
    // The second pass finds properties that only `b` has. With equal lists the first pass has
    // already compared them all.
    return std::ranges::all_of(ofA, isSame) && (ofA == ofB || std::ranges::all_of(ofB, isSame));
}

tovkern::IConnObj* GetTOVConnObj_F(const oaObject* object) {
    if (!object) return nullptr;
    switch (object->getKind()) {
        case oaKind::shape: return shape::mTOVMgr.get(as<oaShape>(object));
        case oaKind::via: return via::mTOVMgr.get(as<oaVia>(object));
        case oaKind::inst: return inst::mTOVMgr.get(as<oaInst>(object));
        case oaKind::instTerm: return instTerm::mTOVMgr.get(as<oaInstTerm>(object));
        case oaKind::term: return term::mTOVMgr.get(as<oaTerm>(object));
        case oaKind::group: return group::mTOVMgr.get(as<oaGroup>(object));
        default: return nullptr;
    }
}

void ReadOAProp_F(const LayoutView& view, tovkern::IConnObj& target, const oaObject* object) {
    HandleInView("ReadOAProp_F", false, [&] {
        std::map<AString, AString> props;
        for (const oaProp& prop : object->getProps()) {
            if (prop.getName().empty() || prop.getValue().empty()) continue;
            // If two names decode to the same text, the later property wins.
            props.insert_or_assign(view.Decode(prop.getName()), view.Decode(prop.getValue()));
        }
        if (!props.empty()) target.SetOAProps(props);
        return true;
    });
}

void ReadPlacement_F(tovkern::IPlacedObject& target, const oaString& packed, const oaString& packed3D) {
    VTransformation placement;
    OAStringToTransform_G(packed, placement);
    target.SetTransform(placement);
    VTransform3D placement3D;
    OAStringToTransform3D_G(packed3D, placement3D);
    target.SetTransform3D(placement3D);
}

tovkern::IComponentDef* ReadComponentDef_F(const LayoutView& view, tovkern::IPlacedObject& target, int uid,
                                           int cosimDefId) {
    tovkern::IComponentDef* definition = view.GetDatabase()->GetHostDatabase()->FindComponentDef(uid);
    if (definition)
        target.SetDefinition(definition->GetName(), definition->GetCosimDefName(cosimDefId));
    else
        target.SetDefinition({}, {});
    return definition;
}

const LCLayer* FindLayer_F(const tovkern::ILayout& layout, int id) {
    const LCCollection* layers = layout.GetLayerCollection();
    return layers ? layers->FindById(id, /*masterLayer=*/id <= k_LastLayerId) : nullptr;
}

ParamBlock::ParamBlock(const oaString& packed) {
    // With an empty text the block stays without items, and every Pick gives back the stored
    // number.
    if (!packed.empty()) m_Items = UnpackOAString_G(packed);
}

Value ParamBlock::Pick(std::wstring_view key, Value stored) const {
    // `stored` is a copy that serves as both default and target: an item found under the key is
    // read into it.
    if (const io::CBlock_value* item = m_Items.FindValue(key)) item->Query(stored);
    return stored;
}

AString ParamBlock::GetText(std::wstring_view key) const {
    AString text;
    if (const io::CBlock_value* item = m_Items.FindValue(key)) item->Query(text);
    return text;
}

}  // namespace ponx
