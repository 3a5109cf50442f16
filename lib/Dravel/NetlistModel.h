#pragma once

#include "Dravel/Model.h"
#include "Dravel/TerminalPins.h"

namespace tov {

// A circuit that is given by the text of its netlist.
class INetlistModelImpl : public TerminalPins {
public:
    virtual ~INetlistModelImpl() = default;
    virtual const AString& GetNetlist() const = 0;
    virtual void SetNetlist(const AString& netlist) = 0;
};

class NetlistModelImpl final : public INetlistModelImpl, public ModelImpl {
public:
    static constexpr ModelType k_Type = k_NetlistModel;
    static constexpr int k_ComparedProduct = 0, k_ComparedAttribute = 32;  // the product property that IsEqual compares

    const AString& GetNetlist() const override { return m_Netlist; }
    void SetNetlist(const AString& netlist) override { m_Netlist = netlist; }
    // Compares the netlists, the terminal pins and a single product property. Case matters only for the pins.
    bool IsEqual(const INetlistModelImpl* other) const;

    bool IsEmpty() const override { return m_Netlist.empty(); }
    bool Write(io::CBlock& func) const override;
    bool Read(io::CBlock& func) override;
    bool IsEqual(const ModelImpl* other) const override;
    int GetType() const override { return k_Type; }
    const INetlistModelImpl* GetNetlistModelImpl() const override { return this; }
    INetlistModelImpl* GetNetlistModelImpl() override { return this; }

private:
    AString m_Netlist;
};

class NetlistModel final : public ModelOfKind<NetlistModel, NetlistModelImpl> {
public:
    using ModelOfKind::ModelOfKind;
};

}  // namespace tov
