// links: geometry plinth
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

#include "math/geometry/EdgeNet.h"

namespace {

using namespace geom;

// Discs of radius 1 so dense that each meets about `neighbours` others.
std::vector<Arc> MakeDiscs(size_t count, double neighbours) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(0, std::sqrt(double(count) * 4 * 3.141592653589793 / neighbours));
    std::vector<Arc> discs;
    for (size_t i = 0; i < count; ++i) {
        const double x = place(random);
        const Point start(x, place(random));
        discs.emplace_back(start, start, -2);
    }
    return discs;
}

void SplitDiscs(benchmark::State& state) {
    const std::vector<Arc> discs = MakeDiscs(size_t(state.range(0)), 4);
    size_t pieces = 0;
    for (auto _ : state) pieces = EdgeNet(discs, 1e-9).GetPieces().size();
    state.SetComplexityN(state.range(0));
    state.counters["pieces"] = double(pieces);
}
BENCHMARK(SplitDiscs)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond)->Complexity();

}  // namespace
