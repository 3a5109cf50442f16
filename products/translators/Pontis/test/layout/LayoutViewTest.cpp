/*
 * Writes small databases to a temporary folder, opens them for a recording test host, and compares
 * what the host received with literal expected texts. A test first stores its designs, then opens
 * the database, then reads back objects, messages and failed assertions. Opening does the
 * translation, so designs have to be saved and their library closed before it. Many tests share
 * one deliberately irregular design, so its ids and names recur in several expected texts. Other
 * tests draw just the case they need: cycles, deep nesting, oversized arrays, missing masters or
 * closed views.
 */
#include <gmock/gmock.h>

#include <fstream>
#include <regex>
#include <sstream>

#include "../StoredDatabase.h"
#include "Cell.h"
#include "LayerCollection/LCCollection.h"
#include "UntidyDesign.h"
#include "layout/ReadGroups.h"
#include "layout/ReadTerms.h"
#include "oaShapeExt.h"

namespace ponx {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

using Lines = std::vector<std::string>;

// Joins the two halves of a test: Store writes the database with the storage library itself, and
// Open reads it back through the code under test. The Get methods turn what the host then holds
// into lines that can be compared. Store may be called again within one test, since it replaces
// both libraries.
class LayoutViewTest : public StoredDatabase {
protected:
    // Stores the cells "main" and "part", in place of what was there.
    void Store(const std::function<void(oaDesign* main, oaDesign* part)>& draw) {
        // Both libraries and their lists are made anew, so nothing drawn by an earlier Store in
        // the same test survives.
        for (const std::string kind : {"padstack", "layout"}) {
            std::filesystem::remove_all(directory / (kind + "1"));
            WriteList(kind + ".def", {{kind + "1", kind + "1"}});
        }
        // Definitions belong to the process. This keeps out those that other tests make.
        WriteFile(directory / ".config", "ProdPropMaxAttrId{0=7}");
        {
            // The inner block closes the padstack library before the layout library is created,
            // because a Library closes itself when it is destroyed.
            const Library pads(directory / "padstack1", {{"pads", 0}});
            WriteUntidyPadstacks(pads.GetDesign("pads"));
            pads.GetDesign("pads")->save();
        }
        // The second number is the cell's id. That is why instances of "part" show up as
        // master=cell:2 in the expected texts.
        const Library stored(directory / "layout1", {{"main", 1}, {"part", 2}});
        WriteUntidyTechnology(stored.tech);
        stored.tech->save();
        // The technology is already filled in and saved when the callback draws. The callback need
        // not save the two designs, but must save any further design it creates.
        draw(stored.GetDesign("main"), stored.GetDesign("part"));
        for (const char* cell : {"main", "part"}) stored.GetDesign(cell)->save();
    }
    void StoreUntidy() {
        Store([](oaDesign* main, oaDesign*) { WriteUntidyDesign(main); });
    }

    // Opens the database for a new host, and leaves it open.
    void Open(int major = 4, int minor = 5, std::string refused = {}, OpenMode mode = kRead) {
        // The old database goes first because it holds a bare pointer to the reader that is
        // replaced two lines below.
        database.reset();
        // The list is static and so outlives a test. Emptying it lets a test compare exactly the
        // assertions of this opening. The sink is not reset here, so its warnings add up over
        // several openings.
        asserts.clear();
        reader = std::make_unique<refhost::Database>(major, minor);
        reader->AddComponentDef(9, L"def", {{2, L"cosim"}});
        // Key and id differ on purpose of comparison: a text that shows 66 has the layer's own id,
        // not the key 6.
        reader->referencedLayers[6] = &referenced;
        referenced.SetId(66);
        // The word is captured by copy, since the host keeps this function after Open has
        // returned. Tests may replace it later through the reader.
        reader->refuse = [=](std::string_view word, int) { return word == refused; };
        database = std::make_unique<Database>(reader.get(), GetPath());
        EXPECT_TRUE(database->Open(mode));
    }
    // The chain is not checked for null, so the database must be open and the cell must exist. The
    // reference is good until the next Open, which destroys the database.
    LayoutView& GetView(const wchar_t* cell = L"main") const {
        return *database->GetDesignLib(DesignLib::kLayout)->FindCell(cell)->GetLayoutView();
    }

    // The objects of a cell as the host writes them, a line each.
    Lines GetObjects(const wchar_t* cell = L"main") const {
        // One object can span several lines, such as a terminal with its edges. The texts are
        // therefore joined first and then split again, and blank lines are dropped.
        std::string text;
        for (const std::string& object : GetHostObjects(*GetView(cell).GetHostLayout())) text += object;
        Lines lines;
        std::istringstream in(text);
        for (std::string line; std::getline(in, line);)
            if (!line.empty()) lines.push_back(line);
        return lines;
    }
    // Returns the first line that starts with the word and id. The space added to both sides keeps
    // "component 1" from matching "component 10", yet still matches a line that ends right after
    // the id. Indented lines below the object are not part of the result.
    std::string GetObject(const std::string& wordAndId, const wchar_t* cell = L"main") const {
        for (const std::string& line : GetObjects(cell))
            if ((line + ' ').starts_with(wordAndId + ' ')) return line;
        return "none";
    }
    // Filters by the first word of a line. An indented line belongs to the object above it, so it
    // leaves the decision unchanged and is kept or dropped with that object. The leading line
    // break matches the one with which the raw string literals begin.
    std::string GetText(std::initializer_list<std::string> words) const {
        std::string text = "\n";
        bool isWanted = false;
        for (const std::string& line : GetObjects()) {
            if (line[0] != ' ') isWanted = std::ranges::count(words, line.substr(0, line.find(' ')));
            if (isWanted) text += line + '\n';
        }
        // A placement that moves, turns and scales nothing is shortened to "origin", so that a
        // real placement stands out in the expected texts.
        static const std::regex unmoved(R"(f\(x=0@915 y=0@915 r=0@905 s=1 m=false\))");
        return std::regex_replace(text, unmoved, "origin");
    }

    // Maps each listed name to its bytes. An entry that is no regular file is kept with empty
    // content, so that a new or missing folder also makes two maps differ.
    std::map<std::string, std::string> GetContents() const {
        std::map<std::string, std::string> contents;
        for (const std::string& name : GetFiles()) {
            std::ostringstream bytes;
            if (is_regular_file(folder / name)) bytes << std::ifstream(folder / name, std::ios::binary).rdbuf();
            contents[name] = bytes.str();
        }
        return contents;
    }

    // The order of these three matters: members are destroyed from the last to the first, so the
    // database goes before the host it points to, and the host before the layer whose address it
    // holds.
    LCLayer referenced;
    std::unique_ptr<refhost::Database> reader;
    std::unique_ptr<Database> database;
};

}  // namespace

// Covers names beyond ASCII, deleted objects, and references that have no target, which appear as
// "-" in the lists of nets.
TEST_F(LayoutViewTest, NetsAndViasArrive) {
    StoreUntidy();
    Open();
    EXPECT_EQ(GetText({"net", "via", "pingroup", "netclass", "diffpair"}), R"text(
net 0 "Ä" 0/5=70 2/1=8 color=70
net 4 "(tov_null_net)" 0/3=60 deleted=true flag=60
net 5 "plain ä"
via 1 "Vä" net="Ä" 2/1=8 def=1 displayed="shöwn" hole=4@915 holeoverride=false,4 layoutpin=true oa:"p"="later" rotation="w"@905 x=1@915 y=5@36
via 2 net="(tov_null_net)" deleted=true hole="3*w"@915 holeoverride=true,6
  pin:"a"
    x=2
    y=0
    a=0
    ed
  pin:"b"
    x=0
    y=3
    a=0
    ed
via 3 def=2
via 4 def=3
pingroup 1 "pïns" 2/1=8 color=3 deleted=true members=via:2,via:1 oa:"p"="v"
netclass 2 "cläss" 2/1=8 deleted=true description="about" nets="Ä",-,"(tov_null_net)" oa:"p"="v"
diffpair 3 "päir" 2/1=8 deleted=true nets="(tov_null_net)","Ä" oa:"p"="v"
diffpair 4 "half" nets="Ä",-
netclass 3 "<Power/Ground>"
)text");
    // The number and the three texts belong together: with both checked, a fourth warning would
    // fail the test as well.
    EXPECT_EQ(sink.warnings, 3);
    EXPECT_THAT(TakeMessages(), AllOf(HasSubstr("The padstack of the vias unknown in cell main is missing"),
                                      HasSubstr("Vias without an id in cell main are left out."),
                                      HasSubstr("Terminal unknown type is of an unknown type")));
    // The match is exact and in order, so an additional failed assertion during the opening is
    // noticed too.
    EXPECT_THAT(asserts, ElementsAre("!\"OA via not handled yet.\"", "co != 0"));
}

// Covers plain instances and the elements of arrays, which arrive as components of their own with
// ids that follow the highest stored one, here 8 to 13 after 7.
TEST_F(LayoutViewTest, InstancesArrive) {
    StoreUntidy();
    Open();
    EXPECT_EQ(GetText({"component", "portinstance"}), R"text(
component 7 "U7" at=f(x=1@915 y="w"@915 r=0@905 s=1 m=false) at3d=t3d(ori(X=0 Y=0 Z=0) af(X=0 Y=0 Z=1) at(X=0 Y=0 Z=1) ang=2 loc(X=0 Y=0 Z=0) mir=false) circuitelement=-1,0 layer=0 master=cell:2 shadowweight=-15
component 1 "chïp" 2/1=8 3d=true at=f(x=2 y=0 r=0@51 s=1 m=true) at3d=t3d(ori(X=0 Y=0 Z=0) af(X=0 Y=0 Z=1) at(X=0 Y=0 Z=1) ang=3 loc(X=0 Y=0 Z=0) mir=false) circuitelement=6,7 cosimdef="cosim" def="def" deleted=true drawdata="ä" flag=2 layer=5 layermapping=1:5 master=cell:2 oa:"p"="v" relativeto=via:1 rlc="10µF" shadowweight=3 solveindependent=true type=4 vendorfile="file" zoffset="w/2"
  parameters
    n=1
portinstance 5 "în" net="Ä" 2/1=8 component=1 deleted=true oa:"p"="v"
portinstance 6 component=1
component 8 "U8" at=f(x=1e-06@915 y=0@915 r=0@905 s=1 m=true) circuitelement=-1,0 layer=1 layermapping=1:1,2:2,3:3,4:4,5:5 master=cell:2 shadowweight=-15
component 9 "U9" at=origin circuitelement=-1,0 layer=1 layermapping=1:1,2:2,3:3,4:4,5:5 master=cell:2 shadowweight=-15
component 10 "U10" at=f(x=0@915 y=2e-06@915 r=0@905 s=1 m=false) circuitelement=-1,0 layer=1 layermapping=1:1,2:2,3:3,4:4,5:5 master=cell:2 shadowweight=-15
component 11 "U11" at=f(x=1e-06@915 y=2e-06@915 r=0@905 s=1 m=false) circuitelement=-1,0 layer=1 layermapping=1:1,2:2,3:3,4:4,5:5 master=cell:2 shadowweight=-15
component 12 "U12" at=f(x=0@915 y=5e-06@915 r=0@905 s=1 m=false) circuitelement=-1,0 layer=1 layermapping=1:1,2:2,3:3,4:4,5:5 master=cell:2 shadowweight=-15
component 13 "U13" at=f(x=1e-06@915 y=5e-06@915 r=0@905 s=1 m=false) circuitelement=-1,0 layer=1 layermapping=1:1,2:2,3:3,4:4,5:5 master=cell:2 shadowweight=-15
)text");
    // Looks at the storage side after the opening. The names are in the order of the block and no
    // two are alike, although reading has put array elements among the instances.
    Lines names;
    for (const oaInst* each : GetView().GetDesign()->getTopBlock()->getInsts()) names.push_back(each->getName());
    EXPECT_THAT(names, ElementsAre("0", "2", "no rows", "", "chïp", "1", "3", "4", "5"));
    EXPECT_EQ(inst::mTOVCompName.get(oaInst::find(GetView().GetDesign()->getTopBlock(), "chïp")), "");
}

// A program that copies an instance also copies the properties stored with it, so id, name and
// placement text of the copy are those of the original. The copy is expected to get a new id and
// name, and the position of the stored instance itself.
TEST_F(LayoutViewTest, ACopyByAnotherProgramLiesWhereItIsStored) {
    Store([](oaDesign* main, oaDesign*) {
        // Calls with the same id and mapping differ just in instance name and x, which is how such
        // a copy looks in the file. The stored text f(x=1 y=1) disagrees with the real origin, so
        // the result shows which of the two was used.
        const auto add = [&](int id, const char* name, std::int32_t x, const char* mapping) {
            oaInst* stored =
                oaScalarInst::create(main->getTopBlock(), "layout1", "part", "layout", name, {{x, 0}, oaOrient::R0});
            inst::mTOVUId.set(stored, id);
            inst::mTOVName.set(stored, "U");
            inst::mTOVTrans.set(stored, "f(x=1 y=1)");
            inst::mTOVLayerId.set(stored, 5);
            inst::mTOVLayerMapping.set(stored, mapping);
            instTerm::mTOVUId.set(oaInstTerm::create(stored), id);
        };
        // The first instance keeps id 1 and its stored placement. The copy becomes component 4,
        // the number after the highest id 3, named "U4". Its x of 3 database units arrives as
        // 3e-09. Port instances are counted apart: ids 1 and 2 are taken, so the copies' pins get
        // 3 and 4.
        add(1, "mapped", 0, "\"\"{1=5}");
        add(1, "copy", 3, "\"\"{1=5}");
        add(2, "bare", 0, "");
        add(2, "bare copy", 4, "");
        // These two share an id as well, but are not taken for copies: both are expected to keep
        // id 3 and their own names.
        AddInstance(main, 3, "U3", "part");
        AddInstance(main, 3, "shares only the id", "part");
    });
    for (const OpenMode mode : {kWrite, kRead}) {  // the copies are still known after they were saved
        Open(4, 5, "", mode);
        EXPECT_EQ(GetText({"component", "portinstance"}), R"(
component 1 "U" at=f(x=1 y=1 r=0@51 s=1 m=false) circuitelement=-1,0 layer=5 layermapping=1:5 master=cell:2 shadowweight=-15
portinstance 1 component=1
component 2 "U" at=f(x=1 y=1 r=0@51 s=1 m=false) circuitelement=-1,0 layer=5 master=cell:2 shadowweight=-15
portinstance 2 component=2
component 3 "U3" at=origin circuitelement=-1,0 layer=0 master=cell:2 shadowweight=-15
component 3 "shares only the id" at=origin circuitelement=-1,0 layer=0 master=cell:2 shadowweight=-15
component 4 "U4" at=f(x=3e-09@915 y=0@915 r=0@905 s=1 m=false) circuitelement=-1,0 layer=5 layermapping=1:5 master=cell:2 shadowweight=-15
portinstance 3 component=4
component 5 "U5" at=f(x=4e-09@915 y=0@915 r=0@905 s=1 m=false) circuitelement=-1,0 layer=5 master=cell:2 shadowweight=-15
portinstance 4 component=5
)");
        // Saving has to succeed in the first round, because the second round reads what it stored.
        // In the second round the design is open for reading, and Save must report failure.
        EXPECT_EQ(GetView().Save(/*autoSave=*/false), mode == kWrite);
    }
}

// Terminals arrive in the order of their ids here, and edges as indented lines below their
// terminal. Edges 1 and 2 refer to vias, 3 and 4 to a polygon and 5 to a rectangle; the test of
// refused kinds counts on these numbers.
TEST_F(LayoutViewTest, TerminalsArrive) {
    StoreUntidy();
    Open();
    EXPECT_EQ(GetText({"edgeterm", "bundleterm", "pointterm", "portterm", "viaterm", "groupterm"}), R"text(
edgeterm 1 "edges" net="Ä" boundary=3 impedance=5e+07@8 referencelayer=0
  edge 1 via:1 arc=0,0,2,0,0.5 layer=3
  edge 2 via:3 arc=0,0,0,0,0
  edge 3 polygon:19 at=4e-06,1e-06
  edge 4 polygon:19 at=8,9
  edge 5 rect:20 at=8,9
edgeterm 2 "no pin" boundary=4 impedance=0.05@8 referencelayer=0
bundleterm 3 impedance=50@8 members=portterm:6,pointterm:5 referencelayer=0
bundleterm 4 impedance=50@8 referencelayer=0
pointterm 5 "pöint" net="Ä" 2/1=8 amplitude=2 at=f(x=8@915 y="w"@915 r=0@51 s=1 m=false) auto=true boundary=3 circuit=true deleted=true hierreference=true impedance=75@8 isreference=true layer=5 oa:"p"="v" reference=portterm:6 referencecontext="U1","U2" referencelayer=3 rlc="1n" solver:1/"ä"="on" solver:12/"A"="on" solver:3/"A"="on" solver:3/"C"="on" solver:5/""="on"
portterm 6 "port" net="Ä" impedance=50@8 object=portinstance:5 referencelayer=0
viaterm 7 "takes net" net="Ä" impedance=50@8 layer=5 object=via:1 referencelayer=0
viaterm 8 "gives net" net="(tov_null_net)" impedance=50@8 object=via:2 referencelayer=0
viaterm 9 "wrong kind" net="Ä" impedance=50@8 referencelayer=0
groupterm 10 "pins" net="Ä" impedance=50@8 object=pingroup:1 referencelayer=0
)text");
}

TEST_F(LayoutViewTest, SolverOptionsAreListedByProduct) {
    StoreUntidy();
    Open();
    const oaBlock* block = GetView().GetDesign()->getTopBlock();
    // Counts on the order in which the shared design creates its terminals: the fifth is the point
    // terminal that carries solver options. Inserting a terminal before it breaks this test.
    const oaTerm* point = *std::next(block->getTerms().begin(), 4);
    std::vector<int> products{-1};
    std::vector<AString> names;
    EXPECT_TRUE(GetProductIdsWithSolversFromOA_F(point, products) && GetSolversFromOA_F(point, 3, names));
    // An object without solver options and a null object both give false instead of failing.
    EXPECT_FALSE(GetProductIdsWithSolversFromOA_F(*block->getVias().begin(), products));
    EXPECT_FALSE(GetSolversFromOA_F(nullptr, 3, names));
    // The -1 put in beforehand is still in front, so the function appends to the vector. Products
    // are sorted as numbers, with 12 after 5, whereas the text of the same terminal in
    // TerminalsArrive lists 12 before 3.
    EXPECT_THAT(products, ElementsAre(-1, 1, 3, 5, 12));
    EXPECT_THAT(names, ElementsAre(L"C", L"A"));
}

TEST_F(LayoutViewTest, GroupsArrive) {
    StoreUntidy();
    Open();
    EXPECT_EQ(GetText({"group", "materialgroup", "clipplane", "groupplugin", "componentgroup"}), R"text(
group 7 "stored näme" 2/1=8 at=f(x=1@915 y=0@915 r=0@905 s=1 m=false) at3d=t3d(ori(X=0 Y=0 Z=0) af(X=0 Y=0 Z=1) at(X=0 Y=0 Z=1) ang=3 loc(X=0 Y=0 Z=0) mir=false) color=4 deleted=true flag=5 layer=3 members=rect:20,portinstance:5,pingroup:1,materialgroup:8 oa:"p"="v" relativeto=materialgroup:8
materialgroup 8 "cöat" at=origin closure=1 layer=-1 material="tin" thickness=0.002@36
materialgroup 9 "older coat" 0/7=22 at=origin layer=-1
clipplane 10 "clip" at=origin dynamic=true layer=-1 size=0.004
groupplugin 11 "plug" at=origin data="ä" layer=-1 plugin=2,3
componentgroup 20 "R" 2/1=8 at=origin cosimdef="cosim" def="def" layer=-1 members=via:3,via:1 oa:"p"="v" properties=componentProp(CompPropEnabled=true Pid=-1 Pmo=0 CompPropType=0 PinPairRLC(RLCModelType=0 ppr(p1="1" p2="2" rlc(r="5ohm" re=true l="0" le=false c="0" ce=false p=true lyr=1)) ppr(p1="1" p2="3" rlc(r="0" re=false l="0" le=false c="0" ce=false p=true lyr=3)))) rlc="5Ω" solveindependent=true type=1 vendorfile="file"
componentgroup 21 "flipped" at=origin layer=-1 properties=componentProp(CompPropEnabled=true Pid=-1 Pmo=0 CompPropType=1 PinPairRLC(RLCModelType=0) DieProp(dt=1 do=0 dh=0 lid=-100) SolderBallProp(sbsh="None" sbh=0 sbr=0 sb2=0 sbn="tin") PortProp(rh=2 rsa=true rsx=0 rsy=0)) type=4
componentgroup 22 "bonded" at=origin layer=-1 properties=componentProp(CompPropEnabled=true Pid=-1 Pmo=0 CompPropType=1 PinPairRLC(RLCModelType=0) DieProp(dt=2 do=0 dh=0 lid=-100) SolderBallProp(sbsh="None" sbh=0 sbr=0 sb2=0 sbn="") PortProp(rh=2 rsa=true rsx=0 rsy=0)) type=4
componentgroup 23 "IO" at=origin layer=1 members=via:4 properties=componentProp(CompPropEnabled=true Pid=-1 Pmo=0 CompPropType=2 PinPairRLC(RLCModelType=0) SolderBallProp(sbsh="None" sbh=0 sbr=0 sb2=0 sbn="tin") PortProp(rh=2 rsa=true rsx=0 rsy=0)) type=5
componentgroup 24 "unknown type" at=origin layer=-1 type=6
)text");
    // Component group 20 refers to definition 9, which Open has added to the host. Reading the
    // group must also mark that definition as used.
    EXPECT_TRUE(static_cast<refhost::ComponentDef*>(reader->FindComponentDef(9))->isUsed);
}

// Compares the names of the stored groups after reading, not those the host got. For host 4.0 most
// become a prefix and the id, such as "nc_2". The group "stored näme" with id 7 would be "hg_7",
// but "hg_7" and "hg_7_1" are stored already, so it becomes "hg_7_2".
TEST_F(LayoutViewTest, StoredGroupsAreNamedFromHost40On) {
    StoreUntidy();
    const auto getNames = [&](int major, int minor) {
        // The host refuses the plugin group, yet its stored group is expected to be renamed to
        // "plg_11" all the same.
        Open(major, minor, "groupplugin");
        std::string names;
        for (const oaGroup* each : GetView().GetDesign()->getGroups()) names += each->getName() + ',';
        return names;
    };
    EXPECT_THAT(getNames(3, 6), testing::StartsWith("pïns,cläss,päir,half,no id,stored näme,hg_7,hg_7_1,cöat,"));
    EXPECT_EQ(getNames(4, 0),
              "pïns,nc_2,dp_3,dp_4,no id,hg_7_2,hg_7,hg_7_1,hg_8,cp_9,cp_10,plg_11,unknown type,hg_20,hg_21,hg_22,"
              "hg_23,hg_24,");
}

TEST_F(LayoutViewTest, VersionOfTheHostDecides) {
    // Each row names one object and a piece of its text on either side of a version. In the first
    // row, ä is the two bytes C3 A4 in UTF-8. For hosts before 2.3 each byte is taken as a
    // character and encoded again, which gives C3 83 C2 A4.
    const struct {
        int major, minor;  // the first version whose text holds `since` instead of `before`
        const char *object, *before, *since;
    } gates[] = {
        {2, 3, "net 5", "plain \xC3\x83\xC2\xA4\"", "plain \xC3\xA4\""},
        {4, 0, "net 0", "color=7 flag=6", "color=70"},
        {4, 0, "component 7", "\"U7\" circuitelement", "\"U7\" at=f(x=1@915 y=\"w\"@915"},
        {4, 0, "group 7", "group 7 2/1=8 at3d", "\"stored näme\" 2/1=8 at=f(x=1@915"},
        {4, 1, "componentgroup 20", "CompPropEnabled=false Pid=66 ", "CompPropEnabled=true Pid=-1 "},
        {4, 3, "pointterm 5", "at=f(x=1 y=0 r=", "at=f(x=8@915 y=\"w\"@915 r=0"},
        {4, 5, "componentgroup 23", "layer=-1", "layer=1"},
    };
    // Storing once is enough for all the openings below, since opening for reading leaves the
    // files as they are.
    StoreUntidy();
    for (const auto& gate : gates) {
        // Opens with the version just below the gate: 2.3 is preceded by 2.2, while 4.0 has no
        // lower minor number and is preceded by 3.9.
        gate.minor ? Open(gate.major, gate.minor - 1) : Open(gate.major - 1, 9);
        // Requiring one text and forbidding the other also catches a result that holds both, or an
        // object that is missing, for which GetObject returns "none".
        EXPECT_THAT(GetObject(gate.object), AllOf(HasSubstr(gate.before), Not(HasSubstr(gate.since))));
        Open(gate.major, gate.minor);
        EXPECT_THAT(GetObject(gate.object), AllOf(HasSubstr(gate.since), Not(HasSubstr(gate.before))));
    }
}

TEST_F(LayoutViewTest, HostFrom44OnCanInsistOnSolvingAComponentApart) {
    Store([](oaDesign* main, oaDesign*) {
        instTerm::mTOVUId.set(oaInstTerm::create(AddInstance(main, 1, "chip", "part")), 1);
    });
    for (const int minor : {3, 4}) {
        // Components are refused during the opening, so the layout exists but is still without the
        // component. The instances are then read once more by hand, after the function below has
        // been set.
        Open(4, minor, "component");
        auto& layout = static_cast<refhost::Layout&>(*GetView().GetHostLayout());
        // The port instance is created after the component, but before the component is asked whether it must be solved
        // apart. So its creation is the moment to set the answer.
        reader->refuse = [&](std::string_view word, int) {
            // The component is the sole one in the layout at this moment, so index 0 is the right
            // one.
            if (word == "portinstance")
                static_cast<refhost::Component*>(layout.GetComponents(true).at(0))->mustSolveIndependent = true;
            return false;
        };
        // Calls the reading step directly on the open view. This is the call during which the
        // function above runs.
        ReadOAInsts_F(GetView(), GetView().GetDesign()->getTopBlock());
        EXPECT_EQ(GetObject("component 1").find("solveindependent=true") != std::string::npos, minor == 4);
    }
}

// Two layers are derived from the pins of a component group: one for the pin pairs in its
// properties, and one for an IO component as a whole. Without a usable pin the pin pair gets -100,
// and the IO component keeps the stored layer.
TEST_F(LayoutViewTest, PinsTellTheLayerOfAComponent) {
    const struct {
        std::vector<const char*> pins;  // via definitions; the pins after "in" are members of an inner group
        int storedLayer, pinPairLayer, ioLayer;
    } cases[] = {
        {{}, -1, -100, -1},
        {{"through"}, 5, 5, 5},          // reaches top and bottom: the IO component keeps its layer
        {{"buried"}, 77, 3, 77},         // the pad on a dielectric doesn't count
        {{"lower", "blind"}, -1, 1, 5},  // the highest pad decides for pin pairs, the first pin for the IO component
        {{"blind", "lower"}, -1, 1, 1},
        {{"bottom", "reversed", "unknown"}, -1, -100, -1},
        {{"bottom", "in", "buried"}, -1, 3, -1},
    };
    for (const auto& each : cases) {
        Store([&](oaDesign* main, oaDesign*) {
            std::vector<oaObject*> members;
            oaGroup* inner = nullptr;
            for (const char* pin : each.pins) {
                // The entry "in" is no pin but starts the inner group. From there on, pins become
                // members of that group instead of the component. In the last case the result 3
                // comes from "buried" inside it, so the search has to look into nested groups.
                if (pin == std::string("in"))
                    members.push_back(inner = AddGroup(main, 9, k_PlainGroup, "inner"));
                else
                    inner ? inner->addMember(AddVia(main, 1, pin)) : members.push_back(AddVia(main, 1, pin));
            }
            // The type also serves as the id, so the two groups are found below as componentgroup
            // 3 and 5. Both get the same members.
            for (const int type : {tovkern::kCapacitorComponent, tovkern::kIOComponent}) {
                oaGroup* stored = AddGroup(main, type, k_ComponentGroup, "C", members);
                group::mTOVCompType.set(stored, type);
                group::mTOVModel.set(stored, k_Model);
                group::mTOVLayerId.set(stored, each.storedLayer);
            }
        });
        Open();
        // The distance from the start of the table is the row number, which a failure message then
        // shows.
        SCOPED_TRACE(&each - cases);
        // The expected piece runs on to the start of the second pin pair, which pins the check to
        // the first pair. The second pair has a layer of its own, as GroupsArrive shows with lyr=1
        // and lyr=3.
        EXPECT_THAT(GetObject("componentgroup 3"),
                    HasSubstr("lyr=" + std::to_string(each.pinPairLayer) + ")) ppr(p1=\"1\" p2=\"3\""));
        EXPECT_THAT(GetObject("componentgroup 5"), HasSubstr(" layer=" + std::to_string(each.ioLayer) + ' '));
    }
}

// Replaces the layers of an opened layout by a collection with two zones, then moves the pin's
// padstack from zone to zone and looks up the layer again.
TEST_F(LayoutViewTest, PinLiesOnTheLayersOfItsZone) {
    Store([](oaDesign* main, oaDesign*) { AddGroup(main, 1, k_PlainGroup, "g", {AddVia(main, 1, "through")}); });
    Open();
    tovkern::ILayout& layout = *GetView().GetHostLayout();
    std::vector<LCSLayer> layers;
    for (const LCLayer* each : layout.GetLayerCollection()->Layers()) {
        // The layers are copied and detached from their old collection before they get zones and
        // enter the new one. Layer 2 is left out of zone 1, so the two zones have different
        // stacks.
        layers.push_back(*each->AsStackupLayer());
        layers.back().SetCollection(nullptr);
        layers.back().SetZones(each->GetId() == 2 ? ZoneSet{0} : ZoneSet{0, 1});
    }
    LCCollection zoned(k_Multizone);
    zoned.AddZone();
    ASSERT_TRUE(zoned.AddStackupLayers(layers));
    layout.SetLayerCollection(zoned);

    const tovkern::IGroup* made = layout.GetGroups(true).at(0);
    const auto& pin = dynamic_cast<tovkern::IPadstackInstance&>(*made->GetMembers().at(0));
    // Pairs of zone and expected id. For zone 1 the id is 1 << 20 | 1, which is 1048577: the zone
    // above bit 20 and layer 1 below. Zone 7 does not exist in the collection, and the plain layer
    // 1 is expected.
    for (const auto& [zone, layerId] : {std::pair(0, 1), {1, 1 << 20 | 1}, {7, 1}}) {
        static_cast<refhost::Padstack*>(pin.GetDefinition())->zone = zone;
        const LCSLayer* found = GetGroupPlacementLayer_F(made);
        // Has to stop the test, because the next line dereferences the pointer.
        ASSERT_NE(found, nullptr);
        EXPECT_EQ(found->GetQualifiedId(), layerId);
        // The way back: looking up the combined id must lead to a layer with that same id.
        EXPECT_EQ(FindLayer_F(layout, layerId)->GetQualifiedId(), layerId);
    }
}

// Reads the same design once for each kind of object, with a host that refuses just that kind.
// Other kinds must keep their numbers, except for objects that cannot exist without the refused
// ones.
TEST_F(LayoutViewTest, HostThatRefusesOneKindGetsAllThatDoesNotDependOnIt) {
    const auto count = [&] {
        std::map<std::string, int> counts;
        for (const std::string& line : GetObjects()) {
            std::string word;
            std::istringstream(line) >> word;
            // Indented lines are details of an object and don't count, except for edges, which the
            // host can refuse like objects.
            if (line[0] != ' ' || word == "edge") ++counts[word];
        }
        return counts;
    };
    StoreUntidy();
    Open();
    const std::string usualMessages = TakeMessages();
    auto all = count();
    // Guards the loop below: if a kind disappeared from the shared design, its refusal would no
    // longer be tested, and nothing else here would tell.
    ASSERT_EQ(all.size(), 21u);
    // Definitions are not among the listed objects but can be refused too, so they enter the loop
    // with the number 0.
    all["viadef"] = all["padstackdef"] = 0;
    // Numbers of objects lost along with a refused kind. The five edges lie on vias (2), polygons
    // (2) and a rectangle (1), so refusing vias leaves three, and refusing edge terminals leaves
    // none.
    const std::map<std::string, std::pair<std::string, int>> dependants{{"component", {"portinstance", 2}},
                                                                        {"via", {"edge", 2}},
                                                                        {"polygon", {"edge", 2}},
                                                                        {"rect", {"edge", 1}},
                                                                        {"edgeterm", {"edge", 5}}};
    for (const auto& [word, number] : all) {
        auto expected = all;
        expected[word] = 0;
        if (const auto lost = dependants.find(word); lost != dependants.end())
            expected[lost->second.first] -= lost->second.second;
        // count() has no entries for absent kinds, so zeros must go before the maps are compared.
        std::erase_if(expected, [](const auto& entry) { return entry.second == 0; });
        Open(4, 5, word);
        EXPECT_EQ(count(), expected) << word;
        // One failed assertion is expected for each refused terminal, and none when the refused
        // kind is no terminal.
        EXPECT_EQ(std::ranges::count(asserts, "!\"Term read error.\""), word.ends_with("term") ? number : 0) << word;
        if (word == "padstackdef")
            EXPECT_THAT(TakeMessages(), HasSubstr("The padstack of the vias through in cell main is missing"));
        else
            EXPECT_EQ(TakeMessages(), usualMessages) << word;
    }
}

// A missing master is told once for each cell and master, not for each instance. Deleted instances
// and one without a master name are passed over.
TEST_F(LayoutViewTest, MissingMastersAreToldOnceForEachCell) {
    Store([](oaDesign* main, oaDesign* part) {
        inst::mTOVIsDeleted.set(AddInstance(main, 1, "deleted", "only deleted"), true);
        inst::mTOVIsDeleted.set(AddInstance(main, 2, "deleted too", "gone"), true);
        // Two instances with the same missing master yield one of the two warnings expected below.
        // The other comes from the cell "part".
        for (const int id : {3, 4}) AddInstance(main, id, "U", "gone");
        AddInstance(main, 5, "without master", "");
        AddInstance(main, 6, "whole", "part");
        AddInstance(part, 1, "inner", "gone")->setMaster("footprint1", "C0402", "layout");
    });
    Open();
    const std::string missing = " arrive without their master ",
                      where = ", which is missing or in no listed library.\n";
    EXPECT_EQ(sink.warnings, 2);
    EXPECT_THAT(TakeMessages(),
                AllOf(HasSubstr("Components in cell main" + missing + "layout1/gone/layout" + where),
                      HasSubstr("Components in cell part" + missing + "footprint1/C0402/layout" + where)));
}

// Builds circles of four sorts: cells by their instances, groups, bundle terminals, and shapes
// with voids. In each, the link that closes the circle is dropped and the others remain.
TEST_F(LayoutViewTest, NothingContainsItself) {
    Store([](oaDesign* main, oaDesign* part) {
        AddInstance(main, 1, "self", "main");
        AddInstance(main, 2, "down", "part");
        AddInstance(part, 3, "up", "main");
        oaGroup* outer = AddGroup(main, 1, k_ComponentGroup, "outer");
        outer->addMember(outer);
        outer->addMember(AddGroup(main, 2, k_PlainGroup, "inner", {outer, AddVia(main, 1, "blind")}));

        // Both terminals refer to one group that holds them both, so each lists itself and the
        // other. The first keeps the second as its member; the second can then keep neither.
        oaTerm *first = AddTerm(main, 1, k_BundleTerm, ""), *second = AddTerm(main, 2, k_BundleTerm, "");
        oaGroup* both = AddGroup(main, -1, -1, "", {first, second});
        for (oaTerm* each : {first, second}) term::mTOVGroupOrOwner.set(each, both);
        oaShape* plane = WithId(1, oaRect::create(main->getTopBlock(), 1, {}));
        oaShape* hole = WithId(2, oaRect::create(main->getTopBlock(), 1, {}));
        // The same pattern with shapes: each has the group of both as its voids, and just the
        // second ends up as a void of the first.
        both = AddGroup(main, -1, -1, "", {plane, hole});
        for (oaShape* each : {plane, hole}) shape::mTOVVoids.set(each, both);
    });
    Open();
    EXPECT_THAT(GetObject("component 1"), Not(HasSubstr("master")));
    EXPECT_THAT(GetObject("component 2"), HasSubstr("master=cell:2"));
    EXPECT_THAT(GetObject("component 3", L"part"), Not(HasSubstr("master")));
    EXPECT_THAT(GetObject("componentgroup 1"), HasSubstr(" members=group:2 "));
    EXPECT_THAT(GetObject("group 2"), testing::EndsWith(" members=via:1"));
    EXPECT_THAT(GetObject("bundleterm 1"), HasSubstr(" members=bundleterm:2 "));
    EXPECT_THAT(GetObject("bundleterm 2"), Not(HasSubstr("members")));
    EXPECT_THAT(GetObject("rect 1"), Not(HasSubstr("voidof")));
    EXPECT_THAT(GetObject("rect 2"), HasSubstr("voidof=rect:1"));
    // One warning for each dropped link: two for instances, two for groups, three for terminals
    // and three for shapes. Of the four links among the two terminals, one survives, and likewise
    // for the shapes.
    EXPECT_EQ(sink.warnings, 10);
    EXPECT_THAT(TakeMessages(),
                AllOf(HasSubstr("Group inner would contain itself; its member outer is left out."),
                      HasSubstr("Shape 2 would contain itself; its member 1 is left out."),
                      HasSubstr("Cell part would contain itself; its instances of main get no master.")));
}

// A recursive walk would overflow the stack here, and one that forgets what it has seen would never end.
TEST_F(LayoutViewTest, GroupsMayBeNestedToAnyDepth) {
    Store([](oaDesign* main, oaDesign*) {
        oaGroup* outer = AddGroup(main, 0, k_ComponentGroup, "C");
        group::mTOVCompType.set(outer, tovkern::kInductorComponent);
        group::mTOVModel.set(outer, k_Model);
        // The inner groups share one id and one name, so a walk can't use these to tell which
        // groups it has visited.
        for (int depth = 0; depth < 30'000; ++depth) {
            oaGroup* inner = AddGroup(main, 1, k_PlainGroup, "same id");
            outer->addMember(inner);
            // std::exchange returns the previous outer group, which gets the same inner group a
            // second time, and then makes the inner group the next outer one. With two ways down
            // at each of 30,000 levels, the number of paths doubles each time.
            std::exchange(outer, inner)->addMember(inner);
        }
        outer->addMember(AddVia(main, 1, "buried"));
    });
    Open();
    // The via at the very bottom decides the layer. "buried" gives 3, as in
    // PinsTellTheLayerOfAComponent.
    EXPECT_THAT(GetObject("componentgroup 0"), HasSubstr("lyr=3)) ppr("));
}

// An array is read as separate elements, which can't carry what belongs to the array as a whole.
// Each array that loses something this way must be named in a warning, once, and the harmless
// cases must stay silent.
TEST_F(LayoutViewTest, WhatAnArrayHasBesideItsElementsIsTold) {
    Store([](oaDesign* main, oaDesign*) {
        oaBlock* block = main->getTopBlock();
        const auto add = [&](const char* name, std::uint32_t columns = 2) {
            return oaArrayInst::create(block, "layout1", "part", "layout", name, {}, 1, columns, {});
        };
        // These three arrays are not to be told: the deleted mark passes to the elements, a scale
        // of 1 changes nothing, and the last property belongs to another program.
        inst::mTOVIsDeleted.set(add("deleted"), true);
        inst::mTOVScale.set(add("default"), 1);
        oaAppDef::getInt("OtherTool", oaKind::inst, 0, /*stored=*/true)->setInt(add("other tool"), 1);
        inst::mTOVUId.set(add("id"), 4);
        inst::mSolveIndependentPreference.set(add("preference"), true);
        oaInst* full = add("pin");
        oaInstTerm::create(full);
        add("property")->addProp("PartNo", "1");
        // The array "pin" now has two reasons for a warning but is still named once. The array
        // without elements is a member too and is not named.
        AddGroup(main, 1, k_PlainGroup, "group", {full, add("member"), add("no elements", 0)});
        // References from outside count as well: a bondwire that starts or ends at an array, and a
        // component placed relative to one.
        oaAppObject* wire = BondwirePropExt::GetBondwireProp(oaPath::create(block, 1, {}, 0), /*create=*/true);
        bondwireProp::mTOVStartCtx.set(wire, add("wired"));
        bondwireProp::mTOVEndCtx.set(wire, add("wired too"));
        inst::mTOVRelPosObj.set(AddInstance(main, 5, "U5", "part"), add("anchor"));
    });
    Open();
    std::string told;
    const std::string messages = TakeMessages();
    const std::regex warning("Array (.*) in cell main is read as its elements");
    for (std::sregex_iterator each(messages.begin(), messages.end(), warning), end; each != end; ++each)
        told += (*each)[1].str() + ", ";
    EXPECT_EQ(told, "id, preference, pin, property, member, wired, wired too, anchor, ");

    std::string deleted;
    for (const tovkern::IComponent* each : GetView().GetHostLayout()->GetComponents(true))
        deleted += each->IsDeleted() ? 'd' : '-';
    // Both elements of the deleted array carry its mark. The 24 components are two for each of the
    // eleven arrays with two columns, one for "U5" and one for the array with no columns.
    EXPECT_EQ(deleted, "--dd--------------------");
}

// The columns are 1 << 30 apart. The second lies at 1073741824, but the third would lie at
// 2147483648, one more than a 32-bit coordinate can hold. The two elements made before that stay,
// and reading goes on with the groups.
TEST_F(LayoutViewTest, ArrayThatLeavesTheCoordinatesEndsThere) {
    Store([](oaDesign* main, oaDesign*) {
        oaArrayInst::create(main->getTopBlock(), "layout1", "part", "layout", "wild", {}, 3, 3, {1 << 30, 0});
        AddGroup(main, 1, k_PlainGroup, "later");
    });
    Open();
    EXPECT_EQ(GetView().GetHostLayout()->GetComponents(true).size(), 2u);
    EXPECT_NE(GetObject("group 1"), "none");
    EXPECT_THAT(TakeMessages(), HasSubstr("ponx::LayoutView::PopulateOAArrayInst error: oaException"));
}

// Multiplied in 32 bits, 65536 by 65536 gives 0 and 4294967295 by 4294967295 gives 1, so a check
// of the wrapped product would miss both. Each of these arrays counts as one instance, and the 2
// by 2 array still gets its four elements.
TEST_F(LayoutViewTest, ArrayWithDamagedCountsIsOneInstanceAndLeavesTheNamesToOthers) {
    Store([](oaDesign* main, oaDesign*) {
        for (const std::uint32_t count : {1u << 16, ~0u, 2u})
            oaArrayInst::create(main->getTopBlock(), "layout1", "part", "layout", "A" + std::to_string(count), {},
                                count, count, {});
    });
    Open();
    EXPECT_EQ(GetView().GetHostLayout()->GetComponents(true).size(), 2u + 4);
    EXPECT_EQ(sink.warnings, 2);
    EXPECT_THAT(TakeMessages(), HasSubstr("Array A65536 has too many elements (65536 by 65536)"));
}

// Elements are named by number, and the names run out before the 1,001,000 elements of the first
// array are made. The arrays are added after the opening and expanded by a direct call.
TEST_F(LayoutViewTest, ArrayEndsWithTheNamesOfItsElements) {
    Store([](oaDesign*, oaDesign*) {});
    Open();
    oaBlock* block = GetView().GetDesign()->getTopBlock();
    const oaInst* huge = oaArrayInst::create(block, "layout1", "part", "layout", "7", {}, 1001, 1000, {});
    oaArrayInst::create(block, "layout1", "part", "layout", "next", {}, 1, 1, {});
    // Only the array that received elements is returned; nothing is left for "next".
    EXPECT_THAT(GetView().PopulateOAArrayInst(block), ElementsAre(huge));
    // The two arrays themselves plus 999,999 elements. That is one short of a million, as the
    // number 7 is already the name of the array.
    EXPECT_EQ(block->getInsts().getCount(), 2u + 999'999);
    EXPECT_THAT(TakeMessages(), HasSubstr("warning: tovkern::Exception Array elements are left out"));
}

// Goes through reading, automatic saving and saving in turn. Reading creates helper objects in the
// open design, and none of them may reach the files.
TEST_F(LayoutViewTest, ReadingChangesNoFileAndSavingStoresNoLeftovers) {
    StoreUntidy();
    const auto stored = GetContents();
    // Counts instances and stored points, the two sorts of objects that would grow in number if
    // leftovers were saved and read again.
    const auto countObjects = [&] {
        const oaDesign* design = GetView().GetDesign();
        return std::pair(design->getTopBlock()->getInsts().getCount(),
                         design->getAppObjects(oaAppObjectDef::get(point::k_Type)).size());
    };
    Open();
    const Lines first = GetObjects();
    const auto counts = countObjects();
    EXPECT_EQ(counts.second, 2u);
    EXPECT_FALSE(GetView().Save(/*autoSave=*/false));
    EXPECT_THAT(TakeMessages(), HasSubstr("ponx::LayoutView::Save error: oaException"));
    // The database is closed before the files are compared, so that a change written on closing is
    // caught too.
    database.reset();
    EXPECT_TRUE(GetContents() == stored);

    Open(4, 5, "", kWrite);
    EXPECT_TRUE(GetView().Save(/*autoSave=*/true));
    auto contents = GetContents();
    // Automatic saving writes a file of its own beside the design. Once that entry is taken out,
    // the rest must equal the stored state.
    EXPECT_EQ(contents.erase("db/layout1/main/layout/layout.oa+"), 1u);
    EXPECT_TRUE(contents == stored);
    EXPECT_TRUE(GetView().Save(/*autoSave=*/false));

    Open();
    // Opened once more after the real save, the design must have the same number of objects and
    // give the host the same lines as at first.
    EXPECT_EQ(countObjects(), counts);
    EXPECT_EQ(GetObjects(), first);
}

// A view whose design is closed stays a valid object: its methods return a failure or warn, and
// don't touch the design that is gone.
TEST_F(LayoutViewTest, ClosedViewRefusesWork) {
    Store([](oaDesign*, oaDesign*) {});
    Open();
    LayoutView& view = GetView();
    EXPECT_EQ(view.GetName() + L"/" + view.GetViewName(), L"main/layout");
    int unit = 0;
    EXPECT_TRUE(view.SetDesignUnit(Units::kLength, Units::kMil) && view.GetDesignUnit(Units::kLength, unit));
    EXPECT_EQ(unit, Units::kMil);
    // Copied before closing, because the design can't be asked for its library afterwards.
    const oaScalarName lib = view.GetDesign()->getLibName();
    view.Close();
    EXPECT_EQ(oaDesign::find(lib, "main", "layout"), nullptr);
    EXPECT_EQ(TakeMessages(), "");

    // Destroying a closed view succeeds, while binding masters and saving fail. A second Close
    // does no more than warn.
    EXPECT_TRUE(view.Destroy());
    EXPECT_FALSE(view.BindInstanceMasters());
    view.Close();
    EXPECT_FALSE(view.Save(/*autoSave=*/false));
    EXPECT_THAT(TakeMessages(), AllOf(HasSubstr("LayoutView::Close warning: tovkern::Exception TOV object is null."),
                                      HasSubstr("LayoutView::Save warning: tovkern::Exception TOV object is null.")));
    // A view without a design has an empty name. Without one it also can't tell the version that
    // decides the encoding, so the byte E4 is read as ä and an assertion reports it.
    const LayoutView orphan(nullptr, nullptr);
    EXPECT_EQ(orphan.GetName(), L"");
    EXPECT_EQ(orphan.Decode("\xE4"), L"\u00e4");
    EXPECT_EQ(asserts.back(), "!\"version based decoding failed due to null object\"");
}

// The additional cell "bare" is saved without a block. One such design makes the opening of the
// database fail as a whole, with a warning that gives the reason.
TEST_F(LayoutViewTest, DesignWithoutTopBlockEndsTheOpening) {
    Store([](oaDesign* main, oaDesign*) { oaDesign::create(main->getLibName(), "bare", "layout")->save(); });
    EXPECT_FALSE(Database(&host, GetPath()).Open(kRead));
    EXPECT_THAT(TakeMessages(), HasSubstr("OALibMgr::Open warning: tovkern::Exception Design doesn't have top block."));
}

}  // namespace ponx
