#include "SimulationSettings/circuit/AMISimulationSettings.h"
#include "SimulationSettings/circuit/BaseOptions.h"
#include "SimulationSettings/circuit/GlimmerSimulationSettings.h"
#include "SimulationSettings/circuit/LNASimulationSettings.h"
#include "SimulationSettings/circuit/SentrySimulationSettings.h"
#include "SimulationSettings/circuit/TransientSimulationSettings.h"
#include "Walks.h"

template class SettingsOf<LNASimulationSettings>;
template class SettingsOf<TransientSimulationSettings>;
template class SettingsOf<GlimmerSimulationSettings>;
template class SettingsOf<SentrySimulationSettings>;
template class SettingsOf<AMISimulationSettings>;

namespace {
// Turns the keys in the two older blocks of a linear network analysis into options.
class OlderOptionReader {
public:
    explicit OlderOptionReader(io::CReadError& error) : m_Error(error) {}

    const BaseOptions& GetOptions() const { return m_Options; }

    void ReadGeneral(io::CBlock& settings) {
        if (!Open(settings, L"LNAGeneralSettings")) return;
        Convert(L"DeviceCleanup", &BaseOptions::SetBoolOption, L"gen_devclean");
        if (bool isOn = false; Counts(io::DoDataExchange(*m_Block, true, L"AutoSelectSolver", isOn)))
            m_Options.SetTextOption(L"gen_autoselsolver", isOn ? L"yes" : L"no", k_Force);
        Convert(L"TimeDomainSModel", &BaseOptions::SetBoolOption, L"gen_timedomsmodel");
        Convert(L"OrderWithValues", &BaseOptions::SetBoolOption, L"gen_orderwithvalues");
        Convert(L"MinResistance", &BaseOptions::SetRealOption, L"gen_resmin");
    }

    void ReadDC(io::CBlock& settings) {
        static constexpr const wchar_t* k_Convergences[] = {
            L"kNone", L"kBetaDevice", L"kDevice", L"kPseudoTransient", L"kModifiedBetaDevice", L"kAlphaBetaDevice"};
        static constexpr const wchar_t* k_NoiseModels[] = {L"kExternal", L"kInternal", L"kNone"};
        if (!Open(settings, L"LNADCSettings")) return;
        // The first three keys do hold tolerances, whatever they are called.
        Convert(L"UseLoopTree", &BaseOptions::SetRealOption, L"dc_abstol");
        Convert(L"AccuracyLevel", &BaseOptions::SetRealOption, L"dc_vntol");
        Convert(L"StartFastSolverAt", &BaseOptions::SetRealOption, L"dc_reltol");
        Convert(L"LimitingStep", &BaseOptions::SetRealOption, L"dc_limitstep");
        Convert(L"Alpha", &BaseOptions::SetRealOption, L"dc_gmin");
        Convert(L"Beta", &BaseOptions::SetRealOption, L"dc_gshunt");
        Convert(L"MaxNewtonIterations", &BaseOptions::SetIntOption, L"dc_maxiter");
        Convert(L"MaxContIterations", &BaseOptions::SetIntOption, L"dc_maxconiter");
        int index = 0;
        if (Counts(io::DoDataExchangeEnum(*m_Block, true, L"Convergence", index, k_Convergences)))
            m_Options.SetIntOption(L"dc_convergence", index, k_Force);
        if (Counts(io::DoDataExchangeEnum(*m_Block, true, L"SElementNoiseModel", index, k_NoiseModels)))
            m_Options.SetTextOption(L"dc_noisemodel", AString(k_NoiseModels[index]).Mid(1), k_Force);
    }

private:
    static constexpr bool k_Force = false;

    bool Counts(io::ReadError result) {
        m_Error += result;
        return result == io::kReadOk;
    }

    bool Open(io::CBlock& settings, const wchar_t* name) {
        m_Block = settings.FindBlock(name);
        return Counts(m_Block ? io::kReadOk : io::kReadMissing);
    }

    template <class T>
    void Convert(const wchar_t* key, bool (BaseOptions::*set)(const AString&, T, bool), const wchar_t* option) {
        if (T value{}; Counts(io::DoDataExchange(*m_Block, true, key, value))) (m_Options.*set)(option, value, k_Force);
    }

    io::CReadError& m_Error;
    io::CBlock* m_Block = nullptr;
    BaseOptions m_Options;
};
}  // namespace

io::ReadError LNASimulationSettings::DoDataExchange(io::CBlock& block, bool read) {
    SettingsOf::DoDataExchange(block, read);
    if (io::CBlock* own = read ? block.FindBlock(k_BlockName) : nullptr) ConvertLegacyLNABlocks(*own);
    return m_ReadError;
}

io::ReadError LNASimulationSettings::ConvertLegacyLNABlocks(io::CBlock& settings) {
    OlderOptionReader reader(m_ReadError);
    reader.ReadGeneral(settings);
    reader.ReadDC(settings);
    if (!reader.GetOptions().IsEmpty()) {
        io::CBlock converted;
        reader.GetOptions().Write(converted);
        ConvertedOptionsText = converted.Pack();
    }
    return m_ReadError;
}
