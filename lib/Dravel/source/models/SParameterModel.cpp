/*
 * Stores S-parameter models as the mere name of a definition and looks that definition up in a
 * host when it is needed. The model holds no pointer to it, so the result depends on the host
 * passed in.
 */
#include "Dravel/SParameterModel.h"

#include "plinth/Exchange.h"

namespace tov {

static constexpr const wchar_t* k_NameKey = L"CosimDefintion";  // stored files spell it like this

bool SParameterModelImpl::IsEqual(const ISParameterModelImpl* other) const {
    return other && m_CosimDefinitionName.CompareNoCase(other->GetCosimDefinitionName()) == 0;
}

bool SParameterModelImpl::IsEqual(const ModelImpl* other) const {
    return ModelImpl::IsEqual(other) && IsEqual(other->GetSParameterModelImpl());
}

bool SParameterModelImpl::Write(io::CBlock& func) const {
    ModelImpl::Write(func);
    func.Add(k_NameKey, m_CosimDefinitionName);
    return true;
}

bool SParameterModelImpl::Read(io::CBlock& func) {
    ModelImpl::Read(func);
    io::QueryNamedValue_G(func, k_NameKey, m_CosimDefinitionName);
    return true;
}

CosimDefinition* SParameterModel::FindCosimDefinition(const ICosimDefinitionOwner& host) const {
    const ISParameterModelImpl* model = GetImpl() ? GetImpl()->GetSParameterModelImpl() : nullptr;
    const CosimDefinitionMap* definitions = model ? host.GetCosimDefinitions() : nullptr;
    // Covers a model without data as well as a host without definitions.
    if (!definitions) return nullptr;
    const auto entry = definitions->find(model->GetCosimDefinitionName());
    return entry == definitions->end() ? nullptr : entry->second;
}

NPortModel* SParameterModel::GetNPortModel(const ICosimDefinitionOwner& host) const {
    // The cast turns both a definition that wasn't found and one of another class into null, so
    // one check is enough.
    const auto* definition = dynamic_cast<ModelCosimDefinition*>(FindCosimDefinition(host));
    return definition ? dynamic_cast<NPortModel*>(definition->m_SimModel) : nullptr;
}

}  // namespace tov
