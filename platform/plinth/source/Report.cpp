/*
 * Handles failed assertions. Fail keeps a flag for each place and text; while it is unset, the
 * failure goes to ProcessAssertFailure_G, which calls the installed handler or else prints the
 * failure and sets the flag. Once the flag is set, or IgnoreAllAsserts_G is, the failure is only
 * logged, and that only if LogFailedAsserts_G is set.
 */
#include "plinth/Report.h"

#include <map>
#include <string>
#include <tuple>

#include "plinth/Message.h"

bool IgnoreAllAsserts_G = false;
bool LogFailedAsserts_G = false;
bool DumpGeometry_G = false;
void (*AssertHandler_G)(const char* path, int line, const char* text, bool* siteFlag) = nullptr;
void (*DebugSink_G)(int level, const AString& text) = nullptr;
MessageReceiver MessageReceiver_G;

namespace {
void PrintFailure(const char* path, int line, const char* text) {
    HvxDebug(0, L"Assertion failed: %s, %s, line %d\n", AString(text, i18n::kUTF8), AString(path, i18n::kUTF8), line);
}
}  // namespace

void AssertSource::Fail(const char* text, int line) const {
    static std::map<std::tuple<std::string, int, std::string>, bool> ignoredSites;  // holds the sites that failed once
    // A new entry starts as false. Entries of a map do not move when others join, so &ignored
    // stays valid while the handler runs.
    bool& ignored = ignoredSites[{m_Path, line, text}];
    if (!ignored && !IgnoreAllAsserts_G)
        ProcessAssertFailure_G(m_Path, line, text, &ignored);
    else if (LogFailedAsserts_G)
        LogAssertFailure_G(m_Path, line, text);
}

void ProcessAssertFailure_G(const char* path, int line, const char* text, bool* siteFlag) {
    if (AssertHandler_G) {
        AssertHandler_G(path, line, text, siteFlag);
    } else {
        PrintFailure(path, line, text);
        if (siteFlag) *siteFlag = true;
    }
}

void LogAssertFailure_G(const char* path, int line, const char* text) { PrintFailure(path, line, text); }
