/*
 * Pairs a name with an expression and its domain. Assignment and comparison are also offered as
 * virtual functions, which a derived class can replace.
 */
#pragma once

#include "SimulationSettings/SettingsGroup.h"

// A named expression over the results of a setup.
struct SetupOutputVariable : SettingsGroup<SetupOutputVariable> {
    static constexpr auto k_ItemName = L"SetupOutputVariable";
    static constexpr Form k_Form = k_Element;

    AString Name;
    AString Expression;
    AString Domain = L"Sweep";

    // The result is this object itself, so it is not null and the caller gains no ownership.
    virtual SetupOutputVariable* AssignFrom(const SetupOutputVariable& other) { return &(*this = other); }
    virtual bool IsSameSettings(const SetupOutputVariable& other) const { return *this == other; }

    static void Fields(auto& f) {
        f(L"Name", &S::Name, {.matchCase = true});
        f(L"Expression", &S::Expression, {.matchCase = true});
        f(L"Domain", &S::Domain, {.matchCase = true});
    }
};
