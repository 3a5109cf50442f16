// links: LayerCollection geometry plinth
#include <benchmark/benchmark.h>

#include "LayerCollection/LCUtility.h"

// A package of thousands of layers: dielectrics and metal in turn, from the top down.
namespace {
constexpr double k_Thickness = 1e-5;

std::vector<LCSLayer> MakeLayers(std::int64_t count, bool withIds = true) {
    std::vector<LCSLayer> layers;
    for (std::int64_t i = 0; i < count; ++i) {
        const layer::LayerType type = i % 2 ? layer::k_DielectricLayer : layer::k_SignalLayer;
        LCSLayer& layer =
            layers.emplace_back(AString::Format(L"L%d", i), type, Value(k_Thickness, Units::kNone), L"copper");
        layer.SetLowerElevation(Value(double(count - 1 - i) * k_Thickness, Units::kNone));
        if (withIds) layer.SetId(int(i));
    }
    return layers;
}

LCCollection MakeStackup(std::int64_t count, StackupMode mode = k_Laminate) {
    LCCollection collection(mode);
    std::vector<LCSLayer> layers = MakeLayers(count);
    for (LCSLayer& layer : layers) layer.SetZones({0});
    collection.AddStackupLayers(layers);
    return collection;
}

void AddStoredLayers(benchmark::State& state, bool withIds) {
    const std::vector<LCSLayer> layers = MakeLayers(state.range(0), withIds);
    for (auto _ : state) {
        LCCollection collection;
        benchmark::DoNotOptimize(collection.AddStackupLayers(layers));
    }
    state.SetComplexityN(state.range(0));
}

// Puts each layer on top of the earlier ones, which AddLayerBelow does when no other layer is named.
void AddLayersOnTop(benchmark::State& state) {
    const std::vector<LCSLayer> layers = MakeLayers(state.range(0));
    for (auto _ : state) {
        LCCollection collection;
        for (const LCSLayer& layer : layers) benchmark::DoNotOptimize(collection.AddLayerBelow(layer));
    }
    state.SetComplexityN(state.range(0));
}

void ReadFromBlock(benchmark::State& state, bool uniformView) {
    io::CBlock block;
    MakeStackup(state.range(0)).Write(block);
    LCCollection collection;
    collection.SetUseUniformElevations(uniformView, true);
    for (auto _ : state) benchmark::DoNotOptimize(collection.Read(block));
    state.SetComplexityN(state.range(0));
}

// Converts stackups in which every metal layer needs a new dielectric. In the overlapping stackup each metal layer cuts
// the dielectric that surrounds them all. In the laminate each has a fill material that differs from its neighbours'.
void Convert(benchmark::State& state, StackupMode from) {
    std::vector<LCSLayer> layers = MakeLayers(state.range(0));
    for (LCSLayer& layer : layers) layer.mFillMaterial = layer.GetName();
    if (from == k_Overlap) {
        std::erase_if(layers, [](const LCSLayer& layer) { return layer.GetType() == layer::k_DielectricLayer; });
        layers.emplace_back(L"D", layer::k_DielectricLayer, Value(double(state.range(0)) * k_Thickness, Units::kNone),
                            L"FR4");
    }
    LCCollection source(from);
    source.AddStackupLayers(layers);
    for (auto _ : state) benchmark::DoNotOptimize(LCCollection(source).ToggleOverlap());
    state.SetComplexityN(state.range(0));
}

// One dielectric near the bottom becomes thicker, so nearly all layers move up.
void ChangeOneThickness(benchmark::State& state) {
    LCCollection collection = MakeStackup(state.range(0));
    const std::unique_ptr<LCLayer> layer = collection.FindById(int(state.range(0)) - 9)->Clone(true);
    double thickness = k_Thickness;
    for (auto _ : state) {
        layer->AsStackupLayer()->SetThickness(Value(thickness += 1e-7, Units::kNone));
        benchmark::DoNotOptimize(collection.UpdateLayer(*layer));
    }
    state.SetComplexityN(state.range(0));
}

// The first look at a zone, which holds all layers of its master.
void BuildZone(benchmark::State& state) {
    const LCCollection collection = MakeStackup(state.range(0), k_Multizone);
    for (auto _ : state) {
        state.PauseTiming();
        const LCCollection copy(collection);
        state.ResumeTiming();
        benchmark::DoNotOptimize(&copy.GetZoneCollection(0, false));
    }
    state.SetComplexityN(state.range(0));
}

void FindLayerById(benchmark::State& state) {
    const LCCollection collection = MakeStackup(state.range(0));
    std::int64_t id = 0;
    for (auto _ : state) benchmark::DoNotOptimize(collection.FindById(int(id++ % state.range(0))));
}

void Grow(benchmark::internal::Benchmark* benchmark) {
    for (std::int64_t count : {200, 1000, 5000}) benchmark->Arg(count);
    benchmark->Unit(benchmark::kMicrosecond)->Complexity();
}
BENCHMARK_CAPTURE(AddStoredLayers, with_ids, true)->Apply(Grow);
BENCHMARK_CAPTURE(AddStoredLayers, without_ids, false)->Apply(Grow);
BENCHMARK(AddLayersOnTop)->Apply(Grow);
BENCHMARK_CAPTURE(ReadFromBlock, real_view, false)->Apply(Grow);
BENCHMARK_CAPTURE(ReadFromBlock, uniform_view, true)->Apply(Grow);
BENCHMARK_CAPTURE(Convert, to_laminate, k_Overlap)->Apply(Grow);
BENCHMARK_CAPTURE(Convert, to_overlapping, k_Laminate)->Apply(Grow);
BENCHMARK(ChangeOneThickness)->Apply(Grow);
BENCHMARK(BuildZone)->Apply(Grow);
BENCHMARK(FindLayerById)->Arg(200)->Arg(5000);
}  // namespace
