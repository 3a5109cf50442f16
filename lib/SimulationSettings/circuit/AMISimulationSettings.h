/*
 * Keeps the choices for an AMI channel analysis as plain values and lists them in Fields, from
 * which SettingsOf stores, compares and shows them.
 */
#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"

// The settings of the AMI channel analysis.
struct AMISimulationSettings : SettingsOf<AMISimulationSettings> {
    bool UseTimeStep = false;
    AString TimeStep = L"5e-10";
    bool RevToLegacy = false;
    int SamplesPerBit = 32;
    double DataBlockSize = 10000;
    AString AdditionalOptions;
    AString BaseOptionName;

    static void Fields(auto& f) {
        f(L"", &S::UseTimeStep, {.tag = L"UseTimeStep"});  // only for the tagged text
        BaseSimulationSettings::Fields(f);
        // Stores the field that the first entry shows, so it precedes `Enabled` in the text but
        // follows it in the block.
        f(L"UseTimeStep", &S::UseTimeStep, {.tag = L""});
        f(L"TimeStep", &S::TimeStep);
        f(L"RevToLegacy", &S::RevToLegacy);
        f(L"SamplesPerBit", &S::SamplesPerBit);
        f(L"DataBlockSize", &S::DataBlockSize);
        f(L"AdditionalOptions", &S::AdditionalOptions);
        f(L"BaseOptionName", &S::BaseOptionName);
    }
};
