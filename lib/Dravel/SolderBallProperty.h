#pragma once

#include "Dravel/PadstackTypes.h"
#include "plinth/Block.h"

// The solder balls of a component, or of a via in place of those of its padstack.
struct SolderBallProperty {
    int m_Shape = k_NoSolderBall;                    // SolderBallShape
    int m_Placement = k_UnknownSolderBallPlacement;  // SolderBallPlacement
    Value m_Size;                                    // diameter
    Value m_MidSize;                                 // that of the middle of a spheroid
    Value m_Height;
    AString m_Material;

    bool HasSolderBall() const { return IsSolderBall(m_Shape); }
    bool operator==(const SolderBallProperty& other) const;  // materials in any case
    // An order: -1, 0 or 1. Numbers come before expressions; the mid size counts for spheroids only.
    int Compare(const SolderBallProperty& other) const;

    void SetOwner(IReceiver* owner);  // who hears of changes in the quantities; not owned, and may be null
    void FreezeValues();              // leaves the present numbers in place of expressions

    // Always kReadOk: an item that is missing or bad stays as it was.
    io::ReadError DoDataExchange(io::CBlock& func, bool read);

    static void Fields(auto& f) {
        using S = SolderBallProperty;
        f(L"sbsh", &S::m_Shape, {.names = k_SolderBallShapeKeywords});
        f(L"sbpl", &S::m_Placement, {.names = k_SolderBallPlacementKeywords});
        f(L"sbh", &S::m_Height);
        f(L"sbr", &S::m_Size);
        f(L"sb2", &S::m_MidSize);
        f(L"sbn", &S::m_Material);
    }
};
