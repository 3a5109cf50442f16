#pragma once

#include <map>

#include "plinth/Block.h"

namespace tov {

using TerminalPinMap = std::map<AString, AString>;  // terminal names, whose case matters, and their pins

// Says to which pin of a component each terminal of a netlist or SPICE circuit is connected.
class TerminalPins {
public:
    void SetTerminalPin(const AString& terminal, const AString& pin) { m_TerminalPinMap[terminal] = pin; }
    bool RemoveTerminal(const AString& terminal) { return m_TerminalPinMap.erase(terminal) != 0; }
    bool HasTerminal(const AString& terminal) const { return m_TerminalPinMap.contains(terminal); }
    TerminalPinMap& GetTerminalPinMap() { return m_TerminalPinMap; }
    const TerminalPinMap& GetTerminalPinMap() const { return m_TerminalPinMap; }
    void ClearTerminalPinMap() { m_TerminalPinMap.clear(); }

protected:
    static constexpr const wchar_t* k_TerminalPinsKey = L"terminal_pin_map";

    void ReadTerminalPins(io::CBlock& func);  // empties the map when no pins are stored
    void WriteTerminalPins(io::CBlock& func) const;

private:
    TerminalPinMap m_TerminalPinMap;
};

}  // namespace tov
