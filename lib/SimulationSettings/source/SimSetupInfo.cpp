/*
 * Keeps one simulation setup whose settings object changes class with its type. k_Kinds links each
 * type to its stored name and to a function that makes sure of the right settings class.
 * EnsureSettingsForType runs that function and sets m_Type, so that the two change together;
 * reading and assignment both call it before they touch the contents of the settings. The typed
 * getters look at the class of the object, not at m_Type, and fall back to shared defaults. An
 * unknown type has no settings, which is why methods test m_Settings for null.
 */
#include "SimulationSettings/SimSetupInfo.h"

#include <array>
#include <typeinfo>

#include "SimulationSettings/circuit/AMISimulationSettings.h"
#include "SimulationSettings/circuit/BaseOptions.h"
#include "SimulationSettings/circuit/GlimmerSimulationSettings.h"
#include "SimulationSettings/circuit/LNASimulationSettings.h"
#include "SimulationSettings/circuit/SentrySimulationSettings.h"
#include "SimulationSettings/circuit/TransientSimulationSettings.h"
#include "SimulationSettings/fmd/FMDSimulationSettings.h"
#include "SimulationSettings/plexon/PLXDCIRSimulationSettings.h"
#include "SimulationSettings/plexon/PLXEMISimulationSettings.h"
#include "SimulationSettings/vort/VORTPISimulationSettings.h"
#include "SimulationSettings/vort/VORTSimulationSettings.h"
#include "Tagged.h"

namespace {
using SettingsPtr = std::unique_ptr<BaseSimulationSettings>;

template <class Settings>
void Ensure(SettingsPtr& settings) {
    // The cast accepts derived classes too and fails on null. Going from kPlexonDCIR to kPlexon
    // therefore keeps the DCIR object with its values, while going from a plain
    // PLXSimulationSettings to kPlexonDCIR makes a new one with defaults.
    if (!dynamic_cast<Settings*>(settings.get())) settings = std::make_unique<Settings>();
}

struct Kind {
    const wchar_t* name;
    void (*ensureSettings)(SettingsPtr&);
};
// The order must follow SimSetupType, because the value of the type is the index: 0 gives kVORT
// and 11 gives VORTPI. The names are what DoDataExchange stores, so renaming one changes the
// stored text.
constexpr Kind k_Kinds[] = {
    // indexed by SimSetupType
    {L"kVORT", Ensure<VORTSimulationSettings>},
    {L"kFMD", Ensure<FMDSimulationSettings>},
    {L"kPlexon", Ensure<PLXSimulationSettings>},
    {L"kLNA", Ensure<LNASimulationSettings>},
    {L"kTransient", Ensure<TransientSimulationSettings>},
    {L"kGlimmer", Ensure<GlimmerSimulationSettings>},
    {L"kSentry", Ensure<SentrySimulationSettings>},
    {L"kAMI", Ensure<AMISimulationSettings>},
    {L"kAnalysisOption", Ensure<BaseOptions>},
    {L"kPlexonDCIR", Ensure<PLXDCIRSimulationSettings>},
    {L"kPlexonEMI", Ensure<PLXEMISimulationSettings>},
    {L"VORTPI", Ensure<VORTPISimulationSettings>},
};
constexpr Kind k_UnknownKind{L"kUnknown", [](SettingsPtr& settings) { settings.reset(); }};

const Kind& GetKind(SimSetupType type) {
    // A negative type turns into a huge size_t, so one comparison covers both ends of the range.
    return size_t(type) < std::size(k_Kinds) ? k_Kinds[size_t(type)] : k_UnknownKind;
}

// Taken from k_Kinds so that a new row there also reaches the exchange of the type in
// DoDataExchange.
constexpr auto k_TypeNames = [] {
    std::array<const wchar_t*, std::size(k_Kinds)> names{};
    for (size_t i = 0; i < names.size(); ++i) names[i] = k_Kinds[i].name;
    return names;
}();

// `Settings` may be a const type. There are separate defaults for that, which nobody can change.
template <class Settings>
Settings& GetAs(const SettingsPtr& settings) {
    if (auto* typed = dynamic_cast<Settings*>(settings.get())) return *typed;
    // There is one such object per class for the whole program. What a caller writes to it shows
    // up at the next fallback, in whatever setup, and isn't stored in this one. Check the type
    // before changing settings through a getter.
    static Settings defaults;
    return defaults;
}

bool AreSameSettings(const BaseSimulationSettings& a, const BaseSimulationSettings& b) {
    // Options need both tests: their own comparison here and IsSameSettings below.
    if (const auto* options = dynamic_cast<const BaseOptions*>(&a)) {
        const auto* others = dynamic_cast<const BaseOptions*>(&b);
        if (!others || *options != *others) return false;
    }
    try {
        return a.IsSameSettings(b);
    } catch (const std::bad_cast&) {  // some classes throw when `b` is of another class
        return false;
    }
}
}  // namespace

SimSetupInfo& SimSetupInfo::operator=(const SimSetupInfo& other) {
    if (this == &other) return *this;
    // Name and m_ReadError keep their values.
    Position = other.Position;
    Sweeps = other.Sweeps;
    EnsureSettingsForType(other.m_Type);
    // Null here means an unknown type, and there is nothing more to copy.
    if (!m_Settings) return *this;
    if (!m_Settings->AssignFrom(*other.m_Settings)) {  // a derived class can't take settings of its base class
        // This happens when this setup kept DCIR settings under kPlexon and the other has plain
        // ones. Without the reset, EnsureSettingsForType would accept the derived object again and
        // the second AssignFrom would fail like the first.
        m_Settings.reset();
        EnsureSettingsForType(m_Type);
        m_Settings->AssignFrom(*other.m_Settings);
    }
    SetEnabled(other.m_Settings->Enabled);
    return *this;
}

void SimSetupInfo::EnsureSettingsForType(SimSetupType type) {
    GetKind(type).ensureSettings(m_Settings);
    m_Type = type;
}

void SimSetupInfo::SetEnabled(bool enabled) {
    if (m_Settings) m_Settings->Enabled = enabled;
}

bool SimSetupInfo::IsSameSetup(const SimSetupInfo& other) const {
    // Two setups without settings are never the same, not even one with itself. Name and Position
    // play no part.
    if (m_Type != other.m_Type || !m_Settings || !other.m_Settings) return false;
    // One of the two may still have settings of a derived class, from an earlier type. Then only the other one compares
    // what the present type has.
    return (AreSameSettings(*m_Settings, *other.m_Settings) || AreSameSettings(*other.m_Settings, *m_Settings)) &&
           Sweeps == other.Sweeps;
}

io::ReadError SimSetupInfo::DoDataExchange(io::CBlock& block, bool read) {
    m_ReadError = {};
    // A copy, because m_Type may change only along with the settings.
    SimSetupType type = m_Type;
    m_ReadError += io::DoDataExchange(block, read, L"Position", Position);
    m_ReadError += io::DoDataExchangeEnum(block, read, L"SimSetupType", type, k_TypeNames);
    // Has to come before the settings are read, as the object must be of the class whose fields
    // the block holds.
    if (read) EnsureSettingsForType(type);
    if (m_Settings) m_Settings->DoDataExchange(block, read);
    Sweeps.DoDataExchange(block, read);
    return m_ReadError;
}

AString SimSetupInfo::GetXMLString() const {
    AString text = Tagged(L"Name", Name) + Tagged(L"Position", std::to_wstring(Position)) +
                   Tagged(L"SimSetupType", GetKind(m_Type).name);
    // For an unknown type only the name kUnknown appears, with no settings.
    if (m_Settings) text += m_Settings->GetXMLString();
    text += Sweeps.GetXMLString();
    return Tagged(GetItemName(), text);
}

const AMISimulationSettings& SimSetupInfo::GetAMISimulationSettings() const {
    return GetAs<const AMISimulationSettings>(m_Settings);
}
AMISimulationSettings& SimSetupInfo::GetAMISimulationSettings() { return GetAs<AMISimulationSettings>(m_Settings); }
const BaseOptions& SimSetupInfo::GetBaseOptions() const { return GetAs<const BaseOptions>(m_Settings); }
BaseOptions& SimSetupInfo::GetBaseOptions() { return GetAs<BaseOptions>(m_Settings); }
const FMDSimulationSettings& SimSetupInfo::GetFMDSimulationSettings() const {
    return GetAs<const FMDSimulationSettings>(m_Settings);
}
FMDSimulationSettings& SimSetupInfo::GetFMDSimulationSettings() { return GetAs<FMDSimulationSettings>(m_Settings); }
const GlimmerSimulationSettings& SimSetupInfo::GetGlimmerSimulationSettings() const {
    return GetAs<const GlimmerSimulationSettings>(m_Settings);
}
GlimmerSimulationSettings& SimSetupInfo::GetGlimmerSimulationSettings() {
    return GetAs<GlimmerSimulationSettings>(m_Settings);
}
const LNASimulationSettings& SimSetupInfo::GetLNASimulationSettings() const {
    return GetAs<const LNASimulationSettings>(m_Settings);
}
LNASimulationSettings& SimSetupInfo::GetLNASimulationSettings() { return GetAs<LNASimulationSettings>(m_Settings); }
const PLXDCIRSimulationSettings& SimSetupInfo::GetPLXDCIRSimulationSettings() const {
    return GetAs<const PLXDCIRSimulationSettings>(m_Settings);
}
PLXDCIRSimulationSettings& SimSetupInfo::GetPLXDCIRSimulationSettings() {
    return GetAs<PLXDCIRSimulationSettings>(m_Settings);
}
const PLXEMISimulationSettings& SimSetupInfo::GetPLXEMISimulationSettings() const {
    return GetAs<const PLXEMISimulationSettings>(m_Settings);
}
PLXEMISimulationSettings& SimSetupInfo::GetPLXEMISimulationSettings() {
    return GetAs<PLXEMISimulationSettings>(m_Settings);
}
// Also serves kPlexonDCIR, whose settings class derives from this one.
const PLXSimulationSettings& SimSetupInfo::GetPLXSimulationSettings() const {
    return GetAs<const PLXSimulationSettings>(m_Settings);
}
PLXSimulationSettings& SimSetupInfo::GetPLXSimulationSettings() { return GetAs<PLXSimulationSettings>(m_Settings); }
const SentrySimulationSettings& SimSetupInfo::GetSentrySimulationSettings() const {
    return GetAs<const SentrySimulationSettings>(m_Settings);
}
SentrySimulationSettings& SimSetupInfo::GetSentrySimulationSettings() {
    return GetAs<SentrySimulationSettings>(m_Settings);
}
// No row of k_Kinds makes this class itself, so the getter finds an object of a derived class or
// gives the defaults.
const SimulationSettings& SimSetupInfo::GetSimulationSettings() const {
    return GetAs<const SimulationSettings>(m_Settings);
}
SimulationSettings& SimSetupInfo::GetSimulationSettings() { return GetAs<SimulationSettings>(m_Settings); }
const TransientSimulationSettings& SimSetupInfo::GetTransientSimulationSettings() const {
    return GetAs<const TransientSimulationSettings>(m_Settings);
}
TransientSimulationSettings& SimSetupInfo::GetTransientSimulationSettings() {
    return GetAs<TransientSimulationSettings>(m_Settings);
}
const VORTPISimulationSettings& SimSetupInfo::GetVORTPISimulationSettings() const {
    return GetAs<const VORTPISimulationSettings>(m_Settings);
}
VORTPISimulationSettings& SimSetupInfo::GetVORTPISimulationSettings() {
    return GetAs<VORTPISimulationSettings>(m_Settings);
}
const VORTSimulationSettings& SimSetupInfo::GetVORTSimulationSettings() const {
    return GetAs<const VORTSimulationSettings>(m_Settings);
}
VORTSimulationSettings& SimSetupInfo::GetVORTSimulationSettings() { return GetAs<VORTSimulationSettings>(m_Settings); }
