#pragma once

#include "TOV/ConnObj.h"
#include "tovkern/ILayoutPort.h"

// Terminals. The operations take a wrapper of any connectable object; one that is no terminal counts as none.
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

AString TerminalTypeName(int type);             // for people; empty for an unknown type
int TerminalTypeFromName(const AString& name);  // exactly so written, else k_NoBoundaryType
int GetTermBoundaryType(const ConnObj& term);   // k_NoBoundaryType without a terminal

bool IsSourceOrProbeType(int type);
bool IsSourceOrProbeType(const tovkern::ILayoutPortBase* terminal);
bool IsSourceOrProbeType(const ConnObj& term);
bool IsSourceProbeOrDCType(int type);
bool IsSourceProbeOrDCType(const tovkern::ILayoutPortBase* terminal);
bool IsSourceProbeOrDCType(const ConnObj& term);

// A source becomes a nearly ideal one of 1 A or 1 V and phase 0; other types leave the quantities as they are.
bool SetBoundaryTypeWithDefaults(tovkern::ILayoutPortBase* terminal, int type, int extra = 0);
bool SetTermBoundaryType(const ConnObj& term, int type, int extra = 0);

// Sources

// False, and `out` stays, when the terminal has no such quantity. The flag is passed on to the getter.
bool GetTermQuantity(Value& out, bool flag, const ConnObj& term, ValueGetter<tovkern::ILayoutPortBase> getter);

struct TermSourceInfo {  // the numbers are 0 unless the terminal is a source
    enum SourceKind : int { k_Current, k_Voltage, k_NoSource };

    AString m_Name;
    AString m_Reference;  // like the flags, the caller's to fill in
    double m_Amplitude = 0;
    double m_PhaseDeg = 0;
    double m_Impedance = 0;
    bool m_Flag1 = false, m_Flag2 = false;
    int m_SourceKind = k_NoSource;
};
TermSourceInfo GetTermSourceInfo(const ConnObj& term);  // reports an object that is no terminal

// Ports

tovkern::IPort* GetTermPortObject(const ConnObj& term);  // the terminal's own, else that of its extension
bool RenameTermPort(const ConnObj& term, int extra, const AString& name);
bool CallTermPortOp31(const ConnObj& term, const AString& text);

// Terminals at a point, on a padstack instance and on a pin group are linked to a layer, which is known by its id.
int GetTermKindLink(const ConnObj& term);                               // tovkern::kNoLayer for others
bool SetTermKindLink(const ConnObj& term, int layerId, int extra = 0);  // whether that changed it; it can't be unset
bool IsKind1WithOp44(const ConnObj& term);                              // at a point, and with a reference terminal

}  // namespace tov
