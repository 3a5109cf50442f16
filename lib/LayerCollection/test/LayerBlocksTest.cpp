/*
 * Sends layers through three text forms and checks that what comes back equals what went out.
 * `Write` and `Read` turn a `Form` into the matching pair of layer methods, so one test body can
 * cover all the forms. Round trips are judged by `IsEqual`, by writing the copy again in the flat
 * form and comparing packed text, or by both. Hand-written records then pin down defaults,
 * fallbacks and result codes, and the last tests look at which values each form writes.
 */
#include <gtest/gtest.h>

#include <functional>

#include "LayerCollection/LCSLayer.h"
#include "scratch/Records.h"

namespace {

// An item must be read in the form in which it was written. Failure messages print the form as its
// number: 0 flat, 1 function, 2 block.
enum Form { k_Flat, k_Function, k_Block };

// The block form starts from a plain `CBlock`, the other two from `CBlock_func`. A failed write is
// recorded by `EXPECT_TRUE` but doesn't stop the caller, which still gets the item.
io::CBlock Write(LCLayer& layer, Form form) {
    io::CBlock item = form == k_Block ? io::CBlock(L"layer") : io::CBlock_func(L"Layer");
    if (form == k_Flat)
        layer.DoDataExchange(item, false);
    else
        EXPECT_TRUE(form == k_Function ? layer.WriteFunctionBlock(item) : layer.WriteBlock(item));
    return item;
}

// `DoDataExchange` goes both ways: true reads here, false writes in `Write`. The false given to
// `ReadBlock` asks for a full read; true, used in `UpdatesChangeWhatTheBlockHolds`, keeps what the
// block doesn't mention.
io::ReadError Read(LCLayer& layer, io::CBlock& item, Form form) {
    return form == k_Flat       ? layer.DoDataExchange(item, true)
           : form == k_Function ? layer.ReadFunctionBlock(item)
                                : layer.ReadBlock(item, false);
}

// A layer without any default value.
LCSLayer MakeFullLayer(layer::LayerType type) {
    // Quotes, a percent sign, a line break and a non-ASCII letter in the name show that packing
    // escapes text and doesn't use it as a format.
    LCSLayer layer(L"Top \"50%s\"\n\x3b1", type, k_Bottom, 4, 0x123456, MakeValueInUnits_G(35, Units::kMicrometre),
                   L"copper");
    layer.SetId(12);
    // An expression instead of a plain number, so that losing its text on the way can show up.
    layer.SetLowerElevation(Value(L"1mm + 0.2", Units::kMillimetre));
    layer.mTransparency = 10;
    layer.mVisFlag = 5;
    layer.mLocked = true;
    layer.mDrawOverride = 2;
    layer.SetZones({0, 3, k_LastIdZone});
    // Quotes, `#` and an unclosed brace would upset the parser if property text were packed
    // without escaping.
    layer.SetProdProp(3, 4, L"a \"#quoted#\" text{");
    layer.mIgnore = layer.mUseEtch = layer.mUseRoughness = layer.mUseSolverProps = true;
    layer.mEtch = Value(0.5, Units::kNone);
    // The three sides get three different models, so a form that swaps sides or copies one over
    // another fails the comparison.
    layer.mRoughness = {RoughnessModel(Value(1e-6, Units::kMicrometre)),
                        RoughnessModel(Value(2e-6, Units::kMicrometre), 3.5), DefaultHurayModel()};
    layer.SetVortThicknessSetting(LCVORTSolverProp::k_Explicit, Value(L"2mm * 2", Units::kMillimetre));
    layer.SetFmdViaLayer(true);
    return layer;
}

TEST(LayerBlocks, StackupLayersComeBackFromEveryForm) {
    LCSLayer signal = MakeFullLayer(layer::k_SignalLayer), plane = signal;
    plane.mNegative = true;
    plane.mFillMaterial = {};  // metal in overlapping stacks has none
    // All colour bits are set. The block form writes this as the unsigned number 4294967295, which
    // has to become -1 again on reading.
    plane.mColor = -1;
    plane.mRoughness[k_BottomSide] = NoRoughnessModel();
    LCSLayer dielectric = MakeFullLayer(layer::k_DielectricLayer);
    LCSLayer via(L"via", L"upper", L"lower", L"copper");
    via.SetId(0);
    via.mIsTSV = true;
    // The model has to survive although the flag that would put it to use is off.
    via.mRoughness[k_TopSide] = DefaultGroisseModel();  // mUseRoughness stays false
    via.SetOxides({Value(1e-6, Units::kMicrometre), Value(L"1um + 1", Units::kMicrometre)}, {L"SiO2", L"air"});

    for (LCSLayer* layer : {&signal, &plane, &dielectric, &via}) {
        // Assignment to a default layer has to carry over everything the flat form writes, so the
        // two packed texts must match.
        LCSLayer assigned;
        assigned = *layer;
        EXPECT_EQ(Write(assigned, k_Flat).Pack(), Write(*layer, k_Flat).Pack());
        for (Form form : {k_Flat, k_Function, k_Block}) {
            const AString text = Write(*layer, form).Pack();
            // Packing the text as a value of another record escapes its quotes a second time. `&&`
            // keeps `FindValue` from running on a record that failed to unpack.
            io::CBlock record(L"record"), again;  // a stored stackup is a text within texts
            record.Add(L"text", text);
            AString unpacked;
            ASSERT_TRUE(again.Unpack(record.Pack()) && again.FindValue(L"text")->Query(unpacked));
            io::CBlock item;
            ASSERT_TRUE(item.Unpack(unpacked));

            // The copy starts as a nameless signal layer, so the name and the dielectric type can
            // only come from the item.
            LCSLayer copy({}, layer::k_SignalLayer);
            EXPECT_EQ(Read(copy, item, form), io::kReadOk);
            int differences = 0;
            EXPECT_TRUE(layer->IsEqual(copy, differences, 0)) << text << form;
            EXPECT_EQ(differences, 0) << text << form;
            // Comparing the flat texts as well catches a field that `IsEqual` passes over,
            // provided that the flat form writes it.
            EXPECT_EQ(Write(copy, k_Flat).Pack(), Write(*layer, k_Flat).Pack()) << form;
        }
    }
}

TEST(LayerBlocks, PlanesOfADatabaseComeBackFromStoredStackups) {
    io::CBlock record;
    ASSERT_TRUE(record.Unpack(LR"(SLayer(N="GND" ID=1 T="ground" Th=3.5e-05 Mat="copper"))"));
    LCSLayer plane;
    // Only the type is asserted after this read, not the result: the record has no `LElev`, which
    // the flat records further down do have.
    Read(plane, record, k_Flat);
    ASSERT_EQ(plane.GetType(), layer::k_ConductingLayer);
    // The flat reader leaves `mNegative` off for 'ground', while the function reader turns it on
    // for a bare 'ground' layer. The writers must therefore store enough to tell such a plane from
    // a negative one.
    for (Form form : {k_Function, k_Block}) {
        io::CBlock item = Write(plane, form);
        LCSLayer copy;
        EXPECT_EQ(Read(copy, item, form), io::kReadOk);
        int differences = 0;
        EXPECT_TRUE(plane.IsEqual(copy, differences, 0)) << item.Pack() << differences;
    }
}

TEST(LayerBlocks, PlainLayersComeBackFromEveryForm) {
    LCLayer layer(L"glue", layer::k_GlueLayer, k_Template, 3, 0xFFFFFF);
    layer.SetId(3);
    layer.SetZones({1});
    layer.SetProdProp(0, 1, L"x");
    for (Form form : {k_Flat, k_Function, k_Block}) {
        io::CBlock item = Write(layer, form);
        // A default layer has a type that no type set holds, so the type must come from the item.
        LCLayer copy;
        EXPECT_EQ(Read(copy, item, form), io::kReadOk);
        EXPECT_EQ(Write(copy, k_Flat).Pack(), Write(layer, k_Flat).Pack());
    }
}

// Records as older versions or other programs wrote them.
struct Case {
    Form form;
    const wchar_t* text;
    // An int, so that it can hold a `ReadError` value as well as what `DeleteObjectReturner_G()`
    // returns.
    int result;
    // Records that are judged by their result alone leave this out and get a check that passes.
    std::function<bool(const LCSLayer&)> check = [](const LCSLayer&) { return true; };
};

TEST(LayerBlocks, ReadsRecordsOfOtherVersions) {
    const auto model = [](const LCSLayer& l, RoughnessSide side) { return l.mRoughness[size_t(side)]; };
    const Value one = MakeValueInUnits_G(1, Units::kMicrometre),
                two = MakeValueInUnits_G(2, Units::kMicrometre);  // plain numbers in the records are micrometres
    // With RMdl='Huray' NR=1 HRatio=4 the sides without a model of their own become `huray`. BR=2
    // gives the bottom `groisse2` only if BRMdl='Groisse' comes with it; alone it is ignored and
    // the bottom is `huray` too.
    const RoughnessModel groisse1(one), groisse2(two), huray(one, 4);
    // In the function form a missing name or `Layer` item gives `kReadMissing`, while a present
    // but unusable value, such as ID=-1 or T='metal', gives `DeleteObjectReturner_G()`. The block
    // form also gives the latter when 'Top Bottom' is absent.
    const Case cases[] = {
        {k_Flat, L"a(ID=1 T='signal' Th=1 LElev=0 Mat='m')", io::kReadMissing, [](auto& l) { return l.GetId() == 1; }},
        {k_Flat, L"a(N='a' ID=1 T='ground' Vf=5 Th=1 LElev=0 Mat='m')", io::kReadOk,
         [](auto& l) { return l.GetType() == layer::k_ConductingLayer && !l.mNegative && l.mVisFlag == 5; }},
        {k_Flat, L"a(N='a' ID=1 T='signal' Th=1 LElev=0 Mat='m' UseR=false BUseR=true R=1)", io::kReadOk,
         [&](auto& l) {
             // BUseR=true is enough to switch roughness on for the layer although UseR is false.
             // R=1 stands for 1 micrometre and also fills the bottom and the wall, which have no
             // value here.
             return l.mUseRoughness && model(l, k_TopSide) == groisse1 && model(l, k_BottomSide) == groisse1 &&
                    model(l, k_WallSide) == groisse1;
         }},
        {k_Flat, L"a(N='a' ID=1 T='signal' Th=1 LElev=0 Mat='m' RMdl='Huray' NR=1 HRatio=4 BRMdl='Groisse' BR=2)",
         io::kReadOk, [&](auto& l) { return model(l, k_BottomSide) == groisse2 && model(l, k_WallSide) == huray; }},
        {k_Flat, L"a(N='a' ID=1 T='signal' Th=1 LElev=0 Mat='m' RMdl='Huray' NR=1 HRatio=4 BR=2)", io::kReadOk,
         [&](auto& l) { return model(l, k_BottomSide) == huray; }},

        {k_Function, L"a(N='a')", io::kReadMissing},
        {k_Function, L"a(Layer(ID=1 T='signal'))", io::kReadMissing},
        {k_Function, L"a(Layer(N='a' ID=-1 T='signal'))", io::DeleteObjectReturner_G()},
        {k_Function, L"a(Layer(N='a' ID=1 T='metal'))", io::DeleteObjectReturner_G()},
        {k_Function, L"a(Layer(N='a' ID=1 T='signal' TB='left'))", io::DeleteObjectReturner_G()},
        {k_Function, L"a(Layer(N='a' ID=1 T='signal' Vis=false))", io::kReadOk,
         [](auto& l) {
             // Vis=false clears the whole flag word, and a layer without a colour gets the palette
             // colour of its type.
             return l.mVisFlag == 0 && l.mColor == GetPaletteColorForSide(layer::k_SignalLayer, k_Neither) &&
                    l.mTransparency == 0;
         }},
        {k_Function, L"a(Layer(N='a' ID=1 T='signal' Col=4278190335))", io::kReadOk,
         [](auto& l) { return std::uint32_t(l.mColor) == 0xFF0000FF && l.mFillMaterial == L"FR4_epoxy"; }},
        {k_Function, L"a(Layer(N='a' ID=1 T='ground') SubL(Th=1) SubL(Th=2 FilMat='f'))", io::kReadOk,
         [](auto& l) {
             // With two `SubL` items the second one counts: Th=2 becomes 2 mm and 'f' the fill. A
             // fourth `SubL` makes the read fail, as a later case shows.
             return l.mNegative && l.GetType() == layer::k_ConductingLayer && l.mFillMaterial == L"f" &&
                    l.GetThickness() == Value(2, Units::kMillimetre) && !l.mUseRoughness;
         }},
        {k_Function, L"a(Layer(N='a' ID=1 T='ground') IsViaLayer=true ViaLayerUpperRefLayerId='u')", io::kReadOk,
         [](auto& l) { return !l.mNegative && l.GetViaLayerRefName(true) == L"u"; }},
        {k_Function, L"a(Layer(N='a' ID=1 T='signal') SubL() SubL() SubL() SubL())", io::DeleteObjectReturner_G()},
        {k_Function, L"a(Layer(N='a' ID=1 T='dielectric') SubL(FilMat='f' R=0))", io::kReadOk,
         [](auto& l) { return l.mFillMaterial.empty() && !l.mUseRoughness; }},
        {k_Function, L"a(Layer(N='a' ID=1 T='signal') SubL(R=1 BR=2) ModelAsInfGround=true)", io::kReadOk,
         [&](auto& l) {
             // No use flag is stored, so a roughness other than zero switches `mUseRoughness` on;
             // R=0 in the case before leaves it off. The bottom takes its own BR=2 instead of R=1.
             return l.mUseRoughness && model(l, k_TopSide) == groisse1 && model(l, k_BottomSide) == groisse2 &&
                    l.GetFmdInfiniteGround() && !l.GetFmdViaLayer();
         }},
        {k_Function, L"a(Layer(N='a' ID=1 T='signal') ModelAsInfGround=true Usp=false)", io::kReadOk,
         [](auto& l) { return !l.mUseSolverProps; }},

        {k_Block, L"a{Name='a' Type='signal'}", io::DeleteObjectReturner_G()},
        {k_Block, L"a{Name='a' Type='signal' 'Top Bottom'='top' ViaLayerUpperRefLayerId='u'}", io::kReadOk,
         [](auto& l) { return l.GetId() == LCLayer::k_NoId && l.GetViaLayerRefName(true).empty(); }},
        {k_Block, L"a{Name='a' Type='signal' 'Top Bottom'='top' Sublayer{Roughness=1} Via=true}", io::kReadOk,
         [&](auto& l) { return model(l, k_BottomSide) == groisse1 && l.mUseRoughness && l.GetFmdViaLayer(); }},
        {k_Block, L"a{Name='a' Type='signal' 'Top Bottom'='top' Sublayer{Roughness=1 BotRoughness=2}}", io::kReadOk,
         [&](auto& l) { return model(l, k_BottomSide) == groisse2 && model(l, k_WallSide) == groisse1; }},
        {k_Block, L"a{Name='a' Type='signal' 'Top Bottom'='top' RMdl='Huray' NR=1 HRatio=4 SRMdl='Huray' SNR=2}",
         io::kReadOk,
         [&](auto& l) { return model(l, k_BottomSide) == huray && model(l, k_WallSide) == RoughnessModel(two, 4); }},
        {k_Block,
         L"a{Name='a' Type='signal' 'Top Bottom'='top' Sublayer{Roughness=0 BotRoughness=0 SideRoughness=0} UseR=true "
         L"RMdl='Huray' NR=1 HRatio=4}",
         io::kReadOk, [&](auto& l) { return model(l, k_BottomSide) == huray && model(l, k_WallSide) == huray; }},
    };
    // In the last record the zeros inside `Sublayer` give way to the Huray model stored outside
    // it, for the bottom and the wall alike.
    for (const Case& c : cases) {
        io::CBlock item = test::UnpackQuoted(c.text);
        LCSLayer layer({}, layer::k_SignalLayer);
        EXPECT_EQ(Read(layer, item, c.form), c.result) << AString(c.text);
        // The check also runs after a failed read: the first record lacks its name and yields
        // `kReadMissing`, yet its id 1 must have been taken over.
        EXPECT_TRUE(c.check(layer)) << AString(c.text);
    }
}

TEST(LayerBlocks, PlainLayersThatNeedMending) {
    // Values that don't suit the layer are mended without failing the read. An outline can't lie
    // on top, so its side becomes `k_Neither`; Vf=5 of a flat glue layer becomes `k_Visible`,
    // while the block form keeps VisFlag=5.
    const struct {
        Form form;
        const wchar_t* text;
        TopBottomAssociation side;
        int visFlag;
    } cases[] = {{k_Flat, L"a(N='a' ID=1 T='glue' TB='top' Vf=5)", k_Top, LCLayer::k_Visible},
                 {k_Flat, L"a(N='a' ID=1 T='glue' Vf=0)", k_Neither, 0},
                 {k_Block, L"a{Name='a' Type='outline' 'Top Bottom'='top' VisFlag=5}", k_Neither, 5},
                 {k_Block, L"a{Name='a' Type='glue' 'Top Bottom'='bottom' Visible=false}", k_Bottom, 0}};
    for (const auto& c : cases) {
        io::CBlock item = test::UnpackQuoted(c.text);
        LCLayer layer;
        EXPECT_EQ(Read(layer, item, c.form), io::kReadOk) << AString(c.text);
        EXPECT_EQ(layer.mTopBottom, c.side) << AString(c.text);
        EXPECT_EQ(layer.mVisFlag, c.visFlag) << AString(c.text);
    }
    // Without `T` the flat read of a plain layer throws instead of returning a `ReadError`.
    io::CBlock untyped = io::CBlock_func(L"a");
    untyped.Add(L"N", L"a");
    LCLayer layer;
    EXPECT_THROW(layer.DoDataExchange(untyped, true), std::out_of_range);
}

TEST(LayerBlocks, UpdatesChangeWhatTheBlockHolds) {
    LCSLayer layer = MakeFullLayer(layer::k_SignalLayer);
    LCSLayer expected = layer;
    expected.SetName(L"new");
    expected.mLocked = false;
    io::CBlock block(L"a");
    block.Add(L"Name", L"new");
    block.Add(L"Locked", false);
    // In update mode the absent type, side and id are no error and keep their values; a full read
    // of this block would fail for want of 'Top Bottom'.
    EXPECT_EQ(layer.ReadBlock(block, true), io::kReadOk);
    EXPECT_EQ(Write(layer, k_Flat).Pack(), Write(expected, k_Flat).Pack());
}

TEST(LayerBlocks, LeavesOutWhatHasItsDefault) {
    LCSLayer layer(L"a", layer::k_SignalLayer);
    io::CBlock item = Write(layer, k_Function), block = Write(layer, k_Block), flat = Write(layer, k_Flat);
    EXPECT_TRUE(flat.FindValue(L"Etch") && !item.FindValue(L"Etch") && !block.FindValue(L"Etch"));
    EXPECT_TRUE(flat.FindValue(L"RMdl") && item.FindValue(L"RMdl") && !block.FindValue(L"RMdl"));
    // The block form writes the side even when it is the default, because its reader rejects a
    // layer without one. In the function form the side would stand inside the nested `Layer` item.
    EXPECT_TRUE(!flat.FindValue(L"TB") && !item.FindFunc(L"Layer")->FindValue(L"TB") && block.FindValue(L"Top Bottom"));
    EXPECT_FALSE(flat.FindValue(L"pps"));
    layer.mColor = -1;
    EXPECT_EQ(Write(layer, k_Block).FindValue(L"Color")->GetText(), L"4294967295");
}

TEST(LayerBlocks, LayerItems) {
    io::CBlock block;
    // A rat layer is refused and leaves nothing in the block, as the packed text below shows. The
    // items hold their values by position: name, type and side, then thickness and material for a
    // stackup layer.
    EXPECT_FALSE(LCLayer(L"r", layer::k_RatLayer).WriteLayerItem(block, 0));
    EXPECT_TRUE(LCLayer(L"g", layer::k_GlueLayer).WriteLayerItem(block, 0));
    EXPECT_TRUE(LCSLayer(L"s", layer::k_SignalLayer, Value(2, Units::kMillimetre), L"m").WriteLayerItem(block, 0));
    EXPECT_EQ(block.Pack(),
              L"\"\"{Layer(\"g\" \"glue\" \"neither\") StackupLayer(\"s\" \"signal\" \"neither\" 2 \"m\")}");
}

}  // namespace
