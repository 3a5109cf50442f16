// links: translator refhost
// What it costs to bring a large layout into the reference host, without printing. Each kind of object is measured by
// itself, with 10,000 to 1,000,000 of them. Every run has a new process, since using memory for the first time is a
// large part of the cost.
//
// Times are processor time, with that of the system. "peak_MB" is the largest resident size. "store_s" and "store_MB"
// are the time and the memory that it takes just to open and close the design. The rest goes into the translator and
// the host.

#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <ctime>
#include <filesystem>

#include "Dravel/Placement.h"
#include "EKUtil.h"
#include "NewProcess.h"
#include "layout/ReadGroups.h"
#include "layout/ReadTerms.h"
#include "layout/Readers.h"
#include "layout/VertexListProxy.h"
#include "oaShapeExt.h"
#include "openaccess/oaLib.h"
#include "openaccess/oaStartUp.h"
#include "refhost/Database.h"
#include "tovkern/IPontis.h"

namespace {

namespace fs = std::filesystem;
using namespace ponx;

// The writing and the reading run in different processes and share only the directory, so both
// must use these names. k_Via names the via definition and is stored on each drawn via, and the
// text in WritePadstack spells the same name by hand: change them together.
constexpr char k_Library[] = "layout1", k_Cell[] = "board", k_Master[] = "part", k_View[] = "layout", k_Via[] = "VIA";
constexpr char k_PadstackLibrary[] = "padstack1";
// Each Board makes all k_Nets nets, however few objects are drawn, and TranslateAll adds them to
// the number it expects. k_PadstackId ties the via definition in the layout library to the
// padstack in the other library.
constexpr int k_Nets = 10'000, k_Layers = 8, k_PadstackId = 1;

// A design while it is drawn. Objects stand in rows of a thousand, half a millimetre apart.
class Board {
public:
    // The nets take the ids 0 to 9,999 before anything is drawn, so the first drawn object gets
    // 10,000. The drawing methods look nets up by index and need the full list.
    explicit Board(oaDesign* design) : m_View(nullptr, design), m_Block(oaBlock::create(design, 1000, 0)) {
        for (int i = 0; i < k_Nets; ++i) {
            const oaString name = "N" + std::to_string(i);
            oaNet* added = m_Nets.emplace_back(oaNet::create(m_Block, name));
            net::mTOVUId.set(added, m_NextId++);
            net::mTOVName.set(added, name);
        }
    }

    // Seven paths of four points to every three rectangles.
    void DrawShapes(int count) {
        // The type of the pointer picks the overload of Describe. Of each ten objects, 0 to 6 are
        // paths and 7 to 9 are rectangles.
        for (int i = 0; i < count; ++i) i % 10 < 7 ? Describe(AddPlainPath(i)) : Describe(AddPlainRect(i));
    }
    void DrawPlainShapes(int count) {
        // The same geometry as in DrawShapes, but without ids, widths or other stored properties.
        // The casts to void are needed because the two helpers return different pointer types,
        // which ?: can't join.
        for (int i = 0; i < count; ++i) i % 10 < 7 ? void(AddPlainPath(i)) : void(AddPlainRect(i));
    }
    void DrawVias(int count) {
        for (int i = 0; i < count; ++i) AddVia(i);
    }
    void DrawComponents(int count) {  // with two pins each
        for (int i = 0; i < count; ++i) AddComponent(i);
    }
    void DrawTerminals(int count) {  // each with its via
        for (int i = 0; i < count; ++i) AddTerminal(i);
    }
    void DrawSolverOptions(int count) {  // one on each terminal, all with different names
        for (int i = 0; i < count; ++i) {
            const std::string name = "TOVAuto_SolverOption_0_option" + std::to_string(i);
            // The number in the name gives every terminal a definition of its own, so the
            // definitions grow in number with the terminals and each holds a single value.
            oaAppDef::getString(name, oaKind::term, {}, /*stored=*/true)->setString(AddTerminal(i), "on");
        }
    }
    void DrawGroupMembers(int count) {  // vias; one half in a single group, the other in groups of ten
        oaGroup *large = AddGroup(), *small = nullptr;
        for (int i = 0; i < count; ++i) {
            // Even numbers go to the small group and odd ones to the large. A new small group at
            // every twentieth via thus gets ten members: the first has vias 0, 2, 4 and so on to
            // 18. With 10,000 vias, 5,000 are in the large group and 500 small groups share the
            // rest. Via 0 makes the first small group before it is used.
            if (i % 20 == 0) small = AddGroup();
            (i % 2 ? large : small)->addMember(AddVia(i));
        }
    }
    void DrawVoids(int count) {  // all in one plane
        // The plane is 500,000,000 units wide, half a metre. The last of 1,000,000 circles begins
        // at 499,500,000 and ends at 499,700,000 in both directions, so all of them still lie
        // within it.
        oaPolygon* plane = oaPolygon::create(m_Block, 1, {{0, 0}, {k_Size, 0}, {k_Size, k_Size}, {0, k_Size}});
        SetVertices(plane);
        oaGroup* voids = oaGroup::create(m_View.GetDesign(), "voids");
        // The plane knows its voids only through this group; the circles themselves hold no
        // reference to the plane.
        shape::mTOVVoids.set(plane, voids);
        for (int i = 0; i < count; ++i) voids->addMember(AddCircle(i));
    }

private:
    // In units of a nanometre. The longest shape, a path, spans three steps, or 300,000, which
    // leaves a gap before the next place at 500,000. Coordinates are computed as int: from object
    // 4,295,000 on, y would exceed its range.
    static constexpr int k_Row = 1000, k_Pitch = 500'000, k_Size = k_Row * k_Pitch, k_Step = 100'000;

    // Object 2,345 stands in column 345 of row 2, at x = 172,500,000 and y = 1,000,000.
    static oaPoint GetPlace(int i) { return {i % k_Row * k_Pitch, i / k_Row * k_Pitch}; }
    static oaBox GetBox(oaPoint at) { return {at.x, at.y, at.x + 2 * k_Step, at.y + 2 * k_Step}; }
    // The database geometry counts in whole nanometres, but the stored properties are in metres: a
    // path's width of 50,000 becomes 0.00005.
    static double ToMetres(double units) { return units / 1e9; }
    // The index wraps round, so callers may pass numbers beyond the last net: pin 2 of component
    // 9,999 asks for 10,001 and gets net 1.
    oaNet* GetNet(int i) const { return m_Nets[size_t(i % k_Nets)]; }

    oaPath* AddPlainPath(int i) {
        const auto [x, y] = GetPlace(i);
        return oaPath::create(m_Block, i % k_Layers,
                              {{x, y}, {x + k_Step, y}, {x + 2 * k_Step, y + k_Step}, {x + 3 * k_Step, y + k_Step}},
                              k_Step / 2, 0, 0, 0, GetNet(i));
    }
    oaRect* AddPlainRect(int i) { return oaRect::create(m_Block, i % k_Layers, GetBox(GetPlace(i)), GetNet(i)); }

    void SetVertices(PointShape* stored) {
        shape::mTOVUId.set(stored, m_NextId++);
        // The points are stored a second time, as a vertex list made through m_View, beside those
        // that the shape itself holds.
        oaShapeExt::SetVertices(stored, GetVertexListProxy_G().CreateFromOAPointArray(&m_View, stored->getPoints()));
    }
    void Describe(oaPath* stored) {
        SetVertices(stored);
        shape::mTOVWidth.set(stored, ToMetres(stored->getWidth()));
    }
    void Describe(oaRect* stored) {
        // The order is left, bottom, right, top. Rectangle 7 stands at x = 3,500,000 and y = 0, so
        // it stores 0.0035, 0, 0.0037 and 0.0002.
        const auto [left, bottom, right, top] = stored->getBBox();
        shape::mTOVUId.set(stored, m_NextId++);
        shape::mTOVParam1.set(stored, ToMetres(left));
        shape::mTOVParam2.set(stored, ToMetres(bottom));
        shape::mTOVParam3.set(stored, ToMetres(right));
        shape::mTOVParam4.set(stored, ToMetres(top));
    }

    oaEllipse* AddCircle(int i) {
        oaEllipse* added = oaEllipse::create(m_Block, 1, GetBox(GetPlace(i)));
        shape::mTOVUId.set(added, m_NextId++);
        // GetBox is two steps wide, so the centre lies one step from the corner and the radius is
        // one step. These values must agree with the box of the ellipse.
        shape::mTOVX.set(added, ToMetres(GetPlace(i).x + k_Step));
        shape::mTOVY.set(added, ToMetres(GetPlace(i).y + k_Step));
        shape::mTOVR.set(added, ToMetres(k_Step));
        return added;
    }

    oaVia* AddVia(int i) {
        // Nothing here gives the via a position except mTOVTransX and mTOVTransY below.
        oaVia* added = oaVia::create(m_Block, GetNet(i));
        via::mTOVUId.set(added, m_NextId++);
        via::mTOVPadstackName.set(added, k_Via);
        via::mTOVName.set(added, "via_" + std::to_string(i));
        via::mTOVTransX.set(added, ToMetres(GetPlace(i).x));
        via::mTOVTransY.set(added, ToMetres(GetPlace(i).y));
        return added;
    }

    void AddComponent(int i) {
        const oaString name = "R" + std::to_string(i);
        // The position is given twice, to the instance in database units and in mTOVTrans as text
        // made from lengths in metres. WriteDatabase creates the master before it draws, so the
        // name already stands for a design.
        oaInst* added = oaScalarInst::create(m_Block, k_Library, k_Master, k_View, name, {GetPlace(i)});
        VTransformation placement;
        placement.m_X = MakeLength_G(ToMetres(GetPlace(i).x));
        placement.m_Y = MakeLength_G(ToMetres(GetPlace(i).y));
        inst::mTOVUId.set(added, m_NextId++);
        inst::mTOVName.set(added, name);
        inst::mTOVTrans.set(added, TransformToOAString_G(placement));
        for (const int pin : {1, 2}) {
            // Neighbours share a net: pin 2 of component 0 and pin 1 of component 1 are both on
            // net 2.
            oaInstTerm* term = oaInstTerm::create(added, GetNet(i + pin));
            instTerm::mTOVUId.set(term, m_NextId++);
            instTerm::mTOVRefTermName.set(term, std::to_string(pin));
        }
    }

    oaTerm* AddTerminal(int i) {
        oaDot* figure = oaDot::create(m_Block, 1, GetNet(i));
        shape::mTOVUId.set(figure, m_NextId++);
        // The terminal reaches its via through its pin and this dot. Each terminal therefore
        // brings a via and a dot along, and uses three ids.
        shape::mTOVRefObj.set(figure, AddVia(i));
        oaTerm* added = oaTerm::create(m_Block, GetNet(i));
        added->addPin({figure});
        term::mTOVUId.set(added, m_NextId++);
        term::mTOVType.set(added, k_PadstackInstanceTerm);
        term::mName.set(added, "P" + std::to_string(i));
        term::mTOVImpedance.set(added, "50ohm");
        return added;
    }

    oaGroup* AddGroup() {
        // The name is built before the id is counted up, so name and id carry the same number, and
        // no two groups get the same name.
        oaGroup* added = oaGroup::create(m_View.GetDesign(), "G" + std::to_string(m_NextId));
        group::mTOVUId.set(added, m_NextId++);
        group::mTOVGrpType.set(added, k_PlainGroup);
        return added;
    }

    LayoutView m_View;
    oaBlock* m_Block;
    std::vector<oaNet*> m_Nets;
    // One counter serves nets, shapes, vias, components, pins, terminals and groups, so an id
    // never repeats among them.
    int m_NextId = 0;
};

using Draw = void (Board::*)(int count);

void CloseAndList(oaLib* lib, const fs::path& listFile) {
    oaLibDefList list(listFile.string());
    // The path is just the library's name, as each library lies in the directory that holds its
    // list. The name is read before the library is closed.
    list.members = {{lib->getName(), lib->getName()}};
    list.save();
    lib->close();
}

void WritePadstack(const fs::path& directory) {
    oaLib* lib = oaLib::create(k_PadstackLibrary, (directory / k_PadstackLibrary).string());
    oaTech::create(lib);
    oaDesign* design = oaDesign::create(k_PadstackLibrary, "padstacks", k_View);
    oaBlock::create(design, 1000, 0);
    oaAppObject* stored = oaAppObject::create(oaAppObjectDef::get(padstackDef::k_Type), design);
    padstackDef::mTOVUId.set(stored, k_PadstackId);
    padstackDef::mTOVPstkDefInfo.set(stored, R"(psd{nam="VIA" hle(shp="Cir" Szs(0.0003))})");
    design->save();
    CloseAndList(lib, directory / "padstack.def");
}

// The via definition and the master come before the board, whose components refer to the master.
// The design is saved before CloseAndList closes its library. As this runs in a process of its
// own, the memory for drawing doesn't count in the measured ones.
bool WriteDatabase(const fs::path& directory, Draw draw, int count) {
    WritePadstack(directory);
    oaLib* lib = oaLib::create(k_Library, (directory / k_Library).string());
    oaTech* tech = oaTech::create(lib);
    oaViaDef* through = oaViaDef::create(tech, k_Via, 0, k_Layers - 1);
    viaDef::mTOVUId.set(through, 1);
    viaDef::mTOVDefUId.set(through, k_PadstackId);
    tech->save();
    oaDesign* master = oaDesign::create(k_Library, k_Master, k_View);
    oaBlock::create(master, 1000, 0);
    master->save();
    oaDesign* design = oaDesign::create(k_Library, k_Cell, k_View);
    Board board(design);
    (board.*draw)(count);
    design->save();
    CloseAndList(lib, directory / "layout.def");
    return true;
}

// The time and memory that this process has used so far.
struct Cost {
    static Cost Measure(bool isWhole) {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        // Both figures count from the start of the process, so they fit one run only if that run
        // has a process to itself. Linux gives ru_maxrss in units of 1,024 bytes: 500,000 becomes
        // 512 MB.
        return {double(std::clock()) / CLOCKS_PER_SEC, double(usage.ru_maxrss) * 1024 / 1e6, isWhole};
    }
    double seconds, megabytes;
    bool isWhole;
};

Cost OpenAndClose(const fs::path& directory) {
    oaLib* lib = oaLib::open(k_Library, (directory / k_Library).string());
    oaDesign::open(k_Library, k_Cell, k_View, 'r');
    lib->close();
    return Cost::Measure(true);
}

Cost TranslateAll(const fs::path& directory, int count) {
    static refhost::Database host;  // so that no time goes into destroying it
    refhost::MessageSink sink;
    // A failed translation returns an empty Cost, whose isWhole is false, and Translate then
    // reports an error.
    if (!DllGetPontisInterface()->Translate(&host, AString(directory.string() + "/", i18n::kUTF8), &sink)) return {};
    size_t objects = 0;
    for (const auto& cell : host.GetCells())
        objects += static_cast<refhost::Layout*>(cell->GetLayout())->objects.size();
    // Whole means that no message came and that at least the nets and the drawn objects arrived:
    // 20,000 for a count of 10,000. There may be more, since a terminal brings a via too. The
    // comparison is between an unsigned and a signed number, hence std::cmp_greater_equal.
    return Cost::Measure(sink.text.empty() && std::cmp_greater_equal(objects, k_Nets + count));
}

void Translate(benchmark::State& state, Draw draw) {
    const int count = int(state.range(0));
    oaDesignInit();
    std::string pattern = (fs::temp_directory_path() / "layout_benchXXXXXX").string();
    // mkdtemp writes the final name over the six X's, so it needs a string that it may change.
    const fs::path directory = mkdtemp(pattern.data());
    InNewProcess([&] { return WriteDatabase(directory, draw, count); });

    for (auto _ : state) {
        const Cost all = InNewProcess([&] { return TranslateAll(directory, count); });
        if (!all.isWhole) state.SkipWithError("the layout did not arrive whole");
        // The time comes from the new process, as this one only waits. It counts because Grow asks
        // for manual time.
        state.SetIterationTime(all.seconds);
        state.counters["peak_MB"] = all.megabytes;
    }
    // Measured after the loop, so it appears as counters and not in the benchmark's time.
    const Cost store = InNewProcess([&] { return OpenAndClose(directory); });
    state.counters["store_s"] = store.seconds;
    state.counters["store_MB"] = store.megabytes;
    state.counters["file_MB"] = double(fs::file_size(directory / k_Library / k_Cell / k_View / "layout.oa")) / 1e6;
    state.SetComplexityN(count);
    fs::remove_all(directory);
}

void Grow(benchmark::internal::Benchmark* benchmark) {
    // Gives the sizes 10,000, 100,000 and 1,000,000. One iteration is enough, since each would
    // start a new process and translate everything again.
    benchmark->RangeMultiplier(10)->Range(10'000, 1'000'000)->Iterations(1)->UseManualTime();
    benchmark->Unit(benchmark::kMillisecond)->Complexity(benchmark::oN);
}
BENCHMARK_CAPTURE(Translate, shapes, &Board::DrawShapes)->Apply(Grow);
BENCHMARK_CAPTURE(Translate, plain_shapes, &Board::DrawPlainShapes)->Apply(Grow);
BENCHMARK_CAPTURE(Translate, voids, &Board::DrawVoids)->Apply(Grow);
BENCHMARK_CAPTURE(Translate, vias, &Board::DrawVias)->Apply(Grow);
BENCHMARK_CAPTURE(Translate, components, &Board::DrawComponents)->Apply(Grow);
BENCHMARK_CAPTURE(Translate, terminals, &Board::DrawTerminals)->Apply(Grow);
BENCHMARK_CAPTURE(Translate, solver_options, &Board::DrawSolverOptions)->Apply(Grow);
BENCHMARK_CAPTURE(Translate, group_members, &Board::DrawGroupMembers)->Apply(Grow);

}  // namespace
