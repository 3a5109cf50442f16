#pragma once

#include "Dravel/PadstackTypes.h"
#include "plinth/Block.h"

// The solder balls of a component. A via can have its own, too, which replace those of its padstack.
struct SolderBallProperty {
    int m_Shape = k_NoSolderBall;                    // SolderBallShape
    int m_Placement = k_UnknownSolderBallPlacement;  // SolderBallPlacement
    Value m_Size;                                    // diameter
    Value m_MidSize;                                 // diameter of a spheroid at its middle
    Value m_Height;
    AString m_Material;

    bool HasSolderBall() const { return IsSolderBall(m_Shape); }
    // The material's case doesn't matter, and quantities may differ by rounding.
    bool operator==(const SolderBallProperty& other) const;
    // Puts solder balls in order: -1, 0 or 1. Numbers come before expressions, and rounding counts. The mid size counts
    // for spheroids only.
    int Compare(const SolderBallProperty& other) const;

    // `owner` is told when a quantity changes. It isn't owned and may be null.
    void SetOwner(IReceiver* owner);
    void FreezeValues();  // replaces expressions by their present numbers

    // Always returns kReadOk. An item that is missing or bad keeps its value.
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
