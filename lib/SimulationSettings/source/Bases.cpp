#include "Walks.h"

io::CBlock* ExchangeGroupBlock(io::CBlock& owner, bool read, const wchar_t* name, const wchar_t* olderOwner) {
    if (io::CBlock* own = io::ExchangeBlock(owner, read, name)) return own;
    io::CBlock* older = olderOwner ? owner.FindBlock(olderOwner) : nullptr;
    return older ? older->FindBlock(name) : nullptr;
}

BaseSimulationSettings& BaseSimulationSettings::operator=(const BaseSimulationSettings& other) {
    if (this == &other) return *this;
    Enabled = other.Enabled;
    AssignFrom(other);
    return *this;
}

io::ReadError BaseSimulationSettings::DoDataExchange(io::CBlock& block, bool read) {
    ExchangeFields(*this, block, read, m_ReadError);
    return m_ReadError;
}

AString BaseSimulationSettings::GetXMLString() const { return GetFieldsText(*this); }
