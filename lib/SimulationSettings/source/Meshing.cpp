/*
 * Reads, writes and compares mesh settings, with most of the work on the frequency lists of
 * adaptive meshing. AdaptiveSettings keeps one list for each way of adapting, and GetFrequencyList
 * picks among them by type. A read first looks for the single list of older files and reads the
 * three lists only if that is missing. Both paths end in CompleteLists, unless the older list is
 * empty, so that incomplete lists get default frequencies. Comparison fills copies and leaves the
 * objects alone.
 */
#include "SimulationSettings/meshing/AdaptiveSettings.h"
#include "SimulationSettings/meshing/SimulationSettings.h"
#include "Walks.h"
#include "plinth/Quantities.h"

template class SettingsGroup<InitialMeshSettings>;
template class SettingsGroup<DefeatureSettings>;
template class SettingsGroup<ViaSettings>;
template class SettingsGroup<CurveApproxSettings>;
template class SettingsGroup<AdvancedMeshSettings>;
template class SettingsGroup<ModellingSettings>;
template class SettingsGroup<SetupOutputVariable>;
template class SettingsGroup<AdaptiveFrequencyData>;
template class SettingsGroup<AdaptiveSettings>;
template class SettingsOf<SimulationSettings>;

bool AdvancedMeshSettings::operator==(const AdvancedMeshSettings& other) const {
    return SettingsGroup::operator==(other) && IsSameQuantity(ToQuantity(LayerSnapTol), ToQuantity(other.LayerSnapTol));
}

io::ReadError SimulationSettings::DoDataExchange(io::CBlock& block, bool read) {
    ExchangeFields(*this, block, read, m_ReadError);
    return m_ReadError;
}

AString SimulationSettings::GetXMLString() const { return GetFieldsText(*this); }

// Appends without clearing, so call it on an empty list, as FillEmptyLists does.
void AdaptiveFrequencyDataList::AddDefaultBroadbandFrequencies() {
    for (const wchar_t* frequency : {L"5GHz", L"10GHz"}) Entries.emplace_back(frequency);
}

void AdaptiveFrequencyDataList::AddDefaultMultiFrequencies() {
    for (const wchar_t* frequency : {L"2.5GHz", L"5GHz", L"10GHz"}) Entries.emplace_back(frequency);
}

// The MaxPasses of the first entry wins: 10, 15 and 20 become 10, 10 and 10. On an empty list the
// loop body doesn't run, so front() isn't reached.
void AdaptiveFrequencyDataList::SyncMaxPasses() {
    for (AdaptiveFrequencyData& entry : Entries) entry.MaxPasses = Entries.front().MaxPasses;
}

io::ReadError AdaptiveFrequencyDataList::DoDataExchangeAs(io::CBlock& block, bool read, const AString& name) {
    m_ReadError = {};
    return m_ReadError += io::ExchangeObjectVector(block, read, name, Entries);
}

AString AdaptiveFrequencyDataList::GetXMLString(const AString& name) const {
    AString text;
    for (const AdaptiveFrequencyData& entry : Entries) text += entry.GetXMLString();
    return Tagged(name, text);
}

// The leading :: is needed because the member AdaptType hides the enum of that name.
const AdaptiveFrequencyDataList& AdaptiveSettings::GetFrequencyList(::AdaptType type) const {
    switch (type) {
        case AdaptType::kBroadband: return BroadbandFrequencyDataList;
        case AdaptType::kMultiFrequencies: return MultiFrequencyDataList;
        default: return SingleFrequencyDataList;
    }
}

AdaptiveFrequencyDataList& AdaptiveSettings::GetFrequencyList(::AdaptType type) {
    // as_const picks the const overload; without it this would call itself for ever.
    return const_cast<AdaptiveFrequencyDataList&>(std::as_const(*this).GetFrequencyList(type));
}

bool AdaptiveSettings::operator==(const AdaptiveSettings& other) const {
    // An empty list thus equals one that holds just the defaults, such as 5GHz in the single list.
    AdaptiveSettings own = *this, others = other;
    own.FillEmptyLists();
    others.FillEmptyLists();
    return own.SettingsGroup::operator==(others);
}

io::ReadError AdaptiveSettings::DoDataExchange(io::CBlock& block, bool read) {
    io::CBlock* own = ExchangeGroup(block, read);
    if (!own) return m_ReadError;
    AdaptiveFrequencyDataList older;
    if (read && older.DoDataExchangeAs(*own, read, L"AdaptiveFrequencyDataList") != io::kReadMissing) {
        TakeOlderList(older);
        return m_ReadError;
    }
    SingleFrequencyDataList.DoDataExchangeAs(*own, read, AdaptiveFrequencyDataList::k_Single);
    BroadbandFrequencyDataList.DoDataExchangeAs(*own, read, AdaptiveFrequencyDataList::k_Broadband);
    MultiFrequencyDataList.DoDataExchangeAs(*own, read, AdaptiveFrequencyDataList::k_Multi);
    if (read) CompleteLists();
    return m_ReadError;
}

// Older files have one list and no type.
void AdaptiveSettings::TakeOlderList(const AdaptiveFrequencyDataList& older) {
    if (older.Entries.empty()) return;
    // One entry with expressions still counts as multi-frequency. For 2GHz and 6GHz the type
    // becomes kMultiFrequencies, the single list gets 2GHz and the multi list gets both.
    const bool isSingle = older.Entries.size() == 1 && older.Entries.front().Expressions.empty();
    AdaptType = isSingle ? AdaptType::kSingle : AdaptType::kMultiFrequencies;
    SingleFrequencyDataList.Entries = {older.Entries.front()};
    BroadbandFrequencyDataList = {};
    MultiFrequencyDataList = isSingle ? AdaptiveFrequencyDataList() : older;
    CompleteLists();
}

void AdaptiveSettings::CompleteLists() {
    // Broadband needs two frequencies. A lone entry is dropped here, before FillEmptyLists, which
    // then puts in 5GHz and 10GHz.
    if (BroadbandFrequencyDataList.Entries.size() < 2) BroadbandFrequencyDataList.Entries.clear();
    FillEmptyLists();
    MultiFrequencyDataList.SyncMaxPasses();
}

void AdaptiveSettings::FillEmptyLists() {
    if (SingleFrequencyDataList.Entries.empty()) SingleFrequencyDataList.Entries.emplace_back(L"5GHz");
    if (BroadbandFrequencyDataList.Entries.empty()) BroadbandFrequencyDataList.AddDefaultBroadbandFrequencies();
    if (MultiFrequencyDataList.Entries.empty()) MultiFrequencyDataList.AddDefaultMultiFrequencies();
}
