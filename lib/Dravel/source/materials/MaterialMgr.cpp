/*
 * Owns the materials of a database by name, creates them and looks up the property values that
 * apply to a layer.
 */
#include "Dravel/MaterialMgr.h"

#include "LayerCollection/LCSLayer.h"
#include "plinth/Report.h"

namespace tov {
namespace {
constexpr AssertSource Assert{"lib/Dravel/MaterialMgr"};
}

Material* MaterialMgr::FindMaterial(const AString& name) const {
    const auto found = m_Materials.find(name);
    return found == m_Materials.end() ? nullptr : found->second.get();
}

Material* MaterialMgr::AddMaterial(const AString& name) {
    // Returns null for an empty or taken name, so a caller that dereferences the result must have
    // ruled out both.
    if (name.empty() || !Assert(!FindMaterial(name), "!\"Material with name exists.\"")) return nullptr;
    // The map holds pointers, so the address of a material stays valid while others are added.
    std::unique_ptr<Material> material(new Material(name, this));  // the constructor is private, so no make_unique
    return m_Materials.emplace(name, std::move(material)).first->second.get();
}

std::unique_ptr<tovkern::IIterator<Material>> MaterialMgr::CreateIterator() const {
    return std::make_unique<DravelDefIter_T<Material, MaterialMgr>>(m_Materials.begin(), m_Materials.end());
}

bool MaterialMgr::GetLayerProperty(const LCSLayer& layer, int id, Value& value) const {
    const Material* material = FindMaterial(layer.GetResolvedMaterial());
    if (!material) return false;
    const CMatProperty* property = material->GetProperty(id);
    const bool isSimple = property && property->shape == CMatProperty::kSimple;
    // A missing property, or one that isn't simple, yields 1 for the permittivity and 0 for the
    // others. Only an unknown material makes the call fail.
    if (!isSimple || !GetMaterialPropertyValue_F(*material, id, 0, 0, value))
        value = Value(id == CMatProperty::kPermittivity ? 1.0 : 0.0, Units::kNone);
    return true;
}

}  // namespace tov
