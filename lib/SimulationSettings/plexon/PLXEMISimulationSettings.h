#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"

// The settings of the EMI analysis of the signal-integrity solver: three texts that only the solver understands.
struct PLXEMISimulationSettings : SettingsOf<PLXEMISimulationSettings> {
    static constexpr bool k_ThrowsAtOtherClasses = true;

    AString RulesXml;
    AString TagsXml;
    AString Settings;

    static void Fields(auto& f) {
        BaseSimulationSettings::Fields(f);
        f(L"RulesXml", &S::RulesXml);
        f(L"TagsXml", &S::TagsXml);
        f(L"Settings", &S::Settings);
    }
};
