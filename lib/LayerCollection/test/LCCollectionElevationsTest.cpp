/*
 * Checks where layers lie: how a collection stacks them, follows variables in their lengths, keeps
 * order and amounts through writing and reading, and shows them on an evenly spaced grid. The
 * helpers Metal and Dielectric take a thickness and a lower elevation in micrometres, and Show
 * gives the layers from the top down as name, lower and upper edge. In a laminate the layers are
 * stacked on each other, while in an overlapping stack metal may lie inside a dielectric. Tests
 * with expressions create Variables first, change h and compare Show again, because elevations are
 * worked out anew after such a change.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "StackupForTest.h"
#include "plinth/Message.h"
#include "scratch/AssertLog.h"
#include "scratch/Records.h"

namespace {

double GetLower(const LCCollection& collection, const AString& name) {
    return collection.FindByName(name)->AsStackupLayer()->GetLowerElevation().GetValue() / k_Micrometre;
}

// Makes the variable "h", in micrometres, known to expressions.
struct Variables {
    explicit Variables(double h) {
        SetH(h);
        space.Add(table);
    }
    void SetH(double h) { table.Set(L"h", Length(h)); }
    // The name space keeps using the table after Add, since SetH changes the table alone. As the
    // first member the table also outlives the name space.
    VariableTable table;
    VariableNameSpace space;
};

TEST(LCCollectionElevations, OnlyDielectricsOfAnOverlappingStackAreStacked) {
    // The metal lies inside the lower of two dielectrics, either at its bottom or higher.
    for (const double metalLower : {0., 5.}) {
        LCCollection collection =
            MakeOverlapping({Dielectric(L"B", 10, 20), Dielectric(L"A", 20), Metal(L"M", 2, metalLower)});
        ASSERT_TRUE(collection.Validate());
        ASSERT_TRUE(collection.AddLayerAbove(Metal(L"On", 3), L"M"));
        // M lies in A, so New goes on top of A, and Base below goes under A rather than under M.
        // From the bottom this gives Base 0-6, A 6-26, New 26-30 and B 30-40, while M stays where
        // it was.
        ASSERT_TRUE(collection.AddLayerAbove(Dielectric(L"New", 4), L"M"));
        ASSERT_TRUE(collection.AddLayerBelow(Dielectric(L"Base", 6), L"M"));
        EXPECT_EQ(GetLower(collection, L"Base"), 0);
        EXPECT_EQ(GetLower(collection, L"A"), 6);
        EXPECT_EQ(GetLower(collection, L"New"), 26);
        EXPECT_EQ(GetLower(collection, L"B"), 30);
        EXPECT_EQ(GetLower(collection, L"M"), metalLower);
        EXPECT_DOUBLE_EQ(GetLower(collection, L"On"), metalLower + 2);
        ASSERT_TRUE(collection.RemoveLayer(L"M", true));
        EXPECT_EQ(GetLower(collection, L"Base"), 0);
        EXPECT_TRUE(collection.Validate());
    }
    // B doesn't move down when the lowest dielectric is removed, because the lowest layer of the stack is metal.
    LCCollection collection =
        MakeOverlapping({Metal(L"Top", 5, 20), Dielectric(L"B", 15, 10), Dielectric(L"A", 10), Metal(L"Bottom", 5)});
    EXPECT_TRUE(collection.RemoveLayer(L"A", true));
    EXPECT_EQ(Show(collection), "Top 20-25, B 10-25, Bottom 0-5");

    // Metal that is put below a layer lies on the next one, or it begins where a layer within a dielectric begins.
    // It doesn't lie on a layer that is level with the named one.
    for (const auto& [reference, lower] :
         {std::pair(L"Level", 90.), {L"Top", 55.}, {L"Inner", 50.}, {L"D", 5.}, {L"Bottom", 0.}}) {
        // New lands at 55 below Top because Inner spans 50-55, and at 5 below D because Bottom
        // ends there. Inner lies within D, so New begins at 50 with it. Below Level it begins at
        // 90, not at 95 on Top, which is level with the named layer.
        LCCollection embedded = MakeOverlapping({Metal(L"Level", 5, 90), Metal(L"Top", 5, 90), Metal(L"Inner", 5, 50),
                                                 Dielectric(L"D", 90), Metal(L"Bottom", 5)});
        ASSERT_TRUE(embedded.AddLayerBelow(Metal(L"New", 4), reference));
        EXPECT_DOUBLE_EQ(GetLower(embedded, L"New"), lower) << AString(reference);
    }

    // Metal that became a dielectric by mistake goes back to where it was.
    LCCollection mistaken = MakeOverlapping({Metal(L"Upper", 5, 12), Metal(L"Lower", 5, 3), Dielectric(L"D", 20)});
    const std::unique_ptr<LCLayer> before = mistaken.FindByName(L"Lower")->Clone(true), mistake = before->Clone(true);
    mistake->SetType(layer::k_DielectricLayer);
    EXPECT_TRUE(mistaken.UpdateLayer(*mistake));
    EXPECT_TRUE(mistaken.UpdateLayer(*before));
    EXPECT_EQ(Show(mistaken), "Upper 12-17, Lower 3-8, D 0-20");
}

TEST(LCCollectionElevations, FollowDesignVariables) {
    test::Listener target;
    Variables variables(10);
    LCCollection collection;
    collection.SetNotifyTarget(&target);
    collection.AddStackupLayers({Metal(L"Top", 5, 30), Dielectric(L"Core", 20, 10), Dielectric(L"Prepreg", 10)});
    const std::unique_ptr<LCLayer> parametric = collection.FindByName(L"Prepreg")->Clone(true);
    parametric->AsStackupLayer()->SetThickness(Value(L"h", Units::kNone));
    ASSERT_TRUE(collection.UpdateLayer(*parametric));
    EXPECT_TRUE(collection.HasParametricStackupLayers());

    variables.SetH(15);
    EXPECT_EQ(Show(collection), "Top 35-40, Core 15-35, Prepreg 0-15");
    EXPECT_EQ(target.heard, 1);
    EXPECT_TRUE(collection.RemoveLayer(L"Core", true));

    LCCollection frozen;
    // Freezing replaces h by its present value 15, so the copy keeps its elevations when h becomes
    // 1.
    frozen.CopyAndFreeze(collection);
    variables.SetH(1);
    EXPECT_EQ(Show(collection), "Top 1-6, Prepreg 0-1");
    EXPECT_EQ(Show(frozen), "Top 15-20, Prepreg 0-15");
    collection.ReceiveMsg({0});
    EXPECT_EQ(target.heard, 3);

    // The text "later" means something only when the variable exists and the text is set again.
    for (const double amount : {0., 7.}) {
        if (amount > 0) variables.table.Set(L"later", Length(amount));
        // While the name is unknown the thickness counts as 0 and Top lies at 0; with 7 it lies at
        // 7.
        parametric->AsStackupLayer()->SetThickness(Value(L"later", Units::kNone));
        ASSERT_TRUE(collection.UpdateLayer(*parametric));
        EXPECT_DOUBLE_EQ(GetLower(collection, L"Top"), amount);
    }
}

TEST(LCCollectionElevations, KeepTheirOrderWhateverValueAVariableHadMeanwhile) {
    for (const double copper : {0., 35.}) {
        // While the block and the copies are made, Core is 0, -50 or 300 thick. At 0 with no
        // copper the three layers coincide, and at -50 the upper edge of Core is below its lower
        // one, so elevations alone can't tell the order then.
        for (const double meanwhile : {0., -50., 300.}) {
            SCOPED_TRACE(testing::Message() << copper << " " << meanwhile);
            Variables variables(100);
            LCSLayer core = Dielectric(L"Core", 0, copper);
            core.SetThickness(Value(L"h", Units::kNone));
            LCCollection collection;
            collection.AddStackupLayers({Metal(L"Top", copper, copper + 100), core, Metal(L"Bottom", copper)});
            const std::string before = Show(collection);

            variables.SetH(meanwhile);
            io::CBlock block;
            collection.Write(block);
            const auto copies = lcu::CloneLayers(lcu::GetAllLayers(collection, false), false);
            variables.SetH(100);
            EXPECT_EQ(Show(collection), before);
            LCCollection stored, given;
            stored.SetUseUniformElevations(true, false);  // reading must still keep the stored elevations
            EXPECT_EQ(stored.Read(block), io::kReadOk);
            stored.SetUseUniformElevations(false, true);
            EXPECT_EQ(Show(stored), before);
            given.SetLayersFrom(k_Laminate, {copies[0].get(), copies[1].get(), copies[2].get()}, {});
            EXPECT_EQ(Show(given), before);
            std::vector<LCSLayer> layers;
            for (const auto& copy : copies) layers.push_back(*copy->AsStackupLayer());
            LCCollection added;
            EXPECT_TRUE(added.AddStackupLayers(layers));
            EXPECT_EQ(Show(added), before);
        }
    }
}

TEST(LCCollectionElevations, MetalOnAVariableElevationMovesPastOthers) {
    Variables variables(5);
    LCSLayer metal = Metal(L"M", 1);
    metal.SetLowerElevation(Value(L"h", Units::kNone));
    LCCollection collection = MakeOverlapping({metal, Metal(L"Fixed", 1, 2), Dielectric(L"D", 10)});
    EXPECT_EQ(Show(collection), "M 5-6, Fixed 2-3, D 0-10");
    // M sinks from 5 to 0.5, below Fixed at 2, so the two change places in the order, not just in
    // elevation.
    variables.SetH(0.5);
    EXPECT_EQ(Show(collection), "Fixed 2-3, M 0.5-1.5, D 0-10");
    variables.SetH(4);
    EXPECT_EQ(Show(collection), "M 4-5, Fixed 2-3, D 0-10");
    // The shift changes fixed elevations. M's is the expression h, so M stays at 4 while Fixed and
    // D go up by 1.
    collection.ShiftElevations(k_Micrometre);
    EXPECT_EQ(Show(collection), "M 4-5, Fixed 3-4, D 1-11");
    EXPECT_TRUE(collection.RemoveLayer(L"M", true));
    EXPECT_EQ(Show(collection), "Fixed 3-4, D 1-11");

    // A dielectric that is added to metal doesn't follow the variable.
    LCCollection bare = MakeOverlapping({metal});
    EXPECT_TRUE(bare.AddLayerBelow(Dielectric(L"D", 10), L"M"));
    EXPECT_TRUE(bare.Validate());

    // But the bottom of a laminate does, whatever layer is put there.
    AssertLog failures;
    LCCollection laminate;
    laminate.AddStackupLayers({metal});
    // D becomes the lowest layer and takes over the expression from M: with h = 5 it spans 5-15,
    // and M lies on it at 15-16.
    EXPECT_TRUE(laminate.AddLayerBelow(Dielectric(L"D", 10), L"M"));
    variables.SetH(5);
    EXPECT_EQ(Show(laminate), "M 15-16, D 5-15");
    EXPECT_FALSE(failures.Take().empty()) << "such a laminate isn't valid";
    variables.SetH(4);

    // Metal that is put below a layer follows the metal on which it lies.
    variables.SetH(10);
    LCCollection follows = MakeOverlapping({metal, Dielectric(L"Upper", 10, 10), Dielectric(L"Lower", 10)});
    // New gets an elevation that depends on h, not the number 11: it is h + 1, the upper edge of
    // M, so 5 when h is 4.
    EXPECT_TRUE(follows.AddLayerBelow(Metal(L"New", 2), L"Upper"));
    EXPECT_EQ(Show(follows), "New 11-13, Upper 10-20, M 10-11, Lower 0-10");
    variables.SetH(4);
    EXPECT_EQ(Show(follows), "Upper 10-20, New 5-7, M 4-5, Lower 0-10");

    // Component layers also move past others, even when the stack itself has no expressions.
    collection.SetComponentLayers({metal, Metal(L"Pad", 1, 2)});
    EXPECT_EQ(collection.FindByName(L"M")->GetOrderIndex(), 0);
    variables.SetH(1);
    EXPECT_EQ(collection.FindByName(L"M")->GetOrderIndex(), 1);
}

TEST(LCCollectionElevations, ViaLayersSpanTheirReferenceLayers) {
    LCCollection collection = MakeOverlapping({Metal(L"Top", 1, 10), Metal(L"Bottom", 1), Dielectric(L"D", 20)});
    // The via layer reaches from the upper edge of Bottom, 1, to the lower edge of Top, 10. Its
    // reference TOP finds Top although the case differs.
    ASSERT_TRUE(collection.AppendLayer(LCSLayer(L"Via", L"TOP", L"Bottom", L"copper")));
    EXPECT_EQ(GetLower(collection, L"Via"), 1);

    const std::unique_ptr<LCLayer> top = collection.FindByName(L"Top")->Clone(true);
    top->AsStackupLayer()->SetLowerElevation(Length(15));
    top->SetName(L"Upper");
    ASSERT_TRUE(collection.UpdateLayer(*top));
    ASSERT_TRUE(collection.RenameLayer(*collection.FindByName(L"Bottom"), L"Lower"));
    const LCSLayer& via = *collection.FindByName(L"Via")->AsStackupLayer();
    EXPECT_EQ(via.GetViaLayerRefName(true), L"Upper");
    EXPECT_EQ(via.GetViaLayerRefName(false), L"Lower");
    // Upper now begins at 15 and Lower still ends at 1, which leaves 14.
    EXPECT_DOUBLE_EQ(via.GetThickness().GetValue(), 14 * k_Micrometre);
    collection.ShiftElevations(k_Micrometre);
    EXPECT_DOUBLE_EQ(GetLower(collection, L"Via"), 2);

    // While the via layer refers to Upper, that layer can't be removed, nor can the stack become a
    // laminate. Once Via is gone, Upper can go.
    EXPECT_FALSE(collection.RemoveLayer(L"Upper", true));
    EXPECT_FALSE(collection.ConvertToLaminate());
    EXPECT_TRUE(collection.RemoveLayer(L"Via", true));
    EXPECT_TRUE(collection.RemoveLayer(L"Upper", true));

    // Reference layers may be named the wrong way round, and they may touch.
    LCCollection touching = MakeOverlapping({Metal(L"Top", 1, 6), Metal(L"Bottom", 1, 5), Dielectric(L"D", 20)});
    ASSERT_TRUE(touching.AppendLayer(LCSLayer(L"Via", L"Bottom", L"Top", L"copper")));
    EXPECT_EQ(GetLower(touching, L"Via"), 6);
}

TEST(LCCollectionElevations, StoredViaLayersFollowMetalWhoseVariableChanged) {
    Variables variables(5);
    LCSLayer bottom = Metal(L"Bottom", 0);
    bottom.SetThickness(Value(L"h", Units::kNone));
    LCCollection collection = MakeOverlapping({Metal(L"Top", 5, 20), Dielectric(L"D", 20), bottom});
    ASSERT_TRUE(collection.AppendLayer(LCSLayer(L"Via", L"Top", L"Bottom", L"copper")));
    io::CBlock block;
    collection.Write(block);
    // When the block was written, Bottom ended at 5 and the via layer began there. Reading has to
    // work out its extent again from the metal, which now ends at 10.
    variables.SetH(10);
    LCCollection stored;
    EXPECT_EQ(stored.Read(block), io::kReadOk);
    EXPECT_EQ(Show(stored), "Top 20-25, Via 10-20, D 0-20, Bottom 0-10");
}

TEST(LCCollectionElevations, MoveAsAskedAndKeepTheirAmountsInOtherUnits) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 5, 30), Dielectric(L"Core", 20, 10), Dielectric(L"Base", 10)});
    // Top would drop from 30 to 5 but stops at 10, where Core begins.
    collection.UpdateElevationAbove(L"Core", -25 * k_Micrometre);  // nothing sinks below the layer that shrank
    EXPECT_EQ(Show(collection), "Core 10-30, Top 10-15, Base 0-10");
    collection.UpdateElevations(true);
    collection.ShiftElevations(7 * k_Micrometre);
    EXPECT_EQ(GetLower(collection, L"Base"), 7);
    collection.MoveBottomToZero();
    EXPECT_EQ(GetLower(collection, L"Base"), 0);
    collection.SetStackupUnits(Units::kMillimetre);
    const Value& thickness = collection.FindByName(L"Core")->AsStackupLayer()->GetThickness();
    EXPECT_EQ(thickness.GetUnits(), Units::kMillimetre);
    EXPECT_EQ(thickness, Length(20));

    collection.SetComponentLayers({Metal(L"Pad", 1)});
    LCSLayer same = Metal(L"Same", 1, 12);
    // The layer to align is found by its ID, so the different name doesn't matter and Pad takes
    // over the elevation 12.
    same.SetId(collection.FindByName(L"Pad")->GetId());
    EXPECT_TRUE(collection.AlignComponentLayer(same));
    EXPECT_DOUBLE_EQ(GetLower(collection, L"Pad"), 12);
}

TEST(LCCollectionElevations, AFamilyMovesWithItsFirstZone) {
    LCCollection collection(k_Multizone);
    collection.AddZone();
    std::vector<LCSLayer> layers{Metal(L"Top", 5, 30), Dielectric(L"Core", 20, 10), Dielectric(L"Flex", 10)};
    for (LCSLayer& layer : layers) layer.SetZones({1});
    // Top belongs to both zones, Core just to zone 0 and Flex to zone 1. Top's place follows from
    // zone 0, where it lies on Core at 20, and Flex hangs below it at 10-20 instead of starting at
    // 0.
    layers[0].SetZones({0, 1});
    layers[1].SetZones({0});
    ASSERT_TRUE(collection.AddStackupLayers(layers));
    const LCCollection &first = collection.GetZoneCollection(0, false),
                       &second = collection.GetZoneCollection(1, false);
    EXPECT_EQ(Show(first), "Top 20-25, Core 0-20");
    EXPECT_EQ(Show(second), "Top 20-25, Flex 10-20");
    collection.ShiftElevations(3 * k_Micrometre);
    EXPECT_EQ(Show(first), "Top 23-28, Core 3-23");
    EXPECT_EQ(Show(second), "Top 23-28, Flex 13-23");
    EXPECT_DOUBLE_EQ(GetLower(collection, L"Top"), 23);

    double low, high;
    ASSERT_TRUE(collection.GetElevationExtent(low, high));
    EXPECT_DOUBLE_EQ(low, 3 * k_Micrometre);
    EXPECT_DOUBLE_EQ(high, 28 * k_Micrometre);
    EXPECT_FALSE(LCCollection(k_Multizone).GetElevationExtent(low, high));

    collection.GetZoneCollection(0, false).SetUseUniformElevations(true, false);
    // The extent 3-28 holds two intervals of 12.5, which puts the middle boundary at 15.5.
    EXPECT_EQ(Show(first), "Top 15.5-28, Core 3-15.5");
    // Pad lies at 28-53 and extends the grid to 3-53 with a third interval. The spacing becomes 50
    // / 3 = 16.67, so even layers that didn't change are shown elsewhere.
    collection.SetComponentLayers({Metal(L"Pad", 25, 28)});
    EXPECT_EQ(Show(first), "Top 19.67-36.33, Core 3-19.67");
}

TEST(LCCollectionElevations, ValidateNamesTheFirstViolatedRule) {
    // h will be 10, so Bad lies exactly on Core, yet the laminate is refused with 14113 because
    // this elevation is an expression.
    LCSLayer parametric = Dielectric(L"Bad", 5, 10);
    Variables variables(10);
    parametric.SetLowerElevation(Value(L"h", Units::kNone));
    // A gap of 0.00005 micrometres passes and one of 0.0002 doesn't, so tiny rounding errors don't
    // make a stack invalid.
    struct {
        StackupMode mode;
        std::vector<LCSLayer> layers;
        int message;  // 0: valid
    } const cases[] = {
        {k_Laminate, {}, 0},
        {k_Laminate, {Metal(L"Bad", 5, 10.00005), Dielectric(L"Core", 10)}, 0},
        {k_Laminate, {Metal(L"Bad", 5, 10.0002), Dielectric(L"Core", 10)}, 14114},
        {k_Overlap, {Metal(L"A", 5, 10), Metal(L"B", 5, 12), Dielectric(L"Core", 10)}, 0},
        {k_Overlap, {Dielectric(L"Bad", 5, 11), Dielectric(L"Core", 10)}, 14114},
        {k_Laminate, {parametric, Dielectric(L"Core", 10)}, 14113},
    };
    for (const auto& [mode, layers, number] : cases) {
        LCCollection collection(mode);
        // AddStackupLayers reports an invalid stack but still adds the layers, so Validate can
        // name the violated rule afterwards.
        EXPECT_EQ(collection.AddStackupLayers(layers), number == 0);
        MorvaneMessage message;
        EXPECT_EQ(collection.Validate(k_AllLayerTypes, &message), number == 0);
        EXPECT_EQ(message.number, number);
        EXPECT_EQ(number == 0 ? L"Bad" : std::get<AString>(message.args.at(0)), L"Bad");
        EXPECT_TRUE(collection.Validate(k_NonStackupLayerTypes));
    }
}

TEST(LCCollectionElevations, UniformViewSpacesBoundariesEvenlyAndChangesNothing) {
    LCCollection collection;
    collection.AddStackupLayers({Metal(L"Top", 5, 30), Dielectric(L"Core", 20, 10), Dielectric(L"Base", 10)});
    const std::string real = Show(collection);
    double low, high;
    collection.GetElevationExtent(low, high);
    collection.SetUseUniformElevations(true, false);
    // Four boundaries share the extent 0-35, so they are 35 / 3 = 11.67 apart whatever the layers'
    // thicknesses are.
    EXPECT_EQ(Show(collection), "Top 23.33-35, Core 11.67-23.33, Base 0-11.67");
    collection.GetElevationExtent(low, high, {layer::k_DielectricLayer});
    // The highest dielectric, Core, ends at 23.333, and the tolerance of 0.01 micrometres covers
    // the rounding to 23.33.
    EXPECT_NEAR(high, 23.33 * k_Micrometre, 1e-8);
    collection.SetStackupUnits(Units::kMillimetre);
    LCSLayer& top = *collection.FindByName(L"Top")->AsStackupLayer();
    EXPECT_EQ(top.GetThickness().GetUnits(), Units::kMillimetre);
    EXPECT_EQ(top.GetLowerElevation().GetUnits(), Units::kMillimetre);

    // Solvers get the real lengths.
    top.mUseSolverProps = true;
    top.SetVortThicknessSetting(LCVORTSolverProp::k_LayerThickness, Value());
    LCVORTSolverProp::ThicknessMode mode;
    Value thickness;
    // The setting gives the layer's own 5 micrometres, not the 11.67 it is shown with.
    EXPECT_TRUE(top.GetVortThicknessSetting(mode, thickness));
    EXPECT_EQ(thickness, Length(5));
    io::CBlock block;
    top.WriteLayerItem(block, 0);
    // 5 micrometres are 5e-06 metres, while a thickness taken from the grid would end in e-05.
    EXPECT_NE(block.Pack().UTF8().find("e-06 "), std::string::npos) << block.Pack();

    // Without a reference name AddLayerBelow puts the layer on top of the stack. The real extent
    // grows to 70, so the intervals become 17.5.
    ASSERT_TRUE(collection.AddLayerBelow(Metal(L"Cover", 35)));  // four boundaries become five
    EXPECT_EQ(Show(collection), "Cover 52.5-70, Top 35-52.5, Core 17.5-35, Base 0-17.5");
    collection.UpdateElevations(true);
    ASSERT_TRUE(collection.RemoveLayer(L"Cover", true));
    // With a second argument of false the uniform view stays on. The later call with true leaves
    // it and shows the real elevations unchanged.
    collection.SetUseUniformElevations(false, false);
    EXPECT_TRUE(collection.UsesUniformElevations());
    collection.SetUseUniformElevations(false, true);
    EXPECT_EQ(Show(collection), real);
}

TEST(LCCollectionElevations, GridReachesAroundOutermostPlanesAlsoAfterReading) {
    std::vector<LCSLayer> layers{Metal(L"Top", 10, 110), Dielectric(L"Core", 100, 10), Metal(L"Bottom", 10)};
    layers.front().mNegative = layers.back().mNegative = true;
    LCCollection collection = MakeOverlapping(layers);
    io::CBlock block;
    collection.Write(block);
    collection.SetUseUniformElevations(true, false);
    // The real boundaries 0, 10, 110 and 120 become 0, 40, 80 and 120, so both negative planes get
    // an interval of their own. Reading must find the same boundaries again.
    EXPECT_EQ(Show(collection), "Top 80-120, Core 40-80, Bottom 0-40");
    EXPECT_EQ(collection.Read(block), io::kReadOk);
    EXPECT_EQ(Show(collection), "Top 80-120, Core 40-80, Bottom 0-40");
}

TEST(LCCollectionElevations, GridInterpolatesBetweenBoundaries) {
    LCCollection collection;
    EXPECT_EQ(collection.ToUniformElevation(Length(2)).GetValue(), 0);
    // Damaged has no usable elevation and must not add a boundary or spoil the others.
    collection.AddStackupLayers({Dielectric(L"Damaged", 3e6, NAN), Dielectric(L"B", 2e6, 1e6),
                                 Dielectric(L"A", 1e6)});  // boundaries: 0, 1, 3 m
    ASSERT_TRUE(collection.BuildBoundaryElevations());
    // 2 m lies halfway between the boundaries at 1 and 3. An elevation below the grid counts as
    // its lowest boundary, whereas one above it is refused and leaves index at -1.
    struct {
        double elevation;
        int index;  // -1: outside
        double fraction;
    } const cases[] = {{2, 1, 0.5}, {3, 2, 0}, {-5, 0, 0}, {3.5, -1, 0}};
    for (const auto& [elevation, expectedIndex, expectedFraction] : cases) {
        int index = -1;
        double fraction = 0;
        EXPECT_EQ(collection.LocateOnGrid(Value(elevation, Units::kNone), index, fraction), expectedIndex >= 0);
        EXPECT_EQ(index, expectedIndex);
        EXPECT_DOUBLE_EQ(fraction, expectedFraction);
    }
    // The uniform spacing is 3 / 2 = 1.5, and 2 m is one and a half intervals up: 1.5 * 1.5 =
    // 2.25.
    EXPECT_DOUBLE_EQ(collection.ToUniformElevation(Value(2, Units::kNone)).GetValue(), 2.25);
    Value uniform;
    EXPECT_TRUE(collection.SnapToGrid(Value(5, Units::kNone), uniform, 1, true));
    EXPECT_DOUBLE_EQ(uniform.GetValue(), 4);
}

TEST(LCCollectionElevations, TellWhichLayersLieOutermostAndNextToOthers) {
    // Core ends 0.00005 above Top, which still counts as level, so Top is an outer layer.
    LCCollection collection = MakeOverlapping(
        {Metal(L"Top", 5, 30), Dielectric(L"Core", 35.00005), Metal(L"Inner", 5, 25), Metal(L"Low", 5, 0)});
    collection.AddLayers({LCLayer(L"Mask", layer::k_SoldermaskLayer)});
    const LCLayer &inner = *collection.FindByName(L"Inner"), &core = *collection.FindByName(L"Core");
    EXPECT_EQ(collection.FindEnclosingDielectric(inner), &core);
    EXPECT_EQ(collection.FindEnclosingDielectric(core), nullptr);
    // false looks upwards and true downwards. Top and Low are the nearest metal in each direction,
    // and the dielectric around Inner doesn't count as a layer above it.
    EXPECT_EQ(collection.FindAdjacentStackupLayer(inner, k_ConductorLayerTypes, false)->GetName(), L"Top");
    EXPECT_EQ(collection.FindAdjacentStackupLayer(inner, k_ConductorLayerTypes, true)->GetName(), L"Low");
    EXPECT_EQ(collection.FindAdjacentStackupLayer(inner, {layer::k_DielectricLayer}, false), nullptr);
    EXPECT_EQ(collection.FindAdjacentStackupLayer(Metal(L"Stranger", 7), k_AllLayerTypes, true), nullptr);
    EXPECT_EQ(collection.GetOuterSignalLayer(true)->GetName(), L"Top");
    EXPECT_EQ(collection.GetOuterSignalLayer(false)->GetName(), L"Low");  // though the dielectric reaches just as low
    // In spans 1-6 inside D at 0-9 and doesn't reach the top, so there is no outer signal layer on
    // that side.
    EXPECT_EQ(MakeOverlapping({Metal(L"In", 5, 1), Dielectric(L"D", 9)}).GetOuterSignalLayer(true), nullptr);
    EXPECT_EQ(collection.GetLowestStackupLayers().size(), 2u);
    EXPECT_EQ(collection.FindFirstLayer({}, false)->GetName(), L"Mask");

    EXPECT_TRUE(collection.HasCrowdedGridInterval());  // Low and Inner between the same two boundaries
    EXPECT_FALSE(collection.UsesUniformElevations());
    EXPECT_FALSE(collection.HasEtchedConductors());
    collection.FindByName(L"Top")->AsStackupLayer()->mUseEtch = true;
    EXPECT_TRUE(collection.HasEtchedConductors());
}

}  // namespace
