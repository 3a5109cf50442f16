#pragma once

#include "tovkern/Fwd.h"
#include "tovkern/MessageSink.h"

class IPontis {  // implemented by the translator
public:
    virtual ~IPontis() = default;
    // Fills the database from the directory `path`, which ends in a separator, and tells the sink what goes wrong.
    //
    // True when it went on to the end. It goes on past a damaged object or record in a design, which is left out or
    // gets its default. It also goes on when the padstack library can't be read; vias then have no pads.
    //
    // False when it ended early; what the host has got by then stays. That happens without a sink or a database, and
    // when the directory or its `.config` can't be read. For boards and footprints it also happens at the first design,
    // technology, library or list of libraries that can't be read.
    // The error "There is no valid tov located at <path>." means that the directory has no `layout.def`, the list of
    // the boards.
    //
    // Throws when memory runs out. Any other exception, from the sink or from the host's functions, is reported. It
    // mostly ends the translation, and the result is false. It reaches the caller only if the sink throws at every
    // report of it.
    virtual bool Translate(tovkern::IDatabase* database, const AString& path, MessageSink* sink) = 0;
};

// What a host looks up after it has loaded the translator: always the same object.
extern "C" [[gnu::visibility("default")]] IPontis* DllGetPontisInterface();
