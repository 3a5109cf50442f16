/*
 * Describes one cell of a convergence matrix, a pair of ports with its two limits, and a list of
 * such cells. Both types name their members to a callable f in Fields, so that whatever walks the
 * fields needs no code for each member. MatrixConvData copies its entries into and out of the list
 * type, and uses the list's name as the tag of its own entries.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// By how much the results between two ports may still change from pass to pass.
struct MatrixConvEntry : SettingsGroup<MatrixConvEntry> {
    static constexpr auto k_ItemName = L"MatrixConvEntry";
    static constexpr Form k_Form = k_Element;

    AString Port1;
    AString Port2;
    // Both limits are kept as text, and the getters below give them as numbers. A default-made
    // entry starts with empty texts.
    AString MagLimit;
    AString PhaseLimit;

    MatrixConvEntry() = default;
    MatrixConvEntry(AString port1, AString port2, const FloatValue& magLimit, const FloatValue& phaseLimit);

    bool MatchesPorts(const AString& port1, const AString& port2) const;  // in this order; case doesn't count
    double GetMagLimitValue() const;
    double GetPhaseLimitValue() const;

    static void Fields(auto& f) {
        f(L"Port1", &S::Port1, {.reported = false});
        f(L"Port2", &S::Port2, {.reported = false});
        f(L"MagLimit", &S::MagLimit, {.matchCase = true, .reported = false});
        f(L"PhaseLimit", &S::PhaseLimit, {.matchCase = true, .reported = false});
    }
};

struct MatrixConvEntryList : SettingsGroup<MatrixConvEntryList> {
    static constexpr auto k_ItemName = L"MatrixConvEntryList";
    static constexpr Form k_Form = k_List;

    std::vector<MatrixConvEntry> Entries;

    MatrixConvEntryList() = default;
    explicit MatrixConvEntryList(std::vector<MatrixConvEntry> entries) : Entries(std::move(entries)) {}

    static void Fields(auto& f) { f(k_ItemName, &S::Entries); }
};
