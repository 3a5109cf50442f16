#pragma once

#include "plinth/Text.h"

// Assertions: a condition that must hold is checked in every build. When it does not hold, this is reported, and the
// code goes on with a fallback. A file or class has one constant with its source name, and calls it like a function:
//
//     static constexpr AssertSource Assert{"lib/math/geometry/source/Line"};
//     if (!Assert(div != 0, "div")) return {};
//
// Source names and texts never change, since hosts may sort reports by them. So a file of that name need not exist, and
// the text may quote code that now looks different. To find where a report comes from, search for its text. The line in
// a report is that of the call, unless the call gives another.
class AssertSource {
public:
    constexpr explicit AssertSource(const char* path) : m_Path(path) {}

    // Returns the condition. A report shows `text`. Source name, line and text together identify the site.
    constexpr bool operator()(bool condition, const char* text, int line = __builtin_LINE()) const {
        if (!condition) [[unlikely]]
            Fail(text, line);
        return condition;
    }

private:
    void Fail(const char* text, int line) const;

    const char* m_Path;
};

// The first switch makes the whole program ignore failed assertions; AssertHandler_G can do so for one site. Ignored
// failures are still logged if the second switch is on.
extern bool IgnoreAllAsserts_G, LogFailedAsserts_G;

// Hands the failure to `AssertHandler_G`. Without a handler it prints a debug line and sets the site's flag, so that
// each site reports once.
void ProcessAssertFailure_G(const char* path, int line, const char* text, bool* siteFlag);
void LogAssertFailure_G(const char* path, int line, const char* text);

// Set by the host; may be null. The handler may set the flag to ignore this site from now on.
extern void (*AssertHandler_G)(const char* path, int line, const char* text, bool* siteFlag);

// Where debug lines go. Without a sink they are not even formatted.
extern void (*DebugSink_G)(int level, const AString& text);

// Whether geometry is also written to the debug lines. The switch stands here so that a process has only one.
extern bool DumpGeometry_G;

template <class... A>
void HvxDebug(int level, FormatText<A...> format, const A&... args) {
    if (DebugSink_G) DebugSink_G(level, AString::Format<A...>(format, args...));
}
