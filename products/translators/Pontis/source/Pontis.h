#pragma once

#include "tovkern/IPontis.h"

namespace ponx {

// The one object that hosts call.
class Pontis final : public IPontis {
public:
    // Rebuilds the database stored in the directory `path`, which ends with a separator, in the host's `database`. True
    // when it could be opened. Problems go to `sink`, and a `database` that is null is one. Without a sink nothing
    // happens; it must live as long as the translator is used.
    bool Translate(tovkern::IDatabase* database, const AString& path, MessageSink* sink) override;

    MessageSink* GetSink() const { return mSink; }

private:
    // Makes OpenAccess ready, once a process. False, after a message, when it isn't; the next call tries again.
    bool InitOA();

    MessageSink* mSink = nullptr;  // of the latest call; the host's
};

MessageSink* GetMessageSink();  // where messages go; null before the first translation

}  // namespace ponx
