#pragma once

#include "tovkern/IPontis.h"

namespace ponx {

// The one object that hosts call.
class Pontis final : public IPontis {
public:
    // Rebuilds the database stored in the directory `path`, which ends with a separator, in the host's `database`. The
    // result is described at IPontis. Problems go to `sink`, which must live as long as the translator is used. Without
    // a sink nothing happens.
    bool Translate(tovkern::IDatabase* database, const AString& path, MessageSink* sink) override;

    MessageSink* GetSink() const { return mSink; }

private:
    // Makes OpenAccess ready, once per process. False when that fails; the next call then tries again.
    bool InitOA();

    MessageSink* mSink = nullptr;  // the one that the host gave in its latest call
};

MessageSink* GetMessageSink();  // where messages go; null before the first translation

}  // namespace ponx
