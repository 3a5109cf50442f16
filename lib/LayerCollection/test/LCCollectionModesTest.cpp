/*
 * Checks the change of a stackup between laminate, overlapping and multizone form, along with the
 * layers a new stackup starts with and its dump. Tables give a stack and the elevations and
 * materials expected after the change as text. A laminate fills its metal layers and splits
 * dielectrics around them, while an overlapping stack lets dielectrics surround the metal. A
 * conversion that isn't possible must leave the stack and its mode as they were. A random test
 * checks rules that hold after any of its edits, such as unique IDs and names.
 */
#include <gtest/gtest.h>

#include <random>

#include "StackupForTest.h"
#include "scratch/AssertLog.h"

namespace {

// Shows a stackup with "material" behind dielectrics and "(fill)" behind metal.
std::string ShowMaterials(const LCCollection& collection) {
    std::string text;
    for (const LCLayer* layer : collection.Layers(k_StackupLayerTypes)) {
        const LCSLayer& stackupLayer = *layer->AsStackupLayer();
        const bool isDielectric = layer->GetType() == layer::k_DielectricLayer;
        text += layer->GetName().UTF8() +
                (isDielectric ? ":" + stackupLayer.mMaterial.UTF8() : "(" + stackupLayer.mFillMaterial.UTF8() + ")") +
                " ";
    }
    return text;
}

TEST(LCCollectionModes, OverlappingStacksBecomeLaminates) {
    // A gap of 80 becomes an Air layer without material. Metal inside D cuts it into D at 0-50,
    // D_1 at 70-80 and D_2 at 90-100 and takes its material as fill. A gap of 0.00005 is closed
    // instead. Z has no thickness and vanishes, but M takes over its glue. Where AIR exists, the
    // new layer is Air_1, since names that differ in case alone clash. Metal over metal and
    // dielectric over dielectric are refused.
    struct {
        const char* what;
        std::vector<LCSLayer> layers;
        const char* laminate;  // empty if the conversion is refused
        const char* materials;
    } const cases[] = {
        {"a gap",
         {Dielectric(L"B", 100, 200), Metal(L"M", 20, 100), Dielectric(L"A", 100)},
         "B 200-300, Air 120-200, M 100-120, A 0-100",
         "B:FR4 Air: M() A:FR4 "},
        {"metal inside a dielectric",
         {Dielectric(L"D", 100), Metal(L"M", 20, 50), Metal(L"N", 10, 80)},
         "D_2 90-100, N 80-90, D_1 70-80, M 50-70, D 0-50",
         "D_2:FR4 N(FR4) D_1:FR4 M(FR4) D:FR4 "},
        {"a dielectric around metal at its bottom",
         {Dielectric(L"D", 200), Metal(L"M", 50)},
         "D 50-200, M 0-50",
         "D:FR4 M(FR4) "},
        {"nearly a gap", {Dielectric(L"B", 1, 1.00005), Dielectric(L"A", 1)}, "B 1-2, A 0-1", "B:FR4 A:FR4 "},
        {"metal and dielectric without thickness",
         {Metal(L"M", 0, 10), Dielectric(L"Z", 0, 10, L"glue"), Dielectric(L"A", 10)},
         "M 10-10, A 0-10",
         "M(glue) A:FR4 "},
        {"another layer named Air",
         {Dielectric(L"AIR", 1, 2), Dielectric(L"A", 1)},
         "AIR 2-3, Air_1 1-2, A 0-1",
         "AIR:FR4 Air_1: A:FR4 "},
        {"metal over metal", {Metal(L"M", 10, 5), Metal(L"N", 10)}, "", ""},
        {"dielectric over dielectric", {Dielectric(L"M", 10, 5), Dielectric(L"N", 10)}, "", ""},
    };
    for (const auto& [what, layers, laminate, materials] : cases) {
        SCOPED_TRACE(what);
        LCCollection collection = MakeOverlapping(layers);
        const std::string before = Show(collection);
        // The lowest layer must keep its address and ID, whether the conversion succeeds or is
        // refused, so pointers to it stay valid.
        const LCLayer* lowest = collection.FindFirstLayer({}, false);
        const bool isPossible = *laminate;
        EXPECT_EQ(collection.SetMode(k_Laminate), isPossible);
        EXPECT_EQ(collection.GetMode(), isPossible ? k_Laminate : k_Overlap);
        EXPECT_EQ(Show(collection), isPossible ? laminate : before);
        EXPECT_TRUE(!isPossible || collection.Validate());
        if (isPossible) {
            EXPECT_EQ(ShowMaterials(collection), materials);
        }
        EXPECT_EQ(collection.FindById(lowest->GetId()), lowest);
    }
}

TEST(LCCollectionModes, LaminatesBecomeOverlapping) {
    // In the first case D grows from 10-40 to 0-45 and takes in B and T, because their fill is its
    // own material, fr4 counting as FR4. Glue around T doesn't match D, so it gets a dielectric of
    // its own at 30-35. Neighbouring dielectrics of one material merge: A 0-30 and B 30-40 become
    // A 0-40.
    struct {
        const char* what;
        std::vector<LCSLayer> layers;  // from the bottom up
        const char* overlapping;
        const char* materials;
    } const cases[] = {
        {"metal filled with its neighbour's material",
         {Metal(L"B", 10, 0, L"FR4"), Dielectric(L"D", 30), Metal(L"T", 5, 0, L"fr4")},
         "T 40-45, D 0-45, B 0-10",
         "T() D:FR4 B() "},
        {"metal of another fill",
         {Dielectric(L"D", 30), Metal(L"T", 5, 0, L"glue")},
         "Dielectric 30-35, T 30-35, D 0-30",
         "Dielectric:glue T() D:FR4 "},
        {"metal without thickness and fill", {Dielectric(L"D", 30), Metal(L"T", 0)}, "T 30-30, D 0-30", "T() D:FR4 "},
        {"two dielectrics of one material", {Dielectric(L"A", 30), Dielectric(L"B", 10)}, "A 0-40", "A:FR4 "},
        {"two materials", {Dielectric(L"A", 30), Dielectric(L"B", 10, 0, L"glue")}, "B 30-40, A 0-30", "B:glue A:FR4 "},
    };
    for (const auto& [what, layers, overlapping, materials] : cases) {
        SCOPED_TRACE(what);
        LCCollection collection;
        // Without a reference name AddLayerBelow puts the layer on top, which builds the stack in
        // the order of the list.
        for (const LCSLayer& layer : layers) collection.AddLayerBelow(layer);
        collection.AddLayers({LCLayer(L"Plain", layer::k_UserLayer)});
        const LCLayer* last = collection.FindFirstLayer(k_StackupLayerTypes, true);
        // B is merged into A in one case and last must not be used after that, so whether it
        // survives is worked out before the conversion.
        const bool survives = std::string(overlapping).find(last->GetName().UTF8()) != std::string::npos;
        EXPECT_TRUE(collection.SetMode(k_Overlap));
        EXPECT_EQ(collection.GetMode(), k_Overlap);
        EXPECT_EQ(Show(collection), std::string(overlapping) + ", Plain");
        EXPECT_EQ(ShowMaterials(collection), materials);
        EXPECT_TRUE(collection.Validate());
        if (survives) {
            EXPECT_EQ(collection.FindById(last->GetId()), last);
        }
    }
}

TEST(LCCollectionModes, AllLayersOfANewMasterAreInZone0) {
    LCSLayer layer = Metal(L"Top", 5);
    layer.SetZones({3});
    LCCollection collection;
    const LCLayer* added = collection.AppendLayer(layer);
    ASSERT_TRUE(collection.SetMode(k_Multizone));
    // The zone 3 that the layer brought along from a collection without zones is replaced, not
    // kept beside zone 0.
    EXPECT_EQ(added->GetZones(), ZoneSet{0});
}

// There is no simple model to compare metal inside dielectrics with. But what holds for every stackup can be checked.
TEST(LCCollectionModes, StackupsStayValidThroughRandomEditsInAllModes) {
    AssertLog failures;
    const wchar_t* const materials[] = {L"", L"FR4", L"glue"};
    size_t conversions = 0;
    // The engine gives the same sequence for a seed on every platform, so the seed printed with a
    // failure repeats the case.
    for (unsigned seed = 0; seed < 100; ++seed) {
        std::mt19937 random(seed);
        auto roll = [&](size_t sides) { return size_t(random() % sides); };
        LCCollection collection(k_Laminate, seed % 2);
        for (int step = 0; step < 40; ++step) {
            const std::vector<LCLayer*> layers = lcu::GetLayers(collection, k_StackupLayerTypes, false);
            const LCLayer* layer = layers.empty() ? nullptr : layers[roll(layers.size())];
            // An empty stack leaves nothing to remove or change, so a layer is added then.
            // Otherwise about half the edits add a layer, two in ten try a mode and the rest
            // remove, resize or shift.
            const size_t edit = layer ? roll(10) : 0;
            const std::string before = Show(collection);
            if (edit < 5) {
                const AString name = L"Layer " + std::to_wstring(step),
                              reference = layer && roll(3) ? layer->GetName() : L"";
                const AString material = materials[roll(3)];
                const LCSLayer added = roll(2) ? Metal(name, double(roll(4)), 0, material)
                                               : Dielectric(name, double(1 + roll(9)), 0, material);
                EXPECT_TRUE(collection.AddLayer(added, reference, roll(2), true));
            } else if (edit == 5) {
                EXPECT_TRUE(collection.RemoveLayer(layer->GetName(), true));
            } else if (edit == 6) {
                const std::unique_ptr<LCLayer> changed = layer->Clone(true);
                changed->AsStackupLayer()->SetThickness(Length(double(1 + roll(9))));
                EXPECT_TRUE(collection.UpdateLayer(*changed));
            } else if (edit == 7) {
                collection.ShiftElevations(double(roll(9)) * k_Micrometre);
            } else {
                conversions += collection.SetMode(StackupMode(roll(3)));
            }

            ASSERT_TRUE(collection.Validate()) << "seed " << seed << " edit " << edit << "\n"
                                               << before << "\n"
                                               << Show(collection);
            ASSERT_EQ(failures.Take(), std::vector<std::string>()) << "seed " << seed << " edit " << edit;
            std::set<int> ids;
            std::set<AString, NoCaseLess> names;
            int orderIndex = 0;
            for (const LCLayer* each : collection.Layers()) {
                // insert fails for an ID or name that occurs twice, and names that differ in case
                // alone count as the same.
                ASSERT_TRUE(ids.insert(each->GetId()).second && names.insert(each->GetName()).second);
                ASSERT_EQ(each->GetOrderIndex(), orderIndex++);
            }
            ASSERT_EQ(ids.size(), collection.CountLayers());
        }
    }
    // Without this the test could pass although nearly every conversion was refused. Roughly 4000
    // * 2 / 10 = 800 are tried.
    EXPECT_GT(conversions, 100u);
}

TEST(LCCollectionModes, TellWhetherAConversionIsPossible) {
    VariableTable table;
    table.Set(L"h", Length(10));
    VariableNameSpace space;
    space.Add(table);
    LCSLayer parametric = Dielectric(L"P", 10);
    parametric.SetThickness(Value(L"h", Units::kNone));
    // M at 2-7 lies inside A, which needs no remark, while at 8-13 it crosses the upper edge of A
    // at 10. M at 2-7 and N at 6-11 overlap, which rules a conversion out, just as a via layer
    // does. No flags are given for those two.
    struct {
        std::vector<LCSLayer> layers;
        LCCollection::OverlapState state;
        int flags;
    } const cases[] = {
        {{}, LCCollection::k_Convertible, 0},
        {{Dielectric(L"A", 10), Metal(L"M", 5, 2)}, LCCollection::k_Convertible, 0},
        {{Dielectric(L"A", 10), Metal(L"M", 5, 8)},
         LCCollection::k_ConvertibleWithRemarks,
         LCCollection::k_MetalCrossesDielectric},
        {{parametric}, LCCollection::k_ConvertibleWithRemarks, LCCollection::k_ParametricLayers},
        {{Metal(L"M", 5, 2), Metal(L"N", 5, 6)}, LCCollection::k_NotConvertible, 0},
        {{Metal(L"M", 5, 20), Metal(L"N", 5), LCSLayer(L"V", L"M", L"N", L"copper")},
         LCCollection::k_NotConvertible,
         0},
    };
    for (const auto& [layers, state, expectedFlags] : cases) {
        int flags = 0;
        EXPECT_EQ(MakeOverlapping(layers).GetOverlapState(flags), state);
        EXPECT_EQ(flags, expectedFlags);
    }
    // A zone's collection can't change its mode apart from its family.
    LCCollection family(k_Multizone);
    EXPECT_FALSE(family.GetZoneCollection(0, false).SetMode(k_Overlap));
    EXPECT_FALSE(family.GetZoneCollection(0, false).SetMode(k_Multizone));
    EXPECT_FALSE(family.SetMode(StackupMode(3)));
}

TEST(LCCollectionModes, DefaultLayers) {
    for (const StackupMode mode : {k_Laminate, k_Overlap, k_Multizone}) {
        LCCollection collection(mode);
        EXPECT_FALSE(collection.AddDefaultStackup(-1));
        // Zone 0 stands for the collection itself unless that is a family, so one call serves the
        // three modes. Three metal layers without thickness get two dielectrics between them, each
        // 100 thick.
        ASSERT_TRUE(collection.GetZoneCollection(0, false).CreateDefaultLayers(3));
        EXPECT_EQ(Show(collection),
                  "Top 200-200, Dielectric 1 100-200, Metal 1 100-100, Dielectric 2 0-100, Bottom 0-0, "
                  "Measures, Plexon Regions, Silkscreen Top, Assembly Top, Assembly Bottom, Silkscreen Bottom, Rats, "
                  "Errors, Symbols, Postprocessing, Outline");
        EXPECT_TRUE(collection.HasUniqueSideLayers(false));
        collection.FindByName(L"Errors")->mLocked = false;
        // This call locks Errors again. The next one returns false, and the count stays at 16: 5
        // stackup layers and 11 others.
        EXPECT_TRUE(collection.AddSystemLayers(true));
        EXPECT_TRUE(collection.FindByName(L"Errors")->mLocked);
        EXPECT_FALSE(collection.AddSystemLayers(false));
        EXPECT_FALSE(collection.CreateDefaultLayers(2));  // nothing happens
        EXPECT_EQ(collection.CountLayers(), 16u);
        if (mode == k_Multizone) {
            EXPECT_EQ(collection.GetZoneCollection(0, false).CountLayers(), 9u);
        }
    }
    LCCollection collection;
    LCLayer first(L"First", layer::k_SilkscreenLayer), second(L"Second", layer::k_SilkscreenLayer);
    collection.AddLayers({first, second});
    EXPECT_TRUE(collection.HasUniqueSideLayers(false));
    for (const wchar_t* name : {L"First", L"Second"}) collection.FindByName(name)->mTopBottom = k_Top;
    EXPECT_FALSE(collection.HasUniqueSideLayers(true));
}

TEST(LCCollectionModes, DumpShowsAFamily) {
    // The lambda captures nothing, so output has to be static to be used there. It is cleared in
    // case the test runs more than once in a process.
    static AString output;
    output = {};
    DebugSink_G = [](int, const AString& text) { output += text; };
    LCCollection collection(k_Multizone);
    collection.AddStackupLayers({Metal(L"Top", 5)});
    collection.FindByName(L"Top")->SetInZone(0, true);
    collection.Dump();
    collection.DumpVariableUse();
    DebugSink_G = nullptr;
    const AString layer =
        L"    [Type, Name, ID, OrderIdx, VisFlag, DrawOverride] signal, Top, 0, 0, 127, 0 "
        L"[Thickness, Lower Elevation]         5e-06,            0 ";
    // The layer line appears twice, in the master list with its zones and in the list of zone 0
    // without them.
    EXPECT_EQ(output, L"Master layer collection with sub-zones: Primary \nLayer Stack From Top To Bottom: \n" + layer +
                          L"[Zones] 0 \n\nStackup for Zone: 0 Primary\nStackup for zone: 0\n" +
                          L"Layer Stack From Top To Bottom: \n" + layer + L"\n");
}

}  // namespace
