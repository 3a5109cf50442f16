/*
 * Compares and exchanges netlist models: the netlist text, the terminal pins and the product
 * properties.
 */
#include "Dravel/NetlistModel.h"

#include "plinth/Exchange.h"

namespace tov {

static constexpr const wchar_t* k_NetlistKey = L"NetListString";

static std::optional<AString> GetComparedProperty_F(const INetlistModelImpl& model) {
    const auto* owner = dynamic_cast<const ProdPropOwner*>(&model);
    AString text;
    if (!owner || !owner->GetProdProp(NetlistModelImpl::k_ComparedProduct, NetlistModelImpl::k_ComparedAttribute, text))
        return {};
    // Upper case makes the comparison ignore case. A missing property gives no value at all, so
    // two models without it match, while a missing one differs from an empty text.
    return text.ToUpper();
}

bool NetlistModelImpl::IsEqual(const INetlistModelImpl* other) const {
    return other && m_Netlist.CompareNoCase(other->GetNetlist()) == 0 &&
           GetComparedProperty_F(*this) == GetComparedProperty_F(*other) &&
           GetTerminalPinMap() == other->GetTerminalPinMap();
}

bool NetlistModelImpl::IsEqual(const ModelImpl* other) const {
    return ModelImpl::IsEqual(other) && IsEqual(other->GetNetlistModelImpl());
}

bool NetlistModelImpl::Write(io::CBlock& func) const {
    ModelImpl::Write(func);
    func.Add(k_NetlistKey, m_Netlist);
    WriteTerminalPins(func);
    // Write is const, but the exchange function also serves reading, so it works on a temporary
    // copy of the properties.
    ProdPropOwner(*this).ExchangeProdPropText(func, /*read=*/false);
    return true;
}

bool NetlistModelImpl::Read(io::CBlock& func) {
    ModelImpl::Read(func);
    io::QueryNamedValue_G(func, k_NetlistKey, m_Netlist);
    ReadTerminalPins(func);
    ExchangeProdPropText(func, /*read=*/true);
    return true;
}

}  // namespace tov
