#include "SimulationSettings/vort/MatrixConvData.h"

#include <set>

#include "Walks.h"
#include "plinth/Quantities.h"
#include "plinth/Report.h"

template class SettingsGroup<MatrixConvEntry>;
template class SettingsGroup<MatrixConvEntryList>;

namespace {
bool IsSamePort(const AString& a, const AString& b) { return a.CompareNoCase(b) == 0; }
}  // namespace

MatrixConvEntry::MatrixConvEntry(AString port1, AString port2, const FloatValue& magLimit, const FloatValue& phaseLimit)
    : Port1(std::move(port1)),
      Port2(std::move(port2)),
      MagLimit(magLimit.GetSIText()),
      PhaseLimit(phaseLimit.GetSIText()) {}

bool MatrixConvEntry::MatchesPorts(const AString& port1, const AString& port2) const {
    return IsSamePort(Port1, port1) && IsSamePort(Port2, port2);
}

double MatrixConvEntry::GetMagLimitValue() const { return ToQuantity(MagLimit).GetValue(); }
double MatrixConvEntry::GetPhaseLimitValue() const { return ToQuantity(PhaseLimit).GetValue(); }

void MatrixConvData::Append(MatrixConvEntry entry) {
    const std::ptrdiff_t position = std::ssize(Entries);
    const MatrixConvEntry& added = Entries.emplace_back(std::move(entry));
    m_FirstOfPair[added.Port1].try_emplace(added.Port2, position);
    auto& firstOfKind = IsSamePort(added.Port1, added.Port2) ? m_FirstDiagonal : m_FirstOffDiagonal;
    if (!firstOfKind) firstOfKind = position;
}

void MatrixConvData::Assign(std::vector<MatrixConvEntry> entries) {
    Entries.clear();
    m_FirstOfPair.clear();
    m_FirstDiagonal = m_FirstOffDiagonal = std::nullopt;
    for (MatrixConvEntry& entry : entries) Append(std::move(entry));
}

bool MatrixConvData::RemoveIf(const std::function<bool(const MatrixConvEntry&)>& isUnwanted) {
    if (std::erase_if(Entries, isUnwanted) == 0) return false;
    Assign(std::move(Entries));
    return true;
}

void MatrixConvData::SetEntries(const MatrixConvEntryList& list) { Assign(list.Entries); }

int MatrixConvData::GetEntryCount() const {
    static constexpr AssertSource Assert{"utilfuncs"};
    Assert(std::in_range<int>(Entries.size()), "sizet <= size_t( (std::numeric_limits<int>::max)())", 227);
    return int(Entries.size());
}

MatrixConvData::Position MatrixConvData::FindEntry(const AString& port1, const AString& port2) const {
    const auto row = m_FirstOfPair.find(port1);
    if (row == m_FirstOfPair.end()) return Entries.end();
    const auto found = row->second.find(port2);
    return found == row->second.end() ? Entries.end() : GetAt(found->second);
}

void MatrixConvData::GetLimits(int index1, int index2, double& magnitude, double& phase, const AString& port1,
                               const AString& port2) const {
    Position entry = Entries.end();
    if (!HasFlag())
        entry = FindEntry(port1, port2);
    else if (AllEntries)
        entry = Entries.begin();
    else if (index1 == index2 && AllDiagEntries)
        entry = GetDiagonal();
    else if (index1 != index2 && AllOffDiagEntries)
        entry = GetOffDiagonal();
    magnitude = entry == Entries.end() ? 0 : entry->GetMagLimitValue();
    phase = entry == Entries.end() ? 0 : entry->GetPhaseLimitValue();
}

bool MatrixConvData::IsValid() const {
    const auto hasLimits = [](const MatrixConvEntry& entry) {
        return entry.GetMagLimitValue() > 0 && entry.GetPhaseLimitValue() > 0;
    };
    return (HasFlag() || !Entries.empty()) && std::ranges::all_of(Entries, hasLimits);
}

void MatrixConvData::AddEntry(MatrixConvEntry entry, bool resetFlags) {
    if (const Position found = FindEntry(entry.Port1, entry.Port2); found != Entries.end())
        Entries[size_t(found - Entries.begin())] = std::move(entry);
    else
        Append(std::move(entry));
    if (resetFlags) ClearFlags();
}

void MatrixConvData::RemoveEntry(const AString& port1, const AString& port2) {
    if (const Position found = FindEntry(port1, port2); found != Entries.end()) {
        Entries.erase(found);
        Assign(std::move(Entries));
    }
    ClearFlags();
}

void MatrixConvData::ClearEntries() {
    Assign({});
    ClearFlags();
}

bool MatrixConvData::RemovePortEntries(const AString& port) {
    // The name is copied here and in RenamePort, since the caller may pass a reference into an entry.
    return !HasFlag() && RemoveIf([port](const MatrixConvEntry& entry) {
        return IsSamePort(entry.Port1, port) || IsSamePort(entry.Port2, port);
    });
}

bool MatrixConvData::RenamePort(const AString& oldName, const AString& newName) {
    if (HasFlag()) return false;
    bool isRenamed = false;
    const auto rename = [&isRenamed, oldName, newName](AString& port) {
        if (!IsSamePort(port, oldName)) return;
        port = newName;
        isRenamed = true;
    };
    for (MatrixConvEntry& entry : Entries) {
        rename(entry.Port1);
        rename(entry.Port2);
    }
    if (isRenamed) Assign(std::move(Entries));
    return isRenamed;
}

void MatrixConvData::RetainPorts(const Ports& ports) {
    const std::set<AString> kept(ports.begin(), ports.end());
    if (RemoveIf(
            [&](const MatrixConvEntry& entry) { return !kept.contains(entry.Port1) || !kept.contains(entry.Port2); }))
        ClearFlags();
}

void MatrixConvData::AppendPairs(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports,
                                 bool (*takes)(size_t row, size_t column)) {
    MatrixConvEntry entry({}, {}, magnitude, phase);
    for (size_t row = 0; row < ports.size(); ++row)
        for (size_t column = 0; column < ports.size(); ++column) {
            if (!takes(row, column)) continue;
            entry.Port1 = ports[row];
            entry.Port2 = ports[column];
            Append(entry);
        }
}

void MatrixConvData::SetAllEntries(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports) {
    Assign({});
    if (ports.empty()) return;
    AppendPairs(magnitude, phase, ports, [](size_t, size_t) { return true; });
    ClearFlags();
    AllEntries = true;
}

void MatrixConvData::SetAllDiagEntries(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports,
                                       bool replace) {
    if (replace) Assign({});
    if (ports.empty()) return;
    AppendPairs(magnitude, phase, ports, [](size_t row, size_t column) { return row == column; });
    AllEntries = false;
    AllDiagEntries = true;
    if (replace) AllOffDiagEntries = false;
}

void MatrixConvData::SetAllOffDiagEntries(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports,
                                          bool replace) {
    if (replace) Assign({});
    if (ports.empty()) return;
    AppendPairs(magnitude, phase, ports, [](size_t row, size_t column) { return row != column; });
    AllEntries = false;
    AllOffDiagEntries = true;
    if (replace) AllDiagEntries = false;
}

bool MatrixConvData::operator==(const MatrixConvData& other) const { return HasSameFields(*this, other); }

io::ReadError MatrixConvData::DoDataExchange(io::CBlock& block, bool read) {
    io::CReadError ignored;
    ExchangeFields(*this, block, read, ignored);
    if (read)
        ReadEntries(block);
    else
        WriteEntries(block);
    return io::kReadOk;
}

void MatrixConvData::ReadEntries(io::CBlock& block) {
    Assign({});
    if (!HasFlag()) Entries.reserve(block.Items().size());
    const size_t underFlags = AllDiagEntries && AllOffDiagEntries ? 2 : 1;
    for (io::CBlock_item& item : block.Items()) {
        if (!item.AsBlock() || item.GetItemName().CompareNoCase(MatrixConvEntry::k_ItemName) != 0) continue;
        MatrixConvEntry entry;
        entry.Read(*item.AsBlock());
        AddEntry(std::move(entry), /*resetFlags=*/false);
        if (HasFlag() && Entries.size() == underFlags) break;
    }
}

void MatrixConvData::WriteEntries(io::CBlock& block) const {
    const auto write = [&](Position entry) {
        if (entry != Entries.end()) entry->Write(block.AddBlock(MatrixConvEntry::k_ItemName));
    };
    if (!HasFlag()) {
        for (Position entry = Entries.begin(); entry != Entries.end(); ++entry) write(entry);
    } else if (AllEntries) {
        write(Entries.begin());
    } else {
        if (AllDiagEntries) write(GetDiagonal());
        if (AllOffDiagEntries) write(GetOffDiagonal());
    }
}

AString MatrixConvData::GetXMLString() const { return Tagged(L"MatrixConvData", GetFieldsText(*this)); }
