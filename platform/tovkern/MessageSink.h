#pragma once

#include <string>

class MessageSink {  // no virtual destructor, so that Report is its first virtual function
public:
    enum Severity : int { k_Warning = 1, k_Error = 2 };

    // `siteFlag` belongs to the place that reports. The host may use it as it likes.
    virtual void Report(const std::string& text, int severity, const char* file, int line, bool* siteFlag) = 0;

protected:
    ~MessageSink() = default;
};
