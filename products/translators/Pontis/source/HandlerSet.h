#pragma once

#include <new>
#include <string>

#include "plinth/Text.h"
#include "tovkern/MessageSink.h"

// No exception leaves a public operation of the translator: it becomes one message to the host, and the operation
// returns that it failed. Only std::bad_alloc gets through, for the host to deal with.

namespace tov {
// What the translator itself throws. From the level kError on it is an error, below that a warning.
struct Exception {
    static constexpr int kWarning = 1, kError = 2;

    AString message;
    int level = kWarning;
};
}  // namespace tov

namespace ponx {

// A public operation as its messages name it. Hosts may sort messages by operation and file, so both stay the same when
// the code moves. Some of these files don't exist: to find a site, search for its operation. Lines that are given as
// numbers are fixed too. Those from __LINE__, or from the caller of a HandlerSource, change with the code.
struct HandlerSite {
    const char* operation;
    const char* file;
    int line;
    bool flags[6] = {};  // for the host to use, one for each kind of message
};

// The exception that is being handled, as messages show it.
struct CaughtException {
    CaughtException();  // call it only in a catch clause

    std::string text;
    int severity = MessageSink::k_Error;
    int kind = 5;  // the kind of message, an index into HandlerSite::flags
};

// Sends the exception that is being handled to the host.
void ReportException(HandlerSite& site);

// Sends an error to the host, as if it had been thrown. Always returns false, so that a failed operation can end
// with "return ReportError(...)".
bool ReportError(HandlerSite& site, const AString& message);

// Tells the host of something that is left out while reading goes on.
void Warn_F(HandlerSite& site, const AString& text);

// The result of `body`, or `failure` after an exception was reported.
template <class Result, class Body>
Result Guarded(HandlerSite& site, Result failure, Body body) {
    try {
        return body();
    } catch (const std::bad_alloc&) {
        throw;
    } catch (...) {
        ReportException(site);
        return failure;
    }
}

// The same as `Guarded`, for a file with many small operations: each call is a site of its own, known by its line.
//
//     constexpr HandlerSource Handle{"products/translators/Pontis/source/VertexListProxy"};
//     return Handle("ponx::VertexListProxy::Size", 0, [&] { return polyArcHdr::mTOVNP.get(list); });
struct HandlerSource {
    template <class Result, class Body>
    Result operator()(const char* operation, Result failure, Body body, int line = __builtin_LINE()) const {
        static HandlerSite site{operation, file, line};  // one for each call, since each lambda has its own type
        return Guarded(site, failure, body);
    }

    const char* file;
};

}  // namespace ponx
