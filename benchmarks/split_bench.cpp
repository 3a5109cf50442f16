// links: geometry plinth
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

#include "math/geometry/ArcJoin.h"
#include "math/geometry/ArcList.h"
#include "math/geometry/ArcOffset.h"
#include "math/geometry/ArcSplit.h"
#include "math/geometry/PolyArcGraph.h"
#include "math/geometry/detail/EdgeNet.h"

namespace {

using namespace geom;

// The argument is the number of edges.
void Grow(benchmark::internal::Benchmark* b) {
    // Fits the times to N log N instead of letting the library choose a curve. Each benchmark must
    // call SetComplexityN for this.
    b->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oNLogN);
}

// Discs of radius 1, two edges each, so dense that each meets about `neighbours` others.
std::vector<PolyArc> MakeDiscs(size_t edges, double neighbours) {
    const size_t count = edges / 2;
    std::mt19937 random(1);
    // Two discs of radius 1 cross when their centres are less than 2 apart, which is an area of 4
    // pi around each centre. The side of the square is chosen so that this area holds `neighbours`
    // centres on average. 1000 edges make 500 discs, and with 4 neighbours the side is sqrt(500 *
    // pi), about 39.6.
    std::uniform_real_distribution<double> place(0, std::sqrt(double(count) * 4 * 3.141592653589793 / neighbours));
    std::vector<PolyArc> discs;
    for (size_t i = 0; i < count; ++i) {
        const double x = place(random), y = place(random);
        // Two half circles, from the left end to the right and back. Both have the same -1, so
        // they bulge to opposite sides and together make the full circle.
        discs.emplace_back(k_Closed, std::vector{Arc({x - 1, y}, {x + 1, y}, -1), Arc({x + 1, y}, {x - 1, y}, -1)});
    }
    return discs;
}

std::vector<Arc> GetEdges(const std::vector<PolyArc>& chains) {
    std::vector<Arc> edges;
    // begin and end come from two separate calls, so PolyArc::GetEdges has to return a reference
    // to one list. Two temporary lists would not make a valid range.
    for (const PolyArc& chain : chains) edges.insert(edges.end(), chain.GetEdges().begin(), chain.GetEdges().end());
    return edges;
}

void SplitDiscs(benchmark::State& state) {
    const std::vector<Arc> edges = GetEdges(MakeDiscs(size_t(state.range(0)), 4));
    size_t pieces = 0;
    // The net is built anew in every iteration, so the time covers its construction as well as
    // fetching the pieces.
    for (auto _ : state) pieces = EdgeNet(edges, 1e-9).GetPieces().size();
    state.SetComplexityN(state.range(0));
    // Reported next to the time, so a change in the result of the splitting is noticed too.
    state.counters["pieces"] = double(pieces);
}
BENCHMARK(SplitDiscs)->Apply(Grow);

// Takes the same discs and the same 1e-9 as SplitDiscs, but as closed chains, and also joins the
// pieces.
void SplitAndJoinDiscs(benchmark::State& state) {
    const std::vector<PolyArc> discs = MakeDiscs(size_t(state.range(0)), 4);
    std::vector<PolyArc> joined;
    for (auto _ : state) SplitAndJoinPolyArcs_G(discs, 1e-9, joined);
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SplitAndJoinDiscs)->Apply(Grow);

// Rows of unit squares side by side, so that all inner sides are there twice.
void SplitAbuttingSquares(benchmark::State& state) {
    // Each square has four sides, so size * size squares come to at most N edges. For N = 1000 the
    // size is 15, which makes 900 edges, while the N reported stays 1000.
    const int size = int(std::sqrt(double(state.range(0)) / 4));
    std::vector<Arc> edges;
    for (int x = 0; x < size; ++x)
        for (int y = 0; y < size; ++y)
            for (const Segment& side : Box(x, y, x + 1, y + 1).GetSides())
                edges.emplace_back(side.GetStart(), side.GetEnd());
    for (auto _ : state) benchmark::DoNotOptimize(EdgeNet(edges, 1e-9).GetPieces().size());
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SplitAbuttingSquares)->Apply(Grow);

// A star-like outline round the origin.
PolyArc MakeOutline(size_t count, double turn) {
    std::vector<Point> vertices;
    for (size_t i = 0; i < count; ++i) {
        // Even vertices lie at 10.001 and odd ones at 10, so the outline goes in and out by 0.001.
        // The count should be even, or the first and last vertex would both be outer ones. `turn`
        // rotates the whole outline, in radians.
        const double angle = 6.283185307179586 * double(i) / double(count) + turn, radius = i % 2 ? 10 : 10.001;
        vertices.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
    }
    return PolyArc(k_Closed, vertices);
}

void SplitTwoOutlines(benchmark::State& state) {
    // The second outline is turned by 1e-5, which moves its vertices by about 1e-4. That is far
    // more than the accuracy of 1e-9 but less than the distance between vertices, so the outlines
    // cross again and again all the way round.
    const PolyArc outline = MakeOutline(size_t(state.range(0)) / 2, 0),
                  other = MakeOutline(size_t(state.range(0)) / 2, 1e-5);
    for (auto _ : state) {
        // Fresh copies, so that each iteration starts from outlines that have not been cut. The
        // copying is timed as well.
        PolyArc one = outline, two = other;
        benchmark::DoNotOptimize(one.SplitAtIntersectionsWith(two, 1e-9));
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SplitTwoOutlines)->Apply(Grow);

void MergeCircle(benchmark::State& state) {
    // With 1000 points the chords stray from the circle by only about 5e-5, and by less with more
    // points. This is well below the 1e-3 given to MergeEdges.
    const PolyArc outline(
        k_Closed, Circumference({0, 0}, 10).GetApproximationPointsByCount(k_CCW, {}, false, int(state.range(0))));
    for (auto _ : state) benchmark::DoNotOptimize(outline.MergeEdges(1e-3));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(MergeCircle)->Apply(Grow);

void SimplifyOutline(benchmark::State& state) {
    const PolyArc outline = MakeOutline(size_t(state.range(0)), 0);
    // The 0.01 is ten times the depth of the outline's teeth.
    for (auto _ : state) benchmark::DoNotOptimize(outline.Simplify(0.01, {}, 0, true));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SimplifyOutline)->Apply(Grow);

// All teeth are equally far from a chord over them. Here and there a vertex lies on a straight side and can be removed.
void SimplifyComb(benchmark::State& state) {
    std::vector<Point> vertices;
    // The size is checked only once per tooth, so there may be a few vertices too many. For N =
    // 1000 the loop ends with 1002.
    for (int i = 0; int(vertices.size()) < state.range(0); ++i) {
        // Up the left side, across the top and down the right side. The next tooth starts 2
        // further on, which leaves a gap of 1 between teeth.
        for (const Vector& corner : {Vector(0, 0), Vector(0, 9), Vector(1, 9), Vector(1, 0)})
            vertices.push_back(Point(2 * i, 0) + corner);
        // Halfway along the gap to the next tooth. For i = 0 it is (1.5, 0), between (1, 0) and
        // (2, 0).
        if (i % 25 == 0) vertices.emplace_back(2 * i + 1.5, 0);
    }
    const PolyArc comb(k_Open, vertices);
    for (auto _ : state) benchmark::DoNotOptimize(comb.Simplify(0.01, {}, 0, true));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SimplifyComb)->Apply(Grow);

// A line with a branch at every vertex, which holds no loop.
void JoinBranches(benchmark::State& state) {
    std::vector<PolyArc> line;
    // Each step adds two edges that start at (i, 0), one along the line and one upright, so N / 2
    // steps make N edges.
    for (int i = 0; i < state.range(0) / 2; ++i)
        for (const Point& end : {Point(i + 1, 0), Point(i, 1)}) line.emplace_back(k_Open, Segment({double(i), 0}, end));
    for (auto _ : state) {
        // The graph gets a copy, so every iteration starts from the same separate pieces. The
        // copying is timed.
        std::vector<PolyArc> pieces = line;
        bool isAnyClosed = false;
        PolyArcGraph graph(pieces, 1e-9, /*closeFirst=*/true, isAnyClosed);
        benchmark::DoNotOptimize(graph.CloseLoops());
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(JoinBranches)->Apply(Grow);

// Upright and level lines that cross each other and end beyond the outermost ones.
void SplitAndJoinHatching(benchmark::State& state) {
    // N counts the pieces after the cuts, not the lines. There are size - 1 lines each way, and
    // each is cut into size pieces. For N = 1000 the size is 22, so 42 lines become 924 pieces.
    const double size = std::floor(std::sqrt(double(state.range(0)) / 2));
    std::vector<PolyArc> lines;
    for (double i = 1; i < size; ++i)
        for (const Segment& line : {Segment({i, 0}, {i, size}), Segment({0, i}, {size, i})})
            lines.emplace_back(k_Open, line);
    std::vector<PolyArc> joined;
    for (auto _ : state) SplitAndJoinPolyArcs_G(lines, 1e-9, joined);
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SplitAndJoinHatching)->Apply(Grow);

void GrowOutline(benchmark::State& state) {
    const PolyArc outline = MakeOutline(size_t(state.range(0)), 0);
    std::vector<Arc> moved;
    // The distance of 0.1 is a hundred times the depth of the teeth.
    for (auto _ : state) ExpandPolyArcEdges_G(outline, 0.1, 1e-9, k_RoundJoint, 0, moved);
    state.SetComplexityN(state.range(0));
}
BENCHMARK(GrowOutline)->Apply(Grow);

// The edges of a large outline, in random order.
void ChainArcs(benchmark::State& state) {
    std::vector<Arc> arcs = GetEdges({MakeOutline(size_t(state.range(0)), 0)});
    // The fixed seed gives the same order in each run, and the shuffling is done before the clock
    // starts.
    std::shuffle(arcs.begin(), arcs.end(), std::mt19937(1));
    for (auto _ : state) benchmark::DoNotOptimize(ChainArcs_G(arcs, k_Closed, 1e-9));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(ChainArcs)->Apply(Grow);

}  // namespace
