// links: refhost geometry
// What it costs to fill a host with as many primitives as large designs have, and to write them.

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <memory>
#include <new>
#include <ostream>
#include <streambuf>
#include <vector>

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "refhost/Database.h"

namespace {

std::size_t LiveBytes = 0;
constexpr std::size_t k_Header = 16;  // as much as an allocator adds; here it holds the size

}  // namespace

// Not inlined: else the compiler would see memory from `new` go to `free`, and warn of a mismatch.
[[gnu::noinline]] void* operator new(std::size_t size) {
    void* const block = std::malloc(size + k_Header);
    if (!block) throw std::bad_alloc();
    *static_cast<std::size_t*>(block) = size;
    LiveBytes += size + k_Header;
    return static_cast<char*>(block) + k_Header;
}

[[gnu::noinline]] void operator delete(void* object) noexcept {
    if (!object) return;
    void* const block = static_cast<char*>(object) - k_Header;
    LiveBytes -= *static_cast<std::size_t*>(block) + k_Header;
    std::free(block);
}

void operator delete(void* object, std::size_t) noexcept { operator delete(object); }

namespace {

using namespace tovkern;

// Seven paths to every three rectangles, with the calls that the translator makes. Half of them get a product property,
// and get it twice.
void Fill(refhost::Database& database, int primitives) {
    ILayout& layout = *database.CreateCell(true, L"main", -1)->GetLayout();
    INet* const net = layout.CreateNet(L"GND", -1);
    // All paths have the same outline. The host shares outlines with their makers, so it needs no memory of its own for
    // them.
    const CFastPolygon points(std::vector<geom::Point>{{0, 0}, {0.001, 0}, {0.001, 0.0025}, {0.0035, 0.0025}}, false,
                              geom::Sense::kUnknown);
    for (int i = 0; i < primitives; ++i) {
        const Value x(i * 1e-5, Units::kDefaultLength), y(i * 2e-5, Units::kDefaultLength),
            size(1e-4, Units::kDefaultLength), none;
        IPrimitive* primitive;
        if (i % 10 < 7) {
            IPath* const path = layout.CreatePath(i % 8, net, -1);
            path->SetPoints(points);
            path->SetWidth(size);
            path->SetMiterRatio(none);
            path->SetEndCaps(1, 1);
            path->SetCornerStyle(0);
            primitive = path;
        } else {
            IRectangle* const rectangle = layout.CreateRectangle(i % 8, net, -1);
            rectangle->SetGeometry(1, x, y, size, size, none, none);
            primitive = rectangle;
        }
        primitive->SetIsNegative(false);
        primitive->SetIsDeleted(false);
        for (int time = 0; i % 2 == 0 && time < 2; ++time) primitive->SetProdPropInt(5, 3, i + time);
    }
}

void Make(benchmark::State& state) {
    for (auto _ : state) {
        const std::size_t before = LiveBytes;
        auto database = std::make_unique<refhost::Database>();
        Fill(*database, int(state.range(0)));
        state.PauseTiming();
        state.counters["bytes_each"] = double(LiveBytes - before) / double(state.range(0));
        database.reset();
        state.ResumeTiming();
    }
    state.SetComplexityN(state.range(0));
}

class Counter final : public std::streambuf {  // only counts what is written
public:
    double size = 0;

private:
    std::streamsize xsputn(const char*, std::streamsize count) override {
        size += double(count);
        return count;
    }
    int overflow(int character) override {
        ++size;
        return character;
    }
};

void Write(benchmark::State& state) {
    refhost::Database database;
    Fill(database, int(state.range(0)));
    for (auto _ : state) {
        Counter counter;
        std::ostream out(&counter);
        database.Write(out);
        state.counters["text_each"] = counter.size / double(state.range(0));
    }
    state.SetComplexityN(state.range(0));
}

BENCHMARK(Make)->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(Write)->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond)->Complexity();

}  // namespace
