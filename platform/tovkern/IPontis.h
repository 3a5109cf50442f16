#pragma once

#include "tovkern/Fwd.h"
#include "tovkern/MessageSink.h"

class IPontis {  // implemented by the translator
public:
    virtual ~IPontis() = default;
    // Fills the database from the directory `path`, which ends in a separator. False without a sink, and when nothing
    // can be read; what the host has got by then stays. True when it went on to the end, also when it left something
    // out and told the sink. Only running out of memory comes as an exception, beside what the sink itself throws.
    virtual bool Translate(tovkern::IDatabase* database, const AString& path, MessageSink* sink) = 0;
};

// What a host looks up after it has loaded the translator: always the same object.
extern "C" [[gnu::visibility("default")]] IPontis* DllGetPontisInterface();
