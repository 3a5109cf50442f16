/*
 * Checks how component properties of the RLC, IC and IO kinds are read, written, cloned, compared
 * and tied to an owner that hears of variable changes. Tests state just the items of a record:
 * ReadProp wraps them in a block and builds a property, and GetItems writes a property and strips
 * the wrapping again. Reading can pick another kind than the one it starts from, or end with no
 * property, so tests that expect success use the result directly.
 */
#include <gtest/gtest.h>

#include "Dravel/ComponentProp.h"
#include "Dravel/RLCPinPairModel.h"
#include "LayerCollection/LCLayer.h"
#include "scratch/Records.h"

namespace {
using namespace tov;

io::CBlock Unpack(const AString& items) { return test::Unpack(L"c(" + items + L")"); }

std::unique_ptr<ComponentProp> ReadProp(const AString& items) {
    io::CBlock func = Unpack(items);
    // Only a starting point: the exchange may put another kind in its place or clear the pointer,
    // and a cleared pointer must come with kReadMissing.
    std::unique_ptr<ComponentProp> property = CreateComponentProp_F(k_RLCComponentProp);
    const io::ReadError result = ExchangeComponentProp(property, func, /*read=*/true);
    EXPECT_EQ(result, property ? io::kReadOk : io::kReadMissing);
    return property;
}

AString GetItems(std::unique_ptr<ComponentProp> property) {
    io::CBlock_func func(L"c");
    ExchangeComponentProp(property, func, /*read=*/false);
    const AString text = func.Pack();
    // Cuts the two characters "c(" in front and the ")" at the end, three in all.
    return text.Mid(2, text.size() - 3);
}

TEST(ComponentProp, EveryKindIsStoredAndCopiedWhole) {
    // Each piece begins with a space so that the pieces can be joined. Apart from Pid and the
    // kind, their values differ from the defaults printed below, so a member lost in reading,
    // cloning or writing shows up.
    const AString model = LR"( PinPairRLC(RLCModelType=1 CosimDefintion="F"))";
    const AString die = L" DieProp(dt=1 do=1 dh=0.001@36 lid=4)";
    const AString mounting =
        LR"( SolderBallProp(sbsh="Cyl" sbpl="blw" sbh=1@90 sbr=2@90 sb2=3@90 sbn="tin"))"
        L" PortProp(rh=4@90 rsa=false rsx=5@90 rsy=6@90)";
    // Kind 0 holds the model alone, kind 1 adds the die and the mounting, and kind 2 has the
    // mounting but no die.
    for (const AString& kind : {L"0" + model, L"1" + model + die + mounting, L"2" + model + mounting}) {
        const AString items = L"CompPropEnabled=false Pid=-1 Pmo=7@90 CompPropType=" + kind;
        const std::unique_ptr<ComponentProp> property = ReadProp(items);
        EXPECT_EQ(GetItems(property->Clone()), items);
        EXPECT_TRUE(property->IsEqual(*property->Clone()));
    }
    EXPECT_EQ(GetItems(CreateComponentProp_F(k_ICComponentProp)),
              L"CompPropEnabled=true Pid=-1 Pmo=0@90 CompPropType=1 PinPairRLC(RLCModelType=0)"
              LR"( DieProp(dt=0 do=0 dh=0@90 lid=-100) SolderBallProp(sbsh="None" sbh=0@90 sbr=0@90 sb2=0@90 sbn=""))"
              L" PortProp(rh=0@90 rsa=true rsx=0@90 rsy=0@90)");
    // A null property is allowed when writing and adds no items.
    EXPECT_EQ(GetItems(nullptr), L"");
}

TEST(ComponentProp, KindOfOlderRecordsFollowsFromWhatTheyHold) {
    // Without a numeric CompPropType, a DieProp means IC, wherever it stands; failing that, a
    // PortProp or SolderBallProp means IO, and nothing means RLC. The text "IC" does not count as
    // a type. A numeric type wins over the contents, as 0 with a DieProp shows.
    const std::pair<const wchar_t*, int> cases[] = {{L"", k_RLCComponentProp},
                                                    {L"PortProp() DieProp()", k_ICComponentProp},
                                                    {L"PortProp()", k_IOComponentProp},
                                                    {LR"(CompPropType="IC" SolderBallProp())", k_IOComponentProp},
                                                    {L"CompPropType=0 DieProp()", k_RLCComponentProp}};
    for (const auto& [items, type] : cases) EXPECT_EQ(ReadProp(items)->GetType(), type) << AString(items);
    EXPECT_EQ(ReadProp(L"CompPropType=5"), nullptr);
    // A type of -1 counts as given, not as missing, so the DieProp does not rescue the record.
    EXPECT_EQ(ReadProp(L"CompPropType=-1 DieProp()"), nullptr);
}

TEST(ComponentProp, StoredRecordReplacesItsMemberAndMissingOnesStay) {
    const auto property = ReadProp(L"Pid=7 PinPairRLC(RLCModelType=4) DieProp(dt=1 lid=4) PortProp(rsa=false)");
    EXPECT_EQ(property->m_LayerId, 7);
    // Clone does not carry over the layer id that was read.
    EXPECT_EQ(property->Clone()->m_LayerId, 0);

    // A stored DieProp replaces the whole member: dt=1 and lid=4 from the first read fall back to
    // defaults, and only do=1 remains. Members absent from the record stay as they were, and the
    // text "no" is not taken as a boolean.
    io::CBlock func = Unpack(LR"(CompPropEnabled="no" DieProp(do=1))");
    EXPECT_EQ(property->DoDataExchange(func, /*read=*/true), io::kReadOk);
    const ICComponentProp& ic = *property->AsICComponentProp();
    DieProperty die;
    die.m_DieOrientation = 1;
    EXPECT_EQ(ic.m_DieProperty, die);
    EXPECT_FALSE(ic.m_PortProperty.m_ReferenceSizeAuto);
    EXPECT_TRUE(ic.GetEnabled());
    EXPECT_EQ(ic.m_Model->GetType(), k_SPICEModel);
}

TEST(ComponentProp, LayerIsWrittenByIdAndComparedByAddress) {
    LCLayer layer;
    layer.SetId(9);
    RLCComponentProp property;
    property.m_Layer = &layer;
    EXPECT_TRUE(GetItems(property.Clone()).Match(L"* Pid=9 *"));
    // The other property has no layer, so the pointers differ. Ids that were merely read do not
    // count, as the pair Pid=1 and Pid=2 in the next test shows.
    EXPECT_FALSE(property.IsEqual(RLCComponentProp()));
}

TEST(ComponentProp, OnlyPassivePartsCompareTheirModels) {
    // IC and IO properties ignore a difference in the model, while RLC ones do not. The literals
    // 0.3 and 0.30000000000000004 are neighbouring doubles, so dimensions are compared with a
    // tolerance.
    const struct {
        const wchar_t *a, *b;
        bool isEqual;
    } cases[] = {{L"PinPairRLC(ppr())", L"", false},
                 {L"PinPairRLC(ppr()) DieProp()", L"DieProp()", true},
                 {L"PinPairRLC(ppr()) PortProp()", L"PortProp()", true},
                 {L"Pid=1", L"Pid=2", true},
                 {L"Pmo=1", L"", false},
                 {L"CompPropEnabled=false PortProp()", L"PortProp()", false},
                 {L"DieProp(lid=1)", L"DieProp()", false},
                 {L"DieProp() PortProp(rsy=1)", L"DieProp()", false},
                 {L"SolderBallProp(sbh=1)", L"SolderBallProp()", false},
                 {L"SolderBallProp(sbh=0.3)", L"SolderBallProp(sbh=0.30000000000000004)", true},
                 {L"DieProp(dh=0.3) PortProp(rh=0.3)",
                  L"DieProp(dh=0.30000000000000004) PortProp(rh=0.30000000000000004)", true},
                 {L"DieProp()", L"PortProp()", false},
                 {L"", L"PortProp()", false}};
    for (const auto& c : cases) {
        EXPECT_EQ(ReadProp(c.a)->IsEqual(*ReadProp(c.b)), c.isEqual) << AString(c.a);
        // The same pair the other way round, since equality must be symmetric.
        EXPECT_EQ(ReadProp(c.b)->IsEqual(*ReadProp(c.a)), c.isEqual) << AString(c.a);
    }
}

TEST(ComponentProp, OwnerHearsOfVariablesButNotThroughCopies) {
    // The number is how often the owner hears of one change of v. It is 0 for a variable used in
    // the model of an IC property, though the same model is heard in an RLC one.
    const std::pair<const wchar_t*, int> cases[] = {{LR"(Pmo="v" PortProp())", 1},
                                                    {LR"(PinPairRLC(ppr(rlc(c="v"))))", 1},
                                                    {LR"(PinPairRLC(ppr(rlc(c="v"))) DieProp())", 0},
                                                    {LR"(DieProp(dh="v"))", 1},
                                                    {LR"(DieProp() SolderBallProp(sbr="v"))", 1},
                                                    {LR"(PortProp(rsx="v"))", 1}};
    for (const auto& [items, expected] : cases) {
        // Owner and variables are declared before the property, so they are destroyed after it.
        test::Listener owner;
        VariableTable variables;
        variables.Set(L"v", Value(1.0, Units::kNone));
        VariableNameSpace names;
        names.Add(variables);
        std::unique_ptr<ComponentProp> property = ReadProp(items);
        property->SetOwner(&owner);
        variables.Set(L"v", Value(2.0, Units::kNone));
        // The assignment destroys the original, so the change to 3 can reach only the copy, which
        // has no owner and stays silent.
        property = property->Clone();
        variables.Set(L"v", Value(3.0, Units::kNone));
        EXPECT_EQ(owner.heard, expected) << AString(items);

        property->SetOwner(&owner);  // it stays when the property is read again
        io::CBlock func = Unpack(items);
        property->DoDataExchange(func, /*read=*/true);
        variables.Set(L"v", Value(4.0, Units::kNone));
        // Where 1 is expected, the changes to 2 and 4 are heard and the one to 3 is not, which
        // makes 2.
        EXPECT_EQ(owner.heard, 2 * expected) << AString(items);
    }
}

}  // namespace
