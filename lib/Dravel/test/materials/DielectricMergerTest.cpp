/*
 * Adjacent dielectric layers are merged into one layer with a mixed material, and the resulting
 * stackup, names and material values are checked. The tests go from one given range, through the
 * conditions for merging and the choice of names, to whole stackups that are cut at metal layers
 * and to faces that nearly meet. Stackups are built from short layer lists in micrometres and
 * compared as text through Show, while the fixture supplies materials, some of which can't be
 * mixed.
 */
#include "Dravel/DielectricMerger.h"

#include <gtest/gtest.h>

#include "LayerCollection/test/StackupForTest.h"
#include "Number.h"
#include "refhost/Database.h"
#include "scratch/AssertLog.h"
#include "tovkern/ILayout.h"

namespace {
using enum DielectricMerger::MixMode;

// Layers from `lower` to `upper`, in micrometres.
LCSLayer D(const wchar_t* name, double lower, double upper, const wchar_t* material = L"four") {
    // The helper takes the two faces, but Dielectric wants thickness and lower face.
    return Dielectric(name, upper - lower, lower, material);
}
LCSLayer S(const wchar_t* name, double lower, double upper) { return Metal(name, upper - lower, lower); }

std::string GetNames(const std::vector<LCLayer*>& layers) {
    std::string names;
    for (const LCLayer* layer : layers) names += (names.empty() ? "" : " ") + layer->GetName().UTF8();
    return names;
}

class DielectricMergerTest : public testing::Test {
protected:
    DielectricMergerTest() { AddMaterials(materials); }

    // Besides two ordinary materials, there are ones that spoil a mix: 0 can't be divided by, -1
    // has no root, "garbled" is not a complete expression and "woven" is anisotropic. "vacuum" has
    // no properties of its own.
    static void AddMaterials(tov::MaterialMgr& manager) {
        const std::tuple<const wchar_t*, double, double> rows[] = {
            {L"four", 4, 0.02}, {L"nine", 9, 0.01}, {L"zero", 0, 0}, {L"negative", -1, 0}};
        for (const auto& [name, permittivity, lossTangent] : rows) {
            tov::Material& material = *manager.AddMaterial(name);
            material.SetSimpleProperty(kPermittivity, Number(permittivity));
            material.SetSimpleProperty(kLossTangent, Number(lossTangent));
        }
        manager.AddMaterial(L"vacuum");
        manager.AddMaterial(L"woven")->SetAnisoComponent(kPermittivity, 0, Number(4));
        manager.AddMaterial(L"garbled")->SetSimpleProperty(kPermittivity, Value(L"4 +", Units::kNone));
        manager.AddMaterial(L"relaxing")->SetDielectricModel(tov::DebyeModel());
    }

    tov::MaterialMgr materials;
};

// Layers count by their thickness. With 4 and 9 in equal parts, the root mix gives (2/2 + 3/2)
// squared = 6.25, the series mix 1 / (1/8 + 1/18) = 72/13 and the arithmetic mix 6.5. With 150 of
// 4 and 50 of vacuum, the root mix gives (0.75 * 2 + 0.25 * 1) squared = 3.0625.
TEST_F(DielectricMergerTest, MixesARangeOrLeavesItAsItIs) {
    const struct {
        const char* what;
        // A layer of unknown material or, beside thicker ones, without thickness stays out of the
        // mix. If no layer has thickness, the plain mean counts even in root mode: (4 + 9) / 2 =
        // 6.5.
        std::vector<LCSLayer> layers;  // the range lies between 100 and 300
        DielectricMerger::MixMode mode;
        // The loss tangent is averaged by thickness in each mode. For the relaxing material it
        // counts as 0, since that model puts its loss into the conductivity; so 0.02 and 0 give
        // 0.01.
        double permittivity = NAN, lossTangent = 0;  // NaN: not merged
    } cases[] = {
        {"square root", {D(L"A", 200, 300), D(L"B", 100, 200, L"nine")}, k_SquareRootMix, 6.25, 0.015},
        {"series", {D(L"A", 200, 300), D(L"B", 100, 200, L"nine")}, k_SeriesMix, 72. / 13, 0.015},
        {"arithmetic", {D(L"A", 200, 300), D(L"B", 100, 200, L"nine")}, k_ArithmeticMix, 6.5, 0.015},
        {"by thickness", {D(L"A", 150, 300), D(L"B", 100, 150, L"vacuum")}, k_SquareRootMix, 3.0625, 0.015},
        {"a model", {D(L"A", 200, 300), D(L"B", 100, 200, L"relaxing")}, k_ArithmeticMix, 3, 0.01},
        {"one unknown", {D(L"A", 200, 300, L"?"), D(L"B", 100, 200)}, k_SeriesMix, 4, 0.02},
        {"the first without thickness", {D(L"A", 300, 300, L"negative"), D(L"B", 100, 300)}, k_SquareRootMix, 4, 0.02},
        {"none with thickness", {D(L"A", 100, 100), D(L"B", 100, 100, L"nine")}, k_SquareRootMix, 6.5, 0.015},
        {"all unknown", {D(L"A", 200, 300, L"?"), D(L"B", 100, 200, L"?")}, k_ArithmeticMix},
        {"division by 0", {D(L"A", 200, 300), D(L"B", 100, 200, L"zero")}, k_SeriesMix},
        {"no root", {D(L"A", 200, 300), D(L"B", 100, 200, L"negative")}, k_SquareRootMix},
        {"no number", {D(L"A", 200, 300), D(L"B", 100, 200, L"garbled")}, k_ArithmeticMix},
        {"held by a via layer",
         {D(L"A", 200, 300), D(L"B", 100, 200), S(L"S", 0, 9), LCSLayer(L"V", L"B", L"S", L"")},
         k_SeriesMix},
        {"the name is taken", {D(L"A", 200, 300), D(L"B", 100, 200), S(L"m", 0, 9)}, k_SeriesMix},
    };
    // The name of the case also becomes the name of the new material, so a later case can't find
    // the material of an earlier one.
    for (const auto& [what, layers, mode, permittivity, lossTangent] : cases) {
        SCOPED_TRACE(what);
        LCCollection stackup = MakeOverlapping(layers);
        const std::string before = Show(stackup);
        const AString name(what, i18n::kUTF8);
        const LCLayer* merged =
            DielectricMerger(&stackup, L"B", L"A", &materials, mode, L"M", name, nullptr).MergeRange();
        const tov::Material* material = materials.FindMaterial(name);
        // A refused merge must leave neither a new material nor a changed stackup. The isnan test
        // is needed because NaN equals nothing, itself included.
        if (std::isnan(permittivity)) {
            EXPECT_FALSE(merged || material);
            EXPECT_EQ(Show(stackup), before);
            continue;
        }
        ASSERT_TRUE(merged && material);
        // The only case whose lower layer has no thickness is the one where the merged layer has
        // none either.
        EXPECT_EQ(Show(stackup), layers[1].GetThickness() == Value() ? "M 100-100" : "M 100-300");
        EXPECT_EQ(merged->AsStackupLayer()->mMaterial, name);
        EXPECT_NEAR(Get(*material, kPermittivity), permittivity, 1e-12);
        EXPECT_NEAR(Get(*material, kLossTangent), lossTangent, 1e-15);
        EXPECT_EQ(Get(*material, kPermeability), 1);
    }
}

TEST_F(DielectricMergerTest, TellsWhetherARangeMayBeMerged) {
    LCCollection stackup = MakeOverlapping(
        {D(L"W", 5, 6, L"woven"), D(L"A", 4, 5), D(L"B", 3, 4), S(L"S", 3, 4), D(L"Apart", 1, 2), D(L"U", 0, 1, L"?")});
    refhost::Database database;
    tovkern::ICell* cell = database.CreateCell(false, L"board", 1);
    const auto canMerge = [&](const wchar_t* from, const wchar_t* to, const wchar_t* name = L"M",
                              const wchar_t* material = L"m") {
        return DielectricMerger(&stackup, from, to, &materials, k_SeriesMix, name, material, cell).CanMerge();
    };
    // The order of the ends and the case of their names don't matter, and a metal layer may be an
    // end when dielectrics lie in the range.
    EXPECT_TRUE(canMerge(L"A", L"B") && canMerge(L"s", L"a"));
    // W is anisotropic, Apart is separated by a gap from 2 to 3, and Nowhere doesn't exist.
    for (const wchar_t* other : {L"W", L"Apart", L"Nowhere"}) EXPECT_FALSE(canMerge(L"A", other)) << AString(other);
    // The first range has no dielectric, the second just one of unknown material.
    EXPECT_FALSE(canMerge(L"S", L"S") || canMerge(L"U", L"U"));
    // Names are compared without outer spaces and case, so " s " is taken by S. A blank name is
    // refused, and so are a material that exists and an empty one.
    EXPECT_FALSE(canMerge(L"A", L"B", L" s ") || canMerge(L"A", L"B", L" "));
    EXPECT_FALSE(canMerge(L"A", L"B", L"M", L" FOUR") || canMerge(L"A", L"B", L"M", L""));

    const std::string before = Show(stackup);
    // A checked run over the whole stackup finds nothing to merge here and must not touch it.
    EXPECT_TRUE(DielectricMerger(&stackup, &materials, cell).Merge(-1, k_SeriesMix, /*check=*/true).empty());
    EXPECT_EQ(Show(stackup), before);

    // Something drawn on B blocks ranges that contain B, but A alone can still be merged.
    cell->GetLayout()->CreateCircle(stackup.FindByName(L"B")->GetId(), nullptr, -1);
    EXPECT_FALSE(canMerge(L"A", L"B"));
    EXPECT_TRUE(canMerge(L"A", L"A"));
    // In a laminate stackup the check refuses even a single layer.
    stackup = LCCollection(k_Laminate);
    stackup.AddStackupLayers({D(L"A", 1, 2), D(L"C", 0, 1)});
    EXPECT_FALSE(canMerge(L"A", L"A"));
    EXPECT_TRUE(DielectricMerger(&stackup, &materials, nullptr).Merge(-1, k_SeriesMix, /*check=*/true).empty());
}

// The index counts from 0, so $materials[1] is "nine". Mixed with "four" in equal parts, it gives
// 6.25, which shows that the name was resolved through the cell.
TEST_F(DielectricMergerTest, KnowsMaterialsThatVariablesName) {
    refhost::Database database;
    tovkern::ICell* cell = database.CreateCell(false, L"board", 1);
    io::CBlock variables;
    variables.Add(L"$materials", Value(LR"(["four", "nine"])", Units::kNone));
    variables.Add(L"which", 1);
    cell->ReadVariables(variables);
    LCCollection stackup = MakeOverlapping({D(L"A", 1, 2), D(L"B", 0, 1, L"$materials[which]")});
    ASSERT_EQ(DielectricMerger(&stackup, &materials, cell).Merge(-1, k_SquareRootMix, /*check=*/true).size(), 1u);
    EXPECT_NEAR(Get(*materials.FindMaterial(L"A-B_mat"), kPermittivity), 6.25, 1e-12);
}

// The ranges are worked off in order. X has an unknown material and is passed over. A to B can't
// be called A-B because a layer has that name, so it becomes A-B_0, and its material gets a second
// suffix for the same reason. A is gone when A to C comes up, so that range is skipped. A single
// layer gets a double name, C-C.
TEST_F(DielectricMergerTest, NamesLayersAndMaterialsAfterTheirRanges) {
    LCCollection stackup =
        MakeOverlapping({D(L"X", 4, 5, L"?"), D(L"A", 3, 4), D(L"B", 2, 3), D(L"A-B", 1, 2), D(L"C", 0, 1)});
    materials.AddMaterial(L"A-B_0_mat");
    const std::vector<LCLayer*> merged = DielectricMerger(&stackup, &materials, nullptr)
                                             .MergeRanges({{L"X", L"X"}, {L"A", L"B"}, {L"A", L"C"}, {L"C", L"C"}});
    ASSERT_EQ(GetNames(merged), "A-B_0 C-C");
    EXPECT_EQ(merged[0]->AsStackupLayer()->mMaterial, L"A-B_0_mat_0");
    EXPECT_EQ(Show(stackup), "X 4-5, A-B_0 2-4, A-B 1-2, C-C 0-1");
}

// Metal cuts a dielectric at its faces: D from 1000 to 3000 with S from 2000 to 2500 becomes three
// pieces, numbered from the top. Each case runs with both views of the elevations, which must not
// change the result.
TEST_F(DielectricMergerTest, MergesWholeStackups) {
    const struct {
        std::vector<LCSLayer> layers;
        // `result` names just the layers that are reported as merged. In the last case layers take
        // in neighbours without thickness, and none is reported.
        const char *stackup, *result;
        // In micrometres; the negative default sets no limit.
        double limit = -1;
    } cases[] = {
        {{S(L"S", 0, 1)}, "S 0-1", ""},
        {{D(L"D", 1000, 3000), S(L"S", 2000, 2500)},
         "D_0 2500-3000, D_1 2000-2500, S 2000-2500, D_2 1000-2000",
         "D_0 D_1 D_2"},
        {{S(L"T", 2200, 2300), D(L"D1", 2000, 2200), D(L"D2", 1800, 2000), S(L"B", 1700, 1800)},
         "T 2200-2300, D1-D2 1800-2200, B 1700-1800",
         "D1-D2"},
        {{D(L"T1", 300, 350), D(L"M", 100, 300), D(L"T2", 50, 100), D(L"T3", 0, 50)},
         "T1 300-350, M 100-300, T2-T3 0-100",
         "T2-T3",
         150},
        {{D(L"A", 250, 450), D(L"B", 200, 250), D(L"M", 50, 200), D(L"C", 0, 50)},
         "A-B 200-450, M 50-200, C 0-50",
         "A-B",
         150},
        {{D(L"A", 20, 30), D(L"B", 0, 20), S(L"S", 10, 10)}, "A-B_0 10-30, S 10-10, B_1 0-10", "A-B_0 B_1"},
        {{D(L"A", 4, 5), D(L"B", 3, 4), D(L"C", 1, 2), D(L"Z", 0, 0)}, "A-B 3-5, C 1-2, Z 0-0", "A-B"},
        {{D(L"Z", 0, 0)}, "Z 0-0", ""},
        {{D(L"Z", 20, 20), D(L"A", 10, 20), S(L"S", 10, 10), D(L"B", 0, 10), D(L"X", 0, 0), D(L"Y", 0, 0)},
         "Z-A 10-20, S 10-10, B-Y 0-10",
         ""},
    };
    for (const auto& [layers, expected, result, limit] : cases)
        for (const bool uniformView : {false, true}) {
            // The stackup and the materials are made afresh for each run, since names from an
            // earlier run would be taken and bring suffixes.
            LCCollection stackup = MakeOverlapping(layers);
            stackup.SetUseUniformElevations(uniformView, true);
            tov::MaterialMgr manager;
            AddMaterials(manager);
            AssertLog failures;
            std::vector<LCLayer*> merged;
            MergeDielectricLayers_F(stackup, merged, &manager, nullptr, limit * k_Micrometre, k_SquareRootMix, true);
            // The view has to be switched back before Show, as the expected text gives the
            // original elevations.
            stackup.SetUseUniformElevations(false, true);
            EXPECT_EQ(Show(stackup), expected);
            EXPECT_EQ(GetNames(merged), result);
            EXPECT_TRUE(failures.Take().empty()) << expected;
            // All the layers are of "four", so whatever was merged or cut, each material must
            // still have a permittivity of 4.
            for (const LCLayer* layer : stackup.Layers(lcu::DielectricLayerFilter()))
                EXPECT_NEAR(Get(*manager.FindMaterial(layer->AsStackupLayer()->mMaterial), kPermittivity), 4, 1e-12);
        }
}

TEST_F(DielectricMergerTest, MovesFacesThatNearlyMeetOntoEachOther) {
    // With 5e-5 the upper face of D moves from 10.00005 to 10, that of S, and E ends at 0. With
    // 2e-4 the upper face of D stays at 10.0002.
    for (const double off : {5e-5, 2e-4}) {  // micrometres: one within the tolerance, one not
        LCCollection stackup = MakeOverlapping({D(L"D", off, 10 + off), S(L"S", 0, 10), D(L"E", -5, off, L"?")});
        DielectricMerger(&stackup, nullptr, nullptr).Merge(0, k_SeriesMix, false);
        const bool snaps = off < 1e-4;
        const LCSLayer& top = *stackup.GetHighestStackupLayers(lcu::DielectricLayerFilter()).front();
        EXPECT_NEAR(top.GetUpperElevation(), (snaps ? 10 : 10 + off) * k_Micrometre, 1e-18);
        // A missing E counts as not snapped.
        EXPECT_EQ(stackup.FindByName(L"E") && stackup.FindByName(L"E")->AsStackupLayer()->GetUpperElevation() == 0,
                  snaps);
        EXPECT_TRUE(stackup.Validate());
    }
}

}  // namespace
