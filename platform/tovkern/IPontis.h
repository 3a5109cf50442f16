#pragma once

#include "tovkern/Fwd.h"
#include "tovkern/MessageSink.h"

class IPontis {  // implemented by the translator
public:
    virtual ~IPontis() = default;
    virtual bool Translate(tovkern::IDatabase* database, const AString& path, MessageSink* sink) = 0;
};

// What a host looks up after it has loaded the translator: always the same object.
extern "C" [[gnu::visibility("default")]] IPontis* DllGetPontisInterface();
