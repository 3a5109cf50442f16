#include "Dravel/TerminalPins.h"

#include "plinth/Exchange.h"

namespace tov {

void TerminalPins::ReadTerminalPins(io::CBlock& func) {
    ClearTerminalPinMap();
    io::ExchangeStringMap(func, /*read=*/true, k_TerminalPinsKey, m_TerminalPinMap);

    // ExchangeStringMap passes over unnamed values. Here an unnamed value is the pin of a terminal without a name.
    const io::CBlock* pins = func.FindFunc(k_TerminalPinsKey);
    if (AString pin; pins && io::QueryNamedValue_G(*pins, {}, pin) == io::kReadOk) SetTerminalPin({}, pin);
}

void TerminalPins::WriteTerminalPins(io::CBlock& func) const {
    io::ExchangeStringMap(func, /*read=*/false, k_TerminalPinsKey, m_TerminalPinMap);
}

}  // namespace tov
