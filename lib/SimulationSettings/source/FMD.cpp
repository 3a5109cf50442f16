#include "SimulationSettings/fmd/FMDSimulationSettings.h"
#include "Walks.h"

template class SettingsGroup<FixedMeshSettings>;
template class SettingsGroup<QualityRefineSettings>;
template class SettingsGroup<FMDSolverSettings>;
template class SettingsOf<FMDSimulationSettings, SimulationSettings>;

io::ReadError FMDSolverSettings::DoDataExchange(io::CBlock& block, bool read) {
    const io::CBlock* own = ExchangeGroup(block, read);
    if (read && own) io::QueryNamedValue_G(*own, L"StartIterativeSolverAt", StartFastSolverAt);  // the older key wins
    return m_ReadError;
}
