#pragma once

#include "Dravel/Model.h"

namespace tov {

// The host's cosimulation definitions, as far as this library knows them. The host derives its own classes from these.
struct SimModel {
    virtual ~SimModel() = default;
};
struct NPortModel : SimModel {};
struct CosimDefinition {
    virtual ~CosimDefinition() = default;
};
struct ModelCosimDefinition : CosimDefinition {
    SimModel* m_SimModel = nullptr;  // owned by the host
};
using CosimDefinitionMap = std::map<AString, CosimDefinition*, NoCaseLess>;
struct ICosimDefinitionOwner {
    virtual ~ICosimDefinitionOwner() = default;
    virtual const CosimDefinitionMap* GetCosimDefinitions() const = 0;  // may be null
};

// A part that is described by a cosimulation definition of the host. The model holds the name of that definition.
class ISParameterModelImpl {
public:
    virtual ~ISParameterModelImpl() = default;
    virtual ISParameterModelImpl* GetSParameterModelImpl() { return nullptr; }
    virtual const AString& GetCosimDefinitionName() const = 0;
    virtual void SetCosimDefinitionName(const AString& name) = 0;
};

class SParameterModelImpl final : public ISParameterModelImpl, public ModelImpl {
public:
    static constexpr ModelType k_Type = k_SParameterModel;

    const AString& GetCosimDefinitionName() const override { return m_CosimDefinitionName; }
    void SetCosimDefinitionName(const AString& name) override { m_CosimDefinitionName = name; }
    bool IsEqual(const ISParameterModelImpl* other) const;  // ignores the case of the name

    bool IsEmpty() const override { return m_CosimDefinitionName.empty(); }
    bool Write(io::CBlock& func) const override;
    bool Read(io::CBlock& func) override;
    bool IsEqual(const ModelImpl* other) const override;
    int GetType() const override { return k_Type; }
    const ISParameterModelImpl* GetSParameterModelImpl() const override { return this; }
    ISParameterModelImpl* GetSParameterModelImpl() override { return this; }

private:
    AString m_CosimDefinitionName;
};

class SParameterModel final : public ModelOfKind<SParameterModel, SParameterModelImpl> {
public:
    using ModelOfKind::ModelOfKind;

    CosimDefinition* FindCosimDefinition(const ICosimDefinitionOwner& host) const;  // null if the host has none
    NPortModel* GetNPortModel(const ICosimDefinitionOwner& host) const;  // that definition's model, if it is an N-port
};

}  // namespace tov
