#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"

// The settings of the linear network analysis of a circuit.
struct LNASimulationSettings : SettingsOf<LNASimulationSettings> {
    bool GroupDelay = false;
    double Perturbation = 0.1;
    bool Noise = false;
    bool Skip_DC = false;
    AString AdditionalOptions;
    AString BaseOptionName;
    AString FilterText;
    AString ConvertedOptionsText;  // the packed BaseOptions that an older file held; neither stored nor compared

    // Reading also looks for the two blocks that older files have. If they are missing, the result is kReadMissing.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    // Turns "LNAGeneralSettings" and "LNADCSettings" into options. A missing key sets no option.
    io::ReadError ConvertLegacyLNABlocks(io::CBlock& settings);

    static void Fields(auto& f) {
        BaseSimulationSettings::Fields(f);
        f(L"GroupDelay", &S::GroupDelay);
        f(L"Perturbation", &S::Perturbation);
        f(L"Noise", &S::Noise);
        f(L"Skip_DC", &S::Skip_DC);
        f(L"AdditionalOptions", &S::AdditionalOptions);
        f(L"BaseOptionName", &S::BaseOptionName);
        f(L"FilterText", &S::FilterText);
    }
};
