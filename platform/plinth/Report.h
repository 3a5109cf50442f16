#pragma once

#include <functional>
#include <variant>
#include <vector>

#include "plinth/Text.h"

class AssertSource {  // one constant per source name of the specification
public:
    constexpr explicit AssertSource(const char* path);
    constexpr bool operator()(bool condition, const char* text, int line = __builtin_LINE()) const;  // or a Part's line
};
extern bool IgnoreAllAsserts_G, LogFailedAsserts_G;
void ProcessAssertFailure_G(const char* path, int line, const char* text, bool* siteFlag);
void LogAssertFailure_G(const char* path, int line, const char* text);
extern void (*AssertHandler_G)(const char* path, int line, const char* text, bool* siteFlag);

template <class... A>
void HvxDebug(int level, FormatText<A...> format, const A&... args);
extern void (*DebugSink_G)(int level, const AString& text);  // null: nothing is even formatted

struct MorvaneMessage {  // the host holds the text
    int severity = 1, component = 1, number = 0, second = 0;
    std::vector<std::variant<AString, double>> args{};
};
using MessageReceiver = std::function<void(const MorvaneMessage&)>;
extern MessageReceiver MessageReceiver_G;  // the host listens here; may be empty
