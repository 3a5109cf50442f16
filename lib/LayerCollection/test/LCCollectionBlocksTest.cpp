/*
 * Checks that a stackup written to a block comes back the same and that records in other or
 * damaged forms are read as far as they make sense. Some tests fill a collection, write it, read
 * it into a new one and compare layers, mode, zones and properties; others unpack a record from
 * text. GetNames joins the layer names, each followed by a space, so that a comparison covers
 * their order as well. Component layers don't appear in that text.
 */
#include <gtest/gtest.h>

#include "LayerCollection/LCUtility.h"
#include "MakeLayer.h"
#include "scratch/AssertLog.h"
#include "scratch/Records.h"

namespace {
using layer::k_DielectricLayer;
using layer::k_SignalLayer;
using test::UnpackQuoted;

AString GetNames(const LCCollection& collection) {  // from the top down
    AString names;
    for (const LCLayer* layer : collection.Layers()) names += layer->GetName() + L" ";
    return names;
}

TEST(StackupModes, Names) {
    for (StackupMode mode : {k_Laminate, k_Overlap, k_Multizone})
        EXPECT_EQ(LCCollection::ModeFromName(LCCollection::ModeName(mode).ToUpper()), mode);
    // A name that isn't known gives k_Overlap, although a new collection is a laminate.
    EXPECT_EQ(LCCollection::ModeFromName(L"lam"), k_Overlap);
    AssertLog failures;
    // 3 is none of the modes and must give an empty name and one logged failure.
    EXPECT_EQ(LCCollection::ModeName(StackupMode(3)), L"");
    EXPECT_EQ(failures.Take().size(), 1u);
}

TEST(StackupBlocks, ComeBackFromBothForms) {
    LCCollection stackup;
    ASSERT_TRUE(stackup.AddStackupLayers({MakeLayer(1, L"top", k_SignalLayer, 1, 1.1),
                                          MakeLayer(2, L"core", k_DielectricLayer, 0.1, 1),
                                          MakeLayer(3, L"bottom", k_SignalLayer, 0, 0.1)}));
    ASSERT_TRUE(stackup.AddLayers(
        {MakePlainLayer(4, L"Outline", layer::k_OutlineLayer), MakePlainLayer(5, L"glue", layer::k_GlueLayer, k_Top)}));
    ASSERT_TRUE(stackup.SetComponentLayers({MakeLayer(6, L"die", k_SignalLayer, 2, 2.1)}));
    stackup.SetProdProp(1, 2, L"x");

    io::CBlock parent, old(L"old");
    EXPECT_TRUE(stackup.WriteNamed(parent, L"short"));
    EXPECT_TRUE(stackup.WriteLongFormNamed(parent, L"long"));
    for (const wchar_t* name : {L"short", L"long"}) {
        // The copy starts in another mode and with a property of its own, which shows that reading
        // replaces what was there: the mode becomes k_Laminate and property 3 is gone.
        LCCollection copy(k_Overlap);
        copy.SetProdProp(1, 3, L"gone");
        EXPECT_EQ(copy.ReadNamed(parent, name), io::kReadOk);
        int differences = 0;
        EXPECT_TRUE(stackup.IsEqual(copy, differences, 0)) << AString(name) << differences;
        EXPECT_EQ(copy.GetMode(), k_Laminate);
        AString value;
        EXPECT_TRUE(copy.GetProdProp(1, 2, value) && !copy.GetProdProp(1, 3, value));
    }
    EXPECT_EQ(stackup.ReadNamed(parent, L"other"), io::kReadMissing);

    EXPECT_TRUE(stackup.WriteWithComponents(old, {5, 3}));
    LCCollection copy;
    EXPECT_EQ(copy.ReadWithComponents(old), io::kReadOk);
    EXPECT_EQ(GetNames(copy), L"top core bottom glue ") << "there were no outlines then";
    // The die isn't in the list above because component layers are counted apart from the others.
    EXPECT_EQ(copy.CountComponentLayers(), 1u);
    for (const FormatVersion version : {FormatVersion{5, 4}, FormatVersion{6, 0}, FormatVersion{-1, 7}}) {
        io::CBlock block;
        stackup.Write(block, version);
        LCCollection newer;
        EXPECT_EQ(newer.Read(block), io::kReadOk);
        EXPECT_NE(newer.FindByName(L"Outline"), nullptr);
    }
}

TEST(StackupBlocks, DamagedComponentLayersKeepTheirIds) {
    // Only the first SLayer holds a layer. Its side 'left' doesn't keep it from being read with ID
    // 6, and the two entries after it add nothing.
    io::CBlock block = UnpackQuoted(L"a{cmp{SLayer(Layer(N='die' ID=6 T='signal' TB='left')) SLayer() other()}}");
    LCCollection stackup;
    stackup.ReadWithComponents(block);
    EXPECT_EQ(stackup.CountComponentLayers(), 1u);
    EXPECT_NE(stackup.FindById(6), nullptr);
}

TEST(StackupBlocks, ZonesKeepTheirNumbers) {
    LCCollection stackup;
    ASSERT_TRUE(stackup.AddStackupLayers(
        {MakeLayer(1, L"top", k_SignalLayer, 1, 1.1, {0, 2}), MakeLayer(2, L"core", k_DielectricLayer, 0, 1, {0})}));
    // No layer names zone 1, but the highest number used is 2, so zone 1 exists as well and can be
    // removed.
    ASSERT_EQ(stackup.DeduceMode(), k_Multizone);
    EXPECT_TRUE(stackup.RenameZone(2, L"Flex"));
    EXPECT_TRUE(stackup.RemoveZone(1));
    io::CBlock block;
    stackup.Write(block);
    LCCollection copy;
    EXPECT_EQ(copy.Read(block), io::kReadOk);
    // The removed zone leaves an empty name at index 1, so that Flex stays 2 and the zone numbers
    // stored in layers still fit.
    EXPECT_EQ(copy.GetMultizoneData().GetZoneNames(), (std::vector<AString>{L"Primary", L"", L"Flex"}));
    EXPECT_NE(copy.FindByName(L"Flex;top"), nullptr);
    EXPECT_NE(copy.FindByName(L"Outline"), nullptr);
}

TEST(StackupBlocks, ReadsRecordsOfOtherVersions) {
    // names and mode default to what an unread collection has, so rows for missing records give
    // just the text and the result. In the fifth row G is refused because it differs from g by
    // case alone, and g stays. A gap from 1 to 1.1 makes the mode k_Overlap, as a laminate has
    // none.
    const struct {
        const wchar_t* text;
        int result;
        const wchar_t* names = L"";
        StackupMode mode = k_Laminate;
    } cases[] = {
        {L"a{}", io::kReadMissing},
        {L"a{Mode='Overlap' Zones('a') pps{}}", io::kReadMissing},
        {L"a{Mode='Overlap' pps{} cmp{}}", io::kReadOk, L"", k_Overlap},
        {L"a{Mode='Overlap' pps{} other()}", io::kReadMissing},
        {L"a{Layer(N='g' ID=1 T='glue') Layer(N='G' ID=2 T='user')}", io::DeleteObjectReturner_G(), L"g "},
        {L"a{SLayer(Layer(N='p' ID=1 T='ground') SubL(Th=1 LElev=0)) x{} Layer(N='r' ID=2 T='rat')}", io::kReadOk,
         L"p r "},
        {L"a{layer{Name='v' Type='voids' 'Top Bottom'='top'} layer{Name='r' Type='rat' 'Top Bottom'='neither' ID=1}}",
         io::kReadOk, L"r "},
        {L"a{layer{Name='v' Type='metal' 'Top Bottom'='top'}}", io::DeleteObjectReturner_G()},
        {L"a{layer{Name='v' 'Top Bottom'='top'}}", io::kReadMissing},
        {L"a{layer{Name='t' Type='soldermask' 'Top Bottom'='top' ID=1} "
         L"layer{Name='b' Type='soldermask' 'Top Bottom'='top' ID=2}}",
         io::kReadOk, L"t b "},
        // These layers got the type or the side of another one after they had been added.
        {L"a{Layer(N='t' ID=1 T='soldermask' TB='top') Layer(N='b' ID=2 T='soldermask' TB='top') "
         L"Layer(N='o' ID=3 T='outline') Layer(N='p' ID=4 T='outline')}",
         io::kReadOk, L"t b o p "},
        // These records have no mode. It follows from a gap between the layers, or from their zones.
        {L"a{SLayer(Layer(N='t' ID=1 T='signal') SubL(Th=1 LElev=1.1)) "
         L"SLayer(Layer(N='b' ID=2 T='signal') SubL(Th=1 LElev=0))}",
         io::kReadOk, L"t b ", k_Overlap},
        {L"a{SLayer(Layer(N='t' ID=1 T='signal' Zones(1 3000)) SubL(Th=1 LElev=0)) Layer(N='OUTLINE' ID=2 "
         L"T='assembly')}",
         io::kReadOk, L"t Outline ", k_Multizone},
    };
    for (const auto& c : cases) {
        io::CBlock block = UnpackQuoted(c.text);
        LCCollection stackup;
        EXPECT_EQ(stackup.Read(block), c.result) << AString(c.text);
        EXPECT_EQ(GetNames(stackup), c.names) << AString(c.text);
        EXPECT_EQ(stackup.GetMode(), c.mode) << AString(c.text);
        // A zone number such as 3000 must not create the zones up to it.
        EXPECT_LE(stackup.GetMultizoneData().GetZones().size(), 2u) << AString(c.text);
    }
}

}  // namespace
