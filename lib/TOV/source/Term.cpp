/*
 * Reads and changes terminals through the wrappers of connectable objects. The public functions
 * that take a wrapper get the terminal from GetTerminal_F and answer a null one with a neutral
 * result, such as false, 0 or k_NoBoundaryType. The table k_Sources decides what counts as a
 * source, which defaults it gets and how it is reported, so a row added there takes effect in all
 * three places. Ports are reached through GetTermPortObject, and layer links are guarded by
 * HasLayer_F.
 */
#include "TOV/Term.h"

#include <algorithm>

#include "math/geometry/Angle.h"

using tovkern::ILayoutPortBase;

namespace tov {
namespace {

constexpr AssertSource Assert{"lib/TOV/Term"};

// Indexed by BoundaryType.
constexpr const wchar_t* k_TypeNames[] = {L"Port",           L"PEC Boundary",   L"RLC Boundary",
                                          L"Current Source", L"Voltage Source", L"Interface Ground",
                                          L"Interface Port", L"DC Terminal",    L"Voltage Probe"};
// This catches a missing or surplus name, but not two names in the wrong order.
static_assert(std::size(k_TypeNames) == k_VoltageProbe + 1);

struct Source {
    BoundaryType type;
    TermSourceInfo::SourceKind kind;
    double ohms;
    int amplitudeUnit;
};
// A current source is nearly ideal with a very large impedance, a voltage source with a very small
// one.
constexpr Source k_Sources[] = {{k_CurrentSource, TermSourceInfo::k_Current, 5e7, Units::kAmpere},
                                {k_VoltageSource, TermSourceInfo::k_Voltage, 1e-6, Units::kVolt}};

// Null means that the type isn't a source. That includes k_NoBoundaryType, which is in no row.
const Source* FindSource_F(int type) {
    const Source* source = std::ranges::find(k_Sources, type, &Source::type);
    return source == std::end(k_Sources) ? nullptr : source;
}

ILayoutPortBase* GetTerminal_F(const ConnObj& term) { return term.GetObjAs<ILayoutPortBase>(); }

int GetBoundaryType_F(const ILayoutPortBase* terminal) {
    return terminal ? terminal->GetBoundaryType() : k_NoBoundaryType;
}

// True implies that there is a terminal, so callers may use the pointer after this test.
bool HasLayer_F(const ILayoutPortBase* terminal) {
    if (!terminal) return false;
    const int type = terminal->GetType();
    return type == tovkern::kPointTerminal || type == tovkern::kPadstackInstanceTerminal ||
           type == tovkern::kPinGroupTerminal;
}

}  // namespace

void Term::SetTermFlag(int a, int b, bool c) {
    if (ILayoutPortBase* terminal = GetTerminal_F(*this)) terminal->SetTermFlag(a, b, c);
}

int GetTermOp47(const ConnObj& term) {
    const ILayoutPortBase* terminal = GetTerminal_F(term);
    return terminal ? terminal->Op47() : 0;
}

AString TerminalTypeName(int type) { return type >= 0 && type < std::ssize(k_TypeNames) ? k_TypeNames[type] : L""; }

// The inverse of TerminalTypeName: "DC Terminal" gives 7, and 7 gives "DC Terminal".
int TerminalTypeFromName(const AString& name) {
    for (int type = 0; type < std::ssize(k_TypeNames); ++type)
        if (name == k_TypeNames[type]) return type;
    return k_NoBoundaryType;
}

int GetTermBoundaryType(const ConnObj& term) { return GetBoundaryType_F(GetTerminal_F(term)); }

// Without a terminal the type is -1, which matches neither a source nor the probe, so the
// overloads return false.
bool IsSourceOrProbeType(int type) { return FindSource_F(type) || type == k_VoltageProbe; }
bool IsSourceOrProbeType(const ILayoutPortBase* terminal) { return IsSourceOrProbeType(GetBoundaryType_F(terminal)); }
bool IsSourceOrProbeType(const ConnObj& term) { return IsSourceOrProbeType(GetTermBoundaryType(term)); }

bool IsSourceProbeOrDCType(int type) { return IsSourceOrProbeType(type) || type == k_DCTerminal; }
bool IsSourceProbeOrDCType(const ILayoutPortBase* terminal) {
    return IsSourceProbeOrDCType(GetBoundaryType_F(terminal));
}
bool IsSourceProbeOrDCType(const ConnObj& term) { return IsSourceProbeOrDCType(GetTermBoundaryType(term)); }

// True just means that there was a terminal: the type isn't checked against BoundaryType.
bool SetBoundaryTypeWithDefaults(ILayoutPortBase* terminal, int type, int extra) {
    if (!terminal) return false;
    terminal->SetBoundaryType(type, extra);
    if (const Source* source = FindSource_F(type)) {
        terminal->SetImpedance(Value(source->ohms, Units::kOhm), extra);
        terminal->SetAmplitude(Value(1.0, source->amplitudeUnit), extra);
        terminal->SetPhase(Value(0.0, Units::kDegree), extra);
    }
    return true;
}

bool SetTermBoundaryType(const ConnObj& term, int type, int extra) {
    return SetBoundaryTypeWithDefaults(GetTerminal_F(term), type, extra);
}

bool GetTermQuantity(Value& out, bool flag, const ConnObj& term, ValueGetter<ILayoutPortBase> getter) {
    const ILayoutPortBase* terminal = GetTerminal_F(term);
    // The getter fills a local value, so `out` keeps its content even if the getter writes
    // something and then returns false.
    Value quantity;
    if (!terminal || !getter || !(terminal->*getter)(quantity, flag)) return false;
    out = quantity;
    return true;
}

TermSourceInfo GetTermSourceInfo(const ConnObj& term) {
    TermSourceInfo info;
    const ILayoutPortBase* terminal = GetTerminal_F(term);
    // An empty wrapper is passed over quietly, while an object of another kind is reported. Both
    // give the defaults.
    if (!term.GetObj() || !Assert(terminal, "0")) return info;
    info.m_Name = terminal->GetName();
    // Other terminals keep k_NoSource and the zeros, but have their name by now.
    if (const Source* source = FindSource_F(terminal->GetBoundaryType())) {
        info.m_SourceKind = source->kind;
        info.m_Amplitude = GetValueAsDouble(terminal, &ILayoutPortBase::GetAmplitude);
        info.m_PhaseDeg = geom::Angle(GetValueAsDouble(terminal, &ILayoutPortBase::GetPhase)).ToDouble(geom::k_Degrees);
        info.m_Impedance = GetValueAsDouble(terminal, &ILayoutPortBase::GetImpedance);
    }
    return info;
}

tovkern::IPort* GetTermPortObject(const ConnObj& term) {
    ILayoutPortBase* terminal = GetTerminal_F(term);
    if (!terminal) return nullptr;
    tovkern::ILayoutPort* port = terminal->GetLayoutPort();
    // dynamic_cast turns a null extension into null, so a terminal with neither a port nor an
    // extension also ends in null.
    if (!port) port = dynamic_cast<tovkern::ILayoutPort*>(terminal->GetExtension());
    return port ? port->GetPort() : nullptr;
}

// SetConnObjName comes here for terminals. It is the port that is renamed, not the terminal
// itself.
bool RenameTermPort(const ConnObj& term, int extra, const AString& name) {
    tovkern::IPort* port = GetTermPortObject(term);
    return port && port->Rename(name, extra);
}

bool CallTermPortOp31(const ConnObj& term, const AString& text) {
    tovkern::IPort* port = GetTermPortObject(term);
    return port && port->Op31(text);
}

int GetTermKindLink(const ConnObj& term) {
    const ILayoutPortBase* terminal = GetTerminal_F(term);
    return HasLayer_F(terminal) ? terminal->GetLayerId() : tovkern::kNoLayer;
}

bool SetTermKindLink(const ConnObj& term, int layerId, int extra) {
    ILayoutPortBase* terminal = GetTerminal_F(term);
    // The order matters: HasLayer_F rules out null before the terminal is used. The id that is
    // already set returns false without a call to the setter.
    return HasLayer_F(terminal) && layerId != tovkern::kNoLayer && layerId != terminal->GetLayerId() &&
           terminal->SetLayerId(layerId, extra);
}

bool IsKind1WithOp44(const ConnObj& term) {
    const ILayoutPortBase* terminal = GetTerminal_F(term);
    return terminal && terminal->GetType() == tovkern::kPointTerminal && terminal->GetReference();
}

}  // namespace tov
