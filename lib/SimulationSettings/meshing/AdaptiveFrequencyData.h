#pragma once

#include <map>

#include "SimulationSettings/SettingsGroup.h"

// A frequency at which the mesh is refined, and the conditions under which the refinement ends.
struct AdaptiveFrequencyData : SettingsGroup<AdaptiveFrequencyData> {
    static constexpr auto k_ItemName = L"AdaptiveFrequencyData";
    static constexpr Form k_Form = k_Element;

    AString AdaptiveFrequency = L"5e9";
    AString MaxDelta = L"0.02";  // the largest change from pass to pass that counts as converged
    unsigned MaxPasses = 10;
    std::map<AString, AString> Expressions;  // by name

    AdaptiveFrequencyData() = default;
    explicit AdaptiveFrequencyData(AString frequency) : AdaptiveFrequency(std::move(frequency)) {}
    AdaptiveFrequencyData(AString frequency, AString maxDelta, unsigned maxPasses,
                          std::map<AString, AString> expressions = {})
        : AdaptiveFrequency(std::move(frequency)),
          MaxDelta(std::move(maxDelta)),
          MaxPasses(maxPasses),
          Expressions(std::move(expressions)) {}

    static void Fields(auto& f) {
        f(L"AdaptiveFrequency", &S::AdaptiveFrequency);
        f(L"MaxDelta", &S::MaxDelta);
        f(L"MaxPasses", &S::MaxPasses);
        f(L"Expressions", &S::Expressions);
    }
};

// A list of such frequencies. It has no name of its own; the settings that hold it give it one.
struct AdaptiveFrequencyDataList : io::CStreamio_block_object {
    static constexpr auto k_Single = L"SingleFrequencyDataList", k_Broadband = L"BroadbandFrequencyDataList",
                          k_Multi = L"MultiFrequencyDataList";

    std::vector<AdaptiveFrequencyData> Entries;

    AdaptiveFrequencyDataList() = default;
    explicit AdaptiveFrequencyDataList(std::vector<AdaptiveFrequencyData> entries) : Entries(std::move(entries)) {}

    auto begin() const { return Entries.begin(); }
    auto end() const { return Entries.end(); }
    bool operator==(const AdaptiveFrequencyDataList& other) const { return Entries == other.Entries; }

    void Add(const AdaptiveFrequencyData& entry) { Entries.push_back(entry); }
    void AddDefaultBroadbandFrequencies();  // 5 and 10 GHz
    void AddDefaultMultiFrequencies();      // 2.5, 5 and 10 GHz
    void SyncMaxPasses();                   // gives all entries the MaxPasses of the first

    AString GetItemName() const override { return {}; }
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override {
        return DoDataExchangeAs(block, read, k_Single);
    }
    virtual io::ReadError DoDataExchangeAs(io::CBlock& block, bool read, const AString& name);
    AString GetXMLString(const AString& name) const;
};
