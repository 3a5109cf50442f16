// links: plinth
#include <benchmark/benchmark.h>

#include "plinth/Block.h"

// Padstack definitions of twenty layers as they are stored: 540 items each.
namespace {
using io::CBlock;

// Adds 7 items to the layer: the function itself, four named values, and Szs with its own unnamed
// value.
void AddShape(CBlock& layer, const wchar_t* key, double size) {
    CBlock& shape = layer.AddFunc(key);
    shape.Add(L"shp", L"Cir");
    shape.AddFunc(L"Szs").Add({}, Value(size, Units::kMetre));
    for (const wchar_t* name : {L"X", L"Y", L"R"}) shape.Add(name, Value(0.0, Units::kDefaultLength));
}

// The layers make up the 540 items of a definition: 20 times one block, its 5 values and 3 shapes
// of 7 items, so 20 * 27.
CBlock MakeLibrary(std::int64_t definitions) {
    CBlock library(L"padstacks");
    for (std::int64_t i = 0; i < definitions; ++i) {
        CBlock& definition = library.AddBlock(L"psd");
        definition.Add(L"nam", AString::Format(L"VIA_%d", i));
        CBlock& layers = definition.AddBlock(L"pds");
        for (int id = 0; id < 20; ++id) {
            CBlock& layer = layers.AddBlock(L"lgm");
            layer.Add(L"lay", AString::Format(L"SIGNAL_%d", id));
            layer.Add(L"id", id);
            // The size depends on i + id, so the numbers in the text vary: layer 3 of definition 2
            // gets 0.000255.
            for (const wchar_t* key : {L"pad", L"ant", L"thm"}) AddShape(layer, key, 0.00025 + 1e-6 * double(i + id));
            for (const wchar_t* key : {L"X", L"Y"}) layer.Add(key, Value(0.0, Units::kNone));
            layer.Add(L"dir", L"Any");
        }
    }
    return library;
}

void BM_Pack(benchmark::State& state) {
    const CBlock library = MakeLibrary(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(library.Pack());
    state.SetComplexityN(state.range(0));
}

void BM_Unpack(benchmark::State& state) {
    const AString text = MakeLibrary(state.range(0)).Pack();
    for (auto _ : state) {
        // A new block in each round, so that no round unpacks into the items of the one before.
        CBlock library;
        benchmark::DoNotOptimize(library.Unpack(text));
    }
    state.SetComplexityN(state.range(0));
}

// Gives 10, 100 and 1000 definitions. Complexity() without an argument lets the library pick the
// curve that fits best.
BENCHMARK(BM_Pack)->RangeMultiplier(10)->Range(10, 1000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(BM_Unpack)->RangeMultiplier(10)->Range(10, 1000)->Unit(benchmark::kMillisecond)->Complexity();
}  // namespace
