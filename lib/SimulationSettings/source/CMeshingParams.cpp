#include "SimulationSettings/meshing/CMeshingParams.h"

#include "plinth/Fields.h"
#include "plinth/Quantities.h"

Style25DVia Style25DViaFromName(const AString& name) {
    for (size_t i = 0; i < std::size(CMeshingParams::k_Styles); ++i)
        if (name.CompareNoCase(CMeshingParams::k_Styles[i]) == 0) return Style25DVia(i);
    return Style25DVia::kWirebond;
}

AString Style25DViaToName(Style25DVia style) {
    return CMeshingParams::k_Styles[size_t(style) < std::size(CMeshingParams::k_Styles) ? size_t(style) : 0];
}

io::ReadError CMeshingParams::DoDataExchange(io::CBlock& block, bool read) {
    m_ReadError = {};
    ExchangeFields(*this, block, read, m_ReadError);
    io::CBlock* wrapper = io::ExchangeBlock(block, read, L"AuxBlock");
    if (!wrapper) return m_ReadError += io::kReadMissing;
    if (read) {
        const std::span items = wrapper->Items();
        const auto found = std::ranges::find_if(items, [](io::CBlock_item& item) { return item.AsBlock(); });
        AuxBlock = found == items.end() ? nullptr : std::make_shared<io::CBlock>(*found->AsBlock());
    } else if (AuxBlock) {
        wrapper->Add(*AuxBlock);
    }
    return m_ReadError;
}

bool CMeshingParams::AgreesWith(const CMeshingParams& other, Weight least) const {
    if (this == &other) return true;
    bool agrees = (ViaMaterial.empty() || ViaMaterial == other.ViaMaterial) &&
                  IsSameQuantity(LayerSnapTol, other.LayerSnapTol) && IsSameAmount(ICModeLength, other.ICModeLength);
    ListFields([&]<class T>(const wchar_t*, T CMeshingParams::*member, Weight weight,
                            [[maybe_unused]] double within = k_Near) {
        if (weight < least) return;
        if constexpr (std::same_as<T, Value>)
            agrees &= IsNearlyEqual_G((this->*member).GetValue(), (other.*member).GetValue(), 0, within);
        else if constexpr (std::same_as<T, double>)
            agrees &= IsNearlyEqual_G(this->*member, other.*member, 0, within);
        else
            agrees &= this->*member == other.*member;
    });
    return agrees;
}
