/*
 * Tests the table of convergence limits for pairs of ports. Make turns words such as "ab1" into a
 * matrix, GetWords turns its entries back into words in their order, and GetLimits asks for the
 * limits that apply to the ports a and b. Comparing the two views shows where the flags for all,
 * diagonal or off-diagonal entries let one entry stand for others. The tests cover storing,
 * editing and filling.
 */
#include "Settings.h"

namespace {
const MatrixConvData::Ports k_Ports{L"a", L"b"};

Value Limit(double number) { return Value(number, Units::kNone); }

// Makes entries from words such as "ab1": two ports and the limit of the magnitude.
MatrixConvData Make(const AString& words, const AString& flags = {}) {
    MatrixConvEntryList list;
    // The word "ab1" gives the ports a and b and the magnitude 1, with a phase limit of 9
    // throughout. Ports therefore have one letter here.
    for (const AString& word : words.TokenizeString(L" "))
        list.Entries.emplace_back(word.Mid(0, 1), word.Mid(1, 1), Value(word.Mid(2), Units::kNone), Limit(9));
    auto matrix = Read<MatrixConvData>(flags);
    matrix.SetEntries(list);
    return matrix;
}

AString GetWords(const MatrixConvData& matrix) {
    AString words;
    for (const MatrixConvEntry& entry : matrix.GetEntries()) words += entry.Port1 + entry.Port2 + entry.MagLimit + L" ";
    return words.Trimmed();
}

// The limits of aa, ab, ba and bb.
AString GetLimits(const MatrixConvData& matrix) {
    AString limits;
    for (int i = 0; i < 2; ++i)
        for (int j = 0; j < 2; ++j) {
            // The start values are no valid result, so a call that sets nothing fails the check of
            // the phase below.
            double magnitude = -1, phase = -1;
            matrix.GetLimits(i, j, magnitude, phase, k_Ports[size_t(i)], k_Ports[size_t(j)]);
            EXPECT_EQ(phase, magnitude == 0 ? 0 : 9);
            // The tests use limits of one digit, so each character of the result belongs to one
            // pair: "0102" means 1 for ab and 2 for bb.
            limits += AString::Format(L"%g", magnitude);
        }
    return limits;
}
}  // namespace

TEST(MatrixConvData, StoresTheEntriesThatHold) {
    const wchar_t *all = L"AllEntries=true", *diagonal = L"AllDiagEntries=true", *off = L"AllOffDiagEntries=true",
                  *both = L"AllDiagEntries=true AllOffDiagEntries=true";
    // With a flag, the first entry of its kind gives the limits for that kind, and the others are
    // not stored. The port names aA make a diagonal pair, since case is ignored. With both flags,
    // a lone off-diagonal entry also serves the diagonal, as "ab1 ba2" gives 1111, but a lone
    // diagonal entry does not serve the other pairs, as "aa1" gives 1001.
    const struct {
        const wchar_t *flags, *entries, *limits, *stored;
    } cases[] = {{L"", L"AB1 bb2", L"0102", L"AB1 bb2"},
                 {all, L"ab1 aa2 bb3", L"1111", L"ab1"},
                 {all, L"", L"0000", L""},
                 {diagonal, L"aa1 bb2", L"1001", L"aa1"},
                 {off, L"aA1 ab2", L"0220", L"ab2"},
                 {both, L"aa1 bb2 ab3 ba4", L"1331", L"aa1 ab3"},
                 {both, L"ab1 ba2 aa3 bb4", L"3113", L"aa3 ab1"},
                 {both, L"ab1 ba2", L"1111", L"ab1"},
                 {both, L"aa1", L"1001", L"aa1"}};
    for (const auto& c : cases) {
        const MatrixConvData matrix = Make(c.entries, c.flags), read = Read<MatrixConvData>(Write(matrix));
        EXPECT_EQ(GetLimits(matrix), c.limits) << Write(matrix);
        EXPECT_EQ(GetLimits(read), c.limits) << Write(matrix);
        EXPECT_EQ(GetWords(read), c.stored);
        // The matrices are equal even where the one read back has fewer entries, because the
        // entries dropped had no effect.
        EXPECT_EQ(read, matrix);
    }
    // Of the duplicates ab1 and AB2, reading keeps the later one.
    const AString stored = Write(Make(L"ab1 AB2 ba3 aa4"));
    EXPECT_EQ(GetWords(Read<MatrixConvData>(stored)), L"AB2 ba3 aa4");
    EXPECT_EQ(GetWords(Read<MatrixConvData>(both + (L" " + stored))), L"AB2 ba3");
}

TEST(MatrixConvData, FindsItsEntriesAfterEveryEdit) {
    MatrixConvData matrix = Make(L"cc1 ca2 ab3 bb4 ab5", L"AllEntries=true");
    // Both edits are refused as long as AllEntries is set. The rename of c succeeds further down,
    // where the flag is off.
    EXPECT_FALSE(matrix.RenamePort(L"c", L"a"));
    EXPECT_FALSE(matrix.RemovePortEntries(L"c"));
    matrix.RetainPorts({L"a", L"b", L"c"});
    EXPECT_TRUE(matrix.AllEntries);
    matrix.RemoveEntry(L"A", L"B");
    // The limits differ from pair to pair, so removing an entry has ended AllEntries. The first ab
    // entry went, and its duplicate with 5 now counts.
    EXPECT_EQ(GetLimits(matrix), L"0504");
    // The old name comes from an entry that the call renames, so the call must cope with an
    // argument that may change under it.
    EXPECT_TRUE(matrix.RenamePort(matrix.GetEntries().front().Port1, L"A"));
    EXPECT_EQ(GetLimits(matrix), L"1504");
    matrix.AllDiagEntries = true;
    matrix.RetainPorts({L"a", L"b"});
    // The entries renamed to A are gone although a is among the ports kept.
    EXPECT_EQ(GetWords(matrix), L"bb4 ab5");
    EXPECT_TRUE(matrix.RemovePortEntries(L"A"));
    // The limit 4 of bb does not extend to aa, so AllDiagEntries is off again.
    EXPECT_EQ(GetLimits(matrix), L"0004");

    matrix.AddEntry({L"ab", L"c", Limit(1), Limit(1)}, true);
    // Joined together, both pairs read "abc", so the search must keep the two names apart.
    EXPECT_EQ(matrix.FindEntry(L"a", L"bc"), matrix.GetEntries().end());
    EXPECT_TRUE(matrix.IsValid());
    matrix.AddEntry({L"B", L"B", Limit(0), Limit(1)}, true);
    // BB took the place of bb4. Its magnitude limit 0 makes the matrix invalid.
    EXPECT_EQ(matrix.GetEntryCount(), 2);
    EXPECT_FALSE(matrix.IsValid());
    matrix.ClearEntries();
    EXPECT_FALSE(matrix.IsValid());
    EXPECT_TRUE(Make(L"", L"AllEntries=true").IsValid());
}

TEST(MatrixConvData, IsFilledForAllPairsOfAKind) {
    MatrixConvData matrix;
    matrix.SetAllEntries(Limit(1), Limit(9), k_Ports);
    EXPECT_EQ(GetWords(matrix), L"aa1 ab1 ba1 bb1");
    // Replacing empties the matrix first, so the diagonal entries added next come after ab and ba.
    matrix.SetAllOffDiagEntries(Limit(2), Limit(9), k_Ports, /*replace=*/true);
    matrix.SetAllDiagEntries(Limit(3), Limit(9), k_Ports, /*replace=*/false);
    // Without ports, and without replacing, nothing changes.
    matrix.SetAllDiagEntries(Limit(4), Limit(9), {}, /*replace=*/false);
    EXPECT_EQ(GetWords(matrix), L"ab2 ba2 aa3 bb3");
    EXPECT_EQ(GetLimits(matrix), L"3223");
    matrix.SetAllOffDiagEntries(Limit(6), Limit(9), k_Ports, /*replace=*/false);
    EXPECT_EQ(GetWords(matrix), L"ab6 ba6 aa3 bb3");
    EXPECT_EQ(GetLimits(matrix), L"3663");
    matrix.SetAllDiagEntries(Limit(7), Limit(9), {L"b", L"c"}, /*replace=*/false);  // the port a is gone
    EXPECT_EQ(GetWords(matrix), L"ab6 ba6 cc7 bb7 aa3");
    // The first diagonal entry is now cc7 and stands for the whole diagonal, so aa gets 7 although
    // aa3 is still in the list.
    EXPECT_EQ(GetLimits(matrix), L"7667");
    matrix.SetAllDiagEntries(Limit(5), Limit(9), k_Ports, /*replace=*/true);
    EXPECT_EQ(matrix, Make(L"aa5 bb5", L"AllDiagEntries=true"));
    matrix.SetAllEntries(Limit(1), Limit(9), {});
    // Filling for no ports drops the entries but does not turn on AllEntries.
    EXPECT_EQ(matrix, Make(L"", L"AllDiagEntries=true"));
}
