// links: geometry containers plinth
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

#include "math/geometry/ArcSnap.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/RTree/RTree.h"

// Trees that change while they are searched, and snapping: moving points and arcs onto each other. All points lie in a
// square of 1 m, and each search looks far enough to find about four.
namespace {

using namespace geom;

// Points depend only on count and seed, so every run works on the same data. The trees use the
// default seed 1 and the queries seed 2, so a query is not simply a point of the tree.
std::vector<Point> MakePoints(size_t count, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<double> place(0, 1);
    std::vector<Point> points;
    for (size_t i = 0; i < count; ++i) {
        // x is drawn in a statement of its own because the order in which arguments are evaluated
        // is unspecified. With both draws in one call, compilers could swap x and y.
        const double x = place(random);
        points.emplace_back(x, place(random));
    }
    return points;
}

size_t GetCount(const benchmark::State& state) { return static_cast<size_t>(state.range(0)); }
// A box that reaches this far to each side of its centre holds about four points. For 10000 points
// the reach is 0.01, the box is 0.02 wide, and 10000 * 0.02 * 0.02 = 4.
Unit GetReach(size_t count) { return 1 / std::sqrt(static_cast<double>(count)); }

// Times one search per iteration. The 1024 queries are made before the clock starts and are used
// in turn, starting over after the last, so that no single spot decides the result. The search
// must return a value, which keeps the compiler from dropping it.
template <class Search>
void SearchAround(benchmark::State& state, const Search& search) {
    const std::vector<Point> queries = MakePoints(1024, 2);
    size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(search(queries[i++ % queries.size()]));
    state.SetComplexityN(state.range(0));
}

void PointTreeInsertNear(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(GetCount(state));
    for (auto _ : state) {
        // The tree is built and destroyed within the iteration, so the time covers both along with
        // all the inserts.
        PointTree tree;
        for (const Point& p : points) tree.InsertNear(p);
    }
    state.SetComplexityN(state.range(0));
}

void PointTreeNearest(benchmark::State& state) {
    const PointTree tree = MakePointTree_G(MakePoints(GetCount(state)));
    SearchAround(state, [&](Point p) { return p.GetNearestPoint(tree, GetReach(GetCount(state))).m_Success; });
}

// Uses the same points, queries and reach as PointTreeNearest. Only the way the tree was built
// differs, so the two results show how single inserts affect later searches.
void PointTreeNearestAfterInsertNear(benchmark::State& state) {
    PointTree tree;
    for (const Point& p : MakePoints(GetCount(state))) tree.InsertNear(p);
    SearchAround(state, [&](Point p) { return p.GetNearestPoint(tree, GetReach(GetCount(state))).m_Success; });
}

using Entry = RTGeometryAttrib<Point, int>;

void RTreeInsert(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(GetCount(state));
    for (auto _ : state) {
        RTree tree({});
        for (const Point& p : points) tree.Insert(Entry(p, 0));
    }
    state.SetComplexityN(state.range(0));
}

// The points lie in the box of a plane, like the vias of a board.
void RTreeInsertIntoPlane(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(GetCount(state));
    for (auto _ : state) {
        RTree tree({});
        // The box goes in first, so every point is inserted into a tree that already has an entry
        // covering the whole square.
        tree.Insert(RTGeometryAttrib<Box, int>(Box(0, 0, 1, 1), 0));
        for (const Point& p : points) tree.Insert(Entry(p, 0));
    }
    state.SetComplexityN(state.range(0));
}

void RTreeSearch(benchmark::State& state) {
    RTree tree({});
    for (const Point& p : MakePoints(GetCount(state))) tree.Insert(Entry(p, 0));
    std::vector<IRTGeometry*> found;
    SearchAround(state, [&](Point p) {
        // The list lives outside the search, and clearing it keeps its memory, so later searches
        // seldom allocate.
        found.clear();
        tree.Search(p.GetBBox().GetExpanded(GetReach(GetCount(state))), true, found);
        return found.size();
    });
}

void RTreeRemoveAndInsert(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(GetCount(state));
    RTree tree({});
    for (const Point& p : points) tree.Insert(Entry(p, 0));
    size_t i = 0;
    for (auto _ : state) {
        // What was removed goes straight back in, so the tree has the same number of entries in
        // every iteration.
        tree.Reinsert(tree.Remove(Entry(points[i], 0)));
        // 7919 is a prime that divides none of the sizes used, so i reaches every point before one
        // comes again, in a scattered order. With 1000 points it runs 0, 919, 838 and so on.
        i = (i + 7919) % points.size();
    }
    state.SetComplexityN(state.range(0));
}

// Short lines along a grid. Their ends miss the points of the grid by a little.
void SnapArcs(benchmark::State& state) {
    const std::vector<Point> points = MakePoints(GetCount(state)), offsets = MakePoints(GetCount(state), 3);
    // There are about as many grid nodes as points, so several arcs often start at the same node.
    const double grid = GetReach(points.size()).ToDouble();
    std::vector<Arc> arcs;
    for (size_t i = 0; i < points.size(); ++i) {
        // The offset is at most 1e-7 in x and in y, well within the 1e-6 given to SnapArcs_G.
        const Point start = points[i].SnapToGrid(grid) + offsets[i].ToVector() * 1e-7;
        // Odd arcs are level and even ones upright. Each is one grid step long, so its end comes
        // close to a neighbouring node where other arcs may start.
        arcs.emplace_back(start, start + Vector(i % 2 ? grid : 0, i % 2 ? 0 : grid));
    }
    for (auto _ : state) benchmark::DoNotOptimize(SnapArcs_G(arcs, 1e-6));
    state.SetComplexityN(state.range(0));
}

// Runs 1000, 10000 and 100000 points. Complexity without an argument lets the library choose the
// curve that fits best, for which each benchmark must have called SetComplexityN.
void WithGrowth(benchmark::internal::Benchmark* b) { b->RangeMultiplier(10)->Range(1000, 100000)->Complexity(); }
BENCHMARK(PointTreeInsertNear)->Apply(WithGrowth)->Unit(benchmark::kMillisecond);
BENCHMARK(PointTreeNearest)->Apply(WithGrowth);
BENCHMARK(PointTreeNearestAfterInsertNear)->Apply(WithGrowth);
BENCHMARK(RTreeInsert)->Apply(WithGrowth)->Unit(benchmark::kMillisecond);
BENCHMARK(RTreeInsertIntoPlane)->Apply(WithGrowth)->Unit(benchmark::kMillisecond);
BENCHMARK(RTreeSearch)->Apply(WithGrowth);
BENCHMARK(RTreeRemoveAndInsert)->Apply(WithGrowth);
BENCHMARK(SnapArcs)->Apply(WithGrowth)->Unit(benchmark::kMillisecond);

}  // namespace
