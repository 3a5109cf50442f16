// links: translator refhost
// What it costs to open databases with many cells, all of the same name.

#include <benchmark/benchmark.h>

#include <filesystem>

#include "Database.h"
#include "openaccess/oaLib.h"
#include "refhost/Database.h"
#include "tovkern/IPontis.h"

namespace {

namespace fs = std::filesystem;
using namespace ponx;

void OpenManyCells(benchmark::State& state) {
    std::string pattern = (fs::temp_directory_path() / "translator_benchXXXXXX").string();
    const fs::path directory = mkdtemp(pattern.data());
    refhost::MessageSink sink;
    {
        refhost::Database host;
        DllGetPontisInterface()->Translate(&host, L"", &sink);  // starts OpenAccess
    }
    oaLib* lib = oaLib::create("bench", (directory / "layout1").string());
    oaTech::create(lib);
    oaDesign* design = oaDesign::create("bench", "0", "layout");
    oaBlock::create(design, 1000, 0);
    design::mTOVName.set(design, "a/b");
    design->save();
    lib->close();
    // Copies, because saving waits for the disk.
    for (int i = 1; i < state.range(0); ++i)
        fs::copy(directory / "layout1/0", directory / "layout1" / std::to_string(i), fs::copy_options::recursive);
    oaLibDefList list((directory / "layout.def").string());
    list.members = {{"layout1", "layout1"}};
    list.save();

    const auto open = [&] {
        refhost::Database host;
        Database database(&host, AString(directory.string(), i18n::kUTF8));
        if (!database.Open(kRead)) state.SkipWithError("the database did not open");
    };
    open();  // the first time it is the file system that takes long
    for (auto _ : state) open();
    state.SetComplexityN(state.range(0));
    fs::remove_all(directory);
}
BENCHMARK(OpenManyCells)->RangeMultiplier(4)->Range(1024, 16384)->Unit(benchmark::kMillisecond)->Complexity();

}  // namespace
