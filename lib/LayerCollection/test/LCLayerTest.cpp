/*
 * Checks layers mostly on their own, without a collection: what copies keep, how IsEqual reports
 * differences, the order in a stack, membership in zones, solver settings and the freezing of
 * expressions. IsEqual returns its verdict and also sets bits that tell what differs, while its
 * last argument names differences to disregard. Tables hold one change or input per row with the
 * expected outcome, and a new layer is made for every row so that rows don't influence each other.
 */
#include <gtest/gtest.h>

#include "LayerCollection/LCSLayer.h"

namespace {

// Takes a number in millimetres. The constructor of Value takes metres instead, and its unit does
// not scale the number: Value(1e-3, Units::kMicrometre) equals Millimetres(1).
Value Millimetres(double number) { return MakeValueInUnits_G(number, Units::kMillimetre); }

TEST(LCLayer, CopiesLeaveTheCollectionBehind) {
    LCSLayer layer(L"Core", layer::k_DielectricLayer, Millimetres(1), L"FR4");
    layer.SetId(7);
    layer.SetIsComponentLayer(true);
    layer.SetVortSiFlag(true);
    layer.SetProdProp(1, 2, L"x");

    const auto clone = layer.Clone(false);
    // Clone(false) drops the id but keeps the component flag, whereas the copy constructor drops
    // that flag.
    EXPECT_EQ(clone->GetId(), LCLayer::k_NoId);
    EXPECT_TRUE(clone->IsComponentLayer());
    EXPECT_EQ(layer.Clone(true)->GetId(), 7);
    EXPECT_FALSE(LCSLayer(layer).IsComponentLayer());

    // Assignment to itself, written so that compilers don't warn. The solver settings must not be
    // freed before they are copied.
    layer = *&layer;
    EXPECT_NE(layer.mSolverProps.Find(L"VORT"), nullptr);
    LCSLayer other;
    other = layer;
    // The two layers differ in this flag from here on. It counts only once both use solver
    // settings and have a type that has them, which the next steps switch on one by one.
    other.SetVortSiFlag(false);
    int differences = 0;
    EXPECT_TRUE(layer.IsEqual(other, differences, 0)) << "solver settings are not in use";
    layer.mUseSolverProps = other.mUseSolverProps = true;
    EXPECT_TRUE(layer.IsEqual(other, differences, 0)) << "dielectrics have none";
    layer.SetType(layer::k_SignalLayer);
    other.SetType(layer::k_SignalLayer);
    EXPECT_FALSE(layer.IsEqual(other, differences, 0));
    EXPECT_EQ(differences, k_FieldSolverDiffers);
}

TEST(LCLayer, TellsWhatDiffers) {
    struct Case {
        const char* what;
        std::function<void(LCSLayer&)> change;
        // The expected bits, and the flag that should make IsEqual disregard the change. With 0 or
        // less that second check is skipped.
        int differences, ignoring;
        bool isEqual = false;
    };
    // Some rows need a second look. Changing the type also changes the fill material, so that is
    // put back. The name row differs in case alone, which still counts here. The thickness of 1e-3
    // metres is the same millimetre in another unit, and 2e-22 is small enough to pass as
    // rounding.
    const Case cases[] = {
        {"id", [](LCSLayer& l) { l.SetId(2); }, k_StackupIdentityDiffers, k_IgnoreIds},
        {"type", [](LCSLayer& l) { l.SetType(layer::k_DielectricLayer), l.mFillMaterial = L"FR4_epoxy"; },
         k_StackupIdentityDiffers, -1, true},
        {"side", [](LCSLayer& l) { l.mTopBottom = k_Top; }, k_SideDiffers, -1},
        {"name", [](LCSLayer& l) { l.SetName(L"top"); }, k_StackupLayerDiffers, k_IgnoreName},
        {"colour", [](LCSLayer& l) { l.mColor = 5; }, k_StackupLayerDiffers, k_IgnoreAppearance},
        {"zones", [](LCSLayer& l) { l.SetZones({2}); }, k_StackupLayerDiffers, k_IgnoreZones},
        {"elevation", [](LCSLayer& l) { l.SetLowerElevation(Millimetres(1)); }, k_GeometryDiffers, -1},
        {"unit", [](LCSLayer& l) { l.SetThickness(Value(1e-3, Units::kMicrometre)); }, 0, 0, true},
        {"rounded roughness", [](LCSLayer& l) { l.mRoughness[k_TopSide].m_Size += 2e-22; }, 0, 0, true},
        {"ground", [](LCSLayer& l) { l.SetFmdInfiniteGround(true); }, k_PlanarSolverDiffers, -1},
        {"side wall", [](LCSLayer& l) { l.mRoughness[k_WallSide] = {}; }, k_FieldSolverDiffers, -1},
        {"bottom", [](LCSLayer& l) { l.mRoughness[k_BottomSide] = {}; }, k_MaterialDiffers, -1},
        {"material", [](LCSLayer& l) { l.mMaterial = L"Copper"; }, k_MaterialDiffers, -1},
        {"oxide", [](LCSLayer& l) { l.AddOxide(Millimetres(1), L"SiO2"); }, k_TSVDiffers, -1},
    };
    LCSLayer layer(L"Top", layer::k_SignalLayer, Millimetres(1), L"copper");
    layer.SetId(1);
    layer.SetZones({1});
    // Without this, the rows about solver settings would report no difference.
    layer.mUseSolverProps = true;
    for (const Case& c : cases) {
        LCSLayer other = layer;
        c.change(other);
        // Reset for every row, so the bits belong to one change.
        int differences = 0;
        EXPECT_EQ(layer.IsEqual(other, differences, 0), c.isEqual) << c.what;
        EXPECT_EQ(differences, c.differences) << c.what;
        EXPECT_TRUE(c.ignoring <= 0 || layer.IsEqual(other, differences, c.ignoring)) << c.what;
    }
    int differences = 0;
    // A plain layer cannot match a stackup layer, so many bits are set together instead of one.
    EXPECT_FALSE(layer.IsEqual(LCLayer(L"Top", layer::k_RatLayer), differences, 0));
    EXPECT_EQ(differences, 0x7F);
}

TEST(LCLayer, StackOrder) {
    const auto make = [](double elevation, double thickness, layer::LayerType type) {
        LCSLayer layer(L"", type, Value(thickness, Units::kMillimetre), L"");
        layer.SetLowerElevation(Value(elevation, Units::kMillimetre));
        return layer;
    };
    // Top starts higher and so comes first. Thick starts level with the others below it and wins
    // by its greater thickness.
    const LCSLayer top = make(2, 1, layer::k_SignalLayer), thick = make(1, 1, layer::k_SignalLayer);
    // Starting 5e-11 higher does not put it above thick, so that much counts as level. It has the
    // thickness of metal, and then the dielectric comes before the metal.
    const LCSLayer dielectric = make(1 + 5e-11, 0.5, layer::k_DielectricLayer);
    LCSLayer metal = make(1, 0.5, layer::k_SignalLayer), next = metal;
    // These two agree in all else, so the smaller order index comes first.
    metal.SetOrderIndex(1), next.SetOrderIndex(2);
    const LCLayer rat(L"", layer::k_RatLayer), unknown;
    const LCLayer* fromTheTop[] = {&top, &thick, &dielectric, &metal, &next, &rat, &unknown};
    // Compares every pair in both directions, so a result that contradicts its mirror image or a
    // layer that differs from itself is found.
    for (size_t a = 0; a < std::size(fromTheTop); ++a)
        for (size_t b = 0; b < std::size(fromTheTop); ++b)
            EXPECT_EQ(fromTheTop[a]->CompareStackOrder(*fromTheTop[b]), a < b ? 1 : a > b ? -1 : 0) << a << " " << b;
}

TEST(LCLayer, FillMaterialFollowsTheType) {
    LCSLayer layer(L"a", layer::k_SignalLayer);
    EXPECT_EQ(layer.mFillMaterial, L"FR4_epoxy");
    layer.SetType(layer::k_DielectricLayer);
    // The default fill material goes when the type changes to a dielectric, but a material set by
    // hand, such as air below, stays through a change of type.
    EXPECT_EQ(layer.mFillMaterial, L"");
    layer.mFillMaterial = L"air";
    layer.SetType(layer::k_SignalLayer);
    EXPECT_EQ(layer.mFillMaterial, L"air");
    // Turns the type that GetType reports into a conducting layer, although SetType was given a
    // signal layer.
    layer.mNegative = true;
    EXPECT_EQ(layer.GetType(), layer::k_ConductingLayer);
}

TEST(LCLayer, ZonesOutsideACollection) {
    LCLayer glue(L"glue", layer::k_GlueLayer), rat(L"rat", layer::k_RatLayer);
    // A layer without any zone counts as independent of zones. The first zone it joins ends that,
    // and from then on it is in the named zones alone.
    EXPECT_TRUE(glue.IsZoneIndependent());
    EXPECT_TRUE(glue.SetInZone(3, true));
    // The result tells whether something changed: glue is in zone 3 already, and it was not in
    // zone 4.
    EXPECT_FALSE(glue.SetInZone(3, true));
    EXPECT_FALSE(glue.SetInZone(4, false));
    EXPECT_FALSE(glue.IsZoneIndependent());
    EXPECT_TRUE(glue.IsInZone(3));
    EXPECT_FALSE(glue.IsInZone(4));
    EXPECT_TRUE(rat.SetInZone(3, true));
    // A rat layer is in all zones, so its set stays empty and it is also in zone 4, which was
    // never named.
    EXPECT_TRUE(rat.GetZones().empty());
    EXPECT_TRUE(rat.IsInZone(4));
    // The layer gets its own set back, which must not be emptied on the way.
    glue.SetZones(glue.GetZones());
    EXPECT_EQ(glue.GetZones(), ZoneSet{3});
}

TEST(LCLayer, VortThickness) {
    const Value none(-1, Units::kNone);
    // Here known is the return value and result the thickness handed out, with -1 for none. For
    // example, k_FromLayer gives -1 for a layer with a thickness but 0 for one without, and an
    // unknown mode or a dielectric gives false and -1.
    const struct {
        layer::LayerType type;
        LCVORTSolverProp::ThicknessMode mode;
        double thickness;
        bool known;
        double result;
    } cases[] = {{layer::k_SignalLayer, LCVORTSolverProp::k_FromLayer, 1, true, -1},
                 {layer::k_SignalLayer, LCVORTSolverProp::k_FromLayer, 0, true, 0},
                 {layer::k_SignalLayer, LCVORTSolverProp::k_LayerThickness, 1, true, 1},
                 {layer::k_SignalLayer, LCVORTSolverProp::k_Explicit, 1, true, 5},
                 {layer::k_SignalLayer, LCVORTSolverProp::ThicknessMode(3), 1, false, -1},
                 {layer::k_DielectricLayer, LCVORTSolverProp::k_LayerThickness, 1, false, -1}};
    for (const auto& c : cases) {
        LCSLayer layer(L"a", c.type, Value(c.thickness, Units::kMillimetre), L"");
        layer.mUseSolverProps = true;
        // The 5 is set in every case, but comes back for k_Explicit alone.
        layer.SetVortThicknessSetting(c.mode, Value(5, Units::kMillimetre));
        LCVORTSolverProp::ThicknessMode mode;
        Value thickness;
        EXPECT_EQ(layer.GetVortThicknessSetting(mode, thickness), c.known);
        EXPECT_EQ(thickness.GetValue(), c.result);
        layer.mUseSolverProps = false;
        EXPECT_FALSE(layer.GetVortThicknessSetting(mode, thickness));
    }
}

TEST(LCSolverProps, KeepUnknownSolversWithoutSettings) {
    LCSolverProps props;
    EXPECT_EQ(props.FindOrMake(L"foo"), nullptr);
    // An unknown name gives null, but an entry for it is kept. Asking twice must not make a second
    // one.
    EXPECT_EQ(props.FindOrMake(L"foo"), nullptr);
    EXPECT_EQ(props.GetAll().size(), 1u);
    ASSERT_NE(props.FindOrMake(L"flatmode"), nullptr);
    // The names of solvers are compared with their case.
    EXPECT_EQ(props.Find(L"Flatmode"), nullptr);

    LCFMDSolverProp ground;
    ground.m_InfiniteGround = true;
    // An empty text, one without its closing bracket and one with just an unknown key leave both
    // settings as they are.
    for (const wchar_t* text : {L"", L"so(vly=true", L"so(other=1)"}) ground.Read(text);
    EXPECT_TRUE(ground.m_InfiniteGround);
    EXPECT_FALSE(ground.m_ViaLayer);
    ground.Read(L"so(vly=true)");
    EXPECT_TRUE(ground.m_InfiniteGround && ground.m_ViaLayer);
}

TEST(LCLayer, FreezesExpressionsAndMaterials) {
    LCSLayer layer(L"a", layer::k_SignalLayer);
    VariableTable variables;
    {
        // Expressions can look up their variables while this name space lives. It ends with the
        // block, so what is checked afterwards has to be frozen by then.
        VariableNameSpace names;
        names.Add(variables);
        variables.Set(L"h", Millimetres(2));
        variables.Set(L"$metals", Value(L"[\"copper\", \"gold\"]", Units::kNone));
        layer.SetThickness(Value(L"h", Units::kMillimetre));
        layer.AddOxide(Value(L"2 * h", Units::kMillimetre), L"SiO2");
        // Indexes count from 0, so this is gold. The leading plus of the next one is dropped when
        // the reference is resolved, but stays if the text is no valid reference.
        layer.mMaterial = L"$metals[1]";
        layer.mFillMaterial = L"+$metals[0]";
        EXPECT_TRUE(layer.HasUnresolvedParameters());
        EXPECT_EQ(layer.GetResolvedMaterial(), L"gold");
        layer.ResolveParameters();
        EXPECT_FALSE(layer.HasUnresolvedParameters());
        EXPECT_EQ(ResolveTextArrayReference(L"+no such[1]"), L"+no such[1]");
    }
    // Had the expressions stayed, the layer would now give 3 and 6 instead of 2 and 4.
    variables.Set(L"h", Millimetres(3));
    EXPECT_EQ(layer.GetStoredThickness(), Millimetres(2));
    EXPECT_EQ(layer.GetOxideThickness(0), Millimetres(4));
    EXPECT_EQ(layer.mMaterial, L"gold");
    EXPECT_EQ(layer.mFillMaterial, L"copper");
}

}  // namespace
