#include <gtest/gtest.h>

#include <numbers>

#include "Dravel/ComponentProp.h"
#include "Dravel/SPICEModel.h"
#include "LayerCollection/LCCollection.h"
#include "TOV/Cell.h"
#include "TOV/Layout.h"
#include "TOV/NumberedOps.h"
#include "TOV/Padstack.h"
#include "TOV/Term.h"
#include "plinth/TwoWayIndexMap.h"
#include "refhost/Database.h"
#include "scratch/AssertLog.h"
#include "scratch/Scratch.h"

namespace {
using namespace tov;
using tovkern::IConnObj, tovkern::ILayoutPortBase;

struct Wrappers : testing::Test {
    refhost::Database database;
    tovkern::ICell* cell = database.CreateCell(/*readOnly=*/false, L"board", 1);
    tovkern::ILayout& layout = *cell->GetLayout();

    ILayoutPortBase* AddTerminal(const AString& name = L"P") { return layout.CreatePointTerminal(nullptr, name, -1); }
    IConnObj* AddCircle(int id = -1) { return layout.CreateCircle(1, nullptr, id); }
};

TEST_F(Wrappers, WithoutObjectNothingHappens) {
    Term term;
    Cell none;
    AString text = L"kept";
    int number = 0;
    Value value;
    term.SetTermFlag(1, 2, true);
    term.ForwardOp100(0);
    term.ForwardOp108(0);
    const bool answers[] = {none.SetProdProp(0, 1, 2),
                            none.SetProdProp(0, 1, 2.0),
                            none.SetProdProp(0, 1, text),
                            bool(none.GetVariable(L"w")),
                            !none.GetVariableString(L"w").empty(),
                            term.Delete(),
                            term.ForwardOp90(0),
                            term.SetProdProp(0, 1, text),
                            term.GetProdProp(0, 1, number),
                            !GetConnObjName(term, true).empty(),
                            !GetConnObjName(term, false).empty(),
                            SetConnObjNameIfLive(nullptr, text),
                            SetConnObjDeleted(nullptr, true),
                            ApplyOp90IfLive(nullptr, 0),
                            ConnObjLess(nullptr, AddCircle()),
                            bool(GetOp47Or33(term)),
                            bool(GetTermOp47(term)),
                            bool(GetPadstackDefId_F(nullptr)),
                            bool(GetPadstackLayerCollection(term)),
                            HasMemberWithPrefix(Layout(), text),
                            RestoreSPICEModelFiles(Layout(), text),
                            IsSourceProbeOrDCType(term),
                            SetTermBoundaryType(term, k_Port),
                            GetTermQuantity(value, false, term, &ILayoutPortBase::GetPhase),
                            RenameTermPort(term, 0, text),
                            CallTermPortOp31(term, text),
                            SetTermKindLink(term, 1),
                            IsKind1WithOp44(term)};
    for (const bool& answer : answers) EXPECT_FALSE(answer) << &answer - answers;
    EXPECT_EQ(GetTermBoundaryType(term), k_NoBoundaryType);
}

TEST_F(Wrappers, CellServesVariablesPropertiesAndHandlers) {
    io::CBlock variables;
    variables.Add(L"w", Value(0.002, Units::kMillimetre));
    cell->ReadVariables(variables);
    struct Handler : IObjHandler {
        bool HandleCell(Cell& handled) override { return handled.SetProdProp(1, 2, 0.5); }
    } handler;
    Cell wrapper;
    EXPECT_FALSE(wrapper.Accept(&handler));
    wrapper.Init(cell);
    EXPECT_FALSE(wrapper.Accept(nullptr));
    EXPECT_TRUE(wrapper.Accept(&handler));
    double real = 0;
    EXPECT_TRUE(cell->GetProdPropDouble(1, 2, real));
    EXPECT_EQ(real, 0.5);
    EXPECT_EQ(wrapper.GetVariableString(L"w"), L"2mm");
    EXPECT_EQ(wrapper.GetVariable(L"h"), nullptr);
}

TEST_F(Wrappers, EachKindIsRenamedInItsOwnWay) {
    const std::vector<IConnObj*> objects{AddCircle(),
                                         layout.CreatePadstackInstance(nullptr, nullptr, L"old", -1),
                                         AddTerminal(),
                                         layout.CreateComponent(L"old", -1),
                                         layout.CreateGroup(L"old", -1),
                                         layout.CreatePinGroup(L"old", -1),
                                         layout.CreateNetClass(L"old", -1)};
    for (IConnObj* object : objects) EXPECT_EQ(SetConnObjNameIfLive(object, L"N"), object != objects.back());
    EXPECT_EQ(GetConnObjNames(objects), (std::vector<AString>{L"", L"N", L"N", L"N", L"N", L"N", L"old"}));
    EXPECT_EQ(GetConnObjName(ConnObj(objects[0]), /*fromProperty=*/true), L"N");
    EXPECT_EQ(GetConnObjName(ConnObj(objects[1]), /*fromProperty=*/true), L"");

    EXPECT_TRUE(ConnObjLess(AddCircle(99), objects[2]));
    EXPECT_TRUE(ConnObjLess(objects[0], AddCircle()));
    EXPECT_FALSE(ConnObjLess(objects[0], objects[0]));
}

TEST_F(Wrappers, DeletedObjectsAreLeftAlone) {
    ILayoutPortBase* terminal = AddTerminal();
    EXPECT_FALSE(SetConnObjDeleted(terminal, false));
    EXPECT_TRUE(ApplyOp90IfLive(terminal, 0));
    EXPECT_TRUE(SetConnObjDeleted(terminal, true));
    EXPECT_FALSE(SetConnObjNameIfLive(terminal, L"N"));
    EXPECT_FALSE(ApplyOp90IfLive(terminal, 0));

    ConnObj wrapper(terminal);
    EXPECT_TRUE(wrapper.Delete());
    EXPECT_FALSE(wrapper.Delete());
    EXPECT_TRUE(layout.GetTerminals(/*withDeleted=*/true).empty());
}

TEST_F(Wrappers, PadstackInstanceLeadsToTheLayersOfItsZone) {
    const Value none;
    auto* definition = static_cast<refhost::Padstack*>(
        cell->AddCustomViaDef({nullptr, 1, 2, false, tovkern::kNoLayer, none, none, none, none, {}, {}, {}, -1}));
    tovkern::IPadstackInstance* via = layout.CreatePadstackInstance(definition, nullptr, L"V", -1);
    EXPECT_EQ(GetPadstackLayerCollection(ConnObj(via)), nullptr);

    LCCollection layers(k_Multizone);
    LCSLayer top(L"Top", layer::k_SignalLayer);
    top.SetZones({0, 1});
    layers.AddStackupLayers({top});
    layout.SetLayerCollection(layers);
    for (const auto& [zone, found] : {std::pair(1, 1u), {7, 0u}}) {
        definition->zone = zone;
        EXPECT_EQ(GetPadstackDefId_F(via), zone);
        EXPECT_EQ(GetPadstackLayerCollection(ConnObj(via))->GetZoneIndex(), found);
    }
    EXPECT_EQ(GetPadstackLayerCollection(ConnObj(AddCircle())), nullptr);
}

TEST_F(Wrappers, OnlyFirstMembersOfBundlesHavePrefixes) {
    layout.CreateBundleTerminal(-1)->SetMembers({nullptr, AddTerminal(L"gap:1")});
    layout.CreateBundleTerminal(-1);
    tovkern::IBundleTerminal* bundle = layout.CreateBundleTerminal(-1);
    bundle->SetMembers({AddTerminal(L"Bus:1"), AddTerminal(L"second:1")});
    bundle->SetIsDeleted(true);
    EXPECT_TRUE(HasMemberWithPrefix(Layout(&layout), L"BUS"));
    for (const wchar_t* prefix : {L"Bu", L"second", L"gap"}) EXPECT_FALSE(HasMemberWithPrefix(Layout(&layout), prefix));
}

TEST(NumberedOps, StopAtTheFirstNull) {
    struct Node {
        Node* Op42() { return next; }
        Node* Op2() { return next; }
        Node* Op20(int number) { return number == 11 ? next : nullptr; }
        Node* Op191() { return next; }
        Node* next = nullptr;
    } chain[5];
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(ChainLookupVia42(chain), nullptr);
        chain[i].next = &chain[i + 1];
    }
    EXPECT_EQ(ChainLookupVia42(chain), &chain[4]);

    struct Flags {
        bool Op12() const { return bits & 1; }
        bool Op2() const { return bits & 2; }
        bool Op3() const { return bits & 4; }
        void Op7(const int* a, int b, int c) { bits = *a + b + c; }
        int bits = 0;
    } flags;
    for (; flags.bits < 8; ++flags.bits) EXPECT_EQ(TestOps12Not2Not3(&flags), flags.bits == 1);
    const int one = 1, *none = nullptr;
    EXPECT_TRUE(ForwardOp7IfArg(&flags, &one, 2, 3));
    EXPECT_FALSE(ForwardOp7IfArg(&flags, none, 0, 0));
    EXPECT_EQ(flags.bits, 6);
}

// Terminals

TEST_F(Wrappers, BoundaryTypesHaveNamesAndSourcesDefaults) {
    const struct {
        const wchar_t* name;
        bool isSourceOrProbe, orDC;
        int kind = TermSourceInfo::k_NoSource;
        double ohms = 0;
        const wchar_t* amplitude = L"0";
    } types[] = {{L"Port", false, false},
                 {L"PEC Boundary", false, false},
                 {L"RLC Boundary", false, false},
                 {L"Current Source", true, true, TermSourceInfo::k_Current, 5e7, L"1A"},
                 {L"Voltage Source", true, true, TermSourceInfo::k_Voltage, 1e-6, L"1V"},
                 {L"Interface Ground", false, false},
                 {L"Interface Port", false, false},
                 {L"DC Terminal", false, true},
                 {L"Voltage Probe", true, true}};
    for (int type = 0; const auto& expected : types) {
        const Term term(AddTerminal());
        EXPECT_EQ(TerminalTypeFromName(expected.name), type);
        EXPECT_TRUE(SetTermBoundaryType(term, type++));
        EXPECT_EQ(TerminalTypeName(GetTermBoundaryType(term)), expected.name);
        EXPECT_EQ(IsSourceOrProbeType(term), expected.isSourceOrProbe);
        EXPECT_EQ(IsSourceProbeOrDCType(term), expected.orDC);
        const TermSourceInfo info = GetTermSourceInfo(term);
        EXPECT_EQ(std::tuple(info.m_Name, info.m_SourceKind, info.m_Impedance, info.m_Amplitude),
                  std::tuple(AString(L"P"), expected.kind, expected.ohms, expected.ohms ? 1 : 0));
        Value amplitude;
        EXPECT_EQ(GetTermQuantity(amplitude, false, term, &ILayoutPortBase::GetAmplitude), expected.ohms != 0);
        EXPECT_EQ(amplitude.GetValueText(), expected.amplitude);
    }
    for (const int type : {-1, 9}) EXPECT_EQ(TerminalTypeName(type), L"");
    for (const wchar_t* name : {L"Port ", L"port", L""}) EXPECT_EQ(TerminalTypeFromName(name), k_NoBoundaryType);

    AssertLog log;
    EXPECT_EQ(GetTermSourceInfo(Term()).m_SourceKind, TermSourceInfo::k_NoSource);
    EXPECT_EQ(GetTermSourceInfo(Term(AddCircle())).m_SourceKind, TermSourceInfo::k_NoSource);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"0"});
}

TEST_F(Wrappers, QuantitiesAreSetWhenTheyChange) {
    const Term term(AddTerminal());
    const auto setPhase = [&](const Value* phase) {
        return SetValueIfChanged(phase, term, 0, &ILayoutPortBase::GetPhase, &ILayoutPortBase::SetPhase);
    };
    const Value zero, quarter(std::numbers::pi / 2, Units::kNone), expression(L"10 + 20", Units::kDegree);
    EXPECT_FALSE(setPhase(nullptr));
    EXPECT_TRUE(setPhase(&zero));  // the terminal had no phase
    EXPECT_FALSE(setPhase(&zero));
    SetTermBoundaryType(term, k_VoltageSource);
    EXPECT_TRUE(setPhase(&quarter));
    EXPECT_DOUBLE_EQ(GetTermSourceInfo(term).m_PhaseDeg, 90);
    EXPECT_TRUE(setPhase(&expression));
    EXPECT_DOUBLE_EQ(GetTermSourceInfo(term).m_PhaseDeg, 30);
}

TEST_F(Wrappers, PortIsFoundThroughTheExtensionToo) {
    struct WithoutOwnPort : refhost::Terminal<tovkern::IType2Terminal, tovkern::kPortInstanceTerminal> {
        using Terminal::Terminal;
        tovkern::ILayoutPort* GetLayoutPort() override { return nullptr; }
        void SetPortInstance(tovkern::IPortInstance*) override {}
        bool Op31(const AString& text) override { return text == L"asked"; }
    } terminal({static_cast<refhost::Layout&>(layout), "term", 1, nullptr}, L"old");
    EXPECT_TRUE(SetConnObjName(&terminal, L"new"));
    EXPECT_EQ(terminal.GetName(), L"new");
    EXPECT_TRUE(CallTermPortOp31(Term(&terminal), L"asked"));
    EXPECT_EQ(GetTermPortObject(Term(AddCircle())), nullptr);
}

TEST_F(Wrappers, ThreeTypesOfTerminalsAreLinkedToALayer) {
    const std::pair<ILayoutPortBase*, bool> terminals[] = {
        {layout.CreateEdgeTerminal(nullptr, L"T", -1), false},
        {AddTerminal(), true},
        {layout.CreateType2Terminal(nullptr, L"T", -1), false},
        {layout.CreatePadstackInstanceTerminal(nullptr, L"T", -1), true},
        {layout.CreateBundleTerminal(-1), false},
        {layout.CreateType5Terminal(nullptr, L"T", -1), true}};
    for (const auto& [terminal, hasLayer] : terminals) {
        const Term term(terminal);
        EXPECT_EQ(SetTermKindLink(term, 4), hasLayer);
        EXPECT_FALSE(SetTermKindLink(term, 4));
        EXPECT_FALSE(SetTermKindLink(term, tovkern::kNoLayer));
        EXPECT_EQ(GetTermKindLink(term), hasLayer ? 4 : tovkern::kNoLayer);
        EXPECT_FALSE(IsKind1WithOp44(term));
        terminal->SetReference(AddTerminal());
        EXPECT_EQ(IsKind1WithOp44(term), terminal->GetType() == tovkern::kPointTerminal);
    }
}

// SPICE files

TEST_F(Wrappers, MissingSPICEFilesAreRestored) {
    const test::Scratch scratch;
    const AString root(scratch / "", i18n::kUTF8);
    for (const wchar_t* file : {L"here.sp", L"a/restored_files/m.sp", L"a/restored_files/here.sp",
                                L"b/restored_files/m.sp", L"brestored_files/m.sp"}) {
        const files::Path path(root + file);
        files::MakeFolders(path.GetFolder());
        files::MakeFile(path);
    }
    const struct {
        AString recorded, folder, restored;  // empty: the path stays as recorded
    } cases[] = {{LR"(c:\gone\m.sp)", L"a/", L"a/restored_files/m.sp"},
                 {L"gone/m.sp", L"a", L"a/restored_files/m.sp"},
                 {L"gone/m.sp", L"b", L"brestored_files/m.sp"},
                 {root + L"here.sp", L"a/", L""},
                 {AString(std::wstring(5000, L'x')) + L"/m.sp", L"a/", L"a/restored_files/m.sp"},  // too long a path
                 {L"gone/other.sp", L"a/", L""},
                 {L"", L"a/", L""}};
    layout.CreateGroup(L"plain", -1);
    layout.CreateComponentGroup(L"without property", -1);
    tovkern::IComponentGroup* component = layout.CreateComponentGroup(L"U1", -1);
    for (const auto& c : cases) {
        ICComponentProp property;
        property.m_Model = CreateModel_F(k_SPICEModel);
        ISPICEModelImpl& spice = *property.m_Model->GetImpl()->GetSPICEModelImpl();
        spice.SetFilePath(c.recorded);
        spice.SetTerminalPin(L"in", L"1");
        component->SetComponentProp(&property);
        EXPECT_TRUE(RestoreSPICEModelFiles(Layout(&layout), root + c.folder));
        const ISPICEModelImpl& after = *component->GetComponentProp()->m_Model->GetImpl()->GetSPICEModelImpl();
        EXPECT_EQ(after.GetFilePath(), c.restored.empty() ? c.recorded : root + c.restored);
        EXPECT_TRUE(after.HasTerminal(L"in"));
    }
    RLCComponentProp other;
    other.m_Model = CreateModel_F(k_NetlistModel);
    EXPECT_FALSE(RestoreSPICEModelFile_F(other, root + L"a/"));
    EXPECT_EQ(other.m_Model->GetType(), k_NetlistModel);
}

}  // namespace
