#pragma once

#include <map>

#include "SimulationSettings/BaseSimulationSettings.h"

// The settings of the transient analysis of a circuit.
struct TransientSimulationSettings : SettingsOf<TransientSimulationSettings> {
    std::map<AString, AString> TimeSteps;  // by name
    AString Accuracy;
    bool EnableTransientNoise = false;
    AString NoiseFmax;
    AString NoiseFmin;
    double NoiseTmin = 0;
    double NoiseScale = 1;
    int NoiseSeed = 0;
    bool EnableMultipleRuns = false;
    int MultipleRuns = 1;
    AString AdditionalOptions;
    AString BaseOptionName;
    AString FilterText;

    static void Fields(auto& f) {
        BaseSimulationSettings::Fields(f);
        f(L"TimeSteps", &S::TimeSteps, {.outside = true});
        f(L"Accuracy", &S::Accuracy);
        f(L"EnableTransientNoise", &S::EnableTransientNoise);
        f(L"NoiseFmax", &S::NoiseFmax);
        f(L"NoiseFmin", &S::NoiseFmin);
        f(L"NoiseTmin", &S::NoiseTmin, {.tag = L"m_NoiseTmin"});
        // In stored files, the key of the scale is "Perturbation", and the seed has the key "NoiseScale".
        f(L"Perturbation", &S::NoiseScale, {.tag = L"m_NoiseScale"});
        f(L"NoiseScale", &S::NoiseSeed, {.tag = L"NoiseSeed"});
        f(L"EnableMultipleRuns", &S::EnableMultipleRuns);
        f(L"MultipleRuns", &S::MultipleRuns);
        f(L"AdditionalOptions", &S::AdditionalOptions);
        f(L"BaseOptionName", &S::BaseOptionName);
        f(L"FilterText", &S::FilterText);
    }
};
