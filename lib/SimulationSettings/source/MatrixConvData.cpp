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

void MatrixConvData::Index::Add(const MatrixConvEntry& entry, std::ptrdiff_t position) {
    firstOfPair[entry.Port1].try_emplace(entry.Port2, position);
    auto& firstOfKind = IsSamePort(entry.Port1, entry.Port2) ? firstDiagonal : firstOffDiagonal;
    if (!firstOfKind) firstOfKind = position;
}

const MatrixConvData::Index& MatrixConvData::GetIndex() const {
    if (!m_Index) {
        Index index;
        for (std::ptrdiff_t i = 0; i < std::ssize(Entries); ++i) index.Add(Entries[size_t(i)], i);
        m_Index = std::move(index);
    }
    return *m_Index;
}

void MatrixConvData::Append(MatrixConvEntry entry) {
    Entries.push_back(std::move(entry));
    if (m_Index) m_Index->Add(Entries.back(), std::ssize(Entries) - 1);
}

void MatrixConvData::Assign(std::vector<MatrixConvEntry> entries) {
    Entries = std::move(entries);
    m_Index.reset();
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
    const auto& rows = GetIndex().firstOfPair;
    const auto row = rows.find(port1);
    if (row == rows.end()) return Entries.end();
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
    const bool isFirst = Entries.empty();
    MatrixConvEntry entry({}, {}, magnitude, phase);
    for (size_t row = 0; row < ports.size(); ++row)
        for (size_t column = 0; column < ports.size(); ++column) {
            if (!takes(row, column)) continue;
            entry.Port1 = ports[row];
            entry.Port2 = ports[column];
            if (isFirst)
                Append(entry);
            else
                AddEntry(entry, /*resetFlags=*/false);
        }
    if (isFirst) return;
    // The flag lets the first entry of the kind hold for all. That must be a new one, and not one for another port.
    const Position added = FindEntry(entry.Port1, entry.Port2);
    if (added == Entries.end()) return;
    const Position holding = IsSamePort(entry.Port1, entry.Port2) ? GetDiagonal() : GetOffDiagonal();
    if (holding->MagLimit == entry.MagLimit && holding->PhaseLimit == entry.PhaseLimit) return;
    std::swap(Entries[size_t(holding - Entries.begin())], Entries[size_t(added - Entries.begin())]);
    m_Index.reset();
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

bool MatrixConvData::operator==(const MatrixConvData& other) const {
    return HasSameFields(*this, other) && std::ranges::equal(GetStoredEntries(), other.GetStoredEntries(),
                                                             [](Position a, Position b) { return *a == *b; });
}

io::ReadError MatrixConvData::DoDataExchange(io::CBlock& block, bool read) {
    io::CReadError ignored;
    ExchangeFields(*this, block, read, ignored);
    if (read)
        ReadEntries(block);
    else
        for (const Position entry : GetStoredEntries()) entry->Write(block.AddBlock(MatrixConvEntry::k_ItemName));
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

std::vector<MatrixConvData::Position> MatrixConvData::GetStoredEntries() const {
    std::vector<Position> stored;
    if (!HasFlag()) {
        stored.reserve(Entries.size());
        for (Position entry = Entries.begin(); entry != Entries.end(); ++entry) stored.push_back(entry);
    } else if (AllEntries) {
        stored = {Entries.begin()};
    } else {
        if (AllDiagEntries) stored.push_back(GetDiagonal());
        if (AllOffDiagEntries) stored.push_back(GetOffDiagonal());
    }
    std::erase(stored, Entries.end());
    return stored;
}

AString MatrixConvData::GetXMLString() const { return Tagged(L"MatrixConvData", GetFieldsText(*this)); }
