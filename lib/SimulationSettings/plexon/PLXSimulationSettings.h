#pragma once

#include "SimulationSettings/BaseSimulationSettings.h"
#include "SimulationSettings/plexon/PLXAdvancedSettings.h"
#include "SimulationSettings/plexon/PLXDCAdvancedSettings.h"
#include "SimulationSettings/plexon/PLXDCSettings.h"

// The settings of the signal-integrity solver.
struct PLXSimulationSettings : SettingsOf<PLXSimulationSettings> {
    static constexpr bool k_ThrowsAtOtherClasses = true;

    bool UseSISettings = true;
    bool UseCustomSettings = false;
    int SISliderPos = 1;
    int PISliderPos = 1;
    PLXAdvancedSettings Advanced;
    PLXDCSettings DC;
    PLXDCAdvancedSettings DCAdvanced;

    // These two exchange and show the fields without the block and the tag around them. The exchange adds its
    // result to the earlier one.
    io::ReadError ExchangeContents(io::CBlock& block, bool read);
    void AppendXMLContents(AString& text) const;

    static void Fields(auto& f) {
        BaseSimulationSettings::Fields(f);
        f(L"", &S::Advanced, {.tag = PLXAdvancedSettings::k_ItemName, .compared = false});  // only for the tagged text
        f(L"UseSISettings", &S::UseSISettings);
        f(L"UseCustomSettings", &S::UseCustomSettings);
        f(L"SISliderPos", &S::SISliderPos);
        f(L"PISliderPos", &S::PISliderPos);
        f(L"Advanced", &S::Advanced, {.tag = L"", .reported = false});
        f(L"DC", &S::DC, {.reported = false});
        f(L"DCAdvanced", &S::DCAdvanced, {.reported = false});
    }
};
