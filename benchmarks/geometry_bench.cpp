// links: geometry plinth
#include <benchmark/benchmark.h>

#include <random>

#include "math/geometry/BoxTree.h"
#include "math/geometry/Results.h"

namespace {

using namespace geom;

std::vector<Point> MakePoints(size_t count, double size) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(0, size);
    std::vector<Point> points;
    for (size_t i = 0; i < count; ++i) {
        const double x = place(random);
        points.emplace_back(x, place(random));
    }
    return points;
}

// The same question by the name of the pair, written out by hand, and through the functions for any two shapes.
void SegmentToPoint(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(1024, 10);
    size_t i = 0;
    for (auto _ : state) {
        const Segment segment(points[i % 1024], points[(i + 1) % 1024]);
        benchmark::DoNotOptimize(segment.GetDistanceToPoint(points[(i + 2) % 1024]));
        ++i;
    }
}
BENCHMARK(SegmentToPoint);

void SegmentToPointAsShapes(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(1024, 10);
    size_t i = 0;
    for (auto _ : state) {
        const Segment segment(points[i % 1024], points[(i + 1) % 1024]);
        benchmark::DoNotOptimize(GetDistance_G(segment, points[(i + 2) % 1024], k_InfiniteUnit));
        ++i;
    }
}
BENCHMARK(SegmentToPointAsShapes);

void SegmentToSegment(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(1024, 10);
    size_t i = 0;
    for (auto _ : state) {
        const Segment one(points[i % 1024], points[(i + 1) % 1024]),
            other(points[(i + 2) % 1024], points[(i + 3) % 1024]);
        benchmark::DoNotOptimize(one.GetDistanceToSegment(other));
        ++i;
    }
}
BENCHMARK(SegmentToSegment);

std::vector<Box> MakeBoxes(size_t count) {
    std::vector<Box> boxes;
    for (const Point p : MakePoints(count, std::sqrt(double(count))))
        boxes.emplace_back(p.m_X, p.m_Y, p.m_X + 1, p.m_Y + 1);
    return boxes;
}

void IndexBoxes(benchmark::State& state) {
    const std::vector<Box> boxes = MakeBoxes(size_t(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(BoxTree(boxes));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(IndexBoxes)->RangeMultiplier(10)->Range(1000, 1000000)->Unit(benchmark::kMillisecond)->Complexity();

void FindBoxesAtPoint(benchmark::State& state) {
    const std::vector<Box> boxes = MakeBoxes(size_t(state.range(0)));
    const BoxTree tree(boxes);
    size_t i = 0, hits = 0;
    for (auto _ : state) {
        const double x = boxes[i++ % boxes.size()].GetMinX(), y = boxes[i * 7 % boxes.size()].GetMinY();
        tree.Search(Box(x, y, x, y), [&](size_t) { ++hits; });
    }
    benchmark::DoNotOptimize(hits);
    state.SetComplexityN(state.range(0));
}
BENCHMARK(FindBoxesAtPoint)->RangeMultiplier(10)->Range(1000, 1000000)->Complexity(benchmark::oLogN);

}  // namespace
