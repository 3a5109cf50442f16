// links: Dravel
#include <benchmark/benchmark.h>

#include "Dravel/PSPadstackDefinition.h"

// A library of padstacks for a board of 40 layers, each with a pad, an anti-pad and a thermal relief on every layer.
namespace {
constexpr int k_Layers = 40;
constexpr int k_Variants = 16;  // the number of different stored texts; the padstacks take them in turn

PSGeom MakeShape(int shape, std::initializer_list<double> millimetres) {
    PSGeom geom;
    // The shape is set before its sizes, which are numbered from 0 in the order of the list.
    geom.SetShape(shape);
    for (int i = 0; const double size : millimetres)
        geom.SetNthSizeValue(i++, MakeValueInUnits_G(size, Units::kMillimetre));
    return geom;
}

std::vector<AString> MakeTexts() {
    std::vector<AString> texts;
    for (int i = 0; i < k_Variants; ++i) {
        constexpr int k_Pads[] = {k_PSRectangleGeomShape, k_PSOvalGeomShape, k_PSBulletGeomShape, k_PSCircleGeomShape};
        // Runs from 0.5 mm to 0.65 mm, so every variant differs in its sizes as well as its name.
        const double size = 0.5 + 0.01 * i;
        PSGeom pad = MakeShape(k_PSOvalGeomShape, {size, 0.4, 0.1});
        // The sizes are set once, on an oval, and then only the kind of shape is changed.
        pad.SetShape(k_Pads[i % 4]);
        PSPadstackDefinition padstack(AString::Format(L"VIA_%d", i));
        padstack.SetHoleGeom(MakeShape(k_PSCircleGeomShape, {0.2}));
        for (int layer = 0; layer < k_Layers; ++layer) {
            const AString name = AString::Format(L"L%d", layer);
            padstack.SetLayerGeom(name, k_RegularPad, pad);
            padstack.SetLayerGeom(name, k_AntiPad, MakeShape(k_PSCircleGeomShape, {size + 0.3}));
            // i / 4 picks one of four thermal shapes with successive numbers, and i % 4 one of
            // four pads, so 16 variants hold each pair once. Variant 6 has the bullet pad and the
            // second thermal shape. More variants would go past the fourth number.
            padstack.SetLayerGeom(name, k_ThermalPad, MakeShape(k_PSRound45GeomShape + i / 4, {size, 0.1, 0.1}));
        }
        texts.push_back(padstack.Pack());
    }
    return texts;
}

std::vector<PSPadstackDefinition> ReadLibrary(const std::vector<AString>& texts, std::int64_t count) {
    std::vector<PSPadstackDefinition> library(static_cast<size_t>(count));
    // Each padstack unpacks its text for itself, even where another had the same: with 100
    // padstacks, number 16 reads text 0 again.
    for (size_t i = 0; i < library.size(); ++i) library[i].Unpack(texts[i % texts.size()]);
    return library;
}

void ReadDefinitions(benchmark::State& state) {
    const std::vector<AString> texts = MakeTexts();
    for (auto _ : state) benchmark::DoNotOptimize(ReadLibrary(texts, state.range(0)));
    state.SetComplexityN(state.range(0));
}

void MakeOutlines(benchmark::State& state) {
    // Reading the library is left out of the time, which covers only the outlines.
    const std::vector<PSPadstackDefinition> library = ReadLibrary(MakeTexts(), state.range(0));
    std::vector<geom::CFastPolygon> outlines;
    std::int64_t count = 0;
    for (auto _ : state)
        for (const PSPadstackDefinition& padstack : library) {
            // Clearing keeps the vector's memory, so later padstacks seldom need to allocate for
            // it.
            outlines.clear();
            padstack.GetHoleGeom().GetFastPolygons({}, outlines);
            for (const PSPadstackDefinition::CLayerGeom& layer : padstack.GetLayers())
                for (const PSGeom* shape : {&layer.mPad, &layer.mAntiPad, &layer.mThermalPad})
                    shape->GetFastPolygons({}, outlines);
            // Counted once for each padstack, after its hole and the three shapes of each layer.
            count += std::ssize(outlines);
        }
    state.SetItemsProcessed(count);
    state.SetComplexityN(state.range(0));
}

void Sizes(benchmark::internal::Benchmark* run) {
    run->RangeMultiplier(10)->Range(100, 10000)->Unit(benchmark::kMillisecond)->Complexity();
}
BENCHMARK(ReadDefinitions)->Apply(Sizes);
BENCHMARK(MakeOutlines)->Apply(Sizes);
}  // namespace
