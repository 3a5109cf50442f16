// links: openaccess
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <chrono>
#include <climits>
#include <filesystem>

#include "NewProcess.h"
#include "openaccess/oaAppDef.h"
#include "openaccess/oaDatabase.h"
#include "openaccess/oaLib.h"
#include "openaccess/oaStartUp.h"

// What it costs to open, read, fill and save large designs, and many small ones.

using namespace OpenAccess_4;

namespace {

const AppProperty<oaShape, std::int32_t> k_UId{"mTOVUId", -1};
const AppProperty<oaShape, std::int32_t> k_LayerId{"mTOVLayerId", -1};
const AppProperty<oaShape, double> k_Param1{"mTOVParam1"};
const AppProperty<oaShape, double> k_Param2{"mTOVParam2"};
const AppProperty<oaShape, oaString> k_Name{"mTOVName"};
// These four belong to objects of the type "typePoint", which LinkObjects creates; the ones above
// belong to shapes.
const AppProperty<oaAppObject, std::int32_t> k_X{"typePoint", "mTOVX"};
const AppProperty<oaAppObject, std::int32_t> k_Y{"typePoint", "mTOVY"};
const AppProperty<oaAppObject, oaAppObject*> k_Next{"typePoint", "mTOVNext"};
const AppProperty<oaAppObject, oaAppObject*> k_Previous{"typePoint", "mTOVPrevious"};

using Clock = std::chrono::steady_clock;
double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

double GetHeap() {
    const struct mallinfo2 info = mallinfo2();
    // Large blocks get mappings of their own, which uordblks leaves out, so hblkhd has to be
    // added.
    return static_cast<double>(info.uordblks + info.hblkhd) / 1e6;
}

// A library with a design "large" of `count` rectangles on 1,000 nets, or with `count` designs of 20 shapes.
class Library {
public:
    explicit Library(std::int64_t count, bool small = false) {
        oaDesignInit();
        std::string pattern = (std::filesystem::temp_directory_path() / "openaccess-bench-XXXXXX").string();
        m_Path = mkdtemp(pattern.data());
        // The designs are made in another process, so that their memory neither fills this heap
        // nor leaves freed blocks in it that would make later measurements look cheaper.
        InNewProcess([&] {
            oaLib::create("0_lib", m_Path);
            if (small) {
                MakeSmall(count);
            } else {
                MakeLarge(count);
            }
            return 0.0;
        });
        // The benchmarks open designs by the library's name, even in new processes, without
        // opening the library again. They count on its being open here. The name is fixed, so only
        // one Library can exist at a time.
        oaLib::open("0_lib", m_Path);
    }
    ~Library() {
        // The library is closed before its files are removed.
        oaLib::find("0_lib")->close();
        std::filesystem::remove_all(m_Path);
    }

    static oaDesign* Open(char mode = 'r') { return oaDesign::open("0_lib", "large", "layout", mode); }

private:
    static void MakeLarge(std::int64_t count) {
        oaDesign* design = oaDesign::create("0_lib", "large", "layout");
        oaBlock* block = oaBlock::create(design, 1000, 0);
        std::vector<oaNet*> nets;
        for (int i = 0; i < 1000; ++i) nets.push_back(oaNet::create(block, "N" + std::to_string(i)));
        for (std::int32_t i = 0; i < count; ++i) {
            // Rectangle 1,234 gets layer 2, net N234, the parameters 617 and 308.5, and the name
            // R001234.
            oaRect* rect = oaRect::create(block, i % 8, {i, i, i + 100, i + 100}, nets[std::size_t(i) % 1000]);
            k_UId.set(rect, i);
            k_LayerId.set(rect, i % 8);
            k_Param1.set(rect, i * 0.5);
            k_Param2.set(rect, i * 0.25);
            oaString name;
            // The remainder keeps the number to six digits, and the names stay different up to
            // 1,000,000 rectangles.
            name.format("R%06d", i % 1000000);
            k_Name.set(rect, name);
        }
        design->save();
    }

    static void MakeSmall(std::int64_t count) {
        std::vector<const oaAppDef*> defs;
        for (int i = 0; i < 43; ++i) {
            defs.push_back(oaAppDef::getInt("mTOVValue" + std::to_string(i), oaKind::shape, 0, true));
        }
        for (std::int64_t i = 0; i < count; ++i) {
            oaDesign* design = oaDesign::create("0_lib", "cell" + std::to_string(i), "layout");
            oaBlock* block = oaBlock::create(design, 1000, 0);
            for (std::int32_t s = 0; s < 20; ++s) {
                oaRect* rect = oaRect::create(block, 1, {s, s, s + 10, s + 10});
                // Each design gets 43 values on each of 20 shapes, 860 in all.
                for (const oaAppDef* def : defs) def->setInt(rect, s);
            }
            design->save();
            // Without this, every design made so far would stay open in the process.
            design->close();
        }
    }

    std::string m_Path;
};

void OpenInNewProcess(benchmark::State& state) {
    const Library library(state.range(0));
    for (auto _ : state) {
        // The clock runs inside the new process, so starting that process isn't part of the time.
        state.SetIterationTime(InNewProcess([] {
            const auto start = Clock::now();
            Library::Open();
            return SecondsSince(start);
        }));
    }
    // The heap is measured in a further process, in which nothing has been opened before.
    state.counters["heap_MB"] = InNewProcess([] {
        const double before = GetHeap();
        Library::Open();
        return GetHeap() - before;
    });
    state.SetComplexityN(state.range(0));
}

void OpenAgain(benchmark::State& state) {
    const Library library(state.range(0));
    mallopt(M_TRIM_THRESHOLD, INT_MAX);  // a host's heap seldom shrinks here, and getting new pages is costly
    // This first round brings the heap to its full size, so that the timed ones can use the same
    // memory again.
    Library::Open()->close();
    for (auto _ : state) {
        const auto start = Clock::now();
        oaDesign* design = Library::Open();
        // The time is taken before the design is closed, so only opening counts.
        state.SetIterationTime(SecondsSince(start));
        design->close();
    }
    state.SetComplexityN(state.range(0));
}

void ReadProperties(benchmark::State& state) {
    const Library library(state.range(0));
    const oaDesign* design = Library::Open();
    std::vector<const oaAppDef*> numbers = {k_UId.def(), k_LayerId.def()};
    const std::vector<const oaAppDef*> doubles = {k_Param1.def(), k_Param2.def()};
    for (int i = 0; i < 30; ++i) {
        // No shape has a value for these 30, so reading them gives the default, i. Together with
        // the four that are set, that makes 34 reads for each shape.
        numbers.push_back(oaAppDef::getInt("mTOVUnset" + std::to_string(i), oaKind::shape, i, true));
    }
    for (auto _ : state) {
        double sum = 0;
        for (const oaShape* shape : design->getTopBlock()->getShapes()) {
            for (const oaAppDef* def : numbers) sum += def->getInt(shape);
            for (const oaAppDef* def : doubles) sum += def->getDouble(shape);
        }
        // Keeps the compiler from dropping the reads, whose sum is not used otherwise.
        benchmark::DoNotOptimize(sum);
    }
    state.SetComplexityN(state.range(0));
}

void Save(benchmark::State& state) {
    const Library library(state.range(0));
    oaDesign* design = Library::Open('a');
    // Nothing changes between the rounds, so each one saves the same content.
    for (auto _ : state) design->save();
    state.SetComplexityN(state.range(0));
}

// Returns the time in seconds, or with `heap` the memory that the objects take, in MB.
double LinkObjects(std::int64_t count, bool heap) {
    oaDesign* design = oaDesign::create("0_lib", "points", "layout");
    const oaAppObjectDef* point = oaAppObjectDef::get("typePoint");
    // Taken after the design and the type exist, so that only the objects and their properties
    // count.
    const double before = GetHeap();
    const auto start = Clock::now();
    oaAppObject* last = nullptr;
    for (std::int32_t i = 0; i < count; ++i) {
        oaAppObject* object = oaAppObject::create(point, design);
        k_X.set(object, i);
        k_Y.set(object, -i);
        // Each object is linked both ways with the one before. The first gets null as its
        // previous, and the last never gets a next. Of three objects, the middle one has 0 before
        // it and 2 after it.
        k_Previous.set(object, last);
        if (last) k_Next.set(last, object);
        last = object;
    }
    return heap ? GetHeap() - before : SecondsSince(start);
}

void CreateLinkedObjects(benchmark::State& state) {
    // No rectangles are needed here, only an open library in which LinkObjects can create its
    // design.
    const Library library(0);
    for (auto _ : state) {
        // Each round creates the design "points" in a new process and never saves it, so the next
        // round starts without it.
        state.SetIterationTime(InNewProcess([&] { return LinkObjects(state.range(0), false); }));
    }
    state.counters["heap_MB"] = InNewProcess([&] { return LinkObjects(state.range(0), true); });
    state.SetComplexityN(state.range(0));
}

void OpenSmallDesigns(benchmark::State& state) {
    const Library library(state.range(0), true);
    for (auto _ : state) {
        state.SetIterationTime(InNewProcess([&] {
            const auto start = Clock::now();
            for (std::int64_t i = 0; i < state.range(0); ++i) {
                // The designs stay open, so at the end all of them are in memory together, and
                // closing them isn't timed.
                oaDesign::open("0_lib", "cell" + std::to_string(i), "layout", 'r');
            }
            return SecondsSince(start);
        }));
    }
    state.SetComplexityN(state.range(0));
}

void Shapes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(100000)->Arg(300000)->Arg(1000000)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oN);
}
void Designs(benchmark::internal::Benchmark* benchmark) {
    // With 20 shapes each, 10,000 designs hold 200,000 shapes.
    benchmark->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oN);
}

BENCHMARK(OpenInNewProcess)->Apply(Shapes)->UseManualTime();
BENCHMARK(OpenAgain)->Apply(Shapes)->UseManualTime();
BENCHMARK(ReadProperties)->Apply(Shapes);
// Real time includes waiting for the disk, which processor time would leave out.
BENCHMARK(Save)->Apply(Shapes)->UseRealTime();
BENCHMARK(CreateLinkedObjects)->Apply(Shapes)->UseManualTime();
BENCHMARK(OpenSmallDesigns)->Apply(Designs)->UseManualTime();

}  // namespace
