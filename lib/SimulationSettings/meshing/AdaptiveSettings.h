#pragma once

#include "SimulationSettings/meshing/AdaptiveFrequencyData.h"

enum class AdaptType { kSingle, kMultiFrequencies, kBroadband };

// How a solver refines its mesh from pass to pass. AdaptType selects one of the three lists of frequencies.
struct AdaptiveSettings : SettingsGroup<AdaptiveSettings> {
    static constexpr auto k_ItemName = L"AdaptiveSettings";
    static constexpr auto k_OlderOwner = L"FMDSimulationSettings";
    static constexpr const wchar_t* k_Types[] = {L"kSingle", L"kMultiFrequencies", L"kBroadband"};

    bool DoAdaptive = true;
    bool SaveFields = false;
    bool SaveRadFieldsOnly = false;
    unsigned MaxRefinePerPass = 30;
    unsigned MinPasses = 1;
    unsigned MinConvergedPasses = 1;
    ::AdaptType AdaptType = AdaptType::kSingle;
    bool Basic = true;
    // New settings have empty lists, and reading fills these with default frequencies. So replace the entries of a
    // setup that was read: Add would leave a default, such as 5 GHz, in force.
    AdaptiveFrequencyDataList SingleFrequencyDataList;
    AdaptiveFrequencyDataList BroadbandFrequencyDataList;
    AdaptiveFrequencyDataList MultiFrequencyDataList;

    const AdaptiveFrequencyDataList& GetFrequencyList(::AdaptType type) const;
    AdaptiveFrequencyDataList& GetFrequencyList(::AdaptType type);
    const AdaptiveFrequencyDataList& GetFrequencyList() const { return GetFrequencyList(AdaptType); }
    AdaptiveFrequencyDataList& GetFrequencyList() { return GetFrequencyList(AdaptType); }

    // Lists are compared entry by entry. Only an empty list equals the one that reading puts in its place. Reading also
    // replaces a broadband list of one frequency, and gives all entries of the multi list the MaxPasses of the first.
    // Settings that this changes differ from what is read.
    bool operator==(const AdaptiveSettings& other) const;
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    static void Fields(auto& f) {
        f(L"DoAdaptive", &S::DoAdaptive);
        f(L"SaveFields", &S::SaveFields);
        f(L"SaveRadFieldsOnly", &S::SaveRadFieldsOnly);
        f(L"MaxRefinePerPass", &S::MaxRefinePerPass);
        f(L"MinPasses", &S::MinPasses);
        f(L"MinConvergedPasses", &S::MinConvergedPasses);
        f(L"AdaptType", &S::AdaptType, {.names = k_Types});
        f(L"Basic", &S::Basic);
        // Which lists a block holds depends on its age, so DoDataExchange stores them itself.
        f(L"", &S::SingleFrequencyDataList, {.tag = AdaptiveFrequencyDataList::k_Single});
        f(L"", &S::BroadbandFrequencyDataList, {.tag = AdaptiveFrequencyDataList::k_Broadband});
        f(L"", &S::MultiFrequencyDataList, {.tag = AdaptiveFrequencyDataList::k_Multi});
    }

private:
    void TakeOlderList(const AdaptiveFrequencyDataList& older);
    void CompleteLists();   // as reading does
    void FillEmptyLists();  // with the default frequencies
};
