#pragma once

#include "TOV/ConnObj.h"
#include "tovkern/ILayoutPort.h"

// Terminals. The functions take a wrapper of any connectable object. An object that isn't a terminal is treated like
// null.
namespace tov {

class Term : public ConnObj {
public:
    using ConnObj::ConnObj;
    virtual void SetTermFlag(int a, int b, bool c);
};

int GetTermOp47(const ConnObj& term);

// Boundary types: what a terminal is to a solver.

enum BoundaryType : int {
    k_NoBoundaryType = -1,
    k_Port,
    k_PECBoundary,
    k_RLCBoundary,
    k_CurrentSource,
    k_VoltageSource,
    k_InterfaceGround,
    k_InterfacePort,
    k_DCTerminal,
    k_VoltageProbe
};

AString TerminalTypeName(int type);             // for display; empty for an unknown type
int TerminalTypeFromName(const AString& name);  // case matters; k_NoBoundaryType if unknown
int GetTermBoundaryType(const ConnObj& term);   // k_NoBoundaryType without a terminal

bool IsSourceOrProbeType(int type);
bool IsSourceOrProbeType(const tovkern::ILayoutPortBase* terminal);
bool IsSourceOrProbeType(const ConnObj& term);
bool IsSourceProbeOrDCType(int type);
bool IsSourceProbeOrDCType(const tovkern::ILayoutPortBase* terminal);
bool IsSourceProbeOrDCType(const ConnObj& term);

// Setting a source type also sets the quantities: a nearly ideal source of 1 A or 1 V with phase 0. Other types leave
// the quantities as they are.
bool SetBoundaryTypeWithDefaults(tovkern::ILayoutPortBase* terminal, int type, int extra = 0);
bool SetTermBoundaryType(const ConnObj& term, int type, int extra = 0);

// Sources

// Returns false, with `out` unchanged, when the terminal has no such quantity. The flag is passed on to the getter.
bool GetTermQuantity(Value& out, bool flag, const ConnObj& term, ValueGetter<tovkern::ILayoutPortBase> getter);

struct TermSourceInfo {  // the numbers are 0 unless the terminal is a source
    enum SourceKind : int { k_Current, k_Voltage, k_NoSource };

    AString m_Name;
    AString m_Reference;  // the caller fills in m_Reference and the flags
    double m_Amplitude = 0;
    double m_PhaseDeg = 0;
    double m_Impedance = 0;
    bool m_Flag1 = false, m_Flag2 = false;
    int m_SourceKind = k_NoSource;
};
TermSourceInfo GetTermSourceInfo(const ConnObj& term);  // reports an object that isn't a terminal

// Ports

tovkern::IPort* GetTermPortObject(const ConnObj& term);  // the port of the terminal, or else of its extension
bool RenameTermPort(const ConnObj& term, int extra, const AString& name);
bool CallTermPortOp31(const ConnObj& term, const AString& text);

// Terminals at a point, on a padstack instance and on a pin group are linked to a layer, which is known by its id.
int GetTermKindLink(const ConnObj& term);  // kNoLayer for other terminals
// Returns whether the link changed. A link can't be removed.
bool SetTermKindLink(const ConnObj& term, int layerId, int extra = 0);
bool IsKind1WithOp44(const ConnObj& term);  // whether the terminal is at a point and has a reference

}  // namespace tov
