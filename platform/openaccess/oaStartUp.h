#pragma once

#include "openaccess/oaBase.h"

// Starting the database layer, and the helper program that some installations run beside it.

namespace OpenAccess_4 {

// Defines every AppProperty constant. Until this has run, asking for a definition, a library or a list throws
// notInitialised. Further calls do no harm.
void oaDesignInit();

struct oaSocket {
    static oaString getHostName();
};

struct oaClientSocket {
    int connect(const oaString& host, int port);  // 0: nobody answered within a second
};

// Starts a program that lies in the working directory, detached from this process. Does nothing when there is no such
// program, and throws when the program can't be started.
void oaStartDaemon(const oaString& program);

}  // namespace OpenAccess_4
