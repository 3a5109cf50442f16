/*
 * Checks the five kinds of model through their handles and the implementations behind them. A
 * record's RLCModelType decides which kind is built, and the tests compare the text a model writes
 * with the text expected, which covers reading, copying and defaults together. A handle's class
 * and the kind of its implementation can differ, so the later tests also cover calls that meet the
 * wrong kind. The last ones look at pin pairs, units and the lookup of a definition in a host.
 */
#include <gtest/gtest.h>

#include "Dravel/LibraryModel.h"
#include "Dravel/NetlistModel.h"
#include "Dravel/RLCPinPairModel.h"
#include "Dravel/SPICEModel.h"
#include "Dravel/SParameterModel.h"
#include "scratch/Records.h"

namespace {
using namespace tov;

io::CBlock Unpack(const AString& items) { return test::Unpack(L"m(" + items + L")"); }

std::unique_ptr<Model> ReadModel(const AString& items) {
    io::CBlock func = Unpack(items);
    std::unique_ptr<Model> model;
    // The record decides the kind, so the pointer starts out null.
    EXPECT_TRUE(CreateAndReadModel_F(model, func));
    return model;
}

AString GetItems(const Model& model) {
    io::CBlock_func func(L"m");
    EXPECT_TRUE(model.Write(func));
    const AString text = func.Pack();
    // Cuts the "m(" in front and the ")" at the end, three characters in all.
    return text.Mid(2, text.size() - 3);
}

// Indexed by model type, so the order must follow the RLCModelType in each string. Items stand in
// the order in which they are written, because the tests compare whole texts.
const wchar_t* const k_Full[] = {
    LR"(RLCModelType=0 NetRef="GND" ppr(p1="1" p2="2" rlc(r="50ohm" re=true l="1nH" le=false c="2 * k" ce=true)"
    LR"( p=false lyr=3)))",
    LR"(RLCModelType=1 NetRef="GND" CosimDefintion="Filter")",
    LR"(RLCModelType=2 NetRef="GND" NetListString="R1 a b 50" terminal_pin_map("0" a="1" b="2"))"
    LR"( pps=#"pp{TOVProd0{32="x"}}"#)",
    LR"(RLCModelType=3 NetRef="GND" LibraryModelPath="c:\lib" LibraryModelPart="C0402" LibraryNominalValue=1e-09)",
    LR"(RLCModelType=4 NetRef="GND" SPICE_file_path="a.sp" SPICE_model_name="M" SPICE_subckt="S")"
    LR"( terminal_pin_map("0" in="1"))"};

TEST(Model, EveryKindIsStoredAndCopiedWhole) {
    // Relies on the types running from 0 to 4 without a gap, as each one also serves as an index
    // into k_Full.
    for (int type = k_PinPairRLCModel; type <= k_SPICEModel; ++type) {
        const std::unique_ptr<Model> model = ReadModel(k_Full[type]), empty = CreateModel_F(type);
        EXPECT_EQ(model->GetType(), type);
        EXPECT_EQ(GetItems(*model->Clone()), AString(k_Full[type]));
        EXPECT_FALSE(model->GetImpl()->IsEmpty());
        EXPECT_TRUE(empty->GetImpl()->IsEmpty());
        EXPECT_FALSE(model->GetImpl()->IsEqual(empty->GetImpl()));
        *empty = *model;
        // Assigning between handles of the same kind has copied the contents, so the formerly
        // empty model is now equal.
        EXPECT_TRUE(model->GetImpl()->IsEqual(empty->GetImpl()));
    }
}

TEST(Model, ReadsOlderAndDamagedRecords) {
    // The values of a pin pair whose record gives none, or gives some of the wrong type, such as
    // re="yes" or lyr=1e30.
    const AString noValues = LR"(rlc(r="0" re=false l="0" le=false c="0" ce=false p=true lyr=-100))";
    const AString noFile = LR"(RLCModelType=4 SPICE_file_path="" SPICE_model_name="" SPICE_subckt="" )";
    // A missing or unknown type becomes 0. Pin pairs are read from a block of any name, and a
    // repeated pair keeps the first spelling but takes the later values: "B", "a" then "A", "b"
    // gives a, B with r back at 0. In a pin map, by contrast, the first entry for a pin wins. A
    // numeric pin is dropped for kind 2, but kind 4 turns 3 into "TOVID#3".
    const std::pair<AString, AString> cases[] = {
        {L"", L"RLCModelType=0"},
        {L"RLCModelType=-1", L"RLCModelType=0"},
        {LR"(RLCModelType=7 NetRef=5)", L"RLCModelType=0"},
        {LR"(any(p1="B" p2="a" rlc(r="1" re=true)) ppr(p1="A" p2="b") ignored{p1="c"})",
         LR"(RLCModelType=0 ppr(p1="a" p2="B" )" + noValues + L")"},
        {LR"(ppr(rlc(re="yes" lyr=1e30)))", LR"(RLCModelType=0 ppr(p1="" p2="" )" + noValues + L")"},
        {LR"(RLCModelType=1 CosimDefintion="F")", LR"(RLCModelType=1 CosimDefintion="F")"},
        {LR"(RLCModelType=2 terminal_pin_map(a="1" a="2" b=3) pps="pp{")",
         LR"(RLCModelType=2 NetListString="" terminal_pin_map(a="1"))"},
        {LR"(RLCModelType=3 LibraryModelPart="P" LibraryNominalValue="big")",
         LR"(RLCModelType=3 LibraryModelPath="" LibraryModelPart="P" LibraryNominalValue=0)"},
        {L"RLCModelType=4 terminal_pin_map(A=3 B=12)", noFile + LR"(terminal_pin_map(A="TOVID#3" B="TOVID#12"))"},
        {LR"(RLCModelType=4 terminal_pin_map(A=3 B="x" C=true))", noFile + LR"(terminal_pin_map(A="TOVID#3" B="x"))"}};
    for (const auto& [stored, expected] : cases) EXPECT_EQ(GetItems(*ReadModel(stored)), expected) << stored;
}

TEST(Model, ReadingNothingKeepsTextsButEmptiesNetPairsPinsAndValue) {
    // Indexed by type like k_Full. Row 3 shows the difference: path and part stay, while the
    // nominal value goes from 1e-09 to 0.
    const wchar_t* expected[] = {
        L"RLCModelType=0", LR"(RLCModelType=1 CosimDefintion="Filter")",
        LR"(RLCModelType=2 NetListString="R1 a b 50" terminal_pin_map() pps=#"pp{TOVProd0{32="x"}}"#)",
        LR"(RLCModelType=3 LibraryModelPath="c:\lib" LibraryModelPart="C0402" LibraryNominalValue=0)",
        LR"(RLCModelType=4 SPICE_file_path="a.sp" SPICE_model_name="M" SPICE_subckt="S" terminal_pin_map())"};
    for (int type = k_PinPairRLCModel; type <= k_SPICEModel; ++type) {
        const std::unique_ptr<Model> model = ReadModel(k_Full[type]);
        io::CBlock_func nothing;
        // Reads straight into the implementation, which keeps its kind. Going through
        // CreateAndReadModel_F, an empty record would give kind 0 instead.
        model->GetImpl()->Read(nothing);
        EXPECT_EQ(GetItems(*model), AString(expected[type]));
    }
}

TEST(Model, EqualityIsThatOfTheKind) {
    // What counts depends on the kind. NetRef and the values in a pin map are case-sensitive,
    // while definition names, netlists and library paths are not. Pin pairs match in either order,
    // and 1kohm equals 1000. Kind 2 compares product property 32 but ignores 33, yet an empty 32
    // still differs from none. Nominal values 1e-19 apart are equal and 1e-17 apart are not. Kind
    // 4 passes over a differing SPICE_model_name.
    const struct {
        int type;
        const wchar_t *a, *b;
        bool isEqual;
    } cases[] = {{0, LR"(NetRef="GND")", LR"(NetRef="gnd")", false},
                 {0, LR"(ppr(p1="a" p2="b" rlc(r="1kohm")))", LR"(ppr(p1="B" p2="A" rlc(r="1000")))", true},
                 {0, LR"(ppr(p1="a" p2="b"))", LR"(ppr(p1="a" p2="c"))", false},
                 {0, L"ppr(rlc(lyr=1))", L"ppr(rlc(lyr=2))", false},
                 {1, LR"(CosimDefintion="F")", LR"(CosimDefintion="f")", true},
                 {2, LR"(NetListString="R1" pps=#"pp{TOVProd0{32="x" 33="y"}}"#)",
                  LR"(NetListString="r1" pps=#"pp{TOVProd0{32="X"}}"#)", true},
                 {2, LR"(pps=#"pp{TOVProd0{32="x"}}"#)", LR"(pps=#"pp{TOVProd0{32="y"}}"#)", false},
                 {2, LR"(pps=#"pp{TOVProd0{32=""}}"#)", L"", false},
                 {2, LR"(terminal_pin_map(a="p"))", LR"(terminal_pin_map(a="P"))", false},
                 {3, LR"(LibraryModelPath="L" LibraryNominalValue=1e-19)", LR"(LibraryModelPath="l")", true},
                 {3, L"LibraryNominalValue=1e-17", L"", false},
                 {3, LR"(LibraryModelPart="P")", L"", false},
                 {4, LR"(SPICE_file_path="A" SPICE_model_name="M")", LR"(SPICE_file_path="a")", true}};
    for (const auto& c : cases) {
        const AString type = AString::Format(L"RLCModelType=%d ", c.type);
        EXPECT_EQ(ReadModel(type + c.a)->GetImpl()->IsEqual(ReadModel(type + c.b)->GetImpl()), c.isEqual)
            << AString(c.a);
    }
    // Two kinds are unequal even when both are empty. The temporaries live until the end of the
    // full expression, so their implementations can still be compared.
    EXPECT_FALSE(NetlistModel().GetImpl()->IsEqual(SPICEModel().GetImpl()));
}

TEST(Model, HandleTakesNoCopyOfAnotherKindButReadsOne) {
    // 5 is one past the last kind.
    EXPECT_EQ(CreateModel_F(5), nullptr);
    EXPECT_EQ(CloneModelImpl_F(LibraryModel().GetImpl(), k_SPICEModel), nullptr);

    RLCPinPairModel model;
    // The cast selects the assignment of the base class, which accepts a model of any class. As
    // the kinds do not match, the handle ends up with no kind and writes -1, and the pin pair
    // calls must cope with that.
    static_cast<Model&>(model) = NetlistModel();
    EXPECT_EQ(GetItems(model), L"RLCModelType=-1");
    EXPECT_FALSE(model.SetPinPairRLC(L"1", L"2", {}));
    EXPECT_TRUE(model.GetPinPairRLCMap().empty());

    io::CBlock func = Unpack(k_Full[k_LibraryModel]);
    // Reading may change the kind where assigning may not. The handle is still an RLCPinPairModel
    // in C++ but now holds a library model, so pin pair calls keep refusing.
    EXPECT_TRUE(model.ReadModel(func));
    EXPECT_EQ(GetItems(model), AString(k_Full[k_LibraryModel]));
    EXPECT_FALSE(model.ClearPinPairRLCs());
    const std::unique_ptr<Model> copy = model.Clone();
    EXPECT_EQ(GetItems(*copy), AString(k_Full[k_LibraryModel]));
    // Clone picks the class from the kind held, not from the class of the handle it is called on.
    EXPECT_TRUE(dynamic_cast<LibraryModel*>(copy.get()));
}

TEST(RLCPinPairModel, FindsPairsInAnyOrderAndCase) {
    RLCPinPairModel model;
    RLC first, second, found;
    first.m_LayerId = 1;
    second.m_LayerId = 2;
    model.SetPinPairRLC(L"B", L"a", first);
    model.SetPinPairRLC(L"A", L"b", second);
    ASSERT_EQ(model.GetPinPairRLCMap().size(), 1u);
    // The pair is stored in sorted order, so "B", "a" becomes a, B. Setting it again as "A", "b"
    // replaces the value and leaves the first spelling of the key.
    EXPECT_EQ(model.GetPinPairRLCMap().begin()->first, PinPair(L"a", L"B"));
    EXPECT_TRUE(model.GetPinPairRLC(L"b", L"A", found));
    EXPECT_FALSE(model.GetPinPairRLC(L"a", L"c", found));
    // The failed lookup just above must leave the result of the successful one untouched.
    EXPECT_EQ(found, second);
    EXPECT_FALSE(model.RemovePinPairRLC(L"a", L"c"));
    EXPECT_TRUE(model.RemovePinPairRLC(L"b", L"a"));
    EXPECT_TRUE(model.GetImpl()->IsEmpty());
}

TEST(RLCPinPairModel, StoresTextsThatMeanTheSameAmount) {
    const int nanohenry = Units::GetUnitDef(L"nH", Units::kInductance);
    // Numbers are written in their unit, so 8e-9 becomes 8nH. An expression gets brackets before
    // its unit, since in 3 + 5nH the unit would belong to the 5 alone. Without a unit it is
    // written as it stands.
    const std::pair<Value, const wchar_t*> cases[] = {{Value(8e-9, nanohenry), L"8nH"},
                                                      {Value(L"3 + 5", nanohenry), L"(3 + 5)nH"},
                                                      {Value(L"3 + 5", Units::kNone), L"3 + 5"}};
    for (const auto& [inductance, text] : cases) {
        RLC rlc;
        rlc.m_L = inductance;
        RLCPinPairModel model;
        model.SetPinPairRLC(L"1", L"2", rlc);
        const AString items = GetItems(model);
        EXPECT_TRUE(items.Match(L"* l=\"" + AString(text) + L"\" *")) << items;
        io::CBlock func = Unpack(items);
        model.ReadModel(func);
        const RLC& read = model.GetPinPairRLCMap().begin()->second;
        EXPECT_EQ(read, rlc) << items;
        // RLC equality accepts 1kohm for 1000, so the amount and the units are checked separately.
        EXPECT_EQ(read.m_L.GetValue(), inductance.GetValue()) << items;
        EXPECT_EQ(read.m_L.GetUnits(), inductance.GetUnits()) << items;
    }
}

TEST(SParameterModel, FindsItsNPortModelInTheHost) {
    struct Host : ICosimDefinitionOwner {
        const CosimDefinitionMap* GetCosimDefinitions() const override { return definitions; }
        const CosimDefinitionMap* definitions = nullptr;
    } host;
    SParameterModel model;
    model.GetImpl()->GetSParameterModelImpl()->SetCosimDefinitionName(L"filter");
    // A host without definitions is allowed and gives null.
    EXPECT_EQ(model.GetNPortModel(host), nullptr);

    NPortModel nPort;
    SimModel other;
    ModelCosimDefinition definition;
    // The key differs in case from the name set above. The map holds a pointer, so later changes
    // to the definition's m_SimModel are seen through it.
    const CosimDefinitionMap definitions{{L"FILTER", &definition}};
    host.definitions = &definitions;
    definition.m_SimModel = &other;
    EXPECT_EQ(model.FindCosimDefinition(host), &definition);
    // The definition is found, but its model is not an NPortModel, so the result is null rather
    // than a wrong cast.
    EXPECT_EQ(model.GetNPortModel(host), nullptr);
    definition.m_SimModel = &nPort;
    EXPECT_EQ(model.GetNPortModel(host), &nPort);
    // A handle built from a model of another kind finds nothing, although the host now has
    // definitions.
    EXPECT_EQ(SParameterModel(SPICEModel(), k_SParameterModel).FindCosimDefinition(host), nullptr);
}

}  // namespace
