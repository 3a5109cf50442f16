/*
 * Compares and exchanges SPICE models, whose identity beyond the common part is the file path.
 */
#include "Dravel/SPICEModel.h"

#include "plinth/Fields.h"

namespace tov {

bool SPICEModelImpl::IsEqual(const ISPICEModelImpl* other) const {
    return other && m_FilePath.CompareNoCase(other->GetFilePath()) == 0;
}

bool SPICEModelImpl::IsEqual(const ModelImpl* other) const {
    return ModelImpl::IsEqual(other) && IsEqual(other->GetSPICEModelImpl());
}

bool SPICEModelImpl::Write(io::CBlock& func) const {
    ModelImpl::Write(func);
    io::CReadError ignored;
    ExchangeFields(*this, func, /*read=*/false, ignored);
    WriteTerminalPins(func);
    return true;
}

bool SPICEModelImpl::Read(io::CBlock& func) {
    ModelImpl::Read(func);
    io::CReadError ignored;
    ExchangeFields(*this, func, /*read=*/true, ignored);
    ReadTerminalPins(func);

    std::map<AString, int> pinIds;
    io::ExchangeStringMap(func, /*read=*/true, k_TerminalPinsKey, pinIds);
    // The pins are read a second time as numbers, and a number becomes a text: 12 gives
    // "TOVID#12". This has to follow ReadTerminalPins, which clears the map first.
    for (const auto& [terminal, id] : pinIds) SetTerminalPin(terminal, AString::Format(L"TOVID#%d", id));
    return true;
}

}  // namespace tov
