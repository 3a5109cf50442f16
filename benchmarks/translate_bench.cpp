// links: translator refhost
// What it costs to open a database with many cells. Each cell has the stackup of its library, with 40 layers. The cells
// are all in one library, or each has a library of its own, with the same layers everywhere or with different ones.

#include <benchmark/benchmark.h>

#include <filesystem>

#include "Database.h"
#include "LayerCollection/LCSLayer.h"
#include "openaccess/oaLib.h"
#include "refhost/Database.h"
#include "tovkern/IPontis.h"

namespace {

namespace fs = std::filesystem;
using namespace ponx;

constexpr int k_Layers = 40;

// Metal and dielectric in turn, from the top down, as hosts store them.
void WriteStackup(oaTech* tech, double thickness) {
    for (int i = 0; i < k_Layers; ++i) {
        const std::string name = "Layer" + std::to_string(i);
        LCSLayer record(AString(name, i18n::kUTF8), i % 2 ? ::layer::k_DielectricLayer : ::layer::k_SignalLayer,
                        Value(thickness, Units::kMillimetre), i % 2 ? L"FR4_epoxy" : L"copper");
        record.SetId(i);
        record.mColor = 0;  // else each new layer gets the next colour of a palette
        record.SetLowerElevation(Value((k_Layers - 1 - i) * thickness, Units::kMillimetre));
        io::CBlock_func func(L"SLayer");
        record.DoDataExchange(func, false);
        oaLayer* stored = oaLayer::create(tech, i, name);
        ponx::layer::mTOVOrder.set(stored, i + 1);
        ponx::layer::mTOVPropString.set(stored, func.Pack().UTF8());
    }
    tech->save();
}

void WriteLibrary(const fs::path& directory, double thickness) {
    oaLib* lib = oaLib::create("bench", directory.string());
    WriteStackup(oaTech::create(lib), thickness);
    oaDesign* design = oaDesign::create("bench", "cell0", "layout");
    oaBlock::create(design, 1000, 0);
    design::mTOVName.set(design, "a/b");  // a forbidden name, so the translator must make a new one for each cell
    design->save();
    lib->close();
}

enum Libraries { k_One, k_Alike, k_Different };

void Open(benchmark::State& state, Libraries libraries) {
    const std::int64_t cells = state.range(0);
    std::string pattern = (fs::temp_directory_path() / "translate_benchXXXXXX").string();
    const fs::path directory = mkdtemp(pattern.data());
    refhost::MessageSink sink;
    {
        refhost::Database host;
        DllGetPontisInterface()->Translate(&host, L"", &sink);  // starts OpenAccess
    }
    WriteLibrary(directory / "layout0", 1e-4);
    WriteLibrary(directory / "layout1", libraries == k_Different ? 2e-4 : 1e-4);
    oaLibDefList list((directory / "layout.def").string());
    // All other libraries and cells are copies of these, since saving each of them would wait for the disk.
    for (std::int64_t i = 0; i < cells; ++i) {
        const std::string number = std::to_string(i);
        if (libraries != k_One && i > 1)
            fs::copy(directory / (i % 2 ? "layout1" : "layout0"), directory / ("layout" + number),
                     fs::copy_options::recursive);
        else if (libraries == k_One && i > 0)
            fs::copy(directory / "layout0/cell0", directory / ("layout0/cell" + number), fs::copy_options::recursive);
        if (libraries != k_One || i == 0) list.members.push_back({"layout" + number, "layout" + number});
    }
    list.save();

    for (auto _ : state) {
        refhost::Database host;
        Database database(&host, AString(directory.string(), i18n::kUTF8));
        if (!database.Open(kRead)) state.SkipWithError("the database did not open");
    }
    state.SetComplexityN(cells);
    fs::remove_all(directory);
}
void Grow(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(1000)->Arg(3000)->Arg(10000)->Iterations(1)->Unit(benchmark::kMillisecond)->Complexity();
}
BENCHMARK_CAPTURE(Open, one_library, k_One)->Apply(Grow);
BENCHMARK_CAPTURE(Open, libraries_alike, k_Alike)->Apply(Grow);
BENCHMARK_CAPTURE(Open, libraries_that_differ, k_Different)->Apply(Grow);

}  // namespace
