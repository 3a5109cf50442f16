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
                ++line;  // a site of its own
                EXPECT_FALSE(Assert(false, "x", line));
                IgnoreAllAsserts_G = ignoreAll;
                LogFailedAsserts_G = log;
                g_Reported = g_Logged = 0;
                EXPECT_FALSE(Assert(false, "x", line));
                EXPECT_TRUE(Assert(true, "x", line));
                const bool ignored = ignoreSite || ignoreAll;
                EXPECT_EQ(g_Reported, ignored ? 0 : 1);
                EXPECT_EQ(g_Logged, ignored && log ? 1 : 0);
            }
        }
    }
    AssertHandler_G = nullptr;  // then each site prints one line
    IgnoreAllAsserts_G = LogFailedAsserts_G = false;
    g_Logged = 0;
    for (int i = 0; i < 3; ++i) Assert(false, "y");
    EXPECT_EQ(g_Logged, 1);
}

TEST(Report, RangesAndHandlesGoOnAfterAnAssertion) {
    const Listening listening;
    g_Ignore = false;
    g_Reported = 0;
    EXPECT_EQ(Range_T<double>().GetLength(), -1);
    EXPECT_EQ(RefCounter_T<int>().operator->(), nullptr);
    EXPECT_EQ(g_Reported, 2);
}

TEST(Range, CombinesRanges) {
    using Range = Range_T<double>;
    const Range empty, low(0, 2), high(2, 5), far(7, 8);
    EXPECT_EQ(low & high, Range(2, 2));
    EXPECT_TRUE((low & far).IsEmpty() && (low & empty).IsEmpty());
    EXPECT_EQ(low | far, Range(0, 8));
    EXPECT_EQ(empty | far, far);
    EXPECT_EQ(far.GetGap(high), Range(5, 7));
    EXPECT_EQ(low.GetGap(high), Range(2, 2));
    EXPECT_TRUE(low.GetGap(Range(1, 3)).IsEmpty());
    EXPECT_EQ(low.GetExpanded(-3), Range(-1, 3));
    EXPECT_TRUE(low < high && Range(0, 1) < low && far < empty && !(empty < far) && !(empty < empty));
    EXPECT_EQ(empty, Range(9, 3));
    EXPECT_EQ(low.MapValue(0.5, far), 7.25);
    EXPECT_EQ(low.MapValue(0.5, Range(4, 4)), 4);
    EXPECT_EQ(low.MapLength(1, high), 1.5);
}

TEST(RefCounter, CopiesOnWrite) {
    RefCounter_T<std::vector<int>> a(std::vector{1}), b = a;
    EXPECT_FALSE(a.IsUniqueOwner());
    b.MakeUnique();
    b->push_back(2);
    EXPECT_EQ(a->size(), 1u);
    EXPECT_TRUE(a.IsUniqueOwner() && b.IsUniqueOwner());
    b = a;
    b = std::move(a);
    EXPECT_TRUE(a.IsNull() && b.IsUniqueOwner() && b->size() == 1);
}
