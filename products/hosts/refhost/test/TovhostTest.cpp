#include <gmock/gmock.h>

#include "plinth/FileSystem.h"
#include "scratch/Scratch.h"

namespace {

using test::Outcome;

class Tovhost : public testing::Test {
protected:
    Outcome Run(const std::string& arguments) const {
        return test::Run(test::GetProgram("tovhost"), arguments, scratch.GetText());
    }

    const test::Scratch scratch;
};

TEST_F(Tovhost, ExplainsItself) {
    for (const char* arguments : {"", "--version 4.x dir", "--version 4", "a b c", "a b c d", "--verbose"}) {
        const Outcome outcome = Run(arguments);
        EXPECT_EQ(outcome.exitCode, 2) << arguments;
        EXPECT_EQ(outcome.output, "");
        EXPECT_THAT(outcome.messages, testing::StartsWith("tovhost [--version 4.5] <directory>\n"));
    }
    for (const char* arguments : {"-h", "--help"}) {
        const Outcome outcome = Run(arguments);
        EXPECT_EQ(outcome.exitCode, 0) << arguments;
        EXPECT_THAT(outcome.output, testing::StartsWith("tovhost [--version 4.5] <directory>\n"));
        EXPECT_EQ(outcome.messages, "");
    }
}

TEST_F(Tovhost, ReportsThatThereIsNoDatabase) {
    const Outcome outcome = Run("--version 3.6 \u65E5\u672C");
    EXPECT_EQ(outcome.exitCode, 1);
    EXPECT_EQ(outcome.output, "host 3.6\n");
    EXPECT_EQ(outcome.messages,
              "error products/translators/Pontis/source/Database:310: ponx::Database::Open error: tovkern::Exception "
              "There is no valid tov located at \u65E5\u672C/.\n1 errors, 0 warnings\n");
}

TEST_F(Tovhost, PrintsAssertionsOfTheTranslator) {
    files::MakeFolders(scratch / "layout1");
    files::WriteAll(scratch / "layout.def", "oalibdefs 1\nlayout1\tlayout1\n");
    files::WriteAll(scratch / "layout1/library.oa", "");
    EXPECT_THAT(Run(".").messages, testing::StartsWith("assertion products/translators/Pontis/source/OALibMgr:"));
}

TEST_F(Tovhost, ReportsAFullDisk) {
    EXPECT_THAT(Run(". >/dev/full").messages, testing::HasSubstr("tovhost: cannot write the text\n"));
}

TEST_F(Tovhost, ReportsThatThereIsNoTranslator) {
    test::CopyPrograms({"tovhost"}, scratch.GetText());
    const Outcome outcome = test::Run("./tovhost", ".", scratch.GetText());
    EXPECT_EQ(outcome.exitCode, 2);
    EXPECT_EQ(outcome.output, "");
    EXPECT_THAT(outcome.messages, testing::StartsWith("tovhost: cannot load the translator: "));
}

}  // namespace
