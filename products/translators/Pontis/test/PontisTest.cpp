/*
 * Checks the translator from the outside, through its interface and a separate host program, and
 * then the rules that its operations share. These are that Guarded turns an exception into a
 * message and a fallback result, that operations refuse a null object, and that stored properties
 * keep their owners, types and defaults. Messages collect in the fixture's sink until TakeMessages
 * empties it, so each check sees only what came since the one before.
 */
#include "Pontis.h"

#include <gmock/gmock.h>

#include "HandlerSet.h"
#include "LegacyPlacement.h"
#include "StoredDatabase.h"
#include "oaGroupExt.h"
#include "oaInstExt.h"
#include "oaTermExt.h"

namespace ponx {

class PontisTest : public StoredDatabase {};

TEST_F(PontisTest, TranslatesAndClosesTheDatabase) {
    AddLibrary("layout1", {{"board", 3}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    // These two stay in the file list compared below, so translating may neither take over nor
    // remove what was auto-saved.
    for (const char* autoSaved : {"layout.def+", "layout1/tech.db+"}) WriteFile(directory / autoSaved);
    const std::vector<std::string> files = GetFiles();
    IPontis* translator = DllGetPontisInterface();
    // Without a sink the call is refused before anything reaches the host, whose text stays at its
    // header.
    EXPECT_FALSE(translator->Translate(&host, GetPath(), nullptr));
    EXPECT_EQ(GetHostText(), "host 4.5\n");
    EXPECT_EQ(GetMessageSink(), &sink);  // still the sink of the call before
    // The second call finds the database closed by the first and adds its cell to the same host,
    // which is why the cell appears twice below.
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(translator->Translate(&host, GetPath(), &sink));
        EXPECT_FALSE(Database::FindByPath(GetPath()));
    }
    EXPECT_EQ(GetHostText(), "host 4.5\ncell 3 \"board\"\ncell 3 \"board\"\n");
    EXPECT_EQ(GetFiles(), files);
    EXPECT_EQ(TakeMessages(), "");

    EXPECT_FALSE(translator->Translate(nullptr, GetPath(), &sink));
    EXPECT_EQ(
        TakeMessages(),
        "error products/translators/Pontis/source/Pontis:500: Pontis::Translate error: tovkern::Exception There is "
        "no database of the host to translate into.\n");
}

// This runs a separate host, in a folder where the lock daemon can't start. The path of the database is relative, so it
// is only found if the working directory was restored.
TEST_F(PontisTest, StartsInAnyDirectoryAndWithoutLockDaemon) {
    AddLibrary("layout1", {{"board", 3}});
    WriteList("layout.def", {{"layout1", "layout1"}});
    test::CopyPrograms({"tovhost", "Pontis"}, scratch / "host");
    // A plain text under the daemon's name exists but can't be started.
    WriteFile(folder / "host/oaFSLockD.exe", "no program");
    const test::Outcome outcome = test::Run("host/tovhost", "db", scratch.GetText());
    // The failed start is reported as an error, yet the translation goes on and succeeds.
    EXPECT_EQ(outcome.exitCode, 0);
    EXPECT_EQ(Shorten(outcome.output), "host 4.5\ncell 3 \"board\"\n");
    // Only the start and the end of the messages are compared, since the text between them is the
    // system's own reason.
    EXPECT_THAT(outcome.messages,
                testing::StartsWith("error products/translators/Pontis/source/Pontis:416: Pontis::InitOA error: "
                                    "oaException 8: Can't start 'oaFSLockD.exe': "));
    EXPECT_THAT(outcome.messages, testing::EndsWith(")\n1 errors, 0 warnings\n"));
}

TEST_F(PontisTest, ReportsEachKindOfException) {
    static constinit HandlerSite site{"Operation", "File", 7};
    const auto report = [&](auto exception) {
        // The generic parameter keeps the exception's exact type when it is thrown. The lambda has
        // no return statement, so it must name int as its result to match the fallback -1, which
        // shows that Guarded returned normally.
        EXPECT_EQ(Guarded(site, -1, [&]() -> int { throw exception; }), -1);
        return TakeMessages();
    };
    EXPECT_EQ(report(oaException(oaError::locked, "Text", 13)),
              "error File:7: Operation error: oaException 6: Text (last OS error: 13)\n");
    EXPECT_EQ(report(oaCommon::IException(4, "Text")), "error File:7: Operation error: oaCommon::IException 4: Text\n");
    // The number in the exception picks the severity: 1 gives a warning here and 3 an error below.
    // The wide character U+00E4 arrives as its two UTF-8 bytes, C3 A4.
    EXPECT_EQ(report(tov::Exception{L"\u00E4", 1}), "warning File:7: Operation warning: tovkern::Exception \xC3\xA4\n");
    EXPECT_EQ(report(tov::Exception{L"Text", 3}), "error File:7: Operation error: tovkern::Exception Text\n");
    EXPECT_EQ(report(std::runtime_error("Text")), "error File:7: Operation error: Text\n");
    EXPECT_EQ(report(1), "error File:7: Operation error: unexpected unknown exception type\n");
    // Running out of memory is the exception to the rule: Guarded lets it through to the caller
    // and, as the empty sink shows, reports nothing.
    EXPECT_THROW(report(std::bad_alloc()), std::bad_alloc);
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(PontisTest, OperationsRefuseAMissingObject) {
    static constinit HandlerSite site{"Operation", "File", 7};
    Database database(&host, GetPath());
    const std::function<void()> operations[] = {
        [] { oaInstExt::GetMasterLayout(nullptr); },
        [] { oaInstExt::SetMaster(nullptr, nullptr); },
        [] { oaGroupExt::SetGroupMgr(nullptr, nullptr); },
        [] { oaTermExt::SetIsDeleted(nullptr, true); },
        [] { ConvertLegacyTransform_T<oaInst>(nullptr); },
        [] { ConvertLegacy3DTransform_T<oaGroup>(nullptr); },
        [&] { GetProductProperties_T<oaNet>(database, tovkern::kNet, nullptr); },
    };
    for (const auto& operation : operations) {
        // The operations return nothing, so the comma supplies the bool that Guarded needs. Its
        // result is ignored because the message is what counts. If a check fails, the operation's
        // index is printed, 0 for the first.
        Guarded(site, false, [&] { return operation(), true; });
        EXPECT_EQ(TakeMessages(), "warning File:7: Operation warning: tovkern::Exception TOV object is null.\n")
            << &operation - operations;
    }
}

// Stored databases depend on these definitions, so the test repeats them.
TEST_F(PontisTest, DefinesStoredPropertiesByOwner) {
    for (const oaKind kind : {oaKind::design, oaKind::shape, oaKind::net, oaKind::viaDef, oaKind::term, oaKind::via,
                              oaKind::inst, oaKind::instTerm, oaKind::group}) {
        // A definition is found by name, owner and type together, so moving it to another owner or
        // type would lose the values already stored.
        const oaAppDef* def = oaAppDef::find("mTOVUId", kind, oaType::intDef);
        ASSERT_TRUE(def) << int(kind);
        EXPECT_EQ(def->getIntDefault(), -1);
    }
    EXPECT_TRUE(oaAppDef::find("mTOVUId", oaAppObjectDef::get("typePadstackDef"), oaType::intDef));
    // Points and layers must not have the id, although the other owners above do.
    EXPECT_FALSE(oaAppDef::find("mTOVUId", oaAppObjectDef::get("typePoint"), oaType::intDef));
    EXPECT_FALSE(oaAppDef::find("mTOVUId", oaKind::layer, oaType::intDef));
    EXPECT_EQ(oaAppDef::find("mTOVScale", oaKind::group, oaType::doubleDef)->getDoubleDefault(), 1.0);
    EXPECT_EQ(oaAppDef::find("mTOVMiterRatio", oaKind::shape, oaType::doubleDef)->getDoubleDefault(), 0.6);
    EXPECT_EQ(oaAppDef::find("mTOVShadowWeight", oaKind::inst, oaType::intDef)->getIntDefault(), -15);
    EXPECT_EQ(oaAppDef::find("mClipPlaneSize", oaKind::group, oaType::doubleDef)->getDoubleDefault(), 0.004);
    // The largest finite double is the default here, so it has to be matched to the last digit.
    EXPECT_EQ(oaAppDef::find("mTOVArcP3", oaAppObjectDef::get("typePointInfo"), oaType::doubleDef)->getDoubleDefault(),
              1.7976931348623157e308);
}

}  // namespace ponx
