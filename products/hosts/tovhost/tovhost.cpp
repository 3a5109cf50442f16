#include <charconv>
#include <iostream>
#include <optional>
#include <stdexcept>
#include <string_view>

#include "System.h"
#include "plinth/Files.h"
#include "plinth/Report.h"
#include "refhost/Database.h"

namespace {

constexpr char k_Usage[] =
    "tovhost [--version 4.5] <directory>\n"
    "Translates a stored layout database and writes what a host of that version got from it.\n";
constexpr std::pair k_NewestVersion(4, 5);

// Translator and engineering libraries go on after a failed assertion. Each site is printed once.
void PrintAssertion(const char* path, int line, const char* text, bool* siteFlag) {
    std::cerr << "assertion " << path << ':' << line << ": " << text << '\n';
    if (siteFlag) *siteFlag = true;
}

std::optional<std::pair<int, int>> ParseVersion(std::string_view text) {
    std::pair<int, int> version;
    const char* const end = text.data() + text.size();
    const auto major = std::from_chars(text.data(), end, version.first);
    if (major.ec != std::errc() || major.ptr == end || *major.ptr != '.') return {};
    const auto minor = std::from_chars(major.ptr + 1, end, version.second);
    if (minor.ec != std::errc() || minor.ptr != end) return {};
    return version;
}

}  // namespace

int main(int count, char** arguments) {
    KeepLineEnds();
    const std::vector<AString> words = GetProgramArguments(count, arguments);
    if (words.size() == 1 && (words[0] == L"-h" || words[0] == L"--help")) {
        std::cout << k_Usage;
        return std::cout.flush() ? 0 : 1;
    }
    const bool hasVersion = words.size() == 3 && words[0] == L"--version";
    const std::optional<std::pair<int, int>> version = hasVersion ? ParseVersion(words[1].UTF8()) : k_NewestVersion;
    if ((words.size() != 1 && !hasVersion) || !version || words.back().Match(L"--*")) {
        std::cerr << k_Usage;
        return 2;
    }
    IPontis* translator;
    try {
        translator = &LoadTranslator(files::GetProgramPath().GetFolder() / PONTIS_FILE);
    } catch (const std::runtime_error& error) {
        std::cerr << "tovhost: " << error.what() << '\n';
        return 2;
    }
    AString directory = words.back();
    CFileUtilities::AddSlash(directory);

    refhost::Database database(version->first, version->second);
    refhost::MessageSink sink(&std::cerr);
    AssertHandler_G = PrintAssertion;
    const bool isTranslated = translator->Translate(&database, directory, &sink);
    database.Write(std::cout);
    const bool isWritten = bool(std::cout.flush());
    if (!isWritten) std::cerr << "tovhost: cannot write the text\n";
    std::cerr << sink.errors << " errors, " << sink.warnings << " warnings\n";
    return isTranslated && isWritten ? 0 : 1;
}
