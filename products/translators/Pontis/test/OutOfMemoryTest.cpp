/*
 * Repeats translating, saving and deleting of a stored database while an allocation fails one
 * place later in each round, until a round gets through without a failure. RunShort supplies the
 * failures and tells how the action ended; the tests raise its count from 0 and stop at
 * k_HadEnough. The failures end with RunShort, so the checks between rounds see what a failure
 * left behind: an open database, a lock, stray files or a changed translation. WriteBoard has to
 * run before the translating test, which takes its error-free text as the measure for the rounds.
 */
#include <gmock/gmock.h>

#include <sstream>

#include "OALibMgr.h"
#include "StoredDatabase.h"
#include "layout/ReadGroups.h"
#include "layout/ReadTerms.h"
#include "layout/UntidyDesign.h"
#include "layout/VertexListProxy.h"
#include "oaShapeExt.h"
#include "scratch/FailingAllocations.h"
#include "tovkern/IPontis.h"

namespace ponx {

// Lets each allocation fail in turn, either that one alone or also all after it.
class OutOfMemoryTest : public StoredDatabase, public testing::WithParamInterface<bool> {
protected:
    enum Outcome { k_HadEnough, k_Passed, k_DidWithout };

    // Runs `action` with memory for `count` allocations.
    template <class Action>
    Outcome RunShort(long count, Action action) {
        const bool lasts = GetParam();
        bool hasStruck = false;
        // Returning true makes the allocation fail. With count 2, the first two allocations see 2
        // and 1 and succeed, and the third sees 0 and fails; the rest then succeed unless the
        // failure lasts. The count is a copy, so the caller's loop counter stays as it is.
        const FailingAllocations failing([&](std::size_t) {
            if (count-- > 0 || (hasStruck && !lasts)) return false;
            return hasStruck = true;
        });
        try {
            // Another type of exception leaves RunShort and fails the test, so an action can't
            // pass off a failed allocation as some other error.
            action();
        } catch (const std::bad_alloc&) {
            return k_Passed;
        }
        // The action returned normally. If an allocation failed on the way, the caller still has
        // to check the result; if none did, a larger count would change nothing and the loop can
        // end.
        return hasStruck ? k_DidWithout : k_HadEnough;
    }

    void WriteBoard();
};

void OutOfMemoryTest::WriteBoard() {
    {
        // Both Library objects create their library under the same name, and this scope ends the
        // first before the second begins.
        const Library stored(directory / "padstack1", {{"padstacks", 0}});
        oaDesign* design = stored.GetDesign("padstacks");
        oaAppObject* via = oaAppObject::create(oaAppObjectDef::get(padstackDef::k_Type), design);
        padstackDef::mTOVUId.set(via, 12);
        padstackDef::mTOVPstkDefInfo.set(via, R"(psd{nam="VIA" hle(shp="Cir" Szs(0.0003))})");
        design->save();
    }
    const Library stored(directory / "layout1", {{"main_board", 3}, {"part", 4}});
    layer::mTOVPropString.set(oaLayer::create(stored.tech, 1, "TOP"),
                              R"(SLayer(N="TOP" ID=1 T="signal" Col=1 Th="t+u"@36 LElev=0 Mat="m"))");
    oaViaDef* viaDef = oaViaDef::create(stored.tech, "via", 1, 1);
    viaDef::mTOVUId.set(viaDef, 4);
    // 12 is the id stored on the padstack above, while 4 is the via definition's own.
    viaDef::mTOVDefUId.set(viaDef, 12);
    stored.tech->save();

    oaDesign* design = stored.GetDesign("main_board");
    for (const char* cell : {"main_board", "part"}) {  // both have the library's stackup
        // Read as arithmetic, u=0.0001 makes t 0.0002, and the layer's t+u 0.0003.
        design::mTOVPropList.set(stored.GetDesign(cell), R"(PropList{t="u*2"@36 u=0.0001@36})");
        stored.GetDesign(cell)->save();
    }
    design::mTOVSimSetup.set(design, R"(SimSetups{SimSetup(id=0 n="Full wave" t=0 v=#"SimSetupInfo{Position=0}"#)})");
    oaBlock* block = design->getTopBlock();
    oaNet* net = oaNet::create(block, "GND");
    net::mTOVUId.set(net, 5);

    LayoutView view(nullptr, design);
    const VertexListProxy& proxy = GetVertexListProxy_G();
    oaAppObject* vertices = proxy.Create(&view);
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {1, 1}}) proxy.PushBackPoint(vertices, x, y);
    OAPointMgr::SetParams(FindOrCreateInfo_F(proxy.GetFirst(vertices)), L"t", L"t+u", {}, {});
    polyArcHdr::mTOVHasParam.set(vertices, true);
    oaPolygon* polygon = oaPolygon::create(block, 1, {}, net);
    shape::mTOVUId.set(polygon, 1);
    oaPolygonExt::SetVertices(polygon, vertices);

    oaVia* pin = AddVia(design, 1, "via", net);
    AddInstance(design, 1, "U1", "part");
    AddGroup(design, 1, k_PinGroup, "pins", {pin});
    group::mTOVModel.set(AddGroup(design, 2, k_ComponentGroup, "R1", {pin}), k_Model);
    oaTerm* port = oaTerm::create(block, net);
    term::mTOVUId.set(port, 1);
    term::mTOVType.set(port, k_PointTerm);
    port->addPin({oaDot::create(block, 1)});
    // The loop above saved main_board while its block was still empty, so the shapes, pins and
    // groups need this second save.
    design->save();
    for (const std::string kind : {"padstack", "layout"}) WriteList(kind + ".def", {{kind + "1", kind + "1"}});
    WriteFile(directory / ".config", "ProdPropMaxAttrId{3=1}");
}

TEST_P(OutOfMemoryTest, PassesToTheHostAndSpoilsNoLaterTranslation) {
    WriteBoard();
    const AString path = GetPath();
    const auto translateTo = [&](refhost::Database& target) {
        // The returned bool is dropped. A failure that Translate swallowed shows instead as
        // k_DidWithout with a text that differs from the whole one.
        DllGetPontisInterface()->Translate(&target, path, &sink);
    };
    const auto getText = [](const refhost::Database& target) {
        std::ostringstream text;
        target.Write(text);
        return text.str();
    };
    const auto translate = [&] {
        refhost::Database fresh;
        translateTo(fresh);
        return getText(fresh);
    };
    const std::string whole = translate();
    for (long count = 0;; ++count) {
        refhost::Database fresh;
        const Outcome outcome = RunShort(count, [&] { translateTo(fresh); });
        if (outcome == k_HadEnough) break;
        // Some failures do no harm: a vector that can't shrink just stays as large as it is.
        ASSERT_TRUE(outcome == k_Passed || getText(fresh) == whole) << "allocation " << count;
        ASSERT_FALSE(Database::FindByPath(path)) << "allocation " << count;
        constexpr long k_SampleStep = 50;  // enough, since what is spoilt once stays spoilt
        ASSERT_TRUE(count % k_SampleStep != 0 || translate() == whole) << "allocation " << count;
    }
    // Covers the rounds since the last sample: if the loop ends at 130, the last sample was taken
    // at 100.
    EXPECT_EQ(translate(), whole);
    EXPECT_EQ(TakeMessages(), "");
    EXPECT_THAT(asserts, testing::ElementsAre());
}

TEST_P(OutOfMemoryTest, LeavesNoLockAndNoFileOfAWriter) {
    AddLibrary("layout1", {{"panel", 3}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    const std::vector<std::string> before = GetFiles();
    const AString path = GetPath();
    const auto save = [&] {
        refhost::Database fresh;
        Database database(&fresh, path);
        // The database is local, so it is destroyed on success and on exceptions alike, before the
        // loop looks at the lock and the files.
        if (database.Open(kWrite) && database.GetDesignLib(DesignLib::kLayout)->RecoverAutoSave()) return;
        throw std::runtime_error("Not saved");
    };
    for (long count = 0; RunShort(count, save) != k_HadEnough; ++count) {
        ASSERT_TRUE(files::Lock(scratch / "db/layout1/library.oa")) << "allocation " << count;
        ASSERT_EQ(GetFiles(), before) << "allocation " << count;
    }

    // What is only half deleted is still a library, so that the database opens.
    Database database(&host, path);
    ASSERT_TRUE(database.Open(kWrite));
    OALibMgr* library = database.GetDesignLib(DesignLib::kLayout)->FindOALib(L"layout1");
    // The same library object is destroyed again in each round, so Destroy has to cope with what
    // an interrupted call already removed.
    for (long count = 0; RunShort(count, [&] { library->Destroy(); }) != k_HadEnough; ++count)
        ASSERT_EQ(files::Exists(scratch / "db/layout1"), files::Exists(scratch / "db/layout1/library.oa"));
    EXPECT_FALSE(files::Exists(scratch / "db/layout1"));
    EXPECT_EQ(TakeMessages(), "");
}

// The parameter is the "lasts" of RunShort: false fails one allocation, true also those after it.
INSTANTIATE_TEST_SUITE_P(, OutOfMemoryTest, testing::Bool(),
                         [](const auto& lasts) { return lasts.param ? "ForGood" : "Once"; });

}  // namespace ponx
