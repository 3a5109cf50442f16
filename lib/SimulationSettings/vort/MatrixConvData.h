#pragma once

#include <map>

#include "SimulationSettings/vort/MatrixConvEntry.h"

// The convergence matrix: limits for pairs of ports, whose names are compared without regard to case. Each pair has an
// entry of its own, unless a flag lets one entry stand for many. Adding or finding an entry takes logarithmic time, so
// that matrices of hundreds of ports stay fast.
class MatrixConvData : public io::CStreamio_block_object {
public:
    using Position = std::vector<MatrixConvEntry>::const_iterator;
    using Ports = std::vector<AString>;

    bool AllEntries = false;         // the first entry holds for all pairs
    bool AllDiagEntries = false;     // the first diagonal entry, or else the first one, holds for each port with itself
    bool AllOffDiagEntries = false;  // the first entry of two different ports holds for all such pairs
    double MagMinThreshold = 0.01;

    const std::vector<MatrixConvEntry>& GetEntries() const { return Entries; }
    void GetEntries(MatrixConvEntryList& list) const { list.Entries = Entries; }
    void SetEntries(const MatrixConvEntryList& list);  // the flags stay
    int GetEntryCount() const;
    Position FindEntry(const AString& port1, const AString& port2) const;  // the first, or the end of the entries

    // The limits that hold for two ports, or 0 and 0 if there are none. If a flag is set, all that counts is whether
    // the indexes are equal. If none is set, only the names count.
    void GetLimits(int index1, int index2, double& magnitude, double& phase, const AString& port1,
                   const AString& port2) const;
    bool IsValid() const;  // it has an entry or a flag, and all limits are positive

    void AddEntry(MatrixConvEntry entry, bool resetFlags);  // replaces an earlier entry for the pair
    // These two clear the flags.
    void RemoveEntry(const AString& port1, const AString& port2);
    void ClearEntries();

    // These two return whether anything changed. While a flag is set, they change nothing.
    bool RemovePortEntries(const AString& port);
    bool RenamePort(const AString& oldName, const AString& newName);
    // Removes all entries that name any other port; here case counts. If there were such entries, the flags are
    // cleared.
    void RetainPorts(const Ports& ports);

    // These three remove all earlier entries, append one for each pair of their kind, row by row, and set only the flag
    // of that kind. Without `replace`, the entries of other pairs stay, and AllDiagEntries and AllOffDiagEntries can
    // both be set. If there are no ports, no flag changes.
    void SetAllEntries(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports);
    void SetAllDiagEntries(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports, bool replace);
    void SetAllOffDiagEntries(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports, bool replace);

    // Compares the flags and the entries that are stored, but not the threshold.
    bool operator==(const MatrixConvData& other) const;

    AString GetItemName() const override { return L"InterpolationConvergenceMatrix"; }
    // Works in the given block itself, and always returns kReadOk. If a flag is set, only the entries that hold are
    // stored. With AllEntries that is a single one: a host that wants one for each pair calls SetAllEntries again after
    // reading.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    virtual AString GetXMLString() const;

    static void Fields(auto& f) {
        using S = MatrixConvData;
        f(L"AllEntries", &S::AllEntries, {.tag = L"AllConstant"});
        f(L"AllDiagEntries", &S::AllDiagEntries, {.tag = L"AllDiagConstant"});
        f(L"AllOffDiagEntries", &S::AllOffDiagEntries, {.tag = L"AllOffDiagConstant"});
        f(L"MagMinThreshold", &S::MagMinThreshold, {.compared = false});
        f(L"", &S::Entries, {.tag = MatrixConvEntryList::k_ItemName, .compared = false});
    }

private:
    bool HasFlag() const { return AllEntries || AllDiagEntries || AllOffDiagEntries; }
    void ClearFlags() { AllEntries = AllDiagEntries = AllOffDiagEntries = false; }
    Position GetAt(std::ptrdiff_t index) const { return Entries.begin() + std::min(index, std::ssize(Entries)); }
    Position GetDiagonal() const { return GetAt(GetIndex().firstDiagonal.value_or(0)); }
    Position GetOffDiagonal() const { return GetAt(GetIndex().firstOffDiagonal.value_or(std::ssize(Entries))); }

    void Assign(std::vector<MatrixConvEntry> entries);
    void Append(MatrixConvEntry entry);
    void AppendPairs(const FloatValue& magnitude, const FloatValue& phase, const Ports& ports,
                     bool (*takes)(size_t row, size_t column));
    bool RemoveIf(const std::function<bool(const MatrixConvEntry&)>& isUnwanted);
    void ReadEntries(io::CBlock& block);
    std::vector<Position> GetStoredEntries() const;

    std::vector<MatrixConvEntry> Entries;
    // The positions of the first entry for each pair, of the first diagonal entry and of the first other one. The pairs
    // are kept in rows, because they are mostly read and looked up row by row: a row fits into the processor's cache,
    // and a large matrix does not.
    struct Index {
        void Add(const MatrixConvEntry& entry, std::ptrdiff_t position);
        using Row = std::map<AString, std::ptrdiff_t, NoCaseLess>;
        std::map<AString, Row, NoCaseLess> firstOfPair;
        std::optional<std::ptrdiff_t> firstDiagonal, firstOffDiagonal;
    };
    const Index& GetIndex() const;
    mutable std::optional<Index> m_Index;  // made when it is needed, so that many ports can be renamed one by one
};
