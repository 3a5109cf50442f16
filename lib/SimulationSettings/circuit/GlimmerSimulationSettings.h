/*
 * Holds plain values for a quick eye-diagram run; the list in Fields drives how SettingsOf stores,
 * compares and shows them.
 */
#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"

// The settings of the quick eye-diagram analysis.
struct GlimmerSimulationSettings : SettingsOf<GlimmerSimulationSettings> {
    // Compared as a text without regard to case: "1E-9" equals this default, but "1ns" counts as a
    // change.
    AString Delay = L"1e-9";
    bool RunMissingStepResponses = true;
    AString RepeatBitPattern = L"0";
    AString EyeProbeName;
    bool UsePDResults = false;
    AString AdditionalOptions;
    AString BaseOptionName;

    virtual bool GetEyeAnalysisFlag() const { return true; }

    static void Fields(auto& f) {
        BaseSimulationSettings::Fields(f);
        f(L"Delay", &S::Delay);
        f(L"RunMissingStepResponses", &S::RunMissingStepResponses);
        f(L"RepeatBitPattern", &S::RepeatBitPattern);
        f(L"EyeProbeName", &S::EyeProbeName);
        f(L"UsePDResults", &S::UsePDResults);
        f(L"AdditionalOptions", &S::AdditionalOptions);
        f(L"BaseOptionName", &S::BaseOptionName);
    }
};
