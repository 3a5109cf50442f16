#pragma once

#include <cstdint>
#include <memory>

#include "Dravel/DielectricMatModel.h"
#include "LayerCollection/ProdPropOwner.h"
#include "plinth/Material.h"

namespace tov {

class MaterialMgr;

// A material of a layout database, made and owned by a MaterialMgr. A property's id is a CMatProperty::EnumPropertyID.
//
// While the material has a dielectric model, only that model sets the properties from kPermittivity to kFurtherLoss.
class Material : public CMaterial, public ProdPropOwner {
public:
    enum LibraryLocation : int { k_SysLibrary, k_UserLibrary, k_PersonalLibrary, k_Project };

    // Always returns true; a missing value is 0. See GetMaterialPropertyValue_F for `i` and `j`.
    virtual bool GetPropertyValue(int id, int i, int j, double& value) const;
    virtual bool RemoveProperty(int id);  // with its thermal modifiers; always true

    // These replace a property of another shape. They return false and change nothing when the dielectric model sets
    // the property, or when a component is outside 0 to 2.
    bool SetSimpleProperty(int id, const Value& value);
    bool SetAnisoComponent(int id, int component, const Value& value);
    bool SetTensorComponent(int id, int row, int column, const Value& value);
    // For dielectric models: sets a simple property, also one that only the model may set.
    void SetModelProperty(int id, const Value& value);

    // The functions with `component` are for anisotropic properties, which have a thermal modifier for each component.
    // The functions without it are for all other properties, which have a single modifier. They return null or false
    // when the property is missing or of the other sort.
    const CMatPropThermalModifier* GetThermalModifier(int id) const;
    const CMatPropThermalModifier* GetThermalModifier(int id, int component) const;
    bool SetThermalModifier(int id, const CMatPropThermalModifier& modifier);
    bool SetThermalModifier(int id, int component, const CMatPropThermalModifier& modifier);

    // Applies the model and keeps a copy of it. A plain DielectricMatModel removes the present model, but leaves the
    // properties as they are. Returns false and changes nothing when the model isn't valid.
    bool SetDielectricModel(const DielectricMatModel& model);
    const DielectricMatModel* GetDielectricModel() const { return m_DielectricModel.get(); }  // or null

    // Copies all but name, library and time. If the other material has no model, this one keeps its own, provided that
    // both have the same permittivity, permeability, conductivity and loss tangent.
    void CopyFrom(const CMaterial& other);

    io::ReadError Read(io::CBlock& block) override;  // the result tells only about the properties
    bool Write(io::CBlock& block) const override;

    MaterialMgr* GetManager() const { return m_Manager; }
    const AString& GetLibraryName() const { return m_LibraryName; }  // empty when it was made in the project
    LibraryLocation GetLibraryLocation() const { return m_LibraryLocation; }
    // In seconds since 1970: when the material was made, or the time that was stored with it.
    std::int64_t GetModTime() const { return m_ModTime; }
    bool IsModifiedSinceLibrary() const { return m_ModifiedSinceLibrary; }

private:
    friend class MaterialMgr;
    Material(AString name, MaterialMgr* manager);

    bool SetComponent(int id, CMatProperty::Shape shape, int i, int j, const Value& value);
    void ReadDielectricModel(const io::CBlock& block);

    MaterialMgr* m_Manager;
    std::unique_ptr<DielectricMatModel> m_DielectricModel;
    AString m_LibraryName;
    LibraryLocation m_LibraryLocation = k_Project;
    std::int64_t m_ModTime;
    bool m_ModifiedSinceLibrary = false;
};

// The value of a simple property, of component `i` of an anisotropic one, or of row `i` and column `j` of a tensor.
// False, and `value` unchanged, when there is none.
bool GetMaterialPropertyValue_F(const CMaterial& material, int id, int i, int j, Value& value);

}  // namespace tov
