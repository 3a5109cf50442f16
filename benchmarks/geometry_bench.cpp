// links: geometry plinth
#include <benchmark/benchmark.h>

#include <random>

#include "math/geometry/PolygonCollection.h"
#include "math/geometry/detail/BoxTree.h"

namespace {

using namespace geom;

std::vector<Point> MakePoints(size_t count, double size) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(0, size);
    std::vector<Point> points;
    for (size_t i = 0; i < count; ++i) {
        // x is drawn in its own statement, because the order in which arguments are evaluated is
        // open. With the fixed seed, the same arguments give the same points in each run.
        const double x = place(random);
        points.emplace_back(x, place(random));
    }
    return points;
}

// Hands `ask` a segment, a point and a second segment that starts at this point. The points are
// made beforehand, so drawing them isn't timed. A round takes four of the 1024, so the questions
// repeat after 256 rounds.
template <class F>
void AskSegments(benchmark::State& state, F ask) {
    const std::vector<Point> points = MakePoints(1024, 10);
    size_t i = 0;
    const auto next = [&] { return points[i++ % 1024]; };
    for (auto _ : state) {
        const Point from = next(), to = next(), p = next();
        benchmark::DoNotOptimize(ask(Segment(from, to), p, Segment(p, next())));
    }
}

// The distance from a segment to a point, once by the function for this pair of shapes and once by the function for any
// two shapes.
void SegmentToPoint(benchmark::State& state) {
    AskSegments(state, [](const Segment& s, const Point& p, const Segment&) { return s.GetDistanceToPoint(p); });
}
void SegmentToPointAsShapes(benchmark::State& state) {
    AskSegments(state,
                [](const Segment& s, const Point& p, const Segment&) { return GetDistance_G(s, p, k_InfiniteUnit); });
}
void SegmentToSegment(benchmark::State& state) {
    AskSegments(state, [](const Segment& s, const Point&, const Segment& t) { return s.GetDistanceToSegment(t); });
}
BENCHMARK(SegmentToPoint);
BENCHMARK(SegmentToPointAsShapes);
BENCHMARK(SegmentToSegment);

// A closed chain of `count` edges round the origin. Every other edge is an arc whose height is `bulge` times its chord.
PolyArc MakeOutline(size_t count, double radius, double bulge = 0.1) {
    // The corners lie evenly on a circle. `count` should be even: with an odd one the last and the
    // first edge, both straight, would follow each other.
    std::vector<Point> corners;
    for (size_t i = 0; i < count; ++i) {
        const double angle = 6.283185307179586 * double(i) / double(count);
        corners.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
    }
    std::vector<Arc> edges;
    for (size_t i = 0; i < count; ++i) {
        // The modulo leads the last edge back to the first corner, which closes the chain.
        const Point from = corners[i], to = corners[(i + 1) % count];
        // Odd edges become arcs and even ones have height 0, so they are straight. With a `bulge`
        // of 0 all edges are straight.
        edges.emplace_back(from, to, i % 2 ? (to - from).GetLength() * bulge : 0);
    }
    return PolyArc(k_Closed, std::move(edges));
}

// All edges lie equally far from the centre, so each is looked at.
void OutlineToItsCenter(benchmark::State& state) {
    const PolyArc outline = MakeOutline(size_t(state.range(0)), 10);
    for (auto _ : state) benchmark::DoNotOptimize(outline.GetDistanceToPoint({0, 0}));
    // The rate is edges per second over all rounds, and kInvert turns it into seconds per edge:
    // 1000 edges in 2 microseconds show as 2 ns.
    state.counters["per edge"] = benchmark::Counter(
        double(state.range(0)), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(OutlineToItsCenter)->RangeMultiplier(10)->Range(10, 100000);

void PolygonToPoint(benchmark::State& state) {
    // The polygon lies round the origin, while the points fill the square from 0 to 10. So about a
    // fifth of them lie inside and the others at various distances outside.
    const Polygon polygon(MakeOutline(size_t(state.range(0)), 5));
    const std::vector<Point> points = MakePoints(1024, 10);
    // These calls make the polygon build its index, which isn't timed.
    for (const Point p : points) benchmark::DoNotOptimize(polygon.GetDistanceToPoint(p));
    size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(polygon.GetDistanceToPoint(points[i++ % 1024]));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(PolygonToPoint)->RangeMultiplier(10)->Range(10, 100000)->Complexity();

// Asks about points from all over the box of the polygon.
void PointInPolygon(benchmark::State& state) {
    // Moved by 5, the polygon fills the square from 0 to 10 from which the points come. With many
    // edges, about pi / 4 of the points, or 79%, lie inside.
    const Polygon polygon(MakeOutline(size_t(state.range(0)), 5, /*bulge=*/0).GetMoved(Vector(5, 5)));
    // Far more points than in the other cases, so that the processor is less able to learn the
    // sequence of answers.
    const std::vector<Point> points = MakePoints(65536, 10);
    // These calls make the polygon build its index, which isn't timed.
    for (const Point p : points) benchmark::DoNotOptimize(polygon.Contains(p, 0));
    size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(polygon.Contains(points[i++ % 65536], 0));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(PointInPolygon)->RangeMultiplier(10)->Range(10, 100000)->Complexity();

void OutlineMeetsItself(benchmark::State& state) {
    // The outline doesn't cross itself, so no early hit can cut the search short.
    const PolyArc outline = MakeOutline(size_t(state.range(0)), 5, /*bulge=*/0);
    for (auto _ : state) benchmark::DoNotOptimize(outline.IsSelfIntersecting(1e-9));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(OutlineMeetsItself)->RangeMultiplier(10)->Range(10, 100000)->Complexity();

// Two outlines beside each other. The first call also builds their indexes.
void PolygonToPolygonAtFirst(benchmark::State& state) {
    const PolyArc outline = MakeOutline(size_t(state.range(0)), 5);
    for (auto _ : state) {
        state.PauseTiming();
        // New polygons in each round, since one that was asked before would have its index
        // already. Making them isn't timed.
        const Polygon polygon(outline.GetMoved(Vector(1, 1))), other = polygon.GetMoved(Vector(10.5, 1));
        state.ResumeTiming();
        benchmark::DoNotOptimize(polygon.GetDistance(other));
    }
}
BENCHMARK(PolygonToPolygonAtFirst)->RangeMultiplier(10)->Range(10, 1000000);

template <class F>
void AskPolygons(benchmark::State& state, F ask) {
    // The centres are sqrt(10.5 * 10.5 + 1), about 10.55, apart and the radii are 5, so with many
    // edges the gap is about 0.55.
    const Polygon polygon(MakeOutline(size_t(state.range(0)), 5)), other = polygon.GetMoved(Vector(10.5, 1));
    // Builds the indexes before the loop, so that only the questions are timed.
    benchmark::DoNotOptimize(polygon.GetDistance(other));
    for (auto _ : state) benchmark::DoNotOptimize(ask(polygon, other));
    state.SetComplexityN(state.range(0));
}
void PolygonToPolygon(benchmark::State& state) {
    AskPolygons(state, [](const Polygon& a, const Polygon& b) { return a.GetDistance(b); });
}
void PolygonMeetsPolygon(benchmark::State& state) {
    // The tolerance of 0.5 is just below the gap of about 0.55, so boxes near the gap must be
    // looked at closely before the answer is no.
    AskPolygons(state, [](const Polygon& a, const Polygon& b) { return a.IntersectsWith(b, 0.5); });
}
BENCHMARK(PolygonToPolygon)->RangeMultiplier(10)->Range(10, 1000000)->Complexity();
BENCHMARK(PolygonMeetsPolygon)->RangeMultiplier(10)->Range(10, 1000000)->Complexity();

// A slanting segment, whose box holds nearly all of the outline.
void PolygonMeetsSegment(benchmark::State& state) {
    // The segment runs along y = x + 1, passes the origin at a distance of 0.7 and so does cross
    // the outline.
    AskPolygons(state, [](const Polygon& a, const Polygon&) { return a.IntersectsWith(Segment({-6, -5}, {5, 6}), 0); });
}
BENCHMARK(PolygonMeetsSegment)->RangeMultiplier(10)->Range(10, 1000000)->Complexity();

// Two sheets of squares, each in the gaps of the other.
void SheetToSheet(benchmark::State& state) {
    // Rounded down, so 1000 gives 31 * 31 = 961 squares.
    const auto side = static_cast<int>(std::sqrt(double(state.range(0))));
    std::vector<Polygon> squares;
    for (int i = 0; i < side * side; ++i) {
        // Squares with sides of 0.5 at steps of 2. The other sheet is moved by 1 both ways, so
        // nearest squares are 0.5 apart in x and in y, about 0.71 in all. Many pairs are equally
        // near, and none of them rules out the others.
        const double x = 2 * (i % side), y = 2 * (i / side);
        squares.emplace_back(Box(x, y, x + 0.5, y + 0.5).GetSides());
    }
    const PolygonCollection sheet(squares), other = sheet.GetMoved(Vector(1, 1));
    for (auto _ : state) benchmark::DoNotOptimize(sheet.GetDistance(other));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SheetToSheet)->RangeMultiplier(10)->Range(100, 100000)->Complexity();

void MakeChainOfFourEdges(benchmark::State& state) {
    // Each edge starts where the one before it ends, and the last leads back to the start, as a
    // closed chain needs.
    const std::vector<Arc> edges = {Arc({0, 0}, {1, 0}), Arc({1, 0}, {1, 1}), Arc({1, 1}, {0, 1}), Arc({0, 1}, {0, 0})};
    for (auto _ : state) benchmark::DoNotOptimize(PolyArc(k_Closed, edges));
}
BENCHMARK(MakeChainOfFourEdges);

// Boxes with sides of 1 in a square whose area is `count`. A place is thus covered by about one
// box on average, however many there are.
std::vector<Box> MakeBoxes(size_t count) {
    std::vector<Box> boxes;
    for (const Point p : MakePoints(count, std::sqrt(double(count))))
        boxes.emplace_back(p.m_X, p.m_Y, p.m_X + 1, p.m_Y + 1);
    return boxes;
}

void IndexBoxes(benchmark::State& state) {
    const std::vector<Box> boxes = MakeBoxes(size_t(state.range(0)));
    // The tree is made and freed in each round, and both are timed.
    for (auto _ : state) benchmark::DoNotOptimize(BoxTree(boxes));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(IndexBoxes)->RangeMultiplier(10)->Range(1000, 1000000)->Unit(benchmark::kMillisecond)->Complexity();

void FindBoxesAtPoint(benchmark::State& state) {
    const std::vector<Box> boxes = MakeBoxes(size_t(state.range(0)));
    const BoxTree tree(boxes);
    size_t i = 0, hits = 0;
    for (auto _ : state) {
        // x comes from one box and y from another, in the first round from boxes 0 and 7, so the
        // place is mostly not the corner of a box. i has already moved on when y is read.
        const double x = boxes[i++ % boxes.size()].GetMinX(), y = boxes[i * 7 % boxes.size()].GetMinY();
        // A box without extent asks for a single point.
        tree.Search(Box(x, y, x, y), [&](size_t) { ++hits; });
    }
    // Uses the count, so that the searches can't be dropped as having no effect.
    benchmark::DoNotOptimize(hits);
    state.SetComplexityN(state.range(0));
}
// The number of hits stays about the same at all sizes, so what grows is the way down the tree,
// hence the logarithm.
BENCHMARK(FindBoxesAtPoint)->RangeMultiplier(10)->Range(1000, 1000000)->Complexity(benchmark::oLogN);

}  // namespace
