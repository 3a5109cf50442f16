#pragma once

#include <cstdint>
#include <memory>

#include "Dravel/DielectricMatModel.h"
#include "LayerCollection/ProdPropOwner.h"
#include "plinth/Material.h"

namespace tov {

class MaterialMgr;

// A material of a layout database, made and owned by a MaterialMgr. Properties go by CMatProperty::EnumPropertyID.
//
// While it has a dielectric model, the properties from kPermittivity to kFurtherLoss are the model's to set.
class Material : public CMaterial, public ProdPropOwner {
public:
    enum LibraryLocation : int { k_SysLibrary, k_UserLibrary, k_PersonalLibrary, k_Project };

    // Always true; what is missing is 0. See GetMaterialPropertyValue_F for `i` and `j`.
    virtual bool GetPropertyValue(int id, int i, int j, double& value) const;
    virtual bool RemoveProperty(int id);  // always true

    // A property of another shape is replaced. False, without change, for a property that is the model's and for a
    // component outside 0 to 2.
    bool SetSimpleProperty(int id, const Value& value);
    bool SetAnisoComponent(int id, int component, const Value& value);
    bool SetTensorComponent(int id, int row, int column, const Value& value);
    void SetModelProperty(int id, const Value& value);  // for models: a simple property, whoever's it is

    // An anisotropic property has a modifier for each component, any other property one in all. Null, or false, for a
    // missing property and for the form that does not suit it.
    const CMatPropThermalModifier* GetThermalModifier(int id) const;
    const CMatPropThermalModifier* GetThermalModifier(int id, int component) const;
    bool SetThermalModifier(int id, const CMatPropThermalModifier& modifier);
    bool SetThermalModifier(int id, int component, const CMatPropThermalModifier& modifier);

    // Applies the model and keeps a copy of it; a plain DielectricMatModel takes the present one away and leaves its
    // properties. False, without change, when the model is not valid.
    bool SetDielectricModel(const DielectricMatModel& model);
    const DielectricMatModel* GetDielectricModel() const { return m_DielectricModel.get(); }  // or null

    // All but name, library and time. Where the other has no model, this one keeps its own if the properties agree.
    void CopyFrom(const CMaterial& other);

    io::ReadError Read(io::CBlock& block) override;  // the result is that of the properties alone
    bool Write(io::CBlock& block) const override;

    MaterialMgr* GetManager() const { return m_Manager; }
    const AString& GetLibraryName() const { return m_LibraryName; }  // empty when it was made in the project
    LibraryLocation GetLibraryLocation() const { return m_LibraryLocation; }
    std::int64_t GetModTime() const { return m_ModTime; }  // seconds since 1970: when it was made, or as stored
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
