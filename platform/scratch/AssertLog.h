#pragma once

#include <string>
#include <utility>
#include <vector>

#include "plinth/Report.h"

// Collects the texts of all assertions that fail while it lives.
class AssertLog {
public:
    AssertLog() {
        s_Texts.clear();
        AssertHandler_G = [](const char*, int, const char* text, bool*) { s_Texts.push_back(text); };
    }
    ~AssertLog() { AssertHandler_G = nullptr; }
    AssertLog(const AssertLog&) = delete;

    std::vector<std::string> Take() { return std::exchange(s_Texts, {}); }

private:
    static inline std::vector<std::string> s_Texts;
};
