/*
 * Packs padstack definitions into text and blocks and reads them back, to show that nothing gets
 * lost, even when a record lacks items or has unknown ones. Further tests change a design variable
 * and count what the owner of a definition hears, and check the lists of names for the padstack
 * types. The tests of definitions share k_Full as their full record, so a change to it also
 * touches the counts, ids and names that they expect.
 */
#include "Dravel/PSPadstackDefinition.h"

#include "Dravel/test/Stored.h"
#include "scratch/AssertLog.h"
#include "scratch/Records.h"

namespace {

// None of the padstack's own items has its default value in this text.
constexpr const wchar_t* k_Full =
    LR"(psd{nam=#"VIA "A" }"# lib="std" mat="copper" plt=50@90 )"
    LR"(pds{lgm{lay="Top" id=5 pad(shp="Cir" Szs("w + 1"@36) X=0@915 Y=0@915 R=0@51) )"
    LR"(ant(shp="Sq" Szs(0.002@36) X=0@915 Y=0@915 R=0@51) thm(shp="No" Szs() X=0@915 Y=0@915 R=0@51) )"
    LR"(X=0.001@90 Y=0.002@90 dir="180"} )"
    LR"(lgm{lay="Bottom" id=2 pad(shp="R45" Szs(1 2 3) X=0@915 Y=0@915 R=0@51) )"
    LR"(ant(shp="No" Szs() X=0@915 Y=0@915 R=0@51) thm(shp="No" Szs() X=0@915 Y=0@915 R=0@51) X=0 Y=0 dir="Any"}} )"
    LR"(hle(shp="Cir" Szs("w"@36) X=0@915 Y=0@915 R=0@51) hRg="Beg" )"
    LR"(sbsh="Sph" sbpl="blw" sbr=0.3@915 sb2=0.4@915 sbn="solder"})";

TEST(PSPadstackDefinition, IsStoredWhole) {
    io::CBlock block = test::Unpack(k_Full);
    PSPadstackDefinition read;
    EXPECT_EQ(read.Read(block), io::kReadOk);
    ASSERT_EQ(read.GetLayers().size(), 2u);
    EXPECT_EQ(read.GetLayers()[0].mConnectionDirection, ConnectionDirectionFromName(L"180"));
    EXPECT_EQ(read.GetLayers()[1].mPad.GetShape(), k_PSRound45GeomShape);
    EXPECT_TRUE(read.HasSolderBall());

    io::CBlock written(L"psd");
    EXPECT_TRUE(read.Write(written));
    ASSERT_EQ(written.Items().size(), 12u);
    // Only the names and the order of the items are compared here; the values follow with the
    // packed texts below.
    for (size_t i = 0; i < 12; ++i) EXPECT_EQ(written.Items()[i].GetItemName(), block.Items()[i].GetItemName());

    // Packed texts can be stored in other packed texts, at any depth.
    AString text = read.Pack();
    // The padstack's name holds quotes and a brace, and each wrapper has to quote the quotes of
    // the text inside it.
    for (int level = 0; level < 3; ++level) {
        io::CBlock outer(L"outer");
        outer.Add(L"text", text);
        text = outer.Pack();
    }
    // The block is unpacked from the text before the query overwrites that same variable.
    for (int level = 0; level < 3; ++level)
        ASSERT_EQ(QueryNamedValue_G(test::Unpack(text), L"text", text), io::kReadOk);
    PSPadstackDefinition again;
    EXPECT_TRUE(again.Unpack(text));
    EXPECT_EQ(again.Pack(), read.Pack());
    EXPECT_EQ(again.GetName(), read.GetName());
    EXPECT_TRUE(again.AddLayer(L"New"));
    // The stored ids are 5 and 2, so the new layer gets 5 + 1 = 6 and not the free 3.
    EXPECT_EQ(again.GetLayerId(L"New"), 6) << "above the stored ids";
}

TEST(PSPadstackDefinition, KeepsWhatARecordLacks) {
    PSPadstackDefinition fresh;
    io::CBlock empty;
    EXPECT_EQ(fresh.Read(empty), io::kReadMissing);
    EXPECT_EQ(fresh.Pack(), PSPadstackDefinition().Pack());
    EXPECT_EQ(fresh.GetPlating(), Value(100.0, Units::kNone));

    PSPadstackDefinition full = Read<PSPadstackDefinition>(k_Full);
    const AString before = full.Pack();
    // The material is taken over, but "nowhere" names no hole range, so the one in `full` stays.
    // With the material set back, equal texts show that nothing else has changed.
    full = Read<PSPadstackDefinition>(LR"(psd{sbn="lead" hRg="nowhere"})", full);
    EXPECT_EQ(full.GetSolderBallMaterial(), AString(L"lead"));
    full.SetSolderBallMaterial(L"solder");
    EXPECT_EQ(full.Pack(), before);
}

TEST(PSPadstackDefinition, KeepsLayersWithOddItems) {
    io::CBlock block = test::Unpack(k_Full);
    io::CBlock& layers = *block.FindBlock(L"pds");
    // A plain value among the layers makes no layer, while a block makes one whatever its name: 2
    // + 1 = 3.
    layers.Add(L"note", 3);
    layers.AddBlock(L"anything").Add(L"dir", L"sideways");
    PSPadstackDefinition read;
    EXPECT_EQ(read.Read(block), io::kReadPartly);
    ASSERT_EQ(read.GetLayers().size(), 3u);
    EXPECT_EQ(read.GetLayers()[2].mId, -1);
    EXPECT_EQ(read.GetLayers()[2].mConnectionDirection, k_NoConnection);
}

TEST(PSPadstackDefinition, TellsItsOwnerOfChanges) {
    VariableTable variables;
    variables.Set(L"w", Value(0.001, Units::kMillimetre));
    VariableNameSpace names;
    names.Add(variables);
    // Widens w by 0.001 on each call, from 0.002 on, so that no call sets the value that w already
    // has.
    auto change = [&, width = 0.001]() mutable { variables.Set(L"w", Value(width += 0.001, Units::kMillimetre)); };

    test::Listener first, second;
    PSPadstackDefinition definition;
    // Assigning must not replace this owner, though the definition on the right has none.
    definition.SetOwner(&first);
    definition = Read<PSPadstackDefinition>(k_Full);
    change();
    EXPECT_EQ(first.heard, 1);  // once, though pad and hole both changed

    // Every kind of place that can hold an expression.
    const wchar_t* places[] = {LR"(psd{plt="w"})",
                               LR"(psd{hle(X="w")})",
                               LR"(psd{sbr="w"})",
                               LR"(psd{sb2="w"})",
                               LR"(psd{pds{lgm{Y="w"}}})",
                               LR"(psd{pds{lgm{} lgm{thm(R="w")}}})",
                               LR"(psd{pds{lgm{} lgm{} lgm{ant(shp="Cir" Szs("w"))}}})"};
    for (const wchar_t* place : places) {
        PSPadstackDefinition read;
        read.SetOwner(&second);
        io::CBlock block = test::Unpack(place);
        read.Read(block);
        second.heard = 0;
        change();
        EXPECT_EQ(second.heard, 1) << AString(place);
        PSPadstackDefinition copy = read;  // the copy has no owner
        // Now neither object has an owner, so the count stays at 1. It rises to 2 once the copy
        // has one, which shows that the copy follows w by itself.
        read.SetOwner(nullptr);
        change();
        EXPECT_EQ(second.heard, 1) << AString(place);
        copy.SetOwner(&second);
        change();
        EXPECT_EQ(second.heard, 2) << AString(place);
    }

    // This loose copy still depends on w, but must not reach the old owner until it is set as the
    // hole again.
    PSGeom hole = definition.GetHoleGeom();
    definition = PSPadstackDefinition();
    first.heard = 0;
    change();
    EXPECT_EQ(first.heard, 0);
    definition.SetHoleGeom(hole);
    change();
    EXPECT_EQ(first.heard, 1);
}

TEST(PadstackTypes, HaveNamesAndReportOthers) {
    const struct {
        AString (*toName)(int);
        int (*fromName)(const AString&);
        // The unknown value comes right after the known ones, so it is also their count.
        int count;
        const wchar_t* fallback;
    } lists[] = {{PadKindToName, PadKindFromName, k_UnknownPadKind, L"Regular Pad"},
                 {SolderBallShapeToName, SolderBallShapeFromName, k_UnknownSolderBall, L"None"},
                 {ConnectionDirectionToName, ConnectionDirectionFromName, k_UnknownConnection, L"Error TODO!"}};
    AssertLog log;
    for (const auto& [toName, fromName, count, fallback] : lists) {
        for (int value = 0; value < count; ++value) EXPECT_EQ(fromName(toName(value).ToUpper()), value);
        EXPECT_TRUE(log.Take().empty());
        EXPECT_EQ(toName(count), AString(fallback));
        EXPECT_EQ(toName(-1), AString(fallback));
        EXPECT_EQ(fromName(L"12"), count);
        // One report for each of the two numbers out of range, and one for the name "12".
        EXPECT_EQ(log.Take().size(), 3u);
    }
}

}  // namespace
