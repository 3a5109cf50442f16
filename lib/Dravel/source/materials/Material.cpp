/*
 * Keeps the properties of a material with their thermal modifiers and an optional dielectric
 * model, and stores and reads them. The setters for simple, anisotropic and tensor values all go
 * through SetComponent, which refuses to change the properties of a model while one is attached;
 * SetModelProperty goes around that. A model computes its properties only in SetDielectricModel.
 * Copying and reading take over the finished values along with the model instead, so they must not
 * apply it again.
 */
#include "Dravel/Material.h"

#include <algorithm>
#include <ctime>

namespace tov {
namespace {
using enum CMatProperty::EnumPropertyID;
using Shape = CMatProperty::Shape;

constexpr int k_Axes = 3;
// Indexed by LibraryLocation, so the order has to match that enumeration. The names are also
// written to blocks and compared on reading, so changing one would make stored locations
// unrecognizable.
constexpr const wchar_t* k_LibraryLocationNames[] = {L"SysLibrary", L"UserLibrary", L"PersonalLibrary", L"Project"};
// Write and Read must agree on this name, or a stored model isn't found again.
const wchar_t* const k_ModelItem = L"DielectricModel";

// Relies on the numeric order of the property IDs: whatever lies between these two counts as
// belonging to the model.
bool IsModelProperty_F(int id) { return id >= kPermittivity && id <= kFurtherLoss; }

// The index of a component in its property, or nothing if a property of that shape doesn't have it.
std::optional<size_t> GetComponentIndex_F(Shape shape, int i, int j) {
    // A simple property ignores both indices and has component 0. An anisotropic one uses only i,
    // so i = 2 gives 2, while a tensor takes (1, 2) to 3 * 1 + 2 = 5. An index that the shape
    // ignores isn't checked either.
    const int row = shape == Shape::kTensor ? i : 0;
    const int column = shape == Shape::kTensor ? j : shape == Shape::kAniso ? i : 0;
    if (row < 0 || row >= k_Axes || column < 0 || column >= k_Axes) return {};
    return size_t(k_Axes * row + column);
}

// Missing values count as 0.
bool IsSamePropertyValue_F(int id, const CMaterial& a, const CMaterial& b) {
    // Stands in for a property that the material doesn't have. Only components are compared, not
    // shapes, so a simple property equals an anisotropic one that has just the same first
    // component.
    static const CMatProperty missing;
    const CMatProperty *ofA = a.GetProperty(id), *ofB = b.GetProperty(id);
    const auto isSame = [](const auto& x, const auto& y) { return x.value_or(Value()) == y.value_or(Value()); };
    return std::ranges::equal((ofA ? *ofA : missing).components, (ofB ? *ofB : missing).components, isSame);
}

Material::LibraryLocation ParseLibraryLocation_F(const AString& text) {
    // Blanks around the text and case don't matter. Text that matches none of the three, such as
    // an empty one, means the project.
    for (const auto location : {Material::k_SysLibrary, Material::k_UserLibrary, Material::k_PersonalLibrary})
        if (text.Trimmed().CompareNoCase(k_LibraryLocationNames[location]) == 0) return location;
    return Material::k_Project;
}

// Whether the property has thermal modifiers in this form: one for each component, or a single one.
bool TakesModifiers_F(const CMatProperty* property, bool byComponent) {
    // Anisotropic properties take one modifier for each component, simple and tensor ones a single
    // modifier. A missing property takes none.
    return property && (property->shape == Shape::kAniso) == byComponent;
}

// The form is checked against the shape that the property has now, not the one it had when the
// modifier was stored. A single modifier is kept under component 0.
const CMatPropThermalModifier* FindModifier_F(const CMaterial& material, int id, int component, bool byComponent) {
    const auto found = material.m_ThermalModifiers.find({id, component});
    const bool counts =
        found != material.m_ThermalModifiers.end() && TakesModifiers_F(material.GetProperty(id), byComponent);
    return counts ? &found->second : nullptr;
}

bool SetModifier_F(CMaterial& material, int id, int component, bool byComponent,
                   const CMatPropThermalModifier& modifier) {
    // The property has to exist before its modifier can be set, since its shape decides which form
    // is accepted.
    if (!TakesModifiers_F(material.GetProperty(id), byComponent)) return false;
    material.m_ThermalModifiers[{id, component}] = modifier;
    return true;
}

// Asks for the concrete type so that the whole model is copied and not just its base. A model of
// another type gives null.
std::unique_ptr<DielectricMatModel> CopyModel_F(const DielectricMatModel& model) {
    if (const auto* debye = model.AsDebyeModel()) return std::make_unique<DebyeModel>(*debye);
    if (const auto* multipole = model.AsMultipoleDebyeModel()) return std::make_unique<MultipoleDebyeModel>(*multipole);
    if (const auto* wideBand = model.AsDjordjecvicSarkarModel())
        return std::make_unique<DjordjecvicSarkarModel>(*wideBand);
    return nullptr;
}

std::unique_ptr<DielectricMatModel> MakeMultipoleModel_F(const CMaterial& material) {
    auto model = std::make_unique<MultipoleDebyeModel>();
    // The tables of this model come from the data attached to the material, so that has to be in
    // place first. Without it the tables stay empty.
    if (const auto data = material.m_AttachedData.find(CMatFreqDependentData::kId);
        data != material.m_AttachedData.end()) {
        model->m_Frequencies = data->second.frequencies;
        model->m_Permittivities = data->second.permittivities;
        model->m_LossTangents = data->second.lossTangents;
    }
    return model;
}
}  // namespace

Material::Material(AString name, MaterialMgr* manager)
    : CMaterial(std::move(name)), m_Manager(manager), m_ModTime(std::time(nullptr)) {}

// --- Properties

bool GetMaterialPropertyValue_F(const CMaterial& material, int id, int i, int j, Value& value) {
    const CMatProperty* property = material.GetProperty(id);
    const std::optional<size_t> index = property ? GetComponentIndex_F(property->shape, i, j) : std::nullopt;
    // On failure the caller's value is left as it was, so a default set beforehand survives.
    if (!index || !property->components[*index]) return false;
    value = *property->components[*index];
    return true;
}

bool Material::GetPropertyValue(int id, int i, int j, double& value) const {
    Value found;
    GetMaterialPropertyValue_F(*this, id, i, j, found);
    value = found.GetValue();
    return true;
}

bool Material::RemoveProperty(int id) {
    m_Properties.erase(id);
    // The modifiers of all components go too. Otherwise they would take effect again once a
    // property with this ID is set anew.
    std::erase_if(m_ThermalModifiers, [id](const auto& entry) { return entry.first.first == id; });
    return true;
}

bool Material::SetComponent(int id, Shape shape, int i, int j, const Value& value) {
    const std::optional<size_t> index = GetComponentIndex_F(shape, i, j);
    // Everything is checked before SetProperty is called, so a refused call changes nothing.
    if (!index || (m_DielectricModel && IsModelProperty_F(id))) return false;
    const Value copy = value;  // it may lie in the property that is replaced
    SetProperty(id, shape).components[*index] = copy;
    return true;
}

bool Material::SetSimpleProperty(int id, const Value& value) { return SetComponent(id, Shape::kSimple, 0, 0, value); }

bool Material::SetAnisoComponent(int id, int component, const Value& value) {
    return SetComponent(id, Shape::kAniso, component, 0, value);
}

bool Material::SetTensorComponent(int id, int row, int column, const Value& value) {
    return SetComponent(id, Shape::kTensor, row, column, value);
}

// Replaces the whole property by a simple one without the check in SetComponent, so it also works
// while a model is attached.
void Material::SetModelProperty(int id, const Value& value) { m_Properties[id] = {Shape::kSimple, {value}}; }

const CMatPropThermalModifier* Material::GetThermalModifier(int id) const {
    return FindModifier_F(*this, id, 0, /*byComponent=*/false);
}

const CMatPropThermalModifier* Material::GetThermalModifier(int id, int component) const {
    return FindModifier_F(*this, id, component, /*byComponent=*/true);
}

bool Material::SetThermalModifier(int id, const CMatPropThermalModifier& modifier) {
    return SetModifier_F(*this, id, 0, /*byComponent=*/false, modifier);
}

bool Material::SetThermalModifier(int id, int component, const CMatPropThermalModifier& modifier) {
    return SetModifier_F(*this, id, component, /*byComponent=*/true, modifier);
}

// --- Models and copies

bool Material::SetDielectricModel(const DielectricMatModel& model) {
    // The model is applied before it is kept, so if that fails the former model stays attached.
    // During the call the former model still blocks SetComponent for the model's properties.
    if (!model.ApplyToMaterial(*this)) return false;
    m_DielectricModel = CopyModel_F(model);
    return true;
}

void Material::CopyFrom(const CMaterial& other) {
    if (&other == this) return;
    // This has to happen before the base class copies, since afterwards the values would no longer
    // differ. The present model is dropped if one of these values changes, because it would no
    // longer describe them.
    for (const int id : {kPermittivity, kPermeability, kConductivity, kLossTangent})
        if (!IsSamePropertyValue_F(id, *this, other)) m_DielectricModel.reset();
    CMaterial::CopyFrom(other);
    // A source that is only a CMaterial has neither a model nor these product properties, so just
    // the base part is copied from it.
    if (const auto* material = dynamic_cast<const Material*>(&other)) {
        // The model isn't applied: what it has set is copied, and variables may have changed since.
        if (material->m_DielectricModel) m_DielectricModel = CopyModel_F(*material->m_DielectricModel);
        ProdPropOwner::operator=(*material);
    }
}

// --- Storing

bool Material::Write(io::CBlock& block) const {
    // The result tells only about the base part; the items added below don't affect it.
    const bool isWritten = CMaterial::Write(block);
    block.Add(L"ModTime", m_ModTime);
    block.Add(L"Library", m_LibraryName);
    block.Add(L"LibLocation", k_LibraryLocationNames[m_LibraryLocation]);
    block.Add(L"ModSinceLib", m_ModifiedSinceLibrary);
    if (m_DielectricModel) m_DielectricModel->Write(block.AddBlock(k_ModelItem));
    WriteProdProps(block);
    return isWritten;
}

io::ReadError Material::Read(io::CBlock& block) {
    const io::ReadError result = CMaterial::Read(block);
    io::QueryNamedValue_G(block, L"ModTime", m_ModTime);
    AString library, location;
    io::QueryNamedValue_G(block, L"Library", library);
    io::QueryNamedValue_G(block, L"LibLocation", location);
    // The location counts only together with a library name. Without one, both members keep what
    // they had.
    if (!library.empty()) {
        m_LibraryName = library;
        m_LibraryLocation = ParseLibraryLocation_F(location);
    }
    io::QueryNamedValue_G(block, L"ModSinceLib", m_ModifiedSinceLibrary);
    // Comes after the base class has read its part, because a multipole model takes its tables
    // from the material's attached data.
    if (const io::CBlock* model = block.FindBlock(k_ModelItem)) ReadDielectricModel(*model);
    ReadProdProps(block);
    return result;
}

// The model isn't applied, since the properties that it has set are stored, too.
void Material::ReadDielectricModel(const io::CBlock& block) {
    AString type;
    io::QueryNamedValue_G(block, DielectricMatModel::k_TypeKey, type);
    // The type names are compared without regard to case. The object is created first and then
    // reads its own parameters from the same block.
    if (type.CompareNoCase(DebyeModel::k_TypeName) == 0)
        m_DielectricModel = std::make_unique<DebyeModel>();
    else if (type.CompareNoCase(MultipoleDebyeModel::k_TypeName) == 0)
        m_DielectricModel = MakeMultipoleModel_F(*this);
    else if (type.CompareNoCase(DjordjecvicSarkarModel::k_TypeName) == 0)
        m_DielectricModel = std::make_unique<DjordjecvicSarkarModel>();
    if (m_DielectricModel) m_DielectricModel->Read(block);
}

}  // namespace tov
