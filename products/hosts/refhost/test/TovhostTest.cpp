#include <gmock/gmock.h>
#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "plinth/Files.h"

namespace {

struct Outcome {
    int exitCode;
    std::string output, messages;
};

std::string ReadAll(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

class Tovhost : public testing::Test {
protected:
    Tovhost() {
        std::string pattern = (std::filesystem::temp_directory_path() / "tovhostXXXXXX").string();
        folder = mkdtemp(pattern.data());
    }
    ~Tovhost() override { std::filesystem::remove_all(folder); }

    static std::filesystem::path GetProgram() { return GetProgramFile().GetNative().parent_path() / "tovhost"; }

    Outcome Run(const std::string& arguments, const std::filesystem::path& program = GetProgram()) const {
        const auto output = folder / "out", messages = folder / "err";
        const int status = std::system(('"' + program.string() + "\" " + arguments + " >\"" + output.string() +
                                        "\" 2>\"" + messages.string() + '"')
                                           .c_str());
        return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, ReadAll(output), ReadAll(messages)};
    }

    std::filesystem::path folder;
};

TEST_F(Tovhost, ExplainsItself) {
    for (const char* arguments : {"", "--version 4.x dir", "--version 4", "a b c d", "--help"}) {
        const Outcome outcome = Run(arguments);
        EXPECT_EQ(outcome.exitCode, 2) << arguments;
        EXPECT_EQ(outcome.output, "");
        EXPECT_THAT(outcome.messages, testing::StartsWith("tovhost [--version 4.5] <directory>\n"));
    }
}

TEST_F(Tovhost, ReportsThatThereIsNoDatabase) {
    const Outcome outcome = Run("--version 3.6 \"" + folder.string() + '"');
    EXPECT_EQ(outcome.exitCode, 1);
    EXPECT_EQ(outcome.output, "host 3.6\n");
    EXPECT_THAT(outcome.messages,
                testing::MatchesRegex("error products/translators/Pontis/source/Database:[0-9]+: "
                                      "ponx::Database::Open error: tovkern::Exception There is no valid tov located "
                                      "at " +
                                      folder.string() + "[/\\\\]\\.\n1 errors, 0 warnings\n"));
}

TEST_F(Tovhost, ReportsAFullDisk) {
    const auto said = folder / "said";
    Run("\"" + folder.string() + "\" >/dev/full 2>\"" + said.string() + "\"; :");
    EXPECT_THAT(ReadAll(said), testing::HasSubstr("tovhost: cannot write the text\n"));
}

TEST_F(Tovhost, ReportsThatThereIsNoTranslator) {
    const auto alone = folder / "tovhost";
    std::filesystem::copy_file(GetProgram(), alone);
    const Outcome outcome = Run("\"" + folder.string() + '"', alone);
    EXPECT_EQ(outcome.exitCode, 2);
    EXPECT_EQ(outcome.output, "");
    EXPECT_THAT(outcome.messages, testing::StartsWith("tovhost: cannot load the translator: "));
}

}  // namespace
