// links: geometry plinth
// What the outlines of a large design cost. Each figure is printed for growing numbers of polygons.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include "KeptMemory.h"
#include "math/geometry/2dgraphics/CurveApproximation.h"
#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Transformation.h"

namespace {

using namespace geom;

constexpr Sense k_Ccw = Sense::kCounterClockwise;

// Counts the bytes in use, in the heap and in blocks mapped on their own. Memory that was freed
// but is kept by the program isn't included.
size_t GetUsedBytes() {
    const struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

// Small shapes in rows: a rectangle, a circle and a plate with a rounded corner in turn.
std::vector<CFastPolygon> MakePolygons(int64_t count) {
    std::vector<CFastPolygon> polygons;
    polygons.reserve(static_cast<size_t>(count));
    for (int64_t i = 0; i < count; ++i) {
        // A row holds 1000 shapes at steps of 1 mm: shape 2500 lies at x = 0.5, y = 0.002.
        const double x = static_cast<double>(i % 1000) * 1e-3, y = static_cast<double>(i / 1000) * 1e-3;
        if (i % 3 == 0)
            polygons.emplace_back(Point(x, y), 5e-4, 3e-4, k_Ccw);
        else if (i % 3 == 1)
            polygons.emplace_back(Point(x, y), 4e-4, k_Ccw);
        else
            polygons.emplace_back(std::vector<rpoint>{{x, y},
                                                      {x + 5e-4, y},
                                                      {x + 5e-4, y + 4e-4},
                                                      {-5e-5, rpoint::k_ControlPt},
                                                      {x + 4e-4, y + 5e-4},
                                                      {x, y + 5e-4}},
                                  true, k_Ccw);
    }
    return polygons;
}

void Make(benchmark::State& state) {
    {
        // Taken before the polygons exist, so the difference covers the vector and what its
        // elements allocate. The vector reserves just `count` places, so there is no spare room in
        // the figure. The block ends before the timed loop and frees them.
        const size_t before = GetUsedBytes();
        const std::vector<CFastPolygon> polygons = MakePolygons(state.range(0));
        state.counters["bytes/polygon"] =
            static_cast<double>(GetUsedBytes() - before) / static_cast<double>(state.range(0));
    }
    // The result dies at the end of the statement, so the time includes freeing the polygons.
    for (auto _ : state) benchmark::DoNotOptimize(MakePolygons(state.range(0)));
}

// Calls `ask` for each polygon. If polygons remember the result, each round gets new polygons.
template <class F>
void AskAll(benchmark::State& state, bool isRemembered, F ask) {
    std::vector<CFastPolygon> polygons = MakePolygons(state.range(0));
    for (auto _ : state) {
        // Without new polygons, only the first round would do the work and the others would read
        // the remembered result. Making them and freeing the old ones isn't timed.
        if (isRemembered) {
            state.PauseTiming();
            polygons = MakePolygons(state.range(0));
            state.ResumeTiming();
        }
        for (CFastPolygon& polygon : polygons) ask(polygon);
    }
}

void Copy(benchmark::State& state) {
    const std::vector<CFastPolygon> polygons = MakePolygons(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(std::vector<CFastPolygon>(polygons));
}

// Copying alone doesn't show work that is put off until a copy is changed. Here each copy gets a
// new first point, so that such work is counted, too.
void ChangeCopies(benchmark::State& state) {
    const std::vector<CFastPolygon> polygons = MakePolygons(state.range(0));
    const auto changeCopies = [&] {
        std::vector<CFastPolygon> changed = polygons;
        for (CFastPolygon& polygon : changed) polygon.SetPoint(0, Point());
    };
    changeCopies();  // the first run gets the memory and is not timed
    for (auto _ : state) changeCopies();
}

// Adding the two results makes sure that neither the box nor the area can be left out.
void FirstBoxAndArea(benchmark::State& state) {
    AskAll(state, true,
           [](const CFastPolygon& p) { benchmark::DoNotOptimize(p.GetBox().GetMinX() + p.GetArea().ToDouble()); });
}

// The same question to the same polygons in each round, so after the first round the answers can
// come from what they remember.
void LaterBoxAndArea(benchmark::State& state) {
    AskAll(state, false,
           [](const CFastPolygon& p) { benchmark::DoNotOptimize(p.GetBox().GetMinX() + p.GetArea().ToDouble()); });
}

void Approximate(benchmark::State& state) {
    std::vector<Point> points;
    AskAll(state, false, [&](const CFastPolygon& p) {
        // clear() keeps the capacity, so after the first few polygons the vector hardly allocates.
        points.clear();
        p.GetApproximationPoints({}, {}, points);
    });
}

// The plate reaches from -0.5 to 1.5 in both directions. The holes lie in rows of 1000, 1 mm
// apart: 100000 of them fill 100 rows, up to y = 0.099, and stay well inside. They run clockwise,
// against the outline.
CFastPolygon MakePlate(int64_t holes) {
    CFastPolygon plate(Point(0.5, 0.5), 2, 2, k_Ccw);
    for (int64_t i = 0; i < holes; ++i)
        plate.AddHole(CFastPolygon(Point(double(i % 1000) * 1e-3, double(i / 1000) * 1e-3), 4e-4, Sense::kClockwise));
    return plate;
}

void JoinHoles(benchmark::State& state) {
    const CFastPolygon plate = MakePlate(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(plate.GetSingleContour());
}

// Whether a point lies in a plate with many holes.
void PointInPlate(benchmark::State& state) {
    const CFastPolygon plate = MakePlate(state.range(0));
    int i = 0;
    // The points step along y = 0.5 mm, midway between the first two rows of holes. They lie in
    // the plate and in no hole, so a quick hit on a hole can't end the search.
    for (auto _ : state) benchmark::DoNotOptimize(plate.IsPointInside({(++i % 997) * 1e-3, 0.5e-3}));
}

// For the cases that are sized by the number of polygons: 10000, 100000 and 1000000.
void Sizes(benchmark::internal::Benchmark* b) {
    b->RangeMultiplier(10)->Range(10000, 1000000)->Unit(benchmark::kMillisecond);
}
BENCHMARK(Make)->Apply(Sizes);
BENCHMARK(Copy)->Apply(Sizes);
BENCHMARK(ChangeCopies)->Apply(Sizes);
BENCHMARK(FirstBoxAndArea)->Apply(Sizes);
BENCHMARK(LaterBoxAndArea)->Apply(Sizes);
BENCHMARK(Approximate)->Apply(Sizes);
BENCHMARK(JoinHoles)->RangeMultiplier(10)->Range(100, 100000)->Unit(benchmark::kMillisecond);
BENCHMARK(PointInPlate)->RangeMultiplier(10)->Range(100, 100000);

}  // namespace
