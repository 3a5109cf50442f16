/*
 * Holds the data of a circuit in a SPICE file: the path, a model name, a subcircuit name and,
 * through TerminalPins, the pin that each terminal is connected to. ISPICEModelImpl is the
 * interface, SPICEModelImpl keeps the texts and SPICEModel wraps it as a model. The getters return
 * references into the object, so a text changes under its reader when the matching setter is
 * called.
 */
#pragma once

#include "Dravel/Model.h"
#include "Dravel/TerminalPins.h"

namespace tov {

// A circuit that is kept in a SPICE file.
class ISPICEModelImpl : public TerminalPins {
public:
    virtual ~ISPICEModelImpl() = default;
    // Null unless a derived class overrides it, so a caller must test the result before using it.
    virtual const ISPICEModelImpl* GetSPICEModelImpl() const { return nullptr; }
    virtual ISPICEModelImpl* GetSPICEModelImpl() { return nullptr; }
    virtual const AString& GetFilePath() const = 0;
    virtual void SetFilePath(const AString& path) = 0;
    virtual const AString& GetModelName() const = 0;
    virtual void SetModelName(const AString& name) = 0;
    virtual const AString& GetSubckt() const = 0;  // the name of the subcircuit
    virtual void SetSubckt(const AString& name) = 0;
};

class SPICEModelImpl final : public ISPICEModelImpl, public ModelImpl {
public:
    static constexpr ModelType k_Type = k_SPICEModel;

    SPICEModelImpl() = default;
    // The subcircuit name stays empty here and has to be set with SetSubckt.
    SPICEModelImpl(AString filePath, AString modelName)
        : m_FilePath(std::move(filePath)), m_ModelName(std::move(modelName)) {}

    const AString& GetFilePath() const override { return m_FilePath; }
    void SetFilePath(const AString& path) override { m_FilePath = path; }
    const AString& GetModelName() const override { return m_ModelName; }
    void SetModelName(const AString& name) override { m_ModelName = name; }
    const AString& GetSubckt() const override { return m_Subckt; }
    void SetSubckt(const AString& name) override { m_Subckt = name; }
    bool IsEqual(const ISPICEModelImpl* other) const;  // compares only the paths, without case

    // Only the path counts: a model with a subcircuit name but no path is empty.
    bool IsEmpty() const override { return m_FilePath.empty(); }
    bool Write(io::CBlock& func) const override;
    bool Read(io::CBlock& func) override;  // older records know pins by number: 3 becomes "TOVID#3"
    bool IsEqual(const ModelImpl* other) const override;
    int GetType() const override { return k_Type; }
    const ISPICEModelImpl* GetSPICEModelImpl() const override { return this; }
    ISPICEModelImpl* GetSPICEModelImpl() override { return this; }

    // The terminal pins are not among these fields. They are stored under their own key by the
    // functions of TerminalPins.
    static void Fields(auto& f) {
        f(L"SPICE_file_path", &SPICEModelImpl::m_FilePath);
        f(L"SPICE_model_name", &SPICEModelImpl::m_ModelName);
        f(L"SPICE_subckt", &SPICEModelImpl::m_Subckt);
    }

private:
    AString m_FilePath, m_ModelName, m_Subckt;
};

class SPICEModel final : public ModelOfKind<SPICEModel, SPICEModelImpl> {
public:
    using ModelOfKind::ModelOfKind;
};

}  // namespace tov
