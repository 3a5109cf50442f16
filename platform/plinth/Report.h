#pragma once

#include "plinth/Text.h"

// Assertions: a condition that must hold is checked in every build. When it does not hold, this is reported, and the
// code goes on with a fallback. A file or class has one constant with its source name, used like a function:
//
//     static constexpr AssertSource Assert{"lib/math/geometry/source/Line"};
//     if (!Assert(div != 0, "div")) return {};
//
// Source names and texts are fixed: hosts may sort reports by them. Many a source name is no file, and many a text
// quotes code that has changed, so look for a site by its text. The line is that of the call, where none is given.
class AssertSource {
public:
    constexpr explicit AssertSource(const char* path) : m_Path(path) {}

    // Answers the condition. `text` is what a report shows; with source name and line it tells the site.
    constexpr bool operator()(bool condition, const char* text, int line = __builtin_LINE()) const {
        if (!condition) [[unlikely]]
            Fail(text, line);
        return condition;
    }

private:
    void Fail(const char* text, int line) const;

    const char* m_Path;
};

// A failure is processed unless its site or the whole program ignores assertions; then it may still be logged.
extern bool IgnoreAllAsserts_G, LogFailedAsserts_G;

// Hands the failure to `AssertHandler_G`. Without one it prints a debug line and sets the site's flag, so that each
// site reports once.
void ProcessAssertFailure_G(const char* path, int line, const char* text, bool* siteFlag);
void LogAssertFailure_G(const char* path, int line, const char* text);

// May set the flag to ignore this site from now on.
extern void (*AssertHandler_G)(const char* path, int line, const char* text, bool* siteFlag);

// Where debug lines go. Without a sink they are not even formatted.
extern void (*DebugSink_G)(int level, const AString& text);

// Whether geometry is dumped there too. It stands here so that a process has one such switch.
extern bool DumpGeometry_G;

template <class... A>
void HvxDebug(int level, FormatText<A...> format, const A&... args) {
    if (DebugSink_G) DebugSink_G(level, AString::Format<A...>(format, args...));
}
