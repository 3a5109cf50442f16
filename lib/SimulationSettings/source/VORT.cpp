/*
 * Instantiates the walks for the VORT settings and adds what a plain walk over the fields doesn't
 * cover. That is an older key for the solver type, a group that shares its block with its base
 * class, and a list of nets kept as one text.
 */
#include "SimulationSettings/vort/VORTPISimulationSettings.h"
#include "SimulationSettings/vort/VORTSimulationSettings.h"
#include "Walks.h"

template class SettingsGroup<VORTPortSettings>;
template class SettingsGroup<VORTSolverSettings>;
template class SettingsGroup<DCRSettings>;
template class SettingsOf<VORTSimulationSettings, SimulationSettings>;
template class SettingsOf<VORTPISimulationSettings>;

io::ReadError VORTSolverSettings::DoDataExchange(io::CBlock& block, bool read) {
    const io::CBlock* own = ExchangeGroup(block, read);
    // The older key counts only if the newer one is absent. UseVORTIterativeSolver=true then
    // selects kIterativeSolver, while false leaves SolverType as it is. The block itself may be
    // missing, hence the test of `own`.
    if (read && own && !own->FindValue(L"SolverType")) {
        bool isIterative = false;
        io::QueryNamedValue_G(*own, L"UseVORTIterativeSolver", isIterative);
        if (isIterative) SolverType = SolverType::kIterativeSolver;
    }
    return m_ReadError;
}

bool VORTAdaptiveSettings::operator==(const VORTAdaptiveSettings& other) const {
    return HasSameFields(*this, other) && AdaptiveSettings::operator==(other);
}

io::ReadError VORTAdaptiveSettings::DoDataExchange(io::CBlock& block, bool read) {
    m_ReadError = {};
    io::CBlock* own = ExchangeGroupBlock(block, read, k_ItemName, k_OlderOwner);
    // The error was just cleared, so a missing block returns without adding kReadMissing.
    if (!own) return m_ReadError;
    ExchangeFields(*this, *own, read, m_ReadError);
    // The base gets `own` and not `block`, so its fields lie in the same block as those above.
    return AdaptiveSettings::DoDataExchange(*own, read);
}

AString VORTAdaptiveSettings::GetXMLString() const {
    return Tagged(k_ItemName, GetFieldsText(*this) +
                                  Tagged(L"UseConvergenceMatrix", UseConvergenceMatrix ? L"1" : L"0") +
                                  ConvergenceMatrix.GetXMLString() + AdaptiveSettings::GetXMLString());
}

static AString JoinNets_F(const IncludedNets& nets) {
    AString text;
    for (const AString& net : nets) text += net + L";";
    // Cuts the last separator: "A;B;" becomes "A;B".
    return text.Mid(0, text.size() - 1);
}

io::ReadError IncludedNets::DoDataExchange(io::CBlock& block, bool read) {
    AString text = read ? AString() : JoinNets_F(*this);
    const io::ReadError result = io::DoDataExchange(block, read, k_Key, text);
    // Replaces the whole list, whatever `result` says. A semicolon always separates, so it can't
    // be part of a net name.
    if (read) vector::operator=(text.TokenizeString(L";"));
    return result;
}

AString IncludedNets::GetXMLString() const { return Tagged(k_Key, JoinNets_F(*this)); }
