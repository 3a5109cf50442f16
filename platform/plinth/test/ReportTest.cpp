/*
 * Counts how often failed assertions reach the handler or the debug sink, depending on the flag of
 * the site and the global switches. Listening installs both callbacks, and its destructor resets
 * them with the switches, so that no test affects the next.
 */
#include "plinth/Report.h"

#include <gtest/gtest.h>

#include "plinth/Range_T.h"
#include "plinth/RefCounter_T.h"

namespace {
int g_Reported, g_Logged;
bool g_Ignore;

struct Listening {
    Listening() {
        AssertHandler_G = [](const char*, int, const char*, bool* siteFlag) {
            ++g_Reported;
            *siteFlag = g_Ignore;
        };
        DebugSink_G = [](int, const AString&) { ++g_Logged; };
    }
    ~Listening() {
        AssertHandler_G = nullptr;
        DebugSink_G = nullptr;
        IgnoreAllAsserts_G = LogFailedAsserts_G = false;
    }
};
}  // namespace

TEST(Report, AssertionsObeySiteAndSwitches) {
    const Listening listening;
    constexpr AssertSource Assert{"test/Report"};
    int line = 0;
    for (bool ignoreSite : {false, true}) {
        for (bool ignoreAll : {false, true}) {
            for (bool log : {false, true}) {
                g_Ignore = ignoreSite;
                IgnoreAllAsserts_G = false;
                ++line;  // each line is a new site, which nobody has chosen to ignore
                // The first failure lets the handler set the flag of this site. IgnoreAllAsserts_G
                // must be off until then, or the handler wouldn't be called.
                EXPECT_FALSE(Assert(false, "x", line));
                IgnoreAllAsserts_G = ignoreAll;
                LogFailedAsserts_G = log;
                g_Reported = g_Logged = 0;
                EXPECT_FALSE(Assert(false, "x", line));
                EXPECT_TRUE(Assert(true, "x", line));
                const bool ignored = ignoreSite || ignoreAll;
                EXPECT_EQ(g_Reported, ignored ? 0 : 1);
                // Only failures that are ignored are logged; the others go to the handler.
                EXPECT_EQ(g_Logged, ignored && log ? 1 : 0);
            }
        }
    }
    AssertHandler_G = nullptr;  // without a handler, each site prints one line
    IgnoreAllAsserts_G = LogFailedAsserts_G = false;
    g_Logged = 0;
    // All three failures come from one line and so count as one site.
    for (int i = 0; i < 3; ++i) Assert(false, "y");
    EXPECT_EQ(g_Logged, 1);
}

TEST(Report, RangesAndHandlesGoOnAfterAnAssertion) {
    const Listening listening;
    g_Ignore = false;
    g_Reported = 0;
    EXPECT_EQ(Range_T<double>().GetLength(), -1);
    EXPECT_EQ(RefCounter_T<int>().operator->(), nullptr);
    // One assertion from the empty range and one from the null handle.
    EXPECT_EQ(g_Reported, 2);
}
