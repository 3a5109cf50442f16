/*
 * Holds the values for a verified eye-diagram run, which SettingsOf exchanges, compares and shows
 * through the list in Fields.
 */
#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"

// The settings of the verified eye-diagram analysis.
struct SentrySimulationSettings : SettingsOf<SentrySimulationSettings> {
    AString Delay = L"1e-9";
    bool RunMissingStepResponses = true;
    AString AdditionalOptions;
    AString BaseOptionName;

    virtual bool GetEyeAnalysisFlag() const { return false; }

    static void Fields(auto& f) {
        // This function hides the one of the base class, so without this call `Enabled` would be
        // missing from the list.
        BaseSimulationSettings::Fields(f);
        f(L"Delay", &S::Delay);
        f(L"RunMissingStepResponses", &S::RunMissingStepResponses);
        f(L"AdditionalOptions", &S::AdditionalOptions);
        f(L"BaseOptionName", &S::BaseOptionName);
    }
};
