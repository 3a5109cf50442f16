/*
 * Compares, stores and prints the sweeps of a setup and edits their list by name. The walk over
 * Fields does the plain work; the code here adds what depends on a tolerance, on another field or
 * on an older key. Such fields are marked in Fields so that the walk passes them over, and the two
 * places must change together. The edits of SweepDataList all search through FindSweep.
 */
#include "SimulationSettings/sweeps/SweepData.h"

#include "Walks.h"

template class SettingsGroup<CVORTRegionComputeResource>;
template class SettingsGroup<CVORTRegionsParallelSimCfg>;
template class SettingsGroup<SweepData>;
template class SettingsGroup<SweepDataList>;

// Fields leaves the percentage out of the comparison, so it counts only here. The tolerance is
// absolute: 33.33 equals 33.335. Hence equality doesn't carry over: 10 equals 10.008 and that
// equals 10.016, but 10 doesn't equal 10.016.
bool CVORTRegionComputeResource::operator==(const CVORTRegionComputeResource& other) const {
    constexpr double k_Tolerance = 0.01;
    return SettingsGroup::operator==(other) &&
           IsNearlyEqual_G(ComputeResourcePercentage, other.ComputeResourcePercentage, 0, k_Tolerance);
}

AString CVORTRegionComputeResource::GetXMLString() const {
    // %G keeps six significant digits, so 33.33333333 becomes 33.3333.
    const AString percentage = AString::Format(L"%G", ComputeResourcePercentage);
    return Tagged(k_ItemName, GetFieldsText(*this) + Tagged(L"ComputeResourcePercentage", percentage));
}

void CVORTRegionsParallelSimCfg::GetRegionComputeResources(std::vector<std::pair<int, double>>& shares) const {
    for (const auto& resource : Resources) shares.emplace_back(resource.RegionID, resource.ComputeResourcePercentage);
}

AString FrequencyList::GetXMLString() const {
    AString text;
    // The comma after the last frequency stays: two entries give "1GHz,2GHz,".
    for (const AString& frequency : *this) text += frequency + L",";
    return Tagged(L"FrequencyList", text);
}

// The walk has already compared EnforcePassivity, so when the second part runs both flags are the
// same and testing one is enough.
bool SweepData::operator==(const SweepData& other) const {
    return SettingsGroup::operator==(other) &&
           (!EnforcePassivity || detail::IsSameField(PassivityTolerance, other.PassivityTolerance, {}));
}

io::ReadError SweepData::DoDataExchange(io::CBlock& block, bool read) {
    io::DoDataExchange(block, read, L"Name", Name);
    io::DoDataExchange(block, read, L"Enabled", Enabled);
    const bool hasType = io::DoDataExchangeEnum(block, read, L"FreqSweepType", FreqSweepType, k_Types) == io::kReadOk;
    // Older files have only this key for the type, and older readers understand only this key.
    bool isDiscrete = !read && FreqSweepType == FreqSweepType::kDiscrete;
    io::DoDataExchange(block, read, L"IsDiscrete", isDiscrete);
    // Must follow both reads. A file with IsDiscrete=true and no readable FreqSweepType gives
    // kDiscrete; the older key alone can never give kBroadbandFast.
    if (!hasType) FreqSweepType = isDiscrete ? FreqSweepType::kDiscrete : FreqSweepType::kInterpolating;
    // Errors of single fields are dropped, so callers can't learn of them from the result.
    io::CReadError ignored;
    ExchangeFields(*this, block, read, ignored);
    return io::kReadOk;
}

std::vector<SweepData>::iterator SweepDataList::FindSweep(const AString& name) {
    return std::ranges::find_if(Sweeps, [&](const SweepData& sweep) { return sweep.Name.CompareNoCase(name) == 0; });
}

std::vector<SweepData>::const_iterator SweepDataList::FindSweep(const AString& name) const {
    // Without the cast this overload would call itself forever. The other one only searches, so
    // nothing is changed through it.
    return const_cast<SweepDataList&>(*this).FindSweep(name);
}

void SweepDataList::AddSweep(const SweepData& sweep) {
    if (FindSweep(sweep.Name) == Sweeps.end()) Sweeps.push_back(sweep);
}

// Removes one sweep at most. If RenameSweep has produced a second one of that name, it stays and
// is found next time.
void SweepDataList::RemoveSweep(const AString& name) {
    if (const auto found = FindSweep(name); found != Sweeps.end()) Sweeps.erase(found);
}

void SweepDataList::SetEnabled(const AString& name, bool enabled) {
    if (const auto found = FindSweep(name); found != Sweeps.end()) found->Enabled = enabled;
}

void SweepDataList::RenameSweep(const AString& name, const AString& newName) {
    if (const auto found = FindSweep(name); found != Sweeps.end()) found->Name = newName;
}

void SweepDataList::ReplaceSweep(const AString& name, const SweepData& sweep) {
    if (const auto found = FindSweep(name); found != Sweeps.end()) *found = sweep;
}
