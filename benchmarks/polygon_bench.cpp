// links: geometry plinth
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

#include "math/geometry/Box.h"
#include "math/geometry/PolygonWithHolesCollection.h"

namespace {

using namespace geom;

// A gear with `count` edges, of which every second one is curved. Its teeth are as high as they are wide.
std::vector<Arc> MakeGear(size_t count) {
    // The angle between neighbouring vertices. On a circle of radius 1 it is also the length of
    // the arc between them, which is why it can serve as the height of a tooth.
    const double step = k_Degree_360.ToDouble() / double(count);
    std::vector<Point> vertices;
    // Two vertices lie on the inner circle, then two on the outer. Vertices 0 and 1 have the
    // radius 1, and 2 and 3 have 1 + step.
    for (size_t i = 0; i < count; ++i)
        vertices.push_back(Point() + Vector(Azimuth(k_Radians, step * double(i)), i % 4 < 2 ? 1 : 1 + step));
    std::vector<Arc> edges;
    for (size_t i = 0; i < count; ++i) {
        // The remainder joins the last vertex to the first, which closes the outline.
        const Point start = vertices[i], end = vertices[(i + 1) % count];
        // Even edges run along the circles and are straight. Odd ones are curved in proportion to
        // their length, so the shape stays alike at any count.
        edges.emplace_back(start, end, i % 2 == 0 ? k_NullUnit : start.GetDistance(end) * -0.1);
    }
    return edges;
}

template <class F>
void WithGear(benchmark::State& state, F ask) {
    const Polygon gear(MakeGear(size_t(state.range(0))));
    // The fixed seed gives every run the same series of points.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(-1.2, 1.2);
    // These calls make the outline build its index, which isn't timed.
    for (int i = 0; i < 100; ++i) gear.GetPolyArc().GetWinding({0, place(random) / 2});
    for (auto _ : state) {
        // x is drawn in a statement of its own, because C++ doesn't fix the order in which
        // arguments are evaluated.
        const double x = place(random);
        benchmark::DoNotOptimize(ask(gear, Point(x, place(random))));
    }
    state.SetComplexityN(state.range(0));
}

void NearestEdge(benchmark::State& state) {
    WithGear(state, [](const Polygon& gear, const Point& p) { return gear.GetPolyArc().GetNearestEdge(p); });
}
BENCHMARK(NearestEdge)->RangeMultiplier(10)->Range(10, 100000)->Complexity();

void SelfIntersecting(benchmark::State& state) {
    // The point is ignored, since the question concerns the whole gear, but drawing it is still
    // part of the time.
    WithGear(state, [](const Polygon& gear, const Point&) { return gear.IsSelfIntersecting(1e-9); });
}
BENCHMARK(SelfIntersecting)->RangeMultiplier(10)->Range(10, 100000)->Unit(benchmark::kMicrosecond)->Complexity();

void SnapToOwnEdges(benchmark::State& state) {
    WithGear(state,
             [](const Polygon& gear, const Point&) { return gear.GetPolyArc().SnapToArcs(gear.GetEdges(), 1e-9); });
}
BENCHMARK(SnapToOwnEdges)->RangeMultiplier(10)->Range(10, 100000)->Unit(benchmark::kMicrosecond)->Complexity();

PolygonCollection MakeSquares(int side) {
    std::vector<Polygon> squares;
    for (int i = 0; i < side * side; ++i) {
        // The whole-number division gives the row: with a side of 3, square 5 stands at x = 2, y =
        // 1. Squares are 0.8 wide, so gaps of 0.2 remain.
        const double x = i % side, y = i / side;
        squares.emplace_back(Box(x, y, x + 0.8, y + 0.8), k_NullUnit);
    }
    const PolygonCollection collection(squares);
    // These calls make the collection build its index, which isn't timed.
    for (int i = 0; i < 100; ++i) collection.FindContaining({0, 0}, 1e-9);
    return collection;
}

void FindContaining(benchmark::State& state) {
    // The root is cut to a whole number: 1,000 gives a side of 31 and 961 squares. The count
    // reported below is therefore side * side.
    const auto side = static_cast<int>(std::sqrt(double(state.range(0))));
    const PolygonCollection collection = MakeSquares(side);
    std::mt19937 random(1);
    // About 64 of 100 points hit a square, 0.8 * 0.8 of the area; the others fall into gaps.
    std::uniform_real_distribution<double> place(0, side);
    for (auto _ : state) {
        const double x = place(random);
        benchmark::DoNotOptimize(collection.FindContaining({x, place(random)}, 1e-9));
    }
    state.SetComplexityN(side * side);
}
BENCHMARK(FindContaining)->RangeMultiplier(10)->Range(100, 1000000)->Complexity(benchmark::oLogN);

// Finds the neighbours of each square in a column.
void WalkWithinWalk(benchmark::State& state) {
    // The outer walk meets the `side` squares of the first column. The inner one reaches 0.5
    // beyond a square, across the gap of 0.2 but not to the second neighbour, so it finds six
    // squares at most, itself included. Both walks are open on one collection at the same time.
    const auto side = static_cast<int>(state.range(0));
    const PolygonCollection collection = MakeSquares(side);
    for (auto _ : state)
        for (auto square = collection.begin(Box(0, 0, 0.5, side)); square.IsDereferenceable(); ++square)
            for (auto i = collection.begin(square->GetBBox().GetExpanded(0.5)); i.IsDereferenceable(); ++i)
                benchmark::DoNotOptimize(i);
    state.SetComplexityN(side);
}
BENCHMARK(WalkWithinWalk)->RangeMultiplier(4)->Range(16, 1024)->Unit(benchmark::kMicrosecond)->Complexity();

// A hatched ground; the argument is the number of its holes.
void SplitIntoPolygons(benchmark::State& state) {
    const auto side = static_cast<int>(std::sqrt(double(state.range(0))));
    // The last squares end at side - 0.2 and the first begin at 0, so every hole lies within the
    // outline and touches neither it nor another hole.
    const PolygonWithHoles ground(Polygon(Box(-1, -1, side, side), 0), MakeSquares(side));
    for (auto _ : state) benchmark::DoNotOptimize(ground.SplitIntoPolygons());
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SplitIntoPolygons)->RangeMultiplier(10)->Range(100, 100000)->Unit(benchmark::kMillisecond)->Complexity();

}  // namespace
